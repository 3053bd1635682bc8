#pragma once

#include "Net/ZelkLaunchHandoff.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Base {
class HttpRequest;
}

/// Logs in at the launcher's service by name and password and brings back a launcher's key. The password reaches nobody
/// else.
namespace Zelk::Net::ZelkMobileLogin {

constexpr const char* DefaultUrl = "https://launcher.invalid/launcher/v1/login";    // each publisher has its own
constexpr const char* UrlArg = "-zelkLoginUrl";
constexpr size_t MaxUserLength = 20;
constexpr double TimeoutSec = 15;
constexpr const char* KeyRx = "^[A-Za-z0-9_-]{16,128}$";
constexpr const char* LsRx = R"(^[A-Za-z0-9.\-]{1,253}:\d{1,5}$)";

enum class Error : int32_t {
    None = 0,
    User = 1,
    Password = 2,
    Inactive = 3,
    Banned = 4,
    Denied = 5,
    Rate = 6,
    Unavailable = 7,
    Timeout = 8,
    BadReply = 9,
    NotConfigured = 10,
};

using Done = std::function<void(std::optional<ZelkLaunchCredentials> credentials, Error error)>;

/// One login. Step it each frame: `while (login.Step()) co_await NextFrame();`. Dropping it gives it up.
class Request {
public:
    Request(std::string_view user, std::string password, Done done);
    bool Step();    // false once `done` was called, which happens here and once

private:
    void Send(const std::string& password);
    void Finish(std::optional<ZelkLaunchCredentials> credentials, Error error);
    void Judge();

    const std::string _user;
    Done _done;
    std::shared_ptr<Base::HttpRequest> _request;
    Error _refused = Error::None;    // before anything was sent
};

std::optional<std::string> Url();    // none when it isn't safe to send a password there
bool Valid(std::string_view url);
Error Map(int32_t status, int32_t code);    // of a refusal
std::optional<ZelkLaunchCredentials> Parse(std::string_view json, std::string_view user);

}
