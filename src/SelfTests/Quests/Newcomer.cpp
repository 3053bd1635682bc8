#include "SelfTests/Quests/Newcomer.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/World/CharacterScreen.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Play = Ref<Scenario>;

namespace {

constexpr int32_t Slots = 6;

bool ChoosesVillage() { return Engine::Application::HasArgument("-zelkKoy"); }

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
Routine CreateByHand(Play play, Ref<UI::ZelkLoginUi> login, std::string name, int32_t profession, int32_t slot)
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
    co_await Seconds(settling);
    co_await play->Shot("p29_karakter_listesi.png");
}

Ref<UI::ZelkLoginUi> LegacyScreens(const Play& play)
{
    return Ref<UI::ZelkLoginUi>(dynamic_cast<UI::ZelkLoginUi*>(play->client->ui->Login.Get()));
}

Routine Create(Play play, int32_t slot)
{
    constexpr uint16_t serverChooses = 0xFFFF, village = 31;
    const auto client = play->client;
    const std::string name = Engine::Application::Argument("-zelkCreate", Format("Rh{0:ddHHmmss}", Base::DateTime::UtcNow()));
    const int32_t profession = Scenario::IntArg("-zelkClass", 9);
    play->Step(Format("yeni karakter '{0}' meslek {1} yuva {2}", name, profession, slot));
    play->undo.Set(Game::ZelkGameClient::TestCreateScene, ChoosesVillage() ? std::nullopt : std::optional(village));
    if (const auto legacy = LegacyScreens(play))
        co_return co_await CreateByHand(play, legacy, name, profession, slot);
    client->CreateCharacter(name, slot, uint8_t(profession), serverChooses);
    co_await play->WaitFor([=] { return Scenario::FindSlot(client->Characters, slot) != nullptr; }, 15, "yeni karakter listede");
}

}

Routine BeginAsNewcomer(Play play)
{
    co_await MakeRoom(play);
    const int32_t slot = FreeSlot(*play);
    if (slot < 0)
        co_return play->Fail("hesapta boş karakter yuvası yok (6/6)");
    co_await Create(play, slot);
    if (!Scenario::FindSlot(play->client->Characters, slot))
        co_return;
    co_await CharacterScreen::Play(play, slot);
    if (UI::ZelkMsgBallUi::ModalOpen())
        UI::ZelkMsgBallUi::EscCancel();
}

Routine EnterAsNewcomer(Play play)
{
    co_await play->Login(play->client->config->user);
    if (play->AtMenu())
        co_await BeginAsNewcomer(play);
}

}
