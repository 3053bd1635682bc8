#pragma once

#include "Engine/Core/Component.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/Travel/ZelkMountCatalog.h"

namespace Zelk::Engine {
class Renderer;
class SkinnedMeshRenderer;
}

namespace Zelk::Items {
class ZelkEquipVisual;
}

namespace Zelk::Game {

class ZelkAvatar;

/// Shows a mount with a figure of its rider in the place of the character that it stands on.
class ZelkRideVisual : public Engine::Component {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Node = Engine::Node;
    using Figure = ZelkMountCatalog::Figure;

    static constexpr int KosHash = Engine::NameHash("Kos"), BinHash = Engine::NameHash("Bin");

    // Set by who adds it.
    Ref<ZelkAvatar> avatar;
    int32_t riderActor = -1;    // whose height the name has; -1: its own, lifted
    int32_t whip = 0;
    float labelLift = 0.9f;
    float MountAnimSeconds = 0.35f;    // in which a rider without a clip for it slides on
    bool flying = false;
    Engine::Quat flyTilt;

    bool Build(const Figure* h, const Figure* r, bool animateMount);    // false: there is no horse
    void Clear();
    void ApplyHorseSkin(const std::optional<ZelkK7Logic::PartSet>& parts);    // only these are shown

    // What was built.
    Ref<Node> horse, rider, saddle, riderPelvis;
    Ref<Engine::Animator> horseAnim, riderAnim;
    std::string horseFigure, riderFigure;
    Ref<Items::ZelkEquipVisual> RiderEquip;
    std::vector<std::string> HorseSkinMissing;
    int32_t HorseSkinShown = -1;
    std::optional<std::string> MountClip;
    int32_t MountsAnimated = 0, RideFxPlayed = 0;

    bool Mounted() const { return bool(horse); }
    bool MountPlaying() const;
    Engine::Vec3 ExpectedOffset() const;    // of the rider, in this frame of the horse's clip
    float SeatError() const;                // -1 without both
    float PelvisAboveSpine() const;         // not a number without both

    static Ref<Engine::Animator> Prepare(const Ref<Node>& model, const std::shared_ptr<Engine::AnimationController>& controller);
    static Ref<Node> FindBone(const Ref<Node>& root, std::string_view name);
    static bool Under(const Node& node, const Ref<Node>& root) { return root && node.IsBelow(*root); }
    static std::string PartOf(const Engine::SkinnedMeshRenderer& renderer);
    static void Kill(const Ref<Node>& model);

    void LateUpdate() override;
    void Destroyed() override { Clear(); }

private:
    void BuildRider(const Figure& r);
    void LiftName();
    void PlayMounting();
    void HideAvatar();
    void Seat(bool moving, bool riderMoving);
    const char* StanceSlot(bool moving) const;
    void RideFx(bool moving);

    Engine::Quat _horseRot0;
    bool _horseFlapsInFlight = false, _riderRunsInFlight = false;
    std::vector<Ref<Engine::Renderer>> _hidden;
    Ref<Node> _label;
    float _labelY0 = 0;
    std::optional<double> _slidesSince, _mountUntil;
    double _nextHide = 0;
    std::string_view _fxSlot;    // whose effects were played last,
    int32_t _fxLoop = 0;         // and in which loop
};

}
