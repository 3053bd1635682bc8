#pragma once

#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkUiKit.h"

namespace Zelk::UI {

/// What somebody else asks the player, with a button for each answer; hidden between questions.
struct AskPanel {
    struct Look {
        std::string_view Name;
        Vec2 Position, Size;    // from the middle of the parent
        float TextHeight = 44, TextSize = 16;
        ZelkUiKit::ButtonPlace Accept;    // the other button lies opposite
    };
    static AskPanel Create(const Ref<Box>& parent, const Look& look, std::function<void(bool accept)> answer);

    Ref<Box> Panel;
    Ref<Label> Text;

    bool IsOpen() const;
    void Show(const Markup& question) const;    // in front of its neighbours
    void Hide() const;
};

/// A legacy window that is about other players, who may ask at any time.
class ZelkAskingWindow : public ZelkLegacyWindow {
public:
    bool AskOpen() const { return _ask.IsOpen(); }
    std::vector<Ref<Box>> HitPanels() const override;

protected:
    AskPanel _ask;
};

}
