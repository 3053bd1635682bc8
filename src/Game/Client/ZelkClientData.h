#pragma once

#include "Base/TextTable.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::GameData {
class GameDataRoot;
}
namespace Zelk::GameData::Scenes {
struct SceneInfo;
}
namespace Zelk::GameData::Tables {
class ExcelBinTable;
}

/// The legacy client's data as the game reads it: one folder for all, and each file read once. Names are found in any letter
/// case. For the main thread.
namespace Zelk::Game::ZelkClientData {

inline std::string Root;        // empty until the game client has found it
const std::string& Folder();    // Root; before that, where it will be looked for

std::optional<std::string> Find(std::string_view relative);       // the whole path of "erdata/Data/Equip_0.bin"; none: not there
std::optional<std::string> Read(std::string_view relative);       // none: not there; throws IoError when it can't be read
std::optional<std::string> TryRead(std::string_view relative);    // none in both cases
Base::ConfigText Config(std::string_view relative, const Base::ConfigOptions& options = {});    // no lines in both cases

/// The rule table `erdata/Data/NAME.bin`. Null, and one line in the log, when it is missing or damaged.
std::shared_ptr<const GameData::Tables::ExcelBinTable> Table(std::string_view name);
std::shared_ptr<const GameData::GameDataRoot> Data();    // scenes, maps, NPCs, quests; null when there is no such folder

const GameData::Scenes::SceneInfo* Scene(int32_t scene);    // null when the client's list of scenes lacks it, or is missing

/// What is made of the folder's files: on first use, and again when the folder is another.
///
///     static ZelkClientData::Cached<Prices> prices([] { return Prices(ZelkClientData::Table("SellItems")); });
///     prices->Of(id);
template <typename T>
class Cached {
public:
    explicit Cached(std::function<T()> load) : _load(std::move(load)) {}

    const T& operator*()
    {
        if (!_value || _folder != Folder()) {
            _value.emplace(_load());
            _folder = Folder();
        }
        return *_value;
    }
    const T* operator->() { return &**this; }
    void Forget() { _value.reset(); }

private:
    std::function<T()> _load;
    std::optional<T> _value;
    std::string _folder;
};

}
