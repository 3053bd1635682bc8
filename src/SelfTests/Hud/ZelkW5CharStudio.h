#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Engine {
struct AnimationClip;
class Camera;
class Renderer;
class RenderTexture;
}
namespace Zelk::Game {
class ZelkClassCatalog;
}
namespace Zelk::Fx {
class ZelkCombatFx;
}

namespace Zelk::SelfTests {

/// Pictures of the professions with a clear ground, for those who show the game: each character as a whole and its head, a list of
/// its movements, and those movements that "-zelkW5Clips" names, frame by frame.
///
///     -zelkW5Clips 9:bekleme=ZhanDouHuXi@2,9:saldiri=GongJi_001+GongJi_002
class ZelkW5CharStudio final : public Scenario {
    static constexpr int32_t FramesPerSecond = 30;

    using Node = Engine::Node;
    using Vec3 = Engine::Vec3;
    using Picture = Engine::Picture;
    using ClipPtr = std::shared_ptr<Engine::AnimationClip>;

    struct Job {
        std::string Name;
        std::vector<ClipPtr> Clips;    // one behind the other
        bool Loops = false;
        int32_t Frames = 1;
    };
    struct BoneState {
        Vec3 Position;
        Engine::Quat Rotation;
        Vec3 Scale;
        bool IsOn = true;
    };
    using Pose = std::vector<BoneState>;

    static std::vector<float> ValuesFor(std::string_view argument, int32_t profession);

    Routine Steps() override;
    void BuildStage();
    Routine Portray(int32_t profession);
    void ListClips(int32_t profession) const;
    std::vector<Job> JobsOf(int32_t profession);
    ClipPtr FindClip(std::string_view name) const;
    Routine Film(int32_t profession, Job job);
    int32_t GraphOf(int32_t profession, const std::string& clip) const;

    // The model's parts: ZelkW5CharStudio.Model.cpp
    static bool IsWing(std::string_view name);
    void FixMaterials(const std::string& mode) const;
    void ShowPartsOfRest() const;
    std::string Materials() const;
    void Describe();

    // Posing and framing: ZelkW5CharStudio.Posing.cpp
    Pose Capture() const;
    void Put(const Pose& from, const Pose& to, float share) const;
    void PoseAt(const Job& job, int32_t frame) const;
    void Face() const;    // its hips stay where they rest, and look at the viewer
    float Yaw() const;
    float FeetY() const;
    Engine::Ref<Node> Bone(std::string_view ending) const;    // the first whose name ends so; unset: none
    void Place(float centre, float feet, float below, float height) const;
    std::string FrameStill() const;    // and what it found
    Routine FrameJobs(int32_t profession, std::vector<Job> jobs);

    // Pictures: ZelkW5CharStudio.Pictures.cpp
    void Save(const std::string& file, bool withEffects = false, float fade = 1);
    Picture Shot(uint32_t layers) const;
    static void Feather(Picture& picture);
    static void Blend(Picture& both, const Picture& body, float fade, int32_t& lit);

    Engine::Ref<Engine::Camera> _camera;
    Engine::Ref<Fx::ZelkCombatFx> _effects;
    Engine::Ref<Node> _rig, _model;
    std::vector<Engine::Ref<Node>> _bones;    // without the model's own node
    std::vector<ClipPtr> _clips;
    Pose _rest;
    std::vector<std::pair<Engine::Ref<Engine::Renderer>, bool>> _parts;    // and whether each is seen at rest
    Engine::Vec2 _hips;
    float _yaw = 0;
    int32_t _lit = 0;    // pixels beside the body that shine, in the last picture
};

}
