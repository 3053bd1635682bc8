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
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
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
using Protocol::Game::NoPara;
using UI::ZelkW5DungeonUi;
using UI::ZelkW5Modal;

namespace {

constexpr uint16_t Panel = ZelkDungeon::EntryPanel, Opened = 1, Closed = 0;
constexpr float Settling = 0.5f;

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
    static std::string Asked() { return ZelkW5Modal::Current ? ZelkW5Modal::Current->text->ShownText() : ""; }
    int32_t Panels(uint16_t state) const;    // how often the server was told

    Engine::Ref<ZelkW5DungeonUi> ui;
    std::unique_ptr<Records> since;
};

const Scenario::Entry<ZelkW5ZindanTest>
    entry({.Switch = "-zelkW5ZindanTest",
           .Tag = "[W5-ZINDAN-TEST]",
           .Kind = ScenarioKind::Offline,
           .LiveSwitch = "-zelkUser",
           .World = {.Place = {454, 763}, .Crid = 0x7EEC5517, .Detail = "çevrimdışı zindan testi"},
           .Form = ReportForm::Lines,
           .Files = "ui_zindan_",
           .FilesNameLanguage = true,
           .CountsGlyphs = true});

int32_t level = 60;

std::string Said(uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Shown(); }
std::string Money(int64_t copper) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::MoneyJyt(copper)).Shown(); }

Routine ZelkW5ZindanTest::Steps()
{
    co_await Await([] { return ZelkW5DungeonUi::Instance && Systems::ZelkSystems::Modules(); }, 10);
    ui = ZelkW5DungeonUi::Instance;
    Check(ui && client->ui->Dungeon && client->ui->Dungeon->SkinShow, "W5 zindan + eski pencere kancaları");
    if (!ui)
        co_return;
    since = std::make_unique<Records>(*this);
    if (Engine::Application::HasArgument("-zelkUser"))
        co_return co_await Live();
    Systems::ZelkSystems::Modules()->Link.InWorld = true;
    undo.Set(ZelkW5DungeonUi::LevelHook, [] { return level; });
    undo.Keep(ZelkDungeon::Current()->MoneyProvider);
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
    co_await Engine::Seconds(Settling);
}

int32_t ZelkW5ZindanTest::Panels(uint16_t state) const
{
    return int32_t(std::ranges::count_if(since->sent, [=](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        return raw && raw->Cmd == FMI_CTOS_ER_PANELSTATE && raw->P1 == Panel && raw->P2 == state;
    }));
}

Routine ZelkW5ZindanTest::Opening()
{
    co_await Open();
    Check(ui->OldOpen() && client->ui->Dungeon->Open() && !client->ui->Dungeon->Win->MyNode().Active() && Panels(Opened) == 1,
          "13523 {157} → «ZİNDANLAR» açıldı, eski panel gizli, 4215 {157, 1} bir kez");
    const Engine::Rect place = Judges::ScreenRect(ui->WindowRect());
    Check((ui->WindowRect()->Size() - ZelkW5DungeonUi::M::Win).Length() < 0.1f
              && (place.Center() - Engine::Vec2{float(width), float(height)} / 2).Length() < 2,
          "782 × 435, ortada: " + Judges::Text(place));
    const Judges::Texts texts = Judges::TextsIn(*ui->WindowRect());
    Check(texts.Faults.empty() && client->ui->IsOverUi(place.Center()),
          "yazılar yerinde, dünyaya tık geçmez" + Judges::Named(texts.Faults));
}

Routine ZelkW5ZindanTest::Cards()
{
    const auto rows = ZelkDungeon::EntryRows();
    const auto& cards = ui->Cards;
    if (cards.size() < 4)
        co_return Fail(Format("{0} zindan kartı", cards.size()));
    const auto scene = [](const auto& card) { return card.row.SceneId; };
    std::vector<std::string> faults;
    for (const auto& card : cards)
        if (card.name->ShownText() != Said(uint32_t(card.row.NameTextId))
            || card.level->ShownText() != std::to_string(card.row.MinLevel)
            || card.sel->MyNode().Active() != (&card == &cards[0]))
            faults.push_back(card.name->ShownText());
    Check(cards.size() == rows.size() && std::ranges::is_sorted(cards, {}, scene) && faults.empty(),
          Format("{0} kart, sahne sırasıyla, ilki seçili; adı ve en düşük seviyesi", cards.size()) + Judges::Named(faults));
    const auto* const info = ZelkW5DungeonUi::InfoOf(cards[0].row.TableIndex);
    const int32_t halves = info ? std::clamp(info->Difficulty, 0, 12) : 0;
    Check(ui->SelectedIndex == cards[0].row.TableIndex && ui->FeeText() == Money(cards[0].row.Money) && info
              && ui->SuggestText() == std::to_string(info->Suggest) && ui->DiffFull() == halves / 2
              && ui->DiffEmpty() == halves % 2 && ui->MoneyFull() == 4 && ui->StoryText().size() > 10,
          Format("sol taraf: kişi {0}, ücret {1}, zorluk {2} + {3}", ui->SuggestText(), ui->FeeText(), ui->DiffFull(),
                 ui->DiffEmpty()));
    co_await Shot("liste");

    level = 30;
    co_await Frames(2);
    const auto wrong = std::ranges::find_if(cards, [](const auto& card) {
        const bool reached = card.row.MinLevel <= level;
        return card.enter->Interactable() != reached || (card.level->Color() == ZelkW5DungeonUi::LowCol) == reached;
    });
    const auto tooHigh = std::ranges::count_if(cards, [](const auto& card) { return card.row.MinLevel > level; });
    Check(wrong == cards.end() && tooHigh > 0 && size_t(tooHigh) < cards.size(),
          Format("sv 30: {0} kartın seviyesi kırmızı, girişi etkisiz", tooHigh));
    co_await Shot("seviye30");
    level = 60;
    co_await Frames(2);
}

Routine ZelkW5ZindanTest::Entering()
{
    const auto& card = ui->Cards.at(3);
    co_await Hands::Click(card.name);
    co_await Frames(1);
    Check(ui->SelectedIndex == card.row.TableIndex && ui->FeeText() == Money(card.row.Money), "karta tık → sol taraf yenilendi");
    int64_t money = 1;
    ZelkDungeon::Current()->MoneyProvider = [&money] { return money; };
    const auto press = [&]() -> Routine {
        since->Mark();
        co_await Hands::Click(card.enter);
        co_await Frames(1);
    };
    co_await press();
    Check(!ZelkW5Modal::Current && since->ToldKey("25317:ZN.30"), "para yetmiyor → 25317 uyarısı, onay yok");
    money = 100000000;
    for (const bool enters : {false, true}) {
        co_await press();
        const std::string question = Asked();
        Check(Base::Contains(question, Money(card.row.Money)), "onay 92091 «" + Short(question) + "»");
        if (!ZelkW5Modal::Current)
            co_return;
        if (!enters)
            co_await Shot("onay");
        co_await Hands::Click(enters ? ZelkW5Modal::Current->ok : ZelkW5Modal::Current->cancel);
        co_await Frames(1);
        Check(since->Sent(FMI_CTOS_ER_FUBEN_ENTEY_INFO) == enters && ui->Open(),
              enters ? "Tamam → 4696 bir kez" : "İptal → 4696 yok, pencere açık");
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
    const Way ways[] = {{"ESC", [] { return Routine(Hands::Press(Engine::Key::Escape)); }},
                        {"X", [this] { return Routine(Hands::Click(ui->CloseButton)); }},
                        {"13856 {0}", [this]() -> Routine {
                             Feed(FMI_STOC_FUBEN_ENTEY_INFO, 0, NoPara, NoPara);
                             co_await Frames(1);
                         }}};
    for (const Way& way : ways) {
        if (!ui->Open())
            co_await Open();
        const bool kept = ui->SelectedIndex == selected;
        since->Mark();
        co_await way.Close();
        co_await Engine::Seconds(Settling);
        Check(kept && !ui->Open() && !client->ui->Dungeon->Open() && Panels(Closed) == 1
                  && !UI::ZelkW5SystemMenuUi::Instance->Open(),
              Format("{0} → kapandı, 4215 {{157, 0}} bir kez; seçim korunmuştu", way.Name));
    }
}

Routine ZelkW5ZindanTest::Ask(float seconds)
{
    const auto ask = std::make_shared<Dungeon::ZelkDungeonAsk>();
    ask->Info.Name = "Kaptan";
    ask->Info.SceneId = 38;
    ask->ReceivedAt = Systems::ZelkLink::Now();
    ask->Deadline = ask->ReceivedAt + seconds;
    ui->ShowAsk(ask);
    co_await Frames(1);
}

Routine ZelkW5ZindanTest::TeamQuestion()
{
    constexpr float brief = 0.3f, longer = 20;
    co_await Ask(longer);
    const auto question = ZelkW5Modal::Current;
    Check(question && Base::Contains(Asked(), "Kaptan") && Base::Contains(Asked(), UI::ZelkMainHud::SceneName(38, "?"))
              && question->cancel && question->MyNode().Find<UI::ZelkW5NoEnterOk>() && ui->AskModalShown(),
          "takım sorusu, Enter kabul etmez: «" + Short(Asked()) + "»");
    co_await Shot("takim_sorusu");
    if (!question)
        co_return;
    co_await Hands::Click(question->cancel);
    co_await Frames(1);
    Check(!ZelkW5Modal::Current && !ui->AskShown, "İptal → kutu kapandı");
    co_await Ask(brief);
    const bool shown = ui->AskModalShown();
    co_await Engine::Seconds(2 * brief);
    Check(shown && !ZelkW5Modal::Current && !ui->AskShown, "süre doldu → kutu sessizce kapandı");

    ZelkW5Modal::Show(ui->Scaled, {.message = Engine::Ui::Markup("?"), .okText = Said(1333), .cancelText = Said(1334)});
    const auto other = ZelkW5Modal::Current;
    co_await Ask(brief);
    co_await Engine::Seconds(2 * brief);
    const bool stays = other && ZelkW5Modal::Current == other && !ui->AskModalShown();
    if (other)
        other->Finish(false);
    co_await Frames(2);
    Check(stays && !ZelkW5Modal::Current, "sırada bekleyen sorunun süresi doldu → öteki kutu kaldı, soru gösterilmedi");
}

Routine ZelkW5ZindanTest::Accepting()
{
    co_await Open();
    client->ui->Rank->Toggle();
    co_await Engine::Seconds(Settling);
    const auto ranks = UI::ZelkW5RankUi::Instance;
    const bool both = ui->Open() || (ranks && ranks->Open());
    co_await Ask(20);
    since->Mark();
    if (ZelkW5Modal::Current)
        co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Engine::Seconds(Settling);
    const auto* const answer = since->LastSent(FMI_CTOS_ER_REPLYTO_FUBEN);
    const auto* const last = since->sent.empty() ? nullptr : since->sent.back().As<Net::CmdRaw>();
    Check(both && answer && last == answer && !ui->Open() && (!ranks || !ranks->Open())
              && !UI::ZelkW5SystemMenuUi::Instance->Open(),
          "Tamam: önce pencereler kapandı, sonra 4757");
}

Routine ZelkW5ZindanTest::Live()
{
    constexpr uint32_t keeper = 30729;
    constexpr Vec2 place{232, 102};
    const auto season = Talvor::ZelkTalvorEvents::Get();
    if (season)
        undo.Set(season->DungeonsOff, true);    // the cards, not the season's own window
    co_await Goto(31);
    co_await Tp(place + Vec2{2, 2});
    for (const bool byKey : {false, true}) {
        co_await NpcTalk::Choose(*this, {keeper}, "Zindan");
        co_await WaitFor([this] { return ui->Open(); }, 10, "13523 {157} → «ZİNDANLAR» açıldı");
        co_await Engine::Seconds(1);
        if (!ui->Open())
            co_return;
        Check(ui->Cards.size() == ZelkDungeon::EntryRows().size(), Format("canlı: {0} zindan", ui->Cards.size()));
        if (!byKey)
            co_await Shot("canli");
        co_await (byKey ? Routine(Hands::Press(Engine::Key::Escape)) : Routine(Hands::Click(ui->CloseButton)));
        co_await Engine::Seconds(1);
        Check(!ui->Open(), byKey ? "canlı: ESC → kapandı" : "canlı: X → kapandı");
    }
    Check(Panels(Opened) == 2 && Panels(Closed) == 2 && since->Sent(FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 0,
          "canlı: 4215 açılış / kapanış çiftli, zindana girilmedi");
}

}

}
