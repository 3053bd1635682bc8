/*
 * Plays one scripted scene, fifteen monsters in a grid and three people beside them, and checks
 * the ring drawn under the selected target, then what the HUD's target frame tells of people.
 * Events are injected as if they came from the net, and the ring and the frame are read some
 * frames later. The checks run one after another on the same units, so each relies on what the one
 * before left selected and alive. The walk moves the middle monster, the hill check selects it
 * again, and the death check comes late because it kills that monster and removes another.
 */
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Random.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Picture.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/World/MonsterInitData.h"
#include "SelfTests/Graphics/Crowd.h"
#include "SelfTests/Graphics/ZelkKareSonu.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Quests/ZelkW5NpcPortre.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Color;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using Game::ZelkCombatData::TryNpc;
using UI::ZelkW5HudTarget;
namespace NpcPortre = UI::ZelkW5NpcPortre;

/// The ring below the target: its colours by friend and enemy, its fit to the ground, and that it follows and goes. And what the
/// HUD tells of people.
class ZelkHedefHalkaTest final : public Scenario {
    // The monsters take Crid0 to Crid0 + 14, so the people, the hill monster and the player's own
    // id must stay outside that span.
    static constexpr uint32_t Crid0 = 0x7EED0000, OwnCrid = Crid0 - 1, FriendlyNpc = Crid0 + 100, NeutralNpc = Crid0 + 101,
                              PortraitNpc = Crid0 + 102, OnHill = Crid0 + 103;
    static constexpr uint32_t PersonKind = 649742, PortraitKind = 30002;
    // An index in the grid, row by row. 7 is column 2 of row 1, which is the very middle; 1 is in
    // the row before and one column aside; 9 is at the end of the middle row.
    static constexpr uint32_t Centre = Crid0 + 7, Second = Crid0 + 1, FriendlyMonster = Crid0 + 9;
    static constexpr int32_t Columns = 5, Rows = 3;

    Routine Steps() override;
    void Conclude() override;
    void PlaceCrowd();
    Routine CheckColours();
    Routine CheckRelations();
    Routine CheckGuards();
    Routine CheckWalk();
    Routine MeasureWalk();
    Routine CheckDeath();
    Routine CheckPeople();
    void CheckPerson(const ZelkW5HudTarget& frame, uint32_t kind);

    // Looked up by id on each call and not kept, since units come and go during the run.
    Npc Unit(uint32_t crid) const { return client->FindNpc(crid); }
    void Select(uint32_t crid) const { client->combat->SelectTarget(Unit(crid)); }
    void LookAt(uint32_t crid) const;
    Routine ShootAt(uint32_t crid, std::string name);
    static float Off(const Npc& npc);    // between the ring's middle and the feet
    void CheckUnder(uint32_t crid, const std::string& what);
    std::pair<float, float> CheckGround(const std::string& what);    // the least and the greatest height above it
    Routine CheckHill();
    // Follows Instance without asking. Steps has tested it before any check gets here.
    static ZelkHedefHalka& H() { return *ZelkHedefHalka::Instance; }

    // Filled by MeasureWalk and read by CheckWalk, in metres; the message turns them into
    // centimetres. Nothing resets them, so they hold for one walk per run.
    struct {
        int32_t Drawn = 0;
        float MostDrawn = 0, MostBefore = 0;    // as each frame is drawn, and as it begins
        float Step = 0;                         // what it walks in a frame, on average
    } _walk;
};

namespace {

const Scenario::Entry<ZelkHedefHalkaTest>
    hedefHalkaTest({.Switch = "-zelkHedefHalkaTest", .Kind = ScenarioKind::Hosted, .MostSeconds = 300, .Host = "-zelkW5Offline"});

// Alpha is the last pair: opaque red gives FF0000FF.
std::string Hex(const Color& colour)
{
    const Engine::Pixel p = Engine::Pixel::Of(colour);
    return Format("{0:X2}{1:X2}{2:X2}{3:X2}", p.R, p.G, p.B, p.A);
}

}

Routine ZelkHedefHalkaTest::Steps()
{
    PlaceCrowd();
    // The units and perhaps the player come from injected events, so they get two frames to appear
    // before anything is asked of them.
    co_await Frames(2);
    client->camRig->distance = 14;
    client->camRig->SnapNow();
    Check(bool(client->Self), "kendi karakter: " + (client->Self ? client->Self->displayName : "yok"));
    const auto isThere = [](bool is) { return is ? "var" : "YOK"; };
    Check(
        client->combat && ZelkHedefHalka::Instance,
        Format("savaş bileşeni {0}, halka bileşeni {1}", isThere(bool(client->combat)), isThere(bool(ZelkHedefHalka::Instance))));
    Check(client->Self && Unit(Centre) && Unit(Second) && Unit(FriendlyMonster) && Unit(FriendlyNpc) && Unit(NeutralNpc),
          "kalabalık: 15 canavar + 2 NPC doğdu");
    // The checks below use the player, the combat part, the ring and these units without testing
    // them again, so a first failure must end the run here.
    if (!fails.empty())
        co_return;
    co_await CheckColours();
    co_await CheckRelations();
    co_await CheckWalk();
    co_await CheckHill();
    co_await CheckDeath();
    co_await CheckPeople();
}

// Runs even if Steps ended early, hence the tests for null. The hill monster is not in the lists
// because CheckHill removes it itself; Second may be named here although CheckDeath has already
// removed it.
void ZelkHedefHalkaTest::Conclude()
{
    if (!client)
        return;
    for (uint32_t i = 0; i < Columns * Rows; i++)
        Inject(Net::ObjRemovedEvent{.Crid = Crid0 + i});
    for (const uint32_t crid : {FriendlyNpc, NeutralNpc, PortraitNpc})
        Inject(Net::ObjRemovedEvent{.Crid = crid});
    // LookAt leaves the camera aimed at a unit that has just been told to go, so it is handed back
    // to the player.
    if (client->camRig && client->Self)
        client->camRig->target = &client->Self->MyNode();
}

void ZelkHedefHalkaTest::PlaceCrowd()
{
    constexpr float apart = 2.2f, scatter = 0.4f;
    const Vec2 middle = Crowd::Centre(*client);
    // A player who is already there is kept; otherwise one is made 3.5 m from the middle, outside
    // the grid.
    if (!client->Self)
        Crowd::BecomeSomebody(*this, OwnCrid, middle - Vec2{0, 3.5f});
    // A fixed seed, so the crowd stands the same way in each run.
    Base::Random dice(35);
    for (int32_t i = 0; i < Columns * Rows; i++) {
        // Counts cells from the middle: i = 0 gives (-2, -1), i = 7 gives (0, 0) and i = 14 gives
        // (2, 1). The whole-number halves only centre the grid while Columns and Rows are odd.
        const Vec2 cell{float(i % Columns - Columns / 2), float(i / Columns - Rows / 2)};
        // Rolled in this order, with the heading after them, so that the seed gives the same
        // layout. Rolls from 0 to 1 shift a monster by at most 0.2 m each way, far less than the
        // 2.2 m between cells.
        const float x = dice.Unit() - 0.5f, z = dice.Unit() - 0.5f;
        const uint32_t crid = Crid0 + uint32_t(i);
        Crowd::AddMonster(*this, crid, middle + cell * apart + Vec2{x, z} * scatter, dice.Unit() * 6.28f,
                          crid == FriendlyMonster);
    }
    // The last argument sets the side: CheckRelations expects green for the friendly person made
    // with 1 and blue for the neutral one made with 0. At 6 m they stand clear of the grid, which
    // reaches about 4.6 m sideways.
    Crowd::AddPerson(*this, FriendlyNpc, PersonKind, middle + Vec2{-6, -1}, 1);
    Crowd::AddPerson(*this, NeutralNpc, PersonKind, middle + Vec2{6, -1}, 0);
    Crowd::AddPerson(*this, PortraitNpc, PortraitKind, middle + Vec2{0, 6}, 1);
}

// ---- what the ring looks like

Routine ZelkHedefHalkaTest::CheckColours()
{
    constexpr float unseen = 0.001f, largeScale = 1.3674278f;
    // From here the checks follow the clock of this one selection. After two frames layers 2 and 3
    // must be unseen, after half a second the first pair has its full colour, and after more than
    // 2.5 s the late pair has come up. A wait added in between shifts what the later checks see.
    Select(Centre);
    co_await Frames(2);
    Check(H().Gorunur() && H().Hedef() == Unit(Centre), Format("canavar seçildi → halka görünür ({0})", H().Gorunur()));
    CheckUnder(Centre, "halka hedefin ayağının altında");
    Check(H().Renk() == ZelkHedefHalka::Dusman, Format("ilişki {0} (beklenen Dusman → 55119)", H().Renk()));
    Check(H().KatmanRengi(2).A < unseen && H().KatmanRengi(3).A < unseen,
          Format("gecikmeli çift (2 sn) henüz çizilmiyor: a {0:0.000}/{1:0.000}", H().KatmanRengi(2).A, H().KatmanRengi(3).A));
    CheckGround("zemin");

    co_await Seconds(0.5);
    const Color first = H().KatmanRengi(0), second = H().KatmanRengi(1);
    Check(first.A > 0.8f && first.R > 0.9f && first.G < 0.05f && first.B < 0.05f,
          "0,5 sn: 1. katman kırmızı tam (#" + Hex(first) + ", 81241 FFFF0000)");
    // Allows 0.03 either way, between 7 and 8 steps of 255, so 180 passes from 173 to 187.
    const auto is = [](float channel, int value) { return std::abs(channel - float(value) / 255) < 0.03f; };
    Check(is(second.R, 180) && is(second.G, 150) && is(second.B, 110), "2. katman ten (#" + Hex(second) + ", 55124 B4966E)");
    Check(std::abs(H().KatmanOlcegi(0) - largeScale) < 0.02f,
          Format("ölçek 0,5 sn: UV × {0:0.000} (resim 0,731 → Ø {1:0.00} m)", H().KatmanOlcegi(0), 2.9252f));
    co_await ShootAt(Centre, "hedef_halka_dusman");
    co_await Seconds(2);
    Check(H().KatmanRengi(2).A > 0.8f,
          Format("2,5 sn: gecikmeli kırmızı çift başladı (a {0:0.00}), ilk çift sönüyor (a {1:0.00})", H().KatmanRengi(2).A,
                 H().KatmanRengi(0).A));
    co_await ShootAt(Centre, "hedef_halka_dusman_2sn");

    // Must be read before the selection changes. The two monsters stand about 3.1 m apart (2.2 m
    // both ways) before scatter, so a move of more than 1 m shows that the ring itself went over
    // and not just its target.
    const Engine::Vec3 before = H().Merkez();
    Select(Second);
    co_await Frames(2);
    Check(H().Hedef() == Unit(Second) && (H().Merkez() - before).Length() > 1,
          Format("hedef değişti → halka yeni hedefe geçti ({0:0.0} m)", (H().Merkez() - before).Length()));
    CheckUnder(Second, "yeni hedef");
    // Layer 2 was at full strength a moment ago. Had the effect kept its old clock, it would still
    // show here.
    Check(H().KatmanRengi(2).A < unseen, "yeni seçim efekti baştan başlattı (gecikmeli çift yine gizli)");
    co_await Seconds(0.5);
    co_await ShootAt(Second, "hedef_halka_dusman_degisti");
}

Routine ZelkHedefHalkaTest::CheckRelations()
{
    Select(FriendlyMonster);
    co_await Seconds(0.5);
    // Half a second in, the first layer has its colour, as in CheckColours. The relation and the
    // colour drawn are tested together, so a right relation with a wrong effect fails too.
    Color ring = H().KatmanRengi(0);
    Check(ring.R < 0.2f && ring.G > 0.5f && H().Renk() == ZelkHedefHalka::Dost,
          "İYİ taraf canavar (dokunulan) → yeşil (#" + Hex(ring) + ", 55123)");
    Select(FriendlyNpc);
    co_await Seconds(0.5);
    ring = H().KatmanRengi(0);
    Check(ring.G > 0.5f && H().Renk() == ZelkHedefHalka::Dost, "İYİ NPC → yeşil (#" + Hex(ring) + ")");
    CheckUnder(FriendlyNpc, "İYİ NPC");
    co_await ShootAt(FriendlyNpc, "hedef_halka_npc_dost");
    Select(NeutralNpc);
    co_await Seconds(0.5);
    ring = H().KatmanRengi(0);
    Check(H().KatmanRengi(1).B > 0.9f && ring.R < 0.05f && ring.B > 0.9f && H().Renk() == ZelkHedefHalka::Tarafsiz,
          "DOĞA NPC → mavi (#" + Hex(ring) + " / #" + Hex(H().KatmanRengi(1)) + ", 55120)");
    co_await ShootAt(NeutralNpc, "hedef_halka_npc_tarafsiz");
    co_await CheckGuards();
}

/// One's own needs no ring.
Routine ZelkHedefHalkaTest::CheckGuards()
{
    const Npc guard = Unit(Second);
    // Second is only borrowed as a guard. Its own data is put back at the end, because CheckDeath
    // needs it as a plain monster again.
    const auto before = guard->spawnInit;
    const auto hired = std::make_shared<Protocol::Game::MonsterInitData>();
    // The unit and this routine share one object, so each turn of the loop below changes the hirer
    // while the selection stands. The ring has to notice without another Select.
    guard->spawnInit = hired;
    guard->taskGuard = true;
    Select(Second);
    for (const bool isOwn : {true, false}) {
        // Adds 0 for the player's own id and 1 for an id that is not the player's.
        hired->HirerCrid = client->Self->crid + !isOwn;
        co_await Frames(2);
        Check(H().Renk() == (isOwn ? ZelkHedefHalka::Yok : ZelkHedefHalka::Tarafsiz) && H().Gorunur() != isOwn,
              isOwn ? "kendi muhafızı: halka yok" : "başkasının muhafızı → mavi");
    }
    guard->spawnInit = before;
    guard->taskGuard = false;
}

// ---- where it is

Routine ZelkHedefHalkaTest::CheckWalk()
{
    constexpr float mostOff = 0.01f;
    LookAt(Centre);
    Select(Centre);
    co_await Frames(2);
    // Read two frames after the selection, so the fitting that comes with it is already counted.
    // The same number serves twice: it must not grow while the target stands, and must have grown
    // after the walk.
    const int32_t fits = H().YukseklikGuncelleme;
    co_await Seconds(0.3);
    Check(H().YukseklikGuncelleme == fits,
          Format("hedef dururken ızgara yeniden kurulmadı ({0} kez)", H().YukseklikGuncelleme - fits));
    co_await MeasureWalk();
    // Only the reading at drawing time is held to 1 cm. The one at the start of the frame is
    // merely told, as it may trail by a whole step. At least three drawn frames are needed, or a
    // walk that was never measured would pass with 0.
    Check(_walk.Drawn >= 3 && _walk.MostDrawn <= mostOff,
          Format("yürüyen hedef, çizim anında halka merkezi ↔ kök ≤ 1 cm: en çok {0:0.00} cm ({1} kare; kare başında {2:0.0} "
                 "cm = bir kare yürüyüş, v·dt {3:0.0} cm)",
                 _walk.MostDrawn * 100, _walk.Drawn, _walk.MostBefore * 100, _walk.Step * 100));
    Check(H().Gorunur() && H().Hedef() == Unit(Centre) && H().YukseklikGuncelleme > fits,
          Format("yürüyen hedef: halka izliyor, ızgara {0} kez", H().YukseklikGuncelleme - fits));
    CheckGround("yürürken zemin");
    // Measuring stops after about 0.6 s, on a way of some 3.6 m; this gives the walk more time
    // before the next check.
    co_await Seconds(1.5);
}

// Reads the distance twice in each frame: right after NextFrame, and again from a callback as the
// frame is drawn. The difference shows whether the ring catches up with its target within the same
// frame.
Routine ZelkHedefHalkaTest::MeasureWalk()
{
    constexpr float window = 0.6f;
    const Npc walker = Unit(Centre);
    const Vec2 from = walker->Pos2(), to = from + Vec2{3, 2};
    Inject(Net::ObjMoveEvent{.Crid = Centre,
                             .Move = {.PosX = from.X, .PosZ = from.Y, .DestX = to.X, .DestZ = to.Y, .IsRunning = false}});
    const double start = Engine::Time::Now();
    int32_t frames = 0;
    // The loop ends as soon as the unit is not moving, so the event gets a frame to set it going
    // first.
    co_await Engine::NextFrame();
    while (walker->Moving() && Engine::Time::Now() - start < window) {
        _walk.MostBefore = std::max(_walk.MostBefore, Off(walker));
        // Asked for anew in each frame. It runs later than this line, so it tests the unit, the
        // walk and the ring again: any of them may have ended in between.
        ZelkKareSonu::Once([this, walker] {
            if (!walker || !walker->Moving() || !H().Gorunur())
                return;
            _walk.Drawn++;
            _walk.MostDrawn = std::max(_walk.MostDrawn, Off(walker));
        });
        co_await Engine::NextFrame();
        frames++;
    }
    // Mean frame time times walking speed, which is why the move above is not a run. For example
    // 36 frames in 0.6 s at 1.5 m/s give 0.025 m. Without a frame it stays 0 and nothing is
    // divided by zero.
    _walk.Step = frames > 0 ? float((Engine::Time::Now() - start) / float(frames) * walker->walkSpeed) : 0;
}

/// Where a level ring would cut into the ground.
Routine ZelkHedefHalkaTest::CheckHill()
{
    constexpr float far = 90, step = 3, edge = 1.4f, steep = 0.25f, steepest = 1;
    const Vec2 middle = Unit(Centre)->Pos2();
    // The difference in height between the lowest and highest of eight points, 45° apart, on a
    // circle of 1.4 m.
    const auto relief = [this](Vec2 at) {
        float least = INFINITY, most = -INFINITY;
        for (float turn = 0; turn < 360; turn += 45) {
            const Vec2 place = at + Heading(turn) * edge;
            least = std::min(least, client->HeightAt(place.X, place.Y));
            most = std::max(most, client->HeightAt(place.X, place.Y));
        }
        return most - least;
    };
    Vec2 hill;
    float best = 0;
    // Tries 61 × 61 places, 3 m apart, and keeps the greatest relief below 1 m, so that cliffs are
    // left out: of 0.3, 0.9 and 1.4 it takes 0.9.
    for (float x = -far; x <= far; x += step)
        for (float z = -far; z <= far; z += step)
            if (const float slope = relief(middle + Vec2{x, z}); slope > best && slope < steepest) {
                best = slope;
                hill = middle + Vec2{x, z};
            }
    Check(best > steep, Format("yamaç: halkanın altında {0:0.00} m yükseklik farkı", best));
    Crowd::AddMonster(*this, OnHill, hill, 0);
    co_await Frames(2);
    Select(OnHill);
    co_await Seconds(0.3);
    const auto [least, most] = CheckGround("yamaçta zemin");
    // Stricter than CheckGround, which lets far-buried points pass: here even the lowest must be
    // above 0.05 m, and the highest may not float at 0.3 m or more.
    Check(least > 0.05f && most < 0.3f, Format("yamaçta halka zemine oturuyor ({0:0.000} … {1:0.000} m)", least, most));
    Inject(Net::ObjRemovedEvent{.Crid = OnHill});
    // CheckDeath starts with Centre as the living, selected target.
    Select(Centre);
    co_await Frames(2);
}

float ZelkHedefHalkaTest::Off(const Npc& npc)
{
    // Height is left out, since the ring lies above the ground and follows its slope.
    const Engine::Vec3 off = H().Merkez() - npc->MyNode().WorldPosition();
    return Vec2{off.X, off.Z}.Length();
}

void ZelkHedefHalkaTest::CheckUnder(uint32_t crid, const std::string& what)
{
    const float off = Off(Unit(crid));
    Check(H().Gorunur() && off < 0.05f, what + Format(": merkez farkı {0:0.0} cm", off * 100));
}

// Holds each vertex against the ground right below it, not against the height of the target.
// Values that are not finite are counted and kept out of the range; if there were no others, the
// pair would come back as 1000 and -1000.
std::pair<float, float> ZelkHedefHalkaTest::CheckGround(const std::string& what)
{
    constexpr float clamped = -1.9f, above = 0.05f;    // far below it may be held under a steep rise
    float least = 1000, most = -1000;
    int32_t odd = 0, buried = 0;
    for (int32_t i = 0; i < ZelkHedefHalka::TepeSayisi; i++) {
        const Engine::Vec3 vertex = H().Tepe(i);
        if (!std::isfinite(vertex.Y)) {
            odd++;
            continue;
        }
        const float height = vertex.Y - client->HeightAt(vertex.X, vertex.Z);
        least = std::min(least, height);
        most = std::max(most, height);
        // Counts what lies between the two limits: 0.12 m is fine, 0.02 m and -1 m are buried, and
        // -2 m is excused as held down. The excused ones still count in the least height returned.
        buried += height > clamped && height < above;
    }
    Check(odd == 0 && buried == 0, Format("{0}: {1} tepe, zeminden {2:0.000} … {3:0.000} m, NaN {4}, gömülü {5}", what,
                                          ZelkHedefHalka::TepeSayisi, least, most, odd, buried));
    return {least, most};
}

// ---- when it goes

Routine ZelkHedefHalkaTest::CheckDeath()
{
    const auto combat = client->combat;
    const auto hud = ZelkW5HudTarget::Instance;
    // False without a HUD, so the first check below fails before its second half can follow the
    // null pointer.
    const auto isFramed = [hud] { return hud && hud->TargetShown(); };
    Check(isFramed() && !hud->TargetPercentText().empty(),
          "canlı hedef: hedef çerçevesi açık, yüzde '" + (hud ? hud->TargetPercentText() : std::string("-")) + "'");
    co_await ShootAt(Centre, "hedef_halka_olum_oncesi");
    Unit(Centre)->Die();
    co_await Frames(2);
    Check(!combat->Target(),
          "ölüm: seçim hemen düştü (hedef " + (combat->Target() ? combat->Target()->displayName : "yok") + ")");
    Check(!H().Gorunur(), Format("ölüm: halka cesette çizilmiyor (yalnız seçili birim; görünür {0})", H().Gorunur()));
    Check(!isFramed(),
          Format("ölüm: hedef çerçevesi kapandı (açık {0}, yüzde '{1}')", isFramed(), hud ? hud->TargetPercentText() : ""));
    // Looked at again after a second, while the body is still there, so a ring or frame that comes
    // back late is caught too.
    co_await Seconds(1);
    Check(!H().Gorunur() && !isFramed(),
          Format("ölü + 1 sn (ceset ölüm animasyonunda kayarken): halka {0}, çerçeve {1}, yüzde '{2}'", H().Gorunur(), isFramed(),
                 hud ? hud->TargetPercentText() : ""));
    co_await ShootAt(Centre, "hedef_halka_olu_1sn");
    // A dead unit can still be found by its id; selecting it has to leave the target empty.
    Select(Centre);
    co_await Frames(2);
    Check(!combat->Target() && !H().Gorunur() && !isFramed(),
          Format("ceset yeniden seçilemiyor (HP < 0,5 → etkin birim yok; hedef {0})", combat->Target() ? "var" : "yok"));

    Select(Second);
    co_await Frames(2);
    Check(H().Gorunur(), "yeni canavar seçildi");
    // From here on Second is gone, and Centre is dead, so the remaining checks use people only.
    Inject(Net::ObjRemovedEvent{.Crid = Second});
    co_await Frames(2);
    Check(!H().Gorunur(), "hedef kaldırıldı (ObjRemoved) → halka kalktı");
    // The ring went with the removed monster, so something must be selected before clearing the
    // selection can prove anything.
    Select(NeutralNpc);
    co_await Frames(2);
    combat->SelectTarget(nullptr);
    co_await Frames(2);
    Check(!H().Gorunur(), "seçim kaldırıldı (ESC) → halka kalktı");
}

// ---- people in the HUD

Routine ZelkHedefHalkaTest::CheckPeople()
{
    const auto hud = ZelkW5HudTarget::Instance;
    if (!hud)
        co_return Skip("NPC hedef çerçevesi", "W5 HUD yok");
    // One person with a portrait and one of the other kind. The kind goes along with the id
    // because the frame is compared with the table row of that kind, not with the unit.
    const struct {
        uint32_t Crid, Kind;
        const char* Picture;
    } people[] = {{PortraitNpc, PortraitKind, "hedef_cerceve_npc_portre"},
                  {FriendlyNpc, PersonKind, "hedef_cerceve_npc_tablosuz"}};
    for (const auto& [crid, kind, picture] : people) {
        Select(crid);
        co_await Frames(3);
        CheckPerson(*hud, kind);
        co_await ShootAt(crid, picture);
    }
    client->combat->SelectTarget(nullptr);
    co_await Engine::NextFrame();
}

void ZelkHedefHalkaTest::CheckPerson(const ZelkW5HudTarget& frame, uint32_t kind)
{
    const auto row = TryNpc(kind);
    // PortraitKind is expected to have a picture without asking, so one that fails to load shows
    // up as a mismatch. For other kinds Load decides between the picture and the silhouette.
    const bool hasPortrait = kind == PortraitKind || NpcPortre::Load(kind);
    const std::string portrait = hasPortrait ? Format("npc:{0}", NpcPortre::PortraitId(kind)) : "siluet";
    Check(frame.TargetShown() && frame.TargetPortraitContent() == portrait,
          Format("NPC {0}: portre '{1}' (beklenen '{2}')", kind, frame.TargetPortraitContent(), portrait));
    // A level of 0 fails even when the frame shows the same 0.
    Check(row.Level > 0 && frame.TargetLevelText() == Format("{0}", row.Level),
          Format("NPC {0}: seviye '{1}' = tablo {2}", kind, frame.TargetLevelText(), row.Level));
    // A person is expected at full health, or with an empty bar when the table gives no health at
    // all.
    const float full = row.MaxHp > 0 ? 1 : 0;
    Check(std::abs(frame.TargetFill() - full) < 0.01f,
          Format("NPC {0}: can çubuğu {1:0.00} (tabloda MaxHP {2:0})", kind, frame.TargetFill(), row.MaxHp));
    // The opposite of a monster, for which CheckDeath wants a percentage in the frame.
    Check(frame.TargetPercentText().empty() && !frame.TargetRedRingShown(),
          Format("NPC {0}: yüzde yok '{1}', kırmızı halka yok", kind, frame.TargetPercentText()));
}

// ---- the camera

void ZelkHedefHalkaTest::LookAt(uint32_t crid) const
{
    // Snaps last, once the new target and distance are set. The camera stays on this unit until
    // the next call or until Conclude.
    const auto& rig = client->camRig;
    rig->target = &Unit(crid)->MyNode();
    rig->distance = 9;
    rig->SnapNow();
}

// The name is taken by value so that the coroutine owns it for as long as it runs.
Routine ZelkHedefHalkaTest::ShootAt(uint32_t crid, std::string name)
{
    LookAt(crid);
    co_await Shot(std::move(name));
}

}
