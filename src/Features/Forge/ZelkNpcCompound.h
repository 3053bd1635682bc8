#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <array>
#include <span>

namespace Zelk::GameData::Tables {
class ExcelBinTable;
}

namespace Zelk::Craft {

/// An NPC's fixed recipes, on up to five pages: he turns materials of the bag and money into the chosen product. How it went is
/// told by ZelkPharmacy.
class ZelkNpcCompound : public Systems::ZelkModule {
public:
    static constexpr int32_t Groups = 5, MaxCount = 49, Stuffs = 5;
    static constexpr int32_t GridHor = 8, GridVer = 4, GridTotalVer = 6, MaxItems = GridHor * GridTotalVer;
    static constexpr uint32_t NoId = 0xFFFFFFFF;
    static constexpr uint32_t NoChoiceText = 35491, NotEnoughStuffText = 81567, NoMoneyText = 1812, NeedItemsLabel = 90777,
                              MoneyLabel = 90778, CountLabel = 90779, TimesLabel = 90785;
    enum Request : uint16_t { Make, End };
    enum Answer : uint16_t { Made, Failed };

    /// A recipe.
    struct Item {
        int32_t Row = -1;
        int32_t Money = 0;    // gold for each piece
        uint32_t ProductId = NoId;
        std::array<uint32_t, Stuffs> StuffIds = {NoId, NoId, NoId, NoId, NoId};
        std::array<int32_t, Stuffs> StuffCounts = {};

        int64_t Price(int32_t count) const { return int64_t(count) * Money * 10000; }    // in copper
    };
    struct Page {
        uint32_t GroupId = NoId, TitleId = NoId;
        std::vector<Item> Items = {};

        int32_t Rows() const { return std::max(GridVer, int32_t(Items.size()) / GridHor + 1); }
        void Clear() { *this = {}; }
    };
    struct TableRow {
        uint32_t GroupId, TitleId;
        Item Recipe;
    };
    using Table = std::vector<TableRow>;
    using Pieces = std::function<int32_t(uint32_t id)>;
    using Flags = std::array<bool, Stuffs>;

    explicit ZelkNpcCompound(Systems::ZelkLink& link);

    std::array<Page, Groups> Pages;
    int32_t CurrentPage = -1;
    const Item* Chosen = nullptr;    // on the current page
    int32_t InputCount = 1;
    int32_t PossibleCount = 0;    // as the bag allows
    Flags StuffEnough = {};       // for one piece
    Pieces Bag1Pieces;
    std::function<int64_t()> SysAvMoney;    // negative: not known

    Base::Event<> Opened, Closed, PageChanged, ChoiceChanged;

    static Table Read(const GameData::Tables::ExcelBinTable& table);
    static const Table& Load();    // empty when the game lacks it
    static int32_t TableRows() { return int32_t(Load().size()); }
    static void FillPage(Page& page, uint32_t group, const Table& rows);
    static int32_t Possible(const Item& item, const Pieces& pieces, Flags* enough = nullptr);
    bool IsOpen() const { return _open; }

    void Show(std::span<const uint32_t> groups);
    bool SetPage(int32_t index);
    bool Choose(int32_t index);
    void SetCount(int32_t count) { InputCount = std::clamp(count, 1, MaxCount); }
    void Step(bool up) { SetCount(InputCount + (up ? 1 : -1)); }
    void Recount();
    Base::Refusal Compose();
    void Close();
    void ClearInfo();
    void Ball(uint32_t textId) const;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void TurnTo(int32_t page);    // with nothing chosen
    void OnGroups(std::string_view data);

    bool _open = false;
};

}
