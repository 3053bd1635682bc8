#pragma once

#include "Base/Numbers.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::UI {

/// The window of the player's settings. Not built yet; others ask it for the view.
class ZelkW5SettingsUi {
public:
    static inline bool RenderOtherPlayers = true;    // not kept in the player's files
    static int32_t GameEyeState() { return Base::RoundToInt(Settings::ZelkSettings::GetFloat("ui_GameEyeState")); }
};

}
