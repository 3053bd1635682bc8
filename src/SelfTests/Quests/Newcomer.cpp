#include "SelfTests/Quests/Newcomer.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/ZelkGameUi.h"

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

/// On the legacy screens, by every button on the way.
Routine CreateByHand(Play play, Engine::Ref<UI::ZelkLoginUi> login, std::string name, int32_t profession, int32_t slot)
{
    using Screen = UI::IZelkLoginScreens::Screen;
    constexpr int32_t guard = 9, mage = 12, baseClasses = 8;
    constexpr double settling = 1.5;
    const auto className = [](int32_t each) { return UI::ZelkLoginUi::ClassName(each); };
    co_await Hands::Click(login->CreateScreenButton());
    co_await play->WaitFor([login] { return login->Current() == Screen::Create; }, 5, "oluşturma ekranı");
    co_await Seconds(settling);
    co_await play->Shot("p29_olusturma_ekrani.png");
    for (const int32_t each : {profession == mage ? guard : mage, profession}) {
        co_await Hands::Click(login->ClassButton(each));
        co_await Seconds(settling);
        play->Check(login->SelectedClass() == each, Format("sınıf seçimi {0} (önizleme meslek {1}, görünür {2})", className(each),
                                                           login->PreviewProfession(), login->PreviewShown()));
    }
    if (!login->PreviewShown())
        play->Warn("oluşturma ekranında 3B karakter önizlemesi yok");
    else if (login->PreviewProfession() != profession)
        play->Warn(Format("oluşturma ekranı önizlemesi seçilen sınıfı göstermiyor (seçili {0}, önizleme {1})", profession,
                          login->PreviewProfession()));
    play->Check(login->ShownClassBig == profession % baseClasses && login->StarsShown(0) > 0,
                Format("sınıf bilgi paneli yalnız seçilen sınıfı gösteriyor (ad resmi {0}, yıldız {1}/{2}/{3}/{4})",
                       login->ShownClassBig, login->StarsShown(0), login->StarsShown(1), login->StarsShown(2),
                       login->StarsShown(3)));
    co_await Hands::Click(login->NameField());
    co_await Hands::Type(name);
    co_await Seconds(0.5);
    play->Check(login->NameField()->Text() == name, "ad klavyeyle yazıldı: '" + login->NameField()->Text() + "'");
    co_await play->Shot("p29_olusturma_ad.png");
    co_await Hands::Click(login->CreateOkButton());

    const auto& characters = play->client->Characters;
    co_await play->WaitFor([&] { return Scenario::FindSlot(characters, slot) != nullptr; }, 15, "yeni karakter listede");
    const Net::CharSlot* const made = Scenario::FindSlot(characters, slot);
    if (!made)
        co_return play->Fail("oluşturma: yeni karakter görünmedi (mesaj '" + login->MessageText() + "')");
    play->Check(made->Info.CharacterName == name && made->Info.Profession == profession,
                Format("karakter oluşturuldu: yuva {0} '{1}' meslek {2} sv {3}", slot, made->Info.CharacterName,
                       made->Info.Profession, made->Info.Level));
    const auto isListed = [=] { return login->Current() == Screen::Select && login->UnitButton(slot); };
    co_await play->WaitFor(isListed, 5, "listede yeni yuva");
    if (!isListed())
        co_return;
    co_await Seconds(settling);
    co_await play->Shot("p29_karakter_listesi.png");
    co_await Hands::Click(login->UnitButton(slot));
    co_await Seconds(0.5);
    play->Check(login->SelectedSlot() == slot, Format("karakter listesinde yuva {0} seçildi (fareyle)", slot));
    co_await Hands::Click(login->BeginButton());
}

Routine Create(Play play, int32_t slot)
{
    constexpr uint16_t serverChooses = 0xFFFF;    // the village
    const auto client = play->client;
    const std::string name = Engine::Application::Argument("-zelkCreate", Format("Rh{0:ddHHmmss}", Base::DateTime::UtcNow()));
    const int32_t profession = Scenario::IntArg("-zelkClass", 9);
    play->Step(Format("yeni karakter '{0}' meslek {1} yuva {2}", name, profession, slot));
    if (auto* const legacy = dynamic_cast<UI::ZelkLoginUi*>(client->ui->Login.Get())) {
        co_await CreateByHand(play, Engine::Ref<UI::ZelkLoginUi>(legacy), name, profession, slot);
    } else {
        play->undo.Set(client, &Game::ZelkGameClient::autoCreateName, name);
        play->undo.Set(client, &Game::ZelkGameClient::autoEnterSlot, slot);
        client->CreateCharacter(name, slot, uint8_t(profession), serverChooses);
    }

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
