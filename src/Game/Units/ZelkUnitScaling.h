#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <cstdint>
#include <string>

namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Protocol::Game {
class FuncNpcInitData;
}

namespace Zelk::Game {

class ZelkAvatar;
class ZelkGameClient;
class ZelkScreenMsgs;

/// How large the server wants a unit, on top of its model's own scale. Its component is enabled while that changes.
class ZelkUnitScale : public Engine::Component {
public:
    static constexpr float Tolerance = 0.1f;    // as good as there

    static Engine::Ref<ZelkUnitScale> On(const Engine::Ref<Engine::Node>& root);    // added when it has none

    float Real = 1;
    float Final = 0;
    float Seconds = 0;
    int32_t Started = 0;    // how often it began to change
    bool Running() const { return Enabled(); }

    void Apply(float v);
    void SetEr(float v) { Apply(v); }
    void Begin(float time, float final);
    void Advance(float dt);

    void Update() override;

private:
    Engine::Vec3 _base{1, 1, 1};    // at scale 1
    Engine::Ref<ZelkAvatar> _avatar;
};

/// Follows what the server says about the size of units.
class ZelkUnitScaling : public Engine::Component {
public:
    static inline Engine::Ref<ZelkUnitScaling> Instance;
    static void Boot();

    std::string Last;    // about the last notice

    void Bind();                                            // to the game client and the messages that there are now
    Engine::Ref<Engine::Node> Root(uint32_t crid) const;    // unset: not in view
    void OnScaling(uint32_t crid, float time, float final);
    void OnNet(const Net::NetEvent& event);
    static float Sane(float v) { return v > 0.05f && v < 20 ? v : 1; }
    static void Init(const Engine::Ref<Engine::Node>& unit, float scaling, const Protocol::Game::FuncNpcInitData* npc);

    void Update() override { Bind(); }
    void Destroyed() override;

private:
    Engine::Ref<ZelkGameClient> _client;
    ZelkScreenMsgs* _msgs = nullptr;    // only to tell whether it is another one
    Base::Subscription _fromClient, _fromMsgs;
};

}
