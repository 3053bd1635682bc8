/*
 * Takes a scenario from the character list into the world and back again. Choose and LowestBut
 * pick a character, and Play selects its slot, begins the game, deals with a village question if
 * one comes up and waits until the avatar is ready. Return goes back through the system menu and
 * its confirmation to the selection screen. Play works with either generation of the login screen,
 * whereas Return needs the system menu.
 */
#include "SelfTests/World/CharacterScreen.h"

#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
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

namespace {

/// A new character may be asked where to begin. -zelkKoy names the village, from 0 on; without it the recommended one is good.
Routine ChooseVillage(Ref<Scenario> by)
{
    const auto client = by->client;
    const auto window = UI::ZelkW5VillageUi::Instance;
    const auto isAsked = [=] { return window && window->Open(); };
    // Either outcome ends the wait: the character is already in the world, or the question has
    // come up.
    co_await Scenario::Await([=] { return by->InWorld() || isAsked(); }, 25);
    if (Engine::Application::HasArgument("-zelkKoy") && by->InWorld() && !isAsked()) {
        by->Chat(".koy");    // a server that asks nobody by itself
        co_await Scenario::Await(isAsked, 5);
    }
    // Not being asked is a normal outcome, so it is noted as a step and not as a failure.
    if (!isAsked())
        co_return by->Step(Format("köy seçimi penceresi açılmadı (sahne {0}, dünyada {1})", client->SceneId, by->InWorld()));
    co_await Seconds(1.5);
    by->Step(Format("köy seçimi penceresi AÇIK (sahne {0}): kişi sayıları [{1}], tavsiye {2}", client->SceneId,
                    Scenario::List(window->Counts, ", "), window->Recommended));
    co_await by->Shot("p52_koy_acik.png");

    // A negative value means no wish, and the recommendation is used, or 0 if that is negative
    // too. With 2 asked for, i is 2 and the part clicked is PIC_Line3, since those names count
    // from 1.
    const int32_t asked = Scenario::IntArg("-zelkKoy", -1), i = asked >= 0 ? asked : std::max(window->Recommended, 0);
    // Has to be read before the click, because a changed scene is the sign that the choice was
    // accepted.
    const int32_t before = client->SceneId;
    const auto hasMoved = [=] { return client->SceneId != before; };
    if (const auto line = window->Part(Format("PIC_Line{0}", i + 1)))
        co_await Hands::Click(line);
    else
        by->Fail(Format("köy düğmesi PIC_Line{0} yok", i + 1));
    co_await by->WaitFor(hasMoved, 30, "köy seçildi → sahne değişti", Scenario::Soft);
    // If the click moved nothing, the same choice is made through the window's code, this time
    // with the index counted from 0. The warning shows in the report which way was needed.
    if (!hasMoved()) {
        by->Warn(Format("köy {0}: tıklamadan sonra sahne değişmedi → ClickPart(BN_Line)", i));
        window->ClickPart("BN_Line", i);
        co_await by->WaitFor(hasMoved, 30, "köy (kod yolu) → sahne değişti", Scenario::Soft);
    }
    // The scene can change before the character has arrived, so being in the world with the
    // question gone is awaited separately.
    co_await by->WaitFor([=] { return by->InWorld() && !isAsked(); }, 60, "köyde dünyaya giriş", Scenario::Soft);
    co_await Seconds(2);
    by->Check(hasMoved(), Format("köy {0} seçildi → sahne {1} {2} ({3:F0}, {4:F0})", i, client->SceneId, client->MapName,
                                 by->Here().X, by->Here().Y));
    co_await by->Shot("p52_koy_sonra.png");
}

}

// An empty name asks for the first character with profession 9. If nothing matches, the lowest
// slot is taken, so null comes back only for an empty list. The result points into characters,
// which must outlive it unchanged.
const Net::CharSlot* Choose(const std::vector<Net::CharSlot>& characters, const std::string& name)
{
    constexpr uint8_t fighter = 9;
    const auto found = std::ranges::find_if(characters, [&](const Net::CharSlot& each) {
        return name.empty() ? each.Info.Profession == fighter : each.Info.CharacterName == name;
    });
    return found == characters.end() ? LowestBut(characters, nullptr) : &*found;
}

// The taken character is recognised by its address, so it has to point into the same vector; a
// copy would not be left out. With slots 3, 0 and 2 and slot 0 taken, the result is slot 2. Null
// means that nobody else is left.
const Net::CharSlot* LowestBut(const std::vector<Net::CharSlot>& characters, const Net::CharSlot* taken)
{
    const Net::CharSlot* lowest = nullptr;
    for (const Net::CharSlot& each : characters)
        if (&each != taken && (!lowest || each.Slot < lowest->Slot))
            lowest = &each;
    return lowest;
}

Routine Play(Ref<Scenario> by, int32_t slot, std::string check)
{
    const auto client = by->client;
    const auto screens = client->ui->Login;
    const auto* const character = Scenario::FindSlot(client->Characters, slot);
    if (!character)
        co_return by->Fail(Format("yuva {0} boş", slot));
    // Copied, because the name is compared only after long waits, during which the character list
    // may change.
    const std::string name = character->Info.CharacterName;
    // The right screen alone isn't enough: it must also have built one unit for each character
    // before a slot can be selected.
    const auto isListed = [=] {
        return screens->Current() == Screen::Select && size_t(screens->UnitCount()) == client->Characters.size();
    };
    co_await by->WaitFor(isListed, 20, "karakter seçim ekranı");
    co_await Seconds(1.5);
    // The kind of screen decides the way: the legacy one is clicked with the mouse, any other is
    // driven through the calls of the common interface.
    if (const auto* const legacy = dynamic_cast<UI::ZelkLoginUi*>(screens.Get())) {
        co_await Hands::Click(legacy->UnitButton(slot));
        co_await Seconds(0.5);
        by->Check(legacy->SelectedSlot() == slot, Format("karakter listesinde yuva {0} seçildi (fareyle)", slot));
        co_await Hands::Click(legacy->BeginButton());
    } else {
        screens->Select(slot);
        co_await Scenario::DrawnFrame();    // else the picture still shows the last one
        // A preview that doesn't appear only shows up in the message; the check itself rests on
        // the selected slot.
        co_await Scenario::Await([=] { return screens->PreviewShown(); }, 8);
        by->Check(screens->SelectedSlot() == slot, Format("W5 karakter listesinde yuva {0} seçildi (önizleme {1})", slot,
                                                          screens->PreviewShown() ? "var" : "YOK"));
        co_await by->Shot("p50_w5_secim.png");
        screens->TestBegin();
    }
    // Comes before the wait for the world, since an unanswered question could keep the character
    // from getting there.
    co_await ChooseVillage(by);
    co_await by->WaitFor([=] { return by->InWorld() && client->SelfReady; }, 120, "oyuna giriş: " + name);
    if (!by->InWorld() || !client->Self)
        co_return by->Fail("oyuna girilemedi (" + client->PhaseDetail + ")");
    // The caller's check text is a format: {0} is the name found in the world, {1} the expected
    // one, {2} the scene and {3} the map.
    const std::string& own = client->Self->displayName;
    by->Check(own == name, Format(check, own, name, client->SceneId, client->MapName));
    co_await Seconds(4);
    co_await ZelkW5PkOnayTest::Kapat(3, [by](const std::string& line) { by->Step(line); });
}

Routine Return(Ref<Scenario> by)
{
    const auto client = by->client;
    if (!client->ui->SystemMenu)
        co_return by->Fail("W5 sistem menüsü yok");
    client->ui->SystemMenu->Toggle();
    co_await Seconds(0.5);
    co_await Hands::Click("Bn_XueZe");
    // Gives the click a frame to bring up the confirmation before Current is read.
    co_await Engine::NextFrame();
    // Holds on to the confirmation so that its own button can be clicked. If there is none, the
    // check fails and the routine ends here.
    const auto question = UI::ZelkW5Modal::Current;
    by->Check(bool(question), "ESC «Karakter seç» → onay");
    if (!question)
        co_return;
    co_await Hands::Click(question->ok);
    // The client's phase and the login screen are both awaited, so that a following Play finds the
    // character list in front of it.
    co_await by->Await([by, client] { return by->AtMenu() && client->ui->Login->Current() == Screen::Select; }, 30);
    co_await Seconds(2);
    by->Check(by->AtMenu(), Format("seçim ekranı (faz {0})", Base::EnumName(client->Phase)));
}

}
