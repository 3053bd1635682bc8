#pragma once

#include "Engine/Core/Math.h"
#include "Features/Skills/ZelkSkillStates.h"

#include <functional>

namespace Zelk::Engine {
class Camera;
class SpriteRenderer;
}
namespace Zelk::Engine::Ui {
class WorldLabel;
}
namespace Zelk::Game {
class ZelkLabel;
}

namespace Zelk::Skills {

/// The row of a unit's states over its name, each with the seconds that are left. It stands on a child of the unit, which turns
/// to the camera as a whole: the badges in it are laid out only when the states change.
class ZelkStateBadges : public Engine::Component {
public:
    static constexpr size_t MostBadges = 8;
    static inline std::function<Ref<Engine::Camera>()> CameraProvider;    // unset: the main one
    static std::function<bool()> Hidden;

    bool isMonster = false;
    float height = 3.05f;    // of the name, for a unit that tells none
    float size = 0.36f;
    float Gap = 0.05f;    // between the name and the row

    /// What is the same for all rows in a frame.
    struct View {
        Engine::Quat Turn;
        double Now = 0;
        bool IsHidden = false;

        static View OfThisFrame();
    };
    void Show(const StateList& states) { Show(states, View::OfThisFrame()); }
    void Show(const StateList& states, const View& view);
    int32_t Visible() const { return int32_t(_shown); }
    float PlateTop();    // in the world

private:
    struct Badge {
        Ref<Engine::SpriteRenderer> Icon;
        Ref<Engine::Ui::WorldLabel> Text;
        int32_t StateId = -1;
        int32_t Seconds = 0;    // that its text tells; see SecondsOf
    };

    Badge MakeBadge(size_t index);
    static bool Fill(Badge& badge, const ZelkActiveState& state, double now);
    void LayOut(size_t count);
    void Place(const Engine::Quat& turn);

    std::vector<Badge> _items;
    size_t _shown = 0;
    float _lowest = 0;    // of all that the row shows, from the middle of its icons
    Ref<Game::ZelkLabel> _label;
    bool _labelSought = false;
    std::string _measured;    // the name that is so high
    float _labelHeight = 0;

    struct {    // for which the row stands as it does
        Engine::Quat Turn;
        uint32_t UnitMoves = 0;
        float Top = 0;
        bool Good = false;
    } _placed;
};

}
