/*
 * Runs a hosted scenario as one coroutine that builds a fixed crowd of units and checks how their
 * name labels behave. Steps places the crowd, gathers its labels once and hands that list on to
 * the standing check, then to the shared Measure routine, first with walkers and then with the
 * player moving as well. The bubble check follows while the player still stands in the crowd, and
 * killing a unit comes last because it spoils the crowd. The parts share client, the camera rig
 * and the player's position, so they put back what they move before the next part starts.
 */
#include "SelfTests/Graphics/ZelkPlakaTitremeTest.h"

#include "Base/Random.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Travel/ZelkClientObjects.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "SelfTests/Graphics/Crowd.h"
#include "SelfTests/Graphics/ZelkKareSonu.h"
#include "UI/Hud/ZelkClientObjBubble.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Game::ZelkClientObjects;
using Game::ZelkNpc;
using UI::ZelkClientObjBubble;

namespace {

const Scenario::Entry<ZelkPlakaTitremeTest> plakaTitremeTest(
    {.Switch = "-zelkPlakaTitremeTest", .Kind = ScenarioKind::Hosted, .MostSeconds = 300, .Host = "-zelkW5Offline"});

// The player's id sits one below the crowd's range, Crid0 to Crid0 + 39, so CrowdLabels can't pick
// up the player's own label.
constexpr uint32_t Crid0 = 0x7EEE0000, OwnCrid = Crid0 - 1;
constexpr int32_t Columns = 8, Rows = 5, Walkers = 4;    // every fourth one walks

}

Routine ZelkPlakaTitremeTest::Steps()
{
    const Vec2 centre = Crowd::Centre(*client);
    // A player that already exists is kept. A new one goes 1.5 below the centre, between the rows
    // at -2 and 0.
    if (!client->Self) {
        Crowd::BecomeSomebody(*this, OwnCrid, centre - Vec2{0, 1.5f});
        co_await Frames(2);
        Check(bool(client->Self),
              "kendi karakter (kalabalığın içinde): " + (client->Self ? client->Self->displayName : std::string("yok")));
    }
    PlaceCrowd(centre);
    co_await Frames(2);
    const std::vector<Label> labels = CrowdLabels();
    const std::string name = labels.empty() || !labels[0]->text ? "-" : labels[0]->text->ShownText();
    Check(labels.size() == Columns * Rows, Format("kalabalık: {0} / {1} plaka (D1 {2} «{3}»)", labels.size(), Columns * Rows,
                                                  Crowd::MonsterKind, Base::Replace(name, "\n", " ")));
    // The code below reads labels[0], so an empty crowd ends the run here, after the count above
    // has been reported.
    if (labels.empty())
        co_return;
    client->camRig->distance = 12;
    client->camRig->SnapNow();
    co_await Frames(20);
    co_await StandStill(labels);

    struct Walker {
        Npc Who;
        Vec2 Home;
    };
    std::vector<Walker> walkers;
    // Steps through the labels found, not the ids: 40 labels give indices 0, 4 ... 36, so ten
    // walkers. Home is stored now because walk keeps returning to it.
    for (size_t i = 0; i < labels.size(); i += Walkers)
        if (const Npc npc = labels[i]->MyNode().FindAbove<ZelkNpc>())
            walkers.push_back({npc, npc->Pos2()});
    // Orders go out every 20 frames: at frame 0 to home + 3, at 20 back home, at 40 out again. The
    // list is captured by value, so the copies of this lambda given to Measure carry their own.
    const auto walk = [walkers](int32_t frame) {
        constexpr int32_t every = 20;
        if (frame % every == 0)
            for (const auto& [who, home] : walkers)
                if (who && !who->dead)
                    who->MoveFromTo(who->Pos2(), frame / every % 2 == 0 ? home + Vec2{3, 0} : home, false);
    };
    co_await Measure(this, labels, {.perFrame = [walk](auto, int32_t frame) { walk(frame); }});
    if (client->Self) {
        const Vec2 home = Here();
        const auto through = [this, walk, home](auto, int32_t frame) {
            constexpr int32_t out = 60;
            // Out and back in a straight line: 0 at frame 0, 4.8 at frame 60, 0.08 at frame 119.
            // That last remainder is why the player is placed exactly at home afterwards.
            const float away = 0.08f * float(frame < out ? frame : 2 * out - frame);
            walk(frame);
            client->Self->Place(home.X + away, home.Y + away / 2, 0.5f);
        };
        // "yuru" is none of the three camera phases, so only the player's movement shifts the
        // view.
        co_await Measure(this, labels, {.phases = {"yuru"}, .perFrame = through, .frameCount = 120});
        client->Self->Place(home.X, home.Y, 0.5f);
        co_await BubbleAtEdge();
    }

    const Npc first = labels[0]->MyNode().FindAbove<ZelkNpc>();
    if (!first)
        co_return Fail("ölüm: ilk plakanın birimi yok");
    first->Die();
    co_await Engine::NextFrame();
    // An empty reference counts as hidden too, so it doesn't matter whether the label is destroyed
    // or just switched off within that one frame.
    const bool isHidden = !labels[0] || !labels[0]->MyNode().Active();
    Check(isHidden, Format("ölüm: plaka hemen gizlendi ({0})", isHidden ? "evet" : "HAYIR"));
}

/// While nobody moves, a name that gives way to another has no reason to come back, however far away the crowd is.
Routine ZelkPlakaTitremeTest::StandStill(std::vector<Label> labels)
{
    constexpr int32_t watched = 90, settled = 60;    // frames
    struct Side {
        bool IsSeen = false;
        int32_t Changes = 0;
    };
    const auto rig = client->camRig;
    const float usual = rig->distance;
    // Both are summed over the six distances, so one name can count up to six times.
    ptrdiff_t restless = 0, hidden = 0;
    for (const float distance : {12.0f, 14.0f, 16.0f, 18.0f, 20.0f, 22.0f}) {
        rig->distance = distance;
        rig->SnapNow();
        co_await Frames(settled);
        std::vector<Side> sides(labels.size());
        for (int32_t frame = 0; frame < watched; frame++, co_await Engine::NextFrame())
            for (size_t i = 0; i < labels.size(); i++) {
                const bool isSeen = labels[i] && labels[i]->text && labels[i]->text->Opacity > 0.5f;
                // Frame 0 only records the starting state; without that condition every visible
                // name would begin with a change. One change is allowed, so seen-hidden passes,
                // while seen-hidden-seen makes 2 and counts as restless.
                sides[i].Changes += frame > 0 && sides[i].IsSeen != isSeen;
                sides[i].IsSeen = isSeen;
            }
        restless += std::ranges::count_if(sides, [](const Side& side) { return side.Changes > 1; });
        hidden += std::ranges::count(sides, false, &Side::IsSeen);
    }
    rig->distance = usual;
    rig->SnapNow();
    // At least one name must have ended hidden, otherwise the labels never competed for room and
    // the absence of flicker would prove nothing.
    Check(restless == 0 && hidden > 0,
          Format("kimse kımıldamazken adlar yanıp sönmüyor ({0} ad; {1} kez yol verildi)", restless, hidden));
}

void ZelkPlakaTitremeTest::PlaceCrowd(Vec2 centre)
{
    constexpr float apart = 2, scatter = 0.4f;    // names are wider than people
    // The fixed seed gives the same layout on every run, as long as the draws keep their order: x,
    // z, then the facing angle.
    Base::Random dice(20);
    for (int32_t i = 0; i < Columns * Rows; i++) {
        // Centres the grid on zero: columns run from -3.5 to 3.5 and rows from -2 to 2. Unit 0
        // thus stands at (-7, -4) from the centre before scatter.
        const Vec2 cell{float(i % Columns) - 3.5f, float(i / Columns) - 2};
        const float x = dice.Unit() - 0.5f, z = dice.Unit() - 0.5f;
        Crowd::AddMonster(*this, Crid0 + uint32_t(i), centre + cell * apart + Vec2{x, z} * scatter, dice.Unit() * 6.28f);
    }
}

std::vector<ZelkPlakaTitremeTest::Label> ZelkPlakaTitremeTest::CrowdLabels()
{
    std::vector<Label> labels;
    for (uint32_t i = 0; i < Columns * Rows; i++) {
        const Npc npc = client->FindNpc(Crid0 + i);
        // Units without a label are skipped, so a position in the result need not match the id
        // offset; the caller compares the size with 40.
        if (!npc || !npc->label)
            continue;
        labels.push_back(npc->label);
        if (npc->label->text)
            npc->label->text->SetText(    // in a colour that nothing else has
                Engine::Ui::Markup("<color=#FF50FF>Nöbetçi</color> <size=85%><color=#FFFFFF>Sv {0}</color></size>")
                    .With(std::max(npc->level, 1)));
    }
    return labels;
}

/// It speaks where its bubble has to keep clear of the edge, while camera and player sway.
Routine ZelkPlakaTitremeTest::BubbleAtEdge()
{
    constexpr uint16_t clientObject = 13221, actor = 1669;
    constexpr int32_t action = 2, text = 1063, life = 30, frames = 60, leastSeen = 40;
    constexpr float atEdge = 0.7f;
    const auto objects = ZelkClientObjects::Instance;
    const auto bubbles = ZelkClientObjBubble::Instance;
    if (!objects || !bubbles)
        co_return Fail(Format("balon: istemci nesnesi katmanı {0}, balon {1}", bool(objects), bool(bubbles)));
    const Engine::Camera& camera = *client->cam;
    const Engine::Ray ray = camera.ViewportRay({0.86f, 0.55f});
    if (std::abs(ray.Direction.Y) < 0.0001f)
        co_return Fail("balon: kamera ışını zemine inmiyor (kenar noktası yok)");
    // Follows the ray to the height of the player's feet node: from height 10 with Direction.Y
    // -0.5 and the player at 0, the distance is 20. The check above keeps a nearly level ray from
    // dividing by about zero.
    const Engine::Vec3 edge = ray.At((client->Self->MyNode().WorldPosition().Y - ray.Origin.Y) / ray.Direction.Y);
    Feed(clientObject, actor, 0, 0xFFFF,
         Protocol::Game::ArchiveExtensions::Pack(action, text, life, int32_t(std::lround(edge.X)), int32_t(std::lround(edge.Z)),
                                                 0));
    co_await Frames(2);
    const ZelkClientObjects::ObjPtr object = objects->Last;
    const auto bubble = object ? bubbles->Of(object) : nullptr;
    if (!bubble || !bubble->rect)
        co_return Fail("balon: kenardaki istemci nesnesi / balonu yok");

    const Vec2 home = Here();
    const float yaw = client->camRig->yaw;
    std::vector<Vec2> offsets;
    // Reversed starting values let the first sample set both. With no samples least stays 1 and
    // would pass the edge test, so the leastSeen count has to catch that case.
    float least = 1, most = 0;    // of the head, as a share of the width
    const float width = camera.PixelRect().Width;
    for (int32_t frame = 0; frame < frames; frame++) {
        const float away = 0.06f * float(frame < frames / 2 ? frame : frames - frame);
        // Adding 360 before fmod keeps the angle from going negative: yaw 1 with a swing of -4
        // becomes 357.
        client->camRig->yaw = std::fmod(yaw + 4 * std::sin(0.1f * float(frame)) + 360, 360.0f);
        client->Self->Place(home.X + away, home.Y, 0.5f);
        // Frames where the bubble isn't visible add no sample, so the size of offsets is also the
        // count of visible frames. The references point to locals of the coroutine, which survive
        // its co_await.
        ZelkKareSonu::Once([&, object, bubble] {
            if (!bubbles->Visible(object))
                return;
            const Engine::Vec3 head = camera.WorldToScreen(object->HeadPoint());
            offsets.push_back(CanvasToPixel(*bubble->rect->Canvas(), camera, bubble->rect->MyNode().WorldPosition())
                              - Vec2{head.X, head.Y});
            least = std::min(least, head.X / width);
            most = std::max(most, head.X / width);
        });
        co_await Engine::NextFrame();
    }
    client->camRig->yaw = yaw;
    client->Self->Place(home.X, home.Y, 0.5f);
    Check(int32_t(offsets.size()) >= leastSeen && least > atEdge,
          Format("balon ekran kenarında: {0}/60 karede görünür, baş noktası x {1:0.00}..{2:0.00} × genişlik", offsets.size(),
                 least, most));
    if (!offsets.empty()) {
        // The bubble may sit at any constant distance from the head; only departures from the
        // median count. If it usually sits 30 px away, a frame at 32 px is off by 2 and exceeds
        // MaxOff.
        const Vec2 usual = MedianOf(offsets);
        int32_t off = 0;
        float largest = 0;
        for (const Vec2& offset : offsets) {
            const float distance = (offset - usual).Length();
            off += distance > MaxOff;
            largest = std::max(largest, distance);
        }
        Check(off == 0, Format("balon baş noktasını izliyor: medyandan >{0} px kayan {1}/{2} kare (en çok {3:0.0} px)", MaxOff,
                               off, offsets.size(), largest));
    }
    objects->Remove(object);
}

}
