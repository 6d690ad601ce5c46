// The player's profile, saves, settings, achievements and content.
#include <algorithm>

#include "files/files.h"
#include "formats/guest_path.h"
#include "kernel/call.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/input/input_system.h"
#include "rex/logging.h"

using rex::kernel::Call;
using rex::system::Content;
using rex::system::ContentType;
using namespace rex::system;  // the error codes

namespace {

constexpr uint32_t kUsers = 4;

// The first controller's player owns the profile; the others are guests, as long as they hold a controller.
bool IsSignedIn(const Call& call, uint32_t user) {
  // User 0 counts as signed in without a look at the controllers, so the profile is there even
  // when none is connected.
  if (user == 0) return true;
  rex::input::InputSystem* input = call.kernel.runtime().input_system();
  rex::input::GamepadState state;
  // The bound is tested before the controller is asked, so GetState gets no number above 3 from
  // here. Its result 0 counts as a held controller.
  return user < kUsers && rex::cvar::Query<bool>("signin_guests") && input && input->GetState(user, &state) == 0;
}

// {u32 device, u32 type, u16 display name[128], char file name[42], 2 unused bytes}
constexpr uint32_t kContentSize = 308;

// Leaves the device at offset 0 unread. The display name ends at its first zero unit, or after 128
// units if there is none.
Content LoadContent(const Call& call, uint32_t address) {
  Content content;
  content.type = static_cast<ContentType>(call.Load<uint32_t>(address + 4));
  for (uint32_t unit = 0; unit < 128; ++unit) {
    const auto letter = static_cast<char16_t>(call.Load<uint16_t>(address + 8 + 2 * unit));
    if (letter == 0) break;
    content.display_name += letter;
  }
  // The 128 units of two bytes begin at 8, so the file name begins at 8 + 256 = 264. It ends at
  // 306, and the unused bytes bring the record to 308.
  content.name = call.Text(address + 264, 42);
  return content;
}

void StoreContent(const Call& call, uint32_t address, const Content& content) {
  // Clearing the whole record first gives the display name its closing zero and leaves nothing of
  // the buffer's old bytes in the gaps.
  std::fill_n(call.Buffer(address, kContentSize), kContentSize, uint8_t{0});
  call.Store<uint32_t>(address, 1);
  call.Store<uint32_t>(address + 4, static_cast<uint32_t>(content.type));
  // The cut at 127 keeps the last of the 128 units zero, so a long name still has an end that
  // LoadContent can find.
  for (uint32_t unit = 0; unit < std::min<size_t>(content.display_name.size(), 127); ++unit) {
    call.Store<uint16_t>(address + 8 + 2 * unit, content.display_name[unit]);
  }
  std::ranges::copy(GameName(content.name), guest::At(call.base, address + 264));
}

// A started search: the content that the game has not seen yet.
class ContentSearch final : public XObject {
 public:
  explicit ContentSearch(std::vector<Content> found) : found(std::move(found)) {}
  std::vector<Content> found;
  // Index of the first item not handed over yet. XamEnumerate moves it on, so each call goes on
  // where the last one stopped.
  size_t next = 0;
};

// Settings are kept one by one, each in a file of its number: the type's byte, then the value.
std::filesystem::path SettingFile(const Call& call, uint32_t id) {
  // Eight hex digits, filled up with zeros: setting 0x1A lies in the file 0000001A.
  return call.kernel.folders().Settings() / fmt::format("{:08X}", id);
}

// The functions below use these offsets: source at 0, user at 8, number at 16, type at 24. The
// eight bytes at 32 hold either the value itself or a length followed, at 36, by an address.
constexpr uint32_t kSettingSize = 40;
// Counts for both directions: the writer refuses a longer value, and the reader treats a longer
// file as a setting that was never set. The reader's buffer has this much room for each setting.
constexpr uint32_t kMaxSettingLength = 1000;
constexpr uint32_t kMaxSettings = 32;

// Texts and bytes lie behind the settings; every other value lies in its setting.
bool LiesApart(uint8_t type) { return type == 4 || type == 6; }

bool IsGuest(uint32_t user) { return user > 0 && user < kUsers; }  // guests have no saves and settings

}  // namespace

KERNEL_EXPORT(XamUserGetSigninState) { return IsSignedIn(call, call[0]) ? 1 : 0; }

KERNEL_EXPORT(XamUserGetXUID) {
  // The comma stores the zero first and then yields the error code as the result.
  if (!IsSignedIn(call, call[0])) return call.Store<uint64_t>(call[2], 0), 0x525;  // no such user
  call.Store<uint64_t>(call[2], kPlayerXuid + call[0]);
  return 0;
}

KERNEL_EXPORT(XGetLanguage) { return rex::cvar::Query<uint32_t>("user_language"); }

// Opens content or creates it, then mounts it under the root name that the game chose. The low
// four bits of the flags decide: 1 fails if the content exists, 3 fails if it doesn't, 2 creates
// it in either case, and other values open what is there and create what isn't.
KERNEL_EXPORT(XamContentCreate) {
  const std::string root = call.Text(call[1]);
  const Content content = LoadContent(call, call[2]);
  const uint32_t wanted = call[3] & 0xF;
  const uint32_t overlapped = call[6];
  ContentStore& store = call.kernel.content();
  if (IsGuest(call[0]) && content.type == ContentType::kSavedGame) return call.Complete(overlapped, kErrorAccessDenied);
  if (root.empty()) return call.Complete(overlapped, kErrorFunctionFailed);
  std::shared_ptr<Volume> volume = store.Open(content);
  if (wanted == 1 && volume) return call.Complete(overlapped, kErrorAlreadyExists);
  if (wanted == 3 && !volume) return call.Complete(overlapped, kErrorPathNotFound);
  // The game learns through call[4] which way it went. With the value 4 and no volume found, this
  // is true and the game reads 1; with a volume found it reads 2.
  const bool create = wanted == 2 || !volume;
  if (create) volume = store.CreateSave(content);
  if (!volume) return call.Complete(overlapped, kErrorAccessDenied);
  // The refusals have all returned by now, so a failed call leaves no root mounted.
  call.kernel.files().Mount(root, volume);
  call.Store<uint32_t>(call[4], create ? 1 : 2);
  return call.Complete(overlapped, 0);
}

KERNEL_EXPORT(XamContentClose) {
  return call.Complete(call[1], call.kernel.files().Unmount(call.Text(call[0])) ? 0 : kErrorPathNotFound);
}

KERNEL_EXPORT(XamContentCreateEnumerator) {
  const auto type = static_cast<ContentType>(call[2]);
  // The buffer size that holds call[4] items at once: ten items need 3080 bytes.
  call.Store<uint32_t>(call[5], call[4] * kContentSize);
  // The list is taken once, here. Content that is added later doesn't show up in a search already
  // started.
  call.Store<uint32_t>(
      call[6], call.kernel.handles().Add(object_ref<XObject>(new ContentSearch(call.kernel.content().List(type)))));
  return 0;
}

KERNEL_EXPORT(XamEnumerate) {
  const auto search = call.kernel.handles().Get<ContentSearch>(call[0]);
  if (!search) return kErrorInvalidParameter;
  uint32_t count = 0;
  // An item is handed over only if it fits whole. A buffer of 1000 bytes takes three items, 924
  // bytes, and the fourth waits for the next call.
  for (; search->next < search->found.size() && (count + 1) * kContentSize <= call[3]; ++count) {
    StoreContent(call, call[2] + count * kContentSize, search->found[search->next++]);
  }
  call.Store<uint32_t>(call[4], count);
  return call.Complete(call[5], count ? 0 : kErrorNoMoreFiles, count);
}

KERNEL_EXPORT(XamUserReadProfileSettings) {
  const uint32_t count = call[4];
  const uint32_t ids = call[5];
  const uint32_t size_address = call[6];
  const uint32_t buffer = call[7];
  const uint32_t overlapped = call.Load<uint32_t>(call.context.r1.u32 + 0x54);  // the ninth argument
  // Computed in 64 bits, so a huge count can't wrap before it is refused. Three settings need 8 +
  // 3 * 1040 = 3128 bytes, and the most allowed, 32, need 33288, which fits the 32 bits stored
  // below.
  const uint64_t needed = 8 + uint64_t{count} * (kSettingSize + kMaxSettingLength);
  if (count > kMaxSettings) return call.Complete(overlapped, kErrorInvalidParameter);
  // The size is input and output in one place, so it has to be read before the next line
  // overwrites it. A call without a buffer thus learns how much to bring.
  const bool fits = buffer && call.Load<uint32_t>(size_address) >= needed;
  call.Store<uint32_t>(size_address, static_cast<uint32_t>(needed));
  if (!fits) return kErrorInsufficientBuffer;

  const uint32_t settings = buffer + 8;
  // Texts and bytes are packed from here on, each directly behind the one before. As none is
  // longer than 1000 bytes, they stay within the needed size.
  uint32_t data = settings + count * kSettingSize;
  // This fill gives a setting without a file its source 0, and a short value the zeros behind it.
  std::fill_n(call.Buffer(buffer, static_cast<uint32_t>(needed)), needed, uint8_t{0});
  call.Store<uint32_t>(buffer, count);
  call.Store<uint32_t>(buffer + 4, settings);
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t id = call.Load<uint32_t>(ids + 4 * i);
    const uint32_t setting = settings + i * kSettingSize;
    // For a guest the text is empty, which takes the same way as a missing file.
    const std::string stored = IsGuest(call[1]) ? "" : rex::ReadWholeFile(SettingFile(call, id)).value_or("");
    call.Store<uint32_t>(setting + 8, call[1]);
    call.Store<uint32_t>(setting + 16, id);
    if (stored.empty() || stored.size() - 1 > kMaxSettingLength) continue;  // source 0: never set
    const auto type = static_cast<uint8_t>(stored[0]);
    const std::string_view value = std::string_view(stored).substr(1);
    call.Store<uint32_t>(setting, 2);  // the title's
    call.Store<uint8_t>(setting + 24, type);
    if (!LiesApart(type)) {
      // A setting has only eight bytes left at offset 32; more would run into the next one.
      std::copy_n(value.begin(), std::min<size_t>(value.size(), 8), guest::At(call.base, setting + 32));
      continue;
    }
    std::ranges::copy(value, guest::At(call.base, data));
    call.Store<uint32_t>(setting + 32, static_cast<uint32_t>(value.size()));
    call.Store<uint32_t>(setting + 36, data);
    data += static_cast<uint32_t>(value.size());
  }
  return call.Complete(overlapped, 0);
}

KERNEL_EXPORT(XamUserWriteProfileSettings) {
  const uint32_t overlapped = call[4];
  if (call[2] > kMaxSettings) return call.Complete(overlapped, kErrorInvalidParameter);
  // A guest's game is told of success although nothing is kept.
  if (IsGuest(call[1])) return call.Complete(overlapped, 0);
  // Each setting replaces its own file in turn. If one fails, those before it stay written and
  // those behind it are not tried.
  for (uint32_t i = 0; i < call[2]; ++i) {
    const uint32_t setting = call[3] + i * kSettingSize;
    const auto type = call.Load<uint8_t>(setting + 24);
    const uint32_t length = LiesApart(type) ? call.Load<uint32_t>(setting + 32) : 8;
    const uint32_t address = LiesApart(type) ? call.Load<uint32_t>(setting + 36) : setting + 32;
    // The length comes from the game's memory, so it is checked before it decides how much is
    // copied.
    if (length > kMaxSettingLength) return call.Complete(overlapped, kErrorInvalidParameter);
    // The type's byte goes in front, where the reader looks for it: a value of eight bytes makes a
    // file of nine. The value is copied as it lies in guest memory and is read back the same way,
    // so neither side swaps its bytes.
    std::string stored(1, static_cast<char>(type));
    stored.append(reinterpret_cast<const char*>(guest::At(call.base, address)), length);
    if (!files::ReplaceWhole(SettingFile(call, call.Load<uint32_t>(setting + 16)), stored)) {
      return call.Complete(overlapped, kErrorFunctionFailed);
    }
  }
  return call.Complete(overlapped, 0);
}

KERNEL_EXPORT(XamUserWriteAchievements) {
  for (uint32_t i = 0; i < call[0]; ++i) {
    // An entry takes eight bytes: the user, then the achievement's number. Those of guests are
    // passed over, and the call still reports 0.
    const uint32_t entry = call[1] + 8 * i;
    if (!IsGuest(call.Load<uint32_t>(entry))) call.kernel.achievement_manager()->Unlock(call.Load<uint32_t>(entry + 4));
  }
  return call.Complete(call[2], 0);
}
