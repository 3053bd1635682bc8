#pragma once

#include <cstdint>
#include <string_view>

namespace Zelk::Engine {

/// The codes are stored in settings: they never change. Letters and signs have the code of their lower-case character.
enum class Key : int16_t {
    None = 0, Backspace = 8, Tab = 9, Clear = 12, Return = 13, Pause = 19, Escape = 27, Space = 32,
    Quote = 39, Comma = 44, Minus = 45, Period = 46, Slash = 47,
    D0 = 48, D1, D2, D3, D4, D5, D6, D7, D8, D9,
    Semicolon = 59, Equals = 61, LeftBracket = 91, Backslash = 92, RightBracket = 93, BackQuote = 96,
    A = 97, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Delete = 127,
    Pad0 = 256, Pad1, Pad2, Pad3, Pad4, Pad5, Pad6, Pad7, Pad8, Pad9,
    PadPeriod, PadDivide, PadMultiply, PadMinus, PadPlus, PadEnter, PadEquals,
    Up = 273, Down, Right, Left, Insert, Home, End, PageUp, PageDown,
    F1 = 282, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, F13, F14, F15,
    NumLock = 300, CapsLock, ScrollLock, RightShift, LeftShift, RightControl, LeftControl, RightAlt, LeftAlt,
    RightCommand, LeftCommand, LeftWindows, RightWindows, AltGr, Help = 315, Print, SysReq, Break, Menu,
    Last = 322,
};

std::string_view NameOf(Key key);    // "LeftShift"; empty for a code without a key

}
