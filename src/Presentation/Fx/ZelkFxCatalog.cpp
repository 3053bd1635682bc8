#include "Presentation/Fx/ZelkFxCatalog.h"

#include "Engine/Assets/DataAsset.h"

namespace Zelk::Fx {

namespace {
const Engine::Assets::Data<ZelkFxCatalog> catalogs;
}

const ZelkFxCatalog::Entry* ZelkFxCatalog::Get(int32_t id) const
{
    if (_byId.empty())
        for (const Entry& entry : entries)
            _byId[entry.id] = &entry;
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : found->second;
}

void ZelkFxCatalog::Siniflandir(const Figures& sinifFigurleri, const std::set<int32_t>& genel,
                                std::map<int32_t, Figures>& sinifYalniz, std::set<int32_t>& npcYalniz) const
{
    std::set<int32_t> ofMaps;
    for (const MapFx& each : mapEffects)
        ofMaps.insert(each.effectId);
    std::map<int32_t, Figures> users;
    for (const AttackFx& attack : attacks)
        if (!attack.figure.empty() && !genel.contains(attack.effectId) && !ofMaps.contains(attack.effectId)
            && Get(attack.effectId))
            users[attack.effectId].insert(attack.figure);

    sinifYalniz.clear();
    npcYalniz.clear();
    for (const auto& [id, figures] : users) {
        const auto ofClasses =
            std::count_if(figures.begin(), figures.end(), [&](const std::string& each) { return sinifFigurleri.contains(each); });
        if (size_t(ofClasses) == figures.size())
            sinifYalniz.emplace(id, figures);
        else if (ofClasses == 0)
            npcYalniz.insert(id);
    }
}

}
