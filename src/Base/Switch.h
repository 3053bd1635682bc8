#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {

/// A switch of the command line. It stands where it is read, and --help lists it with its sentence:
///
///     const Switch slow("-zelkYavas", "everything takes its time");
///     const Switch port("-zelkPort", "of the game server", "PORT");    // it has a value behind it
class Switch {
public:
    enum Audience { Developers, Players, SelfTests };    // the last are without a sentence

    Switch(const char* name, const char* help, const char* value = "", Audience audience = Developers);

    bool IsGiven() const;
    std::string Value(std::string_view otherwise = {}) const;    // the argument behind it

    const char* const Name;
    const char* const Help;
    const char* const ValueName;
    const Audience For;

    static std::vector<const Switch*> All();    // by name
    static void Know(std::string_view name);    // one that needs no line in the help

    /// What looks like a switch among the arguments, and is none.
    static std::vector<std::string> UnknownAmong(const std::vector<std::string>& arguments);
    static std::string NearestTo(std::string_view unknown);    // empty: nothing is like it
};

}
