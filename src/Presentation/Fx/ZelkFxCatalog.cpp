/*
 * Answers lookups in the effect catalog: templates by entry, entries by id, attack rows by figure
 * and attack id. ZelkFx and ZelkCombatFx read it while playing; Siniflandir instead sorts the
 * attack effects by who uses them.
 */
#include "Presentation/Fx/ZelkFxCatalog.h"

#include "Engine/Assets/DataAsset.h"
#include "Engine/Assets/Template.h"

namespace Zelk::Fx {

namespace {
const Engine::Assets::Data<ZelkFxCatalog> catalogs;
}

std::shared_ptr<Engine::Template> ZelkFxCatalog::Entry::Template() const
{
    // A template set directly wins over the reference. Otherwise the fetch is repeated at each
    // call until it gives one, so null can mean that it is still loading.
    if (eskiTemplate || !HasTemplate())
        return eskiTemplate;
    if (!fetched)
        fetched = Icerik::ZelkIcerik::Get<Engine::Template>(templateRef);
    return fetched;
}

const ZelkFxCatalog::Entry* ZelkFxCatalog::Get(int32_t id) const
{
    // Rebuilt only when the number of entries changes, so ids must not be altered in place. With
    // duplicate ids the last entry wins. The returned pointer lasts only until entries changes.
    if (_indexed != entries.size()) {
        _byId.clear();
        for (_indexed = 0; _indexed < entries.size(); _indexed++)
            _byId[entries[_indexed].id] = _indexed;
    }
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : &entries[found->second];
}

std::vector<ZelkFxCatalog::AttackFx> ZelkFxCatalog::AttackEffects(std::string_view figure, int32_t attackId) const
{
    std::vector<AttackFx> found;
    for (const AttackFx& attack : attacks)
        if (attack.attackId == attackId && attack.figure == figure)
            found.push_back(attack);
    return found;
}

int32_t ZelkFxCatalog::AttackIdForUnit(uint32_t unit) const
{
    for (const UnitAttack& row : units)
        if (uint32_t(row.unit) == unit)
            return row.attackId;
    return -1;
}

void ZelkFxCatalog::Siniflandir(const Figures& sinifFigurleri, const std::set<int32_t>& genel,
                                std::map<int32_t, Figures>& sinifYalniz, std::set<int32_t>& npcYalniz) const
{
    std::set<int32_t> ofMaps;
    for (const MapFx& each : mapEffects)
        ofMaps.insert(each.effectId);
    std::map<int32_t, Figures> users;
    // Effects that are in genel, used by a map or without an entry are left out. Figures form a
    // set, so one with several attacks counts once.
    for (const AttackFx& attack : attacks)
        if (!attack.figure.empty() && !genel.contains(attack.effectId) && !ofMaps.contains(attack.effectId)
            && Get(attack.effectId))
            users[attack.effectId].insert(attack.figure);

    sinifYalniz.clear();
    npcYalniz.clear();
    for (const auto& [id, figures] : users) {
        // If both users of an effect are in sinifFigurleri, it goes to sinifYalniz with both; if
        // neither is, to npcYalniz; if just one is, to neither.
        const auto ofClasses =
            std::count_if(figures.begin(), figures.end(), [&](const std::string& each) { return sinifFigurleri.contains(each); });
        if (size_t(ofClasses) == figures.size())
            sinifYalniz.emplace(id, figures);
        else if (ofClasses == 0)
            npcYalniz.insert(id);
    }
}

}
