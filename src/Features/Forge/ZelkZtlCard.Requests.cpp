/*
 * Lays equipment and cards in the server's card panel, checks and sends the four card operations,
 * and ties the server's answers to them. A request passes its Allowed check and reaches Send,
 * which notes it in _pending and clears _spent before the message goes out. Money messages then
 * add up in _spent until the result takes the sum, finds the oldest fitting request and raises
 * Done. The checks test their own conditions and don't read the Block of a preview, so a changed
 * rule has to be changed in the previews too.
 */
#include "Features/Forge/ZelkZtlCard.h"
#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;
using namespace Protocol::Game::FmiCmd;
namespace Wire = Protocol::Game::EquipCardMessages;

namespace {

// Used by Tick: a request sent at 100 still waits at 110 and is dropped after that, so a later
// answer no longer finds it.
constexpr float GiveUpAfter = 10;    // seconds

enum : uint32_t {
    PutEquipmentFirst = 15773,
    AllHolesOpen = 22173,
    HolesInOrder = 92216,
    TooFewDrills = 4480,
    NoMoney = 22175,
    NoEquipmentToEngrave = 66480,
    ImprintedTakesNone = 22182,
    NoHole = 22183,
    EquipmentTooLow = 81252,
    TooFewHoles = 22184,
    NoFreeHole = 66482,
    WrongType = 22186,
    ImprintedKeepsIt = 22191,
    TooFewHammers = 4481,
    EquipmentTooLowForNext = 81253,
    NoPlace = 21273,
    NoStoneToTake = 66493,
};

bool OutOfRange(int32_t pos) { return pos < 0 || pos > ZelkZtlCard::MaxStones; }

// A war flag has an equipment type too, so it is ruled out separately. IsEquipment is false for a
// null item and therefore has to stand before the read of ExcelId.
bool TakesCards(const ItemPtr& item)
{
    return ZelkZtl::IsEquipment(item) && ZelkZtlParams::EquipType(item->ExcelId) != ZelkZtlParams::WarFlagType;
}

// The caller chooses what an empty hole yields: Send passes -1 for no card, while OnResult passes
// 0 and keeps -1 for a hole it doesn't know.
int32_t CardIdAt(const ItemPtr& equip, int32_t hole, int32_t otherwise)
{
    const ItemChildInfo* const card = ZelkZtlCard::CardAt(equip, hole);
    return card ? int32_t(card->ExcelId) : otherwise;
}

}

// ---- the page

Refusal ZelkZtlCard::Open()
{
    if (!Link.InWorld)
        return Outside();
    Items.RequestPanel(Panel);
    return {};
}

// Cell 0 is the place of the equipment; the cards lie in the cells from 1 on, numbered like the
// holes.
Refusal ZelkZtlCard::PutMain(const ItemPtr& item)
{
    return TakesCards(item) ? Lay(item, Panel, 0) : Quietly("koyma: ekipman değil / savaş mührü (sessiz)");
}

Refusal ZelkZtlCard::PutCard(const ItemPtr& item, int32_t pos)
{
    return item && ZelkCardRules::IsCard(item->ExcelId) && pos >= 1 && pos <= MaxStones
               ? Lay(item, Panel, pos)
               : Quietly("koyma: kart değil / konum dışı (sessiz)");
}

// Returns the cell used, 0 for equipment or the hole for a card, and -1 if nothing was laid. A
// refusal from Lay tests true, hence -1 in the first branch.
int32_t ZelkZtlCard::AutoPut(const ItemPtr& item)
{
    if (!item || !Link.InWorld)
        return -1;
    const ItemPtr main = Main();
    if (!main && TakesCards(item))
        return Lay(item, Panel, 0) ? -1 : 0;
    // Takes the first open hole that has no card set and none waiting in its cell. With 3 holes,
    // hole 1 filled and a card lying in cell 2, the new card goes to 3.
    if (ZelkCardRules::IsCard(item->ExcelId))
        for (int32_t hole = 1; hole <= std::min(HolesOf(main), MaxStones); hole++)
            if (!HoleFilled(main, hole) && !PendingCard(hole))
                return Lay(item, Panel, hole) ? -1 : hole;
    Warn(NoPlace, "L.40");
    return -1;
}

Refusal ZelkZtlCard::ReturnToBag()
{
    if (!Link.InWorld)
        return Refusal::Told();
    // The range starts at 0, so equipment lying there without cards is enough for the request to
    // go out.
    if (Filled(Panel, 0, MaxStones).empty())
        return Warn(NoStoneToTake, "L.90");
    Link.Raw(FMI_CTOS_ER_EQUIP_CARD, Wire::OpEmbed, Wire::SubReturn, None, {}, "ruh taşı çantaya geri");
    return {};
}

Refusal ZelkZtlCard::Close()
{
    if (!Link.InWorld)
        return Outside();
    Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseKind, Panel, None, {}, "4553 {16,65} ruh taşı kapanış");
    return {};
}

void ZelkZtlCard::CloseIfFilled()
{
    if (!Filled(Panel, 0, MaxStones).empty())
        Close().Drop();    // refused outside the world alone
}

// ---- what is checked before a request

bool ZelkZtlCard::StilettoAllowed(int32_t pos)
{
    const ZelkCardPreview p = PreviewStiletto(pos);
    if (!p.Main) {
        return Tell(UI::ZelkNotice::Kind::Modal, "efsun", PutEquipmentFirst, "L.54");
    }
    if (OutOfRange(pos))
        return false;
    if (p.Holes >= Params().StilettoMax)
        return Warn(AllHolesOpen, "L.54");
    // Holes open in order: with 1 hole open, pos 3 fails because 1 < 2, while pos 2 gets through.
    if (p.Holes < pos - 1)
        return Warn(HolesInOrder, "L.54");
    if (p.ToolHave < p.ToolNeed)
        return Warn(TooFewDrills, "L.54");
    return !Lacks(p.Cost) || Warn(NoMoney, "L.54");
}

bool ZelkZtlCard::EmbedAllowed(int32_t pos)
{
    if (OutOfRange(pos))
        return false;
    const ZelkCardPreview p = PreviewEmbed(pos);
    if (!p.Main)
        return Warn(NoEquipmentToEngrave, "L.62");
    // The missing card is reported but doesn't end the check yet: imprinted equipment still gets
    // its own warning, and only then does the check fail.
    if (!p.Card)
        Warn(NoCardText, "L.62");
    if (ZelkZtl::Imprinted(p.Main))
        return Warn(ImprintedTakesNone, "L.63");
    if (!p.Card)
        return false;
    if (p.Holes == 0)
        return Warn(NoHole, "L.64");
    if (ZelkZtl::NeedLevelOf(p.Main) < (p.Row ? p.Row->EquipLevel : 0))
        return Warn(EquipmentTooLow, "L.65");
    // Has to come before the money check: without a row the preview's cost is 0, which would pass
    // as affordable.
    if (!Params().TableLoaded)    // the question has named no price
        return WithoutPrice("4729 {1} gönderilmedi: yükseltme tablosu yok");
    if (Lacks(p.Cost))
        return Warn(NoMoney, "L.66");
    // The star gives the lowest hole to try, and the search runs up from there. Rank 2 with 3
    // holes and hole 2 filled ends at 3 and passes; with hole 3 filled too it ends at 4 and is
    // refused. HoleFilled is false beyond HoleSlots, so the loop ends. The hole found serves this
    // test alone; the request carries pos.
    int32_t hole = ZelkCardRules::Rank(p.Card->Star);
    if (hole > p.Holes)
        return Warn(TooFewHoles, "L.67");
    while (HoleFilled(p.Main, hole))
        hole++;
    if (hole > p.Holes)
        return Warn(NoFreeHole, "L.68");
    return ZelkCardRules::CanEmbedByType(ZelkZtlParams::EquipType(p.Main->ExcelId), ZelkCardRules::Type(p.Card->ExcelId))
           || Warn(WrongType, "L.69");
}

bool ZelkZtlCard::ClearAllowed(int32_t hole)
{
    const ZelkCardPreview p = PreviewClear(hole);
    if (ZelkZtl::Imprinted(p.Main))
        return Warn(ImprintedKeepsIt, "L.72");
    if (!p.Main || OutOfRange(hole))
        return false;
    if (p.Holes == 0)
        return Quietly("4729 {3} gönderilmedi: delik yok (sessiz)");
    // Stands before the look at the hole, so a full bag is reported even when the hole is empty.
    if (BagFull())
        return Warn(Items::ZelkWorkPanel::BagFullText, "L.72");
    if (!CardAt(p.Main, hole))
        return Quietly(
            Format("4729 {{3}} gönderilmedi: delik {0}'de taş yok (sessiz; orijinalde düğme yalnız dolu delikte)", hole));
    if (p.ToolHave < p.ToolNeed)
        return Warn(TooFewHammers, "L.72");
    return !Lacks(p.Cost) || Warn(NoMoney, "L.72");
}

bool ZelkZtlCard::UpLevelAllowed(int32_t hole)
{
    const ItemPtr main = Main();
    if (OutOfRange(hole) || !main)
        return false;
    if (!CardAt(main, hole))
        return Quietly(Format("4729 {{4}} gönderilmedi: delik {0}'de taş yok (sessiz)", hole));
    if (!Params().TableLoaded)
        return WithoutPrice("4729 {4} gönderilmedi: yükseltme tablosu yok");
    const ZelkLingShiRow* const row = RowAt(main, hole);
    // Without a row there is no price and no next card to test, so the request passes and the
    // server decides.
    if (!row)
        return true;
    if (row->Succeed <= 0)
        return Warn(NoNextCardText, "L.80");
    if (row->Level < 0 || row->Level >= TopLevel)
        return false;
    if (Lacks(Base::ToInt(row->Money) * Gold))
        return Warn(NoMoney, "L.86");
    // The limit is that of the next card, not of the present one: equipment of level 60 is refused
    // if the next card needs 70. A next card without a row isn't tested.
    const ZelkLingShiRow* const next = Params().Row(row->Succeed);
    return !next || ZelkZtl::NeedLevelOf(main) >= next->EquipLevel || Warn(EquipmentTooLowForNext, "L.86");
}

// ---- requests

Refusal ZelkZtlCard::Stiletto(int32_t pos, bool force)
{
    // Force skips the check with its warnings, but not the need to be in the world. The preview is
    // built anew for Send, after the check.
    return Link.InWorld && (force || StilettoAllowed(pos)) ? Send(PreviewStiletto(pos), force) : Refusal::Told();
}

// Aims at the hole after the open ones: 2 holes give pos 3.
Refusal ZelkZtlCard::StilettoNext(bool force) { return Stiletto(std::min(HolesOf(Main()), HoleSlots) + 1, force); }

Refusal ZelkZtlCard::Embed(int32_t pos, bool force)
{
    return Link.InWorld && (force || EmbedAllowed(pos)) ? Send(PreviewEmbed(pos), force) : Refusal::Told();
}

Refusal ZelkZtlCard::Clear(int32_t hole, bool force)
{
    return Link.InWorld && (force || ClearAllowed(hole)) ? Send(PreviewClear(hole), force) : Refusal::Told();
}

Refusal ZelkZtlCard::UpLevel(int32_t hole, bool bless, bool force)
{
    // The blessing travels as a payload of one byte, 0 or 1; the other operations pass none.
    return Link.InWorld && (force || UpLevelAllowed(hole)) ? Send(PreviewUpLevel(hole, bless), force, {char(bless)})
                                                           : Refusal::Told();
}

Refusal ZelkZtlCard::Send(const ZelkCardPreview& p, bool forced, std::string payload)
{
    // For Embed this is the card lying in the panel, as it isn't in a hole yet; for the others it
    // is the card already set. -1 means none.
    const int32_t card = p.Op != ZelkCardOp::Embed ? CardIdAt(p.Main, p.Pos, -1) : p.Card ? p.Card->ExcelId : -1;
    // Noted before sending, with the holes as they are now, so that the answer can show before and
    // after. Clearing _spent keeps the money of an earlier request out of this one's cost.
    _pending.push_back({p.Op, p.Pos, p.Holes, card, Link.Now()});
    _spent = {};
    Link.Raw(FMI_CTOS_ER_EQUIP_CARD, uint16_t(p.Op), Wire::SubDo, uint16_t(p.Pos), std::move(payload),
             Format("ruh taşı {0} {1}", Base::EnumName(p.Op), p.Pos));
    Ev(Format("4729 {{{0}, 1, {1}}}: {2}{3}", p.Op, p.Pos, p.ToString(), forced ? " (zorla)" : ""));
    return {};
}

// ---- answers

uint32_t ZelkZtlCard::TextId(ZelkCardOp op, int32_t code)
{
    constexpr uint32_t closed = 42900;
    constexpr uint32_t texts[][7] = {// by operation and code
                                     {92211, closed},
                                     {22180, closed},
                                     {},
                                     {92212, closed},
                                     {0, closed, 92214, 92215, 90847, 86234, 90845}};
    // A negative operation or code becomes a huge size_t and fails the range test. That gives 0,
    // as do the entries the table leaves out: operation 4 with code 2 gives 92214, with code 7 it
    // gives 0.
    return size_t(op) < std::size(texts) && size_t(code) < std::size(texts[0]) ? texts[size_t(op)][code] : 0;
}

std::string ZelkZtlCard::CodeText(ZelkCardOp op, int32_t code) { return UI::ZelkNoticeOut::T(TextId(op, code)); }

// Fills every output even when the message is a different one: 0, 0, -1 and no blessing. The
// blessing is read only if the data holds at least four bytes.
bool ZelkZtlCard::TryReadResult(const Protocol::Game::SPackMessage& m, ZelkCardOp& op, uint16_t& code, int32_t& p3,
                                std::optional<int32_t>& blessing)
{
    const bool is = m.Cmd == FMI_STOC_EQUIP_CARD_RESULT;
    op = ZelkCardOp(is ? m.Para1 : 0);
    code = is ? m.Para2 : 0;
    p3 = is && m.Para3 != None ? m.Para3 : -1;
    blessing = is && m.Data.size() >= sizeof(int32_t) ? std::optional(Base::Load<int32_t>(m.Data)) : std::nullopt;
    return is;
}

void ZelkZtlCard::OnEvent(const Net::NetEvent& e)
{
    if (const auto* money = Is(e, FMI_STOC_SETMONEY)) {
        uint32_t kind;
        int64_t spent;
        // Money counts only while a request waits. Amounts add up and the last kind stays: 300 and
        // then 200 give 500. It has to arrive before the result, which takes the sum.
        if (!_pending.empty() && ZelkZtl::TryReadMoney(*money, kind, spent) && (kind == MoneyEmbed || kind == MoneyStiletto))
            _spent = {_spent.first + spent, kind};
    } else if (const auto* result = Is(e, FMI_STOC_EQUIP_CARD_RESULT)) {
        OnResult(*result);
    }
}

void ZelkZtlCard::OnResult(const Protocol::Game::SPackMessage& m)
{
    ZelkCardResult r{.Main = Main(), .HolesAfter = HolesOf(Main())};
    TryReadResult(m, r.Op, r.Code, r.Hole, r.Blessing);
    if (r.Blessing)
        BlessingLeft = r.Blessing;
    std::tie(r.Cost, r.CostType) = std::exchange(_spent, {});

    // A server that has switched upgrades off says so as if a card were being set.
    const bool orUpgrade = r.Op == ZelkCardOp::Embed && r.Code == Wire::Closed;
    // Requests lie in the order of sending, so this finds the oldest fitting one. Without a match
    // the result has no state from before to show.
    const auto asked = std::ranges::find_if(
        _pending, [&](const Request& request) { return request.Op == r.Op || (orUpgrade && request.Op == ZelkCardOp::UpLevel); });
    int32_t hole = 0;
    if (asked != _pending.end()) {
        r.HolesBefore = asked->Holes;
        r.CardBefore = asked->Card;
        hole = asked->Pos;
        _pending.erase(asked);
    }
    // For an upgrade the hole named by the server wins over the one asked for. If neither is
    // known, hole stays 0 and CardAfter becomes -1.
    if (r.Op == ZelkCardOp::UpLevel && r.Hole >= 1)
        hole = r.Hole;
    r.CardAfter = hole > 0 ? CardIdAt(r.Main, hole, 0) : -1;

    // Stored before Done is raised, so that listeners already find the result in LastResult and
    // History.
    LastResult = r;
    Systems::Remember(History, r);
    Ev("13906 → " + r.ToString(), !r.Success());
    Done.Raise(r);
    Warn(TextId(r.Op, r.Code), Format("13906/{0}", r.Op));
}

void ZelkZtlCard::Tick(double now)
{
    std::erase_if(_pending, [now](const Request& request) { return now - request.At > GiveUpAfter; });
}

void ZelkZtlCard::OnLeftWorld()
{
    _pending.clear();
    LastResult.reset();
    // Without this number PreviewUpLevel falls back to the one in the parameters until a new
    // answer brings it.
    BlessingLeft.reset();
    History.clear();
}

}
