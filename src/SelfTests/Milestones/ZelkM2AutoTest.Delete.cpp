// The end of a character: one is made for it, and the others stay.

#include "SelfTests/Milestones/ZelkM2AutoTest.h"

#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Eyes.h"
#include "UI/Login/ZelkW5LoginTexts.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;

// Returns a pointer into the client's own list, or null when nobody has that exact name. Use it at
// once: a change to the list can leave it dangling.
const Net::CharSlot* ZelkM2AutoTest::Find(const std::string& name) const
{
    for (const Net::CharSlot& character : client->Characters)
        if (character.Info.CharacterName == name)
            return &character;
    return nullptr;
}

bool ZelkM2AutoTest::Says(uint32_t text) const { return _ui->MessageText() == UI::ZelkW5LoginUi::Txt(text, "?").Shown(); }

/// And the player sees it.
bool ZelkM2AutoTest::Warns(uint32_t text) const
{
    // The right text in the box isn't enough; the box must also be found on screen with nothing
    // lying over it.
    const std::string wanted = UI::ZelkW5LoginUi::Txt(text, "?").Shown();
    const auto box = Eyes::Find("Uyari");
    return _ui->ModalText() == wanted && box && Eyes::IsUncovered(*box);
}

Routine ZelkM2AutoTest::Delete()
{
    constexpr size_t slots = 6;
    // The victim needs a free slot. With six characters there is none, and the whole test is
    // skipped rather than using up a character that was there before.
    if (client->Characters.size() >= slots)
        co_return Skip("silme testi", "boş yuva yok → hiçbir karakter silinmedi");
    co_await MakeVictim();
    // AskFirst dereferences Find(_victim), so nothing further may run if the creation didn't bring
    // him into the list.
    if (!Find(_victim))
        co_return;
    co_await AskFirst();
    co_await DeleteVictim();
    co_await DeleteNobody();
    co_await Refusals();
}

Routine ZelkM2AutoTest::MakeVictim()
{
    constexpr uint8_t fighter = 9;
    // The names are collected before the victim exists, so that DeleteVictim can check that
    // exactly these are still there.
    for (const Net::CharSlot& character : client->Characters)
        _others.push_back(character.Info.CharacterName);
    // Looks for the first unused name. The empty string forces one round, giving Sil0001; if that
    // name is taken, the next round gives Sil0002, and so on.
    for (int32_t number = 1; _victim.empty() || Find(_victim); number++)
        _victim = Format("Sil{0:0000}", number);
    Step(Format("silme testi: geçici karakter '{0}' oluşturuluyor (mevcut: {1})", _victim, Base::Join(_others, ", ")));
    _ui->OpenCreate();
    co_await WaitFor([this] { return _ui->Current() == Screen::Create && !_ui->Dipping(); }, 5, "oluşturma ekranı");
    _ui->PickClass(fighter);
    _ui->NameInputRect()->MyNode().FindBelow<Engine::Ui::InputField>()->SetText(_victim);
    _ui->DoCreate();
    // The name alone isn't enough: the screen must be back at the choice and its transition over
    // before buttons are pressed.
    co_await WaitFor([this] { return Find(_victim) && _ui->Current() == Screen::Select && !_ui->Dipping(); }, 30,
                     "geçici karakter listede");
    co_await Seconds(1);
}

/// Nothing is deleted without a choice, nor without a yes; and nobody enters the game meanwhile.
Routine ZelkM2AutoTest::AskFirst()
{
    Check(_ui->DeleteButtonEnabled(), "Sil düğmesi etkin");
    // Clears the selection that the screen makes by itself, so that the delete button is pressed
    // with nobody chosen.
    _ui->Select(-1);
    _ui->TestDelete();
    co_await Frames(1);
    Check(Says(2339) && !_ui->DeleteConfirmShown(), "seçim yokken bilgi 2339 '" + _ui->MessageText() + "'");
    co_await Shot("sil_1_onkontrol");
    _ui->Select(Find(_victim)->Slot);
    _ui->TestDelete();
    co_await Seconds(0.3);
    Check(_ui->DeleteConfirmShown() && _ui->MessageText().empty(), "onay penceresi açık, eski bilgi satırı temizlendi");
    // Pressed on purpose while the question is open; the phase must not move on from the character
    // choice.
    _ui->TestBegin();
    co_await Frames(1);
    Check(client->Phase == NetPhase::CharSelect, "onay penceresi açıkken OYUNA GİR engellendi");
    co_await Shot("sil_2_onay");
    _ui->TestDeleteAnswer(false);
    co_await Frames(1);
    Check(!_ui->DeleteConfirmShown() && !_ui->DeletePending() && Find(_victim), "Hayır → pencere kapandı, istek yok");
}

Routine ZelkM2AutoTest::DeleteVictim()
{
    // Counted with the victim still in the list. He is also still selected from AskFirst, so the
    // delete below needs no new choice.
    const size_t before = client->Characters.size();
    _ui->TestDelete();
    co_await Frames(1);
    _ui->TestDeleteAnswer(true);
    Check(!_ui->DeletePasswordShown() && Says(2333),
          "şifresiz karakter → şifre penceresi yok, bilgi 2333 '" + _ui->MessageText() + "'");
    co_await Shot("sil_3_gonderildi");
    co_await WaitFor([this] { return !_ui->DeletePending(); }, 12, "silme yanıtı");
    co_await Seconds(0.6);
    const auto& left = client->Characters;
    Check(!Find(_victim) && left.size() == before - 1 && size_t(_ui->UnitCount()) == left.size(),
          Format("'{0}' listeden kalktı, {1} satır", _victim, _ui->UnitCount()));
    Check(std::ranges::all_of(_others, [this](const std::string& name) { return Find(name); }), "ötekiler duruyor");
    // After a deletion the first remaining character becomes the selected one: with others in
    // slots 1 and 3, listed in that order, slot 1 is expected. An empty list expects -1 and a
    // disabled button.
    Check(_ui->SelectedSlot() == (left.empty() ? -1 : left[0].Slot) && _ui->DeleteButtonEnabled() == !left.empty(),
          Format("ilk kalan seçili (yuva {0}), Sil düğmesi ona uygun", _ui->SelectedSlot()));
    Check(_ui->MessageText().empty(), "başarıda bilgi satırı boş");
    co_await Shot("sil_4_basari");
}

/// The server refuses what isn't there any more; the list still has it, as after a lost message.
Routine ZelkM2AutoTest::DeleteNobody()
{
    constexpr int32_t nobody = 1014;
    // Finds the lowest slot that nobody occupies; with 0, 1 and 3 taken it stops at 2.
    int32_t slot = 0;
    while (FindSlot(client->Characters, slot))
        slot++;
    // This entry exists only in the client's list, which lets the screen select it and send a real
    // request for an empty slot.
    Net::CharSlot& ghost = client->Characters.emplace_back(Net::CharSlot{.Slot = slot});
    ghost.Info.CharacterName = _victim;
    _ui->Select(slot);
    _ui->TestDelete();
    co_await Frames(1);
    _ui->TestDeleteAnswer(true);
    // Taken out as soon as the request has been confirmed, before the reply is awaited, so the
    // invented character can't stay in the list. The reference above is invalid from here on.
    std::erase_if(client->Characters, [&](const Net::CharSlot& character) { return character.Slot == slot; });
    co_await WaitFor([this] { return !_ui->DeletePending(); }, 12, "ret yanıtı");
    const std::string wanted = UI::ZelkW5LoginTexts::DeleteFailText(nobody);
    Check(_ui->MessageText() == wanted, Format("boş yuva silme → '{0}' = '{1}'", _ui->MessageText(), wanted));
    co_await Shot("sil_5_ret1014");
}

Routine ZelkM2AutoTest::Refusals()
{
    constexpr int32_t wrongPassword = 1018;
    // The pending state is set by hand, so no reply can end it in the middle of these checks. It
    // has to be cleared again below, or it would affect the cases after it.
    _ui->TestSetDeletePending(true);
    _ui->TestBegin();
    co_await Seconds(0.5);
    Check(client->Phase == NetPhase::CharSelect, "silme beklenirken OYUNA GİR engellendi");
    _ui->TestDeleteWhilePending();
    co_await Frames(1);
    Check(Warns(2332), "bekleyen silme → 2332 '" + _ui->ModalText() + "'");
    co_await Shot("5b_bekliyor2332");
    _ui->TestCloseModal();
    _ui->TestSetDeletePending(false);
    _ui->TestDeleteNoSlot();
    co_await Frames(1);
    Check(Says(7008), "geçersiz yuva → bilgi 7008 '" + _ui->MessageText() + "'");
    co_await Shot("5c_yuva7008");
    // Feeds in the result directly. This code is expected to show in two places at once: 6556 in
    // the line and 5103 in the box.
    _ui->TestDeleteResult(false, wrongPassword);
    co_await Frames(1);
    Check(Says(6556) && Warns(5103), Format("1018 → bilgi '{0}' + pencere '{1}'", _ui->MessageText(), _ui->ModalText()));
    co_await Shot("sil_6_ret1018");
    _ui->TestCloseModal();
    _ui->TestDeletePasswordWindow(true);
    co_await Seconds(0.2);
    Check(_ui->DeletePasswordShown(), "şifre penceresi (5093) görünüyor");
    co_await Shot("sil_6b_sifre");
    _ui->TestDeletePasswordWindow(false);
    _ui->TestDeleteTimeout();
    co_await Frames(2);
    Check(Warns(2328), "zaman aşımı → '" + _ui->ModalText() + "'");
    co_await Shot("sil_7_zamanasimi");
    _ui->TestCloseModal();    // its action would end the game
}

}
