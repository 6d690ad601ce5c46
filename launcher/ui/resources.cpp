/*
 * Finds raw data among the running program's own resources by number and returns a view of it,
 * without a copy.
 */
#include "launcher/ui/resources.h"

#include <windows.h>

namespace launcher::ui {

std::span<const std::byte> FindResourceData(int32_t id) {
  const HMODULE program = GetModuleHandleW(nullptr);
  const HRSRC resource = FindResourceW(program, MAKEINTRESOURCEW(id), MAKEINTRESOURCEW(10));  // RT_RCDATA
  const HGLOBAL loaded = resource ? LoadResource(program, resource) : nullptr;
  // The pointer leads into the loaded module, so there is nothing to free.
  const void* data = loaded ? LockResource(loaded) : nullptr;
  if (!data) return {};
  return {static_cast<const std::byte*>(data), SizeofResource(program, resource)};
}

}  // namespace launcher::ui
