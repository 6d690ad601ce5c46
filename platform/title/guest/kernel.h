// The kernel functions that the title imports, each under the guest address of its thunk. What they take and give:
// rex/kernel/exports.h.
#pragma once

#include "src/guest_functions.h"

// clang-format off
#define TITLE_KERNEL_IMPORTS(IMPORT)                    \
  IMPORT(829D53D4, ExCreateThread)                      \
  IMPORT(829D53E4, NtCreateEvent)                       \
  IMPORT(829D53F4, NtSetEvent)                          \
  IMPORT(829D5404, NtWaitForSingleObjectEx)             \
  IMPORT(829D5414, NtClose)                             \
  IMPORT(829D5424, KeDelayExecutionThread)              \
  IMPORT(829D5434, MmAllocatePhysicalMemoryEx)          \
  IMPORT(829D5444, NtCreateFile)                        \
  IMPORT(829D5454, NtReadFile)                          \
  IMPORT(829D5464, NtWriteFile)                         \
  IMPORT(829D5474, XamUserGetSigninState)               \
  IMPORT(829D5484, XamContentCreate)                    \
  IMPORT(829D5494, XamContentClose)                     \
  IMPORT(829D54A4, XamUserWriteAchievements)            \
  IMPORT(829D54B4, XamInputGetState)                    \
  IMPORT(829D54C4, XamInputGetCapabilities)             \
  IMPORT(829D54D4, XamInputSetState)                    \
  IMPORT(829D54E4, XAudioRegisterRenderDriverClient)    \
  IMPORT(829D54F4, XAudioUnregisterRenderDriverClient)  \
  IMPORT(829D5504, XAudioSubmitRenderDriverFrame)       \
  IMPORT(829D5514, VdInitializeRingBuffer)              \
  IMPORT(829D5524, VdEnableRingBufferRPtrWriteBack)     \
  IMPORT(829D5534, VdSetGraphicsInterruptCallback)      \
  IMPORT(829D5544, VdQueryVideoMode)                    \
  IMPORT(829D5554, XamVoiceCreate)                      \
  IMPORT(829D5564, XamVoiceSubmitPacket)                \
  IMPORT(829D5574, XamContentCreateEnumerator)          \
  IMPORT(829D5584, XamEnumerate)
// clang-format on

#define TITLE_DECLARE_IMPORT(ADDRESS, NAME) \
  DECLARE_GUEST_FUNCTION(ADDRESS);          \
  namespace title::kernel {                 \
  inline PPCFunc& NAME = sub_##ADDRESS;     \
  }
// Runs TITLE_DECLARE_IMPORT over the list. The row (829D53E4, NtCreateEvent) declares that guest
// function at global scope and then makes title::kernel::NtCreateEvent a reference to
// sub_829D53E4, so that code can hand it by name to whatever takes a PPCFunc&, such as
// Frame::Call. This line has to stay outside any namespace, as the macro opens title::kernel
// itself. The references are inline, so several sources may include this header. Addresses are
// written without 0x because they are pasted into the function's name. kernel.cpp expands the same
// list, so a new row reaches both places.
TITLE_KERNEL_IMPORTS(TITLE_DECLARE_IMPORT)
#undef TITLE_DECLARE_IMPORT
