#pragma once

#include "Features/Forge/ZelkXingHun.h"
#include "SelfTests/Items/TezgahStep.h"

namespace Zelk::SelfTests {

/// A step with star souls: the chart and the augury have panels of their own for them.
class SoulStep : public TezgahStep {
protected:
    using Souls = XingHun::ZelkXingHun;
    enum Grade : int32_t { White = 1, Blue = 2, Yellow = 3, Highest = 5 };

    static std::vector<const Items::ZelkItemDef*> Kinds();    // with a picture, and a name that is no sentence
    ItemPtr Soul(int32_t excelId, Items::ZelkCell cell, uint32_t erid, Grade grade = Yellow) const;
};

}
