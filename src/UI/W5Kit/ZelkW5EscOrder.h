#pragma once

#include "UI/W5Kit/ZelkW5Esc.h"

#include <functional>

/// The layers that Escape closes, in the order in which they count when two have opened at once. Each window fills in its own:
///
///     ZelkW5EscOrder::DepotWin.Set(*this);
namespace Zelk::UI::ZelkW5EscOrder {

struct Layer {
    int32_t Order;
    ZelkW5Esc::Owner Owner;               // once it is gone, its functions are not called any more
    std::function<bool()> Open, Close;    // Close: whether it closed something
    std::function<double()> OpenedAt;     // else the router looks itself

    explicit Layer(int32_t order) : Order(order) {}
    void Set(const ZelkW5Esc::Owner& owner, std::function<bool()> open, std::function<bool()> close,
             std::function<double()> openedAt = {});
    template <typename Window>
    void Set(Window& window)    // which has them under their usual names
    {
        Set(
            &window, [&window] { return window.Open(); }, [&window] { return window.PressEsc(); },
            [&window] { return window.OpenedAt; });
    }
    bool IsOpen() const;    // a window that is gone or not built is closed
};

extern Layer MsgBox, ZtlBox, GuildDialog, GuildMenu, GuildWin, AchWin, ZtlWin, DepotBox, FriendBox, FriendMenu, DepotWin,
    FriendWin, MailWin, MailView, RankBox, RankWin, SysMenu, SetWin, ActWin, TipWin, DunWin, LookupWin;

void Ensure();    // registers them with the router, once
bool Press();     // for windows that see the key go down; true when something was closed
bool PressForTest();

bool TopModalOpen();                  // a question of one of the windows
inline int64_t ModalEscFrame = -1;    // in which a press closed such a question

}
