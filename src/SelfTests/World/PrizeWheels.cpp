/*
 * Plays two prize windows through against made-up server answers: a chest with one wheel, and a
 * lottery with a single draw and a draw of seventeen. Each scene follows the same path: Mark
 * starts a fresh record of sent commands, a click or message drives the window, Say supplies the
 * server's answer, and Check compares the window and the record in since. The lottery's scenes
 * share one open window, so each starts from the button state the one before it left.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Services/ZelkW5LotteryUi.h"
#include "UI/Services/ZelkW5SuperBoxUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkLottery;
using Protocol::Game::ScriptMessages::U32s;
using UI::ZelkW5LotteryUi;
using UI::ZelkW5SuperBoxUi;
namespace Wire = Protocol::Game::FeatureWire;

namespace {

// Limit handed to WaitFor wherever a wheel has to come to rest.
constexpr double LongestSpin = 20;

/// Its picture is there too.
bool Shows(const UI::ZelkW5F2ItemCell& cell, uint32_t item)
{
    // The id alone is not enough: the icon must exist, have a picture under its node and show the
    // sprite that belongs to this item. Icon is tested before it is dereferenced.
    return cell.ItemId == int32_t(item) && cell.Icon && Judges::PicturesIn(cell.Icon->MyNode()) > 0
           && cell.Icon->ShownSprite() == Items::ZelkItemDb::Icon(int32_t(item));
}

/// A treasure chest: what lies in it, the light that stops where the server wants it, and the prize.
class SuperBox final : public WorldStep {
    Routine Play() override
    {
        // The slot counts from 0 here, but the message that sets the stopping place carries slot +
        // 1, so 6 is sent for ring slot 5.
        constexpr uint16_t openBox = 5, begin = 2, over = 3, slot = 5;
        const auto ui = ZelkW5SuperBoxUi::Instance;
        const Items::ZelkSuperBox& box = *modules->SuperBox;
        // Seventeen kinds fill the middle and sixteen ring slots: kinds[0] lies in the middle and
        // kinds[i + 1] in ring slot i. Fewer would make the indexing below run past the end.
        const Kinds kinds = IconItems(17, 0);
        if (kinds.size() < 17)
            co_return Fail(Format("hazine sandığı: simgeli eşya {0} < 17", kinds.size()));
        // Contents, stopping place and opening answer are all delivered before the panel message
        // asks for the window.
        Say(FMI_STOC_SETSURBOXITEM, 0, 17, 1, ItemRecords(kinds));
        Say(FMI_STOC_SAVE_RANDITEMPOS, None, slot + 1, 0);
        Say(FMI_STOC_OPERATE_SURBOX, openBox, 0, 1, U32s({kinds[0]}));
        OpenPanel(Items::ZelkSuperBox::Panel);
        co_await Seconds(0.7);
        bool isFilled = ui->CentreItem() == int32_t(kinds[0]);
        int32_t pictures = 0;
        // Items and pictures are gathered apart, so a slot with the right item but no icon fails
        // only the second check.
        for (size_t i = 0; i < 16; i++) {
            isFilled = isFilled && ui->RingItem(i) == int32_t(kinds[i + 1]);
            pictures += ui->RingCell(i).HasIcon();
        }
        Check(ui->Shown() && box.WindowOpen && isFilled, "h01 13523 {148}: pencere açık, varsayılan ödül ortada, halka 16 eşya");
        Check(pictures == 16, Format("h01 halka yuvalarının hepsinde simge ({0})", pictures));
        Check(ui->StartShown() && !ui->StopShown() && !ui->GetShown() && ui->CloseActive(),
              "h01 başlat görünür, durdur / al gizli, kapat etkin");
        CheckWindow("h01 hazine sandığı", ui->WindowRect(), "BN_CLOSE");
        const Vec2 corner{5, 5}, middle{float(width) / 2, float(height) / 2};
        Check(client->ui->IsOverUi(corner) && client->ui->IsOverUi(middle),
              "h01 modal: pencere açıkken dünya tıklaması kesilir (köşe + orta)");
        co_await Shot("h01_sandik_acilis");

        // Starts a new record, so that LastSent below can only find the request caused by this
        // click.
        Mark();
        ui->ClickStart();
        co_await Seconds(1.2);
        const auto* const spin = since->LastSent(FMI_CTOS_ER_OPET_SURBOX);
        // The id of kinds[0] travels in two parts, high in P2 and low in P3. The pointer is tested
        // first because nothing may have been sent.
        Check(spin && spin->P1 == begin && spin->P2 == Wire::High(kinds[0]) && spin->P3 == Wire::Low(kinds[0]),
              "h02 «başlat»: 4568 {2, sandık kimliği}");
        // Adds up the marked slots; exactly one may be lit while the wheel turns.
        int32_t marked = 0;
        for (size_t i = 0; i < 16; i++)
            marked += ui->RingMarked(i);
        Check(ui->Spin.Running() && ui->StopShown() && !ui->StartShown() && !ui->CloseActive() && marked == 1,
              "h02 çark dönüyor: ışık tek yuvada, durdur görünür, kapat pasif");
        co_await Shot("h02_sandik_donuyor");

        ui->ClickStop();
        // Stopping is not immediate: the wheel may run on after the click, so the result is read
        // only once Running is false.
        co_await WaitFor([&] { return !ui->Spin.Running(); }, LongestSpin, "h03 çark durdu");
        co_await Seconds(0.2);
        // The wheel must rest at slot 5, and the middle must have changed from kinds[0] to the
        // prize kinds[6].
        Check(ui->Spin.Pos == slot && ui->RingMarked(slot) && ui->CentreItem() == int32_t(kinds[slot + 1]) && ui->GetShown()
                  && ui->CloseActive(),
              Format("h03 çark sunucunun yuvasında durdu (5), ortada kazanılan, «al» görünür (durduğu yer {0})", ui->Spin.Pos));
        CheckWindow("h03 hazine sandığı bitti", ui->WindowRect(), "BN_CLOSE");
        co_await Shot("h03_sandik_bitti");

        Mark();
        ui->ClickGet();
        co_await Seconds(0.3);
        // Taking the prize must do three things: send one closing request, hide the window and
        // empty the module's item list.
        Check(!ui->Shown() && since->Sent(FMI_CTOS_ER_OPET_SURBOX, over) == 1 && !box.WindowOpen && box.Items.empty(),
              "h03 «al»: 4568 {3}, pencere kapandı");
        Check(!client->ui->IsOverUi(corner), "h03 pencere kapanınca dünya tıklaması serbest");
    }
};

/// The lottery: one draw, the thanks of who won much, and seventeen draws at once.
class Lottery final : public WorldStep {
    static constexpr uint16_t Ask = FMI_CTOS_ER_OPET_NEW_SURBOX, Answer = FMI_STOC_OPERATE_NEW_SURBOX;
    const Engine::Ref<ZelkW5LotteryUi> _ui = ZelkW5LotteryUi::Instance;
    const Kinds _show = IconItems(ZelkLottery::ShowSlots, 20), _hits = IconItems(ZelkLottery::Draws, 40);

    /// What the buttons look like, and the one request that went out since the last Mark.
    void CheckAsked(const std::string& what, uint16_t code, std::string_view buttons)
    {
        // The two counts together prove that a single request went out and that it had this code:
        // a second request with another code would raise only the first count. The button text is
        // compared whole, so one button in the wrong state fails it.
        Check(since->Sent(Ask) == 1 && since->Sent(Ask, code) == 1 && _ui->ButtonState() == buttons,
              Format("{0}: 4804 {{{1}}}, düğmeler «{2}»", what, code, _ui->ButtonState()));
    }

    Routine Play() override
    {
        // DrawMany reads up to _hits[16], so a short list ends the step before the window opens.
        if (_hits.size() < ZelkLottery::Draws)
            co_return Fail("çekiliş: simgeli eşya yetersiz");
        // Fixed answers make the run independent of the offline player's bag, card and points.
        // They are set before Open because the button states checked there and later are expected
        // under them.
        undo.Set(_ui, &ZelkW5LotteryUi::FreeCells, [] { return 40; });
        undo.Set(_ui, &ZelkW5LotteryUi::HasCard, [] { return false; });
        undo.Set(_ui, &ZelkW5LotteryUi::Points, [] { return int64_t(99999); });
        // Fixes where the single draw stops: DrawOne expects Spin.Pos to be 9.
        undo.Set(modules->Lottery->Rand16, [] { return 9; });
        co_await Open();
        co_await DrawOne();
        co_await Thank();
        co_await DrawMany();
    }

    Routine Open()
    {
        const std::string winners = "Zirir Odorod\r\n\r\nKızıl Kılıç\r\n\r\n", words = "Teşekkürler!\r\nİyi oyunlar\r\n\r\n";
        Mark();
        Say(FMI_STOC_OPEN_PLAYER_PANEL, ZelkLottery::Panel);
        co_await Frames(1);
        // The panel message alone must not show the window; it only sends the request for the
        // display, and the window appears after the answer given below.
        Check(since->Sent(Ask) == 1 && since->Sent(Ask, ZelkLottery::SubShow) == 1 && !_ui->Shown(),
              "c01 13523 {103}: 4804 {0} gitti, pencere henüz gizli");
        Mark();
        Say(Answer, ZelkLottery::RetShow, ZelkLottery::ShowSlots, 1, ItemRecords(_show));
        // Both lists travel as one text, and the length of the first tells where the second
        // begins. It is counted in UTF-16 units, not bytes: winners has 31 units but 36 bytes in
        // UTF-8, because ı and ç take two bytes each.
        Say(Answer, ZelkLottery::RetThanksTable, uint16_t(Base::Utf16Length(winners)), None,
            ZelkLottery::ThanksData(winners + words));
        co_await Seconds(0.7);
        bool isFilled = true;
        for (size_t i = 0; i < _show.size(); i++)
            isFilled = isFilled && Shows(_ui->ShowCell(i), _show[i]);
        Check(_ui->Shown() && isFilled && _ui->ButtonState() == "S+ T- G- S2+ G2- C+",
              Format("c01 13286 {{0}}: pencere açık, vitrin 15 eşya, düğmeler «{0}»", _ui->ButtonState()));
        // The answer with the table was already given above, so this shows only that the client
        // asked for it at some point since the Mark, not that it asked first.
        Check(since->Sent(Ask, ZelkLottery::SubThanksTable) == 1, "c01 4804 {11} teşekkür tablosu istendi");
        Check(Base::Contains(_ui->AwardersText(), "Zirir Odorod") && Base::Contains(_ui->RecordsText(), "Teşekkürler!"),
              "c01 13286 {7}: kazananlar + sözler listesi");
        Check(_ui->PriceText() == "1 çekim: 100 Puan" && _ui->Price17Text() == "17 çekim: 1500 Puan",
              Format("c01 ücret satırları: «{0}» / «{1}»", _ui->PriceText(), _ui->Price17Text()));
        CheckWindow("c01 çekiliş", _ui->WindowRect(), "BN_Close");
        co_await Shot("c01_cekilis_vitrin");
    }

    Routine DrawOne()
    {
        Mark();
        _ui->ClickStart();
        co_await Frames(1);
        CheckAsked("c02 «başlat»", ZelkLottery::SubDraw, "S- T+ G- S2o G2- Co");
        // The answer comes while the wheel is turning; ClickStop follows 0.8 seconds later, when
        // the prize is already known.
        Say(Answer, ZelkLottery::RetHit, 1, 1, ItemRecords({_hits[0]}));
        co_await Seconds(0.8);
        _ui->ClickStop();
        co_await WaitFor([this] { return !_ui->Spin.Running(); }, LongestSpin, "c02 çark durdu");
        co_await Seconds(0.2);
        Check(_ui->Spin.Pos == 9 && Shows(_ui->CentreCell(), _hits[0]) && _ui->ButtonState() == "S- T- G+ S2o G2- C+",
              Format("c02 tek çekiliş bitti: ortada ödül, düğmeler «{0}»", _ui->ButtonState()));
        co_await Shot("c02_cekilis_tek");
        Mark();
        _ui->ClickGet();
        co_await Frames(1);
        Check(since->Sent(Ask, ZelkLottery::SubTake) == 1, "c02 «al»: 4804 {2}");
    }

    Routine Thank()
    {
        // The two numbers are a token that the window must hand back unchanged in P2 and P3 of the
        // thanks.
        constexpr uint16_t high = 18, low = 52;
        const std::string thanks = "Teşekkürler";
        Say(Answer, ZelkLottery::RetTaken, high, low);
        co_await Seconds(0.6);
        const auto box = UI::ZelkW5Modal::Current;
        Check(box && box->input && box->title && !box->title->Text().empty(),
              "c03 büyük ödül belirteci: söz kutusu (başlık 94685, giriş alanı)");
        // A failed Check does not end the routine, so this return keeps the clicks below from
        // dereferencing a missing box or input. Play then goes on with DrawMany.
        if (!box || !box->input)
            co_return;
        Check(Judges::IsOnScreen(box->Card), "c03 söz kutusu ekranın içinde");
        co_await Shot("c03_cekilis_soz");
        Mark();
        // The click on the input comes first so that the typed text lands there; only then is the
        // box confirmed.
        co_await Hands::Click(box->input);
        co_await Hands::Type(thanks);
        co_await Hands::Click(box->ok);
        co_await Seconds(0.4);
        const auto* const sent = since->LastSent(Ask);
        Check(sent && sent->P1 == ZelkLottery::SubThanks && sent->P2 == high && sent->P3 == low
                  && sent->Data == ZelkLottery::ThanksData(thanks),
              "c03 «tamam»: 4804 {10, belirteç} + UTF-16 metin + NUL");
    }

    Routine DrawMany()
    {
        Mark();
        _ui->ClickStart17();
        co_await Frames(1);
        CheckAsked("c04 «17'li»", ZelkLottery::SubDraw17, "So T- G- S2o G2- Co");
        // Unlike the single draw, the prizes go out as plain numbers from U32s, not as item
        // records.
        Say(Answer, ZelkLottery::RetHit17, ZelkLottery::Draws, 1, U32s(_hits));
        // WaitFor ends as soon as the wheel is not running, so a wheel that had not started yet
        // would satisfy it at once; the two frames give it time to start.
        co_await Frames(2);
        co_await WaitFor([this] { return !_ui->Spin17.Running(); }, LongestSpin, "c04 17'li çark durdu");
        co_await Seconds(1.2);
        // The order differs from the chest: the last prize, _hits[16], belongs in the middle and
        // _hits[0] to _hits[15] fill the ring.
        bool isFilled = Shows(_ui->CentreCell(), _hits[16]);
        for (size_t i = 0; i < 16; i++)
            isFilled = isFilled && Shows(_ui->RingCell(i), _hits[i]);
        Check(isFilled && _ui->ButtonState() == "So T- G- S2- G2+ C+",
              Format("c04 17 ödül yerleşti, düğmeler «{0}»", _ui->ButtonState()));
        CheckWindow("c04 çekiliş 17'li", _ui->WindowRect(), "BN_Close");
        co_await Shot("c04_cekilis_17");

        co_await Seconds(1.2);
        Mark();
        _ui->ClickClose();
        co_await Seconds(0.3);
        std::vector<uint16_t> codes;
        // The record holds commands of several kinds; As gives null for those that are not raw,
        // and raw ones with another command are passed over. What is left keeps its sending order.
        for (const auto& command : since->sent)
            if (const auto* const raw = command.As<Net::CmdRaw>(); raw && raw->Cmd == Ask)
                codes.push_back(raw->P1);
        // Closing has to send exactly three requests in this order: take the seventeen, take the
        // single prize, close. Comparing whole vectors also catches an extra or repeated one.
        Check(!_ui->Shown() && codes == std::vector{ZelkLottery::SubTake17, ZelkLottery::SubTake, ZelkLottery::SubClose},
              Format("c04 kapat: 4804 {{7}}, {{2}}, {{3}} ({0})", List(codes, ",")));
    }
};

// Registers the two steps under their names, at places 3 and 4 after WorldStep::First.
const TezgahStep::Entry<SuperBox> superBox(WorldStep::First + 3, "sandik");
const TezgahStep::Entry<Lottery> lottery(WorldStep::First + 4, "cekilis");

}

}
