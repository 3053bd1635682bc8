#pragma once

#include "Base/Files.h"

#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include <time.h>
#include <unistd.h>

namespace TestData {

/// For as long as a test program runs: neither what the developer has set for playing nor what he has played matters to it, and
/// nothing of his changes.
class OwnHome {
public:
    OwnHome()
    {
        for (const std::string& name : Foreign())
            unsetenv(name.c_str());
        if (const char* home = std::getenv("HOME"))    // what drivers and fonts have prepared may stay in use
            setenv("XDG_CACHE_HOME", (std::string(home) + "/.cache").c_str(), 0);
        setenv("HOME", _folder.At().c_str(), 1);
        setenv("TZ", "<+03>-3", 1);                 // everybody's noon is the same
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 0);    // a graphics card draws other pixels than the pictures to compare with
        tzset();
    }

private:
    static std::vector<std::string> Foreign()
    {
        constexpr std::string_view ForTests[] = {"ZELK_LOG", "ZELK_SEED", "ZELK_GL", "ZELK_DATE"};
        std::vector<std::string> names = {"XDG_DATA_HOME", "XDG_CONFIG_HOME"};
        for (char** variable = environ; *variable; variable++) {
            const std::string_view text = *variable;
            const std::string_view name = text.substr(0, text.find('='));
            if (name.starts_with("ZELK_") && std::find(std::begin(ForTests), std::end(ForTests), name) == std::end(ForTests))
                names.emplace_back(name);
        }
        return names;
    }

    Zelk::Base::Files::TemporaryFolder _folder;
};

}
