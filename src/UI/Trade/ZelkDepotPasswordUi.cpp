/*
 * Asks for the password that opens the depot, sets one or removes one, and hands what was typed to
 * the depot module. The module's events drive the window: PasswordRequired shows it,
 * PasswordVerified closes it or makes it complain, and Closed hides it. Show stores the mode in
 * Current, by which Confirm and Cancel later choose what to tell the depot.
 */
#include "UI/Trade/ZelkDepotPasswordUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkDepot;

ZelkDepotPasswordUi::ZelkDepotPasswordUi()
    : _depot(&ZelkDepotUi::Depot, [this](ZelkDepot& depot) {
          return AllOf(depot.PasswordRequired.Subscribe([this] { Show(Mode::Enter); }),
                       depot.PasswordVerified.Subscribe([this](bool ok) { OnVerified(ok); }),
                       depot.PasswordResult.Subscribe([this](int32_t, const std::string& text) { LastResult = text; }),
                       depot.Closed.Subscribe([this] { ShowWin(false); }));
      })
{}

const UiPart legacyDepotPasswordPart = OnCanvas<ZelkDepotPasswordUi>(
    410, [](ZelkGameUi& ui) { ui.DepotPassword = ZelkDepotPasswordUi::Build(ui.canvas, ui.client); });

Ref<ZelkDepotPasswordUi> ZelkDepotPasswordUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    using ZelkW5Ui::TopStrip;
    const auto ui = Hold<ZelkDepotPasswordUi>("DepoSifre", canvas, client);
    ui->UsePanel("SifrePenceresi", {0.5f, 0.5f}, {0, 120}, {360, 160});
    ui->Title = ZelkUiKit::Text(TopStrip("Baslik", ui->Win, 0, 0, 10, 24), "", 16, ZelkUiKit::OptionColor, Align::Center);
    ui->_field = ZelkW5Input::Create(TopStrip("Kutu", ui->Win, 60, 60, 46, 28))->field;
    ui->_field->Kind = InputField::Content::Masked;
    ui->_field->CharacterLimit = 16;
    OnEnter(ui->_field, [ui] { ui->Confirm(); });
    ui->_hint = ZelkUiKit::Text(TopStrip("Ipucu", ui->Win, 10, 10, 80, 20), "", 12, {0.75f, 0.75f, 0.75f}, Align::Center);
    ZelkUiKit::PlacedButton(ui->Win, "Tamam", {{0.5f, 0}, {-70, 12}, {120, 28}, 14}, [ui] { ui->Confirm(); });
    ZelkUiKit::PlacedButton(ui->Win, "Vazgeç", {{0.5f, 0}, {70, 12}, {120, 28}, 14}, [ui] { ui->Cancel(); });
    return ui;
}

// The field is emptied on showing as well as on hiding, so no typed password stays in a hidden
// window or turns up at the next question.
void ZelkDepotPasswordUi::ShowWin(bool on)
{
    Type("");
    ZelkLegacyWindow::ShowWin(on);
}

void ZelkDepotPasswordUi::Show(Mode mode)
{
    // Indexed by Mode, so the pairs must stay in the order Enter, Set, Clear.
    constexpr std::pair<const char*, const char*> words[] = {{"Depo şifresi", "Depoyu açmak için şifreyi girin."},
                                                             {"Depo şifresi koy", "Yeni şifre (1–8 karakter)."},
                                                             {"Depo şifresini kaldır", "Kaldırmak için şimdiki şifreyi girin."}};
    // Has to be set before ShowWin, where a skin may already look at it.
    Current = mode;
    Title->SetText(ZelkUiText::T(words[size_t(mode)].first));
    _hint->SetText(ZelkUiText::T(words[size_t(mode)].second));
    ShowWin(true);
    // With a skin in place, this window's own field doesn't take the focus.
    if (!SkinShow)
        _field->Activate();
}

// A depot with a password offers to remove it, one without to set it. With no depot the window
// asks for a new one, but Confirm then does nothing.
void ZelkDepotPasswordUi::ShowForLock() { Show(_depot.Now() && _depot.Now()->HasPassword ? Mode::Clear : Mode::Set); }
void ZelkDepotPasswordUi::Type(std::string_view text) { _field->SetText(text); }
// Writes over the hint, which stays that way until the next Show puts the mode's own words back.
void ZelkDepotPasswordUi::Complain(std::string_view text)
{
    _hint->SetText(Markup("<color=#E07060>{0}</color>").With(ZelkUiText::T(text)));
    _field->Activate();
}

void ZelkDepotPasswordUi::Confirm()
{
    ZelkDepot* depot = _depot.Now();
    if (!depot)
        return;
    const std::string& typed = _field->Text();
    // An empty password is turned down here, without asking the depot.
    if (typed.empty())
        return Complain("Şifre boş olamaz");
    // The text has to be handed over before ShowWin, which empties the field.
    const bool refused = ZelkNotice::Tell("depo", Current == Mode::Enter ? depot->Verify(typed)
                                                  : Current == Mode::Set ? depot->SetPassword(typed)
                                                                         : depot->ClearPassword(typed));
    // After a refusal the window stays open for another try. It also stays after an accepted
    // Verify, since the answer comes later through OnVerified; the other two modes close at once.
    if (refused)
        _field->Activate();
    else if (Current != Mode::Enter)
        ShowWin(false);
}

void ZelkDepotPasswordUi::Cancel()
{
    ShowWin(false);
    // Only in Enter mode is the depot itself waiting for a password, so only then is it told that
    // none will come.
    if (Current == Mode::Enter && _depot.Now())
        _depot.Now()->CancelPassword();
}

void ZelkDepotPasswordUi::OnVerified(bool ok)
{
    constexpr uint32_t wrongText = 25725;
    LastResult = ok ? "şifre doğru" : "şifre yanlış";
    if (ok)
        return ShowWin(false);
    // Show must come before Complain, because it empties the field and would write the usual hint
    // over the complaint.
    Show(Mode::Enter);
    Complain(Game::ZelkTexts::Get(wrongText));
}

void ZelkDepotPasswordUi::Update()
{
    // Called for its effect alone: the follower looks again which depot there is, also while the
    // window is hidden.
    _depot.Now();
    ZelkLegacyWindow::Update();
}

}
