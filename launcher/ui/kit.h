// The whole widget kit, for pages.
#pragma once

#include "launcher/ui/actions.h"
#include "launcher/ui/colours.h"
#include "launcher/ui/double_click.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/focus_ring.h"
#include "launcher/ui/icons.h"
#include "launcher/ui/images.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/shapes.h"
#include "launcher/ui/sheet_button.h"
#include "launcher/ui/text.h"
#include "launcher/ui/widgets.h"
