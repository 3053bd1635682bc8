/*
 * Writes files on a separate thread, one after another, while the caller waits only a limited time
 * for the outcome. Write queues a Job at the Desk and starts the thread if none is running;
 * WorkOff does the jobs in order and ends with the last. An error that comes while the caller
 * waits is thrown by Write, a later one is logged and handed to the job's Failed. A job stays in
 * the queue until it is done, which IsBusy and Finish rely on.
 */
#include "Engine/Core/Saving.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Engine/Core/Background.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <fstream>
#include <mutex>
#include <thread>

namespace Zelk::Engine::Saving {

using Base::Files::Path;

namespace {

struct Job {
    const Path File;
    const std::string Bytes;
    const std::function<void(const std::string&)> Failed;
    bool Answered = false, CallerLeft = false;
    std::exception_ptr Error;
};

/// Never destroyed: its thread may outlast the rest of the program.
struct Desk {
    std::mutex Lock;    // guards the jobs, too
    std::condition_variable Changed;
    std::deque<std::shared_ptr<Job>> Jobs;    // the first is being done, by a thread that ends with the last
};

Desk& Get()
{
    static Desk& desk = *new Desk();
    return desk;
}

/// For a file that nothing can take the place of, such as one that is mounted by itself. Old bytes go only as new ones come.
void Overwrite(const Path& file, std::string_view bytes)
{
    std::fstream open(file, std::ios::in | std::ios::out | std::ios::binary);
    open.write(bytes.data(), std::streamsize(bytes.size()));
    open.close();
    if (!open)
        throw Base::IoError("can't write " + file.string());
    // Cuts off the rest of a longer old content: 60 new bytes over 100 old ones leave 40 to drop.
    std::filesystem::resize_file(file, bytes.size());
}

/// The first answer of a job; true when its caller got it.
bool Answer(Job& job, std::exception_ptr error)
{
    Desk& desk = Get();
    const std::lock_guard hold(desk.Lock);
    if (std::exchange(job.Answered, true) || job.CallerLeft)
        return false;
    job.Error = std::move(error);
    desk.Changed.notify_all();
    return true;
}

void Commit(Base::Files::Writer& writer, const Path& file, std::string_view bytes)
{
    // Outside the try: when flushing fails, the error goes up to Do and the old file is not
    // overwritten.
    writer.Flush();
    try {
        writer.CommitUnflushed();
    } catch (const Base::IoError&) {
        Overwrite(file, bytes);
    }
}

void Do(Job& job)
{
    try {
        Base::Files::Writer writer(job.File);
        writer.Write(job.Bytes);
        // The caller may go once the writer has taken the bytes. An error in Commit then finds the
        // job answered and is reported below instead of thrown to the caller.
        Answer(job, nullptr);
        Commit(writer, job.File, job.Bytes);
    } catch (const std::exception& error) {
        if (Answer(job, std::current_exception()))
            return;
        Base::Log::Warning("{0} is not saved: {1}", job.File.string(), error.what());    // now: the program may be ending
        if (job.Failed)
            Background::Run([failed = job.Failed, why = std::string(error.what())] { return [failed, why] { failed(why); }; });
    }
}

void WorkOff()
{
    Desk& desk = Get();
    std::unique_lock hold(desk.Lock);
    while (!desk.Jobs.empty()) {
        const std::shared_ptr<Job> job = desk.Jobs.front();
        hold.unlock();
        Do(*job);
        hold.lock();
        desk.Jobs.pop_front();
    }
    desk.Changed.notify_all();
}

}

void Write(const std::string& file, std::string bytes, std::function<void(const std::string&)> failed)
{
    Desk& desk = Get();
    const auto job = std::make_shared<Job>(file, std::move(bytes), std::move(failed));
    std::unique_lock hold(desk.Lock);
    desk.Jobs.push_back(job);
    // WorkOff pops a job and checks for the next under one hold of the lock, so a job that stands
    // alone here has no thread to take it.
    if (desk.Jobs.size() == 1)
        std::thread(&WorkOff).detach();
    // After a timeout the job lives on in the queue, and Do reports its failure.
    job->CallerLeft = !desk.Changed.wait_for(hold, std::chrono::duration<double>(Moment), [&] { return job->Answered; });
    if (job->Error)
        std::rethrow_exception(job->Error);
}

void KeepCopy(const std::string& file, const std::string& copy) noexcept
{
    // Neither the link nor the plain copy replaces an existing file, so an earlier copy has to go
    // first.
    Base::Files::Delete(copy);
    std::error_code error;
    std::filesystem::create_hard_link(file, copy, error);
    if (error)    // not every disk has links
        std::filesystem::copy_file(file, copy, error);
}

void DropLeftovers(const std::string& folder) noexcept
{
    constexpr auto longAgo = std::chrono::hours(1);
    const auto isNumber = [](std::string_view text) {
        return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
    };
    std::error_code error;
    using Entries = std::filesystem::directory_iterator;
    for (Entries at(folder, error); !error && at != Entries(); at.increment(error)) {
        const auto& entry = *at;
        // For "a.json.12.tmp" the stem is "a.json.12" and `whose` is ".12", a number after its
        // dot. For "a.tmp" `whose` is empty, and the min below keeps substr from throwing.
        const Path name = entry.path().filename(), whose = name.stem().extension();    // as a Writer names them
        if (name.extension() == ".tmp" && isNumber(whose.string().substr(std::min<size_t>(1, whose.string().size())))
            && std::filesystem::file_time_type::clock::now() - entry.last_write_time(error) > longAgo && !error)
            Base::Files::Delete(entry.path());
    }
}

bool IsBusy(const std::string& file)
{
    Desk& desk = Get();
    const std::lock_guard hold(desk.Lock);
    return std::ranges::any_of(desk.Jobs, [&](const auto& job) { return job->File == Path(file); });
}

void Finish()
{
    Desk& desk = Get();
    std::unique_lock hold(desk.Lock);
    desk.Changed.wait(hold, [&] { return desk.Jobs.empty(); });
}

}
