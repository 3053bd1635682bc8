#include "Features/Items/ZelkArrivals.h"

#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkRollMsg.h"

namespace Zelk::Items {

namespace Notice = UI::ZelkNotice;
using UI::ZelkUiNotify::Kind;

void ZelkArrivals::Expect(int32_t excelId)
{
    const bool isFirst = _before.empty();
    _before.try_emplace(excelId, Owned(excelId));
    if (isFirst)
        Run(TellSoon());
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
    int64_t count = 0;
    for (const ItemPtr& item : MyNode().Find<ZelkInventory>()->All())
        if (item->ExcelId == excelId)
            count += std::max(item->Count, 1);
    return count;
}

void ZelkArrivals::Tell(int32_t excelId, int64_t gained) const
{
    constexpr uint32_t received = 26474, receivedSome = 26480;
    const std::string name = ZelkItemDb::Name(excelId);
    if (UI::ZelkRollMsg::HasTold(name))
        return;
    const ZelkItemDef* const def = ZelkItemDb::Get(excelId);
    if (def && def->Stackable())
        Notice::Tell(Kind::Chat, "esya", receivedSome, "GELDI", {gained, "×", name, Owned(excelId)});
    else
        Notice::Tell(Kind::Chat, "esya", received, "GELDI", {gained > 1 ? Base::Format("{0} ×{1}", name, gained) : name});
}

}
