// The console's status and error codes that our kernel gives.
#pragma once

#include <cstdint>

namespace rex::system {

constexpr uint32_t kSuccess = 0;
constexpr uint32_t kTimeout = 0x102;
constexpr uint32_t kUnsuccessful = 0xC0000001;
constexpr uint32_t kInvalidHandle = 0xC0000008;
constexpr uint32_t kInvalidParameter = 0xC000000D;
constexpr uint32_t kNoSuchFile = 0xC000000F;
constexpr uint32_t kEndOfFile = 0xC0000011;
constexpr uint32_t kNoMemory = 0xC0000017;
constexpr uint32_t kAccessDenied = 0xC0000022;
constexpr uint32_t kNameCollision = 0xC0000035;
constexpr uint32_t kInvalidImage = 0xC000007B;
constexpr uint32_t kFileCorrupt = 0xC0000102;

// Results of the system functions around the player.
constexpr uint32_t kErrorPathNotFound = 3;
constexpr uint32_t kErrorAccessDenied = 5;
constexpr uint32_t kErrorNoMoreFiles = 18;
constexpr uint32_t kErrorInvalidParameter = 87;
constexpr uint32_t kErrorInsufficientBuffer = 122;
constexpr uint32_t kErrorAlreadyExists = 183;
constexpr uint32_t kErrorIoPending = 997;
constexpr uint32_t kErrorFunctionFailed = 1627;

}  // namespace rex::system
