#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <functional>
#include <vector>

namespace Zelk::Engine {
class Mesh;
class MeshRenderer;
}

namespace Zelk::Talvor {

/// The edge of the last stand's safe zone: a ribbon that stands on the ground all around it.
class ZelkLastStandWall : public Engine::Component {
public:
    using Vec2 = Base::Vec2;
    static constexpr const char* MaterialResource = "Zelk/W5/Talvor/alan_duvari";

    static Engine::Ref<ZelkLastStandWall> Create(std::function<float(float x, float z)> heightAt);    // hidden

    int32_t Segments = 128;
    float Height = 24, LowHeight = 4.5f;    // the second at the lowest quality
    float TileMeters = 14;                  // of its pattern, about
    float Sink = 2;                         // below the ground, which is not flat between two points of the ring
    std::function<float(float x, float z)> HeightAt;

    void Show(bool on);
    void Set(Vec2 c, float r);    // every frame: what has hardly moved costs nothing

    Vec2 ShownCenter{NAN, NAN};
    float ShownRadius = -1, ShownHeight = -1;
    int32_t Rebuilds = 0;
    bool HasMaterial() const;

private:
    void Resize(size_t segments);
    void SampleGround();
    void Rebuild();
    Vec2 PointAt(size_t i) const { return ShownCenter + _directions[i] * ShownRadius; }

    Engine::Ref<Engine::MeshRenderer> _renderer;
    std::shared_ptr<Engine::Mesh> _mesh;
    std::vector<Vec2> _directions;    // to the ring's points; the last is the first again
    std::vector<float> _ground;       // below each
    Vec2 _sampledCenter;
    float _sampledRadius = -1;
};

}
