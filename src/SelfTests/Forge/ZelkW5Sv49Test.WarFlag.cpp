/*
 * Plays the training of a war inscription without a server: the test puts an inscription into the
 * window, clicks its buttons and feeds the answers that a server would give. Orders and answers
 * are told apart by the codes at the top of the routine, and Rolled() builds the bytes of an
 * answer with new values. A roll with a higher score swaps the feed button for the save button,
 * while a lower one does not. Later steps rely on the state that earlier ones leave, such as the
 * boxes, which CheckWords() expects to find as they were at the opening.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

#include <cstring>

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Items::ItemWholeInfo;
using Protocol::Game::NoPara;
using UI::ZelkItemCell;
using UI::ZelkW5WarFlagUi;
using Ztl::ZelkWarFlag;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr int32_t First = 1, Second = 5;    // effects that count for the score

// Builds the 46 bytes of an answer: four 32-bit numbers at 0 to 15 as kind, value, kind, value,
// then zeros up to 39, the score at 40 and the code at 44. memcpy writes them in the byte order of
// the machine and needs no alignment within the string. Rolled(110, 40, s, 7) thus begins with 1,
// 110, 5, 40.
std::string Rolled(int32_t first, int32_t second, float score, uint16_t code)
{
    constexpr size_t scoreAt = 40, codeAt = 44, size = 46;
    std::string data(size, '\0');
    const int32_t values[] = {First, first, Second, second};
    std::memcpy(data.data(), values, sizeof(values));
    std::memcpy(data.data() + scoreAt, &score, sizeof(score));
    std::memcpy(data.data() + codeAt, &code, sizeof(code));
    return data;
}

ItemWholeInfo Thing(uint32_t kind, int32_t panel, int32_t x = 0)
{
    ItemWholeInfo what;
    what.ExcelId = kind;
    what.Panel = uint8_t(panel);
    what.X = uint8_t(x);
    return what;
}

/// They stand in place of the legacy pictures of words.
void CheckWords(Scenario& by, const ZelkW5WarFlagUi& window)
{
    using UI::ZelkUiText::T;
    const Engine::Node& root = window.WindowRect()->MyNode();
    std::vector<std::string> faults;
    const auto header = root.FindDeep("Baslik");
    const auto title = header ? header->FindBelow<Engine::Ui::Label>() : nullptr;
    if (!title || title->Text() != UI::ZelkW5Ui::Up(T("W5.SY.TITLE")) || title->CutOff())
        faults.push_back("Baslik");
    for (const auto& [label, key] : {std::pair{"PIC_TEXT_LEVEL1", "W5.SY.LEVEL"},
                                     {"PIC_TEXT_LEVEL2", "W5.SY.ATTR"},
                                     {"PIC_TEXT_INFO", "W5.SY.INFO"},
                                     {"PIC_TEXT_NEWINFO", "W5.SY.NEWINFO"},
                                     {"PIC_TEXT_UPWAY", "W5.SY.UPWAY"},
                                     {"PIC_TEXT_RONGYU", "W5.SY.RONGYU"},
                                     {"PIC_TEXT_TONGBAO", "W5.SY.TONGBAO"},
                                     {"PIC_TEXT_NEWSCORE", "W5.SY.NEWSCORE"},
                                     {"PIC_TEXT_AUTO", "W5.SY.AUTO"}}) {
        const auto node = root.FindChild(label);
        const auto text = node ? node->Find<Engine::Ui::Label>() : nullptr;
        if (!text || text->Text() != T(key) || text->CutOff())
            faults.push_back(label);
    }
    // Only buttons without a fault add their place, in the order feed, save, cancel. The check
    // below asks for three places before it indexes them, so a missing button fails the check
    // instead of causing a read past the end. Feed and save must share one X because they take
    // turns in the same spot; cancel stands beside them in the same row.
    std::vector<Engine::Rect> places;
    for (const auto& [name, key] :
         {std::pair{"BN_FEED", "W5.SY.FEED"}, {"BN_SAVE", "W5.SY.SAVE"}, {"BN_CANCEL", "W5.SY.CANCEL"}}) {
        const auto node = root.FindChild(name);
        const auto button = node ? node->Find<UI::ZelkW5Button>() : nullptr;
        if (!button || button->label->Text() != UI::ZelkW5Ui::Up(T(key)) || !Judges::LabelFits(button))
            faults.push_back(name);
        else
            places.push_back(Judges::ScreenRect(button->Rect()));
    }
    // Of the pictures whose name begins with FL_, just these stars and arrows may be shown. Any
    // other counts as a fault, since words have to come from labels.
    for (const auto& image : root.All<Engine::Ui::Image>(true))
        if (const auto picture = image->ShownSprite(); picture && picture->Name.starts_with("FL_"))
            if (constexpr std::string_view drawn[] = {"FL_StarLine", "FL_StarSold", "FL_Up", "FL_Down", "FL_Right"};
                std::ranges::find(drawn, picture->Name) == std::end(drawn))
                faults.push_back(picture->Name);
    by.Check(
        faults.empty() && places.size() == 3 && places[0].X == places[1].X && places[0].Y == places[2].Y
            && places[0].Width == places[2].Width && Judges::AreClear(places[0], places[2])
            && window.BoxView() == "True|False|False",
        Format("W5: başlık «{4}», yazılar resimden (9/9), düğmeler «{0}» / «{1}» / «{2}» tek hizada, kalan 755 çizimi yalnız "
               "yıldız / ok, kit onay kutuları {3}",
               T("W5.SY.FEED"), T("W5.SY.SAVE"), T("W5.SY.CANCEL"), window.BoxView(), title ? title->ShownText() : "")
            + Judges::Named(faults));
}

}

/// Training a war inscription.
Routine ZelkW5Sv49Test::WarFlag()
{
    constexpr uint32_t flagKind = ZelkWarFlag::FlagFirst + 1, potion = 411000;
    constexpr uint16_t feed = 2, keep = 3, open = 4, byHand = 1;                      // to the server
    constexpr uint16_t rolledByHand = 1, cancelled = 4, kept = 10, fromServer = 3;    // from it
    co_await Built<ZelkW5WarFlagUi>("#26 Savaş Yazıtı kuruldu, doku 755 içe aktarılmış", ZelkW5WarFlagUi::ArtLoaded);
    const auto window = ZelkW5WarFlagUi::Instance;
    if (!window || !Systems::ZelkSystems::Instance->WarFlag())
        co_return Fail("savaş yazıtı penceresi ya da modülü yok");
    MadeItems items;
    Records since(*this);
    const auto orders = [&since](uint16_t kind) { return since.Sent(FMI_CTOS_ER_Flag_LevelUp, kind); };
    const auto click = [&](std::string_view button) -> Routine {
        since.Mark();
        window->Click(button);
        co_await Frames(1);
    };
    // data is taken by value, so it lives in the coroutine until it is moved into Feed(). Two
    // frames pass before the window is read.
    const auto answer = [this](uint16_t kind, std::string data) -> Routine {
        Feed(FMI_STOC_FlagLevelUp_RETURN, kind, fromServer, NoPara, std::move(data));
        co_await Frames(2);
    };
    const auto offersFeed = [&window] { return window->FeedShown() && !window->SaveShown(); };

    Open(uint16_t(ZelkWarFlag::Panel));
    co_await Engine::Seconds(0.4);
    Check(window->Open() && orders(open) == 1 && offersFeed() && window->Onur && !window->Auto,
          "13523 {87} → açıldı, 4368 {4}; «Besle» görünür, «Onur» işaretli, oto iptal kapalı");

    // Two base effects of 100 and 50, and one more of the first kind in an identify slot. The
    // expected score leaves that 20 out, so a window that added it would be off by 20 times the
    // first weight.
    ItemWholeInfo flag = Thing(flagKind, ZelkWarFlag::Panel);
    flag.LevelupItemLevel = 3;
    flag.SetEffect(0, First, 100, 0, 1);
    flag.SetEffect(1, Second, 50, 0, 1);
    flag.SetEffect(Items::ZelkWear::IdentifySlotFirst, First, 20, 0, 1);
    const uint32_t flagErid = items.Put(flag)->Erid;
    window->Redraw();
    co_await Frames(1);
    const std::string view = window->View();
    const auto shows = [&view](const std::string& text) { return Base::Contains(view, text); };
    Step("görünüm: " + view);
    Check(window->SolidStars() == 1 && window->LineStars() == 1,
          Format("seviye 3 → 1 dolu + 1 boş yıldız ({0}/{1})", window->SolidStars(), window->LineStars()));
    // The weights are asked of the window, so the test checks the sum and not the weights
    // themselves. A score above 0 is demanded as well, since weights of 0 would let an empty sum
    // pass.
    const float firstWeight = ZelkW5WarFlagUi::Weight(First), secondWeight = ZelkW5WarFlagUi::Weight(Second);
    const float score = 100 * firstWeight + 50 * secondWeight;
    const std::string name = ZelkTexts::Get(84334);
    Check(shows(name + " (3)") && shows("=100") && shows("=50") && score > 0 && std::abs(window->Score - score) < 0.01f,
          Format("90503 «{0} (3)», temel satırlar 100 / 50, skor {1}·100 + {2}·50 = {3}", name, firstWeight, secondWeight,
                 window->Score));
    const std::string seen = Eyes::Read(window->WindowRect()->MyNode());
    Check(Base::Contains(seen, ZelkTexts::Format(ZelkTexts::Get(84373), {"10%"}).Shown())
              && Base::Contains(seen, ZelkTexts::Format(Base::Replace(ZelkTexts::Get(90504), "%d", "10")).Shown()),
          Format("sıralama 84373 «%10» (775 altı → alt sınır), maliyet {0} Onur / Puan", window->Cost));
    Check(!window->LevelTip().empty(), "LEVEL1 ipucu «" + window->LevelTip() + "»");
    Check(!window->NameLabel->Text().empty() && !window->NameLabel->CutOff()
              && window->NameLabel->Style().Size == UI::ZelkW5Theme::Current().sizeBody,
          Format("simgenin altındaki ad «{0}» W5 gövde boyunda ({1}), tam", window->NameLabel->ShownText(),
                 window->NameLabel->Style().Size));
    Check(offersFeed(), "sonuçtan önce «EĞİTİM» görünür, «KAYDET» gizli");
    co_await Shot("savas_yazit");

    co_await click("feed");
    // The second argument is byHand because Onur is ticked and the automatic cancel is off at this
    // point.
    const Net::CmdRaw* order = since.LastSent(FMI_CTOS_ER_Flag_LevelUp);
    Check(orders(feed) == 1 && order && order->P2 == byHand, "«Besle» (oto iptal yok, onur) → 4368 {2, 1}");
    // Puan unticks Onur, and auto is a switch. The two clicks after the check undo both, so the
    // answers below and CheckWords() meet the boxes as they were at the opening.
    co_await click("puan");
    co_await click("auto");
    Check(!window->Onur && window->Auto && window->BoxView() == "False|True|True", "Onur / Puan radyo; oto iptal aç / kapa");
    co_await click("onur");
    co_await click("auto");

    // Against the item's 100 and 50 the new values differ by +10 and −10. The score is set on its
    // own, 40 above the present one, and need not follow from the two values; being higher, it
    // brings up the save button.
    co_await answer(rolledByHand, Rolled(110, 40, score + 40, 7));
    const std::string rolled = window->NewView();
    Check(window->SaveShown() && !window->FeedShown() && Base::Contains(rolled, "=110(+10)↑")
              && Base::Contains(rolled, "=40(-10)↓") && rolled.ends_with(Format("{0}(+40)", score + 40)),
          Format("13405 {{1}} → «Kaydet», yeni değerler 110(+10)↑ / 40(-10)↓, yeni skor {0}(+40) — {1}", score + 40, rolled));
    co_await Look("savas_yazit_sonuc", /*main*/ false);
    co_await click("save");
    // Fetched anew, as click() has marked a new start. P3 must carry back the code 7 that came
    // with the roll, which ties the order to that very result.
    order = since.LastSent(FMI_CTOS_ER_Flag_LevelUp);
    Check(orders(keep) == 1 && since.Noted("kaydet (kod 7)") == 1 && order && order->P3 == 7, "«Kaydet» → 4368 {3, −1, 7}");
    co_await answer(kept, {});
    Check(offersFeed(), "13405 {10} → yenilendi, «Besle» geri");
    // This score lies 30 below the item's own, so the feed button stays. The cancel after it has
    // to leave nothing but separators in NewView().
    co_await answer(cancelled, Rolled(90, 50, score - 30, 8));
    Check(offersFeed(), "13405 {4} daha düşük skor → «Kaydet» gösterilmez");
    co_await click("cancel");
    Check(offersFeed() && window->NewView().find_first_not_of("|=") == std::string::npos, "«İptal» → yalnız yerel yenileme");

    // Right clicks in the bags go to the window.
    const auto use = [&](const ItemWholeInfo& what) {
        // The thing stays among the made items after its cell is destroyed. That is why the potion
        // in the second bag gets X = 1: the inscription put there just before holds X = 0.
        items.Put(what);
        const auto cell =
            ZelkItemCell::Build(window->Root, "TestCanta", 0, 0, 10, what.Panel, what.X, what.Y, client->ui->Items, false);
        const bool taken = window->HandleUse(*cell);
        cell->MyNode().Destroy();
        return taken;
    };
    constexpr int32_t secondBag = 23;
    // Being taken is not enough to tell a refusal, because use() is true for a fitting inscription
    // too. The message makes the difference, and the mark keeps an earlier one from counting.
    const auto refuses = [&](const ItemWholeInfo& what) {
        since.Mark();
        return use(what) && since.ToldKey("66486:SV49.87");
    };
    Check(refuses(Thing(potion, Items::ZelkPanels::Bag)), "çantadan yazıt olmayan eşya → 66486");
    items.Take(flagErid);
    Check(use(Thing(flagKind, secondBag)) && refuses(Thing(potion, secondBag, 1)),
          "ek çanta sekmesi (23): yazıt pencereye gider, başka eşya → 66486 (kullanım / giyme yoluna düşmez)");

    CheckWords(*this, *window);
    since.Mark();
    Check(UI::ZelkW5Esc::PressForTest() && !window->Open() && since.Sent(FMI_CTOS_ER_CLOSEDLG, ZelkWarFlag::CloseDlgId) == 1,
          "ESC → kapandı, 4553 {29}");
}

}
