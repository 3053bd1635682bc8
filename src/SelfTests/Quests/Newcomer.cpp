/*
 * Brings a test from the login to a character standing in the world. One way logs in, lists the
 * characters, frees a slot if need be, creates a character through the client and waits for the
 * world; another prefers a character that an earlier run left; the third starts at the list and
 * goes through the creation screens where the legacy ones are in use. The steps share the client's
 * live list of characters, and a step that fails reports it and returns, so the callers look at
 * the state again before they go on.
 */
#include "SelfTests/Quests/Newcomer.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/World/CharacterScreen.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Play = Ref<Scenario>;

namespace {

constexpr int32_t Slots = 6;
constexpr uint16_t ServerChooses = 0xFFFF;    // the village

bool ChoosesVillage() { return Engine::Application::HasArgument("-zelkKoy"); }

// The lowest empty slot from 0 to 5, or -1 when all are taken; the callers go by the sign.
int32_t FreeSlot(const Scenario& play)
{
    for (int32_t slot = 0; slot < Slots; slot++)
        if (!Scenario::FindSlot(play.client->Characters, slot))
            return slot;
    return -1;
}

// This must fit the pattern in CreateAndEnter, "Rh" and day, hour, minute, second: Rh07153042 is
// one. P29Yol1405 from Create has ten characters too, but isn't taken for a leftover. If one of
// the two patterns changes, the other has to follow, or old characters pile up and real ones could
// be taken for leftovers.
bool IsLeftOver(const Net::CharSlot& character)
{
    const std::string& name = character.Info.CharacterName;
    return name.size() == 10 && name.starts_with("Rh") && name.find_first_not_of("0123456789", 2) == name.npos;
}

// Deletes at most one character, and none while a slot is free. Only leftovers below level 2 come
// into question, and the lowest name goes first: Rh05101500 before Rh07153042. Without such a
// character it returns quietly, and the caller finds that there is still no slot.
Routine MakeRoom(Play play)
{
    const auto& characters = play->client->Characters;
    const Net::CharSlot* old = nullptr;
    for (const Net::CharSlot& each : characters)
        if (IsLeftOver(each) && each.Info.Level < 2 && (!old || each.Info.CharacterName < old->Info.CharacterName))
            old = &each;
    if (FreeSlot(*play) >= 0 || !old)
        co_return;
    // The slot is copied because `old` points into the client's list, which changes with the
    // deletion. After the wait the pointer may no longer be good.
    const int32_t slot = old->Slot;
    play->Step(Format("boş yuva yok (6/6) → testin eski karakteri '{0}' (yuva {1}, sv {2}) siliniyor", old->Info.CharacterName,
                      slot, old->Info.Level));
    play->client->DeleteCharacter(slot, "");
    co_await play->Await([play] { return FreeSlot(*play) >= 0; }, 20);
    co_await Seconds(1);
    play->Check(FreeSlot(*play) >= 0, Format("silme: yuva {0} {1}", slot, FreeSlot(*play) >= 0 ? "boşaldı" : "boşalmadı"));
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
    // Another class is clicked first, so that the wanted one has to be a real change even if the
    // screen opens with it: 12 then 9 for profession 9, 9 then 12 for the mage.
    for (const int32_t each : {profession == mage ? guard : mage, profession}) {
        co_await Hands::Click(login->ClassButton(each));
        co_await Seconds(settling);
        play->Check(login->SelectedClass() == each, Format("sınıf seçimi {0} (önizleme meslek {1}, görünür {2})", className(each),
                                                           login->PreviewProfession(), login->PreviewShown()));
    }
    // A missing or wrong preview is just a warning, while the selection itself is checked in the
    // loop above.
    if (!login->PreviewShown())
        play->Warn("oluşturma ekranında 3B karakter önizlemesi yok");
    else if (login->PreviewProfession() != profession)
        play->Warn(Format("oluşturma ekranı önizlemesi seçilen sınıfı göstermiyor (seçili {0}, önizleme {1})", profession,
                          login->PreviewProfession()));
    // The panel counts base classes, so profession 9 has to show 1 and profession 12 has to show
    // 4.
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
    // Capturing by reference works here because the locals live in this routine's frame, which
    // lasts while it waits.
    co_await play->WaitFor([&] { return Scenario::FindSlot(characters, slot) != nullptr; }, 15, "yeni karakter listede");
    const Net::CharSlot* const made = Scenario::FindSlot(characters, slot);
    // The wait may end without the character, so the pointer is tested before anything is read
    // from it.
    if (!made)
        co_return play->Fail("oluşturma: yeni karakter görünmedi (mesaj '" + login->MessageText() + "')");
    play->Check(made->Info.CharacterName == name && made->Info.Profession == profession,
                Format("karakter oluşturuldu: yuva {0} '{1}' meslek {2} sv {3}", slot, made->Info.CharacterName,
                       made->Info.Profession, made->Info.Level));
    // Being in the client's list isn't enough: the screen must have gone back to the selection and
    // built the button of the slot before the picture is taken.
    const auto isListed = [=] { return login->Current() == Screen::Select && login->UnitButton(slot); };
    co_await play->WaitFor(isListed, 5, "listede yeni yuva");
    co_await Seconds(settling);
    co_await play->Shot("p29_karakter_listesi.png");
}

// Null if the login runs on other screens; Create then asks the client directly.
Ref<UI::ZelkLoginUi> LegacyScreens(const Play& play)
{
    return Ref<UI::ZelkLoginUi>(dynamic_cast<UI::ZelkLoginUi*>(play->client->ui->Login.Get()));
}

// `usual` is a format with the present UTC time as its argument: "P29Yol{0:HHmm}" gives P29Yol1405
// at 14:05. A name given by -zelkCreate need not have the form that IsLeftOver looks for, so later
// runs may not clear it away.
std::string NewName(std::string_view usual)
{
    return Engine::Application::Argument("-zelkCreate", Format(usual, Base::DateTime::UtcNow()));
}

// Returns no result: the caller has to look whether the slot is filled.
Routine Create(Play play, int32_t slot)
{
    constexpr uint16_t village = 31;
    const auto client = play->client;
    const std::string name = NewName("P29Yol{0:HHmm}");
    const int32_t profession = Scenario::IntArg("-zelkClass", 9);
    play->Step(Format("yeni karakter '{0}' meslek {1} yuva {2}", name, profession, slot));
    // Set before the ways part, so that creating by hand and through the client both run with it.
    // With -zelkKoy it stays empty, otherwise it is scene 31.
    play->undo.Set(Game::ZelkGameClient::TestCreateScene, ChoosesVillage() ? std::nullopt : std::optional(village));
    if (const auto legacy = LegacyScreens(play))
        co_return co_await CreateByHand(play, legacy, name, profession, slot);
    client->CreateCharacter(name, slot, uint8_t(profession), ServerChooses);
    co_await play->WaitFor([=] { return Scenario::FindSlot(client->Characters, slot) != nullptr; }, 15, "yeni karakter listede");
}

/// A beginner is met by a box or two.
Routine CloseBox(Play play)
{
    // With -zelkKeepBox the box stays open for the scenario to see.
    if (!UI::ZelkMsgBallUi::ModalOpen() || Scenario::IsOn("-zelkKeepBox"))
        co_return;
    const auto ok = UI::ZelkMsgBallUi::BoxButton(true);
    play->Step(Format("açık modal kutu var → «Tamam» ({0})", ok ? "düğme" : "EscCancel"));
    // The button may be missing or inactive, and then the box is cancelled instead. One box is
    // dealt with per call; the step at the end logs whether one is still open.
    if (ok && ok->MyNode().Active())
        ok->Press();
    else
        UI::ZelkMsgBallUi::EscCancel();
    co_await Seconds(0.3);
    play->Step(Format("modal kutu açık: {0}", UI::ZelkMsgBallUi::ModalOpen()));
}

/// Straight into the world. The server asks for the village; -zelkVillage answers.
Routine CreateAndEnter(Play play, int32_t slot)
{
    const auto client = play->client;
    const std::string name = NewName("Rh{0:ddHHmmss}");
    const int32_t profession = Scenario::IntArg("-zelkClass", 9);
    play->Step(Format("yeni karakter '{0}' meslek {1} yuva {2} (köy −1 → 13251 köy penceresi)", name, profession, slot));
    // Nothing here calls EnterGame, unlike EnterAsTester: getting in rests on these two fields, so
    // they must be set before the character is asked for.
    play->undo.Set(client, &Game::ZelkGameClient::autoCreateName, name);
    play->undo.Set(client, &Game::ZelkGameClient::autoEnterSlot, slot);
    client->CreateCharacter(name, slot, uint8_t(profession), ServerChooses);

    const auto village = UI::ZelkW5VillageUi::Instance;
    const auto choosesVillage = [village] { return village && village->Open(); };
    // Either outcome ends the wait, because the server may put the character into the world
    // without asking for a village.
    co_await play->WaitFor([&] { return choosesVillage() || play->InWorld(); }, 120, "köy seçimi ya da oyuna giriş");
    if (choosesVillage()) {
        co_await Seconds(2);
        co_await play->Shot("koy_secimi");
        const int32_t choice = Scenario::IntArg("-zelkVillage", 0);
        play->Step(Format("köy penceresi açık (sahne {0}), nüfus [{1}] önerilen {2} → seçim {3}", client->SceneId,
                          Scenario::List(village->Counts, ","), village->Recommended, choice));
        village->Choose(choice);
    } else {
        play->Step(Format("köy penceresi açılmadı; sahne {0} durum {1}", client->SceneId, Base::EnumName(client->Phase)));
    }
    // The closed window is part of the condition: otherwise the scenario could start with the
    // village choice still lying over the world.
    co_await play->WaitFor([&] { return play->InWorld() && client->SelfReady && !choosesVillage(); }, 120, "oyuna giriş");
}

/// The boxes that meet whoever comes in.
Routine Settle(Play play)
{
    // The waits before this don't report back, so here it is decided whether the entry worked.
    const auto client = play->client;
    if (!play->InWorld() || !client->Self)
        co_return play->Fail(Format("oyuna girilemedi ({0} {1})", Base::EnumName(client->Phase), client->PhaseDetail));
    // CloseBox looks just once, so the boxes get four seconds to appear; one that comes later
    // would stay open.
    co_await Seconds(4);
    co_await ZelkW5PkOnayTest::Kapat(3, [play](const std::string& line) { play->Step(line); });
    co_await CloseBox(play);
}

// Ends at the selection of characters, or with a failure. That failure ends this routine but not
// its caller, which is why both callers ask AtMenu again.
Routine ListCharacters(Play play)
{
    const auto client = play->client;
    co_await play->Login(client->config->user);
    if (!play->AtMenu())
        co_return play->Fail(Format("karakter seçimi gelmedi ({0} {1})", Base::EnumName(client->Phase), client->PhaseDetail));
    std::vector<std::string> characters;
    for (const Net::CharSlot& each : client->Characters)
        characters.push_back(Format("yuva {0} '{1}' sv {2}", each.Slot, each.Info.CharacterName, each.Info.Level));
    play->Step("karakterler: " + Base::Join(characters, ", "));
}

}

// Expects the login to be done. It doesn't delete anything to make room: with six characters it
// fails.
Routine BeginAsNewcomer(Play play)
{
    const int32_t slot = FreeSlot(*play);
    if (slot < 0)
        co_return play->Fail("hesapta boş karakter yuvası yok (6/6)");
    co_await Create(play, slot);
    if (!Scenario::FindSlot(play->client->Characters, slot))
        co_return;
    co_await CharacterScreen::Play(play, slot);
    co_await CloseBox(play);
}

// The slot is looked up after MakeRoom, since the deletion may be what freed it.
Routine EnterAsNewcomer(Play play)
{
    co_await ListCharacters(play);
    if (!play->AtMenu())
        co_return;
    co_await MakeRoom(play);
    const int32_t slot = FreeSlot(*play);
    if (slot < 0)
        co_return play->Fail("boş yuva yok (6/6)");
    co_await CreateAndEnter(play, slot);
    co_await Settle(play);
}

// Takes the leftover with the lowest level, whatever that is, and the first in the list among
// equals: of levels 7, 3 and 3 the second character. Nothing is deleted, so a full account without
// a leftover makes the scenario skip rather than fail.
Routine EnterAsTester(Play play)
{
    co_await ListCharacters(play);
    if (!play->AtMenu())
        co_return;
    const auto client = play->client;
    const Net::CharSlot* old = nullptr;
    for (const Net::CharSlot& each : client->Characters)
        if (IsLeftOver(each) && (!old || each.Info.Level < old->Info.Level))
            old = &each;
    if (old) {
        play->Step(
            Format("test karakteri '{0}' (yuva {1}, sv {2}) ile giriş", old->Info.CharacterName, old->Slot, old->Info.Level));
        client->EnterGame(old->Slot);
        co_await play->WaitFor([=] { return play->InWorld() && client->SelfReady; }, 120, "oyuna giriş");
    } else if (const int32_t slot = FreeSlot(*play); slot >= 0)
        co_await CreateAndEnter(play, slot);
    else
        co_return play->Skip("test karakteri", "«Rh» + 8 rakam yok ve boş yuva yok (6/6) — hiçbir karakter silinmez");
    co_await Settle(play);
}

}
