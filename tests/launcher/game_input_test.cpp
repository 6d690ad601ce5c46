// GameInput that is missing, and GameInput with instruments; and what the launcher does with the controllers that SDL
// finds.
#include "launcher/controls/game_input.h"

#include "launcher/controls/controllers.h"
#include "tests/launcher/gameinput_stand_in.h"
#include "tests/launcher/logged_test.h"
#include "tests/launcher/player_test.h"

using namespace launcher;

namespace {

const char* RawReports() { return SDL_GetHint("SDL_JOYSTICK_GAMEINPUT_RAW"); }

// Whoever asks for gameinput.dll gets the one that is loaded already.
GameInputStage& LoadStandIn() {
  // The library isn't freed, so it stays loaded for the tests that follow in this process.
  // LoadLibrary wants backslashes in a path, hence make_preferred.
  const HMODULE library = LoadLibraryW(std::filesystem::path(QUOR_GAMEINPUT_STAND_IN).make_preferred().c_str());
  EXPECT_TRUE(library) << GetLastError();
  return *reinterpret_cast<StageFunction>(reinterpret_cast<void*>(GetProcAddress(library, "Stage")))();
}

using GameInputTest = Logged;

TEST_F(GameInputTest, TheLauncherDoesWithoutIt) {
  // Called twice, because what it finds may be logged only once; the counts below check that.
  UpdateGameInputRawHint();
  UpdateGameInputRawHint();
  EXPECT_EQ(GameInputState(), GameInput::kMissing);
  EXPECT_FALSE(GameInputStillMissing());
  EXPECT_STREQ(RawReports(), "0");
  EXPECT_EQ(
      Count("GameInput 3: gameinput.dll not found (Xbox One guitars and drum kits such as the PDP Riffmaster); no "
            "installer here\n"),
      1u);
  EXPECT_EQ(Count("raw reports off"), 1u);
  EXPECT_FALSE(InstallGameInput());
  EXPECT_FALSE(PollGameInputInstaller());
  RestartGameInput();
  // Only after a restart that finds nothing either is it "still" missing; before it, the same
  // question was answered with no.
  EXPECT_TRUE(GameInputStillMissing());
}

TEST_F(GameInputTest, CountsInstrumentsAndReadsTheirTilt) {
  GameInputStage& stage = LoadStandIn();
  // Only the first of the three counts as an instrument: the second has the same ids but gives no
  // raw reports, and the third gives them but is an ordinary controller.
  stage.devices[0] = {0x0E6F, 0x0248, "Riffmaster", true, 0xA7, {1, 2, 200}, 10};
  stage.devices[1] = {0x0E6F, 0x0248, "Deaf", false, 0x01, {}, 0};
  stage.devices[2] = {0x045E, 0x0B12, "Controller", true, 0x02, {}, 0};
  stage.device_count = 3;
  RestartGameInput();
  UpdateGameInputRawHint();
  UpdateGameInputRawHint();
  EXPECT_EQ(GameInputState(), GameInput::kUsable);
  EXPECT_EQ(stage.focus_policy, 64u);
  EXPECT_STREQ(RawReports(), "1");
  EXPECT_EQ(Count("raw reports on: Xbox One instruments connected (1: 0E6F:0248 Riffmaster)\n"), 1u);

  std::string path;
  // Gives 64 hexadecimal digits, "a7A7a7A7...", which are 32 bytes of 0xA7, the first device's id.
  // Small and capital letters must both be read.
  for (int i = 0; i < 32; ++i) path += i % 2 ? "A7" : "a7";
  {
    // What follows the 64 digits is left out of the id.
    const GameInputDevice guitar = FindGameInputDevice((path + "\\more").c_str());
    ASSERT_TRUE(guitar);
    // The tilt is the report's third byte, 200 here. With 9 bytes instead of 10 the report counts
    // as too short and there is no tilt, though that byte is still in it.
    EXPECT_EQ(ReadGameInputTilt(guitar.Get()), 200);
    stage.devices[0].report_size = 9;
    EXPECT_EQ(ReadGameInputTilt(guitar.Get()), std::nullopt);
  }
  // A last digit that isn't hexadecimal, an id of 31 bytes and no path at all each find nothing.
  path[63] = 'g';
  EXPECT_FALSE(FindGameInputDevice(path.c_str()));
  EXPECT_FALSE(FindGameInputDevice(path.substr(0, 62).c_str()));
  EXPECT_FALSE(FindGameInputDevice(nullptr));
  EXPECT_EQ(stage.callbacks, 0);
  // Counted after the block above has ended, since the guitar is released there.
  EXPECT_EQ(stage.objects, 1) << "but for GameInput itself, all are released";
}

// Tests put a function of their own in JoystickDriver, which outlives them. The fixture remembers
// the one it found when it was made and puts it back.
class ControllerSetupTest : public PlayerTest {
 protected:
  void TearDown() override {
    JoystickDriver = driver_;
    PlayerTest::TearDown();
  }
  // A guitar as it comes: SDL may have no mapping for it.
  static SDL_JoystickID PlugBareGuitar(uint16_t vendor, uint16_t product) {
    SDL_VirtualJoystickDesc description = DescribeController(nullptr, vendor, product, SDL_JOYSTICK_TYPE_GUITAR);
    description.naxes = 4;
    description.nbuttons = 13;
    description.nhats = 1;
    return SDL_AttachVirtualJoystick(&description);
  }
  // The text belongs to the caller and has to be freed. Where SDL has no mapping it is null, which
  // becomes an empty string.
  static std::string Mapping(SDL_JoystickID id) {
    char* const text = SDL_GetGamepadMappingForID(id);
    const std::string mapping = text ? text : "";
    SDL_free(text);
    return mapping;
  }
  // The list belongs to the caller too, and a 0 must follow its count entries.
  static std::vector<uint32_t> Listed() {
    int32_t count = 0;
    uint32_t* const ids = ListGamepads(count);
    const std::vector<uint32_t> listed(ids, ids + count);
    EXPECT_EQ(ids[count], 0u);
    SDL_free(ids);
    return listed;
  }

 private:
  uint8_t (*driver_)(uint32_t) = JoystickDriver;
};

TEST_F(ControllerSetupTest, APadThatIsSeenTwiceIsListedOnce) {
  EXPECT_TRUE(Listed().empty());
  // Static, because a lambda that becomes a plain function pointer can't capture a local variable.
  static std::vector<uint32_t> through_game_input;
  JoystickDriver = [](uint32_t id) -> uint8_t { return std::ranges::count(through_game_input, id) ? 'g' : 'x'; };
  through_game_input = {Plug("Pad", kMicrosoft, kXbox360)};
  const uint32_t pad = Plug("Pad", kMicrosoft, kXbox360);
  EXPECT_EQ(Listed(), std::vector{pad});
  EXPECT_TRUE(IsGameInputTwin(through_game_input[0]));
  EXPECT_NE(DescribeControllers().find(", GameInput's twin: left out)"), std::string::npos);

  const uint32_t second = Plug("Pad", kMicrosoft, kXbox360), third = Plug("Pad", kMicrosoft, kXbox360);
  through_game_input.push_back(third);
  // Of the four pads two now come through GameInput, and each of them is the twin of one that
  // doesn't, so two are left.
  EXPECT_EQ(Listed(), (std::vector{pad, second}));
  // Now only the guitar comes through GameInput. The four pads all count as seen otherwise and are
  // listed, which makes five.
  through_game_input = {Plug("Strummer", kMicrosoft, kXbox360, SDL_JOYSTICK_TYPE_GUITAR)};
  EXPECT_EQ(Listed().size(), 5u) << "an instrument is no twin";
}

TEST_F(ControllerSetupTest, Ps3GuitarsGetTheirFretsInPlace) {
  const SDL_JoystickID guitar = PlugBareGuitar(0x12BA, 0x0100);
  ApplyControllerSetup();
  EXPECT_TRUE(SDL_IsGamepad(guitar));
  EXPECT_NE(Mapping(guitar).find(",x:b3,y:b0,"), std::string::npos) << Mapping(guitar);
  EXPECT_TRUE(IsPs3Guitar(guitar));
  // A mapping with x on b2 and y on b3 has to come out with the two exchanged. The second round
  // shows that a repeated setup doesn't change them back.
  SDL_SetGamepadMapping(guitar, (JoystickGuidText(guitar) + ",Guitar,a:b1,x:b2,b:b0,y:b3,").c_str());
  for (int i = 0; i < 2; ++i) {
    ApplyControllerSetup();
    EXPECT_NE(Mapping(guitar).find("x:b3,"), std::string::npos) << Mapping(guitar);
    EXPECT_NE(Mapping(guitar).find("y:b2,"), std::string::npos) << Mapping(guitar);
  }
}

TEST_F(ControllerSetupTest, AControllerStaysOpenUntilTheGameTakesIt) {
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  SDL_Gamepad* const open = SDL_GetGamepadFromID(pad);
  ASSERT_TRUE(open);
  Plug("Other", kSony, kPlayStation5);
  // The same pointer means that the pad wasn't closed and opened again when another one came.
  EXPECT_EQ(SDL_GetGamepadFromID(pad), open);
  CloseControllers();
  EXPECT_FALSE(SDL_GetGamepadFromID(pad));
  EXPECT_FALSE(IsNavigationGamepad(pad));
  ApplyControllerSetup();
  EXPECT_TRUE(SDL_GetGamepadFromID(pad));
  EXPECT_TRUE(IsNavigationGamepad(pad));
}

}  // namespace
