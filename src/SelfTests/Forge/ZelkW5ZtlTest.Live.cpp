/*
 * Checks the forge window against the flag word sent by a server. Once the flags have arrived, the
 * window is opened on its intro page, each tab's enabled state and icon colour are compared with
 * its flag bit, and each allowed page is visited. Escape and the close button then have to close
 * both objects involved: _legacy, which does the toggling, and _ui, which shows the window.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"
#include "Engine/Render/Sprite.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Hands.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using UI::ZelkW5ZtlUi;

/// With a server, whose flags decide which pages there are.
Routine ZelkW5ZtlTest::Live()
{
    constexpr float animation = 1;
    const Ztl::ZelkZtl& module = *Systems::ZelkSystems::Instance->Ztl();
    co_await WaitFor([&] { return module.SpecialFlags && module.WindowFlag(); }, 20, "özel bayraklar (13860), sandık açık");
    const uint64_t flags = module.SpecialFlags.value_or(0);
    Step(Base::Format("özel bayraklar (13860): 0x{0:X}", flags));
    const auto toggle = [&]() -> Routine {
        _legacy->Toggle();
        co_await Engine::Seconds(animation);
        co_await Drawn();
    };
    co_await toggle();
    Check(_ui->Open() && _ui->Tab() == -1 && ShowsOnly("intro")
              && _ui->IntroText() == Game::ZelkTexts::Format(Game::ZelkTexts::Get(4023)).Source() && !_ui->IntroText().empty(),
          "canlı açılış: W5 pencere, tanıtım sayfası 4023");
    constexpr std::string_view pages[] = {"chk", "seal", "ref", "dec", "card", "cry"};
    std::string shown;
    std::vector<std::string> icons;
    bool areColoured = true;
    int32_t allowed = 0;
    for (size_t tab = 0; tab < ZelkW5ZtlUi::Tabs.size(); tab++) {
        // The shift binds tighter than the mask, so with flags 0x5 a FlagBit of 2 gives 1 and a
        // FlagBit of 1 gives 0.
        const bool isAllowed = flags >> ZelkW5ZtlUi::Tabs[tab].FlagBit & 1;
        const auto icon = _ui->TabIcon(int32_t(tab));
        const std::string name = icon ? icon->Name : "yok";
        icons.push_back(name);
        // A tab without an icon fails here too. Otherwise a grey icon name must go with a cleared
        // bit, and any other name with a set one.
        areColoured &= icon && (Base::Contains(name, "_GRAY") || Base::Contains(name, "_GREY")) != isAllowed;
        allowed += isAllowed;
        // One letter per tab: A open, G grey, ! where window and flag disagree, so "AAG!AA" points
        // at tab 3.
        shown += isAllowed == _ui->TabEnabled(int32_t(tab)) ? (isAllowed ? "A" : "G") : "!";
        if (!isAllowed)
            continue;
        co_await GoTo(int32_t(tab));
        Check(_ui->TabSelected(int32_t(tab)) && ShowsOnly(pages[tab]), Base::Format("canlı: sekme {0} açıldı", tab));
    }
    Check(allowed > 0 && !Base::Contains(shown, "!"), "sekme gri/açık durumu bayraklarla aynı: " + shown);
    Check(areColoured, "canlı: sekme simgesi rengi bayraklarla aynı (_UP / _GRAY) — " + Base::Join(icons, " "));
    co_await Shot("canli_giris");
    // With the bag hidden, the Escape press below is tested on the forge window alone.
    client->ui->Items->HideBag();
    co_await Frames(1);
    co_await Hands::Press(Engine::Key::Escape);
    co_await Engine::Seconds(animation);
    Check(!_ui->Open() && !_legacy->Open(), "canlı: ESC → kapandı");
    co_await toggle();
    Check(_ui->Open() && _ui->Tab() == -1, "canlı: yeniden açılış tanıtım sayfasında");
    co_await Hands::Click(_ui->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton);
    co_await Engine::Seconds(animation);
    Check(!_ui->Open() && !_legacy->Open(), "canlı: kapat düğmesi → kapandı");
}

}
