/*
 * Walks to the keeper of the lottery, opens the window through his dialog, inspects it and closes
 * it, and proves from the packets sent that no draw was asked for. Steps travels to his scene and
 * afterwards back; Reach brings the character near, Talk touches him and waits, Choose answers if
 * a dialog comes first, and LookAt judges the open window. Counters noted before each action tell
 * a new event from an old one.
 */
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/LivePart.h"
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
class LiveLottery final : public LivePart {
    // Choose compares the text of WantsToDraw with the options of the dialog; Keeper is the kind
    // by which the NPC is found.
    static constexpr uint32_t Keeper = 31396, WantsToDraw = 50016006;
    static constexpr int32_t KeeperScene = 1;
    static constexpr Vec2 KeeperAt{561, 798};
    static constexpr uint16_t Ask = Protocol::Game::FmiCmd::FMI_CTOS_ER_OPET_NEW_SURBOX;
    const Engine::Ref<UI::ZelkW5LotteryUi> _window = UI::ZelkW5LotteryUi::Instance;
    Engine::Ref<UI::ZelkDialogWindow> _dialog;

    // False as well when the keeper is not in sight, so it can serve as the goal of the walk.
    bool IsNear() const
    {
        const Npc keeper = FindKind(Keeper);
        return keeper && DistanceTo(keeper) <= 20;
    }

    Routine Steps() override
    {
        _dialog = client->ui->Dialog;
        const bool isBuilt = _window && _dialog && Systems::ZelkSystems::Modules();
        Check(isBuilt, "6 çekiliş penceresi (ZelkW5LotteryUi) + modül + diyalog kuruldu");
        if (!isBuilt)
            co_return;
        // Noted before the journey, since SceneId changes with it.
        const int32_t home = client->SceneId;
        // Registered before the journey, so a dialog that is still open is closed even when a
        // later step fails.
        undo.Later([this] {
            if (_dialog->IsOpen())
                _dialog->CloseByUser();
        });
        co_await Goto(KeeperScene, 2);
        if (client->SceneId != KeeperScene)
            co_return Fail(Format("6 çekiliş NPC'si: karakter sahne {0}'de (NPC {1} Jiangdu, sahne {2})", client->SceneId, Keeper,
                                  KeeperScene));
        co_await Reach();
        // Reach may have failed, and its failure ends only Reach. Looking again keeps Talk from
        // getting a null keeper, and the way home is taken in either case.
        if (const Npc keeper = FindKind(Keeper))
            co_await Talk(keeper);
        co_await Goto(home, 2);
    }

    Routine Reach()
    {
        if (!IsNear()) {
            const Npc seen = FindKind(Keeper);
            // A keeper in sight is met where he really stands; the fixed place is used only until
            // he is seen.
            const Vec2 target = seen ? seen->Pos2() : KeeperAt;
            Step(Format("6 NPC {0} → oto-yol ({1:0}, {2:0}), uzaklık {3:0} m (≤ 150 sn)", seen ? "uzakta" : "görüşte değil",
                        target.X, target.Y, (target - Here()).Length()));
            const Base::Clock::Stopwatch watch;
            co_await WalkUntil(target, [this] { return IsNear(); }, 150, "6");
            World::ZelkAutoPath& path = *Systems::ZelkSystems::Modules()->AutoPath;
            // Put together before Cancel, so that the message tells how the walk stood and not
            // that it was cancelled.
            const std::string walk = Format("oto-yol {0}, son hata «{1}»", Base::EnumName(path.State), path.LastError);
            path.Cancel(std::string(Cancelled));
            // Being in sight is enough to go on, even at more than 20 m: TalkTo covers the rest of
            // the way, and Talk reports it if that fails.
            if (!FindKind(Keeper))
                co_return Fail(Format("6 çekiliş NPC'si: {0:0} sn içinde ulaşılamadı ({1}, kalan {2:0} m)", watch.Elapsed(), walk,
                                      (KeeperAt - Here()).Length()));
        }
        const Npc keeper = FindKind(Keeper);
        Check(true, Format("6 NPC {0} görüldü: «{1}» ({2:0}, {3:0}), uzaklık {4:0.#} m", Keeper, keeper->displayName,
                           keeper->Pos2().X, keeper->Pos2().Y, DistanceTo(keeper)));
    }

    // Touches the keeper and follows whichever way he answers: with a dialog, or with the lottery
    // at once.
    Routine Talk(Npc keeper)
    {
        const Items::ZelkLottery& lottery = *Systems::ZelkSystems::Modules()->Lottery;
        Records since(*this);
        std::string why;
        // All three are noted before the touch; the waits below look for a rise above them.
        const int32_t touches = client->TouchesSent, requests = lottery.ShowRequests, pages = _dialog->Pages;
        if (!Taken(client->TalkTo(keeper), why))
            co_return Fail("6 NPC'ye dokunma: TalkTo reddetti: " + why);
        // The touch is sent only when the character has arrived, hence the long wait. An unchanged
        // counter afterwards means that he never got there.
        co_await Await([&] { return client->TouchesSent > touches; }, 30);
        if (client->TouchesSent == touches)
            co_return Fail(Format("6 NPC'ye dokunma: NPC'ye yürünemedi (uzaklık {0:0.#} m)", DistanceTo(keeper)));
        Check(true, Format("6 NPC'ye dokunuldu (ZelkGameClient.TalkTo → CmdTouchNpc, uzaklık {0:0.#} m)", DistanceTo(keeper)));
        // Either sign will do, since the window may already be shown when this is asked.
        const auto isAsked = [&] { return lottery.ShowRequests > requests || _window->Shown(); };
        co_await Await([&] { return _dialog->Pages > pages || _dialog->IsOpen() || isAsked(); }, 8);
        co_await Seconds(0.5);
        // Only a dialog needs an answer. If the lottery has already been asked for, choosing is
        // left out.
        if (!isAsked()) {
            Check(_dialog->IsOpen(), "6 dokunuştan sonra diyalog açıldı: «" + _dialog->CurrentTitle() + "»");
            if (!_dialog->IsOpen())
                co_return;
            co_await Choose();
            co_await Await(isAsked, 8);
        }
        // Exactly one request for the showcase may go out; a second one would fail the check.
        Check(lottery.ShowRequests > requests && since.Sent(Ask, Items::ZelkLottery::SubShow) == 1,
              "6 13523 {103} geldi → 4804 {0} vitrin isteği gitti");
        co_await Await([this] { return _window->Shown(); }, 8);
        Check(_window->Shown() && lottery.WindowOpen && lottery.Showcase.size() == Items::ZelkLottery::ShowSlots,
              Format("6 13286 {{0}} → çekiliş penceresi açık (vitrin {0} eşya)", lottery.Showcase.size()));
        if (_window->Shown())
            co_await LookAt(lottery, since);
    }

    /// The answer that opens the lottery: the one that the command line names, else the one that asks for it.
    Routine Choose()
    {
        const std::string wish = Game::ZelkTexts::Format(Game::ZelkTexts::Get(WantsToDraw)).Shown();
        std::vector<std::string> options;
        // -1 means that no option was named. A number from the command line is kept, because the
        // loop sets the option only while it is negative.
        int32_t option = IntArg("-zelkF2CekilisSecenek", -1);
        for (const auto& text : _dialog->OptionTexts) {
            // The size before push_back is the index of the text at hand. With three options of
            // which the second and third match the wish, option becomes 1 and stays so.
            if (option < 0 && text.Shown() == wish)
                option = int32_t(options.size());
            options.push_back(Format("[{0}] {1}", options.size(), text.Shown()));
        }
        Step(Format("6 diyalog seçenekleri ({0}): {1}", options.size(), Base::Join(options, " | ")));
        co_await Shot("6_cekilis_diyalog");
        // Covers both a wish that was not found and a number beyond the list, so the index used
        // below is valid.
        if (option < 0 || option >= std::ssize(options))
            co_return Fail("6 çekiliş penceresi: NPC diyalog sayfasıyla yanıt verdi; hangi seçeneğin çekilişi açtığı bilinmiyor "
                           "(-zelkF2CekilisSecenek <n> ile seçilir)");
        Step(Format("6 seçenek [{0}] «{1}» seçiliyor", option, _dialog->OptionTexts[size_t(option)].Shown()));
        _dialog->Select(option);
    }

    /// As it stands open, with nothing drawn yet.
    Routine LookAt(const Items::ZelkLottery& lottery, Records& since)
    {
        const auto window = _window;
        co_await Seconds(0.6);
        Check(window->ButtonState() == "S+ T- G- S2+ G2- C+", "6 düğme durumu boşta: «" + window->ButtonState() + "»");
        std::vector<std::string> captions, blank, cut;
        // Hidden buttons are left out. Of the others, an active label puts its caption among the
        // captions, or the name of its button among the blanks if it is empty; whether the label
        // fits is asked separately.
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
        // Each slot with an icon adds 1, and all of them must be filled, not merely as many as the
        // server sent.
        int32_t filled = 0;
        for (size_t i = 0; i < Items::ZelkLottery::ShowSlots; i++)
            filled += window->ShowCell(i).HasIcon();
        Check(filled == Items::ZelkLottery::ShowSlots,
              Format("6 vitrin dolu yuva {0}/{1}; kazananlar {2} karakter, sözler {3} karakter", filled,
                     int32_t(Items::ZelkLottery::ShowSlots), Base::Utf16Length(window->AwardersText()),
                     Base::Utf16Length(window->RecordsText())));
        co_await Shot("6_cekilis");

        co_await Seconds(2.2);    // it stays for a moment
        // Read before the next Mark starts the records anew. The two lists are joined later, so
        // the check against draws covers the whole visit.
        const std::vector<uint16_t> before = Asked(since);
        since.Mark();
        window->ClickClose();
        co_await Seconds(0.4);
        const std::vector<uint16_t> closing = Asked(since);
        // Other requests may go out while the window closes, but the last one must be SubClose.
        Check(!window->Shown() && !lottery.WindowOpen && !closing.empty() && closing.back() == Items::ZelkLottery::SubClose,
              Format("6 kapat: 4804 kapanış alt komutları [{0}] (sonuncu 3 = kapat)", List(closing, ", ")));
        std::vector<uint16_t> all = before;
        all.insert(all.end(), closing.begin(), closing.end());
        const auto isDraw = [](uint16_t code) {
            return code == Items::ZelkLottery::SubDraw || code == Items::ZelkLottery::SubDraw17;
        };
        // The proof that nothing was spent: neither kind of draw is among the codes sent before or
        // during the closing.
        Check(std::ranges::none_of(all, isDraw), Format("6 çekiliş GÖNDERİLMEDİ (4804 alt komutları: {0})", List(all, ",")));
    }

    // Gives the sub-commands of the lottery's requests in the order in which they were sent.
    // Commands of another type or number are passed over.
    static std::vector<uint16_t> Asked(const Records& since)
    {
        std::vector<uint16_t> codes;
        for (const Net::NetCommand& command : since.sent)
            if (const auto* const raw = command.As<Net::CmdRaw>(); raw && raw->Cmd == Ask)
                codes.push_back(raw->P1);
        return codes;
    }
};

const Scenario::Entry<LiveLottery> liveLottery({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 6});

}

}
