/*
 * Boot makes one ZelkAudio on a node that survives scene loads, and it plays both music and effect
 * sounds. Update looks for a listener and the client, then chooses, continues and fades the music,
 * in that order. Scene sounds pass through Hear, which turns distance and direction into gain and
 * pan, and then PlayBox, which shares a fixed set of voices among the boxes. A voice is bound to
 * at most one slot of one box. PlayBox does not ask whether the sound is muted; its callers do.
 */
#include "Presentation/Audio/ZelkAudio.h"

#include "Base/Log.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Net/ZelkDevLog.h"
#include "Presentation/Audio/ZelkActorSounds.h"
#include "Presentation/Audio/ZelkSoundLib.h"
#include "Presentation/Fx/ZelkFxEffect.h"

#include <cfloat>
#include <cmath>

namespace Zelk::Audio {

using namespace Engine;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

constexpr float CheckSeconds = 2;

const StartHook audioHook("ZelkAudio", Wave::AfterFirstScene, &ZelkAudio::Boot);

}

void ZelkAudio::Boot()
{
    if (Instance)
        return;
    const Ref<Node> node = Node::Create("ZelkAudio");
    node->SurviveSceneLoads();
    node->Add<ZelkAudio>();
}

void ZelkAudio::Wake()
{
    // A second instance must stop here, or it would take over Instance and subscribe to the
    // settings as well.
    if (Instance) {
        SetEnabled(false);
        return MyNode().Destroy();
    }
    Instance = this;
    _music = MusicPlayer(MyNode().Add<AudioSource>(), [this](const std::string& line) { Add(line); });
    for (size_t i = 0; i < _voices.size(); i++)
        _voices[i].source = MyNode().AddChild("ses_" + std::to_string(i))->Add<AudioSource>();
    ZelkSettings::Changed.Subscribe<&ZelkAudio::OnSettingChanged>(this);
    _music.SetVolume(ZelkSettings::MusicVolume());
    MyNode().Add<ZelkActorSounds>();
}

void ZelkAudio::Update()
{
    if (Time::Unscaled() >= _listenerCheck) {
        _listenerCheck = Time::Unscaled() + CheckSeconds;
        if (!FindAny<AudioListener>())
            MyNode().Add<AudioListener>();
        if (!_client)
            _client = FindAny<Game::ZelkGameClient>();
    }
    ChooseMusic();
    PlayContinue();
    _music.Tick(Time::UnscaledDelta());
}

void ZelkAudio::OnSettingChanged(const std::string& key)
{
    if (key == ZelkSettings::KMusicVolume) {
        _music.SetVolume(ZelkSettings::MusicVolume());
        Add(Base::Format("müzik düzeyi {0:0}", ZelkSettings::MusicVolume()));
    } else if (key == ZelkSettings::KEffectVolume) {
        Add(Base::Format("efekt düzeyi {0:0}", ZelkSettings::EffectVolume()));
    } else if (key == ZelkSettings::KMute) {
        // This runs on unmuting as well, so the music is chosen afresh and not resumed.
        StopSceneMusic(false);
        if (ZelkSettings::Mute())
            StopAllEffects();
        Add(ZelkSettings::Mute() ? "ses kapatıldı (a_Mute=1)" : "ses açıldı (a_Mute=0)");
    }
}

void ZelkAudio::Add(const std::string& s)
{
    Log.Note(s);
    if (Net::ZelkDevLog::Verbose())
        Base::Log::Info("[ZELK-SES] {0}", s);
    Note.RaiseGuarded("ZelkAudio", s);
}

// ---- gains

float ZelkAudio::DbToGain(float db) { return std::pow(10.0f, db / 20); }
// The level falls evenly in decibels, from 0 at max towards SilenceDb, and a v of 0 or less is
// full silence. Were SilenceDb -40, half of max would give -20 dB, a gain of 0.1.
float ZelkAudio::MfxGain(float v, float max)
{
    return v <= 0 || max <= 0 ? 0 : DbToGain((1 - std::min(1.0f, v / max)) * SilenceDb);
}
float ZelkAudio::GlobalEffectGain() { return ZelkSettings::Mute() ? 0 : MfxGain(ZelkSettings::EffectVolume(), 100); }

// ---- sounds

bool ZelkAudio::PlayUi(int32_t box, bool abs)
{
    return !ZelkSettings::Mute() && PlayBox(box, GlobalEffectGain(), 0, false, abs, "arayüz");
}

void ZelkAudio::PlayErrorSound()
{
    if (!Instance)
        return;
    ErrorSounds++;
    Instance->PlayUi(UiError);
}

bool ZelkAudio::PlayInScene(const Vec3& pos, int32_t box, bool loop, bool abs)
{
    return PlayInSceneEx(ZelkSettings::VisibleRange(), pos, box, loop, abs);
}

bool ZelkAudio::PlayAttackInScene(const Vec3& pos, int32_t box, bool loop, bool abs)
{
    return PlayInSceneEx(ZelkSettings::AttackSoundRange, pos, box, loop, abs);
}

bool ZelkAudio::PlayInSceneEx(float range, const Vec3& pos, int32_t box, bool loop, bool abs, std::string_view why)
{
    if (ZelkSettings::Mute())
        return false;
    const auto heard = Hear(pos, range);
    if (!heard) {
        EffectSoundsOutOfRange++;
        return false;
    }
    return PlayBox(box, *heard, loop, abs, why.empty() ? "sahne" : why);
}

// Empty means out of range. Without a camera the sound keeps the full effect gain, however far off
// it is.
std::optional<ZelkAudio::Hearing> ZelkAudio::Hear(const Vec3& pos, float range) const
{
    Hearing heard{.gain = GlobalEffectGain(), .range = range};
    if (const Ref<Camera> ears = _client && _client->cam ? _client->cam : Camera::Main()) {
        const Vec3 offset = pos - ears->MyNode().WorldPosition(), right = ears->MyNode().Right();
        heard.distance = offset.Length();
        if (!(heard.distance < range))
            return {};
        heard.gain *= MfxGain(range - heard.distance, range);
        // The right vector is laid flat, so height does not shift the sound: 10 m to the right
        // with a range of 40 gives a pan of 0.25. A right vector that points straight up or down
        // names no side.
        if (const Vec3 level{right.X, 0, right.Z}; level.LengthSquared() > 0.000001f)
            heard.pan = std::clamp(Dot(offset, level.Normalized()) / range, -1.0f, 1.0f);
    }
    return heard;
}

bool ZelkAudio::PlayBox(int32_t box, float gain, float pan, bool loop, bool abs, std::string_view what)
{
    return PlayBox(box, {.gain = gain, .pan = pan}, loop, abs, what);
}

/// In a battle, most find all voices of their box busy.
bool ZelkAudio::PlayBox(int32_t box, const Hearing& heard, bool loop, bool abs, std::string_view why)
{
    const auto found = ZelkSoundLib::Boxes().find(box);
    if (found == ZelkSoundLib::Boxes().end()) {
        Add(Base::Format("ses kutusu {0} snd.lib'de yok (sessiz, orijinaldeki gibi)", box));
        return false;
    }
    const ZelkSoundBox& sounds = found->second;
    BoxSlots& slots = _boxVoices[box];
    const auto count = size_t(sounds.Voices());
    slots.voices.resize(count, -1);

    size_t passed = 0;
    // The search begins behind the slot used last: with 3 slots, next at 1 and only slot 1 busy,
    // slot 2 is taken and next becomes 0. If all are busy, abs takes the slot at next and so cuts
    // its sound.
    while (passed < count && Busy(slots.voices[(slots.next + passed) % count]))
        passed++;
    if (passed == count && !abs) {
        EffectSoundsSkipped++;
        return false;
    }
    const size_t slot = (slots.next + passed) % count;
    slots.next = (slot + 1) % count;
    const auto clip = ZelkSoundLib::BoxClip(&sounds, int32_t(slot));
    if (!clip)
        return false;

    int32_t& bound = slots.voices[slot];
    // A slot keeps its voice from one play to the next. If that voice is still busy with another
    // clip, one from the common set is taken instead.
    if (bound < 0 || (Busy(bound) && _voices[size_t(bound)].source->Clip != clip))
        bound = TakeFreeVoice();
    Voice& voice = _voices[size_t(bound)];
    voice.source->Clip = clip;
    voice.source->Loop = loop;
    voice.source->Volume = heard.gain;
    voice.source->Pan = heard.pan;
    voice.source->Play();
    voice.end = loop ? FLT_MAX : Time::Unscaled() + clip->Length;
    // Counted up first, so in counting from 0 no play gets the number 0, which EffectSound uses
    // for none. A voice that is taken over gets a new number, and its former user no longer
    // matches it.
    voice.play = ++EffectSoundsPlayed;
    const std::string what =
        heard.range > 0 ? Base::Format("{0} uzaklık {1:0.0} m menzil {2:0}", why, heard.distance, heard.range) : std::string(why);
    Add(Base::Format("efekt sesi: kutu {0} '{1}' dosya {2} ({3}, kazanç {4:0.00}, pan {5:0.00}{6})", box, sounds.Name, clip->Name,
                     what, heard.gain, heard.pan, loop ? ", döngü" : ""));
    return true;
}

// The clock decides, not the source, which is why Voice::Stop has to set end to 0.
bool ZelkAudio::Busy(int32_t voice) const { return voice >= 0 && Time::Unscaled() < _voices[size_t(voice)].end; }

/// When all are busy they are cut in turn.
int32_t ZelkAudio::TakeFreeVoice()
{
    int32_t passed = 0;
    while (passed < EffectVoices && Busy((_nextVoice + passed) % EffectVoices))
        passed++;
    const int32_t taken = (_nextVoice + passed) % EffectVoices;
    _nextVoice = taken + 1;
    // The former slot must forget the voice, or StopBox would silence the sound of another box.
    for (auto& [box, slots] : _boxVoices)
        std::replace(slots.voices.begin(), slots.voices.end(), taken, -1);
    return taken;
}

void ZelkAudio::Voice::Stop()
{
    source->Stop();
    end = 0;
}

void ZelkAudio::StopBox(int32_t box)
{
    for (const int32_t voice : _boxVoices[box].voices)
        if (voice >= 0)
            _voices[size_t(voice)].Stop();
}

void ZelkAudio::StopAllEffects()
{
    for (Voice& voice : _voices)
        voice.Stop();
}

// ---- the sounds of effects

void ZelkAudio::OnEffect(int32_t effectId, const Ref<Fx::ZelkFxEffect>& fx, bool linkFull)
{
    // EffectSound reads its row with at, which throws for an unknown id, so the id is checked
    // here.
    if (ZelkSoundLib::EffectSounds().contains(effectId))
        Run(EffectSound(effectId, fx, linkFull));
}

// The arguments are taken by value, since the routine goes on after OnEffect has returned. After
// each wait, held is asked for the effect before fx is used.
Routine ZelkAudio::EffectSound(int32_t effectId, Ref<Fx::ZelkFxEffect> fx, bool linkFull)
{
    const ZelkEffectSound sound = ZelkSoundLib::EffectSounds().at(effectId);
    const Fx::ZelkFxHeld held = fx;
    if (sound.Start > 0)
        co_await Seconds(sound.Start);
    const std::string why = Base::Format("efekt {0}", effectId);
    const float range = linkFull ? ZelkSettings::AttackSoundRange : ZelkSettings::VisibleRange();
    if (sound.Mode != ZelkEffectSound::WhileItLasts) {
        if (held.Get() && fx->viewCamera)    // it is part of the interface, on a stage far off
            PlayUi(sound.Box);
        else if (held.Get())
            PlayInSceneEx(range, fx->MyNode().WorldPosition(), sound.Box, false, false, why);
        co_return;
    }

    int32_t play = 0;
    for (; held.Get(); co_await NextFrame()) {
        if (ZelkSettings::Mute()) {
            play = 0;    // its voice has been stopped, and it begins anew afterwards
            continue;
        }
        const auto heard = fx->viewCamera ? Hearing{.gain = GlobalEffectGain()} : Hear(fx->MyNode().WorldPosition(), range);
        if (!play && heard) {
            // With no voice to be had, the effect stays silent to its end.
            if (!PlayBox(sound.Box, heard->gain, heard->pan, true, false, why))
                co_return;
            // Read right after PlayBox, this is the number that the voice has just been given.
            play = EffectSoundsPlayed;
        }
        for (Voice& voice : _voices)    // other effects with the same sound keep theirs
            if (play && voice.play == play) {
                // Out of range the voice runs on at volume 0, so coming back does not start the
                // sound anew.
                voice.source->Volume = heard ? heard->gain : 0;
                voice.source->Pan = heard ? heard->pan : 0;
            }
    }
    // A looped voice does not end by itself. It is stopped here, unless its number shows that
    // another sound has it now.
    for (Voice& voice : _voices)
        if (play && voice.play == play)
            voice.Stop();
}

}
