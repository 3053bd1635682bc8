/*
 * Picks the mouse cursor from the wishes of many owners and animates it. The Set functions add or
 * remove an owner in the list of a kind, and the first owner brings up a hidden driver node. In
 * each LateUpdate the driver tracks the mouse buttons and then calls Apply, which drops dead
 * owners, chooses a kind and hands a new picture to the screen when one is due. Current and Frame
 * describe what is shown, and Apply keeps them in step with the screen.
 */
#include "UI/Kit/ZelkLinkCursor.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Items/ZelkCursorItem.h"

#include <algorithm>
#include <span>

namespace Zelk::UI::ZelkLinkCursor {

using Engine::Texture;

namespace {

/// How a kind looks: pictures "Zelk/Imlec/el_0" and on, each for so many sixtieths of a second.
struct Look {
    const char* Name;
    const char* Title;
    // The number of entries is also the number of pictures to load, so both must be changed
    // together.
    std::vector<uint8_t> Jiffies;
    int HotX, HotY;    // the point that clicks, from the upper left corner

    std::vector<Owner> Owners = {};
    // Unset means not tried yet; an empty list means that loading failed, and it is not tried
    // again.
    std::optional<std::vector<std::shared_ptr<Texture>>> Frames = {};    // once somebody wanted them
};

Look& Of(Kind kind)
{
    // The rows are indexed by the value of Kind, so their order must match the enum. The first row
    // is the normal cursor, which has no pictures.
    static Look looks[] = {
        {"", "", {}, 0, 0},
        {"el", "el", {6, 6, 8, 10, 8, 6}, 0, 0},
        {"gecit", "geçit", {6, 6, 6, 6}, 19, 19},
        {"saldiri", "saldırı", {24, 9, 6, 6, 6, 6, 6, 6, 9}, 1, 1},
        {"tezgah", "tezgah", {9, 9, 6, 9, 6, 15}, 10, 11},
        {"bolme", "bolme", {11, 11, 11, 11}, 16, 13},
    };
    return looks[size_t(kind)];
}

// The first kind that is wanted and usable wins: with owners for both Split and Attack, Split is
// shown. Normal is absent because it is the fallback.
constexpr Kind ByImportance[] = {Kind::Hand, Kind::Split, Kind::Attack, Kind::Pick, Kind::ChangeScene};

float shownFor = 0;          // seconds, of the present picture
bool held = false;           // a mouse button, at the last step
bool pressOnLink = false;    // and that press began there

/// Follows the frames while anybody has asked for a look.
class Driver : public Engine::Component {
public:
    void LateUpdate() override
    {
        // Tracking comes first, so a new press is judged by the cursor the player saw when
        // pressing, before Apply can change it.
        TrackPress();
        Apply();
    }
    void Destroyed() override
    {
        if (Current != Kind::Normal)
            Engine::Screen::ResetCursor();
        Current = Kind::Normal;
    }
};

void EnsureDriver()
{
    // A driver that has been destroyed leaves this unset, and the next request makes another.
    static Ref<Driver> driver;
    if (driver)
        return;
    const Ref<Node> node = Node::Create("ZelkLinkCursor");
    node->Hidden = true;
    node->SurviveSceneLoads();
    driver = node->Add<Driver>();
}

void Request(Kind kind, const Owner& owner, bool on)
{
    if (!owner)
        return;
    std::vector<Owner>& owners = Of(kind).Owners;
    const auto known = std::ranges::find(owners, owner);
    // Asking twice adds an owner once, so a single withdrawal is enough. A new wish shows at the
    // driver's next step.
    if (on && known == owners.end()) {
        owners.push_back(owner);
        EnsureDriver();
    } else if (!on && known != owners.end()) {
        owners.erase(known);
        // When the last owner leaves, the cursor changes at once without waiting for the driver.
        if (owners.empty())
            Apply();
    }
}

Kind Choose()
{
    if (HeldOnMouse())
        return Kind::Normal;
    // A kind whose pictures failed to load is passed over, so a less important one can still show.
    for (const Kind kind : ByImportance)
        if (!Of(kind).Owners.empty() && !(kind == Kind::Hand && DragBlocks()) && !Frames(kind).empty())
            return kind;
    return Kind::Normal;
}

/// The picture that follows when the present one has been seen long enough.
size_t NextFrame()
{
    constexpr float jiffy = 1 / 60.0f;
    const std::vector<uint8_t>& jiffies = Of(Current).Jiffies;
    size_t frame = Frame;
    shownFor += Engine::Time::UnscaledDelta();
    // A long frame can pass several pictures. With the hand at picture 0 and 0.25 s gathered, two
    // pictures of 0.1 s are used up, leaving picture 2 with 0.05 s. Current must not be Normal
    // here, as that has no durations; Apply returns before such a call.
    while (shownFor >= float(jiffies[frame]) * jiffy) {
        shownFor -= float(jiffies[frame]) * jiffy;
        frame = (frame + 1) % jiffies.size();
    }
    return frame;
}

void Show(Kind kind)
{
    if (kind == Kind::Normal)
        return Engine::Screen::ResetCursor();
    const Look& look = Of(kind);
    // Relies on Choose having returned a kind with loaded pictures, and on Frame being set
    // already.
    const Engine::Picture& picture = Frames(kind)[Frame]->Pixels();
    const std::span pixels(reinterpret_cast<const uint8_t*>(picture.Pixels.data()),
                           picture.Pixels.size() * sizeof(Engine::Pixel));
    Engine::Screen::SetCursor(picture.Width, picture.Height, pixels, look.HotX, look.HotY);
}

}

// ---- who wants what

void Set(const Owner& owner, bool on) { Request(Kind::Hand, owner, on); }
void SetChangeScene(const Owner& owner, bool on) { Request(Kind::ChangeScene, owner, on); }
void SetAttack(const Owner& owner, bool on) { Request(Kind::Attack, owner, on); }
void SetPick(const Owner& owner, bool on) { Request(Kind::Pick, owner, on); }
void SetSplit(const Owner& owner, bool on) { Request(Kind::Split, owner, on); }
bool Wants(const Owner& owner) { return std::ranges::count(Of(Kind::Hand).Owners, owner) > 0; }

// ---- what shows

const std::vector<std::shared_ptr<Texture>>& Frames(Kind kind)
{
    Look& look = Of(kind);
    if (look.Frames)
        return *look.Frames;
    look.Frames.emplace();
    for (size_t i = 0; i < look.Jiffies.size(); i++) {
        const auto frame = Engine::Assets::Load<Texture>(Base::Format("Zelk/Imlec/{0}_{1}", look.Name, i));
        if (!frame) {
            Base::Log::Warning("[imlec] {0} imleci kareleri eksik (Resources/Zelk/Imlec/{1}_0..{2})", look.Title, look.Name,
                               look.Jiffies.size() - 1);
            // One missing picture discards the whole set, so NextFrame can't run into a gap.
            look.Frames->clear();
            break;
        }
        look.Frames->push_back(frame);
    }
    return *look.Frames;
}

const std::vector<uint8_t>& Jiffies(Kind kind) { return Of(kind).Jiffies; }
Vec2 HotSpot(Kind kind) { return {float(Of(kind).HotX), float(Of(kind).HotY)}; }
std::shared_ptr<Texture> Shown() { return Current == Kind::Normal || Frames(Current).empty() ? nullptr : Frames(Current)[Frame]; }

void Apply()
{
    for (const Kind kind : ByImportance)
        std::erase_if(Of(kind).Owners, [](const Owner& owner) { return !owner || !owner->Active(); });
    const Kind kind = Choose();
    const bool isNew = kind != Current;
    if (!isNew && kind == Kind::Normal)
        return;
    const size_t frame = isNew ? 0 : NextFrame();
    if (!isNew && frame == Frame)
        return;
    // Set before Show, which reads Frame to find the picture.
    Frame = frame;
    Show(kind);
    if (!isNew)
        return;
    shownFor = 0;
    // Current is updated before Changed is raised, so listeners that query the cursor see the new
    // kind.
    Current = kind;
    Switches++;
    Changed.Raise(kind);
}

// ---- the mouse

bool HeldOnMouse() { return ZelkCursorItem::HoldingAction() || ZelkCursorItem::Carrying(); }

bool ButtonHeld()
{
    using Engine::Input::MouseHeld;
    return ButtonOverride.value_or(MouseHeld(0) || MouseHeld(1) || MouseHeld(2));
}

// A drag that began away from a link keeps the hand from appearing as it crosses one.
bool DragBlocks() { return held && !pressOnLink; }

void TrackPress()
{
    const bool isHeld = ButtonHeld();
    // Only the step in which a button goes down decides this; sliding onto a link later does not
    // count.
    if (isHeld && !held)
        pressOnLink = Current == Kind::Hand;
    held = isHeld;
    pressOnLink = pressOnLink && isHeld;
}

int32_t LinkAt(const Ref<Label>& text, Vec2 screen)
{
    if (!text || !text->Active())
        return -1;
    const auto* const link = text->LinkAtScreen(screen);
    // The link's place in the layout's list is its distance from the first element; -1 stands for
    // no link.
    return link ? int32_t(link - text->Layout().Links.data()) : -1;
}

void ResetForTest()
{
    for (const Kind kind : ByImportance)
        Of(kind).Owners.clear();
    ButtonOverride.reset();
    held = pressOnLink = false;
    // With the owners cleared this returns to the normal cursor, which may count as a switch, so
    // the counter is zeroed afterwards.
    Apply();
    Switches = 0;
}

}
