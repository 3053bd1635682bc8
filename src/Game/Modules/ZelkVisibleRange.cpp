/*
 * Listens to the settings from entering the world until leaving it, and sends the range to the
 * server when KVisibleRange changes. It goes as a whole number in a 16-bit word; one that isn't
 * finite goes as 0.
 */
#include "Game/Modules/ZelkVisibleRange.h"

#include "Base/Numbers.h"

namespace Zelk::Game {

void ZelkVisibleRange::OnEnteredWorld()
{
    if (_settings.Over())
        _settings = Settings::ZelkSettings::Changed.Subscribe([this](const std::string& key) { OnSetting(key); });
}

void ZelkVisibleRange::OnSetting(const std::string& key)
{
    if (key != Settings::ZelkSettings::KVisibleRange || !Link.InWorld)
        return;
    const float range = Range();
    const uint16_t whole = std::isfinite(range) ? uint16_t(Base::ToInt(range)) : 0;
    Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_GS_VISIBLERANGE, whole, None, None, {},
             Base::Format("görüş mesafesi {0} (AY.66)", whole));
}

}
