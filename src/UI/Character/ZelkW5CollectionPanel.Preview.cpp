/*
 * Fills the preview pane for the selected item and carries out the equip and unequip buttons.
 * DrawPreview first gathers everything into a Preview value, from PreviewOfTitle or PreviewOfLook
 * by tab, and then writes it to the widgets. Frames and badges are changed through the collection,
 * which tracks its own pending request. Titles go through the title module, so ChangeTitle starts
 * a wait of its own, and SettleTitle must be called regularly to end it by success or timeout.
 */
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "Base/Text.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5ProfileFrame.h"

namespace Zelk::UI {

using namespace TalvorPieces;
namespace Data = Talvor::TalvorCollectionData;
namespace Texts = TalvorCollectionTexts;

/// What the pane shows of the selected thing.
struct ZelkW5CollectionPanel::Preview {
    // An empty string is a valid value here: DrawPreview writes the texts each time, so a field
    // left unset clears what the last item showed.
    std::string Name, Kind, Condition, Bonus, WorldLine, Result;
    uint16_t Frame = 0, Badge = 0;
    std::shared_ptr<Sprite> Ribbon;
    // Points into the collection's listing and owns nothing, so a Preview must not be kept beyond
    // the draw.
    const Protocol::Game::TalvorCatalogTitle* Counting = nullptr;    // a title that is on its way
    // Worn decides which of the two buttons is shown, and Usable applies to that one.
    bool Locked = false, Worn = false, Usable = false, Failed = false;
};

// Empty means that there is no time to show: no module, a title not held, a permanent one, or one
// without a time in the table. Callers then show no remaining time.
std::string ZelkW5CollectionPanel::TimeLeft(const TitleModule* titles, int32_t id)
{
    const Titles::TitleEntry* const title = titles ? titles->Find(id) : nullptr;
    if (!title || title->Permanent() || Protocol::Game::TitleType::IsForever(title->Type()) || title->TableTime() <= 0)
        return {};
    return Game::ZelkTexts::Format(TitleModule::RemainingText(title, Systems::ZelkLink::Now())).Shown();
}

std::string ZelkW5CollectionPanel::TitleBonus(int32_t id)
{
    std::vector<std::string> lines;
    // An effect is listed when its number is at least 1 and a non-empty text exists for it. A
    // missing row, or one whose effects are all skipped, ends in the cosmetic text, so the result
    // does not depend on the row being found.
    if (const auto row = TitleModule::Row(id))
        for (const auto& [effect, value] : row->Effects)
            if (const auto line = Titles::ZelkEffectTooltips::Line(effect, value, TitleModule::RawNameOf);
                effect >= 1 && line && !line->empty())
                lines.push_back(Game::ZelkTexts::Format(*line).Shown());
    return lines.empty() ? TalvorCollectionTexts::T("BONUS_COSMETIC")
                         : TalvorCollectionTexts::T("BONUS", Base::Join(lines, ", "));
}

ZelkW5CollectionPanel::Preview ZelkW5CollectionPanel::PreviewOfLook(const Collection& m) const
{
    // The tab index doubles as the kind, so this may be called for frames and badges but not for
    // titles.
    const auto kind = uint8_t(_tab);
    const uint16_t id = _selected[kind];
    // Starts from the look worn now. The branch below replaces one half of it, so a frame is tried
    // on together with the worn badge, and the other way round.
    Preview shown{
        .Bonus = TalvorCollectionTexts::T("BONUS_COSMETIC"), .Frame = m.Equipped(TabFrames), .Badge = m.Equipped(TabBadges)};
    // Generic because frames and badges have different definition types. An unknown id gives a
    // null definition, which is passed on as a null source.
    const auto sourceOf = [](const auto* def) {
        return TalvorCollectionTexts::T("SRC_LINE", Texts::Source(def ? &def->source : nullptr));
    };
    if (kind == TabFrames) {
        // The assignment inside the call also puts the selected frame on the portrait.
        shown.Name = Texts::FrameName(shown.Frame = id);
        shown.Kind = TalvorCollectionTexts::T(Data::SheetOf(Data::Frame(id)) ? "KIND_FRAME_ANIM" : "KIND_FRAME");
        shown.Condition = sourceOf(Data::Frame(id));
        shown.Locked = !m.OwnsFrame(id);
    } else {
        shown.Name = Texts::BadgeName(shown.Badge = id);
        shown.Kind = TalvorCollectionTexts::T("KIND_BADGE");
        shown.Condition = sourceOf(Data::Badge(id));
        shown.Locked = !m.OwnsBadge(id);
    }
    shown.Worn = id == m.Equipped(kind);
    // A worn item needs no CanSelect, since its button takes it off; for the others 0 means
    // allowed. A request under way blocks both.
    shown.Usable = !m.IsBusy() && (shown.Worn || m.CanSelect(kind, id) == 0);
    // The last answer is shown for ResultSeconds, on its own tab and for its own item. Id 0 fits
    // whichever item is selected, because taking something off is sent as a selection of 0.
    if (const auto& last = m.LastResult();
        m.LastResultAge() < Collection::ResultSeconds && last->Kind == kind && (last->Id == id || last->Id == 0)) {
        shown.Result = Texts::Result(kind, last->Result);
        shown.Failed = last->Result != 0;
    }
    return shown;
}

ZelkW5CollectionPanel::Preview ZelkW5CollectionPanel::PreviewOfTitle(const Collection& m) const
{
    const TitleModule* const titles = _titles();
    const uint16_t id = _selected[TabTitles];
    const auto* const listed = m.Title(id);
    const int32_t slot = TitleModule::SlotOfId(id);
    // Slot 0 is honour and slot 1 politic; other slots get the general text. Counting is set just
    // for a listed title that is not owned and has a target above 0, and a title that is not
    // listed counts as locked.
    Preview shown{.Name = Texts::TitleName(id),
                  .Kind = TalvorCollectionTexts::T(slot == 0   ? "KIND_HONOR"
                                                   : slot == 1 ? "KIND_POLITIC"
                                                               : "KIND_TITLE",
                                                   Texts::Category(Data::CategoryOf(id))),
                  .Condition = TalvorCollectionTexts::T("COND_LINE", Texts::Condition(id)),
                  .Bonus = TitleBonus(id),
                  .Frame = m.Equipped(TabFrames),
                  .Badge = m.Equipped(TabBadges),
                  .Ribbon = slot == 0 ? Titles::ZelkTitleVisual::HonorIcon(id) : nullptr,
                  .Counting = listed && !listed->Owned && listed->Target > 0 ? listed : nullptr,
                  .Locked = !listed || !listed->Owned,
                  .Worn = titles && titles->Wears(id),
                  .Failed = _titleTimedOut};
    if (const std::string left = TimeLeft(titles, id); !left.empty())
        shown.Condition += "\n" + TalvorCollectionTexts::T("LEFT", left);
    if (slot == 1)
        shown.WorldLine = "<" + shown.Name + ">";
    // A worn title can be taken off at once. Putting one on needs a valid slot, ownership in the
    // catalogue and an entry in the title module's own list. Nothing is possible while an answer
    // is awaited.
    shown.Usable = _wait.Id == 0 && (shown.Worn || (slot >= 0 && !shown.Locked && titles && titles->Has(id)));
    if (_titleTimedOut)
        shown.Result = TalvorCollectionTexts::T("RES_TIMEOUT");
    else if (!shown.Locked && titles && titles->ListKnown && !titles->Has(id))
        shown.Result = TalvorCollectionTexts::T("TITLE_LIST_WAIT");
    return shown;
}

void ZelkW5CollectionPanel::DrawPreview(const Collection& m)
{
    const bool any = _selected[size_t(_tab)] != 0;
    // With nothing selected the pane shows the worn look and blank texts, and neither button,
    // since any and Worn are both false.
    const Preview shown = !any                ? Preview{.Frame = m.Equipped(TabFrames), .Badge = m.Equipped(TabBadges)}
                          : _tab == TabTitles ? PreviewOfTitle(m)
                                              : PreviewOfLook(m);
    DrawLook(shown);
    Write(_pvName, shown.Name, shown.Locked ? Th().txt2 : Th().gold);
    _pvKind->SetText(shown.Kind);
    _pvCond->SetText(shown.Condition);
    BoxOf(_pvBar)->SetActive(shown.Counting);
    _pvBar->Set(Talvor::TalvorCollectionRules::Share(shown.Counting), /*instant*/ true);
    _pvBarText->SetText(Texts::Progress(shown.Counting));
    _pvBonus->SetText(shown.Bonus);
    // The opposite of the bar's switch above, because the bonus and the bar share one place.
    BoxOf(_pvBonus)->SetActive(!shown.Counting);

    const bool pending = m.IsBusy() || _wait.Id != 0;
    SetButton(_equip, {.shown = any && !shown.Worn,
                       .usable = shown.Usable,
                       .text = TalvorCollectionTexts::T(pending && !shown.Worn ? "WAIT" : "EQUIP")});
    SetButton(_unequip, {.shown = shown.Worn,
                         .usable = shown.Usable,
                         .text = TalvorCollectionTexts::T(pending && shown.Worn ? "WAIT" : "UNEQUIP")});
    Write(_result, shown.Result, shown.Failed ? Th().cinnabar : Th().jade);
}

void ZelkW5CollectionPanel::DrawLook(const Preview& shown)
{
    SetDrawn(_portrait, _portraitOf());
    // Read after SetDrawn, which has just decided whether the portrait is drawn.
    _silhouette->SetActive(!_portrait->Enabled());
    PreviewFrame->Set(shown.Frame, shown.Badge);
    // For a title, Locked concerns the title, while the frame in view is one already worn, so it
    // is not dimmed.
    PreviewFrame->Dim(shown.Locked && _tab != TabTitles);

    SetDrawn(_ribbon, shown.Ribbon);
    // Scales the width to the ribbon's height of 36 and stops at 220: art of 200 by 50 becomes 144
    // wide, and art of 400 by 40 would be 360 and is held at 220. The lower limit of 1 keeps a
    // height of 0 from being a divisor.
    if (shown.Ribbon)
        _ribbon->Box().SetWidth(std::min(220.0f, shown.Ribbon->Size().X * 36 / std::max(1.0f, shown.Ribbon->Size().Y)));
    _politic->SetText(shown.WorldLine);    // as plain text: a title may be named like a tag
    _plateName->SetText(_selfName());
    // Taken from the frame widget after Set, so the ring follows the frame it holds. Without a
    // definition the ring is switched off.
    const Talvor::TalvorFrameDef* const frame = Data::Frame(PreviewFrame->FrameId);
    const TalvorLookArt::Ring colors = TalvorLookArt::RingColors(frame);
    _plateRing->SetEnabled(frame);
    _plateRing->SetColor(Lerp(colors.Main, colors.Accent, 0.25f));
}

// ---- Wearing

void ZelkW5CollectionPanel::ClickEquip()
{
    if (Collection* const m = _module())
        _tab == TabTitles ? ChangeTitle(/*wear*/ true) : void(m->Select(uint8_t(_tab), _selected[size_t(_tab)]));
}

void ZelkW5CollectionPanel::ClickUnequip()
{
    // For frames and badges, selecting id 0 means wearing none.
    if (Collection* const m = _module())
        _tab == TabTitles ? ChangeTitle(/*wear*/ false) : void(m->Select(uint8_t(_tab), 0));
}

void ZelkW5CollectionPanel::ChangeTitle(bool wear)
{
    TitleModule* const titles = _titles();
    const uint16_t id = _selected[TabTitles];
    // One title request at a time, or the earlier wait would be overwritten. Taking off also
    // requires that the selected title is worn.
    if (!titles || _wait.Id != 0 || (!wear && !titles->Wears(id)))
        return;
    _titleTimedOut = false;
    // Hide takes a slot and not an id: 0 if the title is the main one, otherwise 1.
    const Base::Refusal refusal = wear ? titles->Select(id) : titles->Hide(titles->Main() == id ? 0 : 1);
    // The wait begins when Log returns false; otherwise the buttons stay free for another try. It
    // records the wanted state and the time at which to give up.
    if (!ZelkNotice::Log(wear ? "[W5-TALVOR] unvan seçilemedi:" : "[W5-TALVOR] unvan çıkarılamadı:", refusal))
        _wait = {id, wear, Engine::Time::Real() + Collection::AnswerSeconds};
}

// Ends the wait once the title module reports the wanted state. A wait of {7, true} is over when
// Wears(7) becomes true, and one of {7, false} when it becomes false.
void ZelkW5CollectionPanel::SettleTitle()
{
    if (_wait.Id == 0)
        return;
    // Without a title module this stays false, so the wait runs to its deadline and ends as a
    // timeout.
    const bool done = _titles() && _titles()->Wears(_wait.Id) == _wait.Wear;
    if (!done && Engine::Time::Real() < _wait.Until)
        return;
    _titleTimedOut = !done;
    _wait = {};
}

// ---- For checks

void ZelkW5CollectionPanel::ClickEquipForTest() { PressButton(_equip); }
void ZelkW5CollectionPanel::ClickUnequipForTest() { PressButton(_unequip); }
std::string ZelkW5CollectionPanel::EquipText() const { return Read(_equip->label); }
bool ZelkW5CollectionPanel::EquipShown() const { return IsSeen(_equip->Rect()); }
// A hidden button counts as off, whatever its usable flag says.
bool ZelkW5CollectionPanel::EquipOn() const { return EquipShown() && IsUsable(_equip); }
bool ZelkW5CollectionPanel::UnequipShown() const { return IsSeen(_unequip->Rect()); }
bool ZelkW5CollectionPanel::UnequipOn() const { return UnequipShown() && IsUsable(_unequip); }
bool ZelkW5CollectionPanel::RibbonShown() const { return _ribbon->Enabled(); }
bool ZelkW5CollectionPanel::PlateRingShown() const { return _plateRing->Enabled(); }
bool ZelkW5CollectionPanel::PreviewBarShown() const { return IsSeen(BoxOf(_pvBar)); }

}
