/*
 * Plays the exam from token to pay, after local checks of the question tables and message bytes.
 * Play fixes the order: a token, a refusal outside the hour, one full sitting, a refusal at the
 * cap, then a second sitting that is quit. The steps of a sitting share the client's KeJu state,
 * and each takes up the question where the one before left off, so they can't be reordered. A step
 * typically notes a counter or log size, sends a request, waits for the value to change and marks
 * the result under a short flag.
 */
#include "Features/Activity/ZelkKeJu.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Hands.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using KeJu::ZelkKeJu;
using KeJu::ZelkKeJuAnswer;

namespace {

/// The exam: its token, its hour, the helps, a question without an answer, the pay, and how often a day one may sit it.
class ExamTest final : public CraftPart {
    Routine Play() override;
    void KeJuUnit();
    Routine Token();
    Routine Refused(std::string what, std::string_view flag);
    Routine Sit();
    Routine KjWaitQuestion(int32_t label);
    Routine KjAnswer(bool right);
    Routine Double();
    Routine ShowRight();
    Routine CutWrong();
    Routine RunOut();
    Routine Finish();
    Routine QuitAnother();

    ZelkKeJu& K() const { return *SA->KeJu; }
    UI::ZelkKeJuUi& Window() const { return *client->ui->KeJu; }
    // Options are numbered from 1. The lookup goes by the current question id, so the result holds
    // for that question alone and has to be asked for again once the label moves on.
    int32_t RightOption() const { return ZelkKeJu::Answers().Raw(K().CurrentQid); }
    std::string Last() const { return K().AnswerLog.empty() ? "cevap yok" : K().AnswerLog.back().ToString(); }
};

const SocialPart::Entry<ExamTest> examTest("keju");

Routine ExamTest::Play()
{
    co_await Begin([this] { KeJuUnit(); }, ".keju", "keju bayrak");
    co_await Gm(".keju temizle", "keju bayrak");
    // Noon lies outside the exam's hour. The token is fetched before the entry is tried, so the
    // refusal that follows is about the hour and not about a missing token.
    co_await Gm(".keju saat 12:00", "pencere=0");
    co_await Wipe({ZelkKeJu::TokenItem});
    co_await Token();
    co_await Refused("pencere dışı giriş", "outside");
    co_await Gm(".keju saat 16:00:20", "pencere=1");
    // Taken before the sitting starts, because the pay is proved by a rise over this value and not
    // by a fixed sum.
    const int64_t money = Mine().BoundMoney;
    co_await Sit();
    if (!K().InExam)
        co_return;
    co_await Double();
    co_await ShowRight();
    co_await CutWrong();
    co_await RunOut();
    co_await Finish();
    co_await WaitFor([&] { return Mine().BoundMoney > money; }, 4, "bağlı para ödendi");
    Mark("paid", Mine().BoundMoney > money, Format("ödül: bağlı para {0} → {1}", money, Mine().BoundMoney));
    // Puts the counter at the full 20 answers while the clock still stands inside the hour, so the
    // next refusal comes from the cap.
    co_await Gm(".keju sayi 20", "sayaç=20");
    co_await Refused("20 cevaptan sonra yeniden giriş", "cap");
    // The counter must be cleared again, since QuitAnother enters through Sit and the cap would
    // keep it out.
    co_await Gm(".keju temizle", "keju bayrak");
    co_await QuitAnother();
    co_await Gm(".keju saat off", "keju bayrak");
    co_await Wipe({ZelkKeJu::TokenItem});
    Mark("restored", Mine().CountInBag(ZelkKeJu::TokenItem) == 0, "temizlik: saat off, sayaç 0, 令牌 silindi");
}

void ExamTest::KeJuUnit()
{
    constexpr size_t all = 575;
    const auto& questions = ZelkKeJu::Questions();
    const auto& answers = ZelkKeJu::Answers();
    Step("KeJu tabloları: " + ZelkKeJu::Source());
    CheckWhole(size_t(questions.Count()), all, Format("575 soru / 575 cevap ({0}/{1})", questions.Count(), answers.Count()),
               answers.Count() == int32_t(all));
    // An answer must name an option its own question has: with four options 1 to 4 pass, while 0
    // or 5 fails the whole table.
    const bool fit = std::ranges::all_of(questions.Rows, [&](const KeJu::QuestionRow& row) {
        const int32_t right = answers.Raw(row.Id);
        return right >= 1 && right <= row.OptionCount();
    });
    Check(questions.Count() > 0 && questions.Count() == answers.Count() && fit, "her cevap seçenek aralığında");
    CheckWhole(size_t(questions.Count()), all, "her cevap seçenek aralığında; 威望 sütunu hiç pozitif değil",
               std::ranges::all_of(questions.Rows, [](const KeJu::QuestionRow& row) { return row.Prestige < 1; }));
    // A missing first row gives "#" as its question, which the check below rejects just like a
    // text that begins with '#', so no separate null test is needed. The length is counted in
    // UTF-16 units, as bytes would overstate a Chinese text.
    const KeJu::QuestionRow* const first = questions.Find(1);
    const std::string question = first ? ZelkKeJu::QuestionText(first->TextId) : "#",
                      option = first ? ZelkKeJu::QuestionText(first->Options[0]) : "";
    Check(!question.starts_with('#') && Base::Utf16Length(question) >= 4 && !option.empty() && !option.starts_with('#'),
          "soru 1 metni: '" + question + "' / A '" + option + "'");

    // Only two fields are set here. The 6 expected for CutErrTotal is the struct's own default, so
    // the round trip covers that as well.
    const Protocol::Game::KeJuRule rule{.QuestionNum = 20, .AnswerTime = 10'000};
    const std::string bytes = rule.ToBytes();
    const auto read = Protocol::Game::KeJuRule::Parse(bytes);
    Check(bytes.size() == 23 && read && read->QuestionNum == 20 && read->AnswerTime == 10'000 && read->CutErrTotal == 6,
          "kural 23 B gidiş-dönüş");
    // 1,234,567 is 0x12D687, which as a little-endian 64-bit number gives the bytes 87 D6 12
    // followed by five zeros. 0xFFFF is −1 seen as a signed 16-bit value, hence the −1 in the
    // message text.
    const auto checked = Protocol::Game::KeJuMessages::CheckAnswer(0xFFFF, 0),
               token = Protocol::Game::KeJuMessages::FetchQuestionItem(5, 1'234'567);
    Check(checked.Cmd == 13822 && checked.Para1 == 11 && checked.Para2 == 0xFFFF && checked.Para3 == 0 && token.Cmd == 13858
              && token.Data == Bytes("87 D6 12 00 00 00 00 00"),
          "bayt: 13822 {11, −1, 0}, 13858 {5} + i64");
}

Routine ExamTest::Token()
{
    enum { HasOne = 2, Given = 5 };
    std::vector<int32_t> codes;
    for (const char* const what : {"13858", "13858 (2.)"}) {
        // Reset before each request. Otherwise the second wait would be met at once by the first
        // reply's code, and the refusal would never be seen.
        K().TokenCode = -1;
        Sends("belge iste", [this] { return K().FetchToken(); });
        co_await WaitFor([this] { return K().TokenCode >= 0; }, 5, what);
        co_await WaitFor([this] { return Mine().CountInBag(ZelkKeJu::TokenItem) > 0; }, 3, "460012 çantada");
        codes.push_back(K().TokenCode);
    }
    if (UI::ZelkMsgBallUi::ModalOpen())    // the refusal; it would lie over all that follows
        co_await Hands::Click(UI::ZelkMsgBallUi::BoxButton(/*ok*/ true));
    // The first request must give the token and the second be refused. The bag still holding
    // exactly one shows that the refusal handed out nothing.
    Mark("token",
         codes == std::vector<int32_t>{Given, HasOne} && K().TokenTime > 0 && Mine().CountInBag(ZelkKeJu::TokenItem) == 1,
         Format("答题令牌: {{{0}}} {1} → {{{2}}} {3} (zaman {4})", codes[0], ZelkKeJu::TokenText(codes[0]), codes[1],
                ZelkKeJu::TokenText(codes[1]), K().TokenTime));
}

Routine ExamTest::Refused(std::string what, std::string_view flag)
{
    // Noted before the request goes out, so that an earlier refusal can't pass for this one. Play
    // comes through here twice, and the flag keeps the two results apart.
    const int32_t before = K().InexistenceCount;
    Sends(what, [this] { return K().AcceptInvite(); });
    co_await WaitFor([&] { return K().InexistenceCount > before; }, 5, what + " → 13822 {13}");
    Mark(flag, !K().InExam && !K().RollTexts.empty() && !K().RollTexts.back().starts_with('#'),
         what + " → {13} '" + (K().RollTexts.empty() ? "" : K().RollTexts.back()) + "'");
}

Routine ExamTest::Sit()
{
    co_await Gm(".keju davet", "davet");
    co_await WaitFor([this] { return K().Invited && Window().InviteOpen(); }, 5, "13822 {0}");
    Mark("invite", Window().InviteOpen(), "davet kutusu: '" + K().InviteText() + "'");
    Frame(6, 25, 30);
    co_await Shot("keju_davet");
    Window().InviteOk();
    // InExam alone isn't enough: the first question arrives separately, and the mark below reads
    // its option count.
    co_await WaitFor([this] { return K().InExam && K().CurrentQid >= 0; }, 6, "13822 {4} + {5}");
    co_await Seconds(0.3);
    Mark("entered",
         K().Rule && K().Rule->QuestionNum == 20 && K().Label == 1 && K().Current()
             && Window().OptionsShown == K().Current()->OptionCount() && Window().QuestionShown().size() > 3,
         Format("sınav: kural {0} soru {1} ms, soru 1 #{2} ({3} seçenek), pencere '{4}'", K().Rule ? K().Rule->QuestionNum : 0,
                K().AnswerTimeMs(), K().CurrentQid, Window().OptionsShown, Window().QuestionShown()));
    co_await Shot("keju_soru");
}

Routine ExamTest::KjWaitQuestion(int32_t label)
{
    // The label is captured by value because this method is no coroutine itself: it returns the
    // waiting routine, which goes on after the parameter is gone. A label already past the wanted
    // one is accepted too, as long as its question is unanswered.
    return WaitFor([=, this] { return K().Label >= label && K().CurrentQid >= 0 && !K().AnsweredCurrent; }, 5,
                   Format("soru {0}", label));
}

Routine ExamTest::KjAnswer(bool right)
{
    int32_t option = RightOption();
    // Looks for a wrong option that is still on offer. With 2 right and 1 hidden, it passes over 1
    // and 2 and settles on 3; the loop then ends because option no longer equals the right one.
    // For a right answer the body never runs.
    for (int32_t other = 1; !right && option == RightOption() && other <= K().Current()->OptionCount(); other++)
        if (other != option && !K().HiddenOptions.contains(other))
            option = other;
    const size_t before = K().AnswerLog.size();
    Sends(Format("soru {0} cevap {1}", K().Label, option), [&] { return K().Answer(option); });
    // The second try names a different option from the first, so it can't be taken for a mere
    // repeat of the same answer.
    json.Set("twice", Refuses("aynı soruya 2. cevap", [&] { return K().Answer(option == 1 ? 2 : 1); }));
    Refuses("cevaptan sonra yardım", [this] { return K().UseCutErr(); });
    co_await WaitFor([&] { return K().AnswerLog.size() > before; }, 5, "13822 {11}");
    Check(!K().AnswerLog.empty() && K().AnswerLog.back().Right() == right, "sonuç: " + Last());
}

// ---- the first questions, each with a help

Routine ExamTest::Double()
{
    const int32_t left = K().DoubleLeft;
    Sends("双倍", [this] { return K().UseDouble(); });
    co_await WaitFor([this] { return K().UsedDoubleThisQuestion; }, 4, "13822 {10}");
    Refuses("aynı soruda 2. yardım", [this] { return K().UseShowAnswer(); });
    co_await KjAnswer(true);
    // This is the first answer of the sitting, so the total must equal its score alone. A doubled
    // score is also even, which the remainder checks.
    Mark("double",
         !K().AnswerLog.empty() && K().AnswerLog.back().Doubled && K().DoubleLeft == left - 1
             && K().TotalScore == K().AnswerLog.back().Score && K().TotalScore % 2 == 0,
         Format("Q1 双倍: {0}; toplam {1}", Last(), K().TotalScore));
}

Routine ExamTest::ShowRight()
{
    co_await KjWaitQuestion(2);
    Sends("显示答案", [this] { return K().UseShowAnswer(); });
    co_await WaitFor([this] { return K().RevealedRight == RightOption(); }, 4, "13822 {9}");
    Mark("show", K().RevealedRight == RightOption(),
         Format("Q2 显示答案: doğru {0} (tablo {1})", K().RevealedRight, RightOption()));
    Window().Redraw();
    co_await Shot("keju_yardim");
    const size_t before = K().AnswerLog.size();
    // Answers through the window's own click handler instead of calling Answer as KjAnswer does,
    // so the path from the window to the log is tried once as well.
    Window().OptionClicked(K().RevealedRight);
    co_await WaitFor([&] { return K().AnswerLog.size() > before && K().AnswerLog.back().Right(); }, 5, "pencereden cevap");
}

Routine ExamTest::CutWrong()
{
    co_await KjWaitQuestion(3);
    const int32_t left = K().CutErrLeft;
    Sends("排错", [this] { return K().UseCutErr(); });
    co_await WaitFor([this] { return !K().HiddenOptions.empty(); }, 4, "13822 {8}");
    Mark("cut", K().HiddenOptions.size() == 1 && !K().HiddenOptions.contains(RightOption()) && K().CutErrLeft == left - 1,
         "Q3 排错: gizlenen " + List(K().HiddenOptions, ","));
    Refuses("aynı soruda 2. 排错", [this] { return K().UseCutErr(); });
    // The cut option stays in HiddenOptions, so KjAnswer picks its wrong answer from those left.
    co_await KjAnswer(false);
    Mark("wrong", !K().AnswerLog.empty() && K().AnswerLog.back().Score == 0, "Q3 yanlış: " + Last());
}

Routine ExamTest::RunOut()
{
    co_await KjWaitQuestion(4);
    const int32_t requests = K().TimeoutRequests;
    // Nothing is answered here on purpose. The limit of 14 has to outlast the question's answer
    // time, or the wait would end before the next question comes.
    co_await WaitFor([this] { return K().Label == 5; }, 14, "süre doldu → sıradaki soru");
    Mark("timeout", K().TimeoutRequests == requests + 1,
         Format("Q4 süre doldu: 4717 {{1005}} ×{0}, sunucu soru {1}'i itti", K().TimeoutRequests - requests, K().Label));
}

Routine ExamTest::Finish()
{
    // Starts from the label RunOut left, which is 5. InExam is tested first, so the rule is read
    // only while an exam runs.
    for (int32_t label = K().Label; K().InExam && label <= K().Rule->QuestionNum; label++) {
        co_await KjWaitQuestion(label);
        co_await KjAnswer(true);
    }
    co_await WaitFor([this] { return K().GameOverCount > 0 && !K().InExam; }, 8, "13822 {12} sınav bitti");
    const auto right = std::ranges::count_if(K().AnswerLog, &ZelkKeJuAnswer::Right);
    // Of 20 questions the fourth ran out and left no log entry, which makes 19. The third was
    // answered wrong on purpose, which makes 18 right: the first two and the sixteen from 5 to 20.
    // Changing an earlier step changes both numbers.
    Mark("over", K().AnswerLog.size() == 19 && right == 18 && !Window().Open(),
         Format("sınav bitti: {0} cevap, {1} doğru, puan {2}, deneyim {3}, para {4}", K().AnswerLog.size(), right, K().TotalScore,
                K().TotalExp, K().TotalMoney));
    json.Set("score", K().TotalScore);
}

Routine ExamTest::QuitAnother()
{
    co_await Sit();
    Window().CloseClicked();
    Check(Window().QuitConfirmOpen(), "çıkış onayı: " + ZelkKeJu::QuitConfirmText());
    Window().QuitOk();
    co_await Seconds(0.5);
    // Leaving closes the exam on the client only. The command's answer must still report the unit,
    // and the mark below quotes that reply.
    co_await Gm(".keju", "birim=1");
    Mark("quit", !K().InExam && !Window().Open(), "4576 {1006}: pencere kapandı, birim sürüyor (" + reply + ")");
}

}

}
