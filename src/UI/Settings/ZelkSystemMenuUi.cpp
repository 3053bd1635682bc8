/*
 * Decides what an Escape does once nothing else has used it, and offers the ways out of the game.
 * Build() makes the panel and its four buttons; the two that leave go through a question first,
 * and only its answer calls the leaving method. LateUpdate() passes an Escape to EscFallThrough(),
 * which tries the hunt, the target and the menu in that order. Both static hooks, TypingProbe and
 * AutoHuntStop, can be replaced or left empty, and are tested before each call.
 */
#include "UI/Settings/ZelkSystemMenuUi.h"

#include "Engine/Core/Application.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const PlayerAction systemMenuAction({.Place = 180,
                                     .Menu = ActionMenu::Main,
                                     .Name = "BN_FUNC_12",
                                     .OtherButtons = {"BN_SYSTEM"},
                                     .Key = "SYSTEM1",
                                     .Usual = Engine::Key::Escape,
                                     .Listed = KeyHeading::Windows,
                                     .Text = "W5.TIP.SYSTEM",
                                     .GameText = 2157,
                                     .Do = PlayerAction::Toggles(&ZelkGameUi::SystemMenu),
                                     .ByKey = [](ZelkGameUi& ui) {    // Escape closes what is open first
                                         // Another key bound to this action toggles the menu right
                                         // here. An Escape is left to LateUpdate(), as toggling in
                                         // both places would undo itself.
                                         if (ui.SystemMenu && !Settings::ZelkKeyBindings::EscDown())
                                             ui.SystemMenu->Toggle();
                                     }});

}

std::function<bool()> ZelkSystemMenuUi::TypingProbe = &Settings::ZelkKeyBindings::Typing;

// True only if a hunt was running or pending and its Stop() returned false. In the other cases the
// Escape goes on to the target or the menu.
std::function<bool()> ZelkSystemMenuUi::AutoHuntStop = [] {
    auto* const hunt = Systems::Running<AutoKill::ZelkAutoKill>();
    return hunt && (hunt->Running || hunt->Pending) && !hunt->Stop();
};

const UiPart legacySystemMenuPart =
    OnCanvas<ZelkSystemMenuUi>(370, [](ZelkGameUi& ui) { ui.SystemMenu = ZelkSystemMenuUi::Build(ui.canvas, ui.client); });

Ref<ZelkSystemMenuUi> ZelkSystemMenuUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto menu = Hold<ZelkSystemMenuUi>("SistemMenusu", canvas, client);
    menu->UsePanel("MenuPenceresi", {0.5f, 0.5f}, {}, {300, 260});
    ZelkUiKit::Text(ZelkUiKit::Rect("Baslik", menu->Win, {0, 1}, {1, 1}, {0.5f, 1}, {0, -12}, {0, 24}), "SİSTEM", 18,
                    ZelkUiKit::OptionColor, Align::Center);
    // The callback copies `menu` and `leave`, because the answer can come after this function has
    // returned. The text's number also goes into the notice key, so the two questions have
    // different keys.
    const auto ask = [menu](uint32_t text, const char* caption, void (ZelkSystemMenuUi::*leave)()) {
        menu->Hide();    // it would lie below the question
        ZelkMsgBallUi::Ask(
            ZelkMsgBallUi::BoxText(text, ZelkUiText::T(caption)), [=] { (*menu.*leave)(); }, "sistem",
            ZelkNotice::Key(text, "CIKIS"));
    };
    const std::pair<const char*, std::function<void()>> buttons[] = {
        {"Devam et", [menu] { menu->Toggle(); }},
        {"Ayarlar", [menu] { menu->OpenSettings(); }},
        {"Giriş ekranına dön", [ask] { ask(1110, "Giriş ekranına dön", &ZelkSystemMenuUi::ToLogin); }},
        {"Oyundan çık", [ask] { ask(15542, "Oyundan çık", &ZelkSystemMenuUi::Quit); }}};
    // The offsets become -52, -96, -140 and -184: a step of 44 leaves 10 between buttons that are
    // 34 high.
    float y = -52;
    for (const auto& [caption, action] : buttons) {
        ZelkUiKit::PlacedButton(menu->Win, caption, {.corner = {0.5f, 1}, .offset = {0, y}, .size = {220, 34}, .fontSize = 15},
                                action);
        y -= 44;
    }
    return menu;
}

void ZelkSystemMenuUi::OpenSettings()
{
    Win->SetActive(false);
    if (client && client->ui && client->ui->Settings)
        client->ui->Settings->Toggle();
}

void ZelkSystemMenuUi::ToLogin()
{
    Hide();
    if (client)
        client->Disconnect();
}

void ZelkSystemMenuUi::ToCharSelect()
{
    Hide();
    if (client)
        client->LeaveGame();
}

void ZelkSystemMenuUi::Quit()
{
    // Set before ToLogin(), so that whatever runs during the disconnect can already see that the
    // player wants to quit.
    QuitRequested = true;
    ToLogin();
    Engine::Application::Quit();
}

void ZelkSystemMenuUi::LateUpdate()
{
    // This must come before the flag is renewed below. If typing was on in the last frame and this
    // Escape ended it, the flag still says so and the menu stays shut.
    if (HasCharacter() && Settings::ZelkKeyBindings::EscDown())
        EscFallThrough();
    _typedLastFrame = HasCharacter() && TypingProbe && TypingProbe();
}

bool ZelkSystemMenuUi::EscFallThrough()
{
    const bool chatting = client && client->ui && client->ui->Chat && client->ui->Chat->Typing();
    // Refuses the key if the chat is typing, if ConsumeEsc() was called in this frame, or if there
    // is typing now or was in the last frame.
    if (chatting || EscUsedThisFrame() || _typedLastFrame || (TypingProbe && TypingProbe()))
        return false;
    // With the menu open, the hunt and the target are both skipped, so the Escape closes the menu
    // and leaves them as they are.
    if (!Open() && AutoHuntStop && AutoHuntStop())
        return true;
    const auto combat = client ? client->combat : nullptr;
    if (!Open() && combat && combat->Target())
        combat->SelectTarget(nullptr);
    else
        Toggle();
    return true;
}

}
