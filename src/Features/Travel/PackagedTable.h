#pragma once

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"

namespace Zelk::Game {

/// The rows of a packaged text; none when it is missing.
inline Base::TextTable PackagedTable(std::string_view path)
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(path);
    return Base::TextTable(file ? file->Text : std::string());
}

}
