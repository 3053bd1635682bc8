/*
 * Loads the guild's table on first use and keeps it for the whole run, so pointers to its rows
 * stay valid.
 */
#include "Features/Season/TalvorCorpsData.h"

#include "Base/Find.h"

namespace Zelk::Talvor::TalvorCorpsData {

const TalvorCorpsFile& File()
{
    static const TalvorCorpsFile file = TalvorData::Load<TalvorCorpsFile>("corps_goals");
    return file;
}

const TalvorCorpsTierDef* Tier(int32_t tier) { return Base::FindBy(File().tiers, &TalvorCorpsTierDef::tier, tier); }

const TalvorCorpsBoardDef* Task(uint16_t id) { return Base::FindBy(File().board, &TalvorCorpsBoardDef::id, id); }

}
