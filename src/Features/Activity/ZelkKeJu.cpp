/*
 * Runs the player's side of a quiz exam. OnEvent hands server messages to OnExam, which moves the
 * state from invitation to rules to questions to the end, while the request methods check that
 * state and send through Link.Raw. Rules fill the help counts, a question message restarts the
 * clock, and a help is counted as used when the server's reply comes, not when it is asked for.
 * _sent carries the chosen option from Answer to OnChecked, where it is joined with the score.
 * Quitting, game over and leaving the world all go through ResetExam.
 */
#include "Features/Activity/ZelkKeJu.h"

#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::KeJu {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;

namespace {

constexpr uint16_t Request = FmiCmd::FMI_CTOS_ER_QUESTION_GAME_INFO;

// A total equal to NoLimit becomes -1, which Spend leaves alone and which never equals the 0 that
// the CanUse methods read as none left.
int32_t UsesOf(uint8_t total) { return total == KeJuRule::NoLimit ? ZelkKeJu::Unlimited : total; }
bool Within(int32_t used, uint8_t limit) { return limit == KeJuRule::NoLimit || used < limit; }
// Takes one use away and returns what is left: 3 becomes 2, while 0 and the -1 of Unlimited stay
// as they are.
int32_t Spend(int32_t& left) { return left -= left > 0; }

}

std::string ZelkKeJuAnswer::ToString() const
{
    return Format("soru {0} (#{1}) seçenek {2} → {3}", Label, QuestionId, Option,
                  Right() ? Format("doğru {0}{1}", Score, Doubled ? " ×2" : "") : "yanlış");
}

float ZelkKeJu::TimeLeft() const
{
    // The rule gives milliseconds, the link's clock runs in seconds. With 20000 ms and 5 s gone
    // this is 15; past the end it stays at 0.
    const float whole = float(AnswerTimeMs()) / 1000;
    return Asking() ? std::clamp(float(whole - (Link.Now() - QuestionStartedAt)), 0.0f, whole) : 0;
}

bool ZelkKeJu::PerQuestionOk() const
{
    // The three kinds share one limit, and the two flags count as 0 or 1. Two cuts and a shown
    // answer make 3, so a limit of 3 refuses a further help. Without a rule nothing is refused
    // here.
    return !Rule || Within(_cutsThisQuestion + UsedShowThisQuestion + UsedDoubleThisQuestion, Rule->ItemPerQuestion);
}

int32_t ZelkKeJu::CanUseCutErr() const
{
    if (!PerQuestionOk())
        return TooManyHelps;
    // Cutting may be repeated within one question up to its own limit, unlike the other two helps,
    // which a flag holds to one use.
    if (Rule && !Within(_cutsThisQuestion, Rule->CutErrPerQuestion))
        return UsedAlready;
    // Having none left is told before having answered; CanUseShowAnswer tests these two the other
    // way round, so the player may be told a different reason.
    return CutErrLeft == 0 ? NoneLeft : AnsweredCurrent ? AfterAnswer : MayUse;
}

int32_t ZelkKeJu::CanUseShowAnswer() const
{
    if (!PerQuestionOk())
        return TooManyHelps;
    if (UsedShowThisQuestion)
        return UsedAlready;
    return AnsweredCurrent ? AfterAnswer : ShowAnswerLeft == 0 ? NoneLeft : MayUse;
}

int32_t ZelkKeJu::CanUseDouble() const
{
    if (!PerQuestionOk())
        return TooManyHelps;
    if (UsedDoubleThisQuestion)
        return UsedAlready;
    return DoubleLeft == 0 ? NoneLeft : AnsweredCurrent ? AfterAnswer : MayUse;
}

// ---- requests

Refusal ZelkKeJu::AcceptInvite()
{
    if (!Link.InWorld)
        return "oyunda değil";
    // The invitation is used up even when the next check refuses, so a new one can be raised
    // later.
    Invited = false;
    if (InExam)
        return "zaten sınavda";
    Link.Raw(Request, KeJuOp::WantEnter, None, None, {}, "4576 {1000} sınava gir");
    return {};
}

void ZelkKeJu::DeclineInvite()
{
    Invited = false;
    Ev("davet reddedildi");
}

Refusal ZelkKeJu::Answer(int32_t option)
{
    if (!Asking())
        return "soru yok";
    if (option < 1 || option > 6)
        return "seçenek 1–6";
    if (AnsweredCurrent)
        return "bu soru cevaplandı";
    // A question that the table doesn't know passes with just the 1 to 6 check; a known one with 4
    // options refuses option 5.
    if (const QuestionRow* const row = Current(); row && option > row->OptionCount())
        return Format("bu soruda {0} seçenek var", row->OptionCount());
    // Set before the server replies, so a second answer to this question is refused meanwhile.
    // ClearQuestion lifts it.
    AnsweredCurrent = true;
    _sent = {Label, CurrentQid, option};
    // Options go out counted from 1 but the question's place from 0: option 2 of question 3 sends
    // 2 and packs 2.
    Link.Raw(Request, KeJuOp::SendAnswer, uint16_t(option), None, ArchiveExtensions::Pack(Label - 1),
             Format("4576 {{1001, {0}}} + sıra {1} (soru #{2})", option, Label - 1, CurrentQid));
    return {};
}

Refusal ZelkKeJu::UseCutErr() { return UseHelp(KeJuOp::UseCutErr, CanUseCutErr(), "yanlış ele"); }
Refusal ZelkKeJu::UseShowAnswer() { return UseHelp(KeJuOp::UseShowAnswer, CanUseShowAnswer(), "cevabı göster"); }
Refusal ZelkKeJu::UseDouble() { return UseHelp(KeJuOp::UseDouble, CanUseDouble(), "çift puan"); }

Refusal ZelkKeJu::UseHelp(uint16_t op, int32_t code, std::string_view name)
{
    if (!Asking())
        return "soru yok";
    // The code was worked out by the caller just before. Nothing is spent here; OnHelp lowers the
    // count when the server confirms.
    if (code != MayUse)
        return Refusal::Told(HelpText(code));
    Link.Raw(Request, op, uint16_t(Label - 1), None, {}, Format("4576 {{{0}}} {1} (sıra {2})", op, name, Label - 1));
    return {};
}

void ZelkKeJu::Quit()
{
    if (!Link.InWorld)
        return;
    Link.Raw(Request, KeJuOp::Quit, None, None, {}, "4576 {1006} sınavdan çık");
    // The exam ends here without waiting for a reply, and before Ended is raised, so listeners
    // already see InExam as false.
    ResetExam();
    Ended.Raise();
}

Refusal ZelkKeJu::FetchToken()
{
    if (!Link.InWorld)
        return "oyunda değil";
    // Drops the code of an earlier request, so -1 stands until OnToken brings the new one.
    TokenCode = -1;
    Link.Raw(FmiCmd::FMI_CTOS_FETCH_QUESTION_ITEM, None, None, None, {}, "4699 bilgi yarışması jetonu");
    return {};
}

void ZelkKeJu::Tick(double now)
{
    // With 20000 ms and a start at 100, a tick at 120 still returns and one just after it asks the
    // server. _timeoutSent keeps later ticks from asking again for the same question.
    if (!Asking() || _timeoutSent || now - QuestionStartedAt <= float(AnswerTimeMs()) / 1000)
        return;
    _timeoutSent = true;
    TimeoutRequests++;
    Link.Raw(FmiCmd::FMI_CTOS_ER_SIMP_QUESTION_GAME_INFO, KeJuOp::GetCurrentQid, uint16_t(CurrentQid), None, {},
             Format("4717 {{1005, {0}}} süre doldu", CurrentQid));
}

// ---- what the server says

void ZelkKeJu::ClearQuestion()
{
    AnsweredCurrent = UsedShowThisQuestion = UsedDoubleThisQuestion = _timeoutSent = false;
    HiddenOptions.clear();
    _cutsThisQuestion = 0;
    RevealedRight = -1;
}

void ZelkKeJu::ResetExam()    // rules and totals stay, to be looked at
{
    InExam = false;
    // Asking is false from here on, which stops answers, helps and the timeout request.
    CurrentQid = -1;
    Label = 0;
    ClearQuestion();
}

void ZelkKeJu::OnLeftWorld()
{
    ResetExam();
    Invited = false;
}

void ZelkKeJu::OnEvent(const Net::NetEvent& e)
{
    if (const auto* m = Is(e, FmiCmd::FMI_STOC_QUESTION_GAME_RETURN))
        OnExam(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_FETCH_QUESTION_ITEM)))
        OnToken(*m);
}

void ZelkKeJu::OnExam(const SPackMessage& m)
{
    switch (m.Para1) {
    case KeJuOp::IfEnter:
        // An invitation repeated while one is open, or during an exam, is dropped, so Invite isn't
        // raised twice for it.
        if (InExam || Invited)
            return;
        Invited = true;
        InviteUnit = m.Para3;
        Ev(Format("13822 {{0}} davet (birim {0})", InviteUnit));
        return Invite.Raise();
    case KeJuOp::GameRule: return OnRules(m);
    case KeJuOp::CurrentQid: return OnQuestion(m);
    // Moves the number ahead of the question itself. CurrentQid still holds the old id, so
    // OnQuestion sees a new id as a change and clears the marks.
    case KeJuOp::NextQid: Label = m.Para3 + 1; return;
    case KeJuOp::TimeStamp:
        if (m.Data.size() == 4)
            Ev(Format("13822 {{7}} zaman {0} ms", ArchiveReader(m.Data).U32()));
        return;
    case KeJuOp::CutErrReturn:
    case KeJuOp::RightAnswerReturn:
    case KeJuOp::DoubleItemReturn: return OnHelp(m);
    case KeJuOp::CheckAnswer: return OnChecked(m);
    case KeJuOp::GameOver:
        GameOver = true;
        GameOverCount++;
        Ev(Format("13822 {{12}} sınav bitti: puan {0}, {1} cevap", TotalScore, AnswerLog.size()));
        // ResetExam leaves GameOver, the score and the log alone, so the listeners of Ended can
        // still read the result.
        ResetExam();
        return Ended.Raise();
    case KeJuOp::MngInexistence: {
        InexistenceCount++;
        const std::string text = Game::ZelkTexts::ByKey("DIALOG_ZHENGLIAOSHI_0325_1012_5422");
        Systems::Remember(RollTexts, text);
        Ev("kayan yazı: " + text);
        return Roll.Raise(text);
    }
    case KeJuOp::KeJuPublic:
        PublicCount++;
        LastPublicMinutes = m.Para2;
        return;
    }
}

void ZelkKeJu::OnRules(const SPackMessage& m)
{
    const auto rule = KeJuRule::Parse(m.Data);
    if (!rule)
        return Ev("13822 {4} kural okunamadı", true);
    // Nothing was touched before this point, so an unreadable message keeps the former rule and
    // counts.
    Rule = rule;
    GameType = m.Para2;
    Invited = GameOver = false;
    InExam = true;
    CutErrLeft = UsesOf(rule->CutErrTotal);
    ShowAnswerLeft = UsesOf(rule->ShowRightTotal);
    DoubleLeft = UsesOf(rule->DoubleTotal);
    TotalExp = TotalMoney = TotalPearl = TotalPrestige = TotalScore = 0;
    AnswerLog.clear();
    Ev(Format("13822 {{4}} kural: {0} soru, süre {1} ms, yanlış ele/cevap göster/çift puan {2}/{3}/{4}", rule->QuestionNum,
              rule->AnswerTime, CutErrLeft, ShowAnswerLeft, DoubleLeft));
    ExamStarted.Raise();
}

void ZelkKeJu::OnQuestion(const SPackMessage& m)
{
    // The same question told again keeps its answer mark, hidden options and helps; just its clock
    // starts anew. Compare before the two fields are overwritten below, or no change would be
    // seen.
    if (m.Para2 != CurrentQid || m.Para3 + 1 != Label)
        ClearQuestion();
    CurrentQid = m.Para2;
    Label = m.Para3 + 1;
    ServerTick = m.Data.size() >= 4 ? ArchiveReader(m.Data).U32() : 0;
    QuestionStartedAt = Link.Now();
    Ev(Format("13822 {{5}} soru {0}: #{1}", Label, CurrentQid));
    QuestionChanged.Raise();
}

void ZelkKeJu::OnHelp(const SPackMessage& m)
{
    if (m.Para1 == KeJuOp::CutErrReturn) {
        _cutsThisQuestion++;
        HiddenOptions.insert(m.Para2);
        // Spend inside the log text is what takes the use away. Dropping or moving the log line
        // without it would leave CutErrLeft unchanged; the two branches below work the same way.
        Ev(Format("13822 {{8}} yanlış ele: seçenek {0} gizlendi (kalan {1})", m.Para2, Spend(CutErrLeft)));
    } else if (m.Para1 == KeJuOp::RightAnswerReturn) {
        UsedShowThisQuestion = true;
        RevealedRight = m.Para2;
        Ev(Format("13822 {{9}} cevabı göster: doğru {0} (kalan {1})", m.Para2, Spend(ShowAnswerLeft)));
    } else {
        UsedDoubleThisQuestion = true;
        Ev(Format("13822 {{10}} çift puan (kalan {0})", Spend(DoubleLeft)));
    }
    HelpChanged.Raise();
}

void ZelkKeJu::OnChecked(const SPackMessage& m)
{
    ZelkKeJuAnswer answer = _sent;
    // When the message names no question, the id kept by Answer stands and no rewards are added.
    const bool named = m.Para2 != None;
    if (named)
        answer.QuestionId = m.Para2;
    answer.Doubled = UsedDoubleThisQuestion;
    // Para3 is read as signed, so 65535 means -1 and gives 0 points. With the double help, 10
    // becomes 20.
    answer.Score = std::max<int32_t>(0, int16_t(m.Para3)) * (answer.Doubled ? 2 : 1);
    // Added in 64 bits and held at INT32_MAX, so a long sum can't turn negative.
    TotalScore = int32_t(std::min<int64_t>(int64_t(TotalScore) + answer.Score, INT32_MAX));
    // Rewards come from the question table, not from the message, and need a right answer to a
    // named question that has a row.
    if (const QuestionRow* const row = named && answer.Right() ? Questions().Find(m.Para2) : nullptr) {
        TotalExp += std::max(0, row->Exp);    // an empty cell reads as -1
        TotalMoney += std::max(0, row->Money);
        TotalPearl += std::max(0, row->Pearl);
        TotalPrestige += std::max(0, row->Prestige);
    }
    AnswerLog.push_back(answer);
    Ev(Format("13822 {{11}} {0}; toplam puan {1}", answer.ToString(), TotalScore));
    Answered.Raise(answer);
}

void ZelkKeJu::OnToken(const SPackMessage& m)
{
    TokenCode = m.Para1;
    // Fewer than 8 bytes means no time was sent; 0 then also keeps it out of the log text.
    TokenTime = m.Data.size() >= 8 ? int64_t(ArchiveReader(m.Data).U64()) : 0;
    const std::string text = TokenText(TokenCode);
    Ev(Format("13858 {{{0}}} {1}{2}", TokenCode, text.empty() ? "(metin yok)" : text,
              TokenTime ? Format(" (zaman {0})", TokenTime) : ""));
    Tell(UI::ZelkNotice::Kind::Modal, "sinav", text, UI::ZelkNotice::Key(TokenTextId(TokenCode), "I.SINAV_JETON.SONUC"));
    TokenResult.Raise(TokenCode);
}

}
