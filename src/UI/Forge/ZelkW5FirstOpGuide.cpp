/*
 * Puts the current tip of a ZelkFirstGuide on a control of the forge window or a slot of the bag
 * as a balloon, and tells the guide which buttons were pressed and when the window or page was
 * left. OnTip takes in a new tip, and TryPlace, repeated from Update, waits until its target
 * exists and is active. A tip without a balloon is pending; once placed, _tip and _placed belong
 * together, and OnClosed clears both, so that a closed balloon doesn't come back. Clicks arrive
 * through hooks that HookZtl sets on the window's buttons.
 */
#include "UI/Forge/ZelkW5FirstOpGuide.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Ui/Button.h"
#include "Features/Running.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Anchor = Ztl::ZelkGuideAnchor;
using Balloon = ZelkW5GuideBalloon;
using Ztl::ZelkFirstGuide;
using Ztl::ZelkGuideKind;
using Ztl::ZelkGuideTip;

namespace {

const Engine::StartHook firstOpGuideHook("ZelkW5FirstOpGuide", Engine::Wave::AfterFirstScene, &ZelkW5FirstOpGuide::Boot);
constexpr auto Guide = &Systems::Running<ZelkFirstGuide>;

struct GuidedPage {
    ZelkGuideKind Kind = ZelkGuideKind::None;
    int32_t Page = ZelkW5FirstOpGuide::NoPage,
            OkData = ZelkW5FirstOpGuide::DataStoneComposeOk;    // the back button's is the next
    std::string_view Ok = {}, OtherOk = {};
};
// Compound has two OK buttons. HookZtl reports a click on either, but ControlName points the
// balloon at the first only.
constexpr GuidedPage Guided[] = {
    {ZelkGuideKind::CheckUp, Pages::Checkup, ZelkW5FirstOpGuide::DataCheckupOk, "Tanımla"},
    {ZelkGuideKind::Compound, Pages::Compound, ZelkW5FirstOpGuide::DataCompoundOk, "Tek", "Toplu"},
    {ZelkGuideKind::ItemUpdate, Pages::Refine, ZelkW5FirstOpGuide::DataUpdateOk, "Geliştir"},
    {ZelkGuideKind::Decompose, Pages::Decompose, ZelkW5FirstOpGuide::DataDecomposeOk, "Ayır"},
    {ZelkGuideKind::Embed, Pages::Card, ZelkW5FirstOpGuide::DataEmbedOk, "DelikIslem1"},
    {ZelkGuideKind::StoneCompose, Pages::Crystal, ZelkW5FirstOpGuide::DataStoneComposeOk, "Birleştir"},
};

// A kind that isn't in the table gets NoPage and empty names, but still 211 as its OkData, so test
// Page to see whether it was found.
GuidedPage PageOf(ZelkGuideKind kind)
{
    const auto* const found = std::ranges::find(Guided, kind, &GuidedPage::Kind);
    return found == std::end(Guided) ? GuidedPage() : *found;
}

Ref<ZelkBagUi> LegacyBag()
{
    const auto& host = ZelkW5Windows::Instance;
    return host && host->Ui ? host->Ui->Items : nullptr;
}

ZelkW5BagWin* BagWindow() { return ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5BagWin>() : nullptr; }
// The fallback lets WatchTheBag pass in the item's own tab, so that a missing window or tab bar
// doesn't look like a turned page.
int32_t BagTab(int32_t otherwise) { return BagWindow() && BagWindow()->Tabs ? BagWindow()->Tabs->Selected : otherwise; }

}

void ZelkW5FirstOpGuide::Boot()
{
    // The node survives scene loads, so a second instance would stay beside the first and follow
    // the same guide.
    if (Instance)
        return;
    const Ref<Node> node = Node::Create("W5IlkIslemRehber");
    node->SurviveSceneLoads();
    Instance = node->Add<ZelkW5FirstOpGuide>();
}

ZelkW5FirstOpGuide::ZelkW5FirstOpGuide()
    : _guide(Guide, [this](ZelkFirstGuide& guide) {
          // The guide may already hold a tip when it is first followed, and TipChanged tells only
          // of later ones.
          OnTip(guide.Tip);
          return AllOf(guide.TipChanged.Subscribe(std::bind_front(&ZelkW5FirstOpGuide::OnTip, this)),
                       guide.Started.Subscribe([this](ZelkGuideKind kind, const std::vector<uint32_t>&) { OnStarted(kind); }));
      })
{}

void ZelkW5FirstOpGuide::Enable()
{
    _listening =
        AllOf(Balloon::Closed.Subscribe(std::bind_front(&ZelkW5FirstOpGuide::OnClosed, this, ZelkW5GuideUser::Main)),
              Balloon::OtherClosed.Subscribe(std::bind_front(&ZelkW5FirstOpGuide::OnClosed, this, ZelkW5GuideUser::Other)),
              ZelkW5ZtlUi::CardConfirmed.Subscribe([this](const std::string& kind, int32_t) { OnCardConfirmed(kind); }),
              ZelkItemCell::BagClicked.Subscribe([this](ZelkItemCell&) {
                  // Whichever cell was clicked, only the tip for equipment (101) goes; the one for
                  // a stone (102) stays.
                  if (_placed && _placed->Data == DataRightClickEquip)
                      HideMine();
              }));
}

int32_t ZelkW5FirstOpGuide::TabOf(ZelkGuideKind kind) { return PageOf(kind).Page; }

int32_t ZelkW5FirstOpGuide::DataOf(const ZelkGuideTip& tip, const ZelkFirstGuide* guide)
{
    switch (tip.Anchor) {
    // Without a guide to compare with, an item in the bag counts as equipment.
    case Anchor::BagItem: return !guide || tip.ExcelId == guide->Equip() ? DataRightClickEquip : DataRightClickStone;
    case Anchor::CloseButton: return DataDecomposeClose;
    case Anchor::MainSlot: return DataEmbedMain;
    case Anchor::LevelUpButton: return DataEmbedLevelUp;
    // The comparison adds 1 for the back button: Compound gives 207 for OK and 208 for back.
    default: return PageOf(tip.Kind).OkData + (tip.Anchor == Anchor::BackButton);
    }
}

std::string_view ZelkW5FirstOpGuide::ControlName(const ZelkGuideTip& tip)
{
    switch (tip.Anchor) {
    case Anchor::OkButton: return PageOf(tip.Kind).Ok;
    case Anchor::BackButton: return "Geri";
    case Anchor::CloseButton: return "Kapat";
    case Anchor::MainSlot: return "Ekipman";
    case Anchor::LevelUpButton: return "DelikYukselt1";
    default: return {};
    }
}

bool ZelkW5FirstOpGuide::Shown()
{
    // TryPlace puts only the main slot's tip in the other balloon, so that one number is asked for
    // there too.
    return std::ranges::any_of(OurData, [](int32_t data) { return ZelkW5GuideUser{data}.Shown(); })
           || ZelkW5GuideUser{DataEmbedMain, ZelkW5GuideUser::Other}.Shown();
}

void ZelkW5FirstOpGuide::HideMine()
{
    // Works on a copy, because a closing reported during Hide makes OnClosed reset _placed.
    if (const auto balloon = _placed)
        balloon->Hide();
}

// ---- what happens

void ZelkW5FirstOpGuide::OnStarted(ZelkGuideKind kind)
{
    const Ref<ZelkBagUi> bag = LegacyBag();
    if (TabOf(kind) == NoPage || !bag)
        return;
    bag->HideBag();
    bag->OpenBag();
    // TargetInBag refuses frames up to and including this one: with the bag reopened in frame 100,
    // the first target can come in frame 102.
    _reopenBagFrame = Engine::Time::Frame() + 1;    // until it is laid out
}

void ZelkW5FirstOpGuide::OnTip(const std::optional<ZelkGuideTip>& tip)
{
    // _placed is emptied before Hide, so that OnClosed takes this for a change of tips and returns
    // early.
    if (const auto balloon = std::exchange(_placed, {}))
        balloon->Hide();
    _tip = tip;
    Last = tip ? "bekliyor: " + tip->ToString() : "balon yok";
    // The new tip's page must be seen once before LeftThePage can say that it was left.
    _pageWasShown = false;
    TryPlace();
}

void ZelkW5FirstOpGuide::OnClosed(ZelkW5GuideUser::Which balloon, int32_t data)
{
    // The balloons are shared with other users, so both the balloon and the number must match
    // ours.
    if (!_placed || _placed->Balloon != balloon || _placed->Data != data)
        return;
    Last = Base::Format("gizlendi ({0})", data);
    _placed.reset();
    // Without this the tip would be pending again, and the next Update would put the balloon back.
    _tip.reset();
}

void ZelkW5FirstOpGuide::OnCardConfirmed(const std::string& kind)
{
    const bool embed = kind == "kakma";
    if (!Guide() || (!embed && kind != "yukselt"))
        return;
    Last = embed ? "EmbedConfirmed" : "LevelUpConfirmed";
    embed ? Guide()->EmbedConfirmed() : Guide()->LevelUpConfirmed();
}

void ZelkW5FirstOpGuide::HookZtl(const Ref<ZelkW5ZtlUi>& window)
{
    // Hooks each new window once; hooking the same one again would report every click twice.
    if (!window || std::exchange(_hookedZtl, window) == window)
        return;
    const auto hook = [&](int32_t page, std::string_view name, bool ok) {
        if (const Ref<Box> control = name.empty() ? nullptr : window->GuideControl(page, name);
            control && control->Find<Button>())
            control->Find<Button>()->Clicked.Add([self = Ref<ZelkW5FirstOpGuide>(this), ok, page] {
                if (self)
                    self->Report(ok, page);
            });
    };
    for (const GuidedPage& guided : Guided) {
        if (guided.Page != Pages::Card) {    // there a box comes first
            hook(guided.Page, guided.Ok, true);
            hook(guided.Page, guided.OtherOk, true);
        }
        hook(guided.Page, "Geri", false);
    }
}

void ZelkW5FirstOpGuide::Report(bool ok, int32_t page)
{
    // The hooks stay on the buttons, so clicks on a page other than the running guide's are
    // dropped here.
    if (!Guide() || TabOf(Guide()->Kind) != page)
        return;
    Last = ok ? "OkClicked" : "BackClicked";
    ok ? Guide()->OkClicked() : Guide()->BackClicked();
}

void ZelkW5FirstOpGuide::Update()
{
    ZelkFirstGuide* const guide = _guide.Now();
    const Ref<ZelkW5ZtlUi>& window = ZelkW5ZtlUi::Instance;
    HookZtl(window);
    // Kept up to date even without a guide, or one that starts later would be told of a closing
    // from before its time.
    const bool open = window && window->Open(), closed = std::exchange(_ztlWasOpen, open) && !open;
    if (!guide)
        return;
    if (closed || LeftThePage(open)) {
        HideMine();
        return guide->WindowClosed();
    }
    WatchTheBag();
    TryPlace();
    Engine::Rest();
}

bool ZelkW5FirstOpGuide::LeftThePage(bool open)
{
    // The module's tip, because the balloon goes with its page, and ours with it.
    const auto& tip = Guide()->Tip;
    // These two aren't tied to a page: one points into the bag, the other at a button that
    // TargetInWindow accepts on whichever tab is open.
    if (!tip || tip->Anchor == Anchor::BagItem || tip->Anchor == Anchor::CloseButton)
        return false;
    const bool shown = open && ZelkW5ZtlUi::Instance->Tab() == TabOf(tip->Kind);
    // True just once, on the change from shown to not shown. A page that hasn't been opened yet
    // doesn't count as left.
    return std::exchange(_pageWasShown, shown) && !shown;
}

void ZelkW5FirstOpGuide::WatchTheBag()
{
    // _tip can be read here because _placed is set only while there is a tip.
    if (!_placed || _tip->Anchor != Anchor::BagItem)
        return;
    const int32_t itsTab = _tip->Panel == Items::ZelkPanels::Bag ? 0 : 1, tab = BagTab(itsTab),
                  before = std::exchange(_lastBagTab, tab);
    // With the item on tab 0, going from 0 to 1 hides the balloon, from 1 to 0 doesn't. After
    // placing, before is -1, so the first look only remembers the tab.
    const bool turnedAway = _placed->Data == DataRightClickEquip && before >= 0 && before != tab && tab != itsTab;
    if (turnedAway || !LegacyBag() || !LegacyBag()->BagOpen())
        HideMine();
}

// ---- the balloon

Ref<Box> ZelkW5FirstOpGuide::TargetInBag() const
{
    const Ref<ZelkBagUi> bag = LegacyBag();
    if (!bag || !BagWindow() || !bag->BagOpen() || Engine::Time::Frame() <= _reopenBagFrame)
        return {};
    const auto cell = bag->FindCell(_tip->Panel, _tip->X, _tip->Y);    // none for an extra bag, which the window doesn't show
    return cell ? BagWindow()->SlotOf(cell) : Ref<Box>();
}

Ref<Box> ZelkW5FirstOpGuide::TargetInWindow() const
{
    const Ref<ZelkW5ZtlUi>& window = ZelkW5ZtlUi::Instance;
    if (!window || !window->Open() || (_tip->Anchor != Anchor::CloseButton && window->Tab() != TabOf(_tip->Kind)))
        return {};
    return window->GuideControl(window->Tab(), ControlName(*_tip));
}

void ZelkW5FirstOpGuide::TryPlace()
{
    // TargetInBag and TargetInWindow read _tip unchecked and rely on this test.
    if (!Pending())
        return;
    const Anchor anchor = _tip->Anchor;
    const Ref<Box> target = anchor == Anchor::BagItem ? TargetInBag() : TargetInWindow();
    if (!target || !target->MyNode().Active())
        return;
    const bool mainSlot = anchor == Anchor::MainSlot;
    const ZelkW5GuideUser balloon{DataOf(*_tip, Guide()), mainSlot ? ZelkW5GuideUser::Other : ZelkW5GuideUser::Main};
    ZelkW5GuideUser::Look look{.dir = Balloon::Dir::Up, .pulse = true};
    look.hint = _tip->RightClick ? Balloon::Hint::RightClick : mainSlot ? Balloon::Hint::None : Balloon::Hint::LeftClick;
    // A stone in the bag, the main slot and the close button get no effect around them.
    if (balloon.Data == DataRightClickEquip)
        look.fx = Balloon::TipFx::Fitted(ZelkW5GuideUser::SquareFx, target, 0, 11, 8);
    else if (anchor == Anchor::OkButton || anchor == Anchor::BackButton || anchor == Anchor::LevelUpButton)
        look.fx = Balloon::TipFx::Fitted(ZelkW5GuideUser::RectFx, target, 0, 12, 8);
    // On a refusal _placed stays empty, so the tip is still pending and Update tries again.
    if (!balloon.Show(target, _tip->TextId, look))
        return;
    Last = _tip->ToString() + " → " + target->MyNode().Name;
    _placed = balloon;
    _lastBagTab = -1;
}

}
