/*
 * Sends announcements that use up an item, and keeps the notice board in step with the server.
 * SuperEnounce lets EnounceRefusal judge the request first and sends it only if nothing speaks
 * against it; the outcome arrives later in OnEnounceResult. The board's requests change nothing
 * locally: Board and the interval follow the server's messages alone, and BoardChanged tells
 * listeners when they are worth reading.
 */
#include "Features/Chat/ZelkChatChannels.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Net/ZelkDevLog.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "Protocol/Game/World/BagMessages.h"

namespace Zelk::Chat {

using Base::Format;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {

// Texts of refusals.
constexpr uint32_t WhileTrading = 25284, NotInBag = 25283, NoName = 25279, NameTooLong = 25275, NoText = 92075,
                   TextTooLong = 25286, NameBlocked = 25280, TextBlocked = 25285;

}

// Takes the text by value, because EnounceRefusal may put another in its place, and that one is
// what gets sent.
Base::Refusal ZelkChatChannels::SuperEnounce(const ItemRef& item, std::string sendTo, std::string text, bool nameEntered,
                                             bool textEntered)
{
    int32_t type = 0;
    const uint32_t refusal = EnounceRefusal(item, sendTo, text, nameEntered, textEntered, type);
    // Must be asked before the refusal, which is 0 for an item that is no announcement item and
    // would otherwise let the request through.
    if (type == -1)
        return "ilan eşyası değil";
    if (refusal != 0) {
        Tell(UI::ZelkUiNotify::Kind::Floating, "ilan", UI::ZelkNoticeOut::T(refusal), Format("{0}:SOHBET.ILAN_EX", refusal));
        return Base::Refusal::Told(std::to_string(refusal));
    }
    const ChatCtoS request{.Channel = ChatChannel::Super,
                           .ListenerGlobalId = GlobalIdByName(sendTo),
                           .ListenerUserId = 0xFFFFFFFF,
                           .ListenerName = sendTo,
                           .Text = text,
                           .RoomId = CurrentRoomId(),
                           .NoticeType = uint8_t(type)};
    // The item's Erid goes along in two halves. EnounceSent is raised only once Send has accepted
    // the request; it says nothing yet of the server's answer.
    if (Base::Refusal no = Send(request, FeatureWire::High(item->Erid), FeatureWire::Low(item->Erid)))
        return no;
    EnounceSent.Raise(type);
    return {};
}

// Answers 0 when nothing speaks against the request, else the id of the text to show. The type is
// 0 if the trade or bag test already refused, and -1 for an item of the wrong kind.
uint32_t ZelkChatChannels::EnounceRefusal(const ItemRef& item, const std::string& sendTo, std::string& text, bool nameEntered,
                                          bool textEntered, int32_t& type)
{
    type = 0;
    // The hook may be unset, which counts as no trade window being open.
    if (Items::ZelkInventory::TradeWindowOpen && Items::ZelkInventory::TradeWindowOpen())
        return WhileTrading;
    if (!item || std::ranges::count(BagLimits::Panels, item->Panel) == 0)
        return NotInBag;
    type = Chat2Messages::EnounceExType(item->ExcelId);
    if (type == -1)
        return 0;
    // This type has a fixed text, so whatever was typed is replaced and counts as entered. The
    // length and word tests below still apply to the replacement.
    if (type == RoseSmallType) {
        text = UI::ZelkNoticeOut::T(SmallRoseText);
        textEntered = true;
    }
    // The order decides which refusal is told: an empty name together with an overlong text gives
    // NoName. The conditions are all worked out before the loop, so none may rely on an earlier
    // one having passed.
    const std::pair<bool, uint32_t> refusals[] = {
        {!nameEntered || sendTo.empty(), NoName}, {Base::Utf16Length(sendTo) > EnounceNameMax, NameTooLong},
        {!textEntered || text.empty(), NoText},   {Base::Utf16Length(text) > EnounceTextMax, TextTooLong},
        {Sensitive(sendTo), NameBlocked},         {Sensitive(text), TextBlocked}};
    for (const auto& [applies, refusal] : refusals)
        if (applies)
            return refusal;
    return 0;
}

bool ZelkChatChannels::Sensitive(std::string_view text)
{
    // A text beyond the limit counts as sensitive without the word filter being asked. The length
    // is in UTF-16 units, not in the bytes of the string.
    return Base::Utf16Length(text) > MaxPrivateChars || Game::ZelkWordFilter::IsHardcore(text);
}

void ZelkChatChannels::OnEnounceResult(const SPackMessage& m)
{
    using namespace Chat2Messages;
    // One command carries several kinds of roll messages, so only the listed results with Para2 of
    // 0 are passed on.
    if (m.Para2 != 0
        || !FeatureWire::Is(m, FMI_STOC_ITEM_ROLLMSG,
                            {RollEnounceOk, RollEnounceFail, RollSuperOk, RollSuperFail, RollSpanZoneOk, RollSpanZoneFail}))
        return;
    Ev(Format("13372 ilan sonucu {0}", m.Para1));
    EnounceResult.Raise(m.Para1);
}

// ---- the board

void ZelkChatChannels::BoardClear() { Link.Raw(FMI_CTOS_GS_SYSCALLCLEAR, None, None, None, {}, "duyuru panosu temizle"); }

void ZelkChatChannels::BoardAdd(std::string_view text, bool sendAll)
{
    // The flag marks the last line of a board. OnBoardLine waits for the same mark on the way
    // back, so a board sent in several lines needs sendAll on its final one.
    Link.Raw(FMI_CTOS_GS_ADDSYSCALL, sendAll ? Chat2Messages::SysCallLast : Chat2Messages::SysCallMore, None, None,
             FeatureWire::TerminatedText(text), Format("duyuru panosuna ekle: {0}", Net::ZelkDevLog::ChatText(text)));
}

void ZelkChatChannels::BoardTime(uint16_t seconds)
{
    Link.Raw(FMI_CTOS_GS_UPDATESYSCALLTIME, seconds, None, None, {}, Format("duyuru aralığı {0} sn", seconds));
}

// This is the only place here that empties Board; lines that arrive without a clearing before them
// are added to the old ones.
void ZelkChatChannels::OnBoardCleared(const SPackMessage&)
{
    Board.clear();
    BoardChanged.Raise();
}

void ZelkChatChannels::OnBoardLine(const SPackMessage& m)
{
    Board.push_back(Chat2Messages::ParseSysCallText(m.Data));
    // Listeners hear of the lines only after the last one, so they do not draw a board that is
    // half there.
    if (m.Para1 != Chat2Messages::SysCallLast)
        return;
    Ev(Format("duyuru panosu {0} satır", Board.size()));
    BoardChanged.Raise();
}

void ZelkChatChannels::OnBoardTime(const SPackMessage& m)
{
    BoardIntervalSeconds = m.Para1;
    BoardChanged.Raise();
}

}
