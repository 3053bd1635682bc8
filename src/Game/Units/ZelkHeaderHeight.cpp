/*
 * Finds the height of a head in a table read from a text file, and falls back to Default where
 * there is no usable entry. The functions for avatars and NPCs work out which model is meant, look
 * it up through Of and multiply by the scales that apply. CreatePlate hangs a label at the height
 * of a model.
 */
#include "Game/Units/ZelkHeaderHeight.h"

#include "Base/Log.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Node.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkPlayerScale.h"

namespace Zelk::Game {

using Engine::Ref;

namespace {

using Heights = std::unordered_map<uint32_t, float>;
std::optional<Heights> table;

Heights Load()
{
    Heights heights;
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/aktor_ad_yuksekligi");
    if (!file) {
        Base::Log::Warning("[ZELK] Resources/Zelk/aktor_ad_yuksekligi yok: ad yüksekliği 2.0");
        return heights;
    }
    for (const Base::TextRow& row : Base::TextTable(file->Text))
        if (row.UInt(0) && row.Float(1))
            heights[*row.UInt(0)] = *row.Float(1);
    return heights;
}

}

const Heights& ZelkHeaderHeight::Table()
{
    // A missing file gives an empty table, which is kept as well, so the warning comes once until
    // ResetCache.
    if (!table)
        table = Load();
    return *table;
}

void ZelkHeaderHeight::ResetCache() { table.reset(); }

float ZelkHeaderHeight::Of(int32_t actorId)
{
    constexpr float lowest = 0.001f;
    // A negative id is sorted out before the cast, which would turn -1 into 4294967295.
    const auto found = actorId < 0 ? Table().end() : Table().find(uint32_t(actorId));
    return found != Table().end() && found->second > lowest ? found->second : Default;
}

int32_t ZelkHeaderHeight::ActorOf(const Ref<ZelkAvatar>& avatar)
{
    if (!avatar)
        return -1;
    if (const auto ride = avatar->MyNode().Find<ZelkRideVisual>(); ride && ride->Mounted() && ride->riderActor >= 0)
        return ride->riderActor;
    const ZelkClassCatalog::Entry* entry = ZelkClassCatalog::Get(avatar->profession);
    return entry ? entry->artModelId : -1;
}

float ZelkHeaderHeight::Plate(const Ref<ZelkAvatar>& avatar)
{
    // With a table height of 2, an erScale of 1.1 and a player scale of 1.2, Damage gives 2.2 and
    // Plate 2.64.
    return avatar ? Damage(avatar) * ZelkPlayerScale::Of(avatar->profession) : Default;
}

float ZelkHeaderHeight::Damage(const Ref<ZelkAvatar>& avatar) { return avatar ? Of(ActorOf(avatar)) * avatar->erScale : Default; }

float ZelkHeaderHeight::Npc(const Ref<ZelkNpc>& npc)
{
    return npc ? Of(int32_t(npc->artModelId)) * std::abs(npc->MyNode().Scale().Y) : Default;
}

Ref<ZelkLabel> ZelkHeaderHeight::CreatePlate(const Ref<Engine::Node>& root, int32_t actorId, const Engine::Ui::Markup& richText)
{
    // No scale is applied here: the height is local to root, whose own scale acts on it.
    return ZelkLabel::Create(root, Of(actorId), richText);
}

}
