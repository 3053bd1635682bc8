#pragma once

#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Activity/ZelkKeJu.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The quiz exam and the invitation to it, in both generations. It also writes the notices of exam and ghost pot into the chat.
class ZelkKeJuUi : public ZelkLegacyWindow {
public:
    static inline Ref<ZelkKeJuUi> Instance;

    ZelkKeJuUi();
    static Ref<ZelkKeJuUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static KeJu::ZelkKeJu* Mod();
    static Ghost::ZelkGhostPot* GhostMod();
    static Markup T(std::string_view key);
    static Markup Fill(std::string_view text, const Base::FormatValue& value);    // its first place; else behind it

    Ref<Box> InviteBox;
    int32_t OptionsShown = 0;
    std::string HelpResult;    // why the last help was refused

    bool InviteOpen() const;
    bool QuitConfirmOpen() const;
    std::string QuestionShown() const;
    std::string TotalsText() const;

    void InviteOk();
    void InviteCancel();
    void OptionClicked(int32_t option);    // 1 to 6
    void HelpClicked(int32_t h);           // double, remove a wrong one, show the right one
    void CloseClicked();
    void QuitOk();
    void Redraw();
    void Say(std::string_view text) const;
    void Hook();

    std::vector<Ref<Box>> HitPanels() const override;
    void Update() override;

private:
    // ZelkKeJuUi.Layout.cpp
    void BuildInvite();
    void BuildExam();
    void BuildQuit();

    std::vector<Base::Subscription> Follow(KeJu::ZelkKeJu& exam);
    void Refresh() override { Redraw(); }
    void ShowExam(bool on);
    void DrawOptions(const KeJu::ZelkKeJu& exam);

    ZelkW5Follower<KeJu::ZelkKeJu> _k;
    ZelkW5Follower<Ghost::ZelkGhostPot> _g;
    ZelkW5Refresh _second{0.25f};
    Ref<Label> _qno, _count, _question, _reward, _totals, _helpRet, _inviteText, _quitText;
    std::array<Ref<Button>, 6> _opts;
    std::array<Ref<Label>, 6> _optText;
    std::array<Ref<Label>, 3> _helpLbl;
    Ref<Box> _quit;
};

}
