/*
 * Puts together the lines of one tooltip from an item's id, its context and its table rows. The
 * section methods share _lines and the two usual colours, and add to the list through small
 * helpers such as Add and Separator. Write can be called on a temporary or a moved object alone,
 * so an object serves for one tooltip.
 */
#pragma once

#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemTipData.h"
#include "GameData/Items/ItemRanges.h"
#include "UI/Items/ZelkW5ItemTip.h"

namespace Zelk::UI::ZelkW5ItemTip {

namespace ItemRanges = GameData::Items::ItemRanges;

/// The lines of one item's tooltip while they are put together, section by section. Texts are game texts until they are added.
class ItemDescription {
public:
    // ctx is kept as a reference, so it has to outlive the object; don't store a description made
    // from a temporary one.
    ItemDescription(int32_t id, const Ctx& ctx);
    std::vector<Line> Write() &&;

    static std::string Text(int32_t id);    // empty when there is none, as the next
    static std::string Keyed(std::string_view key);
    static Color Named(std::string_view color) { return Items::ZelkItemTipData::Color(color); }
    // Both ends count: Within(9, 5, 9) is true and Within(10, 5, 9) is false.
    static bool Within(int32_t id, int32_t first, int32_t last) { return id >= first && id <= last; }
    static bool IsPet(int32_t id) { return ItemRanges::Pet.Has(id); }

private:
    static constexpr int32_t Large = 1;
    static constexpr int32_t BaseEffectsTitle = 3952, SealTitle = 3950, ClosedText = 25111, UnitPriceText = 92465,
                             UnitPointsText = 92466, NoTradeText = 10740;
    // Counted from 0, so sixteen effects come before the first seal.
    static constexpr size_t FirstSeal = 16;    // among the effects of a record

    // ---- ZelkW5ItemTip.Content.cpp
    Line& Add(std::string_view text, const Color& color, int32_t font = 0);
    Line& Add(std::string_view text) { return Add(text, _normal); }
    // Uses the returned reference at once; one into a vector such as _lines may go stale when the
    // next line is added.
    void Centred(std::string_view text, const Color& color) { Add(text, color).Align = Align::Center; }
    void Pair(std::string_view title, std::string_view value, const Color& color, const Color& valueColor);
    void MarkLast(std::string_view text, const Color& color);
    void Blank() { Add(" ", _useless); }
    // Sets the flag alone and leaves the other fields of Line at their defaults, unlike Blank,
    // which is a line of text with one space.
    void Separator() { _lines.push_back({.Separator = true}); }
    // Unless(true) is _useless and Unless(false) is _normal. The reference is to a member, so it
    // is good for as long as the object.
    const Color& Unless(bool unmet) const { return unmet ? _useless : _normal; }
    std::string KindName() const;
    std::string WithPlayerName(std::string text) const;
    std::string UpgradeText() const;
    Color StarColor() const;
    std::optional<int32_t> DealType() const;
    bool MaySell() const;

    void Name();
    void Curse();
    void Smelt();
    void Trade();
    void Level();
    void Pile();
    void Race();
    void Pro();
    void Sex();
    void Durability();
    void Beset();
    void DeathDrop();
    void CompoundGem();
    void StatusLimit();
    void Amulet();
    void Horse();
    void UseTimes();
    void TransferLine();
    void CardDesc();
    void Medal();
    void SoulEquipName();
    void SoulEquipLevel();
    void SoulPearl();
    void VipPetLevel();
    void XingHunExp();
    void Pack();
    void EffectDesc();
    void Remain();
    void Description();
    void Engraved();
    void Price();
    void StallPrice();
    void Tail();
    void ShortTail();

    // ---- ZelkW5ItemTip.Effects.cpp
    void EquipEffects();
    void Effects(int32_t title);
    // Takes the same title as RideEffects but goes through BaseEffects, not Effects.
    void PlainEffects() { BaseEffects(BaseEffectsTitle); }
    void RideEffects() { Effects(BaseEffectsTitle); }
    void FashionEffects() { Effects(25106); }
    void EffectPlus();
    void BaseEffects(int32_t title);
    void InstanceBaseEffects(int32_t title);
    void HiddenEffects();
    void SealEffects();
    bool ClosedSeal(size_t seal, bool next, const std::string& progress);    // false: the list ends
    void Holes();
    void Gems();
    void Suit();

    // ---- ZelkW5ItemTip.Pets.cpp
    void Pet();
    void PetEgg();
    void Cimelia();
    void CimeliaFacts();
    void CimeliaEffects();
    void CimeliaClosing();

    const int32_t _id;
    const Ctx& _ctx;
    const ItemWholeInfo* const _record;         // null for a kind of item
    const Items::ZelkItemTipRow* const _row;    // may be null, as the next
    const Items::ZelkItemDef* const _def;
    const Builder _builder;
    const Color _normal = Named("Normal"), _useless = Named("Useless");
    std::vector<Line> _lines;
};

}
