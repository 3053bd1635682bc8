/*
 * Tests letters in the live game: the tester gets a letter into his bag, uses it, and reads the
 * sheet that opens. Title, page label and page text are compared with known text ids while the
 * right arrow leads from the first page to the last. The sheet is closed at the end, so the next
 * letter has to open it again.
 */
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Quests/Newcomer.h"
#include "SelfTests/Scenario.h"
#include "UI/Social/ZelkW5LetterUi.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5LetterUi;

namespace {

struct Letter {
    int32_t Item;
    // Pages are counted from 1, so page n is TextIds[n] with the title at 0, and there is one id
    // more than pages.
    std::vector<uint32_t> TextIds;    // of the title, then of each page
};

/// A letter from the bag opens as a sheet with pages to turn.
class ZelkW5CanliMektupTest final : public Scenario {
    Routine Steps() override;
    Routine Read(Letter letter);
    static std::string Tx(uint32_t id) { return UI::ZelkW5Wording::Text(id).Shown(); }
};

const Scenario::Entry<ZelkW5CanliMektupTest> w5CanliMektupTest({.Switch = "-zelkW5CanliMektup",
                                                                .Tag = "[W5-CANLI-MEKTUP]",
                                                                .Report = "canli_mektup.txt",
                                                                .Form = ReportForm::Lines,
                                                                .Files = "mektup_canli_",
                                                                .Folder = "canli_mektup",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .LogsInItself = true});

Routine ZelkW5CanliMektupTest::Steps()
{
    co_await EnterAsTester(this);
    if (!InWorld() || !client->Self)
        co_return;
    co_await WaitFor([] { return bool(ZelkW5LetterUi::Instance); }, 15, "W5 mektup penceresi kurulu");
    // Read dereferences the instance, so there is no going on without it.
    if (!ZelkW5LetterUi::Instance)
        co_return;
    // Three ids make two pages here; the six of the next letter make five.
    co_await Read({610377, {78176, 79326, 79328}});
    co_await Read({610378, {78177, 79330, 79476, 79670, 79671, 79672}});
}

Routine ZelkW5CanliMektupTest::Read(Letter letter)
{
    auto& window = *ZelkW5LetterUi::Instance;
    const auto inventory = Items::ZelkInventory::Instance;
    const size_t pages = letter.TextIds.size() - 1;
    co_await EnsureItem(letter.Item);
    const Items::ItemPtr item = inventory->FirstInBag(letter.Item);
    Check(item != nullptr, Format("{0} çantada ({1})", letter.Item, item ? item->Name() : "yok"));
    // The item is needed for the use below, so a letter that never reached the bag ends this
    // reading only, and Steps goes on to the next.
    if (!item)
        co_return;
    std::string why;
    // The result and its reason are only reported; whether the use worked is judged by the sheet
    // appearing.
    const bool isUsed = Taken(inventory->Use(item), why);
    Step(Format("kullan → {0} {1}", isUsed, why));
    co_await WaitFor([&] { return window.Shown(); }, 15, Format("{0}: 13523 {{154}} → mektup", letter.Item));
    // The page must lie between 1 and the count of pages, as it is also the index into the ids.
    // Page 2 of 5 has to read "2 / 5" and show the text of TextIds[2].
    const auto shows = [&](size_t page) {
        return window.Shown() && window.PageLabel() == Format("{0} / {1}", page, pages)
               && window.PageText() == Tx(letter.TextIds[page]);
    };
    // On the first page there is nothing to the left, and an active right arrow presumes a letter
    // of two pages or more.
    Check(shows(1) && !window.LeftActive() && window.RightActive() && window.TitleText() == Tx(letter.TextIds[0]),
          Format("{0}: mektup açık, başlık «{1}», «{2}», metin «{3}»", letter.Item, window.TitleText(), window.PageLabel(),
                 Short(window.PageText(), 60)));
    co_await Seconds(0.5);
    co_await Shot(Format("{0}_1", letter.Item));
    // The first page is already checked, so five pages take four clicks. A frame passes after
    // each, so that the sheet shows the new page before it is read.
    for (size_t page = 2; page <= pages; page++) {
        window.Click("right");
        co_await NextFrame();
        Check(shows(page), "sağ ok → «" + window.PageLabel() + "»");
        if (page == 2)
            co_await Shot(Format("{0}_2", letter.Item));
    }
    Check(window.LeftActive() && !window.RightActive(), "son sayfada yalnız sol ok");
    window.Click("close");
    co_await NextFrame();
    Check(!window.Shown(), "X → kapandı");
}

}

}
