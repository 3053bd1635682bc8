#pragma once

#include "Base/Format.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace tinygltf {
class Model;
struct Accessor;
}

namespace Zelk::Engine {

namespace Assets {
struct File;
}

/// A glTF file, opened. Whatever its numbers say, only what is there is read, and nothing is allocated for what isn't.
/// Mistakes throw DataFormatError with the file's name.
class GltfFile {
public:
    explicit GltfFile(const Assets::File& file);
    ~GltfFile();

    const tinygltf::Model& Content() const { return *_content; }
    const std::string& Name() const { return _name; }

    template <typename... Args>
    [[noreturn]] void Fail(std::string_view pattern, const Args&... args) const
    {
        Throw(Base::Format(pattern, args...));
    }

    template <typename T>
    const T& At(const std::vector<T>& list, int index, const char* what) const
    {
        if (index < 0 || size_t(index) >= list.size())
            Fail("there is no {0} {1}", what, index);
        return list[size_t(index)];
    }

    // The numbers of an accessor, `width` for each element. Expected: how many elements there must be; 0: as many as there are.
    std::vector<float> Floats(int accessor, int width, size_t expected = 0) const;
    std::vector<uint32_t> Whole(int accessor, int width, size_t expected = 0) const;
    int Width(int accessor) const;
    std::string_view View(int bufferView) const;

    /// Counts what is read or made from the file: a few bytes may ask for the same data a million times.
    void Spend(size_t values) const;

private:
    struct Elements;
    [[noreturn]] void Throw(const std::string& what) const;
    void Open(const std::string& bytes);
    Elements Find(int bufferView, uint64_t offset, int componentType, int width, size_t count) const;
    template <typename T>
    std::vector<T> Read(int accessor, int width, size_t expected) const;

    std::string _name, _folder;
    std::unique_ptr<tinygltf::Model> _content;
    mutable size_t _spent = 0;
};

}
