/*
 * Draws a developer's panel at the right edge of the screen that leads from login into the world.
 * DebugDraw looks at Phase on each call: the idle, closed and failed phases get the login form,
 * character selection gets the list, and in the world there is just a button to leave. The forms
 * keep their text in the Panel between calls and hand the choice on to Connect, EnterGame,
 * CreateCharacter or Disconnect.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Engine/Core/Screen.h"
#include "Engine/Debug/DebugGui.h"
#include "Net/ZelkLoginPolicy.h"
#include "Net/ZelkNetConfig.h"

// A way into the world for developers, without the login screens.
namespace Zelk::Game {

using Net::NetPhase;
namespace DebugGui = Engine::DebugGui;

struct ZelkGameClient::Panel {
    bool IsAllowed = Net::ZelkLoginPolicy::Current() == Net::ZelkLoginGate::Developer;
    std::string User, Password, NewName = "Savaşçı";
};

void ZelkGameClient::DebugDraw()
{
    constexpr float width = 320, margin = 10;
    if (!debugGui)
        return;
    // Made once, so the user name is copied from config on the first draw and later edits live in
    // the panel.
    if (!_panel) {
        _panel = std::make_shared<Panel>();
        _panel->User = config->user;
    }
    if (!_panel->IsAllowed)
        return;
    const DebugGui::Area area(
        {float(Engine::Screen::Width()) - width - margin, margin, width, float(Engine::Screen::Height()) - 2 * margin});
    if (Phase == NetPhase::Idle || Phase == NetPhase::Closed || Phase == NetPhase::Failed)
        DrawLogin(*_panel);
    else if (Phase == NetPhase::CharSelect)
        DrawCharacters(*_panel);
    else if (Phase == NetPhase::InWorld && DebugGui::Button("Menüye dön"))
        LeaveGame();
}

void ZelkGameClient::DrawLogin(Panel& panel)
{
    DebugGui::Label("ZELK — Giriş");
    DebugGui::Label("Sunucu");
    DebugGui::TextField(config->lsHost);
    DebugGui::Label("Hesap");
    DebugGui::TextField(panel.User);
    DebugGui::Label("Şifre (boşsa yapılandırmadaki md5)");
    DebugGui::PasswordField(panel.Password);
    if (!DebugGui::Button("Giriş"))
        return;
    config->user = panel.User;
    // An empty field leaves the configured hash as it is. The hash has to be taken before Wipe,
    // and config filled before Connect.
    if (!panel.Password.empty())
        config->passwordMd5 = Net::ZelkNetConfig::Md5Hex(panel.Password);
    Base::Wipe(panel.Password);
    Connect();
}

void ZelkGameClient::DrawCharacters(Panel& panel)
{
    DebugGui::Label("Karakterler");
    for (const Net::CharSlot& character : Characters)
        if (const auto& info = character.Info; DebugGui::Button(
                Base::Format("[{0}] {1}  sv {2}  sahne {3}", character.Slot, info.CharacterName, info.Level, info.Scenario)))
            EnterGame(character.Slot);
    DebugGui::Space(8);
    DebugGui::TextField(panel.NewName);
    if (DebugGui::Button("Yeni savaşçı oluştur")) {
        int32_t slot = 0;
        // Finds the lowest free slot: with 0, 1 and 3 in use the new character gets 2.
        while (FindSlot(slot))
            slot++;
        CreateCharacter(panel.NewName, slot, Net::CmdCreateChar::NoBirthScene);
    }
    if (DebugGui::Button("Çıkış"))
        Disconnect();
}

}
