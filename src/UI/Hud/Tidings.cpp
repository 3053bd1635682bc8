/*
 * Turns events of other features into short notices for the player. The constructor pairs a lookup
 * for each feature with a function that subscribes to its events, and Update calls Now on every
 * follower in each frame. The handlers keep a little state here, such as whether a journey is
 * under way or which crime tier was last seen, so that they tell changes and not repetitions.
 * Texts go out through TellTiding, except for repute and guild mates, which need their own
 * arguments.
 */
#include "UI/Hud/Tidings.h"

#include "Base/Numbers.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::UI {

using Game::ZelkPk;
using Protocol::Game::ChatChannel;
using Repute::ZelkRepute;
using Social::ZelkGuild;
using Social::ZelkMail;
using Social::ZelkTeam;
using World::AutoPathTarget;
using World::ZelkAutoPath;
using Kind = ZelkUiNotify::Kind;

namespace {

const UiPart tidingsPart = OnCanvas<Tidings>(42, [](ZelkGameUi& ui) { ui.MyNode().Add<Tidings>(); });

constexpr const char* TidingsSource = "haber";

template <typename... Values>
void TellTiding(Kind kind, std::string_view key, const Values&... values)
{
    ZelkNoticeOut::Show(kind, TidingsSource, ZelkUiText::T(key, values...), key);
}

// The sign of the change picks the text and the number is given without it, so -5 uses the second
// label with 5. A negative earlier value or a change of 0 is not told, nor is a line that
// ZelkRollMsg has told already.
void TellRepute(int64_t before, int64_t, int64_t change, int32_t)
{
    const uint32_t text = Game::ZelkTexts::IdOf(change > 0 ? "LABEL_JIEMIAN_796_112" : "LABEL_JIEMIAN_797_113");
    const int64_t points = std::abs(change);
    if (before >= 0 && change != 0 && !ZelkRollMsg::HasTold(ZelkNotice::Text(text, {points})))
        ZelkNotice::Tell(Kind::Chat, TidingsSource, text, "ITIBAR", {points});
}

/// The player's request to join has gone on to the leader.
void TellWhoDecides(const Protocol::Game::TeamMemberRecord& leader)
{
    TellTiding(Kind::Floating, "W5.HUD.TEAM_ASKED", Game::ZelkTexts::Literal(leader.Name));
}

}

Tidings::Tidings()
    : _path(Systems::Running<ZelkAutoPath>, [this](ZelkAutoPath& path) { return Hear(path); }),
      _mail(Systems::Running<ZelkMail>, [this](ZelkMail& mail) { return Hear(mail); }),
      _repute(Systems::Running<ZelkRepute>, [](ZelkRepute& repute) { return repute.ReputeChanged.Subscribe(&TellRepute); }),
      _guild(Systems::Running<ZelkGuild>, [this](ZelkGuild& guild) { return Hear(guild); }),
      _team(Systems::Running<ZelkTeam>, [](ZelkTeam& team) { return team.Forwarded.Subscribe(&TellWhoDecides); }),
      _pk([] { return ZelkPk::Instance.Get(); }, [this](ZelkPk& pk) { return Hear(pk); })
{}

void Tidings::Update()
{
    _path.Now();
    _mail.Now();
    _repute.Now();
    _guild.Now();
    _team.Now();
    _pk.Now();
}

// ---- a journey

Tidings::Heard Tidings::Hear(ZelkAutoPath& path)
{
    // Started sets the flag, while arriving, cancelling and failing clear it. The exchange reads
    // and clears in one step, so a second failure without a new start stays silent.
    const auto onFailed = [this](const AutoPathTarget&, const std::string&) {
        if (std::exchange(_isTravelling, false))    // else whoever clicked has been told
            TellTiding(Kind::Warning, "W5.HUD.JOURNEY_ENDS");
    };
    return AllOf(path.Started.Subscribe([this](const AutoPathTarget&) { _isTravelling = true; }),
                 path.Arrived.Subscribe([this](const AutoPathTarget&) { _isTravelling = false; }),
                 path.Cancelled.Subscribe([this](const std::string&) { _isTravelling = false; }),
                 path.Failed.Subscribe(onFailed));
}

// ---- crimes

Base::Subscription Tidings::Hear(ZelkPk& pk)
{
    return pk.ValueChanged.Subscribe([this, &pk](uint32_t crid, float points, int32_t tier) {
        // A count that has not moved since the last event marks a value learnt at entering: 0
        // after 0 is no news, 1 after 0 is. The exchange stands before the crid test, so events
        // about other units keep the stored count current too.
        const bool isLearntAtEntering = std::exchange(_crimeUpdates, pk.ValueUpdates) == pk.ValueUpdates;
        if (pk.client && pk.client->Self && pk.client->Self->crid == crid)
            OnCrime(points, tier, !isLearntAtEntering);
    });
}

/// Each tier changes the colour of the name and the merchants' prices.
void Tidings::OnCrime(float points, int32_t tier, bool isNews)
{
    // The exchange must come first: it stores the tier even when nothing is told. Entering with
    // tier 2 is silent but remembered, so a later update to 2 says nothing and one to 3 is told.
    if (std::exchange(_crimeTier, tier) == tier || !isNews)
        return;
    // Rounded up, so that 0.3 points read as 1 and not as 0 while some are still left.
    if (points > 0)
        TellTiding(Kind::Chat, "W5.HUD.CRIME", Base::ToInt(std::ceil(points)));
    else
        TellTiding(Kind::Chat, "W5.HUD.NO_CRIME");
}

// ---- letters

Tidings::Heard Tidings::Hear(ZelkMail& mail)
{
    return AllOf(mail.ListChanged.Subscribe([this, &mail] { OnLetters(mail); }),
                 mail.Link.LeftWorld.Subscribe([this] {    // the next character has other letters, and other crimes
                     _isNearlyFull = false;
                     _crimeTier = 0;
                 }));
}

void Tidings::OnLetters(const ZelkMail& mail)
{
    constexpr int64_t room = 10;    // for letters to come, when the warning does
    const int64_t count = std::ssize(mail.Inbox);
    const bool isNearlyFull = count >= ZelkMail::InboxMax - room;
    // Warns on crossing the limit, not at every change of the list. If InboxMax were 100, the 90th
    // letter would warn, the 91st would not, and falling to 89 would arm the warning again.
    if (!std::exchange(_isNearlyFull, isNearlyFull) && isNearlyFull)
        TellTiding(Kind::Chat, "W5.HUD.MAIL_FULL", count, ZelkMail::InboxMax);
}

// ---- the guild

Tidings::Heard Tidings::Hear(ZelkGuild& guild)
{
    return AllOf(guild.MemberOnline.Subscribe([this](uint32_t, bool online, const std::string& name) { OnMate(online, name); }),
                 guild.InviteAnswered.Subscribe([](bool accepted, uint32_t) {
                     TellTiding(Kind::Floating, accepted ? "W5.HUD.GUILD_ACCEPTED" : "W5.HUD.GUILD_REFUSED");
                 }));
}

// The event brings a name, so both filters compare names: the player himself and anyone on the
// friend list are left out. If the link or the friends are not running, that filter is skipped and
// the notice still goes out.
void Tidings::OnMate(bool online, const std::string& name) const
{
    const auto* const friends = Systems::Running<Social::ZelkFriends>();
    const Systems::ZelkLink* const link = Systems::OwnLink();
    if (link && link->SelfInit && link->SelfInit->PlayerName == name)
        return;
    if (friends && std::ranges::count(friends->FriendList(), name, &Protocol::Game::FriendInfo::Name))
        return;    // a friend's coming is told already
    const std::string_view key = online ? "W5.HUD.MATE_CAME" : "W5.HUD.MATE_WENT";
    ZelkNoticeOut::ShowChat(nullptr, TidingsSource, ZelkUiText::T(key, Game::ZelkTexts::Literal(name)), key,
                            uint16_t(ChatChannel::Corps));
}

}
