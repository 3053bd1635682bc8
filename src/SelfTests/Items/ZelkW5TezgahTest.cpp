#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Core/Application.h"
#include "Features/ZelkSystems.h"
#include "UI/Trade/ZelkW5StallUi.h"

namespace Zelk::SelfTests {

namespace {

/// Stalls, and the windows of items beside them, step by step and without a server.
class ZelkW5TezgahTest final : public Scenario {
    Routine Steps() override
    {
        constexpr double enough = 10;
        co_await WaitFor([] { return UI::ZelkW5StallUi::Instance && Systems::ZelkSystems::Modules(); }, enough,
                         "W5 tezgâh + modül kuruldu");
        const std::string wanted = Engine::Application::Argument("-zelkAdim", "");
        const std::vector<std::string_view> names = Base::Split(wanted, ',');
        int32_t played = 0;
        for (const auto& [order, step] : TezgahStep::All())
            if (wanted.empty() || std::ranges::count(names, step.first)) {
                Step(Base::Format("---- {0}", step.first));
                co_await step.second(*this);
                played++;
            }
        Check(played > 0, Base::Format("{0} adım oynandı", played));
    }
};

const Scenario::Entry<ZelkW5TezgahTest>
    entry({.Switch = "-zelkW5TezgahTest",
           .Tag = "[W5-TEZGAH]",
           .Kind = ScenarioKind::Offline,
           .World = {.Place = {454, 763}, .Crid = 800001, .Detail = "çevrimdışı tezgâh testi"},
           .Form = ReportForm::Lines,
           .Files = "ui_tezgah_",
           .FilesNameLanguage = true,
           .CountsGlyphs = true});

}

}
