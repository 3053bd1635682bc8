#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Engine::Ui {
class Box;
}

namespace Zelk::SelfTests {

/// With "-zelkPencereAnim" how windows open and close: they take clicks at once, and are soon still. Else a catalogue of legacy
/// panels and newer windows to look at, each judged by its texts.
class ZelkW5J71Test final : public Scenario {
    using Box = Engine::Ui::Box;
    using Setter = std::function<void(bool on)>;

    Routine Steps() override;

    // ZelkW5J71Test.cpp
    Routine Animate();
    Routine OpenUnderClicks();
    Routine Clip(std::string name, Setter set, std::function<Engine::Ref<Box>()> measured);
    Routine ClipFrame(std::string folder, int32_t number);
    Routine MeasureFrames();
    Routine MeasurePass(double& least, int32_t& most);
    void SetSettings(bool on) const;
    void SetBag(bool on) const;
    void SetActivity(bool on) const;

    // ZelkW5J71Test.Catalogue.cpp
    Routine Catalogue();
    Routine ShowPanel(Engine::Ref<Box> panel, std::string step);
    Routine ShowNewer();
    static void Fill(const Box& panel, std::span<const char* const> texts);
};

}
