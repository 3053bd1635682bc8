#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkGameShop.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Window.h"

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

    static Boxes Seen(Boxes boxes)
    {
        std::erase_if(boxes, [](const auto& box) { return !box || !box->Active(); });
        return boxes;
    }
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
        for (const Boxes& row : {Seen({hud->ChatRect(), hud->BarRect(), hud->MenuRect(), hud->Bar2Rect(), hud->MenuExtraRect()}),
                                 Seen({hud->PlayerRect(), hud->TargetRect(), hud->RadarRect()})}) {
            for (size_t i = 0; i < row.size(); i++) {
                const auto more = Clashes({row[i]}, Boxes(row.begin() + ptrdiff_t(i) + 1, row.end()));
                faults.insert(faults.end(), more.begin(), more.end());
                if (const Rect shown = ScreenRect(row[i]); shown.X < -0.5f || shown.Right() > float(width) + 0.5f)
                    faults.push_back(row[i]->MyNode().Name + " ekran dışı");
            }
        }
        Check(faults.empty(), "HUD sıraları birbirine binmiyor: sohbet | beceri | F sırası | menü (+ ek), oyuncu | hedef | radar"
                                  + Judges::Named(faults));
        Check(hud->HudScale() >= hud->HudScaleExpected() - 0.001f, Format("HUD ölçeği {0:0.000}", hud->HudScale()));

        const auto levelUp = UI::ZelkW5LevelUpTipUi::Instance;
        const auto achievements = UI::ZelkW5AchievementUi::Instance;
        Boxes icons;
        for (const auto& icon : {levelUp ? levelUp->WindowRect : nullptr, achievements ? achievements->HintRect : nullptr})
            if (icon) {
                undo.Later([icon, was = icon->MyNode().ActiveSelf()] {
                    if (icon)
                        icon->SetActive(was);
                });
                icon->SetActive(true);
                icons.push_back(icon);
            }
        co_await Frames(2);
        const auto covered = Clashes(icons, Seen({hud->MenuRect(), hud->MenuExtraRect()}));
        Check(!icons.empty() && covered.empty(),
              "seviye / başarım köşe simgeleri menüye ve ek sırasına binmiyor" + Judges::Named(covered));
        for (const auto& icon : icons)
            icon->SetActive(false);
        co_await Shot("hud");
    }

    Routine Mall()
    {
        const auto mall = UI::ZelkW5MarketUi::Instance;
        if (!mall || !ZelkGameShop::Table())
            co_return Skip("market", "tablo yok");
        undo.Later([mall] { mall->TestHide(); });
        mall->TestShow();
        co_await Seconds(0.7f);
        const Box& window = *mall->Win->Rect();
        const auto category = [&](const char* name) {
            const auto node = window.MyNode().FindDeep(name);
            const auto button = node ? node->Find<UI::ZelkW5Button>() : nullptr;
            return button && button->label ? button->label->ShownText() : "";
        };
        Check(category("Kategori9") == Upper("Eksta") && category("Kategori10") == Upper("Altın")
                  && !window.MyNode().FindChild("CokSatanlar/Baslik"),
              "Market: 9 «" + category("Kategori9") + "», 10 «" + category("Kategori10") + "», çok satanlar başlığı yok");
        co_await Shot("market_kategoriler");
        CheckTexts(window, "Market (kartlar, kategoriler, bakiye)");
        const Rect shown = ScreenRect(mall->Win->Rect());
        const auto hud = UI::ZelkW5Hud::Instance;
        const float chat = hud && hud->ChatRect() ? ScreenRect(hud->ChatRect()).Right() : 0;
        Check(shown.X >= -0.5f && shown.Right() <= float(width) + 0.5f && (!mall->FitsRightOfChat() || shown.X >= chat - 0.5f),
              Format("Market ekranın içinde, yer varsa sohbetin sağında ({0:0}-{1:0}, sohbet {2:0})", shown.X, shown.Right(),
                     chat));
        CheckNames(*mall);

        const auto card = mall->MyNode().FindBelow<UI::ZelkW5MarketTip>() ? mall->MyNode().FindBelow<UI::ZelkW5MarketTip>()
                                                                          : window.MyNode().FindBelow<UI::ZelkW5MarketTip>();
        Check(bool(card), "Market kartı ipucu tetiği");
        if (!card)
            co_return;
        Engine::Ui::PointerEvent over;
        card->PointerEntered(over);
        co_await Frames(1);
        Check(UI::ZelkW5ItemTip::IsShown() && !ShownTip().empty() && !Base::Contains(ShownTip(), Tx(18539))
                  && !Base::Contains(ShownTip(), Tx(10990)),
              "Market kartı ipucu: fiyat satırı yok — «" + Line(ShownTip()) + "»");
        co_await Shot("esya_ipucu_market");
        card->PointerLeft(over);
        co_await Frames(1);
        Check(!UI::ZelkW5ItemTip::IsShown(), "Market: fare ayrılınca kapandı");
    }

    void CheckNames(const UI::ZelkW5MarketUi& mall)
    {
        const auto& cards = mall.Cards;
        const auto card = std::ranges::find_if(
            cards, [](const auto& each) { return each.name && each.name->Active() && !each.name->ShownText().empty(); });
        Check(card != cards.end(), "Market kartında ad");
        if (card == cards.end())
            return;
        Engine::Ui::Label& label = *card->name;
        const std::string before = label.Text();
        std::set<int32_t> kinds;
        std::vector<std::string> high;
        for (int32_t tab = 0; tab < ZelkGameShop::TabCount; tab++)
            for (const auto& goods : ZelkGameShop::Tab(tab))
                if (kinds.insert(goods.ItemId()).second) {
                    label.SetText(goods.Name());
                    if (label.PreferredHeight() > label.Box().Height() + 0.5f)
                        high.push_back(goods.Name());
                }
        label.SetText(Engine::Ui::Markup::Trusted(before));
        Check(!kinds.empty() && high.empty(),
              Format("Market: tablodaki {0} ürün adının hepsi kartta 2 satıra sığar", kinds.size()) + Judges::Named(high));
    }
};

const TezgahStep::Entry<HudAndMall> entry(9, "hud");

}

}
