/*
 * Turns exception pointers into text for log lines. Each helper rethrows the error to learn its
 * type and gives an empty result for null, and Describe follows the chain of inner errors until it
 * ends.
 */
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
        // Asks the C++ runtime for the type, so that thrown values outside std::exception get a
        // name too.
        return std::string(TypeName(*abi::__cxa_current_exception_type()));
    }
}

std::exception_ptr InnerOf(const std::exception_ptr& error)
{
    if (!error)
        return nullptr;
    try {
        std::rethrow_exception(error);
    } catch (const Error& ours) {
        return ours.Inner;
    } catch (...) {
        return nullptr;
    }
}

std::string Describe(std::exception_ptr error)
{
    std::string line;
    for (; error; error = InnerOf(error)) {
        line += line.empty() ? "" : " <- ";
        line += KindOf(error) + ": " + Message(error);
    }
    return line;
}

}
