#pragma once

#include "Features/Trade/ZelkEcoItems.h"

namespace Zelk::Ghost {

using Zelk::Items::ItemPtr;

struct ZelkGhostPotRow {
    int32_t Id = 0, SoulType = 0, FuncType = 0, Capacity = 0, Pourable = 0, FullFlag = 0;

    std::string ToString() const
    {
        return Base::Format("{0}: tür {1}, işlev {2}, kapasite {3}", Id, SoulType, FuncType, Capacity);
    }
};

/// Pots that collect the souls of slain monsters. A pot counts as one of its stack, and each soul as one more.
class ZelkGhostPot final : public Systems::ZelkModule {
public:
    static constexpr int32_t JarId = 570000, DefaultCapacity = 1001;

    explicit ZelkGhostPot(Systems::ZelkLink& link);

    static const std::map<int32_t, ZelkGhostPotRow>& Table();
    static const std::string& Source();    // of the table, in a line
    static bool IsGhostItem(int32_t itemId) { return Table().contains(itemId); }
    static int32_t Capacity(int32_t itemId);
    static int32_t Souls(const ItemPtr& pot) { return pot && pot->Count > 1 ? pot->Count - 1 : 0; }
    static int32_t Exp(const ItemPtr& pot) { return pot && pot->Raw ? std::max(0, pot->Raw->GhostExp) : 0; }
    static bool IsFull(const ItemPtr& pot) { return pot && pot->Count > Capacity(pot->ExcelId); }
    static std::vector<std::string> TooltipLines(const ItemPtr& item);    // game texts; none for other items
    static std::string Fmt(std::string_view format, int32_t value);

    Economy::ZelkEcoItems& Items;
    int32_t SuckCount = 0, FullCount = 0;
    int32_t LastExp = -1;
    uint32_t LastJarErid = 0;
    std::vector<std::string> RollTexts;    // the last 50

    Base::Event<const ItemPtr&, int32_t> SoulSucked;    // null: the pot is not known
    Base::Event<> JarFull, JarsChanged;
    Base::Event<const std::string&> Roll;

    Economy::ItemList Jars() const;    // in reading order
    ItemPtr Jar() const;
    void Say(std::string_view key);


protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;

private:
    void OnSucked(const Protocol::Game::SPackMessage& m);
    void OnPanelChanged(int32_t panel);
};

}
