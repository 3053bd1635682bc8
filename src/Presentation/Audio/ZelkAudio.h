#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Client/EventRing.h"

#include <array>
#include <map>
#include <optional>

namespace Zelk::Engine {
struct AudioClip;
class AudioSource;
}

namespace Zelk::Fx {
class ZelkFxEffect;
}

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Audio {

/// All that the game lets be heard: sound boxes on 32 voices, and the music. A play gives false when nothing is heard.
/// `abs` plays also when the box has no slot free, and cuts one of its sounds.
class ZelkAudio : public Engine::Component {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Vec3 = Engine::Vec3;

    static inline Ref<ZelkAudio> Instance;
    static void Boot();

    // ---- Sounds: ZelkAudio.cpp
    static constexpr int32_t UiDrinkPotion = 311, UiEquip = 312, UiWindowOpen = 313, UiItemCompose = 314, UiButtonClick = 315;
    static constexpr int32_t UiDecompose = 317, UiWindowClose = 318, UiFriendMessage = 319, UiRefineOk = 320, UiRefineFail = 321;
    static constexpr int32_t UiMessageBall = 326, UiError = 570;
    static constexpr int32_t EffectVoices = 32;
    static constexpr float SilenceDb = -50;

    bool PlayUi(int32_t box, bool abs = false);
    static void PlayErrorSound();
    bool PlayInScene(const Vec3& pos, int32_t box, bool loop, bool abs);          // heard as far as the player sees
    bool PlayAttackInScene(const Vec3& pos, int32_t box, bool loop, bool abs);    // heard as far as AttackSoundRange
    bool PlayInSceneEx(float range, const Vec3& pos, int32_t box, bool loop, bool abs, std::string_view why = {});
    bool PlayBox(int32_t box, float gain, float pan, bool loop, bool abs, std::string_view what);
    void StopBox(int32_t box);
    void StopAllEffects();
    void OnEffect(int32_t effectId, const Ref<Fx::ZelkFxEffect>& fx, bool linkFull);    // it has begun

    static float GlobalEffectGain();
    static float DbToGain(float db);
    static float MfxGain(float v, float max);    // a level between 0 and max, spread over SilenceDb

    static inline int32_t ErrorSounds = 0;
    int32_t EffectSoundsPlayed = 0, EffectSoundsSkipped = 0, EffectSoundsOutOfRange = 0;
    Game::EventRing Log{300};
    Base::Event<const std::string&> Note;
    void Add(const std::string& s);
    void Trace(const std::string& s) { Add(s); }

    // ---- Music: ZelkAudio.Music.cpp
    static constexpr float MusicMinVolume = 20;                                     // where fades begin and end
    static constexpr float MusicFadeIn = 5, MusicFadeOut = 5, MusicStopFade = 3;    // seconds

    void ChooseMusic();
    void PlayContinue();
    void SetPlayMusicInGame(int32_t id, int32_t playNumb, uint32_t intervalMs, bool fade);    // 0 plays: for ever
    void FadePlay(int32_t id, bool loop);
    void StopSceneMusic(bool fadeOut);
    void LockSceneMusic(int32_t id);    // it plays whatever the map wants
    void UnlockSceneMusic();

    int32_t CurrentMusicId() const { return _desc.MusicId; }
    int32_t PlayingMusicId() const { return _music.TrackId; }
    float MusicGain() const { return _music.Gain(); }
    std::optional<std::string> LastMusicFile() const { return _music.TrackName(); }
    int32_t MusicStarts = 0;
    int32_t CurrentZoneId = -1, ZoneMusicSwitches = 0;

    void Wake() override;
    void Update() override;

private:
    struct Voice {
        Ref<Engine::AudioSource> source;
        double end = 0;      // it is busy until then
        int32_t play = 0;    // which of all plays it has

        void Stop();
    };
    struct Hearing {
        float gain = 1, pan = 0;
        float distance = 0, range = 0;    // no range: heard everywhere
    };
    struct BoxSlots {
        std::vector<int32_t> voices;    // -1: none
        size_t next = 0;
    };

    /// One track at a time, faded in and out in ticks of 0.1 s. Levels are 0 .. 100.
    class MusicPlayer {
    public:
        using Clip = std::shared_ptr<Engine::AudioClip>;

        MusicPlayer() = default;
        MusicPlayer(const Ref<Engine::AudioSource>& source, std::function<void(const std::string&)> log);

        void Start(int32_t id, const Clip& clip, bool loop);
        void Stop(bool fade);
        void FadePlay(int32_t id, const Clip& clip, bool loop, float max);    // once what plays has faded
        void SetVolume(float v);
        void Tick(float dt);

        int32_t TrackId = -1;
        float Gain() const;
        std::optional<std::string> TrackName() const;
        bool IsPlaying() const { return _st != St::Idle || _pending; }

    private:
        enum class St { Idle, FadeIn, Play, FadeOut };
        struct Pending {
            int32_t id;
            Clip clip;
            bool loop;
        };

        void BeginFadeOut(float seconds);
        void Apply() const;

        Ref<Engine::AudioSource> _src;
        std::function<void(const std::string&)> _log;
        St _st = St::Idle;
        float _vol = 0, _max = 100;
        float _step = 0, _acc = 0;
        double _end = 0;
        std::optional<Pending> _pending;
    };

    /// The music that was asked for last.
    struct Desc {
        int32_t MusicId = -1;
        bool IsLoop = false;    // no count of plays
        bool Fade = false, Lock = false;
        bool Stop = true;        // no play is under way
        int32_t PlayNumb = 0;    // how many are left
        uint32_t IntervalMs = 0;
        std::optional<double> StopTime = {};    // when its last play ended
    };
    struct Choice {
        int32_t id = -1, plays = 0;
        uint32_t pauseMs = 0;
    };

    void OnSettingChanged(const std::string& key);
    std::optional<Hearing> Hear(const Vec3& pos, float range) const;    // none: it is too far off
    bool PlayBox(int32_t box, const Hearing& heard, bool loop, bool abs, std::string_view why);
    bool Busy(int32_t voice) const;
    int32_t TakeFreeVoice();
    Engine::Routine EffectSound(int32_t effectId, Ref<Fx::ZelkFxEffect> fx, bool linkFull);

    void PickSceneMusic(const std::string& map);
    void FollowZone(const std::string& map, bool inWorld);
    void Want(const Choice& choice);

    Ref<Game::ZelkGameClient> _client;
    double _listenerCheck = 0;
    std::array<Voice, EffectVoices> _voices;
    std::map<int32_t, BoxSlots> _boxVoices;
    int32_t _nextVoice = 0;

    MusicPlayer _music;
    Desc _desc;
    std::optional<std::string> _sceneMapPicked;
    Choice _sceneMusicPicked;
    double _zoneCheck = 0;
    int32_t _zoneMusicCached = -1;
    std::optional<int32_t> _refusedMusic;    // the table lacks it
};

}
