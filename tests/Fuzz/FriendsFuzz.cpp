/*
 * Builds one server message from the input and says it to the friends, kindred, mail and player
 * lock modules, which share a single test link. Seeds packs sound messages through Inputs and Run
 * unpacks with ToMessage, so damage can land in the number, a parameter or the payload. After the
 * modules have had the message, the same payload goes straight to parsers that work without a
 * module.
 */
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Game/Start/ZelkFeatures.h"
#include "Protocol/Game/Social/PlayerLockMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    // The first seed lists this friend twice, so a repeated GlobalId is among the sound inputs.
    const FriendInfo ayla{.GlobalId = 7, .Name = "Ayla"};
    return Inputs({
        FriendMessages::List(0, {ayla, ayla}),
        FriendMessages::Request(ayla, 0),
        FriendMessages::Added(ayla, 3),
        FriendMessages::Online(true, 7, "Ayla"),
        FriendMessages::Deleted(1, 7),
        FriendMessages::PlayerNotOnline("Ayla"),
        KindredMessages::Query(KindredQuery::SelfInfo, 0, KindredInfo{.Name = "A"}.ToArray()),
        KindredMessages::Query(KindredQuery::NameList, 0, KindredNameList{.Items = {{1, "A"}}}.ToArray()),
        KindredMessages::Query(KindredQuery::Members, 0, KindredMemberList{.Members = {{.Name = "A"}}}.ToArray()),
        KindredMessages::Query(KindredQuery::Applies, 0, KindredApplyList{.Items = {{.Name = "A"}}}.ToArray()),
        KindredMessages::Query(KindredQuery::Announce, 0, KindredAnnounce{.Text = "hi"}.ToArray()),
        KindredMessages::Base(KindredOp::SetRights, true, 0, Pack(7, 63)),
        KindredMessages::Notice(KindredNotice::ApplyIn, KindredWire::PlayerName(7, "Ayla")),
        MailList{.Items = {{.Id = 1, .UntilTime = INT64_MAX, .Subject = "a"}}}.ToSPack(),
        MailSingle{.Id = 1, .Content = "b"}.ToSPack(),
        PlayerLockMessages::SpecialFlagOnEnter(1 << 24),
        PlayerLockMessages::Return(3, 5, true),
    });
}

/// A number, three parameters and a payload: to the four modules, and to the readers that they don't use.
void Fuzz::Run(std::string_view input)
{
    // The number and the parameters take eight bytes, four 16-bit values; what is left, perhaps
    // nothing, becomes the payload.
    const SPackMessage m = ToMessage(input);

    Game::ZelkFeatures::SetKindred(true);
    TestData::ModuleLink server;
    Social::ZelkFriends friends(server.Link);
    Social::ZelkKindred kindred(server.Link);
    Social::ZelkMail mail(server.Link);
    Social::ZelkPlayerLock lock(server.Link);
    // A plain pointer without ownership. It stays good because friends is declared before mail and
    // so is destroyed after it.
    mail.Friends = &friends;
    server.Say(m);
    // The letters' times come from the message, and the mail seed sets UntilTime to INT64_MAX, so
    // extreme values are part of the input.
    for (const auto& letter : mail.Inbox)
        letter.SendTimeUtc();

    // Each parser has a MayRefuse of its own, because a refusal by the first would otherwise leave
    // Run before the next one saw the payload.
    MayRefuse([&] { NewMailUnit::Parse(m.Data); });
    MayRefuse([&] { KindredItemList::FromBytes(m.Data); });
    HPackMessage request;
    request.Para1 = m.Para1;
    request.Data = m.Data;
    FriendRequests::MakeFriend(request);
    FriendRequests::MakeFriendReturn(request);
    FriendRequests::Delete(request);
    KindredRequests::CreateName(m.Data);
    KindredRequests::Query(m.Data);
    KindredRequests::U32s(m.Data, 2);
    bool suspicious = false;
    PlayerLockRequests::ParseCodes(m.Data, suspicious);
}
