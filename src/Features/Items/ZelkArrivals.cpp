#include "Features/Items/ZelkArrivals.h"

#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Items/GiftMessages.h"
#include "UI/Hud/ZelkMobileHud.h"

namespace Zelk::Items {

namespace Notice = UI::ZelkNotice;
using UI::ZelkUiNotify::Kind;

/// The server closes a message once it is so long, and goes on in another one.
static bool FillsItsMessage(const Net::ItemUpdateEvent& event)
{
    Protocol::Game::ArchiveWriter data;
    for (const Protocol::Game::ItemWholeInfo& item : event.Items)
        item.Write(data);
    return size_t(data.Length()) >= Protocol::Game::ItemMessages::UpdateUiItemSplitAt;
}

void ZelkArrivals::Expect(int32_t excelId)
{
    const bool isFirst = _before.empty();
    _before.try_emplace(excelId, Owned(excelId));
    if (isFirst)
        Run(TellSoon());
}

/// Of a panel's list only the first message says that it is one: it goes on until a message isn't full. What it names has been
/// there before.
void ZelkArrivals::Expect(const Net::ItemUpdateEvent& event)
{
    const bool isList = event.Clear || _halfListed.contains(event.Panel);
    if (isList && FillsItsMessage(event))
        _halfListed.insert(event.Panel);
    else
        _halfListed.erase(event.Panel);
    if (!isList && ZelkPanels::IsBagSource(event.Panel))
        for (const Protocol::Game::ItemWholeInfo& item : event.Items)
            Expect(int32_t(item.ExcelId));
}

/// One message may take away what another has put elsewhere.
Engine::Routine ZelkArrivals::TellSoon()
{
    co_await Engine::Seconds(0.3f);
    for (const auto& [excelId, before] : std::exchange(_before, {}))
        if (const int64_t gained = Owned(excelId) - before; gained > 0)
            Tell(excelId, gained);
}

int64_t ZelkArrivals::Owned(int32_t excelId) const
{
    const bool countsSouls = Ghost::ZelkGhostPot::IsGhostItem(excelId);
    int64_t count = 0;
    for (const ItemPtr& item : MyNode().Find<ZelkInventory>()->All())
        if (item->ExcelId == excelId
            && item->Panel != Protocol::Game::GiftMessages::OnlinePrizePanel)    // that is the next prize
            count += countsSouls ? 1 : std::max(item->Count, 1);
    return count;
}

void ZelkArrivals::Tell(int32_t excelId, int64_t gained) const
{
    using Game::ZelkTexts::IdOf;
    const std::string name = ZelkItemDb::Name(excelId);
    if (UI::ZelkRollMsg::HasTold(name))
        return;
    const ZelkItemDef* const def = ZelkItemDb::Get(excelId);
    if (def && def->Stackable())
        Notice::Tell(Kind::Chat, "esya", IdOf("LABEL_JIEMIAN_786_102"), "GELDI", {gained, "×", name, Owned(excelId)});
    else {
        const std::string what = gained > 1 ? Base::Format("{0} ×{1}", name, gained) : name;
        const auto tell = [&](Kind kind) { Notice::Tell(kind, "esya", IdOf("LABEL_JIEMIAN_780_96"), "GELDI", {what}); };
        tell(Kind::Chat);
        if (def && def->IsEquipment() && UI::ZelkMobileHud::Wanted() && !UI::ZelkRollMsg::HasTold(name, Kind::Floating))
            tell(Kind::Floating);    // there the chat is closed
    }
}

}
