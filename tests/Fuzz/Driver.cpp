// Runs a reader over its seeds and over cheap mutations of them: NameFuzz [inputs] [file...]

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Random.h"
#include "Fuzz/Fuzz.h"

#include <csignal>
#include <cstring>

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

#ifndef __has_feature
// Without this, a compiler that lacks the macro would stop at the #if in main; with 0 both
// sanitizers count as absent.
#define __has_feature(name) 0
#endif

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

namespace {

using Zelk::Base::Random;

constexpr unsigned MostSecondsAnInput = 10;
constexpr size_t LongestInput = 1 << 20;

// A signal handler gets no arguments of ours, so the input being tried and the path to save it
// under are kept here.
std::string current;
std::string findFile;

/// Keeps the input that made the reader crash or hang.
void OnFind(int signal)
{
    // Only plain system calls are used, since the heap may be broken when a signal arrives. The
    // input is written first, and a failed write ends the loop, so no file is announced that could
    // not be written.
    const int file = ::open(findFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    const char* what = signal == SIGALRM ? "a hang; the input is in " : "a crash; the input is in ";
    for (const auto& [to, text] : {std::pair(file, std::string_view(current)), {2, what}, {2, findFile}, {2, "\n"}})
        if (::write(to, text.data(), text.size()) < 0)
            break;
    ::_exit(1);
}

void Try(std::string input)
{
    // The input must be stored before the reader starts, or the handler would save the previous
    // one. Each call to alarm replaces the last, so the time counts anew for each input.
    current = std::move(input);
    ::alarm(MostSecondsAnInput);
    LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(current.data()), current.size());
}

// Both ends are possible, 0 and size itself; the + 1 also avoids dividing by zero when the input
// is empty.
size_t Place(Random& random, size_t size) { return size_t(random.Next() % (size + 1)); }

/// Numbers that readers trip over: ends of ranges and what lies beside them.
void PutNumber(Random& random, std::string& input)
{
    static constexpr uint32_t numbers[] = {0,      1,      2,       0x7F,       0xFF,       0x100,
                                           0x7FFF, 0xFFFF, 0x10000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    const size_t at = Place(random, input.size());
    // The width is cut to what is left of the input, down to 0 at its very end, where nothing
    // changes. It must never exceed 4, the size of number, or both copies would run past it.
    const size_t width = std::min(size_t(1) << random.Range(0, 3), input.size() - at);
    uint32_t number = numbers[random.Next() % std::size(numbers)];
    // Only width bytes are read and written back, and the sum wraps: a single byte 0x00 less 1
    // becomes 0xFF on a little-endian machine.
    if (random.Next() % 2) {    // a little more or less than what was there
        std::memcpy(&number, input.data() + at, width);
        number += uint32_t(random.Range(-4, 5));
    }
    std::memcpy(input.data() + at, &number, width);
}

void Mutate(Random& random, std::string& input, const std::string& other)
{
    const size_t at = Place(random, input.size());
    // Counted from at, so that a piece never reaches past the end; 64 bytes at most.
    const size_t length = Place(random, std::min<size_t>(input.size() - at, 64));
    switch (random.Range(0, 7)) {
    case 0: input.resize(at); break;
    case 1: input.erase(at, length); break;
    case 2: input.insert(at, input.substr(at, length)); break;
    // The start may be the end of other but not beyond it, which replace would answer with an
    // exception. Fewer than length bytes may be left there, and the input then shrinks.
    case 3: input.replace(at, length, other, Place(random, other.size()), length); break;
    case 4:
        // Place may give the end of the input, where there is no byte to flip.
        if (at < input.size())
            input[at] = char(input[at] ^ 1 << random.Range(0, 8));
        break;
    default: PutNumber(random, input);
    }
}

}

int main(int count, char** arguments)
{
    findFile = std::string(arguments[0]) + ".find";
    // SIGABRT also covers an exception that nobody catches, since that ends in abort; SIGALRM is
    // the hang.
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGALRM})
        std::signal(signal, OnFind);
#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)
    // With 2 GiB at most, a length field that asks for too much makes an allocation fail instead
    // of filling the machine. The sanitizers reserve far more address space for themselves, so
    // they run without the limit.
    constexpr rlim_t mostMemory = rlim_t(2) << 30;
    const rlimit limit{mostMemory, mostMemory};
    ::setrlimit(RLIMIT_DATA, &limit);
#endif

    // A missing or unreadable count means one mutated input; with 0 only the seeds are run.
    const int most = count > 1 ? Zelk::Base::ParseInt(arguments[1]).value_or(1) : 1;
    std::vector<std::string> seeds = Fuzz::Seeds();
    for (int i = 2; i < count; i++)
        seeds.push_back(Zelk::Base::Files::Read(arguments[i]));
    for (const std::string& seed : seeds)
        Try(seed);

    // The fixed start makes a run repeatable: the same count and files give the same inputs. There
    // must be at least one seed, as pick divides by their number.
    Random random(1);
    const auto pick = [&]() -> const std::string& { return seeds[random.Next() % seeds.size()]; };
    for (int tried = 0; tried < most; tried++) {
        std::string input = pick();
        for (int32_t left = random.Range(1, 6); left > 0; left--)
            Mutate(random, input, pick());
        input.resize(std::min(input.size(), LongestInput));
        Try(std::move(input));
    }
    return 0;
}
