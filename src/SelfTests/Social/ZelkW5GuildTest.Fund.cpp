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

constexpr uint32_t Fund = 25;

Routine ZelkW5GuildTest::Upgrade()
{
    constexpr int32_t level = 3;    // of the made-up guild
    const auto& levels = Rules::Levels();
    if (!levels.contains(level) || !levels.contains(level + 1))
        co_return Fail("seviye tablosunda 3 ya da 4 yok");
    co_await Become(DemoGuild::Leader, {.Money = Fund});
    co_await OpenPanel(Rules::PanelCorpsLevelUp);
    co_await Shot("demo_yukseltme_onay");
    const auto question = Rules::UpgradeConfirm(&levels.at(level), &levels.at(level + 1), 3, &MoneyJyt, &PT);
    co_await Confirm(Game::ZelkTexts::Format(question.Text).Shown(), "12 G");
    co_await Become(DemoGuild::Common);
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
          "fon menüsü: " + Base::Join(items, " "));
    Window().Redraw();
    Check(Window().AppointMenuShown(), "yeniden çizimde açık kalır");
    co_await Shot("demo_fon_menusu");
    co_await Press("MenuKapat");
    Check(!Window().AppointMenuShown(), "«Kapat» menüyü kapattı");

    const std::pair<std::string, std::string> amounts[] = {{"0", ""}, {"999999", Format("30 0 -1: G {0} 123", Me)}};
    for (const auto& [typed, request] : amounts) {
        co_await Press("Fon");
        co_await Press("Menu_Bagis");
        Check(Contains(Window().DialogText(), Tx(66292, {int32_t(Fund)})), "bağış: " + Window().DialogText());
        co_await Enter(typed);
        CheckAsked(request, "bağış " + typed);
        Check(!Window().DialogShown(), "bağış penceresi kapandı");
    }
}

Routine ZelkW5GuildTest::ReadFundLog()
{
    constexpr int64_t first = 1763200000, second = 1763290000;
    co_await Press("Fon");
    co_await Press("Menu_BagisKaydi");
    Check(Window().MoneyLogShown(), "fon kaydı açık");
    CheckAsked("55 G: -1 0 0", "fon kaydı");
    const std::vector<CorpsMoneyLogRow> rows{{.Op = 0, .Money = 50, .Time = first, .Name = "Acemi"},
                                             {.Op = 2, .Money = 10, .Time = second}};
    Hear(CorpsMessages::MoneyLogBegin(4));
    Hear(CorpsMessages::MoneyLogs(CorpsOp::MoneyLog, 4, DemoGuild::Id, rows));
    Hear(CorpsMessages::Ok(CorpsOp::MoneyLogEnd));
    co_await Frames(2);
    std::vector<std::string> lines;
    for (const auto& row : rows)
        lines.push_back(Game::ZelkTexts::Format(Rules::MoneyLogLine(row, Rules::MoneyCharge(), &PT).value()).Shown());
    Check(Window().MoneyLogText() == Base::Join(lines, "\n") && Contains(lines[0], "Acemi"),
          "satırlar: " + Window().MoneyLogText());
    co_await Shot("demo_fon_kaydi");
    co_await Press("FonKaydi/Onceki");
    CheckAsked(Format("56 G: 4 0 {0}", first), "daha eski");
    _since = std::make_unique<Records>(*this);
    Hear(CorpsMessages::Error(68));
    Check(Told(25636), "{1,68} → 25636");
    co_await Press("FonKaydi/KayitKapat");
    Check(!Window().MoneyLogShown(), "kayıt kapandı");
}

Routine ZelkW5GuildTest::ChangePoints()
{
    co_await Become(DemoGuild::Common);
    co_await Press("KatkiYonetimi");
    Check(Told(91923) && !Window().AppointMenuShown(), "üye katkı yönetimi → 91923");
    co_await Become(DemoGuild::Leader);
    co_await Select(Novice);
    co_await Press("Islemler/Katki");
    co_await Press("Menu_KatkiAzalt");
    Check(Contains(Window().DialogText(), Tx(66284, {40})) && Contains(Window().DialogText(), Tx(66283, {"Acemi"})),
          "katkı: " + Window().DialogText());
    co_await Shot("demo_katki");
    co_await Enter("100");
    CheckAsked(Format("27 1 -1: G {0} {1} 40", Me, Novice), "en çok mevcut katkı");
    co_await Press("KatkiYonetimi");
    co_await Press("Menu_HepsineEkle");
    co_await Enter("5");
    CheckAsked(Format("28 0 -1: G {0} 5", Me), "herkese");
    co_await Press("KatkiYonetimi");
    co_await Press("Menu_HepsiniSifirla");
    co_await Confirm(Tx(66287), Format("29 G: {0}", Me));
}

Routine ZelkW5GuildTest::MakeAlliance()
{
    constexpr uint32_t enemy = 777;
    constexpr float betweenNames = 10;    // only one is asked for
    co_await Seconds(betweenNames);
    _since = std::make_unique<Records>(*this);
    co_await Become(DemoGuild::Leader, {.Friend = Friend, .Enemy = enemy});
    Window().Redraw();
    co_await Frames(2);
    Check(Contains(Window().InfoText(), "dostlar"), "müttefik adı: " + Window().InfoText());
    Check(_since->Sent(4685, CorpsOp::AllId2Name) + _since->Sent(4685, CorpsOp::AllId2NameBegin)
                  + _since->Sent(4685, CorpsOp::SingleId2Name)
              > 0,
          "bilinmeyen lonca adı sorulur");

    co_await Become(DemoGuild::Leader, {.Friend = Friend});
    co_await OpenPanel(Rules::PanelAllyInput, 1);
    Check(Window().DialogText() == Tx(91946) && Window().DialogInputText() == "", "numara kutusu boş açılır");
    const std::pair<std::string, uint32_t> refused[] = {
        {"", 91948}, {std::to_string(DemoGuild::Id), 25640}, {std::to_string(Friend), 25644}};
    for (const auto& [typed, refusal] : refused) {
        co_await Enter(typed);
        Check(Told(refusal) && Window().DialogText() == Tx(91946) && Asked().empty(), Format("«{0}» → {1}", typed, refusal));
    }
    const std::string cost = MoneyJyt(Rules::AllyCost(true));
    co_await Enter(std::to_string(Unknown));
    co_await Confirm(Tx(92550, {cost}), Format("23 0 {0}", Unknown));
    co_await OpenPanel(Rules::PanelAllyInput, 1);
    co_await Enter(std::to_string(Known));
    Check(Window().DialogText() == Tx(91949, {"rakipler", Known, cost}), "adı bilinen lonca: " + Window().DialogText());
    co_await Answer(false);
    Check(Asked().empty(), "İptal → istek yok");
}

Routine ZelkW5GuildTest::BreakAlliance()
{
    co_await OpenPanel(Rules::PanelAllyInput, 0);
    Check(Window().DialogText() == Tx(91947), "bozma kutusu 91947");
    co_await Enter(std::to_string(Unknown));
    Check(Told(91952), "müttefik değil → 91952");
    co_await Enter(std::to_string(Friend));
    co_await Confirm(Tx(91953, {"dostlar", Friend, MoneyJyt(Rules::AllyCost(false))}), Format("25 0 {0}", Friend));
    co_await OpenPanel(Rules::PanelAllyBreak);
    co_await Confirm(Tx(81273), "25 0 0");
}

}
