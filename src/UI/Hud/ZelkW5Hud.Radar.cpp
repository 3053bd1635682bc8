// What the radar's buttons and clicks do, and where its own marks stand.
#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Running.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/GoElsewhere.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Protocol/Game/Core/SceneId.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5RadarLayer.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Engine::Time::Unscaled;

namespace {

// Answers the radar's zoom, buttons, mark menu and map clicks, and places the flashes and quest
// marks on its disc. RadarPoint turns a click's offset from the middle into a place in the world,
// and RadarDisc turns places back into offsets for drawing. A flash is a place with a deadline:
// the clicks and messages write it, and the Update methods show it until the time is over. Move
// clicks and team marks share _flash, so the later replaces the earlier, while quests have
// _taskFlash.
constexpr auto Team = &Systems::Running<Social::ZelkTeam>;

constexpr ZelkW5Hud::RadarMarkRow MarkRows[] = {{"ui_HideRadarMark", 32988, 32989},
                                                {"ui_HidePlayerRadarMark", 32969, 32990},
                                                {"ui_HideMonsterRadarMark", 32970, 32991},
                                                {"ui_HideNPCRadarMark", 32971, 32992}};

bool IsAt(const ZelkW5Hud::RadarTaskPoint& point, int32_t scene, Vec2 place)
{
    // Compared as whole numbers, so differences that Base::ToInt drops don't matter. The place is
    // flat: its Y holds the world's Z.
    return point.Scene == scene && Base::ToInt(point.X) == Base::ToInt(place.X) && Base::ToInt(point.Z) == Base::ToInt(place.Y);
}

}

const std::span<const ZelkW5Hud::RadarMarkRow> ZelkW5Hud::RadarMarkRows = MarkRows;

Ref<ZelkRadarView> ZelkW5Hud::RadarView() const { return _hud ? _hud->RadarView : nullptr; }

// ---- buttons

void ZelkW5Hud::Zoom(float k)
{
    // The view stays between half and twice the base span. With a base of 100, two steps of 1.5 go
    // from 100 to 150 and then to 200, not 225. While the base isn't known to be positive, nothing
    // is zoomed.
    if (const Ref<ZelkRadarView> view = RadarView(); view && _baseSpan > 0)
        view->viewMeters = std::clamp(view->viewMeters * k, _baseSpan / 2, _baseSpan * 2);
}

Ref<Box> ZelkW5Hud::RadarButtonRect(std::string_view name) const
{
    const std::string wanted = "Dugme_" + std::string(name);
    const auto found =
        std::ranges::find_if(_radarBtns, [&](const Ref<Box>& button) { return button && button->MyNode().Name == wanted; });
    return found != _radarBtns.end() ? *found : nullptr;
}

bool ZelkW5Hud::SetRadarButtonShown(std::string_view name, bool on)
{
    const Ref<Box> button = RadarButtonRect(name);
    if (!button)
        return false;
    button->SetActive(on);
    // The number of visible buttons may have changed, so the arc is laid out again.
    LayoutRadarArc();
    return true;
}

int32_t ZelkW5Hud::RadarButtonCount() const { return int32_t(std::ranges::count_if(_radarBtns, IsOn)); }

void ZelkW5Hud::ShowRadarMarkMenu(Vec2 screen)
{
    std::vector<std::pair<std::string, std::function<void()>>> rows;
    LastRadarMenu.clear();
    for (const RadarMarkRow& row : RadarMarkRows) {
        const bool hidden = Settings::ZelkSettings::GetBool(row.Setting);
        LastRadarMenu.push_back(ZelkNoticeOut::T(hidden ? row.WhileHidden : row.WhileShown));
        // The row may be held by reference, as it lies in the static table. The flag is copied, so
        // a click sets the opposite of what the menu showed, even if the setting has changed
        // since.
        rows.push_back({LastRadarMenu.back(), [&row, hidden] { Settings::ZelkSettings::Set(row.Setting, !hidden); }});
    }
    if (ZelkW5PlayerMenuUi::Instance)
        ZelkW5PlayerMenuUi::Instance->ShowTexts(rows, screen, "radar");
}

// ---- clicks on the map

std::optional<Vec2> ZelkW5Hud::RadarPoint(float dx, float dy, float diameter) const
{
    const Ref<ZelkRadarView> view = RadarView();
    // Written as a negated "at most", so that an offset that isn't a number is refused along with
    // one outside the circle.
    if (!view || diameter <= 0 || !(Vec2{dx, dy}.Length() <= diameter / 2))
        return {};
    // The offset as a share of the diameter, times the metres in view. Around (100, 200) with a
    // diameter of 200 and 80 metres in view, a click at (50, -25) means (120, 190).
    return view->Center() + Vec2{dx, dy} / diameter * view->viewMeters;
}

bool ZelkW5Hud::RadarMoveClick(float dx, float dy, float diameter)
{
    const std::optional<Vec2> goal = RadarPoint(dx, dy, diameter);
    if (!goal || !_ui->client)
        return false;
    Game::GoElsewhere(*_ui->client, "radar");
    // If the request is refused, the reason is kept in LastRadarMove and no flash is started.
    if (std::string why; !_ui->client->RequestMoveTo({goal->X, 0, goal->Y}, why)) {
        LastRadarMove = why;
        return false;
    }
    LastRadarMove = Base::Format("→ ({0:0}, {1:0})", goal->X, goal->Y);
    _flash.At = *goal;
    _flash.Until = Unscaled() + MoveFlashSeconds;
    return true;
}

bool ZelkW5Hud::RadarAltClick(float dx, float dy, float diameter)
{
    const std::optional<Vec2> goal = RadarPoint(dx, dy, diameter);
    return goal && MarkTeamWhither(goal->X, goal->Y);
}

bool ZelkW5Hud::MarkTeamWhither(float x, float z)
{
    const int32_t wholeX = Base::ToInt(x), wholeZ = Base::ToInt(z);
    if (!Team() || !Team()->MarkWhither(Systems::OwnLink()->SceneRaw, wholeX, wholeZ))
        return false;
    TeamMarksSent++;
    // Flashes at the rounded place that was sent, not at the exact click.
    TeamFlash(float(wholeX), float(wholeZ));
    return true;
}

void ZelkW5Hud::TeamFlash(float x, float z)
{
    _flash.At = {x, z};
    _flash.Until = Unscaled() + TeamFlashSeconds;
}

void ZelkW5Hud::OnTeamWhither(int32_t scene, int32_t x, int32_t z)
{
    // Incoming marks are compared by the Phy() part of the own scene, whereas MarkTeamWhither
    // sends the raw number. Marks for other scenes are dropped.
    if (Systems::OwnLink() && scene == Protocol::Game::SceneId{Systems::OwnLink()->SceneRaw}.Phy())
        TeamFlash(float(x), float(z));
}

bool ZelkW5Hud::TeamFlashOn() const { return Unscaled() < _flash.Until; }
bool ZelkW5Hud::TeamFlashShown() const { return IsOn(_flash.Rect); }

void ZelkW5Hud::UpdateTeamFlash()
{
    // Subscribes again for another team object, or when the old subscription is over; the pointer
    // alone couldn't tell a new object at the same address.
    if (Social::ZelkTeam* const team = Team(); team && (team != _whitherTeam || _teamWhither.Over())) {
        _whitherTeam = team;
        _teamWhither = team->TeamWhither.Subscribe([this](auto scene, auto x, auto z) { OnTeamWhither(int32_t(scene), x, z); });
    }
    ShowFlash(_flash, TeamFlashOn());
}

void ZelkW5Hud::ShowFlash(const Flash& flash, bool on) const
{
    constexpr float period = 0.8f, fromRim = 5;
    if (!flash.Rect)
        return;
    flash.Rect->SetActive(on);
    const std::optional<RadarDisc> disc = on ? RadarDisc::Of(*this) : std::nullopt;
    if (!disc)
        return;
    // Runs from 0 to 1 in each period and starts again. At 2.0 seconds the remainder is 0.4 and
    // the beat 0.5, which gives a scale of 1.025 and an alpha of 0.75.
    const float beat = std::fmod(Unscaled(), period) / period;
    flash.Rect->SetPosition(disc->Within(disc->Offset(flash.At), fromRim));
    flash.Rect->SetScale(0.85f + 0.35f * beat);
    flash.Ring->SetAlpha(1 - 0.5f * beat);
}

// ---- where quests lead

void ZelkW5Hud::InsertRadarTask(uint32_t taskId, uint32_t nameId, std::span<const ScenePoint> points,
                                std::optional<std::string> name)
{
    // Inserting a task again replaces its points rather than adding to them, and an empty list
    // just removes them.
    RemoveRadarTask(taskId);
    for (const ScenePoint& point : points)
        _radarTasks.push_back({taskId, point.Scene, point.X, point.Z, nameId, name});
}

void ZelkW5Hud::RemoveRadarTask(uint32_t taskId)
{
    std::erase_if(_radarTasks, [taskId](const RadarTaskPoint& point) { return point.TaskId == taskId; });
}

void ZelkW5Hud::RemoveRadarTaskAll()
{
    _radarTasks.clear();
    // A deadline in the past ends the flash. RemoveRadarTask doesn't need this, because
    // TaskFlashOn also asks whether the point is still listed.
    _taskFlash.Until = -1;
}

void ZelkW5Hud::UpdateTaskMarks()
{
    constexpr float fromRim = 6;
    if (!_taskFlash.Rect)
        return;
    const std::optional<RadarDisc> disc = RadarDisc::Of(*this);
    const int32_t scene = _ui->client ? _ui->client->SceneId : -1;
    // The marks are a pool: the first ones are filled in order, more are added when they run out,
    // and those left over are hidden at the end.
    size_t used = 0;
    TaskMarksFar = 0;
    for (size_t i = 0; disc && i < _radarTasks.size(); i++) {
        if (_radarTasks[i].Scene != scene)
            continue;
        if (used == _taskMarks.size())
            AddTaskMark();
        // Taken only after AddTaskMark, since growing the list may move the marks.
        TaskMark& mark = _taskMarks[used++];
        const Vec2 offset = disc->Offset({_radarTasks[i].X, _radarTasks[i].Z}), shown = disc->Within(offset, fromRim);
        // Relies on Within giving back an offset inside the rim unchanged; any difference means
        // that the point lies beyond it. Such a mark shows an arrow in place of its ring and dot.
        const bool far = shown != offset;
        TaskMarksFar += far;
        mark.Point = i;
        mark.Rect->SetPosition(shown);
        mark.Ring->SetEnabled(!far);
        mark.Dot->SetActive(!far);
        mark.Arrow->SetActive(far);
        if (far)
            RadarDisc::PointOutwards(*mark.Arrow, offset);
    }
    for (size_t i = 0; i < _taskMarks.size(); i++)
        _taskMarks[i].Rect->SetActive(i < used);
    TaskMarksShown = int32_t(used);
}

std::string ZelkW5Hud::TaskMarkName(size_t i) const
{
    // The mark's index dates from the last UpdateTaskMarks. Tasks may have been removed since, so
    // it is checked against the list as well.
    if (i >= size_t(TaskMarksShown) || _taskMarks[i].Point >= _radarTasks.size())
        return {};
    const RadarTaskPoint& point = _radarTasks[_taskMarks[i].Point];
    // A name given with the task goes before the text looked up by its id.
    return point.Name ? *point.Name : Game::ZelkTexts::Format(Game::ZelkTexts::Get(point.NameId)).Shown();
}

Ref<Box> ZelkW5Hud::TaskMarkRect(size_t i) const { return i < _taskMarks.size() ? _taskMarks[i].Rect : nullptr; }

bool ZelkW5Hud::FlashRadarTaskPoint(int32_t scene, float x, float z)
{
    const int32_t before = TaskFlashes;
    // Points of several tasks may share the place, and each one counts. The comparison at the end
    // tells whether at least one matched.
    for (const RadarTaskPoint& point : _radarTasks) {
        if (!IsAt(point, scene, {x, z}))
            continue;
        _taskFlash.At = {point.X, point.Z};
        _taskFlash.Until = Unscaled() + TaskFlashSeconds;
        TaskFlashScene = scene;
        TaskFlashes++;
        if (Audio::ZelkAudio::Instance)
            Audio::ZelkAudio::Instance->PlayUi(TaskFlashSound, false);
    }
    return TaskFlashes > before;
}

bool ZelkW5Hud::TaskFlashOn() const
{
    // The flash ends early when its point is taken off the list, even if time is left.
    return Unscaled() < _taskFlash.Until
           && std::ranges::any_of(
               _radarTasks, [this](const RadarTaskPoint& point) { return IsAt(point, TaskFlashScene, _taskFlash.At); });
}

bool ZelkW5Hud::TaskFlashShown() const { return IsOn(_taskFlash.Rect); }
void ZelkW5Hud::UpdateTaskFlash() { ShowFlash(_taskFlash, TaskFlashOn()); }

}
