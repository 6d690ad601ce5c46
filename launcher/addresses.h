// Web addresses that the launcher opens or reads. Their hosts are chosen when the launcher is built.
#pragma once

namespace launcher {

inline constexpr const char* kReleaseList = QUOR_RELEASE_SERVICE "/repos/Wexmoth/Quorvane/releases?per_page=20";
inline constexpr const char* kReleasesPage = QUOR_RELEASE_SITE "/Wexmoth/Quorvane/releases";
inline constexpr const char* kDonationPage = QUOR_DONATION_PAGE;

}  // namespace launcher
