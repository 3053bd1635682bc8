#pragma once

#include "SelfTests/LogWatch.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/Surveys/MapResult.h"

namespace Zelk::Engine {
class Camera;
class Scene;
}

namespace Zelk::SelfTests {

/// Visits every map, with the server where it can and without where it can't, and writes down what it finds there: a line of
/// "harita_tarama.jsonl" and a small picture for each.
class ZelkMapSweep final : public Scenario {
public:
    using MapResult = SelfTests::MapResult;
    struct Entry {
        int32_t id = 0;
        int32_t type = -1;    // by the client's index of scenes
        std::string map, name;
    };
    struct MapList {
        std::vector<Entry> Online;
        std::vector<std::string> Offline;    // maps that no scene plays on
    };
    static constexpr std::string_view Switch = "-zelkMapSweep", Tag = "[ZELK-HARITA]";
    static bool Requested();

    // ---- The run: ZelkMapSweep.cpp
    MapList BuildList();
    void Chat(const std::string& text);
    Routine Until(Condition condition, double timeout);     // or until the connection is lost; without a word
    std::vector<std::string> ChatSince(size_t c0) const;    // c0: how many lines had come by then
    Routine Memory(std::string where);
    void Write(const MapResult& r);

    std::deque<std::string> chat;    // the last of the lines that came

    // ---- One map: ZelkMapSweep.Visit.cpp. `r` outlives each of these.
    Routine Online(MapResult* r);
    Routine OfflineFallback(MapResult* r);
    Routine Offline(MapResult* r, std::optional<std::string> file);
    void Ground(MapResult& r, const Engine::Ref<Engine::Scene>& scene) const;
    bool RadarShown() const;
    Routine Capture(MapResult* r, std::string file, Engine::Ref<Engine::Camera> camera);    // no camera: the screen
    void Collect(MapResult& r, const LogWatch::Seen& before) const;

private:
    static constexpr size_t MostErrorLines = 400;

    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;
    void OpenFiles();
    static std::vector<std::string> ErrorLines(const LogWatch::Seen& seen, size_t from, size_t most);    // short, each once
    Routine EnterWorld();
    Routine Passes(std::vector<Entry> list);
    Routine LeaveWorld();

    struct Order {    // how things stood when the server was told to take the character somewhere
        int32_t EnterRooms = 0, NpcEvents = 0;
        size_t ChatLines = 0;
        double Time = 0;
    };
    void Command(const std::string& text);
    Routine Travel(MapResult* r);
    Routine Inspect(MapResult* r);
    Routine FindFooting(MapResult* r);
    std::optional<Vec2> FreePointAround(Vec2 place) const;
    Routine WalkTest(MapResult* r);
    bool RequestLeg(int32_t leg, std::string& lastWhy);
    float HeightAboveGround() const;
    void CountNpcs(MapResult& r) const;

    LogWatch _log{std::string(Tag), MostErrorLines};
    std::string _linesFile;
    size_t _chatLines = 0;    // all that came
    int32_t _npcEvents = 0;
    Order _order;
};

}
