#pragma once

#include "Features/Season/TalvorModule.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

/// The season without a server: modules on a silent link stand in for the running ones until the scenario ends, and hear what it
/// injects. Their clock can be put forward.
///
///     SeasonStage season(*this, {.Level = 42});
///     auto& tasks = season.Put<Talvor::ZelkTalvorTasks>();
///     tasks.Inject(TalvorTaskMessages::Board(0, SeasonStage::LastId(tasks, TalvorTasksOp::Board), 0, board));
class SeasonStage {
public:
    struct Player {
        uint32_t GlobalId = 900001;
        std::string Name = "Gökçe";
        uint8_t Level = 42, Profession = 9;
        uint32_t Crid = 1;
    };
    SeasonStage(Scenario& by, const Player& player);

    template <typename Module>
    Module& Put()
    {
        auto module = std::make_unique<Module>(Link);
        Module& put = *module;
        put.AutoProbe = false;
        put.Clock = [skew = _skew] { return Systems::ZelkLink::Now() + float(*skew); };
        _by.undo.Set(Module::Current, &put);
        _modules.push_back(std::move(module));
        return put;
    }
    void Wait(double seconds) { *_skew += seconds; }    // as the modules see it, at once
    void WaitUntil(const Talvor::TalvorModule& module, int64_t unix) { Wait(double(unix - module.ServerNow())); }
    std::function<int64_t()> UnixFrom(int64_t now) const;    // a server's time that is `now` at this moment
    Engine::Routine KeepTicking();                           // every frame, for modules that follow their clock

    /// Without a season on the server, the radar's button opens the legacy window of activities.
    Engine::Routine OpensLegacyActivities();

    Systems::ZelkLink Link{"sezon", {}};

    static int32_t Sent(const Talvor::TalvorModule& module, uint16_t op);
    static uint16_t LastId(const Talvor::TalvorModule& module, uint16_t op);    // of the last such request; 0: none

    // What the windows show.
    static bool Reads(const std::string& shown, const std::string& text);    // in capitals, too
    static std::string Plain(const std::string& shown);                      // without tags
    static bool Has(const std::vector<std::string>& said, const std::string& text);
    static bool HasStart(const std::vector<std::string>& said, const std::string& start);
    static std::string Task(const Protocol::Game::TalvorTaskInfo& task);    // "1:1/3/10/0": id, period, progress, target, state

    // On a server.
    static void AddEvents(Scenario& by, const Systems::ZelkModule* module);    // its last ones, to the report
    static void TellActivities(Scenario& by, std::string_view day = "dd");     // what the server offers, and when

private:
    Scenario& _by;
    std::shared_ptr<double> _skew = std::make_shared<double>(0);
    std::vector<std::unique_ptr<Talvor::TalvorModule>> _modules;
};

}
