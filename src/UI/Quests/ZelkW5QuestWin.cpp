/*
 * Shows the quest log in a window that owns no quest state: the legacy log stays the source, while
 * this code hides its window and copies what it holds. Create builds the new window first and then
 * gives the log its row measures and callbacks. From then on Tick has to run each frame; it
 * compares the open state with that of the frame before and, while the log is open, carries tab,
 * rows, rewards and detail text across. Dispose takes the callbacks back, since one of them is
 * bound to this object.
 */
#include "UI/Quests/ZelkW5QuestWin.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const UiPart questPart = OnWindows<ZelkW5QuestWin>(ZelkW5Windows::Place::Quest);

// A missing node counts as off, and the node's own switch is read rather than that of its parents.
bool IsOn(const Ref<Node>& node) { return node && node->ActiveSelf(); }

}

std::unique_ptr<ZelkW5QuestWin> ZelkW5QuestWin::Build(ZelkW5Windows& host)
{
    return host.Ui ? Create(host.Scaled, host.Ui->Quests) : nullptr;
}

std::unique_ptr<ZelkW5QuestWin> ZelkW5QuestWin::Create(const Ref<Box>& parent, const Ref<ZelkQuestUi>& legacy)
{
    if (!parent || !legacy || !legacy->Win)
        return nullptr;
    auto window = std::make_unique<ZelkW5QuestWin>();
    window->Legacy = legacy;
    window->BuildWindow(parent);
    legacy->LeafPad = 8;
    legacy->RootH = RootRowH();
    legacy->LeafH = LeafRowH();
    legacy->LabelLeft = RowLabelLeft;
    legacy->LabelRight = RowLabelRight;
    // The log holds a bare pointer to this window here, so Dispose has to empty the callback
    // before the object goes.
    legacy->RowCreated = std::bind_front(&ZelkW5QuestWin::StyleRow, window.get());
    // Captures the kit window and not this object, and gives null while that window is closed.
    legacy->SkinRect = [win = window->Win] { return win && win->IsOpen() ? win->Rect() : nullptr; };
    ZelkW5Windows::HideLegacy(&legacy->Win->MyNode());
    window->WhenDressed([log = window.get()] { log->Dress(); });
    return window;
}

// May run more than once, as the destructor calls it too: Legacy stays set and the callbacks are
// merely emptied again.
void ZelkW5QuestWin::Dispose()
{
    if (!Legacy)
        return;
    Legacy->RowCreated = {};
    Legacy->SkinRect = {};
}

Ref<Box> ZelkW5QuestWin::Rect() const { return Win ? Win->Rect() : nullptr; }
bool ZelkW5QuestWin::IsOpen() const { return Legacy && Legacy->Open(); }
float ZelkW5QuestWin::WindowScale() const { return Win ? Win->MyNode().Scale().X : 1; }

// Raises the legacy button's own event, so that the log's handlers do the work. Legacy and its
// window must be there.
void ZelkW5QuestWin::ClickLegacy(std::string_view name) const
{
    if (const Ref<Button> button = Legacy->Win->Button(name))
        button->Clicked.Raise();
}

void ZelkW5QuestWin::Tick()
{
    if (!Legacy || !Win)
        return;
    // The exchange stores the new state and returns the old one: closed before and open now gives
    // true, open in both frames gives false.
    const bool open = IsOpen(), justOpened = !std::exchange(_wasOpen, open) && open;
    if (justOpened)
        ZelkW5Skin::Centre(Win);
    // Stands before the early return, so that the kit window hears of the closing as well.
    Win->Follow(open);
    if (!open)
        return Engine::Rest();
    ZelkW5BagWin::Beside(Win);
    // Raised in each frame, it would jump back over windows that the player brings forward later.
    if (justOpened)
        Win->BringToFront();

    if (const int tab = Legacy->AvailableTab ? 0 : 1; Tabs->Selected != tab)
        Tabs->Select(tab, false);
    Abandon->MyNode().SetActive(Legacy->AbandonVisible());
    _trace.Show(Legacy->TraceChecked());
    _traceLabel->SetText(ZelkW5Wording::Text(ZelkQuestUi::TraceCaption));
    MirrorRows();
    MirrorRewards();
    MirrorDetail();
}

void ZelkW5QuestWin::MirrorRows()
{
    for (const Row& row : _rows) {
        // A row that was hidden under the pointer would otherwise still be lit when it shows
        // again.
        if (!row.rt || !row.rt->MyNode().Active()) {
            if (row.hover)
                row.hover->SetEnabled(false);
        } else if (row.leaf) {
            row.label->SetColor(IsOn(row.sel) ? ZelkW5Skin::GoldHi : ZelkW5Skin::Text);
            row.crown->SetEnabled(IsOn(row.zhu) && row.crown->Sprite());
        } else {
            row.mark->SetText(IsOn(row.open) ? "+" : "–");
        }
    }
}

void ZelkW5QuestWin::MirrorRewards()
{
    // Where there is no award label, the detail view's own state decides.
    const bool shown = _award ? _award->MyNode().ActiveSelf() : DetailScrollRect && DetailScrollRect->MyNode().ActiveSelf();
    _divider->MyNode().SetActive(shown);
    for (size_t i = 0; i < RewardSlots; i++) {
        RewardSlotsShown[i]->MyNode().SetActive(shown);
        const bool empty = !_pics[i] || !_pics[i]->MyNode().ActiveSelf() || !_pics[i]->Sprite();
        std::optional<Color> quality;
        // The quality needs both a visible picture and an item number above 0; an item unknown to
        // the database takes StarColor(0).
        if (const int32_t item = Legacy->RewardItem(i); !empty && item > 0) {
            const auto* def = Items::ZelkItemDb::Get(item);
            quality = ZelkW5Slot::QualityOf(Items::ZelkItemDb::StarColor(def ? def->IsMatching : 0));
        }
        if (shown)
            RewardSlotsShown[i]->ItemState(empty, quality, false, false);
    }
}

void ZelkW5QuestWin::MirrorDetail()
{
    const Ref<Label> detail = Legacy->DetailLabel;
    // The label keeps this window's own last text until the log writes another, so equal text
    // means there is nothing to do.
    if (!detail || detail->Text() == _decorated)
        return;
    std::string decorated = Decorate(detail->Text(), Tx(ZelkQuestUi::NameCaption, ""), Tx(ZelkQuestUi::StepsCaption, ""),
                                     Tx(ZelkQuestUi::StoryCaption, ""));
    // The replaced tag is the one HeadOpen begins with, so the two must change together; titles
    // keep their size of 22.
    if (ZelkW5Mobil::On())    // the small capitals couldn't be read
        decorated = Base::Replace(decorated, "<size=14>", "<size=19>");
    detail->SetText(Markup::Trusted(decorated));
    if (std::exchange(_decorated, decorated) != decorated
        && DetailScrollRect) {    // the same text again stays where the player has scrolled it
        // Fitted before scrolling, so that the position is set against the height of the new text.
        detail->MyNode().Get<Engine::Ui::TextFitter>()->Fit();
        DetailScrollRect->SetVerticalPosition(1);
    }
}

std::string ZelkW5QuestWin::Decorate(std::string_view raw, std::string_view nameCaption, std::string_view goalCaption,
                                     std::string_view storyCaption)
{
    // Text that already carries one of the marks comes back as it is, or it would be wrapped
    // twice.
    if (Base::Contains(raw, HeadOpen) || Base::Contains(raw, TitleOpen))
        return std::string(raw);
    std::vector<std::string> lines;
    bool titleNext = false;
    for (const std::string_view line : Base::Split(raw, '\n')) {
        const std::string text(Base::Trim(line));
        // A caption without wording arrives as an empty string; the check for empty text keeps
        // blank lines from matching it.
        if (!text.empty() && (text == nameCaption || text == goalCaption || text == storyCaption)) {
            lines.push_back(HeadOpen + ZelkW5Ui::UpText(text) + HeadClose);
            titleNext = text == nameCaption;
        } else if (!text.empty() && (titleNext || (lines.empty() && line.starts_with("    ")))) {
            // Blank lines don't use up titleNext: from "Name", "", "The Wolf" the first becomes a
            // heading and the third the title. Without a caption, a first line indented by four
            // spaces is the title.
            lines.push_back(TitleOpen + text + TitleClose);
            titleNext = false;
        } else {
            lines.emplace_back(line);
        }
    }
    return Base::Join(lines, "\n");
}

std::string ZelkW5QuestWin::Tx(uint32_t id, std::string_view fallback)
{
    const Markup text = ZelkW5Wording::Text(id);
    return text.Empty() ? std::string(fallback) : text.Source();
}

// Fits the button between check box and right edge, but never narrower than its label. With
// library width 120, label 70.2, edge 400 and check box ending at 300 the room is 84, the label
// needs 71 + 16 = 87, and 87 wins. NaN stands for no check box and leaves the library width as the
// room.
float ZelkW5QuestWin::AbandonWidth(float libraryWidth, float labelWidth, float rightEdge, float checkBoxRight)
{
    constexpr float Gap = 16;
    const float room = std::isnan(checkBoxRight) ? libraryWidth : rightEdge - (checkBoxRight + Gap);
    return std::max(std::min(libraryWidth, room), std::ceil(labelWidth) + Gap);
}

}
