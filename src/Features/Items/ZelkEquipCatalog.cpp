#include "Features/Items/ZelkEquipCatalog.h"

#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"

namespace Zelk::Items {

namespace {
const Engine::Assets::Data<ZelkEquipCatalog> catalogs;
}

const ZelkEquipCatalog::Entry* ZelkEquipCatalog::PartEntry(std::string_view name) const
{
    if (!name.empty())
        for (const Entry& part : parts)
            if (Icerik::ZelkIcerik::IsSet(part.templateRef) && Base::EqualsIgnoreCase(part.name, name))
                return &part;
    return nullptr;
}

}
