/*
 * Turns the results of refining, sealing, decomposing, identifying, card and crystal requests into
 * effects on the window's pages. The modules' events call these handlers, which the window's
 * constructor subscribes; most pass through PlayFx, which draws one effect over the page and, if
 * asked, a second on a cell. The card and crystal handlers also mark the window for a redraw,
 * since a result can change what the page, the open question or the tips should say.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Ztl::ZelkCardOp;
using Ztl::ZelkCrystalOp;

namespace {

// Names ending in Cell are drawn on a cell, the others over the page. None may be 0, because
// PlayFx takes 0 as no cell effect.
enum Effect : int32_t {
    RefineFailed = 72024,
    Refined = 72027,
    RefinedCell = 72056,
    Sealed = 44969,
    SealedCell = 44990,
    Decomposed = 32204,
    IdentifiedCell = 55525,
    Upgraded = 43631,
    UpgradedCell = 20393,
    UpgradeFailed = 43637,
    UpgradeFailedCell = 20463,
    Embedded = 63626,
    EmbeddedCell = 63640,
    ComposeFailed = 20462,
    Composed = 20428,
};

}

void ZelkW5ZtlUi::PlayFx(int32_t tab, int32_t overPage, int32_t onCell, int32_t slot)
{
    Page& page = At(tab);
    ZelkW5UiHoxWiring::Result(overPage, page.Rect, page.Fx.text);
    // A slot without a cell loses only this second effect; the one over the page has already been
    // started.
    if (const Ref<ZtlCell> cell = CellAt(tab, slot); cell && onCell != 0)
        ZelkW5UiHoxWiring::OnCtrl(onCell, page.Rect, cell->Rect(), page.Fx.box);
}

void ZelkW5ZtlUi::FxRefined(const Ztl::ZelkZtlResult& result)
{
    if (!result.Consumed())
        return;
    // A failure passes no cell effect, so onCell stays 0 and only the page effect plays.
    result.Success() ? PlayFx(Pages::Refine, Refined, RefinedCell) : PlayFx(Pages::Refine, RefineFailed);
    if (!result.Success())
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "ztl", ZelkUiText::T("W5.ZTL.REFINE_FAILED"), "W5.ZTL.REFINE_FAILED");
}

void ZelkW5ZtlUi::FxCompounded(const Ztl::ZelkZtlResult& result)
{
    if (result.Consumed())
        PlayFx(Pages::Compound, Sealed, SealedCell);
}

void ZelkW5ZtlUi::FxDecomposed(int32_t code)
{
    if (code == EquipStoveMessages::DecomposeCode::Success && Tab() == Pages::Decompose)
        PlayFx(Pages::Decompose, Decomposed);
}

void ZelkW5ZtlUi::FxIdentify(const Repair::ZelkIdentifyResult& result)
{
    // Drawn on the cell, yet through Fx.text, which PlayFx uses for page effects; Fx.box is left
    // alone.
    if (Page& page = At(Pages::Checkup); result.Ok())
        ZelkW5UiHoxWiring::OnCtrl(IdentifiedCell, page.Rect, CheckupCell()->Rect(), page.Fx.text, 5, 4, {});
}

void ZelkW5ZtlUi::FxCard(const Ztl::ZelkCardResult& result)
{
    using namespace EquipCardMessages;
    const bool upgrade = result.Op == ZelkCardOp::UpLevel;
    // Embedding names no slot, so its cell effect lands on slot 0, while upgrades use the hole as
    // the slot.
    if (result.Op == ZelkCardOp::Embed && result.Success())
        PlayFx(Pages::Card, Embedded, EmbeddedCell);
    else if (upgrade && result.Success())
        PlayFx(Pages::Card, Upgraded, UpgradedCell, result.Hole);
    else if (upgrade && (result.Code == UpFail || result.Code == UpBlessFail) && CardCell(result.Hole))
        PlayFx(Pages::Card, UpgradeFailed, UpgradeFailedCell, result.Hole);
}

void ZelkW5ZtlUi::FxCry(const Ztl::ZelkCrystalResult& result)
{
    using namespace CrystalMessages;
    const bool upgrade = result.Op == ZelkCrystalOp::UpLevel;
    // Composing has only a page effect; codes other than success and ComposeFail show none.
    if (result.Op == ZelkCrystalOp::Compose && (result.Success() || result.Code == ComposeFail))
        PlayFx(Pages::Crystal, result.Success() ? Composed : ComposeFailed);
    else if (upgrade && result.Code == UpOk)
        PlayFx(Pages::Crystal, Upgraded, UpgradedCell, ZelkZtlCrystal::ProductCell);
    else if (upgrade && result.Code == UpFail)
        PlayFx(Pages::Crystal, UpgradeFailed, UpgradeFailedCell, ZelkZtlCrystal::ProductCell);
}

void ZelkW5ZtlUi::OnCardDone(const Ztl::ZelkCardResult& result)
{
    FxCard(result);
    _refresh.Mark();
    if (result.Op != ZelkCardOp::UpLevel)
        return;

    // The next click on OK would cost points.
    const std::optional<int32_t> left = result.Blessing || !CardMod() ? result.Blessing : CardMod()->BlessingLeft;
    // With blessing ticked, 0 left closes the upgrade question and 1 keeps it open. If neither the
    // result nor the module gives a number, it stays open too.
    if (_confirm->Kind == "yukselt" && Bless() && left && *left < 1)
        _confirm->Cancel();
}

void ZelkW5ZtlUi::OnCryDone(const Ztl::ZelkCrystalResult& result)
{
    using namespace CrystalMessages;
    constexpr uint32_t nothingToPay = 92432, failedText = 92222;
    FxCry(result);
    _refresh.Mark();
    if (result.Op != ZelkCrystalOp::Compose)
        return;
    if (result.Code == ComposeOk || result.Code == ComposeFail) {
        // Set but empty, which differs from the unset state that reset() gives.
        _rateTip = Markup();
        _feeTip = Tx(result.Success() ? nothingToPay : failedText);
    } else if (const uint32_t text = ZelkZtlCrystal::TextId(result.Op, result.Code)) {
        // When TextId gives 0 neither tip is touched, so they stay as Cry left them before the
        // request: unset.
        _rateTip = Tx(text);
        _feeTip.reset();
    }
}

}
