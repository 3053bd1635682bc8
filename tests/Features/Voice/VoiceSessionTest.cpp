/*
 * Drives a guild voice session against a fake voice backend, from the request to join until the
 * stay ends. The fixture's session asks its source for a configuration and for tokens, and the
 * source passes both requests on to two replaceable functions, so a test plays the server by
 * assigning them. The outcome is then read from the session's Status and NoticeKey and from the
 * calls and participants that the fake holds. Two plain tests stand apart: one on the form of user
 * and channel names, one on the text made of a nested exception.
 */
#include "Engine/Core/World.h"
#include "Features/Voice/ZelkGuildVoiceSession.h"
#include "Features/Voice/ZelkVoiceFakeBackend.h"
#include "Features/Voice/ZelkVoiceNames.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Voice;
using Words = std::vector<std::string>;

namespace {

// The fixed part is player 5 and target 17. A configuration made here is usable only if the user
// name carries the 5 and the channel name the 17, which is how the name tests provoke a mismatch.
ZelkVoiceConfig ConfigOf(const std::string& user, const std::string& channel)
{
    return ZelkVoiceConfig::FromServer({"s", "d", "i", user, "uri", 60, {{.Name = channel, .Uri = "c", .TargetId = 17}}}, 5);
}

struct VoiceSession : TestData::CleanWorld, testing::Test {
    std::function<Task<std::string>(const std::string& action)> Tokens = [](const std::string&) {
        return Engine::Succeeded<std::string>("t");
    };
    std::function<ConfigTask()> Config = [] { return Engine::Succeeded(std::optional(ConfigOf("vu_5", "vg_17"))); };
    const std::shared_ptr<ZelkVoiceFakeBackend> Fake = std::make_shared<ZelkVoiceFakeBackend>();
    // Both lambdas look up Config and Tokens when they are called and copy neither. That is why a
    // test can assign a new function at any time, even while the session is in the room.
    const std::shared_ptr<ZelkVoiceDelegateSource> Source = std::make_shared<ZelkVoiceDelegateSource>(
        [this](uint32_t) { return Config(); }, [this](const ZelkVoiceTokenRequest& request) { return Tokens(request.Action); });
    ZelkGuildVoiceSession Session{Fake, [this] { return Source; },
                                  std::make_shared<ZelkVoiceSettings>(std::make_shared<ZelkVoiceSettings::MemoryStore>())};

    // Guild 17 and player 5 have to agree with ConfigOf("vu_5", "vg_17") above, or the default
    // configuration wouldn't be usable and no test could join.
    VoiceSession() { Session.SetGuild(true, 17, std::make_shared<Roster>(Roster{{5, "Zeki"}, {6, "İpek"}, {7, "Irmak"}})); }
};

}

TEST(VoiceNames, OnlyNamesOfTheRightFormGiveAUsableConfiguration)
{
    // A suffix behind the dot is accepted when both names have the same one, as with .eu-2.
    // Refused are differing suffixes, a dot with nothing behind it, a leading zero, a capital
    // letter and another player's or guild's number.
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"vu_5", "vg_17", true},   {"vu_5.eu-2", "vg_17.eu-2", true}, {"vu_5.a", "vg_17.b", false}, {"vu_5", "vg_117", false},
        {"vu_5", "vg_017", false}, {"Vu_5", "vg_17", false},          {"vu_5.", "vg_17.", false},   {"vu_6", "vg_17", false}};
    for (const auto& [user, channel, usable] : cases)
        EXPECT_EQ(ConfigOf(user, channel).Usable(), usable) << user << " " << channel;
    // The number has to lie above 0 and below 4294967295, the highest value of 32 bits.
    // 99999999999 must be refused as well and not wrap round to some other guild.
    for (const char* name : {"vg_0", "vg_4294967295", "vg_99999999999", "vg_", "vg_17.eu"})
        EXPECT_FALSE(ZelkVoiceNames::TryParse(name, "vg_")) << name;
}

TEST_F(VoiceSession, RefusalsBecomeNotices)
{
    // In the "join" rows the login token is still granted, so the refusal arrives one step later.
    // Only voice_error_9 ends in Failed.
    const struct {
        const char *Action, *Code, *Notice;
        VoiceStatus Status;
    } cases[] = {{"login", "voice_muted", "N_MUTED", VoiceStatus::Off},
                 {"login", "voice_error_9", "N_CONNECT_FAILED", VoiceStatus::Failed},
                 {"login", "voice_unavailable", "NOT_ENABLED", VoiceStatus::Unavailable},
                 {"join", "voice_channel_forbidden", "N_FORBIDDEN", VoiceStatus::Off},
                 {"join", "rate_limited", "N_RATE", VoiceStatus::Off}};
    // One session goes through all the rows, so each refusal has to leave it idle and ready to be
    // asked again. The row after voice_unavailable shows that a new request to join is tried even
    // then.
    for (const auto& c : cases) {
        Tokens = [&](const std::string& action) {
            return action == c.Action ? Engine::FailedWith<std::string>(ZelkVoiceRefusedException(c.Code))
                                      : Engine::Succeeded<std::string>("t");
        };
        Session.RequestJoin();
        EXPECT_EQ(Session.NoticeKey, std::string("W5.VOICE.") + c.Notice);
        EXPECT_EQ(Session.Status, c.Status) << c.Code;
        EXPECT_TRUE(Session.IsIdle()) << c.Code;
    }
}

TEST_F(VoiceSession, WhatIsUnavailableStaysSoUntilTheServerTellsOfAChange)
{
    Tokens = [](const std::string&) { return Engine::FailedWith<std::string>(ZelkVoiceRefusedException("voice_unavailable")); };
    Session.RequestJoin();
    Session.Tick(false, false);
    // Neither ticks nor a long frame may bring the status back to Off.
    Engine::World::Frame(60);
    Session.Tick(false, false);
    EXPECT_EQ(Session.Status, VoiceStatus::Unavailable);
    // The server's word clears the status and the notice together, but doesn't join by itself: the
    // session ends up Off.
    Session.ServerChanged(Session.ServerJoinedGuild);
    EXPECT_EQ(Session.Status, VoiceStatus::Off);
    EXPECT_EQ(Session.NoticeKey, "");
}

TEST_F(VoiceSession, ANoticeDuringTheSignInOnlyCostsAnotherPass)
{
    // The unfinished operation holds the session at its login token, so the server's change
    // arrives in the middle of connecting.
    const auto slow = std::make_shared<Engine::Operation<std::string>>();
    Tokens = [&](const std::string&) { return slow; };
    Session.RequestJoin();
    EXPECT_EQ(Session.Status, VoiceStatus::Connecting);
    Session.ServerChanged(Session.ServerJoinedGuild);
    slow->Finish("t");
    // The frames give the resumed sign-in and its further pass time to run to the end.
    for (int i = 0; i < 5; i++)
        Engine::World::Frame(0.01f);
    EXPECT_TRUE(Session.InRoom());
    // The change costs a second request for the configuration, yet the fake sees one login and one
    // join: the sign-in under way is kept and not started over.
    EXPECT_EQ(Source->ConfigCalls, 2);
    EXPECT_EQ(Fake->Calls, (Words{"login", "join vg_17"}));
}

TEST_F(VoiceSession, WhoIsRefusedANewConfigurationLeavesTheRoom)
{
    Session.RequestJoin();
    EXPECT_TRUE(Session.InRoom());
    // Replaced only after the join, so the refusal meets the request that the server's change sets
    // off, and not the first one.
    Config = [] { return Engine::FailedWith<std::optional<ZelkVoiceConfig>>(ZelkVoiceRefusedException("rate_limited")); };
    Session.ServerChanged(Session.ServerJoinedGuild);
    EXPECT_TRUE(Session.IsIdle());
    EXPECT_EQ(Session.Status, VoiceStatus::Off);
    EXPECT_EQ(Session.NoticeKey, "W5.VOICE.N_RATE");
}

TEST_F(VoiceSession, MembersGetTheirNamesAndSavedSettings)
{
    // The mute is saved under the guild member's number, 6, while the fake knows the same person
    // as "vu_6". The session has to match the two when it joins.
    Session.Settings->SetMemberMuted(6, true);
    Fake->Waiting["vg_17"] = {{"stranger", true}, {"vu_6", true}, {"vu_7", true}};
    Session.RequestJoin();
    Words rows;
    for (const auto& member : Session.Members("?"))
        rows.push_back(member.Name + (member.Speaking ? "*" : ""));
    // The player's own row comes first and the stranger, who takes the given "?" as a name, comes
    // last although he waited first. İpek is muted, so she gets no star even though the fake has
    // her speaking.
    EXPECT_EQ(rows, (Words{"Zeki", "Irmak*", "İpek", "?*"}));

    Fake->RemoveRemote("vg_17", "vu_6");
    Fake->AddRemote("vg_17", "vu_6");
    EXPECT_TRUE(Fake->Participants("vg_17").back().LocalMuted) << "coming back lifts no mute";
    // Fetches the participants anew on each call, so it sees the state after the latest change.
    // The id has to be in the room, since the result of the search isn't checked.
    const auto isMuted = [&](std::string_view id) {
        const auto there = Fake->Participants("vg_17");
        return std::ranges::find(there, id, &ZelkVoiceParticipant::PlayerId)->LocalMuted;
    };
    // Being blocked and being muted are kept apart, and either is enough to silence somebody.
    // Lifting the mute of vu_7 therefore changes nothing until the block list is emptied below.
    Session.SetBlocked({7});
    Session.SetMemberMuted("vu_7", false);
    EXPECT_TRUE(isMuted("vu_7")) << "whom the player has blocked stays silent";
    const auto members = Session.Members("?");
    const auto ipek = std::ranges::find(members, "vu_7", &ZelkGuildVoiceSession::Member::PlayerId);
    EXPECT_TRUE(ipek->Blocked && !ipek->Muted) << "a button that lifts a mute wouldn't help";
    Session.SetBlocked({});
    EXPECT_FALSE(isMuted("vu_7"));
    // A volume of 130 is cut to 100. vu_6 is the last participant because she was removed and
    // added again above.
    Session.SetMemberVolume("vu_6", 130);
    EXPECT_EQ(Fake->Participants("vg_17").back().LocalVolume, 100);
}

TEST_F(VoiceSession, WhoComesBackIsToldAgainThatHisMicrophoneCantBeOpened)
{
    Fake->MicMissing = true;
    // The second stay shows that leaving forgets more than the notice: the session mustn't
    // remember that it has already told the player about the microphone.
    for (int stay = 0; stay < 2; stay++) {
        Session.RequestJoin();
        Session.Tick(false, false);
        EXPECT_EQ(Session.NoticeKey, "W5.VOICE.N_NO_MIC") << stay;
        Session.RequestLeave();
        EXPECT_EQ(Session.NoticeKey, "") << stay;
    }
}

TEST_F(VoiceSession, TheMicrophoneClosesWhileTheLineIsLostAndTheRoomEndsWithTheGuild)
{
    Session.RequestJoin();
    Session.Tick(false, true);
    EXPECT_FALSE(Fake->InputMuted) << "an open microphone goes on while the player types";
    Fake->DropConnection();
    // The microphone follows the state of the connection on a tick, so each change of the fake
    // needs one before InputMuted is checked.
    Session.Tick(false, false);
    EXPECT_TRUE(Fake->InputMuted);
    Fake->Recover();
    Session.Tick(false, false);
    EXPECT_FALSE(Fake->InputMuted);

    Session.SetGuild(true, 18);
    EXPECT_EQ(Session.NoticeKey, "W5.VOICE.N_MOVED_GUILD");
    EXPECT_TRUE(Session.IsIdle());
}

TEST_F(VoiceSession, WhomTheVoiceServerHasPutOutHearsNothingElseWhenHeLeavesTheGuild)
{
    Session.RequestJoin();
    Fake->Kick("vg_17");
    EXPECT_EQ(Session.NoticeKey, "W5.VOICE.N_REMOVED");
    // Leaving the guild would end the stay too, but the stay is already over, so the notice about
    // the removal must not be overwritten.
    Session.SetGuild(false, Session.NoGuild);
    EXPECT_EQ(Session.NoticeKey, "W5.VOICE.N_REMOVED");
}

TEST(VoiceLog, HoldsNoAddressOrToken)
{
    const auto inner = std::make_exception_ptr(Base::IoError("token e30.abc"));
    // The outer exception gives its type and its message, the inner one only its type. An inner
    // message may quote a token, as this one does, and so stays out of the text.
    EXPECT_EQ(ZelkGuildVoiceSession::Describe(std::make_exception_ptr(Base::TimedOut("slow", inner))),
              "TimedOut: slow ← IoError");
}
