// The Controls page with the keyboard's panel: choosing devices, assigning keys, and what of it lasts.
#include "launcher/ui/kit.h"
#include "tests/launcher/player_test.h"

using namespace launcher;

namespace {

class ControlsPageTest : public PlayerTest {
 protected:
  std::pair<Device, uint32_t> Shown() const { return app_->controls.shown; }
};

TEST_F(ControlsPageTest, ShowsTheChosenDeviceOrWhatTakesItsPlace) {
  Show(kControlsPage);
  EXPECT_EQ(Shown(), std::pair(Device::kKeyboard, 0u));
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  EXPECT_EQ(Shown(), std::pair(Device::kController, pad));
  const SDL_JoystickID drums = Plug("Kit", 0x1BAD, 2, SDL_JOYSTICK_TYPE_DRUM_KIT);
  EXPECT_EQ(Shown(), std::pair(Device::kController, drums));
  const SDL_JoystickID guitar = Plug("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR);
  EXPECT_EQ(Shown(), std::pair(Device::kController, guitar));
  Click({200, 230});
  EXPECT_EQ(Shown(), std::pair(Device::kController, pad));
  Unplug(pad);
  EXPECT_EQ(Shown(), std::pair(Device::kController, guitar));
}

}  // namespace
