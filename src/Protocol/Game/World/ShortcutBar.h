#pragma once

#include "Protocol/Game/World/ShortcutMessages.h"

namespace Zelk::Protocol::Game {

/// The player's shortcuts, one a slot.
class ShortcutBar {
public:
    static constexpr size_t MaxEntries = 256;

    const std::vector<ShortcutEntry>& Entries() const { return _entries; }
    size_t Count() const { return _entries.size(); }

    bool Add(const ShortcutEntry& entry);       // replaces what the slot held; false when the bar is full
    bool Remove(const ShortcutEntry& entry);    // whatever the slot holds
    bool Has(uint8_t shortPanel, uint8_t x, uint8_t y) const;

private:
    std::vector<ShortcutEntry> _entries;
};

}
