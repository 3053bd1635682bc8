/*
 * Runs the full-screen film page of a talk as a small state machine. OpenFilm starts the curtain's
 * fade-in, Fade moves FilmAlpha, SetPhase switches the page on once the curtain is full, and
 * DropFilm resets that state. From OpenFilm to DropFilm the rest of the canvas stays hidden
 * through _cover. Closing runs back through the same Fade, and _closeAfterFade decides whether the
 * dialog is closed at its end. The last part keeps the message box unseen yet working during a
 * film, with BoxLayer and LowerBox as a pair.
 */
#include "UI/Quests/ZelkW5DialogUi.h"
#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Engine;
using Balloon = ZelkW5GuideBalloon;

namespace {

constexpr const char* CurtainSource = "ZelkUI/Tex/ui_693";
// On the 0 to 255 scale of FilmAlpha; Fade divides by 255, so a full curtain passes 220 / 255,
// about 0.86, to SetCurtain.
constexpr float FullAlpha = 220;
constexpr ZelkW5GuideUser FirstTalk{Quests::ZelkFirstFlags::FirstTalkToNpc};

bool TypingNow() { return bool(InputField::Current()); }

Ref<Box> ChildOrNew(const Ref<Box>& parent, const std::string& name, const Ui::Placement& place)
{
    const Ref<Node> child = parent->MyNode().FindChild(name);
    return child ? Ref<Box>(Box::Of(*child)) : Box::Create(name, parent, place);
}

}

// Copies the texture and scales its alpha by CurtainA, which SetCurtain therefore has to divide
// out again. Without the source it returns null, and BuildFilm falls back to a plain black
// curtain.
std::shared_ptr<Texture> ZelkW5DialogUi::Curtain693()
{
    const auto source = Assets::Load<Texture>(CurtainSource);
    if (!source)
        return nullptr;
    Picture picture = source->Pixels();
    for (Pixel& pixel : picture.Pixels)
        pixel = {.A = uint8_t(Base::RoundToInt(M::CurtainA * float(pixel.A)))};
    const auto curtain = std::make_shared<Texture>(std::move(picture));
    curtain->Name = "ND_Curtain693";
    return curtain;
}

int32_t ZelkW5DialogUi::CurtainSourceAlpha(float u, float vFromTop)
{
    const auto source = Assets::Load<Texture>(CurtainSource);
    const auto pixelAt = [](float share, int pixels) { return std::clamp(Base::ToInt(share * float(pixels)), 0, pixels - 1); };
    return source ? source->Pixels().At(pixelAt(u, source->Width()), pixelAt(1 - vFromTop, source->Height())).A : -1;
}

bool ZelkW5DialogUi::FilmContentShown() const { return _filmContent && _filmContent->MyNode().Active(); }
float ZelkW5DialogUi::CurtainAlpha() const { return _curtain ? _curtain->Color().A : 0; }
int32_t ZelkW5DialogUi::CurtainLayers() const { return CurtainAlpha() > 0 ? _curtain->Enabled() + _curtain2->Enabled() : 0; }
int32_t ZelkW5DialogUi::CurtainSorting() const { return FilmRect->Find<Canvas>() ? FilmRect->Find<Canvas>()->SortingOrder() : 0; }

void ZelkW5DialogUi::CurtainForTest(bool on, int32_t layers)
{
    _curtain->SetRenderAlpha(on ? 1 : 0);
    _curtain2->SetRenderAlpha(on && layers > 1 ? 1 : 0);
}

bool ZelkW5DialogUi::Offline() const
{
    return Ui->client && (Ui->client->Phase == Net::NetPhase::Closed || Ui->client->Phase == Net::NetPhase::Failed);
}

// A film that fades out because the dialog closed is turned round with its present FilmAlpha. One
// marked _isLeft goes on closing: FilmOpen is still true for it, so nothing is restarted.
void ZelkW5DialogUi::OpenFilm()
{
    if (Phase == FilmPhase::Closing && !_isLeft)    // the curtain comes back from where it is
        SetPhase(FilmPhase::Opening);
    if (FilmOpen())
        return;
    FilmRect->SetActive(true);
    FilmRect->MyNode().SetLastSibling();
    FilmAlpha = 0;
    SetPhase(FilmPhase::Opening);
    _cover.HideChildren(Ui->canvas->MyNode(), {&MyNode(), Ui->MsgBalls ? &Ui->MsgBalls->MyNode() : nullptr});
    if (auto* flags = Systems::Running<Quests::ZelkFirstFlags>())
        _firstTalkText = flags->TakeFilmTalkTip();
}

bool ZelkW5DialogUi::SkinClose()
{
    if (FilmOpen() && Phase != FilmPhase::Closing)
        StartClose(true);
    // Set after StartClose, and also when the film was closing already: _isLeft stops OpenFilm
    // from reversing the fade and Redraw from clearing _closeAfterFade.
    _closeAfterFade = _isLeft = FilmOpen();
    return FilmOpen();
}

void ZelkW5DialogUi::StartClose(bool sendClose)
{
    _closeAfterFade = sendClose;
    SetPhase(FilmPhase::Closing);
}

void ZelkW5DialogUi::DropFilm()
{
    _closeAfterFade = _isLeft = false;
    FilmAlpha = 0;
    SetPhase(FilmPhase::None);
    SetCurtain(0);
    HideFirstTalkTip();
    FilmRect->SetActive(false);
    _cover.Lift();
}

void ZelkW5DialogUi::SetPhase(FilmPhase phase)
{
    Phase = phase;
    FilmPhaseStart = Time::Unscaled();
    _filmContent->SetActive(phase == FilmPhase::Shown);
    _curtain2->SetEnabled(phase == FilmPhase::Shown);
    if (phase != FilmPhase::Shown)
        return;
    // A page filled behind the curtain could not be measured while its content was inactive. It
    // has to happen now, before the tip is fitted to the first row.
    if (_film.MeasurePending)
        Measure(_film);
    ShowFirstTalkTip();
}

void ZelkW5DialogUi::SetCurtain(float alpha)
{
    _curtain->SetAlpha(CurtainPicture ? alpha / M::CurtainA : alpha);    // the picture has that factor in its pixels
    _curtain2->SetColor(_curtain->Color());
}

// Called on each Update while the film is open. The step grows with the time since SetPhase:
// frames a tenth of FadeSeconds apart add 22, 44, 66 and 88, which makes 220 after four tenths of
// it. In the Shown phase the clamp just holds the value.
void ZelkW5DialogUi::Fade()
{
    // Each step is longer than the last, so the curtain is done long before FadeSeconds.
    const float step = FadeSeconds <= 0 ? FullAlpha : float(FullAlpha * (Time::Unscaled() - FilmPhaseStart) / FadeSeconds);
    FilmAlpha = std::clamp(FilmAlpha + (Phase == FilmPhase::Closing ? -step : step), 0.0f, FullAlpha);
    SetCurtain(FilmAlpha / 255);
    if (Phase == FilmPhase::Opening && FilmAlpha == FullAlpha)
        SetPhase(FilmPhase::Shown);
    if (Phase != FilmPhase::Closing || FilmAlpha > 0)
        return;
    // DropFilm clears _closeAfterFade, so it is read first. FilmOpen is false by the time the
    // dialog is closed, so a SkinClose or Redraw set off by that finds no film to fade.
    const bool close = _closeAfterFade;
    DropFilm();
    if (close && _dialog->IsOpen())
        _dialog->CloseNow();
    else if (close && Ui->client)
        Ui->client->CloseDialog();
}

// Repeated on each Update, because balloons can appear while the film runs. The current one is
// visible only while the first talk tip is shown; otherwise a balloon turns transparent and no
// longer blocks the pointer.
void ZelkW5DialogUi::BalloonsUnderCurtain()
{
    if (_cover.Empty())
        return;
    for (const Ref<Balloon>& balloon : {Balloon::Current, Balloon::Other}) {
        if (!balloon)
            continue;
        const bool seen = balloon == Balloon::Current && FirstTalk.Shown();
        const Ref<Group> group = _cover.Hold(balloon->MyNode());
        group->SetAlpha(seen ? 1 : 0);
        group->SetBlocksPointer(seen);
    }
}

void ZelkW5DialogUi::ShowFirstTalkTip()
{
    if (const auto text = std::exchange(_firstTalkText, std::nullopt))
        FirstTalk.Show(ZelkMobileHud::Wanted()    // there it is larger, and would cover the reply
                           ? FirstRowSlot()
                           : ChildOrNew(_film.ListBox, "IlkKonusma", {{0, 1}, {0, 1}, {0, 1}, {150, 0}, {1, 1}}),
                       *text,
                       {.dir = ZelkMobileHud::Wanted() ? Balloon::Dir::LeftOf : Balloon::Dir::LeftDown,
                        .hint = Balloon::Hint::LeftClick,
                        .fx = Balloon::TipFx::Fitted(ZelkW5GuideUser::RectFx, _film.ListBox, 0, 2, 8, FirstRowPlace())});
}

Ref<Box> ZelkW5DialogUi::FirstRowPlace() { return _film.Rows.empty() ? FirstRowSlot() : _film.Rows.front().rect; }

/// It outlasts the page, whose rows don't.
Ref<Box> ZelkW5DialogUi::FirstRowSlot()
{
    const Ref<Box> slot = ChildOrNew(_film.ListBox, "IlkSatirYeri", {{0, 1}, {1, 1}, {0.5f, 1}, {}, {}});
    // Anchored to the top edge of the list, from InT down to InT + RowH, so the slot is one row
    // high.
    slot->SetOffsets({M::InL, -M::InT - _film.RowH}, {-M::InR, -M::InT});
    return slot;
}

// FillRows destroys the row the tip was fitted to, so Redraw calls this after Fill to fit it to
// the new one.
void ZelkW5DialogUi::RefitFirstTalkTip()
{
    if (FirstTalk.Shown())
        Balloon::Refit(FirstRowPlace());
}

void ZelkW5DialogUi::HideFirstTalkTip()
{
    _firstTalkText.reset();
    FirstTalk.Hide();
}

// ---- A question that comes up during a film stays unseen, but takes the clicks and is answered by the keys.

int32_t ZelkW5DialogUi::BoxSorting() const { return _boxCanvas ? _boxCanvas->SortingOrder() : 0; }

bool ZelkW5DialogUi::BoxHiddenModal() const
{
    const Ref<Group> group = _boxCanvas ? _boxCanvas->MyNode().Find<Group>() : nullptr;
    return MovieScreenOpen() && ZelkMsgBallUi::ModalOpen() && group && group->Alpha() == 0 && group->BlocksPointer()
           && _boxCatcher && _boxCatcher->MyNode().ActiveSelf();
}

void ZelkW5DialogUi::BoxLayer()
{
    if (!Ui || !Ui->MsgBalls || !MovieScreenOpen())
        return LowerBox();
    Node& box = Ui->MsgBalls->MyNode();
    // Taken only on the first pass of a film: a later pass would save the raised sorting as the
    // original. An empty _boxOrder means that the canvas inherited its sorting, and LowerBox gives
    // that back.
    if (!std::exchange(BoxRaised, true)) {
        _boxCanvas = box.Get<Canvas>();
        _boxCanvas->SetCatchesPointer(true);
        _boxOrder = _boxCanvas->OverridesSorting() ? std::optional(_boxCanvas->SortingOrder()) : std::nullopt;
        // One above the curtain, or higher if the box already was: with a curtain at 40, a box at
        // 5 goes to 41.
        _boxCanvas->SetSortingOrder(std::max(_boxOrder.value_or(0), CurtainSorting() + 1));
        ZelkW5UiPost::Nested(_boxCanvas);
    }
    const bool modal = ZelkMsgBallUi::ModalOpen();
    box.Get<Group>()->SetAlpha(0);
    box.Get<Group>()->SetBlocksPointer(modal);
    if (modal && !_boxCatcher) {
        constexpr float Beyond = -4000;
        // Transparent and 4000 units larger than the box on each side, to take clicks far outside
        // it. As first sibling it lies beneath the box's own controls.
        _boxCatcher = ZelkW5Ui::Stretch("FilmKutuTutucu", Box::Of(box), Beyond, Beyond, Beyond, Beyond);
        _boxCatcher->MyNode().SetFirstSibling();
        ZelkW5Ui::Img(_boxCatcher, {0, 0, 0, 0})->PointerTarget = true;
    }
    if (_boxCatcher)
        _boxCatcher->SetActive(modal);
    if (!modal || TypingNow())
        return;
    if (Input::KeyDown(Key::Return) || Input::KeyDown(Key::PadEnter) || Input::KeyDown(Key::Y))
        BoxKey(true);
    else if (Input::KeyDown(Key::N))
        BoxKey(false);
}

void ZelkW5DialogUi::LowerBox()
{
    // Does nothing unless BoxLayer has raised the box, so it can be called on each frame and again
    // from Destroyed.
    if (!std::exchange(BoxRaised, false) || !_boxCanvas)
        return;
    if (_boxOrder)
        _boxCanvas->SetSortingOrder(*_boxOrder);
    else
        _boxCanvas->InheritSorting();
    if (const Ref<Group> group = _boxCanvas->MyNode().Find<Group>()) {
        group->SetAlpha(1);
        group->SetBlocksPointer(true);
    }
    if (_boxCatcher)
        _boxCatcher->SetActive(false);
}

// Refusing falls back to EscCancel when the box has no active button for it; agreeing without an
// active button does nothing.
void ZelkW5DialogUi::BoxKey(bool ok)
{
    if (const Ref<Button> button = ZelkMsgBallUi::BoxButton(ok); button && button->MyNode().Active())
        button->Press();
    else if (!ok)
        ZelkMsgBallUi::EscCancel();
}

}
