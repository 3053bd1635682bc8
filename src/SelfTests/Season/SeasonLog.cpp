/*
 * Listens to the client's network events and to the rewards of the task module, and writes both
 * down as steps of the scenario, keeping the reward sources for later checks.
 */
#include "SelfTests/Season/SeasonLog.h"

#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Client/ZelkGameClient.h"

namespace Zelk::SelfTests {

SeasonLog::SeasonLog(Scenario& by) : _by(by)
{
    by.client->NetEventSeen.Subscribe<&SeasonLog::OnReceived>(this);
    // Asked once: a task module that comes up later isn't heard.
    if (auto* const tasks = Talvor::ZelkTalvorTasks::Get())
        tasks->RewardGiven.Subscribe<&SeasonLog::OnReward>(this);
}

void SeasonLog::OnReceived(const Net::NetEvent& event)
{
    // Speaker 0 marks the lines to keep; chat with another speaker id is dropped.
    if (const auto* const said = event.As<Net::ChatEvent>(); said && said->Chat.SpeakerGlobalId == 0)
        _by.Step("sohbet: " + said->Chat.Text);
}

void SeasonLog::OnReward(const Talvor::TalvorReward& reward)
{
    rewards.push_back(reward.Source);
    _by.Step(Base::Format("14970 {0}: para {1}, deneyim {2}, {3} eşya ({4} kutuya)", reward.Source, reward.Money, reward.Exp,
                          reward.Items.size(), reward.Boxed()));
}

}
