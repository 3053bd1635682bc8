#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Trade/ZelkShopUi.h"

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

Routine ZelkQuestPathTest::Visit(Quest quest)
{
    constexpr double longestWay = 240;
    const std::string before = StateOf(quest->Id);
    co_await FollowLink(quest);
    co_await WaitFor([&] { return Talks() || Trades() || StateOf(quest->Id) != before; }, longestWay,
                     "hedefe varış: " + Short(quest->CurrentStepText(), 40));
    if (Talks())
        co_await HearOut(quest);
    if (Trades())
        co_await Buy(quest);
}

/// A film may hide the tracker for some seconds.
Routine ZelkQuestPathTest::FollowLink(Quest quest)
{
    constexpr int32_t mostTries = 6;
    int32_t clicked = 0;
    const auto heard = UI::ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t id) { clicked = id; });
    for (int32_t i = 0; i < mostTries && clicked != quest->Id; i++) {
        if (i > 0)
            co_await Seconds(1.5);
        if (const std::optional<Vec2> link = client->ui->MainHud->QuestTrace->LinkPoint(quest->Id))
            co_await Hands::Click(*link);
    }
    Check(clicked == quest->Id, Format("izleyicinin bağlantısı tıklandı (görev {0}, gelen {1})", quest->Id, clicked));
    if (clicked != quest->Id)
        co_await Shot("tiklama");
}

/// To the end of the talk, with the answers that have to do with the quest.
Routine ZelkQuestPathTest::HearOut(Quest quest)
{
    constexpr int32_t mostAnswers = 16;
    const auto dialog = client->ui->Dialog;
    const auto ui = ZelkW5DialogUi::Instance;
    std::set<std::string> given;
    for (int32_t answers = 0; answers < mostAnswers; answers++) {
        co_await Await([&] { return !ui->FilmOpen() || ui->Phase == ZelkW5DialogUi::FilmPhase::Shown; }, 5);
        co_await Seconds(0.35);
        if (!dialog->IsOpen() || Options().empty())
            break;
        const std::string who = dialog->CurrentTitle();
        CheckText("diyalog " + who, dialog->CurrentText());
        for (const ZelkW5DialogUi::Row& row : Options())
            CheckText("seçenek " + who, row.label->ShownText());
        Check(!dialog->CurrentText().empty(), who + ": " + Short(dialog->CurrentText()));

        const int32_t pages = dialog->Pages, ends = dialog->Ends;
        size_t row = 0;
        const std::string text = ChooseAnswer(*quest, given, row);
        given.insert(text);
        co_await Hands::Click(Options()[row].rect);
        co_await Await([&] { return dialog->Pages > pages || dialog->Ends > ends || !dialog->IsOpen(); }, 6);
        if (dialog->Pages == pages && dialog->Ends == ends && dialog->IsOpen()) {
            Fail(Format("'{0}' seçenek '{1}' tıklandı, sunucudan yeni sayfa/bitiş gelmedi", who, text));
            co_await Shot("diyalog_cevapsiz");
            break;
        }
    }
    if (dialog->IsOpen())
        dialog->CloseByUser();
    co_await WaitFor([this] { return !Talks(); }, 10, "diyaloğun kapanması");
}

/// The one that names the quest, else one that offers any, else the first that wasn't given yet.
std::string ZelkQuestPathTest::ChooseAnswer(const Quests::ZelkQuest& quest, const std::set<std::string>& given, size_t& row) const
{
    constexpr uint32_t questMark = 9369;
    std::vector<std::string> texts;
    for (const ZelkW5DialogUi::Row& option : Options())
        texts.push_back(Judges::Shown(*option.label));
    for (const std::string& wanted : {quest.Name(), Game::ZelkTexts::Get(questMark)})
        for (row = 0; row < texts.size() && !wanted.empty(); row++)
            if (texts[row].find(wanted) != std::string::npos)
                return texts[row];
    const auto fresh = std::ranges::find_if(texts, [&](const std::string& text) { return !given.contains(text); });
    row = fresh == texts.end() ? 0 : size_t(fresh - texts.begin());
    return texts[row];
}

/// What the step names, until it is done.
Routine ZelkQuestPathTest::Buy(Quest quest)
{
    constexpr int32_t most = 10;
    const auto inventory = ZelkInventory::Instance;
    const int32_t step = quest->CurrentStep();
    const std::string text = quest->CurrentStepText();
    const auto& goods = inventory->Shop->Rows;
    const auto wanted = std::ranges::find_if(
        goods, [&](const Items::ZelkShopRow& row) { return text.find(Items::ZelkItemDb::Name(row.ItemId)) != text.npos; });
    if (wanted == goods.end())
        Fail("tezgâhta yok: " + Short(text));
    else
        for (int32_t i = 0; i < most && quest->CurrentStep() == step; i++) {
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
