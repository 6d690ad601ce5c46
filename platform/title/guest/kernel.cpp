/*
 * Expands GUEST_IMPORT once for each row of kernel.h's import list.
 */
#include "platform/title/guest/kernel.h"

TITLE_KERNEL_IMPORTS(GUEST_IMPORT)
