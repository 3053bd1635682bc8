/*
 * Sorts the Turkish wording of a quest step into kinds of deeds by matching word patterns on its
 * lower-case text.
 */
#include "SelfTests/Quests/QuestDeeds.h"

#include "Base/Regex.h"
#include "Base/Text.h"

namespace Zelk::SelfTests {

QuestDeeds QuestDeeds::Of(std::string_view step)
{
    using Base::Regex;
    static const Regex names(R"(\[[^\]]*\])"), carry("bırak|taşı|götür"), use(R"(\bkullan\b)"),
        fight(R"(dövüş|öldür|yen ve|(?<!\w)yen(?!\w)|(?<!\w)döv(?!\w)|saldır|avla|temizle|kazan|alt et|ile savaş(?!m))"),
        gather(R"(topla|kopar|getir|bul ve|kaldır|(?<!\w)al\b)"), summoned("çağırdığı|bulamazsan|bulamıyorsan"),
        regions("bölgeden birinde");
    // Bracketed names go first, as a name may contain a verb; only carrying is looked for in the
    // whole text.
    const std::string whole = Base::ToLower(step), text = names.Replace(whole, "");
    const bool fights = fight.Matches(text);
    // Fighting wins: "öldür ve topla" sets Fights and leaves Gathers false.
    return {.Carries = carry.Matches(whole),
            .Fights = fights,
            .Gathers = !fights && gather.Matches(text),
            .Uses = use.Matches(text),
            .IsSummoned = summoned.Matches(text),
            .IsInOneRegion = regions.Matches(text)};
}

}
