/*
 * Drives the window of dungeons offline with made-up server rows built on the game's own dungeon
 * table. Steps hooks level, team and money to values of its own, answers the request for the list
 * through Tell, and runs the routines in a fixed order. Tell starts again from the table each
 * time, so a change lasts until the next Tell: the halved fees of CheckPass hold through Enter,
 * until its closing OpenPanel ends them. The routines hand on an open window until Exhaust shuts
 * it; CheckWithout then takes the list away and expects the old window.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Activity/DungeonMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Contest/MadeUpSeason.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/ZelkW5EventsModel.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Dungeon::FubenSceneRow;
using Dungeon::ZelkDungeon;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::TalvorDungeonRow;
using UI::DgState;
using UI::ZelkW5DungeonsWin;
using UI::ZelkW5DungeonUi;
using UI::ZelkW5Modal;
namespace FmiCmd = Protocol::Game::FmiCmd;

/// The window of dungeons while a season counts the entries: its cards, what the season's pass adds, and the way in, alone and with a team.
class ZelkW5J71cTest final : public Scenario {
    using Change = std::function<void(TalvorDungeonRow&)>;

    Routine Steps() override;
    void Tell(const Change& change = {});    // how often the player has entered today
    Routine OpenPanel();
    void CheckCards();
    Routine CheckDetail();
    Routine CheckPass();
    Routine Enter();
    Routine EnterAsTeam();
    Routine Exhaust();
    Routine CheckWithout();

    static ZelkW5DungeonUi& Ui() { return *ZelkW5DungeonUi::Instance; }
    static ZelkW5DungeonsWin& Window() { return *Ui().Modern; }
    static const ZelkW5DungeonsWin::Card& CardOf(int32_t scene);
    static std::string Chip(int32_t scene);
    std::unique_ptr<MadeUpSeason> _season;
    // This and _money are read through the hooks set in Steps, so a routine changes the player's
    // situation by assigning them.
    bool _inTeam = false;
    int64_t _money = 100'000'000;
};

namespace {

// 157 names the panel in the messages that open it and that report it open or closed; 6 is the
// request that asks for the list of dungeons.
constexpr uint16_t Panel = 157, AskDungeons = 6;
// Level 40 puts five of the ten dungeons within reach and locks five, the lowest of which needs
// 43. The others are scene ids with a part each: Bamboo has both entries used, Explorers and Snow
// one of two, and Well is locked.
constexpr int32_t Level = 40, Bamboo = 38, Explorers = 30, Snow = 40, Well = 64;

const Scenario::Entry<ZelkW5J71cTest>
    w5J71cTest({.Switch = "-zelkW5J71cTest",
                .Tag = "[W5-J71c]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Level = Level, .Crid = 0x7EEC7102, .Detail = "çevrimdışı J71c testi"},
                .Form = ReportForm::Lines,
                .Files = "j71c_",
                .Folder = "j71c_ekran",
                .CountsGlyphs = true});

// Trimmed, so that the amount can be searched for inside a longer text.
std::string Money(int64_t copper) { return std::string(Base::Trim(UI::ZelkNoticeOut::MoneyJyt(copper))); }

}

const ZelkW5DungeonsWin::Card& ZelkW5J71cTest::CardOf(int32_t scene)
{
    // Searches only the cards now in the window, so a scene that the current tab leaves out ends
    // in the exception below. The callers look a card up again after a Tell instead of keeping the
    // reference.
    const auto card = std::ranges::find(Window().Cards(), scene, [](const auto& each) { return each.item.Scene; });
    if (card == Window().Cards().end())
        throw Base::MissingObject(Format("sahne {0} kartı yok", scene));
    return *card;
}

std::string ZelkW5J71cTest::Chip(int32_t scene)
{
    const auto& card = CardOf(scene);
    // A hidden chip reads as a dash whatever text it still holds, so the expected lists can tell a
    // hidden chip from a shown one.
    return card.chipR->MyNode().Active() ? card.chip->Text() : "—";
}

Routine ZelkW5J71cTest::Steps()
{
    ZelkDungeon* const dungeons = ZelkDungeon::Current();
    // Ten rows are required because the lists in CheckCards name ten scenes with their levels,
    // stars and chips.
    if (!ZelkW5DungeonUi::Instance || !dungeons || ZelkDungeon::EntryRows().size() != 10)
        co_return Fail(Format("W5 zindan kabuğu + eski pencere kancaları (panelde {0} satır)", ZelkDungeon::EntryRows().size()));
    _season = std::make_unique<MadeUpSeason>(*this, Level);
    // The same moment on each call, so the waits in the routines don't move the season's clock.
    _season->Events.Clock = [] { return 10.0f; };
    // These three replace what would come from a real character. Two of them capture this
    // scenario, so undo.Undo() at the end has to remove them before it is gone.
    undo.Set(ZelkW5DungeonUi::LevelHook, [] { return Level; });
    undo.Set(ZelkW5DungeonsWin::TeamHook, [this] { return _inTeam; });
    undo.Set(dungeons->MoneyProvider, [this] { return _money; });
    _season->Tell({.ServerNowUnix = MadeUpSeason::At(22, 12)});
    // The season has to ask for the dungeons on its own once it is told. This is checked before
    // the first Tell, which answers under the id of that request.
    Check(SeasonStage::Sent(_season->Events, AskDungeons) > 0, "14910'dan sonra 19910 {6} soruldu");
    Tell();
    Check(_season->Events.DungeonsOn(), Format("14915: {0} sahne", _season->Events.Dungeons.size()));
    co_await OpenPanel();
    if (!Ui().ModernOpen())
        co_return;
    CheckCards();
    co_await CheckDetail();
    co_await CheckPass();
    co_await Enter();
    co_await EnterAsTeam();
    co_await Exhaust();
    co_await CheckWithout();
    undo.Undo();
}

void ZelkW5J71cTest::Tell(const Change& change)
{
    std::vector<TalvorDungeonRow> rows;
    for (const FubenSceneRow& row : ZelkDungeon::Table()->Rows) {
        // Bamboo gets 2, Explorers and Snow get 1, as a true comparison turns into 1, and the
        // others 0. With a limit of 2 each, the five dungeons within reach have 0 + 1 + 2 + 1 + 2
        // = 6 entries left, the total CheckCards expects in the header.
        const uint8_t today = row.SceneId == Bamboo ? 2 : row.SceneId == Explorers || row.SceneId == Snow;
        // A price below zero would wrap to a huge number as uint32_t, so it is raised to 0 first.
        rows.push_back({uint16_t(row.SceneId), today, uint8_t(row.DailyCount), 95, uint32_t(std::max<int64_t>(0, row.Money)), 0});
        // The change works on the finished row and can use its limit and fee, as CheckPass and
        // Exhaust do. Without a change the std::function is empty, and calling it would throw.
        if (change)
            change(rows.back());
    }
    // Uses the id of the latest request for dungeons even if that one has been answered already.
    // So CheckPass and Exhaust can bring new numbers without a new request.
    _season->Events.Inject(Protocol::Game::TalvorMessages::Dungeons(0, SeasonStage::LastId(_season->Events, AskDungeons),
                                                                    MadeUpSeason::At(23, 0), rows));
}

Routine ZelkW5J71cTest::OpenPanel()
{
    const Records since(*this);
    // Taken before the panel opens: exactly one more request is expected afterwards, neither none
    // nor two.
    const int32_t asked = SeasonStage::Sent(_season->Events, AskDungeons);
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, Panel, 0xFFFF, 0xFFFF);
    co_await Seconds(0.8);
    Check(Ui().ModernOpen() && !Ui().OldOpen(), "13523 {157} → MODERN Zindanlar açıldı, eski panel gizli");
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, Panel, 1) == 1, "açılışta 4215 {157, 1} bir kez");
    Check(SeasonStage::Sent(_season->Events, AskDungeons) == asked + 1, "açılışta 14915 tazelendi (19910 {6})");
    // Answers the refresh that was just counted, and without a change, so earlier limits, fees and
    // counts are replaced.
    Tell();
    co_await Frames(1);
}

// ---- what it shows

void ZelkW5J71cTest::CheckCards()
{
    std::vector<int32_t> scenes, difficulties;
    std::vector<std::string> wrong, chips, locks, names;
    bool hasPictures = true, hasLevels = true;
    const Engine::Rect at = Judges::ScreenRect(Window().Rect);
    // Size is compared exactly, while the centre may be less than 2 pixels off in each direction.
    Check(Window().Rect->Size() == Engine::Vec2{1460, 896} && std::abs(at.Center().X - float(width) / 2) < 2
              && std::abs(at.Center().Y - float(height) / 2) < 2,
          "pencere 1460 × 896 ortada (maket .win)");
    Check(Window().TitleText() == "ZİNDANLAR", "başlık «" + Window().TitleText() + "»");
    const auto& shell = Ui().MyNode();
    const auto prizes = shell.Parent()->FindChild("W5CevrimiciOdul");
    // The higher sibling index lies on top. Without the other box nothing of that name can cover
    // the window, so the check passes.
    Check(!prizes || prizes->SiblingIndex() < shell.SiblingIndex(),
          Format("QA P1-2: pencere Çevrimiçi Ödül kutusunun üstünde (sıra {0} > {1})", shell.SiblingIndex(),
                 prizes ? prizes->SiblingIndex() : -1));
    MadeUpSeason::CheckTexts(*this, *Window().Rect, "pencere");
    for (const auto& card : Window().Cards()) {
        const UI::DgItem& item = card.item;
        const bool isLocked = item.MinLevel > Level;
        // The expected label comes from levels and counts, not from the card's State. The lock is
        // asked first, then the limit: Bamboo with 2 of 2 gives BTN_DONE, Explorers with 1 of 2
        // BTN_ENTER.
        const std::string_view button = isLocked ? "BTN_LOCKED" : item.Today >= item.Limit ? "BTN_DONE" : "BTN_ENTER";
        scenes.push_back(item.Scene);
        // Five signs of one state have to agree: State, the lock, the label, whether the button
        // can be pressed, and the chip, which a locked card must hide.
        if ((item.State == DgState::Locked) != isLocked || card.lockR->MyNode().Active() != isLocked
            || card.button->label->Text() != UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::T(button))
            || card.button->button->Interactable() != (item.State == DgState::Open)
            || Chip(item.Scene) != (isLocked ? "—" : Format("BUGÜN {0}/{1}", item.Today, item.Limit)))
            wrong.push_back(Format("{0} «{1}» ‹{2}›", item.Scene, Chip(item.Scene), card.button->label->Text()));
        hasPictures &= bool(card.art->Sprite());
        hasLevels &= !card.name->Text().empty() && card.lv->Text() == UI::ZelkW5DungeonsModel::T("LV_CHIP", item.MinLevel);
        const std::string stars = card.stars->Text();    // the dim ones stand in a tag behind the others
        // Counts the bright stars by bytes: the text is cut at the first tag and divided by the
        // length of one star. In UTF-8 a star takes 3 bytes, so two of them before the tag give 6
        // / 3 = 2. Without a tag find returns npos, substr keeps the whole text, and three stars
        // give 9 / 3 = 3.
        difficulties.push_back(int32_t(stars.substr(0, stars.find('<')).size() / std::string_view("★").size()));
        names.push_back(card.name->Text());
        chips.push_back(Chip(item.Scene));
        if (isLocked)
            locks.push_back(Judges::Shown(*card.lockT));
    }
    // Sorted by the level a dungeon needs and not by scene id, which is why 41, the one for level
    // 60, stands last.
    Check(scenes == std::vector<int32_t>{38, 30, 39, 40, 62, 64, 77, 78, 116, 41}, "10 kart seviyeye göre: " + List(scenes, "/"));
    Check(wrong.empty() && Base::Join(chips, " ").starts_with("BUGÜN 2/2 BUGÜN 1/2 BUGÜN 0/2 BUGÜN 1/2 BUGÜN 0/2 —"),
          "çipler: " + Base::Join(chips, " | ") + Judges::Named(wrong));
    // The ending after the number follows the way the number is spoken in Turkish: 43 takes 'te,
    // 48 takes 'de and 60 takes 'ta. One fixed ending would be wrong for some of them.
    Check(locks
              == std::vector<std::string>{"Sv 43'te açılır", "Sv 48'de açılır", "Sv 53'te açılır", "Sv 58'de açılır",
                                          "Sv 60'ta açılır"},
          "kilit yazıları: " + Base::Join(locks, " | "));
    Check(difficulties == std::vector<int32_t>{1, 1, 2, 2, 2, 3, 3, 3, 3, 3}, "yıldızlar: " + List(difficulties, "/"));
    Check(hasLevels, "«Sv n+» + adlar: " + Base::Join(names, " | "));
    Check(hasPictures, "10 kart görseli (R5 kart/)");
    Check(Window().HeaderInfo()
              == UI::ZelkW5DungeonsModel::T("HEAD_LEVEL", Level) + " · " + UI::ZelkW5DungeonsModel::T("HEAD_LEFT", 6),
          "başlık «" + Window().HeaderInfo() + "»");
}

Routine ZelkW5J71cTest::CheckDetail()
{
    // The frame is clicked and not the card's button, because the button would ask for an entry at
    // once.
    co_await Hands::Click(CardOf(Snow).frame);
    co_await Seconds(0.45);
    Check(Window().SelectedKey == CardOf(Snow).key, "karta tık → seçildi");
    const auto facts = Window().DetFacts();
    // The level Snow demands, not the player's 40. One of its two entries is used, so 1 of 2 must
    // be left. The number of facts is tested before they are indexed.
    constexpr int32_t least = 33;
    Check(Window().DetTitle() == "KAR TANRISI YOLU"
              && Window().DetSmall() == UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::T("DET_SMALL", least))
              && Window().DetLeft()
                     == UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::T("LEFT_TODAY")) + " "
                            + UI::ZelkW5DungeonsModel::T("LEFT_NM", 1, 2)
              && facts.size() == 6 && facts[3].ends_with(": 20 Gümüş")
              && facts[4].ends_with(UI::ZelkW5DungeonsModel::T("HOURS", 2))
              && facts[5].ends_with(UI::ZelkW5DungeonsModel::T("V_LEVEL", least)),
          "ayrıntı «" + Window().DetSmall() + "» «" + Window().DetTitle() + "» «" + Window().DetLeft()
              + "»: " + Base::Join(facts, " | "));
    // What the getters return could still be hidden, so title, small line and description are also
    // looked for among the texts read from the window.
    const std::string seen = Eyes::Read(Window().Rect->MyNode());
    Check(Contains(seen, Window().DetTitle()) && Contains(seen, Window().DetSmall()) && Contains(seen, Window().DetDesc())
              && Window().DetDesc().starts_with("Bu zindana girmek için en az Seviye 33")
              && Window().DetRewards()
                     == std::vector<std::string>{"Seviye 30 Ekipmanlar", "1-35 Mühür Taşları", "Bol miktarda tecrübe puanı"},
          Format("açıklama «{0}», KAZANÇ {1}", Short(Window().DetDesc(), 40), Base::Join(Window().DetRewards(), " | ")));
    Check(Contains(Window().DetHow(), UI::ZelkW5DungeonsModel::T("HOW_SOLO"))
              && Contains(Window().DetHow(), UI::ZelkW5DungeonsModel::T("HOW_TEAM"))
              && Window().PlatNote() == UI::ZelkW5DungeonsModel::T("PLAT_OFF", 1),
          "NASIL GİRİLİR + «" + Window().PlatNote() + "»");
    // Outside a team the way in alone is the gold button; EnterAsTeam expects the gold to move to
    // the other one.
    Check(Window().SoloButton->button->Interactable() && Window().SoloButton->kind == UI::EvBtn::Gold
              && Window().TeamButton->button->Interactable() && Window().TeamButton->kind == UI::EvBtn::Line
              && Window().GuideButton->button->Interactable(),
          "Tek gir (altın) / Takımla gir / Rehber ?");
    co_await Shot("01_zindanlar");
    // Well can be selected although it is locked, which shows the detail of a dungeon that can't
    // be entered.
    Window().Select(CardOf(Well).key);
    co_await Seconds(0.45);
    Check(Window().DetLeft().empty() && !Window().SoloButton->button->Interactable()
              && !Window().TeamButton->button->Interactable(),
          "kilitli zindan seçili: düğmeler sönük, «bugün kalan» yok");
    // Records only the click that follows. The button must neither open a question nor send a
    // request.
    const Records since(*this);
    co_await Hands::Click(CardOf(Well).button);
    co_await Frames(1);
    Check(!ZelkW5Modal::IsOpen() && since.Sent(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 0,
          "kilitli kartın düğmesi bir şey göndermez");
    co_await Shot("02_kilitli");
}

/// The season's pass gives an entry more and halves the fee; a VIP has one more still.
Routine ZelkW5J71cTest::CheckPass()
{
    Tell([](TalvorDungeonRow& row) {
        // Used entries stay as they were while the limits rise from 2 to 3, and to 4 for Snow. The
        // dungeons within reach then have 1 + 2 + 3 + 3 + 3 = 12 entries left. Flags is 3 for
        // Snow, where the detail has to name both VIP and PLAT, and 2 for the others.
        row.Limit = uint8_t(row.Scene == Snow ? 4 : 3);
        row.Fee /= 2;
        row.Flags = row.Scene == Snow ? 3 : 2;
    });
    Window().Select(CardOf(Snow).key);
    co_await Seconds(0.45);
    const auto facts = Window().DetFacts();
    Check(Chip(Explorers) == "BUGÜN 1/3" && Chip(Snow) == "BUGÜN 1/4"
              && Window().DetLeft().ends_with(UI::ZelkW5DungeonsModel::T("LEFT_NM", 3, 4)),
          "PLAT itmesi → kartlar «BUGÜN 1/3», VIP 4 + PLAT «1/4»");
    // TableFee keeps the full price although the row now brings half, so the expected fee can be
    // worked out from it.
    const int64_t reduced = CardOf(Explorers).item.TableFee / 2;
    Check(Contains(CardOf(Explorers).meta->Text(), ZelkW5DungeonsWin::Fee(reduced)),
          Format("Kaşifler kartında indirimli ücret ({0})", reduced));
    Check(Chip(Bamboo) == "BUGÜN 2/3" && Window().HeaderInfo().ends_with(UI::ZelkW5DungeonsModel::T("HEAD_LEFT", 12)),
          "başlık toplamı 12, Bambu «BUGÜN 2/3» (" + Window().HeaderInfo() + ")");
    Check(facts.size() == 6 && Contains(facts[2], "VIP") && Contains(facts[2], "PLAT")
              && Contains(facts[3], Money(CardOf(Snow).item.TableFee / 2))
              && Window().PlatNote() == UI::ZelkW5DungeonsModel::T("PLAT_ON", 1),
          "VIP + PLAT: " + Base::Join(facts, " | ") + " · «" + Window().PlatNote() + "»");
    co_await Shot("03_plat");
}

// ---- the way in

Routine ZelkW5J71cTest::Enter()
{
    const auto& row = *ZelkDungeon::RowOfScene(Explorers);
    // The halved fee from CheckPass still holds here. One coin above and one below it show which
    // price the window tests: measured against the full price, fee + 1 would be too little and no
    // question would open.
    const int64_t fee = row.Money / 2;
    const std::string tooPoor = Format("25317:ZN.{0}", Explorers);
    Window().Select(CardOf(Explorers).key);
    co_await Seconds(0.45);
    for (const int64_t money : {fee + 1, fee - 1}) {
        // New records for each round, so a warning from one can't count in the other.
        Records since(*this);
        _money = money;
        co_await Hands::Click(Window().SoloButton);
        co_await Frames(1);
        Check(ZelkW5Modal::IsOpen() == (money > fee) && bool(since.ToldKey(tooPoor)) == (money < fee),
              Format(money > fee ? "para {0} ≥ etkin ücret {1} → onay (25317 yok)"
                                 : "para {0} < {1} → 25317 uyarısı (modülün yolu)",
                     money, fee));
        // An open question has to be answered before the next click; false declines it.
        if (ZelkW5Modal::IsOpen())
            ZelkW5Modal::Current->Finish(false);
        co_await Frames(1);
    }
    // Enough for any fee again, so the rest of the routine is about the question and the request.
    _money = 100'000'000;
    co_await Hands::Click(CardOf(Explorers).button);
    co_await Frames(1);
    Check(Contains(Judges::Asked(), Money(fee)), "karttaki «Gir» → aynı onay");
    if (ZelkW5Modal::IsOpen())
        ZelkW5Modal::Current->Finish(false);
    co_await Frames(1);
    // Starts after the declined questions, so it covers the confirmed entry and the closing of the
    // panel that follows.
    Records since(*this);
    co_await Hands::Click(Window().SoloButton);
    co_await Frames(1);
    if (!ZelkW5Modal::IsOpen())
        co_return Fail("Tek gir → onay yok");
    Check(Contains(Judges::Asked(), Money(fee)), "Tek gir → 92091 onayı etkin ücretle «" + Judges::Asked() + "»");
    co_await Shot("04_onay");
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Frames(1);
    const auto* const request = since.LastSent(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO);
    // The pointer is null if nothing was sent. The note has to name both the row in the table and
    // the scene.
    Check(request && Contains(request->Note, Format("satır {0} sahne {1}", row.TableIndex, Explorers)),
          Format("Tamam → 4696 satır {0} sahne {1} (orijinal istek)", row.TableIndex, Explorers));
    // No server answers here, so the result of the entry is injected to let the window close.
    Inject(Net::RawGameEvent{Protocol::Game::DungeonMessages::EntryResult()});
    co_await Seconds(0.45);
    Check(!Ui().Open() && since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, Panel, 0) == 1,
          "13856 {0} → pencere kapandı + 4215 {157, 0}");
    // EnterAsTeam and Exhaust need an open window.
    co_await OpenPanel();
}

Routine ZelkW5J71cTest::EnterAsTeam()
{
    // Lasts for the whole routine, so the check for requests further down covers the warning as
    // well as the declined question.
    Records since(*this);
    // The hook merely returns _inTeam when asked, so the window has to be refreshed before its
    // buttons follow the new value.
    const auto press = [this](bool inTeam) -> void {
        _inTeam = inTeam;
        Window().Refresh();
    };
    Window().Select(CardOf(Snow).key);
    press(false);
    co_await Frames(1);
    co_await Hands::Click(Window().TeamButton);
    co_await Frames(1);
    Check(!ZelkW5Modal::IsOpen() && since.ToldKey("W5.ZINDAN.M.NEED_TEAM"), "takımsız «Takımla gir» → uyarı, istek yok");
    press(true);
    co_await Frames(1);
    Check(!Window().SoloButton->button->Interactable() && Window().TeamButton->kind == UI::EvBtn::Gold,
          "takımdayken Tek gir sönük, Takımla gir altın");
    co_await Hands::Click(Window().TeamButton);
    co_await Frames(1);
    Check(ZelkW5Modal::IsOpen(), "Takımla gir → aynı 92091 onayı (sunucu takım başvurusunu kendisi başlatır)");
    if (ZelkW5Modal::IsOpen())
        ZelkW5Modal::Current->Finish(false);
    co_await Frames(1);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 0, "İptal → 4696 yok");
    Window().ShowTab(ZelkW5DungeonsWin::TabOpen);
    co_await Seconds(0.45);
    // Counted over Items and compared with Cards, which holds what the tab shows. Asking for more
    // than 0 keeps an empty tab from passing.
    const auto open = std::ranges::count(Window().Items, DgState::Open, &UI::DgItem::State);
    Check(open > 0 && std::ssize(Window().Cards()) == open
              && std::ranges::all_of(Window().Cards(), [](const auto& card) { return card.item.State == DgState::Open; }),
          Format("«Açık» sekmesi: {0} kart", Window().Cards().size()));
    co_await Shot("05_takim");
    press(false);
    // Exhaust looks Snow up among the shown cards after using up its entries, so the tab with all
    // dungeons has to be back.
    Window().ShowTab(ZelkW5DungeonsWin::TabAll);
    co_await Frames(1);
}

Routine ZelkW5J71cTest::Exhaust()
{
    // Snow goes from 1 of 2 to 2 of 2, and the total in the header falls from 6 to 5.
    Tell([](TalvorDungeonRow& row) {
        if (row.Scene == Snow)
            row.Today = row.Limit;
    });
    Window().Select(CardOf(Snow).key);
    co_await Seconds(0.45);
    Check(Chip(Snow) == "BUGÜN 2/2"
              && CardOf(Snow).button->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::T("BTN_DONE"))
              && Window().HeaderInfo().ends_with(UI::ZelkW5DungeonsModel::T("HEAD_LEFT", 5))
              && !Window().SoloButton->button->Interactable(),
          "hak düştü: «" + Chip(Snow) + "», başlık «" + Window().HeaderInfo() + "»");
    // The events window tells the same sum. With -2 as the limit the chip shows the 5 entries
    // left, and the 1 passed as today's count doesn't appear in it.
    Check(ZelkW5DungeonsWin::TotalLeftNow(&_season->Events, Level) == 5
              && UI::ZelkW5Ui::Up(UI::ZelkW5EventsModel::CountChip(1, -2, 5)) == "KALAN HAK 5",
          "Etkinlikler 111 çipi «" + UI::ZelkW5Ui::Up(UI::ZelkW5EventsModel::CountChip(1, -2, 5)) + "»");
    co_await Shot("06_hakbitti");
    // Begins right before the key is pressed: closing with Escape has to report the panel shut,
    // and exactly once.
    const Records since(*this);
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(0.45);
    Check(!Ui().Open() && since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, Panel, 0) == 1, "ESC → kapandı + 4215 {157, 0} bir kez");
}

Routine ZelkW5J71cTest::CheckWithout()
{
    // Asked by hand so that LastRequestId belongs to a request for dungeons. The answer then
    // starts with 1 where Tell sends 0, and carries no rows.
    _season->Events.RequestDungeons();
    _season->Events.Inject(Protocol::Game::TalvorMessages::Dungeons(1, _season->Events.LastRequestId(), 0, {}));
    Check(_season->Events.DungeonsOff && !ZelkW5DungeonUi::UseModern(), "14915 {1} → modern pencere kapalı");
    // Fed directly because OpenPanel would demand the modern window; the same message has to open
    // the old one now.
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, Panel, 0xFFFF, 0xFFFF);
    co_await Seconds(0.45);
    Check(Ui().OldOpen() && !Ui().ModernOpen() && Ui().Cards.size() == 10 && Ui().WindowRect()->Size() == Vec2{782, 435},
          "aynı açılış → ESKİ ZİNDANLAR (782 × 435, 10 satır)");
    co_await Shot("07_kapali");
    Ui().RequestClose();
    co_await Seconds(0.45);
}

}
