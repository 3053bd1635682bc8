#include "SelfTests/Items/TezgahStep.h"

namespace Zelk::SelfTests {

namespace {

/// Stalls, and the windows of items beside them, step by step and without a server.
class ZelkW5TezgahTest final : public Scenario {
    Routine Steps() override { return TezgahStep::PlayThem(*this, 1, 99); }
};

const Scenario::Entry<ZelkW5TezgahTest>
    w5TezgahTest({.Switch = "-zelkW5TezgahTest",
                  .Tag = "[W5-TEZGAH-TEST]",
                  .Kind = ScenarioKind::Offline,
                  .World = {.Place = {454, 763}, .Crid = 800001, .Detail = "çevrimdışı tezgâh testi"},
                  .Form = ReportForm::Lines,
                  .Files = "ui_tezgah_",
                  .FilesNameLanguage = true,
                  .Folder = "c_tezgah",
                  .CountsGlyphs = true});

}

}
