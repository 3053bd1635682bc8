#include "Features/Items/ZelkLottery.h"
#include "Features/ZelkSystems.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Services/ZelkW5LotteryUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The NPC of the lottery opens its window. Nothing is drawn, and nothing spent.
class LiveLottery final : public Scenario {
    static constexpr uint32_t Keeper = 30640, WantsToDraw = 50016006;
    static constexpr uint16_t Ask = Protocol::Game::FmiCmd::FMI_CTOS_ER_OPET_NEW_SURBOX;

    Routine Steps() override
    {
        const auto window = UI::ZelkW5LotteryUi::Instance;
        const auto dialog = client->ui->Dialog;
        Check(window && dialog, "6 çekiliş penceresi (ZelkW5LotteryUi) + modül + diyalog kuruldu");
        if (!window || !dialog)
            co_return;
        const auto people = Npcs();
        const auto keeper = std::ranges::find(people, Keeper, [](const Npc& npc) { return npc->excelId; });
        if (keeper == people.end())
            co_return Fail(Format("6 NPC {0} görüşte değil", Keeper));
        const Vec2 place = (*keeper)->Pos2();
        Step(Format("6 NPC {0} görüldü: «{1}» ({2:0}, {3:0}), uzaklık {4:0.#} m", Keeper, (*keeper)->displayName, place.X,
                    place.Y, DistanceTo(*keeper)));
        Records since(*this);
        std::string why;
        const int32_t touches = client->TouchesSent;
        if (!client->TalkTo(*keeper, why))
            co_return Fail("6 NPC'ye dokunma: TalkTo reddetti: " + why);
        co_await Await([&] { return client->TouchesSent > touches; }, 30);
        Check(client->TouchesSent > touches,
              Format("6 NPC'ye dokunuldu (ZelkGameClient.TalkTo → CmdTouchNpc, uzaklık {0:0.#} m)", DistanceTo(*keeper)));
        co_await Await([&] { return dialog->IsOpen(); }, 8);
        Check(dialog->IsOpen(), "6 dokunuştan sonra diyalog açıldı: «" + dialog->CurrentTitle() + "»");
        const std::string wish = Game::ZelkTexts::Format(Game::ZelkTexts::Get(WantsToDraw)).Shown();
        const auto& options = dialog->OptionTexts;
        const auto option = std::ranges::find_if(options, [&](const auto& text) { return text.Shown() == wish; });
        if (option == options.end())
            co_return Fail("6 çekilişi açan seçenek yok: " + wish);
        co_await Shot("6_cekilis_diyalog");
        Step(Format("6 seçenek [{0}] «{1}» seçiliyor", option - options.begin(), wish));
        dialog->Select(int32_t(option - options.begin()));
        co_await WaitFor([&] { return window->Shown(); }, 8, "6 çekiliş penceresi");
        if (!window->Shown())
            co_return;
        co_await Seconds(0.6);
        const Items::ZelkLottery& lottery = *Systems::ZelkSystems::Modules()->Lottery;
        Check(since.Sent(Ask, Items::ZelkLottery::SubShow) == 1, "6 13523 {103} geldi → 4804 {0} vitrin isteği gitti");
        Check(lottery.WindowOpen && lottery.Showcase.size() == Items::ZelkLottery::ShowSlots,
              Format("6 13286 {{0}} → çekiliş penceresi açık (vitrin {0} eşya)", lottery.Showcase.size()));
        Check(window->ButtonState() == "S+ T- G- S2+ G2- C+", "6 düğme durumu boşta: «" + window->ButtonState() + "»");
        std::vector<std::string> captions, blank, cut;
        for (const auto& button : window->WindowRect()->MyNode().All<UI::ZelkW5Button>(/*withInactive*/ false)) {
            const std::string caption = button->label ? button->label->ShownText() : "";
            if (button->label && button->label->MyNode().Active())
                (caption.empty() ? blank : captions).push_back(caption.empty() ? button->MyNode().Name : caption);
            if (!Judges::LabelFits(button))
                cut.push_back(button->MyNode().Name);
        }
        Check(!captions.empty() && blank.empty() && cut.empty(),
              "6 düğme yazıları dolu ve sığıyor: " + List(captions, ", ", "«{0}»") + Judges::Named("boş", blank)
                  + Judges::Named("taşan", cut));
        Check(!window->PriceText().empty() && !window->Price17Text().empty(),
              Format("6 fiyat satırları 94708 / 94709: «{0}» / «{1}»", window->PriceText(), window->Price17Text()));
        Check(Judges::IsOnScreen(window->WindowRect()), "6 çekiliş penceresi ekranın içinde");
        int32_t filled = 0;
        for (size_t i = 0; i < Items::ZelkLottery::ShowSlots; i++)
            filled += window->ShowItem(i) != 0;
        Check(filled == Items::ZelkLottery::ShowSlots,
              Format("6 vitrin dolu yuva {0}/{1}; kazananlar {2} karakter, sözler {3} karakter", filled,
                     int32_t(Items::ZelkLottery::ShowSlots), Base::Utf16Length(window->AwardersText()),
                     Base::Utf16Length(window->RecordsText())));
        co_await Shot("6_cekilis");

        co_await Seconds(2.2);    // it stays for a moment
        const auto draws = [&since] {
            return since.Sent(Ask, Items::ZelkLottery::SubDraw) + since.Sent(Ask, Items::ZelkLottery::SubDraw17);
        };
        const int32_t drawn = draws();
        since.Mark();
        window->ClickClose();
        co_await Seconds(0.4);
        const auto* const last = since.LastSent(Ask);
        Check(!window->Shown() && !lottery.WindowOpen && since.Sent(Ask) == 1 && last && last->P1 == Items::ZelkLottery::SubClose,
              Format("6 kapat: 4804 kapanış alt komutları [{0}] (sonuncu 3 = kapat)", last ? last->P1 : -1));
        Check(drawn + draws() == 0, "6 çekiliş GÖNDERİLMEDİ");
    }
};

const Scenario::Entry<LiveLottery> entry({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 6});

}

}
