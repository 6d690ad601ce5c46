/*
 * Gives the achievements and the icon for the title's image.
 */
#pragma once

#include "rex/system/image_format.h"

namespace title::image {

std::vector<rex::system::ImageAchievement> Achievements();
std::vector<uint8_t> TitleIcon();  // PNG

}  // namespace title::image
