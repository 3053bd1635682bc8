#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Records.h"
#include "SelfTests/World/CharacterScreen.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkStallMode;
using Economy::ZelkStallPlace;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkMsgBallUi;

namespace {

/// What a character keeps when the scene changes, and what it must not leave to the next one of the account: the goal of a circle
/// quest, a state with its time, a rented stall, and the items.
class ZelkW5F14CanliTest final : public Scenario {
    Routine Steps() override;
    Routine CircleQuest();
    Routine WarCry();
    Routine RentStall();
    Routine SwitchCharacters();

    const ZelkStallPlace* FreePlace() const;
    std::set<uint32_t> OwnItems() const;
    Economy::ZelkStall& Stall() const { return *Systems::ZelkSystems::Modules()->Stall; }
    const Skills::StateList& States() const { return Skills::ZelkSkillStates::Instance->Self(); }

    int32_t _a = 0, _b = 0;    // slots
    bool _rented = false;
};

const Scenario::Entry<ZelkW5F14CanliTest> entry({.Switch = "-zelkF14Canli",
                                                 .Tag = "[F14-CANLI]",
                                                 .Form = ReportForm::Lines,
                                                 .Files = "f14_",
                                                 .Width = 1920,
                                                 .Height = 1080,
                                                 .LogsInItself = true});

constexpr int32_t HomeScene = 31, MarketScene = 1;

std::string Tell(const Skills::StateList& states)
{
    std::vector<std::string> texts;
    for (const auto& state : states)
        texts.push_back(state->ToString());
    return Base::Join(texts, ", ");
}

}

Routine ZelkW5F14CanliTest::Steps()
{
    constexpr uint8_t fighter = 9;
    co_await Login(client->config->user);
    if (!AtMenu())
        co_return;
    const auto& characters = client->Characters;
    const auto first =
        std::ranges::find_if(characters, [](const Net::CharSlot& each) { return each.Info.Profession == fighter; });
    if (first == characters.end() || characters.size() < 2)
        co_return Fail(Format("iki karakter gerekir ({0})", characters.size()));
    _a = first->Slot;
    _b = characters[first == characters.begin()].Slot;
    co_await CharacterScreen::Play(this, _a);
    if (!InWorld())
        co_return;
    co_await CircleQuest();
    co_await WarCry();
    co_await RentStall();
    co_await SwitchCharacters();
}

// ---- a circle quest leads somewhere

Routine ZelkW5F14CanliTest::CircleQuest()
{
    constexpr int32_t quest = 15001;
    const auto quests = Quests::ZelkQuests::Instance;
    co_await WaitFor([&] { return quests->ListReceived; }, 10, "R-2: görev listesi");
    Records since(*this);
    co_await since.Ask(Format(".gunluk add {0}", quest), "günlük add");
    Check(since.answer == Format("günlük add {0} → 1", quest), "R-2: " + since.answer);
    co_await WaitFor([&] { return bool(quests->Find(quest)); }, 6, "R-2: halka görevi listede");
    const auto held = quests->Find(quest);
    if (!held)
        co_return;
    const auto goal = held->TryGetGoal();
    Check(goal && goal->Scene > 0 && goal->Npc != 0,
          Format("R-2: izleyici hedefi: «{0}» → sahne {1} ({2:0.#}, {3:0.#})", held->CueRaw(), goal ? goal->Scene : -1,
                 goal ? goal->X : 0, goal ? goal->Z : 0));
    co_await Shot("r2_halka");
    co_await since.Ask(Format(".mtaskdel {0}", quest), "mtaskdel");
    co_await WaitFor([&] { return !quests->Find(quest); }, 6, "R-2: görev silindi");
}

// ---- a state goes along to another scene

Routine ZelkW5F14CanliTest::WarCry()
{
    const auto skills = Skills::ZelkSkills::Instance;
    co_await WaitFor([&] { return skills->ListReceived; }, 10, "R-1: beceri listesi");
    const auto listed = skills->ListedSlots();
    const auto cry = std::ranges::find_if(listed, [](const auto* slot) { return Base::Contains(slot->Name(), "Narası"); });
    if (cry == listed.end())
        co_return Fail("R-1: Savaş Narası yuvası yok");
    const Skills::ZelkSkillSlot& slot = **cry;
    Chat(".money 20000");
    co_await LearnSkill(this, slot.Index);
    Check(slot.Learned(), "R-1: öğrenildi");

    client->combat->SelectTarget(nullptr);
    client->SelectedPlayerCrid = 0;
    co_await WaitFor([&] { return skills->CooldownRemaining(slot.Index) <= 0 && skills->CommonCooldownRemaining() <= 0; }, 40,
                     "R-1: bekleme süresi");
    std::string why;
    const bool isUsed = Skills::ZelkSkillInput::Use(skills, slot.Index, why);
    Check(isUsed, "R-1: savaş narası " + why);
    co_await WaitFor([this] { return !States().empty(); }, 8, "R-1: durum geldi");
    co_await Seconds(1);
    if (States().empty())
        co_return;
    const int32_t state = States().front()->StateId;
    const auto strip = client->ui->MainHud->Buffs;
    Check(strip->Shown > 0, Format("R-1: durum alındı: {0}; şerit {1}", Tell(States()), strip->Shown));
    co_await Shot("r1_once");

    const int32_t home = client->SceneId, other = home == HomeScene ? MarketScene : HomeScene;
    const float before = States().front()->Remaining();
    co_await Jump(other, 60, Format("R-1: sahne değişti {0} → {1}", home, other));
    co_await Seconds(2);
    const auto kept = Skills::ZelkSkillStates::Instance->Get(client->Self->crid, state);
    Check(kept && kept->Remaining() > 0 && kept->Remaining() < before,
          Format("R-1: sahne değişiminden sonra durum ve kalan süresi: {0}", Tell(States())));
    Check(strip->Shown > 0, Format("R-1: HUD durum şeridi {0} simge", strip->Shown));
    co_await Shot("r1_sonra");
    co_await Goto(home);
}

// ---- a stall

const ZelkStallPlace* ZelkW5F14CanliTest::FreePlace() const
{
    for (const auto& [index, place] : Stall().Places)
        if (!place.HasOwner() && place.HasPosition())
            return &place;
    return nullptr;
}

Routine ZelkW5F14CanliTest::RentStall()
{
    constexpr float nearEnough = 6;
    const auto click = client->ui->StallClick;
    if (!click)
        co_return Fail("R-3: tezgâh tıklaması yok");
    co_await Goto(MarketScene);
    co_await EnsureItem(Economy::ZelkStall::LicenseExcelId);
    co_await WaitFor([this] { return Stall().StallLevelLimit > 0 && FreePlace(); }, 15, "R-3: boş tezgâh yeri");
    if (!FreePlace())
        co_return;
    const ZelkStallPlace place = *FreePlace();
    const Vec2 stand{place.PersonX, place.PersonZ};
    co_await Tp((stand - place.Pos()).Length() < nearEnough ? stand : place.Pos() - Vec2{2, 4}, 2.5);
    const bool isTaken = click->TryStall(place.X, place.Z);
    co_await WaitFor([] { return ZelkMsgBallUi::ModalOpen(); }, 5, "R-3: kiralama sorusu");
    ZelkMsgBallUi::AnswerPending(true);
    co_await WaitFor([this] { return Stall().Mode == ZelkStallMode::Preparing; }, 10, "R-3: tezgâh hazırlıkta");
    _rented = Stall().Mode == ZelkStallMode::Preparing;
    Check(isTaken && _rented && Stall().MyIndex == place.Index,
          Format("R-3: kiralandı (tık '{0}', yer {1})", click->LastResult, Stall().MyIndex));
    co_await Shot("r3_hazirlik");
}

// ---- the other character

std::set<uint32_t> ZelkW5F14CanliTest::OwnItems() const
{
    constexpr int32_t panels = 130;
    std::set<uint32_t> erids;
    for (int32_t panel = 0; panel < panels; panel++)
        for (const auto& item : Stall().Items.InPanel(panel))
            erids.insert(item->Erid);
    return erids;
}

Routine ZelkW5F14CanliTest::SwitchCharacters()
{
    const std::set<uint32_t> before = OwnItems();
    Check(!before.empty(), Format("R-4: A'nın {0} eşyası var", before.size()));
    co_await CharacterScreen::Return(this);
    Check(OwnItems().empty() && client->SceneId < 0, "R-4: karakter seçiminde ne eşya ne sahne kaldı");
    co_await CharacterScreen::Play(this, _b);
    if (!InWorld())
        co_return;
    const auto window = UI::ZelkW5StallUi::Instance;
    Check(Stall().Mode == ZelkStallMode::None && Stall().MyIndex == -1 && Stall().SellLog.empty() && window
              && !window->SellShown(),
          Format("R-3: B'de tezgâh durumu temiz (yer {0}), satıcı penceresi kapalı", Stall().MyIndex));
    const std::set<uint32_t> now = OwnItems();
    std::vector<uint32_t> carried;
    std::ranges::set_intersection(before, now, std::back_inserter(carried));
    Check(!now.empty() && carried.empty(), Format("R-4: B'de A'nın eşyası yok ({0})", List(carried, ", ")));
    co_await Shot("r34_b");

    co_await CharacterScreen::Return(this);
    co_await CharacterScreen::Play(this, _a);
    if (_rented)
        Check(InWorld() && Stall().Mode == ZelkStallMode::None, "R-3: A'ya dönüşte tezgâh yok (sunucu çıkışta kapattı)");
}

}
