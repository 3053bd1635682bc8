/*
 * Checks and sends the player's requests at the forge: refining, compounding, decomposing and
 * closing the windows. The entry points first make sure that the player is in the world; Refine,
 * Compound and Decompose then test their rules in a fixed order, so the first broken rule decides
 * what the player is told. Where bound stones or a worked item call for a question, the send
 * itself goes to Confirm as a callback. The items do not change here: the server's answers come
 * back later as network events.
 */
#include "Features/Forge/ZelkZtl.h"
#include "Base/Refusal.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Game/Notices/ZelkNotice.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;
using Items::ItemDealFlags;
using namespace Protocol::Game::FmiCmd;

namespace {

// Both bits together count as bound; LimitStones passes over flags that hold just one of them.
constexpr int32_t Bound = ItemDealFlags::NoDrop | ItemDealFlags::NoTrade;
constexpr int32_t TooRefinedToDecompose = 10;

enum : uint32_t {
    NoEquipment = 66480,
    NoGems = 66491,
    TooFewGems = 66489,
    TopLevel = 2072,
    NoMoneyToRefine = 53309,
    ColorsFull = 1353,
    NoStones = 66490,
    TooFewStones = 66481,
    CannotBeSealed = 53305,
    NoMoneyToSeal = 9421,
    NothingToTake = 66493,
    TooRefined = 82613,
    AskBind = 2759,
    AskDecompose = 2756,
};

const char* Forced(bool forced) { return forced ? " (zorla)" : ""; }

}

// Empty until the server's special flags have come, so a caller can tell a bit that is off from
// one not told yet. The shift binds before the mask, which leaves the single bit FlagWindow.
std::optional<bool> ZelkZtl::WindowFlag() const
{
    return SpecialFlags ? std::optional<bool>(*SpecialFlags >> FlagWindow & 1) : std::nullopt;
}

Refusal ZelkZtl::Open()
{
    if (!Link.InWorld)
        return Refusal::Told();
    // An empty optional does not equal false, so flags not told yet let the opening go on; only a
    // known 0 stops it.
    if (WindowFlag() == false)
        return Quietly("açılış: özel bayrak 3 yok (pencere 81112 gösterir)");
    Items.RequestPanel(PanelUpdate);
    Items.RequestPanel(PanelCompound);
    return {};
}

// True means that a handler took over the question together with onOk, and the caller must not
// send by itself. Without a handler, or when the handler declines, the result is false and the
// callers send at once.
bool ZelkZtl::Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk)
{
    return AskConfirm && AskConfirm(textId, lines, std::move(onOk));
}

bool ZelkZtl::LimitStones(int32_t flags) { return (flags & Bound) == Bound; }

uint32_t ZelkZtl::BindLineId(int32_t flags)
{
    switch (flags) {
    case Bound: return 3949;
    case Bound | ItemDealFlags::NoNpcSell: return 3953;
    case Bound | ItemDealFlags::NoDestroy: return 3938;
    case Bound | ItemDealFlags::NoNpcSell | ItemDealFlags::NoDestroy: return 1427;
    default: return 0;
    }
}

std::vector<std::string> ZelkZtl::BindLine(int32_t flags) { return {UI::ZelkNoticeOut::T(BindLineId(flags))}; }

// With force only the check for the world remains, and neither the price nor the bind question
// holds the request back.
Refusal ZelkZtl::Refine(bool force)
{
    if (!Link.InWorld)
        return Refusal::Told();
    if (!force) {
        const ZelkRefinePreview p = PreviewRefine();
        const ItemList gems = Filled(PanelUpdate, 1, GemSlots);
        if (!p.Main)
            return Warn(NoEquipment, "A.40");
        if (gems.size() < GemSlots)
            return gems.empty() ? Warn(NoGems, "A.41") : Warn(TooFewGems, "A.42");
        if (p.Level >= p.MaxLevel)
            return Warn(TopLevel, "A.43");
        if (!Params().PrizeLoaded)
            return WithoutPrice("4331 gönderilmedi: ücret tablosu yok");
        if (Lacks(p.Cost))
            return Warn(NoMoneyToRefine, "A.43");
        int32_t flags = 0;
        // One gem without a definition leaves flags at 0, and then the bind question is not asked.
        // Otherwise the flags of the gems add up: one gem with NoDrop and another with NoTrade
        // give Bound together.
        if (std::ranges::all_of(gems, &Items::ZelkItem::Def))
            for (const ItemPtr& gem : gems)
                flags |= gem->Def()->DealFlags;
        if (LimitStones(flags) && p.Main->DealType != Bound
            && Confirm(AskBind, BindLine(flags), WhileSame(PanelUpdate, [this] { SendRefine(false); })))
            return {};
    }
    SendRefine(force);
    return {};
}

// The request carries neither the item nor the gems; they must already lie in the update panel,
// where PutRefineMain and PutRefineGem lay them.
void ZelkZtl::SendRefine(bool forced)
{
    Link.Raw(FMI_CTOS_ER_ITEMUPDATE, None, None, None, {}, "arıtma 4331");
    Ev(Format("4331 arıtma: {0}{1}", PreviewRefine().ToString(), Forced(forced)));
}

Refusal ZelkZtl::Compound(bool all, bool force)
{
    if (!Link.InWorld)
        return Refusal::Told();
    if (!force) {
        const ZelkCompoundPreview p = PreviewCompound();
        if (!p.Main)
            return Warn(NoEquipment, "V.40");
        if (p.Color >= TopColor)
            return Warn(ColorsFull, "V.41");
        if (p.StoneCount < StonesPerRound)
            return p.Stones.empty() ? Warn(NoStones, "V.42") : Warn(TooFewStones, "V.43");
        if (!Repair::ZelkRepair::IdentifiableId(p.Main->ExcelId))
            return Warn(CannotBeSealed, "V.44");
        if (!Params().CfgLoaded)
            return WithoutPrice("4319 gönderilmedi: ücret dilimleri yok");
        // Even when all rounds are asked for, just the cost of one is held against the player's
        // money.
        if (Lacks(p.CostPerRound.value_or(0)))
            return Warn(NoMoneyToSeal, "V.44");
        // The stones' own DealType is joined here, while Refine reads the flags from the gems'
        // definitions.
        int32_t flags = 0;
        for (const ItemPtr& stone : p.Stones)
            flags |= stone->DealType;
        if (LimitStones(flags) && !LimitStones(p.Main->DealType)
            && Confirm(AskBind, BindLine(flags), WhileSame(PanelCompound, [this, all] { SendCompound(all, false); })))
            return {};
    }
    SendCompound(all, force);
    return {};
}

void ZelkZtl::SendCompound(bool all, bool forced)
{
    const char* const rounds = all ? "hepsi" : "tek";
    Link.Raw(FMI_CTOS_ER_COMPOUND, all ? 1 : 0, None, None, {}, Format("dönüşüm 4319 {0}", rounds));
    Ev(Format("4319 dönüşüm {0}: {1}{2}", rounds, PreviewCompound().ToString(), Forced(forced)));
}

Refusal ZelkZtl::Decompose()
{
    if (!Link.InWorld)
        return Refusal::Told();
    const ItemList materials = DecomposeMaterials();
    if (materials.empty())
        return Quietly("4320 gönderilmedi: malzeme yok (sessiz)");
    // Products of an earlier round block the next one; PutDecomposeMain asks the server to clear
    // them when it lays new material.
    if (!DecomposeProducts().empty())
        return Quietly("4320 gönderilmedi: ürün hücreleri dolu (sessiz, 46321 yalnız gizli metin)");
    if (std::ranges::any_of(materials, Imprinted))
        return Quietly("4320 gönderilmedi: kazınmış eşya (sessiz)");
    // Level 9 still passes, level 10 is refused. The refusals above stay quiet, this one opens a
    // modal box.
    if (std::ranges::any_of(materials, [](const ItemPtr& item) { return RefineLevelOf(item) >= TooRefinedToDecompose; })) {
        return Tell(UI::ZelkNotice::Kind::Modal, "ztl", TooRefined, "S.43");
    }
    const bool precious = std::ranges::any_of(materials, [](const ItemPtr& item) {    // has cost somebody work
        return RefineLevelOf(item) > 0 || ColorOf(item) > 0 || !ZelkZtlCard::Cards(item).empty();
    });
    // A plain item goes without a question. For a precious one the send happens here only if
    // Confirm did not take the question; otherwise the callback sends, and a send here as well
    // would put the request out twice.
    if (!precious || !Confirm(AskDecompose, {}, WhileSame(PanelDecompose, [this] { SendDecompose(); })))
        SendDecompose();
    return {};
}

// Needs at least one material, because front() of an empty list is undefined; Decompose has
// checked this before it gets here.
void ZelkZtl::SendDecompose()
{
    const ItemPtr main = DecomposeMaterials().front();
    DecomposesSent++;
    Link.Raw(FMI_CTOS_ER_DECOMPOSE, None, None, None, {}, Format("ayrıştırma 4320 {0} (ERID {1})", main->Name(), main->Erid));
}

Refusal ZelkZtl::TakeDecomposed()
{
    if (!Link.InWorld)
        return Refusal::Told();
    if (InPanel(PanelDecompose).empty())
        Warn(NothingToTake, "S.9");
    Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseDecompose, None, None, {}, "4553 {0} ayrıştırma → çanta");
    return {};
}

Refusal ZelkZtl::Close(int32_t kind)
{
    if (!Link.InWorld)
        return Outside();
    // Any other kind is refused before the narrowing to uint16_t below, which could otherwise turn
    // it into one of these.
    if (kind != CloseDecompose && kind != CloseCompound && kind != CloseUpdate && kind != CloseCheckup)
        return "p1 0/2/3/6";
    Link.Raw(FMI_CTOS_ER_CLOSEDLG, uint16_t(kind), None, None, {}, Format("4553 {{{0}}}", kind));
    Ev(Format("4553 {{{0}}} pencere kapandı → çanta", kind));
    return {};
}

void ZelkZtl::SendInquiryEnd()
{
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_INQUIRYEND, None, None, None, {}, "4273 sorgu sonu");
}

}
