#pragma once

#include "Engine/Core/Component.h"

#include <string>
#include <vector>

namespace Zelk::Game {

class ZelkGameClient;

/// Measures how each map is loaded, and how smoothly the first moments in it run. A line in the log for each.
class ZelkFrameProbe : public Engine::Component {
public:
    static constexpr float WindowSeconds = 20;    // of play that are measured

    static void Boot();    // after the first scene

    void Update() override;
    void Report(bool cut);    // cut: the next map came before the time was over

private:
    void MeasureLoad(const ZelkGameClient& client, float frameSeconds);
    void MeasurePlay(float frameSeconds);

    Engine::Ref<ZelkGameClient> _client;
    double _nextFind = 0;
    bool _wasLoaded = true, _loading = false, _playing = false;
    double _loadStart = 0, _playStart = 0;
    int32_t _scene = 0;    // that is measured: the player may have left it by the time of the report
    std::string _map;
    float _loadWorst = 0;
    int _loadFrames = 0;
    std::vector<float> _frames;    // seconds of each while the player plays
};

}
