#pragma once

#include "Features/Forge/ZelkFirstGuide.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"

namespace Zelk::UI {

class ZelkW5ZtlUi;

/// Shows the tips of ZelkFirstGuide as balloons on the forge window and the bag, and tells it what the player presses. A balloon
/// that goes for any other reason than the next tip stays away until the guide has a new one.
class ZelkW5FirstOpGuide : public Engine::Component {
public:
    static constexpr int32_t DataRightClickEquip = 101, DataRightClickStone = 102, DataEmbedMain = 201, DataEmbedLevelUp = 202,
                             DataDecomposeOk = 204, DataDecomposeGetBack = 205, DataDecomposeClose = 206, DataCompoundOk = 207,
                             DataCompoundGetBack = 208, DataEmbedOk = 209, DataEmbedGetBack = 210, DataStoneComposeOk = 211,
                             DataStoneComposeGetBack = 212, DataUpdateOk = 214, DataUpdateGetBack = 215, DataCheckupOk = 216,
                             DataCheckupGetBack = 217;
    static constexpr std::array OurData = {101, 102, 204, 205, 206, 207, 208, 209, 210, 211, 212, 214, 215, 216, 217, 201, 202};
    static constexpr int32_t NoPage = INT32_MIN;

    ZelkW5FirstOpGuide();
    static void Boot();
    static inline Ref<ZelkW5FirstOpGuide> Instance;
    static inline std::string Last;    // what it did last, for checks

    static int32_t TabOf(Ztl::ZelkGuideKind kind);
    static int32_t DataOf(const Ztl::ZelkGuideTip& tip, const Ztl::ZelkFirstGuide* guide);
    static std::string_view ControlName(const Ztl::ZelkGuideTip& tip);    // empty: none
    static bool Shown();

    bool Pending() const { return _tip && !_placed; }
    bool Mine() const { return _placed && _placed->Shown(); }
    void HideMine();

    void Enable() override;
    void Disable() override { _listening.clear(); }
    void Update() override;

private:
    void OnStarted(Ztl::ZelkGuideKind kind);
    void OnTip(const std::optional<Ztl::ZelkGuideTip>& tip);
    void OnClosed(ZelkW5GuideUser::Which balloon, int32_t data);
    void OnCardConfirmed(const std::string& kind);
    void HookZtl(const Ref<ZelkW5ZtlUi>& window);
    void Report(bool ok, int32_t page);
    bool LeftThePage(bool open);
    void WatchTheBag();
    Ref<Box> TargetInBag() const;
    Ref<Box> TargetInWindow() const;
    void TryPlace();

    ZelkW5Follower<Ztl::ZelkFirstGuide> _guide;
    std::vector<Base::Subscription> _listening;
    std::optional<Ztl::ZelkGuideTip> _tip;
    std::optional<ZelkW5GuideUser> _placed;
    Ref<ZelkW5ZtlUi> _hookedZtl;
    bool _pageWasShown = false, _ztlWasOpen = false;
    int32_t _lastBagTab = -1;
    int64_t _reopenBagFrame = -1;
};

}
