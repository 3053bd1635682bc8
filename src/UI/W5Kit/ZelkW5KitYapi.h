#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::UI {

class ZelkUiWindow;

/// Kit windows: rebuilt after legacy dialogs, with the same names for window and controls, so that those who drive the legacy
/// dialog find them. They look like the rest of the interface.
namespace ZelkW5KitYapi {

constexpr float Pad = 10, BtnW = 96, BtnH = 28, BtnGap = 16, SmallBtn = 28, Slot = 41, SlotGap = 18, BarGap = 8, ColGap = 8,
                BtnSmallW = 64, TabH = 28;
constexpr float AuditMinW = 90, AuditSmallMinW = 60, AuditMinH = 26,
                AuditMinTabH = 26;    // tests look that no control is smaller
float HeaderH();

constexpr bool Primary = true, Plain = false;    // of buttons
constexpr bool Gold = true;                      // of labels

struct NewButton {
    std::string_view Name;
    std::string Text;
    std::function<void()> Click;
    bool Primary = false;
};

// x and y are counted from the upper left corner.
Ref<ZelkUiWindow> Window(const Ref<Box>& parent, std::string_view name, Vec2 size, Vec2 anchor, Vec2 pivot);
Ref<ZelkW5Button> Button(const Ref<Box>& parent, std::string_view name, std::string_view text, bool primary,
                         std::function<void()> click, float x = 0, float y = 0, float w = BtnW, float h = BtnH);
Ref<ZelkW5Button> SmallButton(const Ref<Box>& parent, std::string_view name, std::string_view text, bool primary,
                              std::function<void()> click, float x, float y);
Ref<UI::Button> Header(const Ref<ZelkUiWindow>& w, std::string_view title,
                       std::string_view closeName);    // returns the close button
Ref<UI::Button> Close(const Ref<ZelkUiWindow>& w, std::string_view closeName);
Ref<Box> CellFrame(const Ref<Box>& parent, std::string_view name, float x, float y);
Ref<UI::Label> Label(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h,
                     Align a = Align::MidlineLeft, bool gold = false);

// Pictures of the legacy dialogs.
std::shared_ptr<Sprite> VavozoSprite(std::string_view window, std::string_view child);    // null when there is none
Ref<Image> Drawing(const Ref<Box>& parent, std::string_view name, std::shared_ptr<Sprite> s, float x, float y,
                   float rowH = 0);    // as large as it is; in the middle of a row of that height

// Rows of buttons, centred in a width.
std::vector<Ref<ZelkW5Button>> Buttons(const Ref<Box>& parent, const std::vector<NewButton>& wanted);    // not placed yet
std::vector<Ref<ZelkW5Button>> ButtonRow(const Ref<Box>& parent, float y, const std::vector<NewButton>& wanted);
float RowStart(float w, int n);
float CommonWidth(const std::vector<Ref<ZelkW5Button>>& bs);                  // that fits all their texts
float EvenRow(float w, float y, const std::vector<Ref<ZelkW5Button>>& bs);    // returns that; an unset one leaves a gap

}

class ZelkW5KitPlaka : public Engine::Component {};      // marks the plate of a kit window
class ZelkW5KucukDugme : public Engine::Component {};    // marks a small button

}
