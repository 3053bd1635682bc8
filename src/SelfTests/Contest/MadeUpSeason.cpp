/*
 * Plays the server for the season's events: each answer is built from a given state and injected
 * under the id of a request made just before. The rest helps a scenario to name moments and to
 * judge the texts of a window.
 */
#include "SelfTests/Contest/MadeUpSeason.h"

#include "SelfTests/Judges.h"

namespace Zelk::SelfTests {

using Talvor::ZelkTalvorEvents;
namespace TalvorMessages = Protocol::Game::TalvorMessages;

// The offset is taken away because the arguments are wall time: were it 180 minutes, 17:10 would
// become 14:10 UTC.
int64_t MadeUpSeason::At(int32_t day, int32_t hour, int32_t minute)
{
    constexpr int32_t year = 2026, month = 11;
    return Base::DateTime(year, month, day, hour, minute).AddMinutes(-ZelkTalvorEvents::UtcOffsetMinutes).UnixSeconds();
}

MadeUpSeason::MadeUpSeason(Scenario& by, int32_t level)
    : SeasonStage(by, {.GlobalId = SelfGid, .Name = std::string(SelfName), .Level = uint8_t(level)}),
      Events(Put<ZelkTalvorEvents>())
{}

void MadeUpSeason::Tell(const Protocol::Game::TalvorEventsInfo& info)
{
    // Comes first, since the answer carries the id that this request leaves behind.
    Events.RequestList();
    Events.Inject(TalvorMessages::Events(Events.LastRequestId(), info));
}

void MadeUpSeason::SwitchOff()
{
    Events.RequestList();
    Events.Inject(TalvorMessages::EventsUnavailable(Events.LastRequestId()));
}

void MadeUpSeason::CheckTexts(Scenario& by, const Engine::Ui::Box& window, const std::string& what)
{
    constexpr float least = 9.9f;
    const auto texts = Judges::TextsIn(window);
    by.Check(texts.Faults.empty(), what + ": bütün yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
    by.Check(texts.Smallest >= least, Base::Format("{0}: en küçük yazı {1:0.0} ekran px (≥ 10)", what, texts.Smallest));
}

}
