#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <map>
#include <memory>

namespace Zelk::Protocol::Game {
struct CollectionInfo;
}

namespace Zelk::World {

/// Something to gather from: a herb, ore, a chest.
struct ZelkItemBox {
    static constexpr int8_t Closed = 0, Opening = 1;

    uint32_t Crid = 0, ExcelId = 0, ArtModelId = 0;
    float X = 0, Z = 0, Dir = 0, Scale = 1;
    uint32_t NameTextId = 0;
    int8_t State = Closed;
    int32_t GatherNumber = -1;    // how often it can still be gathered from; -1: not told
    double SeenAt = 0;

    Base::Vec2 Pos() const { return {X, Z}; }
    bool CanCollect() const { return State == Closed; }
    std::string Name() const;
};

/// A player crouches, works, and stands up again. Times are those of the link.
struct ZelkCollection {
    uint32_t PlayerCrid = 0, BoxCrid = 0;
    uint8_t GatherType = 0;
    float RawTime = 0;    // as the server gave it
    float ProgressSeconds = 0, CrouchSeconds = 0, StandSeconds = 0;
    double StartedAt = 0;
    bool Interrupted = false, Completed = false;
    std::string InterruptReason = {};

    double BarStartsAt() const { return StartedAt + CrouchSeconds; }
    double BarEndsAt() const { return BarStartsAt() + ProgressSeconds; }
    float Progress(double now) const;
    bool Crouching(double now) const { return !Interrupted && now < BarEndsAt() + StandSeconds; }
    std::string ToString() const;
};

/// Knows what can be gathered in view, and who is at it. A collection is complete when its time is over: the server says
/// nothing then.
class ZelkGather : public Systems::ZelkModule {
public:
    explicit ZelkGather(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Message, Hears::Step, Hears::Blow}) {}
    using Collection = std::shared_ptr<ZelkCollection>;

    static constexpr float TouchRange = 2, RangeSlack = 0.01f;
    const float crouchSeconds = 1, loopSeconds = 1, standSeconds = 1;

    Base::OrderedMap<uint32_t, ZelkItemBox> Boxes;
    Collection Current, Last;                 // the own ones; null: none
    std::map<uint32_t, Collection> Others;    // by player
    int32_t TouchesSent = 0, CollectionsStarted = 0;

    Base::Refusal Collect(uint32_t boxCrid);    // one that is within reach
    void Interrupt(const std::string& reason);
    const ZelkItemBox* Nearest(Base::Vec2 at, uint32_t excelId, float max) const;    // 0: of any kind

    Base::Event<const ZelkItemBox&> BoxAppeared, BoxChanged, BoxRemoved;
    Base::Event<const ZelkCollection&> CollectionStarted, CollectionCompleted;
    Base::Event<const ZelkCollection&, const std::string&> CollectionInterrupted;
    Base::Event<const ZelkCollection&> OtherCollectionStarted;
    Base::Event<int32_t, int32_t> TaskItemRemoved;    // which, and how many

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnMessage(const Net::RawGameEvent& raw);
    void OnCommand(const Net::RawGameEvent& raw);
    void OnCreated(std::string_view data);
    void OnStates(const Protocol::Game::SPackMessage& m);
    void OnCollection(uint32_t player, const Protocol::Game::CollectionInfo& info);
    void OnRemoved(uint32_t crid);
    void OnEnterRoom();
    const char* WhatDisturbs(const Net::NetEvent& e) const;    // null: nothing
};

}
