/*
 * Each frame ChooseMusic picks the track that fits the client's phase, map and zone, and Want
 * passes it to SetPlayMusicInGame, which records it in _desc. PlayContinue counts repeats and
 * pauses there and starts the track when it is due, while MusicPlayer does the fading on a single
 * audio source. A new track waits as pending until the old one has faded out. Fades and pauses
 * move on only as long as PlayContinue and Tick are called.
 */
#include "Presentation/Audio/ZelkAudio.h"
#include "Base/Random.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/NetEvent.h"
#include "Presentation/Audio/ZelkSoundLib.h"

#include <cfloat>

namespace Zelk::Audio {

using Net::NetPhase;
namespace Time = Engine::Time;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {
constexpr float TickSeconds = 0.1f, ZoneCheckSeconds = 0.5f;
constexpr float FullLevel = 100;
}

// ---- which music

void ZelkAudio::ChooseMusic()
{
    const NetPhase phase = _client ? _client->Phase : NetPhase::Idle;
    if (phase == NetPhase::Leaving || phase == NetPhase::Closed || phase == NetPhase::Failed)
        return;
    const bool inWorld = phase == NetPhase::InWorld;
    if (phase == NetPhase::EnteringGame || phase == NetPhase::LoadingScene || (inWorld && !_client->MapLoaded))
        return Want({.id = ZelkSoundLib::LoadingMusicId});

    static const std::string login = ZelkSoundLib::LoginMap;
    const std::string& map = inWorld ? _client->MapName : login;
    if (map != _sceneMapPicked)
        PickSceneMusic(map);
    FollowZone(map, inWorld && _client->Self);
    Want(CurrentZoneId >= 0 ? Choice{.id = _zoneMusicCached} : _sceneMusicPicked);
}

void ZelkAudio::PickSceneMusic(const std::string& map)
{
    _sceneMapPicked = map;
    _sceneMusicPicked = {};
    _zoneCheck = 0;    // the last map's zone says nothing of this one
    if (const auto tracks = ZelkSoundLib::SceneMusic(map); !tracks.empty()) {
        const ZelkSceneMusic& track = tracks[size_t(Base::Random().Range(0, int32_t(tracks.size())))];
        _sceneMusicPicked = {track.MusicId, tracks[0].LoopCount, uint32_t(std::max(0, track.IntervalSeconds)) * 1000};
    }
}

// In the world, zones are looked up at most every 0.5 seconds, or at once after a change of map,
// which sets _zoneCheck to 0. Otherwise the zone is -1 without a wait, and the client, which may
// be null then, is not touched.
void ZelkAudio::FollowZone(const std::string& map, bool inWorld)
{
    if (inWorld && Time::Unscaled() < _zoneCheck)
        return;
    _zoneCheck = Time::Unscaled() + ZoneCheckSeconds;
    const int32_t zone = inWorld ? ZelkSoundLib::ZoneAt(map, _client->Self->Pos2(), _zoneMusicCached) : -1;
    if (zone == CurrentZoneId)
        return;
    Add(zone >= 0 ? Base::Format("bölgeye girildi: {0} bölge {1} → müzik {2}", map, zone, _zoneMusicCached)
                  : Base::Format("bölgeden çıkıldı (bölge {0}) → harita müziği", CurrentZoneId));
    CurrentZoneId = zone;
    ZoneMusicSwitches++;
}

// The same track is wanted every frame, so an id that the music list lacks is remembered, or its
// failure would be logged each time.
void ZelkAudio::Want(const Choice& choice)
{
    if (choice.id == _refusedMusic)
        return;
    _refusedMusic.reset();
    SetPlayMusicInGame(choice.id, choice.plays, choice.pauseMs, true);
}

// ---- when it plays

void ZelkAudio::SetPlayMusicInGame(int32_t id, int32_t playNumb, uint32_t intervalMs, bool fade)
{
    // A counted track that is playing gives way only to a looped one, with playNumb 0; another
    // counted one is turned away until it has ended.
    const bool isCounting = !_desc.Stop && !_desc.IsLoop;
    if (_desc.Lock || id == _desc.MusicId || (isCounting && playNumb != 0))
        return;
    _music.Stop(fade);
    // The time at which the last track ended is carried over, so a new counted one still keeps its
    // pause after it.
    const auto lastPlay = std::exchange(_desc, {.Fade = fade}).StopTime;
    if (id < 0)
        return Add("sahne müziği yok (INVALID_MUSIC_ID) → çalan parça sönüyor");
    if (!ZelkSoundLib::HasMusic(id)) {
        _refusedMusic = id;
        return Add(Base::Format("müzik kimliği {0} Music.idx'te yok", id));
    }
    _refusedMusic.reset();
    _desc = {.MusicId = id,
             .IsLoop = playNumb == 0,
             .Fade = fade,
             .PlayNumb = playNumb,
             .IntervalMs = intervalMs,
             .StopTime = lastPlay};
    Add(Base::Format("sahne müziği seçildi: {0} '{1}' (tekrar {2}{3}, aralık {4} sn)", id, ZelkSoundLib::Music().at(id), playNumb,
                     _desc.IsLoop ? " = döngü" : "", intervalMs / 1000));
    if (!_desc.IsLoop || ZelkSettings::Mute())
        return;
    // With a pause between rounds the clip itself must not loop, or PlayContinue would never see
    // it end.
    FadePlay(id, intervalMs == 0);
    _desc.Stop = false;
}

// Stop is false while a track is on. When it ends, the pause begins: ended at 100 with 30000 ms,
// it may start again after 130. A counted track with PlayNumb 2 starts twice, going to 1 and then
// 0, and is not started again.
void ZelkAudio::PlayContinue()
{
    if (_desc.MusicId < 0)
        return;
    const bool endless = _desc.IsLoop && _desc.IntervalMs == 0;
    if (!_desc.Stop) {
        if (!endless && !_music.IsPlaying()) {
            _desc.StopTime = Time::Unscaled();
            _desc.Stop = true;
        }
        return;
    }
    const bool pausing = _desc.StopTime && Time::Unscaled() <= *_desc.StopTime + float(_desc.IntervalMs) / 1000;
    if (pausing || ZelkSettings::Mute() || (!_desc.IsLoop && _desc.PlayNumb <= 0))
        return;
    _music.Stop(true);
    FadePlay(_desc.MusicId, endless);
    _desc.Stop = false;
    _desc.PlayNumb -= !_desc.IsLoop;
}

void ZelkAudio::FadePlay(int32_t id, bool loop)
{
    MusicStarts++;
    _music.FadePlay(id, ZelkSoundLib::MusicClip(id), loop, ZelkSettings::MusicVolume());
}

void ZelkAudio::StopSceneMusic(bool fadeOut)
{
    _desc = {.Fade = true, .StopTime = _desc.StopTime};
    _music.Stop(fadeOut);
}

void ZelkAudio::LockSceneMusic(int32_t id)
{
    // The old lock must go first, or SetPlayMusicInGame would refuse. The new one then holds off
    // the choices made every frame.
    UnlockSceneMusic();
    SetPlayMusicInGame(id, 0, 0, true);
    _desc.Lock = true;
}

void ZelkAudio::UnlockSceneMusic()
{
    _desc.Lock = false;
    _desc.MusicId = -1;
}

// ---- the player

ZelkAudio::MusicPlayer::MusicPlayer(const Ref<Engine::AudioSource>& source, std::function<void(const std::string&)> log)
    : _src(source), _log(std::move(log))
{}

void ZelkAudio::MusicPlayer::Start(int32_t id, const Clip& clip, bool loop)
{
    _pending.reset();
    TrackId = id;
    if (!clip) {
        _st = St::Idle;
        return _log(Base::Format("müzik {0}: dosya yüklenemedi", id));
    }
    _src->Clip = clip;
    _src->Loop = loop;
    _st = _max > MusicMinVolume ? St::FadeIn : St::Play;
    _vol = std::min(_max, MusicMinVolume);
    // The fade moves in ticks of 0.1 seconds: a rise of 50 over 5 seconds would take 50 ticks of 1
    // each.
    _step = (_max - _vol) / (MusicFadeIn / TickSeconds);
    _end = loop ? FLT_MAX : Time::Unscaled() + clip->Length;
    _acc = 0;
    Apply();
    _src->Play();
    _log(Base::Format("müzik başladı: {0} {1} ({2:0} sn, {3}, {4:0} → {5:0} / 5 sn)", id, clip->Name, clip->Length,
                      loop ? "döngü" : "tek", MusicMinVolume, _max));
}

void ZelkAudio::MusicPlayer::Stop(bool fade)
{
    _pending.reset();
    if (_st == St::Idle)
        return;
    if (fade)
        return BeginFadeOut(MusicStopFade);
    _src->Stop();
    _st = St::Idle;
    TrackId = -1;
}

void ZelkAudio::MusicPlayer::BeginFadeOut(float seconds)
{
    _st = St::FadeOut;
    // The least step of 0.01 lets the fade end even if the volume is already at or below the
    // minimum, where the quotient would be 0 or negative.
    _step = std::max(0.01f, (_vol - MusicMinVolume) / (seconds / TickSeconds));
}

void ZelkAudio::MusicPlayer::FadePlay(int32_t id, const Clip& clip, bool loop, float max)
{
    _max = max;
    if (_st == St::Idle)
        return Start(id, clip, loop);
    if (_st != St::FadeOut)
        Stop(true);
    // Set after Stop, which clears it. Only the latest request is kept.
    _pending = {id, clip, loop};
}

// A fade-in jumps to the new level, while a fade-out goes on and leaves the level to the next
// track.
void ZelkAudio::MusicPlayer::SetVolume(float v)
{
    _max = v;
    if (_st != St::FadeIn && _st != St::Play)
        return;
    _vol = v;
    _st = St::Play;
    Apply();
}

void ZelkAudio::MusicPlayer::Tick(float dt)
{
    if (_st == St::Idle)
        return;
    for (_acc += dt; _acc >= TickSeconds;) {
        _acc -= TickSeconds;
        if (_st == St::FadeIn) {
            _vol = std::min(_vol + _step, _max);
            _st = _vol < _max ? St::FadeIn : St::Play;
        } else if (_st == St::Play) {
            if (Time::Unscaled() >= _end - MusicFadeOut)
                BeginFadeOut(MusicFadeOut);
        } else if (_vol -= _step; _vol <= MusicMinVolume || Time::Unscaled() >= _end) {
            // Copied first, since Stop clears _pending. The loop must be left afterwards, or an
            // idle player would fall into this branch again.
            const std::optional<Pending> next = _pending;
            Stop(false);
            if (next)
                Start(next->id, next->clip, next->loop);
            break;
        }
    }
    Apply();
}

void ZelkAudio::MusicPlayer::Apply() const { _src->Volume = std::clamp(_vol / FullLevel, 0.0f, 1.0f); }
float ZelkAudio::MusicPlayer::Gain() const { return _src->Volume; }

std::optional<std::string> ZelkAudio::MusicPlayer::TrackName() const
{
    return _src->Clip ? std::optional(_src->Clip->Name) : std::nullopt;
}

}
