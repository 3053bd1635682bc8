#include "Features/Season/TalvorCorpsData.h"

namespace Zelk::Talvor::TalvorCorpsData {

const TalvorCorpsFile& File()
{
    static const TalvorCorpsFile file = TalvorData::Load<TalvorCorpsFile>("corps_goals");
    return file;
}

const TalvorCorpsTierDef* Tier(int32_t tier)
{
    const auto row = std::ranges::find(File().tiers, tier, &TalvorCorpsTierDef::tier);
    return row == File().tiers.end() ? nullptr : &*row;
}

const TalvorCorpsBoardDef* Task(uint16_t id)
{
    const auto row = std::ranges::find(File().board, id, &TalvorCorpsBoardDef::id);
    return row == File().board.end() ? nullptr : &*row;
}

}
