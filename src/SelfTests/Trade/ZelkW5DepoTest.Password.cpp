/*
 * Drives the depot's password dialogs and reads back the requests that they and the module send.
 * The dialog routines click through menu and fields, while Wire calls the module directly and
 * decodes each password request with the keypad it should have been encoded with. Keypad, password
 * flag and privilege level are shared state that one routine leaves for the next, so Menu,
 * Setting, Changing, Wire and Entering depend on their order. Click and Confirm set a new mark
 * before they act, which limits the following counts to that one action.
 */
#include "SelfTests/Trade/ZelkW5DepoTest.h"
#include "Engine/Core/Keys.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::InputField;
using UI::ZelkUiText::T;

namespace {

constexpr const char *Set = "depo şifresi kur", *Change = "depo şifresi değiştir", *Clear = "depo şifresi sil",
                     *Cancel = "depo şifre girişi iptal";

// Builds the same keypad for the same seed, so a failure can be repeated. The lambda owns its copy
// of the seed, which wraps at 32 bits. The shift keeps the upper half, at most 65535, so the cast
// stays non-negative and the remainder lies below the bound. Seed 77 becomes 1142072648, whose
// upper half is 17426; a bound of 10 then gives 6.
std::string Keypad(uint32_t seed)
{
    return DepotKeyMap::Generate(
        [seed](int32_t below) mutable { return int32_t((seed = seed * 1664525 + 1013904223) >> 16) % below; });
}

/// What the request holds: the places of the keys, as the server reads them.
std::string CodesOf(const Net::CmdRaw& request)
{
    // The first byte tells how many filler bytes stand before the codes: with a first byte of 2,
    // the codes start at index 3. The cast keeps bytes from 128 up from turning negative. The min
    // is needed because substr throws when its start lies past the end; data that is empty or too
    // short gives an empty text instead.
    if (request.Cmd == FMI_CTOS_VERIFYDEPOTPASSWORD) {
        const size_t filler = request.Data.empty() ? 0 : uint8_t(request.Data[0]);
        return filler <= DepotProtectedState::MaxPrefix ? request.Data.substr(std::min(1 + filler, request.Data.size())) : "?";
    }
    // New codes come before old ones, so a change from "a,c" to "9" reads as "9a,c". Data that
    // cannot be parsed gives "?".
    const auto state = DepotProtectedState::Parse(request.Data);
    return state ? state->NewCodes + state->OldCodes : "?";
}

}

/// The password requests since the last mark; each holds only keys of that keypad.
static std::vector<std::string> Passwords(const Records& since, const std::string& keypad, std::vector<std::string>& faults)
{
    // Keeps the order of sending and repeated passwords, so callers can compare the whole list at
    // once.
    std::vector<std::string> typed;
    for (const Net::NetCommand& command : since.sent) {
        const auto* const raw = command.As<Net::CmdRaw>();
        if (!raw
            || (raw->Cmd != FMI_CTOS_VERIFYDEPOTPASSWORD && raw->Cmd != FMI_CTOS_ER_DEPOTPASSWORD
                && raw->Cmd != FMI_CTOS_ER_CLEARDEPOTPASSWORD))
            continue;
        // Counted afresh for each request, while faults is only added to. A caller that passes the
        // same list again therefore still sees the faults of earlier calls.
        int32_t bad = 0;
        typed.push_back(DepotKeyMap::DecodeString(keypad, CodesOf(*raw), bad));
        if (bad > 0)
            faults.push_back(Format("{0} «{1}»", raw->Cmd, typed.back()));
    }
    return typed;
}

// Fills the fields from the first on and leaves the rest as they are when there are fewer texts.
// With more texts than fields at() throws, which is why Setting and Changing give up early if the
// dialog has the wrong number of fields.
void ZelkW5DepoTest::Type(std::initializer_list<std::string_view> texts) const
{
    for (size_t i = 0; const std::string_view text : texts)
        ui->DialogFields().at(i++)->SetText(text);
}

// Compares the dialog's kind, fields and texts first, then measures where captions and buttons
// stand. The layout part needs the dialog's box and is left out when there is none.
void ZelkW5DepoTest::CheckDialog(std::string_view kind, size_t fields, const std::string& what,
                                 std::initializer_list<const char*> captions, std::initializer_list<uint32_t> texts)
{
    const auto& shown = ui->DialogFields();
    std::vector<std::string> wanted, missing;
    for (const uint32_t id : texts)
        wanted.push_back(Tx(id));
    // all_of is also true for an empty list, so this means something only together with the field
    // count in the check below.
    const bool masked = std::ranges::all_of(
        shown, [](const auto& field) { return field->CharacterLimit == 8 && field->Kind == InputField::Content::Masked; });
    Check(ui->DialogKind() == kind && shown.size() == fields && masked && Bare(ui->DialogView()) == Base::Join(wanted, "|"),
          what + " — " + Line(Bare(ui->DialogView())));
    const auto box = ui->DialogRect();
    if (!box)
        return;
    // A label belongs to the field whose centre is nearest in height. With a label at 100 and
    // fields at 102 and 140 the distances are 2 and 40, so it is beside field 0 and not beside
    // field 1.
    const auto isBeside = [&](const Engine::Ref<Engine::Ui::Label>& label, size_t field) {
        if (field >= shown.size())    // a button's
            return true;
        const auto away = [&](const auto& other) {
            return std::abs(Judges::ScreenRect(&label->Box()).Center().Y
                            - Judges::ScreenRect(Engine::Ui::Box::Of(other->MyNode())).Center().Y);
        };
        return std::ranges::all_of(shown, [&](const auto& other) { return away(shown[field]) <= away(other); });
    };
    // Captions are given in field order, and those past the last field are looked for anywhere in
    // the dialog. In the change dialog, captions 0 to 2 must stand at their fields, while caption
    // 3 belongs to the clear button.
    for (size_t field = 0; const char* const caption : captions) {
        const auto labels = box->MyNode().All<Engine::Ui::Label>();
        if (std::ranges::none_of(labels, [&](const auto& label) {
                return Upper(label->ShownText()) == Upper(T(caption)) && isBeside(label, field);
            }))
            missing.push_back(T(caption));
        field++;
    }
    Check(missing.empty(), Format("{0}: alan yazıları yerinde", kind) + Judges::Named(missing));
    std::vector<Engine::Ref<Engine::Ui::Box>> buttons;
    for (const auto& button : box->MyNode().All<UI::ZelkW5Button>())
        buttons.push_back(button->Rect());
    const auto left = [](const auto& button) { return Judges::ScreenRect(button).X; };
    // Sorted from left to right because the gap below is measured against the previous button; the
    // order in which they are found need not match that on screen.
    std::ranges::sort(buttons, {}, left);
    // A single button has no neighbour to be measured against, so fewer than two count as a
    // failure.
    bool even = buttons.size() > 1;
    for (size_t i = 0; i < buttons.size(); i++) {
        const Engine::Rect place = Judges::ScreenRect(buttons[i]), first = Judges::ScreenRect(buttons[0]);
        // A button must start 16 after the right edge of the one before it, give or take less than
        // 1: after one that ends at 200, a start at 216.5 passes and one at 217.5 does not.
        even &= std::abs(buttons[i]->Height() - 28) < 0.1f && std::abs(place.Y - first.Y) < 1
                && std::abs(place.Width - first.Width) < 1
                && (i == 0 || std::abs(place.X - Judges::ScreenRect(buttons[i - 1]).Right() - 16) < 1);
    }
    const std::vector<std::string> old = OldPictures(*box);
    Check(even && old.empty(),
          Format("{0}: {1} düğme tek hizada, eşit genişlikte, aralık 16, yükseklik 28; özgün çizim yok", kind, buttons.size())
              + Judges::Named(old));
    CheckTexts(*box, std::string(kind));
}

/// Only who has the privilege may lock the depot.
Routine ZelkW5DepoTest::Menu()
{
    undo.Keep(modules->Vip->Level);
    modules->Vip->Level = 0;
    co_await Click("W5Depo_Pencere/Sifre");
    // Click has set a new mark, so this finds only what was told after that click. The result may
    // be null and is tested before its text is read.
    const auto* const told = since->ToldKey("LOCK_PREMIUM:DP.9");
    Check(!ui->MenuShown() && told && told->Text == "This action requires premium privilege",
          "VIP 0: «ŞİFRE» → orijinal İngilizce kutu (noktasız), menü açılmadı (KARAR-COZUM DP 2)");
    CloseNotices();
    // The level stays at 2 when the routine ends; Setting and Changing reach their dialogs through
    // the same menu.
    modules->Vip->Level = 2;
    co_await Click("W5Depo_Pencere/Sifre");
    Check(ui->MenuShown() && Upper(ui->MenuView()) == Upper(Tx(35306) + "|" + Tx(35088)),
          "VIP 2: menü 35306 / 35088 — " + ui->MenuView());
    co_await Shot("sifre_menu");
    // Without a password there is nothing to change or clear, which brings up the refusal. Setting
    // also starts from this state.
    depot->HasPassword = false;
    co_await Click("SifreMenu/DegisKaldir");
    Check(Told("92536:DP.65") && !ui->MenuShown() && !ui->ModalShown(), "şifre yokken «Değiş/Kaldır» → 92536 modal");
    CloseNotices();
}

Routine ZelkW5DepoTest::Setting()
{
    co_await Click("W5Depo_Pencere/Sifre");
    co_await Click("SifreMenu/Belirleme");
    CheckDialog("set", 2, "«Belirleme» → kurma penceresi 65864-65866, iki maskeli alan (en çok 8)",
                {"W5.DEPO.PWD", "W5.DEPO.PWD_REPEAT"}, {65864, 65865, 65866});
    if (ui->DialogFields().size() != 2)
        co_return;
    co_await Shot("sifre_kur");
    Type({"abc", "abd"});
    co_await Confirm();
    Check(Told("25702:DP.66") && ui->DialogKind() == "set" && ui->DialogFields()[0]->Text().empty()
              && ui->DialogFields()[1]->Text().empty(),
          "eşleşmeyen tekrar → 25702 modal, alanlar boşaldı");
    CloseNotices();
    // Passwords are encoded with the keypad, so one has to be in place before a request can go
    // out.
    depot->Items.KeyMap = DepotKeyMap::Identity();
    // The mismatch before has emptied both fields, so this confirms an empty password without
    // typing anything.
    co_await Confirm();
    Check(Told("25704:DP.66") && ui->DialogKind() == "set", "boş şifre → modülün 25704 modali");
    CloseNotices();
    // Taken after the refused attempts, so that the count covers just the matching one.
    const int32_t calls = ui->ModuleCalls;
    Type({"abc", "abc"});
    co_await Confirm();
    Check(ui->ModuleCalls == calls + 1 && Noted(Set) == 1 && !ui->ModalShown(),
          "eşleşen şifre → SetPassword (4264), pencere kapandı");
    // The scenario runs offline and no server confirms the new password, so the flag is raised by
    // hand. Changing needs it too, as its menu entry refuses a depot without a password.
    depot->HasPassword = true;
    co_await Click("W5Depo_Pencere/Sifre");
    co_await Click("SifreMenu/Belirleme");
    Check(Told("91903:DP.64") && !ui->ModalShown(), "şifre varken «Belirleme» → 91903 modal");
    CloseNotices();
}

Routine ZelkW5DepoTest::Changing()
{
    // Used again before each part, because confirming, clearing and Escape all close the dialog.
    const auto open = [this]() -> Routine {
        co_await Click("W5Depo_Pencere/Sifre");
        co_await Click("SifreMenu/DegisKaldir");
    };
    co_await open();
    CheckDialog("change", 3, "«Değiş/Kaldır» → değiştirme penceresi 65867-65869, üç alan",
                {"W5.DEPO.PWD_OLD", "W5.DEPO.PWD_NEW", "W5.DEPO.PWD_NEW_REPEAT", "W5.DEPO.CLEAR"}, {65867, 65868, 65869});
    if (ui->DialogFields().size() != 3)
        co_return;
    co_await Shot("sifre_degis");
    Type({"abc", "x1", "x2"});
    co_await Confirm();
    Check(Told("25702:DP.66") && std::ranges::all_of(ui->DialogFields(), [](const auto& field) { return field->Text().empty(); }),
          "değiştirme: eşleşmeyen tekrar → 25702, üç alan boşaldı");
    CloseNotices();
    // Old password first, then the new one twice. The check also wants no plain "set" noted, which
    // tells a change from a first password.
    Type({"abc", "xyz", "xyz"});
    co_await Confirm();
    Check(Noted(Change) == 1 && Noted(Set) == 0 && !ui->ModalShown(),
          "değiştirme ONAYLA → ChangePassword: 4264 eski şifreyle gitti («değiştir»), pencere kapandı");
    co_await open();
    // Clearing needs only the old password, so the two fields for the new one stay empty.
    Type({"abc"});
    co_await Click("W5DepoModal/Bn_Clear");
    Check(Noted(Clear) == 1 && !ui->ModalShown(), "TEMİZLE → ClearPassword (4742), pencere kapandı");
    co_await open();
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!ui->ModalShown() && ui->Open(), "değiştirme penceresinde ESC → yalnız pencere kapandı");
}

/// Passwords travel as places on the keypad that the server has sent last.
Routine ZelkW5DepoTest::Wire()
{
    // A reference to the module's own keypad: assigning to it, or resetting it, changes what the
    // module encodes with.
    auto& keypad = depot->Items.KeyMap;
    // Mark replaces the running record several times below; this one spans the whole routine for
    // the last check.
    const Records whole(*this);
    std::vector<std::string> faults;
    const std::string first = Keypad(20180501), second = Keypad(77);
    keypad = first;
    Mark();
    // Covers the empty password, lengths up to 16, signs and mixed case. The repeated "2580" must
    // arrive twice, since the lists are compared entry by entry.
    const std::vector<std::string> typed = {"", "7", "4711", "aBcDeFgH", "!;,.[]-=", "1234567890123456", "2580", "2580"};
    for (const std::string& password : typed)
        Try(depot->Verify(password));
    Check(Passwords(*since, first, faults) == typed && faults.empty(),
          Format("4783: boş / 1-16 karakter / rakam dışı / çift tık → {0} paket, hepsi önek ≤ 4 ve geçerli konum", typed.size())
              + Judges::Named(faults));
    Mark();
    Try(depot->Verify("ğüŞ € öç"));
    Check(!Told("NOT_ON_KEYPAD:DP") && Passwords(*since, first, faults).size() == 1 && faults.empty(),
          "klavyede olmayan karakterle de denenir: 4783 gider, cevabı sunucu verir");
    Mark();
    Try(depot->Verify("12345678901234567890"));
    Check(Passwords(*since, first, faults).empty(), "4783: 16'dan uzun şifre (yalnız API'den; alanlar en çok 8) gönderilmez");

    // Without a keypad the request has to wait. No new mark is needed, because the overlong
    // password before it sent nothing. Once the second keypad is there, the request must decode to
    // "1379" with that one; places taken from the first would not fit it.
    keypad.reset();
    Try(depot->Verify("1379"));
    const bool waits = Passwords(*since, first, faults).empty();
    keypad = second;
    co_await Frames(1);
    Check(waits && Passwords(*since, second, faults) == std::vector<std::string>{"1379"},
          "matris yenilenince bekleyen istek YENİ matrisle kodlandı (eski konumlar gitmez)");

    std::string broken = second;
    constexpr int32_t noKey = 15;
    DepotKeyMap::SetNibble(broken, 0, noKey);
    std::string blocked, sound;
    // Sends each key alone through the broken keypad and back to learn whether it survives. One
    // example of either kind is kept, so the test need not know which key stood at the overwritten
    // place.
    for (const char key : DepotKeyMap::Plain) {
        int32_t bad = 0;
        const std::string text(1, key);
        DepotKeyMap::DecodeString(broken, DepotKeyMap::Encode(broken, text), bad);
        (bad > 0 ? blocked : sound) = text;
    }
    keypad = broken;
    Mark();
    // The blocked key goes first, so the sound one after it also shows that a refusal does not
    // hold up later requests.
    Try(depot->Verify(blocked));
    Try(depot->Verify(sound));
    Check(!blocked.empty() && Passwords(*since, broken, faults) == std::vector{sound} && faults.empty(),
          "bozuk matriste geçersiz konum çıkacak 4783 gönderilmedi; geçerli olan gitti");

    keypad = second;
    Mark();
    // Five calls, four requests: the old password of 20 characters is refused. The change from
    // "a,c" to "9" shows up as "9a,c", new before old, and the last clear as an empty text.
    Try(depot->SetPassword("12ab"));
    Try(depot->ChangePassword("a,c", "9", "9"));
    Try(depot->ChangePassword("abcdefghijklmnopqrst", "9", "9"));
    Try(depot->ClearPassword("xyz"));
    Try(depot->ClearPassword(""));
    const std::vector<std::string> changes = Passwords(*since, second, faults);
    Check(changes == std::vector<std::string>{"12ab", "9a,c", "xyz", ""} && faults.empty(),
          Format("4264 / 4742: kur / değiştir / sil (eski / boş) → {0} paket geçerli; 20 karakterlik eski şifreli değiştirme "
                 "gönderilmedi",
                 changes.size()));
    Check(whole.Sent(FMI_CTOS_ER_LOCK_PLAYER_OP) == 0, "4733 (kilit) istemciden hiç gönderilmiyor");
    keypad = DepotKeyMap::Identity();
}

/// A locked depot asks before it opens.
Routine ZelkW5DepoTest::Entering()
{
    // Plays the server's request for a password, then gives the window a frame to react.
    const auto ask = [this]() -> Routine {
        Inject(Net::RawGameEvent{.Msg = DepotMessages::NeedPassword()});
        co_await Frames(1);
    };
    // Earlier routines leave the depot open; it must be shut before the request, or the check that
    // it stays closed until the password is entered would fail.
    ui->PressEsc();
    co_await Seconds(0.6f);
    co_await ask();
    CheckDialog("entry", 1, "şifre isteği → giriş penceresi 34993", {}, {34993});
    if (ui->DialogFields().size() != 1)
        co_return;
    Check(!ui->Open() && ui->ModalShown(), "şifre girilene kadar depo kapalı");
    co_await Shot("sifre_gir");
    co_await Confirm();
    Check(Noted("depo şifresi doğrula (0 konum)") == 1 && !ui->ModalShown(), "boş ONAYLA da gönderir (4783), pencere gizlendi");
    Mark();
    Inject(Net::RawGameEvent{.Msg = DepotMessages::WrongPassword()});
    co_await Frames(1);
    Check(ui->DialogKind() == "entry" && ui->DialogFields()[0]->Text().empty(),
          "yanlış şifre → giriş penceresi yeniden, alan boş (DP.31)");
    Check(Told("25725:I.DEPO.SIFRE") && UI::ZelkMsgBallUi::ModalOpen(), "25725 modal kutusu girişin üstünde");
    co_await Shot("yanlis_sifre");
    // One mark covers both presses of Escape: the cancel count must be 0 after the first, which
    // closes the message box, and 1 after the second, which closes the entry dialog.
    Mark();
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!UI::ZelkMsgBallUi::ModalOpen() && ui->DialogKind() == "entry" && Noted(Cancel) == 0,
          "ESC 1 → önce 25725 kutusu (giriş açık)");
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!ui->ModalShown() && Noted(Cancel) == 1, "ESC 2 → giriş İPTAL: CancelPassword (4215 {5,0})");
    co_await ask();
    // Click marks anew, so the cancel by Escape is not counted again here.
    co_await Click("W5DepoModal/Bn_Cancel");
    Check(!ui->ModalShown() && Noted(Cancel) == 1, "İPTAL → CancelPassword");
    // Neighbours expects an open depot, so it is opened again after the cancelled entry.
    co_await Open(2);
}

}
