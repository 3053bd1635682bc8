#pragma once

#include <array>

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class HudPlaces;

/// Three strips left of the radar, with an icon for each boost of a chance of success. It also finds a place for the VIP badge.
/// Kinds are those of ZelkSuccessBoost.
class ZelkW5BoostIcons : public Engine::Component {
public:
    static constexpr float StripW = 143, IconSize = 27, Gap = 5;
    static constexpr std::array<float, 5> IconX{116, 87, 58, 29, 0};
    static constexpr float LingShiY = Ztl::ZelkSuccessBoost::StripY(Ztl::ZelkSuccessBoost::BoostKind::LingShi),
                           JingShiY = Ztl::ZelkSuccessBoost::StripY(Ztl::ZelkSuccessBoost::BoostKind::JingShi);
    static constexpr float VipFallbackY = JingShiY + IconSize + Gap;
    static constexpr uint32_t IntroLingShi = Ztl::ZelkSuccessBoost::IntroText,
                              IntroJingShi = Ztl::ZelkSuccessBoost::JingShiIntroText;
    static constexpr const char *ColName = "#E5EF1C", *ColLeftLabel = "#FB0808", *ColIntro = "#EDB05F", *ColRoseName = "#EFBA00",
                                *ColRoseLeft = "#FB0808", *ColRoseIntro = "#EBA029";
    static constexpr const char* RosePic = "pic_enounce_rose_icon";

    static inline Ref<ZelkW5BoostIcons> Instance;
    static Ref<ZelkW5BoostIcons> Build(const Ref<HudPlaces>& hud);
    ZelkW5BoostIcons();

    static bool ArtLoaded();
    static const char* Vavozo(int32_t kind);    // the legacy dialog with its picture
    static std::shared_ptr<Sprite> IconSprite(int32_t kind);
    static int32_t Count(int32_t kind);    // that are shown
    static std::optional<Markup> TipText(int32_t kind, int32_t index);
    static Markup TipText(int32_t kind, const Markup& name, const Markup& left);

    void Refresh();
    void HoverIcon(int32_t kind, int32_t index);    // -1: none
    float RadarLeft() const;                        // how far its buttons reach out of the radar's box; never above 0
    void PlaceVip() { PlaceVip(RadarLeft() - Gap); }
    void PlaceVip(float stripRight);
    static Ref<Box> VipRect();
    bool VipFallback = false;    // it gives way to the target's frame

    // For tests.
    bool Hovering() const { return _hoverKind >= 0; }
    int32_t IconCount(int32_t kind) const;
    Ref<Box> StripRect(int32_t kind) const { return _strips.at(size_t(kind)).Rect; }
    Ref<Box> IconRect(int32_t kind, int32_t i) const;
    std::shared_ptr<Sprite> IconSpriteOf(int32_t kind) const;
    void TestHover(int32_t kind, int32_t i) { HoverIcon(i < 0 ? -1 : kind, i); }

    void Update() override;

private:
    class Hover;
    struct Strip {
        Ref<Box> Rect;
        std::array<Ref<Box>, IconX.size()> Icons;
    };

    void MakeStrip(int32_t kind);
    void UpdateTip();

    Ref<HudPlaces> _hud;
    ZelkW5Follower<Ztl::ZelkSuccessBoost> _module;
    std::array<Strip, 3> _strips;
    int32_t _hoverKind = -1, _hoverIndex = -1;
    std::optional<Markup> _lastTip;
    double _next = 0;
};

}
