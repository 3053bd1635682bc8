#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::Talvor {
class ZelkTalvorSeason;
enum class TalvorPlatPhase;
}

namespace Zelk::UI {

class HudPlaces;

/// The pass outside its window: a chip behind names, a mark on its depot tab, its notices, and the re-roll of a task.
class ZelkW5TalvorPlatUi : public Engine::Component {
public:
    static constexpr float ChipH = 21;
    static inline Ref<ZelkW5TalvorPlatUi> Instance;
    static inline std::function<std::optional<bool>(uint32_t crid)> TargetPlatOverride;

    static Ref<ZelkW5TalvorPlatUi> Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud);
    ZelkW5TalvorPlatUi();

    Ref<Box> SelfChip, TargetChip, DepotMark;
    bool DepotEnded = false;    // the marked tab is that of a pass that has ended
    std::vector<std::string> Shown;

    bool SelfChipShown() const;
    bool TargetChipShown() const;
    bool DepotMarkShown() const;
    std::string DepotTip() const;
    static void ForgetDepot(uint32_t roleId);

    /// Asks the player first. Afterwards the server tells how many re-rolls are left; if it doesn't, it is asked.
    static void Reroll(uint16_t task);
    static inline float RerollPushWait = 3;
    static inline int32_t RerollFallbacks = 0;
    static inline bool RerollRefreshing = false;

    void Update() override;

private:
    using Season = Talvor::ZelkTalvorSeason;

    void AttachTargetChip();
    void TickTargetChip(const Season* season);
    int32_t DepotTabOf(const Season* season);
    void TickDepotMark(const Season* season);
    void AttachDepotMark();
    void TickReroll(Season* season);
    void OnPhase(const Season& season, Talvor::TalvorPlatPhase old, Talvor::TalvorPlatPhase now);

    static inline uint16_t _rerollAsked = 0;
    static inline int32_t _pushesAtSend = 0;

    ZelkW5Follower<Season> _season;
    ZelkW5Refresh _slow{0.2f};
    Ref<Label> _selfName, _targetName;
    std::pair<uint32_t, int32_t> _stored;    // the role, and what was last saved for it
    int32_t _depotTab = 0;
    double _refreshAt = 0;
    bool _fallbackAsked = false;
};

}
