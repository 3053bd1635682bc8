#pragma once

#include "Server/Core/Player.h"

namespace Server {

/// A row of cells into which a player lays items to have them worked on. They go back to the bag when he closes its dialog,
/// goes to another map or comes into the game again. Each registers itself:
///
///     const WorkPanel anvil(85, 3, 27);
class WorkPanel {
public:
    WorkPanel(uint8_t panel, int32_t cells, uint16_t closeDlg);

    const uint8_t Panel;
    const int32_t Cells;
    const uint16_t CloseDlg;

    Item* At(Player& player, int32_t cell) const;               // null for an empty one
    void Put(Player& player, Item item, int32_t cell) const;    // one that lies nowhere yet
    void Open(Player& player) const;                            // ends the talk and asks for the window
    void GiveBack(Player& player) const;                        // what finds no room stays

    static bool IsCell(int32_t panel, int32_t x, int32_t y);    // of any of them
};

/// Panels in which items stay for good, from `first` to `last`. The player is told what is in them when he comes into the game.
struct KeptPanels {
    KeptPanels(int32_t first, int32_t last, int32_t width, int32_t height = 1);

    const int32_t First, Last, Width, Height;

    static bool IsCell(int32_t panel, int32_t x, int32_t y);    // of any of them
};

}
