/*
 * Plays the activity calendar against a live server. Play checks the client's table, asks for the
 * list by the real clock, and picks one timed activity that has a place to go to. The later steps
 * lean on that choice: the server's clock is turned to ten minutes after its start, and its hours,
 * announcement, counter and teleport are tried in turn. The steps share the client's calendar
 * through M() and the last command's answer in reply. At the end the server's clock is released
 * and the list asked for again, so the order in Play matters.
 */
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Features/Activity/ZelkActivity.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Crafts/CraftPart.h"

#include <set>

namespace Zelk::SelfTests {

using Activity::ActivityStatus;
using Activity::ZelkActivity;
using Activity::ZelkActivityEntry;
using Base::Format;
using Engine::Routine;

namespace {

/// The calendar of activities: what the server says is open, its announcement, how often one has taken part, and the way there.
class ActivityTest final : public CraftPart {
    Routine Play() override;
    Routine Ask(std::string what);
    Routine SetClock(int32_t hour, int32_t minute);
    void Table();
    void CheckHours(const ZelkActivityEntry& open);
    Routine Announce(ZelkActivityEntry activity);
    Routine Count(int32_t group);
    Routine Join(ZelkActivityEntry activity);

    ZelkActivity& M() const { return *SA->Activity; }
};

const SocialPart::Entry<ActivityTest> activityTest("etkinlik");

Routine ActivityTest::Play()
{
    Table();
    co_await Ask("gerçek saat");
    json.Set("list", M().ListCount > 0);
    const auto all = M().Entries();
    // Goto has to be there because Join dereferences it without asking.
    const auto timed = std::ranges::find_if(all, [](const ZelkActivityEntry& each) { return !each.AllDay && each.Goto; });
    if (timed == all.end())
        co_return Fail("saatli ve git hedefli bir etkinlik yok (SpecialTipInfo okunamadı?) → katıl uçtan uca sınanamadı");
    co_await SetClock(timed->BeginHour, timed->BeginMinute + 10);
    // An answer of any kind counts here; whether the clock really moved shows in CheckHours.
    json.Set("gm", !reply.empty());
    co_await Ask(Format("{0:00}:{1:00}", timed->BeginHour, timed->BeginMinute + 10));
    CheckHours(*timed);
    co_await Announce(*timed);
    co_await Count(timed->Group);
    co_await Join(*timed);
    std::string why;
    // No reward can be claimed from here, so the pass is a refusal, and why holds its reason for
    // the report.
    const bool claims = Taken(M().ClaimReward(timed->Id), why);
    Check(!claims, "ClaimReward yerel ret");
    Step("ödül: " + why + " — uçtan uca sınanamaz (GS-ETKINLIK §6.5)");
    json.Set("reward", false);
    co_await Gm(".etkinlik saat kapat", "etkinlik saati");
    co_await Ask("gerçek saat (geri)");
}

void ActivityTest::Table()
{
    const auto* const table = ZelkActivity::Table();
    // A set, since several rows may belong to one group: rows in groups 1, 1 and 2 make two.
    std::set<int32_t> groups;
    if (table)
        for (const auto& row : table->Rows)
            groups.insert(table->GroupOf(row.Id));
    Check(table && !table->Rows.empty(), Format("istemci tablosu ActivityInfo.bin {0} satır, {1} grup, {2} ipucu",
                                                table ? table->Rows.size() : 0, groups.size(), table ? table->TipCount() : 0));
    json.Set("table", table ? int64_t(table->Rows.size()) : 0);
}

Routine ActivityTest::Ask(std::string what)
{
    // Read before the query goes out, so that the wait below ends on a list that came after it and
    // not on an older one.
    const int32_t before = M().ListCount;
    Sends(what, [this] { return M().Query(); });
    co_await WaitFor([&] { return M().ListCount > before; }, 6, what + ": 4577 → 13823");
    const size_t listed = M().ServerList ? M().ServerList->size() : 0;
    const auto open = M().Running();
    std::vector<std::string> first;
    // At most eight go into the report; min keeps first() within a shorter list.
    for (const ZelkActivityEntry& each : std::span(open).first(std::min<size_t>(open.size(), 8)))
        first.push_back(Format("{0} '{1}' {2}", each.Id, each.Name(), each.TimeText()));
    Check(listed > 0, Format("13823 {0} satır (bugün listede), açık {1}: {2}", listed, open.size(), Base::Join(first, ", ")));
}

Routine ActivityTest::SetClock(int32_t hour, int32_t minute)
{
    // Not a coroutine itself: it hands on the routine of Gm, and the caller's co_await waits for
    // that.
    return Gm(Format(".etkinlik saat {0:00}{1:00}", hour, minute), "etkinlik saati");
}

void ActivityTest::CheckHours(const ZelkActivityEntry& open)
{
    ZelkActivityEntry closed = open;    // in the server's list, which says no more than that it isn't on
    closed.InServerList = true;
    closed.ServerOpen = false;
    // Begin() and End() are added to midnight as minutes, so a start at 12:30 is 750. One minute
    // before and one after must give NotStarted and Ended, although the server's flags are the
    // same both times.
    const Base::DateTime begin = Base::DateTime::Now().Date().AddMinutes(open.Begin()),
                         end = Base::DateTime::Now().Date().AddMinutes(open.End());
    const auto before = ZelkActivity::StatusOf(closed, true, begin.AddMinutes(-1));
    const auto after = ZelkActivity::StatusOf(closed, true, end.AddMinutes(1));
    Check(before == ActivityStatus::NotStarted && after == ActivityStatus::Ended,
          Format("{0} {1}: önce {2}, sonra {3}", open.Id, open.TimeText(), NameOf(before), NameOf(after)));

    std::vector<std::string> wrong;
    size_t listed = 0, allDay = 0;
    for (const ZelkActivityEntry& each : M().Entries()) {
        // Judged by whole hours, and only for activities that don't run past midnight. With an
        // open one that begins at 12, one from 10 to 12 is earlier and one from 13 to 14 is later;
        // one from 12 to 13 or from 22 to 2 is neither and isn't judged.
        const bool isEarlier = each.EndHour <= open.BeginHour && each.BeginHour < each.EndHour;
        const bool isLater = each.BeginHour > open.BeginHour && each.BeginHour < each.EndHour;
        const bool mayRun = each.Id == open.Id || each.AllDay;
        allDay += each.AllDay;
        listed += !mayRun && (isEarlier || isLater) && !each.ServerOpen && each.InServerList;
        // The chosen activity and those of the whole day must be running; of the others, the
        // earlier and later ones must not be flagged open by the server.
        if (mayRun ? each.Status != ActivityStatus::Running : (isEarlier || isLater) && each.ServerOpen)
            wrong.push_back(each.ToString());
    }
    // Both counts must be above zero, or an empty list would pass with nothing wrong in it.
    Check(wrong.empty() && listed > 0 && allDay > 0,
          Format("{0:00}:{1:00}: {2} '{3}' {4} sürüyor (sunucu açık bayrağı); {5} gün boyu sürüyor, {6} listede, kapalı {7}",
                 open.BeginHour, open.BeginMinute + 10, open.Id, open.Name(), open.TimeText(), allDay, listed,
                 Base::Join(wrong, "; ")));
    const auto place = [](const std::optional<ZelkActivityEntry::Place>& at) {
        return at ? Format("({0}, {1}, {2})", at->Scene, at->X, at->Z) : "";
    };
    Step(Format("{0} seviye {1}–{2}, en çok {3}, önem {4}, ipucu metni {5}, git {6}, NPC konumu {7}", open.Id, open.MinLevel(),
                open.MaxLevel(), open.MaxDegree(), open.Importance(), open.TipTextId, place(open.Goto), place(open.NpcPos)));
    std::vector<std::string> dated;
    bool areClosed = true;
    // Only rows bound to dates that don't include today are looked at; the server must have left
    // them out of its list.
    for (const ZelkActivityEntry& each : M().Entries())
        if (each.Row && each.Row->Dated() && !each.Row->OpenOn(Base::DateTime::Now())) {
            dated.push_back(Format("{0} ({1})", each.Id, NameOf(each.Status)));
            areClosed &= !each.InServerList;
        }
    // With no such row areClosed is still true, which would prove nothing, hence the skip.
    if (dated.empty())
        Skip("tarihli bayram etkinliği listede yok", "tabloda günü geçmiş bayram yok");
    else
        Check(areClosed, "tarihli bayram etkinliği listede yok: " + Base::Join(dated, ", "));
}

Routine ActivityTest::Announce(ZelkActivityEntry activity)
{
    std::vector<std::pair<uint32_t, int32_t>> announced;
    // Subscribed before the clock is turned, since the announcement may follow at once. It is
    // declared after the list that its handler fills, and so is destroyed before it.
    const Base::Subscription heard =
        M().Announced.Subscribe([&](uint32_t text, int32_t id) { announced.emplace_back(text, id); });
    co_await SetClock(activity.BeginHour, activity.BeginMinute);
    // Exactly once: a missing announcement fails, and so does a doubled one.
    const auto isAnnounced = [&] { return std::ranges::count(announced, std::pair(activity.TipTextId, activity.Id)) == 1; };
    co_await WaitFor(isAnnounced, 5, "13402 açılış duyurusu");
    std::vector<std::string> all;
    for (const auto& [text, id] : announced)
        all.push_back(Format("{0}→{1}", text, id));
    const std::string said = Game::ZelkTexts::Get(activity.TipTextId);
    // A text that begins with '#' fails the mark even if the announcement came.
    Mark("announce", isAnnounced() && !said.starts_with('#'),
         Format("{0:00}:{1:00}: 13402 duyuruları [{2}]; {3} '{4}' → etkinlik {5}", activity.BeginHour, activity.BeginMinute,
                Base::Join(all, ", "), activity.TipTextId, said, activity.Id));
}

/// The server counts who takes part; the client is told nothing of it.
Routine ActivityTest::Count(int32_t group)
{
    static const Base::Regex counter("sayaç (-?\\d+)");
    // Reads whatever reply holds at the moment, so it has to be called after the command that asks
    // and before the next one.
    const auto told = [this] {
        const auto found = counter.Find(reply);
        return found ? Base::ParseInt(found->Groups[1]) : std::nullopt;
    };
    const std::string ask = Format(".etkinlik {0}", group), name = Format("grup {0}", group);
    co_await Gm(ask, name);
    const auto before = told();
    co_await Gm(Format(".etkinlik say {0}", group), name);
    co_await Gm(ask, name);
    const auto after = told();
    // The test of before guards the dereference; an after without a value equals no number and
    // fails too. A counter of 3 must read 4.
    Mark("counter", before && after == *before + 1,
         Format("{0} grubu katılım sayacı {1} → {2} (sunucu T_ZelkActivity; istemciye tel alanı yok)", group, before.value_or(-1),
                after.value_or(-1)));
    // Takes the one back, so that the server's counter ends where it began.
    co_await Gm(Format(".etkinlik say {0} -1", group), name);
    Check(before && told() == before, Format("sayaç geri alındı ({0})", told().value_or(-1)));
}

Routine ActivityTest::Join(ZelkActivityEntry activity)
{
    constexpr float near = 15;
    // Play has made sure that there is a place.
    const auto [scene, x, z] = *activity.Goto;
    const Vec2 goal{float(x), float(z)};
    co_await EnsureLevel(ZelkActivity::GotoMinLevel);
    // Starts from a fixed spot in scene 1, so that the arrival below is the work of the teleport
    // and not of where an earlier step ended.
    co_await Goto(1);
    co_await Tp({454, 763});
    Refuses("bilinmeyen etkinlik", [this] { return M().Join(999'999); });
    Sends(Format("Join({0}) → 4769", activity.Id), [&] { return M().Join(activity.Id); });
    const auto away = [&] { return (SA->Link.SelfPos() - goal).Length(); };
    // The scene alone isn't enough: the goal may lie in the scene one starts from, so the distance
    // is asked as well.
    co_await WaitFor([&] { return client->SceneId == scene && InWorld() && away() < near; }, 15, "4769 etkinlik ışınlanması");
    Mark("join", client->SceneId == scene && away() < near,
         Format("4769 → sahne {0} ({1:0}, {2:0}), hedefe {3:0.#} m", client->SceneId, Here().X, Here().Y, away()));
}

}

}
