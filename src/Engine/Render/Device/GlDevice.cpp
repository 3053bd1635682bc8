/*
 * Carries out command lists with OpenGL or OpenGL ES. Begin has to come first, since it enters the
 * context and makes the buffers that Run fills. Run uploads the uniforms, instances and loose
 * geometry of a list at once, then hands its commands in order to the Do for their type. Handles
 * are places in vectors of textures, meshes and programs. What GL is set to is remembered to spare
 * repeated calls, so code that changes such a setting must keep the memory of it in step. Samples
 * of a multisampled target reach its texture when the target is left or read.
 */
#include "Engine/Render/Device/GraphicsDevice.h"

#include "Base/Errors.h"
#include "Base/Log.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Device/GlProgram.h"
#include "Engine/Render/Shader.h"
#include "Engine/Render/Texture.h"

#include <epoxy/gl.h>
#include <malloc.h>

#include <array>

namespace Zelk::Engine::Device {

namespace {

// BindBlock binds this many bytes from wherever a block starts, so Run makes the buffer longer by
// as much, and even the last block has its full range inside.
constexpr size_t LargestBlock = 16384;    // bytes behind the last uniform, since a whole block must lie in the buffer

// The place in this table is the number in State, not GL's own order: 5 is GL_SRC_ALPHA and 10 is
// GL_ONE_MINUS_SRC_ALPHA.
constexpr GLenum Factors[] = {GL_ZERO,
                              GL_ONE,
                              GL_DST_COLOR,
                              GL_SRC_COLOR,
                              GL_ONE_MINUS_DST_COLOR,
                              GL_SRC_ALPHA,
                              GL_ONE_MINUS_SRC_COLOR,
                              GL_DST_ALPHA,
                              GL_ONE_MINUS_DST_ALPHA,
                              GL_SRC_ALPHA_SATURATE,
                              GL_ONE_MINUS_SRC_ALPHA};
// Also by the number in State: its default 4 is GL_LEQUAL, while 0 and 8 both let everything pass.
constexpr GLenum Tests[] = {GL_ALWAYS, GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};

// What belongs to one texture handle. A GL name of 0 means that there is none, and GL ignores
// zeros when deleting, so Free also works on a slot that was never filled.
struct TextureState {
    GLuint Name = 0;
    int Width = 0, Height = 0;
    // MipsOld is set by writing or drawing into the texture and cleared by the first draw that
    // samples it, which makes the smaller levels anew.
    bool Alpha = false, Mips = false, MipsOld = false;
    int64_t Bytes = 0;

    // Of a target.
    GLuint Frame = 0, Depth = 0;            // frame buffer and depth buffer of the texture itself
    GLuint ManyFrame = 0, ManyColor = 0;    // with several samples; Depth belongs to it then
    // Unmerged means that ManyFrame may hold samples which the texture doesn't show yet.
    bool DepthOnly = false, Unmerged = false;
    GLenum DepthFormat = 0;
};

struct MeshState {
    GLuint Array = 0, Vertices = 0, Indices = 0;
    bool ShortIndices = false;
    // None also tells that the instance attributes of this vertex array still have to be enabled.
    uint32_t Instance = None;    // where its instance attributes point
    int64_t Bytes = 0;
};

// Grows the vector up to the handle, so a place can be asked for before anything was made there.
// Growing moves the elements: a reference from here is good only until a later call grows the same
// vector.
template <typename T>
T& At(std::vector<T>& all, Handle handle)
{
    if (handle >= all.size())
        all.resize(handle + 1);
    return all[handle];
}

void Enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

class GlDevice : public GraphicsDevice {
public:
    explicit GlDevice(std::unique_ptr<GlContext> context) : _context(std::move(context)) {}

    Graphics::Facts Begin() override;
    void End() override;
    void Run(const CommandList& list) override;

private:
    // Things.
    void Do(const MakeTexture& c);
    void Do(const WriteTexture& c);
    void Do(const SetSampler& c);
    void Do(const MakeTarget& c);
    void Do(const MakeMesh& c);
    void Do(const WriteMesh& c);
    void Do(const MakeProgram& c);
    void Do(const Delete& c);
    void Free(TextureState& texture);
    void Free(MeshState& mesh);
    void PointInstances(MeshState& mesh, uint32_t first);

    // Drawing.
    void Do(const DrawInto& c);
    // Binding 0 stays with the view until the next SetView, while each Draw sets 1 to 3 for its
    // material, bones and canvas.
    void Do(const SetView& c) { BindBlock(0, c.Uniforms); }
    void Do(const Draw& c);
    void Do(const CopyDepth& c);
    void Do(const Read& c);
    void Do(const TestProgram& c) { *c.Works = At(_programs, c.Program).Works(); }
    void Do(const Present& c);

    void Use(const State& state);
    void UseAllWrites();    // clearing obeys the masks
    void Activate(int unit);
    void UseTexture(int unit, GLuint name);
    void EditTexture(GLuint name);
    void BindBlock(int binding, uint32_t first);
    void Merge(TextureState& target);
    void LeaveTarget();
    // Points into the list that Run was given, so it is good only while that list stays unchanged.
    const std::byte* BytesOf(Data data) const { return _list->Bytes.data() + data.First; }

    std::unique_ptr<GlContext> _context;
    bool _es = false, _anisotropic = false;
    const CommandList* _list = nullptr;

    std::vector<TextureState> _textures;
    std::vector<MeshState> _meshes;    // 0: the list's own vertices
    std::vector<GlProgram> _programs;
    GLuint _uniforms = 0, _instances = 0;

    // What GL is set to.
    State _state;
    // Texture name by unit, as last bound through UseTexture.
    std::array<GLuint, 16> _bound{};
    // First uniform by binding, counted in Vec4; None when nothing is known to be bound.
    std::array<uint32_t, 4> _blocks{};
    int _activeUnit = -1;
    GLuint _program = 0;
    Handle _target = 0;

    // Gathers over all lists until Present hands it on and starts again from zero.
    Counts _frame;
};

Graphics::Facts GlDevice::Begin()
{
    _context->Enter();
    _es = !epoxy_is_desktop_gl();
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);

    glGenBuffers(1, &_uniforms);
    glGenBuffers(1, &_instances);
    // Handle 0 stands for no mesh elsewhere, which leaves slot 0 free for the vertices that come
    // with each list.
    MeshState& own = At(_meshes, 0);
    glGenVertexArrays(1, &own.Array);
    glGenBuffers(1, &own.Vertices);
    glGenBuffers(1, &own.Indices);
    // The order matters: a vertex array remembers the index buffer bound while it is bound, and
    // each attribute pointer takes the array buffer of that moment.
    glBindVertexArray(own.Array);
    glBindBuffer(GL_ARRAY_BUFFER, own.Vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, own.Indices);
    const struct {
        int Where, Count;
        size_t At;
    } parts[] = {
        {Position, 3, offsetof(Vertex, Position)},
        {Color, 4, offsetof(Vertex, Color)},
        {Uv, 2, offsetof(Vertex, Uv)},
        {Uv2, 2, offsetof(Vertex, Uv2)},
    };
    for (const auto& part : parts) {
        glEnableVertexAttribArray(GLuint(part.Where));
        glVertexAttribPointer(GLuint(part.Where), part.Count, GL_FLOAT, false, sizeof(Vertex), reinterpret_cast<void*>(part.At));
    }

    glVertexAttrib3f(Normal, 0, 0, -1);    // for meshes without
    glVertexAttrib4f(Tangent, 1, 0, 0, 1);
    glVertexAttrib4f(Color, 1, 1, 1, 1);
    glFrontFace(GL_CW);    // our axes are left-handed
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    // A state with ordinary numbers differs from 99, so the first Use sets blending, depth test
    // and culling. The stencil test and alpha to coverage are off in a new context, as they are
    // here, and UseAllWrites brings the masks in line.
    _state = {.SrcColor = 99, .SrcAlpha = 99, .Test = 99, .Cull = 99};    // nothing is as we think
    UseAllWrites();

    const auto text = [](GLenum what) { return std::string(reinterpret_cast<const char*>(glGetString(what))); };
    const bool isSoftware = text(GL_RENDERER).starts_with("llvmpipe");    // it would take twice as long for a frame
    if (isSoftware) {    // it asks for large pieces all the time: without this half its time goes to the system
        mallopt(M_MMAP_THRESHOLD, 1 << 30);
        mallopt(M_TRIM_THRESHOLD, 1 << 30);
    }
    _anisotropic = !isSoftware && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic");
    return {text(GL_RENDERER), text(GL_VENDOR), text(GL_VERSION), std::min<int>(largest, Picture::LargestSide)};
}

void GlDevice::End()
{
    _context->Leave();    // and with it all that it holds
}

void GlDevice::Run(const CommandList& list)
{
    _list = &list;
    // Giving the buffer fresh storage without contents first spares the driver waiting for draws
    // that still read the old ones. The extra bytes are only reserved, and an empty list leaves
    // its buffer as it was.
    const auto upload = [](GLenum where, GLuint buffer, const auto& data, size_t more = 0) {
        if (data.empty())
            return;
        const size_t size = data.size() * sizeof(data[0]);
        glBindBuffer(where, buffer);
        glBufferData(where, GLsizeiptr(size + more), nullptr, GL_STREAM_DRAW);
        glBufferSubData(where, 0, GLsizeiptr(size), data.data());
    };
    // Without this the index upload below would replace the index buffer of whichever mesh was
    // drawn last.
    glBindVertexArray(_meshes[0].Array);    // holds the index buffer
    upload(GL_UNIFORM_BUFFER, _uniforms, list.Uniforms, LargestBlock);
    upload(GL_ARRAY_BUFFER, _instances, list.Instances);
    upload(GL_ARRAY_BUFFER, _meshes[0].Vertices, list.Vertices);
    upload(GL_ELEMENT_ARRAY_BUFFER, _meshes[0].Indices, list.Indices);
    // Forgetting the old places makes BindBlock bind again even where the number is the same as in
    // the last list.
    _blocks.fill(None);
    if (!list.Uniforms.empty())    // a range of the last list may lie beyond this buffer, and drivers read unused ones too
        for (size_t binding = 0; binding < _blocks.size(); binding++)
            BindBlock(int(binding), 0);

    for (const Command& command : list.Commands)
        std::visit([this](const auto& c) { Do(c); }, command);

    // Asked once per list, since asking after each call would be slow. It tells that something in
    // the list failed, but not which command.
    if (const GLenum error = glGetError())
        Base::Log::Error("graphics device: error {0:X4}", uint32_t(error));
}

void GlDevice::Do(const MakeTexture& c)
{
    TextureState& texture = At(_textures, c.Texture);
    // The same handle may be made again with another size, so what it held goes first.
    Free(texture);
    texture.Width = c.Width, texture.Height = c.Height;
    texture.Alpha = c.Alpha, texture.Mips = c.Mips;
    // One byte a pixel for alpha, else four, and a third more for the smaller levels: 256 x 256 in
    // color with mips counts 65536 * 4 * 4 / 3 = 349525.
    texture.Bytes = int64_t(c.Width) * c.Height * (c.Alpha ? 1 : 4) * (c.Mips ? 4 : 3) / 3;
    glGenTextures(1, &texture.Name);
    EditTexture(texture.Name);
    if (c.Alpha) {    // reads as white
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, c.Width, c.Height, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
    } else
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, c.Width, c.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
}

void GlDevice::Do(const WriteTexture& c)
{
    TextureState& texture = At(_textures, c.Texture);
    EditTexture(texture.Name);
    // Rows lie without gaps. By default GL expects each to start at a multiple of 4, so an alpha
    // texture 5 pixels wide would be read in steps of 8 bytes and come out slanted.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, c.FirstRow, texture.Width, c.Rows, texture.Alpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    c.Lent ? c.Lent : BytesOf(c.Pixels));
    texture.MipsOld = texture.Mips;
}

void GlDevice::Do(const SetSampler& c)
{
    const TextureState& texture = At(_textures, c.Texture);
    EditTexture(texture.Name);
    constexpr GLint wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    const bool point = Engine::Filter(c.Filter) == Filter::Point, between = Engine::Filter(c.Filter) == Filter::Trilinear;
    // A filter that names mip levels is chosen only for textures that have them; without all its
    // levels such a texture would be incomplete and read as black.
    const GLint small = !texture.Mips ? (point ? GL_NEAREST : GL_LINEAR)
                        : point       ? GL_NEAREST_MIPMAP_NEAREST
                        : between     ? GL_LINEAR_MIPMAP_LINEAR
                                      : GL_LINEAR_MIPMAP_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, point ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wraps[c.Wrap]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wraps[c.Wrap]);
    // With Point the comparison is off and a shader reads the depth itself.
    if (texture.DepthOnly) {    // smoothly filtered, it answers whether something lies behind a depth
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, point ? GL_NONE : GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    if (_anisotropic)
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, c.Anisotropy);
}

void GlDevice::Do(const MakeTarget& c)
{
    // The frame buffers bound below take the place of the current target, so its samples are
    // merged now. Drawing needs a new DrawInto afterwards.
    LeaveTarget();
    TextureState& target = At(_textures, c.Texture);
    Free(target);
    target.Width = c.Width, target.Height = c.Height;
    target.DepthOnly = c.DepthOnly;
    // 16 bits come without a stencil, any other number but 0 gives 24 bits with 8 of stencil,
    // which the masks of a canvas need.
    target.DepthFormat = c.DepthBits == 16 ? GL_DEPTH_COMPONENT16 : c.DepthBits ? GL_DEPTH24_STENCIL8 : 0;
    target.Bytes = int64_t(c.Width) * c.Height * c.Samples * (c.DepthBits ? 8 : 4);
    const GLenum depthPoint = c.DepthBits == 16 ? GL_DEPTH_ATTACHMENT : GL_DEPTH_STENCIL_ATTACHMENT;

    glGenTextures(1, &target.Name);
    EditTexture(target.Name);
    glGenFramebuffers(1, &target.Frame);
    glBindFramebuffer(GL_FRAMEBUFFER, target.Frame);
    if (c.DepthOnly) {
        if (c.DepthBits == 16)
            glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, c.Width, c.Height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT,
                         nullptr);
        else
            glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, c.Width, c.Height, 0, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8,
                         nullptr);
        glFramebufferTexture2D(GL_FRAMEBUFFER, depthPoint, GL_TEXTURE_2D, target.Name, 0);
        // There is no color attachment, and desktop GL may call the frame buffer incomplete when
        // it is still meant to draw or read color.
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    } else {
        // OpenGL ES can draw into half floats only with one of these extensions; without them the
        // target quietly gets 8 bits a channel.
        const bool half = c.Half
                          && (!_es || epoxy_has_gl_extension("GL_EXT_color_buffer_float")
                              || epoxy_has_gl_extension("GL_EXT_color_buffer_half_float"));
        const GLint format = half ? GL_RGBA16F : GL_RGBA8;
        glTexImage2D(GL_TEXTURE_2D, 0, format, c.Width, c.Height, 0, GL_RGBA, half ? GL_HALF_FLOAT : GL_UNSIGNED_BYTE, nullptr);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.Name, 0);
        // ManyFrame stays bound after this, and so the depth buffer below is attached to it rather
        // than to Frame. Only the color is ever merged into the texture.
        if (c.Samples > 1) {
            glGenRenderbuffers(1, &target.ManyColor);
            glBindRenderbuffer(GL_RENDERBUFFER, target.ManyColor);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, c.Samples, GLenum(format), c.Width, c.Height);
            glGenFramebuffers(1, &target.ManyFrame);
            glBindFramebuffer(GL_FRAMEBUFFER, target.ManyFrame);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, target.ManyColor);
        }
        if (c.DepthBits) {
            glGenRenderbuffers(1, &target.Depth);
            glBindRenderbuffer(GL_RENDERBUFFER, target.Depth);
            // A sample count of 0 gives an ordinary buffer, which matches the texture when there
            // is no multisampling.
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, c.Samples > 1 ? c.Samples : 0, target.DepthFormat, c.Width,
                                             c.Height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, depthPoint, GL_RENDERBUFFER, target.Depth);
        }
    }
    // Looks at the frame buffer bound last, which is ManyFrame with several samples. A failure is
    // logged and the target is kept as it is.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Base::Log::Error("graphics device: no render texture of {0} x {1} with {2} samples", c.Width, c.Height, c.Samples);
}

void GlDevice::Free(TextureState& texture)
{
    // GL unbinds a deleted texture and may give its name to a new one. If the name stayed here,
    // UseTexture would take the new texture for bound already.
    for (GLuint& bound : _bound)
        if (bound == texture.Name)
            bound = 0;
    glDeleteTextures(1, &texture.Name);
    glDeleteFramebuffers(1, &texture.Frame);
    glDeleteFramebuffers(1, &texture.ManyFrame);
    glDeleteRenderbuffers(1, &texture.ManyColor);
    glDeleteRenderbuffers(1, &texture.Depth);
    // This clears Unmerged too, so leaving a target that was deleted meanwhile merges nothing.
    texture = {};
}

void GlDevice::Do(const MakeMesh& c)
{
    MeshState& mesh = At(_meshes, c.Mesh);
    Free(mesh);
    mesh.ShortIndices = c.ShortIndices;
    mesh.Bytes = int64_t(c.Vertices.Size) + c.Indices.Size;
    glGenVertexArrays(1, &mesh.Array);
    // From here on the vertex array records the index buffer and the attribute pointers, so it has
    // to be bound before them.
    glBindVertexArray(mesh.Array);
    glGenBuffers(1, &mesh.Vertices);
    glBindBuffer(GL_ARRAY_BUFFER, mesh.Vertices);
    glBufferData(GL_ARRAY_BUFFER, c.Vertices.Size, BytesOf(c.Vertices), c.Changes ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
    glGenBuffers(1, &mesh.Indices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.Indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, c.Indices.Size, BytesOf(c.Indices), c.Changes ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);

    struct Part {
        GLint Count;
        size_t Bytes;
        GLenum Type = GL_FLOAT;
    };
    // In the order of Attribute, so that the place in the table is also the bit in Attributes and
    // the attribute's location.
    static constexpr Part Plain[] = {{3, 12}, {3, 12}, {4, 16}, {4, 16}, {2, 8}, {2, 8}, {4, 8, GL_UNSIGNED_SHORT}, {4, 16}};
    // Bones stay whole numbers, since they are indices. Other integers are scaled: unsigned shorts
    // to 0 .. 1, so a tint of 16384 reads as about a quarter, and signed ones to -1 .. 1.
    const auto add = [&](GLuint i, const Part& part, size_t at, size_t stride) {
        glEnableVertexAttribArray(i);
        if (i == Bones)
            glVertexAttribIPointer(i, part.Count, part.Type, GLsizei(stride), reinterpret_cast<void*>(at));
        else
            glVertexAttribPointer(i, part.Count, part.Type, part.Type != GL_FLOAT, GLsizei(stride), reinterpret_cast<void*>(at));
    };
    // GL fills in 0 for the missing third coordinate of the position. Normal and tangent aren't
    // enabled and take the constants from Begin.
    if (c.Packed) {
        add(Position, {2, 8}, offsetof(CanvasVertex, Position), sizeof(CanvasVertex));
        add(Uv, {2, 8}, offsetof(CanvasVertex, Uv), sizeof(CanvasVertex));
        add(Color, {4, 8, GL_UNSIGNED_SHORT}, offsetof(CanvasVertex, Look.Color), sizeof(CanvasVertex));
        add(Uv2, {2, 4, GL_SHORT}, offsetof(CanvasVertex, Look.Uv2), sizeof(CanvasVertex));
        return;
    }
    // The attributes present follow each other without gaps. Position, normal and Uv give a stride
    // of 12 + 12 + 8 = 32, with Uv at byte 24.
    size_t stride = 0, at = 0;
    for (GLuint i = 0; i < std::size(Plain); i++)
        stride += c.Attributes >> i & 1 ? Plain[i].Bytes : 0;
    for (GLuint i = 0; i < std::size(Plain); i++)
        if (c.Attributes >> i & 1) {
            add(i, Plain[i], at, stride);
            at += Plain[i].Bytes;
        }
}

void GlDevice::Do(const WriteMesh& c)
{
    // The bytes must lie within the size given to MakeMesh, since this can't make the buffer
    // longer. The vertex array needs no change, as the buffer keeps its name.
    glBindBuffer(GL_ARRAY_BUFFER, At(_meshes, c.Mesh).Vertices);
    glBufferSubData(GL_ARRAY_BUFFER, c.At, c.Vertices.Size, BytesOf(c.Vertices));
}

void GlDevice::Free(MeshState& mesh)
{
    glDeleteVertexArrays(1, &mesh.Array);
    glDeleteBuffers(1, &mesh.Vertices);
    glDeleteBuffers(1, &mesh.Indices);
    // Instance is None again, so a mesh made anew in this slot gets its instance attributes
    // enabled at its first draw.
    mesh = {};
}

// The draw call used here has no first instance, so the attributes are pointed at it instead:
// instance 5 starts at byte 5 * 64 = 320. The mesh's vertex array must be bound. An equal place
// needs no call even in a later list, since the buffer keeps its name and only its contents
// change.
void GlDevice::PointInstances(MeshState& mesh, uint32_t first)
{
    if (mesh.Instance == first)
        return;
    glBindBuffer(GL_ARRAY_BUFFER, _instances);
    const size_t at = first * sizeof(Instance);
    for (GLuint row = 0; row < 3; row++)
        glVertexAttribPointer(Row0 + row, 4, GL_FLOAT, false, sizeof(Instance), reinterpret_cast<void*>(at + row * 16));
    glVertexAttribIPointer(Lights, 4, GL_UNSIGNED_INT, sizeof(Instance),
                           reinterpret_cast<void*>(at + offsetof(Instance, Lights)));
    // A divisor of 1 moves these on once per instance instead of once per vertex. The vertex array
    // remembers it, so once is enough.
    if (mesh.Instance == None)
        for (GLuint i = Row0; i <= Lights; i++) {
            glEnableVertexAttribArray(i);
            glVertexAttribDivisor(i, 1);
        }
    mesh.Instance = first;
}

void GlDevice::Do(const MakeProgram& c)
{
    const auto text = [&](Data data) { return std::string_view(reinterpret_cast<const char*>(BytesOf(data)), data.Size); };
    At(_programs, c.Program) =
        GlProgram::Make(_es, text(c.Vertex), text(c.Fragment), text(c.Textures), text(c.Files), c.Otherwise);
    // Makes the next draw call glUseProgram, even if the new program has the name of the one
    // before.
    _program = 0;
}

void GlDevice::Do(const Delete& c)
{
    switch (c.What) {
    case Kind::Texture: Free(At(_textures, c.Which)); break;
    case Kind::Mesh: Free(At(_meshes, c.Which)); break;
    case Kind::Program: At(_programs, c.Which).Free(); break;
    }
}

// Averages the samples into the texture, at most once per DrawInto thanks to the flag. It changes
// the bound frame buffers, so callers bind their own afterwards.
void GlDevice::Merge(TextureState& target)
{
    if (!target.Unmerged)
        return;
    target.Unmerged = false;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, target.ManyFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.Frame);
    glBlitFramebuffer(0, 0, target.Width, target.Height, 0, 0, target.Width, target.Height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GlDevice::LeaveTarget()
{
    if (_target)
        Merge(At(_textures, _target));
    _target = 0;
}

void GlDevice::Do(const DrawInto& c)
{
    // Going on in the same target, as with another viewport, costs no merge.
    if (c.Target != _target)
        LeaveTarget();
    TextureState& target = At(_textures, c.Target);
    glBindFramebuffer(GL_FRAMEBUFFER, target.ManyFrame ? target.ManyFrame : target.Frame);
    // Set before anything is drawn, since the draws that follow don't mark the target themselves.
    // The same holds for the mips.
    target.Unmerged = target.ManyFrame != 0;
    target.MipsOld = target.Mips;
    _target = c.Target;

    const bool whole = c.Width <= 0;
    glViewport(whole ? 0 : c.X, whole ? 0 : c.Y, whole ? target.Width : c.Width, whole ? target.Height : c.Height);
    if (!c.ClearColor && !c.ClearDepth)
        return;
    UseAllWrites();
    // A clear ignores the viewport, so without the scissor it would wipe the rest of the target
    // too.
    if (!whole) {
        glEnable(GL_SCISSOR_TEST);
        glScissor(c.X, c.Y, c.Width, c.Height);
    }
    if (c.ClearColor && !target.DepthOnly)
        glClearBufferfv(GL_COLOR, 0, c.Color);
    // Depth 1 is the farthest, and stencil 0 means that a pixel lies in no mask.
    if (c.ClearDepth && target.DepthFormat == GL_DEPTH24_STENCIL8)
        glClearBufferfi(GL_DEPTH_STENCIL, 0, 1, 0);
    else if (const float far = 1; c.ClearDepth && target.DepthFormat)
        glClearBufferfv(GL_DEPTH, 0, &far);
    // Draws and blits would obey the scissor as well.
    glDisable(GL_SCISSOR_TEST);
}

void GlDevice::UseAllWrites()
{
    glDepthMask(true);
    glColorMask(true, true, true, true);
    glStencilMask(0xFF);
    // Use compares with these, so a following state that doesn't write turns the masks off again.
    _state.Write = _state.ColorWrite = true;
}

void GlDevice::Use(const State& state)
{
    // Only the groups that differ from the last state reach GL, which is why _state has to match
    // what GL is set to.
    if (state == _state)
        return;
    const auto colorOf = [](const State& s) { return std::tuple(s.SrcColor, s.DstColor, s.SrcAlpha, s.DstAlpha); };
    if (colorOf(state) != colorOf(_state)) {
        // One times the source plus zero times the target is the source itself, so blending can be
        // off.
        const bool plain = state.SrcColor == 1 && state.DstColor == 0 && state.SrcAlpha == 1 && state.DstAlpha == 0;
        Enable(GL_BLEND, !plain);
        // A number outside the table counts as GL_ONE, and below an unknown depth test as
        // GL_LEQUAL.
        const auto factor = [](uint8_t number) { return Factors[number < std::size(Factors) ? number : 1]; };
        glBlendFuncSeparate(factor(state.SrcColor), factor(state.DstColor), factor(state.SrcAlpha), factor(state.DstAlpha));
    }
    if (state.Test != _state.Test)
        glDepthFunc(Tests[state.Test < std::size(Tests) ? state.Test : 4]);
    if (state.Cull != _state.Cull) {
        Enable(GL_CULL_FACE, state.Cull);
        glCullFace(state.Cull == uint8_t(Cull::Front) ? GL_FRONT : GL_BACK);
    }
    if (state.Write != _state.Write)
        glDepthMask(state.Write);
    if (state.ColorWrite != _state.ColorWrite)
        glColorMask(state.ColorWrite, state.ColorWrite, state.ColorWrite, state.ColorWrite);
    if (state.AlphaToMask != _state.AlphaToMask)
        Enable(GL_SAMPLE_ALPHA_TO_COVERAGE, state.AlphaToMask);
    // All uses but Ignore pass only where the stencil equals StencilDepth. Add at 1 turns 1 into 2
    // and leaves a 0 alone, so nested masks cut each other. The count changes only where the depth
    // test passes too.
    if (state.Stencil != _state.Stencil || state.StencilDepth != _state.StencilDepth) {
        Enable(GL_STENCIL_TEST, state.Stencil != State::Ignore);
        glStencilFunc(GL_EQUAL, state.StencilDepth, 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, state.Stencil == State::Add ? GL_INCR : state.Stencil == State::Remove ? GL_DECR : GL_KEEP);
    }
    _state = state;
}

void GlDevice::Activate(int unit)
{
    if (_activeUnit != unit)
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    _activeUnit = unit;
}

// When the name is bound already this returns without activating the unit, so callers that go on
// to change the texture need Activate as well.
void GlDevice::UseTexture(int unit, GLuint name)
{
    if (_bound[size_t(unit)] == name)
        return;
    Activate(unit);
    glBindTexture(GL_TEXTURE_2D, name);
    _bound[size_t(unit)] = name;
}

void GlDevice::EditTexture(GLuint name)
{
    UseTexture(0, name);
    // The GL calls that follow work on the active unit, which may still be another one if the
    // texture was bound to unit 0 already.
    Activate(0);
}

void GlDevice::BindBlock(int binding, uint32_t first)
{
    // None leaves the binding as it is.
    if (first == None || _blocks[size_t(binding)] == first)
        return;
    _blocks[size_t(binding)] = first;
    // Blocks start at multiples of 256 bytes, the coarsest alignment that GL may ask for here.
    glBindBufferRange(GL_UNIFORM_BUFFER, GLuint(binding), _uniforms, GLintptr(first * sizeof(Vec4)), LargestBlock);
}

void GlDevice::Do(const Draw& c)
{
    // A program that doesn't work is replaced by its Otherwise, one step only; if that fails too,
    // nothing is drawn or counted.
    const GlProgram* program = &At(_programs, c.Program);
    if (!program->Works())
        program = &At(_programs, program->Otherwise());
    if (!program->Works())
        return;
    _frame.DrawCalls++;
    _frame.Instances += int(c.InstanceCount);
    _frame.Triangles += int64_t(c.IndexCount / 3) * c.InstanceCount;
    _frame.Vertices += int64_t(c.IndexCount) * c.InstanceCount;
    if (program->Name() != _program) {
        glUseProgram(_program = program->Name());
        _frame.ProgramChanges++;
    }

    for (int unit = 0; unit < program->TextureCount(); unit++) {
        TextureState& texture = At(_textures, _list->Textures[c.Textures + size_t(unit)]);
        UseTexture(unit, texture.Name);
        // Waiting until the texture is sampled makes the levels once, however many writes came
        // before. Activate is needed because UseTexture may have returned early.
        if (texture.MipsOld) {
            Activate(unit);
            glGenerateMipmap(GL_TEXTURE_2D);
            texture.MipsOld = false;
        }
    }
    BindBlock(1, c.Material);
    BindBlock(2, c.Bones);
    BindBlock(3, c.Canvas);
    Use(c.State);

    MeshState& mesh = At(_meshes, c.Mesh);
    glBindVertexArray(mesh.Array);
    PointInstances(mesh, c.FirstInstance);
    // GL wants the start in bytes: index 12 of a mesh with 32-bit indices is byte 48.
    const size_t size = mesh.ShortIndices ? 2 : 4;
    glDrawElementsInstanced(c.Lines ? GL_LINES : GL_TRIANGLES, GLsizei(c.IndexCount),
                            mesh.ShortIndices ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT, reinterpret_cast<void*>(c.FirstIndex * size),
                            GLsizei(c.InstanceCount));
}

void GlDevice::Do(const CopyDepth& c)
{
    const TextureState& from = At(_textures, c.From);
    const TextureState& to = At(_textures, c.To);
    LeaveTarget();
    // With several samples the depth belongs to ManyFrame, and Merge brings over only color, so it
    // is read from there.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.ManyFrame ? from.ManyFrame : from.Frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.Frame);
    glBlitFramebuffer(0, 0, from.Width, from.Height, 0, 0, to.Width, to.Height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

void GlDevice::Do(const Read& c)
{
    TextureState& target = At(_textures, c.Target);
    // The target needn't be the current one, so it is merged by itself; LeaveTarget then sees to
    // the current one.
    Merge(target);
    LeaveTarget();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, target.Frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // Returns once the pixels are in Into, with the bottom row first.
    glReadPixels(c.X, c.Y, c.Width, c.Height, GL_RGBA, GL_UNSIGNED_BYTE, c.Into);
}

void GlDevice::Do(const Present& c)
{
    LeaveTarget();
    // Without a window nothing is shown, but the counts below are still taken. Frame buffer 0 is
    // the window, and the picture is scaled smoothly if the sizes differ.
    if (int width, height; _context->WindowSize(width, height)) {
        const TextureState& picture = At(_textures, c.Target);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, picture.Frame);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, picture.Width, picture.Height, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                          picture.Width == width && picture.Height == height ? GL_NEAREST : GL_LINEAR);
        _context->Show();
    }
    // Slots stay in the vector after a Delete, so only those with a GL name count.
    for (const TextureState& texture : _textures) {
        _frame.Textures += texture.Name != 0;
        _frame.TextureBytes += texture.Bytes;
    }
    for (const MeshState& mesh : _meshes) {
        _frame.Meshes += mesh.Array != 0;
        _frame.MeshBytes += mesh.Bytes;
    }
    _counts = std::exchange(_frame, {});
}

}

std::unique_ptr<GraphicsDevice> MakeGlDevice(std::unique_ptr<GlContext> context)
{
    // No GL is called yet; the context is entered in Begin.
    return std::make_unique<GlDevice>(std::move(context));
}

}
