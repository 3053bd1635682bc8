/*
 * Runs the family window: it asks the family feature for data, turns its state into text, rows and
 * visible buttons, and passes the player's commands back. Events from the feature mostly just set
 * a dirty mark, and Update redraws from the feature's current state while the window is open.
 * Commands go through Do, which reports a refusal and sets the same mark, so the display is not
 * changed by the command itself. Selected and AppliesTab are shared between the list, the buttons
 * and the commands; a change of tab clears the selection.
 */
#include "UI/Social/ZelkKindredUi.h"

#include "Base/Text.h"
#include "Base/Turkish.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Protocol::Game::KindredMemberInfo;
using RosterPanel::ClassName;
using Social::ZelkKindred;

namespace {

// Offered names the same switch that Toggle asks before it opens the window, so the button and the
// window follow one setting.
const PlayerAction familyAction({.Place = 520,
                                 .Menu = ActionMenu::PhoneOnly,
                                 .Name = "Aile",
                                 .OtherButtons = {"bn_jia"},
                                 .Picture = [] { return Engine::Assets::Load<Sprite>("Zelk/W5/Ikon/Hud/aile"); },
                                 .Offered = &Game::ZelkFeatures::Kindred,
                                 .Key = "Kindred1",
                                 .Usual = Engine::Key::J,
                                 .Kept = true,
                                 .Text = "Aile",
                                 .Do = PlayerAction::Toggles(&ZelkGameUi::Kindred)});

// Drops the message when there is no reason to tell or no chat box to tell it in.
void Say(const std::string& reason)
{
    if (!reason.empty() && ZelkChatBox::Current)
        ZelkChatBox::Current->Answer(ZelkUiText::T(reason));
}

bool IsHead(const KindredMemberInfo& member) { return member.KindredPro == Protocol::Game::KindredPro::Shaikh; }
std::string Role(bool isHead) { return ZelkUiText::T(isHead ? "Aile başı" : "Üye"); }

// Three cases: no family, a family whose details have not arrived yet, and the full header. Info
// is dereferenced in the last one, so the test for it must stay ahead. The member count comes from
// the member list and not from Info, so it can lag until that list is there.
Markup Header(const ZelkKindred& kindred)
{
    if (!kindred.InKindred())
        return ZelkUiKit::Own(
            Markup("Bir ailede değilsin. Listeden bir aile seçip başvurabilir ya da kendi aileni kurabilirsin."));
    if (!kindred.Info)
        return ZelkUiKit::Own(Markup("<b>{0}</b> — bilgi bekleniyor…")).With(kindred.Name());
    return ZelkUiKit::Own(
               Markup("<b><size=120%>{0}</size></b>   Kurucu: {1}   Üye: {2}/{3}\nEtkinlik: {4}   Şöhret: {5}   Rolün: "
                      "<color=#9FD7FF>{6}</color>"))
        .With(kindred.Info->Name, kindred.Info->CreatorName, kindred.Members.size(), ZelkKindred::MaxMembers,
              kindred.Info->Activity, kindred.Info->Cachet, Role(kindred.IsShaikh()));
}

}

// Gives null while the feature is not running, so callers test the result before they use it.
ZelkKindred* ZelkKindredUi::Kindred() { return Systems::Running<ZelkKindred>(); }

// Changed only sets the mark, so several changes between two frames cost one redraw. A notice
// makes an open window ask the server again; a closed one does not, since Toggle asks when it
// opens.
ZelkKindredUi::ZelkKindredUi()
    : _k(&Kindred, [this](ZelkKindred& kindred) {
          return AllOf(kindred.Changed.Subscribe([this] { _dirty = true; }),
                       kindred.Error.Subscribe([](uint16_t, uint16_t, const std::string& reason) { Say(reason); }),
                       kindred.Notice.Subscribe([this](uint16_t, uint32_t, const std::string&) {
                           if (Open())
                               Refresh();
                       }));
      })
{}

// Without a character the window is switched off in each frame. The dirty mark survives that, and
// also the time the window is closed, so the next open frame draws the latest state.
void ZelkKindredUi::Update()
{
    _k.Now();
    if (!HasCharacter())
        return Win->SetActive(false);
    if (Open() && _dirty)
        Redraw();
    if (!Open())
        Engine::Rest();
}

// Closing works even when the feature is off, because the switch counts only if the window is
// shut. Forgetting the shown announcement makes the next redraw write the server's text again,
// which replaces an edit that was left unsaved.
void ZelkKindredUi::Toggle()
{
    ShowWin(!Open() && Game::ZelkFeatures::Kindred());
    _dirty = true;
    _shownAnnounce.reset();
    if (Open())
        Refresh();
}

// The branches go by the state known when QuerySelf returns. A player without a family needs just
// the list of names; a member needs details, members and announcement, and the head also the
// applications.
void ZelkKindredUi::Refresh()
{
    ZelkKindred* const kindred = Kindred();
    if (!kindred)
        return;
    kindred->QuerySelf();
    if (!kindred->InKindred())
        return kindred->QueryNameList();
    kindred->QueryInfo(kindred->KindredId);
    kindred->QueryMembers();
    kindred->QueryAnnounce();
    if (kindred->IsShaikh())
        kindred->QueryApplies();
}

// ---- what the player does

void ZelkKindredUi::Do(const Operation& operation)
{
    // Runs the operation before returning, so callers may capture references and views of their
    // own arguments. The mark is set also when the operation was refused or the feature is not
    // running.
    if (Kindred())
        ZelkNotice::Tell("aile", operation(*Kindred()));
    _dirty = true;
}

// The selection must go: a member chosen on one tab would otherwise remain the target of Kabul and
// Reddet on the other. Someone who is not the head may set the tab here, but the next redraw takes
// it back.
void ZelkKindredUi::ShowApplies(bool on)
{
    AppliesTab = on;
    SelectId(0);
    if (on && Kindred())
        Kindred()->QueryApplies();
}

void ZelkKindredUi::SelectId(uint32_t id)
{
    Selected = id;
    _dirty = true;
}

void ZelkKindredUi::CreateKindred(std::string_view name)
{
    Do([name](ZelkKindred& kindred) { return kindred.Create(std::string(Base::Trim(name))); });
}

void ZelkKindredUi::SaveAnnounce()
{
    Do([this](ZelkKindred& kindred) { return kindred.SetAnnounce(_announce->Text()); });
}

/// Nothing brings a family back.
void ZelkKindredUi::AskDiscard()
{
    // The discard hangs on the question's callback, so nothing is sent by opening the question.
    ZelkMsgBallUi::Ask(ZelkUiText::T("Aileyi dağıtmak istiyor musun?"), [this] { Press("dağıt"); }, "aile", "dağıt");
}

void ZelkKindredUi::Press(std::string_view button)
{
    Do([&](ZelkKindred& kindred) {
        if (button == "kabul")
            return kindred.AddMember(Selected);
        if (button == "reddet")
            return kindred.RefuseApply(Selected);
        if (button == "başvur")
            return kindred.Apply(Selected);
        // Words without a test above end up here, and those other than "ayrıl" disband the family.
        // A new button therefore needs its own test before this line.
        return button == "ayrıl" ? kindred.Leave() : kindred.Discard();
    });
}

// ---- what is shown

std::string ZelkKindredUi::HeaderText() const { return _head->Text(); }

// AppliesTab is corrected first because both Rows and ShowControls read it: a head who loses the
// rank falls back to the members. The announcement is compared with the text last shown, not with
// the field. If "A" was shown and "B" arrives while the field has focus, the exchange is not
// reached, "A" stays remembered, and the first redraw after the focus is gone writes "B".
void ZelkKindredUi::Redraw()
{
    _dirty = false;
    const ZelkKindred* const kindred = _k.Now();
    if (!kindred)
        return;
    AppliesTab = AppliesTab && kindred->IsShaikh();
    _head->SetText(Header(*kindred));
    // Only news replace the text: the field is left a moment before its button is clicked.
    if (kindred->InKindred() && !_announce->IsFocused() && std::exchange(_shownAnnounce, kindred->Announce) != kindred->Announce)
        _announce->SetText(kindred->Announce);
    _list->Show(Rows(*kindred), Selected);
    ShowControls(*kindred);
}

// Fills the list and RowsText together from one of three sources. The ids differ in kind: families
// for a player without one, role ids for applicants and members, so Selected has to be read along
// with the state.
std::vector<ZelkPickList::Line> ZelkKindredUi::Rows(const ZelkKindred& kindred)
{
    std::vector<ZelkPickList::Line> rows;
    RowsText.clear();
    // Keeps the visible row and its plain twin in step; a member Ayla who is the head adds
    // "Ayla|Baş" and a line end to RowsText.
    const auto add = [&](uint32_t id, const std::string& name, const char* kind, const Markup& details) {
        rows.push_back({id, Markup::Plain(name) + details});
        RowsText += name + "|" + kind + "\n";
    };
    const char* whenEmpty = "Üye listesi bekleniyor…";
    if (!kindred.InKindred()) {
        whenEmpty = "Aile listesi bekleniyor / aile yok";
        for (const auto& [id, name] : kindred.NameList)
            add(id, name, "aile", {});
    } else if (AppliesTab) {
        whenEmpty = "Bekleyen başvuru yok";
        for (const auto& applicant : kindred.Applies)
            add(applicant.RoleId, applicant.Name, "başvuru",
                ZelkUiKit::Own(Markup("  <size=85%><color=#FFD84A>Sv {0}</color> <color=#aaa>{1}</color></size>"))
                    .With(applicant.Level, ClassName(applicant.Profession)));
    } else {
        // A copy, because the sort must not reorder the feature's own list.
        std::vector<KindredMemberInfo> members = kindred.Members;
        // The head comes first, the rest by Turkish name order: Ayla and Zeki, with Zeki as head,
        // give Zeki, Ayla. Equal names keep the order they came in.
        std::ranges::stable_sort(members, [](const KindredMemberInfo& a, const KindredMemberInfo& b) {
            return IsHead(a) != IsHead(b) ? IsHead(a) : Base::Turkish::Compare(a.Name, b.Name) < 0;
        });
        for (const KindredMemberInfo& member : members)
            add(member.RoleId, member.Name, IsHead(member) ? "Baş" : "Üye",
                ZelkUiKit::Own(
                    Markup(
                        "  <size=85%><color=#9FD7FF>{0}</color>  <color=#FFD84A>Sv {1}</color> <color=#aaa>{2}</color></size>"))
                    .With(Role(IsHead(member)), member.Level, ClassName(member.Profession)));
    }
    // The hint bypasses add, so RowsText stays empty for an empty list. Its id 0 makes a click on
    // it clear the selection.
    if (rows.empty())
        rows.push_back({0, Markup("<color=#999>{0}</color>").With(ZelkUiText::T(whenEmpty))});
    return rows;
}

// Must run after Redraw has corrected AppliesTab, as Kabul and Reddet are shown by it alone.
void ZelkKindredUi::ShowControls(const ZelkKindred& kindred)
{
    const bool member = kindred.InKindred(), head = kindred.IsShaikh();
    const std::pair<Ref<Selectable>, bool> shown[] = {{_announce, member},       {_saveAnn, head},      {_tabMembers, member},
                                                      {_tabApplies, head},       {_accept, AppliesTab}, {_refuse, AppliesTab},
                                                      {_apply, !member},         {_input, !member},     {_create, !member},
                                                      {_leave, member && !head}, {_discard, head}};
    for (const auto& [control, on] : shown)
        control->MyNode().SetActive(on);
    // Members can read the announcement, but just the head may edit it, in line with the
    // visibility of Kaydet.
    _announce->SetInteractable(head);
    // These three act on Selected, so they stay grey while it is 0.
    for (const Ref<Button>& button : {_accept, _refuse, _apply})
        button->SetInteractable(Selected != 0);
    RosterPanel::MarkTab(_tabMembers, !AppliesTab);
    RosterPanel::MarkTab(_tabApplies, AppliesTab);
}

}
