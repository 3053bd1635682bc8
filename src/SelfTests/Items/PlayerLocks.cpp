/*
 * Plays the server's lock messages to the client, presses the buttons of the lock window, the PIN
 * dialog and the system menu, and judges what is then shown, told and sent. The phases hand state
 * on: the flag that Locked switches on still holds in MenuBox, and the window it opens is the one
 * Unlocking works on. Mark sets the point from which Noted and Told look, so it comes before the
 * action being judged. The lock window and the system menu use the same PIN dialog of the depot,
 * told apart by LockPinType.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/InputField.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "SelfTests/Judges.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Vec2;
using Social::ZelkPlayerLock;
using UI::ZelkW5DepotUi;
using UI::ZelkW5PlayerLockUi;
using UI::ZelkW5SystemMenuUi;

namespace {

/// The lock on a character: the box that keeps a locked one from the game, and the box in the system menu that sets it.
class PlayerLocks final : public TezgahStep {
    // The shifted one is 64 bits wide to match the flag word that Flags builds.
    static constexpr uint64_t Switch = 1ull << ZelkPlayerLock::LockFlagBit;
    // Any is the shared beginning of the three lock labels, so one count of it covers setting,
    // removing and unlocking. A check that pairs Noted(Unlock) == 1 with Noted(Any) == 1 therefore
    // also shows that no other lock command went out.
    static constexpr const char *Unlock = "oyuncu kilidi aç", *Remove = "oyuncu kilidi kaldır", *Set = "oyuncu kilidi kur",
                                *Any = "oyuncu kilidi", *DepotCancel = "4215";

    Engine::Ref<ZelkW5PlayerLockUi> ui = ZelkW5PlayerLockUi::Instance;
    Engine::Ref<ZelkW5DepotUi> depot = ZelkW5DepotUi::Instance;
    Engine::Ref<ZelkW5SystemMenuUi> menu = ZelkW5SystemMenuUi::Instance;
    // Stays null until Play fetches the module; Flags reads through it, so no phase can run before
    // that.
    ZelkPlayerLock* lock = nullptr;
    std::string quitPath;

    Routine Flags(bool on)
    {
        // Replaces the lock bit and keeps the other flags, starting from 0 when none have arrived.
        // With bit 24, as the check texts call it, flags of 5 become 0x1000005 when switched on
        // and 5 again when switched off.
        const uint64_t flags = (lock->SpecialFlags.value_or(0) & ~Switch) | (on ? Switch : 0);
        Say(FmiCmd::FMI_STOC_PLAYER_SPECIAL_FLAG, None, None, None, ArchiveExtensions::Pack(flags));
        co_await Frames(2);
    }
    Routine Confirm(uint16_t leave, uint16_t locked)
    {
        Say(FmiCmd::FMI_STOC_ER_PK_MSG_CONFIRM, leave, locked);
        co_await Frames(2);
    }
    Routine Answer(uint16_t operation, uint16_t result)
    {
        // Marks before speaking, so the notices judged afterwards are those this answer caused.
        // Anything noted earlier is out of the count once Answer has run, so sends must be checked
        // before calling it.
        Mark();
        Say(FmiCmd::FMI_STOC_ER_LOCK_PLAYER_RETURN, operation, result);
        co_await Frames(1);
    }
    Routine Pin()
    {
        // Needs the PIN dialog to be open: at(0) throws when there is no field.
        depot->DialogFields().at(0)->SetText("4711");
        depot->ClickDialogOk();
        co_await Frames(2);
    }
    Routine PressLeft()
    {
        ui->PressLeft();
        co_await Frames(1);
    }
    Routine ClickLock()
    {
        menu->ClickLock();
        co_await Frames(2);
    }
    static bool Reads(std::string_view shown, uint32_t id)
    {
        // An unknown id becomes an empty text, which the return below rejects, so a missing text
        // can't pass by matching an empty label.
        std::string text = Game::ZelkTexts::TryGet(id).value_or("");
        // The table spells line breaks as backslash sequences. The longer one has to go first:
        // replacing \n first would leave a stray \r in front of each break written as \r\n.
        text = Base::Replace(Base::Replace(text, "\\r\\n", "\n"), "\\n", "\n");
        return !text.empty() && Base::Trim(Bare(shown)) == Base::Trim(Plain(text));
    }

    Routine Play() override
    {
        lock = modules->PlayerLock;
        Check(ui && depot && menu && lock, "W5 oyuncu kilidi penceresi + depo + ESC menüsü + ZelkPlayerLock");
        if (!ui || !depot || !menu)
            co_return;
        // The two older windows are switched off and the values the phases overwrite are handed to
        // undo before the first phase runs.
        undo.SwitchOff(client->ui->DepotPassword);
        undo.SwitchOff(client->ui->SystemMenu);
        undo.Keep(stall->Items.KeyMap);
        undo.Keep(modules->Depot->HasPassword);
        undo.Keep(lock->SpecialFlags);
        // Closes whatever a phase may have left open, since a failed phase can return early with
        // its windows still up. It also clears AutoUnlock, which a successful unlock leaves on.
        undo.Later([this] {
            lock->AutoUnlock = false;
            ui->HidePk();
            ui->HideInfo();
            menu->Close();
            depot->HideAllBoxes();
        });
        // Catches the way out that the lock window asks for; Quitting compares the path recorded
        // here with "quit".
        undo.Set(ZelkW5PlayerLockUi::PathHook, [this](std::string_view path) {
            quitPath = path;
            return true;
        });
        // The order matters. Unlocking needs the window that Locked leaves open, Quitting needs it
        // closed again, and InfoBox starts from the system menu that MenuBox has opened.
        co_await WithoutLock();
        co_await Locked();
        co_await Unlocking();
        co_await Quitting();
        co_await MenuBox();
        co_await InfoBox();
    }

    /// Who isn't locked is told nothing.
    Routine WithoutLock()
    {
        co_await Flags(false);
        Check(!lock->LockSwitch(), "bayrak 24 kapalı başlangıç");
        for (const uint16_t leave : {0, 1}) {
            // The counter tells a message that was heard and turned down from one that never
            // arrived, as both leave the window closed. It is read anew in each round because each
            // message should add exactly one.
            const int32_t skipped = ui->InfoSkipped;
            co_await Confirm(leave, 1 - leave);
            Check(!ui->Open() && !ui->Dimmed() && ui->InfoSkipped == skipped + 1,
                  Format("13897 {{{0}, {1}}}, kilit yok → kutu açılmaz", leave, 1 - leave));
        }
    }

    Routine Locked()
    {
        co_await Flags(true);
        Check(lock->LockSwitch() && menu->LockChecked, "bayrak 24 → ESC kutusu işaretli (SetLockPlayerBox)");
        // The same pair {0, 1} that WithoutLock saw ignored; the flag alone makes the difference.
        co_await Confirm(0, 1);
        Check(ui->Open() && ui->LockMode() && Reads(ui->UpperText(), 22012) && Reads(ui->LowerText(), 23222),
              "13897 {0, 1} + bayrak 24 → kilit kipi, alt 23222 (PK:258-268)");
        Check(ui->LeftText() == Upper(UI::ZelkUiText::T("W5.KILIT.SIFRE_GIR")) && ui->LeftInteractable()
                  && ui->RightText() == Upper(Tx(2084)),
              "sol «" + ui->LeftText() + "» (PIC_BN_JIESUODENGLU), sağ «" + ui->RightText() + "» (PIC_BN_TUICHUYOUXI = 2084)");
        Check(Judges::ScreenRect(ui->LeftRect()).X < Judges::ScreenRect(ui->RightRect()).X,
              "bn_refuse solda, bn_agree sağda (uires.json 41 / 314)");
        CheckTexts(*ui->WindowRect(), "PK penceresi (kilit)");
        // A point in the corner lies outside the window itself, so it counts as interface through
        // the dimming behind it.
        Check(client->ui->IsOverUi({10, 10}), "QA P3-8: karartma altında ekran köşesi IsOverUi → dünya tıkı yok");
        // A modal raised while the lock window is up must sort above it and its dimming, or the
        // player could neither see nor answer it.
        UI::ZelkW5Modal::Show(ui->WindowRect()->Parent(), {.message = Engine::Ui::Markup("test"), .okText = Tx(1333)});
        co_await Frames(1);
        const auto modal = UI::ZelkW5Modal::Current;
        const auto canvas = modal ? Engine::Ui::Box::Of(modal->MyNode())->Canvas() : nullptr;
        Check(canvas && canvas->SortingOrder() > 27699 && canvas->SortingOrder() > ui->WindowRect()->Canvas()->SortingOrder(),
              Format("QA P3-2: PK açıkken gelen ZelkW5Modal karartmanın üstünde ({0})", canvas ? canvas->SortingOrder() : -1));
        // Takes the modal away before the picture, so that it shows the lock window alone.
        if (modal)
            modal->Finish(false);
        co_await Frames(1);
        co_await Shot("oyuncu_kilidi_pk_kilit");
    }

    Routine Unlocking()
    {
        // Without a key map the PIN can't be encoded yet. This sets up the case where the player
        // confirms before the map has come.
        stall->Items.KeyMap.reset();
        co_await PressLeft();
        Check(depot->LockPinType == 3 && depot->DialogKind() == "entry" && Bare(depot->DialogView()) == Tx(34993) && ui->Open(),
              Format("«ŞİFRE GİR» → şifre girişi tür 3 (34993, Lock_Txt boş), PK açık kalır (tür {0}, «{1}»)", depot->LockPinType,
                     Bare(depot->DialogView())));
        // The text check below dereferences the dialog's box; leaving here ends this phase, while
        // Play goes on to the next.
        if (!depot->DialogRect())
            co_return;
        CheckTexts(*depot->DialogRect(), "şifre girişi tür 3");
        co_await Shot("oyuncu_kilidi_sifre_tur3");
        Mark();
        co_await Pin();
        Check(depot->DialogKind().empty() && depot->LastCall == "Unlock" && lock->HasKeptPassword() && Noted(Any) == 0,
              "ONAYLA → Unlock, pencere gizli; matris yok → 4733 bekler");
        // A predictable draw in place of chance: for a bound of 10 it yields 7, 4, 1, 8 and so on.
        // The lambda is mutable because it counts its own draws.
        stall->Items.KeyMap = DepotKeyMap::Generate([drawn = 0](int32_t below) mutable { return ++drawn * 7 % below; });
        co_await Frames(2);
        // Nobody pressed anything since the map came, so the command comes from the password kept
        // by Unlock. The count still runs from the Mark before Pin, which shows it went once in
        // total.
        Check(Noted(Unlock) == 1 && Noted(Any) == 1, "matris gelince 4733 {3} «oyuncu kilidi aç» gitti");
        co_await Answer(3, 5);
        Check(ui->Open() && Told("92337:KILIT"), "13911 {3, 5} → 92337 «Hatalı Şifre», PK açık");
        CloseNotices();

        Mark();
        co_await PressLeft();
        depot->ClickDialogCancel();
        co_await Frames(1);
        Check(depot->DialogKind().empty() && Noted(DepotCancel) == 0 && Noted(Any) == 0 && ui->Open(),
              "İPTAL (tür 3) → gizli, 4215 / 4733 yok");
        co_await PressLeft();
        // Esc must stop at the PIN dialog and leave the lock window up, for closing that one would
        // let a locked player past it.
        const bool took = UI::ZelkW5Esc::PressForTest();
        co_await Frames(1);
        Check(took && depot->DialogKind().empty() && Noted(DepotCancel) == 0 && Noted(Any) == 0 && ui->Open(),
              "ESC (tür 3) → gizli, gönderim yok; PK penceresi ESC ile kapanmaz");
        // Opens the PIN dialog again, so the good answer has two windows to close.
        co_await PressLeft();
        co_await Answer(3, 3);
        Check(!ui->Open() && !ui->Dimmed() && depot->DialogKind().empty() && Told("25713:KILIT") && lock->AutoUnlock,
              "13911 {3, 3} → PK + şifre penceresi kapandı, 25713, otomatik açma");
    }

    Routine Quitting()
    {
        // Unlocking has just left this on; it is cleared so the next lock message opens the window
        // for the player.
        lock->AutoUnlock = false;
        const int32_t quits = ui->Quits;
        co_await Confirm(0, 1);
        ui->PressRight();
        co_await Frames(1);
        Check(!ui->Open() && quitPath == "quit" && ui->Quits == quits + 1, "«ÇIKIŞ» → ExitGame (PK:129-141), pencere kapandı");
    }

    Routine MenuBox()
    {
        // A reference, so setting it further down changes the module itself.
        bool& hasPassword = modules->Depot->HasPassword;
        menu->Show(true);
        co_await Frames(2);
        Check(menu->Open() && menu->LockChecked, "ESC menüsü açık, kutu işaretli (bayrak 24)");
        co_await ClickLock();
        // The view joins the warning and the prompt with a bar. A ticked box means the lock is to
        // be removed, hence type 2.
        Check(menu->LastLockAction == "pin2" && depot->LockPinType == 2
                  && Bare(depot->DialogView()) == Tx(23226) + "|" + Tx(34993),
              "kutu (işaretli) → tür 2: 23226 + 34993");
        co_await Shot("oyuncu_kilidi_esc_tur2");
        Mark();
        // The key map from Unlocking is still in place, so this time the command goes out with the
        // confirmation instead of waiting.
        co_await Pin();
        Check(depot->LastCall == "RemoveLock" && Noted(Remove) == 1 && Noted(Any) == 1,
              "ONAYLA → 4733 {2} «oyuncu kilidi kaldır»");
        co_await Answer(2, 2);
        Check(!menu->LockChecked && Told("25739:KILIT"), "13911 {2, 2} → kutu boş, 25739");

        // Brings the flag in line with the box that the answer has just emptied, then grants a
        // depot password; an empty box with a password leads to type 1.
        co_await Flags(false);
        hasPassword = true;
        co_await ClickLock();
        Check(menu->LastLockAction == "pin1" && depot->LockPinType == 1
                  && Bare(depot->DialogView()) == Tx(23225) + "|" + Tx(34993),
              "kutu (boş) + depo şifresi → tür 1: 23225 + 34993");
        CheckTexts(*depot->DialogRect(), "şifre girişi tür 1");
        co_await Shot("oyuncu_kilidi_esc_tur1");
        Mark();
        depot->ClickDialogCancel();
        co_await Frames(1);
        Check(depot->DialogKind().empty() && Noted(Any) == 0 && Noted(DepotCancel) == 0, "İPTAL (tür 1) → gönderim yok");
        co_await ClickLock();
        co_await Pin();
        Check(depot->LastCall == "SetLock" && Noted(Set) == 1, "ONAYLA (tür 1) → 4733 {1} «oyuncu kilidi kur»");
        co_await Answer(1, 1);
        Check(menu->LockChecked && Told("25726:KILIT"), "13911 {1, 1} → kutu işaretli, 25726");
        // A failed result after a good one: the tick set by {1, 1} has to be taken back.
        co_await Answer(1, 4);
        Check(!menu->LockChecked, "13911 {1, 4} → kutu geri (boş)");

        co_await Flags(true);
        // Sets box and flag against each other on purpose. Type 1 then proves that the click goes
        // by the box, since the flag would have led to type 2.
        menu->LockChecked = false;
        co_await ClickLock();
        Check(menu->LastLockAction == "pin1" && depot->LockPinType == 1,
              "QA P3-3: bayrak 24 açık ama kutu boş → tür 1 (kutu durumu, " + menu->LastLockAction + ")");
        depot->ClickDialogCancel();
        co_await Frames(1);
    }

    Routine InfoBox()
    {
        co_await Flags(false);
        // With no depot password there is no PIN to ask for, so the click leads to a notice
        // instead of the dialog.
        modules->Depot->HasPassword = false;
        Mark();
        co_await ClickLock();
        Check(menu->LastLockAction == "info" && ui->InfoOpen() && depot->DialogKind().empty() && Bare(ui->InfoText()) == Tx(23224)
                  && ui->InfoOkText() == Upper(Tx(7192)),
              "kutu (boş) + depo şifresi yok → bilgi penceresi 23224 + «" + ui->InfoOkText() + "»");
        // Both lists are looked at because a message to the server and a notice to the player are
        // separate outcomes, and neither may happen here.
        Check(notes->Get().empty() && since->told.empty(), "bilgi penceresi: ağa hiçbir şey gitmedi, top yok");
        const Vec2 middle = Judges::ScreenRect(ui->InfoRect()).Center();
        // Allows two pixels for rounding: on a screen 1281 wide the middle is 640.5, and a window
        // centred at 640 still passes.
        Check(std::abs(middle.X - float(width) / 2) < 2 && std::abs(middle.Y - float(height) / 2) < 2,
              Format("bilgi penceresi ortada ({0:0.0}, {1:0.0})", middle.X - float(width) / 2, middle.Y - float(height) / 2));
        CheckTexts(*ui->InfoRect(), "bilgi penceresi");
        co_await Shot("oyuncu_kilidi_bilgi");
        // The notice must outlive the menu it was opened from and go on shielding the world from
        // clicks at the same point.
        menu->Close();
        co_await Frames(2);
        Check(ui->InfoOpen() && !menu->Open() && client->ui->IsOverUi(middle),
              "QA P2-1: menü kapalı, bilgi penceresi açık → IsOverUi (dünya tıkı yok)");
        const bool took = UI::ZelkW5Esc::PressForTest();
        co_await Frames(1);
        Check(took && !ui->InfoOpen(), "ESC → bilgi penceresi kapandı");
        co_await ClickLock();
        ui->PressInfoOk();
        co_await Frames(1);
        Check(!ui->InfoOpen(), "«ONAYLA» → kapandı");
        // The plain depot entry after the lock types: the type must be back at 0 and the warning
        // line gone, or a depot password would be handled as a lock PIN.
        depot->ShowEntry();
        co_await Frames(1);
        Check(depot->LockPinType == 0 && Bare(depot->DialogView()) == Tx(34993),
              "depo girişi (tür −1): Lock_Txt yok, tür 0 — depo davranışı aynı");
    }
};

// Nothing else here names the class; the step is reached through this object, which is built
// during static initialisation.
const TezgahStep::Entry<PlayerLocks> playerLocks(20, "kilit");

}

}
