/*
 * Turns exam rules into bytes and back through one field list, and builds the exam's replies and
 * the answer to fetching a question item.
 */
#include "Protocol/Game/Activity/KeJuMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game {

void KeJuRule::Fields(ArchiveFields& f)
{
    // The leading zero byte is part of Size: 1 + 10 single bytes + 3 times 4 bytes = 23.
    f.Constant(uint8_t(0));
    f(QuestionNum, CutErrTotal, ShowRightTotal, DoubleTotal, ItemPerQuestion, CutErrPerQuestion, ShowRightPerQuestion,
      DoublePerQuestion, SortNum, GameType, PrepareTime, ReadTime, AnswerTime);
}

std::optional<KeJuRule> KeJuRule::Parse(std::string_view bytes)
{
    return bytes.size() < Size ? std::nullopt : std::optional(FromBytes(bytes));
}

SPackMessage KeJuMessages::Q(uint16_t op, uint16_t p2, uint16_t p3, std::string payload)
{
    return {FmiCmd::FMI_STOC_QUESTION_GAME_RETURN, op, p2, p3, std::move(payload)};
}

SPackMessage KeJuMessages::FetchQuestionItem(uint16_t code, int64_t lastTime)
{
    // Codes other than 2 and 5 drop lastTime and send no payload.
    const bool tellsTime = code == 2 || code == 5;
    return {FmiCmd::FMI_STOC_FETCH_QUESTION_ITEM, code, NoPara, NoPara, tellsTime ? ArchiveExtensions::Pack(lastTime) : ""};
}

}
