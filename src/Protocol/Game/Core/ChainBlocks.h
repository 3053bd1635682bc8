/*
 * Gathers whole messages into blocks: Add closes the current block when the next message would not
 * fit, and Flush closes the last one and hands them over, leaving the object empty for reuse.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Zelk::Protocol::Game {

/// Messages back to back in blocks, each as much as one MPack carries.
class ChainBlocks {
public:
    static constexpr size_t BlockSize = 488;

    void Add(const std::string& message)
    {
        // With 480 bytes gathered, 8 more still fit and 9 start a new block.
        if (_current.size() + message.size() > BlockSize)
            Close();
        _current += message;
    }
    bool HasData() const { return !_current.empty() || !_blocks.empty(); }
    std::vector<std::string> Flush()
    {
        Close();
        return std::exchange(_blocks, {});
    }

private:
    void Close()
    {
        if (!_current.empty())
            _blocks.push_back(std::exchange(_current, {}));
    }

    std::vector<std::string> _blocks;
    std::string _current;
};

}
