#include "Stage/StagedVoice.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

/// Speech itself never reaches the main thread: this is all that it does for a room.
void TenSpeakers(benchmark::State& state)
{
    PlayedGame game({.Company = true});
    StageVoiceRoom(game, 10, 10);
    for (auto _ : state) {
        Voice::ZelkGuildVoice::Instance->Update();
        UI::ZelkW5GuildUi::Instance->VoicePanel->Update();
    }
}
BENCHMARK(TenSpeakers)->Name("Voice/ten speakers, a frame")->Unit(benchmark::kMicrosecond);

}
