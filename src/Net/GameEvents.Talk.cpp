/*
 * Reads what NPCs and other speakers send and turns it into events. Each reader decodes the body
 * and the Para fields of one message and posts the result to the reporter. An inquiry comes in two
 * forms, which Para2 tells apart, and goes on to one of two local helpers. Bodies of an inquiry or
 * a chat that cannot be decoded end in a warning instead of an event, while short trade and say
 * messages fall back to defaults. Nothing is kept from one call to the next.
 */
#include "Net/GameEvents.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Net/ZelkDevLog.h"

/// NPCs, their shops, and chat.
namespace Zelk::Net {

using namespace Protocol::Game;
using Base::LoadOr;

namespace {

constexpr uint16_t PlainText = 1, Page = 3;    // forms of an inquiry

void DialogPage(const SPackMessage& msg, NetReporter& to)
{
    NpcChatInfo page;
    ArchiveReader reader(msg.Data);
    try {
        page.Read(reader);
    } catch (const std::exception& error) {
        return to.Warn("SHOWINQUIRYDLG okunamadı: {0}", error.what());
    }
    // The ids are copied into texts here because the options themselves are moved into the event
    // below.
    std::vector<std::string> options;
    for (const DialogOption& option : page.Options)
        options.push_back(std::to_string(option.TextId));
    to.Write(reader.Remaining() > 0,
             Base::Format("GS ← SHOWINQUIRYDLG NPC={0} chatType={1} kip={2} metin={3} seçenekler=[{4}]", page.NpcCrid, msg.Para3,
                          page.DispMode, page.ReplyTextId, Base::Join(options, ",")));
    to.Post(DialogPageEvent{page.NpcCrid, msg.Para3, page.DispMode, page.PortraitId, std::move(page.Options), page.ReplyTextId,
                            std::move(page.ReplyParams), reader.Remaining()});
}

void DialogString(const SPackMessage& msg, NetReporter& to)
{
    constexpr size_t HeaderSize = 8, MostUnits = 233;
    // Exactly 8 bytes are enough and leave no text; with fewer, the two loads and the substr below
    // would reach past the end.
    if (msg.Data.size() < HeaderSize)
        return to.Warn("GS ← SHOWINQUIRYDLG {{1}} kısa ({0} B)", msg.Data.size());
    DialogStringEvent text{.NpcCrid = Base::Load<int32_t>(msg.Data, 0),
                           .TextId = Base::Load<uint32_t>(msg.Data, 4),
                           .Text = Base::FromUtf16Bytes(std::string_view(msg.Data).substr(HeaderSize, 2 * MostUnits)),
                           .ChatType = msg.Para3};
    // Cuts at the first zero: "ab", a zero and "cd" become "ab". Without a zero, find gives npos
    // and min keeps the whole length.
    text.Text.resize(std::min(text.Text.size(), text.Text.find('\0')));
    to.Log("GS ← SHOWINQUIRYDLG düz dize #{0}: '{1}'", text.TextId, text.Text);
    to.Post(std::move(text));
}

}

void GameEvents::Inquiry(const SPackMessage& msg, NetReporter& to)
{
    if (msg.Para2 == Page)
        DialogPage(msg, to);
    else if (msg.Para2 == PlainText)
        DialogString(msg, to);
    else
        to.Log("GS ← SHOWINQUIRYDLG para2={0} (bilinmeyen) {1} B", msg.Para2, msg.Data.size());
}

void GameEvents::InquiryEnd(const SPackMessage&, NetReporter& to)
{
    to.Log("GS ← INQUIRYEND");
    to.Post(DialogEndEvent{});
}

void GameEvents::Trade(const SPackMessage& msg, NetReporter& to)
{
    // Para1 alone decides that the trade is over; the body is not looked at then.
    if (msg.Para1 == 1) {
        to.Log("GS ← NPC_TRADEACTION bitti (13121 {1})");
        return to.Post(TradeEndEvent{});
    }
    constexpr size_t HeaderSize = 12;
    // A body that is too short still gives an event: the price factor falls back to 1, so prices
    // stay as they are, and the ids fall back to 0.
    TradeEvent trade{.Pages = msg.Para2,
                     .NpcType = msg.Para3,
                     .Group = LoadOr<uint32_t>(msg.Data, 4, 0),
                     .PricePara = LoadOr<float>(msg.Data, 0, 1),
                     .TitleTextId = LoadOr<uint32_t>(msg.Data, 8, 0)};
    const size_t titles = msg.Para2 == NoPara ? 0 : msg.Para2;
    // Stops at the promised number or at the last full id, whichever comes first. With Para2 = 3
    // and a body of 20 bytes, the ids at 12 and 16 are read and the third is left out.
    for (size_t at = HeaderSize; trade.PageTitleIds.size() < titles && at + 4 <= msg.Data.size(); at += 4)
        trade.PageTitleIds.push_back(Base::Load<uint32_t>(msg.Data, at));
    to.Log("GS ← NPC_TRADEACTION sayfa={0} tür={1} grup={2} çarpan={3:0.###} başlık={4}", trade.Pages, trade.NpcType, trade.Group,
           trade.PricePara, trade.TitleTextId);
    to.Post(std::move(trade));
}

void GameEvents::Chat(const SPackMessage& msg, NetReporter& to)
{
    ChatStoC chat;
    try {
        chat = ChatStoC::Parse(msg.Data);
    } catch (const std::exception& error) {
        return to.Warn("CHAT okunamadı ({0} B): {1}", msg.Data.size(), error.what());
    }
    // The speaker's name shows only in a verbose log, and the text passes through ChatText; the
    // event below carries both unchanged.
    to.Log("GS ← CHAT [{0}] {1} (CRID {2}): {3}", chat.Channel, ZelkDevLog::Verbose() ? chat.SpeakerName : "", chat.SpeakerCrid,
           ZelkDevLog::ChatText(chat.Text));
    to.Post(ChatEvent{std::move(chat)});
}

void GameEvents::NpcSay(const SPackMessage& msg, NetReporter& to)
{
    // Para1 is the upper half of the id and Para2 the lower: 1 and 2 give 65538.
    NpcSayEvent say{.Crid = uint32_t(msg.Para1) << 16 | msg.Para2};
    // With 0 the body is the text itself, otherwise it begins with the id of a text.
    if (msg.Para3 == 0)
        say.Text = WholeText(msg.Data);
    else
        say.TextId = LoadOr<uint32_t>(msg.Data, 0, 0);
    to.Post(std::move(say));
}

}
