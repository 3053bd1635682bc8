/*
 * Keeps a mailbox for each character, in the world and not with the player, so that letters also
 * reach those who are away. Whatever writes a letter ends in Deliver, which stamps it, stores it
 * and tells the receiver if he is in the game; the others hear of unread letters when they enter.
 * The client first asks for the list, which comes without the texts, and then opens a letter by
 * its id. The long letters shown in a panel of their own are made of text ids and pass through no
 * mailbox.
 */
#include "Base/DateTime.h"
#include "Protocol/Game/Social/MailMessages.h"
#include "Server/Core/Company.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Nobody = 0xFFFFFFFF, Postage = 10000, MailScribe = 30600;
constexpr int64_t Day = 86400;
enum : uint16_t { Sent, NoSuchPlayer };

// The base is what a list shows; the text is added only for the box and goes out when the letter
// is opened.
struct Letter : MailListItem {
    std::string Content;
};
// The boxes are keyed by GlobalId. Letters are appended with growing times, so each box is ordered
// from old to new.
struct PostOffice {
    std::map<uint32_t, std::vector<Letter>> Boxes;
    uint32_t LastId = 0x1'0000;    // so that both halves count
    int64_t LastTime = 0;
};

// The first use creates an empty box, so callers need not check whether there is one.
std::vector<Letter>& BoxOf(Player& player) { return player.World.More.Get<PostOffice>().Boxes[player.Who.GlobalId]; }
int64_t Now() { return Zelk::Base::DateTime::UtcNow().UnixSeconds(); }

/// Without a sender it is the system's. No two letters have the same time: lists are asked for by it.
void Deliver(GameWorld& world, const Character* from, uint32_t to, std::string subject, std::string content)
{
    PostOffice& office = world.More.Get<PostOffice>();
    // Follows the clock, but moves at least one second past the last letter. With the last at
    // 1000, a letter at 1000 gets 1001 and one at 1005 gets 1005. Two letters with equal times
    // could be torn apart by a list that asks for what came after the first.
    office.LastTime = std::max(Now(), office.LastTime + 1);
    const Letter letter{{.Id = ++office.LastId,
                         .Type = from ? MailType::Player : MailType::System,
                         .SenderId = from ? from->GlobalId : Nobody,
                         .SendTime = office.LastTime,
                         .UntilTime = office.LastTime + 30 * Day,
                         .SenderName = from ? from->Name : Spoken("Sistem", "System"),
                         .Subject = std::move(subject)},
                        std::move(content)};
    // Stored before the notice goes out, so that a list asked for in response already contains it.
    office.Boxes[to].push_back(letter);
    if (const Player* const here = People::Here(world, to))
        here->Send(MailMessages::NewMail(letter.SenderId));
}

void List(Player& player, std::string_view request)
{
    constexpr size_t PerPacket = 5;
    const auto since = int64_t(ArchiveReader(request).U64());
    // Copying into the base type leaves the Content behind.
    std::vector<MailListItem> newer;
    std::ranges::copy_if(BoxOf(player), std::back_inserter(newer),
                         [since](const Letter& letter) { return letter.SendTime > since; });
    player.SendAll(MailList::Packets(player.Who.GlobalId, newer, PerPacket));
}

void Open(Player& player, uint32_t id)
{
    const auto letter = std::ranges::find(BoxOf(player), id, &Letter::Id);
    if (letter == BoxOf(player).end())
        return player.Send(MailMessages::OpenFailed());
    // exchange hands back the old state, so only the first opening sets the new term of three
    // days. It counts from now: a letter first opened on day 29 runs until day 32, and opening it
    // again doesn't prolong it.
    if (std::exchange(letter->State, 1) == 0)
        letter->UntilTime = Now() + 3 * Day;
    player.Send(MailSingle{.Id = id, .Content = letter->Content}.ToSPack());
}

void Send(Player& player, const NewMailUnit& letter)
{
    constexpr int32_t LeastLevel = 30;
    GameWorld& world = player.World;
    if (player.Who.Level < LeastLevel || !Bag::CanSpend(player, Postage))
        return player.Refuse("sends a letter below the level for it, or without the postage");
    // Nobody in place of an id means that the addressee was given by name.
    const auto to = letter.ToId == Nobody ? People::ByName(world, letter.ToName) : People::ById(world, letter.ToId);
    player.Send(MailMessages::SendResult(to ? Sent : NoSuchPlayer));
    if (!to)
        return;
    // Taken only now that the addressee is known to exist; a wrong name costs nothing.
    Bag::Spend(player, Postage);
    // One of the company who is in the game answers at once with a letter of thanks, and the
    // player's own letter is not stored.
    if (Player* const here = People::Here(world, to->GlobalId); here && IsCompany(*here))
        Deliver(
            world, &here->Who, player.Who.GlobalId, Spoken("Sağ ol!", "Thank you!"),
            Spoken("Mektubun geldi, çok sevindim. Köyde görüşürüz.", "Your letter came, I was so glad. See you in the village."));
    else if (!People::Shuns(world, to->GlobalId, player.Who.GlobalId))
        Deliver(world, &player.Who, to->GlobalId, letter.Subject, letter.Content);
}

void OnMail(Player& player, const HPackMessage& request)
{
    const uint32_t id = MailId::FromParas(request.Para2, request.Para3);
    switch (request.Para1) {
    case MailOp::List: return List(player, request.Data);
    case MailOp::Open: return Open(player, id);
    case MailOp::Send: return Send(player, NewMailUnit::Parse(request.Data));
    // An id that is not in the player's own box erases nothing.
    case MailOp::Delete: std::erase_if(BoxOf(player), [id](const Letter& letter) { return letter.Id == id; });
    }
}

void OnEntered(Player& player)
{
    // State 0 means never opened. One notice covers all such letters, and as they may have several
    // senders it names Nobody.
    if (std::ranges::count(BoxOf(player), 0, &Letter::State) > 0)
        player.Send(MailMessages::NewMail(Nobody));
}

// The ids are template arguments so that each letter becomes a plain function of the player, which
// the table of usable items can hold.
template <int32_t... TextIds>    // of the title, and of each page
void ShowLetter(Player& player)
{
    constexpr uint16_t LetterPanel = 154;
    player.Send({FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, LetterPanel, NoPara, NoPara, ArchiveExtensions::Pack(TextIds...)});
}
constexpr auto ShowOldLetter = ShowLetter<50'021'102, 50'021'103, 50'021'104>;

/// ".mail SUBJECT TEXT", from the system to oneself.
void MailCommand(Player& master, const GmWords& words)
{
    Deliver(master.World, nullptr, master.Who.GlobalId, words.Text(0), words.Rest(1));
}

const Area
    mail("Mail",
         {.Requests = {{FmiCmd::FMI_CTOS_ER_MAIL_MSG, OnMail}},
          .GmCommands = {{".mail", MailCommand}, {".letter", [](Player& master, const GmWords&) { ShowOldLetter(master); }}},
          .ItemUses = {{610377, ShowLetter<78176, 79326, 79328>}, {610378, ShowLetter<78177, 79330, 79476, 79670, 79671, 79672>}},
          .Choices = {{MailScribe, 50'021'101,
                       [](Player& player, Npc&) {
                           // The talk is ended before the letter's panel is opened.
                           Talks::End(player);
                           ShowOldLetter(player);
                       }}},
          .Entered = OnEntered});

}

// Two letters for a newcomer, one from the system and one from the sender. Deliver gives the
// second a later time, so they keep this order, and he need not be in the game yet.
void People::SeedMail(Player& sender, const Character& to)
{
    Deliver(sender.World, nullptr, to.GlobalId, Spoken("Hoş geldin", "Welcome"),
            Spoken("Otuzuncu seviyeden sonra sen de mektup gönderebilirsin.", "From level thirty on you can send letters, too."));
    Deliver(sender.World, &sender.Who, to.GlobalId, Spoken("Selam!", "Hello!"),
            Spoken("Köye geldiğini duydum. Beni arkadaş olarak ekle, tezgâhıma da uğra.",
                   "I heard that you are in the village. Add me as a friend, and have a look at my stall."));
}

}
