#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <map>
#include <optional>

namespace Zelk::Engine {
class Camera;
class Material;
class SpriteRenderer;
}
namespace Zelk::Engine::Ui {
class WorldLabel;
}
namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Economy {

struct ZelkStallPlace;

/// The board with a stall's name. It faces the camera, keeps its size on the screen, and shows only near the player.
class ZelkStallSign : public Engine::Component {
public:
    static constexpr int Order = 100;    // the camera has moved
    static constexpr float Height = 2.4f, SuperHeight = 6, VisibleRange = 24, RefScreen = 768, Ppu = 100;

    static Engine::Ref<ZelkStallSign> Create(const Engine::Ref<Engine::Node>& parent, float height,
                                             const Engine::Ref<Game::ZelkGameClient>& client);

    bool Visible = true, Own = false;

    void Set(std::string_view name, bool own);
    std::string Name() const;
    bool IsAt(const Engine::Camera& camera, Engine::Vec2 screen) const;    // with a finger's breadth around it
    bool MarkShown() const { return Visible && Own; }
    void Enable() override;
    void LateUpdate() override;
    void Disable() override;

private:
    void Show(bool visible);

    Engine::Ref<Engine::SpriteRenderer> _back, _mark;
    Engine::Ref<Engine::Ui::WorldLabel> _text;
    Engine::Ref<Game::ZelkGameClient> _client;
};

/// Puts a body on every stall place of the scene, and a sign over those that are taken.
class ZelkStallVisual : public Engine::Component {
public:
    Engine::Ref<Game::ZelkGameClient> client;
    int32_t HoxBodies = 0;

    Engine::Ref<Engine::Node> Shown(int32_t index) const { return _shown.contains(index) ? _shown.at(index).Root : nullptr; }
    Engine::Ref<Engine::Node> BodyOf(int32_t index) const { return _bodies.contains(index) ? _bodies.at(index).Root : nullptr; }
    int32_t SignAt(Engine::Vec2 screen) const;    // of which stall; -1: none
    int32_t BodyAt(Engine::Vec2 screen) const;    // the nearest; -1: none
    size_t ShownCount() const { return _shown.size(); }
    size_t BodyCount() const { return _bodies.size(); }
    std::optional<Engine::Vec2> BodyHalfSize(int32_t index) const
    {
        return _bodies.contains(index) ? _bodies.at(index).HalfSize : std::nullopt;
    }
    void Update() override;

private:
    struct Body {
        Engine::Ref<Engine::Node> Root;
        std::optional<Engine::Vec2> HalfSize;
        std::optional<Engine::Bounds> Room = {};    // in the world
    };
    struct Stand {
        Engine::Ref<Engine::Node> Root;
        Engine::Ref<ZelkStallSign> Sign;
    };

    void Clear();
    void Put(Engine::Node& node, const ZelkStallPlace& place) const;
    void AddBody(const ZelkStallPlace& place);
    void AddBoxes(const Engine::Ref<Engine::Node>& stand);
    void ShowSign(const ZelkStallPlace& place, bool own);

    std::shared_ptr<Engine::Material> _wood, _cloth;
    std::map<int32_t, Body> _bodies;
    std::map<int32_t, Stand> _shown;
    int32_t _seen = -1, _scene = -1;
    double _next = 0;
};

}
