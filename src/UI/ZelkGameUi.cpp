/*
 * Starts the root of the interface and handles its keys in each frame. Start has an order to keep:
 * client and canvas are found first, the windows are built on them, then the login, and the client
 * learns of the root last. Update passes Escape on to ZelkW5Esc and the chat key to the chat,
 * unless EnterIsTaken finds that a window has a claim on it. Callbacks that outlive a root reach
 * the present one through Bul.
 */
#include "UI/ZelkGameUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/IZelkPointerInput.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5UiPost.h"

namespace Zelk::UI {

namespace Time = Engine::Time;

Ref<ZelkGameUi> ZelkGameUi::Bul()
{
    static Ref<ZelkGameUi> found;
    static int64_t searchFrame = -1;
    if (found && found->MyNode().Active())
        return found;
    // The scenes are searched once a frame at most. With no active root, ten calls in one frame
    // cost one search, and the later nine return nothing.
    if (searchFrame == Time::Frame())
        return {};
    searchFrame = Time::Frame();
    return found = Engine::FindAny<ZelkGameUi>();
}

void ZelkGameUi::ApplyClientRoot(const std::string& root)
{
    if (!root.empty())
        Game::ZelkClientData::Root = root;
}

void ZelkGameUi::Start()
{
    FindParts();
    BuildWindows();
    BuildLogin();
    if (const auto debugText = canvas->MyNode().Find<Game::ZelkHud>(); debugText && debugText->status)
        debugText->status->Box().SetPosition({16, -116});
    if (client)
        client->ui = this;    // from now on it asks whether taps are ours
}

void ZelkGameUi::FindParts()
{
    if (!client)
        client = Engine::FindAny<ZelkGameClient>();
    if (!canvas)
        canvas = MyNode().FindAbove<Canvas>();
    // A canvas above this node is preferred; any other one is the last resort. The lines below
    // need one.
    if (!canvas)
        canvas = Engine::FindAny<Canvas>();
    canvas->SetCatchesPointer(true);
    ZelkW5UiPost::Register(canvas);
    Engine::Ui::EventSystem::Ensure();
}

void ZelkGameUi::BuildLogin()
{
    if (!ZelkLoginScreens::Legacy())
        Login = ZelkW5LoginUi::Build(client, canvas);
    // This covers both cases: the legacy screens were chosen, or the newer ones could not be
    // built.
    if (!Login)
        Login = ZelkLoginUi::Build(canvas, client);
}

void ZelkGameUi::Update()
{
    const auto keys = client ? std::dynamic_pointer_cast<Game::IZelkUiKeys>(client->input) : nullptr;
    if (!keys)
        return;
    // Before the key is looked at, so that a dialog built since the last frame is already
    // registered when Escape is pressed.
    KeepEscape();
    if (keys->CancelPressed())
        ZelkW5Esc::Press();
    if (keys->ChatKeyPressed() && !EnterIsTaken() && !ZelkW5Esc::OverlayOpen() && Chat)
        Chat->OnChatKey();
    Engine::Rest();
}

/// Who asks for keys and for Escape must know of the chat and of talks. Roots may come and go: they ask for the present one.
void ZelkGameUi::KeepEscape()
{
    const auto chat = [] {
        const Ref<ZelkGameUi> ui = Bul();
        return ui ? ui->Chat : nullptr;
    };
    const auto isTyping = [chat] { return chat() && chat()->Typing(); };
    if (!ZelkW5Esc::Typing) {
        ZelkW5Esc::Typing = isTyping;
        ZelkW5Esc::CancelTyping = [chat] {
            if (chat())
                chat()->CancelTyping();
        };
    }
    if (!Settings::ZelkKeyBindings::ChatTyping)
        Settings::ZelkKeyBindings::ChatTyping = isTyping;
    // This runs every frame, so Find keeps the same dialog from being registered twice.
    if (const Ref<ZelkDialogWindow> dialog = Dialog; dialog && !ZelkW5Esc::Find(dialog, ZelkW5Esc::Window))
        ZelkW5Esc::Register(
            dialog, ZelkW5Esc::Window, [dialog] { return dialog && dialog->IsOpen(); },
            [dialog] {
                if (dialog)
                    dialog->CloseByUser();
                return true;
            },
            [dialog] { return dialog ? dialog->OpenedAt : -1; });
}

/// An Enter that confirms a number in a window must not open the chat as well, nor one while a window's question waits.
bool ZelkGameUi::EnterIsTaken() const
{
    if (client && client->Phase != Net::NetPhase::InWorld)    // by the login screens
        return true;
    if (ZelkMsgBallUi::TakesEnter())
        return true;
    // While a message ball's modal is open, TakesEnter has already decided above, and other modals
    // have no say.
    if ((ZelkW5EscOrder::TopModalOpen() || ZelkW5EscOrder::GuildDialog.IsOpen()) && !ZelkMsgBallUi::ModalOpen())
        return true;
    // A box that Enter has just confirmed may be closed by now. Its noted frame still tells that
    // this Enter was used.
    const int64_t now = Time::Frame();
    return (Trade && (Trade->BoxOpen() || ZelkTradeUi::EnterFrame == now))
           || (ZelkW5MarketUi::Instance && ZelkW5MarketUi::Instance->ConfirmOpen()) || ZelkW5MarketUi::EnterFrame == now
           || (ZelkW5StallUi::Instance && ZelkW5StallUi::Instance->PriceShown()) || ZelkW5StallUi::EnterFrame == now;
}

}
