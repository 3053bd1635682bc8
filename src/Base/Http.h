#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Zelk::Base {

struct HttpOptions {
    std::string Method = "GET";
    std::string Body;    // overwritten with zeros once it is sent: it may hold a password
    std::vector<std::pair<std::string, std::string>> Headers;
    double TimeoutSeconds = 30;      // without any progress; the error then says "timed out"
    int Redirects = 5;               // followed at most; never from https to http
    int64_t MostBytes = 64 << 20;    // of an answer kept in memory

    /// The answer goes here, and only once it has arrived whole: after a failure the old file is still there. What the
    /// server says with another status than 200 to 299 is kept in memory.
    std::filesystem::path File;

    /// What has arrived when the request fails or is aborted stays beside File, under its name and ".part"; the next such
    /// request asks only for the rest. One request for a file at a time, and the caller checks the whole: the server
    /// may have changed the file in between.
    bool Resume = false;
};

/// A file with the certificates that are trusted in place of the system's. For tests; set before any request.
extern std::string TrustedCertificates;

/// One request over http or https, carried out on a thread of its own. Ask Done() each frame; dropping the last holder
/// aborts it.
class HttpRequest {
public:
    static std::shared_ptr<HttpRequest> Start(std::string address, HttpOptions options = {});
    static bool AllRest();    // none is under way
    ~HttpRequest();

    bool Done() const;
    void Abort();    // Done soon after, with an error

    // Once done.
    bool Ok() const;       // an answer with a status of 200 to 299 arrived whole
    int Status() const;    // 0 without an answer
    const std::string& Body() const;
    const std::string& Error() const;    // empty when Ok
    std::string Header(std::string_view name) const;

    // At any time. What an earlier request left counts too.
    int64_t Received() const;
    int64_t Expected() const;    // -1 when unknown

private:
    struct Work;
    explicit HttpRequest(std::unique_ptr<Work> work);
    const std::unique_ptr<Work> _work;
};

}
