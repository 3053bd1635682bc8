#pragma once

#include "Engine/Core/Component.h"
#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// A cell of the windows for cimelia and star souls. It shows an item; what a click means is the window's matter.
struct SoulCell {
    using Click = std::function<void(bool right)>;
    using Hover = std::function<void(bool on)>;

    Ref<Box> frame;
    Ref<Image> icon, lockIcon, clock;    // the last two after AddHatching

    static SoulCell Framed(const Ref<Box>& parent, std::string_view name, Vec2 at, Click click, Hover hover);
    static SoulCell On(const Ref<Box>& control, Click click, Hover hover);    // of a legacy dialog; unset for a missing one
    void AddHatching();

    void Show(const Items::ItemPtr& item) const;
    void ShowLock(bool locked) const;
    void ShowClock(float remaining, float duration) const;    // off unless both are above 0
    bool HasIcon() const;
    bool Locked() const;
    float Clock() const;    // the share that is left; 0 while it is off
};

/// The item tooltip, as far as one window has opened it.
class CellTip {
public:
    void Show(const Ref<Box>& root, const SoulCell& cell, const Items::ItemPtr& item);    // nothing without an item
    void Claim(const SoulCell& cell) { _at = cell.frame; }                                // the window has shown one itself
    bool IsAt(const SoulCell& cell) const { return _at && _at == cell.frame; }
    void HideAt(const SoulCell& cell);
    void Hide();

private:
    Ref<Box> _at;
};

/// What these windows ask of the own character.
namespace SoulOwner {

bool InWorld(const ZelkGameUi& ui);
bool Dead(const ZelkGameUi& ui);
int32_t Level(const Ref<ZelkGameClient>& client);    // 0: unknown
std::optional<uint32_t> Gid();

}

}
