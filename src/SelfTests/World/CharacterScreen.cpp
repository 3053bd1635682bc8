#include "SelfTests/World/CharacterScreen.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests::CharacterScreen {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Screen = UI::IZelkLoginScreens::Screen;

Routine Play(Ref<Scenario> by, int32_t slot)
{
    const auto client = by->client;
    const auto* const character = Scenario::FindSlot(client->Characters, slot);
    const std::string name = character ? character->Info.CharacterName : "";
    co_await by->WaitFor([client] { return client->ui->Login->Current() == Screen::Select; }, 20, "seçim ekranı");
    co_await Seconds(1.5);
    client->ui->Login->Select(slot);
    co_await Engine::NextFrame();
    client->ui->Login->TestBegin();
    co_await by->WaitFor([by] { return by->InWorld(); }, 90, "oyuna giriş: " + name);
    by->Check(by->InWorld() && client->Self->displayName == name, Format("dünyada '{0}' sahne {1}", name, client->SceneId));
    co_await Seconds(4);
    co_await ZelkW5PkOnayTest::Kapat(3, [by](const std::string& line) { by->Step(line); });
}

Routine Return(Ref<Scenario> by)
{
    const auto client = by->client;
    client->ui->SystemMenu->Toggle();
    co_await Seconds(0.5);
    co_await Hands::Click("Bn_XueZe");
    co_await Engine::NextFrame();
    const auto question = UI::ZelkW5Modal::Current;
    by->Check(bool(question), "ESC «Karakter seç» → onay");
    if (question)
        co_await Hands::Click(question->ok);
    co_await by->WaitFor([by, client] { return by->AtMenu() && client->ui->Login->Current() == Screen::Select; }, 30,
                         "karakter seçimine dönüş");
    co_await Seconds(2);
}

}
