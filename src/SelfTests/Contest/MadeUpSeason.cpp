#include "SelfTests/Contest/MadeUpSeason.h"

#include "UI/Season/ZelkW5TalvorUi.h"

namespace Zelk::SelfTests {

using Talvor::ZelkTalvorEvents;
using UI::ZelkW5TalvorUi;
namespace TalvorMessages = Protocol::Game::TalvorMessages;

int64_t MadeUpSeason::At(int32_t day, int32_t hour, int32_t minute)
{
    constexpr int32_t year = 2026, month = 11;
    return Base::DateTime(year, month, day, hour, minute).AddMinutes(-ZelkTalvorEvents::UtcOffsetMinutes).UnixSeconds();
}

MadeUpSeason::MadeUpSeason(Scenario& by, int32_t level, int64_t money)
{
    Link.Verbose = false;
    const auto self = std::make_shared<Net::SoldierInitData>();
    self->IdCard = SelfGid;
    self->PlayerName = SelfName;
    self->Level = uint8_t(level);
    Link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = self});
    Events.AutoProbe = false;
    by.undo.Set(ZelkTalvorEvents::Current, &Events);
    by.undo.Set(ZelkW5TalvorUi::LevelOf, [level] { return level; });
    by.undo.Set(ZelkW5TalvorUi::TicketsOf, [] { return 0; });
    by.undo.Set(ZelkW5TalvorUi::MoneyOf, [money] { return money; });
}

void MadeUpSeason::Tell(const Protocol::Game::TalvorEventsInfo& info)
{
    Events.RequestList();
    Events.Inject(TalvorMessages::Events(Events.LastRequestId(), info));
}

void MadeUpSeason::SwitchOff()
{
    Events.RequestList();
    Events.Inject(TalvorMessages::EventsUnavailable(Events.LastRequestId()));
}

}
