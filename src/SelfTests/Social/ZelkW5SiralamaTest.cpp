/*
 * Drives the rank window offline: it clicks controls by path, feeds hand-made server messages, and
 * compares the texts, views and requests that result with expected strings. Steps prepares the
 * modules and then awaits the page routines in turn. They share one window, so a routine starts
 * from the page, open root and list that the one before it left. Press sets a mark in the records
 * and in the window's module calls, and Asked and the checks on _calls count from that mark. Hear
 * plays the server's side by feeding a message and redrawing before the checks read the rows.
 */
#include "SelfTests/Social/ZelkW5SiralamaTest.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/World/Nupl.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Rank::RankList;
using Rank::ZelkRank;
using UI::ZelkW5RankUi;
using namespace Protocol::Game;

namespace {

// A row whose RoleId is Me, or whose CorpsId is MyCorps, is the player's own. NotListed is the
// text id expected in the own-place label when no such row was found.
constexpr uint32_t Me = 5005, MyCorps = 7002, NotListed = 32966;
constexpr const char* MyName = "Gökçe";
// Picked with i % 10 while rows count from 1, so place 1 has profession 12, place 2 has 10, and 9
// first comes up at place 10. The class ids expected in ShowLevels depend on this order.
constexpr uint8_t Professions[] = {9, 12, 10, 13, 8, 1, 4, 2, 5, 0};
constexpr int64_t Noon = 1'741'348'800;    // of 7 March 2025; the same day nearly everywhere

// GlobalId must stay equal to the RoleId of the own rows, and Crid is the one that the property
// event in Steps addresses; changing either here alone breaks the own-place checks.
const Scenario::Entry<ZelkW5SiralamaTest> w5SiralamaTest(
    {.Switch = "-zelkW5SiralamaTest",
     .Tag = "[W5-SIRALAMA-TEST]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = {454, 763}, .Name = MyName, .Crid = 1001, .GlobalId = Me, .Detail = "çevrimdışı sıralama testi"},
     .Form = ReportForm::Lines,
     .Files = "ui_siralama_",
     .FilesNameLanguage = true,
     .Folder = "b_siralama",
     .CountsGlyphs = true});

// Calls make with 1 to count, because places in the lists start at 1; a count of zero gives an
// empty vector.
template <typename Make>
auto MakeRows(int32_t count, Make make)
{
    // The row type is taken from what make returns; the call inside decltype is never run.
    std::vector<decltype(make(1))> rows;
    for (int32_t i = 1; i <= count; i++)
        rows.push_back(make(i));
    return rows;
}

}

std::string ZelkW5SiralamaTest::Person(int32_t i)
{
    // Needs i of zero or more, as a negative remainder would index before the array. Person(7) is
    // "Barış", Person(10) is "Şule1" and Person(31) is "Çınar3", so different numbers give
    // different names.
    constexpr const char* names[] = {"Şule", "Çınar", "İpek", "Oğuz", "Ümit", "Işık", "Gülşen", "Barış", "Özge", "Yiğit"};
    return names[i % 10] + (i >= 10 ? std::to_string(i / 10) : "");
}

Routine ZelkW5SiralamaTest::Steps()
{
    co_await WaitFor([] { return bool(ZelkW5RankUi::Instance); }, 6, "W5 sıralama penceresi");
    // The routines below dereference the window, the old rank UI and both modules without testing
    // them, so the run has to end here if one is absent.
    if (!ZelkW5RankUi::Instance || !client->ui->Rank || !ZelkW5RankUi::Rank() || !ZelkW5RankUi::Repute())
        co_return Fail("sıralama penceresi ya da modülleri yok");
    const auto& legacy = *client->ui->Rank;
    Check(legacy.SkinShow && legacy.SkinOpen && legacy.SkinHitPanels && legacy.SkinRoot,
          "eski sıralama penceresinde W5 kancaları (SkinShow / SkinOpen / SkinHitPanels / SkinRoot)");
    // Presses follow each other within a few frames and many expect a request at once, so no gap
    // between queries may hold one back.
    ZelkW5RankUi::Rank()->QueryGapSeconds = 0;
    // Kept before anything replaces it: ClaimPrizes puts its own clock here.
    undo.Keep(ZelkRank::LocalNow);
    undo.Keep(ZelkW5RankUi::SceneOverride);
    // Puts the player into guild 7002 by the same kind of event that a property update would
    // bring. ShowGuilds relies on it to find the own guild among the rows.
    Inject(Net::PropUpdateEvent{.Crid = Spec.World.Crid,
                                .Props = {{.Id = Nupl::FACTION_ID, .Raw = ArchiveExtensions::Pack(MyCorps, uint32_t(9))}}});
    const auto& modules = *Systems::ZelkSystems::Modules();
    Check(modules.Link.InWorld && modules.Link.SelfInit->IdCard == Me && modules.Guild->CorpsId == MyCorps,
          "bağlantı: oyunda, kendi IDCard 5005, lonca 7002");

    // The order matters. For example, the rules read right after ClaimPrizes belong to the level
    // list still on show, and ShowWealth presses roots on the class page that ShowClasses opened.
    co_await CheckOpening();
    co_await ShowLevels();
    co_await HoverAndScroll();
    co_await ClaimPrizes();
    co_await Rules("«Kurallar» (Gelişim S.) → 65857 / 65862 / 78047 — ", {65857, 65862, 78047});
    co_await ShowDragonTiger();
    co_await ShowClasses();
    co_await ShowWealth();
    co_await ShowGuilds();

    co_await ShowRenown();
    co_await ChooseCamp();
    co_await StandInBattle();
    co_await CloseInOrder();
    co_await BeAskedForCamp();
}

Routine ZelkW5SiralamaTest::Hear(const SPackMessage& message)
{
    // The message gets a frame to be handled before Redraw, and the redrawn texts get another
    // before they are read or measured. It is held by reference across these waits, so the call
    // must be awaited in the expression that creates the message.
    Feed(message.Cmd, message.Para1, message.Para2, message.Para3, message.Data);
    co_await Frames(1);
    Window().Redraw();
    co_await Frames(1);
}

Routine ZelkW5SiralamaTest::Press(std::string path)
{
    // The marks are taken before the click, so that whatever the click sends or calls is counted.
    // Asked reads _since without testing it, so a Press has to come before the first Asked.
    _since = std::make_unique<Records>(*this);
    _calls = Window().ModuleCalls;
    co_await Hands::Click(path);
    co_await Frames(2);
}

Routine ZelkW5SiralamaTest::Rules(std::string what, std::initializer_list<uint32_t> ids)
{
    // Id 0 stands for an empty line and still takes its place in the joined text: {81804, 81805,
    // 0} gives two texts and a closing bar.
    std::vector<std::string> wanted;
    for (const uint32_t id : ids)
        wanted.push_back(id ? Tx(id) : "");
    co_await PressIn("bn_GuiZe");
    Check(Window().RuleText() == Base::Join(wanted, "|"), what + Short(Window().RuleText(), 14));
    const Engine::Rect box = Judges::ScreenRect(Window().RuleRect);
    // Only the horizontal centre is measured, with less than 2 units of tolerance for rounding.
    Check(std::abs(box.Center().X - float(width) / 2) < 2 && Window().RuleRect->Width() == 266, "kural kutusu 266×256, ortada");
    // Of the calls made in this code, the one in Steps is the one whose text begins with the
    // quoted word, so one picture of the box is taken and not one per list.
    if (what.starts_with("«Kurallar»"))
        co_await Shot("kurallar");
    const auto texts = Judges::TextsIn(*Window().RuleRect);
    Check(texts.Faults.empty(), "kural kutusu: yazılar içinde" + Judges::Named(texts.Faults));
    // The point lies 8 units in from a corner of the screen, away from the centred box, so it
    // counts as over the UI only if the box blocks what is around it.
    Check(client->ui->IsOverUi({8, float(height) - 8}), "kural kutusu modal: köşeye tık dünyaya geçmez");
    // The box has its own root and does not hang below the window's path, hence Press and not
    // PressIn. This click also moves the marks: an Asked after Rules counts from the closing of
    // the box.
    co_await Press("QX_HonorSortRuleDlg/BnCreate");
    Check(!Window().RuleShown() && Window().Open(), "«ONAYLA» → kutu kapandı");
}

void ZelkW5SiralamaTest::CheckPage(const std::string& what)
{
    // Measures the texts as they are drawn at the moment, so the list should be filled by Hear
    // first; an empty page would prove little.
    const auto texts = Judges::TextsIn(*Window().WindowRect());
    Check(texts.Faults.empty(), what + ": bütün yazılar panelin içinde, kesik / taşan yok" + Judges::Named(texts.Faults));
}

void ZelkW5SiralamaTest::CheckRow(const std::string& what, int32_t row, const std::string& wanted)
{
    // Callers count rows from 1, as the places do, while RowView counts from 0. The row is
    // compared in its shown form, cells joined by bars.
    const std::string shown = UI::Markup::Trusted(Window().RowView(row - 1)).Shown();
    Check(shown == wanted, Format("{0}{1}{2}", what, shown, shown == wanted ? "" : " (beklenen " + wanted + ")"));
}

void ZelkW5SiralamaTest::CheckView(const std::string& what, View view, const std::string& tree, const std::string& aboutHeads,
                                   const std::string& heads)
{
    // In the tree text an open root ends in + and the chosen leaf in *. With heads left out, the
    // second check demands that no column headings are shown, which is what the calls with
    // View::None rely on.
    Check(Window().CurrentView() == view && Window().TreeView() == tree, what + Window().TreeView());
    Check(Window().HeadView() == heads, aboutHeads + Window().HeadView());
}

/// The pictures that the skin has for those.
std::string ZelkW5SiralamaTest::Tabs(const std::string& pictures)
{
    // TabState reports sprite names, so the picture names are turned into those before they are
    // compared. PeSprite must know each picture, because its result is dereferenced at once.
    std::vector<std::string> names;
    for (const auto picture : Base::Split(pictures, '|'))
        names.push_back(ZelkW5RankUi::PeSprite(picture)->Name);
    return Base::Join(names, "|");
}

// ---- all players

Routine ZelkW5SiralamaTest::CheckOpening()
{
    Check(!Window().Open(), "pencere kapalı başlar");
    co_await Press("bn_bang");
    // Gives the window time to finish opening before its place and size are measured. Asked still
    // counts from the press, so the request sent on opening is not lost.
    co_await Seconds(0.6f);
    Check(Window().Open() && client->ui->Rank->Open() && !client->ui->Rank->Win->MyNode().Active(),
          "radar bn_bang → W5 sıralama penceresi açıldı, eski panel gizli");
    Check(Window().CurrentPage == Page::Sira && Asked("sıralama seviye (4703") == 1, "ilk açılış: Sıra → Gelişim S. (SR.9)");
    const Engine::Rect window = Judges::ScreenRect(Window().WindowRect());
    Check((window.Center() - Vec2{float(width), float(height)} / 2).Length() < 3 && Window().WindowRect()->Width() == 711,
          Format("ilk açılış ekran ortasında ({0:0},{1:0}), genişlik 711 ({2})", window.Center().X, window.Center().Y,
                 Window().WindowRect()->Width()));
    Check(client->ui->IsOverUi(window.Center()), "pencereye tık dünyaya geçmez (HitPanels)");
    Check(Window().TitleText() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.WIN.SIRALAMA")),
          "başlık W5.WIN.SIRALAMA = TxtRes 3498 «" + Window().TitleText() + "»");

    Check(Window().TabCaptions() == "SR_PIC_TITLE_CELEBRITY|SR_PIC_TITLE_PERSON|SR_PIC_TITLE_CORPS|SR_REPUTATION_SHENGYUPAIHANG",
          "sekme resimleri «Sıra / Sınıf / Veldran / PvP» — " + Window().TabCaptions());
    Check(Window().TabState() == Tabs("SR_tab_down|SR_tab_up|SR_tab_up|SR_tab_up"),
          "kendi sekmesi basılı — " + Window().TabState());
    // The outer bars give the first and last words the same borders as the others. "=|" then finds
    // a picture without a caption anywhere in the text, and the number of words is the number of
    // bars less one.
    const std::string words = "|" + Window().CaptionWords() + "|";
    const bool isTurkish = UI::ZelkUiText::Language() == "tr";
    Check(std::ranges::count(words, '|') > 30 && !Base::Contains(words, "=|"),
          Format("yazılı resimler W5 metin ({0})", std::ranges::count(words, '|') - 1));
    // The captions are spelled out in Turkish, so in another language only the key is looked for:
    // "|SR_H_Name=İsim|" shrinks to "|SR_H_Name=".
    for (const std::string_view word : {"SR_PIC_TITLE_CELEBRITY=Sıra", "SR_PIC_TITLE_PERSON=Sınıf", "SR_PIC_TITLE_CORPS=Veldran",
                                        "SR_REPUTATION_SHENGYUPAIHANG=PvP", "SR_H_Name=İsim", "SR_Root_CF=Kaplan & Ejderha",
                                        "SR_PIC_XX_LINGQU=ÖDÜL AL", "SR_btn_OK_UP=ONAYLA"})
        Check(
            Base::Contains(words, "|" + (isTurkish ? std::string(word) + "|" : std::string(word.substr(0, word.find('=') + 1)))),
            "sözcükler resimdeki gibi: " + std::string(word));
    CheckView("Sıra ağacı: «Gelişim S.» açık, «Kaplan & Ejderha» — ", View::Level, "SR_Root_CJ+,SR_Root_CF",
              "sütun başlık resimleri Sıra / İsim / Svy / Sınıf / Unvan — ",
              "SR_H_Index|SR_H_Name|SR_H_Level|SR_H_Pro|SR_H_Chenghao");
    // No answer has been fed yet, so this is the state between asking and hearing: no rows, and
    // the own place already reads as not listed.
    Check(Window().RowCount() == 0 && Window().MyText() == Tx(NotListed),
          "liste gelmeden: satır yok, «Sıralama» 32966 «" + Window().MyText() + "»");

    co_await Press("bn_bang");
    co_await Seconds(0.6f);
    Check(!Window().Open() && !client->ui->Rank->Open(), "radar bn_bang tekrar → kapandı (aç / kapa)");
    // Opens the window by the second way in, and leaves it open for the routines that follow.
    client->ui->Rank->Toggle();
    co_await Seconds(0.6f);
    Check(Window().Open(), "ZelkRankUi.Toggle (O tuşunun çağırdığı) → açık");
}

/// They come in disorder, and are shown by their place.
Routine ZelkW5SiralamaTest::ShowLevels()
{
    // Place 17 is the player's own row and the rest get role ids from 101 on, so exactly one row
    // matches Me.
    auto rows = MakeRows(50, [](int32_t i) {
        const bool isMe = i == 17;
        return RankLevelRow{.Index = uint8_t(i),
                            .Level = uint8_t(80 - i / 3),
                            .Pro = Professions[i % 10],
                            .RoleId = isMe ? Me : uint32_t(i + 100),
                            .Exp = 99999 - i,
                            .LevelTime = Noon,
                            .Name = isMe ? MyName : Person(i)};
    });
    // Shuffles the rows in a repeatable way. Place 13 has key 91 % 13 = 0 and is sent first, while
    // place 1 has key 7, so a window that kept the order of arrival would fail the row checks.
    std::ranges::stable_sort(rows, {}, [](const RankLevelRow& row) { return row.Index * 7 % 13; });
    co_await Hear(RankMessages::Level(7, rows));
    Check(Window().RowCount() == 50, Format("50 satır tek listede, sayfalama yok ({0})", Window().RowCount()));
    // Levels follow 80 - i / 3 in whole numbers: places 1 and 2 give 80, places 3 to 5 give 79.
    // The class ids are the texts for professions 12, 10, 13, 8 and 1.
    constexpr struct {
        int32_t Level;
        uint32_t Class;
    } first[] = {{80, 7845}, {80, 7846}, {79, 2305}, {79, 25506}, {79, 7843}};
    for (int32_t i = 1; const auto& [level, classId] : first) {
        CheckRow(i == 1 ? "satır 1: %d · ad · svy · sınıf 7845 (meslek 12) · unvan (modül: «"
                              + ZelkRank::TitleText(RankList::Level, 1) + "») — "
                        : "sıra alanına göre dizili; sınıf 7846 (10) / 2305 (13) / 25506 (8) / 7843 (1) — ",
                 i, Format("{0}|{1}|{2}|{3}|{4}", i, Person(i), level, Tx(classId), ZelkRank::TitleText(RankList::Level, i)));
        i++;
    }
    Check(Window().RowView(16).starts_with(Format("17|{0}|", MyName)) && Window().MyText() == "17",
          "kendi satırım 17 → «Sıralama» 92470 «" + Window().MyText() + "»");
    const auto isPlain = [](const auto& label) {
        return label->ShownText().empty()
               || (label->Color() == Engine::Color() && label->Style().Align == Engine::Ui::Align::Center);
    };
    bool arePlain = true;
    // Stops at the first row without a rect or a text. Rows outside the view have no rect, so this
    // covers the rows drawn from the top down, not all fifty.
    for (int32_t row = 0; Window().RowRect(row) && !Window().RowView(row).empty(); row++)
        arePlain &= std::ranges::all_of(Window().RowRect(row)->MyNode().All<Engine::Ui::Label>(), isPlain);
    Check(arePlain, "satırlar beyaz, ortalı (SR.13)");
    co_await Shot("sira");
    CheckPage("Sıra / Gelişim S.");
    CheckTitles();
}

/// The longest titles of the game have room in a row.
void ZelkW5SiralamaTest::CheckTitles()
{
    // Borrows the title cell of the first row to measure other texts in it. The list must stand at
    // its top, since RowRect(0) is empty once that row is scrolled away.
    const auto cell = Window().RowRect(0)->MyNode().FindDeep("LB_HONOR")->Find<Engine::Ui::Label>();
    std::set<std::string> titles;
    // Asks for six lists of 60 places each, ten more than the rows fed above. The set folds
    // repeated titles into one, and the empty text of places without a title is dropped after the
    // loop.
    for (const RankList list :
         {RankList::Level, RankList::Prof0, RankList::Prof1, RankList::Prof2, RankList::Prof3, RankList::Prof4})
        for (int32_t place = 1; place <= 60; place++)
            titles.insert(ZelkRank::TitleText(list, place));
    titles.erase("");
    // Just below 12, so that a size of 12 which comes out a hair smaller as a float still passes.
    constexpr float smallest = 11.99f;
    constexpr size_t mostLines = 2;
    const std::string kept = cell->Text();
    std::vector<std::string> faults;
    // A title fails if it is cut off, shrunk below the limit, broken into more than two lines, or
    // higher than the cell by more than one unit. Each test catches a case that the others can let
    // through.
    for (const std::string& title : titles) {
        cell->SetText(UI::Markup::Trusted(title));
        if (cell->CutOff() || cell->FontSizeInUse() < smallest || cell->Layout().Lines.size() > mostLines
            || cell->PreferredHeight(cell->Box().Width()) > cell->Box().Height() + 1)
            faults.push_back(title);
    }
    // Puts back the row's own title, which later checks and pictures would otherwise show wrongly.
    cell->SetText(UI::Markup::Trusted(kept));
    // Asking for more than one title keeps the check from passing when no titles were found. The
    // longest one is chosen by bytes, not letters, and serves only the message.
    Check(titles.size() > 1 && faults.empty(),
          Format("bütün TxtRes unvanları ({0}) iki satıra sığıyor; en uzun «{1}»{2}", titles.size(),
                 titles.empty() ? "" : *std::ranges::max_element(titles, {}, &std::string::size), Judges::Named(faults)));
}

Routine ZelkW5SiralamaTest::HoverAndScroll()
{
    const auto second = Window().RowRect(1);
    // Looks the picture up again at each call, so the same test serves before and after the
    // pointer moves.
    const auto IsLit = [second] { return second->MyNode().FindDeep("PIC_BK")->Find<Engine::Ui::Image>()->Enabled(); };
    Check(!IsLit() && !second->MyNode().FindBelow<Engine::Ui::Button>(), "satır tıklanmaz / seçilmez (SR.13: tık yok)");
    co_await Hands::Point(second);
    co_await Frames(2);
    Check(IsLit(), "satırın üstüne gelince PIC_BK vurgusu");

    const auto list = Window().ListScroll();
    Check(list->Content()->Height() > list->Viewport()->Height() + 20,
          Format("50 satır kaydırma çubuğuyla gezilir (içerik {0:0} > görünüm {1:0})", list->Content()->Height(),
                 list->Viewport()->Height()));
    constexpr float rowHeight = 20;
    // With rows of 20 units, 354 / 20 = 17.7; the tolerance of 0.8 accepts a view from about 338
    // to 370 units high.
    Check(std::abs(list->Viewport()->Height() / rowHeight - 17.7f) < 0.8f,
          Format("görünümde ~17 satır (LB_LIST 354 / 20 = {0:0.0})", list->Viewport()->Height() / rowHeight));
    co_await Hands::Wheel(second, -200);
    co_await Frames(3);
    // Shows that rects exist for rows near the view only: the fiftieth row has gained one and the
    // first has lost its own.
    Check(Window().RowRect(49) && !Window().RowRect(0), "tekerlek → listenin sonu");
    co_await Shot("sira_kaydir");
    // Undoes the scroll to the end, where the first rows have no rects.
    list->SetVerticalPosition(1);
}

Routine ZelkW5SiralamaTest::ClaimPrizes()
{
    const struct {
        int32_t Hour;
        bool IsSent;
    } cases[] = {{0, false}, {1, false}, {2, true}, {23, true}};
    for (const auto& [hour, isSent] : cases) {
        // The hour is captured by value because the clock outlives this turn of the loop. The last
        // case leaves 23:59 in force, so later presses for a prize are not held back by the hour.
        ZelkRank::LocalNow = [hour] { return Base::DateTime(2026, 11, 17, hour, 59); };
        co_await PressIn("bn_LingJiang");
        // The window passes the call on at any hour and the module decides. Hours 0 and 1 must
        // give the notice and no request, hours 2 and 23 one request and no notice, so the limit
        // lies between 01:59 and 02:59.
        Check(Window().ModuleCalls == _calls + 1 && Window().Calls.back() == "ClaimPrize(2)",
              "Gelişim S.'de «Ödül Al» → modülün ClaimPrize(2) bir kez (" + Window().Calls.back() + ")");
        Check(Asked("sıralama ödülü 4744 {2}") == isSent && bool(_since->ToldKey("92582:SR.40")) != isSent,
              isSent ? "saat ≥ 02 → 4744 {2} bir kez" : "00:00-01:59 → modülün 92582 kayan yazısı, istek yok");
    }
    for (const uint16_t code : {1, 2, 3}) {
        // No press happens in this loop, so _since would not move; a new record per code keeps the
        // notice of one answer from counting for the next. Codes 1 to 3 map to texts 92120 to
        // 92122.
        const Records since(*this);
        co_await Hear(RankMessages::PrizeResult(code));
        Check(since.ToldKey(Format("{0}:I.SIRALAMA.ODUL", 92119 + code)),
              Format("13203 {{{0}}} → modülün {1} «{2}» kayan yazısı", code, 92119 + code, Tx(92119u + code)));
    }
}

Routine ZelkW5SiralamaTest::ShowDragonTiger()
{
    // Row 30 would get league 0 from i % 6, so it is set to 7 to reach a league the remainder
    // cannot give. Row 1 shows 39/1 and 900 - 10 = 890, row 6 shows 34/6 and 840.
    auto rows = MakeRows(30, [](int32_t i) {
        return RankDragonTigerRow{.Index = uint8_t(i),
                                  .League = uint8_t(i == 30 ? 7 : i % 6),
                                  .Pro = Professions[i % 10],
                                  .Level = 60,
                                  .RoleId = uint32_t(i + 300),
                                  .Win = uint32_t(40 - i),
                                  .Lose = uint32_t(i),
                                  .Score = 900 - 10 * i,
                                  .Name = Person(i + 1)};
    });
    co_await PressIn("Sayfa0/Kok1");
    Check(Asked("sıralama PK listesi (4815)") == 1, "«Kaplan & Ejderha» → 4815 bir kez, kök açık — " + Window().TreeView());
    CheckView("", View::DragonTiger, "SR_Root_CJ,SR_Root_CF+", "başlıklar Sıra / İsim / Kazanç Oranı / Skor-Lig (KARAR 1) — ",
              "SR_H_Index|SR_H_Name|SR_H_WL|SR_H_Score");
    co_await Hear(RankMessages::DragonTiger(rows));
    Check(Window().RowCount() == 30, "30 satır");
    CheckRow("satır: %d · ad · «%d/%d» · «%d - lig» 92836 — ", 1, Format("1|{0}|39/1|890 - {1}", Person(2), Tx(92836)));
    CheckRow("lig 0 → 92835 «Lig Yok», 7 → «Ruvi» — ", 6, Format("6|{0}|34/6|840 - {1}", Person(7), Tx(92835)));
    CheckRow("lig 0 → 92835 «Lig Yok», 7 → «Ruvi» — ", 30, Format("30|{0}|10/30|600 - {1}", Person(31), Tx(92840)));
    Check(Window().MyText() == Tx(NotListed), "listede yokum → 32966 «" + Window().MyText() + "»");
    // Makes the tenth row the player's own and sends the list again. The own place must still read
    // as not listed, because it is worked out when a list is put on show and not when its answer
    // arrives.
    rows[9].RoleId = Me;
    rows[9].Name = MyName;
    co_await Hear(RankMessages::DragonTiger(rows));
    Check(Window().MyText() == Tx(NotListed), "cevap gelince «Sıralama» YENİDEN HESAPLANMAZ → «" + Window().MyText() + "»");
    // Leaving the list and coming back shows it anew from the data already held, so the own place
    // becomes 10 without another message.
    co_await PressIn("Sayfa0/Kok0");
    co_await PressIn("Sayfa0/Kok1");
    Check(Window().MyText() == "10", "liste yeniden gösterilince eldeki veriyle hesaplanır → «" + Window().MyText() + "»");
    co_await Shot("kaplan");
    CheckPage("Kaplan & Ejderha");
    CheckScores();
    co_await PressIn("bn_LingJiang");
    Check(Window().ModuleCalls == _calls + 1 && Window().Calls.back() == "ClaimPrize(3)",
          "Kaplan & Ejderha'da «Ödül Al» → ClaimPrize(3) (SR.41: servet türü)");
    co_await Rules("Kurallar (Kaplan & Ejderha) → 65857 / 65860 / 78047: ", {65857, 65860, 78047});
    co_await PressIn("Sekme0");
    // Both counts start at the press, so this proves that the click neither called a module nor
    // sent anything. The class and guild tabs behave differently: there a click on the tab already
    // open asks again.
    Check(Window().ModuleCalls == _calls && _since->sent.empty(), "kendi sekmesine («Sıra») tık → sessiz (SR.3)");
}

/// What is too long for its cell can be read in a tip.
void ZelkW5SiralamaTest::CheckScores()
{
    std::vector<std::string> unread;
    int32_t values = 0, tips = 0;
    // Goes through the labels of the whole window and keeps the filled score cells. A cell counts
    // as unread only if its text is more than half a unit too wide and it has no tip.
    for (const auto& score : Window().WindowRect()->MyNode().All<Engine::Ui::Label>()) {
        if (score->MyNode().Name != "LB_HONOR" || score->ShownText().empty())
            continue;
        const bool hasTip = bool(score->MyNode().Find<UI::ZelkW5TipOn>());
        values++;
        tips += hasTip;
        if (!hasTip && score->PreferredWidth() > score->Box().Width() + 0.5f)
            unread.push_back(score->ShownText());
    }
    // At least one value is required, so that an empty list cannot pass.
    Check(values > 0 && unread.empty(),
          Format("Kaplan & Ejderha puan sütunu: {0} değer, sığmayıp ipucusuz {1}{2}; ipucu bağlı {3}", values, unread.size(),
                 Judges::Named(unread, 3), tips));
}

// ---- by class

Routine ZelkW5SiralamaTest::ShowClasses()
{
    // Begins with a comma so that it can follow either root: between the two when the first is
    // open, at the end when the second is.
    const std::string leaves = ",  SR_Leaf_ZhanShi,  SR_Leaf_FaShi,  SR_Leaf_YiSheng,  SR_Leaf_HuoYu,  SR_Leaf_Vizid";
    co_await PressIn("Sekme1");
    Check(Window().TabState() == Tabs("SR_tab_up|SR_tab_down|SR_tab_up|SR_tab_up"), "Sınıf sekmesi basılı");
    CheckView("ilk açılış: kökler kapalı, liste yok (KARAR 5) — ", View::None, "SR_Root_Level,SR_Root_Money");
    Check(Window().MyText().empty(), "kendi sıra boş");
    co_await Shot("sinif_bos");
    // Pressed directly and not through Rules, which would expect the box to open.
    co_await PressIn("bn_GuiZe");
    Check(!Window().RuleShown(), "liste seçilmeden «Kurallar» → sessiz (SR.14)");
    co_await PressIn("bn_LingJiang");
    Check(Window().ModuleCalls == _calls + 1 && Window().Calls.back() == "ClaimPrize(0)",
          "seçim yokken «Ödül Al» → ClaimPrize(0) (sunucu sessiz)");
    co_await PressIn("Sayfa1/Kok0");
    CheckView("«Gelişim» → 5 yaprak «Muhafız / Gök B. / Şifacı / Kızıl B. / Dövüşçü», liste değişmez — ", View::None,
              "SR_Root_Level+" + leaves + ",SR_Root_Money");
    // Opening one root closes the other, and pressing an open root closes it. The first root is
    // opened once more at the end because the leaf pressed next belongs to it.
    co_await PressIn("Sayfa1/Kok1");
    CheckView("«Zenginlik» → «Gelişim» kapanır (tek kök açık) — ", View::None, "SR_Root_Level,SR_Root_Money+" + leaves);
    co_await PressIn("Sayfa1/Kok1");
    CheckView("açık köke tık → kapanır: ", View::None, "SR_Root_Level,SR_Root_Money");
    co_await PressIn("Sayfa1/Kok0");

    co_await PressIn("Sayfa1/Yaprak1");
    // A leaf's position is not its profession index: leaf 1 gives 1, but leaf 3 gives 4 and leaf 4
    // gives 2. The prize number adds 10 to that index for levels and 16 for wealth, hence 11 here
    // and 18 in ShowWealth.
    Check(Window().ProfIndex() == 1 && Asked("sıralama meslek 1") == 1,
          "«Gök B.» → meslek 1 listesi (4703 {10}) bir kez, yaprak vurgulu — " + Window().TreeView());
    CheckView("", View::ProfLevel, "SR_Root_Level+" + Base::Replace(leaves, "FaShi", "FaShi*") + ",SR_Root_Money",
              "başlıklar Sıra / İsim / Svy / Sınıf / Unvan: ", "SR_H_Index|SR_H_Name|SR_H_Level|SR_H_Pro|SR_H_Chenghao");
    // These rows carry no profession, so the class column has to come from the chosen leaf. That
    // is why the same rows show text 7845 here and 2305 when they are sent again for profession 4.
    const auto rows = MakeRows(30, [](int32_t i) {
        return RankProfRow{.Index = uint8_t(i),
                           .Level = uint8_t(70 - i),
                           .RoleId = i == 3 ? Me : uint32_t(i + 500),
                           .Name = i == 3 ? MyName : Person(i + 4)};
    });
    co_await Hear(RankMessages::Prof(1, 4, rows));
    CheckRow("", 1, Format("1|{0}|69|{1}|{2}", Person(5), Tx(7845), ZelkRank::TitleText(RankList::Prof1, 1)));
    Check(Window().RowCount() == 30 && Window().MyText() == "3",
          "30 satır, sınıf yaprağın adı 7845, kendi sıram 3 — " + Window().RowView(0) + " / " + Window().MyText());
    co_await Shot("sinif_gelisim");
    CheckPage("Sınıf / Gelişim / Gök B.");
    co_await PressIn("bn_LingJiang");
    Check(Window().ModuleCalls == _calls + 1 && Window().Calls.back() == "ClaimPrize(11)",
          "Gelişim / Gök B. → ClaimPrize(11) (10+i)");
    co_await Rules("Kurallar → 65857 / 65863 / 78048: ", {65857, 65863, 78048});

    co_await PressIn("Sayfa1/Yaprak3");
    Check(Window().ProfIndex() == 4 && Asked("sıralama meslek 4") == 1, "«Kızıl B.» → meslek 4");
    // Sends the first five rows again; row 2 keeps level 70 - 2 = 68 and the name Person(6), and
    // only class and title change.
    co_await Hear(RankMessages::Prof(4, 2, {rows.begin(), rows.begin() + 5}));
    CheckRow("Kızıl B. satırında 2305 — ", 2,
             Format("2|{0}|68|{1}|{2}", Person(6), Tx(2305), ZelkRank::TitleText(RankList::Prof4, 2)));
}

Routine ZelkW5SiralamaTest::ShowWealth()
{
    co_await PressIn("Sayfa1/Kok1");
    co_await PressIn("Sayfa1/Yaprak4");
    // The request is the same one that the first page's second list sends, but no answer is fed
    // here, so the checks below see headings without rows.
    Check(Window().CurrentView() == View::ProfMoney && Window().ProfIndex() == 2 && Asked("sıralama PK listesi (4815)") == 1,
          "Zenginlik / Dövüşçü → 4815 gider (KARAR 2)");
    Check(Window().RowCount() == 0 && Window().HeadView() == "SR_H_Index|SR_H_Name|SR_H_WL|SR_H_Score"
              && Window().MyText() == Tx(NotListed),
          "liste boş kalır, yalnız başlıklar, «Yoksun» — " + Window().HeadView());
    co_await Shot("sinif_zenginlik");
    co_await PressIn("bn_LingJiang");
    Check(Window().Calls.back() == "ClaimPrize(18)", "Zenginlik / Dövüşçü → ClaimPrize(18) (16+i)");
    co_await Rules("Kurallar → 65857 / 65861 / 78048: ", {65857, 65861, 78048});
    co_await PressIn("Sekme1");
    Check(Asked("sıralama PK listesi (4815)") == 1, "kendi sekmesine («Sınıf») tık → sayfa yeniden, istek gider (SR.3)");
}

// ---- guilds

Routine ZelkW5SiralamaTest::ShowGuilds()
{
    co_await PressIn("Sekme2");
    Check(Asked("lonca etkinlik sayfası 1") == 1,
          "Veldran: kökler kapalı, liste Popülarite (KARAR 6), 4685 {44, 1} bir kez — " + Window().TreeView());
    CheckView("", View::CorpsActivity, "SR_Root_HuoYue,SR_Root_ShiLi", "başlıklar Sıra / İsim / Lider / Popülarite / Kuruluş — ",
              "SR_H_Index|SR_H_CName|SR_H_Leader|SR_H_RenQi|SR_H_CTime");
    // Founder and Leader get different texts so that the check can tell which one fills the
    // column: the founder here, the leader in the power list. The own guild is row 5.
    co_await Hear(RankMessages::CorpsPage(1, 3, MakeRows(14, [](int32_t i) {
                                              return CorpsPageRow{.Index = uint16_t(i),
                                                                  .Level = 3,
                                                                  .Members = 10,
                                                                  .MaxMembers = 30,
                                                                  .CorpsId = i == 5 ? MyCorps : uint32_t(i + 800),
                                                                  .Activity = uint32_t(9000 - 11 * i),
                                                                  .CreateTime = Noon,
                                                                  .Name = "Veldran" + Person(i),
                                                                  .Founder = Format("Kurucu{0}", i),
                                                                  .Leader = Format("Lider{0}", i)};
                                          })));
    Check(Window().RowCount() == 14 && Window().MyText().empty(),
          "Veldran sayfasının «Sıralama» değeri boş kalır «" + Window().MyText() + "»");
    CheckRow("satır: %d · ad · kurucu · etkinlik · «y-M-d» sıfırsız — ", 1, "1|Veldran" + Person(1) + "|Kurucu1|8989|2025-3-7");
    // The own guild's place goes to the label of the class page, while the label of the guild page
    // itself stays empty; both halves are checked.
    Check(Window().MyTextOf(Page::Sinif) == "5",
          "lonca sırası Kişisel («Sınıf») sayfasının etiketine yazıldı «" + Window().MyTextOf(Page::Sinif) + "»");
    co_await Shot("veldran_pop");
    CheckPage("Veldran / Popülarite");
    co_await PressIn("bn_LingJiang");
    Check(Window().ModuleCalls == _calls, "Veldran «Ödül Al» → sessiz (SR.16)");
    // The last id is 0 because the guild lists have two rule texts and leave the third line empty.
    co_await Rules("Kurallar (Popülarite) → 81804 / 81805, alt satır boş: ", {81804, 81805, 0});
    co_await PressIn("Sekme2");
    Check(Asked("lonca etkinlik sayfası 1") == 1, "kendi sekmesine («Veldran») tık → istek yeniden");

    co_await PressIn("Sayfa2/Kok1");
    Check(Asked("sıralama lonca gücü") == 1, "«Güç» → 4703 {15} bir kez");
    CheckView("", View::CorpsPower, "SR_Root_HuoYue,SR_Root_ShiLi+",
              "başlıklar Sıra / İsim / Lider / Güç / Kuruluş: ", "SR_H_Index|SR_H_CName|SR_H_Leader|SR_H_Gzs|SR_H_CTime");
    // The guild ids run from 801 to 820, so the own guild 7002 is missing on purpose and the class
    // page's label must change from 5 to not listed. Row 2 has 50000 - 1998 = 48002 and a date two
    // days after 7 March.
    co_await Hear(RankMessages::CorpsPower(2, MakeRows(20, [](int32_t i) {
                                               return RankCorpsRow{.Index = uint8_t(i),
                                                                   .Level = 4,
                                                                   .CorpsId = uint32_t(i + 800),
                                                                   .Score = 50000 - 999 * i,
                                                                   .CreateTime = Noon + 86400 * i,
                                                                   .Name = "Güçlü" + Person(i),
                                                                   .Leader = Format("Önder{0}", i)};
                                           })));
    CheckRow("güç satırı: lider adı, güç, kuruluş — ", 2, "2|Güçlü" + Person(2) + "|Önder2|48002|2025-3-9");
    Check(Window().RowCount() == 20 && Window().MyText().empty() && Window().MyTextOf(Page::Sinif) == Tx(NotListed),
          "loncam güç listesinde yok → 32966 Kişisel etikette, Veldran etiketi boş");
    co_await Shot("veldran_guc");
    CheckPage("Veldran / Güç");
    co_await Rules("Kurallar (Güç) → 81806 / 81807: ", {81806, 81807, 0});
}

}
