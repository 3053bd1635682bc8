/*
 * Walks a received block as a chain of messages, each behind a header that holds its length, and
 * returns them in order. Feed passes ordinary messages straight on and gives the pieces of a split
 * one to Unit, which collects them by key in _transfers until an End piece finds all the bytes
 * present. Transfers outlive the call, so pieces may be spread over several blocks. Faulty pieces
 * are noted in Errors and dropped, while a bad length throws.
 */
#include "Protocol/Game/Core/SPackChainReader.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

namespace {
constexpr size_t HeadSize = 10;
constexpr size_t MostErrors = 200;
constexpr size_t MostTransfers = 256;    // a head costs up to 64 KB
}

std::vector<SPackMessage> SPackChainReader::Feed(std::string_view block)
{
    std::vector<SPackMessage> messages;
    size_t at = 0;
    while (block.size() - at >= SPackClientHeader::Size) {
        const SPackClientHeader header = SPackClientHeader::Read(block.substr(at));
        // A size below the header's would wrap the data length computed next, and a size of zero
        // would keep the loop in place.
        if (header.PackSize < SPackClientHeader::Size || header.PackSize > block.size() - at)
            throw ProtocolException(
                Base::Format("SPACK size {0} invalid at offset {1} (block {2})", header.PackSize, at, block.size()));
        const std::string_view data = block.substr(at + SPackClientHeader::Size, header.PackSize - SPackClientHeader::Size);
        if (!FmiCmd::IsSplitPackRange(header.Para0))
            messages.push_back({header.Para0, header.Para1, header.Para2, header.Para3, std::string(data)});
        else if (std::optional<SPackMessage> joined = Unit(header, data))
            messages.push_back(std::move(*joined));
        at += header.PackSize;
    }
    if (at < block.size())
        Note(Base::Format("{0} trailing byte(s) after SPACK chain", block.size() - at));
    return messages;
}

std::optional<SPackMessage> SPackChainReader::Unit(const SPackClientHeader& header, std::string_view data)
{
    // The writer puts the low half of the key into Para2 and the high half into Para3.
    const uint32_t key = uint32_t(header.Para3) << 16 | header.Para2;
    const SplitPiece kind = SplitPiece(header.Para1);
    if (kind == SplitPiece::Head) {
        Begin(key, data);
        return std::nullopt;
    }
    if (kind != SplitPiece::Fragment && kind != SplitPiece::End) {
        Note(Base::Format("split pack para1={0} unknown", header.Para1));
        return std::nullopt;
    }
    const auto found = _transfers.find(key);
    if (found == _transfers.end()) {
        Note("split fragment without head");
        return std::nullopt;
    }
    auto& [message, total, number] = found->second;
    // The piece is dropped but the transfer goes on, so an End that overflows still delivers a
    // message that was already complete.
    if (message.Data.size() + data.size() > total)
        Note(Base::Format("split fragment overflows ({0}+{1} > {2})", message.Data.size(), data.size(), total));
    else
        message.Data += data;
    if (kind == SplitPiece::Fragment)
        return std::nullopt;
    if (message.Data.size() < total) {
        Note(Base::Format("split end with {0}/{1} bytes", message.Data.size(), total));    // later pieces may still fill it
        return std::nullopt;
    }
    // `message` refers into the map entry, so it has to be moved out before the erase.
    SPackMessage joined = std::move(message);
    _transfers.erase(found);
    return joined;
}

void SPackChainReader::Begin(uint32_t key, std::string_view head)
{
    if (head.size() != HeadSize)
        Note(Base::Format("split head data {0} != 10", head.size()));
    if (head.size() < HeadSize)
        return;
    // A head for a known key replaces that transfer and needs no room; otherwise the one begun
    // first gives way.
    if (_transfers.size() >= MostTransfers && !_transfers.contains(key)) {
        Note(Base::Format("split transfer given up: {0} under way", _transfers.size()));
        _transfers.erase(std::ranges::min_element(_transfers, {}, [](const auto& each) { return each.second.Number; }));
    }
    const auto value = [&](size_t i) { return Base::Load<uint16_t>(head, 2 * i); };
    // The head's ten bytes are the command, its three arguments and the total size of the data.
    Transfer transfer{{value(0), value(1), value(2), value(3)}, value(4), _begun++};
    transfer.Message.Data.reserve(transfer.Total);
    _transfers.insert_or_assign(key, std::move(transfer));
}

void SPackChainReader::Note(std::string error)
{
    if (Errors.size() == MostErrors)
        Errors.erase(Errors.begin());
    Errors.push_back(std::move(error));
}

}
