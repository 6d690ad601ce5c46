// All pages. Another one is a file beside this one, a line here and a row in gallery.cpp.
#pragma once

#include "platform/title/game/gallery/page.h"

namespace title::gallery {

extern const Page kCopiesPage, kTexturesPage, kSlicesPage, kShapesPage, kShadersPage, kTilesPage, kRefusedPage;

}  // namespace title::gallery
