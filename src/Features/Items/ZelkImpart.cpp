/*
 * Checks and sends what a player does at the two reel services: it fills the cells of their
 * panels, works out the price and picks the question to confirm. Items go in through PutImpart or
 * PutInherit, ImpartConfirm or InheritConfirm then tests the cells again, and SendImpart or
 * SendInherit passes the order on. The server's answer comes back through OnEvent and is raised as
 * Result. The cells themselves belong to the shared item store and are reached through Pane, so no
 * copy of them is kept here.
 */
#include "Features/Items/ZelkImpart.h"

#include "Base/Numbers.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Items/ItemIds.h"

#include <cmath>

namespace Zelk::Items {

using Base::Format;
using Game::ZelkFormulaCfg;
using UI::ZelkNoticeOut::CFormat;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Kind;
using namespace Protocol::Game::FmiCmd;

ZelkImpart::ZelkImpart(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

int32_t ZelkImpart::Cfg(const Base::ConfigKey& key, int32_t d) { return ZelkFormulaCfg::Get(key, d); }

bool ZelkImpart::IsEquip(int32_t id)
{
    constexpr int32_t warSeal = 12;
    const int32_t type = GameData::Items::ItemIds::GetPriceEquipType(id);
    // Types 1 to 11 count as equipment; the war seal and what comes after it don't.
    return type >= 1 && type < warSeal;
}

int32_t ZelkImpart::ReelLevel(int32_t id)
{
    constexpr int32_t first = 423201, last = 423242, lowestLevel = 10, levels = 21;    // two runs of the same levels
    // The remainder folds the second run onto the first: 423201 and 423222 both give 10, 423221
    // and 423242 both give 30.
    return id >= first && id <= last ? lowestLevel + (id - first) % levels : -1;
}

float ZelkImpart::Discount(int32_t cardId) const
{
    constexpr int32_t cards = 20;
    // Read once and kept. If the values can't be read, an empty list is stored, so the reading
    // isn't tried again and each card leaves the price as it is.
    if (!_discounts)
        _discounts = ZelkFormulaCfg::GetFloatArray("DiscountValues"_key, cards, 1).value_or(std::vector<float>());
    // A card id below the first one turns into a huge index when made unsigned, so the single
    // comparison below refuses ids on both sides. With the default first card 651452, card 651454
    // reads entry 2.
    const size_t index = size_t(int64_t(cardId) - MinCard());
    return index < _discounts->size() ? (*_discounts)[index] : 1;
}

int32_t ZelkImpart::Cost(const ItemPtr& main, bool withCard) const
{
    if (!main)
        return -1;
    const float c1 = ZelkFormulaCfg::GetFloatIn("ERF_ITEM_Impart_Reel", "C1"_key, 2.6f);
    const float c2 = ZelkFormulaCfg::GetFloatIn("ERF_ITEM_Impart_Reel", "C2"_key, 9);
    const float c3 = ZelkFormulaCfg::GetFloatIn("ERF_ITEM_Impart_Reel", "C3"_key, 10);
    const float c4 = ZelkFormulaCfg::GetFloatIn("ERF_ITEM_Impart_Reel", "C4"_key, 1.003f);
    const auto power = [](float base, float exponent) { return float(std::pow(double(base), double(exponent))); };
    // A piece without a definition counts as level 0, which makes the whole price 0, not -1.
    const float level = main->Def() ? float(main->Def()->NeedLevel) : 0;
    const ItemPtr card = withCard ? At(ImpartPanel, CardCell) : nullptr;
    const float byLevel = level * (c3 * power(c4, level));
    const float byPlus = power(c1, float(main->Upgrade) - c2);
    // With the default factors a level 100 piece at +10 costs 100 · 10 · 1.003^100 · 2.6, about
    // 3508; a card with the factor 0.8 brings that to about 2806. Each further plus multiplies the
    // price by 2.6.
    return Base::ToInt((card ? Discount(card->ExcelId) : 1) * (byLevel * byPlus));
}

std::string ZelkImpart::CostLabel(const ItemPtr& main, bool withCard) const
{
    // Without a piece the title stands alone, so the -1 from Cost isn't shown as a price.
    return T(ImpartCostTitle) + (main ? CFormat(T(CostFmtText), {Cost(main, withCard)}) : "");
}

bool ZelkImpart::Ball(uint32_t text) const
{
    Tell(Kind::Floating, "aktarim", T(text), Format("{0}:SV49.85-86", text));
    // The false lets a caller tell the reason and refuse in one expression; Box does the same.
    return false;
}

bool ZelkImpart::Box(uint32_t text, int32_t number) const
{
    // Only the text about a level that is too low is filled with the number; for the others it is
    // ignored.
    Tell(Kind::Modal, "aktarim", text == PlusTooLowBox ? CFormat(T(text), {number}) : T(text), Format("{0}:SV49.85-86", text));
    return false;
}

// The panel isn't looked at: one switch governs both services.
bool ZelkImpart::Opening(int32_t) { return Game::ZelkSystemSwitcher::On("QXImpartSwitch"_key, true) || Box(SwitchOffText); }
bool ZelkImpart::ResultToBag(int32_t panel, int32_t cell) { return Pane(panel).Return(cell) || Ball(BagFullText); }

bool ZelkImpart::Move(const ItemPtr& it, int32_t panel, int32_t cell, bool one)
{
    const Base::Refusal no = one ? Pane(panel).PutOne(it, cell) : Pane(panel).Put(it, cell);
    // A refused move is written to the event log only; the player gets no notice of it from here.
    if (no)
        Ev(Format("aktarım yuvası {0}/{1}: {2}", panel, cell, no.Why()));
    return !no;
}

bool ZelkImpart::PutImpart(const ItemPtr& it)
{
    if (!it)
        return false;
    const bool hasMain = At(ImpartPanel, MainCell) != nullptr;
    // A card is accepted only when a piece lies in the main cell, and goes in through PutOne,
    // unlike equipment and reels.
    if (IsCard(it->ExcelId))
        return hasMain ? Move(it, ImpartPanel, CardCell, true) : Ball(NeedEquipFirstText);
    if (!IsEquip(it->ExcelId))
        return Ball(hasMain ? OnlyCardText : CannotRefineText);
    ResultToBag(ImpartPanel, ImpartResultCell);
    // With the default limit, +9 is refused with the number 10 in the text, +10 to +20 go in, and
    // +21 gets the other box.
    if (it->Upgrade < MinRefineLevel())
        return Box(PlusTooLowBox, MinRefineLevel());
    return it->Upgrade > MaxPlus ? Box(PlusTooHighBox) : Move(it, ImpartPanel, MainCell, false);
}

bool ZelkImpart::PutInherit(const ItemPtr& it)
{
    if (!it)
        return false;
    const bool isReel = IsReel(it->ExcelId);
    // An id can lie in the reel range and still have no level; such a reel is refused here, before
    // anything is moved.
    if (isReel ? ReelLevel(it->ExcelId) < 0 : !IsEquip(it->ExcelId))
        return Ball(isReel ? WrongStuffText : CannotRefineText);
    // The last result has to leave its cell first; if the bag has no room for it, nothing new is
    // laid in.
    if (!ResultToBag(InheritPanel, InheritResultCell))
        return false;
    if (isReel) {
        const ItemPtr main = At(InheritPanel, MainCell);
        // A reel has to raise the piece: for one at +12 a reel of 12 is refused and one of 13 goes
        // in. The same rule is tested below for the other order, when the reel was laid in first.
        return !main || main->Upgrade < ReelLevel(it->ExcelId) ? Move(it, InheritPanel, ReelCell, false) : Ball(ReelTooLowText);
    }
    const ItemPtr reel = At(InheritPanel, ReelCell);
    if (reel && ReelLevel(reel->ExcelId) < 0)
        return Ball(WrongStuffText);
    return reel && it->Upgrade >= ReelLevel(reel->ExcelId) ? Box(PlusTooHighBox) : Move(it, InheritPanel, MainCell, false);
}

uint32_t ZelkImpart::ImpartConfirm()
{
    const ItemPtr main = At(ImpartPanel, MainCell), card = At(ImpartPanel, CardCell);
    // Points of -1 mean that the balance isn't known; the comparison is then skipped and the
    // question may still be asked.
    const int64_t points = Points ? Points() : -1, cost = Cost(true);
    if (!main)
        Ball(NoMainText);
    else if (main->Upgrade < MinRefineLevel() || main->Upgrade > MaxPlus)
        Ball(PlusRangeText);
    else if (card && !IsCard(card->ExcelId))
        Ball(OnlyCardText);    // laid there by hand: it would be used up, too
    else if (cost < 0 || (points >= 0 && points < cost))
        Ball(NoPointsText);
    else
        return main->GemCount > 0 ? StoneConfirmText : ConfirmText;
    return 0;
}

uint32_t ZelkImpart::InheritConfirm()
{
    const ItemPtr main = At(InheritPanel, MainCell), reel = At(InheritPanel, ReelCell);
    // Something without a reel level counts as -1, which is not above a piece at +0 or higher, so
    // it ends in the refusal below.
    if (main && reel && main->Upgrade < ReelLevel(reel->ExcelId))
        return InheritConfirmText;
    Ball(main && reel ? ReelBelowEquipText : InheritMissingText);
    return 0;
}

void ZelkImpart::SendImpart()
{
    // The command names no item and no price; the cost is only part of the descriptive text.
    Link.Raw(FMI_CTOS_ER_IMPART_REEL, None, None, None, {}, Format("传功 arındır (maliyet {0})", Cost(true)));
}
void ZelkImpart::SendInherit() { Link.Raw(FMI_CTOS_ER_INHERIT_REEL, None, None, None, {}, "继承 aktar"); }
void ZelkImpart::ToBag(int32_t panel) { Pane(panel).ToBag(Format("{0}: eşyalar çantaya", panel)); }

void ZelkImpart::Closed(int32_t panel)
{
    // The cells are emptied before the panel is reported as closed; keep this order.
    ToBag(panel);
    Pane(panel).SendClosed(Format("{0} kapandı", panel));
}

void ZelkImpart::OnEvent(const Net::NetEvent& e)
{
    if (const auto* imparted = Is(e, FMI_STOC_ITEM_IMPART_REEL_RETURN))
        OnResult(ImpartPanel, *imparted, ImpartSuccess);
    else if (const auto* inherited = Is(e, FMI_STOC_ITEM_INHERIT_RETURN))
        OnResult(InheritPanel, *inherited, InheritSuccess);
    else if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL);
             open && (open->Para1 == ImpartPanel || open->Para1 == InheritPanel)) {
        // Only these two panels are answered here, since the same command can name other windows.
        Ev(Format("13523 {{{0}}} {1} penceresi", open->Para1, open->Para1 == ImpartPanel ? "传功" : "继承"));
        WindowRequested.Raise(open->Para1);
    }
}

void ZelkImpart::OnResult(int32_t panel, const Protocol::Game::SPackMessage& m, int32_t success)
{
    // The success code differs between the services, 1 for imparting and 3 for inheriting, so the
    // caller passes it in. The raw code is raised too, for listeners that tell failures apart.
    Ev(Format("{0} {{{1}}}", m.Cmd, m.Para1), m.Para1 != success);
    Result.Raise(panel, m.Para1, m.Para1 == success);
}

}
