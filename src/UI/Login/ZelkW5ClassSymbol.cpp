#include "UI/Login/ZelkW5ClassSymbol.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Sprite.h"

#include <optional>

namespace Zelk::UI::ZelkW5ClassSymbol {

namespace {

std::optional<bool> oldGender;

}

int32_t ClassIndex(int32_t profession)
{
    constexpr int32_t byNumber[] = {4, 0, 2, -1, 1, 3, -1, -1};
    if (profession < 0)
        return -1;
    const int32_t made = CreateClassOf(profession);
    return made >= 0 ? made : byNumber[profession & 7];
}

/// The icon of a skill that stands in for a missing emblem is not built yet.
std::shared_ptr<Sprite> Of(int32_t profession)
{
    const int32_t index = ClassIndex(profession);
    return index < 0 ? nullptr : Engine::Assets::Load<Sprite>(std::string(Dir) + Slugs[size_t(index)]);
}

std::string SourceOf(int32_t profession)
{
    return Of(profession) ? std::string("sembol:") + Slugs[size_t(ClassIndex(profession))] : std::string();
}

bool OldGender()
{
    if (!oldGender)
        oldGender = Engine::Application::HasArgument("-zelkW5CinsiyetIkonEski");
    return *oldGender;
}

void SetOldGender(bool old) { oldGender = old; }

}
