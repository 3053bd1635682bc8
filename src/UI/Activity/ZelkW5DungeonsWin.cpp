/*
 * Drives a window that shows dungeons as a grid of cards under three tabs, with the selected one
 * in a detail panel. Refresh is the centre: it builds the list anew from the model, filters it by
 * tab, settles the selection and refills header, tabs, cards and detail, so ShowTab and Select
 * change one value and call it. BuildBody has to run before the first Refresh, which writes to the
 * boxes made there. A click on a card goes through Select to Enter, which checks the entry and
 * hands it to the owner.
 */
#include "UI/Activity/ZelkW5DungeonsWin.h"

#include "Base/Find.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

#include <cmath>

namespace Zelk::UI {

namespace Model = ZelkW5DungeonsModel;
using Talvor::ZelkTalvorEvents;
using ZelkW5Ui::TL;

namespace {

constexpr size_t Columns = 5;
constexpr int32_t TeamOnly = 1, SoloOrTeam = 3;

}

Ref<ZelkW5DungeonsWin> ZelkW5DungeonsWin::Build(const Ref<Box>& scaled, const Ref<ZelkW5DungeonUi>& owner)
{
    const Ref<ZelkW5DungeonsWin> window = BuildRoot<ZelkW5DungeonsWin>(scaled, "W5Zindan_Modern");
    window->_owner = owner;
    return window;
}

// Without a season Data stays empty. Without texts NameOf and InfoOf stay unset, which is enough
// for TotalLeftNow, as it only counts. Both functions capture nothing, so the input can outlive
// this call.
Model::Input ZelkW5DungeonsWin::InputNow(const ZelkTalvorEvents* season, int32_t level, bool withTexts)
{
    Model::Input input{.Rows = Dungeon::ZelkDungeon::EntryRows(), .Level = level};
    if (season)
        input.Data = {season->Dungeons.begin(), season->Dungeons.end()};
    if (!withTexts)
        return input;
    input.NameOf = [](const Model::FubenSceneRow& row) { return ZelkDungeonUi::DungeonName(row).Shown(); };
    input.InfoOf = [](const Model::FubenSceneRow& row) {
        const auto* const info = ZelkW5DungeonUi::InfoOf(row.TableIndex);
        return std::pair(row.FubenLevel, info ? Model::CleanDesc(ZelkW5Wording::Text(info->Story).Shown()) : "");
    };
    return input;
}

// The season's own number wins if its pass is enabled and the number is not 0. Otherwise the rules
// file decides, raised to at least 1: a 0 there gives 1.
int32_t ZelkW5DungeonsWin::PlatExtra()
{
    const auto* const season = Talvor::ZelkTalvorSeason::Get();
    if (season && season->PlatAvail == Talvor::TalvorAvail::Enabled && season->Plat && season->Plat->DungeonExtra != 0)
        return season->Plat->DungeonExtra;
    return std::max(1, Talvor::TalvorPlatRules::File().dungeonExtra);
}

int32_t ZelkW5DungeonsWin::TotalLeftNow(const ZelkTalvorEvents* season, int32_t level)
{
    return season && season->DungeonsOn() ? Model::TotalLeft(Model::Build(InputNow(season, level, false))) : -1;
}

bool ZelkW5DungeonsWin::InTeam()
{
    const auto* const team = Systems::Running<Social::ZelkTeam>();
    return TeamHook ? TeamHook() : team && team->InTeam();
}

const DgItem* ZelkW5DungeonsWin::Selected() const { return Base::FindBy(Items, &DgItem::Key, SelectedKey); }

// ---- where things stand

void ZelkW5DungeonsWin::BuildBody(const Ref<Box>& body)
{
    // Refresh makes new cards only while there are fewer cards than items, so cards left from an
    // earlier body would be taken for usable ones.
    _cards.clear();
    BuildTabs(body);
    const Ref<Box> area = TL("Kartlar", body, 0, 0, GridW - 1, BodyH);
    _grid = ZelkW5Ui::ScrollView(ZelkW5Ui::Stretch("Alan", area, 4), _scroll, 60, /*fromTop*/ true);
    ZelkW5Ui::Img(TL("SagCizgi", body, GridW - 1, 0, 1, BodyH), Thm().line);
    _empty = Tb(ZelkW5Ui::Stretch("BosYazi", area), ZelkW5DungeonsModel::T("EMPTY"), 14, Thm().txt2, Align::Center);
    BuildDetail(TL("Ayrinti", body, GridW, 0, DetW, BodyH));
    _ver = -1;
}

void ZelkW5DungeonsWin::BuildTabs(const Ref<Box>& body)
{
    const Ref<Box> row = TL("Sekmeler", body, 240, 10 - HeadH, 400, 30);    // in the header, behind the title
    _tabViews.clear();
    float x = 0;
    for (const char* key : {"TAB_ALL", "TAB_OPEN", "TAB_TEAM"}) {
        const int32_t number = int32_t(_tabViews.size());
        const Ref<Box> tab = TL(Base::Format("Sekme{0}", number), row, x, 0, 0, 30);
        _tabViews.push_back(
            {ZelkW5Ui::Img(tab, Color()), Lines(ZelkW5Ui::Stretch("Cerceve", tab), Thm().line),
             Tc(ZelkW5Ui::Stretch("Yazi", tab), ZelkW5DungeonsModel::T(key), 12.5f, Color(), 12, Align::Center, /*caps*/ true)});
        // The tab starts with no width, since only the finished label can tell how wide its text
        // is. If the first text takes 61.2, the tab gets 62 + 36 = 98 and the next one starts at
        // 102.
        tab->SetWidth(std::ceil(_tabViews.back().Text->PreferredWidth()) + 36);
        Click(tab, [this, number] { ShowTab(number); });
        x += tab->Width() + 4;
    }
}

void ZelkW5DungeonsWin::PaintTabs()
{
    for (int32_t i = 0; i < std::ssize(_tabViews); i++) {
        const TabView& view = _tabViews[i];
        const bool on = i == Tab;
        view.Fill->SetSprite(on ? Grad(ZelkW5Theme::H("#ffe39f"), Thm().gold) : nullptr);
        view.Fill->SetColor(on ? Color() : Mix({0, 0, 0, 1}, 0.3f, Mix(Thm().goldHi, 0.06f)));
        Edge(view.Edges, on ? ZelkW5Theme::H("#ffe7ad") : Thm().line);
        view.Text->SetColor(on ? ZelkW5Theme::H("#2a1406") : Thm().txt2);
        view.Text->SetUnderlay({});
    }
}

// ---- what it does

int32_t ZelkW5DungeonsWin::Version() const
{
    // Packs two values into one number for Update to compare: level 60 and dungeon version 3 give
    // 3060. The two stay apart as long as levels are below 1000.
    return _owner->CurrentLevel() + 1000 * (ZelkTalvorEvents::Get() ? ZelkTalvorEvents::Get()->DungeonsVersion : 0);
}

void ZelkW5DungeonsWin::Show()
{
    OpenWindow();
    Refresh();
    _scroll->SetVerticalPosition(1);
}

void ZelkW5DungeonsWin::OnCloseClicked()
{
    if (_owner)
        _owner->RequestClose();
}

void ZelkW5DungeonsWin::Update()
{
    ZelkW5ModernWin::Update();
    // The owner is tested first because Version and Refresh use it without a test.
    if (_owner && IsShown() && (_refresh.Due() || _ver != Version()))
        Refresh();
}

void ZelkW5DungeonsWin::Refresh()
{
    _ver = Version();
    Items = Model::Build(InputNow(ZelkTalvorEvents::Get(), _owner->CurrentLevel(), /*withTexts*/ true));
    // Counted before the tab filter below, so the header speaks of the whole list. A negative
    // count leaves that part of the header out.
    const int32_t left = Model::TotalLeft(Items);
    SetHeader(Picture("baslik_zindan"), ZelkW5DungeonsModel::T("TITLE"),
              Markup::Trusted(ZelkW5DungeonsModel::T("HEAD_LEVEL", _owner->CurrentLevel())
                              + (left < 0 ? "" : " · " + ZelkW5DungeonsModel::T("HEAD_LEFT", left))));
    std::erase_if(Items, [this](const DgItem& item) { return !Model::InTab(item, Tab); });
    PaintTabs();
    // The selection survives a refresh by its key if the tab still has that dungeon. Otherwise the
    // first open one is taken, then the first of the list, and an empty tab gives an empty key.
    if (!Selected()) {
        const auto open = std::ranges::find(Items, DgState::Open, &DgItem::State);
        SelectedKey = open != Items.end() ? open->Key : Items.empty() ? "" : Items.front().Key;
    }
    // Cards are added but not removed. Surplus ones are hidden in the loop below and serve again
    // when a longer tab is shown.
    while (_cards.size() < Items.size())
        _cards.push_back(MakeCard(_cards.size()));
    for (size_t i = 0; i < _cards.size(); i++) {
        _cards[i].rect->SetActive(i < Items.size());
        ZelkW5Ui::PlaceTL(_cards[i].rect, float(i % Columns) * (CardW + Gap), float(i / Columns) * (CardH() + Gap) + Pad);
        if (i < Items.size())
            FillCard(_cards[i], Items[i]);
    }
    // Rounds the rows up and keeps at least one: with CardH at 400, 7 items give (7 + 4) / 5 = 2
    // rows and a height of 2 * 412 + 20 = 844.
    _grid->SetHeight(float(std::max<size_t>(1, (Items.size() + Columns - 1) / Columns)) * (CardH() + Gap) + 20);
    _empty->MyNode().SetActive(Items.empty());
    ShowDetail(Selected());
}

void ZelkW5DungeonsWin::ShowTab(int32_t tab)
{
    Tab = std::clamp<int32_t>(tab, TabAll, TabTeam);
    Refresh();
}

void ZelkW5DungeonsWin::Select(const std::string& key)
{
    if (!key.empty() && std::exchange(SelectedKey, key) != key)
        Refresh();
}

void ZelkW5DungeonsWin::ClickCard(size_t index)
{
    // This is a copy because Select can run Refresh, which refills the cards.
    const DgItem item = _cards.at(index).item;
    Select(item.Key);
    Enter(item.TeamMode == SoloOrTeam ? InTeam() : item.TeamMode == TeamOnly);
}

void ZelkW5DungeonsWin::Enter(bool asTeam)
{
    const DgItem* const item = Selected();
    // Only a script opens a dungeon that is for neither one player nor a team.
    if (!item || item->State != DgState::Open || !(asTeam ? item->TeamOk() : item->SoloOk()))
        return;
    if (asTeam && !InTeam())
        return ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "zindan", ZelkW5DungeonsModel::T("NEED_TEAM"),
                                   "W5.ZINDAN.M.NEED_TEAM:J71c");
    // A dungeon for one player or a team is not entered alone while the player is in a team; such
    // a call ends here without a notice. The fee is passed on only if it is known, so that an
    // unknown fee differs from a fee of 0.
    if (_owner && (asTeam || item->TeamMode != SoloOrTeam || !InTeam()))
        _owner->ClickEnter(item->TableIndex, item->Known ? std::optional(item->Fee) : std::nullopt);
}

}
