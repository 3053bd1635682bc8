/*
 * Plays three parts against a running game server: signing up for the arena and leaving again, a
 * purchase in the honour shop, and a battle with its report. Steps prepares the player and starts
 * the parts that were picked; a part brings the server into a known state by chat command, acts
 * through clicks, keys and NPC talks, waits for the answer, then compares the arena or battlefield
 * state with what the W5 window shows. Clean-up goes into the undo list before the change it
 * reverts, so it is in place even when a later step fails. The parts do not build on each other,
 * so one can be played alone.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Chosen.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/BtTalk.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Season/ZelkW5LastStandUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Contest::ZelkArena;
using Contest::ZelkArenaExchangeRow;
using Contest::ZelkBattlefield;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5ContestUi;
using UI::ZelkW5Modal;
namespace FmiCmd = Protocol::Game::FmiCmd;

/// A player signs up for the arena and leaves again, buys something for his honour, and reads the battlefield's report.
class ZelkW5J76CanliTest final : public Scenario {
    Routine Steps() override;
    void Conclude() override;
    Routine Arena();
    Routine Exchange();
    Routine Battle();
    Routine GoToHerald();

    static ZelkW5ContestUi& Window() { return *ZelkW5ContestUi::Instance; }
    static ZelkArena& A() { return *Systems::ZelkSystems::Modules()->Arena; }
    static ZelkBattlefield& B() { return *Systems::ZelkSystems::Modules()->Battlefield; }
    // Made at the start of Steps, because it needs the scenario and the link; Exchange and Battle
    // use it without a null test.
    std::unique_ptr<BtTalk> _talk;
};

namespace {

// Points is the balance that Exchange has the server set, and what its sums start from.
// PointsMissing is the result code it expects when a row costs more than is left.
constexpr int32_t Points = 1000, PointsMissing = 2;

// Puts the value in place of &001 before formatting, so that the inserted part is formatted
// together with the rest. Without a value the placeholder simply disappears. Shown gives the text
// in the form the windows report it.
std::string TextOfKey(const char* key, std::string_view value = {})
{
    return Game::ZelkTexts::Format(Base::Replace(Game::ZelkTexts::ByKey(key), "&001", value)).Shown();
}

const Scenario::Entry<ZelkW5J76CanliTest> w5J76CanliTest({.Switch = "-zelkW5J76Canli",
                                                          .Tag = "[W5-J76-CANLI]",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j76canli_",
                                                          .Pictures = "j76canli_{0:00}_{1}_{2}.png",
                                                          .Folder = "j76_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

// The talk helper has to exist before a part starts, and the level and the scene are the same
// starting point for whichever parts were picked.
Routine ZelkW5J76CanliTest::Steps()
{
    _talk = std::make_unique<BtTalk>(*this, Systems::ZelkSystems::Modules()->Link);
    Check(bool(ZelkW5ContestUi::Instance), "W5 yarışma ön yüzü (ZelkW5ContestUi) kuruldu");
    co_await EnsureLevel(40);
    co_await Goto(1);
    const Chosen plays(*this, "-zelkJ76Parts", {"arena", "takas", "savas"});
    if (plays("arena"))
        co_await Arena();
    if (plays("takas"))
        co_await Exchange();
    if (plays("savas"))
        co_await Battle();
}

void ZelkW5J76CanliTest::Conclude()
{
    // A() reads through Modules(), so the null test must come first when the scenario ends without
    // the game systems.
    if (Systems::ZelkSystems::Modules())
        Step("arena olayları: " + LastLines(A().Events, 25));
}

Routine ZelkW5J76CanliTest::Arena()
{
    // Takes the second number of today's arena parameters as minutes after midnight and goes ten
    // minutes beyond it. With 1200 the result is 20:10, which goes to the server as "20:10". at(1)
    // throws if the day has fewer than two numbers.
    const auto opened = [] {
        return Base::DateTime::Now().Date().AddMinutes(A().Params().DayOf(Base::DateTime::Now()).at(1) + 10);
    };
    // This moves the client's arena clock; the server's clock is moved separately by the chat
    // command below. Both have to lie in the arena's hours for the radar click to open the box.
    undo.Set(ZelkArena::ClockOverride, [] { return Base::DateTime(2026, 11, 23, 20, 0); });    // a Monday evening
    Records since(*this);
    undo.Later([this] { Chat(".arena saat off"); });
    co_await since.Ask(Format(".arena saat {0:HH:mm}", opened()), "pencere=1");
    client->ui->RadarBattle();
    co_await Seconds(0.6);
    // The expected text ends in a separator as well, so the comparison covers the whole string and
    // not just its two parts. The older box has to stay inactive while the W5 one is open.
    Check(A().WaitBoxOpen && Window().WaitOpen()
              && Window().WaitText()
                     == TextOfKey("MISC_CHENGXU_XIESI_466_2118") + " | " + TextOfKey("MISC_CHENGXU_XIESI_467_2119") + " | "
              && !UI::ZelkContestUi::Instance->Wait->MyNode().Active(),
          "radar BN_BATTLE → W5 bekleme kutusu «" + Window().WaitText() + "»");
    co_await Shot("bekleme_kayit");
    {
        // The VIP override lasts to the end of this block. The sign-up clicks after it run with
        // the player's real VIP level again.
        Restores vip;
        vip.Set(A().VipOf, [] { return 0; });
        const size_t rolls = A().RollTexts.size();
        co_await Hands::Click(Window().WaitRect);
        co_await Seconds(0.6);
        // The size is compared before back() is read, so back() is reached with at least one text
        // in the list. The message is built whether or not the check holds, hence its own test for
        // an empty list.
        Check(!A().ConfirmOpen && A().RollTexts.size() == rolls + 1 && A().RollTexts.back() == Game::ZelkTexts::Get(92835),
              "VIP 0 → yalnız 92835 «" + (A().RollTexts.empty() ? "" : A().RollTexts.back()) + "»");
    }
    // Both rounds make the same click on the waiting box; the question it brings up depends on
    // whether the player is signed up. So joining must come first, and state is what the round
    // should end in.
    for (const auto& [state, what] : {std::pair(ZelkArena::SignedUp, "«Tamam» → 4791 → 13266"),
                                      {ZelkArena::NotSignedUp, "«Tamam» → 4792 → 13267 (ben) → kutu kapandı"}}) {
        co_await Hands::Click(Window().WaitRect);
        co_await Seconds(0.6);
        const bool joins = state == ZelkArena::SignedUp;
        Check(Window().ConfirmShown()
                  && Window().ConfirmText() == TextOfKey(joins ? "MISC_CHENGXU_XIESI_468_2120" : "MISC_CHENGXU_XIESI_469_2121"),
              (joins ? "kutu tık → W5 onay «" : "kayıtlıyken tık → «") + Window().ConfirmText() + "»");
        co_await Shot(joins ? "onay_kayit" : "onay_iptal");
        // Current is null when no dialog came up. The click is then left out, and the check above
        // and the wait below tell of it.
        if (ZelkW5Modal::Current)
            co_await Hands::Click(ZelkW5Modal::Current->ok);
        co_await WaitFor([&] { return A().EnterState == state; }, 6, what);
        co_await Seconds(1.3);
        const std::string counted = TextOfKey("MISC_CHENGXU_XIESI_463_2115", std::to_string(A().RegisteredCount));
        // After joining, the box is open and begins with the registered count. After leaving, it
        // must be closed, and the text is not looked at.
        Check(A().WaitBoxOpen == joins && Window().WaitOpen() == joins && (!joins || Window().WaitText().starts_with(counted)),
              Format("{0} «{1}»", what, Window().WaitText()));
        if (joins)
            co_await Shot("bekleme_kayitli");
    }
}

// Goes to scene 1 first, since the herald's position is meant for that scene, then lands 120 units
// beside him and finally 3 units away, near enough for the talk that follows.
Routine ZelkW5J76CanliTest::GoToHerald()
{
    co_await Goto(1);
    co_await Tp(ZelkBattlefield::ApplyNpcPos + Vec2{120, 0});
    co_await Tp(ZelkBattlefield::ApplyNpcPos + Vec2{3, 0}, 1.5);
}

Routine ZelkW5J76CanliTest::Exchange()
{
    Records since(*this);
    undo.Later([this] { Chat(".arena puan 0"); });
    // The balance must be known exactly, because the checks below compute what should be left
    // after the purchase.
    co_await since.Ask(Format(".arena puan {0}", Points), "puan=");
    co_await GoToHerald();
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos,
                           std::vector<BtTalk::Option>{{Game::ZelkTexts::IdOf("DIALOG_DUIHUA_PVE_YUMOSHI_003_5314")}});
    // Waits for the arena's state and the window together; the panel opens on the server's
    // message, some time after the talk option was chosen.
    co_await WaitFor([] { return A().ExchangeOpen && Window().ExchangeOpen(); }, 6, "13523 {162, 2} → takas penceresi");
    co_await Seconds(0.8);
    int32_t icons = 0;
    for (int32_t cell = 0; cell < 30; cell++)
        icons += Window().ExchangeIcon(cell) != nullptr;
    Check(icons > 0 && !UI::ZelkContestUi::Instance->Exchange->MyNode().Active(),
          Format("御魔使 → 13523 {{162, 2}} → W5 «{0}», {1} simge, sayfa {2}; eski pencere gizli", Short(Window().ExchangeHead()),
                 icons, Window().ExchangePage()));
    Check(A().TotalScore == Points && Window().ExchangeScore() == Base::ToText(Points), "Onur Puanı " + Window().ExchangeScore());
    const auto rows = A().PageRows();
    const auto canPay = [](const ZelkArenaExchangeRow& row) { return row.Price <= A().TotalScore; };
    // Looks for the first row that can be paid and the first that cannot. With 1000 points and
    // prices of 300 and 1200, cheap is row 0 and dear is row 1. Buying only lowers the balance, so
    // dear stays out of reach afterwards. Both iterators point into rows, and their distance from
    // its beginning is the cell number on the page.
    const auto cheap = std::ranges::find_if(rows, canPay), dear = std::ranges::find_if_not(rows, canPay);
    if (cheap == rows.end() || dear == rows.end())
        co_return Fail("puanla alınabilecek satır yok");
    const auto inventory = Items::ZelkInventory::Instance;
    // The player may already own such an item, so the purchase is proved by a higher count and not
    // by the item being there.
    const int32_t before = inventory->CountInBag(cheap->Item);
    co_await Hands::Point(Window().ExchangeCell(int32_t(cheap - rows.begin())));
    co_await Frames(2);
    // This text has %d for its number, not &001, so TextOfKey can't be used here.
    const std::string price =
        Game::ZelkTexts::Format(Base::Replace(Game::ZelkTexts::Get(92260), "%d", Base::ToText(cheap->Price))).Shown();
    Check(std::ranges::any_of(UI::ZelkW5ItemTip::ShownLines, [&](const auto& line) { return line.Text.Shown() == price; }),
          "imleç → W5 eşya ipucu + «" + price + "»");
    co_await Shot("takas");
    co_await Hands::Click(Window().ExchangeCell(int32_t(cheap - rows.begin())));
    co_await Seconds(0.5);
    Check(Window().ExchangeConfirmShown()
              && Window().ExchangeConfirmText() == Game::ZelkTexts::Format(ZelkArena::ExchangeConfirmText(*cheap)).Shown(),
          "sol tık → onay «" + Short(Window().ExchangeConfirmText()) + "»");
    co_await Shot("takas_onay");
    // The item number is copied into the clean-up, since cheap and rows are locals of this routine
    // and may be gone when it runs.
    undo.Later([this, item = cheap->Item] { Chat(Format(".delitem {0} 1", item)); });
    Window().ExchangeOk();
    co_await WaitFor([&] { return inventory->CountInBag(cheap->Item) > before; }, 6, "4714 → eşya çantada");
    co_await Seconds(0.5);
    // Server result, balance and window have to agree: with a price of 300, 1000 points become 700
    // in both places.
    Check(A().LastExchangeResult == 0 && A().TotalScore == Points - cheap->Price
              && Window().ExchangeScore() == Base::ToText(A().TotalScore),
          Format("«Tamam» → 4714 → 13882 {{2, 0}}, puan {0} → {1} (pencere {2}), eşya {3} çantada", Points, A().TotalScore,
                 Window().ExchangeScore(), cheap->Item));
    co_await ShotWithNotices("takas_sonuc");
    // A refused purchase changes neither bag nor balance, and LastExchangeResult still holds the 0
    // of the first one. Only the growing counter tells that a new answer has come.
    const int32_t results = A().ExchangeResults;
    co_await Hands::Click(Window().ExchangeCell(int32_t(dear - rows.begin())), Hands::RightButton);
    co_await WaitFor([&] { return A().ExchangeResults > results; }, 6, "sağ tık → 13882");
    Check(A().LastExchangeResult == PointsMissing && !ZelkW5Modal::IsOpen(),
          Format("sağ tık (onaysız) pahalı satır → 13882 {{2, {0}}} «{1}»", A().LastExchangeResult,
                 ZelkArena::ExchangeResultText(A().LastExchangeResult)));
    // Starts the count afresh, so that the check below sees just the messages of the closing.
    // Exactly one is expected, however many presses it took.
    since.Mark();
    for (int32_t press = 0; press < 3 && A().ExchangeOpen; press++) {    // what was opened with it closes first
        co_await Hands::Press(Engine::Key::Escape);
        co_await Seconds(0.5);
    }
    Check(!A().ExchangeOpen && !Window().ExchangeOpen() && since.Noted("4215 {162, 0}") == 1,
          "ESC → takas kapandı, 4215 {162, 0}");
}

Routine ZelkW5J76CanliTest::Battle()
{
    using Protocol::Game::BattlefieldInfo::ApplySuccess;
    Records since(*this);
    undo.Later([this] { Chat(".savas sifirla"); });
    // Resets the battlefield before opening it, so that counts and sign-ups of an earlier battle
    // do not reach into this one.
    co_await since.Ask(".savas sifirla", "savaş alanı saat=");
    co_await since.Ask(".savas ac", "savaş alanı saat=");
    co_await Await([] { return B().Count(Protocol::Game::BattlefieldInfo::BattleOpen) > 0; }, 5);
    Check(B().Count(Protocol::Game::BattlefieldInfo::BattleOpen) > 0,
          "alan açıldı (13875 {14}): «" + (B().RollTexts.empty() ? "" : B().RollTexts.back()) + "»");
    co_await GoToHerald();
    // The herald is asked twice. The first talk chooses to join and then the red camp, which
    // applies; the second chooses the same join option alone, which leads into the battlefield.
    const std::vector<BtTalk::Option> apply{{ZelkBattlefield::TxtJoin}, {ZelkBattlefield::TxtRed}},
        enter{{ZelkBattlefield::TxtJoin}};
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos, apply);
    Check(B().Count(ApplySuccess) == 1, "başvuru (kırmızı) → 13875 {13}");
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos, enter);
    // The scene number alone is not enough: the player must also be in the world and the ranking
    // message must have arrived before the button can be judged. Loading the scene may take long,
    // hence 60 seconds.
    co_await WaitFor([this] { return client->SceneId == ZelkBattlefield::Scene && InWorld() && B().RankingButton; }, 60,
                     "sahne 57, 13875 {12}");
    Check(client->SceneId == ZelkBattlefield::Scene,
          Format("sunucu sahne 57'ye aldı (sahne {0}, harita {1})", client->SceneId, client->MapLoaded));
    co_await Seconds(3);
    const auto card = UI::ZelkW5LastStandUi::Instance;    // it has a button of its own
    const bool hasCard = card && card->Visible();
    // Either the W5 button or the visible card will do, but the older button must be inactive in
    // both cases.
    Check((Window().RankButtonShown() || hasCard) && !UI::ZelkContestUi::Instance->RankButton->MyNode().Active(),
          Format("13875 {{12}} → W5 «SAVAŞ ALANI» düğmesi {0} (J63b kartı {1}); eski düğme gizli", Window().RankButtonShown(),
                 hasCard));
    co_await Shot("savas_dugme");
    // Remembered before asking, so that a report received earlier can't satisfy the wait. When the
    // W5 button is not shown, the report is asked for directly.
    const int32_t reports = B().Reports;
    if (Window().RankButtonShown())
        co_await Hands::Click(Window().RankButtonRect);
    else
        B().ShowReport(true);
    co_await WaitFor([&] { return B().Reports > reports && Window().ReportOpen(); }, 6, "4703 {3} → 13863 {3}");
    co_await Seconds(0.6);
    // Report is tested before it is read. It must concern the player himself, and the camp text
    // must be that of the red side he applied for.
    Check(B().Report && B().Report->QueryRoleId == Systems::ZelkSystems::Modules()->Link.SelfInit->IdCard
              && Window().Role(1)
                     == Game::ZelkTexts::Format(Game::ZelkTexts::ByKey("DIALOG_DUIHUA_YANHUANGZHANCHANG_010_113")).Shown(),
          Format("13863 {{3}} → W5 rapor: {0} / {1}, kişisel {2} | {3}", Window().RedScoreText(), Window().BlueScoreText(),
                 Window().Role(0), Window().Role(1)));
    const std::string me = Systems::ZelkSystems::Modules()->Link.SelfName();
    bool isListed = false;
    // The player's place in the list isn't known beforehand, so the name column of the ten rows is
    // searched.
    for (int32_t row = 0; row < 10; row++)
        isListed |= Window().Hero(row, 1) == me;
    Check(isListed, "raporda ben varım: «" + Window().ReportRow(0) + "»");
    co_await Shot("savas_rapor");
    since.Mark();
    co_await Hands::Click("BK_REFRESH");
    co_await Seconds(0.5);
    // Noted as a step and not checked, since the five-second limit decides whether the refresh
    // sends a request.
    Step(Format("«Yenile» → 4703 {{3}} ({0} istek; 5 sn sınırı)", since.Noted("4703 {3}")));
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.5);
    Check(!B().ReportOpen && !Window().ReportOpen(), "ESC → rapor kapandı (4273)");
    // Resetting the battlefield ends the stay there; the scenario waits until the player stands in
    // scene 1 again.
    co_await since.Ask(".savas sifirla", "savaş alanı saat=");
    co_await WaitFor([this] { return client->SceneId == 1 && InWorld(); }, 60, "ana şehir");
}

}
