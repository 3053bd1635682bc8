#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {
class Material;
class Texture;
}

namespace Zelk::Fx {

/// What patches on the ground and the target ring look like. Packaged as Zelk/FxDegisim.
class ZelkChangeTextures {
public:
    struct Entry {
        int32_t id = 0;
        std::shared_ptr<Engine::Texture> texture;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("id", &Entry::id);
            visit("texture", &Entry::texture);
        }
    };

    std::shared_ptr<Engine::Material> template_;
    std::vector<Entry> textures;

    std::shared_ptr<Engine::Texture> Get(int32_t id) const;
    /// A copy of the packaged template with that texture; null when one of them is missing.
    static std::shared_ptr<Engine::Material> NewMaterial(int32_t textureId, std::string name);

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("template", &ZelkChangeTextures::template_);
        visit("textures", &ZelkChangeTextures::textures);
    }
};

}
