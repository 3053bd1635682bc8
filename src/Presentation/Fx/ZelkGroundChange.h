#pragma once

#include "Engine/Core/Node.h"

#include <functional>
#include <vector>

namespace Zelk::Engine {
class Mesh;
}

namespace Zelk::Fx {

/// An effect that is a picture on the ground: a scorch, a seal, a wave. It follows its root and the shape of the land.
class ZelkGroundChange : public Engine::Component {
public:
    using HeightAt = std::function<float(float x, float z)>;
    static constexpr float DiffSize = 2;    // how far above or below its centre it reaches

    struct Def {
        int32_t id = 0, tex = 0;
        int32_t map = 0;          // 1: its translation lifts it
        int32_t texType = 0;      // 1: the picture is a quarter, and mirrored
        int32_t rotatable = 0;    // it turns with its root
        float u0 = 0, u1 = 1, v0 = 0, v1 = 1;
        float range = 1;    // half its width
        bool colorLoop = false, scaleLoop = false, rotLoop = false, tranLoop = false;
        std::vector<float> ct, st, rt, tt;    // times of the keys of colour, scale, rotation, translation
        std::vector<Engine::Color> cv;
        std::vector<Engine::Vec3> sv, rv, tv;
        float total = -1;    // seconds; -1: endless

        Engine::Color ColorAt(float x) const;
        Engine::Vec2 TextureScaleAt(float x) const;    // above 1 the picture is smaller
    };
    static bool IsChange(int32_t effectId) { return Get(effectId); }
    static const Def* Get(int32_t effectId);
    static int32_t Count();
    static void Reload();

    /// With 0 seconds it lasts as long as its keys, or its root. Without `heightAt` the ground is as high as the root.
    static Engine::Ref<ZelkGroundChange> Begin(const Engine::Ref<Engine::Node>& root, int32_t effectId, HeightAt heightAt,
                                               float seconds);
    static inline int32_t Started = 0;

    Engine::Color CurrentColor;
    int32_t Cells = 0;

    void LateUpdate() override;

private:
    void Rebuild(float x);

    Def _d;
    Engine::Ref<Engine::Node> _root;
    HeightAt _heightAt;
    double _start = 0, _end = -1;
    std::shared_ptr<Engine::Mesh> _mesh;
    std::vector<float> _heights;    // of the grid's corners, which up to four quads share
};

}
