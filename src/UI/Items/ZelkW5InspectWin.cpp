/*
 * Runs the inspect window, from the armed pointer to the item tips. BeginLook arms the look, a tap
 * on a player goes through LookClickUnit to ZelkPlayerInfo, and that module's signals bring the
 * answers back. OnOpened empties the old contents, OnChanged fills in the parts as they come, and
 * the window appears with the basic part. Hovering a cell asks for its item, and OnItem stores the
 * answer and shows it if the pointer is still there. Closing from any side ends in TestHide.
 */
#include "UI/Items/ZelkW5InspectWin.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Rules = ZelkW5InspectModel;
using Social::ZelkPlayerInfo;

namespace {

const PlayerAction lookAction({.Place = 420, .Key = "LOOK_OTHER_PLAYER1", .Listed = KeyHeading::Doing, .GameText = 19859});

ZelkPlayerInfo* PlayerInfo() { return Systems::Running<ZelkPlayerInfo>(); }

// Reports true even when no module is running, so for the Esc key the press counts as handled.
bool CloseInspection()
{
    if (PlayerInfo())
        PlayerInfo()->CloseInspect();
    return true;
}

const UiPart inspectPart = OnWindows<ZelkW5InspectWin>(ZelkW5Windows::Place::Inspect);

}

// The window shuts on the module's InspectClosed, so a close that began elsewhere, such as by Esc
// or the timeout in Tick, takes the same path. Esc gets two entries, one for the open inspection
// and one for an armed look.
ZelkW5InspectWin::ZelkW5InspectWin(ZelkW5Windows& host)
    : _host(&host), _pi(PlayerInfo, [this](ZelkPlayerInfo& module) {
          return AllOf(module.InspectOpened.Subscribe([this] { OnOpened(); }),
                       module.InspectChanged.Subscribe([this](int32_t part) { OnChanged(part); }),
                       module.InspectItem.Subscribe(std::bind_front(&ZelkW5InspectWin::OnItem, this)),
                       module.InspectClosed.Subscribe([this] {
                           Model.OnManagerClosed();
                           TestHide();
                       }));
      })
{
    Instance = this;
    ZelkGameClient::LookTap = [this](ZelkGameClient& client, Vec2 screen) { return OnLookTap(client, screen); };
    ZelkW5Esc::Register(
        this, ZelkW5Esc::Window, [] { return PlayerInfo() && PlayerInfo()->InspectOpen; }, CloseInspection,
        [this] { return _openedAt; });
    ZelkW5Esc::Register(this, ZelkW5Esc::Popup, [this] { return Model.Looking(); }, [this] { return EndLook(); });
}

ZelkW5InspectWin::~ZelkW5InspectWin()
{
    ZelkW5Esc::Unregister(this);
    // Another window may have taken over Instance and the tap hook since; they are then its own
    // and must stay.
    if (Instance != this)
        return;
    Instance = nullptr;
    ZelkGameClient::LookTap = {};
}

Ref<Box> ZelkW5InspectWin::HitRect() const { return Win->IsOpen() ? Win->Rect() : nullptr; }

void ZelkW5InspectWin::Tick()
{
    ZelkPlayerInfo* module = _pi.Now();
    if (_host->Ui->client && _host->Ui->client->Self)
        ReadInput();
    else
        Model.CancelLook();    // it was his
    // If the basic part doesn't come in time the inspection is given up; otherwise it would stay
    // open in the module with no window to close it by.
    if (module
        && Rules::BasicTimedOut(module->InspectOpen, module->InspectBasic.has_value(), _openedAt, Engine::Time::Unscaled()))
        module->CloseInspect();
    // A cell that is hidden under the pointer may send no leave event, so the hover is ended here
    // and its tip goes too.
    if (_hover.first >= 0 && (!Win->IsShown() || !_hoverRect || !_hoverRect->MyNode().Active()))
        MouseOff(_hover.first, _hover.second);
    Engine::Rest();
}

void ZelkW5InspectWin::ReadInput()
{
    constexpr int rightButton = 1;
    if (lookAction.Pressed())
        BeginLook();
    if (Engine::Input::MouseDown(rightButton))
        EndLook();
}

void ZelkW5InspectWin::BeginLook()
{
    Model.BeginLook();
    if (PlayerInfo())
        PlayerInfo()->StartLookCursor();
    else
        ZelkNotice::Tell(ZelkNotice::Kind::Floating, "inceleme", Rules::LookBall, "K.75");
}

bool ZelkW5InspectWin::EndLook()
{
    // The cursor is reset just when a look was really armed, so a right click at any other time
    // changes nothing. The result tells Esc whether there was something to end.
    const bool ended = Model.CancelLook();
    if (ended && PlayerInfo())
        PlayerInfo()->CancelLookCursor();
    return ended;
}

bool ZelkW5InspectWin::OnLookTap(ZelkGameClient& client, Vec2 screen)
{
    if (!Model.Looking())
        return false;
    // The figure itself comes first; failing that, a name label under the pointer leads up to the
    // avatar it belongs to.
    Ref<Game::ZelkAvatar> player = client.PickPlayer(screen);
    if (const Ref<Game::ZelkLabel> name = player ? nullptr : Game::ZelkLabel::At(client.cam, screen))
        player = name->MyNode().FindAbove<Game::ZelkAvatar>();
    if (!player) {    // it may be forgotten that the pointer looks at players: the click does what it always does
        EndLook();
        return false;
    }
    // A tap on oneself is taken but asks nothing, and the look stays armed for the next tap.
    if (player != client.Self)
        LookClickUnit(player->crid);
    return true;
}

bool ZelkW5InspectWin::LookClickUnit(uint32_t crid)
{
    if (crid == 0)
        return false;
    // Called for its effect of ending the look; the module is asked whatever it returns. The
    // method's own result is true if the module's answer led to no notice.
    Model.LookClick(true, PlayerInfo() && PlayerInfo()->InspectOpen);
    return PlayerInfo() && !ZelkNotice::Tell("inceleme", PlayerInfo()->LookClick(crid));
}

void ZelkW5InspectWin::OnOpened()
{
    _openedAt = Engine::Time::Unscaled();
    // Answers are kept by panel and x alone, so those of the last player would show up on the new
    // one's cells.
    Model.Items.clear();
    HideTip();
    FillEquip({}, {});
}

void ZelkW5InspectWin::OnChanged(int32_t part)
{
    const ZelkPlayerInfo& module = *PlayerInfo();
    if (!module.InspectOpen)    // an answer that comes after the player has closed the window
        return;
    // The parts may come in either order. Equipment that comes first is drawn without a name, and
    // the basic part then draws it again with one. Basic data that comes first fills the
    // attributes, while the head waits for the equipment.
    if (module.InspectEquip)
        FillEquip(module.InspectBasic, module.InspectEquip);
    if (part != ZelkPlayerInfo::Basic)
        return;
    FillAttributes(module.InspectBasic);
    Present();
}

void ZelkW5InspectWin::Present()
{
    Model.OnBasic();
    // A window that is already up keeps its place and is just brought to the front.
    if (!Win->IsShown()) {
        ZelkW5Skin::Centre(Win);
        Win->Open();
    }
    Win->BringToFront();
}

void ZelkW5InspectWin::ExitButton()
{
    // The window is hidden before the module is told, so it goes away even if no module is
    // running. A closing signal that follows finds nothing left to hide.
    Model.OnExitButton();
    TestHide();
    CloseInspection();
}

void ZelkW5InspectWin::TestShow(const Info& info, const Equip& equip)
{
    FillAttributes(info);
    // Follows the rule of OnChanged: name, level and class stay blank until there is equipment.
    FillEquip(equip ? info : Info(), equip);
    Present();
}

// Serves the exit button and InspectClosed as well as tests, and may be called when the window is
// already closed.
void ZelkW5InspectWin::TestHide()
{
    HideTip();
    if (Win->IsShown())
        Win->Close();
}

void ZelkW5InspectWin::FillAttributes(const Info& info)
{
    for (const auto& [key, label] : _attr)
        label->SetText(Rules::Value(key, info));
    for (size_t i = 0; i < _elemDef.size(); i++)
        _elemDef[i]->SetText(Rules::ElementDefenceValue(i, info));
}

void ZelkW5InspectWin::FillEquip(const Info& info, const Equip& equip)
{
    const int32_t profession = info ? Rules::ProfessionText(info->Work) : -1;
    _name->SetText(info ? info->Name : "");
    _lvl->SetText(info ? std::to_string(info->Level) : "");
    _cls->SetText(profession == -1 ? "" : ZelkNoticeOut::T(uint32_t(profession)));
    _symbol->SetSprite(info ? ZelkW5ClassSymbol::Of(info->Work) : nullptr);
    _symbol->SetEnabled(bool(_symbol->Sprite()));

    const auto ids = Rules::CellIds(equip);
    // Positions come from the layout's columns and must stay below Cells, as at throws for
    // anything beyond.
    for (const auto& [position, cell] : _cells)
        SetCell(cell, ids.at(size_t(position)), false);
    const auto pets = Rules::PetCells(equip);
    for (size_t i = 0; i < pets.size(); i++)
        SetCell(_pets[i], pets[i].Id, pets[i].Locked);
}

void ZelkW5InspectWin::SetCell(const Cell& cell, uint32_t id, bool locked)
{
    const bool filled = Rules::Filled(id);
    const auto picture = filled ? Items::ZelkItemDb::Icon(int32_t(id), true) : nullptr;
    cell.Slot->icon->SetSprite(picture);
    cell.Slot->icon->SetColor(Color());
    cell.Slot->icon->SetEnabled(bool(picture));
    cell.Slot->ItemState(!filled, {}, locked, false);
    // The silhouette is for a cell that is empty and open. A locked pet cell shows its lock
    // instead, and an item without an icon shows neither picture, since its cell still counts as
    // filled.
    cell.Silhouette->SetEnabled(!filled && !locked && cell.Silhouette->Sprite());
    if (cell.Lock)
        cell.Lock->SetEnabled(locked && cell.Lock->Sprite());
}

void ZelkW5InspectWin::MouseOn(int32_t panel, int32_t x, const Ref<Box>& rect)
{
    // The hover is set before the question goes out, so that OnItem recognises the cell however
    // soon the answer comes.
    _hover = {panel, x};
    _hoverRect = rect;
    if (ZelkPlayerInfo* module = PlayerInfo())
        if (panel == Items::ZelkPanels::HousecarlEquip ? Rules::AsksPet(x) : Rules::AsksEquip(module->InspectEquip, x))
            module->QueryItem(panel, x);
    // An item asked for earlier shows at once from the stored answers; with none stored, this
    // hides the tip of the cell before.
    ShowTip();
}

void ZelkW5InspectWin::MouseOff(int32_t panel, int32_t x)
{
    // Moving from one cell to the next may report the new one before the old one is left. The late
    // leave doesn't match the hover and must not take away the new tip.
    if (_hover != std::pair(panel, x))
        return;
    _hover = {-1, -1};
    HideTip();
}

void ZelkW5InspectWin::OnItem(int32_t panel, int32_t x, const Rules::Details& item)
{
    // Stored even if the pointer has moved on, so the next hover over that cell has its tip at
    // once.
    Model.Items[{panel, x}] = item;
    if (_hover == std::pair(panel, x))
        ShowTip();
}

void ZelkW5InspectWin::ShowTip()
{
    const Rules::Details* details = PlayerInfo() ? Model.TipOf(PlayerInfo()->InspectEquip, _hover.first, _hover.second) : nullptr;
    if (!details || !_host->Ui->Items || !_hoverRect)
        return HideTip();
    _host->Ui->Items->ShowItemTip(Items::ZelkItem::From(*details), _hoverRect, Win, true, {});
    TipShown = true;
}

void ZelkW5InspectWin::HideTip()
{
    // Asks for hiding just if this window has put up a tip, and clears the flag first so that a
    // repeated call does nothing.
    if (std::exchange(TipShown, false) && _host && _host->Ui && _host->Ui->Items)
        _host->Ui->Items->HideItemTip(Win);
}

std::string ZelkW5InspectWin::NameShown() const { return _name->Text(); }
std::string ZelkW5InspectWin::ClassShown() const { return _cls->Text(); }
std::string ZelkW5InspectWin::LevelShown() const { return _lvl->Text(); }
// An index that isn't there throws here and in the pet getters, unlike the lookups by key or
// position, which test first.
std::string ZelkW5InspectWin::ElemDefShown(size_t i) const { return _elemDef.at(i)->Text(); }
std::string ZelkW5InspectWin::PetState(size_t i) const { return _pets.at(i).Slot->State; }
Ref<Box> ZelkW5InspectWin::PetRect(size_t i) const { return _pets.at(i).Slot->Rect(); }
bool ZelkW5InspectWin::PetLockShown(size_t i) const { return _pets.at(i).Lock->Enabled(); }
bool ZelkW5InspectWin::PetBackShown(size_t i) const { return _pets.at(i).Silhouette->Enabled(); }
Ref<Box> ZelkW5InspectWin::CellRect(int32_t position) const
{
    return _cells.contains(position) ? _cells.at(position).Slot->Rect() : nullptr;
}
bool ZelkW5InspectWin::SilhouetteShown(int32_t position) const
{
    return _cells.contains(position) && _cells.at(position).Silhouette->Enabled();
}

std::optional<std::string> ZelkW5InspectWin::AttrShown(std::string_view key) const
{
    return _attr.contains(key) ? std::optional(_attr.at(key)->Text()) : std::nullopt;
}

std::optional<std::string> ZelkW5InspectWin::CellState(int32_t position) const
{
    return _cells.contains(position) ? std::optional(_cells.at(position).Slot->State) : std::nullopt;
}

std::shared_ptr<Sprite> ZelkW5InspectWin::CellIcon(int32_t position) const
{
    if (!_cells.contains(position))
        return nullptr;
    // Gives the picture that the cell shows: the silhouette while that is enabled, otherwise the
    // item's icon, which is null for an empty cell.
    return (SilhouetteShown(position) ? _cells.at(position).Silhouette : _cells.at(position).Slot->icon)->Sprite();
}

}
