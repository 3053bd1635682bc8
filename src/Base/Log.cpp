/*
 * Builds log lines and hands them, one at a time, to the handler that is set or else to Print.
 * Write gathers the text and, for kinds marked by SetTrace, the call stack before it takes the
 * lock, so that a slow stack walk holds up no other thread. The handler is guarded by that lock,
 * while the trace bits are atomic and read without it.
 */
#include "Base/Log.h"

#include "Base/Errors.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <memory>
#include <mutex>
#include <unwind.h>

namespace Zelk::Base::Log {

namespace {

struct Output {
    std::recursive_mutex Lock;    // a handler may log
    std::shared_ptr<const Handler> To;
};

Output& Current()
{
    static Output* const output = new Output;    // other statics log while they end
    return *output;
}

std::atomic<uint32_t> traced = 0;    // a bit a kind

/// One name for each call, from the inside out.
std::string CallStack()
{
    std::string trace;
    _Unwind_Backtrace(
        [](_Unwind_Context* context, void* into) {
            // Runs for each frame; the code returned below tells the unwinder to go on. A frame
            // for which dladdr finds no symbol name is left out, so the trace can have gaps.
            Dl_info call = {};
            if (dladdr(reinterpret_cast<void*>(_Unwind_GetIP(context)), &call) && call.dli_sname) {
                // Null for names that are not mangled C++, such as those of C functions; the raw
                // name is used then. The buffer comes from malloc, so it is freed here, and
                // freeing null does nothing.
                char* const readable = abi::__cxa_demangle(call.dli_sname, nullptr, nullptr, nullptr);
                static_cast<std::string*>(into)->append(readable ? readable : call.dli_sname).append("\n");
                std::free(readable);
            }
            return _URC_NO_REASON;
        },
        &trace);
    return trace;
}

}

void Print(const Line& line)
{
    // Put together first so that the line goes out in a single write. Text "late" with context
    // "Door" gives "late (Door)", then the trace on lines of its own.
    const std::string text = line.Text + (line.Context.empty() ? "" : " (" + line.Context + ")") + "\n" + line.Trace;
    std::FILE* const stream = line.Kind == Kind::Information ? stdout : stderr;
    std::fwrite(text.data(), 1, text.size(), stream);
    std::fflush(stream);    // the last lines before a crash matter most
}

Handler SetHandler(Handler handler)
{
    Output& output = Current();
    const std::lock_guard hold(output.Lock);
    // An empty handler is stored as null, which sends Write back to Print.
    const auto before = std::exchange(output.To, handler ? std::make_shared<const Handler>(std::move(handler)) : nullptr);
    return before ? *before : Handler();
}

void SetTrace(Kind kind, bool on)
{
    // Warning is 2 in the enumeration, so its bit is 4.
    const uint32_t bit = 1u << unsigned(kind);
    on ? traced.fetch_or(bit) : traced.fetch_and(~bit);
}

void Write(Kind kind, std::string_view text, std::string_view context)
{
    Line line{.Kind = kind, .Text = std::string(text), .Context = std::string(context), .Trace = {}};
    if (traced & 1u << unsigned(kind))
        line.Trace = CallStack();
    Output& output = Current();
    // Held while the handler runs, which keeps lines from overlapping. A handler that logs comes
    // through here again on the same thread, hence the recursive mutex.
    const std::lock_guard hold(output.Lock);
    if (const auto handler = output.To)    // held: it may be replaced while it runs
        (*handler)(line);
    else
        Print(line);
}

void Exception(std::string_view where, const std::exception_ptr& error)
{
    Write(Kind::Exception, std::string(where) + ": " + Describe(error));
}

}
