#pragma once

#include "Server/Core/WorldObject.h"

namespace Server {

float OnTheMap(float place);    // what the messages can say, whatever a client claims

/// Someone who walks. The others see where it goes at once; it gets there in its time.
class Walker : public WorldObject {
public:
    using WorldObject::WorldObject;

    float FromX = 0, FromZ = 0, DestX = 0, DestZ = 0;    // of its last walk
    float Speed = 5.61f;
    bool Walking = false;
    float Covered = 0;    // how far it has walked, if it never came early
    void WalkTo(float x, float z);
    Zelk::Protocol::Game::SPackMessage Way() const;    // where it walks, for who sees it
    void StandAt(float x, float z);
    virtual void PutAt(float x, float z);    // at once; it and who sees it are told
    void Step(float seconds);
};

}
