/*
 * Shows a Windows message box and returns when the user has closed it.
 */
#include <windows.h>

#include "rex/filesystem.h"
#include "rex/logging.h"

namespace rex {

void ShowSimpleMessageBox(MessageBoxType type, std::string_view text) {
  // Indexed by the type's value, so the order must match MessageBoxType.
  const UINT icons[] = {MB_ICONINFORMATION, MB_ICONWARNING, MB_ICONERROR};
  MessageBoxW(nullptr, to_path(text).c_str(), L"Quorvane", MB_OK | MB_SETFOREGROUND | icons[static_cast<int>(type)]);
}

}  // namespace rex
