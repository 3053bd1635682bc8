/*
 * Turns the results of guild actions into texts for the player. Error codes and operation numbers
 * index two tables of text ids, where 0 means that there is nothing to say. OnError shows a
 * warning and raises Error, while ShowOk chooses by operation between a warning, a chat line or
 * both, reading names, ids and values from the message body. Changes to the guild's belongings go
 * on to ShowBelongings, which checks the body first. Warn and Line are the two ways out to the
 * screen.
 */
#include "Features/Social/ZelkGuild.h"

#include "Base/Bytes.h"
#include "Base/ConfigKey.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Game::ZelkTexts::Literal;
using UI::ZelkNoticeOut::CFormat;
using UI::ZelkNoticeOut::Kind;
using UI::ZelkNoticeOut::T;
namespace Rules = UI::ZelkW5GuildTexts;

namespace {

// clang-format off
constexpr uint32_t ErrorTexts[] = {    // by CorpsErr, ten in a line
    0,     0,     9615,  9611,  9609,  9608,  9613,  0,     0,     11570,
    0,     0,     11581, 90738, 90880, 25634, 11587, 25659, 25657, 11596,
    25625, 11562, 25641, 11595, 11589, 11561, 25653, 11566, 0,     25635,
    11556, 11573, 0,     0,     11579, 11569, 11563, 11568, 25639, 11564,
    25646, 11565, 11582, 11557, 11555, 11593, 11560, 25631, 25631, 25651,
    25623, 90741, 90739, 90786, 25642, 25644, 25658, 25640, 25643, 25629,
    25656, 25628, 25652, 25648, 0,     25647, 25650, 25630, 25636, 66298,
    66299, 66300, 66301, 66302, 66303, 81584, 0,     78384, 81585, 81586,
    81587, 25653,
};
// The position is the operation number, so zeros must stay as placeholders: entry 4 is 11558, and
// taking out the 0 at 3 would shift all that follow.
constexpr uint32_t OkTexts[] = {    // by CorpsOp
    11572, 11559, 25626, 0,     11558, 11592, 11576, 11577, 11574, 0,
    0,     0,     11586, 11554, 11591, 11580, 11552, 0,     11567, 11594,
    11590, 25638, 25627, 78381, 91868, 91869, 0,     0,     0,     0,
    0,     25645, 11588, 11571, 11553,
};
// clang-format on

constexpr uint32_t JoinedLine = 91863, YouExpelledLine = 91864, LeftLine = 91865, ExpelledLine = 91866, YouLeftLine = 91867;
constexpr uint32_t AlliedText = 25624, UnalliedText = 25649, FlagRaisedLine = 25633, FlagOverLine = 25654;

std::string NameIn(std::string_view body)
{
    // UTF-16 text has an even number of bytes, so an odd body counts as having no name.
    std::string name = body.size() % 2 ? "" : Base::FromUtf16Bytes(body);
    // Cuts the zero padding at the end. If there is nothing but zeros, find_last_not_of gives
    // npos, and npos + 1 wraps to 0, which erases everything.
    name.erase(name.find_last_not_of('\0') + 1);
    return name;
}

}

// The size check covers codes that the table doesn't know: it ends at 81, so 82 gives 0.
uint32_t ZelkGuild::ErrorTextId(uint16_t code) { return code < std::size(ErrorTexts) ? ErrorTexts[code] : 0; }
uint32_t ZelkGuild::OkTextId(uint16_t op) { return op < std::size(OkTexts) ? OkTexts[op] : 0; }
std::string ZelkGuild::InviteText(const CorpsInvite& invite)
{
    return UI::ZelkRollMsg::Combine(T(InviteTextId), Literal(invite.LeaderName), 1);
}

std::string ZelkGuild::ErrorText(uint16_t code, int32_t param)
{
    const uint32_t id = ErrorTextId(code);
    if (id == 0)
        return {};
    const std::string number = std::to_string(param);
    // A negative param means that there is no number and leaves the text as it is. Otherwise both
    // styles of placeholder are filled: with 30, "%d" and "&001" each become "30".
    return param < 0 ? T(id) : Base::Replace(Base::Replace(T(id), "&001", number), "%d", number);
}

void ZelkGuild::OnError(uint16_t code)
{
    _levelUp.Reset();
    // Stays -1 except for the two codes below, whose texts need a number from the rules.
    int32_t param = -1;
    if (code == CorpsErr::GiveLeaderCooldown)
        param = Rules::GiveLeaderCooldownMinutes();
    else if (code == CorpsErr::JoinLowLevelLeader)
        param = Rules::CfgInt("JoinCorpsMinLevel"_key, 0);
    const std::string text = ErrorText(code, param);
    Ev(Format("13839 hata {0}: {1}", code, text.empty() ? "(orijinal metin göstermiyor)" : text), true);
    Tell(Kind::Warning, "lonca", text, Format("{0}:I.LONCA.HATA", ErrorTextId(code)));
    // Raised for codes without a text as well; listeners then get an empty string.
    Error.Raise(code, text);
}

void ZelkGuild::Warn(uint32_t id, const std::string& text) const
{
    // Lets callers pass the id of an operation without a text: 0 shows nothing.
    if (id != 0)
        Tell(Kind::Warning, "lonca", text, Format("{0}:I.LONCA.BASARI", id));
}

void ZelkGuild::Line(uint32_t id, const std::string& text, ChatChannel channel) const
{
    UI::ZelkNoticeOut::ShowChat(&Link, "lonca", text, Format("{0}:I.LONCA.BASARI", id), uint16_t(channel));
}

void ZelkGuild::ShowOk(uint16_t op, uint16_t para3, const std::string& body)
{
    const uint32_t usual = OkTextId(op);
    // The usual warning is shown in any case; the chat line with the name is added only if the
    // body holds one.
    const auto withName = [&](uint32_t line, ChatChannel channel) {
        Warn(usual, T(usual));
        if (const std::string name = NameIn(body); !name.empty())
            Line(line, CFormat(T(line), {Literal(name)}), channel);
    };
    switch (op) {
    case CorpsOp::Join: return withName(JoinedLine, ChatChannel::Corps);
    case CorpsOp::DeleteMember: return withName(YouExpelledLine, ChatChannel::System);
    // Here para3 tells the two cases apart: 1 for a member who left, any other value for one who
    // was expelled.
    case CorpsOp::DelMemberInfo: return withName(para3 == 1 ? LeftLine : ExpelledLine, ChatChannel::Corps);
    case CorpsOp::Leave: return withName(YouLeftLine, ChatChannel::System);
    case CorpsOp::ApplyFriend:    // with a guild's id it is that guild's request, which a window asks about
        return body.size() == 4 ? void() : Warn(usual, T(usual));
    case CorpsOp::AddFriend:
    case CorpsOp::DelFriend:
        // Eight bytes are two guild ids, at offsets 0 and 4, whose names fill the text in that
        // order. With any other size the texts without names are used.
        if (const uint32_t nameless = op == CorpsOp::AddFriend ? AlliedText : UnalliedText; body.size() != 8)
            return Warn(nameless, T(nameless));
        return Warn(usual, CFormat(T(usual), {Literal(CorpsNameById(Base::Load<uint32_t>(body))),
                                              Literal(CorpsNameById(Base::Load<uint32_t>(body, 4)))}));
    // With para3 of 1 nothing is shown.
    case CorpsOp::NoticeFlagStart: return para3 == 1 ? void() : Line(FlagRaisedLine, T(FlagRaisedLine), ChatChannel::Corps);
    case CorpsOp::NoticeFlagOver: return Line(FlagOverLine, T(FlagOverLine), ChatChannel::Corps);
    case CorpsOp::NoticePoint:
    case CorpsOp::NoticeMoney:
    case CorpsOp::NoticeLevelUpItem: return ShowBelongings(op, para3, body);
    case CorpsOp::TextMsg:
        // The body brings its own text id and, after it, a value, where -1 means that the text
        // takes none. Anything below 8 bytes is ignored.
        if (body.size() >= 8) {
            const auto id = Base::Load<uint32_t>(body);
            const auto value = Base::Load<int32_t>(body, 4);
            Warn(id, value == -1 ? T(id) : UI::ZelkRollMsg::Combine(T(id), std::to_string(value), 1));
        }
        return;
    // Operations outside the table get id 0, so Warn stays silent.
    default: return Warn(usual, T(usual));
    }
}

void ZelkGuild::ShowBelongings(uint16_t op, uint16_t para3, const std::string& body)
{
    try {    // all three have the same layout, and the line itself would forgive a name that is cut short
        // Parsed only to see whether the body is complete; the result is thrown away. A body that
        // is too short throws, and the notice is then logged instead of shown. A point notice with
        // para3 of 1 skips this check.
        if (op != CorpsOp::NoticePoint || para3 != 1)
            CorpsMessages::ParsePointNotice(body);
    } catch (const ArchiveUnderflowException&) {
        return Ev("13839 bildirim gövdesi bozuk: ArchiveUnderflowException", true);
    }
    // NoticeLine may return nothing, and then no line appears. Otherwise its GuildChannel flag
    // chooses between the guild's chat and the system's.
    if (const auto line = Rules::NoticeLine(op, para3, body, &T))
        Line(line->Id, line->Text, line->GuildChannel ? ChatChannel::Corps : ChatChannel::System);
}

}
