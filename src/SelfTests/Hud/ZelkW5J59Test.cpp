#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/ZelkLoginPolicy.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Button;
using Engine::Ui::Label;
using Net::ZelkLoginGate;
using UI::ZelkW5LoginUi;
using UI::ZelkUiText::T;

/// A player who starts the program without its launcher is sent there: one box, one button, and no connection. Everybody else has
/// the form.
class ZelkW5J59Test final : public Scenario {
    Routine Steps() override;
    void CheckForm();
    void CheckBox();
    Routine StaysAlone();

    Engine::Ref<ZelkW5LoginUi> _ui;
};

namespace {

const Scenario::Entry<ZelkW5J59Test> w5J59Test({.Switch = "-zelkW5J59Test",
                                                .Tag = "[W5-J59]",
                                                .Kind = ScenarioKind::Offline,
                                                .Form = ReportForm::Lines,
                                                .Files = "j59_",
                                                .FilesNameLanguage = true,
                                                .Folder = "j59",
                                                .LogsInItself = true});

bool IsSeen(const char* path) { return bool(Eyes::Find(path)); }

}

Routine ZelkW5J59Test::Steps()
{
    co_await Await([this] { return client->ui && client->ui->Login; }, 10);
    _ui = client->ui ? client->ui->Login->MyNode().Find<ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Fail("W5 giriş arayüzü yok");
    const bool isPlayer = Engine::Application::HasArgument(Net::ZelkLoginPolicy::PlayerSimArg);
    sizeTag = (isPlayer ? "oyuncu_" : "gelistirici_") + sizeTag;
    Step(Format("{0}: kapı {1}, {2}, medya {3}", sizeTag, Base::EnumName(_ui->Gate()), Net::ZelkLoginPolicy::CurrentDescription(),
                UI::ZelkW5Media::Available() ? UI::ZelkW5Media::Root() : "yok"));
    co_await Seconds(3.5f);
    Check(_ui->Current() == ZelkW5LoginUi::Screen::Login, Format("giriş ekranı açık ({0})", Base::EnumName(_ui->Current())));
    if (!isPlayer) {
        CheckForm();
        co_return co_await Shot("_panel");
    }
    CheckBox();
    co_await Shot("_kutu");
    co_await StaysAlone();
}

void ZelkW5J59Test::CheckForm()
{
    const auto gate = Net::ZelkLoginPolicy::Decide(false, false, {"-zelkBuildTest", "-zelkW5J59Test"},
                                                   [](const char*) { return std::optional<std::string>(); });
    Check(gate == ZelkLoginGate::Developer, "editör: geliştirici girişi (" + Base::EnumName(gate) + ")");
    Check(IsSeen("GirisEkrani/Panel") && _ui->UserField()->Active() && _ui->PassField()->Active(),
          "hesap / şifre paneli bugünkü gibi görünür");
    Check(!_ui->LauncherOnlyShown(), "launcher kutusu gizli");
    Check(IsSeen("GirisEkrani/Cikis"), "köşedeki ÇIKIŞ yerinde");
}

void ZelkW5J59Test::CheckBox()
{
    constexpr const char* key = "W5.LOGIN.LAUNCHER_ONLY";
    Check(_ui->Gate() == ZelkLoginGate::LauncherOnly, "karar: yalnız launcher (" + Base::EnumName(_ui->Gate()) + ")");
    Check(_ui->LauncherOnlyShown(), "«Launcher'dan başlatın» kutusu görünür");
    Check(_ui->LaunchPanelHidden(), "hesap / şifre paneli görünmez");
    Check(!_ui->UserField()->Active() && !_ui->PassField()->Active(), "hesap ve şifre kutuları etkin değil");
    Check(!IsSeen("GirisEkrani/Baglaniyor"), "«BAĞLANIYOR…» yok");
    Check(!IsSeen("GirisEkrani/Cikis"), "köşedeki ikinci ÇIKIŞ gizli (tek düğme)");
    Check(_ui->LauncherOnlyText() == T(key), "metin W5.LOGIN.LAUNCHER_ONLY: «" + _ui->LauncherOnlyText() + "»");
    if (UI::ZelkUiText::Language() == "tr")
        Check(T(key) == "Lütfen ZELK Launcher'dan başlatın", "Türkçe metin «" + T(key) + "»");

    std::vector<std::string> buttons;
    for (const auto& button : Eyes::Find("GirisEkrani")->MyNode().All<Button>())
        if (button->Active())
            buttons.push_back(button->MyNode().Name);
    const auto quit = _ui->LauncherQuitButton();
    const auto caption = quit->MyNode().FindBelow<Label>(true);
    Check(buttons == std::vector{quit->MyNode().Name},
          Format("giriş ekranında tek düğme ({0}: {1})", buttons.size(), Base::Join(buttons, ", ")));
    Check(caption && caption->ShownText() == T("W5.COMMON.EXIT"), "düğme yazısı «" + (caption ? caption->ShownText() : "") + "»");

    constexpr float smallest = 17;
    const auto box = _ui->LauncherBox();
    const auto text = box->MyNode().FindDeep("Yazi")->Find<Label>();
    const auto faults = Judges::TextsIn(*box).Faults;
    const Engine::Ui::Box& room = text->Box();
    Check(faults.empty() && text->Layout().Lines.size() < 4,
          Format("metin alana sığıyor ({0} satır, yükseklik {1:0}/{2:0}, genişlik {3:0})", text->Layout().Lines.size(),
                 text->PreferredHeight(room.Width()), room.Height(), room.Width())
              + Judges::Named(faults));
    Check(text->Style().Size >= smallest, Format("gövde yazı boyu {0:0} ≥ 17 (1080 referansı)", text->Style().Size));
    Check(Judges::IsOnScreen(box), "kutu ekranın içinde");
    Check(Judges::IsInside(Judges::ScreenRect(Engine::Ui::Box::Of(quit->MyNode())), Judges::ScreenRect(box)),
          "ÇIKIŞ düğmesi kutunun içinde");
}

/// It never connects, not even when Enter would log in. Its button ends the program, so that comes last.
Routine ZelkW5J59Test::StaysAlone()
{
    const auto isIdle = [this] { return client->Phase == Net::NetPhase::Idle; };
    co_await Seconds(4);
    Check(isIdle(), "bağlantı denenmedi (faz " + Base::EnumName(client->Phase) + ")");
    co_await Hands::Press(Engine::Key::Return);
    _ui->DoLogin();
    co_await Frames(2);
    Check(isIdle(), "DoLogin (Enter) kutudayken bağlanmaz (faz " + Base::EnumName(client->Phase) + ")");
    Check(_ui->LauncherOnlyShown() && _ui->LaunchPanelHidden(), "kutu yerinde, panel hâlâ yok");
    const int32_t requests = ZelkW5LoginUi::LauncherQuitRequests;
    _ui->LauncherQuitButton()->Press();
    Check(ZelkW5LoginUi::LauncherQuitRequests == requests + 1, "ÇIKIŞ → çıkış istendi (oyuncuda QuitImmediately, E15 onayı yok)");
}

}
