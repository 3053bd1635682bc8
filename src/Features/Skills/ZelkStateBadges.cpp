/*
 * Keeps a row of state icons with countdowns over a unit, turned to the camera. Show fills the
 * badges in use, lays the row out only when their number or the kind of their content changes,
 * then places it. LayOut has to come before Place, which relies on the lowest point measured
 * there. Badges are made on demand and kept for reuse. The row's node must have a parent, since
 * the unit is read from it unchecked.
 */
#include "Features/Skills/ZelkStateBadges.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::Skills {

using Engine::Node;
using Engine::Vec3;

std::function<bool()> ZelkStateBadges::Hidden = &Game::ZelkLabel::ScreenHiddenNow;

namespace {

constexpr int32_t Endless = -1, Untold = -2;    // in place of seconds
constexpr float Spacing = 1.15f;                // of the size
constexpr float TextDrop = 0.19f, TextSize = 0.2f;

int32_t SecondsOf(const ZelkActiveState& state, double now)
{
    // Rounded up: 2.1 seconds left show as 3, and 0 appears only once the time is over. The upper
    // bound keeps the cast within int32_t.
    return state.Infinite      ? Endless
           : state.EndTime < 0 ? Untold
                               : int32_t(std::ceil(std::clamp(float(state.EndTime - now), 0.0f, 1e9f)));
}

}

ZelkStateBadges::View ZelkStateBadges::View::OfThisFrame()
{
    const Ref<Engine::Camera> camera = CameraProvider ? CameraProvider() : Engine::Camera::Main();
    return {camera ? camera->MyNode().WorldRotation() : Engine::Quat(), Engine::Time::Now(), Hidden && Hidden()};
}

void ZelkStateBadges::Show(const StateList& states, const View& view)
{
    // A hidden row counts as empty, so one LayOut switches its badges off and it isn't placed
    // until it returns.
    const size_t count = view.IsHidden ? 0 : std::min(states.size(), MostBadges);
    bool isRearranged = count != _shown;
    for (size_t i = 0; i < count; i++) {
        if (i == _items.size())
            _items.push_back(MakeBadge(i));
        // No short circuit here: each badge must be filled, even when the row is already known to
        // change.
        isRearranged |= Fill(_items[i], *states[i], view.Now);
    }
    if (isRearranged)
        LayOut(count);
    if (count > 0)
        Place(view.Turn);
}

ZelkStateBadges::Badge ZelkStateBadges::MakeBadge(size_t index)
{
    const Ref<Node> node = MyNode().AddChild(Base::Format("durum{0}", index));
    const Badge badge{node->Add<Engine::SpriteRenderer>(), node->AddChild("sn")->Add<Engine::Ui::WorldLabel>()};
    badge.Text->SetFont(Game::ZelkLabel::Font());
    badge.Text->SetFontSize(10 * TextSize);
    badge.Text->SetOutline(0.22f, {0, 0, 0, 0.9f});
    badge.Text->SetWrap(false);
    badge.Text->SetAlign(Engine::Ui::Align::Top);
    badge.Text->SetPivot({0.5f, 1});
    return badge;
}

/// Whether the row has to be laid out anew: a number that only counts down needs the room that it had.
bool ZelkStateBadges::Fill(Badge& badge, const ZelkActiveState& state, double now)
{
    const int32_t seconds = SecondsOf(state, now);
    const bool isOther = badge.StateId != state.StateId;
    if (!isOther && seconds == badge.Seconds)
        return false;
    if (isOther)
        badge.Icon->Sprite = state.Icon();
    badge.Text->SetText(seconds >= 0         ? std::to_string(seconds)
                        : seconds == Endless ? "∞"
                        : badge.Icon->Sprite ? ""
                                             : state.Name());
    badge.StateId = state.StateId;
    // Going from 10 to 9 keeps the layout, while a change to or from Untold swaps a number for a
    // name or for nothing. The exchange stands first so that the new seconds are stored in either
    // case.
    return (std::exchange(badge.Seconds, seconds) == Untold) != (seconds == Untold) || isOther;
}

void ZelkStateBadges::LayOut(size_t count)
{
    _shown = count;
    // _lowest is about to change, so the position kept by Place no longer holds.
    _placed.Good = false;
    _lowest = 0;
    for (size_t i = 0; i < _items.size(); i++) {
        const Badge& badge = _items[i];
        Node& node = badge.Icon->MyNode();
        node.SetActive(i < count);
        if (i >= count)
            continue;
        const auto& icon = badge.Icon->Sprite;
        // Makes the icon as wide as size: 50 pixels at 100 per unit are 0.5 wide, and 0.36 * 100 /
        // 50 = 0.72 brings that to 0.36.
        const float scale = icon ? std::max(size * icon->PixelsPerUnit / icon->Size().X, 0.001f) : 1;
        node.SetPosition({size * Spacing * (float(i) - float(count - 1) / 2), 0, 0});
        node.SetScale(scale);
        // The text hangs on the scaled icon node, so its drop and scale are divided by that scale
        // to keep all texts equally large.
        badge.Text->MyNode().SetPosition({0, -TextDrop / scale, 0});
        badge.Text->MyNode().SetScale(1 / scale);

        _lowest = std::min(_lowest, icon ? badge.Icon->LocalBounds().Min().Y * scale : -size / 2);
        if (!badge.Text->Text().empty())
            _lowest = std::min(_lowest, badge.Text->LocalBounds().Min().Y - TextDrop);
    }
}

void ZelkStateBadges::Place(const Engine::Quat& turn)
{
    const Node& unit = *MyNode().Parent();
    const float top = PlateTop();
    if (_placed.Good && _placed.Turn == turn && _placed.Top == top && _placed.UnitMoves == unit.MoveCount())
        return;
    _placed = {turn, unit.MoveCount(), top, true};

    // A camera that looks down leans the row back, so that it reaches less far down.
    const float reach = -_lowest * (turn * Vec3{0, 1, 0}).Y;
    const Vec3 feet = unit.WorldPosition();
    // Cancels the unit's own scale: under a unit twice as large, a height of 3 above the feet
    // becomes 1.5 here and 3 again in the world.
    const float scale = 1 / std::max(unit.World().Right.Length(), 0.01f);
    const Engine::Quat back = unit.WorldRotation().Inverse();
    MyNode().SetScale(scale);
    MyNode().SetRotation(back * turn);
    MyNode().SetPosition(back * Vec3{0, (top + Gap + reach - feet.Y) * scale, 0});
}

float ZelkStateBadges::PlateTop()
{
    constexpr float usualLine = 1.257f, monsterShare = 0.85f;
    const Node& unit = *MyNode().Parent();
    if (!std::exchange(_labelSought, true))
        _label = unit.FindBelow<Game::ZelkLabel>(true);
    if (_label && _label->text) {
        // Measured again only when the name changes. An empty name has height 0, for which
        // usualLine stands in below.
        if (const std::string& name = _label->text->Text(); name != _measured) {
            _measured = name;
            _labelHeight = name.empty() ? 0 : _label->text->PreferredHeight();
        }
        const Engine::Matrix& plate = _label->MyNode().World();
        return plate.Position.Y + (_labelHeight > 0.01f ? _labelHeight : usualLine) * plate.Up.Length();
    }
    const auto avatar = unit.Find<Game::ZelkAvatar>();
    const auto npc = unit.Find<Game::ZelkNpc>();
    return unit.WorldPosition().Y
           + (avatar ? Game::ZelkHeaderHeight::Plate(avatar)
              : npc  ? Game::ZelkHeaderHeight::Npc(npc)
                     : height * (isMonster ? monsterShare : 1));
}

}
