/*
 * Measures what a flood of chat costs by comparing stretches of one run. A short flood warms the
 * game up, a silent stretch gives the base for frame time and heap, and the long flood is set
 * against both. Times are CPU time of this thread, so waiting doesn't count.
 */
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/ZelkSystemSet.h"
#include "FrameMeter.h"
#include "Stage/PlayedGame.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;

namespace {

/// Ten minutes of 100 lines a second from 500 players: what they add to a frame of the game, and to the heap once the
/// histories are full.
void ChatFlood(benchmark::State& state)
{
    constexpr int FramesASecond = 40, LinesASecond = 100, Seconds = 600, Speakers = 500;
    PlayedGame game({.LegacyHud = state.range(0) == 1});
    int said = 0;
    const auto play = [&](int seconds, int linesASecond) {
        const double began = ThreadMs();
        for (int frame = 0; frame < seconds * FramesASecond; frame++) {
            for (int due = frame * linesASecond / FramesASecond; due < (frame + 1) * linesASecond / FramesASecond;
                 due++, said++) {
                const ChatStoC line{.Channel = said % 3 == 0 ? ChatChannel::World : ChatChannel::Near,
                                    .Text = Base::Format("Kurt avına gelen var mı? {0} &30260240001", said),
                                    .SpeakerGlobalId = uint32_t(9000 + said % Speakers),
                                    .SpeakerName = Base::Format("Oyuncu{0}", said % Speakers)};
                game.Modules().Link.Feed(Net::RawGameEvent{line.ToSPack(ChatShowPos::Chat)});
            }
            game.Frame();
        }
        return (ThreadMs() - began) / (seconds * FramesASecond);
    };
    play(20, LinesASecond);
    // The heap is read after the silent stretch, as declarators are evaluated from left to right.
    const double quiet = play(20, 0), heap = double(mallinfo2().uordblks);
    // The counter is assigned and not added to, which suits the single iteration registered below.
    for (auto _ : state)
        state.counters["ms more a frame"] = play(Seconds, LinesASecond) - quiet;
    state.counters["KB more heap"] = (double(mallinfo2().uordblks) - heap) / 1024;
}
BENCHMARK(ChatFlood)->ArgName("legacy")->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kSecond);

}
