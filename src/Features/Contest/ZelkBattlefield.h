#pragma once

#include "Features/Contest/ContestModule.h"
#include "Features/Contest/ZelkCampTracker.h"
#include "Protocol/Game/Contest/RankMessages.h"

namespace Zelk::Contest {

/// The battlefield of the red and the blue camp: its notices, the player's score and the report.
class ZelkBattlefield : public ContestModule {
public:
    static constexpr int32_t Scene = 57;
    // Signing up, as the server presents it.
    static constexpr uint32_t ApplyNpc = 649817, ApplyItem = 590411;
    static constexpr Base::Vec2 ApplyNpcPos = {529, 706};
    static constexpr uint32_t TxtJoin = 17239, TxtApplyAsk = 75707, TxtRed = 75708, TxtBlue = 75709, TxtApplied = 75706;

    explicit ZelkBattlefield(Systems::ZelkLink& link) : ContestModule(link, {Hears::Property}) {}

    ZelkCampTracker Camps{Link};
    int32_t SelfCamp() const { return Camps.SelfCamp(); }
    static std::string_view CampName(int32_t camp);

    // Notices.
    std::deque<int32_t> Codes;    // of this stay, the last thousand
    int32_t LastCode = -1;
    int32_t ScoreTotal = 0, ScoreChange = 0, ScoreMessages = 0;
    std::string LastScoreText;
    std::deque<std::string> RollTexts;    // the last 50
    Base::Event<> ScoreChanged;
    Base::Event<int32_t> Info;
    Base::Event<const std::string&> Roll, ChatLine;

    int32_t Count(int32_t code) const { return int32_t(std::ranges::count(Codes, code)); }
    static uint32_t TextOf(int32_t code);    // 0: nothing is said
    static std::string ScoreText(bool consumed, int32_t change);

    // The report.
    bool RankingButton = false, ReportOpen = false;
    std::optional<Protocol::Game::ZcRealTimeInfo> Report;
    int32_t Reports = 0;
    Base::Event<> ReportChanged;

    bool QueryReport(bool force);
    void ShowReport(bool show);

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnReport(const Message& m);
    void OnNotice(const Message& m);
    void OnScore(const Message& m);

    double _lastQuery = -100;
};

}
