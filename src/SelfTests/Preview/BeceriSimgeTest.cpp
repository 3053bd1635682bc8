/*
 * Compares the skill pictures on the quick bar and in the W5 skill window with the pictures worked
 * out from the skill data. Steps runs a round with the separate art switched off and then one with
 * it on, and Round repeats the check for the professions given on the command line. Profession
 * switches the data, injects a made-up list of learned skills, fills the bar and opens the window,
 * after which CheckBar and CheckRows compare what is shown with Expected. The art switch and its
 * cache are shared state, so they are changed together and handed to undo.
 */
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Image.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillIconArt.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "SelfTests/Scenario.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkillBar;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;
using UI::ZelkW5SkillWin;
namespace Art = Skills::ZelkSkillIconArt;
namespace SkillDb = Skills::ZelkSkillDb;

/// A skill has the same picture on the bar and in its window, a gray one as long as it isn't learnt; with and without the
/// pictures that go before those of the sheets.
class BeceriSimgeTest final : public Scenario {
    Routine Steps() override;
    Routine Round(std::string tag);
    Routine Profession(int32_t profession, std::string tag);
    static Net::SkillListEvent ThreeLearned();
    void CheckBar(int32_t profession);
    void CheckRows(int32_t profession, const ZelkW5SkillWin& window);

    static SkillDb::Picture Expected(const ZelkSkillSlot& slot, bool isUsable);
    static bool IsArt(const SkillDb::Picture& picture, const ZelkSkillSlot& slot);
    void MakeSelf();
};

namespace {

const Scenario::Entry<BeceriSimgeTest> beceriSimgeTest({.Switch = "-zelkW5BeceriSimgeTest",
                                                        .Kind = ScenarioKind::Hosted,
                                                        .Host = "-zelkW5Offline",
                                                        .Order = 15,
                                                        .Label = "beceri simge: "});

}

Routine BeceriSimgeTest::Steps()
{
    // A player the host already has is kept. One must exist before the rounds, because Profession
    // writes to client->Self without a test.
    if (!client->Self)
        MakeSelf();
    // Read before the loop changes the switch, and captured by value, so the undo step doesn't
    // depend on this coroutine's frame.
    const bool isOff = Art::Disabled();
    undo.Later([isOff] {
        Art::SetDisabled(isOff);
        Art::ClearCache();
    });
    // Off comes first, then on. If the art was already off at the start, the second pass is
    // skipped and only the "once" pictures are taken.
    for (const bool without : {true, false}) {
        if (!without && isOff)
            continue;
        Art::SetDisabled(without);
        // The cache is dropped with every change of the switch, so that no round starts with
        // pictures kept from the other setting.
        Art::ClearCache();
        co_await Round(without ? "once" : "sonra");
    }
}

void BeceriSimgeTest::MakeSelf()
{
    const auto self = Engine::Node::Create("SahteKendiBeceri")->Add<Game::ZelkAvatar>();
    self->crid = 960100;
    self->displayName = PreviewWorld::Fake[0].Name;
    self->Place(193, 728, 0);
    // Both pointers are captured by value because this method has long returned by then. Self is
    // emptied before the node goes, so the client never points at a destroyed avatar.
    undo.Later([game = client, self] {
        game->Self = {};
        self->MyNode().Destroy();
    });
    client->Self = self;
}

Routine BeceriSimgeTest::Round(std::string tag)
{
    // The later steps use the bar, the skills and the window without testing them again, so the
    // round ends here if one is missing.
    const bool isReady = ZelkSkills::Instance && ZelkSkillBar::Instance && client->ui->Skills;
    Check(isReady, "beceriler, çubuk ve K penceresi var");
    if (!isReady)
        co_return;
    std::vector<int32_t> professions;
    // The default gives profession 12 and then 5. Words that are no number are skipped, so "12,x"
    // runs 12 alone and a list without numbers runs none.
    const std::string words = Engine::Application::Argument("-zelkBeceriMeslek", "12,5");
    for (const std::string_view word : Base::Split(words, ','))
        if (const auto profession = Base::ParseInt(word))
            professions.push_back(*profession);
    for (const int32_t profession : professions)
        co_await Profession(profession, tag);
}

/// One is learned well, two are just learned, and the rest is not.
Net::SkillListEvent BeceriSimgeTest::ThreeLearned()
{
    // The three lists run in parallel, one entry for each slot, with the slot number as index.
    // SlotRow isn't told the profession, so UseProfession has to come first, as it does in
    // Profession.
    Net::SkillListEvent list;
    int32_t valid = 0;
    for (int32_t slot = 0; slot < ZelkSkills::SlotCount; slot++) {
        // Slots from ListSlots on aren't looked up and so never count as valid.
        const auto* const row = slot < ZelkSkills::ListSlots ? SkillDb::SlotRow(slot) : nullptr;
        const bool isValid = row && row->skillId >= 2 && SkillDb::Skill(row->skillId);
        const bool isAttack = slot == ZelkSkills::CloseSlot || slot == ZelkSkills::CastSlot;
        // Counted before the level is chosen, so the first valid slot already sees 1.
        valid += isValid;
        // Each id is distinct: slot 5 gets 0x7E05. The two attack slots get one even without a
        // valid row, which lets CheckRows treat a normal attack as usable though it has no level.
        list.Erid.push_back(isValid || isAttack ? 0x7E00 + slot : -1);
        // The first valid slot gets level 10, the second and third get 0, and from the fourth on
        // it is -1, as for slots that aren't valid. So 0 still means learned and only -1 means not
        // learned.
        list.Level.push_back(!isValid || valid > 3 ? -1 : valid == 1 ? 10 : 0);
        list.ExtraLevel.push_back(0);
    }
    return list;
}

/// As the skill's data and the pictures have it; a gray one for what can't be used, where there is any.
SkillDb::Picture BeceriSimgeTest::Expected(const ZelkSkillSlot& slot, bool isUsable)
{
    // A usable skill is looked up at its own level, with -1 raised to 0; one that can't be used is
    // looked up at level 0. Without a definition or level the result is null, which the callers
    // never count as right.
    const auto* const level = slot.Def ? slot.Def->Level(isUsable ? std::max(slot.Level, 0) : 0) : nullptr;
    if (!level)
        return nullptr;
    // An art id of 0 or more takes the place of the icons named in the level's data; a negative
    // one means that the skill has no art of its own.
    const int32_t art = Art::IconFor(slot.Def, level);
    const SkillDb::Picture usual = art >= 0 ? Art::Normal(art) : SkillDb::Icon(level->icon);
    const SkillDb::Picture gray = art >= 0 ? Art::Gray(art) : SkillDb::Icon(level->iconDisable);
    // Where no gray picture exists, the usual one is expected even for a skill that can't be used.
    return isUsable || !gray ? usual : gray;
}

bool BeceriSimgeTest::IsArt(const SkillDb::Picture& picture, const ZelkSkillSlot& slot)
{
    // Either shade counts. A negative id or a missing picture is never art.
    const int32_t id = Art::IconFor(slot.Def, slot.Def ? slot.Def->Level(std::max(slot.Level, 0)) : nullptr);
    return id >= 0 && picture && (picture == Art::Normal(id) || picture == Art::Gray(id));
}

void BeceriSimgeTest::CheckBar(int32_t profession)
{
    const auto& bar = *ZelkSkillBar::Instance;
    int32_t entries = 0, right = 0;
    // Only places holding a learned skill are counted. Since 0 of 0 would look like success, the
    // check also wants at least one entry.
    for (int32_t i = 0; i < ZelkSkillBar::Count; i++)
        if (const ZelkSkillSlot* const slot = bar.SkillAt(i); slot && slot->Learned()) {
            entries++;
            // The picture is tested first, because two missing pictures would compare as equal.
            right += bar.IconAt(i) && bar.IconAt(i) == Expected(*slot, true);
        }
    Check(entries > 0 && right == entries, Format("meslek {0}: çubuk simgeleri {1}/{2}", profession, right, entries));
}

void BeceriSimgeTest::CheckRows(int32_t profession, const ZelkW5SkillWin& window)
{
    const auto& skills = *ZelkSkills::Instance;
    size_t right = 0, art = 0, gray = 0;
    bool hasArt = false;
    const std::vector<int32_t>& listed = window.ListedNow();
    for (size_t row = 0; row < listed.size(); row++) {
        const ZelkSkillSlot* const slot = skills.Slot(listed[row]);
        // A row without a skill has nothing to compare. It counts as right so that the sum can
        // still reach the number of listed rows.
        if (!slot || !slot->Def) {
            right++;
            continue;
        }
        const SkillDb::Picture shown = window.Row(row).slot->icon->Sprite();
        // A normal attack needs no level, only an id from the list.
        const bool isUsable = slot->Learned() || (slot->IsNormalAttack() && slot->HasErid());
        right += shown && shown == Expected(*slot, isUsable);
        // Counts a row only if its picture differs from the usual one, so a skill that has no gray
        // picture adds nothing here.
        gray += !isUsable && shown != Expected(*slot, true);
        art += IsArt(shown, *slot);
        // Asks the data and not the picture shown, so that art which exists but isn't displayed
        // fails below instead of being skipped.
        hasArt = hasArt || Art::IconFor(slot->Def, slot->Def->Level(0)) >= 0;
    }
    Check(!listed.empty() && right == listed.size(),
          Format("meslek {0}: K satır simgeleri {1}/{2}, gri {3}", profession, right, listed.size(), gray));
    if (Art::Disabled())
        Check(art == 0, Format("meslek {0}: yeni set kapalıyken yeni simge yok ({1})", profession, art));
    else if (hasArt)
        Check(art > 0 && gray > 0, Format("meslek {0}: yeni set {1}, gri {2}", profession, art, gray));
    else
        Skip(Format("meslek {0}: yeni simge seti", profession), "bu becerilerin ayrı resmi yok");
}

Routine BeceriSimgeTest::Profession(int32_t profession, std::string tag)
{
    Check(SkillDb::UseProfession(profession), Format("meslek {0} verisi", profession));
    client->Self->profession = profession;
    // The learned list goes in first, then the bar is filled and then redrawn, with a frame after
    // each step before CheckBar reads the result.
    Inject(ThreeLearned());
    co_await NextFrame();
    ZelkSkillBar::Instance->AutoFill();
    co_await NextFrame();
    client->ui->MainHud->RefreshQuickBar();
    co_await NextFrame();
    CheckBar(profession);

    const auto& legacy = client->ui->Skills;
    // Toggle would close a window that is already open.
    if (!legacy->Open())
        legacy->Toggle();
    co_await Seconds(0.7);
    auto* const window = UI::ZelkW5Windows::Instance ? UI::ZelkW5Windows::Instance->Find<ZelkW5SkillWin>() : nullptr;
    const bool isOpen = window && window->Win->IsOpen();
    Check(isOpen, Format("meslek {0}: W5 beceri penceresi açık", profession));
    if (!isOpen)
        co_return;
    window->Tabs->Select(0);
    co_await Seconds(0.6);
    const auto learned = ZelkSkills::Instance->LearnedSlots();
    // Takes the first learned skill that isn't a normal attack; if there is none, the selection
    // isn't checked.
    const auto chosen = std::ranges::find_if(learned, [](const ZelkSkillSlot* slot) { return !slot->IsNormalAttack(); });
    if (chosen != learned.end()) {
        window->Select((*chosen)->Index);
        co_await NextFrame();
        Check(window->Sel() == *chosen, Format("meslek {0}: öğrenilmiş beceri seçildi", profession));
    }
    CheckRows(profession, *window);
    co_await Shot(Format("beceri_{0}_{1}", profession, tag));
    window->Tabs->Select(1);
    co_await Seconds(0.6);
    co_await Shot(Format("beceri_{0}_diger_{1}", profession, tag));
    // The first tab is chosen again before the window closes, so the next profession doesn't begin
    // on the second one.
    window->Tabs->Select(0);
    legacy->Toggle();
    co_await Seconds(0.6);
}

}
