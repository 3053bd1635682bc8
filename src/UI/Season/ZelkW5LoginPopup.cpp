/*
 * Builds and runs a small window that shows a strip of login days around today, the reward on
 * offer and two buttons. Build creates the window and its parts once; after that Refresh runs on
 * each Update and calls Fill when the drawn state is out of date. Clicks don't redraw anything
 * themselves: they pass a claim on to the tasks object, and the window follows once that object's
 * change count or turning flag differs.
 */
#include "UI/Season/ZelkW5LoginPopup.h"

#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorLoginOffer.h"
#include "UI/Season/TalvorPlatLogin.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;

namespace {

// PopupW is 688. The claim button runs from 200 to 336 and the open button from OpenX = 352 to
// 488, so the pair has a gap of 16 and is centred on 344.
constexpr float PopupW = ZelkW5LoginPopup::Size.X - 32, OpenW = 136, OpenX = PopupW / 2 + 8;

}

// ---- Looks

Ref<ZelkW5LoginPopup> ZelkW5LoginPopup::Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5TalvorUi>& u)
{
    const Ref<ZelkW5Window> win = ZelkW5Window::Create(host->Scaled, "W5GirisTakvimi", TalvorTaskTexts::T.Key("CAL_TITLE"), Size);
    win->escCloses = true;
    win->DockAt(ZelkW5Window::Dock::Single);
    const Ref<ZelkW5LoginPopup> popup = win->Rect()->Add<ZelkW5LoginPopup>();
    // Win must be set before the two build steps below, as both reach the window through it.
    popup->Win = win;
    popup->_u = u;
    popup->BuildBackdrop();
    popup->BuildBody();
    return popup;
}

void ZelkW5LoginPopup::BuildBackdrop()
{
    // Without the picture the window keeps its usual look, and no tint is laid either.
    const std::shared_ptr<Sprite> art = TalvorTexts::Art("giris_takvimi");
    if (!art)
        return;
    // The layers go directly behind the frame child in sibling order: with the frame at 2, the art
    // gets 3 and the tint 4.
    int order = Win->MyNode().FindChild("Cerceve")->SiblingIndex();
    const auto layer = [&](std::string_view name) {
        const Ref<Box> box = Stretch(name, Win->Rect(), 3, Th().windowHeaderH + 3, 3, 3);
        box->MyNode().SetSiblingIndex(++order);
        return box;
    };
    ZelkW5Pieces::Drawn(layer("Arka"), art)->SetAlpha(0.65f);
    Img(layer("Ortu"), Color{0.03f, 0.02f, 0.015f, 0.45f});
}

void ZelkW5LoginPopup::BuildBody()
{
    using ZelkW5Pieces::Caption;
    const ZelkW5Theme& look = Th();
    const Ref<Box> body = Win->Body;
    ArtIcon(Area(body, "Simge", {0, 0, 36, 36}), "ikon_giris_takvimi");
    _sub = Caption(body, "Alt", {44, 0, PopupW - 44, 36}, "", {.size = 14, .color = look.txt});
    // Seven cells of 84 with gaps of 10 take 648, which leaves 20 on each side of the 688.
    for (size_t i = 0; i < Strip.size(); i++)
        Strip[i] = ZelkW5DayCell::Create(body, "Serit" + std::to_string(i), (PopupW - 648) / 2 + 94 * float(i), 46, 84, 112,
                                         [this](int32_t day) { OnDay(day); });

    const Ref<Box> band = Plate(Area(body, "BugunTaban", {0, 170, PopupW, 70}), 0.85f);
    _caption = Caption(band, "Yazi", {14, 0, 250, 70}, "", {.size = 14, .color = look.gold, .spacing = 1});
    _rewards = ZelkW5RewardCell::CreateThree(band, "Odul", 280, 8, 54, 62);
    const Ref<Image> rules = Patch(body, "KuralTaban", {0, 248, PopupW, 44}, look.inkSolid.WithAlpha(0.85f));
    Caption(&rules->Box(), "Kural", {12, 4, PopupW - 24, 36}, TalvorTaskTexts::T("CAL_RULE"),
            {.color = look.txt, .align = Align::Left, .wraps = true});
    _result = Caption(body, "Sonuc", {0, 296, PopupW, 20}, "", {.color = look.cinnabar, .align = Align::Midline});

    const float y = body->Height() - 4 - 28;
    _claim = PrimaryButton(body, "Al", TalvorTaskTexts::T("CAL_CLAIM"), {PopupW / 2 - 144, y}, [this] { OnClaim(); }, OpenW);
    _open = GhostButton(body, "Ac", TalvorTaskTexts::T("POPUP_OPEN"), {OpenX, y}, [this] { OnOpen(); }, OpenW);
}

// ---- Behaviour

ZelkTalvorTasks* ZelkW5LoginPopup::Tasks() const { return _u ? _u->Tasks() : nullptr; }
bool ZelkW5LoginPopup::IsShown() const { return Win && Win->IsShown(); }
void ZelkW5LoginPopup::Hide() { MyNode().SetActive(false); }

void ZelkW5LoginPopup::Open()
{
    if (IsShown())
        return;
    Win->Open();
    // Forgetting the last signature makes the Refresh below fill the window even if nothing has
    // changed since it was last drawn.
    _sig.Clear();
    Refresh();
}

void ZelkW5LoginPopup::OnDay(int32_t day)
{
    // A day in the strip is claimed directly with its own number, while the big button goes
    // through TalvorPlatLogin for today.
    if (Tasks())
        Tasks()->ClaimLogin(day, /*plat*/ false);
}

void ZelkW5LoginPopup::OnClaim()
{
    // Today is known once the calendar has arrived; until then a click does nothing.
    if (Tasks() && Tasks()->Cal)
        TalvorPlatLogin::Claim(Tasks(), Tasks()->Cal->Today);
}

void ZelkW5LoginPopup::OnOpen()
{
    Win->Close();
    if (_u)
        _u->OpenCenter(ZelkW5TalvorUi::LoginTab);
}

void ZelkW5LoginPopup::Refresh()
{
    // The pointer is part of the signature so that a new tasks object is drawn even if its count
    // equals the old one's. The turning flag is there so that the subtitle switches even while
    // Changes stands still.
    if (const ZelkTalvorTasks* const m = Tasks())
        _sig.Redraw({m, m->Changes, m->CalTurning()}, [&] { Fill(*m); });
}

void ZelkW5LoginPopup::Fill(const ZelkTalvorTasks& m)
{
    // Until the calendar is there, just the subtitle changes; the other parts keep what they had.
    if (!m.Cal)
        return _sub->SetText(TalvorTexts::T("LOADING"));
    const TalvorLoginInfo& cal = *m.Cal;
    _sub->SetText(m.CalTurning() ? TalvorTaskTexts::T("CAL_TURNING")
                                 : TalvorTaskTexts::T("CAL_SUB", cal.Cycle, cal.Today, cal.Length));
    const int32_t length = std::max<int32_t>(1, cal.Length), cells = int32_t(Strip.size());
    // Today sits in the middle unless the strip would run past either end. With a length of 30,
    // day 15 gives 12 to 18, day 29 gives 24 to 30 and day 2 gives 1 to 7. With a length of 5 it
    // starts at 1 and the last two cells are hidden.
    for (int32_t day = std::max(1, std::min(cal.Today - cells / 2, length - cells + 1)); const Ref<ZelkW5DayCell>& cell : Strip) {
        cell->Rect->SetActive(day <= length);
        if (day <= length)
            cell->Fill(day, &cal, m.LoginClaiming());
        day++;
    }

    const TalvorLoginOffer offer = TalvorLoginOffer::Of(m);
    _caption->SetText(offer.Caption);
    ZelkW5RewardCell::Fill(_rewards, offer.Reward);
    // While a claim is under way the button stays visible but can't be pressed, so a second click
    // sends nothing.
    SetButton(_claim, {.shown = offer.Claimable || m.LoginClaiming(),
                       .usable = offer.Claimable && !m.LoginClaiming(),
                       .text = offer.ButtonText});
    TalvorPlatLogin::Fit(_claim, offer.Pass);
    // This reads the claim button's state, so it has to follow SetButton. When that button is
    // hidden, the open button moves to the centre at 276.
    SetX(_open->Rect(), IsOn(_claim) ? OpenX : (PopupW - OpenW) / 2);

    if (m.LoginResult && m.LoginResult->Result == Protocol::Game::TalvorLoginResult::Ok)
        Write(_result, offer.Pass ? "" : TalvorTaskTexts::T("CAL_DONE"), Th().jade);
    else
        Write(_result, m.LoginResult ? TalvorTaskTexts::CalResult(m.LoginResult->Result) : "", Th().cinnabar);
}

}
