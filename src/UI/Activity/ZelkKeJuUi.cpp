/*
 * Shows the state of the running exam and passes the player's clicks on to it. Hook keeps the two
 * followers on the running modules, and Follow turns the exam's events into a shown or hidden box,
 * a chat line or a dirty mark, after which Redraw reads everything afresh from the exam. The
 * handlers look the module up through Mod at each use and do without it when it is null. The
 * remaining time is written by Update, apart from Redraw.
 */
#include "UI/Activity/ZelkKeJuUi.h"

#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkTexts::ByKey;
using KeJu::ZelkKeJu;
using ZelkPanelWindowKit::Fmt;

namespace {

constexpr const char* TimeLeftKey = "LABEL_CHENGXU_XITONG_DATI_0605_006_955";
constexpr const char* UsesLeftKey = "DIALOG_ZHENGLIAOSHI_0407_661_6783";

// The order matters twice: Redraw pairs entry i with _helpLbl[i], and HelpClicked picks the call
// by the same index. A negative number left is shown as ∞.
constexpr struct {
    const char* NameKey;
    int32_t ZelkKeJu::* Left;
    Base::Refusal (ZelkKeJu::*Use)();
} Helps[] = {
    {"LABEL_CHENGXU_XITONG_DATI_0605_004_953", &ZelkKeJu::DoubleLeft, &ZelkKeJu::UseDouble},
    {"LABEL_CHENGXU_XITONG_DATI_0605_028_977", &ZelkKeJu::CutErrLeft, &ZelkKeJu::UseCutErr},
    {"LABEL_CHENGXU_XITONG_DATI_0605_011_960", &ZelkKeJu::ShowAnswerLeft, &ZelkKeJu::UseShowAnswer},
};

// The gap stands before each part, the first included, so the result can go straight behind a
// heading. The four amounts share one type, so swapped arguments would compile unnoticed.
Markup Rewards(const char* gap, int64_t exp, int64_t money, int64_t pearl, int64_t prestige)
{
    const auto one = [gap](const char* key, int64_t amount) {
        return Markup("{0}{1} {2}").With(gap, ZelkKeJuUi::T(key), amount);
    };
    return one("LABEL_JIEMIAN_1348_475", exp) + one("LABEL_JIEMIAN_1350_477", money)
           + one("LABEL_CHENGXU_XITONG_DATI_0605_017_966", pearl) + one("LABEL_CHENGXU_XITONG_DATI_0605_025_974", prestige);
}

void ShowInFront(const Ref<Box>& box)
{
    box->SetActive(true);
    ZelkW5Front::ToTop(&box->MyNode());
}

}

ZelkKeJuUi::ZelkKeJuUi()
    : _k(&Mod, [this](ZelkKeJu& exam) { return Follow(exam); }), _g(&GhostMod, [this](Ghost::ZelkGhostPot& pots) {
          return pots.Roll.Subscribe([this](const std::string& text) { Say(text); });
      })
{}

ZelkKeJu* ZelkKeJuUi::Mod() { return Systems::Running<ZelkKeJu>(); }
Ghost::ZelkGhostPot* ZelkKeJuUi::GhostMod() { return Systems::Running<Ghost::ZelkGhostPot>(); }
Markup ZelkKeJuUi::T(std::string_view key) { return Fmt(ByKey(key)); }
bool ZelkKeJuUi::InviteOpen() const { return InviteBox->MyNode().ActiveSelf(); }
bool ZelkKeJuUi::QuitConfirmOpen() const { return _quit->MyNode().ActiveSelf(); }
std::string ZelkKeJuUi::QuestionShown() const { return _question->Text(); }
std::string ZelkKeJuUi::TotalsText() const { return _totals->Text(); }

// Replaces the first printf-like mark and heeds only its last letter: 12.0f becomes "12" for %d
// and "12.0" for %.2f, whatever width or precision the mark asks for. Other kinds of value, such
// as the ∞ string, go in as their plain text. A text without a mark gets the value behind it,
// after a space.
Markup ZelkKeJuUi::Fill(std::string_view text, const Base::FormatValue& value)
{
    static const Base::Regex place(R"(%[-+ 0#]*\d*(?:\.\d+)?[dfsu])");
    const auto match = place.Find(text);
    if (!match)
        return Markup("{0} {1}").With(text, value);
    const bool whole = match->Text.ends_with('d') || match->Text.ends_with('u');
    const std::string shown = value.Kind != value.Single ? Base::ToText(value)
                              : whole                    ? std::to_string(Base::ToInt(value.Number))
                                                         : Base::ToText(value, "0.0");
    return Fmt(std::string(text).replace(match->At, match->Text.size(), shown));
}

std::vector<Base::Subscription> ZelkKeJuUi::Follow(ZelkKeJu& exam)
{
    // A refusal belongs to the click that caused it, so a new question or a change in the helps
    // clears it. The Answered event below only asks for a redraw and leaves it standing.
    const auto changed = [this] {
        HelpResult.clear();
        MarkDirty();
    };
    std::vector<Base::Subscription> heard;
    heard.push_back(exam.Invite.Subscribe([this] {
        _inviteText->SetText(Fmt(ZelkKeJu::InviteText()));
        ShowInFront(InviteBox);
        ZelkW5Mobil::GrowPanel(InviteBox);
    }));
    heard.push_back(exam.ExamStarted.Subscribe([this] { ShowExam(true); }));
    heard.push_back(exam.Ended.Subscribe([this] { ShowExam(false); }));
    heard.push_back(exam.QuestionChanged.Subscribe(changed));
    heard.push_back(exam.HelpChanged.Subscribe(changed));
    heard.push_back(exam.Answered.Subscribe([this](const KeJu::ZelkKeJuAnswer&) { MarkDirty(); }));
    heard.push_back(exam.Roll.Subscribe([this](const std::string& text) { Say(text); }));
    return heard;
}

void ZelkKeJuUi::Hook()
{
    _k.Now();
    _g.Now();
}

void ZelkKeJuUi::Update()
{
    // Comes first, so that the rest of the pass works with subscriptions to the modules that run
    // now.
    Hook();
    ZelkW5Esc::Track(Win, Open());    // not registered: who closes all windows at once isn't asked whether to leave the exam
    // Esc takes the same way as the X button, so a running exam asks before it closes.
    if (Open() && ZelkW5Esc::Take(Win))
        CloseClicked();
    ZelkLegacyWindow::Update();
    // Only hides the box; the exam isn't told that the invitation was declined.
    if (!HasCharacter())
        InviteBox->SetActive(false);
    // Open is tested first, so the timer isn't asked while the window is closed. Without a module
    // the time is filled in as 0.
    if (Open() && _second.Due())
        _count->SetText(Fill(ByKey(TimeLeftKey), Mod() ? Mod()->TimeLeft() : 0.0f));
}

void ZelkKeJuUi::ShowExam(bool on)
{
    ShowWin(on);
    // Cleared when opening as well as when closing, so a question left open doesn't cover the next
    // exam.
    _quit->SetActive(false);
    MarkDirty();
}

void ZelkKeJuUi::Redraw()
{
    const ZelkKeJu* const exam = Mod();
    // Without a module the old texts stay. With one but no current question, the question and its
    // rewards are emptied, while number, helps and totals are still drawn.
    if (!exam)
        return;
    const KeJu::QuestionRow* const row = exam->Current();
    _qno->SetText(Markup("{0} {1:00}").With(T("LABEL_CHENGXU_XITONG_DATI_0605_027_976"), exam->Label));
    _question->SetText(row ? Fmt(ZelkKeJu::QuestionText(row->TextId)) : Markup());
    DrawOptions(*exam);
    _reward->SetText(row ? T("LABEL_CHENGXU_XITONG_DATI_0605_019_968")
                               + Rewards("  ", row->Exp, row->Money, row->Pearl, row->Prestige)
                         : Markup());
    for (size_t i = 0; i < _helpLbl.size(); i++) {
        const int32_t left = exam->*Helps[i].Left;
        _helpLbl[i]->SetText(
            Markup("{0}  {1}").With(T(Helps[i].NameKey), Fill(ByKey(UsesLeftKey), left < 0 ? "∞" : std::to_string(left))));
    }
    _helpRet->SetText(Fmt(HelpResult));
    _totals->SetText(Markup("{0} {1}").With(T("LABEL_CHENGXU_XITONG_DATI_0605_021_970"), exam->TotalScore)
                     + Rewards("   ", exam->TotalExp, exam->TotalMoney, exam->TotalPearl, exam->TotalPrestige));
}

void ZelkKeJuUi::DrawOptions(const ZelkKeJu& exam)
{
    const KeJu::QuestionRow* const row = exam.Current();
    OptionsShown = 0;
    for (int32_t i = 0; i < std::ssize(_opts); i++) {
        // HiddenOptions and RevealedRight count from 1, so index 2 is option 3 and letter C. A
        // hidden option leaves a gap: the others keep their letters and places.
        const bool shown = row && i < row->OptionCount() && !exam.HiddenOptions.contains(i + 1);
        _opts[i]->MyNode().SetActive(shown);
        if (!shown)
            continue;
        OptionsShown++;
        const Markup text = Markup("{0}. {1}").With(char('A' + i), Fmt(ZelkKeJu::QuestionText(row->Options[i])));
        _optText[i]->SetText(exam.RevealedRight == i + 1 ? Markup("<color=#7CFF7C>{0}</color>").With(text) : text);
        // After an answer the options stay readable but can't be pressed again until the exam
        // clears AnsweredCurrent.
        _opts[i]->SetInteractable(!exam.AnsweredCurrent);
    }
}

void ZelkKeJuUi::Say(std::string_view text) const
{
    // A notice that comes while there is no chat is dropped, not kept for later.
    if (!text.empty() && client && client->ui && client->ui->Chat)
        client->ui->Chat->Answer(Fmt(ZelkUiText::T(text)));
}

void ZelkKeJuUi::InviteOk()
{
    InviteBox->SetActive(false);
    if (Mod())
        ZelkNotice::Tell("sınav", Mod()->AcceptInvite());
}

void ZelkKeJuUi::InviteCancel()
{
    InviteBox->SetActive(false);
    if (Mod())
        Mod()->DeclineInvite();
}

void ZelkKeJuUi::OptionClicked(int32_t option)
{
    if (Mod())
        ZelkNotice::Tell("sınav", Mod()->Answer(option));
    MarkDirty();
}

void ZelkKeJuUi::HelpClicked(int32_t h)
{
    if (!Mod())
        return;
    // An index other than 0 and 1 ends at entry 2, so the table is never read out of bounds.
    const Base::Refusal refusal = (Mod()->*Helps[h == 0 || h == 1 ? h : 2].Use)();
    HelpResult = refusal.Why();    // stands in the window
    MarkDirty();
}

void ZelkKeJuUi::CloseClicked()
{
    // Outside an exam the window closes at once. During one it stays open behind the question
    // until QuitOk.
    if (!Mod() || !Mod()->InExam)
        return ShowExam(false);
    _quitText->SetText(Fmt(ZelkKeJu::QuitConfirmText()));
    ShowInFront(_quit);
}

void ZelkKeJuUi::QuitOk()
{
    if (Mod())
        Mod()->Quit();
    // Doesn't wait for the Ended event; should that follow, it only does the same again.
    ShowExam(false);
}

std::vector<Ref<Box>> ZelkKeJuUi::HitPanels() const
{
    std::vector<Ref<Box>> panels = ZelkLegacyWindow::HitPanels();
    // The invitation isn't a child of Win, so it has to be added by itself.
    if (InviteOpen())
        panels.push_back(InviteBox);
    return panels;
}

}
