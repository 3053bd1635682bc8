#pragma once

#include "Engine/Core/Application.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Box.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The interface around the world. Not built yet; others ask for its parts.
class ZelkW5Hud : public Engine::Component {
public:
    static inline Engine::Ref<ZelkW5Hud> Instance;
    static inline bool J72Eski = false;    // for comparisons: monsters that are friends have enemies' colours

    static inline std::optional<bool> LegacyWanted;    // none: the next one who asks decides
    static bool Legacy()                               // the legacy interface is wanted
    {
        if (!LegacyWanted)
            LegacyWanted =
                Engine::Application::HasArgument("-zelkLegacyHud") || Engine::Application::Environment("ZELK_LEGACY_HUD") == "1";
        return *LegacyWanted;
    }

    Engine::Ref<Engine::Ui::Box> _chat, _frame;    // lower left, upper left
    struct RadarTaskPoint {
        uint32_t TaskId = 0;
        int32_t Scene = 0;
        float X = 0, Z = 0;
        uint32_t NameId = 0;
        std::optional<std::string> Name = {};
    };
    static inline std::function<void()> FindPathButtonClick;
    std::vector<RadarTaskPoint> _radarTasks;
    int32_t TaskFlashScene = -1;

    Engine::Ref<Engine::Ui::Box> RadarRect() const { return {}; }
    const std::vector<RadarTaskPoint>& RadarTasks() const { return _radarTasks; }
    bool MarkTeamWhither(float, float) { return false; }
    bool TeamFlashOn() const { return false; }
    bool TaskFlashOn() const { return false; }
    Base::Vec2 TeamFlashAt() const { return {}; }
    Base::Vec2 TaskFlashAt() const { return {}; }

    void FitNow() {}                               // to the screen

    struct AddOn {    // what other features build on it
        enum Place { Guides, PrivateChat, Team };
        AddOn(Place, std::function<void(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)>) {}
    };
    Ref<Box> Root() const { return {}; }
    Ref<Box> ChatRect() const { return _chat; }
    Ref<Box> MenuRect() const { return {}; }
    float ActionBarTop() const { return 0; }
    Ref<Box> TrackerRect() const { return {}; }
    Ref<Box> ManaBarRect() const { return {}; }
    bool MenuRaised = false;
    bool StackTop(Vec3&, Vec3&) const { return false; }
    std::string NameText() const { return {}; }
    void Tip(const Ref<Box>&, std::function<std::string()>) {}
    void ShowTip(const Ref<Box>&, const Markup&) {}
    void HideTip() {}
};

}
