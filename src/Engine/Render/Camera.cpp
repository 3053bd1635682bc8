/*
 * Keeps the active cameras in the list of the RenderScene and turns points from the world into
 * those of the picture and back. The way leads through the view matrix, the projection, the
 * viewport's 0 .. 1 and then pixels; the way back undoes these in reverse. Each call works from
 * the node and the fields as they are now, so nothing has to be refreshed after a change. The
 * drawing itself is left to a new CameraPainter for each Render.
 */
#include "Engine/Render/Camera.h"

#include "Engine/Render/CameraPainter.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/View.h"

namespace Zelk::Engine {

Base::Event<Camera&> Camera::BeforeRender;
Base::Event<Camera&> Camera::AfterRender;

void Camera::Enable() { RenderScene::Get().Cameras.push_back(this); }
void Camera::Disable() { std::erase(RenderScene::Get().Cameras, this); }

Ref<Camera> Camera::Main()
{
    for (Camera* camera : RenderScene::Get().Cameras)
        if (camera->MainCamera)
            return camera;
    return {};
}

Scratch<Ref<Camera>> Camera::All()
{
    Scratch<Ref<Camera>> all(RenderScene::Get().Cameras.begin(), RenderScene::Get().Cameras.end());
    for (size_t i = 1; i < all.size(); i++)    // few, and mostly in order: equal ones as they were enabled
        for (size_t k = i; k > 0 && all[k]->Depth < all[k - 1]->Depth; k--)
            std::swap(all[k], all[k - 1]);
    return all;
}

void Camera::Render() { CameraPainter(*this).Paint(); }

void Camera::Enqueue(Pass& pass)
{
    // Goes in before the first later event, so equal ones keep their order: a second 300 lands
    // between 300 and 500. The painter walks the list only forwards and relies on this. Only the
    // address is kept, so the pass must live until it has run.
    const auto later =
        std::find_if(_passes.begin(), _passes.end(), [&](const Pass* queued) { return queued->Event > pass.Event; });
    _passes.insert(later, &pass);
}

Rect Camera::PixelRect() const
{
    const Vec2 size = Target ? Target->Size() : Graphics::WindowPicture()->Size();
    return {Viewport.X * size.X, Viewport.Y * size.Y, Viewport.Width * size.X, Viewport.Height * size.Y};
}

Matrix4 Camera::ViewMatrix() const
{
    const Matrix& place = MyNode().World();
    // Only directions are taken from the node, so its scale doesn't change the picture. The second
    // Cross sets up square to the other two.
    const Vec3 forward = place.Forward.Normalized(), right = Cross(place.Up, forward).Normalized();
    return Matrix{right, Cross(forward, right), forward, place.Position}.Inverse();
}

Matrix4 Camera::ProjectionMatrix() const
{
    if (Projection)
        return *Projection;
    const Rect pixels = PixelRect();
    const float aspect = Aspect.value_or(pixels.Height > 0 ? pixels.Width / pixels.Height : 1);
    if (!Orthographic)
        return Matrix4::Perspective(FieldOfView, aspect, Near, Far);
    // Size 5 with an aspect of 2 shows 20 by 10.
    const float height = OrthographicSize, width = height * aspect;
    return Matrix4::Orthographic(-width, width, -height, height, Near, Far);
}

Vec3 Camera::WorldToViewport(const Vec3& point) const
{
    const Vec4 seen = ViewMatrix() * Vec4{point.X, point.Y, point.Z, 1};
    const Vec4 clip = ProjectionMatrix() * seen;
    const float w = clip.W == 0 ? 1e-6f : clip.W;
    // Z comes from the view and not from the projection, as a plain distance that ViewportToWorld
    // takes back. A clip.X of 1 with a W of 2 gives 0.75.
    return {clip.X / w * 0.5f + 0.5f, clip.Y / w * 0.5f + 0.5f, seen.Z};
}

Vec3 Camera::ViewportToWorld(const Vec3& point) const
{
    // The depth that lies so far in front, and from there back.
    const Matrix4 projection = ProjectionMatrix();
    const Vec4 clip = projection * Vec4{0, 0, point.Z, 1};
    const float w = clip.W == 0 ? 1e-6f : clip.W;
    const Vec3 seen = projection.Inverse().Project({point.X * 2 - 1, point.Y * 2 - 1, clip.Z / w});
    return ViewMatrix().Inverse().Project(seen);
}

namespace {
Vec3 Scaled(const Vec3& point, const Rect& pixels)
{
    return {pixels.X + point.X * pixels.Width, pixels.Y + point.Y * pixels.Height, point.Z};
}
// Pixel 150 in a rectangle that starts at 100 and is 200 wide gives 0.25.
Vec3 Unscaled(const Vec3& point, const Rect& pixels)
{
    return {(point.X - pixels.X) / pixels.Width, (point.Y - pixels.Y) / pixels.Height, point.Z};
}
}

Vec3 Camera::WorldToScreen(const Vec3& point) const { return Scaled(WorldToViewport(point), PixelRect()); }
Vec3 Camera::ScreenToWorld(const Vec3& point) const { return ViewportToWorld(Unscaled(point, PixelRect())); }

Ray Camera::ViewportRay(const Vec2& point) const
{
    // Two points, one on each plane, give the right direction with and without perspective. Hits
    // are counted from the near plane, not from the camera.
    const Vec3 near = ViewportToWorld({point.X, point.Y, Near}), far = ViewportToWorld({point.X, point.Y, Far});
    return {near, (far - near).Normalized()};
}

Ray Camera::ScreenRay(const Vec2& point) const
{
    const Vec3 at = Unscaled({point.X, point.Y, 0}, PixelRect());
    return ViewportRay({at.X, at.Y});
}

bool Camera::Sees(const Bounds& bounds) const
{
    const Rect pixels = PixelRect();
    return View::Unlit(*this, int(pixels.Width), int(pixels.Height)).Sees(bounds);
}

}
