/*
 * Fills the detail pane with a quest in hand or one still to be accepted, and runs its reward
 * icons, tips and place links. Both ways start in BeginDetail, which clears _links and ties them
 * to one quest id; formatting the texts then refills the list. The tag L plus a number in the
 * label is an index into _links, so label text and list must change together. Rewards go into a
 * fixed row of slots, which has to be emptied before it is filled again.
 */
#include "UI/Quests/ZelkQuestUi.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuestReward.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/QuestParts.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace Quests;
using ZelkNoticeOut::T;

namespace {

constexpr uint32_t NameWithLevel = 11131, WhereToAccept = 15946, WhereToAcceptEnd = 9550;
constexpr uint32_t ExpTip = 92521, MoneyTip = 92516, GoldPart = 92402, SilverPart = 92405, CopperPart = 92404;

std::string SceneName(int32_t scene) { return ZelkMainHud::SceneName(scene, ""); }
// A set override replaces the mouse here, and HoverLink then no longer asks whether the finger has
// left.
Vec2 Pointer() { return ZelkQuestUi::PointerOverride.value_or(Engine::Input::Mouse()); }

/// Right below the pointer.
void StandAtPointer(Box& tip)
{
    constexpr float fromPointer = 14;
    const Box& parent = *tip.Parent();
    // Taking off the area's origin makes the point relative to the parent. Without a point on the
    // parent's plane the tip stays where it was.
    if (const auto at = parent.FromScreen(Pointer(), parent.CanvasCamera()))
        tip.SetPosition({at->X - parent.Area().X + fromPointer, at->Y - parent.Area().Y - fromPointer});
}

Markup WithoutLastBreaks(const Markup& text)
{
    // For a text of nothing but breaks the search gives npos, and npos + 1 wraps to 0, which
    // leaves an empty text.
    return Markup::Trusted(text.Source().substr(0, text.Source().find_last_not_of('\n') + 1));
}

std::string MoneyText(int32_t money)
{
    std::string text = T(MoneyTip);
    // 10000 units make one gold and 100 one silver: 12345 becomes 1, 23 and 45. A part of zero is
    // left out, so 10005 shows just 1 gold and 5 copper.
    for (const auto& [pattern, coins] :
         {std::pair{GoldPart, money / 10000}, {SilverPart, money / 100 % 100}, {CopperPart, money % 100}})
        if (coins >= 1)
            text += ZelkNotice::Text(pattern, {coins});
    return text;
}

}

// Fills %s and %d alike, strictly in the order of the arguments, which are already strings.
// Placeholders beyond the last argument stay in the text as written, and inserted text is not
// searched again.
std::string ZelkQuestUi::Printf(std::string_view format, const std::vector<std::string>& arguments)
{
    std::string text;
    size_t next = 0;
    for (size_t at = 0; at < format.size(); at++) {
        if (const std::string_view two = format.substr(at, 2); (two == "%s" || two == "%d") && next < arguments.size()) {
            text += arguments[next++];
            // Together with the loop's own step this passes both characters of the placeholder.
            at++;
        } else {
            text += format[at];
        }
    }
    return text;
}

// Appends to the links instead of replacing them: Show calls this for one step after another and
// then for the story, with the same list, so the numbers run on.
Markup ZelkQuestUi::WindowText(std::string_view raw, const Quest* quest, std::vector<Link>& links)
{
    return ZelkQuestText::FormatLinked(ZelkQuestText::RemoveExtendText(raw), quest, links, SceneName);
}

Markup ZelkQuestUi::PlaceTip(int32_t scene, float x, float z)
{
    return ZelkQuestText::PosTip(SceneName(scene), std::to_string(Base::RoundToInt(x)), std::to_string(Base::RoundToInt(z)));
}

/// Empties the pane; for an id below 0 it stays hidden.
void ZelkQuestUi::BeginDetail(int32_t id)
{
    DetailLabel->Box().Parent()->SetActive(id >= 0);
    for (const char* control : {"award_title", "ICON_BK0", "ICON_BK1", "ICON_BK3", "ICON_BK4", "ICON_BK5"})
        Win->Show(control, id >= 0);
    // Must come before the new texts are formatted, or their numbers would start behind the links
    // of the last quest.
    _links.clear();
    // GoLink hands this id on as the task, so a link belongs to the quest on display, whatever is
    // selected by then.
    _linkQuestId = id;
    CurrentLink = HoverLinkIndex = -1;    // what lies under the pointer now may lead elsewhere
}

void ZelkQuestUi::Show(const Quest* quest)
{
    if (!DetailLabel)
        return;
    BeginDetail(quest ? quest->Id : -1);
    // Runs without a quest too, since that is what empties the slots.
    FillRewards(quest);
    for (const char* control : {"RB_TASKINTRO", "deltaskpic"})
        Win->Show(control, quest && quest->CanDel && !quest->Complete);
    if (!quest)
        return DetailLabel->SetText("");

    Markup goals;
    const std::vector<std::string> steps = quest->RawSteps();
    const int32_t current = quest->CurrentStep();
    for (int32_t step = 0; step < std::ssize(steps); step++) {
        // A complete quest lists its steps whether open or not; a running one leaves out those
        // that are not open yet.
        if (Base::IsBlank(steps[size_t(step)]) || (!quest->Complete && !quest->StepOpen(step)))
            continue;
        const int32_t firstLink = LinkCount();
        goals += Markup(">>{0}\n").With(WindowText(steps[size_t(step)], quest, _links));
        // Prefers the first link of the present step, else the first one found. With one link in
        // each of three steps and step 1 present, step 0 sets 0, step 1 replaces it by 1 and step
        // 2 changes nothing. Without a present step the last step with a link wins.
        if (LinkCount() > firstLink && (step == current || CurrentLink < 0 || current < 0))
            CurrentLink = firstLink;
    }
    Markup text = Markup("{0}\n{1}\n\n").With(ZelkW5Wording::Text(NameCaption), quest->Name());
    if (!goals.Empty())
        text += Markup("{0}\n{1}").With(ZelkW5Wording::Text(StepsCaption), goals);
    text += Markup("\n{0}\n{1}").With(ZelkW5Wording::Text(StoryCaption), WindowText(quest->RawStory(), quest, _links));
    DetailLabel->SetText(WithoutLastBreaks(text));
}

void ZelkQuestUi::ShowAvailableDetail(int32_t taskId)
{
    if (!DetailLabel)
        return;
    // Empties the reward slots, which PutRewards does not do itself, and hides the pane.
    // BeginDetail shows it again, so it has to follow.
    Show(nullptr);
    if (taskId < 0)
        return;
    BeginDetail(taskId);
    // Without a cue to ask, every scene counts as known.
    DetailLabel->SetText(
        AvailableDetailText(taskId, _links, SceneName, [cue = Cue()](int32_t scene) { return !cue || cue->SceneName(scene); }));
    CurrentLink = _links.empty() ? -1 : 0;
    if (const auto* info = ZelkQuestCue::Info(taskId))
        PutRewards(info->Exp, info->Money, info->Groups, info->Counts);
}

Markup ZelkQuestUi::AvailableLeafText(int32_t taskId)
{
    const auto* info = ZelkQuestCue::Info(taskId);
    // An empty result means there is nothing to list for this task.
    if (!info || !info->FromTaskInfo || info->NameId == -1)
        return {};
    const Markup name = ZelkW5Wording::Text(uint32_t(info->NameId));
    const auto* row = ZelkQuestCue::FirstRow(taskId);
    // The level comes from the first row; without one the bare name has to do.
    return row ? Markup::Trusted(
                     Printf(ZelkW5Wording::Text(NameWithLevel).Source(), {name.Source(), std::to_string(row->NeedLevelRaw)}))
               : name;
}

Markup ZelkQuestUi::AvailableDetailText(int32_t taskId, std::vector<Link>& links, const ZelkQuestText::SceneNames& sceneName,
                                        const std::function<bool(int32_t)>& sceneKnown)
{
    const auto* info = ZelkQuestCue::Info(taskId);
    const bool named = info && info->NameId != -1;
    const Markup name = named ? ZelkW5Wording::Text(uint32_t(info->NameId)) : Markup();
    Markup text = named ? Markup("    {0}\n\n").With(name) : Markup();
    // With no row, or in a scene that is not known, the text ends after the name and adds no link.
    if (const auto* row = ZelkQuestCue::FirstRow(taskId); row && (!sceneKnown || sceneKnown(row->Scene))) {
        // The two texts are joined before they are filled, so the second goes on with the
        // arguments the first has left. Their order has to fit the placeholders; a missing name is
        // passed as an empty string to keep the later ones in place.
        const std::string where =
            Printf(T(WhereToAccept) + T(WhereToAcceptEnd),
                   {sceneName ? sceneName(row->Scene) : "", row->NpcNameId < 0 ? "" : T(uint32_t(row->NpcNameId)),
                    std::to_string(row->Scene), std::to_string(row->X), std::to_string(row->Z), name.Shown()});
        text += ZelkQuestText::FormatLinked(where, nullptr, links, {});
    }
    return WithoutLastBreaks(text);
}

// ---- Rewards

void ZelkQuestUi::FillRewards(const Quest* quest)
{
    // A quest with fewer rewards does not touch the slots behind them, so they would keep the
    // icons and tips of the quest before.
    for (RewardSlot& reward : _rewards) {
        reward.Tip = {};
        reward.Item = 0;
        if (reward.Icon)
            reward.Icon->MyNode().SetActive(false);
        if (reward.Count)
            reward.Count->SetText("");
    }
    if (quest && quest->Raw)
        PutRewards(quest->Exp, quest->Money, quest->Raw->Groups, quest->Raw->Counts);
    else if (quest)
        PutRewards(quest->Exp, quest->Money, {}, {});
}

// Fills the slots without gaps: with no experience, some money and two items, the money takes slot
// 0 and the items 1 and 2. What goes beyond the last slot is dropped by Put and PutItem.
void ZelkQuestUi::PutRewards(int32_t exp, int32_t money, std::span<const int32_t> groups, std::span<const int32_t> counts)
{
    size_t slot = 0;
    if (exp >= 1)
        Put(slot++, "PIC_TASK_EXP", ZelkNotice::Text(ExpTip, {exp}));
    if (money >= 1)
        Put(slot++, "PIC_TASK_MONEY", MoneyText(money));
    for (const auto& item : ZelkQuestReward::Items(groups, counts, _client ? _client->SelfProfession() : -1))
        PutItem(slot++, item.Id, item.Count);
}

namespace {

void Present(Image& icon, std::shared_ptr<Sprite> sprite, bool shown)
{
    // Has to read the sprite before the next line moves it away.
    icon.SetColor(Color().WithAlpha(sprite ? 1 : 0));    // not a white square
    icon.SetSprite(std::move(sprite));
    icon.SetEnabled(true);
    icon.MyNode().SetActive(shown);
    icon.MyNode().SetLastSibling();
}

}

void ZelkQuestUi::Put(size_t slot, std::string_view name, std::string_view tip)
{
    if (slot >= _rewards.size() || !_rewards[slot].Icon)
        return;
    // The sheet comes first, the window's own sprite second. If both lack it, the icon stays
    // hidden, though the slot still gets its tip.
    auto sprite = ZelkSheets::Named(60, name);
    if (!sprite) {
        Base::Log::Info("[görev] ui_60 içinde {0} yok ({1} parça)", name,
                        Engine::Assets::LoadAll<Sprite>("ZelkUI/Tex/ui_60").size());
        sprite = Win->SpriteOf(name);
    }
    if (!sprite && _client)
        _client->AddLog("[görev] ödül simgesi yok: " + std::string(name));
    Present(*_rewards[slot].Icon, sprite, sprite != nullptr);
    // Item stays 0 from FillRewards, which makes SlotTip show this text instead of an item tip.
    _rewards[slot].Tip = Game::ZelkTexts::Format(tip);
}

void ZelkQuestUi::PutItem(size_t slot, int32_t item, int32_t count)
{
    if (slot >= _rewards.size() || !_rewards[slot].Icon)
        return;
    RewardSlot& reward = _rewards[slot];
    // Shown even without a sprite, then fully transparent, so that the slot and its count remain.
    Present(*reward.Icon, Items::ZelkItemDb::Icon(item, true), true);
    reward.Icon->SetKeepsAspect(true);
    if (!reward.Icon->Sprite() && _client)
        _client->AddLog(Base::Format("[görev] ödül eşyası simgesi yok: {0}", item));
    reward.Item = item;
    reward.Tip = ZelkUiKit::ItemName(item);
    if (reward.Count) {
        reward.Count->SetText(std::to_string(count));
        reward.Count->MyNode().SetActive(true);
        reward.Count->MyNode().SetLastSibling();
    }
}

// Slots without a visible sprite are skipped, so a place in this list is not a slot number.
std::string ZelkQuestUi::RewardIcons() const
{
    std::vector<std::string> names;
    for (const RewardSlot& reward : _rewards)
        if (reward.Icon && reward.Icon->MyNode().ActiveSelf() && reward.Icon->Sprite())
            names.push_back(reward.Icon->Sprite()->Name);
    return Base::Join(names, ",");
}

// ---- Tips and links

void ZelkQuestUi::SlotTip(size_t slot) { _rewards[slot].Item >= 1 ? ItemTip(slot) : ShowTip(_rewards[slot].Tip); }

void ZelkQuestUi::ItemTip(size_t slot)
{
    const RewardSlot& reward = _rewards.at(slot);
    if (!ZelkW5Windows::Instance || !reward.Icon)
        return ShowTip(reward.Tip);
    // Has to come before the flag is set: ShowTip clears the flag and would hide the item tip
    // again. The flag lets the next ShowTip take the item tip down.
    ShowTip({});
    _itemTip = true;
    const int32_t level = _client && _client->combat ? _client->combat->Level : -1;
    ZelkW5ItemTip::Show(ZelkW5Windows::Instance->Scaled, &reward.Icon->Box(), reward.Item, {.PlayerLevel = level});
}

void ZelkQuestUi::ShowTip(const Markup& text)
{
    constexpr float Widest = 300;
    if (!TipBox)
        return;
    TipBox->SetActive(!text.Empty());
    if (std::exchange(_itemTip, false))
        ZelkW5ItemTip::Hide();
    if (text.Empty())
        return;
    _tipText->SetText(text);
    // Measured at the greatest width with open height, so long texts wrap. A text of 180.4 by 30
    // gets a box of 193 by 38.
    const Vec2 size = _tipText->PreferredSize({Widest, Engine::Ui::TextLayout::Endless});
    TipBox->SetSize({std::min(std::ceil(size.X), Widest) + 12, size.Y + 8});
    StandAtPointer(*TipBox);
    TipBox->MyNode().SetLastSibling();
}

void ZelkQuestUi::HoverLink()
{
    const bool seen = DetailLabel && DetailLabel->MyNode().Active();
    const bool hasLeft = !PointerOverride && Engine::Input::FingerHasLeft();
    // A hidden pane, a lifted finger and a spot without a link all give -1.
    const int32_t link =
        seen && !hasLeft ? QuestParts::LinkNumber(*DetailLabel, ZelkLinkCursor::LinkAt(DetailLabel, Pointer()), 'L').value_or(-1)
                         : -1;
    const bool over = link >= 0 && link < LinkCount();
    const bool isNew = std::exchange(HoverLinkIndex, over ? link : -1) != HoverLinkIndex;
    ZelkLinkCursor::Set(this, over);
    if (over && isNew)
        ShowTip(PlaceTip(_links[size_t(link)].Scene, _links[size_t(link)].X, _links[size_t(link)].Z));
    else if (over && TipBox)
        StandAtPointer(*TipBox);
    else if (_hoverTip)
        ShowTip({});
    // Remembers that the tip came from a link. Off the links the next call then clears it once,
    // and leaves a reward's tip alone.
    _hoverTip = over;
}

void ZelkQuestUi::OnDetailClick(const PointerEvent& e)
{
    // Looks the link up at the place of the click, not from the last hover; GoLink checks the
    // range.
    if (const auto link = QuestParts::LinkNumber(*DetailLabel, ZelkLinkCursor::LinkAt(DetailLabel, e.Position), 'L'))
        GoLink(*link);
}

void ZelkQuestLinkClick::PointerClicked(PointerEvent& e)
{
    if (owner)
        owner->OnDetailClick(e);
}

std::string ZelkQuestUi::DetailText() const { return DetailLabel ? DetailLabel->Text() : ""; }
std::string ZelkQuestUi::TipShown() const { return TipBox && TipBox->MyNode().ActiveSelf() ? _tipText->Text() : ""; }

std::optional<Vec2> ZelkQuestUi::LinkPoint(int32_t link) const
{
    // Builds the same tag that LinkNumber reads back.
    return DetailLabel ? QuestParts::LinkPoint(*DetailLabel, Base::Format("L{0}", link), 0.5f) : std::nullopt;
}

}
