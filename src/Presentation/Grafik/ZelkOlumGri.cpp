/*
 * Decides when and how far the world is grey, and keeps the lists of what stays coloured.
 * ReliveBegin and ReliveEnd only file requests in State; Tick, run once a frame from the drawing
 * side, applies a waiting revival and then steps the fade, as long as the world is ready. Labels
 * are registered by their root node and sorted into two rendering layers by their depth test,
 * while characters are gathered afresh from the game client. Clock, WorldReady and InWorld can be
 * replaced, so the whole course can run without a game.
 */
#include "Presentation/Grafik/ZelkOlumGri.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/TypeName.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Login/ZelkLoginScreens.h"

namespace Zelk::Grafik {

using namespace Engine;

namespace {

const StartHook olumGriHook("ZelkOlumGri", Wave::Earliest, &ZelkOlumGri::Init);
constexpr float MarkEvery = 0.25f;
constexpr size_t LongestSummary = 399;

}

ZelkOlumGri::Durum ZelkOlumGri::State;
bool ZelkOlumGri::TestSuspend = false;
std::function<double()> ZelkOlumGri::Clock = &Time::Real;
std::function<bool()> ZelkOlumGri::WorldReady = &DefaultWorldReady;
std::function<bool()> ZelkOlumGri::InWorld = &DefaultInWorld;
std::vector<Ref<Node>> ZelkOlumGri::Roots2D;
std::vector<Ref<Renderer>> ZelkOlumGri::Deep2D, ZelkOlumGri::Units;
int ZelkOlumGri::Frames = 0, ZelkOlumGri::MaskFrames = 0, ZelkOlumGri::LastMaskRenderers = 0, ZelkOlumGri::CopyFrames = 0;
bool ZelkOlumGri::_disabled = false, ZelkOlumGri::_endPending = false, ZelkOlumGri::_wasInWorld = false;
bool ZelkOlumGri::_preloaded = false, ZelkOlumGri::_loggedMark = false, ZelkOlumGri::_warm = false;
int64_t ZelkOlumGri::_tickFrame = -1;
double ZelkOlumGri::_nextMark = 0;
int ZelkOlumGri::_marked2D = 0;
std::string ZelkOlumGri::_markTypes;

const Base::Switch colorsOfTheDead("-zelkOlumGriKapali", "the dead see colours");

void ZelkOlumGri::Init()
{
    ResetForTests();
    if (!colorsOfTheDead.IsGiven())
        return;
    _disabled = true;
    Base::Log::Info("[ZELK-OLUMGRI] -zelkOlumGriKapali: ölüm gri ekranı kapalı (karşılaştırma)");
}

// Init calls this too, so it also sets the starting state. The material and _warm stay as they
// are, and a shader once prepared needn't be prepared again.
void ZelkOlumGri::ResetForTests()
{
    State = {};
    Clock = &Time::Real;
    WorldReady = &DefaultWorldReady;
    InWorld = &DefaultInWorld;
    _endPending = _wasInWorld = _preloaded = TestSuspend = _loggedMark = false;
    _tickFrame = -1;
    Frames = MaskFrames = LastMaskRenderers = CopyFrames = 0;
    Roots2D.clear();
    _markTypes.clear();
    _nextMark = 0;
}

Ref<Game::ZelkGameClient> ZelkOlumGri::Client()
{
    const auto& systems = Systems::ZelkSystems::Instance;
    return systems ? systems->client : nullptr;
}

// Without a client there is nothing to wait for, so the fades run. With one, no step is taken
// during loading, and a fade requested meanwhile gets its BeginTime at the first step afterwards.
bool ZelkOlumGri::DefaultWorldReady()
{
    const Ref<Game::ZelkGameClient> client = Client();
    if (!client)
        return true;
    return client->MapLoaded && client->Phase == Net::NetPhase::InWorld && !UI::ZelkLoginScreens::Loading();
}

// Loading counts as being in the world. Otherwise a change of map would look like leaving the game
// to Tick, which would drop the grey and a waiting revival.
bool ZelkOlumGri::DefaultInWorld()
{
    const Ref<Game::ZelkGameClient> client = Client();
    return client && (client->Phase == Net::NetPhase::LoadingScene || client->Phase == Net::NetPhase::InWorld);
}

// ---- the fade

// Both take back a request that no step has taken over yet.
void ZelkOlumGri::Durum::ChangeToGray() { NewState = State == Kip::Gri ? Kip::Gri : Kip::RenktenGriye; }
void ZelkOlumGri::Durum::ChangeToColor() { NewState = State == Kip::Renk ? Kip::Renk : Kip::GridenRenge; }

void ZelkOlumGri::Durum::OnLeaveGame()
{
    State = NewState = Kip::Renk;
    Value = 1;
}

// The step that takes over a request only sets the starting value; later ones derive Value from
// the time passed, not from the last Value, so uneven frames don't matter. With four seconds and a
// start at 10, greying gives 1 at 10, 0.75 at 11 and 0 at 14, and the first step after 14 settles
// on Gri.
void ZelkOlumGri::Durum::FrameMove(double t)
{
    if (NewState != State) {
        BeginTime = t;
        Value = 1;
        if (NewState == Kip::GridenRenge) {
            Value = 0;
            EndTime = t + GrayToColorTime;
        } else if (NewState == Kip::RenktenGriye)
            EndTime = t + ColorToGrayTime;
        State = NewState;
        return;
    }
    const auto passed = float(t - BeginTime);
    if (State == Kip::RenktenGriye) {
        Value = 1 - passed / ColorToGrayTime;
        if (t > BeginTime + ColorToGrayTime) {
            Value = 0;
            // Both are set, since a NewState that still named the fade would differ from State and
            // start it again at the next step.
            State = NewState = Kip::Gri;
        }
    } else if (State == Kip::GridenRenge) {
        Value = passed / GrayToColorTime;
        if (t > BeginTime + GrayToColorTime) {
            Value = 1;
            State = NewState = Kip::Renk;
        }
    }
}

void ZelkOlumGri::ReliveBegin()
{
    // A revival still waiting for the world belongs to an earlier death and must not end this one.
    _endPending = false;
    State.DeathMode = true;
    State.ChangeToGray();
    Base::Log::Info("[ZELK-OLUMGRI] ölüm: gri kip, {0:0.#} sn renk → gri", State.ColorToGrayTime);
}

void ZelkOlumGri::ReliveEnd()
{
    if (!State.DeathMode && !_endPending)
        return;
    // If the world isn't ready yet, the request stays and Tick tries again every frame.
    _endPending = true;
    ApplyPendingEnd();
}

void ZelkOlumGri::ApplyPendingEnd()
{
    if (!_endPending || !WorldReady())
        return;
    _endPending = false;
    // Cleared before the fade begins: from now on EnqueueGrey masks the characters, so they are
    // coloured at once while the surroundings take their time.
    State.DeathMode = false;
    State.ChangeToColor();
    Base::Log::Info("[ZELK-OLUMGRI] diriliş: gri kip bitti, çevre {0:0.#} sn gri → renk (karakterler renkli)",
                    State.GrayToColorTime);
}

void ZelkOlumGri::Tick()
{
    const bool in = InWorld();
    // Only the change from inside to outside counts. It is handled before ApplyPendingEnd, so a
    // revival left waiting can't start a fade outside the game.
    if (!in && _wasInWorld) {
        _endPending = false;
        State.OnLeaveGame();
        Base::Log::Info("[ZELK-OLUMGRI] oyundan çıkış: renk (OnLeaveGame)");
    }
    _wasInWorld = in;
    ApplyPendingEnd();
    const bool ready = WorldReady();
    if (in && ready && !_preloaded) {
        _preloaded = true;
        Preload();
    }
    if (ready)
        State.FrameMove(Clock());
}

// Mixes the colour with its darkened grey by v. Pure red at v = 0 gives 0.299 * 0.502, about 0.15,
// in all three channels; at v = 0.5 it gives about 0.575 red and 0.075 green and blue. Alpha
// passes through.
Color ZelkOlumGri::Apply(const Color& c, float v)
{
    const float r = Base::Clamp01(c.R), g = Base::Clamp01(c.G), b = Base::Clamp01(c.B);
    const float grey = (LumR * r + LumG * g + LumB * b) * GreyMap * (1 - v);
    return {Base::Clamp01(r * v + grey), Base::Clamp01(g * v + grey), Base::Clamp01(b * v + grey), c.A};
}

// ---- labels and signs

void ZelkOlumGri::Register2D(Ref<Node> root)
{
    if (!root || std::find(Roots2D.begin(), Roots2D.end(), root) != Roots2D.end())
        return;
    Roots2D.push_back(root);
    // Marked at once, so a new label needn't wait for the next MarkAll. While nothing is drawn it
    // isn't collected, since MarkAll fills Deep2D anew anyway.
    Mark(*root, State.Renders());
}

void ZelkOlumGri::Unregister2D(Ref<Node> root) { std::erase(Roots2D, root); }

void ZelkOlumGri::Mark(const Node& root, bool collect)
{
    static const Property DepthTest("_ZTest");
    for (const Ref<Renderer>& renderer : root.All<Renderer>(true)) {
        const auto material = renderer->Material();
        // A material that always passes the depth test shows through walls. One without the
        // property, or a missing material, counts as hidden by them.
        const bool inFront =
            material && material->Has(DepthTest) && Base::RoundToInt(material->Float(DepthTest)) == int(Compare::Always);
        // Both bits are cleared first, so a renderer whose material has changed moves to the other
        // group; its remaining layers are kept.
        renderer->RenderingLayers = (renderer->RenderingLayers & ~Bit2D) | (inFront ? Bit2DOnde : Bit2DDerin);
        _marked2D++;
        if (collect && !inFront)
            Deep2D.push_back(renderer);
        // The length is tested before adding, so the last entry may run past the limit.
        if (!_loggedMark && _markTypes.size() <= LongestSummary)
            _markTypes += Base::Format("{0}:{1}:{2} ", renderer->MyNode().Name, Base::TypeNameOf(*renderer),
                                       material ? material->Shader()->Name() : "-");
    }
}

void ZelkOlumGri::MarkAll()
{
    if (Time::Unscaled() < _nextMark)
        return;
    _nextMark = Time::Unscaled() + MarkEvery;
    _marked2D = 0;
    // Dead roots go first, because the loop below dereferences each one. Deep2D is emptied because
    // Mark only appends.
    std::erase_if(Roots2D, [](const Ref<Node>& root) { return !root; });
    Deep2D.clear();
    for (const Ref<Node>& root : Roots2D)
        Mark(*root, true);
    if (!std::exchange(_loggedMark, true))
        Base::Log::Info("[ZELK-OLUMGRI] 2B levhalar: {0} kök, {1} çizici ({2})", Roots2D.size(), _marked2D, _markTypes);
}

// ---- characters

void ZelkOlumGri::CollectUnits()
{
    Units.clear();
    const Ref<Game::ZelkGameClient> client = Client();
    if (!client)
        return;
    if (client->Self)
        AddUnit(client->Self->MyNode());
    for (const auto& [crid, player] : client->Others)
        if (player)
            AddUnit(player->MyNode());
    for (const auto& [crid, npc] : client->Npcs)
        if (npc)
            AddUnit(*npc);
}

// Takes enabled meshes only. Labels hanging on a character already carry a Bit2D layer and reach
// the mask that way, so they are left out here.
void ZelkOlumGri::AddUnit(const Node& node)
{
    for (const Ref<Renderer>& renderer : node.All<Renderer>()) {
        const Renderer::Kind kind = renderer->RendererKind();
        if (renderer->Enabled() && !(renderer->RenderingLayers & Bit2D)
            && (kind == Renderer::Kind::Mesh || kind == Renderer::Kind::SkinnedMesh))
            Units.push_back(renderer);
    }
}

}
