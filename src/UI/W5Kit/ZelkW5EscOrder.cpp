/*
 * Gives a fixed set of windows, menus and questions their places in the Escape router. Ensure
 * registers them once, with functions that read the slot's Owner, Open and Close only when called,
 * so Set may come before or after it and may be repeated. Presses made through here also note the
 * frame in ModalEscFrame if a question was open and the press was handled.
 */
#include "UI/W5Kit/ZelkW5EscOrder.h"

#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "UI/W5Kit/ZelkW5Esc.h"

#include <array>

namespace Zelk::UI::ZelkW5EscOrder {

constexpr int32_t Box = ZelkW5Esc::Modal, Menu = ZelkW5Esc::Popup, Window = ZelkW5Esc::Window;

Layer MsgBox(Box), ZtlBox(Box), GuildDialog(Box), GuildMenu(Menu), GuildWin(Window), AchWin(Window), ZtlWin(Window),
    DepotBox(Box), FriendBox(Box), FriendMenu(Menu), DepotWin(Window), FriendWin(Window), MailWin(Window), MailView(Window),
    RankBox(Box), RankWin(Window), SysMenu(Window), SetWin(Window), ActWin(Window), TipWin(Window), DunWin(Window),
    LookupWin(Window);

namespace {

const std::array All{&MsgBox,    &ZtlBox,     &GuildDialog, &GuildMenu, &GuildWin, &AchWin,   &ZtlWin,  &DepotBox,
                     &FriendBox, &FriendMenu, &DepotWin,    &FriendWin, &MailWin,  &MailView, &RankBox, &RankWin,
                     &SysMenu,   &SetWin,     &ActWin,      &TipWin,    &DunWin,   &LookupWin};

const Engine::StartHook init("ZelkW5EscOrder", Engine::Wave::AfterFirstScene, &Ensure);

bool PressBy(bool (*press)())
{
    Ensure();
    // Asked before the press, because afterwards the question may already be closed.
    const bool modal = TopModalOpen();
    const bool handled = press();
    if (modal && handled)
        ModalEscFrame = Engine::Time::Frame();
    return handled;
}

}

void Layer::Set(const ZelkW5Esc::Owner& owner, std::function<bool()> open, std::function<bool()> close,
                std::function<double()> openedAt)
{
    Owner = owner;
    Open = std::move(open);
    Close = std::move(close);
    OpenedAt = std::move(openedAt);
}

// An empty slot counts as closed, and so does one whose Open throws.
bool Layer::IsOpen() const
{
    try {
        return Owner && Open && Open();
    } catch (...) {
        return false;
    }
}

void Ensure()
{
    static bool done = false;
    if (std::exchange(done, true))
        return;
    for (Layer* layer : All) {
        // Registered under the slot's own address, not the window's, so the entry stays while
        // windows come and go.
        ZelkW5Esc::Register(
            layer, layer->Order, [layer] { return layer->IsOpen(); },
            [layer] { return !layer->Owner || !layer->Close || layer->Close(); });
        // Once at is set, the router no longer falls back to its own stamp, so this does it for
        // slots without OpenedAt.
        ZelkW5Esc::Find(layer, layer->Order)->at = [layer] {
            return layer->Owner && layer->OpenedAt ? layer->OpenedAt() : ZelkW5Esc::Find(layer, layer->Order)->stampAt;
        };
    }
}

bool Press() { return PressBy(&ZelkW5Esc::Press); }
bool PressForTest() { return PressBy(&ZelkW5Esc::PressForTest); }

bool TopModalOpen()
{
    for (const Layer* layer : {&MsgBox, &ZtlBox, &DepotBox, &FriendBox, &RankBox})
        if (layer->IsOpen())
            return true;
    return false;
}

}
