/*
 * Translates between stall actions and the messages that carry them. Requests are written into a
 * chain and parsed back with their command, type and size checked, so a malformed one yields no
 * value. Server reports mostly go through Info, which gives them a common layout of stall index,
 * type and count, while a few borrow their format from trading. Long item lists are spread over
 * several messages, so Items returns a vector.
 */
#include "Protocol/Game/Items/StallMessages.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/ShortName.h"
#include "Protocol/Game/Items/TradeMessages.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;
using FeatureWire::TerminatedText;

std::string StallItemPrice::ToString() const { return Base::Format("{0}:{1}", Erid, Money); }

HPackMessage StallInfoRequest::AddName(HPackChainWriter& w, std::string_view name)
{
    return w.Add(FMI_CTOS_ER_STALLINFO, NoPara, StallInfoType::Name, NoPara, TerminatedText(name));
}

// Writes the records back to back without a count; AddItems puts the count in the third parameter
// and Parse needs it from there.
std::string StallInfoRequest::ItemsPayload(const std::vector<StallItemPrice>& items)
{
    ArchiveWriter w;
    FeatureWire::WriteList(w, items);
    return std::move(w).ToArray();
}

HPackMessage StallInfoRequest::AddItems(HPackChainWriter& w, const std::vector<StallItemPrice>& items)
{
    // Three prices give a third parameter of 3 and 36 bytes of payload.
    return w.Add(FMI_CTOS_ER_STALLINFO, 0, StallInfoType::Items, uint16_t(items.size()), ItemsPayload(items));
}

std::optional<StallInfoRequest> StallInfoRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_STALLINFO)
        return {};
    // The size must match the announced count before anything is read: a count of 2 with 36 bytes
    // fails here and, not being a name, is refused below. A count of 0 with no payload passes as
    // an empty list.
    if (m.Para2 == StallInfoType::Items && m.Para1 == 0 && m.Data.size() == size_t(m.Para3) * StallLimits::ItemInfoSize) {
        ArchiveReader r(m.Data);
        return StallInfoRequest{.Kind = m.Para2, .Items = FeatureWire::ReadList<StallItemPrice>(r, m.Para3)};
    }
    if (m.Para2 != StallInfoType::Name)
        return {};
    const std::string name = FeatureWire::ReadTerminatedText(m.Data);
    // The length is counted in UTF-16 units, not bytes or characters: 32 pass, 33 don't, and a
    // character outside the basic plane takes two.
    if (name.empty() || Base::ToUtf16(name).size() > StallLimits::NameMax)
        return {};
    // Kind isn't set because its default is already Name.
    return StallInfoRequest{.Name = name};
}

HPackMessage StallBuyRequest::Add(HPackChainWriter& w, uint16_t buyType, int32_t x, int32_t y, int32_t erid, int32_t count)
{
    return w.Add(FMI_CTOS_ER_BUYSTALLITEM, buyType, uint16_t(x), uint16_t(y), Pack(erid, count));
}

std::optional<StallBuyRequest> StallBuyRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_BUYSTALLITEM || m.Data.size() != 8)
        return {};
    // Coordinates travel in 16 bits but are kept in 8, so 258 would be read as 2. The count starts
    // at byte 4, behind the item.
    return StallBuyRequest{m.Para1, uint8_t(m.Para2), uint8_t(m.Para3), Base::Load<int32_t>(m.Data),
                           Base::Load<int32_t>(m.Data, 4)};
}

void StallSellInfo::Fields(ArchiveFields& f)
{
    // The order of the fields is the wire format, shared by writing and reading, so moving one
    // breaks both against the other side.
    f(Version, ExcelId, Count, BuyerGid);
    ShortName::Field(f, BuyerName, 255, "alıcı adı");
    f(BuyTime, Cost, Type, Erid, ItemPtr, ServerId);
}

ObjCmd StallObjCmd::Create(uint32_t selfCrid, int32_t stallIndex)
{
    return {{}, CmdUnit::CMD_UNIT_STALL, selfCrid, Pack(stallIndex)};
}

bool StallObjCmd::TryParse(const ObjCmd& c, int32_t& stallIndex)
{
    const bool fits = c.Cmd == CmdUnit::CMD_UNIT_STALL && c.Payload.size() == PayloadSize;
    // On failure the index is -1, which can't be mistaken for the first stall, 0.
    stallIndex = fits ? Base::Load<int32_t>(c.Payload) : -1;
    return fits;
}

HPackMessage StallRequests::AddEnd(HPackChainWriter& w, bool buyerDialog)
{
    // The flag goes out as 0 or 1.
    return w.Add(FMI_CTOS_ER_ENDSTALL, buyerDialog, N, N);
}
HPackMessage StallRequests::AddPrepare(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_PREPARESTALL, 1, N, N); }
// Sends zeros in all three parameters, unlike the requests around it, which use N.
HPackMessage StallRequests::AddTakeFromBak(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_GETITEMFROMSTALLBAK, 0, 0, 0); }
HPackMessage StallRequests::AddCloseInfoDlg(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_CLOSESTALLINFODLG, 1, N, N); }

namespace StallMessages {

// Common frame of the stall reports. Index and count are cut to 16 bits, so a report that needs a
// full number, such as an item or an owner, has to put it in the payload.
static SPackMessage Info(int32_t index, uint16_t type, int32_t count, std::string data = {})
{
    return {FMI_STOC_STALLINFO, uint16_t(index), type, uint16_t(count), std::move(data)};
}

SPackMessage Rented(int32_t index, uint32_t time, uint32_t licenseErid)
{
    return {FMI_STOC_STALLPREPARE, StallPrepareKind::Rented, uint16_t(index), N, Pack(time, licenseErid)};
}

SPackMessage Name(int32_t index, int32_t ownerCrid, std::string_view name, std::string_view brief)
{
    // The third parameter is 1 when there is an owner and 0 when ownerCrid is negative. The
    // payload is four bytes of owner followed by two terminated texts, a layout ParseName relies
    // on.
    return Info(index, StallInfoType::Name, ownerCrid >= 0, Pack(ownerCrid) + TerminatedText(name) + TerminatedText(brief));
}

std::vector<SPackMessage> Items(int32_t index, const std::vector<ItemWholeInfo>& items)
{
    std::vector<SPackMessage> messages;
    for (const ItemWholeInfo& item : items) {
        // The size is tested before an item is added, so an item is never cut in two, but a
        // message may exceed the limit by part of its last item. With no items no message is made
        // at all.
        if (messages.empty() || messages.back().Data.size() >= ItemMessages::UpdateUiItemSplitAt)
            messages.push_back(Info(index, StallInfoType::Items, 0));
        ArchiveWriter w;
        // Items are written as lying in the stall's panel, whatever panel they come from.
        item.Write(w, StallLimits::Panel);
        messages.back().Data += w.WrittenSpan();
        // The count starts at 0 in Info and grows with each item, so it holds for this message
        // alone and not for the whole list.
        messages.back().Para3++;
    }
    return messages;
}

SPackMessage Reprepare(int32_t index) { return {FMI_STOC_STALLPREPARE, StallPrepareKind::Reprepare, uint16_t(index), N}; }
SPackMessage Opening() { return {FMI_STOC_STALLOPENING, N, N, N}; }
SPackMessage Buyers(int32_t index, int32_t buyers, float time) { return Info(index, StallInfoType::Buyers, buyers, Pack(time)); }
SPackMessage Sold(int32_t index, int32_t erid) { return Info(index, StallInfoType::Sold, N, Pack(erid)); }
SPackMessage Count(int32_t count) { return Info(0, StallInfoType::Count, count); }
// Belongs to no particular stall, so index and count are both N; the record itself is the payload.
SPackMessage SellLog(const StallSellInfo& info) { return Info(N, StallInfoType::SellLog, N, info.ToArray()); }
SPackMessage OpenBuyDlg(int32_t index, float time) { return {FMI_STOC_SHOWSTALLBUYITEMDLG, 1, uint16_t(index), N, Pack(time)}; }
// The first parameter tells closing, 0, from opening, 1. The second then holds a code here but a
// stall index in OpenBuyDlg.
SPackMessage CloseBuyDlg(uint16_t code) { return {FMI_STOC_SHOWSTALLBUYITEMDLG, 0, code, N}; }
SPackMessage End(uint16_t kind) { return {FMI_STOC_STALLEND, kind, N, N}; }
SPackMessage OpenPanel(int32_t panel) { return FeatureWire::OpenPanel(uint16_t(panel), UINT32_MAX); }
SPackMessage ShowInfo(uint16_t code) { return TradeMessages::ShowInfo(code); }
SPackMessage MoneyChanged(uint32_t bound, uint32_t free, int32_t freeDelta)
{
    return TradeMessages::MoneyChanged(bound, free, freeDelta);
}

SPackMessage LevelLimit(int32_t tradeLevel, int32_t stallLevel)
{
    return {FMI_STOC_TRADE_LEVEL_LIMIT, uint16_t(tradeLevel), uint16_t(stallLevel), 0};
}

std::pair<int32_t, std::string> ParseName(const SPackMessage& m)
{
    // Keeps the load and the substr below within the data.
    if (m.Data.size() < 4)
        throw Base::ArgumentError("tezgâh adı 4 bayttan kısa");
    // Skips the owner's four bytes to reach the name. The brief that follows it isn't returned.
    return {Base::Load<int32_t>(m.Data), FeatureWire::ReadTerminatedText(std::string_view(m.Data).substr(4))};
}

}

}
