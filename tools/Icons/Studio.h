#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/Picture.h"

#include <string>

namespace Zelk::Engine {
class Camera;
class Material;
class Texture;
}

namespace Icons {

using Zelk::Engine::Color;
using Zelk::Engine::MeshData;
using Zelk::Engine::Picture;
using Zelk::Engine::Quat;
using Zelk::Engine::Rect;
using Zelk::Engine::Vec2;
using Zelk::Engine::Vec3;

/// What a surface is made of: how much it shines, and what kind of stuff it is. It stands in the texture coordinates of a mesh.
enum class Stuff { Plain, Metal, Gem, Light };
Vec2 Surface(Stuff stuff, float gloss);

Picture Shrunk(const Picture& picture, int times);    // each pixel is the mean of so many by so many

/// Something to be photographed.
struct Thing {
    MeshData Mesh;
    std::shared_ptr<Zelk::Engine::Texture> Skin;    // then Mesh.Uv are places on it
    Quat Turn;                                      // as it stands it looks at the camera
    Rect Window{0, 0, 1, 1};                        // the part of the picture that is kept; square
    Color Tint;
};

/// A figure of the game in its first pose, without the hands that belong to an armour.
Thing OfGame(const std::string& figure);

/// Takes pictures with light from the upper left, on nothing. Each thing fills its picture.
class Studio {
public:
    Studio();
    Picture Take(const Thing& thing, int side);

private:
    Zelk::Engine::Ref<Zelk::Engine::Camera> _camera;
    std::shared_ptr<Zelk::Engine::Material> _material;
};

}
