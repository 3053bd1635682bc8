#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <unordered_map>

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::Talvor {
class ZelkTalvorCollection;
}

namespace Zelk::Titles {
class ZelkTitles;
}

namespace Zelk::UI {

class ZelkNameplateRing;
class HudPlaces;
class ZelkW5NotifyDot;
class ZelkW5ProfileFrame;

/// Shows what players wear of the collection, on portraits and around names, and tells of what was unlocked.
class ZelkW5TalvorCollectionUi : public Engine::Component {
public:
    static inline Ref<ZelkW5TalvorCollectionUi> Instance;
    static inline float TitleQuiet = 6;    // what a title brings along stays off the band for so many seconds
    static inline std::function<bool()> CampSceneOverride;

    static Ref<ZelkW5TalvorCollectionUi> Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud);
    static bool CampScene();    // players are masked here, and so are their looks
    static bool CharWinOpen();

    ZelkW5TalvorCollectionUi();

    Ref<ZelkW5ProfileFrame> PlayerFrame, TargetFrame;
    Ref<ZelkW5NotifyDot> MenuDot;
    int32_t Unseen = 0;    // unlocked since the collection was last looked at
    std::vector<std::string> Shown, Banded;

    uint16_t RingFrame(uint32_t crid) const;    // what it should show
    uint16_t RingOf(uint32_t crid) const;       // what it does show
    Ref<ZelkNameplateRing> Ring(uint32_t crid) const;

    void Update() override;

private:
    void AttachTarget();
    void ShowPortraits(const Talvor::ZelkTalvorCollection* collection);
    void ScanRings(const ZelkGameClient& client);
    void ApplyRing(uint32_t crid, const Ref<Game::ZelkAvatar>& avatar, uint16_t frame);
    void OnTitleUnlocked(uint16_t id);
    void OnItemUnlocked(uint8_t kind, uint16_t id);

    ZelkW5Follower<Talvor::ZelkTalvorCollection> _collection;
    ZelkW5Follower<Titles::ZelkTitles> _titles;
    ZelkW5Refresh _scan{0.25f};
    double _lastTitleAt = -99;
    std::unordered_map<uint32_t, Ref<ZelkNameplateRing>> _rings;
};

}
