/*
 * Runs the client against a server whose outgoing packets can be changed, held back or cut, and
 * checks which phase, failure and text the player gets. Most tests give Server::GameServer a
 * Tamper, add the account, then let a Visitor send commands and wait for phases with Reach. The
 * account must exist before the Visitor is made from the server. Emptying a packet's bytes plays a
 * silent server whose line stays open, while ThenClose ends the line. Flags that a Tamper reads
 * are atomic and declared before the server, so they outlive it.
 */
#include "Net/Visitor.h"

#include "Base/Files.h"
#include "Protocol/EsLs/NetMsg.h"
#include "Protocol/Nfx/NfxPackWriter.h"
#include "TestData/TakenPort.h"

#include <gtest/gtest.h>

#include <filesystem>

/// Lines that fail, and what the player is told.
using namespace Zelk::Net;
using namespace Zelk::Protocol;
using Server::Outgoing;
using Zelk::Base::Clock::Stopwatch;

namespace {

// Both servers number from their own range, so a number means something only together with the
// sender, which At compares as well.
constexpr uint16_t Validated = 19002, WayToGate = 19003;    // of the login server
constexpr uint16_t LoginReturn = 0, ListReturn = 2;         // of the gate

// The change is applied each time a matching packet leaves, not just once. Game data is passed
// over, so its Number can never match by chance.
Server::Tamper At(uint16_t number, bool fromGate, std::function<void(Outgoing&)> change)
{
    return [=](Outgoing& packet) {
        if (packet.Number == number && packet.FromGate == fromGate && !packet.IsGameData)
            change(packet);
    };
}

// Nothing is counted here: the change meets each packet of game data. A stall therefore holds for
// as long as the line does.
Server::Tamper AtFirstGameData(std::function<void(Outgoing&)> change)
{
    return [=](Outgoing& packet) {
        if (packet.IsGameData)
            change(packet);
    };
}

// The block gets a well-formed pack around it, so a broken block is found by the reader of the
// message chain and not by that of the packs.
std::string GamePack(std::string_view block)
{
    Nfx::NfxPackWriter writer;
    writer.Push(Nfx::MPack::Create(Nfx::MPackType::MPT_DATA, 0, 0, 0, 0, block));
    return writer.Flush();
}

// The result of the creation is awaited before slot 0 is entered. It returns without waiting for
// the world, so callers can stop at EnteringGame or go on to InWorld.
void EnterGame(Visitor& visitor)
{
    visitor.Reach(NetPhase::CharSelect);
    visitor.Send(CmdCreateChar{.Name = "Umay"});
    visitor.Next<CreateCharResultEvent>();
    visitor.Send(CmdEnterGame{0});
}

// Listing /proc/self/fd opens a handle of its own, which is counted too. That does no harm as long
// as two counts are only compared with each other.
size_t CountIn(const char* folder)
{
    return size_t(std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator()));
}
size_t Threads() { return CountIn("/proc/self/task"); }
size_t Handles() { return CountIn("/proc/self/fd"); }

}

TEST(Trouble, EachEndOfALineIsTold)
{
    // The expected numbers follow from the bytes, low byte first: "\7\0\0\0" is code 7, "\xFF\xFF"
    // is size 65535, and "\x50\0" claims 80 bytes in a block of 10. "\x0A\0" claims just the 10
    // that are there, which leaves 0 bytes of data where 40 are needed. Strings with zeros in them
    // carry their length, or they would end at the first zero. A null detail is not compared.
    const struct {
        const char* what;
        Server::Tamper tamper;
        NetFail fail;
        int32_t code;
        const char* detail;
    } cases[] = {
        {"the login server closes", At(Validated, false, [](Outgoing& p) { p = {.ThenClose = true}; }), NetFail::Other, 0,
         "LS bağlantıyı kapattı"},
        {"and says why", At(Validated, false, [](Outgoing& p) { p.Bytes = EsLs::NetMsg::Disconnect(3).ToArray(); }),
         NetFail::LsClosed, 3, "LS kapanış kodu 3"},
        {"it refuses for a reason of its own",
         At(Validated, false, [](Outgoing& p) { p.Bytes = EsLs::NetMsg{Validated, 0, {"\7\0\0\0", 4}}.ToArray(); }),
         NetFail::LsReject, 7, "LS reddetti (dwCode 7)"},
        {"the way to the gate is cut",
         At(WayToGate, false, [](Outgoing& p) { p.Bytes = EsLs::NetMsg{WayToGate, 0, std::string(159, '\0')}.ToArray(); }),
         NetFail::Other, 0, "19003 yükü 159 bayt"},
        {"an oversized message", At(Validated, false, [](Outgoing& p) { p.Bytes = "\xFF\xFF\3\4\5\6\7\7"; }), NetFail::Other, 0,
         "NetMsg header invalid: size 65535 > 19992"},
        {"the gate refuses",
         At(LoginReturn, true,
            [](Outgoing& p) {
                // The 4002 given here has to come back both as the event's Code and inside its
                // Detail.
                Nfx::NfxPackWriter writer;
                writer.SendCommand(LoginReturn, 0, 4002, 0);
                p.Bytes = writer.Flush();
            }),
         NetFail::GateReject, 4002, "Gate girişi reddedildi (kod 4002)"},
        {"a garbage pack", At(LoginReturn, true, [](Outgoing& p) { p.Bytes = std::string(600, '\xAA'); }), NetFail::Other, 0,
         nullptr},
        {"the gate closes", At(ListReturn, true, [](Outgoing& p) { p = {.ThenClose = true}; }), NetFail::Other, 0, nullptr},
        {"a message chain is cut", AtFirstGameData([](Outgoing& p) { p.Bytes = GamePack({"\x50\0\1\2\3\4\5\6\7\1", 10}); }),
         NetFail::Other, 0, "SPACK size 80 invalid at offset 0 (block 10)"},
        {"a short way into the scene",
         AtFirstGameData([](Outgoing& p) { p.Bytes = GamePack({"\x0A\0\xE9\x2E\0\0\0\0\0\0", 10}); }), NetFail::Other, 0,
         "ENTERROOM data 0 < 40"},
    };
    for (const auto& c : cases) {
        Server::GameServer server({.Tamper = c.tamper});
        server.AddAccount("ayla", "gizli");
        Visitor ayla(Visitor::To(server, "ayla", "gizli"));
        // Sent in every case, so that the last ones get as far as game data; the earlier ones fail
        // before that.
        for (const NetCommand& command : {NetCommand(CmdCreateChar{.Name = "Umay"}), NetCommand(CmdEnterGame{0})})
            ayla.Send(command);    // they wait until the gate is reached
        const PhaseEvent& end = ayla.Reach(NetPhase::Failed);
        EXPECT_EQ(end.Fail, c.fail) << c.what;
        EXPECT_EQ(end.Code, c.code) << c.what;
        if (c.detail)
            EXPECT_EQ(end.Detail, c.detail) << c.what;
    }
}

TEST(Trouble, ALoginServerThatIsNotThereOrSilent)
{
    // Nothing here accepts or answers on this port, so the wait for the login server has to run
    // out.
    Zelk::Base::Listener silent;
    const TestData::TakenPort nobody;
    const Zelk::Base::Files::TemporaryFolder client;
    // Shortens that wait to one second; the client finds the file through clientRoot, set for the
    // second visitor only.
    Zelk::Base::Files::Write(client.At() / "erdata/FormulaParameter.cfg", "[GLB]\nLoginOutOfWaitTime = 1 ; second\n");

    auto cfg = std::make_shared<ZelkNetConfig>();
    cfg->lsPort = nobody.Number;
    Visitor refused(cfg);
    EXPECT_EQ(refused.Reach(NetPhase::Failed).Fail, NetFail::ConnectFailed);

    // Both visitors share this configuration, so it is changed only after the first has failed.
    cfg->lsPort = silent.Port();
    cfg->clientRoot = client.At().string();
    Visitor waiting(cfg);
    EXPECT_EQ(waiting.Reach(NetPhase::Failed).Fail, NetFail::LsTimeout);
}

TEST(Trouble, AGateThatIsOutOfReachMayStandBesideTheLoginServer)
{
    Server::GameServer server({.Tamper = At(WayToGate, false, [](Outgoing& packet) {
                                   constexpr size_t LastOfAddress = EsLs::NetMsgHeader::Size + 4 + 3;
                                   packet.Bytes[LastOfAddress] = 2;    // 127.0.0.2, where nobody listens
                               })});
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));
    // Can only be reached by trying the login server's address once the announced one has failed.
    ayla.Reach(NetPhase::CharSelect);
    EXPECT_NE(ayla.Log().find("Gate 127.0.0.2 erişilemedi"), std::string::npos);
}

TEST(Trouble, BytesMayComeOneByOneOrGlued)
{
    std::string held;
    int lists = 0;
    const struct {
        const char* what;
        Server::Tamper tamper;
    } cases[] = {
        {"one by one", [](Outgoing& packet) { packet.PieceSize = 1; }},
        {"glued",
         [&](Outgoing& packet) {    // the gate's first answers leave together
             // Packets of the login server and the login's answer pass untouched, as does
             // everything after the sixth list.
             if (!packet.FromGate || packet.Number == LoginReturn || lists == 6)
                 return;
             // Lists one to five leave empty and their bytes gather in held, in order. The sixth
             // makes the count 6 and carries them all. With fewer than six, the held bytes would
             // never leave.
             lists += packet.Number == ListReturn;
             held += std::exchange(packet.Bytes, "");
             if (lists == 6)
                 packet.Bytes = held;
         }},
    };
    for (const auto& c : cases) {
        Server::GameServer server({.Tamper = c.tamper});
        server.AddAccount("ayla", "gizli");
        Visitor ayla(Visitor::To(server, "ayla", "gizli"));
        EnterGame(ayla);
        EXPECT_NO_THROW(ayla.Reach(NetPhase::InWorld)) << c.what;
        // Wherever the bytes are split or joined, the messages must come out whole.
        EXPECT_EQ(ayla.Client.GameParseErrors(), 0) << c.what;
    }
}

TEST(Trouble, ClosingNeverWaitsForAStalledServer)
{
    const struct {
        const char* what;
        Server::Tamper stall;
        NetPhase reached;
    } cases[] = {
        {"the login", [](Outgoing& p) { p.Bytes.clear(); }, NetPhase::LsAuth},
        {"the gate's login", At(LoginReturn, true, [](Outgoing& p) { p.Bytes.clear(); }), NetPhase::GateLogin},
        {"the way into the game", AtFirstGameData([](Outgoing& p) { p.Bytes.clear(); }), NetPhase::EnteringGame},
    };
    for (const auto& c : cases) {
        Server::GameServer server({.Tamper = c.stall});
        server.AddAccount("ayla", "gizli");
        Visitor ayla(Visitor::To(server, "ayla", "gizli"));
        // The two earlier stalls are met without any command; only this one needs a character on
        // its way into the game.
        if (c.reached == NetPhase::EnteringGame)
            EnterGame(ayla);
        ayla.Reach(c.reached);
        const Stopwatch watch;
        ayla.Client.Dispose();
        EXPECT_LT(watch.Elapsed(), 1.5) << c.what;
        // Closing on purpose is not a failure, so no further phase may be told after Dispose.
        ayla.Client.Drain(
            [&](const NetEvent& event) { EXPECT_FALSE(event.Is<PhaseEvent>()) << c.what << ": " << event.ToString(); }, 100);
    }
}

TEST(Trouble, ASilentWorldIsLeftAfterAWhile)
{
    constexpr int Delay = 20;    // milliseconds
    std::atomic<bool> slow = false, silent = false;
    Server::GameServer server({.Tamper = [&](Outgoing& packet) {
        // Sleeping before the packet leaves adds the delay to the measured round trip.
        if (slow)
            std::this_thread::sleep_for(std::chrono::milliseconds(Delay));
        if (silent)
            packet.Bytes.clear();
    }});
    server.AddAccount("ayla", "gizli");
    auto cfg = Visitor::To(server, "ayla", "gizli");
    cfg->pingIntervalMs = 20;
    cfg->pingRetryMs = 100;
    cfg->silentDropMs = 1000;
    Visitor ayla(cfg);
    EnterGame(ayla);
    ayla.Reach(NetPhase::InWorld);
    slow = true;
    // Answers already under way when slow was set may still be quick, so the wait goes on until a
    // slow one comes.
    ayla.Next<PingEvent>([](const PingEvent& ping) { return ping.RttMs >= Delay - 1; });    // both ends are cut to milliseconds
    // 20 ms of delay stays well below the 100 ms after which a ping is repeated.
    EXPECT_EQ(ayla.Client.PingRetries(), 0);

    silent = true;
    const PhaseEvent& end = ayla.Reach(NetPhase::Failed);
    EXPECT_EQ(end.Fail, NetFail::Other);
    EXPECT_EQ(end.Detail, "Gate 1 sn sessiz (ping yanıtsız) — bağlantı koptu");
    // A second of silence has room for about ten repeats at 100 ms; asking for five leaves slack
    // for a busy machine.
    EXPECT_GE(ayla.Client.PingRetries(), 5);
}

namespace {

/// A gate that falls silent when it is told to, and a player who waits a second for it.
struct SilentGate : testing::Test {
    std::atomic<bool> Silent = false;
    // The members' order matters: Ayla's initializer calls Patient, which needs Gate, and Gate's
    // Tamper reads Silent. In reverse, the player goes first and the flag last.
    Server::GameServer Gate{{.Tamper = [this](Outgoing& packet) {
        if (Silent)
            packet.Bytes.clear();
    }}};
    Visitor Ayla{Patient()};

    std::shared_ptr<ZelkNetConfig> Patient()
    {
        Gate.AddAccount("ayla", "gizli");
        auto cfg = Visitor::To(Gate, "ayla", "gizli");
        cfg->silentDropMs = 1000;
        return cfg;
    }
};

}

TEST_F(SilentGate, IsLeftWhenItNeverAnswersAFarewell)
{
    EnterGame(Ayla);
    Ayla.Reach(NetPhase::InWorld);
    Silent = true;
    Ayla.Send(CmdLeaveGame{});
    Ayla.Reach(NetPhase::Leaving);
    EXPECT_EQ(Ayla.Reach(NetPhase::Failed).Detail, "Gate 1 sn sessiz — bağlantı koptu");
}

TEST_F(SilentGate, IsLeftWhileOneEnters)
{
    Ayla.Reach(NetPhase::CharSelect);
    Ayla.Send(CmdCreateChar{.Name = "Umay"});
    Ayla.Next<CreateCharResultEvent>();
    // Set only after the character is made, or the player would be stuck before entering.
    Silent = true;
    Ayla.Send(CmdEnterGame{});
    Ayla.Reach(NetPhase::EnteringGame);
    EXPECT_EQ(Ayla.Reach(NetPhase::Failed).Detail, "Gate 1 sn sessiz — bağlantı koptu");
}

TEST_F(SilentGate, IsLeftWhenItNeverMakesTheCharacter)
{
    Ayla.Reach(NetPhase::CharSelect);
    // Longer than the one second of silentDropMs, yet silence counts only while an answer is due.
    Ayla.Pass(1.5);    // there was nothing to answer
    Silent = true;
    Ayla.Send(CmdCreateChar{.Name = "Umay"});
    EXPECT_EQ(Ayla.Reach(NetPhase::Failed).Detail, "Gate 1 sn sessiz — bağlantı koptu");
}

TEST(Trouble, AfterTheMachineHasSleptTheLineIsLookedAtAtOnce)
{
    std::atomic<bool> silent = false;
    Server::GameServer server({.Tamper = [&](Outgoing& packet) {
        if (silent)
            packet.Bytes.clear();
    }});
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));
    EnterGame(ayla);
    ayla.Reach(NetPhase::InWorld);
    ayla.Next<PingEvent>();
    Zelk::Base::Clock::Sleep(3600);
    // The server still answers, so the hour gone by must not be taken for an hour of its silence.
    ayla.Next<PingEvent>();
    const auto isFailure = [](const NetEvent& event) {
        const auto* const phase = event.As<PhaseEvent>();
        return phase && phase->Phase == NetPhase::Failed;
    };
    EXPECT_TRUE(std::ranges::none_of(ayla.Events, isFailure)) << "a line that has outlived it goes on";

    silent = true;
    Zelk::Base::Clock::Sleep(3600);
    const Stopwatch watch;
    // Eleven seconds are let go by, and the failure must come before 20, well short of the usual
    // wait.
    Visitor::Pass(11);
    ayla.Reach(NetPhase::Failed);
    EXPECT_LT(watch.Elapsed(), 20) << "it usually waits for 30 s";
}

TEST(Trouble, ADropInTheWorldIsTold)
{
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));
    EnterGame(ayla);
    ayla.Reach(NetPhase::InWorld);
    server.Do([](Server::GameServer& s) { s.DropAll(); });
    const PhaseEvent& end = ayla.Reach(NetPhase::Failed);
    EXPECT_EQ(end.Fail, NetFail::Other);
    // A dropped line may show up as an orderly end or as a read error, depending on timing; the
    // error's own text varies, so only its beginning is compared.
    EXPECT_TRUE(end.Detail == "Gate bağlantıyı kapattı" || end.Detail.starts_with("Gate okuma hatası: ")) << end.Detail;
}

TEST(Trouble, AThousandConnectionsLeaveNothingBehind)
{
    constexpr int Many = 1000;
    constexpr NetPhase Stages[] = {NetPhase::ConnectingLs, NetPhase::LsAuth, NetPhase::GateLogin, NetPhase::CharSelect};
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    // An ASSERT leaves only the lambda, so each call is wrapped in ASSERT_NO_FATAL_FAILURE to end
    // the test as well. The server lets go of its lines a little after the client, and counting
    // sooner would include them.
    const auto awaitTheEnd = [&] {
        const Stopwatch watch;
        while (server.Do([](Server::GameServer& s) { return s.LineCount(); }) > 0)
            ASSERT_LT(watch.Elapsed(), 20) << "a line hangs";
    };
    Visitor(Visitor::To(server, "ayla", "gizli")).Reach(NetPhase::CharSelect);    // whatever is made once is there now
    ASSERT_NO_FATAL_FAILURE(awaitTheEnd());
    const size_t threads = Threads(), handles = Handles();
    // Each Visitor is a temporary that dies at the end of its statement, cut off at the stage it
    // reached. With i % 4 each of the four stages gets 250 of the thousand.
    for (int i = 0; i < Many; i++)
        Visitor(Visitor::To(server, "ayla", "gizli")).Reach(Stages[i % std::size(Stages)]);
    ASSERT_NO_FATAL_FAILURE(awaitTheEnd());
    EXPECT_EQ(Threads(), threads);
    EXPECT_EQ(Handles(), handles);
}
