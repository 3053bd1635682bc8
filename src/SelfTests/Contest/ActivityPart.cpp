#include "Features/Activity/ZelkActivity.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"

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
    void CheckHours(const ZelkActivityEntry& open);
    Routine Announce(ZelkActivityEntry activity);
    Routine Count(int32_t group);
    Routine Join(ZelkActivityEntry activity);

    ZelkActivity& M() const { return *SA->Activity; }
};

const SocialPart::Entry<ActivityTest> entry("etkinlik");

Routine ActivityTest::Play()
{
    const auto* const table = ZelkActivity::Table();
    Check(table && !table->Rows.empty(), Format("istemci tablosu ActivityInfo.bin {0} satır, {1} ipucu",
                                                table ? table->Rows.size() : 0, table ? table->TipCount() : 0));
    json.Set("table", table ? int64_t(table->Rows.size()) : 0).Set("reward", false);
    co_await Ask("gerçek saat");
    json.Set("list", M().ListCount > 0);
    const auto all = M().Entries();
    const auto timed = std::ranges::find_if(all, [](const ZelkActivityEntry& each) { return !each.AllDay && each.Goto; });
    if (timed == all.end())
        co_return Fail("saatli ve git hedefli bir etkinlik yok");
    co_await SetClock(timed->BeginHour, timed->BeginMinute + 10);
    co_await Ask("etkinlik sırasında");
    CheckHours(*timed);
    co_await Announce(*timed);
    co_await Count(timed->Group);
    co_await Join(*timed);
    std::string why;
    const bool claims = M().ClaimReward(timed->Id, why);
    Check(!claims, "ClaimReward yerel ret: " + why + " — uçtan uca sınanamaz (GS-ETKINLIK §6.5)");
    co_await Gm(".etkinlik saat kapat", "etkinlik saati off");
    co_await Ask("gerçek saat (geri)");
}

Routine ActivityTest::Ask(std::string what)
{
    const int32_t before = M().ListCount;
    Sends(what, [this](std::string& why) { return M().Query(why); });
    co_await WaitFor([&] { return M().ListCount > before; }, 6, what + ": 4577 → 13823");
    const auto listed = M().Entries();
    const auto open = std::ranges::count(listed, ActivityStatus::Running, &ZelkActivityEntry::Status);
    Step(Format("13823 {0} satır (bugün listede), açık {1}", std::ranges::count(listed, true, &ZelkActivityEntry::InServerList),
                open));
}

Routine ActivityTest::SetClock(int32_t hour, int32_t minute)
{
    return Gm(Format(".etkinlik saat {0:00}{1:00}", hour, minute), "etkinlik saati");
}

void ActivityTest::CheckHours(const ZelkActivityEntry& open)
{
    std::vector<std::string> wrong;
    size_t closed = 0, allDay = 0;
    for (const ZelkActivityEntry& each : M().Entries()) {
        const bool isEarlier = each.EndHour <= open.BeginHour && each.BeginHour < each.EndHour;
        const bool isLater = each.BeginHour > open.BeginHour && each.BeginHour < each.EndHour;
        const bool mayRun = each.Id == open.Id || each.AllDay;
        allDay += each.AllDay;
        closed += !mayRun && (isEarlier || isLater) && !each.ServerOpen && each.InServerList;
        if (mayRun ? each.Status != ActivityStatus::Running : (isEarlier || isLater) && each.ServerOpen)
            wrong.push_back(each.ToString());
    }
    Check(wrong.empty() && closed > 0 && allDay > 0,
          Format("{0:00}:{1:00}: {2} '{3}' {4} sürüyor (sunucu açık bayrağı); {5} gün boyu sürüyor, {6} listede, kapalı {7}",
                 open.BeginHour, open.BeginMinute + 10, open.Id, open.Name(), open.TimeText(), allDay, closed,
                 Base::Join(wrong, "; ")));
    Check(!M().Get(999'999), "bilinmeyen etkinlik yok");
}

Routine ActivityTest::Announce(ZelkActivityEntry activity)
{
    std::vector<int32_t> announced;
    const Base::Subscription heard = M().Announced.Subscribe([&](uint32_t, int32_t id) { announced.push_back(id); });
    co_await SetClock(activity.BeginHour, activity.BeginMinute);
    co_await Await([&] { return std::ranges::count(announced, activity.Id) == 1; }, 5);
    Mark("announce", std::ranges::count(announced, activity.Id) == 1,
         Format("{0:00}:{1:00}: 13402 duyuruları [{2}] → etkinlik {3}", activity.BeginHour, activity.BeginMinute,
                List(announced, ", "), activity.Id));
}

Routine ActivityTest::Count(int32_t group)
{
    co_await Gm(Format(".etkinlik say {0} 3", group), "sayaç 3");
    Check(Base::Contains(reply, "sayaç 3"),
          Format("{0} grubu katılım sayacı 0 → 3 (sunucu T_ZelkActivity; istemciye tel alanı yok)", group));
    co_await Gm(Format(".etkinlik say {0} -3", group), "sayaç 0");
    co_await Gm(Format(".etkinlik {0}", group), "sayaç 0");
    Mark("counter", Base::Contains(reply, "sayaç 0"), "sayaç geri alındı (0)");
}

Routine ActivityTest::Join(ZelkActivityEntry activity)
{
    constexpr float near = 15;
    const auto [scene, x, z] = *activity.Goto;
    const Vec2 goal{float(x), float(z)};
    co_await EnsureLevel(ZelkActivity::GotoMinLevel);
    co_await Goto(1);
    co_await Tp({454, 763});
    Refuses("bilinmeyen etkinlik", [this](std::string& why) { return M().Join(999'999, why); });
    Sends(Format("Join({0}) → 4769", activity.Id), [&](std::string& why) { return M().Join(activity.Id, why); });
    const auto away = [&] { return (SA->Link.SelfPos() - goal).Length(); };
    co_await WaitFor([&] { return client->SceneId == scene && InWorld() && away() < near; }, 15, "4769 etkinlik ışınlanması");
    Mark("join", client->SceneId == scene && away() < near,
         Format("4769 → sahne {0} ({1}, {2}), hedefe {3:0.#} m", scene, x, z, away()));
}

}

}
