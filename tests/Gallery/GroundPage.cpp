#include "Gallery/Page.h"
#include "Stage/TieredMap.h"

namespace {

/// Where the village's square ends in a road between meadows.
auto Roadside(int32_t tier)
{
    return [tier] { TieredMap("Pinarbasi", tier).Look({229.5f, 2.6f, 114}, {218, 0.3f, 119}); };
}

const Gallery::Page pages[] = {
    {"ground-0", Roadside(0), 1},
    {"ground-1", Roadside(1), 1},
    {"ground-2", Roadside(2), 1},
    {"ground-3", Roadside(3), 1},
    {"ground-meadow", [] { TieredMap("Pinarbasi", 3).Look({250, 6, 76}, {244, 1, 98}); }, 1},
    {"ground-carpet", [] { TieredMap("01_ZhuCheng_003", 3).Look({519, 7, 678}, {529, 0, 690}); }, 1},
    {"ground-snow", [] { TieredMap("79_JianShan_001", 3).Look({124, 4, 98}, {128, 1, 114}); }, 1},
};

}
