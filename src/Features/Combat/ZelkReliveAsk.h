#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Another player's offer to bring the own character back to life, and the place where it would come back by itself.
class ZelkReliveAsk : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t ShowSeconds = 10;
    static constexpr uint32_t AskText = 64899;

    struct Offer {
        uint32_t Caster = 0, Skill = 0;
        std::string Text;    // a game text that still has the place for the seconds
        double At = 0;
    };
    struct Point {
        uint32_t Scene = 0;
        float A = 0, B = 0;
        bool operator==(const Point&) const = default;
    };

    std::optional<Offer> Pending;
    std::optional<Point> RelivePoint;
    int32_t Asks = 0;
    Base::Event<uint32_t, const std::string&> Asked;
    Base::Event<uint32_t, float, float> RelivePointChanged;

    std::string TextAt(double now);    // empty, and the offer is dropped, once its time is over
    Base::Refusal Accept();
    void Decline() { Pending.reset(); }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { Pending.reset(); }

private:
    void OnOffer(std::string_view payload);
    void OnPoint(const Protocol::Game::SPackMessage& m);
};

}
