/*
 * Reads the equipment, its holes and its cards from the server's panel and works out what each
 * card operation would need, cost and be blocked by. Each preview starts from Begin, takes its
 * rules from the shared Params and puts the first obstacle found into Block. Nothing is sent from
 * here: the requests build the same previews again when they go out. The only state used besides
 * the items is BlessingLeft, which the answers of the server set.
 */
#include "Features/Forge/ZelkZtlCard.h"

#include "Base/EnumName.h"
#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Game/Client/ZelkClientData.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Ztl {

using Base::Format;
using namespace ZelkCardRules;

namespace {

constexpr const char* EmptyPlace = "ekipman yok (65,0)";

// Holes count from 1. Cell 0 of the panel belongs to the equipment, so 0 is no hole.
bool IsHole(int32_t pos) { return pos >= 1 && pos <= ZelkZtlCard::MaxStones; }

}

// Parts that don't apply are left out, such as the tool when ToolId is below 1. Chance is a
// fraction, so 0.35 is written as 35 percent.
std::string ZelkCardPreview::ToString() const
{
    return Format("{0} konum {1}: ana {2}, delik {3}", Base::EnumName(Op), Pos, Main ? std::to_string(Main->ExcelId) : "yok",
                  Holes)
           + (Card ? Format(", kart {0}", Card->ExcelId) : "")
           + (ToolId >= 1 ? Format(", araç {0} {1}/{2}", ToolId, ToolHave, ToolNeed) : "") + (Row ? ", " + Row->ToString() : "")
           + (Op == ZelkCardOp::UpLevel ? Format(", oran %{0:0.##}", Chance * 100) : "")
           + Format(", ücret {0}{1}", Cost, BlockNote(Block));
}

bool ZelkCardResult::Success() const
{
    using namespace Protocol::Game::EquipCardMessages;
    // Upgrades have a success code of their own, so a code can't be judged without its operation.
    return Code == (Op == ZelkCardOp::UpLevel ? UpSuccess : Ok);
}

std::string ZelkCardResult::CodeText() const { return ZelkZtlCard::CodeText(Op, Code); }

std::string ZelkCardResult::ToString() const
{
    return Format("ruh taşı {0} {{{1}, {2}{3}}} {4}: delik {5}→{6}, kart {7}→{8}", Base::EnumName(Op), Op, Code,
                  Hole >= 0 ? Format(", {0}", Hole) : "", CodeText(), HolesBefore, HolesAfter, CardBefore, CardAfter)
           + (Blessing ? Format(", kutsama {0}", *Blessing) : "")
           + (Cost != 0 ? Format(", ücret {0} (tür {1})", Cost, CostType) : "");
}

ZelkZtlCard::ZelkZtlCard(Systems::ZelkLink& link) : ZelkCraftModule(link, "efsun")
{
    // The event names whichever panel changed; this passes on the changes of the card panel alone,
    // so listeners needn't compare numbers.
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) {
        if (panel == Panel)
            PanelChanged.Raise();
    }));
}

const ZelkCardParams& ZelkZtlCard::Params()
{
    // Built at the first call and shared by all instances from then on.
    static Game::ZelkClientData::Cached<ZelkCardParams> params(
        [] { return ZelkCardParams::Load(Game::ZelkClientData::Folder()); });
    return *params;
}

// Hole 1 is index 0 of CardHoleIndex, and any value but 0 there means filled. A missing item or a
// hole out of range gives false, which the search in EmbedAllowed needs in order to end.
bool ZelkZtlCard::HoleFilled(const ItemPtr& equip, int32_t hole)
{
    return equip && equip->Raw && hole >= 1 && hole <= HoleSlots && equip->Raw->CardHoleIndex[size_t(hole - 1)] != 0;
}

// Looks for the child whose HoleIndex matches, not for a position in Gems. The pointer leads into
// the item's own data, so it must not be kept longer than the item.
const ItemChildInfo* ZelkZtlCard::CardAt(const ItemPtr& equip, int32_t hole)
{
    return equip && equip->Raw ? Base::FindBy(equip->Raw->Gems, &ItemChildInfo::HoleIndex, hole) : nullptr;
}

const ZelkLingShiRow* ZelkZtlCard::RowAt(const ItemPtr& equip, int32_t hole)
{
    const ItemChildInfo* const card = CardAt(equip, hole);
    return card ? Params().Row(int32_t(card->ExcelId)) : nullptr;
}

// Gems is filtered by id, so children that aren't cards don't count. The pointers lead into the
// item and live no longer than its data.
std::vector<const ItemChildInfo*> ZelkZtlCard::Cards(const ItemPtr& equip)
{
    std::vector<const ItemChildInfo*> cards;
    if (equip && equip->Raw)
        for (const ItemChildInfo& child : equip->Raw->Gems)
            if (IsCard(int32_t(child.ExcelId)))
                cards.push_back(&child);
    return cards;
}

int32_t ZelkZtlCard::ExpectedSecond(float first, const ItemPtr& equip)
{
    // The level is derived from the one the equipment needs, and a missing item counts as 0.
    return Params().AccountEffect(first, ItemLevel(ZelkZtl::NeedLevelOf(equip)));
}

// ---- previews

ZelkCardPreview ZelkZtlCard::Begin(ZelkCardOp op, int32_t pos) const
{
    // Designated initialisers have to follow the order of declaration, and the fields not named
    // keep their defaults.
    return {.Op = op, .Pos = pos, .Main = Main(), .Holes = HolesOf(Main())};
}

ZelkCardPreview ZelkZtlCard::WithTool(ZelkCardOp op, int32_t pos, int32_t tool, int32_t need) const
{
    ZelkCardPreview p = Begin(op, pos);
    p.ToolId = tool;
    p.ToolNeed = need;
    p.ToolHave = Items.CountInBag(tool);
    // The price follows the number of open holes, not pos: with 2 open it is that of the third.
    // With all MaxStones open it is 0.
    p.Cost = p.Holes < MaxStones ? Params().CostGold(p.Holes + 1) * Gold : 0;
    return p;
}

ZelkCardPreview ZelkZtlCard::PreviewStiletto(int32_t pos) const
{
    const ZelkCardParams& rules = Params();
    ZelkCardPreview p = WithTool(ZelkCardOp::Stiletto, pos, rules.StilettoCostItemId, rules.StilettoItemNum(pos));
    // The first condition that holds gives the reason, so the order decides what the player reads.
    // With 1 hole open, pos 3 is blocked and the text names 2 as the next.
    p.Block = !p.Main                        ? EmptyPlace
              : !IsHole(pos)                 ? "konum 1..4"
              : p.Holes >= rules.StilettoMax ? Format("delikler dolu ({0})", rules.StilettoMax)
              : pos != p.Holes + 1           ? Format("delikler sırayla açılır (sıradaki {0})", p.Holes + 1)
              : p.ToolHave < p.ToolNeed      ? Format("delme taşı {0} yetmiyor ({1}/{2})", p.ToolId, p.ToolHave, p.ToolNeed)
                                             : MoneyBlock(p.Cost);
    return p;
}

ZelkCardPreview ZelkZtlCard::PreviewEmbed(int32_t pos) const
{
    ZelkCardPreview p = Begin(ZelkCardOp::Embed, pos);
    p.Card = PendingCard(pos);
    // An id of -1 and a star of 0 stand for a missing card. The chain below stops at the missing
    // card before it uses them.
    const int32_t id = p.Card ? p.Card->ExcelId : -1, rank = Rank(p.Card ? p.Card->Star : 0);
    const int32_t type = p.Main ? ZelkZtlParams::EquipType(p.Main->ExcelId) : -1, level = ZelkZtl::NeedLevelOf(p.Main);
    p.Row = Params().Row(id);
    p.Cost = p.Row ? p.Row->Cost() : 0;
    // The rank asks for a number of open holes, whichever hole is meant: with 2 open, a card of
    // rank 3 is blocked even for a free hole 1.
    p.Block = !p.Main                           ? EmptyPlace
              : !IsHole(pos)                    ? "konum 1..4"
              : !p.Card                         ? Format("kart yok (65,{0})", pos)
              : type == -1                      ? "ekipman değil"
              : !IsCard(id)                     ? "ruh taşı değil"
              : p.Holes == 0                    ? "delik yok"
              : p.Holes < pos                   ? Format("delik {0} açık değil ({1} delik)", pos, p.Holes)
              : HoleFilled(p.Main, pos)         ? Format("delik {0} dolu", pos)
              : p.Holes < rank                  ? Format("bu renk için en az {0} delik", rank)
              : !CanEmbedByType(type, Type(id)) ? Format("{0} kartı bu ekipmana kakılamaz", TypeText(Type(id)))
                                                : MoneyBlock(p.Cost);
    // Tested only if nothing else blocks, so a lack of money is named before a level that is too
    // low.
    if (!p.Block && p.Row && level < p.Row->EquipLevel)
        p.Block = Format("ekipman seviyesi düşük ({0} < {1})", level, p.Row->EquipLevel);
    return p;
}

ZelkCardPreview ZelkZtlCard::PreviewClear(int32_t hole) const
{
    ZelkCardPreview p = WithTool(ZelkCardOp::ClearEx, hole, Params().ClearCostItemId, Params().ClearItemNum(hole));
    p.Block = !p.Main                   ? EmptyPlace
              : !IsHole(hole)           ? "delik 1..4"
              : p.Holes == 0            ? "delik yok"
              : Cards(p.Main).empty()   ? "ekipmanda kart yok"
              : !CardAt(p.Main, hole)   ? Format("delik {0}'de kart yok", hole)
              : p.ToolHave < p.ToolNeed ? Format("temizleme çekici {0} yetmiyor ({1}/{2})", p.ToolId, p.ToolHave, p.ToolNeed)
                                        : MoneyBlock(p.Cost);
    // Comes last, so a full bag is named only if the card, the tools and the money are in order.
    if (!p.Block && BagFull())
        p.Block = "çanta dolu";
    return p;
}

ZelkCardPreview ZelkZtlCard::PreviewUpLevel(int32_t hole, bool bless) const
{
    ZelkCardPreview p = Begin(ZelkCardOp::UpLevel, hole);
    p.Row = RowAt(p.Main, hole);
    if (p.Row) {
        p.Cost = p.Row->Cost();
        // The plain rate is limited to 0 to 1, so 1.2 counts as 1; BlessRate is taken as the table
        // has it.
        p.Chance = bless ? p.Row->BlessRate : Base::Clamp01(p.Row->Rate);
    }
    // Until the server has told how many blessings are left, the number from the parameters is
    // assumed. At 0 or below, a blessed upgrade also gets a price in gold.
    p.BlessingLeft = BlessingLeft.value_or(Params().BlessingNum);
    if (bless && p.BlessingLeft <= 0)
        p.BlessingGoldCost = Params().BlessingCost(*p.BlessingLeft);
    const ZelkLingShiRow* const next = p.Row ? Params().Row(p.Row->Succeed) : nullptr;
    const int32_t level = ZelkZtl::NeedLevelOf(p.Main);
    // The missing row is caught before Level is read, and a Succeed of 0 or less before next is
    // used. If the next card has no row, its level isn't tested and only the money is left to
    // check.
    p.Block = !p.Main                                       ? EmptyPlace
              : BagFull()                                   ? "çanta dolu"
              : !CardAt(p.Main, hole)                       ? Format("delik {0}'de kart yok", hole)
              : !p.Row || p.Row->Succeed <= 0               ? "bu kart yükseltilemez (tabloda yok)"
              : p.Row->Level < 0 || p.Row->Level > TopLevel ? "kart seviyesi sınırda"
              : next && level < next->EquipLevel
                  ? Format("sonraki kart için ekipman seviyesi düşük ({0} < {1})", level, next->EquipLevel)
                  : MoneyBlock(p.Cost);
    return p;
}

}
