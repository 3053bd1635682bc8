/*
 * Tests sound in two stages. AudioUnit needs no server: it checks the sound tables, known entries
 * in them and the settings' file. Play then goes through the world, where Music, Zone, Fight,
 * Footsteps and Mute compare what ZelkAudio and ZelkActorSounds report, by counters, the playing
 * track and log lines, with what the tables say. Zone relies on the scene that the last Music call
 * entered, and Footsteps and Mute on the one that Fight went to. Engage is shared by Fight and
 * Mute and leaves its target in _monster.
 */
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Audio/AudioClip.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkIniFile.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Audio/ZelkActorSoundLib.h"
#include "Presentation/Audio/ZelkActorSounds.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Audio::ZelkActorSound;
using Audio::ZelkActorSounds;
using Audio::ZelkAudio;
using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace ActorSoundLib = Audio::ZelkActorSoundLib;
namespace SoundLib = Audio::ZelkSoundLib;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

/// Of a line that tells of an effect's sound; -1 without one.
int32_t BoxOf(const std::string& line)
{
    // The space after the number belongs to the form: "kutu 9 'x'" gives 9, while a number that
    // ends the line isn't found. A number too large for ParseInt gives -1 as well.
    static const Base::Regex form("kutu (\\d+) ");
    const auto found = form.Find(line);
    return found ? Base::ParseInt(found->Groups[1]).value_or(-1) : -1;
}

/// The music of maps and of their zones, the sounds of a fight and of feet, and silence. The tables and the settings come first.
class AudioTest final : public CraftPart {
    Routine Play() override;
    void AudioUnit();
    void Tables();
    void KnownSounds();
    void KnownActors();
    void SettingsFile();
    void ChangeSettings();
    void Import();

    Routine Music(int32_t scene);
    Routine Zone();
    std::optional<Vec2> PlaceIn(int32_t zone) const;    // where one can walk; -1: in none
    Routine Fight();
    static std::string OwnSwing(const LinesSince& log);
    // isHeard is asked again and again until it holds or the time is up, so the caller decides
    // which sound ends the wait.
    Routine Engage(Condition isHeard);
    void Blows();
    Routine Footsteps();
    Routine Mute();

    // Heard and Actors may be called only after Play has found both instances. AudioUnit runs
    // before that and uses neither.
    static ZelkAudio& Heard() { return *ZelkAudio::Instance; }
    static ZelkActorSounds& Actors() { return *ZelkActorSounds::Instance; }
    const ZelkActorSound* OwnSounds() const
    {
        const auto* const own = Game::ZelkClassCatalog::Get(client->Self->profession);
        // A negative model number has to be caught before the cast, which would turn -1 into
        // 4294967295. Callers must expect null.
        return own && own->artModelId >= 0 ? ActorSoundLib::Find(uint32_t(own->artModelId)) : nullptr;
    }
    // Filled by Engage and null if no monster came near, hence the tests in Fight and Blows.
    Npc _monster;
};

const SocialPart::Entry<AudioTest> audioTest("ses");

Routine AudioTest::Play()
{
    // Only the difference is reported, so failures from before this part don't count as those of
    // the tables and settings.
    const size_t failures = FailCount();
    AudioUnit();
    json.Set("unitFails", int32_t(FailCount() - failures));
    if (!ZelkAudio::Instance)
        co_return Fail("ZelkAudio sahnede yok");
    if (!ZelkActorSounds::Instance)
        co_return Fail("ZelkActorSounds yok");
    // Without this a player who has muted the game would fail each step that listens.
    undo.Setting(ZelkSettings::KMute, false);
    Step(Format("ses ayarları ({0}): müzik {1}, efekt {2}, kapalı {3}", ZelkSettings::FilePath(), ZelkSettings::MusicVolume(),
                ZelkSettings::EffectVolume(), ZelkSettings::Mute()));
    // Remembered because the steps below change the scene several times.
    const int32_t home = client->SceneId;
    // Scene 2 first, so that scene 1 is entered anew wherever the test began, and its music has to
    // fade in. Zone then works in scene 1.
    co_await Music(2);
    co_await Music(1);
    co_await Zone();
    co_await Fight();
    co_await Footsteps();
    co_await Mute();
    co_await Goto(home);
    Step("ses günlüğü (son 25): " + LastLines(Heard().Log, 25));
    json.Set("played", Heard().EffectSoundsPlayed);
    json.Set("musicStarts", Heard().MusicStarts)
        .Set("actorSounds",
             Actors().BeHitSounds + Actors().DieSounds + Actors().AttackShouts + Actors().IdleSounds + Actors().FootstepSounds);
}

// ---- without the server

void AudioTest::AudioUnit()
{
    Tables();
    KnownSounds();
    KnownActors();
    SettingsFile();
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
    // Empty tables would leave nothing missing, so boxes and tracks must be there as well.
    Check(missing.empty() && !SoundLib::Boxes().empty() && !SoundLib::Music().empty(),
          Format("{0} kutu, {1} parça, {2} efekt sesi, {3} aktör {4}", SoundLib::Boxes().size(), SoundLib::Music().size(),
                 SoundLib::EffectSounds().size(), ActorSoundLib::Actors().size(), Base::Join(missing, ", ")));
}

/// What the game's whole tables hold.
void AudioTest::KnownSounds()
{
    constexpr size_t allBoxes = 421, allTracks = 20, allEffects = 565;
    const auto& boxes = SoundLib::Boxes();
    // Answers for a missing number too, so that the report can be written when the tables hold
    // less.
    const auto nameOf = [&](int32_t id) { return boxes.contains(id) ? boxes.at(id).Name : "yok"; };
    CheckWhole(boxes.size(), allBoxes, Format("snd.lib kutuları: {0} (9 '{1}', 313 '{2}')", boxes.size(), nameOf(9), nameOf(313)),
               nameOf(9) == "YX_Zhanshi_Putonggongji1" && nameOf(313) == "YX_UI_Dakaijiemian");

    const auto& tracks = SoundLib::Music();
    const auto trackOf = [&](int32_t id) { return tracks.contains(id) ? tracks.at(id) : "yok"; };
    // Whole means just the full number of tracks; the checks of single maps and lengths at the end
    // depend on it.
    const bool isWhole = tracks.size() == allTracks;
    CheckWhole(tracks.size(), allTracks, Format("Music.idx: {0} parça (4 {1}, 1 {2})", tracks.size(), trackOf(4), trackOf(1)),
               trackOf(4) == "yy_changjing_zhucheng.ogg" && trackOf(1) == "yy_changjing_denglujiemian.ogg");

    const auto& effects = SoundLib::EffectSounds();
    const auto boxOf = [&](int32_t id) { return effects.contains(id) ? effects.at(id).Box : -1; };
    CheckWhole(effects.size(), allEffects,
               Format("efekt sesleri: {0} (30135 → kutu {1}, 30224 → kutu {2})", effects.size(), boxOf(30135), boxOf(30224)),
               boxOf(30135) == 9 && boxOf(30224) == 0);

    const auto login = SoundLib::SceneMusic(SoundLib::LoginMap);
    // 0 stands for a map without music and goes on to HasMusic, which decides.
    const int32_t loginTrack = login.empty() ? 0 : login[0].MusicId;
    Check(SoundLib::HasMusic(loginTrack), Format("giriş ekranı (LOGO) müziği = {0}", loginTrack));
    if (!isWhole)
        return Skip("giriş müziğinin numarası, şehrin müziği ve bölgeleri, iki sesin uzunluğu", "sesler örnek veriden");
    Check(loginTrack == 1, "giriş ekranı (LOGO) müziği = 1 Denglujiemian");
    const auto city = SoundLib::SceneMusic("01_ZhuCheng_003");
    Check(city.size() == 1 && city[0].MusicId == 4 && city[0].LoopCount == 0 && city[0].IntervalSeconds == 60,
          "sahne müziği 01_ZhuCheng_003 = 4, döngü 0, aralık 60");
    // ZoneAt returns the zone and writes its music into the last argument. They start at -1 so
    // that a value left untouched can be told from music 0, which zone 7 really has.
    int32_t inside = -1, outside = -1, boss = -1;
    const int32_t zone = SoundLib::ZoneAt("01_ZhuCheng_003", {150, 100}, inside),
                  none = SoundLib::ZoneAt("01_ZhuCheng_003", {10, 10}, outside),
                  room = SoundLib::ZoneAt("32_bossfangjian_001", {130, 120}, boss);
    // The point (10,10) lies in no zone, and there ZoneAt must return -1.
    Check(zone == 7 && inside == 0 && none == -1 && room == 4 && boss == 14,
          Format("bölge müziği: 01_ZhuCheng_003 (150,100) → bölge {0} müzik {1}; (10,10) → {2}; 32_bossfangjian_001 (130,120) → "
                 "bölge {3} müzik {4}",
                 zone, inside, none, room, boss));
    // The box may be absent, so at() is reached only after contains().
    const auto swing = boxes.contains(9) ? SoundLib::BoxClip(&boxes.at(9), 0) : nullptr, music = SoundLib::MusicClip(4);
    Check(swing && swing->Length > 0.1f && music && music->Length > 30,
          Format("ses dosyaları yüklendi: {0:0.00} sn, {1:0} sn", swing ? swing->Length : 0, music ? music->Length : 0));
}

void AudioTest::KnownActors()
{
    constexpr size_t allActors = 1093;
    // A missing actor is replaced by an empty record: its values then fail the comparison and show
    // up in the report, where a null pointer would end the run.
    const ZelkActorSound none, *const fighter = ActorSoundLib::Find(3), *const monster = ActorSoundLib::Find(112);
    const ZelkActorSound &a = fighter ? *fighter : none, &b = monster ? *monster : none;
    CheckWhole(
        ActorSoundLib::Actors().size(), allActors,
        Format("Actor.idx sesleri: {0} aktör (3 savaşçı: vuruluş {1} saldırı {2} ayak {3}; 112 canavar: ölüm {4} vuruluş {5} "
               "saldırı {6})",
               ActorSoundLib::Actors().size(), a.BeHit, a.Attack, a.Shoes, b.Die, b.BeHit, b.Attack),
        a.BeHit == 100 && a.Attack == 96 && a.Shoes == 108 && a.Die == -1 && b.Die == 405 && b.BeHit == 404 && b.Attack == 403);

    const bool isWhole = ActorSoundLib::Actors().size() == allActors;    // elsewhere every figure has steps
    const auto* const run = ActorSoundLib::RunCycle("C_ZhuJue_NanZhanShi_001");
    const std::string steps = run ? List(run->Times, ",", "{0:0.0000}") + Format(" / {0:0.0000}", run->Duration) : "yok";
    // Times within a hundredth of a second count as equal: 0.34 passes for 0.3333, 0.35 doesn't.
    // RunCycle must find nothing for the second figure, but only where the tables are whole.
    Check(run && run->Times.size() == 2 && ZtlNear(run->Times[0], 0.3333f, 0.01f) && ZtlNear(run->Duration, 0.7333f, 0.01f)
              && (!isWhole || !ActorSoundLib::RunCycle("C_ZhuJue_NvQuanShi_001")),
          "koşu ayak sesi kareleri: savaşçı " + steps + " sn, NvQuanShi yok (orijinal figürde MOVE karesi yok)");
}

// ---- the settings' file, with one of its own

void AudioTest::SettingsFile()
{
    const Base::Files::TemporaryFolder folder;
    // Declared after the folder and so destroyed before it: the settings leave the temporary file
    // while its folder is still there.
    Restores file;
    file.Later([] {
        // The path goes first, because Load then reads from it.
        ZelkSettings::SetFilePath({});
        ZelkSettings::Load();
    });
    // Neither the file nor its folder p21_ayar exists yet. The values must therefore be the
    // defaults, and the Save in ChangeSettings has to create what is missing.
    ZelkSettings::Load((folder.At() / "p21_ayar" / "GameOption.cfg").string());
    Check(ZelkSettings::MusicVolume() == 70 && ZelkSettings::EffectVolume() == 70 && !ZelkSettings::Mute()
              && ZelkSettings::VisibleRange() == 160 && ZelkSettings::ShadowLevel() == 2
              && ZelkSettings::DefaultValue(ZelkSettings::KWidth) == "800",
          Format(
              "dosya yokken varsayılanlar (DefaultOptionConfig): müzik {0}, efekt {1}, kapalı {2}, görüş {3}, gölge {4}, {5}x{6}",
              ZelkSettings::MusicVolume(), ZelkSettings::EffectVolume(), ZelkSettings::Mute(), ZelkSettings::VisibleRange(),
              ZelkSettings::ShadowLevel(), ZelkSettings::WindowWidth(), ZelkSettings::WindowHeight()));
    ChangeSettings();

    const std::string older = (folder.At() / "eski_GameOption.cfg").string();
    // The volume of 150 lies beyond the limit and must arrive as 100, while 35 and 200 must be
    // taken as they are. The shortcut's key occurs only here, so its value can't come from an
    // earlier step.
    Base::Files::Write(older, "[Audio]\r\na_MusicVolume=35.000000\r\na_EffectVolume=150.000000\r\na_Mute=1\r\n[UI]\r\n"
                              "ui_VisibleRange=200.000000\r\n[SHORTCUT]\r\nP21_ESKI=4,5,6\r\n");
    Check(ZelkSettings::ImportFrom(older) && ZelkSettings::MusicVolume() == 35 && ZelkSettings::EffectVolume() == 100
              && ZelkSettings::Mute() && ZelkSettings::VisibleRange() == 200 && ZelkSettings::GetShortcut("P21_ESKI") == "4,5,6",
          Format("eski bir GameOption.cfg içe aktarıldı (müzik {0}, efekt {1}, görüş {2})", ZelkSettings::MusicVolume(),
                 ZelkSettings::EffectVolume(), ZelkSettings::VisibleRange()));
    Import();
}

void AudioTest::ChangeSettings()
{
    std::vector<std::string> changed;
    // Keeps a key once, however often it is reported. The count of 1 at the end therefore says
    // that a change was heard at all, not that it was heard only once.
    const Base::Subscription heard = ZelkSettings::Changed.Subscribe([&](const std::string& key) {
        if (std::ranges::count(changed, key) == 0)
            changed.push_back(key);
    });
    // Two of the values are out of range on purpose: the volume of 150 must end at 100 and the
    // range of 50 at 110.
    ZelkSettings::SetMusicVolume(150);
    ZelkSettings::SetEffectVolume(33);
    ZelkSettings::SetMute(true);
    ZelkSettings::SetVisibleRange(50);
    ZelkSettings::SetParticleLevel(1);
    ZelkSettings::SetShortcut("P21_TEST", "1,2,3");
    Check(ZelkSettings::MusicVolume() == 100 && ZelkSettings::VisibleRange() == 110,
          Format("sınırlar: müzik 150 → {0}, görüş 50 → {1}", ZelkSettings::MusicVolume(), ZelkSettings::VisibleRange()));

    // Kept for reading the file directly and for loading it again.
    const std::string path = ZelkSettings::FilePath();
    Check(ZelkSettings::Save() && Base::Files::Exists(ZelkSettings::FilePath()), "kaydet: " + ZelkSettings::LastNote);
    const std::string text = Base::Files::Read(path);
    // The text itself is searched, since a wrong key or number format would go unseen if the
    // program only read back what it wrote. The volumes must have six decimals, and the mute is
    // written as 1.
    Check(std::ranges::all_of(std::initializer_list<const char*>{"[Audio]", "a_MusicVolume=100.000000",
                                                                 "a_EffectVolume=33.000000", "a_Mute=1", "[Graphic]",
                                                                 "r_ParticleLevel=1", "[UI]", "[SHORTCUT]"},
                              [&](const char* each) { return Contains(text, each); }),
          "dosya biçimi orijinal anahtarlarla ([Audio] a_MusicVolume=100.000000, a_Mute=1, [Graphic] r_ParticleLevel=1, "
          "[SHORTCUT])");
    ZelkSettings::Load(path);
    Check(ZelkSettings::MusicVolume() == 100 && ZelkSettings::EffectVolume() == 33 && ZelkSettings::Mute()
              && ZelkSettings::ParticleLevel() == 1 && ZelkSettings::GetShortcut("P21_TEST") == "1,2,3",
          "yeniden okuma aynı değerler (kalıcılık)");
    // The reset must reach sound and graphics alike: the volume goes from 100 back to 70, the mute
    // is lifted, and the particle level goes from 1 to 2.
    const int32_t reset = ZelkSettings::ResetGroup("AVSet");
    Check(reset >= 20 && ZelkSettings::MusicVolume() == 70 && !ZelkSettings::Mute() && ZelkSettings::ParticleLevel() == 2,
          Format("AVSet sayfası varsayılana döndü ({0} anahtar)", reset));
    Check(std::ranges::count(changed, ZelkSettings::KMusicVolume) == 1 && std::ranges::count(changed, ZelkSettings::KMute) == 1,
          "Changed olayı: " + List(std::span(changed).first(std::min<size_t>(changed.size(), 8)), ","));
}

void AudioTest::Import()
{
    const std::string original = client->clientRoot + "/data/GameOption.cfg";
    // With an empty root the path would point to /data at the top of the disk, so the root is
    // tested first.
    if (client->clientRoot.empty() || !Base::Files::Exists(original))
        return Skip("bu istemcinin kendi GameOption.cfg dosyası", "istemci klasöründe yok");
    const auto file = Settings::ZelkIniFile::Parse(Base::Files::ReadText(original));
    // Read by hand from the same file, to have a value to compare the import with. The import
    // limits it, so the expectation is clamped too: 120 in the file must arrive as 100.
    const float volume = Settings::ZelkIniFile::TryFloat(file.Get("Audio", ZelkSettings::KMusicVolume)).value_or(0);
    Check(ZelkSettings::ImportFrom(original)
              && Base::Approximately(ZelkSettings::MusicVolume(), std::clamp(volume, 0.0f, 100.0f)),
          Format("orijinal GameOption.cfg içe aktarıldı (a_MusicVolume {0} → {1}, ui_VisibleRange {2})", volume,
                 ZelkSettings::MusicVolume(), ZelkSettings::VisibleRange()));
}

// ---- music

Routine AudioTest::Music(int32_t scene)
{
    constexpr float rise = 0.2f, floor = 0.19f;    // no fade begins out of silence
    co_await Goto(scene);
    const auto tracks = SoundLib::SceneMusic(client->MapName);
    // The track must belong to this map and also be the one that is wanted now; while the old
    // map's track still plays, one of the two is false.
    const auto fits = [&] {
        return std::ranges::count(tracks, Heard().PlayingMusicId(), &Audio::ZelkSceneMusic::MusicId) > 0
               && Heard().PlayingMusicId() == Heard().CurrentMusicId();
    };
    float lowest = 1;
    // Keeps the lowest gain seen so far and waits until the gain is 0.2 above it. Gains of 0.5,
    // 0.2, 0.3 and 0.41 hold at the last, with 0.2 as the lowest. It is asked only while fits()
    // holds, so the fading of the old track doesn't lower the minimum.
    const auto rises = [&] { return Heard().MusicGain() > (lowest = std::min(lowest, Heard().MusicGain())) + rise; };
    co_await WaitFor([&] { return fits() && rises(); }, 20, Format("sahne {0} ({1}) müziği açılıyor", scene, client->MapName));
    Mark(Format("music{0}", scene), fits(),
         Format("sahne {0} ({1}) → müzik {2} '{3}'", scene, client->MapName, Heard().PlayingMusicId(),
                Heard().LastMusicFile().value_or("")));
    // If no fitting track was ever heard, lowest is still 1 and the mark fails. A fade that starts
    // below the floor fails as well.
    Mark("fadeIn", Heard().MusicGain() > lowest && lowest >= floor,
         Format("açılma: kazanç {0:0.00} → {1:0.00} (20'den {2:0}'e 5 sn)", lowest, Heard().MusicGain(),
                ZelkSettings::MusicVolume()));
    // One picture is enough, and it is taken in scene 1.
    if (scene != 1)
        co_return;
    Frame(9, 30, 40);
    co_await Shot("ses_sahne1_muzik");
}

std::optional<Base::Vec2> AudioTest::PlaceIn(int32_t zone) const
{
    constexpr float step = 4;
    // Tries points 4 apart, from 4 to 956 both ways, and takes the first that lies in the zone and
    // can be walked on. A zone narrower than the step can be missed, and the result is then empty.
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
    // A copy, so that nothing here depends on the table during the waits.
    const SoundLib::Zone zone = zones->second.front();
    // The map's own track, read before the first move; it must come back once the zone is left.
    const int32_t outside = Heard().PlayingMusicId();
    // Into the zone first, then out of it. The -1 is what ZoneAt gives outside, so PlaceIn finds
    // that place in the same way.
    for (const auto& [id, music] : {std::pair(zone.Id, zone.MusicId), std::pair(-1, outside)}) {
        const auto place = PlaceIn(id);
        if (!place)
            co_return Fail("bölge sınaması için yürünebilir nokta bulunamadı");
        co_await Tp(*place);
        // Zone and track are both asked, as the zone is known before its music has taken over.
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
    // Stays on through the later steps, until Mute ends it.
    Chat(".god 1");
    // Begins after the teleport, so that sounds from before don't count as heard in this fight.
    const LinesSince log(Heard().Log);
    co_await Engage([&log] { return !OwnSwing(log).empty(); });
    if (!_monster)
        co_return;
    const std::string swing = OwnSwing(log);
    Mark("effect", !swing.empty(), "beceri/saldırı efekti sesi: " + (swing.empty() ? "yok" : swing));
    json.Set("effectBox", swing.empty() ? -1 : BoxOf(swing));

    // Noted while the monster is there: it may be gone after its death, and Blows lends its body
    // another number.
    const uint32_t actor = _monster->artModelId;
    const ZelkActorSound* const voice = ActorSoundLib::Find(actor);
    Step(Format("canavar aktörü {0}: {1}", actor,
                voice
                    ? Format("ölüm {0} vuruluş {1} saldırı {2} bekleme {3}", voice->Die, voice->BeHit, voice->Attack, voice->Idle)
                    : "ses kaydı yok"));
    // A monster that has vanished counts as dead.
    co_await WaitFor([this] { return !_monster || _monster->dead; }, 40, "canavar öldü");
    // Leaves the sound of the death time to be counted.
    co_await Seconds(0.5);
    // Only a monster that has such a sound in the table can be held to it; for the others a note
    // takes the mark's place. The same goes for the sound of death below.
    if (voice && voice->BeHit >= 0)
        Mark("behit", Actors().BeHitSounds >= 1 && log.Count("aktör sesi (vuruluş)") > 0,
             Format("vuruluş sesi: {0} kez (son aktör {1})", Actors().BeHitSounds, Actors().LastBeHitActor));
    else
        Step("bu canavarın vuruluş sesi yok (orijinal veride de yok)");
    if (voice && voice->Die >= 0)
        Mark("die", Actors().DieSounds >= 1 && Actors().LastDieActor == actor,
             Format("ölüm sesi: {0} kez (aktör {1}, kutu {2})", Actors().DieSounds, Actors().LastDieActor, voice->Die));
    else
        Step(Format("ölüm sesi sınanmadı (kayıt {0}, öldü {1})", voice ? voice->Die : -1, !_monster || _monster->dead));
    // Needs the monster that has just been killed.
    Blows();
    // Whether a cry is heard is left to chance, so only the tries are asked for: AttackRolls must
    // have grown if either fighter has a sound of attack. If neither has one, the mark passes.
    Mark("shout", ((!OwnSounds() || OwnSounds()->Attack < 0) && (!voice || voice->Attack < 0)) || Actors().AttackRolls > 0,
         Format("saldırı naraşı: {0} saldırı, {1} nara (%25 olasılık)", Actors().AttackRolls, Actors().AttackShouts));
    client->combat->CancelEngage();
}

/// A line on the sound of the own blow: not on steps, cries or clicks. Empty: none yet.
std::string AudioTest::OwnSwing(const LinesSince& log)
{
    for (const std::string& line : log.Get())
        if (Contains(line, "efekt sesi: kutu ") && (Contains(line, "Zhanshi") || Contains(line, "'Savurma'")))
            return line;
    return {};
}

Routine AudioTest::Engage(Condition isHeard)
{
    // The condition itself stores the monster, so _monster is null after the wait if none came
    // within 25 seconds.
    co_await WaitFor([this] { return bool(_monster = NearestMonster()); }, 25, "yakında canavar");
    if (!_monster)
        co_return;
    Sends("A canavara saldırır: '" + _monster->displayName + "'", [this] { return client->combat->Attack(_monster); });
    // The condition is used up here; it may own its log, as the one from Mute does.
    co_await WaitFor(std::move(isHeard), 15, "savaşçı saldırı efekti sesi");
    Frame(7, 30, 35);
    co_await Shot("ses_saldiri_efekt");
}

/// What is heard of somebody who is struck, poisoned or killed. The dead monster lends its body to one that has all sounds.
void AudioTest::Blows()
{
    // The two states of a struck target that the loop sends, as values of BeHitState.
    constexpr int32_t hit = 1, killed = -1;
    const auto& actors = ActorSoundLib::Actors();
    // Any actor with both sounds will do, as the test is of the rules and not of one monster's
    // voice.
    const auto voice =
        std::ranges::find_if(actors, [](const auto& each) { return each.second.BeHit >= 0 && each.second.Die >= 0; });
    if (!_monster || voice == actors.end())
        return Fail("ölü canavar ya da sesli aktör yok");
    Restores body;
    // Restored when body goes out of scope, so the counts below must be checked before the end of
    // the method.
    body.Set(_monster, &Game::ZelkNpc::artModelId, voice->first);
    const int32_t hurt = Actors().BeHitSounds, died = Actors().DieSounds;
    // A plain hit, a plain kill and a hit by poison. The first two each give a sound of being
    // struck, the kill also one of dying, and the poison none: 1 + 1 + 0 = 2 struck and 0 + 1 + 0
    // = 1 died.
    for (const auto& [type, state] :
         {std::pair(0, hit), std::pair(0, killed), std::pair(ZelkActorSounds::DamageTypeToxin, hit)}) {
        Net::DamageEvent damage{.TargetCrid = _monster->crid};
        damage.Info.Value = -1;
        // Cast to the field's own type, whatever it is, so that one table of plain numbers serves
        // both fields.
        damage.Info.DamageType = decltype(damage.Info.DamageType)(type);
        damage.Info.BeHitState = decltype(damage.Info.BeHitState)(state);
        // Handed to this client alone; the server knows nothing of these blows.
        Inject(damage);
    }
    Check(Actors().BeHitSounds == hurt + 2 && Actors().DieSounds == died + 1 && Actors().LastBeHitActor == voice->first
              && Actors().LastDieActor == voice->first,
          Format("aktör {0} hasar paketleri (yerel): vuruluş {1} (2 bekleniyor, zehir tıkı sessiz), ölüm {2}", voice->first,
                 Actors().BeHitSounds - hurt, Actors().DieSounds - died));
}

Routine AudioTest::Footsteps()
{
    constexpr float way = 12;
    const std::string* const figure = Game::ZelkClassCatalog::FigureOf(client->Self->profession);
    // The order matters: the figure is dereferenced only once it is known to exist, and so are the
    // sounds.
    if (!figure || !ActorSoundLib::RunCycle(*figure) || !OwnSounds() || OwnSounds()->Shoes < 0)
        co_return Skip("ayak sesi", "bu karakterin figüründe ayak sesi karesi yok");
    // Lets steps from an earlier movement end before the count is taken.
    co_await Seconds(1);
    const int32_t steps = Actors().FootstepSounds;
    float turn = 0;
    // Tries up to 16 directions, 22.5 degrees apart, until a walk is accepted. A turn of 360
    // afterwards means that there was none, which the report shows.
    while (turn < 360 && !WalkTo(Here() + Heading(turn) * way))
        turn += 22.5f;
    // For the fighter's run of 0.7333 seconds with two steps, this is time for more than three
    // rounds if the way is long enough.
    co_await Seconds(2.5);
    // At least two new steps, as a single one could be a chance sound.
    Mark("footsteps", Actors().FootstepSounds > steps + 1,
         Format("koşu ayak sesi: {0} adım (kutu {1}, hareket {2})", Actors().FootstepSounds - steps, OwnSounds()->Shoes,
                turn < 360));
}

Routine AudioTest::Mute()
{
    // The log starts when the condition is made, before the attack, and lives inside it. Any
    // effect's sound will do here, not just the own blow, because the fight only has to be audible
    // before it is muted.
    co_await Engage([log = LinesSince(Heard().Log)] { return log.Count("efekt sesi: kutu ") > 0; });
    ZelkSettings::SetMute(true);
    // Sounds already on their way may still be counted; the number is taken after that.
    co_await Seconds(0.5);
    const int32_t played = Heard().EffectSoundsPlayed;
    // The attack goes on during these seconds, so an unchanged count is due to the mute and not to
    // a quiet fight.
    co_await Seconds(3);
    Mark("mute", Heard().PlayingMusicId() == -1 && Heard().EffectSoundsPlayed == played,
         Format("a_Mute=1: müzik durdu ({0}), saldırı sürerken yeni efekt sesi yok ({1})", Heard().PlayingMusicId(),
                Heard().EffectSoundsPlayed - played));
    ZelkSettings::SetMute(false);
    // Music has to start again by itself, without a change of scene.
    co_await WaitFor([] { return Heard().PlayingMusicId() >= 0; }, 12, "ses açılınca sahne müziği yeniden başladı");
    Mark("unmute", Heard().PlayingMusicId() >= 0,
         Format("a_Mute=0: müzik {0} '{1}'", Heard().PlayingMusicId(), Heard().LastMusicFile().value_or("")));
    // Ends the attack that Engage began and the state that Fight switched on, before Play goes
    // back to the first scene.
    client->combat->CancelEngage();
    Chat(".god 0");
}

}

}
