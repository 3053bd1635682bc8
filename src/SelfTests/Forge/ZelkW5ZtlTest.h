#pragma once

#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Ztl {
enum class ZelkGuideKind : int32_t;
}
namespace Zelk::UI {
class ZelkW5ZtlUi;
class ZelkZtlUi;
}

namespace Zelk::SelfTests {

/// The forge without a server: its place on the screen, its tabs, and what its pages say of the things that lie in them.
class ZelkW5ZtlTest final : public Scenario {
    static constexpr int32_t CardPage = 4, CrystalPage = 5, CardPanel = 65, CrystalPanel = 60, ProductCell = 4;
    static constexpr uint32_t SoulStone = 582000;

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

    // Raised rates, and what leads a beginner: ZelkW5ZtlTest.Boosts.cpp, ZelkW5ZtlTest.Guides.cpp
    Routine SuccessBoosts();
    Routine DroppedCrystal(uint32_t crystal, int32_t rate, int32_t boosted);
    Routine FirstGuides();
    Routine SealGuide();
    Routine IdentifyGuide();
    Routine DecomposeGuide();
    Routine ComposeGuide();
    Routine EmbedGuide();
    Routine StartGuide(Ztl::ZelkGuideKind kind, std::vector<uint32_t> items);
    Routine MoveOn(Items::ItemPtr from, int32_t panel, std::initializer_list<int32_t> cells, int32_t count = 1);
    Routine Framed(std::string what, Engine::Ref<Engine::Ui::Box> target);
    Routine PressGuided(int32_t page, std::string_view name);
    Routine Refreshed(int32_t frames);    // with the bag
    Engine::Ref<Engine::Ui::Box> BagSlot(int32_t x) const;

    Routine Live();    // ZelkW5ZtlTest.Live.cpp

    struct Button {
        std::string_view Name, Caption;
    };
    Routine GoTo(int32_t tab);
    Routine Drawn();
    bool ShowsOnly(std::string_view page) const;
    void CheckButtons(std::initializer_list<Button> buttons);
    void CheckView(const std::string& shown, std::initializer_list<std::string> parts, std::string_view what);
    static uint32_t Crystal(int32_t from, int32_t to, const std::function<bool(int32_t id)>& passes = {});
    Items::ItemPtr Lay(uint32_t kind, int32_t panel, int32_t x, int32_t count = 1,
                       const std::function<void(Items::ItemWholeInfo&)>& change = {});

    Engine::Ref<UI::ZelkW5ZtlUi> _ui;
    Engine::Ref<UI::ZelkZtlUi> _legacy;
    MadeItems _items;
    uint32_t _equipment = 0;    // a kind that has an icon and needs a level
};

}
