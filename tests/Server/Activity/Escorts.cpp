/*
 * Runs carts that players hire and walk to a goal. Hire puts a Cart into the world, its Tick moves
 * it on and ends it through Deliver or Lose, and both lead to Vanish and EndTasks. Guards are
 * worked out anew at each question from the owner's present team, so news, radar marks and tasks
 * follow whoever is in it then. The owner is kept by id and may be gone at a tick. What concerns
 * him beyond the cart, his paid journeys and the news of a lost cart, lies in his own data.
 */
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Server/Activity/Festival.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Core/Spoken.h"
#include "Server/Core/TextIds.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Tasks.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/MonsterInitData.h"

// A cart goes on as long as its owner is near and nobody strikes it. It is lost when its time runs out or somebody destroys it. The
// leader of a team gets one for the whole team. A game master's goes to the market, those that are offered a long way.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

// A kind of TeamCart or above counts as a team's cart, a lower one as a guild's, so a new kind
// must lie on the right side of 90281.
constexpr uint32_t Steward = 30309, CorpsCart = 90030, TeamCart = 90281, CartModel = 312;
constexpr int32_t TeamTask = 3876, AtGoal = 10, CorpsRoute = 1023, TeamRoute = 1107, HonourDay = 6;
constexpr float Leash = 20, WalkSpeed = 3, WayLength = 60, LongWay = 160, ReportSeconds = 10;
constexpr int64_t Wage = 3000, ShockMs = 5000, HireSeconds = 1800;
constexpr SceneStart Market{31, 238, 70}, FarFields[] = {{31, 87, 189}, {31, 300, 225}, {31, 198, 228}, {31, 90, 150}};
constexpr int32_t PaidADay = 3;

/// What is said of a guild's cart, and of a team's.
struct News {
    uint32_t Corps, Team;
};
// The first number goes to the owner of a guild's cart, the second to a team. Struck and GoesOn
// have the same text for both.
constexpr News Arrived{4493, 12876}, Robbed{12875, 12877}, OwnerFar{71499, 12878}, OwnerBack{4492, 12879}, Struck{12880, 12880},
    GoesOn{12881, 12881};

struct Roads {
    FeatureClock Clock;
};

struct Wages {
    Zelk::Base::DateTime Day;
    int32_t Paid = 0;    // on that day
};

struct Deserted {
    bool IsUntold = false;
};

// Asking uses up a journey, so ask once for a guard and a delivery. With Paid at 0, 1 and 2 the
// answer is yes; the fourth call finds 3 and says no.
bool IsStillPaid(Player& player)
{
    Wages& wages = player.Who.More.Get<Wages>();
    if (player.World.IsNewDay(wages.Day))
        wages.Paid = 0;
    return wages.Paid++ < PaidADay;
}

/// It knows no bends, and goes along whichever way is free.
SceneStart GoalFrom(const WorldObject& start, bool isOffered)
{
    // Free means that one can walk straight from the start to the goal.
    const auto isFree = [&](const SceneStart& goal) {
        return start.World.Rows.CanWalk(start.Scene, start.X, start.Z, goal.X, goal.Z);
    };
    if (start.Scene == Market.Scene) {
        // The first field that can be reached wins, so the order of FarFields is an order of
        // preference. If none can be, or the cart is not an offered one, it goes to the market.
        const auto field = std::ranges::find_if(FarFields, isFree);
        return isOffered && field != std::end(FarFields) ? *field : Market;
    }
    // The long way is tried in its three directions before the short one. An offered cart at (200,
    // 200) tries (200, 360), (40, 200) and (200, 40), then (200, 260), (140, 200) and (200, 140).
    for (const float length : isOffered ? std::vector{LongWay, WayLength} : std::vector{WayLength})
        for (const auto [x, z] : {std::pair{0.0f, length}, {-length, 0.0f}, {0.0f, -length}})
            if (const SceneStart goal{start.Scene, start.X + x, start.Z + z}; isFree(goal))
                return goal;
    // With no free way found it takes this direction untested: (260, 200) in the example above.
    return {start.Scene, start.X + WayLength, start.Z};
}

// Declared here because Cart calls it, while its body needs the whole of Cart.
void EndTasks(GameWorld& world);

// A cart is a fighter that takes its orders from its own Tick. Owner, goal, kind and end are fixed
// when it is made; what changes is whether it waits for its owner and when it was last struck.
class Cart final : public Fighter {
public:
    // GoalFrom reads scene and position from this very object, which works because the Fighter
    // base is built before Goal.
    Cart(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Player& owner, uint32_t kind, int64_t seconds,
         bool isOffered)
        : Fighter(world, crid, scene, x, z),
          Owner(owner.Crid),
          Goal(GoalFrom(*this, isOffered)),
          _ownerName(owner.Who.Name),
          _kind(kind),
          _until(world.Now + seconds * 1000),
          _isOffered(isOffered)
    {
        Hp = Strength;
        Speed = WalkSpeed;
    }

    const uint32_t Owner;
    const SceneStart Goal;
    // The upper limit of Hp. A game master can raise it, and Steer does not lower it.
    float Strength = 2000;

    float MaxHp() const override { return Strength; }
    bool IsOfTeam() const { return _kind >= TeamCart; }
    bool IsGuardedBy(const Player& who) const override    // nor does anybody at peace rob it
    {
        return Killing::IsAtPeace(who) || std::ranges::count(Guards(), &who) > 0;
    }

    // The init data is built, completed with the owner's details and packed into the payload,
    // which then replaces the data of the finished message. Changes to guard after ToBytes would
    // not reach the client.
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
        // The cast to a reference throws if the builder made data of another type, so the spawn's
        // Kind must stay one that yields MonsterInitData.
        auto& guard = dynamic_cast<MonsterInitData&>(*init);
        guard.HirerCrid = Owner;
        guard.HostName = _ownerName;
        // What is left, in milliseconds: a cart hired for 1800 seconds and seen after 600 of them
        // sends 1,200,000.
        guard.TaskLeaveTime = uint32_t(_until - World.Now);
        CreateObjPayload payload = NpcObjectBuilder::BuildPayload(spawn);
        payload.InitData = ArchiveExtensions::ToBytes(guard);
        SPackMessage message = NpcObjectBuilder::BuildCreateObj(spawn);
        message.Data = payload.ToArray();
        return message;
    }

    // Guards get the cart's name as their mark, other viewers 0.
    Mark OnRadar(const Player& viewer) const override
    {
        constexpr uint32_t cartName = 51185;
        return {std::ranges::count(Guards(), &viewer) > 0 ? cartName : 0};
    }

    // The endings are tested first and return at once, since they take the cart out of the world
    // and it must not walk on after that.
    void Tick(float seconds) override
    {
        Player* const owner = World.Find<Player>(Owner);
        if (Dead || !owner || World.Now >= _until)
            return Lose();
        if (DistanceTo(Goal.X, Goal.Z) < 1)
            return Deliver(*owner);
        // Counted from the last blow, not the first: struck at 0 and again at 4000 ms, it goes on
        // after 9000.
        if (_struckAt && World.Now - *_struckAt > ShockMs) {
            _struckAt.reset();
            Say(GoesOn);
        }
        // The scene is compared first, because a distance between two scenes means nothing. The
        // exchange makes it speak when the answer changes, not at each tick.
        if (const bool far = owner->Scene != Scene || DistanceTo(*owner) > Leash; far != std::exchange(_waits, far))
            Say(far ? OwnerFar : OwnerBack);
        // Acts when its walking does not fit its state. It stops by walking to where it stands,
        // and the same test sets it off again towards the goal.
        if (const bool stands = _waits || _struckAt; stands == Walking)
            stands ? WalkTo(X, Z) : WalkTo(Goal.X, Goal.Z);
        Step(seconds);
    }

    void ShowOnRadars() const
    {
        for (Player* const guard : Guards())
            guard->ShowRadar(Scene);
    }

    // Empty when the owner is not in the world. A team's cart whose owner has no team any more is
    // guarded by him alone.
    std::vector<Player*> Guards() const
    {
        Player* const owner = World.Find<Player>(Owner);
        if (!owner)
            return {};
        const std::vector<Player*> team = IsOfTeam() ? Teams::Of(*owner) : std::vector<Player*>();
        return team.empty() ? std::vector{owner} : team;
    }

    // Used for death, lack of time and a missing owner alike. EndTasks comes after Vanish, because
    // a cart still in the world would keep its guards' tasks alive.
    void Lose()
    {
        Say(Robbed);
        Vanish();
        EndTasks(World);
    }

private:
    void OnHit(Fighter&) override
    {
        // Each blow renews the time, but the news is told when no shock was running before.
        if (!std::exchange(_struckAt, World.Now))
            Say(Struck);
    }

    // Pay and the count of journeys go to team members near the cart; the task below is set for
    // the whole team.
    void Deliver(Player& owner)
    {
        Say(Arrived);
        for (Player* const guard : IsOfTeam() ? Teams::Near(owner, *this) : std::vector{&owner}) {
            Festival::CountIn(*guard, Festival::Caravans);
            // A cart that was not offered pays without asking, and so uses up none of the day's
            // three journeys.
            if (!_isOffered || IsStillPaid(*guard))
                Bag::Pay(*guard, Wage);
            else
                guard->Tell(
                    Spoken("Kervanbaşı günde üç yolculuğun ücretini verir.", "The caravan pays for three journeys a day."));
        }
        if (IsOfTeam())
            for (Player* const guard : Guards())
                Tasks::SetValue(*guard, TeamTask, AtGoal);
        // Leaves the task at its goal for ten seconds before it is taken. The timer holds the
        // world and not the cart, which is gone by then.
        World.After(ReportSeconds, [&world = World] { EndTasks(world); });
        Vanish();
    }

    void Vanish()
    {
        // Removed before the radars are shown anew, so that they are drawn for a world without it.
        World.Remove(*this);
        ShowOnRadars();
    }

    void Say(const News& news) const
    {
        ShowOnRadars();    // who went away finds it where it stopped
        for (const Player* const guard : Guards())
            guard->Send(
                {FmiCmd::FMI_STOC_ITEM_ROLLMSG, 0, 0, NoPara, ArchiveExtensions::Pack(IsOfTeam() ? news.Team : news.Corps)});
    }

    const std::string _ownerName;
    const uint32_t _kind;
    const int64_t _until;
    const bool _isOffered;
    bool _waits = false;
    // Empty while no shock holds it up.
    std::optional<int64_t> _struckAt;
};

/// Of all who have no cart to guard: some have left its team meanwhile.
void EndTasks(GameWorld& world)
{
    const std::vector<Cart*> carts = world.All<Cart>();
    for (Player* const player : world.Players())
        if (std::ranges::none_of(
                carts, [&](const Cart* cart) { return cart->IsOfTeam() && std::ranges::count(cart->Guards(), player) > 0; }))
            Tasks::Remove(*player, TeamTask);
}

// Finds a cart by its owner alone: a member who guards his leader's cart gets null here.
Cart* CartOf(Player& player)
{
    for (Cart* const cart : player.World.All<Cart>())
        if (cart->Owner == player.Crid)
            return cart;
    return nullptr;
}

// One cart to an owner; a second request does nothing. The cart stands in the world before radars
// and tasks are dealt with, as both ask it for its guards.
void Hire(Player& player, uint32_t kind, int64_t seconds, bool isOffered)
{
    if (CartOf(player))
        return;
    const Cart& cart = player.World.Add<Cart>(player.Scene, player.X + 1.5f, player.Z, player, kind, seconds, isOffered);
    cart.ShowOnRadars();
    if (cart.IsOfTeam())
        for (Player* const guard : cart.Guards())
            Tasks::Give(*guard, TeamTask);
}

void Steer(Player& owner, Cart& cart, const GmWords& words)
{
    const std::string what = words.Text(0);
    if (what == "git") {
        owner.Scene == cart.Scene ? owner.PutAt(cart.X + 1, cart.Z) : owner.GoTo(cart.Scene, cart.X + 1, cart.Z);
    } else if (what == "son") {
        // Two units before the goal, outside the one unit that counts as arrival, so it still
        // walks the last bit and is delivered by Tick.
        cart.PutAt(cart.Goal.X, cart.Goal.Z + 2);
    } else if (what == "hp") {
        // The limit is raised before the health is set, so that the new value fits under it.
        // Values below 1 become 1, which keeps this word from killing the cart.
        cart.Strength = std::max(cart.Strength, words.Float(1));
        cart.SetHp(std::max(words.Float(1), 1.0f));
    } else if (what == "sil") {
        // No news is told and no task ended on this way.
        owner.World.Remove(cart);
    }
}

void OnEscortCommand(Player& player,
                     const GmWords& words)    // "yarat KIND - - SECONDS", "git", "son", "hp N", "sil", "gun", "saat"
{
    // This clock shapes the reply to the command; hiring does not ask it.
    FeatureClock& clock = player.World.More.Get<Roads>().Clock;
    if (clock.Obey(player.World, words))
        return player.Tell(Format("ESKORT gün {0} saat {1} 荣誉押镖 {2}", clock.Weekday(player.World), clock.Text(player.World),
                                  int32_t(clock.Weekday(player.World) == HonourDay)));
    if (words.Text(0) == "yarat")
        Hire(player, words.Int(1, CorpsCart), words.Int(4, HireSeconds), /*isOffered*/ false);
    else if (Cart* const cart = CartOf(player))
        Steer(player, *cart, words);

    // Looked up again, since the words above may have made a cart or removed it.
    const Cart* const cart = CartOf(player);
    player.Tell(!cart ? "ESKORT 0 araba"
                      : Format("ESKORT 1 araba: görev {0} tür {1} can {2:0} konum ({3:0.0}, {4:0.0})",
                               cart->IsOfTeam() ? TeamRoute : CorpsRoute, cart->IsOfTeam() ? 2 : 1, cart->Hp, cart->X, cart->Z));
}

/// Its guards are still known: areas are told in the order of their names, and the teams come later.
void Desert(Player& player)
{
    if (Cart* const cart = CartOf(player)) {
        cart->Lose();
        // He is leaving, so this is kept for TellDeserter to say when he enters again.
        player.Who.More.Get<Deserted>().IsUntold = true;
    }
}

void TellDeserter(Player& player)
{
    // Were it done at once, he would not yet count as a guard and would lose the task of a cart
    // that is still on its way.
    Contests::Later(player, 1, [](Player& who) { EndTasks(who.World); });    // by then he is back in his team
    if (std::exchange(player.Who.More.Get<Deserted>().IsUntold, false))
        player.Call(Spoken("Kervan sensiz dağıldı; yenisini isteyebilirsin.",
                           "Your caravan broke up without you; you can ask for another."));
}

void OnAsked(Player& player, Npc&)
{
    Talks::End(player);
    if (CartOf(player))
        return player.Call(Spoken("Kervanın hâlâ yolda.", "Your caravan is still on its way."));
    const std::vector<Player*> team = Teams::Of(player);
    // The first in the team's list is its leader. Another member gets a guild's cart of his own,
    // as does somebody without a team.
    Hire(player, !team.empty() && team.front() == &player ? TeamCart : CorpsCart, HireSeconds, /*isOffered*/ true);
}

/// The second of his answers, and then of those below it, is a cart.
void OnGreeted(Player&, Npc& npc, TalkPage& page)
{
    if (npc.What.ExcelId != Steward)
        return;
    // Inserting after the first option needs a page that has at least one already.
    page.Options.insert(page.Options.begin() + 1,
                        {{Festival::ForEscort}, [](Player& who, Npc& steward) {
                             Talks::Show(who, steward,
                                         {TextIds::News,
                                          {{{TextIds::Farewell}, [](Player& leaving, Npc&) { Talks::End(leaving); }},
                                           {{Festival::ForEscort}, OnAsked}}});
                         }});
}

const Area escorts("Escorts", {.GmCommands = {{".eskort", OnEscortCommand}},
                               .Choices = {{Festival::Master, Festival::ForEscort, OnAsked}},
                               .Greeted = OnGreeted,
                               .Entered = TellDeserter,
                               .Left = Desert});

}

}
