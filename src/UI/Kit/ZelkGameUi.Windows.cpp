/*
 * Builds the interface's windows in a fixed sequence, then hooks up what works across them:
 * sounds, HUD buttons, the repair bar and the key handlers. Builders receive the canvas or its
 * box, mostly with the client, and many also take MainHud or Items. These references are passed as
 * they stand at the moment of the call. A window moved above one that it takes would therefore be
 * given a field that is not filled yet.
 */
#include "UI/Kit/ZelkGameUi.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Items/ZelkItemHotkeys.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Forge/ZelkCurseUi.h"
#include "UI/Forge/ZelkGemComposeUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkAgonalFx.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkKeyControls.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkRollMsg.h"
#include "UI/Kit/ZelkServerResults.h"
#include "UI/Kit/ZelkShortcutKeys.h"
#include "UI/Kit/ZelkStanceKeys.h"
#include "UI/Kit/ZelkUiSounds.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkStallSellUi.h"
#include "UI/Trade/ZelkStallUi.h"
#include "UI/Trade/ZelkTradeUi.h"

namespace Zelk::UI {

/// The order is that in which windows lie over each other, and later ones need earlier ones. A window that can't be built is
/// missing; the others see to it.
void ZelkGameUi::BuildWindows()
{
    constexpr int namePlateQueue = 2990;    // before all that is transparent

    Dialog = ZelkDialogWindow::Build(&canvas->Box(), client);
    Chat = ZelkChatBox::Build(&canvas->Box(), client);
    // Takes the chat built just above, so these two lines can't change places.
    MsgBalls = ZelkMsgBallUi::Build(canvas, Chat);
    ZelkRollMsg::Attach(client);
    ZelkServerResults::Attach(client);
    Combat = ZelkCombatUi::Build(canvas, client);
    Quests::ZelkQuests::Ensure(client);
    // The shared outlined look may be unset; the name plates then keep the queue they had.
    if (const auto& names = Game::ZelkLabel::SharedOutlined())
        names->SetQueue(namePlateQueue);
    // Must precede the bag and the other windows that take it, among them skills, quests, mail,
    // mall and the world map.
    MainHud = ZelkMainHud::Build(canvas, client);
    // The shop, depot, trade and stall windows below take this bag, as do titles, repute,
    // attributes and several forge windows. It needs MainHud itself, which fixes its place between
    // the two groups.
    Items = ZelkBagUi::Build(canvas, client, MainHud);
    Shop = ZelkShopUi::Build(canvas, client, Items);
    Skills = ZelkSkillUi::Build(canvas, client, MainHud);
    Mobile = ZelkMobileHud::Build(canvas, client);
    Quests = ZelkQuestUi::Build(canvas, client, MainHud);
    K7 = ZelkK7Ui::Build(canvas, client, MainHud, Items);
    Depot = ZelkDepotUi::Build(canvas, client, Items);
    Trade = ZelkTradeUi::Build(canvas, client, Items);
    Mail = ZelkMailUi::Build(canvas, client, MainHud);
    Team = ZelkTeamUi::Build(canvas, client);
    Friends = ZelkFriendUi::Build(canvas, client);
    Guild = ZelkGuildUi::Build(canvas, client);
    Kindred = ZelkKindredUi::Build(canvas, client);
    // Without a client there is no clientRoot to read. The builders before and after this check
    // are handed the client even when it is unset.
    if (client)
        ApplyClientRoot(client->clientRoot);
    Stall = ZelkStallUi::Build(canvas, client, Items);
    StallSell = ZelkStallSellUi::Build(canvas, client, Items);
    // This one has no Build call: a new child node carries the component, and its fields are
    // filled by hand once Add has returned. StallSell has to be built by then, because the field
    // is assigned here and not looked up later.
    StallClick = MyNode().AddChild("TezgahTiklama")->Add<ZelkStallClick>();
    StallClick->client = client;
    StallClick->sell = StallSell;
    Titles = ZelkTitleUi::Build(canvas, client, Items);
    Repute = ZelkReputeUi::Build(canvas, client, Items);
    Attrib = ZelkAttribUi::Build(canvas, client, Items);
    Vip = ZelkVipBadge::Build(canvas, client, MainHud);
    AutoKill = ZelkAutoKillUi::Build(canvas, client, MainHud);
    Rank = ZelkRankUi::Build(canvas, client);
    Dungeon = ZelkDungeonUi::Build(canvas, client);
    Escort = ZelkEscortUi::Build(canvas, client);
    Ztl = ZelkZtlUi::Build(canvas, client, Items);
    Settings = ZelkSettingsUi::Build(canvas, client);
    Activity = ZelkActivityUi::Build(canvas, client, MainHud);
    Mall = ZelkMallUi::Build(canvas, client, MainHud);
    WorldMap = ZelkWorldMapUi::Build(canvas, client, MainHud);
    SystemMenu = ZelkSystemMenuUi::Build(canvas, client);
    Assistant = ZelkAssistantUi::Build(canvas, client);
    Pharmacy = ZelkPharmacyUi::Build(canvas, client);
    JiLian = ZelkJiLianUi::Build(canvas, client, Items);
    DepotPassword = ZelkDepotPasswordUi::Build(canvas, client);
    StarChart = ZelkStarChartUi::Build(canvas, client);
    GemCompose = ZelkGemComposeUi::Build(canvas, client, Items);
    Curse = ZelkCurseUi::Build(canvas, client, Items);
    KeJu = ZelkKeJuUi::Build(canvas, client);
    Contest = ZelkContestUi::Build(canvas, client);
    PlayerMenu = ZelkPlayerMenuUi::Build(canvas, client);

    // Receives the whole object and not single windows, so it comes after the last window field
    // has been assigned.
    Sounds = ZelkUiSounds::Attach(this);
    WireHudButtons(client);
    // Takes Shop as the build above left it, so it can't move ahead of that line.
    ZelkRepairBar::Attach(Shop, client);
    // The stance, shortcut and key controls attach to this object's own node, while the effects
    // between them go on the canvas.
    ZelkStanceKeys::Attach(MyNode(), client);
    ZelkShortcutKeys::Attach(MyNode(), client);
    ZelkAgonalFx::Attach(canvas, client);
    ZelkKeyControls::Attach(MyNode(), client);

    // The search for the debug keys runs first, then both it and the shop window must have turned
    // up. When the shop could not be built, the flag is left alone, so the debug list is not
    // switched off without a replacement.
    if (const auto debugKeys = Engine::FindAny<Items::ZelkItemHotkeys>(); Shop && debugKeys)
        debugKeys->showShopList = false;
}

}
