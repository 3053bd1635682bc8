/*
 * Common base of the crafts whose panel opens when the server says so. It tracks whether the
 * window is open, passes on changes of its own panel, and turns text keys into rolling texts that
 * are both remembered and raised as events. Close asks for the items back before it reports the
 * panel closed.
 */
#include "Features/Forge/ZelkPanelService.h"

#include "Base/Refusal.h"
#include "Game/Modules/Requests.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;

ZelkPanelService::ZelkPanelService(Systems::ZelkLink& link, std::string_view source, std::string_view name, int32_t panel,
                                   uint16_t closeKind)
    : ZelkCraftModule(link, source), _cells{Items, panel, closeKind}, _name(name)
{
    // OnPanel is virtual, so a derived craft that overrides it hears of every panel, not just its
    // own.
    Keep(Items.PanelChanged.Subscribe([this](int32_t changed) { OnPanel(changed); }));
}

void ZelkPanelService::Close()
{
    _open = false;
    // Outside the world only the flag is cleared, and nothing is sent.
    if (!Link.InWorld)
        return;
    AskBack("kapanış");
    TellClosed();
}

void ZelkPanelService::Say(std::string_view key)
{
    // "#abc" is said as "abc"; another key is looked up.
    const std::string text = key.starts_with('#') ? std::string(key.substr(1)) : Game::ZelkTexts::ByKey(key);
    Systems::Remember(RollTexts, text);
    Ev("kayan yazı: " + text);
    Roll.Raise(text);
}

Base::Refusal ZelkPanelService::RefuseSaying(std::string_view key, std::string reason)
{
    Say(key);
    return Base::Refusal::Told(std::move(reason));
}

void ZelkPanelService::AskBack(std::string_view occasion) const
{
    _cells.ToBag(Format("4553 {{{0}}} {1} {2}", _cells.CloseDlg, _name, occasion));
}

void ZelkPanelService::TellClosed() const { _cells.SendClosed(Format("4215 {{{0}, 0}}", _cells.Panel)); }

void ZelkPanelService::OnPanel(int32_t panel)
{
    if (panel == _cells.Panel)
        PanelChanged.Raise();
}

void ZelkPanelService::OnEvent(const Net::NetEvent& e)
{
    const auto* opened = Is(e, Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL);
    // The message serves all panels, and Para1 tells which one opened.
    if (!opened || opened->Para1 != _cells.Panel)
        return;
    _open = true;
    Ev(Format("13523 {{{0}}} {1} penceresi açıldı", _cells.Panel, _name));
    Opened.Raise();
}

void ZelkPanelService::OnLeftWorld()
{
    _open = false;
    RollTexts.clear();
}

}
