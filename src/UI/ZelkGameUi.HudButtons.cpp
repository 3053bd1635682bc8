#include "UI/ZelkGameUi.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Trade/ZelkMallUi.h"

namespace Zelk::UI {

namespace {

void Bind(const Ref<ZelkUiWindow>& window, const char* name, std::function<void()> action)
{
    if (const Ref<Button> button = window ? window->Button(name) : nullptr)
        button->Clicked.Add(std::move(action));
}

void Hide(const Ref<ZelkUiWindow>& window, const char* name)
{
    if (const Ref<Button> button = window ? window->Button(name) : nullptr)
        button->MyNode().SetActive(false);
}

/// Opens or closes a window of the root, if it is there by then.
template <typename T>
std::function<void()> Toggles(ZelkGameUi* ui, Ref<T> ZelkGameUi::* window)
{
    return [ui, window] {
        if (ui->*window)
            (ui->*window)->Toggle();
    };
}

std::function<void()> WhileAlive(const Ref<ZelkGameClient>& client, std::function<void()> action)
{
    return [client, action = std::move(action)] {
        if (!ZelkWindowKinds::DeadRefused(client))
            action();
    };
}

}

void ZelkGameUi::WireHudButtons(const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkUiWindow> bar = MainHud ? MainHud->QuickBar : nullptr, radar = MainHud ? MainHud->Radar : nullptr;
    Hide(bar, "BN_FUNC_4");
    Bind(bar, "BN_FUNC_6", Toggles(this, &ZelkGameUi::Mall));
    Bind(bar, "BN_FUNC_8", WhileAlive(client, Toggles(this, &ZelkGameUi::Guild)));
    Bind(bar, "BN_FUNC_9", WhileAlive(client, Toggles(this, &ZelkGameUi::Friends)));
    Bind(bar, "BN_FUNC_11", WhileAlive(client, Toggles(this, &ZelkGameUi::Ztl)));
    Bind(bar, "BN_FUNC_1", [client, toggle = Toggles(this, &ZelkGameUi::JiLian)] {
        constexpr uint32_t notWhileDead = 7810;
        if (client && client->combat && client->combat->Dead())
            ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "pangu", ZelkNoticeOut::T(notWhileDead), "7810:F2-D1.OLU");
        else
            toggle();
    });
    Bind(bar, "BN_FUNC_12", Toggles(this, &ZelkGameUi::SystemMenu));

    Bind(radar, "BN_SYSTEM", Toggles(this, &ZelkGameUi::SystemMenu));
    Bind(radar, "bn_bang", Toggles(this, &ZelkGameUi::Rank));
    if (Game::ZelkFeatures::Kindred())
        Bind(radar, "bn_jia", Toggles(this, &ZelkGameUi::Kindred));
    else
        Hide(radar, "bn_jia");
    Bind(radar, "BN_TEAM", [] { ZelkPlayerCursor::BeginTeam(); });
    Bind(radar, "BN_gua", [this] {
        if (ZelkW5AutoKillUi::Instance)
            ZelkW5AutoKillUi::Instance->Toggle();
        else if (AutoKill)
            AutoKill->ToggleSettings();
    });
    Bind(radar, "BN_ACHIEVE", [] {
        if (ZelkW5AchievementUi::Instance)
            ZelkW5AchievementUi::Instance->Toggle();
    });
    Bind(radar, "BN_ZhuShou", [this] {
        if (ZelkW5AssistantUi::Instance)
            ZelkW5AssistantUi::Instance->RadarClick();
        else if (Assistant)
            Assistant->Toggle();
    });
    Bind(radar, "BN_BATTLE", [this] { RadarBattle(); });
}

void ZelkGameUi::RadarBattle()
{
    auto* const arena = Systems::Running<Contest::ZelkArena>();
    const Base::Refusal refusal = arena ? arena->RadarClick() : "modül yok";
    LastRadarBattle = refusal ? "arena kaydı: " + refusal.Why() : "arena bekleme kutusu";
    ZelkNotice::Tell("[radar] Ejder-Kaplan Arenası kaydı:", refusal);
}

}
