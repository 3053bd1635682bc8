#pragma once

#include "Features/Items/ZelkItem.h"

namespace Zelk::UI {

/// The goods that are being prepared for the own stall, and their prices.
class ZelkW5StallSeller {
public:
    struct Entry {
        Items::ItemPtr Item;
        uint32_t Erid = 0;
        int32_t Cell = 0;
        int32_t Money = 0, Point = 0;    // for a piece
        bool Priced = false;
    };
    enum class OpenResult { Refused, Flipped, Sent, Unlocked };    // flipped: locked although the module refused

    std::vector<Entry> List;
    bool Locked = false;    // from the request to open until its answer
    int32_t Dropped = 0;

    Entry* At(int32_t cell);    // good until the list changes
    bool Has(uint32_t erid) const { return std::ranges::count(List, erid, &Entry::Erid) > 0; }
    int32_t FirstFree() const;    // -1: none
    std::pair<int32_t, int32_t> PriceOf(uint32_t erid) const;
    Entry* Place(const Items::ItemPtr& item, int32_t cell);
    void SetPrice(Entry* entry, int32_t money, int32_t point);
    void Remove(const Entry* entry);
    void Move(Entry* entry, int32_t cell);
    void Clear();
    void BeginPrepare();
    OpenResult Open(const std::string& name);
    void Opened() { Locked = false; }

private:
    std::map<uint32_t, std::pair<int32_t, int32_t>> _prices;    // the last of each item
};

}
