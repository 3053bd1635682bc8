/*
 * Runs the war flag window while the game goes on. Events of the module arrive through _m and
 * mostly end in Redraw, which empties everything and fills it again from the flag in the slot.
 * OnTrained then lays the rolled values over that state, and _rolled remembers which flag they
 * belong to until the next Redraw. Clicks on the boxes and buttons go through Click, and uses of
 * item cells through HandleUse.
 */
#include "UI/Services/ZelkW5WarFlagUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkEffectTips.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Replace;
using Game::ZelkTexts::Format;
using Ztl::ZelkWarFlag;

namespace {

constexpr const char* WarFlagLog = "savasyazit";

const PlayerAction warFlagAction({.Place = 310,
                                  .Menu = ActionMenu::Extra,
                                  .Name = "SavasYaziti",
                                  .Art = "BTN_JIE_NAN",
                                  .GameText = 10581,
                                  .Do = [](ZelkGameUi&) {
                                      if (ZelkW5WarFlagUi::Instance)
                                          ZelkW5WarFlagUi::Instance->Toggle();
                                  }});

// Null while the module isn't running, so callers check it, or have a flag in hand that came from
// it.
ZelkWarFlag* WarFlag() { return Systems::Running<ZelkWarFlag>(); }
ItemPtr Flag() { return WarFlag() ? WarFlag()->SlotItem() : nullptr; }
std::string WithNumber(uint32_t text, int64_t number) { return Replace(ZelkW5Wording::Raw(text), "%d", std::to_string(number)); }
bool IsOn(const Ref<Image>& image) { return image->MyNode().ActiveSelf(); }

/// The text id of an effect's name; none for an effect that has no words.
std::optional<int32_t> NameOf(int32_t effectId)
{
    int32_t prefix = 0, suffix = 0;
    // An id of -1 is turned away before the lookup. TryGet also fills suffix, which isn't needed
    // here.
    return effectId != -1 && Game::ZelkEffectTips::TryGet(effectId, prefix, suffix) ? std::optional(prefix) : std::nullopt;
}

const UiPart warFlagPart = OnOwnRoot<ZelkW5WarFlagUi>("W5SavasYazit");
const ZelkItemClaim warFlagClaim(
    ZelkItemClaim::WarFlag,
    [](ZelkItemCell& cell) { return ZelkW5WarFlagUi::Instance && ZelkW5WarFlagUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkW5WarFlagUi::Instance && ZelkW5WarFlagUi::Instance->Takes(cell); });

}

ZelkW5WarFlagUi::ZelkW5WarFlagUi()
    : _m(WarFlag, [this](ZelkWarFlag& module) {
          return AllOf(module.WindowRequested.Subscribe([this] { Show(); }),
                       module.Trained.Subscribe(std::bind_front(&ZelkW5WarFlagUi::OnTrained, this)),
                       module.Saved.Subscribe([this] { Redraw(); }),
                       module.MaxScoreChanged.Subscribe(std::bind_front(&ZelkW5WarFlagUi::OnMaxScore, this)),
                       module.Items.PanelChanged.Subscribe([this](int32_t panel) {
                           // A Redraw would wipe the rolled values and take the save button away,
                           // so a change that leaves the rolled flag in the slot is passed over.
                           // Once the flag is taken out or exchanged, the ids differ and the
                           // window is drawn anew.
                           const bool isRolled = Flag() && Flag()->Erid == _rolled;    // the server only tells where it lies
                           if (panel == ZelkWarFlag::Panel && Open() && !isRolled)
                               Redraw();
                       }));
      })
{}

bool ZelkW5WarFlagUi::Ready(const ZelkGameUi& ui) { return bool(ui.Items); }

void ZelkW5WarFlagUi::Update()
{
    const ZelkWarFlag* module = _m.Now();
    // Closes the window when the module is gone or the player is no longer in the world.
    if (Open() && !(module && module->Link.InWorld))
        Hide();
    // The flag can vanish from the slot while its name still stands here. Redraw empties the name,
    // so this doesn't repeat in the next Update.
    if (Open() && !Flag() && !NameLabel->Text().empty())
        Redraw();
    Engine::Rest();
}

void ZelkW5WarFlagUi::Show()
{
    // A closed window opens only if the module's Opening agrees; an open one is just drawn again.
    if (!Open() && !(WarFlag() && WarFlag()->Opening()))
        return;
    _pane.Show(Ui);
    Redraw();
}

void ZelkW5WarFlagUi::Hide()
{
    ZelkW5Tooltip::Of(Scaled)->Hide();
    // The pane is asked first, so it is hidden even when the module is already gone, as it can be
    // when Update calls this.
    if (_pane.Hide() && WarFlag())
        WarFlag()->Closed();
}

void ZelkW5WarFlagUi::Change::Show(const std::string& text, int64_t by) const
{
    Value->SetText(text);
    // Only the sign counts here; 0 hides both arrows.
    Up->MyNode().SetActive(by > 0);
    Down->MyNode().SetActive(by < 0);
}

// Both buttons lie on the same place, so they are switched together.
void ZelkW5WarFlagUi::ShowButtons(bool save)
{
    _feed->Rect()->SetActive(!save);
    _save->Rect()->SetActive(save);
}

void ZelkW5WarFlagUi::Redraw()
{
    const ItemPtr flag = Flag();
    const size_t level = size_t(flag ? std::max(0, flag->Upgrade) : 0);
    for (size_t star = 0; star < _solid.size(); star++) {    // a whole star for two levels
        // Level 7 shows three solid stars, at 0 to 2, and a line star at 3 for the odd level.
        // Without a flag the level is 0 and no star is lit.
        _solid[star]->MyNode().SetActive(star < level / 2);
        _line[star]->MyNode().SetActive(star == level / 2 && level % 2 == 1);
    }
    // Everything is emptied first, because ShowFlag fills only what the flag has. Number must be 0
    // as well, since OnTrained subtracts it even for a row without a name.
    for (Row& row : _rows) {
        row.Number = 0;
        row.Rolled.Show("", 0);
        for (const Ref<Label>& label : {row.Name, row.Value, row.NewName})
            label->SetText("");
    }
    for (const Ref<Label>& label : {NameLabel, _level, _attributes, _honour, _points, _ranking})
        label->SetText("");
    _newScore.Show("", 0);
    Score = 0;
    Cost = 0;
    // Gives up the roll, so OnTrained has to set this after its own Redraw.
    _rolled = 0;
    ShowButtons(false);
    _pane.Refresh();
    if (flag)
        ShowFlag(*flag);
}

void ZelkW5WarFlagUi::ShowFlag(const Items::ZelkItem& flag)
{
    const int32_t level = std::max(0, flag.Upgrade);
    const Items::ItemWholeInfo record = flag.Raw ? *flag.Raw : Items::ItemWholeInfo();
    NameLabel->SetText(Format(flag.Name()));
    _level->SetText(Format(
        Replace(Replace(ZelkW5Wording::Raw(90503), "%s", ZelkW5Wording::Raw(LevelText(level))), "%d", std::to_string(level))));

    std::string seals;
    // The last slot belongs to the range. An effect without a name is left out.
    for (size_t slot = Items::ZelkWear::IdentifySlotFirst; slot <= Items::ZelkWear::IdentifySlotLast; slot++)
        if (const auto name = NameOf(record.EffectId[slot]))
            seals += Base::Format("{0}+{1:0} ", Game::ZelkEffectTips::Text(*name), Base::RoundEven(record.EffectValue[slot]));
    _attributes->SetText(Format(seals));

    // An empty optional compares as less than 0, so this one test also covers an effect without a
    // name, and the body may read *name.
    for (size_t i = 0; i < _rows.size(); i++)
        if (const auto name = NameOf(record.EffectId[i]); name > 0) {
            Row& row = _rows[i];
            row.Number = Base::ToInt(record.EffectValue[i]);
            row.Name->SetText(Format(Game::ZelkEffectTips::Text(*name)));
            row.Value->SetText(std::to_string(row.Number));
            // Uses the whole number that the row shows, not the raw value of the record.
            Score += Weight(record.EffectId[i]) * float(row.Number);
        }
    // Has to wait for the full Score, because the rank percent comes from it. The module needs no
    // check here: ShowFlag runs only with a flag that came from it.
    Cost = CostOf(level, RankPercent(Score), WarFlag()->TodayCount);
    _honour->SetText(WithNumber(90504, Cost));
    _points->SetText(WithNumber(90505, Cost));
    _ranking->SetText(RankText(Score));
}

void ZelkW5WarFlagUi::OnTrained(int32_t kind, const Ztl::ZelkWarFlagResult& result)
{
    // Comes first, as it clears an earlier roll and reckons anew the Score and the numbers that
    // the result is compared with.
    Redraw();
    // Kept for OnMaxScore, which may write the rank of the rolled score.
    _newScore0 = result.Score;
    if (!Flag())
        return;
    const bool mayBeSaved = ZelkWarFlag::SaveShownAfter(kind, result.Score, Score);
    _rolled = mayBeSaved ? Flag()->Erid : 0;
    ShowButtons(mayBeSaved);
    for (size_t i = 0; i < _rows.size(); i++) {
        // Widened before subtracting, so two far apart 32-bit values can't overflow.
        const int64_t by = int64_t(result.Values[i]) - _rows[i].Number;
        _rows[i].NewName->SetText(Markup::Trusted(_rows[i].Name->Text()));
        // A roll of 120 against 100 reads 120(+20) with the up arrow, and 90 reads 90(-10) with
        // the down arrow.
        _rows[i].Rolled.Show(Base::Format(by < 0 ? "{0}(-{1})" : "{0}(+{1})", result.Values[i], std::abs(by)), by);
    }
    const float by = result.Score - Score;
    // A change of less than one point upward, or up to one downward, counts as none: -0.6 reads
    // (+0) and shows no arrow.
    if (by < -1)
        _newScore.Show(Base::Format("{0:0}(-{1:0})", result.Score, -by), -1);
    else
        _newScore.Show(Base::Format("{0:0}(+{1:0})", result.Score, by >= 1 ? by : 0), by >= 1);
}

void ZelkW5WarFlagUi::OnMaxScore(int32_t kind, int32_t max)
{
    constexpr int32_t afterARoll = 1;
    // Kept whatever the kind, since RankPercent uses it from now on. The text is written again
    // only after a roll, and then for the rolled score.
    _maxScore = float(max);
    if (kind == afterARoll && Open())
        _ranking->SetText(RankText(_newScore0));
}

void ZelkW5WarFlagUi::Click(std::string_view name)
{
    // Feed and save only ask the module; the window changes when Trained or Saved comes back.
    // Cancel needs no module, because Redraw alone drops the roll.
    if (name == "feed" && WarFlag())
        WarFlag()->Feed(Auto, Onur);
    else if (name == "save" && WarFlag())
        WarFlag()->Save();
    else if (name == "cancel")
        Redraw();
    else if (name == "close")
        Hide();
    else if (name == "auto")
        Auto = !Auto;
    else if (name == "onur" || name == "puan")
        Onur = name == "onur";
    Boxes();
}

void ZelkW5WarFlagUi::Boxes()
{
    _honourMark->SetEnabled(Onur);
    _pointsMark->SetEnabled(!Onur);
    _autoMark->SetEnabled(Auto);
}

bool ZelkW5WarFlagUi::HandleUse(ZelkItemCell& cell)
{
    constexpr uint32_t onlyFlagsText = 66486;
    // False tells the caller that the use wasn't handled here.
    if (!Takes(cell) || !WarFlag())
        return false;
    const ItemPtr item = cell.Item();
    // A flag from elsewhere goes into the slot, and another item from elsewhere brings a warning.
    // An item in the pane's own cell goes back to the bag, which is opened first. An empty cell of
    // the pane does nothing but still counts as handled.
    if (!_pane.Owns(cell) && ZelkWarFlag::IsFlag(item)) {
        ZelkNotice::Tell(WarFlagLog, WarFlag()->Items.Move(item, ZelkWarFlag::Panel, 0, 0));
    } else if (!_pane.Owns(cell)) {
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, WarFlagLog, onlyFlagsText, "SV49.87");
    } else if (item) {
        Ui->Items->OpenBag();
        _pane.ToBag(item, WarFlagLog);
    }
    return true;
}

std::string ZelkW5WarFlagUi::LevelTip() const
{
    if (!Flag())
        return {};
    const int32_t level = std::max(0, Flag()->Upgrade);
    // Below the highest level the tip gives the points still missing: if the next level needs 1200
    // and the score is 950, it says 250.
    return Format(level >= ZelkWarFlag::MaxLevel() ? ZelkW5Wording::Raw(ZelkWarFlag::MaxLevelText)
                                                   : WithNumber(90513, int64_t(ScoreNeeded(level + 1)) - Base::ToInt(Score)))
        .Shown();
}

bool ZelkW5WarFlagUi::FeedShown() const { return _feed->MyNode().ActiveSelf(); }
bool ZelkW5WarFlagUi::SaveShown() const { return _save->MyNode().ActiveSelf(); }
int32_t ZelkW5WarFlagUi::SolidStars() const { return int32_t(std::ranges::count_if(_solid, IsOn)); }
int32_t ZelkW5WarFlagUi::LineStars() const { return int32_t(std::ranges::count_if(_line, IsOn)); }

std::string ZelkW5WarFlagUi::View() const
{
    // The order is fixed: name, level, attributes, the rows as name=value, then honour, points and
    // rank, with | between them.
    std::vector parts = {NameLabel->Text(), _level->Text(), _attributes->Text()};
    for (const Row& row : _rows)
        parts.push_back(row.Name->Text() + "=" + row.Value->Text());
    parts.insert(parts.end(), {_honour->Text(), _points->Text(), _ranking->Text()});
    return Base::Join(parts, "|");
}

std::string ZelkW5WarFlagUi::NewView() const
{
    std::string view;
    // Each row brings its own | at the end, after an arrow if one is shown, so the new score can
    // follow directly.
    for (const Row& row : _rows)
        view += row.NewName->Text() + "=" + row.Rolled.Value->Text()
                + (IsOn(row.Rolled.Up)     ? "↑|"
                   : IsOn(row.Rolled.Down) ? "↓|"
                                           : "|");
    return view + _newScore.Value->Text();
}

std::string ZelkW5WarFlagUi::BoxView() const
{
    // Asks Enabled, because Boxes switches the image itself and not its node as the arrows and
    // stars do.
    const auto word = [](const Ref<Image>& mark) { return mark->Enabled() ? "True" : "False"; };
    return Base::Format("{0}|{1}|{2}", word(_honourMark), word(_pointsMark), word(_autoMark));
}

}
