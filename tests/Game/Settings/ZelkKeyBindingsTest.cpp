/*
 * Checks which keys count as pressed or held for a named action, what silences them, and how a
 * held key repeats. The key of an action comes from the stored shortcut, else from the shipped
 * defaults, else from the caller's argument. Press puts keys down in the engine's input and runs a
 * frame, and the questions asked next refer to that frame. Hooks, released names and the test
 * press are shared by the whole program, so the fixture resets them when it is destroyed.
 */
#include "Game/Settings/ZelkKeyBindings.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Settings/SettingsFile.h"
#include "Game/Settings/ZelkKeyRepeat.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Settings;
using Engine::Key;
namespace Keys = ZelkKeyBindings;

namespace {

class ZelkKeyBindingsTest : public testing::Test, public TestData::SettingsFile {
public:
    // This body runs before the SettingsFile base puts the settings path back. A hook left in
    // place would still answer in later tests.
    ~ZelkKeyBindingsTest() override
    {
        Keys::Released.clear();
        Keys::KeptAfterRelease.reset();
        Keys::Blocked = Keys::ChatTyping = nullptr;
        Keys::TestDownName.reset();
    }

    /// These go down together, and nothing else is held.
    void Press(std::initializer_list<Key> keys)
    {
        Engine::Input::Clear();
        // The empty frame in between lets the release take effect, so a key that was down before
        // counts as newly pressed.
        Engine::World::Frame(0.01f);
        for (const Key key : keys)
            Engine::Input::PutKey(key, true);
        Engine::World::Frame(0.01f);
    }
};

}

TEST_F(ZelkKeyBindingsTest, StoredNumbersAreKeysWithModifiers)
{
    // The thousands are the modifiers and the rest is the key: 1087 is 1 and 87, which is W.
    // Thousands of 5 give no modifier, but the key stays. Tab is refused alone as 9 and taken with
    // a modifier as 1009.
    const struct {
        int32_t value;
        Key key;
        int32_t flags;
    } cases[] = {{87, Key::W, 0},      {1087, Key::W, 1},   {3087, Key::W, 3},   {4087, Key::W, 4},    {5087, Key::W, 0},
                 {1009, Key::Tab, 1},  {9, Key::None, 0},   {17, Key::None, 0},  {48, Key::D0, 0},     {105, Key::Pad9, 0},
                 {108, Key::None, 0},  {126, Key::F15, 0},  {127, Key::None, 0}, {33, Key::PageUp, 0}, {192, Key::BackQuote, 0},
                 {222, Key::Quote, 0}, {223, Key::None, 0}, {40, Key::Down, 0}};
    for (const auto& c : cases) {
        // Neither is initialised, so Decode has to write None and 0 also when it refuses.
        Key key;
        int32_t flags;
        EXPECT_EQ(Keys::Decode(c.value, key, flags), c.key != Key::None) << c.value;
        EXPECT_EQ(key, c.key) << c.value;
        EXPECT_EQ(flags, c.flags) << c.value;
    }
}

TEST_F(ZelkKeyBindingsTest, ModifiersMustFit)
{
    enum { Pressed = 1, Exact = 2, Loose = 4 };
    // Thousands of 1 want Control, on either side, and 2 wants Alt, for which AltGr counts. Alt on
    // top of Control, or Shift with a plain key, leaves just HeldLoose true. A stored 0, -5 or W
    // is no key, and the W passed to Pressed does not step in for it.
    const struct {
        const char* stored;
        std::initializer_list<Key> keys;
        int found;
    } cases[] = {
        {"1087", {Key::W}, 0},
        {"1087", {Key::W, Key::RightControl}, Pressed | Exact | Loose},
        {"1087", {Key::W, Key::LeftControl, Key::LeftShift}, Pressed | Exact | Loose},    // Shift counts only by itself
        {"1087", {Key::W, Key::LeftControl, Key::LeftAlt}, Loose},
        {"2087", {Key::W, Key::AltGr}, Pressed | Exact},
        {"87", {Key::W, Key::LeftShift}, Loose},
        {"0", {Key::W}, 0},
        {"-5", {Key::W}, 0},
        {"W", {Key::W}, 0},
    };
    for (const auto& c : cases) {
        ZelkSettings::SetShortcut("SKILL1", c.stored);
        Press(c.keys);
        // Each answer becomes one bit, so a single number compares all three: 4 means that
        // HeldLoose alone said yes.
        const int found =
            Keys::Pressed("SKILL1", Key::W) * Pressed + Keys::HeldExact("SKILL1") * Exact + Keys::HeldLoose("SKILL1") * Loose;
        EXPECT_EQ(found, c.found) << c.stored << " with " << c.keys.size() << " keys";
    }
}

TEST_F(ZelkKeyBindingsTest, AnotherKeyCanBeBoundAndOutlastsTheProgram)
{
    Put("Zelk/ayar_varsayilan.ini", "[DefaultOpt]\nITEM1=66\n");
    Press({Key::B});
    // 66 is B, from the shipped defaults, and it goes before the C passed here.
    EXPECT_TRUE(Keys::Pressed("ITEM1", Key::C));
    EXPECT_FALSE(Keys::Pressed("ITEM2"));
    ZelkSettings::SetShortcut("ITEM1", "78");
    EXPECT_TRUE(ZelkSettings::Save());
    ZelkSettings::Load();
    // 78, which is N, was stored, saved and read back. B is still down from the last Press, but
    // now neither the defaults nor the argument make it count.
    EXPECT_FALSE(Keys::Pressed("ITEM1", Key::B));
    Press({Key::N});
    EXPECT_TRUE(Keys::Pressed("ITEM1"));
    Engine::World::Frame(0.01f);
    EXPECT_FALSE(Keys::Pressed("ITEM1")) << "only in the frame of the press";
}

TEST_F(ZelkKeyBindingsTest, WhatIsNotStoredHasAKeyOfItsOwnWithoutModifiers)
{
    // An empty stored text counts like none at all, unlike a stored 0 or W: the key passed by the
    // caller applies, and it tolerates no Shift beside it.
    for (const bool stored : {false, true}) {
        if (stored)
            ZelkSettings::SetShortcut("MISSION1", "");
        Press({Key::Q});
        EXPECT_TRUE(Keys::Pressed("MISSION1", Key::Q));
        EXPECT_FALSE(Keys::Pressed("MISSION2"));
        Press({Key::Q, Key::LeftShift});
        EXPECT_FALSE(Keys::Pressed("MISSION1", Key::Q));
    }
}

TEST_F(ZelkKeyBindingsTest, ReleasedNamesSleep)
{
    ZelkSettings::SetShortcut("JUMP1", "32");
    Press({Key::Space});
    EXPECT_TRUE(Keys::Pressed("JUMP1") && Keys::HeldExact("JUMP1"));
    // A released name is off for its stored key and for the key passed by the caller alike.
    Keys::Released = {"JUMP1"};
    EXPECT_FALSE(Keys::Pressed("JUMP1") || Keys::HeldExact("JUMP1") || Keys::Pressed("JUMP1", Key::Space));
    Keys::Released.clear();
    // Once this is set, a name that it does not list sleeps even though Released is empty.
    Keys::KeptAfterRelease = {"ITEM1"};
    EXPECT_FALSE(Keys::Pressed("JUMP1"));
}

TEST_F(ZelkKeyBindingsTest, WhoTypesPressesNothingButEscapeAndReturn)
{
    Press({Key::Escape, Key::B, Key::PadEnter});
    EXPECT_TRUE(Keys::Pressed("ITEM1", Key::B) && Keys::EscDown() && Keys::ChatDown());
    EXPECT_FALSE(Keys::Pressed("OPEN_CHAT1", Key::Return)) << "the keypad's Enter opens the chat, and no more";

    // While text is typed EscDown still answers, but ordinary keys and the key that opens the chat
    // do not.
    Engine::Input::StartTextInput({});
    EXPECT_TRUE(Keys::Typing() && Keys::EscDown());
    EXPECT_FALSE(Keys::Pressed("ITEM1", Key::B) || Keys::ChatDown());
    Engine::Input::StopTextInput();
    Engine::Ui::EventSystem::Ensure();
    const auto field = Engine::Ui::Box::Create("Field", {})->Add<Engine::Ui::InputField>();
    field->Activate();
    EXPECT_TRUE(Keys::Typing());
    field->Deactivate();
    EXPECT_TRUE(Keys::Typing()) << "the keys of this frame were meant for the field";
    Press({Key::Escape, Key::B, Key::PadEnter});
    EXPECT_FALSE(Keys::Typing());

    ZelkSettings::SetShortcut("SYSTEM1", "90");
    ZelkSettings::SetShortcut("OPEN_CHAT1", "90");
    // With the chat on another key, the keypad's Enter no longer opens it. While ChatTyping says
    // yes, ChatDown accepts that Enter again, and the hook does not count towards Typing.
    EXPECT_FALSE(Keys::ChatDown());
    EXPECT_TRUE(Keys::EscDown()) << "whichever key opens the system menu";
    Keys::ChatTyping = [] { return true; };
    EXPECT_TRUE(Keys::EscDown() && Keys::ChatDown() && !Keys::Typing());

    Keys::ChatTyping = Keys::Blocked = []() -> bool { throw Base::InvalidState("no window"); };
    EXPECT_TRUE(Keys::Pressed("ITEM1", Key::B) && !Keys::AnyTyping()) << "a failing hook says no";
    Keys::Blocked = [] { return true; };
    EXPECT_FALSE(Keys::Pressed("ITEM1", Key::B));
}

TEST_F(ZelkKeyBindingsTest, ATestsPressLastsOneFrame)
{
    Keys::TestDownName = "ITEM1";
    Keys::TestDownFrame = int32_t(Engine::World::Now().Frame) + 1;
    // The test press gets through although text input is on, which silences ordinary keys.
    Engine::Input::StartTextInput({});
    EXPECT_FALSE(Keys::Pressed("ITEM1"));
    Engine::World::Frame(0.01f);
    EXPECT_TRUE(Keys::Pressed("ITEM1") && !Keys::Pressed("ITEM2"));
    Engine::World::Frame(0.01f);
    EXPECT_FALSE(Keys::Pressed("ITEM1"));
}

TEST(ZelkKeyGate, LetsOneActionThroughAtATime)
{
    // At 18001 seconds neighbouring floats are about 2 ms apart, yet a second action after 5 ms
    // must still be held back and one after 12 ms let through.
    for (const float hours : {0.0f, 3600.0f * 5}) {    // also where a float no longer tells milliseconds
        EXPECT_TRUE(Keys::PassGate(hours + 1));
        EXPECT_FALSE(Keys::PassGate(hours + 1));
        EXPECT_FALSE(Keys::PassGate(hours + 1.005f));
        EXPECT_TRUE(Keys::PassGate(hours + 1.012f));
    }
    EXPECT_TRUE(Keys::PassGate(0)) << "the clock went back";
}

TEST(ZelkKeyRepeat, RepeatsAfterAPauseAndNeverCatchesUp)
{
    ZelkKeyRepeat key;
    // The first press fires, then comes a pause of more than 0.2 and at most 0.5 seconds, then
    // shorter steps. Letting go at 0.55 starts over, so 0.56 fires at once. By 2 many steps have
    // been missed, but it fires once and stays silent at 2.01.
    const struct {
        float now;
        bool held, fires;
    } steps[] = {{0, true, true},       {0.2f, true, false}, {0.5f, true, true}, {0.52f, true, false}, {0.54f, true, true},
                 {0.55f, false, false}, {0.56f, true, true}, {2, true, true},    {2.01f, true, false}, {2.034f, true, true}};
    for (const auto& step : steps)
        EXPECT_EQ(key.Fire(step.held, step.now), step.fires) << step.now;
    key.Reset();
    // After Reset the held key counts as a new press, though it last fired 1 ms ago.
    EXPECT_TRUE(key.Fire(true, 2.035f));
}
