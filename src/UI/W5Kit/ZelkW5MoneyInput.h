#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>

namespace Zelk::UI {

/// An amount to type, as gold, silver and copper side by side. Each box keeps within its limit while the player types.
class ZelkW5MoneyInput : public Engine::Component {
public:
    static Ref<ZelkW5MoneyInput> Create(const Ref<Box>& r, int64_t mostGold);    // fills the box

    Ref<ZelkW5Input> gold, silver, copper;
    int64_t Value() const;    // in copper
    void Set(int64_t value);
    bool Focused() const;
    Base::Event<> Changed;    // by the player
};

/// A row of stars, of which the first are lit.
class ZelkW5Stars : public Engine::Component {
public:
    static Ref<ZelkW5Stars> Create(const Ref<Box>& r, float size, float gap = 2);    // from the left of the box
    void Set(int32_t lit, int32_t all);

private:
    std::vector<Ref<Image>> _stars;
    float _size = 0, _gap = 0;
};

}
