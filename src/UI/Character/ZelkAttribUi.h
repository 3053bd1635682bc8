/*
 * Declares a panel that holds a draft of attribute points until it is applied. The label, button
 * and draft arrays share one index, the stat, and Update redraws them when _dirty is set.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>

namespace Zelk::Character {
class ZelkAttrib;
}

namespace Zelk::UI {

/// The attributes beside the legacy equipment window. With "-zelkAttribAllot" free points can be given out there.
class ZelkAttribUi : public Engine::Component {
public:
    static constexpr size_t Stats = 4;    // strength, wisdom, dexterity, constitution

    ZelkAttribUi();
    static Ref<ZelkAttribUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static bool AllotEnabled();
    static std::string L(uint32_t id, std::string_view fallback);

    Ref<Box> Panel;
    bool Visible() const;
    std::array<int32_t, Stats> Draft() const { return _draft; }
    std::string Text() const;

    void Step(size_t stat, int32_t change);
    void Apply();
    void Redraw();
    // Nothing is redrawn while the panel does not run, so the first Update after it is enabled has
    // to catch up.
    void Enable() override { _dirty = true; }
    void Update() override;

private:
    void BuildControls();
    int32_t Drafted() const { return _draft[0] + _draft[1] + _draft[2] + _draft[3]; }
    std::string Derived(const Character::ZelkAttrib& attrib) const;

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Character::ZelkAttrib> _attrib;
    std::array<Ref<Label>, Stats> _lab, _val;
    std::array<Ref<Button>, Stats> _minus, _plus;
    // Points chosen but not yet sent. Step keeps each entry at 0 or above.
    std::array<int32_t, Stats> _draft{};
    Ref<Label> _free, _derived;
    Ref<Button> _apply;
    bool _dirty = true;
};

}
