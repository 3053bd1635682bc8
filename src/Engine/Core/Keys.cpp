/*
 * Builds a table from key code to key name while compiling and looks names up in it. Codes without
 * a name, such as the gaps between the groups, keep an empty string, which is also the answer for
 * a code outside the table.
 */
#include "Engine/Core/Keys.h"

#include <array>

namespace Zelk::Engine {

namespace {

constexpr auto names = [] {
    std::array<std::string_view, size_t(Key::Last) + 1> all;
    // Gives consecutive codes their names, so each list must keep the order of the enum without
    // gaps. A list that ran past the table would not compile.
    const auto from = [&](Key first, std::initializer_list<std::string_view> names) {
        size_t at = size_t(first);
        for (const std::string_view name : names)
            all[at++] = name;
    };
    const struct {
        Key key;
        std::string_view name;
    } single[] = {{Key::Backspace, "Backspace"},
                  {Key::Tab, "Tab"},
                  {Key::Clear, "Clear"},
                  {Key::Return, "Return"},
                  {Key::Pause, "Pause"},
                  {Key::Escape, "Escape"},
                  {Key::Space, "Space"},
                  {Key::Quote, "Quote"},
                  {Key::Comma, "Comma"},
                  {Key::Minus, "Minus"},
                  {Key::Period, "Period"},
                  {Key::Slash, "Slash"},
                  {Key::Semicolon, "Semicolon"},
                  {Key::Equals, "Equals"},
                  {Key::LeftBracket, "LeftBracket"},
                  {Key::Backslash, "Backslash"},
                  {Key::RightBracket, "RightBracket"},
                  {Key::BackQuote, "BackQuote"},
                  {Key::Delete, "Delete"}};
    for (const auto& each : single)
        all[size_t(each.key)] = each.name;
    from(Key::D0, {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"});
    from(Key::A, {"A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M",
                  "N", "O", "P", "Q", "R", "S", "T", "U", "V", "W", "X", "Y", "Z"});
    from(Key::Pad0, {"Pad0", "Pad1", "Pad2", "Pad3", "Pad4", "Pad5", "Pad6", "Pad7", "Pad8", "Pad9", "PadPeriod", "PadDivide",
                     "PadMultiply", "PadMinus", "PadPlus", "PadEnter", "PadEquals"});
    from(Key::Up, {"Up", "Down", "Right", "Left", "Insert", "Home", "End", "PageUp", "PageDown"});
    from(Key::F1, {"F1", "F2", "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12", "F13", "F14", "F15"});
    from(Key::NumLock, {"NumLock", "CapsLock", "ScrollLock", "RightShift", "LeftShift", "RightControl", "LeftControl", "RightAlt",
                        "LeftAlt", "RightCommand", "LeftCommand", "LeftWindows", "RightWindows", "AltGr"});
    // A list of its own, since the one before ends with AltGr at 313 and Help is 315: code 314
    // stays empty.
    from(Key::Help, {"Help", "Print", "SysReq", "Break", "Menu"});
    return all;
}();

}

// A negative code turns into a huge size_t and so fails the same test as one above Key::Last.
std::string_view NameOf(Key key) { return size_t(key) < names.size() ? names[size_t(key)] : std::string_view(); }

}
