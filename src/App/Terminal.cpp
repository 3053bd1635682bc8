/*
 * Keeps the terminal for words to the player while the log goes to a file. MoveLog leaves a copy
 * of the terminal's descriptor in an environment variable and turns both standard streams to the
 * file; Say then writes to that copy, or to standard output where nothing was moved. Child
 * processes inherit both variable and descriptor, so they reach the same terminal.
 */
#include "App/Terminal.h"

#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Program.h"
#include "Base/Switch.h"

#include <cstdio>
#include <cstdlib>

#include <unistd.h>

namespace Zelk::App {

using Base::Format;
using Base::Switch;

namespace {

constexpr const char* HereVariable = "ZELK_TERMINAL";    // the terminal's descriptor, once the log has left it

void ListSwitches(std::string_view heading, Switch::Audience audience)
{
    Terminal::Say(Format("\n{0}:", heading));
    for (const Switch* each : Switch::All())
        if (each->For == audience)
            Terminal::Say(Format("  {0,-30} {1}", Format("{0} {1}", each->Name, each->ValueName), each->Help));
}

/// Their names say little in a sentence: the documentation tells about them.
void ListSelfTests()
{
    constexpr size_t width = 110;
    std::string line;
    for (const Switch* each : Switch::All()) {
        if (each->For != Switch::SelfTests)
            continue;
        // A line of 100 characters and a name of 12 would pass 110, so the line goes out first and
        // an empty one begins.
        if (line.size() + std::string_view(each->Name).size() > width)
            Terminal::Say(std::exchange(line, {}));
        line += Format("  {0}", each->Name);
    }
    Terminal::Say(line);
}

}

void Terminal::MoveLog()
{
    // Output that is already redirected stays where it goes, and ZELK_LOG keeps the log here
    // whatever its value.
    if (!::isatty(STDOUT_FILENO) || Base::Program::Environment("ZELK_LOG"))
        return;
    constexpr std::string_view ending = ".log";
    std::error_code error;
    const auto folder = std::filesystem::temp_directory_path(error);
    if (error)
        return;
    std::string file = (folder / "zelk-XXXXXX").string().append(ending);
    // Writes the real name over the X's in `file`, which the message below shows; the length tells
    // it to leave the ending alone.
    const int log = ::mkstemps(file.data(), ending.size());
    if (log < 0)
        return;
    ::setenv(HereVariable, std::to_string(::dup(STDOUT_FILENO)).c_str(), 1);
    ::dup2(log, STDOUT_FILENO);
    ::dup2(log, STDERR_FILENO);
    ::close(log);
    Say(Format("The game's log is in {0}; ZELK_LOG=1 shows it here.", file));
}

bool Terminal::HasMovedLog() { return Base::Program::Environment(HereVariable).has_value(); }

void Terminal::Say(std::string_view line)
{
    const int here = Base::ParseInt(Base::Program::Environment(HereVariable).value_or("")).value_or(STDOUT_FILENO);
    // dprintf goes past stdio's buffer: without the flush, text printed earlier could appear after
    // this line.
    std::fflush(stdout);
    ::dprintf(here, "%.*s\n", int(line.size()), line.data());
}

void Terminal::TellUnknownSwitches(const std::vector<std::string>& arguments)
{
    for (const std::string& unknown : Switch::UnknownAmong(arguments)) {
        const std::string nearest = Switch::NearestTo(unknown);
        Say(Format("There is no switch {0}{1}. --help lists all.", unknown, nearest.empty() ? "" : ", but " + nearest));
    }
}

void Terminal::Help()
{
    Say("The client of an online role-playing game. Its switches:");
    ListSwitches("For players", Switch::Players);
    ListSwitches("For developers", Switch::Developers);
    Say("\nThe client plays by itself and tests what it sees (docs/scenarios.md):");
    ListSelfTests();
}

}
