#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/Gltf/GltfParts.h"
#include "Engine/Assets/Model.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/World.h"
#include "Fuzz/Fuzz.h"
#include "TestData/SampleModel.h"

#include <sys/mman.h>
#include <unistd.h>

using namespace Zelk::Engine;

std::vector<std::string> Fuzz::Seeds() { return {TestData::SampleModel()}; }

void Fuzz::Run(std::string_view input)
{
    static const int memory = ::memfd_create("fuzz", 0);    // a file that never sees a disk
    if (::ftruncate(memory, 0) != 0 || ::pwrite(memory, input.data(), input.size(), 0) != ssize_t(input.size()))
        ::abort();
    Assets::File file{
        .Path = "fuzz", .Part = {}, .Name = "fuzz.glb", .FullName = "/proc/self/fd/" + std::to_string(memory), .Needs = {}};
    MayRefuse([&] { ReadGltfModel(file)()->Trees[0]->Clone()->Destroy(); });
    World::Frame(0.01f);
}
