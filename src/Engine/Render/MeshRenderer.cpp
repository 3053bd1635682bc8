/*
 * Puts a renderer on a new node and, when drawing, picks the mesh for the distance and adds one
 * entry per material that is set.
 */
#include "Engine/Render/MeshRenderer.h"

#include "Engine/Render/DrawList.h"

namespace Zelk::Engine {

Ref<MeshRenderer> MeshRenderer::Create(std::string name, std::shared_ptr<Engine::Mesh> mesh,
                                       std::shared_ptr<Engine::Material> material, Ref<Node> parent)
{
    const Ref<MeshRenderer> renderer = Node::Create(std::move(name), parent)->Add<MeshRenderer>();
    renderer->SetMesh(std::move(mesh));
    renderer->SetMaterial(std::move(material));
    return renderer;
}

void MeshRenderer::Draw(DrawList& list) const
{
    const Matrix& place = MyNode().World();
    const Engine::Mesh* mesh = _mesh.get();
    if (mesh && !Coarser.empty()) {
        // Dividing by the scale lets larger things stay detailed for longer: 20 away at scale 2
        // counts as 10. The last level that matches wins.
        const float away = list.Remoteness(place.Position) / place.Up.Length();
        for (const Level& level : Coarser)
            if (away > level.From)
                mesh = level.Mesh.get();
    }
    if (!mesh || !mesh->SubmeshCount())
        return;
    const size_t last = mesh->SubmeshCount() - 1;
    // Surplus materials draw the last submesh again: three on two submeshes use 0, 1, 1.
    for (size_t slot = 0; slot < Materials().size(); slot++)
        if (const Engine::Material* material = Materials()[slot].get())
            list.Add(*mesh, std::min(slot, last), *material, place);
}

}
