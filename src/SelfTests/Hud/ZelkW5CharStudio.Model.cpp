/*
 * Helps to examine how a character model is drawn. FixMaterials changes the meshes or materials of
 * the parts by a mode, ShowPartsOfRest puts back which parts are on, and Materials and Describe
 * put the present state into text. They share _model, whose renderers they walk through, and
 * _parts, which holds the on and off state of each part at rest.
 */
#include "SelfTests/Hud/ZelkW5CharStudio.h"
#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Shader.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Renderer;

namespace {

/// Inside out.
std::shared_ptr<Engine::Mesh> Flip(const Engine::Mesh& source)
{
    // Works on a copy, so that whatever else uses the source mesh keeps its own faces.
    const auto mesh = source.Copy();
    mesh->Name = source.Name + "_cevrik";
    Engine::MeshData& data = mesh->Edit();
    // The normals turn along with the faces, or the light would fall on the wrong side.
    for (Engine::Vec3& normal : data.Normals)
        normal = -normal;
    // Swapping two corners reverses the winding: triangle 0, 1, 2 becomes 0, 2, 1. Submeshes of
    // lines have no triangles and stay as they are, and an incomplete group at the end is left
    // alone.
    for (auto& submesh : data.Submeshes)
        for (size_t i = 0; !submesh.Lines && i + 2 < submesh.Indices.size(); i += 3)
            std::swap(submesh.Indices[i + 1], submesh.Indices[i + 2]);
    return mesh;
}

std::string Text(const Engine::Vec3& v) { return Format("({0:0.00}, {1:0.00}, {2:0.00})", v.X, v.Y, v.Z); }

std::string MaterialNames(const Renderer& part)
{
    std::vector<std::string> names;
    for (const auto& material : part.Materials())
        names.push_back(material ? material->Name : "null");
    return Base::Join(names, ",");
}

}

bool ZelkW5CharStudio::IsWing(std::string_view name) { return Base::FindIgnoreCase(name, "ChiBang") != std::string::npos; }

/// "cevir" turns the meshes inside out, "opak" closes the holes that a head's picture cuts.
void ZelkW5CharStudio::FixMaterials(const std::string& mode) const
{
    if (mode == "0")
        return;
    for (const auto& part : _model->All<Renderer>(true)) {
        if (mode == "cevir") {
            // One lambda serves both kinds of renderer. The cast gives null for the kind a part is
            // not, so at most one of the two calls does anything.
            const auto turn = [](auto* renderer) {
                if (renderer && renderer->Mesh())
                    renderer->SetMesh(Flip(*renderer->Mesh()));
            };
            if (!IsWing(part->MyNode().Name)) {
                turn(dynamic_cast<Engine::SkinnedMeshRenderer*>(part.Get()));
                turn(dynamic_cast<Engine::MeshRenderer*>(part.Get()));
            }
            continue;
        }
        for (size_t slot = 0; slot < part->Materials().size(); slot++) {
            const auto material = part->OwnMaterial(slot);
            // Takes materials with "_Tou_" in their name but leaves out those that also have
            // "TouFa".
            if (mode != "opak" || !material || !Base::Contains(material->Name, "_Tou_")
                || Base::Contains(material->Name, "TouFa"))
                continue;
            // A cutoff of 0 lets each pixel through, but not every shader has that value. The
            // keyword and the queue change with it, so the part is drawn as fully opaque.
            if (material->Has("alphaCutoff"))
                material->SetFloat("alphaCutoff", 0);
            material->SetKeyword("_ALPHATEST_ON", false);
            material->SetQueue(Engine::Material::Opaque);
        }
    }
}

/// As they are in the pose of rest: movements switch parts on and off.
void ZelkW5CharStudio::ShowPartsOfRest() const
{
    // A part may be gone by now, so the reference is tested first; those already in the right
    // state are not touched.
    for (const auto& [part, isOn] : _parts)
        if (part && part->Enabled() != isOn)
            part->SetEnabled(isOn);
}

std::string ZelkW5CharStudio::Materials() const
{
    std::vector<std::string> materials;
    for (const auto& part : _model->All<Renderer>(true))
        for (const auto& material : part->Materials())
            if (material)
                materials.push_back(
                    Format("{0}:q{1}", material->Name, material->Queue())
                    + (material->Has("alphaCutoff") ? Format(":cut{0:0.00}", material->Float("alphaCutoff")) : ""));
    return Base::Join(materials, " | ");
}

/// For who wonders why nothing is to be seen: all parts, and a cube beside them.
void ZelkW5CharStudio::Describe()
{
    const Vec3 origin = _rig->WorldPosition();
    Engine::Bounds first;
    for (const auto& part : _model->All<Renderer>(true)) {
        const Engine::Bounds bounds = part->WorldBounds();
        // Equal to a default Bounds means that none has been taken yet, so this keeps the first
        // active part for the camera line at the end.
        if (part->Active() && first == Engine::Bounds())
            first = bounds;
        Step(Format("  renderer {0} {1} açık={2}/{3} merkez={4} boyut={5} mat={6}", part->MyNode().Name,
                    Base::EnumName(part->RendererKind()), part->Enabled(), part->MyNode().Active(), Text(bounds.Center - origin),
                    Text(bounds.Size()), MaterialNames(*part)));
    }
    // A plain cube of known size and place, half a unit beside the rig's origin and one above it.
    // If it is seen and the model is not, the camera works and the cause lies with the parts.
    const auto material = std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit"));
    const auto cube = Engine::MeshRenderer::Create("Kup", Engine::Mesh::Cube(), material, _rig);
    cube->MyNode().SetPosition({0.5f, 1, 0});
    cube->MyNode().SetScale({0.3f, 0.3f, 0.3f});
    const Engine::Node& eye = _camera->MyNode();
    Step(Format("kamera konum={0} ileri={1} maske={2} uzak={3}; ilk renderer={4} / {5}", Text(eye.WorldPosition()),
                Text(eye.Forward()), _camera->LayerMask, _camera->Far, Text(first.Center), Text(first.Size())));
}

}
