#pragma once

#include "Engine/Render/Renderer.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Zelk::Game {

/// Makes a tree of nodes see-through, by materials of its own.
class ZelkFade {
public:
    using Skip = std::function<bool(const Engine::Renderer& renderer)>;

    static ZelkFade Begin(const Engine::Ref<Engine::Node>& root, const Skip& skip = {});    // as opaque as before
    void Set(float a);                                                                      // 0: invisible, 1: as it was
    void Release() { _mats.clear(); }
    size_t MaterialCount() const { return _mats.size(); }

    static void MakeTransparent(Engine::Material& material);

private:
    struct Faded {
        std::shared_ptr<Engine::Material> Material;
        std::optional<Engine::Property> Tint, Cutoff;    // as this material calls them
        Engine::Color Color;
        float CutoffValue = 0;
    };
    std::vector<Faded> _mats;
};

/// What stands between the camera and the character: see-through while it is there, and then as it was.
class ZelkCameraAlpha {
public:
    using Object = Engine::Ref<Engine::Node>;

    void Apply(const std::vector<Object>& want, float alpha);    // these and no others. Who is faded already stays as it is
    void Restore(const Object& object);
    void Clear() { Apply({}, 1); }
    bool IsFaded(const Object& object) const;
    size_t Count() const { return _on.size(); }

    static bool Skip(const Engine::Renderer& renderer);                // names and numbers stay
    static inline void (*Restored)(const Object& object) = nullptr;    // its materials may be those of another tier by now

private:
    struct Before {
        Engine::Ref<Engine::Renderer> Renderer;
        std::vector<std::shared_ptr<Engine::Material>> Materials;
        Engine::Renderer::Shadows CastShadows;
    };
    struct Entry {
        Object Node;
        std::vector<Before> Saved;
        ZelkFade Fade;
    };
    static void GiveBack(const Entry& entry);

    std::vector<Entry> _on;
};

}
