#pragma once

#include "Base/Errors.h"

namespace Zelk::Formats::IO {

/// Reads, and says where a damaged file is damaged: a DataFormatError leaves as a new one that begins with `where()` and
/// ": ". Other errors pass unchanged.
template <typename Where, typename Read>
auto Within(const Where& where, const Read& read)
{
    try {
        return read();
    } catch (const Base::DataFormatError& error) {
        throw Base::DataFormatError(where() + ": " + error.what(), std::current_exception());
    }
}

}
