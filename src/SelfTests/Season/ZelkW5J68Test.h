#pragma once

#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Season/SeasonCards.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"

namespace Zelk::SelfTests {

/// The season card: its states, its claims and notices, the rank lists, and the season's end.
class ZelkW5J68Test final : public Scenario {
    Engine::Routine Steps() override;

    // ---- ZelkW5J68Test.cpp: the card
    Engine::Routine Off();
    Engine::Routine NoSeason();
    Engine::Routine Begins();
    Engine::Routine Lane();
    Engine::Routine Claim();
    Engine::Routine ClaimAll();
    Engine::Routine TierUp();
    Engine::Routine Sources();

    // ---- ZelkW5J68Test.Ranks.cpp: the lists, and the end
    Engine::Routine Ranks();
    Engine::Routine OtherLists();
    Engine::Routine NoAnswer();
    Engine::Routine RankWindow();
    Engine::Routine Ending();
    Engine::Routine Recovery();

    using Card = Protocol::Game::TalvorSeasonInfo;
    using State = Talvor::TalvorCardTierState;
    struct Place {    // on a list of so many players or guilds
        uint8_t List = 1, Page = 0;
        uint16_t Total = 0, MyRank = 0;
        uint32_t MyScore = 0;
    };

    Engine::Routine Put(const Card& card, uint16_t req = 0, uint16_t arg = 0);
    void AnswerIfAsked(const Card& card);    // the window asks when it opens
    void Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value) const;
    Engine::Routine Show(const Place& place);    // answers what the list has asked for
    Protocol::Game::TalvorRankPage PageOf(const Place& place) const;
    Engine::Ref<UI::ZelkW5TierCell> Cell(int tier) const { return _lane->Cell(tier); }
    bool Said(const std::string& text) const { return SeasonStage::Has(_ui->Shown, text); }
    int32_t Claims() const { return SeasonStage::Sent(*_module, Protocol::Game::TalvorSeasonOp::Claim); }
    void CheckTexts(const Engine::Ref<UI::Box>& window);

    std::unique_ptr<SeasonStage> _season;
    Talvor::ZelkTalvorSeason* _module = nullptr;
    Talvor::ZelkTalvorTasks* _tasks = nullptr;
    Engine::Ref<UI::ZelkW5TalvorSeasonUi> _ui;
    Engine::Ref<UI::ZelkW5SeasonWin> _win;
    Engine::Ref<UI::ZelkW5TierLane> _lane;
};

}
