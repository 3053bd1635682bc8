/*
 * Builds a small binary glTF model in memory, for tests of code that reads such models.
 * SampleModel first hands its numbers to a GlbWriter and keeps the index that each call returns,
 * then sets these indices into a JSON text that ties them together as mesh, skin, nodes, material
 * and animation. Whoever adds an array must also add its index to the arguments of the Format call
 * whose text names it.
 */
#pragma once

#include "Engine/Render/Picture.h"
#include "TestData/GlbWriter.h"

#include <string>

namespace TestData {

/// A square that hangs on two bones, with a picture, a morph target and a clip of one second. Its upper left corner is red.
inline std::string SampleModel()
{
    GlbWriter file;
    const int positions = file.Floats("VEC3", 4, {0, 0, 0, 1, 0, 0, 1, 2, 0, 0, 2, 0});
    const int normals = file.Floats("VEC3", 4, {0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1});
    const int tangents = file.Floats("VEC4", 4, {1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1});
    // V runs downwards: the vertex at (0, 2, 0), the upper left one, has uv (0, 0).
    const int uv = file.Floats("VEC2", 4, {0, 1, 1, 1, 1, 0, 0, 0});
    const int joints = file.Shorts("VEC4", 4, {0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0});
    // The weights of the third and the fourth vertex add up to 2, so they are shares only after
    // division by the sum: 1, 1 means one half on each bone.
    const int weights = file.Floats("VEC4", 4, {1, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 1, 1, 0, 0});
    const int indices = file.Shorts("SCALAR", 6, {0, 1, 2, 0, 2, 3});
    const int higher = file.Floats("VEC3", 4, {0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1, 0});
    // Written column by column, so the translation comes last. The second matrix takes back the
    // head's place at (3, 1, 0).
    const int binds = file.Floats("MAT4", 2, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0,  0,  0, 1,    //
                                              1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -3, -1, 0, 1});
    // The clip begins at half a second, so its length of 1 differs from its last time, 1.5.
    const int times = file.Floats("SCALAR", 3, {0.5f, 1, 1.5f});
    const int moves = file.Floats("VEC3", 3, {3, 1, 0, 3, 2, 0, 3, 1, 0});
    const int stays = file.Floats("VEC3", 3, {0, 0, 0, 0, 0, 0, 0, 0, 0});
    // No turn, a quarter turn about y, and no turn again: a quaternion with all signs reversed,
    // here (0, 0, 0, -1), is the same rotation.
    const int turns = file.Floats("VEC4", 3, {0, 0, 0, 1, 0, 0.70710678f, 0, 0.70710678f, 0, 0, 0, -1});
    const int grows = file.Floats("SCALAR", 3, {0, 1, 0});
    Zelk::Engine::Picture picture(2, 2, {255, 255, 255, 255});
    picture.At(0, 1) = {255, 0, 0, 255};
    const int image = file.View(picture.Png());

    // Doubled braces become single ones in the result. The second text numbers its places anew:
    // there {0} is the times, not the positions.
    return file.Bytes(
        Zelk::Base::Format(
            R"("meshes": [{{"name": "Body", "extras": {{"targetNames": ["higher"]}}, "primitives": [{{"material": 0, "indices": {6},
            "attributes": {{"POSITION": {0}, "NORMAL": {1}, "TANGENT": {2}, "TEXCOORD_0": {3}, "JOINTS_0": {4}, "WEIGHTS_0": {5}}},
            "targets": [{{"POSITION": {7}}}]}}]}}],
        "skins": [{{"joints": [1, 2], "inverseBindMatrices": {8}}}],
        "nodes": [{{"name": "Figure", "mesh": 0, "skin": 0}}, {{"name": "Bip01", "children": [2]}},
                  {{"name": "Bip01 Head", "translation": [3, 1, 0]}}, {{"name": "Elsewhere"}}],
        "scenes": [{{"nodes": [0, 1]}}],
        "images": [{{"bufferView": {9}, "mimeType": "image/png"}}], "textures": [{{"source": 0}}],
        "materials": [{{"name": "Skin", "alphaMode": "MASK", "alphaCutoff": 0.25, "doubleSided": true,
            "pbrMetallicRoughness": {{"baseColorTexture": {{"index": 0,
                "extensions": {{"KHR_texture_transform": {{"scale": [2, 4], "offset": [0.5, 0.25]}}}}}},
                "baseColorFactor": [0.25, 1, 1, 0.5], "metallicFactor": 0}}}}],)",
            positions, normals, tangents, uv, joints, weights, indices, higher, binds, image)
        + Zelk::Base::Format(R"(
        "animations": [{{"name": "Kos", "samplers": [
            {{"input": {0}, "output": {1}}}, {{"input": {0}, "output": {2}}}, {{"input": {0}, "output": {3}}},
            {{"input": {0}, "output": {4}, "interpolation": "STEP"}}], "channels": [
            {{"sampler": 0, "target": {{"node": 2, "path": "translation"}}}},
            {{"sampler": 1, "target": {{"node": 1, "path": "translation"}}}},
            {{"sampler": 2, "target": {{"node": 2, "path": "rotation"}}}},
            {{"sampler": 3, "target": {{"node": 0, "path": "weights"}}}}]}}])",
                             times, moves, stays, turns, grows));
}

}
