// A runtime without a game. Tests of the patches bring the functions that a patch replaces or calls, and the clock.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <vector>

#include "rex/cvar.h"
#include "rex/runtime.h"
#include "src/guest_functions.h"

class GuestMachine : public testing::Test {
 public:
  using GuestCode = std::function<void(PPCContext&, uint8_t*)>;
  // What the game's own functions do, by address; the others do nothing. For tests that link
  // guest_machine_functions.cpp.
  static std::map<uint32_t, GuestCode> game;
  static bool renderer_on;  // for the same tests, which don't link the renderer
  static double camera_widening;

 protected:
  GuestMachine();
  ~GuestMachine() override;

  // Arguments in r3, r4... Gives r3.
  uint32_t Call(PPCFunc& function, std::initializer_list<uint32_t> arguments = {});

  template <typename T>
  T Load(uint32_t address) const {
    return guest::Load<T>(base, address);
  }
  template <typename T>
  void Store(uint32_t address, std::type_identity_t<T> value) {
    guest::Store<T>(base, address, value);
  }
  uint32_t Text(const std::string& text);                            // its address
  void SetFlag(const std::string& name, const std::string& text);    // until the test's end
  void Present(const std::string& rate);                             // so many pictures a second
  static std::vector<std::string> LogLines(const std::string& tag);  // since the last call

  static constexpr uint32_t kObject = 0x82A00000;  // where tests build what they hand over

  rex::Runtime runtime{"", "", "", "", ""};
  uint8_t* base = nullptr;
  PPCContext context{};
  int64_t& clock;  // nanoseconds

 private:
  uint32_t next_text_ = 0x82AF0000;
  std::vector<std::pair<std::string, std::string>> earlier_flags_;
};
