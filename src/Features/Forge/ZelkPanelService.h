#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkCraftModule.h"

namespace Zelk::Ztl {

/// A craft whose row of cells an NPC opens, and which answers the player with rolling texts.
class ZelkPanelService : public ZelkCraftModule {
public:
    static constexpr float ForgetAfter = 10;    // seconds that a request waits for its answer

    std::vector<std::string> RollTexts;    // the last 50
    Base::Event<> PanelChanged, Opened;
    Base::Event<const std::string&> Roll;

    bool IsOpen() const { return _open; }
    ItemPtr Cell(int32_t x) const { return _cells.At(x); }
    int32_t PanelCount() const { return int32_t(Items.InPanel(_cells.Panel).size()); }
    virtual void Close();              // and asks for what lies in the panel
    void Say(std::string_view key);    // of a text; "#words" are said as they stand

protected:
    ZelkPanelService(Systems::ZelkLink& link, std::string_view source, std::string_view name, int32_t panel, uint16_t closeKind);

    virtual void OnPanel(int32_t panel);    // any panel has changed
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

    Base::Refusal RefuseSaying(std::string_view key, std::string reason);
    void AskBack(std::string_view occasion) const;    // for all items of the panel
    void TellClosed() const;

    const Items::ZelkWorkPanel _cells;
    bool _open = false;

private:
    std::string_view _name;    // in the log; a literal
};

}
