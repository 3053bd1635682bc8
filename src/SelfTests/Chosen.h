#pragma once

#include "Base/Text.h"
#include "Engine/Core/Application.h"

#include <algorithm>

namespace Zelk::SelfTests {

/// Whether the argument's list names that part, or nothing: then all are played.
inline bool IsChosen(std::string_view argument, std::string_view part)
{
    const std::string wanted = Engine::Application::Argument(argument, "");
    return wanted.empty() || std::ranges::count(Base::Split(wanted, ','), part) > 0;
}

}
