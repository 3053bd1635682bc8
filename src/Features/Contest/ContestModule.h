#pragma once

#include "Base/Format.h"
#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <span>

namespace Zelk::Contest {

/// What the modules of contests, ranks and reputation have in common.
class ContestModule : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    using Message = Protocol::Game::SPackMessage;

    static const Message* Raw(const Net::NetEvent& e);                 // null for any other event
    Base::Refusal InWorld() const;                                     // none: the player is
    bool Sized(const Message& m, bool fits, std::string_view what);    // warns of a payload that doesn't fit

    template <typename... T>
    void Note(std::string_view pattern, const T&... values)
    {
        Ev(Base::Format(pattern, values...));
    }
};

/// The game's text of a key, with "&001" and its kin filled.
std::string KeyText(std::string_view key, std::initializer_list<Base::FormatValue> values = {});

/// Page `page` (from 1) of a list; empty when it has no such page.
template <typename T>
std::span<const T> PageOf(const std::vector<T>& rows, int32_t page, int32_t pageSize)
{
    if (page < 1 || pageSize < 1)
        return {};
    const size_t first = std::min(size_t(page - 1) * size_t(pageSize), rows.size());
    return std::span(rows).subspan(first, std::min(size_t(pageSize), rows.size() - first));
}

inline int32_t PagesOf(size_t rows, int32_t pageSize) { return int32_t((rows + size_t(pageSize) - 1) / size_t(pageSize)); }

}
