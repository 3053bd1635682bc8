#include "UI/Login/ZelkW5ClassSymbol.h"

#include "Base/Switch.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Features/Skills/ZelkSkillIconArt.h"

#include <optional>

namespace Zelk::UI::ZelkW5ClassSymbol {

namespace {

constexpr int32_t StandIns[] = {0, 16, 26, 2950, 5240};    // icons of skills, for classes whose emblem is missing

std::optional<bool> oldGender;

std::shared_ptr<Sprite> Emblem(int32_t index) { return Engine::Assets::Load<Sprite>(std::string(Dir) + Slugs[size_t(index)]); }

}

int32_t ClassIndex(int32_t profession)
{
    constexpr int32_t byNumber[] = {4, 0, 2, -1, 1, 3, -1, -1};
    if (profession < 0)
        return -1;
    const int32_t made = CreateClassOf(profession);
    return made >= 0 ? made : byNumber[profession & 7];
}

std::shared_ptr<Sprite> Of(int32_t profession)
{
    const int32_t index = ClassIndex(profession);
    if (index < 0)
        return nullptr;
    const auto emblem = Emblem(index);
    return emblem ? emblem : Skills::ZelkSkillIconArt::Normal(StandIns[index]);
}

std::string SourceOf(int32_t profession)
{
    if (!Of(profession))
        return {};
    const int32_t index = ClassIndex(profession);
    return Emblem(index) ? std::string("sembol:") + Slugs[size_t(index)] : "beceri:" + std::to_string(StandIns[index]);
}

const Base::Switch oldGenderSigns("-zelkW5CinsiyetIkonEski", "with the older signs of men and women");

bool OldGender()
{
    if (!oldGender)
        oldGender = oldGenderSigns.IsGiven();
    return *oldGender;
}

void SetOldGender(bool old) { oldGender = old; }

}
