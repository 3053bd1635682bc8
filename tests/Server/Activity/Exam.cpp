/*
 * Leads a player through a row of questions, driven by the client's requests and a short timer. An
 * invitation or the exam's hour lets Begin start, Next asks, Check judges and pays, and Next is
 * called again until the row is done. Sitting holds the state of the running exam, Answers the
 * day's count and the place in the table. Question and answer tables are read through
 * Festival::TableOf, and Begin makes sure of the questions before anything asks for a row.
 */
#include "Server/Activity/Festival.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Items/Bag.h"

#include "Base/Bytes.h"
#include "Base/DateTime.h"
#include "GameData/Tables/AnswerTable.h"
#include "GameData/Tables/QuestionTable.h"
#include "Protocol/Game/Activity/KeJuMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"

// The exam: some questions of the table in a row. The next comes a moment after an answer, or when the client says that the
// time is up. One sits it in its hour or when invited, and answers twenty questions a day.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::AnswerTable;
using Zelk::GameData::Tables::QuestionRow;
using Zelk::GameData::Tables::QuestionTable;

namespace {

constexpr int32_t Score = 10, AnswersADay = 20;
constexpr uint32_t Token = 460012;
constexpr float NextAfterSeconds = 1;
enum TokenCode : uint16_t { HasOne = 2, Given = 5 };

struct Sitting {
    int32_t Questions = 20;
    // Counts from 0 within one exam, and is what the client's answers are matched against.
    int32_t Index = -1;    // -1: no exam
    bool Invited = false, Begun = false, Answered = false, Helped = false;
};

/// What stays when its player leaves the game: nobody is asked again what he has had time to look up.
struct Answers {
    Zelk::Base::DateTime Day;
    int32_t Given = 0;        // on that day
    // Grows from exam to exam and is not reset with the day; Asked wraps it round the table.
    int32_t Question = -1;    // that was asked last
};

struct Hall {
    FeatureClock Clock;
};

bool IsItsHour(GameWorld& world)
{
    return world.More.Get<Hall>().Clock.Between(world, FeatureClock::At(16), FeatureClock::At(17));
}

// Go through here to read the count, as this is where a new day sets it back to 0. The place in
// the table stays.
Answers& AnswersOf(Player& player)
{
    Answers& answers = player.Who.More.Get<Answers>();
    if (player.World.IsNewDay(answers.Day))
        answers.Given = 0;
    return answers;
}

// The flag waits until the client asks to enter; Begin then spends it.
void Invite(Player& player)
{
    player.More.Get<Sitting>().Invited = true;
    player.Send(KeJuMessages::IfEnter(0));
}

// Null when the client data has no such table.
const QuestionTable* Questions(GameWorld& world)
{
    return Festival::TableOf<QuestionTable>(world, QuestionTable::FileName, &QuestionTable::Load);
}

// Valid after Next has run at least once, because Question starts at -1. In a table of 500 rows,
// Question 499 is the last row and 500 the first again.
const QuestionRow& Asked(Player& player)
{
    return Questions(player.World)->Rows.at(size_t(AnswersOf(player).Question % Questions(player.World)->Count()));
}

// The answer table is looked up by the question's Id, not by its row.
uint16_t RightOption(Player& player)
{
    return uint16_t(
        Festival::TableOf<AnswerTable>(player.World, AnswerTable::FileName, &AnswerTable::Load)->Raw(Asked(player).Id));
}

void Next(Player& player)
{
    Sitting& sitting = player.More.Get<Sitting>();
    sitting.Answered = sitting.Helped = false;
    // From -1 the first step gives 0. With 20 questions the indices 0 to 19 are asked, and 20 ends
    // the exam.
    if (++sitting.Index < sitting.Questions) {
        // Moves on when a question is asked, not when it is answered, so quitting and coming back
        // brings a different one.
        AnswersOf(player).Question++;
        return player.Send(
            KeJuMessages::CurrentQid(uint16_t(Asked(player).Id), uint16_t(sitting.Index), uint32_t(player.World.Now)));
    }
    sitting.Index = -1;
    player.Send(KeJuMessages::GameOver());
}

void Begin(Player& player)
{
    Sitting& sitting = player.More.Get<Sitting>();
    // The exchange stands first so that an invitation is spent even within the hour, and also when
    // a test below turns him away.
    const bool admitted = std::exchange(sitting.Invited, false) || IsItsHour(player.World);
    if (!Questions(player.World) || !admitted || AnswersOf(player).Given >= AnswersADay)
        return player.Send(KeJuMessages::MngInexistence());
    sitting.Begun = true;
    Festival::CountIn(player, Festival::Exams);
    KeJuRule rule;
    rule.QuestionNum = uint8_t(sitting.Questions);
    player.Send(KeJuMessages::GameRule(KeJuFlag::XiangShi, rule));
    Next(player);
}

void Check(Player& player, uint16_t option)
{
    const QuestionRow& question = Asked(player);
    const bool right = option == RightOption(player);
    // Shuts out further answers, help and time-up messages until Next clears it.
    player.More.Get<Sitting>().Answered = true;
    // Wrong answers count towards the day as well.
    AnswersOf(player).Given++;
    player.Send(KeJuMessages::CheckAnswer(uint16_t(question.Id), right ? Score : 0));
    if (right) {
        player.Gain(question.Exp);
        Bag::Pay(player, question.Money);
    }
    // The player is found again by id, as he may have left within the second. Quitting clears
    // Answered, and then no next question follows.
    player.World.After(NextAfterSeconds, [&world = player.World, crid = player.Crid] {
        if (Player* const who = world.Find<Player>(crid); who && who->More.Get<Sitting>().Answered)
            Next(*who);
    });
}

// One help for each question, whatever its kind; Next allows it again.
void Help(Player& player, uint16_t kind)
{
    const uint16_t id = uint16_t(Asked(player).Id), right = RightOption(player);
    if (std::exchange(player.More.Get<Sitting>().Helped, true))
        return;
    switch (kind) {
    // Names one wrong option: 2 when the right one is 1, otherwise 1.
    case KeJuOp::UseCutErr: return player.Send(KeJuMessages::CutErrReturn(right == 1 ? 2 : 1, id));
    case KeJuOp::UseShowAnswer: return player.Send(KeJuMessages::RightAnswerReturn(right, id));
    case KeJuOp::UseDouble: return player.Send(KeJuMessages::DoubleItemReturn(0));
    }
}

// Settles quitting and entering first. Beyond that a request matters while a question is open, and
// has to name that question: by its Id when the time is up, by its index for help and answers.
void OnRequest(Player& player, const HPackMessage& request)
{
    Sitting& sitting = player.More.Get<Sitting>();
    if (request.Para1 == KeJuOp::Quit) {
        sitting.Index = -1;
        sitting.Answered = false;
    } else if (sitting.Index < 0 && request.Para1 == KeJuOp::WantEnter) {
        return Begin(player);
    }
    if (sitting.Index < 0 || sitting.Answered)
        return;
    // Either may have been meant for the question before.
    if (request.Para1 == KeJuOp::GetCurrentQid)
        return request.Para2 == Asked(player).Id ? Next(player) : void();
    if (request.Para1 != KeJuOp::SendAnswer)
        return request.Para2 == sitting.Index ? Help(player, request.Para1) : void();
    // Data too short to hold an index reads as -1, which no open question has.
    if (Zelk::Base::LoadOr<int32_t>(request.Data, 0, -1) == sitting.Index)
        Check(player, request.Para2);
}

void OnToken(Player& player, const HPackMessage&)
{
    // Nothing is given to somebody who holds one already. HasOne is also the answer when giving
    // fails.
    const bool given = Bag::Count(player.Who, Token) == 0 && Bag::GiveAll(player, Token, 1);
    player.Send(KeJuMessages::FetchQuestionItem(given ? Given : HasOne, Zelk::Base::DateTime::UtcNow().UnixSeconds()));
}

void OnExamCommand(Player& player, const GmWords& words)    // "davet", "soru N", "sayi N", "temizle", "saat"
{
    Sitting& sitting = player.More.Get<Sitting>();
    const std::string what = words.Text(0);
    if (what == "davet") {
        Invite(player);
        return player.Tell("davet gönderildi");
    }
    if (what == "soru") {
        // At most 254, so that the number fits the single byte that Begin sends in the rule.
        sitting.Questions = std::clamp(words.Int(1), 1, 254);
    } else if (what == "sayi") {
        AnswersOf(player).Given = words.Int(1);
    } else if (what == "temizle") {
        sitting = {};
        // The place in the table goes back to -1 too, so the next exam starts at the first row.
        player.Who.More.Get<Answers>() = {};
    }
    // The other words are passed to the clock as well, and the state is told whatever it makes of
    // them.
    player.World.More.Get<Hall>().Clock.Obey(player.World, words);
    player.Tell(Zelk::Base::Format("keju bayrak=0 pencere={0} birim={1} sayaç={2} soru={3}/{4}", int32_t(IsItsHour(player.World)),
                                   int32_t(sitting.Begun), AnswersOf(player).Given, sitting.Index + 1, sitting.Questions));
}

const Area exam("Exam", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUESTION_GAME_INFO, OnRequest},
                                      {FmiCmd::FMI_CTOS_ER_SIMP_QUESTION_GAME_INFO, OnRequest},
                                      {FmiCmd::FMI_CTOS_FETCH_QUESTION_ITEM, OnToken}},
                         .GmCommands = {{".keju", OnExamCommand}},
                         .Choices = {{Festival::Master, Festival::ForExam, [](Player& player, Npc&) {
                                          // Being invited by him admits the player outside the
                                          // hour too, once his client asks to enter.
                                          Talks::End(player);
                                          Invite(player);
                                      }}}});

}

}
