/*
 * Builds small binary map files byte by byte and checks the three readers for them: walk surfaces,
 * closed edges of the walk layer, and camera boxes. Load looks for a file by map name and turns
 * damage into a warning and no result, while Parse takes the bytes directly and throws. The
 * builders at the top write counts and lengths as they are told, so a test can make a header that
 * disagrees with its data. Correct files are then asked about points, edges and rays, with
 * emphasis on borders and on values such as NaN and infinity.
 */
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Map/ZelkWalkLayer.h"
#include "Game/Map/ZelkWalkSurface.h"

#include "Base/Compression.h"
#include "Engine/Core/Application.h"
#include "TestData/AssetFolder.h"
#include "TestData/ByteWriter.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Zelk;
using namespace Zelk::Game;
using Base::Vec3;
using TestData::ByteWriter;

namespace {

// The top bit of a cell's key is a mark. The rest is z * width + x, so key 3 at width 2 is the
// cell x = 1, z = 1.
constexpr uint32_t WalkTag = 1u << 31;
constexpr float Endless = std::numeric_limits<float>::infinity();

// Each cell is a key and four corner heights, in steps of 1/200: 200 is a height of 1. The second
// and the fourth are the corners at the greater x.
ByteWriter Surface2(int32_t width, const std::vector<std::array<uint16_t, 4>>& cells)    // from key 0 on
{
    ByteWriter body;
    uint32_t key = 0;
    for (const auto& heights : cells) {
        body.U32(key++);
        for (const uint16_t height : heights)
            body.U16(height);
    }
    return ByteWriter().Raw("PWS2").I32(width).I32(int32_t(cells.size())).Raw(Base::Gzip(body.Bytes));
}

// The length is that of the unpacked body. It is a separate parameter so that a test can give one
// that is wrong or leaves bytes over.
ByteWriter Surface3(int32_t width, int32_t cells, int32_t patches, const std::string& body, int32_t length)
{
    return ByteWriter().Raw("PWS3").I32(width).I32(cells).I32(patches).I32(length).Raw(Base::Gzip(body));
}

// A patch of density n has (n + 1) * (n + 1) heights, 4 for 1 and 9 for 2. The clip is x and z
// from, then x and z to, in 4096ths of the cell, so 2048 is its middle. Returns the same writer so
// that calls can be chained.
ByteWriter& Patch(ByteWriter& body, uint8_t density, std::array<uint16_t, 4> clip, const std::vector<uint16_t>& heights)
{
    body.U8(density);
    for (const uint16_t edge : clip)
        body.U16(edge);
    for (const uint16_t height : heights)
        body.U16(height);
    return body;
}

ByteWriter BoxFile(int32_t count) { return ByteWriter().Raw("PKK1").I32(count); }

class MapFiles : public testing::Test, public TestData::AssetFolder {};

}

TEST_F(MapFiles, AMissingOneIsSilentAndADamagedOneCostsAWarning)
{
    // A missing file and an empty name are ordinary cases: no result, and nothing in the log.
    EXPECT_FALSE(ZelkWalkSurface::Load("town") || ZelkWalkLayer::Load("town") || ZelkCameraBoxes::Load("town"));
    EXPECT_FALSE(ZelkWalkSurface::Load("") || ZelkWalkLayer::Load("") || ZelkCameraBoxes::Load(""));
    EXPECT_TRUE(Log.empty());

    Put("WalkSurface/village.bytes", "PWS4");
    // The header takes 12 bytes and two edges would take 8, which makes the 20 of the message. One
    // edge is there, so the file ends at 16.
    Put("WalkLayer/village.bytes", ByteWriter().Raw("PWL1").I32(8).I32(2).U32(0).Bytes);
    // A file without objects ends after 8 bytes. The ninth is left over, and this format accepts
    // no rest.
    Put("KameraKutu/village.bytes", BoxFile(0).U8(0).Bytes);
    EXPECT_FALSE(ZelkWalkSurface::Load("village") || ZelkWalkLayer::Load("village") || ZelkCameraBoxes::Load("village"));
    EXPECT_EQ(Log, (std::vector<std::string>{"[ZELK] yapı yüzeyi okunamadı (village): PWS2/PWS3 başlığı yok",
                                             "[ZELK] katman tablosu okunamadı (village): gövde kısa (16 < 20)",
                                             "[ZELK] kamera kutuları okunamadı (village): boy uyuşmuyor 8/9"}));
}

TEST_F(MapFiles, ASwitchTurnsTheWalkSurfaceOff)
{
    Put("WalkSurface/town.bytes", Surface2(4, {{1, 2, 3, 4}}).Bytes);
    Engine::Application::SetArguments({"-zelkNoWalkSurface"});
    EXPECT_FALSE(ZelkWalkSurface::Load("town"));
    // The switch is looked at by Load alone, so the file can still be read for other purposes
    // while walking ignores it.
    EXPECT_TRUE(ZelkWalkSurface::LoadIgnoringSwitch("town"));
    Engine::Application::SetArguments({});
    EXPECT_TRUE(ZelkWalkSurface::Load("town"));
}

TEST(ZelkWalkSurface, TakesTheHighestPatchThatCoversAPoint)
{
    const ZelkWalkSurface bridge = ZelkWalkSurface::Parse("town", Surface2(2, {{0, 200, 0, 200}, {400, 400, 400, 400}}).Bytes);
    // Halfway between the heights 0 and 200 lies 100, which is 0.5.
    EXPECT_FLOAT_EQ(bridge.TryHeight(0.5f, 0.5f).value(), 0.5f);
    EXPECT_FLOAT_EQ(bridge.TryHeight(1.9f, 0).value(), 2);
    // None of these has a cell: x = 2 is already past the width, since the far border doesn't
    // belong to the map, and the row from z = 1 on is empty. NaN and 1e30 have to be turned away
    // before they become a cell number.
    for (const auto& [x, z] : {std::pair(2.0f, 0.5f), {-0.1f, 0.5f}, {0.5f, 1.5f}, {std::nanf(""), 0.5f}, {1e30f, 0.5f}})
        EXPECT_EQ(bridge.TryHeight(x, z), std::nullopt) << x << ", " << z;

    ByteWriter body;
    body.U32(3 | WalkTag).U8(2);
    // The left half of the cell rises to 1 in the middle of z and falls again, and the right half
    // is flat at 0.5. At x = 1.5 both cover the point and the higher one wins; at 1.51 the flat
    // one is alone.
    Patch(body, 2, {0, 0, 2048, 4096}, {0, 0, 0, 200, 200, 200, 0, 0, 0});
    Patch(body, 1, {2048, 0, 4096, 4096}, {100, 100, 100, 100});
    body.U32(0).U8(0);
    const int32_t length = int32_t(body.Bytes.size());
    // The four bytes after the stated length are ignored.
    const ZelkWalkSurface stairs = ZelkWalkSurface::Parse("town", Surface3(2, 2, 2, body.Bytes + "more", length).Bytes);
    EXPECT_EQ(stairs.Count(), 2u);
    EXPECT_FLOAT_EQ(stairs.TryHeight(1.25f, 1.25f).value(), 0.5f);
    EXPECT_FLOAT_EQ(stairs.TryHeight(1.5f, 1.5f).value(), 1) << "both cover their common edge";
    EXPECT_FLOAT_EQ(stairs.TryHeight(1.51f, 1.5f).value(), 0.5f);
    EXPECT_EQ(stairs.TryHeight(0.5f, 0.5f), std::nullopt);
    // The cell with key 0 has no patches and so isn't listed.
    ASSERT_EQ(stairs.Cells().size(), 1u);
    const auto cell = stairs.Cells()[0];
    EXPECT_TRUE(cell.X == 1 && cell.Z == 1 && cell.WalkTag && cell.H00 == 0.5f && cell.H11 == 0.5f);
}

TEST(ZelkWalkSurface, ChecksEveryCountAgainstTheData)
{
    ByteWriter one;
    Patch(one.U32(0).U8(1), 1, {0, 0, 1, 1}, {1, 2, 3, 4});
    const int32_t length = int32_t(one.Bytes.size());
    ByteWriter flat;
    // This body is complete as far as its size goes, so what must be refused is the density 0.
    Patch(flat.U32(0).U8(1), 0, {0, 0, 1, 1}, {1});
    // The cases are cut headers, counts that are negative or far beyond the data, a body that
    // isn't an archive, wrong lengths, and a byte inside the stated length that no cell uses. A
    // huge count like 1 << 30 has to be refused by comparing it with the data, before memory is
    // reserved for it.
    const ByteWriter cases[] = {
        ByteWriter().Raw("PWS2").I32(1),
        ByteWriter().Raw("PWS2").I32(1).I32(1 << 30).Raw(Base::Gzip("few")),
        ByteWriter().Raw("PWS2").I32(1).I32(-1).Raw(Base::Gzip("few")),
        ByteWriter().Raw("PWS2").I32(1).I32(1).Raw("no archive"),
        ByteWriter().Raw("PWS3").I32(1).I32(1).I32(1),
        Surface3(1, 1, 1, one.Bytes, length + 1),
        Surface3(1, 1, 1, one.Bytes, -1),
        Surface3(1, 1, 2, one.Bytes, length),
        Surface3(1, 2, 1, one.Bytes, length),
        Surface3(1, 1 << 30, 1, one.Bytes, length),
        Surface3(1, 1, 1, one.Bytes + "x", length + 1),
        Surface3(1, 1, 1, flat.Bytes, int32_t(flat.Bytes.size())),
    };
    for (const ByteWriter& file : cases)
        EXPECT_THROW(ZelkWalkSurface::Parse("town", file.Bytes), Base::Error) << "case " << &file - cases;
}

TEST(ZelkWalkLayer, ClosesEdgesBothWays)
{
    // An edge is (x + z * width) * 2, plus 1 if it leads to the next z instead of the next x. So
    // (7 + 200) * 2 + 1 closes the step from 7, 2 to 7, 3. The first edge is written twice but
    // counts once.
    const ZelkWalkLayer layer = ZelkWalkLayer::Parse("town", ByteWriter()
                                                                 .Raw("PWL1")
                                                                 .I32(100)
                                                                 .I32(3)
                                                                 .U32((10 + 300) * 2)
                                                                 .U32((10 + 300) * 2)
                                                                 .U32((7 + 200) * 2 + 1)
                                                                 .Raw("more")
                                                                 .Bytes);
    EXPECT_EQ(layer.Count(), 2u);
    // The layer knows about steps between direct neighbours, in both directions. Staying in place,
    // going diagonally or jumping two cells is open as far as it is concerned, even across a
    // closed edge.
    const struct {
        int32_t X, Z, NextX, NextZ;
        bool IsOpen;
    } cases[] = {
        {10, 3, 11, 3, false}, {11, 3, 10, 3, false}, {10, 3, 10, 4, true}, {7, 2, 7, 3, false},
        {7, 3, 7, 2, false},   {10, 3, 10, 3, true},  {10, 3, 11, 4, true}, {10, 3, 12, 3, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(layer.Open(c.X, c.Z, c.NextX, c.NextZ), c.IsOpen) << c.X << ", " << c.Z << " to " << c.NextX << ", " << c.NextZ;
    const auto edges = layer.Edges();
    EXPECT_EQ(std::count(edges.begin(), edges.end(), ZelkWalkLayer::Edge{7, 2, 7, 3}), 1);

    EXPECT_EQ(ZelkWalkLayer::Parse("town", ByteWriter().Raw("PWL1").I32(1).I32(0).Bytes).Count(), 0u);
    // Four bytes for each of 0x7FFFFFFF edges don't fit into 32 bits, so the size has to be
    // checked without overflowing.
    EXPECT_THROW(ZelkWalkLayer::Parse("town", ByteWriter().Raw("PWL1").I32(1).I32(0x7FFFFFFF).Bytes), Base::DataFormatError);
}

TEST(ZelkCameraBoxes, PullInOrFade)
{
    using Boxes = ZelkCameraBoxes;
    // Writes one object with a single box, from its lowest corner to its highest. It is 2 wide in
    // x and y around the axis, so only near and far matter for the ray.
    const auto box = [](ByteWriter& file, int32_t index, uint8_t flags, float near, float far) -> ByteWriter& {
        return file.I32(index).U8(flags).U8(1).F32s({-1, -1, near, 1, 1, far});
    };
    const Vec3 look, toEye{0, 0, 1};    // boxes stand one behind the other
    const auto with = [&](uint8_t flags, float near, float far) {
        ByteWriter file = BoxFile(1);
        return Boxes::Parse("town", box(file, 7, flags, near, far).Bytes);
    };
    EXPECT_NEAR(with(Boxes::Pull, 5, 6).FrontHit(look, toEye, 20), 5, 0.11f);
    // The ray ends at 4, before the box begins at 5, and 0 stands for no hit. A Pull box that is
    // also a Tree gives 0 as well.
    EXPECT_EQ(with(Boxes::Pull, 5, 6).FrontHit(look, toEye, 4), 0);
    EXPECT_EQ(with(Boxes::Pull | Boxes::Tree, 5, 6).FrontHit(look, toEye, 20), 0);
    EXPECT_NEAR(with(Boxes::Pull, -1, 0.5f).FrontHit(look, toEye, 20), 0.2f, 0.01f) << "not nearer than this";

    // The length goes in and out. A 0 means nothing was found yet and becomes 5, 12 shrinks to 5,
    // and 3 is nearer already and stays. The result is true for the Pull box that set the length;
    // the SeeThrough box shortens it too but returns false.
    float length = 0;
    EXPECT_TRUE(with(Boxes::Pull, 5, 6).BackHit(look, toEye, 20, length));
    EXPECT_NEAR(length, 5, 0.11f);
    length = 12;
    EXPECT_FALSE(with(Boxes::SeeThrough, 5, 6).BackHit(look, toEye, 20, length));
    EXPECT_NEAR(length, 5, 0.11f);
    length = 3;
    EXPECT_FALSE(with(Boxes::Pull, 5, 6).BackHit(look, toEye, 20, length));
    EXPECT_EQ(length, 3);

    ByteWriter file = BoxFile(4);
    box(box(file, 7, Boxes::SeeThrough | Boxes::Tree, 7, 9), 9, Boxes::Pull, 7, 9);
    box(file, 8, Boxes::SeeThrough, 5, 7);    // between the points that are looked at
    // An object may have no boxes at all; it is read without complaint and never fades.
    file.I32(6).U8(Boxes::SeeThrough).U8(0);
    // The set starts with a foreign number to show that AlphaObjects replaces its content. Of the
    // four objects 7 remains: 9 isn't see-through, 8 is missed and 6 has no box.
    std::set<int32_t> faded{1};
    const Boxes boxes = Boxes::Parse("town", file.Bytes);
    boxes.AlphaObjects(look, toEye, 20, faded);
    EXPECT_EQ(faded, std::set<int32_t>{7});
    EXPECT_TRUE(boxes.Holds(0, {0, 0, 8}));
    EXPECT_FALSE(boxes.Holds(0, {1, 0, 8})) << "a face is outside";
}

TEST(ZelkCameraBoxes, BoxesWithoutAnEndAreLookedAtEverywhere)
{
    // An infinite box, a very large one and one with NaN. The first two must be found from
    // everywhere, and the third must not disturb the search.
    ByteWriter file = BoxFile(3);
    file.I32(1).U8(1).U8(1).F32s({-Endless, -Endless, -Endless, Endless, Endless, Endless});
    file.I32(2).U8(1).U8(1).F32s({-1e9f, 0, -1e9f, 1e9f, 10, 1e9f});
    file.I32(3).U8(1).U8(1).F32s({std::nanf(""), 0, 0, 1, 10, 1});
    const ZelkCameraBoxes boxes = ZelkCameraBoxes::Parse("town", file.Bytes);
    // The second ray has no end either, so the search must not depend on walking along its length.
    for (const auto& [from, length] : {std::pair(Vec3{500, 5, 500}, 10.0f), {Vec3{0, 5, 0}, Endless}}) {
        const std::vector<int32_t>& met = boxes.Candidates(from, {1, 0, 0}, length, ZelkCameraBoxes::Pull);
        EXPECT_EQ(std::count(met.begin(), met.end(), 0) + std::count(met.begin(), met.end(), 1), 2) << length;
    }

    EXPECT_THROW(ZelkCameraBoxes::Parse("town", BoxFile(-1).Bytes), Base::DataFormatError);
    EXPECT_THROW(ZelkCameraBoxes::Parse("town", BoxFile(1 << 30).Bytes), Base::DataFormatError);
    // The object claims two boxes but brings the numbers of one.
    EXPECT_THROW(ZelkCameraBoxes::Parse("town", BoxFile(1).I32(1).U8(1).U8(2).F32s({0, 0, 0, 1, 1, 1}).Bytes),
                 Base::DataFormatError);
}
