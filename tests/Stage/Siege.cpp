/*
 * Fills the ground around the player with soldiers of two guilds who run, strike and cast on the
 * server, with no clients of their own, so that the player's client has a crowd to show.
 * StageSiege picks the troops and sets up a Field in one action on the server. From there each
 * soldier's Act, and Talk for the chat, schedule their own next turn through Soon, which also
 * keeps the Field alive and ends the turns once the viewer is gone.
 */
#include "Stage/Siege.h"

#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "GameData/Items/EquipSlots.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Server/Character/Titles.h"
#include "Server/Core/GameServer.h"
#include "Server/Core/Player.h"
#include "Server/Guild/Guilds.h"
#include "Server/Items/Bag.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Skills/States.h"
#include "Stage/PlayedGame.h"

using namespace Server;
using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

constexpr float FieldRadius = 14, LinesASecond = 10;
constexpr uint32_t Sword = 150003, Staff = 160003, Fist = 170002, Armour = 280003, Helm = 290002;

struct Cast {
    uint32_t Skill, Unit;
};

// Troops fills Casts, and Act needs at least one in it to choose from. A plain blow is a Cast with
// Skill 0.
struct Troop {
    Profession Is;
    uint32_t Weapon;
    std::vector<Cast> Casts = {};
};

/// Lives on the server's thread, in the actions that wait for their time.
class Field : public std::enable_shared_from_this<Field> {
public:
    // The middle of the field is where the viewer stands now; it doesn't follow him later.
    explicit Field(Player& viewer) : _world(viewer.World), _viewer(viewer), _x(viewer.X), _z(viewer.Z) {}

    void Enlist(GameServer& server, const Troop& troop, Guild& guild)
    {
        const std::string name = Format("Savaşçı{0}", _soldiers.size());
        std::unique_ptr<Character>& who = server.Accounts.Add(name, "-").Characters[0];
        who = _world.NewCharacter(name, troop.Is);
        who->Level = 30;
        who->X = _x + Spread();
        who->Z = _z + Spread();
        for (const uint32_t id : {troop.Weapon, Armour, Helm}) {
            Item& item = who->Items.emplace_back(Bag::New(_world.Rows, id));
            item.Panel = UiPanel::Equipment1;
            item.X = uint8_t(Zelk::GameData::Items::EquipSlots::GetDressPos(int32_t(id)));
        }
        Guilds::Admit(guild, *who);
        // He has no client, so what the server sends him is dropped.
        Player& soldier = _world.Enter(*who, [](const SPackMessage&) {});
        soldier.LooksAround = true;
        Titles::Give(soldier, Any<int32_t>({1, 3, 5, 6}));
        _soldiers.push_back(&soldier);
        Soon(_world.Dice.Range(0.0f, 1.0f), [this, &soldier, casts = troop.Casts] { Act(soldier, casts); });
    }

    // Needs a soldier to speak, so they are enlisted before the first call. It repeats every 0.1
    // seconds.
    void Talk()
    {
        const Player& speaker = *Any(_soldiers);
        _viewer.Send(ChatStoC{.Channel = Any<ChatChannel>({ChatChannel::Near, ChatChannel::World, ChatChannel::Scene}),
                              .Text = Format("Kapıya yüklenin! {0} kişi kaldılar", _world.Dice.Range(1, 300)),
                              .SpeakerCrid = speaker.Crid,
                              .SpeakerGlobalId = speaker.Who.GlobalId,
                              .SpeakerName = speaker.Who.Name}
                         .ToSPack(ChatShowPos::Chat));
        Soon(1 / LinesASecond, [this] { Talk(); });
    }

private:
    /// Everybody does something about once a second: a third of it is running, a third blows and a third skills.
    void Act(Player& soldier, const std::vector<Cast>& casts)
    {
        constexpr uint32_t BlowUnit = 10;
        constexpr float StateSeconds = 6, Damage = 40;
        const int32_t deed = _world.Dice.Range(0, 3);
        if (deed == 0) {
            soldier.WalkTo(_x + Spread(), _z + Spread());
        } else {
            Player& foe = NearOne(soldier);
            const Cast cast = deed == 1 ? Cast{0, BlowUnit} : Any(casts);
            soldier.StandAt(soldier.X, soldier.Z);
            soldier.Swing(foe, cast.Skill, cast.Unit, SkillPanel::CloseErid);
            // Refilled before the blow, so that the fight can go on: of 900, someone at 290 is
            // back at 900 when the hit comes.
            if (foe.Hp < foe.MaxHp() / 3)
                foe.SetHp(foe.MaxHp());
            soldier.Hit(foe, Damage);
            if (deed == 2)
                States::Put(foe, Any<int32_t>({States::Chilled, States::Fortified, States::Shielded, States::Mending}),
                            StateSeconds, soldier);
        }
        Soon(_world.Dice.Range(0.7f, 1.3f), [this, &soldier, casts] { Act(soldier, casts); });
    }

    // Takes the nearest of 20 random picks, not of all, so the cost doesn't grow with the crowd.
    // The index is 1 when the soldier is first in the list and 0 otherwise, which starts the
    // search with somebody else; that needs two soldiers at least.
    Player& NearOne(const Player& soldier)
    {
        constexpr int Looks = 20;
        Player* nearest = _soldiers[_soldiers.front() == &soldier];
        for (int i = 0; i < Looks; i++)
            if (Player* const each = Any(_soldiers); each != &soldier && each->DistanceTo(soldier) < nearest->DistanceTo(soldier))
                nearest = each;
        return *nearest;
    }

    template <typename T>
    T Any(const std::vector<T>& choices)
    {
        // Range leaves out its upper end: four choices give 0 to 3. The list must not be empty.
        return choices[size_t(_world.Dice.Range(0, int32_t(choices.size())))];
    }
    float Spread() { return _world.Dice.Range(-FieldRadius, FieldRadius); }
    // The shared pointer in the waiting action owns the Field after StageSiege's action has ended.
    // The viewer is looked up by Crid first, because _viewer may no longer exist; when he is gone
    // nothing is scheduled again, and the Field goes with the last action.
    void Soon(float seconds, std::function<void()> action)
    {
        _world.After(seconds, [this, alive = shared_from_this(), viewer = _viewer.Crid, action = std::move(action)] {
            if (_world.Find(viewer))
                action();
        });
    }

    GameWorld& _world;
    Player& _viewer;
    const float _x, _z;
    std::vector<Player*> _soldiers;
};

std::vector<Troop> Troops()
{
    std::vector<Troop> troops = {{Profession::NanWuJiang, Sword}, {Profession::NvMouShi, Staff},  {Profession::NvXiaKe, Fist},
                                 {Profession::NanShuShi, Staff},  {Profession::NvWuJiang, Sword}, {Profession::NanXiaKe, Sword}};
    for (Troop& troop : troops)
        for (const auto& skill : Zelk::Skills::ZelkSkillDb::DataFor(int32_t(troop.Is))->skills)
            if (skill.NeedsEnemy() && skill.Level(0))
                troop.Casts.push_back({uint32_t(skill.id), uint32_t(skill.Level(0)->unit)});
    return troops;
}

}

// Professions take turns, and the first half joins the viewer's guild: of 50, soldiers 0 to 24; of
// 5, only 0 and 1. NearOne makes two players the least.
void StageSiege(PlayedGame& game, int players)
{
    const std::vector<Troop> troops = Troops();
    game.OnServer([&](Player& viewer) {
        GameWorld& world = viewer.World;
        Guild* const guilds[] = {&Guilds::Found(world, viewer.Who, "Bozkir"),
                                 &Guilds::Found(world, *world.NewCharacter("Kara", Profession::NanWuJiang), "Karakurt")};
        const auto field = std::make_shared<Field>(viewer);
        for (size_t i = 0; i < size_t(players); i++)
            field->Enlist(game.Server(), troops[i % troops.size()], *guilds[i < size_t(players) / 2]);
        Guilds::ShowFaction(world, viewer.Who.GlobalId);
        Guilds::Changed(world, *guilds[0]);
        field->Talk();
    });
    game.Until("everybody in view", [&] { return game.Client->Others.Count() >= size_t(players); });
}
