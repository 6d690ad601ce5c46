// The console's kernel and system functions that translated code imports.
//
// All have the guest signature: arguments in r3 to r10, the result in r3. Unless said otherwise the result is a status,
// 0 on success. "-> x" is a guest address that receives x, big-endian; such an address may be 0.
#pragma once

#include "rex/ppc_context.h"

// Threads, events, time.

// (-> handle, stack size, -> thread id, 0, start function, its r3, flags: bit 0 suspended, bits 24 to 29 the mask of the
// hardware thread, 0 for any)
PPCFunc __imp__ExCreateThread;
PPCFunc __imp__NtResumeThread;           // (handle, -> previous suspend count)
PPCFunc __imp__NtCreateEvent;            // (-> handle, 0, type: 0 stays set, 1 resets itself, set at first)
PPCFunc __imp__NtSetEvent;               // (handle, -> previous state)
PPCFunc __imp__NtClearEvent;             // (handle)
PPCFunc __imp__NtWaitForSingleObjectEx;  // (handle, mode, alertable, time limit); 0x102 when the limit has passed
PPCFunc __imp__NtClose;                  // (handle)
// A time limit is the address of an i64 in units of 100 ns, negative from now on; address 0: none.
PPCFunc __imp__KeDelayExecutionThread;   // (mode, alertable, time limit)
PPCFunc __imp__KeEnterCriticalRegion;    // ()
PPCFunc __imp__KeLeaveCriticalRegion;    // ()

// Memory.

// (0, size, protection, lowest address, highest address, alignment) gives an address from 0xA0000000 on, or 0
PPCFunc __imp__MmAllocatePhysicalMemoryEx;
PPCFunc __imp__MmFreePhysicalMemory;  // (0, address)
PPCFunc __imp__MmGetPhysicalAddress;  // (address) gives the physical address

// Files. Paths are "game:\...", "d:\...", or begin with the root that a content call has opened, such as "save:\...".

// (-> handle, access, attributes {u32 root, u32 address of {u16 length, u16 capacity, u32 text}, u32 flags},
//  -> {u32 status, u32 information}, 0, attributes, sharing, disposition: 1 open, 2 create, 3 open or create,
//  5 overwrite or create)
PPCFunc __imp__NtCreateFile;
// (handle, event or 0, 0, 0, -> {u32 status, u32 bytes}, buffer, length, address of the i64 offset or 0)
PPCFunc __imp__NtReadFile;
PPCFunc __imp__NtWriteFile;

// The player's profile, saves and achievements. The last argument of the long ones is the address of an overlapped
// record {u32 result, u32 length, u32 0, u32 event, ...}, or 0 to wait for the end of the job.

PPCFunc __imp__XamUserGetSigninState;  // (user) gives 0 not signed in, 1 signed in
PPCFunc __imp__XamUserGetXUID;         // (user, type mask, -> u64)
// (user, root name, content {u32 device, u32 type: 1 saved game, u16 display name[128], char file name[42]},
//  flags: 1 create, 2 create always, 3 open, 4 open always, -> disposition: 1 created, 2 opened, 0, overlapped)
PPCFunc __imp__XamContentCreate;
PPCFunc __imp__XamContentClose;  // (root name, overlapped)
// (title, user, 0, 0, count, address of {u32 id...}, -> size of the buffer, buffer or 0, overlapped); a setting is
// {u32 source, u32 0, u32 user, u32 0, u32 id, u32 0, u8 type: 6 binary, 7 unused bytes, u32 length, u32 address}
PPCFunc __imp__XamUserReadProfileSettings;
PPCFunc __imp__XamUserWriteProfileSettings;  // (title, user, count, address of settings, overlapped)
PPCFunc __imp__XamUserWriteAchievements;     // (count, address of {u32 user, u32 id}..., overlapped)

// Controllers. User 0 to 3; 0x48F when nothing is connected.

PPCFunc __imp__XamInputGetState;  // (user, flags, -> {u32 packet, gamepad})
// gamepad: {u16 buttons, u8 left trigger, u8 right trigger, i16 left x, left y, right x, right y}
PPCFunc __imp__XamInputGetCapabilities;  // (user, flags, -> {u8 type, u8 subtype, u16 flags, gamepad, u16 left, u16 right})
PPCFunc __imp__XamInputSetState;         // (user, flags, address of {u16 left motor, u16 right motor}, 0, 0, 0)

// Sound: rex::audio::AudioSystem.

PPCFunc __imp__XAudioRegisterRenderDriverClient;    // (address of {u32 callback, u32 argument}, -> client)
PPCFunc __imp__XAudioUnregisterRenderDriverClient;  // (client)
PPCFunc __imp__XAudioSubmitRenderDriverFrame;       // (client, samples)

// Pictures: rex::system::IGraphicsSystem. The GPU's registers lie at guest 0x7FC80000, four bytes each.

PPCFunc __imp__VdInitializeRingBuffer;           // (physical address, log2 of its size in 8-byte units)
PPCFunc __imp__VdEnableRingBufferRPtrWriteBack;  // (physical address, log2 of the block size)
PPCFunc __imp__VdSetGraphicsInterruptCallback;   // (function(source: 0 vertical blank, 1 command buffer, argument), argument)
PPCFunc __imp__VdQueryVideoMode;  // (-> {u32 width, height, interlaced, widescreen, high definition, f32 refresh rate})
