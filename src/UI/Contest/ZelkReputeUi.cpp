/*
 * Shows the player's standing as four values and runs the master contribution shop below them.
 * Build makes the window and, if the bag has an equipment panel, a button there that toggles it;
 * the shop's rows are built on opening, if there are none yet. While open, Update redraws every
 * half second, as ExchangeDone is the one event listened to. A purchase goes from BuyRow to
 * ZelkRepute::Exchange, and its outcome lands in LastResult.
 */
#include "UI/Contest/ZelkReputeUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Repute;
using ZelkUiKit::PlacedButton;
namespace PanelKit = ZelkPanelWindowKit;

namespace {

constexpr float RowPitch = 30;

// A value not yet known shows as a grey question mark, so that it isn't taken for a real 0.
Markup Value(const char* name, bool known, int64_t value)
{
    return Markup("<color=#D9C08A>{0}:</color>  {1}")
        .With(ZelkUiText::T(name), known ? Markup::Plain(ZelkUiText::Num(value)) : Markup("<color=#888>?</color>"));
}

Markup Values(const ZelkRepute& repute)
{
    Markup prestige = Value("Prestij", repute.PrestigeKnown(), repute.Prestige);
    // The level is added only when the prestige is known; the hint for the next one needs a
    // threshold of at least 1.
    if (repute.PrestigeKnown())
        prestige += ZelkUiKit::Own(Markup("  <color=#FFD84A>Sv {0}</color>")).With(repute.PrestigeLevel());
    if (repute.NextPrestigeLevelMin() >= 1)
        prestige +=
            ZelkUiKit::Own(Markup(" <size=85%><color=#aaa>(sonraki {0})</color></size>")).With(repute.NextPrestigeLevelMin());
    return Markup("{0}\n{1}\n{2}\n{3}")
        .With(Value("Şöhret", repute.ReputeKnown(), repute.Repute), prestige,
              Value("Ün", repute.ReputationKnown(), repute.Reputation),
              Value("Usta katkısı", repute.MasterValKnown(), repute.MasterVal));
}

}

ZelkReputeUi::ZelkReputeUi()
    : _repute(Systems::Running<ZelkRepute>, [this](ZelkRepute& repute) {
          return repute.ExchangeDone.Subscribe(
              [this](ReputeShopKind, int32_t, uint32_t, uint32_t, const ReputeShopEntry*, const std::string& text) {
                  LastResult = text;
                  // 0 is not later than any clock reading, so the next Update of an open window
                  // redraws at once instead of waiting out the half second.
                  _nextDraw = 0;
              });
      })
{}

const UiPart legacyReputePart =
    OnCanvas<ZelkReputeUi>(250, [](ZelkGameUi& ui) { ui.Repute = ZelkReputeUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkReputeUi> ZelkReputeUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("Itibar", &canvas->Box());
    const Ref<ZelkReputeUi> window = root->Add<ZelkReputeUi>();
    window->_client = client;
    window->BuildWindow(root);
    if (bag && bag->Equip) {
        const auto opener =
            PlacedButton(&bag->Equip->Rect(), "İtibar", {.corner = {1, 1}, .offset = {-40, -66}, .size = {70, 22}},
                         [window] { window->Toggle(); });
        opener->MyNode().Name = "ItibarDugmesi";
    }
    return window;
}

void ZelkReputeUi::BuildWindow(const Ref<Box>& root)
{
    Win = ZelkContestUi::Win("ItibarPenceresi", root, {0.5f, 0.5f}, {-140, 30}, {420, 470});
    PanelKit::Label(Win, "İTİBAR", 18, ZelkUiKit::OptionColor, Align::Center, 0, -10, 420, 26);
    PlacedButton(Win, "Kapat", {.corner = {1, 1}, .offset = {-8, -8}, .size = {60, 24}}, [this] { Toggle(); });
    _values = PanelKit::Label(Win, "", 14, {}, Align::TopLeft, 16, -44, 388, 110, /*wrap*/ true);
    _values->SetLineSpacing(8);
    PanelKit::Label(Win, "Usta katkı dükkânı", 15, ZelkUiKit::OptionColor, Align::MidlineLeft, 16, -164, 388, 22);
    const Ref<Box> region = ZelkW5Ui::Stretch("Dukkan", Win, 12, 190, 12, 12);
    ZelkW5Ui::Img(region, Color{0, 0, 0, 0.35f});
    Ref<Engine::Ui::ScrollView> scroll;    // more than eight goods would hang out of the window
    // Only the content box is kept; its height is set in BuildRows, once the number of goods is
    // known.
    _shop = ZelkW5Ui::ScrollView(region, scroll, RowPitch, /*fromTop*/ true);
    PanelKit::UseGameFont(&root->MyNode());
}

void ZelkReputeUi::BuildRows()
{
    for (ReputeShopEntry& entry : ZelkRepute::Shop(ReputeShopKind::Master)) {
        // The size before the row is added, so it is the new row's index: the first gets 0 and y
        // 0, the third 2 and y 60. The buy button captures it by value and BuyRow looks the entry
        // up with it.
        const int32_t i = ShopRows();
        const Ref<Box> row = ZelkW5Ui::TopStrip("Mal" + std::to_string(i), _shop, 0, 0, RowPitch * float(i), 28);
        ZelkW5Ui::Img(row, Color{0.15f, 0.12f, 0.10f, 0.6f})->PointerTarget = true;
        // The 70 on the right keeps the name clear of the button, which takes 56 + 6 = 62.
        const Ref<Label> name = ZelkUiKit::Text(ZelkW5Ui::Stretch("Ad", row, 8, 0, 70, 0), "", 13, {}, Align::MidlineLeft);
        name->SetWrap(false);
        name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        const auto buy =
            PlacedButton(row, "Al", {.corner = {1, 0.5f}, .offset = {-6, 0}, .size = {56, 22}}, [this, i] { BuyRow(i); });
        _rows.emplace_back(std::move(entry), ExchangeLine{name, buy});
    }
    _shop->SetHeight(RowPitch * float(ShopRows()));
    // These labels didn't exist when BuildWindow set the font, so they need their own call.
    PanelKit::UseGameFont(&_shop->MyNode());
}

bool ZelkReputeUi::Open() const { return ZelkW5Pieces::IsShown(Win); }

std::string ZelkReputeUi::ValuesText() const { return ZelkW5Pieces::TextOf(_values); }

std::vector<Ref<Box>> ZelkReputeUi::HitPanels() const { return ZelkW5Pieces::ShownOf({Win}); }

void ZelkReputeUi::Toggle()
{
    Win->SetActive(!Open());
    if (!Open())
        return;
    ZelkW5Front::ToTop(&MyNode());
    // Rows are built once and kept, so the entry addresses handed to Exchange stay put.
    if (_rows.empty())
        BuildRows();
    Redraw();
}

void ZelkReputeUi::Redraw()
{
    const ZelkRepute* repute = _repute.Now();
    if (!repute)
        return;
    _values->SetText(Values(*repute));
    for (const auto& [entry, line] : _rows) {
        const bool affordable = repute->CanAfford(&entry);
        line.Show(ZelkUiKit::Own(Markup("{0}  <size=85%><color={1}>{2} katkı</color></size>"))
                      .With(entry.ItemKnown ? entry.PlainName() : "eşya " + std::to_string(entry.ItemId),
                            affordable ? "#9FD7FF" : "#888", entry.Price),
                  affordable);
    }
}

void ZelkReputeUi::BuyRow(int32_t i)
{
    // The cast turns a negative i into a huge number, so one comparison rejects both ends: -1
    // fails like an index past the last row.
    if (size_t(i) >= _rows.size() || !_repute.Now())
        return;
    // A refusal is known at once and its reason kept here; the result of an accepted exchange
    // arrives through ExchangeDone.
    if (const Base::Refusal refusal = _repute.Now()->Exchange(&_rows[size_t(i)].first); ZelkNotice::Tell("itibar", refusal))
        LastResult = refusal.Why();
}

void ZelkReputeUi::Update()
{
    constexpr float Every = 0.5f;
    _repute.Now();
    if (!_client || !_client->Self)
        Win->SetActive(false);
    // Unscaled time, so a slowed or paused game doesn't hold up the redraw.
    if (!Open() || Engine::Time::Unscaled() < _nextDraw)
        return Engine::Rest();
    _nextDraw = Engine::Time::Unscaled() + Every;
    Redraw();
}

}
