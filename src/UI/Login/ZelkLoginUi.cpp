/*
 * Builds the legacy login, select and create screens from named layouts and connects their buttons
 * to the game client. Requests go out through the client, and their outcome comes back only
 * through its phase and character list, which Update reads in each frame. Follow turns the phase
 * into a screen, and Show switches the roots so that at most one of the three is seen. The
 * character entries are rebuilt when their number changes, and LateUpdate puts the figure's
 * texture on the select and create screens. Many windows may be absent from the layouts, so their
 * pointers are tested before use, but the login window is required.
 */
#include "UI/Login/ZelkLoginUi.h"

#include "Base/Format.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Login/ZelkW5LoginTexts.h"

#include <algorithm>

namespace Zelk::UI {

using Engine::Time::Unscaled;
using Game::ZelkCharacterPreview;
using Net::NetPhase;
using namespace ZelkLayouts;
using ZelkW5LoginTexts::Slots;

namespace {

constexpr const char* Title = "Zelk";           // of the game
constexpr Color NearlyClear{0, 0, 0, 0.01f};    // catches the pointer

struct ClassChoice {
    const char* Button;
    uint8_t Profession;
};
// Taken by 8, the remainders are 1, 4, 2, 5 and 0: the same classes as in Infos, in the same
// order.
constexpr ClassChoice Classes[] = {
    {"bn_huben_nan", 9}, {"bn_jitian_nan", 12}, {"bn_luosha_nv", 2}, {"bn_moushi_nv", 5}, {"bn_fengying_nv", 0}};
constexpr const char* CreateHiddenButtons[] = {"bn_hubenn_nv",    "bn_lingmei",   "bn_moushi_nan", "bn_pozhen",
                                               "bn_ulu_nan",      "bn_yuliu_nv",  "bn_jitian_nv",  "bn_fengying",
                                               "bn_fengying_nan", "bn_luosha_nan"};

/// What belongs to a class, in the order of ZelkW5LoginTexts::ClassCards; its number is the profession's remainder by 8.
struct ClassInfo {
    int32_t Big;
    const char *Name, *Weapon, *Button;
};
constexpr ClassInfo Infos[] = {{1, "PIC_BIGNAME_vorovoro", "VOROVORO", "bn_huben"},
                               {4, "PIC_BIGNAME_longyin", "LONGYIN", "bn_jitian"},
                               {2, "PIC_BIGNAME_CangJing", "CANGJING", "bn_luosha"},
                               {5, "PIC_BIGNAME_HuoFaShi", "HUOFASHI", "bn_lingmei"},
                               {0, "PIC_BIGNAME_XiaKe", "XIAKE", "bn_xiake"}};
// ShowStars indexes these with the row of a card's Scores, so the order must match and a card
// can't have more rows than there are names here.
constexpr const char* StarLabels[] = {"LABLE_CaoZuo", "LABLE_DanTi", "LABLE_Qunti", "LABLE_TuanDui"};

Ref<Box> Filling(const char* name, const Ref<Box>& parent) { return ZelkUiKit::Stretch(name, parent, 0, 0, 0, 0); }

void SetFont(const Ref<Label>& label)
{
    if (const auto& font = ZelkUiKit::Font())
        label->SetFont(font);
}

// Accepts null, since a window whose layout is missing was never made.
void Hide(const Ref<ZelkUiWindow>& w)
{
    if (w)
        w->MyNode().SetActive(false);
}

}

// ---- building

Ref<ZelkLoginUi> ZelkLoginUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // Without the login layout nothing is made and Active stays as it was, so the caller must
    // expect an empty result.
    if (!ZelkLayouts::Exists("LoginDlg"))
        return {};
    const Ref<Box> own = Filling("GirisArayuzu", &canvas->Box());
    const Ref<ZelkLoginUi> ui = own->Add<ZelkLoginUi>();
    ui->_client = client;
    ui->_root = Filling("Ekranlar", own);
    ZelkLoginScreens::Active = ui;
    if (client)
        client->debugGui = false;
    // The order is also the order of drawing: the background lies behind everything and the
    // message line, placed last, above all screens.
    ui->BuildBackground();
    ui->BuildLogin();
    ui->BuildSelect();
    ui->BuildCreate();
    ui->_msg = Place(ui->_root, "OuterSelMsgOutDlg", {0.5f, 1}, {0, -24});
    if (const Ref<Label> line = SetText(ui->_msg, "InfoLable", "", 15)) {
        line->SetColor(Color::Of(255, 224, 144));
        Hide(ui->_msg);
    }
    // Runs after all the windows above are placed, and includes the ones that are hidden at the
    // moment. Character entries are made later and don't pass through here.
    for (const Ref<Label>& label : ui->_root->MyNode().All<Label>(true))
        SetFont(label);
    return ui;
}

void ZelkLoginUi::BuildBackground()
{
    const Ref<Box> box = Filling("ArkaPlan", _root);
    // Without the picture the screen gets a plain dark ground. The fitter is only added with one,
    // as its aspect is worked out from the picture: 1920 x 1080 gives about 1.78.
    const auto picture = Engine::Assets::Load<Engine::Texture>("ZelkUI/Bg/giris");
    const Ref<RawImage> background = box->Add<RawImage>();
    background->SetTexture(picture);
    background->SetColor(picture ? Color{} : Color{0.08f, 0.06f, 0.05f, 1});
    if (picture)
        box->Add<Engine::Ui::CoverFitter>()->Aspect = picture->Size().X / picture->Size().Y;
    constexpr Vec2 middle{0.5f, 0.5f};
    _preview = ZelkUiKit::Rect("KarakterOnizleme", _root, middle, middle, middle, {130, -40}, {360, 450})->Add<RawImage>();
    _preview->PointerTarget = false;
    // LateUpdate switches it on once there is a figure to show.
    _preview->SetEnabled(false);
}

void ZelkLoginUi::BuildLogin()
{
    _loginRoot = Filling("Giris", _root);
    _login = Place(_loginRoot, "LoginDlg", {0.5f, 0}, {0, 90});
    _user = Input(_login, "EDIT_OLD_PIN", false, 32);
    _pass = Input(_login, "EDIT_NEW_PIN", true, 32);
    // The remembered account goes first; the configured one only fills in when none is stored and
    // the switch for self-tests was given.
    std::string account = Engine::Preferences::Text(PrefUser);
    if (account.empty() && _client && User.IsGiven())
        account = _client->config->user;
    if (_user && _pass) {
        _user->SetText(account);
        // Enter leads from the account to the password, and from there to the log-in.
        _user->Submit.Add([this](const std::string&) { _pass->Activate(); });
        _pass->Submit.Add([this](const std::string&) { DoLogin(); });
    }
    BuildRemember();
    OnClick(_login, "BN_OK", [this] { DoLogin(); });
    OnClick(_login, "BN_CANCEL", [] { Engine::Application::Quit(); });
    _login->Show("BN_KEY", false);
    BuildServer();

    // Belongs to the common root and not to the login screen, so Show doesn't touch it when it
    // changes screens.
    _failed = Place(_root, "LoginFailedDlg", {0.5f, 0.5f}, {});
    OnClick(_failed, "ButtonOK", [this] { Hide(_failed); });
    Hide(_failed);
}

// The layout has a plain button here, which is replaced by a toggle on the same box. Without that
// button _remember stays null, and DoLogin then remembers the account.
void ZelkLoginUi::BuildRemember()
{
    const Ref<Button> button = _login->Button("remeber");
    if (!button)
        return;
    // Fetched before the button is destroyed: its pressed picture becomes the check mark.
    const std::shared_ptr<Sprite> mark = button->Pictures().Pressed;
    const Ref<Box> box = Box::Of(button->MyNode());
    // It has to be gone before the toggle is added, as both would control the same node.
    button->DestroyNow();
    _remember = box->Add<Engine::Ui::Toggle>();
    _remember->SetTarget(box->Find<Image>());
    const Ref<Image> check = Filling("Isaret", box)->Add<Image>();
    check->SetSprite(mark);
    check->PointerTarget = false;
    _remember->SetCheck(check);
    _remember->SetOn(true);
}

// Only informs: the list gets one entry with the configured host and port, and nothing in it
// reacts to a click. Each missing part of the layout just leaves out what depends on it.
void ZelkLoginUi::BuildServer()
{
    const Ref<ZelkUiWindow> server = Place(_loginRoot, "NewServerStateDlg", {1, 0.5f}, {-40, 0});
    if (!server)
        return;
    SetText(server, "Lable_Cur_Sever", Title, 13);
    const Ref<Box> list = server->Get("LISTBOX");
    const Ref<ZelkUiWindow> unit = list ? Place(list, "ServerStateUnit", {0, 1}, {10, -4}) : nullptr;
    if (const Ref<Label> line = SetText(unit, "TEXT_TITLE", ""); line && _client)
        line->SetText(Markup("{0}  <size=80%><color=#bbb>{1}:{2}</color></size>")
                          .With(Title, _client->config->lsHost, _client->config->lsPort));
}

void ZelkLoginUi::BuildSelect()
{
    _selectRoot = Filling("KarakterSecimi", _root);
    _select = Place(_selectRoot, "OutSelCommand", {1, 0.5f}, {-40, 30});
    const Ref<ZelkUiWindow> more = Place(_selectRoot, "OutSelCommandExt", {1, 0.5f}, {-67, -230});
    _createScreen = more ? more->Button("bnCreate") : nullptr;
    OnClick(more, "bnCreate", [this] { Show(Screen::Create); });
    OnClick(more, "bnDel", [this] { Message("Karakter silme henüz desteklenmiyor (sunucu komutu bekleniyor)."); });
    // The connection must end first. If the phase were still CharSelect, Follow would return to
    // the select screen in the next frame.
    OnClick(more, "bnExit", [this] {
        _client->Disconnect();
        Show(Screen::Login);
    });
    if (!_select)
        return;
    _select->Show("BnCreate", false);
    const Ref<Box> begin = _select->Get("BeginBn");
    _begin = _select->Button("BeginBn");
    if (!_begin)
        return;
    // Moved out of its window to the middle of the lower edge, 40 above it and with its size
    // unchanged. As a child of the select root it still disappears with that screen.
    begin->MyNode().SetParent(&_selectRoot->MyNode());
    begin->SetPlace({{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {0, 40}, begin->Size()});
    _begin->Clicked.Add([this] {
        // A negative slot means that nobody is chosen; Select also disables the button then.
        if (_selectedSlot < 0)
            return;
        Message("Oyuna giriliyor…");
        _client->EnterGame(_selectedSlot);
    });
}

void ZelkLoginUi::BuildCreate()
{
    _createRoot = Filling("KarakterOlustur", _root);
    _create = Place(_createRoot, "newcreatactor", {0.5f, 0.5f}, {});
    if (!_create)
        return;
    // The profession is copied into each handler, which outlives the loop.
    for (const ClassChoice& each : Classes)
        OnClick(_create, each.Button, [this, profession = each.Profession] { PickClass(profession); });
    for (const char* name : CreateHiddenButtons)
        _create->Show(name, false);
    _newName = Input(_create, "Edit_Name", false, 14);
    if (_newName)
        _newName->Submit.Add([this](const std::string&) { DoCreate(); });
    OnClick(_create, "OK_BN", [this] { DoCreate(); });
    OnClick(_create, "CANCEL_BN", [this] { Show(Screen::Select); });
    // Gives the screen a first choice, so that description, stars and button pictures are filled
    // in before it is shown. It needs _create, and so comes after the window is placed.
    PickClass(9);
}

// Only the exact professions in Classes have a button: 9 finds one, while 1 gives null although
// both are the same class.
Ref<Button> ZelkLoginUi::ClassButton(int32_t profession) const
{
    const auto choice = std::ranges::find(Classes, profession, &ClassChoice::Profession);
    return _create && choice != std::end(Classes) ? _create->Button(choice->Button) : nullptr;
}

Ref<Button> ZelkLoginUi::CreateOkButton() const { return _create ? _create->Button("OK_BN") : nullptr; }

// Looks for the character's slot, not its position in the list: with slots 0 and 2 taken, 2 finds
// the second entry and 1 gives null.
Ref<Button> ZelkLoginUi::UnitButton(int32_t slot) const
{
    const auto unit = std::find_if(_units.begin(), _units.end(), [slot](const Unit& each) { return each.Slot == slot; });
    return unit == _units.end() ? nullptr : unit->Window->MyNode().FindBelow<Button>();
}

// Disabling stops Update, so Follow can't replace the screen by the one that suits the client's
// phase.
void ZelkLoginUi::PreviewScreen(Screen s)
{
    SetEnabled(false);
    Show(s);
}

// ---- every frame

void ZelkLoginUi::Update()
{
    if (!_client)
        return;
    // Comes first, because it may change the screen that the next two tests ask about, and the end
    // of the message that the last one does.
    Follow();
    if (_current == Screen::Login && _user && _pass && Engine::Input::KeyDown(Engine::Key::Tab))
        MoveFocus();
    // Only the number is compared. Setting _charsShown to -1 forces a rebuild, as no list has that
    // size.
    if (_current == Screen::Select && _charsShown != int32_t(_client->Characters.size()))
        RefreshCharacters();
    if (_msg && Unscaled() > _msgUntil)
        Hide(_msg);
}

// Phases that are not listed, such as those on the way to the character list, keep the present
// screen. In CharSelect the create screen may stay, since the player has opened it from the select
// screen.
void ZelkLoginUi::Follow()
{
    Screen wanted = _current;
    const NetPhase phase = _client->Phase;
    switch (phase) {
    case NetPhase::Idle:
    case NetPhase::Closed:
    case NetPhase::Failed: wanted = Screen::Login; break;
    case NetPhase::CharSelect: wanted = _current == Screen::Create ? Screen::Create : Screen::Select; break;
    case NetPhase::EnteringGame:
    case NetPhase::LoadingScene:
    case NetPhase::InWorld: wanted = Screen::None; break;
    default: break;
    }
    // The phase stays Failed for many frames, so each reason is shown once. An unset _lastFail
    // differs from any text, even an empty one, so the first failure after a log-in attempt is
    // always reported.
    if (phase == NetPhase::Failed && _client->PhaseDetail != _lastFail) {
        _lastFail = _client->PhaseDetail;
        ShowFailed(_lastFail->empty() ? "Sunucuya bağlanılamadı." : *_lastFail);
    }
    // Show is not called in every frame, because it activates an input field and would pull the
    // focus back from the password again and again. The second test catches a root whose
    // visibility doesn't fit the screen.
    if (wanted != _current || _root->MyNode().ActiveSelf() != (wanted != Screen::None))
        Show(wanted);
    const bool isIn = phase == NetPhase::CharSelect || wanted == Screen::None,
               isOver = phase == NetPhase::Closed || phase == NetPhase::Failed;
    // Ends the note about connecting early: Update compares the time right after this and hides it
    // in the same frame. After a failure the message runs its normal time.
    if (_connecting && isIn)
        _msgUntil = 0;
    _connecting = _connecting && !isIn && !isOver;
}

// With two fields both directions lead to the other one. Only when neither has the focus does the
// direction count: Tab goes to the account, Shift and Tab to the password.
void ZelkLoginUi::MoveFocus()
{
    const bool back = Engine::Input::KeyHeld(Engine::Key::LeftShift) || Engine::Input::KeyHeld(Engine::Key::RightShift);
    const bool toPassword = _user->IsFocused() || (back && !_pass->IsFocused());
    (toPassword ? _pass : _user)->Activate();
}

void ZelkLoginUi::LateUpdate()
{
    const Ref<ZelkCharacterPreview> preview = ZelkCharacterPreview::Instance;
    if (!preview)
        return;
    // The figure is drawn in this screen's own picture, so the preview's overlay is kept off,
    // again in each frame.
    preview->showOverlay = false;
    // Both are needed: without a texture or a figure the picture is hidden, not shown empty.
    const bool shown = (_current == Screen::Select || _current == Screen::Create) && preview->Texture() && preview->Model();
    if (shown)
        _preview->SetTexture(preview->Texture());
    _preview->SetEnabled(shown);
}

// The one place that changes _current and the roots, so they stay in step. None turns off the
// common root, and with it the message line and the failure window. Login and create put the
// cursor into their first field.
void ZelkLoginUi::Show(Screen s)
{
    _current = s;
    _root->SetActive(s != Screen::None);
    _loginRoot->SetActive(s == Screen::Login);
    _selectRoot->SetActive(s == Screen::Select);
    _createRoot->SetActive(s == Screen::Create);
    if (const Ref<InputField> field = s == Screen::Login ? _user : s == Screen::Create ? _newName : nullptr)
        field->Activate();
}

// ---- logging in

void ZelkLoginUi::DoLogin()
{
    if (!_user || !_pass)
        return;
    const std::string account(Base::Trim(_user->Text()));
    if (account.empty())
        return Message("Hesap adını girin.");
    _client->config->user = account;
    // An empty password keeps the hash that the config already holds, which is what TestLogin
    // relies on.
    if (!_pass->Text().empty())
        _client->config->passwordMd5 = Net::ZelkNetConfig::Md5Hex(_pass->Text());
    Remember(account, !_remember || _remember->On());
    _client->autoCreateName.clear();
    _client->autoEnterSlot = -1;
    // Lets the same reason be shown again if this attempt fails like the last one.
    _lastFail.reset();
    Message("Bağlanılıyor…");
    // Follow uses this to take the message away as soon as the character list or the game is
    // reached.
    _connecting = true;
    _client->Connect();
}

// An automated run neither stores nor deletes anything, so it can't change the account that a
// player has saved. Otherwise, not keeping the account also removes one stored earlier.
void ZelkLoginUi::Remember(std::string_view account, bool keeps)
{
    if (AutomatedRun())
        return;
    if (keeps)
        Engine::Preferences::Set(PrefUser, account);
    else
        Engine::Preferences::Delete(PrefUser);
    Engine::Preferences::Save();
}

// A new message replaces the old one and starts the four seconds again. They are counted in
// unscaled time, so a slowed or paused game doesn't hold the line on the screen. Without the
// window the text goes to the client's log.
void ZelkLoginUi::Message(std::string_view s)
{
    constexpr float seconds = 4;
    if (!_msg)
        return _client->AddLog(std::string(s), false);
    _msg->Text("InfoLable")->SetText(ZelkUiText::T(s));
    _msg->MyNode().SetActive(true);
    _msgUntil = Unscaled() + seconds;
}

// The label keeps its text when the window is hidden, so visibility is tested first.
std::string ZelkLoginUi::MessageText() const
{
    return _msg && _msg->MyNode().ActiveSelf() ? _msg->Text("InfoLable")->ShownText() : "";
}

// Falls back to the message line without the window. The layout has more labels than are needed
// here; two are filled and the others are hidden.
void ZelkLoginUi::ShowFailed(const std::string& why)
{
    if (!_failed)
        return Message(why);
    _failed->MyNode().SetActive(true);
    SetText(_failed, "LabelStatic1", ZelkUiText::T("Giriş başarısız"), 15)->SetColor(Color::Of(255, 128, 96));
    const Ref<Label> reason = SetText(_failed, "LabelStatic2", ZelkUiText::T(why), 13);
    reason->SetWrap(true);
    reason->SetAlign(Align::TopLeft);
    reason->Box().SetSize({200, 60});
    for (const char* name : {"LabelStatic3", "LabelStatic4", "LabelStatic5", "LabelClick1", "LabelClick2", "LabelClick3",
                             "LabelClick4", "LabelClick5", "LabelClick6"})
        _failed->Show(name, false);
}

// ---- the choice

void ZelkLoginUi::RefreshCharacters()
{
    // The entries are rebuilt from nothing each time, so none of them can outlive its character.
    for (const Unit& unit : _units)
        unit.Window->MyNode().Destroy();
    _units.clear();
    const std::vector<Net::CharSlot>& characters = _client->Characters;
    // The full count is stored even if there are more characters than Slots. A capped number would
    // never equal the list's size, and Update would rebuild the entries in each frame.
    _charsShown = int32_t(characters.size());
    for (int32_t i = 0; i < std::min(_charsShown, Slots); i++) {
        const Net::CharSlot& character = characters[size_t(i)];
        // The layout counts its places from 1, so the first character goes to playerPos1. A
        // character without a place or an entry is left out of _units.
        const Ref<Box> holder = _select ? _select->Get("playerPos" + std::to_string(i + 1)) : nullptr;
        const Ref<ZelkUiWindow> entry = holder ? Place(holder, "OutSelCommandUnit", {0, 1}, {}) : nullptr;
        if (!entry)
            continue;
        SetText(entry, "Label_Name", character.Info.CharacterName);
        SetText(entry, "Label_Level", std::to_string(character.Info.Level));
        SetText(entry, "Label_pro", ClassName(character.Info.Profession));
        entry->Show("BTN_CREATE", false);
        entry->Show("Label_NoPer", false);
        // The whole entry becomes a button: the image catches the pointer without being seen, and
        // the missing transition keeps it from being tinted.
        const Ref<Image> hit = entry->MyNode().Get<Image>();
        hit->SetColor(NearlyClear);
        const Ref<Button> button = entry->MyNode().Add<Button>();
        button->SetTransition(Engine::Ui::Selectable::Transition::None);
        // Keeps the slot number and not the character, as the client's list may change before the
        // click.
        button->Clicked.Add([this, slot = character.Slot] { Select(slot); });
        _units.push_back({entry, character.Slot});
    }
    // The choice survives a rebuild if its slot is still taken; otherwise the first character is
    // chosen, or -1 for an empty list. With slots 0 and 2 and an old choice of 1, slot 0 is
    // chosen.
    const bool isThere = std::ranges::find(characters, _selectedSlot, &Net::CharSlot::Slot) != characters.end();
    Select(characters.empty() ? -1 : isThere ? _selectedSlot : characters.front().Slot);
}

// Each entry has two backgrounds, of which exactly one is shown. The slot isn't checked against
// the list; -1 matches no entry and disables the begin button.
void ZelkLoginUi::Select(int32_t slot)
{
    _selectedSlot = slot;
    for (const Unit& unit : _units) {
        unit.Window->Show("PIC_SEL_BAK", unit.Slot == slot);
        unit.Window->Show("PIC_BAK", unit.Slot != slot);
    }
    if (_begin)
        _begin->SetInteractable(slot >= 0);
}

// Counts along the shown entries, unlike UnitButton, which takes a slot. An index outside them
// gives no name.
std::optional<std::string> ZelkLoginUi::UnitName(int32_t i) const
{
    if (i < 0 || size_t(i) >= _units.size())
        return {};
    return _units[size_t(i)].Window->Text("Label_Name")->ShownText();
}

// ---- a new character

void ZelkLoginUi::PickClass(uint8_t prof)
{
    // Stored even without the window, so that SelectedClass still answers.
    _selectedClass = prof;
    if (!_create)
        return;
    UpdateClassInfo(prof);
    for (const ClassChoice& each : Classes)
        if (const Ref<Button> button = _create->Button(each.Button)) {
            // The button's Selected picture serves as its resting one. The chosen class gets the
            // pressed picture, if there is one.
            const std::shared_ptr<Sprite> pressed = button->Pictures().Pressed, resting = button->Pictures().Selected;
            _create->Image(each.Button)->SetSprite(each.Profession == prof && pressed ? pressed : resting);
        }
}

// Professions that differ by 8 share a class: 9 and 1 both give 1 and show the first entry of
// Infos. A remainder that is not listed, such as 3, hides all the classes' pictures and leaves
// ShownClassBig at -1.
void ZelkLoginUi::UpdateClassInfo(int32_t prof)
{
    const int32_t big = prof % 8;
    ShownClassBig = -1;
    if (!_create)
        return;
    for (const ClassInfo& info : Infos) {
        const bool on = info.Big == big;
        const std::string weapon = std::string("PIC_WUQI_") + info.Weapon;
        // Done for every class, also for those that don't match, so that the pictures of the
        // previous choice disappear.
        for (const std::string& name : {std::string(info.Name), weapon + "_ZHU", weapon + "_FU", std::string(info.Button)})
            _create->Show(name, on);
        if (!on)
            continue;
        ShownClassBig = big;
        // The position in Infos is used as the index of the card, so both tables must keep the
        // same order and length.
        const ZelkW5LoginTexts::ClassCard& card = ZelkW5LoginTexts::ClassCards.at(size_t(&info - Infos));
        if (const Ref<Label> text = _create->Text("LABLE_MenPaiJianJie")) {
            text->SetText(Game::ZelkTexts::Format(Game::ZelkTexts::Get(card.TextId)));
            text->SetWrap(true);
            text->SetAlign(Align::TopLeft);
            text->SetAutoSize(8, 12);
            text->SetOverflow(Engine::Ui::Overflow::Ellipsis);
            text->SetColor(Color::Of(232, 226, 208));
        }
        for (size_t row = 0; row < card.Scores.size(); row++)
            ShowStars(row, card.Scores[row]);
    }
}

/// A star for two points, a half one for the last.
void ZelkLoginUi::ShowStars(size_t row, int32_t score)
{
    constexpr int32_t most = 5;
    constexpr float side = 14, gap = 2, room = 4;
    // The layout contains one sample of each star. Their sprites are taken over once and the
    // samples hidden.
    if (!_fullStar) {
        _fullStar = _create->SpriteOf("Star_shi");
        _halfStar = _create->SpriteOf("Star_kong");
        _create->Show("Star_shi", false);
        _create->Show("Star_kong", false);
    }
    const Ref<Box> label = _create->Get(StarLabels[row]);
    if (!label || !_fullStar)
        return;
    const Engine::Ui::Placement& place = label->Place();
    // The middle of the label's right edge, plus a gap, measured from its anchors. A label at {10,
    // -5} with pivot {0, 1} and size 60 x 20 gives x = 10 + 60 + 4 = 74 and y = -5 - 10 = -15.
    const Vec2 from =
        place.Position + Vec2{(1 - place.Pivot.X) * label->Width() + room, (0.5f - place.Pivot.Y) * label->Height()};
    std::vector<Ref<Image>>& stars = _stars[row];
    // The stars are made at the first call for a row and used again later; they stand 16 apart, 14
    // for the star and 2 for the gap.
    for (int32_t k = int32_t(stars.size()); k < most; k++) {
        const Ref<Box> box = ZelkUiKit::Rect("Yildiz" + std::to_string(k), label->Parent(), place.AnchorMin, place.AnchorMax,
                                             {0, 0.5f}, from + Vec2{float(k) * (side + gap), 0}, {side, side});
        const Ref<Image> star = box->Add<Image>();
        star->PointerTarget = false;
        star->SetKeepsAspect(true);
        stars.push_back(star);
    }
    for (int32_t k = 0; k < most; k++) {
        // A score of 7 shows (7 + 1) / 2 = 4 stars, of which 7 / 2 = 3 are full and the last is
        // half. Scores above 10 still show five. Without a half star's picture a full one stands
        // in for it.
        stars[size_t(k)]->MyNode().SetActive(k < (score + 1) / 2);
        stars[size_t(k)]->SetSprite(k < score / 2 || !_halfStar ? _fullStar : _halfStar);
    }
}

// Half stars count as whole ones, so a score of 7 gives 4. The stars' own state is asked, so the
// answer is the same while the screen is hidden.
int32_t ZelkLoginUi::StarsShown(int32_t row) const
{
    return int32_t(std::ranges::count_if(_stars.at(size_t(row)), [](const auto& star) { return star->MyNode().ActiveSelf(); }));
}

void ZelkLoginUi::DoCreate()
{
    const std::string name(Base::Trim(_newName->Text()));
    if (Base::Utf16Length(name) < 2)
        return Message("Karakter adı en az 2 harf olmalı.");
    const std::vector<Net::CharSlot>& characters = _client->Characters;
    // Takes the lowest free slot: with 0, 1 and 3 in use it is 2. A gap is filled before a new
    // slot is used at the end.
    int32_t slot = 0;
    while (std::ranges::find(characters, slot, &Net::CharSlot::Slot) != characters.end())
        slot++;
    if (slot >= Slots)
        return Message("Boş karakter yuvası yok.");
    Message(ZelkUiText::T("{0} oluşturuluyor: {1}", ClassName(_selectedClass), name));
    _client->CreateCharacter(name, slot, uint8_t(_selectedClass), 0xFFFF);
    Show(Screen::Select);
    // Makes Update rebuild the list in any case, whatever its size is by then.
    _charsShown = -1;
}

// ---- for others

bool ZelkLoginUi::PreviewShown() const { return _preview->Enabled() && _preview->Texture(); }

int32_t ZelkLoginUi::PreviewProfession() const
{
    return ZelkCharacterPreview::Instance ? ZelkCharacterPreview::Instance->Profession() : INT32_MIN;
}

Ref<Button> ZelkLoginUi::OkButton() const { return _login->Button("BN_OK"); }

// Presses the real button, so a test takes the same way through DoLogin as a player does.
void ZelkLoginUi::TestLogin(std::string_view user)
{
    _user->SetText(user);
    _pass->SetText("");
    OkButton()->Press();
}

void ZelkLoginUi::TestBegin() { _begin->Press(); }

// The pairs that differ by 8 share a name, but they are listed one by one: 3 or 16 falls through
// to the plain number.
std::string ZelkLoginUi::ClassName(int32_t profession)
{
    switch (profession) {
    case 0:
    case 8: return ZelkUiText::T("W5.CLASS.DOVUSCU");
    case 1:
    case 9: return ZelkUiText::T("W5.CLASS.MUHAFIZ");
    case 2:
    case 10: return ZelkUiText::T("W5.CLASS.SIFACI");
    case 4:
    case 12: return ZelkUiText::T("W5.CLASS.GOK");
    case 5:
    case 13: return ZelkUiText::T("W5.CLASS.KIZIL");
    default: return "Meslek " + std::to_string(profession);
    }
}

const Base::Switch ZelkLoginUi::User("-zelkUser", "the account of a self-test", "ACCOUNT");

// Arguments are compared as a whole: -zelkLoginTest counts by its start and end, while
// -zelkLegacyUi does not. A run in batch mode counts without any argument.
bool ZelkLoginUi::AutomatedRun()
{
    return Engine::Application::IsBatch() || std::ranges::any_of(Engine::Application::Arguments(), [](std::string_view argument) {
               return argument == "-zelkMapSweep" || argument == User.Name
                      || (argument.starts_with("-zelk") && argument.ends_with("Test"));
           });
}

}
