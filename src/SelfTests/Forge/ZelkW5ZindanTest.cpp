/*
 * Tests the window of dungeon cards and the question put to a team's members, offline with fed
 * messages or live against a server. Offline, Steps() hooks the player's level and money and then
 * runs the routines in a fixed order, each starting from the window state that the one before
 * left. Clicks and key presses go through Hands, and their effect is read from the window, from
 * the open modal and from the commands recorded in since. The live run finds the dungeon NPC,
 * opens the window twice through it and never confirms an entry.
 */
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Dungeon::ZelkDungeon;
using Engine::Routine;
using Judges::Asked;
using Protocol::Game::NoPara;
using UI::ZelkW5DungeonUi;
using UI::ZelkW5Modal;

namespace {

constexpr uint16_t Panel = ZelkDungeon::EntryPanel, PanelOpened = 1, PanelClosed = 0;
// Seconds to wait after an opening or a closing before its result is read.
constexpr float DungeonSettles = 0.5f;

/// The dungeons as cards, and the question to a team's members. With a server, their NPC opens the same window.
class ZelkW5ZindanTest final : public Scenario {
    Routine Steps() override;
    Routine Opening();
    Routine Cards();
    Routine Entering();
    Routine Closing();
    Routine TeamQuestion();
    Routine Accepting();
    Routine Live();

    Routine Open();    // as the server does
    Routine Ask(float seconds);
    void Inside(const std::string& what);
    int32_t Panels(uint16_t state) const;    // how often the server was told

    // Set once in Steps(), which ends the run if the window is missing, so the other routines use
    // it without a test.
    Engine::Ref<ZelkW5DungeonUi> ui;
    // Made in Steps() before the first routine. Its counts run from the last mark, so an action to
    // be judged alone needs a mark right before it.
    std::unique_ptr<Records> since;
};

const Scenario::Entry<ZelkW5ZindanTest>
    w5ZindanTest({.Switch = "-zelkW5ZindanTest",
                  .Tag = "[W5-ZINDAN-TEST]",
                  .Kind = ScenarioKind::Offline,
                  .LiveSwitch = "-zelkUser",
                  .World = {.Place = {454, 763}, .Crid = 0x7EEC5517, .Detail = "çevrimdışı zindan testi"},
                  .Form = ReportForm::Lines,
                  .Files = "ui_zindan_",
                  .FilesNameLanguage = true,
                  .Folder = "b_zindan",
                  .CountsGlyphs = true});

// Kept at file level because the hook that reads it captures nothing. Cards() lowers it to 30 and
// sets it back to 60 before Entering() presses a card's button.
int32_t ownLevel = 60;

std::string Shown(uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Shown(); }
std::string MoneyText(int64_t copper) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::MoneyJyt(copper)).Shown(); }

Routine ZelkW5ZindanTest::Steps()
{
    co_await Await([] { return ZelkW5DungeonUi::Instance && Systems::ZelkSystems::Modules(); }, 10);
    ui = ZelkW5DungeonUi::Instance;
    Check(ui && client->ui->Dungeon && client->ui->Dungeon->SkinShow, "W5 zindan + eski pencere kancaları");
    if (!ui)
        co_return;
    since = std::make_unique<Records>(*this);
    // The live run branches off before the world flag and the hooks are set, so it works with the
    // real level and money.
    if (Engine::Application::HasArgument("-zelkUser"))
        co_return co_await Live();
    Systems::ZelkSystems::Modules()->Link.InWorld = true;
    undo.Set(ZelkW5DungeonUi::LevelHook, [] { return ownLevel; });
    undo.Keep(ZelkDungeon::Current()->MoneyProvider);
    // Cards() and Entering() work in the window that Opening() leaves open. Closing() shuts it, so
    // TeamQuestion() asks with no dungeon window in view, and Accepting() has to open it again.
    co_await Opening();
    co_await Cards();
    co_await Entering();
    co_await Closing();
    co_await TeamQuestion();
    co_await Accepting();
}

Routine ZelkW5ZindanTest::Open()
{
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, Panel, NoPara, NoPara);
    co_await Engine::Seconds(DungeonSettles);
}

int32_t ZelkW5ZindanTest::Panels(uint16_t state) const
{
    // Counts by command, panel and state since the last mark. A command that is not a CmdRaw gives
    // null and is passed over.
    return int32_t(std::ranges::count_if(since->sent, [=](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        return raw && raw->Cmd == FMI_CTOS_ER_PANELSTATE && raw->P1 == Panel && raw->P2 == state;
    }));
}

Routine ZelkW5ZindanTest::Opening()
{
    const auto chat = client->ui->Chat;
    const auto lines = chat ? chat->LineCount() : 0;
    // Comes before the first opening, while the list is still closed, so an open window could only
    // stem from the radar button. Without a chat box just the window is judged.
    client->ui->RadarBattle();
    co_await Frames(1);
    Check(!ui->Open() && (!chat || chat->LineCount() == lines),
          "ZN.41 radar BN_BATTLE → zindan listesi açılmadı, sohbete satır yok");
    co_await Open();
    // Both windows count as open, but the node of the old one must be inactive, so that only the
    // new one is seen.
    Check(ui->OldOpen() && client->ui->Dungeon->Open() && !client->ui->Dungeon->Win->MyNode().Active(),
          "ZN.40 13523 {157} → W5 «ZİNDANLAR» açıldı, eski panel gizli");
    // Nothing has been marked since the Records were made, so a count of 1 also shows that the
    // radar button reported no opening.
    Check(Panels(PanelOpened) == 1, Format("ZN.42 açılışta 4215 {{157, 1}} bir kez ({0})", Panels(PanelOpened)));
    const Engine::Rect place = Judges::ScreenRect(ui->WindowRect());
    Check((ui->WindowRect()->Size() - Vec2{782, 435}).Length() < 0.1f
              && (place.Center() - Engine::Vec2{float(width), float(height)} / 2).Length() < 2,
          "ZN.1 782×435 ortada");
    Inside("pencere");
}

void ZelkW5ZindanTest::Inside(const std::string& what)
{
    const Judges::Texts texts = Judges::TextsIn(*ui->WindowRect());
    Check(texts.Faults.empty(), what + ": yazılar yerinde" + Judges::Named(texts.Faults));
    Check(client->ui->IsOverUi(Judges::ScreenRect(ui->WindowRect()).Center()), what + ": dünyaya tık geçmez (Panels)");
}

Routine ZelkW5ZindanTest::Cards()
{
    const auto rows = ZelkDungeon::EntryRows();
    const auto& cards = ui->Cards;
    // Entering() takes card 3, so fewer than four cards are a failure of their own; the exact
    // number of ten is checked further down.
    if (cards.size() < 4)
        co_return Fail(Format("{0} zindan kartı", cards.size()));
    const auto scene = [](const auto& card) { return card.row.SceneId; };
    std::vector<std::string> faults, scenes;
    bool isFirstSelected = true;
    for (const auto& card : cards) {
        scenes.push_back(std::to_string(card.row.SceneId));
        // Stays true only if the mark of the first card is active and that of each other card is
        // not.
        isFirstSelected &= card.sel->MyNode().Active() == (&card == &cards[0]);
        if (card.name->ShownText() != Shown(uint32_t(card.row.NameTextId))
            || card.level->ShownText() != std::to_string(card.row.MinLevel))
            faults.push_back(card.name->ShownText());
    }
    Check(cards.size() == 10 && rows.size() == 10 && std::ranges::is_sorted(cards, {}, scene),
          "ZN.10 liste TransportType ≠ 0, sahne sırası: " + Base::Join(scenes, "/"));
    // The last card is not selected, so its background serves as the plain one. The selected first
    // card must show the same sprite, which means that selecting may not swap the background.
    const auto isPlain = [&](const auto& card) {
        return card.back->Sprite() && card.back->Sprite() == cards.back().back->Sprite();
    };
    Check(isFirstSelected && ui->SelectedIndex == cards[0].row.TableIndex && std::ranges::all_of(cards, isPlain),
          "satır 0 seçili — QA tur 1: okunur seçim (W5 ince altın kenar + hafif ton, parlak kart zemini yok)");
    Check(faults.empty(), "ZN.14-15 kart adı + en düşük seviye" + Judges::Named(faults));
    const auto* const info = ZelkW5DungeonUi::InfoOf(cards[0].row.TableIndex);
    // Difficulty is counted in halves and limited to 0 to 12: 7 gives 3 full and 1 for
    // DiffEmpty(), while 15 is cut to 12 and gives 6 and 0. Without an info the value is 0, and
    // the check on the fee fails by itself.
    const int32_t halves = info ? std::clamp(info->Difficulty, 0, 12) : 0;
    Check(ui->FeeText() == MoneyText(cards[0].row.Money) && info && ui->SuggestText() == std::to_string(info->Suggest),
          Format("ZN.7-8 «K.Sayısı» {0}, «G.Ücreti» {1}", ui->SuggestText(), ui->FeeText()));
    Check(ui->DiffFull() == halves / 2 && ui->DiffEmpty() == halves % 2 && ui->MoneyFull() == 4,
          Format("ZN.5-6 zorluk {0} → {1} dolu + {2} boş; kazanç 4 dolu", halves, ui->DiffFull(), ui->DiffEmpty()));
    Check(ui->StoryText().size() > 10, "ZN.9 hikâye «" + Short(ui->StoryText()) + "»");
    co_await Shot("liste");

    ownLevel = 30;
    co_await Frames(2);
    // Looks for a card that breaks the rule: the button works exactly when the level is reached,
    // and the level is red exactly when it is not. With ownLevel at 30, a card from level 30 is
    // reached and one from 31 is not. The check also wants cards of both kinds, or the rule would
    // be tried on one side alone.
    const auto wrong = std::ranges::find_if(cards, [](const auto& card) {
        const bool reached = card.row.MinLevel <= ownLevel;
        return card.enter->Interactable() != reached || (card.level->Color() == Engine::Color::Of(175, 38, 32)) == reached;
    });
    const auto tooHigh = std::ranges::count_if(cards, [](const auto& card) { return card.row.MinLevel > ownLevel; });
    Check(wrong == cards.end() && tooHigh > 0 && size_t(tooHigh) < cards.size(),
          Format("ZN.15 / ZN.44 seviye yetmeyen kart: kırmızı seviye, «Giriş» etkisiz ({0})", tooHigh));
    co_await Look("seviye30", /*main*/ false);
    ownLevel = 60;
    co_await Frames(2);
}

Routine ZelkW5ZindanTest::Entering()
{
    const auto& card = ui->Cards.at(3);
    co_await Hands::Click(card.name);
    co_await Frames(1);
    Check(ui->SelectedIndex == card.row.TableIndex && ui->FeeText() == MoneyText(card.row.Money),
          "satıra tık → sol taraf yenilendi (" + Short(card.name->ShownText()) + ")");
    int64_t money = 1;
    // The hook reads money by reference, so the assignment further down changes what the player
    // owns without a new hook.
    ZelkDungeon::Current()->MoneyProvider = [&money] { return money; };
    const auto press = [&]() -> Routine {
        since->Mark();
        co_await Hands::Click(card.enter);
        co_await Frames(1);
    };
    co_await press();
    Check(!ZelkW5Modal::Current && since->ToldKey("25317:ZN.30"), "ZN.30 para yetmiyor → 25317 uyarısı, onay yok");
    money = 100000000;
    // First cancel, then accept. The number of entry orders is compared with the bool itself, so
    // it must be 0 after cancel and 1 after OK; the mark in press() keeps the rounds apart.
    for (const bool enters : {false, true}) {
        co_await press();
        const std::string question = Asked();
        // The question carries the fee, which the bare text does not, so just the first 10 bytes
        // are compared and the amount is looked for separately. An empty beginning would fit any
        // question, hence the test for it.
        const std::string beginning = Shown(92091).substr(0, 10);
        Check(!beginning.empty() && question.starts_with(beginning) && Base::Contains(question, MoneyText(card.row.Money)),
              "ZN.32 onay 92091 «" + Short(question) + "»");
        if (!ZelkW5Modal::Current)
            co_return;
        if (!enters)
            co_await Look("onay", /*main*/ false);
        co_await Hands::Click(enters ? ZelkW5Modal::Current->ok : ZelkW5Modal::Current->cancel);
        co_await Frames(1);
        Check(since->Sent(FMI_CTOS_ER_FUBEN_ENTEY_INFO) == enters && ui->Open(),
              enters ? Format("ZN.33 Tamam → 4696 bir kez ({0})", since->Sent(FMI_CTOS_ER_FUBEN_ENTEY_INFO))
                     : "ZN.34 İptal → hiçbir şey (4696 yok), pencere açık");
    }
    ZelkDungeon::Current()->MoneyProvider = {};
}

Routine ZelkW5ZindanTest::Closing()
{
    const int32_t selected = ui->SelectedIndex;
    struct Way {
        const char* Name;
        std::function<Routine()> Close;
    };
    const Way ways[] = {{"ZN.43 ESC → kapandı (4215 {157, 0} bir kez), sistem menüsü açılmadı",
                         [] { return Routine(Hands::Press(Engine::Key::Escape)); }},
                        {"ZN.2 X → kapandı", [this] { return Routine(Hands::Click(ui->CloseButton)); }},
                        {"ZN.35 13856 {0} → kapandı", [this]() -> Routine {
                             Feed(FMI_STOC_FUBEN_ENTEY_INFO, 0, NoPara, NoPara);
                             co_await Frames(1);
                         }}};
    for (const Way& way : ways) {
        // The first way finds the window still open from Entering(). The other two open it again,
        // which also proves that the selection outlasts a closing.
        if (!ui->Open()) {
            since->Mark();
            co_await Open();
            Check(ui->Open() && ui->SelectedIndex == selected && Panels(PanelOpened) == 1,
                  "yeniden açılış: seçim korundu, 4215 {157, 1} bir kez");
        }
        since->Mark();
        co_await way.Close();
        co_await Engine::Seconds(DungeonSettles);
        // The old and the new window must both be shut with a single report between them. A closed
        // system menu shows that ESC was used up by the window and went no further.
        Check(!ui->Open() && !client->ui->Dungeon->Open() && Panels(PanelClosed) == 1
                  && !UI::ZelkW5SystemMenuUi::Instance->Open(),
              way.Name);
    }
}

Routine ZelkW5ZindanTest::Ask(float seconds)
{
    const auto ask = std::make_shared<Dungeon::ZelkDungeonAsk>();
    ask->Info.Name = "Kaptan";
    ask->Info.SceneId = 38;
    ask->ReceivedAt = Systems::ZelkLink::Now();
    // Receipt and deadline use the same clock, ZelkLink::Now(), so a small value lets the question
    // run out while the test waits.
    ask->Deadline = ask->ReceivedAt + seconds;
    ui->ShowAsk(ask);
    co_await Frames(1);
}

Routine ZelkW5ZindanTest::TeamQuestion()
{
    constexpr float brief = 0.3f, longer = 20;
    co_await Ask(longer);
    const auto question = ZelkW5Modal::Current;
    std::string wanted = Shown(91880);
    // The two %s are filled in turn, the captain and then the scene, with the values that Ask()
    // puts in. The text must hold both, as replace() throws when find() comes back empty-handed.
    for (const std::string& value : {std::string("Kaptan"), UI::ZelkMainHud::SceneName(38, "")})
        wanted.replace(wanted.find("%s"), 2, value);
    Check(question && question->cancel && Asked() == wanted, "ZN.60 takım sorusu 91880 «" + Short(Asked()) + "»");
    Check(question && question->MyNode().Find<UI::ZelkW5NoEnterOk>() && ui->AskModalShown(),
          "QA tur 1: takım sorusu yalnız tıkla (Enter kabul etmez)");
    co_await Shot("takim_sorusu");
    if (!question)
        co_return;
    co_await Hands::Click(question->cancel);
    co_await Frames(1);
    Check(!ZelkW5Modal::Current && !ui->AskShown, "ZN.62 İptal → kutu kapandı");
    co_await Ask(brief);
    // Read one frame after the asking, while the 0.3 seconds still run. The wait of 0.6 seconds
    // then passes the deadline.
    const bool shown = ui->AskModalShown();
    co_await Engine::Seconds(2 * brief);
    Check(shown && !ZelkW5Modal::Current && !ui->AskShown, "ZN.63 süre doldu → kutu sessizce kapandı");

    // Another box comes first, so the question waits behind it and runs out there. That may
    // neither close the other box nor bring up the question once the other is finished.
    ZelkW5Modal::Show(ui->Scaled, {.message = Engine::Ui::Markup("?"), .okText = Shown(1333), .cancelText = Shown(1334)});
    const auto other = ZelkW5Modal::Current;
    co_await Ask(brief);
    co_await Engine::Seconds(2 * brief);
    Check(other && ZelkW5Modal::Current == other && !ui->AskModalShown(),
          "QA tur 1: kuyruktaki soru süresi dolunca öteki kutu kapanmadı");
    if (other)
        other->Finish(false);
    co_await Frames(2);
    Check(!ZelkW5Modal::Current, "kuyruktan sırası gelen, süresi dolmuş soru gösterilmeden düştü");
}

Routine ZelkW5ZindanTest::Accepting()
{
    co_await Open();
    client->ui->Rank->Toggle();
    co_await Engine::Seconds(DungeonSettles);
    const auto ranks = UI::ZelkW5RankUi::Instance;
    const bool both = ui->Open() || (ranks && ranks->Open());
    co_await Ask(20);
    // Marked after the windows are opened and the question is asked, so the closing report and the
    // reply both stem from the click on OK.
    since->Mark();
    if (ZelkW5Modal::Current)
        co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Engine::Seconds(DungeonSettles);
    const auto* const answer = since->LastSent(FMI_CTOS_ER_REPLYTO_FUBEN);
    const auto* const last = since->sent.empty() ? nullptr : since->sent.back().As<Net::CmdRaw>();
    // The reply must be the newest command recorded, which proves that the closing report went out
    // before it.
    Check(answer && last == answer && Panels(PanelClosed) == 1,
          "ZN.61 Tamam: önce pencereler kapanır (4215 {157, 0}), sonra 4757");
    Check(both && !ui->Open() && (!ranks || !ranks->Open()) && !UI::ZelkW5SystemMenuUi::Instance->Open(),
          "ZN.61 / KARAR 7 Tamam → bütün ikincil pencereler kapandı (zindan + sıralama), sistem menüsü açılmadı");
}

Routine ZelkW5ZindanTest::Live()
{
    constexpr uint32_t keeper = 649860;
    // Fits a place such as @(120,-45) and yields its two whole numbers, so ParseFloat() below gets
    // digits to read.
    static const Base::Regex spot(R"(@\((-?\d+),(-?\d+)\))");
    const auto season = Talvor::ZelkTalvorEvents::Get();
    if (season)
        undo.Set(season->DungeonsOff, true);    // the cards, not the season's own window
    const int32_t scene = client->SceneId;
    const Vec2 place = Here();
    co_await Goto(31);
    // Separate Records take the reply to the chat command. since is not marked anywhere in this
    // routine, so its totals at the end span both rounds: two openings, two closings and no entry
    // order.
    Records asked(*this);
    co_await asked.Ask(".findnpc NanGongFu", "'NanGongFu'");
    const auto found = spot.Find(asked.answer);
    Check(found && Base::Contains(asked.answer, Game::ZelkTexts::ByKey("NPC_WUJUN_NANGONGFU_001")),
          ".findnpc yanıtı: «" + asked.answer + "»");
    if (!found)
        co_return;
    co_await Tp({Base::ParseFloat(found->Groups[1]).value() + 3, Base::ParseFloat(found->Groups[2]).value()});
    // The first round closes with the X and the second with ESC. The picture, the look at the
    // texts and the selection of a card belong to the first alone.
    for (const bool byKey : {false, true}) {
        co_await NpcTalk::Choose(*this, {keeper}, "Zindan");
        co_await WaitFor([this] { return ui->Open(); }, 10, "canlı: 13523 {157} → W5 «ZİNDANLAR» açıldı");
        co_await Engine::Seconds(1);
        if (!ui->Open())
            co_return;
        Check(ui->Cards.size() == ZelkDungeon::EntryRows().size(),
              Format("canlı: 13523 {{157}} → W5 «ZİNDANLAR» açıldı, {0} zindan", ui->Cards.size()));
        if (!byKey) {
            co_await Shot("canli");
            Inside("canlı pencere");
            const auto& card = ui->Cards.at(3);
            co_await Hands::Click(card.name);
            co_await Frames(1);
            Check(ui->SelectedIndex == card.row.TableIndex, "canlı: satır seçildi (sol taraf yenilendi)");
        }
        co_await (byKey ? Routine(Hands::Press(Engine::Key::Escape)) : Routine(Hands::Click(ui->CloseButton)));
        co_await Engine::Seconds(1);
        Check(!ui->Open(), byKey ? "canlı: ikinci açılış → ESC kapattı" : "canlı: X → kapandı, zindana girilmedi");
    }
    Check(Panels(PanelOpened) == 2 && Panels(PanelClosed) == 2 && since->Sent(FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 0,
          "canlı: 4215 açılış / kapanış çiftli, 4696 hiç gitmedi (zindana girilmedi)");
    co_await Goto(scene);
    co_await Tp(place);
}

}

}
