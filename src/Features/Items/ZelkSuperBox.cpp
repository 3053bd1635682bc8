/*
 * Tells the player what the next opening of a chest costs, asks the server to open and spin it,
 * and keeps the state of the chest window from the server's messages. ConfirmOf and OpenCheck work
 * only on the chest data passed in and share PriceOf, so the question asked first and the check
 * that follows agree on the price. The window state is built up in OnEvent from separate messages
 * for contents, prize slot, result and panel. ClearWindow drops it, and this must happen between
 * two chests, because contents are appended to the list.
 */
#include "Features/Items/ZelkSuperBox.h"

#include "Base/Bytes.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Items {

using Base::Format;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {

/// What the next opening of a chest costs.
struct Price {
    uint32_t Kind = 0;
    int32_t Amount = 0;
    bool Nothing = false;
};

// Picks the price by how often the chest was opened. With FreeNum 3, a UsedNum of 0, 1 or 2 takes
// the free price and 3 takes the charged one. A free opening may still cost an item or money, and
// only in that part can Nothing become true.
Price PriceOf(const ItemBoxInfo& box)
{
    if (box.UsedNum >= box.FreeNum)
        return {box.ChargeExpendType, box.ChargeExpendParam};
    return {box.FreeExpendType, box.FreeExpendParam,
            box.FreeExpendType == ZelkSuperBox::ExpendNone || box.FreeExpendType == ZelkSuperBox::ExpendSpecial};
}

}

const ZelkSuperBox::Record* ZelkSuperBox::RingItem(int32_t slot) const
{
    // With a default item at the front, the ring starts at index 1, so slot 0 is Items[1]. A slot
    // of -1 would then wrap to index 0, which is why the sign is tested as well as the size.
    const size_t at = size_t(slot) + HasDefault;
    return slot >= 0 && slot < RingSlots && at < Items.size() ? &Items[at] : nullptr;
}

int32_t ZelkSuperBox::SpecialOpenLimit() { return Game::ZelkFormulaCfg::Get("box_special_open_num"_key, 10); }

// Clears its three outputs first, so they hold 0 unless the result is Text. For a price in money,
// item stays 0 and number is the sum.
ZelkSuperBox::Confirm ZelkSuperBox::ConfirmOf(const Chest& box, uint32_t& textId, int32_t& number, uint32_t& item)
{
    textId = item = 0;
    number = 0;
    // OverCount is the limit of openings: with 5, a UsedNum of 4 still passes and 5 does not.
    if (!box || box->UsedNum >= box->OverCount)
        return Confirm::DataError;
    const Price price = PriceOf(*box);
    if (price.Nothing)
        return price.Kind == ExpendNone ? Confirm::None : Confirm::EmptyBox;
    number = price.Amount;
    textId = price.Kind == ExpendMoney ? ConfirmMoneyText : ConfirmItemText;
    item = price.Kind == ExpendMoney ? 0 : price.Kind;
    return Confirm::Text;
}

// Checks in a fixed order: chest data, room in the bag, then price. The first failure decides the
// code, and only a shortage fills info and missing.
int32_t ZelkSuperBox::OpenCheck(const Chest& box, bool bagHasPlace, int32_t money,
                                const std::function<int32_t(int32_t)>& itemCount, uint32_t& info, uint32_t& missing)
{
    info = UINT32_MAX;
    missing = 0;
    if (!box || box->UsedNum >= box->OverCount)
        return SubDataError;
    if (!bagHasPlace)
        return SubNoSpace;
    const Price price = PriceOf(*box);
    if (price.Nothing)
        return SubSuccess;
    // Without an itemCount function the player counts as having none of the item.
    const int32_t has = price.Kind == ExpendMoney ? money : itemCount ? itemCount(int32_t(price.Kind)) : 0;
    if (has >= price.Amount)
        return SubSuccess;
    info = price.Kind;
    // Reached only when has is below the price, so the unsigned difference is the true shortage: a
    // price of 50 with 20 at hand gives 30.
    missing = uint32_t(price.Amount) - uint32_t(has);
    return price.Kind == ExpendMoney ? SubMoneyShort : SubItemShort;
}

std::string ZelkSuperBox::LocalData(uint32_t info, uint32_t missing) { return ArchiveExtensions::Pack(info, missing); }

// The id travels split in two parameters. It is an item's ERID when opening and BoxExcelId for the
// spin and the closing.
void ZelkSuperBox::Ask(uint16_t code, uint32_t id, std::string_view note)
{
    Link.Raw(FMI_CTOS_ER_OPET_SURBOX, code, FeatureWire::High(id), FeatureWire::Low(id), {}, Format(note, id));
}

void ZelkSuperBox::SendOpen(uint32_t erid) { Ask(SubOpenBox, erid, "4568 {{5}} sandık aç ERID {0}"); }

void ZelkSuperBox::BeginGuess()
{
    Guessed = true;
    Ask(SubBeginGuess, BoxExcelId, "4568 {{2}} çevir (sandık {0})");
}

// The request must go out before ClearWindow, which sets BoxExcelId to NoBox. Closed is not raised
// here, so a caller that closes the chest gets no event for it.
void ZelkSuperBox::CloseBox()
{
    Ask(SubOverGuess, BoxExcelId, "4568 {{3}} al / kapat (sandık {0})");
    ClearWindow();
}

// Leaves RandPos, Opens and SpecialOpenNum as they are.
void ZelkSuperBox::ClearWindow()
{
    Items.clear();
    Guessed = Special = AutoSpin = WindowOpen = HasDefault = false;
    BoxExcelId = NoBox;
}

void ZelkSuperBox::OnLeftWorld()
{
    // Read before ClearWindow resets it, or Closed would never be raised.
    const bool wasOpen = WindowOpen;
    ClearWindow();
    SpecialOpenNum = 0;
    if (wasOpen)
        Closed.Raise();
}

void ZelkSuperBox::OnEvent(const Net::NetEvent& e)
{
    if (const auto* contents = Is(e, FMI_STOC_SETSURBOXITEM))
        OnContents(*contents);
    else if (const auto* result = Is(e, FMI_STOC_OPERATE_SURBOX))
        OnResult(*result);
    else if (const auto* prize = Is(e, FMI_STOC_SAVE_RANDITEMPOS)) {
        // The server counts slots from 1 and RandPos from 0: 5 becomes 4. The clamp keeps values
        // out of range on the ring, so 0 gives slot 0 and 40 gives slot 15.
        RandPos = std::clamp<int32_t>(prize->Para2, 1, RingSlots) - 1;
        Special = prize->Para3 != 0;
        Ev(Format("13810 hedef yuva {0}{1}", RandPos, Special ? " (özel sandık)" : ""));
    } else if (const auto* today = Is(e, FMI_STOC_SPE_BOX_OPEN_NUM)) {
        SpecialOpenNum = today->Para3;
        Ev(Format("13816 bugün açılan özel sandık {0}", SpecialOpenNum));
    } else if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL); open && open->Para1 == Panel) {
        WindowOpen = true;
        Ev(Format("13523 {{148}} hazine sandığı penceresi ({0} eşya)", Items.size()));
        Shown.Raise();
    }
}

// Appends, so that the contents may come in several messages. A message that yields fewer records
// than it announces still adds those that could be read.
void ZelkSuperBox::OnContents(const SPackMessage& m)
{
    HasDefault = m.Para3 != 0;
    const std::vector<Record> read = ReadItemRecords(m.Data, m.Para2);
    Items.insert(Items.end(), read.begin(), read.end());
    Ev(Format("13808 sandık eşyaları {0}/{1} (varsayılan {2}), liste {3}", read.size(), m.Para2, HasDefault ? "var" : "yok",
              Items.size()),
       read.size() != m.Para2);
}

void ZelkSuperBox::OnResult(const SPackMessage& m)
{
    // The chest's id is the whole payload. A payload of another length leaves the state untouched.
    if (m.Para1 == SubOpenBox && m.Data.size() == sizeof(BoxExcelId)) {
        BoxExcelId = Base::Load<uint32_t>(m.Data);
        AutoSpin = m.Para2 != 0;
        Opens++;
        Ev(Format("13809 {{5}} sandık {0}{1}", BoxExcelId, AutoSpin ? " (kendiliğinden çevrilir)" : ""));
    } else if (m.Para1 == SubExceptGiveFail && WindowOpen) {
        Ev("13809 {14} ödül çantaya sığmadı → pencere kapanır");
        ClearWindow();
        Closed.Raise();
    }
}

}
