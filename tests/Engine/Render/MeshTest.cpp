/*
 * Tests the winding, joining and validation of mesh data. FaceNormal() derives a direction from
 * the order of a triangle's corners, and the tests compare it with positions and stored normals,
 * so a triangle wound the wrong way gives a negative product.
 */
#include "Engine/Render/Mesh.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {

// The cross product of two edges, not normalised: its length is twice the triangle's area, so it
// nears zero for a collapsed triangle. Reads the first submesh only.
Vec3 FaceNormal(const MeshData& data, size_t triangle)
{
    const uint32_t* corner = &data.Submeshes[0].Indices[triangle * 3];
    const Vec3& a = data.Vertices[corner[0]];
    return Cross(data.Vertices[corner[1]] - a, data.Vertices[corner[2]] - a);
}

}

TEST(Mesh, PrimitivesAreSeenFromOutside)
{
    for (const auto& mesh : {Mesh::Cube(), Mesh::Sphere(), Mesh::Cylinder(), Mesh::Capsule()}) {
        const MeshData& data = mesh->Data();
        for (size_t i = 0; i < data.Submeshes[0].Indices.size() / 3; i++) {
            const uint32_t corner = data.Submeshes[0].Indices[i * 3];
            if (FaceNormal(data, i).Length() < 1e-5f)    // at the poles
                continue;
            // The shapes lie around the origin, so a corner's position itself points outwards.
            EXPECT_GT(Dot(FaceNormal(data, i), data.Vertices[corner]), 0) << mesh->Name << " " << i;
            EXPECT_GT(Dot(FaceNormal(data, i), data.Normals[corner]), 0) << mesh->Name << " " << i;
        }
    }
    EXPECT_EQ(Mesh::Square()->Data().Normals[0], (Vec3{0, 0, -1}));
}

TEST(Mesh, AMirroredPartKeepsItsOutside)
{
    MeshData both = Mesh::Cube()->Data();
    // Mirroring along x reverses the winding, which Append has to make up for. The second cube
    // spans 2.5 to 3.5 in x, hence the joint bounds from -0.5 to 3.5.
    both.Append(Mesh::Cube()->Data(), Matrix::Of({3, 0, 0}, {}, {-1, 1, 1}));
    for (size_t i = 0; i < both.Submeshes[0].Indices.size() / 3; i++)
        EXPECT_GT(Dot(FaceNormal(both, i), both.Normals[both.Submeshes[0].Indices[i * 3]]), 0) << i;
    const Bounds bounds = both.ComputeBounds();
    EXPECT_LT(Distance(bounds.Min(), {-0.5f, -0.5f, -0.5f}), 1e-5f);
    EXPECT_LT(Distance(bounds.Max(), {3.5f, 0.5f, 0.5f}), 1e-5f);
}

TEST(Mesh, RefusesWhatDoesNotFitTogether)
{
    MeshData data = Mesh::Square()->Data();
    Mesh mesh(data);
    // The square has four vertices, so index 4 is one past the last.
    data.Submeshes[0].Indices[3] = 4;
    EXPECT_THROW(mesh.Set(data), Zelk::Base::ArgumentError);
    data = Mesh::Square()->Data();
    data.Normals.pop_back();
    EXPECT_THROW(mesh.Set(data), Zelk::Base::ArgumentError);
    EXPECT_EQ(mesh.Data().Normals.size(), 4u) << "what was there stays";
}
