/*
 * Puts a window at its home, pushes it up when it would cover the chat box, and shrinks it when
 * the room above is too small. AvoidChat does this through Place and then has Remember note the
 * outcome in `held`. From then on Watch looks four times a second, and CheckChat places the held
 * windows anew when the chat box has changed. A window that somebody else has moved or scaled is
 * let go. Rects are in screen pixels with y upwards, homes in units of the parent.
 */
#include "UI/W5Kit/ZelkW5LeftPlace.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <vector>

namespace Zelk::UI::ZelkW5LeftPlace {

using Engine::Rect;

namespace {

// Home, MinText and BaseScale are what Place was asked for, and serve to ask again. At and Scale
// are what came of it; WasTouched compares the window with them.
struct Placed {
    Ref<Box> Window;
    Vec2 Home, At;
    float MinText, BaseScale, Cap;
    Vec3 Scale;
};

std::vector<Placed> held;
// The last result of each window, kept also for those that are no longer held, until they are
// closed.
std::vector<std::pair<Ref<Box>, Result>> results;
std::optional<Rect> chatSeen;
float pixelsSeen = -1;
// Makes the next CheckChat place the windows even if the chat box stands still.
bool retry = false;

/// Looks whether the chat box has changed, while any window is held.
class Watch : public Engine::Component {
public:
    static inline Ref<Watch> Instance;
    static void Ensure()
    {
        if (!Instance) {
            const Ref<Node> node = Node::Create("ZelkW5LeftPlaceWatch");
            node->Hidden = true;
            node->SurviveSceneLoads();
            Instance = node->Add<Watch>();
            // Only sets the flag; the placing itself waits for the next look.
            _refits = ZelkW5Scale::Refitted.Subscribe([](const Ref<Box>&) { retry = true; });
        }
        // Watch switches itself off when nothing is left, so each newly held window has to wake
        // it.
        Instance->SetEnabled(true);
    }

    void LateUpdate() override
    {
        if (Engine::Time::Unscaled() < _next)
            return;
        constexpr float every = 0.25f;
        _next = Engine::Time::Unscaled() + every;
        if (Prune())
            SetEnabled(false);
        else
            CheckChat();
    }

private:
    static inline Base::Subscription _refits;
    float _next = 0;
};

bool IsShown(const Ref<Box>& box) { return box && box->MyNode().Active(); }

/// A phone's chat takes no room: it is shut most of the time, and the windows lie over it.
Ref<Box> ChatBox()
{
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    return hud && !ZelkW5Mobil::On() && IsShown(hud->ChatRect()) ? hud->ChatRect() : nullptr;
}

Ref<Engine::Camera> CameraOf(const Box& box)
{
    const Ref<Canvas> canvas = box.Canvas();
    return canvas ? canvas->Root()->Camera() : nullptr;
}

Placed* FindPlaced(const Ref<Box>& w)
{
    // The pointer goes into `held` and is good only until that list changes.
    const auto found = std::find_if(held.begin(), held.end(), [&](const Placed& each) { return each.Window == w; });
    return w && found != held.end() ? &*found : nullptr;
}

const Result& Record(const Ref<Box>& w, const Result& result)
{
    for (auto& [window, last] : results)
        if (window == w)
            return last = result;
    return results.emplace_back(w, result).second;
}

void MoveHome(const Ref<Box>& w, const Vec2& home)
{
    w->SetPosition(home);
    if (const auto effect = w->Find<ZelkW5FxWindow>())
        effect->Rehome(home);
}

bool IsMoving(const Ref<Box>& w)
{
    const auto effect = w->Find<ZelkW5FxWindow>();
    return effect && effect->Busy();
}

/// Somebody else has moved or scaled it since.
bool WasTouched(const Placed& placed)
{
    // Half a unit of movement, or about 0.001 of scale, as the squared length is compared.
    constexpr float moved = 0.5f, scaled = 1e-6f;
    return (placed.Window->Position() - placed.At).Length() > moved
           || (placed.Window->MyNode().Scale() - placed.Scale).LengthSquared() > scaled;
}

void Release(const Ref<Box>& w)
{
    // Entries whose window is gone go as well.
    std::erase_if(held, [&](const Placed& each) { return !each.Window || each.Window == w; });
}

void PlaceAgain(const Placed& placed)
{
    // Starts from the first home and base scale, not from where the window is now, or pushes and
    // shrinking would add up. `placed` must be a copy, since Remember erases the entry in `held`.
    const Result result = Place(placed.Window, placed.Home, placed.MinText, placed.BaseScale);
    ReplacedCount++;
    Remember(placed.Window, placed.Home, placed.MinText, placed.BaseScale);
    Replaced.Raise(placed.Window, result);
}

/// How high a window's top may reach: to the top of the screen, or to the player's own frame above it.
float TopLimit(const Ref<Box>& w, const Rect& window)
{
    // Place gets here only with a chat box, and there is none without HudPlaces, so its Instance
    // is set. The player's frame counts only if it shares some width with the window.
    const Ref<Canvas> canvas = w->Canvas();
    float top = canvas ? canvas->Root()->PixelRect().Top() : float(Engine::Screen::Height());
    if (const Ref<Box> frame = HudPlaces::Instance->PlayerRect(); IsShown(frame))
        if (const Rect player = ScreenRect(frame); player.Right() > window.X && player.X < window.Right())
            top = std::min(top, player.Y);
    return top;
}

}

Result AvoidChat(const Ref<Box>& w, Vec2 home, float minText, float baseScale)
{
    const Result result = Place(w, home, minText, baseScale);
    if (w)
        Remember(w, home, minText, baseScale);
    return result;
}

Result Last(const Ref<Box>& w)
{
    for (const auto& [window, last] : results)
        if (w && window == w)
            return last;
    return {};
}

Result Place(const Ref<Box>& w, Vec2 home, float minText, float baseScale)
{
    constexpr float whole = 0.999f;
    Result result{.FitScale = 1, .CapScale = 1, .Scale = baseScale, .Bottom = NAN};
    if (!w)
        return result;
    result.CapScale = std::min(1.0f, ZelkW5ScaleCap::CapOf(w));
    // A cap of 0.8 turns a base scale of 1 into 0.8, but leaves one of 0.7 alone.
    if (result.CapScale < whole)
        result.Scale = std::min(result.CapScale, baseScale);
    w->MyNode().SetScale(Vec3{result.Scale, result.Scale, 1});
    const Ref<Box> chat = ChatBox(), parent = w->Parent();
    // The window must be at home when it is measured below, not where an earlier push has left it.
    MoveHome(w, home);
    if (ZelkW5Mobil::On() && parent) {
        ZelkW5Mobil::KeepInside(w, parent->Area(), ZelkW5Mobil::PanelRoom(parent->Area()));
        home = w->Position();
        MoveHome(w, home);
    }
    // Phones end here, as they have no chat box. So does a window without height yet; Bottom then
    // stays NaN.
    if (!chat || !parent || w->Height() <= 1)
        return Record(w, result);

    Rect window = ScreenRect(w);
    const Rect chatBox = ScreenRect(chat);
    chatSeen = chatBox;
    pixelsSeen = ZelkW5Scale::PixelHeight(chat);
    result.Bottom = window.Y;
    if (!Overlap(window, chatBox))
        return Record(w, result);

    result.HomeOverlap = result.PushedUp = true;
    const float top = TopLimit(w, window);
    const float pixelsPerUnit = window.Height / std::max(1.0f, w->Height());
    // pixelsPerUnit contains the window's own scale, which is divided out to give the gap in units
    // of the parent. A window 400 high that takes 600 pixels at scale 0.75 has 1.5 pixels to its
    // unit, so the gap is 4 * 1.5 / 0.75 = 8 pixels.
    const float wanted = chatBox.Top() + ChatClear * pixelsPerUnit / std::max(0.01f, result.Scale);
    float push = wanted - window.Y;
    if (push > top - window.Top()) {
        const float text = minText > 0 ? minText : BodyText(w);
        const float smallest = std::min(1.0f, MinScreenText / std::max(0.01f, text * pixelsPerUnit));
        // With top at 900, `wanted` at 300 and a window 700 high, 600 / 700 gives about 0.86. Text
        // of 13 pixels forbids less than 10 / 13, about 0.77; text already below 10 pixels forbids
        // any shrinking.
        result.FitScale = std::clamp((top - wanted) / window.Height, smallest, 1.0f);
        result.Scale *= result.FitScale;
        w->MyNode().SetScale(Vec3{result.Scale, result.Scale, 1});
        // Where the edges go when it shrinks depends on its pivot, so it is measured again.
        window = ScreenRect(w);
        push = wanted - window.Y;
        result.PushLimited = push > top - window.Top() + 0.5f;
    }
    // No more than the room above is used: a window that can't clear the chat box goes on covering
    // part of it.
    const float step = std::min(push, std::max(0.0f, top - window.Top()));
    const Ref<Engine::Camera> camera = CameraOf(*w);
    // Turns the step into units of the parent by the difference of two points. If either can't be
    // converted, home stays as it is.
    const auto from = parent->FromScreen(window.Center(), camera),
               to = parent->FromScreen(window.Center() + Vec2{0, step}, camera);
    if (from && to)
        home.Y += to->Y - from->Y;
    MoveHome(w, home);
    result.Bottom = window.Y + step;
    return Record(w, result);
}

// Belongs after Place, because it takes the present position and scale for those that were given.
// Releasing first keeps one entry to a window.
void Remember(const Ref<Box>& w, Vec2 home, float minText, float baseScale)
{
    Release(w);
    const Result last = Last(w);
    held.push_back({w, home, w->Position(), minText, baseScale, last.Scale > 0 ? last.CapScale : 1, w->MyNode().Scale()});
    Watch::Ensure();
}

void CheckChat()
{
    const Ref<Box> chat = ChatBox();
    if (!chat || held.empty())
        return;
    if (const float pixels = ZelkW5Scale::PixelHeight(chat); !Base::Approximately(pixels, pixelsSeen)) {
        // The HUD is fitted before the chat box is measured below, so that its new place is
        // compared. The first height ever seen asks for no new placing.
        const float before = std::exchange(pixelsSeen, pixels);
        ZelkW5ScaleCap::RefitStale();
        HudPlaces::Instance->FitNow();
        retry = retry || before > 0;
    }
    const Rect now = ScreenRect(chat);
    const auto near = [](float a, float b) { return std::fabs(a - b) < 0.5f; };
    if (!retry && chatSeen && near(now.X, chatSeen->X) && near(now.Y, chatSeen->Y) && near(now.Right(), chatSeen->Right())
        && near(now.Top(), chatSeen->Top()))
        return;
    // A chat box seen for the first time is only noted.
    if (!std::exchange(chatSeen, now))
        return;
    retry = false;
    // Goes through a copy, as Release and PlaceAgain change `held`.
    for (const Placed& placed : std::vector(held)) {
        // Asked before WasTouched, which would take the animation for somebody's move. Such a
        // window gets its turn at a later look.
        if (IsShown(placed.Window) && IsMoving(placed.Window))
            retry = true;
        else if (!IsShown(placed.Window) || WasTouched(placed))
            Release(placed.Window);
        else
            PlaceAgain(placed);
    }
}

void CapSeen(const Ref<Box>& w, float cap)
{
    constexpr float noticeable = 0.001f;
    const Placed* const found = FindPlaced(w);
    if (!found || std::fabs(found->Cap - cap) < noticeable || IsMoving(w))
        return;
    // A copy, since PlaceAgain erases the entry that `found` points to.
    const Placed placed = *found;
    if (WasTouched(placed))
        Release(w);
    else
        PlaceAgain(placed);
}

bool Holds(const Ref<Box>& w) { return FindPlaced(w); }

// Results go too, so Last gives an empty one for a closed window.
bool Prune()
{
    std::erase_if(held, [](const Placed& each) { return !IsShown(each.Window); });
    std::erase_if(results, [](const auto& each) { return !IsShown(each.first); });
    return held.empty() && results.empty();
}

Rect ScreenRect(const Ref<Box>& r) { return ZelkW5Mobil::ScreenRect(r, CameraOf(*r)); }

float BodyText(const Ref<Box>& w)
{
    constexpr float bodySize = 13;    // what is smaller is no text to read
    const float scale = std::max(0.0001f, std::fabs(w->MyNode().WorldScale().Y));
    float smallest = INFINITY;
    // Sizes are picked before scaling and compared after it: a label of 14 in a part scaled to 0.9
    // counts as 12.6. Without such a label the theme's body size is used.
    for (const Ref<Label>& label : w->MyNode().All<Label>())
        if (!label->Text().empty() && label->Style().Size >= bodySize)
            smallest = std::min(smallest, label->Style().Size * std::fabs(label->MyNode().WorldScale().Y) / scale);
    return std::isfinite(smallest) ? smallest : ZelkW5Theme::Current().sizeBody;
}

bool OverChat(const Ref<Box>& w)
{
    const Ref<Box> chat = ChatBox();
    return chat && IsShown(w) && Overlap(ScreenRect(w), ScreenRect(chat));
}

size_t PlacedCount() { return held.size(); }
size_t LastCount() { return results.size(); }
bool WatchIdle() { return !Watch::Instance || !Watch::Instance->Enabled(); }

}
