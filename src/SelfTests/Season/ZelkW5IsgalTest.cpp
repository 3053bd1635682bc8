/*
 * Checks the client side of a territory fight by injecting messages as if a server had sent them.
 * Steps first compares the message builders with fixed bytes, then runs the result window, the
 * score list, the notice band, the name colours and the closing phase. The phases share state:
 * Scores expects the personal score that Results leaves in the window, and Closed works on the
 * units and hooks that Plates sets up. Hooks and fake units are registered with undo.
 */
#include "Base/Bytes.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Combat/ZelkOccupyScene.h"
#include "Features/Social/ZelkOccupy.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Protocol/Game/Contest/OccupyMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Contest/ZelkW5OccupyResultUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkLabel;
using Game::ZelkOccupyScene;

/// A fight for a territory, without a server: its result window, what the band announces, and whose name has which colour.
class ZelkW5IsgalTest final : public Scenario {
    Routine Steps() override;
    Routine Results();
    Routine Scores();
    Routine Band();
    Routine Plates();
    Routine Closed();

    // Goes in as a raw network event, so the client's own handlers do the work; callers wait at
    // least a frame before looking at the outcome.
    void Hear(const SPackMessage& message) const { Inject(Net::RawGameEvent{.Msg = message}); }
    void Hear(std::string_view packet) const;    // as bytes in hexadecimal digits
    // The window is in the middle when its offset is zero, give or take 0.01.
    bool IsCentred() const { return _win->WindowRect->Position().Length() < 0.01f; }
    std::string Colour(uint32_t crid) const;
    void AddPlayer(uint32_t crid, std::string_view name, uint32_t guild, float side);
    void AddUnit(uint32_t crid, std::string_view name, uint32_t guild, bool isKeeper, float side);

    // Empty until Steps has found the window; the phases use it without a check.
    Ref<UI::ZelkW5OccupyResultUi> _win;
    // Filled by AddPlayer and AddUnit and read by the CorpsHook that Plates installs; an id that
    // is not in it has no guild.
    std::map<uint32_t, uint32_t> _guilds;    // by object
};

namespace {

// What servers send.
constexpr const char* StartInfo = "1A00433607 00FFFFFFFF05000000 04000000FFFFFFFFFFFFFFFF";
constexpr const char* PersonScore = "0C00433606 00020001000700";
constexpr const char* ScoreData = "00020003020 12C010241006200014B00000000000000 00";
constexpr const char* StartNow = "12004336040002000300D876000000000000";
constexpr const char* FunClosed = "0A0043360300FFFFFFFF";

// StartInfo names Defender and Own but not Third, which stands for a guild that is neither ours
// nor the defender.
constexpr uint32_t Own = 4, Defender = 5, Third = 7, NoGuild = ZelkOccupyScene::None;
// Player ids must stay below the unit ids: Plates takes every id up to Loner for a player when it
// picks the wanted colour.
constexpr uint32_t Friend = 960001, Enemy = 960002, Loner = 960003;
constexpr uint32_t DefendersFlag = 970001, OwnFlag = 970002, ThirdsFlag = 970003, FreeFlag = 970004, Keeper = 970005;
constexpr const char* OwnPlayerName = "Gökçeada";

const Scenario::Entry<ZelkW5IsgalTest> w5IsgalTest(
    {.Switch = "-zelkW5IsgalTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 5, .Label = "işgal: "});

// Collects digits in pairs and skips spaces, which may even split a pair: "1 A0 0" gives the bytes
// 1A and 00. A single digit left at the end is dropped, and a pair that starts with something
// other than a hex digit makes std::stoi throw.
std::string Bytes(std::string_view hex)
{
    std::string bytes;
    std::string digits;
    for (const char digit : hex)
        if (digit != ' ' && digits.append(1, digit).size() == 2)
            bytes += char(std::stoi(std::exchange(digits, {}), nullptr, 16));
    return bytes;
}

std::string Packet(const SPackMessage& message) { return message.ToArray(); }

}

// A packet is five 16-bit words, namely total size, Cmd and the three Paras, followed by the data
// from byte 10 on. The size word must equal the real length, so a digit lost from a constant
// throws here and does not reach the client as a shortened message.
void ZelkW5IsgalTest::Hear(std::string_view packet) const
{
    const std::string bytes = Bytes(packet);
    const auto word = [&](size_t at) { return Base::Load<uint16_t>(bytes, at); };
    if (word(0) != bytes.size())
        throw Base::ArgumentError(Format("SPACK boyu {0} ≠ {1}", word(0), bytes.size()));
    Hear(SPackMessage{.Cmd = word(2), .Para1 = word(4), .Para2 = word(6), .Para3 = word(8), .Data = bytes.substr(10)});
}

Routine ZelkW5IsgalTest::Steps()
{
    co_await Await(
        [] { return UI::ZelkW5OccupyResultUi::Instance && UI::ZelkW5PublicBand::Instance && ZelkOccupyScene::Instance; }, 10);
    _win = UI::ZelkW5OccupyResultUi::Instance;
    Check(_win && UI::ZelkW5PublicBand::Instance && ZelkOccupyScene::Instance && Systems::ZelkSystems::Instance->Occupy(),
          "katmanlar: pencere, bant, sahne, modül");
    // The phases dereference the window and the scene, so the run cannot go on without them.
    if (!_win || !ZelkOccupyScene::Instance)
        co_return;
    // The builders are compared with fixed bytes before any phase sends what they build, so a
    // wrong layout shows up here and not as a puzzling window error later.
    Check(Packet(OccupyMessages::StartInfo(Defender, Own, NoGuild, NoGuild)) == Bytes(StartInfo),
          "OccupyMessages.StartInfo = altın baytlar");
    Check(Packet(OccupyMessages::PersonScore(2, 1, 7)) == Bytes(PersonScore), "OccupyMessages.PersonScore = altın baytlar (u16)");
    // The window finds our own row in the score list by this name; Scores puts the same name into
    // its third row.
    undo.Set(UI::ZelkW5OccupyResultUi::SelfName, [] { return std::string(OwnPlayerName); });
    co_await Results();
    co_await Scores();
    co_await Band();
    co_await Plates();
    co_await Closed();
}

/// Figures alone open nothing; a result does, always in the middle.
Routine ZelkW5IsgalTest::Results()
{
    // Para2 is kills, Para3 deaths and the data holds the points, so {6, 2, 1} with 7 must appear
    // as Person(2) = 2, Person(3) = 1 and Person(1) = 7.
    Hear(PersonScore);
    co_await Frames(1);
    Check(_win->Person(1) == "7" && _win->Person(2) == "2" && _win->Person(3) == "1",
          "kişisel puan {6, 2, 1} + u16 7 → Puan " + _win->Person(1) + " · Öldüren " + _win->Person(2) + " · Ölüm "
              + _win->Person(3));
    Check(!_win->Open(), "veri pencereyi açmaz (yalnız ShowResult)");
    for (const uint16_t kind :
         {OccupyOp::DefendSuccess, OccupyOp::DefendFailed, OccupyOp::AttackSuccess, OccupyOp::AttackFailed, OccupyOp::Draw}) {
        constexpr uint32_t keeper = 30424;
        // Remembered before the message, so that the check can demand exactly one more opening for
        // each result, even though the window is already open from the second round on.
        const int32_t shows = _win->Shows;
        Hear(OccupyMessages::Public(kind, 0, {Defender, 120, Own, 80, NoGuild, 0, NoGuild, 0, keeper, 5}));
        co_await Frames(2);
        Check(_win->Open() && _win->LastKind == kind && _win->Shows == shows + 1 && IsCentred(),
              Format("sonuç {0}: açık, ortada", kind));
        co_await Shot(Format("isgal_sonuc_{0}", kind));
        // Moves the window off centre so that the next round passes only if a new result brings it
        // back. Draw comes last and is left where it is.
        if (kind != OccupyOp::Draw)
            _win->WindowRect->SetPosition({200, 50});
    }
    // Person(1) held 7 before the loop, so finding it empty now proves that a result clears the
    // old figures.
    Check(_win->RowsShown == 0 && _win->Person(1).empty() && _win->Person(4).empty(),
          Format("sonuç bayat satır / kişisel alan bırakmaz: {0} «{1}»", _win->RowsShown, _win->Person(1)));
    // Sent again because the results cleared it. Scores later expects this 7 to be still there.
    Hear(PersonScore);
    co_await Frames(1);
    Check(_win->Person(1) == "7", "sonuçtan sonra kişisel puan → " + _win->Person(1));
    Check(_win->Caption("PIC_PERSONAL") == "Kişisel Başarı" && _win->Caption("PIC_PERSON_2") == "Öldüren"
              && _win->Caption("PIC_PERSON_1") == UI::ZelkNoticeOut::T(34827),
          Format("resim yazıları W5 fontla: «{0}» «{1}» «{2}» «{3}» «{4}»", _win->Caption("PIC_PERSONAL"),
                 _win->Caption("PIC_PERSON_1"), _win->Caption("PIC_PERSON_2"), _win->Caption("PIC_PERSON_3"),
                 _win->Caption("PIC_PERSON_4")));
}

Routine ZelkW5IsgalTest::Scores()
{
    // One full row and one blank one. The blank row counts as well, which is why RowsShown must be
    // 2 further down.
    Check(OccupyMessages::ScoreListData({{"Ab", "K", 3, 2, 1, 300}, {}}) == Bytes(ScoreData), "ScoreListData = altın baytlar");
    Hear(OccupyMessages::Msg(OccupyOp::ScoreList, 0xFFFF, 0xFFFF, Bytes(ScoreData)));
    co_await Frames(1);
    // Columns are rank, name, class text, guild, kills, deaths and points. The row {"Ab", "K", 3,
    // 2, 1, 300} therefore ends in K|2|1|300, while class 3 appears as text 25504.
    Check(_win->RowsShown == 2 && _win->Row(0) == "1|Ab|" + UI::ZelkNoticeOut::T(25504) + "|K|2|1|300",
          "altın liste satır 1: " + _win->Row(0));
    // Neither row carries our own name, so the field for our rank shows the text for players who
    // are not listed.
    Check(_win->Person(4) == UI::ZelkNoticeOut::T(_win->NotListed), "listede yok → «" + _win->Person(4) + "» (92158)");

    // Seventeen names, two more than the window shows, with our own at index 2 so that the
    // expected rank is 3.
    constexpr const char* names[] = {"Atalay", "Bengü", OwnPlayerName, "Duygu", "Emre",  "Ferhat", "Gonca", "Hakan", "Irmak",
                                     "İlkay",  "Jale",  "Kerem",       "Lale",  "Murat", "Nehir",  "Orkun", "Pelin"};
    constexpr uint8_t professions[] = {0, 9, 2, 4, 13, 6, 8, 1, 10, 12, 5, 14, 3, 0, 9, 2, 4};
    std::vector<OccupyScoreRow> rows;
    // Points fall by 37 a row, from 900 to 308, and kills from 20 to 4, so the list is already in
    // ranking order and row i must show rank i + 1.
    for (size_t i = 0; i < std::size(names); i++)
        rows.push_back({names[i], i % 2 == 1 ? "Bozkır" : "Ayyıldız", professions[i], uint8_t(20 - i), uint8_t(i % 5),
                        uint16_t(900 - 37 * i)});
    Hear(OccupyMessages::ScoreList(rows));
    co_await Frames(1);
    // Index 14 is the last row that fits and must carry rank 15; index 15 must come back empty,
    // not as a sixteenth row.
    Check(_win->RowsShown == _win->MaxRows && _win->Row(14).starts_with(Format("15|{0}|", names[14])) && _win->Row(15).empty(),
          "17 satır → 15 gösterilir: son «" + _win->Row(14) + "»");
    Check(_win->Person(4) == "3", Format("kendi sırası «{0}» → {1}", OwnPlayerName, _win->Person(4)));
    for (int i = 0; i < 6; i++) {
        const std::string row = _win->Row(i);
        // Column 2 of the split row is the class text, compared with the text that the window's
        // own mapping gives for the number sent.
        Check(Base::Split(row, '|').at(2) == UI::ZelkNoticeOut::T(_win->ProfessionTextId(professions[i])),
              Format("satır {0} sınıf {1} → {2}", i + 1, professions[i], row));
    }
    co_await Shot("isgal_liste");

    _win->Close();
    co_await Frames(1);
    // Closing keeps the figures, unlike a new result, which clears them.
    Check(!_win->Open() && _win->Person(1) == "7", "× kapatır, değerler kalır");
    // A draw in its other form, with 1 as second argument and a shorter list of values, must open
    // the closed window as well.
    Hear(OccupyMessages::Public(OccupyOp::Draw, 1, {30424, 3}));
    co_await Frames(1);
    Check(_win->Open() && IsCentred(), "beraberlik (bayrak, p3 1) → yeniden ortada açık");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!_win->Open(), "ESC kapatır");
}

Routine ZelkW5IsgalTest::Band()
{
    const auto band = UI::ZelkW5PublicBand::Instance;
    const std::string soon = UI::ZelkNoticeOut::T(21653), now = UI::ZelkNoticeOut::T(21655);
    // Taken before the notices are sent, because the record of the first one is looked up through
    // it below.
    const Records since(*this);
    Hear(OccupyMessages::Msg(OccupyOp::PublicMsg, OccupyOp::StartTips30, 2));
    co_await Frames(1);
    Hear(OccupyMessages::Msg(OccupyOp::PublicMsg, OccupyOp::StartTips0, 2));
    co_await Frames(1);
    // Both notices have arrived and the first is running, yet Queued is 2: the running notice
    // stays in the count.
    Check(band->Shown() && band->Current() == soon && band->Queued() == 2, "bant: «" + soon + "», sırada 2");
    const auto* const told = since.Told(soon);
    Check(told && told->Kind == UI::ZelkUiNotify::Kind::Status, "kayıt: Status (PUBLISH) biçimi");
    const Engine::Rect place = Judges::ScreenRect(band->Band());
    // Screen Y grows upwards here, so a band at the top edge has its Top at the screen height.
    // Both distances may be off by up to 1.5 pixels.
    Check(std::abs(place.Top() - float(height)) < 1.5f && std::abs(place.Center().X - float(width) / 2) < 1.5f,
          Format("bant üstte ortada: sol üst {0:0}, sağ üst {1:0}, ekran {2}×{3}", place.X, place.Right(), width, height));
    Check(band->Label()->Color() == band->TextColor, "renk 0xfed0ceba: " + Engine::Ui::Markup::Hex(band->Label()->Color()));
    // One pixel per 20 ms makes 50 pixels a second. The band is stepped by hand for one second,
    // with no co_await between the two readings, so no frame can add movement of its own.
    constexpr float speed = 50;
    const float x = band->TextX();
    band->Step(1);
    Check(std::abs(x - band->TextX() - speed) < 0.01f, Format("hız 1 px / 20 ms: 1 sn'de {0:0.##} px", x - band->TextX()));
    co_await Seconds(4);
    co_await Shot("isgal_bant");
    // Current is empty in the pause between two notices while the band stays visible, so this wait
    // ends when the first text has run out, not when the band hides.
    co_await WaitFor([&] { return !band->Current(); }, 60, "ilk duyuru");
    Check(band->Shown(), "ilk duyuru bitti, 2 sn ara");
    // The pause lasts 2 seconds. Stepping 1.9 leaves 0.1 for time that passed before the wait
    // noticed the end; another 0.2 brings the total to at least 2.1 and must start the second
    // notice.
    band->Step(1.9f);
    Check(!band->Current(), "1.9 sn: henüz başlamadı");
    band->Step(0.2f);
    Check(band->Current() == now, "2 sn sonra ikinci: «" + band->Current().value_or("") + "»");
    co_await WaitFor([&] { return !band->Shown(); }, 60, "son duyurudan sonra bant gizli");
}

// Looks for a unit first and for another player second. Without either, or without a label, the
// result is an empty string, which matches no wanted colour, so a missing object fails its check.
std::string ZelkW5IsgalTest::Colour(uint32_t crid) const
{
    const auto* const player = client->Others.Find(crid);
    const Npc npc = client->FindNpc(crid);
    const Ref<ZelkLabel> plate = npc ? npc->label : player ? (*player)->MyNode().FindBelow<ZelkLabel>(true) : nullptr;
    return plate ? ZelkOccupyScene::PlateHex(plate->text) : "";
}

// The player is created by the client from an injected network event, as a real one would be.
// Position and destination are equal so that it stands still, and the guild is noted first so that
// the hook can already answer when the event is handled.
void ZelkW5IsgalTest::AddPlayer(uint32_t crid, std::string_view name, uint32_t guild, float side)
{
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = name;
    init->Profession = Protocol::Game::Profession(9);
    const Engine::Vec3 at = client->camRig->target->WorldPosition();
    init->PosX = init->DestX = at.X + side * 2.2f;
    init->PosZ = init->DestZ = at.Z - 2;
    _guilds[crid] = guild;
    Inject(Net::PlayerObjectEvent{.Crid = crid, .Init = init});
}

// Unlike players, units are assembled by hand and entered into the client's Npcs directly. A
// keeper differs from a flag in not being a monster, in its FUNC_NPC type, in gameSide and in the
// label style.
void ZelkW5IsgalTest::AddUnit(uint32_t crid, std::string_view name, uint32_t guild, bool isKeeper, float side)
{
    const auto node = Engine::Node::Create(Format("SahteBirim_{0}", crid));
    const Engine::Vec3 at = client->camRig->target->WorldPosition();
    node->SetPosition(at + Engine::Vec3{side * 1.6f, 0, 4});
    const Npc unit = node->Add<Game::ZelkNpc>();
    unit->crid = crid;
    unit->displayName = name;
    unit->isMonster = !isKeeper;
    unit->actorType = isKeeper ? "FUNC_NPC" : "MONSTER";
    unit->gameSide = isKeeper;
    unit->label = ZelkLabel::Create(node, 2, ZelkLabel::NpcRich(std::string(name), "", !isKeeper));
    _guilds[crid] = guild;
    client->Npcs[crid] = node;
    // Taken out of Npcs before its node is destroyed, so the client never holds an entry for a
    // dead unit. The lambda captures the client, not this test.
    undo.Later([client = client, node, crid] {
        client->Npcs.Remove(crid);
        node->Destroy();
    });
}

Routine ZelkW5IsgalTest::Plates()
{
    constexpr int32_t field = 115;
    Hear(StartInfo);
    co_await Frames(1);
    const auto* const module = Systems::ZelkSystems::Instance->Occupy();
    Check(module->DefendCorps == Defender && module->AttackCorps[0] == Own && module->AttackCorps[1] == NoGuild,
          Format("STARTINFO: savunan {0}, saldıran {1}", module->DefendCorps, module->AttackCorps[0]));
    const auto scene = ZelkOccupyScene::Instance;
    // The three hooks replace scene number, own guild and guild per object, which would otherwise
    // need a real session. They are in place before the first object is added and before Refresh
    // evaluates the scene.
    undo.Set(ZelkOccupyScene::SceneHook, [] { return field; });
    undo.Set(ZelkOccupyScene::SelfCorpsHook, [] { return Own; });
    undo.Set(ZelkOccupyScene::CorpsHook, [this](uint32_t crid) { return _guilds.contains(crid) ? _guilds.at(crid) : NoGuild; });
    AddPlayer(Friend, "Dost Işık", Own, -1);
    AddPlayer(Enemy, "Hasım Tuğrul", Defender, 0);
    AddPlayer(Loner, "Loncasız Ece", NoGuild, 1);
    AddUnit(DefendersFlag, "Savunan Bayrağı", Defender, false, -4);
    AddUnit(OwnFlag, "Kendi Bayrağımız", Own, false, -2);
    AddUnit(ThirdsFlag, "Başka Saldıranın Bayrağı", Third, false, 0);
    AddUnit(FreeFlag, "Tarafsız Bayrak", NoGuild, false, 2);
    AddUnit(Keeper, "Kule Görevlisi", NoGuild, true, 4);
    co_await Frames(1);
    scene->Refresh();
    co_await Frames(1);
    Check(scene->Active(), "sahne 115 → işgal sahnesi etkin");

    using Rel = ZelkOccupyScene::Rel;
    // Only our own guild counts as allied; having no guild makes a player or a flag opposed. The
    // keeper has no guild either but is neutral, because its FUNC_NPC type decides.
    const std::tuple<uint32_t, Rel, const char*> expected[] = {{Friend, Rel::Allied, "dost"},
                                                               {Enemy, Rel::Opposed, "hasım"},
                                                               {Loner, Rel::Opposed, "loncasız"},
                                                               {DefendersFlag, Rel::Opposed, "savunan bayrağı"},
                                                               {OwnFlag, Rel::Allied, "kendi bayrağımız"},
                                                               {ThirdsFlag, Rel::Opposed, "başka saldıranın bayrağı"},
                                                               {FreeFlag, Rel::Opposed, "tarafsız bayrak"},
                                                               {Keeper, Rel::Neutral, "kule görevlisi"}};
    for (const auto& [crid, relation, name] : expected) {
        const bool isPlayer = crid <= Loner;
        const Engine::Color wanted = ZelkOccupyScene::PlateColor(relation, isPlayer);
        Check(Colour(crid) == Engine::Ui::Markup::Hex(wanted),
              Format("{0} → {1} (beklenen {2})", name, Colour(crid), Engine::Ui::Markup::Hex(wanted)));
    }
    // Click and colour follow different rules: the third guild's flag is painted as opposed and
    // yet is touched, not attacked. Only the defender's flag and the free one are attacked.
    const auto isTouched = [this](uint32_t crid) { return client->FindNpc(crid)->TouchOnClick(); };
    Check(!isTouched(DefendersFlag) && isTouched(OwnFlag) && isTouched(ThirdsFlag) && !isTouched(FreeFlag),
          "tık: savunan bayrağı saldırı, kendi bayrağı dokun, başka saldıranın bayrağı dokun, tarafsız saldırı");
    co_await Shot("isgal_plaka");
}

Routine ZelkW5IsgalTest::Closed()
{
    const Records since(*this);
    Hear(FunClosed);
    Hear(StartNow);
    co_await Frames(1);
    const std::string closed = Game::ZelkTexts::ByKey("DIALOG_TISHI_MINGKE_8848_004_1871");
    // The text must not be empty, since an unknown key could otherwise pass for a message that was
    // told.
    Check(!closed.empty() && since.Told(closed), "FUN_CLOSED altın baytları → işlev kapalı metni");
    const Ref<ZelkLabel> enemy = (*client->Others.Find(Enemy))->MyNode().FindBelow<ZelkLabel>(true);
    // Imitates another part of the client repainting the name in red while the scene is active.
    // After one frame the scene's own colour must be back.
    enemy->text->SetText(Engine::Ui::Markup("<color=#FF0000>Hasım Tuğrul</color> <size=80%><color=#FF3B30>[PK]</color></size>"));
    co_await Frames(1);
    Check(Colour(Enemy) == Engine::Ui::Markup::Hex(ZelkOccupyScene::OpposedPlayer),
          "PK boyaması aynı karede ezildi: " + Colour(Enemy));
    // Assigned directly, because Plates has already placed this hook under undo. Any number other
    // than 115 serves to leave the field.
    ZelkOccupyScene::SceneHook = [] { return 1; };
    ZelkOccupyScene::Instance->Refresh();
    co_await Frames(1);
    // Leaving must undo both effects of the scene: flags get their monster colour back and the
    // click rule is removed.
    Check(!ZelkOccupyScene::Instance->Active() && Colour(DefendersFlag) == Engine::Ui::Markup::Hex(ZelkLabel::MonsterRed)
              && !Game::ZelkNpc::TouchRule,
          "sahneden çıkınca eski renk: " + Colour(DefendersFlag));
    // The red written during the fight must return, not the colour the name had when the scene
    // began, so the scene has to remember the latest text set from outside while it paints over
    // it.
    Check(Colour(Enemy) == "FF0000", "çıkışta son PK rengi geri geldi: " + Colour(Enemy));
}

}
