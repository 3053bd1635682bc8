/*
 * Gives each kind of item record its log text, and lists of them one joined text.
 */
#pragma once

#include "Base/Text.h"
#include "Protocol/Game/Items/ItemMessages.h"

/// Items in log lines.
namespace Zelk::Net {

std::string ToText(const Protocol::Game::ItemMove& move);
std::string ToText(const Protocol::Game::ItemWholeInfo& item);
std::string ToText(const Protocol::Game::ItemSlotRef& slot);
std::string ToText(const Protocol::Game::ItemCountRef& count);

// An overload for a further record must stand above this: the records live in another namespace,
// so the call inside finds only what is declared before it.
template <typename T>
std::string ToText(const std::vector<T>& items, std::string_view separator)
{
    std::vector<std::string> texts;
    for (const T& item : items)
        texts.push_back(ToText(item));
    return Base::Join(texts, separator);
}

}
