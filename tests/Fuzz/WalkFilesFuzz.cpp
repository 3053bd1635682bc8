// What a map has beside its own file: surfaces to walk on, edges that are closed, boxes for the camera.

#include "Base/Compression.h"
#include "Fuzz/Fuzz.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Map/ZelkWalkLayer.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "TestData/ByteWriter.h"

using TestData::ByteWriter;
using namespace Zelk::Game;

namespace {

/// Damage to a packed body would only be refused, so the inputs have it as it is.
void RunSurface(std::string_view input)
{
    // The header stays unpacked: the mark and two numbers make 4 + 2 * 4 = 12 bytes, or with four
    // numbers 4 + 4 * 4 = 20. The minimum keeps substr from throwing on a shorter input.
    const size_t head = std::min(input.size(), input.starts_with("PWS2") ? size_t(12) : size_t(20));
    const ZelkWalkSurface surface =
        ZelkWalkSurface::Parse("fuzz", std::string(input.substr(0, head)) + Zelk::Base::Gzip(input.substr(head)));
    // The cells come from the input, so heights are asked at whatever coordinates it gave.
    for (const ZelkWalkSurface::Cell& cell : surface.Cells())
        surface.TryHeight(float(cell.X) + 0.3f, float(cell.Z) + 1);
}

void RunLayer(std::string_view input)
{
    const ZelkWalkLayer layer = ZelkWalkLayer::Parse("fuzz", input);
    // The callback calls every cell open, so any obstacle comes from the layer. The finder is
    // given the layer's address, so the layer has to outlive it.
    ZelkPathFinder paths(12, [](int32_t, int32_t) { return true; }, &layer);
    paths.Find({0.5f, 0.5f}, {10.5f, 9.5f}, 1000);
}

void RunBoxes(std::string_view input)
{
    const ZelkCameraBoxes boxes = ZelkCameraBoxes::Parse("fuzz", input);
    std::set<int32_t> faded;
    float length = 20;
    // The direction has length one: 0.6 * 0.6 + 0.8 * 0.8 = 1. The three queries use the same ray,
    // so they work on the same boxes.
    boxes.FrontHit({1, 2, 3}, {0, 0.6f, 0.8f}, 30);
    boxes.BackHit({1, 2, 3}, {0, 0.6f, 0.8f}, 30, length);
    boxes.AlphaObjects({1, 2, 3}, {0, 0.6f, 0.8f}, 30, faded);
}

}

std::vector<std::string> Fuzz::Seeds()
{
    // The unpacked body for the PWS3 seed, built first because the header holds its length: 4 + 1
    // bytes, then 17 for each of two passes, 39 in all.
    ByteWriter stairs;
    // The final 2 equals the number of passes in the loop below; the two have to change together.
    stairs.U32(3 | 1u << 31).U8(2);
    for (const uint16_t edge : {0, 2048}) {
        stairs.U8(1).U16(edge).U16(0).U16(4096).U16(4096);
        stairs.U16(0).U16(200).U16(100).U16(50);
    }
    return {
        ByteWriter().Raw("PWS2").I32(9).I32(1).U32(11).U16(1).U16(2).U16(3).U16(4).Bytes,
        ByteWriter().Raw("PWS3").I32(2).I32(1).I32(2).I32(int32_t(stairs.Bytes.size())).Raw(stairs.Bytes).Bytes,
        ByteWriter().Raw("PWL1").I32(12).I32(2).U32(30).U32(33).Bytes,
        ByteWriter()
            .Raw("PKK1")
            .I32(2)
            .I32(1)
            .U8(1)
            .U8(1)
            .F32s({0, 0, 0, 9, 9, 9})
            .I32(2)
            .U8(2)
            .U8(1)
            .F32s({1, 1, 1, 20, 20, 20})
            .Bytes,
    };
}

void Fuzz::Run(std::string_view input)
{
    // The same bytes go to all three, each guarded by itself, so a refusal by one doesn't stop the
    // others. The functions need one common signature to stand in this list.
    for (const auto run : {&RunSurface, &RunLayer, &RunBoxes})
        MayRefuse([&] { run(input); });
}
