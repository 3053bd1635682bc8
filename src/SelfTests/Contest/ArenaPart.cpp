/*
 * Plays an arena match with two clients, A being this one and B the peer behind PB. The clocks are
 * turned into the hours of signing up, both sign up, B withdraws and signs up again, and B kills A
 * in the match. The end of the match brings the result window, the way home and the score that
 * Shop then spends, so each stage needs the state the one before has left. Counters such as
 * Updates, Ends and ExchangeResults are read before an action, and the waits look for a change in
 * them.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Contest/ContestPart.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5MatchResultWin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::DateTime;
using Base::Format;
using Contest::ZelkArena;
using Contest::ZelkArenaExchangeRow;
using Contest::ZelkArenaParams;
using Contest::ZelkBattlefield;
using Engine::Routine;
using Engine::Seconds;
namespace ZelkTexts = Game::ZelkTexts;
namespace ArenaCamp = Protocol::Game::ArenaCamp;

namespace {

// The text that must be the last one rolled over A's screen when the match ends.
constexpr uint32_t EndText = 83607;
// Kill is the least score that the striking camp must have after its one kill; TooFewPoints is the
// result expected for a row that A can't pay.
constexpr int32_t Kill = 60, TooFewPoints = 2;

/// A and B sign up for the arena, fight each other in it, and A spends what he has won.
class ArenaTest final : public ContestPart {
    Routine Play() override;
    void Hours();
    Routine TurnClocks();
    Routine SignUp();
    Routine PressWaitBox(ZelkArena* arena, int32_t state, std::string what);
    Routine Withdraw();
    Routine Fight();
    Routine End();
    Routine Shop();
    Routine Buy(ZelkArenaExchangeRow row);

    ZelkArena& A() const { return *SA->Arena; }
    ZelkArena& B() const { return *SB->Arena; }
    UI::ZelkContestUi& Window() const { return *client->ui->Contest; }
    static const ZelkArenaParams& Params() { return ZelkArena::Params(); }
};

const SocialPart::Entry<ArenaTest> arenaTest("arena");

Routine ArenaTest::Play()
{
    co_await Begin([this] { Hours(); }, ".arena", "arena saat=");
    co_await BtSetup(40, ZelkBattlefield::ApplyNpcPos + Vec2{2, 0});
    // The higher of the two levels, as the other player is raised to it: 42 and 47 make both 47.
    const int32_t level = std::max(client->combat->Level, PB->Level);    // of one bracket
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    co_await TurnClocks();
    co_await SignUp();
    co_await Withdraw();
    co_await Fight();
    co_await End();
    co_await Shop();
    // The server's clock and the scores of both are set back by command, as TurnClocks changed
    // them on the server.
    co_await Gm(".arena saat off", "arena saat=");
    co_await Gm(".arena puan 0", "arena saat=");
    PB->Command(".arena puan 0");
    Step("arena; olaylar: " + LastLines(A().Events, 12));
}

void ArenaTest::Hours()
{
    // 14 November 2026 is a Saturday and the 16th a Monday. The same hour, 20:10, is thus tried on
    // a day off, where it must be closed, and on a working day, where it must be open.
    constexpr int32_t year = 2026, month = 11, saturday = 14, monday = 16;
    const auto inWindow = [](const ZelkArenaParams& params, int32_t day, int32_t hour) {
        return params.InWindow(DateTime(year, month, day, hour, 10));
    };
    // The built-in values, tested apart from Params(), which come from the source named in the
    // report below.
    const ZelkArenaParams usual;
    Check(inWindow(usual, saturday, 14) && !inWindow(usual, saturday, 20) && inWindow(usual, monday, 20),
          "kayıt penceresi: Cmt 14:10 açık, Cmt 20:10 kapalı, Pzt 20:10 açık");
    Check(Params().SceneId == 112 && Params().AbidanceTime == 10 && Params().WorkingDay.size() == 3
              && Params().RestDay.size() == 3 && !ZelkArena::ExchangeRows().empty(),
          "SysBattleParam [PKDragonTiger] + ScoreExchangeItem.bin okundu");
    Step("arena yapılandırması: " + Params().Source + "; takas: " + ZelkArena::ExchangeSource());
}

/// Ten minutes into today's hours of signing up, here and on the server.
Routine ArenaTest::TurnClocks()
{
    const DateTime now = DateTime::Now(), midnight = now.Date();
    // The second window of the day, of which there are three. at(1) gives its start in minutes
    // from midnight: 1200 would make 20:10.
    const DateTime opened = midnight.AddMinutes(Params().DayOf(now).at(1) + 10);
    // The client's clock goes on from the opening time instead of standing still: 90 seconds after
    // now it reads 90 seconds past opened. Both times are captured by value because the function
    // outlives this routine's locals.
    undo.Set(ZelkArena::ClockOverride, [opened, now] { return opened.AddSeconds(DateTime::Now().SecondsSince(now)); });
    // First a time outside the window and then one inside, so that the answer pencere=1 is known
    // to come from the second command.
    co_await Gm(".arena saat 00:30", "pencere=0");
    co_await Gm(Format(".arena saat {0:HH:mm}", opened), "pencere=1");
    Check(Base::Contains(reply, "pencere=1"), "sunucu kayıt penceresinde: " + reply);
    co_await Gm(".arena bekleme", "arena saat=");
    co_await Gm(".arena puan 0", "puan=0");
    PB->Command(".arena bekleme");
    // The peer's command isn't awaited; the pause gives it time before signing up begins.
    co_await Seconds(1);
}

// ---- signing up

Routine ArenaTest::SignUp()
{
    Sends("radar düğmesi", [this] { return A().RadarClick(); });
    // A frame and a redraw before the window's text is read, so that it shows the click.
    co_await Frames(1);
    Window().RedrawAll();
    Mark("box", A().WaitBoxOpen && A().EnterState == ZelkArena::NotSignedUp && !Window().WaitText().empty(),
         "radar düğmesi: bekleme kutusu açık; '" + Short(Window().WaitText()) + "'");
    co_await Shot("arena_bekleme");
    co_await PressWaitBox(&A(), ZelkArena::SignedUp, "13266 (A)");
    Check(A().EnterState == ZelkArena::SignedUp && A().RegisteredCount == 1,
          Format("A kayıtlı: 13266 {{{0}}}, '{1}'", A().RegisteredCount, Short(Window().WaitText())));
    Try(B().RadarClick());
    co_await PressWaitBox(&B(), ZelkArena::SignedUp, "13266 (B)");
    // A must learn of B's entry without asking, so both counts are awaited.
    co_await Await([this] { return A().RegisteredCount == 2 && B().RegisteredCount == 2; }, 5);
    Mark("reg", A().RegisteredCount == 2 && B().RegisteredCount == 2,
         Format("iki kayıt: A görüyor {0}, B {1}", A().RegisteredCount, B().RegisteredCount));
    const std::string since = A().WaitLine3();
    // Longer than a second, so a line that counts seconds must have changed by then.
    co_await Seconds(1.2);
    Check(A().WaitLine3() != since, Format("bekleme süresi işliyor: '{0}' → '{1}'", since, A().WaitLine3()));
    co_await Shot("arena_kayit");
}

// Signing up and withdrawing take this same way: the click only opens a question, and its OK does
// the rest. What comes of it depends on the state the arena is in, so the caller names the state
// it expects.
Routine ArenaTest::PressWaitBox(ZelkArena* arena, int32_t state, std::string what)
{
    std::string why;
    // The click has to come first, as it is what opens the question.
    const bool asks = Taken(arena->WaitBoxClick(), why) && arena->ConfirmOpen;
    Check(asks, Format("kutuya tık → onay '{0}' ({1})", ZelkTexts::Format(arena->ConfirmText()).Shown(), why));
    arena->ConfirmOk();
    co_await PeerWait([=] { return arena->EnterState == state; }, 5, what);
}

Routine ArenaTest::Withdraw()
{
    co_await PressWaitBox(&B(), ZelkArena::NotSignedUp, "13267 (B)");
    co_await Await([this] { return A().RegisteredCount == 1 && !B().WaitBoxOpen; }, 5);
    Mark("cancel", A().RegisteredCount == 1 && B().EnterState == ZelkArena::NotSignedUp && !B().WaitBoxOpen,
         Format("B çekildi: A sayısı {0}, B durum {1} kutu {2}", A().RegisteredCount, B().EnterState, B().WaitBoxOpen));
    // The match needs two, so B signs up once more.
    Try(B().RadarClick());
    co_await PressWaitBox(&B(), ZelkArena::SignedUp, "13266 (B yeniden)");
}

// ---- the match

Routine ArenaTest::Fight()
{
    co_await Gm(".arena basla", "arena saat=");
    co_await PeerWait(
        [this] {
            return A().InMatch && B().InMatch && client->SceneId == Params().SceneId && InWorld() && PB->Scene == Params().SceneId
                   && PB->InWorld();
        },
        60, "A sahne 112, B sahne 112");
    // The camps may arrive later than the scene. Above 0 rules out the -1 that End expects outside
    // a match.
    co_await PeerWait([this] { return A().Camps.SelfCamp() > 0 && B().Camps.SelfCamp() > 0; }, 5, "ikisinin kampı");
    co_await Seconds(1);
    Window().RedrawAll();
    Mark("begin",
         A().Camps.SelfCamp() != B().Camps.SelfCamp() && !A().WaitBoxOpen && A().TimeLeft() > 500 && !Window().TipText().empty(),
         Format("maç: 13262, sahne {0}, kalan {1:0} sn, kamplar A {2} / B {3}; '{4}'", client->SceneId, A().TimeLeft(),
                A().Camps.SelfCamp(), B().Camps.SelfCamp(), Short(Window().TipText())));
    Frame(8, 30, 30);
    co_await Shot("arena_mac");
    // B stands within reach of A, who has one point of life left, so that a single blow that lands
    // decides the fight.
    co_await PB->Tp(Here() + Vec2{1.2f, 0});
    Chat(".pk hp 1");
    co_await Seconds(1);
    const int32_t updates = A().Updates;
    // Stops at the first update, since a further blow could spoil the count of one kill.
    for (int32_t blow = 0; blow < 6 && A().Updates == updates; blow++)    // some miss
        co_await PB->Strike(SA->Link.SelfCrid, Here());
    // Equal counters mean that both have heard the same updates; only then can their scores be
    // compared.
    co_await PeerWait([&] { return A().Updates > updates && B().Updates == A().Updates; }, 5, "13264 iki tarafta");
    const auto scores = [](const ZelkArena& arena) { return std::pair(arena.DragonScore, arena.TigerScore); };
    // True if B, who does the striking, is the dragon; the kill and its score must then stand on
    // that side.
    const bool won = B().Camps.SelfCamp() == ArenaCamp::Dragon;
    const int32_t kills = won ? A().DragonKills : A().TigerKills, score = won ? A().DragonScore : A().TigerScore;
    // One kill for B's camp and one in the sum of both leaves none for the other. With B as
    // dragon, 60/1 against 0/0 passes.
    Mark("upd", scores(A()) == scores(B()) && score >= Kill && kills == 1 && A().DragonKills + A().TigerKills == 1,
         Format("13264: ejder {0}/{1}, kaplan {2}/{3}", A().DragonScore, A().DragonKills, A().TigerScore, A().TigerKills));
}

Routine ArenaTest::End()
{
    // Taken before the command that ends the match, as its messages may come at once.
    const int32_t ends = A().Ends, scores = SA->Battlefield->ScoreMessages, total = SA->Battlefield->ScoreTotal;
    Records b(*this, *PB);
    co_await b.Ask(".arena bitir", "arena saat=");
    co_await PeerWait([&] { return A().Ends > ends && B().Result && SA->Battlefield->ScoreMessages > scores; }, 6,
                      "13263 ikisine, 13875 {16} ödül");
    // Dereferences the result, so the condition below calls it only after it has tested that there
    // is one.
    const auto row = [this](const std::string& name) {
        return std::ranges::count(A().Result->Rows, name, &Protocol::Game::ArenaResultRow::Name);
    };
    Window().RedrawAll();
    const auto newer = UI::ZelkW5J71dUi::Instance;    // it may show the result instead
    Mark("end",
         A().ResultOpen && !A().InMatch && A().Result && A().Result->Rows.size() == 2 && row(NameA()) == 1 && row(NameB()) == 1
             && !A().RollTexts.empty() && A().RollTexts.back() == ZelkTexts::Get(EndText)
             && (Window().ArenaResult->MyNode().Active() || (newer && newer->ResultOpen())),
         Format("13263: {0} satır, kayan '{1}', savaş puanı {2} → {3}", A().Result ? A().Result->Rows.size() : 0,
                A().RollTexts.empty() ? "" : A().RollTexts.back(), total, SA->Battlefield->ScoreTotal));
    co_await Shot("arena_sonuc");
    // Shop needs A back in the main city, and the wait covers the time the result stays up.
    co_await PeerWait([this] { return client->SceneId == 1 && InWorld() && PB->Scene == 1 && PB->InWorld(); }, 40,
                      "10 sn sonra ana şehir");
    Mark("home", A().Camps.SelfCamp() == -1 && !client->combat->Dead(),
         Format("ana şehir: sahne {0}, kamp {1}", client->SceneId, A().Camps.SelfCamp()));
    A().CloseResult();
    if (newer)
        co_await Hands::Click(newer->Result->CloseBtn);
}

// ---- what the score buys

Routine ArenaTest::Shop()
{
    co_await BtSetup(40, ZelkBattlefield::ApplyNpcPos + Vec2{2, 0});
    co_await BtDialog(nullptr, 0, ZelkBattlefield::ApplyNpcPos,
                      std::vector<Option>{{ZelkTexts::IdOf("DIALOG_DUIHUA_PVE_YUMOSHI_003_5314")}});
    co_await WaitFor([this] { return A().ExchangeOpen && A().TotalScore > 0; }, 5, "13523 {162, 2}");
    co_await Seconds(0.5);
    Window().RedrawAll();
    Mark("exOpen", Window().ExchangeVisible() && !Window().ExchangeRow(0).empty(),
         Format("takas penceresi: puan {0}, {1} satır, ilk '{2}' (diyalog tamam)", A().TotalScore,
                ZelkArena::ExchangeRows().size(), Window().ExchangeRow(0)));
    co_await Shot("arena_takas");
    const auto& rows = ZelkArena::ExchangeRows();
    const auto canPay = [this](const ZelkArenaExchangeRow& row) { return row.Price <= A().TotalScore; };
    // The first row that A can pay and the first that he can't. With 100 points and prices of 50,
    // 80 and 300 these are 50 and 300. Both are needed; buying the cheap one only lowers the
    // score, so the dear one stays out of reach.
    const auto cheap = std::ranges::find_if(rows, canPay), dear = std::ranges::find_if_not(rows, canPay);
    if (cheap == rows.end() || dear == rows.end())
        co_return Fail(Format("puan {0} ile alınabilecek satır yok", A().TotalScore));
    co_await Buy(*cheap);
    // Read after Buy, whose own answer would otherwise end the wait below.
    const int32_t results = A().ExchangeResults;
    // The request must go out although the score is too low: it is the server's refusal that is
    // tested.
    Sends("puandan pahalı satır", [&] { return A().Exchange(dear->Id); });
    co_await WaitFor([&] { return A().ExchangeResults > results; }, 5, "13882 (fazla)");
    Mark("exOver", A().LastExchangeResult == TooFewPoints,
         Format("puandan pahalı satır {0} ({1}) → {{2, {2}}} '{3}'", dear->Id, dear->Price, A().LastExchangeResult,
                ZelkArena::ExchangeResultText(A().LastExchangeResult)));
    A().CloseExchange();
}

Routine ArenaTest::Buy(ZelkArenaExchangeRow row)
{
    // Both are needed from before the purchase, to tell the new item and the price paid.
    const int32_t count = Mine().CountInBag(row.Item), score = A().TotalScore;
    Sends(Format("takas satır {0}", row.Id), [&] { return A().Exchange(row.Id); });
    // The item must have arrived too, as a result of 0 may be left from before.
    co_await WaitFor([&] { return Mine().CountInBag(row.Item) > count && A().LastExchangeResult == 0; }, 5,
                     Format("eşya {0} çantada", row.Item));
    Mark("exOk", A().TotalScore == score - row.Price,
         Format("takas satır {0} ({1}, {2}) → {{2, 0}} '{3}', puan {4} → {5}, bugün {6}", row.Id, row.Item, row.Price,
                ZelkArena::ExchangeResultText(0), score, A().TotalScore, A().TodayItemNumber));
    co_await Wipe({row.Item});
}

}

}
