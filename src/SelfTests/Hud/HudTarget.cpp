/*
 * Takes the character to a monster, compares the target frame with the monster's own data, strikes
 * it and lets the automatic hunt run for a few seconds. One class serves two switches: the plain
 * run strikes from the first bar, while the elite run looks at an elite first, then seeks an
 * ordinary monster and strikes that from the second bar. The steps share the monster found last
 * and the places filled in the second bar, so the search must come before the look and the filling
 * before the blow. At the end the character goes back to the scene and place where it began.
 */
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Hud/Film.h"
#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkW5NpcRank.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkQuickKind;
using UI::ZelkW5Hud;
using UI::ZelkW5HudBars;
using UI::ZelkW5HudTarget;
using UI::ZelkW5HudTracker;
using UI::ZelkW5SecondBar;

/// The frame of a monster, a blow at it, and the automatic hunt. "-zelkW5Elite "SCENE X Z KIND; …"" shows an elite first, and strikes
/// from the second bar.
class HudTargetTest final : public Scenario {
    Routine Steps() override;
    Routine FindElite();
    Routine FindMonster();
    // Leaves the nearest monster within the given distance that meets the condition in the shared
    // field, or an empty one. The condition is taken by value, so it lives as long as the routine
    // and can still be asked after each wait.
    Routine Find(std::function<bool(const Npc&)> is, float near);
    Routine LookAt(Npc monster);
    Routine Ranks();
    Routine Strike();
    Routine SecondBar();
    Routine FillSecondBar();
    Routine StrikeFromSecondBar();
    Routine BarLooks();
    Routine Hunt();

    static ZelkW5HudTarget& Frame() { return *ZelkW5HudTarget::Instance; }
    static Skills::ZelkSkillBar& Bar() { return *Skills::ZelkSkillBar::Instance; }
    static std::string OrnamentOf(int32_t rank);

    // Written by the search and empty when it found none. It is tested again after waits and
    // blows, as the monster may have died or gone meanwhile.
    Npc _monster;
    std::vector<int32_t> _filled;    // places of the second bar
    // Stays -1 until a normal attack has been placed, and the blow from the second bar isn't tried
    // then.
    int32_t _attack = -1;            // that of them with the normal attack
};

namespace {

constexpr int32_t HuntScene = 31;
constexpr Base::Vec2 HuntPlace{186, 119};

const Scenario::Entry<HudTargetTest>
    target({.Switch = "-zelkW5Target", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 6}),
    elite({.Switch = "-zelkW5Elite", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 7});

}

// These words are both shown in messages and compared with what the frame reports, so they must
// match its wording to the letter. Ranks other than 1, 4 and 5 count as plain, also the -1 that
// the rank test uses.
std::string HudTargetTest::OrnamentOf(int32_t rank)
{
    return rank == 1 ? "kanat" : rank == 4 ? "ejder" : rank == 5 ? "büyük kanat" : "düz";
}

Routine HudTargetTest::Steps()
{
    const bool isElite = Engine::Application::HasArgument("-zelkW5Elite");
    // Scene and place are noted before the search, which may travel to another scene.
    const int32_t home = client->SceneId;
    const Vec2 place = Here();
    co_await (isElite ? FindElite() : FindMonster());
    Check(bool(_monster), Format("yakında canavar: {0} (sahne {1})", _monster ? _monster->displayName : "yok", client->SceneId));
    if (_monster) {
        co_await LookAt(_monster);
        co_await Shot(isElite ? "_seckin" : "_hedef");
        co_await Ranks();
    }
    // The elite is only looked at. The blow goes to an ordinary monster, so the target is dropped
    // and the search overwrites the shared monster.
    if (isElite) {
        client->combat->SelectTarget(nullptr);
        co_await FindMonster();
        const std::string found = _monster ? Format("'{0}' sv {1}", _monster->displayName, _monster->level) : "yok";
        Check(bool(_monster), Format("vuruş için sıradan canavar: {0} (sahne {1})", found, client->SceneId));
        if (_monster) {
            client->combat->SelectTarget(_monster);
            co_await Seconds(0.6f);
            // An ordinary monster must have a portrait of its own. Both an empty one and the skull
            // for targets far above the player fail here.
            Check(!Frame().TargetPortraitContent().empty() && Frame().TargetPortraitContent() != "kafatası",
                  "sıradan canavar portresi: '" + Frame().TargetPortraitContent() + "'");
            co_await Shot("_hedef_siradan");
            co_await SecondBar();
        }
    } else if (_monster) {
        co_await Strike();
    }
    co_await Hunt();
    client->combat->SelectTarget(nullptr);
    // The scene comes first, since the noted place has a meaning only there.
    if (client->SceneId != home)
        co_await Goto(home, 2);
    co_await Tp(place, 2);
    Step(Format("geri: sahne {0} konum ({1:0}, {2:0})", client->SceneId, Here().X, Here().Y));
}

// ---- whom it shows

Routine HudTargetTest::Find(std::function<bool(const Npc&)> is, float near)
{
    // The list comes sorted by distance, so the first match is the nearest. With a limit of 40 and
    // monsters at 12, 30 and 55, the one at 12 is taken if it meets the condition, and the one at
    // 55 is out of the question.
    const auto find = [&] {
        for (const Npc& each : NearestFirst(Monsters(), Here()))
            if (DistanceTo(each) <= near && is(each))
                return each;
        return Npc();
    };
    // Monsters may appear some time after the arrival, so the search is repeated for up to 15
    // seconds.
    co_await Await([&] { return bool(find()); }, 15);
    _monster = find();
    co_await Seconds(1.5f);
    // Monsters move during the pause, so the nearest one is chosen once more. If none is in reach
    // now, the earlier find is kept.
    if (const Npc again = find())
        _monster = again;
}

Routine HudTargetTest::FindMonster()
{
    constexpr float near = 40;
    if (client->SceneId != HuntScene)
        co_await Goto(HuntScene, 2);
    co_await Tp(HuntPlace);
    // Any monster will do here, so the distance is the sole condition.
    co_await Find([](const Npc&) { return true; }, near);
}

Routine HudTargetTest::FindElite()
{
    constexpr float near = 45;
    const std::string candidates = Engine::Application::Argument("-zelkW5Elite");
    // The candidates are tried in the order given, and the first place with a match ends the
    // search. In "31 186 119 7; 31 190 120" the first one wants the monster with excelId 7, the
    // second one any monster with a rank ornament.
    for (const std::string_view candidate : Base::Split(candidates, ';')) {
        const auto words = Base::Split(Base::Trim(candidate), ' ', true);
        // A candidate needs a scene and two coordinates. A shorter piece, such as the empty one
        // after a closing semicolon, is passed over.
        if (words.size() < 3)
            continue;
        const Place place = Place::Parse(Format("{0} {1} {2}", words[0], words[1], words[2]));
        // A missing or unreadable fourth word gives 0, which stands for no particular kind.
        const uint32_t kind = words.size() > 3 ? Base::ParseUInt(words[3]).value_or(0) : 0;
        if (client->SceneId != place.Scene)
            co_await Goto(place.Scene, 2);
        co_await Tp(place.At);
        // The kind is copied into the condition. With a kind the rank isn't looked at, so a plain
        // monster can be asked for as well.
        const auto isElite = [kind](const Npc& each) {
            return kind ? each->excelId == kind : OrnamentOf(UI::ZelkW5NpcRank::BossType(each->excelId)) != "düz";
        };
        co_await Find(isElite, near);
        const std::string found = _monster ? Format("'{0}' excel {1} rütbe {2} sv {3}", _monster->displayName, _monster->excelId,
                                                    UI::ZelkW5NpcRank::BossType(_monster->excelId), _monster->level)
                                           : "yok";
        Step(Format("seçkin arama: sahne {0} ({1:0} {2:0}) excel {3} → {4}", client->SceneId, place.At.X, place.At.Y, kind,
                    found));
        if (_monster)
            co_return;
    }
}

/// What the frame says of a monster.
Routine HudTargetTest::LookAt(Npc monster)
{
    client->combat->SelectTarget(monster);
    // Gives the frame time to take over the new target, and the monster time to vanish, hence the
    // test after it.
    co_await Seconds(0.6f);
    if (!monster)
        co_return Fail("canavar gitti");
    const auto& combat = *client->combat;
    // The new frame must show the name exactly. The older HUD is asked only for its beginning, so
    // it may write more behind it.
    Check(Frame().TargetShown() && Frame().TargetText() == ZelkW5HudTarget::NpcName(monster->displayName)
              && client->ui->MainHud->TargetText().starts_with(monster->displayName),
          Format("hedef çerçevesi: '{0}' %{1:0}", Frame().TargetText(), Frame().TargetFill() * 100));
    const int32_t rank = UI::ZelkW5NpcRank::BossType(monster->excelId);
    Check(Frame().TargetOrnament() == OrnamentOf(rank) && Frame().TargetRedRingShown(),
          Format("hedef rütbesi: NPC tablosu sütun 100 = {0} → çerçeve süsü '{1}' (beklenen '{2}'), düşman kırmızı halka {3}",
                 rank, Frame().TargetOrnament(), OrnamentOf(rank), Frame().TargetRedRingShown()));
    // Sizes are floating-point numbers, so a difference shorter than 0.01 counts as equal to the
    // theme.
    Check((UI::HudPlaces::Instance->TargetRect()->Size() - UI::ZelkW5Theme::Current().targetSize).Length() < 0.01f
              && !Frame().TargetMpShown(),
          Format("hedef çerçevesi ({0}, {1}) = tema; ince MP barı yalnız MP bilinirken (canavar MP'si gelmiyor)",
                 UI::HudPlaces::Instance->TargetRect()->Width(), UI::HudPlaces::Instance->TargetRect()->Height()));
    // The percentage is cut down to a whole number, and the small addition keeps rounding noise
    // from costing a point: a product of 56.99999 gives 57, while 56.5 still gives 56.
    const auto percent = int32_t(monster->HpFrac() * 100 + 0.0001f);
    Check(Frame().TargetLevelText() == std::to_string(monster->level)
              && Frame().TargetPercentText() == UI::ZelkUiText::T("W5.HUD.PERCENT", percent),
          "hedef: seviye yalnız sayı '" + Frame().TargetLevelText() + "', yüzde \"%d%%\" '" + Frame().TargetPercentText()
              + "' (katalog ③ #4, #6)");
    // The border belongs to the skull. If the gap were 10, a player of level 50 would see it on a
    // monster of level 60 but a portrait on one of level 59.
    const bool isFarAbove = monster->level - ZelkW5HudTarget::SkullLevelGap >= combat.Level;
    Check(isFarAbove ? Frame().TargetPortraitContent() == "kafatası"
                     : !Frame().TargetPortraitContent().empty() && Frame().TargetPortraitContent() != "kafatası",
          "hedef portresi boş değil: '" + Frame().TargetPortraitContent() + "' (QA tur 3 P1-2)");
}

// Forces each look on the frame through its test values, so that all of them can be pictured
// without meeting such monsters. The target itself stays selected and unchanged.
Routine HudTargetTest::Ranks()
{
    // Registered before the first value is forced, so that an early end can't leave the frame with
    // a false rank or skull.
    undo.Later([] {
        Frame().TestRank.reset();
        Frame().TestSkull.reset();
    });
    constexpr std::pair<int32_t, const char*> ranks[] = {{-1, "duz"}, {1, "kanat"}, {4, "ejder"}, {5, "buyuk_kanat"}};
    for (const auto& [rank, picture] : ranks) {
        Frame().TestRank = rank;
        // The frame picks up a forced value in its own update, so the check has to wait for it.
        co_await Frames(2);
        Check(Frame().TargetOrnament() == OrnamentOf(rank),
              Format("rütbe {0} çerçevesi: '{1}' (yalnız görüntü)", rank, Frame().TargetOrnament()));
        co_await Shot(std::string("_rutbe_") + picture);
    }
    // The rank is released before the skull is forced, so that the picture shows the skull alone.
    Frame().TestRank.reset();
    Frame().TestSkull = true;
    co_await Frames(2);
    Check(Frame().TargetPortraitContent() == "kafatası", Format("≥{0} sv üstü hedefte portre kafatası ('{1}', yalnız görüntü)",
                                                                ZelkW5HudTarget::SkullLevelGap, Frame().TargetPortraitContent()));
    co_await Shot("_hedef_kafatasi");
    Frame().TestSkull.reset();
    co_await Frames(1);
}

// ---- blows

Routine HudTargetTest::Strike()
{
    client->combat->SelectTarget(_monster);
    const float before = _monster->HpFrac();
    // A monster that is dead or gone counts as hit. This is tested first, since there is no health
    // left to compare then.
    const auto isHit = [&] { return !_monster || _monster->dead || _monster->HpFrac() < before; };
    Bar().Press(0);
    co_await WaitFor(isHit, 6, "vuruş (" + Bar().LastResult + ")");
    // One blow is enough. Without this the attack would go on and the health compared below could
    // change under the check.
    client->combat->CancelEngage();
    co_await Seconds(0.4f);
    const bool isDead = !_monster || _monster->dead;
    Step(Format("vuruş: hedef HP {0:0.00} → {1:0.00}{2}; W5 dolgu {3:0.00}", before, isDead ? 0 : _monster->HpFrac(),
                isDead ? " (öldü)" : "", Frame().TargetFill()));
    const auto legacy = client->ui->MainHud->Target->Bar("PB_HP");
    // Both HUDs must show the same fill, give or take 0.01. After a death they needn't, as the
    // target is gone.
    Check(isDead || std::abs(legacy->value - Frame().TargetFill()) < 0.01f,
          Format("hedef dolgusu W5 {0:0.00} = eski {1:0.00}", Frame().TargetFill(), legacy->value));
    co_await Shot("_vurus");
}

/// What is put into the second bar stands on the server, and works.
Routine HudTargetTest::SecondBar()
{
    co_await FillSecondBar();
    if (_attack < 0)
        co_return Fail("Bar2'ye yerleştirilecek normal saldırı yok");
    co_await StrikeFromSecondBar();
    co_await BarLooks();
    ZelkW5SecondBar& bar = ZelkW5SecondBar::Get();
    // Empties just the places this test has filled. What the player keeps in the second bar isn't
    // touched.
    for (const int32_t place : _filled)
        bar.Clear(place);
    co_await Seconds(1);
    Check(std::ranges::all_of(_filled, [&](int32_t place) { return bar.KindAt(place) == ZelkQuickKind::Empty; }),
          "Bar2 kanıt yuvaları geri boşaltıldı (" + List(_filled, ",") + ")");
}

/// With up to three things of the first one.
Routine HudTargetTest::FillSecondBar()
{
    constexpr size_t most = 3;
    ZelkW5SecondBar& bar = ZelkW5SecondBar::Get();
    const auto& bag = *Items::ZelkInventory::Instance;
    // Only empty places are used, so nothing of the player's is overwritten. The front of this
    // list is the next place to fill.
    std::vector<int32_t> free;
    for (int32_t place = 0; place < ZelkW5SecondBar::Count; place++)
        if (bar.KindAt(place) == ZelkQuickKind::Empty)
            free.push_back(place);
    // Goes through the first bar in order and stops at three copies or when no place is free. Of
    // five entries with one empty and one unlearned skill, the other three are copied.
    for (const Skills::ZelkQuickSlot& entry : Bar().Entries) {
        if (free.empty() || _filled.size() == most)
            break;
        if (entry.kind == ZelkQuickKind::Empty)
            continue;
        const bool isSkill = entry.kind == ZelkQuickKind::Skill;
        const auto* const skill = isSkill ? Skills::ZelkSkills::Instance->Slot(entry.skillSlot) : nullptr;
        // A normal attack is accepted without being learned, as the later blow depends on it.
        if (isSkill && (!skill || !(skill->Learned() || skill->IsNormalAttack()))) {
            Step(Format("Bar2: 1. çubuktaki beceri yuvası {0} öğrenilmemiş, atlandı", entry.skillSlot));
            continue;
        }
        int32_t value = isSkill ? entry.skillSlot : entry.itemId;
        std::string why = "çantada iksir yok";
        // An item entry with number 0 names no item, so the first potion in the bag takes its
        // place. If there is none the value stays 0, and the test below reports the reason set
        // above.
        if (!isSkill && !value)
            for (const auto& item : bag.Bag())
                if (item->Def() && item->Def()->IsPotion()) {
                    value = item->ExcelId;
                    break;
                }
        // The order counts: the assignment isn't tried without an item, and so the preset reason
        // is still in place for the message.
        if ((!isSkill && !value)
            || !Taken(bar.Assign(free.front(), isSkill ? ZelkQuickKind::Skill : ZelkQuickKind::Item, value), why)) {
            Step("Bar2 " + ZelkW5SecondBar::KeyLabel(free.front()) + ": " + why);
            // The place stays at the front of the free list, so the next entry gets it.
            continue;
        }
        // Only the first normal attack is remembered, even if the first bar holds several.
        if (skill && skill->IsNormalAttack() && _attack < 0)
            _attack = free.front();
        _filled.push_back(free.front());
        free.erase(free.begin());
    }
    Step(Format("ikinci çubuk kanıtı: 1. çubuktan Bar2'ye {0} kayıt ({1}), vuruş yuvası {2}", _filled.size(), List(_filled, ","),
                _attack < 0 ? "yok" : ZelkW5SecondBar::KeyLabel(_attack)));
    if (_filled.empty())
        co_return;
    // Waiting for the place filled last stands for all of them. The pause after it leaves time for
    // the pictures, which are checked next.
    co_await Await([&] { return bar.KindAt(_filled.back()) != ZelkQuickKind::Empty; }, 6);
    co_await Seconds(0.6f);
    std::vector<std::string> places;
    for (const int32_t place : _filled)
        places.push_back(ZelkW5SecondBar::KeyLabel(place) + "=" + ZelkW5HudBars::Instance->Bar2State(place) + " simge "
                         + (bar.IconAt(place) ? "var" : "yok"));
    Check(std::ranges::all_of(_filled, [&](int32_t place) { return bool(bar.IconAt(place)); }),
          "Bar2 kayıtları sunucuda (4302 → 13363), simgeler çizildi: " + Base::Join(places, " · "));
    co_await Shot("_ikinci_cubuk");
}

/// One blow only: the chain of attacks ends with it.
Routine HudTargetTest::StrikeFromSecondBar()
{
    constexpr int32_t pressed = 4;
    if (!_monster)
        co_return Fail("Bar2 vuruşu: hedef kalmadı");
    client->combat->SelectTarget(_monster);
    ZelkW5SecondBar& bar = ZelkW5SecondBar::Get();
    // Taken before the film starts, so each later comparison is with the health before the blow.
    const float before = _monster->HpFrac();
    const auto isDead = [this] { return !_monster || _monster->dead; };
    // The margin keeps tiny changes from counting: from 0.80, a hit by 0.01 means a health below
    // 0.79 or a dead monster.
    const auto isHit = [&](float by) { return isDead() || _monster->HpFrac() < before - by; };
    bool isSent = false, isStopped = false, hadGhost = false;
    // Starts at -1 so that the first dead frame makes it 0, and 2 is reached exactly two frames
    // later.
    int32_t sinceDeath = -1;
    co_await Film(this, "video_vurus", 120, [&](int32_t frame) {
        if (frame == pressed)
            isSent = bar.Press(_attack);
        // Nothing before or in the frame of the press can be the effect of the blow.
        if (frame <= pressed)
            return;
        // Ends the attack in the first frame that shows the hit. The flag keeps the call from
        // being repeated in the frames after it.
        if (!isStopped && isHit(0.01f)) {
            client->combat->CancelEngage();
            isStopped = true;
        }
        // Counts up only while the monster is dead, and looks for the ghost once, in the second
        // frame after the death was seen.
        if (isDead() && ++sinceDeath == 2)
            hadGhost = Frame().TargetGhostShown();
    });
    // The hit may come after the last frame of the film, so it gets six more seconds.
    if (!isStopped)
        co_await Await([&] { return isHit(0.01f); }, 6);
    client->combat->CancelEngage();
    // The frame's fill can lag behind the real health, so it has up to a second to fall below the
    // old value.
    co_await Await([&] { return Frame().TargetFill() < before - 0.005f; }, 1);
    const float after = isDead() ? 0 : _monster->HpFrac();
    const char* const end = isDead() ? " (öldü)" : "";
    Step(Format("Bar2 vuruş ({0}): {1}; hedef HP {2:0.00} → {3:0.00}{4}; W5 dolgu {5:0.00}; saldırı zinciri durduruldu",
                ZelkW5SecondBar::KeyLabel(_attack), isSent ? "gönderildi" : "reddedildi: " + bar.LastResult, before, after, end,
                Frame().TargetFill()));
    Check(isHit(0.005f) && Frame().TargetFill() < before - 0.005f,
          Format("hedef HP düştü: {0:0.00} → {1:0.00}{2}, W5 dolgu {3:0.00} (hasar hayaleti video_vurus karelerinde)", before,
                 after, end, Frame().TargetFill()));
    co_await Shot("_vurus");
    // Above 1 means that the ghost was looked for. If the monster lived on or died too late in the
    // film, there is nothing to judge and only a step is written.
    if (sinceDeath > 1)
        Check(!hadGhost, "öldürdükten 2 kare sonra hedef HP hayaleti yok (QA tur 2 Y2, tur 3 P2-3)");
    else
        Step("Y2: hedef bu kayıtta ölmedi, hayalet kontrolü yok");
}

// Shows the place of the normal attack in its cooldown, its other blocked looks and the moment it
// is ready again. The times are written straight into the skill slot, so no real attack is needed.
Routine HudTargetTest::BarLooks()
{
    const std::string key = ZelkW5SecondBar::KeyLabel(_attack);
    Skills::ZelkSkillSlot* const skill = ZelkW5SecondBar::Get().SkillAt(_attack);
    if (!skill)
        co_return Fail("Bar2 yuvasında beceri yok");
    Restores cooldown;
    // Both times are handed over before they are overwritten, as the real ones couldn't be found
    // again afterwards.
    cooldown.Keep(skill->CooldownEnd);
    cooldown.Keep(skill->CooldownTotal);
    skill->CooldownTotal = 6;
    // The end is a point in time, not a duration. With 4.6 of 6 seconds left, about 77 percent of
    // the cooldown remains, so both the dimming and the number can be seen.
    skill->CooldownEnd = Engine::Time::Now() + 4.6f;
    co_await Frames(2);
    Check(ZelkW5HudBars::Instance->Bar2SlotState(_attack).starts_with("bekleme"),
          "Bar2 " + key + " bekleme: dairesel karartma + sarı sayı (" + ZelkW5HudBars::Instance->Bar2SlotState(_attack)
              + "; yalnız görüntü kopyası)");
    co_await Shot("_ikinci_cubuk_bekleme");
    constexpr struct {
        int32_t Mode;
        const char *State, *Picture;
    } looks[] = {{3, "menzil dışı", "menzil_disi"}, {4, "ortak bekleme", "ortak_bekleme"}};
    for (const auto& [mode, state, picture] : looks) {
        ZelkW5HudBars::Instance->TestBar2State(_attack, mode);
        co_await Frames(2);
        Check(ZelkW5HudBars::Instance->Bar2SlotState(_attack) == state,
              Format("Bar2 {0} {1}: '{2}' (yalnız görüntü)", key, state, ZelkW5HudBars::Instance->Bar2SlotState(_attack)));
        co_await Shot(std::string("_ikinci_cubuk_") + picture);
    }
    // The forced look is taken back first, or it could hide the cooldown that runs out next.
    ZelkW5HudBars::Instance->TestBar2State(_attack, 0);
    co_await Frames(1);
    // The counter covers all flashes so far, hence the comparison with its value before the
    // cooldown ends.
    const int32_t flashes = UI::ZelkW5FxFlash::Played;
    // Brings the end so near that the place becomes ready while the film runs.
    skill->CooldownEnd = Engine::Time::Now() + 0.5f;
    co_await Film(this, "video_hazir", 45);
    Check(UI::ZelkW5FxFlash::Played > flashes || !UI::ZelkW5UiFx::Enabled(),
          Format("Bar2 hazır parlaması (efekt kütüphanesi, oynatılan {0})", UI::ZelkW5FxFlash::Played - flashes));
}

// ---- the hunt

Routine HudTargetTest::Hunt()
{
    auto& hunt = *client->ui->AutoKill;
    // The same call starts and stops the hunt, so the state has to be asked before it is called
    // again.
    hunt.Toggle();
    co_await WaitFor([&] { return hunt.LoopActive; }, 5, "oto av başladı");
    co_await Seconds(4);
    Step(Format("oto av: {0} — eski '{1}' / W5 '{2}'", hunt.LoopActive ? "açık" : "kapalı", hunt.StatusText(),
                ZelkW5Hud::Instance->AutoStatusText()));
    // Three things must hold together: the hunt runs, the pill shows the plain label, and the
    // status text stays empty.
    Check(hunt.LoopActive && ZelkW5HudTracker::Instance->PillShown()
              && ZelkW5HudTracker::Instance->PillLabel() == UI::ZelkUiText::T("W5.HUD.AUTO")    // he has no pearl to count
              && ZelkW5Hud::Instance->AutoStatusText().empty(),
          "oto av: hap görünür, uydurma durum yok ('" + ZelkW5HudTracker::Instance->PillLabel() + "')");
    co_await Shot("_otoav");
    // If the hunt has already ended by itself, another call would start it again.
    if (hunt.LoopActive)
        hunt.Toggle();
    co_await Seconds(1);
    Check(!hunt.LoopActive && !ZelkW5HudTracker::Instance->PillShown(), "oto av durduruldu");
}

}
