/*
 * Keeps shortcuts in a flat vector with at most one entry a slot; adding, removing and looking up
 * share one linear search.
 */
#include "Protocol/Game/World/ShortcutBar.h"

namespace Zelk::Protocol::Game {

namespace {

template <typename Entries>
auto Find(Entries& entries, const ShortcutEntry& slot)
{
    return std::ranges::find_if(entries, [&](const ShortcutEntry& entry) { return entry.SameSlot(slot); });
}

}

bool ShortcutBar::Add(const ShortcutEntry& entry)
{
    if (const auto held = Find(_entries, entry); held != _entries.end()) {
        *held = entry;
        return true;
    }
    // Checked only after the search, so a full bar still lets a taken slot be replaced.
    if (_entries.size() == MaxEntries)
        return false;
    _entries.push_back(entry);
    return true;
}

bool ShortcutBar::Remove(const ShortcutEntry& entry)
{
    const auto held = Find(_entries, entry);
    if (held == _entries.end())
        return false;
    _entries.erase(held);
    return true;
}

bool ShortcutBar::Has(uint8_t shortPanel, uint8_t x, uint8_t y) const
{
    // The probe needs just the slot fields, as SameSlot ignores the rest.
    return Find(_entries, {shortPanel, x, y}) != _entries.end();
}

}
