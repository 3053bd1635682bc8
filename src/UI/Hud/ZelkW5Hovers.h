#pragma once

#include <optional>
#include <string>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Features/Travel/ZelkGates.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

// They watch the pointer over the world, and ask for the cursor that tells what a click would do there.
namespace Zelk::UI {

/// Over a gate: where it leads stands beside the pointer.
class ZelkW5GateHover : public Engine::Component {
public:
    static constexpr float NameDx = 30;    // pixels

    static inline Ref<ZelkW5GateHover> Instance;
    static inline std::optional<Vec2> PointerOverride;    // for tests
    static void Boot();

    std::optional<World::ZelkGate> Hovered;
    bool OnJump = false;    // also on a jump block that no gate claims
    std::string ShownName() const;
    Ref<Box> Label() const;
    void Hide();

    void LateUpdate() override;
    void Disable() override { Hide(); }

private:
    void Pick(const ZelkGameClient& client, const World::ZelkGates::List& gates, Vec2 pointer);
    void ShowName(const ZelkGameClient& client, Vec2 pointer);

    Ref<UI::Label> _label;
    std::optional<uint32_t> _named;    // the text that it holds

    // The last pick, and what it depended on.
    Vec2 _pointer{-1, -1};
    Vec3 _eye;
    std::optional<int32_t> _scene;
    std::optional<World::ZelkGate> _gate;
    bool _jump = false;
};

/// Over a monster or a player that the normal attack would be let loose on.
class ZelkW5AttackHover : public Engine::Component {
public:
    static constexpr float Recheck = 0.15f;    // seconds, while the pointer stands still

    static inline Ref<ZelkW5AttackHover> Instance;
    static inline std::optional<Vec2> PointerOverride;    // for tests
    static void Boot();

    uint32_t HoveredCrid = 0;    // 0: nobody
    bool HoveredIsPlayer = false;
    int32_t Checks = 0;
    void Off() { Show(0, false); }

    void LateUpdate() override;
    void Disable() override { Off(); }

private:
    void Show(uint32_t crid, bool player);

    Vec2 _pointer{-1, -1};
    double _next = 0;
};

}
