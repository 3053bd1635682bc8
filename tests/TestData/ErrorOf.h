#pragma once

#include "Base/Errors.h"

#include <string>

namespace TestData {

/// What a call throws, as "DataFormatError: the message", or "nothing".
template <typename Call>
std::string ErrorOf(Call&& call)
{
    try {
        call();
        return "nothing";
    } catch (...) {
        return Zelk::Base::KindOf(std::current_exception()) + ": " + Zelk::Base::Message(std::current_exception());
    }
}

}
