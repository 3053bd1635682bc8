#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Routine.h"
#include "SelfTests/Gameplay/ZelkFpsHesap.h"

#include <functional>
#include <optional>

namespace Zelk::SelfTests {

/// Records how long each frame takes, and the peaks of memory, over named sections of the build's smoke run.
class ZelkFpsOlcum : public Engine::Component {
public:
    static constexpr std::string_view OffArg = "-zelkFps";    // with "0"
    static inline Engine::Ref<ZelkFpsOlcum> Instance;

    using Where = std::function<std::pair<int32_t, std::string>()>;    // scene and map; asked when the section ends

    static bool Enabled();
    static Engine::Ref<ZelkFpsOlcum> Ensure(const Engine::Ref<Engine::Node>& host);    // unset: nothing is measured
    static void SkipFrames(int32_t n);                                                 // those that a picture disturbs

    ZelkFpsRapor Rapor;

    void Begin(std::string name, Where where = {});    // ends the open section
    std::optional<ZelkFpsBolum> End();                 // none: none was open
    Engine::Routine Measure(std::string name, float seconds, Where where = {});
    std::vector<std::string> Write(const std::string& dir);    // "fps.json", unless `dir` is empty; gives the same as lines

    static void Log(std::string_view text);
    static float Mb(int64_t bytes);    // -1 of less than none

    void Wake() override;
    void Update() override;

private:
    void SampleMemory();
    void BeginProfile();
    void EndProfile();

    bool _open = false;
    std::string _name;
    Where _where;
    std::vector<float> _frames;
    int32_t _skip = 0;
    float _allocatedMb = -1, _reservedMb = -1, _residentMb = -1;    // peaks
    double _nextSample = 0;
    std::optional<std::string> _profileFile;    // while the section is profiled
};

}
