#include "Features/Items/ZelkLottery.h"
#include "Features/ZelkSystems.h"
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
        if (!window || !dialog)
            co_return Fail("çekiliş penceresi ya da diyalog yok");
        const auto people = Npcs();
        const auto keeper = std::ranges::find(people, Keeper, [](const Npc& npc) { return npc->excelId; });
        if (keeper == people.end())
            co_return Fail("çekiliş NPC'si görüşte değil");
        Records since(*this);
        std::string why;
        const bool isGoing = client->TalkTo(*keeper, why);
        Check(isGoing, Format("NPC'ye gidiliyor, {0:0.#} m {1}", DistanceTo(*keeper), why));
        co_await WaitFor([&] { return dialog->IsOpen(); }, 30, "diyalog açıldı");
        const std::string wish = Game::ZelkTexts::Format(Game::ZelkTexts::Get(WantsToDraw)).Shown();
        const auto& options = dialog->OptionTexts;
        const auto option = std::ranges::find_if(options, [&](const auto& text) { return text.Shown() == wish; });
        if (option == options.end())
            co_return Fail("çekilişi açan seçenek yok: " + wish);
        co_await Shot("6_cekilis_diyalog");
        dialog->Select(int32_t(option - options.begin()));
        co_await WaitFor([&] { return window->Shown(); }, 8, "çekiliş penceresi açıldı");
        if (!window->Shown())
            co_return;
        co_await Seconds(0.6);
        const Items::ZelkLottery& lottery = *Systems::ZelkSystems::Modules()->Lottery;
        Check(since.Sent(Ask, Items::ZelkLottery::SubShow) == 1 && lottery.WindowOpen
                  && lottery.Showcase.size() == Items::ZelkLottery::ShowSlots,
              Format("13523 {{103}} → 4804 {{0}} → vitrin {0} eşya", lottery.Showcase.size()));
        Check(window->ButtonState() == "S+ T- G- S2+ G2- C+", "düğme durumu boşta: «" + window->ButtonState() + "»");
        std::vector<std::string> cut;
        for (const auto& button : window->WindowRect()->MyNode().All<UI::ZelkW5Button>())
            if (!Judges::LabelFits(button))
                cut.push_back(button->MyNode().Name);
        Check(cut.empty() && !window->PriceText().empty() && !window->Price17Text().empty()
                  && Judges::IsOnScreen(window->WindowRect()),
              Format("ekranın içinde, düğme yazıları sığıyor, fiyatlar «{0}» / «{1}»", window->PriceText(), window->Price17Text())
                  + Judges::Named(cut));
        co_await Shot("6_cekilis");

        co_await Seconds(2.2);    // it stays for a moment
        since.Mark();
        window->ClickClose();
        co_await Seconds(0.4);
        const auto* const last = since.LastSent(Ask);
        Check(!window->Shown() && !lottery.WindowOpen && since.Sent(Ask) == 1 && last && last->P1 == Items::ZelkLottery::SubClose,
              "kapat: yalnız 4804 {3}, çekiliş gönderilmedi");
    }
};

const Scenario::Entry<LiveLottery>
    entry({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 6, .Label = "çekiliş: "});

}

}
