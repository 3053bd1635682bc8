#include "SelfTests/Quests/Newcomer.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Map/ZelkW5VillageUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Play = Engine::Ref<Scenario>;

namespace {

constexpr int32_t Slots = 6;

int32_t FreeSlot(const Scenario& play)
{
    for (int32_t slot = 0; slot < Slots; slot++)
        if (!Scenario::FindSlot(play.client->Characters, slot))
            return slot;
    return -1;
}

bool IsLeftOver(const Net::CharSlot& character)
{
    const std::string& name = character.Info.CharacterName;
    return name.size() == 10 && name.starts_with("Rh") && name.find_first_not_of("0123456789", 2) == name.npos;
}

Routine MakeRoom(Play play)
{
    const auto& characters = play->client->Characters;
    const auto old = std::ranges::find_if(characters, IsLeftOver);
    if (FreeSlot(*play) >= 0 || old == characters.end())
        co_return;
    play->Step("boş yuva yok (6/6) → testin eski karakteri '" + old->Info.CharacterName + "' siliniyor");
    play->client->DeleteCharacter(old->Slot, "");
    co_await play->WaitFor([play] { return FreeSlot(*play) >= 0; }, 20, "silme");
}

Routine Create(Play play, int32_t slot)
{
    constexpr uint16_t serverChooses = 0xFFFF;    // the village
    const auto client = play->client;
    const std::string name = Engine::Application::Argument("-zelkCreate", Format("Rh{0:ddHHmmss}", Base::DateTime::UtcNow()));
    const int32_t profession = Scenario::IntArg("-zelkClass", 9);
    play->undo.Set(client, &Game::ZelkGameClient::autoCreateName, name);
    play->undo.Set(client, &Game::ZelkGameClient::autoEnterSlot, slot);
    play->Step(Format("yeni karakter '{0}' meslek {1} yuva {2}", name, profession, slot));
    client->CreateCharacter(name, slot, uint8_t(profession), serverChooses);

    const auto village = UI::ZelkW5VillageUi::Instance;
    const auto choosesVillage = [village] { return village && village->Open(); };
    co_await play->WaitFor([&] { return choosesVillage() || play->InWorld(); }, 120, "köy seçimi ya da oyuna giriş");
    if (choosesVillage()) {
        co_await Seconds(2);
        co_await play->Shot("koy_secimi");
        village->Choose(Scenario::IntArg("-zelkVillage", 0));
    }
    co_await play->WaitFor([&] { return play->InWorld() && client->SelfReady && !choosesVillage(); }, 120, "oyuna giriş");
}

}

Routine EnterAsNewcomer(Play play)
{
    constexpr double settling = 4;
    co_await play->Login(play->client->config->user);
    if (!play->AtMenu())
        co_return;
    co_await MakeRoom(play);
    const int32_t slot = FreeSlot(*play);
    if (slot < 0)
        co_return play->Fail("boş yuva yok (6/6)");
    co_await Create(play, slot);
    if (!play->InWorld() || !play->client->Self)
        co_return play->Fail("oyuna girilemedi (" + play->client->PhaseDetail + ")");
    co_await Seconds(settling);
    co_await ZelkW5PkOnayTest::Kapat(3, [play](const std::string& line) { play->Step(line); });
    if (UI::ZelkMsgBallUi::ModalOpen())
        UI::ZelkMsgBallUi::EscCancel();
}

}
