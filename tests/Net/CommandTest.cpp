/*
 * Hands single commands to a connection and compares the message that goes out, down to its bytes.
 * No server is played here: Sent sets the phase by hand, and an empty string means that the
 * command was held back. The tests cover the layout of each listed command, the phases in which
 * commands are let through, and the limits on size and number.
 */
#include "Net/Thread.h"

#include <gtest/gtest.h>

using namespace Zelk::Net;
using Zelk::Protocol::Game::ItemMove;

namespace {

// The text is the message's number, its three parameters in braces, the payload in hex and a
// newline. Each call has a Thread of its own, so no command sees what an earlier one left behind.
std::string Sent(const NetCommand& command, NetPhase phase = NetPhase::InWorld)
{
    Thread thread;
    thread.Channel->Phase = phase;
    thread.Connection.HandleCommand(command);
    return thread.Asked();
}

}

TEST(Command, BecomesTheMessageOfItsKind)
{
    // Objects' commands begin with the number and the own character, which nobody has yet.
    const std::string self = "ffffffff";
    // Six whole numbers of four bytes, lowest byte first, make 24 bytes for one move.
    const ItemMove move{1, 2, 3, 4, 5, 6};
    const std::string moved = "010000000200000003000000040000000500000006000000";
    // The rows fix how fields are packed. CmdTaskTrace splits its number over two parameters:
    // 0x12345 gives 0x2345, which is 9029, and 1 for the high half. CmdMove writes 1.0, 2.0, the
    // whole number 1 and then 3.0, so Y comes last; with Stop the layout stays and only the unit
    // changes, from 0x70 to 0xcb. CmdNpcTrade sends twelve bytes in mode 2 but only the four of
    // ItemId in mode 0.
    const struct {
        NetCommand command;
        std::string message;
    } cases[] = {
        {CmdRequestObject{7}, "18106 {65535,65535,65535} 07000000"},
        {CmdSceneLoaded{}, "18102 {1,1,65535} ffffffff"},
        {CmdQueryOthers{}, "18137 {65535,65535,65535} ffffffff"},
        {CmdMove{.X = 1, .Z = 2, .Y = 3}, "18107 {0,0,0} 70000000" + self + "0000803f000000400100000000004040"},
        {CmdMove{.X = 1, .Stop = true}, "18107 {0,0,0} cb000000" + self + "0000803f000000000100000000000000"},
        {CmdTouchNpc{7, 1, 2}, "18107 {0,0,0} b1000000" + self + "070000000000803f0000004000000000"},
        {CmdSelectInquiry{2}, "4277 {65535,65535,65535} 02000000"},
        {CmdInquiryEnd{}, "4273 {65535,65535,65535} "},
        {CmdUseSkill{.Erid = 5, .TargetCrid = 7, .SkillId = 9, .X = 1, .Z = 2, .Dir = 3},
         "18107 {0,0,0} d4000000" + self + "050000000000000007000000000080bf000080bf090000000000803f0000004000004040"},
        {CmdAttackHit{}, "18107 {0,0,0} d5000000" + self + "0a000000"},
        {CmdLearnSkill{3}, "4219 {4,1,65535} 0300000000000000"},
        {CmdQueryTaskList{}, "4301 {65535,65535,65535} "},
        {CmdTaskTrace{0x12345, true}, "4305 {9029,1,1} "},
        {CmdDelTask{5}, "4379 {65535,65535,65535} 05000000"},
        {CmdRequestSkillList{}, "4278 {4,1,65535} "},
        {CmdRelive{}, "4309 {1,65535,65535} "},
        {CmdGetPanel{2}, "4278 {2,1,65535} "},
        {CmdGetOpenPanels{}, "4531 {1,0,0} "},
        {CmdMoveItems{{move, move}}, "4212 {2,0,0} " + moved + moved},
        {CmdUseItem{.Panel = 1, .X = 2, .Y = 3}, "4218 {1,2,3} ffffffff0000000000000000"},
        {CmdSplitItem{move, 9}, "4323 {65535,65535,65535} " + moved + "09000000"},
        {CmdUniteItem{move}, "4325 {65535,65535,65535} " + moved},
        {CmdDiscardItem{1, 2}, "4213 {0,0,0} 0000803f00000040"},
        {CmdNpcTrade{.Mode = 2, .Para2 = 1, .Count = 3, .ItemId = 5, .Row = 6}, "4276 {2,1,3} 050000000600000000000000"},
        {CmdNpcTrade{.Mode = 0, .Para2 = 1, .ItemId = 5}, "4276 {0,1,1} 05000000"},
        {CmdNpcTradeEnd{}, "4275 {65535,65535,65535} ffffffff"},
        {CmdPickupItem{7, 1, 2, 3}, "18107 {0,0,0} a7000000" + self + "070000000000803f0000004000004040"},
        {CmdMount{}, "18107 {0,0,0} 89000000" + self},
        {CmdRideState{1}, "4322 {1,65535,65535} "},
        {CmdFollowPetMode{1}, "4788 {1,65535,1} "},
        {CmdPkSwitch{2}, "4357 {2,65535,65535} "},
        {CmdRaw{.Cmd = 4367, .P1 = 1, .Data = "x"}, "4367 {1,65535,65535} 78"},
        {CmdRawObj{.Unit = 32, .Payload = "x"}, "18107 {0,0,0} 20000000" + self + "78"},
        {CmdLeaveGame{}, "4203 {1,0,0} "},
    };
    // The rows have no titles, so the name of the command's type tells which one failed.
    for (const auto& c : cases)
        EXPECT_EQ(Sent(c.command), c.message + "\n") << c.command.TypeName();
}

TEST(Command, OfTheWorldWaitsForNoWorld)
{
    // An ordinary command is dropped outside InWorld without a trace in Asked; a raw one passes
    // only with AllowOutsideWorld.
    EXPECT_EQ(Sent(CmdMove{}, NetPhase::LoadingScene), "");
    EXPECT_EQ(Sent(CmdRaw{.Cmd = 1}, NetPhase::CharSelect), "");
    EXPECT_NE(Sent(CmdRaw{.Cmd = 1, .AllowOutsideWorld = true}, NetPhase::CharSelect), "");
    EXPECT_NE(Sent(CmdLeaveGame{}, NetPhase::LoadingScene), "") << "one may turn round at the door";
    EXPECT_EQ(Sent(CmdLeaveGame{}, NetPhase::CharSelect), "");
}

TEST(Command, KeepsWithinTheLimits)
{
    // Neither an empty list nor one of 31 moves is sent, not even in part; 30 is the most.
    EXPECT_EQ(Sent(CmdMoveItems{}), "");
    EXPECT_EQ(Sent(CmdMoveItems{std::vector<ItemMove>(31)}), "");
    // Thirty moves are split into 18 and 12, and the first parameter of each message counts its
    // own moves.
    const std::string moves = Sent(CmdMoveItems{std::vector<ItemMove>(30)});
    EXPECT_TRUE(moves.starts_with("4212 {18,0,0} ") && moves.find("\n4212 {12,0,0} ") != moves.npos) << "two messages: " << moves;
    EXPECT_EQ(Sent(CmdRaw{.Cmd = 4223, .Data = std::string(477, 'x')}), "") << "and the connection stays";
    EXPECT_EQ(Sent(CmdChat{}), "");
    // A text that is too long is cut, not refused: of 141 letters 140 go out. The payload after
    // the last space has 314 bytes, so 628 hex digits, and the newline makes 629.
    const std::string chat = Sent(CmdChat{.Text = std::string(141, 'a')});
    EXPECT_EQ(chat.substr(chat.rfind(' ') + 1).size(), 2 * 314u + 1) << "140 letters and the frame";
}
