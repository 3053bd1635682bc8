/*
 * Times saving, resetting and reading settings, and asking key bindings whether they are held.
 * ZelkSettings is used through static calls, so each benchmark first makes a File, which points
 * the settings at a file in a temporary folder and keeps them there until the benchmark ends. The
 * object must therefore be a named local: a temporary would undo the redirection at once.
 */
#include "Base/Files.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Settings;

namespace {

struct File {
    // Members are built before the constructor's body runs, so the folder is there when its path
    // is asked for.
    File() { ZelkSettings::SetFilePath((Folder.At() / "GameOption.cfg").string()); }
    // The destructor's body runs before the members are destroyed, so the settings let go of the
    // path while Folder is still alive.
    ~File() { ZelkSettings::SetFilePath({}); }
    Base::Files::TemporaryFolder Folder;
};

}

static void SaveSettings(benchmark::State& state)
{
    const File file;
    for (auto _ : state) {
        ZelkSettings::SetMusicVolume(float(state.iterations() % 100));
        ZelkSettings::Save();
    }
}
BENCHMARK(SaveSettings)->Name("saving one changed setting")->Unit(benchmark::kMicrosecond);

static void SaveSettingsForTheFirstTime(benchmark::State& state)
{
    const File file;
    for (auto _ : state) {
        // The file goes first, so that Load finds none and Save has to write it from nothing. All
        // three steps are timed.
        Base::Files::Delete(ZelkSettings::FilePath());
        ZelkSettings::Load();
        ZelkSettings::Save();
    }
}
BENCHMARK(SaveSettingsForTheFirstTime)->Name("the first save, with all settings")->Unit(benchmark::kMicrosecond);

static void ResetSettings(benchmark::State& state)
{
    const File file;
    ZelkSettings::Save();
    for (auto _ : state)
        ZelkSettings::ResetGroup("INDIV");
}
BENCHMARK(ResetSettings)->Name("a page of settings reset")->Unit(benchmark::kMicrosecond);

static void ReadASetting(benchmark::State& state)
{
    const File file;
    // The setting is looked up by its name in each round, and the unused result is kept from being
    // optimised away.
    for (auto _ : state)
        benchmark::DoNotOptimize(ZelkSettings::GetBool("ui_HidePlayerName"));
}
BENCHMARK(ReadASetting)->Name("reading a setting");

/// What the handlers of walking and the camera ask, every frame.
static void SixteenHeldKeys(benchmark::State& state)
{
    const File file;
    // One iteration is sixteen questions about the same binding, so a single one costs a sixteenth
    // of the reported time.
    for (auto _ : state)
        for (int i = 0; i < 16; i++)
            benchmark::DoNotOptimize(ZelkKeyBindings::HeldLoose("VIDICON_TURN_LEFT1"));
}
BENCHMARK(SixteenHeldKeys)->Name("16 key bindings asked whether they are held")->Unit(benchmark::kMicrosecond);
