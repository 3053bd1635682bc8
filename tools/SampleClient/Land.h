#pragma once

#include "TestData/MapFile.h"

#include <cstdint>
#include <vector>

namespace SampleClient {

/// The ground of a map while it is being shaped. Only whole and simple arithmetic, so that every machine makes the same.
class Land {
public:
    explicit Land(int32_t width) : Width(width), _heights(size_t((width + 1) * (width + 1))), _closed(size_t(width * width)) {}

    const int32_t Width;

    float Height(float x, float z) const;    // of the nearest corner of a cell

    void Waves(float height, float waveHeight, float waveLength);
    void Hill(float x, float z, float radius, float height);
    void Level(float x, float z, float radius);
    float Lake(float x, float z, float radius, float depth);    // returns where its surface lies

    void RaiseRim();    // a ridge that nobody climbs, so that nobody sees where the land ends
    void Close(float left, float bottom, float right, float top);
    void CloseField(float x, float z, float angle, float width, float depth);    // around its middle, in radians
    void Open(float x, float z, float radius);
    void Span(float left, float bottom, float right, float top);    // over water: one can walk there
    bool IsClosed(float x, float z) const;
    bool IsWater(float x, float z) const;

    void Fill(TestData::MapFile& map) const;

private:
    struct Pool {
        float X, Z, Radius, Surface;
    };

    float& At(int32_t x, int32_t z) { return _heights[size_t(x + z * (Width + 1))]; }
    float At(int32_t x, int32_t z) const { return _heights[size_t(x + z * (Width + 1))]; }
    template <typename Change>
    void EachCorner(float x, float z, float radius, Change change);    // change(height, 1 in the middle .. 0 at the rim)

    std::vector<float> _heights;
    std::vector<bool> _closed;
    std::vector<Pool> _pools;
    struct Deck {
        float Left, Bottom, Right, Top;
    };
    std::vector<Deck> _decks;
};

}
