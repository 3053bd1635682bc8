#pragma once

/// A type that is cloned, or read from a text asset, names its members once:
///
///     template <typename Visit>
///     static void Fields(Visit visit)
///     {
///         visit("speed", &ZelkRain::Speed);
///         visit("target", &ZelkRain::Target);    // a Ref to something inside a cloned template points into the clone
///     }
///
/// A derived type calls the Fields of its base first. Members that are not named keep their defaults.
namespace Zelk::Engine {

template <typename T>
concept HasFields = requires { T::Fields([](const char*, auto) {}); };

}
