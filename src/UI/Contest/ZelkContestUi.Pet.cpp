/*
 * Shows the VIP pet, sends the player's commands to ZelkVipPet and passes on its replies.
 * TogglePet and the questions at the end go to the newer pet window when there is one, and
 * otherwise use the legacy box. Rows and buttons are known by index only, so a click looks up the
 * function list again and relies on it having the order that was drawn.
 */
#include "UI/Contest/ZelkContestUi.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Vip::ZelkVipPet;

void ZelkContestUi::TogglePet()
{
    if (PetW5())
        return PetW5()->Toggle();
    if (IsShown(PetWin))
        return PetWin->SetActive(false);
    Raise(PetWin);
    // Drawn at once, because Update would redraw the box only if a change had been marked.
    RedrawPet();
}

void ZelkContestUi::RedrawPet()
{
    if (!_pet.Now())
        return;
    const Vip::VipPetInfo* pet = _pet.Now()->Pet();
    _petHead->SetText(!pet ? ZelkUiText::T("VIP evcil yok")
                           : ZelkUiText::T("{0}  sv {1}\nbüyüme {2}  yem {3}  {4}", ZelkVipPet::PetName(pet), pet->Level,
                                           pet->Growth, pet->Food, ZelkUiText::T(pet->IsShow ? "görünür" : "gizli")));
    const auto functions = ZelkVipPet::Functions(pet);
    for (size_t k = 0; k < _petLines.size(); k++) {
        // Rows beyond the pet's list get no text, so that nothing from a longer list stays behind.
        if (k >= functions.size()) {
            _petLines[k].Show(std::nullopt);
            continue;
        }
        const Vip::VipPetFunInfo& function = functions[k];
        // Being used today always adds the mark, but only types 2 and 3 also lose their second
        // argument to Show. A used function of type 1 still passes true.
        const bool used = ZelkVipPet::UsedToday(pet, function.Id), onceADay = function.FunType == 2 || function.FunType == 3;
        _petLines[k].Show(ZelkW5Wording::Text(uint32_t(function.TextId))
                              + (function.Cost >= 1 ? Markup("  ({0})").With(function.Cost) : Markup())
                              + (used ? ZelkUiKit::Own(Markup("  <color=#999999>[kullanıldı]</color>")) : Markup()),
                          !(used && onceADay));
    }
}

void ZelkContestUi::PetFunClicked(int32_t k)
{
    ZelkVipPet* pets = _pet.Now();
    const auto functions = ZelkVipPet::Functions(pets ? pets->Pet() : nullptr);
    // The cast turns a negative index into a huge one, so this single comparison refuses both
    // ends.
    if (size_t(k) < functions.size())
        ZelkNotice::Tell("vip evcil", pets->Use(&functions[size_t(k)]));
}

void ZelkContestUi::PetOp(int32_t k)
{
    constexpr std::array Operations = {&ZelkVipPet::AddFood, &ZelkVipPet::Show, &ZelkVipPet::Hide, &ZelkVipPet::DrawAll,
                                       &ZelkVipPet::Release};
    // An index outside the table lands on the last entry, the one that asks first: 7 becomes 4,
    // and so does -1 after the cast.
    const size_t release = Operations.size() - 1,
                 operation = std::min(size_t(k), release);    // there is no way back from a release
    // Looks the pet system up again when it runs, since the answer to the question may come much
    // later than the click.
    const auto send = [this, request = Operations[operation]] {
        if (_pet.Now())
            ZelkNotice::Tell("vip evcil", (_pet.Now()->*request)());
    };
    if (operation < release)
        send();
    else if (_pet.Now() && _pet.Now()->Pet())
        ZelkMsgBallUi::Ask(ZelkUiText::T("{0} bırakılsın mı? Geri gelmez.", ZelkVipPet::PetName(_pet.Now()->Pet())), send,
                           "vipevcil", "SAL");
}

void ZelkContestUi::OnRemoteShop(int32_t group)
{
    if (Items::ZelkInventory::Instance)
        Items::ZelkInventory::Instance->OpenRemoteShop(group);
}

void ZelkContestUi::OnPetResult(int32_t code)
{
    constexpr int32_t Silent = 10;
    if (code != Silent)
        Say(ZelkUiText::T("VIP evcil: {0}", ZelkVipPet::ReturnText(code)));
}

std::string ZelkContestUi::PetHead() const { return PetW5() ? PetW5()->Head() : TextOf(_petHead); }

std::string ZelkContestUi::PetRow(int32_t i) const
{
    return PetW5() ? PetW5()->Row(size_t(i)) : TextOf(_petLines.at(size_t(i)).Text);
}

bool ZelkContestUi::PetOpen() const { return PetW5() ? PetW5()->Open() : IsShown(PetWin); }

bool ZelkContestUi::PetButtonShown() const { return PetW5() ? PetW5()->ButtonShown() : IsShown(PetButton); }

}
