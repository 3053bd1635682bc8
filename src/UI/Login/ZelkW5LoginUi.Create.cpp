// A new character: its class and its name.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <numbers>

namespace Zelk::UI {

using namespace LoginKit;
using ZelkW5LoginTexts::Slots;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

// Builds the screen for a new character, keeps the chosen class and gender, and sends the request.
// The class rows, the gender signs and PickClass all end in PickClassIndex, which sets
// _classIndex, _femaleSel and _selectedClass together and repaints what depends on them. DoCreate
// checks name, connection and free slot, then locks the form until OnCreateResult opens it again.
// Class list and card must exist before the first choice, which is why BuildCreate makes that
// choice at its end.
constexpr size_t NameMin = 3, NameMax = 14;
constexpr uint32_t FullText = 7004;
constexpr const char* Full_ = "Daha fazla karakter oluşturamazsın";

// The index has to lie within CreateClasses; there is no check here.
std::string ClassName(int32_t index) { return ZelkUiText::T(CreateClasses[size_t(index)].Key); }

}

// ---- building

void ZelkW5LoginUi::BuildCreate()
{
    constexpr Vec2 bottom{0.5f, 0}, top{0.5f, 1}, corner{0, 0};
    _create = Full("OlusturEkrani", _root);
    Shade(Band("UstGolge", _create, {0, 1}, {1, 1}, {0, 220}), 0.6f, false);
    BottomBar(_create);
    Emblem(_create);
    const Ref<Box> heading = R("Baslik", _create, top, {0, -24}, {900, 141}, top);
    _headingText = Gold(T(Full("Yazi", heading), ZelkUiText::T("W5.CREATE.TITLE"), 52, CH2), 0.22f, 8);
    _heading = Overlay(Full("Video", heading), "baslik_yeni_karakter", "", 1400, 220);
    BuildClassList();
    BuildClassCard();

    const Ref<Box> name = R("Ad", _create, bottom, {-490, 16}, {340, 48}, bottom);
    _newName = TextInput(name, ZelkUiText::T("W5.CREATE.NAME_HINT"), false);
    // The length is checked in Validate instead, which can also tell the player about it.
    _newName->CharacterLimit = 0;
    // Gets the text as it was before the new character, and returns that character to accept it or
    // 0 to drop it. With 13 UTF-16 units the next one still gets in; with 14 it is dropped and the
    // notice appears.
    _newName->Validate = [](std::string_view text, int, char32_t added) {
        if (Base::Utf16Length(text) < NameMax)
            return added;
        ZelkMsgBallUi::Original(25556, "İsim maksimum uzunluğuna ulaştı!", ZelkUiNotify::Kind::Floating, "giris",
                                "I.OLUSTUR.AD.UZUN");
        return char32_t(0);
    };
    _newName->Submit.Add([this](const std::string&) { DoCreate(); });
    _newName->Changed.Add([this](const std::string&) { RefreshCreateButton(); });
    _createBtn = Primary(_create, ZelkUiText::T("W5.CREATE.SUBMIT"), bottom, {0, 14}, {320, 56}, [this] { DoCreate(); }, bottom);
    Ghost(R("Geri", _create, corner, {80, 20}, {140, 40}, corner), ZelkUiText::T("W5.COMMON.BACK"),
          [this] { GoTo(Screen::Select); });
    // Comes last because it writes to the rows, the signs and the card built above. It also makes
    // sure that a class is chosen before the player touches anything.
    PickClassIndex(0, false);
}

void ZelkW5LoginUi::BuildClassList()
{
    const Ref<Box> list = TL("Sol", _create, 80, 150, 360, 600);
    Window(list, ZelkUiText::T("W5.CREATE.CLASS"));
    list->Add<ZelkW5LettersAlike>();
    _enterCreate.push_back({list, {-40, 0}, 0.1f});
    for (int32_t k = 0; k < int32_t(CreateClasses.size()); k++) {
        // Rows are 56 high and 64 apart, which leaves a gap of 8: row 0 starts at 80, row 1 at
        // 144.
        const Ref<Box> r = TL("Sinif" + std::to_string(k), list, 24, 80 + 64 * float(k), 312, 56);
        ClassRow row{.row = Row::Make(r, 0.85f, 4, [this, k] {
                         // The gender is read at the moment of the click, so it carries over to
                         // the next class where that one has it.
                         PickClassIndex(k, _femaleSel);
                         FocusForm();    // for the name, which comes next
                     })};
        const Ref<Box> frame = TL("PortreCerceve", r, 10, 4, 48, 48);
        Img(frame, Kit().windowBackground);
        row.portrait = Picture(Stretch("Portre", frame, 3, 3, 3, 3));
        row.name = T(TL("Ad", r, 70, 0, 230, 56), ClassName(k), 18, CStrong, Align::MidlineLeft);
        row.name->SetAutoSize(12, 18);
        row.name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        _classRows.push_back(row);
    }
    // Just one of the two designs is built. Here _classSym stays empty and PickClassIndex skips
    // it; otherwise the genders have no frames and ShowGenders skips them.
    if (ZelkW5ClassSymbol::OldGender())
        return BuildGenderOld(list);
    Img(TL("Ayrac", list, 66, 418, 228, 10), Kit().separator);
    _classSymBox = TL("Sembol", list, 142, 438, 76, 76);
    _classSym = Picture(Full("Ikon", _classSymBox));
    _classSymName = H3(TL("SembolAd", list, 24, 524, 312, 20), "", Align::Center);
}

// ---- the signs of man and woman

void ZelkW5LoginUi::BuildGenderOld(const Ref<Box>& list)
{
    H3(TL("CinsiyetEtiket", list, 24, 410, 312, 20), ZelkW5Ui::Capitals("W5.CREATE.GENDER"), Align::Center);
    Img(TL("Ayrac", list, 66, 434, 228, 10), Kit().separator);
    // Man first, woman second: ShowGenders uses the bool for female as the index.
    _genders = {MakeGender(list, false), MakeGender(list, true)};
}

ZelkW5LoginUi::Gender ZelkW5LoginUi::MakeGender(const Ref<Box>& list, bool female)
{
    const float x = female ? 196 : 100;
    const std::string name = ZelkUiText::T(female ? "W5.CREATE.FEMALE" : "W5.CREATE.MALE");
    // The caption is 100 wide and the frame 64, so it starts 18 further left to share its middle.
    // Both home positions are kept because ShowGenders shifts from them; shifting from the current
    // position would add up with every call.
    Gender gender{.frame = TL(name, list, x, 456, 64, 64), .frameHome = x, .captionHome = x - 18};
    gender.ground = Img(gender.frame, Kit().genderBackground);
    gender.icon = Img(Stretch("Ikon", gender.frame, 10, 10, 10, 10), female ? Kit().genderFemale : Kit().genderMale, CH3);
    // Keeps the class chosen at the time of the click and changes only the gender.
    MakeClickable(gender.frame, [this, female] { PickClassIndex(_classIndex, female); });
    gender.frame->Add<ZelkW5Hover>();
    gender.caption = TL(name + "Yazi", list, gender.captionHome, 526, 100, 20);
    T(gender.caption, name, 13, CCaption);
    return gender;
}

/// A class with one form shows that one, in the middle.
void ZelkW5LoginUi::ShowGenders()
{
    // Half the distance between the signs at 100 and 196. A single sign lands at 148, and with its
    // width of 64 its middle is at 180, that of the list.
    constexpr float toTheMiddle = 48;
    const CreateClass& chosen = CreateClasses[size_t(_classIndex)];
    // True when exactly one of the two forms exists.
    const bool isSingle = (chosen.Male >= 0) != (chosen.Female >= 0);
    for (const bool female : {false, true}) {
        const Gender& gender = _genders[female];
        if (!gender.frame)
            continue;
        const bool exists = (female ? chosen.Female : chosen.Male) >= 0, isChosen = female == _femaleSel;
        // Without a picture for the active state the chosen sign keeps the usual ground, and only
        // the colour of its icon marks it.
        gender.ground->SetSprite(isChosen && Kit().genderActive ? Kit().genderActive : Kit().genderBackground);
        gender.icon->SetColor(!exists ? CLine.WithAlpha(0.4f) : isChosen ? CStripe : CH3);
        const float shift = !isSingle ? 0 : female ? -toTheMiddle : toTheMiddle;
        gender.frame->SetPosition({gender.frameHome + shift, gender.frame->Position().Y});
        gender.caption->SetPosition({gender.captionHome + shift, gender.caption->Position().Y});
        gender.frame->SetActive(exists);
        gender.caption->SetActive(exists);
    }
}

// ---- choosing

void ZelkW5LoginUi::PickClass(uint8_t profession)
{
    // A profession that can't be created leaves the choice as it is. One that differs from the
    // class's male form is taken as the female one.
    if (const int32_t i = CreateClassOf(profession); i >= 0)
        PickClassIndex(i, CreateClasses[size_t(i)].Male != profession);
}

void ZelkW5LoginUi::PickClassIndex(int32_t i, bool female)
{
    // Throws for a bad index before anything has changed.
    const CreateClass& chosen = CreateClasses.at(size_t(i));
    // The wish for a woman counts only where the class has one, and a class without a man always
    // gives the woman. The result replaces the earlier wish: after a class with men only, the next
    // row clicked starts with the man too.
    _femaleSel = chosen.Male < 0 || (female && chosen.Female >= 0);
    _selectedClass = _femaleSel ? chosen.Female : chosen.Male;
    // The old index is kept for the end of the method, where only a real change of class plays the
    // animation.
    const int32_t before = std::exchange(_classIndex, i);
    for (size_t k = 0; k < _classRows.size(); k++) {
        const ClassRow& row = _classRows[k];
        const bool isChosen = int32_t(k) == i;
        row.row.SetChosen(isChosen);
        row.name->SetColor(isChosen ? CStrong : CBody);
        const auto [key, male, woman] = CreateClasses[k];
        // All rows follow the chosen gender, not just the chosen row. A class without that form
        // shows the portrait of its other one.
        const int32_t wanted = _femaleSel ? woman : male, other = _femaleSel ? male : woman;
        row.portrait->SetSprite(Portrait(wanted >= 0 ? wanted : other));
        row.portrait->SetEnabled(bool(row.portrait->Sprite()));
    }
    if (_classSym) {
        _classSym->SetSprite(ZelkW5ClassSymbol::Of(_selectedClass));
        _classSymName->SetText(ZelkW5Ui::Up(ClassName(i)));
        _classSymBox->SetActive(bool(_classSym->Sprite()));
        _classSymName->Box().SetActive(bool(_classSym->Sprite()));
    }
    ShowGenders();
    _clsName->SetText(ZelkW5Ui::Up(ClassName(i)));
    UpdateClassCard(i);
    // The card slides in again for another class, but not when only the gender changes or while
    // the screens aren't active.
    const auto card = std::ranges::find(_enterCreate, _cardPanel, &Entrance::What);
    if (i != before && Active() && card != _enterCreate.end())
        Play(*card, {16, 0}, 0.25f, 0);
}

// ---- the name

void ZelkW5LoginUi::RefreshCreateButton()
{
    // Trimmed as in DoCreate, so that spaces don't count. The button is only dimmed: a press still
    // reaches DoCreate, which tells what is wrong with the name.
    const bool isLong = Base::Utf16Length(Base::Trim(_newName->Text())) >= NameMin;
    Frame(_createBtn)->Get<Group>()->SetAlpha(isLong ? 1 : 0.45f);
    if (const Ref<Label> caption = Frame(_createBtn)->MyNode().FindBelow<Label>(true)) {    // dark letters need the full gold
        // The colour is saved once, before the first change; a later read could return the
        // transparent one set below.
        if (!_createInk)
            _createInk = caption->Color();
        caption->SetColor(isLong ? *_createInk : Color{});
    }
}

/// Left of the button; above it where the screen is too narrow.
void ZelkW5LoginUi::PlaceNameInput()
{
    constexpr float usual = 340, narrowest = 220, y = 16;
    const float half = _root->Width() / 2;
    // Nothing to place before the field is built or while the root has no width yet.
    if (!_newName || half <= 1)
        return;
    const Ref<Box> field = NameInputRect();
    // Measured from the left edge of the root. With a width of 1920, half is 960, right 640 and
    // room 396, so the field gets its usual 340 and x = 640 - 170 - 960 = -490, as in BuildCreate.
    // With 1400, room is 380 - 244 = 136, below 220, and the field goes above the button. Mobile
    // mode keeps more of the left side free.
    const float right = half - 320, room = right - (Game::ZelkMobileMode::On() ? 504 : 244);
    NameAboveCreate = room < narrowest;
    const float width = NameAboveCreate ? 320 : std::min(room, usual);
    field->SetPosition(NameAboveCreate ? Vec2{0, 82} : Vec2{right - width / 2 - half, y});
    field->SetSize({width, 48});
}

Ref<Box> ZelkW5LoginUi::NameInputRect() const { return Box::Of(_newName->MyNode()); }

// ---- creating

void ZelkW5LoginUi::OpenCreate()
{
    // Refuses before the screen opens. DoCreate looks again when the name is sent.
    if (_client->Characters.size() >= Slots)
        return Modal(FullText, Full_, "I.SECIM.OLUSTUR.YUVA_DOLU");
    GoTo(Screen::Create);
}

void ZelkW5LoginUi::DoCreate()
{
    // While an answer is awaited, a second press or Return sends nothing.
    if (_createSent || (_dipping && _current == Screen::Create))    // the screen may already be on its way out
        return;
    std::string name(Base::Trim(_newName->Text()));
    if (RefuseName(name))
        return;
    if (_client->Phase != NetPhase::CharSelect)
        return Modal(ZelkW5LoginTexts::CreateNoLinkModal, "Giriş Başarısız", "I.OLUSTUR.AG_YOK");
    // Relies on RefuseName above: the name has at least three characters, all of them plain
    // letters or digits, so the first byte exists and is a whole character. A digit stays as it
    // is.
    name[0] = char(Base::ToUpper(char32_t(name[0])));
    // Finds the lowest slot without a character: with 0, 1 and 3 taken it stops at 2. With 0 to 5
    // taken it goes past the last slot and the request is refused.
    int32_t free = 0;
    while (Character(free))
        free++;
    if (free >= Slots)
        return Modal(FullText, Full_, "I.OLUSTUR.YUVA_DOLU");
    constexpr uint16_t noBirthScene = 65535;
    // Set before the request goes out, so that clearing it is left to OnCreateResult.
    _createSent = true;
    SetCreateBusy(true);
    _client->CreateCharacter(name, free, uint8_t(_selectedClass), noBirthScene);
}

bool ZelkW5LoginUi::RefuseName(std::string_view name)
{
    // Only unaccented letters and digits pass; a space or a letter such as "ç" doesn't.
    const auto isPlain = [](char c) { return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
    // Length comes first: "ab" is called too short, while "ab c" is long enough and fails for its
    // space.
    if (Base::Utf16Length(name) < NameMin)
        Modal(5077, "Lütfen karakter adı giriniz", "I.OLUSTUR.AD.BOS_KISA");
    else if (!std::ranges::all_of(name, isPlain))
        Modal(5087, "Yasaklı kelime mevcut,  lütfen düzenleyin!", "I.OLUSTUR.AD.KARAKTER");
    else
        return false;
    // Reached only after a refusal, since a good name has already returned above.
    Run(Shake(NameInputRect()));
    return true;
}

namespace {

// One refusal of the server. The last entry of the table below serves each code that isn't listed,
// so new ones belong before it.
struct CreateFailure {
    int32_t Code;
    uint32_t TextId;
    const char* Fallback;    // "&001": the code
};
const CreateFailure& FailureOf(int32_t code)
{
    static constexpr CreateFailure failures[] = {
        {1011, 15524, "Karakter yaratımı başarısız oldu! Bu isim zaten kullanılıyor."},
        {1012, 15523, "Karakter yaratımı başarısız oldu! Bu karakterin bulunduğu konum oyunda zaten var."},
        {1017, 15522, "Karakter yaratımı başarısız oldu! Bu karakter oyunda zaten var."},
        {1020, 6555, "Bağlantı başarısız"},
        {2001, 24952, "İsim geçersiz karakterler içeriyor!"},
        {0, 30700, "Gate error(&001),  karakter oluşturma başarısız!"},    // any other
    };
    // A code that isn't found gives the end of the table, which must not be read; the last entry
    // is returned in its place.
    const auto found = std::ranges::find(failures, code, &CreateFailure::Code);
    return found == std::end(failures) ? *std::rbegin(failures) : *found;
}

}

void ZelkW5LoginUi::OnCreateResult(const Net::CreateCharResultEvent& result)
{
    // The form opens again whatever the answer is, so that a refused player can try another name.
    _createSent = false;
    SetCreateBusy(false);
    if (result.Ok) {
        GoTo(Screen::Select);
        _charsShown = -1;
        return;
    }
    // The field holds the code here because the result isn't Ok.
    const CreateFailure& failure = FailureOf(result.SlotOrCode);
    const std::string code = Base::ToText(result.SlotOrCode);
    const std::optional<std::string> text = Game::ZelkTexts::TryGet(failure.TextId);
    // The code is passed to the game's text as a parameter, and replaces "&001" in the fallback:
    // an unlisted 1234 reads "Gate error(1234)". The key is made from the text's id, not from the
    // code.
    Modal(text && !text->empty() ? Game::ZelkTexts::Format(*text, {code})
                                 : Markup::Plain(Base::Replace(failure.Fallback, "&001", code)),
          Base::Format("{0}:I.OLUSTUR.RET", failure.TextId));
    _newName->SetText("");
}

void ZelkW5LoginUi::SetCreateBusy(bool busy)
{
    _newName->SetInteractable(!busy);
    _createBtn->SetInteractable(!busy);
}

// Takes the box by value, so that the routine holds its own reference while it is suspended.
Engine::Routine ZelkW5LoginUi::Shake(Ref<Box> r)
{
    // The destructor puts the box back, so this also happens when the routine is destroyed before
    // the movement ends.
    struct Home {
        const Ref<Box> What;
        // Must stay below What: members are initialized in the order of their declaration, and
        // this one reads the other.
        const Vec2 At = What->Position();
        ~Home()
        {
            if (What)
                What->SetPosition(At);
        }
    } home{r};
    co_await ZelkW5Motion::Tween(0.3f, [&home](float p) {
        // Three full swings of up to 8 to either side, which fade evenly to nothing at p = 1. At p
        // = 1/12, the first peak, the offset is 8 * 11/12, about 7.3.
        const float swing = 8 * std::sin(6 * std::numbers::pi_v<float> * p) * (1 - p);
        home.What->SetPosition(home.At + Vec2{swing, 0});
    });
}

}
