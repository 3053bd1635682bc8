/*
 * Opens the windows of stones that carry the player to a recorded place, and exchanges the record
 * and travel requests with the server. Clicked notes the stone and raises WindowRequested. Record
 * and Go then close that window, check what can be known locally and pass the request to Send. The
 * server's answer comes through OnEvent to OnAnswer, which tells the player and raises Result.
 * Throughout, a negative slot means a single stone and a slot from 0 a stone of many places, which
 * choose different commands and message layouts.
 */
#include "Features/Items/ZelkTransferStone.h"

#include "Base/Bytes.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Items {

using Base::Format;
using Base::Load;
using Base::Refusal;
using namespace Protocol::Game::FmiCmd;
namespace Notices = UI::ZelkNoticeOut;

namespace {

// Requests count from 1 and answers from 0, so a code of one enum must not be compared with the
// other.
enum Request : uint16_t { Remember = 1, Travel = 2 };
enum Answer : uint16_t { Remembered = 0, Travelled = 1 };

std::string SceneName(int32_t scene) { return UI::ZelkMainHud::SceneName(scene, std::to_string(scene)); }

/// The answer of a stone of many places has a column for each of scene, x and z.
std::optional<ZelkTransferStone::Place> RecordedPlace(std::string_view data, int32_t slot)
{
    // Four bytes for the scene, of which the first is read, and two each for X and Z.
    constexpr size_t bytesOfAPlace = 8;
    const size_t places = slot < 0 ? 1 : ZelkTransferStone::Slots, at = size_t(std::max(slot, 0));
    if (at >= places || data.size() < places * bytesOfAPlace)
        return std::nullopt;
    // For slot 2 of 7 the scene is at byte 8, X at 28 + 4 = 32 and Z at 42 + 4 = 46. A single
    // stone has them at 0, 4 and 6.
    return ZelkTransferStone::Place{.Phy = Load<uint8_t>(data, 4 * at),
                                    .X = Load<int16_t>(data, 4 * places + 2 * at),
                                    .Z = Load<int16_t>(data, 6 * places + 2 * at)};
}

}

ZelkTransferStone::ZelkTransferStone(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

std::string ZelkTransferStone::SlotText(const Place& place)
{
    return SlotRecorded(place) ? Format("{0} [{1}, {2}]", SceneName(place.Phy), place.X, place.Z) : Notices::T(EmptyRowText);
}

std::string ZelkTransferStone::RecordOk(int32_t scene, int32_t x, int32_t z)
{
    return Notices::CFormat(Notices::T(RecordOkText), {SceneName(scene), x, z});
}

// A text passed in replaces the one of textId, which then serves only the note.
void ZelkTransferStone::Box(uint32_t textId, std::optional<std::string> text)
{
    Notices::Show(Notices::Kind::Modal, "tasima", text ? *text : Notices::T(textId), Format("{0}:I.TUDUN", textId));
}

void ZelkTransferStone::Clicked(const ItemPtr& item)
{
    if (!item || !IsTransferItem(item->ExcelId))
        return;
    // A reference to the field for this type of stone, so that the assignment below sets it
    // together with OpenErid. One window of each type can be open, and a click on a second stone
    // of the same type does nothing.
    uint32_t& open = IsMulti(item->ExcelId) ? OpenEridMul : OpenEridOne;
    if (open != NoStone)
        return;
    OpenErid = open = item->Erid;
    OpenMulti = IsMulti(item->ExcelId);
    Ev(Format("ışınlanma taşı penceresi ({0}) ERID {1}", OpenMulti ? "çok noktalı" : "tek", item->Erid));
    WindowRequested.Raise(item);
}

void ZelkTransferStone::Close()
{
    OpenErid = OpenEridOne = OpenEridMul = NoStone;
    OpenMulti = false;
}

// Closes the window of one type and brings the other to the front if it is open. With neither
// left, OpenErid ends as NoStone.
void ZelkTransferStone::Close(bool multi)
{
    (multi ? OpenEridMul : OpenEridOne) = NoStone;
    OpenMulti = OpenEridMul != NoStone;
    OpenErid = OpenMulti ? OpenEridMul : OpenEridOne;
}

// Closes the window of the slot's type even when it then refuses. An empty Refusal means that the
// request may go on.
Refusal ZelkTransferStone::Begin(const ItemPtr& item, int32_t slot)
{
    Close(slot >= 0);
    return (item && Link.InWorld) ? Refusal() : "eşya yok / oyunda değil";
}

Refusal ZelkTransferStone::Record(const ItemPtr& item, int32_t slot)
{
    if (Refusal no = Begin(item, slot))
        return no;
    // An item without a definition needs no level. Go has no such check.
    if (const int32_t needed = item->Def() ? item->Def()->NeedLevel : 0; Level() < needed) {
        Box(LevelLowText);
        return Refusal::Told(Format("seviye {0} < {1}", Level(), needed));
    }
    Send(*item, slot, Remember);
    return {};
}

Refusal ZelkTransferStone::Go(const ItemPtr& item, int32_t slot)
{
    if (Refusal no = Begin(item, slot))
        return no;
    const auto& raw = item->Raw;
    // A single stone marks an empty place differently from a slot of many, hence the two tests.
    // The comparison with Slots comes before the indexing and keeps it within the array.
    if (!raw || !(slot < 0 ? HasRecord(raw->Transfer) : slot < Slots && SlotRecorded(raw->MulTransfer[size_t(slot)]))) {
        Box(NoRecordText);
        return Refusal::Told("kayıtlı koordinat yok");
    }
    Send(*item, slot, Travel);
    return {};
}

void ZelkTransferStone::Send(const ZelkItem& item, int32_t slot, uint16_t operation)
{
    const std::string erid = Protocol::Game::ArchiveExtensions::Pack(item.Erid);
    if (slot < 0)
        Link.Raw(FMI_CTOS_ER_ITEM_TRANSPORT, operation, 0, 0, erid,
                 Format("4708 {{{0}}} ışınlanma taşı ERID {1}", operation, item.Erid));
    else
        Link.Raw(FMI_CTOS_ER_ITEM_MUL_TRANSPORT, operation, uint16_t(slot), 0, erid,
                 Format("4734 {{{0}, {1}}} çok noktalı taş ERID {2}", operation, slot, item.Erid));
}

void ZelkTransferStone::OnEvent(const Net::NetEvent& e)
{
    if (const auto* single = Is(e, FMI_STOC_ITEM_TRANSPORT_RET))
        OnAnswer(*single, -1);
    else if (const auto* multi = Is(e, FMI_STOC_ITEM_MUL_TRANSPORT_RET))
        OnAnswer(*multi, multi->Para3);
}

// Result is raised whether or not a notice is shown, and for both outcomes. A successful journey
// gets no box, and neither does a recording whose data is too short to read.
void ZelkTransferStone::OnAnswer(const Protocol::Game::SPackMessage& m, int32_t slot)
{
    // Only 1 is success. The failure box needs exactly 0, so another value reaches Result as a
    // failure without a box.
    const bool done = m.Para2 == 1;
    if (Notices::Shows(&Link)) {
        if (m.Para2 == 0 && m.Para1 <= Travelled)
            Box(m.Para1 == Travelled ? GoFailText : RecordFailText);
        else if (const auto place = done && m.Para1 == Remembered ? RecordedPlace(m.Data, slot) : std::nullopt)
            Box(RecordOkText, RecordOk(place->Phy, place->X, place->Z));
    }
    Ev(Format("{0} {{{1}, {2}{3}}}", m.Cmd, m.Para1, m.Para2, slot < 0 ? "" : Format(", {0}", slot)));
    Result.Raise(m.Para1, done, slot);
}

}
