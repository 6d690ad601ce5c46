// Every function under its guest address.
#include "platform/title/direct3d/functions.h"

#define TITLE_DEFINE_DIRECT3D(NAME, ADDRESS) \
  GUEST_FUNCTION(ADDRESS) { title::d3d::NAME##Code(context, base); }
DIRECT3D_CALLS(TITLE_DEFINE_DIRECT3D)
TITLE_DIRECT3D_FUNCTIONS(TITLE_DEFINE_DIRECT3D)
