/*
 * Puts the client's message box through questions, notices, an overlong text and ESC, then shows
 * the VIP pet window for a made-up pet, taking pictures between the checks. Play waits for the
 * windows and runs Boxes, OverWindows and Pet in that order. Ask and Tell open a box, have
 * CheckBox measure it and leave it open, so the step after them has to close it by Answer or ESC.
 * The agreeing action of a question raises _agreed, which is not reset between steps, so an
 * expected count includes what came before.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkMsgBallUi;
using UI::ZelkW5VipPetUi;
using Vip::ZelkVipPet;

/// The box for messages and questions, whatever stands in it; and the window of the VIP pet.
class ZelkW5J77Test final : public TezgahStep {
    Routine Play() override;
    Routine Boxes();
    Routine OverWindows();
    Routine Pet();
    void CheckPetWindow(const Protocol::Game::VipPetInfo& pet);

    // `name` is "k01 …" in the report, `shot` its picture's.
    Routine Ask(std::string text, std::string name, std::string shot);
    Routine Tell(std::string text, std::string name, std::string shot);
    void CheckBox(const std::string& name, bool isQuestion);
    // `agreed` is the running total expected after the click, not the change it makes. No frame is
    // awaited between click and check, so the box has to be closed by the time the click returns.
    Routine Answer(bool yes, std::string what, int32_t agreed)
    {
        co_await Hands::Click(ZelkMsgBallUi::BoxButton(yes));
        Check(!ZelkMsgBallUi::ModalOpen() && _agreed == agreed, what);
    }
    Engine::Ref<ZelkMsgBallUi> Messages() const { return client->ui->MsgBalls; }

    // Raised by the action that Ask hands to the box. It is a count and not a flag, so an action
    // that ran twice would show: it stays 0 up to k04 and is exactly 1 after k05.
    int32_t _agreed = 0;
};

namespace {

// A button with no label below it fails. The width has one unit of slack: a label box 80 wide
// takes a text of 81 but not one of 82.
bool Fits(const Engine::Component& button)
{
    const auto label = button.MyNode().FindBelow<Engine::Ui::Label>();
    return label && !label->CutOff() && label->PreferredWidth() <= label->Box().Width() + 1;
}

const Scenario::Entry<ZelkW5J77Test>
    w5J77Test({.Switch = "-zelkW5J77Test",
               .Tag = "[W5-J77]",
               .Kind = ScenarioKind::Offline,
               .World = {.Place = {454, 763}, .Crid = 0x7EEC7701, .CameraDistance = 18, .Detail = "çevrimdışı J77 testi"},
               .Form = ReportForm::Lines,
               .Passed = "SONUÇ: tamam",
               .Failed = "SONUÇ: {0} hata",
               .Files = "j77_",
               .Folder = "j77_tezgah"});

}

Routine ZelkW5J77Test::Play()
{
    co_await WaitFor([] { return bool(ZelkW5VipPetUi::Instance); }, 8, "W5 pencereleri + W5 VIP evcil kuruldu");
    co_await Boxes();
    co_await OverWindows();
    // The wait may end without the window, and Pet uses the instance unchecked. The box steps
    // don't touch the pet window, so they run either way.
    if (ZelkW5VipPetUi::Instance)
        co_await Pet();
}

// ---- the box

Routine ZelkW5J77Test::Ask(std::string text, std::string name, std::string shot)
{
    // The strings are parameters by value, so they live in the coroutine's own frame across the
    // waits. The action captures `this`, which ties the open question to this test object.
    ZelkMsgBallUi::Ask(text, [this] { _agreed++; }, "J77", name);
    co_await Seconds(0.5);
    CheckBox(name, /*isQuestion*/ true);
    co_await Shot(shot);
}

Routine ZelkW5J77Test::Tell(std::string text, std::string name, std::string shot)
{
    // A notice takes the way through ZelkNoticeOut with the Modal kind instead of calling the box,
    // so CheckBox also proves that this way ends in the same box.
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "J77", text, name);
    co_await Seconds(0.5);
    CheckBox(name, /*isQuestion*/ false);
    co_await Shot(shot);
}

void ZelkW5J77Test::CheckBox(const std::string& name, bool isQuestion)
{
    const auto box = Messages()->Box();
    const auto ok = ZelkMsgBallUi::BoxButton(true), cancel = ZelkMsgBallUi::BoxButton(false);
    Check(ZelkMsgBallUi::ModalOpen() && Judges::IsOnScreen(box), name + ": kutu ekranda");
    const auto faults = Judges::TextsIn(*box).Faults;
    Check(faults.empty(), name + ": metin kartın içinde" + Judges::Named(faults));
    const auto words = box->MyNode().FindDeep("Metin")->Find<Engine::Ui::Label>();
    // Compares the height the whole text wants with the height its label has, one unit of slack
    // included: 120 wanted in 119.5 passes, 121 in 119 doesn't.
    const float needed = words->PreferredHeight(), room = words->Box().Height();
    Check(Judges::IsSeen(*words) && needed <= room + 1, Format("{0}: metin alanına sığıyor ({1:0} / {2:0})", name, needed, room));
    // What counts is the drawn text, not the label's area. Testing it against OK is enough,
    // because for a question the last check below puts Cancel at the same height.
    Check(Judges::AreClear(Judges::InkOnScreen(*words), Judges::ScreenRect(Engine::Ui::Box::Of(ok->MyNode()))),
          name + ": metin düğmelere taşmıyor");
    Check(Fits(*ok) && (!isQuestion || Fits(*cancel)), name + ": düğme yazıları sığıyor");
    Check(ok->Active() && cancel->Active() == isQuestion, name + (isQuestion ? ": Tamam + İptal" : ": yalnız Tamam"));
    if (!isQuestion)
        return;
    const Engine::Rect yes = Judges::ScreenRect(Engine::Ui::Box::Of(ok->MyNode())),
                       no = Judges::ScreenRect(Engine::Ui::Box::Of(cancel->MyNode()));
    // OK stands left of Cancel with a real gap: if OK ends at 400 and Cancel starts at 412, the
    // report says 12 px, while buttons that touch fail.
    Check(std::abs(yes.Y - no.Y) < 0.6f && yes.Right() < no.X,
          Format("{0}: düğmeler tek hizada, arada {1:0} px", name, no.X - yes.Right()));
}

Routine ZelkW5J77Test::Boxes()
{
    using UI::ZelkNoticeOut::T;
    co_await Ask(T(18554) + "\n" + T(18764) + UI::ZelkNoticeOut::MoneyJyt(12345), "k01 18554 tamir onayı", "k01_kutu_sor_18554");
    co_await Answer(false, "k01 İptal → kutu kapandı, eylem yok", 0);
    co_await Tell(T(9645), "k02 9645 bildirim", "k02_kutu_bildirim_9645");
    // Read while the short notice is still open; the long text of k06 is measured against this
    // height.
    const float usual = Messages()->Box()->Height();
    co_await Answer(true, "k02 Tamam → kapandı", 0);
    co_await Ask(T(32956) + "\n" + T(32957), "k03 32956+32957 atma onayı", "k03_kutu_atma_onayi");
    // Cancels at the box itself. The way of the ESC key through the order of open windows is tried
    // in OverWindows.
    ZelkMsgBallUi::EscCancel();
    co_await Frames(1);
    Check(_agreed == 0 && !ZelkMsgBallUi::ModalOpen(), "k03 ESC → eylem yok");

    // The text has four places to fill in. It is then shown twice over, with a line break between,
    // so that the card has to outgrow the height of the short notice.
    std::string longText = T(91762);
    for (const auto& [place, value] :
         {std::pair("&001", "23"), std::pair("&002", "00"), std::pair("&003", "23"), std::pair("&004", "30")})
        longText = Base::Replace(longText, place, value);
    co_await Tell(longText + "\n" + longText, "k06 uzun metin (91762)", "k06_kutu_uzun_91762");
    Check(Messages()->Box()->Height() > usual,
          Format("k06 kart boyu metne göre: kart {0:0} ref px (asgari {1:0})", Messages()->Box()->Height(), usual));
    co_await Answer(true, "k06 Tamam → kapandı", 0);
}

Routine ZelkW5J77Test::OverWindows()
{
    const auto windows = client->ui->Items;
    windows->OpenBag();
    // A toggle, so it counts on the character window being closed beforehand; the second
    // ToggleEquip below puts it back.
    windows->ToggleEquip();
    co_await Seconds(0.5);
    const std::string text = UI::ZelkNoticeOut::T(26757);
    co_await Ask(text, "k04 26757 (çanta + karakter açıkken)", "k04_kutu_pencere_ustunde");
    // Has to hold before the key is pressed: ESC goes by this order, and the bag below the box
    // must survive the press.
    Check(UI::ZelkW5EscOrder::TopModalOpen(), "k04 ESC sırası: kutu en üst modal");
    UI::ZelkW5Esc::PressForTest();
    co_await Frames(1);
    Check(!ZelkMsgBallUi::ModalOpen() && _agreed == 0 && windows->BagOpen(), "k04 ESC → yalnız kutu kapandı (İptal), çanta açık");
    windows->ToggleBag();
    windows->ToggleEquip();
    co_await Seconds(0.4);
    // The same question without windows behind it. The questions before it were all cancelled, so
    // a total of 1 means that the action ran once.
    co_await Ask(text, "k05 26757", "k05_kutu_gorev_sil_26757");
    co_await Answer(true, "k05 Tamam → eylem bir kez çalıştı", 1);
}

// ---- the pet

Routine ZelkW5J77Test::Pet()
{
    using namespace Protocol::Game;
    const auto window = ZelkW5VipPetUi::Instance;
    VipPetInfo pet{.Id = 7, .TypeId = 660600, .Level = 3};
    pet.Food = 12;
    pet.Growth = 2620;
    const auto functions = ZelkVipPet::Functions(&pet);
    // Marks the first money function as used today and leaves further ones alone, because Used is
    // no longer empty after it. CheckPetWindow expects the row of a used function to be greyed.
    for (const auto& function : functions)
        if (function.FunType == VipPetFun::GetMoney && pet.Used.empty())
            pet.Used.push_back(function.Id);
    // Sent after Used is filled: the client's pet and the local one, from which the expected rows
    // are worked out, must be the same.
    Inject(Net::RawGameEvent{.Msg = VipPetMessages::All({pet})});
    co_await Frames(2);
    Check(modules->VipPet->Pet() && modules->VipPet->Pet()->Level == pet.Level,
          Format("13271 {{1}} örnek evcil: {0} sv {1}, {2} işlev", pet.TypeId, pet.Level, functions.size()));

    undo.Set(ZelkVipPet::ClientSwitchOverride, 1);
    co_await Seconds(0.4);
    const auto legacy = client->ui->Contest;
    Check(window->ButtonShown() && !legacy->PetButton->MyNode().Active(),
          "v02 anahtar açık → W5 «Evcil» düğmesi (eski düğme gizli)");
    Check(Judges::IsOnScreen(window->HudButton->Rect()), "v02 «Evcil» ekranda");
    co_await Hands::Click(window->HudButton);
    co_await Seconds(0.5);
    // The old window still counts as open while its own panel stays inactive, since the W5 window
    // stands in for it. Testing PetOpen alone would not tell which of the two is seen.
    Check(window->Open() && legacy->PetOpen() && !legacy->PetWin->MyNode().Active(),
          "v01 TogglePet → W5 pencere (eski panel kapalı)");
    CheckPetWindow(pet);
    co_await Shot("v01_vip_evcil_w5");
    window->Hide();
    co_await Seconds(0.3);
    co_await Shot("v02_vip_evcil_dugme");
    ZelkVipPet::ClientSwitchOverride = 0;
    co_await Seconds(0.4);
    Check(!window->ButtonShown(), "anahtar geri (0) → «Evcil» gizli (orijinal gibi)");
}

void ZelkW5J77Test::CheckPetWindow(const Protocol::Game::VipPetInfo& pet)
{
    const auto window = ZelkW5VipPetUi::Instance;
    const auto functions = ZelkVipPet::Functions(&pet);
    // The 12 is the Food that Pet gives its sample, so the two numbers must be changed together.
    // The food and the last text have to end the heading, three spaces apart.
    Check(Base::Contains(Line(window->Head()), Tx(92191)) && Base::Contains(window->Head(), std::to_string(pet.Growth))
              && window->Head().ends_with(UI::ZelkUiText::T("W5.VIPEVCIL.FOOD", 12) + "   "
                                          + UI::ZelkUiText::T("W5.VIPEVCIL.HIDDEN")),
          "v01 başlık «" + Line(window->Head()) + "»");
    size_t rows = 0;
    bool usable = true;
    std::string money;
    for (size_t row = 0; row < ZelkW5VipPetUi::Rows; row++) {
        // Adds one for a row with text, rows beyond the pet's functions included. With four
        // functions, a fifth filled row would make the count 5 and fail the check below.
        rows += !window->Row(row).empty();
        if (row >= functions.size())
            continue;
        const bool isUsed = ZelkVipPet::UsedToday(&pet, functions[row].Id);
        // A row must be usable exactly when its function is unused today; one wrong row turns the
        // result false for good.
        usable &= window->RowUsable(row) != isUsed;
        if (isUsed)
            money = window->Row(row);
    }
    Check(rows == std::min(functions.size(), ZelkW5VipPetUi::Rows), Format("{0} işlev satırı", rows));
    // Without a used function the loop would have found no greyed row to judge, so an empty Used
    // fails too.
    Check(usable && !pet.Used.empty(), "v01 bugün kullanılan para işlevi «" + Line(money) + "» → «Kullan» gri");
    const Engine::Rect at = Judges::ScreenRect(window->WindowRect);
    Check(Judges::IsOnScreen(window->WindowRect), Format("v01 pencere ekranda {0:0}×{1:0} px", at.Width, at.Height));
    const auto faults = Judges::TextsIn(*window->WindowRect).Faults;
    Check(faults.empty(), "v01 yazılar sığıyor" + Judges::Named(faults));
    // Reports failures alone; buttons whose text fits leave no line.
    for (const auto& each : window->WindowRect->MyNode().All<UI::ZelkW5Button>())
        if (!Judges::LabelFits(each))
            Fail("v01 düğme yazısı taşıyor: " + each->MyNode().Name + " «" + each->label->Text() + "»");
    const auto button = [&](const char* name) {
        return Judges::ScreenRect(Engine::Ui::Box::Of(*window->WindowRect->MyNode().FindDeep(name)));
    };
    const Engine::Rect feed = button("BtnOp0"), show = button("BtnOp1");
    // At least one pixel must lie between the two: if the left one ends at 200, the right one may
    // start at 201. Both also have to stay within the window's left and right edges.
    Check(std::abs(feed.Y - show.Y) < 0.6f && feed.Right() + 1 <= show.X && feed.X >= at.X && show.Right() <= at.Right(),
          Format("v01 alt düğmeler tek hizada, üst üste binmiyor, pencerenin içinde (aralık {0:0} px)", show.X - feed.Right()));
}

}
