/*
 * Carries items on the pointer by moving them through a single cell, (Mouse, 0, 0), of the item
 * store. TakeUp and SplitToMouse fill that cell and note in OldPos where the item came from; PutTo
 * and the calls built on it set it down, stack it or swap it. Throw deals with a click on the
 * ground: it refuses, asks, or passes the item to Discard. The held item is looked up in the store
 * each time and not kept here, while OldPos, the counters and LastWhy are static and shared by all
 * callers.
 */
#include "UI/Items/ZelkCursorItem.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Protocol/Game/Items/StallMessages.h"
#include "UI/Kit/ZelkMsgBallUi.h"

#include <algorithm>

namespace Zelk::UI {

using Base::Format;
using Base::Refusal;
using Items::ItemDealFlags;
using Items::ZelkCell;
using Items::ZelkInventory;
using Protocol::Game::NoPara;
using Protocol::Game::ArchiveExtensions::Pack;
using ZelkNoticeOut::T;
using ZelkUiNotify::Kind;
using namespace Protocol::Game::FmiCmd;

namespace {

constexpr uint32_t OtherStarText = 53424, StackFullText = 26443, NeverStacksText = 26442, KeepsText = 15350;
constexpr uint32_t WhileTradingText = 25352;
constexpr uint32_t EngravedPetText = 24930, EngravedText = 24931, CopyHeldText = 24934, HatchingText = 21446, PetText = 7335;
constexpr uint32_t DestroyText = 32956, DestroyMoreText = 32957;
// Left in LastWhy when the outcome still waits for the player's answer.
constexpr const char* Asked = "onay soruldu";
constexpr uint8_t Engraved = 2, ActivePetBag = 4;    // bits of FunItemActiveFlag

void Tell(Kind kind, uint32_t id, std::string_view rule)
{
    ZelkNoticeOut::Show(kind, "imlec", T(id), Format("{0}:{1}", id, rule));
}
// Four results are possible. NoDrop alone means that the item can't be dropped but can be
// destroyed, so Throw asks about that; both bits together make Discard refuse.
int32_t DropRules(const ItemPtr& item) { return item->DealType & (ItemDealFlags::NoDrop | ItemDealFlags::NoDestroy); }
std::string Named(const ItemPtr& item, const std::string& question)
{
    return item->Name() + (item->Count > 1 ? Format(" ×{0}", item->Count) : "") + "\n" + question;
}
bool HasFlag(const ItemPtr& item, uint8_t flag) { return item->Raw && (item->Raw->FunItemActiveFlag & flag); }

}

std::function<void()> WhileUnmoved(const Items::ItemList& items, std::function<void()> yes)
{
    // Cell and Erid are copied now, because by the time of the answer the item may lie elsewhere.
    // Null items are left out, so a list without a real item lets yes run unchecked.
    std::vector<std::pair<ZelkCell, uint32_t>> asked;
    for (const ItemPtr& item : items)
        if (item)
            asked.emplace_back(item->Cell(), item->Erid);
    return [asked, yes = std::move(yes)] {
        const auto* store = ZelkCursorItem::Store();
        // A lost connection counts as moved for a recorded item. The Erid is compared as well,
        // since another item may have come to lie in the same cell.
        for (const auto& [cell, erid] : asked)
            if (const ItemPtr now = store ? store->At(cell.Panel, cell.X, cell.Y) : nullptr; !now || now->Erid != erid) {
                ZelkNotice::Tell("imlec", Items::ZelkWorkPanel::HasMoved);
                return;
            }
        yes();
    };
}

Systems::ZelkLink* ZelkCursorItem::Link() { return LinkOverride ? LinkOverride : Systems::OwnLink(); }

Economy::ZelkEcoItems* ZelkCursorItem::Store() { return Link() ? &Economy::ZelkEcoItems::For(*Link()) : nullptr; }
// Null without a link, so a true Carrying() also means that Store() and Link() are there; PutTo,
// PutBackOrFree and Discard rely on that.
ItemPtr ZelkCursorItem::Held() { return Link() ? Store()->At(Mouse, 0, 0) : nullptr; }
bool ZelkCursorItem::TradeOpen() { return ZelkInventory::PlayerTradeOpen(); }

bool ZelkCursorItem::ShopOrDepotOpen()
{
    const auto* depot = Systems::Running<Economy::ZelkDepot>();
    return (ZelkInventory::Instance && ZelkInventory::Instance->Shop) || (depot && depot->IsOpen());
}

Refusal ZelkCursorItem::Fail(Refusal refusal)
{
    LastWhy = refusal.Why();
    return refusal;
}

// Completes a successful step: the counter passed in is raised, the old reason goes, and Changed
// is raised last so that listeners see the finished state. The empty Refusal stands for success.
Refusal ZelkCursorItem::Done(int32_t& counter, ZelkCell oldPos)
{
    OldPos = oldPos;
    counter++;
    LastWhy.clear();
    Changed.Raise();
    return {};
}

Refusal ZelkCursorItem::TakeUp(const ItemPtr& item)
{
    if (!item || !Store())
        return Fail("eşya yok");
    if (item->Panel == Mouse)
        return Fail("zaten farede");
    if (Carrying())
        return Fail("fare dolu");
    if (TradeOpen())
        return Fail({"oyuncu ticareti açık", WhileTradingText});
    // Read before the move, since afterwards the item may report the mouse cell as its own.
    const ZelkCell from = item->Cell();
    if (Refusal no = Store()->Move(item, Mouse, 0, 0))
        return Fail(std::move(no));
    return Done(Takes, from);
}

Refusal ZelkCursorItem::SplitToMouse(const ItemPtr& item, int32_t n)
{
    if (!item || !Store())
        return Fail("eşya yok");
    if (Carrying())
        return Fail("fare dolu");
    if (Refusal no = Store()->Split(item, Mouse, 0, 0, n))
        return Fail(std::move(no));
    // While the rest of the stack still lies in that cell, PutBack refuses because it is taken,
    // and PutBackOrFree looks for a free bag cell instead.
    return Done(Splits, item->Cell());
}

Refusal ZelkCursorItem::CanPut()
{
    if (!Carrying())
        return Fail("farede eşya yok");
    return TradeOpen() ? Fail({"oyuncu ticareti açık", WhileTradingText}) : Refusal();
}

Refusal ZelkCursorItem::PutTo(int32_t panel, int32_t x, int32_t y)
{
    if (Refusal no = CanPut())
        return no;
    const ItemPtr held = Held(), dest = Store()->At(panel, x, y);
    if (dest == held)
        return Fail(Refusal::Told("aynı yer"));
    // Only equal, stackable items in a carried or depot panel are merged; whatever else lies there
    // is left to Move.
    if (dest && IsUnitePanel(panel) && dest->ExcelId == held->ExcelId && Stackable(held))
        return Unite(held, dest, false);
    if (Refusal no = Store()->Move(held, panel, x, y))
        return Fail(std::move(no));
    // After a swap the item now on the pointer came from the target cell, so that cell becomes
    // OldPos. With an empty target nothing is left to put back, and OldPos turns unknown.
    return Done(Puts, dest ? ZelkCell{panel, x, y} : ZelkCell());
}

// autoMsg decides only whether the player is told of a mismatch; the refusal is returned either
// way.
Refusal ZelkCursorItem::Unite(const ItemPtr& held, const ItemPtr& dest, bool autoMsg)
{
    const auto refuse = [&](uint32_t text, const char* reason) {
        if (autoMsg)
            Tell(Kind::Warning, text, "IM.UNITE");
        return Fail(Refusal::Told(reason));
    };
    if (held->Star != dest->Star)
        return refuse(OtherStarText, "yıldız farklı");
    if (held->ExcelId != dest->ExcelId || !Stackable(dest))
        return refuse(NeverStacksText, "birleşmez");
    // Def() exists here because Stackable(dest) has just passed. With a MaxStack of 20, a count of
    // 20 gives the text for a full stack, while 21 or an empty held stack gives the other one.
    if (const int32_t most = dest->Def()->MaxStack; dest->Count >= most || held->Count < 1)
        return refuse(dest->Count == most ? StackFullText : NeverStacksText, "birleşmez");
    if (!Link())
        return Fail("bağlantı yok");
    // The message below names the target by its cell and not by its item, so a target that is just
    // being sorted could be gone from there.
    if (const auto& inventory = Store()->Inventory(); inventory && inventory->IsBeingSorted(dest))
        return Fail(Items::ZelkWorkPanel::HasMoved);
    Link()->Raw(FMI_CTOS_ER_UNITE_ITEM, NoPara, NoPara, NoPara, Pack(Mouse, 0, 0, dest->Panel, dest->X, dest->Y),
                Format("4325 birleştir (0,0,0) → ({0},{1},{2})", dest->Panel, dest->X, dest->Y));
    // Done isn't used here: OldPos must keep the first cell, in case part of the stack stays on
    // the pointer.
    Unites++;
    LastWhy.clear();
    return {};
}

Refusal ZelkCursorItem::PutToGrid(int32_t panel, int32_t x, int32_t y)
{
    if (Refusal no = CanPut())
        return no;
    const ItemPtr dest = Store()->At(panel, x, y);
    // A Refusal is true when something was refused, so !Unite means that the stacks were merged.
    // After a mismatch Unite has told the player why, and PutTo goes on to swap, or refuses again
    // without a second message.
    if (dest && dest != Held() && !Unite(Held(), dest, true))
        return {};
    return PutTo(panel, x, y);
}

Refusal ZelkCursorItem::PutBack()
{
    if (OldPos.Panel < 0)
        return Fail("eski yer bilinmiyor");
    // Checked first because PutTo would swap or stack with whatever has come to lie there.
    if (Store() && Store()->At(OldPos.Panel, OldPos.X, OldPos.Y))
        return Fail("eski yer dolu");
    return PutTo(OldPos.Panel, OldPos.X, OldPos.Y);
}

Refusal ZelkCursorItem::PutBackOrFree()
{
    // Nothing is seen there once its window has closed.
    constexpr int32_t closing[] = {JiLian::ZelkJiLian::ComposePanel, Protocol::Game::StallLimits::BakPanel,
                                   Items::ZelkImpart::ImpartPanel,   Items::ZelkImpart::InheritPanel,
                                   Ztl::ZelkWarFlag::Panel,          Items::ZelkUnbind::Panel};
    Refusal refusal = std::ranges::count(closing, OldPos.Panel) > 0 ? Fail("eski yer kapanır") : PutBack();
    // Ends on success, and also when nothing is carried. Past this point Carrying() holds, so the
    // store can be used unchecked.
    if (!refusal || !Carrying())
        return refusal;
    const auto cell = Store()->FreeCell(Items::ZelkPanels::Bag);
    return cell ? PutTo(cell->Panel, cell->X, cell->Y) : Fail({"çantada boş hücre yok", Items::ZelkWorkPanel::BagFullText});
}

bool ZelkCursorItem::PutShortcut(const std::function<void(int32_t)>& assign)
{
    const ItemPtr held = Held();
    // A held item that is no potion, came from outside the bag or has lost its old cell stays on
    // the pointer, and nothing is assigned; the caller still learns that something was held.
    if (held && held->Def() && held->Def()->IsPotion() && IsBagPanel(OldPos.Panel)
        && !Store()->At(OldPos.Panel, OldPos.X, OldPos.Y)) {
        const int32_t kind = held->ExcelId;
        PutBack().Drop();    // its old cell is free
        assign(kind);        // a slot is only kept for what lies in the bag
    }
    return held != nullptr;
}

bool ZelkCursorItem::Throw(Base::Vec2 ground, bool shopOrDepotOpen, bool mobileDrop)
{
    const ItemPtr held = Held();
    if (!held)
        return false;
    // The first branch that fits decides: refusals come first, then the question about destroying,
    // then discarding at once, then the ordinary question.
    if (shopOrDepotOpen) {
        ErrorSound();
        LastWhy = "dükkân / depo açık";
    } else if (Game::ZelkMobileMode::On() && Engine::Input::FingerPoints() && !mobileDrop)    // it touches the ground too easily
        LastWhy = "mobil: zemine dokunma atmaz";
    else if (HasFlag(held, Engraved)) {
        Tell(Kind::Modal, held->Raw->Hire ? EngravedPetText : EngravedText, "IM.AT");
        LastWhy = "kazınmış";
    } else if (DropRules(held) == ItemDealFlags::NoDrop)
        AskToDestroy(ground, held);
    else if (mobileDrop || (DropRules(held) & ItemDealFlags::NoDrop))    // its menu has asked; or it can't be thrown at all
        Discard(ground);
    else {
        // The answer comes later, so the ground point is captured by value and WhileUnmoved checks
        // again that the item still hangs on the pointer.
        ZelkMsgBallUi::Ask(Named(held, T(DestroyMoreText)), WhileUnmoved({held}, [=] { Discard(ground); }), "imlec",
                           Format("{0}:IM.AT", DestroyMoreText));
        LastWhy = Asked;
    }
    return true;
}

void ZelkCursorItem::AskToDestroy(Base::Vec2 ground, const ItemPtr& item)
{
    uint32_t text = 0;    // the general question
    if (JiLian::ZelkQianKun::IsPetBagItem(item->ExcelId) && HasFlag(item, ActivePetBag)) {
        constexpr int32_t hatchPanel = 55, copyPanel = 56;
        // Something in the copy panel stops the whole thing, while something in the hatching panel
        // only changes which question is asked.
        if (!Store()->InPanel(copyPanel).empty()) {
            Tell(Kind::Modal, CopyHeldText, "IM.AT");
            LastWhy = "kopya yuvası dolu (24934)";
            return;
        }
        text = Store()->InPanel(hatchPanel).empty() ? 0 : HatchingText;
    } else if (item->Raw && item->Raw->Hire)
        text = PetText;
    ZelkMsgBallUi::Ask(text ? T(text) : Named(item, T(DestroyText) + "\n" + T(DestroyMoreText)),
                       WhileUnmoved({item}, [=] { DiscardFromMouse(ground, item); }), "imlec",
                       text ? Format("{0}:IM.AT", text) : "32956+32957:IM.AT");
    LastWhy = Asked;
}

void ZelkCursorItem::DiscardFromMouse(Base::Vec2 ground, const ItemPtr& item)
{
    const int32_t stars = Base::ToInt(Game::ZelkFormulaCfg::GetFloatIn("GLB", "Housecarl_Discard_Prompt_StarLv"_key, 2));
    // With a threshold of 2, a StarLevel of 1 is discarded at once and 2 asks a second time. An
    // item without Hire data needs no further question.
    if (!item || !item->Raw || !item->Raw->Hire || item->Raw->Hire->StarLevel < stars)
        Discard(ground);
    else
        ZelkMsgBallUi::Ask(T(HighStarDiscardText), WhileUnmoved({item}, [=] { Discard(ground); }), "imlec",
                           Format("{0}:IM.AT", HighStarDiscardText));
}

bool ZelkCursorItem::Discard(Base::Vec2 ground)
{
    // May be reached from a late answer, when the pointer is already empty.
    if (!Carrying())
        return false;
    if (DropRules(Held()) == (ItemDealFlags::NoDrop | ItemDealFlags::NoDestroy)) {
        Tell(Kind::Warning, KeepsText, "IM.AT");
        ErrorSound();
        LastWhy = "atılamaz (15350)";
        return false;
    }
    Link()->Raw(FMI_CTOS_ER_DISCARDUIITEM, 0, 0, 0, Pack(ground.X, ground.Y),
                Format("4213 at (0,0,0) → ({0:0.0}, {1:0.0})", ground.X, ground.Y));
    Discards++;
    LastWhy.clear();
    return true;
}

void ZelkCursorItem::TakeAction(int32_t x)
{
    // An item on the pointer goes before an action, so the two aren't held together by this call.
    if (Carrying())
        return;
    HeldActionX = x;
    Changed.Raise();
}

void ZelkCursorItem::DropAction()
{
    // The exchange empties the field and yields its former value, so Changed is raised only if an
    // action was really held.
    if (std::exchange(HeldActionX, -1) >= 0)
        Changed.Raise();
}

void ZelkCursorItem::Sound(int32_t box)
{
    LastSound = box;
    if (Audio::ZelkAudio::Instance)
        Audio::ZelkAudio::Instance->PlayUi(box, false);
}

void ZelkCursorItem::ErrorSound()
{
    LastSound = Audio::ZelkAudio::UiError;
    Audio::ZelkAudio::PlayErrorSound();
}

void ZelkCursorItem::ResetForTest()
{
    OldPos = {};
    Takes = Puts = Unites = Discards = Splits = LastSound = 0;
    LastWhy.clear();
    LinkOverride = nullptr;
}

}
