/*
 * Gets a VIP pet on a server, uses its functions and releases it, and checks after each step the
 * server's answer, the pet window and the message box. Steps tries the guild notice first, then
 * switches the pets on by chat commands and hatches one; the remaining sections run only if a pet
 * is there. The pet sections each note a message count before they act and wait for it to grow, so
 * an older message cannot pass for the answer. UseFunction hands its result to its callers through
 * _row.
 */
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Questions::Wording;
using UI::ZelkMsgBallUi;
using UI::ZelkW5VipPetUi;
using Vip::ZelkVipPet;

/// The VIP pet on a server, from its item to its release, and the message boxes on that way.
class ZelkW5J77CanliTest final : public Scenario {
    Routine Steps() override;
    Routine NoGuild();
    Routine Hatch();
    Routine BringsMoney();
    Routine CostsMoney();
    Routine Release();

    Routine UseFunction(uint16_t type);
    Routine SetMoney(int64_t money, int64_t freeMoney);
    Routine Confirm()
    {
        co_await Hands::Click(ZelkMsgBallUi::BoxButton(/*ok*/ true));
        Check(!ZelkMsgBallUi::ModalOpen(), "«Tamam» → kapandı");
    }
    // The text as the player reads it, with the markup resolved. Line breaks become spaces, so
    // that it can be compared with a wording and fits on one line of the report.
    std::string Said() const
    {
        const std::string source = client->ui->MsgBalls->LastModal();
        return Base::Replace(Engine::Ui::Markup::Trusted(source).Shown(), "\n", " ");
    }
    static ZelkVipPet& Pets() { return *Systems::ZelkSystems::Modules()->VipPet; }
    static Items::ZelkInventory& Bag() { return *Items::ZelkInventory::Instance; }
    // A routine gives its caller no value, so UseFunction leaves the row here. It is -1 if the pet
    // lacks the function or the window has no row for it, and callers must test that before they
    // use it as an index.
    int32_t _row = -1;    // of the last function
};

namespace {

constexpr int32_t PetItem = 660600;
constexpr uint32_t NotInGuild = 9645;

const Scenario::Entry<ZelkW5J77CanliTest> w5J77CanliTest({.Switch = "-zelkW5J77Canli",
                                                          .Tag = "[W5-J77-CANLI]",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j77canli_",
                                                          .Pictures = "j77canli_{0:00}_{1}_{2}.png",
                                                          .Folder = "j77_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 300,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J77CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await WaitFor([] { return bool(ZelkW5VipPetUi::Instance); }, 8, "VIP evcil modülü, envanter, W5 pencere");
    if (!ZelkW5VipPetUi::Instance)
        co_return;
    co_await NoGuild();
    // Registered before the pets are switched on, so that the clean-up also follows a run that
    // breaks off in between.
    undo.Later([this] {
        for (const char* const command : {".vippet clear", ".vippet switch 0 0"})
            Chat(command);
    });
    for (const char* const command : {".vippet switch 1 1", ".vippet clear"})
        Chat(command);
    co_await Seconds(2.5);
    co_await Hatch();
    // Without a pet there are no functions to use and nothing to release, so one failed hatching
    // does not drag the other sections along.
    if (Pets().Pet()) {
        co_await BringsMoney();
        co_await CostsMoney();
        co_await Release();
    }
}

Routine ZelkW5J77CanliTest::NoGuild()
{
    // The notice comes only to a character without a guild; for a member the section is reported
    // as skipped and not as failed.
    if (Systems::ZelkSystems::Modules()->Guild->InGuild())
        co_return Skip("loncasız bildirimi (9645)", "karakter lonca üyesi");
    client->ui->Guild->Toggle();
    co_await Seconds(0.8);
    Check(ZelkMsgBallUi::ModalOpen() && Said() == Wording(NotInGuild), "G (loncasız) → W5 kutu «" + Said() + "» (9645)");
    // A notice has nothing to refuse, so the second button must be hidden.
    Check(ZelkMsgBallUi::BoxButton(true)->Active() && !ZelkMsgBallUi::BoxButton(false)->Active(), "bildirim: yalnız «Tamam»");
    co_await Shot("lonca_9645");
    co_await Confirm();
}

Routine ZelkW5J77CanliTest::Hatch()
{
    const auto window = ZelkW5VipPetUi::Instance;
    co_await EnsureItem(PetItem);
    const int32_t added = Pets().AddMessages;
    std::string why;
    const bool isUsed = Taken(Bag().Use(Bag().FirstInBag(PetItem)), why);
    Check(isUsed, Format("{0} kullanıldı ({1})", PetItem, why));
    // A pet alone would not prove the hatching, as it could be an earlier one; the count of add
    // messages must have risen too.
    co_await WaitFor([=] { return Pets().AddMessages > added && Pets().Pet(); }, 8, "13271 {3} evcil");
    // The button depends on the client's own switch as well as the server's, so it is forced on
    // for the test and restored through undo.
    undo.Set(ZelkVipPet::ClientSwitchOverride, 1);
    co_await Seconds(1);
    Check(window->ButtonShown(), "istemci anahtarı 1 → W5 «Evcil» düğmesi");
    co_await Hands::Click(window->HudButton);
    co_await Seconds(0.8);
    Check(window->Open() && Base::Contains(window->Head(), Wording(92191)),
          Format("W5 VIP evcil penceresi: «{0}», ilk satır «{1}»", Base::Replace(window->Head(), "\n", " / "), window->Row(0)));
}

Routine ZelkW5J77CanliTest::UseFunction(uint16_t type)
{
    const auto functions = ZelkVipPet::Functions(Pets().Pet());
    const auto found = std::ranges::find_if(functions, [=](const auto& function) { return function.FunType == type; });
    // The position in the list is also the row in the window: a function found third gives row 2.
    _row = found == functions.end() ? -1 : int32_t(found - functions.begin());
    if (_row < 0 || size_t(_row) >= ZelkW5VipPetUi::Rows) {
        _row = -1;
        co_return Skip(Format("VIP evcilin {0}. tür işlevi", type), "bu seviyede yok");
    }
    // Calls the window's handler directly, without a click of the mouse.
    ZelkW5VipPetUi::Instance->FunClicked(size_t(_row));
}

Routine ZelkW5J77CanliTest::BringsMoney()
{
    const int32_t before = Pets().OneMessages;
    co_await UseFunction(Protocol::Game::VipPetFun::GetMoney);
    if (_row < 0)
        co_return;
    co_await WaitFor([=] { return Pets().OneMessages > before; }, 6, "para işlevi → 13271 {2}");
    co_await Seconds(0.8);
    const auto window = ZelkW5VipPetUi::Instance;
    // The pet is read again after the message, so the check sees its new state: the function is
    // marked as used today, and its row can no longer be used.
    Check(ZelkVipPet::UsedToday(Pets().Pet(), ZelkVipPet::Functions(Pets().Pet()).at(size_t(_row)).Id)
              && !window->RowUsable(size_t(_row)),
          "para işlevi «" + window->Row(size_t(_row)) + "» → 13271 {2}, «Kullan» gri");
    // A box may or may not follow this function. If one is open it is closed here, so that it does
    // not cover the picture or the next section.
    if (ZelkMsgBallUi::ModalOpen())
        co_await Confirm();
    co_await Shot("evcil_pencere");
}

Routine ZelkW5J77CanliTest::SetMoney(int64_t money, int64_t freeMoney)
{
    // The command for money is given the difference, the one for free money the amount itself.
    // With 500 in the bag, a wish for 0 sends -500, and going back to 500 sends 500.
    Chat(Format(".money {0}", money - Bag().Money));
    Chat(Format(".freemoney {0}", freeMoney));
    co_await WaitFor([=] { return Bag().Money == money && Bag().FreeMoney == freeMoney; }, 6,
                     Format("para {0} / {1}", money, freeMoney));
}

/// The server's refusal comes in a box.
Routine ZelkW5J77CanliTest::CostsMoney()
{
    constexpr int32_t noMoney = 4;
    constexpr uint16_t travel = 5;
    // Noted before the purse is emptied, so that the end of the section can restore both amounts.
    const int64_t money = Bag().Money, freeMoney = Bag().FreeMoney;
    // With both kinds of money at zero the server has to refuse the journey, and that refusal is
    // what the section wants to see.
    co_await SetMoney(0, 0);
    const size_t before = Pets().Returns.size();
    co_await UseFunction(travel);
    if (_row >= 0) {
        co_await WaitFor([=] { return Pets().Returns.size() > before; }, 6, "parasız ışınlanma → 13272");
        co_await Seconds(0.8);
        const std::string refusal = Wording(92199);
        Check(Pets().LastReturn == noMoney, Format("parasız ışınlanma «{0}» → 13272 {{{1}}} «{2}»",
                                                   ZelkW5VipPetUi::Instance->Row(size_t(_row)), Pets().LastReturn, refusal));
        Check(ZelkMsgBallUi::ModalOpen() && Said() == refusal,
              Format("sunucu yanıtı W5 kutuda «{0}», yalnız «Tamam» {1}", Said(), !ZelkMsgBallUi::BoxButton(false)->Active()));
        co_await Shot("sunucu_kutusu");
        co_await Confirm();
    }
    // Stands outside the branch above, so the money also comes back when the pet has no such
    // function.
    co_await SetMoney(money, freeMoney);
    Check(Bag().Money == money && Bag().FreeMoney == freeMoney,
          Format("para geri: {0} / {1} (önce {2} / {3})", Bag().Money, Bag().FreeMoney, money, freeMoney));
}

Routine ZelkW5J77CanliTest::Release()
{
    const size_t before = Pets().Returns.size();
    ZelkW5VipPetUi::Instance->Op(ZelkW5VipPetUi::Release);
    // Looks through all answers since the click and not just at the last one, since another may
    // follow the release at once. The count before it marks where the new ones begin, which holds
    // as long as answers are only appended.
    const auto isReleased = [=] {
        return std::count(Pets().Returns.begin() + std::ptrdiff_t(before), Pets().Returns.end(),
                          Protocol::Game::VipPetReturn::DeleteOk)
               > 0;
    };
    co_await WaitFor(isReleased, 6, "«Sal» → 13272 {12}");
    co_await Seconds(0.6);
    const std::string head = ZelkW5VipPetUi::Instance->Head();
    // Pet and window must agree: the pet is gone from the data, and the heading shows the text for
    // having none.
    Check(!Pets().Pet() && head == UI::ZelkUiText::T("W5.VIPEVCIL.NONE"),
          Format("«Sal» → 13272 [{0}] → «{1}»", Pets().LastReturn, head));
    if (ZelkMsgBallUi::ModalOpen())
        co_await Confirm();
}

}
