#pragma once

#include "Engine/Core/Component.h"
#include "UI/Season/ZelkW5RadarExtras.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

class HudPlaces;
class ZelkW5SeasonCard;
class ZelkW5SeasonWin;

/// Owns the season card's window, its card in the tracker and its button at the radar, and tells what happens in the season.
/// Nothing of it shows until the server has answered.
class ZelkW5TalvorSeasonUi : public Engine::Component, public ZelkW5RadarExtras {
public:
    static constexpr const char* ShortcutName = "TalvorSeason1";
    static constexpr Engine::Key DefaultKey = Engine::Key::U;
    static inline Ref<ZelkW5TalvorSeasonUi> Instance;

    static Ref<ZelkW5TalvorSeasonUi> Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud);
    static bool ShortcutPressed() { return KeyPressed(ShortcutName, DefaultKey); }
    ZelkW5TalvorSeasonUi();

    Ref<ZelkW5Windows> Host;
    Ref<ZelkW5SeasonWin> Win;    // either is unset when it could not be built
    Ref<ZelkW5SeasonCard> Card;
    bool Visible = false;
    std::vector<std::string> Shown;    // the last notices
    Talvor::ZelkTalvorSeason* Model() { return _model.Now(); }

    void Open(int tab);
    void Toggle();
    void Say(const std::string& text, bool band, bool toChat);
    void OnTierUp(uint8_t old, uint8_t tier, int32_t fresh);
    void OnState(uint8_t state, uint16_t season);
    void OnEndReward(uint8_t list, uint16_t rank, uint32_t score);

    void Update() override;
    void Destroyed() override;

private:
    std::vector<Base::Subscription> Bind(Talvor::ZelkTalvorSeason& season);
    void SetVisible(bool on);

    ZelkW5Follower<Talvor::ZelkTalvorSeason> _model;
    int32_t _claimable = 0;    // a frame ago
};

}
