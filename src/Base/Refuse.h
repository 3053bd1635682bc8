#pragma once

#include <string>

namespace Zelk::Base {

/// For requests that answer whether they were taken, and if not, why: `return Refuse(why, "oyunda değil");`
inline bool Refuse(std::string& why, std::string reason)
{
    why = std::move(reason);
    return false;
}

}
