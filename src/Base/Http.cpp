/*
 * Carries out each HTTP request on a thread of its own, with curl's multi interface, so that the
 * owner can poll for the result. Run goes through SetUp, Perform and Finish; inside Perform curl
 * hands the answer to TakeHeader and TakeBody, and BeginBody decides between memory and file once
 * the status is known. The results are plain fields without a lock: the thread sets Done behind
 * them, and the accessors give empty values until they see it. Destroying the request aborts the
 * transfer and waits for the thread.
 */
#include "Base/Http.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <csignal>
#include <thread>

#include <curl/curl.h>

namespace Zelk::Base {

std::string TrustedCertificates;

namespace {

using Clock = std::chrono::steady_clock;    // not the client's own: a test may have stopped that one

const std::string Nothing;
// Raised in Start, before the thread exists, and lowered as the last step of Run.
std::atomic<int> underWay = 0;

constexpr int PartialContent = 206, RangeNotSatisfiable = 416;

bool IsSuccess(int status) { return status >= 200 && status <= 299; }

/// One transfer of curl's, and what it points to.
struct Transfer {
    explicit Transfer(CURLM* multi) : Multi(multi) {}
    // The header list goes last, because curl keeps a pointer to it and makes no copy.
    ~Transfer()
    {
        curl_multi_remove_handle(Multi, Curl);
        curl_easy_cleanup(Curl);
        curl_slist_free_all(Headers);
    }

    // curl_easy_setopt is variadic and converts nothing, so the value must already have the type
    // of the option: long, curl_off_t or a pointer. Hence 1L and the casts in SetUp.
    template <typename Value>
    void Set(CURLoption option, Value value)
    {
        curl_easy_setopt(Curl, option, value);
    }

    // Number must be the type that curl stores for this info, as curl writes through a bare
    // pointer.
    template <typename Number>
    Number Fact(CURLINFO info) const
    {
        Number value = 0;
        curl_easy_getinfo(Curl, info, &value);
        return value;
    }

    int64_t Moved() const    // grows with whatever moves in either direction
    {
        return Fact<long>(CURLINFO_REQUEST_SIZE) + Fact<long>(CURLINFO_HEADER_SIZE) + Fact<curl_off_t>(CURLINFO_SIZE_UPLOAD_T)
               + Fact<curl_off_t>(CURLINFO_SIZE_DOWNLOAD_T);
    }

    CURLM* const Multi;
    CURL* const Curl = curl_easy_init();
    curl_slist* Headers = nullptr;
    char Error[CURL_ERROR_SIZE] = "";
};

// With the signal blocked, such a write fails with an error instead of ending the process.
// CURLOPT_NOSIGNAL leaves this to the caller.
void IgnoreBrokenPipes()    // on this thread: a library below curl may write to a closed line
{
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}

}

/// The request as its thread sees it. Others read what it made only once Done is set.
struct HttpRequest::Work {
    Work(std::string address, HttpOptions options)
        : _address(std::move(address)), _options(std::move(options)), _thread([this] { Run(); })
    {}
    // The thread uses _multi up to its end, so the join has to come before the cleanup.
    ~Work()
    {
        Abort();
        _thread.join();
        curl_multi_cleanup(_multi);
    }

    void Abort()
    {
        // The flag is set before the wake-up, so that the woken thread finds it. A wake-up that
        // comes between two polls isn't lost: the next poll returns at once.
        _aborted = true;
        curl_multi_wakeup(_multi);
    }
    std::string Header(std::string_view name) const;

    std::atomic<bool> Done = false;
    std::atomic<int64_t> Received = 0, Expected = -1;
    int Status = 0;
    std::string Body, Error;

private:
    void Run();
    void SetUp(Transfer& transfer);
    void Perform(Transfer& transfer);
    void Finish();

    void TakeHeader(std::string_view line);
    void TakeBody(std::string_view piece);
    void BeginBody();

    // Makes a member function into a plain one that curl can call. An exception must not pass
    // through C code, so it is stored, the error value stops the transfer, and Perform throws it
    // again.
    template <void (Work::*Take)(std::string_view)>
    static size_t Callback(char* data, size_t, size_t size, void* work)
    {
        Work& self = *static_cast<Work*>(work);
        try {
            (self.*Take)({data, size});
            return size;
        } catch (...) {
            self._failure = std::current_exception();    // waits until curl, which is C, has returned
            return CURL_WRITEFUNC_ERROR;
        }
    }

    const std::string _address;
    HttpOptions _options;
    CURLM* const _multi = curl_multi_init();
    std::atomic<bool> _aborted = false;

    std::unique_ptr<Transfer> _transfer;
    std::vector<std::string> _headers;
    std::exception_ptr _failure;
    bool _begun = false;
    std::optional<Files::Writer> _file;
    std::filesystem::path _part;    // with Resume
    int64_t _resumeAt = 0;

    std::thread _thread;    // last: it uses all of the above
};

void HttpRequest::Work::Run()
{
    IgnoreBrokenPipes();
    try {
        _transfer = std::make_unique<Transfer>(_multi);
        SetUp(*_transfer);
        Perform(*_transfer);
        Finish();
    } catch (const std::exception& error) {
        Error = error.what();
    }
    // The order counts: curl reads the body from _options without a copy, so the transfer must be
    // gone before the wipe. Without a commit, closing _file removes the temporary file or leaves
    // the one for Resume.
    _transfer.reset();
    _file.reset();    // whoever sees Done finds no half file
    Wipe(_options.Body);
    Done = true;
    underWay--;
}

void HttpRequest::Work::SetUp(Transfer& transfer)
{
    transfer.Set(CURLOPT_URL, _address.c_str());
    if (!TrustedCertificates.empty())
        transfer.Set(CURLOPT_CAINFO, TrustedCertificates.c_str());
    transfer.Set(CURLOPT_PROTOCOLS_STR, "http,https");
    transfer.Set(CURLOPT_REDIR_PROTOCOLS_STR, StartsWithIgnoreCase(_address, "https:") ? "https" : "http,https");
    // With 0 redirects, following is off: a 302 is then the answer itself and ends as "HTTP 302"
    // in Finish.
    transfer.Set(CURLOPT_FOLLOWLOCATION, long(_options.Redirects > 0));
    transfer.Set(CURLOPT_MAXREDIRS, long(_options.Redirects));
    transfer.Set(CURLOPT_CONNECTTIMEOUT_MS, long(_options.TimeoutSeconds * 1000));    // shared out among the host's addresses
    transfer.Set(CURLOPT_ERRORBUFFER, transfer.Error);
    transfer.Set(CURLOPT_FORBID_REUSE, 1L);    // no line stays open behind the answer
    transfer.Set(CURLOPT_NOSIGNAL, 1L);
    transfer.Set(CURLOPT_QUICK_EXIT, 1L);    // an abort doesn't wait for a slow look-up of the host

    const bool sends = !_options.Body.empty() || _options.Method == "POST";
    if (sends) {
        transfer.Set(CURLOPT_POSTFIELDS, _options.Body.data());
        transfer.Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(_options.Body.size()));
    }
    // HEAD needs NOBODY, or curl would wait for a body that doesn't come. Otherwise curl picks
    // POST or GET by itself, and only another method replaces the word: PUT with a body is sent
    // like a POST, DELETE without one like a GET.
    if (_options.Method == "HEAD")
        transfer.Set(CURLOPT_NOBODY, 1L);
    else if (_options.Method != (sends ? "POST" : "GET"))
        transfer.Set(CURLOPT_CUSTOMREQUEST, _options.Method.c_str());

    for (const auto& [name, value] : _options.Headers) {
        const std::string line = name + (value.empty() ? ";" : ": " + value);    // curl's way to say an empty one
        if (line.find_first_of("\r\n") != line.npos)
            throw ArgumentError("a header with a line break: " + name);
        // The list hangs on the transfer from the start, so it is freed even when a later header
        // throws.
        transfer.Headers = curl_slist_append(transfer.Headers, line.c_str());
    }
    transfer.Set(CURLOPT_HTTPHEADER, transfer.Headers);

    transfer.Set(CURLOPT_HEADERFUNCTION, &Callback<&Work::TakeHeader>);
    transfer.Set(CURLOPT_HEADERDATA, this);
    transfer.Set(CURLOPT_WRITEFUNCTION, &Callback<&Work::TakeBody>);
    transfer.Set(CURLOPT_WRITEDATA, this);

    if (_options.Resume && !_options.File.empty()) {
        _part = _options.File;
        _part += ".part";
        std::error_code none;
        const auto size = std::filesystem::file_size(_part, none);
        // With 1000 bytes there, the request asks for "999-". From 1000 on, a part that is already
        // complete would get status 416. A part of one byte starts again at 0.
        _resumeAt = none || size == 0 ? 0 : int64_t(size) - 1;    // one byte again: a server refuses to send nothing
    }
    if (_resumeAt > 0)
        transfer.Set(CURLOPT_RANGE, (std::to_string(_resumeAt) + "-").c_str());
}

void HttpRequest::Work::Perform(Transfer& transfer)
{
    curl_multi_add_handle(_multi, transfer.Curl);
    Clock::time_point last = Clock::now();
    int64_t moved = 0;
    for (int running = 1; running;) {
        curl_multi_perform(_multi, &running);
        if (_aborted)
            throw Cancelled("aborted");
        if (const int64_t now = transfer.Moved(); now != moved) {
            moved = now;
            last = Clock::now();
        }
        // The limit runs from the last progress, not from the start: with 30 s allowed and the
        // last byte 12 s ago, 18 are left and the poll sleeps 18000 ms at most. Rounding up keeps
        // a rest below 1 ms from becoming a busy loop.
        const double left = _options.TimeoutSeconds - std::chrono::duration<double>(Clock::now() - last).count();
        if (running && left <= 0)
            throw TimedOut(Format("timed out: nothing came for {0} s", _options.TimeoutSeconds));
        if (running)
            curl_multi_poll(_multi, nullptr, 0, int(std::ceil(left * 1000)), nullptr);
    }
    // Comes before curl's own code, which would tell only that a callback failed, not why.
    if (_failure)
        std::rethrow_exception(_failure);

    int others = 0;
    // The multi handle has just this one transfer, so the first message is its result. Without a
    // message the start itself has failed.
    const CURLMsg* end = curl_multi_info_read(_multi, &others);
    const CURLcode code = end ? end->data.result : CURLE_FAILED_INIT;
    if (code == CURLE_OPERATION_TIMEDOUT)
        throw TimedOut(std::string("timed out: ") + transfer.Error);
    if (code != CURLE_OK)
        throw IoError(*transfer.Error ? transfer.Error : curl_easy_strerror(code));
}

void HttpRequest::Work::Finish()
{
    if (!_begun)
        BeginBody();    // an empty answer is a file too
    // This request still fails below, but the next one finds no part and asks for the whole file.
    if (Status == RangeNotSatisfiable && _resumeAt > 0)
        Files::Delete(_part);    // longer than the server's file, so of another one
    if (!IsSuccess(Status))
        throw IoError(Format("HTTP {0}", Status));
    if (_file)
        _file->Commit();
}

void HttpRequest::Work::TakeHeader(std::string_view line)
{
    if (line.starts_with("HTTP/"))
        _headers.clear();    // a new answer, behind a redirect
    _headers.emplace_back(line);
}

void HttpRequest::Work::TakeBody(std::string_view piece)
{
    if (!_begun)
        BeginBody();
    if (_file)
        _file->Write(piece);
    else if (int64_t(Body.size() + piece.size()) <= _options.MostBytes)
        Body += piece;
    else
        throw DataFormatError(Format("the answer is longer than {0} bytes", _options.MostBytes));
    Received += int64_t(piece.size());
}

void HttpRequest::Work::BeginBody()
{
    _begun = true;
    Status = int(_transfer->Fact<long>(CURLINFO_RESPONSE_CODE));
    const auto length = _transfer->Fact<curl_off_t>(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T);
    int64_t kept = 0;
    if (!_options.File.empty() && IsSuccess(Status)) {
        // A 206 is taken only when a rest was asked for and starts where it should: for 999,
        // Content-Range must begin with "bytes 999-". Other bytes behind the kept ones would spoil
        // the file. After a 200, kept stays 0 and the Writer empties the part.
        if (Status == PartialContent) {    // any other success sends the whole again
            kept = _resumeAt;
            if (kept == 0 || !Header("Content-Range").starts_with(Format("bytes {0}-", kept)))
                throw ProtocolError("the server sent another part of the file than the one asked for");
        }
        if (_options.Resume)
            _file.emplace(_options.File, _part, kept);
        else
            _file.emplace(_options.File);
    }
    Received = kept;
    // The length covers only what this answer sends: 999 kept and 501 to come make 1500.
    Expected = length < 0 ? -1 : kept + length;
}

std::string HttpRequest::Work::Header(std::string_view name) const
{
    for (const std::string_view line : _headers)
        if (const size_t colon = line.find(':'); colon != line.npos && EqualsIgnoreCase(line.substr(0, colon), name))
            return std::string(Trim(line.substr(colon + 1)));
    return {};
}

std::shared_ptr<HttpRequest> HttpRequest::Start(std::string address, HttpOptions options)
{
    // A static is initialised once even when several threads arrive together, so curl is ready
    // before the first request's thread uses it.
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_ALL);
    (void)ready;
    underWay++;
    return std::shared_ptr<HttpRequest>(new HttpRequest(std::make_unique<Work>(std::move(address), std::move(options))));
}

HttpRequest::HttpRequest(std::unique_ptr<Work> work) : _work(std::move(work)) {}
HttpRequest::~HttpRequest() = default;

bool HttpRequest::AllRest() { return underWay == 0; }
void HttpRequest::Abort() { _work->Abort(); }
bool HttpRequest::Done() const { return _work->Done; }
bool HttpRequest::Ok() const { return Done() && _work->Error.empty(); }
int HttpRequest::Status() const { return Done() ? _work->Status : 0; }
const std::string& HttpRequest::Body() const { return Done() ? _work->Body : Nothing; }
const std::string& HttpRequest::Error() const { return Done() ? _work->Error : Nothing; }
std::string HttpRequest::Header(std::string_view name) const { return Done() ? _work->Header(name) : std::string(); }
int64_t HttpRequest::Received() const { return _work->Received; }
int64_t HttpRequest::Expected() const { return _work->Expected; }

}
