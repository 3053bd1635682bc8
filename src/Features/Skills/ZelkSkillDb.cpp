/*
 * Reads the skill files of professions and answers look-ups by skill, unit, bullet, state and
 * icon. BookOf loads a file once and keeps the result in the shelf; Current picks the book that
 * most queries go to, loading it when first needed. UseProfession changes that book, Reload
 * forgets which books are known and reads again. Books are never removed, so pointers handed out
 * earlier stay valid.
 */
#include "Features/Skills/ZelkSkillDb.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Features/Skills/IconSheets.h"
#include "Features/Skills/ZelkSkillIconArt.h"
#include "Features/Skills/ZelkStateDb.h"

#include <deque>

namespace Zelk::Skills::ZelkSkillDb {

namespace {

constexpr int32_t FirstProfession = 9;

/// A file with what finds things in it.
struct Book {
    // File is declared first because the members after it are built from it. ByUnit points into
    // its levels, so a Book must not be copied or moved once it is built. Where two levels share a
    // unit, the first one read wins.
    explicit Book(ZelkSkillDataFile file) : File(std::move(file))
    {
        for (const ZelkSkillDef& skill : File.skills)
            for (const ZelkSkillLevel& level : skill.levels)
                ByUnit.try_emplace(level.unit, skill.id, &level);
    }

    const ZelkSkillDataFile File;
    RowsById<ZelkSkillDef> Skills{File.skills};
    RowsById<ZelkBulletRow> Bullets{File.bullets};
    RowsById<ZelkStateRow> States{File.states};
    IconSheets Icons{File.atlas.empty() ? AtlasResource : File.atlas, File.icons};
    std::unordered_map<int32_t, std::pair<int32_t, const ZelkSkillLevel*>> ByUnit;    // the skill's id and its level
};

struct Shelf {
    // A deque that only grows at its end leaves its elements where they are; a vector would move
    // the books and break the pointers into them.
    std::deque<Book> All;                     // also those that were read anew since: their records may still be held
    std::map<int32_t, Book*> ByProfession;    // null: it has no file
    int32_t Profession = FirstProfession;
    Book* Current = nullptr;
};
Shelf& shelf = *new Shelf;

Book* BookOf(int32_t profession)
{
    // A null that was found counts as known too, so a missing file is not looked for again until
    // Reload.
    if (const auto known = shelf.ByProfession.find(profession); known != shelf.ByProfession.end())
        return known->second;
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(ResourceFor(profession));
    // If Parse throws, nothing has been stored yet, and the next call reads the file again.
    Book* book = file ? &shelf.All.emplace_back(ZelkSkillDataFile::Parse(file->Text)) : nullptr;
    return shelf.ByProfession[profession] = book;
}

Book& Current()
{
    // First the chosen profession, then the first one. The second round does nothing if the first
    // has found a book.
    for (const int32_t profession : {shelf.Profession, FirstProfession})
        if (!shelf.Current)
            shelf.Current = BookOf(profession);
    // An empty book stands in when neither has a file, so callers get a valid reference and Loaded
    // tells false.
    if (!shelf.Current)
        shelf.Current = &shelf.All.emplace_back(ZelkSkillDataFile());
    return *shelf.Current;
}

const ZelkSkillLevel* LevelOrFirst(int32_t skillId, int32_t level)
{
    // A negative level counts as 0, and one beyond the last falls back to the first: level 12 of a
    // skill with ten levels gives level 0.
    const ZelkSkillLevel* wanted = Level(skillId, std::max(level, 0));
    return wanted ? wanted : Level(skillId, 0);
}

}

std::string ResourceFor(int32_t profession)
{
    // Profession 9 gives "Zelk/beceri_k6", profession 4 gives "Zelk/beceri_p4".
    return profession == FirstProfession ? Resource : Base::Format("Zelk/beceri_p{0}", profession);
}

void Ensure() { Current(); }

void Reload()
{
    // All keeps its books here, since records from them may still be held. Each Reload therefore
    // adds to the memory in use.
    shelf.ByProfession.clear();
    shelf.Current = nullptr;
    // Its pictures belong to levels of the old data. UseProfession clears it for the same reason.
    ZelkSkillIconArt::ClearLevelCache();
    Ensure();
}

bool UseProfession(int32_t profession)
{
    if (profession < 0)
        return false;
    // Without a current book this goes on to load one, even when the profession stays the same.
    if (profession == shelf.Profession && shelf.Current)
        return true;
    Book* book = BookOf(profession);
    if (!book) {
        Base::Log::Warning("[ZELK] meslek {0}: beceri verisi yok ({1})", profession, ResourceFor(profession));
        return false;
    }
    // Set only once the book is there, so a failure leaves the former profession and its data in
    // use.
    shelf.Profession = profession;
    shelf.Current = book;
    ZelkSkillIconArt::ClearLevelCache();
    return true;
}

int32_t Profession() { return shelf.Profession; }
const ZelkSkillDataFile& Data() { return Current().File; }

const ZelkSkillDataFile* DataFor(int32_t profession)
{
    // Looking at another profession loads and keeps its file but does not switch to it.
    const Book* book = profession == shelf.Profession ? &Current() : BookOf(profession);
    return book ? &book->File : nullptr;
}

bool Loaded() { return SkillCount() > 0; }
int32_t SkillCount() { return Current().Skills.Count(); }
int32_t IconCount() { return Current().Icons.Count(); }
int32_t NormalAttackSkill() { return Data().normalAttackSkill; }
const std::string& Figure() { return Data().figure; }

const std::vector<ZelkSkillSlotRow>& Slots() { return Data().slots; }
// A negative slot becomes a huge size_t and fails the same test as one past the end.
const ZelkSkillSlotRow* SlotRow(int32_t slot) { return size_t(slot) < Slots().size() ? &Slots()[size_t(slot)] : nullptr; }
const ZelkSkillDef* Skill(int32_t skillId) { return Current().Skills.Find(skillId); }
const ZelkBulletRow* Bullet(int32_t bulletId) { return Current().Bullets.Find(bulletId); }
const ZelkStateRow* ClassState(int32_t stateId) { return Current().States.Find(stateId); }

const ZelkSkillLevel* Level(int32_t skillId, int32_t level)
{
    const ZelkSkillDef* skill = Skill(skillId);
    return skill ? skill->Level(level) : nullptr;
}

const ZelkStateRow* State(int32_t stateId)
{
    const ZelkStateRow* own = ClassState(stateId);
    return own ? own : ZelkStateDb::State(stateId);
}

bool TryUnit(int32_t unitId, int32_t& skillId, int32_t& level)
{
    const auto found = Current().ByUnit.find(unitId);
    const bool isKnown = found != Current().ByUnit.end();
    // Both results are written in either case, with -1 for an unknown unit.
    skillId = isKnown ? found->second.first : -1;
    level = isKnown ? found->second.second->level : -1;
    return isKnown;
}

const ZelkSkillLevel* LevelOfUnit(int32_t unitId)
{
    int32_t skillId, level;
    // TryUnit gives the level number of the row, while Level takes a place in the list. The two
    // must agree in the data: the row at place 3 has level 3.
    return TryUnit(unitId, skillId, level) ? Level(skillId, level) : nullptr;
}

const ZelkSkillLevel* LevelOfUnitFor(int32_t profession, int32_t unitId)
{
    // A negative profession means the current one.
    if (profession < 0 || profession == shelf.Profession)
        return LevelOfUnit(unitId);
    const Book* book = BookOf(profession);
    return book && book->ByUnit.contains(unitId) ? book->ByUnit.at(unitId).second : nullptr;
}

std::string Name(int32_t skillId, int32_t level)
{
    const ZelkSkillLevel* row = LevelOrFirst(skillId, level);
    return row && !row->name.empty() ? row->name : Base::Format("#{0}", skillId);
}

Picture SkillIcon(int32_t skillId, int32_t level)
{
    const ZelkSkillLevel* row = LevelOrFirst(skillId, level);
    const Picture art = ZelkSkillIconArt::Normal(ZelkSkillIconArt::IconFor(Skill(skillId), row));
    // The separate art comes first; the atlas icon of the level serves where there is none.
    return art || !row ? art : Icon(row->icon);
}

Picture SkillGrayIcon(int32_t skillId, int32_t level)
{
    const ZelkSkillLevel* row = LevelOrFirst(skillId, level);
    const int32_t art = ZelkSkillIconArt::IconFor(Skill(skillId), row);
    // Once an art id exists, the answer of Gray stands, even a null one. The atlas is asked only
    // when there is no id.
    return art >= 0 ? ZelkSkillIconArt::Gray(art) : row ? Icon(row->iconDisable) : nullptr;
}

Picture Icon(int32_t iconId) { return Current().Icons.Get(iconId); }
Picture StateIcon(int32_t stateId) { return ZelkStateDb::Icon(stateId); }

}
