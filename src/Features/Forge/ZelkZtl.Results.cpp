/*
 * Turns the server's answers into finished results of refining and compounding. The code, the
 * changed panel and the payment arrive as separate events, so OnReturn queues a result in
 * _pending, OnPanel and OnMoney complete the oldest one that still waits for them, and TryFinish
 * hands out whole results from the front. Results therefore leave in the order of their answers.
 * Decomposing does not use the queue; its code is reported at once.
 */
#include "Features/Forge/ZelkZtl.h"
#include "Base/Bytes.h"
#include "Features/Items/ZelkResultTexts.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Ztl {

using Base::Format;
using UI::ZelkNotice::Kind;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using namespace Protocol::Game::EquipStoveMessages;

namespace {

constexpr float WaitForTheRest = 2.5f;    // seconds, for the item and the money after an answer

// One row holds the text ids of the same code for the three operations, with 0 where an operation
// has none.
struct CodeTexts {
    uint32_t Update = 0, Compound = 0, Decompose = 0;
};

// The rows stand for the codes 3 to 16: code 5 gives index 2 and so {1402, 1344, 1375}. A code
// outside that range gets a row of zeros. The lower bound is tested first, so a negative index
// never reaches the cast to size_t.
CodeTexts TextsOf(int32_t code)
{
    constexpr int32_t firstCode = 3;
    constexpr CodeTexts texts[] = {
        {1383, 0, 1373},    {1401, 1343, 0},    {1402, 1344, 1375}, {1403, 1345, 1376}, {6833, 1346, 1377},
        {1405, 1347, 1365}, {1406, 1348, 1374}, {1392, 1349, 1378}, {1393, 0, 0},       {1394, 1351, 1381},
        {3483, 1352, 0},    {0, 1354, 0},       {0, 1353, 0},       {0, 53299, 0},
    };
    return code >= firstCode && size_t(code - firstCode) < std::size(texts) ? texts[code - firstCode] : CodeTexts();
}

// Reads the item as it is at this moment, so it has to run again once the panel has brought the
// new state. Refining fills only the level; compounding fills the colour, rounds and flags.
void FillAfter(ZelkZtlResult& result)
{
    if (result.Op == ZelkZtlOp::Refine) {
        result.LevelAfter = ZelkZtl::RefineLevelOf(result.Item);
        return;
    }
    result.ColorAfter = ZelkZtl::ColorOf(result.Item);
    result.RoundsAfter = ZelkZtl::RoundsOf(result.Item);
    result.FlagsAfter = result.Item && result.Item->Raw ? result.Item->Raw->SubEffectFlag : 0;
}

}

// Tells whether a change of the item and a payment are still to be expected after the answer.
// Besides success this holds for one code of each operation, Fail for refining and NotIdle for
// compounding; TryFinish closes a result with any other code without waiting.
bool ZelkZtlResult::Consumed() const
{
    return Success() || Code == (Op == ZelkZtlOp::Refine ? uint16_t(UpdateCode::Fail) : uint16_t(CompoundCode::NotIdle));
}

std::string ZelkZtlResult::CodeText() const
{
    return Op == ZelkZtlOp::Refine ? ZelkZtl::UpdateCodeText(Code) : ZelkZtl::CompoundCodeText(Code);
}

std::string ZelkZtlResult::ToString() const
{
    if (Op == ZelkZtlOp::Refine)
        return Format("arıtma {{{0}}} {1}: arıtma {2}→{3}, ücret {4}", Code, CodeText(), LevelBefore, LevelAfter, Cost);
    return Format("dönüşüm {{{0}}} {1}: renk {2}→{3}, tur {4}, bayrak 0x{5:X}, ücret {6}", Code, CodeText(), ColorBefore,
                  ColorAfter, RoundsAfter, FlagsAfter, Cost);
}

uint32_t ZelkZtl::UpdateTextId(int32_t code) { return TextsOf(code).Update; }
uint32_t ZelkZtl::CompoundTextId(int32_t code) { return TextsOf(code).Compound; }
uint32_t ZelkZtl::DecomposeTextId(int32_t code) { return TextsOf(code).Decompose; }
std::string ZelkZtl::UpdateCodeText(int32_t code) { return UI::ZelkNoticeOut::T(UpdateTextId(code)); }
std::string ZelkZtl::CompoundCodeText(int32_t code) { return UI::ZelkNoticeOut::T(CompoundTextId(code)); }
std::string ZelkZtl::DecomposeCodeText(int32_t code) { return UI::ZelkNoticeOut::T(DecomposeTextId(code)); }

// The code is set even when the result is false; false only says that the data is shorter than
// four bytes.
bool ZelkZtl::TryReadReturn(const SPackMessage& m, uint16_t& code)
{
    code = m.Para1;
    return m.Data.size() >= sizeof(uint32_t);
}

// Accepts only a money message with Para1 0 and at least 20 bytes. The two changes are negative
// when the player pays, so the sum is turned round: -300 bound and -200 free give 500 spent.
// Widening to 64 bits before adding keeps two large changes from overflowing.
bool ZelkZtl::TryReadMoney(const SPackMessage& m, uint32_t& type, int64_t& spent)
{
    constexpr size_t boundDeltaAt = 8, freeDeltaAt = 16, size = 20;
    type = 0;
    spent = 0;
    if (m.Cmd != FMI_STOC_SETMONEY || m.Para1 != 0 || m.Data.size() < size)
        return false;
    type = Base::Load<uint32_t>(m.Data);
    spent = -(int64_t(Base::Load<int32_t>(m.Data, boundDeltaAt)) + Base::Load<int32_t>(m.Data, freeDeltaAt));
    return true;
}

void ZelkZtl::OnEvent(const Net::NetEvent& e)
{
    if (const auto* money = Is(e, FMI_STOC_SETMONEY)) {
        OnMoney(*money);
    } else if (const auto* refined = Is(e, FMI_STOC_ITEMUPDATE_RETURN)) {
        OnReturn(ZelkZtlOp::Refine, *refined);
    } else if (const auto* compounded = Is(e, FMI_STOC_COMPOUND_RETURN)) {
        OnReturn(ZelkZtlOp::Compound, *compounded);
    } else if (const auto* decomposed = Is(e, FMI_STOC_DECOMPOSE_RETURN)) {
        OnDecomposed(decomposed->Para1);
    } else if (const auto* flag = Is(e, FMI_STOC_FlagLevelUp_RETURN)) {
        Ev(Format("13405 {{{0}, {1}}} {2}", flag->Para1, flag->Para2, Items::ZelkFlagLevelUp::ResultText(flag->Para1)));
        Tell(Kind::Warning, "ztl", Items::ZelkFlagLevelUp::ResultTextId(flag->Para1), "I.SAVAS_YAZITI.SONUC");
    } else if (const auto* renewed = Is(e, FMI_STOC_ResetADE_RETURN)) {
        using Items::ZelkResetAde;
        Ev(Format("13406 {{{0}}} {1}", renewed->Para1, ZelkResetAde::ResultText(renewed->Para1)),
           renewed->Para1 != ZelkResetAde::Success);
        Tell(Kind::Warning, "ztl", ZelkResetAde::ResultTextId(renewed->Para1), "I.OZELLIK_YENILEME.SONUC");
    } else if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL)) {
        if (const auto page = PageOfPanel(open->Para1)) {
            Ev(Format("13523 {{{0}}} → ZTL sekmesi {1}", open->Para1, *page));
            WindowRequested.Raise(*page);
        }
    } else if (const auto* flags = Is(e, FMI_STOC_PLAYER_SPECIAL_FLAG)) {
        // A message that yields no flags for the player leaves the earlier ones in place and
        // raises nothing.
        if (const auto own = ReadSpecialFlag(*flags, false)) {
            SpecialFlags = own;
            FlagsChanged.Raise();
        }
    }
}

void ZelkZtl::OnReturn(ZelkZtlOp op, const SPackMessage& m)
{
    const bool refine = op == ZelkZtlOp::Refine;
    ZelkZtlResult result{.Op = op, .Item = MainOf(op), .At = Link.Now()};
    // Data that is too short is only logged; the code from Para1 is still worked through like any
    // other.
    if (!TryReadReturn(m, result.Code))
        Ev(Format("{0}: veri {1} B (4 bekleniyor)", m.Cmd, m.Data.size()), true);
    Returns++;
    FillAfter(result);
    // The state before this answer is what the newest waiting result of the same operation ended
    // with. If none waits, before refers to result itself and the item's present state serves.
    // With an item at level 5, LevelBefore becomes 5, and LevelAfter moves to 6 once OnPanel reads
    // the refined item.
    const auto newest = std::ranges::find(_pending.rbegin(), _pending.rend(), op, &ZelkZtlResult::Op);
    const ZelkZtlResult& before = newest == _pending.rend() ? result : *newest;
    result.LevelBefore = before.LevelAfter;
    result.ColorBefore = before.ColorAfter;
    _pending.push_back(result);

    Ev(Format("{0} {{{1}}} {2}", m.Cmd, result.Code, result.CodeText()));
    Returned.Raise(op, result.Code);
    refine ? Warn(UpdateTextId(result.Code), "I.GELISTIRME.SONUC") : Warn(CompoundTextId(result.Code), "I.MUHUR.SONUC");
    TryFinish(false);
}

void ZelkZtl::OnMoney(const SPackMessage& m)
{
    uint32_t type;
    int64_t spent;
    if (!TryReadMoney(m, type, spent) || (type != MoneyItemUpdate && type != MoneyCompound))
        return;
    const ZelkZtlOp op = type == MoneyItemUpdate ? ZelkZtlOp::Refine : ZelkZtlOp::Compound;
    // The queue is searched from the front, so the first payment goes to the oldest answer that
    // still lacks one. A payment that finds no such answer is dropped.
    const auto paid =
        std::ranges::find_if(_pending, [op](const auto& r) { return r.Op == op && r.Consumed() && !r.MoneyArrived; });
    if (paid == _pending.end())
        return;
    paid->MoneyArrived = true;
    paid->Cost = spent;
    TryFinish(false);
}

void ZelkZtl::OnPanel(int32_t panel)
{
    if (panel != PanelUpdate && panel != PanelCompound)
        return;
    const ZelkZtlOp op = panel == PanelUpdate ? ZelkZtlOp::Refine : ZelkZtlOp::Compound;
    const auto changed = std::ranges::find_if(_pending, [op](const auto& r) { return r.Op == op && !r.PanelArrived; });
    if (changed != _pending.end()) {
        changed->PanelArrived = true;
        // When the main place is empty the item known from the answer is kept, so the result can
        // still name its final state.
        if (MainOf(op))
            changed->Item = MainOf(op);
        FillAfter(*changed);
        TryFinish(false);
    }
    // Raised for both panels even if no result was waiting, and only after TryFinish, so listeners
    // find LastResult up to date.
    PanelsChanged.Raise(panel);
}

void ZelkZtl::OnDecomposed(uint16_t code)
{
    LastDecomposeCode = code;
    Ev(Format("13383 {{{0}}} {1}", code, DecomposeCodeText(code)), code != DecomposeCode::Success);
    Decomposed.Raise(code);
    Warn(DecomposeTextId(code), "I.AYRISTIRMA.SONUC");
}

// Closes results from the front and stops at the first one that is not whole, even if later ones
// are. With timeout an incomplete result is closed too, once more than 2.5 seconds have passed:
// answered at 10.0, it still waits at 12.5 and goes at 12.6.
void ZelkZtl::TryFinish(bool timeout)
{
    while (!_pending.empty()) {
        // A copy, because pop_front destroys the queued result while the history and the event
        // below still need it.
        const ZelkZtlResult result = _pending.front();
        const bool whole = !result.Consumed() || (result.PanelArrived && result.MoneyArrived);
        if (!whole && !(timeout && Link.Now() - result.At > WaitForTheRest))
            return;
        _pending.pop_front();
        LastResult = result;
        Systems::Remember(History, result);
        const bool usual = result.Success() || result.Code == UpdateCode::Fail || result.Code == CompoundCode::NotIdle;
        Ev(Format("sonuç {0}{1}", result.ToString(), whole ? "" : " (13324/13012 eksik)"), !usual);
        (result.Op == ZelkZtlOp::Refine ? Refined : Compounded).Raise(result);
    }
}

// Results still waiting are dropped without an event. Resetting SpecialFlags makes WindowFlag
// unknown again until the server sends new flags.
void ZelkZtl::OnLeftWorld()
{
    _pending.clear();
    History.clear();
    LastResult.reset();
    SpecialFlags.reset();
}

}
