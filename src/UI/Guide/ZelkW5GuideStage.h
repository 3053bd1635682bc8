#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/Guide/ZelkW5GuideDemos.h"

namespace Zelk::UI {

/// Plays the demo of a page in a loop, with a chip and a caption for each step. Without a demo it shows a picture or an icon.
class ZelkW5GuideStage : public Engine::Component {
public:
    static constexpr float CW = 800, CH = 266, BarH = 36;

    static Ref<ZelkW5GuideStage> Build(const Ref<Box>& r, float w, float h, bool compact);    // compact: without the bar of steps

    void Play(const std::string& anim, const std::string& art, std::vector<Markup> captions, bool restart);
    void Stop() { SetEnabled(false); }
    void Jump(int32_t k);             // and plays on
    void Seek(int32_t k, float t);    // and stays there

    std::string Anim;
    int32_t Step() const { return _step; }
    int32_t StepCount() const { return _demo ? _demo->Steps() : 0; }
    std::string Caption() const;
    bool HasDemo() const { return _demo.has_value(); }
    bool StillShown() const;
    bool ArtShown() const;
    Ref<Box> Canvas() const { return _canvas; }

    void Update() override;

private:
    struct Chip {
        Ref<Image> circle;
        Ref<Label> number;
    };

    void BuildBar();
    void ShowPicture(const std::string& art);
    void BuildChips();
    void PaintChips();
    void GoTo(int32_t k, std::optional<float> frozenAt);
    void ApplyNow();

    Ref<Box> _r, _canvas, _bar, _chips;
    Ref<Image> _art, _still;
    Ref<Label> _caption;
    float _w = 0, _h = 0;
    bool _compact = false;
    std::optional<GuideDemo> _demo;
    std::vector<Markup> _caps;
    int32_t _step = 0;
    double _stepStart = 0;
    std::optional<float> _frozenT;
    std::vector<Chip> _chipUi;
};

}
