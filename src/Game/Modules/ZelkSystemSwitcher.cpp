/*
 * Looks up a switch by name in layers: Override, then Live, then a table read from a file, and
 * last the caller's default. The table is loaded at the first question that the first two can't
 * answer, and is kept, even when empty, until Reload. Reload leaves Live and Override as they are.
 */
#include "Game/Modules/ZelkSystemSwitcher.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientPaths.h"

#include <optional>

namespace Zelk::Game {

namespace {

std::optional<ZelkSystemSwitcher::Switches> table;

// Reads the packaged text only when the client's file gave not one switch, so the two are never
// mixed.
ZelkSystemSwitcher::Switches LoadTable()
{
    ZelkSystemSwitcher::Switches switches;
    const auto file = Formats::IO::InAnyCase(ZelkClientPaths::Default(), "erdata/SystemSwitcher.cfg");
    if (const auto text = Base::Files::TryRead(file))
        ZelkSystemSwitcher::Parse(*text, switches);
    if (!switches.empty()) {
        ZelkSystemSwitcher::Source = "istemci";
        return switches;
    }
    if (const auto packaged = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/sistem_anahtar"))
        ZelkSystemSwitcher::Parse(packaged->Text, switches);
    if (!switches.empty())
        ZelkSystemSwitcher::Source = "gömülü";
    return switches;
}

}

Base::Event<const std::string&, int32_t> ZelkSystemSwitcher::LiveChanged;
ZelkSystemSwitcher::Switches ZelkSystemSwitcher::Live;
ZelkSystemSwitcher::Switches ZelkSystemSwitcher::Override;
std::string ZelkSystemSwitcher::Source = "yok";

// A stored 2 is on as well; the default goes in as 0 or 1.
bool ZelkSystemSwitcher::On(const Base::ConfigKey& name, bool otherwise) { return Get(name, otherwise) != 0; }

int32_t ZelkSystemSwitcher::Get(const Base::ConfigKey& name, int32_t otherwise)
{
    for (const Switches* known : {&Override, &Live})
        if (const auto found = known->find(name.Name()); found != known->end())
            return found->second;
    if (!table)
        table = LoadTable();
    const auto found = table->find(name.Name());
    return found == table->end() ? otherwise : found->second;
}

void ZelkSystemSwitcher::SetLive(std::string_view name, bool on)
{
    const std::string key(name);
    // Stored before the event is raised, so a listener that calls Get finds the new value, unless
    // Override has the name.
    Live[key] = on;
    LiveChanged.Raise(key, on);
}

void ZelkSystemSwitcher::Reload()
{
    table.reset();
    Source = "yok";
}

void ZelkSystemSwitcher::Parse(std::string_view text, Switches& into)
{
    for (std::string_view line : Base::SplitLines(text)) {
        line = line.substr(0, line.find_first_of(";#"));
        const size_t equals = line.find('=');
        if (equals == line.npos)
            continue;
        const std::string_view name = Base::Trim(line.substr(0, equals));
        std::string_view value = Base::Trim(line.substr(equals + 1));
        // For "Name = 1 // why" the trimmed value is "1 // why", and the cut at the first space
        // leaves "1". Without such a character find_first_of gives npos, and substr keeps it
        // whole.
        value = value.substr(0, value.find_first_of(" \t/"));
        // emplace doesn't overwrite, so names that were in `into` before the call hold too.
        if (const auto number = Base::ParseInt(value); number && !name.empty() && !name.starts_with('['))
            into.emplace(name, *number);
    }
}

}
