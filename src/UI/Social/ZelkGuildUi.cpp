/*
 * Drives the legacy guild window from the guild module. What the player does runs through Do,
 * which tells the outcome as a notice and marks the window dirty; the module's Changed event marks
 * it too. Refresh then reads the module again and rebuilds the header, the rows and the set of
 * visible controls. Invitations take a separate path: one at a time is held in PendingInvite and
 * shown by the skin or the prompt until it is answered or the world is left. Once a skin has set
 * its callbacks, toggling and invitations go to them.
 */
#include "UI/Social/ZelkGuildUi.h"

#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/PlayerAction.h"
#include "UI/Social/RosterPanel.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Social::ZelkGuild;
namespace CorpsRank = Protocol::Game::CorpsRank;

namespace {

const PlayerAction guildAction({.Place = 140,
                                .Menu = ActionMenu::Main,
                                .Name = "BN_FUNC_8",
                                .Key = "CORPS1",
                                .Usual = Engine::Key::G,
                                .Listed = KeyHeading::Windows,
                                .Text = "W5.TIP.GUILD",
                                .GameText = 18447,
                                .Do =
                                    [](ZelkGameUi& ui) {
                                        if (!ZelkWindowKinds::DeadRefused(ui.client) && ui.Guild)
                                            ui.Guild->Toggle();
                                    },
                                .ByKey =
                                    [](ZelkGameUi& ui) {
                                        // While the skin reports typing, the key is ignored, so a
                                        // G written into its text does not toggle the window.
                                        if (ui.Guild && !(ui.Guild->SkinTyping && ui.Guild->SkinTyping()))
                                            ui.Guild->Toggle();
                                    }});

}

ZelkGuildUi::ZelkGuildUi() : _guild(&Module, [this](ZelkGuild& guild) { return Follow(guild); }) {}

ZelkGuild* ZelkGuildUi::Module() { return Systems::Running<ZelkGuild>(); }
std::string ZelkGuildUi::Prof(int32_t profession) { return profession == 255 ? "" : ZelkLoginUi::ClassName(profession); }
std::string ZelkGuildUi::HeaderText() const { return _header->Text(); }

std::string ZelkGuildUi::RankName(uint32_t rank)
{
    constexpr const char* offices[] = {"Lider", "Yardımcı", "Yaşlı", "Şube başı"};
    // Ranks 0 to 3 index the offices, so 1 gives "Yardımcı". Member is tested only after them, and
    // other ranks have no title.
    return ZelkUiText::T(rank < std::size(offices) ? offices[rank] : rank == CorpsRank::Member ? "Üye" : "");
}

void ZelkGuildUi::TakeOffSkin()
{
    ZelkLegacyWindow::TakeOffSkin();
    // Emptying the callbacks sends toggling, invitations and the key back to the legacy window.
    SkinToggle = {};
    SkinInvite = {};
    SkinTyping = {};
}

std::vector<Base::Subscription> ZelkGuildUi::Follow(ZelkGuild& guild)
{
    // The handlers hold `this` and partly the module by reference, so the follower that receives
    // these subscriptions must drop them before either goes away.
    std::vector<Base::Subscription> all;
    all.push_back(guild.Changed.Subscribe([this] { Dirty(); }));    // it follows every other change
    all.push_back(guild.InviteReceived.Subscribe([this](const CorpsInvite& invite) { OnInvite(invite); }));
    // An invitation must not stay open beyond the stay in the world in which it came.
    all.push_back(guild.Link.LeftWorld.Subscribe([this] {
        PendingInvite.reset();
        _ask.Hide();
    }));
    // The event's own values are not used; it only prompts a fresh query of the info and the
    // structure.
    all.push_back(guild.FactionChanged.Subscribe([&guild](uint32_t, uint32_t, uint32_t) {
        guild.QueryInfo();
        guild.QueryStructure();
    }));
    return all;
}

void ZelkGuildUi::Update()
{
    // Called for its effect and before the early return, so the follower keeps up with the module
    // even while there is no character.
    _guild.Now();
    if (!HasCharacter())
        return Win->SetActive(false);
    ZelkLegacyWindow::Update();
}

void ZelkGuildUi::Toggle()
{
    Dirty();
    // A skin takes over completely: Win keeps its state and no query is sent from here.
    if (SkinToggle)
        return SkinToggle();
    Win->SetActive(!Open());
    if (!Open())
        return;
    ZelkW5Front::ToTop(&Win->MyNode());
    // The chain stops at the first query that returns false. Applications are asked for last, and
    // only by a leader.
    if (ZelkGuild* const guild = Module(); guild && guild->QueryInfo() && guild->QueryStructure() && guild->IsLeader())
        guild->QueryApplies();
}

// ---- what the player does

void ZelkGuildUi::Do(const GuildOp& op)
{
    if (!Module())
        return;
    // The window is marked dirty whatever the outcome, but without a module neither the notice nor
    // the mark happens.
    ZelkNotice::Tell("lonca", op(*Module()));
    Dirty();
}

void ZelkGuildUi::InviteName(std::string_view name)
{
    // Do runs the operation before it returns, so the captured view still points at the caller's
    // text. A blank name is dropped without a notice.
    if (!Base::IsBlank(name))
        Do([name](ZelkGuild& guild) { return guild.InvitePlayer(Base::Trim(name)); });
}

void ZelkGuildUi::CreateGuild(const std::string& name)
{
    Do([&](ZelkGuild& guild) { return guild.Create(name); });
}

void ZelkGuildUi::Press(std::string_view name)
{
    Do([&](ZelkGuild& guild) {
        if (name == "onayla" || name == "reddet")
            return name == "onayla" ? guild.Approve(Selected) : guild.Refuse(Selected);
        // Every word but the two above arrives here, and only the exact "ayrıl" leaves. A new
        // action word needs its own branch before this line.
        return name == "ayrıl" ? guild.Leave() : guild.Disband();
    });
}

void ZelkGuildUi::AskToPress(const char* name, const char* question)
{
    // The pointer `name` is kept until the question is answered, so it must outlive this call, as
    // a string literal does.
    ZelkMsgBallUi::Ask(ZelkUiText::T(question), [this, name] { Press(name); }, "lonca", name);
}

void ZelkGuildUi::ShowApplies(bool on)
{
    AppliesTab = on;
    // Members and applicants share one selection, so an id chosen in one list must not carry over
    // into the other.
    SelectId(0);
    if (on && Module())
        Module()->QueryApplies();
}

void ZelkGuildUi::SelectId(uint32_t id)
{
    Selected = id;
    Dirty();
}

void ZelkGuildUi::OnInvite(const CorpsInvite& invite)
{
    if (SkinInvite) {
        // Under a skin the newest invitation replaces the one held. Without one, an open prompt is
        // left alone and AnswerPending finds the newcomer later.
        PendingInvite = invite;
        SkinInvite(invite);
    } else if (!AskOpen()) {
        ShowInvite(invite);
    }
}

void ZelkGuildUi::ShowInvite(const CorpsInvite& invite)
{
    PendingInvite = invite;
    _ask.Show(Game::ZelkTexts::Format(ZelkGuild::InviteText(invite)));
}

void ZelkGuildUi::AnswerPending(bool accept)
{
    // Taken out before the answer is sent, so a second call finds nothing to answer. The copy is
    // needed again below to tell the other invitations apart.
    const auto invite = std::exchange(PendingInvite, {});
    if (invite)
        Do([&](ZelkGuild& guild) { return guild.AnswerInvite(*invite, accept); });
    _ask.Hide();
    if (!Module() || SkinInvite)
        return;
    // If leaders 7 and 9 have invited and 7 is answered, 7 is skipped even if still listed, and 9
    // is shown next.
    for (const CorpsInvite& next : Module()->Invites)    // of other leaders, who have asked meanwhile
        if (!invite || next.LeaderRoleId != invite->LeaderRoleId)
            return ShowInvite(next);
}

// ---- what it shows

void ZelkGuildUi::Refresh()
{
    const ZelkGuild* const guild = Module();
    if (!guild)
        return;
    // A lower number is a higher rank, so this admits Minister and those above.
    const bool member = guild->InGuild(), leader = guild->IsLeader(), invites = member && guild->Rank <= CorpsRank::Minister;
    // Someone who no longer leads falls back to the members. This has to come before Rows and the
    // tab colours, which go by AppliesTab.
    AppliesTab &= leader;
    _header->SetText(Header(*guild));
    _list->Show(Rows(*guild), Selected);
    RosterPanel::MarkTab(_membersTab, !AppliesTab);
    RosterPanel::MarkTab(_appliesTab, AppliesTab);
    // Outside a guild this leaves just the create button and the name field. A member ranked below
    // Minister gets the members tab and the leave button.
    const std::pair<Ref<Selectable>, bool> shown[] = {
        {_membersTab, member}, {_appliesTab, leader}, {_approve, AppliesTab},      {_refuse, AppliesTab},      {_invite, invites},
        {_create, !member},    {_disband, leader},    {_name, !member || invites}, {_leave, member && !leader}};
    for (const auto& [control, on] : shown)
        control->MyNode().SetActive(on);
    // Read after Rows, which clears the selection when that applicant is gone.
    _approve->SetInteractable(Selected != 0);
    _refuse->SetInteractable(Selected != 0);
}

Markup ZelkGuildUi::Header(const ZelkGuild& guild) const
{
    if (!guild.InGuild())
        return ZelkUiKit::Own(
            Markup("Bir loncada değilsin.\n<size=85%><color=#aaa>Kurmak için: sv 20, çantada Lonca Kuruluş Belgesi (590208); "
                   "ad küçük harf/rakam, 1–14 karakter.</color></size>"));
    // Membership can be known before the details are. Until they come, the header shows the name
    // and a waiting text.
    const Social::CorpsInfo* const info = guild.OwnInfo();
    if (!info)
        return ZelkUiKit::Own(Markup("<b>{0}</b> — bilgi bekleniyor…")).With(guild.Name());
    // Two templates, each counting its placeholders from {0}, are filled separately and then
    // joined.
    return ZelkUiKit::Own(
               Markup("<b><size=120%>{0}</size></b>  <color=#FFD84A>Sv {1}</color>   Rütben: <color=#9FD7FF>{2}</color>\n"))
               .With(info->Name, info->Level, RankName(guild.Rank))
           + ZelkUiKit::Own(Markup("Lider: {0}   Üye: {1}/{2}\nPara: {3}   Onur: {4}   Etkinlik: {5}"))
                 .With(info->LeaderName, info->MemberCount, info->MaxMembers, info->Money, info->Honor, info->Activity);
}

std::vector<ZelkPickList::Line> ZelkGuildUi::Rows(const ZelkGuild& guild)
{
    std::vector<ZelkPickList::Line> rows;
    RowsText.clear();
    if (AppliesTab) {
        // An applicant who has vanished must not stay selected, or approving and refusing would
        // still aim at him.
        if (std::ranges::count(guild.Applies, Selected, &Social::CorpsApplyInfo::RoleId) == 0)
            Selected = 0;
        for (const Social::CorpsApplyInfo& apply : guild.Applies) {
            rows.push_back({apply.RoleId,
                            ZelkUiKit::Own(Markup("{0}  <size=85%><color=#FFD84A>Sv {1}</color> <color=#aaa>{2}</color></size>"))
                                .With(apply.Name, apply.Level, Prof(apply.Profession))});
            RowsText += apply.Name + "|başvuru\n";
        }
    } else {
        // Prepared once for all members; filling it yields a new text and leaves this one
        // unchanged.
        const Markup line = ZelkUiKit::Own(Markup("<color={0}>●</color> {1}  <size=85%><color=#9FD7FF>{2}</color>  "
                                                  "<color=#FFD84A>Sv {3}</color> <color=#aaa>{4}</color></size>"));
        for (const Social::CorpsMemberInfo* member : ZelkW5GuildTexts::InRosterOrder(guild.Members)) {
            rows.push_back({member->RoleId, line.With(member->Online ? "#5FE05F" : "#777", member->Name, RankName(member->Rank),
                                                      member->Level, Prof(member->Profession))});
            RowsText += member->Name + "|" + RankName(member->Rank) + "\n";
        }
    }
    // Id 0 means no selection, so a click on this filler row selects nobody. It is not entered in
    // RowsText.
    if (guild.InGuild() && rows.empty())
        rows.push_back({0, Markup("<color=#999>{0}</color>")
                               .With(ZelkUiText::T(AppliesTab ? "Bekleyen başvuru yok" : "Üye listesi bekleniyor…"))});
    return rows;
}

}
