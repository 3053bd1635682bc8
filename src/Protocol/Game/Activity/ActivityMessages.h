#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/HPackChainWriter.h"

namespace Zelk::Protocol::Game {

/// When the server holds an activity, and whether it is open now.
struct ActivityListEntry : FeatureRecord<ActivityListEntry> {
    uint32_t Id = 0;
    uint32_t NameId = 0, IntroId = 0;    // texts; 0: none
    uint8_t BeginHour = 0, BeginMinute = 0, EndHour = 0, EndMinute = 0;
    uint32_t DayMask = 0;    // bit 0 is Sunday
    bool Enabled = false;

    static ActivityListEntry FromWire(uint32_t id, uint32_t nameId, uint32_t introId, uint32_t timeGap, uint32_t dayMask,
                                      bool enabled);
    uint32_t TimeGap() const { return EndHour | EndMinute << 8 | BeginHour << 16 | uint32_t(BeginMinute) << 24; }
    void Fields(ArchiveFields& f);
    std::string ToString() const;
};

namespace ActivityMessages {

constexpr size_t EntrySize = 21;

struct ListReply {
    bool IsOld = false;    // the client's list is still good, and there are no entries
    std::vector<ActivityListEntry> Entries;
};

void AddQueryList(HPackChainWriter& chain, uint16_t version);
std::optional<uint16_t> ParseQueryList(const HPackMessage& m);
SPackMessage List(bool isOld, const std::vector<ActivityListEntry>& entries);
std::optional<ListReply> ParseList(const SPackMessage& m);

}

}
