/*
 * Plays a city siege by feeding server messages into the client and watching the siege windows,
 * the countdown cards and the requests that go out. Steps fetches the siege module, its interface
 * and the map window, and the routines then share them in a fixed order: EmptyMap opens the map,
 * Owners and Cities work on it, and Cities closes it before the results, countdown and outcomes
 * are heard. Clicks and keys go through the interface like a player's, and Records shows what was
 * sent since a given moment. Along the way the older siege panels have to stay hidden.
 */
#include "Features/Contest/ZelkSiege.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Contest/SiegeMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Contest::ZelkSiege;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5Ui::Up;

/// A siege as the player follows it: the map of powers, what is known of a city, how it ended, the countdown, victory and defeat.
class ZelkW5J64Test final : public Scenario {
    Routine Steps() override;
    Routine EmptyMap();
    Routine Owners();
    Routine Cities();
    Routine Results();
    Routine Countdown();
    Routine Outcomes();

    // Messages enter as raw game events, so they take the client's own path for incoming messages
    // rather than calling the siege module directly.
    void Hear(const SPackMessage& message) const { Inject(Net::RawGameEvent{.Msg = message}); }
    Routine Ask(int32_t scene, const SPackMessage& answer);    // clicks a city on the map
    std::string Values() const;                                // of the city's box
    bool LegacyHidden() const;

    ZelkSiege* _siege = nullptr;
    Ref<UI::ZelkW5SiegeUi> _ui;
    UI::ZelkW5MapWin* _map = nullptr;
};

namespace {

// OwnGuild is the guild the player belongs to, through the hook set in Steps; the others stand for
// strangers.
constexpr uint32_t OwnGuild = 64001, Second = 64002, ThirdGuild = 64003, Fourth = 64004;
// These are scene numbers. The interface counts its city plates from 0, so FirstScene is
// subtracted wherever a plate is addressed.
constexpr int32_t Capital = 83, Long = 84, Unnamed = 85, OwnCity = 86, FreeCity = 88, Fought = 89;
constexpr uint32_t NotOccupied = 81721, NoResult = 81856, FirstStage = 77612, SecondStage = 77613, Minutes = 81358;    // texts
constexpr uint16_t Requests = FmiCmd::FMI_CTOS_QX_CITY_BATTLE, PanelState = FmiCmd::FMI_CTOS_ER_PANELSTATE;
constexpr const char *King = "Kalebeyi", *OwnGuildName = "Kalebeyi Veldranı";
// As long as names can be.
constexpr const char *LongName = "Uzunadlıveldranlık1", *LongKing = "Uzunadlıveldranlıkk", *LongPlayer = "Uzunadlıoyuncuadıı";

const Scenario::Entry<ZelkW5J64Test> w5J64Test({.Switch = "-zelkW5J64Test",
                                                .Tag = "[W5-J64]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = King,
                                                          .Level = 60,
                                                          .Hp = 4380,
                                                          .Mp = 2555,
                                                          .Crid = 2129421313,
                                                          .GlobalId = 900641,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J64 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j64_",
                                                .Folder = "j64_kusatma",
                                                .CountsGlyphs = true});

// A result with every place taken. The lists run in parallel: index 0 is the defender, 1 to 3 are
// the attackers. The victor Second stands at index 1, so the window must mark the first attacker.
SiegeResultInfo AttackerWins()
{
    SiegeResultInfo result{.SceneId = OwnCity, .VictoryCorps = Second, .DefenceCorps = OwnGuild};
    result.Corps = {OwnGuild, Second, ThirdGuild, Fourth};
    result.Point = {16, 13, 10, 7};
    result.Kill = {48, 39, 30, 21};
    result.Money = {250000, 200000, 150000, 100000};
    result.CorpsName = {OwnGuildName, "Ağrıdağıyiğit", "Karacaoğlu", "Kızıl Bozkır"};
    result.KingName = {King, "Tuğrulbe", "Ayberkk", "Göktürkcü"};
    result.MvpName = {"Çınarlı", "Serdarbeyi", "Aylin", "Karatay"};
    result.KingProfession = {9, 5, 2, 12};
    return result;
}

// Victor and defender are the same guild, so the winner is index 0. Two attacker places hold
// Nobody and the other lists simply stop early, which tests empty cells; the names are as long as
// they can be, which tests the width.
SiegeResultInfo DefenderWins()
{
    SiegeResultInfo result{.SceneId = Long, .VictoryCorps = OwnGuild, .DefenceCorps = OwnGuild};
    result.Corps = {OwnGuild, ThirdGuild, SiegeWire::Nobody, SiegeWire::Nobody};
    result.Point = {21, 3};
    result.Kill = {130, 12};
    result.Money = {1250000};
    result.CorpsName = {LongName, "Karacaoğlu"};
    result.KingName = {LongKing, "Ayberkk"};
    result.MvpName = {LongPlayer, "Aylin"};
    result.KingProfession = {0, 4};
    return result;
}

}

// A panel that was never created counts as hidden, and so does a missing older interface as a
// whole.
bool ZelkW5J64Test::LegacyHidden() const
{
    const auto legacy = client->ui->Contest;
    return !legacy
           || std::ranges::none_of(
               std::array{legacy->Countdown, legacy->Result, legacy->PowerMap, legacy->PowerInfo, legacy->Banner},
               [](const Ref<UI::Box>& panel) { return panel && panel->MyNode().Active(); });
}

// Joins the six rows of the box, so one comparison covers them all. Empty rows keep their
// separators: six empty values give five of them in a row.
std::string ZelkW5J64Test::Values() const
{
    std::vector<std::string> values;
    for (int32_t row = 0; row < 6; row++)
        values.push_back(_ui->InfoValue(row));
    return Base::Join(values, " | ");
}

Routine ZelkW5J64Test::Steps()
{
    co_await Await([] { return UI::HudPlaces::Instance && UI::ZelkW5SiegeUi::Instance && UI::ZelkW5CountdownTips::Instance; }, 8);
    co_await Seconds(1);
    _siege = Systems::ZelkSystems::Instance->Siege();
    _ui = UI::ZelkW5SiegeUi::Instance;
    const auto windows = UI::ZelkW5Windows::Instance;
    _map = windows ? windows->Find<UI::ZelkW5MapWin>() : nullptr;
    Check(_siege && _ui && _map, "W5 kuşatma ön yüzü kuruldu");
    // The routines use these pointers without asking again, so the scenario stops here if one of
    // them is null.
    if (!_siege || !_ui || !_map)
        co_return;
    // Makes the player a member of OwnGuild. The defence icon in Owners and the return button in
    // Cities depend on it.
    undo.Set(_siege->CorpsOf, [] { return OwnGuild; });
    co_await EmptyMap();
    co_await Owners();
    co_await Cities();
    co_await Results();
    co_await Countdown();
    co_await Outcomes();
}

Routine ZelkW5J64Test::EmptyMap()
{
    // Created before the map opens, so the request that the tab sends falls within what it counts.
    const Records since(*this);
    const auto legacy = client->ui->WorldMap;
    // Toggle would close a map that is already open, hence the question first.
    if (!legacy->Open())
        legacy->Toggle();
    co_await Seconds(0.5);
    // Choosing the tab has to send exactly one request for the owners. No answer is given here, so
    // all nine cities still have to read as unoccupied and carry no icon.
    _map->Tabs->Select(_map->TabPower);
    co_await Seconds(0.5);
    Check(since.Sent(Requests, SiegeOp::OccupyInfo) == 1, "«Kaleler» sekmesi → 4781 {9}");
    Check(_ui->PowerOpen() && legacy->MapRect && !legacy->MapRect->MyNode().Active(),
          "güç haritası sayfası açık, bölge haritası gizli");
    Check(SeasonStage::Reads(_map->Title->Text(), UI::ZelkUiText::T("W5.WIN.MAP_POWER")), "başlık «" + _map->Title->Text() + "»");
    const std::string nobody = UI::ZelkNoticeOut::T(NotOccupied);
    bool allFree = true, allFound = true;
    for (int32_t city = 0; city < 9; city++) {
        allFree &= _ui->Owner(city) == nobody && _ui->IconState(city).empty();
        // A round trip: the point belonging to a city must be recognised as lying in that same
        // city. Owners and Ask rely on this when they hover and click by scene number.
        allFound &= _ui->CityAt(_ui->PointOf(ZelkSiege::FirstScene + city)) == ZelkSiege::FirstScene + city;
    }
    Check(allFree, "9 levha «" + nobody + "», simge yok");
    Check(_ui->PowerPage->Size() == Vec2{686, 516}, "sayfa 686 × 516 (orijinal doğal boyut)");
    Check(allFound, "PowerMap.bmp: dokuz şehrin her biri kendi bölgesinden seçiliyor");
    Check(LegacyHidden(), "eski kuşatma panelleri gizli");
    co_await Shot("01_harita_bos");
}

Routine ZelkW5J64Test::Owners()
{
    constexpr const char* capitalOwner = "Gökbörüler";
    // Names and ownership arrive in separate messages. Capital gets only a name and therefore an
    // owner but no icon; OwnCity and Fought get both; Unnamed gets neither and keeps the text for
    // an unoccupied city.
    Hear(SiegeMessages::CorpsName(Capital, capitalOwner));
    Hear(SiegeMessages::CorpsName(Long, LongName));
    Hear(SiegeMessages::CorpsName(OwnCity, OwnGuildName));
    Hear(SiegeMessages::CorpsName(Fought, "Ağrıdağıyiğit"));
    Hear(SiegeMessages::OccupyInfo({{OwnCity, OwnGuild}, {Fought, Second}}));
    co_await Frames(2);
    const auto owner = [this](int32_t scene) { return SeasonStage::Plain(_ui->Owner(scene - ZelkSiege::FirstScene)); };
    const auto icon = [this](int32_t scene) { return _ui->IconState(scene - ZelkSiege::FirstScene); };
    Check(owner(Capital) == capitalOwner && owner(Long) == LongName && owner(OwnCity) == OwnGuildName
              && owner(Unnamed) == UI::ZelkNoticeOut::T(NotOccupied),
          "13249 {6} sahipler: «" + owner(Capital) + "», «" + owner(Long) + "», «" + owner(OwnCity) + "»; 85 «" + owner(Unnamed)
              + "»");
    // The icon depends on who holds the city: the player's own guild gives defence, another guild
    // gives battle.
    Check(icon(OwnCity) == "savunma" && icon(Fought) == "çatışma" && icon(Capital).empty(),
          "13249 {5}: 86 kendi veldranım savunuyor (FANGSHOU), 89 çatışma (JIAOZHAN)");
    _ui->HoverPx(_ui->PointOf(Capital));
    co_await Frames(1);
    Check(_ui->HoverScene == Capital, Format("imleç Pangu Şehri üstünde → vurgu ({0})", _ui->HoverScene));
    co_await Shot("02_harita_dolu");
    // Takes the highlight away again, because Cities later expects that no city is highlighted.
    _ui->SetHover(-1);
}

// Clicks a city, checks the request, and only then plays the answer. The map must be open and the
// city's box closed when this is called, since the check also demands that the click alone does
// not open the box; callers close it between two cities.
Routine ZelkW5J64Test::Ask(int32_t scene, const SPackMessage& answer)
{
    const Records since(*this);
    _ui->ClickPx(_ui->PointOf(scene));
    co_await Frames(1);
    const auto* const request = since.LastSent(Requests);
    // The count is tested first, so the request is looked into only if one was sent.
    Check(since.Sent(Requests, SiegeOp::CorpsInfo) == 1 && request->P2 == scene && !_ui->InfoOpen(),
          Format("şehir tık → 4781 {{8, {0}}}; cevap gelmeden pencere açılmaz (AcceptPowerInfoMng açar)", scene));
    Hear(answer);
    co_await Seconds(0.4);
}

Routine ZelkW5J64Test::Cities()
{
    const SiegeKingInfo own{
        .KingProfession = 9, .KingName = King, .CorpsName = OwnGuildName, .CorpsLevel = 4, .MemberNum = 37, .CorpsId = OwnGuild};
    const SiegeKingInfo other{.KingProfession = 5,
                              .KingName = LongKing,
                              .CorpsName = LongName,
                              .CorpsLevel = 10,
                              .MemberNum = 120,
                              .CorpsId = ThirdGuild};
    // No king's data means a city without an owner: the box opens with its title but without
    // values or portrait, and there is nothing to return to.
    co_await Ask(FreeCity, SiegeMessages::CorpsInfo(0, 3, nullptr));
    Check(_ui->InfoOpen() && _ui->InfoTitle() == ZelkSiege::CityName(FreeCity) && Values() == " |  |  |  |  | "
              && !_ui->InfoKingShown() && !_ui->ReturnActive(),
          "13249 {4} verisiz → «" + _ui->InfoTitle() + "», değerler boş, portre yok, «Bölgeye Dön» kapalı");
    co_await Shot("03_bilgi_bos");
    // One press must close only the box on top and leave the map open, which the next Ask needs.
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    Check(!_ui->InfoOpen() && _ui->PowerOpen(), "ESC → şehir bilgisi kapandı, harita açık kaldı");

    co_await Ask(OwnCity, SiegeMessages::CorpsInfo(2, 3, &own));
    Check(
        _ui->InfoOpen()
            && Values()
                   == Base::Join({King, OwnGuildName, "4", "37", UI::ZelkNoticeOut::T(78452), UI::ZelkNoticeOut::T(78454)}, " | ")
            && _ui->InfoKingShown() && _ui->ReturnActive(),
        "13249 {4, 2 hafta, köy}: " + Values());
    // While the box is open the map beneath must ignore the pointer, so the highlight stays at -1
    // even over a city that Owners could highlight.
    _ui->HoverPx(_ui->PointOf(Capital));
    co_await Frames(1);
    Check(_ui->HoverScene == -1, "şehir bilgisi açıkken harita imleci yok sayar (SetIsInThisWindow)");
    const Records since(*this);
    // The button is found by its name in the window's tree and pressed like a player would. The
    // request has to name the city whose box is open, not the one last hovered.
    co_await Hands::Click(Ref<UI::Box>(_ui->InfoRect->MyNode().FindDeep("BN_Back")->Find<UI::Box>()));
    Check(since.Sent(Requests, SiegeOp::ReturnCity) == 1 && since.LastSent(Requests)->P2 == OwnCity,
          "«Bölgeye Dön» → 4781 {10, 86}");
    co_await Shot("04_bilgi_dolu");
    // Ask expects a closed box, so it is closed by hand before the next city.
    _ui->CloseInfo();

    // The last row is a text chosen by the weeks held: 2 weeks gave 78454 above, and 7 weeks, cut
    // to 5, must give 78457. The row before it follows the second number: 3 gave 78452 and 2 gives
    // 78451. The city belongs to another guild, so the return button stays off.
    co_await Ask(Long, SiegeMessages::CorpsInfo(7, 2, &other));
    Check(_ui->InfoOpen() && _ui->InfoValue(1) == LongName && _ui->InfoValue(4) == UI::ZelkNoticeOut::T(78451)
              && _ui->InfoValue(5) == UI::ZelkNoticeOut::T(78457) && _ui->InfoKingShown() && !_ui->ReturnActive(),
          "uzun adlar + 7 hafta (5'e kısılır → 78457) + başka veldran → dön kapalı: " + Values());
    co_await Shot("05_bilgi_uzun");
    // A new count, so that the requests sent earlier in this routine are left out.
    const Records report(*this);
    co_await Hands::Click(Ref<UI::Box>(_ui->InfoRect->MyNode().FindDeep("BN_Result")->Find<UI::Box>()));
    const auto* const request = report.LastSent(Requests);
    // Version 0 tells the server that no report is stored yet. This holds only because Results,
    // which brings a report for this city, runs later.
    Check(report.Sent(Requests, SiegeOp::RefreshCityInfo) == 1 && request->P2 == Long && request->P3 == 0,
          "«Savaş Raporu» → 4781 {7, 84, 0} (önbellek yok → sürüm 0)");
    _ui->CloseInfo();
    // Closes the map; nothing after this routine needs it.
    client->ui->WorldMap->Toggle();
    co_await Seconds(0.4);
}

Routine ZelkW5J64Test::Results()
{
    const SiegeResultInfo attacker = AttackerWins(), defender = DefenderWins(), nobody{.SceneId = Unnamed};
    Hear(SiegeMessages::Result(OwnCity, 1, &attacker));
    co_await Seconds(0.4);
    // A cell is addressed by guild and column: name, points, kills, money and best player. So (0,
    // 1) is the defender's 16 points, (1, 2) the first attacker's 39 kills and (2, 3) the second
    // attacker's 150000.
    Check(_ui->ResultOpen() && _ui->ResultWinner == 1 && _ui->ResultCell(1, 0) == attacker.CorpsName[1]
              && _ui->ResultCell(0, 0) == OwnGuildName && _ui->ResultCell(3, 4) == attacker.MvpName[3]
              && _ui->ResultLeader(2) == attacker.KingName[2] && _ui->ResultCell(0, 1) == "16" && _ui->ResultCell(1, 2) == "39"
              && _ui->ResultCell(2, 3) == "150000",
          "13249 {3}: 1. saldıran kazandı; savunan «" + _ui->ResultCell(0, 0) + "» 1. «" + _ui->ResultCell(1, 0) + "»");
    Check(!_ui->ResultWinText().empty() && _ui->ResultLoseText() == Up(UI::ZelkNoticeOut::T(15356)),
          "«" + _ui->ResultWinText() + "» saldıran tarafta, «" + _ui->ResultLoseText() + "» savunan tarafta");
    Check(LegacyHidden(), "eski sonuç paneli gizli");
    co_await Shot("06_sonuc_dolu");
    // Arrives while the first result is still open, so the window has to replace its contents, and
    // cells filled before must become empty.
    Hear(SiegeMessages::Result(Long, 2, &defender));
    co_await Seconds(0.4);
    Check(_ui->ResultOpen() && _ui->ResultWinner == 0 && _ui->ResultCell(2, 0).empty() && _ui->ResultCell(3, 0).empty()
              && _ui->ResultLeader(3).empty() && _ui->ResultCell(0, 0) == LongName,
          "savunan kazandı; 2. / 3. saldıran boş; uzun ad «" + _ui->ResultCell(0, 0) + "»");
    co_await Shot("07_sonuc_savunan");

    Records since(*this);
    // Closing means two things: the window is gone, and the server has been told so exactly once.
    // The count starts at the last Mark, so Mark has to come before each new closing.
    const auto closed = [&] { return !_ui->ResultOpen() && since.Sent(PanelState, ZelkSiege::ResultPanel) == 1; };
    co_await Hands::Click(Ref<UI::Box>(_ui->ResultRect->MyNode().FindDeep("CLOSE")->Find<UI::Box>()));
    co_await Frames(1);
    Check(closed(), "× → pencere kapandı, 4215 {168, 0}");
    // The same city and version without data. The client must show the report it kept from the
    // message above, so that one has to come first.
    Hear(SiegeMessages::Result(Long, 2, nullptr));
    co_await Frames(2);
    Check(_ui->ResultOpen(), "veri yok → önbellekteki sonuç gösterildi");
    since.Mark();
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    Check(closed(), "ESC → sonuç kapandı, 4215 {168, 0}");
    since.Mark();
    // A result without a victor opens no window. The player is told by a text, and the server
    // still gets the message that the panel is closed.
    Hear(SiegeMessages::Result(Unnamed, 1, &nobody));
    co_await Frames(2);
    const std::string none = UI::ZelkNoticeOut::T(NoResult);
    Check(closed() && since.Told(none), "kazanan yok → pencere açılmadı, 81856 «" + none + "» + 4215 {168, 0}");
}

Routine ZelkW5J64Test::Countdown()
{
    constexpr uint16_t dungeon = 1, none = 0xFFFF;
    constexpr uint32_t seconds = 1800, scene = 107;
    const auto tips = UI::ZelkW5CountdownTips::Instance;
    // Positions may be off by half a unit, which absorbs the rest of a sliding movement.
    const auto at = [](const Ref<UI::Box>& box, float y) { return std::abs(box->Position().Y - y) < 0.5f; };
    // An ordinary dungeon countdown of 1800 s, started first so that the siege card has something
    // to push down. It is long enough to be still running at the end of this routine.
    Feed(FmiCmd::FMI_STOC_START_COUNTDOWN, dungeon, none, none,
         ArchiveExtensions::Pack(int64_t(Systems::ZelkSystems::Instance->Countdowns()->ServerNow()), seconds, scene));
    Hear(SiegeMessages::Countdown(2, 600));
    co_await Seconds(0.9);
    // The text of the stage followed by the minutes: 600 s become 10, put in the place of &001.
    const std::string expected =
        UI::ZelkNoticeOut::T(FirstStage) + " " + Base::Replace(UI::ZelkNoticeOut::T(Minutes), "&001", "10");
    // Downwards is negative here. The siege card is pinned at 0, the dungeon tip lies one card
    // height below it, and the tracker has moved down by two.
    Check(tips->PinShown() && SeasonStage::Plain(tips->PinText()) == SeasonStage::Plain(expected) && at(tips->Pin.Rect, 0),
          "13249 {0,0,2} 600 sn → üstte kart «" + tips->PinText() + "» (beklenen «" + expected + "»)");
    Check(tips->Shown() >= 1 && at(tips->Rows[0].Rect, -tips->TipH()), "zindan ipucu kartın altına kaydı");
    Check(at(UI::HudPlaces::Instance->TrackerRect(), tips->TrackerBaseY - 2 * tips->TipH()), "izleyici iki kart aşağı itildi");
    co_await Shot("08_geri_sayim");
    Hear(SiegeMessages::Countdown(3, 300));
    co_await Seconds(0.9);
    Check(SeasonStage::Plain(tips->PinText()).starts_with(SeasonStage::Plain(UI::ZelkNoticeOut::T(SecondStage))),
          "{0,0,3} → «" + tips->PinText() + "»");
    // With the siege card gone, the dungeon tip has to move back up to 0.
    Hear(SiegeMessages::Ui(SiegeOp::UiCountdownClose));
    co_await Seconds(0.9);
    Check(!tips->PinShown() && at(tips->Rows[0].Rect, 0), "{0,6} → kart gitti, ipucu yukarı");
    Check(LegacyHidden(), "eski geri sayım paneli gizli");
}

Routine ZelkW5J64Test::Outcomes()
{
    // Wants both that the strip is on and that it reads the text of the given key, so a strip left
    // over from another outcome does not pass.
    const auto shows = [this](std::string_view key) {
        return _ui->StripOn() && SeasonStage::Reads(_ui->StripText(), UI::ZelkUiText::T("W5.TALVOR.KUS." + std::string(key)));
    };
    Hear(SiegeMessages::Ui(SiegeOp::UiVictory));
    co_await Seconds(0.8);
    Check(shows("END_WIN"), "13249 {0,4} → şerit «" + _ui->StripText() + "»");
    co_await Shot("09_zafer");
    // Together with the 0.8 s above this is longer than the strip's 5 s. It has to be gone before
    // the defeat is heard, so that the next strip is shown to be a new one.
    co_await Seconds(5);
    Check(!_ui->StripOn(), "5 sn sonra şerit gitti ([CityBattle] EndLastTime)");
    Hear(SiegeMessages::Ui(SiegeOp::UiLose));
    co_await Seconds(0.8);
    Check(shows("END_LOSE"), "13249 {0,5} → şerit «" + _ui->StripText() + "»");
    Check(LegacyHidden(), "eski zafer / yenilgi paneli gizli");
    co_await Shot("10_yenilgi");
}

}
