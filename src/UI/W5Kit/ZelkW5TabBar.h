#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace Zelk::UI {

/// A row of tabs in a strip, all in letters of one size. They are as wide as their texts, and shrink where the strip is too short or
/// other controls stand at its right end.
class ZelkW5TabBar : public Engine::Component {
public:
    static float Height();    // the usual one; on phones as much as a finger needs
    static Ref<ZelkW5TabBar> Create(const Ref<Box>& strip, const std::vector<std::string>& labels, float h, float minW = 64);

    int Selected = 0;            // written by itself it changes nothing that is seen
    Base::Event<int> Changed;    // the player chose this one, or Select did
    void Select(int k, bool notify = true);

    int Count() const { return int(_tabs.size()); }    // hidden ones too
    std::vector<std::string> Labels() const;
    Ref<Label> Caption(int k) const { return _tabs.at(size_t(k)).Text; }
    Ref<Button> Face(int k) const;
    bool IsVisible(int k) const;
    void SetVisible(int k, bool on);    // hiding the selected one selects the first that is left

    float MinWidth() const { return _minW; }
    void SetMinWidth(float width);
    void Relayout();                // done by itself when a text or the strip's width has changed
    void Enlarge(float letters);    // to that size, where there is room

    // Painted tabs in place of the usual ones; shown by the next Select.
    std::shared_ptr<Sprite> SkinNormal, SkinOn;
    Color LabelOn, LabelOff{0.5f, 0.5f, 0.5f, 1};

    void LateUpdate() override;

private:
    struct Tab {
        Ref<Image> Face, Underline;
        Ref<Label> Text;
        std::string Measured;    // its text when the tabs were laid out
        float Largest = 0;       // letters that it may have
        float Common = 0;        // those that all have
    };

    bool Has(int k) const { return k >= 0 && k < Count(); }
    void AddTab(const Ref<Box>& strip, const std::string& text, float x);
    void Paint(const Tab& tab, bool on) const;
    float Room(const Box& strip) const;    // for all tabs, beside what stands at the right end
    void EvenLetters(bool tight);

    std::vector<Tab> _tabs;
    float _minW = 0, _h = 0, _legible = 0;
    int _measuredWidth = -1;    // of the strip; -1: lay out anew
};

}
