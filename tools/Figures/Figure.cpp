/*
 * Gathers the pieces, bones and takes of a figure and writes them as one binary glTF file. Shapes
 * are filled through Add, then Finish shades them, and Scale resizes the model along with the
 * takes it has by then. Glb hands the figure to a Writer, which puts the numbers into a GlbWriter
 * and builds the JSON around the indices it gets back. On the way out x is mirrored, and this has
 * to be done alike for places, turns, bones and triangles.
 */
#include "Figure.h"

#include "TestData/GlbWriter.h"

#include <set>

namespace Figures {

using Zelk::Base::Format;

Shape& Figure::Add(std::string piece)
{
    // The reference points into the vector, so it holds only until the next Add, which may move
    // the pieces.
    Pieces.push_back({std::move(piece), {}});
    return Pieces.back().Shape;
}

void Figure::Finish()
{
    std::vector<Shape*> shapes;
    for (Piece& piece : Pieces)
        shapes.push_back(&piece.Shape);
    Occlude(shapes, 0.75f);
}

void Figure::Scale(float size)
{
    // Takes store the place of the hips, not a shift, so they must grow with the bones; turns and
    // normals don't change with size. Takes that are added later aren't scaled, and a second call
    // multiplies again: 1.12 twice makes 1.2544.
    for (Bone& bone : Skeleton.Bones)
        bone.At *= size;
    for (Piece& piece : Pieces)
        for (Vec3& vertex : piece.Shape.Mesh.Vertices)
            vertex *= size;
    for (Take& take : Takes)
        for (Take::Frame& frame : take.Frames)
            frame.Hips *= size;
}

namespace {

std::string Joined(const std::vector<std::string>& items)
{
    // Gives an empty text for an empty list. Callers then leave the whole property out, since glTF
    // doesn't allow empty arrays for children or animations.
    std::string all;
    for (const std::string& item : items)
        all += (all.empty() ? "" : ", ") + item;
    return all;
}

// Files have right-handed axes: x runs to the figure's left.
void Put(std::vector<float>& into, const Vec3& v) { into.insert(into.end(), {-v.X, v.Y, v.Z}); }
// Mirroring x keeps turns about x and reverses those about y and z. A quarter turn about y, {0,
// 0.707, 0, 0.707}, becomes {0, -0.707, 0, 0.707}.
void Put(std::vector<float>& into, const Quat& q) { into.insert(into.end(), {q.X, -q.Y, -q.Z, q.W}); }

class Writer {
public:
    // Keeps a reference, so the figure must outlive the writer. Write fills _file as it goes and
    // is meant to run once for each writer.
    explicit Writer(const Figure& figure) : _figure(figure) {}

    std::string Write()
    {
        std::vector<std::string> meshes, nodes, joints, tops{"0"}, takes;
        const auto& bones = _figure.Skeleton.Bones;
        std::vector<float> binds;
        // Bones come first, so that bone i is also node i; joints and animation channels rely on
        // this. The scene lists node 0 as the only bone at the top, so the other bones must
        // descend from it.
        for (size_t i = 0; i < bones.size(); i++) {
            std::vector<std::string> children;
            for (size_t child = 0; child < bones.size(); child++)
                if (bones[child].Parent == int(i))
                    children.push_back(std::to_string(child));
            const Vec3 at = _figure.Skeleton.Offset(int(i)), bind = -bones[i].At;
            nodes.push_back(Format(R"({{"name": "{0}", "translation": [{1}, {2}, {3}]{4}}})", bones[i].Name, -at.X, at.Y, at.Z,
                                   children.empty() ? "" : ", \"children\": [" + Joined(children) + "]"));
            joints.push_back(std::to_string(i));
            // The bones of the model are unturned, so the inverse bind matrix only moves by -At.
            // It is stored column by column, with the move in the last four numbers and its x
            // mirrored.
            binds.insert(binds.end(), {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -bind.X, bind.Y, bind.Z, 1});
        }
        for (const Figure::Piece& piece : _figure.Pieces) {
            tops.push_back(std::to_string(nodes.size()));
            // The node gets the name before the bar, or all of it if there is no bar, while the
            // mesh keeps the full name. The count of meshes is the index that this piece's mesh is
            // about to get.
            nodes.push_back(Format(R"({{"name": "{0}", "mesh": {1}, "skin": 0}})", piece.Name.substr(0, piece.Name.find('|')),
                                   meshes.size()));
            meshes.push_back(Mesh(piece));
        }
        for (const Take& take : _figure.Takes)
            takes.push_back(Animation(take));
        const int bindsAt = _file.Floats("MAT4", binds, int(bones.size())), image = _file.View(_figure.Picture.Png(false));
        return _file.Bytes(Format(R"("meshes": [{0}], "nodes": [{1}], "scenes": [{{"nodes": [{2}]}}],
            "skins": [{{"joints": [{3}], "inverseBindMatrices": {4}}}], "images": [{{"bufferView": {5}, "mimeType": "image/png"}}],
            "textures": [{{"source": 0}}], "materials": [{{"name": "{6}", "doubleSided": true,
            "pbrMetallicRoughness": {{"baseColorTexture": {{"index": 0}}, "metallicFactor": 0, "roughnessFactor": 0.85}}}}]{7})",
                                  Joined(meshes), Joined(nodes), Joined(tops), Joined(joints), bindsAt, image, _figure.Name,
                                  takes.empty() ? "" : ", \"animations\": [" + Joined(takes) + "]"));
    }

private:
    std::string Mesh(const Figure::Piece& piece)
    {
        const MeshData& mesh = piece.Shape.Mesh;
        std::vector<float> places, normals, colors, uv, weights;
        std::vector<uint16_t> bones, indices;
        for (size_t i = 0; i < mesh.Vertices.size(); i++) {
            Put(places, mesh.Vertices[i]);
            Put(normals, mesh.Normals[i]);
            const Color& c = mesh.Colors[i];
            // Vertex colours are linear in glTF, and squaring comes close to undoing the sRGB
            // curve: 0.5 becomes 0.25. Alpha is no colour and stays.
            colors.insert(colors.end(), {c.R * c.R, c.G * c.G, c.B * c.B, c.A});    // as light
            uv.insert(uv.end(), {mesh.Uv[i].X, 1 - mesh.Uv[i].Y});
            bones.insert(bones.end(), std::begin(mesh.Weights[i].Bones), std::end(mesh.Weights[i].Bones));
            weights.insert(weights.end(), std::begin(mesh.Weights[i].Weights), std::end(mesh.Weights[i].Weights));
        }
        const std::vector<uint32_t>& corners = mesh.Submeshes.at(0).Indices;
        // Swapping two corners makes up for the mirrored x, which would otherwise turn the
        // triangles inside out. Indices have 16 bits, so the vertices of a piece must be few
        // enough to be numbered by them.
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            for (const size_t k : {0, 2, 1})
                indices.push_back(uint16_t(corners[i + k]));
        const int count = int(mesh.Vertices.size());
        // C++ leaves open in which order these arguments are evaluated. That does no harm, as each
        // call returns the index of its own data.
        return Format(
            R"({{"name": "{0}", "primitives": [{{"material": 0, "indices": {1}, "attributes": {{"POSITION": {2}, "NORMAL": {3},
            "COLOR_0": {4}, "TEXCOORD_0": {5}, "JOINTS_0": {6}, "WEIGHTS_0": {7}}}}}]}})",
            piece.Name, _file.Shorts("SCALAR", indices, int(indices.size())), _file.Floats("VEC3", places, count),
            _file.Floats("VEC3", normals, count), _file.Floats("VEC4", colors, count), _file.Floats("VEC2", uv, count),
            _file.Shorts("VEC4", bones, count), _file.Floats("VEC4", weights, count));
    }

    std::string Animation(const Take& take)
    {
        std::vector<float> times, hips;
        for (size_t i = 0; i < take.Frames.size(); i++) {
            times.push_back(float(i) / Take::FramesPerSecond);
            Put(hips, take.Frames[i].Hips);
        }
        // All channels of a take share this one list of times.
        const int count = int(times.size()), input = _file.Floats("SCALAR", times, count);
        std::vector<std::string> samplers, channels;
        const auto add = [&](size_t bone, const char* path, int output) {
            // The channel is written before its sampler is added, while the size of the list is
            // still that sampler's index.
            channels.push_back(
                Format(R"({{"sampler": {0}, "target": {{"node": {1}, "path": "{2}"}}}})", samplers.size(), bone, path));
            samplers.push_back(Format(R"({{"input": {0}, "output": {1}}})", input, output));
        };
        // Only the first bone moves; the others keep their offsets and just turn. Every frame
        // therefore needs a turn for each bone.
        add(0, "translation", _file.Floats("VEC3", hips, count));
        for (size_t bone = 0; bone < _figure.Skeleton.Bones.size(); bone++) {
            std::vector<float> turns;
            for (const Take::Frame& frame : take.Frames)
                Put(turns, frame.Turns[bone]);
            add(bone, "rotation", _file.Floats("VEC4", turns, count));
        }
        return Format(R"({{"name": "{0}", "extras": {{"loop": {1}}}, "samplers": [{2}], "channels": [{3}]}})", take.Name,
                      take.Loops ? "true" : "false", Joined(samplers), Joined(channels));
    }

    const Figure& _figure;
    TestData::GlbWriter _file;
};

}

std::string Figure::Glb() const { return Writer(*this).Write(); }

}
