/*
 * Plays the chosen parts one after another in a single login of A and gathers their verdicts for
 * the report. Steps finds the components that the parts share, logs in only if a part needs the
 * world, and runs each part under Guard. BeginPart and EndPart enclose a part and derive its
 * verdict from the failures added in between. Conclude adds the event logs and judges the result
 * files that lie in the report folder.
 */
#include "SelfTests/Gameplay/ZelkK7AutoTest.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkMountCatalog.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Base::Vec2;
using Engine::Routine;
using Engine::Seconds;
namespace Application = Engine::Application;

namespace {

const Scenario::Entry<ZelkK7AutoTest> k7AutoTest({.Switch = "-zelkK7Test",
                                                  .Tag = "[ZELK-K7]",
                                                  .Report = "nuvar_k7_sonuc.json",
                                                  .LogsInItself = true,
                                                  .ResultHasCounts = true});

// What other tools may have left in the report folder.
constexpr const char *UnitFile = "nuvar_k7_birim.json", *WaterFile = "nuvar_k7_su.json";

std::string Parts() { return Application::Argument("-zelkK7Parts", "binek,evcil,pk,su"); }

}

// A plain search within the list, so no part's name may be contained in another's: "pk" would also
// match a part called "pk2".
bool ZelkK7AutoTest::Wants(std::string_view part) const { return Base::Contains(Parts(), part); }

Routine ZelkK7AutoTest::Steps()
{
    // These are set before the early return below, because Conclude reads the events of ride, pet
    // and pk even when no part was played.
    inventory = Engine::FindAny<Items::ZelkInventory>();
    ride = Engine::FindAny<Game::ZelkRide>();
    pet = Engine::FindAny<Game::ZelkFollowPet>();
    pk = Engine::FindAny<Game::ZelkPk>();

    const Seat a = Seat::Parse(Application::Argument("-zelkK7A", Format("{0}:0", Accounts[0])));
    const auto catalog = Game::ZelkMountCatalog::Instance();
    Step(Format(
        "K7 testi: bölümler [{0}], A {1} yuva {2}; binek tablosu {3} satır, PK eşikleri {4}, katalog {5} figür / {6} evcil",
        Parts(), a.User, a.Slot, Game::ZelkK7Logic::Rides().size(), Game::ZelkK7Logic::Pk().levels.size(),
        catalog ? catalog->figures.size() : 0, catalog ? catalog->pets.size() : 0));
    // "su" alone needs no login: the water is judged from a file in Conclude.
    if (!Wants("binek") && !Wants("evcil") && !Wants("pk"))
        co_return;

    co_await Enter(a);
    if (InWorld()) {
        if (Wants("binek"))
            co_await Guard(RideTest(), "binek");
        if (Wants("evcil"))
            co_await Guard(PetTest(), "evcil");
        if (Wants("pk"))
            co_await Guard(PkTest(), "pk");
    }
    // Asked again, since a part may have ended with the connection lost.
    if (client->Phase == Net::NetPhase::InWorld)
        co_await LeaveToMenu(10, Soft);
    Disconnect();
}

// ---- what the parts share

void ZelkK7AutoTest::BeginPart(std::string_view name, const std::string& title)
{
    _part = Json::MakeObject().Set("part", name);
    _failsBeforePart = fails.size();
    Step("========== " + title);
}

// A part is ok if it added no failure: 3 before and 3 after is a pass, 3 and 4 is not. Failures
// from earlier parts don't count against it.
void ZelkK7AutoTest::EndPart() { _parts.Add(_part.Set("ok", fails.size() == _failsBeforePart)); }

Routine ZelkK7AutoTest::GetDown()
{
    if (!ride->IsRiding())
        co_return;
    Try(ride->Dismount());
    co_await Seconds(1.5);
}

// Tries 16 directions, 22.5 degrees apart, and takes the first whose end is walkable and can be
// reached by a path. The cell limit keeps a hopeless search short.
Vec2 ZelkK7AutoTest::RunTarget(float distance) const
{
    constexpr int32_t mostCells = 250'000;
    for (float degrees = 0; degrees < 360 && client->Paths; degrees += 22.5f) {
        const Vec2 place = Here() + Heading(degrees) * distance;
        if (client->IsWalkable(place.X, place.Y) && client->Paths->Find(Here(), place, mostCells))
            return place;
    }
    return Here();
}

// With the server A walks the usual way; without it the avatar alone follows a path of one point.
void ZelkK7AutoTest::RunTo(Vec2 target, bool server)
{
    if (server)
        WalkTo(target);
    else
        client->Self->FollowPath({target});
}

bool ZelkK7AutoTest::Wears(int32_t position, int32_t item) const
{
    const Items::ItemPtr worn = inventory->Equipped(position);
    return worn && worn->ExcelId == item;
}

std::string ZelkK7AutoTest::Tell(std::optional<bool> state) { return state ? Format("{0}", *state) : ""; }

// ---- the result

void ZelkK7AutoTest::Conclude()
{
    // Comes first because it fills _peerLogKeep, which the last line writes out.
    DismissPeer();
    AddJson("parts", _parts);
    AddJson("unit", JudgeUnitTests());
    AddJson("water", Wants("su") ? JudgeWater() : Json());
    AddLines("rideEvents", ride->Events);
    AddLines("petEvents", pet->Events);
    AddLines("pkEvents", pk->Events);
    AddLines("peerLog", _peerLogKeep);
}

void ZelkK7AutoTest::DismissPeer()
{
    // A second call finds no peer and leaves the kept log as it is, which happens when TidyUp has
    // already been here.
    if (peer)
        _peerLogKeep = peer->Log;
    peer.reset();
}

Json ZelkK7AutoTest::JudgeUnitTests()
{
    const auto file = std::filesystem::path(reportFolder) / UnitFile;
    if (!Base::Files::Exists(file)) {
        Fail("birim testi sonucu yok");
        return {};
    }
    const std::string text = Base::Files::ReadText(file);
    // Searches the raw text, so the writer of the file has to keep this exact spelling, including
    // the single space after the colon.
    if (!Base::Contains(text, R"("result": "GEÇTİ")"))
        Fail("birim testlerinden biri başarısız (nuvar_k7_birim.json)");
    return Json::Parse(text);
}

Json ZelkK7AutoTest::JudgeWater()
{
    constexpr int32_t maps = 3;
    const auto file = std::filesystem::path(reportFolder) / WaterFile;
    if (!Base::Files::Exists(file)) {
        Fail("su ekranları üretilmedi");
        return {};
    }
    const Json water = Json::Parse(Base::Files::ReadText(file));
    // A map counts as good when it has its "egik" picture and no "hata" entry.
    const auto good = std::ranges::count_if(water.Items(), [](const Json& map) { return map.Has("egik") && !map.Has("hata"); });
    Check(good >= maps, Format("su: {0}/3 harita ekranı", good));
    for (const Json& map : water.Items()) {
        for (const char* const view : {"egik", "tepe"})
            if (map.Has("egik") && map.Has(view))
                AddShot(map[view].Text());
        // The material is judged only where the file names one.
        if (map.Has("malzeme") && !Base::Contains(map["malzeme"].Text(), "ZELK/Su"))
            Fail(Format("su: {0} malzemesi {1}", map["map"].Text(), map["malzeme"].Text()));
    }
    return water;
}

}
