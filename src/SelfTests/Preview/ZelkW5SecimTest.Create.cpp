/*
 * Drives the character creation screen through an offline run and checks what it shows. Create()
 * goes in a fixed order: open the screen from the selection, watch the action films, pick the
 * class of each row, compare the emblems, change the class once more, look at the name box and go
 * back. The steps share the login UI in _ui and build on the screen and class that the step before
 * left behind. Pictures are taken along the way, and a check that needs films is skipped when
 * there are none.
 */
#include "SelfTests/Preview/ZelkW5SecimTest.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Video/VideoPlayer.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Image;
using UI::CreateClasses;
using UI::ZelkUiText::T;
namespace Symbols = UI::ZelkW5ClassSymbol;

namespace {

// A negative Male falls through to Female. Zero counts as a real profession, as the set expected
// in CheckSymbols shows, so the test has to be >= 0 and not > 0.
int32_t ProfessionOf(const UI::CreateClass& row) { return row.Male >= 0 ? row.Male : row.Female; }
bool IsAction(const std::string& clip) { return clip == "saldiri" || clip == "beceri"; }

}

Routine ZelkW5SecimTest::Create()
{
    co_await OpenCreate();
    co_await CheckActions();
    for (int32_t index = 0; index < int32_t(CreateClasses.size()); index++)
        co_await CheckClass(index);
    CheckSymbols();
    co_await ChangeCheck([this] { _ui->PickClass(12); }, "oluşturmada sınıf değişiminde eski karakter tek karede kaybolmuyor",
                         "olustur_gecis_kare1");
    // ChangeCheck looks at the very first frame after the change. This wait lets the cross-fade
    // end, so that the picture and the feet are taken from the new figure alone.
    co_await Seconds(2.5);
    CheckNameBox();
    co_await Shot("olustur");
    co_await FeetCheck("olustur");
    co_await Leave();
}

Routine ZelkW5SecimTest::OpenCreate()
{
    constexpr uint32_t anyText = 2339;
    // Puts a line of text on the selection screen first, so that the later check of _msg can prove
    // that it does not follow the player into creation. Without it that check would pass with
    // nothing to carry over.
    _ui->Message(Game::ZelkTexts::Get(anyText));
    _ui->OpenCreate();
    co_await NextFrame();
    // Dipping() is read before TestBegin(), while the fade is still running. Both halves are
    // needed: an unset _enterSent says nothing about the lock unless a fade was really under way
    // when the start was tried.
    const bool dips = _ui->Dipping();
    _ui->TestBegin();
    Check(dips && !_ui->_enterSent, Format("dip sürerken giriş kilitli (OYUNA GİR yok sayıldı; dip {0})", dips));
    std::vector<float> curve;
    // Takes up to 20 samples but stops early once Create is current and the curtain is no longer
    // black. Waiting for all of them could use up the moment that EntranceProbe needs to see.
    co_await Curtain(curve, 20, true);
    co_await Await([this] { return _ui->Current() == Screen::Create; }, 3);
    co_await EntranceProbe("olustur");
    Check(!_ui->_msg->MyNode().Active(), "seçimdeki bilgi satırı oluşturma ekranına taşınmıyor (D4) '" + _ui->_msg->Text() + "'");
    const auto& mask = _ui->_charMask;
    constexpr float titleHeight = 150;
    // The top inset has to exceed the title's height of 150, so 150 itself fails. A missing mask
    // is reported as 0 and fails too.
    Check(
        mask && mask->Enabled() && mask->Insets().Top > titleHeight,
        Format("oluşturmada karakter/efekt katmanı başlık şeridinin altında kırpılıyor ({0:0})", mask ? mask->Insets().Top : 0));
}

Routine ZelkW5SecimTest::CheckActions()
{
    co_await Seconds(2);
    if (!HasVideos())
        co_return Skip("sınıf aksiyonları", "video yok");
    const auto films = _ui->_char->MyNode().FindBelow<Engine::VideoPlayer>();
    Restores pace;
    pace.Set(films, &Engine::VideoPlayer::SkipLate, false);    // else a fast clock leaves them behind
    _ui->PickClass(5);
    co_await Seconds(2.5);
    // Two starts are possible here. If Act() brings up the attack, its end is awaited for up to 20
    // seconds and a second Act() asks for the next action; if it brings up the skill at once, the
    // block is passed over. Both ways must end in "beceri".
    _ui->_char->Act();
    if (_ui->_char->Playing() == "saldiri") {    // she may have attacked by herself already: then it's her skill's turn
        co_await Await([this] { return _ui->_char->Playing() != "saldiri"; }, 20);
        _ui->_char->Act();
    }
    Check(_ui->_char->Playing() == "beceri", "saldırıdan sonra beceri oynuyor (" + _ui->_char->Playing() + ")");
    for (int32_t i = 0; i < 4; i++) {
        co_await Seconds(0.45);
        co_await Shot(Format("kizil_beceri_{0}", i));
    }

    constexpr double latest = 4.5;
    _ui->PickClass(2);
    co_await Await([this] { return _ui->_char->Profession() == 2; }, 3);
    // The clock starts when the figure has become profession 2, not at the click, so loading does
    // not count. The wait lasts 6 seconds although only 4.5 are allowed: an action that comes
    // after 5.2 seconds still fails, but with its real delay in the report.
    const double since = Engine::Time::Unscaled();
    co_await Await([this] { return IsAction(_ui->_char->Playing()); }, 6);
    const double waited = Engine::Time::Unscaled() - since;
    Check(IsAction(_ui->_char->Playing()) && waited <= latest,
          Format("Şifacı seçildikten sonra aksiyon oynuyor ({0}, {1:0.0} ≤ {2:0.0} sn)", _ui->_char->Playing(), waited, latest));
    co_await Seconds(0.8);
    co_await Shot("sifaci_aksiyon");
}

// Picks the class of one row, gives the change 2.5 seconds and then judges the panel by walking
// its enabled images. The row's index is used only to find the profession; the texts and file
// names carry the profession number.
Routine ZelkW5SecimTest::CheckClass(int32_t index)
{
    const UI::CreateClass& row = CreateClasses[size_t(index)];
    const int32_t profession = ProfessionOf(row);
    _ui->PickClass(uint8_t(profession));
    co_await Seconds(2.5);
    const std::string what = Format("oluşturma {0} ({1}): ", T(row.Key), profession);

    const auto& kit = UI::LoginKit::Kit();
    const std::shared_ptr<Engine::Sprite> genders[] = {kit.genderMale, kit.genderFemale, kit.genderBackground, kit.genderActive};
    // Looks exactly two levels up: in Sol/x/Ikon the image counts, in Sol/Ikon it does not. The
    // parent is tested before its own parent, since a node near the root may have none.
    const auto isIn = [](const Engine::Node& node, std::string_view name) {
        const auto parent = node.Parent();
        return parent && parent->Parent() && parent->Parent()->Name == name;
    };
    size_t symbols = 0, signs = 0;
    for (const auto& image : _ui->_create->MyNode().All<Image>())
        if (image->Enabled()) {
            symbols += image->MyNode().Name == "Ikon" && isIn(image->MyNode(), "Sol");
            // The sprite is tested for null first, because an image without one would otherwise
            // equal a kit sprite that is also null and be counted as a gender sign.
            signs += image->Sprite() && std::ranges::find(genders, image->Sprite()) != std::end(genders);
        }
    const auto& symbol = _ui->_classSym;
    Check(symbol && symbol->Active() && symbols == 1, Format("{0}sol panelde tek simge ({1})", what, symbols));
    Check(symbol && symbol->Sprite() && symbol->Sprite() == Symbols::Of(profession), what + "simge sınıfla eşleşiyor");
    Check(signs == 0 && !_ui->_create->MyNode().FindDeep("CinsiyetEtiket"),
          Format("{0}cinsiyet simgesi / yazısı yok ({1})", what, signs));
    const auto& name = _ui->_classSymName;
    Check(name && name->MyNode().Active() && name->Text() == UI::ZelkW5Ui::Up(T(row.Key)),
          what + "simgenin altında sınıf adı (" + (name ? name->Text() : "") + ")");
    co_await Shot(Format("olustur_ikon_{0}", profession));
}

void ZelkW5SecimTest::CheckSymbols()
{
    // Sets drop duplicates, and the check of the pictures rests on that: if two of five classes
    // shared a sprite, pictures would hold 4 entries against 5 rows. A null sprite would count as
    // one more picture, so it is ruled out separately.
    std::set<int32_t> professions;
    std::set<std::shared_ptr<Engine::Sprite>> pictures;
    for (const UI::CreateClass& row : CreateClasses) {
        const int32_t profession = ProfessionOf(row);
        professions.insert(profession);
        pictures.insert(Symbols::Of(profession));
        Check(Symbols::SourceOf(profession).starts_with("sembol:"),
              "simgeler sınıf sembolü setinden (Resources/ZelkUI/SinifSembol), beceri yedeğinden değil: "
                  + Symbols::SourceOf(profession));
    }
    Check(professions == std::set<int32_t>{0, 2, 5, 9, 12}, "oluşturma yalnız 5 orijinal sınıf: " + List(professions, "/"));
    Check(pictures.size() == CreateClasses.size() && !pictures.contains(nullptr), "beş sınıfın simgeleri birbirinden farklı");
    // Each pair names a profession that is not offered and the offered one whose emblem it must
    // share, so 10 has to give the very sprite of 2. The null test comes first, as two absent
    // emblems would also be equal.
    const std::pair<int32_t, int32_t> hidden[] = {{10, 2}, {1, 9}, {4, 12}, {8, 0}};
    for (const auto& [profession, shown] : hidden)
        Check(Symbols::Of(profession) && Symbols::Of(profession) == Symbols::Of(shown),
              Format("gizli meslekler (1/4/8/10) kendi sınıflarının simgesini alır: {0} → {1}", profession, shown));
}

void ZelkW5SecimTest::CheckNameBox()
{
    const auto box = _ui->NameInputRect();
    const auto back = _ui->_create->MyNode().FindChild("Geri");
    // Both rectangles are brought into screen space before they are compared, so different parents
    // or the stage scale do not distort the result. A missing box or button fails before either is
    // read.
    Check(box && back && Judges::AreClear(Judges::ScreenRect(box), Judges::ScreenRect(Engine::Ui::Box::Of(*back))),
          Format("isim kutusu «GERİ» ile çakışmıyor ({0}, sahne ölçeği {1:0.00})",
                 _ui->NameAboveCreate ? "OLUŞTUR'un üstünde" : "çubuğun solunda", _ui->StageScale()));
}

// Has to stay the last step of Create(): pressing exit starts to leave the selection, and the
// curtain is then sampled for the full 14 frames, because no early stop is asked for.
Routine ZelkW5SecimTest::Leave()
{
    _ui->Show(Screen::Select);
    co_await Seconds(1);
    const auto exit = _ui->_select->MyNode().FindChild("Cikis");
    const auto button = exit ? exit->FindBelow<Engine::Ui::Button>(true) : nullptr;
    Check(bool(button), "seçimde ÇIKIŞ düğmesi");
    if (!button)
        co_return;
    button->Press();
    std::vector<float> curve;
    co_await Curtain(curve, 14);
}

}
