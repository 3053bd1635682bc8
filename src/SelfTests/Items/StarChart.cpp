/*
 * Fills the bag with test souls, opens the star chart and drives it by drags, clicks and buttons,
 * checking where each soul ends up and which notices and messages come out. Choose picks the kinds
 * and open places, Play lays the souls out, and the remaining routines run in a fixed order on
 * that shared layout. CheckLook needs the page one soul short, Place completes it, and Merge,
 * Locked and Buttons use the souls still lying there. Souls added for a single check are dropped
 * again so their cell is free for the next one.
 */
#include "Features/Items/ZelkItemBaseEffects.h"
#include "SelfTests/Items/SoulStep.h"

#include "Base/Regex.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Seconds;
using Effects = Items::ZelkItemBaseEffects;
using UI::ZelkCursorItem;
using UI::ZelkW5StarChartUi;

namespace {

/// The star chart: souls between the store, the pages, the single slot and the pointer.
class StarChart final : public SoulStep {
    static constexpr int32_t Page = Souls::Page1, Store = Souls::Main;

    Engine::Ref<ZelkW5StarChartUi> ui = ZelkW5StarChartUi::Instance;
    Souls* souls = nullptr;
    std::vector<const Items::ZelkItemDef*> types;    // one of each
    // Fillers below level 30 for the store and the single slot; they may share a type with the
    // souls on the page.
    std::vector<const Items::ZelkItemDef*> others;
    // The pair is in the order that PageCell and the bag cell take, so entry k came from (k / 3, k
    // % 3); 5 gives (1,2).
    std::vector<std::pair<int32_t, int32_t>> open;    // places of the first page
    // These lie on the first four open places; the fifth place stays empty for Place to fill.
    std::array<ItemPtr, 4> set;

    ItemPtr InStore(int32_t kind, int32_t x, int32_t y, uint32_t erid, Grade grade = Yellow) const
    {
        return Soul(kind, {Store, x, y}, erid, grade);
    }
    const ZelkW5StarChartUi::Cell& PageCell(size_t place) const { return ui->PageCell(open[place].first, open[place].second); }
    ItemPtr OnPage(size_t place) const { return At(Page, open[place].first, open[place].second); }
    // Mark comes before the drop so that Told and Noted speak of this drag only. Checks such as no
    // 4794 after an earlier one was sent depend on it.
    Routine Drag(const ZelkW5StarChartUi::Cell& from, const ZelkW5StarChartUi::Cell& to)
    {
        Mark();
        ui->DragDrop(from, to);
        co_await Frames(1);
    }
    Routine PutBack()
    {
        Try(ZelkCursorItem::PutBack());
        co_await Frames(1);
    }
    // Unlike Drag this does not call Mark, so a caller that counts messages after a click has to
    // do so itself.
    Routine Click(const ZelkW5StarChartUi::Cell& cell)
    {
        ui->LeftClick(cell);
        co_await Frames(1);
    }

    bool Choose()
    {
        std::set<int32_t> seen;
        for (const Items::ZelkItemDef* const kind : Kinds()) {
            // Once five types are found the insert is no longer tried, and later kinds fall
            // through to the level test. Before that, only a kind whose type was already seen gets
            // there.
            if (types.size() < 5 && seen.insert(Souls::TypeOf(kind->Id)).second)
                types.push_back(kind);
            else if (Souls::LevelOf(kind->Id) < 30)
                others.push_back(kind);
        }
        for (int32_t k = 0; k < 9; k++)
            if (Souls::SlotOpen(1, k / 3, k % 3))
                open.emplace_back(k / 3, k % 3);
        // Five types fill the page without a duplicate, two fillers serve the store, and five
        // places are indexed directly later on, so less than this would read past the ends.
        return types.size() == 5 && others.size() >= 2 && open.size() >= 5;
    }

    Routine Play() override
    {
        souls = modules->XingHun;
        Check(bool(ui), "W5 yıldız haritası (StarPlateDlg) + ZelkXingHun");
        undo.Keep(client->combat->Level);
        undo.Keep(bag->EquipPanelLocked);
        // Registered before the window is opened, so the chart is hidden again even when the step
        // ends early.
        undo.Later([this] { ui->Hide(); });
        // Set before Choose and Toggle, so nothing is chosen or shown under the old level.
        client->combat->Level = 60;
        const bool enough = Choose();
        Check(enough,
              Format("deneme ruhları: {0} farklı tür ({1} ruh), {2} açık yuva", types.size(), Kinds().size(), open.size()));
        if (!enough)
            co_return;
        for (uint32_t i = 0; i < set.size(); i++)
            set[i] = Soul(types[i]->Id, {Page, open[i].first, open[i].second}, 885000 + i);
        // Finds the first effect that has both a tip and a prefix text, since the rows are checked
        // by their text; the search stops at 1000.
        int32_t shownEffect = 1;
        while (shownEffect < 1000 && (!Effects::HasTip(shownEffect) || Effects::PrefixText(shownEffect).empty()))
            shownEffect++;
        for (size_t i = 0; i < set.size(); i++)    // the first one's stands in its second place
            set[i]->Raw->SetEffect(Items::ZelkWear::IdentifySlotFirst + (i == 0), shownEffect, float(i + 12), 0, 1);
        const ItemPtr fifth = InStore(types[4]->Id, 0, 0, 885004);
        InStore(others[0]->Id, 1, 0, 885005);
        // The soul at (3,5) is the one Merge feeds to the soul at (1,0), so both cells must stay
        // filled until then.
        InStore(others[1]->Id, 3, 5, 885006);
        Soul(others[1]->Id, {Souls::Single, 0, 0}, 885099);
        client->ui->StarChart->Toggle();
        co_await Seconds(0.5f);
        ui->Redraw();
        co_await Frames(1);
        CheckLook();
        co_await Shot("yildiz_harita");
        co_await Place(fifth);
        co_await Merge();
        co_await Locked();
        co_await Buttons();
        co_await Leave();
    }

    void CheckLook()
    {
        Check(ui->Open() && ui->Page == 1, "«Yıldız Ruhu» yolu → W5 StarPlateDlg açık, sayfa 1");
        const Engine::Rect shown = Judges::ScreenRect(ui->WindowRect);
        Check(std::abs(shown.Center().X - float(width) / 2) <= 2 && std::abs(shown.Center().Y - float(height) / 2) <= 2,
              Format("LEFT konum (çanta kapalı: orta): {0:0}-{1:0}", shown.X, shown.Right()));
        Check((ui->WindowRect->Size() - Engine::Vec2{728, 542}).Length() < 0.01f,
              "728×542 (orijinal 698 + RTX-10 ad sütunu 30; W5 16 px ritmi + 15 px yazı, orijinal 515 yükseklik)");
        const std::array tabs{"Jiao(49+)", "Kang(50+)", "Shi(69+)", "Fang", "Kalp", "Kuyruk", "Kanat"};
        std::vector<std::string> names;
        bool dressed = true;
        for (int32_t page = 1; page <= 7; page++) {
            names.push_back(ui->TabName(page));
            dressed = dressed && ui->TabButton(page) && ui->TabButton(page)->MyNode().Find<UI::ZelkW5Button>();
        }
        // The comparison covers the length as well as the order, so a missing or extra tab name
        // fails too.
        Check(dressed && std::ranges::equal(names, tabs),
              "yedi sekme W5 düğmesi, adlar resimden («" + names.front() + "» … «" + names.back() + "»)");
        for (const auto& [name, word] :
             {std::pair("StarBtn8", "Toplu Sentez"), {"StarBtn9", "Kilitle"}, {"BTNZhanxin", "Tahmin"}}) {
            const auto button = ui->ButtonNamed(name);
            Check(button && button->MyNode().Find<UI::ZelkW5Button>() && ui->ButtonText(name) == Upper(word),
                  Format("{0}: W5 düğmesi «{1}»", name, ui->ButtonText(name)));
        }
        const std::string level = Plain(UI::ZelkNoticeOut::CFormat(UI::ZelkNoticeOut::T(92469), {12}));
        Check(ui->LevelFits(level), "seviye kutusu iki haneyi alır «" + level + "» (QA P3-4)");
        const auto named = [this](const char* name) { return ui->WindowRect->MyNode().FindDeep(name); };
        const auto old = named("StarBk") ? named("StarBk")->Find<Engine::Ui::Image>() : nullptr;
        // The old background may be absent or merely disabled, and the word picture absent or
        // inactive, but the constellation picture has to exist.
        Check((!old || !old->Enabled()) && named("W5Takimyildiz") && (!named("PicXingXiu1") || !named("PicXingXiu1")->Active()),
              "eski arka plan / kelime resimleri kapalı; takımyıldız içerik resmi duruyor");
        int32_t locks = 0;
        // The arguments are swapped compared with the open places, which does not matter here
        // because all nine cells are summed.
        for (int32_t k = 0; k < 9; k++)
            locks += ui->LockShown(k % 3, k / 3);
        // With five open places four locks must show. A page with no closed place at all fails, as
        // there would be no lock picture to judge.
        Check(locks > 0 && locks == 9 - int32_t(open.size()),
              Format("kapalı yuvalarda kilit resmi ({0} / {1})", locks, 9 - open.size()));
        // Only four souls are on the page at this point, so this has to run before Place adds the
        // fifth.
        Check(ui->XingXiuLv(1) == Tx(92187), "sayfa 5 ruhla dolu değil → 92187 «" + ui->XingXiuLv(1) + "»");
        Check(ui->StoreCell(3, 5).icon->Active() && ui->StoreCell(0, 0).icon->Active() && ui->SingleCell.icon->Active(),
              "depo 4×6: (3,5) hücresi görünür, tek yuva dolu");
        // Accepts exactly the endings +12 to +15, the values given to the four souls in Play.
        static const Base::Regex gain(R"(\+1[2-5]$)");
        const size_t length = Base::Utf16Length(ui->RowName(0));
        Check(ui->ScoreText().starts_with(Base::Trim(Tx(92184))) && length > 0 && length < 40 && gain.Matches(ui->RowPro(0)),
              "puan 92184 «" + ui->ScoreText() + "», satır 1 «" + ui->RowName(0) + "» / «" + ui->RowPro(0) + "»");
        bool hasFirst = false;
        for (int32_t row = 0; row < 5; row++)
            hasFirst |= ui->RowPro(row).ends_with("+12");
        Check(hasFirst, "efekti 1. yuvada olan ruh: satır ilk ipuçlu yuvayı alır (+12)");
    }

    Routine Place(ItemPtr fifth)
    {
        co_await Drag(ui->StoreCell(0, 0), PageCell(4));
        ui->Redraw();
        Check(OnPage(4) == fifth,
              Format("depo → sayfa yuvası ({0},{1}): 4212 (modülün PutOnPage)", open[4].first, open[4].second));
        // Passes on a changed level line, or when the module itself reports a negative set row for
        // these five souls.
        Check(ui->XingXiuLv(1) != Tx(92187) || souls->PageSetRow(1) < 0,
              Format("5 ruh: seviye satırı «{0}» (92469, set satırı {1})", ui->XingXiuLv(1), souls->PageSetRow(1)));

        const ItemPtr white = InStore(others[0]->Id, 2, 2, 885010, White);
        co_await Drag(ui->StoreCell(2, 2), ui->StoreCell(2, 3));
        Check(Told("92186:YH.31") && ZelkCursorItem::Held() == white,
              "beyaz ruh alınır ama hiçbir yere konmaz → 92186, farede kalır");
        // This is the cell the soul was lifted from, and even that refuses it, so only PutBack can
        // get it off the pointer.
        co_await Click(ui->StoreCell(2, 2));
        Check(ZelkCursorItem::Held() == white, "boş depo hücresine de konmaz (92186), imleçte kalır");
        co_await PutBack();
        Check(At(Store, 2, 2) == white && !ZelkCursorItem::Carrying(), "ZelkCursorItem.PutBack → depo (2,2)");
        // Frees (2,2), which the next soul is put into.
        Drop(white);

        const ItemPtr same = InStore(types[0]->Id, 2, 2, 885077);
        // The target holds the fifth type, not this one. The clash is with the soul of the same
        // type on the first place, so a duplicate anywhere on the page is refused.
        co_await Drag(ui->StoreCell(2, 2), PageCell(4));
        Check(Told("91855:YH.31") && ZelkCursorItem::Held() == same, "sayfada aynı tür → 91855 (ruh farede kalır)");
        co_await PutBack();
        Check(At(Store, 2, 2) == same, "geri koyma → depo (2,2)");
        Drop(same);

        // The next id up is taken to be the same type. The swap depends on that: the only soul it
        // could clash with is the one leaving the page.
        const ItemPtr old = OnPage(1), next = InStore(old->ExcelId + 1, 2, 2, 885066);
        co_await Drag(ui->StoreCell(2, 2), PageCell(1));
        Check(next->Panel == Page && ZelkCursorItem::Held() == old,
              "dolu sayfa yuvasına aynı tür → yer değiştirme: eski ruh fareye geçer");
        co_await Click(ui->StoreCell(2, 2));
        Check(At(Store, 2, 2) == old && !ZelkCursorItem::Carrying(), "fareden boş depo hücresine tık → ruh (2,2)");
        // The old soul is dropped and its replacement stays on the page, so the page still holds
        // five souls for the later checks.
        Drop(old);
    }

    Routine Merge()
    {
        const ItemPtr fed = At(Store, 3, 5);
        co_await Drag(ui->StoreCell(3, 5), ui->StoreCell(1, 0));
        Check(Told("92185:YH.32"), "dolu depo hücresine bırak → 92185 onayı");
        // Nothing is expected to be sent until the question is accepted, which is why the 4794 is
        // looked for only after this answer.
        UI::ZelkMsgBallUi::AnswerPending(true);
        co_await Frames(2);
        Check(Noted("4794 {95} fare → (1,0)") == 1, "Tamam → 4794 {95} + (1,0)");
        Check(ZelkCursorItem::Held() == fed, "birleştirme gönderildi, ruh imleçte (fare paneli) kalır");
        const auto icon = UI::ZelkW5CursorIcon::Instance;
        Check(icon->Shown() && icon->Sprite() == Items::ZelkItemDb::Icon(fed->ExcelId, true), "imleçte ruhun simgesi çiziliyor");
        co_await Shot("imlec_yildiz");
        // Starts a new count, so that exactly one 4212 can be pinned on this click.
        Mark();
        co_await Click(ui->StoreCell(3, 5));
        // Back at (3,5) the soul also keeps the store filled for the batch merge in Buttons.
        Check(At(Store, 3, 5) == fed && Noted("4212 (0,0,0)") == 1,
              "reddedilen birleştirme: ruh imleçten boş hücreye tıkla (3,5), tek 4212");

        // The list is fetched again because the fillers leave out levels of 30 and above, which
        // are just what is wanted here. If there is none, the check is skipped before any soul has
        // been added.
        const auto all = Kinds();
        const auto top = std::ranges::find_if(all, [](const auto* kind) { return Souls::LevelOf(kind->Id) > 29; });
        if (top == all.end())
            co_return Skip("en üst seviye ruhla birleştirme → 92188", "29. seviyenin üstünde ruh yok");
        const ItemPtr highest = InStore((*top)->Id, 2, 2, 885011, Highest);
        co_await Drag(ui->StoreCell(2, 2), ui->StoreCell(1, 0));
        // The refusal has to come in place of the question, so no answer is given and no 4794 may
        // appear.
        Check(Told("92188:YH.32") && Noted("4794") == 0, "en üst seviye ruhla birleştirme → 92188, gönderim yok");
        co_await PutBack();
        Drop(highest);
    }

    Routine Locked()
    {
        const ItemPtr third = OnPage(2);
        bag->EquipPanelLocked = true;
        co_await Drag(PageCell(2), ui->StoreCell(2, 3));
        Check(Told("86262:K.54") && third->Panel == Page, "kilitliyken sayfa ruhu alınmaz → 86262");
        const ItemPtr white = InStore(others[0]->Id, 2, 2, 885012, White);
        // Two reasons to refuse apply at once, the lock and the white grade; the check fixes that
        // the lock is told and the grade is not.
        co_await Drag(ui->StoreCell(2, 2), PageCell(2));
        co_await PutBack();
        Check(Told("86262:K.54") && !Told("92186:YH.31") && white->Panel == Store,
              "kilitliyken beyaz ruh sayfaya → önce 86262 (92186 yok)");
        Drop(white);
        // Unlocked here and not left to the undo, because Buttons goes on to take a soul off the
        // page.
        bag->EquipPanelLocked = false;
    }

    Routine Buttons()
    {
        const ItemPtr first = OnPage(0);
        ui->RightClick(PageCell(0));
        co_await Frames(1);
        Check(first->Panel == Store, "sayfadaki ruha sağ tık → depoda ilk boş hücre");
        Mark();
        ui->ButtonNamed("StarBtn9")->Press();
        co_await Frames(1);
        Check(Told("90644:YH.13"), "«Kilit» → 90644");
        // Keeping the pointer lets the same soul be put back into the single slot after the empty
        // case is checked.
        const ItemPtr single = At(Souls::Single, 0, 0);
        Drop(single);
        Mark();
        ui->ButtonNamed("StarBtn8")->Press();
        co_await Frames(1);
        Check(Told("90641:YH.34"), "tek yuva boşken «Birleştir» → 90641");
        bag->Table.Put(single);
        // There is no new Mark before this press, so the single 4794 counted below also shows that
        // the press with an empty slot sent none.
        ui->ButtonNamed("StarBtn8")->Press();
        co_await Frames(1);
        UI::ZelkMsgBallUi::AnswerPending(true);    // souls that were fed themselves are only lost after a question
        co_await Frames(1);
        Check(Noted("4794 {95} toplu") == 1, "tek yuva + depo dolu → 4794 {95}");
        CloseNotices();
        // Only the fixed text before the first placeholder can be compared, as the rest is filled
        // in. A pattern without a percent sign is used whole, and an empty head fails, since every
        // tip would start with it.
        const std::string pattern = UI::ZelkNoticeOut::T(92467), head = Plain(pattern.substr(0, pattern.find('%')));
        const std::string tip = Bare(ui->LightTipText(1));
        Check(!head.empty() && tip.starts_with(Base::Trim(head)),
              "ışık ipucu 92467 «" + std::string(Base::Split(tip, '\n')[0]) + "»");
        CheckTexts(*ui->WindowRect, "yıldız haritası");
        co_await Shot("yildiz_harita_son");
    }

    Routine Leave()
    {
        Check(UI::ZelkW5EscOrder::PressForTest() && !ui->Open(), "ESC → kapandı");
        // Opened again because ESC has just closed it; otherwise the check that another window
        // closes the chart would pass without testing anything.
        client->ui->StarChart->Toggle();
        co_await Seconds(0.3f);
        OpenOther(0);
        co_await Frames(1);
        Check(!ui->Open(), "başka LEFT pencere → yıldız haritası kapandı");
    }
};

const TezgahStep::Entry<StarChart> starChart(11, "yildiz");

}

}
