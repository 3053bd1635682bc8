/*
 * Drives the skill window tick by tick and fills its list and detail text. Tick follows the open
 * state of _legacy and, when a refresh is due, collects the slots of the current tab, repairs the
 * selection and redraws rows, cards, experience and money. Events from the skills merely mark
 * _refresh, so many changes between two ticks share one redraw, while Select draws without waiting
 * for it. Rows carry slot indices that are resolved through SlotAt, with SuicideRow as the entry
 * that has no slot.
 */
#include "UI/Character/ZelkW5SkillWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkSuicide.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Hud/ZelkW5Suicide.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Skills::ZelkSkills;
namespace Skin = ZelkW5Skin;

namespace {

const UiPart skillPart = OnWindows<ZelkW5SkillWin>(ZelkW5Windows::Place::Skill);

const ZelkW5SkillWin::Slot* SlotAt(int32_t index) { return ZelkSkills::Instance ? ZelkSkills::Instance->Slot(index) : nullptr; }

}

ZelkW5SkillWin::ZelkW5SkillWin()
    : _sk([] { return ZelkSkills::Instance.Get(); },
          [this](ZelkSkills& skills) {
              return AllOf(skills.ListChanged.Subscribe([this] { _refresh.Mark(); }),
                           skills.SlotChanged.Subscribe([this](Slot&) { _refresh.Mark(); }));
          })
{}

std::unique_ptr<ZelkW5SkillWin> ZelkW5SkillWin::Build(ZelkW5Windows& host)
{
    return host.Ui ? Create(host.Scaled, host.Ui->Skills, &host) : nullptr;
}

Ref<Box> ZelkW5SkillWin::HitRect() const { return Win->IsOpen() ? Win->Rect() : nullptr; }
bool ZelkW5SkillWin::OnClassTab() const { return Tabs->Selected == 0; }
const ZelkW5SkillWin::Slot* ZelkW5SkillWin::Sel() const { return SlotAt(Selected); }
std::string ZelkW5SkillWin::ExpShown() const { return _exp->Text(); }
std::string ZelkW5SkillWin::DetailShown() const { return _desc->Text(); }

void ZelkW5SkillWin::Tick()
{
    ZelkW5Suicide::Ensure();
    // Called for its effect ahead of the early return, so it runs while the window is closed too.
    _sk.Now();
    const bool isOpen = _legacy && _legacy->Open();
    Win->Follow(isOpen);
    // exchange stores the new state and returns the old one, so OnOpened runs once, on the change
    // from closed to open.
    if (!std::exchange(_wasOpen, isOpen) && isOpen)
        OnOpened();
    if (!isOpen || !_refresh.Due())
        return Engine::Rest();

    Collect();
    // A selection that is still listed survives the refresh; otherwise the first row takes over.
    // If that row is the action, the max turns its -14 into -1, since there is no slot to select.
    if (Selected < 0 || !std::ranges::count(_listed, Selected))
        Selected = _listed.empty() ? -1 : std::max(_listed.front(), -1);
    FillList();
    FillDetail();
    _exp->SetText(ZelkSkillUi::StripExp(_legacy->client ? _legacy->client->combat : nullptr));
    Money->Set(MoneyAll());
}

// Runs inside Tick before the refresh is tested. Marking it here lets the same tick fill the
// window, and the cleared selection then falls on the first class skill.
void ZelkW5SkillWin::OnOpened()
{
    Tabs->Select(0, false);
    Selected = -1;
    _refresh.Mark();
    Skin::Centre(Win);
    Win->BringToFront();
}

void ZelkW5SkillWin::Collect()
{
    constexpr int32_t classSlots = 48, unlistedSkill = 1000006;
    _listed.clear();
    if (!ZelkSkills::Instance)
        return;
    if (OnClassTab()) {
        for (const Slot* slot : ZelkSkills::Instance->ListedSlots())
            if (slot->Index < classSlots && slot->Row->page == 0 && slot->Def)
                _listed.push_back(slot->Index);
        // The sort is stable, so skills with the same uiPos keep the order of ListedSlots.
        return void(std::ranges::stable_sort(_listed, {}, [](int32_t index) { return SlotAt(index)->Row->uiPos; }));
    }
    // Here the order of OtherOrder is the order on screen, so nothing is sorted.
    for (const int32_t index : OtherOrder)
        if (SlotAt(index)->SkillId != unlistedSkill && SlotAt(index)->Icon())
            _listed.push_back(index);
    // The action goes last; TestClickSuicide relies on that when it clicks the final row.
    if (ZelkW5Suicide::Icon())
        _listed.push_back(SuicideRow);
}

void ZelkW5SkillWin::Select(int32_t slot)
{
    Selected = slot;
    _legacy->Select(slot);
    FillList();
    FillDetail();
}

void ZelkW5SkillWin::ClickRow(size_t i)
{
    // The action is picked up on the cursor and leaves the selection as it was. The index is read
    // at the time of the click, since rows are reused for other skills.
    if (_rows[i].index == SuicideRow)
        ZelkCursorItem::TakeAction(Game::ZelkSuicide::ActionType);
    else
        Select(_rows[i].index);
}

void ZelkW5SkillWin::TestClickSuicide()
{
    if (ListsSuicide())
        ClickRow(_listed.size() - 1);
}

Markup ZelkW5SkillWin::SkillTip(const Slot* slot, bool withNext) const
{
    return slot ? SkillTexts::Tip(*slot, SkillTexts::Means::Now(), withNext, OnClassTab()) : Markup();
}

Markup ZelkW5SkillWin::RowTip(size_t i) const
{
    return _rows[i].index == SuicideRow ? SkillTexts::Colorize(ZelkW5Suicide::Tip()) : SkillTip(SlotAt(_rows[i].index), true);
}

void ZelkW5SkillWin::FillList()
{
    // Rows are added but not removed: after a longer list the surplus ones are just switched off
    // below and wait for reuse.
    while (_rows.size() < _listed.size())
        _rows.push_back(BuildRow(_rows.size()));
    // Taken once for the whole list, so that all rows are judged by the same level and money.
    const SkillTexts::Means means = SkillTexts::Means::Now();
    for (size_t i = 0; i < _rows.size(); i++) {
        _rows[i].rect->SetActive(i < _listed.size());
        if (i >= _listed.size())
            continue;
        _rows[i].index = _listed[i];
        FillRow(_rows[i], i % 2 == 1, means);
    }
    // Nine rows need 9 * 64 + 4 = 580.
    _content->SetHeight(RowH * float(_listed.size()) + 4);
}

void ZelkW5SkillWin::FillRow(RowView& row, bool isOdd, const SkillTexts::Means& means) const
{
    const Slot* slot = SlotAt(row.index);    // null for the action
    // For the action slot is null, which makes each of these flags false, so the lines below need
    // no further test for it.
    const bool isSelected = slot && row.index == Selected, isOfClass = slot && OnClassTab();
    const int32_t level = isOfClass ? slot->DisplayLevel() : 0;
    // Dim means a class skill with no level that cannot be learnt now either.
    const bool isLearnable = isOfClass && SkillTexts::Learnable(*slot, means), isDim = isOfClass && level < 1 && !isLearnable;

    Image& icon = *row.slot->icon;
    if (slot) {
        ZelkSkillRow::ShowIcon(icon, slot->SkillId, std::max(slot->Level, 0), slot->Learned());
    } else {
        icon.SetSprite(ZelkW5Suicide::Icon());
        // Resets the tint that a skill may have left on this row's icon. The alpha is set
        // afterwards because it builds on the colour chosen in either branch.
        icon.SetColor({});
        icon.SetEnabled(true);
    }
    icon.SetColor(icon.Color().WithAlpha(isDim ? 0.6f : 1));
    row.drag->slot = row.index;
    row.drag->SetEnabled(slot && slot->Learned() && !IsPassive(*slot));
    row.name->SetText(slot ? slot->Name() : ZelkW5Suicide::Name());
    row.name->SetColor((isSelected ? Skin::GoldHi : NameCol).WithAlpha(isDim ? 0.45f : 1));
    row.lvl->SetText(ZelkSkillUi::LevelNumber(level));
    row.lvl->SetColor(level >= 10 ? Color::Of(255, 202, 87) : Color());
    row.mark->SetEnabled(isLearnable);
    row.accent->SetEnabled(isSelected);
    if (!row.slot->skinned)
        row.slot->ring->SetColor(isSelected ? ZelkW5Ui::Th().goldHi : ZelkW5Ui::Th().goldLo);

    // Selection wins over the stripe of odd rows. Without a sprite, the colour below has to mark
    // the selected row.
    const auto ground = !Dressed() ? nullptr : isSelected ? Skin::S("satir_ustunde") : isOdd ? Skin::S("satir_zebra") : nullptr;
    row.bg->SetSprite(ground);
    row.bg->SetColor(ground       ? Color().WithAlpha(isSelected ? 1 : 0.6f)
                     : isSelected ? Skin::Gold.WithAlpha(0.16f)
                                  : Color{0, 0, 0, 0.01f});
}

void ZelkW5SkillWin::FillDetail()
{
    const Slot* slot = Sel();
    _name->SetText(slot ? slot->Name() : "");
    // A skill without a current level entry shows no description.
    _desc->SetText(slot && slot->Current() ? SkillTexts::Colorize(slot->Current()->info) : Markup());
    for (int32_t k = 0; k < SkillTexts::Stages; k++) {
        // Off the class tab a skill has no stages, so the first card alone stands for it.
        const bool isShown = slot && (OnClassTab() || k == 0);
        _stages[size_t(k)].card->SetActive(isShown);
        if (isShown)
            FillStage(k, *slot);
    }
}

}
