#pragma once

#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/TextPoints.h"

namespace Zelk::UI {
class ZelkQuestTrace;
class HudPlaces;
}

namespace Zelk::SelfTests {

/// The pointer becomes a hand over every link of the interface, and over nothing else.
class ZelkW5GorevImlecTest final : public Scenario {
    using Label = Engine::Ui::Label;
    using Spot = std::optional<Vec2>;

    Routine Steps() override;
    bool IsReady() const;
    void CheckPictures();
    int32_t FindQuest() const;
    Routine Tracker();
    Routine TrackerLink();
    Routine TrackerTip();
    Routine TrackerHides();
    Routine HeldAction();
    Routine QuestWindow();
    Routine Drag();

    Routine Tell(bool complete);
    Routine Point(Spot at);    // on the tracker
    Routine Look(std::string step);
    static bool IsNormal();
    static bool IsHand();
    static std::string State();
    Vec2 Mid0() const { return {float(width) / 2, float(height) / 2}; }

    // Other windows with links: ZelkW5GorevImlecTest.Windows.cpp
    Routine Chat();
    Routine Private();
    Routine Tianyin();
    Routine Stall();
    Routine Activity();
    Routine Glow();
    Routine LinkCase(std::string what, Engine::Ref<Label> text, Spot link, Spot plain, std::string shot);
    Routine Hov(Spot at);

    Engine::Ref<UI::HudPlaces> _hud;
    Engine::Ref<UI::ZelkQuestTrace> _trace;
    int32_t _quest = 0;
    uint8_t _flow = 1, _done = 0;
    Spot _link;
    Spot _ptr;    // is drawn into pictures
};

}
