#pragma once

#include "Engine/Render/Device/Owned.h"
#include "Engine/Render/Vertex.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <variant>
#include <vector>

/// What the game thread tells the device: plain values, and numbers for what the device keeps.
namespace Zelk::Engine::Device {

using Handle = uint32_t;    // 0: none
constexpr uint32_t None = UINT32_MAX;

/// Where one drawn thing stands, relative to the camera, and which lights reach it.
struct Instance {
    float Rows[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    uint8_t Lights[16] = {};    // see Lighting.glsl
};

/// How pixels are written. The numbers are those of materials.
struct State {
    uint8_t SrcColor = 1, DstColor = 0, SrcAlpha = 1, DstAlpha = 0;
    uint8_t Test = 4, Cull = 2;
    bool Write = true, ColorWrite = true, AlphaToMask = false;
    enum StencilUse : uint8_t { Ignore, Inside, Add, Remove };
    StencilUse Stencil = Ignore;
    uint8_t StencilDepth = 0;
    bool operator==(const State&) const = default;
};

enum Attribute : uint8_t { Position, Normal, Tangent, Color, Uv, Uv2, Bones, Weights, Row0, Row1, Row2, Lights };

// Data lie in the list's Bytes, texts too.
struct Data {
    uint32_t First = 0, Size = 0;
};

struct MakeTexture {
    Handle Texture;
    uint16_t Width, Height;
    bool Alpha, Mips;
};
struct WriteTexture {    // whole rows
    Handle Texture;
    uint16_t FirstRow, Rows;
    Data Pixels;
    const void* Lent = nullptr;    // instead: pixels that the list holds on to
};
struct SetSampler {
    Handle Texture;
    uint8_t Filter, Wrap, Anisotropy;
};
struct MakeTarget {    // a texture that can be drawn into
    Handle Texture;
    uint16_t Width, Height;
    uint8_t Samples, DepthBits;
    bool Half, DepthOnly;
};
struct MakeMesh {    // again for new contents
    Handle Mesh;
    uint8_t Attributes;        // bits
    bool Changes;              // will be written again and again
    bool ShortIndices;         // 16 bits each, else 32
    bool Packed;               // as CanvasVertex
    Data Vertices, Indices;    // interleaved in the order of the attributes
};
struct WriteMesh {
    Handle Mesh;
    uint32_t At;    // byte in its vertices
    Data Vertices;
};
constexpr uint32_t LinesInFile = 10000;    // the shader's lines are numbered so that the number tells the file
struct MakeProgram {
    Handle Program, Otherwise;                 // drawn with when this one doesn't compile
    Data Vertex, Fragment, Textures, Files;    // lists of names end each name with a zero
};
struct Delete {
    Kind What;
    Handle Which;
};

struct DrawInto {
    Handle Target;
    int32_t X, Y, Width, Height;    // viewport; no width: all of it
    bool ClearColor, ClearDepth;
    float Color[4];
};
struct SetView {
    uint32_t Uniforms;
};
struct Draw {
    Handle Program, Mesh;    // mesh 0: the list's own vertices
    uint32_t FirstIndex, IndexCount;
    uint32_t FirstInstance, InstanceCount;
    uint32_t Textures;                   // first of the list's, as many as the program has
    uint32_t Material, Bones, Canvas;    // uniforms, or None
    bool Lines;
    Device::State State;
};
struct CopyDepth {    // into a target that has only depth
    Handle From, To;
};
struct Read {
    Handle Target;
    int32_t X, Y, Width, Height;
    void* Into;    // four bytes a pixel; its owner waits
};
struct TestProgram {
    Handle Program;
    bool* Works;    // its owner waits
};
struct Present {    // shows the target in the window, if there is one, and ends the frame
    Handle Target;
};

using Command = std::variant<Draw, SetView, DrawInto, MakeTexture, WriteTexture, SetSampler, MakeTarget, MakeMesh, WriteMesh,
                             MakeProgram, Delete, CopyDepth, Read, TestProgram, Present>;

/// What is taken holds chance until it is written: nobody pays for clearing it first.
template <typename T>
class RawList {
public:
    size_t Take(size_t count)    // where they are
    {
        const size_t first = _size;
        _size += count;
        if (_values.size() < _size)
            _values.resize(_size * 3 / 2);
        return first;
    }
    std::span<T> From(size_t first) { return {_values.data() + first, _size - first}; }
    T& operator[](size_t place) { return _values[place]; }
    const T& operator[](size_t place) const { return _values[place]; }
    const T* data() const { return _values.data(); }
    size_t size() const { return _size; }
    bool empty() const { return _size == 0; }
    void clear() { _size = 0; }
    size_t Room() const { return _values.size(); }

private:
    std::vector<T> _values;
    size_t _size = 0;
};

/// Commands in order, and the data that they speak of.
struct CommandList {
    static constexpr size_t BlockStep = 16;    // uniform blocks begin at every 256th byte

    std::vector<Command> Commands;
    RawList<std::byte> Bytes;
    RawList<Vec4> Uniforms;
    RawList<Instance> Instances;
    RawList<Vertex> Vertices;
    RawList<uint32_t> Indices;
    std::vector<Handle> Textures;
    std::vector<std::shared_ptr<const void>> Lent;

    Data Keep(const void* data, size_t size);
    Data Keep(std::string_view text) { return Keep(text.data(), text.size()); }
    uint32_t AddBlock(size_t size);    // its place among the uniforms
    uint32_t AddBlock(std::span<const Vec4> values);
    void Clear();    // keeps most of the memory
};

}
