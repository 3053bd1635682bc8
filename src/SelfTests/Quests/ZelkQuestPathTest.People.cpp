#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkInventory;
using UI::ZelkW5DialogUi;

namespace {

const std::vector<ZelkW5DialogUi::Row>& Options()
{
    const auto ui = ZelkW5DialogUi::Instance;
    return ui->FilmOpen() ? ui->FilmRows() : ui->Rows();
}

bool Trades() { return ZelkInventory::Instance->Shop != nullptr; }

}

bool ZelkQuestPathTest::Talks() const { return client->ui->Dialog->IsOpen() || ZelkW5DialogUi::Instance->FilmOpen(); }

/// The way there begins at the tracker for the first steps, and in the quest log for the others.
Routine ZelkQuestPathTest::Talk(Quest m)
{
    constexpr double longestWay = 240;
    constexpr float near = 25;
    const auto goal = *m->TryGetGoal();
    const std::string before = State(m->Id);
    co_await FastTravel(goal.Scene, {goal.X, goal.Z}, near);
    if (m->CurrentStep() == 0)
        co_await FollowTracker(m);
    else
        co_await OpenQuestWindowAndGo(m);
    const auto walkOn = [m] {
        std::string message;
        UI::ZelkQuestUi::GoToQuest(m.get(), message);
    };
    co_await OnTheWay([&] { return Talks() || Trades() || State(m->Id) != before; }, walkOn, longestWay,
                      Format("hedefe varış: ({0}, {1})", goal.X, goal.Z));
    if (Talks()) {
        Step("varış → diyalog kendiliğinden açıldı: " + client->ui->Dialog->CurrentTitle());
        co_await RunDialog(m);
    }
    if (Trades())
        co_await Buy(m);
}

/// A film may hide the tracker for some seconds.
Routine ZelkQuestPathTest::FollowTracker(Quest m)
{
    constexpr int32_t mostTries = 6;
    int32_t clicked = 0;
    const auto heard = UI::ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t id) { clicked = id; });
    for (int32_t i = 0; i < mostTries && clicked != m->Id; i++) {
        if (i > 0)
            co_await Seconds(1.5);
        if (const std::optional<Vec2> link = client->ui->MainHud->QuestTrace->LinkPoint(m->Id))
            co_await Hands::Click(*link);
    }
    Check(clicked == m->Id, Format("izleyicinin bağlantısı tıklandı (görev {0}, gelen {1})", m->Id, clicked));
    if (clicked != m->Id)
        co_await Shot("tiklama");
}

Routine ZelkQuestPathTest::OpenQuestWindowAndGo(Quest m)
{
    const auto log = client->ui->Quests;
    const std::string step = Format("{0}:{1}", m->Id, m->CurrentStep());
    co_await Await([] { return !UI::ZelkW5MovieScreenUi::Instance->Shown; }, 5);    // windows hide behind a film
    if (!log->Open())
        co_await Hands::Press(Engine::Key::Q);
    co_await Await([log] { return log->Open(); }, 2);
    if (!log->Open()) {
        co_await Issue("pencere", "Q", "Q tuşu görev penceresini açmadı");
        log->Toggle();
    }
    co_await Seconds(0.5);
    if (const auto row = log->RowRect(m->Id))
        co_await Hands::Click(row);
    else
        co_await Issue("pencere", Format("satir{0}", m->Id),
                       Format("görev penceresinde {0} satırı yok ({1})", m->Id, Short(log->RowsText(), 200)));
    co_await Frames(2);
    if (log->Selected != m->Id)
        log->Select(m->Id);
    co_await Engine::NextFrame();
    const std::string before = std::exchange(log->LastGo, "");
    if (const auto point = log->CurrentLink < 0 ? std::nullopt : log->LinkPoint(log->CurrentLink))
        co_await Hands::Click(*point);
    else
        co_await Issue("npcye_git", step,
                       Format("adımda konum işareti var ama ayrıntıda bağlantı yok: {0} adım {1} (TryGetGoal {2}, bağlantı {3})",
                              m->Id, m->CurrentStep(), m->TryGetGoal().has_value(), log->CurrentLink));
    if (log->LastGo.empty())
        co_await Issue("baglanti", step, "görev bağlantısına tıklanamadı");
    else
        Step("görev penceresi → konum bağlantısı: " + log->LastGo);
    if (log->Open())
        log->Toggle();
    else if (!Talks())    // he may stand right there
        co_await Issue("pencere", "kapandi", "bağlantı tıkından sonra görev penceresi kapandı (orijinal açık bırakır)");
}

/// To the end of the talk, with the answers that have to do with the quest.
Routine ZelkQuestPathTest::RunDialog(Quest m)
{
    constexpr int32_t mostAnswers = 16;
    const auto dialog = client->ui->Dialog;
    const auto ui = ZelkW5DialogUi::Instance;
    const std::string who = dialog->CurrentTitle();
    std::set<std::string> given;
    int32_t answered = 0;
    for (; answered < mostAnswers; answered++) {
        co_await Await([&] { return !ui->FilmOpen() || ui->Phase == ZelkW5DialogUi::FilmPhase::Shown; }, 5);
        co_await Seconds(0.35);
        if (!dialog->IsOpen() || Options().empty())
            break;
        const std::string body = Short(dialog->CurrentText(), 90);
        std::vector<std::string> texts;
        for (const ZelkW5DialogUi::Row& option : Options())
            texts.push_back(Judges::Shown(*option.label));
        if (body.empty())
            co_await Issue("metin", "dlgbos" + who, "'" + who + "' diyaloğu boş (metin ve seçenek yok)");
        if (dialog->TextOverlapsOptions || dialog->OverlapsHudFrames)
            co_await Issue("diyalog_duzen", who,
                           Format("'{0}' diyalog düzeni: metin seçeneklerle çakışıyor {1}, HUD çerçevesiyle {2}", who,
                                  dialog->TextOverlapsOptions, dialog->OverlapsHudFrames));
        const size_t pick = ChooseAnswer(*m, given);
        given.insert(texts[pick]);
        if (answered == 0)
            Step(Format("diyalog '{0}': \"{1}\" seçenekler [{2}] → {3}", who, body, Base::Join(texts, " | "), pick));
        const int32_t pages = dialog->Pages, ends = dialog->Ends;
        const auto isAnswered = [&] { return dialog->Pages > pages || dialog->Ends > ends || !dialog->IsOpen(); };
        co_await Hands::Click(Options()[pick].rect);
        co_await Await(isAnswered, 6);
        if (!isAnswered()) {
            co_await Issue("diyalog_cevapsiz", Format("{0}{1}", who, pick),
                           Format("'{0}' seçenek {1} tıklandı, sunucudan yeni sayfa/bitiş gelmedi", who, pick));
            break;
        }
    }
    if (dialog->IsOpen())
        dialog->CloseByUser();
    co_await WaitFor([this] { return !Talks(); }, 10, "diyalog kapandı");
    if (const auto guides = UI::ZelkW5SvGuides::Instance; guides && guides->ItemTipShown())    // what was given lies ready
        if (const auto ok = Eyes::FindText("ONAYLA"))
            co_await Hands::Click(ok);
    Step(Format("diyalog '{0}' bitti ({1} sayfa) → {2}", who, answered, State(m->Id)));
    co_await CloseNpcPanels(who);
}

/// Some people open their depot while they talk.
Routine ZelkQuestPathTest::CloseNpcPanels(std::string who)
{
    const auto skin = UI::ZelkW5DepotUi::Instance;
    auto* const depot = UI::ZelkDepotUi::Depot();
    const auto isOpen = [&] { return (skin && skin->Open()) || client->ui->Depot->Open() || (depot && depot->IsOpen()); };
    if (!isOpen())
        co_return;
    if (skin && skin->Open())
        co_await Hands::Click(skin->WindowRect->MyNode().Name + "/Kapat");
    co_await Await([&] { return !isOpen(); }, 3);
    if (isOpen()) {
        co_await Issue("depo_kapanmadi", who,
                       "'" + who + "' sonrası açılan depo penceresi kapat düğmesiyle kapanmadı → kod yoluyla");
        client->ui->Depot->CloseWindow();
    }
    Step(Format("'{0}' diyaloğunun açtığı depo penceresi kapatıldı (depo oturumu {1})", who,
                depot && depot->IsOpen() ? "AÇIK" : "kapalı"));
}

/// The one that names the quest, else one that offers any, else the first that wasn't given yet.
size_t ZelkQuestPathTest::ChooseAnswer(const Quests::ZelkQuest& quest, const std::set<std::string>& given) const
{
    constexpr uint32_t questMark = 9369;
    std::vector<std::string> texts;
    for (const ZelkW5DialogUi::Row& option : Options())
        texts.push_back(Judges::Shown(*option.label));
    for (const std::string& wanted : {quest.Name(), Game::ZelkTexts::Get(questMark)})
        for (size_t row = 0; row < texts.size() && !wanted.empty(); row++)
            if (texts[row].find(wanted) != std::string::npos)
                return row;
    const auto fresh = std::ranges::find_if(texts, [&](const std::string& text) { return !given.contains(text); });
    return fresh == texts.end() ? 0 : size_t(fresh - texts.begin());
}

/// What the step names, until it is done.
Routine ZelkQuestPathTest::Buy(Quest m)
{
    constexpr int32_t most = 10;
    const auto inventory = ZelkInventory::Instance;
    const int32_t step = m->CurrentStep();
    const std::string text = m->CurrentStepText();
    const auto& goods = inventory->Shop->Rows;
    const auto wanted = std::ranges::find_if(
        goods, [&](const Items::ZelkShopRow& row) { return text.find(Items::ZelkItemDb::Name(row.ItemId)) != text.npos; });
    if (wanted == goods.end())
        Fail("tezgâhta yok: " + Short(text));
    else
        for (int32_t i = 0; i < most && m->CurrentStep() == step; i++) {
            const int32_t before = inventory->BuysOk;
            UI::ZelkShopUi::Instance->QuickBuy(&*wanted);
            co_await WaitFor([&] { return inventory->BuysOk > before; }, 5, "alım: " + Items::ZelkItemDb::Name(wanted->ItemId));
            co_await Seconds(1.2);    // for the quest's count
        }
    inventory->CloseShop();
    co_await WaitFor([] { return !Trades(); }, 5, "dükkânın kapanması");
    client->ui->Items->HideBag();    // it has opened with the shop, over the tracker
}

}
