/*
 * Sets the season up on a link of its own: the constructor feeds it a made-up soldier and swaps
 * the window's sources of level, tickets and money through the scenario's undo. Modules put on the
 * stage share one skew, so a wait moves time for them together while the real clock runs on. The
 * static helpers search what a module sent, compare shown text without its markup and write report
 * lines.
 */
#include "SelfTests/Season/SeasonStage.h"

#include "Engine/Ui/Text/Markup.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Talvor::TalvorModule;
using UI::ZelkW5TalvorUi;

SeasonStage::SeasonStage(Scenario& by, const Player& player) : _by(by)
{
    constexpr int32_t noTickets = 0;
    constexpr int64_t money = 125000;
    Link.Verbose = false;
    const auto self = std::make_shared<Net::SoldierInitData>();
    self->IdCard = player.GlobalId;
    self->PlayerName = player.Name;
    self->Level = player.Level;
    self->Profession = Protocol::Game::Profession(player.Profession);
    Link.Feed(Net::SelfObjectEvent{.Crid = player.Crid, .Init = self});
    by.undo.Set(ZelkW5TalvorUi::LevelOf, [level = player.Level] { return int32_t(level); });
    by.undo.Set(ZelkW5TalvorUi::TicketsOf, [] { return noTickets; });
    by.undo.Set(ZelkW5TalvorUi::MoneyOf, [] { return money; });
}

std::function<int64_t()> SeasonStage::UnixFrom(int64_t now) const
{
    // The skew so far is part of the start, so only later waits count: with now = 100, a Wait(50)
    // and two real seconds, the function gives 152. It holds the shared skew and not the stage,
    // and so may outlive it.
    const double begin = double(Systems::ZelkLink::Now()) + *_skew;
    return [skew = _skew, begin, now] { return now + int64_t(double(Systems::ZelkLink::Now()) + *skew - begin); };
}

Engine::Routine SeasonStage::KeepTicking()
{
    // The list is read anew each frame, so a module put later is ticked as well. The loop has no
    // end of its own and uses the stage, which must outlive it.
    for (;; co_await Engine::NextFrame())
        for (const auto& module : _modules)
            module->Tick(module->Clock());
}

Engine::Routine SeasonStage::OpensLegacyActivities()
{
    co_await Hands::Click(UI::ZelkW5HudRadar::Instance->RadarButtonRect("Etkinlik"));
    co_await Engine::Seconds(0.8f);
    const auto legacy = _by.client->ui->Activity;
    // Kept in a variable, so that the toggle below runs only on a window that did open, and closes
    // it.
    const bool isOpen = legacy && legacy->Open();
    _by.Check(!ZelkW5TalvorUi::Instance->Center->IsShown() && isOpen, "radar «Etkinlik» → ORİJİNAL etkinlik penceresi");
    co_await _by.Shot("00_kapali");
    if (isOpen)
        legacy->Toggle();
    co_await Engine::Seconds(0.5f);
}

int32_t SeasonStage::Sent(const TalvorModule& module, uint16_t op)
{
    return int32_t(std::ranges::count(module.Sent, op, &TalvorModule::SentRequest::Op));
}

uint16_t SeasonStage::LastId(const TalvorModule& module, uint16_t op)
{
    // Searched from the back, where the newest request stands.
    const auto last = std::ranges::find(module.Sent.rbegin(), module.Sent.rend(), op, &TalvorModule::SentRequest::Op);
    return last == module.Sent.rend() ? 0 : last->Id;
}

std::string SeasonStage::Plain(const std::string& shown)
{
    return std::string(Base::Trim(Engine::Ui::Markup::Trusted(shown).Shown()));
}

bool SeasonStage::Reads(const std::string& shown, const std::string& text)
{
    const std::string plain = Plain(shown);
    // A window may set its labels in capitals, so the upper-case form of the text counts as equal;
    // other differences in case don't.
    return plain == text || plain == UI::ZelkW5Ui::Up(text);
}

bool SeasonStage::Has(const std::vector<std::string>& said, const std::string& text)
{
    return std::ranges::find(said, text) != said.end();
}

bool SeasonStage::HasStart(const std::vector<std::string>& said, const std::string& start)
{
    return std::ranges::any_of(said, [&](const std::string& line) { return line.starts_with(start); });
}

std::string SeasonStage::Task(const Protocol::Game::TalvorTaskInfo& task)
{
    return Base::Format("{0}:{1}/{2}/{3}/{4}", task.Id, task.Period, task.Progress, task.Target, task.State);
}

void SeasonStage::TellActivities(Scenario& by, std::string_view day)
{
    // The day's format is joined into the pattern, so "dd" makes the start {5:dd HH:mm}. A brace
    // in it would break the pattern.
    const std::string line =
        "  etkinlik {0} tür {1} sv {2}-{3} durum {4} {5:" + std::string(day) + " HH:mm}–{6:HH:mm} bilet {7}/{8} kuyrukta {9}";
    for (const auto& each : Talvor::ZelkTalvorEvents::Get()->Info->Activities)
        by.Step(Base::Format(line, each.Id, each.Kind, each.MinLevel, each.MaxLevel, each.State,
                             TalvorModule::Wall(each.StartUnix), TalvorModule::Wall(each.EndUnix), each.TicketItem,
                             each.TicketPrice, each.Queued));
}

void SeasonStage::AddEvents(Scenario& by, const Systems::ZelkModule* module)
{
    constexpr size_t most = 60;
    // Callers pass the result of Get straight in, which can be null when a scenario ends early.
    if (!module)
        return;
    const auto& events = module->Events;
    // With 75 events the loop starts at 15. With fewer than 60 the min makes the start 0, where
    // the unsigned difference would otherwise wrap.
    for (size_t i = events.size() - std::min(events.size(), most); i < events.size(); i++)
        by.steps.push_back("  modül: " + events[i]);
}

}
