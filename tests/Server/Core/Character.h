#pragma once

#include "Protocol/Game/Items/ItemWholeInfo.h"
#include "Protocol/Game/World/SoldierInitData.h"

#include <any>

namespace Server {

/// What an area of the game keeps with somebody: one value of each type, made on first use.
class Belongings {
public:
    template <typename T>
    T& Get()
    {
        static char key;    // not the type's name, which private types of two areas may share
        std::any& value = _values[&key];
        if (!value.has_value())
            value = T();
        return *std::any_cast<T>(&value);
    }

private:
    std::map<const char*, std::any> _values;
};

using Item = Zelk::Protocol::Game::ItemWholeInfo;

/// A character of an account, whether it is in the game or not.
struct Character {
    std::string Name;
    uint32_t GlobalId = 0;
    Zelk::Protocol::Game::Profession Profession = {};
    uint8_t Sex = 0, Hair = 0, Face = 0;
    std::string Password;    // asked for before it is deleted; empty: none

    int32_t Level = 1;
    int64_t Exp = 0;
    float Hp = 0, Mp = 0;    // 0: as much as it can have
    bool IsDead = false;     // when it was last in the game
    uint32_t Money = 0;      // bound to the character
    uint32_t FreeMoney = 0;
    std::vector<Item> Items;    // with their panels and places

    uint8_t Scene = 0;    // where it was last
    float X = 0, Z = 0;

    Belongings More;
};

}
