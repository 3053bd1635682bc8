#pragma once

#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"

#include <set>

namespace Zelk::Game {
class ZelkFollowCamera;
}
namespace Zelk::World {
class ZelkAutoPath;
}

namespace Zelk::SelfTests {

/// The camera on a way through the town: it swings behind a walker that finds its way alone, is pulled in by a house and comes
/// back, keeps to its limits, and sees through a tree. With -zelkKameraEski it does none of that.
class ZelkKameraCanliTest final : public Scenario {
public:
    using Tracker = std::function<bool()>;    // called in every recorded frame; true: that was enough

    // ---- The view and what is seen through: ZelkKameraCanliTest.View.cpp
    Routine KamStep();
    Routine SeeThroughStep();
    static float MinAlpha(const Engine::Ref<Engine::Node>& object);    // of its materials; -1: there is no object
    struct Difference {
        float Mean = -1;    // 0 .. 255; -1: there is nothing to compare
        float Share = 0;    // of pixels that differ by more than 20
        std::string Where = "-";
    };
    Difference PixelDiff(const Engine::Ref<Engine::Node>& object);

private:
    static constexpr Vec2 Apothecary{676, 771};
    static constexpr float Far = 20;
    struct Sample {
        double Time = 0;
        float Yaw = 0;           // unwrapped
        bool Follows = false;    // and nobody has turned it
    };

    // ---- The way through the town: ZelkKameraCanliTest.cpp
    Routine Steps() override;
    void Conclude() override;
    Routine Walk(Vec2 start);
    bool TrackWalk(double start);
    void TrackNudge(double now, double start);
    float LargestTurn() const;    // degrees a second, over two seconds
    void CheckWalk();
    Routine FindHouse();
    Routine MeetHouse();
    Routine LeaveHouse();
    Routine LeaveHouseSoon();
    Routine CancelWalk();

    Routine Record(std::string step, float seconds, Tracker enough = {});
    void AddRow(std::string_view step);
    void Film();    // with "-zelkKameraKare": ten pictures a second
    Routine Still(std::string name) { return Shot(name + "_" + _tag + ".png"); }
    Routine TpTo(Vec2 place);
    std::vector<Vec2> SpotsByTrees() const;
    Engine::Picture Grab() const;
    Game::ZelkFollowCamera& Cam() const;
    static World::ZelkAutoPath& Ap();

    std::string _tag, _report;
    bool _legacy = false;
    double _t0 = 0;
    std::vector<std::string> _tsv;
    int32_t _frameNo = 0;
    double _nextFrame = 0;

    struct {
        std::vector<Sample> Samples;
        double NudgedAt = -1;
        float LastYaw = 0, NudgeYaw = 0, Shortest = 99;
        bool HasFollowed = false, HeldNudge = true;
        float FollowPitch = 0;
        size_t MostSeeThrough = 0;
        int32_t Limited = 0;
    } _walk;
    struct {    // yaws from which the camera looks: past a house, and over open ground
        float Blocked = -1, Open = -1;
    } _house;
};

}
