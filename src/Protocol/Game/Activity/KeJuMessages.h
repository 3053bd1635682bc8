/*
 * Holds the vocabulary of the exam: the operation numbers of both sides, the rule record and the
 * server's messages. The inline builders pass through Q, which puts the operation first, then two
 * parameters and an optional payload. A rule set travels as the payload of GameRule, and
 * KeJuRule::Parse turns such bytes back into a record. FetchQuestionItem stands apart, with a
 * command of its own.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace KeJuOp {
// The values count up from 0 and are sent as they are, so KeJuPublic is 15. Inserting or
// reordering a name renumbers those after it and changes the protocol.
enum : uint16_t {    // of the server
    IfEnter,
    DirectEnter,
    SortData,
    RewardInfo,
    GameRule,
    CurrentQid,
    NextQid,
    TimeStamp,
    CutErrReturn,
    RightAnswerReturn,
    DoubleItemReturn,
    CheckAnswer,
    GameOver,
    MngInexistence,
    AskOver,
    KeJuPublic
};
// Counting from 1000 keeps these clear of the server's numbers; Quit comes out as 1006.
enum : uint16_t { WantEnter = 1000, SendAnswer, UseCutErr, UseShowAnswer, UseDouble, GetCurrentQid, Quit };    // of the client
}

// GameRule sends the level as its second parameter, so these positions are wire values too.
enum class KeJuFlag : int32_t { XiangShi, HuiShi, DianShi, None };    // the levels of the exam

/// The rules of an exam.
struct KeJuRule : FeatureRecord<KeJuRule> {
    // Parse refuses fewer bytes than this. It must grow along with Fields.
    static constexpr size_t Size = 23;
    static constexpr uint8_t NoLimit = 255;

    uint8_t QuestionNum = 30;
    uint8_t CutErrTotal = 6, ShowRightTotal = 3, DoubleTotal = 3;
    uint8_t ItemPerQuestion = 1;    // helps of all kinds together
    uint8_t CutErrPerQuestion = 1, ShowRightPerQuestion = 1, DoublePerQuestion = 1;
    uint8_t SortNum = 20, GameType = 0;
    uint32_t PrepareTime = 0, ReadTime = 0, AnswerTime = 10000;    // milliseconds

    static std::optional<KeJuRule> Parse(std::string_view bytes);
    std::string ToBytes() const { return ToArray(); }
    void Fields(ArchiveFields& f);
};

/// What the server says in an exam.
namespace KeJuMessages {

SPackMessage Q(uint16_t op, uint16_t p2 = NoPara, uint16_t p3 = NoPara, std::string payload = {});

inline SPackMessage IfEnter(uint16_t unit) { return Q(KeJuOp::IfEnter, NoPara, unit); }
inline SPackMessage GameRule(KeJuFlag keJuFlag, const KeJuRule& rule)
{
    return Q(KeJuOp::GameRule, uint16_t(keJuFlag), NoPara, rule.ToBytes());
}
inline SPackMessage CurrentQid(uint16_t questionId, uint16_t index, uint32_t startTick)
{
    return Q(KeJuOp::CurrentQid, questionId, index, ArchiveExtensions::Pack(startTick));
}
inline SPackMessage TimeStamp(uint32_t ms) { return Q(KeJuOp::TimeStamp, NoPara, NoPara, ArchiveExtensions::Pack(ms)); }
inline SPackMessage CutErrReturn(uint16_t wrongOption, uint16_t questionId)
{
    return Q(KeJuOp::CutErrReturn, wrongOption, questionId);
}
inline SPackMessage RightAnswerReturn(uint16_t rightOption, uint16_t questionId)
{
    return Q(KeJuOp::RightAnswerReturn, rightOption, questionId);
}
inline SPackMessage DoubleItemReturn(uint16_t unit) { return Q(KeJuOp::DoubleItemReturn, NoPara, unit); }
inline SPackMessage CheckAnswer(uint16_t questionId, int32_t score)
{
    // The score is sent in 16 bits, so a negative one goes out as its two's complement: -1 becomes
    // 65535.
    return Q(KeJuOp::CheckAnswer, questionId, uint16_t(score));
}
inline SPackMessage GameOver() { return Q(KeJuOp::GameOver); }
inline SPackMessage MngInexistence() { return Q(KeJuOp::MngInexistence); }
inline SPackMessage Public(uint16_t minutes) { return Q(KeJuOp::KeJuPublic, minutes); }
SPackMessage FetchQuestionItem(uint16_t code, int64_t lastTime);

}

}
