/*
 * Tests automatic hunting against a live server with two players, A and B. Play waits for both
 * players' settings, keeps copies, then runs the phases in a fixed order: A saves and asks again,
 * B saves and logs in again, A hunts in an ordinary scene, and B tries a forbidden, a pearl and a
 * VIP scene. Before B starts a hunt, its refusal count goes into _denials, and PeerAnswers waits
 * for either a running hunt or a higher count. At the end Play puts VIP level, pearl time and
 * settings back.
 */
#include "Base/EnumName.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Trade/ZelkVip.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using AutoKill::AutoKillSceneKind;
using AutoKill::ZelkAutoKill;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::AutoKillSetInfo;

namespace {

constexpr int32_t ForbiddenScene = 5, PearlScene = 8, VipScene = 13;

// Prints just the first skill slot, so sets that differ in another slot can give the same text;
// the checks compare whole sets with ==.
std::string AkSet(const AutoKillSetInfo& set)
{
    return Format("bayrak 0x{0:X} yıldız [{1}] kurulu {2} beceri0 ({3},{4}) iksir [{5}]", set.PickFlags,
                  Scenario::List(set.StarLv, ","), set.IsSet, set.SkillPos[0], set.SkillInterval[0],
                  Scenario::List(set.MedicInterval, ","));
}

/// Settings that differ from these in each group.
AutoKillSetInfo AkVariant(AutoKillSetInfo set, uint32_t flags, int32_t interval)
{
    // Takes another value when the wanted one is already there, so that the saved set differs from
    // the old one. With flags 8039 (0x1F67), a set that already has 8039 becomes 8040 (0x1F68).
    set.PickFlags = set.PickFlags == flags ? flags ^ 0xF : flags;
    set.StarLv[2] = set.StarLv[2] == 2 ? 3 : 2;
    set.SkillPos[0] = 4;
    set.SkillInterval[0] = 3;
    set.IsSet = 1;
    set.MedicInterval[0] = set.MedicInterval[0] == interval ? interval + 1 : interval;
    return set;
}

/// Hunting by itself: the server keeps a player's settings, and says where who may hunt. B tries the scenes.
class AutoKillTest final : public CraftPart {
    Routine Play() override;
    Routine Settings();
    Routine AskAgain(std::string what);    // for A's settings, as the server has them
    Routine SettingsStay();
    Routine Hunt();
    Routine ForbiddenGround();
    Routine PearlGround();
    Routine VipGround();

    Routine PeerAnswers(std::string what);    // until B hunts or has been refused
    // Looked up through SA at each call, so no pointer is held across a wait or a relog; B() does
    // the same through SB.
    ZelkAutoKill& A() const { return *SA->AutoKill; }
    ZelkAutoKill& B() const { return *SB->AutoKill; }
    int32_t _denials = 0;    // of B before
};

const SocialPart::Entry<AutoKillTest> autoKillTest("otoav");

Routine AutoKillTest::Play()
{
    co_await WaitFor([this] { return A().SettingsLoaded() && B().SettingsLoaded(); }, 6, "A girişte 4682 {0} → 13833 {0}");
    Check(A().PearlSecondsPerPearl > 0 && A().ServerAllows,
          Format("A 13833 {{0}}: inci {0} sn, kalan {1} sn, izin {2}, ayar {3}", A().PearlSecondsPerPearl, A().PearlLeftSeconds,
                 A().ServerAllows, AkSet(A().EditableSettings())));
    const AutoKillSetInfo before = A().EditableSettings(), beforeB = B().EditableSettings();
    const std::string vip = VipAgain(*SB->Vip);
    // A level below 1 counts as 1, and a negative remaining time becomes 0, so -1 is written back
    // as ".otoav sure 0".
    const int32_t vipLevel = std::max(SB->Vip->Level, 1), pearls = int32_t(std::max<int64_t>(B().PearlLeftSeconds, 0));
    co_await Settings();
    co_await SettingsStay();
    co_await Hunt();
    co_await ForbiddenGround();
    co_await PearlGround();
    co_await VipGround();
    PB->Command(vip);
    co_await PeerWait([&] { return SB->Vip->Level == vipLevel; }, 6, Format("B VIP geri {0}", vipLevel));
    co_await PB->Goto(1);
    PB->Command(Format(".otoav sure {0}", pearls));
    Try(B().SaveSettings(beforeB, false));
    Try(A().SaveSettings(before, false));
    // Gives the server time to take the saves. A then asks again, so that the comparison uses a
    // server reply.
    co_await Seconds(1);
    co_await AskAgain("A ayar geri → 13833 {0}");
    Check(A().EditableSettings() == before,
          Format("geri yüklendi: A ayarı {0}, B VIP {1}", AkSet(A().EditableSettings()), SB->Vip->Level));
    json.Set("pearlSec", A().PearlSecondsPerPearl).Set("starts", A().Starts + B().Starts).Set("denials", B().Denials);
    json.Set("events", int64_t(A().Events.size() + B().Events.size()));
}

// ---- settings

Routine AutoKillTest::AskAgain(std::string what)
{
    // Read before the request goes out, so a reply that came earlier cannot end the wait.
    const int32_t replies = A().QueryReplies;
    Try(A().RequestSettings());
    co_await WaitFor([&] { return A().QueryReplies > replies; }, 6, std::move(what));
}

Routine AutoKillTest::Settings()
{
    const AutoKillSetInfo changed = AkVariant(A().EditableSettings(), 8039, 7);
    Sends("A 4682 {6} ayar kaydet", [&] { return A().SaveSettings(changed); });
    co_await Seconds(1);
    co_await AskAgain("A 4682 {0} yeniden sor → 13833 {0}");
    Check(A().EditableSettings() == changed, "A yeniden sorunca aynı ayar geldi: " + AkSet(A().EditableSettings()));
}

Routine AutoKillTest::SettingsStay()
{
    const AutoKillSetInfo changed = AkVariant(B().EditableSettings(), 2613, 9);
    Sends("B 4682 {6} ayar kaydet", [&] { return B().SaveSettings(changed); });
    co_await Seconds(1);
    // A new login brings back what the server stored, which tests more than asking again within
    // one session as Settings does.
    co_await PB->Relog();
    co_await PeerWait([this] { return B().SettingsLoaded(); }, 8, "B yeniden girişte 13833 {0}");
    Check(B().EditableSettings() == changed, "B yeniden girişte aynı ayar geri geldi: " + AkSet(B().EditableSettings()));
}

// ---- the hunt

Routine AutoKillTest::Hunt()
{
    co_await Goto(1);
    Step(Format("A sahne {0}: {1}", client->SceneId, ZelkAutoKill::KindText(A().CurrentKind())));
    json.Set("kindA", Base::EnumName(A().CurrentKind()));
    Check(A().CurrentKind() == AutoKillSceneKind::Normal, "sahne 1 normal av (Scene.idx bayrağı 0)");
    // The handlers below write into these vectors by reference, so the vectors are declared first
    // and outlive both subscriptions.
    std::vector<std::string> stops, permits;
    const Base::Subscription heard = A().Stopped.Subscribe([&](const std::string& text) { stops.push_back(text); }),
                             allowed = A().Permitted.Subscribe([&](const std::string& text) { permits.push_back(text); });
    const int32_t denials = A().Denials;
    Sends("A başlat (4682 {3})", [this] { return A().Start(); });
    co_await WaitFor([this] { return A().Running; }, A().StartReplyTimeout + 2, "A başlatma izni");
    co_await Seconds(2);
    Check(A().Running && !permits.empty() && A().Denials == denials, "A izinli sahnede av açık: " + List(permits, "; "));
    Sends("A kapat (4682 {4})", [this] { return A().Stop(); });
    // No wait comes between Stop and this check, so Stop has to clear Running and raise Stopped
    // before it returns. Exactly one event is allowed, which also catches an earlier stop.
    Check(!A().Running && stops.size() == 1, "A Stopped olayı: " + List(stops, "; "));
}

// Needs _denials read before the start and no hunt already running, otherwise the condition holds
// at once. With _denials at 2, a third refusal ends the wait. The caller checks which outcome it
// was.
Routine AutoKillTest::PeerAnswers(std::string what)
{
    co_await PeerWait([this] { return B().Running || B().Denials > _denials; }, 7, std::move(what));
}

Routine AutoKillTest::ForbiddenGround()
{
    co_await PB->Goto(ForbiddenScene);
    _denials = B().Denials;
    Check(B().CurrentKind() == AutoKillSceneKind::Forbidden, Format("B sahne 5: {0}", ZelkAutoKill::KindText(B().CurrentKind())));
    std::string why;
    const bool started = Taken(B().Start(), why);
    Check(!started, "B sahne 5: istemci ön denetimi reddetti: " + why);
    // The local check has already refused, so the request goes out past it to get the server's own
    // verdict.
    B().StartUnchecked();
    co_await PeerAnswers("B sahne 5: 13833 {8}");
    Check(B().LastDeniedError == 0 && !B().Running, Format("B yasak sahnede başlat → sunucu reddi 13833 {{8, {0}}} ({1})",
                                                           B().LastDeniedError, ZelkAutoKill::DeniedLog(B().LastDeniedError)));
}

/// Without time, pearls and a VIP's rights both refuse; with time left the server lets him.
Routine AutoKillTest::PearlGround()
{
    PB->Command(".otoav sure 0");
    co_await PB->Goto(PearlScene);
    _denials = B().Denials;
    Check(B().CurrentKind() == AutoKillSceneKind::High,
          Format("B sahne 8: {0}, VIP {1}, inci {2}, kalan inci sn {3}", ZelkAutoKill::KindText(B().CurrentKind()), B().VipLevel,
                 B().PearlCount(), B().PearlLeftSeconds));
    std::string why;
    const bool started = Taken(B().Start(), why);
    B().StartUnchecked();
    co_await PeerAnswers("B sahne 8 incisiz: 13833 {8}");
    Check(!started && !B().Running,
          Format("B sahne 8 incisiz → ret {0} (istemci de reddetti: {1})", ZelkAutoKill::DeniedLog(B().LastDeniedError), why));

    PB->Command(".otoav sure 600");
    co_await PeerWait([this] { return B().PearlLeftSeconds == 600; }, 5, "B .otoav sure 600 → 13833 {7}");
    // The refusal above raised the count, so it is read again; with the old value PeerAnswers
    // would return at once.
    _denials = B().Denials;
    // A local refusal is logged as a step and does not fail the test, because the server's answer
    // decides here.
    if (!Taken(B().Start(), why)) {    // it counts pearls, and the server their time
        Step("B sahne 8 istemci ön denetimi: " + why);
        B().StartUnchecked();
    }
    co_await PeerAnswers("B sahne 8 inci süresiyle: 13833 {1}");
    Check(B().Running && !B().RunningWithoutPearl, Format("B sahne 8 (inci/VIP) izin: kalan {0} sn", B().PearlLeftSeconds));
    // Ends this hunt before VipGround, whose wait would otherwise be met by it.
    Try(B().Stop());
}

Routine AutoKillTest::VipGround()
{
    constexpr int64_t day = 86'400;
    PB->Command(".vip 3 1");
    co_await PeerWait([this] { return SB->Vip->Level == 3 && B().VipLevel == 3; }, 6, "B .vip 3 1 → 13296 = 3");
    co_await PB->Goto(VipScene);
    _denials = B().Denials;
    Sends("B sahne 13 başlat (VIP 3, istemci ön denetimi geçti)", [this] { return B().Start(); });
    co_await PeerAnswers("B sahne 13: 13833 {1}");
    // The remaining seconds are expected to run to the end of the VIP, not to show the 600 set
    // before. One day is 86400, so 86101 to 86699 pass, which leaves room for travelling and
    // waiting.
    Check(B().Running && B().RunningWithoutPearl && B().LastReturn && B().LastReturn->Type == 1
              && std::abs(B().PearlLeftSeconds - day) < 300,
          Format("B VIP 3 sahne 13 → izin, inci harcanmaz: {0}; kalan {1} sn (VIP bitişine dek ≈ 1 gün)",
                 B().LastReturn ? int32_t(B().LastReturn->Type) : -1, B().PearlLeftSeconds));
    Sends("B sahne 13 kapat (4682 {4})", [this] { return B().Stop(); });
}

}

}
