/*
 * Takes bag items onto the pointer and checks what each click does with them, from moving and
 * stacking to wearing, throwing away and filling a shortcut. The stages hand their state on: Carry
 * ends with a on the pointer, Swap trades it for b, Refusals lays b down in (1,0,0), and Throw
 * picks it up there, so they cannot be reordered freely. Most clicks call the cells directly, and
 * outcomes are read from ZelkCursorItem, from item positions and from what was told or sent since
 * Mark. Stages that need a special kind of item or a part of the screen are skipped when it is
 * absent.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Hud/ZelkQuickDrop.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Seconds;
using Engine::Vec2;
using Items::ZelkItemDb;
using Items::ZelkItemDef;
using UI::ZelkCursorItem;
using UI::ZelkItemCell;
using UI::ZelkMsgBallUi;
using UI::ZelkW5CursorIcon;

namespace {

/// What hangs on the pointer: put down, swapped, stacked, worn, thrown away, and kept whenever none of that may be.
class CursorItems final : public TezgahStep {
    // Sound numbers to compare with ZelkCursorItem::LastSound after an action.
    enum Sound : int32_t { PutDown = 314, Worn = 312, TakenOff = 852, Error = 570 };
    static constexpr int32_t Worn0 = Items::ZelkPanels::Equipment;

    Engine::Ref<UI::ZelkBagUi> window;
    Engine::Ref<ZelkW5CursorIcon> icon = ZelkW5CursorIcon::Instance;
    ItemPtr a, b;

    // Clicks a cell of the bag and gives the game one frame to react. The same click picks up,
    // puts down or swaps, depending on what the pointer and the cell hold.
    Routine Click(int32_t x, int32_t y = 0)
    {
        BagCell(x, y)->LeftClick();
        co_await Frames(1);
    }
    bool Held(const ItemPtr& item) const { return ZelkCursorItem::Held() == item; }
    // Returns the first kind in table order that passes the test and has an icon, or null if there
    // is none, in which case the calling stage skips itself.
    template <typename Test>
    static const ZelkItemDef* Kind(Test test)
    {
        for (const ZelkItemDef* const kind : ZelkItemDb::All())
            if (test(*kind) && ZelkItemDb::Icon(kind->Id, true))
                return kind;
        return nullptr;
    }

    Routine Play() override
    {
        window = client->ui->Items;
        Check(window && icon, "imleç: çanta + modül + W5 imleç simgesi kuruldu");
        // The stages use both without further tests, so nothing can run if either is absent.
        if (!window || !icon)
            co_return;
        // Carry replaces the pointer's position with a fixed one; the old setting is kept first.
        undo.Keep(ZelkW5CursorIcon::PointerOverride);
        undo.Later([this] { window->HideBag(); });
        // Two different picks are needed, because Swap expects the items to change places and not
        // to merge. They start in columns 0 and 1 of the first row of bag panel 1.
        a = Put(AnyIcon(3)->Id, {1, 0, 0}, 870001);
        b = Put(AnyIcon(4)->Id, {1, 1, 0}, 870002);
        window->OpenBag();
        co_await Seconds(0.3f);
        co_await Carry();
        co_await Swap();
        co_await Refusals();
        co_await Stack();
        co_await Wear();
        co_await Throw();
        co_await Drink();
        co_await HpBar();
        // Hands the position back to the real pointer before the last look at the icon.
        ZelkW5CursorIcon::PointerOverride.reset();
        co_await Frames(1);
        Check(!icon->Shown(), "imleç boş → simge yok, sistem imleci geri");
    }

    // Picks a up, moves it, tries to cancel, and closes the bag on it. The last click takes a up
    // again, since Swap starts with a full pointer.
    Routine Carry()
    {
        const Vec2 screen{float(width), float(height)};
        // Positions are fractions of the screen, so they stay inside it at any resolution.
        ZelkW5CursorIcon::PointerOverride = Vec2{screen.X * 0.42f, screen.Y * 0.55f};
        Mark();
        BagCell(0, 0)->LeftClick();
        co_await Frames(2);
        // Panel 0 is the pointer, so picking up is an ordinary move from (1,0,0) to (0,0,0).
        // OldPos remembers the cell that the item goes home to.
        Check(Held(a) && ZelkCursorItem::OldPos == Items::ZelkCell{1, 0, 0} && Noted("4212 (1,0,0) → (0,0,0)") == 1,
              "al: sol tık → eşya fare panelinde (4212 1,0,0 → 0,0,0), eski yer (1,0,0)");
        Check(icon->Shown() && icon->Sprite() == ZelkItemDb::Icon(a->ExcelId, true) && !BagCell(0, 0)->Item(),
              "imleçte eşyanın simgesi, hücre boş");
        co_await Shot("imlec_al");
        const Vec2 at{screen.X * 0.3f, screen.Y * 0.4f};
        ZelkW5CursorIcon::PointerOverride = at;
        co_await Frames(2);
        const Engine::Rect shown = Judges::ScreenRect(icon->Rect());
        // The icon hangs with its top left corner on the pointer, give or take 2 pixels. On a 1920
        // × 1080 screen the point is (576, 432).
        Check(std::abs(shown.X - at.X) < 2 && std::abs(shown.Top() - at.Y) < 2 && shown.Width > 0,
              Format("gez: simgenin sol üst köşesi imleçte ({0:0},{1:0}) ≈ ({2:0},{3:0})", shown.X, shown.Top(), at.X, at.Y));
        const auto picture = icon->Rect()->MyNode().FindBelow<Engine::Ui::Image>();
        const Engine::Node& node = icon->Rect()->MyNode();
        // Being the last child draws the icon above its siblings, and an image that is no pointer
        // target lets the click through to the cell below.
        Check(picture && !picture->PointerTarget && size_t(node.SiblingIndex()) + 1 == node.Parent()->ChildCount(),
              "simge en üstte, tıklamayı engellemiyor");
        co_await Shot("imlec_gez");

        UI::ZelkW5EscOrder::PressForTest();
        co_await Frames(1);
        Mark();
        // This is b's cell: with a on the pointer, the right click must neither use b nor release
        // a.
        BagCell(1, 0)->UseOrEquip();
        co_await Frames(1);
        Check(Held(a) && Noted("kullan") == 0, "iptal yok: ESC ve sağ tık eşyayı imleçte bırakır");
        // An item must not stay on the pointer once the bag is gone, so hiding the bag sends a
        // back to OldPos.
        window->HideBag();
        co_await Frames(2);
        Check(At(1, 0, 0) == a && !icon->Shown(), "çanta kapanınca eşya hücresine döner");
        co_await Shot("imlec_kapali");
        window->ToggleBag();
        co_await Seconds(0.2f);
        co_await Click(0);
    }

    Routine Swap()
    {
        co_await Click(5);
        Check(At(1, 5, 0) == a && !ZelkCursorItem::Carrying() && !icon->Shown() && ZelkCursorItem::LastSound == PutDown,
              "bırak: boş hücreye sol tık → (1,5,0), ses 314, simge gitti");
        // Picks a up again, because the next click needs a full pointer to meet b in column 1.
        co_await Click(5);
        Mark();
        co_await Click(1);
        // After the swap b counts (1,1,0) as its old place although a now lies there, so b has to
        // be put down in another cell.
        Check(At(1, 1, 0) == a && Held(b) && ZelkCursorItem::OldPos == Items::ZelkCell{1, 1, 0} && Told("26442:IM.UNITE"),
              "dolu hücre: yer değiştirme → hedef eşya imlece, eski yeri (1,1,0), 26442");
    }

    Routine Refusals()
    {
        // The shop window may not have been created yet under Instance; the one held by the game
        // UI serves then.
        const auto shop = UI::ZelkShopUi::Instance ? UI::ZelkShopUi::Instance : client->ui->Shop;
        Mark();
        shop->SellHeld(b);
        co_await Frames(1);
        // The sale is only a question at this point, so b must stay on the pointer until it is
        // answered, and also after a refusal.
        Check(Told("18534:D.50") && Held(b), "takastan sonra dükkâna tık → 18534 satış onayı (fare panelinden), eşya imleçte");
        ZelkMsgBallUi::AnswerPending(false);
        co_await Frames(1);
        Check(Held(b) && b->Panel == 0, "satış onayında İptal → eşya imleçte kalır");

        Economy::ZelkTrade& trade = *modules->Trade;
        // Puts the trade into its exchanging state directly, without a partner, and keeps the
        // former state for the way back.
        const auto state = std::exchange(trade.State, TradeState::Exchange);
        Mark();
        co_await Click(0);
        std::string why;
        // The move is tried twice, by clicking the cell and by calling PutTo, so the refusal has
        // to hold for both ways.
        Check(Told("25352:IM.TICARET") && Held(b) && Noted("4212 (0,0,0)") == 0 && !Taken(ZelkCursorItem::PutTo(1, 0, 0), why),
              "ticaret açıkken imleçteki eşyayı koyma → 25352, 4212 yok");
        // Has to come before the next click, which would otherwise be refused as well. Column 0
        // has been empty since Carry, so b finds room there.
        trade.State = state;
        co_await Click(0);
        Check(At(1, 0, 0) == b && !ZelkCursorItem::Carrying(), "imleçteki ikinci eşya (1,0,0)");
    }

    Routine Stack()
    {
        // A limit above 5 leaves room for the whole merge, as 2 + 3 pieces make 5.
        const ZelkItemDef* const kind = Kind([](const ZelkItemDef& each) { return each.MaxStack > 5; });
        if (!kind)
            co_return Skip("aynı eşyaları istifleme", "(istiflenebilir eşya yok: birleştirme adımı atlandı)");
        const ItemPtr two = Put(kind->Id, {1, 2, 0}, 870003, 2), three = Put(kind->Id, {1, 3, 0}, 870004, 3);
        Mark();
        BagCell(2, 0)->LeftClick();
        co_await Click(3);
        Check(Noted("4325 birleştir (0,0,0) → (1,3,0)") == 1, "aynı istiflenebilir eşya → 4325 birleştir (sayılar sunucudan)");
        // The merge request gets no answer here, so both piles are removed by hand; the pointer
        // must be empty before Wear clicks.
        Drop(two);
        Drop(three);
    }

    Routine Wear()
    {
        // DressPos 0 matches the equipment cell (0, 0) looked up below.
        const ZelkItemDef* const kind = Kind([](const ZelkItemDef& each) { return each.DressPos == 0; });
        const auto slot = window->FindCell(Worn0, 0, 0);
        if (!kind || !slot)
            co_return Skip("imleçten giyme", "başlık ya da ekipman hücresi yok");
        const ItemPtr hat = Put(kind->Id, {1, 4, 0}, 870005);
        co_await Click(4);
        // The tint depends on the item being carried, so the hover is played while the hat is on
        // the pointer and ended before the click.
        Engine::Ui::PointerEvent over;
        slot->PointerEntered(over);
        const auto tint = slot->TintShown();
        Check(tint && *tint == ZelkItemCell::CanPut,
              "imleçle ekipman yuvası üstü → uygunluk rengi ("
                  + (tint ? Format("{0:0.00}, {1:0.00}, {2:0.00}", tint->R, tint->G, tint->B) : "") + ")");
        slot->PointerLeft(over);
        slot->LeftClick();
        co_await Frames(1);
        Check(At(Worn0, 0, 0) == hat && ZelkCursorItem::LastSound == Worn, "imleçten ekipman yuvasına → takıldı, ses 312");
        // The pointer is empty again after wearing, so the same click now takes the hat off.
        slot->LeftClick();
        co_await Frames(1);
        Check(Held(hat) && ZelkCursorItem::LastSound == TakenOff, "ekipman yuvasına sol tık → imlece, ses 852");
        co_await Click(4);
        Check(At(1, 4, 0) == hat, "geri çantaya (1,4,0)");
    }

    Routine Throw()
    {
        // Takes up b, which Refusals left in column 0.
        co_await Click(0);
        Mark();
        ZelkCursorItem::WorldClick({454, 763}, /*shopOrDepotOpen*/ true);
        Check(Noted("4213 at") == 0 && Held(b) && ZelkCursorItem::LastSound == Error,
              "depo/dükkân açıkken dünyaya tık → yalnız hata sesi");
        ZelkCursorItem::WorldClick({454, 763}, false);
        // Throwing away asks first: the click only opens the question, and 4213 goes out once it
        // is answered with yes.
        Check(Told("32957:IM.AT") && Noted("4213 at") == 0, "dünyaya tık → eşyanın adıyla soru, henüz gönderim yok");
        ZelkMsgBallUi::AnswerPending(true);
        co_await Frames(1);
        Check(Noted("4213 at (0,0,0) → (454.0, 763.0)") == 1, "onay → 4213 {0,0,0} + zemin noktası (454, 763)");
        // The server does not take the item away here, so b is dropped by hand to free the pointer
        // for the next item.
        Drop(b);

        const ItemPtr kept = Put(AnyIcon(3)->Id, {1, 6, 0}, 870006);
        // One held item goes through three cases. With both flags it can neither lie on the ground
        // nor be destroyed, so the throw is refused outright.
        kept->DealType = Items::ItemDealFlags::NoDrop | Items::ItemDealFlags::NoDestroy;
        co_await Click(6);
        Mark();
        ZelkCursorItem::WorldClick({1, 1}, false);
        co_await Frames(1);
        Check(Told("15350:IM.AT") && Noted("4213 at") == 0 && Held(kept) && ZelkCursorItem::LastSound == Error,
              "atılamaz eşya → 15350 + hata sesi, imleçte kalır");
        // The deal flags are still set, yet 24931 is expected in place of 15350: this flag is
        // judged before them.
        kept->Raw->FunItemActiveFlag = 2;
        Mark();
        ZelkCursorItem::WorldClick({1, 1}, false);
        co_await Frames(1);
        Check(Told("24931:IM.AT") && Noted("4213 at") == 0 && Held(kept),
              "kazınmış eşya dünyaya → 24931 kutusu, atılmaz (IMLEC-QA P2-3)");
        // Closes the box and clears the flag, which would otherwise decide the third case too.
        ZelkMsgBallUi::EscCancel();
        kept->Raw->FunItemActiveFlag = 0;
        // With NoDrop alone the item may still be thrown, but it is destroyed by it; the question
        // therefore joins both texts, and the throw still waits for a yes.
        kept->DealType = Items::ItemDealFlags::NoDrop;
        Mark();
        ZelkCursorItem::WorldClick({2, 2}, false);
        Check(Told("32956+32957:IM.AT") && Noted("4213 at") == 0,
              "«atınca yok olur» eşya → 32956 + 32957 onayı, henüz gönderim yok");
        co_await Shot("imlec_at_onay");
        ZelkMsgBallUi::AnswerPending(true);
        co_await Frames(1);
        Check(Noted("4213 at") == 1, "onay → 4213");
        Drop(kept);
    }

    Routine Drink()
    {
        constexpr int32_t place = 5;
        const ZelkItemDef* const kind = Kind([](const ZelkItemDef& each) { return Items::ZelkInventory::IsAlcohol(each.Id); });
        const auto targets = Engine::FindAll<UI::ZelkQuickDrop>();
        const auto target = std::ranges::find(targets, place, [](const auto& each) { return each->index; });
        const auto bar = Skills::ZelkSkillBar::Instance;
        if (!kind || !bar || target == targets.end())
            co_return Skip("içkiyi kısayola koyma", "(içki / kısayol çubuğu yok: kısayol adımı atlandı)");
        // A copy, not a reference, since the slot is about to be overwritten. A slot holds either
        // an item or a skill, so its kind decides which number is handed back on undo.
        const Skills::ZelkQuickSlot before = bar->Entries[place];
        undo.Later([bar, before] {
            if (bar)
                bar->Assign(place, before.kind, before.kind == Skills::ZelkQuickKind::Item ? before.itemId : before.skillSlot);
        });
        const ItemPtr drink = Put(kind->Id, {1, 6, 0}, 870007);
        co_await Click(6);
        Check(Held(drink), Format("içki ({0}, SuitID 4) imleçte", kind->Id));
        Engine::Ui::PointerEvent click;
        (*target)->PointerClicked(click);
        co_await Frames(1);
        const Skills::ZelkQuickSlot& now = bar->Entries[place];
        // The shortcut stores the kind's id and not the item itself, so the drink leaves the
        // pointer and returns to its cell (1,6,0).
        Check(now.kind == Skills::ZelkQuickKind::Item && now.itemId == kind->Id && !ZelkCursorItem::Carrying()
                  && At(1, 6, 0) == drink,
              "imleçteki içkiyle kısayol yuvasına tık → kısayolda, eşya hücresine döndü");
        constexpr int32_t firstBar = 108;
        std::string why;
        // Tries the other way to a shortcut. Only a refusal whose reason names the drink counts as
        // a failure; other reasons are let pass.
        if (const auto& shortcuts = modules->Shortcuts;
            shortcuts && !Taken(shortcuts->SetItem(firstBar, 0, 1, 6, 0, uint32_t(kind->Id)), why) && Base::Contains(why, "içki"))
            Fail("R3'E BAĞLI: ZelkShortcuts.SetItem içkiyi hâlâ reddediyor (" + why
                 + ") — orijinalde konur; R3 P1 (QA TUR1 madde 8)");
    }

    /// A click on the player's life hides the numbers, another shows them again.
    Routine HpBar()
    {
        const auto hud = UI::ZelkW5HudPlayer::Instance;
        if (!hud || !hud->HpBar || hud->HpText().empty())
            co_return Skip("HUD HP çubuğuna sol tık",
                           "(W5 HUD / HP çubuğu tık bileşeni yok ya da HP metni boş: HUD sol tık adımı atlandı)");
        const bool hidden = UI::ZelkW5AutoCure::NumbersHidden(true);
        // Expects the opposite of the state found and then that state again: from false it wants
        // true, then false. The setting thus ends as it began.
        for (const bool wanted : {!hidden, hidden}) {
            co_await Hands::Click(hud->HpBar);
            co_await Seconds(0.25f);
            Check(UI::ZelkW5AutoCure::NumbersHidden(true) == wanted && hud->HpText().empty() == wanted,
                  wanted != hidden ? "HUD HP çubuğuna sol tık → sayı gizleme çevrildi, metin «" + hud->HpText() + "»"
                                   : "ikinci sol tık → geri («" + hud->HpText() + "»)");
        }
    }
};

// Constructing this constant registers the step under its name; nothing else here mentions the
// class.
const TezgahStep::Entry<CursorItems> cursorItems(15, "imlec");

}

}
