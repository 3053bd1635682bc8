#include "UI/Forge/ZelkZtlUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Hud/HudLook.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

constexpr uint32_t DeadText = 7810, ForgeClosedText = 81112;

const ZelkItemClaim ztlClaim(
    ZelkItemClaim::Forge, [](ZelkItemCell& cell) { return ZelkZtlUi::Instance && ZelkZtlUi::Instance->HandleUse(&cell); },
    [](ZelkItemCell& cell) { return ZelkZtlUi::Instance && ZelkZtlUi::Instance->Takes(&cell); });

}

ZelkZtl* ZelkZtlUi::RefMod() { return Systems::Running<ZelkZtl>(); }
ZelkZtlCard* ZelkZtlUi::CardMod() { return Systems::Running<ZelkZtlCard>(); }
ZelkZtlCrystal* ZelkZtlUi::CryMod() { return Systems::Running<ZelkZtlCrystal>(); }
ZelkRepair* ZelkZtlUi::RepairMod() { return Systems::Running<ZelkRepair>(); }

ZelkZtlUi::ZelkZtlUi()
    : _z(RefMod,
         [this](ZelkZtl& forge) {
             const auto finished = [this](const Ztl::ZelkZtlResult& result) { OnResult(result.CodeText()); };
             return AllOf(forge.Refined.Subscribe(finished), forge.Compounded.Subscribe(finished),
                          forge.Decomposed.Subscribe([this](int32_t code) { OnResult(ZelkZtl::DecomposeCodeText(code)); }),
                          forge.WindowRequested.Subscribe([this](int32_t page) {
                              if (!ZelkW5Windows::Instance)    // whose router does it otherwise
                                  OpenAt(page);
                          }),
                          forge.Items.PanelChanged.Subscribe([this](int32_t) { MarkDirty(); }));
         }),
      _card(CardMod,
            [this](ZelkZtlCard& cards) {
                return cards.Done.Subscribe([this](const Ztl::ZelkCardResult& result) { OnResult(result.CodeText()); });
            }),
      _cry(CryMod,
           [this](ZelkZtlCrystal& crystals) {
               return crystals.Done.Subscribe([this](const Ztl::ZelkCrystalResult& result) {
                   OnResult(result.CodeText());
                   if (result.Op == Ztl::ZelkCrystalOp::Compose)
                       _cryTip = LastResult;
               });
           }),
      _rep(RepairMod, [this](ZelkRepair& repair) {
          return repair.IdentifyDone.Subscribe([this](const Repair::ZelkIdentifyResult& result) { OnResult(result.Text); });
      })
{}

void ZelkZtlUi::OnResult(std::string text)
{
    LastResult = std::move(text);
    MarkDirty();
}

void ZelkZtlUi::Hook()
{
    _card.Now();
    _z.Now();
    _rep.Now();
    _cry.Now();
}

void ZelkZtlUi::Update()
{
    Hook();
    if (HasCharacter() && Settings::ZelkKeyBindings::Pressed("ZunTianLu1", Engine::Key::V))
        Toggle();
    ZelkLegacyWindow::Update();
}

// ---- opening and pages

void ZelkZtlUi::CloseWindow()
{
    if (!Open())
        return;
    Pages::Closed(Tab);
    ShowWin(false);
}

void ZelkZtlUi::Toggle()
{
    if (Open())
        return CloseWindow();
    if (const auto& depot = ZelkDepotUi::Instance; depot && depot->Open())
        depot->CloseWindow();
    if (client && client->combat && client->combat->Dead())
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "ztl", DeadText, "Z.21");
    if (RefMod() && RefMod()->WindowFlag() == false)
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "ztl", ForgeClosedText, "Z.20");
    if (SkinShow)
        Tab = TabIntro;
    ShowWin(true);
    RefreshCaptions();
    std::string why;
    if (CardMod())
        CardMod()->Open(why);
    if (CryMod())
        CryMod()->Open(why);
    if (RefMod())
        RefMod()->Open(why);
    Pages::Opened();
    if (_bag && !_bag->BagOpen())
        _bag->ToggleBag();
}

void ZelkZtlUi::ShowTab(int32_t tab)
{
    if (Open())
        Pages::SetTab(Tab, tab);
    Tab = tab;
    MarkDirty();
}

void ZelkZtlUi::OpenAt(int32_t tab)
{
    Toggle();
    ShowTab(tab);
}

void ZelkZtlUi::SelectHole(int32_t hole)
{
    SelectedHole = hole;
    MarkDirty();
}

void ZelkZtlUi::SetCrystalMode(bool up)
{
    CrystalUpMode = up;
    MarkDirty();
}

// ---- items and requests

bool ZelkZtlUi::Takes(const Ref<ZelkItemCell>& cell) const { return Open() && cell && cell->panel == Items::ZelkPanels::Bag; }

bool ZelkZtlUi::HandleUse(const Ref<ZelkItemCell>& cell)
{
    if (!Takes(cell))
        return false;
    if (!ZelkW5EscOrder::ZtlBox.IsOpen())    // the bag may lie above a question about the page
        Put(cell->Item());
    return true;
}

void ZelkZtlUi::Put(const ItemPtr& item)
{
    if (!item || Tab == TabIntro || !RefMod())
        return;
    if (std::string why; !PutOnPage(item, why))
        Say(why);
    MarkDirty();
}

bool ZelkZtlUi::PutOnPage(const ItemPtr& item, std::string& why)
{
    ZelkZtl& forge = *RefMod();
    const bool equipment = ZelkZtl::IsEquipment(item);
    switch (Tab) {
    case Pages::Card: {
        const int32_t cell = CardMod() ? CardMod()->AutoPut(item) : -1;
        if (cell > 0)
            SelectedHole = cell;
        return cell >= 0;
    }
    case Pages::Refine: return equipment ? forge.PutRefineMain(item, why) : forge.PutRefineGem(item, why);
    case Pages::Compound:
        if (equipment)
            return forge.PutCompoundMain(item, why);
        return !(SkinShow && forge.CompoundStones().size() >= SkinStones) && forge.PutCompoundStone(item, why);
    case Pages::Checkup: return RepairMod() && RepairMod()->PutCheckup(item, why);
    case Pages::Decompose: return forge.PutDecomposeMain(item, why);
    default: return CryMod() && CryMod()->AutoPut(item, why);
    }
}

void ZelkZtlUi::Try(const Op& op)
{
    LastResult.clear();
    if (std::string why; !op(why))
        Say(why);
    MarkDirty();
}

void ZelkZtlUi::Run(const Op& op)
{
    if (CardMod() && CryMod())
        Try(op);
}

void ZelkZtlUi::RunRef(const Op& op)
{
    if (RefMod())
        Try(op);
}

void ZelkZtlUi::RunChk(const Op& op)
{
    if (RepairMod())
        Try(op);
}

void ZelkZtlUi::Say(const std::string& text) const
{
    if (text.empty() || !client)
        return;
    if (!HudLook::Legacy())
        client->AddLog("[ztl] " + text);
    else if (client->ui && client->ui->Chat)
        client->ui->Chat->AddSystem(text);
}

// ---- what it shows

Markup ZelkZtlUi::Caption(uint32_t id, std::string_view fallback)
{
    const bool blank = ZelkW5Wording::Raw(id).find_first_not_of(" \t\r\n") == std::string::npos;
    return blank ? Markup::Plain(fallback) : ZelkW5Wording::Text(id);
}

Ref<Button> ZelkZtlUi::TabButton(int32_t tab) const { return size_t(tab) < _pages.size() ? _pages[size_t(tab)].Tab : nullptr; }
std::string ZelkZtlUi::PreviewText() const { return _preview ? _preview->Text() : ""; }

Ref<Button> ZelkZtlUi::PageButton(std::string_view label) const
{
    for (const Ref<Button>& button : Win ? Win->MyNode().All<Button>() : std::vector<Ref<Button>>())
        if (const Ref<Label> caption = button->MyNode().FindBelow<Label>();
            button->MyNode().Name == label || (caption && caption->ShownText() == label))
            return button;
    return {};
}

}
