/*
 * Decodes the server's messages for the whole screen and passes them on as log lines, events and
 * notices. OnEvent sends property updates to one handler and picks the others by command number;
 * each checks the payload's size before it reads fixed offsets. Announcements take a longer way:
 * OnPublicMessage finds the text, Announce chooses the places, and Say raises the event and tells
 * the player. Effects on the picture start only when this connection owns the screen. Text and
 * CorpsName can be replaced, so announcements can be built without the game's own tables.
 */
#include "Game/Modules/ZelkScreenMsgs.h"

#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Character/ZelkScriptAction.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Formats/IO/ByteReader.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Grafik/ZelkSceneHdr.h"
#include "Presentation/Grafik/ZelkSceneZonke.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Game {

using Base::Format;
using Base::Load;
using Base::Refusal;
using UI::ZelkUiNotify::Kind;
using namespace Protocol::Game::FmiCmd;
namespace ZelkNoticeOut = UI::ZelkNoticeOut;

namespace {

// Without a running guild feature the name is empty, and the news is still built.
std::string KnownCorps(uint32_t corps)
{
    auto* guild = Systems::Running<Social::ZelkGuild>();
    return guild ? guild->CorpsNameOf(corps) : "";
}

// Several places share one style of notice: Publish, DropItem, ActivityScroll and NewPublic all
// become Status. Say puts the exact place into the notice's key, so they can still be told apart.
Kind NoticeOf(ZelkScreenMsgs::PublicKind kind)
{
    using PublicKind = ZelkScreenMsgs::PublicKind;
    switch (kind) {
    case PublicKind::Chat: return Kind::Chat;
    case PublicKind::OpWarn: return Kind::Warning;
    case PublicKind::Ball: return Kind::Floating;
    default: return Kind::Status;
    }
}

}

// Both kinds are frequent and must be asked for: Message brings the object commands that OnAction
// reads, Property the updates for OnProperties.
ZelkScreenMsgs::ZelkScreenMsgs(Systems::ZelkLink& link)
    : ZelkModule(link, {Hears::Message, Hears::Property}), Text(&ZelkNoticeOut::T), CorpsName(&KnownCorps)
{}

bool ZelkScreenMsgs::IsOwnScreen() const { return ZelkNoticeOut::Shows(&Link); }

void ZelkScreenMsgs::OnEvent(const Net::NetEvent& e)
{
    if (const auto* properties = e.As<Net::PropUpdateEvent>())
        return OnProperties(*properties);
    const auto* raw = e.As<Net::RawGameEvent>();
    if (!raw)
        return;
    switch (const SPackMessage& m = raw->Msg; m.Cmd) {
    case FMI_STOC_PUBLIC_MESSAGE: return OnPublicMessage(m);
    case FMI_STOC_CLOSE_RETURN: return OnKick(m);
    case FMI_STOC_ER_CMD_PLAYER_ZONKED: return OnZonked(m);
    case FMI_STOC_BIRTHSCENE_PLAYER_NUM: return OnVillages(m);
    case FMI_STOC_OPEN_PLAYER_PANEL: return OnLetter(m);
    case FMI_STOC_SHOCK_MSG: return OnShock(m);
    case FMI_STOC_CHANGE_HDR_INFO: return OnHdr(m);
    case FMI_STOC_RECEIVECOMMAND: return OnAction(m);
    default: return;
    }
}

// ---- announcements

/// Kinds from 10 on bring a text's id, or news of a guild, in place of a text.
void ZelkScreenMsgs::OnPublicMessage(const SPackMessage& m)
{
    constexpr uint16_t corps = 10, corpsNews = 12, plainEnd = 6, corpsEnd = 20;
    const uint16_t kind = m.Para1;
    // Kinds 0 to 5 and 10 to 19 pass. From 10 on the payload begins with a number of four bytes,
    // which is loaded below without another check. Kinds 16 to 19 are logged, but Announce has no
    // place for them.
    if (kind >= corpsEnd || (kind >= plainEnd && kind < corps) || (kind >= corps && m.Data.size() < 4))
        return;
    std::string text;
    // Guild news has its code in Para3, the guild in the first four bytes and a second guild in
    // the next four. The second may be missing and is then 0xFFFFFFFF.
    if (kind == corpsNews)
        text = CorpsNewsText(m.Para3, Load<uint32_t>(m.Data), Base::LoadOr<uint32_t>(m.Data, 4, 0xFFFFFFFF));
    else if (kind >= corps)
        text = Text(Load<uint32_t>(m.Data));
    else
        text = Base::FromUtf16Bytes(m.Data);
    // Cuts the text at its first NUL. Without one, find returns npos, the smaller value is the
    // size, and nothing changes.
    text.resize(std::min(text.find('\0'), text.size()));
    Ev(Format("13402 {{{0}, {1}, {2}}} {3}", kind, m.Para2, m.Para3, text));
    Announce(kind, m.Para2, text, m.Para3);
}

void ZelkScreenMsgs::Announce(uint16_t kind, uint16_t show, const std::string& text, uint16_t p3)
{
    // For the kinds with two places, 0 means the first, 1 the second and 2 both; other values
    // choose neither. Kind 5 differs: its second place wants exactly 1, so 2 shows only the ball.
    const bool inFirst = show == 0 || show == 2, inSecond = show == 1 || show == 2;
    const auto say = [&](bool isWanted, PublicKind where) {
        if (isWanted)
            Say(where, text, p3);
    };
    switch (kind) {
    case 0:
    case 10:
        say(inFirst, PublicKind::Publish);
        say(inSecond, PublicKind::Chat);
        break;
    case 1:
    case 11: say(true, PublicKind::OpWarn); break;
    case 12:
        // News goes to both places whatever `show` says. Its p3 was the news code and is already
        // used up, so subscribers get 0.
        Say(PublicKind::Publish, text, 0);
        Say(PublicKind::Chat, text, 0);
        break;
    case 3:
        say(inFirst, PublicKind::DropItem);
        say(inSecond, PublicKind::Chat);
        break;
    case 13: say(true, PublicKind::DropItem); break;
    case 4:
    case 14:
        say(inFirst, PublicKind::ActivityScroll);
        say(inSecond, PublicKind::Ball);
        break;
    case 5:
        say(inFirst, PublicKind::Ball);
        say(show == 1, PublicKind::NewPublic);
        break;
    case 15:
        say(inFirst, PublicKind::NewPublic);
        say(inSecond, PublicKind::Ball);
        break;
    default: break;
    }
}

void ZelkScreenMsgs::Say(PublicKind kind, const std::string& text, uint16_t p3)
{
    // An empty text raises no event and shows no notice. News with an unknown code ends here,
    // because CorpsNewsText returns an empty string for it.
    if (text.empty())
        return;
    PublicMessage.Raise(kind, text, p3);
    Tell(NoticeOf(kind), "duyuru", text, "13402:" + Base::EnumName(kind));
}

std::string ZelkScreenMsgs::CorpsNewsText(uint32_t code, uint32_t corps, uint32_t other)
{
    const auto nameOf = [this](uint32_t id) { return Game::ZelkTexts::Literal(CorpsName(id)); };
    const auto news = [&](uint32_t text) { return ZelkNoticeOut::CFormat(Text(text), {nameOf(corps)}); };
    const auto newsOfTwo = [&](uint32_t text, uint32_t second) {
        return ZelkNoticeOut::CFormat(Text(text), {nameOf(corps), nameOf(second)});
    };
    switch (code) {
    case 0: return news(20709);
    case 3: return news(20712);
    case 4: return news(20713);
    case 7: return news(20421);
    case 8: return newsOfTwo(20422, corps);
    // This text has two places for a name, and both get the same guild; codes 10 and 11 fill the
    // second from `other`.
    case 9: return news(20273);
    case 10: return newsOfTwo(20705, other);
    case 11: return newsOfTwo(20706, other);
    case 12: return news(20707);
    default: return {};
    }
}

namespace {
constexpr uint32_t ClosedText = 34971, KickedText = 35705;
}

void ZelkScreenMsgs::OnKick(const SPackMessage& m)
{
    const std::string text = KickText(m.Para1, m.Para2);
    Ev(Format("13395 atılma {{{0}, {1}}}: {2}", m.Para1, m.Para2, Base::Replace(text, "\n", " / ")));
    // The key uses the same test of Para1 as KickText, so the number in it matches the text that
    // was chosen.
    Tell(Kind::Modal, "sistem", text, Format("{0}:I.ATILMA", m.Para1 == 1 ? KickedText : ClosedText));
    Kicked.Raise(m.Para2, text);
}

std::string ZelkScreenMsgs::KickText(int32_t para1, int32_t kickType)
{
    using ZelkNoticeOut::T;
    constexpr uint32_t lastLine = 35707, loginAgain = 35623, askForHelp = 35706;
    if (para1 != 1)
        return T(ClosedText);
    // Kinds 1 to 8 have consecutive texts: kind 3 gives 35691 + 3 = 35694. Kinds 9 and 12 have
    // their own, and every other number falls back to 35704 with the advice to log in again.
    const auto reason = [&]() -> std::pair<uint32_t, uint32_t> {    // and what to do
        switch (kickType) {
        case 1:
        case 2:
        case 3:
        case 4:
        case 5:
        case 8: return {35691 + uint32_t(kickType), loginAgain};
        case 6:
        case 7: return {35691 + uint32_t(kickType), askForHelp};
        case 9: return {35703, askForHelp};
        case 12: return {25485, loginAgain};
        default: return {35704, loginAgain};
        }
    }();
    // The kind's number is formatted into the first line beside the reason; the advice and the
    // closing line follow on lines of their own.
    return ZelkNoticeOut::CFormat(T(KickedText), {T(reason.first), kickType}) + "\n" + T(reason.second) + "\n" + T(lastLine);
}

void ZelkScreenMsgs::OnLetter(const SPackMessage& m)
{
    if (m.Para1 != LetterPanel || m.Data.size() < 4)
        return;
    std::vector<uint32_t> pages;
    // The title takes the first four bytes and each page four more. An incomplete end is ignored:
    // 14 bytes give a title and two pages.
    for (size_t at = 4; at + 4 <= m.Data.size(); at += 4)
        pages.push_back(Load<uint32_t>(m.Data, at));
    const uint32_t title = Load<uint32_t>(m.Data);
    Ev(Format("13523 {{154}} mektup: başlık {0}, {1} sayfa", title, pages.size()));
    LetterRequested.Raise(title, pages);
}

// ---- the picture

void ZelkScreenMsgs::OnZonked(const SPackMessage& m)
{
    if (m.Data.size() != 4)
        return;
    const uint32_t seconds = Load<uint32_t>(m.Data);
    Ev(Format("13227 sersemleme {0} sn", seconds));
    // Raised on every connection; only the effect below needs the own screen. OnShock and OnHdr
    // keep the same order.
    Zonked.Raise(seconds);
    if (IsOwnScreen())
        Grafik::ZelkSceneZonke::Start(seconds);
}

void ZelkScreenMsgs::OnShock(const SPackMessage& m)
{
    if (m.Para1 != 0 || m.Data.size() < 12)
        return;
    const float amplitude = Protocol::Game::Finite(Load<float>(m.Data)), time = Protocol::Game::Finite(Load<float>(m.Data, 4)),
                frequency = Protocol::Game::Finite(Load<float>(m.Data, 8));
    Ev(Format("13795 sarsıntı A {0:0.##} T {1:0.##} f {2:0.##}", amplitude, time, frequency));
    ShockReceived.Raise(amplitude, time, frequency);
    if (IsOwnScreen())
        ZelkFollowCamera::Shock(amplitude, time, frequency);
}

void ZelkScreenMsgs::OnHdr(const SPackMessage& m)
{
    const auto info = ParseHdr(m.Data);
    if (!info)
        return;
    Ev(Format("13830 HDR kip {0}, {1} ms, sahne {2}", info->Mode, info->Delay, uint8_t(info->SceneRaw)));
    Hdr.Raise(*info);
    if (IsOwnScreen())
        Grafik::ZelkSceneHdr::Start(*info);
}

std::optional<ZelkScreenMsgs::HdrInfo> ZelkScreenMsgs::ParseHdr(std::string_view payload)
{
    // Seven floats, three numbers, seven floats and one number make 28 + 12 + 28 + 4 = 72 bytes.
    // The reader moves on with each call, so the order of the reads below is the layout of the
    // message and must stay as it is.
    if (payload.size() < 72)
        return std::nullopt;
    Formats::IO::ByteReader in(payload);
    HdrInfo info;
    for (float& value : info.Start)
        value = in.F32();
    info.Delay = in.U32();
    info.SceneRaw = in.U32();
    info.Mode = in.I32();
    for (float& value : info.End)
        value = in.F32();
    info.EndDelay = in.U32();
    return info;
}

// ---- units

void ZelkScreenMsgs::OnAction(const SPackMessage& m)
{
    if (m.Para1 != Protocol::Game::Nucl::NUCL_DO_ACTION || m.Data.size() < 16)
        return;
    const uint32_t crid = Load<uint32_t>(m.Data);
    const int32_t action = Load<int32_t>(m.Data, 8);
    Ev(Format("NUCL_DO_ACTION CRID {0} eylem {1}", crid, action));
    // Here the event too is kept to the own screen; another connection only logs the action.
    if (!IsOwnScreen())
        return;
    UnitAction.Raise(crid, action);
    Character::ZelkScriptAction::Play(crid, action);
}

void ZelkScreenMsgs::OnProperties(const Net::PropUpdateEvent& e)
{
    const Net::PropValue* scaling = e.TryGet(ScalingProp);
    if (!scaling || scaling->Raw.size() < 8)
        return;
    // The duration comes first in the payload and the scale second; the log line prints them the
    // other way round.
    const float seconds = Protocol::Game::Finite(Load<float>(scaling->Raw)),
                scale = Protocol::Game::Finite(Load<float>(scaling->Raw, 4));
    Ev(Format("NUPL 144 ölçek CRID {0}: {1:0.###} / {2:0.##} sn", e.Crid, scale, seconds));
    UnitScaling.Raise(e.Crid, seconds, scale);
}

// ---- villages

void ZelkScreenMsgs::OnVillages(const SPackMessage& m)
{
    // Each message replaces the whole list, on every connection. The log line and the
    // recommendation use the new counts, but VillageCounts is raised only for the own screen.
    LastVillageCounts.clear();
    for (size_t at = 0; at + 4 <= m.Data.size(); at += 4)
        LastVillageCounts.push_back(Load<int32_t>(m.Data, at));
    Ev(Format("13251 köy nüfusları [{0}], öneri {1}", Base::Listed(LastVillageCounts),
              RecommendedVillage(LastVillageCounts, NumBirthScenes())));
    if (IsOwnScreen())
        VillageCounts.Raise(LastVillageCounts);
}

Refusal ZelkScreenMsgs::ChooseVillage(int32_t index)
{
    if (!Link.InWorld)
        return "oyunda değil";
    // The range check comes before the cast to uint16_t, which would turn -1 into 65535.
    if (index < 0 || index >= MaxVillages)
        return "köy 0–3";
    Link.Raw(FMI_CTOS_ER_SET_INTO_SCENEID, uint16_t(index), 1, None, {}, Format("4779 köy {0}", index));
    return {};
}

int32_t ZelkScreenMsgs::RecommendedVillage(const std::vector<int32_t>& counts, int32_t numBirthScenes)
{
    if (counts.empty())
        return -1;
    // Only villages that are both open and counted take part, and the first of equals wins. Counts
    // of 30, 12, 12 and 5 with three birth scenes give index 1, as the fourth village is left out.
    const size_t villages = std::min(size_t(std::clamp(numBirthScenes, 0, MaxVillages)), counts.size());
    return int32_t(std::min_element(counts.begin(), counts.begin() + ptrdiff_t(villages)) - counts.begin());
}

// The limits belong to the higher step: 99 players give 1, 100 give 2 and 200 give 3.
int32_t ZelkScreenMsgs::VillageStatus(int32_t players) { return players < 0 ? 4 : players < 100 ? 1 : players < 200 ? 2 : 3; }

int32_t ZelkScreenMsgs::NumBirthScenes() { return ZelkFormulaCfg::Get("NumBirthScenes"_key, MaxVillages); }

}
