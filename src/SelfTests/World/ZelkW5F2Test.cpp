#include "Features/ZelkSystems.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Forge/ZelkW5ProSelectUi.h"
#include "UI/Services/ZelkW5LotteryUi.h"
#include "UI/Services/ZelkW5SuperBoxUi.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::SelfTests {

namespace {

/// What the server opens, shows and refuses, without one.
class ZelkW5F2Test final : public Scenario {
    Routine Steps() override
    {
        co_await WaitFor(
            [] {
                return UI::ZelkW5Windows::Instance && UI::ZelkW5SuperBoxUi::Instance && UI::ZelkW5LotteryUi::Instance
                       && UI::ZelkW5ProSelectUi::Instance && Systems::ZelkSystems::Modules();
            },
            10, "W5 pencereleri, çarklar, meslek seçimi ve modüller");
        co_await Engine::Seconds(1);
        co_await TezgahStep::PlayThem(*this, WorldStep::First, WorldStep::Last);
    }
};

const Scenario::Entry<ZelkW5F2Test> entry({.Switch = "-zelkW5F2Test",
                                           .Tag = "[W5-F2]",
                                           .Kind = ScenarioKind::Offline,
                                           .World = {.Place = {454, 763},
                                                     .Level = 42,
                                                     .Mp = 1555,
                                                     .Crid = 0x7EECF201,
                                                     .GlobalId = 900772,
                                                     .CameraDistance = 18,
                                                     .Detail = "çevrimdışı F2 testi"},
                                           .Form = ReportForm::Lines,
                                           .Files = "f2_"});

}

}
