/*
 * Drives the hunt from Update, which ticks every half second while LoopActive is set. The module's
 * Permitted and Stopped signals open and close the loop. A tick passes its gates in a fixed order:
 * permission, death, the player's own orders, distance from Center, the present target, and only
 * then a new one. WatchOrders runs before the tick and shares _errands with it, which is how the
 * hunt's own orders are told from the player's.
 */
#include "UI/Activity/ZelkAutoKillUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

using Game::ZelkCombat;
using Game::ZelkNpc;

namespace {

constexpr float TickSeconds = 0.5f;
constexpr float BesideCenter = 4;    // when one can't stand right there

float Squared(Vec2 way) { return way.X * way.X + way.Y * way.Y; }
bool Within(Vec2 a, Vec2 b, float distance) { return Squared(a - b) <= distance * distance; }

}

ZelkAutoKillUi::ZelkAutoKillUi()
    : _module(&AutoKill, [this](ZelkAutoKill& hunt) {
          return AllOf(hunt.Permitted.Subscribe([this](const std::string&) { BeginLoop(); }),
                       hunt.Stopped.Subscribe([this](const std::string& reason) { EndLoop(reason); }));
      })
{}

Ref<ZelkCombat> ZelkAutoKillUi::Combat() const { return _client ? _client->combat : nullptr; }

Vec2 ZelkAutoKillUi::SelfPos() const { return _client && _client->Self ? _client->Self->Pos2() : Vec2(); }

void ZelkAutoKillUi::Update()
{
    _module.Now();
    const bool present = _client && _client->Self;
    _strip->SetActive(present);
    if (!present) {
        EndLoop("oyundan çıkıldı");
        return _panel->SetActive(false);
    }
    if (_second.Due())
        DrawStatus();
    if (LoopActive)
        WatchOrders();
    if (LoopActive && Engine::Time::Unscaled() >= _nextTick) {
        _nextTick = Engine::Time::Unscaled() + TickSeconds;
        Tick();
        // Taken again after the tick, so that WatchOrders doesn't mistake orders the tick itself
        // gave for the player's.
        _errands = _client->Errands;
    }
    if (!LoopActive)
        Engine::Rest();
}

void ZelkAutoKillUi::Toggle()
{
    ZelkAutoKill* const hunt = _module.Now();
    if (!hunt)
        return;
    // Either flag counts as on, so one press also ends a loop that the module no longer runs. A
    // Stopped signal that arrives later finds LoopActive false and leaves LastReason as it is.
    if (hunt->Running || LoopActive) {
        hunt->Stop().Drop();    // the server may have ended it already
        EndLoop("kapatıldı");
    } else if (!Combat() || !Combat()->Dead()) {
        ZelkNotice::Tell("oto av", hunt->Start());
    }
}

// Errands and selection are taken as they stand, so nothing ordered earlier starts a pause, and
// _nextTick at zero makes the first tick due at once. _struckBy is kept: a blow just before the
// start still makes its monster a target.
void ZelkAutoKillUi::BeginLoop()
{
    LoopActive = true;
    _second.Mark();
    Center = SelfPos();
    _lastTarget = {};
    _leftAlone.clear();
    _fight = {};
    _reliveAsked = _toldFullBag = false;
    Attacks = Potions = Kills = 0;
    _nextTick = 0;
    _errands = _client->Errands;
    _chosen = _client->SelectedPlayerCrid;
    _busyAt.reset();
}

/// A walk, a talk, an attack or a skill that the player has ordered himself comes first.
void ZelkAutoKillUi::WatchOrders()
{
    // A new errand or a newly chosen player starts the pause; being busy only prolongs one, since
    // the hunt's own walks and fights look the same. If an order comes at second 10 and its walk
    // ends at 14, the hunt goes on at 17.
    const double now = Engine::Time::Unscaled();
    const auto& skills = Skills::ZelkSkills::Instance;
    const uint32_t player = _client->SelectedPlayerCrid;
    const bool isChosen = std::exchange(_chosen, player) != player && player != 0;    // the next target would end that
    if (std::exchange(_errands, _client->Errands) != _client->Errands || isChosen)
        _busyAt = now;
    const auto& menu = ZelkW5PlayerMenuUi::Instance;
    const bool isBusy = _client->OnTheWay() || _client->DialogNpcCrid != 0 || _client->CommandsBlocked()
                        || (Combat() && Combat()->Engaged()) || (skills && skills->Casting()) || (menu && menu->MenuOpen());
    if ((_busyAt && isBusy) || Game::ZelkGameClient::TradeBlocksMove())
        _busyAt = now;
    if (_busyAt && now - *_busyAt >= GoesOnAfter) {
        _busyAt.reset();
        // The enemy's life may have stood still during the pause, and that time would otherwise
        // count towards UselessAfter.
        _fight = {};
    }
}

void ZelkAutoKillUi::EndLoop(const std::string& reason)
{
    // Only the first call after a start has an effect, so its reason stays, however often Update
    // calls again.
    if (!std::exchange(LoopActive, false))
        return;
    _second.Mark();
    LastReason = reason;
    if (Combat())
        Combat()->CancelEngage();
}

void ZelkAutoKillUi::Tick()
{
    const Ref<ZelkCombat> combat = Combat();
    ZelkAutoKill* const hunt = AutoKill();
    if (!combat || !hunt)
        return;
    if (!hunt->Running && !hunt->Pending)
        return EndLoop("sunucu izni yok");
    if (combat->Dead()) {
        if (hunt->Wants(ZelkAutoKill::PisRevive) && WaitsForRelive())
            return;
        hunt->Stop().Drop();    // it is on, as was asked above
        EndLoop("öldün");
        ZelkNotice::Tell("oto av", "av bitti: öldün");
        return;
    }
    _reliveAsked = false;
    if (!combat->SkillsKnown())
        return;
    if (_busyAt)
        return Drink(*combat);
    // With a return distance of 35, he turns back beyond 70 even from a monster that strikes him.
    // Between the two a present fight may go on, but a new one needs an attacker.
    if (!Within(SelfPos(), Center, 2 * ReturnDist())) {
        combat->CancelEngage();
        if (const Ref<ZelkNpc> tooFar = std::exchange(_lastTarget, {}))
            LeaveAlone(*tooFar);
        return WalkBack();
    }
    Drink(*combat);
    TellFullBag();
    if (KeepsTarget(*combat))
        return;
    const Ref<ZelkNpc> prey = FindTarget(SelfPos());
    if (!Within(SelfPos(), Center, ReturnDist()) && !(prey && Strikes(*prey)))
        return WalkBack();
    if (prey && Attack(*combat, prey)) {
        _lastTarget = prey;
        Attacks++;
    }
}

bool ZelkAutoKillUi::WaitsForRelive()
{
    const Ref<ZelkW5ReliveUi> panel = ZelkW5ReliveUi::Instance;
    // Once a revival has been asked for, the answer stays true until Tick finds the character
    // alive and clears the flag. Before that AutoRelive is tried at each tick, and if it fails,
    // the hunt waits only with the free VIP level or a relive item.
    if (_reliveAsked || !panel)
        return _reliveAsked;
    _reliveAsked = panel->AutoRelive();
    return _reliveAsked || Game::ZelkRelive::VipLevel() == Game::ZelkRelive::FreeVipLevel || panel->HasReliveItem();
}

void ZelkAutoKillUi::Drink(const ZelkCombat& combat)
{
    const auto bag = Items::ZelkInventory::Instance;
    if (ZelkW5AutoCure::Instance || !bag || combat.MaxHp <= 0 || combat.Hp < 0 || combat.Hp / combat.MaxHp >= HpThreshold)
        return;
    Potions += !bag->UsePotion(0, /*warnCooldown*/ false);    // tried again soon
}

/// The hunt goes on: experience needs no room.
void ZelkAutoKillUi::TellFullBag()
{
    const auto bag = Items::ZelkInventory::Instance;
    // A free cell or a bag not yet loaded rearms the notice, so it is told once each time the bag
    // fills up.
    if (!bag || !bag->BagLoaded() || bag->FreeCellInBags())
        _toldFullBag = false;
    else if (!std::exchange(_toldFullBag, true))
        ZelkNotice::Tell("oto av", "av sürüyor, çanta dolu");
}

bool ZelkAutoKillUi::KeepsTarget(ZelkCombat& combat)
{
    const Ref<ZelkNpc> target = combat.Target();
    // A dead target counts only while combat has no other one, and clearing it keeps the next tick
    // from counting it twice.
    if (_lastTarget && _lastTarget->dead && (!target || target == _lastTarget)) {
        Kills++;
        _lastTarget = {};
    }
    if (!target || !target->isMonster || target->dead || IsLeftAlone(*target))
        return false;
    if (!Strikes(*target) && !Within(target->Pos2(), Center, ReturnDist())) {
        combat.CancelEngage();
        return false;
    }
    _lastTarget = target;
    if (IsUseless(*target)) {
        combat.CancelEngage();
        LeaveAlone(*target);
        return false;
    }
    // A target that is only selected, or whose attack was broken off, would keep the hunt standing for good.
    return combat.Engaged() || Attack(combat, target);
}

/// Whom he can't get at is left alone at once.
bool ZelkAutoKillUi::Attack(ZelkCombat& combat, const Ref<ZelkNpc>& npc)
{
    if (combat.Engaged() && combat.Target() == npc)
        return true;
    const bool strikes = Strikes(*npc);    // and may come through the fence
    // A striker skips the path search. Success needs both an accepted order and Engaged; otherwise
    // the engagement is cancelled, and a monster that doesn't strike is barred for LeftAloneFor,
    // so that the next search finds another.
    if ((strikes || !IsOutOfTheWay(*npc)) && !combat.Attack(npc) && combat.Engaged())
        return true;
    combat.CancelEngage();
    if (!strikes)
        LeaveAlone(*npc);
    return false;
}

/// Where no way leads back, it goes on here.
void ZelkAutoKillUi::WalkBack()
{
    if (_client->Self->Moving())
        return;
    const Base::Refusal refusal =
        Game::NearSpots(*_client, Center).Add(Center).Ring(BesideCenter, Game::NearSpots::Around).Walk(Game::Errand::Hunt);
    // With the old Center, Tick would ask for the same impossible walk again and again instead of
    // hunting.
    if (refusal.NeedsTelling())
        Center = SelfPos();
}

}
