/*
 * Runs the crystal work of the forge on panel 60: composing three crystals, and upgrading or
 * infusing the one in cell 4. A preview starts in Begin, which copies the kinds in the cells, and
 * then adds the table row, chance, cost and, for an upgrade or infusion, the stones. The requests
 * build on these previews, check them unless forced, note in _pending what they ask for and send
 * it. OnEvent hands the server's answers to Finish, which pairs them with the oldest pending
 * request of the same operation, stores the result and raises Done. Tick has to run for unanswered
 * requests to be dropped.
 */
#include "Features/Forge/ZelkZtlCrystal.h"

#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;
using Op = ZelkCrystalOp;
using BoostKind = ZelkSuccessBoost::BoostKind;
using namespace Protocol::Game::FmiCmd;
namespace Crystals = Protocol::Game::CrystalMessages;

namespace {

// Awaits stays true for this long without an answer. An answer that comes later finds no request
// and so has no earlier product to show.
constexpr float CrystalGiveUpAfter = 10;    // seconds
constexpr int32_t Materials = 3;
constexpr const char* NothingThere = "(60,4) boş";

enum Text : uint32_t {
    NoCrystal = 1119,
    NoCrystalToTake = 66493,
    UpgradesOff = 92223,
    InfusionsOff = 92224,
    TooLow = 81321,
    TooHigh = 92522,
    NoMoneyForCrystals = 22175,
    TooFewCrystals = 92226,
    TooFewToInfuse = 92227,
    NoMoneyToCompose = 5054,
    NoMaterial = 66491,
    TooFewMaterials = 66489,
};

// An empty cell has the kind -1, the value that EmptyMaterials counts and PreviewCompose compares
// with.
int32_t KindOf(const ItemPtr& item) { return item ? item->ExcelId : -1; }
int32_t EmptyMaterials(const ZelkCrystalPreview& p)
{
    return int32_t(std::count(p.Cells.begin(), p.Cells.begin() + Materials, -1));
}

}

std::string ZelkCrystalPreview::ToString() const
{
    // A composing preview leaves StoneId at 0, so this part stays empty; its stone shows up as the
    // fourth cell instead.
    const std::string stone =
        StoneId < 1 ? "" : Format(", taş {0} {1}/{2}{3}", StoneId, StoneHave, StoneNeed, WillBind ? " (bağlar)" : "");
    return Format("{0}: hücre [{1},{2},{3},{4},{5}] sv {6}{7}{8}", Base::EnumName(Op), Cells[0], Cells[1], Cells[2], Cells[3],
                  Cells[4], Level, Row ? ", " + Row->ToString() : "", ZlRow ? ", " + ZlRow->ToString() : "")
           + Format("{0}, oran %{1} → {2} / {3}, ücret {4}{5}", stone, Rate, Product, FailProduct, Cost, BlockNote(Block));
}

// Composing has its own set of codes, so a code means nothing without its operation.
bool ZelkCrystalResult::Success() const { return Op == Op::Compose ? Code == Crystals::ComposeOk : Code == Crystals::UpOk; }
std::string ZelkCrystalResult::CodeText() const { return ZelkZtlCrystal::CodeText(Op, Code); }

std::string ZelkCrystalResult::ToString() const
{
    return Format("kristal {0} {{{1}}} {2}: (60,4) {3}#{4} → {5}#{6}{7}", Base::EnumName(Op), Code, CodeText(), ProductBefore,
                  EridBefore, ProductAfter, EridAfter, GotExcelId >= 1 ? Format(", 13372 {0}", GotExcelId) : "");
}

ZelkZtlCrystal::ZelkZtlCrystal(Systems::ZelkLink& link) : ZelkCraftModule(link, "kristal")
{
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) {
        // The event carries the number of the panel that changed; only changes of panel 60 are
        // passed on.
        if (panel == Panel)
            PanelChanged.Raise();
    }));
}

const ZelkCrystalParams& ZelkZtlCrystal::Params()
{
    static Game::ZelkClientData::Cached<ZelkCrystalParams> params(
        [] { return ZelkCrystalParams::Load(Game::ZelkClientData::Folder()); });
    return *params;
}

bool ZelkZtlCrystal::SwitchOn(const Base::ConfigKey& name) { return Game::ZelkSystemSwitcher::On(name, true); }

uint32_t ZelkZtlCrystal::TextId(Op op, int32_t code)
{
    if (op == Op::Compose)
        return code == Crystals::ComposeClosed ? 25457 : code == Crystals::ComposeNotFound ? 25460 : 0;
    return code == Crystals::UpOk ? 92230 : code == Crystals::UpFail ? 92231 : 0;
}

std::string ZelkZtlCrystal::CodeText(Op op, int32_t code) { return UI::ZelkNoticeOut::T(TextId(op, code)); }

// ---- previews

ZelkCrystalPreview ZelkZtlCrystal::Begin(Op op) const
{
    ZelkCrystalPreview p{.Op = op};
    for (int32_t x = 0; x < Cells; x++)
        p.Cells[size_t(x)] = KindOf(Cell(x));
    // Composing is judged by its first material, the other two operations by the crystal in cell
    // 4. An empty cell gives level 0, which is below both least levels.
    const ItemPtr subject = Cell(op == Op::Compose ? 0 : ProductCell);
    p.Level = subject ? Params().LevelOf(subject->ExcelId) : 0;
    return p;
}

ZelkCrystalPreview ZelkZtlCrystal::PreviewCompose() const
{
    ZelkCrystalPreview p = Begin(Op::Compose);
    const auto [m0, m1, m2, stone, product] = p.Cells;
    p.Row = Params().FindCompose(m0, m1, m2, stone);
    // Without a row the rate and cost stay 0 and the product stays -1, so MoneyBlock below must
    // not be reached before the missing row is reported.
    if (p.Row) {
        p.Rate = Params().ComposeRate(*p.Row, stone);
        p.Product = p.Row->Product;
        p.Cost = p.Row->Cost();
    }
    // The first reason that applies wins, so the order goes from the plainest to the most special.
    // With cells [A, -1, -1, -1, -1] two materials are missing: not all three, so the first test
    // fails, the product cell is empty, and the third test gives the reason.
    p.Block = EmptyMaterials(p) == Materials ? "malzeme yok"
              : product != -1                ? "ürün hücresi (60,4) dolu"
              : EmptyMaterials(p) > 0        ? "üç malzeme hücresi de dolu olmalı (istemci kuralı)"
              : !std::ranges::all_of(std::array{m0, m1, m2}, IsClientCrystal) ? "yalnız kristaller (423128–423200)"
              : !p.Row                                                        ? "tarif yok (sunucu {3})"
                                                                              : MoneyBlock(p.Cost);
    return p;
}

ZelkCrystalPreview ZelkZtlCrystal::PreviewUpLevel() const
{
    ZelkCrystalPreview p = Begin(Op::UpLevel);
    const ItemPtr subject = ProductItem();
    // The stones come from one group alone, never from both together. A bound crystal that needs 3
    // takes the Ex group if the bag holds 3 of it, else the plain one. An unbound crystal that
    // needs 3 takes the plain group if it has 3; with only 2 it turns to the Ex group, even if
    // that is short as well, and the check below then reports the shortage.
    if (const ZelkSmeltRow* const row = p.Row = subject ? Params().FindUpdate(subject->ExcelId) : nullptr) {
        // Each kind of crystal takes its own kind of stone while there are enough.
        const bool boundStones =
            Bound(subject) ? InBag(row->StoneGroupEx) >= row->StoneGroupExNum : InBag(row->StoneGroup) < row->StoneGroupNum;
        p.StoneId = boundStones ? row->StoneGroupEx : row->StoneGroup;
        p.StoneNeed = boundStones ? row->StoneGroupExNum : row->StoneGroupNum;
        p.StoneHave = InBag(p.StoneId);
        // Only an unbound crystal that falls back to the Ex stones gets this warning; a bound one
        // has nothing to lose.
        p.WillBind = boundStones && !Bound(subject);
        p.Rate = ZelkCrystalParams::UpRate(row->Rate);
        p.BoostedRate = ZelkSuccessBoost::Boost(BoostKind::JingShi, row->Rate / ZelkCrystalParams::Percent);
        p.Product = row->Product;
        p.FailProduct = row->FailItem;
        p.Cost = row->Cost();
    }
    p.Block = !subject                   ? NothingThere
              : p.Level < LeastToUpgrade ? Format("kristal seviyesi {0} < 5", p.Level)
              : !p.Row                   ? "bu kristal yükseltilemez (tabloda satır yok)"
                                         : MoneyBlock(p.Cost);
    // Asked last, and only if nothing else blocks, so that a shortage of stones does not replace
    // an earlier reason.
    if (!p.Block && p.StoneHave < p.StoneNeed)
        p.Block = Format("yükseltme taşı {0} yetmiyor ({1}/{2})", p.StoneId, p.StoneHave, p.StoneNeed);
    return p;
}

ZelkCrystalPreview ZelkZtlCrystal::PreviewZhuLing() const
{
    ZelkCrystalPreview p = Begin(Op::ZhuLing);
    const ItemPtr subject = ProductItem();
    // The row goes to ZlRow, not Row, because infusion has a table of its own. Without a row
    // StoneNeed and StoneHave are both 0, so the stone check below can't fire.
    if (const ZelkZhuLingRow* const row = p.ZlRow = subject ? Params().FindZhuLing(subject->ExcelId) : nullptr) {
        p.StoneId = row->ConsumeItem;
        p.StoneNeed = row->ConsumeNum;
        p.StoneHave = InBag(p.StoneId);
        p.Rate = ZelkCrystalParams::UpRate(row->Rate);
        p.BoostedRate = ZelkSuccessBoost::Boost(BoostKind::LingShi, row->Rate / ZelkCrystalParams::Percent);
        p.Product = row->Succeed;
        p.FailProduct = row->Lost;
        // A negative price in the table counts as free.
        p.Cost = std::max(0, row->Money);
    }
    p.Block = !subject                  ? NothingThere
              : p.Level < LeastToInfuse ? Format("kristal seviyesi {0} < 10", p.Level)
              : !p.ZlRow                ? "tabloda satır yok (sunucu kristali yok eder; istemci engeller)"
                                        : MoneyBlock(p.Cost);
    if (!p.Block && p.StoneHave < p.StoneNeed)
        p.Block = Format("ruh dökümü taşı {0} yetmiyor ({1}/{2})", p.StoneId, p.StoneHave, p.StoneNeed);
    return p;
}

// ---- the page

Refusal ZelkZtlCrystal::Open()
{
    if (!Link.InWorld)
        return Outside();
    Items.RequestPanel(Panel);
    return {};
}

Refusal ZelkZtlCrystal::Put(const ItemPtr& item, int32_t x, bool force)
{
    if (!Link.InWorld || !item || x < 0 || x >= Cells)
        return Refusal::Told();
    // `force` skips this check alone: the item, the cell number, the world and a free cell are
    // still required.
    if (!force && !IsClientCrystal(item->ExcelId))
        return Warn(NoCrystal, "X.33");
    if (Cell(x))
        return Quietly(Format("koyma: (60,{0}) dolu (sessiz)", x));
    // A refusal is true when something was refused, so this branch is the failure.
    if (const Refusal refusal = Items::ZelkWorkPanel{Items, Panel}.PutOne(item, x))
        return Quietly("koyma başarısız (sessiz): " + refusal.Why());
    return {};
}

Refusal ZelkZtlCrystal::AutoPut(const ItemPtr& item)
{
    if (!item || !Link.InWorld)
        return Refusal::Told();
    if (!IsClientCrystal(item->ExcelId))
        return Warn(NoCrystal, "X.33");
    // From level 5 on a crystal is meant for an upgrade or infusion and goes to cell 4, or nowhere
    // if that is taken. Lower ones go on as materials for composing.
    if (Params().LevelOf(item->ExcelId) >= LeastToUpgrade)
        return ProductItem() ? Refusal::Told() : Put(item, ProductCell);
    // Composing wants cell 4 empty, so the crystal there goes back to the bag first. If that fails
    // the player is told, but the placing still goes on.
    if (!Items::ZelkWorkPanel{Items, Panel}.Return(ProductCell))
        Warn(Items::ZelkWorkPanel::BagFullText, "X.35");

    const auto empty = FirstEmpty(Panel, 0, Materials - 1);
    if (!empty)
        return Quietly("koyma: 0–2 hücreleri dolu (sessiz)");
    // Tries the item in the first empty material cell, then in the stone cell, and takes the first
    // place for which the table has a recipe. With [A, -1, -1, -1] and a new B the tries are [A,
    // B, -1, -1] and [A, -1, -1, B]. The cells are copied anew for each try, or B would still
    // stand in the first place during the second.
    for (const int32_t x : {*empty, StoneCell}) {
        auto cells = Begin(Op::Compose).Cells;
        cells[size_t(x)] = item->ExcelId;
        // The try for the stone cell replaces whatever kind is there; if the cell is taken, it is
        // Put that refuses.
        if (Params().HasCompose(cells[0], cells[1], cells[2], cells[StoneCell]))
            return Put(item, x);
    }
    return Quietly(Format("koyma: {0} tarife uymuyor (sessiz, «放入失败»)", item->ExcelId));
}

Refusal ZelkZtlCrystal::ReturnToBag()
{
    if (!Link.InWorld)
        return Refusal::Told();
    Link.Raw(FMI_CTOS_ER_STONE_BACK_BAG, None, None, None, {}, "kristal çantaya geri 4722");
    // The request goes out in either case; this only tells the player that there was nothing to
    // take. A stone left alone in cell 3 doesn't count as a crystal here.
    if (Filled(Panel, 0, Materials - 1).empty() && !ProductItem())
        Warn(NoCrystalToTake, "X.40");
    return {};
}

Refusal ZelkZtlCrystal::Close()
{
    if (!Link.InWorld)
        return Outside();
    // The closing message is sent only with something in cell 0, while the return to the bag is
    // asked for every time, since other cells may be filled.
    if (Cell(0))
        Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseKind, None, None, {}, "4553 {9} kristal kapanış");
    Link.Raw(FMI_CTOS_ER_STONE_BACK_BAG, None, None, None, {}, "kristal çantaya geri 4722 (kapanış)");
    return {};
}

// ---- requests

Refusal ZelkZtlCrystal::Compose(bool force)
{
    if (!Link.InWorld)
        return Outside();
    const ZelkCrystalPreview p = PreviewCompose();
    if (force) {
        SendCompose(p, true);
        return {};
    }
    // This test decides whether the request goes out. The preview's Block only explains a refusal
    // in the log.
    const bool enough = Params().ComposeEnough(p.Cells[0], p.Cells[1], p.Cells[2], p.Cells[StoneCell]);
    if (!enough) {
        // The cost is known only with a row, which is why the money check below asks for one
        // first.
        Ev("4721 gönderilmedi (tarif kapısı): " + p.Block.value_or("tarif yok"));
    } else if (p.Row && Lacks(p.Cost)) {
        Warn(NoMoneyToCompose, "I.KRISTAL.BIRLESTIR.PARA");
        return Quietly(Format("4721 gönderilmedi: para {0} < {1} (5054 uyarı)", Money(), p.Cost));
    } else {
        SendCompose(p, false);
    }
    // Reached after a sent request as well as after a held back one, but not when money is short.
    // Three empty cells give NoMaterial, one or two give TooFewMaterials.
    if (EmptyMaterials(p) > 0)
        Warn(EmptyMaterials(p) == Materials ? NoMaterial : TooFewMaterials, "I.KRISTAL.BIRLESTIR.EKSIK");
    return enough ? Refusal() : Refusal::Told();
}

void ZelkZtlCrystal::SendCompose(const ZelkCrystalPreview& preview, bool forced)
{
    std::string items;
    // The payload is the Erid of cells 0 to 3 in that order, with UINT32_MAX for an empty one, so
    // each crystal keeps its position. Cell 4 is not part of it.
    for (int32_t x = 0; x <= StoneCell; x++)
        items += Protocol::Game::ArchiveExtensions::Pack(Cell(x) ? Cell(x)->Erid : UINT32_MAX);
    _pending.push_back({Op::Compose, -1, 0, Link.Now()});
    // Marks how much had been received before this request, so that Finish can tell a new crystal
    // from older ones.
    _gotBefore = Got.size();
    Link.Raw(FMI_CTOS_ER_COMPOSE_SMELT_STONE, None, None, None, std::move(items), "kristal birleştirme 4721");
    Ev(Format("4721 kristal birleştirme: {0}{1}", preview.ToString(), forced ? " (zorla)" : ""));
}

bool ZelkZtlCrystal::LevelAllows(Op op) const
{
    const bool infuse = op == Op::ZhuLing;
    const int32_t level = Begin(op).Level;
    // Levels 5 to 19 fit an upgrade and 10 to 19 an infusion. Below that the text is TooLow, from
    // 20 on it is TooHigh.
    const bool low = level < (infuse ? LeastToInfuse : LeastToUpgrade);
    return (!low && level < TopLevel) || Warn(low ? TooLow : TooHigh, infuse ? "X.42" : "X.41");
}

Refusal ZelkZtlCrystal::UpLevel(bool force)
{
    const ZelkCrystalPreview p = PreviewUpLevel();
    // Forcing skips the switch, level, row, money and stone checks; SendUp still refuses outside
    // the world.
    if (force)
        return SendUp(p, true);
    if (!Link.InWorld)
        return Refusal::Told();
    if (!SwitchOn("QXJingShiUpLevel"_key))
        return Warn(UpgradesOff, "X.41");
    if (!ProductItem())
        return Quietly("4780 gönderilmedi: (60,4) boş (sessiz)");
    if (!LevelAllows(p.Op))
        return Refusal::Told();
    if (!p.Row)
        return Quietly(Format("4780 gönderilmedi: {0} satırı yok (sessiz)", p.Cells[ProductCell]));
    // Money comes before stones, so a player who lacks both hears about the money first.
    if (Lacks(p.Cost))
        return Warn(NoMoneyForCrystals, "X.43");
    return p.StoneHave >= p.StoneNeed ? SendUp(p, false) : Warn(TooFewCrystals, "X.43");
}

Refusal ZelkZtlCrystal::ZhuLing(bool force)
{
    const ZelkCrystalPreview p = PreviewZhuLing();
    if (force)
        return SendUp(p, true);
    if (!Link.InWorld)
        return Refusal::Told();
    if (!SwitchOn("JingShiZhuLingSwitch"_key))
        return Warn(InfusionsOff, "X.42");
    if (!ProductItem())
        return Quietly("4789 gönderilmedi: (60,4) boş (sessiz)");
    // A missing row ends this without a text, whereas a wrong level has already been reported by
    // LevelAllows.
    if (!LevelAllows(p.Op) || !p.ZlRow)
        return Refusal::Told();
    if (Lacks(p.Cost))
        return Warn(NoMoneyForCrystals, "X.44");
    if (p.StoneHave >= p.StoneNeed)
        return SendUp(p, false);
    return Tell(UI::ZelkNotice::Kind::Warning, "kristal", TooFewToInfuse, "X.44", {Items::ZelkItemDb::Name(p.StoneId)});
}

Refusal ZelkZtlCrystal::SendUp(const ZelkCrystalPreview& preview, bool forced)
{
    if (!Link.InWorld)
        return Outside();
    const bool infuse = preview.Op == Op::ZhuLing;
    const uint16_t cmd = infuse ? FMI_CTOS_ER_JINGSHIZHUL : FMI_CTOS_ER_COMPOSE_UPLEVEL;
    // The request itself names no item, so the kind and Erid are kept here for the comparison in
    // Finish. They have to be taken now, since cell 4 may hold something else once the answer
    // arrives.
    _pending.push_back({preview.Op, preview.Cells[ProductCell], ProductItem() ? ProductItem()->Erid : 0, Link.Now()});
    Link.Raw(cmd, None, None, None, {}, infuse ? "kristal ruh dökümü 4789" : "kristal yükseltme 4780");
    Ev(Format("{0} {1}: {2}{3}", cmd, Base::EnumName(preview.Op), preview.ToString(), forced ? " (zorla)" : ""));
    return {};
}

// ---- answers

void ZelkZtlCrystal::OnEvent(const Net::NetEvent& e)
{
    if (const auto* composed = Is(e, FMI_STOC_SMELT_STONE_COMPOSE_RESULT)) {
        Finish(Op::Compose, composed->Para1);
    } else if (const auto* raised = Is(e, FMI_STOC_JINGSHI_UPLEVE_RESULT)) {
        // Upgrades and infusions share one answer that doesn't say which was meant, so the oldest
        // pending request that isn't a composing decides. If an upgrade and then an infusion are
        // pending, the first answer counts for the upgrade and the second for the infusion. With
        // none pending it is taken as an upgrade.
        const auto asked = std::ranges::find_if(_pending, [](const Request& request) { return request.Op != Op::Compose; });
        Finish(asked == _pending.end() ? Op::UpLevel : asked->Op, raised->Para1);
    } else if (const auto* got = Is(e, FMI_STOC_ITEM_ROLLMSG)) {
        // The size is checked first because the load reads four bytes.
        if (got->Para1 == Crystals::GotKind && got->Para2 == Crystals::GotSubKind && got->Data.size() >= sizeof(int32_t))
            Got.push_back(Base::Load<int32_t>(got->Data));
    }
}

void ZelkZtlCrystal::Finish(Op op, uint16_t code)
{
    // Cell 4 is read as it is when the answer is handled, so this is the state afterwards; the
    // state before comes from the request.
    ZelkCrystalResult r{.Op = op, .Code = code, .Product = ProductItem(), .ProductAfter = KindOf(ProductItem())};
    r.EridAfter = r.Product ? r.Product->Erid : 0;
    // Requests are added at the end, so the first match is the oldest. Without a match the earlier
    // kind stays -1 and the earlier Erid 0.
    if (const auto asked = std::ranges::find(_pending, op, &Request::Op); asked != _pending.end()) {
        r.ProductBefore = asked->Product;
        r.EridBefore = asked->Erid;
        _pending.erase(asked);
    }
    // If Got had 7 entries when composing was asked for and has 8 now, the last one belongs to
    // this result. That works only if the receipt is handled before the answer.
    if (op == Op::Compose && Got.size() > _gotBefore)
        r.GotExcelId = Got.back();
    LastResult = r;
    Systems::Remember(History, r);
    Ev("sonuç " + r.ToString(), !r.Success());
    // Raised after LastResult and History are set and the request is gone, so listeners see the
    // finished state.
    Done.Raise(r);
    if (op != Op::Compose)
        Warn(TextId(op, code), "I.KRISTAL.YUKSELTME");
}

void ZelkZtlCrystal::Tick(double now)
{
    std::erase_if(_pending, [now](const Request& request) { return now - request.At > CrystalGiveUpAfter; });
}

void ZelkZtlCrystal::OnLeftWorld()
{
    _pending.clear();
    LastResult.reset();
    History.clear();
    Got.clear();
    // Must go back to 0 together with Got, or the new, shorter list would be measured against the
    // length of the old one.
    _gotBefore = 0;
}

}
