/*
 * Finds the texture set that replaces a ground picture and loads its textures. `Instance` gives
 * the table, `Kapsamda` says whether a scene takes part, and `Bul` picks a set, which a choice on
 * the command line can override through `Secim`. A `Set` holds its pictures directly or by
 * reference; `Hazir` tells whether the references are loaded and `Yukle` loads them.
 */
#include "Presentation/Grafik/ZelkZeminTablosu.h"

#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Engine/Core/Application.h"

namespace Zelk::Grafik {

using namespace Engine;
using Icerik::ZelkIcerikRef;
using Set = ZelkZeminTablosu::Set;
namespace ZelkIcerik = Icerik::ZelkIcerik;

namespace {

const Assets::Data<ZelkZeminTablosu> groundTableKind;

}

std::shared_ptr<Texture> Set::Renk() const { return renk ? renk : ZelkIcerik::Get<Texture>(renkRef); }
std::shared_ptr<Texture> Set::Normal() const { return normal ? normal : ZelkIcerik::Get<Texture>(normalRef); }
std::shared_ptr<Texture> Set::Maske() const { return maske ? maske : ZelkIcerik::Get<Texture>(maskeRef); }

bool Set::Hazir() const
{
    return (renk || ZelkIcerik::Ready<Texture>(renkRef)) && (normal || ZelkIcerik::Ready<Texture>(normalRef))
           && (maske || ZelkIcerik::Ready<Texture>(maskeRef));
}

void Set::Yukle(std::function<void()> done) const
{
    // A picture held directly leaves an empty reference in its place. It is still counted, so
    // `done` waits for three callbacks in each case.
    const ZelkIcerikRef wanted[] = {renk ? ZelkIcerikRef() : renkRef, normal ? ZelkIcerikRef() : normalRef,
                                    maske ? ZelkIcerikRef() : maskeRef};
    const auto left = std::make_shared<size_t>(std::size(wanted));
    for (const ZelkIcerikRef& reference : wanted)
        ZelkIcerik::Load<Texture>(reference, [left, done](const std::shared_ptr<Texture>&) {
            if (--*left == 0 && done)
                done();
        });
}

const ZelkZeminTablosu* ZelkZeminTablosu::Instance()
{
    // Loaded on the first call; the result is kept even if it is null.
    static const auto& table = *new auto(Assets::Load<ZelkZeminTablosu>(ResourcePath));
    return table.get();
}

bool ZelkZeminTablosu::Kapsamda(std::string_view sahne) const
{
    return kapsam.empty() || (!sahne.empty() && ZelkIcerik::FindCase(kapsam, sahne));
}

const Base::Switch groundVariants("-zelkZeminVaryant", "another picture for a ground: NAME=VARIANT, with semicolons between",
                                  "CHOICES");

// Later choices win: `grass=dry;grass=wet` gives `wet`. An item without a name before the sign is
// ignored.
std::optional<std::string> ZelkZeminTablosu::Secim(std::string_view doku)
{
    std::optional<std::string> chosen;
    const auto& arguments = Application::Arguments();
    for (size_t i = 1; i < arguments.size(); i++)
        if (arguments[i - 1] == groundVariants.Name)
            for (const std::string_view item : Base::Split(arguments[i], ';'))
                if (const size_t sign = item.find('=');
                    sign > 0 && sign != item.npos && Base::EqualsIgnoreCase(Base::Trim(item.substr(0, sign)), doku))
                    chosen = Base::Trim(item.substr(sign + 1));
    return chosen;
}

const Set* ZelkZeminTablosu::Bul(std::string_view doku, std::string_view sahne) const
{
    if (doku.empty())
        return nullptr;
    const std::optional<std::string> chosen = Secim(doku);
    const Set* general = nullptr;
    for (const Set& set : setler) {
        if (!Base::EqualsIgnoreCase(set.doku, doku))
            continue;
        // A chosen variant has to match by name, and scene and default no longer count; without a
        // match the result is null. Otherwise a default set that lists the scene wins at once,
        // even over a general one met earlier.
        if (chosen ? Base::EqualsIgnoreCase(set.varyant, *chosen)
                   : set.varsayilan && !sahne.empty() && ZelkIcerik::FindCase(set.haritalar, sahne))
            return &set;
        // Remembers the first default set bound to no scene, for use if the loop finds nothing
        // closer.
        if (!chosen && !general && set.varsayilan && set.haritalar.empty())
            general = &set;
    }
    return general;
}

}
