#include "Net/ZelkMobileLogin.h"

#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Http.h"
#include "Base/Json.h"
#include "Base/Log.h"
#include "Base/Regex.h"
#include "Base/Switch.h"
#include "Base/Text.h"

namespace Zelk::Net::ZelkMobileLogin {

namespace {

Base::Json Read(std::string_view reply)    // null when it is no JSON
{
    try {
        return Base::Json::Parse(reply);
    } catch (const Base::DataFormatError&) {
        return {};
    }
}

}

Request::Request(std::string_view user, std::string password, Done done) : _user(Base::Trim(user)), _done(std::move(done))
{
    if (!Url())
        _refused = Error::NotConfigured;
    else if (_user.empty() || Base::Utf16Length(_user) > MaxUserLength || password.empty())
        _refused = Error::User;
    else
        Send(password);
    Base::Wipe(password);
}

void Request::Send(const std::string& password)
{
    Base::Json body = Base::Json::MakeObject().Set("user", _user).Set("password", password);
    _request =
        Base::HttpRequest::Start(*Url(), {
                                             .Method = "POST",
                                             .Body = body.Write(),
                                             .Headers = {{"Content-Type", "application/json"}, {"Accept", "application/json"}},
                                             .TimeoutSeconds = TimeoutSec,
                                             .Redirects = 0,
                                         });
}

bool Request::Step()
{
    if (!_done)
        return false;
    if (_refused != Error::None)
        Finish(std::nullopt, _refused);
    else if (_request->Done())
        Judge();
    return bool(_done);
}

void Request::Judge()
{
    const int32_t status = _request->Status();
    const std::string& reply = _request->Body();
    if (status == 0) {
        const std::string& error = _request->Error();
        Base::Log::Warning("[ZELK] mobil giriş: bağlantı yok ({0})", error);
        const bool late = Base::FindIgnoreCase(error, "timed out") != std::string::npos;
        return Finish(std::nullopt, late ? Error::Timeout : Error::Unavailable);
    }
    if (status == 200) {
        std::optional<ZelkLaunchCredentials> credentials = Parse(reply, _user);
        if (!credentials)
            Base::Log::Warning("[ZELK] mobil giriş: 200 ama yanıt beklenen biçimde değil");
        const Error error = credentials ? Error::None : Error::BadReply;
        return Finish(std::move(credentials), error);
    }
    const int32_t code = Read(reply)["code"].Int();
    const Error error = Map(status, code);
    Base::Log::Info("[ZELK] mobil giriş reddi: HTTP {0} kod {1} → {2}", status, code, Base::EnumName(error));
    Finish(std::nullopt, error);
}

void Request::Finish(std::optional<ZelkLaunchCredentials> credentials, Error error)
{
    _request.reset();
    std::exchange(_done, nullptr)(std::move(credentials), error);
}

const Base::Switch loginAddress(UrlArg, "where players log in by name", "URL", Base::Switch::Players);

std::optional<std::string> Url()
{
    const std::string url = loginAddress.Value(DefaultUrl);
    return Valid(url) ? std::optional(url) : std::nullopt;
}

bool Valid(std::string_view url)
{
    static const Base::Regex safe(
        R"(^(https://([a-z0-9._-]+|\[[0-9a-f:.]+\])|http://(127\.0\.0\.1|localhost|\[::1\]))(:\d{1,5})?([/?#][^\s\\]*)?$)",
        Base::Regex::IgnoreCase);
    return safe.Matches(url);
}

Error Map(int32_t status, int32_t code)
{
    enum { WrongPassword = 1008, Inactive = 1044, Banned = 1045 };
    switch (status) {
    case 401: return code == WrongPassword ? Error::Password : Error::User;
    case 403: return code == Inactive ? Error::Inactive : code == Banned ? Error::Banned : Error::Denied;
    case 429: return Error::Rate;
    case 502:
    case 503:
    case 504: return Error::Unavailable;
    default: return Error::BadReply;
    }
}

std::optional<ZelkLaunchCredentials> Parse(std::string_view json, std::string_view user)
{
    static const Base::Regex keyForm(KeyRx), lsForm(LsRx);
    const Base::Json reply = Read(json);
    const std::string key = reply["launchKey"].Text(), ls = reply["ls"].Text();
    const int32_t block = reply["block"].Int();
    const auto server = ZelkLaunchHandoff::TryParseHostPort(ls);
    if (!keyForm.Matches(key) || !lsForm.Matches(ls) || block <= 0 || !server)
        return std::nullopt;
    return ZelkLaunchCredentials{key, std::string(user), server->Host, server->Port, uint32_t(block)};
}

}
