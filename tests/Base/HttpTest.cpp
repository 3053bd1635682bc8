/*
 * Runs HttpRequest against a server inside the test and looks at the answer, the error and the
 * files left behind. Each test first tells the server what to serve under a path, then starts a
 * request and polls until it is done. With a File option the answer goes to disk, and the old file
 * must survive until the new one is whole. With Resume as well, a cut download stays in a part
 * file beside the target, and the next request continues from it.
 */
#include "Base/Http.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "TestData/FullDisk.h"
#include "TestData/HttpServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace Zelk::Base;
using TestData::HttpServer;

namespace {

// A fresh server and temporary folder for each test, so neither answers nor files carry over.
struct Http : testing::Test {
    // Starts a request and blocks until it is done. Tests that need to look at or stop a running
    // request call HttpRequest::Start themselves.
    std::shared_ptr<HttpRequest> Finish(std::string_view path, HttpOptions options = {}) const
    {
        const auto request = HttpRequest::Start(Server.Address(path), std::move(options));
        Until([&] { return request->Done(); });
        return request;
    }

    // Polls every millisecond for at most 20 seconds. ASSERT_LT returns from the function it
    // stands in, which is why this one returns void; the caller carries on after a timeout with
    // the failure recorded.
    static void Until(const std::function<bool()>& condition)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    HttpServer Server;
    Files::TemporaryFolder Folder;
    // Must stay below Folder, as members are initialized in the order of their declaration. Part
    // is the name under which a resumable download waits next to its target.
    const Files::Path File = Folder.At() / "map.bin", Part = Folder.At() / "map.bin.part";
    // 10,000 bytes in two unlike halves, so pieces joined at the wrong place show in the content
    // and not just in the length.
    const std::string Content = std::string(5000, 'a') + std::string(5000, 'b');
};

}

TEST_F(Http, AsksAndHears)
{
    // Echoes method, body and one header with spaces between, so an empty body and key still leave
    // their mark: a plain GET reads "GET" and two spaces.
    Server.Handle("/login", [](const TestData::HttpQuery& query) {
        return TestData::HttpAnswer{.Body = query.Method + " " + query.Body + " " + query.Header("X-Key"), .Headers = {{"X-Reply", " yes "}}};
    });
    const auto request = Finish("/login", {.Method = "POST", .Body = "{\"user\":1}", .Headers = {{"X-Key", "k"}}});
    EXPECT_TRUE(request->Ok()) << request->Error();
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(request->Body(), "POST {\"user\":1} k");
    // Names of headers match in either case, and the blanks around the value are gone.
    EXPECT_EQ(request->Header("x-reply"), "yes");
    EXPECT_EQ(request->Header("absent"), "");
    EXPECT_EQ(Finish("/login")->Body(), "GET  ");
    EXPECT_EQ(Finish("/login", {.Method = "PUT", .Body = "x"})->Body(), "PUT x ");
    // The handler makes a body here too, but an answer to HEAD carries none.
    EXPECT_EQ(Finish("/login", {.Method = "HEAD"})->Body(), "");
}

TEST_F(Http, RefusalsKeepTheirTextOutOfTheFile)
{
    Files::Write(File, "old");
    // Nothing is served under this path. The server's refusal text must land in Body, though a
    // File was given, and the file keeps its old content.
    const auto request = Finish("/absent", {.File = File});
    EXPECT_FALSE(request->Ok());
    EXPECT_EQ(request->Status(), 404);
    EXPECT_EQ(request->Error(), "HTTP 404");
    EXPECT_EQ(request->Body(), "not here");
    EXPECT_EQ(Files::Read(File), "old");
}

TEST_F(Http, RedirectsAreFollowedAsFarAsAllowed)
{
    Server.Serve("/old", {.Body = "moved", .Status = 302, .Headers = {{"Location", "/new"}, {"X-Old", "1"}}});
    Server.Serve("/new", {.Body = "here"});
    const auto followed = Finish("/old");
    EXPECT_EQ(followed->Body(), "here");
    EXPECT_EQ(followed->Header("X-Old"), "") << "headers are those of the last answer";

    // With no redirects allowed the 302 itself is the final answer, and it doesn't count as Ok.
    const auto refused = Finish("/old", {.Redirects = 0});
    EXPECT_FALSE(refused->Ok());
    EXPECT_EQ(refused->Status(), 302);
}

TEST_F(Http, OnlyTheWebIsAsked)
{
    // The file really exists, so an empty Body below means that the scheme was refused, not that
    // there was nothing to read.
    Files::Write(File, "secret");
    for (const std::string& address : {"file://" + File.string(), std::string("ftp://127.0.0.1/"), std::string("")}) {
        const auto request = HttpRequest::Start(address);
        Until([&] { return request->Done(); });
        EXPECT_FALSE(request->Ok()) << address;
        EXPECT_EQ(request->Body(), "") << address;
        EXPECT_NE(request->Error(), "") << address;
    }
}

TEST_F(Http, AFileAppearsOnceItIsWhole)
{
    // Sent in slow pieces, so the test can look while bytes are still arriving.
    Server.Serve("/map.bin", {.Body = Content, .PieceSeconds = 0.01});
    Server.Serve("/empty", {});
    Files::Write(File, "old");

    const auto request = HttpRequest::Start(Server.Address("/map.bin"), {.File = File});
    // From the first byte on the full length is known, yet the target must still hold its old
    // content.
    Until([&] { return request->Received() > 0; });
    EXPECT_EQ(request->Expected(), 10'000);
    EXPECT_EQ(Files::Read(File), "old");
    Until([&] { return request->Done(); });
    EXPECT_TRUE(request->Ok()) << request->Error();
    EXPECT_EQ(request->Received(), 10'000);
    EXPECT_TRUE(Files::Read(File) == Content);

    // An empty answer is a whole answer too: it replaces the file with an empty one.
    EXPECT_TRUE(Finish("/empty", {.File = File})->Ok());
    EXPECT_EQ(Files::Read(File), "");
}

TEST_F(Http, TroubleLeavesTheOldFileAlone)
{
    // The error names the missing bytes: 10,000 cut at 7,000 leaves 3,000, and a claim of 20,000
    // with 10,000 sent leaves 10,000. The other two go quiet, one before the answer and one
    // between its pieces.
    Server.Serve("/cut", {.Body = Content, .CutAt = 7000});
    Server.Serve("/shorter", {.Body = Content, .ClaimedLength = 20'000});
    Server.Serve("/silent", {.Body = Content, .DelaySeconds = 10});
    Server.Serve("/stalls", {.Body = Content, .PieceSeconds = 10});
    const struct { const char* path; double timeout; const char* part; } cases[] = {    // of the error: the library has words of its own
        {"/cut", 20, " 3000 bytes "},
        {"/shorter", 20, " 10000 bytes "},
        {"/silent", 0.2, "timed out: nothing came for 0.2 s"},
        {"/stalls", 0.2, "timed out: nothing came for 0.2 s"},
    };
    Files::Write(File, "old");
    for (const auto& c : cases) {
        const auto request = Finish(c.path, {.TimeoutSeconds = c.timeout, .File = File});
        EXPECT_FALSE(request->Ok()) << c.path;
        EXPECT_NE(request->Error().find(c.part), std::string::npos) << c.path << ": " << request->Error();
        EXPECT_EQ(Files::Read(File), "old") << c.path;
        // One entry is the old file itself. Without Resume no part file may stay behind.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Folder.At()), {}), 1) << c.path << " left something";
    }
}

TEST_F(Http, AFullDiskIsNamed)
{
    Server.Serve("/map.bin", {.Body = Content});
    Files::Write(File, "old");
    // Comes after the old file is written, so that only the download meets the full disk. It needs
    // a name to last until the end of the test.
    const TestData::FullDisk full(1000);
    const auto request = Finish("/map.bin", {.File = File});
    EXPECT_TRUE(request->Error().starts_with("can't write " + File.string())) << request->Error();
    EXPECT_EQ(Files::Read(File), "old");
}

TEST_F(Http, SlowIsNotSilent)
{
    Server.Serve("/slow", {.Body = Content, .PieceSeconds = 0.1});    // a second in all
    // The timeout of 0.8 s is shorter than the whole second the answer takes but longer than each
    // pause of 0.1 s. It passes because the limit is on silence, not on the total.
    EXPECT_TRUE(Finish("/slow", {.TimeoutSeconds = 0.8})->Ok());
}

TEST_F(Http, AnAnswerInMemoryHasItsLimit)
{
    Server.Serve("/much", {.Body = Content});
    // The limit is inclusive: 10,000 bytes pass at 10,000 and fail at 9,999.
    EXPECT_TRUE(Finish("/much", {.MostBytes = 10'000})->Ok());
    EXPECT_EQ(Finish("/much", {.MostBytes = 9'999})->Error(), "the answer is longer than 9999 bytes");
}

TEST_F(Http, AbortingEndsItSoonAndLeavesNothing)
{
    // The pause of 30 s is longer than the 20 s Until waits, so the request can't end in time by
    // itself; the abort has to end it.
    Server.Serve("/stalls", {.Body = Content, .PieceSeconds = 30});
    auto request = HttpRequest::Start(Server.Address("/stalls"), {.File = File});
    Until([&] { return request->Received() > 0; });
    // Abort doesn't promise an immediate end, so Done is awaited before the error is read.
    request->Abort();
    Until([&] { return request->Done(); });
    EXPECT_EQ(request->Error(), "aborted");

    request = HttpRequest::Start(Server.Address("/stalls"), {.File = File});
    Until([&] { return request->Received() > 0; });
    // Letting go of the request without Abort must end it as well. The folder is checked at once,
    // so the cleanup has to be over when reset returns.
    request.reset();
    EXPECT_TRUE(std::filesystem::is_empty(Folder.At()));
}

TEST_F(Http, ResumesWhereItWasCut)
{
    const HttpOptions options{.File = File, .Resume = true};
    // Each answer breaks off after 4,000 bytes. The first try leaves 4,000 in the part; the second
    // asks again from byte 3,999 and brings it to 3,999 + 4,000 = 7,999.
    Server.Serve("/map.bin", {.Body = Content, .CutAt = 4000});
    EXPECT_FALSE(Finish("/map.bin", options)->Ok());
    EXPECT_FALSE(Finish("/map.bin", options)->Ok());
    EXPECT_FALSE(Files::Exists(File));
    EXPECT_EQ(Files::Read(Part).size(), 7999u) << "one byte comes again with every try";

    Server.Serve("/map.bin", {.Body = Content});
    const auto last = Finish("/map.bin", options);
    EXPECT_TRUE(last->Ok()) << last->Error();
    EXPECT_EQ(last->Status(), 206);
    // Both counts cover the whole file, including what earlier tries fetched, though this answer
    // brings just the bytes from 7,998 on.
    EXPECT_EQ(last->Received(), 10'000);
    EXPECT_EQ(last->Expected(), 10'000);
    EXPECT_TRUE(Files::Read(File) == Content);
    EXPECT_FALSE(Files::Exists(Part));
    EXPECT_EQ(Server.Queries().back().Header("Range"), "bytes=7998-");
}

TEST_F(Http, APartThatDoesNotFitIsNotKept)
{
    const HttpOptions options{.File = File, .Resume = true};
    // A part that is already complete still asks for its last byte, number 9,999, which the server
    // can send. Asking from 10,000 would lie beyond the end.
    Files::Write(Part, Content);
    Server.Serve("/map.bin", {.Body = Content});
    EXPECT_TRUE(Finish("/map.bin", options)->Ok()) << "it was whole, only not yet in place";
    EXPECT_TRUE(Files::Read(File) == Content);

    Files::Write(Part, "old");
    // A server that ignores ranges sends everything, so the part must be dropped; appending would
    // mix the old bytes with the new.
    Server.Serve("/map.bin", {.Body = "a new one", .Ranges = false});
    EXPECT_TRUE(Finish("/map.bin", options)->Ok());
    EXPECT_EQ(Files::Read(File), "a new one") << "the server sent the whole";

    // Byte 9,999 doesn't exist in a body of five bytes, hence the 416. That try fails but drops
    // the part, so the next one asks for the whole.
    Files::Write(Part, Content);
    Server.Serve("/map.bin", {.Body = "short"});
    EXPECT_EQ(Finish("/map.bin", options)->Error(), "HTTP 416");
    EXPECT_TRUE(Finish("/map.bin", options)->Ok()) << "the next try starts anew";
    EXPECT_EQ(Files::Read(File), "short");

    Files::Write(Part, "old");
    // The part has three bytes, yet the server claims to send byte 0. Joining that would spoil the
    // file, so the request fails and the target stays.
    Server.Serve("/map.bin", {.Body = "x", .Status = 206, .Headers = {{"Content-Range", "bytes 0-0/1"}}});
    EXPECT_FALSE(Finish("/map.bin", options)->Ok()) << "not the part that was asked for";
    EXPECT_EQ(Files::Read(File), "short");
}
