/*
 * Drives the chat module through a test link in both directions: requests are checked before they
 * go and then read back from the link's sent packets, while server lines are fed in and looked for
 * in the histories, the mute state, the channel mask and the current room. The later tests call
 * the emoticon packing, the talk rules and the shared clocks directly. Texts, word filter, log
 * mode and client folder are static, so a test that changes one of the last three sets it back.
 */
#include "Features/Chat/ZelkChatChannels.h"

#include "Base/Text.h"
#include "Features/Chat/ZelkChatGfxCodes.h"
#include "Features/Chat/ZelkChatTalkRules.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Net/ZelkDevLog.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Chat;
using namespace Zelk::Protocol::Game;
using TestData::Hex;

namespace {

// The texts are loaded before the world is entered, and what entering sends is thrown away, so
// each test sees its own packets only. The server must stand before the chat, which is built on
// its link.
struct ChatChannels : testing::Test {
    ChatChannels()
    {
        Game::ZelkTexts::EnsureLoaded(TestData::SampleClient());
        server.EnterWorld();
        server.TakeSent();
    }
    void Say(const SPackMessage& m) { server.Say(m); }
    void Hear(const ChatStoC& line) { Say(line.ToSPack(ChatShowPos::Chat)); }
    // Needs at least one packet in Sent, and the newest must be a raw command.
    ChatCtoS LastSaid() const { return ChatCtoS::Parse(server.Sent.back().As<Net::CmdRaw>()->Data); }
    static ItemRef Item(int32_t excelId, int32_t panel = 1)
    {
        const auto item = std::make_shared<Items::ZelkItem>();
        item->ExcelId = excelId;
        // The two halves, 2 and 3, differ so that their order shows in packets: as bytes this is
        // 03 00 02 00.
        item->Erid = 0x00020003;
        item->Panel = panel;
        return item;
    }

    TestData::ModuleLink server;
    ZelkChatChannels chat{server.Link};
    std::string why;
};

}

TEST_F(ChatChannels, LinesAreCutButNeverThroughALink)
{
    chat.World(std::string(200, 'a')).Drop();
    EXPECT_EQ(LastSaid().Text.size(), 140u);
    chat.Private("Ayla", std::string(200, 'a')).Drop();
    // 0x0142 is 322 bytes, that is 161 characters of two bytes each.
    EXPECT_EQ(server.Sent.back().As<Net::CmdRaw>()->Data.substr(0, 4), Hex("05 00 | 42 01")) << "160 letters and a zero";

    const ItemRef item = Item(7);
    // The first item takes the place of {0}; the second has no place in the text and is put at its
    // end. Links are numbered from 1 in the order of the attachments.
    EXPECT_TRUE(Taken(chat.SayWithItems(ChatChannel::Near, "a {0} b", {item, item}), why));
    EXPECT_EQ(LastSaid().Text, "a &<0001[#7]&> b &<0002[#7]&>");
    EXPECT_EQ(LastSaid().Attachments.at(1).Data, Hex("03 00 02 00"));
    // 132 letters and a link of 12 characters make 144. Cutting would break the link, so the whole
    // line is refused and Sent does not count it.
    EXPECT_FALSE(Taken(chat.SayWithItems(ChatChannel::Near, std::string(132, 'a') + "{0}", {item}), why));
    EXPECT_EQ(chat.Sent, 3);
}

TEST_F(ChatChannels, WhatCannotGoTellsWhy)
{
    const auto refusal = [&](const ChatCtoS& request) { return Taken(chat.Send(request), why) ? "gitti" : why; };
    EXPECT_EQ(refusal({.Channel = ChatChannel::Near}), "boş metin");
    EXPECT_EQ(refusal({.Channel = ChatChannel::Room, .Text = "a"}), "odada değil");
    EXPECT_EQ(refusal({.Channel = ChatChannel::Room, .Text = "a", .RoomId = 5}), "gitti");

    ChatCtoS full{.Channel = ChatChannel::Near, .Text = "a", .Attachments = {{ChatAttachmentType::CtosCustom, ""}}};
    // Fills the packet to exactly 476 bytes, the most that goes. Measuring it while the attachment
    // is still empty keeps this right whatever the other fields take up.
    full.Attachments[0].Data.resize(476 - full.ToArray().size());
    EXPECT_EQ(refusal(full), "gitti");
    full.Attachments[0].Data += 'x';
    EXPECT_EQ(refusal(full), "çok uzun (477 B)");
    server.LeaveWorld();
    // The request is empty as well, so this also shows that being in the world is asked before the
    // text.
    EXPECT_EQ(refusal({}), "oyunda değil");
}

TEST_F(ChatChannels, NeitherWordsNorPasswordsReachAPlayersLog)
{
    // Switches to the log a player gets; the call with {} further down takes the setting back.
    Net::ZelkDevLog::SetForTests(false);
    chat.Private("Ayla", "gizli").Drop();
    chat.CreateRoom("Oda", 5, "gizli", "");
    chat.JoinRoom(1, "gizli");
    Hear({.Channel = ChatChannel::Offline, .Text = "gizli", .SpeakerName = "Ayla"});
    Net::ZelkDevLog::SetForTests({});
    // Without lines in the log the loop below would pass with nothing checked.
    ASSERT_GE(server.Link.Log.size(), 4u);
    for (const std::string& line : server.Link.Log)
        EXPECT_FALSE(Base::Contains(line, "gizli")) << line;
}

TEST_F(ChatChannels, TheHistoryIsBoundedAndWaitsForAnotherCharacter)
{
    Hear({.Channel = ChatChannel::Team, .Text = "ilk", .SpeakerName = "Ayla"});
    for (int i = 0; i < 600; i++)
        Hear({.Channel = ChatChannel::Near, .Text = std::to_string(i), .SpeakerName = "Ayla"});
    // Each channel keeps 200 lines, so of 0 to 599 the oldest left is 400.
    EXPECT_EQ(chat.History(ChatChannel::Near).front()->Text, "400");
    EXPECT_EQ(chat.All.front()->Text, "0");
    EXPECT_EQ(chat.History(ChatChannel::Team).size(), 1u);
    server.Admit("Ayla");
    server.LeaveWorld();
    // The same name coming back finds its lines again; only another name empties them.
    server.Admit("Ayla");
    EXPECT_EQ(chat.All.size(), 600u);
    server.LeaveWorld();
    server.Admit("Umay");
    EXPECT_TRUE(chat.All.empty() && chat.History(ChatChannel::Team).empty());
}

TEST_F(ChatChannels, OnlyTheServerMutes)
{
    Hear({.Channel = ChatChannel::Near, .Text = "Susturuldunuz", .SpeakerName = "Ayla"});
    EXPECT_FALSE(chat.MutedNow);
    // The same words count only under the server's name. The line after it ends somebody else's
    // mute and must not lift this one.
    Hear({.Channel = ChatChannel::Near, .Text = "Susturuldunuz", .SpeakerName = "Sunucu"});
    Hear({.Channel = ChatChannel::System, .Text = "'Başkası' susturması kalktı"});
    EXPECT_TRUE(chat.MutedNow);
    EXPECT_FALSE(chat.NosayRefused("selam")) << "nobody knows for how long";

    server.Say(13228, {1, 5});
    EXPECT_TRUE(chat.NosayRefused("selam"));
    // A text that begins with a dot is a command and passes in spite of the mute.
    EXPECT_FALSE(chat.NosayRefused(".goto"));
    server.Say(13228, {0});
    EXPECT_FALSE(chat.MutedNow || chat.NosayRefused("selam"));
}

TEST_F(ChatChannels, SharedNumbersAreToldApartByTheirParameters)
{
    std::vector<uint16_t> results;
    const auto heard = chat.EnounceResult.Subscribe([&](uint16_t result) { results.push_back(result); });
    server.Say(13372, {29, 1});
    server.Say(13372, {16, 0});
    server.Say(13372, {29, 0});
    // Of the two messages with 29 just one is a result, and the 16 is none, so the number of the
    // message alone decides nothing.
    EXPECT_EQ(results, std::vector<uint16_t>{29});

    server.Say(13342, {}, Hex("00*4"));
    EXPECT_FALSE(chat.MaskKnown);
    // 0x0A has bits 1 and 3 set. Taking channel 3 away leaves 10 - 8 = 2.
    server.Say(13342, {0, 1}, Hex("0A 00 00 00"));
    EXPECT_FALSE(chat.SetChannel(7, true));
    EXPECT_TRUE(chat.SetChannel(3, false));
    EXPECT_EQ(chat.ChannelMask, 2u);
    // One request only: the refused change of channel 7 sent nothing.
    EXPECT_EQ(Base::Trim(server.TakeSent()), "4255 {3, 1, 0}");
}

TEST_F(ChatChannels, ARoomFollowsItsListingsAndEvents)
{
    using namespace ChatRoomMessages;
    Say(JoinReturn(ChatRoomJoinInfo{{}, 4, "Ayla", ""}, 0));
    std::vector<ChatRoomMember> members;
    // 23 members, enough to check that a list is put together from its pages.
    for (uint32_t gid = 100; gid < 123; gid++)
        members.emplace_back(gid, "Üye");
    // The list of members comes twice on purpose: a second listing has to replace the first and
    // not add to it. The black list comes last and is kept apart.
    for (const bool black : {false, false, true})
        for (const SPackMessage& page : Members(4, black ? std::vector<ChatRoomMember>(1) : members, black))
            Say(page);
    // Only this one counts, 23 - 1 = 22. The next carries false and a 5, and the third is about
    // room 5 while the player is in room 4.
    Say(Manager(Expelled, true, 0, 4, members[0]));
    Say(Manager(Left, false, 5, 4, members[1]));
    Say(Manager(Closed, true, 0, 5, members[1]));
    EXPECT_EQ(chat.CurrentRoom.value().Members.size(), 22u);
    EXPECT_EQ(chat.Members(4)->Black.size(), 1u);
    // Being expelled oneself closes the room instead of shortening its list.
    Say(Manager(Expelled, true, 0, 4, {chat.SelfGid(), "Ben"}));
    EXPECT_FALSE(chat.CurrentRoom);
}

TEST_F(ChatChannels, RosesAreCheckedBeforeTheyGo)
{
    // The filter is static and stays for later tests unless it is emptied again below.
    Game::ZelkWordFilter::SetList({{"kaba"}});
    const struct {
        ItemRef Rose;
        // Several cases break more than one rule, so the text ids also fix the order of the
        // checks: the item, the name, then the words. A name may have 14 letters but not 15, and a
        // text of 121 is too long.
        std::string To, Text, Why;
    } cases[] = {{Item(660065, 5), "Ayla", "a", "25283"},
                 {Item(150001), "Ayla", "a", "ilan eşyası değil"},
                 {Item(660060), "", "", "25279"},
                 {Item(660065), std::string(15, 'a'), "", "25275"},
                 {Item(660065), std::string(14, 'a'), "", "92075"},
                 {Item(660065), "Ayla", std::string(121, 'a'), "25286"},
                 {Item(660065), "kaba", "kaba", "25280"},
                 {Item(660065), "Ayla", "kaba", "25285"},
                 {Item(660060), "Ayla", "kaba", ""}};
    for (const auto& c : cases) {
        EXPECT_EQ(Taken(chat.SuperEnounce(c.Rose, c.To, c.Text), why), c.Why.empty());
        EXPECT_EQ(why, c.Why);
    }
    Game::ZelkWordFilter::SetList({});
    // Item 660060 goes with a text of its own, which is why the filtered word in the last case did
    // no harm.
    EXPECT_EQ(LastSaid().Text, Game::ZelkTexts::Get(21215));
    // 2 and 3 are the halves of the item's Erid. Starting with this packet shows that no refused
    // case sent one.
    EXPECT_TRUE(server.TakeSent().starts_with("4223 {65535, 2, 3}"));
}

TEST_F(ChatChannels, ActionWordsBecomeActions)
{
    ZelkChatGfx::ClientRoot = TestData::SampleClient();
    const struct {
        const char *Said, *Text, *Target;
    } cases[] = {{"\\selam", "*herkesi selamlıyor*", ""},
                 {"ve \\SELAM Ayla !", "ve  *saygıyla selamlıyor* !", "Ayla"},
                 {"\\selam &x", " *herkesi selamlıyor*&x", ""},
                 {"\\selam \\veda", " *herkesi selamlıyor*\\veda", ""},
                 {"\\yok Ayla \\", "\\yok Ayla \\", ""}};
    for (const auto& c : cases) {
        Hear({.Channel = ChatChannel::Near, .Text = c.Said, .SpeakerName = "Tarkan"});
        EXPECT_EQ(chat.All.back()->Text, c.Text);
        EXPECT_EQ(chat.All.back()->Listener, c.Target) << c.Said;
    }
    ZelkChatGfx::ClientRoot.clear();
}

TEST(ChatEmoticons, TheHeaderTellsWhichStandWhere)
{
    // The doubled & marks the last code as plain text, so two emoticons are packed.
    const std::string text = "&30020000007şab&30020000002&&30020000001";
    std::string result;
    // The header is the count 2 and then a pair for each: the code's last digit and its place in
    // the original text, written as '0' plus the place. The second stands at 12 + 3 = 15, and '0'
    // + 15 is '?'. Places count characters; ş is two bytes in UTF-8 but one place.
    EXPECT_EQ(ZelkChatGfx::Pack(text), "2702?şab&&30020000001");
    EXPECT_TRUE(ZelkChatGfx::Unpack(ZelkChatGfx::Pack(text), {}, result));
    EXPECT_EQ(result, text);
    // No digit at the start, a count below '0', and a count of two with a single pair. Each is
    // handed back unchanged.
    for (const char* damaged : {"şa", "/a", "270"}) {
        EXPECT_FALSE(ZelkChatGfx::Unpack(damaged, {}, result));
        EXPECT_EQ(result, damaged);
    }
}

TEST(ChatTalkRules, EachChannelAsksItsOwn)
{
    using enum ChatChannel;
    const auto holdsOne = [](int32_t) { return 1; };
    // The clock is running in each case, so Check always has a refusal to return and the -> below
    // is sound. 5062 comes last: any other id shows that a condition of the channel was asked
    // before the clock.
    const struct {
        ChatChannel Channel;
        ChatTalkState Who;
        const char* Refusal;    // while the clock runs: 5062 where nothing else is in the way
    } cases[] = {{Near, {.Vip = 0}, "0"},
                 {Near, {}, "5062"},
                 {Team, {}, "26529"},
                 {Team, {.InTeam = true, .Vip = 0}, "5062"},
                 {World, {.Level = 9, .Vip = 0}, "9412 n=10"},
                 {World, {.Level = 10, .Vip = 0}, "92835"},
                 {Country, {.PrestigeLevel = 3}, "32974 n=4"},
                 {Scene, {.Level = 1, .Scene = 4}, "34974"},
                 {Scene, {.Level = 1, .Scene = 99}, "5062"},
                 {Corps, {}, "26532"},
                 {Room, {}, "35244"},
                 {Kindred, {.Vip = 0}, "3954"},
                 {Enounce, {.Vip = 0}, "92835"},
                 {SpanZone, {.Vip = 0}, "4482 n=20"},
                 {Enounce, {.Level = 20}, "34961 eşya=440515"},
                 {GateShout, {.ItemCount = holdsOne}, "5062"}};
    for (const auto& c : cases)
        EXPECT_EQ(ZelkChatTalkRules::Check(c.Channel, c.Who, {}, {}, true)->ToString(), c.Refusal) << int(c.Channel);
}

TEST(ChatTalkRules, CooldownsGoByReputationAndAreShared)
{
    const auto world = [](int32_t prestige, float factor) {
        return ZelkChatTalkRules::ClockMs(ZelkChatTalkRules::ClockOf(ChatChannel::World), prestige, {}, {}, factor);
    };
    // The waits do not simply fall with reputation: 3 waits 90 seconds, 4 waits 160. The factor
    // 0.5 halves the 120 seconds of 6, and a factor of 0 counts as none given.
    EXPECT_EQ((std::array{world(3, 1), world(4, 1), world(9, 1), world(6, 0.5f), world(6, 0)}),
              (std::array{90000, 160000, 100000, 60000, 120000}));
    ZelkChatClocks clocks;
    // 2000 ms from second 10 end at 12, and that moment is already free. GateShout and Enounce
    // share this clock, SpanZone does not.
    clocks.Begin(ChatChannel::GateShout, 2000, 10);
    EXPECT_TRUE(clocks.Running(ChatChannel::Enounce, 11.9f));
    EXPECT_FALSE(clocks.Running(ChatChannel::Enounce, 12) || clocks.Running(ChatChannel::SpanZone, 11));
}
