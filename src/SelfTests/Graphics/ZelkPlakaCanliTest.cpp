/*
 * Runs the jitter and flicker measurement on the names of a live crowd. Steps travels to the
 * place, lets MakeCrowd fill it up, collects the labels once and measures them twice: first with
 * the measurement's own phases, then while Walk sends the player from point to point. The judging
 * itself is done by ZelkPlakaTitremeTest::Measure; here the crowd, the camera distance and the
 * movement are prepared.
 */
#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Graphics/ZelkPlakaTitremeTest.h"
#include "SelfTests/ZelkW5PkOnayTest.h"

#include <map>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

/// Names over the heads of a real crowd neither jitter nor flicker, whether the camera or the player moves.
class ZelkPlakaCanliTest final : public Scenario {
    // An average and not a floor for a single frame: the measurement multiplies it by the frames
    // watched, so 180 frames need 1440 countable names between them.
    static constexpr int32_t MinPerFrame = 8;

    Routine Steps() override;
    Routine MakeCrowd(Vec2 around);
    std::vector<ZelkPlakaTitremeTest::Label> Labels();
    void Walk(int32_t frame, Vec2 home);
};

namespace {
const Scenario::Entry<ZelkPlakaCanliTest> plakaCanliTest({.Switch = "-zelkPlakaCanliTest",
                                                          .Tag = "[PLAKA-CANLI]",
                                                          .Report = "plaka_canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Folder = "plaka_canli",
                                                          .Width = 1920,
                                                          .Height = 1080});
}

Routine ZelkPlakaCanliTest::Steps()
{
    const Place place = Place::Parse(Engine::Application::Argument("-zelkHedef", "31:174,119"));
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(place.Scene);
    co_await Tp(place.At);
    co_await MakeCrowd(place.At);
    // The list is fixed from here on. Whoever arrives later is not watched, though their names may
    // still cover those that are.
    const std::vector<ZelkPlakaTitremeTest::Label> labels = Labels();
    std::map<std::string, int32_t> crowd;
    // Labels without an NPC above them belong to players. They count in the total but not in the
    // list by name.
    for (const ZelkPlakaTitremeTest::Label& label : labels)
        if (const Npc npc = label->MyNode().FindAbove<Game::ZelkNpc>())
            crowd[npc->displayName]++;
    int32_t npcs = 0;
    std::vector<std::string> names;
    for (const auto& [name, count] : crowd) {
        npcs += count;
        names.push_back(Format("{0}×{1}", name, count));
    }
    Step(Format("sahne {0} ({1:0},{2:0}): {3} NPC plakası, toplam {4}; {5}", client->SceneId, Here().X, Here().Y, npcs,
                labels.size(), Base::Join(names, ", ")));
    Check(labels.size() > 5, Format("kalabalık: {0} plaka", labels.size()));
    // A thin crowd fails the check above and is measured all the same; only an empty one ends the
    // run.
    if (labels.empty())
        co_return;
    // Set before measuring, because the phase that moves the camera in and out swings around the
    // distance it finds.
    client->camRig->distance = 14;
    client->camRig->SnapNow();
    co_await Seconds(0.5);
    co_await ZelkPlakaTitremeTest::Measure(this, labels, {.tag = "canli_", .minPerFrame = MinPerFrame});
    // The starting point is read as the lambda is made, so the legs are laid out from one fixed
    // spot and not from wherever the player has got to. The 180 frames hold four legs of 45.
    co_await ZelkPlakaTitremeTest::Measure(this, labels,
                                           {.tag = "canli_",
                                            .phases = {"yuru"},
                                            .perFrame = [this, home = Here()](auto, int32_t frame) { Walk(frame, home); },
                                            .frameCount = 180,
                                            .minPerFrame = MinPerFrame});
}

/// Where few stand, more are called. They stay harmless, and apart from each other.
Routine ZelkPlakaCanliTest::MakeCrowd(Vec2 around)
{
    constexpr int32_t enough = 25, columns = 5;
    constexpr float apart = 4;
    Chat(".god 1");
    // Counting starts at the number already present, so only the missing ones are called. The
    // slots form a 5 by 5 grid with 4 between neighbours: slot 7 is column 0, row -1, which lies
    // at (0, -4) from the middle.
    for (int32_t i = int32_t(Labels().size()); i < enough; i++) {
        const Vec2 at = around + Vec2{float(i % columns - 2), float(i / columns - 2)} * apart;
        client->SendChat(Format(".mob 12001 1 0 {0:0.0} {1:0.0}", at.X, at.Y), 1);
    }
    // The commands are answered later, so the labels are counted again until enough have appeared.
    co_await WaitFor([this] { return int32_t(Labels().size()) >= enough; }, 15, "kalabalık");
    co_await Seconds(3);
}

std::vector<ZelkPlakaTitremeTest::Label> ZelkPlakaCanliTest::Labels()
{
    // The same radius holds for NPCs and players, measured from where the player stands now.
    constexpr float near = 45;
    std::vector<ZelkPlakaTitremeTest::Label> labels;
    for (const Npc& npc : Npcs())
        if (npc->label && DistanceTo(npc) <= near)
            labels.push_back(npc->label);
    for (const auto& [crid, player] : client->Others)
        if (player && (player->Pos2() - Here()).Length() <= near)
            if (const auto label = player->MyNode().FindBelow<Game::ZelkLabel>(true))
                labels.push_back(label);
    return labels;
}

void ZelkPlakaCanliTest::Walk(int32_t frame, Vec2 home)
{
    constexpr int32_t every = 45;
    constexpr Vec2 legs[] = {{14, 6}, {-12, -8}, {10, -10}, {0, 0}};
    // Called in each frame, but a new target is set only at frames 0, 45, 90 and 135. The last of
    // these leads back to the start.
    if (frame % every != 0)
        return;
    const Vec2 to = home + legs[size_t(frame / every) % std::size(legs)];
    std::string why;
    // The plane's second coordinate is the world's Z, and the height comes from the ground at that
    // point. The answer is only logged; a refused move does not fail the test.
    why = client->RequestMoveTo(Game::Errand::Walk, {to.X, client->HeightAt(to.X, to.Y), to.Y}).Why();
    Step(Format("yürü @{0} → ({1:F0},{2:F0}) {3}", frame, to.X, to.Y, why));
}

}
