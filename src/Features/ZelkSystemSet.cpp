/*
 * Builds all feature modules of one connection from the ZELK_MODULES list, links those that need
 * each other, and ticks them. Own gives each module an owner in _owned and a place in All, so
 * building, ticking and, in reverse, destruction follow the order of the list. The constructor
 * calls Introduce only when every module exists. After that Tick drives them each frame, and
 * SendPersonalFlags tells the server what the player refuses.
 */
#include "Features/ZelkSystemSet.h"

#include "Base/TypeName.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Activity/ZelkKeJu.h"
#include "Features/Character/ZelkAchievements.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkLookMode.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Combat/ZelkReliveAsk.h"
#include "Features/Combat/ZelkSuicide.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Forge/ZelkCurse.h"
#include "Features/Forge/ZelkFirstGuide.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Skills/ZelkStateQuery.h"
#include "Features/Social/Stranger.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkOccupy.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkGather.h"
#include "Game/Modules/ZelkAfterEnterGame.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Modules/ZelkGameTime.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Modules/ZelkRandActivity.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Modules/ZelkScriptPanels.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Modules/ZelkSwitchUpdate.h"
#include "Game/Modules/ZelkVisibleRange.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::Systems {

// Takes ownership and returns the same pointer with its full type, so the named field can be set
// in the same expression.
template <typename Module>
Module* ZelkSystemSet::Own(Module* module)
{
    _owned.emplace_back(module);
    All.push_back(module);
    return module;
}

// Each entry becomes a member initializer with a leading comma, following Link(link). Fields are
// initialized in the order of their declaration, so _owned and All must stay declared above the
// modules, or Own would write to vectors that don't exist yet.
#define BUILD(area, type, name) , name(Own(new Zelk::area::type(link)))
ZelkSystemSet::ZelkSystemSet(ZelkLink& link) : Link(link) ZELK_MODULES(BUILD)
#undef BUILD
{
    Achievements::ZelkAchievements::For(&link);    // not one of All, but it must hear what comes on entering
    Introduce();
}

ZelkSystemSet::~ZelkSystemSet()
{
    // Emptied from the back by hand, as a vector promises no such order for its elements. All
    // still holds the raw pointers meanwhile, so no module's destructor may walk it.
    while (!_owned.empty())    // those that were built last may still need the first
        _owned.pop_back();
}

// The pointers and lambdas set here are not owning and rely on this set staying at its address for
// as long as its modules live.
void ZelkSystemSet::Introduce()
{
    Mail->Friends = Friends;
    Chat->Friends = Friends;
    PlayerInfo->Friends = Friends;
    PlayerInfo->Chat = Chat;
    Suicide->Stance = Stance;
    // Asked anew each time: hunting must be running and its option for teams must be on.
    Team->AutoAcceptWhileHunting = [this] { return AutoKill->Running && AutoKill->Wants(AutoKill->PisAutoTeam); };
    // StateQuery keeps the subscription, so it is held by the module that the handler feeds.
    StateQuery->Keep(Team->Changed.Subscribe([this] {
        // The player is left out: with members 5, 7 and 9 and an own id of 7, the slots become 5
        // and 9. An empty team gives an empty list, which is passed on as well.
        std::vector<uint32_t> others;
        for (const Social::ZelkTeamMember& member : Team->Members)
            if (member.Crid != Link.SelfCrid)
                others.push_back(member.Crid);
        StateQuery->TeamSlots(others);
    }));
    Siege->CorpsOf = [this] { return Guild->CorpsId; };
    Repute->LeaderOf = [this](int32_t type) {
        // Only EnterGuild asks for the guild's leader; any other type gets the team's.
        if (type != Zelk::Repute::ZelkRepute::EnterGuild)
            return Team->LeaderGid;
        // Until the guild's own info is there, the answer is Nobody instead of a read through
        // null.
        return Guild->OwnInfo() ? Guild->OwnInfo()->LeaderId : Social::Stranger::Nobody;
    };
    // A negative level counts as 0, so the arena never sees -1.
    Arena->VipOf = [this] { return std::max(Vip->Level, 0); };
}

void ZelkSystemSet::Tick()
{
    // Read once, so all modules get the same time within a frame.
    const double now = ZelkLink::Now();
    // The try stands inside the loop: a module that throws is noted by its type name, the others
    // still get their tick, and it is called again next frame.
    for (ZelkModule* module : All)
        try {
            module->Tick(now);
        } catch (...) {
            Link.Note(std::string(Base::TypeNameOf(*module)) + ".Tick: " + Base::Message(std::current_exception()), true);
        }
}

void ZelkSystemSet::SendPersonalFlags()
{
    using Settings::ZelkSettings::GetBool;
    // Outside the world nothing is sent or put off, so the call has to be made again after
    // entering.
    if (!Link.InWorld)
        return;
    // The settings say what is rejected and the modules want what is accepted, hence each
    // negation.
    Trade->SetAcceptTrade(!GetBool("ui_RejectSwap"));
    Team->SetAcceptInvites(!GetBool("ui_RejectTroop"));
    Friends->SetAcceptRequests(!GetBool("ui_RejectComrade"));
}

}
