/*
 * Signs a player in by each of the ways the client offers: credentials left by the launcher in the
 * environment, the gate chosen from the command line, and the mobile login over HTTP. It also
 * checks how the server names reach a chat message and how a password becomes a digest. The
 * handoff, the server names and the program's arguments are state of the whole process, so the
 * tests that change them put them back before they end, and a new one has to do the same. The
 * mobile login talks to a local HTTP server, whose list of queries also shows when nothing was
 * sent.
 */
#include "Net/ZelkLaunchHandoff.h"
#include "Net/ZelkLoginPolicy.h"
#include "Net/ZelkMobileLogin.h"
#include "Net/ZelkServerName.h"

#include "Base/Program.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "TestData/ByteWriter.h"
#include "TestData/HttpServer.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

/// The ways into the game, and the names of its servers.
using namespace Zelk::Net;
using Zelk::Base::Format;

namespace {

/// What the launcher left, and whether all of it is gone afterwards.
std::string Taken(std::map<std::string, std::string> environment)
{
    std::set<std::string> cleared;
    const auto credentials = ZelkLaunchHandoff::Take(
        [&](const char* name) { return environment.contains(name) ? std::optional(environment[name]) : std::nullopt; },
        [&](const char* name) {
            // The name is noted before the throw. The expectation below holds only if Take
            // survives the exception and goes on to clear the other names as well.
            cleared.insert(name);
            throw std::runtime_error("the environment doesn't obey");
        });
    // Checked for each call, also where the result is "none": a missing or unusable key must not
    // leave the other variables behind.
    EXPECT_EQ(cleared, (std::set<std::string>{"ZELK_BLOCK", "ZELK_LAUNCH_KEY", "ZELK_LAUNCH_USER", "ZELK_LS"}));
    return credentials ? Format("{0} {1} {2}:{3} {4}", credentials->Key, credentials->User, credentials->LsHost,
                                credentials->LsPort, credentials->Block)
                       : "none";
}

}

TEST(LoginWays, ALaunchersCredentialsAreTakenOnce)
{
    // 128 characters are the longest key that is taken. With one more the credentials are dropped
    // as a whole; the key isn't cut to fit.
    const std::string longest(128, 'k');
    // Key and user lose the blanks around them. The address is split at its last colon, so
    // "a:b:70" is host "a:b" and port 70.
    EXPECT_EQ(Taken({{"ZELK_LAUNCH_KEY", " k "}, {"ZELK_LAUNCH_USER", " ayla "}, {"ZELK_LS", "a:b:70"}, {"ZELK_BLOCK", "7"}}),
              "k ayla a:b:70 7");
    // Without an address and a block the host is empty, the port 0 and the block 1.
    EXPECT_EQ(Taken({{"ZELK_LAUNCH_KEY", longest}, {"ZELK_LAUNCH_USER", "a"}}), longest + " a :0 1");
    EXPECT_EQ(Taken({{"ZELK_LAUNCH_KEY", longest + "k"}, {"ZELK_LAUNCH_USER", "a"}}), "none");
    // A user of blanks is empty once trimmed, and counts as missing.
    EXPECT_EQ(Taken({{"ZELK_LAUNCH_KEY", "k"}, {"ZELK_LAUNCH_USER", "  "}}), "none");
    EXPECT_EQ(Taken({{"ZELK_LAUNCH_USER", "a"}}), "none");
    // A bad address doesn't cost the player his key. Host and port fall back together, even where
    // one half could be read: "a:70000" exceeds the highest port, 65535, and loses its "a" too.
    // Block 0 becomes 1.
    for (const char* const ls : {"", ":70", "a:", "a", "a:0", "a:70000", "a:x"})
        EXPECT_EQ(Taken({{"ZELK_LAUNCH_KEY", "k"}, {"ZELK_LAUNCH_USER", "a"}, {"ZELK_LS", ls}, {"ZELK_BLOCK", "0"}}), "k a :0 1")
            << ls;

    ZelkLaunchHandoff::ResetForTests({});
    EXPECT_FALSE(ZelkLaunchHandoff::Started());
    // Credentials with an empty key are not kept, so there is nothing to apply later.
    ZelkLaunchHandoff::Grant({.Key = ""});
    EXPECT_FALSE(ZelkLaunchHandoff::HasPending());
    ZelkLaunchHandoff::Grant({.Key = "gizli", .User = "ayla", .Block = 3});
    // The description gives the length of the key, 5 for "gizli", and not the key itself, so it
    // can go into a log.
    EXPECT_EQ(ZelkLaunchHandoff::PendingDescription(), "launcher girişi: 'ayla' LS :0 blok 3 (anahtar 5 karakter)");
    ZelkNetConfig cfg{.lsHost = "here", .passwordMd5 = "x"};
    EXPECT_TRUE(ZelkLaunchHandoff::ApplyTo(cfg));
    // The two blanks stand around the password digest, which is emptied when a key takes its
    // place. The host stays "here" because the granted credentials bring none.
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", cfg.user, cfg.passwordMd5, cfg.launchKey, cfg.launchBlock, cfg.lsHost),
              "ayla  gizli 3 here");
    // The grant was used up by the first ApplyTo. A second call must say so and leave the
    // configuration as it finds it.
    cfg.user = "bars";
    EXPECT_FALSE(ZelkLaunchHandoff::ApplyTo(cfg));
    EXPECT_EQ(cfg.user, "bars");
    EXPECT_TRUE(ZelkLaunchHandoff::Started()) << "for good";
    ZelkLaunchHandoff::ResetForTests({});
}

TEST(LoginWays, TheStartDecides)
{
    // The gate and the reason are decided apart: "-zelkDevLogin" is a reason for a developer's
    // login, yet the gate stays Mobile. A reason is named without its value, "-zelkLang" for
    // "-zelkLang=tr". The row with "-ZELKX" gives none, so neither other capitals nor a blank
    // digest count.
    const struct {
        std::vector<std::string> args;
        const char* md5;
        bool key;
        ZelkLoginGate gate;
        const char* reason;
    } cases[] = {
        {{}, nullptr, false, ZelkLoginGate::Mobile, nullptr},
        {{"-zelkOyuncuKip"}, nullptr, true, ZelkLoginGate::Key, nullptr},
        {{"-zelkBuildTest", "-zelkOyuncuKip"}, nullptr, false, ZelkLoginGate::LauncherOnly, "-zelkBuildTest"},
        {{"-zelkHost", "x", "-zelkBuildTest"}, nullptr, false, ZelkLoginGate::Developer, "-zelkBuildTest"},
        {{"-zelkDevLogin"}, nullptr, false, ZelkLoginGate::Mobile, "-zelkDevLogin"},
        {{"-zelkLang=tr"}, nullptr, false, ZelkLoginGate::Mobile, "-zelkLang"},
        {{"-zelkLang", "tr", "-ZELKX"}, " ", false, ZelkLoginGate::Mobile, nullptr},
        {{"-zelkPort"}, "x", false, ZelkLoginGate::Mobile, "ZELK_MD5"},
    };
    for (const auto& c : cases) {
        // Gives the same answer whatever variable is asked for, so the name ZELK_MD5 in the last
        // row comes from the policy.
        const auto environment = [&](const char*) { return c.md5 ? std::optional<std::string>(c.md5) : std::nullopt; };
        const std::string what = c.args.empty() ? "" : c.args[0];
        EXPECT_EQ(ZelkLoginPolicy::Decide(c.key, false, c.args, environment), c.gate) << what;
        EXPECT_EQ(ZelkLoginPolicy::DeveloperReason(c.args, environment).value_or("none"), c.reason ? c.reason : "none") << what;
    }
    // The value after the equals sign is left out of the line.
    EXPECT_EQ(ZelkLoginPolicy::Describe(ZelkLoginGate::Developer, false, {"-zelkX=1"}, {}),
              "J59 giriş kararı: geliştirici (-zelkX)");
}

TEST(LoginWays, APasswordGoesOnlyWhereItIsSafe)
{
    // With https any host will do, and the scheme may be in capitals. Plain http is accepted for
    // the machine itself, by name or by its IPv4 or IPv6 address.
    for (const char* const url :
         {"https://a.b/launcher/v1/login", "HTTPS://a.b:8443", "http://127.0.0.1:80/x", "http://localhost/", "http://[::1]:5/"})
        EXPECT_TRUE(ZelkMobileLogin::Valid(url)) << url;
    // The host is compared as a whole, so "127.0.0.1.a.b" is not the local machine. Anything
    // before an @ is refused even with https, since the real host comes after it, and so is a
    // backslash, which some readers of addresses take for a slash.
    for (const char* const url : {"", "a.b/login", "http://a.b/", "http://127.0.0.1.a.b/", "https://user@a.b/",
                                  "https://u:p@a.b/", "ftp://a.b/", "http://127.0.0.1@a.b/", "https://a.b\\@c.d/", "https://"})
        EXPECT_FALSE(ZelkMobileLogin::Valid(url)) << url;
}

TEST(LoginWays, TheLaunchersServiceGivesAKeyOrAReason)
{
    using ZelkMobileLogin::Error;
    const std::string good = R"({"launchKey":"0123456789abcdef","expiresIn":60,"block":2,"ls":"10.0.0.1:8001"})";
    // The key must have at least 16 characters and the block must not be 0. For 401 and 403 the
    // code in the body picks the error: 1008 is the password and 1045 a ban, while a 403 without a
    // body is plain Denied. A redirect is a bad reply, as following it would carry the password
    // elsewhere.
    const struct {
        const char* what;
        TestData::HttpAnswer answer;
        Error error;
    } cases[] = {
        {"a key", {.Body = good}, Error::None},
        {"a key that is too short",
         {.Body = R"({"launchKey":"0123456789abcde","block":2,"ls":"10.0.0.1:8001"})"},
         Error::BadReply},
        {"no group of servers", {.Body = R"({"launchKey":"0123456789abcdef","block":0,"ls":"10.0.0.1:8001"})"}, Error::BadReply},
        {"no port", {.Body = R"({"launchKey":"0123456789abcdef","block":2,"ls":"10.0.0.1"})"}, Error::BadReply},
        {"no JSON", {.Body = "welcome"}, Error::BadReply},
        {"wrong password", {.Body = R"({"code":1008})", .Status = 401}, Error::Password},
        {"unknown", {.Body = R"({"code":1})", .Status = 401}, Error::User},
        {"banned", {.Body = R"({"code":1045})", .Status = 403}, Error::Banned},
        {"denied without a word", {.Status = 403}, Error::Denied},
        {"too often", {.Status = 429}, Error::Rate},
        {"out of order", {.Status = 503}, Error::Unavailable},
        {"elsewhere, where nobody follows", {.Status = 302, .Headers = {{"Location", "/other"}}}, Error::BadReply},
    };
    TestData::HttpServer service;
    for (const auto& c : cases) {
        service.Serve("/login", c.answer);
        // The request finds its address in the program's arguments, so they have to be set before
        // it is made.
        Zelk::Base::Program::SetArguments({ZelkMobileLogin::UrlArg, service.Address("/login")});
        std::optional<ZelkLaunchCredentials> credentials;
        // A list instead of one value, so that an answer given twice, or not at all, fails the
        // comparison.
        std::vector<Error> errors;
        ZelkMobileLogin::Request request(" ayla ", "gizli", [&](auto given, Error error) {
            credentials = std::move(given);
            errors.push_back(error);
        });
        // Step returns true while the answer is outstanding. The results are read after the loop,
        // once the callback has been called.
        while (request.Step())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(errors, std::vector{c.error}) << c.what;
        EXPECT_EQ(credentials.has_value(), c.error == Error::None) << c.what;
        // The reply names no user, so "ayla" comes from the request, already trimmed.
        if (credentials)
            EXPECT_EQ(credentials->ToString(), "launcher girişi: 'ayla' LS 10.0.0.1:8001 blok 2 (anahtar 16 karakter)");
    }
    EXPECT_EQ(service.Queries().front().Body, R"({"user":"ayla","password":"gizli"})");
    EXPECT_EQ(service.Queries().front().Header("Content-Type"), "application/json");

    const size_t before = service.Queries().size();
    // A single Step is enough here, because these refusals don't wait for the network. If the
    // callback weren't called, Error::None would remain and the comparison would fail.
    const auto refusal = [](std::string_view user, const char* password) {
        Error refused = Error::None;
        ZelkMobileLogin::Request(user, password, [&](auto, Error error) { refused = error; }).Step();
        return refused;
    };
    // A name of 21 characters is too long. An empty password gives Error::User too, not
    // Error::Password.
    EXPECT_EQ(refusal(std::string(21, 'a'), "x"), Error::User);
    EXPECT_EQ(refusal("ayla", ""), Error::User);
    // An address that Valid turns down is treated like none at all.
    Zelk::Base::Program::SetArguments({ZelkMobileLogin::UrlArg, "http://example.org/"});
    EXPECT_EQ(refusal("ayla", "x"), Error::NotConfigured);
    EXPECT_EQ(service.Queries().size(), before) << "none of them asked anybody";
    Zelk::Base::Program::SetArguments({});
}

TEST(LoginWays, TheLineIsTheGateThatWasReached)
{
    // Writes gate records of 42 bytes: 4 + 2 + 2 + 2 and a name padded to 32. The ports count up
    // from 1 in the order given, so a port tells which entry was reached.
    const auto gates = [](std::initializer_list<std::pair<uint16_t, std::string_view>> each) {    // status and name
        TestData::ByteWriter bytes;
        uint16_t port = 1;
        for (const auto& [status, name] : each)
            bytes.U32(9).U16(port++).U16(status).U16(0).Padded(name, 32);
        return bytes.Bytes;
    };
    const auto now = [] {
        std::string names;
        for (const ZelkServerName::Gate& gate : ZelkServerName::Gates())
            names += gate.Name;
        return Format("{0}: {1} {2}", names, ZelkServerName::Child(), ZelkServerName::ChildIndex());
    };
    ZelkServerName::Reset();
    // Sorted by status, the list is A, C, B. Port 3 is C, the third record sent. Its index 3 fits
    // a count from 1 through the names in alphabetical order, not its second place in the sorted
    // list.
    EXPECT_TRUE(ZelkServerName::OnGateList(true, 3, gates({{2, "B"}, {1, "A"}, {1, "C"}}), 9, 3));
    EXPECT_EQ(now(), "ACB: C 3");
    // No record has port 7, so the first gate after sorting is taken. Its star is cut from the
    // name, and index 0 says that it wasn't found among the names.
    EXPECT_TRUE(ZelkServerName::OnGateList(true, 2, gates({{2, "B"}, {1, "A*"}}), 9, 7));
    EXPECT_EQ(now(), "A*B: A 0") << "the first one stands in; its star keeps it off the list of names";
    // Three lists that must be refused: one record where two are announced, a false first
    // argument, and data one byte short. What was known before has to survive all of them.
    EXPECT_FALSE(ZelkServerName::OnGateList(true, 2, gates({{2, "B"}}), 9, 1));
    EXPECT_FALSE(ZelkServerName::OnGateList(false, 1, gates({{2, "B"}}), 9, 1));
    EXPECT_FALSE(ZelkServerName::OnGateList(true, 1, gates({{2, "B"}}).substr(1), 9, 1));
    EXPECT_EQ(now(), "A*B: A 0");
    // An empty list is valid. It clears the gates but keeps the name of the one already reached.
    EXPECT_TRUE(ZelkServerName::OnGateList(true, 0, "", 9, 1));
    EXPECT_EQ(now(), ": A 0");

    // A is sent second, yet its index is 1, as the names are put in order before they are counted.
    ZelkServerName::SetChild("A", {"B", "A"});
    // The first parent stays: the star is taken out of "Do*ğu", and "Batı" changes nothing.
    ZelkServerName::SetParent("Do*ğu");
    ZelkServerName::SetParent("Batı");
    using Zelk::Protocol::Game::ChatChannel;
    // The channel decides what is filled in: nothing but the index for Team, the gate's name for
    // Private, and the zone's as well for SpanZone.
    const auto stamped = [](ChatChannel channel) {
        Zelk::Protocol::Game::ChatCtoS chat{.Channel = channel};
        ZelkServerName::Fill(chat);
        return Format("{0}|{1}|{2}", chat.ZoneName, chat.GateName, chat.GateIndex);
    };
    EXPECT_EQ(stamped(ChatChannel::Team), "||1");
    EXPECT_EQ(stamped(ChatChannel::Private), "|A|1");
    EXPECT_EQ(stamped(ChatChannel::SpanZone), "Doğu|A|1");
    ZelkServerName::Reset();
}

TEST(LoginWays, APasswordsDigestIsThatOfItsAsciiForm)
{
    EXPECT_EQ(ZelkNetConfig::Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    // "ş" is two bytes in UTF-8 but becomes one question mark, so the replacement goes by
    // characters and comes before the digest.
    EXPECT_EQ(ZelkNetConfig::Md5Hex("ş"), ZelkNetConfig::Md5Hex("?"));
}
