#pragma once

#include "Engine/Core/Component.h"
#include "Features/Season/LastStandRules.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Engine {
class SpriteRenderer;
}
namespace Zelk::Game {
class ZelkLabel;
}
namespace Zelk::Talvor {
class ZelkLastStandWall;
class ZelkTalvorBattle;
}
namespace Zelk::World {
struct ZelkCollection;
}

namespace Zelk::UI {

class ZelkW5BattleCard;
class HudPlaces;
class ZelkW5ZoneGraphic;
class ZelkWorldMapUi;

/// All that the player sees of the last stand: its card, zone and flag on radar and map, the wall, the flag over its carrier,
/// a warning outside the zone, and a banner when it begins.
class ZelkW5LastStandUi : public Engine::Component {
public:
    static inline Ref<ZelkW5LastStandUi> Instance;
    static inline std::function<float()> HpHook;    // for tests: the player's share of life
    static constexpr float BannerSeconds = 4;
    static constexpr int Order = 20;    // the radar's map has moved

    static Ref<ZelkW5LastStandUi> Build(const Ref<HudPlaces>& hud);
    ZelkW5LastStandUi();

    bool Visible() const { return _visible; }
    void ShowBanner();
    void Say(const std::string& text, bool band);
    std::string FlagGatherLabel(const World::ZelkCollection& collection);    // empty: it is not about the flag

    // Each is unset when it could not be built, or was not needed yet.
    Ref<ZelkW5BattleCard> Card;
    Ref<ZelkW5ZoneGraphic> RadarZone, MapZone;
    Ref<Talvor::ZelkLastStandWall> Wall;
    Ref<Box> RadarFlag, RadarHome, MapFlag, WarnRect, BannerRect;
    Ref<Engine::SpriteRenderer> HeadFlag;

    // For tests.
    std::vector<std::string> Said;    // the last 50
    int32_t DamagePops = 0;
    uint32_t HeadCarrier = 0;
    float BannerScale = 1;
    bool OutsideShown() const;
    bool BannerShown() const;
    std::string WarnTitle() const;
    std::string WarnBody() const;
    std::string BannerTitleText() const;
    float VignetteAlpha() const;

    void LateUpdate() override;
    void Destroyed() override;

private:
    static constexpr Vec2 BannerSize{820, 128};
    static constexpr float PopY = -66;

    struct Moment {    // what one frame shows
        const Talvor::LastStandState& State;
        double Now;
        bool Running;
        Talvor::LastStandRules::Circle Zone, Next;    // Next has no radius unless the zone is to shrink
        bool FlagIsMine;
    };
    struct FlagMark {    // on the radar or the map
        Ref<Image> Picture;
        ZelkW5Signature<bool, uint8_t> Drawn = {};
        void Show(const Talvor::LastStandState& state, int32_t px);
    };

    // ZelkW5LastStandUi.Layout.cpp
    void BuildRadar();
    void BuildWarning();
    void BuildBanner();
    void BuildMap();
    void PlaceBanner();
    static const std::shared_ptr<Sprite>& Vignette();

    // ZelkW5LastStandUi.Marks.cpp
    void UpdateRadar(const Moment& moment);
    void UpdateMap(const Moment& moment);
    void UpdateWall(const Moment& moment);
    void UpdateHead(const Talvor::LastStandState& state);
    void SetHead(uint32_t crid, int32_t camp);
    std::string FlagTip();

    // ZelkW5LastStandUi.cpp
    static Ref<ZelkGameClient> Client();
    static Ref<ZelkWorldMapUi> WorldMap();
    void OnFlag(const Talvor::FlagEvent& e);
    void OnPhase(uint8_t from, uint8_t to);
    void UpdateWarn(const Moment& moment);
    void Pop(const std::string& text);
    void UpdatePop();
    void UpdateBanner();
    void HideAll();

    Ref<HudPlaces> _hud;
    ZelkW5Follower<Talvor::ZelkTalvorBattle> _battle;
    bool _visible = false, _campsSafe = true;

    Ref<Box> _radarMarks, _mapLayer;
    Ref<Image> _radarHomeRing;
    FlagMark _radarFlagPicture, _mapFlagPicture;
    std::array<Ref<Box>, 2> _mapCamps;    // red, blue
    Ref<ZelkWorldMapUi> _map;             // that the layer stands on
    Ref<Game::ZelkLabel> _headPlate;
    int32_t _headCamp = -1;

    Ref<Image> _vignette;
    Ref<Label> _warnTitle, _warnBody, _pop, _bannerTitle, _bannerSub;
    ZelkW5Signature<int32_t, int32_t> _warned;
    double _bannerUntil = -1, _flashUntil = -1, _popAt = 0;    // unscaled times
    float _lastHp = -1;
};

}
