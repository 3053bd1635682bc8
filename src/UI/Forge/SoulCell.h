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

    static SoulCell Framed(const Ref<Box>& parent, std::string_view name, Vec2 at, Click click,
                           Hover hover);    // a right click takes its item back
    /// Of a legacy dialog; unset for a missing one. `rightKey`: the text for what a right click does, if it does anything.
    static SoulCell On(const Ref<Box>& control, Click click, Hover hover, std::string_view rightKey = "");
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

/// Dressing the legacy dialogs of star souls. Controls that a dialog lacks are passed over, and give unset references.
namespace SoulDialog {

constexpr float TextPx = 15;

Ref<ZelkUiWindow> Place(const Ref<Box>& scaled, std::string_view dialog, std::string_view name,
                        std::string_view ground);                                                       // dragged anywhere
void Frame(const Ref<ZelkUiWindow>& dialog, std::string_view titleKey, std::function<void()> close);    // in place of its own
Ref<Label> Text(const Ref<ZelkUiWindow>& dialog, std::string_view control, const Color& color, bool shadow);
Ref<ZelkW5Button> MainButton(const Ref<ZelkUiWindow>& dialog, std::string_view control, std::string_view key,
                             std::function<void()> click);
std::string ButtonText(const Ref<ZelkUiWindow>& dialog, std::string_view control);
void CellGround(const SoulCell& cell, std::string_view name, const Engine::Rect& at);          // right below the cell
std::shared_ptr<Sprite> Cut(const std::shared_ptr<Sprite>& from, const Engine::Rect& part);    // from its lower left corner
void Open(const Ref<ZelkGameUi>& ui, const Ref<Box>& window);    // as a left window, in the middle of the screen

}

/// What these windows ask of the own character.
namespace SoulOwner {

bool InWorld(const ZelkGameUi& ui);
bool Dead(const ZelkGameUi& ui);
int32_t Level(const Ref<ZelkGameClient>& client);    // 0: unknown
std::optional<uint32_t> Gid();

}

}
