/*
 * Draws prizes from one table of kinds, for chests and for a lottery, and brings them into the bag
 * or keeps them until it has room. A drawn prize rests in OpenedChest or Ticket until a request
 * takes it. HandOver then appends it to Waiting, from which Deliver moves to the bag whatever
 * fits. While something still waits, LookForRoom tries again at intervals, and neither a chest nor
 * the lottery draws anything new.
 */
#include "Server/Items/Prizes.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Artisan.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"

/// Treasure chests and the lottery.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t WheelKeeper = 31396;    // in the town
// The order counts: the first Grand entries earn a thanks, the lottery shows the first 15, and a
// chest reports its prize by position.
constexpr uint32_t Winnings[] = {150003, 280003, 160003, 290002, 310003, 300002, 423203, 619001,
                                 582000, 583000, 584000, 412001, 412101, 412000, 424867, 424865};
constexpr size_t Grand = 5;    // the first of them

uint32_t DrawPrize(Player& player) { return Winnings[player.World.Dice.Range(0, int32_t(std::size(Winnings)))]; }

// The items are made only to be described to the client; none of them enters a bag.
std::string Records(const Catalog& rows, std::span<const uint32_t> kinds)
{
    std::string bytes;
    for (const uint32_t kind : kinds)
        bytes += Bag::New(rows, kind).ToArray();
    return bytes;
}

/// Prizes that were won while the bag was full. They come as soon as it has room, and before anything else is won.
struct Waiting {
    std::vector<std::pair<uint32_t, int32_t>> Prizes;    // kinds, and how many of each
};

auto& WaitingOf(Player& player) { return player.Who.More.Get<Waiting>().Prizes; }

// With 5 waiting and room for 3, Give returns 3 and the entry stays with 2. Spent entries are
// erased after the loop, as erasing inside it would spoil its iterators.
bool Deliver(Player& player)    // what finds room; true: nothing waits any more
{
    auto& waiting = WaitingOf(player);
    for (auto& [kind, count] : waiting)
        count -= Bag::Give(player, kind, count);
    std::erase_if(waiting, [](const auto& prize) { return prize.second <= 0; });
    return waiting.empty();
}

// Ends by itself when nothing waits. The timer keeps the crid instead of the player, who may have
// left before it fires.
void LookForRoom(Player& player)
{
    constexpr float again = 2;
    if (!Deliver(player))
        player.World.After(again, [&world = player.World, crid = player.Crid] {
            if (Player* const still = world.Find<Player>(crid))
                LookForRoom(*still);
        });
}

void PutAside(Player& player, const std::vector<uint32_t>& won)
{
    for (const uint32_t prize : won)
        WaitingOf(player).emplace_back(prize, 1);
}

bool HandOver(Player& player, const std::vector<uint32_t>& won = {})    // false: some still wait for room
{
    constexpr uint16_t noRoom = 14;
    // Must be asked before PutAside: a list that already had entries has its timer running, and a
    // second one would search beside it.
    const bool isLookedFor = !WaitingOf(player).empty();
    PutAside(player, won);
    if (Deliver(player))
        return true;
    player.Send({FmiCmd::FMI_STOC_OPERATE_SURBOX, noRoom});
    if (!isLookedFor)
        LookForRoom(player);
    return false;
}

constexpr uint32_t InTheMiddle = 412000;    // of a chest, for who doesn't spin it

struct OpenedChest {
    uint32_t Prize = 0;    // 0: none is open
    bool Spun = false;
};

void OpenChest(Player& player, uint32_t erid)
{
    enum : uint16_t { Opened = 5, DataError = 9, AlreadyOpen = 12, ChestPanel = 148 };
    // Called without new prizes, HandOver only tries to deliver the old ones; if some remain it
    // has already told the player, and the chest stays closed.
    if (!HandOver(player))
        return;
    const Item* const chest = Bag::Find(player.Who, erid);
    uint32_t& prize = player.More.Get<OpenedChest>().Prize;
    // A chest whose prize isn't taken yet blocks the next one, which would overwrite it.
    if (!chest || !chest->Box || prize)
        return player.Send({FmiCmd::FMI_STOC_OPERATE_SURBOX, prize ? AlreadyOpen : DataError});
    player.Send({FmiCmd::FMI_STOC_OPERATE_SURBOX, Opened, 0, 0, ArchiveExtensions::Pack(chest->ExcelId)});
    Bag::Remove(player, *chest, 1, Bag::Reason::Other);

    // The slot is used as an index unchecked, so Range must leave out its upper end.
    const int32_t slot = player.World.Dice.Range(0, int32_t(std::size(Winnings)));
    prize = Winnings[slot];
    const std::string centre = Records(player.World.Rows, std::span(&InTheMiddle, 1));
    // The client gets 17 records, the one for the middle first. That is why the position below is
    // slot + 1: slot 5, kind 300002, is record 6.
    player.Send({FmiCmd::FMI_STOC_SETSURBOXITEM, 0, std::size(Winnings) + 1, 1, centre + Records(player.World.Rows, Winnings)});
    player.Send({FmiCmd::FMI_STOC_SAVE_RANDITEMPOS, 0, uint16_t(slot + 1), 0});
    player.Send(FeatureWire::OpenPanel(ChestPanel, 0));
}

void OnChest(Player& player, const HPackMessage& request)
{
    enum : uint16_t { Spin = 2, Take = 3, Awarded = 4, Open = 5 };
    if (request.Para1 == Open)
        return OpenChest(player, FeatureWire::Join(request.Para2, request.Para3));
    OpenedChest& opened = player.More.Get<OpenedChest>();
    // Spinning only marks the chest; the prize was settled when it was opened.
    if (opened.Prize != 0 && request.Para1 == Spin)
        opened.Spun = true;
    if (opened.Prize == 0 || request.Para1 != Take)
        return;
    const uint32_t prize = opened.Spun ? opened.Prize : InTheMiddle;
    // Cleared before the prize is handed over, so that a repeated Take finds nothing open.
    opened = {};
    // If it has to wait, HandOver has sent the message about room instead of this award.
    if (HandOver(player, {prize}))
        player.Send({FmiCmd::FMI_STOC_OPERATE_SURBOX, Awarded, 0, 0, ArchiveExtensions::Pack(prize, 1u)});
}

struct Ticket {
    std::vector<uint32_t> Won;    // what he has won and not taken yet
    bool MayThank = false;
};

struct ThanksBoard {
    std::string Names = "Aybars\n", Words = Spoken("Şans benden yana!\n", "Luck is on my side!\n");
};

void Tell(Player& player, uint16_t what, size_t number, std::string data = {})
{
    player.Send({FmiCmd::FMI_STOC_OPERATE_NEW_SURBOX, what, uint16_t(number), 0, std::move(data)});
}

void Draw(Player& player, bool seventeen)
{
    enum : uint16_t { Hit = 1, Hits = 4 };
    constexpr uint32_t card = 440547;
    constexpr int64_t price = 100;
    std::vector<uint32_t>& won = player.More.Get<Ticket>().Won;
    // Payment comes last, so that a refused draw costs nothing. A single draw takes a card if
    // there is one, else 100 points; seventeen cost 1500 points and no card is tried.
    if (!won.empty() || !HandOver(player)
        || !(seventeen ? Points::Pay(player, 15 * price) : Bag::Take(player, card, 1) || Points::Pay(player, price)))
        return;
    std::string kinds;
    while (won.size() < (seventeen ? 17u : 1u))
        kinds += ArchiveExtensions::Pack(won.emplace_back(DrawPrize(player)));
    // Seventeen prizes are sent as bare kinds, a single one as a full item record.
    Tell(player, seventeen ? Hits : Hit, won.size(), seventeen ? kinds : Records(player.World.Rows, won));
}

void Take(Player& player)
{
    enum : uint16_t { Taken = 2, AllTaken = 5 };
    Ticket& ticket = player.More.Get<Ticket>();
    // Emptying the ticket first makes a second Take harmless and allows the next draw.
    const std::vector<uint32_t> won = std::exchange(ticket.Won, {});
    if (won.empty())
        return;
    // All seventeen always earn a thanks, a single prize only if it is a grand one: 310003 does,
    // 300002 doesn't. Each take sets this anew, so an unused thanks lapses.
    ticket.MayThank = won.size() > 1 || std::ranges::count(std::span(Winnings).first(Grand), won.front()) > 0;
    HandOver(player, won);
    Tell(player, won.size() > 1 ? AllTaken : Taken, ticket.MayThank);
}

void OnLottery(Player& player, const HPackMessage& request)
{
    enum : uint16_t { Show = 0, DrawOne = 1, TakeOne = 2, DrawAll = 6, TakeAll = 7, Thank = 10, ReadBoard = 11 };
    constexpr uint16_t showcase = 15, boardAnswer = 7;
    ThanksBoard& board = player.World.More.Get<ThanksBoard>();
    switch (request.Para1) {
    case Show: return Tell(player, Show, showcase, Records(player.World.Rows, std::span(Winnings).first(showcase)));
    case DrawOne:
    case DrawAll: return Draw(player, request.Para1 == DrawAll);
    case TakeOne:
    case TakeAll: return Take(player);
    case Thank:
        // The exchange uses up the right, so one win gives one entry. Name and words both go in at
        // the front, which keeps line n of one beside line n of the other.
        if (std::exchange(player.More.Get<Ticket>().MayThank, false)) {
            board.Names.insert(0, player.Who.Name + "\n");
            board.Words.insert(0, Zelk::Base::FromUtf16Bytes(request.Data).c_str() + std::string("\n"));
        }
        // Whoever thanks gets the board back at once, also when he had no right to.
        [[fallthrough]];
    case ReadBoard:
        // Names and words travel as one text; the length of the names tells where the words begin.
        return Tell(player, boardAnswer, Zelk::Base::Utf16Length(board.Names),
                    FeatureWire::TerminatedText(board.Names + board.Words));
    }
}

void OpenLottery(Player& player, Npc&)
{
    constexpr uint16_t panel = 103;
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(panel, 0));
}

/// What is drawn already is his, though he hasn't taken it yet.
void OnLeft(Player& player)
{
    // Waiting hangs on player.Who, which lasts over a log-out, whereas the ticket and the chest
    // hang on the player himself. A chest's prize is kept even if it wasn't spun.
    PutAside(player, player.More.Get<Ticket>().Won);
    if (const uint32_t prize = player.More.Get<OpenedChest>().Prize)
        PutAside(player, {prize});
}

const Area prizes("Prizes",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_OPET_SURBOX, OnChest}, {FmiCmd::FMI_CTOS_ER_OPET_NEW_SURBOX, OnLottery}},
                   .Choices = {{Artisan::Id, Artisan::AskLottery, OpenLottery}, {WheelKeeper, Artisan::AskLottery, OpenLottery}},
                   .Entered = LookForRoom,
                   .Arrived =
                       [](Player& player) {    // his client has closed it
                           // Gives the drawn prize, spun or not, and not the one in the middle;
                           // the chest is emptied first so that it can't be given twice.
                           if (const uint32_t prize = std::exchange(player.More.Get<OpenedChest>(), {}).Prize)
                               HandOver(player, {prize});
                       },
                   .Left = OnLeft});

}

bool Prizes::Give(Player& player, uint32_t kind, int32_t count)
{
    // With 5 won and room for 3, left is 2: those wait and the result is false.
    const int32_t left = count - Bag::Give(player, kind, count);
    if (left <= 0)
        return true;
    WaitingOf(player).emplace_back(kind, left);
    // Size 1 means that the list was empty until now. Only then is a timer needed, and the player
    // isn't told again for each further prize.
    if (WaitingOf(player).size() == 1) {
        SayBagIsFull(player);
        LookForRoom(player);
    }
    return false;
}

int32_t Prizes::Awaited(Player& player, uint32_t kind)
{
    int32_t count = 0;
    // A kind can have several entries, as each win appends its own, so they are summed.
    for (const auto& [waiting, left] : WaitingOf(player))
        count += waiting == kind ? left : 0;
    return count;
}

void Prizes::SayBagIsFull(const Player& player)
{
    player.Call(Spoken("Çantan dolu: kalanı yer açılınca gelir.", "Your bag is full: the rest comes as soon as there is room."));
}

}
