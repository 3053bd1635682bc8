/*
 * A small web server for tests that can also misbehave on request, with delays, false lengths and
 * cut bodies. One thread accepts connections and gives each a thread of its own, which reads a
 * single query, looks up the handler for its path, applies a Range header and sends the answer.
 * Handlers and recorded queries are shared between these threads and the test, so both are touched
 * only under the lock.
 */
#include "TestData/HttpServer.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

namespace TestData {

using namespace Zelk::Base;

namespace {

constexpr int Patience = 10'000;    // ms for a client to say something
constexpr size_t PieceSize = 1000;

std::string Find(const HttpHeaders& headers, std::string_view name)
{
    // Header names are compared without case, as HTTP wants. The first match wins, and a missing
    // header gives an empty text.
    for (const auto& [each, value] : headers)
        if (EqualsIgnoreCase(each, name))
            return value;
    return {};
}

std::string ReadMore(Socket& line)
{
    char buffer[16 << 10];
    // Throwing ends the connection's thread quietly: Listen catches it there and closes the line.
    if (!line.Readable(Patience))
        throw TimedOut("the client says nothing");
    const std::optional<size_t> got = line.Read(buffer, sizeof buffer);
    if (!got)
        throw EndOfData("the client has left");
    return {buffer, *got};
}

HttpQuery ReadQuery(Socket& line)
{
    std::string text;
    // Reads come in arbitrary portions, so the end of the head is sought in all the text so far.
    // The last portion may already hold the start of the body.
    while (!Contains(text, "\r\n\r\n"))
        text += ReadMore(line);
    const size_t end = text.find("\r\n\r\n");

    HttpQuery query;
    for (const std::string_view each : SplitLines(std::string_view(text).substr(0, end)))
        if (query.Method.empty()) {
            const std::vector<std::string_view> words = Split(each, ' ');
            query.Method = words.at(0);
            query.Path = words.at(1);
        } else {
            const size_t colon = each.find(':');
            query.Headers.emplace_back(each.substr(0, colon), Trim(each.substr(colon + 1)));
        }
    query.Body = text.substr(end + 4);
    // Without a readable Content-Length the wanted size is 0, and the body is just what came along
    // with the head.
    while (query.Body.size() < ParseULong(query.Header("Content-Length")).value_or(0))
        query.Body += ReadMore(line);
    return query;
}

/// Leaves only the part that "bytes=10-" or "bytes=10-19" asks for.
void TakeRange(HttpAnswer& answer, std::string_view range)
{
    if (!answer.Ranges || answer.Status != 200 || !range.starts_with("bytes="))
        return;
    const std::vector<std::string_view> ends = Split(range.substr(6), '-');
    const size_t size = answer.Body.size(), first = ParseULong(ends.at(0)).value_or(0);
    // This also catches an empty body, for which size - 1 below would wrap around.
    if (first >= size) {
        answer.Status = 416;
        answer.Headers.emplace_back("Content-Range", Format("bytes */{0}", size));
        answer.Body.clear();
        return;
    }
    // The end is inclusive and cut to the body: "bytes=10-19" of 15 bytes gives 10 to 14, five
    // bytes. An open end falls back to the size and so to the last byte.
    const size_t last = std::min(size - 1, size_t(ParseULong(ends.at(1)).value_or(size)));
    answer.Status = 206;
    answer.Headers.emplace_back("Content-Range", Format("bytes {0}-{1}/{2}", first, last, size));
    answer.Body = answer.Body.substr(first, last - first + 1);
}

void Pause(Socket& line, double seconds)    // ends early when the line is closed
{
    line.Readable(int(seconds * 1000));
}

void Send(Socket& line, const HttpAnswer& answer, bool withBody)
{
    Pause(line, answer.DelaySeconds);
    // A negative ClaimedLength means the true size. The header takes no account of CutAt, so a cut
    // body looks to the client like a broken transfer.
    const int64_t length = answer.ClaimedLength < 0 ? int64_t(answer.Body.size()) : answer.ClaimedLength;
    std::string head = Format("HTTP/1.1 {0} -\r\nConnection: close\r\nContent-Length: {1}\r\n", answer.Status, length);
    for (const auto& [name, value] : answer.Headers)
        head += name + ": " + value + "\r\n";
    line.Write(head + "\r\n");

    std::string_view left = std::string_view(answer.Body).substr(0, withBody ? answer.CutAt : 0);
    // Without PieceSeconds everything goes out in one write; otherwise in pieces of 1000 bytes
    // with a pause after each.
    const size_t piece = answer.PieceSeconds > 0 ? PieceSize : left.size();
    while (!left.empty()) {
        line.Write(left.substr(0, piece));
        left.remove_prefix(std::min(piece, left.size()));
        Pause(line, answer.PieceSeconds);
    }
}

}

std::string HttpQuery::Header(std::string_view name) const { return Find(Headers, name); }

HttpServer::HttpServer() : _thread([this] { Listen(); }) {}

HttpServer::~HttpServer()
{
    // The order matters: the listening thread adds to _visits, so it is stopped and joined before
    // the list is walked. Closing each line then ends the waits of its thread, so that the join
    // does not have to sit them out.
    _stopping = true;
    _listener.Close();
    _thread.join();
    for (Visit& visit : _visits) {
        visit.Line->Close();
        visit.Thread.join();
    }
}

std::string HttpServer::Address(std::string_view path) const { return Format("http://127.0.0.1:{0}{1}", _listener.Port(), path); }

void HttpServer::Serve(const std::string& path, HttpAnswer answer)
{
    Handle(path, [answer = std::move(answer)](const HttpQuery&) { return answer; });
}

void HttpServer::Handle(const std::string& path, Handler handler)
{
    const std::lock_guard lock(_lock);
    _handlers[path] = std::move(handler);
}

std::vector<HttpQuery> HttpServer::Queries() const
{
    const std::lock_guard lock(_lock);
    return _queries;
}

void HttpServer::Listen()
{
    // When Accept comes back without a line, the loop looks at _stopping again.
    while (!_stopping)
        if (std::unique_ptr<Socket> line = _listener.Accept(1000)) {
            // The thread keeps this reference while later visits are added, so _visits must be a
            // container that does not move its elements as it grows.
            Visit& visit = _visits.emplace_back();
            visit.Line = std::move(line);
            visit.Thread = std::thread([this, &visit] {
                try {
                    Answer(*visit.Line);
                } catch (const std::exception&) {
                    // the client left early: its own matter
                }
                visit.Line->Close();
            });
        }
}

void HttpServer::Answer(Socket& line)
{
    const HttpQuery query = ReadQuery(line);
    Handler handler = [](const HttpQuery&) { return HttpAnswer{.Body = "not here", .Status = 404}; };
    {
        const std::lock_guard lock(_lock);
        // Recorded before anything is sent, so a client that has its answer finds its query
        // already counted.
        _queries.push_back(query);
        if (const auto found = _handlers.find(query.Path); found != _handlers.end())
            handler = found->second;
    }
    HttpAnswer answer = handler(query);
    TakeRange(answer, query.Header("Range"));
    Send(line, answer, query.Method != "HEAD");
}

}
