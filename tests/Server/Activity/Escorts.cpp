#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Server/Activity/Festival.h"
#include "Server/Items/Bag.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/MonsterInitData.h"

// A cart goes from the master of the festival to the village's merchant as long as its owner is near. It is lost when its time
// runs out or somebody destroys it.

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t CorpsCart = 90030, CartModel = 302;
enum Says : uint32_t { OwnerBack = 4492, Arrived = 4493, Robbed = 12875, OwnerFar = 71499 };
constexpr float Leash = 15, WalkSpeed = 3;
constexpr SceneStart Market{31, 238, 70};
constexpr int64_t Wage = 3000;

class Cart final : public Fighter {
public:
    Cart(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Player& owner, uint32_t kind, int64_t seconds)
        : Fighter(world, crid, scene, x, z),
          Owner(owner.Crid),
          _ownerName(owner.Who.Name),
          _kind(kind),
          _until(world.Now + seconds * 1000)
    {
        Hp = MaxHp();
        Speed = WalkSpeed;
    }

    const uint32_t Owner;

    float MaxHp() const override { return 2000; }

    SPackMessage Appear() const override
    {
        const NpcSpawn spawn{.Crid = Crid,
                             .ExcelId = _kind,
                             .ActorId = CartModel,
                             .Kind = NpcKind::Monster,
                             .Scene = SceneId(),
                             .X = X,
                             .Z = Z,
                             .ObjType = ErActorType::TaskGuard,
                             .MoveMode = 1,
                             .RunSpeed = WalkSpeed,
                             .WalkSpeed = WalkSpeed,
                             .Hp = Hp};
        const auto init = NpcObjectBuilder::BuildInitData(spawn);
        auto& guard = dynamic_cast<MonsterInitData&>(*init);
        guard.HirerCrid = Owner;
        guard.HostName = _ownerName;
        guard.TaskLeaveTime = uint32_t(_until - World.Now);
        CreateObjPayload payload = NpcObjectBuilder::BuildPayload(spawn);
        payload.InitData = ArchiveExtensions::ToBytes(guard);
        SPackMessage message = NpcObjectBuilder::BuildCreateObj(spawn);
        message.Data = payload.ToArray();
        return message;
    }

    void Tick(float seconds) override
    {
        Player* const owner = World.Find<Player>(Owner);
        if (Dead || !owner || World.Now >= _until)
            return End(Robbed);
        if (Scene == Market.Scene && DistanceTo(Market.X, Market.Z) < 1)
            return End(Arrived);
        if (const bool far = DistanceTo(*owner) > Leash; far != std::exchange(_waits, far))
            Say(far ? OwnerFar : OwnerBack);
        if (!_waits && !Walking && Scene == Market.Scene)
            WalkTo(Market.X, Market.Z);
        else if (_waits && Walking)
            WalkTo(X, Z);
        Step(seconds);
    }

    void End(Says how)
    {
        Say(how);
        if (Player* const owner = World.Find<Player>(Owner); owner && how == Arrived)
            Bag::Pay(*owner, Wage);
        World.Remove(*this);
    }

private:
    void Say(Says text) const
    {
        if (const Player* const owner = World.Find<Player>(Owner))
            owner->Send({FmiCmd::FMI_STOC_ITEM_ROLLMSG, 0, 0, NoPara, ArchiveExtensions::Pack(uint32_t(text))});
    }

    const std::string _ownerName;
    const uint32_t _kind;
    const int64_t _until;
    bool _waits = false;
};

Cart* CartOf(Player& player)
{
    for (Cart* const cart : player.World.All<Cart>())
        if (cart->Owner == player.Crid)
            return cart;
    return nullptr;
}

void Hire(Player& player, uint32_t kind, int64_t seconds)
{
    if (!CartOf(player))
        player.World.Add<Cart>(player.Scene, player.X + 1.5f, player.Z, player, kind, seconds);
}

void OnCommand(Player& player, const GmWords& words)    // "yarat KIND - - SECONDS", "son", "sil"
{
    Cart* const cart = CartOf(player);
    if (words.Text(0) == "yarat")
        Hire(player, words.Int(1, CorpsCart), words.Int(4, 300));
    else if (cart && (words.Text(0) == "son" || words.Text(0) == "sil"))
        cart->End(words.Text(0) == "son" ? Arrived : Robbed);
    player.Tell(CartOf(player) ? "eskort: araba yolda" : "eskort: araba yok");
}

const Area escorts("Escorts", {.GmCommands = {{".eskort", OnCommand}},
                               .Choices = {{Festival::Master, Festival::ForEscort, [](Player& player, Npc&) {
                                                Talks::End(player);
                                                Hire(player, CorpsCart, 300);
                                            }}}});

}

}
