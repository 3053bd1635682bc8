/*
 * Drives the activity window through its life: opening, tabs, selection, the info panel and the
 * walk to an activity's NPC. Show and ShowTab rebuild Rows from Today, and Select then fills the
 * stars and awards for one of them; Update keeps the clock and the list current while the window
 * is open. A rebuild replaces every row, so the highlight has to be put back after it. The legacy
 * activity UI stays behind the window and hands its selections to OpenAndSelect.
 */
#include "UI/Activity/ZelkW5ActivityUi.h"

#include "Base/DateTime.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityTipUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

namespace {

const UiPart activityPart = OnOwnRoot<ZelkW5ActivityUi>("W5Etkinlik");

constexpr uint32_t OtherSceneText = 11546;

}

// A window in its closing effect already counts as closed, so Show(true) during that effect opens
// it again and a second Show(false) doesn't restart it.
bool ZelkW5ActivityUi::Open() const { return WindowRect->MyNode().ActiveSelf() && !ZelkW5UiFx::IsClosing(WindowRect); }
bool ZelkW5ActivityUi::InfoOpen() const { return InfoRect->MyNode().ActiveSelf(); }
bool ZelkW5ActivityUi::TrackOn() { return ZelkW5HudTracker::ActivityTrackOn; }
Ref<Button> ZelkW5ActivityUi::TabButton(int32_t i) const
{
    return WindowRect->MyNode().FindDeep(Base::Format("tab{0}", i))->Find<Button>();
}
std::string ZelkW5ActivityUi::ClockText() const { return _clock->Text(); }
std::string ZelkW5ActivityUi::InfoTitle() const { return ZelkW5Pieces::ReadIfShown(_infoTitle); }
std::string ZelkW5ActivityUi::InfoText(size_t i) const { return i < _infoLabel.size() ? _infoLabel[i]->Text() : ""; }
size_t ZelkW5ActivityUi::ExpStarsShown() const { return _starRow[0]->MyNode().ChildCount(); }
size_t ZelkW5ActivityUi::MoneyStarsShown() const { return _starRow[1]->MyNode().ChildCount(); }

std::vector<Ref<Box>> ZelkW5ActivityUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    if (Open())
        panels.push_back(WindowRect);
    if (InfoOpen())
        panels.push_back(InfoRect);
    if (const auto tips = ZelkW5ActivityTipUi::Instance)
        std::ranges::copy(tips->HitRects(), std::back_inserter(panels));
    return panels;
}

// Build uses Ui->Activity without a null check, so the feature has to wait for it.
bool ZelkW5ActivityUi::Ready(const ZelkGameUi& ui) { return bool(ui.Activity); }

void ZelkW5ActivityUi::Build()
{
    BuildWindow();
    BuildInfo();
    DressAndMeasure();
    const Ref<ZelkActivityUi> legacy = Ui->Activity;
    legacy->Wear(*this, &WindowRect->MyNode());
    legacy->SkinSelect = [this](int32_t id) { OpenAndSelect(id); };
    ZelkW5EscOrder::ActWin.Set(*this);
    Base::Log::Info("[W5-ETKINLIK] kuruldu");
}

void ZelkW5ActivityUi::Update()
{
    if (!Ui || !Open())
        return Engine::Rest();
    if (_second.Due())
        _clock->SetText(Clock(Now()));
    if (_refresh.Due())
        Refresh60();
}

void ZelkW5ActivityUi::Show(bool on)
{
    if (!on) {
        if (Open())
            ZelkW5UiFx::Close(WindowRect);
        return InfoRect->SetActive(false);
    }
    // An open window keeps its OpenedAt and skips the opening effect, but still comes to the front
    // and goes back to the first tab.
    if (!Open()) {
        OpenedAt = Engine::Time::Unscaled();
        ZelkW5UiFx::Open(WindowRect);
    }
    ZelkW5Front::ToTop(&WindowRect->MyNode());
    _track.Show(TrackOn());
    // Forced, because Tab may already be 0 with the rows of an earlier opening, and those would
    // otherwise stay.
    ShowTab(0, /*force*/ true);
    _refresh.Mark();
    _refresh.Due();    // the minute begins now: a refresh at once would undo OpenAndSelect
}

bool ZelkW5ActivityUi::PressEsc()
{
    if (!Open())
        return false;
    Show(false);
    return true;
}

void ZelkW5ActivityUi::ToggleTracking() { _track.Show(ZelkW5HudTracker::ActivityTrackOn = !TrackOn()); }

// ---- the list

void ZelkW5ActivityUi::BuildRows()
{
    _listContent->MyNode().ClearChildren();
    Rows.clear();
    const DateTime now = Now();
    // Rows.size() is read before the new row goes in, so with a step of 33 the rows lie at 0, 33
    // and 66, and three of them make a height of 99.
    for (const Row& row : Today(Tab, now))
        Rows.push_back(BuildRow(row, M::RowStep() * float(Rows.size()), now));
    _listContent->SetHeight(M::RowStep() * float(Rows.size()));
    Base::Log::Info("[W5-ETKINLIK] sekme {0}: {1} satır", Tab, Rows.size());
}

// The pointer leads into Rows and dies with the next BuildRows; null means that the current tab
// doesn't list the id.
const ZelkW5ActivityUi::Row* ZelkW5ActivityUi::Listed(int32_t id) const
{
    const auto view = std::ranges::find(Rows, id, [](const RowView& each) { return each.row.Id(); });
    return view == Rows.end() ? nullptr : &view->row;
}

// Moves the highlight only; stars and awards are Select's work. An id that no row has clears it.
void ZelkW5ActivityUi::Mark(int32_t id)
{
    SelectedId = id;
    for (const RowView& view : Rows)
        view.select->SetEnabled(view.row.Id() == id);
}

void ZelkW5ActivityUi::ShowTab(int32_t tab, bool force)
{
    // With an empty list, choosing the same tab again does try once more.
    if (tab == Tab && !force && !Rows.empty())
        return;
    Tab = tab;
    _tabBar->Select(tab, /*notify*/ false);
    BuildRows();
    Mark(-1);
    if (!Rows.empty())
        Select(Rows.front().row);
    _listScroll->SetVerticalPosition(1);
}

void ZelkW5ActivityUi::Refresh60()
{
    BuildRows();
    // Mark is enough for a row that is still listed, as its stars and awards are already on show.
    // If it has gone, the first row takes over.
    if (Listed(SelectedId))
        Mark(SelectedId);
    else if (!Rows.empty())
        Select(Rows.front().row);
}

void ZelkW5ActivityUi::OpenAndSelect(int32_t id)
{
    Show(true);
    // Show has just selected the first row, which would pass for the requested one if the id isn't
    // listed. With nothing marked, the next Refresh60 picks the first row again.
    Mark(-1);
    SelectId(id);
}

void ZelkW5ActivityUi::SelectId(int32_t id)
{
    if (const Row* const row = Listed(id))
        Select(*row);
}

// The row may be an element of Rows itself, so nothing called from here may rebuild the list.
void ZelkW5ActivityUi::Select(const Row& row)
{
    Mark(row.Id());
    Stars(_starRow[0], row.X.ExpStar);
    Stars(_starRow[1], row.X.MoneyStar);
    _awards.Show(row.X.Awards);
}

void ZelkW5ActivityUi::ShowInfo(const Row& row)
{
    InfoId = row.Id();
    _infoTitle->SetText(ZelkW5Wording::Text(row.R.NameTextId));
    Stars(_infoStars[0], row.X.ExpStar);
    Stars(_infoStars[1], row.X.MoneyStar);
    Markup awards;
    // Ids without an award or a name are skipped, and a comma is written only after a first name:
    // with the second of three unknown, the result is "A,C".
    for (const int32_t id : row.X.Awards)
        if (const Markup name = AwardOf(id) ? ZelkW5Wording::Text(AwardOf(id)->Text) : Markup(); !name.Empty())
            awards += Markup::Plain(awards.Empty() ? "" : ",") + name;
    const std::string description =
        ZelkW5ActivityServerTimes::Desc(Activity::ZelkActivity::Table(), row.R, ZelkW5Wording::Raw(row.R.DescTextId));
    // The order is that of _infoLabel, one text for each of its six labels. The description must
    // stay last, because back() is measured below for the scroll height.
    const Markup texts[] = {awards,
                            ZelkW5Wording::Text(row.X.Scene),
                            ZelkW5Wording::Text(row.X.Type),
                            Days(row.R.DayMask),
                            ZelkW5Wording::Text(row.X.OpenLine),
                            Game::ZelkTexts::Format(description)};
    for (size_t i = 0; i < _infoLabel.size(); i++)
        _infoLabel[i]->SetText(texts[i]);
    _descContent->SetHeight(std::ceil(_infoLabel.back()->PreferredHeight(200)) + 2);
    InfoRect->SetActive(true);
    InfoRect->MyNode().SetLastSibling();
}

// ---- the way there

Markup ZelkW5ActivityUi::NpcTip(const Row& row)
{
    const auto link = LinkOf(row.R);
    return link ? Quests::ZelkQuestText::PosTip(ZelkMainHud::SceneName(link->Scene, ""), std::to_string(link->X),
                                                std::to_string(link->Z))
                : Markup();
}

void ZelkW5ActivityUi::ClickNpc(const Row& row)
{
    const auto link = LinkOf(row.R);
    if (!link)
        return;
    const auto [scene, x, z] = *link;
    // Walking works within the current scene only. For another one the player gets a warning with
    // its name, and if it has no name nothing happens.
    if (scene != Ui->client->SceneId) {
        if (const std::string name = ZelkMainHud::SceneName(scene, ""); !name.empty())
            ZelkNoticeOut::Show(ZelkNotice::Kind::Warning, "etkinlik",
                                LastWarning = Base::Replace(ZelkW5Wording::Raw(OtherSceneText), "%s", name), "11546:ET.51");
        return;
    }
    if (const auto& marks = ZelkW5HudTaskMarks::Instance)
        marks->FlashRadarTaskPoint(scene, float(x), float(z));
    // A hook that is set replaces the auto path entirely; the flash on the radar doesn't depend on
    // it.
    if (WalkHook)
        WalkHook(scene, x, z);
    else if (auto* const path = Systems::Running<World::ZelkAutoPath>())
        ZelkNotice::Tell("etkinlik", path->GoToPos(scene, float(x), float(z), ZelkW5Wording::Text(row.R.NameTextId).Shown()));
}

}
