/*
 * Turns rows of the data tables into three indexed binary libraries, one entry a row. WriteLibrary
 * walks a table, refuses an id given twice, and leaves the bytes of an entry to Scene, Section or
 * Actor. Scene and Section go through a second table for the rows that carry their own id. A
 * library is written only after its whole table went through, so a bad row leaves that file
 * untouched.
 */
#include "Libraries.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "TestData/ByteWriter.h"
#include "TestData/IdxFile.h"

#include <set>

namespace SampleClient {

using namespace Zelk;
using TestData::ByteWriter;
using TestData::IdxFile;

namespace {

constexpr uint32_t None = 0xFFFFFFFF;
constexpr uint32_t SceneNameBase = 10'000'000;

/// Calls `take(row)` for each row that begins with a number; all of them when `key` is none.
template <typename Take>
void EachRow(const Fragments& data, const std::string& file, std::optional<uint32_t> key, Take take)
{
    for (const Fragment& fragment : data.Named(file))
        for (size_t row = 0; row < fragment.Rows.Count(); row++) {
            // Checked before the key, so a row without an id stops the run even when another id is
            // wanted.
            const std::optional<uint32_t> id = fragment.Rows[row].UInt(0);
            if (!id)
                Complain(fragment.File, row, "an id is missing");
            if (!key || *id == *key)
                take(fragment.Rows[row]);
        }
}

/// One entry for each row; ids are given once.
template <typename Record>
void WriteLibrary(const Fragments& data, const std::string& source, const Path& file, Record record)
{
    IdxFile library({});
    std::set<uint32_t> ids;
    EachRow(data, source, {}, [&](const Base::TextRow& row) {
        const uint32_t id = row.UInt(0, None);
        // The set spans the fragments of all areas, so two areas can't claim the same id.
        if (!ids.insert(id).second)
            throw Base::DataFormatError(Base::Format("{0}: {1} is given twice", source, id));
        library.Entries.push_back({.Id = id, .Name = Base::Format("{0}", id), .Data = record(row)});
    });
    Base::Files::Write(file, library.Bytes());
}

// The length in bytes goes ahead of the characters.
void Text(ByteWriter& out, std::string_view text) { out.I32(int32_t(text.size())).Raw(text); }

std::string Scene(const Fragments& data, const Base::TextRow& scene)
{
    constexpr uint32_t version = 6, linkVersion = 2;
    const uint32_t id = scene.UInt(0, None);
    // Gathered apart, because the count has to stand ahead of the links.
    ByteWriter links;
    int32_t count = 0;
    EachRow(data, "links.tsv", id, [&](const Base::TextRow& link) {
        // The record has the remote scene and remote pin first and the link's own pin third,
        // unlike the columns.
        links.U32(linkVersion)
            .U32(link.UInt(2, None))
            .U32(link.UInt(3, None))
            .U32(link.UInt(1, None))
            .I32(link.Int(4, -1))
            .I32(0);
        count++;
    });
    ByteWriter out;
    out.U32(version);
    Text(out, Base::Format("{0}.map", scene.Text(1)));
    out.U32(scene.UInt(3, 0));
    Text(out, scene.Text(1));
    // Scene 1 gets name text 10000001. The map writer numbers its names from the same base, and
    // the two must agree.
    out.U32(SceneNameBase + id).I32(0).I32(count).Raw(links.Bytes).U32(scene.UInt(2, None)).I32(0).U32(0);
    return out.Bytes;
}

std::string Section(const Fragments& data, const Base::TextRow& section)
{
    constexpr uint32_t version = 5;
    // Collected before the rest for the same reason as a scene's links: their count goes first.
    ByteWriter units;
    uint32_t count = 0;
    EachRow(data, "units.tsv", section.UInt(0, None), [&](const Base::TextRow& unit) {
        units.U32(0)
            .U32(unit.UInt(1, None))
            .I32(1)
            .F32s({unit.Float(2, 0), unit.Float(3, 0), unit.Float(4, 0), unit.Float(5, 0)});
        count++;
    });
    ByteWriter out;
    out.U32(version).U32(count).F32s({section.Float(2, 0), section.Float(3, 0)}).I32(0).I32(0).I32(0).Raw(units.Bytes);
    out.U32(section.UInt(1, None)).F32s({0, 0}).U32(section.UInt(4, None));
    out.U32(0).U32(None).U32(0);    // no points, picture or labels
    return out.Bytes;
}

std::string Actor(const Base::TextRow& actor)
{
    constexpr uint32_t version = 30;
    // Only column 1 of the row goes into the bytes, padded to 128; the id is already in the entry.
    return ByteWriter().U32(version).U32(0).Padded(actor.Text(1), 128).Bytes;
}

}

void WriteLibraries(const Fragments& data, const Path& client)
{
    const Path profile = client / "profile";
    WriteLibrary(data, "scenes.tsv", profile / "Scene.idx", [&](const Base::TextRow& row) { return Scene(data, row); });
    WriteLibrary(data, "sections.tsv", profile / "Section.idx", [&](const Base::TextRow& row) { return Section(data, row); });
    WriteLibrary(data, "actors.tsv", profile / "Actor.idx", Actor);
}

}
