/*
 * Lists the recipes of the player's profession, shows what the selected one needs and asks the
 * module to produce it. Show and skill changes reload the list, then Select and Scroll keep the
 * selection and the page inside it. Results and refusals end up in LastResult, which holds markup,
 * and Refresh draws it along with the rows and details. Since bag counts are read while drawing, a
 * timer refreshes the window as well.
 */
#include "UI/Forge/ZelkPharmacyUi.h"

#include "Engine/Ui/Button.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Craft::Recipe;
using Craft::ZelkPharmacy;
using Items::ZelkInventory;

namespace {

const PlayerAction productionAction({.Place = 530,
                                     .Menu = ActionMenu::PhoneOnly,
                                     .Name = "Uretim",
                                     .Art = "BN_FUNC_11",    // the forge's anvil
                                     .Offered = [] { return ZelkPharmacy::Ported; },
                                     .Key = "Pharmacy1",
                                     .Usual = Engine::Key::O,
                                     .Text = "W5.KEY.PRODUCTION",
                                     .Do = PlayerAction::Toggles(&ZelkGameUi::Pharmacy)});

constexpr Color RowColor{0.15f, 0.12f, 0.10f, 0.6f}, SelectedRowColor{0.55f, 0.40f, 0.15f, 0.6f};
constexpr float RefreshSeconds = 0.2f;    // for what the bag holds, and the end of waiting

// Green for a requirement met or a success, red otherwise.
Markup Judged(bool good, std::string_view text)
{
    return Markup("<color={0}>{1}</color>").With(good ? "#5FE05F" : "#E07060", text);
}
// Without an inventory the count is 0, so materials then show as lacking.
int32_t InBag(int32_t id) { return ZelkInventory::Instance ? ZelkInventory::Instance->CountInBag(id) : 0; }

}

ZelkPharmacy* ZelkPharmacyUi::Pharmacy() { return Systems::Running<ZelkPharmacy>(); }

ZelkPharmacyUi::ZelkPharmacyUi()
    : _module(Pharmacy, [this](ZelkPharmacy& pharmacy) {
          const auto onResult = [this](bool success, int32_t, const std::string& text) {
              // LastResult is later parsed as markup, so the source is stored with its colour.
              // Plain text must be escaped before it goes in there, as Tell and ComposeSelected
              // do.
              LastResult = Judged(success, text).Source();
              MarkDirty();
          };
          return AllOf(pharmacy.ComposeResult.Subscribe(onResult), pharmacy.SkillChanged.Subscribe([this] { OnSkillChanged(); }));
      })
{}

const UiPart legacyPharmacyPart =
    OnCanvas<ZelkPharmacyUi>(390, [](ZelkGameUi& ui) { ui.Pharmacy = ZelkPharmacyUi::Build(ui.canvas, ui.client); });

Ref<ZelkPharmacyUi> ZelkPharmacyUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkPharmacyUi> ui = Hold<ZelkPharmacyUi>("Uretim", canvas, client);
    ui->BuildWindow();
    ui->RefreshEvery(RefreshSeconds);
    return ui;
}

// ---- texts

std::string ZelkPharmacyUi::ProName(uint8_t profession)
{
    return profession == GameData::Items::MaterialCompose::ProGuiShou  ? "Usta El"
           : profession == GameData::Items::MaterialCompose::ProHuaTuo ? "Hekim"
                                                                       : "yok";
}

// The grade is the distance from the first type of either profession: GuiShouFirst + 2 gives
// "III". A type outside both runs of four is shown as its number.
std::string ZelkPharmacyUi::TypeName(int32_t type)
{
    constexpr const char* grades[] = {"I", "II", "III", "IV"};
    for (const int32_t first : {GameData::Items::MaterialCompose::GuiShouFirst, GameData::Items::MaterialCompose::HuaTuoFirst})
        if (type >= first && type < first + std::ssize(grades))
            return grades[type - first];
    return std::to_string(type);
}

Markup ZelkPharmacyUi::Product(int32_t id, std::string_view fallback)
{
    const Markup name = ZelkUiKit::ItemName(id);
    // An empty name or one that starts with '#' counts as missing. The fallback then stands in, or
    // "eşya 123" for id 123 when there is none, with a note that the table lacks it.
    if (!name.Empty() && !name.Shown().starts_with('#'))
        return name;
    return ZelkUiKit::Own(Markup("{0} <color=#888>(tabloda yok)</color>"))
        .With(fallback.empty() ? ZelkUiText::T("eşya {0}", id) : std::string(fallback));
}

Markup ZelkPharmacyUi::Detail(const Recipe& recipe, int32_t skillLevel) const
{
    // Shows the needed value, not the player's: at level 30 a recipe for level 35 gets a red 35.
    const auto least = [](int32_t has, int32_t needed) { return Judged(has >= needed, std::to_string(needed)); };
    const std::string name = ZelkPharmacy::RecipeName(&recipe);
    Markup text =
        ZelkUiKit::Own(Markup("<b>{0}</b>\nÜrün: {1} (%{2})")).With(name, Product(recipe.ProductId, name), recipe.Product1Rate);
    // This line and those for skill, money and tool are left out when the recipe's value is 0 or
    // less.
    if (recipe.Product2Id > 0)
        text += ZelkUiKit::Own(Markup("\nYan ürün: {0} (%{1})")).With(Product(recipe.Product2Id, ""), recipe.Product2Rate);
    text += ZelkUiKit::Own(Markup("\nSeviye: {0}   Süre: {1:0.#} sn"))
                .With(least(PlayerLevel(), recipe.PlayerLevelRequire), recipe.ComposeTime);
    if (recipe.SkillLevelRequire > 0)
        text += ZelkUiKit::Own(Markup("   Meslek sv: {0}")).With(least(skillLevel, recipe.SkillLevelRequire));
    if (recipe.MoneyRequire > 0)
        text += ZelkUiKit::Own(Markup("\nPara: {0} bakır")).With(recipe.MoneyRequire);
    if (recipe.ToolId > 0) {
        text += ZelkUiKit::Own(Markup("\nAlet: {0}")).With(ZelkUiKit::ItemName(recipe.ToolId));
        // The condition is the inventory, not has: without one the tool is named but marked
        // neither present nor lacking.
        if (const bool has = InBag(recipe.ToolId) > 0; ZelkInventory::Instance)
            text += Markup(" ") + Judged(has, ZelkUiText::T(has ? "var" : "yok"));
    }
    text += ZelkUiKit::Own(Markup("\n\n<b>Malzemeler</b>"));
    // With 3 in the bag and 5 needed the line reads "3 / 5" in red.
    for (const auto& [id, count] : recipe.Needed())
        text +=
            Markup("\n{0}  {1}").With(ZelkUiKit::ItemName(id), Judged(InBag(id) >= count, Format("{0} / {1}", InBag(id), count)));
    return text;
}

// ---- what the player does

int32_t ZelkPharmacyUi::PlayerLevel() const { return client && client->combat ? client->combat->Level : 0; }

void ZelkPharmacyUi::Tell(const Base::Refusal& refusal)
{
    // LastResult changes only when the notice reports a refusal, so a text that ComposeSelected
    // has just set survives a success.
    if (ZelkNotice::Tell("uretim", refusal))
        LastResult = Markup::Escape(ZelkUiText::T(refusal.Why()));
}

void ZelkPharmacyUi::Toggle()
{
    // Closing comes before the checks, so an open window can be closed whatever the module says.
    if (Open())
        return ShowWin(false);
    if (!ZelkPharmacy::Ported)
        return;
    // A missing module is turned into a refusal as well, so the player gets a notice instead of
    // silence.
    const Base::Refusal refusal = Pharmacy() ? Pharmacy()->TryOpen() : "Üretim: modül yok";
    if (!refusal)
        Show();
    Tell(refusal);
}

void ZelkPharmacyUi::Show()
{
    ShowWin(true);
    LastResult.clear();
    // The list must be loaded before Select, which limits the index by its length. Selected is
    // kept from the last time the window was open.
    Reload();
    Select(Selected);
}

void ZelkPharmacyUi::Reload()
{
    // These are bare pointers to recipes this window does not own, so the list is fetched again on
    // opening and on a skill change.
    _recipes = Pharmacy() ? Pharmacy()->Catalog() : std::vector<const Recipe*>();
    ListText.clear();
    for (size_t i = 0; i < _recipes.size(); i++)
        ListText += Format("{0}:{1}\n", i, _recipes[i]->ProductId);
    // Moves by nothing, but pulls _first back when the new list is shorter.
    Scroll(0);
}

void ZelkPharmacyUi::Select(int32_t index)
{
    // An empty list gives index 0, not -1.
    Selected = std::clamp(index, 0, std::max(0, Count() - 1));
    if (Selected < _first || Selected >= _first + RowCount())
        _first = Selected / RowCount() * RowCount();
    MarkDirty();
}

void ZelkPharmacyUi::Scroll(int32_t by)
{
    // The upper limit is the start of the last page: 25 recipes in ten rows stop at 20. Selected
    // does not move, so the details may belong to a recipe on another page.
    _first = std::clamp(_first + by, 0, std::max(0, Count() - 1) / RowCount() * RowCount());
    MarkDirty();
}

void ZelkPharmacyUi::ComposeSelected()
{
    if (!Pharmacy() || !Current())
        return;
    const Base::Refusal refusal = Pharmacy()->Compose(Current(), PlayerLevel());
    // This only says that the request was accepted; the outcome comes later through ComposeResult
    // and replaces the text.
    if (!refusal)
        LastResult = Markup::Escape(ZelkUiText::T("{0} üretiliyor…", ZelkPharmacy::RecipeName(Current())));
    Tell(refusal);
    MarkDirty();
}

// ---- each frame

void ZelkPharmacyUi::OnSkillChanged()
{
    // A closed window can ignore the change, because Show reloads the list anyway.
    if (!Open())
        return;
    Reload();
    Select(Selected);
    // Without a profession there is nothing left to produce, so the window closes.
    if (!Pharmacy() || !Pharmacy()->HasPro())
        ShowWin(false);
}

void ZelkPharmacyUi::Update()
{
    _module.Now();
    if (HasCharacter()) {
        // The open state is reported each frame before Take is asked, and Take is asked only while
        // the window is open.
        ZelkW5Esc::Track(this, Open());
        if (Open() && ZelkW5Esc::Take(this))
            ShowWin(false);
    }
    ZelkLegacyWindow::Update();
}

void ZelkPharmacyUi::Destroyed()
{
    // The handlers hold this window's pointer, so they must be gone before it is, and so must its
    // entry in ZelkW5Esc.
    _module.Leave();
    ZelkW5Esc::Unregister(this);
}

void ZelkPharmacyUi::ShowRows()
{
    for (int32_t k = 0; k < RowCount(); k++) {
        const Row& row = _rows[size_t(k)];
        const int32_t index = _first + k;
        // On a short last page the rows beyond the list are hidden; the skip below also keeps
        // _recipes from being read past its end.
        row.Ground->MyNode().SetActive(index < Count());
        if (index >= Count())
            continue;
        const Recipe* const recipe = _recipes[size_t(index)];
        row.Ground->SetColor(index == Selected ? SelectedRowColor : RowColor);
        row.Text->SetText(ZelkUiKit::Own(Markup("<color=#aaa>{0}</color>  {1}  <size=85%><color=#FFD84A>Sv {2}</color></size>"))
                              .With(TypeName(recipe->ProductType), ZelkPharmacy::RecipeName(recipe), recipe->PlayerLevelRequire));
    }
    // Counted from 1 for the reader: with _first at 20, ten rows and 25 recipes it reads "21–25 /
    // 25".
    _page->SetText(Count() ? Format("{0}–{1} / {2}", _first + 1, std::min(_first + RowCount(), Count()), Count())
                           : ZelkUiText::T("tarif yok"));
}

void ZelkPharmacyUi::Refresh()
{
    const ZelkPharmacy* const pharmacy = Pharmacy();
    // With no module the window keeps what it last showed.
    if (!pharmacy)
        return;
    Title->SetText(ZelkUiText::T("ÜRETİM — {0} sv {1}", ZelkUiText::T(ProName(pharmacy->ProType)), pharmacy->Level));
    ShowRows();
    _detail->SetText(Current() ? Detail(*Current(), pharmacy->Level)
                               : ZelkUiKit::Own(Markup("<color=#999>Bu meslek için tarif yok.</color>")));
    // Blocked without a selected recipe and while the module is busy; the timed refresh frees it
    // again once the waiting is over.
    _produce->SetInteractable(Current() && !pharmacy->Busy());
    _info->SetText(Markup::Trusted(LastResult));
}

}
