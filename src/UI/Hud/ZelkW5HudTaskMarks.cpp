/*
 * Holds the points quests lead to and draws those of the current scene on the radar. Points are
 * inserted and removed by task; UpdateTaskMarks then lays a reused set of marks over them, as a
 * ringed dot inside the disc or an arrow at its rim. A point can also be flashed for a short time,
 * which lasts only as long as the point itself is still listed. Build has to come first, since the
 * marks and the flash are placed in its mask.
 */
#include "UI/Hud/ZelkW5HudTaskMarks.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5RadarLayer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

// Compares whole numbers, so small differences in the fractions still match. The Y of `place` is
// the Z of the scene.
static bool IsAt(const ZelkW5HudTaskMarks::RadarTaskPoint& point, int32_t scene, Vec2 place)
{
    return point.Scene == scene && Base::ToInt(point.X) == Base::ToInt(place.X) && Base::ToInt(point.Z) == Base::ToInt(place.Y);
}

void ZelkW5HudTaskMarks::Build(const Ref<Box>& mask)
{
    _mask = mask;
    _taskFlash = RadarFlash::Make("GorevHedefi", mask);
}

void ZelkW5HudTaskMarks::InsertRadarTask(uint32_t taskId, uint32_t nameId, std::span<const ScenePoint> points,
                                         std::optional<std::string> name)
{
    // Inserting replaces the task's earlier points, so an empty span simply removes it.
    RemoveRadarTask(taskId);
    for (const ScenePoint& point : points)
        _radarTasks.push_back({taskId, point.Scene, point.X, point.Z, nameId, name});
}

void ZelkW5HudTaskMarks::RemoveRadarTask(uint32_t taskId)
{
    std::erase_if(_radarTasks, [taskId](const RadarTaskPoint& point) { return point.TaskId == taskId; });
}

void ZelkW5HudTaskMarks::RemoveRadarTaskAll()
{
    _radarTasks.clear();
    _taskFlash.Until = -1;
}

// Marks are not removed again, so the index caught by the tooltip stays valid; the name is looked
// up when the tip asks for it.
void ZelkW5HudTaskMarks::AddTaskMark()
{
    const size_t index = _taskMarks.size();
    TaskMark mark;
    mark.Rect = Square(Base::Format("GorevNoktasi{0}", index), _mask, 12);
    mark.Ring = Hoop(mark.Rect, 55, Th().goldHi);
    mark.Ring->PointerTarget = true;
    mark.Dot = BoxOf(Disc(Inset("Ic", mark.Rect, 3), Th().cinnabar));
    mark.Arrow = Square("Ok", mark.Rect, 12);
    Caption(Stretch("Glif", mark.Arrow), "▲", {.size = 12, .color = Th().goldHi, .bold = true, .align = Align::Midline});
    HudTips::Tip(mark.Rect, [this, index] { return TaskMarkName(index); });
    _taskMarks.push_back(mark);
    // A new mark would otherwise lie over the flash.
    _taskFlash.Rect->MyNode().SetLastSibling();
}

void ZelkW5HudTaskMarks::UpdateTaskMarks()
{
    constexpr float fromRim = 6;
    if (!_mask)
        return;
    const std::optional<RadarDisc> disc = RadarDisc::Of();
    const int32_t scene = _ui->client ? _ui->client->SceneId : -1;
    size_t used = 0;
    TaskMarksFar = 0;
    // Without a disc no mark is used, and the loop further down hides them all.
    for (size_t i = 0; disc && i < _radarTasks.size(); i++) {
        if (_radarTasks[i].Scene != scene)
            continue;
        if (used == _taskMarks.size())
            AddTaskMark();
        // Taken only after AddTaskMark, which may move the vector's elements.
        TaskMark& mark = _taskMarks[used++];
        const Vec2 offset = disc->Offset({_radarTasks[i].X, _radarTasks[i].Z}), shown = disc->Within(offset, fromRim);
        // Within returns the offset unchanged for a point that fits; one it had to pull in to the
        // rim becomes an arrow.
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
    // With three marks and one point in this scene, the first stays on and the other two are
    // hidden for later use.
    for (size_t i = 0; i < _taskMarks.size(); i++)
        _taskMarks[i].Rect->SetActive(i < used);
    TaskMarksShown = int32_t(used);
}

std::string ZelkW5HudTaskMarks::TaskMarkName(size_t i) const
{
    // The tasks may have shrunk since the last update, so the remembered index is checked again.
    if (i >= size_t(TaskMarksShown) || _taskMarks[i].Point >= _radarTasks.size())
        return {};
    const RadarTaskPoint& point = _radarTasks[_taskMarks[i].Point];
    return point.Name ? *point.Name : Game::ZelkTexts::Format(Game::ZelkTexts::Get(point.NameId)).Shown();
}

Ref<Box> ZelkW5HudTaskMarks::TaskMarkRect(size_t i) const { return i < _taskMarks.size() ? _taskMarks[i].Rect : nullptr; }

// Returns whether a listed point lies there, told by the counter having grown. Nothing flashes for
// a place without one.
bool ZelkW5HudTaskMarks::FlashRadarTaskPoint(int32_t scene, float x, float z)
{
    const int32_t before = TaskFlashes;
    for (const RadarTaskPoint& point : _radarTasks) {
        if (!IsAt(point, scene, {x, z}))
            continue;
        _taskFlash.At = {point.X, point.Z};
        // Unscaled time, so that a slowed or paused game does not stretch the flash.
        _taskFlash.Until = Engine::Time::Unscaled() + TaskFlashSeconds;
        TaskFlashScene = scene;
        TaskFlashes++;
        if (Audio::ZelkAudio::Instance)
            Audio::ZelkAudio::Instance->PlayUi(TaskFlashSound, false);
    }
    return TaskFlashes > before;
}

bool ZelkW5HudTaskMarks::TaskFlashOn() const
{
    // Looks the point up each time instead of ending the flash on removal; a task inserted again
    // with the same point therefore keeps flashing.
    return _taskFlash.On() && std::ranges::any_of(_radarTasks, [this](const RadarTaskPoint& point) {
               return IsAt(point, TaskFlashScene, _taskFlash.At);
           });
}

bool ZelkW5HudTaskMarks::TaskFlashShown() const { return IsOn(_taskFlash.Rect); }
void ZelkW5HudTaskMarks::UpdateTaskFlash() { _taskFlash.Show(TaskFlashOn()); }

}
