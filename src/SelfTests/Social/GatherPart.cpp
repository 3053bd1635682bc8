/*
 * Tests gathering at a fishing spot, and then how a box looks from close by. ToplamaPart finds the
 * box, keeps a copy in `_box` and gathers from it three times: sent there by the automatic path,
 * broken off by walking, and to the end. Begin starts the last two, and WatchBar looks at the bar
 * midway. ToplamaSim then plays a gathering from injected events alone. K7bGatherVisual picks a
 * box that has an object in the world, moves close and takes a picture.
 */
#include "Engine/Render/Renderer.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using World::ZelkCollection;
using World::ZelkGather;
using World::ZelkItemBox;

namespace {

constexpr int32_t FishSpot = 256, Rod = 651389, Fish = 651390;
constexpr Base::Vec2 FishAt{128, 443};

/// A fishes: once in vain, because he walks away, and once until he has a fish. Then once more, without the server.
class ToplamaPart final : public SocialPart {
    Routine Play() override;
    Routine ByWay();
    Routine Interrupted();
    Routine Whole();
    Routine WatchBar(ZelkCollection collection);
    Routine Begin(std::string what);
    Routine ToplamaSim();

    ZelkGather& A() const { return *SA->Gather; }
    int32_t FishCount() const
    {
        // Both panels are added up, so a fish counts whichever of the two it lands in.
        return inventory->Table.Count(Items::ZelkPanels::Bag, Fish) + inventory->Table.Count(Items::ZelkPanels::Special, Fish);
    }
    Engine::Ref<World::ZelkGatherVisual> _visual;
    ZelkItemBox _box;
};

const SocialPart::Entry<ToplamaPart> toplamaPart("toplama");

Routine ToplamaPart::Play()
{
    constexpr float nearEnough = 6;
    _visual = Engine::FindAny<World::ZelkGatherVisual>();
    Check(bool(_visual), "ZelkGatherVisual sahnede");
    // Everything below goes through `_visual`, so without it the part cannot go on.
    if (!_visual)
        co_return;
    co_await Goto(1);
    co_await Tp(FishAt + Vec2{1.5f, 0});
    // Searches anew at each call, so the wait sees a box that appears late. It accepts the kind
    // FishSpot within 6 of FishAt and gives null if there is none.
    const auto box = [&] { return A().Nearest(FishAt, FishSpot, nearEnough); };
    co_await WaitFor([&] { return box() != nullptr; }, 6, "balık noktası ITEMBOX görünür");
    Step(Format("görülen ITEMBOX: {0} (model {1}, yer tutucu {2})", A().Boxes.Count(), _visual->Models, _visual->Placeholders));
    if (!box())
        co_return;
    // A copy, because the steps below run for a long time while the client's own entry can change
    // or go away. Whole also needs the GatherNumber of this moment to set against the later one.
    _box = *box();
    // Being known to the gathering code is not enough: the box must also have an object in the
    // visual and be listed among the client's NPCs.
    co_await WaitFor(
        [&] { return _visual->Objects.contains(_box.Crid) && client->Npcs.Has(_box.Crid); }, 2,
        Format("kutu {0} '{1}' dünyada ({2:0.#}, {3:0.#}) durum {4}", _box.Crid, _box.Name(), _box.X, _box.Z, _box.State));
    json.Set("box", _box.Crid).Set("name", _box.Name()).Set("boxes", int32_t(A().Boxes.Count()));
    json.Set("models", _visual->Models).Set("placeholders", _visual->Placeholders);
    co_await EnsureItem(Rod);
    co_await ByWay();
    co_await Interrupted();
    // ByWay and Interrupted both end with A walking off, so he is put back beside the box before
    // the try that must succeed.
    co_await Tp(_box.Pos() + Vec2{1.5f, 0});
    co_await Seconds(0.5);
    co_await Whole();
    co_await ToplamaSim();
}

Routine ToplamaPart::Begin(std::string what)
{
    // The count is taken before the call, and only a rise counts as a start. An earlier gathering
    // therefore cannot pass for this one.
    const int32_t before = A().CollectionsStarted;
    std::string why;
    const bool begins = Taken(_visual->CollectAt(_box.Crid), why);
    Check(begins, what + (begins ? "" : ": " + why));
    co_await WaitFor([&] { return A().CollectionsStarted > before; }, 5, "NUCL_DO_COLLECTION");
}

/// Whoever is sent to a box gathers there, as he would talk to somebody.
Routine ToplamaPart::ByWay()
{
    constexpr float away = 6;
    // Moves 6 away first, so that the automatic path has some way to go before it gathers.
    WalkTo(Here() + Vec2{away, 0});
    co_await Seconds(2);
    const int32_t before = A().CollectionsStarted;
    std::string why;
    const bool begins = Taken(SA->AutoPath->GoToNpc(_box.NameTextId, 1, _box.X, _box.Z, _box.Name()), why);
    Check(begins, "kutuya otomatik yol" + (begins ? "" : ": " + why));
    co_await WaitFor([&] { return A().CollectionsStarted > before; }, 10, "otomatik yol kutuda toplamaya başladı");
    // Walking breaks the gathering off. The wait for an empty Current keeps it from running on
    // into Interrupted, which starts its own.
    WalkTo(Here() + Vec2{away / 2, 0});
    co_await WaitFor([this] { return !A().Current; }, 3, "yürüyünce toplama kesildi");
}

Routine ToplamaPart::Interrupted()
{
    constexpr float away = 3;
    const int32_t fish = FishCount();
    std::string reason;
    {
        // The subscription comes before the start so that no event is missed, and it ends with the
        // block. `reason` stays empty if no interruption is reported, and the check below then
        // fails.
        const Base::Subscription heard =
            A().CollectionInterrupted.Subscribe([&](const ZelkCollection&, const std::string& cause) { reason = cause; });
        co_await Begin("topla (kesinti sınaması)");
        // The short pause lets the gathering get under way, so that the walk interrupts something
        // that is already running.
        co_await Seconds(0.4);
        WalkTo(Here() + Vec2{away, 0});
        co_await WaitFor([&] { return !reason.empty(); }, 3, "kesinti olayı");
    }
    Check(reason == "hareket", "kesinti nedeni '" + reason + "'");
    // A fish that came in spite of the interruption would come late. The count is therefore
    // compared only after a wait, not straight after the event.
    co_await Seconds(6.5);
    Check(FishCount() == fish, Format("kesilen toplama balık vermedi ({0})", FishCount()));
    json.Set("interrupt", reason);
}

Routine ToplamaPart::Whole()
{
    constexpr float standing = 0.05f;
    const int32_t fish = FishCount(), left = _box.GatherNumber;
    bool isComplete = false;
    // Subscribed before Begin, because the gathering may complete while WatchBar is still busy.
    // The flag keeps that, and the wait for it then ends at once.
    const Base::Subscription heard = A().CollectionCompleted.Subscribe([&](const ZelkCollection&) { isComplete = true; });
    co_await Begin("topla");
    // Last is copied before anything else can start. If it is empty, the bar is not watched and
    // the wait for the end falls back to 10 seconds; with a bar of 4 seconds it would be 9.
    const ZelkGather::Collection last = A().Last;
    if (last)
        co_await WatchBar(*last);
    co_await WaitFor([&] { return isComplete; }, last ? last->ProgressSeconds + 5 : 10, "toplama süresi doldu");
    co_await WaitFor([&] { return FishCount() > fish; }, 6, "balık çantada (13324)");
    co_await Seconds(0.8);

    // The box may be gone after the catch, so it is looked up again by its Crid. Null is a valid
    // outcome: it is reported as -1 and passes the check.
    const ZelkItemBox* const box = A().Boxes.Find(_box.Crid);
    Step(Format("toplama sayısı {0} → {1}, kutu durum {2}, kutu {3}", left, box ? box->GatherNumber : -1,
                box ? int32_t(box->State) : -1, box ? "duruyor" : "kalktı"));
    Check(!box || box->GatherNumber >= 0, "NUCL_UPDATE_GATHER_NUMBER ya da kutu açıldı/kalktı");
    json.Set("fish", FishCount() - fish).Set("gatherNumber", box ? box->GatherNumber : -1);
    Frame(7.5f, 30, 35);
    co_await Seconds(1.2);
    // The crouch is a fraction that need not reach exactly 0; below 0.05 counts as standing again.
    Check(_visual->SelfCrouch < standing, Format("kalktı (çömelme {0:0.00})", _visual->SelfCrouch));
}

Routine ToplamaPart::WatchBar(ZelkCollection collection)
{
    Check(collection.BoxCrid == _box.Crid && collection.ProgressSeconds > 0,
          Format("ilerleme çubuğu verisi: {0} (çömelme {1} + çubuk {2} + kalkma {3} sn)", collection.ToString(),
                 collection.CrouchSeconds, collection.ProgressSeconds, collection.StandSeconds));
    json.Set("gatherType", int32_t(collection.GatherType)).Set("rawTime", F(collection.RawTime, 2));
    json.Set("barSeconds", F(collection.ProgressSeconds, 2));
    // Picks a moment inside the bar, whatever its length: 40 % of it, but at most 1.5 seconds
    // after it starts. A bar of 3 seconds is looked at after 1.2, one of 5 seconds after 1.5
    // instead of 2.
    const double halfWay = collection.BarStartsAt() + std::min(0.4f * collection.ProgressSeconds, 1.5f);
    co_await WaitFor([&] { return Systems::ZelkLink::Now() > halfWay; }, 5, "çubuk dolmaya başladı");
    Frame(5.5f, 20, 70);
    co_await Seconds(0.25);
    const float progress = _visual->BarProgress();
    // Progress must lie strictly between the ends: 0 would mean that the bar has not begun, 1 that
    // it is already full.
    Check(_visual->SelfCrouch > 0.5f && progress > 0 && progress < 1,
          Format("çömelme {0:0.00}, ilerleme {1:0.00}", _visual->SelfCrouch, progress));
    co_await Shot("toplama");
}

/// The client alone, with what a server would send.
Routine ToplamaPart::ToplamaSim()
{
    using namespace Protocol::Game;
    constexpr uint32_t crid = 0x7F000101, model = 402;
    constexpr uint8_t byHand = 0;
    constexpr float seconds = 5;
    // The same id is given as the one who gathers and as the event's NuclCrid, so the injected
    // gathering concerns the player himself.
    const uint32_t self = SA->Link.SelfCrid;
    const auto place = Here() + Base::Vec2{1.5f, 0};
    // The box is placed 1.5 beside the player, so he need not move before gathering.
    Inject(Net::RawGameEvent{.Msg = NpcObjectBuilder::BuildCreateObj({.Crid = crid,
                                                                      .ExcelId = FishSpot,
                                                                      .ActorId = model,
                                                                      .Kind = NpcKind::ItemBox,
                                                                      .X = place.X,
                                                                      .Z = place.Y,
                                                                      .NameTextId = 0xFFFFFFFF})});
    // The injected event needs a little time to pass through the client before the box can be
    // looked for.
    co_await Frames(2);
    Check(A().Boxes.Has(crid) && _visual->Objects.contains(crid), "benzetim kutusu dünyada");
    Inject(Net::RawGameEvent{
        .Msg = GatherMessages::DoCollection(self, byHand, seconds, crid), .Nucl = Nucl::NUCL_DO_COLLECTION, .NuclCrid = self});
    // Looks at the visual 2.5 seconds into a gathering announced with 5. The wait for its end adds
    // up to 7 more, which leaves room for getting down and up.
    co_await Seconds(2.5);
    Check(_visual->SelfCrouch > 0.5f && _visual->BarProgress() > 0,
          Format("çömelme {0:0.00}, ilerleme {1:0.00}", _visual->SelfCrouch, _visual->BarProgress()));
    co_await WaitFor([this] { return !A().Current; }, 7, "benzetim toplama bitti");
    // Takes the injected box out again, which both tests the removal and keeps it from staying
    // behind in the client. No fish is counted, as no server takes part.
    Inject(Net::ObjRemovedEvent{.Crid = crid, .Destroy = true});
    co_await Frames(2);
    Check(!A().Boxes.Has(crid), "benzetim kutusu kalktı");
    json.Set("simulation", true);
}

/// What can be gathered has a real model, seen from close by.
class K7bGatherVisual final : public SocialPart {
    Routine Play() override;
    const ZelkItemBox* Choose() const;
    Engine::Ref<World::ZelkGatherVisual> _visual;
};

const SocialPart::Entry<K7bGatherVisual> k7bGatherVisualCloseUp("gorsel_toplama");

const ZelkItemBox* K7bGatherVisual::Choose() const
{
    const ZelkItemBox* chosen = nullptr;
    // Pairs compare their first member first, and false sorts before true. A box of another kind
    // 30 away thus beats a fishing spot 5 away; distance decides only between boxes that are alike
    // in this.
    const auto rank = [this](const ZelkItemBox& box) {
        return std::pair(box.ExcelId == FishSpot, (box.Pos() - Here()).Length());
    };
    // Boxes without an object in the visual are passed over, since there would be nothing to look
    // at. The result points into Boxes, or is null if none fits.
    for (const auto& [crid, box] : SA->Gather->Boxes)
        if (_visual->Objects.contains(crid) && (!chosen || rank(box) < rank(*chosen)))
            chosen = &box;
    return chosen;
}

Routine K7bGatherVisual::Play()
{
    co_await Repeat("toplama");
    _visual = Engine::FindAny<World::ZelkGatherVisual>();
    // `_visual` is tested first because Choose dereferences it.
    co_await WaitFor([this] { return _visual && Choose(); }, 12, "kutu geri geldi");
    const ZelkItemBox* const chosen = _visual ? Choose() : nullptr;
    if (!chosen)
        co_return Fail("ITEMBOX yakın plan: görülen kutu yok");
    // Copied before the teleport and the pauses, during which the entry behind the pointer may go
    // away.
    const ZelkItemBox box = *chosen;
    co_await Tp(box.Pos() + Vec2{2.5f, 1.5f});
    co_await Seconds(1.2);
    // Looked up only after the move, when the box may have lost its object. The report then shows
    // an empty name and 0 renderers instead of failing on a missing key.
    const auto object = _visual->Objects.contains(box.Crid) ? _visual->Objects.at(box.Crid) : nullptr;
    Step(Format("ITEMBOX {0} excel {1} art {2} '{3}': nesne '{4}', {5} çizici; model {6}, figür modeli {7}, yer tutucu {8}",
                box.Crid, box.ExcelId, box.ArtModelId, box.Name(), object ? object->Name : "",
                object ? object->All<Engine::Renderer>(true).size() : 0, _visual->Models, _visual->FigureModels,
                _visual->Placeholders));
    // This is the count of the whole visual, not of the chosen box alone, so a placeholder
    // elsewhere fails the check too.
    Check(_visual->Placeholders == 0,
          Format("ITEMBOX yer tutucu yok (model {0}, yer tutucu {1})", _visual->Models, _visual->Placeholders));
    LookAt(box.Pos(), 6, 22);
    co_await Seconds(0.3);
    co_await Shot("itembox");
    json.Set("part", "gorsel_itembox").Set("box", box.Crid).Set("excel", box.ExcelId).Set("art", box.ArtModelId);
    json.Set("models", _visual->Models).Set("figureModels", _visual->FigureModels).Set("placeholders", _visual->Placeholders);
}

}

}
