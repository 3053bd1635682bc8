/*
 * Registers an offline scenario that waits for the W5 windows, checks that they and the system
 * modules exist, and then hands over to the shared world steps. The entry at the end ties the
 * scenario class to its switch, the character and place it starts with, and the wording of its
 * report.
 */
#include "Features/ZelkSystemSet.h"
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
        const auto areBuilt = [] {
            return UI::ZelkW5Windows::Instance && UI::ZelkW5SuperBoxUi::Instance && UI::ZelkW5LotteryUi::Instance
                   && UI::ZelkW5ProSelectUi::Instance;
        };
        // The wait gives up after its limit of 10, so its end alone does not prove that the
        // windows exist; the same test is therefore asked again in the check below.
        co_await Await(areBuilt, 10);
        co_await Engine::Seconds(1);
        Check(areBuilt(), "W5 pencereleri + hazine sandığı + çekiliş + meslek seçimi kuruldu");
        // The set may be null, so the pointer is tested before its members are read.
        const auto* const modules = Systems::ZelkSystems::Modules();
        Check(modules && modules->ScriptPanels && modules->SuperBox, "modüller kayıtlı");
        co_await TezgahStep::PlayThem(*this, WorldStep::First, WorldStep::Last);
    }
};

// Nothing here reads this object: constructing it at program start is what hands the settings to
// the entry.
const Scenario::Entry<ZelkW5F2Test> w5F2Test({.Switch = "-zelkW5F2Test",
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
                                              .Passed = "SONUÇ: tamam",
                                              .Failed = "SONUÇ: {0} hata",
                                              .Files = "f2_",
                                              .Folder = "f2_tezgah"});

}

}
