/*
 * Plays one battlefield match through two characters and checks what their client modules have
 * recorded of it. Play first readies both at the application NPC and resets the battlefield by GM
 * commands, then runs the steps in a fixed order: Open, Join for A, Join for B, Report, Close.
 * Each step takes its counters before it acts and waits for them to grow, so that messages from an
 * earlier step don't count. State passes between the steps through the two battlefield modules and
 * A's contest window, not through fields of the test.
 */
#include "Features/Contest/ZelkBattlefield.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "SelfTests/Contest/ContestPart.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Contest::ZelkBattlefield;
using Engine::Routine;
using Engine::Seconds;
namespace Camp = Protocol::Game::BattlefieldCamp;
namespace ZelkTexts = Game::ZelkTexts;
namespace Notice = Protocol::Game::BattlefieldInfo;

namespace {

constexpr uint32_t OpenText = 25709, AppliedText = 25720;
// The score change expected on each side after Close: A's camp is named as the winner, so A gets
// 1000 and B 500.
constexpr int32_t ForWinning = 1000, ForLosing = 500;

/// A fights for the red camp, B for the blue one: signing up, the report, the end and the way home.
class BattlefieldTest final : public ContestPart {
    Routine Play() override;
    Routine Open();
    // A null player stands for A, as in BtDialog; a non-null one stands for B.
    Routine Join(OtherPlayer* player, uint32_t camp);
    Routine Report();
    Routine Close();

    ZelkBattlefield& A() const { return *SA->Battlefield; }
    ZelkBattlefield& B() const { return *SB->Battlefield; }
    // The window belongs to A's client, so what B sees is judged from its module alone.
    UI::ZelkContestUi& Window() const { return *client->ui->Contest; }
};

const SocialPart::Entry<BattlefieldTest> battlefieldTest("savas");

// The order matters: the battlefield must be open before anyone applies, both must be inside
// before the report can list two camps, and Close sends both home. The commands after Close undo
// the setup, so a step added in between must leave both characters in scene 1.
Routine BattlefieldTest::Play()
{
    const std::string gain = ZelkBattlefield::ScoreText(false, 20), loss = ZelkBattlefield::ScoreText(false, -3);
    Check(Base::Contains(gain, "20") && Base::Contains(loss, "3") && !ZelkBattlefield::ScoreText(true, 5).starts_with('#'),
          "{16} metinleri: '" + gain + "' / '" + loss + "' / '" + ZelkBattlefield::ScoreText(true, 5) + "'");
    // The three rolling texts are looked up before anything is played, because Open and Join later
    // compare what was shown with the same table. A leading '#' counts as a failed lookup.
    const std::array said = {ZelkTexts::Get(OpenText), ZelkTexts::Get(AppliedText), ZelkTexts::Get(25742)};
    Check(std::ranges::none_of(said, [](const std::string& text) { return text.starts_with('#'); }),
          Format("kayan yazılar 25709 '{0}', 25720 '{1}', 25742 '{2}'", said[0], said[1], said[2]));
    Chat(".fbteam off");
    PB->Command(".fbteam off");
    // Both stand two units beside the NPC, not on top of it.
    co_await BtSetup(40, ZelkBattlefield::ApplyNpcPos + Vec2{2, 0});
    co_await EnsureItem(ZelkBattlefield::ApplyItem);
    // EnsureItem serves A; B has to get its own application item through its own command.
    PB->Command(Format(".item {0}", ZelkBattlefield::ApplyItem));
    co_await Gm(".savas sifirla", "savaş alanı saat=");
    co_await Open();
    co_await Join(nullptr, ZelkBattlefield::TxtRed);
    // The predicate is awaited and then evaluated again for Mark, so the mark tells the state
    // after the wait, whether or not the wait succeeded.
    const auto isIn = [this] { return A().RankingButton && A().SelfCamp() == Camp::Red && Window().RankButtonVisible(); };
    co_await Await(isIn, 5);
    // This text goes through Format, so the literal {12} needs doubled braces; strings that are
    // merely joined with + write them singly.
    Mark(
        "enterA", isIn(),
        Format("A girdi: sahne {0}, {{12}}, kamp {1}, sıralama düğmesi {2}", client->SceneId, A().SelfCamp(), A().RankingButton));
    Frame(8, 30, 30);
    co_await Shot("savas_giris");
    co_await Join(PB, ZelkBattlefield::TxtBlue);
    co_await Await([this] { return B().SelfCamp() == Camp::Blue; }, 8);
    // The camp in which A sees B is printed for the reader but isn't part of the condition.
    Mark("enterX", B().SelfCamp() == Camp::Blue,
         Format("B girdi: sahne {0}, kamp {1}; A onu kamp {2} görüyor", PB->Scene, B().SelfCamp(), A().Camps.Of(PB->SelfCrid)));
    co_await Report();
    co_await Close();
    co_await Gm(".savas saat off", "savaş alanı saat=");
    co_await Gm(".savas sifirla", "savaş alanı saat=");
    // A's item is removed by Wipe and B's by its own command, mirroring the way the two were
    // handed out.
    co_await Wipe({int32_t(ZelkBattlefield::ApplyItem)});
    PB->Command(Format(".delitem {0}", ZelkBattlefield::ApplyItem));
    Step("savaş alanı; olaylar: " + LastLines(A().Events, 10));
}

Routine BattlefieldTest::Open()
{
    co_await Gm(".savas ac", "savaş alanı saat=");
    // Neither character has applied yet, so the wait also shows that the opening is announced to
    // those who haven't signed up.
    co_await WaitFor([this] { return A().Count(Notice::BattleOpen) > 0 && B().Count(Notice::BattleOpen) > 0; }, 5,
                     "13875 {14} herkese");
    const std::string said = A().RollTexts.empty() ? "" : A().RollTexts.back();
    Mark("open", said == ZelkTexts::Get(OpenText) && !said.starts_with('#'),
         "alan açıldı: 13875 {14} herkese, kayan yazı '" + said + "'");
}

/// The first talk is the application, the second one leads in.
Routine BattlefieldTest::Join(OtherPlayer* player, uint32_t camp)
{
    const ZelkBattlefield& module = player ? B() : A();
    const std::string who = player ? "B" : "A";
    // Taken before the dialogue, since a quick answer could otherwise already be included and the
    // wait for a higher count would never end well.
    const int32_t applied = module.Count(Notice::ApplySuccess);
    co_await BtDialog(player, 0, ZelkBattlefield::ApplyNpcPos, std::vector<Option>{{ZelkBattlefield::TxtJoin}, {camp}});
    co_await PeerWait([&] { return module.Count(Notice::ApplySuccess) > applied; }, 5, who + " başvurdu: 13875 {13}");
    // Applying alone must not move the character: it still has to be in scene 1 here, and the talk
    // below is what leads it in.
    Mark(player ? "applyX" : "applyA",
         !module.RollTexts.empty() && module.RollTexts.back() == ZelkTexts::Get(AppliedText) && module.Link.Scene == 1,
         (player ? "B başvurdu (mavi): diyalog tamam, '" : "A başvurdu (kırmızı): diyalog tamam, '") + module.RollTexts.back()
             + "'");
    // The same first option as before but without a camp, which was settled by the application.
    co_await BtDialog(player, 0, ZelkBattlefield::ApplyNpcPos, std::vector<Option>{{ZelkBattlefield::TxtJoin}});
    co_await PeerWait([&] { return module.Link.Scene == ZelkBattlefield::Scene && module.Link.InWorld; }, 60, who + " sahne 57");
    co_await PeerWait([&] { return module.Count(Notice::EnterSuccess) > 0; }, 5, who + " 13875 {12}");
}

Routine BattlefieldTest::Report()
{
    const int32_t before = A().Reports;
    // The report is asked for only after its counter was read, so an older report can't satisfy
    // the wait.
    A().ShowReport(true);
    co_await WaitFor([&] { return A().Reports > before; }, 5, "13863 {3}");
    co_await Seconds(0.3);
    // Redrawn by hand so that the window texts read below come from the report that has just
    // arrived.
    Window().RedrawAll();
    // Looks a character up by name and gives its camp in the report, or 0 when no row carries that
    // name.
    const auto sideOf = [this](const std::string& name) {
        const auto& rows = A().Report->Rows;
        const auto row = std::ranges::find(rows, name, &Protocol::Game::ZcRealTimeRow::Name);
        return row == rows.end() ? 0 : int32_t(row->Side);
    };
    Mark("report",
         A().Report && A().Report->QueryRoleId == Gid(SA) && sideOf(NameA()) == Camp::Red && sideOf(NameB()) == Camp::Blue
             && Window().ReportVisible() && !Window().ReportRow(0).empty(),
         Format("炎黄战报: kırmızı {0} / mavi {1}, {2} satır; '{3}'", A().Report->RedScore, A().Report->BlueScore,
                A().Report->Rows.size(), Short(Window().ReportHead())));
    co_await Shot("savas_rapor");
    A().ShowReport(false);
}

Routine BattlefieldTest::Close()
{
    // Both counters are read before the closing command; the wait needs each to grow, as one
    // side's message says nothing of the other's.
    const int32_t scoresA = A().ScoreMessages, scoresB = B().ScoreMessages;
    // The argument is the winning camp. Naming red makes A the winner and fixes which of the two
    // expected scores belongs to whom.
    co_await Gm(Format(".savas kapat {0}", Camp::Red), "savaş alanı saat=");
    co_await PeerWait([&] { return A().ScoreMessages > scoresA && B().ScoreMessages > scoresB; }, 6, "13875 {16} ikisine");
    Mark("close",
         A().ScoreChange == ForWinning && B().ScoreChange == ForLosing
             && Base::Contains(A().LastScoreText, Base::ToText(ForWinning)),
         Format("kapanış: kırmızı kazandı → A +{0} (toplam {1}, '{2}'), B +{3}", A().ScoreChange, A().ScoreTotal,
                A().LastScoreText, B().ScoreChange));
    co_await Shot("savas_kapanis");
    // The characters stay on the battlefield for a while after it closes, hence the far longer
    // limit than elsewhere.
    co_await PeerWait([this] { return client->SceneId == 1 && InWorld() && PB->Scene == 1 && PB->InWorld(); }, 90,
                      "kalma süresi sonunda ana şehir, B ana şehir");
    co_await Seconds(1);
    // Leaving must clear the module as well as the scene: the camp falls back to -1 and the
    // ranking button disappears.
    Mark("back", A().SelfCamp() == -1 && !A().RankingButton && !Window().RankButtonVisible(),
         Format("ana şehre dönüş: sahne {0}, kamp {1}, düğme {2}", client->SceneId, A().SelfCamp(), A().RankingButton));
}

}

}
