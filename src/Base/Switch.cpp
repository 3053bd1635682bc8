/*
 * Keeps a register of the command line's switches, sorted by name. Constructing a Switch enters
 * it, and Know enters a bare name; the help's list, the search for unknown arguments and the
 * suggestion for a misspelt one all read that register. Entries hold views and pointers and aren't
 * removed, so switches and names must outlive its use.
 */
#include "Base/Switch.h"

#include "Base/Program.h"

#include <algorithm>
#include <map>
#include <numeric>

namespace Zelk::Base {

namespace {

std::map<std::string_view, const Switch*>& Known()    // null: without a line in the help
{
    // Made at first use, so a Switch that is a global elsewhere can register before this file's
    // own globals exist.
    static std::map<std::string_view, const Switch*> known;
    return known;
}

bool LooksLikeOne(std::string_view argument)    // "-5" is a number
{
    return argument.size() > 1 && argument[0] == '-' && !(argument[1] >= '0' && argument[1] <= '9') && argument[1] != '.';
}

/// How many letters must be changed, added or left out to make one of the other.
size_t Distance(std::string_view a, std::string_view b)
{
    std::vector<size_t> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (size_t i = 0; i < a.size(); i++) {
        // One row of the edit distance table is enough: `before` carries the value diagonally
        // above. "prt" to "port" gives 1.
        size_t before = std::exchange(row[0], i + 1);
        for (size_t j = 0; j < b.size(); j++)
            before = std::exchange(row[j + 1], std::min({row[j + 1] + 1, row[j] + 1, before + (a[i] != b[j])}));
    }
    return row.back();
}

}

Switch::Switch(const char* name, const char* help, const char* value, Audience audience)
    : Name(name), Help(help), ValueName(value), For(audience)
{
    Known()[Name] = this;
}

bool Switch::IsGiven() const { return Program::HasArgument(Name); }
std::string Switch::Value(std::string_view otherwise) const { return Program::Argument(Name, otherwise); }
// Leaves a Switch of that name in place.
void Switch::Know(std::string_view name) { Known().try_emplace(name); }

std::vector<const Switch*> Switch::All()
{
    std::vector<const Switch*> all;
    for (const auto& [name, known] : Known())
        if (known)
            all.push_back(known);
    return all;
}

std::vector<std::string> Switch::UnknownAmong(const std::vector<std::string>& arguments)
{
    std::vector<std::string> unknown;
    for (size_t i = 0; i < arguments.size(); i++) {
        const auto known = Known().find(arguments[i]);
        if (known == Known().end() && LooksLikeOne(arguments[i]))
            unknown.push_back(arguments[i]);
        // Steps over the value behind a switch that takes one, so a value such as "-abc" isn't
        // reported.
        i += known != Known().end() && known->second && *known->second->ValueName;
    }
    return unknown;
}

std::string Switch::NearestTo(std::string_view unknown)
{
    // One difference for every four letters: "-zelkPrt" has 8, so 2 are allowed. The empty name
    // starts at 3 and wins against anything as far away; among equals the first by name is taken.
    const size_t most = unknown.size() / 4;
    std::pair<size_t, std::string_view> nearest{most + 1, {}};
    for (const auto& [name, known] : Known())
        nearest = std::min(nearest, {Distance(unknown, name), name});
    return std::string(nearest.second);
}

}
