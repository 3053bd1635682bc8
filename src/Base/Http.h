#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Zelk::Base {

struct HttpOptions {
    std::string Method = "GET";
    std::string Body;
    std::vector<std::pair<std::string, std::string>> Headers;
    double TimeoutSeconds = 30;        // without any progress
    int64_t MostBytes = 64 << 20;      // of an answer kept in memory
    std::filesystem::path File;        // the answer goes here; removed again when the request fails or is aborted
    int64_t ResumeAt = 0;              // asks for the rest of File
};

/// One request, carried out on a thread of its own. Ask Done() each frame; dropping the last holder aborts it.
class HttpRequest {
public:
    static std::shared_ptr<HttpRequest> Start(std::string address, HttpOptions options = {});
    ~HttpRequest();

    bool Done() const;
    void Abort();                          // Done soon after, with an error

    // Once done.
    bool Ok() const;                       // an answer with a status of 200 to 299 arrived whole
    int Status() const;                    // 0 without an answer
    const std::string& Body() const;
    const std::string& Error() const;      // empty when Ok
    std::string Header(std::string_view name) const;

    // At any time.
    int64_t Received() const;
    int64_t Expected() const;              // -1 when unknown

private:
    struct Work;
    explicit HttpRequest(std::shared_ptr<Work> work) : _work(std::move(work)) {}
    std::shared_ptr<Work> _work;
};

}
