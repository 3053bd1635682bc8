// The login screen, and what lies behind all screens.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace LoginKit;
using ZelkUiText::T;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;
using ZelkW5Ui::TR;

namespace {

// Builds the backgrounds, the character's stage and the message line that stand behind the
// screens, and the login screen itself. Everything hangs below _root, and what is made later comes
// later among its siblings. The form, the busy line and the launcher box share one corner of the
// login screen, so showing one means hiding the others. BuildLogin calls BuildPanel and
// BuildLauncherOnly, and the fields made there have to exist before SetLoginBusy or a login by the
// form can run.
Ref<Engine::Ui::RawImage> Backdrop(std::string_view name, const Ref<Box>& root)
{
    const Ref<Box> box = Full(name, root);
    box->Add<Engine::Ui::CoverFitter>()->Aspect = 16 / 9.0f;
    return box->Add<Engine::Ui::RawImage>();
}

}

void ZelkW5LoginUi::BuildCommon()
{
    // Two backdrops of the same shape lie one behind the other, the old one beneath. It starts
    // switched off and never catches the pointer.
    _bgOld = Backdrop("ArkaPlanEski", _root);
    _bgOld->PointerTarget = false;
    _bgOld->SetEnabled(false);
    _bg = Backdrop("ArkaPlan", _root);
    // Without a background in the kit the picture is left with no texture.
    _bg->SetTexture(Kit().background ? Kit().background->Texture : nullptr);
    // Made after the backdrops and before the stage, which puts the embers between the two.
    _embers = Overlay(Full("Kivilcim", _root), "", "kivilcim", 1920, 1080);
    BuildStage();

    constexpr Vec2 bottom{0.5f, 0};
    // The band and the line are both placed at height 200, the band 52 high and the text 36, so
    // the shadow reaches beyond the letters. Both start hidden.
    _msgBand = R("MesajZemin", _root, bottom, {0, 200}, {1000, 52});
    Img(_msgBand, ZelkW5Ui::SoftShadow(), {1, 1, 1, 0.85f}, 0.5f);
    _msgBand->SetActive(false);
    _msg = LoginKit::T(R("Mesaj", _root, bottom, {0, 200}, {1000, 36}), "", 20, CStrong);
    Soft(_msg, 0.85f);
    _msg->Box().SetActive(false);
}

void ZelkW5LoginUi::BuildStage()
{
    constexpr Vec2 bottom{0.5f, 0};
    const Ref<Box> mask = Full("KarakterMaske", _root);
    // The mask covers the whole root and starts switched off, so nothing of the stage is cut until
    // it is enabled.
    _charMask = mask->Add<Engine::Ui::RectMask>();
    _charMask->SetSoftness({0, 48});
    _charMask->SetEnabled(false);
    // Glow, picture, shadow and video are children of this box and measured from its bottom
    // centre, so moving the box moves them together.
    _stage = R("Sahne", mask, bottom, {}, {900, 900}, bottom);
    _glow = Img(R("Isik", _stage, bottom, {0, 40}, {900, 380}, bottom), Kit().selectGlow, {1, 1, 1, 0.6f});
    // The still preview and the video further down have separate surfaces, and both start switched
    // off.
    _previewRect = R("Karakter", _stage, bottom, {0, 120}, {600, 750}, bottom);
    _preview = _previewRect->Add<RawImage>();
    _preview->PointerTarget = false;
    _preview->SetEnabled(false);
    Img(R("Golge", _stage, bottom, {0, 146}, {320, 62}), Kit().circle, {0, 0, 0, 0.42f});

    const Ref<Box> film = R("KarakterVideo", _stage, bottom, {0, 100}, {600, 800}, bottom);
    _video = film->Add<RawImage>();
    _video->SetEnabled(false);
    _char = film->Add<ZelkW5Character>();
    // The character component needs its surface before it can show anything, so it is set right
    // after the component is added.
    _char->target = _video;
    MakeClickable(film, [this] { _char->Act(); });
}

void ZelkW5LoginUi::BuildLogin()
{
    _login = Full("GirisEkrani", _root);
    const Ref<Box> shade = R("SagKarartma", _login, {1, 0.5f}, {}, {900, 0}, {1, 0.5f});
    ShadeH(shade, 0.8f, true);
    // The box was made 900 wide with a height of 0. Anchoring it to both ends of the right edge
    // makes it as tall as the screen.
    shade->SetAnchors({1, 0}, {1, 1});
    const Ref<Box> logo = TR("Logo", _login, 140, 12, 400, 384);
    _logoImg = Picture(Full("LogoResim", logo), Kit().logo);
    _logo = Overlay(Full("LogoVideo", logo), "marka_giris", "marka_bekleme", 1100, 1056);

    const Ref<Label> server = LoginKit::T(TR("Bolge", _login, 140, 400, 400, 20), Capitals("W5.LOGIN.SERVER"), 13, CH3);
    // The title font is optional, and without it the label keeps its own.
    if (Kit().title)
        server->SetFont(Kit().title);
    server->SetCharacterSpacing(30);
    Soft(server, 0.85f);
    // Same corner and width as the panel. StartLaunch shows this line in the panel's place, and
    // EndLaunch hides it.
    _launchMsg = TR("Baglaniyor", _login, 110, 440, 460, 40);
    BuildPanel();
    LoginKit::T(_launchMsg, T("W5.LOGIN.BUSY"), 20, CH3);
    _launchMsg->SetActive(false);

    // Kept as a member because ShowLauncherOnly hides it, the launcher box having its own exit.
    _cornerExit = R("Cikis", _login, {0, 0}, {80, 40}, {140, 40}, {0, 0});
    Ghost(_cornerExit, T("W5.COMMON.EXIT"), [] { QuitGame(); });
    BuildLauncherOnly();
    const Ref<Label> version =
        LoginKit::T(R("Surum", _login, {1, 0}, {-40, 28}, {300, 18}, {1, 0}), "v" + Engine::Application::Version(), 14,
                    {0.85f, 0.79f, 0.69f, 0.8f}, Align::BottomRight);
    Soft(version, 0.85f);
    // Logo and panel are entered here after BuildLauncherOnly has already entered its box, so the
    // list holds the box first.
    _enterLogin.push_back({logo, {0, 24}, 0.15f});
    _enterLogin.push_back({_loginPanel, {40, 0}, 0.35f});
}

void ZelkW5LoginUi::BuildPanel()
{
    _loginPanel = TR("Panel", _login, 110, 440, 460, 420);
    Window(_loginPanel, T("W5.LOGIN.TITLE"));
    H3(TL("HesapEtiket", _loginPanel, 40, 88, 380, 20), Capitals("W5.LOGIN.ACCOUNT"), Align::MidlineLeft);
    _user = TextInput(TL("Hesap", _loginPanel, 40, 112, 380, 48), T("W5.LOGIN.ACCOUNT_HINT"), false);
    H3(TL("SifreEtiket", _loginPanel, 40, 176, 380, 20), Capitals("W5.LOGIN.PASSWORD"), Align::MidlineLeft);
    _pass = TextInput(TL("Sifre", _loginPanel, 40, 200, 380, 48), T("W5.LOGIN.PASSWORD_HINT"), true);

    const Ref<Box> remember = TL("Hatirla", _loginPanel, 40, 264, 380, 26);
    // The frame is larger than its row: 40 high from -7 puts its middle at 13, which is half of
    // the row's 26.
    const Ref<Image> frame = Img(TL("Kutu", remember, -8, -7, 40, 40), Kit().checkboxBackground);
    frame->PointerTarget = true;
    LoginKit::T(TL("Yazi", remember, 32, 0, 340, 26), T("W5.LOGIN.REMEMBER"), 15, CBody, Align::MidlineLeft);
    _remember = remember->Add<Engine::Ui::Toggle>();
    _remember->SetTarget(frame);
    _remember->SetCheck(Picture(Stretch("Isaret", &frame->Box(), 10.5f, 12, 10.5f, 12), Kit().checkboxMark, CStripe));
    _remember->SetOn(true);

    _ok = Primary(_loginPanel, T("W5.LOGIN.SUBMIT"), {0.5f, 1}, {0, -330}, {380, 56}, [this] { DoLogin(); });
    // An automated run ignores the remembered name, so its result does not depend on earlier
    // logins on the same device.
    std::string account = ZelkLoginUi::AutomatedRun() ? std::string() : Engine::Preferences::Text(ZelkLoginUi::PrefUser);
    // The name given at the start fills the field only when none is remembered. The client may be
    // missing here, hence the check.
    if (account.empty() && _client && ZelkLoginUi::User.IsGiven())
        account = _client->config->user;
    _user->SetText(account);
    // Submitting the account moves on to the password, and submitting that logs in just as the
    // button does.
    _user->Submit.Add([this](const std::string&) { _pass->Activate(); });
    _pass->Submit.Add([this](const std::string&) { DoLogin(); });
}

void ZelkW5LoginUi::BuildLauncherOnly()
{
    _launcherBox = TR("Launcher", _login, 110, 440, 460, 250);
    Window(_launcherBox, Capitals("W5.COMMON.WARNING"));
    _launcherText = LoginKit::T(Stretch("Yazi", _launcherBox, 36, 84, 36, 96), T("W5.LOGIN.LAUNCHER_ONLY"), 19);
    // The text has 460 - 72 = 388 units of width, so longer translations need the wrapping.
    _launcherText->SetWrap(true);
    Soft(_launcherText, 0.6f);
    // Leaves by QuitLauncherOnly, which counts the request, and not by QuitGame as the corner
    // button does.
    _launcherQuit =
        Primary(_launcherBox, T("W5.COMMON.EXIT"), {0.5f, 0}, {0, 30}, {240, 52}, [] { QuitLauncherOnly(); }, {0.5f, 0});
    _launcherBox->SetActive(false);
    // Same offset and same last number as the panel's entry, so whichever of the two is shown
    // comes in the same way.
    _enterLogin.push_back({_launcherBox, {40, 0}, 0.35f});
}

void ZelkW5LoginUi::SetLoginBusy(bool busy)
{
    // Fields and button are locked together, so name and password can't change while a login is
    // under way. Whoever sets busy has to clear it again when the login fails.
    _user->SetInteractable(!busy);
    _pass->SetInteractable(!busy);
    _ok->SetInteractable(!busy);
    if (const Ref<Label> label = _ok->MyNode().FindBelow<Label>(true))
        label->SetText(T(busy ? "W5.LOGIN.BUSY" : "W5.LOGIN.SUBMIT"));
    // Has to follow the change of text, since the two captions differ in length.
    FitButton(_ok);
}

}
