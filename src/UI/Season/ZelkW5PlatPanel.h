/*
 * Declares the pass tab and the chip that the tab puts beside the player's name. Build returns a
 * component that drives itself: Update calls Refresh every frame, and the _drawn signature stands
 * between that call and the actual rewriting of widgets. The getters read back what the widgets
 * hold, not the season, so they reflect the last drawing.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Signature.h"

#include <functional>

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

class ZelkW5ProfileFrame;

/// The small plate that says "PLAT".
namespace ZelkW5PlatChip {

constexpr float Aspect = 128 / 31.0f;
// Keeps the proportions of 128 to 31, so a height of 31 gives a width of 128.
constexpr float Width(float h) { return h * Aspect; }
Ref<Box> Create(const Ref<Box>& parent, float x, float y, float h, std::string_view name);

}

/// The pass's tab: how the player looks with it, how long it lasts, and what it gives.
class ZelkW5PlatPanel : public Engine::Component {
public:
    static constexpr float LeftW = 380, RowH = 80, Gap = 8;

    static Ref<ZelkW5PlatPanel> Build(const Ref<Box>& parent, float w, float h, std::function<Talvor::ZelkTalvorSeason*()> model);
    static uint16_t PlatFrameId();    // 0: the collection has none for the pass
    static uint16_t PlatBadgeId();

    void Refresh();
    // Forgets the last key, so the first Refresh after the tab is shown again draws even if the
    // inputs are the same.
    void Enable() override { _drawn.Clear(); }
    void Update() override { Refresh(); }

    std::string CaptionText() const;
    std::string HeadText() const;
    std::string DetailText() const;
    std::string NameText() const;
    std::string HowText() const;
    std::string EmptyText() const;
    std::string FairText() const;
    std::vector<std::string> Perks() const;
    // Counts visible cells by formatting all their lines, so it costs more than a size lookup and
    // gives 0 while they are hidden.
    size_t PerkCount() const { return Perks().size(); }
    bool FrameAnimated() const;
    bool FrameShown() const;
    bool BadgeShown() const;
    bool ChipShown() const;

private:
    using Season = Talvor::ZelkTalvorSeason;
    struct Perk {
        std::string_view Key;
        Ref<Box> Rect, On, Lock;
        Ref<Image> Icon;
        Ref<Label> Title, Body;
    };

    void BuildStatus(const Ref<Box>& left);
    void BuildPerk(const Ref<Box>& cell, std::string_view key);
    void BuildFairPlay();
    void ShowLook(const Season* s, const std::string& name, std::shared_ptr<Sprite> portrait);
    void ShowPerks(const Season* s);

    std::function<Season*()> _m;
    Ref<Box> _fair, _chip;
    Ref<Label> _cap, _name, _head, _detail, _how, _empty, _fairText, _fairCap;
    Ref<Image> _portrait, _badge;
    Ref<ZelkW5ProfileFrame> _frame;
    std::vector<Perk> _rows;
    // The types follow the order of the key in Refresh: version, phase, minutes left, name hash,
    // portrait address. Change both together.
    ZelkW5Signature<int32_t, int32_t, int64_t, size_t, const Sprite*> _drawn;
};

}
