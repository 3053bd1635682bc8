// Where the pieces stand in narrow windows and on phones.
#include <cmath>

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using ZelkW5Pieces::Caption;

namespace {

constexpr float RowGap = 6;
constexpr const char* FamilySpot = "Aile";    // also its name

void SetY(const Ref<Box>& box, float y)
{
    if (box)
        box->SetPosition({box->Position().X, y});
}

/// The radar's buttons are too small for a finger, which finds them in the menu too.
constexpr std::pair<const char*, const char*> OfRadar[] = {{"Harita", "W5.TIP.BIGMAP"},     {"Bul", "W5.TIP.FINDPATH"},
                                                           {"Etkinlik", "W5.TIP.ACTIVITY"}, {"Binek", "W5.TIP.HORSE"},
                                                           {"Sezon", "W5.TIP.SEASON"},      {"Rehber", "W5.TIP.GUIDE"}};

void AddSpot(const Ref<Box>& row, std::string_view name, float size, const std::shared_ptr<Sprite>& icon,
             std::function<void()> click)
{
    const Ref<Box> spot = ZelkW5Ui::TL(Base::Format("Ek_{0}", name), row, 0, 0, size, size);
    ZelkW5Button::Style(MakeClickable(spot, std::move(click)), "", ZelkW5Button::Kind::Round, size, size, icon);
    if (!icon)
        Caption(ZelkW5Ui::Stretch("Glif", spot), "?",
                {.size = 16, .color = ZelkW5Ui::Th().goldHi, .bold = true, .align = Align::Midline});
}

void AddRadarSpots(const Ref<Box>& row)
{
    for (const auto& [name, tip] : OfRadar) {
        const Ref<Box> small = ZelkW5HudRadar::Instance->RadarButtonRect(name);
        if (!small)
            continue;
        const Ref<Node> icon = small->MyNode().FindChild("Simge");
        AddSpot(row, name, small->Width(), icon ? icon->Find<Image>()->Sprite() : nullptr, [small] {
            if (small)
                small->Find<Button>()->Clicked.Raise();
        });
    }
}

/// A keyboard opens it by a key alone.
void AddFamilySpot(const Ref<ZelkGameUi>& ui, const Ref<Box>& row)
{
    if (Game::ZelkFeatures::Kindred())
        AddSpot(row, FamilySpot, ZelkW5Ui::Th().extraButton, Engine::Assets::Load<Sprite>("Zelk/W5/Ikon/Hud/aile"), [ui] {
            if (ui && ui->Kindred)
                ui->Kindred->Toggle();
        });
}

std::string NameOfSpot(std::string_view spot)
{
    const std::string_view button = spot.substr(spot.find('_') + 1);
    for (const auto row : {ZelkW5Hud::MenuOrder, ZelkW5Hud::RadarTips})
        if (const auto entry = std::ranges::find(row, button, &ZelkW5Hud::MenuEntry::Button); entry != row.end())
            return ZelkUiText::T(entry->TipKey);
    for (const auto& [name, tip] : OfRadar)
        if (button == name)
            return ZelkUiText::T(tip);
    if (button == FamilySpot)
        return ZelkUiText::T(FamilySpot);
    return button == "YildizRuhu" ? ZelkUiText::T("W5.TIP.STARSOUL") : ZelkNoticeOut::T(ZelkW5Hud::WarFlagTipText);
}

/// A finger sees no tooltips and knows no keys: the spots of a row are as large as it needs, with their names below.
void NameSpots(const Ref<Box>& row)
{
    constexpr float step = 62, size = 48, pad = 6, nameHeight = 34, letters = 13, leastLetters = 11, overhang = 4.5f;
    constexpr size_t most = 10;    // side by side
    std::vector<Ref<Box>> spots;
    for (const auto& child : row->MyNode().Children())
        if (child->Name.starts_with("Menu_") || child->Name.starts_with("Ek_"))
            spots.push_back(Box::Of(*child));
    const size_t lines = (spots.size() + most - 1) / most, columns = lines ? (spots.size() + lines - 1) / lines : 0;
    for (size_t i = 0; i < spots.size(); i++) {
        const Ref<Box>& spot = spots[i];
        const float x = pad + step * float(i % columns), y = pad + (size + nameHeight) * float(i / columns);
        spot->SetScale(size / spot->Width());
        spot->SetPosition({x + (step - size) / 2, -y});
        if (const Ref<Node> key = spot->MyNode().FindChild("TusRozet"))
            key->SetActive(false);
        const std::string text = NameOfSpot(spot->MyNode().Name);
        const float beyond = Base::Contains(text, " ") ? 0 : overhang;    // a single long word has no line to go on
        const Ref<Label> name = Caption(row, "Ad", {x - beyond, y + size, step + 2 * beyond, nameHeight}, text,
                                        {.size = letters, .color = ZelkW5Ui::Th().goldHi, .align = Align::Center});
        name->SetWrap(true);
        name->SetAutoSize(leastLetters, letters);
    }
    row->SetSize({2 * pad + step * float(columns), pad + (size + nameHeight) * float(lines) + 2});
}

}

void ZelkW5Hud::LayoutDesktop()
{
    const float aboveBar = Th().baseline + Th().slotPlateH + Th().slot2Lift;
    ZelkW5Ui::Place(_bar2, BottomCenter, BottomCenter, {0, aboveBar});
    ZelkW5Ui::Place(_cast, BottomCenter, BottomCenter, {0, aboveBar + (_bar2 ? _bar2->Height() : 0) + Th().castLift});
}

void ZelkW5Hud::PlaceMenu()
{
    if (MobileMenuTop || !_menu || !_bar || _root->Height() <= 1)
        return;
    const float menuLeft = _scaled->Width() / 2 - Th().safeEdge - _menu->Width();    // from the middle
    MenuRaised = BarHalfWidth() + Apart > menuLeft;
    float y = Th().baseline;
    for (const Ref<Box>& bar : {_bar, _bar2})
        if (MenuRaised && IsOn(bar) && menuLeft < bar->Position().X + bar->Area().Right() + Apart)
            y = std::max(y, bar->Position().Y + bar->Area().Top() + Apart);
    SetY(_menu, y);
    SetY(_menuExtra, y + _menu->Height() + RowGap);
}

bool HudPlaces::StackTop(Vec3& topRight, Vec3& topLeft) const
{
    topRight = topLeft = {};
    if (!_menu)
        return false;
    const auto menu = _menu->WorldCorners();
    const Vec3 top = IsSeen(_menuExtra) ? _menuExtra->WorldCorners()[1] : menu[1];
    topLeft = {menu[1].X, top.Y, top.Z};
    topRight = {menu[2].X, top.Y, top.Z};
    return true;
}

void HudPlaces::LiftAboveMenu(const Ref<Box>& rt, float baseY)
{
    if (!rt)
        return;
    Vec3 right, left;
    if (const Ref<Box> parent = rt->Parent(); parent && Instance && Instance->MenuRaised && Instance->StackTop(right, left))
        baseY = std::max(baseY, parent->MyNode().ToLocal(right).Y - parent->Area().Y + Apart);
    SetY(rt, baseY);
}

// ---- phones

/// Who opens the menu wants it above his windows. One that a guide holds open covers none.
static void PutAboveWindows(std::initializer_list<Ref<Box>> rows, bool above)
{
    for (const Ref<Box>& row : rows)
        if (row)
            row->Find<Engine::Ui::Canvas>()->SetEnabled(above);
}

void ZelkW5Hud::LayoutMobile()
{
    MobileSafe();
    MobileMenuTop = true;
    MenuRaised = false;
    float y = Th().safeEdge;
    if (_menuExtra) {
        AddRadarSpots(_menuExtra);
        AddFamilySpot(_ui, _menuExtra);
    }
    for (const Ref<Box>& row : {_menu, _menuExtra}) {
        if (!row)
            continue;
        NameSpots(row);
        ZelkW5Ui::Place(row, TopCenter, TopCenter, {0, -y});
        y += row->Height() + RowGap;
        row->SetScale(MobileMenuScale);
        for (const Ref<Button>& button : row->MyNode().All<Button>(true))
            button->Clicked.Add([hud = Ref<ZelkW5Hud>(this)] {
                if (hud && hud->_mMenuOpen)
                    hud->ToggleMobileMenu();
            });
        const Ref<Engine::Ui::Canvas> layer = row->Add<Engine::Ui::Canvas>();
        layer->SetSortingOrder(Th().overlaySortingOrder - 1);
        layer->SetCatchesPointer(true);
        ZelkW5UiPost::Nested(layer);
        Catch(row);    // a tap between two buttons isn't one on the window behind
        ShowAsGroup(row, false);
    }
    if (_target)
        SetY(_target, std::min(_target->Position().Y, -(y + 4)));

    if (_chat)
        _chat->SetActive(false);
    ZelkW5HudBars::Instance->PutBar2Away();
    ZelkW5Ui::Place(_tracker, TopLeft, TopLeft, {Th().safeEdge + 40, -(Th().playerPos.Y + Th().playerSize.Y + 14)});
    Base::Log::Info("[W5-HUD] mobil yerleşim: menü üst ortada, hedef {0:F0}, sohbet kapalı, F çubuğu gizli, görev izi solda",
                    _target ? _target->Position().Y : 0.0f);
}

void ZelkW5Hud::MobileSafe()
{
    if (!_root || !Game::ZelkMobileMode::On())
        return;
    const Engine::Rect safe = ZelkW5Mobil::SafeFrac();
    _root->SetAnchors({safe.X, safe.Y}, {safe.Right(), safe.Top()});
    _root->SetOffsets({}, {});
}

void ZelkW5Hud::PlaceMobileTop(const Ref<Box>& topBtn)
{
    if (!MobileMenuTop || !topBtn)
        return;
    const float top = _scaled->Area().Top() - RectIn(*topBtn, *_scaled).Y + RowGap;
    if (std::abs(top - _mTop) < 0.5f)
        return;
    _mTop = top;
    SetY(_target, -top);
    PlaceMobileMenu();
}

void ZelkW5Hud::PlaceMobileMenu()
{
    float y = std::max(0.0f, _mTop);
    for (const Ref<Box>& row : {_menu, _menuExtra})
        if (row) {
            row->SetPosition({0, -y});
            y += row->Height() * MobileMenuScale + RowGap;
        }
}

void ZelkW5Hud::ToggleMobileMenu()
{
    if (!MobileMenuTop)
        return;
    ShowMobileMenu(!_mMenuOpen);
    PutAboveWindows({_menu, _menuExtra}, true);
    if (_mMenuOpen)
        return;
    // Who closes it has followed a guide into it, or doesn't want to: else it would open again at once.
    if (const auto& balloon = ZelkW5GuideBalloon::Current; balloon && InRows(balloon->Target()))
        ZelkW5GuideBalloon::Hide();
    if (const auto& balloon = ZelkW5GuideBalloon::Other; balloon && InRows(balloon->Target()))
        ZelkW5GuideBalloon::HideOther();
}

void ZelkW5Hud::ShowMobileMenu(bool on)
{
    _mMenuOpen = on;
    PlaceMobileMenu();
    for (const Ref<Box>& row : {_menu, _menuExtra}) {
        if (!row)
            continue;
        ShowAsGroup(row, _mMenuOpen);
        if (_mMenuOpen)
            row->MyNode().SetLastSibling();
    }
    for (const Ref<Box>& piece : {_target, PlayerRect()})    // the rows hang over them
        if (piece)
            ShowAsGroup(piece, !_mMenuOpen);
    ZelkW5HudTracker::Instance->MobileTrackerChatSync();
}

bool ZelkW5Hud::MobileGuideOpen()
{
    const auto pointsIn = [this](const Ref<ZelkW5GuideBalloon>& balloon) { return balloon && InRows(balloon->Target()); };
    if (!MobileMenuTop || !(pointsIn(ZelkW5GuideBalloon::Current) || pointsIn(ZelkW5GuideBalloon::Other)))
        return false;
    if (const bool talks = ZelkW5DialogUi::Talks(); _mMenuOpen == talks) {    // the guide waits for its end
        ShowMobileMenu(!talks);
        PutAboveWindows({_menu, _menuExtra}, false);
    }
    return _mMenuOpen;
}

bool HudPlaces::InRows(const Ref<Box>& t) const
{
    const auto holds = [&](const Ref<Box>& row) { return row && t->MyNode().IsBelow(row->MyNode()); };
    return t && (holds(_menu) || holds(_menuExtra));
}

bool ZelkW5Hud::MenuRowClosed(const Ref<Box>& r) const { return MobileMenuTop && !_mMenuOpen && (r == _menu || r == _menuExtra); }

void ZelkW5Hud::ToggleMobileChat(const Ref<Box>& above)
{
    if (!_chat)
        return;
    if (!ChatOpen() && above)
        SetY(_chat, std::max(Th().baseline, RectIn(*above, *_scaled).Top() - _scaled->Area().Y + Apart));
    ZelkW5HudChat::Instance->ShowChannelMenu(false);    // it would be there again with the chat
    _chat->SetActive(!ChatOpen());
    ZelkW5HudTracker::Instance->MobileTrackerChatSync();
}

}
