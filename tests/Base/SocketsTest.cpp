/*
 * Runs Listener and Socket against each other over the loopback address: transfer, end of stream,
 * closing, time-outs, cancelling and name look-up. Most tests take both ends from a Pair;
 * DeafServer stands in for a peer that gives no answer. Where a call has to block, it runs in a
 * future or beside a helper thread while the other side acts. Timed checks allow 5 seconds, half
 * of Soon, so a call that ends only by its time-out fails them.
 */
#include "Base/Sockets.h"

#include "Base/Errors.h"
#include "TestData/TakenPort.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <thread>

#include <sys/socket.h>

using namespace Zelk::Base;

namespace {

constexpr int Soon = 10'000;    // ms; a test that fails may take so long

// Members are made in this order: Near can connect before Accept is called because the system
// completes the connection in the listener's queue.
struct Pair {
    Listener Server;
    std::unique_ptr<Socket> Near = Socket::Connect("127.0.0.1", Server.Port(), Soon);
    std::unique_ptr<Socket> Far = Server.Accept(Soon);
};

// Reads until Read gives nullopt. If nothing comes within Soon, the added " (no end)" makes the
// caller's comparison fail.
std::string ReadAll(Socket& socket)
{
    std::string all;
    char buffer[4096];
    while (socket.Readable(Soon)) {
        const std::optional<size_t> got = socket.Read(buffer, sizeof buffer);
        if (!got)
            return all;
        all.append(buffer, *got);
    }
    return all + " (no end)";
}

/// A listener that never accepts and whose queue is full: it leaves the next ones without an answer.
class DeafServer {
public:
    DeafServer()
    {
        if (listen(_port.Handle, 0))
            throw std::runtime_error("no listener");
    }

    void Connect(int timeoutMs, StopFlag stop = nullptr)    // until it gets no answer
    {
        // Leaves by the exception of the first Connect that gets no answer. The sockets are kept
        // so that their places in the queue stay taken; the limit of 100 only keeps the loop
        // finite.
        while (_queue.size() < 100)
            _queue.push_back(Socket::Connect("127.0.0.1", _port.Number, timeoutMs, stop));
    }

private:
    const TestData::TakenPort _port;
    std::vector<std::unique_ptr<Socket>> _queue;
};

double Seconds(const std::function<void()>& action)
{
    const auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}

TEST(Sockets, CarryMoreThanTheirBuffersBothWays)
{
    const std::string much(20'000'000, 'x');
    Pair pair;
    std::future<std::string> heard = std::async([&] { return ReadAll(*pair.Far); });
    pair.Near->Write(much);
    pair.Near->Write("end");
    pair.Near->Close();
    // Compared outside EXPECT_EQ, which would print 20 MB on a failure.
    EXPECT_TRUE(heard.get() == much + "end");
    EXPECT_EQ(pair.Far->PeerAddress(), "127.0.0.1");
}

TEST(Sockets, NothingThereIsNotTheEnd)
{
    Pair pair;
    char c = 0;
    EXPECT_FALSE(pair.Near->Readable(0));
    // 0 means nothing has come yet, nullopt means the end; the end also counts as readable, after
    // the last byte.
    EXPECT_EQ(pair.Near->Read(&c, 1), 0u);
    pair.Far->Write("a");
    pair.Far.reset();
    EXPECT_TRUE(pair.Near->Readable(Soon));
    EXPECT_EQ(pair.Near->Read(&c, 1), 1u);
    EXPECT_TRUE(pair.Near->Readable(Soon));
    EXPECT_EQ(pair.Near->Read(&c, 1), std::nullopt);
}

TEST(Sockets, CloseWakesTheReader)
{
    Pair pair;
    pair.Far->Write("unread");
    std::string heard;
    const double waited = Seconds([&] {
        std::thread closer([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            pair.Near->Close();
        });
        heard = ReadAll(*pair.Near);
        // A thread that is still joinable when it is destroyed ends the program.
        closer.join();
    });
    EXPECT_EQ(heard, "unread");
    EXPECT_LT(waited, 5);
}

TEST(Sockets, WritingToNobodyIsAnErrorAndNoSignal)
{
    Pair pair;
    pair.Far.reset();
    // The first writes may succeed, since the system accepts them before it learns that the peer
    // has gone; hence the repeated tries.
    EXPECT_THROW(
        for (int i = 0; i < 1000; i++) {
            pair.Near->Write("x");
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        },
        IoError);
}

TEST(Sockets, WritingToWhoDoesNotReadTimesOut)
{
    Pair pair;
    constexpr int small = 1 << 16;    // some systems would swallow it all
    setsockopt(pair.Near->Handle(), SOL_SOCKET, SO_SNDBUF, &small, sizeof small);
    setsockopt(pair.Far->Handle(), SOL_SOCKET, SO_RCVBUF, &small, sizeof small);
    EXPECT_THROW(pair.Near->Write(std::string(50'000'000, 'x'), 50), TimedOut);
}

TEST(Sockets, ARefusedConnectionNamesItsEnd)
{
    const TestData::TakenPort nobody;
    try {
        Socket::Connect("localhost", nobody.Number, Soon);
        FAIL() << "somebody listens";
    } catch (const IoError& error) {
        EXPECT_EQ(error.what(), "can't connect to localhost:" + std::to_string(nobody.Number) + ": Connection refused");
    }
}

TEST(Sockets, ConnectingHasItsTimeOutAndCanBeStopped)
{
    DeafServer deaf;
    EXPECT_LT(Seconds([&] { EXPECT_THROW(deaf.Connect(200), TimedOut); }), 5);

    // Declared before the future, whose destructor waits for the task that still reads the flag.
    std::atomic<bool> stop = false;
    // The queue is still full from the first call, so this one waits at once, and only the flag
    // can end it within 5 seconds.
    std::future<void> connecting = std::async([&] { deaf.Connect(Soon, &stop); });
    EXPECT_LT(Seconds([&] {
                  stop = true;
                  EXPECT_THROW(connecting.get(), Cancelled);
              }),
              5);
}

TEST(Sockets, ANameHasItsIpv4Address)
{
    EXPECT_EQ(ResolveIpv4("localhost", Soon), "127.0.0.1");
    EXPECT_EQ(ResolveIpv4("10.1.2.3", Soon), "10.1.2.3");
    EXPECT_THROW(ResolveIpv4("::1", Soon), IoError);
}

TEST(Sockets, AListenerWaitsNoLongerThanAsked)
{
    Listener server;
    EXPECT_EQ(server.Accept(0), nullptr);
    EXPECT_THROW(Listener(server.Port()), IoError) << "the port is taken";
    std::future<std::unique_ptr<Socket>> nobody = std::async([&] { return server.Accept(Soon); });
    EXPECT_LT(Seconds([&] {
                  server.Close();
                  EXPECT_EQ(nobody.get(), nullptr);
              }),
              5);
}
