/*
 * Describes shortcuts and the messages that carry them. A ShortcutEntry ties a slot on a shortcut
 * panel to a position on a source panel, and a ShortcutChange adds whether it is deleted. One
 * change fills one record, which is the unit of both the client's update and the server's list.
 */
#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>

namespace Zelk::Protocol::Game {

// A forward declaration is enough, as only references to it appear here.
class ArchiveFields;

/// Where a shortcut stands, and where the thing comes from that it stands for.
namespace ShortcutPanel {

enum : int32_t {
    Mouse = 0,
    Item1 = 1,
    ItemSpecial = 2,
    Skill1 = 4,
    PrivateHome1 = 5,
    Item4 = 25,
    HousecarlItem = 28,
    HousecarlActive = 30,
    HousecarlCompose = 31,
    HousecarlWait = 38,
    // Begin and End are bounds and not panels of their own; Begin equals Bar1.
    Begin = 108,
    Bar1 = 108,
    Bar2 = 109,
    Bar3 = 110,
    RButton = 111,
    LButton = 112,
    Housecarl = 113,
    AutoKillSet = 114,
    End = 115,
    Action1 = 122,
};

// End is exclusive: 114 is a shortcut panel, 115 is not.
constexpr bool IsShortcut(int32_t panel) { return panel >= Begin && panel < End; }
bool IsPosLegal(int32_t panel, int32_t x, int32_t y);

}

// The three Short fields name the slot, Panel, X and Y the source.
struct ShortcutEntry {
    uint8_t ShortPanel = 0;
    uint8_t ShortX = 0;
    uint8_t ShortY = 0;
    uint8_t Panel = 0;
    uint8_t X = 0;
    uint8_t Y = 0;
    uint32_t Id = 0xFFFFFFFF;
    void Fields(ArchiveFields& f);

    bool SameSlot(const ShortcutEntry& other) const;
    bool operator==(const ShortcutEntry&) const = default;
    std::string ToString() const;
};

struct ShortcutChange {
    bool Delete = false;
    ShortcutEntry Entry = {};
    void Fields(ArchiveFields& f);

    bool operator==(const ShortcutChange&) const = default;
};

namespace ShortcutMessages {

// One byte for the delete flag, six for the positions and four for the id make 11; a full message
// has 37 * 11 = 407 bytes.
constexpr size_t RecordSize = 11, MaxPerMessage = 37;

void Write(std::span<char> destination, bool del, const ShortcutEntry& entry);
ShortcutChange Read(std::string_view source);

HPackMessage AddQuery(HPackChainWriter& writer);
HPackMessage AddUpdate(HPackChainWriter& writer, bool del, const ShortcutEntry& entry);
std::optional<ShortcutChange> ParseUpdate(const HPackMessage& message);

std::vector<SPackMessage> List(const std::vector<ShortcutEntry>& entries);
std::vector<ShortcutChange> ParseList(const SPackMessage& message);    // throws ProtocolException

}

}
