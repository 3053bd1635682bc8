/*
 * Checks what each office in the made-up guild may do: which buttons a member, the leader, a
 * deputy and a hall head get, which notices refuse them, and which requests their choices send.
 * Become changes the player's office, Select picks a row, and CheckButtons takes the buttons that
 * must be there, then those that must not. BeMember opens the window, and the later methods work
 * in it without opening it. Announce and HandOver set no office either; they go on as the leader
 * that LeadGuild has set. Requests change nothing in the guild, as answers come only through Hear.
 */
#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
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
    Check(Window().Shown() && Window().BulletinText() == "Cuma 21:00 kale savasi!",
          "duyuru etiketi = 53'teki ilk duyuru ('" + Window().BulletinText() + "')");
    CheckButtons("", "Devret,Kov,Davet,Bildiri", "üye: yönetim düğmesi yok (Devret, Kov, Davet)");
    // The button is there for a member too, but pressing it must end in a notice, with no box and
    // no request.
    co_await Press("DuyuruDuzenle");
    Check(Told(10666) && !Window().DialogShown() && Asked().empty(), "üye: duyuru düğmesi → uyarı 10666, pencere / istek yok");
    co_await Shot("_demo_uye");
}

Routine ZelkW5GuildTest::LeadGuild()
{
    co_await Become(DemoGuild::Leader);
    const std::string card = Window().InfoText();
    Step("bilgi kartı: " + card);

    // An empty part would be found in any card, so a text that failed to load has to be ruled out
    // first.
    for (const std::string& part :
         {std::string("alacakurt"), std::string("6/30"), std::string("| 12 |"), UI::ZelkUiText::T("W5.GUILD.NO_GUILD_NAME"),
          UI::ZelkNoticeOut::CFormat(UI::ZelkUiText::T("W5.GUILD.FUND_VALUE"), {"0"})})
        Check(!part.empty() && Contains(card, part),
              Format("bilgi kartı orijinal 12 alan (fon 92402, jeton, güç, popülarite, dost/rakip «Hayır»): «{0}»", part));
    CheckButtons("Ayril", "Dagit", "QA1 P0: lider penceresinde dağıtma yok, «Ayrıl» var");
    co_await Shot("_demo_lider");
    // The leader has the leave button as well, yet it only gives a notice and sends nothing.
    co_await Press("Ayril");
    Check(Told(91914) && !Window().DialogShown() && Asked().empty(), "lider «Ayrıl» → 91914 (NPC'ye yönlendirir), istek yok");

    // A clean record, so that VersionOf finds the two queries made here and not older ones.
    _since = std::make_unique<Records>(*this);
    Guild().QueryInfoVersioned();
    Guild().QueryAnnouncements();
    // Finds the first raw command with this op and at least four bytes of data, and gives the
    // data's first byte. That is enough for versions from 0 to 255. A version of -1 sent out would
    // read as 255, while a result of -1 means that no such command went out.
    const auto VersionOf = [this](uint16_t op) {
        for (const Net::NetCommand& command : _since->sent)
            if (const auto* const raw = command.As<Net::CmdRaw>(); raw && raw->P1 == op && raw->Data.size() >= 4)
                return int32_t(uint8_t(raw->Data[0]));
        return -1;
    };
    const int32_t version = VersionOf(CorpsOp::QueryInfo);
    Check(version == DemoGuild::Version, Format("45 lonca sürümüyle ({0}) gidiyor, −1 değil", version));
    Check(VersionOf(CorpsOp::QueryAnnouncement) == Guild().AnnounceVersion,
          Format("4685 {{53}} + i32 sürüm {0}", Guild().AnnounceVersion));
    const auto& window = Window().Window_->MyNode();
    // Looks through the whole window tree, so the name field and button may not be in it at all,
    // not even hidden.
    Check(!window.FindDeep("DavetAdi") && !window.FindDeep("Davet"),
          "lonca penceresinde ad kutusu + «Davet» yok (yalnız oyuncu menülerindeki «Veldrana Al»: hedef ve sohbet adı menüsü)");
    Check(!Window().Scaled->MyNode().FindDeep("Bildiri"), "bilgi kartında «Bildirim yap» yok");
}

Routine ZelkW5GuildTest::Announce()
{
    co_await Press("DuyuruDuzenle");
    Check(Contains(Window().DialogText(), "30"), "duyuru penceresi açıldı (ipucu 66297: '" + Window().DialogText() + "')");
    // The older guild window has to know that the player is typing, or its key would close the
    // window in the middle of a word. SkinTyping may be unset, so it is tested before the call.
    Check(Window().Typing() && client->ui->Guild->SkinTyping && client->ui->Guild->SkinTyping(),
          "yazma odağı eski pencereye bildiriliyor (G tuşu yazarken kapamaz)");
    co_await Shot("_demo_duyuru_penceresi");

    Restores turned;
    // The filter list is shared by the whole client. Emptying it is arranged before the list is
    // set, so the test word does not stay behind when the routine ends.
    turned.Later([] { Game::ZelkWordFilter::SetList({}); });
    Game::ZelkWordFilter::SetList(std::vector<std::string>{"kotu"});
    // The limit is 30 characters, so 31 is the shortest text that is too long. The last text is
    // refused for the word put into the filter above.
    const struct {
        std::string Text;
        uint32_t Refusal;
        const char* What;
    } refused[] = {{"", 10674, "boş duyuru → 10674"},
                   {"a'b", 91945, "tırnak / ters bölü → 91945"},
                   {std::string(31, 'x'), 10635, "31 karakter → 10635"},
                   {"cok kotu", 10603, "kirli duyuru → 26521 kutusu + 10603, istek yok"}};
    for (const auto& [text, refusal, what] : refused) {
        // Renewed for each text, so a notice from the text before cannot count for this one.
        _since = std::make_unique<Records>(*this);
        Window().DialogOk(text);    // more than the field would take
        // The box must stay open after a refusal; the next text is handed to the same box.
        Check(Told(refusal) && Window().DialogShown() && Asked().empty(), what);
    }
    // Still reads the record of the last text, the one with the filtered word.
    Check(Told(26521), "26521 kutusu");
    UI::ZelkMsgBallUi::HideBox();

    _since = std::make_unique<Records>(*this);
    Window().DialogOk("Toplanti\nyarin");
    // Points into the current record, so it must not be used after _since is replaced further
    // down.
    const auto* const raw = _since->LastSent(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG);
    std::string wanted;
    // Builds the expected bytes by putting a zero after each letter, which is UTF-16 for plain
    // ASCII only. The 13 letters and the closing zero make 14 units, or 28 bytes; the line break
    // is gone.
    for (const char letter : std::string("Toplantiyarin") + '\0')
        wanted += {letter, '\0'};
    Check(raw && raw->P1 == CorpsOp::AddAnnouncement,
          Format("4685 {{19, {0}, {1}}} gönderildi", raw ? raw->P2 : 0, raw ? raw->P3 : 0));
    Check(raw && raw->Data == wanted,
          Format("19 verisi: UTF-16 + NUL ({0} B), satır sonu çıkarıldı", raw ? raw->Data.size() : 0));
    Check(!Window().DialogShown(), "gönderince pencere kapandı");
    // The label changes through the server's answer: the new list comes first, then the success of
    // the request.
    Hear(CorpsMessages::Announcements(4, DemoGuild::Id, {{.Id = 8, .Text = "Toplantiyarin"}}));
    Hear(CorpsMessages::Ok(CorpsOp::AddAnnouncement));
    co_await Frames(2);
    Check(Window().BulletinText() == "Toplantiyarin", "{0,53} + {0,19} → etiket '" + Window().BulletinText() + "'");
    _since = std::make_unique<Records>(*this);
    Rules::Verdict verdict;
    // Takes the place in the list, 0, but the request must carry the announcement's own number, 8,
    // from the list handed in above.
    Guild().DelAnnouncement(0, verdict);
    CheckAsked("20 G: 8", "4685 {20} + u32 duyuru kimliği (8)");
}

Routine ZelkW5GuildTest::HandOver()
{
    co_await Select(Novice);
    CheckButtons("Kov", "Devret", "sıradan üye seçili: «Devret» yok, «Kov» var");
    Rules::Verdict verdict;
    // Asked of the rule directly, because for an ordinary member there is no button to press.
    const bool mayInherit = Guild().CanGiveLeader(Novice, verdict);
    Check(!mayInherit && verdict.Id == 10598, "üyeye devir → 10598 (" + verdict.ToString() + ")");
    co_await Select(Me);
    CheckButtons("", "Devret,Kov", "kendisi seçili: menü yok");
    // A deputy who is offline still shows the button; the refusal comes only on pressing it.
    co_await Select(SleepingDeputy);
    co_await Press("Devret");
    Check(Told(25646) && !Window().DialogShown() && Asked().empty(), "çevrimdışı yardımcıya devir → 25646, istek yok");
    co_await ShotWithNotices("_demo_devir_cevrimdisi_25646");
    co_await Select(Deputy);
    co_await Press("Devret");
    co_await Shot("_demo_devir_onay");
    co_await Confirm("onay 91919: '", Tx(91919, {"Yardimci"}), Format("31 G: {0}", Deputy), "4685 {31} + u32 GID");
    _since = std::make_unique<Records>(*this);
    // The server may refuse even after the player agreed. The notice must then hold the waiting
    // time in minutes, with its placeholder &001 filled in.
    Hear(CorpsMessages::Error(53));
    const auto* const told = _since->ToldKey("90786:");
    const std::string minutes = std::to_string(Rules::GiveLeaderCooldownMinutes());
    Check(told && !Contains(told->Text, "&001") && Contains(told->Text, minutes),
          Format("{{1,53}} bekleme → 90786 '{0}'", told ? told->Text : ""));
}

Routine ZelkW5GuildTest::GiveOffices()
{
    Step("---- adım 3: rütbe / şube");
    co_await Become(DemoGuild::Leader);
    // Builds a hall's heading with the window's own rule, so that the checks compare halls, counts
    // and limits rather than wording.
    const auto Header = [](uint32_t hall, uint32_t name, int32_t count, int32_t most) {
        return "#" + Rules::HallHeader(PT(10618), PT(10690), hall, PT(name), count, most) + "\n";
    };
    for (const std::string& header : {Header(0, 10678, 3, 3), Header(1, 10628, 2, 10)})
        Check(Contains(Window().RowsText, header), "şubelere göre liste (51):\n" + Window().RowsText);
    // The last hall's limit is worked out from the others: 30 places in the guild less the 3 and 2
    // members of the first two halls leaves 25.
    Check(Contains(Window().RowsText, Header(5, 10671, 1, 25)),
          "Üye Salonu azamisi = lonca azamisi 30 − öteki şubelerdeki 5 üye = 25 (51 kaydındaki 0 kullanılmıyor)");
    co_await Shot("_demo_sube_liste");

    co_await Select(Novice);
    CheckButtons("Atama,Dusur,Kov,Katki", "SubedenAyril,Devret", "lider → üye: Atama / Düşür / Kov (Devret yok)");
    co_await Press("Atama");
    const auto items = Window().AppointMenuItems();
    Check(items.size() == 11 && std::ranges::count(items, "Atama_14_0") == 0,
          "atama alt menüsü lider: 11 (" + Base::Join(items, " ") + ")");
    co_await Shot("_demo_atama_menusu");
    co_await Press("Atama");

    // An entry's name holds the command and the hall: Atama_15_6 sends command 15 with hall 6. The
    // order of the data differs: 33 puts the hall before the member, 15 puts it after.
    const struct {
        const char* Entry;
        uint32_t Question;
        std::string Request;
        const char *Asks, *Sends;
    } offices[] = {
        {"Atama_13_0", 10585, Format("13 G: {0} 1", Novice), "yardımcı onayı 10585 '", "4685 {13} + {GID, BOOL 1}"},
        {"Atama_33_1", 10640, Format("33 G: 1 {0}", Novice), "Kartal lideri onayı 10640 '", "4685 {33} + {şube 1, GID}"},
        {"Atama_15_6", 91917, Format("15 G: {0} 6", Novice), "şube üyesi onayı 91917 '", "4685 {15} + {GID, şube 6}"}};
    for (const auto& [item, question, request, asks, sends] : offices) {
        // Each round picks the member and opens the menu again, so that no round leans on what the
        // last confirmation left open.
        co_await Select(Novice);
        co_await Press("Atama");
        co_await Press(item);
        if (question == 10585)
            co_await Shot("_demo_atama_onay");
        co_await Confirm(asks, Tx(question), request, sends);
    }
    // The leader's menu has no entry for 14, as checked above, so its data is compared without
    // going through the window.
    Check(Rules::AppointData(Rules::Presbyter, Novice) == ArchiveExtensions::Pack(uint32_t(Novice), uint32_t(0)),
          "14 verisi {GID, BOOL 0} (yalnız protokol)");
    co_await Select(Novice);
    co_await Press("Dusur");
    co_await Confirm("görevden alma onayı 10653 '", Tx(10653), Format("16 G: {0}", Novice), "4685 {16} + {GID}");
    // Removing someone who sits in a hall must also send that hall's number, here 1.
    co_await Select(HallMember);
    co_await Press("Kov");
    co_await Confirm("atma onayı 10590 '", Tx(10590, {"Kartalci"}), Format("35 G: {0} 1", HallMember),
                     "4685 {35} + {GID, şube 1}");
    co_await Select(Me);
    CheckButtons("", "SubedenAyril,Atama", "lider kendi satırı: «Rütbe düşür» yok");
}

Routine ZelkW5GuildTest::HoldLowerOffices()
{
    co_await Become(DemoGuild::Vice);
    co_await Select(Deputy);
    CheckButtons("", "Devret", "yardımcı lider: «Devret» yok");
    CheckButtons("", "Atama,Kov", "yardımcı → yardımcı: yönetim menüsü yok");
    co_await Select(Novice);
    co_await Press("Atama");
    // The leader's 11 entries less the one that names a deputy.
    auto items = Window().AppointMenuItems();
    Check(items.size() == 10 && std::ranges::count(items, "Atama_13_0") == 0,
          "yardımcı: 10 öğe, yardımcı atama yok (" + Base::Join(items, " ") + ")");
    // Closes the menu before another row is picked.
    co_await Press("MenuKapat");
    co_await Select(Me);
    CheckButtons("SubedenAyril", "", "yardımcı kendi satırı: «Rütbe düşür» var");
    co_await Press("SubedenAyril");
    // Agreeing sends the request, but no answer is handed in, so the deputy's office stays as it
    // was.
    co_await Confirm("şubeden ayrılma onayı 10623 '", Tx(10623), "17 G", "4685 {17} verisiz");

    co_await Become(HallRank);
    co_await Select(HallMember);
    co_await Press("Atama");
    // A hall head may only place members in halls, so the five entries must all belong to command
    // 15.
    items = Window().AppointMenuItems();
    Check(items.size() == 5 && std::ranges::all_of(items, [](const auto& item) { return item.starts_with("Atama_15_"); }),
          "şube başı: yalnız 5 şube üyesi öğesi (" + Base::Join(items, " ") + ")");
    co_await Shot("_demo_sube_basi");
    co_await Press("MenuKapat");
    co_await Become(DemoGuild::Common);
    co_await Select(HallMember);
    CheckButtons("", "Atama,Kov,Dusur", "üye: yönetim menüsü yok");
    // On their own row, a member and a deputy can give up their place; the leader cannot, as
    // GiveOffices checked.
    co_await Select(Me);
    CheckButtons("SubedenAyril", "", "üye kendi satırı: «Rütbe düşür» var (orijinal: lider dışı herkes)");
}

}
