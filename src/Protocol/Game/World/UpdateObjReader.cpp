#include "Protocol/Game/World/UpdateObjReader.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/ProtocolException.h"

#include <array>

namespace Zelk::Protocol::Game {

namespace {

constexpr int32_t UsualSize = 4, Variable = -1;

constexpr auto Sizes = [] {
    std::array<int8_t, 177> sizes;
    sizes.fill(UsualSize);
    const auto set = [&](int8_t size, std::initializer_list<int> ids) {
        for (const int id : ids)
            sizes[size_t(id)] = size;
    };
    set(0, {6});
    set(1, {26, 29, 30, 31, 32, 33, 45, 88, 90, 99, 100, 101, 102, 105, 107, 108, 114, 121, 123, 124, 127, 132, 133, 136, 141});
    set(1, {172, 173, 175, 176});
    set(2, {86, 131});
    set(5, {170});
    set(8, {4, 5, 22, 23, 24, 25, 109, 144});
    set(12, {1});
    set(40, {130});
    set(44, {120});
    set(64, {113, 122, 174});
    set(Variable, {89});
    return sizes;
}();

/// Reads the properties of a block. They may run past its end, but not past the end of the message.
void ReadProps(UpdateObjBlock& block, uint16_t count, std::string_view rest, size_t index)
{
    constexpr size_t IdSize = sizeof(uint16_t);
    size_t used = 0;
    if (block.TotalSize > PropBlock::HeaderSize)
        while (block.Props.size() < count && PropBlock::HeaderSize + used < block.TotalSize) {
            if (rest.size() - used < IdSize)
                throw ProtocolException(Base::Format("12109 blok {0} özellik {1}: kimlik kesik", index, block.Props.size()));
            ArchiveReader reader(rest.substr(used));
            const uint16_t id = reader.U16();
            int32_t size = UpdateObjReader::PropSize(id);
            if (size == Variable)
                size = reader.Remaining() > 0 ? uint8_t(rest[used + IdSize]) : 0;
            if (size > reader.Remaining())
                throw ProtocolException(Base::Format("12109 blok {0} özellik {1}: değer kesik", index, id));
            block.Props.push_back({id, reader.Bytes(size)});
            used += IdSize + size_t(size);
        }
    block.SizeConsistent = block.TotalSize == PropBlock::HeaderSize + used && block.Props.size() == count;
}

}

int32_t UpdateObjReader::PropSize(uint16_t id)
{
    if (id == 0xFFFF)
        return 0;
    return id < Sizes.size() ? Sizes[id] : UsualSize;
}

std::vector<UpdateObjBlock> UpdateObjReader::Parse(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_UPDATE_OBJ)
        throw ProtocolException(Base::Format("12109 değil: {0}", m.Cmd));
    return Parse(m.Para1, m.Data);
}

std::vector<UpdateObjBlock> UpdateObjReader::Parse(int32_t numObjects, std::string_view data)
{
    std::vector<UpdateObjBlock> blocks;
    while (int32_t(blocks.size()) < numObjects && !data.empty()) {
        const size_t index = blocks.size();
        if (data.size() < PropBlock::HeaderSize)
            throw ProtocolException(Base::Format("12109 blok {0}: başlık kesik", index));
        ArchiveReader reader(data);
        UpdateObjBlock& block = blocks.emplace_back();
        block.TotalSize = reader.U16();
        const uint16_t count = reader.U16();
        block.ActorId = reader.U32();
        block.Crid = reader.U32();
        block.SceneRaw = reader.U32();
        if (block.TotalSize < PropBlock::HeaderSize || block.TotalSize > data.size())
            throw ProtocolException(Base::Format("12109 blok {0}: boy {1} veri dışına taşıyor", index, block.TotalSize));
        ReadProps(block, count, data.substr(PropBlock::HeaderSize), index);
        data.remove_prefix(block.TotalSize);
    }
    return blocks;
}

}
