#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkQuests;

bool ZelkQuestPathTest::IsFast() { return IsOn("-zelkHizli"); }
bool ZelkQuestPathTest::IsHelped() { return IsFast() || IsOn("-zelkGmDovus"); }

Routine ZelkQuestPathTest::Hasten()
{
    Chat(".god 1");
    co_await Seconds(0.8);
    Step(IsFast() ? "hızlı mod: ölümsüzlük, ışınlanma, zayıf canavarlar" : "GM dövüş kipi: ölümsüzlük, zayıf canavarlar");
    co_await RaiseTo(IntArg("-zelkHizliSv", 0));
    if (const std::string done = Engine::Application::Argument("-zelkZincirBitmis"); !done.empty()) {
        Chat(".mtaskfin " + done);
        co_await Seconds(1.5);
    }
    if (const int32_t start = IntArg("-zelkZincirBasla", 0); start > 0)
        co_await JumpTo(start);
}

Routine ZelkQuestPathTest::RaiseTo(int32_t level)
{
    const int32_t before = client->combat->Level;
    if (before >= level)
        co_return;
    Chat(Format(".levelup {0}", level - before));
    co_await WaitFor([&] { return client->combat->Level >= level; }, 10, Format("hızlı mod: sv {0} → {1}", before, level));
}

/// Makes it the only part of the story, unless the character has come so far.
Routine ZelkQuestPathTest::JumpTo(int32_t id)
{
    const auto quests = ZelkQuests::Instance;
    if (quests->Find(id))
        co_return Step(Format("zincir başlangıcı {0}: karakter zaten orada ({1})", id, quests->Summary()));
    while (const Quest quest = Current()) {
        const int32_t old = quest->Id;
        Chat(Format(".mtaskdel {0}", old));
        co_await WaitFor([&] { return !quests->Find(old); }, 5, Format(".mtaskdel {0}", old));
        if (quests->Find(old))
            co_return;
    }
    Chat(Format(".mtask {0}", id));
    co_await WaitFor([&] { return quests->Find(id) != nullptr; }, 10, Format("hızlı mod: zincir {0}'den başlıyor", id));
}

/// "-zelkAtla 20042>20043,…": parts that are known to be broken on a server, and what follows them.
Routine ZelkQuestPathTest::SkipBroken(Quest quest)
{
    const std::string pairs = Engine::Application::Argument("-zelkAtla");
    for (const std::string_view pair : Base::Split(pairs, ',')) {
        const auto ids = Base::Split(pair, '>');
        if (!IsHelped() || ids.size() != 2 || Base::ParseInt(ids[0]) != quest->Id)
            continue;
        Step(Format("hızlı mod: {0} '{1}' atlanıyor → {2}", quest->Id, quest->Name(), ids[1]));
        co_return co_await JumpTo(Base::ParseInt(ids[1]).value_or(0));
    }
}

/// The last steps are still the player's own.
Routine ZelkQuestPathTest::Approach(Quest quest)
{
    constexpr float far = 20, aside = 6;
    const auto goal = quest->TryGetGoal();
    if (!goal)
        co_return;
    const Vec2 place{goal->X, goal->Z};
    if (client->SceneId != goal->Scene)
        co_await Goto(goal->Scene);
    if ((Here() - place).Length() > far)
        co_await Tp(place - Vec2{aside, 0});
}

/// One that stands after a while loses its life, and what still stands then falls.
void ZelkQuestPathTest::Weaken(const Npc& monster, double fought)
{
    constexpr double patience = 10;
    if (!IsHelped() || monster->dead)
        return;
    if (_weakened.insert(monster->crid).second)
        Chat(".npchp 1");
    else if (fought > patience && _killed.insert(monster->crid).second)
        Chat(".kill");
}

}
