#pragma once

#include "Features/Items/ZelkItemDb.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Items {

/// One thing that somebody has. Only what a slot shows stands here; the rest is not built yet.
class ZelkItem {
public:
    int32_t ExcelId = 0;    // its kind
    int32_t Count = 1;
    int32_t X = 0, Y = 0, Wear = 0;
    uint32_t Erid = 0;
    int32_t Panel = 0, DealType = 0;

    static std::shared_ptr<ZelkItem> From(const Protocol::Game::ItemWholeInfo& w)
    {
        return std::make_shared<ZelkItem>(ZelkItem{.ExcelId = int32_t(w.ExcelId), .Erid = w.Erid, .Panel = w.Panel});
    }
    std::string ToString() const { return Name(); }

    std::string Name() const { return ZelkItemDb::Name(ExcelId); }
    std::shared_ptr<Engine::Sprite> Icon() const { return ZelkItemDb::Icon(ExcelId); }
};

}
