/*
 * Builds the HUD over the legacy one and keeps it running. Build makes the root, registers the
 * instance, adds the pieces and runs their building steps one by one, then fits the scale and
 * fills in the first values. From then on LateUpdate fits and updates every frame, and refreshes
 * the slower values ten times a second. Whatever is taken from the legacy HUD leaves an undo step
 * in _giveBack or a group in _hidden, and Restore plays these back. The hit panels gathered from
 * the pieces are handed to the legacy HUD through SkinHitPanels.
 */
#include "UI/Hud/ZelkW5Hud.h"

#include <cmath>
#include <tuple>

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudCamera.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr float RefreshEvery = 0.1f;

const Engine::StartHook hudHook("ZelkW5Hud", Engine::Wave::AfterFirstScene, &ZelkW5Hud::Boot);

// An unset result from Build means the kit lacks its pictures, and only then is the HUD given up.
// Steps that fail later still leave a HUD standing.
const UiPart hudPart = OnInterface<ZelkW5Hud>([](ZelkGameUi& ui) {
    if (ui.MainHud && !ZelkW5Hud::Build(&ui))
        ZelkW5BuildGuard::GiveUp(typeid(ZelkW5Hud));
});

/// From its anchor.
float LeftEdge(const Box& box) { return box.Position().X + box.Area().X; }
float RightEdge(const Box& box) { return box.Position().X + box.Area().Right(); }
// The farther side counts, so the result also holds for a box that isn't centred: edges at -300
// and 260 give 300.
float HalfWidth(const Box& box) { return std::max(std::abs(LeftEdge(box)), std::abs(RightEdge(box))); }

/// Without the buttons for fingers nothing would open what their layout folds away.
bool ForFingers() { return Game::ZelkMobileMode::On() && ZelkMobileHud::Wanted(); }

}

// ---- coming and going

void ZelkW5Hud::Boot()
{
    if (HudLook::Legacy())
        Base::Log::Info("[W5-HUD] eski HUD (-zelkLegacyHud / -zelkLegacyUi)");
}

const Base::Switch oldHudCamera("-zelkW5EskiKamera", "what comes near the camera may hide the HUD");

Ref<ZelkW5Hud> ZelkW5Hud::Build(const Ref<ZelkGameUi>& ui)
{
    if (!Kit().frameBackground) {
        Base::Log::Warning("[W5-HUD] HUD kit varlığı yok (ZELK/W5/HUD kit varlığını oluştur) → eski HUD");
        return {};
    }
    const Ref<Box> root = Stretch("W5HUD", &ui->canvas->Box());
    // One place after the legacy HUD among its siblings, so it is drawn over it but under what
    // follows.
    root->MyNode().SetSiblingIndex(ui->MainHud->MyNode().SiblingIndex() + 1);
    const Ref<ZelkW5Hud> hud = root->Add<ZelkW5Hud>();
    hud->_ui = ui;
    hud->_hud = ui->MainHud;
    hud->_root = root;
    // The pieces are laid out in these fixed units; Fit scales this box to the real window.
    hud->_scaled = Pinned("Olcek", root, Middle, {}, {1920, Th().refHeight});

    HudPlaces::Instance = Instance = hud;    // add-ons ask for it while they are built
    hud->BuildPieces();
    ui->MainHud->SkinHitPanels = [hud] { return hud ? hud->HitPanels() : std::vector<Ref<Box>>(); };
    if (!oldHudCamera.IsGiven())
        ZelkW5HudCamera::Attach(ui->canvas);
    hud->Fit();
    hud->Refresh();

    if (!hud->Missing.empty())
        Base::Log::Warning("[W5-HUD] eksik kuruldu: {0} yok", Base::Join(hud->Missing, ", "));
    else
        Base::Log::Info("[W5-HUD] kuruldu (v2, tema '{0}'): yuva {1}, menü {2}, radar düğmesi {3}, radar {4}, görev izi {5}",
                        Th().Name, ZelkW5HudBars::Instance->SlotsAdopted, ZelkW5HudMenu::Instance->ButtonCount(),
                        ZelkW5HudRadar::Instance->RadarButtonsAdopted(), ZelkW5HudRadar::Instance->RadarAdopted,
                        ZelkW5HudTracker::Instance->QuestTraceAdopted);
    return hud;
}

// Copies _ui, _hud and _scaled into the piece, so Build has to set them first. The order of the
// calls is also the order of HitRects and Labels.
template <typename Piece>
Piece& ZelkW5Hud::Add()
{
    Piece::Instance = _root->Add<Piece>();
    HudPiece& piece = *Piece::Instance;
    piece._ui = _ui;
    piece._hud = _hud;
    piece._places = this;
    piece._scaled = _scaled;
    _pieces.push_back(&piece);
    return *Piece::Instance;
}

void ZelkW5Hud::BuildPieces()
{
    // A step that fails is noted by name in Missing and the next ones still run. Its box then
    // stays unset, which is why NeedRefW and BarHalfWidth check for that.
    const auto build = [this](std::string_view name, const std::function<void()>& step) {
        if (!Base::Guard::Run(Base::Format("ZelkW5Hud ({0})", name), step))
            Missing.emplace_back(name);
    };

    // All pieces are added before the first step runs, so each Instance exists even when its
    // building fails. LateUpdate and Fit call them without asking.
    auto& player = Add<ZelkW5HudPlayer>();
    auto& bars = Add<ZelkW5HudBars>();
    auto& menu = Add<ZelkW5HudMenu>();
    auto& radar = Add<ZelkW5HudRadar>();
    auto& marks = Add<ZelkW5HudTaskMarks>();
    auto& tracker = Add<ZelkW5HudTracker>();
    auto& target = Add<ZelkW5HudTarget>();
    auto& chat = Add<ZelkW5HudChat>();
    auto& cast = Add<ZelkW5HudCast>();
    build("oyuncu", [&] { _frame = player.BuildPlayer(); });
    build("beceri çubuğu", [&] { _bar = bars.BuildActionBar(); });
    build("F çubuğu", [&] { _bar2 = bars.BuildBar2(); });
    build("menü", [&] { std::tie(_menu, _menuExtra) = menu.BuildMenu(ForFingers()); });
    build("radar", [&] { _mini = radar.BuildRadar(marks); });
    // After the radar, whose height decides where the tracker begins.
    build("görev izi", [&] { _tracker = tracker.BuildTracker(); });
    build("hedef", [&] { _target = target.BuildTarget(); });
    build("eski pencereler", [this] { HideLegacyWindows(); });
    build("sohbet", [&] { _chat = chat.BuildChat(); });
    build("döküm çubuğu", [&] { _cast = cast.BuildCast(); });
    build("ipucu", [this] { HudTips::Build(_scaled); });
    // Add-ons build under the same guard, and before the layout, so that it finds them in place.
    for (const UiPart* part : UiPart::On(UiPart::Ground::Hud))
        build(part->Row.Name, [&] { part->Row.Build(*_ui); });
    build("yerleşim", [this] { LayoutDesktop(); });
    for (const Ref<Box>& panel : HitRects())
        for (const Ref<Engine::Node>& ground : {Ref<Engine::Node>(&panel->MyNode()), panel->MyNode().FindChild("Plaka")})
            if (const Ref<Image> image = ground ? ground->Find<Image>() : nullptr)
                image->PointerTarget = true;    // a press between its buttons isn't meant for the world
    // Runs last because it works on what LayoutDesktop has placed.
    if (ForFingers())
        build("mobil yerleşim", [this] { LayoutMobile(); });
}

void ZelkW5Hud::LateUpdate()
{
    // The legacy HUD is the source of the values, so without it this one goes too.
    if (!_hud)
        return MyNode().Destroy();
    Fit();
    PlaceMenu();
    // Hide leaves the legacy window active and only makes it transparent, so its active state
    // still tells whether the game wants a HUD. Deactivating it there would switch this HUD off as
    // well.
    const bool shown = IsOn(BoxOf(_hud->PlayerState));
    _scaled->SetActive(shown);
    if (!shown)
        return;

    ZelkW5HudTarget::Instance->UpdateTarget();
    ZelkW5HudBars::Instance->UpdateSlots();
    ZelkW5HudBars::Instance->UpdateBar2();
    ZelkW5HudCast::Instance->UpdateCast();
    ZelkW5HudChat::Instance->UpdateChat();
    ZelkW5HudRadar::Instance->UpdateTeamFlash();
    ZelkW5HudTaskMarks::Instance->UpdateTaskMarks();
    ZelkW5HudTaskMarks::Instance->UpdateTaskFlash();
    // Counted in unscaled time, so slow motion or a pause doesn't hold it up. The next turn is set
    // from now, not from the last one due: after a long frame there is one refresh, not a row of
    // them.
    if (Engine::Time::Unscaled() < _next)
        return;
    _next = Engine::Time::Unscaled() + RefreshEvery;
    Refresh();
    ZelkW5HudTracker::Instance->Stack();
}

void ZelkW5Hud::Refresh()
{
    if (!_hud->PlayerState)
        return;
    const int32_t scene = _ui->client ? _ui->client->SceneId : -1;
    // True for one pass after the scene changes: with 3 stored and 5 now it is true and 5 is
    // stored, so the next pass compares 5 with 5. The return above leaves the stored scene alone,
    // so a change isn't lost while the player window is gone.
    const bool instant = std::exchange(_lastScene, scene) != scene;
    ZelkW5HudPlayer::Instance->Refresh(instant);
    ZelkW5HudBars::Instance->Refresh(instant);
    ZelkW5HudRadar::Instance->Refresh();
}

void ZelkW5Hud::Destroyed()
{
    // A newer HUD may have taken over Instance already; clearing it then would cut that one off.
    if (Instance != Ref<ZelkW5Hud>(this))
        return;
    HudPlaces::Instance = Instance = nullptr;
    if (_hud)
        _hud->SkinHitPanels = nullptr;
}

// ---- what it takes from the legacy HUD

void ZelkW5Hud::HideLegacyWindows()
{
    for (const Ref<ZelkUiWindow>& window : {_hud->PlayerState, _hud->Radar, _hud->QuickBar, _hud->ActivityTips, _hud->Target})
        Hide(window);
}

// Transparent and deaf to the pointer, but still active, so its code goes on running and its
// values can be read. Nothing happens on null.
void ZelkW5Hud::Hide(const Ref<Engine::Component>& legacy)
{
    if (!legacy)
        return;
    const Ref<Group> group = legacy->MyNode().Get<Group>();
    group->SetAlpha(0);
    group->SetBlocksPointer(false);
    _hidden.push_back(group);
}

// Call it before changing anything on the control: the steps copy parent, place, scale, colour,
// material and sprite as they are at this moment. Borrowing the same control twice does no harm,
// since Restore runs backwards and the oldest copy is applied last.
Ref<Box> ZelkW5Hud::Borrow(const Ref<Box>& legacy)
{
    if (!legacy)
        return {};
    Node& node = legacy->MyNode();
    _giveBack.push_back(
        [legacy, parent = node.Parent(), index = node.SiblingIndex(), place = legacy->Place(), scale = node.Scale()] {
            if (!legacy || !parent)
                return;
            // The parent comes first: the sibling index counts within it, and the place is
            // measured against it.
            legacy->MyNode().SetParent(parent);
            legacy->MyNode().SetSiblingIndex(index);
            legacy->MyNode().SetScale(scale);
            legacy->SetPlace(place);
        });
    if (const Ref<Graphic> graphic = node.Find<Graphic>())
        _giveBack.push_back([graphic, color = graphic->Color(), on = graphic->Enabled(), material = graphic->Material()] {
            if (!graphic)
                return;
            graphic->SetColor(color);
            graphic->SetEnabled(on);
            graphic->SetMaterial(material);
            graphic->SetHitInsets({});
        });
    if (const Ref<Image> image = node.Find<Image>())
        _giveBack.push_back([image, sprite = image->Sprite()] {
            if (image)
                image->SetSprite(sprite);
        });
    return legacy;
}

void ZelkW5Hud::Conceal(const Ref<Box>& legacy)
{
    // A control that is off already gets no step, so Restore won't switch on what the game had
    // switched off.
    if (!IsOn(legacy))
        return;
    legacy->SetActive(false);
    _giveBack.push_back([legacy] {
        if (legacy)
            legacy->SetActive(true);
    });
}

void ZelkW5Hud::Restore()
{
    // Last taken, first returned. AdoptSlot borrows a cell and then parts inside it, so the parts
    // are back in the cell before the cell goes back to its window.
    for (; !_giveBack.empty(); _giveBack.pop_back())
        _giveBack.back()();
    for (const Ref<Group>& group : _hidden)
        if (group) {
            group->SetAlpha(1);
            group->SetBlocksPointer(true);
        }
    if (_hud)
        _hud->SkinHitPanels = nullptr;
    _scaled->SetActive(false);
    // LateUpdate would switch _scaled on again in the next frame, so the component has to stop as
    // well.
    SetEnabled(false);
}

bool ZelkW5Hud::LegacyHidden() const { return !_hidden.empty() && _hidden.front() && _hidden.front()->Alpha() == 0; }

// ---- its size

float ZelkW5Hud::BarHalfWidth() const { return _bar ? HalfWidth(*_bar) : 0; }

// Works from the edges in reference units. With a left piece reaching 400, a right one 300 and a
// middle one 200 to each side, the middle needs 2 * (200 + 400 + Apart): it stays centred, so the
// wider side counts twice. That beats 400 + 300 + Apart. Without a middle piece only the latter is
// left, and with a single group the result is 0.
float ZelkW5Hud::NeedRefW() const
{
    float left = 0, right = 0, middle = 0;    // how far each group reaches from its anchor
    for (const Ref<Box>& piece : {_frame, _target, _mini}) {
        if (!piece)
            continue;
        const float anchor = piece->Place().AnchorMin.X;
        if (anchor < 0.25f)
            left = std::max(left, RightEdge(*piece));
        else if (anchor > 0.75f)
            right = std::max(right, -LeftEdge(*piece));
        else
            middle = std::max(middle, HalfWidth(*piece));
    }
    const float side = std::max(left, right);
    const float aroundMiddle = middle > 0 && side > 0 ? 2 * (middle + side + Apart) : 0;
    return left > 0 && right > 0 ? std::max(aroundMiddle, left + right + Apart) : aroundMiddle;
}

void ZelkW5Hud::Fit()
{
    const Engine::Rect room = _root->Area();
    const float need = NeedRefW(), half = BarHalfWidth();
    const std::array now{room.Height, room.Width, need, half, ZelkW5Scale::PixelHeight(_root)};
    // Called every frame, but works only when one of the five values differs from the last call.
    // They start at -1, so the first call gets through. A room without height is noted and left
    // alone until it gets one.
    if (std::exchange(_fitted, now) == now || room.Height <= 1)
        return;
    const float k = ZelkW5Scale::FitHud(_scaled, room, need);
    // Half the window in reference units, less half the bar and the gaps. A room of 1600 at k =
    // 0.8 is 2000 wide; with a half bar of 300 this leaves 1000 - 300 - Apart - safeEdge. The
    // theme's width caps it, and ChatMinW wins even where there is less space.
    ZelkW5HudChat::Instance->SetChatWidth(std::max(
        ZelkW5HudChat::ChatMinW, std::min(Th().chatSize.X, std::floor(room.Width / k / 2 - half - Apart - Th().safeEdge))));
}

void ZelkW5Hud::FitNow()
{
    if (_root && _scaled)
        Fit();
}

float ZelkW5Hud::HudScale() const { return _scaled ? _scaled->MyNode().Scale().X : 0; }
// Worked out afresh from the present sizes, while HudScale reads what was last applied; the two
// can be compared.
float ZelkW5Hud::HudScaleExpected() const { return _root ? ZelkW5Scale::HudK(_root->Area(), _root->Canvas(), NeedRefW()) : 0; }

// ---- what others ask

std::vector<Ref<Box>> ZelkW5Hud::HitRects() const
{
    std::vector<Ref<Box>> rects;
    for (const Ref<HudPiece>& piece : _pieces)
        rects.insert(rects.end(), piece->_hits.begin(), piece->_hits.end());
    return rects;
}

std::vector<Ref<Box>> ZelkW5Hud::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    for (const Ref<Box>& panel : HitRects())
        if (IsSeen(panel) && !MenuRowClosed(panel))
            panels.push_back(panel);
    return panels;
}

std::vector<Engine::Rect> ZelkW5Hud::HudScreenRects() const
{
    std::vector<Engine::Rect> rects;
    for (const auto& panels : {HitPanels(), _ui->Chat ? _ui->Chat->HitPanels() : std::vector<Ref<Box>>()})
        for (const Ref<Box>& panel : panels)
            if (IsSeen(panel))
                rects.push_back(ZelkW5Mobil::ScreenRect(panel, _ui->UiCamera()));
    return rects;
}

std::vector<std::string> ZelkW5Hud::Labels() const
{
    std::vector<std::string> texts;
    for (const Ref<HudPiece>& piece : _pieces)
        for (const Ref<Label>& label : piece->_labels)
            if (label)
                texts.push_back(label->Text());
    return texts;
}

// An ornament counts only when both its name and its parent's are listed, as with "Plaka/KoseY"
// from the action bar's old corners. A name alone could belong to something else.
std::pair<std::vector<std::string>, int32_t> ZelkW5Hud::Ornaments() const
{
    static constexpr std::string_view names[] = {"BulutSol", "BulutSag", "KoseY", "KoseD", "Elmas", "Bulut", "Lake", "Altin"};
    static constexpr std::string_view places[] = {"Portre", "Harita", "Plaka", "BeceriCubugu", "Ejder"};
    std::vector<std::string> found;
    for (const Ref<Image>& image : _scaled->MyNode().All<Image>(true))
        if (const Node& node = image->MyNode();
            std::ranges::count(names, node.Name) && std::ranges::count(places, node.Parent()->Name))
            found.push_back(node.Parent()->Name + "/" + node.Name);
    return {found, int32_t(_scaled->MyNode().All<ZelkW5HudGlow>(true).size())};
}

}
