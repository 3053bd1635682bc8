/*
 * Decides what a press of Escape closes. Layers come in through Register, with functions of their
 * own, or through Track, for windows that close themselves. Tick notes when registered ones open,
 * and Press lets Route ask in a fixed order: SwallowAll, the hidden interface, typing, questions,
 * menus, a text field just left, and windows. The first that takes the press becomes the winner,
 * and the result is kept for the rest of the frame, so many callers can ask and still only one
 * thing closes.
 */
#include "UI/W5Kit/ZelkW5Esc.h"

#include "Base/Guard.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "UI/Kit/ZelkScreenToggles.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI::ZelkW5Esc {

// As owners these are told apart by address, not by text, so compare a winner with these very
// arrays.
const char Swallowed[] = "yutuldu", Typed[] = "sohbet";

namespace {

std::vector<Layer> layers;    // as they were registered
int64_t routedFrame = -1;
const Engine::StartHook forget("ZelkW5Esc.Frame", Engine::Wave::BeforeFirstScene,
                               [] { routedFrame = -1; });    // frames count anew
bool result = false;
Owner winner;

/// What a question answers; one that fails answers no.
bool Says(const std::function<bool()>& question)
{
    try {
        return question && question();
    } catch (...) {
        return false;
    }
}

/// The key was for a text field, which it has just left; its window stays, with what was written there.
bool HasLeftField()
{
    const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
    return events && events->TypedFrame == Engine::Time::Frame() && events->TypedText
           && Engine::Input::KeyDown(Engine::Key::Escape);
}

/// What opens last also lies on top.
void RaiseFeatureOf(const Layer& layer)
{
    // Owners that are no components give null here; they have no node to raise.
    const auto* const owner = dynamic_cast<Engine::Component*>(layer.owner.Object());
    if (owner && layer.order == Window)
        ZelkW5Front::RaiseFeature(&owner->MyNode());
}

/// Looks what has opened, so that the newest is known when a press comes.
class Driver : public Engine::Component {
public:
    void Update() override
    {
        Tick();
        Engine::Rest();
    }
};

const Engine::StartHook escHook("ZelkW5Esc", Engine::Wave::AfterFirstScene, [] {
    const Ref<Node> node = Node::Create("W5EscTick");
    node->Hidden = true;
    node->SurviveSceneLoads();
    node->Add<Driver>();
});

}

// Gone is asked first, so that open doesn't run for an owner that no longer exists.
bool Layer::IsOpen() const { return !owner.Gone() && Says(open); }

// A time function of the layer's own comes first, then what Track or Tick has stamped. One that
// throws gives -1, which makes the layer older than any with a real time.
double Layer::OpenedAt() const
{
    if (!at)
        return tracked ? trackedAt : stampAt;
    try {
        return at();
    } catch (...) {
        return -1;
    }
}

void Register(const Owner& owner, int32_t order, std::function<bool()> open, std::function<bool()> close,
              std::function<double()> openedAt)
{
    Layer* layer = Find(owner, order);
    if (!layer)
        layer = &layers.emplace_back(Layer{.owner = owner, .order = order});
    layer->open = std::move(open);
    layer->close = std::move(close);
    layer->at = std::move(openedAt);
    // A layer that Track made becomes an ordinary one here, and Tick stamps it from now on.
    layer->tracked = false;
}

void Unregister(const Owner& owner)
{
    std::erase_if(layers, [&](const Layer& layer) { return layer.owner == owner; });
}

// The pointer holds only until layers grows or shrinks. Look the layer up again after calling a
// function that may register or unregister.
Layer* Find(const Owner& owner, int32_t order)
{
    for (Layer& layer : layers)
        if (layer.order == order && layer.owner == owner)
            return &layer;
    return nullptr;
}

void Track(const Owner& owner, bool open, int32_t order)
{
    constexpr int64_t silence = 3;    // frames without a word: it is closed
    Layer* layer = Find(owner, order);
    if (!layer) {
        layer = &layers.emplace_back(Layer{.owner = owner, .order = order, .tracked = true});
        // Finds its layer anew on each call, as a kept pointer would dangle when the vector moves.
        // Last tracked in frame 100, it counts as open up to frame 102 and as closed from 103.
        layer->open = [owner, order] {
            const Layer* const own = Find(owner, order);
            return own && own->trackedOpen && Engine::Time::Frame() - own->trackedFrame < silence;
        };
    }
    layer->trackedFrame = Engine::Time::Frame();
    // Only the change from closed to open goes on; a stamp in every frame would make the window
    // look forever new.
    if (std::exchange(layer->trackedOpen, open) || !open)
        return;
    layer->trackedAt = Engine::Time::Unscaled();
    RaiseFeatureOf(*layer);
}

// Whoever asks first in a frame routes the press for all. If A asks and B wins, A gets false, and
// B gets true later from the stored result.
bool Take(const Owner& owner) { return Settings::ZelkKeyBindings::EscDown() && Press() && winner == owner; }

bool Press()
{
    if (routedFrame == Engine::Time::Frame())
        return result;
    winner = {};
    // Set before Route, so a close function that calls Press itself doesn't start a second
    // routing.
    routedFrame = Engine::Time::Frame();
    result = Route();
    if (result)
        ZelkSystemMenuUi::ConsumeEsc();
    return result;
}

bool PressForTest()
{
    routedFrame = -1;
    return Press();
}

const Owner& LastWinner() { return winner; }

int32_t CloseWindows(int32_t order)
{
    constexpr int steps = 5;    // what lies in a window may close before it, and a window may refuse
    Tick();
    // Owners are collected, not layers, since closing one may change the list.
    std::vector<std::pair<double, Owner>> open;
    for (const Layer& layer : layers)
        if (layer.order == order && layer.IsOpen())
            open.emplace_back(layer.OpenedAt(), layer.owner);
    std::ranges::stable_sort(open, std::greater(), &std::pair<double, Owner>::first);
    int32_t closed = 0;
    for (const auto& [at, owner] : open) {
        // A window with an open page may need two calls: the first closes the page, the second the
        // window, and the third step finds it closed and stops.
        for (int step = 0; step < steps; step++) {
            const Layer* const layer = Find(owner, order);
            if (!layer || layer->tracked || !layer->close || !layer->IsOpen())
                break;
            Base::Guard::Run("ZelkW5Esc", [close = layer->close] { close(); });    // a copy: it may unregister itself
        }
        const Layer* const left = Find(owner, order);
        // One that vanished from the list, or closed along with another, counts as well.
        closed += !left || !left->IsOpen();
    }
    return closed;
}

int32_t OpenCount() { return int32_t(std::ranges::count_if(layers, &Layer::IsOpen)); }

bool OverlayOpen() { return ZelkW5Modal::IsOpen() || ZelkW5Popup::Current || ZelkW5Modal::EnterFrame == Engine::Time::Frame(); }

void Tick()
{
    for (size_t i = 0; i < layers.size(); i++) {    // a test may register
        if (layers[i].tracked)
            continue;
        const bool open = layers[i].IsOpen();
        // Stamps on the change from closed to open only, and remembers the state for the next
        // look.
        if (std::exchange(layers[i].seenOpen, open) || !open)
            continue;
        layers[i].stampAt = Engine::Time::Unscaled();
        RaiseFeatureOf(layers[i]);
    }
}

bool Top(int32_t order)
{
    std::erase_if(layers, [](const Layer& layer) { return layer.owner.Gone(); });
    std::optional<size_t> newest;
    double newestAt = 0;
    for (size_t i = 0; i < layers.size(); i++) {
        if (layers[i].order != order || !layers[i].IsOpen())
            continue;
        const double at = layers[i].OpenedAt();
        // On equal times the one registered later wins.
        if (!newest || at >= newestAt) {
            newest = i;
            newestAt = at;
        }
    }
    if (!newest)
        return false;
    winner = layers[*newest].owner;
    const auto close = layers[*newest].close;    // a copy: it may unregister itself
    // A tracked window isn't closed here: it learns through Take that the press was its own.
    if (layers[*newest].tracked || !close)
        return true;
    // Stays true unless close answers no. Then Route goes on to the next lower order, not to the
    // next layer of this one.
    bool closed = true;
    Base::Guard::Run("ZelkW5Esc", [&] { closed = close(); });
    return closed;
}

bool Route()
{
    // Catches what opened since the last update, so that its time is known before the newest is
    // sought.
    Tick();
    if (Says(SwallowAll)) {
        winner = Swallowed;
        return true;
    }
    if (ZelkScreenToggles::UiHidden) {    // whatever is open comes back with it
        winner = Swallowed;
        ZelkScreenToggles::ToggleUi({});
        return true;
    }
    if (Says(Typing)) {
        winner = Typed;
        if (CancelTyping)
            CancelTyping();
        return true;
    }
    if (const Ref<ZelkW5Modal> modal = ZelkW5Modal::Current; modal && modal->Seen()) {
        winner = modal;
        modal->Dismiss();
        return true;
    }
    if (Top(Modal))
        return true;
    if (const Ref<ZelkW5Popup> popup = ZelkW5Popup::Current) {
        winner = popup;
        ZelkW5Popup::Close();
        return true;
    }
    // Placed after questions and menus, which still close on such a press; only the windows are
    // spared.
    if (HasLeftField()) {
        winner = Typed;
        return true;
    }
    return Top(Popup) || Top(Window);
}

const std::vector<Layer>& Layers() { return layers; }

}
