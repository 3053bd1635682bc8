/*
 * Watches name plates through phases of camera or player movement and checks that what the nodes
 * promise is what the pixels show. At the end of a watched frame, EndFrame records places and
 * covers from the nodes and arms a probe; once that frame's picture arrives, Read counts the
 * pixels of each name. After the phase, Judge turns the series into checks and a log. Plates live
 * through the whole run with their series cleared per phase, while the phase record is replaced.
 * Sights are matched to plates by index, so the list of plates must not change meanwhile.
 */
#include "SelfTests/Graphics/ZelkPlakaTitremeTest.h"
#include "Base/Files.h"
#include "Base/Random.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Graphics/ZelkCizilenKare.h"
#include "SelfTests/Graphics/ZelkKareSonu.h"

#include <cmath>
#include <map>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Rect;
using Engine::Ref;
using Engine::Routine;
using Game::ZelkNpc;
using Test = ZelkPlakaTitremeTest;
namespace Probe = ZelkCizilenKare;

namespace {

constexpr int32_t ReadablePixels = 14;    // pixels of a name; fewer say nothing
// With 100 pixels as usual, a frame in which fewer than 35 are found is a blink.
constexpr float BlinkShare = 0.35f;       // of its usual pixels
// The first limit is for details in the log, the second for those repeated in the text of the
// check.
constexpr size_t MostDetails = 40, MostTold = 20;
constexpr float LagDegrees = 0.05f;

// Number is also the plate's index in the watcher's list. The series run in parallel by watched
// frame: States grows at the end of the frame in Look, the other four in Read when the picture is
// there.
struct Plate {
    uint32_t Number = 0;
    Ref<Game::ZelkLabel> Label;
    Engine::Pixel Colour;

    // By frame of the phase.
    std::vector<int32_t> Pixels;
    std::vector<std::string> States;
    std::vector<bool> Counted, Visible, Forced;

    // Empty for the plate of a player, which is therefore watched for blinks but has no bar to
    // follow.
    Ref<ZelkNpc> Npc() const { return Label ? Label->MyNode().FindAbove<ZelkNpc>() : nullptr; }
    std::string State() const;
};

/// Of one frame: where a name is, and what lies over it.
struct Sight {
    Rect Place;
    float Distance = 0;
    // Eligible means switched on, wholly on the picture and not giving way to another name.
    // Counted means also large enough and not covered too much; only then do its pixels say
    // anything.
    bool IsEligible = false, IsCounted = false;
    std::vector<Rect> Covers;
};

/// Any of them, watched or not: the own one lies over others too, and so does one that fades.
struct DrawnName {
    Test::Label Label;
    Rect Place;
    float Distance = 0;
};

// How far the foot of a bar lies from the projected point over the head, in pixels, with the line
// for the log already written in case it turns out to be a jump.
struct Offset {
    Vec2 By;
    int32_t Frame = 0;
    std::string Told;
};

struct Phase {
    std::string Name, Log;
    int32_t Frames = 0;
    std::map<std::string, int32_t> Reasons;    // why names were not counted
    std::map<uint32_t, std::vector<Offset>> Bars;
    // The key is a pair of plate indices, the smaller first; the value is the sign from the last
    // frame in which the two overlapped.
    std::map<std::pair<size_t, size_t>, int> Order;
    int32_t OrderFlips = 0, CameraMoves = 0, Counted = 0, Empty = 0, Read = 0, Asked = 0, Turns = 0, Lags = 0;
    float LargestTurn = 0;
    Engine::Vec3 CameraAt;
    Engine::Quat CameraTurn;
};

float Degrees(const Engine::Quat& a, const Engine::Quat& b)
{
    constexpr float same = 0.999999f, toDegrees = 57.29578f;
    // A quaternion and its negative are the same rotation, hence the absolute value. Rounding can
    // push the product above 1, where acos has no answer, so it is capped.
    const float along = std::min(std::abs(Engine::Dot(a, b)), 1.0f);
    return along > same ? 0 : 2 * std::acos(along) * toDegrees;
}

// Works on its own copy because nth_element reorders. An even number of values gives the upper of
// the middle two: 1, 2, 3, 4 yields 3. There must be at least one value.
template <typename T>
T Median(std::vector<T> values)
{
    std::ranges::nth_element(values, values.begin() + ptrdiff_t(values.size() / 2));
    return values[values.size() / 2];
}

constexpr std::string_view GivesWay = "kalabalık";    // to the name of somebody nearer

std::string Plate::State() const
{
    // The order matters: a missing text cannot be asked for the rest, and death or giving way
    // explains a change that would otherwise look like a fault.
    if (!Label || !Label->text)
        return "yok";
    if (const Ref<ZelkNpc> npc = Npc(); npc && npc->dead)
        return "olu";
    if (Label->Crowded())
        return std::string(GivesWay);
    const auto& text = *Label->text;
    // Four flags and the vertex count, such as "1110v96": label active, text active, text enabled,
    // not forced off, 96 vertices. If one part changes between frames, JudgeBlinks sees a new
    // state.
    return Format("{0}{1}{2}{3}v{4}", int(Label->Active()), int(text.Active()), int(text.Enabled()), int(text.ForcedOff),
                  text.VertexCount());
}

class Watcher {
public:
    Watcher(Ref<Scenario> play, const std::vector<Test::Label>& labels, Test::Watch watch)
        : _play(play), _client(*play->client), _watch(std::move(watch)), _target(_client.cam->Target)
    {
        // Empty references are dropped before numbering, so that number and index stay the same.
        // The colour is read once here and used for the whole run.
        for (const Test::Label& label : labels)
            if (label)
                _plates.push_back({.Number = uint32_t(_plates.size()), .Label = label, .Colour = Test::NameColor(*label)});
    }
    Routine Play();

private:
    Routine Play(std::string phase);
    void MoveCamera(int32_t frame, float yaw, float distance) const;
    void EndFrame(int32_t frame);

    // What a frame shows, by its nodes.
    std::vector<Sight> Look();
    std::vector<DrawnName> Names() const;
    void Cover(std::vector<Sight>& sights, const std::vector<Test::HudRect>& hud, const std::vector<Rect>& bars);
    std::optional<size_t> HideOne(const std::vector<Sight>& sights);
    void FollowBars(int32_t frame);
    void FollowOrder(const std::vector<Sight>& sights);
    void AskForNames(int32_t frame);

    // By its pixels.
    void Read(int32_t frame, const std::vector<Sight>& sights, std::optional<size_t> hidden, const Engine::Picture& picture);

    // What comes of it.
    void Judge();
    void JudgeNames();
    void JudgeCoverage();
    void JudgeBlinks();
    void JudgeBars();
    int32_t UsualPixels(const Plate& plate) const;
    void Check(bool ok, const std::string& text) const { _play->Check(ok, _watch.tag + _phase.Name + ": " + text); }
    void Note(const std::string& line) { _phase.Log += line + "\n"; }

    const Ref<Scenario> _play;
    Game::ZelkGameClient& _client;
    const Test::Watch _watch;
    const std::shared_ptr<Engine::RenderTexture> _target;
    const bool _fakes = Engine::Application::HasArgument(Test::FakeBlinksArg);
    const bool _saves = Engine::Application::HasArgument(Test::SaveFramesArg);
    std::vector<Plate> _plates;
    Phase _phase;
    int32_t _found = 0;    // names with their bars, in drawn frames
    // The fixed seed makes the dice fall the same way in each run, so a failure with artificial
    // blinks can be repeated.
    Base::Random _dice{7};
};

Routine Watcher::Play()
{
    const auto drawing = [](bool skips) { Engine::Graphics::SkipsFrames = skips; };
    // A destructor does the cleaning up, so it also happens when the routine is dropped or left
    // halfway. The old values are captured before anything below changes them.
    struct Undo {    // however it ends
        std::function<void()> Do;
        ~Undo() { Do(); }
    } const undo{[drawing, skipped = Engine::Graphics::SkipsFrames, panel = Game::ZelkHud::DebugVisible()] {
        drawing(skipped);
        Game::ZelkHud::SetDebugVisible(panel);
        Probe::Reset();    // what it still waits for is gone
    }};
    // The panel would lie over names and take them out of the count.
    if (Game::ZelkHud::DebugVisible() && !Engine::Application::HasArgument("-zelkPanelAcik")) {
        Game::ZelkHud::SetDebugVisible(false);
        _play->Step(_watch.tag + "hata ayıklama paneli ölçüm boyunca gizlendi");
    }
    co_await Scenario::DrawnFrame();
    drawing(false);
    ZelkKareSonu::Ensure();    // it begins in the next frame
    // Without this wait the first phase could ask for the end of a frame before anything is there
    // to report it.
    co_await Scenario::Frames(2);
    for (const std::string& phase : _watch.phases)
        co_await Play(phase);
    // Judged over the phases together, since a single short one may offer few names that stand
    // alone.
    _play->Check(_found >= Test::PixMin, Format("{0}çizilen karede piksel denetimi kapsamı: {1} çubuk–ad ölçümü ≥ {2}",
                                                _watch.tag, _found, Test::PixMin));
}

Routine Watcher::Play(std::string phase)
{
    constexpr int32_t standing = 60, moving = 90, lateReads = 3;
    constexpr float usualDistance = 12;
    // A count from the caller wins. Otherwise the phase in which nothing moves gets 60 frames and
    // the others 90.
    const int32_t frames = _watch.frameCount > 0 ? _watch.frameCount : phase == "sabit" ? standing : moving;
    // Thins out the watched frames if fewer are asked for. With 90 frames and at most 40, every is
    // (90 + 39) / 40 = 3, and 30 frames are watched. Without the argument it is 1.
    const int32_t most = std::clamp(Scenario::IntArg(Test::MostFramesArg, frames), 1, frames), every = (frames + most - 1) / most;
    _phase = {.Name = phase, .Frames = (frames + every - 1) / every};
    // Keeps who the plate is and drops its series; counts of the last phase would shift the
    // indices and spoil the medians.
    for (Plate& plate : _plates)
        plate = {.Number = plate.Number, .Label = plate.Label, .Colour = plate.Colour};
    // The probe's results are shared and JudgeNames reads them whole, so those of the phase before
    // must be gone by now.
    Probe::Reset();
    const auto rig = _client.camRig;
    // Movement is calculated from these starting values and the frame number, not added up, so
    // rounding does not gather.
    const float yaw = rig ? rig->yaw : 0, distance = rig ? rig->distance : usualDistance;
    for (int32_t frame = 0; frame < frames; frame++) {
        MoveCamera(frame, yaw, distance);
        // The caller's hook runs in unwatched frames too and gets the real frame number, whereas
        // EndFrame gets the number of the watched one. Movement thus stays the same however many
        // frames are watched.
        if (_watch.perFrame)
            _watch.perFrame(phase, frame);
        const bool isWatched = frame % every == 0;
        Engine::Graphics::SkipsFrames = !isWatched;    // the others only pass
        if (isWatched)
            ZelkKareSonu::Once([this, at = frame / every] { EndFrame(at); });
        co_await Engine::NextFrame();
    }
    Engine::Graphics::SkipsFrames = false;
    // Pictures arrive after the frame that asked for them. Judging at once would find fewer read
    // than asked.
    co_await Scenario::Frames(lateReads);
    Judge();
}

void Watcher::MoveCamera(int32_t frame, float yaw, float distance) const
{
    const auto& rig = _client.camRig;
    // Turning goes on by 0.4 degrees a frame, about 36 in 90 frames. Moving in and out swings by 3
    // either way, and 90 frames are roughly one full swing. Phases with other names leave the
    // camera alone.
    if (rig && _phase.Name == "donus")
        rig->yaw = std::fmod(yaw + 0.4f * float(frame), 360.0f);
    else if (rig && _phase.Name == "yakinlik")
        rig->distance = distance + 3 * std::sin(0.07f * float(frame));
}

void Watcher::EndFrame(int32_t frame)
{
    // Look comes first: it enters the state and the places as they are before HideOne takes a name
    // away, so an artificial blink shows in the pixels alone.
    std::vector<Sight> sights = Look();
    const std::optional<size_t> hidden = _fakes ? HideOne(sights) : std::nullopt;
    FollowBars(frame);
    FollowOrder(sights);
    // Remembered for Read, which compares it with the camera at the time of the picture. If the
    // two differ, the places found here no longer fit what was drawn.
    _phase.CameraAt = _client.cam->MyNode().WorldPosition();
    _phase.CameraTurn = _client.cam->MyNode().WorldRotation();
    // The sights travel with the request, so the picture is read with the places of its own frame
    // and not with those of a later one.
    Probe::ArmFrame(_client.cam, [this, frame, sights = std::move(sights), hidden](const Engine::Picture& picture) {
        Read(frame, sights, hidden, picture);
    });
    _phase.Asked++;
    if (frame % 2 == 0)
        AskForNames(frame);
}

// ---- by the nodes

std::vector<Sight> Watcher::Look()
{
    std::vector<Sight> sights;
    for (Plate& plate : _plates) {
        // A sight is added even for a plate that is gone, and stays empty, so that the indices
        // keep matching.
        Sight& sight = sights.emplace_back();
        const std::string& state = plate.States.emplace_back(plate.State());
        if (state == "yok" || state == "olu")
            continue;
        const auto& text = *plate.Label->text;
        const auto [place, isWhole] = Test::TextRect(*_client.cam, text, _target->Width(), _target->Height());
        sight.Place = place;
        sight.Distance = (text.WorldBounds().Center - _client.cam->MyNode().WorldPosition()).Length();
        const bool isOn = plate.Label->Active() && text.Enabled();
        const bool isCrowded = state == GivesWay;
        sight.IsEligible = isWhole && isOn && !isCrowded;
        // Reasons are gathered for names that are switched on. One that is off is no gap in the
        // coverage to be explained; its change of state is judged elsewhere.
        if (isOn && !sight.IsEligible)
            _phase.Reasons[isCrowded ? std::string(GivesWay) : "ekran dışı / kamera arkası"]++;
    }
    std::vector<Rect> bars;
    for (const auto& [name, rect] : Test::BarRects(*_client.cam))
        bars.push_back(rect);
    Cover(sights, Test::HudRectsNamed(*_client.cam, _target->Width(), _target->Height()), bars);
    return sights;
}

std::vector<DrawnName> Watcher::Names() const
{
    std::vector<DrawnName> names;
    // Searches the whole scene and not just the plates, since a name that is not watched can still
    // cover one that is. A name partly outside the picture keeps its rectangle for the same
    // reason.
    for (const Test::Label& label : Engine::FindAll<Game::ZelkLabel>())
        if (const auto& text = label->text; text && text->Active() && text->Enabled() && text->Opacity > 0)
            names.push_back({label, Test::TextRect(*_client.cam, *text, _target->Width(), _target->Height()).rect,
                             (text->WorldBounds().Center - _client.cam->MyNode().WorldPosition()).Length()});
    return names;
}

void Watcher::Cover(std::vector<Sight>& sights, const std::vector<Test::HudRect>& hud, const std::vector<Rect>& bars)
{
    constexpr float smallest = 4;
    const std::vector<DrawnName> names = Names();
    for (Sight& sight : sights) {
        if (!sight.IsEligible)
            continue;
        // Does two things at once: it measures the overlap for the share below and remembers the
        // rectangle, so that RedIn leaves out the pixels under it.
        const auto cover = [&](const Rect& by) {
            const float overlap = Test::Overlap(sight.Place, by);
            if (overlap > 0)
                sight.Covers.push_back(by);
            return overlap;
        };
        float byHud = 0, byBars = 0, byNames = 0, largest = 0;
        std::string owner;
        for (const Test::HudRect& each : hud) {
            const float overlap = cover(each.rect);
            byHud += overlap;
            // The graphic with the largest single overlap gives the reason its name, though the
            // share is made up of them together.
            if (overlap > largest) {
                largest = overlap;
                owner = each.owner;
            }
        }
        for (const Rect& bar : bars)
            byBars += cover(bar);
        // Only a name nearer to the camera is taken to lie on top. The plate's own label is found
        // by the position of its sight in the list.
        for (const DrawnName& other : names)
            if (other.Label != _plates[size_t(&sight - sights.data())].Label && other.Distance < sight.Distance)
                byNames += cover(other.Place);
        const float area = sight.Place.Width * sight.Place.Height;
        // Covers that overlap each other are added up separately: two over the same 30 percent
        // count as 60, so a name is left out sooner rather than later. The size is tested first,
        // which also keeps a zero area out of the division.
        sight.IsCounted = area > smallest && (byHud + byBars + byNames) / area <= Test::CoverMax;
        // The largest of the three shares is blamed. In a tie the HUD comes before names and names
        // before bars.
        if (!sight.IsCounted)
            _phase.Reasons[area <= smallest                      ? "boyut"
                           : byHud >= byBars && byHud >= byNames ? "HUD: " + owner
                           : byNames >= byBars                   ? "plaka"
                                                                 : "çubuk"]++;
    }
}

/// Proves that a blink would be seen.
std::optional<size_t> Watcher::HideOne(const std::vector<Sight>& sights)
{
    // A name is hidden in about one watched frame out of seven, and at most one at a time.
    constexpr float often = 0.15f;
    if (_dice.Unit() >= often)
        return {};
    std::vector<size_t> fit;
    // It must be counted now and have shown more than the readable number of pixels in the last
    // picture, or its loss could not be told from noise. In the first frame of a phase there is no
    // last picture, so none is fit.
    for (size_t i = 0; i < sights.size(); i++)
        if (sights[i].IsCounted && !_plates[i].Label->text->ForcedOff && !_plates[i].Pixels.empty()
            && _plates[i].Pixels.back() > ReadablePixels)
            fit.push_back(i);
    if (fit.empty())
        return {};
    const size_t chosen = fit[size_t(_dice.Range(0, int32_t(fit.size())))];
    // The name stays off until Read has the picture and switches it on again.
    Engine::RenderScene::Get().ForceOff(*_plates[chosen].Label->text, true);
    return chosen;
}

void Watcher::FollowBars(int32_t frame)
{
    constexpr float around = 100;
    const Engine::Camera& camera = *_client.cam;
    std::map<std::string, Rect> bars;
    // Of two bars with the same name the first is kept and the second is noted, because an offset
    // measured against the wrong one would look like a jump.
    for (const auto& [name, rect] : Test::BarRects(camera))
        if (!bars.emplace(name, rect).second)
            Note(Format("#   iki çubuk aynı adla: {0} kare {1}", name, frame));
    for (const Plate& plate : _plates) {
        if (!plate.Label || !plate.Label->Active())
            continue;
        // Plates are meant to face the camera, so the angle between the two is what the plate lags
        // behind. It ends in the text of JudgeBars and does not decide its check.
        const float turn = Degrees(plate.Label->MyNode().WorldRotation(), camera.MyNode().WorldRotation());
        _phase.Turns++;
        _phase.Lags += turn > LagDegrees;
        _phase.LargestTurn = std::max(_phase.LargestTurn, turn);

        const Ref<ZelkNpc> npc = plate.Npc();
        const auto bar = npc ? bars.find(Format("HP_{0}", npc->crid)) : bars.end();
        if (bar == bars.end())
            continue;
        const Engine::Vec3 at = npc->MyNode().WorldPosition();
        const Engine::Vec3 base = camera.WorldToScreen(at + Engine::Vec3{0, Game::ZelkHeaderHeight::Npc(npc), 0});
        // Points close to or behind the camera, or more than 100 pixels outside the picture, are
        // left out, because the projection there exaggerates small movements.
        if (base.Z < 1 || base.X < -around || base.X > float(_target->Width()) + around || base.Y < -around
            || base.Y > float(_target->Height()) + around)
            continue;
        // The middle of the bar's lower edge, minus the projected point over the head. If the bar
        // keeps to the head, the difference hardly changes: foot (500, 300) and base (498, 290)
        // give (2, 10).
        const Vec2 foot{bar->second.Center().X, bar->second.Y};
        _phase.Bars[npc->crid].push_back(
            {foot - Vec2{base.X, base.Y}, frame,
             Format("çubuk px ({0:0.0},{1:0.0}) taban px ({2:0.0},{3:0.0}) NPC ({4:0.000}, {5:0.000})", foot.X, foot.Y, base.X,
                    base.Y, at.X, at.Z)});
    }
}

void Watcher::FollowOrder(const std::vector<Sight>& sights)
{
    for (size_t i = 0; i < sights.size(); i++)
        for (size_t j = i + 1; j < sights.size(); j++) {
            // Names that do not overlap have no visible order. Their last sign is kept, so a
            // change is noticed when they meet again.
            if (!sights[i].IsEligible || !sights[j].IsEligible || Test::Overlap(sights[i].Place, sights[j].Place) <= 0)
                continue;
            const int sign = sights[i].Distance > sights[j].Distance ? 1 : -1;
            // emplace leaves a known pair as it is, so the old sign can still be compared before
            // it is overwritten. Flips are reported and do not fail the check.
            const auto [known, isNew] = _phase.Order.emplace(std::pair(i, j), sign);
            _phase.OrderFlips += !isNew && known->second != sign;
            known->second = sign;
        }
}

/// Names that stand alone with their bars, so that nothing else has their colours there. The hem of a fighter's coat nearly has.
void Watcher::AskForNames(int32_t frame)
{
    constexpr float margin = 2, barRoom = 30, side = 8;
    constexpr int32_t pictureEvery = 30;
    struct Candidate {
        uint32_t Crid;
        Test::Label Label;
        Rect Place, Zone;
        Engine::Pixel Colour;
    };
    const float w = float(_target->Width()), h = float(_target->Height());
    std::map<std::string, Rect> bars;
    // One pixel more on each side than BarRects already gives, so that a bar close to the edge of
    // a zone still counts as inside.
    for (const auto& [name, rect] : Test::BarRects(*_client.cam))
        bars[name] = {rect.X - 1, rect.Y - 1, rect.Width + 2, rect.Height + 2};
    const std::vector<Test::HudRect> hud = Test::HudRectsNamed(*_client.cam, _target->Width(), _target->Height());
    std::vector<Candidate> candidates;
    // The zone is the name with room for its bar below and some air around. A name at (100, 200)
    // of 80 by 20 gets a zone at (92, 170) of 96 by 58.
    for (const Plate& plate : _plates)
        if (const Ref<ZelkNpc> npc = plate.Npc(); npc && plate.Label->Active() && plate.Label->text && !plate.Label->Crowded())
            if (const Rect r = Test::TextRect(*_client.cam, *plate.Label->text, _target->Width(), _target->Height()).rect;
                r.Width > 0)
                candidates.push_back({npc->crid,
                                      plate.Label,
                                      r,
                                      {r.X - side, r.Y - barRoom, r.Width + 2 * side, r.Height + barRoom + side},
                                      plate.Colour});

    const std::vector<DrawnName> names = Names();
    std::vector<Rect> players;
    // Bodies of players are kept out of the zones as well, since clothing can come close to the
    // colours looked for.
    for (const auto& player : Engine::FindAll<Game::ZelkAvatar>())
        players.push_back(Pixels::AreaOf(*_client.cam, player->MyNode()));
    std::vector<Probe::Target> targets;
    for (const Candidate& each : candidates) {
        const std::string bar = Format("HP_{0}", each.Crid);
        const auto covers = [&](const Rect& rect) { return Test::Overlap(each.Zone, rect) > 0; };
        // The lower limit is the room for the bar, not the margin, or the bar might be cut off by
        // the edge of the picture.
        const bool isInside = each.Place.X >= margin && each.Place.Y >= barRoom && each.Place.Right() <= w - margin
                              && each.Place.Top() <= h - margin;
        // The name needs its own bar and must be free of everything else. Its own label and bar
        // are excepted, as they lie in the zone by nature.
        if (isInside && bars.contains(bar)
            && std::ranges::none_of(candidates, [&](const Candidate& c) { return &c != &each && covers(c.Zone); })
            && std::ranges::none_of(names, [&](const DrawnName& n) { return n.Label != each.Label && covers(n.Place); })
            && std::ranges::none_of(players, covers)
            && std::ranges::none_of(hud, [&](const Test::HudRect& r) { return covers(r.rect); })
            && std::ranges::none_of(bars, [&](const auto& other) { return other.first != bar && covers(other.second); }))
            targets.push_back({each.Crid, each.Place, each.Colour});
    }
    // A path for a picture goes along at watched frames 0, 30, 60 and so on.
    Probe::Arm(_client.cam, std::move(targets), frame,
               frame % pictureEvery == 0
                   ? _play->ShotPath(Format("titreme_{0}{1}_cizilen_{2:000}.png", _watch.tag, _phase.Name, frame))
                   : "");
}

// ---- by the pixels

void Watcher::Read(int32_t frame, const std::vector<Sight>& sights, std::optional<size_t> hidden, const Engine::Picture& picture)
{
    constexpr float moved = 1e-4f, turned = 0.001f;
    // The hidden name is switched on again before anything else, or it would be missing in the
    // following frames too. The label may have gone in the meantime.
    if (hidden && _plates[*hidden].Label)
        Engine::RenderScene::Get().ForceOff(*_plates[*hidden].Label->text, false);
    const Engine::Node& camera = _client.cam->MyNode();
    if ((camera.WorldPosition() - _phase.CameraAt).Length() > moved
        || Degrees(camera.WorldRotation(), _phase.CameraTurn) > turned) {
        _phase.CameraMoves++;
        Note(Format("#   kamera kare sonu → çizim arasında kımıldadı / döndü: kare {0}", frame));
    }
    std::string line = Format("{0}{1} kare {2}", _watch.tag, _phase.Name, frame);
    int32_t counted = 0;
    // Each plate adds one value to each of the four series, even when it is gone. A skipped one
    // would shift its later frames.
    for (size_t i = 0; i < _plates.size(); i++) {
        Plate& plate = _plates[i];
        const bool isCounted = sights[i].IsCounted, isVisible = plate.Label && plate.Label->text && plate.Label->text->Visible();
        plate.Counted.push_back(isCounted);
        plate.Visible.push_back(isVisible);
        plate.Forced.push_back(hidden == i);
        // The 0 of an uncounted name means nothing; Counted keeps it out of both the median and
        // the search for blinks.
        plate.Pixels.push_back(isCounted ? Test::RedIn(picture, sights[i].Place, plate.Colour, sights[i].Covers) : 0);
        counted += isCounted;
        // " 3:1110v96/sg/57" reads as plate 3, its state, counted, visible, 57 pixels. An
        // exclamation mark stands behind a name that was hidden on purpose.
        line += Format(" {0}:{1}/{2}{3}{4}/{5}", i, plate.States.back(), isCounted ? "s" : "-", isVisible ? "g" : "x",
                       hidden == i ? "!" : "", plate.Pixels.back());
    }
    Note(line);
    if (_saves)
        Base::Files::Write(_play->ShotPath(Format("titreme_{0}{1}_{2:00}.png", _watch.tag, _phase.Name, frame)),
                           picture.Png(false));
    _phase.Counted += counted;
    _phase.Empty += counted == 0;
    _phase.Read++;
}

// ---- what comes of it

void Watcher::Judge()
{
    // A picture that never came leaves the series short, so this is checked before they are
    // judged.
    Check(_phase.Read == _phase.Asked, Format("çizilen kare okuması {0}/{1}", _phase.Read, _phase.Asked));
    JudgeNames();
    JudgeCoverage();
    JudgeBlinks();
    JudgeBars();
    const std::string path = _play->ShotPath("titreme_" + _watch.tag + _phase.Name + ".txt");
    // Written last, since the four judgements add their own lines to the log.
    Base::Files::Write(path, _phase.Log);
    _play->Step("kare günlüğü: " + path);
}

/// In the drawn frames a bar stays where it is below its name.
void Watcher::JudgeNames()
{
    constexpr int32_t namePixels = 20, barPixels = 8;
    std::map<uint32_t, std::vector<Vec2>> offsets;
    int32_t usable = 0, off = 0, farOff = 0;
    float largest = 0;
    const auto isUsable = [](const Probe::Result& r) { return r.nameN >= namePixels && r.barN >= barPixels; };
    // The first pass collects the offsets of each bar, because the second needs the finished
    // median to measure against. Blobs of too few pixels are left out of both, as their centres
    // wander.
    for (const Probe::Result& result : Probe::Results)
        if (isUsable(result)) {
            offsets[result.crid].push_back(result.bar - result.name);
            usable++;
        }
    for (const Probe::Result& r : Probe::Results) {
        if (!isUsable(r))
            continue;
        const Vec2 median = Test::MedianOf(offsets[r.crid]), by = r.bar - r.name;
        const float distance = (by - median).Length();
        largest = std::max(largest, distance);
        farOff += distance > Test::PixHardOff;
        if (distance <= Test::PixMaxOff)
            continue;
        off++;
        Note(Format("#   çizilen kare {0}: ad ({1:0.0},{2:0.0}) çubuk ({3:0.0},{4:0.0}) {5:X} − ad ({6:0.0},{7:0.0}) ", r.frame,
                    r.name.X, r.name.Y, r.bar.X, r.bar.Y, r.crid, by.X, by.Y)
             + Format("medyan ({0:0.0},{1:0.0}) → {2:0.0} px", median.X, median.Y, distance));
    }
    // One measurement in a hundred may stray, and at least one: 250 allow 2, and 60 allow 1. The
    // larger limit is not forgiven even once.
    const int32_t all = int32_t(Probe::Results.size()), missing = all - usable, allowed = std::max(1, usable / 100);
    const std::string text = Format("çizilen karede piksel denetimi: {0}/{1} kare okundu, {2} çubuk–ad ölçümü ({3} blob eksik), ",
                                    Probe::Drawn, Probe::Armed, usable, missing)
                             + Format("medyandan >{0} px {1} (izin {2}), >{3} px {4} (en çok {5:0.0} px)", Test::PixMaxOff, off,
                                      allowed, Test::PixHardOff, farOff, largest);
    Note("# " + text);
    _found += usable;
    // Up to a twentieth of the results may lack a blob, 10 out of 200; with fewer than 20 results
    // none may. A run in which nothing was armed fails as well.
    Check(Probe::Armed >= 1 && Probe::Drawn == Probe::Armed && farOff == 0 && off <= allowed && missing <= all / 20, text);
}

void Watcher::JudgeCoverage()
{
    std::vector<std::pair<std::string, int32_t>> reasons(_phase.Reasons.begin(), _phase.Reasons.end());
    // The map gives the reasons by name, and the stable sort keeps that order among equal counts,
    // so the text comes out the same for the same numbers.
    std::ranges::stable_sort(reasons, std::greater(), &std::pair<std::string, int32_t>::second);
    std::vector<std::string> told;
    for (const auto& [reason, count] : reasons)
        told.push_back(Format("{0} {1}", reason, count));
    const std::string list = Scenario::List(told, ", ");
    // The total is compared, so a full frame can make up for a thin one: 8 names in 90 frames are
    // 720. A frame with no countable name at all still fails.
    const int32_t least = _watch.minPerFrame * _phase.Frames;
    Note("# sayılmayan plaka×kare nedenleri: " + list);
    Check(_phase.Counted >= least && _phase.Empty == 0,
          Format("kapsam {0} ≥ {1}, sayılmayan kare {2}; sayılmayanlar: {3}", _phase.Counted, least, _phase.Empty, list));
}

int32_t Watcher::UsualPixels(const Plate& plate) const
{
    constexpr size_t enough = 3;
    std::vector<int32_t> counts;
    for (size_t i = 0; i < plate.Pixels.size(); i++)
        if (plate.Counted[i] && !plate.Forced[i])
            counts.push_back(plate.Pixels[i]);
    // Fewer than three values make no habit. The 0 then switches off the search for drops, as it
    // lies below the readable number. Frames with a forced blink are left out, or they would lower
    // what they are measured against.
    return counts.size() >= enough ? Median(counts) : 0;
}

void Watcher::JudgeBlinks()
{
    int32_t blinks = 0, drops = 0, culls = 0, changes = 0, fakes = 0, caught = 0;
    std::vector<std::string> details;
    const auto tell = [&](const std::string& detail) {
        if (details.size() < MostDetails)
            details.push_back(detail);
    };
    for (const Plate& plate : _plates) {
        // A change is forgiven if the name gives way or returns from it, or if the plate is gone
        // within the next frames.
        for (size_t i = 1; i < plate.States.size(); i++)
            if (const std::string &before = plate.States[i - 1], &now = plate.States[i];
                now != before && now != GivesWay && before != GivesWay && !Test::Gone(plate.States, i)) {
                changes++;
                tell(Format("#{0} durum {1}→{2} @{3}", plate.Number, plate.States[i - 1], plate.States[i], i));
            }
        const int32_t usual = UsualPixels(plate);
        for (size_t i = 0; i < plate.Pixels.size(); i++) {
            fakes += plate.Forced[i];
            if (!plate.Counted[i])
                continue;
            // Hiding on purpose also makes a name invisible, so in that mode the flag is ignored
            // and the pixels have to find it.
            const bool isCulled = !_fakes && !plate.Visible[i];
            const bool isDrop = usual > ReadablePixels && float(plate.Pixels[i]) < BlinkShare * float(usual);
            if (!isCulled && !isDrop)
                continue;
            // A blink can be both culled and dropped, so the two counts may add up to more than
            // this one.
            blinks++;
            culls += isCulled;
            drops += isDrop;
            caught += plate.Forced[i];
            tell(Format("#{0} kare {1}: {2} px (medyan {3}){4}{5}", plate.Number, i, plate.Pixels[i], usual,
                        isCulled ? " kesildi" : "", plate.Forced[i] ? " [yapay]" : ""));
        }
    }
    // The test of the test: at least one blink was staged, each was found, and no drop was found
    // beyond them. State changes are not judged in this mode.
    if (_fakes)
        return Check(fakes > 0 && caught == fakes && drops == fakes,
                     Format("yapay sönme {0}, piksel yoluyla yakalanan {1} (eşit olmalı)", fakes, drops));
    std::string summary =
        Format("{0} kare, {1} plaka, sayılan plaka×kare {2}, söndü {3} (piksel {4}, kesilme {5}), durum değişimi {6}, "
               "çizim sırası dönmesi {7}",
               _phase.Frames, _plates.size(), _phase.Counted, blinks, drops, culls, changes, _phase.OrderFlips);
    Note("# " + summary);
    for (const std::string& detail : details)
        Note("#   " + detail);
    // The log above has received the longer list already; the text of the check is cut down after
    // it.
    details.resize(std::min(details.size(), MostTold));
    if (!details.empty())
        summary += " — " + Scenario::List(details, "; ");
    Check(blinks == 0 && changes == 0, summary);
}

/// By their nodes, bars keep their place over the heads.
void Watcher::JudgeBars()
{
    int32_t jumps = 0;
    float largest = 0;
    for (const auto& [crid, offsets] : _phase.Bars) {
        std::vector<Vec2> all;
        for (const Offset& offset : offsets)
            all.push_back(offset.By);
        // An entry in the map is made together with its first offset, so the median has a value to
        // choose from.
        const Vec2 median = Test::MedianOf(all);
        for (const Offset& offset : offsets) {
            const float distance = (offset.By - median).Length();
            largest = std::max(largest, distance);
            if (distance <= Test::MaxOff)
                continue;
            jumps++;
            Note(Format("#   çubuk {0:X} kare {1}: fark ({2:0.0},{3:0.0}) medyan ({4:0.0},{5:0.0}) → {6:0.0} px — {7}", crid,
                        offset.Frame, offset.By.X, offset.By.Y, median.X, median.Y, distance, offset.Told));
        }
    }
    const std::string text =
        Format("HP çubuğu: {0} çubuk, plaka tabanından medyan dışına >{1} px kayan {2} (en çok {3:0.0} px); ", _phase.Bars.size(),
               Test::MaxOff, jumps, largest)
        + Format("plaka dönüşü kameradan geri (>0,05°) {0}/{1} (en çok {2:0.00}°); kamera kare sonu → çizim arasında "
                 "kımıldayan / dönen kare {3}",
                 _phase.Lags, _phase.Turns, _phase.LargestTurn, _phase.CameraMoves);
    Note("# " + text);
    // Jumps alone decide. Lagging plates and a camera that moved before the drawing are told in
    // the text to help explain them.
    Check(jumps == 0, text);
}

}

// The axes are taken separately, so the result need not be one of the points: (0, 5), (1, 9) and
// (7, 0) give (1, 5). One stray point hardly moves it. The list must not be empty.
Vec2 ZelkPlakaTitremeTest::MedianOf(const std::vector<Vec2>& offsets)
{
    std::vector<float> x, y;
    for (const Vec2& offset : offsets) {
        x.push_back(offset.X);
        y.push_back(offset.Y);
    }
    return {Median(x), Median(y)};
}

Routine ZelkPlakaTitremeTest::Measure(Ref<Scenario> play, std::vector<Label> labels, Watch watch)
{
    // The watcher lives in this routine and is waited for here. Handing out its routine directly
    // would destroy it while its callbacks still point to it.
    Watcher watcher(play, labels, std::move(watch));
    co_await watcher.Play();
}

}
