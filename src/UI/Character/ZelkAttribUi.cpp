/*
 * Shows four attributes and the values derived from them beside the equipment window, and lets
 * free points be given out. Step collects points in a draft that exists only here, Redraw shows it
 * on top of the real totals, and Apply sends it off and empties it. Changes in the followed
 * ZelkAttrib only set a flag, and the next Update redraws once however many there were. The draft
 * is dropped when the player leaves the world.
 */
#include "UI/Character/ZelkAttribUi.h"

#include "Base/Switch.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Character::ZelkAttrib;

namespace {

constexpr std::array<uint32_t, 4> NameIds = {4001, 3996, 3969, 3994};
// Gives the stat shown in each row: the third row shows stat 3 and the fourth stat 2. All the
// other arrays are indexed by stat, so a different order on screen needs a change only here.
constexpr std::array<size_t, 4> RowStat = {0, 1, 3, 2};

}

ZelkAttribUi::ZelkAttribUi()
    : _attrib(Systems::Running<ZelkAttrib>, [this](ZelkAttrib& attrib) {
          _dirty = true;
          std::vector<Base::Subscription> heard;
          heard.push_back(attrib.Changed.Subscribe([this] { _dirty = true; }));
          heard.push_back(attrib.Link.LeftWorld.Subscribe([this] { _draft = {}; }));    // the next one has other points
          return heard;
      })
{}

// The bag has to be built by now, because Build returns nothing without it and its equipment
// window.
const UiPart legacyAttribPart =
    OnCanvas<ZelkAttribUi>(260, [](ZelkGameUi& ui) { ui.Attrib = ZelkAttribUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkAttribUi> ZelkAttribUi::Build(const Ref<Canvas>&, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    if (!bag || !bag->Equip)
        return {};
    const Ref<Box> panel = ZelkUiKit::Rect("Nitelikler", &bag->Equip->Rect(), TopRight, TopRight, TopLeft, {4, -40}, {220, 330});
    ZelkUiKit::Panel(panel, ZelkUiKit::PanelColor, true);
    const Ref<ZelkAttribUi> ui = panel->Add<ZelkAttribUi>();
    ui->Panel = panel;
    ui->_client = client;
    ui->BuildControls();
    return ui;
}

void ZelkAttribUi::BuildControls()
{
    const auto text = [this](const Engine::Rect& at, float size, const Color& color, Align align = Align::MidlineLeft) {
        const Ref<Label> label =
            ZelkUiKit::Text(ZelkW5Ui::TL("Yazi", Panel, at.X, at.Y, at.Width, at.Height), "", size, color, align);
        label->SetWrap(false);
        return label;
    };
    const auto button = [this](std::string_view caption, const ZelkUiKit::ButtonPlace& place, std::function<void()> action) {
        const Ref<Button> made = ZelkUiKit::PlacedButton(Panel, caption, place, std::move(action));
        // Stays hidden until Redraw finds that points can be given out.
        made->MyNode().SetActive(false);
        return made;
    };

    for (size_t row = 0; row < Stats; row++) {
        const size_t stat = RowStat[row];
        // The rows start at 38, 68, 98 and 128, which leaves room for the line of free points at
        // 160. Labels count y downwards, while the buttons below take it negated.
        const float y = 38 + 30 * float(row);
        _lab[stat] = text({12, y, 80, 24}, 14, {0.85f, 0.75f, 0.5f});
        _val[stat] = text({88, y, 70, 24}, 14, {});
        _minus[stat] = button("-", {TopLeft, {154, -y}, {26, 24}, 16}, [this, stat] { Step(stat, -1); });
        _plus[stat] = button("+", {TopLeft, {184, -y}, {26, 24}, 16}, [this, stat] { Step(stat, 1); });
    }
    _free = text({12, 160, 120, 22}, 13, {0.62f, 0.84f, 1});
    _apply = button("Uygula", {TopLeft, {132, -160}, {76, 22}}, [this] { Apply(); });
    _derived = text({12, 192, 200, 130}, 12, {}, Align::TopLeft);
    _derived->SetLineSpacing(6);
}

const Base::Switch allotsAttributes("-zelkAttribAllot", "free attribute points can be given out: the server must know that");

bool ZelkAttribUi::AllotEnabled() { return allotsAttributes.IsGiven(); }
bool ZelkAttribUi::Visible() const { return Panel && Panel->MyNode().Active(); }

std::string ZelkAttribUi::L(uint32_t id, std::string_view fallback)
{
    const std::string text = ZelkNoticeOut::T(id);
    return text.empty() ? std::string(fallback) : text;
}

/// The panel hangs on the equipment window, and so runs only while that is open.
void ZelkAttribUi::Update()
{
    // Without attributes the flag is not touched, so the redraw is made up for as soon as they are
    // there.
    if (_attrib.Now() && std::exchange(_dirty, false))
        Redraw();
}

void ZelkAttribUi::Step(size_t stat, int32_t change)
{
    const ZelkAttrib* const attrib = _attrib.Now();
    // Refuses to go below 0 or to draft more than there is: with 3 free points and a draft of 2
    // and 1, a plus does nothing and a minus still works. The limit is tested against the points
    // drafted so far, which fits the steps of one that the buttons send.
    if (!attrib || _draft.at(stat) + change < 0 || (change > 0 && Drafted() >= attrib->FreePoints))
        return;
    _draft[stat] += change;
    Redraw();
}

void ZelkAttribUi::Apply()
{
    ZelkAttrib* const attrib = _attrib.Now();
    if (!attrib || Drafted() == 0 || !AllotEnabled())
        return;
    // The order of the arguments is that of the stats, not of the rows. The draft is emptied
    // whatever Allot answers.
    ZelkNotice::Tell("nitelik", attrib->Allot(_draft[0], _draft[1], _draft[2], _draft[3]));
    _draft = {};
    Redraw();
}

void ZelkAttribUi::Redraw()
{
    const ZelkAttrib* const attrib = _attrib.Now();
    if (!attrib)
        return;
    const bool allots = AllotEnabled() && attrib->FreePoints > 0;
    const std::array<int64_t, Stats> totals = {attrib->StrTotal(), attrib->WisdomTotal(), attrib->DexTotal(), attrib->ConTotal()};
    for (size_t stat = 0; stat < Stats; stat++) {
        const int32_t draft = _draft[stat];
        _lab[stat]->SetText(ZelkNoticeOut::T(NameIds[stat]));
        // The large number already contains the draft: a total of 25 with 2 drafted points reads
        // "27 (+2)".
        _val[stat]->SetText(Markup("{0}").With(totals[stat] + draft)
                            + (draft > 0 ? Markup(" <size=80%><color=#9FD7FF>(+{0})</color></size>").With(draft) : Markup()));
        _minus[stat]->MyNode().SetActive(allots);
        _minus[stat]->SetInteractable(draft > 0);
        _plus[stat]->MyNode().SetActive(allots);
        _plus[stat]->SetInteractable(Drafted() < attrib->FreePoints);
    }
    // With the switch given, this line also appears at 0 points, while the buttons need at least
    // one. With 5 free points and 2 drafted it says 3.
    _free->SetText(AllotEnabled() ? ZelkUiText::T("Serbest puan: {0}", int64_t(attrib->FreePoints) - Drafted()) : "");
    _apply->MyNode().SetActive(allots);
    _apply->SetInteractable(Drafted() > 0);
    _derived->SetText(Derived(*attrib));
}

std::string ZelkAttribUi::Derived(const ZelkAttrib& attrib) const
{
    const Ref<Game::ZelkCombat> combat = _client ? _client->combat : nullptr;
    // Puts the current value before the maximum if there is one: Hp 120 of 300 reads "120/300".
    // Without combat data, or with a negative value, only "300" remains.
    const auto left = [&](float Game::ZelkCombat::* value) {
        return combat && (*combat).*value >= 0 ? Format("{0:0}/", (*combat).*value) : "";
    };
    // The upper end of the attack range is never below the lower one: 50 with an upper value of 0
    // reads "50-50".
    return Format("{0} {1}{2:0}\n{3} {4}{5:0}\n{6} {7:0}-{8:0}", L(6995, "Can"), left(&Game::ZelkCombat::Hp), attrib.MaxHp,
                  L(6768, "Mana"), left(&Game::ZelkCombat::Mp), attrib.MaxMp, L(3971, "F. Atak"), attrib.Patk,
                  std::max(attrib.Patk, attrib.PatkUp))
           + Format("\n{0} {1:0}\n{2} {3:0}\n{4} {5:0}", L(3979, "B. Atak"), attrib.Matk, L(4002, "F.Def."), attrib.Pdef,
                    L(3995, "B. Def."), attrib.Mdef);
}

std::string ZelkAttribUi::Text() const
{
    std::string text;
    // Reads the labels, so it gives the state of the last Redraw, with the values in the order of
    // the stats.
    for (const Ref<Label>& value : _val)
        text += value->Text() + "\n";
    return text + _free->Text() + "\n" + _derived->Text();
}

}
