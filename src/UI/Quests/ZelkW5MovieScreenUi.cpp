/*
 * Slides two bars in from the top and bottom of the screen, holds them and slides them out, with
 * the rest of the UI hidden and the player locked meanwhile. A request from ZelkQuests starts it,
 * and Update then moves the state from Opening through Normal and Closing to Closed. While a talk
 * is shown as a film, the bars vanish and their time stops. End restores the UI but sends nothing,
 * so unlocking is up to its callers.
 */
#include "UI/Quests/ZelkW5MovieScreenUi.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const UiPart movieScreenPart = OnOwnRoot<ZelkW5MovieScreenUi>("W5Sinema");

// In milliseconds, like Interval; a test clock has to use the same unit.
double FilmTime()
{
    return ZelkW5MovieScreenUi::ClockForTest ? ZelkW5MovieScreenUi::ClockForTest() : Engine::Time::Real() * 1000.0;
}

void LockPlayer(bool lock, const char* note)
{
    constexpr uint16_t None = 0xFFFF;
    if (Systems::ZelkLink* const link = Systems::OwnLink())
        link->Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_LOCK_PLAYER, lock, None, None, {}, note);
}

/// Null where the sheet has nothing at that place.
std::shared_ptr<Sprite> FindBarPicture()
{
    constexpr int X = 576, Y = 250, Width = 22, Height = 12;
    const auto cut = ZelkSheets::CutFromBottom(18, {X, Y, Width, Height});
    // Checked before Part reads the pixels. On null, Build colours the bars black instead.
    if (!cut || cut->Texture->Width() < X + Width || cut->Texture->Height() < Y + Height)
        return nullptr;
    const Engine::Picture part = cut->Texture->Pixels().Part(X, Y, Width, Height);
    cut->Texture->Rest();
    // A cut whose pixels all have an alpha of 7 or less counts as empty.
    if (std::none_of(part.Pixels.begin(), part.Pixels.end(), [](const Engine::Pixel& pixel) { return pixel.A > 7; }))
        return nullptr;
    const auto picture = std::make_shared<Sprite>(*cut);
    picture->Name = "QX_PIC_NEWNPCCHAT_BAK";
    return picture;
}

Node* DialogNode() { return ZelkW5DialogUi::Instance ? &ZelkW5DialogUi::Instance->MyNode() : nullptr; }

}

bool ZelkW5MovieScreenUi::Ready(const ZelkGameUi&) { return bool(Quests::ZelkQuests::Instance); }

void ZelkW5MovieScreenUi::Build()
{
    ZelkW5OverlayLayer::Make(Root, -2, false);
    const auto picture = FindBarPicture();
    BarPicture = picture != nullptr;
    // edge sets both anchors and the pivot, so a bar spans the width and SetHeight makes it grow
    // inwards from its own edge.
    const auto bar = [&](const char* name, float edge) {
        const Ref<Box> box = Box::Create(name, Root, {{0, edge}, {1, edge}, {0.5f, edge}, {}, {}});
        ZelkW5Ui::Img(box, picture, picture ? Color() : Color{0, 0, 0});
        return box;
    };
    TopBar = bar("Ust", 1);
    BottomBar = bar("Alt", 0);
    Root->SetActive(false);
    if (Quests::ZelkQuests::Instance)
        Quests::ZelkQuests::Instance->MovieScreenRequested.Subscribe<&ZelkW5MovieScreenUi::OnRequest>(this);
    Base::Log::Info("[W5-SINEMA] kuruldu");
}

void ZelkW5MovieScreenUi::OnRequest(uint32_t duration, uint32_t height, uint32_t interval)
{
    constexpr uint32_t LongestInterval = 10000;
    const bool usual = height == Unset && interval == Unset;
    // The defaults apply only if both values are unset; otherwise both are taken from the request
    // and capped.
    PicHeight = usual ? DefHeight : int32_t(std::min<uint32_t>(height, BakPicHight));
    Interval = usual ? DefInterval : int32_t(std::min(interval, LongestInterval));
    Duration = duration;
    // A request during a running screen starts over from height 0. The -1 below means that no such
    // time has been noted yet.
    UpPx = DownPx = 0;
    _lastStep = FilmTime();
    _fullSince = _pausedSince = -1;
    Phase = State::Opening;
    LockPlayer(true, "sinema perdesi: oyuncu kilidi");
    Root->SetActive(true);
    Shown = true;
    Draw();
}

void ZelkW5MovieScreenUi::Update()
{
    if (!Ui)
        return MyNode().Destroy();
    if (!Shown)
        return;
    // Loading a scene doesn't end the bars, only leaving the world otherwise.
    if (Ui->client && Ui->client->Phase != Net::NetPhase::InWorld && Ui->client->Phase != Net::NetPhase::LoadingScene)
        return End();
    const double now = FilmTime();
    if (!Pause(now)) {
        // Repeated every frame, so parts added to the canvas meanwhile are hidden too. The dialog
        // is left out because Pause handles it on its own.
        _others.HideChildren(Ui->canvas->MyNode(), {&MyNode(), DialogNode()});
        Step(now);
    }
    Draw();
    if (Phase == State::Closed) {
        LockPlayer(false, "sinema perdesi: kilit kalktı");
        End();
    }
}

/// The time of the bars stands still while a talk is shown as a film.
bool ZelkW5MovieScreenUi::Pause(double now)
{
    Paused = ZelkW5DialogUi::Instance && ZelkW5DialogUi::Instance->FilmOpen();
    if (Paused) {
        // The film is drawn by the dialog, so the dialog must be visible for as long as it lasts.
        _dialog.Lift();
        if (_pausedSince < 0)
            _pausedSince = now;
        return true;
    }
    if (Node* dialog = DialogNode())
        _dialog.Hide(*dialog);
    if (_pausedSince >= 0) {
        const double paused = now - std::exchange(_pausedSince, -1);
        // Moves both times by the length of the pause: paused from 5000 to 8000, a last step at
        // 4990 becomes 7990, and 10 ms still count.
        _lastStep += paused;
        if (_fullSince >= 0)
            _fullSince += paused;
    }
    return false;
}

void ZelkW5MovieScreenUi::Step(double now)
{
    // Always runs the full way to BakPicHight, even for lower bars; Draw caps what is seen at
    // PicHeight.
    const int32_t way = Phase == State::Opening && UpPx < BakPicHight ? 1 : Phase == State::Closing && UpPx > 0 ? -1 : 0;
    if (way != 0) {
        // Takes whole steps and carries the rest: with an interval of 20, 50 ms give 2 steps,
        // _lastStep moves by 40 and 10 ms remain. An interval of 0 counts as 1, which avoids a
        // division by zero.
        const double interval = std::max(1, Interval), steps = std::max(0.0, std::floor((now - _lastStep) / interval));
        _lastStep += steps * interval;
        UpPx = DownPx = int32_t(std::clamp<double>(UpPx + way * steps, 0, BakPicHight));
    } else if (UpPx <= 0) {
        Phase = State::Closed;
    } else {
        Phase = State::Normal;
        if (_fullSince < 0)
            _fullSince = now;
        // Duration is in seconds, counted from full height. Unset keeps the bars until something
        // else ends them.
        if (Duration != Unset && now - _fullSince > Duration * 1000.0) {
            Phase = State::Closing;
            // Otherwise the whole time at full height would count as closing steps and the bars
            // would vanish at once.
            _lastStep = now;
        }
    }
}

void ZelkW5MovieScreenUi::Draw()
{
    // Scales from RefH to the real height; a root not yet laid out counts as scale 1.
    const float height = (Root->Height() > 1 ? Root->Height() / RefH : 1) * float(std::min(UpPx, PicHeight));
    for (const Ref<Box>& bar : {TopBar, BottomBar}) {
        bar->SetHeight(height);
        bar->SetActive(height > 0 && !Paused);
    }
}

void ZelkW5MovieScreenUi::Skip()
{
    if (!Shown)
        return;
    LockPlayer(false, "sinema perdesi: atlandı");
    End();
}

// Lifts both covers, so the other UI and the dialog come back however the screen ended.
void ZelkW5MovieScreenUi::End()
{
    Phase = State::Closed;
    Shown = Paused = false;
    _others.Lift();
    _dialog.Lift();
    Root->SetActive(false);
}

bool ZelkW5MovieScreenUi::AllHiddenNow() const
{
    const auto& parts = Ui->canvas->MyNode().Children();
    return std::all_of(parts.begin(), parts.end(), [this](const std::unique_ptr<Node>& part) {
        // An active part without a Group counts as visible, since only an alpha of 0 proves it
        // hidden.
        const Ref<Group> group = part->Find<Group>();
        return !part->Active() || part.get() == &MyNode() || part.get() == DialogNode() || (group && group->Alpha() == 0);
    });
}

void ZelkW5MovieScreenUi::Destroyed()
{
    _others.Lift();
    _dialog.Lift();
    // Once Shown is false the screen has already ended, so no second unlock is sent.
    if (Shown)
        LockPlayer(false, "sinema perdesi yok edildi: kilit kalktı");
}

}
