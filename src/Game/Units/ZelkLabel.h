#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Text/Markup.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Zelk::Engine {
class Camera;
class Material;
class Renderer;
}
namespace Zelk::Engine::Ui {
class Font;
class WorldLabel;
}

namespace Zelk::Game {

struct MainView;

/// A name over somebody's head. It faces the camera and has the same size on the screen however far it is.
/// The look of names and the rule that hides all: ZelkLabel.cpp; how a crowd's names keep apart: ZelkLabel.Crowd.cpp.
class ZelkLabel : public Engine::Component {
public:
    static constexpr int Order = 100;    // the camera has moved

    static constexpr Engine::Color NpcGreen{134 / 255.0f, 224 / 255.0f, 78 / 255.0f};
    static constexpr Engine::Color MonsterRed{1, 106 / 255.0f, 90 / 255.0f};
    static constexpr float NamePt = 10, ItemPt = 9;

    static Engine::Ref<ZelkLabel> Create(Engine::Ref<Engine::Node> parent, float height, const Engine::Ui::Markup& text);

    Engine::Ref<Engine::Ui::WorldLabel> text;
    std::function<bool()> visibleRule;    // asked every frame, if set
    /// Where many stand, the lighter of two names that lie on each other fades, or else the farther one.
    enum class Weight { Passer, Host, Comrade, Chosen };         // the chosen never does
    std::function<Weight()> weight;                              // unset: it keeps out of that
    bool Crowded() const { return _crowded || _opacity < 1; }    // faded, or on the way
    float fontPt = NamePt;
    float screenSize = 0;    // share of the screen that an em is high; 0: as the points say
    float sizeMul = 1;

    // What all texts in the world share.
    static const std::shared_ptr<Engine::Ui::Font>& Font();
    static const std::shared_ptr<Engine::Material>& SharedOutlined();
    static void Dress(Engine::Ui::WorldLabel& text);    // in the shared font and material, outlined and in one line

    static Engine::Color MonsterNameColor(int32_t gameSide);
    static Engine::Ui::Markup NpcRich(std::string_view name, std::string_view title, bool monster);

    // Sizes
    static float EmRefPx(float pt) { return pt * 96 / 72; }
    static float EmShare(float screenPx, float pt);    // of the screen's height
    float EmPx(const Engine::Ref<Engine::Camera>& camera) const;

    /// That a finger there means. Unset for a mouse, which points at bodies alone.
    static Engine::Ref<ZelkLabel> At(const Engine::Ref<Engine::Camera>& camera, Base::Vec2 screen);

    // All of them can be hidden at once.
    static inline bool ClearScreen = false;
    static inline std::function<bool()> ScreenHidden;
    static bool ScreenHiddenNow() { return ClearScreen || (ScreenHidden && ScreenHidden()); }
    bool DrawnNow() const;

    void Enable() override;
    void LateUpdate() override;
    void Disable() override;

    bool HasGivenWay() const;    // to another name, not to a rule that hides it

private:
    float Share(float screenPx) const { return (screenSize > 0 ? screenSize : EmShare(screenPx, fontPt)) * sizeMul; }
    void AskRule();
    void ScreenHide();
    static void OnCame(Engine::Renderer& renderer);

    static std::vector<ZelkLabel*>& Seen();
    static void PartCrowd(const MainView& view);
    float Top() const;    // of all its lines
    void Fade();

    std::optional<Engine::Rect> _extent;    // in ems, with all its lines; unset after something has come below it
    bool _crowded = false;
    float _opacity = 1;
    bool _screenHidden = false;
    bool _isAllowed = false;                               // as the rule last said
    bool _joined = false;                                  // something has come below it
    std::vector<Engine::Ref<Engine::Renderer>> _forced;    // what it has switched off for that
};

}
