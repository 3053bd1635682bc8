/*
 * Compares what the audio log says was heard with what the game shows, and records each mismatch
 * through Find. Update retries Begin until the client, the interface sounds and the audio exist.
 * After that, events arriving between frames fill _effects, _shown, _windows and _notes. A surplus
 * or wrong sound is judged as its log line arrives, but a missing one can only be judged at the
 * next Update, where JudgeFrame compares the collections and empties or realigns them. JudgeMusic
 * then follows the music over many frames.
 */
#include "SelfTests/SoundWatch.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Audio/ZelkActorSoundLib.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "UI/Forge/ZelkCurseUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Kit/ZelkUiSounds.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Audio::ZelkAudio;
using Base::Format;
using Engine::Ref;
namespace ActorSoundLib = Audio::ZelkActorSoundLib;
namespace SoundLib = Audio::ZelkSoundLib;
namespace Time = Engine::Time;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

constexpr int32_t Opened = 313, Closed = 318, Clicked = 315;
constexpr const char* OfInterface = "arayüz";

int32_t Number(std::string_view text) { return Base::ParseInt(text).value_or(-1); }

/// A volume of 0 to 100 spans 50 decibels.
float Loudness(float volume) { return volume <= 0 ? 0 : std::pow(10.0f, -2.5f * (1 - volume / 100)); }

// A box that is neither Opened nor Closed is answered with the click count, so callers must pass
// one of the three; OnLine makes sure by looking in _windows first.
int32_t CountOf(const UI::ZelkUiSounds& sounds, int32_t box)
{
    return box == Opened ? sounds.Opens : box == Closed ? sounds.Closes : sounds.Clicks;
}

/// The box that the table has for an actor's sound; -1: none.
int32_t BoxOf(const Audio::ZelkActorSound& sounds, std::string_view kind)
{
    // The two mount sounds have fixed boxes, whichever actor makes them; the other kinds depend on
    // the actor's own table entry.
    constexpr int32_t horseHurt = 455, horseDies = 454;
    return kind == "vuruluş"          ? sounds.BeHit
           : kind == "ölüm"           ? sounds.Die
           : kind == "saldırı naraşı" ? sounds.Attack
           : kind == "bekleme"        ? sounds.Idle
           : kind == "ayak"           ? sounds.Shoes
           : kind == "binek darbe"    ? horseHurt
           : kind == "binek ölüm"     ? horseDies
                                      : -1;
}

// Without a ride instance everybody counts as on foot. The player's own state comes from IsRiding,
// that of others from a lookup by crid, where 0 means not riding.
bool RunsOnFoot(const Game::ZelkAvatar& avatar, bool isSelf)
{
    const auto& ride = Game::ZelkRide::Instance;
    const bool rides = ride && (isSelf ? ride->IsRiding() : ride->RideStateOf(avatar.crid) != 0);
    return avatar.Moving() && !avatar.walkMode && !rides;
}

}

void SoundWatch::Find(Kind kind, const std::string& fault)
{
    // One entry per kind keeps a fault that recurs each frame from flooding Faults, which
    // therefore holds nine at most.
    if (std::ranges::count(_found, kind) > 0)
        return;
    _found.push_back(kind);
    Faults.push_back("ses: " + fault);
    Base::Log::Info("[ZELK-SES] ✘ {0}", fault);    // where it happened; the scenario's end repeats it
}

void SoundWatch::Begin()
{
    const auto ui = Engine::FindAny<UI::ZelkGameUi>();
    _client = Engine::FindAny<Game::ZelkGameClient>();
    _interface = ui ? ui->Sounds : nullptr;
    if (!_client || !_interface || !ZelkAudio::Instance)
        return;
    // Reached only once all three objects exist, so the handlers subscribed below may use _client
    // and _interface unchecked.
    LeaveAll();
    // Starting from the present totals keeps windows opened before now from counting as mute.
    // These three keys are also the only ones _windows gets.
    for (const int32_t box : {Opened, Closed, Clicked})
        _windows[box] = CountOf(*_interface, box);
    ZelkAudio::Instance->Note.Subscribe<&SoundWatch::OnLine>(this);
    if (const auto fights = Engine::FindAny<Fx::ZelkCombatFx>())
        fights->Spawned.Subscribe<&SoundWatch::Expect>(this);
    if (const auto& skills = Skills::ZelkSkillFx::Instance)
        skills->Spawned.Subscribe<&SoundWatch::OnSkill>(this);
}

// ---- each sound

void SoundWatch::OnLine(const std::string& line)
{
    // The groups are box, source word, an optional number (the effect id for effects) and gain.
    static const Base::Regex sound("^efekt sesi: kutu (\\d+) .*\\(([^ ,]+)(?: (\\d+))?.*kazanç ([0-9.]+)"),
        voice("^aktör sesi \\((.+)\\): aktör (\\d+), kutu (\\d+)$");
    if (const auto heard = sound.Find(line)) {
        const auto& parts = heard->Groups;
        const int32_t box = Number(parts[1]);
        const float gain = Base::ParseFloat(parts[4]).value_or(-1), loudest = Loudness(ZelkSettings::EffectVolume());
        constexpr float rounding = 0.006f;
        // An interface sound has to match the set level from both sides, while others may be
        // quieter but not louder. At level 60 the loudest gain is 10^-1 = 0.1, so an interface
        // sound passes from 0.094 to 0.106.
        if (ZelkSettings::Mute() || gain > loudest + rounding || (parts[2] == OfInterface && gain < loudest - rounding))
            Find(Kind::Loudness, Format("düzey {0}, kapalı {1}: {2}", ZelkSettings::EffectVolume(), ZelkSettings::Mute(), line));
        if (parts[2] == OfInterface)
            _notes.insert(box);
        // For the interface boxes the game's own counter has to rise before the line arrives: with
        // 4 openings counted and 4 heard, a fifth sound makes 5 > 4 and is a fault.
        if (parts[2] == "efekt")
            JudgeEffect(Number(parts[3]), box, line);
        else if (_interface && _windows.contains(box) && ++_windows[box] > CountOf(*_interface, box))
            Find(Kind::Window, "pencere ya da tık yokken: " + line);
    } else if (const auto said = voice.Find(line)) {
        const auto& parts = said->Groups;
        const int32_t actor = Number(parts[2]);
        const Audio::ZelkActorSound* const sounds = ActorSoundLib::Find(uint32_t(actor));
        // The voice must be in the actor's table under the same box, and somebody with that model
        // must be present; for footsteps that somebody must also be running on foot.
        if (!sounds || BoxOf(*sounds, parts[1]) != Number(parts[3]) || !IsHere(actor, parts[1] == "ayak"))
            Find(Kind::Voice, "bu sesin sahibi burada yok: " + line);
    }
}

/// Each sound of an effect needs one that is seen.
void SoundWatch::JudgeEffect(int32_t effect, int32_t box, const std::string& line)
{
    const auto running = Engine::FindAll<Fx::ZelkFxEffect>();
    const auto sound = SoundLib::EffectSounds().find(effect);
    // The count comes first so that it rises even when the sound is faulty, since JudgeFrame reads
    // the entry as proof that the effect was heard. With two effects of one id running, a third
    // sound within the frame is a fault.
    if (++_effects[effect] > std::ranges::count_if(running, [&](const auto& each) { return each->effectId == effect; })
        || sound == SoundLib::EffectSounds().end() || sound->second.Box != box)
        Find(Kind::Effect, "görünen efektin sesi değil ya da fazladan: " + line);
}

bool SoundWatch::IsHere(int32_t actor, bool onFoot) const
{
    const auto is = [&](const Game::ZelkAvatar& avatar) {
        const auto* const entry = Game::ZelkClassCatalog::Get(avatar.profession);
        return entry && entry->artModelId == actor && (!onFoot || RunsOnFoot(avatar, _client->Self.Get() == &avatar));
    };
    if (_client->Self && is(*_client->Self))
        return true;
    for (const auto& [crid, other] : _client->Others)
        if (other && is(*other))
            return true;
    // Footsteps are matched against avatars alone, so NPCs are passed over when onFoot is set.
    for (const auto& [crid, node] : _client->Npcs)
        if (const auto npc = node && !onFoot ? node->Find<Game::ZelkNpc>() : nullptr; npc && int32_t(npc->artModelId) == actor)
            return true;
    return false;
}

// A skill that spawned no effect shows nothing, so no sound is expected of it.
void SoundWatch::OnSkill(const std::string& kind, const Skills::CastPtr&, const Ref<Fx::ZelkFxEffect>& fx)
{
    if (fx)
        Expect(kind, *fx);
}

// Notes an effect for JudgeFrame only if its sound should be heard at once: it has a table entry
// without a delayed start, sound isn't muted, no file of its box is "-", and it lies less than 80
// units from the camera.
void SoundWatch::Expect(const std::string& kind, const Fx::ZelkFxEffect& fx)
{
    constexpr float near = 80;
    const auto sound = SoundLib::EffectSounds().find(fx.effectId);
    if (sound == SoundLib::EffectSounds().end() || sound->second.Start > 0 || ZelkSettings::Mute() || !_client->cam)
        return;
    const auto box = SoundLib::Boxes().find(sound->second.Box);
    if (box != SoundLib::Boxes().end() && std::ranges::count(box->second.Files, "-") == 0
        && Distance(fx.MyNode().WorldPosition(), _client->cam->MyNode().WorldPosition()) < near)
        _shown.emplace_back(fx.effectId, kind);
}

// ---- each frame

void SoundWatch::Update()
{
    if (!_interface || !_client || !ZelkAudio::Instance)
        return Begin();
    JudgeFrame();
    JudgeMusic();
}

void SoundWatch::JudgeFrame()
{
    constexpr int32_t mostFrames = 120;    // in which somebody is heard
    constexpr size_t crowd = 50;
    const ZelkAudio& audio = *ZelkAudio::Instance;
    // A refused sound moves the skipped counter, and for this frame it excuses everything missing,
    // because the counter doesn't tell which sound was refused.
    const bool hasRefused = std::exchange(_refused, audio.EffectSoundsSkipped) != audio.EffectSoundsSkipped;
    const bool hasPlayed = std::exchange(_played, audio.EffectSoundsPlayed) != audio.EffectSoundsPlayed;

    for (const auto& [effect, kind] : _shown)
        if (!hasRefused && !_effects.contains(effect))
            Find(Kind::MuteEffect, Format("efekt {0} ({1}) sessiz", effect, kind));
    _shown.clear();
    _effects.clear();
    // The exchange stands first in the condition so that the heard count catches up with the told
    // one even when muted or refused; otherwise the gap would be reported in a later frame.
    for (auto& [box, heard] : _windows)
        if (const int32_t told = CountOf(*_interface, box);
            std::exchange(heard, told) < told && !hasRefused && !ZelkSettings::Mute())
            Find(Kind::MuteWindow, Format("pencere ya da tık sessiz (kutu {0})", box));

    const auto& impart = UI::ZelkW5ImpartUi::Instance;
    const auto& curse = UI::ZelkCurseUi::Instance;
    const std::array claims{UI::ZelkCursorItem::LastSound, impart ? impart->LastSound : 0, curse ? curse->LastSound : 0};
    // Only a change counts as a new claim, so the same box played twice in a row isn't checked
    // again. A part that is gone claims 0 and is passed over. Here too the exchange precedes the
    // excuses, to keep old claims from coming up later.
    for (size_t i = 0; i < claims.size(); i++)
        if (std::exchange(_claims[i], claims[i]) != claims[i] && claims[i] > 0 && !_notes.contains(claims[i]) && !hasRefused
            && !ZelkSettings::Mute())
            Find(Kind::MuteClaim, Format("kutu {0} duyulmadı", claims[i]));
    _notes.clear();

    const bool isCrowded = _client->Npcs.Count() + _client->Others.Count() > crowd;
    const bool isSmooth = Time::UnscaledDelta() < 0.02f;    // else a usual fight has something in each frame
    // A single quiet, crowded or slow frame starts the count anew, so the fault needs 121 busy
    // frames in a row.
    _busyFrames = (hasRefused || hasPlayed) && !isCrowded && isSmooth ? _busyFrames + 1 : 0;
    if (_busyFrames > mostFrames)
        Find(Kind::Endless, "her karede yeniden isteniyor: " + audio.Log.back());
}

/// It may change, fade and rest; but it has to be the place's, as loud as the player wants it, and last until its end.
void SoundWatch::JudgeMusic()
{
    constexpr float patience = 12, longestFrame = 0.1f;
    const bool isHeard = _client->Phase == Net::NetPhase::InWorld && _client->MapLoaded && !ZelkSettings::Mute();
    // A zone of -1 means that the map's own list of music applies; ZoneAt may replace it with the
    // zone's music.
    std::pair<std::string, int32_t> place{_client->MapName, -1};
    if (isHeard && _client->Self)
        SoundLib::ZoneAt(place.first, _client->Self->Pos2(), place.second);
    // _place has to be updated before IsRightMusic runs, as that reads it.
    const bool hasMoved = std::exchange(_place, place) != place;
    // IsRightMusic is called first, even when nothing can be heard, because it also tracks the
    // playing music and its end. A move to another place restarts the patience.
    const bool isWrong = !IsRightMusic() && !hasMoved && isHeard;
    // Capping each frame at 0.1 seconds keeps a long hitch from using up the patience: a stall of
    // 5 seconds adds only 0.1.
    _wrongFor = isWrong ? _wrongFor + std::min(Time::UnscaledDelta(), longestFrame) : 0;
    if (_wrongFor > patience)
        Find(Kind::Music, Format("{0}: müzik {1}, kazanç {2:0.00}, düzey {3}", place.first, _track,
                                 ZelkAudio::Instance->MusicGain(), ZelkSettings::MusicVolume()));
}

bool SoundWatch::IsRightMusic()
{
    const ZelkAudio& audio = *ZelkAudio::Instance;
    const double now = Time::Unscaled();
    const int32_t track = audio.PlayingMusicId(), starts = audio.MusicStarts;
    const bool isOther = std::exchange(_track, track) != track, isAnew = std::exchange(_starts, starts) != starts;
    // A new start of the same track also sets a new end. Without a clip the length is 0, so the
    // track ends at once.
    if ((isOther || isAnew) && track >= 0) {    // the next map may play the same
        const auto clip = SoundLib::MusicClip(track);
        _trackEnds = now + (clip ? clip->Length : 0);
    }
    const auto& [map, ofZone] = _place;
    const auto tracks = SoundLib::SceneMusic(map);
    if (_track < 0) {    // between two plays, after the last, or there is none
        // Silence is fine for a track without music or with a loop count, and otherwise from the
        // fade-out before the end until the interval has passed. A 60 second clip started at 100
        // with an interval of 30 may be silent until 190.
        const auto mayRest = [&](const Audio::ZelkSceneMusic& each) {
            return !SoundLib::HasMusic(each.MusicId) || each.LoopCount > 0    // even a pause of the last map goes on
                   || (now > _trackEnds - ZelkAudio::MusicFadeOut && now < _trackEnds + each.IntervalSeconds);
        };
        // One track of the map that may rest is enough to allow silence, but a zone's music may be
        // absent only if it doesn't exist.
        return ofZone < 0 ? tracks.empty() || std::ranges::any_of(tracks, mayRest) : !SoundLib::HasMusic(ofZone);
    }
    const bool isOfPlace =
        ofZone >= 0 ? _track == ofZone : std::ranges::count(tracks, _track, &Audio::ZelkSceneMusic::MusicId) > 0;
    // A fade fails this comparison as well; it passes unreported because JudgeMusic waits 12
    // seconds.
    return isOfPlace && std::abs(audio.MusicGain() - ZelkSettings::MusicVolume() / 100) < 0.01f;
}

}
