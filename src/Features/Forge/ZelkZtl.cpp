/*
 * Works out what the forge would do with the items in its panels and lays items into them.
 * PreviewRefine and PreviewCompound read the panels afresh on each call and combine them with the
 * rules from Params into level, chance, cost and the first reason that blocks the work. The Put
 * methods check an item against what already lies in the panel before they pass it to Lay. In the
 * refine and compound panels cell 0 holds the main item and the stones follow from cell 1. The
 * constructor ties panel changes to OnPanel, which completes waiting results.
 */
#include "Features/Forge/ZelkZtl.h"

#include "Base/Numbers.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkZtlPages.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Items/ItemRanges.h"

#include <bit>

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;

namespace {

enum : uint32_t {
    WrongItem = 4126,
    NotIdentified = 92576,
    StarsDiffer = 9442,
    StoneTooLow = 9444,
    StoneTooHigh = 53328,
    NotRefinable = 4131,
    IsImprinted = 25351,
    TooHighToDecompose = 46320,
};

// Gives 0 as long as the inventory, its client or the combat part does not exist yet.
int32_t LevelOfThePlayer()
{
    const auto& inventory = Items::ZelkInventory::Instance;
    return inventory && inventory->client && inventory->client->combat ? inventory->client->combat->Level : 0;
}

bool HasStars(int32_t star) { return star >= 1 && star <= int32_t(ZelkZtlParams::Stars); }

bool IsDecomposableId(int32_t id) { return IsOneOf(GameData::Items::ItemRanges::WornGear, id); }

}

// Both ends of the range count. An effect id of -1 marks an empty slot and is passed over, so each
// entry keeps its own slot number. A null record gives an empty list.
std::vector<SlotEffect> EffectsIn(const Protocol::Game::ItemChildInfo* record, size_t first, size_t last)
{
    std::vector<SlotEffect> effects;
    for (size_t slot = first; record && slot <= last; slot++)
        if (record->EffectId[slot] != -1)
            effects.push_back({int32_t(slot), record->EffectId[slot], record->EffectValue[slot]});
    return effects;
}

std::string BlockNote(const std::optional<std::string>& block) { return block ? " [" + *block + "]" : ""; }

// Only the shown figure is limited to 0 to 1; ToString writes Chance as it was worked out.
float ZelkRefinePreview::DisplayChance() const { return Base::Clamp01(Chance); }

std::string ZelkRefinePreview::ToString() const
{
    return !Main ? "arıtma: ana yok"
                 : Format("arıtma {0} #{1}: arıtma {2}/{3}, puan {4}/{5}, p {6:0.####}, ücret {7}{8}", Main->ExcelId, Main->Erid,
                          Level, MaxLevel, Score, NeedScore, Chance, Cost, BlockNote(Block));
}

// Whole rounds only: the division drops stones that do not fill another round.
int32_t ZelkCompoundPreview::RoundsAll() const { return StoneCount / ZelkZtl::StonesPerRound; }

// Stones already used against the score for the next colour, so 30 of 40 gives 0.75. At the top
// colour PreviewCompound sets NeedScore to 0, and the test for that shows a full bar and avoids a
// division by zero.
float ZelkCompoundPreview::Progress() const
{
    return NeedScore < 1 ? 1 : std::min(1.0f, float(Rounds * ZelkZtl::StonesPerRound) / float(NeedScore));
}

std::string ZelkCompoundPreview::ToString() const
{
    return !Main ? "dönüşüm: ana yok"
                 : Format("dönüşüm {0} #{1}: yıldız {2}, renk {3}, tur {4} ({5}/{6}), taş {7}, ücret/tur {8}{9}", Main->ExcelId,
                          Main->Erid, Star, Color, Rounds, Rounds * ZelkZtl::StonesPerRound, NeedScore, StoneCount,
                          CostPerRound ? std::to_string(*CostPerRound) : "yok", BlockNote(Block));
}

// SelfLevel holds the function and not its result, so the level is asked anew at each check and
// need not be known when the module is built.
ZelkZtl::ZelkZtl(Systems::ZelkLink& link) : ZelkCraftModule(link, "ztl"), SelfLevel(LevelOfThePlayer)
{
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) { OnPanel(panel); }));
}

const ZelkZtlParams& ZelkZtl::Params()
{
    static Game::ZelkClientData::Cached<ZelkZtlParams> params([] { return ZelkZtlParams::Load(Game::ZelkClientData::Folder()); });
    return *params;
}

// A panel that belongs to no page gives an empty result, on which OnEvent leaves the window alone.
std::optional<int32_t> ZelkZtl::PageOfPanel(int32_t panel)
{
    switch (panel) {
    case PanelUpdate: return ZelkZtlPages::Refine;
    case PanelCompound: return ZelkZtlPages::Compound;
    case PanelDecompose: return ZelkZtlPages::Decompose;
    case PanelCheckup: return ZelkZtlPages::Checkup;
    case ZelkZtlPages::CrystalPanel: return ZelkZtlPages::Crystal;
    case ZelkZtlPages::CardPanel: return ZelkZtlPages::Card;
    case PanelEnchaseStoneOld: return ZelkZtlPages::Intro;
    default: return std::nullopt;
    }
}

// The server's record goes first; Upgrade stands in only for an item without one.
int32_t ZelkZtl::RefineLevelOf(const ItemPtr& item)
{
    return !item ? 0 : item->Raw ? item->Raw->LevelupItemLevel : item->Upgrade;
}
// Counts the set bits 16 to 20, so the colour runs from 0 to 5 and does not depend on which of
// them are set: 0x30000 and 0x110000 both give 2.
int32_t ZelkZtl::ColorOf(uint32_t flags) { return std::popcount(flags & 0x1F0000); }

// An item without a row in the tip data counts as refinable. A non-zero CanSmelt rules it out, and
// so does the origin bit 4 in the server's record.
bool ZelkZtl::CanRefine(const ItemPtr& item)
{
    constexpr uint16_t forbiddenOrigin = 4;
    if (!item)
        return false;
    const auto* const row = Items::ZelkItemTipData::Get(item->ExcelId);
    return !(row && row->CanSmelt != 0) && !(item->Raw && item->Raw->ItemOrigin & forbiddenOrigin);
}

// Works on its own copy of the list, so the caller keeps the plain values. Level 0 returns them
// unchanged.
std::vector<SlotEffect> ZelkZtl::RefinedEffects(std::vector<SlotEffect> effects, int32_t level)
{
    if (level > 0)
        for (SlotEffect& effect : effects)
            effect.Value = Params().RefineValue(effect.Value, Params().IsMultiEffect(effect.EffectId), level);
    return effects;
}

// ---- previews

ZelkRefinePreview ZelkZtl::PreviewRefine() const
{
    const ZelkZtlParams& rules = Params();
    ZelkRefinePreview p;
    p.Main = RefineMain();
    p.Level = RefineLevelOf(p.Main);
    p.MaxLevel = rules.MaxRefineLevel;
    p.NeedLevel = NeedLevelOf(p.Main);
    bool missing = false, wrong = false;
    for (int32_t i = 0; i < GemSlots; i++) {
        // The reference names the entry in p.Gems, so this line also stores the gem in the
        // preview; an empty slot is stored as null and counts as missing.
        const ItemPtr& gem = p.Gems[size_t(i)] = RefineGem(i);
        missing |= !gem;
        // Without the gem table no gem is called wrong, since nothing could be recognised.
        wrong |= gem && rules.GemsLoaded && !rules.IsRefineGem(gem->ExcelId);
        p.Score += gem ? rules.GemScoreOf(gem->ExcelId) : 0;
    }
    p.NeedScore = rules.NeedScoreFor(p.Level);
    p.Chance = rules.UpdateChance(p.Score, p.Level);
    p.Cost = p.Main ? rules.UpdateCost(p.NeedLevel, p.Main->ExcelId, p.Level) : 0;
    // The first reason that holds is the one shown, and money comes last. Level 0 is not reported
    // as the limit even if MaxLevel is 0.
    p.Block = !p.Main                                 ? "ana eşya yok"
              : !IsEquipment(p.Main)                  ? "ekipman değil"
              : missing                               ? "taş eksik"
              : wrong                                 ? "yanlış arıtma taşı"
              : p.Level != 0 && p.Level >= p.MaxLevel ? Format("arıtma üst sınırda ({0})", p.MaxLevel)
                                                      : MoneyBlock(p.Cost);
    return p;
}

ZelkCompoundPreview ZelkZtl::PreviewCompound() const
{
    ZelkCompoundPreview p;
    p.Main = CompoundMain();
    p.Stones = CompoundStones();
    p.Star = p.Main ? p.Main->Star : 0;
    p.NeedLevel = NeedLevelOf(p.Main);
    p.Color = ColorOf(p.Main);
    p.Rounds = RoundsOf(p.Main);
    bool otherStar = false;
    for (const ItemPtr& stone : p.Stones) {
        // Each stack is held between 0 and INT32_MAX / StoneSlots, so that a sum over all the
        // slots cannot overflow.
        p.StoneCount += std::clamp(stone->Count, 0, INT32_MAX / StoneSlots);
        otherStar |= stone->Star != p.Star;
    }
    // Looks up the score for the next colour, not the present one; at the top colour there is none
    // and 0 remains.
    p.NeedScore = p.Color < TopColor ? Params().CompoundScoreFor(p.Color + 1) : 0;
    if (p.Main)
        p.CostPerRound = Params().CompoundCost(p.NeedLevel, p.Star);
    // The test for an empty CostPerRound has to stand before MoneyBlock, which dereferences it.
    p.Block = !p.Main                                     ? "ana eşya yok"
              : !IsEquipment(p.Main) || !HasStars(p.Star) ? "uygun olmayan ana eşya (ekipman, yıldız 1..8)"
              : otherStar                                 ? "taşların yıldızı ana eşyayla aynı olmalı"
              : p.StoneCount < StonesPerRound             ? Format("en az {0} taş gerekli ({1})", StonesPerRound, p.StoneCount)
              : p.Color >= TopColor                       ? "renk dolu"
              : !p.CostPerRound                           ? "ücret dilimi yok"
                                                          : MoneyBlock(*p.CostPerRound);
    return p;
}

// ---- placing

Refusal ZelkZtl::PutAt(const ItemPtr& item, int32_t panel, int32_t x, int32_t count) { return Lay(item, panel, x, count); }

// Counts slots from 0 among the stones, so slot 2 is cell 3; a negative slot takes the first free
// cell. A cell to which a stone was just sent counts as taken for one second, because the panel
// shows the stone only later. Without that, two quick calls would choose the same cell. A slot
// named by the caller is not tested for being occupied.
Refusal ZelkZtl::PutStone(const ItemPtr& item, int32_t panel, int32_t slots, int32_t slot, int32_t count)
{
    if (slot >= slots)
        return Refusal::Told();
    constexpr float shownWithin = 1;
    std::erase_if(_onTheWay, [now = Link.Now()](const auto& piece) { return now - piece.second > shownWithin; });
    int32_t cell = slot + 1;
    // Ends on the first free cell, or on slots + 1 if all are taken, which the next test catches.
    if (slot < 0)
        for (cell = 1; cell <= slots && (Items.At(panel, cell, 0) || _onTheWay.contains({panel, cell}));)
            cell++;
    if (cell > slots)
        return Quietly("koyma: taş yuvaları dolu (sessiz)");
    Refusal refusal = Lay(item, panel, cell, count);
    // The cell is reserved only if the laying was not refused and the panel does not show the
    // stone yet.
    if (!refusal && !Items.At(panel, cell, 0))
        _onTheWay[{panel, cell}] = Link.Now();
    return refusal;
}

Refusal ZelkZtl::PutRefineMain(const ItemPtr& item)
{
    return IsEquipment(item) ? Lay(item, PanelUpdate, 0) : Warn(WrongItem, "A.30");
}

Refusal ZelkZtl::PutRefineGem(const ItemPtr& item, int32_t slot)
{
    return item && IsRefineStoneId(item->ExcelId) ? PutStone(item, PanelUpdate, GemSlots, slot, 1) : Warn(WrongItem, "A.30");
}

// Expects two different stars. The hint that the stone is too low or too high is put in front only
// if the equipment has a valid star; otherwise the general line stands alone.
Base::ToldNo ZelkZtl::WarnStar(int32_t equipStar, int32_t stoneStar, std::string_view row) const
{
    using namespace UI;
    const std::string which = HasStars(equipStar) ? ZelkNoticeOut::T(stoneStar < equipStar ? StoneTooLow : StoneTooHigh) : "";
    return Tell(ZelkNotice::Kind::Warning, "ztl", which + ZelkNoticeOut::T(StarsDiffer), ZelkNotice::Key(StarsDiffer, row));
}

Refusal ZelkZtl::PutCompoundMain(const ItemPtr& item, bool force)
{
    if (!IsEquipment(item))
        return Quietly("koyma: ekipman değil (sessiz)");
    // The main item may come after the stones, so it is compared with those already laid;
    // PutCompoundStone makes the same test the other way round. With force neither this nor the
    // identification is checked.
    if (!force) {
        if (!item->IsIdentified())
            return Warn(NotIdentified, "V.31");
        for (const ItemPtr& stone : CompoundStones())
            if (stone->Star != item->Star)
                return WarnStar(item->Star, stone->Star, "V.32");
    }
    return Lay(item, PanelCompound, 0);
}

Refusal ZelkZtl::PutCompoundStone(const ItemPtr& item, int32_t slot, int32_t count)
{
    if (!item || !IsCompoundStoneId(item->ExcelId))
        return Quietly("koyma: mühür taşı değil (sessiz)");
    // Without a main item a stone of any star may be laid.
    if (const ItemPtr main = CompoundMain(); main && main->Star != item->Star)
        return WarnStar(main->Star, item->Star, "V.34");
    return PutStone(item, PanelCompound, StoneSlots, slot, count);
}

Refusal ZelkZtl::PutDecomposeMain(const ItemPtr& item)
{
    if (!item || !Link.InWorld)
        return Refusal::Told();
    // The materials use the cells before DecomposeProductFirst. A full set is refused only further
    // down, so an imprinted or too high item still gets its own warning first.
    const auto cell = FirstEmpty(PanelDecompose, 0, DecomposeProductFirst - 1);
    if (cell && IsDecomposableId(item->ExcelId) && !CanRefine(item))
        return Warn(NotRefinable, "S.30");
    if (Imprinted(item))
        return Warn(IsImprinted, "S.31");
    // An item without a row in the tip data skips the level check.
    if (const auto* const row = Items::ZelkItemTipData::Get(item->ExcelId);
        row && SelfLevel() + LevelLimitDecompose < row->NeedLevel)
        return Warn(TooHighToDecompose, "S.32");
    if (!cell)
        return Quietly("koyma: üç malzeme hücresi dolu (sessiz)");
    if (Refusal no = Lay(item, PanelDecompose, *cell, 1))
        return no;
    // Decompose refuses while products lie in their cells, so laying new material also has them
    // sent to the bag. This comes after Lay, so a refused item leaves the products where they are.
    if (!DecomposeProducts().empty())
        Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_DECOMPOSE_TO_ITEM, None, None, None, {},
                 "ayrıştırma ürünleri çantaya (4740)");
    return {};
}

}
