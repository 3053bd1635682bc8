#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>
#include <vector>

namespace Zelk::UI {

class IZelkLoginScreens;

/// The root of the interface. When the game scene starts it builds the windows, which find each other here. Any of them may be
/// missing.
class ZelkGameUi : public Engine::Component {
public:
    static Ref<ZelkGameUi> Bul();    // the one in the scenes; cheap enough for every frame

    // Set in the scene, or found at the start.
    Ref<ZelkGameClient> client;
    Ref<Canvas> canvas;    // of all legacy windows

    Ref<IZelkLoginScreens> Login;
    Ref<class ZelkDialogWindow> Dialog;
    Ref<class ZelkChatBox> Chat;
    Ref<class ZelkMsgBallUi> MsgBalls;
    Ref<class ZelkCombatUi> Combat;
    Ref<ZelkMainHud> MainHud;
    Ref<ZelkBagUi> Items;
    Ref<class ZelkShopUi> Shop;
    Ref<class ZelkSkillUi> Skills;
    Ref<class ZelkMobileHud> Mobile;
    Ref<class ZelkQuestUi> Quests;
    Ref<class ZelkK7Ui> K7;
    Ref<class ZelkDepotUi> Depot;
    Ref<class ZelkTradeUi> Trade;
    Ref<class ZelkMailUi> Mail;
    Ref<class ZelkTeamUi> Team;
    Ref<class ZelkFriendUi> Friends;
    Ref<class ZelkGuildUi> Guild;
    Ref<class ZelkKindredUi> Kindred;
    Ref<class ZelkStallUi> Stall;
    Ref<class ZelkStallSellUi> StallSell;
    Ref<class ZelkStallClick> StallClick;
    Ref<class ZelkTitleUi> Titles;
    Ref<class ZelkReputeUi> Repute;
    Ref<class ZelkAttribUi> Attrib;
    Ref<class ZelkVipBadge> Vip;
    Ref<class ZelkAutoKillUi> AutoKill;
    Ref<class ZelkRankUi> Rank;
    Ref<class ZelkDungeonUi> Dungeon;
    Ref<class ZelkEscortUi> Escort;
    Ref<class ZelkZtlUi> Ztl;
    Ref<class ZelkSettingsUi> Settings;
    Ref<class ZelkActivityUi> Activity;
    Ref<class ZelkMallUi> Mall;
    Ref<class ZelkWorldMapUi> WorldMap;
    Ref<class ZelkSystemMenuUi> SystemMenu;
    Ref<class ZelkAssistantUi> Assistant;
    Ref<class ZelkPharmacyUi> Pharmacy;
    Ref<class ZelkJiLianUi> JiLian;
    Ref<class ZelkDepotPasswordUi> DepotPassword;
    Ref<class ZelkStarChartUi> StarChart;
    Ref<class ZelkGemComposeUi> GemCompose;
    Ref<class ZelkCurseUi> Curse;
    Ref<class ZelkKeJuUi> KeJu;
    Ref<class ZelkContestUi> Contest;
    Ref<class ZelkPlayerMenuUi> PlayerMenu;
    Ref<class ZelkUiSounds> Sounds;

    // The screen.
    Ref<Engine::Camera> UiCamera() const;    // of the canvas; unset when it lies on the screen
    bool IsOverUi(Vec2 screen) const;        // over an open window or a link
    bool DispatchTap(Vec2 screen);           // clicks the control there; false when there is none
    Vec2 ScreenCenter(const Ref<Box>& rt) const;
    std::vector<Ref<Box>> OpenPanels() const;                                      // of open windows
    void Panels(const std::function<bool(const Ref<Box>& panel)>& visit) const;    // also closed ones, until it says false

    // The buttons of the legacy HUD.
    void WireHudButtons(const Ref<ZelkGameClient>& client);
    void RadarBattle();
    std::string LastRadarBattle;    // what came of it, for tests

    static void ApplyClientRoot(const std::string& root);    // tells those who read the legacy client's files

    void Start() override;
    void Update() override;

private:
    void FindParts();
    void BuildWindows();
    void BuildLogin();
    void KeepEscape();
    bool EnterIsTaken() const;
};

}
