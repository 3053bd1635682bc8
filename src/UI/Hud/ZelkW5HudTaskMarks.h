/*
 * Declares the radar piece for quest targets: a list of points by task, the marks that show them
 * and one flash. After Build, UpdateTaskMarks and UpdateTaskFlash have to be called again and
 * again, as changes to the list reach the radar only through them.
 */
#pragma once

#include "UI/Hud/HudPiece.h"
#include "UI/Hud/RadarFlash.h"

#include <optional>
#include <span>
#include <string>

namespace Zelk::UI {

/// Where quests lead, on the radar.
class ZelkW5HudTaskMarks : public HudPiece {
public:
    static inline Ref<ZelkW5HudTaskMarks> Instance;
    static constexpr float TaskFlashSeconds = 2;
    static constexpr int32_t TaskFlashSound = 740;

    struct ScenePoint {
        int32_t Scene = 0;
        float X = 0, Z = 0;
        bool operator==(const ScenePoint&) const = default;
    };
    // One place of a task; a task with several places has several of these, all with the same
    // TaskId.
    struct RadarTaskPoint {
        uint32_t TaskId = 0;
        int32_t Scene = 0;
        float X = 0, Z = 0;
        uint32_t NameId = 0;    // for one without a name
        std::optional<std::string> Name;
    };

    void Build(const Ref<Box>& mask);
    void UpdateTaskMarks();
    void UpdateTaskFlash();

    void InsertRadarTask(uint32_t taskId, uint32_t nameId, std::span<const ScenePoint> points, std::optional<std::string> name);
    void RemoveRadarTask(uint32_t taskId);
    void RemoveRadarTaskAll();
    const std::vector<RadarTaskPoint>& RadarTasks() const { return _radarTasks; }

    bool FlashRadarTaskPoint(int32_t scene, float x, float z);
    bool TaskFlashOn() const;
    Vec2 TaskFlashAt() const { return _taskFlash.At; }
    // Belongs to TaskFlashAt: both are set together by FlashRadarTaskPoint.
    int32_t TaskFlashScene = -1;

    // For tests.
    bool TaskFlashShown() const;
    int32_t TaskFlashes = 0, TaskMarksShown = 0, TaskMarksFar = 0;
    std::string TaskMarkName(size_t i) const;
    Ref<Box> TaskMarkRect(size_t i) const;

private:
    struct TaskMark {
        Ref<Box> Rect, Dot, Arrow;
        Ref<Image> Ring;
        // The initial value fails the range check in TaskMarkName, so an unused mark has no name.
        size_t Point = SIZE_MAX;    // among the radar's tasks
    };
    void AddTaskMark();

    Ref<Box> _mask;
    RadarFlash _taskFlash;
    std::vector<RadarTaskPoint> _radarTasks;
    // Grows to the largest number needed at once; only the first TaskMarksShown are in use.
    std::vector<TaskMark> _taskMarks;
};

}
