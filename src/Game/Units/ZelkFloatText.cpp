/*
 * Spawns short-lived texts in the world, then moves, fades and sizes each one until it destroys
 * itself. Spawn builds the node, dresses its label and takes a shift on the screen from
 * PlaceInTurn, so that quick hits on one target don't cover each other. LateUpdate then derives
 * everything from the age, a share of its life.
 */
#include "Game/Units/ZelkFloatText.h"

#include "Base/Random.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/MainView.h"
#include "Game/Units/ZelkLabel.h"
#include "Presentation/Grafik/ZelkOlumGri.h"

namespace Zelk::Game {

using Engine::Ref;
using Engine::Vec3;

namespace {

/// How far a number is moved on the screen, in its own heights, so that those of one second don't lie on each other. Each
/// begins below the last one, which would be caught up with otherwise: they are fast at first.
Base::Vec2 PlaceInTurn(const Vec3& start)
{
    constexpr float near = 1.5f, seconds = 0.9f;
    constexpr Base::Vec2 places[] = {{}, {0, -1.1f}, {0, -2.2f}, {4.5f, 0}, {4.5f, -1.1f}, {4.5f, -2.2f}};
    struct Spot {
        Vec3 At;
        double Until = 0;
        size_t Place = 0;
    };
    static std::array<Spot, 8> spots;

    const double now = Engine::Time::Now();
    // The second test rejects an end that lies farther ahead than a fresh one could, as after the
    // clock was set back.
    const auto isLive = [&](const Spot& spot) { return now < spot.Until && spot.Until <= now + seconds; };
    auto spot = std::ranges::find_if(spots, [&](const Spot& each) { return isLive(each) && (each.At - start).Length() < near; });
    // A start within 1.5 of a live spot takes the place after that spot's last one: the third in a
    // row gets {0, -2.2}, the seventh begins again at {0, 0}.
    const size_t place = spot == spots.end() ? 0 : (spot->Place + 1) % std::size(places);
    if (spot == spots.end())
        spot = std::ranges::min_element(spots, {}, [&](const Spot& each) { return isLive(each) ? each.Until : 0; });
    *spot = {start, now + seconds, place};
    return places[place];
}

}

Ref<ZelkFloatText> ZelkFloatText::Spawn(const Vec3& worldPos, std::string_view s, const Engine::Color& c, float scale)
{
    static Base::Random dice;
    const Ref<Engine::Node> node = Engine::Node::Create("UcanSayi");
    node->SetPosition(worldPos + Vec3{dice.Range(-0.35f, 0.35f), 0, dice.Range(-0.2f, 0.2f)});
    node->SetScale(0);    // its size comes with the next view
    const Ref<Engine::Ui::WorldLabel> label = node->Add<Engine::Ui::WorldLabel>();
    ZelkLabel::Dress(*label);
    label->SetBold(true);
    const Base::Vec2 room{40, 8}, aside = PlaceInTurn(worldPos);
    label->SetRoom(room);
    // The pivot moves the text the opposite way: aside {4.5, -1.1} in a room of 40 by 8 gives
    // {0.3875, 0.6375}, which is to the right and down.
    label->SetPivot({0.5f - aside.X / room.X, 0.5f - aside.Y / room.Y});
    label->SetColor(c);
    label->SetText(s);
    const Ref<ZelkFloatText> text = node->Add<ZelkFloatText>();
    text->text = label;
    text->screenSize *= scale;
    text->_start = node->Position();
    text->_c = c;
    return text;
}

void ZelkFloatText::Enable() { Grafik::ZelkOlumGri::Register2D(&MyNode()); }
void ZelkFloatText::Disable() { Grafik::ZelkOlumGri::Unregister2D(&MyNode()); }

void ZelkFloatText::LateUpdate()
{
    constexpr float fadesFrom = 0.6f, settles = 0.12f;    // shares of its life
    _t += Engine::Time::Delta();
    const float age = _t / life;
    // Also true for NaN, which a life of 0 can give.
    if (!(age < 1))
        return MyNode().Destroy();
    // Fast at first, then slower: at half its life it has done three quarters of the rise, 1.2 of
    // 1.6.
    MyNode().SetWorldPosition(_start + Vec3{0, rise * (1 - (1 - age) * (1 - age)), 0});
    if (text)
        text->SetColor(_c.WithAlpha(age < fadesFrom ? 1 : (1 - age) / (1 - fadesFrom)));
    if (const MainView* view = MainView::Now()) {
        const float pop = age < settles ? 1 + 4 * (settles - age) : 1;
        MyNode().SetWorldRotation(view->Turn);
        MyNode().SetScale(view->HeightAt(MyNode().WorldPosition()) * screenSize * pop);
    }
}

}
