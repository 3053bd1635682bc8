/*
 * Puts up a blocking box when the lock feature asks for it, and a separate box that explains the
 * lock. Events of ZelkPlayerLock drive the first one: PkConfirmRequested opens it through OnPk,
 * Unlocked and LeftWorld hide it, and its buttons lead to the password or out of the game. Build
 * makes both boxes once and leaves them hidden; showing one later sets its texts, activates it and
 * then calls Lay. The curtain, the boxes and a modal over them are stacked by canvas sorting
 * numbers.
 */
#include "UI/Social/ZelkW5PlayerLockUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Running.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Layout.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Layout;
using HudParts::IsOn;
using Social::ZelkPlayerLock;

namespace {

const UiPart playerLockPart = OnOwnRoot<ZelkW5PlayerLockUi>("W5OyuncuKilidi");

constexpr uint32_t ExplanationText = 23224;

bool ChoosingVillage() { return ZelkW5VillageUi::Instance && ZelkW5VillageUi::Instance->Open(); }

// The canvas is looked up after Make and used unchecked, so this relies on Make having put one on
// the box.
void Overlay(const Ref<Box>& box, int32_t order)
{
    ZelkW5OverlayLayer::Make(box);
    box->Find<Canvas>()->SetSortingOrder(order);
}

// Takes the larger of two orders, so a modal is raised but not lowered: 27600 becomes 27700, while
// 28000 stays. A null modal, or one without a canvas, is left alone.
void Lift(const Ref<ZelkW5Modal>& modal)
{
    if (const Ref<Canvas> canvas = modal ? modal->MyNode().Find<Canvas>() : nullptr)
        canvas->SetSortingOrder(std::max(canvas->SortingOrder(), ZelkW5PlayerLockUi::ModalOver));
}

}

ZelkPlayerLock* ZelkW5PlayerLockUi::Lock() { return Systems::Running<ZelkPlayerLock>(); }

// The follower gets the lookup and a function that hears the lock's events. The subscriptions are
// handed back to it, so this class keeps none of them itself.
ZelkW5PlayerLockUi::ZelkW5PlayerLockUi()
    : _k(&Lock, [this](ZelkPlayerLock& lock) {
          std::vector<Base::Subscription> heard;
          heard.push_back(
              lock.PkConfirmRequested.Subscribe([this](bool leave, bool locked, uint32_t text) { OnPk(leave, locked, text); }));
          heard.push_back(lock.Unlocked.Subscribe([this] { OnUnlocked(); }));
          heard.push_back(lock.Link.LeftWorld.Subscribe([this] { HidePk(); }));    // it would cover the login
          return heard;
      })
{}

void ZelkW5PlayerLockUi::Build()
{
    const Ref<Canvas> canvas = Root->Add<Canvas>();
    canvas->SetSortingOrder(Sorting);
    canvas->SetCatchesPointer(true);
    ZelkW5UiPost::Nested(canvas);
    BuildPk();
    BuildInfo();
    KeepDressed();
    // Only the explanation is registered for Escape. The locking box goes away through its buttons
    // or the lock's events.
    CloseOnEscape([this] { return InfoOpen(); }, [this] { HideInfo(); });
    ZelkW5Modal::Shown.Subscribe<&ZelkW5PlayerLockUi::OnModal>(this);
    // Comes after both builds, because the handlers behind it write to the boxes and labels made
    // there.
    _k.Now();
    Base::Log::Info("[W5-KILIT] kuruldu");
}

void ZelkW5PlayerLockUi::BuildPk()
{
    _dim = Curtain(Scaled, "W5KilitKarartma", Th().dimAlpha);
    // This gives 27499, one below the root canvas at 27500.
    Overlay(_dim, Sorting - 1);
    _pk = &Kit::Window(Scaled, "NUI_PK_MSG_CONFIRM", {ZelkW5PlayerLockUi::M::PkW, 300}, Middle, Middle)->Rect();
    _pkTitle = Header(Box::Of(*_pk->MyNode().FindChild("W5Plaka")), T("W5.KILIT.TITLE"), Kit::HeaderH());
    _pkLines = ZelkW5Stack(_pk, Kit::HeaderH() + ZelkW5PlayerLockUi::M::Pad, ZelkW5PlayerLockUi::M::ParaGap,
                           ZelkW5PlayerLockUi::M::TextX);
    _upper = _pkLines.Paragraph("PK_CONFIRM_TXT", {.size = TextPx});
    _lower = _pkLines.Paragraph("LOCK_CONFIRM_TXT", {.size = TextPx});
    // The labels start empty because OnPk fills them in each time it shows the box. The order of
    // this list matters: Buttons[0] becomes _left and Buttons[1] becomes _right.
    _pkLines.AddButtons(
        {{"bn_refuse", "", [this] { ClickLeft(); }, Kit::Primary}, {"bn_agree", "", [this] { ClickRight(); }, Kit::Primary}});
    _left = _pkLines.Buttons[0];
    _right = _pkLines.Buttons[1];
    HidePk();
}

void ZelkW5PlayerLockUi::BuildInfo()
{
    _info = &Kit::Window(Scaled, "LockFunctionDLG", {ZelkW5PlayerLockUi::M::InfoW, 149}, Middle, Middle)->Rect();
    Overlay(_info, Sorting);
    _infoLines = ZelkW5Stack(_info, 14, 0, ZelkW5PlayerLockUi::M::TextX);
    _infoText = _infoLines.Paragraph("Lable_txt", {.size = TextPx});
    _infoLines.AddButtons({{"BN_OK", T("W5.KILIT.ONAYLA"), [this] { HideInfo(); }, Kit::Primary}});
    _infoOk = _infoLines.Buttons[0];
    HideInfo();
}

void ZelkW5PlayerLockUi::Update()
{
    _k.Now();
    Engine::Rest();
}

// Runs after the texts are set, since the stacks are laid out from what the texts measure. Lifting
// the current modal here covers one that was already up before the box opened; OnModal passed it
// over, as neither box was open then.
void ZelkW5PlayerLockUi::Lay()
{
    ZelkW5KitDress::Root(Scaled);    // the texts are measured in the skin's letters
    _pkLines.Lay();
    _infoLines.Lay();
    Lift(ZelkW5Modal::Current);
}

void ZelkW5PlayerLockUi::OnModal(const Ref<ZelkW5Modal>& modal)
{
    if (Open() || InfoOpen())
        Lift(modal);
}

// ---- locked

bool ZelkW5PlayerLockUi::Open() const { return IsOn(_pk); }

// Only a request with lockMode set opens the box; any other just raises InfoSkipped and writes a
// log line. A request that arrives during the village choice is dropped, not kept for later. The
// upper paragraph is fixed, textId picks the lower one, and leave is merely stored.
void ZelkW5PlayerLockUi::OnPk(bool leave, bool lockMode, uint32_t textId)
{
    if (!lockMode) {
        InfoSkipped++;
        return Base::Log::Info("[W5-KILIT] 13897 bilgi kutusu açılmadı (U5: kilit yok, metin {0})", textId);
    }
    if (ChoosingVillage())
        return;
    _leave = leave;
    _lockMode = true;
    _upper->SetText(Markup::Plain(Indent) + ZelkW5Wording::Text(ZelkPlayerLock::PkText));
    _lower->SetText(Markup::Plain(Indent) + ZelkW5Wording::Text(textId));
    _left->label->SetText(Capitals("W5.KILIT.SIFRE_GIR"));
    _right->label->SetText(Capitals("W5.KILIT.CIKIS"));
    // The curtain is moved first and the window second, so that _pk ends up as the last sibling.
    for (const Ref<Box>& box : {_dim, _pk}) {
        box->SetActive(true);
        box->MyNode().SetLastSibling();
    }
    Lay();
    OpenedAt = Engine::Time::Unscaled();
}

void ZelkW5PlayerLockUi::HidePk()
{
    _pk->SetActive(false);
    _dim->SetActive(false);
}

// The depot window is told as well, because ClickLeft has the password asked there.
void ZelkW5PlayerLockUi::OnUnlocked()
{
    HidePk();
    if (ZelkW5DepotUi::Instance)
        ZelkW5DepotUi::Instance->CloseOnUnlock();
}

// While the lock is on, the box stays open and waits for Unlocked to hide it. Without a lock
// feature, or with the lock off, it closes and goes to the character selection, unless PathHook
// returns true for that path.
void ZelkW5PlayerLockUi::ClickLeft()
{
    if (Lock() && Lock()->LockSwitch()) {
        if (ZelkW5DepotUi::Instance)
            ZelkW5DepotUi::Instance->ShowLockPin(ZelkPlayerLock::OpUnlock);
        return;
    }
    HidePk();
    if (!(PathHook && PathHook("charselect")) && Ui->SystemMenu)
        Ui->SystemMenu->ToCharSelect();
}

// Closes the box in every case, but quits only if the lock is still on at the moment of the click.
// Quits is raised before PathHook is asked, so a quit that the hook takes over is counted too.
void ZelkW5PlayerLockUi::ClickRight()
{
    HidePk();
    if (!_lockMode || !Lock() || !Lock()->LockSwitch())
        return;
    Quits++;
    if (!(PathHook && PathHook("quit")) && Ui->SystemMenu)
        Ui->SystemMenu->Quit();
}

// ---- the explanation

bool ZelkW5PlayerLockUi::InfoOpen() const { return IsOn(_info); }
void ZelkW5PlayerLockUi::HideInfo() { _info->SetActive(false); }

void ZelkW5PlayerLockUi::ShowInfo()
{
    _infoText->SetText(ZelkW5Wording::Text(ExplanationText));
    _info->SetActive(true);
    _info->MyNode().SetLastSibling();
    Lay();
    InfoOpenedAt = Engine::Time::Unscaled();
}

// ---- what tests read and do

bool ZelkW5PlayerLockUi::Dimmed() const { return IsOn(_dim); }
bool ZelkW5PlayerLockUi::LeftShown() const { return _left->MyNode().Active(); }
bool ZelkW5PlayerLockUi::LeftInteractable() const { return _left->button->Interactable(); }
std::string ZelkW5PlayerLockUi::Title() const { return _pkTitle->Text(); }
std::string ZelkW5PlayerLockUi::UpperText() const { return _upper->Text(); }
std::string ZelkW5PlayerLockUi::LowerText() const { return _lower->Text(); }
std::string ZelkW5PlayerLockUi::InfoText() const { return _infoText->Text(); }
std::string ZelkW5PlayerLockUi::LeftText() const { return _left->label->Text(); }
std::string ZelkW5PlayerLockUi::RightText() const { return _right->label->Text(); }
std::string ZelkW5PlayerLockUi::InfoOkText() const { return _infoOk->label->Text(); }
Ref<Box> ZelkW5PlayerLockUi::LeftRect() const { return _left->Rect(); }
Ref<Box> ZelkW5PlayerLockUi::RightRect() const { return _right->Rect(); }
void ZelkW5PlayerLockUi::PressLeft() { _left->button->Press(); }
void ZelkW5PlayerLockUi::PressRight() { _right->button->Press(); }
void ZelkW5PlayerLockUi::PressInfoOk() { _infoOk->button->Press(); }

}
