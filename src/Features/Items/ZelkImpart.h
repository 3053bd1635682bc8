/*
 * Declares the module behind the two reel services, with the numbers of their panels, cells and
 * texts and the rules for what may be laid in. A window calls the Put methods, asks a Confirm
 * method for its question and then calls the matching Send method, while it listens to
 * WindowRequested and Result. Most limits are read from the configuration on each call, with a
 * default beside them.
 */
#pragma once

#include "Base/ConfigKey.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Items {

/// Two services of an NPC. Imparting turns the refine level of a piece of equipment into a reel; inheriting gives a reel's
/// level to another piece. What is refused is told to the player.
class ZelkImpart final : public Systems::ZelkModule {
public:
    explicit ZelkImpart(Systems::ZelkLink& link);

    // The server names the panels by these numbers in its messages, so they can't be chosen
    // freely.
    static constexpr int32_t ImpartPanel = 85, InheritPanel = 86;
    static constexpr uint16_t ImpartCloseDlg = 27, InheritCloseDlg = 28;
    // A cell number has a meaning only together with its panel: cell 1 holds the result of
    // imparting but the reel for inheriting, and cell 2 the card or the inherited result.
    static constexpr int32_t MainCell = 0, ImpartResultCell = 1, CardCell = 2, ReelCell = 1, InheritResultCell = 2;
    // The highest level that may still be imparted; the lowest comes from MinRefineLevel.
    static constexpr int32_t MaxPlus = 20, ImpartSuccess = 1, InheritSuccess = 3;
    static constexpr int32_t EffectImpart = 75456, EffectInherit = 75457;
    static constexpr uint32_t SwitchOffText = 10870, BagFullText = 2904, ImpartHintText = 94712, ImpartCaption = 42933,
                              ImpartCostTitle = 42904, CostFmtText = 92410, NeedEquipFirstText = 94713, OnlyCardText = 94714,
                              CannotRefineText = 92482, PlusTooLowBox = 21150, PlusTooHighBox = 21152, NoMainText = 91841,
                              PlusRangeText = 92523, NoPointsText = 91838, StoneConfirmText = 91839, ConfirmText = 91840,
                              InheritHintText = 42903, InheritCaption = 42934, WrongStuffText = 92452, ReelTooLowText = 91842,
                              ReelBelowEquipText = 91843, InheritConfirmText = 91844, InheritMissingText = 91845;

    Economy::ZelkEcoItems& Items;
    // Raised when the server asks for one of the two windows; the module opens nothing itself.
    Base::Event<int32_t> WindowRequested;          // the panel
    Base::Event<int32_t, int32_t, bool> Result;    // panel, code, success
    // Can be replaced. An empty function or a negative result means that the balance is unknown,
    // and ImpartConfirm then doesn't compare it with the price.
    std::function<int64_t()> Points = &ZelkWorkPanel::MallPoints;

    static int32_t Cfg(const Base::ConfigKey& key, int32_t d);
    static int32_t MinRefineLevel() { return Cfg("MinEquipRefineLevel"_key, 10); }
    static int32_t MinCard() { return Cfg("MinDiscountCardID"_key, 651452); }
    static int32_t MaxCard() { return Cfg("MaxDiscountCardID"_key, 651469); }
    // Both ends belong to the range. A configured last card of 0 or less turns the cards off
    // altogether.
    static bool IsCard(int32_t id) { return MaxCard() > 0 && id >= MinCard() && id <= MaxCard(); }
    static bool IsEquip(int32_t id);
    static bool IsReel(int32_t id) { return GameData::Items::ItemRanges::ImpartReel.Has(id); }
    static int32_t ReelLevel(int32_t id);    // -1: it has none
    // A factor for the price; 1, and so no discount, for an id outside the list.
    float Discount(int32_t cardId) const;

    ItemPtr At(int32_t panel, int32_t cell) const { return Pane(panel).At(cell); }
    int32_t Cost(bool withCard) const { return Cost(At(ImpartPanel, MainCell), withCard); }    // -1 without equipment
    // The piece needn't lie in the panel, but the card is still looked up in the panel's card
    // cell.
    int32_t Cost(const ItemPtr& main, bool withCard) const;
    std::string CostLabel(bool withCard) const { return CostLabel(At(ImpartPanel, MainCell), withCard); }
    std::string CostLabel(const ItemPtr& main, bool withCard) const;

    bool Opening(int32_t panel);    // false: the server has switched it off
    std::optional<ZelkCell> FreeBagCell(int32_t panel) const { return ZelkWorkPanel::FreeBagCell(Items, panel); }
    // False if the result couldn't be moved; the player has then been told that the bag is full.
    bool ResultToBag(int32_t panel, int32_t cell);
    bool Move(const ItemPtr& it, int32_t panel, int32_t cell, bool one);
    bool PutImpart(const ItemPtr& it);
    bool PutInherit(const ItemPtr& it);
    uint32_t ImpartConfirm();    // the text of the question to ask; 0: it can't be done
    // As ImpartConfirm: 0 means refused, with the reason already told.
    uint32_t InheritConfirm();
    void SendImpart();
    void SendInherit();
    void ToBag(int32_t panel);
    void Closed(int32_t panel);

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    // A light view made anew for each call. Any panel other than ImpartPanel gets the closing
    // number of inheriting, so a third panel would need its own case.
    ZelkWorkPanel Pane(int32_t panel) const { return {Items, panel, panel == ImpartPanel ? ImpartCloseDlg : InheritCloseDlg}; }
    bool Ball(uint32_t text) const;                       // gives false
    bool Box(uint32_t text, int32_t number = 0) const;    // gives false
    void OnResult(int32_t panel, const Protocol::Game::SPackMessage& m, int32_t success);

    // Mutable because the const Discount fills it on first use. Unset means not read yet, an empty
    // list that there was nothing to read.
    mutable std::optional<std::vector<float>> _discounts;
};

}
