/*
 * Runs the siege interface from frame to frame. Siege events mostly just set dirty flags, and
 * Update passes them to RedrawAll, which redraws the power page, the city window and the result
 * window when their flags are set. An outcome is handled at once instead: OnOutcome prepares the
 * strip and sets its end time, from which UpdateStrip derives visibility, fade and size. The
 * countdown is pinned to a card shared with other code, so _pinned records whether this class has
 * put it there. Build has to run before the windows can be filled.
 */
#include "UI/Contest/ZelkW5SiegeUi.h"

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/SiegeTexts.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Contest::ZelkSiege;
namespace Time = Engine::Time;
using Game::ZelkTexts::Format;
using ZelkW5Ui::Th;

namespace {

const UiPart siegePart = OnOwnRoot<ZelkW5SiegeUi>("W5Kusatma");

}

// _siege gets one function that finds the siege, where _fixed takes precedence over the running
// one, and one that subscribes to it. Several changes between two updates cost a single redraw,
// because the handlers just set flags.
ZelkW5SiegeUi::ZelkW5SiegeUi()
    : _siege([this] { return _fixed.value_or(Systems::Running<ZelkSiege>()); },
             [this](ZelkSiege& siege) {
                 // A newly joined siege may have other owners than those on the page, so the page
                 // is redrawn without waiting for an event.
                 _pdirty = true;
                 return AllOf(siege.OccupyChanged.Subscribe([this] { _pdirty = true; }),
                              siege.InfoChanged.Subscribe([this] { _idirty = true; }),
                              siege.ResultShown.Subscribe([this] { _rdirty = true; }),
                              siege.Outcome.Subscribe([this](int32_t win) { OnOutcome(win); }));
             })
{}

const Base::Switch siegeBefore("-zelkJ64Once", "a siege without its newer windows, in the self-test that compares them");

bool ZelkW5SiegeUi::Active()
{
    // Evaluated once, at the first call, and both arguments are needed to turn the windows off;
    // HudLook::Legacy is asked on every call.
    static const bool asBefore = Engine::Application::HasArgument("-zelkW5J64Test") && siegeBefore.IsGiven();
    return !HudLook::Legacy() && !asBefore;
}

Ref<ZelkW5SiegeUi> ZelkW5SiegeUi::BuildOn(const Ref<Box>& root, const Ref<ZelkGameUi>& ui)
{
    // Instance is set before Furnish runs, which takes the object by reference.
    Instance = root->Add<ZelkW5SiegeUi>();
    ContestTexts::Furnish(*Instance, root, ui);
    return Instance;
}

void ZelkW5SiegeUi::Build()
{
    // Each part is built in a guarded call of its own. This must come before the escape handlers,
    // which need InfoRect and ResultRect.
    for (const auto build : {&ZelkW5SiegeUi::BuildInfo, &ZelkW5SiegeUi::BuildResult, &ZelkW5SiegeUi::BuildStrip})
        Base::Guard::Run("ZelkW5SiegeUi.Build", [&] { (this->*build)(); });
    ContestTexts::CloseOnEscape(InfoRect, [this] { CloseInfo(); }, _infoAt);
    ContestTexts::CloseOnEscape(ResultRect, [this] { CloseResult(); }, _resAt);
    KeepDressed();
    // Names the map window as the one to stay above while the city window is open, and null
    // otherwise, when no order is asked for.
    ZelkW5Front::KeepAbove(&MyNode(), [this]() -> Ref<Node> { return InfoOpen() && Map() ? &Map()->Win->MyNode() : nullptr; });
    _siege.Now();
    Base::Log::Info(
        "[W5-KUSATMA] J64 kuruldu (güç haritası sekmesi, şehir bilgisi, sonuç, geri sayım kartı, zafer / yenilgi şeridi)");
}

void ZelkW5SiegeUi::Update()
{
    // Without a game UI or a fixed siege there is nothing to serve, so the node removes itself.
    if (!Ui && !_fixed)
        return MyNode().Destroy();
    // Looks for a map window for as long as none is attached, which also covers a window that is
    // made anew later.
    if (ZelkW5MapWin* map = !Map() && ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5MapWin>() : nullptr)
        AttachMap(*map);
    // Without an own character the windows make no sense. The result is merely hidden, so unlike
    // CloseResult this doesn't tell the siege; an end time of -1 lets UpdateStrip hide the strip
    // below. With a fixed siege and no Ui, the step is skipped.
    if (Ui && !(Ui->client && Ui->client->Self)) {
        CloseInfo();
        SetShown(ResultRect, false);
        _stripUntil = -1;
    }
    RedrawAll();
    UpdateStrip();
}

void ZelkW5SiegeUi::Destroyed()
{
    // The siege and map handlers capture this, so they have to be released before the object goes.
    _siege.Leave();
    _mapEvents.clear();
    if (PowerPage)
        PowerPage->MyNode().Destroy();    // it lives below the map window
}

void ZelkW5SiegeUi::RedrawAll()
{
    // The result is dropped because the call itself matters: it lets _siege follow a change of the
    // running siege before the flags are read.
    _siege.Now();
    if (_pdirty)
        RedrawPower();
    // This flag and the next are cleared before drawing, so a change arriving during the redraw
    // isn't lost. RedrawPower clears its own.
    if (std::exchange(_idirty, false))
        RedrawInfo();
    if (std::exchange(_rdirty, false))
        RedrawResult();
    UpdateCountdown();
}

void ZelkW5SiegeUi::Open(const Ref<Box>& window, double& openedAt)
{
    // A window that is already open keeps its place and opening time when new data arrives; one
    // that was hidden starts in the middle again.
    if (!IsShown(window)) {
        window->SetPosition({});
        openedAt = Time::Unscaled();
    }
    Raise(window);
}

void ZelkW5SiegeUi::Raise(const Ref<Box>& box)
{
    box->SetActive(true);
    ZelkW5Front::ToTop(&box->MyNode());
}

void ZelkW5SiegeUi::Portrait::Show(std::shared_ptr<Sprite> sprite) const
{
    // The test has to precede the move below, which empties the pointer. Without a sprite, frame
    // and picture disappear together.
    Frame->SetActive(sprite != nullptr);
    SetDrawn(Picture, std::move(sprite));
}

// ---- a city

void ZelkW5SiegeUi::RedrawInfo()
{
    const ZelkSiege* siege = _siege.Now();
    // Leaves the window as it is when there is no siege or no valid city, rather than closing it.
    if (!siege || !InfoRect || !ZelkSiege::IsCity(siege->InfoScene))
        return;
    _infoTitle->SetText(ZelkSiege::CityName(siege->InfoScene));
    _infoMap->SetSprite(SiegeTexts::CityMap(siege->InfoScene));
    _infoMap->SetColor(_infoMap->Sprite() ? Color{} : Th().inkSolid);
    SetDrawn(_infoType, SiegeTexts::TypeIcon(ZelkSiege::TypeOf(siege->InfoScene)));

    // Stays empty when the siege holds no details on the city's king, and writing the empty values
    // wipes what the previous city left. The order follows InfoKeys.
    std::array<Markup, 6> values;
    if (const auto& king = siege->Info)
        values = {Markup::Plain(king->KingName),
                  Markup::Plain(king->CorpsName),
                  Markup("{0}").With(king->CorpsLevel),
                  Markup("{0}").With(king->MemberNum),
                  Format(ZelkSiege::ScaleText(siege->InfoType)),
                  Format(ZelkSiege::DefenceText(siege->InfoWeeks))};
    for (size_t row = 0; row < values.size(); row++)
        _infoVal[row]->SetText(values[row]);
    _infoKing.Show(siege->Info ? SiegeTexts::King(siege->Info->KingProfession) : nullptr);
    SetReturn(siege->CanReturn());
    Open(InfoRect, _infoAt);
    // Clears the lit plate, the name tag and the glow once the city window is up.
    SetHover(-1);
}

void ZelkW5SiegeUi::SetReturn(bool enabled) { _back->button->SetInteractable(enabled); }

bool ZelkW5SiegeUi::ReturnActive() const { return _back && _back->button->Interactable(); }

void ZelkW5SiegeUi::AskResult()
{
    // Sends the request only; the result window opens when ResultShown fires and RedrawAll sees
    // the flag.
    if (_siege.Now() && ZelkSiege::IsCity(_siege.Now()->InfoScene))
        ZelkNotice::Tell("W5-KUSATMA", _siege.Now()->RequestResult(_siege.Now()->InfoScene));
}

void ZelkW5SiegeUi::ReturnToCity()
{
    if (ZelkSiege* siege = _siege.Now())
        ZelkNotice::Tell("W5-KUSATMA", siege->ReturnCity(siege->InfoScene));
}

// ---- the result

void ZelkW5SiegeUi::RedrawResult()
{
    const ZelkSiege* siege = _siege.Now();
    // Also serves as the way to close: once the siege has no shown result, a redraw hides the
    // window.
    if (!siege || !siege->ShownResult || !ResultRect)
        return SetShown(ResultRect, false);
    const ZelkSiege::SiegeResultInfo& result = *siege->ShownResult;
    _resCity->SetText(ZelkSiege::CityName(siege->ShownScene));
    for (size_t i = 0; i < _sides.size(); i++) {
        // An empty side is blanked completely, so neither zeros nor the previous result's values
        // remain.
        const bool fought = result.Corps[i] != Protocol::Game::SiegeWire::Nobody;
        const std::string cells[] = {result.CorpsName[i], std::to_string(result.Point[i]), std::to_string(result.Kill[i]),
                                     std::to_string(result.Money[i]), result.MvpName[i]};
        for (size_t row = 0; row < std::size(cells); row++)
            _sides[i].Cells[row]->SetText(fought ? cells[row] : "");
        _sides[i].Leader->SetText(fought ? result.KingName[i] : "");
        _sides[i].King.Show(fought ? SiegeTexts::King(result.KingProfession[i]) : nullptr);
    }
    // 0 means the defending corps won, 1 the corps in the second column, -1 no known winner. With
    // defence 7 and corps 7 and 9, a victory of 7 gives 0, 9 gives 1, and another number gives -1.
    // Defence is tested first.
    ResultWinner = result.VictoryCorps == result.DefenceCorps ? 0 : result.VictoryCorps == result.Corps[1] ? 1 : -1;
    ShowWinner();
    Open(ResultRect, _resAt);
}

void ZelkW5SiegeUi::ShowWinner()
{
    // Without a winner, both words and the badge are hidden and keep their old places.
    for (Box* mark : {&_resWin->Box(), &_resLose->Box(), _lord.Get()})
        mark->SetActive(ResultWinner >= 0);
    if (ResultWinner < 0)
        return;
    const float top = Th().windowHeaderH;
    const auto [attackers, defenders] = ResultWinner == 0 ? std::pair(_resLose, _resWin) : std::pair(_resWin, _resLose);
    // The heading starts at 16, so adding 28 leaves 12 pixels after it. A heading 100 wide puts
    // the word at 128, while one 80 wide would give 108 and is raised to 114.
    ZelkW5Ui::PlaceTL(&attackers->Box(), std::max(114.0f, std::ceil(_attack->PreferredWidth()) + 28), top + 7);
    attackers->SetAlign(Align::MidlineLeft);
    ZelkW5Ui::PlaceTL(&defenders->Box(), 654, top + 7);
    defenders->SetAlign(Align::MidlineRight);
    ZelkW5Ui::PlaceTL(_lord, ColX[size_t(ResultWinner)] + 8, top + 34);
    _lord->MyNode().SetLastSibling();
}

void ZelkW5SiegeUi::CloseResult()
{
    SetShown(ResultRect, false);
    // The siege has to drop its result too, not just the window.
    if (ZelkSiege* siege = _siege.Now())
        siege->CloseResult();
}

// ---- victory or defeat

void ZelkW5SiegeUi::OnOutcome(int32_t win)
{
    constexpr Vec2 ArtSize{1024, 380};
    // The text boxes are given in pixels of art 1024 wide; this factor brings them to the strip's
    // width.
    constexpr float Scale = StripW / ArtSize.X;
    if (!StripRect)
        return;
    // Only 1 counts as victory; every other value shows the defeat strip.
    const bool won = _stripWon = win == 1;
    const auto art = TalvorTexts::Art(won ? "kusatma_zafer" : "kusatma_yenilgi");
    // Missing art is replaced by a translucent dark band of the standard proportions, so the text
    // stays readable. Art of another shape changes the strip's height, not its width.
    const Vec2 size = art ? art->Size() : ArtSize;
    const Engine::Rect word = won ? WinBox : LoseBox;
    _stripArt->SetSprite(art);
    _stripArt->SetColor(art ? Color{} : Color{0, 0, 0, 0.6f});
    StripRect->SetSize({StripW, StripW / size.X * size.Y});
    ZelkW5Ui::PlaceTL(&_stripText->Box(), word.X * Scale, word.Y * Scale, word.Width * Scale, word.Height * Scale);
    _stripText->SetColor(won ? Th().goldHi : Color::Of(217, 210, 196));
    // A second outcome while the strip is up replaces the first and starts the time over.
    _stripUntil = Time::Unscaled() + EndSeconds;
    Raise(StripRect);
    if (const auto& audio = Audio::ZelkAudio::Instance)
        audio->PlayUi(won ? WinSound : LoseSound);
    // Sets text, alpha and scale right away, so the strip doesn't show the previous outcome's
    // state until the next update.
    UpdateStrip();
}

void ZelkW5SiegeUi::UpdateStrip()
{
    constexpr float FadeIn = 0.35f, FadeOut = 0.6f, Larger = 0.05f;
    const float left = float(_stripUntil - Time::Unscaled());
    SetShown(StripRect, left > 0);
    if (!StripOn())
        return;
    // Fade-in progress from 0 to 1: after 0.175 seconds it is 0.5, which is half the alpha. In the
    // last 0.6 seconds the alpha falls again, to 0.5 with 0.3 seconds left.
    const float come = std::clamp((EndSeconds - left) / FadeIn, 0.0f, 1.0f);
    // Asked anew on every update, so the wording follows the siege if its stage becomes known
    // after the strip has appeared.
    const bool goesOn = _siege.Now() && _siege.Now()->IsOutcomeOfFirstStage();
    _stripText->SetText(
        ZelkW5Ui::Up(SiegeTexts::T(goesOn ? (_stripWon ? "STAGE_WIN" : "STAGE_LOSE") : (_stripWon ? "END_WIN" : "END_LOSE"))));
    StripRect->Find<Group>()->SetAlpha(come * std::min(left / FadeOut, 1.0f));
    // Starts 5 percent larger and settles at 1 as the fade-in ends, quickly at first and then
    // slowly.
    StripRect->SetScale(1 + Larger * (1 - ZelkW5Motion::OutCubic(come)));
}

// ---- the countdown

void ZelkW5SiegeUi::UpdateCountdown()
{
    constexpr float Every = 0.3f;
    const Ref<ZelkW5CountdownTips> tips = ZelkW5CountdownTips::Instance;
    const ZelkSiege* siege = _siege.Now();
    if (!tips)
        return;
    // The pin is removed just once, and only if this class set it, so a text pinned by other code
    // isn't cleared on every update.
    if (!siege || !siege->CountdownOn || (Ui && !(Ui->client && Ui->client->Self))) {
        if (std::exchange(_pinned, false))
            tips->ClearPinned();
    } else if (!std::exchange(_pinned, true) || Time::Unscaled() >= _cdNext) {
        // The first pin is immediate because _pinned was still false; after that the text is
        // formatted again at most every 0.3 seconds.
        _cdNext = Time::Unscaled() + Every;
        tips->SetPinned(Format(siege->PhaseText()).Shown(), Format(siege->MinutesText()).Shown());
    }
}

std::string ZelkW5SiegeUi::CountdownText() const
{
    // Reads the text from the card itself, so it gives what is pinned there, and nothing when
    // there is no card.
    return ZelkW5CountdownTips::Instance ? ZelkW5CountdownTips::Instance->PinText() : "";
}

}
