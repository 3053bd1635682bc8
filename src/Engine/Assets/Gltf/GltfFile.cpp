/*
 * Opens a glTF text or binary container with tinygltf and hands out its numbers as flat vectors of
 * floats or whole numbers. Open measures chunk lengths and bracket depth before the library parses
 * anything, and answers the library's file requests from the model's own folder. Later reads run
 * from Floats or Whole through Read, Find and View, which compare offsets, strides and counts with
 * the bytes that exist. Reads draw on one budget in _spent, which lasts as long as the object.
 */
#include "Engine/Assets/Gltf/GltfFile.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Assets/AssetKind.h"

#include <tiny_gltf.h>

namespace Zelk::Engine {

namespace {

// The limit for one file over all its reads together: 2^26 = 67,108,864 values, or 256 MiB as
// floats.
constexpr size_t MostValues = size_t(1) << 26;
constexpr int DeepestNesting = 64;    // the library walks into its own text without a limit

bool IsPicture(std::string_view name)
{
    for (const char* extension : {".png", ".jpg", ".jpeg"})
        if (Base::EndsWithIgnoreCase(name, extension))
            return true;
    return false;
}

std::optional<std::string> Beside(void* folder, std::string_view name)
{
    const auto place = Base::Files::Below(*static_cast<const std::string*>(folder), name);
    return place ? std::optional(place->string()) : std::nullopt;
}

/// Newer ones of the library ask for a file's size, too.
template <typename Callbacks>
void AnswerSizes(Callbacks& files)
{
    if constexpr (requires { files.GetFileSizeInBytes; })
        files.GetFileSizeInBytes = [](size_t* size, std::string*, const std::string& name, void* folder) {
            const auto place = Beside(folder, name);
            std::error_code error;
            *size = place ? std::filesystem::file_size(*place, error) : 0;
            return place && !error;
        };
}

/// The file's own data only: pictures are assets of their own.
tinygltf::FsCallbacks Neighbours(std::string& folder)
{
    tinygltf::FsCallbacks files{};
    // Only the address is stored, so the string must outlive the reader that uses these callbacks;
    // _folder does, being a member.
    files.user_data = &folder;
    files.ExpandFilePath = [](const std::string& name, void*) { return name; };
    files.FileExists = [](const std::string& name, void* folder) {
        const auto place = Beside(folder, name);
        // A picture is reported as absent, so the library leaves that image empty, and the model
        // reader turns its uri into an asset path.
        return place && !IsPicture(name) && Base::Files::Exists(*place);
    };
    files.ReadWholeFile = [](std::vector<unsigned char>* into, std::string*, const std::string& name, void* folder) {
        const auto place = Beside(folder, name);
        const auto bytes = place ? Base::Files::TryRead(*place) : std::nullopt;
        if (bytes)
            into->assign(bytes->begin(), bytes->end());
        return bytes.has_value();
    };
    files.WriteWholeFile = [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) { return false; };
    AnswerSizes(files);    // if any answer were missing, the library would look for itself, anywhere
    return files;
}

/// Pictures are decoded later; only what stands in the text itself has to be kept. What comes from a buffer view is not
/// checked yet and must not be touched.
bool KeepPicture(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes, int size, void*)
{
    // A negative view means bytes decoded from a data URI, kept here still encoded as a picture
    // file. The others stay empty, and View checks their range once they are needed.
    if (image->bufferView < 0)
        image->image.assign(bytes, bytes + size);
    return true;
}

// Finds the greatest bracket depth in one pass without recursion: {"a":[1]} gives 2. Brackets
// within quotes don't count, and an escaped quote doesn't end the quoted part.
int Nesting(std::string_view json)
{
    int depth = 0, deepest = 0;
    bool quoted = false;
    for (size_t i = 0; i < json.size(); i++) {
        const char c = json[i];
        if (quoted && c == '\\')
            i++;
        else if (c == '"')
            quoted = !quoted;
        else if (!quoted && (c == '{' || c == '['))
            deepest = std::max(deepest, ++depth);
        else if (!quoted && (c == '}' || c == ']'))
            depth--;
    }
    return deepest;
}

}

GltfFile::GltfFile(const Assets::File& file)
    : _name(file.Name), _folder(file.FullName.substr(0, file.FullName.rfind('/'))), _content(new tinygltf::Model())
{
    Open(file.Read());
    // This can only be asked after Open has filled the content. KHR_mesh_quantization needs no
    // code of its own, as Number turns stored integers into floats anyway.
    for (const std::string& extension : _content->extensionsRequired)
        if (extension != "KHR_texture_transform" && extension != "KHR_materials_unlit" && extension != "KHR_mesh_quantization")
            throw Base::UnsupportedFormat(_name + ": it needs " + extension);
}

// Defined here because the header only declares tinygltf::Model, and unique_ptr needs the full
// type to delete it.
GltfFile::~GltfFile() = default;

void GltfFile::Throw(const std::string& what) const { throw Base::DataFormatError(_name + ": " + what); }

void GltfFile::Open(const std::string& bytes)
{
    constexpr size_t headers = 20, afterJson = 8;
    const bool binary = bytes.starts_with("glTF");
    std::string_view json = bytes;
    if (binary) {
        // The size is tested first, so that reading at 12 stays inside and the subtraction can't
        // wrap. A file of 100 bytes may have at most 80 of JSON. The upper limit is there because
        // the size is passed on as an unsigned int.
        if (bytes.size() < headers || bytes.size() > UINT32_MAX || Base::Load<uint32_t>(bytes, 12) > bytes.size() - headers)
            Fail("it is cut off");
        json = json.substr(headers, Base::Load<uint32_t>(bytes, 12));
        // With 40 bytes of JSON in a file of 100, the next length stands at 60 and its data begin
        // at 68, so it may be at most 32. With fewer than 8 bytes left there is no second chunk to
        // measure.
        const size_t data = headers + json.size();    // the library's own check is a few bytes short
        if (data + afterJson <= bytes.size() && Base::Load<uint32_t>(bytes, data) > bytes.size() - data - afterJson)
            Fail("its data are cut off");
    }
    // Has to come before the reader runs, since running out of stack can't be caught below.
    if (Nesting(json) > DeepestNesting)
        Fail("too many brackets within each other");

    tinygltf::TinyGLTF reader;
    reader.SetFsCallbacks(Neighbours(_folder));
    reader.SetImageLoader(&KeepPicture, nullptr);
    std::string error, warning;
    bool good = false;
    try {
        const auto* start = reinterpret_cast<const unsigned char*>(bytes.data());
        const auto size = unsigned(bytes.size());
        good = binary ? reader.LoadBinaryFromMemory(_content.get(), &error, &warning, start, size)
                      : reader.LoadASCIIFromString(_content.get(), &error, &warning, bytes.data(), size, "");
    } catch (const std::exception& thrown) {
        error = thrown.what();
    }
    if (!good)
        Throw(error.empty() ? "no glTF file" : std::string(Base::Trim(error)));
}

void GltfFile::Spend(size_t values) const
{
    // _spent never exceeds MostValues, so the subtraction can't wrap, whereas _spent + values
    // could.
    if (values > MostValues - _spent)
        Fail("it unfolds into too much");
    _spent += values;
}

// ---- numbers

struct GltfFile::Elements {
    std::string_view Bytes;    // from the first one on
    size_t Stride;
    int ComponentType;
};

std::string_view GltfFile::View(int bufferView) const
{
    const tinygltf::BufferView& view = At(_content->bufferViews, bufferView, "buffer view");
    const std::vector<unsigned char>& data = At(_content->buffers, view.buffer, "buffer").data;
    // Compared by subtraction, because offset plus length could wrap around. In a buffer of 100
    // bytes a view at 90 may have 10.
    if (view.byteOffset > data.size() || view.byteLength > data.size() - view.byteOffset)
        Fail("buffer view {0} reaches beyond its buffer", bufferView);
    return {reinterpret_cast<const char*>(data.data()) + view.byteOffset, view.byteLength};
}

GltfFile::Elements GltfFile::Find(int bufferView, uint64_t offset, int componentType, int width, size_t count) const
{
    const std::string_view bytes = View(bufferView);
    const int componentSize = tinygltf::GetComponentSizeInBytes(uint32_t(componentType));
    // An unknown type has no positive size. Doubles have one but no case in Number, which would
    // read them as floats.
    if (componentSize < 1 || componentType == TINYGLTF_COMPONENT_TYPE_DOUBLE)
        Fail("numbers of an unknown kind: {0}", componentType);
    const size_t size = size_t(componentSize) * size_t(width);
    // A byteStride of 0 means tightly packed: three floats then lie 12 bytes apart, and 32 apart
    // with a stride of 32. View has already checked the index.
    const size_t stride = std::max(size, _content->bufferViews[size_t(bufferView)].byteStride);
    // The last element needs its size, not a whole stride. With 100 bytes, offset 4, size 12 and
    // stride 32, 84 / 32 = 2 strides fit behind the first element, so 3 elements are accepted. A
    // count of 0 is tested first because count - 1 would wrap.
    if (offset > bytes.size() || (count && (size > bytes.size() - offset || count - 1 > (bytes.size() - offset - size) / stride)))
        Fail("numbers reach beyond buffer view {0}", bufferView);
    return {bytes.substr(offset), stride, componentType};
}

namespace {

template <typename Stored, typename T>
T Convert(const char* from, bool normalized)
{
    Stored value;
    // Copied because the address in the file's bytes need not be aligned for Stored.
    std::memcpy(&value, from, sizeof(Stored));
    if constexpr (std::is_same_v<T, float>) {
        // 255 as an unsigned byte becomes 1. Signed types reach one step further down, so -128 /
        // 127 is raised to -1.
        if (!std::is_same_v<Stored, float> && normalized)
            return std::max(-1.0f, float(value) / float(std::numeric_limits<Stored>::max()));
        return std::isfinite(float(value)) ? float(value) : 0;
    } else
        return std::is_integral_v<Stored> ? T(value) : 0;
}

template <typename T>
T Number(const char* from, int componentType, bool normalized)
{
    switch (componentType) {
    case TINYGLTF_COMPONENT_TYPE_BYTE: return Convert<int8_t, T>(from, normalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return Convert<uint8_t, T>(from, normalized);
    case TINYGLTF_COMPONENT_TYPE_SHORT: return Convert<int16_t, T>(from, normalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return Convert<uint16_t, T>(from, normalized);
    case TINYGLTF_COMPONENT_TYPE_INT: return Convert<int32_t, T>(from, normalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return Convert<uint32_t, T>(from, normalized);
    default: return Convert<float, T>(from, normalized);
    }
}

}

int GltfFile::Width(int accessor) const
{
    return tinygltf::GetNumComponentsInType(uint32_t(At(_content->accessors, accessor, "accessor").type));
}

template <typename T>
std::vector<T> GltfFile::Read(int index, int width, size_t expected) const
{
    const tinygltf::Accessor& accessor = At(_content->accessors, index, "accessor");
    const size_t count = accessor.count;
    if (Width(index) != width)
        Fail("accessor {0} has {1} numbers an element in place of {2}", index, Width(index), width);
    if (expected && count != expected)
        Fail("accessor {0} has {1} elements in place of {2}", index, count, expected);
    // Without a buffer view the elements are zeros, and a few bytes could claim any number of
    // them. That is accepted only where the caller knows the count from elsewhere.
    if (accessor.bufferView < 0 && !expected)
        Fail("accessor {0} has no data", index);
    // Charged before anything is allocated. The count is capped first so that the product can't
    // overflow: 2^40 elements of width 3 are charged as 3 * 2^26, which is over the limit.
    Spend(std::min(count, MostValues) * size_t(width));

    std::vector<T> values;
    const auto take = [&](const Elements& from, size_t element, size_t into) {
        const char* at = from.Bytes.data() + element * from.Stride;
        const auto size = tinygltf::GetComponentSizeInBytes(uint32_t(from.ComponentType));
        for (int i = 0; i < width; i++)
            values[into * size_t(width) + size_t(i)] = Number<T>(at + i * size, from.ComponentType, accessor.normalized);
    };
    if (accessor.bufferView >= 0) {
        // Comes before resize, so memory is taken only for a count that the view really holds.
        const Elements all = Find(accessor.bufferView, accessor.byteOffset, accessor.componentType, width, count);
        values.resize(count * size_t(width));
        for (size_t i = 0; i < count; i++)
            take(all, i, i);
    } else
        values.resize(count * size_t(width));

    if (accessor.sparse.isSparse && accessor.sparse.count > 0) {
        const auto& sparse = accessor.sparse;
        const auto few = size_t(sparse.count);
        if (sparse.indices.byteOffset < 0 || sparse.values.byteOffset < 0)
            Fail("accessor {0} begins before its data", index);
        const Elements places =
            Find(sparse.indices.bufferView, uint64_t(sparse.indices.byteOffset), sparse.indices.componentType, 1, few);
        const Elements changed =
            Find(sparse.values.bufferView, uint64_t(sparse.values.byteOffset), accessor.componentType, width, few);
        for (size_t i = 0; i < few; i++) {
            // With width 3, place 5 overwrites values 15 to 17; the check against count keeps take
            // inside the vector.
            const auto place = Number<uint32_t>(places.Bytes.data() + i * places.Stride, places.ComponentType, false);
            if (place >= count)
                Fail("accessor {0} changes an element that it doesn't have", index);
            take(changed, i, place);
        }
    }
    return values;
}

std::vector<float> GltfFile::Floats(int accessor, int width, size_t expected) const
{
    return Read<float>(accessor, width, expected);
}
std::vector<uint32_t> GltfFile::Whole(int accessor, int width, size_t expected) const
{
    return Read<uint32_t>(accessor, width, expected);
}

}
