/*
 * Loads the regions of the world map and finds them by id. Parse reads a fixed start and the
 * units, then the blocks that the record's version adds, through one shared list reader. Load
 * collects the results, and the constructor indexes them for Find.
 */
#include "GameData/Scenes/SectionLibrary.h"

#include "Base/Format.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/Idx/IdxLibrary.h"

namespace Zelk::GameData::Scenes {

using Formats::IO::ByteReader;

namespace {

constexpr int64_t UnitSize = 28;
constexpr int64_t PointSize = 16;
constexpr int64_t SmallestLabel = 16;    // it is 20, but files are judged by this

// Seven fields of four bytes, the flag included, make up UnitSize. The braces keep the reads in
// file order.
SectionUnit ReadUnit(ByteReader& r) { return {r.U32(), r.U32(), r.Flag32(), r.F32(), r.F32(), r.F32(), r.F32()}; }

SectionPoint ReadPoint(ByteReader& r) { return {r.U32(), r.U32(), r.F32(), r.F32()}; }

SectionLabel ReadLabel(ByteReader& r)
{
    // The 0 stands for Type, which labels of version 0 do not store. They take 20 bytes, the
    // others 24.
    SectionLabel label{r.U32(), r.I32(), r.F32(), r.F32(), r.U32(), 0};
    if (label.Version != 0)
        label.Type = r.I32();
    return label;
}

template <typename T>
std::vector<T> ReadList(ByteReader& reader, uint32_t count, int64_t itemSize, T (*read)(ByteReader&))
{
    // Has to come before reserve, which would otherwise ask for memory by an unchecked count.
    reader.CheckCount(count, itemSize);
    std::vector<T> items;
    items.reserve(count);
    for (uint32_t i = 0; i < count; i++)
        items.push_back(read(reader));
    return items;
}

}

SectionLibrary SectionLibrary::Load(const std::filesystem::path& sectionIdxPath)
{
    const auto parse = [](std::string_view data, const auto& entry) { return Parse(data, entry.Id, entry.Name); };
    return SectionLibrary(Formats::Idx::IdxLibrary::Open(sectionIdxPath).ParseAll("Section.idx", parse));
}

SectionInfo SectionLibrary::Parse(std::string_view payload, uint32_t id, std::string_view entryName)
{
    ByteReader reader(payload);
    SectionInfo section{.Id = id, .EntryName = std::string(entryName), .Version = reader.U32()};
    // The count stands well ahead of the units themselves, with five fields in between, so it is
    // held until they are read.
    const uint32_t units = reader.U32();
    section.Width = reader.F32();
    section.Height = reader.F32();
    section.CenterIndex = reader.I32();
    section.CenterSceneLeft = reader.I32();
    section.CenterSceneBottom = reader.I32();
    section.Units = ReadList(reader, units, UnitSize, ReadUnit);

    // Each version keeps the blocks of those before it: version 3 has name, position, parent and
    // points, but no image or labels. Fields not stored keep their defaults.
    if (section.Version >= 1)
        section.NameTextId = reader.U32();
    if (section.Version >= 2) {
        section.Left = reader.F32();
        section.Bottom = reader.F32();
    }
    if (section.Version >= 3) {
        section.ParentSectionId = reader.U32();
        section.Points = ReadList(reader, reader.U32(), PointSize, ReadPoint);
    }
    if (section.Version >= 4)
        section.ImageId = reader.U32();
    if (section.Version >= 5)
        section.Labels = ReadList(reader, reader.U32(), SmallestLabel, ReadLabel);

    // No upper version is checked. A newer record passes if it adds nothing, and fails here if
    // bytes remain.
    if (reader.Remaining() != 0)
        throw Base::DataFormatError(Base::Format("SSectionItem tam tüketilmedi: {0} bayt kaldı.", reader.Remaining()));
    return section;
}

SectionLibrary::SectionLibrary(std::vector<SectionInfo> sections) : _sections(std::move(sections))
{
    // For a repeated id the first section stays in the index; the later ones remain reachable
    // through Sections.
    for (size_t i = 0; i < _sections.size(); i++)
        _byId.try_emplace(_sections[i].Id, i);
}

const SectionInfo* SectionLibrary::Find(uint32_t id) const
{
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : &_sections[found->second];
}

}
