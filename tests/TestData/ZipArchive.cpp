/*
 * Packs named contents into a zip archive in memory. The packed files and the directory grow side
 * by side, and the directory goes behind the data at the end.
 */
#include "TestData/ZipArchive.h"

#include "Base/Compression.h"
#include "Base/Hash.h"
#include "TestData/ByteWriter.h"

namespace TestData {

namespace {

constexpr uint32_t LocalHeader = 0x04034B50, DirectoryEntry = 0x02014B50, DirectoryEnd = 0x06054B50;
constexpr uint16_t Version = 20, Utf8Names = 1 << 11, Deflated = 8;
constexpr uint32_t FirstOf1980 = 0x00210000;

}

std::string ZipArchive(const std::vector<std::pair<std::string, std::string>>& files)
{
    ByteWriter archive, directory;
    for (const auto& [name, content] : files) {
        const std::string packed = Zelk::Base::Deflate(content);
        ByteWriter facts;    // stand in the local header and in the directory
        facts.U16(Version).U16(Utf8Names).U16(Deflated).U32(FirstOf1980);
        facts.U32(Zelk::Base::Crc32(content)).U32(uint32_t(packed.size())).U32(uint32_t(content.size()));
        facts.U16(uint16_t(name.size())).U16(0);

        // Taken before the local header is appended, because the directory entry has to point at
        // that header's first byte.
        const auto offset = uint32_t(archive.Bytes.size());
        // The ten bytes of padding cover the comment's length, the disk number and the two
        // attribute fields.
        directory.U32(DirectoryEntry).U16(Version).Raw(facts.Bytes).Padded("", 10).U32(offset).Raw(name);
        archive.U32(LocalHeader).Raw(facts.Bytes).Raw(name).Raw(packed);
    }
    const auto start = uint32_t(archive.Bytes.size());
    const auto count = uint16_t(files.size());
    // The count stands twice: for this disk and for the whole archive.
    archive.Raw(directory.Bytes).U32(DirectoryEnd).U32(0).U16(count).U16(count);
    archive.U32(uint32_t(directory.Bytes.size())).U32(start).U16(0);
    return archive.Bytes;
}

}
