// All pages. Another one is a file beside this one, a line here and a row in gallery.cpp.
#pragma once

#include "platform/title/game/gallery/page.h"

namespace title::gallery {

extern const Page kCopiesPage, kDepthsPage, kSamplesPage, kTestsPage, kBlendingPage, kTilesPage, kResolvesPage,
    kFormatsPage, kMeshesPage, kPacketsPage, kQueriesPage, kTexturesPage, kSlicesPage, kShapesPage, kShadersPage,
    kRefusedPage, kStagePage;

}  // namespace title::gallery
