#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using UI::ZelkW5GuildTexts::PT;
using namespace Protocol::Game;
namespace Rules = UI::ZelkW5GuildTexts;

Routine ZelkW5GuildTest::BeMember()
{
    co_await Become(DemoGuild::Common);
    co_await Open();
    Check(Window().Shown() && Window().BulletinText() == "Cuma 21:00 kale savasi!", "duyuru: " + Window().BulletinText());
    CheckButtons("", "Devret,Kov,Davet,Bildiri", "üye: yönetim düğmesi yok");
    co_await Press("DuyuruDuzenle");
    Check(Told(10666) && !Window().DialogShown() && Asked().empty(), "üye: duyuru düğmesi → uyarı 10666, istek yok");
    co_await Shot("demo_uye");
}

Routine ZelkW5GuildTest::LeadGuild()
{
    co_await Become(DemoGuild::Leader);
    const std::string card = Window().InfoText();
    for (const std::string& part :
         {std::string("alacakurt"), std::string("6/30"), std::string("| 12 |"), UI::ZelkUiText::T("W5.GUILD.NO_GUILD_NAME"),
          UI::ZelkNoticeOut::CFormat(UI::ZelkUiText::T("W5.GUILD.FUND_VALUE"), {"0"})})
        Check(!part.empty() && Contains(card, part), Format("bilgi kartında «{0}»: {1}", part, card));
    CheckButtons("Ayril", "Dagit", "lider");
    co_await Shot("demo_lider");
    co_await Press("Ayril");
    Check(Told(91914) && !Window().DialogShown() && Asked().empty(), "lider «Ayrıl» → 91914, istek yok");

    _since = std::make_unique<Records>(*this);
    Guild().QueryInfoVersioned();
    Guild().QueryAnnouncements();
    const auto VersionOf = [this](uint16_t op) {
        for (const Net::NetCommand& command : _since->sent)
            if (const auto* const raw = command.As<Net::CmdRaw>(); raw && raw->P1 == op && raw->Data.size() >= 4)
                return int32_t(uint8_t(raw->Data[0]));
        return -1;
    };
    Check(VersionOf(CorpsOp::QueryInfo) == Guild().Info->Version && VersionOf(CorpsOp::QueryAnnouncement) == 3,
          "45 ve 53 eldeki sürümle sorar");
}

Routine ZelkW5GuildTest::Announce()
{
    co_await Press("DuyuruDuzenle");
    Check(Contains(Window().DialogText(), "30"), "duyuru penceresi: " + Window().DialogText());
    Check(Window().Typing() && client->ui->Guild->SkinTyping && client->ui->Guild->SkinTyping(),
          "yazarken G tuşu pencereyi kapatamaz");
    co_await Shot("demo_duyuru_penceresi");

    Restores turned;
    turned.Later([] { Game::ZelkWordFilter::SetList({}); });
    Game::ZelkWordFilter::SetList(std::vector<std::string>{"kotu"});
    const struct {
        std::string Text;
        uint32_t Refusal;
    } refused[] = {{"", 10674}, {"a'b", 91945}, {std::string(31, 'x'), 10635}, {"cok kotu", 10603}};
    for (const auto& [text, refusal] : refused) {
        _since = std::make_unique<Records>(*this);
        Window().DialogOk(text);    // more than the field would take
        Check(Told(refusal) && Window().DialogShown() && Asked().empty(), Format("«{0}» → {1}, istek yok", text, refusal));
    }
    Check(Told(26521), "kirli duyuru → 26521 kutusu");
    UI::ZelkMsgBallUi::HideBox();

    _since = std::make_unique<Records>(*this);
    Window().DialogOk("Toplanti\nyarin");
    const auto* const raw = _since->LastSent(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG);
    std::string wanted;
    for (const char letter : std::string("Toplantiyarin") + '\0')
        wanted += {letter, '\0'};
    Check(raw && raw->P1 == CorpsOp::AddAnnouncement && raw->Data == wanted && !Window().DialogShown(),
          "duyuru satır sonu olmadan gider, pencere kapanır");
    Hear(CorpsMessages::Announcements(4, DemoGuild::Id, {{.Id = 8, .Text = "Toplantiyarin"}}));
    Hear(CorpsMessages::Ok(CorpsOp::AddAnnouncement));
    co_await Frames(2);
    Check(Window().BulletinText() == "Toplantiyarin", "{0,53} → etiket " + Window().BulletinText());
    _since = std::make_unique<Records>(*this);
    Rules::Verdict verdict;
    Guild().DelAnnouncement(0, verdict);
    CheckAsked("20 G: 8", "duyuru silme");
}

Routine ZelkW5GuildTest::HandOver()
{
    co_await Select(Novice);
    CheckButtons("Kov", "Devret", "sıradan üye seçili");
    co_await Select(Me);
    CheckButtons("", "Devret,Kov", "kendisi seçili");
    co_await Select(SleepingDeputy);
    co_await Press("Devret");
    Check(Told(25646) && !Window().DialogShown() && Asked().empty(), "çevrimdışı yardımcıya devir → 25646, istek yok");
    co_await Select(Deputy);
    co_await Press("Devret");
    co_await Shot("demo_devir_onay");
    co_await Confirm(Tx(91919), Format("31 G: {0}", Deputy));
    _since = std::make_unique<Records>(*this);
    Hear(CorpsMessages::Error(53));
    const auto* const told = _since->ToldKey("90786:");
    const std::string minutes = std::to_string(Rules::GiveLeaderCooldownMinutes());
    Check(told && !Contains(told->Text, "&001") && Contains(told->Text, minutes),
          Format("{{1,53}} bekleme → 90786 «{0}»", told ? told->Text : ""));
}

Routine ZelkW5GuildTest::GiveOffices()
{
    co_await Become(DemoGuild::Leader);
    const auto Header = [](uint32_t hall, uint32_t name, int32_t count, int32_t most) {
        return "#" + Rules::HallHeader(PT(10618), PT(10690), hall, PT(name), count, most) + "\n";
    };
    for (const std::string& header : {Header(0, 10678, 3, 3), Header(1, 10628, 2, 10), Header(5, 10671, 1, 25)})
        Check(Contains(Window().RowsText, header), "şube: " + header);    // the last has the room that the others leave
    co_await Shot("demo_sube_liste");

    co_await Select(Novice);
    CheckButtons("Atama,Dusur,Kov,Katki", "SubedenAyril,Devret", "lider → üye");
    co_await Press("Atama");
    const auto items = Window().AppointMenuItems();
    Check(items.size() == 11 && std::ranges::count(items, "Atama_14_0") == 0, "atama menüsü: " + Base::Join(items, " "));
    co_await Shot("demo_atama_menusu");
    co_await Press("Atama");

    const struct {
        const char* Entry;
        uint32_t Question;
        std::string Request;
    } offices[] = {{"Atama_13_0", 10585, Format("13 G: {0} 1", Novice)},
                   {"Atama_33_1", 10640, Format("33 G: 1 {0}", Novice)},
                   {"Atama_15_6", 91917, Format("15 G: {0} 6", Novice)}};
    for (const auto& [item, question, request] : offices) {
        co_await Select(Novice);
        co_await Press("Atama");
        co_await Press(item);
        co_await Confirm(Tx(question), request);
    }
    co_await Select(Novice);
    co_await Press("Dusur");
    co_await Confirm(Tx(10653), Format("16 G: {0}", Novice));
    co_await Select(HallMember);
    co_await Press("Kov");
    co_await Confirm(Tx(10590), Format("35 G: {0} 1", HallMember));
    co_await Select(Me);
    CheckButtons("", "SubedenAyril,Atama", "lider kendi satırı");
}

Routine ZelkW5GuildTest::HoldLowerOffices()
{
    co_await Become(DemoGuild::Vice);
    co_await Select(Deputy);
    CheckButtons("", "Devret,Atama,Kov", "yardımcı → yardımcı");
    co_await Select(Novice);
    co_await Press("Atama");
    auto items = Window().AppointMenuItems();
    Check(items.size() == 10 && std::ranges::count(items, "Atama_13_0") == 0, "yardımcı, yardımcı atayamaz");
    co_await Press("MenuKapat");
    co_await Select(Me);
    CheckButtons("SubedenAyril", "", "yardımcı kendi satırı");
    co_await Press("SubedenAyril");
    co_await Confirm(Tx(10623), "17 G");

    co_await Become(HallRank);
    co_await Select(HallMember);
    co_await Press("Atama");
    items = Window().AppointMenuItems();
    Check(items.size() == 5 && std::ranges::all_of(items, [](const auto& item) { return item.starts_with("Atama_15_"); }),
          "şube başı yalnız şubeye alır: " + Base::Join(items, " "));
    co_await Press("MenuKapat");
    co_await Become(DemoGuild::Common);
    co_await Select(HallMember);
    CheckButtons("", "Atama,Kov,Dusur", "üye");
    co_await Select(Me);
    CheckButtons("SubedenAyril", "", "üye kendi satırı");
}

}
