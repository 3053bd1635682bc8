/*
 * Puts a question between a click on certain items and their use. The claim passes the clicked
 * cell's item to Handle, which leaves the click to others, refuses it with a warning, or asks.
 * Nothing is used until the callback of the answer yes runs.
 */
#include "UI/Items/ZelkUseConfirm.h"

#include "Base/Numbers.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using ZelkNoticeOut::CFormat;
using ZelkNoticeOut::T;

namespace {

const ZelkItemClaim useConfirmClaim(ZelkItemClaim::UseConfirm, [](ZelkItemCell& cell) {
    return ZelkUseConfirm::Handle(Items::ZelkInventory::Instance, cell.Item());
});

}

std::string ZelkUseConfirm::ConfirmText(const ItemPtr& item, float x, float z)
{
    if (IsCorpsFlagItem(item->ExcelId))
        return CFormat(T(CorpsFlagText), {Base::ToInt(x), Base::ToInt(z), item->Name()});
    if (IsLeaderCallItem(item->ExcelId))
        return CFormat(T(LeaderCallText), {item->Name()});
    return IsExperienceItem(item->ExcelId) ? T(ExpText) : "";
}

bool ZelkUseConfirm::Handle(const Ref<Items::ZelkInventory>& inventory, const ItemPtr& item)
{
    // False leaves the click to the claims that rank after this one; worn items are never asked
    // about.
    if (!inventory || !item || item->IsEquipped())
        return false;
    const auto& ride = Game::ZelkRide::Instance;
    // While SelfState isn't 0, horse gear gets a warning. The click still counts as taken, so the
    // item isn't used after all.
    if (ride && ride->SelfState != 0 && item->Def() && item->Def()->DressPos == Items::ZelkDressPos::Horse) {
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "canta", T(RideChangeText),
                            Base::Format("{0}:E2.3.BINEK", RideChangeText));
        return true;
    }
    const Vec2 place = inventory->client && inventory->client->Self ? inventory->client->Self->Pos2() : Vec2();
    // The second part of the flat position is handed over as z.
    const std::string text = ConfirmText(item, place.X, place.Y);
    if (text.empty())
        return false;
    // The answer may come late, so only the Erid is kept and looked up again; an item that has
    // gone by then is not used.
    const auto yes = [inventory, erid = item->Erid] {
        if (const ItemPtr still = inventory ? inventory->Find(erid) : nullptr)
            ZelkNotice::Tell("pencere", inventory->Use(still));
    };
    Asked++;
    if (AskView)
        AskView(text, yes);
    else if (ZelkW5Windows::Instance)
        ZelkW5Modal::Show(ZelkW5Windows::Instance->Scaled,
                          ZelkW5Modal::YesOrNo(Game::ZelkTexts::Format(text), ZelkW5Modal::OrCancel("W5.ASK.USE"), yes));
    else
        ZelkMsgBallUi::Ask(text, yes, "canta", "E2.3.ONAY");
    return true;
}

}
