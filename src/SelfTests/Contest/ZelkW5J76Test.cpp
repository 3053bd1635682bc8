/*
 * Checks the W5 contest windows without a server: it injects hand-made game messages, works the
 * windows by mouse, key or direct call, and compares the arena and battlefield state, the shown
 * texts and the commands that were sent. The older ZelkContestUi is asked as well, because it has
 * to give the same answers while its own boxes stay hidden. The parts run in a fixed order and
 * lean on each other: SignOff and WithoutVip need the registration that SignUp leaves behind, and
 * Report fills the window that RankButton opens. Clock, VIP level and scene are overridden through
 * the undo list.
 */
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Contest::ZelkArena;
using Contest::ZelkBattlefield;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkTexts::ByKey;
using Game::ZelkTexts::Get;
using UI::ZelkContestUi;
using UI::ZelkW5ContestUi;
using UI::ZelkW5Modal;
namespace FmiCmd = Protocol::Game::FmiCmd;
namespace ZelkTexts = Game::ZelkTexts;

/// The arena's boxes, the honour shop and the battlefield's report, as the newer interface shows them. The legacy boxes stay hidden.
class ZelkW5J76Test final : public Scenario {
    Routine Steps() override;
    Routine SignUp();
    Routine SignOff();
    Routine WithoutVip();
    Routine Fight();
    Routine Shop();
    Routine Buy();
    Routine TurnPages();
    Routine RankButton();
    Routine Report();

    Routine Redraw();
    // Builds the report message for the two cases that Report injects one after the other.
    static Protocol::Game::ZcRealTimeInfo Battle(bool isListed);
    static bool LegacyHidden();
    static ZelkW5ContestUi& Window() { return *ZelkW5ContestUi::Instance; }
    static ZelkArena& A() { return *Systems::ZelkSystems::Modules()->Arena; }
    static ZelkBattlefield& B() { return *Systems::ZelkSystems::Modules()->Battlefield; }
};

namespace {

constexpr uint16_t No = 0xFFFF;
// OwnGid is both the offline player's id and the one the report is made out for, which makes the
// report his own. The other two are text numbers, for the refusal without VIP and for the price
// line of the item tip.
constexpr uint32_t OwnGid = 900'761, NoVip = 92835, PriceText = 92260;
constexpr std::string_view OwnName = "Akdoğan", First = "Gökçebey";
// Honour serves as the shop's balance and again as the battle score in the report. MinutesGone
// shifts the battle's beginning and enters the expected remaining time, so the two stay in step.
constexpr int32_t Registered = 7, Honour = 1240, MinutesGone = 2;

const Scenario::Entry<ZelkW5J76Test> w5J76Test({.Switch = "-zelkW5J76Test",
                                                .Tag = "[W5-J76]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = OwnName,
                                                          .Level = 60,
                                                          .Hp = 4380,
                                                          .Mp = 2555,
                                                          .Crid = 0x7EEC7601,
                                                          .GlobalId = OwnGid,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J76 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j76_",
                                                .Folder = "j76_tezgah",
                                                .CountsGlyphs = true});

// Gives a key's text as the windows show it. The overload below also fills &001, and does so
// before formatting; this one leaves a placeholder as it is.
std::string K(std::string_view key) { return ZelkTexts::Format(ByKey(key)).Shown(); }
std::string K(std::string_view key, const std::string& value)
{
    return ZelkTexts::Format(Base::Replace(ByKey(key), "&001", value)).Shown();
}

}

Routine ZelkW5J76Test::Steps()
{
    // The parts read both instances without a null test, so the run ends here if one is missing.
    if (!ZelkW5ContestUi::Instance || !ZelkContestUi::Instance)
        co_return Fail("W5 yarışma ön yüzü kuruldu");
    // A fixed Monday evening makes the arena's opening hours independent of the day on which the
    // test runs.
    undo.Set(ZelkArena::ClockOverride, [] { return Base::DateTime(2026, 11, 23, 20, 30); });    // a Monday
    // The undo list keeps the original function. WithoutVip can therefore assign VipOf directly,
    // as long as it sets 1 again for the parts that follow.
    undo.Set(A().VipOf, [] { return 1; });
    co_await SignUp();
    co_await SignOff();
    co_await WithoutVip();
    co_await Fight();
    co_await Shop();
    co_await RankButton();
    co_await Report();
}

// Gives the windows 0.4 seconds to take up a changed state, has the older interface redraw, then
// lets one frame pass so that the checks read finished windows.
Routine ZelkW5J76Test::Redraw()
{
    co_await Seconds(0.4);
    ZelkContestUi::Instance->RedrawAll();
    co_await Frames(1);
}

// Looks at six of the older boxes. The arena result is not among them, which is why Fight can use
// it and puts it away itself.
bool ZelkW5J76Test::LegacyHidden()
{
    const ZelkContestUi& legacy = *ZelkContestUi::Instance;
    return std::ranges::none_of(
        std::array{legacy.Wait, legacy.Confirm, legacy.Tip, legacy.Exchange, legacy.Report, legacy.RankButton},
        [](const auto& box) { return box->MyNode().Active(); });
}

// ---- the arena

Routine ZelkW5J76Test::SignUp()
{
    std::string why;
    // Taken turns the outcome of the radar click into yes or no and leaves the reason in why,
    // which goes into the report line.
    const bool isOpen = Taken(A().RadarClick(), why);
    co_await Redraw();
    const std::string asks = K("MISC_CHENGXU_XIESI_466_2118") + " | " + K("MISC_CHENGXU_XIESI_467_2119") + " | ";
    Check(isOpen && A().WaitBoxOpen, "radar BN_BATTLE → bekleme kutusu (" + why + ")");
    Check(Window().WaitOpen() && Window().WaitText() == asks, "466 / 467: «" + Window().WaitText() + "»");
    // The older interface must return the W5 text although its own box is inactive, so that
    // callers of ZelkContestUi keep working.
    Check(ZelkContestUi::Instance->WaitText() == asks && LegacyHidden(), "ZelkContestUi.WaitText → W5");
    const Engine::Rect box = Judges::ScreenRect(Window().WaitRect);
    // The tolerance is one hundredth of the screen's width: at 1920 pixels the left edge should be
    // at 1280, give or take 19.
    Check(std::abs(box.X / float(width) - 2 / 3.0f) < 0.01f,
          Format("yer: sol kenar ekranın 2/3'ünde ({0:0.000}), üstte", box.X / float(width)));
    co_await Shot("01_bekleme_kayit");
    Window().WaitClicked();
    co_await Redraw();
    Check(Window().ConfirmShown() && Window().ConfirmText() == K("MISC_CHENGXU_XIESI_468_2120"),
          "kutu tık → W5 onay «" + Window().ConfirmText() + "»");
    co_await Shot("02_onay_kayit");
    // Begins after the dialog has opened, so the count covers just what the OK button sends.
    const Records since(*this);
    if (ZelkW5Modal::Current)
        co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Frames(1);
    // One click must send one command and also clear both the arena's own flag and the dialog on
    // the screen.
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_PK_DRAGONTIGERPK_ENTERFOR) == 1 && !A().ConfirmOpen && !ZelkW5Modal::IsOpen(),
          "«Tamam» → 4791, kutu kapandı");
    // Stands in for the server's answer. It makes the player count as registered, and SignOff
    // relies on that.
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::EnterCount(Registered)});
    co_await Seconds(1.3);
    co_await Redraw();
    // Only the beginning is compared, as the text may go on after these two parts.
    Check(Window().WaitText().starts_with(K("MISC_CHENGXU_XIESI_463_2115", Base::ToText(Registered)) + " | "
                                          + K("MISC_CHENGXU_XIESI_464_2116")),
          "13266 {7} → «" + Window().WaitText() + "»");
    co_await Shot("03_bekleme_kayitli");
}

Routine ZelkW5J76Test::SignOff()
{
    const Records since(*this);
    Window().WaitClicked();
    co_await Redraw();
    Check(Window().ConfirmShown() && Window().ConfirmText() == K("MISC_CHENGXU_XIESI_469_2121"),
          "kayıtlıyken tık → 469 «" + Window().ConfirmText() + "»");
    // Escape must close the question without sending the sign-off command, so the player remains
    // registered for the steps after this one.
    co_await Hands::Press(Engine::Key::Escape);
    co_await Redraw();
    Check(!A().ConfirmOpen && !ZelkW5Modal::IsOpen() && since.Sent(FmiCmd::FMI_CTOS_ER_DRAGONTIGERPK_ENTEROFF) == 0,
          "ESC → onay kapandı, 4792 yok");
}

Routine ZelkW5J76Test::WithoutVip()
{
    A().VipOf = [] { return 0; };
    // The size before the click shows that exactly one text was added; the same text from an
    // earlier click would not be enough.
    const size_t rolls = A().RollTexts.size();
    Window().WaitClicked();
    co_await Frames(2);
    Check(!A().ConfirmOpen && A().RollTexts.size() == rolls + 1 && A().RollTexts.back() == Get(NoVip),
          "VIP 0 → kayan yazı 92835 «" + Get(NoVip) + "», onay yok");
    // Back to the level set in Steps. The undo list restores the original function only at the
    // end.
    A().VipOf = [] { return 1; };
}

Routine ZelkW5J76Test::Fight()
{
    // The beginning is given as the present time in Unix seconds, so the fight has just started
    // when the scores arrive.
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::Begin(Base::DateTime::UtcNow().UnixSeconds())});
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::Update(1210, 980, 14, 11)});
    co_await Redraw();
    const std::string tip = Window().TipText();
    // The tip may hold more than the two scores, so they are looked for inside it. The waiting box
    // has to give way to the tip once the fight begins.
    Check(!Window().WaitOpen() && Window().TipOpen() && Contains(tip, K("MISC_CHENGXU_XIESI_461_2113", "1210"))
              && Contains(tip, K("MISC_CHENGXU_XIESI_462_2114", "980")),
          "13262 + 13264 → bekleme kapandı, ipucu «" + tip + "»");
    Check(ZelkContestUi::Instance->TipText() == tip && LegacyHidden(), "ZelkContestUi.TipText → W5");
    co_await Shot("04_mac");
    // Ends the fight with an empty result, then closes the result and hides its older window, so
    // that nothing of the arena is left open when the shop is tested.
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::End({})});
    co_await Frames(1);
    A().CloseResult();
    ZelkContestUi::Instance->ArenaResult->SetActive(false);
}

// ---- the honour shop

Routine ZelkW5J76Test::Shop()
{
    // Opens the shop the way the server would, by a panel message, and then sends the balance that
    // the window has to show.
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, ZelkArena::ExchangePanel, ZelkArena::ExchangeTypeItem, No);
    Inject(Net::RawGameEvent{Protocol::Game::ArenaMessages::TodayScore(Protocol::Game::ArenaMessages::TodayTotal, Honour)});
    co_await Redraw();
    // Counts filled cells, to be compared below with the rows on the page: as many icons as rows,
    // and at least two, since Buy clicks cells 0 and 1.
    size_t icons = 0;
    for (int32_t cell = 0; cell < ZelkArena::PageSize; cell++)
        icons += Window().ExchangeIcon(cell) != nullptr;
    Check(A().ExchangeOpen && !ZelkArena::ExchangeRows().empty(),
          Format("13523 {{162, 2}} → takas açık ({0} satır)", ZelkArena::ExchangeRows().size()));
    Check(ZelkContestUi::Instance->ExchangeVisible() && !ZelkContestUi::Instance->ExchangeRow(0).empty(),
          "ZelkContestUi.ExchangeRow(0) → «" + ZelkContestUi::Instance->ExchangeRow(0) + "»");
    // The balance is checked twice, by the window's own getter and by reading the texts of its
    // node, so a value that is held but not displayed is noticed.
    Check(Window().ExchangeOpen() && Window().ExchangeScore() == Base::ToText(Honour)
              && Contains(Eyes::Read(Window().ExchangeRect->MyNode()), Window().ExchangeScore())
              && Window().ExchangePage() == Format("1/{0}", ZelkArena::ExchangePages()) && icons == A().PageRows().size()
              && icons > 1 && LegacyHidden(),
          Format("«{0}», sayfa {1}, {2} simge (sayfa başı {3})", Short(Window().ExchangeHead()), Window().ExchangePage(), icons,
                 ZelkArena::PageSize));
    const Engine::Rect box = Judges::ScreenRect(Window().ExchangeRect);
    // The window belongs just left of the middle: at a width of 1920 its right edge must lie
    // between 864 and 960.
    Check(Judges::IsOnScreen(Window().ExchangeRect) && box.Right() > 0.45f * float(width) && box.Right() < 0.5f * float(width),
          Format("UI_TYPE_LEFT: sağ kenar ortanın solunda ({0:0.000})", box.Right() / float(width)));
    co_await Hands::Point(Window().ExchangeCell(0));
    co_await Frames(2);
    const auto row = A().PageRows().front();
    const std::string price = ZelkTexts::Format(Base::Replace(Get(PriceText), "%d", Base::ToText(row.Price))).Shown();
    const auto& lines = UI::ZelkW5ItemTip::ShownLines;
    // TipShown must name the row under the pointer, and one of the tip's lines must be the price
    // with %d filled in.
    Check(Window().TipShown() == row.Id
              && std::ranges::any_of(lines, [&](const auto& line) { return line.Text.Shown() == price; }),
          "imleç hücrede → W5 eşya ipucu + «" + price + "» (tip_flag_exchangeprice)");
    co_await Shot("05_takas");
    co_await Buy();
    // Comes after Buy because its first check needs the first page, and it leaves the shop on the
    // second one if there is one.
    co_await TurnPages();
    const Records since(*this);
    co_await Hands::Press(Engine::Key::Escape);
    co_await Redraw();
    // Closing must reach the server exactly once, as the panel's number with state 0.
    Check(!A().ExchangeOpen && !Window().ExchangeOpen()
              && since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, ZelkArena::ExchangePanel, 0) == 1,
          "ESC → takas kapandı, 4215 {162, 0}");
}

Routine ZelkW5J76Test::Buy()
{
    // Covers both purchases, so the expected number of commands is 1 after the first and 2 after
    // the second.
    const Records since(*this);
    // The first row of the page belongs to cell 0, which is clicked next; its data gives the
    // expected question.
    const auto row = A().PageRows().front();
    co_await Hands::Click(Window().ExchangeCell(0));
    co_await Redraw();
    Check(Window().ExchangeConfirmShown()
              && Window().ExchangeConfirmText() == ZelkTexts::Format(ZelkArena::ExchangeConfirmText(row)).Shown(),
          "sol tık → onay «" + Short(Window().ExchangeConfirmText()) + "»");
    co_await Shot("06_takas_onay");
    // Confirms through the older interface, which must pass the call on to the W5 dialog and close
    // it.
    ZelkContestUi::Instance->ExchangeOk();
    co_await Frames(1);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_EXCHANGE_SCORE) == 1 && !ZelkW5Modal::IsOpen(), "«Tamam» → 4714");
    // A right click buys without a question. No server answers here, so what counts is the command
    // sent and not the balance.
    co_await Hands::Click(Window().ExchangeCell(1), Hands::RightButton);
    co_await Frames(1);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_EXCHANGE_SCORE) == 2 && !ZelkW5Modal::IsOpen(), "sağ tık → 4714 hemen (onaysız)");
}

Routine ZelkW5J76Test::TurnPages()
{
    // Turning back on the first page must add one notice. The size taken before the click tells it
    // from earlier ones.
    const size_t rolls = A().RollTexts.size();
    co_await Hands::Click("NUI_BSCORE_CHG_ITEM/bn_page_up");
    Check(A().RollTexts.size() == rolls + 1 && A().RollTexts.back() == ByKey("DIALOG_BEIYONG_WENBEN_1139_219_3736"),
          "«Son Sayfa» ilk sayfada → «" + A().RollTexts.back() + "»");
    // How many pages there are depends on the exchange table. With a single page the forward step
    // can't be tested and is reported as skipped.
    if (ZelkArena::ExchangePages() < 2)
        co_return Skip("takasın ikinci sayfası", "tabloda tek sayfa var");
    co_await Hands::Click("NUI_BSCORE_CHG_ITEM/bn_page_down");
    co_await Redraw();
    // Pages are counted from 1, both in the arena's state and in the window's text.
    Check(A().ExchangePage == 2 && Window().ExchangePage() == Format("2/{0}", ZelkArena::ExchangePages()),
          "«Sonraki» → sayfa " + Window().ExchangePage());
    co_await Shot("07_takas_sayfa2");
}

// ---- the battlefield's report

Routine ZelkW5J76Test::RankButton()
{
    // Both interfaces have a scene hook of their own, so both must be told that the player is on
    // the battlefield. The overrides go through the undo list and so still hold in Report.
    const auto there = [] { return ZelkBattlefield::Scene; };
    undo.Set(ZelkContestUi::SceneHook, there);
    undo.Set(ZelkW5ContestUi::SceneHook, there);
    Inject(Net::RawGameEvent{Protocol::Game::BattlefieldMessages::Info(Protocol::Game::BattlefieldInfo::EnterSuccess)});
    co_await Redraw();
    const Engine::Rect button = Judges::ScreenRect(Window().RankButtonRect);
    Check(B().RankingButton, "13875 {12} → sıralama düğmesi");
    // The right edge may pass the radar's left edge by one pixel at most, which leaves room for
    // rounding.
    Check(Window().RankButtonShown() && Judges::IsOnScreen(Window().RankButtonRect)
              && button.Right() <= Judges::ScreenRect(UI::HudPlaces::Instance->RadarRect()).X + 1 && LegacyHidden(),
          "«SAVAŞ ALANI» düğmesi radarın solunda, ekranda");
    co_await Shot("08_rapor_dugme");
    {
        // The waiting box is forced open here, so the front end is switched off for this block to
        // leave the box alone. It comes back on when still goes out of scope, after the box has
        // been closed again.
        Restores still;
        still.SwitchOff(ZelkW5ContestUi::Instance);
        Window().WaitBoxForTest(true);
        co_await Frames(1);
        Check(Window().WaitOpen() && Window().RankButtonShown() && !Window().WaitOverlapsRankButton(),
              Format("J82 bekleme kutusu ile «SAVAŞ ALANI» düğmesi üst üste binmiyor ({0}×{1})", width, height));
        co_await Shot("08b_bekleme_ve_dugme");
        Window().WaitBoxForTest(false);
    }
    // Counts from the click on. The report opens at once on the player's side, yet has no numbers
    // until Report injects them.
    const Records since(*this);
    co_await Hands::Click(Window().RankButtonRect);
    co_await Frames(1);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_HONOR_SORT_OP_MSG, 3) == 1 && B().ReportOpen, "düğme → 4703 {3}");
}

/// Some minutes after its beginning. Listed, the player is the third of the red camp; else he fights for the blue one.
Protocol::Game::ZcRealTimeInfo ZelkW5J76Test::Battle(bool isListed)
{
    // The beginning lies MinutesGone times 60, that is 120 seconds, before now. The second report
    // has a higher version than the first, as a later one would.
    Protocol::Game::ZcRealTimeInfo info{.Version = isListed ? 7 : 8,
                                        .BattleBeginTime = Base::DateTime::UtcNow().UnixSeconds() - MinutesGone * 60,
                                        .Side = uint8_t(isListed ? 1 : 2),
                                        .Index = isListed ? 3 : Protocol::Game::ZcRealTimeInfo::Unranked,
                                        .QueryRoleId = OwnGid,
                                        .RedScore = 18420,
                                        .BlueScore = 16250,
                                        .PersonalScore = 410,
                                        .Defeat = 12,
                                        .KillNpc = 3,
                                        .BattleScore = Honour};
    const uint32_t rows = isListed ? 10 : 3;
    for (uint32_t i = 0; i < rows; i++)
        info.Rows.push_back({.Index = uint8_t((i + 3) % rows),    // they come in any order
                             .Side = uint8_t(i % 2 + 1),
                             .RoleId = 910'000 + i,
                             .Defeat = 20 - i,
                             .KillNpc = i % 4,
                             .Score = 900 - 55 * i,
                             .Name = (i + 3) % rows == 0 ? std::string(First) : Format("Kahramanoğlu{0}", i)});
    return info;
}

Routine ZelkW5J76Test::Report()
{
    Inject(Net::RawGameEvent{Protocol::Game::ZcRankMessages::RealTime(Battle(true))});
    co_await Redraw();
    // The fills correspond to a full bar at 300000: 18420 / 300000 is 0.0614, and 16250 / 300000
    // is 0.05417, which is within the tolerance of 0.0542.
    Check(Window().ReportOpen() && Window().RedScoreText() == "18420" && Window().BlueScoreText() == "16250"
              && std::abs(Window().RedFill() - 0.0614f) < 0.0001f && std::abs(Window().BlueFill() - 0.0542f) < 0.0001f
              && LegacyHidden(),
          Format("13863 {{3}} → toplamlar {0} / {1}, çubuk {2:0.000} / {3:0.000}", Window().RedScoreText(),
                 Window().BlueScoreText(), Window().RedFill(), Window().BlueFill()));
    Check(ZelkContestUi::Instance->ReportVisible() && !ZelkContestUi::Instance->ReportRow(0).empty(),
          "ZelkContestUi.ReportRow(0) → «" + ZelkContestUi::Instance->ReportRow(0) + "»");
    std::vector<std::string> own;
    for (int32_t i = 0; i < 6; i++)
        own.push_back(Window().Role(i));
    const std::string seen = Eyes::Read(Window().ReportRect->MyNode());
    // The player's own index is shown as it was sent, 3 for the third place. The values are also
    // looked for in what the window really displays, not just in what Role returns.
    Check(
        own == std::vector<std::string>{"410", K("DIALOG_DUIHUA_YANHUANGZHANCHANG_010_113"), "3", "12", "3", Base::ToText(Honour)}
            && std::ranges::all_of(own, [&seen](const std::string& text) { return Contains(seen, text); }),
        "kişisel: " + Base::Join(own, " | "));
    std::vector<std::string> best;
    for (int32_t i = 0; i < 6; i++)
        best.push_back(Window().Hero(0, i));
    // The top row is the one built with i = 7: blue camp, 20 - 7 = 13, 7 % 4 = 3 and 900 - 55 * 7
    // = 515. Its index 0 is shown as place 1, unlike the player's own index. A name in row 9
    // proves that the ten rows are filled.
    Check(best == std::vector<std::string>{"1", std::string(First), "MAVİ", "13", "3", "515"} && !Window().Hero(9, 1).empty(),
          "liste sıraya göre (m_yIndex): " + Base::Join(best, " ") + "; 10. «" + Window().Hero(9, 1) + "»");
    constexpr int32_t usualLength = 20;
    const Base::ConfigText battles = Game::ZelkClientData::Config("erdata/SysBattleParam.cfg");
    // The pointer leads into battles, which must therefore live as long as it is used. A missing
    // entry or one that isn't a number falls back to usualLength.
    const std::string* const told = battles.Find("ER_BATTLE_INFO", "battle_A_long_time");
    const int32_t length = told ? Base::ParseInt(*told).value_or(usualLength) : usualLength;
    const auto leaves = [](int32_t minutes) {
        return Base::Replace(Base::Replace(ByKey("MISC_CHENGXU_XIESI_771_2423"), "&001", "0"), "&002", Base::ToText(minutes));
    };
    // Two minute values are accepted, because the time that passes between building the report and
    // drawing it counts too. With a length of 20 and 2 minutes gone, 18 is right at the very first
    // moment and 17 as soon as a second has passed.
    Check(Contains(Window().TimeText(), leaves(length - MinutesGone - 1))
              || Contains(Window().TimeText(), leaves(length - MinutesGone)),
          Format("kalan süre (A {0} dk, {1} dk geçti): «{2}»", length, MinutesGone, Window().TimeText()));
    const Engine::Rect box = Judges::ScreenRect(Window().ReportRect);
    Check(box.X >= 0 && box.Y >= 0 && box.Right() <= float(width) && box.Top() <= float(height), "rapor penceresi ekranda");
    co_await Shot("09_rapor");

    // The second report replaces ten rows by three, so an empty row 3 proves that the old rows
    // were cleared. It also covers the other camp and the text for a player without a place. Row 2
    // was built with i = 2 and is red, its short name in capitals.
    Inject(Net::RawGameEvent{Protocol::Game::ZcRankMessages::RealTime(Battle(false))});
    co_await Redraw();
    Check(Window().Role(1) == K("DIALOG_DUIHUA_YANHUANGZHANCHANG_011_114")
              && Window().Role(2) == K("LABEL_ZHANCHANG_PAIHUANG_0504_028_467") && Window().Hero(3, 1).empty()
              && Window().Hero(2, 2) == UI::ZelkW5Ui::Up(UI::ContestTexts::T("RP_RED_SHORT")),
          "mavi, listede yok: «" + Window().Role(1) + "», «" + Window().Role(2) + "»; 3 satır");
    co_await Shot("10_rapor_uzun");
    // Escape must close both the battlefield's own state and the window, which ends the last part
    // with nothing left open.
    co_await Hands::Press(Engine::Key::Escape);
    co_await Redraw();
    Check(!B().ReportOpen && !Window().ReportOpen(), "ESC → rapor kapandı (ShowReport(false) → 4273)");
}

}
