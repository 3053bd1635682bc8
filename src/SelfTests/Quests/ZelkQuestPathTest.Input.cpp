#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/RealInput.h"
#include "UI/Forge/ZelkW5ZtlUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Ui::Box;
using Engine::Ui::Hit;
using Engine::Ui::Label;

namespace {

std::vector<Hit> HitsOn(const Box& box) { return Engine::Ui::EventSystem::Current()->HitsAt(Eyes::MiddleOf(box)); }
bool Reaches(const std::vector<Hit>& hits, const Box& box) { return !hits.empty() && hits[0].Node->IsBelow(box.MyNode()); }

std::string Names(const std::vector<Hit>& hits)
{
    constexpr size_t most = 3;
    std::vector<std::string> names;
    for (size_t i = 0; i < std::min(most, hits.size()); i++)
        names.push_back(hits[i].Node->Name);
    return Base::Join(names, " > ");
}

}

/// Only where a player's click would land. What keeps it from there is an issue, and the caller goes on by code.
Routine ZelkQuestPathTest::Click(Ref<Engine::Component> target, std::string what, bool* reached)
{
    if (reached)
        *reached = false;
    const Ref<Box> box = target && target->MyNode().Active() ? Box::Of(target->MyNode()) : nullptr;
    if (!box) {
        const Ref<Box> twin = target ? W5Twin(*target) : nullptr;
        if (!twin)
            co_return co_await Issue("tiklama", what, "'" + what + "' tıklanamadı: öğe yok ya da gizli");
        Step("'" + what + "': eski öğe gizli → W5 eşi '" + twin->MyNode().Name + "'");
        co_return co_await Click(twin, what + " [W5]", reached);
    }
    std::vector<Hit> hits = HitsOn(*box);
    if (hits.empty()) {
        const Vec2 at = Eyes::MiddleOf(*box);
        co_return co_await Issue("tiklama", what, Format("'{0}' ({1:0}, {2:0}): ışın hiçbir öğeye ulaşmadı", what, at.X, at.Y));
    }
    if (!Reaches(hits, *box) && box->MyNode().IsBelow(*hits[0].Node)) {    // it may only just have appeared
        const std::string first = hits[0].Node->Name;
        co_await Frames(2);
        if (!box || !box->MyNode().Active())
            co_return Step("'" + what + "': öğe tıklanmadan yenilendi/yok oldu → kod yolu");
        hits = HitsOn(*box);
        if (Reaches(hits, *box))
            Step("'" + what + "': ilk karede ışın üst öğeye gitti (" + first + "), bir kare sonra tutturuldu");
    }
    if (!Reaches(hits, *box))
        co_return co_await Issue("ust_uste", what,
                                 "'" + what + "' üstünde başka öğe var: '" + (hits.empty() ? "" : hits[0].Node->Name) + "' ("
                                     + Names(hits) + ")");
    co_await Hands::Click(box);
    if (reached)
        *reached = true;
}

/// A point within a control, such as a link in its text.
Routine ZelkQuestPathTest::ClickAt(Ref<Box> target, Vec2 point, std::string what)
{
    const Hit hit = Engine::Ui::EventSystem::Current()->TopHit(point);
    if (!hit || !target || !hit.Node->IsBelow(target->MyNode()))
        co_return co_await Issue(
            "ust_uste", what,
            Format("'{0}' ({1:0}, {2:0}): ışın {3} gitti", what, point.X, point.Y, hit ? hit.Node->Name : "boşluğa"));
    Step(Format("tık: {0} ({1:0}, {2:0}) → {3}", what, point.X, point.Y, hit.Node->Name));
    co_await Hands::Click(point);
}

/// What the player sees in the place of a hidden legacy control: the one with the same caption, if a click reaches it.
Ref<Box> ZelkQuestPathTest::W5Twin(const Engine::Component& hidden)
{
    const auto captions = hidden.MyNode().All<Label>(true);
    const std::string caption = captions.empty() ? "" : captions[0]->ShownText();
    const Ref<Box> label = caption.empty() ? nullptr : Eyes::FindText(caption);
    const std::vector<Hit> hits = label ? HitsOn(*label) : std::vector<Hit>();
    return !hits.empty() && label->MyNode().IsBelow(*hits[0].Node) ? Box::Of(*hits[0].Node) : nullptr;
}

/// One of the forge that can be pressed now; unset: none.
Ref<Engine::Ui::Button> ZelkQuestPathTest::W5ZtlButton(std::string_view name)
{
    const auto window = UI::ZelkW5ZtlUi::Instance;
    const Ref<Box> rect = window ? window->WindowRect() : nullptr;
    if (!rect)
        return nullptr;
    const auto buttons = rect->MyNode().All<Engine::Ui::Button>();
    const auto found = std::ranges::find_if(
        buttons, [name](const auto& each) { return each->MyNode().Name == name && each->MyNode().Active() && each->Usable(); });
    return found == buttons.end() ? nullptr : *found;
}

/// With -zelkRealKeys the window system sends it, as long as the game is in front.
Routine ZelkQuestPathTest::Key(Engine::Key key)
{
    constexpr double arrival = 0.1;
    if (!_realKeys || !RealInput::IsForeground()) {
        _keysCode++;
        co_return co_await Hands::Press(key);
    }
    _keysSent++;
    RealInput::Key(RealInput::VkOf(key));
    co_await Engine::RealSeconds(arrival);
}

}
