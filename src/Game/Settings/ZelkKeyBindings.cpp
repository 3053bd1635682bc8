/*
 * Tells whether a named shortcut goes down or is held in this frame. A stored shortcut is one
 * number, which TryGet takes from ZelkSettings and Decode splits into a key and a modifier flag;
 * the queries compare these with Input and CurrentFlags. They differ in how they treat typing,
 * extra modifiers and names with nothing stored. Released and KeptAfterRelease switch names off,
 * and the hooks Blocked and ChatTyping say when the keyboard is wanted elsewhere.
 */
#include "Game/Settings/ZelkKeyBindings.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/InputField.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::Settings {

using namespace Engine;
using enum ZelkKeyBindings::Flags;

namespace {

bool AnyHeld(std::initializer_list<Key> keys) { return std::any_of(keys.begin(), keys.end(), &Input::KeyHeld); }
bool CtrlHeld() { return AnyHeld({Key::LeftControl, Key::RightControl}); }
bool AltHeld() { return AnyHeld({Key::LeftAlt, Key::RightAlt}); }
bool ShiftHeld() { return AnyHeld({Key::LeftShift, Key::RightShift}); }
bool EnterDown() { return Input::KeyDown(Key::Return) || Input::KeyDown(Key::PadEnter); }

// FromVk knows only Return for an Enter key, so a shortcut on Return has to accept the one of the
// number pad here.
bool DownOrPadEnter(Key key) { return key == Key::Return ? EnterDown() : Input::KeyDown(key); }

/// Input::TakesText follows only once the field is drawn. It also knows the developers' windows.
/// In a long frame a line and the Enter that ends it come together: its letters are no shortcuts.
bool IsFieldFocused()
{
    const Ref<Ui::EventSystem> events = Ui::EventSystem::Current();
    if (events && events->TypedFrame == Time::Frame())
        return true;
    const Ref<Ui::InputField> field = Ui::InputField::Current();
    return field && field->IsFocused();
}

/// A failing hook says no.
bool Says(const std::function<bool()>& hook)
{
    try {
        // A hook that nobody has set says no as well.
        return hook && hook();
    } catch (...) {
        return false;
    }
}

/// Whoever talks to the guild by a key means nothing else with it.
bool Talks(Key key, int32_t flags) { return flags == FlagNone && Voice::ZelkGuildVoice::TalksWith(key); }

/// Whether the name's own key goes down by `isDown`, with exactly its modifiers; the fallback where nothing is stored.
bool IsDown(std::string_view name, Key fallback, bool (*isDown)(Key))
{
    if (!Input::AnyKeyDown() || !ZelkKeyBindings::IsActive(name))    // the first spares most frames the look-up
        return false;
    Key key = fallback;
    int32_t flags = FlagNone;
    // The fallback holds only where nothing is stored, as TryGet is not called then and leaves key
    // and flags alone. A stored "0" is not empty but fails in TryGet, so it turns the shortcut off
    // instead of bringing the fallback back.
    if (!ZelkSettings::GetShortcut(name).value_or("").empty() && !ZelkKeyBindings::TryGet(name, key, flags))
        return false;
    return key != Key::None && isDown(key) && ZelkKeyBindings::CurrentFlags() == flags && !Talks(key, flags);
}

}

bool ZelkKeyBindings::Pressed(std::string_view name, Key fallback)
{
    // A test press counts even while a field has the focus; a real one does not.
    return TestDown(name) || (!Typing() && IsDown(name, fallback, &Input::KeyDown));
}

bool ZelkKeyBindings::BindingDown(std::string_view name, Key fallback)
{
    // Unlike Pressed this does not ask about typing, so a caller that cares must do so first, as
    // ChatDown does.
    return TestDown(name) || IsDown(name, fallback, &DownOrPadEnter);
}

bool ZelkKeyBindings::HeldLoose(std::string_view name)
{
    Key key;
    int32_t flags;
    // TryGet fills key and flags, so it has to stand before KeyHeld. Only Blocked stops this
    // query; a focused field does not.
    if (!Input::AnyKeyHeld() || IsBlocked() || !TryGet(name, key, flags) || !Input::KeyHeld(key))
        return false;
    // Further modifiers do no harm here: a shortcut without any also holds while Shift is down,
    // and one with Ctrl also holds with Ctrl and Alt.
    switch (flags) {
    case FlagCtrl: return CtrlHeld();
    case FlagAlt: return AltHeld();
    case FlagShift: return ShiftHeld();
    case FlagCtrlAlt: return CtrlHeld() && AltHeld();
    default: return true;
    }
}

bool ZelkKeyBindings::HeldExact(std::string_view name, Key* key)
{
    // A caller that passes key wants to know the bound key even when nothing is held, so the short
    // way out is not for it.
    if (!key && !Input::AnyKeyHeld() && !Input::AnyKeyDown())    // spares most frames the look-up
        return false;
    Key bound;
    int32_t flags;
    // bound and flags have values only once TryGet has run, so everything below reads them behind
    // usable.
    const bool usable = !IsBlocked() && TryGet(name, bound, flags);
    if (key)
        *key = usable ? bound : Key::None;
    const bool isHeld = usable && (Input::KeyHeld(bound) || Input::KeyDown(bound));    // a tap may fall into one long frame
    return isHeld && CurrentFlags() == flags && !Talks(bound, flags);
}

bool ZelkKeyBindings::EscDown()
{
    // Reads Escape itself, not a stored shortcut. With a modifier held it counts only while
    // something is being typed.
    return TestDown("SYSTEM1") || (Input::KeyDown(Key::Escape) && (CurrentFlags() == FlagNone || AnyTyping()));
}

bool ZelkKeyBindings::ChatDown()
{
    // Has to come before Typing, which would refuse the Enter that ends a chat line whenever a
    // field has the focus. The stored shortcuts play no part meanwhile.
    if (Says(ChatTyping))
        return EnterDown();
    return !Typing() && (BindingDown("OPEN_CHAT1", Key::Return) || BindingDown("OPEN_CHAT2"));
}

bool ZelkKeyBindings::PassGate(double now)
{
    // One gate for all callers. A pass at 5.000 shuts it until 5.010: 5.005 is refused, 5.010
    // passes, and refusals do not prolong it. Rounding covers a second call at the same time,
    // where opens - now may come out slightly above Shut and look like a clock that went back.
    constexpr double Shut = 0.01, Rounding = 1e-9;
    static double opens = -1;
    if (now < opens && opens - now <= Shut + Rounding)    // a clock that went back opens it
        return false;
    opens = now + Shut;
    return true;
}

bool ZelkKeyBindings::IsBlocked() { return Says(Blocked); }
// The three widen step by step: IsBlocked is the hook alone, Typing adds text fields, AnyTyping
// adds the chat. What is blocked therefore counts as typing too.
bool ZelkKeyBindings::Typing() { return IsBlocked() || IsFieldFocused() || Input::TakesText(); }
bool ZelkKeyBindings::AnyTyping() { return Typing() || Says(ChatTyping); }

int32_t ZelkKeyBindings::CurrentFlags()
{
    const bool alt = AltHeld() || Input::KeyHeld(Key::AltGr);
    if (CtrlHeld())
        return alt ? FlagCtrlAlt : FlagCtrl;
    // Shift shows only without Ctrl and Alt: Ctrl and Shift together give FlagCtrl, so the exact
    // queries take them for Ctrl alone.
    return alt ? FlagAlt : ShiftHeld() ? FlagShift : FlagNone;
}

bool ZelkKeyBindings::IsActive(std::string_view name)
{
    // Released wins over KeptAfterRelease. Without a kept list every name that is not released is
    // active; with one, only the names on it.
    return !Released.contains(name) && (!KeptAfterRelease || KeptAfterRelease->contains(name));
}

bool ZelkKeyBindings::TryGet(std::string_view name, Key& key, int32_t& flags)
{
    key = Key::None;
    flags = FlagNone;
    if (!IsActive(name))
        return false;
    const int32_t value = Base::ParseInt(ZelkSettings::GetShortcut(name).value_or("")).value_or(0);
    // No shortcut, an unreadable one, 0 and negative numbers all end here as false.
    return value > 0 && Decode(value, key, flags);
}

bool ZelkKeyBindings::Decode(int32_t value, Key& key, int32_t& flags)
{
    // The last three digits are the key code, the thousands the flag: 2065 gives flag 2 and code
    // 65, which is Key::A. The remainder keeps the flag within 0 to 4.
    flags = value / 1000 % 5;
    key = FromVk(value % 1000);
    // Tab cannot be a shortcut by itself, only with a modifier.
    if (key == Key::Tab && flags == FlagNone)
        key = Key::None;
    return key != Key::None;
}

// Within a range the keys must follow each other in Key just as their codes do, for the distance
// from First is added to From: 67 becomes Key::A plus 2. The ranges do not overlap, so their order
// is free, and codes between them, such as 108, give None.
Key ZelkKeyBindings::FromVk(int32_t vk)
{
    struct Range {
        int32_t First, Last;
        Key From;
    };
    static constexpr Range Ranges[] = {{8, 9, Key::Backspace},
                                       {13, 13, Key::Return},
                                       {19, 19, Key::Pause},
                                       {27, 27, Key::Escape},
                                       {32, 32, Key::Space},
                                       {33, 33, Key::PageUp},
                                       {34, 34, Key::PageDown},
                                       {35, 35, Key::End},
                                       {36, 36, Key::Home},
                                       {37, 37, Key::Left},
                                       {38, 38, Key::Up},
                                       {39, 39, Key::Right},
                                       {40, 40, Key::Down},
                                       {45, 45, Key::Insert},
                                       {46, 46, Key::Delete},
                                       {48, 57, Key::D0},
                                       {65, 90, Key::A},
                                       {96, 105, Key::Pad0},
                                       {106, 106, Key::PadMultiply},
                                       {107, 107, Key::PadPlus},
                                       {109, 109, Key::PadMinus},
                                       {110, 110, Key::PadPeriod},
                                       {111, 111, Key::PadDivide},
                                       {112, 126, Key::F1},
                                       {144, 144, Key::NumLock},
                                       {145, 145, Key::ScrollLock},
                                       {186, 186, Key::Semicolon},
                                       {187, 187, Key::Equals},
                                       {188, 188, Key::Comma},
                                       {189, 189, Key::Minus},
                                       {190, 190, Key::Period},
                                       {191, 191, Key::Slash},
                                       {192, 192, Key::BackQuote},
                                       {219, 219, Key::LeftBracket},
                                       {220, 220, Key::Backslash},
                                       {221, 221, Key::RightBracket},
                                       {222, 222, Key::Quote}};
    for (const Range& range : Ranges)
        if (vk >= range.First && vk <= range.Last)
            return Key(int32_t(range.From) + vk - range.First);
    return Key::None;
}

// Holds for one name and one frame only, then lapses without being reset. The queries that ask it
// do so first, so neither Blocked, typing nor the stored shortcut can stop a test press.
bool ZelkKeyBindings::TestDown(std::string_view name) { return TestDownName == name && TestDownFrame == Time::Frame(); }

}
