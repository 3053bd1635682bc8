/*
 * Answers which tier has a name, which surroundings a map gets, and what an installation changes
 * in a tier's quality level. Both settings assets are loaded on first use and kept. For a map, the
 * installation's rows are asked before the shared ones and the defaults come last, so a fitting
 * row beats either default.
 */
#include "Presentation/Grafik/ZelkGrafikAyar.h"

#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"

namespace Zelk::Grafik {

namespace {

const Engine::Assets::Data<ZelkGrafikAyar> mainKind;
const Engine::Assets::Data<ZelkGrafikYerel> localKind;
const Engine::Assets::Data<ZelkCevreProfili> profileKind;

template <typename T>
const T* Once()
{
    // The handle sits on the heap and is never freed, so the pointer stays good during shutdown
    // too. A null result is kept as well and not asked for again.
    static const auto& asset = *new auto(Engine::Assets::Load<T>(T::ResourcePath));
    return asset.get();
}

}

const ZelkGrafikAyar* ZelkGrafikAyar::Instance() { return Once<ZelkGrafikAyar>(); }
const ZelkGrafikYerel* ZelkGrafikYerel::Instance() { return Once<ZelkGrafikYerel>(); }

const ZelkGrafikAyar::Kademe* ZelkGrafikAyar::Find(std::string_view name) const
{
    for (const Kademe& tier : kademeler)
        if (Base::EqualsIgnoreCase(tier.ad, name))
            return &tier;
    return nullptr;
}

std::shared_ptr<const ZelkCevreProfili> ZelkGrafikAyar::Match(std::span<const HaritaCevre> rows, std::string_view map)
{
    // The first fitting row wins, so a longer prefix has to stand before a shorter one: with Orman
    // before Orman2, the map Orman2_Gece gets the row of Orman.
    for (const auto& [prefix, profile] : rows)
        if (profile && !prefix.empty() && Base::StartsWithIgnoreCase(map, prefix))
            return profile;
    return nullptr;
}

const Base::Switch usualSurroundings("-zelkCevreVarsayilan", "every map has the usual surroundings");

std::shared_ptr<const ZelkCevreProfili> ZelkGrafikAyar::ProfileFor(std::string_view map) const
{
    if (usualSurroundings.IsGiven())
        return varsayilanCevre;
    const ZelkGrafikYerel* const local = ZelkGrafikYerel::Instance();
    if (const auto profile = local ? Match(local->haritaCevre, map) : nullptr)
        return profile;
    if (const auto profile = Match(haritaCevre, map))
        return profile;
    return local && local->varsayilanCevre ? local->varsayilanCevre : varsayilanCevre;
}

void ZelkGrafikYerel::Boru::LayOver(Engine::Quality::Settings& level) const
{
    // An empty optional keeps the level's value, while a false that was given switches the feature
    // off.
    level.ShadowDistance = shadowDistance.value_or(level.ShadowDistance);
    level.Hdr = hdr.value_or(level.Hdr);
    level.DepthTexture = depthTexture.value_or(level.DepthTexture);
    level.OpaqueTexture = opaqueTexture.value_or(level.OpaqueTexture);
}

std::optional<ZelkGrafikYerel::Boru> ZelkGrafikYerel::KademeBoru(int32_t tier) const
{
    // A negative tier, one past the end and an empty entry all give nothing.
    return tier >= 0 && size_t(tier) < kademeBoru.size() ? kademeBoru[size_t(tier)] : std::nullopt;
}

}
