#pragma once

#include "Game/Modules/ZelkModule.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Protocol/Game/Contest/OccupyMessages.h"

namespace Zelk::Social {

/// Guilds fight for the post of a territory's keeper: words the server's reports, and keeps the sides and the scores.
class ZelkOccupy : public Systems::ZelkModule {
public:
    using Kind = UI::ZelkUiNotify::Kind;

    static constexpr uint16_t TypeEngagement = 0, TypeEnterFb = 1, TypeFetchAward = 2, TypeFunClosed = 3, TypePublicMsg = 4;
    static constexpr uint16_t TypeScoreList = 5, TypePersonScore = 6, TypeStartInfo = 7;
    static constexpr uint16_t PubEngageNpc = 0, PubStartTips30 = 1, PubStartTips0 = 2, PubGetScore = 3, PubKillFlag = 4;
    static constexpr uint16_t PubBeKillFlag = 5, PubDefendSuccess = 6, PubDefendFailed = 7, PubAttackSuccess = 8,
                              PubAttackFailed = 9;
    static constexpr uint16_t PubBossAppearStr = 10, PubBossAppearId = 11, PubDraw = 12;
    static constexpr uint32_t AwardText = 59475, NoCorps = UINT32_MAX;

    explicit ZelkOccupy(Systems::ZelkLink& link);

    uint32_t DefendCorps = NoCorps;
    std::array<uint32_t, 3> AttackCorps = {NoCorps, NoCorps, NoCorps};
    std::vector<Protocol::Game::OccupyScoreRow> ScoreRows;
    std::deque<std::pair<Kind, std::string>> Lines;    // the last 200 that were said

    // Where the words come from.
    std::function<std::string(uint32_t id)> Text, CorpsName, NpcName;
    std::function<std::string(std::string_view key)> Key;
    std::function<std::string(int32_t index)> GateName = &SortedGateName;
    std::function<std::string(int64_t copper)> Money;
    static std::string SortedGateName(int32_t index);    // from 1

    Base::Event<> StartInfoChanged;
    Base::Event<uint16_t> ResultShown;
    Base::Event<uint16_t, uint16_t, std::string_view> ScoreListArrived;
    Base::Event<uint16_t, uint16_t, uint16_t> PersonalScoreArrived;    // kills, deaths, score
    Base::Event<const std::string&> Published;


protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    // The line of a report; none when it has none, or its payload doesn't fit.
    std::optional<std::string> Refusal(const Message& m) const;
    std::optional<std::string> PublicLine(const Message& m) const;
    std::optional<std::string> SidesLine(const Message& m) const;
    std::optional<std::string> ResultLine(const Message& m) const;
    std::optional<std::string> ScoredResultLine(const Message& m) const;

    void OnPublic(const Message& m);
    void OnScoreList(const Message& m);
    void OnStartInfo(const Message& m);
    void Show(Kind kind, const std::string& text, const std::string& key);
    std::string Guild(uint32_t id) const;    // its name, fit to stand in a text with codes
};

}
