/*
 * Runs the legacy forge window: opening and closing, the chosen page, items used in the bag and
 * the requests to the four modules. An item goes from ztlClaim through HandleUse and Put to
 * PutOnPage, which picks the module by page; a button's operation goes through Run, RunRef or
 * RunChk to Try. Answers come back as module events, end in OnResult and cause a redraw. Update
 * calls Hook each time, since the modules change with the connection.
 */
#include "UI/Forge/ZelkZtlUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Hud/HudLook.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Refusal;

namespace {

constexpr uint32_t DeadText = 7810, ForgeClosedText = 81112;

const PlayerAction forgeAction({.Place = 160,
                                .Menu = ActionMenu::Main,
                                .Name = "BN_FUNC_11",
                                .Key = "ZunTianLu1",
                                .Usual = Engine::Key::V,
                                .Listed = KeyHeading::Windows,
                                .Text = "W5.TIP.ZTL",
                                .GameText = 4006,
                                .Do =
                                    [](ZelkGameUi& ui) {
                                        if (!ZelkWindowKinds::DeadRefused(ui.client) && ui.Ztl)
                                            ui.Ztl->Toggle();
                                    },
                                .ByKey = PlayerAction::Toggles(&ZelkGameUi::Ztl)});

const ZelkItemClaim ztlClaim(
    ZelkItemClaim::Forge, [](ZelkItemCell& cell) { return ZelkZtlUi::Instance && ZelkZtlUi::Instance->HandleUse(&cell); },
    [](ZelkItemCell& cell) { return ZelkZtlUi::Instance && ZelkZtlUi::Instance->Takes(&cell); });

}

// The four modules are looked up at each call and not kept, so no pointer from an earlier
// connection is used.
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
                          forge.Items.PanelChanged.Subscribe([this](int32_t) { MarkDirty(); }),
                          forge.Link.LeftWorld.Subscribe([this] {
                              _bless->SetOn(false);
                              _cryTip.clear();
                              LastResult.clear();
                          }));
         }),
      _card(CardMod,
            [this](ZelkZtlCard& cards) {
                return cards.Done.Subscribe([this](const Ztl::ZelkCardResult& result) { OnResult(result.CodeText()); });
            }),
      _cry(CryMod,
           [this](ZelkZtlCrystal& crystals) {
               return crystals.Done.Subscribe([this](const Ztl::ZelkCrystalResult& result) {
                   // Has to come first: it stores the text in LastResult, which is then copied
                   // into _cryTip.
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

void ZelkZtlUi::ShowWin(bool on)
{
    // In the legacy look the forge module's questions go to Confirm while the window is shown, and
    // the asker is taken away when it closes.
    if (!SkinShow)    // which asks by itself
        ZelkZtl::AskConfirm = on ? ZelkZtl::Asker(&Confirm) : nullptr;
    ZelkLegacyWindow::ShowWin(on);
    // The exchange leaves -1 behind, so the same question isn't withdrawn again at a later close.
    if (!on)
        ZelkMsgBallUi::Withdraw(std::exchange(_question, -1));
}

// An open window closes before any check, so neither death nor a closed forge can keep it open.
// Opening passes the checks, then shows the window, opens the modules and at last the bag.
void ZelkZtlUi::Toggle()
{
    if (Open())
        return CloseWindow();
    if (const auto& depot = ZelkDepotUi::Instance; depot && depot->Open())
        depot->CloseWindow();
    if (client && client->combat && client->combat->Dead())
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "ztl", DeadText, "Z.21");
    // An explicit false refuses. Without a forge module this check is passed over.
    if (RefMod() && RefMod()->WindowFlag() == false)
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "ztl", ForgeClosedText, "Z.20");
    // The skin starts at the intro page, where Put takes nothing. The legacy look comes back to
    // the page last chosen.
    if (SkinShow)
        Tab = TabIntro;
    ShowWin(true);
    RefreshCaptions();
    if (CardMod())
        Tell(CardMod()->Open());
    if (CryMod())
        Tell(CryMod()->Open());
    if (RefMod())
        Tell(RefMod()->Open());
    Pages::Opened();
    if (_bag)
        _bag->OpenBag();
    if (!SkinShow)
        ZelkW5Front::RaiseFeature(&Win->MyNode());    // the bag takes the character's window along
}

void ZelkZtlUi::ShowTab(int32_t tab)
{
    // SetTab gets the old page and the new one, so it has to run before Tab is overwritten. While
    // the window is closed, just the number is kept.
    if (Open())
        Pages::SetTab(Tab, tab);
    Tab = tab;
    MarkDirty();
}

void ZelkZtlUi::OpenAt(int32_t tab)
{
    // Toggle goes first, because in the skin it sets Tab to TabIntro, which ShowTab then replaces.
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
    // Also true when an open question kept the item from being put: the use still counts as
    // handled.
    return true;
}

void ZelkZtlUi::Put(const ItemPtr& item)
{
    // PutOnPage dereferences RefMod() whatever the page, so a missing module has to end here.
    if (!item || Tab == TabIntro || !RefMod())
        return;
    Tell(PutOnPage(item));
    MarkDirty();
}

Refusal ZelkZtlUi::PutOnPage(const ItemPtr& item)
{
    ZelkZtl& forge = *RefMod();
    const bool equipment = ZelkZtl::IsEquipment(item);
    switch (Tab) {
    case Pages::Card: {
        // A negative number is a refusal. One above 0 is taken as the hole and selected, so that
        // preview and buttons refer to it; 0 leaves the selection alone.
        const int32_t cell = CardMod() ? CardMod()->AutoPut(item) : -1;
        if (cell > 0)
            SelectedHole = cell;
        return cell < 0 ? Refusal::Told() : Refusal();
    }
    case Pages::Refine: return equipment ? forge.PutRefineMain(item) : forge.PutRefineGem(item);
    case Pages::Compound:
        if (equipment)
            return forge.PutCompoundMain(item);
        // The skin has cells for 5 stones, so the sixth is refused here. The legacy page has six
        // stone cells and leaves the limit to the module.
        if (SkinShow && forge.CompoundStones().size() >= SkinStones)
            return "yuvalar dolu";
        return forge.PutCompoundStone(item);
    case Pages::Checkup: return RepairMod() ? RepairMod()->PutCheckup(item) : Refusal::Told();
    case Pages::Decompose: return forge.PutDecomposeMain(item);
    default: return CryMod() ? CryMod()->AutoPut(item) : Refusal::Told();
    }
}

// Puts each line that isn't empty on a line of its own below the text: A with b, an empty line and
// c gives A, b, c. False means that there was nothing to ask, and onOk is dropped. The question's
// number is kept for ShowWin to withdraw.
bool ZelkZtlUi::Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk)
{
    std::string text = ZelkW5Wording::Raw(textId);
    for (const std::string& line : lines)
        text += line.empty() ? "" : "\r\n" + line;
    if (text.empty())
        return false;
    _question = ZelkMsgBallUi::Ask(text, std::move(onOk), "ztl", std::to_string(textId));
    return true;
}

void ZelkZtlUi::Try(const Op& op)
{
    // Cleared before the call, so a result that comes in while op runs isn't lost.
    LastResult.clear();
    Tell(op());
    MarkDirty();
}

void ZelkZtlUi::Run(const Op& op)
{
    // Card and crystal operations share this check, so both modules must be there even though an
    // operation uses one. The operations rely on it and check nothing themselves.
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

/// The modules tell the player by themselves. The older look adds the reason to the chat.
void ZelkZtlUi::Tell(const Refusal& refusal)
{
    ZelkNotice::Log("ztl", refusal);
    if (HudLook::Legacy() && !refusal.Why().empty() && ZelkChatBox::Current)
        ZelkChatBox::Current->AddSystem(ZelkUiText::T(refusal.Why()));
}

// ---- what it shows

Markup ZelkZtlUi::Caption(uint32_t id, std::string_view fallback)
{
    // A text of nothing but white space counts as missing, as does an empty one.
    const bool blank = ZelkW5Wording::Raw(id).find_first_not_of(" \t\r\n") == std::string::npos;
    return blank ? Markup::Plain(fallback) : ZelkW5Wording::Text(id);
}

// The cast turns a negative page into a huge number, so one comparison covers both ends.
Ref<Button> ZelkZtlUi::TabButton(int32_t tab) const { return size_t(tab) < _pages.size() ? _pages[size_t(tab)].Tab : nullptr; }
std::string ZelkZtlUi::PreviewText() const { return _preview ? _preview->Text() : ""; }

Ref<Button> ZelkZtlUi::PageButton(std::string_view label) const
{
    // Three pages have a button named Çantaya al, so the first match in the order of All decides.
    // Without a window the loop runs over an empty list and the result is null.
    for (const Ref<Button>& button : Win ? Win->MyNode().All<Button>() : std::vector<Ref<Button>>())
        if (const Ref<Label> caption = button->MyNode().FindBelow<Label>();
            button->MyNode().Name == label || (caption && caption->ShownText() == label))
            return button;
    return {};
}

}
