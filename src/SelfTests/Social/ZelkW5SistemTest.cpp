/*
 * Checks the system menu of an offline client from its first opening to its login panel, then runs
 * the Escape and exit routines of the same class. Steps waits for the interface, puts hooks in
 * place and sets the bag's money, then opens the menu by Escape. The checks that follow read that
 * open menu, while CheckCounters, CheckClock and CheckRewards also change counts or feed server
 * messages to see the client follow. Expected values come partly from the game's texts and partly
 * from fixed strings that fit the level and money set here.
 */
#include "SelfTests/Social/ZelkW5SistemTest.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::DateTime;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkServerClock;
using UI::ZelkW5SystemMenuUi;
using UI::ZelkUiText::T;

namespace {

// The character's level in the offline world and the input for the expected power and activity
// counts. CheckCounters also holds the literal 0/12 for it, so a change here needs a change there.
constexpr int32_t Level = 40;
// Counted in copper: 1'234'567 divides by 10'000 into 123 gold, the rest by 100 into 45 silver,
// and 67 copper remain. The three parts differ, so a mixed-up order shows.
constexpr int64_t Money = 1'234'567;

const Scenario::Entry<ZelkW5SistemTest> w5SistemTest(
    {.Switch = "-zelkW5SistemTest",
     .Tag = "[W5-SISTEM-TEST]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = {454, 763}, .Level = Level, .Crid = 1001, .GlobalId = 5005, .Detail = "çevrimdışı sistem menüsü testi"},
     .Form = ReportForm::Lines,
     .Files = "ui_sistem_",
     .FilesNameLanguage = true,
     .Folder = "b_sistem",
     .CountsGlyphs = true});

std::string Moment(const DateTime& time) { return Format("{0:yyyy-MM-dd HH:mm:ss}", time); }

}

Routine ZelkW5SistemTest::Steps()
{
    co_await WaitFor([] { return bool(ZelkW5SystemMenuUi::Instance); }, 6, "W5 sistem menüsü");
    // The wait can run out, so the pointers are tested again here: Menu() dereferences Instance
    // without a check, and later steps use the bag and combat in the same way.
    if (!ZelkW5SystemMenuUi::Instance || !client->ui->SystemMenu || !Items::ZelkInventory::Instance || !client->combat)
        co_return Fail("W5 sistem menüsü, eski menü, çanta ya da savaş modülü yok");
    // Takes the place of the real way out: a confirmed exit is noted in _paths and not carried
    // out, so the test can go on. Returning true says the path has been dealt with.
    undo.Set(ZelkW5SystemMenuUi::PathHook, [this](const std::string& path) {
        _paths.push_back(path);
        return true;
    });
    undo.Keep(ZelkW5SystemMenuUi::SceneOverride);
    const auto legacy = client->ui->SystemMenu;
    Check(legacy->SkinShow && legacy->SkinOpen && legacy->SkinHitPanels && legacy->SkinRoot,
          "eski sistem menüsünde W5 kancaları (SkinShow / SkinOpen / SkinHitPanels / SkinRoot)");
    const auto& modules = *Systems::ZelkSystems::Modules();
    Check(modules.Link.InWorld && modules.Link.SelfName() == Spec.World.Name && !modules.Guild->InGuild(),
          "bağlantı: oyunda, ad «" + modules.Link.SelfName() + "», veldran yok");
    Items::ZelkInventory::Instance->Money = Money;

    Check(!IsOpen(), "menü kapalı başlar");
    co_await Escape();
    Check(IsOpen() && !client->ui->SystemMenu->Win->MyNode().Active(),
          "ESC (açık katman yok) → W5 menüsü açıldı, eski panel gizli");
    co_await Shot("menu");
    CheckLayout();
    CheckWords();
    CheckCharacter();
    co_await CheckCounters();
    CheckClock();
    co_await CheckTips();
    co_await CheckRewards();
    co_await CheckFinder();
    co_await CheckLoginPanel();

    co_await CloseWindowsFirst();
    co_await StopHuntFirst();
    co_await LeaveTyping();
    co_await PressButtons();
    co_await AskBeforeLeaving();
    co_await RefuseInBattle();
}

// The key press, then 0.6 seconds for windows to finish opening or closing, so a caller can test
// the outcome right after the await.
Routine ZelkW5SistemTest::Escape()
{
    constexpr float settles = 0.6f;
    co_await Hands::Press(Engine::Key::Escape);
    co_await Seconds(settles);
}

// Opens by Escape, not by a direct call, and therefore needs that no window, target or hunt takes
// the key first. If one does, the check fails here and not in the caller's later steps. An open
// menu is left alone, since another Escape would close it.
Routine ZelkW5SistemTest::OpenMenu()
{
    if (!IsOpen())
        co_await Escape();
    Check(IsOpen(), "menü açık");
}

void ZelkW5SistemTest::CheckTexts(const std::string& what)
{
    const auto texts = Judges::TextsIn(*Menu().WindowRect());
    Check(texts.Faults.empty(), what + ": bütün yazılar yerinde, kesik / taşan yok" + Judges::Named(texts.Faults));
}

// ---- what it shows

/// Other languages have their own words.
bool ZelkW5SistemTest::Reads(const std::string& shown, std::string_view turkish)
{
    // Exact words are asked of Turkish alone. For another language something must be shown, so a
    // text that comes out empty is still caught.
    return UI::ZelkUiText::Language() == "tr" ? shown == turkish : !shown.empty();
}

void ZelkW5SistemTest::CheckLayout()
{
    CheckTexts("sistem menüsü");
    const auto window = Menu().WindowRect();
    Check(std::abs(window->Width() - UI::ZelkW5Skin::WindowSize(UI::ZelkW5Skin::Boy::M).X) < 0.5f
              && window->Place().Position.Length() < 1,
          Format("pencere M boyunda, ortada: {0:0}", window->Width()));
    Check(client->ui->IsOverUi(client->ui->ScreenCenter(window)), "menüye tık dünyaya geçmez (HitPanels)");
    Check(Reads(Menu().TitleText(), "HOŞGELDİNİZ"),
          "başlık: W5 metin «HOŞGELDİNİZ» (pikselli SM_Title resmi yerine; " + Menu().TitleText() + ")");
}

void ZelkW5SistemTest::CheckWords()
{
    // Pairs of button and text key in display order. Keys do not change with the language, so
    // order and wiring are compared exactly here, and the visible words get the looser Reads
    // below.
    const std::string order = "BN_FanHui=SM_FanHuiYouXi,BN_ZhiZuo=SM_ZhiZuoQun,Bn_XueZe=SM_JueSeXuanZe,"
                              "BN_SheZhi=SM_SheZhiYouXi,BN_TuiChu=SM_TuiChuYouXi,BN_QieXian=SM_QieHuanXianLu";
    std::vector<std::string> names, words, headings;
    for (const auto& each : Menu().Buttons) {
        names.push_back(each.name + "=" + each.word);
        words.push_back(each.button->label->ShownText());
    }
    Check(Base::Join(names, ",") == order, "düğme sırası: " + Base::Join(names, ","));
    Check(std::ranges::none_of(words, &std::string::empty), "her düğmede W5 metin, yazı resmi yok: " + Base::Join(words, " / "));
    Check(Reads(Base::Join(words, "|"), "OYUNA DÖN|REHBER|DEĞİŞTİR|AYARLAR|ÇIKIŞ|GERİ"),
          "düğme sözcükleri resimdeki gibi (OYUNA DÖN / REHBER / DEĞİŞTİR / AYARLAR / ÇIKIŞ / GERİ)");

    const Engine::Node& window = Menu().WindowRect()->MyNode();
    for (const char* name :
         {"Satir2", "Satir4", "YapilacakBaslik", "OdulBaslik", "SM_Bugun", "SM_Giris2", "SYSTEM_TIMER_TITLE"}) {
        const auto node = window.FindDeep(name);
        // A missing heading becomes an empty string instead of being skipped. The list keeps its
        // seven entries, so the joined comparison stays aligned and the test for empty strings
        // reports it.
        headings.push_back(node ? node->Find<Engine::Ui::Label>()->ShownText() : "");
    }
    std::vector<std::string> pictures;    // that should be words
    for (const auto& image : window.All<Engine::Ui::Image>(true))
        if (const auto sprite = image->Sprite();
            sprite && sprite->Name.starts_with("SM_") && sprite->Name != "SM_Lock_Off" && sprite->Name != "SM_Lock_On")
            pictures.push_back(sprite->Name);
    Check(pictures.empty() && std::ranges::none_of(headings, &std::string::empty)
              && Reads(Base::Join(headings, "|"), "VELDRAN|SAVAŞ GÜCÜ|BUGÜN YAPILACAKLAR|ÖDÜLLER|BUGÜN|GİRİŞ ÖDÜLÜ|SİSTEM SAATİ"),
          "yazılı resimler W5 metin: " + Base::Join(headings, " / ")
              + (pictures.empty() ? "" : " — kalan resimler: " + Base::Join(pictures, ", ")));
    const auto isLock = [](const auto& label) { return Base::Contains(label->ShownText(), "Ultra Güvenlik"); };
    Check(std::ranges::none_of(window.All<Engine::Ui::Label>(true), isLock), "U5: Ultra Güvenlik kutusu (23227) pencerede yok");
    Check(!window.FindDeep("BOX_IS_LOCK"), "U5: E14 kilit anahtarı pencerede yok");
}

void ZelkW5SistemTest::CheckCharacter()
{
    using namespace UI::ZelkNoticeOut;
    constexpr uint32_t levelFormat = 91848, noGuild = 92578;
    const std::string power = ZelkW5SystemMenuUi::BattlePowerText(uint32_t(Character::ZelkBattleAbility::Current(Level)));
    // The order is part of the check: name, level, guild, money, power. Level and guild are taken
    // from the game's own text table, so they follow its wording.
    const std::vector<std::string> shown = Menu().PlayerTexts(),
                                   wanted{std::string(Spec.World.Name), CFormat(UI::ZelkNoticeOut::T(levelFormat), {Level}),
                                          Tx(noGuild), MoneyJyt(Money), power};
    Check(shown == wanted, "91848 / 92578 oyuncu bloğu: " + Base::Join(shown, " | "));
    const std::string seen = Eyes::Read(Menu().WindowRect()->MyNode());
    // PlayerTexts reports values, while this asks what Eyes reads from the window itself. Money,
    // wanted[3], is left out here and checked by its parts on the next line.
    Check(std::ranges::all_of(std::array{wanted[0], wanted[1], wanted[2], power},
                              [&](const std::string& text) { return Base::Contains(seen, text); }),
          "ad, seviye, veldran ve savaş gücü ekranda");
    Check(Menu().MoneyShown() == "123/45/67", "para satırı «" + Menu().MoneyShown() + "»");
    const std::string money = MoneyJyt(Money);
    Check(money == "123 Altın45 Gümüş67 Bakır" || money == "123 Altın 45 Gümüş 67 Bakır", "para biçimi özgün: " + money);
    // The value is handed over as unsigned: -5 becomes 4294967291, which is above INT_MAX and must
    // read 2147483647. 0 and 1234 pass through unchanged.
    const std::pair<int32_t, std::string_view> powers[] = {{-5, "2147483647"}, {0, "0"}, {1234, "1234"}};
    Check(std::ranges::all_of(
              powers, [](const auto& each) { return ZelkW5SystemMenuUi::BattlePowerText(uint32_t(each.first)) == each.second; }),
          "savaş gücü biçimi: «%d», eksi → INT_MAX (2147483647)");
}

/// Four dungeons a day for each ten levels.
Routine ZelkW5SistemTest::CheckCounters()
{
    auto* const dungeons = Dungeon::ZelkDungeon::Current();
    if (!dungeons || !Dungeon::ZelkDungeon::Table())
        co_return Fail("zindan modülü ya da tablosu yok");
    // A count can be absent, and its row must then show an empty text, hence the comparison
    // through value_or with an empty string.
    const auto counts = ZelkW5SystemMenuUi::ActivityCounts(Level, dungeons, Systems::ZelkSystems::Modules()->DailyTask);
    const auto shown = Menu().ActivityTexts();
    Check(std::ranges::equal(shown, counts, {}, {}, [](const auto& count) { return count.value_or(""); }),
          "günlük sayaçlar %d/%d: " + Base::Join(shown, " | "));
    // A literal next to the computed comparison: if ActivityCounts itself went wrong, both sides
    // above could agree and this line would still fail.
    Check(shown.at(0) == "0/12", "E11 zindan: giriş yok, sv 40 → «0/12» (" + shown.at(0) + ")");
    int32_t scene = -1;
    // One scene of the daily group is enough, so the last match wins. Rows with a negative SceneId
    // are passed over, which lets -1 stand for nothing found.
    for (const auto& row : Dungeon::ZelkDungeon::Table()->Rows)
        if (row.ShareGroup == Dungeon::ZelkDungeon::DailyGroup && row.SceneId >= 0)
            scene = row.SceneId;
    if (scene < 0)
        co_return Fail("tabloda günlük zindan yok");
    // Written straight into the module, without a server message. The raised signal is what tells
    // the open menu that the count changed; two frames later the row must have gone from 0/12 to
    // 2/12.
    dungeons->Counts[scene] = 2;
    dungeons->CountsChanged.Raise();
    co_await Frames(2);
    Check(Menu().ActivityTexts().at(0) == "2/12",
          "E11 menü açıkken FB listesi gelir → satır yenilendi (" + Menu().ActivityTexts().at(0) + ")");
    dungeons->Counts.erase(scene);
    dungeons->CountsChanged.Raise();
}

/// Hour and minute are the server's, the rest the device's.
void ZelkW5SistemTest::CheckClock()
{
    constexpr uint16_t localTime = 1;
    // Packs the time as six 32-bit numbers, years from 1900 and months from 0: 2026-11-17 00:20:33
    // goes out as 126, 10, 17, 0, 20, 33.
    const auto Hear = [this](const DateTime& t) {
        Protocol::Game::ArchiveWriter data;
        for (const int32_t part : {t.Year() - 1900, t.Month() - 1, t.Day(), t.Hour(), t.Minute(), t.Second()})
            data.U32(uint32_t(part));
        Feed(Protocol::Game::FmiCmd::FMI_STOC_SYNCHRONIZATION, localTime, 0, 0, std::string(data.WrittenSpan()));
    };
    const DateTime now = ZelkW5SystemMenuUi::ClockTime();
    const std::string text = Menu().ClockText();
    const std::string plain = Engine::Ui::Markup::Trusted(text).Shown();
    Check(plain.starts_with(Format("{0}-{1:00}-{2:00} ", now.Year(), now.Month(), now.Day())), "saat tarihle başlar: " + plain);
    // The label may have been written just before the second changed and the clock read just
    // after, so the text for one second earlier is right too. A leftover % would mean a format
    // field that was not filled.
    Check((text == ZelkW5SystemMenuUi::ClockFor(now) || text == ZelkW5SystemMenuUi::ClockFor(now.AddSeconds(-1)))
              && Base::Contains(text, "<color=#ffcc00>") && !Base::Contains(text, "%"),
          "E13 saat 91849 (6 değer, saat kısmı altın): " + text);

    Restores turned;
    turned.Keep(ZelkServerClock::LocalNow);
    turned.Later(&ZelkServerClock::ResetForTests);
    // Twenty minutes past midnight, so a server behind the device falls on the day before: -75
    // minutes gives 23:05 and -180 gives 21:20 on the 16th. The seconds stay at 33 because the
    // differences are whole minutes.
    const DateTime wall(2026, 11, 17, 0, 20, 33);
    const struct {
        // Empty and 0 are separate cases: without a message HasLocal must be false, while a server
        // with no difference has been heard and must make it true, though both show the same time.
        std::optional<int32_t> Minutes;    // of the server, ahead of the device
        const char *Shown, *What;
    } cases[] = {
        {{}, "2026-11-17 00:20:33", "E13 13230 tip 1 yokken yerel duvar saati (UTC değil):"},
        {0, "2026-11-17 00:20:33", "E13 sunucu yerel saati = istemci yerel saati (aynı saat dilimi) → menü DateTime.Now:"},
        {-180, "2026-11-16 21:20:33",
         "E13 UTC'de çalışan sunucu (test sunucusu Etc/UTC) → tarih ve saat sunucunun (16.11 21:20):"},
        {-75, "2026-11-16 23:05:33",
         "E13 sunucu düzeltmesi: 13230 tip 1 yokken yerel saat; fark −75 dk → tarih ve saat düzeltilmiş (16.11 23:05), saniye "
         "yerel (:33):"}};
    for (const auto& [minutes, shown, what] : cases) {
        ZelkServerClock::ResetForTests();
        ZelkServerClock::LocalNow = [wall] { return wall; };
        if (minutes)
            Hear(wall.AddSeconds(*minutes * 60));
        Check(ZelkServerClock::HasLocal() == minutes.has_value() && Moment(ZelkW5SystemMenuUi::ClockTime()) == shown,
              Format("{0} {1}", what, Moment(ZelkW5SystemMenuUi::ClockTime())));
    }
}

Routine ZelkW5SistemTest::CheckTips()
{
    // In the order of Menu().TipZones. The two are paired by index, so their sizes are compared
    // first.
    constexpr uint32_t ids[] = {73517, 73518, 1118, 73519, 73520, 4500};
    if (Menu().TipZones.size() != std::size(ids))
        co_return Fail("altı ipucu yeri yok");
    bool isRight = true;
    for (size_t i = 0; i < std::size(ids); i++) {
        co_await Hands::Point(Menu().TipZones[i].second);
        co_await Frames(2);
        const std::string tip = Menu().TipShown();
        if (tip.empty() || tip != Tx(ids[i])) {
            // A wrong zone is named with a Step and the loop goes on, so one run lists them all
            // and a single Check sums up at the end.
            isRight = false;
            Step("ipucu " + Menu().TipZones[i].first + ": «" + Short(tip, 16) + "»");
        }
        if (i == 0)
            co_await Shot("ipucu");
    }
    Check(isRight, "E11/E12 başlık ipuçları 73517 / 73518 / 1118 / 73519 / 73520 / 4500");
    co_await Hands::Point(Engine::Vec2{1, 1});
}

Routine ZelkW5SistemTest::CheckRewards()
{
    using namespace Protocol::Game::FmiCmd;
    constexpr uint16_t none = 65535;
    const auto Shows = [this](std::initializer_list<std::pair<std::string, bool>> wanted, const std::string& what) {
        std::string shown;
        for (const auto& [text, isOn] : Menu().TakeStates())
            shown += " " + text + (isOn ? "" : " (gri)");
        Check(std::ranges::equal(Menu().TakeStates(), wanted), what + shown);
    };
    const std::string take = T("W5.SM.TAKE"), open = T("W5.SM.OPEN");
    Check(Reads(take + " / " + open, "AL / AÇ"), "ödül düğmeleri «" + take + " / " + open + "»");
    Shows({{take, true}, {take, true}, {open, true}}, "E12 yanıt yokken AL / AL / AÇ etkin:");
    // The numbers 1 and 0 belong to the first two rows: the package counts as taken and turns
    // grey, the pay can still be fetched. Row three waits for its own message below.
    Feed(FMI_STOC_ABOUT_ZHUSHOU_PERDAY, 1, 0, none);
    co_await Frames(2);
    Shows({{T("W5.SM.TAKEN"), false}, {take, true}, {open, true}}, "13226 {1,0} → paket ALINDI gri, maaş AL:");
    Feed(FMI_STOC_ONLINE_GIFT, 1, none, none);
    co_await Frames(2);
    Shows({{T("W5.SM.TAKEN"), false}, {take, true}, {T("W5.SM.OPENED"), false}}, "13248 {1} → giriş ödülü AÇILDI gri:");
    co_await Shot("e12");
    CheckTexts("E11 / E12 düğmeleri");
    // Taken as screen rectangles, since buttons and window sit at different levels of the tree and
    // their local areas cannot be compared.
    const Engine::Rect window = Judges::ScreenRect(Menu().WindowRect());
    for (size_t row = 0; row < ZelkW5SystemMenuUi::Rows; row++)
        for (const auto& button : {Menu().FindButton(row), Menu().TakeButton(row)})
            Check(Judges::IsInside(Judges::ScreenRect(button->Rect()), window),
                  Format("satır {0}: ARAŞTIR / AL düğmesi pencerede", row));
}

Routine ZelkW5SistemTest::CheckFinder()
{
    UI::ZelkW5AssistantUi* const assistant = UI::ZelkW5AssistantUi::Instance.Get();
    if (!assistant)
        co_return Fail("asistan yok");
    // Closed beforehand, so that an open assistant afterwards is the work of the click.
    assistant->Show(false);
    co_await Hands::Click(Menu().FindButton(0));
    co_await Frames(2);
    Check(Menu().FindClicks == 1 && (assistant->Open() || assistant->InfoOpen()),
          "E11 «ARAŞTIR» → asistan (seviye ≥ UseZhuShouLevelMin) ya da 73681 bilgi kutusu");
    assistant->Show(false);
    assistant->CloseInfoForTest();
}

Routine ZelkW5SistemTest::CheckLoginPanel()
{
    Check(ZelkW5SystemMenuUi::LoginPanelFor(10) && !ZelkW5SystemMenuUi::LoginPanelFor(9),
          "ShowLoginoutLevelMin = 10 (istemci cfg): 10 açılır, 9 açılmaz");
    const auto ButtonsShown = [] {
        return std::ranges::count_if(Menu().Buttons, [](const auto& each) { return each.button->MyNode().Active(); });
    };
    Menu().ShowLogin();
    co_await Seconds(0.6f);
    Check(IsOpen() && Menu().LoginState && ButtonsShown() == 0, "giriş paneli: menü açık, altı düğme gizli");
    co_await Shot("giris");
    co_await Escape();
    // ActiveSelf is asked because the menu is closed at this moment: it tells whether the buttons'
    // parent itself was switched on again, whatever the state of the window above it.
    Check(!IsOpen() && !Menu().LoginState && Menu().ButtonNamed("BN_FanHui")->MyNode().Parent()->ActiveSelf(),
          "giriş paneli ESC ile kapandı → düğmeler normal ESC düzenine döndü");
    co_await Escape();
    Check(IsOpen() && ButtonsShown() == 6, "yeniden açılınca düğmeler yerinde");
}

}
