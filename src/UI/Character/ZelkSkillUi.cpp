/*
 * Runs the legacy skill window and the dragging of its skill pictures. Changes in the skills
 * object only mark the window dirty; Refresh then either redraws or puts the redraw off while the
 * mouse holds something. Redraw rebuilds the rows of the current page and ends in Select, which
 * fills the detail part, so the selection and the details are renewed together. The drag state is
 * static and shared by all rows: DragBegan sets it, and EndDrag must clear it before redraws can
 * go on.
 */
#include "UI/Character/ZelkSkillUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Character/SkillTexts.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

namespace {

void Write(const Ref<Label>& label, const auto& text)
{
    if (label)
        label->SetText(text);
}

Ref<Box> stepsBack;    // a phone's window covers the shortcuts

// Off the phone stepsBack stays null, and EndDrag then has no window to bring back.
void LetShortcutsBeSeen(const Ref<ZelkW5Window>& window)
{
    if (!window || !ZelkMobileHud::Wanted())
        return;
    stepsBack = window->Rect();
    HudParts::ShowAsGroup(stepsBack, false);
}

}

// ---- a row

void ZelkSkillRow::ShowIcon(Image& icon, int32_t skillId, int32_t level, bool isLearnt)
{
    // A learnt skill skips the grey picture. One not learnt uses its grey picture untinted, or the
    // normal picture darkened to 0.45 if there is no grey one. A level below 0 gives no picture,
    // which disables the image.
    const auto grey = isLearnt || level < 0 ? nullptr : Skills::ZelkSkillDb::SkillGrayIcon(skillId, level);
    const auto picture = grey || level < 0 ? grey : Skills::ZelkSkillDb::SkillIcon(skillId, level);
    icon.SetSprite(picture);
    icon.SetColor(isLearnt || grey ? Color() : Color{0.45f, 0.45f, 0.45f});
    icon.SetEnabled(picture != nullptr);
}

void ZelkSkillRow::PointerClicked(PointerEvent&)
{
    if (owner)
        owner->Select(slot);
}

void ZelkSkillDrag::DragBegan(PointerEvent& e)
{
    // Only a learnt skill can be dragged. Otherwise DragSlot keeps its value, so Refresh is not
    // held up and drop targets see no new drag.
    const ZelkSkillSlot* skill = ZelkSkills::Instance ? ZelkSkills::Instance->Slot(slot) : nullptr;
    if (!skill || !skill->Learned() || !owner)
        return;
    DragSlot = slot;
    _dragged = this;
    // The ghost is made once and then reused, so it must be moved under this owner's canvas each
    // time, and to the end of the siblings to be drawn over them.
    if (!_ghost)
        _ghost = ZelkW5Ui::Img(ZelkW5Ui::R("SurukleneBeceri", owner->CanvasRoot, {0.5f, 0.5f}, {}, {40, 40}), Color());
    _ghost->MyNode().SetParent(&owner->CanvasRoot->MyNode());
    _ghost->MyNode().SetLastSibling();
    _ghost->MyNode().SetActive(true);
    _ghost->SetSprite(icon->Sprite());
    LetShortcutsBeSeen(MyNode().FindAbove<ZelkW5Window>());
    Dragged(e);
}

void ZelkSkillDrag::Dragged(PointerEvent& e)
{
    // The slot test ignores moves from a row whose drag was turned down. If the screen point can't
    // be mapped, the ghost stays where it was.
    if (const auto place = slot == DragSlot && _ghost ? owner->CanvasRoot->FromScreen(e.Position, e.PressCamera()) : std::nullopt)
        _ghost->Box().SetPosition(*place);
}

/// A row that goes away under the pointer is told of no end.
void ZelkSkillDrag::Disable()
{
    // Other rows may be disabled during a drag, and that must not end it.
    if (_dragged.Get() == this)
        EndDrag();
}

void ZelkSkillDrag::EndDrag()
{
    DragSlot = -1;
    _dragged = nullptr;
    if (_ghost)
        _ghost->MyNode().SetActive(false);
    // Emptying stepsBack while reading it makes a second EndDrag harmless: the window is shown
    // again once.
    if (const Ref<Box> window = std::exchange(stepsBack, nullptr))
        HudParts::ShowAsGroup(window, true);
}

// ---- texts

Markup ZelkSkillUi::Colorize(std::string_view text) { return SkillTexts::Colorize(text); }
std::string ZelkSkillUi::DetailText() const { return _desc ? _desc->Text() : ""; }
// Levels count in steps of twenty: 7 gives "7", 20 gives "20", 23 gives "3" and 40 gives "40".
// Zero and below give an empty text.
std::string ZelkSkillUi::LevelNumber(int32_t level)
{
    return level <= 0 ? "" : std::to_string(level % 20 == 0 ? level : level % 20);
}

std::string ZelkSkillUi::StripExp(const Ref<Game::ZelkCombat>& combat)
{
    constexpr uint32_t tenThousandsText = 92413;
    if (!combat || !combat->ExpKnown)
        return {};
    const int64_t spare = combat->ExpInLevel();
    // Up to 99,999,999 the number is written in full. Above that it is cut to whole ten thousands:
    // 123,456,789 puts 12345 into the text.
    return spare <= 99'999'999 ? std::to_string(spare)
                               : ZelkNoticeOut::CFormat(ZelkNoticeOut::T(tenThousandsText), {spare / 10'000});
}

// ---- the window

ZelkSkillUi::ZelkSkillUi() : _sk([] { return ZelkSkills::Instance.Get(); }, [this](ZelkSkills& skills) { return Follow(skills); })
{}

std::vector<Base::Subscription> ZelkSkillUi::Follow(ZelkSkills& skills)
{
    // Newly followed skills must be drawn even if none of their events comes.
    MarkDirty();
    return AllOf(skills.ListChanged.Subscribe([this] { MarkDirty(); }),
                 skills.SlotChanged.Subscribe([this](ZelkSkillSlot&) { MarkDirty(); }),
                 skills.Rejected.Subscribe([this](ZelkSkillSlot*, int32_t, const std::string& why, bool isLocal) {
                     // Only a local refusal with a reason is logged, and only while the window is
                     // open.
                     if (isLocal && !why.empty() && Open() && client)
                         client->AddLog("[beceri] " + why);
                 }));
}

void ZelkSkillUi::Update()
{
    _sk.Now();
    // While the player types in the chat, Esc is neither tracked nor taken here, so it can't close
    // this window.
    if (HasCharacter() && !(client->ui && client->ui->Chat && client->ui->Chat->Typing())) {
        ZelkW5Esc::Track(this, Open());
        if (ZelkW5Esc::Take(this))
            CloseWindow();
    }
    ZelkLegacyWindow::Update();
}

void ZelkSkillUi::ShowWin(bool on)
{
    if (on)
        ZelkWindowKinds::Opened(ZelkGameUi::Bul(), ZelkWindowKinds::Kind::Right, &Win->MyNode());
    ZelkLegacyWindow::ShowWin(on);
    // The list is asked for on each opening; when it changes, ListChanged marks the window dirty.
    if (on && ZelkSkills::Instance)
        ZelkSkills::Instance->RequestList();
}

void ZelkSkillUi::ShowPage(int32_t page)
{
    Page = page;
    MarkDirty();
}

/// What is pressed in it, or dragged to a bar, stays until it is let go.
void ZelkSkillUi::Refresh()
{
    // Redraw removes all rows. Doing so under a held button would take away the pressed row before
    // its click, or the dragged row, whose Disable ends the drag. Marking dirty again keeps the
    // redraw pending.
    const bool isPressed = Engine::Input::MouseHeld(0) && Win->ContainsScreen(Engine::Input::Mouse(), Win->CanvasCamera());
    isPressed || ZelkSkillDrag::DragSlot >= 0 ? MarkDirty() : Redraw();
}

void ZelkSkillUi::Redraw()
{
    ZelkSkills* skills = _sk.Now();
    if (!skills || !_content)
        return;
    ShowProfession();
    // The nodes and _rows are emptied together, since _rows refers to these nodes. Its growing
    // size then serves as the position of the next row.
    _content->MyNode().ClearChildren();
    _rows.clear();
    for (const ZelkSkillSlot* slot : skills->ListedSlots())
        if (slot->Row->page == Page)
            _rows.push_back(BuildRow(*slot, _rows.size()));
    _content->SetHeight(float(_rows.size()) * RowH);
    // A selection that is not on this page falls back to the first row, or to -1 when the page is
    // empty.
    const bool isShown = std::ranges::any_of(_rows, [this](const Ref<ZelkSkillRow>& row) { return row->slot == Selected; });
    Select(isShown ? Selected : _rows.empty() ? -1 : _rows.front()->slot);
}

/// The codes of a profession's two sexes are eight apart.
void ZelkSkillUi::ShowProfession() const
{
    const int32_t own = HasCharacter() ? client->Self->profession : 9;
    // Comparing remainders by 8 matches both codes: 9 and 1 both leave 1 and show Role_TianGong.
    // The four remainders 1, 2, 5 and 4 differ, so at most one picture is shown.
    for (const auto& [picture, profession] :
         {std::pair{"Role_TianGong", 9}, {"Role_ChangJing", 2}, {"Role_HuoYU", 5}, {"Role_LongYin", 12}})
        Layout->Show(picture, profession % 8 == own % 8);
}

void ZelkSkillUi::Select(int32_t slot)
{
    Selected = slot;
    for (const Ref<ZelkSkillRow>& row : _rows)
        row->selBg->SetColor(row->slot == slot ? Color{0.55f, 0.40f, 0.15f, 0.55f} : Color{0.10f, 0.08f, 0.05f, 0.35f});
    if (const ZelkSkillSlot* skill = ZelkSkills::Instance ? ZelkSkills::Instance->Slot(slot) : nullptr)
        return ShowDetail(*skill);
    Write(_name, "");
    Write(_desc, "");
}

void ZelkSkillUi::ShowDetail(const ZelkSkillSlot& slot) const
{
    // Level -1 would hide the picture in ShowIcon, so it is raised to 0. Passing true keeps the
    // picture from being greyed here.
    if (_subIcon)
        ZelkSkillRow::ShowIcon(*_subIcon, slot.SkillId, std::max(slot.Level, 0), true);
    Write(_name, slot.Name());
    Write(_subName, slot.Name());
    Write(_subRank, slot.Learned() ? LevelNumber(slot.DisplayLevel()) : "");
    const auto* const next = slot.NextLevel();
    // Decides both the price line and the study button. What the player can afford is not tested
    // here; a refusal comes from Learn.
    const bool canRise = next && !slot.IsNormalAttack() && slot.DisplayLevel() < slot.MaxLevel();
    const Markup price = canRise ? ZelkUiKit::Own(Markup("Sonraki seviye: {0} deneyim, {1}\n"))
                                       .With(next->studyExp, SkillTexts::MoneyCost(next->studyMoney))
                                 : Markup();
    Write(_desc, price + SkillTexts::Description(slot));
    Write(_exp, StripExp(client ? client->combat : nullptr));

    const auto [gold, silver, copper] = ZelkBagUi::Split(SkillTexts::Means::Now().Money);
    const auto coins = ZelkBagUi::MoneyTexts(gold, silver, copper);
    // _coins holds three labels, so MoneyTexts must not give more than three texts.
    for (size_t i = 0; i < coins.size(); i++)
        Write(_coins[i], coins[i]);
    if (const Ref<Button> study = Layout->Button("study0"))
        study->SetInteractable(canRise);
}

void ZelkSkillUi::Learn(int32_t slot) const
{
    // A negative slot means that nothing is selected, as on an empty page.
    if (ZelkSkills::Instance && slot >= 0)
        ZelkNotice::Log("beceri", ZelkSkills::Instance->Learn(slot));
}

}
