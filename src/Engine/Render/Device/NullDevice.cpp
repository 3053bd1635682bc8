/*
 * Keeps the statistics of a device without drawing anything. Run sends each command to a Do
 * overload: draws add to the frame being counted, while making and deleting textures and meshes
 * changes two stocks that outlive the frame. Present copies the stocks into the frame, publishes
 * it and starts the next from zero.
 */
#include "Engine/Render/Device/GraphicsDevice.h"

#include "Base/Errors.h"

#include <unordered_map>

namespace Zelk::Engine::Device {

namespace {

/// Counts what a real device would do.
class NullDevice : public GraphicsDevice {
public:
    Graphics::Facts Begin() override { return {"none", "none", "null device", Picture::LargestSide}; }
    void End() override {}

    void Run(const CommandList& list) override
    {
        for (const Command& command : list.Commands)
            if (const auto* const draw = std::get_if<Draw>(&command))    // nearly all are
                Do(*draw);
            else
                std::visit([this](const auto& c) { Do(c); }, command);
    }

private:
    void Do(const Draw& c)
    {
        _frame.DrawCalls++;
        _frame.Instances += int(c.InstanceCount);
        // _program survives Present, so a frame that starts with the program the last one ended
        // with counts no change.
        _frame.ProgramChanges += c.Program != _program;
        // 36 indices in 10 instances make 120 triangles and 360 vertices.
        _frame.Triangles += int64_t(c.IndexCount / 3) * c.InstanceCount;
        _frame.Vertices += int64_t(c.IndexCount) * c.InstanceCount;
        _program = c.Program;
    }
    void Do(const Present&)
    {
        _frame.Textures = int(_textures.Sizes.size());
        _frame.TextureBytes = _textures.Bytes;
        _frame.Meshes = int(_meshes.Sizes.size());
        _frame.MeshBytes = _meshes.Bytes;
        _counts = std::exchange(_frame, {});
    }
    void Do(const MakeTexture& c)
    {
        // A full mip chain adds about a third: 256 by 256 at 4 bytes is 262144 without mips and
        // 349525 with them. Dividing last keeps the case without mips exact.
        _textures.Set(c.Texture, int64_t(c.Width) * c.Height * (c.Alpha ? 1 : 4) * (c.Mips ? 4 : 3) / 3);
    }
    void Do(const MakeTarget& c) { _textures.Set(c.Texture, int64_t(c.Width) * c.Height * c.Samples * (c.DepthBits ? 8 : 4)); }
    void Do(const MakeMesh& c) { _meshes.Set(c.Mesh, c.Vertices.Size + c.Indices.Size); }
    void Do(const Delete& c)
    {
        if (c.What == Kind::Texture)
            _textures.Remove(c.Which);
        if (c.What == Kind::Mesh)
            _meshes.Remove(c.Which);
    }
    // The exception leaves Run, so the rest of the list is skipped.
    void Do(const Read&) { throw Base::NotSupported("the null device has no pixels"); }
    void Do(const TestProgram& c) { *c.Works = true; }
    // Overloads for an exact type win over this template; it swallows the other commands.
    template <typename Other>
    void Do(const Other&)
    {}

    struct Stock {
        std::unordered_map<Handle, int64_t> Sizes;
        int64_t Bytes = 0;    // of all

        // A new handle starts at 0 and adds its full size; one remade from 100 to 160 bytes adds
        // 60.
        void Set(Handle handle, int64_t size) { Bytes += size - std::exchange(Sizes[handle], size); }
        void Remove(Handle handle)
        {
            Set(handle, 0);
            Sizes.erase(handle);
        }
    };

    Counts _frame;
    Handle _program = 0;
    Stock _textures, _meshes;
};

}

std::unique_ptr<GraphicsDevice> MakeNullDevice() { return std::make_unique<NullDevice>(); }

}
