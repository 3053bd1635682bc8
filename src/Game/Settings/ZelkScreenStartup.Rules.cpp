/*
 * Turns the stored window settings and a display's size into a window shape; apart from
 * NativeSize, which asks the engine, the results depend on the arguments alone. HasChoice and
 * IsDesktopChoice tell what the player chose, StoreAsDesktop tells whether stored sizes can be
 * dropped in favour of the desktop's, and Resolve gives the final size and mode.
 */
#include "Game/Settings/ZelkScreenStartup.h"

#include "Base/Numbers.h"
#include "Game/Settings/ZelkIniFile.h"

namespace Zelk::Settings {

using Engine::Screen::Resolution;

int32_t ZelkScreenStartup::Num(Stored raw, int32_t otherwise)
{
    const auto value = ZelkIniFile::TryFloat(raw);
    return value ? Base::RoundToInt(*value) : otherwise;
}

bool ZelkScreenStartup::HasChoice(Stored windowed, Stored width, Stored height)
{
    if (!windowed && !width)
        return height.has_value();
    const bool untouched = windowed && width && height && Num(windowed, -1) == 0 && Num(width, -1) == LeastWidth
                           && Num(height, -1) == LeastHeight;    // as an installer leaves the file
    return !untouched;
}

bool ZelkScreenStartup::IsDesktopChoice(Stored windowed, Stored width, Stored height)
{
    // A stored 0 for windowed without any size is a choice, yet it still means the desktop's
    // resolution.
    return !HasChoice(windowed, width, height) || (!width && !height && Num(windowed, 0) == 0);
}

bool ZelkScreenStartup::StoreAsDesktop(Stored windowed, Stored width, Stored height, int32_t nativeWidth, int32_t nativeHeight)
{
    if (!width || !height || Num(windowed, 0) != 0)
        return false;
    const int32_t w = Num(width, 0), h = Num(height, 0);
    return (w == nativeWidth && h == nativeHeight) || w < LeastWidth || h < LeastHeight;
}

ZelkScreenStartup::Shape ZelkScreenStartup::Resolve(bool windowed, int32_t width, int32_t height, int32_t nativeWidth,
                                                    int32_t nativeHeight)
{
    nativeWidth = std::max(nativeWidth, LeastWidth);
    nativeHeight = std::max(nativeHeight, LeastHeight);
    // One side that is too small discards both: 1920x500 on a 2560x1440 display gives 2560x1440,
    // while 3000x1000 on 1920x1080 is merely cut to 1920x1000.
    if (width < LeastWidth || height < LeastHeight) {
        width = nativeWidth;
        height = nativeHeight;
    }
    return {std::min(width, nativeWidth), std::min(height, nativeHeight), windowed ? Mode::Windowed : Mode::Borderless};
}

Resolution ZelkScreenStartup::NativeSize()
{
    for (const auto source : {&Engine::Screen::DisplaySize, &Engine::Screen::MainDisplaySize})
        if (const Resolution size = source(); size.Width >= 1 && size.Height >= 1)
            return size;
    return Engine::Screen::Current();
}

}
