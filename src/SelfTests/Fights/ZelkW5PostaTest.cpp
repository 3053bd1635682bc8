/*
 * Leads a player's mail box through its whole use by feeding server messages and counting the
 * requests that go out. Play fixes the clock, level and money, feeds the friend lists and runs the
 * steps in an order they depend on: Inbox brings the letters the later steps open, WriteTo picks
 * the receiver and writes the text that Refusals must leave untouched, and Send sends it. Mark
 * comes before the actions whose requests and notices are then looked up with Noted and Told.
 * Closing by ESC and the rules for a dead player come last.
 */
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkMail.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/Social/FriendMessages.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::FriendInfo;
using Protocol::Game::MailListItem;
namespace MailType = Protocol::Game::MailType;
using Questions::Answer;
using Questions::Asked;
using Social::ZelkMail;
using UI::ZelkW5MailUi;
namespace MailMessages = Protocol::Game::MailMessages;

/// The mail box of a player with fifteen letters: the envelope that tells of a new one, the list, reading, answering, throwing away and
/// writing. Nobody answers the requests, which are counted.
class ZelkW5PostaTest final : public TezgahStep {
    Routine Play() override;
    Routine Envelope();
    Routine Inbox();
    void CheckRows();
    void CheckWindow();
    Routine Read();
    Routine Reply();
    Routine Blacklist();
    Routine Delete();
    Routine WriteTo();
    Routine Refusals();
    Routine Send();
    Routine Escapes();
    Routine Dead();

    Routine Hear(Protocol::Game::SPackMessage message)
    {
        // The frame after the message gives the window its chance to follow before the caller
        // checks it.
        Inject(Net::RawGameEvent{.Msg = std::move(message)});
        co_await Frames(1);
    }
    Routine OpenLetter(uint32_t id)
    {
        // Opens a letter without the mouse, for steps that test what comes after; the double click
        // itself is tried in Read.
        Window().Select(id);
        Window().OpenSelected();
        co_await Frames(1);
    }
    void CheckInside(const Engine::Ui::Box& panel, const std::string& what)
    {
        const auto faults = Judges::TextsIn(panel).Faults;
        Check(faults.empty(), what + ": bütün yazılar panelin içinde, kesik yok" + Judges::Named(faults));
    }
    static ZelkW5MailUi& Window() { return *ZelkW5MailUi::Instance; }
    // Rows follow ListOrder and not the letter's number. For a letter that isn't listed the result
    // is the size of the list, one past its last row.
    static int32_t RowOf(uint32_t id)
    {
        const auto& order = Window().ListOrder;
        return int32_t(std::ranges::find(order, id) - order.begin());
    }
    // Callers that test a modal panel give a corner of the screen away from it, so that the point
    // is over the UI just when the panel shuts off the world behind it.
    bool IsModal(Vec2 corner) const { return client->ui->IsOverUi(corner); }

    // The module asks for both through the providers set in Play, so a new value counts from its
    // next question on. Refusals changes them and puts them back.
    int32_t _level = 40;
    int64_t _money = 50'000;
};

namespace {

constexpr int64_t Now = 1'800'000'000, Hour = 3600, Day = 24 * Hour;
// The first three are numbers of texts, the last two ids of players. Blocked is the one on the fed
// black list; Stranger is on neither list.
constexpr uint32_t Received = 25691, Sent = 25681, SendTitle = 25682, Stranger = 777, Blocked = 301;
constexpr const char *Ali = "Ali Rıza", *Zeynep = "Zeynep", *Content = "Akşam zindana gelir misin? Saat dokuz.";

const Scenario::Entry<ZelkW5PostaTest>
    w5PostaTest({.Switch = "-zelkW5PostaTest",
                 .Tag = "[W5-POSTA-TEST]",
                 .Kind = ScenarioKind::Offline,
                 .World = {.Place = {454, 763}, .Crid = 0x7EEC5201, .Detail = "çevrimdışı posta testi"},
                 .Form = ReportForm::Lines,
                 .Files = "ui_posta_",
                 .FilesNameLanguage = true,
                 .Folder = "b_posta",
                 .CountsGlyphs = true});

// Fifteen letters, oldest first, with the numbers rising as the age falls: letter 5 is ten hours
// old, letter 6 is 6000 seconds and letter 15 is 600. Inbox takes this order as the one the window
// must show, so a new letter has to fit into it.
std::vector<MailListItem> Letters()
{
    // `age` and `left` are distances from the fixed Now. The few minutes on top of whole hours
    // keep the remaining time off the edge: 6 days, 23 hours and 600 seconds must show as 6 days
    // and 23 hours.
    const auto letter = [](uint32_t id, uint8_t type, uint8_t state, uint32_t sender, const char* name, const char* subject,
                           int64_t age, int64_t left) {
        return MailListItem{.Id = id,
                            .State = state,
                            .Type = type,
                            .SenderId = sender,
                            .SendTime = Now - age,
                            .UntilTime = Now + left,
                            .SenderName = name,
                            .Subject = subject};
    };
    std::vector<MailListItem> letters{letter(1, MailType::Player, 0, 101, Ali, "Selam", 14 * Hour, 6 * Day + 23 * Hour + 600),
                                      letter(2, MailType::System, 1, 0, "ZELK", "Duyuru", 13 * Hour, 2 * Day + 4 * Hour + 60),
                                      letter(3, MailType::Player, 0, Stranger, "Yabancı", "Takas", 12 * Hour, 5 * Hour + 600),
                                      letter(4, MailType::Player, 1, 778, "Gezgin", "Sor", 11 * Hour, Hour / 2),
                                      letter(5, MailType::Player, 1, 102, Zeynep, "Eski", 10 * Hour, Hour / 60)};
    // Letters with an even number are already read, those with an odd one are not.
    for (uint32_t id = 6; id <= 15; id++)
        letters.push_back({.Id = id,
                           .State = uint8_t(id % 2 == 0),
                           .SenderId = 800 + id,
                           .SendTime = Now - 9600 + 600 * int64_t(id),
                           .UntilTime = Now + 3 * Day,
                           .SenderName = Format("Oyuncu{0}", id),
                           .Subject = Format("Konu {0}", id)});
    return letters;
}

}

Routine ZelkW5PostaTest::Play()
{
    co_await WaitFor([this] { return ZelkW5MailUi::Instance && client->ui->Mail; }, 6,
                     "W5 posta penceresi + eski pencere + posta / arkadaş modülleri kuruldu");
    if (!ZelkW5MailUi::Instance)
        co_return;
    // With the clock standing still, the remaining times in the list can be compared word for
    // word, however long the test runs.
    undo.Set(ZelkW5MailUi::Now, [] { return Now; });
    undo.Set(modules->Mail->LevelProvider, [this] { return _level; });
    undo.Set(modules->Mail->MoneyProvider, [this] { return _money; });
    // List 0 holds the friends and list 3 the black list. The ids matter later: 101 is the sender
    // of letter 1, and 102 is the receiver that Send expects.
    co_await Hear(Protocol::Game::FriendMessages::List(
        0, {FriendInfo{.GlobalId = 101, .Online = true, .Profession = 1, .Level = 30, .Name = Ali},
            FriendInfo{.GlobalId = 102, .Profession = 1, .Level = 30, .Name = Zeynep}}));
    co_await Hear(Protocol::Game::FriendMessages::List(
        3, {FriendInfo{.GlobalId = Blocked, .Profession = 1, .Level = 30, .Name = "Küstah"}}));
    const auto& lists = modules->Friends->Lists;
    Check(lists[0].size() == 2 && lists[3].size() == 1, "arkadaş modülüne Arkadaşlarım (2) + Karaliste (1) beslendi");
    co_await Envelope();
    co_await Inbox();
    co_await Read();
    co_await Reply();
    co_await Blacklist();
    co_await Delete();
    co_await WriteTo();
    co_await Refusals();
    co_await Send();
    co_await Escapes();
    co_await Dead();
}

// ---- the envelope

Routine ZelkW5PostaTest::Envelope()
{
    Check(!Window().TipShown(), "bildirim kapalı başlar");
    // Comes first, while the envelope is still hidden: if it appeared now, it could be from this
    // blocked sender alone.
    co_await Hear(MailMessages::NewMail(Blocked));
    Check(!Window().TipShown(), "kara listedeki gönderenden yeni posta (13909 {4} GID 301) → bildirim çıkmaz (PS.51)");
    // NoId names no sender, so there is nothing to hold against the black list, and the envelope
    // must appear.
    co_await Hear(MailMessages::NewMail(ZelkMail::NoId));
    co_await Seconds(0.1);
    Check(Window().TipShown() && !Window().Open(), "13909 {4} (girişte, 0xFFFFFFFF) → yeni posta bildirimi, pencere kapalı");
    const auto tip = Window().TipRect();
    Check(Judges::IsOnScreen(tip) && tip->Size() == Vec2{61, 52} && Eyes::IsUncovered(*tip),
          Format("bildirim 61×52 ({0})", Judges::Text(Judges::ScreenRect(tip))));
    const Engine::Rect at = Judges::ScreenRect(tip), menu = Judges::ScreenRect(UI::HudPlaces::Instance->MenuRect());
    // The envelope ends where the menu bar begins. Y is the lower edge of a screen rectangle here,
    // so the second part compares the bottoms.
    Check(std::abs(at.Right() - menu.X) < 2 && std::abs(at.Y - menu.Y) < 2,
          Format("bildirim menü çubuğunun solunda, alt kenarlar hizalı ({0}; {1})", Judges::Text(at), Judges::Text(menu)));
    Check(IsModal(at.Center()), "bildirime tık dünyaya geçmez");
    std::set<std::string> colours;
    int32_t lit = 0;
    // Twelve looks 0.06 seconds apart cover about 0.72 seconds, nearly three spells of 250 ms.
    // Both states must therefore turn up: a light that is always on gives 12, one that is always
    // off gives 0.
    for (int32_t sample = 0; sample < 12; sample++) {
        co_await Seconds(0.06);
        lit += Window().TipLight;
        colours.insert(Engine::Ui::Markup::Hex(Window().TipColor()));
    }
    Check(lit > 0 && lit < 12 && colours.size() == 2,
          "bildirim 250 ms'de bir yanıp sönüyor (BACK_NORMAL / BACK_LIGHT: zarf rengi " + List(colours, ",") + ")");
    co_await Shot("bildirim");
    // Set before the click, so that the single list request counted below is the one the opening
    // caused.
    Mark();
    co_await Hands::Click(tip);
    co_await Seconds(0.6);
    // The old window counts as open although its panel is inactive; the W5 window is what the
    // player sees.
    Check(!Window().TipShown() && Window().Open() && client->ui->Mail->Open() && !client->ui->Mail->Win->MyNode().Active(),
          "bildirime tık → W5 posta penceresi açıldı, bildirim gizlendi, eski panel gizli");
    Check(Noted("posta listesi") == 1, "açılışta liste isteği (4731 {0}) bir kez");
}

// ---- the list

Routine ZelkW5PostaTest::Inbox()
{
    std::vector<MailListItem> letters = Letters();
    // The expected order is noted before the letters are shuffled.
    std::vector<uint32_t> byAge;
    for (const MailListItem& letter : letters)
        byAge.push_back(letter.Id);
    // Shuffles the same way in each run. The keys of 11, 8, 5, 2 and 13 are 0, 1, 2, 3 and 3, so
    // the letters set out in that order and the window has to sort them itself.
    std::ranges::stable_sort(letters, {}, [](const MailListItem& letter) { return letter.Id * 7 % 11; });
    // Five letters to a packet make three packets, so the module also has to join them into one
    // box.
    for (auto& packet : Protocol::Game::MailList::Packets(1, letters, 5))
        co_await Hear(std::move(packet));
    Window().Redraw();
    co_await Frames(1);
    Check(modules->Mail->Inbox.size() == letters.size() && size_t(Window().RowCount()) == letters.size(),
          Format("modüle 15 posta (3 paket), pencerede 15 satır ({0})", Window().RowCount()));
    Check(Window().ListOrder == byAge, "sıra eskiden yeniye (PS.48) — " + List(Window().ListOrder, ","));
    CheckRows();
    CheckWindow();
    CheckInside(*Window().WindowRect(), "gelen kutusu");
    co_await Shot("gelen");
    const auto scroll = Window().ListScroll();
    const float content = scroll->Content()->Height(), view = scroll->Viewport()->Height(), rows = view / ZelkW5MailUi::M::RowH;
    // The content must be clearly taller than the view, by more than 20, for the scrolling to mean
    // anything.
    Check(content > view + 20 && scroll->VerticalBar(),
          Format("15 satır kaydırma çubuğuyla gezilir (içerik {0:0} > görünüm {1:0})", content, view));
    Check(std::abs(rows - 11.55f) < 0.6f, Format("görünümde ~12 satır ({0:0.0})", rows));
    scroll->SetVerticalPosition(0);
    co_await Shot("gelen_kaydir");
    // Back to the top, because Read double-clicks the row of the oldest letter, which has to be in
    // view.
    scroll->SetVerticalPosition(1);
}

void ZelkW5PostaTest::CheckRows()
{
    // Builds the expected remaining time. Days are left out when there are none, and no space
    // stands between the two parts: 6 and 23 give both texts run together, 0 and 5 the hours
    // alone.
    const auto left = [](int32_t days, int32_t hours) {
        return (days > 0 ? Base::Replace(Tx(92407), "%d", std::to_string(days)) : "")
               + Base::Replace(Tx(92177), "%d", std::to_string(hours));
    };
    const std::tuple<uint32_t, std::string, const char*> rows[] = {
        {1, Format("Selam|{0}|{1}|{2}", Ali, Tx(25687), left(6, 23)),
         "satır 1: konu / gönderen / 25687 «Arkadaşlar» / «6 gün23 Saat»"},
        {2, Format("Duyuru|ZELK|{0}|{1}", Tx(92176), left(2, 4)), "satır 2: sistem → 92176, gönderen adı aynen"},
        {3, Format("Takas|Yabancı|{0}|{1}", Tx(25685), left(0, 5)), "satır 3: yabancı 25685, «5 Saat» (gün yok)"}};
    for (const auto& [id, wanted, what] : rows) {
        // The texts of a row are read one per line; the breaks become "|" so that a row is
        // compared in one go.
        const std::string seen = Base::Replace(Eyes::Read(Window().RowRect(RowOf(id))->MyNode()), "\n", "|");
        Check(seen == wanted, what + (" — " + seen));
    }
    // Letter 4 has half an hour left, which must show the text for less than an hour.
    const std::string last = Window().RowView(RowOf(4)), over = ZelkW5MailUi::TimeText(0);    // what is over leaves the list
    Check(last.ends_with("|" + Tx(25666)) && over == Tx(25686),
          Format("süre < 1 sa → 25666, dolmuş → 25686 ({0} / {1})", last, over));
    // Bold can come from the label's style or from markup in the text, so both are looked at.
    const auto isBold = [](const Engine::Ref<Engine::Ui::Label>& cell) {
        return cell->Style().Bold || Base::Contains(cell->Text(), "<b>");
    };
    // Letter 1 is unread and letter 2 read. The grey of 160 is A0 in hexadecimal, as the report
    // calls it.
    Check(Window().RowColor(RowOf(1)) == Engine::Color::Of(255, 255, 255)
              && Window().RowColor(RowOf(2)) == Engine::Color::Of(160, 160, 160)
              && std::ranges::none_of(Window().RowRect(RowOf(1))->MyNode().All<Engine::Ui::Label>(), isBold),
          "okunmamış beyaz, okunmuş A0A0A0, kalın yok (PS.47)");
}

void ZelkW5PostaTest::CheckWindow()
{
    Check(Window().TitleText() == Upper(Tx(Received)), "başlık 25691 «" + Window().TitleText() + "»");
    Check(Window().TabView() == Tx(Received) + "|" + Tx(Sent), "sekmeler 25691 / 25681 «" + Window().TabView() + "»");
    const std::string heads = Format("{0}|{1}|{2}|{3}", Tx(25678), Tx(25694), Tx(25697), Tx(25667));
    Check(Window().HeadView() == heads, "sütun başlıkları 25678 / 25694 / 25697 / 25667 «" + Window().HeadView() + "»");
    const Engine::Rect at = Judges::ScreenRect(Window().WindowRect());
    Check(std::abs(at.Center().X - float(width) / 2) < 2 && std::abs(at.Center().Y - float(height) / 2) < 2
              && Judges::IsOnScreen(Window().WindowRect()),
          Format("ilk açılış ekran ortasında ({0:0},{1:0})", at.Center().X, at.Center().Y));
    const float wide = Window().WindowRect()->Width();
    Check(std::abs(wide - 477) < 0.01f, Format("genişlik 477 ({0})", wide));
    Check(IsModal({8, 8}), "pencere modal: ekran köşesine tık dünyaya geçmez (PS.70)");
}

// ---- a letter

Routine ZelkW5PostaTest::Read()
{
    const auto& mail = *modules->Mail;
    Mark();
    // The panel has to open at once with a waiting text, before any answer is fed, and the double
    // click may ask for the letter just once.
    co_await Hands::DoubleClick(Window().RowRect(RowOf(1)));
    co_await Frames(1);
    Check(Window().Selected == 1 && Window().ViewShown() && Bare(Window().ViewText()) == Tx(25688) && Noted("posta oku #1") == 1,
          "çift tık → okuma paneli hemen, 25688 «" + Window().ViewText() + "», 4731 {1} bir kez");
    Check(Bare(Window().ViewHead()) == Format("{0}|Selam|{1}|{2}", Tx(25693), Tx(25680), Ali),
          "okuma etiketleri 25693 / 25680 + konu / gönderen — " + Window().ViewHead());
    const Engine::Rect view = Judges::ScreenRect(Window().ViewRect());
    Check(Window().ViewRect()->Size() == Vec2{354, 322} && (view.Center() - Vec2{float(width), float(height)} / 2).Length() < 2,
          "okuma paneli 354×322, ekran ortasında");
    co_await Shot("yukleniyor");
    const std::string content = "Yarın akşam zindana gidelim mi? Saat dokuzda kapıda buluşalım.";
    co_await Hear(Protocol::Game::MailSingle{.Id = 1, .Content = content}.ToSPack());
    // The answer fills the panel and also marks the letter as read in the module. A player's
    // letter carries the warning; the system letter below must not.
    Check(Window().ViewText() == content && Bare(Window().ViewTip()) == Tx(92178) && mail.Find(1)->IsRead(),
          "içerik geldi; normal postada kırmızı uyarı 92178 «" + Bare(Window().ViewTip()) + "»");
    CheckInside(*Window().ViewRect(), "okuma paneli");
    Check(IsModal({float(width) - 8, float(height) - 8}), "okuma paneli modal: köşeye tık dünyaya geçmez");
    co_await Shot("okuma");
    Window().HideView();
    co_await OpenLetter(1);
    // The count still runs from the Mark before the double click, so 1 means that this second
    // opening asked for nothing and used the text already there.
    Check(Window().ViewShown() && Noted("posta oku #1") == 1 && Window().ViewText() == content,
          "aynı posta yeniden: istek gitmez, önceki metin");

    co_await OpenLetter(2);
    co_await Hear(Protocol::Game::MailSingle{.Id = 2, .Content = "Bakım bitti."}.ToSPack());
    Check(Window().ViewText() == "Bakım bitti." && Window().ViewTip().empty() && Window().ViewHead().ends_with("|ZELK"),
          "sistem postası: içerik, uyarı yok, gönderen adı aynen");
    co_await OpenLetter(3);
    // The refusal arrives while letter 3 waits for its text, and its message takes the place of
    // the content.
    co_await Hear(MailMessages::OpenFailed());
    Check(Bare(Window().ViewText()) == Tx(25668),
          "okunamadı (13909 {1} p2 = 1) → içerik kutusunda 25668 «" + Window().ViewText() + "»");
}

Routine ZelkW5PostaTest::Reply()
{
    co_await OpenLetter(2);
    Mark();
    // The refusal comes from the module. Reading goes on behind the notice, and the window must
    // not change to the writing tab.
    Window().ClickReply();
    co_await Frames(1);
    Check(Told("25698:PS.66") && UI::ZelkMsgBallUi::ModalOpen(),
          "sistem postasına «Yanıtla» → modülün CanReply'ı: 25698 kutusu (yalnız Tamam)");
    co_await Shot("yanit_sistem");
    UI::ZelkMsgBallUi::EscCancel();
    co_await Frames(1);
    Check(Window().ViewShown() && !Window().SendTab, "Tamam → kutu kapandı, okuma açık");

    co_await OpenLetter(1);
    Window().ClickReply();
    co_await Frames(1);
    // The subject field takes 10 characters, so the expected answer is cut there too. The cut is
    // made in UTF-16 because a Turkish letter takes two bytes in UTF-8, and counting bytes would
    // cut too early or through a letter.
    const std::u16string subject = Base::ToUtf16(Base::Replace(Tx(92181), "%s", "Selam"));
    Check(!Window().ViewShown() && Window().SendTab && Window().TitleText() == Upper(Tx(SendTitle))
              && Window().ToField()->Text() == Ali && Window().SubjectField()->Text() == Base::FromUtf16(subject.substr(0, 10)),
          Format("normal postaya «Yanıtla» → yazma sekmesi, başlık 25682, konu 92181 10'da kesik «{0}», alıcı «{1}»",
                 Window().SubjectField()->Text(), Window().ToField()->Text()));
    // Returns to the received letters, from which the next steps start.
    Window().ShowTab(false);
    co_await Frames(1);
}

Routine ZelkW5PostaTest::Blacklist()
{
    co_await OpenLetter(2);
    Mark();
    Window().ClickBlacklist();
    co_await Frames(1);
    Check(Window().AskId() == 25677 && Asked() == Questions::Wording(25677) && !Questions::HasOneButton(),
          "«Kara Liste» → onay 25677 (Tamam / İptal)");
    co_await Shot("kara_onay");
    if (UI::ZelkW5Modal::Current)
        CheckInside(*UI::ZelkW5Modal::Current->Card, "25677 kutusu");
    co_await Answer(true);
    co_await Frames(1);
    // The question comes up even for a system letter. It is after agreeing that the module
    // refuses, so the notice is there and the request isn't.
    Check(Told("25664:PS.62") && Noted("kara listeye") == 0, "sistem postası → modülün 25664'ü, gönderim yok");
    co_await OpenLetter(3);
    for (const bool agrees : {false, true}) {
        Window().ClickBlacklist();
        co_await Frames(1);
        co_await Answer(agrees);
        co_await Frames(1);
        // Both rounds share the Mark from the start of the step, and `agrees` compares as a
        // number: 0 requests after Cancel, exactly 1 after OK.
        Check(Noted("gönderen 777 kara listeye") == agrees && Window().ViewShown(),
              agrees ? "Tamam → posta modülünün Blacklist'i bir kez (4251), okuma açık kalır" : "İptal → gönderim yok");
    }
}

Routine ZelkW5PostaTest::Delete()
{
    const auto& mail = *modules->Mail;
    co_await OpenLetter(4);
    Mark();
    Window().ClickDelete();
    co_await Frames(1);
    Check(Window().AskId() == 25683 && Asked() == Questions::Wording(25683), "«Sil» → onay 25683 «" + Asked() + "»");
    if (const auto question = UI::ZelkW5Modal::Current) {
        CheckInside(*question->Card, "25683 kutusu");
        Check(Judges::IsSeen(*question->ok->label) && Judges::IsSeen(*question->cancel->label), "onayın iki düğmesi de yazılı");
    }
    Check(IsModal({8, float(height) - 8}), "onay açıkken köşeye tık dünyaya geçmez");
    co_await Shot("sil_onay");
    co_await Answer(false);
    Check(Noted("posta sil #4") == 0 && Window().ViewShown() && mail.Find(4), "İptal → gönderim yok, okuma açık");
    Window().ClickDelete();
    co_await Frames(1);
    // The press stands first in the condition because the rest must be read after it. ESC may take
    // the question and nothing below it.
    Check(UI::ZelkW5Esc::PressForTest() && Asked().empty() && Window().ViewShown() && Noted("posta sil #4") == 0,
          "ESC → yalnız onay kapandı, gönderim yok");
    Window().ClickDelete();
    co_await Frames(1);
    // Counted while letter 4 is still listed, for the comparison with one row less.
    const int32_t rows = Window().RowCount();
    co_await Answer(true);
    Window().Redraw();
    co_await Frames(1);
    // No answer is fed, so the letter has to leave the module and the list as soon as the request
    // goes out.
    Check(Noted("posta sil #4") == 1 && !Window().ViewShown() && !mail.Find(4) && Window().RowCount() == rows - 1,
          "Tamam → 4731 {3} bir kez, okuma kapandı, satır gitti");
}

// ---- writing

Routine ZelkW5PostaTest::WriteTo()
{
    Window().ShowTab(true);
    co_await Frames(1);
    const std::string labels = Format("{0}|{1}|{2}|{3}|{4}", Tx(25678), Tx(25696), Tx(25671), Tx(25689), Upper(Tx(92179)));
    Check(Window().SendTab && Window().TitleText() == Upper(Tx(SendTitle)), "«Gönderilen» sekmesi → başlık 25682");
    Check(Bare(Window().SendView()) == labels,
          "etiketler 25678 / 25696 / 25671, ipucu 25689, düğme 92179 — " + Window().SendView());
    const auto art = Window().ButtonNamed("BTN_OK")->MyNode().FindDeep("Doku");    // hidden where the skin has its own
    const auto picture = art ? art->Find<Engine::Ui::Image>() : nullptr;
    Check(picture && picture->Sprite() && picture->Sprite()->Name == "BTN_CORPS_FRESH_UP",
          "düğmeler orijinal BTN_CORPS_FRESH dokusunda («Yenile» resmi + TxtRes başlık, KARAR-COZUM PS 28)");
    // Reply relies on the limit of 10 for its shortened subject.
    Check(Window().SubjectField()->CharacterLimit == 10 && Window().ToField()->CharacterLimit == 14
              && Window().BodyField()->CharacterLimit == 100
              && Window().BodyField()->LineMode != Engine::Ui::InputField::Lines::One,
          "sınırlar: konu 10, alıcı 14, içerik 100 (çok satır)");
    Check(Window().DropText() == Tx(25679), "arkadaş listesi kutusu 25679 «" + Window().DropText() + "»");
    co_await Hands::Click(Window().SubjectField());
    co_await Frames(2);
    // While a text field has the focus, the keys have to type and must not set off shortcuts.
    Check(Settings::ZelkKeyBindings::Typing(), "konu kutusu odakta → tuş kısayolları kapalı (ZelkKeyBindings.Typing)");
    // Gives the focus up again, so that the steps below don't run while the client counts as
    // typing.
    Window().SubjectField()->Deactivate();

    Window().OpenDrop();
    co_await Frames(1);
    const auto list = UI::ZelkW5Popup::Current;
    // The caption is the first row and the friends follow in the order they were fed. The blocked
    // player must not be offered.
    Check(list && Eyes::Read(list->MyNode()) == Format("{0}\n{1}\n{2}", Tx(25679), Ali, Zeynep),
          "liste: 25679 + Arkadaşlarım — " + (list ? Line(Eyes::Read(list->MyNode())) : ""));
    // Y is the lower edge and Top() the upper one, so the open list has to end above the content
    // box, with half a pixel to spare.
    const float bottom = Judges::ScreenRect(Eyes::Find("Kutu")).Y, top = Judges::ScreenRect(Eyes::Find("EDIT_CONTENT")).Top();
    Check(bottom >= top - 0.5f, Format("liste içerik kutusunun üstünde kalıyor (alt {0:0} ≥ kutu üstü {1:0})", bottom, top));
    Check(bool(Eyes::Find("EDIT_CONTENT/KenarU")), "içerik kutusunda görünür çerçeve");
    co_await Shot("gonder_liste");
    Check(UI::ZelkW5Esc::PressForTest() && Window().Open(), "ESC → yalnız liste kapandı");
    co_await Frames(1);
    Check(!UI::ZelkW5Popup::Current, "ESC → liste kapandı");
    Window().OpenDrop();
    co_await Frames(1);
    // The choices count from 0 with the caption, so 1 is the first friend and 2 the second.
    co_await Hands::Click("Secenek2");
    Check(!UI::ZelkW5Popup::Current && Window().ToField()->Text() == Zeynep && Window().DropText() == Zeynep,
          "«Zeynep» seçildi → alıcı kutusu");
    Window().SubjectField()->SetText("Selam");
    // Stays in the field through Refusals, which checks that it is kept, until Send empties it.
    Window().BodyField()->SetText(Content);
    co_await Shot("gonder");
    CheckInside(*Window().WindowRect(), "yazma sekmesi");
}

Routine ZelkW5PostaTest::Refusals()
{
    // Key names the notice that Told looks for; the other fields are the state in which the button
    // is pressed.
    struct Case {
        const char *Key, *What;
        int32_t Level;
        int64_t Money;
        std::string Subject, To;
    };
    // Each case spoils one thing and leaves the rest valid, so the notice can be put down to that.
    // A new case should do the same, or an earlier rule may answer first.
    const Case cases[] = {{"25684:PS.71", "seviye 20", 20, 50'000, "Selam", Zeynep},
                          {"25695:PS.72", "konu boş", 40, 50'000, "", Zeynep},
                          {"92180:PS.75", "konuda '", 40, 50'000, "a'b", Zeynep},
                          {"25700:PS.78", "alıcı boş", 40, 50'000, "Selam", ""},
                          {"22175:PS.79", "para 5000 < 10000", 40, 5'000, "Selam", Zeynep}};
    for (const Case& each : cases) {
        std::tie(_level, _money) = std::tuple(each.Level, each.Money);
        Window().SubjectField()->SetText(each.Subject);
        Window().ToField()->SetText(each.To);
        Mark();
        Window().ClickSend();
        co_await Frames(1);
        Check(Told(each.Key) && Noted("posta gönder") == 0 && Window().SubjectField()->Text() == each.Subject
                  && Window().ToField()->Text() == each.To && Window().BodyField()->Text() == Content,
              Format("{0} → {1} uyarısı, gönderim yok; retlerden sonra kutular dolu kalır", each.What, each.Key));
        // Clears the notice, so that it isn't left standing when the next case begins.
        CloseNotices();
    }
    // The later steps need a player who is allowed to write.
    std::tie(_level, _money) = std::tuple(40, 50'000);
}

Routine ZelkW5PostaTest::Send()
{
    Window().SubjectField()->SetText("Selam");
    Window().ToField()->SetText(Zeynep);
    Mark();
    Window().ClickSend();
    co_await Frames(1);
    // 102 is the id of the friend picked in WriteTo. It may go out because the name in the field
    // is again the picked one, after Refusals had emptied it for a while.
    Check(Noted(Format("posta gönder → '{0}' 'Selam'", Zeynep)) == 1 && Window().LastSendGid == 102
              && Window().SubjectField()->Text().empty() && Window().ToField()->Text().empty()
              && Window().BodyField()->Text().empty() && Window().DropText() == Tx(25679),
          "Gönder → 4731 {2} bir kez, seçili adın GID'i (102), üç kutu boş, liste ilk satırda (PS.80)");
    co_await Hear(MailMessages::SendResult(0));
    Check(Told("25676:I.POSTA.SONUC"), "13909 {2} 0 → modülün 25676 kayan yazısı");
    Window().OpenDrop();
    co_await Frames(1);
    co_await Hands::Click("Secenek1");
    // One letter more than the picked name. The id must then stay behind, or the letter would go
    // to the picked friend under a name that isn't his.
    const std::string typed = std::string(Ali) + "a";
    Window().ToField()->SetText(typed);
    Window().SubjectField()->SetText("Hey");
    // The content is empty now, since the first sending cleared it, and that alone must not stop a
    // letter.
    Window().ClickSend();
    co_await Frames(1);
    Check(Noted(Format("posta gönder → '{0}' 'Hey'", typed)) == 1 && Window().LastSendGid == ZelkMail::NoId,
          "kutudaki ad seçilenden farklı → GID gitmez (0xFFFFFFFF)");
}

// ---- closing, and who may open

Routine ZelkW5PostaTest::Escapes()
{
    // Builds three layers, the window, the open letter and the question about deleting, which the
    // presses below have to take away one by one from the top.
    Window().ShowTab(false);
    co_await Frames(1);
    co_await OpenLetter(1);
    Window().ClickDelete();
    co_await Frames(1);
    const auto press = [] { return UI::ZelkW5Esc::PressForTest(); };
    // In these three checks the press comes first and the state is read after it. What lies below
    // the closed layer must still be there.
    Check(press() && Asked().empty() && Window().ViewShown(), "ESC 1 → onay");
    Check(press() && !Window().ViewShown() && Window().Open(), "ESC 2 → okuma paneli");
    Check(press() && !Window().Open() && !client->ui->Mail->Open(), "ESC 3 → posta penceresi (sistem menüsü değil)");
    co_await Seconds(0.6);
}

Routine ZelkW5PostaTest::Dead()
{
    const uint32_t self = client->Self->crid;
    Inject(Net::DeathEvent{.Crid = self});
    co_await Frames(2);
    // Asks the old window's Toggle, the same call that opens the mail box once the player lives
    // again.
    client->ui->Mail->Toggle();
    co_await Seconds(0.3);
    Check(client->combat->Dead() && !Window().Open(), "ölüyken açılış → kapalı kalır, sessiz");
    co_await Hear(MailMessages::NewMail(101));
    Check(Window().TipShown(), "arkadaştan yeni posta → bildirim");
    // Being dead doesn't hold back the envelope, and a click still puts it away; it is the window
    // that must stay shut.
    Window().ClickTip();
    co_await Seconds(0.3);
    Check(!Window().TipShown() && !Window().Open(), "ölüyken bildirime tık → bildirim gizlendi, pencere açılmadı");
    // Brings the player back to life on the spot: the event gives the place where he stands and
    // the idle state.
    Inject(Net::ObjPosEvent{.Crid = self, .X = Here().X, .Z = Here().Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    co_await Frames(2);
    // The same call twice: the first must open the window on the received letters, the second must
    // close it.
    for (const bool opens : {true, false}) {
        client->ui->Mail->Toggle();
        co_await Seconds(0.6);
        Check(Window().Open() == opens && !Window().SendTab,
              opens ? "Toggle → açık, gelen sekmesi (PS.42)" : "Toggle tekrar → kapandı");
    }
}

}
