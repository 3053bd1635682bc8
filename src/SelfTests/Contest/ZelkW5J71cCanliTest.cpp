#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::DgItem;
using UI::DgState;
using UI::ZelkW5DungeonsWin;
using UI::ZelkW5DungeonUi;
using UI::ZelkW5Modal;
namespace FmiCmd = Protocol::Game::FmiCmd;
namespace Model = UI::ZelkW5DungeonsModel;

/// The window of dungeons beside what the server counts, before and after an entry.
class ZelkW5J71cCanliTest final : public Scenario {
    Routine Steps() override;
    Routine OpenPanel();
    void CheckCards();
    Routine Enter(DgItem dungeon);

    static ZelkTalvorEvents& M() { return *ZelkTalvorEvents::Get(); }
    static ZelkW5DungeonUi& Ui() { return *ZelkW5DungeonUi::Instance; }
    static ZelkW5DungeonsWin& Window() { return *Ui().Modern; }
};

namespace {

const Scenario::Entry<ZelkW5J71cCanliTest>
    entry({.Switch = "-zelkW5J71cCanli", .Tag = "[W5-J71c-CANLI]", .Form = ReportForm::Lines, .Files = "j71ccanli_"});

}

Routine ZelkW5J71cCanliTest::Steps()
{
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().DungeonsOn(); }, 25, "14915 kendiliğinden geldi");
    if (!ZelkTalvorEvents::Get() || !M().DungeonsOn())
        co_return;
    co_await EnsureLevel(40);
    Chat(".resetfbtime");
    co_await OpenPanel();
    if (!Ui().ModernOpen())
        co_return;
    CheckCards();
    co_await Shot("panel");
    const auto open =
        std::ranges::find_if(Window().Items, [](const DgItem& each) { return each.State == DgState::Open && each.SoloOk(); });
    if (open == Window().Items.end())
        co_return Fail("tek girilebilen zindan yok");
    co_await Enter(*open);
}

Routine ZelkW5J71cCanliTest::OpenPanel()
{
    const int32_t version = M().DungeonsVersion;
    const Records since(*this);
    client->ui->Dungeon->Toggle();
    co_await WaitFor([&] { return M().DungeonsVersion > version && Ui().ModernOpen(); }, 6,
                     "panel → MODERN Zindanlar, 14915 tazelendi");
    co_await Seconds(0.6);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, 157) == 1, "4215 {157, 1} bir kez");
}

void ZelkW5J71cCanliTest::CheckCards()
{
    const int32_t level = Ui().CurrentLevel();
    std::vector<std::string> wrong;
    for (const auto& card : Window().Cards()) {
        const auto row = M().TryDungeon(uint16_t(card.item.Scene));
        const bool isLocked = card.item.State == DgState::Locked;
        const std::string chip = card.chipR->MyNode().Active() ? card.chip->Text() : "";
        if (!row || isLocked != (level < card.item.MinLevel)
            || chip != (isLocked ? "" : UI::ZelkW5Ui::Up(Model::Chip(row->Today, row->Limit))) || card.item.Fee != row->Fee)
            wrong.push_back(Format("{0} «{1}»", card.item.Scene, chip));
    }
    Check(wrong.empty() && Window().Cards().size() == Dungeon::ZelkDungeon::EntryRows().size()
              && Window().HeaderInfo().ends_with(Model::T("HEAD_LEFT", Model::TotalLeft(Window().Items))),
          Format("{0} kart 14915 ile aynı {1}; «{2}»", Window().Cards().size(), Base::Join(wrong, ", "), Window().HeaderInfo()));
}

Routine ZelkW5J71cCanliTest::Enter(DgItem dungeon)
{
    const int32_t home = client->SceneId;
    Window().Select(dungeon.Key);
    co_await Seconds(0.4);
    co_await Hands::Click(Window().SoloButton);
    co_await Seconds(0.4);
    Check(ZelkW5Modal::IsOpen()
              && Base::Contains(ZelkW5Modal::Current->text->Text(),
                                std::string(Base::Trim(UI::ZelkNoticeOut::MoneyJyt(dungeon.Fee)))),
          "Tek gir → onay, " + dungeon.Name);
    if (!ZelkW5Modal::IsOpen())
        co_return;
    co_await Shot("onay");
    const Records since(*this);
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await WaitFor([&] { return client->SceneId == dungeon.Scene && InWorld() && !Ui().Open(); }, 40,
                     Format("4696 → sahne {0}, pencere kapandı", dungeon.Scene));
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 1, "4696 bir kez");
    co_await WaitFor([&] { return M().TryDungeon(uint16_t(dungeon.Scene))->Today == dungeon.Today + 1; }, 15,
                     Format("14915 itmesi: bugün {0} → {1}", dungeon.Today, dungeon.Today + 1));
    co_await Seconds(1);
    Chat(".fbleave");
    co_await WaitFor([&] { return client->SceneId == home && InWorld(); }, 45, ".fbleave");
    co_await Seconds(2);
    co_await OpenPanel();
    CheckCards();
    Window().Select(dungeon.Key);
    co_await Shot("hak_dustu");
    Ui().RequestClose();
    co_await Seconds(0.5);
}

}
