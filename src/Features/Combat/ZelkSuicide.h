#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {
class ZelkStance;
}

namespace Zelk::Game {

/// The way out for a character that is stuck: it dies at the player's wish, and comes back elsewhere.
class ZelkSuicide : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t ActionType = 13, ActionItemId = 14, UmbSuicide = 69;
    static constexpr uint32_t NameText = 20147, TipText = 20148, Icon = 221;
    static constexpr uint32_t DeadText = 15972, BusyText = 26741, FightText = 9527, ConfirmText = 31787;

    static inline std::function<bool()> SelfDead, SelfIdle;
    Character::ZelkStance* Stance = nullptr;
    int32_t Sent = 0;
    Base::Event<uint32_t, const std::string&> ConfirmAsked;    // the question's id and text

    bool Dead() const { return SelfDead && SelfDead(); }
    bool Idle() const { return !SelfIdle || SelfIdle(); }
    int8_t State() const;

    Base::Refusal Request();    // only asks the player
    Base::Refusal Confirm();

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
