/*
 * Runs the panel where three spirit stones and an optional additive are composed into a new stone.
 * Put checks an item against the recipes before it goes into a cell, and PreviewOf turns the cells
 * into a recipe, a chance and a cost, or a reason to block. Compose sends the request and keeps
 * the cells it was made from. A message about the item received may add to that request, and
 * Finish joins it with the server's code into a result. The recipes come from ZelkCrystalParams.
 */
#include "Features/Forge/ZelkGemCompose.h"

#include "Base/Bytes.h"
#include "Base/Refusal.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::GemCompose {

using Base::Format;
using Base::Refusal;
using namespace Protocol::Game;
namespace Texts = Game::ZelkTexts;

namespace {

// Table rates count 10,000 for a percent, so a million is certainty and 450,000 a chance of 0.45.
constexpr float FullRate = 1'000'000;
constexpr int32_t RaisesTheRate = 0;    // a type of additives

std::string Joined(const CellIds& cells)
{
    return Format("{0},{1},{2},{3},{4}", cells[0], cells[1], cells[2], cells[3], cells[4]);
}

}

std::string ZelkGemPreview::ToString() const
{
    return Format("hücre [{0}]{1}, şans {2:0.##} '{3}' → {4} '{5}'{6}", Joined(Cells), Row ? ", " + Row->ToString() : "", Chance,
                  RateText, Product, ProductName, Block ? " [" + *Block + "]" : "");
}

bool ZelkGemResult::Success() const { return Code == GemComposeMessages::Ok; }
std::string ZelkGemResult::CodeText() const { return ZelkGemCompose::CodeText(Code); }

std::string ZelkGemResult::ToString() const
{
    return Format("ruh taşı birleştirme {{{0}}} {1}: hücreler [{2}] → (83,4) {3}{4}", Code, CodeText(), Joined(CellsBefore),
                  Product, GotExcelId > 0 ? Format(", 13372 {0}", GotExcelId) : "");
}

ZelkGemCompose::ZelkGemCompose(Systems::ZelkLink& link)
    : ZelkPanelService(link, "mucevher", "ruh taşı birleştirme", Panel, CloseKind), Npc(link, "ruh taşı birleştirme")
{}

const Ztl::ZelkCrystalParams& ZelkGemCompose::Params() { return Ztl::ZelkZtlCrystal::Params(); }

// 0 means the code has no text; Finish then shows no notice.
uint32_t ZelkGemCompose::CodeTextId(uint16_t code)
{
    return code == GemComposeMessages::Closed ? 91963 : code == GemComposeMessages::NotFound ? 91964 : 0;
}

std::string ZelkGemCompose::CodeText(uint16_t code) { return CodeTextId(code) ? Texts::Get(CodeTextId(code)) : ""; }

std::string ZelkGemCompose::RateText(float chance)
{
    // The limits must stay in falling order, because the first one reached wins: 0.45 gets the
    // word for 0.4. Below 0.2 the last text is used.
    constexpr std::pair<float, const char*> words[] = {{1.0f, "MISC_CHENGXU_XIESI_791_2443"},
                                                       {0.8f, "MISC_CHENGXU_XIESI_861_2513"},
                                                       {0.4f, "MISC_CHENGXU_XIESI_944_2596"},
                                                       {0.2f, "MISC_CHENGXU_XIESI_860_2512"}};
    for (const auto& [least, key] : words)
        if (chance >= least)
            return Texts::ByKey(key);
    return Texts::ByKey("MISC_CHENGXU_XIESI_853_2505");
}

CellIds ZelkGemCompose::Ids() const
{
    // Empty cells become -1, the value that recipe searches read as empty. The product cell is
    // included.
    CellIds ids;
    for (int32_t x = 0; x < Cells; x++)
        ids[size_t(x)] = Cell(x) ? Cell(x)->ExcelId : -1;
    return ids;
}

ZelkGemPreview ZelkGemCompose::PreviewOf(const CellIds& cells, const Ztl::ZelkCrystalParams& params)
{
    const auto [first, second, third, additive, _] = cells;
    ZelkGemPreview preview{.Cells = cells};
    // All three stones are required here because FindCompose lets an empty cell fit any material,
    // so a half-filled panel would already match a recipe.
    if (first != -1 && second != -1 && third != -1)
        preview.Row = params.FindCompose(first, second, third, additive);
    // No row is also found when the recipe must consume an additive and none is laid, so that case
    // gets the same text.
    if (!preview.Row) {
        preview.Block = Texts::Get(TextCannotCompose);
        return preview;
    }
    const Ztl::ZelkSmeltRow& row = *preview.Row;
    preview.Chance = float(row.Rate) / FullRate;
    // The bonus counts only for a listed additive in a group that raises the rate. A rate of
    // 450,000 with 50,000 more gives 0.5. Unlike ComposeRate, this keeps fractions of a percent
    // and doesn't cap the sum.
    if (const int32_t bonus = params.AppendValue(row.StoneGroup, additive);
        bonus != -1 && params.AppendType(row.StoneGroup) == RaisesTheRate)
        preview.Chance += float(bonus) / FullRate;
    preview.RateText = RateText(preview.Chance);
    preview.Product = row.Product;
    preview.ProductName = Items::ZelkItemDb::Name(row.Product);
    preview.Cost = row.Cost();
    return preview;
}

Refusal ZelkGemCompose::OpenAtNpc()
{
    // An id of 0 means no such NPC was found.
    const uint32_t master = Npc.Nearest(NpcExcel);
    return master ? Npc.Open(master, NpcRow) : "ruh taşı ustası NPC görüş alanında değil";
}

// The item must not be null; Put checks that before calling. Cells below StoneCell take spirit
// stones, StoneCell takes the additive, and the product cell lies beyond the accepted range.
Refusal ZelkGemCompose::Accepts(const ItemPtr& item, int32_t x)
{
    if (x < 0 || x > StoneCell)
        return RefuseSaying("MISC_CHENGXU_XIESI_315_1967", "bu hücreye eşya konamaz");
    if (x < StoneCell)
        return IsSpiritStone(item->ExcelId)
                   ? Refusal()
                   : RefuseSaying("MISC_CHENGXU_XIESI_316_1968", Format("{0} ruh taşı değil", item->ExcelId));
    // With no stones laid the search below finds nothing, so this case gets its own message first.
    if (Filled(Panel, 0, StoneCell - 1).empty())
        return RefuseSaying("MISC_CHENGXU_XIESI_317_1969", "önce ruh taşı koy");
    const CellIds ids = Ids();
    // Here the loose match is wanted: empty cells fit any material, so an additive can go in
    // before all three stones are there, as long as some recipe could still use it.
    return Params().FindCompose(ids[0], ids[1], ids[2], item->ExcelId)
               ? Refusal()
               : RefuseSaying("MISC_CHENGXU_XIESI_318_1970", "bu eşya konamaz");
}

Refusal ZelkGemCompose::Put(const ItemPtr& item, int32_t x)
{
    if (!Link.InWorld)
        return Outside();
    if (!item)
        return "eşya yok";
    if (Refusal no = Accepts(item, x))
        return no;
    if (Cell(x))
        return Format("(83,{0}) dolu", x);
    // The last product is sent back only after every check has passed, so a refused item leaves it
    // in place.
    _cells.Return(ProductCell);
    return _cells.PutOne(item, x);
}

Refusal ZelkGemCompose::Compose(bool force)
{
    if (!Link.InWorld)
        return Outside();
    const ZelkGemPreview preview = Preview();
    // A blocked preview is told to the player and nothing is sent, unless force is set.
    if (preview.Block && !force) {
        Systems::Remember(RollTexts, *preview.Block);
        Roll.Raise(*preview.Block);
        return Refusal::Told(*preview.Block);
    }
    // The cells are kept as they are now, because they may have changed when the answer comes.
    _request = {preview.Cells, Link.Now()};
    Link.Raw(FmiCmd::FMI_CTOS_ER_GEM_COMPOSE, None, None, None, {}, "ruh taşı birleştirme 4773");
    Ev(Format("4773: {0}{1}", preview.ToString(), force ? " (zorla)" : ""));
    return {};
}

Refusal ZelkGemCompose::ReturnToBag()
{
    if (!Link.InWorld)
        return Outside();
    if (PanelCount() == 0)
        return RefuseSaying("DIALOG_BAOPAI_TISHI_110810_001_211_6493", "panel boş");
    AskBack("çantaya geri");
    return {};
}

void ZelkGemCompose::Finish(uint16_t code)
{
    // An answer without a request uses the current cells. The product is read from its cell at
    // this moment, while the item received comes from the request.
    const Request request = std::exchange(_request, {}).value_or(Request{Ids(), {}});
    const ZelkGemResult result{code, request.Cells, Ids()[ProductCell], request.Got};
    // Stored before the notice and Done, so that subscribers find the new result in place.
    LastResult = result;
    Systems::Remember(History, result);
    if (CodeTextId(code)) {
        Systems::Remember(RollTexts, result.CodeText());
        Tell(UI::ZelkNotice::Kind::Warning, "mucevher", CodeTextId(code), "I.MUCEVHER.SENTEZ");
    }
    Ev("13229 " + result.ToString(), !result.Success());
    Done.Raise(result);
}

void ZelkGemCompose::OnEvent(const Net::NetEvent& e)
{
    // Npc gets every event first, including those handled below.
    Npc.Feed(e);
    if (const auto* answer = Is(e, FmiCmd::FMI_STOC_GEM_COMPOSE_RESULT)) {
        Finish(answer->Para1);
    } else if (const auto* got = Is(e, FmiCmd::FMI_STOC_ITEM_ROLLMSG)) {
        // The item received is noted only while a request is waiting, so its message counts only
        // if it comes before the result, which uses up the request. Data too short for an id
        // leaves the earlier value.
        if (_request && _request->SentAt && got->Para1 == CrystalMessages::GotKind && got->Para2 == CrystalMessages::GotSubKind)
            _request->Got = Base::LoadOr<int32_t>(got->Data, 0, _request->Got);
    } else {
        ZelkPanelService::OnEvent(e);
    }
}

void ZelkGemCompose::Tick(double now)
{
    // Only the time is cleared. A late result can still name the cells it was made from, but
    // messages about received items no longer count for it.
    if (_request && _request->SentAt && now - *_request->SentAt > ForgetAfter)
        _request->SentAt.reset();
}

void ZelkGemCompose::OnLeftWorld()
{
    ZelkPanelService::OnLeftWorld();
    // Dropping the whole request keeps an answer in the next session from being tied to cells of
    // this one.
    _request.reset();
    Npc.Clear();
    LastResult.reset();
    History.clear();
}

}
