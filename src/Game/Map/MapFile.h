#pragma once

#include "Base/Errors.h"
#include "Base/Log.h"
#include "Engine/Assets/Assets.h"

#include <memory>
#include <string>

namespace Zelk::Game {

/// What a map's file in a packaged folder holds; null when the map has none. A damaged file costs a warning, which calls
/// it `what`.
template <typename T>
std::shared_ptr<T> LoadMapFile(const std::string& folder, const std::string& map, std::string_view what)
{
    const auto file = map.empty() ? nullptr : Engine::Assets::Load<Engine::Assets::ByteFile>(folder + "/" + map);
    if (!file)
        return nullptr;
    std::shared_ptr<T> parsed;
    try {
        parsed = std::make_shared<T>(T::Parse(map, file->Bytes));
    } catch (...) {
        Base::Log::Warning("[ZELK] {0} okunamadı ({1}): {2}", what, map, Base::Message(std::current_exception()));
    }
    Engine::Assets::Release(file);
    return parsed;
}

}
