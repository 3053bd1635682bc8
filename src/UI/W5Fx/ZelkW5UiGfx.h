#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::UI {

/// The moving pictures of the legacy interface, by id. Its file UIGfx.dat says which pieces of its sheets they are made of.
namespace ZelkW5UiGfx {

struct Frame {
    std::shared_ptr<Sprite> Picture;
    float Seconds;
    Engine::Rect Place;    // pixels of the box, y from its top
};

struct Anim {
    int32_t Id = 0;
    std::string Name;
    std::vector<Frame> Frames;
    Vec2 Size;    // of the box around all frames, in pixels

    bool Placed() const;    // some frame doesn't fill the box
};

std::shared_ptr<const Anim> Get(int32_t id);    // null when there is none
bool Play(const Ref<Image>& image, int32_t id);
void ClearCache();                                // the next one reads the file again
inline std::optional<std::string> DatOverride;    // in place of the file

}

/// Plays one on an image; on a child of it when its frames lie in different places.
class ZelkW5UiGfxAnim : public Engine::Component {
public:
    void Set(const Ref<Image>& image, std::shared_ptr<const ZelkW5UiGfx::Anim> animation);
    int32_t Frame() const { return _k; }
    int32_t GfxId() const { return _a ? _a->Id : -1; }
    const Ref<Image>& Drawn() const { return _draw; }    // the child

    void Update() override;
    void Enable() override;

private:
    void Show(int32_t frame);

    Ref<Image> _img, _draw;
    std::shared_ptr<const ZelkW5UiGfx::Anim> _a;
    int32_t _k = 0;
    double _next = 0;    // when the next frame is due
};

}
