/*
 * Answers what the rest of the engine asks about the running program and the system around it, and
 * keeps the state of leaving. Leaving rests on two shared variables, a flag and an exit code: a
 * request goes through the subscribed guards before it may set the flag, while the direct way sets
 * it at once. Neither ends the process here; the flag is there to be polled. The build id is dug
 * out of the loaded program's own ELF notes, and the network kind is judged from interface names
 * and flags.
 */
#include "Engine/Core/Application.h"

#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Window.h"

#include <cstring>

#include <ifaddrs.h>
#include <link.h>
#include <net/if.h>

namespace Zelk::Engine::Application {

Base::Event<bool> FocusChanged, Paused;
Base::Event<> Leaving;

namespace {

std::string clipboard;    // where there is no window

Base::Event<bool&> quitAsked;
bool quitting = false;
int exitCode = 0;

}

// ---- what it is

const Base::Switch batch("-batch", "draws nothing and opens no window");

bool IsBatch() { return batch.IsGiven(); }
bool IsEditor() { return false; }

namespace {
#ifdef __ANDROID__
bool mobile = true;
#else
bool mobile = false;
#endif
}

bool IsMobile() { return mobile; }
void PretendMobile(bool pretended) { mobile = pretended; }

std::string Version() { return "0.1"; }

namespace {

// Walks the ELF notes one by one. Each is a header, then a name, then the content, the last two
// padded to four bytes: a name of 5 bytes takes 8, one of 4 stays 4. Gives an empty string when no
// build id is among them.
std::string BuildNote(std::string_view notes)
{
    const auto padded = [](size_t size) { return (size + 3) & ~size_t(3); };
    while (notes.size() >= sizeof(ElfW(Nhdr))) {
        ElfW(Nhdr) header;
        std::memcpy(&header, notes.data(), sizeof header);
        const size_t text = sizeof header + padded(header.n_namesz);
        if (header.n_type == NT_GNU_BUILD_ID && notes.substr(sizeof header, 4) == std::string_view("GNU", 4))
            return Base::ToHex(notes.substr(text, header.n_descsz));
        // The sizes come from the data, so the step is capped at what is left; remove_prefix past
        // the end would be undefined.
        notes.remove_prefix(std::min(notes.size(), text + padded(header.n_descsz)));
    }
    return {};
}

/// Whether the library holds this very function; then its digest goes to `into`.
int FindBuildId(dl_phdr_info* library, size_t, void* into)
{
    bool ours = false;
    std::string id;
    for (int i = 0; i < library->dlpi_phnum; i++) {
        const ElfW(Phdr)& part = library->dlpi_phdr[i];
        const uintptr_t start = library->dlpi_addr + part.p_vaddr, here = uintptr_t(&FindBuildId);
        ours |= part.p_type == PT_LOAD && here >= start && here < start + part.p_memsz;
        // The notes may be listed before the segment that proves the library ours, so the id is
        // held back until all segments are seen.
        if (part.p_type == PT_NOTE && id.empty())
            id = BuildNote({reinterpret_cast<const char*>(start), part.p_memsz});
    }
    if (ours)
        *static_cast<std::string*>(into) = id;
    // Anything but 0 ends dl_iterate_phdr, so the search stops at the library that holds this
    // function.
    return ours;
}

}

/// The linker's digest of the whole client.
std::string BuildId()
{
    static const std::string id = [] {
        std::string found;
        dl_iterate_phdr(&FindBuildId, &found);
        return found;
    }();
    return id;
}

// ---- the system around it

Network NetworkOf(std::string_view device)
{
    for (const std::string_view modem : {"rmnet", "v4-rmnet", "ccmni", "seth", "pdp", "clat", "ww"})
        if (device.starts_with(modem))
            return Network::Mobile;
    for (const std::string_view unconnected : {"dummy", "tun"})    // a tunnel goes over one of the others
        if (device.starts_with(unconnected))
            return Network::None;
    return Network::Local;
}

Network Reachability()
{
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
        return Network::None;
    Network best = Network::None;
    // Relies on the order None < Mobile < Local. With "rmnet_data1" and "wlan0" both running the
    // answer is Local, whichever is listed first, and nothing can beat it, so the loop ends there.
    for (const ifaddrs* each = all; each && best != Network::Local; each = each->ifa_next)
        if (each->ifa_addr && (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6)
            && (each->ifa_flags & IFF_RUNNING) && !(each->ifa_flags & IFF_LOOPBACK))
            best = std::max(best, NetworkOf(each->ifa_name));
    freeifaddrs(all);
    return best;
}

void OpenAddress(const std::string& address)
{
    if (!Base::StartsWithIgnoreCase(address, "https://") && !Base::StartsWithIgnoreCase(address, "http://"))
        throw Base::ArgumentError("only web addresses are opened");
    if (!Window::OpenAddress(address))
        Base::Log::Warning("the address could not be opened in a browser");
}

std::string Clipboard() { return Window::Current() ? Window::Current()->Clipboard() : clipboard; }

void SetClipboard(std::string_view text)
{
    if (Window* window = Window::Current())
        window->SetClipboard(std::string(text));
    else
        clipboard = text;
}

// ---- leaving

Base::Subscription GuardQuit(std::function<bool()> mayQuit)
{
    // `&=` calls the guard even after another has refused, and no later "yes" can undo a "no".
    return quitAsked.Subscribe([mayQuit = std::move(mayQuit)](bool& allowed) { allowed &= mayQuit(); });
}

void Quit(int code)
{
    if (quitting)
        return;
    if (exitCode == 0)
        exitCode = code;
    bool allowed = true;
    quitAsked.RaiseGuarded("quit guard", allowed);
    // `|=` rather than `=`: if a guard called QuitNow meanwhile, a refusal must not take that
    // back.
    quitting |= allowed;
}

void QuitNow(int code)
{
    quitting = true;
    if (exitCode == 0)    // what fails on the way out still counts
        exitCode = code;
}

bool Quitting() { return quitting; }
int ExitCode() { return exitCode; }

void Reset()
{
    quitting = false;
    exitCode = 0;
}

}
