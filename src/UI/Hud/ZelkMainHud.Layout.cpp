// Places the five dialogs, and finds their controls.
#include "UI/Hud/ZelkMainHud.h"
#include "Base/Log.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkQuickDrop.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr Color Black{0, 0, 0};

/// How a text of a dialog differs from its layout.
struct TextLook {
    // Has no default: a look that leaves it out would set the font size to 0.
    float Size;
    std::optional<Align> Alignment = {};
    std::optional<Color> Tint = {};
    float Outline = 0;
    std::optional<Engine::Rect> At = {};    // from the upper left corner
};

// Looks the text up by name, changes it and returns it, so a caller can style a control and keep
// it in one step. A layout without that text gives an unset label, which later writes skip.
// Alignment and tint left out of the look stay as the layout has them.
Ref<Label> Restyled(ZelkUiWindow& window, std::string_view name, const TextLook& look)
{
    const Ref<Label> label = window.Text(name);
    if (!label)
        return {};
    label->SetFontSize(look.Size);
    label->SetAlign(look.Alignment.value_or(label->Style().Align));
    label->SetColor(look.Tint.value_or(label->Color()));
    if (look.Outline > 0)
        label->SetOutline(look.Outline, Black);
    // A text given its own place is also switched on. Without At, its place and its visibility
    // stay as the layout left them.
    if (look.At) {
        window.Place(name, look.At->X, look.At->Y, look.At->Width, look.At->Height);
        window.Show(name, true);
    }
    return label;
}

}

const UiPart legacyMainHudPart =
    OnCanvas<ZelkMainHud>(70, [](ZelkGameUi& ui) { ui.MainHud = ZelkMainHud::Build(ui.canvas, ui.client); });

// Places the dialogs first, then wires them, because the Wire methods search the placed windows
// for their controls. Returns an unset Ref when the layouts are missing, and Active is then left
// alone.
Ref<ZelkMainHud> ZelkMainHud::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // One layout stands for the whole set here; the other four are not tested, so each of them can
    // still turn out unset below.
    if (!ZelkLayouts::Exists("NUI_PLAYERSTATE")) {
        Base::Log::Info("[ZELK-UI] içe aktarılan HUD pencereleri yok; geçici HUD kalıyor");
        return {};
    }
    const Ref<Box> root = Stretch("AnaHUD", &canvas->Box());
    root->MyNode().SetSiblingIndex(1);
    const Ref<ZelkMainHud> hud = root->Add<ZelkMainHud>();
    hud->_client = client;
    // The first two numbers are the anchor, the last two the offset from it, with y growing
    // upwards: 0, 1, 6, -4 is 6 to the right of and 4 below the upper left corner.
    hud->PlayerState = Place(root, "NUI_PLAYERSTATE", 0, 1, 6, -4);
    hud->Radar = Place(root, "SmallRadarDlg", 1, 1, 0, 0);
    hud->QuickBar = Place(root, "NUI_QUICKBAR_BigDlg", 0.5f, 0, 0, 0);
    hud->Target = Place(root, "QX_Monster_Look", 0.5f, 1, 0, -10);
    hud->ActivityTips = Place(root, "NUI_ActivityAndTask_Tips", 1, 1, -4, -250);

    // Runs before the wiring, so it reaches the labels that came with the layouts; those that the
    // wiring creates, such as the key digits of the quick slots, are not among them.
    if (const auto& font = Game::ZelkLabel::Font())
        for (const Ref<Label>& label : root->MyNode().All<Label>(true))
            label->SetFont(font);
    hud->WirePlayer();
    hud->WireRadar();
    hud->WireQuickBar();
    hud->WireTarget();
    hud->QuestTrace = ZelkQuestTrace::Build(hud->ActivityTips);
    hud->MoveDebugText(76);
    // The chat is only ever raised and keeps its x. With a bar 120 high the lower limit is 124: a
    // chat at 30 goes up to 124, one at 200 stays.
    if (const Ref<ZelkChatBox> chat = ZelkChatBox::Current; chat && hud->QuickBar) {    // it ends above the bar
        const Vec2 at = chat->Panel->Position();
        chat->Panel->SetPosition({at.X, std::max(at.Y, hud->QuickBar->Rect().Height() + 4)});
    }
    // Without a client the windows show at once. With one they wait until the player's own unit
    // exists, and LateUpdate keeps to the same rule.
    hud->ShowWindows(!client || client->Self);
    Active = true;
    return hud;
}

Ref<ZelkUiWindow> ZelkMainHud::Place(const Ref<Box>& root, std::string_view layout, float x, float y, float dx, float dy)
{
    return ZelkLayouts::Place(root, layout, {x, y}, {dx, dy});
}

void ZelkMainHud::WirePlayer()
{
    // Without this dialog the gauges, the name and the digits stay unset, and the buff strip is
    // not built either.
    if (!PlayerState)
        return;
    ZelkUiWindow& window = *PlayerState;
    _name = Restyled(window, "Label_Name", {.Size = 15, .Alignment = Align::MidlineLeft});
    // Assigning a new Gauge also empties its Shown, so the first values are written whatever they
    // are.
    _hp = {window.Bar("PB_HP"), Restyled(window, "LABEL_HP", {.Size = 11, .Outline = 0.2f, .At = {{133, 61, 200, 12}}})};
    _mp = {window.Bar("PB_MP"), Restyled(window, "LABEL_MP", {.Size = 11, .Outline = 0.2f, .At = {{118, 76, 200, 11}}})};
    // The index is the digit itself: NUI_PIC_LEVEL_1_7 ends up in _digits[7], which is how
    // SetLevel picks its pictures.
    for (size_t digit = 0; digit < _digits.size(); digit++)
        _digits[digit] = window.SpriteOf(Base::Format("NUI_PIC_LEVEL_1_{0}", digit));
    for (const char* name : {"FPS", "FPS_NORMAL", "FPS_BAD", "PICAUTOHP", "PICAUTOMP", "BnOpenPetDlg"})
        window.Show(name, false);
    // Hidden until SetLevel has chosen the slots that the number of digits calls for.
    for (const char* name : LevelSlots)
        window.Show(name, false);
    // Filled once here; RefreshValues has no value for it.
    if (const Ref<ZelkUiBar> third = window.Bar("PB_TP"))
        third->Set(1);
    Buffs = ZelkBuffStrip::Build(BoxOf(this), {110, -130});
}

void ZelkMainHud::WireRadar()
{
    if (!Radar)
        return;
    _map = Restyled(*Radar, "mapName", {.Size = 13, .Tint = Color::Of(242, 230, 200)});
    _coord = Restyled(*Radar, "zuobiao_txt", {.Size = 12, .Alignment = Align::MidlineRight});
    for (const char* name : {"LockEyeBn", "FreeEyeBn", "FollowEyeBn"})
        Radar->Show(name, false);
    const Ref<Box> picture = Radar->Get("RadarDlgViewPic");
    if (!picture)
        return;
    picture->MyNode().SetSiblingIndex(1);
    const Ref<ZelkMainHud> hud = this;    // the picture may be lent to another HUD, and outlive this one by a frame
    // The view asks these three for the map, the position and the camera's direction instead of
    // storing them. Without a client, map and position come from Preview; the position also does
    // so while a client has no unit yet. Without a camera the direction is 0.
    RadarView = ZelkRadarView::Build(
        picture,
        [hud]() -> std::string_view {
            return !hud ? std::string_view() : hud->_client ? hud->_client->MapName : hud->_previewMap;
        },
        [hud] { return !hud                                 ? Vec2()
                       : hud->_client && hud->_client->Self ? hud->_client->Self->Pos2()
                                                            : hud->_previewPos; },
        [client = _client] { return client && client->cam ? client->cam->MyNode().WorldRotation().Yaw() : 0; });
}

void ZelkMainHud::WireQuickBar()
{
    if (!QuickBar)
        return;
    // PRO_EXP0 to PRO_EXP9 are ten pieces of one long bar; ShowExpFraction shares the progress out
    // among them from the first to the last.
    for (size_t i = 0; i < _expBars.size(); i++)
        _expBars[i] = QuickBar->Bar(Base::Format("PRO_EXP{0}", i));
    QuickBar->Show("YELLOW", false);
    QuickBar->Show("RED", false);
    _exp = Restyled(*QuickBar, "EXP_LABLE",
                    {.Size = 10, .Tint = Color::Of(255, 240, 176), .Outline = 0.25f, .At = {{103, 52, 844, 13}}});
    for (int32_t i = 0; i < int32_t(_quick.size()); i++)
        WireQuickSlot(i);
    // A click only writes a line to the log. The handler holds the client itself and not this HUD,
    // so it needs nothing from here when it runs.
    for (const PlayerAction* const action : PlayerAction::In(ActionMenu::Main))
        ZelkLayouts::OnClick(QuickBar, action->Row.Name, [client = _client, action] {
            if (client)
                client->AddLog(Base::Format("menü {0}: {1} (sonraki adımda)", action->UsualLetter(), action->Title()));
        });
}

void ZelkMainHud::WireQuickSlot(int32_t index)
{
    const Ref<Box> cell = QuickBar->Get(Base::Format("ICON_{0}", index));
    // The slot then keeps an unset Icon, which RefreshQuickBar takes as the sign to pass over it.
    if (!cell)
        return;
    const Ref<Image> icon = Icon(cell, nullptr);
    // Off until RefreshQuickBar finds a picture for it. QuickIcon reads the same flag to tell an
    // empty slot.
    icon->SetEnabled(false);

    const Ref<Box> touch = Stretch("Dokun", cell);
    Img(touch, Color{0, 0, 0, 0.01f});
    // PressQuickSlot does nothing while the pointer carries an item or an action. If the drop
    // handler came first and emptied the pointer, the same click would also press the slot.
    MakeClickable(touch, [this, index] { PressQuickSlot(index); });    // first: it must still see what hangs on the pointer
    touch->Add<ZelkQuickDrop>()->index = index;

    _quick[size_t(index)] = {icon, CooldownShade(cell, {0, 0, 0, 0.6f})};
    // Labels the slots like the number row: index 0 reads 1, index 8 reads 9 and index 9 reads 0.
    ZelkUiKit::Text(TL("Tus", cell, 2, 1, 16, 14), Base::ToText((index + 1) % 10), 11, {1, 1, 1, 0.85f}, Align::TopLeft)
        ->SetOutline(0.25f, Black);
}

void ZelkMainHud::WireTarget()
{
    if (!Target)
        return;
    Target->MyNode().SetScale(1.4f);
    _targetName = Restyled(*Target, "Label_Name", {.Size = 12, .Alignment = Align::Midline, .Tint = Game::ZelkLabel::MonsterRed});
    // UpdateTarget shows it once there is a target; ShowWindows leaves this window out.
    Target->MyNode().SetActive(false);
}

void ZelkMainHud::MoveDebugText(float raiseHint) const
{
    const Ref<Game::ZelkHud> debug = MyNode().FindAbove<Game::ZelkHud>();
    // The status text gets a fixed place, but the hint is moved relative to where it stands. A
    // second call therefore has to pass 0, as LateUpdate does, or the hint would climb again.
    if (debug && debug->status)
        debug->status->Box().SetPosition({430, -100});
    if (debug && debug->hint)
        debug->hint->Box().SetPosition(debug->hint->Box().Position() + Vec2{0, raiseHint});
}

}
