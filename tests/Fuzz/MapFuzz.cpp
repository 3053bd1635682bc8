/*
 * Loads the input as a map and then uses it as a game would: traces a walk across it, looks for a
 * place for a player, and asks for birth points and the scripts of buildings. The results are
 * ignored, because the aim is to show that damaged parts which got through loading do no harm
 * later.
 */
#include "Fuzz/Fuzz.h"
#include "GameData/Maps/GameMap.h"
#include "TestData/ByteWriter.h"
#include "TestData/MapFile.h"

using TestData::ByteWriter;
using TestData::MapFile;
using namespace Zelk::GameData::Maps;

std::vector<std::string> Fuzz::Seeds()
{
    MapFile full;
    // Small hand-made parts, so that damage soon reaches the reader of each.
    full.Parts = {
        {MapPart::Territory, ByteWriter().U32(1).U32s({1, 5, 3, 2}).F32(6).Bytes},
        {MapPart::LinkInfo, ByteWriter().U32s({9, 1}).U32s({2, 22, 1, 1, 0, 0, 0, 0, 1, 7, 8}).Bytes},
        {MapPart::Zone, ByteWriter().U32s({9, 1}).U32s({1, 32, 1, 2, 3, 4, 5, 6, 7, 88, 1, 9, 1, 2, 3, 4, 5}).Bytes},
        {MapPart::Stall, ByteWriter().U32s({9, 1, 1}).F32s({0.5f, 1, 2, 3, 4}).U32s({6, 77}).Bytes},
        {MapPart::Water, ByteWriter().U8(1).U32(1).U8(2).U32(3).F32(4).I32(5).Bytes},
        {MapPart::FlyPath, ByteWriter().U32s({1, 9}).U32s({1, 12}).I32(3).F32s({4, 5, 6, 7}).Bytes},
        {MapPart::TravelArea, ByteWriter().U32s({9, 2}).U32s({3, 13, 1, 1, 99, 99, 0}).U32s({4, 14, 6, 1, 0, 0}).Bytes},
        {MapPart::Unit, ByteWriter().U32(1).U32s({0, 105}).Padded("", 6).U8(10).Padded("", 98).Bytes},
        {MapPart::BlockGroup, ByteWriter().U32s({0, 1}).Padded("", 24).Bytes},
        {MapPart::WaterColorMB, ByteWriter().U8(0).U32s({257, 1}).Padded("", 26).Bytes},
        {MapPart::QtStaticObj, ByteWriter().U8(1).Padded("", 16).U32s({0, 0, 0}).Bytes},
        {MapPart::FindPathFlag, ByteWriter().U32(2).U8(7).U8(8).Bytes},
    };
    // The second seed has version 5 and adds no parts of its own, which leads into the handling of
    // other versions.
    MapFile old;
    old.Version = 5;
    return {full.Bytes(), old.Bytes()};
}

void Fuzz::Run(std::string_view input)
{
    const GameMap map = GameMap::Load(input, "fuzz.map");
    // Half a unit inside the width, used for both coordinates: a width of 64 gives a line from
    // 0.5, 0.5 to 63.5, 63.5.
    const float far = float(map.Width()) - 0.5f;
    // Left unset because TraceSegment takes it as an output; its value isn't used here.
    float reached;
    map.TraceSegment(0.5f, 0.5f, far, far, MoveMode::Walk, reached);
    map.TryFindPlayerSpot(0, 0, 16);
    // Looks each territory up again by its id, so ids that damage has made equal go through the
    // search as well.
    for (const Territory& territory : map.Territories())
        map.GetBirthPoint(territory.Id);
    for (const SceneObjectRecord& unit : map.Units())
        unit.BuildingScriptId();
}
