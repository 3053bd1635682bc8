/*
 * Times small helpers of the base library one by one: formatting, event raising, caught failures,
 * decoding of GBK text and comparison without case. Results that nobody uses go to DoNotOptimize,
 * since the compiler could otherwise drop the work.
 */
#include "Base/Event.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Text.h"

#include <benchmark/benchmark.h>

using namespace Zelk::Base;

namespace {

void FormatThree(benchmark::State& state)
{
    const std::string name = "Ağaç";
    float seconds = 12.34f;
    // The real number moves on by 0.1 a pass, so its digits aren't the same ones each time.
    for (auto _ : state)
        benchmark::DoNotOptimize(Format("[ZELK] {0}: {1} adım, {2:0.0} sn", name, 1234, seconds += 0.1f));
}
BENCHMARK(FormatThree)->Name("Format, three placeholders");

void FormatTime(benchmark::State& state)
{
    const DateTime moment(2024, 3, 7, 15, 4, 9, 56);
    for (auto _ : state)
        benchmark::DoNotOptimize(Format("{0:HH:mm:ss.fff} {1:F1} {2:X4}", moment, 2.25, 255));
}
BENCHMARK(FormatTime)->Name("Format, a time, a real and a hexadecimal number");

void Subscribers(benchmark::State& state)
{
    Event<int> event;
    std::vector<Subscription> subscriptions;
    int64_t sum = 0;
    // One raise with the value 1 reaches all 50 handlers and so adds 50 to sum. The vector holds
    // the subscriptions for the length of the loop.
    for (int i = 0; i < 50; i++)
        subscriptions.push_back(event.Subscribe([&](int value) { sum += value; }));
    for (auto _ : state)
        event.RaiseGuarded("bench", 1);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(Subscribers)->Name("50 guarded subscribers");

void CaughtFailure(benchmark::State& state)
{
    // The handler is shared by the whole program. An empty one takes its place so that writing the
    // log lines isn't timed, and the old one goes back at the end.
    const Log::Handler before = Log::SetHandler([](const Log::Line&) {});
    for (auto _ : state)
        Guard::Run("bench", [] { throw InvalidState("bad"); });
    Log::SetHandler(before);
}
BENCHMARK(CaughtFailure)->Name("one caught and logged failure");

void GbkField(benchmark::State& state, std::string_view bytes)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(FromGbk(bytes));
}
BENCHMARK_CAPTURE(GbkField, ascii, "weapon_01")->Name("FromGbk, nine plain letters");
// Ten bytes, two to a character.
BENCHMARK_CAPTURE(GbkField, chinese, "\xCC\xD2\xBB\xA8\xD4\xB4\xCC\xD2\xBB\xA8")->Name("FromGbk, five Chinese characters");

void IgnoreCase(benchmark::State& state)
{
    // The two differ in nothing but case, so the comparison can't stop early and has to go through
    // to the last letter, the non-ASCII Ç included.
    const std::string a = "Çapraz_Sokak_003.smp", b = "çAPRAZ_sokak_003.SMP";
    for (auto _ : state)
        benchmark::DoNotOptimize(EqualsIgnoreCase(a, b));
}
BENCHMARK(IgnoreCase)->Name("EqualsIgnoreCase, 20 letters");

}
