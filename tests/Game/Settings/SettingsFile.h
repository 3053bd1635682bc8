#pragma once

#include "Engine/Core/Saving.h"
#include "Game/Settings/ZelkSettings.h"
#include "TestData/AssetFolder.h"

namespace TestData {

/// A settings file and shipped defaults of a test's own. A base for fixtures.
class SettingsFile : public AssetFolder {
public:
    SettingsFile()
    {
        Zelk::Engine::Saving::Moment = 60;    // however slow the disk, Save knows how it went
        Zelk::Settings::ZelkSettings::SetFilePath(Path);
    }
    ~SettingsFile()
    {
        Zelk::Settings::ZelkSettings::SetFilePath({});
        Zelk::Engine::Saving::Moment = _moment;
    }

    void Write(std::string_view text) const
    {
        Zelk::Base::Files::Write(Path, text);
        Zelk::Settings::ZelkSettings::Load();
    }
    std::string Read() const    // without the marks of Windows
    {
        std::string text = Zelk::Base::Files::Read(Zelk::Settings::ZelkSettings::FilePath());
        std::erase(text, '\r');
        return text;
    }

private:
    Zelk::Base::Files::TemporaryFolder _folder;
    const double _moment = Zelk::Engine::Saving::Moment;

public:
    const std::string Path = (_folder.At() / "data" / "GameOption.cfg").string();
};

}
