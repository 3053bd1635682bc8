#pragma once

#include "Base/Format.h"
#include "Base/Text.h"

#include <functional>

namespace Zelk::Base {

/// What there is to say of each of some things, in one line: `Listed(Members, &Member::Name)`, `Listed(ids)`.
template <typename Things, typename Describe = std::identity>
std::string Listed(const Things& things, Describe describe = {}, std::string_view separator = ", ")
{
    std::vector<std::string> pieces;
    for (const auto& thing : things)
        pieces.push_back(Format("{0}", std::invoke(describe, thing)));
    return Join(pieces, separator);
}

}
