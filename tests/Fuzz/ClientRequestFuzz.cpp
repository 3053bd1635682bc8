/*
 * Reads the input as a chain of client messages and hands each message to the readers a server
 * would use, mostly without looking at its number first. The seeds are single messages made by the
 * matching writers, so that mutations start from well-formed requests. Readers of a bare payload
 * are mostly guarded one by one, while those that take the whole message run unguarded after them.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/MovementRecords.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/AutoPathMessages.h"
#include "Protocol/Game/World/BagMessages.h"
#include "Protocol/Game/World/GmMessages.h"
#include "Protocol/Game/World/ShortcutMessages.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Protocol/Game/World/TaskRequests.h"

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    // One writer serves all the messages it adds; the entries of a braced list are evaluated from
    // left to right, so the seeds come out the same on each run.
    HPackChainWriter w;
    const ChatCtoS chat{.Channel = ChatChannel::Super, .ListenerName = "A", .Text = "hi", .Attachments = {{}}, .ZoneName = "Z"};
    std::vector<std::string> seeds;
    for (const HPackMessage& message : {
             w.Add(4223, 0, 0, 0, chat.ToArray()),
             EnterRoomReturn::AddLoaded(w, 1, 5),
             ObjCmd::Move(7, {}, CmdUnit::CMD_UNIT_MOVE).AddTo(w),
             UseErItemCmd{}.ToCmd(7).AddTo(w),
             PickupItemCmd{}.ToCmd(7).AddTo(w),
             PingTest{}.AddTo(w),
             GetUiItemInfoRequest::AddBatch(w, "abc"),
             w.Add(4212, 1, 0, 0, std::string(24, 'x')),
             w.Add(4213, 0, 0, 0, Pack(1.0f, 2.0f)),
             w.Add(4218, 1, 2, 3, Pack(1, 1.0f, 2.0f)),
             w.Add(4323, 0, 0, 0, Pack(1, 2, 3, 4, 5, 6, 7)),
             w.Add(4276, 2, 0, 1, Pack(1, 2, 3)),
             ShortcutMessages::AddUpdate(w, false, {}),
             AddSkillStepRequest::Build(1, 0, 1),
             PlayerInfoMessages::AddLookup(w, "Ali"),
             w.Add(11052, 0, 0, 0, "setpos 1 2"),
         })
        seeds.push_back(message.ToArray());
    return seeds;
}

/// All that a client asks goes to every reader of a server.
void Fuzz::Run(std::string_view input)
{
    for (const HPackMessage& m : HPackChain::Parse(input)) {
        // Each guard covers one reader, so that a payload refused as chat still reaches the ping
        // and command readers.
        MayRefuse([&] { ChatCtoS::Parse(m.Data); });
        MayRefuse([&] { PingTest::Parse(m.Data); });
        // These belong under one guard: the later calls need the parsed command, and there is none
        // if Parse throws.
        MayRefuse([&] {
            const ObjCmd command = ObjCmd::Parse(m.Data);
            command.TryGetMove();
            UseErItemCmd::TryParse(command);
            PickupItemCmd::TryParse(command);
        });
        // This reader gets only messages of its own number; the ones below get every message.
        if (m.Cmd == FmiCmd::FMI_CTOS_GS_ENTERROOM_RETURN)
            EnterRoomReturn::Parse(m);
        // From here on an exception leaves the loop, so the remaining readers and the rest of the
        // chain are skipped for this input. A reader that refuses by throwing needs a guard of its
        // own, as above.
        CanOptItemPanelRequest::Parse(m);
        GetUiItemInfoRequest::Parse(m);
        UpdateItemPosRequest::Parse(m);
        DiscardItemRequest::Parse(m);
        UseItemRequest::Parse(m);
        SplitUniteItemRequest::Parse(m);
        NpcTradeActionRequest::Parse(m);
        NpcTradeEndRequest::Parse(m);
        SortTrimPanelRequest::Parse(m);
        ShortcutMessages::ParseUpdate(m);
        AddSkillStepRequest::Parse(m);
        TaskRequests::DeleteId(m);
        AttribMessages::ParseAllot(m);
        AutoPathMessages::ParseAutoTaskNpcTalk(m);
        AutoPathMessages::ParseMainTaskTrans(m);
        AutoPathMessages::ParseGotoActivity(m);
        OtherPlayerQuery::Parse(m);
        OtherItemQuery::Parse(m);
        PlayerInfoMessages::ParseLookup(m);
        PlayerInfoMessages::ParseFlaunt(m);
        GmMessages::WizardArgs(m.Data);
    }
}
