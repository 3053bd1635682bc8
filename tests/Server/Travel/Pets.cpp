/*
 * Gives players a pet and keeps it beside them. CallPets looks every half second for owners who
 * want one and have none, while a Pet removes itself in Tick once its owner is gone, has changed
 * scene or no longer wants it. Both ask the same IsWanted, so creation and removal can't disagree.
 * A position is sent only when the pet was left far behind; otherwise clients are told once per
 * walk to let it follow.
 */
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/PetMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Trade/Privileges.h"
#include "Server/Travel/Riding.h"

// Who wears a pet, or shows that of a VIP, has it run behind. Clients move it themselves; here it only stays beside its owner.

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t CubId = 12601, CubActor = 311, AskPet = 50'020'002;
constexpr float LookEvery = 0.5f, CubSpeed = 9;

struct Showing {
    uint8_t Mode = 1;
};

struct Kind {
    bool (*IsWanted)(Player& owner);
    float Aside;    // of its owner
};
bool WearsPet(Player& owner) { return Riding::WornAt(owner, Riding::PetPlace) != 0; }
// The second kind gives way to the first, so nobody is due both. They run on different sides: with
// the owner at X 100, at 98.5 or 101.5.
constexpr Kind Kinds[] = {{WearsPet, -1.5f},
                          {[](Player& owner) { return !WearsPet(owner) && Privileges::ShowsPet(owner); }, 1.5f}};

// By the index in Kinds. An entry may name a pet that is gone; Find decides whether it still
// counts.
struct Company {
    std::array<uint32_t, std::size(Kinds)> Pets = {};
};

class Pet final : public WorldObject {
public:
    Pet(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Player& owner, const Kind& kind)
        : WorldObject(world, crid, scene, x, z), _kind(kind), _owner(owner.Crid), _ownerName(owner.Who.Name)
    {}

    SPackMessage Appear() const override
    {
        return NpcObjectBuilder::BuildCreateObj(
            {.Crid = Crid,
             .ExcelId = CubId,
             .ActorId = CubActor,
             .Kind = NpcKind::Monster,
             .Scene = SceneId(),
             .X = X,
             .Z = Z,
             .ObjType = ErActorType::SumSysNoHit,
             .MoveMode = 1,
             .RunSpeed = _speed,
             .WalkSpeed = Npc::WalkSpeed,
             .Pet = std::make_shared<FollowPetInfo>(FollowPetInfo{.HirerCrid = _owner, .HostName = _ownerName})});
    }

    void Tick(float) override
    {
        constexpr float leftBehind = 20;
        Player* const owner = World.Find<Player>(_owner);
        if (!owner || owner->Scene != Scene || !_kind.IsWanted(*owner))
            return World.Remove(*this);
        // Measured before X and Z are overwritten; afterwards it would only be the 1.5 aside.
        const bool jumps = DistanceTo(*owner) > leftBehind;
        X = owner->X + _kind.Aside;
        Z = owner->Z;
        if (jumps)
            World.ToOthers(*this, PetMessages::SetPos(Crid, X, Z));
        KeepPace(*owner);
        // True only in the first tick after he sets out, as the exchange remembers his state from
        // the last one.
        if (!std::exchange(_ownerWalks, owner->Walking) && owner->Walking)
            _told.clear();
        // Who loses sight of the pet is struck off, so he is told again when it reappears to him.
        for (const Player* const player : World.Players())
            if (!player->Seen.contains(Crid))
                _told.erase(player->Crid);
            else if (_told.insert(player->Crid).second)
                player->Send(PetMessages::PetFollow(Crid, true));
    }

private:
    /// A pet that is faster than its running owner would stop and start at every step.
    void KeepPace(const Player& owner)
    {
        // An owner who runs at 5.61 gets a pet at about 5.5; once he stands, it catches up at 9.
        const float speed = owner.Walking ? owner.Speed * 0.98f : CubSpeed;
        if (std::exchange(_speed, speed) != speed)
            World.ToOthers(
                *this, CombatMessages::UpdateObj({PetMessages::SpeedBlock(CubActor, Crid, SceneId().Raw, /*run*/ true, speed)}));
    }

    float _speed = CubSpeed;
    const Kind& _kind;
    const uint32_t _owner;
    const std::string _ownerName;
    std::set<uint32_t> _told;    // that it follows; anew whenever the owner sets out
    bool _ownerWalks = false;
};

// Schedules itself again, so it is started once, by Begin; a second call from elsewhere would
// leave two chains running.
void CallPets(GameWorld& world)
{
    for (Player* const player : world.Players())
        for (size_t i = 0; i < std::size(Kinds); i++)
            if (uint32_t& pet = player->More.Get<Company>().Pets[i];
                player->LooksAround && Kinds[i].IsWanted(*player) && !world.Find<Pet>(pet))
                pet = world.Add<Pet>(player->Scene, player->X + Kinds[i].Aside, player->Z, *player, Kinds[i]).Crid;
    world.After(LookEvery, [&world] { CallPets(world); });
}

void OnMode(Player& player, const HPackMessage& request)
{
    const uint8_t mode = uint8_t(FollowPetModeRequest::Normalize(FollowPetModeRequest::Parse(request)));
    player.Who.More.Get<Showing>().Mode = mode;
    player.World.ToAll(player, PetMessages::FollowPetMode(player.Crid, mode));
}

void GivePet(Player& player, Npc&)
{
    Riding::Hand(player, Riding::FoxCub, Riding::PetPlace);
    Talks::End(player);
}

const Area pets("Pets",
                {.Requests = {{FmiCmd::FMI_CTOS_SET_FOLLOWPET_MODE, OnMode}},
                 .Choices = {{Riding::Groom, AskPet, GivePet}},
                 .Begin = CallPets,
                 .Describe = [](const Player& p, PlayerSpawn& spawn) { spawn.FollowPetMode = p.Who.More.Get<Showing>().Mode; }});

}

}
