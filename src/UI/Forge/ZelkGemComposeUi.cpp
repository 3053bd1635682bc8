/*
 * Drives the window in which stones and an additive are combined. What lies in the slots stays
 * with the module: buttons and used items send their requests through Run, which hands the answer
 * to the notices and marks the window dirty, and Redraw then reads a fresh preview. In the other
 * direction the module's events open the window, mark it dirty, pass on roll texts and report
 * results through OnDone.
 */
#include "UI/Forge/ZelkGemComposeUi.h"

#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using GemCompose::ZelkGemCompose;
namespace PanelKit = ZelkPanelWindowKit;
namespace Texts = Game::ZelkTexts;

namespace {

constexpr uint32_t ChanceText = 73807;
constexpr int32_t SuccessEffect = 20428, FailureEffect = 20462;

// The claim is a static object and exists before Build has set Instance, so both callbacks test
// Instance first and answer false until then.
const ZelkItemClaim gemComposeClaim(
    ZelkItemClaim::GemCompose,
    [](ZelkItemCell& cell) { return ZelkGemComposeUi::Instance && ZelkGemComposeUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkGemComposeUi::Instance && ZelkGemComposeUi::Instance->Takes(cell); });

}

ZelkGemCompose* ZelkGemComposeUi::Mod() { return Systems::Running<ZelkGemCompose>(); }

ZelkGemComposeUi::ZelkGemComposeUi()
    : _module(Mod, [this](ZelkGemCompose& gems) {
          // The handlers capture this, so these subscriptions must not outlive the window;
          // Destroyed leaves the module for that reason.
          return AllOf(gems.Done.Subscribe([this](const GemCompose::ZelkGemResult& result) { OnDone(result); }),
                       gems.PanelChanged.Subscribe([this] { Dirty(); }), gems.Opened.Subscribe([this] { ShowWindow(); }),
                       gems.Roll.Subscribe(OnRoll));
      })
{}

const UiPart legacyGemComposePart = OnCanvas<ZelkGemComposeUi>(
    430, [](ZelkGameUi& ui) { ui.GemCompose = ZelkGemComposeUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkGemComposeUi> ZelkGemComposeUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client,
                                              const Ref<ZelkBagUi>& bag)
{
    Instance = Hold<ZelkGemComposeUi>("LingShiHeCheng", canvas, client);
    Instance->_bag = bag;
    Instance->BuildWindow();
    return Instance;
}

void ZelkGemComposeUi::BuildWindow()
{
    UsePanel("RuhTasiPenceresi", {1, 0.5f}, {-470, 40}, {340, 330});
    BuildFrame("RUH TAŞI BİRLEŞTİRME");
    // The first three slots stand 58 apart and the last two follow after 68 and 70, which sets the
    // additive and the product a little apart from the stones.
    constexpr std::pair<float, const char*> slots[] = {
        {0, "Taş 1"}, {58, "Taş 2"}, {116, "Taş 3"}, {184, "Ek taş"}, {254, "Ürün"}};
    for (const auto& [x, caption] : slots)
        AddSlot(x, caption);
    const auto line = [this](float x, float y, const Color& color) {
        return PanelKit::Label(_body, "", 13, color, Align::TopLeft, x, y, 300, 18);
    };
    _info = line(0, -76, ZelkUiKit::OptionColor);
    _rateCaption = line(0, -100, Color());
    _rate = line(12, -120, ValueColor);
    _productCaption = line(0, -144, Color());
    _product = line(12, -164, ValueColor);
    // The bare Mod()-> here and in the next action relies on Run, which calls the operation only
    // while there is a module.
    AddAction("Birleştir", -62, [this] { Run([] { return Mod()->Compose(); }); });
    AddAction("Çantaya al", 62, [this] { Run([] { return Mod()->ReturnToBag(); }); });
    PanelKit::UseGameFont(&MyNode());
}

void ZelkGemComposeUi::Update()
{
    // The follower comes first, so the base update already runs with the present module's
    // subscriptions.
    Hook();
    ZelkSlotWindow::Update();
}

void ZelkGemComposeUi::Redraw()
{
    // Without a module the labels keep their last text; Preview below could not be called.
    if (!Mod())
        return;
    ZelkSlotWindow::Redraw();
    _info->SetText(PanelKit::Fmt(Texts::ByKey("MISC_CHENGXU_XIESI_311_1963")));
    _rateCaption->SetText(PanelKit::Fmt(Texts::Get(ChanceText)));
    _productCaption->SetText(PanelKit::Fmt(Texts::ByKey("MISC_CHENGXU_XIESI_312_1964")));
    // One preview feeds both lines, so the rate and the product name belong to the same state of
    // the slots.
    const GemCompose::ZelkGemPreview preview = Mod()->Preview();
    _rate->SetText(PanelKit::Fmt(preview.RateText));
    _product->SetText(preview.ProductName);
}

// Without a module the operation is skipped and nothing is told, but the window is marked dirty
// all the same.
void ZelkGemComposeUi::Run(const Op& op)
{
    if (Mod())
        ZelkNotice::Tell("mucevher", op());
    Dirty();
}

// False means the cell is none of this window's business. A cell it takes counts as handled even
// when it holds no item.
bool ZelkGemComposeUi::HandleUse(const ZelkItemCell& cell)
{
    if (!Takes(cell))
        return false;
    if (const ItemPtr item = cell.Item())
        Run([&item]() -> Base::Refusal {
            // The first empty cell gets the item: with 0 filled and 1 empty it goes to 1. Whatever
            // Put answers is final, and later cells are not tried after a refusal.
            for (int32_t x = 0; x <= ZelkGemCompose::StoneCell; x++)
                if (!Mod()->Cell(x))
                    return Mod()->Put(item, x);
            return "yuvalar dolu";
        });
    return true;
}

void ZelkGemComposeUi::OnRoll(std::string_view text)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "mucevher", text, "I.MUCEVHER.SENTEZ");
}

void ZelkGemComposeUi::OnDone(const GemCompose::ZelkGemResult& result)
{
    // The code's text is kept for every result, including those that return just below.
    LastResult = result.CodeText();
    Dirty();
    // Only a success or a plain failure plays an effect and writes a line; any other code ends
    // here.
    if (!result.Success() && result.Code != Protocol::Game::GemComposeMessages::Fail)
        return;
    ZelkW5UiHoxWiring::Result(result.Success() ? SuccessEffect : FailureEffect, Win, _effect);
    // The arrow and the item name are added only when the result names a product.
    Say(ZelkUiText::T("Ruh taşı birleştirme:") + " "
        + (result.Product > 0 ? " → " + Items::ZelkItemDb::Name(result.Product) : ""));
}

}
