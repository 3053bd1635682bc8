/*
 * Creates the feature modules, links those that need one another, ticks them and passes the
 * player's refusals on to them. One macro list fills both the owning members and the plain
 * pointers in All, so the two cannot drift apart. The links are made once the whole list is built,
 * and from then on Tick walks All.
 */
#include "Systems/ZelkSystemSet.h"

#include "Base/TypeName.h"
#include "Settings/ZelkSettings.h"
#include "Activity/ZelkActivity.h"
#include "AutoKill/ZelkAutoKill.h"
#include "Character/ZelkAttrib.h"
#include "Character/ZelkLookMode.h"
#include "Character/ZelkShortcuts.h"
#include "Character/ZelkStance.h"
#include "Chat/ZelkChatChannels.h"
#include "Contest/ZelkArena.h"
#include "Contest/ZelkBattlefield.h"
#include "Contest/ZelkSiege.h"
#include "Craft/ZelkNpcCompound.h"
#include "Craft/ZelkPharmacy.h"
#include "Curse/ZelkCurse.h"
#include "Dungeon/ZelkDungeon.h"
#include "Economy/ZelkDepot.h"
#include "Economy/ZelkStall.h"
#include "Economy/ZelkTrade.h"
#include "Escort/ZelkEscort.h"
#include "Game/Combat/ZelkReliveAsk.h"
#include "Game/Combat/ZelkSuicide.h"
#include "Game/Server/ZelkAfterEnterGame.h"
#include "Game/Server/ZelkCountdowns.h"
#include "Game/Server/ZelkGameTime.h"
#include "Game/Server/ZelkRadarVip.h"
#include "Game/Server/ZelkRandActivity.h"
#include "Game/Server/ZelkScreenMsgs.h"
#include "Game/Server/ZelkScriptPanels.h"
#include "Game/Server/ZelkServerClock.h"
#include "Game/Server/ZelkSwitchUpdate.h"
#include "Game/Server/ZelkVisibleRange.h"
#include "GemCompose/ZelkGemCompose.h"
#include "Ghost/ZelkGhostPot.h"
#include "Gifts/ZelkGifts.h"
#include "Items/ZelkImpart.h"
#include "Items/ZelkLottery.h"
#include "Items/ZelkSuperBox.h"
#include "Items/ZelkTransferStone.h"
#include "Items/ZelkUnbind.h"
#include "JiLian/ZelkJiLian.h"
#include "JiLian/ZelkQianKun.h"
#include "KeJu/ZelkKeJu.h"
#include "Quests/ZelkDailyTask.h"
#include "Quests/ZelkFirstFlags.h"
#include "Quests/ZelkQuestCue.h"
#include "Rank/ZelkRank.h"
#include "Repair/ZelkRepair.h"
#include "Repute/ZelkRepute.h"
#include "Shop/ZelkGameShop.h"
#include "Skills/ZelkStateQuery.h"
#include "Social/ZelkFriends.h"
#include "Social/ZelkGuild.h"
#include "Social/ZelkKindred.h"
#include "Social/ZelkMail.h"
#include "Social/ZelkOccupy.h"
#include "Social/ZelkPlayerInfo.h"
#include "Social/ZelkPlayerLock.h"
#include "Social/ZelkTeam.h"
#include "Talvor/ZelkTalvorBattle.h"
#include "Talvor/ZelkTalvorCollection.h"
#include "Talvor/ZelkTalvorCorps.h"
#include "Talvor/ZelkTalvorEvents.h"
#include "Talvor/ZelkTalvorSeason.h"
#include "Talvor/ZelkTalvorTasks.h"
#include "Titles/ZelkTitles.h"
#include "Vip/ZelkVip.h"
#include "Vip/ZelkVipPet.h"
#include "World/ZelkAutoPath.h"
#include "World/ZelkGather.h"
#include "XingHun/ZelkXingHun.h"
#include "Ztl/ZelkFirstGuide.h"
#include "Ztl/ZelkSuccessBoost.h"
#include "Ztl/ZelkWarFlag.h"
#include "Ztl/ZelkZtl.h"
#include "Ztl/ZelkZtlCard.h"
#include "Ztl/ZelkZtlCrystal.h"

namespace Zelk::Systems {

// Modules are built in the order of ZELK_MODULES, which is also the order in which Tick visits
// them. Introduce has to come last, since it dereferences modules from anywhere in the list.
ZelkSystemSet::ZelkSystemSet(ZelkLink& link) : Link(link)
{
#define BUILD(area, type, name)                      \
    name = std::make_unique<Zelk::area::type>(link); \
    All.push_back(name.get());
    ZELK_MODULES(BUILD)
#undef BUILD
    Introduce();
}

// Defined here, where the module headers are included, because deleting through the owning
// pointers needs complete types.
ZelkSystemSet::~ZelkSystemSet() = default;

void ZelkSystemSet::Introduce()
{
    // These are borrowed pointers; ownership stays with this set, so the receivers must not use
    // them after it is gone.
    Mail->Friends = Friends.get();
    Chat->Friends = Friends.get();
    PlayerInfo->Friends = Friends.get();
    PlayerInfo->Chat = Chat.get();
    Suicide->Stance = Stance.get();
    // StateQuery holds the subscription. At each change of the team the list is rebuilt without
    // the player's own character: members 5, 7 and 9 with SelfCrid 7 give 5 and 9, and an empty
    // team gives an empty list.
    StateQuery->Keep(Team->Changed.Subscribe([this] {
        std::vector<uint32_t> others;
        for (const Social::ZelkTeamMember& member : Team->Members)
            if (member.Crid != Link.SelfCrid)
                others.push_back(member.Crid);
        StateQuery->TeamSlots(others);
    }));
    // Functions are handed over instead of values, because the corps and the VIP level may change
    // later and are read at each call. A negative level counts as 0.
    Siege->CorpsOf = [this] { return Guild->CorpsId; };
    Arena->VipOf = [this] { return std::max(Vip->Level, 0); };
}

void ZelkSystemSet::Tick()
{
    const float now = ZelkLink::Now();
    // The try stands inside the loop, so a module that throws is noted under its type name and
    // those after it still get their tick.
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
    if (!Link.InWorld)
        return;
    // The settings store refusals while the modules take acceptances, hence the negation: with
    // ui_RejectSwap on, trade gets false.
    Trade->SetAcceptTrade(!GetBool("ui_RejectSwap"));
    Team->SetAcceptInvites(!GetBool("ui_RejectTroop"));
    Friends->SetAcceptRequests(!GetBool("ui_RejectComrade"));
}

}
