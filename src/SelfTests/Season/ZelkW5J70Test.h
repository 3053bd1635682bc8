/*
 * Declares a test scenario that plays its season steps as coroutines over one shared set of
 * members: a stage it owns, the feature modules, and the widgets of the window under test. Small
 * accessors read the tier cells, the requests sent and the time left from that state, and a Pass
 * value describes the pass a step wants before it is turned into a protocol message. The accessors
 * dereference the module and the lane without a check, so both have to be set before a step uses
 * them.
 */
#pragma once

#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "SelfTests/Season/SeasonCards.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"

namespace Zelk::SelfTests {

/// The season pass through all of its life: none, a trial, one that was given, its end.
class ZelkW5J70Test final : public Scenario {
    Engine::Routine Steps() override;

    // ---- ZelkW5J70Test.cpp: the season's window
    Engine::Routine Off();
    Engine::Routine NoPass();
    Engine::Routine Trial();
    Engine::Routine Given();
    Engine::Routine ClaimOne();
    Engine::Routine ClaimAll();
    Engine::Routine OwnersTab();
    Engine::Routine Ending();
    Engine::Routine AfterSeason();

    // ---- ZelkW5J70Test.World.cpp: all around it
    Engine::Routine Guide(bool on, std::string shot);
    Engine::Routine OnOthers();
    Engine::Routine Collection();
    Engine::Routine Calendar();
    Engine::Routine Reroll();
    Engine::Routine Depot(bool ended);

    using State = Talvor::TalvorCardTierState;
    // A default Pass means no pass and no trial, with the end at the season's End and one reroll,
    // so a caller names just what differs. OpensCard has three states: empty follows the rest,
    // true or false states the value outright.
    struct Pass {
        bool Has = false, Trial = false;
        int64_t Until = SeasonCards::End;
        uint8_t Rerolls = 1;
        std::optional<bool> OpensCard = {};    // as it has, unless told
    };
    Protocol::Game::TalvorPlatInfo PassOf(const Pass& pass) const;
    Engine::Routine Push(const Pass& pass);     // unasked
    void AnswerPass(const Pass& pass) const;    // the last request
    void AnswerIfAsked(bool hasPass) const;     // the card and the pass, as they are now
    Protocol::Game::TalvorSeasonInfo Card(bool hasPass) const;
    int32_t Claims(uint8_t path) const;
    int32_t Asked(uint16_t op) const { return SeasonStage::Sent(*_module, op); }
    Engine::Ref<UI::ZelkW5TierCell> Free(int tier) const { return _lane->Cell(tier); }
    Engine::Ref<UI::ZelkW5TierCell> Paid(int tier) const { return _lane->PlatCell(tier); }
    std::string Left() const { return UI::TalvorSeasonTexts::Span(_module->PlatSecondsLeft()); }
    bool Told(std::string_view key) const;    // a notice that begins so
    void CheckTexts(const Engine::Ref<UI::Box>& window);

    std::unique_ptr<SeasonStage> _season;
    // These four are plain pointers with no ownership here, null until they are set; the stage
    // above is the one held by unique_ptr.
    Talvor::ZelkTalvorSeason* _module = nullptr;
    Talvor::ZelkTalvorTasks* _tasks = nullptr;
    Talvor::ZelkTalvorCollection* _collection = nullptr;
    Talvor::ZelkTalvorEvents* _events = nullptr;
    Engine::Ref<UI::ZelkW5TalvorSeasonUi> _ui;
    Engine::Ref<UI::ZelkW5TalvorPlatUi> _plat;
    Engine::Ref<UI::ZelkW5SeasonWin> _win;
    Engine::Ref<UI::ZelkW5TierLane> _lane;
    Engine::Ref<UI::ZelkW5PlatPanel> _panel;
    uint32_t _xp = 12340;
    uint64_t _free = 0, _paid = 0;    // claimed tiers
};

}
