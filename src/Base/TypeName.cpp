#include "Base/TypeName.h"

#include "Base/Text.h"

#include <cstdlib>
#include <cxxabi.h>
#include <mutex>
#include <typeindex>
#include <unordered_map>

namespace Zelk::Base {

namespace {

struct Names {
    std::string Full;
    std::string_view Short;
};

std::string Readable(const char* mangled)
{
    int status = 0;
    char* const readable = abi::__cxa_demangle(mangled, nullptr, nullptr, &status);
    std::string name = readable ? readable : mangled;
    std::free(readable);
    return Replace(Replace(name, "(anonymous namespace)::", ""), "::", ".");
}

/// Behind the last dot that is not inside a template's or function's arguments.
std::string_view LastPart(std::string_view full)
{
    int depth = 0;
    for (size_t at = full.size(); at-- > 0;) {
        const char c = full[at];
        if (c == '>' || c == ')')
            depth++;
        else if (c == '<' || c == '(')
            depth--;
        else if (c == '.' && depth == 0)
            return full.substr(at + 1);
    }
    return full;
}

const Names& Find(const std::type_info& type)
{
    static std::mutex lock;
    static std::unordered_map<std::type_index, Names> known;
    const std::lock_guard hold(lock);
    const auto [place, isNew] = known.try_emplace(type);
    Names& names = place->second;
    if (isNew) {
        names.Full = Readable(type.name());
        names.Short = LastPart(names.Full);
    }
    return names;
}

}

std::string_view TypeName(const std::type_info& type) { return Find(type).Short; }
std::string_view FullTypeName(const std::type_info& type) { return Find(type).Full; }

}
