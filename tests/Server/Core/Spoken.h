#pragma once

#include "Base/Program.h"

/// The server's own words, in the language of the tables that the game plays with.
namespace Server {

inline const char* Spoken(const char* turkish, const char* english)
{
    static const bool isEnglish = Zelk::Base::Program::Environment("ZELK_EDITION").has_value();
    return isEnglish ? english : turkish;
}

}
