/*
 * Plays a scenario against a live server with two accounts: client A, which is this program, and a
 * second player B held in _other. Steps runs the stages one after another, and each stage builds
 * on the state the last one left: A starts with no reputation and no money, is turned away, buys
 * reputation, goes in with B as a team, then both go in for opposite camps and kill each other.
 * The checks read the client's windows, its modules and the messages kept by Records. _ui and
 * _slot are found in Steps and _other is made in BringOther, so the stages can't be moved ahead of
 * those points.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/SeasonStage.h"
#include "SelfTests/Social/BtTalk.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Repute::ZelkRepute;
using UI::ZelkW5Modal;

/// The arena of fame on a server: who may go in, what it costs, and two players who fight there.
class ZelkW5J54CanliTest final : public Scenario {
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;
    Routine BringOther();
    Routine OnlyFromTown();
    Routine Buying();
    Routine AsTeam();
    Routine EachAlone();
    Routine Kill();
    Routine BeKilled();
    Routine Exit();
    Routine ByCourier();

    Routine GoIn(bool blue, std::string step);    // by the rank window
    Routine Meet();
    Routine Answer(uint32_t question, std::string what, std::string shot);
    // True while a modal box is open and its text equals the given one; both sides go through the
    // same plain form, so markup makes no difference.
    static bool IsAsked(uint32_t text);
    ZelkRepute& Fame() const { return *Systems::ZelkSystems::Instance->Repute(); }
    // Dereferences _other, so it may be called no earlier than BringOther; the run with the
    // courier alone doesn't reach that point.
    ZelkRepute& Theirs() const { return *_other->Modules->Repute; }
    // The stages take a negative result as belonging to no camp, which is what they expect once a
    // player has left the arena.
    int32_t Camp(uint32_t crid) const { return Systems::ZelkSystems::Modules()->Battlefield->Camps.Of(crid); }
    bool InArena() const;

    Ref<UI::ZelkW5RankUi> _ui;
    Ref<UI::ZelkK7Ui> _slot;    // of the PK mode, in the HUD
    // Owned here and null until BringOther makes it. It can also exist without being in the world,
    // which is why Steps asks InWorld() before going on.
    std::unique_ptr<OtherPlayer> _other;
};

namespace {

constexpr int32_t Town = 1, Arena = ZelkRepute::BattlefieldScene;
constexpr uint16_t AskRanks = Protocol::Game::FmiCmd::FMI_CTOS_ER_HONOR_REPUTATION_OP_MSG,
                   ToldRanks = Protocol::Game::FmiCmd::FMI_STOC_ER_HONOR_SORT_OP_MSG;
constexpr int32_t RedCamp = ZelkRepute::CampNewRed, BlueCamp = ZelkRepute::CampNewBlue;

const Scenario::Entry<ZelkW5J54CanliTest> w5J54CanliTest({.Switch = "-zelkW5J54Canli",
                                                          .Tag = "[W5-J54-CANLI]",
                                                          .Report = "j54canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j54canli_",
                                                          .Pictures = "j54canli_{0:00}_{1}.png",
                                                          .Folder = "j54_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 1200});

std::string PlainText(uint32_t text) { return SeasonStage::Plain(UI::ZelkNoticeOut::T(text)); }

}

void ZelkW5J54CanliTest::OnNet(const Net::NetEvent& event)
{
    // The commands worth a line in the report; other raw messages pass without a trace. The
    // doubled braces in the format below print one literal brace, so parameters 9, 0 and 0 come
    // out as {9, 0, 0}.
    static constexpr uint16_t fame[] = {13402, 13406, 13567, 13863, 13913, 13914, 13915};
    if (const auto* const raw = event.As<Net::RawGameEvent>(); raw && std::ranges::count(fame, raw->Msg.Cmd) > 0)
        Step(Format("  STOC {0} {{{1}, {2}, {3}}} {4} B", raw->Msg.Cmd, raw->Msg.Para1, raw->Msg.Para2, raw->Msg.Para3,
                    raw->Msg.Data.size()));
    else if (const auto* const room = event.As<Net::EnterRoomEvent>())
        Step(Format("  odaya giriş: sahne {0}", room->Info.Scene.Phy()));
}

void ZelkW5J54CanliTest::Conclude()
{
    // Fame() dereferences this instance, so the closing log is written when it exists and left out
    // otherwise.
    if (Systems::ZelkSystems::Instance)
        Step("ZelkRepute olayları: " + LastLines(Fame().Events, 40));
}

// Both halves are needed: the scene number says where the client is, InWorld() that it is really
// there to act.
bool ZelkW5J54CanliTest::InArena() const { return client->SceneId == Arena && InWorld(); }

bool ZelkW5J54CanliTest::IsAsked(uint32_t text)
{
    return ZelkW5Modal::IsOpen() && SeasonStage::Plain(Judges::Asked()) == PlainText(text);
}

// Waits for the question, takes a picture and presses OK. The strings come by value, so the
// coroutine's frame owns them across its waits.
Routine ZelkW5J54CanliTest::Answer(uint32_t question, std::string what, std::string shot)
{
    co_await WaitFor([=] { return IsAsked(question); }, 8, std::move(what));
    co_await Shot(std::move(shot));
    // The wait above may have run out without a box, and Current is of use only while one is open.
    if (ZelkW5Modal::IsOpen())
        co_await Hands::Click(ZelkW5Modal::Current->ok->Rect());
}

Routine ZelkW5J54CanliTest::Steps()
{
    undo.Set(UI::ZelkW5J71dUi::ModernHook, [] { return false; });    // the season has another way in
    co_await EnsureLevel(30);
    Check(client->combat->Level >= 30, Format("A seviye {0} (giriş 30)", client->combat->Level));
    co_await Goto(Town);
    _ui = UI::ZelkW5RankUi::Instance;
    _slot = Engine::FindAny<UI::ZelkK7Ui>();
    // The stages below use both pointers without asking again, so the scenario ends here when
    // either is missing.
    Check(_ui && _slot, "W5 sıralama penceresi, HUD PK yuvası");
    if (!_ui || !_slot)
        co_return;
    Chat(".god 0");
    Chat(".pk set 0");
    // With the argument "npc" the courier stage runs alone: A gets 500 reputation at once, and no
    // second player is logged in.
    if (Engine::Application::Argument("-zelkJ54Yalniz", "") == "npc") {
        Chat(".itibar reputation 500");
        co_return co_await ByCourier();
    }
    // Stage 2 needs a player with neither reputation nor money, since its first purchase has to
    // fail for lack of gold.
    Chat(".itibar reputation 0");
    Chat(".freemoney 0");
    // Takes away exactly what A holds: with 1234 in the bag the command is ".money -1234".
    Chat(Format(".money {0}", -Items::ZelkInventory::Instance->Money));
    // A zero counts only once the reputation is known.
    co_await WaitFor([this] { return Fame().ReputationKnown() && Fame().Reputation == 0; }, 10,
                     "A 声誉 0 (13914) — " + std::to_string(Fame().Reputation));
    co_await OnlyFromTown();
    co_await Buying();
    co_await BringOther();
    // BringOther returns early when the account is A's own or the login fails. The stages below
    // need B, so the run ends here, the exit and courier stages included.
    if (!_other->InWorld())
        co_return;
    co_await AsTeam();
    co_await EachAlone();
    co_await Kill();
    co_await BeKilled();
    co_await Exit();
    co_await ByCourier();
}

// Leads to the camp box through the rank window and picks a camp. It stops at that click: what
// follows, be it a refusal, a purchase question or the arena, is for the caller to await.
Routine ZelkW5J54CanliTest::GoIn(bool blue, std::string step)
{
    // Toggle() would close a window that is already open, so it is called just for a closed one.
    if (!_ui->Open())
        client->ui->Rank->Toggle();
    co_await Seconds(0.6);
    _ui->ClickTab(UI::ZelkW5RankUi::Page::Pvp);
    co_await Seconds(0.6);
    _ui->ClickEnter();
    co_await Frames(2);
    Check(_ui->CampShown() && _ui->CampType == ZelkRepute::EnterSoloOrTeam,
          step + ": Sıralama → PvP → «Giriş» → kamp kutusu (tür 1)");
    _ui->ClickCamp(blue);
}

// Tries to go in from scene 2 and expects the refusal text, then returns to town, where the next
// stages have to start.
Routine ZelkW5J54CanliTest::OnlyFromTown()
{
    constexpr uint32_t refusal = 94763;
    co_await Goto(2);
    // Begun before the attempt, so that a refusal arriving while GoIn is still running is counted
    // too.
    const Records since(*this);
    co_await GoIn(false, "1) 江都 dışı");
    co_await WaitFor([&] { return since.Told(PlainText(refusal)); }, 5,
                     "1) sahne 2'den giriş → 94763 «" + PlainText(refusal) + "»");
    co_await Shot("1_ret_94763");
    co_await Goto(Town);
}

// Goes in twice with no reputation and says yes to the purchase both times: first without money,
// where reputation must stay 0, then with money, where it must become 500.
Routine ZelkW5J54CanliTest::Buying()
{
    Records since(*this);
    co_await GoIn(false, "2a) 声誉 0");
    co_await Answer(ZelkRepute::BuyAskText, "2a) 13913 → 94729 Tamam / İptal kutusu", "2a_satinal_kutusu");
    co_await WaitFor([&] { return since.ToldKey("12488"); }, 6, "2a) 13406 {9} → 12488");
    // One purchase was sent and the reputation didn't move: the refusal came from the server's
    // answer, not from a command held back by the client.
    Check(since.Sent(ZelkRepute::FmiBuyRefutation) == 1 && Fame().Reputation == 0,
          "2a) Tamam → 4998 → 13406 {9} → 12488 «Yetersiz altın»");
    co_await Shot("2a_para_yok");
    Chat(".freemoney 1000");
    co_await Seconds(1);
    // Starts the count anew, so that the messages awaited below belong to the second purchase.
    since.Mark();
    co_await GoIn(false, "2b) 声誉 0, para 1000");
    co_await Answer(ZelkRepute::BuyAskText, "2b) 13913 → 94729", "2b_satinal_kutusu");
    co_await WaitFor([&] { return Fame().Reputation == 500 && since.ToldKey("94767") && since.ToldKey("94769"); }, 6,
                     "2b) 4998 → 13914 500 (94767 + 94769 sohbette)");
    co_await Shot("2b_satin_alindi");
}

// Logs in B, brings it to level 30 and to town, and gives it 1000 reputation. On failure it
// returns quietly and leaves the decision to Steps.
Routine ZelkW5J54CanliTest::BringOther()
{
    // The account comes from the command line, or else is the second of the known accounts.
    _other =
        std::make_unique<OtherPlayer>(*this, Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    Check(_other->user != client->config->user, "B hesabı A'dan farklı (" + _other->user + ")");
    // Both sides can't be played with one account, so B isn't logged in at all.
    if (_other->user == client->config->user)
        co_return;
    co_await _other->LogIn("U17Ikinci");
    if (!_other->InWorld())
        co_return;
    co_await _other->EnsureLevel(30);
    co_await _other->Goto(Town);
    _other->Command(".god 0");
    _other->Command(".pk set 0");
    // Enough to outlast a death: losing 100 leaves 900, and Kill expects B to remain in the arena
    // with reputation above zero.
    _other->Command(".itibar reputation 1000");
    co_await PeerWait([this] { return Theirs().Reputation == 1000; }, 10, "B 声誉 1000");
    Step(Format("B '{0}', 声誉 {1}, sahne {2}", _other->SelfInit->PlayerName, Theirs().Reputation, _other->Scene));
    co_await Meet();
}

// Puts B two units from A and waits until A's client lists B under its CRID; attacks and camp
// checks look B up there.
Routine ZelkW5J54CanliTest::Meet()
{
    co_await _other->Tp(Here() + Vec2{2, 0});
    co_await WaitFor([this] { return client->Others.Has(_other->SelfCrid); }, 15, "A, B'yi görüyor");
    co_await Seconds(1);
}

// B invites, A accepts, and B then asks to go in for the blue camp. A gets the question for team
// members, and a yes must bring both into the arena.
Routine ZelkW5J54CanliTest::AsTeam()
{
    constexpr uint16_t yes = 1;
    auto& team = *Systems::ZelkSystems::Instance->Team();
    std::string why;
    why = _other->Modules->Team->Invite(client->Self->crid, team.SelfGid(), client->Self->displayName).Why();
    co_await WaitFor([&] { return !team.Incoming.empty(); }, 10, "B'nin daveti " + why);
    if (team.Incoming.empty())
        co_return;
    why = team.Answer(team.Incoming.back(), true).Why();
    co_await WaitFor([&] { return team.InTeam() && _other->Modules->Team->InTeam(); }, 10,
                     "3) B daveti → A kabul, aynı takım (" + why + ")");

    const Records since(*this);
    Theirs().EnterBattlefield(BlueCamp);
    co_await Answer(ZelkRepute::TeamAskText, "3) A'ya 13915 {1} → 94759 Tamam / İptal kutusu", "3_takim_sorusu");
    co_await WaitFor([this] { return InArena() && _other->Scene == Arena; }, 40, "3) Tamam → 4814 {1} → ikisi de 147'de");
    co_await Seconds(2);
    // A chose no camp here, so finding A in the blue one shows that the camp came with the team.
    Check(since.Sent(ZelkRepute::FmiAnswerRefutationIsInto, yes) == 1 && Camp(client->Self->crid) == BlueCamp,
          Format("3) A kampı 6 (takım lideriyle) — {0}", Camp(client->Self->crid)));
    co_await Shot("3_takim_147");
    // Both leave, and the team must be gone before the next stage, in which the two go in for
    // different camps.
    co_await _other->Goto(Town);
    co_await Goto(Town);
    co_await WaitFor([&] { return !team.InTeam(); }, 8, "çıkınca takım dağıldı");
    Check(Camp(client->Self->crid) < 0,
          Format("3) çıkış: sahne 1, kamp {0}, takım {1}", Camp(client->Self->crid), team.InTeam() ? "var" : "yok"));
}

// A goes in for red through the window and B for blue by a direct call. This leaves them side by
// side as opponents, as Kill needs them.
Routine ZelkW5J54CanliTest::EachAlone()
{
    constexpr Vec2 entrance{224, 61};
    constexpr uint16_t byNation = 32, locked = 256;
    co_await GoIn(false, "4) tek");
    co_await WaitFor([this] { return InArena(); }, 40, "4) «SUN WUKONG» → sahne 147");
    co_await Seconds(2);
    // The distance is a straight line: (227, 65) lies 5 away and passes, (228, 66) lies about 6.4
    // away and fails.
    Check((Here() - entrance).Length() < 6,
          Format("4) kırmızı giriş noktası (224, 61) ± 6 — ({0:0.0}, {1:0.0})", Here().X, Here().Y));
    Check(Camp(client->Self->crid) == RedCamp, Format("4) kamp 5 (NUPL 132 / init) — {0}", Camp(client->Self->crid)));
    const uint16_t mode = Game::ZelkPk::Instance->SelfMode();
    // The mode is a set of bits and both must be on: 288, which is 256 + 32, passes, while 256
    // alone does not.
    Check((mode & byNation) && (mode & locked), Format("4) PK NATION kilitli — {0}", mode));
    Check(_slot->ShownMode == _slot->NationMode && SeasonStage::Plain(_slot->NationLabel()) == PlainText(_slot->NationModeText),
          Format("4) HUD PK yuvası «{0}» — {1}", _slot->NationLabel(), _slot->IconState()));
    co_await Shot("4_arena_giris");
    Theirs().EnterBattlefield(BlueCamp);
    co_await PeerWait([this] { return _other->Scene == Arena && _other->InWorld(); }, 30, "4) B mavi kamp 147'de");
    // Away from the entrance first; Meet then places B relative to where A stands now, so the
    // order matters.
    co_await Tp({190, 250}, 1);
    co_await Meet();
    Check(Camp(_other->SelfCrid) == BlueCamp,
          Format("5) B A'nın yanında (CRID {0}, kamp {1})", _other->SelfCrid, Camp(_other->SelfCrid)));
}

Routine ZelkW5J54CanliTest::Kill()
{
    constexpr uint32_t news = 94770;
    const Records since(*this);
    // Taken before the first blow, because the end of the fight is recognized by both reputations
    // having changed.
    const int32_t mine = Fame().Reputation, theirs = Theirs().Reputation;
    _other->Command(".pk hp 10");
    // The bound of 50 leaves some room above the 10 that was asked for.
    co_await PeerWait([this] { return _other->Hp <= 50; }, 6, "B'nin canı az");
    std::string why;
    Check(Taken(client->combat->AttackPlayer(client->Others.At(_other->SelfCrid)), why), "A saldırır " + why);
    co_await WaitFor([=, this] { return Fame().Reputation != mine && Theirs().Reputation != theirs; }, 60, "5) A, B'yi öldürdü");
    co_await Seconds(0.5);
    // Three things in turn: B is listed, the entry holds a unit, and that unit is dead.
    const auto fallen = client->Others.Find(_other->SelfCrid);
    Check(fallen && *fallen && (*fallen)->Dead(), "5) B yerde yatıyor");
    // The announcement is a template: &name1 stands for the killer and &name2 for the fallen, so
    // it must be filled in before it is compared.
    const std::string told = Base::Replace(Base::Replace(UI::ZelkNoticeOut::T(news), "&name1", client->Self->displayName),
                                           "&name2", _other->SelfInit->PlayerName);
    Check(since.Told(SeasonStage::Plain(told)) && since.ToldKey("94767"),
          "5) öldürme duyurusu 94770 «" + told + "» (13402 {5} → mesaj balonu)");
    // A range, since the gain is 100, or 110 with VIP: from 500, any result from 600 to 610
    // passes.
    Check(Fame().Reputation - mine >= 100 && Fame().Reputation - mine <= 110,
          Format("5) A 声誉 {0} → {1} (+100 / VIP 110), 94767", mine, Fame().Reputation));
    // A loss of 100 that stops at 1: 1000 becomes 900, while 50 would become 1 and not −50.
    Check(Theirs().Reputation == std::max(1, theirs - 100), Format("5) B 声誉 {0} → {1} (−100)", theirs, Theirs().Reputation));
    co_await ShotWithNotices("5_a_oldurdu");
    _other->Send(Net::CmdRelive{1});
    co_await PeerWait([this] { return _other->Hp > 0 && _other->InWorld(); }, 15, "B dirildi");
    Check(_other->Scene == Arena, Format("5) B dirildi, 147'de kaldı (声誉 > 0) — sahne {0}", _other->Scene));
}

// The same fight the other way round: A's health is lowered and B strikes until A falls. A must
// lose 100 reputation and still be in the arena after reviving.
Routine ZelkW5J54CanliTest::BeKilled()
{
    const Records since(*this);
    const int32_t mine = Fame().Reputation;
    // B has been revived since the last fight and may stand elsewhere.
    co_await Meet();
    Chat(".pk hp 10");
    co_await Seconds(1);
    constexpr float longest = 240;
    // The time is looked at between strikes, so the loop can overrun 240 seconds by one strike.
    // Here() is asked anew each round, so B aims at A's present place.
    for (const double begin = Engine::Time::Now(); !client->combat->Dead() && Engine::Time::Now() - begin < longest;)
        co_await _other->Strike(client->Self->crid, Here());
    co_await WaitFor([=, this] { return client->combat->Dead() && Fame().Reputation != mine; }, 6, "5) B, A'yı öldürdü");
    Check(Fame().Reputation == std::max(1, mine - 100) && since.ToldKey("94768"),
          Format("5) A 声誉 {0} → {1} (−100), 94768", mine, Fame().Reputation));
    co_await ShotWithNotices("5_b_oldurdu");
    client->combat->RequestRelive(1);
    co_await WaitFor([this] { return !client->combat->Dead() && InWorld(); }, 30, "A dirildi");
    co_await Seconds(1);
    Check(InArena(),
          Format("5) A dirildi, 147'de ({0:0.0}, {1:0.0}), PK {2}", Here().X, Here().Y, Game::ZelkPk::Instance->SelfMode()));
}

Routine ZelkW5J54CanliTest::Exit()
{
    constexpr uint16_t byNation = 32;
    const Records asked(*this);
    if (!_ui->Open())
        client->ui->Rank->Toggle();
    co_await Seconds(0.6);
    _ui->ClickTab(UI::ZelkW5RankUi::Page::Pvp);
    // Both the request and a list whose first parameter is 30 must be seen; the records were begun
    // before the window opened, so an early request counts.
    co_await WaitFor([&] { return asked.Sent(AskRanks) > 0 && asked.Received(ToldRanks, 30) > 0; }, 6,
                     "6) PvP → 4812 → 13863 {30}");
    co_await Seconds(0.8);
    // The window shows at most 20 rows: a list of 24 gives 20, a list of 7 gives 7.
    Check(size_t(_ui->RowCount()) == std::min<size_t>(20, Fame().ReputationRank.size()),
          Format("6) PvP → 4812 → 13863 {{30}}: {0} satır, gösterilen {1}", Fame().ReputationRank.size(), _ui->RowCount()));
    Check(_ui->EnterCaption() == "SR_Pvp_Leave", "6) 147'de «Çıkış»");
    co_await Shot("6_siralama");
    // In the arena the same button opens a notice instead of the camp box. The way out is the Goto
    // below.
    _ui->ClickEnter();
    co_await Frames(1);
    Check(UI::ZelkMsgBallUi::ModalOpen(), "6) «Çıkış» → 94779 «" + PlainText(94779) + "»");
    co_await Shot("6_cikis_94779");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    // Escape may have closed the rank window along with the notice, so its state is asked before
    // toggling.
    if (_ui->Open())
        client->ui->Rank->Toggle();

    // Begun before leaving, so that the notice about the PK lock can be found among what was told
    // on the way out.
    const Records since(*this);
    co_await Goto(Town);
    co_await WaitFor([] { return !(Game::ZelkPk::Instance->SelfMode() & byNation); }, 5, "ulus kipi kalktı");
    co_await Seconds(0.5);
    Check(Camp(client->Self->crid) < 0, Format("7) çıkış: sahne 1, kamp {0}", Camp(client->Self->crid)));
    Check(_slot->NationLabel().empty() && _slot->ShownMode == 1,
          Format("7) HUD barış simgesi, «Kamp» yok — PK {0}, {1}", Game::ZelkPk::Instance->SelfMode(), _slot->IconState()));
    const std::string lock = SeasonStage::Plain(Game::ZelkTexts::ByKey("LABEL_JIEMIAN_1518_645"));
    Check(since.Told(lock), "7) LOCK_PK «" + lock + "» kayan yazısı");
    co_await Shot("7_cikis");
}

// Reaches the camp box by talking to the courier, without the rank window. Escape then closes the
// box, so no camp is chosen and A stays outside.
Routine ZelkW5J54CanliTest::ByCourier()
{
    constexpr uint32_t courier = 649796, toArena = 94771;
    constexpr Vec2 place{577, 788};
    BtTalk talk(*this, Systems::ZelkSystems::Modules()->Link);
    co_await Tp(place + Vec2{2, 0}, 1.5);
    co_await talk.Choose(courier, place, {{.Text = toArena}});
    co_await WaitFor([this] { return _ui->CampShown(); }, 6, "8) «" + PlainText(toArena) + "» → 13523 {169}");
    // The camp box must stand alone, with the rank window closed, and offer the same kind of entry
    // as the window does.
    Check(!_ui->Open() && _ui->CampType == ZelkRepute::EnterSoloOrTeam,
          "8) «" + PlainText(toArena) + "» → 13523 {169} → kamp kutusu tek başına (tür 1), sv 30");
    co_await Shot("8_npc_kamp");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
    Check(!_ui->CampShown(), "ESC kapatır");
}

}
