/*
 * Plays two characters of one account against the live server and checks what the client keeps or
 * drops on the way. Steps logs in, picks slots A and B, and lets A take a circle quest, use a war
 * cry across a scene change and rent a stall. SwitchCharacters comes last, because it compares B's
 * view with the items and the stall that A has by then. The parts share the two slots and the mark
 * that a stall was rented; each part returns early when what it needs is missing, and the
 * following ones still run.
 */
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

    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;

    // Null when no place is both without an owner and with a position. The pointer leads into the
    // stall's own map, so copy the place before waiting.
    const ZelkStallPlace* FreePlace() const;
    Items::ItemList AllItems() const;
    Economy::ZelkStall& Stall() const { return *Systems::ZelkSystems::Modules()->Stall; }
    const Skills::StateList& States() const { return Skills::ZelkSkillStates::Instance->Self(); }

    int32_t _a = 0, _b = 0;    // slots
    bool _rented = false;
    std::optional<Records> _heard;
};

const Scenario::Entry<ZelkW5F14CanliTest> w5F14CanliTest({.Switch = "-zelkF14Canli",
                                                          .Tag = "[F14-CANLI]",
                                                          .Report = "f14canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Pictures = "{0:00}_{1}.png",
                                                          .Folder = "f14canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .LogsInItself = true,
                                                          .MostSeconds = 900});

constexpr int32_t HomeScene = 31, MarketScene = 1;
constexpr const char* Entered = "dünyada '{0}' (beklenen '{1}') sahne {2} {3}";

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
    // Recording starts before the log-in, so that the system lines of the whole run are there for
    // Conclude.
    _heard.emplace(*this);
    co_await Login(client->config->user);
    Check(AtMenu(), Format("karakter listesi ({0} {1})", Base::EnumName(client->Phase), client->PhaseDetail));
    // Check only notes the result and doesn't end the routine, so each condition that later steps
    // rest on is tested again with a return.
    if (!AtMenu())
        co_return;
    const auto& characters = client->Characters;
    for (const Net::CharSlot& each : characters)
        Step(Format("yuva {0}: '{1}' meslek {2} sv {3}", each.Slot, each.Info.CharacterName, int32_t(each.Info.Profession),
                    each.Info.Level));
    const auto* const first = CharacterScreen::Choose(characters, Engine::Application::Argument("-zelkKarAd", ""));
    const auto* const second = CharacterScreen::LowestBut(characters, first);
    Check(first && second, Format("iki karakter: A '{0}' B '{1}'", first ? first->Info.CharacterName : "",
                                  second ? second->Info.CharacterName : ""));
    if (!first || !second)
        co_return;
    // The slots are kept in members because SwitchCharacters enters the world by slot twice more,
    // long after these local pointers are gone.
    _a = first->Slot;
    _b = second->Slot;
    co_await CharacterScreen::Play(this, _a, Entered);
    if (!InWorld())
        co_return;
    co_await CircleQuest();
    co_await WarCry();
    co_await RentStall();
    co_await SwitchCharacters();
    // SwitchCharacters may end at the character menu, and then there is no world to leave.
    if (InWorld())
        co_await LeaveToMenu();
    Disconnect();
}

void ZelkW5F14CanliTest::OnNet(const Net::NetEvent& event)
{
    // As gives null for other kinds of events. States of other units are passed over, and so is
    // everything that comes before the own character stands in the world.
    const auto* const state = event.As<Net::AbnormityEvent>();
    if (state && client->Self && state->Crid == client->Self->crid)
        Step(Format("  13391 kendi: durum {0} {1}", state->StateId,
                    state->Remove()   ? "sil"
                    : state->Infinite ? "sonsuz"
                                      : Format("{0} sn", state->Seconds)));
}

// The recorder is empty if the run ended before Steps began, and then the section has no lines.
void ZelkW5F14CanliTest::Conclude() { AddLines("--- sistem ---", _heard ? _heard->ChatTexts(200) : std::deque<std::string>()); }

// ---- a circle quest leads somewhere

Routine ZelkW5F14CanliTest::CircleQuest()
{
    // The server may refuse some of these to the character, so they are tried in turn until one is
    // accepted and shows up in the quest list.
    constexpr int32_t candidates[] = {15001, 15002, 15003, 15005, 15010, 15020, 15050, 15100,
                                      16001, 16002, 16010, 17001, 18001, 18002, 18010};
    const auto quests = Quests::ZelkQuests::Instance;
    co_await WaitFor([&] { return quests->ListReceived; }, 10, "R-2: görev listesi");
    int32_t got = -1;
    for (const int32_t id : candidates) {
        if (quests->Find(id)) {
            Step(Format("R-2: halka görevi {0} zaten listede", id));
            got = id;
            break;
        }
        // A new recorder for each candidate, so that the answer to the last one isn't taken for
        // the answer to this one.
        Records since(*this);
        Chat(Format(".gunluk add {0}", id));
        std::string answer;
        // The usage line counts as an answer too, which ends the wait at once when the server
        // doesn't take the command. It then fails the comparison below and the next candidate
        // follows.
        const auto isAnswered = [&] {
            answer = since.ServerLine("günlük add");
            if (answer.empty())
                answer = since.ServerLine("kullanım: .gunluk");
            return !answer.empty();
        };
        co_await Await(isAnswered, 4);
        Step("  yanıt: " + (answer.empty() ? "(yanıt yok)" : answer));
        // For 15001 the answer has to hold "günlük add 15001 → 1"; silence leaves the text empty
        // and moves on as well.
        if (!Base::Contains(answer, Format("günlük add {0} → 1", id)))
            continue;
        // The chat answer and the quest itself come separately. If the quest doesn't turn up
        // within 6 seconds, the loop goes on with the next id.
        co_await Await([&] { return bool(quests->Find(id)); }, 6);
        if (quests->Find(id)) {
            got = id;
            break;
        }
    }
    Check(got >= 0, Format("R-2: halka görevi alındı ({0})", got));
    const auto held = quests->Find(got);
    if (!held)
        co_return;
    co_await Seconds(1);
    const auto goal = held->TryGetGoal();
    Step(Format("R-2: görev {0} tanım {1}, CueId {2}, adım {3}, ipucu «{4}»", got, held->Def() ? "gorev.txt" : "yok", held->CueId,
                held->CurrentStep(), held->CueRaw()));
    // A goal only counts with a scene above 0 and a text for its NPC. Without a goal the report
    // shows scene -1 and zeros.
    Check(goal && goal->Scene > 0 && goal->Npc != 0,
          Format("R-2: izleyici hedefi bulundu (sahne {0} ({1:0.#}, {2:0.#}) NPC metni {3})", goal ? goal->Scene : -1,
                 goal ? goal->X : 0, goal ? goal->Z : 0, goal ? goal->Npc : 0));
    co_await Shot("r2_halka");
    // The quest goes away again so that the next run can take it anew. One that was already in the
    // list at the start is removed as well, since got doesn't tell the two apart.
    Chat(Format(".mtaskdel {0}", got));
    co_await WaitFor([&] { return !quests->Find(got); }, 6, "R-2: görev silindi");
}

// ---- a state goes along to another scene

Routine ZelkW5F14CanliTest::WarCry()
{
    const auto skills = Skills::ZelkSkills::Instance;
    co_await WaitFor([&] { return skills->ListReceived; }, 10, "R-1: beceri listesi");
    const auto listed = skills->ListedSlots();
    // Found by a part of its name, so the first listed slot with that word is used. Another
    // profession may have none, which ends this part with a failed check.
    const auto cry = std::ranges::find_if(listed, [](const auto* slot) { return Base::Contains(slot->Name(), "Narası"); });
    Check(cry != listed.end(), Format("R-1: Savaş Narası yuvası (meslek {0})", int32_t(client->SelfInit->Profession)));
    if (cry == listed.end())
        co_return;
    // A reference to the slot behind the listed pointer and not a copy, so the wait for Learned
    // further down sees the change when it comes.
    const Skills::ZelkSkillSlot& slot = **cry;
    if (!slot.Learned()) {
        constexpr int32_t level = 8;
        // Level and money come before the request to learn, with a second for the money to arrive.
        co_await EnsureLevel(level);
        Chat(".money 20000");
        co_await Seconds(1);
        std::string why;
        why = skills->Learn(slot.Index).Why();
        co_await Await([&] { return slot.Learned(); }, 10);
        Check(slot.Learned(), "R-1: öğrenildi (" + why + ")");
        if (!slot.Learned())
            co_return;
    }

    // Nothing stays selected while the cry is used, as the checks below look only at states of the
    // own character.
    client->combat->SelectTarget(nullptr);
    client->SelectedPlayerCrid = 0;
    // Both the skill's own cooldown and the common one must have run out, or the use could be
    // turned down for a reason that has nothing to do with the state.
    co_await WaitFor([&] { return skills->CooldownRemaining(slot.Index) <= 0 && skills->CommonCooldownRemaining() <= 0; }, 40,
                     "R-1: bekleme süresi");
    std::string why;
    const bool isUsed = Taken(Skills::ZelkSkillInput::Use(skills, slot.Index), why);
    co_await Await([this] { return !States().empty(); }, 8);
    co_await Seconds(1);
    const auto strip = client->ui->MainHud->Buffs;
    // Counts anew at each call, so the same lambda serves before and after the scene change.
    const auto icons = [&] { return Judges::PicturesIn(strip->MyNode()); };
    Check(isUsed && !States().empty() && icons() > 0,
          Format("R-1: buff alındı ({0}): {1}; şerit {2}", isUsed ? "kabul" : why, Tell(States()), icons()));
    if (States().empty())
        co_return;
    // The first state in the list is followed from here on, by its id. If the character had
    // another one already, that may be the one compared.
    const int32_t state = States().front()->StateId;
    co_await Shot("r1_once");

    // From scene 31 the jump leads to 1, and from any other scene to 31, so it always is a real
    // change.
    const int32_t home = client->SceneId, other = home == HomeScene ? MarketScene : HomeScene;
    // Read before the jump, as the time left afterwards is measured against it.
    const float before = States().front()->Remaining();
    co_await Jump(other, 60, "R-1: sahne değişimi");
    co_await Seconds(5);
    // The lookup uses the crid that the own character has after the jump, and a state filed under
    // another one would not be found.
    const auto all = Skills::ZelkSkillStates::Instance;
    const auto kept = all->Get(client->Self->crid, state);
    Check(client->SceneId == other, Format("R-1: sahne değişti {0} → {1}", home, client->SceneId));
    Check(bool(kept), Format("R-1: sahne değişiminden sonra buff listede: {0}; bayrak {1}",
                             States().empty() ? "(boş)" : Tell(States()), all->Flags(client->Self->crid) ? "var" : "yok"));
    // The time must have gone on and not started over: with 290 seconds before, 284 passes, while
    // 300 or 0 fails.
    Check(kept && kept->Remaining() > 0 && kept->Remaining() < before, "R-1: kalan süre biliniyor (4387 → 13391)");
    Check(icons() > 0, Format("R-1: HUD durum şeridi {0} simge", icons()));
    co_await Shot("r1_sonra");
    // Back to where the cry was used, so that the stall part starts in the scene the character
    // came from.
    co_await Goto(home, 4);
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
    const auto bag = Items::ZelkInventory::Instance;
    const bool isBuilt = click && bag && Systems::ZelkSystems::Modules();
    Check(isBuilt, "R-3: tezgâh modülü + envanter");
    if (!isBuilt)
        co_return;
    // A level limit above 0 is taken as the sign that the stall data has come, since closing and
    // renting rest on it.
    co_await WaitFor([&] { return bag->BagLoaded() && Stall().StallLevelLimit > 0; }, 15, "R-3: çanta ve tezgâh seviyesi");
    // A stall left open by an earlier run would keep the mode from starting at None, and the wait
    // for Preparing would prove nothing.
    if (Stall().Mode != ZelkStallMode::None) {
        Try(Stall().Close());
        co_await Seconds(2);
    }
    co_await EnsureItem(Economy::ZelkStall::LicenseExcelId);
    co_await Await([this] { return !Stall().Places.empty(); }, 10);
    // The scene may have no stall places at all, or only taken ones. The market scene is tried
    // once, and after that a missing place ends the part.
    if (!FreePlace()) {
        Step(Format("R-3: bu sahnede ({0}) boş tezgâh yeri yok ({1} yer) → sahne 1", client->SceneId, Stall().Places.size()));
        co_await Goto(MarketScene, 4);
        co_await Await([this] { return !Stall().Places.empty(); }, 10);
    }
    Check(FreePlace() != nullptr, "R-3: boş tezgâh yeri " + (FreePlace() ? FreePlace()->ToString() : ""));
    if (!FreePlace())
        co_return;
    // Copied, because the pointer leads into the map of places, and messages that arrive during
    // the waits below can change that map.
    const ZelkStallPlace place = *FreePlace();
    const Vec2 stand{place.PersonX, place.PersonZ};
    // The person's spot is used only if it lies less than 6 from the stall. Otherwise he stands 2
    // and 4 back from it: for a stall at (100, 100) that is (98, 96), about 4.5 away and so within
    // the same limit.
    co_await Tp((stand - place.Pos()).Length() < nearEnough ? stand : place.Pos() - Vec2{2, 4}, 2.5);
    const bool isTaken = click->TryStall(place.X, place.Z);
    // The click only raises a question. It has to be open before it can be answered with yes, and
    // the mode changes after that.
    co_await WaitFor([] { return ZelkMsgBallUi::ModalOpen(); }, 5, "R-3: kiralama sorusu");
    const bool isAnswered = ZelkMsgBallUi::AnswerPending(true);
    co_await Await([this] { return Stall().Mode == ZelkStallMode::Preparing; }, 10);
    // SwitchCharacters reads this to decide whether its checks of the stall have anything to show.
    _rented = Stall().Mode == ZelkStallMode::Preparing;
    Check(isTaken && _rented && Stall().MyIndex == place.Index,
          Format("R-3: kiralandı (tık {0} '{1}', onay {2}, kip {3}, yer {4})", isTaken, click->LastResult, isAnswered,
                 Base::EnumName(Stall().Mode), Stall().MyIndex));
    co_await Shot("r3_hazirlik");
}

// ---- the other character

Items::ItemList ZelkW5F14CanliTest::AllItems() const
{
    // Panels 0 to 129 are asked one by one, and an empty one adds nothing.
    constexpr int32_t panels = 130;
    Items::ItemList all;
    for (int32_t panel = 0; panel < panels; panel++)
        for (const auto& item : Stall().Items.InPanel(panel))
            all.push_back(item);
    return all;
}

Routine ZelkW5F14CanliTest::SwitchCharacters()
{
    // Items are told apart by Erid and not by kind, because both characters may well own the same
    // kind of thing.
    std::set<uint32_t> before;
    std::map<int32_t, int32_t> panels;
    for (const auto& item : AllItems()) {
        before.insert(item->Erid);
        panels[item->Panel]++;
    }
    std::vector<std::string> counts;
    for (const auto& [panel, count] : panels)
        counts.push_back(Format("{0}:{1}", panel, count));
    // With no items of A the comparison further down would pass without having compared anything,
    // so an empty set fails here.
    Check(!before.empty(), Format("R-4: A izleyicide {0} eşya, paneller [{1}], para {2}/{3}", before.size(),
                                  Base::Join(counts, " "), Stall().Items.FreeMoney, Stall().Items.BoundMoney));
    co_await CharacterScreen::Return(this);
    if (!AtMenu())
        co_return;
    // Checked at the menu, before B's own data can cover up what A left behind.
    Check(AllItems().empty() && client->SceneId < 0, "R-4: karakter seçiminde ne eşya ne sahne kaldı");
    co_await CharacterScreen::Play(this, _b, Entered);
    if (!InWorld())
        co_return;
    const auto window = UI::ZelkW5StallUi::Instance;
    // Without a rented stall these values would be at rest anyway and the checks would say
    // nothing.
    if (_rented) {
        Check(Stall().Mode == ZelkStallMode::None && Stall().MyIndex == -1 && Stall().SellLog.empty(),
              Format("R-3: B'de tezgâh durumu temiz (kip {0}, yer {1}, satış günlüğü {2})", Base::EnumName(Stall().Mode),
                     Stall().MyIndex, Stall().SellLog.size()));
        Check(window && !window->SellShown(), Format("R-3: satıcı penceresi kapalı ({0})", window && window->SellShown()));
    }
    const Items::ItemList now = AllItems();
    std::vector<std::string> carried;
    for (const auto& item : now)
        if (before.contains(item->Erid))
            carried.push_back(Format("p{0} {1}", item->Panel, item->ExcelId));
    // The full count is taken before the list is cut to six names for the report. The minimum
    // keeps resize from filling a shorter list up with empty strings: 2 stay 2, and 40 become 6.
    const size_t count = carried.size();
    carried.resize(std::min<size_t>(count, 6));
    // B must have items of his own, or an inventory that never loaded would look like one with
    // nothing carried over.
    Check(!now.empty() && count == 0,
          Format("R-4: B'nin izleyicisinde A'nın eşyası yok ({0}: {1})", count, Base::Join(carried, ", ")));
    co_await Shot("r34_b");

    co_await CharacterScreen::Return(this);
    if (!AtMenu())
        co_return;
    co_await CharacterScreen::Play(this, _a, Entered);
    // The stall was A's, so his return is the case where an old mode could come back.
    if (InWorld() && _rented)
        Check(Stall().Mode == ZelkStallMode::None,
              Format("R-3: A'ya dönüşte tezgâh yok (sunucu çıkışta kapattı; kip {0})", Base::EnumName(Stall().Mode)));
}

}
