#pragma once

#include "Protocol/Game/Season/TalvorCorpsMessages.h"
#include "UI/Season/ZelkW5RewardCell.h"

namespace Zelk::UI {

/// A slot of the guild's board: its task, who has it, what it gives, and the button to take or deliver it.
class ZelkW5CorpsSlotRow : public Engine::Component {
public:
    static constexpr float H = 58, Cell = 42;

    static Ref<ZelkW5CorpsSlotRow> Create(const Ref<Box>& parent, size_t index, float width,
                                          std::function<void(uint8_t slot)> press);

    /// `pending`: a request about this slot waits; `busy`: any does.
    void Fill(const Protocol::Game::TalvorCorpsInfo* info, const Protocol::Game::TalvorCorpsSlotInfo& slot, uint32_t me,
              const std::function<std::string(uint32_t role)>& nameOf, bool pending, bool busy);
    void ClickButton() const;
    std::string ButtonText() const;
    bool ButtonOn() const;

    Ref<Box> Rect;
    uint8_t Slot = 0;
    uint16_t TaskId = 0;
    std::string TipText;

    Ref<Label> title, taker, prog, state, contrib;
    Ref<Image> icon, glow;
    Ref<ZelkW5Bar> bar;
    Ref<ZelkW5Button> button;
    Ref<Box> tick;
    ZelkW5RewardCell::Three cells;

private:
    int32_t Contribution() const;
};

}
