#pragma once

#include "Protocol/Nfx/NfxPack.h"

namespace Zelk::Protocol::Nfx {

/// Collects MPacks and fills PACKs with them, so that one write carries all that a pass of the connection has to say.
class NfxPackWriter {
public:
    explicit NfxPackWriter(const NfxScrambling& how = {}) : _how(how) {}

    // False, with nothing queued, when the data is longer than an MPack takes.
    bool Send(uint16_t type, uint16_t p0, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data, uint32_t authId = 0);
    bool SendCommand(uint16_t command, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data = {});
    bool Push(MPack mpack);    // as it is, without a number

    uint32_t NextLogicPackId() { return _nextId++; }
    void ResetIds() { _nextId = 0; }

    bool HasPending() const { return !_current.empty() || !_done.empty(); }
    std::string Flush();    // all finished PACKs in one piece
    std::vector<std::string> FlushPacks();

private:
    void Close();

    NfxScrambling _how;
    std::vector<MPack> _current;
    size_t _currentSize = NfxLimits::PackHeaderSize;
    std::vector<std::string> _done;
    uint32_t _nextId = 0;
};

}
