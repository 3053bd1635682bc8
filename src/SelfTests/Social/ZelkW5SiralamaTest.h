#pragma once

#include "SelfTests/Records.h"
#include "UI/Contest/ZelkW5RankUi.h"

namespace Zelk::SelfTests {

/// The rank lists, page by page, as a server would fill them.
class ZelkW5SiralamaTest final : public Scenario {
    Routine Steps() override;

    Routine CheckOpening();
    Routine ShowLevels();
    Routine HoverAndScroll();
    void CheckTitles();
    Routine ClaimPrizes();
    Routine ShowDragonTiger();
    void CheckScores();
    Routine ShowClasses();
    Routine ShowWealth();
    Routine ShowGuilds();

    // ---- Renown and the camps: ZelkW5SiralamaTest.Renown.cpp
    Routine ShowRenown();
    Routine ChooseCamp();
    Routine StandInBattle();
    Routine CloseInOrder();
    Routine BeAskedForCamp();

    using View = UI::ZelkW5RankUi::View;
    using Page = UI::ZelkW5RankUi::Page;
    static UI::ZelkW5RankUi& Window() { return *UI::ZelkW5RankUi::Instance; }
    static std::string Tx(uint32_t id) { return UI::ZelkW5RankUi::Tx(id).Shown(); }
    static std::string Person(int32_t i);    // one of ten names, numbered from the eleventh on

    Routine Hear(const Protocol::Game::SPackMessage& message);    // and let the window draw it
    Routine Press(std::string path);                              // of a control
    Routine PressIn(const std::string& control) { return Press("W5Siralama_Pencere/" + control); }
    Routine Rules(std::string what, std::initializer_list<uint32_t> ids);    // opens them, reads them and closes them
    void CheckPage(const std::string& what);                                 // that its texts fit
    void CheckRow(const std::string& what, int32_t row, const std::string& wanted);
    void CheckView(const std::string& what, View view, const std::string& tree, const std::string& aboutHeads = {},
                   const std::string& heads = {});
    static std::string Tabs(const std::string& pictures);
    int32_t Asked(const std::string& note) const { return _since->Noted(note); }    // since the last Press

    std::unique_ptr<Records> _since;
    int32_t _calls = 0;    // that the window had made then
};

}
