#pragma once

#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"

#include <map>

namespace Zelk::Grafik {

/// Draws the pebbles of a map, which have no nodes: chunk by chunk, for each camera that is near and looks at them.
class ZelkZeminCizici : public Engine::Component {
public:
    float mesafe = 70;    // from the camera to a chunk

    void Ekle(const std::shared_ptr<Engine::Mesh>& mesh, const std::vector<std::shared_ptr<Engine::Material>>& mats,
              const Engine::Matrix& place, bool golge, float parca);
    int32_t ParcaSayisi() const { return int32_t(_p.size()); }
    int32_t OrnekSayisi() const { return _count; }
    void Ciz(Engine::Camera& camera);

    void Enable() override;
    void Disable() override;

private:
    struct Grup {    // drawn at once
        std::shared_ptr<Engine::Mesh> mesh;
        std::shared_ptr<Engine::Material> mat;
        size_t sub;
        bool golge;
        std::vector<Engine::Matrix> m;
    };
    struct ParcaV {
        Engine::Bounds b;
        std::vector<Grup> gruplar;
    };

    std::vector<ParcaV> _p;
    std::map<std::pair<int32_t, int32_t>, size_t> _yer;    // of a chunk among them
    int32_t _count = 0;
    Base::Subscription _drawing;
};

}
