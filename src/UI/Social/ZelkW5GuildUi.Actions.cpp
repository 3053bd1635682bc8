/*
 * Turns clicks on guild actions into questions and, once the player agrees, into requests to the
 * guild object. A handler usually checks first whether the action is allowed and shows the refusal
 * if it isn't; otherwise it opens the window's dialog through Confirm, AskAmount or OpenDialog
 * with a callback. The callback works on the guild that is current when OK is pressed, so it
 * carries by value what the question was about, such as a role id or an amount's direction.
 * Requests then leave through RankOp, TypedOp, AllyOp or Do.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Base/Regex.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"

// Each question keeps whom it asks about: the list may change while it is open.
namespace Zelk::UI {

using namespace ZelkW5GuildTexts;
using Base::Format;
using ZelkUiText::T;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

// Both are ids of notice texts: ClickLeave turns the first into a refusing Verdict and asks the
// second as its question.
constexpr uint32_t LeaderCannotLeave = 91914, LeaveConfirm = 91915;
constexpr uint16_t Subtract = 1;
// Limits in characters, not in value: eight let at most 99,999,999 gold be typed, and the dialog's
// max bounds the amount itself. Ten are enough for the largest uint32_t, 4294967295, the type an
// alliance target is kept in.
constexpr int32_t PointDigits = 6, GoldDigits = 8, CorpsIdDigits = 10;

// Anything but Subtract counts as adding, the same split that PointAll and PointOne make for their
// labels.
const char* Sign(uint16_t type) { return type == Subtract ? "-" : "+"; }

}

// Texts looked up by id go through PseudoLoc while pseudo mode is on. A direct call of
// ZelkNoticeOut::T skips that step.
std::string ZelkW5GuildUi::LT(uint32_t id)
{
    return ZelkUiText::Pseudo() ? ZelkUiText::PseudoLoc(ZelkNoticeOut::T(id)) : ZelkNoticeOut::T(id);
}
// The result hasn't been through ZelkTexts::Format yet: callers join it with other lines and
// format the whole once.
std::string ZelkW5GuildUi::LTf(uint32_t id, std::initializer_list<Base::FormatValue> values)
{
    return ZelkNoticeOut::CFormat(PT(id), values);
}

// The override wins whenever it is set. With neither an override nor an inventory the player
// counts as having 0, and ClickDonate derives the donation limit from that.
int64_t ZelkW5GuildUi::FreeMoney() const
{
    if (FreeMoneyOverride)
        return FreeMoneyOverride();
    return Items::ZelkInventory::Instance ? Items::ZelkInventory::Instance->FreeMoney : 0;
}

// Takes the text unformatted and formats it here. G() is asked when OK is pressed, so if there is
// no guild by then, the box closes and nothing is sent.
void ZelkW5GuildUi::Confirm(std::string title, std::string_view text, std::function<void(ZelkGuild&)> send)
{
    OpenDialog({.title = std::move(title), .text = ZelkTexts::Format(text), .ok = [this, send](const std::string&) {
                    // Closing comes before send, so a dialog that send opens stays open.
                    // CloseDialog also empties _dialog, which holds this very function; DialogOk
                    // runs a copy for that reason.
                    CloseDialog();
                    if (G())
                        send(*G());
                }});
}

// For questions that need a number. The box starts at "0", ClampInput holds the typed value to
// max, and an amount under 1 closes the box without sending.
void ZelkW5GuildUi::AskAmount(Dialog dialog, std::function<void(ZelkGuild&, int64_t)> send)
{
    dialog.input = dialog.numeric = dialog.startZero = true;
    // max is copied into the callback because CloseDialog resets _dialog before the amount is
    // worked out.
    dialog.ok = [this, send, max = dialog.max](const std::string& typed) {
        CloseDialog();
        if (const int64_t amount = DonateAmount(typed, max); amount >= 1 && G())
            send(*G(), amount);
    };
    OpenDialog(std::move(dialog));
}

// ---- about a member

void ZelkW5GuildUi::ClickGiveLeader()
{
    Verdict verdict;
    // CanGiveLeader is reached only with a guild and a selection, and it writes the reason for a
    // refusal into verdict.
    if (!G() || Selected == 0 || !G()->CanGiveLeader(Selected, verdict))
        return void(Show(verdict));
    Confirm(T("W5.GUILD.GIVE_LEADER"), ZelkNotice::Fill(LT(LeaderConfirm), {G()->Member(Selected)->Name}),
            [heir = Selected](ZelkGuild& guild) {
                // The check made before the question is old by now, so GiveLeader judges once more
                // and its verdict is shown too.
                Verdict late;
                guild.GiveLeader(heir, late);
                Show(late);
            });
}

void ZelkW5GuildUi::ClickAppoint(const Appointment& appointment)
{
    // The menu closes even if the appointment is then refused.
    CloseMenu();
    // The calls of G() below rest on a member being found only while there is a guild;
    // ClickDismiss and ClickKick lean on the same.
    const Member* member = SelectedMember();
    if (member
        && Show(AppointCheck(appointment, G()->RankLevel(), G()->SelfGid(), member->RoleId, member->HallType, member->Rank)))
        Confirm(LT(appointment.Label), LT(appointment.Confirm), [appointment, target = member->RoleId](ZelkGuild& guild) {
            guild.RankOp(appointment.Op, AppointData(appointment, target),
                         Format("atama {0} → {1}", appointment.ToString(), target));
        });
}

void ZelkW5GuildUi::ClickDismiss()
{
    const Member* member = SelectedMember();
    if (member && Show(DismissCheck(G()->RankLevel(), G()->SelfGid(), member->RoleId, member->HallType, member->Rank)))
        Confirm(T("W5.GUILD.DISMISS"), LT(DismissConfirm), [target = member->RoleId](ZelkGuild& guild) {
            guild.RankOp(OpDropMember, DismissData(target), Format("görevden al → {0}", target));
        });
}

// KickData needs the hall besides the role id. Both are those of the moment the question was
// opened, even if the member has changed halls since.
void ZelkW5GuildUi::ClickKick()
{
    const Member* member = SelectedMember();
    if (member && Show(KickCheck(G()->RankLevel(), G()->SelfGid(), member->RoleId, member->HallType, member->Rank)))
        Confirm(T("W5.GUILD.KICK"), ZelkNotice::Fill(LT(KickConfirm), {member->Name}),
                [target = member->RoleId, hall = member->HallType](ZelkGuild& guild) {
                    guild.RankOp(OpKick, KickData(target, hall), Format("loncadan at → {0}", target));
                });
}

// The guild that Confirm hands over is ignored, because Do fetches it again, logs what Approve
// returns and marks the window dirty. ClickRefuseApply works the same way.
void ZelkW5GuildUi::ClickApprove()
{
    if (G() && Selected != 0)
        Confirm(T("W5.GUILD.ACCEPT"), LT(ApproveConfirm), [this, applicant = Selected](ZelkGuild&) {
            Do([=](ZelkGuild& guild) { return guild.Approve(applicant, HallMembers); });
        });
}

void ZelkW5GuildUi::ClickRefuseApply()
{
    if (G() && Selected != 0)
        Confirm(T("W5.GUILD.REFUSE"), LT(RefuseApplyConfirm),
                [this, applicant = Selected](ZelkGuild&) { Do([=](ZelkGuild& guild) { return guild.Refuse(applicant); }); });
}

// ---- about the player himself

void ZelkW5GuildUi::ClickLeaveHall()
{
    if (G() && Show(LeaveHallCheck(G()->InGuild())))
        Confirm(T("W5.GUILD.LEAVE_HALL"), LT(LeaveHallConfirm),
                [](ZelkGuild& guild) { guild.RankOp(OpLeaveHall, LeaveHallData(), "şubeden ayrıl"); });
}

void ZelkW5GuildUi::ClickLeave()
{
    // A verdict with id 0 passes Show, so the leader gets text 91914 instead of the question and
    // other ranks go on to it.
    if (OwnGuild() && Show({G()->RankLevel() == RankLeader ? LeaderCannotLeave : 0}))
        Confirm(T("W5.GUILD.LEAVE"), ZelkNoticeOut::T(LeaveConfirm), [this](ZelkGuild&) { Do(&ZelkGuild::Leave); });
}

// ---- about the guild

void ZelkW5GuildUi::ClickEditAnnounce()
{
    if (!OwnGuild() || !Show(AnnounceOpen(G()->RankLevel(), int32_t(G()->Announcements.size()))))
        return;
    // Not done through Confirm, which closes before it sends: here the attempt comes first, so the
    // typed text survives a refusal.
    OpenDialog({.title = T("W5.GUILD.EDIT_ANNOUNCE"),
                .text = ZelkTexts::Format(ZelkNoticeOut::CFormat(ZelkNoticeOut::T(AnnounceHint), {AnnounceMaxChars})),
                .input = true,
                .limit = AnnounceMaxChars,
                .ok = [this](const std::string& text) {
                    Verdict verdict;
                    if (G())
                        G()->AddAnnouncement(text, verdict);
                    if (Show(verdict) || verdict.Id == AnnounceNoRight)    // any other refusal can be corrected
                        CloseDialog();
                }});
}

void ZelkW5GuildUi::ClickUpgrade()
{
    const ZelkGuild* const guild = G();
    // Level 0 stands for guild information that isn't there yet.
    const int32_t level = guild && guild->OwnInfo() ? guild->Info->Level : 0;
    // The order matters to the player: a failed check shows its reason, while a guild that already
    // awaits a level returns silently.
    if (!guild || !Show(UpgradeCheck(guild->InGuild(), guild->RankLevel(), level, MaxLevel())) || guild->AwaitsLevel())
        return;
    // Gives null for a level outside the table, as level + 1 is at its last row, so UpgradeConfirm
    // can receive null for either row.
    const auto row = [](int32_t of) { return Levels().contains(of) ? &Levels().at(of) : nullptr; };
    const Wording question =
        UpgradeConfirm(row(level), row(level + 1), int32_t(guild->Halls.size()), &ZelkNoticeOut::MoneyJyt, &PT);
    Confirm(T("W5.GUILD.TITLE"), question.Text,
            [id = question.Id](ZelkGuild& own) { own.RankOp(OpLevelUp, {}, Format("lonca yükselt ({0})", id)); });
}

void ZelkW5GuildUi::ClickDonate()
{
    if (!OwnGuild())
        return;
    const int64_t fund = G()->Info ? G()->Info->Money : 0;
    // The fund and the player's money are read once, when the box opens; its text and limit don't
    // follow later changes.
    AskAmount({.title = LT(MenuDonate),
               .text = ZelkTexts::Format(LTf(DonateTitle, {fund}) + "\n" + LT(DonateTip) + "\n" + LT(DonateLabel)),
               .limit = GoldDigits,
               .placeholder = LT(DonateUnit),
               .max = DonateMax(FreeMoney(), fund)},
              [](ZelkGuild& guild, int64_t gold) {
                  // Corps and own id come from the guild passed in at sending time, not from the
                  // one the box was opened for.
                  guild.TypedOp(OpMoneyChange, 0, DonateData(guild.CorpsId, guild.SelfGid(), gold),
                                Format("kasaya bağış {0} altın", gold));
              });
}

// ---- points

void ZelkW5GuildUi::PointAll(uint16_t type)
{
    if (!G())
        return;
    // The amount sent is at least 1 in both directions; type alone tells taking from giving. Type
    // 1 with 50 points is described as "herkese katkı -50".
    AskAmount({.title = LT(type == Subtract ? MenuAllSub : MenuAllAdd),
               .text = ZelkTexts::Format(LT(PointAllTitle) + "\n" + LT(type == Subtract ? PointSubLabel : PointAddLabel)),
               .limit = PointDigits,
               .max = MaxCorpsPoint},
              [type](ZelkGuild& guild, int64_t points) {
                  guild.TypedOp(OpPointChangeAll, type, PointAllData(guild.CorpsId, guild.SelfGid(), points),
                                Format("herkese katkı {0}{1}", Sign(type), points));
              });
}

void ZelkW5GuildUi::PointOne(const Member& member, uint16_t type)
{
    if (!G())
        return;
    const bool takes = type == Subtract;
    // The name goes through Literal because the joined text is formatted afterwards. When taking,
    // the limit is what the member has: with an Activity of 120, a typed 500 becomes 120.
    AskAmount(
        {.title = LT(takes ? MenuPointSub : MenuPointAdd),
         .text = ZelkTexts::Format(LTf(PointOneName, {ZelkTexts::Literal(member.Name)}) + "\n"
                                   + LTf(PointOneCurrent, {member.Activity}) + "\n" + LT(takes ? PointSubLabel : PointAddLabel)),
         .limit = PointDigits,
         .max = takes ? member.Activity : MaxCorpsPoint},
        [type, target = member.RoleId](ZelkGuild& guild, int64_t points) {
            guild.TypedOp(OpPointChange, type, PointOneData(guild.CorpsId, guild.SelfGid(), target, points),
                          Format("katkı {0}{1} → {2}", Sign(type), points, target));
        });
}

void ZelkW5GuildUi::PointClear()
{
    if (G())
        Confirm(LT(MenuAllClear), LT(PointClearConfirm), [](ZelkGuild& guild) {
            guild.RankOp(OpPointClearAll, PointClearData(guild.SelfGid()), "bütün katkıları sıfırla");
        });
}

// ---- alliances

void ZelkW5GuildUi::OpenAllyInput(bool add)
{
    // The callback doesn't close the box itself: OnAllyNumber leaves it open on a refusal and
    // replaces it with the question otherwise.
    if (G())
        OpenDialog({.title = T("W5.GUILD.TITLE"),
                    .text = ZelkTexts::Format(LT(add ? AllyAddLabel : AllyDelLabel)),
                    .input = true,
                    .limit = CorpsIdDigits,
                    .ok = [this, add](const std::string& typed) { OnAllyNumber(add, typed); },
                    .numeric = true});
}

void ZelkW5GuildUi::OnAllyNumber(bool add, const std::string& typed)
{
    ZelkGuild* const own = G();
    if (!own)
        return CloseDialog();
    uint32_t target = 0;
    // Without own information the list of allies is empty. The span only views FriendCorps, so it
    // must not outlive this call.
    const auto allies = own->OwnInfo() ? std::span<const uint32_t>(own->Info->FriendCorps) : std::span<const uint32_t>();
    // AllyCheck reads the number out of typed into target, which has no useful value before this
    // line.
    if (const Verdict verdict = AllyCheck(add, typed, own->CorpsId, allies, target); !Show(verdict)) {
        // Some refusals clear the typed number, the others leave it to be corrected.
        if (AllyEmptiesBox(verdict))
            TypeIntoDialog("");
        return;
    }
    const Wording question = AllyConfirm(add, own->CorpsNameOf(target), target, ZelkNoticeOut::MoneyJyt(AllyCost(add)), &PT);
    // Opens over the number box without closing it first; CloseDialog would bring up a waiting
    // request in between.
    Confirm(T("W5.GUILD.TITLE"), question.Text, [add, target, id = question.Id](ZelkGuild& guild) {
        guild.AllyOp(add ? OpApplyFriend : OpDelFriend, target, {},
                     Format("{0} → #{1} ({2})", add ? "ittifak isteği" : "ittifakı boz", target, id));
    });
}

// Asks for no number and sends 0 as the target, unlike the break that goes through OnAllyNumber.
void ZelkW5GuildUi::OpenAllyBreak()
{
    if (G())
        Confirm(T("W5.GUILD.TITLE"), LT(AllyBreakAsk),
                [](ZelkGuild& guild) { guild.AllyOp(OpDelFriend, 0, {}, "ittifakı boz (167)"); });
}

// ---- activities

void ZelkW5GuildUi::ClickReputationEnter()
{
    constexpr int32_t forGuilds = 2;
    if (ZelkW5RankUi::Instance)
        ZelkW5RankUi::Instance->OpenCampBox(forGuilds);
}

void ZelkW5GuildUi::ShowActivityInfo()
{
    // Shown by the shared modal and not by OpenDialog, so an open question and the waiting
    // requests stay untouched.
    ZelkW5Modal::Show(Scaled, {.message = ActivityInfoBody(LT(ActivityInfoText)),
                               .okText = T("W5.GUILD.OK"),
                               .title = ZelkW5Ui::Up(LT(ActivityMenuText))});
}

/// Links to places can't be followed from a box, so only their coordinates are left.
Markup ZelkW5GuildUi::ActivityInfoBody(std::string_view raw)
{
    // Accepts ASCII and full-width brackets and commas, and an optional fourth number. The second
    // and third numbers survive: 5, 120.5, 88 in the brackets leaves (120.5, 88), with a no-break
    // space that keeps the pair on one line. Being static, the pattern is built once.
    static const Base::Regex place(R"(&<\d{4}[(（]\s*\d+\s*[,，]\s*([\d.]+)\s*[,，]\s*([\d.]+)\s*(?:[,，]\s*\d+\s*)?[)）]&>)");
    return ZelkTexts::Format(place.Replace(raw, "&2094245094($1,\u00A0$2)&199"));
}

}
