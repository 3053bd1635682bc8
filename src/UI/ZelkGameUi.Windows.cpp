#include "UI/ZelkGameUi.h"

#include "Base/Guard.h"
#include "Base/TypeName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Items/ZelkItemHotkeys.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Notices/ZelkServerResults.h"
#include "Game/Units/ZelkLabel.h"
#include "Net/NetEvent.h"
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
#include "UI/Hud/Tidings.h"
#include "UI/Hud/ZelkAgonalFx.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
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
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkKeyControls.h"
#include "UI/ZelkShortcutKeys.h"
#include "UI/ZelkStanceKeys.h"

namespace Zelk::UI {

namespace {

template <typename Window, typename Make>
void Build(Ref<Window>& window, Make make)
{
    Base::Guard::Run(Base::TypeName<Window>(), [&] { window = make(); });
}

/// What a character has left open, or unanswered, ends with its stay, and nobody takes a question from outside along into the
/// world. Windows that keep something for the character's return have put it away by the end of the frame.
class DeskClearer : public Engine::Component {
public:
    Ref<Game::ZelkGameClient> Client;

    void OnNet(const Net::NetEvent& e)
    {
        const auto* const entered = e.As<Net::EnterGameEvent>();
        _isDue |= e.Is<Net::LeftWorldEvent>() || (entered && entered->Ok);
    }

    void LateUpdate() override
    {
        if (!std::exchange(_isDue, false))
            return;
        // A message that only tells something may say why the line was lost.
        ZelkMsgBallUi::Clear(!Client || Client->Phase != Net::NetPhase::Failed);
        ZelkW5Modal::ClearQueue();
        if (ZelkW5Modal::Current)
            ZelkW5Modal::Current->Dismiss();
        for (const int32_t order : {ZelkW5Esc::Modal, ZelkW5Esc::Popup, ZelkW5Esc::Window})
            ZelkW5Esc::CloseWindows(order);
    }

private:
    bool _isDue = false;
};

}

/// The order is that in which windows lie over each other, and later ones need earlier ones. A window that can't be built is
/// missing; the others see to it.
void ZelkGameUi::BuildWindows()
{
    constexpr int namePlateQueue = 2990;    // before all that is transparent

    Build(Dialog, [&] { return ZelkDialogWindow::Build(&canvas->Box(), client); });
    Build(Chat, [&] { return ZelkChatBox::Build(&canvas->Box(), client); });
    Build(MsgBalls, [&] { return ZelkMsgBallUi::Build(canvas, Chat); });
    if (client) {
        const Ref<DeskClearer> desk = MyNode().Add<DeskClearer>();
        desk->Client = client;
        client->NetEventSeen.Subscribe<&DeskClearer::OnNet>(desk.Get());
    }
    Base::Guard::Run("ZelkRollMsg", [&] { ZelkRollMsg::Attach(client); });
    MyNode().Add<Tidings>();
    Base::Guard::Run("ZelkServerResults", [&] { ZelkServerResults::Attach(client); });
    Build(Combat, [&] { return ZelkCombatUi::Build(canvas, client); });
    Quests::ZelkQuests::Ensure(client);
    if (const auto& names = Game::ZelkLabel::SharedOutlined())
        names->SetQueue(namePlateQueue);
    Build(MainHud, [&] { return ZelkMainHud::Build(canvas, client); });
    Build(Items, [&] { return ZelkBagUi::Build(canvas, client); });
    Build(Shop, [&] { return ZelkShopUi::Build(canvas, client, Items); });
    Build(Skills, [&] { return ZelkSkillUi::Build(canvas, client); });
    Build(Mobile, [&] { return ZelkMobileHud::Build(canvas, client); });
    Build(Quests, [&] { return ZelkQuestUi::Build(canvas, client, MainHud); });
    Build(K7, [&] { return ZelkK7Ui::Build(canvas, client, MainHud, Items); });
    Build(Depot, [&] { return ZelkDepotUi::Build(canvas, client, Items); });
    Build(Trade, [&] { return ZelkTradeUi::Build(canvas, client, Items); });
    Build(Mail, [&] { return ZelkMailUi::Build(canvas, client); });
    Build(Team, [&] { return ZelkTeamUi::Build(canvas, client); });
    Build(Friends, [&] { return ZelkFriendUi::Build(canvas, client); });
    Build(Guild, [&] { return ZelkGuildUi::Build(canvas, client); });
    Build(Kindred, [&] { return ZelkKindredUi::Build(canvas, client); });
    Build(Stall, [&] { return ZelkStallUi::Build(canvas, client, Items); });
    Build(StallSell, [&] { return ZelkStallSellUi::Build(canvas, client, Items); });
    StallClick = MyNode().AddChild("TezgahTiklama")->Add<ZelkStallClick>();
    StallClick->client = client;
    StallClick->sell = StallSell;
    Build(Titles, [&] { return ZelkTitleUi::Build(canvas, client, Items); });
    Build(Repute, [&] { return ZelkReputeUi::Build(canvas, client, Items); });
    Build(Attrib, [&] { return ZelkAttribUi::Build(canvas, client, Items); });
    Build(Vip, [&] { return ZelkVipBadge::Build(canvas, client, MainHud); });
    Build(AutoKill, [&] { return ZelkAutoKillUi::Build(canvas, client, MainHud); });
    Build(Rank, [&] { return ZelkRankUi::Build(canvas, client); });
    Build(Dungeon, [&] { return ZelkDungeonUi::Build(canvas, client); });
    Build(Escort, [&] { return ZelkEscortUi::Build(canvas, client); });
    Build(Ztl, [&] { return ZelkZtlUi::Build(canvas, client, Items); });
    Build(Settings, [&] { return ZelkSettingsUi::Build(canvas, client); });
    Build(Activity, [&] { return ZelkActivityUi::Build(canvas, client); });
    Build(Mall, [&] { return ZelkMallUi::Build(canvas, client); });
    Build(WorldMap, [&] { return ZelkWorldMapUi::Build(canvas, client); });
    Build(SystemMenu, [&] { return ZelkSystemMenuUi::Build(canvas, client); });
    Build(Assistant, [&] { return ZelkAssistantUi::Build(canvas, client); });
    Build(Pharmacy, [&] { return ZelkPharmacyUi::Build(canvas, client); });
    Build(JiLian, [&] { return ZelkJiLianUi::Build(canvas, client, Items); });
    Build(DepotPassword, [&] { return ZelkDepotPasswordUi::Build(canvas, client); });
    Build(StarChart, [&] { return ZelkStarChartUi::Build(canvas, client); });
    Build(GemCompose, [&] { return ZelkGemComposeUi::Build(canvas, client, Items); });
    Build(Curse, [&] { return ZelkCurseUi::Build(canvas, client, Items); });
    Build(KeJu, [&] { return ZelkKeJuUi::Build(canvas, client); });
    Build(Contest, [&] { return ZelkContestUi::Build(canvas, client); });
    Build(PlayerMenu, [&] { return ZelkPlayerMenuUi::Build(canvas, client); });
    if (MsgBalls)
        MsgBalls->MyNode().SetLastSibling();    // windows that come to the top stay below it

    Sounds = ZelkUiSounds::Attach(this);
    WireHudButtons(client);
    Base::Guard::Run("ZelkRepairBar", [&] { ZelkRepairBar::Attach(Shop, client); });
    Base::Guard::Run("ZelkStanceKeys", [&] { ZelkStanceKeys::Attach(MyNode(), client); });
    Base::Guard::Run("ZelkShortcutKeys", [&] { ZelkShortcutKeys::Attach(MyNode(), client); });
    Base::Guard::Run("ZelkAgonalFx", [&] { ZelkAgonalFx::Attach(canvas, client); });
    Base::Guard::Run("ZelkKeyControls", [&] { ZelkKeyControls::Attach(MyNode(), client); });

    if (const auto debugKeys = Engine::FindAny<Items::ZelkItemHotkeys>(); Shop && debugKeys)
        debugKeys->showShopList = false;
}

}
