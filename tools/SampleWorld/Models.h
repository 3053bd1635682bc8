#pragma once

#include "Shape.h"

#include <filesystem>
#include <string>
#include <vector>

namespace SampleWorld {

/// A thing that stands in the world. Its front looks along +z.
struct Model {
    std::string Name;
    Shape Shape;
    std::vector<std::string> Materials;                         // one a slot
    std::vector<std::pair<std::string, float>> Coarser = {};    // models of its group, and from how far they stand for it
};

std::vector<Model> Buildings();
std::vector<Model> Things();    // lanterns, gates, what stands about in a village
std::vector<Model> Plants();    // and rocks

constexpr float BridgeLength = 12;
float BridgeHeight(float along);    // of its deck, for 0 .. 1

std::vector<Model> AllModels();

/// A file of meshes for each group, a template each, and their materials.
void WriteModels(const std::filesystem::path& out);

/// A roof whose eaves swing up at the corners. Slot 1 is its tiles.
struct Roof {
    float Width = 6, Depth = 5;    // of the walls below
    float Height = 2;
    float Eaves = 1;       // how far it reaches out
    float Lift = 0.45f;    // of the corners
    Color Tiles{0.52f, 0.58f, 0.64f, 1};
    float Ridge = 0.5f;    // its length, as a share of the width
};
void Add(Shape& to, const Roof& roof, const Vec3& place);    // the middle of the walls' upper edge

}
