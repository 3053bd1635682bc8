/*
 * Plays the last stand on a running server with one player. Enter takes the character through
 * queue and ready check onto the field, then Begins, Gather, DieWithFlag, Deliver and Outside
 * force each situation with chat commands and wait until the battle state shows it. That state,
 * read through Now(), is what the server last told the client, so it serves both as the signal to
 * go on and as the source for the checks on card, radar, wall and head flag. Steps must have seen
 * an active battle before any of these phases may run.
 */
#include "Engine/Core/SceneSearch.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Season/LastStandAdapter.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/ZelkW5BattleCard.h"
#include "UI/Season/ZelkW5LastStandUi.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::FlagState;
using Talvor::LastStandState;
using Talvor::ZelkTalvorBattle;

/// The last stand on a server: the zone shrinks, the flag is gathered and brought home, and whoever is outside burns.
class ZelkW5J63CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Enter();
    Routine Begins();
    Routine Gather();
    Routine TakeFlag(Vec2 flag);    // from the ground, by its box
    Routine DieWithFlag();
    Routine Deliver();
    Routine Outside();

    // Follows both pointers without a test, so it may be used only once Steps has seen the battle
    // active.
    static const LastStandState& Now() { return *ZelkTalvorBattle::Get()->State; }
    // Both halves matter: the flag may be carried by somebody else, and a carrier's id means
    // nothing unless the flag is being carried.
    bool IsMine() const { return Now().Flag == FlagState::Carried && Now().Carrier == client->Self->crid; }
    std::string Line(int32_t index) const;

    Ref<UI::ZelkW5LastStandUi> _ui;
};

namespace {

constexpr int32_t FieldMap = 57;

const Scenario::Entry<ZelkW5J63CanliTest> w5J63CanliTest({.Switch = "-zelkW5J63Canli",
                                                          .Tag = "[W5-J63-CANLI]",
                                                          .Report = "j63canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j63canli_",
                                                          .Pictures = "j63canli_{0:00}_{1}.png",
                                                          .Folder = "j63_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 720});

}

// Any index other than 1 or 2 gives the third line.
std::string ZelkW5J63CanliTest::Line(int32_t index) const
{
    return SeasonStage::Plain(index == 1 ? _ui->Card->Line1() : index == 2 ? _ui->Card->Line2() : _ui->Card->Line3());
}

Routine ZelkW5J63CanliTest::Steps()
{
    co_await Enter();
    const auto active = [] {
        return ZelkTalvorBattle::Get() && ZelkTalvorBattle::Get()->Active() && UI::ZelkW5LastStandUi::Instance;
    };
    co_await WaitFor(active, 15, "Son Çatışma (14920)");
    _ui = UI::ZelkW5LastStandUi::Instance;
    Check(bool(_ui), "J63 arayüzü var");
    if (!active())
        co_return;
    co_await Begins();
    co_await Gather();
    // Dying with the flag makes sense only if Gather really got it. Deliver does not depend on
    // this, since it takes the flag by command.
    if (IsMine())
        co_await DieWithFlag();
    co_await Deliver();
    co_await Outside();
}

Routine ZelkW5J63CanliTest::Enter()
{
    const auto events = [] { return Talvor::ZelkTalvorEvents::Get(); };
    co_await WaitFor([=] { return events() && events()->Enabled() && events()->Info; }, 14.5, "Talvor açık (14910)");
    if (!events() || !events()->Info)
        co_return;
    co_await EnsureLevel(30);
    // Keeps the player alive through the waits; Outside switches it off, because there the damage
    // is the point.
    Chat(".god 1");
    Chat(".kuyruk temizle");
    Chat(".takvim ac alan");
    co_await Seconds(3);
    // Asked for again after the calendar command, so that the entry read below reflects the opened
    // battlefield. The reference is taken after loading has ended, when the new list is in place.
    events()->RequestList();
    co_await WaitFor([=] { return !events()->Loading(); }, 8, "etkinlik listesi");
    const auto& offered = events()->Info->Activities;
    const auto battle =
        std::ranges::find(offered, Protocol::Game::TalvorActivityKind::Battlefield, &Protocol::Game::TalvorActivityInfo::Kind);
    if (battle == offered.end())
        co_return Fail("savaş alanı etkinliği yok");
    Step(Format("savaş alanı etkinliği ({0})", battle->State));
    const uint16_t id = battle->Id;
    // Gives the price of the ticket, so that joining does not fail for lack of money.
    Chat(Format(".money {0}", battle->TicketPrice));
    // Registered before joining, so the flag, the shrinking speed and the queue are reset even if
    // a later phase stops early.
    undo.Later([this] {
        for (const char* const command : {".bayrak sifirla", ".daralma hiz 1", ".kuyruk temizle"})
            Chat(command);
    });
    Check(events()->Join(id), "19910 katıl");
    co_await Seconds(2);
    Chat(Format(".kuyruk eslestir {0}", id));
    co_await WaitFor([=] { return events()->ReadyActivity != 0; }, 40, "14912 hazır kontrolü");
    // Answers through the module; the ready box and its button are tried in ZelkW5J62CanliTest.
    events()->Answer(true);
    const auto isThere = [this] { return client->SceneId == FieldMap && InWorld(); };
    // A soft wait, because there is a second way in: if the scene has not changed after 15
    // seconds, the command below enters the battle directly. A player already in scene 57 but
    // still arriving is not sent again.
    co_await WaitFor(isThere, 15, "kabul → sahne 57", Soft);
    if (client->SceneId != FieldMap)
        Chat(".savas gir");
    co_await WaitFor(isThere, 60, "savaş alanı (sahne 57)");
    co_await Seconds(2);
}

Routine ZelkW5J63CanliTest::Begins()
{
    Chat(".daralma basla");
    Chat(".bayrak sifirla");
    // The radius is asked for as well as the phase, so that the test starts from a wide zone and
    // not from one already shrinking to its end.
    co_await WaitFor([] { return Now().Phase == 1 && Now().R > 400; }, 25, "14920 evre 1");
    // The reference is used up before the next co_await, after which the state may have changed.
    const LastStandState& now = Now();
    Step(Format("14920 evre {0}, merkez ({1:0.#}, {2:0.#}), r {3:0.#} → {4:0.#}, hasar %{5}, puan {6}/{7}", now.Phase, now.Cx,
                now.Cz, now.R, now.Nr, now.DamagePct, now.ScoreRed, now.ScoreBlue));
    co_await Seconds(1.5);
    Check(!client->ui->Contest->RankButtonVisible(), "eski «Savaş raporu» düğmesi gizli (W5 kart raporu açar)");
    Check(_ui->Card->Shown() && _ui->RadarZone->MyNode().Active() && _ui->Wall && _ui->Wall->MyNode().Active(),
          Format("kart «{0}» / «{1}», radar halkası, duvar r {2:0.0}", Line(1), Line(3), _ui->Wall ? _ui->Wall->ShownRadius : 0));
    co_await Shot("evre1");
}

Routine ZelkW5J63CanliTest::Gather()
{
    Chat(".bayrak dogur");
    co_await WaitFor([] { return Now().Flag == FlagState::Center; }, 15, "bayrak merkezde");
    Check(ZelkTalvorBattle::Get()->FlagSeen,
          Format("bayrak merkezde ({0:0.#}, {1:0.#}), kart «{2}»", Now().Fx, Now().Fz, Line(2)));
    // Copied, because the place in the state can change once the flag is taken.
    const Vec2 flag{Now().Fx, Now().Fz};
    co_await Tp(flag + Vec2{0, 1.5f}, 2);
    co_await Shot("bayrak_merkez");
    co_await TakeFlag(flag);
    Check(Line(2) == UI::LastStandTexts::T("FLAG_MINE") && _ui->HeadCarrier == client->Self->crid && _ui->HeadFlag
              && _ui->HeadFlag->MyNode().Active(),
          "kart «" + Line(2) + "», baş üstü bayrak");
    co_await Shot("bayrak_sende");
}

Routine ZelkW5J63CanliTest::TakeFlag(Vec2 flag)
{
    const auto* const gather = Systems::ZelkSystems::Instance->Gather();
    const World::ZelkItemBox* box = nullptr;
    // The lambda keeps the box it finds for use after the wait, and leaves null if time runs out.
    // The search goes around the flag's place, not the player's.
    co_await WaitFor([&] { return (box = gather->Nearest(flag, 0, 5)) != nullptr; }, 10, "bayrak ITEMBOX");
    if (!box)
        co_return;
    // CollectAt returns a refusal, so a true value here means that gathering did not start.
    if (const auto refusal = Engine::FindAny<World::ZelkGatherVisual>()->CollectAt(box->Crid))
        co_return Fail("toplama başlatılamadı (ret) " + refusal.Why());
    const auto hud = UI::ZelkW5HudCast::Instance;
    co_await WaitFor(
        [=] { return hud->CastShown() && SeasonStage::Plain(hud->CastShownText()) == UI::LastStandTexts::T("PICKING"); }, 15,
        "orijinal toplama çubuğu «" + UI::LastStandTexts::T("PICKING") + "» (3 sn, tür 0)");
    co_await Shot("bayrak_aliniyor");
    // The bar shows only that gathering began. The pickup counts when the server's state names
    // this player as carrier.
    co_await WaitFor([this] { return IsMine(); }, 10, "14921 alındı → taşıyan ben (kamp 1)");
    co_await Seconds(1.5);
}

/// The flag lies where its carrier fell, until somebody takes it.
Routine ZelkW5J63CanliTest::DieWithFlag()
{
    // 20 units along both axes is about 28 from here, so a flag lying within 6 of this point was
    // dropped there and has not gone back to the centre.
    const Vec2 away = Here() + Vec2{-20, -20};
    WalkTo(away);
    co_await WaitFor([=, this] { return (Here() - away).Length() < 3; }, 40, "bayrakla uzaklaş");
    Chat(".die");
    co_await WaitFor([] { return Now().Flag == FlagState::Dropped; }, 8, "bayrak yerde");
    co_await Seconds(0.5);
    const Vec2 flag{Now().Fx, Now().Fz};
    Check((flag - away).Length() < 6 && !(_ui->HeadFlag && _ui->HeadFlag->MyNode().Active()),
          Format("bayrak yerde ({0:0.#}, {1:0.#}) → «{2}»", flag.X, flag.Y, Line(2)));
    co_await Shot("bayrak_yerde");
    client->combat->RequestRelive(1);
    co_await WaitFor([this] { return !client->combat->Dead() && InWorld(); }, 15, "ölü → 4309 {1} diriliş");
    // Reviving may put the player elsewhere, so the way back to the fallen flag is a jump. Taking
    // it again shows that a dropped flag can be gathered like the first one.
    co_await Tp(flag + Vec2{0, 1.5f}, 1);
    co_await TakeFlag(flag);
}

Routine ZelkW5J63CanliTest::Deliver()
{
    constexpr Vec2 home = Talvor::LastStandAdapter::RedCamp, centre{255.5f, 256};
    constexpr float away = 14;
    std::vector<std::string> told;
    // The subscription fills told by reference and must live until the count below. Declared after
    // told, it is also destroyed before it.
    const auto heard =
        Systems::ZelkSystems::Instance->ScreenMsgs()->PublicMessage.Subscribe([&](auto, const std::string& text, uint16_t) {
            if (Base::Contains(text, "bayrağı taşıdı"))
                told.push_back(text);
        });
    const uint32_t red = Now().ScoreRed;
    // Moves 14 units from the camp towards the centre: with a camp 100 units away, the player
    // stands 14 from it and 86 from the centre. The last stretch is walked, so the delivery
    // happens by arriving.
    co_await Tp(home + (centre - home) / (centre - home).Length() * away, 2);
    Chat(".bayrak al");
    co_await WaitFor([this] { return IsMine(); }, 10, ".bayrak dogur + .bayrak al → taşıyan ben");
    WalkTo(home);
    co_await WaitFor([] { return Now().Flag == FlagState::Delivered; }, 60, "14921 teslim");
    // Leaves time for a second announcement, without which a count of one would prove little.
    co_await Seconds(3);
    Check(Now().ScoreRed > red, Format("14921 teslim → «{0}», puan {1} → {2}", Line(2), red, Now().ScoreRed));
    // The server announces the delivery, so the interface must not add its own line to it;
    // otherwise players would read it twice.
    Check(told.size() == 1 && std::ranges::count(_ui->Said, UI::LastStandTexts::T("N_DELIVER_1", client->Self->displayName)) == 0,
          Format("teslim duyurusu tek satır, sunucudan ({0}: {1})", told.size(), Base::Join(told, " / ")));
    co_await Shot("teslim");
}

Routine ZelkW5J63CanliTest::Outside()
{
    constexpr float beyond = 40;
    Chat(".bayrak sifirla");
    // The faster shrinking stays on after this phase; the undo registered in Enter sets it back to
    // 1.
    Chat(".daralma hiz 20");
    co_await WaitFor([] { return Now().R < 200; }, 20, "alan daralıyor");
    Chat(".god 0");
    // The phase ends with protection switched on again, so it is taken off at the end of the test.
    undo.Later([this] { Chat(".god 0"); });
    // Both values are taken before leaving the zone, so the loss below is measured from the state
    // inside it.
    const int32_t pops = _ui->DamagePops;
    const float hp = UI::ZelkW5HudPlayer::Instance->HpFill();
    // 40 units beyond the edge along Z. With Cz 256 and a radius of 180 that is 36; at radius 400
    // it would be -184, which is why the zone has to shrink below 200 first.
    co_await Tp({Now().Cx, Now().Cz - Now().R - beyond}, 0);
    co_await WaitFor([this] { return _ui->OutsideShown(); }, 10, "alan dışı uyarısı");
    Step("alan dışı uyarısı «" + _ui->WarnTitle() + "» / «" + _ui->WarnBody() + "»");
    // The bar must fall by more than 0.001 of its length, so rounding does not count as damage,
    // and a new damage text must have appeared too.
    co_await WaitFor([=, this] { return UI::ZelkW5HudPlayer::Instance->HpFill() < hp - 0.001f && _ui->DamagePops > pops; }, 6,
                     "can düşüyor, «−%» açılır yazı");
    co_await Shot("alan_disi");
    Chat(".god 1");
}

}
