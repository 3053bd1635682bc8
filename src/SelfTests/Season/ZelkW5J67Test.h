#pragma once

#include "Features/Character/ZelkTitles.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"

namespace Zelk::SelfTests {

/// The collection: its titles, frames and badges, what of them others see, and what is told of new ones.
class ZelkW5J67Test final : public Scenario {
    Engine::Routine Steps() override;

    // ---- ZelkW5J67Test.cpp: titles
    Engine::Routine Off();
    Engine::Routine Catalogue();
    Engine::Routine Titles();
    Engine::Routine Locked();
    Engine::Routine WearTitle();

    // ---- ZelkW5J67Test.Looks.cpp: frames and badges
    Engine::Routine FramesTab();
    Engine::Routine BadgesTab();
    Engine::Routine Unlocks();
    Engine::Routine World();
    Engine::Routine Refusal();

    struct Owned {
        uint16_t Frame = 1, Badge = 0;    // worn
        bool Late = false, Beta = false, Special = false;
    };
    void Answer(const Owned& owned);             // the last request for the catalogue
    Engine::Routine Wear(const Owned& owned);    // presses the button, and the server agrees
    void Look(uint32_t crid, uint16_t frame, uint16_t badge) const;
    void Unlock(uint16_t title) const;
    Engine::Routine Open();
    Engine::Routine Close();
    int32_t Sent(uint16_t op) const { return SeasonStage::Sent(*_module, op); }
    void CheckTexts(const std::string& where);
    void CheckHead(const std::string& where);

    std::unique_ptr<SeasonStage> _season;
    Talvor::ZelkTalvorCollection* _module = nullptr;
    Zelk::Titles::ZelkTitles* _titles = nullptr;
    UI::ZelkW5CharWin* _win = nullptr;
    Engine::Ref<UI::ZelkW5CollectionPanel> _panel;
    Engine::Ref<UI::ZelkW5TalvorCollectionUi> _ui;
    Owned _owned;
};

namespace Collections {
constexpr uint32_t SelfCrid = 2129422081, OtherCrid = SelfCrid + 1;
}

}
