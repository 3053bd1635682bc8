#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/Newcomer.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudHoxFx.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include <array>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Quests::ZelkFirstFlags;
using Quests::ZelkQuests;
using UI::ZelkW5DialogUi;
using UI::ZelkW5FirstGuides;
using UI::ZelkW5GuideBalloon;
using Balloon = Engine::Ref<ZelkW5GuideBalloon>;

/// A new character's first minutes on a server: the film of the first talk, the link to the next goal, the bag. Each has its
/// balloon at its control.
class ZelkW5CanliRehberTest final : public Scenario {
    Routine Steps() override;
    Routine FirstTalk();
    Routine HearOut();
    Routine FindPath();
    Routine OpenBag();

    bool Talks() const { return client->ui->Dialog->IsOpen() || ZelkW5DialogUi::Instance->FilmOpen(); }
    static Quests::ZelkFirstFlags* Flags() { return Systems::ZelkSystems::Instance->FirstFlags(); }
    static ZelkQuests::Quest NextQuest(bool followed);
    bool IsSeen(const Balloon& balloon, int32_t data) const;
    static std::string Said(const Balloon& balloon) { return "«" + (balloon ? balloon->Text() : "") + "»"; }
    static bool Plays(const Engine::Ref<UI::ZelkW5UiHox>& effect, int32_t id)
    {
        return effect && effect->EffectId == id && effect->Playing();
    }
};

namespace {

constexpr int32_t RectFx = 80308;
constexpr int32_t TalkFlag = ZelkFirstFlags::FirstTalkToNpc, PathFlag = ZelkFirstFlags::FindPathFlag,
                  BagFlag = ZelkFirstFlags::OpenBagFlag;

const Scenario::Entry<ZelkW5CanliRehberTest> entry({.Switch = "-zelkW5CanliRehberTest",
                                                    .Tag = "[W5-CANLI-REHBER]",
                                                    .Report = "canli_ilk_rehber.txt",
                                                    .Form = ReportForm::Lines,
                                                    .Files = "canli_ilk_rehber_",
                                                    .Width = 1920,
                                                    .Height = 1080,
                                                    .LogsInItself = true});

}

Routine ZelkW5CanliRehberTest::Steps()
{
    co_await EnterAsNewcomer(this);
    if (!InWorld() || !client->Self)
        co_return;
    Check(Flags() && Flags()->Flags && !Flags()->Has(TalkFlag) && !Flags()->Has(PathFlag) && !Flags()->Has(BagFlag),
          Format("oyunda, sahne {0}; bayraklar 19, 28, 29 boş", client->SceneId));
    co_await Shot("oyunda");
    co_await FirstTalk();
    if (!client->ui->Dialog->IsOpen())
        co_return;
    co_await HearOut();
    co_await FindPath();
    co_await OpenBag();
    co_await LeaveToMenu();
}

// ---- the first talk

ZelkQuests::Quest ZelkW5CanliRehberTest::NextQuest(bool followed)
{
    ZelkQuests::Quest next;
    for (const auto& quest : ZelkQuests::Instance->Active())
        if (!quest->Complete && (!followed || quest->Trace) && (!next || quest->Id < next->Id))
            next = quest;
    return next;
}

bool ZelkW5CanliRehberTest::IsSeen(const Balloon& balloon, int32_t data) const
{
    if (!balloon || !balloon->IsShown() || balloon->Data() != data)
        return false;
    float alpha = 1;
    for (Engine::Ref<Engine::Node> node = &balloon->BoxRect()->MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>())
            alpha *= group->Alpha();
    return alpha > 0.99f && Judges::IsOnScreen(balloon->BoxRect());
}

Routine ZelkW5CanliRehberTest::FirstTalk()
{
    for (int32_t attempt = 0; attempt < 3 && !Talks(); attempt++) {
        const auto quest = NextQuest(false);
        if (!quest) {
            ZelkQuests::Instance->RequestList();
            co_await Seconds(3);
            continue;
        }
        std::string why;
        const bool walks = UI::ZelkQuestUi::GoToQuest(quest.get(), why);
        Step(Format("ilk görev {0} '{1}' adım '{2}' → otomatik yol: {3} {4}", quest->Id, quest->Name(), quest->CurrentStepText(),
                    walks, why));
        co_await WaitFor([this] { return Talks(); }, 60, "NPC diyaloğu", Soft);
    }
    const auto dialog = ZelkW5DialogUi::Instance;
    Check(client->ui->Dialog->IsOpen(),
          Format("NPC diyaloğu açıldı (film {0}, başlık '{1}')", dialog->FilmOpen(), client->ui->Dialog->CurrentTitle()));
    if (!client->ui->Dialog->IsOpen())
        co_return co_await Shot("diyalog_yok");
    co_await WaitFor([dialog] { return dialog->Phase == ZelkW5DialogUi::FilmPhase::Shown; }, 6, "film perdesi");
    co_await Seconds(0.5);
    const Balloon& balloon = ZelkW5GuideBalloon::Current;
    Check(IsSeen(balloon, TalkFlag) && Plays(balloon->Effect(), RectFx), "66962 ekranda: " + Said(balloon));
    co_await Shot("66962_film");
}

/// Always the first answer.
Routine ZelkW5CanliRehberTest::HearOut()
{
    constexpr int32_t mostPages = 12;
    const auto dialog = ZelkW5DialogUi::Instance;
    const auto legacy = client->ui->Dialog;
    for (int32_t page = 0; page < mostPages && legacy->IsOpen(); page++) {
        const int32_t pages = legacy->Pages, ends = legacy->Ends;
        co_await Await([&] { return !dialog->FilmOpen() || dialog->Phase == ZelkW5DialogUi::FilmPhase::Shown; }, 5);
        const auto& rows = dialog->FilmOpen() ? dialog->FilmRows() : dialog->Rows();
        Step(
            Format("sayfa {0}: '{1}' seçenek {2} film {3}", page, Short(legacy->CurrentText()), rows.size(), dialog->FilmOpen()));
        if (rows.empty())
            break;
        co_await Hands::Click(rows[0].rect);
        if (page == 0) {
            co_await Frames(1);
            const Balloon& balloon = ZelkW5GuideBalloon::Current;
            Check(!balloon || !balloon->IsShown() || balloon->Data() != TalkFlag, "ilk tıktan sonra 66962 gizlendi");
        }
        co_await WaitFor([&] { return legacy->Pages > pages || legacy->Ends > ends || !legacy->IsOpen(); }, 8, "sonraki sayfa");
        co_await Seconds(0.4);
    }
    if (legacy->IsOpen())
        legacy->CloseByUser();
    co_await WaitFor([this] { return !Talks(); }, 10, "filmin kapanması");
    co_await Shot("film_kapandi");
}

// ---- the next goal

Routine ZelkW5CanliRehberTest::FindPath()
{
    const auto guides = ZelkW5FirstGuides::Instance;
    co_await WaitFor([&] { return guides && guides->PathShown(); }, 15, "yol bulma balonu");
    co_await Seconds(0.5);
    const Balloon& balloon = ZelkW5GuideBalloon::Other;
    Check(guides && guides->PathShown() && IsSeen(balloon, PathFlag) && Flags()->Has(PathFlag),
          "66963 ekranda: " + Said(balloon));
    Check(balloon && Plays(balloon->Effect(), RectFx), "80308 yol bulma bağlantısında");
    co_await Shot("66963_yolbulma");

    const auto quest = NextQuest(true);
    const auto trace = client->ui->MainHud->QuestTrace;
    const std::optional<Vec2> link = quest ? trace->LinkPoint(quest->Id) : std::nullopt;
    if (!link)
        co_return Fail("izleyicide bağlantı yok → tıklanamadı");
    int32_t clicked = 0;
    const auto heard = UI::ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t id) { clicked = id; });
    co_await Hands::Click(*link);
    co_await Seconds(0.6);
    Check(clicked == quest->Id, Format("izleyici bağlantısına tık ulaştı (görev {0})", clicked));
}

// ---- the bag

Routine ZelkW5CanliRehberTest::OpenBag()
{
    const Balloon& balloon = ZelkW5GuideBalloon::Current;
    Check(IsSeen(balloon, BagFlag) && Flags()->Has(BagFlag), "66964 ekranda: " + Said(balloon));
    co_await Frames(2);
    const auto sparks = UI::ZelkW5HudHoxFx::Instance;
    Check(sparks && sparks->BagIcon && sparks->BagIcon->Playing(), "12065 çanta düğmesinde");
    co_await Shot("66964_canta");
    const auto& bag = client->ui->Items;
    const auto button = client->ui->MainHud->QuickBar->Get("BN_FUNC_2");
    if (!button)
        co_return Fail("çanta düğmesi yok");
    co_await Hands::Click(button);
    co_await Seconds(0.6);
    Check(bag->BagOpen() && !(balloon->IsShown() && balloon->Data() == BagFlag),
          Format("çanta açık {0} → çanta balonu gizli", bag->BagOpen()));
    co_await Shot("canta_acik");
    bag->HideBag();
}

}
