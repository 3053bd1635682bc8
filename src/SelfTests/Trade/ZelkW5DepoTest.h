#pragma once

#include "SelfTests/Items/TezgahStep.h"
#include "UI/Trade/ZelkW5DepotUi.h"

namespace Zelk::UI {
class ZelkBagUi;
}

namespace Zelk::SelfTests {

/// The depot without a server: its window, the box for money, its password, and how it gets along with other windows.
class ZelkW5DepoTest final : public TezgahStep {
    Routine Play() override;

    // ---- The window: ZelkW5DepoTest.cpp
    Routine Opening();
    Routine Moves();
    void CheckButtons();
    Routine Tabs();
    Routine Rows();
    Routine Money();
    Routine Expanding();

    // ---- The password: ZelkW5DepoTest.Password.cpp
    Routine Menu();
    Routine Setting();
    Routine Changing();
    Routine Wire();
    Routine Entering();
    void CheckDialog(std::string_view kind, size_t fields, const std::string& what, std::initializer_list<const char*> captions,
                     std::initializer_list<uint32_t> texts);
    void Type(std::initializer_list<std::string_view> texts) const;

    // ---- Beside others: ZelkW5DepoTest.Neighbours.cpp
    Routine Neighbours();
    Routine Closing();
    Routine Guide();

    Routine Open(int32_t tabs);           // as the server does
    Routine Click(std::string button);    // by its name path
    Routine Confirm(bool ok = true);      // the dialog
    Engine::Ref<UI::ZelkItemCell> Cell(int32_t x, int32_t y) const;
    int32_t ShownItems() const;

    /// Those of the first generation's art in a window of the second, apart from items.
    static std::vector<std::string> OldPictures(const Engine::Ui::Box& window);

    Economy::ZelkDepot* depot = nullptr;
    Engine::Ref<UI::ZelkW5DepotUi> ui;
    Engine::Ref<UI::ZelkBagUi> bagWin;
};

}
