/*
 * Encodes the whole message first, so a payload that is too long throws before the sink gets a
 * byte.
 */
#pragma once

#include "Protocol/EsLs/NetMsg.h"
#include "Protocol/ReceiveBuffer.h"

namespace Zelk::Protocol::EsLs::NetMsgWriter {

inline void Write(const ByteSink& stream, const NetMsg& message) { stream(message.ToArray()); }    // one write

}
