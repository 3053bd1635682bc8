#pragma once

#include "UI/Items/ZelkW5InspectModel.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::Social {
class ZelkPlayerInfo;
}

namespace Zelk::UI {

/// Another player's equipment and attributes, laid out as the own character's. A key arms the pointer, and the next tap on a
/// player inspects him.
class ZelkW5InspectWin final : public ZelkW5HostedWin {
public:
    using Info = ZelkW5InspectModel::Info;
    using Equip = ZelkW5InspectModel::Equip;
    static constexpr Color LabelCol{0.6f, 0.8f, 0.8f, 1}, HeadCol{0.8f, 0.8f, 0.8f, 1};

    static inline ZelkW5InspectWin* Instance = nullptr;
    static std::unique_ptr<ZelkW5InspectWin> Build(ZelkW5Windows& host);
    explicit ZelkW5InspectWin(ZelkW5Windows& host);
    ~ZelkW5InspectWin() override;

    Ref<ZelkW5Window> Win;
    ZelkW5InspectModel Model;
    Ref<ZelkW5Button> LevelUp;                // never usable
    std::vector<std::string> PictureTexts;    // that stand for pictures of the legacy layout
    bool TipShown = false;

    void Tick() override;
    Ref<Box> HitRect() const override;
    void BeginLook();
    bool LookClickUnit(uint32_t crid);
    void MouseOn(int32_t panel, int32_t x, const Ref<Box>& rect);
    void MouseOff(int32_t panel, int32_t x);
    void TestShow(const Info& info, const Equip& equip);
    void TestHide();

    // What is seen. None, or null, for a key or a position that the window hasn't.
    std::string NameShown() const;
    std::string ClassShown() const;
    std::string LevelShown() const;
    std::optional<std::string> AttrShown(std::string_view key) const;
    std::string ElemDefShown(size_t i) const;
    size_t CellCount() const { return _cells.size(); }
    std::optional<std::string> CellState(int32_t position) const;
    std::shared_ptr<Sprite> CellIcon(int32_t position) const;
    Ref<Box> CellRect(int32_t position) const;
    bool SilhouetteShown(int32_t position) const;
    std::string PetState(size_t i) const;
    Ref<Box> PetRect(size_t i) const;
    bool PetLockShown(size_t i) const;
    bool PetBackShown(size_t i) const;

private:
    struct Cell {
        Ref<ZelkW5Slot> Slot;
        Ref<Image> Silhouette;    // of a pet's cell: the picture that it has while empty
        Ref<Image> Lock;          // only of those
    };

    // ---- ZelkW5InspectWin.Layout.cpp
    void BuildHead(const Ref<Box>& page);
    void BuildModel(const Ref<Box>& page);
    void BuildCells(const Ref<Box>& page);
    Cell MakeCell(const Ref<Box>& page, int32_t place, Vec2 at);
    void BuildAttributes(const Ref<Box>& region);
    Ref<Box> AttributeRow(const Ref<Box>& page, std::string_view key, const Engine::Rect& area, const Color& ground,
                          const Engine::Rect& icon);
    void Dress();

    // ---- ZelkW5InspectWin.cpp
    void ReadInput();
    bool EndLook();
    bool OnLookTap(ZelkGameClient& client, Vec2 screen);
    void OnOpened();
    void OnChanged(int32_t part);
    void OnItem(int32_t panel, int32_t x, const ZelkW5InspectModel::Details& item);
    void Present();
    void ExitButton();
    void FillAttributes(const Info& info);
    void FillEquip(const Info& info, const Equip& equip);    // without equipment all is empty
    static void SetCell(const Cell& cell, uint32_t id, bool locked);
    void ShowTip();
    void HideTip();

    Ref<ZelkW5Windows> _host;
    ZelkW5Follower<Social::ZelkPlayerInfo> _pi;
    Ref<Label> _name, _cls, _lvl, _lvlCap;
    Ref<ZelkW5Bar> _exp;
    Ref<Image> _symbol, _halo, _glow, _powerBg;
    std::map<int32_t, Cell> _cells;    // by position
    std::array<Cell, ZelkW5InspectModel::Pets> _pets;
    std::map<std::string_view, Ref<Label>> _attr;    // by key
    std::vector<Ref<Label>> _elemDef;
    std::vector<std::pair<Ref<Image>, const char*>> _attrIcons;
    std::vector<Ref<Image>> _dividers;
    Ref<Box> _attrPage;
    std::pair<int32_t, int32_t> _hover{-1, -1};    // panel and x
    Ref<Box> _hoverRect;
    double _openedAt = -1;
};

}
