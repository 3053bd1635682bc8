#pragma once

#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <map>

namespace Zelk::UI {
class ZelkW5UiHox;
}

namespace Zelk::SelfTests {

/// The game's particle effects over windows: each alone on a bench, where its pixels are judged, then played by the windows that
/// use it. "-zelkUiHoxIds 12065,80304" benches only these; "-zelkUiHoxKeskin" looks at their sharpness alone.
class ZelkW5UiHoxTest final : public Scenario {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Box = UI::Box;
    using Effect = UI::ZelkW5UiHox;
    using Rect = Engine::Rect;
    void Update() override;

private:
    Routine Steps() override;
    void Conclude() override;

    // ---- Alone: ZelkW5UiHoxTest.cpp
    std::vector<int32_t> Asked() const;
    Ref<Box> Panel();
    Ref<Effect> OnBench(int32_t id, bool repeat, Engine::Vec2 offset = {}, float sx = 1);
    Routine Bench(int32_t id);
    void CheckSize(int32_t id, const Ref<Effect>& effect);
    Routine PlayerSettings();
    Routine Sharpness(std::vector<int32_t> ids);
    Engine::Picture Around(const Effect& effect) const;
    Routine SharpnessOf(int32_t id, Engine::Vec2 offset, float sx, std::string tag);

    // ---- In their windows: ZelkW5UiHoxTest.Windows.cpp
    Routine ImitatePace();
    Routine Windows();
    Routine Expect(int32_t id, Ref<Box> window, std::string where, std::string shot = {});
    Routine Dungeon();
    Routine Impart();
    Routine Crafts();
    Routine Forge();
    Routine Stars();
    Routine Hints();
    Routine Balloon();
    Routine Hud();
    Routine ForgePage(int32_t tab, std::string name, std::function<void()> fire, int32_t text, int32_t box, std::string shot);
    void OnFxCreated(Effect& effect);

    Ref<Box> _panel;
    std::deque<std::string> _table;
    int32_t _slowerBy = 0;                      // each frame, in milliseconds
    size_t _mostBytes = 0;                      // of one effect's texture
    std::string _largest = "-";                 // and which one it was
    std::map<int32_t, Ref<Effect>> _created;    // the last one of each id, since somebody asked for it
    std::map<std::string, int32_t> _benched;    // looks that have been judged, by their first id
};

}
