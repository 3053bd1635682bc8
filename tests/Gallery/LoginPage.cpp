/*
 * Puts the login, selection and creation screens, new and legacy, in front of a made-up client, so
 * that they can be seen without a server. Player fills the client's character list and phase,
 * Screens or Legacy builds the interface on it, and the page then picks the screen to show. Phone
 * mode is global state, which OnPhone switches on and has switched off again through Page::Leave.
 */
#include "Gallery/Page.h"

#include "Engine/Core/Application.h"
#include "Engine/Ui/Canvas.h"
#include "Gallery/W5Stage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Net/ZelkLoginPolicy.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5CoreContent.h"
#include "UI/Login/ZelkW5LoginUi.h"

using namespace Zelk;
using UI::ZelkW5LoginUi;

namespace {

/// A player with three characters.
Engine::Ref<Game::ZelkGameClient> Player(Net::NetPhase phase)
{
    Gallery::W5::AwaitSkin();
    // Added disabled: the screens need the data put in below, not a running client.
    const auto client = Engine::Node::Create("Client")->AddDisabled<Game::ZelkGameClient>();
    const std::tuple<const char*, uint8_t, uint8_t> characters[] = {{"Umay", 2, 34}, {"Alp", 9, 61}, {"Ece", 0, 7}};
    for (const auto& [name, profession, level] : characters) {
        // The list's size before the push gives the slot its number, so the three characters get
        // 0, 1 and 2.
        Net::CharSlot slot{.Slot = int32_t(client->Characters.size())};
        slot.Info.CharacterName = name;
        slot.Info.Profession = profession;
        slot.Info.Level = level;
        slot.Info.Scenario = 31;
        client->Characters.push_back(slot);
    }
    client->Phase = phase;
    return client;
}

// Has to run before the screens are built. It leaves its undoing in Page::Leave, which the gallery
// calls before it opens the next page; without that, later pages would be shown as on a phone too.
void OnPhone()
{
    Engine::Application::PretendMobile(true);
    Game::ZelkMobileMode::ForTests({}, 1.7f);
    Gallery::Page::Leave = [] {
        Engine::Application::PretendMobile(false);
        Game::ZelkMobileMode::ForTests({}, 0);
    };
}

Engine::Ref<ZelkW5LoginUi> Screens(Net::NetPhase phase)
{
    // With --phone the login-create-phone page gets here after calling OnPhone itself; the second
    // call sets the same values and the same Leave.
    if (Engine::Application::HasArgument("--phone"))
        OnPhone();
    return ZelkW5LoginUi::Build(Player(phase), {});
}

// Builds the old interface on a canvas of its own. Unlike Screens, it doesn't look at --phone.
void Legacy(Net::NetPhase phase, UI::ZelkLoginUi::Screen screen)
{
    const auto canvas = Engine::Ui::Canvas::Create("Canvas");
    canvas->SetReferenceSize({1280, 720});
    UI::ZelkLoginUi::Build(canvas, Player(phase))->Show(screen);
}

const Gallery::Page pages[] = {
    {"login-create-phone", [] { OnPhone(), Screens(Net::NetPhase::CharSelect)->Show(ZelkW5LoginUi::Screen::Create); }, 60},
    {"legacy-login", [] { Legacy(Net::NetPhase::Idle, UI::ZelkLoginUi::Screen::Login); }},
    {"legacy-select", [] { Legacy(Net::NetPhase::CharSelect, UI::ZelkLoginUi::Screen::Select); }},
    {"legacy-create", [] { Legacy(Net::NetPhase::CharSelect, UI::ZelkLoginUi::Screen::Create); }},
    {"login-form", [] { Screens(Net::NetPhase::Idle); }, 60},
    {"login-select", [] { Screens(Net::NetPhase::CharSelect)->Show(ZelkW5LoginUi::Screen::Select); }, 60},
    {"login-download",
     [] {
         Screens(Net::NetPhase::CharSelect)->Show(ZelkW5LoginUi::Screen::Select);
         UI::ZelkW5CoreContent::SahteIndirme = 37;
     },
     60},
    {"login-create", [] { Screens(Net::NetPhase::CharSelect)->Show(ZelkW5LoginUi::Screen::Create); }, 60},
};

}
