#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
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
                                                 .Report = "f14canli.txt",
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
    for (const Net::CharSlot& each : characters)
        Step(Format("yuva {0}: '{1}' meslek {2} sv {3}", each.Slot, each.Info.CharacterName, int32_t(each.Info.Profession),
                    each.Info.Level));
    const std::string wanted = Engine::Application::Argument("-zelkKarAd", "");
    const auto first = std::ranges::find_if(characters, [&](const Net::CharSlot& each) {
        return wanted.empty() ? each.Info.Profession == fighter : each.Info.CharacterName == wanted;
    });
    const bool areTwo = first != characters.end() && characters.size() > 1;
    const auto second = areTwo ? characters.begin() + (first == characters.begin()) : characters.end();
    Check(areTwo, Format("iki karakter: A '{0}' B '{1}'", first == characters.end() ? "" : first->Info.CharacterName,
                         areTwo ? second->Info.CharacterName : ""));
    if (!areTwo)
        co_return;
    _a = first->Slot;
    _b = second->Slot;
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
    co_await Await([&] { return bool(quests->Find(quest)); }, 6);
    const auto held = quests->Find(quest);
    Check(bool(held), Format("R-2: halka görevi alındı ({0})", held ? quest : -1));
    if (!held)
        co_return;
    Step(Format("R-2: görev {0} tanım {1}, CueId {2}, adım {3}, ipucu «{4}»", quest, held->Def() ? "gorev.txt" : "yok",
                held->CueId, held->CurrentStep(), held->CueRaw()));
    const auto goal = held->TryGetGoal();
    Check(goal && goal->Scene > 0 && goal->Npc != 0,
          Format("R-2: izleyici hedefi bulundu (sahne {0} ({1:0.#}, {2:0.#}) NPC metni {3})", goal ? goal->Scene : -1,
                 goal ? goal->X : 0, goal ? goal->Z : 0, goal ? goal->Npc : 0));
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
    Check(cry != listed.end(), Format("R-1: Savaş Narası yuvası (meslek {0})", int32_t(client->SelfInit->Profession)));
    if (cry == listed.end())
        co_return;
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
    co_await Await([this] { return !States().empty(); }, 8);
    co_await Seconds(1);
    const auto strip = client->ui->MainHud->Buffs;
    Check(isUsed && !States().empty() && strip->Shown > 0,
          Format("R-1: buff alındı ({0}): {1}; şerit {2}", isUsed ? "kabul" : why, Tell(States()), strip->Shown));
    if (States().empty())
        co_return;
    const int32_t state = States().front()->StateId;
    co_await Shot("r1_once");

    const int32_t home = client->SceneId, other = home == HomeScene ? MarketScene : HomeScene;
    const float before = States().front()->Remaining();
    co_await Jump(other, 60, Format("R-1: sahne değişti {0} → {1}", home, other));
    co_await Seconds(2);
    const auto kept = Skills::ZelkSkillStates::Instance->Get(client->Self->crid, state);
    Check(bool(kept), Format("R-1: sahne değişiminden sonra buff listede: {0}", States().empty() ? "(boş)" : Tell(States())));
    Check(kept && kept->Remaining() > 0 && kept->Remaining() < before, "R-1: kalan süre biliniyor (4387 → 13391)");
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
    const bool isBuilt = click && Items::ZelkInventory::Instance;
    Check(isBuilt, "R-3: tezgâh modülü + envanter");
    if (!isBuilt)
        co_return;
    co_await Goto(MarketScene);
    co_await EnsureItem(Economy::ZelkStall::LicenseExcelId);
    co_await Await([this] { return Stall().StallLevelLimit > 0 && FreePlace(); }, 15);
    Check(FreePlace() != nullptr, "R-3: boş tezgâh yeri " + (FreePlace() ? FreePlace()->ToString() : ""));
    if (!FreePlace())
        co_return;
    const ZelkStallPlace place = *FreePlace();
    const Vec2 stand{place.PersonX, place.PersonZ};
    co_await Tp((stand - place.Pos()).Length() < nearEnough ? stand : place.Pos() - Vec2{2, 4}, 2.5);
    const bool isTaken = click->TryStall(place.X, place.Z);
    co_await WaitFor([] { return ZelkMsgBallUi::ModalOpen(); }, 5, "R-3: kiralama sorusu");
    const bool isAnswered = ZelkMsgBallUi::AnswerPending(true);
    co_await Await([this] { return Stall().Mode == ZelkStallMode::Preparing; }, 10);
    _rented = Stall().Mode == ZelkStallMode::Preparing;
    Check(isTaken && _rented && Stall().MyIndex == place.Index,
          Format("R-3: kiralandı (tık {0} '{1}', onay {2}, kip {3}, yer {4})", isTaken, click->LastResult, isAnswered,
                 Base::EnumName(Stall().Mode), Stall().MyIndex));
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
    Check(!before.empty(),
          Format("R-4: A izleyicide {0} eşya, para {1}/{2}", before.size(), Stall().Items.FreeMoney, Stall().Items.BoundMoney));
    co_await CharacterScreen::Return(this);
    Check(OwnItems().empty() && client->SceneId < 0, "R-4: karakter seçiminde ne eşya ne sahne kaldı");
    co_await CharacterScreen::Play(this, _b);
    if (!InWorld())
        co_return;
    const auto window = UI::ZelkW5StallUi::Instance;
    Check(Stall().Mode == ZelkStallMode::None && Stall().MyIndex == -1 && Stall().SellLog.empty(),
          Format("R-3: B'de tezgâh durumu temiz (kip {0}, yer {1}, satış günlüğü {2})", Base::EnumName(Stall().Mode),
                 Stall().MyIndex, Stall().SellLog.size()));
    Check(window && !window->SellShown(), Format("R-3: satıcı penceresi kapalı ({0})", window && window->SellShown()));
    const std::set<uint32_t> now = OwnItems();
    std::vector<uint32_t> carried;
    std::ranges::set_intersection(before, now, std::back_inserter(carried));
    Check(!now.empty() && carried.empty(),
          Format("R-4: B'nin izleyicisinde A'nın eşyası yok ({0}: {1})", carried.size(), List(carried, ", ")));
    co_await Shot("r34_b");

    co_await CharacterScreen::Return(this);
    co_await CharacterScreen::Play(this, _a);
    if (_rented)
        Check(InWorld() && Stall().Mode == ZelkStallMode::None,
              Format("R-3: A'ya dönüşte tezgâh yok (sunucu çıkışta kapattı; kip {0})", Base::EnumName(Stall().Mode)));
}

}
