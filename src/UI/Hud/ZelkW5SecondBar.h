#pragma once

#include "Features/Skills/ZelkSkillBar.h"

namespace Zelk::UI {

/// Ten more shortcuts. Not built yet.
class ZelkW5SecondBar {
public:
    using Kind = Skills::ZelkQuickKind;

    static ZelkW5SecondBar& Get()
    {
        static ZelkW5SecondBar bar;
        return bar;
    }
    Kind KindAt(int32_t) const { return Kind::Empty; }
    bool Assign(int32_t, Kind, int32_t /*value*/, std::string& /*why*/) { return false; }
};

}
