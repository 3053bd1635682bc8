/*
 * Opens the village choice when player counts arrive, passes on the choice and closes the window
 * when the scene changes. Counts reach OnCounts in two ways: through the subscription made in the
 * constructor, and from Update, which takes the last known ones when the player stands in the
 * waiting scene and they haven't been shown there. OnCounts fills the lines and then calls Show,
 * which notes the scene. Update compares that note with the present scene and also watches the
 * network phase.
 */
#include "UI/Map/ZelkW5VillageUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkFollow.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkScreenMsgs;

namespace {

constexpr int32_t WaitingScene = 95;    // where new characters stand until they have chosen
constexpr uint32_t PlaceNameText = 44738;

const UiPart villagePart = OnOwnRoot<ZelkW5VillageUi>("W5KoyHost", InBothLooks);

/// Once for all the windows that will ever be built.
const Engine::StartHook takeKeys("ZelkW5VillageUi", Engine::Wave::Earliest, [] {
    for (std::function<bool()>* hook : {&ZelkW5Esc::SwallowAll, &Settings::ZelkKeyBindings::Blocked})
        *hook = [before = *hook] {
            return (before && before()) || (ZelkW5VillageUi::Instance && ZelkW5VillageUi::Instance->Open());
        };
});

ZelkScreenMsgs* Messages() { return Systems::Running<ZelkScreenMsgs>(); }
// Empty while the message system isn't running, which compares unequal to WaitingScene and to any
// noted scene.
std::optional<int32_t> SceneNow() { return Messages() ? std::optional(Messages()->Link.Scene) : std::nullopt; }

}

ZelkW5VillageUi::ZelkW5VillageUi()
    : _messages(&Messages, [this](ZelkScreenMsgs& messages) {
          return messages.VillageCounts.Subscribe([this](const std::vector<int32_t>& counts) { OnCounts(counts); });
      })
{}

std::string ZelkW5VillageUi::PlaceName() { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(PlaceNameText)).Shown(); }

// ---- opening and closing

bool ZelkW5VillageUi::Open() const { return _root && _root->MyNode().ActiveSelf(); }
void ZelkW5VillageUi::Hide() { _root->SetActive(false); }

void ZelkW5VillageUi::Show()
{
    _name->SetText(PlaceName());
    // Must be asked before the root is activated. Counts that arrive while the window is open thus
    // leave the opening time as it was.
    if (!Open())
        OpenedAt = Engine::Time::Unscaled();
    _root->SetActive(true);
    KeepOnTop();
    // The first note closes the window when the scene changes; the second keeps Update from
    // opening it again in this scene after it was hidden.
    _shownScene = _countsScene = SceneNow();
    Game::ZelkFollow::Stop("köy seçimi");
    if (Ui->client) {
        Ui->client->Begin(Game::Errand::None);
        Ui->client->StopKeyMove();
    }
}

/// Only the boxes of messages lie above it.
void ZelkW5VillageUi::KeepOnTop()
{
    Node& host = Root->MyNode();
    const bool hasBoxes = Ui->MsgBalls && Ui->MsgBalls->MyNode().Parent() == host.Parent();
    // Of 10 siblings the window belongs at index 8 when the message boxes share its parent (8 + 2
    // = 10), otherwise at index 9. If it is there already, nothing is moved, as this runs on each
    // Update while open.
    if (size_t(host.SiblingIndex()) + (hasBoxes ? 2 : 1) == host.Parent()->ChildCount())
        return;
    // The window goes last first and the boxes after it, so that the boxes end up on top. The
    // other order would cover them.
    host.SetLastSibling();
    if (hasBoxes)
        Ui->MsgBalls->MyNode().SetLastSibling();
}

void ZelkW5VillageUi::Update()
{
    const ZelkScreenMsgs* const messages = _messages.Now();
    if (!Ui || !_root)
        return;
    // Leaving the waiting scene clears the mark, so coming back shows the counts again. Empty
    // counts don't reach Show and leave the mark unset, so a later Update tries once more.
    if (SceneNow() != WaitingScene)
        _countsScene.reset();
    else if (!Open() && _countsScene != WaitingScene)
        OnCounts(messages->LastVillageCounts);
    if (!Open())
        return Engine::Rest();

    // Without a client the phase counts as InWorld, and the messages and the scene alone decide.
    // Loading a scene doesn't close the window; phases other than these two do.
    const Net::NetPhase phase = Ui->client ? Ui->client->Phase : Net::NetPhase::InWorld;
    if (!messages || (phase != Net::NetPhase::LoadingScene && phase != Net::NetPhase::InWorld) || SceneNow() != _shownScene)
        return Hide();
    KeepOnTop();
    if (Settings::ZelkKeyBindings::EscDown())
        ZelkW5EscOrder::Press();
}

// ---- the villages

void ZelkW5VillageUi::OnCounts(const std::vector<int32_t>& counts)
{
    // Before the window is built the lines have no controls to fill.
    if (counts.empty() || !_w)
        return;
    Counts = counts;
    // Villages without a count can't be pressed. With 3 counts and 4 birth scenes told is 3:
    // villages 0 to 2 get their numbers, village 3 gets the status for -1.
    const int32_t told = std::min(int32_t(counts.size()), ZelkScreenMsgs::NumBirthScenes());
    Recommended = ZelkScreenMsgs::RecommendedVillage(counts, ZelkScreenMsgs::NumBirthScenes());
    for (int32_t i = 0; i < Villages; i++) {
        const Line& line = _lines[size_t(i)];
        SetStatus(i, i < told ? counts[size_t(i)] : -1);
        line.Choice->SetInteractable(i < told);
        line.Badge->SetActive(i == Recommended);
        // Called for the other villages too, which takes away the light left by earlier counts.
        SetHigh(i, i == Recommended);
    }
    Show();
}

// The kind is both kept for StatusKind and used as the end of the text key: kind 2 reads
// W5.KOY.DURUM.2.
void ZelkW5VillageUi::SetStatus(int32_t i, int32_t players)
{
    Line& line = _lines[size_t(i)];
    line.Kind = ZelkScreenMsgs::VillageStatus(players);
    line.Status->SetText(ZelkUiText::T(Base::Format("W5.KOY.DURUM.{0}", line.Kind)));
}

void ZelkW5VillageUi::SetHigh(int32_t i, bool on)
{
    const Line& line = _lines[size_t(i)];
    const auto& lit = line.Choice->Pictures().Highlighted;
    // Swaps the picture itself and leaves the button's state alone. Where the button has no
    // highlighted picture, the line keeps Up and LineHighlighted stays false.
    line.Choice->MyNode().Find<Image>()->SetSprite(on && lit ? lit : line.Up);
}

void ZelkW5VillageUi::Choose(int32_t i)
{
    // The window isn't hidden here; it stays until Update sees the scene change.
    if (Messages() && Open())
        ZelkNotice::Tell("W5-KOY", Messages()->ChooseVillage(i));
}

void ZelkW5VillageUi::Click::PointerClicked(PointerEvent& e)
{
    if (e.Button == Engine::Ui::PointerButton::Left)
        action();
}

// ---- for tests

Ref<Box> ZelkW5VillageUi::WindowRect() const { return _w ? &_w->Rect() : nullptr; }

Ref<Box> ZelkW5VillageUi::Part(std::string_view name) const
{
    const Ref<Node> node = _w ? _w->MyNode().FindDeep(name) : nullptr;
    return node ? Box::Of(*node) : nullptr;
}

void ZelkW5VillageUi::ClickPart(std::string_view part, int32_t i)
{
    // The index counts from 0 and the names from 1, so Status with 2 presses Status3. A Button is
    // tried before a Click.
    const Ref<Box> box = Part(Base::Format("{0}{1}", part, i + 1));
    if (box && box->Find<Button>())
        box->Find<Button>()->Press();
    else if (box && box->Find<Click>())
        box->Find<Click>()->action();
}

bool ZelkW5VillageUi::LineHighlighted(int32_t i) const
{
    // An index outside the villages throws here, as in the other readers that use at.
    const Line& line = _lines.at(size_t(i));
    return line.Choice->MyNode().Find<Image>()->Sprite() != line.Up;
}

bool ZelkW5VillageUi::LineActive(int32_t i) const { return _lines.at(size_t(i)).Choice->Interactable(); }
bool ZelkW5VillageUi::RecommendShown(int32_t i) const { return _lines.at(size_t(i)).Badge->MyNode().ActiveSelf(); }
std::string ZelkW5VillageUi::StatusText(int32_t i) const { return _lines.at(size_t(i)).Status->ShownText(); }
bool ZelkW5VillageUi::BackShown() const { return Part("BN_Back") && Part("BN_Back")->MyNode().ActiveSelf(); }
std::string ZelkW5VillageUi::PlaceNameShown() const { return _name ? _name->ShownText() : ""; }

}
