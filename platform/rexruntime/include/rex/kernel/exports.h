// The console's kernel and system functions that translated code imports.
//
// All have the guest signature: arguments in r3 to r10, the result in r3. Unless said otherwise the result is a status,
// 0 on success. "-> x" is a guest address that receives x, big-endian; such an address may be 0.
#pragma once

#include "rex/ppc_context.h"

// The linker leaves names that begin with "__imp_" out of what a library exports by itself.
#ifdef rexruntime_EXPORTS
#define REX_KERNEL_EXPORT __declspec(dllexport)
#else
#define REX_KERNEL_EXPORT
#endif

extern "C" {

// Threads, events, time.

// (-> handle, stack size, -> thread id, 0, start function, its r3, flags: bit 0 suspended, bits 24 to 29 the mask of
// the hardware thread, 0 for any)
REX_KERNEL_EXPORT PPCFunc __imp__ExCreateThread;
// (exit code)
REX_KERNEL_EXPORT PPCFunc __imp__ExTerminateThread;
// (handle, -> previous suspend count)
REX_KERNEL_EXPORT PPCFunc __imp__NtResumeThread;
// (-> handle, 0, type: 0 stays set, 1 resets itself, set at first)
REX_KERNEL_EXPORT PPCFunc __imp__NtCreateEvent;
// (handle, -> previous state)
REX_KERNEL_EXPORT PPCFunc __imp__NtSetEvent;
// (handle)
REX_KERNEL_EXPORT PPCFunc __imp__NtClearEvent;
// (handle, mode, alertable, time limit); 0x102 when the limit has passed
REX_KERNEL_EXPORT PPCFunc __imp__NtWaitForSingleObjectEx;
// (handle)
REX_KERNEL_EXPORT PPCFunc __imp__NtClose;
// A time limit is the address of an i64 in units of 100 ns, negative from now on; address 0: none.
// (mode, alertable, time limit)
REX_KERNEL_EXPORT PPCFunc __imp__KeDelayExecutionThread;
// ()
REX_KERNEL_EXPORT PPCFunc __imp__KeEnterCriticalRegion;
// ()
REX_KERNEL_EXPORT PPCFunc __imp__KeLeaveCriticalRegion;
// (-> i64 units of 100 ns since the year 1601)
REX_KERNEL_EXPORT PPCFunc __imp__KeQuerySystemTime;
// () gives the time base's ticks a second
REX_KERNEL_EXPORT PPCFunc __imp__KeQueryPerformanceFrequency;

// Memory.

// (0, size, protection, lowest address, highest address, alignment) gives an address from 0xA0000000 on, or 0
REX_KERNEL_EXPORT PPCFunc __imp__MmAllocatePhysicalMemoryEx;
// (0, address)
REX_KERNEL_EXPORT PPCFunc __imp__MmFreePhysicalMemory;
// (address) gives the physical address
REX_KERNEL_EXPORT PPCFunc __imp__MmGetPhysicalAddress;

// Files. Paths are "game:\...", "d:\...", or begin with the root that a content call has opened, such as "save:\...".

// (-> handle, access, attributes {u32 root, u32 address of {u16 length, u16 capacity, u32 text}, u32 flags},
//  -> {u32 status, u32 information}, 0, attributes, sharing, disposition: 1 open, 2 create, 3 open or create,
//  5 overwrite or create)
REX_KERNEL_EXPORT PPCFunc __imp__NtCreateFile;
// (handle, event or 0, 0, 0, -> {u32 status, u32 bytes}, buffer, length, address of the i64 offset or 0)
REX_KERNEL_EXPORT PPCFunc __imp__NtReadFile;
REX_KERNEL_EXPORT PPCFunc __imp__NtWriteFile;
// (handle, -> {u32 status, u32 bytes}, -> {i64 times[4], u64 allocation, u64 size, u32 attributes, u32 0}, 56, class:
// 34)
REX_KERNEL_EXPORT PPCFunc __imp__NtQueryInformationFile;

// The player's profile, saves and achievements. The last argument of the long ones is the address of an overlapped
// record {u32 result, u32 length, u32 0, u32 event, ...}, or 0 to wait for the end of the job.

// (user) gives 0 not signed in, 1 signed in
REX_KERNEL_EXPORT PPCFunc __imp__XamUserGetSigninState;
// (user, type mask, -> u64)
REX_KERNEL_EXPORT PPCFunc __imp__XamUserGetXUID;
// () gives 1 English, 3 German, 4 French, 5 Spanish, 6 Italian
REX_KERNEL_EXPORT PPCFunc __imp__XGetLanguage;
// (user, root name, content {u32 device, u32 type: 1 saved game, u16 display name[128], char file name[42]},
//  flags: 1 create, 2 create always, 3 open, 4 open always, -> disposition: 1 created, 2 opened, 0, overlapped)
REX_KERNEL_EXPORT PPCFunc __imp__XamContentCreate;
// (root name, overlapped)
REX_KERNEL_EXPORT PPCFunc __imp__XamContentClose;
// (user, device, type: 1 saved games, 2 downloaded, flags, count, -> size of a buffer for so many, -> handle)
REX_KERNEL_EXPORT PPCFunc __imp__XamContentCreateEnumerator;
// (handle, flags, buffer, its size, -> count, overlapped): records like XamContentCreate's, 308 bytes each; 18: no more
REX_KERNEL_EXPORT PPCFunc __imp__XamEnumerate;
// (title, user, 0, 0, count, address of {u32 id...}, -> size of the buffer, buffer or 0, overlapped); a setting is
// {u32 source, u32 0, u32 user, u32 0, u32 id, u32 0, u8 type: 6 binary, 7 unused bytes, u32 length, u32 address}
REX_KERNEL_EXPORT PPCFunc __imp__XamUserReadProfileSettings;
// (title, user, count, address of settings, overlapped)
REX_KERNEL_EXPORT PPCFunc __imp__XamUserWriteProfileSettings;
// (count, address of {u32 user, u32 id}..., overlapped)
REX_KERNEL_EXPORT PPCFunc __imp__XamUserWriteAchievements;

// Controllers. User 0 to 3; 0x48F when nothing is connected.

// (user, flags, -> {u32 packet, gamepad})
REX_KERNEL_EXPORT PPCFunc __imp__XamInputGetState;
// gamepad: {u16 buttons, u8 left trigger, u8 right trigger, i16 left x, left y, right x, right y}
// (user, flags, -> {u8 type, u8 subtype, u16 flags, gamepad, u16 left, u16 right})
REX_KERNEL_EXPORT PPCFunc __imp__XamInputGetCapabilities;
// (user, flags, address of {u16 left motor, u16 right motor}, 0, 0, 0)
REX_KERNEL_EXPORT PPCFunc __imp__XamInputSetState;

// Sound: rex::audio::AudioSystem.

// (address of {u32 callback, u32 argument}, -> client)
REX_KERNEL_EXPORT PPCFunc __imp__XAudioRegisterRenderDriverClient;
// (client)
REX_KERNEL_EXPORT PPCFunc __imp__XAudioUnregisterRenderDriverClient;
// (client, samples)
REX_KERNEL_EXPORT PPCFunc __imp__XAudioSubmitRenderDriverFrame;

// USB microphones: rex/audio/microphone.h. 0x48F when it is not connected.

// (microphone: 0 or 1, 0, -> handle)
REX_KERNEL_EXPORT PPCFunc __imp__XamVoiceCreate;
// (handle, 0, address of {u32 buffer, u32 its size, -> u32 bytes recorded}): i16 samples, 48,000 a second. Gives what
// has come since the last call; doesn't wait
REX_KERNEL_EXPORT PPCFunc __imp__XamVoiceSubmitPacket;
// (handle)
REX_KERNEL_EXPORT PPCFunc __imp__XamVoiceClose;

// Pictures: rex::system::IGraphicsSystem. The GPU's registers lie at guest 0x7FC80000, four bytes each.

// (physical address, log2 of its size in 8-byte units)
REX_KERNEL_EXPORT PPCFunc __imp__VdInitializeRingBuffer;
// (physical address, log2 of the block size)
REX_KERNEL_EXPORT PPCFunc __imp__VdEnableRingBufferRPtrWriteBack;
// (function(source: 0 vertical blank, 1 command buffer, argument), argument)
REX_KERNEL_EXPORT PPCFunc __imp__VdSetGraphicsInterruptCallback;
// (-> {u32 width, height, interlaced, widescreen, high definition, f32 refresh rate})
REX_KERNEL_EXPORT PPCFunc __imp__VdQueryVideoMode;
}
