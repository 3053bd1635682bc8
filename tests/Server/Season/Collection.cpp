/*
 * Keeps what a character has collected and which frame and badge he wears, and answers the client
 * about both. Deeds raise counters, and Unlock turns counters and the size of the collection into
 * titles and frames, round after round until nothing new comes. Apart from the looks stored in
 * Looks, ownership is worked out from pass and titles on every question, so a stored choice passes
 * through WornBy before anyone sees it. SendCatalog tells the player himself, ShowLook also those
 * around him, and both keep silent while the season is off.
 */
#include "Features/Season/TalvorCollectionData.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Server/Character/Titles.h"
#include "Server/Core/Player.h"
#include "Server/Season/Card.h"

// Titles are won by counted deeds and by collecting; frames and badges come with titles, with the pass, or as gifts.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
namespace Data = TalvorCollectionData;
namespace Kind = TalvorLookKind;

namespace {

struct Collected {
    std::map<std::string, uint32_t, std::less<>> Counters;
    std::set<uint16_t> Won;                          // titles, each given once
    std::set<std::pair<uint8_t, int32_t>> Looks;     // kind and id
    // 0 means that nothing is worn. The array ends at Badge, so a kind must be checked before it
    // is used as an index.
    std::array<uint16_t, Kind::Badge + 1> Worn{};    // by kind
};
Collected& CollectedBy(const Player& player) { return player.Who.More.Get<Collected>(); }

bool HasTitleOf(const Player& player, std::string_view category)
{
    return std::ranges::any_of(Data::Titles().titles,
                               [&](const auto& title) { return title.category == category && Titles::Has(player, title.id); });
}

// A default look, an entry in Looks, the pass, one certain title or a title of a category: one of
// these is enough. Only Looks is stored here, so a look that came with the pass or a title goes
// when that goes. A null look, from an id that the tables do not know, is nobody's.
bool Owns(Player& player, uint8_t kind, const auto* look)
{
    if (!look)
        return false;
    const TalvorLookSource& source = look->source;
    return source.default_ || CollectedBy(player).Looks.contains({kind, look->id}) || (source.plat && PassOf(player).Has)
           || Titles::Has(player, source.title) || HasTitleOf(player, source.category);
}

bool Owns(Player& player, uint8_t kind, uint16_t id)
{
    return kind == Kind::Frame ? Owns(player, kind, Data::Frame(id)) : Owns(player, kind, Data::Badge(id));
}

uint16_t WornBy(Player& player, uint8_t kind)
{
    const uint16_t id = CollectedBy(player).Worn[kind];
    // The choice stays stored while it is not owned, so a frame from the pass shows again once the
    // pass is back.
    return Owns(player, kind, id) ? id : 0;
}

TalvorCollectionInfo CatalogOf(Player& player)
{
    TalvorCollectionInfo catalog{
        .Frame = WornBy(player, Kind::Frame), .Badge = WornBy(player, Kind::Badge), .Plat = PassOf(player).Has};
    for (const TalvorFrameDef& frame : Data::Frames().frames)
        catalog.Collection += catalog.Frames.emplace_back(TalvorCatalogItem{frame.id, Owns(player, Kind::Frame, &frame)}).Owned;
    for (const TalvorBadgeDef& badge : Data::Badges().badges)
        catalog.Collection += catalog.Badges.emplace_back(TalvorCatalogItem{badge.id, Owns(player, Kind::Badge, &badge)}).Owned;
    // Titles are counted in a loop of their own, because the next one compares against the
    // finished sum. With 3 frames, 2 badges and 4 titles Collection is 9, and a title that asks
    // for 10 shows 9 of 10.
    for (const TalvorTitleDef& title : Data::Titles().titles)
        catalog.Collection += Titles::Has(player, title.id);
    for (const auto& [id, category, name, slot, reuse, power, plat, condition] : Data::Titles().titles)
        catalog.Titles.push_back({id, Titles::Has(player, id),
                                  condition.collection > 0 ? catalog.Collection : CollectedBy(player).Counters[condition.counter],
                                  condition.collection > 0 ? uint32_t(condition.collection) : condition.min});
    return catalog;
}

/// Gives what is due, and what is due for that in turn.
void Unlock(Player& player)
{
    Collected& has = CollectedBy(player);
    // The state before this round: what is given below does not raise its Collection.
    const TalvorCollectionInfo catalog = CatalogOf(player);
    bool more = false;
    for (const TalvorCatalogTitle& title : catalog.Titles)
        if (title.Target > 0 && title.Progress >= title.Target && has.Won.insert(title.Id).second) {
            // Won decides, not Titles::Has, so a title that was taken away later is not given
            // again. Titles with a target of 0 are left out, or 0 of 0 would win them at once.
            Titles::Give(player, title.Id);
            more = true;
        }
    for (const TalvorFrameDef& frame : Data::Frames().frames)
        if (frame.source.collection > 0 && catalog.Collection >= frame.source.collection)
            more |= has.Looks.emplace(Kind::Frame, frame.id).second;
    // A new title or frame may lift Collection over the next threshold: from 9 to 10 it opens a
    // frame that asks for 10. The recursion ends because Won and Looks accept each entry once.
    if (more)
        Unlock(player);
}

void SendCatalog(Player& player, uint16_t result = TalvorCollectionResult::Ok, uint16_t req = 0)
{
    if (IsOn(player.World))
        player.Send(TalvorProfileMessages::Collection(result, req, CatalogOf(player)));
}

SPackMessage LookOf(Player& player)
{
    return TalvorProfileMessages::Look(player.Crid, WornBy(player, Kind::Frame), WornBy(player, Kind::Badge), PassOf(player).Has);
}

void OnCollectionRequest(Player& player, const HPackMessage& request)
{
    if (request.Para1 == TalvorCollectionOp::Catalog)
        return SendCatalog(player, TalvorCollectionResult::Ok, request.Para2);
    // An operation other than Catalog is read as a choice. The kind is checked first, since it
    // becomes an index into Worn. A refusal carries the catalogue too, with the look that still
    // holds.
    const auto asked = TalvorProfileMessages::SelectArg(request);
    if (!asked || (asked->Kind != Kind::Frame && asked->Kind != Kind::Badge))
        return SendCatalog(player, TalvorCollectionResult::BadKind, request.Para2);
    if (asked->Id != 0 && !Owns(player, asked->Kind, asked->Id))
        return SendCatalog(player, TalvorCollectionResult::NotOwned, request.Para2);
    CollectedBy(player).Worn[asked->Kind] = asked->Id;
    SendCatalog(player, TalvorCollectionResult::Ok, request.Para2);
    ShowLook(player);
}

void OnSighted(Player& viewer, Player& other)
{
    // Someone with nothing to show costs the viewer no message.
    if (IsOn(viewer.World) && (WornBy(other, Kind::Frame) || WornBy(other, Kind::Badge) || PassOf(other).Has))
        viewer.Send(LookOf(other));
}

template <uint8_t kind>
void OnLookCommand(Player& player, const GmWords& words)
{
    if (words.Text(0) == "ver")
        GiveLook(player, kind, words.Int(1));
    else if (words.Text(0) == "sec")
        WearLook(player, kind, uint16_t(words.Int(1)));
    else
        player.Tell(".cerceve | .rozet ver ID | sec ID");
}

void OnResetCommand(Player& player, const GmWords& words)
{
    if (words.Text(0) != "sifirla")
        return player.Tell(".koleksiyon sifirla");
    // Won is emptied as well, so the titles taken below can be earned again from zero.
    CollectedBy(player) = {};
    for (const TalvorTitleDef& title : Data::Titles().titles)
        Titles::Take(player, title.id);
    SendCatalog(player);
    ShowLook(player);
}

void OnCountCommand(Player& player, const GmWords& words)
{
    // Goes through Deeds like a real deed, so other subscribers hear of it too, and counts at
    // least 1.
    if (words.Text(0) == "ekle")
        Deeds().Raise(player, words.Text(1), std::max(1, words.Int(2)));
    else
        player.Tell(".sayac ekle OLAY ADET");
}

const Zelk::Base::Subscription collectionDeeds = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    if (!IsOn(player.World) || deed.empty())
        return;
    CollectedBy(player).Counters[std::string(deed)] += uint32_t(times);
    Unlock(player);
});

const Area collection("SeasonCollection", {.Requests = {{TalvorCmd::ZELK_CTOS_COLLECTION, OnCollectionRequest}},
                                           .GmCommands = {{".cerceve", OnLookCommand<Kind::Frame>},
                                                          {".rozet", OnLookCommand<Kind::Badge>},
                                                          {".koleksiyon", OnResetCommand},
                                                          {".sayac", OnCountCommand}},
                                           .Sighted = OnSighted});

}

void GiveLook(Player& player, uint8_t kind, int32_t id)
{
    if (id == 0 || !CollectedBy(player).Looks.emplace(kind, id).second)
        return;
    // Comes before the catalogue is sent, so that this already holds what the gift has opened.
    Unlock(player);
    SendCatalog(player);
}

// The kind must be Frame or Badge, as it indexes Worn directly. An id that he does not own is
// dropped without a word; 0 takes the look off.
void WearLook(Player& player, uint8_t kind, uint16_t id)
{
    if (id != 0 && !Owns(player, kind, id))
        return;
    CollectedBy(player).Worn[kind] = id;
    ShowLook(player);
}

void ShowLook(Player& player)
{
    if (IsOn(player.World))
        player.World.ToAll(player, LookOf(player));
}

}
