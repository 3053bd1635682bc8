#pragma once

#include "Engine/Core/Component.h"

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Zelk::Fx {
class ZelkFxEffect;
}
namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::Skills {
struct ZelkSkillCast;
}
namespace Zelk::UI {
class ZelkUiSounds;
}

namespace Zelk::SelfTests {

/// Hears the game while a scenario plays, whatever that one is about, and names what a player would find wrong: sounds that are
/// too loud, somebody else's, there twice or without end; fights and windows that are mute; music that isn't the place's.
class SoundWatch : public Engine::Component {
public:
    std::vector<std::string> Faults;    // the first of each kind

    void Update() override;

private:
    template <typename T>
    using Ref = Engine::Ref<T>;
    enum class Kind { Loudness, Voice, Effect, MuteEffect, Window, MuteWindow, MuteClaim, Endless, Music };

    void Begin();
    void Find(Kind kind, const std::string& fault);
    void OnLine(const std::string& line);
    void OnSkill(const std::string& kind, const std::shared_ptr<Skills::ZelkSkillCast>& cast, const Ref<Fx::ZelkFxEffect>& fx);
    void Expect(const std::string& kind, const Fx::ZelkFxEffect& fx);
    void JudgeEffect(int32_t effect, int32_t box, const std::string& line);
    bool IsHere(int32_t actor, bool onFoot) const;
    void JudgeFrame();
    void JudgeMusic();
    bool IsRightMusic();

    Ref<Game::ZelkGameClient> _client;
    Ref<UI::ZelkUiSounds> _interface;
    std::vector<Kind> _found;

    // Since the last frame.
    std::map<int32_t, int32_t> _effects;                    // heard so often
    std::vector<std::pair<int32_t, std::string>> _shown;    // and seen
    std::map<int32_t, int32_t> _windows;                    // sound boxes of the interface, heard so often since the beginning
    std::set<int32_t> _notes;                               // those heard now
    std::array<int32_t, 3> _claims{};                       // what its parts say they have played last
    int32_t _played = 0, _refused = 0, _busyFrames = 0;

    std::pair<std::string, int32_t> _place;    // map, and the music of its zone
    int32_t _track = -1, _starts = 0;
    double _trackEnds = 0;
    float _wrongFor = 0;    // seconds
};

}
