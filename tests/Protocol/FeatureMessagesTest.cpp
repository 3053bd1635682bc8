/*
 * Holds the byte layouts of messages for talks, rides, skills, stances, bags, tasks, kills and
 * pages about other players. Server messages and client requests are each run through a table of
 * built message and expected bytes; parsers are then fed built messages, altered or shortened
 * copies, and handmade ones. Lists have caps, which some writers keep by cutting and others by
 * throwing, while the readers refuse a higher count. Requests draw their numbers from one shared
 * chain writer, so the order of their table matters.
 */
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Protocol/Game/World/AppearanceMessages.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/AutoPathMessages.h"
#include "Protocol/Game/World/BagMessages.h"
#include "Protocol/Game/World/BagRequests.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/GmMessages.h"
#include "Protocol/Game/World/NpcChatMessages.h"
#include "Protocol/Game/World/PetMessages.h"
#include "Protocol/Game/World/PkMessages.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Protocol/Game/World/StanceMessages.h"
#include "Protocol/Game/World/TaskMessages.h"
#include "Protocol/Game/World/TaskRequests.h"

#include "Base/Errors.h"
#include "Protocol/ProtocolException.h"
#include "TestData/ErrorOf.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using TestData::Hex;
using TestData::MessageOf;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

namespace {

// Writes the block alone, without a message header, so that its bytes can be compared.
std::string Block(const PropBlock& block)
{
    ArchiveWriter w;
    block.Write(w);
    return w.ToArray();
}

}

// A row starts with five 16-bit fields: size, command and three parameters. The size counts the
// whole message including itself, so a message without data has 0A 00, and the mount with its
// four-byte CRID has 0E 00.
TEST(FeatureMessages, WhatTheServerSays)
{
    // In the bytes the option count 01 is followed by text id 4, a parameter count of 1, the 6 in
    // one byte and the 7 in four. The closing 05 00 00 00 00 is the reply text and a count of no
    // reply parameters.
    NpcChatInfo page{.NpcCrid = 1, .PortraitId = 2, .DispMode = 3, .ReplyTextId = 5};
    page.Options = {{.TextId = 4, .Params = {{6, 7}}}};
    // A 32-bit id is split over two parameters, but not always the same way: 0x00012345 goes high
    // half first when an NPC speaks (01 00, 45 23) and low half first in the way to an NPC (45 23,
    // 01 00). Slot numbers share a parameter as bytes, so 80 and 8 give 08 50, which is 0x5008.
    // The 300 left to gather has one byte and is held at FF.
    const struct {
        const char* what;
        SPackMessage message;
        // Three effects fill three of eight 12-byte slots, and a free slot is FF*4 00*8, so the
        // size is 10 + 4 + 96 = 110, or 6E 00. The rolling text, limited to 4 units, keeps abc and
        // its NUL. The name in killed by follows its length in units, 2 for A and the NUL, while
        // killed has no length.
        const char* bytes;
    } cases[] = {
        {"a talk", NpcChatMessages::ShowInquiry(page, 1),
         "24 00 | DB 32 | FF FF | 03 00 | 01 00 | 00 | 01 00 00 00 | 02 00 00 00 | 03 | 01 | 04 00 00 00 01 06 07 00 00 00 | 05 "
         "00 00 00 00"},
        {"an empty page", NpcChatMessages::ShowInquiry({}, 2),
         "1A 00 | DB 32 | FF FF | 03 00 | 00 00 | 00 | 00*4 | FF*4 | 00 | 00 | 00*4 00"},
        {"the end of a talk", NpcChatMessages::InquiryEnd(), "0A 00 | D9 32 | FF FF | FF FF | FF FF"},
        {"an NPC that speaks", TaskMessages::NpcSay(0x00012345, 7), "0E 00 | E5 35 | 01 00 | 45 23 | FF FF | 07 00 00 00"},
        {"its own words", ScriptMessages::NpcSayText(0x00012345, "A"), "0E 00 | E5 35 | 01 00 | 45 23 | 00 00 | 41 00 00 00"},
        {"money", TaskMessages::SetMoney(1, 2, 3, 4, 5),
         "1E 00 | D4 32 | 00 00 | FF FF | FF FF | 01 00 00 00 02 00 00 00 03 00 00 00 04 00 00 00 05 00 00 00"},
        {"a guide", TaskMessages::Guide(3), "0A 00 | BF 33 | 03 00 | FF FF | FF FF"},
        {"a ride", RideMessages::Ride(9, 8, RideState::Horse),
         "1A 00 | 47 2F | 10 00 | FF FF | FF FF | 09 00 00 00 | E8 03 00 00 08 00 00 00 01 00 00 00"},
        {"a mount", RideMessages::Mount(9), "0E 00 | 47 2F | 1C 00 | FF FF | FF FF | 09 00 00 00"},
        {"a text that rolls", ScriptMessages::RollMsg(ScriptMessages::MsgRollText, 1, 2, ScriptMessages::RollText("abcdef", 4)),
         "16 00 | 3C 34 | 13 00 | 01 00 | 02 00 | 04 00 00 00 61 00 62 00 63 00 00 00"},
        {"a stun", ScriptMessages::Zonked(5), "0E 00 | AB 33 | FF FF | FF FF | FF FF | 05 00 00 00"},
        {"a shock", ScriptMessages::Shock(1, 2, 1),
         "16 00 | E3 35 | 00 00 | FF FF | FF FF | 00 00 80 3F 00 00 00 40 00 00 80 3F"},
        {"colours", ScriptMessages::Hdr({1, 1, 1}, 2, 3, 4, std::vector<float>(9, 1.0f), 5),
         "52 00 | 06 36 | FF FF | FF FF | FF FF | 00 00 80 3F 00 00 80 3F 00 00 80 3F 00*16 | 02 00 00 00 03 00 00 00 04 00 00 00"
         "| 00 00 80 3F 00 00 80 3F 00 00 80 3F 00 00 80 3F 00 00 80 3F 00 00 80 3F 00 00 80 3F | 05 00 00 00"},
        {"a skill step", SkillMessages::SetSkillStep(1, 2, 3, 4, 5),
         "1A 00 | D5 32 | 04 00 | 02 00 | 03 00 | 01 00 00 00 00*4 04 00 00 00 05 00 00 00"},
        {"a state", SkillMessages::AbnormityData(9, 1, 2, {{3, 4, 5}, {6, 7, 8}, {9, 10, 11}}),
         "6E 00 | 4F 34 | 01 00 | 02 00 | 03 00 | 09 00 00 00 | 03 00 00 00 04 00 00 00 05 00 00 00 | 06 00 00 00 07 00 00 00 08 "
         "00 00 00"
         "| 09 00 00 00 0A 00 00 00 0B 00 00 00 | FF*4 00*8 | FF*4 00*8 | FF*4 00*8 | FF*4 00*8 | FF*4 00*8"},
        {"no state", SkillMessages::AbnormityRemove(9, 1), "0E 00 | 4F 34 | 01 00 | 00 00 | 00 00 | 09 00 00 00"},
        {"lying down", StanceMessages::Lie(9), "0E 00 | 47 2F | 06 00 | FF FF | FF FF | 09 00 00 00"},
        {"a pet's mode", PetMessages::FollowPetMode(9, 1), "0F 00 | 47 2F | 22 00 | FF FF | FF FF | 09 00 00 00 01"},
        {"killed by", PkMessages::KilledBy(9, "A"),
         "16 00 | 86 35 | 01 00 | FF FF | FF FF | 09 00 00 00 02 00 00 00 41 00 00 00"},
        {"killed", PkMessages::YouKilled("A"), "0E 00 | 86 35 | 02 00 | FF FF | FF FF | 41 00 00 00"},
        {"a found player", PlayerInfoMessages::LookupResult(9, 1, 2),
         "12 00 | 26 34 | FF FF | FF FF | FF FF | 09 00 00 00 01 02 00 00"},
        {"no such player", PlayerInfoMessages::StateError(126, 9), "0E 00 | 03 34 | 7E 00 | 01 00 | FF FF | 09 00 00 00"},
        {"wings", AppearanceMessages::WingMode(9, true), "0F 00 | 47 2F | 21 00 | FF FF | FF FF | 09 00 00 00 01"},
        {"points to reset", AttribMessages::WashPointList({true, false, false, false, true}, true),
         "1E 00 | 0B 35 | 2B 02 | FF FF | FF FF | 01 00 00 00 00*12 01 00 00 00"},
        {"the way to an NPC", AutoPathMessages::FindPathNpcId(0x00012345), "0A 00 | 5C 34 | 45 23 | 01 00 | FF FF"},
        {"open slots", BagMessages::ChangeBackNum(80, 8, 255, 1), "0A 00 | 1C 36 | FF FF | 08 50 | 01 FF"},
        {"an item with a term", BagMessages::FunctionalItem(1, 2, 3, 4),
         "22 00 | BA 35 | 00 00 | 01 00 | FF FF | 01 00 00 00 02 00 00 00 03 00*7 04 00*7"},
        {"gathering", GatherMessages::DoCollection(9, 1, 1, 8),
         "18 00 | 47 2F | 19 00 | FF FF | FF FF | 09 00 00 00 | 01 01 00 00 80 3F 08 00 00 00"},
        {"what is left to gather", GatherMessages::GatherNumber(9, 300),
         "0F 00 | 47 2F | 1B 00 | FF FF | FF FF | 09 00 00 00 FF"},
        {"an announcement", *GmMessages::PublicMessage(7, 2, 1), "0E 00 | 5A 34 | 0D 00 | 02 00 | 00 00 | 07 00 00 00"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.message.ToArray(), Hex(c.bytes)) << c.what;
    // The last argument 4 has no message, so the result is an empty optional; the table may
    // dereference its own only because 1 has one.
    EXPECT_FALSE(GmMessages::PublicMessage(7, 2, 4));
    // 300 letters would need 600 bytes in UTF-16, so long text is cut.
    EXPECT_EQ(GmMessages::ConsoleMsg(std::string(300, 'x')).Data.size(), 460u);
}

TEST(FeatureMessages, WhatTheClientAsks)
{
    // A request added through w takes the next sequence number, 16 above the one before: 20 00, 30
    // 00 and on to C0 00. The rows are evaluated in order, so inserting or moving one shifts the
    // numbers after it. The skill step is handed its 0x30 directly and takes none from w, which is
    // why the run row has 30 00 as well.
    HPackChainWriter w;
    w.Sequence.Next(4201);    // the next is the second
    // The header here is twelve bytes, the same five fields and then the sequence number. The
    // player search puts its length in units into Para1, 3 for AB and the NUL.
    const struct {
        const char* what;
        HPackMessage message;
        const char* bytes;
    } cases[] = {
        {"ride", RideStateRequest::AddTo(w, RideState::Horse), "0C 00 | E2 10 | 01 00 | FF FF | FF FF | 20 00"},
        {"skill step", AddSkillStepRequest::Build(3, 0x30, 2),
         "14 00 | 7B 10 | 04 00 | 02 00 | FF FF | 30 00 | 03 00 00 00 00*4"},
        {"run", StanceMessages::AddRunState(w, true), "0C 00 | 73 10 | 01 00 | FF FF | FF FF | 30 00"},
        {"jump", StanceMessages::AddJump(w), "0C 00 | 2F 11 | FF FF | FF FF | FF FF | 40 00"},
        {"pet mode", FollowPetModeRequest::AddTo(w, 1), "0C 00 | B4 12 | 01 00 | FF FF | 01 00 | 50 00"},
        {"fight players", PkMessages::AddSwitch(w, 2), "0C 00 | 05 11 | 02 00 | FF FF | FF FF | 60 00"},
        {"look at a player", PlayerInfoMessages::AddQuery(w, {126, 1, 0, 2, 9}),
         "18 00 | 2B 11 | 7E 00 | 01 00 | 00 00 | 70 00 | 02 00*7 09 00 00 00"},
        {"find a player", PlayerInfoMessages::AddLookup(w, "AB"),
         "12 00 | 82 12 | 03 00 | FF FF | FF FF | 80 00 | 41 00 42 00 00 00"},
        {"show a dress", AppearanceMessages::AddDressMode(w, 1), "0C 00 | 5D 12 | 01 00 | FF FF | 01 00 | 90 00"},
        {"spend points", AttribMessages::AddAllot(w, 1, 2, 3, 4),
         "1C 00 | 88 10 | FF FF | FF FF | FF FF | A0 00 | 01 00 00 00 02 00 00 00 03 00 00 00 04 00 00 00"},
        {"go to a task", AutoPathMessages::AddMainTaskTrans(w, 1, 2, 1, 2),
         "14 00 | BD 12 | 01 00 | 02 00 | FF FF | B0 00 | 00 00 80 3F 00 00 00 40"},
        {"sort a bag", BagRequests::AddSortTrim(w, 1), "0C 00 | 0F 11 | 01 00 | FF FF | FF FF | C0 00"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.message.ToArray(), Hex(c.bytes)) << c.what;

    // The same, as a server reads them.
    EXPECT_EQ(AddSkillStepRequest::Parse(cases[1].message)->Slot, 3);
    // Build makes both messages without complaint; it is Parse that refuses slots 64 and -1.
    EXPECT_FALSE(AddSkillStepRequest::Parse(AddSkillStepRequest::Build(64, 0, 1)));
    EXPECT_FALSE(AddSkillStepRequest::Parse(AddSkillStepRequest::Build(-1, 0, 1)));
    // The caller names the command it expects. 4211 is 0x1073, the run request; with another
    // command the result is empty, which is not the same as a flag that is off.
    EXPECT_EQ(StanceMessages::ParseFlag(cases[2].message, 4211), true);
    EXPECT_FALSE(StanceMessages::ParseFlag(cases[2].message, 4374));
    // Mode 2 becomes 0 instead of being refused.
    EXPECT_EQ(FollowPetModeRequest::Normalize(2), 0);
    EXPECT_EQ(PkMessages::ParseSwitch(cases[5].message), 2);
    EXPECT_TRUE(OtherPlayerQuery::Parse(cases[6].message)->ByGlobalId());
    EXPECT_EQ(PlayerInfoMessages::ParseLookup(cases[7].message), "AB");
    // Para1 promises 4 units, or 8 bytes, but ten are there; length and data have to agree.
    EXPECT_FALSE(PlayerInfoMessages::ParseLookup({.Para1 = 4, .Data = std::string(10, 'x')}));
    EXPECT_EQ(AttribMessages::ParseAllot(cases[9].message)->Con, 4);
    // Z is the second float, and the third one is tolerated.
    EXPECT_EQ(AutoPathMessages::ParseMainTaskTrans({.Cmd = 4797, .Data = Pack(1.0f, 2.0f, 3.0f)})->Z, 2);
    EXPECT_FALSE(AutoPathMessages::ParseAutoTaskNpcTalk({.Cmd = 4570, .Data = std::string(9, 'x')}));
    // 0xFFFF is taken as a signed 16-bit number, hence -1.
    EXPECT_EQ(SortTrimPanelRequest::Parse({.Cmd = 4367, .Para1 = 0xFFFF})->Panel, -1);
    // Para1 is the low half of the id and Para2 the high half, so 1 and 2 give 0x00020001.
    EXPECT_EQ(TaskRequests::Trace({.Para1 = 1, .Para2 = 2, .Para3 = 1}), std::pair(0x00020001, true));
    EXPECT_EQ(TaskRequests::DeleteId({.Data = Pack(7)}), 7);
    EXPECT_FALSE(TaskRequests::DeleteId({.Data = "abc"}));
    // The explicit length of 14 carries the text past its inner NUL. Runs of spaces and tabs
    // separate the words, and the NUL ends them, so more is not returned.
    EXPECT_EQ(GmMessages::WizardArgs(std::string_view("go  12\t34\0more", 14)), (std::vector<std::string>{"go", "12", "34"}));
    EXPECT_TRUE(MountCmd::Is(MountCmd::Create(7)));
    EXPECT_FALSE(MountCmd::Is({.Cmd = CmdUnit::CMD_UNIT_MOUNT, .Payload = "x"}));
}

TEST(FeatureMessages, CommandsOfObjectsAreReadByKindAndSize)
{
    // Holds a number even after some failed parses, so a caller must judge by the returned record
    // and not by this.
    uint32_t crid = 0;
    const SPackMessage ride = RideMessages::Ride(9, 8, RideState::Horse);
    EXPECT_EQ(RideInfo::TryParse(ride, crid)->RideExcelId, 8u);
    EXPECT_EQ(crid, 9u);
    SPackMessage other = ride;
    // Byte 4 is the low byte of the value after the CRID, E8 03 00 00 or 1000. Clearing it gives
    // 0x0300, and the record is refused although kind and size still match.
    other.Data[4] = 0;
    EXPECT_FALSE(RideInfo::TryParse(other, crid)) << "another version";
    EXPECT_EQ(crid, 9u);
    // One byte short: now crid is set to 0 as well.
    other.Data.pop_back();
    EXPECT_FALSE(RideInfo::TryParse(other, crid));
    EXPECT_EQ(crid, 0u);

    SPackMessage dress = AppearanceMessages::DressMode(9, true);
    EXPECT_EQ(AppearanceMessages::TryParseMode(dress, 29)->Value, 1);
    // 33 is 0x21, the kind that the wings row carries in Para1. The kind must match, and so must
    // the size, as the extra byte below shows.
    EXPECT_FALSE(AppearanceMessages::TryParseMode(dress, 33));
    dress.Data += 'x';
    EXPECT_FALSE(AppearanceMessages::TryParseMode(dress, 29));

    EXPECT_EQ(GatherMessages::TryParseDoCollection(GatherMessages::DoCollection(9, 1, 2, 8), crid)->CollectionCrid, 8u);
    EXPECT_EQ(AutoPathMessages::ParseFindPathNpcId(AutoPathMessages::FindPathNpcId(0xFEDCBA98)), 0xFEDCBA98);
    EXPECT_EQ(AttribMessages::ParseWashPointList(AttribMessages::WashPointList({true}, true)).CanWash[0], true);
    // The command is right but the data is missing, so it is the size of 20 bytes, five flags of
    // four bytes, that fails.
    EXPECT_EQ(MessageOf([] { AttribMessages::ParseWashPointList({13579}); }), "13579 değil ya da boy ≠ 20");
}

// 27 00 is 39: a 16-byte header of size, property count and three 32-bit numbers, then properties
// of 10, 10 and 3 bytes. A property is a 16-bit id followed directly by its value, so a reader has
// to know the value's size from the id.
TEST(FeatureMessages, PropertiesThatFeaturesChange)
{
    EXPECT_EQ(Block(RideMessages::SpeedBlock(1, 9, 5, 2, 1, RideMoveMode::Ride)),
              Hex("27 00 | 03 00 | 01 00 00 00 | 09 00 00 00 | 05 00 00 00 | 18 00 00 00 80 3F 00 00 80 3F | 16 00 00 00 00 40 "
                  "00 00 80 3F | 1A 00 02"));
    EXPECT_EQ(PetMessages::SpeedBlock(1, 9, 5, true, 2).Props[0].Id, RideNupl::RUNSPEED);
    PropBlock block;
    PkMessages::PkSwitchProp(block, 2);
    StanceMessages::RunProp(block, true);
    SkillMessages::SkillState(block, SkillStateFlags().Set(9, true, false));
    // Skips the 16-byte block header. Unlike the other two values, the skill states bring their
    // own length byte, 07.
    EXPECT_EQ(Block(block).substr(16), Hex("56 00 02 00 | 1D 00 01 | 59 00 07 02 00 00 00 02 00"));
}

TEST(NpcChat, LongPagesAreCutWhenWrittenAndRefusedWhenRead)
{
    NpcChatInfo page;
    // 25 options and 10 parameters exceed the caps of 20 and 8. Writing cuts them without an
    // error.
    page.Options.resize(25);
    page.ReplyParams.resize(10);
    const std::string bytes = page.ToArray();
    const auto read = ArchiveExtensions::FromBytes<NpcChatInfo>(bytes);
    EXPECT_EQ(read.Options.size(), 20u);
    EXPECT_EQ(read.ReplyParams.size(), 8u);
    EXPECT_TRUE(NpcChatInfo().IsEmpty());

    const auto parse = [](std::string data) { return MessageOf([&] { ArchiveExtensions::FromBytes<NpcChatInfo>(data); }); };
    // Ten bytes come before the option count, and hex 15 is 21. The 200 zeros would be enough for
    // 21 empty options of five bytes, so the cap and not a lack of data refuses the page.
    EXPECT_EQ(parse(Hex("00*10 15 00*200")), "seçenek sayısı 21 > 20");
    EXPECT_EQ(parse(Hex("00*10 00 00*4 09 00*200")), "parametre sayısı 9 > 8");
}

TEST(Tasks, AnEntryOnTheWire)
{
    TaskListEntry task;
    task.CanDel = task.Complete = task.RollMsg = true;
    task.Id = 1;
    // The day is in the lowest byte, the month in the next and the year above them: 17, 5 and 2024
    // give 11 05 E8 07.
    task.BeginDate = TaskListEntry::PackDate(2024, 5, 17);
    // A count travels beside an FF*4 as a pair, so index 3 lands in the fourth pair.
    task.Counts[3] = 2;
    // Shares one 32-bit value with LeaveTime, 03 00 00 04.
    task.Flow = 3;
    task.LeaveTime = 4;
    task.Placeholders = {5};
    const std::string bytes =
        Hex("00 00 01 00 | 01 00 00 00 | FF*4 | FF*4 | 01 00 00 00 | 11 05 E8 07 | 00*4 | 00*4 | FF*4 00*4 | FF*4 00*4"
            "| FF*4 00*4 | FF*4 02 00 00 00 | 00*8 | FF*8 | 00*8 | FF*4 | 03 00 00 04 | 00*4 | 00*4 | 01 00 00 00"
            "| 01 00 00 00 | 00*4 | 05 00 00 00");
    EXPECT_EQ(ArchiveExtensions::ToBytes(task), bytes);
    EXPECT_EQ(bytes.size(), task.WireSize());
    const auto read = ArchiveExtensions::FromBytes<TaskListEntry>(bytes);
    EXPECT_EQ(ArchiveExtensions::ToBytes(read), bytes);
    EXPECT_TRUE(read.CanDel);
    EXPECT_FALSE(read.IsDel);

    std::string many = bytes;
    // Byte 108 is the low byte of the placeholder count. The data still holds one placeholder, so
    // 17 must be refused before they are read.
    many[27 * 4] = 17;
    EXPECT_EQ(MessageOf([&] { ArchiveExtensions::FromBytes<TaskListEntry>(many); }), "görev 1: yer tutucu 17 > 16");
    // Unlike the options of a talk, too many placeholders are not cut: writing throws.
    task.Placeholders.resize(17);
    EXPECT_THROW(ArchiveExtensions::ToBytes(task), Zelk::Base::InvalidState);
}

TEST(Tasks, AListTravelsInThrees)
{
    // Seven entries go out as 3, 3 and 1, a number repeated in Para1. An entry without
    // placeholders takes 116 bytes, so three make 348.
    const auto messages = TaskMessages::Update(std::vector<TaskListEntry>(7), TaskEvent::Accept, 9);
    // Stops on a wrong count, because the lines below index the list.
    ASSERT_EQ(messages.size(), 3u);
    EXPECT_EQ(messages[0].ToString(), "SPACK {13364, 3, 1, 9} + 348 B");
    EXPECT_EQ(TaskMessages::Parse(messages[0]).size(), 3u);
    EXPECT_EQ(messages[2].Para1, 1);
    // Para1 says how many entries to read, and bytes left after them are an error.
    SPackMessage spare = messages[2];
    spare.Data += "ab";
    EXPECT_EQ(MessageOf([&] { TaskMessages::Parse(spare); }), "13364: 2 bayt arta kaldı");
}

TEST(Skills, StatesTravelAsAProperty)
{
    SkillStateFlags flags;
    // The arguments are id, on and self. A later Set replaces both marks: 9 stays on but loses
    // self, and switching 8 off clears its self mark although true is passed.
    flags.Set(255, true, true).Set(9, true, true).Set(9, true, false).Set(8, true, true).Set(8, false, true);
    EXPECT_TRUE(flags.Has(255) && flags.IsSelf(255) && flags.Has(9));
    EXPECT_FALSE(flags.IsSelf(9) || flags.Has(8) || flags.IsSelf(8) || flags.Has(256) || flags.Has(-1));
    // The first byte is the length of the whole value. The mask 0x80000002 names the groups of
    // eight ids that follow, here 9 / 8 = 1 and 255 / 8 = 31, and a group has one byte for on and
    // one for self. Id 9 is bit 9 % 8 = 1, on but not self, so 02 00; id 255 is bit 7 in both, so
    // 80 80.
    const std::string value = Hex("09 | 02 00 00 80 | 02 00 | 80 80");
    EXPECT_EQ(flags.ToPropValue(), value);
    EXPECT_EQ(SkillStateFlags::FromPropValue(value).ToPropValue(), value);
    EXPECT_THROW(flags.Set(256, true, true), ArgumentOutOfRange);

    // These damaged values are repaired, not refused. A missing self byte counts as 0. A length of
    // 7 leaves room for one pair, so group 31 disappears from the mask too. Without a full header
    // or a pair the result is the empty value, 05 and a zero mask.
    const struct {
        const char* what;
        const char* value;
        const char* read;
    } cases[] = {
        {"cut inside a pair", "09 | 02 00 00 80 | 02 00 | 80", "09 | 02 00 00 80 | 02 00 | 80 00"},
        {"shorter than it says", "07 | 02 00 00 80 | 02 00 | 80 80", "07 | 02 00 00 00 | 02 00"},
        {"empty", "", "05 00*4"},
        {"no pairs", "05 | 02 00 00 80 | 02 00", "05 00*4"},
        {"a cut header", "07 02 00 00", "05 00*4"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SkillStateFlags::FromPropValue(Hex(c.value)).ToPropValue(), Hex(c.read)) << c.what;
}

TEST(Skills, AbnormalStates)
{
    const auto set = SkillMessages::ParseAbnormity(SkillMessages::AbnormityData(9, 255, 5, {{1, 2, 3}, {4, 5, 6}}));
    EXPECT_EQ(set.TargetId, 9u);
    EXPECT_EQ(set.Effects.at(1).Extra, 6);
    const auto removed = SkillMessages::ParseAbnormity(SkillMessages::AbnormityRemove(9, 1));
    EXPECT_EQ(removed.Seconds, 0);
    EXPECT_TRUE(removed.Effects.empty());
    EXPECT_EQ(MessageOf([] { SkillMessages::ParseAbnormity({13391, 0, 0, 0, "abc"}); }), "13391 değil ya da kesik");

    // No effects and no seconds is how a removal parses, so setting a state needs both.
    EXPECT_THROW(SkillMessages::AbnormityData(9, 1, 5, {}), ArgumentOutOfRange);
    EXPECT_THROW(SkillMessages::AbnormityData(9, 1, 0, {{}}), ArgumentOutOfRange);
    // 256 is the first id out of range; 255 was accepted above.
    EXPECT_THROW(SkillMessages::AbnormityRemove(9, 256), ArgumentOutOfRange);
    EXPECT_THROW(SkillMessages::SkillList({{}}), ArgumentError);
}

TEST(Pk, WhoKilledWhom)
{
    EXPECT_EQ(PkMessages::ParseKilledBy(PkMessages::KilledBy(9, "")).Name, "");
    EXPECT_EQ(PkMessages::ParseKilledBy(PkMessages::KilledBy(9, "Aş")).Name, "Aş");
    // YouKilled shares the command 13702 but has 2 in Para1, so the kind must be checked too.
    EXPECT_EQ(MessageOf([] { PkMessages::ParseKilledBy(PkMessages::YouKilled("A")); }), "13702 {1} değil");
    // Eight bytes follow the count, room for four UTF-16 units. 5 would need ten bytes, 0 leaves
    // no place for the NUL, and 0x7FFFFFFF doubled would wrap to -2 in 32 bits.
    for (const int32_t count : {5, 0, -1, 0x7FFFFFFF})
        EXPECT_EQ(MessageOf([&] { PkMessages::ParseKilledBy({13702, 1, 0, 0, Pack(9, count) + "12345678"}); }),
                  "13702 {1}: ad boyu geçersiz")
            << count;
}

TEST(PlayerInfo, PagesOfAnotherPlayer)
{
    OtherPlayerInfo info;
    info.FaceId = 1;
    info.ElemAttack[1] = 2;
    // Longer than its field: the page still has its 204 bytes, and the name comes back with 19
    // letters.
    info.Name.assign(25, 'x');
    const std::string page = ArchiveExtensions::ToBytes(info);
    EXPECT_EQ(page.substr(0, 5), Hex("01 01 00 00 00"));
    EXPECT_EQ(page.size(), 1 + 33 + 20 + 24 + 20 + 40 + 24 + 39 + 3);
    EXPECT_EQ(ArchiveExtensions::FromBytes<OtherPlayerInfo>(page).Name, std::string(19, 'x'));

    OtherPlayerEquip equip;
    for (uint32_t i = 0; i < 16; i++)
        equip.Slots[i] = {i, 100 + i};
    const std::string worn = ArchiveExtensions::ToBytes(equip);
    ASSERT_EQ(worn.size(), 170u);
    // Attributes stand three places after their items: beside item 7 is 0x68, or 104, which
    // belongs to slot 4, and beside item 8 is 105 from slot 5. The attribute of slot 7 does not
    // survive the trip and reads as 0.
    EXPECT_EQ(worn.substr(5 + 7 * 8, 16), Hex("07 00 00 00 68 00 00 00 08 00 00 00 69 00 00 00"));
    const auto read = ArchiveExtensions::FromBytes<OtherPlayerEquip>(worn);
    EXPECT_EQ(read.Slots[4].Attr, 104u);
    EXPECT_EQ(read.Slots[7].Attr, 0u);
    // An empty fashion slot is FF, not zero; the leading 01 and these 36 bytes make the 37 B
    // below.
    EXPECT_EQ(ArchiveExtensions::ToBytes(OtherPlayerFashion()), Hex("01 FF*36"));
    EXPECT_EQ(PlayerInfoMessages::State(126, 1, 5, OtherPlayerFashion()).ToString(), "SPACK {13313, 126, 1, 5} + 37 B");
    EXPECT_EQ(PlayerInfoMessages::OtherItem({1, 2, 3, 4}, {}).ToString(), "SPACK {13511, 65535, 65535, 306} + 322 B");
}
