#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"

namespace Zelk::Items {

/// A row of cells at the server, into which the player lays items to have them worked on.
///
///     const ZelkWorkPanel anvil{.Store = ZelkEcoItems::For(Link), .Panel = 85, .CloseDlg = 27};
///     anvil.Put(item, 0);
///     anvil.ToBag("örs: eşyalar çantaya");
struct ZelkWorkPanel {
    static constexpr uint32_t BagFullText = 2904;
    static constexpr const char* HasMoved = "eşya yerinden oynadı";    // while the player was asked about it

    Economy::ZelkEcoItems& Store;
    int32_t Panel = 0;
    uint16_t CloseDlg = 0;    // by which the server is asked to give all back

    ItemPtr At(int32_t cell) const { return Store.At(Panel, cell, 0); }
    Base::Refusal Put(const ItemPtr& item, int32_t cell) const { return Store.Move(item, Panel, cell, 0); }
    Base::Refusal PutOne(const ItemPtr& item, int32_t cell) const;    // of a stack
    bool Return(int32_t cell) const;    // to the first free cell of the bags; false when there is none
    void ToBag(std::string note) const;
    void SendClosed(std::string note) const;

    static std::optional<ZelkCell> FreeBagCell(const Economy::ZelkEcoItems& store, int32_t bagPanel);    // among the open ones
    static Base::Refusal MoveToBags(Economy::ZelkEcoItems& store, const ItemPtr& item);
    static int64_t MallPoints();    // of the player; -1: not known
};

}
