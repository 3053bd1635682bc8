/*
 * Speeds up a run through the quests with chat commands that raise the level, teleport, weaken or
 * kill opponents and swap quests. Most commands are followed by a wait or a test on the client's
 * own state, since the chat call itself reports nothing back here. Each kind of help is counted
 * and also noted under the quest it served, and BoostOf and BoostSummary turn those notes into
 * text. GmMode covers the help in fights and with levels, while teleporting needs FastMode.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;
using Quests::ZelkQuests;

bool ZelkQuestPathTest::FastMode() { return Engine::Application::HasArgument("-zelkHizli"); }
// The fast mode includes this one, but not the other way round. With "-zelkGmDovus" alone,
// FastTravel does nothing and he walks.
bool ZelkQuestPathTest::GmMode() { return FastMode() || Engine::Application::HasArgument("-zelkGmDovus"); }

Routine ZelkQuestPathTest::FastSetup()
{
    Chat(".god 1");
    co_await Seconds(0.8);
    Step(FastMode()
             ? "hızlı mod AÇIK: .god 1 (ölümsüzlük), ışınlanma .goto/.tp, saldırılan canavara .npchp 1 (8 sn sonra .kill), "
               "seviye tabanı .levelup"
             : "GM dövüş kipi AÇIK (normal yürüyüş, ışınlanma YOK): .god 1, saldırılan canavara .npchp 1 (8 sn sonra "
               ".kill), seviye tabanı .levelup");
    // Without the argument the level asked for is 0, which LevelTo takes as already reached.
    co_await LevelTo(IntArg("-zelkHizliSv", 0), "başlangıç seviyesi");
    const int32_t start = IntArg("-zelkZincirBasla", 0);
    // The story is only moved forward. For a start of 20050, holding 20050 itself or being at
    // 20060 leaves everything as it is, while being at 20040 leads to the jump.
    if (const Quest now = ActiveMain(); start > 0 && (Find(start) || (now && now->Id > start))) {
        Step(Format("zincir başlangıcı {0}: karakter zaten orada ya da ileride ({1})", start, ZelkQuests::Instance->Summary()));
    } else if (start > 0) {
        co_await ChainJump(start);
        Boost("baslangic", start);
        Step(Format("hızlı mod: zincir {0}'den başlıyor (.mtask {0}; önceki görevler {1}) → {2}", start,
                    Engine::Application::HasArgument("-zelkZincirBitmis") ? ".mtaskfin ile" : "BAYRAKSIZ",
                    ZelkQuests::Instance->Summary()));
    }
    // A value that begins with '-' looks like the next switch and isn't sent as a quest.
    if (const std::string done = Engine::Application::Argument("-zelkZincirBitmis"); !done.empty() && !done.starts_with('-')) {
        Chat(".mtaskfin " + done);
        co_await Seconds(1.5);
        Step("hızlı mod: .mtaskfin " + done + " (önceki görevler bitmiş kayıt; istemciye ileti yok)");
    }
}

Routine ZelkQuestPathTest::LevelTo(int32_t need, std::string why)
{
    const int32_t before = client->combat->Level;
    if (before >= need)
        co_return;
    // The command takes the difference and not the level itself: from 12 to 15 it sends 3.
    Chat(Format(".levelup {0}", need - before));
    co_await WaitFor([&] { return client->combat->Level >= need; }, 10, Format("hızlı mod seviye {0}", need));
    if (Engine::Application::HasArgument("-zelkSeviyeEkran")) {    // the effect, and what is left of it
        co_await Seconds(0.3);
        co_await Shot(Format("p52_seviye_{0}_a.png", client->combat->Level));
        co_await Seconds(0.7);
        co_await Shot(Format("p52_seviye_{0}_b.png", client->combat->Level));
    }
    const Quest m = ActiveMain();
    _boostLv++;
    Boost("sv");
    // Reads the level again instead of writing down the one asked for, so the record shows what
    // was really reached. Without an active main quest it stands under 0.
    _levelUps.push_back(Format("{0}: sv {1} → {2} ({3})", m ? m->Id : 0, before, client->combat->Level, why));
    Step(Format("hızlı mod: .levelup {0} ({1}): sv {2} → {3}", need - before, why, before, client->combat->Level));
}

/// Makes it the only part of the story. What follows a part that is left out may well have a lower number.
Routine ZelkQuestPathTest::ChainJump(int32_t q)
{
    while (const Quest old = ActiveMain()) {
        // Kept as a number, because the wait has to go on asking for the quest after it has left
        // the log.
        const int32_t id = old->Id;
        Chat(Format(".mtaskdel {0}", id));
        co_await WaitFor([id] { return !Find(id); }, 5, Format(".mtaskdel {0}", id));
        // Gives up if the quest is still there. The loop would otherwise find it again without
        // end, and the new quest would be added beside it.
        if (Find(id))
            co_return;
    }
    Chat(Format(".mtask {0}", q));
    co_await WaitFor([q] { return Find(q) != nullptr; }, 10, Format(".mtask {0}", q));
}

/// "-zelkAtla 20079>20084,…": parts that are known to be broken on a server, and what follows them.
Routine ZelkQuestPathTest::SkipIfListed(Quest m)
{
    const std::string pairs = Engine::Application::Argument("-zelkAtla");
    // The parts are views into the string above, which is why that string has its own name and
    // outlives the loop.
    for (const std::string_view pair : Base::Split(pairs, ',')) {
        const auto ids = Base::Split(pair, '>');
        // "20079>20084" gives two parts and 20084 as what follows. An entry with any other number
        // of parts, or without a readable number, is passed over.
        const auto to = ids.size() == 2 ? Base::ParseInt(ids[1]) : std::nullopt;
        if (!to || Base::ParseInt(ids[0]) != m->Id)
            continue;
        Warn(Format("hızlı mod: {0} '{1}' bilinen kırılma (kanalda) → atlanıyor: .mtaskdel {0} + .mtask {2} (bitmiş kaydı YOK)",
                    m->Id, m->Name(), *to));
        _skipped.push_back(Format("{0}>{1}", m->Id, *to));
        // Noted under both quests, the one left out and the one that took its place, so either
        // shows in the summary that it wasn't played in the ordinary way.
        Boost("atlandi", m->Id);
        Boost("atlama_ile_verildi", *to);
        co_return co_await ChainJump(*to);
    }
}

/// Some parts begin only at a higher level.
Routine ZelkQuestPathTest::NoMainLevel()
{
    constexpr int32_t most = 3;
    // Nothing here sets the counter back, so these three levels are shared by all calls and don't
    // start afresh with each quest.
    if (!GmMode() || _noMainLv == most)
        co_return;
    _noMainLv++;
    co_await LevelTo(client->combat->Level + 1, "sonraki ana görev gelmedi");
    // The list is requested after the level has been raised, because the next part may only be
    // offered from that level on.
    ZelkQuests::Instance->RequestList();
    co_await WaitFor([this] { return ActiveMain() != nullptr; }, 8, "seviye sonrası ana görev", Soft);
}

int32_t ZelkQuestPathTest::ExpectedLevel(int32_t q)
{
    constexpr std::pair<int32_t, int32_t> rows[] = {// from a quest on
                                                    {20000, 5},  {20012, 9},  {20019, 12}, {20041, 13}, {20066, 14}, {20072, 15},
                                                    {20089, 17}, {20090, 18}, {20110, 19}, {20123, 21}, {20125, 22}, {20171, 23},
                                                    {20180, 24}, {20188, 25}, {20192, 26}, {20200, 27}, {20205, 28}, {20250, 8},
                                                    {20271, 28}, {20312, 14}, {20323, 28}};
    int32_t level = 1;
    // Runs through to the end, so the last row that starts at or below the quest wins: 20100 gets
    // 18 from 20090, and 20260 gets 8 from 20250. A new row must keep the quest numbers ascending,
    // though the levels needn't be. Below 20000 the result is 1.
    for (const auto& [from, expected] : rows)
        level = q >= from ? expected : level;
    return level;
}

/// Between open scenes, and within one. The last steps are still the player's own.
Routine ZelkQuestPathTest::FastTravel(int32_t scene, Vec2 place, float near)
{
    constexpr float arrived = 8;
    // Returning without a word is the ordinary case outside the fast mode, so callers must still
    // be able to cover the way themselves.
    if (!FastMode() || !InWorld())
        co_return;
    if (const int32_t from = client->SceneId; scene != from) {
        if (!IsOpenScene(scene) || !IsOpenScene(from))
            co_return;
        // The level comes before the jump, so that the scene's own level is reached when he asks
        // to enter it.
        co_await LevelTo(SceneLevel(scene), Format("sahne {0} seviyesi", scene));
        co_await Jump(scene, 45, Format(".goto {0}", scene), Soft);
        if (client->SceneId != scene)
            co_return Warn(Format("hızlı mod: .goto {0} olmadı (sahne {1}) → yürüyerek", scene, client->SceneId));
        co_await Seconds(1.5);
        _boostTp++;
        Boost("goto");
        Step(Format("hızlı mod: .goto {0} → {1}", from, scene));
    }
    if ((Here() - place).Length() <= near)
        co_return;
    // A path still under way would go on steering him from the old place after the teleport.
    Systems::ZelkSystems::Instance->AutoPath()->Cancel("hızlı mod ışınlanma");
    const Vec2 from = Here();
    // Tries a point 1.5 to one side, then the place itself, then the other sides. Once he is
    // within 8 of the place, the remaining points are passed over.
    for (const Vec2 aside : {Vec2{1.5f, 0}, Vec2{}, Vec2{-1.5f, 0}, Vec2{0, 1.5f}, Vec2{0, -1.5f}})
        if ((Here() - place).Length() > arrived)
            co_await Tp(place + aside);
    _boostTp++;
    // Counts only teleports within a scene, while the counter above also includes jumps between
    // scenes.
    _tps++;
    Boost("tp");
    Step(Format("hızlı mod: .tp ({0:F0}, {1:F0}) → ({2}, {3}) {4}", from.X, from.Y, place.X, place.Y,
                (Here() - place).Length() <= arrived ? "tamam" : "OLMADI, yürüyerek devam"));
}

/// Once the first one of a kind has fallen by hand. In a room it would take those who are to be fought.
bool ZelkQuestPathTest::KillAllNow(int32_t killsBefore)
{
    constexpr double pause = 6;
    // Kills must have grown since the caller's count: with 4 before, it takes a fifth. The pause
    // keeps a caller that asks again and again from sending the command more than once in 6
    // seconds.
    if (!GmMode() || !IsOpenScene(client->SceneId) || client->combat->Kills <= killsBefore || Unscaled() - _lastKillAll < pause)
        return false;
    _lastKillAll = Unscaled();
    Chat(".kill all");
    _boostKill++;
    Boost("kill_all");
    return true;
}

void ZelkQuestPathTest::FastHit(const Npc& t, double fought)
{
    constexpr uint32_t byHand[] = {14058, 12064, 12066, 16002, 16003, 16004, 16005, 16011}, recovers = 34031;
    constexpr double first = 1.5, again = 5, patience = 8, patienceWithTough = 60;
    constexpr float near = 9;
    // Those in the list get no help at all, and nobody gets any in the first 1.5 seconds of a
    // fight.
    if (!GmMode() || !t || t->dead || fought < first || std::ranges::find(byHand, t->excelId) != std::end(byHand))
        return;
    const bool isTough = t->excelId == recovers;
    // Asking changes the answer: the first call for a crid enters it and gives true. Later calls
    // give true only for the tough one, and only when more than 5 seconds have passed since the
    // last command.
    const auto isWhole = [&] { return _npcHpDone.insert(t->crid).second || (isTough && Unscaled() - _lastRepeatHp > again); };
    // The target is compared first, so that somebody who isn't selected isn't entered and doesn't
    // lose the single chance.
    if (client->combat->Target() == t && isWhole()) {
        _lastRepeatHp = Unscaled();
        Chat(".npchp 1");
        _boostHp++;
        Boost("npchp");
    } else if (DistanceTo(t) < near && fought > (isTough ? patienceWithTough : patience) && _npcKillDone.insert(t->crid).second) {
        // The last resort, once per crid: within 9 and after 8 seconds, or after 60 for the tough
        // one. The crid is entered last in the condition, so being too far away doesn't use it up.
        Chat(".kill");
        _boostKill++;
        Boost("kill");
        Step("hızlı mod: '" + t->displayName + "' 8 sn'de ölmedi → .kill");
    }
}

void ZelkQuestPathTest::Boost(const std::string& what, int32_t quest)
{
    // A negative number stands for the main quest active at the moment, and without one the note
    // goes under 0. The notes form a set, so a help given ten times is still named once.
    const Quest m = quest < 0 ? ActiveMain() : nullptr;
    _boost[quest >= 0 ? quest : m ? m->Id : 0].insert(what);
}

std::string ZelkQuestPathTest::BoostOf(int32_t q) const
{
    // Searches instead of indexing, so that asking about a quest without help doesn't create an
    // entry for it.
    const auto found = _boost.find(q);
    return found == _boost.end() ? "" : " [hızlı: " + List(found->second, "+") + "]";
}

std::string ZelkQuestPathTest::BoostSummary() const
{
    if (!GmMode())
        return "";
    std::vector<std::string> each;
    for (const auto& [quest, what] : _boost)
        each.push_back(Format("{0}:{1}", quest, List(what, "+")));
    // The doubled braces print as plain ones around the last value, which gives a list such as
    // {20079:atlandi}.
    return Format("; hızlı mod: ışınlanma {0}, npchp {1}, kill {2}, seviye {3}, atlanan {4} [{5}]; görev başına {{{6}}}",
                  _boostTp, _boostHp, _boostKill, _boostLv, _skipped.size(), Base::Join(_skipped, "; "), Base::Join(each, " "));
}

}
