/*
 * Runs the benchmarks that the command line selects, with the game's log silenced unless ZELK_LOG
 * is set; an unknown argument ends it with 1.
 */
#include "Base/Log.h"
#include "Engine/Core/Application.h"

#include <benchmark/benchmark.h>

int main(int count, char** arguments)
{
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments))
        return 1;
    if (!Zelk::Engine::Application::Environment("ZELK_LOG"))    // the game's log would tear the table apart
        Zelk::Base::Log::SetHandler([](const Zelk::Base::Log::Line&) {});
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
