/*
 * Takes one character class from login to its first fight and gathers the evidence. RunClass
 * resets the current row, record and short name, and the other methods read and fill these, so it
 * has to run first. ComeIn logs in, previews the model, creates the character if the slot is empty
 * and enters the world; CheckModel and the trials at the training ground follow only if nothing
 * has failed by then. Each class ends with its record stored and, once a login was tried, with a
 * logout.
 */
#include "SelfTests/Gameplay/ZelkClassesAutoTest.h"

#include "Engine/Animation/Animator.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Fx/ZelkCombatFx.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkClassCatalog;

namespace {

struct Names {
    std::string Short, Character;
};

// A profession that is not listed gets made-up names: 3 becomes "p3" and "U15M3". The short name
// goes into picture names and the record, the other is the name asked for at creation.
Names NamesOf(int32_t profession)
{
    static const std::map<int32_t, Names> known = {
        {0, {"dovuscu", "U15Dovuscu"}},
        {1, {"muhafiz_kadin", "U15MuhafizK"}},
        {2, {"sifaci", "U15Sifaci"}},
        {4, {"gok_buyucusu_kadin", "U15GokBuyucuK"}},
        {5, {"kizil_buyucu", "U15KizilBuyucu"}},
        {8, {"dovuscu_erkek", "U15DovuscuE"}},
        {9, {"muhafiz", "NuvarSavasci"}},
        {10, {"sifaci_erkek", "U15SifaciE"}},
        {12, {"gok_buyucusu", "U15GokBuyucu"}},
    };
    return known.contains(profession) ? known.at(profession) : Names{Format("p{0}", profession), Format("U15M{0}", profession)};
}

}

Routine ZelkClassesAutoTest::RunClass(int32_t profession, Seat seat)
{
    const auto* const entry = ZelkClassCatalog::Get(profession);
    // Remembers how many failures earlier classes left behind, so that this class is judged on its
    // own.
    _failMark = fails.size();
    // Has to be set before ComeIn, which takes the profession from this row.
    _row = {profession, {}};
    _short = NamesOf(profession).Short;
    _record = Json::MakeObject().Set("profession", profession).Set("short", _short).Set("user", seat.User).Set("slot", seat.Slot);
    Step(Format("========== meslek {0} {1} ({2}) — {3} yuva {4}", profession, entry ? entry->name : "", _short, seat.User,
                seat.Slot));
    // A class without a catalogue entry or model is recorded as failed before any login, so there
    // is no session to end. The entry is dereferenced freely after this point.
    if (!entry || !entry->HasModel()) {
        Fail(Format("meslek {0}: katalogda model yok", profession));
        _classes.Add(_record.Set("ok", false));
        co_return;
    }
    _record.Set("name", entry->name).Set("figure", entry->figure).Set("sex", entry->sex);

    co_await ComeIn(seat);
    if (!HasFailed()) {
        CheckModel();
        co_await GoTraining();
        Frame(4.2f, 14, -20);
        co_await Seconds(0.6);
        co_await Picture(ModelColumn, "model");
        co_await NormalAttack();
        co_await TrySkills(seat.Slot);
        co_await Equip();
        _sheet.push_back(_row);
    }
    // The verdict is taken after the last trial and before the logout. Both lines run for a failed
    // class too, so the next one does not start inside this session.
    _classes.Add(_record.Set("ok", !HasFailed()));
    co_await Logout();
}

std::string ZelkClassesAutoTest::PictureName(std::string_view what) const { return Format("meslek_{0}_{1}.png", _short, what); }

Routine ZelkClassesAutoTest::Picture(Column column, std::string what)
{
    _row.Pictures[column] = ShotPath(PictureName(what));
    co_await Shot(PictureName(what));
}

// ---- into the world

Routine ZelkClassesAutoTest::ComeIn(Seat seat)
{
    co_await Login(seat.User, Format("meslek {0}", _row.Profession));
    co_await Seconds(1.2);
    if (HasFailed())
        co_return;
    if (preview)
        co_await ShowPreview();

    // Remembered now, because after creation the slot is filled and would no longer tell that the
    // character is new.
    const bool creates = !FindSlot(client->Characters, seat.Slot);
    if (creates)
        co_await CreateCharacter(seat.Slot);
    // Looked up again, since creation changes the list. It can be empty only if both attempts in
    // CreateCharacter ran out of time.
    const Net::CharSlot* const character = FindSlot(client->Characters, seat.Slot);
    if (!character)
        co_return;
    const auto& info = character->Info;
    Step(Format("karakter: '{0}' meslek {1} cinsiyet {2} sv {3} sahne {4}{5}", info.CharacterName, info.Profession, info.Sex,
                info.Level, info.Scenario, creates ? " (yeni)" : ""));
    // A character of another class makes the run pointless, so it stops before entering. A wrong
    // sex is only recorded as a failure, and the entry still goes ahead.
    if (info.Profession != _row.Profession)
        co_return FailClass(Format("yuva {0}'ta başka meslek ({1})", seat.Slot, info.Profession));
    if (const uint8_t sex = ZelkClassCatalog::SexOf(_row.Profession); info.Sex != sex)
        FailClass(Format("cinsiyet {0} ≠ {1}", info.Sex, sex));
    _record.Set("char", info.CharacterName).Set("created", creates).Set("charSex", int32_t(info.Sex));
    co_await EnterSlot(seat.Slot);
}

Routine ZelkClassesAutoTest::ShowPreview()
{
    const auto* const entry = ZelkClassCatalog::Get(_row.Profession);
    // The callback is empty because readiness is polled on the next line.
    entry->LoadModel([](const auto&) {});
    co_await WaitFor([&] { return entry->ModelReady(); }, 30, _short + ": model", Soft);
    const bool isShown = preview->Show(_row.Profession);
    co_await Frames(2);
    // The reference is bound to the path stored in the row, which is set even if no picture is
    // written. In batch mode none is saved, but the model is checked all the same.
    const std::string& path = _row.Pictures[PreviewColumn] = ShotPath(PictureName("onizleme"));
    if (isShown && !Engine::Application::IsBatch()) {
        preview->SavePng(path);
        AddShot(path);
    }
    if (!isShown || preview->VisibleRenderers == 0)
        FailClass("önizleme modeli yok");
    Step(Format("önizleme: {0}, {1} görünür parça → {2}", entry->figure, preview->VisibleRenderers, path));
    _record.Set("previewRenderers", preview->VisibleRenderers);
    preview->Hide();
}

Routine ZelkClassesAutoTest::CreateCharacter(int32_t slot)
{
    constexpr uint16_t village = 31;
    // The second attempt cuts the name to 15 characters and adds "B", so it never exceeds 16:
    // "U15Dovuscu" becomes "U15DovuscuB".
    constexpr size_t mostKept = 15;    // of a name that is taken
    const int32_t profession = _row.Profession;
    // Searches the client's list anew on each call, which is what lets the waits below notice the
    // character.
    const auto exists = [&] { return FindSlot(client->Characters, slot) != nullptr; };
    std::string name = NamesOf(profession).Character;
    Step(Format("yuva {0} boş → oluştur '{1}' meslek {2} ({3}) cinsiyet {4}", slot, name, profession,
                ZelkClassCatalog::Get(profession)->name, ZelkClassCatalog::SexOf(profession)));
    client->CreateCharacter(name, slot, uint8_t(profession), village);
    // A soft wait, since a name that is already taken is an expected outcome here; the wait for
    // the second name is not soft.
    co_await WaitFor(exists, 12, _short + ": oluşturma '" + name + "'", Soft);
    if (exists())
        co_return;
    name = name.substr(0, mostKept) + "B";
    Step("oluşturma tutmadı → '" + name + "' ile yeniden");
    client->CreateCharacter(name, slot, uint8_t(profession), village);
    co_await WaitFor(exists, 15, _short + ": oluşturma (NMC_CREATECHARACTER_RETURN + liste)");
}

void ZelkClassesAutoTest::CheckModel()
{
    namespace SkillDb = Skills::ZelkSkillDb;
    constexpr size_t mostNamed = 6;
    const Game::ZelkAvatar& self = *client->Self;
    const Game::ZelkCombat& combat = *client->combat;
    const std::string& figure = ZelkClassCatalog::Get(_row.Profession)->figure;
    // Strips the common prefix and suffix to leave the part that mesh names share:
    // "C_ZhuJue_Foo_001" would leave "Foo".
    const std::string stem = Base::Replace(Base::Replace(figure, "_001", ""), "C_ZhuJue_", "");
    std::vector<std::string> parts;
    // Only enabled renderers count, as the model in use is to be judged. One without a mesh is
    // listed by its node name.
    for (const auto& renderer : self.MyNode().All<Engine::SkinnedMeshRenderer>())
        if (renderer->Enabled())
            parts.push_back(renderer->Mesh() ? renderer->Mesh()->Name : renderer->MyNode().Name);

    const bool modelOk = self.profession == _row.Profession
                         && std::ranges::any_of(parts, [&](const std::string& part) { return Base::Contains(part, stem); });
    // Names at most six parts. The count is limited by the list's size because taking more from a
    // span than it holds is undefined.
    if (!modelOk)
        FailClass(Format("oyundaki model mesleğin figürü değil (meslek {0}, parçalar {1})", self.profession,
                         List(std::span(parts).first(std::min(parts.size(), mostNamed)), ",")));
    // The skill table is compared by profession and by figure, so a table still loaded for another
    // class is noticed.
    const bool skillDbOk = SkillDb::Profession() == _row.Profession && SkillDb::Figure() == figure;
    if (!skillDbOk)
        FailClass(Format("beceri tablosu meslek {0} ({1})", SkillDb::Profession(), SkillDb::Figure()));

    // A missing animator or controller gives 0 clips and an empty name in the report, and is not a
    // failure here.
    const auto controller = self.animator ? self.animator->Controller() : nullptr;
    const int32_t clips = controller ? int32_t(controller->Clips().size()) : 0;
    Step(Format("oyunda: '{0}' meslek {1} sv {2} HP {3:0.#}/{4:0.#} MP {5:0.#}/{6:0.#}; parçalar [{7}]; animatör {8} ({9} klip); "
                "beceri tablosu {10}; normal saldırı ERID 0x{11:X} beceri {12} zincir [{13}]",
                self.displayName, self.profession, combat.Level, combat.Hp, combat.MaxHp, combat.Mp, combat.MaxMp,
                List(parts, ", "), controller ? controller->Name : "", controller ? Format("{0}", clips) : "",
                SkillDb::SkillCount(), combat.NormalAttackErid(), combat.NormalSkillId(), List(self.attackUnits, ",")));
    _record.Set("modelOk", modelOk).Set("skillDbOk", skillDbOk).Set("parts", Texts(parts)).Set("clips", clips);
}

// ---- at the training ground

Routine ZelkClassesAutoTest::GoTraining()
{
    co_await Goto(fightScene);
    co_await Tp(trainingArea);
    // Waits for more than one monster, but softly: if none comes within reach, NormalAttack
    // reports it.
    co_await WaitFor([this] { return Monsters().size() > 1; }, 10, "eğitim canavarları", Soft);
}

// The nearest monster, or an empty reference if it is farther away than the given distance; one
// exactly at that distance still counts.
Scenario::Npc ZelkClassesAutoTest::Nearest(float most) const
{
    const Npc monster = NearestMonster();
    return monster && DistanceTo(monster) <= most ? monster : Npc();
}

Routine ZelkClassesAutoTest::NormalAttack()
{
    const auto combat = client->combat;
    // These counters keep running, so their values are kept before the attack and only the
    // differences are reported.
    const int32_t sent = combat->AttacksSent, acks = combat->Acks, rejected = combat->Rejected;
    const int32_t casts = combatFx->CastSpawned, hits = combatFx->HitSpawned;
    const size_t dealt = combat->DamageDealt.size();
    if (const Npc target = Nearest(Reach); !target) {
        FailClass("normal saldırı için canavar yok");
    } else {
        // Copied now, because the target may be gone by the time the result is logged.
        const std::string name = target->displayName;
        if (const Base::Refusal no = combat->Attack(target))
            FailClass("normal saldırı: " + no.Why());
        // A rejection ends the wait as well, so a refused attack does not use up the 12 seconds.
        co_await WaitFor([&] { return combat->Acks > acks || combat->Rejected > rejected; }, 12,
                         _short + ": normal saldırı kabulü");
        co_await WaitFor([&] { return combat->DamageDealt.size() > dealt; }, 4, _short + ": normal saldırı hasarı", Soft);
        co_await Seconds(0.4);
        // Ends the engagement, so that attacking does not run on into the skill trials that come
        // next.
        combat->CancelEngage();
        Step(Format("normal saldırı → '{0}': 212 {1}, kabul {2}, ret {3}, hasar [{4}], efekt döküm {5} vuruş {6}", name,
                    combat->AttacksSent - sent, combat->Acks - acks, combat->Rejected - rejected,
                    List(Since(combat->DamageDealt, dealt), ",", "{0:0.#}"), combatFx->CastSpawned - casts,
                    combatFx->HitSpawned - hits));
        if (combat->Acks == acks)
            FailClass("normal saldırıyı sunucu kabul etmedi");
        // An attack without a visible effect is only a warning; what decides is whether it was
        // acknowledged.
        if (combatFx->CastSpawned == casts && combatFx->HitSpawned == hits)
            Warn(_short + ": normal saldırıda efekt görünmedi");
    }
    // Written even when there was no target: the differences are then 0 and "ok" is false, so each
    // class that gets this far has the same fields.
    _record.Set("normalAttack", Json::MakeObject()
                                    .Set("ok", combat->Acks > acks)
                                    .Set("skill", combat->NormalSkillId())
                                    .Set("acks", combat->Acks - acks)
                                    .Set("damage", int32_t(combat->DamageDealt.size() - dealt))
                                    .Set("castFx", combatFx->CastSpawned - casts)
                                    .Set("hitFx", combatFx->HitSpawned - hits));
    co_await Seconds(1.2);
}

}
