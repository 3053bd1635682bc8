/*
 * Checks the selection screen with made-up characters: network events are injected and the login
 * UI is then asked what it shows. Select() tries the rule that leads from a phase to a screen,
 * then shows the list and goes through entrance, cards, cross-fades and deletion, and ends with
 * the enter lock. The same table fills the UI and gives the expected names and professions. The
 * lost deletion leaves the UI with a closed connection, so the characters are shown again before
 * the last check.
 */
#include "SelfTests/Preview/ZelkW5SecimTest.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/Text/Font.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
using UI::ZelkW5LoginUi;
namespace Notify = UI::ZelkUiNotify;

namespace {

// The index in this table is taken as the slot: CheckCards reads Fake[card.slot]. Slots 0 and 3
// must keep the same profession, here 9, for the change within one class. The name in slot 0 is in
// small letters, so CheckDelete notices when a name is turned into capitals.
constexpr PreviewWorld::Character Fake[] = {
    {"sil1684", 9, 40}, {"ŞeküreİĞdı", 12, 27}, {"ÖzgÜrNüÇĞ", 2, 1}, {"İkinciMuhafız", 9, 33}};
constexpr int32_t SameClassSlot = 3;    // as that of slot 0

bool Near(float a, float b) { return std::abs(a - b) < 0.01f; }

}

Net::CharListEvent ZelkW5SecimTest::Characters() const { return PreviewWorld::ListOf(Fake); }

// Brings the UI to a known start, and is used again after the connection was lost. The phase goes
// in before the list, and Show() then names the screen outright, so the start does not depend on
// where the two events lead. Slot 0 is selected last.
void ZelkW5SecimTest::ShowCharacters(const Net::CharListEvent& list)
{
    Inject(Net::PhaseEvent{.Phase = NetPhase::CharSelect, .Detail = "çevrimdışı"});
    Inject(list);
    _ui->Show(Screen::Select);
    _ui->Select(0);
}

Routine ZelkW5SecimTest::Select()
{
    LauncherChecks();
    const Net::CharListEvent list = Characters();
    ShowCharacters(list);
    co_await EntranceProbe("secim");
    co_await Seconds(3.5);
    co_await Shot("secim");
    co_await FeetCheck("secim");
    CheckCards();

    // Searches for the least opaque active label. With everything opaque lowest stays at 1 and no
    // name is noted; a single label at 0.80 fails the check and is named in the report.
    float lowest = 1;
    std::string faintest;
    for (const auto& text : _ui->_select->MyNode().All<Engine::Ui::Label>())
        if (text->Active() && Judges::Opacity(*text) < lowest) {
            lowest = Judges::Opacity(*text);
            faintest = text->MyNode().Name;
        }
    Check(lowest > 0.99f, Format("giriş bitince bütün yazılar opak (en düşük {0:0.00} {1})", lowest, faintest));

    co_await ChangeCheck([this] { _ui->Select(1); }, "karakter değişiminde eski karakter tek karede kaybolmuyor (çapraz geçiş)",
                         "gecis_kare1");
    co_await Seconds(0.15);
    co_await Shot("gecis_015");
    co_await Seconds(1.5);
    // Goes back to slot 0, so that the next change runs between two characters of profession 9. A
    // cross-fade that started only when the class differs would pass the change to slot 1 and fail
    // here.
    _ui->Select(0);
    co_await Seconds(1.5);
    co_await ChangeCheck([this] { _ui->Select(SameClassSlot); },
                         "aynı sınıftan karaktere geçişte eski görüntü tek karede kaybolmuyor (çapraz geçiş, D2)",
                         "ayni_sinif_kare1");
    co_await Seconds(1.5);
    co_await CheckDelete();
    co_await CheckLostDelete();
    ShowCharacters(list);
    co_await Seconds(1.5);
    CheckEnterLock();
}

/// Which screen a phase leads to, when a launcher has started the game.
void ZelkW5SecimTest::LauncherChecks()
{
    // WasCreated is the flag handed in and IsCreated the value expected back. An account without
    // characters is sent to creation once: the second case turns the flag from false to true. In
    // the fourth it is already true, and the player who went back stays in the selection.
    const struct {
        NetPhase Phase;
        Screen Current;
        bool IsLaunch, HasList, WasCreated;
        int32_t Characters;
        Screen Wanted;
        bool IsCreated;
        const char* What;
    } cases[] = {
        {NetPhase::CharSelect, Screen::Login, true, false, false, 0, Screen::Select, false, "başlatıcı: liste gelmeden seçim"},
        {NetPhase::CharSelect, Screen::Select, true, true, false, 0, Screen::Create, true,
         "başlatıcı: karaktersiz hesap → oluşturma"},
        {NetPhase::CharSelect, Screen::Create, true, true, true, 0, Screen::Create, true, "başlatıcı: oluşturmada kalır"},
        {NetPhase::CharSelect, Screen::Select, true, true, true, 0, Screen::Select, true,
         "başlatıcı: GERİ ile seçime dönülünce tekrar oluşturmaya atılmaz"},
        {NetPhase::CharSelect, Screen::Select, true, true, false, 2, Screen::Select, false,
         "başlatıcı: karakterli hesap → seçim"},
        {NetPhase::CharSelect, Screen::Select, false, true, false, 0, Screen::Select, false,
         "başlatıcı değil: karaktersiz hesap seçimde kalır (orijinal ana menü)"},
        {NetPhase::InWorld, Screen::Select, true, true, false, 0, Screen::None, false, "oyunda → gizli"},
        {NetPhase::Failed, Screen::Select, true, true, false, 0, Screen::Login, false, "hata → giriş"},
    };
    for (const auto& each : cases) {
        // WantedScreen can change this flag, so each case gets its own copy and no case sees the
        // result of the one before.
        bool isCreated = each.WasCreated;
        const Screen screen =
            ZelkW5LoginUi::WantedScreen(each.Phase, each.Current, each.IsLaunch, each.HasList, isCreated, each.Characters);
        Check(screen == each.Wanted && isCreated == each.IsCreated, Format("{0} ({1})", each.What, int32_t(screen)));
    }
}

// Counts over all cards instead of checking them singly, so that one line reports the whole row.
// Afterwards the first card is used to try the layout with and without an emblem.
void ZelkW5SecimTest::CheckCards()
{
    size_t cards = 0, right = 0, outlined = 0;
    for (const ZelkW5LoginUi::Card& card : _ui->_cards) {
        // The range test stands before the reads of Fake[card.slot] below. Cards with no slot in
        // the table, or whose filled part is hidden, are left out of all three counts.
        if (card.slot < 0 || size_t(card.slot) >= std::size(Fake) || !card.filled || !card.filled->MyNode().Active())
            continue;
        cards++;
        right += card.sym && card.sym->Active() && card.sym->Sprite() == UI::ZelkW5ClassSymbol::Of(Fake[card.slot].Profession);
        const auto outline = card.sym ? card.sym->MyNode().Find<Engine::Ui::Outline>() : nullptr;
        outlined += outline && outline->Enabled() && Near(outline->Distance().X, 1) && Near(outline->Color().A, 0.6f)
                    && outline->Color().R == 0;
    }
    // The count of cards is compared with the table first. Otherwise a screen without any visible
    // card would pass with 0 of 0.
    Check(cards == std::size(Fake) && right == cards,
          Format("seçim kartlarında oluşturmadaki sınıf simgesi ({0}/{1})", right, cards));
    Check(cards > 0 && outlined == cards, Format("kart simgelerinde 1 px siyah %60 kontur ({0}/{1})", outlined, cards));
    if (_ui->_cards.empty())
        return;

    const ZelkW5LoginUi::Card& card = _ui->_cards.front();
    constexpr int32_t noClass = 99;
    const auto left = [&] { return card.cls->Box().Position().X; };
    // Profession 99 has no emblem, so the image must be switched off and the class name stand at x
    // 92; with an emblem it stands at 118, 26 further right. The first position is stored before
    // the second call, because left() reads where the label is now. That call also leaves the card
    // with an emblem again.
    ZelkW5LoginUi::SetCardSymbol(card, noClass);
    const float without = left();
    const bool isHidden = card.sym && !card.sym->Enabled();
    ZelkW5LoginUi::SetCardSymbol(card, Fake[0].Profession);
    Check(isHidden && Near(without, 92) && Near(left(), 118),
          Format("simgesiz kartta sınıf adı kaymıyor (x {0:0}, simgeyle {1:0})", without, left()));
}

Routine ZelkW5SecimTest::CheckDelete()
{
    constexpr uint32_t anyText = 2339;
    _ui->Select(0);
    co_await Seconds(0.5);
    _ui->AskDelete();
    co_await Seconds(0.4);
    const auto font = [](const auto& label) {
        return label && label->Style().Font ? label->Style().Font->Name() : std::string();
    };
    const std::string heading = UI::ZelkW5Ui::Th().title->Name();
    // The name must appear unchanged in the confirmation and on the plate, and in a font other
    // than the one for titles. Fonts are compared by name.
    Check(_ui->DeleteConfirmShown() && _ui->_delName->Text() == Fake[0].Name && _ui->_selName->Text() == Fake[0].Name
              && font(_ui->_delName) != heading && font(_ui->_selName) != heading,
          Format("silme onayında ad yazıldığı gibi: '{0}' ({1}), plakada '{2}' ({3})", _ui->_delName->Text(), font(_ui->_delName),
                 _ui->_selName->Text(), font(_ui->_selName)));
    co_await Shot("sil_onay");
    // The confirmation is hidden, not answered, so the character stays for the steps that follow.
    _ui->_delConfirm->SetActive(false);

    _ui->Message(Game::ZelkTexts::Get(anyText));
    co_await Seconds(0.3);
    const auto band = _ui->_msg->MyNode().Parent()->FindChild("MesajZemin");
    Check(band && band->Active(), "bilgi satırının arkasında koyu şerit var");
    co_await Shot("bilgi_satiri");
}

Routine ZelkW5SecimTest::CheckLostDelete()
{
    int32_t told = 0;
    // Only modal notices are counted. The subscription is made before the connection is closed, or
    // a notice posted at once would be missed.
    const auto listening =
        Notify::Posted.Subscribe([&](const Notify::Entry& entry) { told += entry.Kind == Notify::Kind::Modal; });
    // Sets by hand the state of a deletion that has just been sent and not yet answered. The fresh
    // time keeps the request from looking old, so that the closed connection is what ends it.
    _ui->_delPending = true;
    _ui->_delSentAt = UI::ZelkW5Time::Now();
    Inject(Net::PhaseEvent{.Phase = NetPhase::Closed, .Detail = "çevrimdışı: bağlantı koptu"});
    co_await Seconds(0.3);
    co_await Shot("sil_kopma");
    Check(told > 0 && _ui->ModalShown(), "silme beklenirken bağlantı kopunca oyuncu bilgilendiriliyor (sessiz sıfırlama yok)");
    _ui->TestCloseModal();
}

void ZelkW5SecimTest::CheckEnterLock()
{
    // Sets the lock, injects one event and tells whether the lock outlived it. The exchange reads
    // and clears it in one step, so the next event starts from the same state. A refusal has to
    // give false, since the player must be able to try again; a success has to give true.
    const auto staysLocked = [this](const Net::NetEvent& event) {
        _ui->_enterSent = true;
        Inject(event);
        return std::exchange(_ui->_enterSent, false);
    };
    constexpr int32_t refused = 1037;
    Check(!staysLocked(Net::LeftGameEvent{.Code = 1}), "giriş kilidi menüye dönüşte bırakılıyor");
    Check(!staysLocked(Net::EnterGameEvent{.Ok = false, .ErrorCode = refused}), "giriş kilidi Gate reddinde bırakılıyor");
    Check(staysLocked(Net::EnterGameEvent{.Ok = true}), "giriş kilidi başarılı girişte duruyor");
}

}
