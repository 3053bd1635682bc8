/*
 * Walks a player through one guided operation as a small state machine. A server message calls
 * Start, which sets Step to 1 and tries to advance; after that, item changes and reported clicks
 * move Step on. Advance picks the routine for Kind, and that compares the panel's cells with what
 * the step needs before it sets a tip. Enter arms _firstStone and TipIsDue uses it up, so a step
 * shows its guarded tip once. Finish and End both set Step to 0, but Finish leaves a last tip
 * standing and End removes it.
 */
#include "Features/Forge/ZelkFirstGuide.h"

#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Ztl {

using Base::Format;
using Guide = ZelkGuideKind;
using Anchor = ZelkGuideAnchor;

namespace {

constexpr int32_t SecondBag = 25;
constexpr const char* EquipmentGone = "ekipman yuvada değil";

}

std::string ZelkGuideTip::ToString() const
{
    return Format("{0} {1}{2} metin {3}{4}", Base::EnumName(Kind), Base::EnumName(Anchor),
                  ExcelId != 0 ? Format(" {0}", ExcelId) : "", TextId, RightClick ? " (sağ tık)" : "");
}

ZelkFirstGuide::ZelkFirstGuide(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    // A change in any panel tries to advance, as the items for a step may come from the bag or
    // leave a cell.
    Keep(Items.PanelChanged.Subscribe([this](int32_t) { Advance(); }));
}

void ZelkFirstGuide::OnEvent(const Net::NetEvent& e)
{
    const auto* const m = Is(e, Protocol::Game::FmiCmd::FMI_STOC_FIRST_DECOMPOSE);
    if (!m)
        return;
    // The data is a plain row of 32-bit ids. The division drops an incomplete one at the end: 10
    // bytes give 2 ids.
    std::vector<uint32_t> ids(m->Data.size() / sizeof(uint32_t));
    for (size_t i = 0; i < ids.size(); i++)
        ids[i] = Base::Load<uint32_t>(m->Data, i * sizeof(uint32_t));
    Start(Guide(m->Para1), std::move(ids));
}

void ZelkFirstGuide::OnLeftWorld()
{
    Step = 0;
    Kind = Guide::None;
    Ids.clear();
    // The guide is already reset here, so subscribers to TipChanged see no running step.
    SetTip({});
}

// ---- tips

bool ZelkFirstGuide::Holds(int32_t panel, int32_t first, int32_t last) const
{
    for (int32_t cell = first; cell <= last; cell++)
        if (!Items.At(panel, cell, 0))
            return false;
    return true;
}

Items::ItemPtr ZelkFirstGuide::FindInBag(int32_t id, bool onlyFirstPanel) const
{
    // The first bag panel is searched before the second. Within a panel the lowest row wins, then
    // the lowest column, whatever order the items come in: X 5, Y 0 goes before X 0, Y 1.
    for (const int32_t panel : {Items::ZelkPanels::Bag, SecondBag}) {
        Items::ItemPtr first;
        for (const Items::ItemPtr& item : Items.InPanel(panel))
            if (item->ExcelId == id && (!first || std::pair(item->Y, item->X) < std::pair(first->Y, first->X)))
                first = item;
        if (first || onlyFirstPanel)
            return first;
    }
    return nullptr;
}

void ZelkFirstGuide::SetTip(const std::optional<ZelkGuideTip>& tip)
{
    // Clearing an absent tip is silent. Setting a tip raises the event even if it equals the old
    // one.
    if (!Tip && !tip)
        return;
    Tip = tip;
    if (tip)
        Ev("rehber balonu: " + tip->ToString());
    TipChanged.Raise(tip);
}

void ZelkFirstGuide::PointAt(const Items::ItemPtr& item, uint32_t text)
{
    // Without the item the current tip stays as it was; it isn't cleared.
    if (item)
        SetTip(ZelkGuideTip{Kind, Anchor::BagItem, item->ExcelId, item->Panel, item->X, item->Y, text, true});
}

void ZelkFirstGuide::PointAt(Anchor anchor, uint32_t text)
{
    SetTip(ZelkGuideTip{.Kind = Kind, .Anchor = anchor, .TextId = text});
}

// Both the anchor and the id must match, so a newer tip for something else survives. Tips on
// buttons and slots have the id 0, which is why the default fits them.
void ZelkFirstGuide::DropTip(Anchor anchor, int32_t excelId)
{
    if (Tip && Tip->Anchor == anchor && Tip->ExcelId == excelId)
        SetTip({});
}

// ---- steps

void ZelkFirstGuide::Enter(int32_t step)
{
    Step = step;
    _firstStone = true;
}

// Step is 0 before the tip goes up, so Advance no longer drives the guide while the tip stands.
// Kind stays set, as the tip carries it.
void ZelkFirstGuide::Finish(Anchor anchor, uint32_t text)
{
    Step = 0;
    PointAt(anchor, text);
}

void ZelkFirstGuide::End(std::string_view why)
{
    Ev(Format("ilk işlem rehberi bitti: {0}", why));
    Step = 0;
    SetTip({});
}

void ZelkFirstGuide::Start(Guide kind, std::vector<uint32_t> ids)
{
    Kind = kind;
    Ids = std::move(ids);
    // Step 1 needs no armed flag; its tip comes from Begin or AdvanceEmbed, and both enter step 2.
    _firstStone = false;
    Step = 1;
    std::string list;
    for (const uint32_t id : Ids)
        list += Format("{0}{1}", list.empty() ? "" : ", ", id);
    Ev(Format("13866 ilk işlem rehberi: {0} [{1}]", Base::EnumName(kind), list));
    Started.Raise(kind, Ids);
    // Kinds outside this range, such as SoulBeast, are announced through Started but get no steps.
    if (kind >= Guide::Decompose && kind <= Guide::CheckUp)
        return Advance();
    Step = 0;
    SetTip({});
}

// Does nothing beyond step 1, so the routines can call it on every pass. Its own tip doesn't use
// up the flag armed by Enter(2), which is left for the next tip of step 2.
void ZelkFirstGuide::Begin(uint32_t text)
{
    if (Step != 1)
        return;
    const Items::ItemPtr equipment = FindInBag(Equip());
    if (!equipment)
        return End(Format("{0} çantada yok", Equip()));
    Enter(2);
    PointAt(equipment, text);
}

void ZelkFirstGuide::Advance()
{
    // A tip on a bag item follows it when it moves, and this runs even if no step is active. If
    // the item is no longer in the bag, the tip stays where it was.
    if (Tip && Tip->Anchor == Anchor::BagItem)
        if (const auto item = FindInBag(Tip->ExcelId); item && item->Cell() != Items::ZelkCell{Tip->Panel, Tip->X, Tip->Y})
            PointAt(item, Tip->TextId);
    switch (Step == 0 ? Guide::None : Kind) {
    case Guide::Decompose: return AdvanceDecompose();
    case Guide::Compound: return AdvanceCompound();
    case Guide::ItemUpdate: return AdvanceUpdate();
    case Guide::Embed: return AdvanceEmbed();
    case Guide::StoneCompose: return AdvanceStoneCompose();
    case Guide::CheckUp:
        if (Step == 1)
            Begin(ClickText);
        else if (Step == 2 && Holds(CheckupPanel, 0) && TipIsDue())
            PointAt(Anchor::OkButton, CheckUpOkText);
        return;
    default: return;
    }
}

void ZelkFirstGuide::AdvanceDecompose()
{
    if (Step == 1)
        Begin(ClickText);
    else if (Step == 2 && Holds(DecomposePanel, 0) && !(Tip && Tip->Anchor == Anchor::OkButton && Tip->Kind == Kind))
        PointAt(Anchor::OkButton, DecomposeOkText);
}

void ZelkFirstGuide::AdvanceCompound()
{
    Begin(ClickText);
    const Items::ItemPtr stones = Items.At(CompoundPanel, 1, 0);
    // The count must be exactly 5; a stack of 6 isn't ready.
    const bool laid = Holds(CompoundPanel, 0), ready = laid && stones && stones->Count == StonesForGuide;
    // Once the stones fit, one call runs through two steps: it enters 3, finds the flag armed,
    // moves to 4 and shows the OK tip. From 4 on only OkClicked continues.
    if (Step == 2 && ready) {
        DropTip(Anchor::BagItem, Stone());
        Enter(3);
    } else if (Step == 2 && laid && TipIsDue()) {
        // Only the first bag panel is searched for the stone, and its absence ends the guide.
        const Items::ItemPtr stone = FindInBag(Stone(), true);
        return stone ? PointAt(stone, ClickText) : End(Format("taş {0} çantada yok", Stone()));
    }
    if (Step == 3 && !ready) {
        End("ekipman / 5 taş yuvadan çıktı");
    } else if (Step == 3 && TipIsDue()) {
        Step = 4;
        PointAt(Anchor::OkButton, ClickText);
    }
}

void ZelkFirstGuide::AdvanceUpdate()
{
    Begin(UpdateEquipText);
    // Cells 0 to 3 must all be filled: the equipment and three stones.
    const bool ready = Holds(UpdatePanel, 0, UpdateStones);
    if (Step == 2 && ready) {
        DropTip(Anchor::BagItem, Stone());
        Enter(3);
    } else if (Step == 2 && Holds(UpdatePanel, 0) && TipIsDue()) {
        // Unlike in AdvanceCompound, a missing stone doesn't end the guide; there is just no tip
        // for it.
        PointAt(FindInBag(Stone(), true), UpdateStoneText);
    }
    // Step 3 lasts until the OK click, so taking anything out of these cells meanwhile ends the
    // guide.
    if (Step == 3 && !ready)
        End("ekipman / 3 taş yuvadan çıktı");
    else if (Step == 3 && TipIsDue())
        PointAt(Anchor::OkButton, UpdateOkText);
}

void ZelkFirstGuide::AdvanceEmbed()
{
    // This guide starts at the main slot instead of a bag item, so Begin isn't used and step 1
    // doesn't look for the equipment.
    if (Step == 1) {
        Enter(2);
        return PointAt(Anchor::MainSlot, EmbedMainText);
    }
    const bool laid = Holds(EmbedPanel, 0), ready = Holds(EmbedPanel, 0, 1);
    if (Step == 2 && laid) {
        DropTip(Anchor::MainSlot);
        if (ready) {
            DropTip(Anchor::BagItem, EmbedStone());
            Enter(3);
        } else if (TipIsDue()) {
            PointAt(FindInBag(EmbedStone(), true), EmbedStoneText);
        }
    }
    // Steps 4 and 5 are reached only through EmbedConfirmed and LevelUpConfirmed. In step 5 an
    // empty main cell ends the guide, while in step 4 the tip just waits.
    if (Step == 3 && ready && TipIsDue())
        PointAt(Anchor::OkButton, EmbedOkText);
    else if (Step == 4 && laid && TipIsDue())
        PointAt(Anchor::LevelUpButton, EmbedLevelUpText);
    else if (Step == 5 && TipIsDue())
        laid ? Finish(Anchor::BackButton, EmbedBackText) : End(EquipmentGone);
}

void ZelkFirstGuide::AdvanceStoneCompose()
{
    Begin(StoneComposeMaterialText);
    // The three material cells must be full before the OK tip, and the product must lie in cell 4
    // before the last one.
    if (Step == 2 && Holds(StoneComposePanel, 0, 2) && TipIsDue())
        PointAt(Anchor::OkButton, StoneComposeOkText);
    else if (Step == 3 && Holds(StoneComposePanel, StoneComposeProduct) && TipIsDue())
        Finish(Anchor::BackButton, StoneComposeBackText);
}

// ---- what the window reports

void ZelkFirstGuide::OkClicked()
{
    // The clicked button's tip goes first, because the branches below may set a new one.
    DropTip(Anchor::OkButton);
    if (Kind == Guide::Decompose && Step == 2) {
        Step = 3;
        PointAt(Anchor::BackButton, CheckUpBackText);
    } else if (Kind == Guide::Compound && Step == 4) {
        // The equipment is checked again, since step 4 doesn't watch the cells.
        Holds(CompoundPanel, 0) ? Finish(Anchor::BackButton, ClickText) : End(EquipmentGone);
    } else if (Kind == Guide::ItemUpdate && Step == 3) {
        Holds(UpdatePanel, 0) ? Finish(Anchor::BackButton, UpdateBackText) : End(EquipmentGone);
    } else if (Kind == Guide::StoneCompose && Step == 2) {
        // The product may already be there, so Advance is tried at once; otherwise the next item
        // change does it.
        Enter(3);
        Advance();
    } else if (Kind == Guide::CheckUp && Step == 2) {
        Finish(Anchor::BackButton, CheckUpBackText);
    }
}

void ZelkFirstGuide::BackClicked()
{
    DropTip(Anchor::BackButton);
    // Decomposing is the only guide with a step after the back button. The others are already at
    // step 0 when they point to it.
    if (Kind == Guide::Decompose && Step == 3)
        Finish(Anchor::CloseButton, DecomposeCloseText);
}

void ZelkFirstGuide::EmbedConfirmed()
{
    // Embedding moves on at the confirmation; OkClicked only drops the tip for it.
    if (Kind != Guide::Embed || Step != 3)
        return;
    Enter(4);
    Advance();
}

void ZelkFirstGuide::LevelUpConfirmed()
{
    if (Kind != Guide::Embed)
        return;
    // The tip goes even if the step doesn't match, but only step 4 moves on.
    DropTip(Anchor::LevelUpButton);
    if (Step != 4)
        return;
    Enter(5);
    Advance();
}

}
