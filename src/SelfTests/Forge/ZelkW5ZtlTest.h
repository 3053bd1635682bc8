#pragma once

#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Scenario.h"

namespace Zelk::UI {
class ZelkW5ZtlUi;
class ZelkZtlUi;
}

namespace Zelk::SelfTests {

/// The forge without a server: its place on the screen, its tabs, and what its pages say of the things that lie in them.
class ZelkW5ZtlTest final : public Scenario {
    Routine Steps() override;

    // The window: ZelkW5ZtlTest.cpp
    Routine Opening();
    Routine Placing();
    Routine Tabs();
    Routine Flags();
    Routine Closing();

    // Its pages: ZelkW5ZtlTest.Pages.cpp
    Routine Identify();
    Routine FromTheCursor();
    Routine Seal();
    Routine Refine();
    Routine Decompose();
    Routine Cards();
    Routine Crystals();
    Routine Longer();

    // What it asks before something is spent: ZelkW5ZtlTest.Questions.cpp
    Routine CardQuestions();
    Routine CrystalQuestions();
    bool Asks(std::string_view kind, std::initializer_list<std::string> lines) const;    // lines that begin so, among others

    struct Button {
        std::string_view Name, Caption;
    };
    Routine GoTo(int32_t tab);
    Routine Drawn();
    void CheckButtons(std::initializer_list<Button> buttons);
    void CheckView(const std::string& shown, std::initializer_list<std::string> parts, std::string_view what);
    Items::ItemPtr Lay(uint32_t kind, int32_t panel, int32_t x, int32_t count = 1,
                       const std::function<void(Items::ItemWholeInfo&)>& change = {});

    Engine::Ref<UI::ZelkW5ZtlUi> _ui;
    Engine::Ref<UI::ZelkZtlUi> _legacy;
    MadeItems _items;
    uint32_t _equipment = 0;    // a kind that has an icon and needs a level
};

}
