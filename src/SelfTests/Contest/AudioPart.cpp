#include "Engine/Audio/AudioClip.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Audio/ZelkActorSoundLib.h"
#include "Presentation/Audio/ZelkActorSounds.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Audio::ZelkActorSound;
using Audio::ZelkActorSounds;
using Audio::ZelkAudio;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace ActorSoundLib = Audio::ZelkActorSoundLib;
namespace SoundLib = Audio::ZelkSoundLib;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

/// The music of maps and of their zones, the sounds of a fight and of feet, and silence.
class AudioTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    Routine Music(int32_t scene);
    Routine Zone();
    std::optional<Vec2> PlaceIn(int32_t zone) const;    // where one can walk; -1: in none
    Routine Fight();
    Routine Engage();
    void Blows();
    Routine Footsteps();
    Routine Mute();

    static ZelkAudio& Heard() { return *ZelkAudio::Instance; }
    static ZelkActorSounds& Actors() { return *ZelkActorSounds::Instance; }
    const ZelkActorSound* OwnSounds() const
    {
        const auto* const own = Game::ZelkClassCatalog::Get(client->Self->profession);
        return own && own->artModelId >= 0 ? ActorSoundLib::Find(uint32_t(own->artModelId)) : nullptr;
    }
    Npc _monster;
};

const SocialPart::Entry<AudioTest> entry("ses");

Routine AudioTest::Play()
{
    if (!ZelkAudio::Instance || !ZelkActorSounds::Instance)
        co_return Fail("ZelkAudio sahnede yok ya da ZelkActorSounds yok");
    undo.Setting(ZelkSettings::KMute, false);
    Step(Format("ses ayarları: müzik {0}, efekt {1}, kapalı {2}", ZelkSettings::MusicVolume(), ZelkSettings::EffectVolume(),
                ZelkSettings::Mute()));
    Tables();
    co_await Music(2);
    co_await Music(1);
    co_await Zone();
    co_await Fight();
    co_await Footsteps();
    co_await Mute();
    json.Set("played", Heard().EffectSoundsPlayed);
    json.Set("musicStarts", Heard().MusicStarts)
        .Set("actorSounds", Actors().BeHitSounds + Actors().DieSounds + Actors().AttackShouts);
}

void AudioTest::Tables()
{
    std::vector<std::string> missing;
    for (const auto& [id, box] : SoundLib::Boxes())
        if (box.Files.empty() || (box.Files[0] != "-" && !SoundLib::BoxClip(&box, 0)))
            missing.push_back(Format("kutu {0}", id));
    for (const auto& [id, file] : SoundLib::Music())
        if (const auto clip = SoundLib::MusicClip(id); !clip || clip->Length < 1)
            missing.push_back(file);
    for (const auto& [id, sound] : SoundLib::EffectSounds())
        if (!SoundLib::Boxes().contains(sound.Box))
            missing.push_back(Format("efekt {0} → kutu {1}", id, sound.Box));
    Check(missing.empty() && !SoundLib::Boxes().empty() && !SoundLib::Music().empty(),
          Format("{0} kutu, {1} parça, {2} efekt sesi, {3} aktör {4}", SoundLib::Boxes().size(), SoundLib::Music().size(),
                 SoundLib::EffectSounds().size(), ActorSoundLib::Actors().size(), Base::Join(missing, ", ")));
}

// ---- music

Routine AudioTest::Music(int32_t scene)
{
    constexpr float rise = 0.2f;
    co_await Goto(scene);
    const auto tracks = SoundLib::SceneMusic(client->MapName);
    const auto fits = [&] {
        return std::ranges::count(tracks, Heard().PlayingMusicId(), &Audio::ZelkSceneMusic::MusicId) > 0
               && Heard().PlayingMusicId() == Heard().CurrentMusicId();
    };
    float lowest = 1;
    const auto rises = [&] { return Heard().MusicGain() > (lowest = std::min(lowest, Heard().MusicGain())) + rise; };
    co_await WaitFor([&] { return rises() && fits(); }, 20, Format("sahne {0} ({1}) müziği açılıyor", scene, client->MapName));
    Mark(Format("music{0}", scene), fits(),
         Format("sahne {0} ({1}) → müzik {2} '{3}'", scene, client->MapName, Heard().PlayingMusicId(),
                Heard().LastMusicFile().value_or("")));
    Mark("fadeIn", Heard().MusicGain() > lowest,
         Format("açılma: kazanç {0:0.00} → {1:0.00} (5 sn)", lowest, Heard().MusicGain()));
    if (scene == 1)
        co_await Shot("ses_sahne1_muzik");
}

std::optional<Base::Vec2> AudioTest::PlaceIn(int32_t zone) const
{
    constexpr float step = 4;
    for (float x = step; x < 960; x += step)
        for (float z = step; z < 960; z += step)
            if (int32_t music = -1; SoundLib::ZoneAt(client->MapName, {x, z}, music) == zone && client->IsWalkable(x, z))
                return Vec2{x, z};
    return {};
}

Routine AudioTest::Zone()
{
    const auto zones = SoundLib::Zones().find(client->MapName);
    if (zones == SoundLib::Zones().end() || zones->second.empty())
        co_return Fail(client->MapName + ": müzik bölgesi yok");
    const SoundLib::Zone zone = zones->second.front();
    const int32_t outside = Heard().PlayingMusicId();
    for (const auto& [id, music] : {std::pair(zone.Id, zone.MusicId), std::pair(-1, outside)}) {
        const auto place = PlaceIn(id);
        if (!place)
            co_return Fail("bölge sınaması için yürünebilir nokta bulunamadı");
        co_await Tp(*place);
        const auto plays = [&] { return Heard().CurrentZoneId == id && Heard().PlayingMusicId() == music; };
        co_await Await(plays, 15);
        Mark(id < 0 ? "zoneOut" : "zoneIn", plays(),
             Format(id < 0 ? "bölge dışı → müzik {1} '{2}'" : "bölge {0} → müzik {1} '{2}' (harita müziği {3}'ün yerine)", id,
                    Heard().PlayingMusicId(), Heard().LastMusicFile().value_or(""), outside));
        if (id >= 0)
            co_await Shot(Format("ses_bolge{0}_muzik", id));
    }
}

// ---- a fight

Routine AudioTest::Fight()
{
    co_await Goto(31);
    co_await Tp({192, 120}, 2);
    Chat(".god 1");
    co_await Engage();
    if (!_monster)
        co_return;
    co_await WaitFor([this] { return !_monster || _monster->dead; }, 40, "canavar öldü");
    Blows();
    Check((!OwnSounds() || OwnSounds()->Attack < 0) || Actors().AttackRolls > 0,
          Format("saldırı naraşı: {0} saldırı, {1} nara (%25 olasılık)", Actors().AttackRolls, Actors().AttackShouts));
    client->combat->CancelEngage();
}

Routine AudioTest::Engage()
{
    co_await WaitFor([this] { return bool(_monster = NearestMonster()); }, 25, "yakında canavar");
    if (!_monster)
        co_return;
    const int32_t played = Heard().EffectSoundsPlayed;
    Sends("A canavara saldırır: " + _monster->displayName,
          [this](std::string& why) { return client->combat->Attack(_monster, why); });
    co_await WaitFor([&] { return Heard().EffectSoundsPlayed > played; }, 15, "savaşçı saldırı efekti sesi");
    co_await Shot("ses_saldiri_efekt");
}

/// What is heard of somebody who is struck, poisoned or killed. The dead monster lends its body to one that has all sounds.
void AudioTest::Blows()
{
    constexpr int32_t hit = 1, killed = -1;
    const auto& actors = ActorSoundLib::Actors();
    const auto voice =
        std::ranges::find_if(actors, [](const auto& each) { return each.second.BeHit >= 0 && each.second.Die >= 0; });
    if (!_monster || voice == actors.end())
        return Fail("ölü canavar ya da sesli aktör yok");
    Restores body;
    body.Set(_monster, &Game::ZelkNpc::artModelId, voice->first);
    const int32_t hurt = Actors().BeHitSounds, died = Actors().DieSounds;
    for (const auto& [type, state] :
         {std::pair(0, hit), std::pair(0, killed), std::pair(ZelkActorSounds::DamageTypeToxin, hit)}) {
        Net::DamageEvent damage{.TargetCrid = _monster->crid};
        damage.Info.Value = -1;
        damage.Info.DamageType = decltype(damage.Info.DamageType)(type);
        damage.Info.BeHitState = decltype(damage.Info.BeHitState)(state);
        Inject(damage);
    }
    Check(Actors().BeHitSounds == hurt + 2 && Actors().DieSounds == died + 1 && Actors().LastDieActor == voice->first,
          Format("aktör {0} hasar paketleri (yerel): vuruluş {1} (2 bekleniyor, zehir tıkı sessiz), ölüm {2}", voice->first,
                 Actors().BeHitSounds - hurt, Actors().DieSounds - died));
}

Routine AudioTest::Footsteps()
{
    constexpr float way = 12;
    const std::string* const figure = Game::ZelkClassCatalog::FigureOf(client->Self->profession);
    if (!figure || !ActorSoundLib::RunCycle(*figure) || !OwnSounds() || OwnSounds()->Shoes < 0)
        co_return Skip("ayak sesi", "bu karakterin figüründe ayak sesi karesi yok");
    co_await Seconds(1);
    const int32_t steps = Actors().FootstepSounds;
    float turn = 0;
    while (turn < 360 && !WalkTo(Here() + Heading(turn) * way))
        turn += 22.5f;
    co_await Seconds(2.5);
    Mark("footsteps", Actors().FootstepSounds > steps + 1, Format("koşu ayak sesi: {0} adım", Actors().FootstepSounds - steps));
}

Routine AudioTest::Mute()
{
    co_await Engage();
    ZelkSettings::SetMute(true);
    co_await Seconds(0.5);
    const int32_t played = Heard().EffectSoundsPlayed;
    co_await Seconds(3);
    Mark("mute", Heard().PlayingMusicId() == -1 && Heard().EffectSoundsPlayed == played,
         Format("a_Mute=1: müzik durdu ({0}), saldırı sürerken yeni efekt sesi yok ({1})", Heard().PlayingMusicId(),
                Heard().EffectSoundsPlayed - played));
    ZelkSettings::SetMute(false);
    co_await WaitFor([] { return Heard().PlayingMusicId() >= 0; }, 12, "ses açılınca sahne müziği yeniden başladı");
    client->combat->CancelEngage();
    Chat(".god 0");
}

}

}
