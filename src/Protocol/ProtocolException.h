#pragma once

#include "Base/Errors.h"

namespace Zelk::Protocol {

/// A message or a record breaks the rules of the protocol.
struct ProtocolException final : Base::ProtocolError {
    using ProtocolError::ProtocolError;
};

}
