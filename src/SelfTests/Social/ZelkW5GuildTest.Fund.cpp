/*
 * Plays the guild's money and alliance dealings on a made-up guild: upgrading, donating, the fund
 * log, contribution points, and making or breaking an alliance. Become sets the player's office
 * and the guild's state, the window is worked through its buttons and boxes, and the request that
 * comes out is compared with a text that has the command's numbers before the colon and its data
 * after it. Server answers are handed in with Hear. BreakAlliance sets no guild state itself and
 * needs the friend that MakeAlliance leaves behind.
 */
#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Hands.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkNoticeOut::MoneyJyt;
using UI::ZelkW5GuildTexts::PT;
using namespace Protocol::Game;
namespace Rules = UI::ZelkW5GuildTexts;

// The guild's money, not the player's: the donation box names this 25, while the player's own gold
// is 123.
constexpr uint32_t Fund = 25;

Routine ZelkW5GuildTest::Upgrade()
{
    constexpr int32_t level = 3;    // of the made-up guild
    const auto& levels = Rules::Levels();
    Step("---- adım 4-5");
    // A table without level 1 is reported as -1 members, so this line cannot throw before the
    // checks run.
    Step(Format("seviye tablosu {0} satır (sv1 üye {1}), CorpsLevelMax {2}", levels.size(),
                levels.contains(1) ? levels.at(1).MaxMembers : -1, Rules::MaxLevel()));

    Check(Rules::MaxLevel() == 10, "en yüksek lonca seviyesi 10");
    // Both rows are read with at() further down, which throws when a level is missing.
    if (!levels.contains(level) || !levels.contains(level + 1))
        co_return Fail("seviye tablosunda 3 ya da 4 yok");
    co_await Become(DemoGuild::Leader, {.Money = Fund});
    co_await OpenPanel(Rules::PanelCorpsLevelUp);
    co_await Shot("_demo_yukseltme_onay");
    const auto question = Rules::UpgradeConfirm(&levels.at(level), &levels.at(level + 1), 3, &MoneyJyt, &PT);
    // Confirm covers both halves, the question shown and the request sent on agreeing. This
    // request has no colon because it carries no data.
    co_await Confirm(Format("13523 {{156}} → onay {0}: '", question.Id), Game::ZelkTexts::Format(question.Text).Shown(), "12 G",
                     "4685 {12} verisiz");
    co_await Become(DemoGuild::Common);
    // A fresh record after the change of office, so that the refusal can only come from opening
    // the panel.
    _since = std::make_unique<Records>(*this);
    co_await OpenPanel(Rules::PanelCorpsLevelUp);
    Check(Told(10626) && !Window().DialogShown(), "üye yükseltme → 10626");
}

/// No more than the player's whole gold.
Routine ZelkW5GuildTest::Donate()
{
    co_await Become(DemoGuild::Leader, {.Money = Fund});
    co_await Press("Fon");
    const auto items = Window().AppointMenuItems();
    Check(items == std::vector<std::string>{"Menu_Bagis", "Menu_BagisKaydi"} && Window().MenuHeight() < 300,
          "Fon menüsü 91921 / 91922 (" + Base::Join(items, " ") + ")");
    // The menu has to live through a redraw of the window, so the redraw is forced while it is
    // open.
    Window().Redraw();
    Check(Window().AppointMenuShown(),
          Format("Fon menüsü küçük ({0:0} px) ve yeniden çizimde açık kaldı", Window().MenuHeight()));
    co_await Shot("_demo_fon_menusu");
    co_await Press("MenuKapat");
    Check(!Window().AppointMenuShown(), "«Kapat» menüyü kapattı");

    // An amount of 0 must send nothing, and 999999 must be cut to the player's 123 gold, which is
    // the last number of the expected request.
    const struct {
        std::string Typed, Request;
        const char* What;
    } amounts[] = {
        {"0", "", "bağış 0 → istek yok"},
        {"999999", Format("30 0 -1: G {0} 123", Me), "4685 {30, 0, −1} + {lonca, GID, 123} (serbest para 123 altına kırpıldı)"}};
    for (const auto& [typed, request, what] : amounts) {
        // Entering an amount closes the box, as checked at the end of the loop, so the menu is
        // opened anew for both amounts.
        co_await Press("Fon");
        co_await Press("Menu_Bagis");
        Check(Contains(Window().DialogText(), Tx(66292, {int32_t(Fund)})),
              "bağış penceresi 66292 / 66295 / 91929: '" + Window().DialogText() + "'");
        co_await Shot("_demo_bagis");
        co_await Enter(typed);
        CheckAsked(request, what);
        Check(!Window().DialogShown(), "bağış penceresi kapandı");
    }
}

Routine ZelkW5GuildTest::ReadFundLog()
{
    // The smaller number is the older time; it is the one that must come back when earlier entries
    // are asked for.
    constexpr int64_t first = 1763200000, second = 1763290000;
    co_await Press("Fon");
    co_await Press("Menu_BagisKaydi");
    Check(Window().MoneyLogShown(), "fon kaydı açık");
    CheckAsked("55 G: -1 0 0", "4685 {55} + {−1, 0, 0}");
    const std::vector<CorpsMoneyLogRow> rows{{.Op = 0, .Money = 50, .Time = first, .Name = "Acemi"},
                                             {.Op = 2, .Money = 10, .Time = second}};
    // The log comes as an opening, the rows and an end, handed in here in that order. The window
    // is read only two frames later.
    Hear(CorpsMessages::MoneyLogBegin(4));
    Hear(CorpsMessages::MoneyLogs(CorpsOp::MoneyLog, 4, DemoGuild::Id, rows));
    Hear(CorpsMessages::Ok(CorpsOp::MoneyLogEnd));
    co_await Frames(2);
    std::vector<std::string> lines;
    // The expected lines come from the same rule that words a log line, so this compares the rows'
    // order and joining, not the wording. value() throws if a row gives no line.
    for (const auto& row : rows)
        lines.push_back(Game::ZelkTexts::Format(Rules::MoneyLogLine(row, Rules::MoneyCharge(), &PT).value()).Shown());
    Check(Window().MoneyLogText() == Base::Join(lines, "\n") && Contains(lines[0], "Acemi"),
          "fon kaydı satırları (91935 / 91937):\n" + Window().MoneyLogText());
    co_await Shot("_demo_fon_kaydi");
    co_await Press("FonKaydi/Onceki");
    // The 4 is the number the log messages above carried, and the time is that of the oldest row
    // shown.
    CheckAsked(Format("56 G: 4 0 {0}", first), "4685 {56} + {4, en eski zaman}");
    // Renewed so that the notice must come from the error and not from the steps before it.
    _since = std::make_unique<Records>(*this);
    Hear(CorpsMessages::Error(68));
    Check(Told(25636), "{1,68} → 25636");
    co_await Press("FonKaydi/KayitKapat");
    Check(!Window().MoneyLogShown(), "kayıt kapandı");
}

Routine ZelkW5GuildTest::ChangePoints()
{
    co_await Become(DemoGuild::Common);
    // An ordinary member is turned away with a notice, before any menu opens.
    co_await Press("KatkiYonetimi");
    Check(Told(91923) && !Window().AppointMenuShown(), "üye katkı yönetimi → 91923");
    co_await Become(DemoGuild::Leader);
    co_await Select(Novice);
    CheckButtons("Katki", "", "lider → üye: «Katkı»");
    co_await Press("Islemler/Katki");
    co_await Press("Menu_KatkiAzalt");
    Check(Contains(Window().DialogText(), Tx(66284, {40})) && Contains(Window().DialogText(), Tx(66283, {"Acemi"})),
          "katkı penceresi 66283 / 66284 / 66285: '" + Window().DialogText() + "'");
    co_await Shot("_demo_katki");
    // Novice has 40 points, so a reduction by 100 is cut and the request carries 40.
    co_await Enter("100");
    CheckAsked(Format("27 1 -1: G {0} {1} 40", Me, Novice),
               "4685 {27, 1, −1} + {lonca, GID, hedef, 40} (mevcut katkıya kırpıldı)");
    // The next two menu entries concern the whole guild, so their requests name no target, only
    // the player.
    co_await Press("KatkiYonetimi");
    co_await Press("Menu_HepsineEkle");
    co_await Enter("5");
    CheckAsked(Format("28 0 -1: G {0} 5", Me), "4685 {28, 0, −1} + {lonca, GID, 5}");
    co_await Press("KatkiYonetimi");
    co_await Press("Menu_HepsiniSifirla");
    co_await Confirm("sıfırlama onayı 66287 '", Tx(66287), Format("29 G: {0}", Me), "4685 {29} + {GID}");
}

Routine ZelkW5GuildTest::MakeAlliance()
{
    constexpr uint32_t enemy = 777;
    constexpr float betweenNames = 10;    // only one is asked for
    // The wait comes first because a name asked for just before would hold back the question this
    // part looks for.
    co_await Seconds(betweenNames);
    // Started before Become, since the question for the missing name may already go out while the
    // guild is being set up.
    _since = std::make_unique<Records>(*this);
    co_await Become(DemoGuild::Leader, {.Friend = Friend, .Enemy = enemy});
    Window().Redraw();
    co_await Frames(2);
    Check(Contains(Window().InfoText(), "dostlar"), "müttefik adı 39'dan: " + Window().InfoText());
    // Takes either of two commands as the question: 37 with anything, or 39 only with a zero and
    // the enemy's number. As() gives null for other kinds of command, hence the test on raw.
    const auto asksName = [](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        return raw && raw->Cmd == 4685 && (raw->P1 == 37 || (raw->P1 == 39 && raw->P2 == 0 && raw->P3 == enemy));
    };
    Check(std::ranges::any_of(_since->sent, asksName), "bilinmeyen lonca adı için 37 / 39 sorgusu gitti");

    co_await Shot("_demo_muttefik_adi");
    Step("---- adım 6: ittifak");
    // Set up again without the enemy. The friend stays and is still in place when BreakAlliance
    // begins.
    co_await Become(DemoGuild::Leader, {.Friend = Friend});
    co_await OpenPanel(Rules::PanelAllyInput, 1);
    Check(Window().DialogText() == Tx(91946), "13523 {163, 1} → numara kutusu 91946");
    Check(Window().DialogInputText() == "",
          "numara kutusu BOŞ açılıyor (orijinal Empty(); QA3 #1): '" + Window().DialogInputText().value_or("-") + "'");
    co_await Shot("_demo_ittifak_numara");
    const struct {
        std::string Typed;
        uint32_t Refusal;
        const char* What;
    } refused[] = {{"", 91948, "açıldığı gibi Tamam → 91948 (0 numaralı lonca için 92550 onayı yok)"},
                   {std::to_string(DemoGuild::Id), 25640, "kendi loncası → 25640"},
                   {std::to_string(Friend), 25644, "zaten müttefik → 25644"}};
    // A refusal leaves the number box open with no request sent, so the next number can be entered
    // without opening the panel again.
    for (const auto& [typed, refusal, what] : refused) {
        co_await Enter(typed);
        Check(Told(refusal) && Window().DialogText() == Tx(91946) && Asked().empty(), what);
    }
    const std::string cost = MoneyJyt(1'000'000);
    // Without a known name the question gives only the cost; with one, below, it gives name,
    // number and cost.
    co_await Enter(std::to_string(Unknown));
    co_await Confirm("adı bilinmeyen lonca → onay 92550: '", Tx(92550, {cost}), Format("23 0 {0}", Unknown),
                     "4685 {23, 0, 888} verisiz");
    co_await OpenPanel(Rules::PanelAllyInput, 1);
    co_await Enter(std::to_string(Known));
    Check(Window().DialogText() == Tx(91949, {"rakipler", Known, cost}),
          "adı bilinen lonca → onay 91949: '" + Window().DialogText() + "'");
    // Declining must send nothing, so no alliance request for Known goes out.
    co_await Answer(false);
    Check(Asked().empty(), "İptal → istek yok");
}

Routine ZelkW5GuildTest::BreakAlliance()
{
    // The same panel as for making an alliance, but with 0 in place of 1 it asks which one to
    // break.
    co_await OpenPanel(Rules::PanelAllyInput, 0);
    Check(Window().DialogText() == Tx(91947), "13523 {163, 0} → bozma kutusu 91947");
    // Unknown is no ally and is refused. The box stays open, and the friend's number goes straight
    // into it.
    co_await Enter(std::to_string(Unknown));
    Check(Told(91952), "müttefik değil → 91952");
    co_await Enter(std::to_string(Friend));
    co_await Confirm("bozma onayı 91953: '", Tx(91953, {"dostlar", Friend, MoneyJyt(0)}), Format("25 0 {0}", Friend),
                     "4685 {25, 0, 555} verisiz");
    // This other way to break an alliance asks for no number, and its request carries 0 where the
    // friend's number stood.
    co_await OpenPanel(Rules::PanelAllyBreak);
    co_await Confirm("13523 {167} → 81273 '", Tx(81273), "25 0 0", "167 yolu: 4685 {25, 0, 0} (orijinaldeki gibi)");
}

}
