#include "Base/Errors.h"

#include "Base/TypeName.h"

#include <cxxabi.h>

namespace Zelk::Base {

std::string Message(const std::exception_ptr& error)
{
    if (!error)
        return {};
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "unknown error";
    }
}

std::string KindOf(const std::exception_ptr& error)
{
    if (!error)
        return {};
    try {
        std::rethrow_exception(error);
    } catch (...) {
        return std::string(TypeName(*abi::__cxa_current_exception_type()));
    }
}

}
