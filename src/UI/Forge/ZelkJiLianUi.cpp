/*
 * Shows up to four soul vessels with their waking time and lets the player place, take out and
 * wake them. Module events and clicks only mark the window dirty or store a text; Refresh then has
 * Draw read each visible slot from the module anew. Requests go to the module, and Tell records
 * and logs a refusal. Once ZelkW5CimeliaUi exists, opening and hit tests are passed on to it, and
 * this window neither takes bag items nor announces awakenings.
 */
#include "UI/Forge/ZelkJiLianUi.h"

#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/Services/ZelkW5QianKunUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;

namespace {

constexpr Color RuleColor{0.15f, 0.12f, 0.1f, 0.6f}, ChosenColor{0.55f, 0.4f, 0.15f, 0.6f};

// The claim exists before the window does, so both callbacks answer false while Instance is unset.
const ZelkItemClaim jiLianClaim(
    ZelkItemClaim::JiLian, [](ZelkItemCell& cell) { return ZelkJiLianUi::Instance && ZelkJiLianUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkJiLianUi::Instance && ZelkJiLianUi::Instance->Takes(cell); });

const PlayerAction jiLianAction({.Place = 170,
                                 .Menu = ActionMenu::Main,
                                 .Name = "BN_FUNC_1",
                                 .Letter = "N",
                                 .Text = "W5.TIP.PANGU",
                                 .Do = [](ZelkGameUi& ui) {
                                     constexpr uint32_t notWhileDead = 7810;
                                     // A dead player gets the notice instead of the toggle, so
                                     // this action does not close an open window either. Without a
                                     // client or combat module the check is passed over.
                                     if (ui.client && ui.client->combat && ui.client->combat->Dead())
                                         ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "pangu", ZelkNoticeOut::T(notWhileDead),
                                                             "7810:F2-D1.OLU");
                                     else if (ui.JiLian)
                                         ui.JiLian->Toggle();
                                 }});

std::string NameOf(const Items::ItemPtr& item) { return ZelkUiKit::ItemName(item).Shown(); }

// The cases are tried in order: no item, still waking, awake. Whether the slot is unlocked matters
// only for an empty one.
Markup Describe(const JiLian::ZelkJiLianSlot& slot)
{
    if (!slot.Item)
        return slot.Unlocked ? ZelkUiKit::Own(Markup("<color=#999>boş — çantada ruh kabına sağ tıkla</color>"))
                             : ZelkUiKit::Own(Markup("<color=#777>kilitli yuva</color>"));
    const Markup name = ZelkUiKit::ItemName(slot.Item);
    if (!slot.Awakened)
        return ZelkUiKit::Own(Markup("<b>{0}</b>\n<size=90%>uyanıyor · {1}</size>"))
            .With(name, slot.Remaining < 0 ? ZelkUiText::T("süre bekleniyor")
                                           : ZelkUiText::T("{0} kaldı", ZelkJiLianUi::TimeText(slot.Remaining)));
    std::vector<std::string> effects;
    // An effect with id 12 and value 5 is listed as "#12 +5", for the id is all that is shown of
    // it.
    for (const auto& effect : slot.Effects)
        effects.push_back(Format("#{0} +{1:0}", effect.Id, effect.Value));
    return ZelkUiKit::Own(
               Markup("<b>{0}</b> <color=#5FE05F>uyandı</color>\n<size=90%><color=#aaa>{1} ek etki: {2}</color></size>"))
        .With(name, effects.size(), Base::Join(effects, ", "));
}

}

ZelkJiLianUi::ZelkJiLianUi()
    : _module(JiLian, [this](Module& module) {
          // Slot and flag changes only mark the window dirty, so several in a row need not redraw
          // it several times.
          const auto redraw = [this] { MarkDirty(); };
          return AllOf(module.SlotsChanged.Subscribe(redraw), module.FlagsChanged.Subscribe(redraw),
                       module.Awakened.Subscribe(std::bind_front(&ZelkJiLianUi::OnAwakened, this)),
                       module.PlaceRejected.Subscribe([this](const ItemPtr& item, int32_t) {
                           // This refusal arrives as an event after Place has returned, so it
                           // cannot pass through Tell and is stored here.
                           LastReason = NameOf(item) + " yuvaya konamadı (sunucu reddetti)";
                       }));
      })
{}

const UiPart legacyJiLianPart =
    OnCanvas<ZelkJiLianUi>(400, [](ZelkGameUi& ui) { ui.JiLian = ZelkJiLianUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkJiLianUi> ZelkJiLianUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    const Ref<ZelkJiLianUi> ui = Instance = Hold<ZelkJiLianUi>("Ruhlandirma", canvas, client);
    // The button handlers capture the bare pointer, so that the buttons, which belong to the
    // window, do not hold a counted reference back to it.
    ZelkJiLianUi* const self = ui.Get();
    ui->_bag = bag;
    // The remaining time and the bars change without any event, so the window is also refreshed
    // four times a second.
    ui->RefreshEvery(0.25f);
    ui->UsePanel("RuhlandirmaPenceresi", {1, 0.5f}, {-470, 30}, {380, 420});
    ui->Title = ZelkUiKit::Text(ZelkUiKit::Rect("Baslik", ui->Win, {0, 1}, {1, 1}, {0.5f, 1}, {0, -10}, {0, 24}),
                                "RUH KABI UYANDIRMA", 17, ZelkUiKit::OptionColor, Align::Center);
    ZelkUiKit::PlacedButton(ui->Win, "Kapat", {{1, 1}, {-8, -8}, {66, 22}}, [self] { self->Toggle(); });
    // Rows are added in slot order; Draw, Select and TakeOut all depend on row k standing for slot
    // k.
    for (int32_t k = 0; k < RowCount; k++)
        ui->_rows.push_back(ui->BuildRow(k));
    ZelkUiKit::PlacedButton(ui->Win, "Uyandır", {{1, 0}, {-14, 12}, {110, 26}}, [self] { self->RollSelected(); });
    ui->_info = ZelkUiKit::Text(ZelkUiKit::Rect("Bilgi", ui->Win, {0, 0}, {1, 0}, {0, 0}, {14, 10}, {-150, 34}), "", 11,
                                {0.7f, 0.7f, 0.7f}, Align::TopLeft);
    ZelkPanelWindowKit::UseGameFont(&ui->Win->MyNode());
    return ui;
}

ZelkJiLianUi::Row ZelkJiLianUi::BuildRow(int32_t k)
{
    using ZelkUiKit::Rect;
    const auto plain = [](const Ref<Box>& box, const Color& color) { return ZelkUiKit::Panel(box, color, /*frame*/ false); };
    // Rows are 60 high at a pitch of 66, which leaves gaps of 6. Row 3 starts at -242 and ends at
    // -302, so the button and the info line fit below it in the 420 high panel.
    const Ref<Box> box = Rect(Format("Yuva{0}", k), Win, {0, 1}, {1, 1}, {0.5f, 1}, {0, -44 - 66 * float(k)}, {-24, 60});
    const Ref<Box> cell = Rect("Hucre", box, {0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {6, 0}, {48, 48});
    const Ref<Box> bar = Rect("Cubuk", box, {0, 0}, {1, 0}, {0, 0}, {62, 6}, {-70, 8});
    // The values follow the order of Row's members: Ground, Icon, Fill, Text. Fill starts with no
    // width, and Draw widens it through its right anchor.
    const Row row{
        plain(box, RuleColor), Drawn(ZelkUiKit::Stretch("Simge", cell, 3, 3, 3, 3), nullptr),
        Rect("Dolgu", bar, {0, 0}, {0, 1}, {0, 0.5f}, {}, {}),
        ZelkUiKit::Text(Rect("Yazi", box, {0, 0}, {1, 1}, {0, 1}, {62, -2}, {-70, -16}), "", 12, Color(), Align::TopLeft)};
    row.Icon->SetKeepsAspect(true);
    plain(cell, {0.05f, 0.05f, 0.05f, 0.8f});
    plain(bar, {0, 0, 0, 0.6f});
    plain(row.Fill, {0.5f, 0.75f, 1, 0.9f});

    const Ref<Button> button = box->Add<Button>();
    // Draw colours the ground to mark the selected row, so the button must not tint it as well.
    button->SetTransition(Selectable::Transition::None);
    button->Clicked.Add([this, k] { Select(k); });
    // The left button selects a row, the right one sends its vessel back to the bag.
    box->Add<ZelkClickRelay>()->onRight = [this, k] { TakeOut(k); };
    return row;
}

ZelkJiLianUi::Module* ZelkJiLianUi::JiLian() { return Systems::Running<JiLian::ZelkJiLian>(); }

// Below a minute the seconds are rounded up, so 0.4 gives "1 sn" and 59.2 gives "60 sn". From a
// minute on, 125 gives "2 dk 05 sn". A negative time gives an empty text.
std::string ZelkJiLianUi::TimeText(float seconds)
{
    const int32_t whole = Base::ToInt(seconds);
    return seconds < 0    ? ""
           : seconds < 60 ? ZelkUiText::T("{0} sn", Base::ToInt(std::ceil(seconds)))
                          : ZelkUiText::T("{0} dk {1:00} sn", whole / 60, whole % 60);
}

bool ZelkJiLianUi::Open() const
{
    // With the other window there, open means that one is shown, whatever the state of this one.
    return ZelkW5CimeliaUi::Instance ? ZelkW5CimeliaUi::Instance->Shown() : ZelkLegacyWindow::Open();
}

void ZelkJiLianUi::Toggle()
{
    // Worked out before ShowWin, which changes what Open() answers. It is false whenever the other
    // window exists, so this one is then hidden and only that one is toggled.
    const bool opens = !ZelkW5CimeliaUi::Instance && !Open();
    ShowWin(opens);
    if (ZelkW5CimeliaUi::Instance)
        ZelkW5CimeliaUi::Instance->Toggle();
    if (!opens)
        return;
    // Reached only when this window has just opened: the module is told, and the bag comes up so
    // that vessels can be picked from it.
    if (JiLian())
        Tell(JiLian()->Open());
    if (_bag)
        _bag->OpenBag();
}

std::vector<Ref<Box>> ZelkJiLianUi::HitPanels() const
{
    // The panels of ZelkW5QianKunUi count as this window's own, in addition to those of whichever
    // of the two furnace windows is in use.
    std::vector<Ref<Box>> panels = ZelkW5QianKunUi::Instance ? ZelkW5QianKunUi::Instance->HitPanels() : std::vector<Ref<Box>>();
    for (const Ref<Box>& panel :
         ZelkW5CimeliaUi::Instance ? ZelkW5CimeliaUi::Instance->HitPanels() : ZelkLegacyWindow::HitPanels())
        panels.push_back(panel);
    return panels;
}

bool ZelkJiLianUi::Takes(const ZelkItemCell& cell) const
{
    return !ZelkW5CimeliaUi::Instance && Open() && cell.panel == Items::ZelkPanels::Bag;
}

bool ZelkJiLianUi::HandleUse(const ZelkItemCell& cell)
{
    // False leaves the cell to others; an empty cell that this window takes is still reported as
    // handled.
    if (!Takes(cell))
        return false;
    if (const ItemPtr item = cell.Item())
        Put(item);
    return true;
}

void ZelkJiLianUi::Put(const ItemPtr& item)
{
    if (JiLian())
        Tell(JiLian()->Place(item, -1, RowCount));
}

// The answer is true when there was a refusal, and TakeOut relies on that. A success leaves the
// previous LastReason in place.
bool ZelkJiLianUi::Tell(const Base::Refusal& refusal)
{
    if (refusal)
        LastReason = refusal.Why();
    return ZelkNotice::Log("jilian", refusal);
}

void ZelkJiLianUi::TakeOut(int32_t row)
{
    // Without a module the item is null, and that alone keeps the next line from dereferencing
    // JiLian().
    const ItemPtr item = JiLian() ? JiLian()->Slot(row).Item : nullptr;
    if (item && !Tell(JiLian()->TakeOut(item)))
        LastResult = ZelkUiText::T("{0} çantaya alındı", NameOf(item));
}

void ZelkJiLianUi::RollSelected()
{
    const ItemPtr item = JiLian() ? JiLian()->Slot(Selected).Item : nullptr;
    // The same holds here: Roll is reached only with an item. An empty slot and a missing module
    // both end in the "yuva boş" refusal.
    Tell(item ? JiLian()->Roll(item) : "yuva boş");
}

void ZelkJiLianUi::OnAwakened(const ItemPtr& item)
{
    if (!item || ZelkW5CimeliaUi::Instance)
        return;
    // Set before the chat line, which quotes it: a vessel with three effects gives "… uyandı (3 ek
    // etki)" here and the same text after "Ruh kabı:" in the chat.
    LastResult = ZelkUiText::T("{0} uyandı ({1} ek etki)", NameOf(item), Module::EffectsOf(item).size());
    if (ZelkChatBox::Current)
        ZelkChatBox::Current->AddSystem(ZelkUiText::T("Ruh kabı: {0}", LastResult));
}

void ZelkJiLianUi::Update()
{
    // The follower goes first, so the base update finds the subscriptions on the present module.
    _module.Now();
    ZelkLegacyWindow::Update();
}

void ZelkJiLianUi::Refresh()
{
    // With no module the rows stay as they were last drawn.
    if (const Module* const module = JiLian())
        Draw(*module);
}

void ZelkJiLianUi::Select(int32_t row)
{
    Selected = row;
    MarkDirty();
}

void ZelkJiLianUi::Draw(const Module& module)
{
    // With 2 hatch slots rows 0 and 1 show, with 9 all four. A count below 1 also shows all four,
    // so the window is not left without rows.
    const int32_t shown = module.HatchSlots() >= 1 ? std::min(module.HatchSlots(), RowCount) : RowCount;
    SlotsText.clear();
    for (int32_t k = 0; k < RowCount; k++) {
        const Row& row = _rows[size_t(k)];
        // The whole row hangs under Ground's node, so switching that off hides it. Hidden rows get
        // no entry in SlotsText.
        row.Ground->MyNode().SetActive(k < shown);
        if (k >= shown)
            continue;
        const auto slot = module.Slot(k);
        row.Ground->SetColor(k == Selected ? ChosenColor : RuleColor);
        SetDrawn(row.Icon, slot.Item ? slot.Item->Icon() : nullptr);
        // The right anchor is the share of the bar that is filled: a progress of 0.25 fills a
        // quarter. The clamp keeps the fill inside the bar.
        row.Fill->SetAnchors({0, 0}, {std::clamp(slot.Progress(), 0.0f, 1.0f), 1});
        row.Text->SetText(Describe(slot));
        // Awakened is asked first, since an awakened slot holds an item too; a waking vessel in
        // row 0 gives "0:uyanıyor".
        SlotsText += Format("{0}:{1}\n", k, slot.Awakened ? "uyandı" : slot.Item ? "uyanıyor" : "boş");
    }
    // The warning stands in front of the text and does not replace it. Until there is a
    // LastResult, the text is the standing hint.
    _info->SetText(
        (module.WakeFlag() == false ? ZelkUiKit::Own(Markup("<color=#E07060>Uyandırma henüz açılmadı (görev 20252).</color> "))
                                    : Markup())
        + Markup::Plain(ZelkUiText::T(
            LastResult.empty() ? "Süre bitince ruh kabı kendiliğinden uyanır. Yuvaya sağ tık: çantaya al." : LastResult)));
}

}
