#pragma once

#include "Base/Sockets.h"

#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

namespace TestData {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

struct HttpQuery {
    std::string Method, Path, Body;    // the path with what follows a '?'
    HttpHeaders Headers;

    std::string Header(std::string_view name) const;    // empty when absent
};

struct HttpAnswer {
    std::string Body;
    int Status = 200;
    HttpHeaders Headers;
    bool Ranges = true;    // a query for a part gets only that part

    // Trouble.
    double DelaySeconds = 0;       // before the first byte
    double PieceSeconds = 0;       // between pieces of 1,000 bytes of the body
    size_t CutAt = SIZE_MAX;       // the line breaks behind so many bytes of what would be sent of the body
    int64_t ClaimedLength = -1;    // a Content-Length that isn't true
};

/// A web server at 127.0.0.1, on a port of its own, that misbehaves on demand. What it doesn't serve is 404.
///
///     TestData::HttpServer server;
///     server.Serve("/map.bin", {.Body = "...", .CutAt = 100});
///     server.Handle("/login", [](const TestData::HttpQuery& query) { return TestData::HttpAnswer{...}; });
///     HttpRequest::Start(server.Address("/map.bin"));
class HttpServer {
public:
    using Handler = std::function<HttpAnswer(const HttpQuery&)>;    // called on threads of the server

    HttpServer();
    ~HttpServer();

    uint16_t Port() const { return _listener.Port(); }
    std::string Address(std::string_view path = "/") const;    // "http://127.0.0.1:40001/map.bin"
    void Serve(const std::string& path, HttpAnswer answer);
    void Handle(const std::string& path, Handler handler);
    std::vector<HttpQuery> Queries() const;    // so far, in order

private:
    struct Visit {
        std::unique_ptr<Zelk::Base::Socket> Line;
        std::thread Thread;
    };

    void Listen();
    void Answer(Zelk::Base::Socket& line);

    Zelk::Base::Listener _listener;
    std::atomic<bool> _stopping = false;
    mutable std::mutex _lock;    // guards the next two
    std::map<std::string, Handler> _handlers;
    std::vector<HttpQuery> _queries;
    std::list<Visit> _visits;    // belongs to _thread
    std::thread _thread;
};

}
