/*
 * Turns kill and drop messages from the server into notices for the player. OnKilled sorts a kill
 * by its kind and by whether the victim is the own character, keeps the other party's name when
 * another player was involved, and then composes a chat line. OnDropped walks a packed list and
 * shows one floating notice for each entry it can read in full. Both are called from Inject.
 */
#include "Features/Combat/ZelkPk.h"
#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"

// Who has killed whom, and what the own character has lost by its death.
namespace Zelk::Game {

using Base::Format;
using UI::ZelkNotice::Fill;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Kind;

namespace {

enum KillKind : int32_t { ByNpc, ByPlayer, ByMe };

constexpr uint32_t YouKilledText = 21451, CrimeText = 21450, KilledByText = 21447, AtPeaceText = 21449, InFightText = 21448;
constexpr uint32_t KilledByNpcText = 31800, TeammateText = 31801, DroppedText = 9625;

void Tell(uint32_t id, const std::string& text)
{
    UI::ZelkNoticeOut::Show(Kind::Chat, "pk", text, Format("{0}:I.PK.OLDURME", id));
}
std::string InRed(const std::string& text) { return "&2255000000" + text + "&199"; }

// The name stays empty when there is no team to ask or the victim isn't in it; the line is shown
// all the same.
std::string TeammateKilled(uint32_t victim, std::string_view killer)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    const auto* member = systems && systems->Team() ? systems->Team()->Member(victim) : nullptr;
    return Fill(T(TeammateText), {member ? member->Name : "", killer});
}

// An unknown NPC gives an empty string, which OnKilled takes as nothing to tell. A name in the
// table itself goes before its text id.
std::string NameOfNpc(uint32_t excelId)
{
    const ZelkNpcText* npc = ZelkTexts::Npc(excelId);
    return !npc ? "" : npc->Name.empty() ? T(npc->NameTextId) : npc->Name;
}

}

void ZelkPk::OnKilled(const Net::PlayerKilledEvent& e)
{
    KillMessages++;
    // Compared by global id, since the event carries no crid. False as long as SelfInit is
    // missing.
    const bool isMe = client && client->SelfInit && client->SelfInit->IdCard == e.VictimGlobalId;
    if (e.Kind == ByMe) {
        LastVictim = e.Name;
        Note("'" + e.Name + "' öldürüldü (13702 {2})");
        YouKilled.Raise(e.Name);
        Tell(YouKilledText, InRed(Fill(T(YouKilledText), {e.Name}) + T(CrimeText)));
    } else if (e.Kind == ByPlayer && isMe) {
        LastKiller = e.Name;
        Note("'" + e.Name + "' seni öldürdü (13702 {1})");
        KilledBy.Raise(e.Name);
        // The ending depends on the own mode at the time of the message: one text at peace,
        // another in a fighting mode.
        Tell(KilledByText, InRed(Fill(T(KilledByText), {e.Name}) + T(SelfMode() & PkMode::Peace ? AtPeaceText : InFightText)));
    } else if (e.Kind == ByPlayer) {
        Note(Format("takım arkadaşın ({0}) '{1}' tarafından öldürüldü", e.VictimGlobalId, e.Name));
        Tell(TeammateText, InRed(TeammateKilled(e.VictimGlobalId, e.Name)));
    } else if (const std::string npc = e.Kind == ByNpc ? NameOfNpc(e.NpcExcelId) : ""; !npc.empty()) {
        Tell(isMe ? KilledByNpcText : TeammateText,
             isMe ? Fill(T(KilledByNpcText), {npc}) : TeammateKilled(e.VictimGlobalId, npc));
    }
}

void ZelkPk::OnDropped(std::string_view payload)
{
    using UI::ZelkRollMsg::Combine;
    // The count is an int32 at byte 1 and entries start at byte 5, each an int32 item id and a
    // uint16 amount. The size check stops a count that promises too much: 17 bytes hold the
    // entries at 5 and 11, so a count of 3 still shows two.
    constexpr size_t countAt = 1, listAt = 5, entrySize = 6;
    int32_t left = Base::LoadOr<int32_t>(payload, countAt, 0);
    for (size_t at = listAt; left > 0 && at + entrySize <= payload.size(); at += entrySize, left--) {
        const std::string amount = std::to_string(Base::Load<uint16_t>(payload, at + 4));
        const std::string item = UI::ZelkRollMsg::ItemName(Base::Load<int32_t>(payload, at));
        UI::ZelkNoticeOut::Show(Kind::Floating, "pk", Combine(Combine(T(DroppedText), amount, 1), item, 2), "9625:I.PK.DUSURME");
    }
}

}
