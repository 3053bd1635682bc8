/*
 * Holds what is known of the siege as public fields, with events beside them that tell when to
 * read them again. The private handlers fill the fields from server messages, and the request
 * methods return a refusal when they can't send. A city's scene number also serves as the index
 * into the constant tables, which ties the range and the tables together.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Contest/ContestModule.h"
#include "Features/Contest/ZelkCampTracker.h"
#include "Protocol/Game/Contest/SiegeMessages.h"

#include <map>

namespace Zelk::Contest {

// What is known of one city. City() fills the first four fields by position, so their order
// matters; owner and battle marks arrive later in separate messages.
struct ZelkSiegeCity {
    int32_t Scene = 0;
    std::string Key = {};
    int32_t Type = 0;    // its size class, 1 the largest
    std::string OwnerName = {};
    bool HasOwner = false, InBattle = false;
    uint32_t DefenceCorps = Protocol::Game::SiegeWire::Nobody;

    std::string ToString() const;
};

/// The guilds' war for nine cities: its countdown and outcome, who owns each city, and how its last siege ended.
class ZelkSiege : public ContestModule {
public:
    using SiegeKingInfo = Protocol::Game::SiegeKingInfo;
    using SiegeResultInfo = Protocol::Game::SiegeResultInfo;

    // Both ends belong to the range: 91 - 83 + 1 = 9 scenes, as many as Keys and Types have
    // entries. A change to one needs the others changed too.
    static constexpr int32_t FirstScene = 83, LastScene = 91;
    static constexpr uint16_t ResultPanel = 168;
    static constexpr uint32_t TextNotOccupied = 81721, TextMinutes = 81358, TextFirstStage = 77612, TextSecondStage = 77613;
    static constexpr uint32_t TextNoResult = 81856;
    static constexpr std::array<const char*, 9> Keys = {"HuangJi",    "XiaJiang", "ZhangTai", "KuZhu",     "BeiYuanDuKou",
                                                        "QingYuZhai", "QingLuo",  "NaZhang",  "FanShiGuan"};
    // In the order of Keys: scene 86 gives index 3 and so type 3.
    static constexpr std::array<int32_t, 9> Types = {1, 2, 2, 3, 3, 3, 2, 3, 3};

    explicit ZelkSiege(Systems::ZelkLink& link) : ContestModule(link, {Hears::Property}) {}

    static constexpr bool IsCity(int32_t scene) { return scene >= FirstScene && scene <= LastScene; }
    static std::string CityName(int32_t scene);
    static int32_t TypeOf(int32_t scene) { return IsCity(scene) ? Types[size_t(scene - FirstScene)] : 0; }
    static std::string ScaleText(int32_t type);
    static std::string DefenceText(int32_t weeks);

    // Built from Link, which the base class has already set up by then.
    ZelkCampTracker Camps{Link};
    // To be replaced from outside. BattleIcon and CanReturn call it without a test, so it must not
    // be left empty.
    std::function<uint32_t()> CorpsOf = [] { return 0xFFFFFFFF; };    // the own guild

    // A siege that runs.
    bool CountdownOn = false;
    // Phase 2 is the first stage and 3 the second; PhaseText is empty for other values.
    int32_t CountdownPhase = 0, Countdowns = 0;
    uint32_t CountdownSeconds = 0;
    // The time of arrival by Link.Now(), on the same clock as OutcomeAt, so the two can be
    // compared.
    double CountdownAt = 0;
    std::optional<SiegeKingInfo> LeaderInfo;
    // -1 until the first outcome arrives.
    int32_t LastOutcome = -1, Outcomes = 0;    // 1: victory, 0: defeat
    double OutcomeAt = 0;
    Base::Event<> CountdownChanged, LeaderChanged;
    Base::Event<int32_t> Outcome;

    float SecondsLeft() const;
    std::string PhaseText() const;
    std::string MinutesText() const;
    bool IsOutcomeOfFirstStage() const;

    // Results.
    std::optional<SiegeResultInfo> ShownResult;
    // ShownScene is -1 while no result is open. ResultMessages also counts answers without data,
    // ResultsWithData just those whose data could be parsed.
    int32_t ShownScene = -1, ResultMessages = 0, ResultsWithData = 0;
    Base::Event<> ResultShown;

    int32_t CachedVersion(int32_t scene) const;
    Base::Refusal RequestResult(int32_t scene);
    void CloseResult();

    // The cities.
    std::map<int32_t, ZelkSiegeCity> Cities;
    int32_t OccupyInfoMessages = 0, NameMessages = 0;
    // InfoScene is set when asking, the other values when the answer comes.
    int32_t InfoScene = -1, InfoWeeks = 0, InfoType = 0, InfoMessages = 0;
    std::optional<SiegeKingInfo> Info;    // of InfoScene; none: nobody owns it
    Base::Event<> OccupyChanged, InfoChanged;

    ZelkSiegeCity& City(int32_t scene);
    std::string_view BattleIcon(const ZelkSiegeCity& city) const;
    bool CanReturn() const;
    Base::Refusal RequestCityInfo(int32_t scene);
    Base::Refusal RequestOccupyInfo();
    Base::Refusal ReturnCity(int32_t scene);

    // Buildings, by scene and script id.
    std::map<std::pair<int32_t, uint32_t>, Protocol::Game::BuildingStateMessages::Building> Buildings;
    int32_t BuildingMessages = 0;
    Base::Event<int32_t, uint32_t> BuildingChanged;
    std::string BuildingsText(int32_t scene) const;

    // Carries the texts that Say looks up, for whoever shows rolling messages.
    Base::Event<const std::string&> Roll;
    void Say(uint32_t textId);

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnSiege(const Message& m);
    void OnPicture(const Message& m);
    void OnCountdown(const Message& m);
    void OnLeader(const Message& m);
    void OnResult(const Message& m);
    void OnCityInfo(const Message& m);
    void OnCitiesInBattle(const Message& m);
    void OnOwnerName(const Message& m);
    void OnBuilding(const Message& m);
    Base::Refusal Ask(uint16_t kind, int32_t scene, int32_t version, std::string note);

    // Kept apart from ShownResult, so closing the window doesn't lose the stored copy.
    std::map<int32_t, std::pair<int32_t, SiegeResultInfo>> _results;    // by scene: the newest, with its version
};

}
