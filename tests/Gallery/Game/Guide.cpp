/*
 * Stages the guide: the book at chosen topics, a search, the introduction, and sheets that show
 * the demos in rows. Open() is the common start, since it waits for the guide, gives it a new
 * store and returns the window. ShowDemos() uses it too, but closes the book and builds its own
 * stages in its place.
 */
#include "Engine/Ui/Box.h"
#include "Gallery/GamePage.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

using namespace Zelk::UI;
using Gallery::GamePage;

namespace {

ZelkW5GuideWin& Open(PlayedGame& game, std::string_view page)
{
    game.Until("the guide book", [] { return bool(ZelkW5GuideUi::Instance); });
    // A new store in memory before the book opens keeps reading progress from one page out of the
    // next.
    ZelkW5GuideUi::Store = std::make_shared<ZelkGuideMemoryStore>();
    ZelkW5GuideUi::Instance->Open(page);
    game.Wait(2);
    return *ZelkW5GuideUi::Instance->Win;
}

/// A sheet of demos: a row for each, with its three steps.
template <size_t Sheet>
void ShowDemos(PlayedGame& game)
{
    constexpr size_t perSheet = 5;
    // Three steps of 640 make 1920 across, and five rows of 216 make 1080 down.
    constexpr float width = 640, height = 216;
    Open(game, "").Close();
    const Ref<Box> sheet = ZelkW5Ui::Stretch("Gosterimler", ZelkW5GuideUi::Instance->Scaled);
    const std::vector<std::string> topics = ZelkW5GuideDemos::Topics();
    // Sheet 2 starts at topic 10 and ends at 14. The second condition stops at the last topic, so
    // a sheet may be partly filled or stay empty.
    for (size_t row = 0; row < perSheet && Sheet * perSheet + row < topics.size(); row++)
        for (int32_t step = 0; step < 3; step++) {
            const Ref<Box> place = ZelkW5Ui::TL("Sahne", sheet, width * float(step), height * float(row), width, height);
            // The stage is built taller than its cell by the height of the bar, and the "Adimlar"
            // child is hidden below, so the rows can stand close together.
            const Ref<ZelkW5GuideStage> stage = ZelkW5GuideStage::Build(place, width, height + ZelkW5GuideStage::BarH, false);
            stage->Play(topics[Sheet * perSheet + row], "", {}, true);
            stage->Seek(step, step == 0 ? 0.9f : 0.58f);
            place->MyNode().FindChild("Adimlar")->SetActive(false);
        }
    game.Wait(1);
}

const GamePage first("game-guide-book", [](PlayedGame& game) { Open(game, "saldiri"); });
const GamePage keys("game-guide-keys", [](PlayedGame& game) { Open(game, "tuslar"); });
const GamePage search("game-guide-search", [](PlayedGame& game) {
    Open(game, "kaplan-ejderha").SetQuery("ödül");
    game.Wait(0.5f);
});
const GamePage shown("game-guide-intro", [](PlayedGame& game) {
    Open(game, "canta-donanim").ClickShow();
    ZelkW5GuideUi::Instance->ShowIntro();
    game.Wait(1.5f);
});
// The sheet number is a template argument, so each sheet needs its own entry. Seven sheets of five
// hold 35 topics; a 36th would need an eighth entry.
const GamePage demos[] = {GamePage("game-guide-demos-1", ShowDemos<0>), GamePage("game-guide-demos-2", ShowDemos<1>),
                          GamePage("game-guide-demos-3", ShowDemos<2>), GamePage("game-guide-demos-4", ShowDemos<3>),
                          GamePage("game-guide-demos-5", ShowDemos<4>), GamePage("game-guide-demos-6", ShowDemos<5>),
                          GamePage("game-guide-demos-7", ShowDemos<6>)};

}
