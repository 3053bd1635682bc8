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
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/BtTalk.h"
#include "UI/Contest/ZelkW5ContestUi.h"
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
    Routine Arena();
    Routine Exchange();
    Routine Battle();
    Routine GoToHerald();

    static ZelkW5ContestUi& Window() { return *ZelkW5ContestUi::Instance; }
    static ZelkArena& A() { return *Systems::ZelkSystems::Modules()->Arena; }
    static ZelkBattlefield& B() { return *Systems::ZelkSystems::Modules()->Battlefield; }
    std::unique_ptr<BtTalk> _talk;
};

namespace {

constexpr int32_t Points = 1000, TooFewPoints = 2;

const Scenario::Entry<ZelkW5J76CanliTest>
    entry({.Switch = "-zelkW5J76Canli", .Tag = "[W5-J76-CANLI]", .Form = ReportForm::Lines, .Files = "j76canli_"});

}

Routine ZelkW5J76CanliTest::Steps()
{
    _talk = std::make_unique<BtTalk>(*this, Systems::ZelkSystems::Modules()->Link);
    co_await EnsureLevel(40);
    co_await Goto(1);
    co_await Arena();
    co_await Exchange();
    co_await Battle();
}

Routine ZelkW5J76CanliTest::Arena()
{
    const auto opened = [] { return Base::DateTime::Now().Date().AddMinutes(A().Params().WorkingDay.at(1) + 10); };
    undo.Set(ZelkArena::ClockOverride, [] { return Base::DateTime(2026, 11, 23, 20, 0); });    // a Monday evening
    Records since(*this);
    co_await since.Ask(Format(".arena saat {0:HH:mm}", opened()), "pencere=1");
    client->ui->RadarBattle();
    co_await Seconds(0.6);
    Check(A().WaitBoxOpen && Window().WaitOpen() && !Window().WaitText().empty(),
          "radar → bekleme kutusu «" + Window().WaitText() + "»");
    for (const auto& [state, what] : {std::pair(ZelkArena::SignedUp, "4791 → 13266"), {ZelkArena::NotSignedUp, "4792 → 13267"}}) {
        co_await Hands::Click(Window().WaitRect);
        co_await Seconds(0.6);
        Check(Window().ConfirmShown(), "kutu tık → onay «" + Window().ConfirmText() + "»");
        co_await Shot(state == ZelkArena::SignedUp ? "onay_kayit" : "onay_iptal");
        if (ZelkW5Modal::Current)
            co_await Hands::Click(ZelkW5Modal::Current->ok);
        co_await WaitFor([&] { return A().EnterState == state; }, 6, what);
        co_await Seconds(1.3);
        Check(Window().WaitOpen() == (state == ZelkArena::SignedUp), "kutu «" + Window().WaitText() + "»");
    }
    co_await since.Ask(".arena saat off", "arena saat=");
}

Routine ZelkW5J76CanliTest::GoToHerald()
{
    co_await Goto(1);
    co_await Tp(ZelkBattlefield::ApplyNpcPos + Vec2{120, 0});
    co_await Tp(ZelkBattlefield::ApplyNpcPos + Vec2{3, 0}, 1.5);
}

Routine ZelkW5J76CanliTest::Exchange()
{
    Records since(*this);
    co_await since.Ask(Format(".arena puan {0}", Points), "puan=");
    co_await GoToHerald();
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos,
                           std::vector<BtTalk::Option>{{Game::ZelkTexts::IdOf("DIALOG_DUIHUA_PVE_YUMOSHI_003_5314")}});
    co_await WaitFor([] { return A().ExchangeOpen && Window().ExchangeOpen(); }, 6, "13523 {162, 2} → takas penceresi");
    co_await Seconds(0.8);
    Check(A().TotalScore == Points && Window().ExchangeScore() == Base::ToText(Points), "Onur Puanı " + Window().ExchangeScore());
    const auto rows = A().PageRows();
    const auto canPay = [](const ZelkArenaExchangeRow& row) { return row.Price <= A().TotalScore; };
    const auto cheap = std::ranges::find_if(rows, canPay), dear = std::ranges::find_if_not(rows, canPay);
    if (cheap == rows.end() || dear == rows.end())
        co_return Fail("ilk sayfada ucuz ya da pahalı satır yok");
    const auto inventory = Items::ZelkInventory::Instance;
    const int32_t before = inventory->CountInBag(cheap->Item);
    co_await Hands::Click(Window().ExchangeCell(int32_t(cheap - rows.begin())));
    co_await Seconds(0.5);
    Check(Window().ExchangeConfirmShown(), "sol tık → onay «" + Short(Window().ExchangeConfirmText()) + "»");
    co_await Shot("takas_onay");
    Window().ExchangeOk();
    co_await WaitFor([&] { return inventory->CountInBag(cheap->Item) > before; }, 6, "4714 → eşya çantada");
    co_await Seconds(0.5);
    Check(A().LastExchangeResult == 0 && A().TotalScore == Points - cheap->Price
              && Window().ExchangeScore() == Base::ToText(A().TotalScore),
          Format("puan {0} → {1}", Points, Window().ExchangeScore()));
    const int32_t results = A().ExchangeResults;
    co_await Hands::Click(Window().ExchangeCell(int32_t(dear - rows.begin())), Hands::RightButton);
    co_await WaitFor([&] { return A().ExchangeResults > results; }, 6, "sağ tık → 13882");
    Check(A().LastExchangeResult == TooFewPoints, "pahalı satır: " + ZelkArena::ExchangeResultText(A().LastExchangeResult));
    for (int32_t press = 0; press < 3 && A().ExchangeOpen; press++) {    // what was opened with it closes first
        co_await Hands::Press(Engine::Key::Escape);
        co_await Seconds(0.5);
    }
    Check(!A().ExchangeOpen && !Window().ExchangeOpen(), "ESC → takas kapandı");
}

Routine ZelkW5J76CanliTest::Battle()
{
    using Protocol::Game::BattlefieldInfo::ApplySuccess;
    Records since(*this);
    co_await since.Ask(".savas sifirla", "savaş alanı saat=");
    co_await GoToHerald();
    const std::vector<BtTalk::Option> apply{{ZelkBattlefield::TxtJoin}, {ZelkBattlefield::TxtRed}},
        enter{{ZelkBattlefield::TxtJoin}};
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos, apply);
    Check(B().Count(ApplySuccess) == 1, "başvuru (kırmızı) → 13875 {13}");
    co_await _talk->Choose(ZelkBattlefield::ApplyNpc, ZelkBattlefield::ApplyNpcPos, enter);
    co_await WaitFor([this] { return client->SceneId == ZelkBattlefield::Scene && InWorld() && B().RankingButton; }, 60,
                     "sahne 57, 13875 {12}");
    co_await Seconds(3);
    const auto card = UI::ZelkW5LastStandUi::Instance;    // it has a button of its own
    Check(Window().RankButtonShown() || (card && card->Visible()), "«SAVAŞ ALANI» düğmesi ya da kart");
    co_await Shot("savas_dugme");
    const int32_t reports = B().Reports;
    if (Window().RankButtonShown())
        co_await Hands::Click(Window().RankButtonRect);
    else
        B().ShowReport(true);
    co_await WaitFor([&] { return B().Reports > reports && Window().ReportOpen(); }, 6, "4703 {3} → 13863 {3}");
    co_await Seconds(0.6);
    Check(B().Report && B().Report->QueryRoleId == Systems::ZelkSystems::Modules()->Link.SelfInit->IdCard
              && Window().Role(1)
                     == Game::ZelkTexts::Format(Game::ZelkTexts::ByKey("DIALOG_DUIHUA_YANHUANGZHANCHANG_010_113")).Shown(),
          "rapor: " + Window().RedScoreText() + " / " + Window().BlueScoreText() + ", " + Window().Role(1));
    co_await Shot("savas_rapor");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.5);
    Check(!B().ReportOpen && !Window().ReportOpen(), "ESC → rapor kapandı");
    co_await since.Ask(".savas sifirla", "savaş alanı saat=");
    co_await WaitFor([this] { return client->SceneId == 1 && InWorld(); }, 60, "ana şehir");
}

}
