/*
 * Turns the bytes of a terrain file into TerrainData and back. Read unpacks the file and takes its
 * parts off the front through Reader, in the order in which Write appends them, so a change to one
 * needs the same change in the other. Read also asks for the textures the layers name, and returns
 * a closure that later builds the layers from the same text. A wrong mark, a short file or a map
 * size out of range ends in a DataFormatError.
 */
#include "Engine/Terrain/TerrainFile.h"

#include "Base/Compression.h"
#include "Base/Errors.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/ReadFields.h"

#include <cstring>

namespace Zelk::Engine::TerrainFile {

namespace {

constexpr std::string_view Mark = "ZTR1";

// Copied to and from the file as raw memory, so the order and width of the fields are the format
// itself: 4 + 12 + 16 = 32 bytes ahead of the text.
struct Head {
    char Mark[4];
    Vec3 Size;
    int32_t Heights, Weights, Holes, TextLength;
};

/// What a layer needs, for reading it ahead.
struct Pictures {
    std::string Diffuse, Normal, Mask;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("diffuse", &Pictures::Diffuse);
        visit("normal", &Pictures::Normal);
        visit("mask", &Pictures::Mask);
    }
};

class Reader {
public:
    explicit Reader(std::string_view bytes) : _rest(bytes) {}

    // The view points into the bytes given to the constructor, so these must outlive it.
    std::string_view Take(size_t size)
    {
        // Without this check substr would quietly return fewer bytes, and the copies made from
        // them would read past the end.
        if (size > _rest.size())
            throw Base::DataFormatError("the terrain ends too early");
        const std::string_view taken = _rest.substr(0, size);
        _rest.remove_prefix(size);
        return taken;
    }
    template <typename T>
    std::vector<T> Map(int32_t side)
    {
        // Comes before the multiplication, since a negative side would become a huge size_t. A
        // side of 3 with 16-bit heights takes 3 * 3 * 2 = 18 bytes; a side of 0 takes none and
        // gives an empty map.
        if (side < 0 || side > TerrainData::LargestMap)
            throw Base::DataFormatError("a map of the terrain has a strange size");
        const std::string_view bytes = Take(size_t(side) * size_t(side) * sizeof(T));
        std::vector<T> map(size_t(side) * size_t(side));
        if (!map.empty())
            std::memcpy(map.data(), bytes.data(), bytes.size());
        return map;
    }

private:
    std::string_view _rest;
};

Assets::Finish<TerrainData> Read(Assets::File& file)
{
    const std::string bytes = Base::Gunzip(file.Read());
    Reader in(bytes);
    Head head;
    std::memcpy(&head, in.Take(sizeof(head)).data(), sizeof(head));
    if (std::string_view(head.Mark, sizeof(head.Mark)) != Mark || head.TextLength < 0)
        throw Base::DataFormatError("this is no terrain");
    std::string text(in.Take(size_t(head.TextLength)));
    const auto terrain = std::make_shared<TerrainData>(head.Size, head.Heights);
    // Without a slash rfind gives npos, and adding one wraps to 0, which keeps the whole path.
    terrain->Name = file.Path.substr(file.Path.rfind('/') + 1);
    terrain->SetHeights(in.Map<uint16_t>(head.Heights));
    // A resolution of 0 takes no bytes, so the holes then follow the heights directly.
    if (Picture weights; head.Weights > 0) {
        weights.Pixels = in.Map<Pixel>(head.Weights);
        weights.Width = weights.Height = head.Weights;
        terrain->SetWeights(std::move(weights));
    }
    const auto holes = in.Map<uint8_t>(head.Holes);
    terrain->SetHoles(head.Holes, {holes.begin(), holes.end()});

    for (const Pictures& pictures : ReadText<std::vector<Pictures>>(text, file.Name))
        for (const std::string& path : {pictures.Diffuse, pictures.Normal, pictures.Mask})
            if (!path.empty())
                file.Need<Texture>(path);
    terrain->ShapeTexture();    // takes a while: better here than in the frame that shows it
    terrain->PaintTexture();
    // The text is moved away only here, after the loop above has parsed it for the paths.
    return [terrain, text = std::move(text), name = file.Name] {
        terrain->SetLayers(ReadText<std::vector<TerrainData::Layer>>(text, name));
        return terrain;
    };
}

const Assets::Kind<TerrainData> terrains({
    .Extensions = {".terrain"},
    .Read = &Read,
    .Bytes =
        [](const TerrainData& terrain) {
            return terrain.Heights().size() * sizeof(uint16_t) + terrain.Weights().Pixels.size() * sizeof(Pixel);
        },
});

}

std::string Write(const TerrainData& terrain, std::string_view layers)
{
    Head head{{},
              terrain.Size(),
              terrain.HeightResolution(),
              terrain.WeightResolution(),
              terrain.HoleResolution(),
              int32_t(layers.size())};
    Mark.copy(head.Mark, sizeof(head.Mark));
    std::string bytes(reinterpret_cast<const char*>(&head), sizeof(head));
    bytes += layers;
    bytes.append(reinterpret_cast<const char*>(terrain.Heights().data()), terrain.Heights().size() * sizeof(uint16_t));
    bytes.append(reinterpret_cast<const char*>(terrain.Weights().Pixels.data()), terrain.Weights().Pixels.size() * sizeof(Pixel));
    for (int z = 0; z < terrain.HoleResolution(); z++)
        for (int x = 0; x < terrain.HoleResolution(); x++)
            bytes += char(terrain.IsHole(x, z));
    return Base::Gzip(bytes);
}

}
