/*
 * Provides TCP connections and listeners on non-blocking handles, where each wait goes through
 * poll with a time-out. Connect resolves the host, tries the addresses one after the other and
 * hands the first connected handle to a Socket, which owns it from then on. A stop flag is looked
 * at between short slices of a wait, and Fail turns system errors into TimedOut or IoError. Close
 * only shuts the connection down, which wakes a waiting thread; the destructor gives the handle
 * back.
 */
#include "Base/Sockets.h"

#include "Base/Errors.h"

#include <cerrno>
#include <chrono>
#include <future>
#include <system_error>
#include <thread>

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Zelk::Base {

namespace {

using Clock = std::chrono::steady_clock;    // not the client's own: a test may have stopped that one
using Addresses = std::shared_ptr<addrinfo>;

int MillisecondsUntil(Clock::time_point end)
{
    // Rounded up, so that 0.3 ms left becomes 1: a 0 would make poll return at once and the
    // caller's loop spin until the end. A time already past gives 0.
    return int(std::max<int64_t>(0, std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count()));
}

[[noreturn]] void Fail(const std::string& what, int error)
{
    const std::string message = what + ": " + std::generic_category().message(error);
    if (error == ETIMEDOUT)
        throw TimedOut(message);
    throw IoError(message);
}

// Closes the handle on each way out of a scope, exceptions included. Whoever takes the handle over
// sets Number to -1.
struct OwnHandle {
    int Number;
    ~OwnHandle()
    {
        if (Number >= 0)
            ::close(Number);
    }
};

constexpr int StopCheckMs = 50;    // between two looks at the flag

void CheckStop(StopFlag stop)
{
    if (stop && *stop)
        throw Cancelled("stopped");
}

/// The time of the next wait: all that is left, or up to the next look at the flag.
int SliceUntil(Clock::time_point end, StopFlag stop)
{
    const int left = MillisecondsUntil(end);
    // With a flag, 120 ms are waited as 50, 50 and 20; without one, in a single piece.
    return stop ? std::min(left, StopCheckMs) : left;
}

/// Whether one of the events, or a failure, is there in time.
bool Wait(int handle, short events, int timeoutMs, StopFlag stop = nullptr)
{
    // The end is fixed before the loop, so that signals and slices, which start the wait anew,
    // don't make it longer.
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(timeoutMs);
    pollfd wanted{handle, events, 0};
    for (;;) {
        const int ready = ::poll(&wanted, 1, SliceUntil(end, stop));
        if (ready > 0)
            return true;
        CheckStop(stop);
        // An interrupted poll goes on; any other failure of poll counts as nothing there. The
        // clock decides about the end, since a slice that ran out needn't be the last one.
        if (ready < 0 ? errno != EINTR : Clock::now() >= end)
            return false;
    }
}

Addresses LookUp(const std::string& host, uint16_t port, int flags, int family = AF_UNSPEC)    // null when there are none
{
    addrinfo wanted{};
    wanted.ai_flags = flags | AI_NUMERICSERV;
    wanted.ai_family = family;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    ::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found);
    // getaddrinfo gives a linked list; it is freed as a whole with the last pointer to it, so its
    // entries are valid only as long as one is held.
    return found ? Addresses(found, ::freeaddrinfo) : nullptr;
}

/// The system's look-up takes no time-out, so a slow one is left behind on a thread of its own.
Addresses Resolve(const std::string& host, uint16_t port, int timeoutMs, StopFlag stop, int family = AF_UNSPEC)
{
    // A host written as an address is answered here at once, without a thread.
    Addresses found = LookUp(host, port, AI_NUMERICHOST, family);
    if (!found) {
        std::promise<Addresses> promise;
        std::future<Addresses> answer = promise.get_future();
        // The thread owns copies of all it uses, and the promise too. So the caller can leave by
        // an exception while the look-up still runs; its late answer is then freed with the
        // promise.
        std::thread([host, port, family, promise = std::move(promise)]() mutable {
            promise.set_value(LookUp(host, port, AI_ADDRCONFIG, family));
        }).detach();
        const Clock::time_point end = Clock::now() + std::chrono::milliseconds(timeoutMs);
        while (answer.wait_for(std::chrono::milliseconds(SliceUntil(end, stop))) != std::future_status::ready) {
            CheckStop(stop);
            if (Clock::now() >= end)
                Fail("can't resolve " + host, ETIMEDOUT);
        }
        found = answer.get();
    }
    if (!found)
        throw IoError("can't resolve " + host);
    return found;
}

/// Connected or not, as the system's error number; 0 is success.
int ConnectTo(int handle, const addrinfo& address, int timeoutMs, StopFlag stop)
{
    if (::connect(handle, address.ai_addr, address.ai_addrlen) == 0)
        return 0;
    // A non-blocking connect usually goes on in the background and reports EINPROGRESS; any other
    // error is final.
    if (errno != EINPROGRESS)
        return errno;
    if (!Wait(handle, POLLOUT, timeoutMs, stop))
        return ETIMEDOUT;
    // Writable means only that the attempt is over, well or badly. SO_ERROR tells which.
    int error = 0;
    socklen_t size = sizeof error;
    ::getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &size);
    return error;
}

int Listen(uint16_t port, const std::string& address)
{
    const std::string what = "can't listen at " + address + ":" + std::to_string(port);
    const Addresses own = LookUp(address, port, AI_NUMERICHOST);
    if (!own)
        throw IoError(what);
    const int handle = ::socket(own->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int on = 1;
    ::setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);    // a server may be started again at once
    if (::bind(handle, own->ai_addr, own->ai_addrlen) != 0 || ::listen(handle, SOMAXCONN) != 0) {
        // Kept before close, which may overwrite errno.
        const int error = errno;
        ::close(handle);
        Fail(what, error);
    }
    return handle;
}

}

std::string ResolveIpv4(const std::string& host, int timeoutMs, StopFlag stop)
{
    const Addresses found = Resolve(host, 0, timeoutMs, stop, AF_INET);
    char name[NI_MAXHOST] = "";
    ::getnameinfo(found->ai_addr, found->ai_addrlen, name, sizeof name, nullptr, 0, NI_NUMERICHOST);
    return name;
}

std::unique_ptr<Socket> Socket::Connect(const std::string& host, uint16_t port, int timeoutMs, StopFlag stop)
{
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(timeoutMs);
    const Addresses addresses = Resolve(host, port, timeoutMs, stop);
    int left = 0;
    // Counts the addresses not yet tried, the current one included, for the shares of time below.
    for (const addrinfo* each = addresses.get(); each; each = each->ai_next)
        left++;

    int error = 0;
    for (const addrinfo* each = addresses.get(); each; each = each->ai_next, left--) {
        OwnHandle handle{::socket(each->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)};
        if (handle.Number < 0) {
            error = errno;
            continue;
        }
        // The rest of the time is divided anew for each address. With 9000 ms and three addresses
        // the first gets 3000; if it refuses at once, the second gets about 4500 and the last
        // whatever remains.
        error = ConnectTo(handle.Number, *each, MillisecondsUntil(end) / left, stop);
        // The exchange leaves -1 behind, so OwnHandle doesn't close what the Socket now owns.
        if (error == 0)
            return std::unique_ptr<Socket>(new Socket(std::exchange(handle.Number, -1)));
    }
    // The last address's error decides between TimedOut and IoError.
    Fail("can't connect to " + host + ":" + std::to_string(port), error);
}

Socket::Socket(int handle) : _handle(handle)
{
    const int on = 1;
    ::setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);    // a player's command waits for nothing

    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    char name[NI_MAXHOST] = "";
    ::getpeername(handle, reinterpret_cast<sockaddr*>(&peer), &size);
    ::getnameinfo(reinterpret_cast<sockaddr*>(&peer), size, name, sizeof name, nullptr, 0, NI_NUMERICHOST);
    _peer = name;
}

Socket::~Socket() { ::close(_handle); }

/// The handle itself stays until the end: another thread may be waiting on it, and its number must not go to a new file.
void Socket::Close() noexcept
{
    // Set before the shutdown, so that a reader woken by it already finds the flag and answers
    // none.
    _closed = true;
    ::shutdown(_handle, SHUT_RDWR);
}

bool Socket::Readable(int timeoutMs) { return Wait(_handle, POLLIN, timeoutMs); }

bool Socket::Readable(int timeoutMs, Bell& bell)
{
    pollfd handles[] = {{_handle, POLLIN, 0}, {bell.Handle(), POLLIN, 0}};
    ::poll(handles, std::size(handles), timeoutMs);
    // Both are looked at, as data and bell may come together: the bell is silenced and the answer
    // is still true. The bell alone gives false.
    if (handles[1].revents)
        bell.Silence();
    return handles[0].revents != 0;
}

std::optional<size_t> Socket::Read(char* into, size_t most)
{
    if (_closed)
        return std::nullopt;
    const ssize_t got = ::recv(_handle, into, most, 0);
    // Zero bytes mean the peer's end only if some were asked for.
    if (got > 0 || (got == 0 && most == 0))
        return size_t(got);
    if (got == 0)
        return std::nullopt;
    if (errno == EAGAIN || errno == EINTR)
        return 0;
    Fail("can't read from " + _peer, errno);
}

void Socket::Write(std::string_view bytes, int timeoutMs)
{
    while (!bytes.empty()) {
        // Without MSG_NOSIGNAL, writing to a connection the peer has closed would raise SIGPIPE,
        // which by default ends the process; so it comes back as an error.
        const ssize_t sent = ::send(_handle, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // The system may take only a part; the loop goes on with the rest, and each wait for room
        // gets the full time-out again.
        if (sent >= 0)
            bytes.remove_prefix(size_t(sent));
        else if (errno != EAGAIN && errno != EINTR)
            Fail("can't write to " + _peer, errno);
        else if (!Wait(_handle, POLLOUT, timeoutMs))
            Fail("can't write to " + _peer, ETIMEDOUT);
    }
}

Listener::Listener(uint16_t port, const std::string& address) : _handle(Listen(port, address))
{
    sockaddr_in6 own{};    // the port stands at the same place for both families
    // With port 0 the system has picked one at bind, so the real number has to be asked for.
    socklen_t size = sizeof own;
    ::getsockname(_handle, reinterpret_cast<sockaddr*>(&own), &size);
    _port = ntohs(own.sin6_port);
}

Listener::~Listener() { ::close(_handle); }

void Listener::Close() noexcept { ::shutdown(_handle, SHUT_RDWR); }

std::unique_ptr<Socket> Listener::Accept(int timeoutMs)
{
    if (!Wait(_handle, POLLIN, timeoutMs))
        return nullptr;
    // The new handle doesn't inherit the listener's flags, so they are given again. Whoever
    // knocked may be gone by now, or Close may have woken the wait; accept then fails and the
    // answer is null.
    const int handle = ::accept4(_handle, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    return handle < 0 ? nullptr : std::unique_ptr<Socket>(new Socket(handle));
}

}
