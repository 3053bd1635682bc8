/*
 * Holds the state of a quiz exam and the answers that the server has checked. Fields and events
 * are public, so callers can read the exam and subscribe to its changes, while the handlers that
 * move it along stay private. The CanUse methods return HelpCode values, and the Use methods send
 * or refuse by those same codes. Marks for one question are cleared when another comes, whereas
 * Rule, the totals and AnswerLog last until new rules arrive.
 */
#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "GameData/Tables/AnswerTable.h"
#include "GameData/Tables/QuestionTable.h"
#include "Protocol/Game/Activity/KeJuMessages.h"

#include <set>

namespace Zelk::KeJu {

using GameData::Tables::QuestionRow;

/// An answer that the server has checked.
struct ZelkKeJuAnswer {
    int32_t Label = 0, QuestionId = -1, Option = -1;
    int32_t Score = 0;
    bool Doubled = false;

    // OnChecked raises negative scores to 0, so a wrong answer and one worth nothing look the
    // same.
    bool Right() const { return Score > 0; }
    std::string ToString() const;
};

/// The quiz exam: an invitation, the rules, then one question after another against the clock.
class ZelkKeJu : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t TokenItem = 460012, Unlimited = -1;
    // UseHelp sends on MayUse alone and turns the other codes into a refusal through HelpText.
    enum HelpCode : int32_t { AfterAnswer = -4, UsedAlready = -2, TooManyHelps = -1, NoneLeft = 0, MayUse = 1 };

    // ---- Questions and texts: ZelkKeJu.Texts.cpp
    static const GameData::Tables::QuestionTable& Questions();
    static const GameData::Tables::AnswerTable& Answers();
    static const std::string& Source();
    static std::optional<std::string> TryQuestionText(uint32_t textId);
    static std::string QuestionText(int32_t textId);
    static std::string InviteText();
    static std::string QuitConfirmText();
    static std::string TokenName();
    static std::string HelpText(int32_t code);
    static uint32_t TokenTextId(int32_t code);
    static std::string TokenText(int32_t code);

    // ---- The exam: ZelkKeJu.cpp
    bool Invited = false;
    uint16_t InviteUnit = 0;
    bool InExam = false, GameOver = false;
    int32_t GameType = 0;
    std::optional<Protocol::Game::KeJuRule> Rule;

    // -1 means no question is open; Asking and Current both test for that.
    int32_t CurrentQid = -1;
    int32_t Label = 0;    // the number of the question, from 1 on
    // In seconds of the link's clock, taken when the question message arrives, so TimeLeft and
    // Tick don't depend on ServerTick.
    double QuestionStartedAt = 0;
    uint32_t ServerTick = 0;
    bool AnsweredCurrent = false;
    // 0 is used up and Unlimited is -1, so test against 0 and not with "greater than".
    int32_t CutErrLeft = 0, ShowAnswerLeft = 0, DoubleLeft = 0;
    bool UsedShowThisQuestion = false, UsedDoubleThisQuestion = false;
    // Filled by the server's replies to the cut help. A repeated option is kept once, though it
    // still counts as a cut.
    std::set<int32_t> HiddenOptions;
    int32_t RevealedRight = -1;

    int32_t TotalScore = 0;
    int64_t TotalExp = 0, TotalMoney = 0, TotalPearl = 0, TotalPrestige = 0;
    std::vector<ZelkKeJuAnswer> AnswerLog;
    int32_t InexistenceCount = 0, PublicCount = 0, GameOverCount = 0, TimeoutRequests = 0;
    int32_t LastPublicMinutes = -1;
    int32_t TokenCode = -1;
    int64_t TokenTime = 0;
    std::vector<std::string> RollTexts;    // the last 50

    Base::Event<> Invite, ExamStarted, QuestionChanged, HelpChanged, Ended;
    Base::Event<const ZelkKeJuAnswer&> Answered;
    Base::Event<int32_t> TokenResult;
    Base::Event<const std::string&> Roll;

    // Null without an open question or when the table has no such row, so test before use.
    const QuestionRow* Current() const { return CurrentQid < 0 ? nullptr : Questions().Find(CurrentQid); }
    // Before the rules arrive this is the default of KeJuRule.
    uint32_t AnswerTimeMs() const { return Rule.value_or(Protocol::Game::KeJuRule()).AnswerTime; }
    float TimeLeft() const;    // seconds
    bool PerQuestionOk() const;
    int32_t CanUseCutErr() const;
    int32_t CanUseShowAnswer() const;
    int32_t CanUseDouble() const;

    Base::Refusal AcceptInvite();
    void DeclineInvite();
    Base::Refusal Answer(int32_t option);    // 1 to 6
    Base::Refusal UseCutErr();
    Base::Refusal UseShowAnswer();
    Base::Refusal UseDouble();
    void Quit();
    Base::Refusal FetchToken();

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using SPackMessage = Protocol::Game::SPackMessage;

    // Both parts are needed: after OnRules the exam is on, but a first question may still be
    // missing.
    bool Asking() const { return InExam && CurrentQid >= 0; }
    Base::Refusal UseHelp(uint16_t op, int32_t code, std::string_view name);
    void ClearQuestion();
    void ResetExam();
    void OnExam(const SPackMessage& m);
    void OnRules(const SPackMessage& m);
    void OnQuestion(const SPackMessage& m);
    void OnHelp(const SPackMessage& m);
    void OnChecked(const SPackMessage& m);
    void OnToken(const SPackMessage& m);

    // Counted from the server's replies and compared with the limits for one question.
    int32_t _cutsThisQuestion = 0;
    bool _timeoutSent = false;
    ZelkKeJuAnswer _sent;    // the last answer
};

}
