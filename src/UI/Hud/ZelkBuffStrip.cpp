/*
 * Shows the player's current states as a row of icons with their remaining time. Build makes all
 * cells in advance and hides them; Update refills them from the left four times a second and hides
 * the rest. Each cell hands its name and time to a BuffTip, which shows them while the pointer is
 * over the icon. A negative time stands throughout for a state without an end.
 */
#include "UI/Hud/ZelkBuffStrip.h"

#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Handlers.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI {

using namespace HudParts;
using Skills::ZelkSkillStates;

// The tooltip of one cell. Tell keeps the newest name and time even while the box is hidden, so
// PointerEntered can write them at once; an open box is rewritten on the spot.
class ZelkBuffStrip::BuffTip : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    void Tell(std::string_view name, float seconds)
    {
        _name = name;
        _seconds = seconds;
        if (IsOn(_box))
            Write();
    }

    void PointerEntered(PointerEvent&) override
    {
        // Built when the pointer first comes and kept afterwards, so the other methods must allow
        // for an unset box.
        if (!_box) {
            _box = ZelkW5Ui::R("Ipucu", Box::Of(MyNode()), BottomLeft, {0, -14}, {160, 34}, TopLeft);
            FramedPanel(_box);
            _text = ZelkUiKit::Text(Stretch("Metin", _box, 6, 3, 6, 3), "", 12, {}, Align::TopLeft);
            ZelkW5OverlayLayer::Make(_box, 0, /*blocksWorld*/ false);    // phones have the tracker there
            _box->SetScale(ZelkW5Mobil::On() ? 1.6f : 1);
        }
        Write();
        _box->SetActive(true);
    }

    void PointerLeft(PointerEvent&) override { Disable(); }

    void Disable() override
    {
        if (_box)
            _box->SetActive(false);
    }

private:
    void Write() const
    {
        // A state without an end shows its name alone. Other times are rounded up, so 2.1 seconds
        // read as 3.
        _text->SetText(
            _seconds < 0 ? Markup::Plain(_name)
                         : ZelkUiKit::Own(Markup("{0}\n<size=85%>{1} sn</size>")).With(_name, Base::ToInt(std::ceil(_seconds))));
    }

    std::string _name;
    float _seconds = -1;
    Ref<Box> _box;
    Ref<Label> _text;
};

Ref<ZelkBuffStrip> ZelkBuffStrip::Build(const Ref<Box>& parent, Vec2 pos)
{
    // The twelfth cell begins at 11 * 27 = 297 and ends at 321, just within the root's width of
    // 324. More cells or a wider step need a wider root.
    constexpr float step = 27, size = 24;
    const Ref<Box> root = Pinned("DurumSeridi", parent, TopLeft, pos, {324, 38});
    const Ref<ZelkBuffStrip> strip = root->Add<ZelkBuffStrip>();
    for (size_t i = 0; Cell & cell : strip->_cells) {
        const Ref<Box> box = TL(Base::Format("Durum{0}", i), root, step * float(i), 0, size, size);
        cell.Icon = Icon(box, nullptr);
        Catch(box);
        cell.Time =
            ZelkUiKit::Text(Box::Create("Sure", box, {BottomLeft, BottomRight, TopCenter, {}, {8, 13}}), "", 10, {}, Align::Top);
        if (ZelkW5Mobil::On()) {    // larger letters only have room on the icon
            cell.Time->Box().SetPlace({BottomLeft, BottomRight, BottomCenter, {}, {0, 18}});
            cell.Time->SetAlign(Align::Bottom);
            cell.Time->SetAutoSize(10, ZelkW5Mobil::Grown(10));
        }
        cell.Time->SetOutline(0.25f, {0, 0, 0});
        cell.Time->SetWrap(false);
        cell.Tip = box->Add<BuffTip>();
        box->SetActive(false);
        i++;
    }
    return strip;
}

std::string ZelkBuffStrip::TimeText(float seconds)
{
    if (seconds < 0)
        return {};
    // From 60 seconds on, whole minutes are shown, rounded up: 61 seconds give 2 minutes, while
    // 59.2 seconds still give 60 as seconds.
    return seconds >= 60 ? ZelkUiText::T("W5.HUD.MINUTES", Base::ToInt(std::ceil(seconds / 60)))
                         : Base::ToText(Base::ToInt(std::ceil(seconds)));
}

void ZelkBuffStrip::Update()
{
    if (Engine::Time::Unscaled() < _next)
        return Engine::Rest();
    _next = Engine::Time::Unscaled() + 0.25f;
    size_t filled = 0;
    if (const Ref<ZelkSkillStates> states = ZelkSkillStates::Instance) {
        states->showBadges = false;    // they would tell the same
        for (const auto& state : states->Self()) {
            const auto icon = state->Icon();
            // A state without an icon takes no cell, so no gap appears in the row. Once all cells
            // are filled, further states are left out.
            if (!icon || filled == _cells.size())
                continue;
            const float left = state->Infinite ? -1 : state->Remaining();
            const Cell& cell = _cells[filled++];
            cell.Icon->SetSprite(icon);
            cell.Time->SetText(TimeText(left));
            cell.Tip->Tell(state->Name(), left);
        }
    }
    // Also reached when there are no states at all; `filled` is then 0 and the whole row is
    // hidden.
    Shown = int32_t(filled);
    for (size_t i = 0; i < _cells.size(); i++)
        _cells[i].Icon->MyNode().SetActive(i < filled);
}

}
