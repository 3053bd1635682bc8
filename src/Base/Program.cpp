/*
 * Holds the program's arguments for the whole process and wraps access to its environment. The
 * argument functions read one vector, which is empty until SetArguments fills it and is not
 * locked.
 */
#include "Base/Program.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace Zelk::Base::Program {

namespace {
std::vector<std::string> arguments;
}

bool IsDevelopment()
{
#ifdef NDEBUG
    return false;
#else
    return true;
#endif
}

void SetArguments(std::vector<std::string> all) { arguments = std::move(all); }
const std::vector<std::string>& Arguments() { return arguments; }

bool HasArgument(std::string_view name) { return std::find(arguments.begin(), arguments.end(), name) != arguments.end(); }

std::string Argument(std::string_view name, std::string_view otherwise)
{
    const auto place = std::find(arguments.begin(), arguments.end(), name);
    // The value is whatever follows the name: "-size 80" gives "80" for "-size". A name that comes
    // last has none and gives the default.
    return std::string(place == arguments.end() || place + 1 == arguments.end() ? otherwise : place[1]);
}

std::optional<std::string> Environment(const char* name)
{
    const char* value = std::getenv(name);
    return value ? std::optional<std::string>(value) : std::nullopt;
}

void ClearEnvironment(const char* name)
{
    // Has to come before unsetenv, after which the name no longer leads to this memory.
    if (char* const value = std::getenv(name))    // the system goes on showing this memory to others
        explicit_bzero(value, std::strlen(value));
    unsetenv(name);
}

}
