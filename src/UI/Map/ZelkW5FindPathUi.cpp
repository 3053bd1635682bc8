/*
 * Builds and runs the panel that lists what can be found in the scene and sends the hero to the
 * clicked row. The HUD part builds it hidden when there is a radar, and the player action toggles
 * it. Show places it, selects a kind and restarts the idle time; SelectKind leads to Fill, which
 * replaces Rows together with the visible list, because a click arrives as an index into Rows.
 * Update decides when to close and refills after a change of scene.
 */
#include "UI/Map/ZelkW5FindPathUi.h"

#include "Base/Log.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5PressedBeside.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace ZelkFindPath = Zelk::World::ZelkFindPath;

namespace {

const UiPart findPathPart = OnHud<ZelkW5FindPathUi>([](const Ref<HudPlaces>& hud) {
    if (hud->RadarRect())
        ZelkW5FindPathUi::Build(hud->RadarRect()->Parent(), hud, ZelkGameUi::Bul());
});

const PlayerAction findPathAction({.Place = 210,
                                   .Menu = ActionMenu::Radar,
                                   .Name = "Bul",
                                   .Picture = [] { return ZelkLayouts::SpriteOf("SmallRadarDlg", "BN_FIND_PATH"); },
                                   .Text = "W5.TIP.FINDPATH",
                                   .Do =
                                       [](ZelkGameUi&) {
                                           if (ZelkW5FindPathUi::Instance)
                                               ZelkW5FindPathUi::Instance->Toggle();
                                       }});

constexpr float Margin = 6, BelowRadar = 4, SmallestText = 9, RadiosFoot = 10;

/// A finger needs higher rows, and larger letters a wider column.
float RowHeight() { return ZelkW5Mobil::On() ? 58 : ZelkW5FindPathUi::RowH; }
float KindsWidth() { return ZelkW5FindPathUi::RadioW + (ZelkW5Mobil::On() ? 46 : 0); }
// The panel grows by as much as the column of kinds, so the list of rows keeps its width: 400 - 18
// - 118 = 264, and on mobile 446 - 18 - 164 = 264.
float Width() { return ZelkW5FindPathUi::Size.X + KindsWidth() - ZelkW5FindPathUi::RadioW; }
float TextSize() { return ZelkW5Mobil::On() ? ZelkW5Ui::Th().sizeName : ZelkW5Ui::Th().sizeSecondary; }

std::string TextOfRow(const Ref<ZelkW5List>& list, size_t i)
{
    return i < size_t(list->Count) ? list->Rows()[i].text->ShownText() : "";
}

}

Ref<ZelkW5FindPathUi> ZelkW5FindPathUi::Build(const Ref<Box>& parent, const Ref<HudPlaces>& hud, const Ref<ZelkGameUi>& ui)
{
    if (!parent)
        return nullptr;
    // Four kinds need 4 * 23 + 10 + 12 = 114, so the usual 200 holds; with mobile rows they need 4
    // * 58 + 22 = 254, and the panel grows.
    const float height = std::max(Size.Y, Kinds.size() * RowHeight() + RadiosFoot + 2 * Margin);
    const Ref<Box> box = ZelkW5Ui::R("W5Bulucu", parent, TopRight, {}, {Width(), height}, TopRight);
    const Ref<ZelkW5FindPathUi> finder = Instance = box->Add<ZelkW5FindPathUi>();
    finder->panel = box;
    finder->_hud = hud;
    finder->_ui = ui;
    finder->BuildLists();
    if (ZelkW5Mobil::On())    // the menu that opens it lies above the windows, too
        ZelkW5OverlayLayer::Make(box);
    // The comma hides the panel first and then makes the handler return true. Destroyed has to
    // unregister it again.
    ZelkW5Esc::Register(
        finder, ZelkW5Esc::Popup, [finder] { return finder->Shown(); }, [finder] { return finder->Hide(), true; });
    finder->Hide();
    Base::Log::Info("[W5-BULUCU] kuruldu");
    return finder;
}

void ZelkW5FindPathUi::BuildLists()
{
    using ZelkW5Ui::TL;
    ZelkW5Ui::Panel(panel, /*shadow*/ true, /*opaque*/ true);
    panel->Get<Image>()->PointerTarget = true;

    // The kinds stand at the right edge. At a width of 400 they begin at 276, and the rows, from 6
    // to 270, leave one margin between.
    Radios = ZelkW5List::Create(
        TL("Radyolar", panel, Width() - Margin - KindsWidth(), Margin, KindsWidth(), Kinds.size() * RowHeight() + RadiosFoot),
        RowHeight());
    Radios->Bind = [](ZelkW5List::Row& row, int i) {
        row.text->SetText(ZelkW5MapWin::Tx(ZelkFindPath::Caption.at(size_t(i))));
        row.text->SetAutoSize(SmallestText, TextSize());
    };
    Radios->SetCount(int(Kinds.size()));
    Keep(Radios->Changed.Subscribe([this](int k) {
        // A negative index means that nothing is selected, as in Fill's Select(-1).
        if (k >= 0)
            SelectKind(k);
    }));

    ListRows = ZelkW5List::Create(
        TL("Liste", panel, Margin, Margin, Width() - 3 * Margin - KindsWidth(), panel->Height() - 2 * Margin), RowHeight());
    ListRows->Bind = [this](ZelkW5List::Row& row, int i) {
        const auto [name, level] = ZelkFindPath::RadarText(Rows.at(size_t(i)));
        row.text->SetText(level.Empty() ? name : Markup("{0}  {1}").With(name, level));
        row.text->SetColor(RowColor);
        row.text->SetAutoSize(SmallestText, TextSize());
    };
    ListRows->Changed.Subscribe<&ZelkW5FindPathUi::ClickRow>(this);
}

void ZelkW5FindPathUi::Destroyed()
{
    ZelkW5Esc::Unregister(this);
    // A later Build may already have put another panel here, which the end of an older one mustn't
    // clear.
    if (Instance.Get() == this)
        Instance = nullptr;
}

double ZelkW5FindPathUi::Now() const { return Clock ? Clock() : Engine::Time::Real(); }
// The test's hook goes first, then the client; -1 stands for no scene while there is no client.
int32_t ZelkW5FindPathUi::SceneNow() const { return Scene ? Scene() : _ui && _ui->client ? _ui->client->SceneId : -1; }
bool ZelkW5FindPathUi::Shown() const { return panel && panel->MyNode().ActiveSelf(); }
std::string ZelkW5FindPathUi::RadioText(size_t i) const { return TextOfRow(Radios, i); }
std::string ZelkW5FindPathUi::RowText(size_t i) const { return TextOfRow(ListRows, i); }

void ZelkW5FindPathUi::Show()
{
    // The panel is centred here, so a width of 446 is moved 23 to the right, which keeps the left
    // edge where a panel of 400 would have it. With neither a target nor a radar box, the panel
    // stays where it was.
    if (const Ref<Box> target = _hud && _hud->Touch() ? _hud->TargetRect() : nullptr)    // below the radar is the skill pad
        ZelkW5Ui::Place(panel, {0.5f, 1}, {0.5f, 1},
                        target->Position() + Vec2{(Width() - Size.X) / 2, -target->Height() - BelowRadar});
    else if (const Ref<Box> radar = _hud ? _hud->RadarRect() : nullptr)
        ZelkW5Ui::Place(panel, TopRight, TopRight, radar->Position() - Vec2{0, radar->Height() + BelowRadar});
    panel->SetActive(true);
    panel->MyNode().SetLastSibling();
    // The kind's number serves as an index into Kinds, so Npc's value has to match its place
    // there, which is 1.
    SelectKind(int32_t(FindKind::Npc));
    // Without this, the time spent hidden would count as idle and the next Update could close the
    // panel at once.
    _pointedAt = Now();
}

void ZelkW5FindPathUi::Hide() { panel->SetActive(false); }

void ZelkW5FindPathUi::SelectKind(int32_t index)
{
    KindIndex = std::clamp(index, 0, int32_t(Kinds.size()) - 1);
    // Notifying would come back into SelectKind through Changed.
    Radios->Select(KindIndex, /*notify*/ false);
    Fill();
}

void ZelkW5FindPathUi::Fill()
{
    // Remembered so that Update can tell when the rows belong to another scene.
    _filledFor = SceneNow();
    // Rows has to be filled before SetCount, as the binding of a row reads Rows by index.
    Rows = ZelkFindPath::List(Kind(), *_filledFor, /*sortNpcs*/ false);
    // The old selection belonged to the old rows. It is dropped without notice, so that ClickRow
    // doesn't run.
    ListRows->Select(-1, /*notify*/ false);
    ListRows->SetCount(int(Rows.size()));
}

void ZelkW5FindPathUi::ClickRow(int32_t i)
{
    // The cast turns a negative index into a huge one, so this check refuses it as well.
    if (size_t(i) >= Rows.size())
        return;
    // A copy, which stays good for LastGo even if starting the walk refills Rows.
    const ZelkFindPath::Row row = Rows[size_t(i)];
    if (!ZelkFindPath::InRange(row)) {
        LastGo = "aralık dışı";
        return;
    }
    const float x = float(row.X), z = float(row.Z);
    // The hook replaces the world map entirely; without a hook, a missing UI or map counts as no
    // path.
    const bool isGoing = Go ? Go(x, z) : _ui && _ui->WorldMap && _ui->WorldMap->GoTo(x, z);
    LastGo = isGoing ? Base::Format("yol → ({0}, {1})", row.X, row.Z) : "yol yok";
    _pointedAt = Now();
    if (isGoing && ZelkW5Mobil::On())    // it would lie over the hero, and a tap beside it would end the journey
        Hide();
}

void ZelkW5FindPathUi::Update()
{
    // Once the finger is lifted, its last position no longer counts as pointing at the panel.
    const auto isPointedAt = [this] {
        return !Engine::Input::FingerHasLeft() && panel->ContainsScreen(Engine::Input::Mouse(), panel->CanvasCamera());
    };
    // On mobile a press beside the panel closes it; elsewhere five seconds without the pointer do.
    // The button that opens it counts as part of it, since otherwise its press would close the
    // panel here and its toggle could open it again.
    if (PointerOver ? PointerOver() : isPointedAt())
        _pointedAt = Now();
    else if (ZelkW5Mobil::On() ? PressedBeside({panel, PlayerActionButton::Of("Bul")}) : Now() - _pointedAt >= AutoCloseSeconds)
        return Hide();
    if (SceneNow() != _filledFor)
        Fill();
}

}
