/*
 * Gets the catalog through ZelkLoopTimer and finds entries in it by name; an entry's model is
 * fetched through ZelkIcerik when it is asked for.
 */
#include "Features/Items/ZelkEquipCatalog.h"

#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Engine/Assets/Template.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Items {

namespace Content = Icerik::ZelkIcerik;

namespace {
const Engine::Assets::Data<ZelkEquipCatalog> catalogs;
}

bool ZelkEquipCatalog::Entry::ModelReady() const { return Content::Ready<Engine::Template>(templateRef); }
ZelkEquipCatalog::Model ZelkEquipCatalog::Entry::Template() const { return Content::Get<Engine::Template>(templateRef); }
void ZelkEquipCatalog::Entry::LoadModel(std::function<void(Model)> done) const
{
    Content::Load<Engine::Template>(templateRef, std::move(done));
}

std::shared_ptr<ZelkEquipCatalog> ZelkEquipCatalog::Instance()
{
    return Game::ZelkLoopTimer::Load<ZelkEquipCatalog>(ResourcePath);
}

const ZelkEquipCatalog::Entry* ZelkEquipCatalog::Find(const std::vector<Entry>& entries, std::string_view name)
{
    // The search runs from the end, so of equal names the last one counts. Entries without a model
    // are passed over and can't hide an earlier one that has it.
    const auto last = std::find_if(entries.rbegin(), entries.rend(), [name](const Entry& entry) {
        return entry.HasModel() && Base::EqualsIgnoreCase(entry.name, name);
    });
    return name.empty() || last == entries.rend() ? nullptr : &*last;
}

}
