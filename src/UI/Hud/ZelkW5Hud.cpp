#include "UI/Hud/ZelkW5Hud.h"

#include <cmath>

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
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudCamera.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Watcher.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr float RefreshEvery = 0.1f;

const Engine::StartHook hudHook("ZelkW5Hud", Engine::Wave::AfterFirstScene, &ZelkW5Hud::Boot);

auto& AddOns()
{
    static std::array<std::function<void(const Ref<Box>&, const Ref<ZelkGameUi>&)>, ZelkW5Hud::AddOn::Count> addOns;
    return addOns;
}

/// From its anchor.
float LeftEdge(const Box& box) { return box.Position().X + box.Area().X; }
float RightEdge(const Box& box) { return box.Position().X + box.Area().Right(); }
float HalfWidth(const Box& box) { return std::max(std::abs(LeftEdge(box)), std::abs(RightEdge(box))); }

}

ZelkW5Hud::AddOn::AddOn(Place place, std::function<void(const Ref<Box>&, const Ref<ZelkGameUi>&)> build)
{
    AddOns()[place] = std::move(build);
}

// ---- coming and going

const Base::Switch legacyHud("-zelkLegacyHud", "with the older client's windows", "", Base::Switch::Players);

bool ZelkW5Hud::Legacy()
{
    if (!LegacyWanted)
        LegacyWanted = legacyHud.IsGiven() || Engine::Application::Environment("ZELK_LEGACY_HUD") == "1";
    return *LegacyWanted || ZelkLoginScreens::Legacy();
}

void ZelkW5Hud::Boot()
{
    if (Legacy())
        return Base::Log::Info("[W5-HUD] eski HUD (-zelkLegacyHud / -zelkLegacyUi)");
    ZelkW5Watcher::Keep("W5HudWatcher", 0.2f, [](ZelkW5Watcher& watcher) {
        const Ref<ZelkGameUi> ui = Instance ? nullptr : ZelkGameUi::Bul();
        if (ui && ui->client && ui->client->ui == ui && ui->MainHud && ui->canvas && !Build(ui))
            watcher.SetEnabled(false);
    });
}

const Base::Switch oldHudCamera("-zelkW5EskiKamera", "what comes near the camera may hide the HUD");

Ref<ZelkW5Hud> ZelkW5Hud::Build(const Ref<ZelkGameUi>& ui)
{
    if (!Kit().frameBackground) {
        Base::Log::Warning("[W5-HUD] HUD kit varlığı yok (ZELK/W5/HUD kit varlığını oluştur) → eski HUD");
        return {};
    }
    const Ref<Box> root = Stretch("W5HUD", &ui->canvas->Box());
    root->MyNode().SetSiblingIndex(ui->MainHud->MyNode().SiblingIndex() + 1);
    const Ref<ZelkW5Hud> hud = root->Add<ZelkW5Hud>();
    hud->_ui = ui;
    hud->_hud = ui->MainHud;
    hud->_root = root;
    hud->_scaled = Pinned("Olcek", root, Middle, {}, {1920, Th().refHeight});

    Instance = hud;    // add-ons ask for it while they are built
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
                        Th().Name, hud->SlotsAdopted, hud->MenuAdopted, hud->RadarButtonsAdopted(), hud->RadarAdopted,
                        hud->QuestTraceAdopted);
    return hud;
}

void ZelkW5Hud::BuildPieces()
{
    static constexpr std::pair<const char*, void (ZelkW5Hud::*)()> pieces[] = {
        {"oyuncu", &ZelkW5Hud::BuildPlayer}, {"beceri çubuğu", &ZelkW5Hud::BuildActionBar},
        {"F çubuğu", &ZelkW5Hud::BuildBar2}, {"menü", &ZelkW5Hud::BuildMenu},
        {"radar", &ZelkW5Hud::BuildRadar},   {"görev izi", &ZelkW5Hud::BuildTracker},
        {"hedef", &ZelkW5Hud::BuildTarget},  {"eski pencereler", &ZelkW5Hud::HideLegacyWindows},
        {"sohbet", &ZelkW5Hud::BuildChat},   {"döküm çubuğu", &ZelkW5Hud::BuildCast}};
    static constexpr const char* addOnNames[AddOn::Count] = {"oto iksir", "rehberler", "özel sohbet",
                                                             "takım",     "oto av",    "oyuncu menüsü"};
    const auto build = [this](const char* name, const std::function<void()>& step) {
        if (!Base::Guard::Run(Base::Format("ZelkW5Hud ({0})", name), step))
            Missing.push_back(name);
    };

    for (const auto& piece : pieces)
        build(piece.first, [&] { (this->*piece.second)(); });
    build("ipucu", [this] { _tip = ZelkW5Tooltip::Create(_scaled); });
    for (size_t i = 0; i < AddOn::Count; i++)
        if (AddOns()[i])
            build(addOnNames[i], [&] { AddOns()[i](_scaled, _ui); });
    build("yerleşim", [this] { LayoutDesktop(); });
    // Without the buttons for fingers nothing would open what this layout folds away.
    if (Game::ZelkMobileMode::On() && ZelkMobileHud::Wanted())
        build("mobil yerleşim", [this] { LayoutMobile(); });
}

void ZelkW5Hud::LateUpdate()
{
    if (!_hud)
        return MyNode().Destroy();
    Fit();
    PlaceMenu();
    const bool shown = IsOn(BoxOf(_hud->PlayerState));
    _scaled->SetActive(shown);
    UpdateStarSoul(shown && _ui->client && _ui->client->Phase == Net::NetPhase::InWorld);
    if (!shown)
        return;

    UpdateTarget();
    UpdateSlots();
    UpdateBar2();
    UpdateCast();
    UpdateChat();
    UpdateTeamFlash();
    UpdateTaskMarks();
    UpdateTaskFlash();
    if (Engine::Time::Unscaled() < _next)
        return;
    _next = Engine::Time::Unscaled() + RefreshEvery;
    Refresh();
    Stack();
}

void ZelkW5Hud::Destroyed()
{
    if (Instance != Ref<ZelkW5Hud>(this))
        return;
    Instance = nullptr;
    if (_hud)
        _hud->SkinHitPanels = nullptr;
}

// ---- what it takes from the legacy HUD

void ZelkW5Hud::HideLegacyWindows()
{
    for (const Ref<ZelkUiWindow>& window : {_hud->PlayerState, _hud->Radar, _hud->QuickBar, _hud->ActivityTips, _hud->Target})
        Hide(window);
}

void ZelkW5Hud::Hide(const Ref<Engine::Component>& legacy)
{
    if (!legacy)
        return;
    const Ref<Group> group = legacy->MyNode().Get<Group>();
    group->SetAlpha(0);
    group->SetBlocksPointer(false);
    _hidden.push_back(group);
}

Ref<Box> ZelkW5Hud::Borrow(const Ref<Box>& legacy)
{
    if (!legacy)
        return {};
    Node& node = legacy->MyNode();
    _giveBack.push_back(
        [legacy, parent = node.Parent(), index = node.SiblingIndex(), place = legacy->Place(), scale = node.Scale()] {
            if (!legacy || !parent)
                return;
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
    SetEnabled(false);
}

bool ZelkW5Hud::LegacyHidden() const { return !_hidden.empty() && _hidden.front() && _hidden.front()->Alpha() == 0; }

// ---- its size

float ZelkW5Hud::BarHalfWidth() const { return _bar ? HalfWidth(*_bar) : 0; }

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
    if (std::exchange(_fitted, now) == now || room.Height <= 1)
        return;
    const float k = ZelkW5Scale::FitHud(_scaled, room, need);
    SetChatWidth(std::max(ChatMinW, std::min(Th().chatSize.X, std::floor(room.Width / k / 2 - half - Apart - Th().safeEdge))));
}

void ZelkW5Hud::FitNow()
{
    if (_root && _scaled)
        Fit();
}

float ZelkW5Hud::HudScale() const { return _scaled ? _scaled->MyNode().Scale().X : 0; }
float ZelkW5Hud::HudScaleExpected() const { return _root ? ZelkW5Scale::HudK(_root->Area(), _root->Canvas(), NeedRefW()) : 0; }

// ---- what others ask

bool ZelkW5Hud::Shown() const { return IsOn(_scaled); }
Ref<Box> ZelkW5Hud::ManaBarRect() const { return BoxOf(MpBar); }

float ZelkW5Hud::ActionBarTop() const
{
    float top = 0;
    for (const Ref<Box>& bar : {_bar, _bar2})
        if (IsSeen(bar))
            top = std::max(top, bar->Position().Y + bar->Area().Top());
    return top;
}

std::vector<Ref<Box>> ZelkW5Hud::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    panels.reserve(_hits.size());
    for (const Ref<Box>& panel : _hits)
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
    for (const Ref<Label>& label : _labels)
        if (label)
            texts.push_back(label->Text());
    return texts;
}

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

// ---- tooltips

Ref<ZelkW5HudTip> ZelkW5Hud::Tip(const Ref<Box>& control, std::function<std::string()> text)
{
    if (!control)
        return {};
    const Ref<ZelkW5HudTip> tip = control->Get<ZelkW5HudTip>();
    tip->hud = this;
    tip->text = std::move(text);
    return tip;
}

void ZelkW5Hud::ShowTip(const Ref<Box>& at, std::string_view text)
{
    if (_tip)
        _tip->Show(at, text);
}

void ZelkW5Hud::ShowTip(const Ref<Box>& at, const Markup& text)
{
    if (_tip)
        _tip->Show(at, text);
}

void ZelkW5Hud::HideTip()
{
    if (_tip)
        _tip->Hide();
}

std::string ZelkW5Hud::TipShown() const { return _tip ? _tip->Shown() : std::string(); }

void ZelkW5HudTip::PointerEntered(PointerEvent&)
{
    _over = true;
    if (hud && text)
        hud->ShowTip(Box::Of(MyNode()), text());
}

void ZelkW5HudTip::PointerLeft(PointerEvent&)
{
    _over = false;
    if (hud)
        hud->HideTip();
}

/// Marks of the radar come and go all the time: only the one under the pointer takes the tooltip with it.
void ZelkW5HudTip::Disable()
{
    if (std::exchange(_over, false) && hud)
        hud->HideTip();
}

}
