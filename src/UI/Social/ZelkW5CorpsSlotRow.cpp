/*
 * Builds and fills one row of the guild's task board. Create makes the pieces once, with empty
 * texts and places that stretch with the width; Fill then writes a slot into them and may be
 * called again with a different slot. For that reason the click and the tips read Slot, TaskId and
 * TipText when they are used, not when the row is made. Fill sets those fields first, since its
 * later steps depend on them.
 */
#include "UI/Social/ZelkW5CorpsSlotRow.h"

#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorCorpsRules.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;
using namespace Protocol::Game;

Ref<ZelkW5CorpsSlotRow> ZelkW5CorpsSlotRow::Create(const Ref<Box>& parent, size_t index, float width,
                                                   std::function<void(uint8_t)> press)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL("Yuva" + std::to_string(index), parent, 0, 0, width, H);
    const Ref<ZelkW5CorpsSlotRow> row = root->Add<ZelkW5CorpsSlotRow>();
    row->Rect = root;
    row->glow = Img(Stretch("Isik", root), look.gold.WithAlpha(0.12f));
    Plate(root, 0.82f, "UstCizgi");

    row->icon = ArtIcon(Area(root, "Simge", {8, 8, 36, 36}), "");
    const bool isPhone = ZelkW5Mobil::On();    // its letters are larger, and its window may be wider
    // The layout is drawn for a width of 600, and each piece takes a share of what lies beyond. At
    // 700, more is 100, so the title gains 50 and the bar 45: 213 wide, or 193 on a phone.
    const float more = width - 600, wider = 0.5f * more, barW = (isPhone ? 148 : 168) + 0.45f * more;
    row->title = Caption(root, "Ad", {52, isPhone ? -1.0f : 3, 236 + wider, isPhone ? 26.0f : 20}, "",
                         {.size = 14, .color = look.goldHi, .spacing = 1});
    // Read through the row at the moment the tip is shown, because each Fill changes the text.
    Explain(row->icon, [row] { return row->TipText; });
    Explain(row->title, [row] { return row->TipText; });
    row->taker =
        Caption(root, "Alan", {52, 22, 220 + wider, isPhone ? 26.0f : 18}, "", {.size = 12, .color = look.txt2, .cut = true});
    row->bar = GoldBar(Area(root, "Cubuk", {52, isPhone ? 49.0f : 45, barW, 7}));
    // The bar ends at 52 + barW, so the progress text starts 6 after it.
    row->prog = Caption(root, "Ilerleme", {58 + barW, 38, 70 + 0.05f * more, 18}, "", {.size = 12, .color = look.txt});

    const Ref<Box> pill = Area(
        root, "Katki", isPhone ? Engine::Rect{280 + 0.54f * more, 15, 77 + 0.09f * more, 24} : Engine::Rect{276, 20, 80, 20});
    Explain(Img(pill, HudParts::Pill(), look.goldLo.WithAlpha(0.35f)),
            [row] { return TalvorCorpsTexts::T("CONTRIB_TIP", row->Contribution()); });
    row->contrib = Caption(Stretch("Yazi", pill, 1, 0, 1, 1), "", {.size = 11, .color = look.goldHi, .align = Align::Midline});
    row->contrib->SetAutoSize(9, ZelkW5Mobil::Grown(11));
    row->cells = ZelkW5RewardCell::CreateThree(root, "Odul", 360 + 0.64f * more, 8, Cell, 45 + 0.08f * more);

    const float buttonW = ButtonWidth + 0.1f * more;
    // Looks up the slot when pressed, since the row may by then show another slot than at its
    // creation. An empty press makes the button do nothing.
    const auto click = [row, press] {
        if (press)
            press(row->Slot);
    };
    // Set from the right: 6 stay free beyond the button, whatever its width.
    row->button = PrimaryButton(root, "Dugme", TalvorCorpsTexts::T("TAKE"), {width - buttonW - 6, 15}, click, buttonW);
    row->state = Caption(root, "Durum", {width - buttonW - 12, 18, buttonW + 12, 22}, "",
                         {.size = 12, .color = look.txt2, .align = Align::Midline});
    row->tick = TickPlace(Area(root, "TikYer", {width - 124, 19, 20, 20}), 16);
    return row;
}

int32_t ZelkW5CorpsSlotRow::Contribution() const
{
    // A task without a definition counts as 0, which makes Fill hide the pill.
    const TalvorCorpsBoardDef* const def = TalvorCorpsData::Task(TaskId);
    return def ? def->contribution : 0;
}

void ZelkW5CorpsSlotRow::Fill(const TalvorCorpsInfo* info, const TalvorCorpsSlotInfo& slot, uint32_t me,
                              const std::function<std::string(uint32_t)>& nameOf, bool pending, bool busy)
{
    const ZelkW5Theme& look = Th();
    const TalvorTaskInfo task = TalvorCorpsRules::AsTask(slot);
    const bool mine = TalvorCorpsRules::IsMine(slot, me), free = TalvorCorpsRules::IsFree(slot),
               atLimit = TalvorCorpsRules::AtLimit(info);
    const bool finished = slot.State == TalvorCorpsSlotState::Done, delivered = slot.State == TalvorCorpsSlotState::Delivered;
    // Must come before the calls to Contribution() below, which look up the task by TaskId.
    Slot = slot.Slot;
    TaskId = slot.Task;
    TipText = TalvorTaskTexts::Desc(task);

    SetDrawn(icon, TalvorTaskTexts::Icon(task));
    icon->SetAlpha(delivered ? 0.55f : 1);
    Write(title, TalvorTaskTexts::Name(task), delivered ? look.txt2 : look.goldHi);
    // nameOf is asked only for a slot that someone else has taken.
    if (free)
        Write(taker, TalvorCorpsTexts::T(atLimit ? "FREE_SHORT" : "FREE"), look.txt2);
    else
        Write(taker, mine ? TalvorCorpsTexts::T("TAKEN_ME") : TalvorCorpsTexts::T("TAKEN_BY", nameOf(slot.TakenBy)),
              mine ? look.jade : look.txt);
    SetBar(bar, TalvorCorpsRules::Fill(slot), delivered ? look.jade : finished ? look.goldHi : look.gold);
    // A free slot shows 0 of its target and leaves the slot's own progress aside.
    Write(prog, free ? TalvorTaskTexts::T("PROGRESS", 0, slot.Target) : TalvorTaskTexts::Progress(task),
          delivered  ? look.jade
          : finished ? look.goldHi
                     : look.txt);

    contrib->SetText(Contribution() > 0 ? TalvorCorpsTexts::T("CONTRIB", Contribution()) : "");
    // The label lies in a box stretched over the pill, so the parent is the pill itself.
    const Ref<Box> pill = contrib->Box().Parent();
    pill->SetActive(Contribution() > 0);
    // Can be tested only after SetText, as the preferred width follows the text. On a phone with a
    // pill 77 wide, a text of 90 is wrapped and the pill grows to a height of 40.
    if (const float width = pill->Width(); ZelkW5Mobil::On() && contrib->PreferredWidth() > width) {    // in two lines
        contrib->SetWrap(true);
        ZelkW5Ui::PlaceTL(pill, pill->Position().X, 7, width, 40);
    }
    // Without a definition the cells are filled from a null reward.
    const TalvorCorpsBoardDef* const def = TalvorCorpsData::Task(TaskId);
    ZelkW5RewardCell::Fill(cells, def ? &def->reward : nullptr);

    // A waiting request keeps the button in view even when the slot could no longer be taken.
    // Otherwise it is offered to deliver one's own finished task, or to take a free one while
    // below the limit.
    const bool deliver = mine && finished, offered = pending || deliver || (free && !atLimit);
    glow->SetEnabled(deliver);
    // Any request under way blocks the button, but only one about this slot changes its text to
    // the waiting one.
    SetButton(button, {.shown = offered,
                       .usable = !pending && !busy,
                       .text = TalvorCorpsTexts::T(pending   ? "WAIT"
                                                   : deliver ? "DELIVER"
                                                             : "TAKE")});
    // Stands where the button would be, so it is empty when the button is offered. A free slot
    // gets this far only when the member is at the limit; what remains is a task still in
    // progress, or one finished by somebody else.
    Write(state,
          offered     ? ""
          : delivered ? TalvorCorpsTexts::T("DELIVERED")
          : free      ? TalvorCorpsTexts::T("ST_LIMIT")
                      : TalvorTaskTexts::T("ST_PROGRESS"),
          delivered ? look.jade : look.txt2);
    const Box& place = *button->Rect();
    // Centres a strip of ButtonWidth on the real button: if the button is 10 wider, the strip
    // starts 5 further right.
    PlaceState(state, tick, place.Position().X + (place.Width() - ButtonWidth) / 2, 24, delivered);
}

void ZelkW5CorpsSlotRow::ClickButton() const { PressButton(button); }
std::string ZelkW5CorpsSlotRow::ButtonText() const { return TextOf(button); }
bool ZelkW5CorpsSlotRow::ButtonOn() const { return IsUsable(button); }

}
