#pragma once

#include "Base/Files.h"
#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "TestData/CleanWorld.h"

#include <string>
#include <vector>

namespace TestData {

/// Packaged files of a test's own in place of the project's, and what the log says about them. A base for fixtures.
class AssetFolder : CleanWorld {
public:
    AssetFolder()
    {
        Zelk::Engine::Assets::SetRoots({_folder.At().string()});
        _before = Zelk::Base::Log::SetHandler([this](const Zelk::Base::Log::Line& line) { Log.push_back(line.Text); });
    }
    ~AssetFolder()
    {
        Zelk::Base::Log::SetHandler(_before);
        Zelk::Engine::Assets::SetRoots({});
    }

    void Put(const std::string& name, std::string_view bytes) const { Zelk::Base::Files::Write(_folder.At() / name, bytes); }
    void Remove(const std::string& name) const { Zelk::Base::Files::Delete(_folder.At() / name); }

    std::vector<std::string> Log;

private:
    Zelk::Base::Files::TemporaryFolder _folder;
    Zelk::Base::Log::Handler _before;
};

}
