#include "Net/ZelkLaunchHandoff.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Program.h"
#include "Base/Text.h"

#include <mutex>

namespace Zelk::Net {

namespace {

constexpr size_t LongestKey = 128;

std::mutex lock;    // guards all of these
std::optional<ZelkLaunchCredentials> pending;
bool isRead = false;
bool started = false;

std::unique_lock<std::mutex> Read()    // the environment, if nobody has yet
{
    std::unique_lock held(lock);
    if (!isRead) {
        isRead = true;
        pending = ZelkLaunchHandoff::Take(Base::Program::Environment, Base::Program::ClearEnvironment);
        started = pending.has_value();
    }
    return held;
}

}

std::string ZelkLaunchCredentials::ToString() const
{
    return Base::Format("launcher girişi: '{0}' LS {1}:{2} blok {3} (anahtar {4} karakter)", User, LsHost, LsPort, Block,
                        Base::Utf16Length(Key));
}

bool ZelkLaunchHandoff::Started()
{
    const auto held = Read();
    return started;
}

bool ZelkLaunchHandoff::HasPending()
{
    const auto held = Read();
    return pending.has_value();
}

std::optional<std::string> ZelkLaunchHandoff::PendingUser()
{
    const auto held = Read();
    return pending ? std::optional(pending->User) : std::nullopt;
}

std::string ZelkLaunchHandoff::PendingDescription()
{
    const std::lock_guard held(lock);
    return pending ? pending->ToString() : "";
}

bool ZelkLaunchHandoff::ApplyTo(ZelkNetConfig& cfg)
{
    std::optional<ZelkLaunchCredentials> credentials;
    {
        const auto held = Read();
        credentials.swap(pending);
    }
    if (!credentials)
        return false;
    cfg.user = credentials->User;
    Base::Wipe(cfg.passwordMd5);
    cfg.launchKey = std::move(credentials->Key);
    cfg.launchBlock = credentials->Block;
    if (!credentials->LsHost.empty()) {
        cfg.lsHost = credentials->LsHost;
        cfg.lsPort = credentials->LsPort;
    }
    return true;
}

void ZelkLaunchHandoff::Grant(const ZelkLaunchCredentials& credentials)
{
    if (credentials.Key.empty())
        return;
    {
        const std::lock_guard held(lock);
        pending = credentials;
        isRead = started = true;
    }
    Base::Log::Info("[ZELK] mobil giriş: {0}", credentials.ToString());
}

void ZelkLaunchHandoff::ResetForTests(std::optional<ZelkLaunchCredentials> credentials)
{
    const std::lock_guard held(lock);
    pending = std::move(credentials);
    isRead = true;
    started = pending.has_value();
}

void ZelkLaunchHandoff::Boot()
{
    if (Started())
        Base::Log::Info("[ZELK] {0}", PendingDescription());
}

std::optional<ZelkLaunchCredentials> ZelkLaunchHandoff::Take(const std::function<std::optional<std::string>(const char*)>& get,
                                                             const std::function<void(const char*)>& clear)
{
    const std::string key(Base::Trim(get(KeyVar).value_or(""))), user(Base::Trim(get(UserVar).value_or(""))),
        ls = get(LsVar).value_or(""), block = get(BlockVar).value_or("");
    for (const char* const name : {KeyVar, UserVar, LsVar, BlockVar})    // whatever is in them
        try {
            clear(name);
        } catch (const std::exception&) {
            // the others go all the same
        }
    if (key.empty() || Base::Utf16Length(key) > LongestKey || user.empty())
        return std::nullopt;

    ZelkLaunchCredentials credentials{.Key = key, .User = user};
    if (std::optional<HostPort> server = TryParseHostPort(Base::Trim(ls))) {
        credentials.LsHost = std::move(server->Host);
        credentials.LsPort = server->Port;
    }
    credentials.Block = std::max(1u, Base::ParseUInt(block).value_or(1));
    return credentials;
}

std::optional<ZelkLaunchHandoff::HostPort> ZelkLaunchHandoff::TryParseHostPort(std::string_view text)
{
    const size_t colon = text.rfind(':');
    if (colon == text.npos || colon == 0)
        return std::nullopt;
    const int32_t port = Base::ParseInt(text.substr(colon + 1)).value_or(0);
    if (port < 1 || port > 65535)
        return std::nullopt;
    return HostPort{std::string(text.substr(0, colon)), port};
}

}
