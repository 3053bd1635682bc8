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

/// Only the message, where the kind of the error goes without saying.
template <typename Call>
std::string MessageOf(Call&& call)
{
    const std::string error = ErrorOf(call);
    return error.substr(error.find(": ") == error.npos ? 0 : error.find(": ") + 2);
}

}
