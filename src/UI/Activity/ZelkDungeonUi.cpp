/*
 * Shows the dungeons, one row a scene, and puts a team's entry question with its countdown.
 * Signals from the module mark the list dirty, open the window, show the question or record a
 * result; Redraw builds all rows anew from the table, the character's level and the entries left.
 * An entry runs from SelectScene through EnterSelected and a confirmation to PanelEnter, and its
 * outcome returns through OnEntry.
 */
#include "UI/Activity/ZelkDungeonUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <cmath>
#include <set>

namespace Zelk::UI {

using Base::Format;
using Zelk::Dungeon::FubenSceneRow;

namespace {

// The first row of a scene wins: for scenes 5, 7, 5 the third row is dropped, because insert
// reports nothing new. The stable sort keeps the table's order among equal levels.
std::vector<FubenSceneRow> OneRowAScene()    // by level
{
    std::vector<FubenSceneRow> rows;
    std::set<int32_t> scenes;
    if (const auto* const table = Zelk::Dungeon::ZelkDungeon::Table())
        std::ranges::copy_if(table->Rows, std::back_inserter(rows),
                             [&](const FubenSceneRow& row) { return scenes.insert(row.SceneId).second; });
    std::ranges::stable_sort(rows, {}, &FubenSceneRow::MinLevel);
    return rows;
}

Markup RowText(const FubenSceneRow& row, int32_t level, std::optional<int32_t> left)
{
    // A MaxLevel below 1 sets no upper limit, so a row from 20 to 0 includes level 60. Out of
    // range, the row is only greyed; it can still be selected.
    const bool inRange = level >= row.MinLevel && (row.MaxLevel < 1 || level <= row.MaxLevel);
    const std::string fee = row.Money < 1 ? "—" : ZelkUiText::T("{0:0.##} a", row.Money / 10000.0);
    // A known count shows as 2/3; otherwise the daily count stands alone, or ∞ when it is below 1.
    const std::string count = left                 ? Format("{0}/{1}", *left, row.DailyCount)
                              : row.DailyCount < 1 ? "∞"
                                                   : std::to_string(row.DailyCount);
    // The pos values must match the heading in BuildWindow, or the columns part from their titles.
    // The colour tag stays open, so it greys the whole row.
    return Markup("{0}{1}<pos=44%>{2}–{3}<pos=56%>{4}<pos=75%>{5}<pos=88%>{6}")
        .With(inRange ? Markup() : Markup("<color=#888>"), ZelkDungeonUi::DungeonName(row), row.MinLevel,
              row.MaxLevel < 1 ? "" : std::to_string(row.MaxLevel), ZelkUiText::T(ZelkDungeonUi::ModeText(row.TeamMode)), fee,
              count);
}

}

ZelkDungeonUi::ZelkDungeonUi() : _d(&Dungeon, [this](ZelkDungeon& dungeon) { return Follow(dungeon); }) {}

std::string ZelkDungeonUi::AskText() const { return _ask.Text->Text(); }

const char* ZelkDungeonUi::ModeText(int32_t mode)
{
    constexpr const char* modes[] = {"Tek", "Takım", "Betik", "Tek/Takım"};
    return mode >= 0 && mode < std::ssize(modes) ? modes[mode] : "?";
}

// An empty text counts as missing, like an id of 0, and leads to the scene's name, with a numbered
// text such as Zindan 12 handed along.
Markup ZelkDungeonUi::DungeonName(const FubenSceneRow& row)
{
    const auto name = row.NameTextId > 0 ? Game::ZelkTexts::TryGet(row.NameTextId) : std::nullopt;
    return name && !name->empty() ? Game::ZelkTexts::Format(*name)
                                  : Markup::Plain(ZelkMainHud::SceneName(row.SceneId, ZelkUiText::T("Zindan {0}", row.SceneId)));
}

const UiPart legacyDungeonPart =
    OnCanvas<ZelkDungeonUi>(300, [](ZelkGameUi& ui) { ui.Dungeon = ZelkDungeonUi::Build(ui.canvas, ui.client); });

// ---- where things stand

Ref<ZelkDungeonUi> ZelkDungeonUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkDungeonUi>("Zindanlar", canvas, client);
    window->BuildWindow();
    window->BuildAsk();
    // Comes last, when the labels of both the list and the question exist.
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkDungeonUi::BuildWindow()
{
    UsePanel("ZindanPenceresi", Middle, {0, 30}, {560, 470});
    ZelkPanelWindowKit::Label(Win, "ZİNDANLAR", 18, ZelkUiKit::OptionColor, Align::Center, 0, -10, 560, 24);
    ZelkUiKit::PlacedButton(Win, "Kapat", {.corner = {1, 1}, .offset = {-8, -8}, .size = {70, 22}, .fontSize = 14},
                            [this] { Toggle(); });
    ZelkPanelWindowKit::Label(Win, "", 12, ZelkPickList::HeadingColor, Align::Left, 23, -42, 514, 20)
        ->SetText(ZelkUiKit::Own(Markup("Zindan<pos=44%>Seviye<pos=56%>Tür<pos=75%>Ücret<pos=88%>Kalan")));
    _list = ZelkPickList::Create(Win, 64, 46, [this](int64_t scene) { SelectScene(int32_t(scene)); });
    _enter = ZelkUiKit::PlacedButton(Win, "Gir", {.corner = {1, 0}, .offset = {-14, 10}, .size = {110, 26}, .fontSize = 14},
                                     [this] { EnterSelected(); });
    ZelkPanelWindowKit::Label(Win, "Takım zindanlarına takım lideri girer; üyelere onay sorusu gider.", 11, {0.6f, 0.6f, 0.6f, 1},
                              Align::Left, 14, -444, 400, 18);
}

void ZelkDungeonUi::BuildAsk()
{
    _ask = AskPanel::Create(Box::Of(MyNode()),
                            {.Name = "ZindanOnayi",
                             .Position = {0, 140},
                             .Size = {440, 130},
                             .TextHeight = 48,
                             .Accept = {BottomCenter, {-95, 12}, {150, 30}, 14}},
                            [this](bool accept) { AnswerPending(accept); });
    _askTimer =
        ZelkUiKit::Text(ZelkW5Ui::TopStrip("Sure", _ask.Panel, 12, 12, 60, 20), "", 14, {1, 0.85f, 0.3f, 1}, Align::Center);
}

// ---- what it does

std::vector<Base::Subscription> ZelkDungeonUi::Follow(ZelkDungeon& dungeon)
{
    return AllOf(dungeon.CountsChanged.Subscribe([this] { MarkDirty(); }),
                 dungeon.CountFull.Subscribe([this](int32_t) { MarkDirty(); }),
                 dungeon.AskReceived.Subscribe([this](const AskPtr& ask) { OnAsk(ask); }),
                 dungeon.EntryResult.Subscribe([this](std::optional<uint16_t> code) { OnEntry(code); }),
                 dungeon.WindowRequested.Subscribe([this] {
                     // Toggle would close a window that is already open.
                     if (!Open())
                         Toggle();
                 }));
}

void ZelkDungeonUi::Update()
{
    const ZelkDungeon* const dungeon = _d.Now();
    ZelkLegacyWindow::Update();
    if (!AskOpen())
        return;
    // The question goes away by itself once no ask is pending or it no longer waits, and no answer
    // is sent from here. Rounding up shows 5 for 4.2 seconds, so 0 doesn't appear while time is
    // left.
    if (dungeon && dungeon->PendingAsk && dungeon->PendingAsk->Waits())
        _askTimer->SetText(ZelkUiText::T("{0} sn", std::ceil(dungeon->PendingAsk->SecondsLeft())));
    else
        _ask.Hide();
}

void ZelkDungeonUi::Toggle()
{
    // Read before ShowWin changes it, so that window and module get the same state.
    const bool open = !Open();
    ShowWin(open);
    MarkDirty();
    if (Dungeon())
        Dungeon()->PanelState(open);
}

void ZelkDungeonUi::SelectScene(int32_t scene)
{
    SelectedScene = scene;
    MarkDirty();
}

void ZelkDungeonUi::Redraw()
{
    const ZelkDungeon* const dungeon = Dungeon();
    const int32_t vip = dungeon ? Systems::ZelkSystems::Instance->Vip()->Level : 0;
    // Without combat data the level is 0, which greys every row with a MinLevel above 0.
    const int32_t level = client && client->combat ? client->combat->Level : 0;
    std::vector<ZelkPickList::Line> lines;
    RowsText.clear();
    for (const FubenSceneRow& row : OneRowAScene()) {
        const auto left = dungeon ? dungeon->RemainingToday(row.SceneId, vip) : std::nullopt;
        lines.push_back({row.SceneId, RowText(row, level, left)});
        // Repeats the rows as plain text; a scene whose count isn't known ends in a dash.
        RowsText += Format("{0}|{1}|{2}\n", row.SceneId, DungeonName(row).Shown(), left ? std::to_string(*left) : "-");
    }
    _list->Show(lines, SelectedScene);
    _enter->SetInteractable(SelectedScene >= 0);
}

void ZelkDungeonUi::EnterSelected()
{
    const FubenSceneRow* const row = Dungeon() && SelectedScene >= 0 ? ZelkDungeon::RowOfScene(SelectedScene) : nullptr;
    // An empty question stands for a missing module, selection, row or text alike, so past the
    // return below row is not null.
    const std::string question = row ? Dungeon()->EnterConfirmText(row->TableIndex) : "";
    if (question.empty())
        return;
    // The answer comes later, when selection, window or module may have changed: index and scene
    // are copied, and self and Dungeon are checked again.
    const auto enter = [self = Ref<ZelkDungeonUi>(this), index = row->TableIndex, scene = row->SceneId] {
        if (self && Dungeon())
            ZelkNotice::Tell("zindan", Dungeon()->PanelEnter(index, scene));
    };
    ZelkMsgBallUi::Ask(question, enter, "zindan", "92091:ZN.32");
}

void ZelkDungeonUi::OnAsk(const AskPtr& ask)
{
    // A skin that has set SkinAsk shows the question itself; the panel here isn't opened, and
    // Update has no countdown to run.
    if (SkinAsk)
        return SkinAsk(ask);
    const FubenSceneRow* const row = ZelkDungeon::RowOfScene(ask->Info.SceneId);
    _ask.Show(
        ZelkUiKit::Own(
            Markup("<b>{0}</b> takımı <color=#FFD84A>{1}</color> zindanına girmek istiyor. Giriş ücretini herkes kendi öder."))
            .With(ask->Info.Name, row ? DungeonName(*row) : ZelkUiKit::Own(Markup("zindan {0}")).With(ask->Info.SceneId)));
}

void ZelkDungeonUi::AnswerPending(bool accept)
{
    // An answer is sent only while an ask is pending; the panel is hidden either way, even if the
    // answer is refused.
    if (Dungeon() && Dungeon()->PendingAsk)
        ZelkNotice::Tell("zindan", Dungeon()->Answer(accept));
    _ask.Hide();
}

void ZelkDungeonUi::OnEntry(std::optional<uint16_t> code)
{
    // No code means success: the old error is cleared and the window closes through Toggle, which
    // also reports it to the module. With a code the window stays open.
    LastError = code ? ZelkDungeon::PanelErrorText(*code, -1) : "";
    if (!code && Open())
        Toggle();
}

void ZelkDungeonUi::TakeOffSkin()
{
    ZelkLegacyWindow::TakeOffSkin();
    // From here on OnAsk uses this window's own panel again.
    SkinAsk = {};
}

}
