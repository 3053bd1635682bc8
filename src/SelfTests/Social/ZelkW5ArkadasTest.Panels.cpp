/*
 * Drives the search panel of the friends window, the order in which ESC closes things, the box of
 * incoming requests, and the windows that may stand open together. Answers of a server are fed in
 * by the test, and widgets are clicked by their names. The routines lean on the state that the one
 * before leaves: Search ends with the friends window open, CheckEscape clicks inside it and ends
 * with it shut, AnswerRequests needs it shut, and StayOpen opens it anew. Requests are counted
 * from the last Mark, so Mark has to come before the click whose request is judged.
 */
#include "SelfTests/Social/ZelkW5ArkadasTest.h"
#include "Base/Bytes.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::FmiCmd::FMI_STOC_LOOKUP_PLAYER_RETURN;
using Social::ZelkFriends;
namespace EscOrder = UI::ZelkW5EscOrder;
namespace FriendMessages = Protocol::Game::FriendMessages;

/// A panel reads so, in letters and not in painted pictures.
void ZelkW5ArkadasTest::CheckWords(const Engine::Ref<Engine::Ui::Box>& panel, const std::vector<std::string>& words,
                                   const std::string& what)
{
    // Only labels that are seen count, and both sides go through Up, so the letter case that a
    // window uses makes no difference. A word must equal the whole text of a label; being a part
    // of a longer one is not enough.
    std::vector<std::string> texts, missing;
    for (const auto& label : panel->MyNode().All<Engine::Ui::Label>())
        if (Judges::IsSeen(*label))
            texts.push_back(UI::ZelkW5Ui::Up(Judges::Shown(*label)));
    for (const std::string& word : words)
        if (std::ranges::count(texts, UI::ZelkW5Ui::Up(word)) == 0)
            missing.push_back(word);
    // Images are not asked whether they are seen, so a picture with one of these three prefixes
    // fails the check wherever it hangs in the panel. An image without a sprite is passed over.
    std::vector<std::string> painted;
    for (const auto& image : panel->MyNode().All<Engine::Ui::Image>())
        if (const auto picture = image->ShownSprite();
            picture
            && (picture->Name.starts_with("QQ_") || picture->Name.starts_with("QX_") || picture->Name.starts_with("PIC_")))
            painted.push_back(picture->Name);
    Check(missing.empty() && painted.empty(),
          what + ": " + Base::Join(texts, " | ") + Judges::Named("eksik", missing) + Judges::Named("resim", painted));
}

Routine ZelkW5ArkadasTest::Search()
{
    constexpr const char* sought = "Aslıhan";
    // Static, so that the lambda below can use both while it captures nothing but this.
    static constexpr uint8_t profession = 1, level = 42;
    auto& window = Window();
    // Plays the server: the answer holds GID 5555, profession 1, level 42 and a zero, but no name.
    // The name that the result shows must therefore come from the search box. The casts settle the
    // type in which each value is handed to Pack.
    const auto answer = [this] {
        Feed(FMI_STOC_LOOKUP_PLAYER_RETURN, Protocol::Game::NoPara, Protocol::Game::NoPara, Protocol::Game::NoPara,
             Protocol::Game::ArchiveExtensions::Pack(uint32_t(Found), profession, level, uint16_t(0)));
    };
    Check(!window.LookupShown(), "arama penceresi kapalı başlar");
    co_await Hands::Click(window.ButtonNamed("Ara"));
    co_await NextFrame();
    const auto field = window.LookupField();
    // Focus is given and taken by hand, with frames between, because the key bindings are asked
    // about it only afterwards. While the box has focus, typed letters must not work as shortcuts.
    field->Activate();
    co_await Frames(2);
    Check(Settings::ZelkKeyBindings::Typing(), "arama kutusu odakta → tuş kısayolları kapalı (ZelkKeyBindings.Typing)");
    field->Deactivate();
    co_await NextFrame();
    Check(!Settings::ZelkKeyBindings::Typing(), "odak gidince kısayollar yine açık");
    constexpr uint32_t search = 7255, send = 92179, close = 2119;
    CheckWords(window.LookupRect(),
               {UI::ZelkUiText::T("W5.AR.LOOKUP_TITLE"), UI::ZelkUiText::T("W5.AR.NAME"), Tx(search), Tx(send), Tx(close)},
               "W5 metin «ARKADAŞ ARAMA» / «Ad» / «Ara» / «Gönder» / «Kapat», yazılı resim yok");
    Check(field->CharacterLimit == 14, "ad kutusu en çok 14");
    // The panel may stand on either side of the window: its left edge meets the window's right
    // one, or its right edge the window's left one. Two pixels of slack absorb rounding, while the
    // panel's own size must be 420 by 300 exactly.
    const auto panel = Judges::ScreenRect(window.LookupRect()), frame = Judges::ScreenRect(window.WindowRect());
    const bool touches = std::abs(panel.X - frame.Right()) <= 2 || std::abs(panel.Right() - frame.X) <= 2;
    Check(window.LookupRect()->Size() == Vec2{420, 300} && touches && std::abs(panel.Y - frame.Y) <= 2
              && Judges::AreClear(panel, frame, 2) && Judges::IsOnScreen(window.LookupRect()),
          "«Ara» → arama penceresi pencerenin yanında, ekranda: " + Judges::Text(panel));
    // Nothing has been searched yet, so the click on the send button must leave no trace: the
    // window's count of calls stays what Mark stored, and no request is noted.
    Mark();
    co_await Hands::Click("W5ArkadasArama/BN_ADD");
    co_await NextFrame();
    Check(window.ModuleCalls == _calls && Asked("arkadaş ekle") == 0, "sonuç yokken «Gönder» sessiz (AR.20)");
    co_await Shot("arama");
    co_await CheckPanel(window.LookupRect(), "arama penceresi");

    field->SetText(sought);
    co_await Hands::Click("W5ArkadasArama/BN_SEARCH");
    co_await NextFrame();
    Check(Asked(Format("arkadaş ara '{0}' (4738)", sought)) == 1, "«Ara» → ZelkFriends.Lookup → 4738 gitti");
    // No server is there to reply, so the answer is fed only after the request has been seen to go
    // out.
    answer();
    co_await NextFrame();
    const auto plain = [](const std::string& text) { return Game::ZelkTexts::Format(text).Shown(); };
    // The empty last part makes Join end with a bar: the name, the profession's text, the level's
    // text, then "|". Since only the start is compared, whatever follows for the portrait is left
    // free.
    const std::string expected = Base::Join(
        {sought, plain(ZelkFriends::LookupProfessionText(profession)), plain(ZelkFriends::LookupLevelText(level)), ""}, "|");
    Check(window.LookupView().starts_with(expected),
          "13350 sonucu: ad (kutudaki metin), modülün 92137 + sınıf ve 92138 + 42 etiketleri, portre — " + window.LookupView());
    co_await Shot("arama_sonuc");
    co_await CheckPanel(window.LookupRect(), "arama sonucu");
    // The GID in the request can only come from the answer that was fed, as the box holds nothing
    // but a name.
    co_await Hands::Click("W5ArkadasArama/BN_ADD");
    co_await NextFrame();
    Check(Asked("arkadaş ekle (tür 0) GID 5555") == 1, "sonuçla «Gönder» → SendLookupRequest → GID 5555'e istek");
    // An empty search still has to wipe the old result: name, profession and level turn empty,
    // which leaves "|||" at the start of the view.
    field->SetText("");
    co_await Hands::Click("W5ArkadasArama/BN_SEARCH");
    co_await NextFrame();
    Check(window.LookupView().starts_with("|||"), "yeni «Ara» → eski sonuç temizlendi (boş kutu: modülün 4134 modali)");
    // The message that the empty search raised is cancelled first, so that the ESC below is left
    // for the search panel.
    UI::ZelkMsgBallUi::EscCancel();
    co_await OpenFriends(false);
    Check(!window.Open() && window.LookupShown(), "pencere kapanınca arama penceresi açık kalır (AR «Kapanış»)");
    const bool isTaken = EscOrder::PressForTest();
    Check(isTaken && !window.LookupShown(), "ESC → arama penceresi kapandı");
    // CheckEscape begins with a click on a button of this window, so it has to be open again.
    co_await OpenFriends(true);
}

Routine ZelkW5ArkadasTest::CheckEscape()
{
    auto& window = Window();
    // Each press must be taken by something, and after it neither the menu nor the question may be
    // left. Only the search panel and the window differ from press to press, so the caller names
    // just these two.
    const auto press = [&](bool lookup, bool open, const std::string& what) {
        const bool isTaken = EscOrder::PressForTest();
        Check(isTaken && !window.MenuShown() && !window.ConfirmShown() && window.LookupShown() == lookup && window.Open() == open,
              what);
    };
    co_await Hands::Click(window.ButtonNamed("Ara"));
    window.OpenMenu(Grp::Friends, Talked);
    co_await NextFrame();
    press(true, true, "ESC 1 → menü");
    // The menu was closed by the first press. It is opened again because its item 2 is what brings
    // up the question for the second.
    window.OpenMenu(Grp::Friends, Talked);
    co_await Hands::Click("QQ_MENU/Oge2");
    co_await NextFrame();
    press(true, true, "ESC 2 → onay kutusu");
    // The search panel was opened after the window, so it goes first and the window stays for the
    // fourth press.
    press(false, true, "ESC 3 → en son açılan: arama penceresi");
    press(false, false, "ESC 4 → arkadaş penceresi");
    co_await Seconds(0.6);
}

Routine ZelkW5ArkadasTest::AnswerRequests()
{
    auto& window = Window();
    const std::string names[] = {"Rüzgar", "Selin", "Tuna"};
    // All three requests, from GIDs 601 to 603, arrive before one is answered. The box must go on
    // showing the first of them while the others wait in the queue.
    for (uint32_t i = 0; i < 3; i++) {
        Hear(
            FriendMessages::Request({.GlobalId = Asking + i, .Online = true, .Profession = 1, .Level = 30, .Name = names[i]}, 0));
        co_await NextFrame();
    }
    Check(window.RequestShown()
              && window.RequestText() == Game::ZelkTexts::Format(Game::ZelkTexts::Get(15380), {names[0]}).Shown()
              && !client->ui->Friends->AskOpen(),
          "13356 → W5 istek kutusu 15380 «" + window.RequestText() + "», eski kutu gizli");
    Check(window.RequestRect()->Size() == Vec2{480, 176} && Judges::IsOnScreen(window.RequestRect()), "istek kutusu ekranda");
    constexpr uint32_t refuse = 1850;
    CheckWords(window.RequestRect(), {UI::ZelkUiText::T("W5.AR.ACCEPT_ADD"), UI::ZelkUiText::T("W5.AR.ACCEPT"), Tx(refuse)},
               "üç düğme W5 metin «Kabul Et» / «Kabul» / «Reddet» 1850");
    // Y grows upwards here, so Y plus height is a top edge. The 240 is in reference units and is
    // scaled to pixels: with a bar at Y 10 that is 90 high and a scale of 1, the top of the box
    // belongs at 340. Its left edge, not its middle, stands at the centre of the screen.
    const auto box = Judges::ScreenRect(window.RequestRect()), bar = Judges::ScreenRect(UI::HudPlaces::Instance->BarRect());
    const float middle = float(width) / 2, above = bar.Y + bar.Height + 240 * UI::ZelkW5Scale::PxPerRef(float(height));
    Check(std::abs(box.X - middle) <= 2 && std::abs(box.Y + box.Height - above) <= 2,
          Format("istek kutusu: sol kenar ekran ortası ({0:0} / {1:0}), üst = çubuk üstü − 240 ({2:0} / {3:0})", box.X, middle,
                 box.Y + box.Height, above));
    co_await Shot("istek");
    co_await CheckPanel(window.RequestRect(), "istek kutusu");
    // The friends window and the search panel are shut by now, so nothing else could take the key:
    // an ESC that is taken would mean that the request box reacted.
    const bool isTaken = EscOrder::PressForTest();
    Check(!isTaken && window.RequestShown(), "ESC istek kutusuna dokunmaz (AR.62)");

    Mark();
    // Row i answers the request of names[i], so the order of the rows decides who gets which code:
    // Rüzgar 3, Selin 1, Tuna 0.
    const struct {
        const char* Button;
        int32_t Code;
        const char* Caption;
    } answers[] = {{"BN_OKandAcp", 3, "Kabul Et"}, {"BN_OK", 1, "Kabul"}, {"BN_Refuse", 0, "Reddet"}};
    for (size_t i = 0; i < 3; i++) {
        const auto& [button, code, caption] = answers[i];
        co_await Hands::Click(Format("W5ArkadaslikIstegi/{0}", button));
        co_await NextFrame();
        // After an answer the box moves on to the next name, and after the last it closes. For i =
        // 0 it must name Selin; for i = 2 there is no names[3] to look up, so the box must be
        // gone.
        const bool isNext = i + 1 < 3 ? Base::Contains(window.RequestText(), names[i + 1]) : !window.RequestShown();
        Check(isNext && Asked(Format("arkadaşlık isteği '{0}' → {1}", names[i], code)) == 1,
              Format("«{0}» → 4256 {{{1}}}; sıradaki: {2}", caption, code, i + 1 < 3 ? names[i + 1] : "yok, kutu kapandı"));
    }
    Check(_modules->Friends->Requests.empty(), "istek kuyruğu boş");
}

/// The character's window stands beside it, and death closes nothing.
Routine ZelkW5ArkadasTest::StayOpen()
{
    auto& window = Window();
    auto& bag = *client->ui->Items;
    const uint32_t self = _modules->Link.SelfCrid;
    co_await OpenFriends(true);
    // ToggleEquip only flips the state, so it is called just when the character window is shut.
    if (!bag.EquipOpen())
        bag.ToggleEquip();
    co_await Seconds(0.3);
    Check(window.Open() && bag.EquipOpen(), "karakter penceresi (LEFT) açıldı → arkadaş penceresi açık kaldı "
                                            "(NORMAL)");
    // The same pair in the other order: now the character window is already open when the friends
    // window comes.
    co_await OpenFriends(false);
    co_await OpenFriends(true);
    Check(window.Open() && bag.EquipOpen(), "arkadaş penceresi açıldı → karakter penceresi açık kaldı");
    co_await Shot("eslesme");
    bag.ToggleEquip();
    // The event carries the player's own Crid, so it is the client's own character that dies. The
    // second event, with Relive set, takes the death back before the window is closed.
    Inject(Net::DeathEvent{.Crid = self});
    co_await Seconds(0.3);
    Check(client->combat->Dead() && window.Open(), "ölünce pencere açık kalır (orijinal kapatmaz)");
    Inject(Net::DeathEvent{.Crid = self, .Relive = true});
    co_await OpenFriends(false);
    Check(!window.Open(), "Toggle tekrar → kapandı");
}

}    // namespace Zelk::SelfTests
