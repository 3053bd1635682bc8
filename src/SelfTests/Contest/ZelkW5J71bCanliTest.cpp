/*
 * Compares the cards of the events window with the counts the server sent, raises one count to see
 * it arrive, then joins the battlefield queue through the window and leaves it again. Steps first
 * waits until the event data is there, since the helpers below it read that data and the window
 * without testing for them. Most actions go through real clicks or chat commands, and a short
 * pause follows where the window has to be redrawn before its texts are read.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Contest/EventCounts.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::ZelkW5EventsWin;

/// The events window beside what the server counts; then the player joins the battlefield's queue there and leaves it.
class ZelkW5J71bCanliTest final : public Scenario {
    Routine Steps() override;
    Routine CheckToday();
    Routine CountOne();
    Routine Join();

    // Valid only once Get() returns something, which is why the first wait and the test after it
    // look at Get() before they call M().
    static ZelkTalvorEvents& M() { return *ZelkTalvorEvents::Get(); }
    static ZelkW5EventsWin& Window() { return *UI::ZelkW5TalvorUi::Instance->Center; }
};

namespace {

const Scenario::Entry<ZelkW5J71bCanliTest> w5J71bCanliTest({.Switch = "-zelkW5J71bCanli",
                                                            .Tag = "[W5-J71b-CANLI]",
                                                            .Form = ReportForm::Lines,
                                                            .SaysItRan = true,
                                                            .Files = "j71bcanli_",
                                                            .Pictures = "j71bcanli_{0:00}_{1}_{2}.png",
                                                            .Folder = "j71b_canli",
                                                            .Width = 1920,
                                                            .Height = 1080,
                                                            .MostSeconds = 420});

}

Routine ZelkW5J71bCanliTest::Steps()
{
    // A CountsVersion above 0 shows that counts have come in although this test has not asked for
    // them.
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().Enabled() && M().CountsVersion > 0; }, 25,
                     "14910 ve kendiliğinden sorulan 14914");
    if (!ZelkTalvorEvents::Get() || !M().Enabled())
        co_return;
    Step(Format("14914 kendiliğinden soruldu: {0} sayaç, günSonu {1:dd HH:mm} · ", M().Counts.size(), M().Wall(M().CountsDayEnd))
         + EventCounts::Told());
    co_await EnsureLevel(40);
    Step(Format("sunucu saati {0:ddd yyyy-MM-dd HH:mm:ss}", M().WallNow()));
    SeasonStage::TellActivities(*this, "ddd");
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(2);
    Check(Window().IsShown() && Window().Tab == ZelkW5EventsWin::TabToday, "radar «Etkinlik» → modern Etkinlikler «Bugün»");
    co_await CheckToday();
    co_await CountOne();
    Window().ShowTab(ZelkW5EventsWin::TabBattle);
    co_await Seconds(0.8);
    Check(Window().GridMarked() > 0 && Window().NowLineY >= 0,
          Format("haftalık: {0} blok, sıradaki «{1}»", Window().GridMarked(), Window().BattleNext()));
    co_await Shot("haftalik");
    // Back to the first tab, since Join selects and clicks a card there.
    Window().ShowTab(ZelkW5EventsWin::TabToday);
    co_await Seconds(0.5);
    co_await Join();
    Window().Hide();
}

Routine ZelkW5J71bCanliTest::CheckToday()
{
    std::vector<std::string> shown;
    for (const auto& card : Window().Cards)
        if (card.rect->MyNode().Active())
            shown.push_back(Format("{0} [{1}] «{2}» ‹{3}›", card.name->ShownText(), card.chip->ShownText(),
                                   EventCounts::Shown(card), card.button->label->ShownText()));
    Step("kartlar: " + Base::Join(shown, " | "));
    // The number of cards compared is checked as well: with none to compare, there would be no
    // mismatch and nothing proven.
    const int32_t counted = EventCounts::Check(*this);
    const bool hasBattle = std::ranges::any_of(Window().Cards, [](const auto& card) {
        // Inactive cards and cards without an item are passed over before the kind is read.
        return card.rect->MyNode().Active() && card.item && card.item->Kind == UI::EvKind::Battlefield;
    });
    Check(counted > 0 && hasBattle, Format("çipler 14914 ile aynı ({0} orijinal kart)", counted));
    co_await Shot("bugun");
}

Routine ZelkW5J71bCanliTest::CountOne()
{
    const auto group = uint16_t(UI::ZelkW5EventsModel::BossGroup);
    const auto before = M().TryCount(group);
    if (!before)
        co_return Fail("142'nin sayacı yok");
    const int32_t version = M().CountsVersion;
    Chat(Format(".etkinlik say {0} 1", group));
    // A newer version alone is not enough: today's count must also have grown by exactly one, for
    // instance from 2 to 3.
    co_await WaitFor([&] { return M().CountsVersion > version && M().TryCount(group)->Today == before->Today + 1; }, 10,
                     "14914 itildi");
    co_await Seconds(1);
    const auto* const card = Window().CardByKey(Format("o{0}", group));
    // The count itself has been proven by now. A card missing at this hour is therefore a skip and
    // not a failure.
    if (!card)
        co_return Skip("Boss Avı kartındaki sayaç", "bu saatte bugünkü avı bitti");
    Check(EventCounts::Shown(*card) == EventCounts::Wanted(group), "kart «" + EventCounts::Shown(*card) + "»");
    co_await Shot("sayac");
}

Routine ZelkW5J71bCanliTest::Join()
{
    const auto& events = M().Info->Activities;
    const auto battle = std::ranges::find(events, 1, &Protocol::Game::TalvorActivityInfo::Kind);
    if (battle == events.end())
        co_return Fail("14910'da savaş alanı yok");
    // Copied out because the list is asked for again below; from here on the activity is found by
    // its number and not through the iterator.
    const uint16_t id = battle->Id;
    Chat(".kuyruk temizle");
    Chat(".takvim ac alan");
    co_await Seconds(2);
    M().RequestList();
    co_await WaitFor([] { return !M().Loading(); }, 8, "14910");
    co_await Seconds(0.8);
    // Cards of this kind have keys made of "r" and the activity's number, while CountOne finds its
    // card by "o" and the group.
    Window().Select(Format("r{0}", id));
    co_await Seconds(0.5);
    const auto* const card = Window().CardOf(id);
    Step(Format("savaş alanı kartı: [{0}] ‹{1}› etkin {2}", card->chip->Text(), card->button->label->Text(),
                card->button->button->Interactable()));
    co_await Hands::Click(card->button);
    co_await Seconds(0.5);
    // The confirmation may or may not come up, so its absence is no failure; the wait for the
    // queue decides.
    if (UI::ZelkW5Modal::Current) {    // the ticket has to be bought
        Step("onay: " + Judges::Asked());
        co_await Hands::Click(UI::ZelkW5Modal::Current->ok);
    }
    co_await WaitFor([] { return M().InQueue(); }, 10, "19910 {2} → kuyrukta");
    co_await Seconds(1.2);
    // The card is looked up again, since its texts must now be those of a player in the queue: the
    // chip marks it as his and the button offers to leave.
    Check(Window().CardOf(id)->chip->Text().starts_with(UI::ZelkW5Ui::Up(UI::ZelkW5EventsModel::T("PILL_MINE")))
              && Window().CardOf(id)->button->label->Text() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.TALVOR.ETK.LEAVE")),
          Format("kuyruğa girildi: [{0}] ‹{1}›", Window().CardOf(id)->chip->Text(), Window().CardOf(id)->button->label->Text()));
    co_await Shot("kuyruk");
    // The same button that joined now leaves, so the test ends with the player out of the queue.
    co_await Hands::Click(Window().CardOf(id)->button);
    co_await WaitFor([] { return !M().InQueue(); }, 8, "kuyruktan çıkıldı");
}

}
