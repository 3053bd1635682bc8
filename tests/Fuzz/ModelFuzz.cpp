/*
 * Reads the input as a glTF model, builds it, clones its first tree and destroys the clone.
 */
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/Gltf/GltfParts.h"
#include "Engine/Assets/Model.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/World.h"
#include "Fuzz/Fuzz.h"
#include "TestData/SampleModel.h"

using namespace Zelk::Engine;

std::vector<std::string> Fuzz::Seeds() { return {TestData::SampleModel()}; }

void Fuzz::Run(std::string_view input)
{
    Assets::File file{.Path = "fuzz", .Part = {}, .Name = "fuzz.glb", .FullName = AsFile(input), .Needs = {}};
    MayRefuse([&] { ReadGltfModel(file)()->Trees[0]->Clone()->Destroy(); });
    // Runs even after a refusal, and lets the world pass a frame once the clone is destroyed.
    World::Frame(0.01f);
}
