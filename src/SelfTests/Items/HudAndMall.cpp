/*
 * Measures the HUD and the mall on screen and reports what overlaps, leaves the screen or does not
 * fit. Hud compares the rectangles of the HUD's boxes through Clashes, checks the scale, and then
 * switches on the two corner icons to test them against the menu. Mall opens the market window,
 * checks its categories, position and tooltip, and lets CheckNames try the shop's product names in
 * one card's label. Anything the step switches on or opens is first entered in the undo list, so
 * the screen returns to its former state.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Seconds;
using Engine::Ui::Box;
using Judges::ScreenRect;
using Shop::ZelkGameShop;
using Boxes = std::vector<Engine::Ref<Box>>;

namespace {

/// Nothing of the HUD lies over anything else of it, and the mall's cards can be read.
class HudAndMall final : public TezgahStep {
    Routine Play() override
    {
        co_await Hud();
        co_await Mall();
    }

    // Null and inactive boxes are dropped, since a hidden box covers nothing and a missing one has
    // no rectangle. The list comes in by value, so the caller's own list stays whole.
    static Boxes Seen(Boxes boxes)
    {
        std::erase_if(boxes, [](const auto& box) { return !box || !box->Active(); });
        return boxes;
    }
    // Compares each box of one list with each of the other and names the pairs that
    // Judges::AreClear does not find clear at 0.5. A box present in both lists is not held against
    // itself.
    static std::vector<std::string> Clashes(const Boxes& some, const Boxes& others)
    {
        std::vector<std::string> clashes;
        for (const auto& a : some)
            for (const auto& b : others)
                if (a != b && !Judges::AreClear(ScreenRect(a), ScreenRect(b), 0.5f))
                    clashes.push_back(a->MyNode().Name + " × " + b->MyNode().Name);
        return clashes;
    }

    Routine Hud()
    {
        const auto hud = UI::ZelkW5Hud::Instance;
        Check(bool(hud), "W5 HUD");
        if (!hud)
            co_return;
        std::vector<std::string> faults;
        // The first row passes through Seen because parts of it may be hidden or absent. The
        // second is taken as it stands, so player, target and radar are compared even while
        // inactive.
        for (const Boxes& row : {Seen({hud->ChatRect(), hud->BarRect(), hud->MenuRect(), hud->Bar2Rect(), hud->MenuExtraRect()}),
                                 Boxes{hud->PlayerRect(), hud->TargetRect(), hud->RadarRect()}}) {
            for (size_t i = 0; i < row.size(); i++) {
                // Each box meets just the ones after it, so a pair is reported once: for three
                // boxes that is 0 with 1 and 2, then 1 with 2.
                const auto more = Clashes({row[i]}, Boxes(row.begin() + ptrdiff_t(i) + 1, row.end()));
                faults.insert(faults.end(), more.begin(), more.end());
                // Only the left and right edges are tested here, with half a pixel allowed for
                // rounding.
                if (const Rect shown = ScreenRect(row[i]); shown.X < -0.5f || shown.Right() > float(width) + 0.5f)
                    faults.push_back(row[i]->MyNode().Name + " ekran dışı");
            }
        }
        // The reference scale is the screen height over 1080, with the canvas factor divided out.
        // At height 2160 and a canvas factor of 1.5 it is 2 / 1.5, about 1.333.
        const float before = float(height) / 1080 / client->ui->canvas->ScaleFactor(), scale = hud->HudScale();
        float smallest = 999;
        // Empty labels and those with a font size of 1 or less draw nothing readable and would
        // spoil the minimum. The result is in screen pixels: canvas factor times HUD scale times
        // font size.
        for (const auto& label : hud->Root()->MyNode().All<Engine::Ui::Label>())
            if (!label->Text().empty() && label->FontSizeInUse() > 1)
                smallest = std::min(smallest, client->ui->canvas->ScaleFactor() * scale * label->FontSizeInUse());
        // The last pixel figure in the message converts the smallest text to the reference scale.
        // With a scale of 1.2, a reference of 1.0 and 12 px measured, it prints 10.
        Check(
            scale >= before - 0.001f && scale >= hud->HudScaleExpected() - 0.001f,
            Format("HUD ölçeği B öncesinden küçük değil ({0:0.000} ≥ {1:0.000}); en küçük HUD yazısı {2:0.0} px (B öncesi en az "
                   "{3:0.0}), sohbet genişliği {4:0} ref",
                   scale, before, smallest, before * smallest / scale, hud->ChatRect()->Width()));
        Check(faults.empty(),
              Format("HUD sıraları birbirine binmiyor: sohbet | beceri | F sırası | menü (+ ek), oyuncu | hedef | radar (menü "
                     "yukarıda: {0}; HUD ölçeği {1:0.000})",
                     hud->MenuRaised, scale)
                  + Judges::Named(faults));

        const auto levelUp = UI::ZelkW5LevelUpTipUi::Instance;
        const auto achievements = UI::ZelkW5AchievementUi::Instance;
        Boxes icons;
        // Either window may have no instance, which puts a null in this list; the test below
        // passes over it.
        for (const auto& icon : {levelUp ? levelUp->WindowRect : nullptr, achievements ? achievements->HintRect : nullptr})
            if (icon) {
                // The former active state is captured before the icon is switched on. The lambda
                // tests the reference again because the icon may be gone by the time the undo list
                // runs.
                undo.Later([icon, was = icon->MyNode().ActiveSelf()] {
                    if (icon)
                        icon->SetActive(was);
                });
                icon->SetActive(true);
                icons.push_back(icon);
            }
        // The icons have only just been switched on, so two frames pass before their rectangles
        // are read.
        co_await Frames(2);
        const auto covered = Clashes(icons, Seen({hud->MenuRect(), hud->MenuExtraRect()}));
        // The icon list must not be empty, or the overlap test would pass without having compared
        // anything.
        Check(!icons.empty() && covered.empty(),
              Format("seviye / başarım köşe simgeleri menüye ve ek sırasına binmiyor (menü yukarıda: {0})", hud->MenuRaised)
                  + Judges::Named(covered));
        // Both icons go off again before the picture, which therefore shows the HUD without them;
        // their former state comes back with the undo list.
        for (const auto& icon : icons)
            icon->SetActive(false);
        co_await Shot("hud");
    }

    Routine Mall()
    {
        const auto mall = UI::ZelkW5MarketUi::Instance;
        if (!mall || !ZelkGameShop::Table())
            co_return Skip("Market", "tablo yok");
        // Hiding is registered before showing, so the market is closed again on the early return
        // further down as well.
        undo.Later([mall] { mall->TestHide(); });
        mall->TestShow();
        co_await Seconds(0.7f);
        const Box& window = *mall->Win->Rect();
        // Gives the shown text of a category button, or an empty string if the node, its button or
        // the label is missing. A missing category then fails the comparison below instead of
        // stopping the step.
        const auto category = [&](const char* name) {
            const auto node = window.MyNode().FindDeep(name);
            const auto button = node ? node->Find<UI::ZelkW5Button>() : nullptr;
            return button && button->label ? button->label->ShownText() : "";
        };
        const auto bestSellers = window.MyNode().FindDeep("CokSatanlar");
        Check(category("Kategori9") == Upper("Eksta") && category("Kategori10") == Upper("Altın") && bestSellers
                  && !bestSellers->FindChild("Baslik"),
              "Market: 9 «" + category("Kategori9") + "», 10 «" + category("Kategori10")
                  + "» (resimdeki gibi), çok satanlar başlığı yok");
        co_await Shot("market_kategoriler");
        CheckTexts(window, "Market (kartlar, kategoriler, bakiye)");
        const Rect shown = ScreenRect(mall->Win->Rect());
        const auto hud = UI::ZelkW5Hud::Instance;
        // Without a HUD or chat box the edge counts as 0, and the test below then only asks that
        // the window does not start left of the screen.
        const float chat = hud && hud->ChatRect() ? ScreenRect(hud->ChatRect()).Right() : 0;
        // Which rule holds depends on the room available: right of the chat if the market fits
        // there, otherwise merely within the two side edges of the screen.
        if (mall->FitsRightOfChat())
            Check(shown.X >= chat - 0.5f,
                  Format("Market sohbet şeridinin sağında açılır (sol kenar {0:0} ≥ sohbet sağı {1:0})", shown.X, chat));
        else
            Check(shown.X >= -0.5f && shown.Right() <= float(width) + 0.5f,
                  Format("Market sağa sığmıyor: ekranın içinde ({0:0}-{1:0} / {2:0})", shown.X, shown.Right(), width));
        CheckNames(*mall);

        // The tooltip trigger is looked for below the market's own node first and then below its
        // window.
        const auto card = mall->MyNode().FindBelow<UI::ZelkW5MarketTip>() ? mall->MyNode().FindBelow<UI::ZelkW5MarketTip>()
                                                                          : window.MyNode().FindBelow<UI::ZelkW5MarketTip>();
        Check(bool(card), "Market kartı ipucu tetiği");
        if (!card)
            co_return;
        Engine::Ui::PointerEvent over;
        // The handlers are called directly with an empty pointer event, so the real mouse position
        // plays no part.
        card->PointerEntered(over);
        co_await Frames(1);
        // Texts 18539 and 10990 introduce the buying and selling price, so neither may occur in a
        // tooltip opened from a market card.
        Check(UI::ZelkW5ItemTip::IsShown() && !ShownTip().empty() && !Base::Contains(ShownTip(), Tx(18539))
                  && !Base::Contains(ShownTip(), Tx(10990)),
              "Market kartı ipucu: fiyat satırı yok — «" + Line(ShownTip()) + "»");
        co_await Shot("esya_ipucu_market");
        card->PointerLeft(over);
        co_await Frames(1);
        Check(!UI::ZelkW5ItemTip::IsShown(), "Market: fare ayrılınca kapandı");
    }

    // Borrows the label of the first card with a visible name, writes each product name into it
    // and measures the height it asks for. Names from all tabs are covered that way without paging
    // through the market.
    void CheckNames(const UI::ZelkW5MarketUi& mall)
    {
        const auto& cards = mall.Cards;
        const auto card = std::ranges::find_if(
            cards, [](const auto& each) { return each.name && each.name->Active() && !each.name->ShownText().empty(); });
        const bool hasName = card != cards.end();
        // hasName is tested before the card is used, because the iterator may be the end of the
        // list. The limit of 14.99 leaves room for rounding below 15.
        Check(hasName && card->name->FontSizeInUse() >= 14.99f && card->name->Style().Wrap,
              "Market kartı adı 15 ref px, sarılır: «" + (hasName ? card->name->ShownText() : "") + "»");
        if (!hasName)
            return;
        Engine::Ui::Label& label = *card->name;
        std::string tallest;
        float most = 0;
        const std::string before = label.Text();
        std::set<int32_t> kinds;
        std::vector<std::string> high;
        for (int32_t tab = 0; tab < ZelkGameShop::TabCount; tab++)
            for (const auto& goods : ZelkGameShop::Tab(tab))
                if (kinds.insert(goods.ItemId()).second) {
                    // Reached once per item id: insert reports false for an id seen before, so
                    // goods offered in several tabs are measured a single time.
                    label.SetText(goods.Name());
                    if (label.PreferredHeight() > most) {
                        most = label.PreferredHeight();
                        tallest = goods.Name();
                    }
                    // A name is too high when it needs over half a unit more than the label's box
                    // offers; a box of 40 accepts 40.5 but not 41.
                    if (label.PreferredHeight() > label.Box().Height() + 0.5f)
                        high.push_back(goods.Name());
                }
        // The label belongs to a live card and still holds the last product's name from the loop,
        // so its own text has to be put back.
        label.SetText(Engine::Ui::Markup::Trusted(before));
        // An empty shop table would leave the list of oversized names empty too, hence the extra
        // test that something was measured.
        Check(!kinds.empty() && high.empty(),
              Format("Market: tablodaki {0} ürün adının hepsi kartta 2 satıra sığar (en uzun «{1}» {2:0} / {3:0} ref)",
                     kinds.size(), tallest, most, label.Box().Height())
                  + Judges::Named(high, 8));
    }
};

const TezgahStep::Entry<HudAndMall> hudAndMall(9, "hud");

}

}
