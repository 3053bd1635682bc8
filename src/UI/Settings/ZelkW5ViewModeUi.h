#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Form.h"

#include <array>

namespace Zelk::UI {

/// Where the player picks how the camera looks at the world: 3D (0), 2.5D (1) or 2D (2).
class ZelkW5ViewModeUi : public ZelkW5Feature<ZelkW5ViewModeUi> {
public:
    static constexpr int32_t ModeCount = 3;

    void Build() override;
    void Update() override;

    void Show();
    void Hide();
    void Toggle() { Shown() ? Hide() : Show(); }
    bool Shown() const;
    void Choose(int32_t mode);
    void ClickOk();

    static int32_t Saved();
    int32_t Pick() const { return _pick.value_or(Saved()); }    // the last choice outlasts a closing
    int32_t ShownMode = -1;

    Ref<Box> WindowRect() const { return _w; }
    std::string OkWord() const;
    std::string View(int32_t mode) const;    // the texts on its plate, joined by "|"

private:
    struct Plate {
        Ref<Box> picture, words;
        ZelkW5Form::Mark check;
    };

    void BuildPlate(int32_t mode);
    void Draw(int32_t mode);

    Ref<Box> _w;
    Ref<ZelkW5Button> _ok;
    std::array<Plate, ModeCount> _plates;
    std::optional<int32_t> _pick;
};

}
