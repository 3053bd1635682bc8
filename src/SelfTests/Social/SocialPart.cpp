/*
 * Holds what the parts of the social self-test share: the register that finds them by name, the
 * players A, B and C, the report, and the ways to bring the players together. Wake takes the
 * players from the running test and has to come before Steps, which runs Play and hands its report
 * over. Failures are collected in the test that all parts share.
 */
#include "SelfTests/Social/SocialPart.h"

#include "Features/Items/ZelkInventory.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Social/ZelkK7SocialTest.h"

#include <map>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

constexpr int32_t SocScene = 1;
constexpr float SocX = 601.5f, SocZ = 681.5f;

// Parts register from static objects in other sources, and the order in which those are built is
// not fixed. A static inside the function exists from the first call on. The keys are views, so a
// name must live as long as the map, as a literal does.
std::map<std::string_view, SocialPart::Player>& All()
{
    static std::map<std::string_view, SocialPart::Player> all;
    return all;
}

}

// A name that is registered twice keeps its first part, because emplace leaves an existing entry
// alone.
void SocialPart::Add(std::string_view name, Player play) { All().emplace(name, std::move(play)); }

const SocialPart::Player* SocialPart::Find(std::string_view name)
{
    const auto part = All().find(name);
    return part == All().end() ? nullptr : &part->second;
}

void SocialPart::Wake()
{
    test = MyNode().FindAbove<ZelkK7SocialTest>();
    inventory = Engine::FindAny<Items::ZelkInventory>();
    PB = test->PB.get();
    PC = test->PC.get();
    SA = test->SA;
    // B must have entered by now, while C may be missing, which leaves SC null.
    SB = PB->Modules.get();
    SC = PC ? PC->Modules.get() : nullptr;
    json.Set("part", test->playing);
}

Routine SocialPart::Steps()
{
    // The list of failures spans all parts, so only its growth counts. With 3 before and 3 after,
    // this part is ok; with 4 after, it isn't.
    const size_t before = FailCount();
    co_await Guard(Play(), test->playing);
    if (hasJson && !partEnd.Lost && partEnd.Error.empty())
        test->AddPart(json.Set("ok", FailCount() == before));
}

size_t SocialPart::FailCount() const { return test->fails.size(); }

uint32_t SocialPart::Gid(const Systems::ZelkSystemSet* set) { return set && set->Link.SelfInit ? set->Link.SelfInit->IdCard : 0; }

Routine SocialPart::Shot(std::string name) { return Scenario::Shot(Format("{0}{1}.png", test->Prefix(), name)); }

Routine SocialPart::Repeat(std::string name)
{
    // The inner part reads its name from the test, for its report and its guard, so the name is
    // swapped for that time and put back afterwards. The name must be a registered one.
    const std::string own = std::exchange(test->playing, name);
    co_await (*Find(name))(*this);
    test->playing = own;
}

// ---- where they meet

Routine SocialPart::SocialPlace(bool withC)
{
    constexpr int32_t levelA = 30, levelB = 20;    // for letters, guilds, families and trades
    constexpr float near = 6;
    // The journey is saved when all are on the scene and A stands within 6 of the place: at (605,
    // 684) he is about 4.3 away and stays.
    if (client->SceneId != SocScene || PB->Scene != SocScene || (Here() - Vec2{SocX, SocZ}).Length() > near
        || (withC && PC->Scene != SocScene))
        co_await Together(SocScene, {SocX, SocZ}, withC);
    co_await WaitFor([this] { return SA->Link.FindPlayer(NameB()) != 0; }, 10, "A '" + NameB() + "'yi görüyor");
    co_await EnsureLevel(levelA);
    co_await PB->EnsureLevel(levelB);
    if (withC)
        co_await PC->EnsureLevel(levelB);
}

Routine SocialPart::Together(int32_t scene, Vec2 place, bool withC)
{
    constexpr float apart = 1.5f;
    const auto sees = [this](const OtherPlayer* player) {
        // A player who is missing or not in the world counts as seen, so that nobody waits for
        // him.
        return !player || !player->InWorld() || SA->Link.Players.Has(player->SelfCrid);
    };
    co_await Goto(scene);
    co_await Tp(place);
    if (PB->InWorld()) {
        co_await PB->Goto(scene);
        co_await PB->Tp({place.X + apart, place.Y});
    }
    if (withC && HasC()) {
        co_await PC->Goto(scene);
        co_await PC->Tp({place.X - apart, place.Y});
    }
    co_await WaitFor([&] { return sees(PB) && (!withC || sees(PC)); }, 8, "A diğerlerini görüyor", Soft);
    co_await Seconds(0.5);
}

Routine SocialPart::CcNearA(OtherPlayer* player, float dx)
{
    constexpr float dz = 0.5f;
    if (!player || !client->Self)
        co_return;
    co_await player->Goto(client->SceneId);
    co_await player->Tp(Here() + Vec2{dx, dz});
    co_await WaitFor(
        [&] {
            return SA->Link.Players.Has(player->SelfCrid) && FindOther(player->SelfInit ? player->SelfInit->PlayerName : "?");
        },
        10, "A " + player->user + "'i görüyor", Soft);
    co_await Seconds(0.5);
}

void SocialPart::LookAt(Vec2 place, float distance, float pitch, float turn)
{
    if (!client->camRig || !client->Self)
        return;
    client->camRig->minDistance = 2;
    client->camRig->distance = distance;
    client->camRig->pitch = pitch;
    // Measured from where A stands now, so he has to be moved before the camera is turned.
    client->camRig->yaw = Degrees(place - Here()) + turn;
}

}
