/*
 * Reads the table of states on first use and finds rows and icons in it. Every lookup goes through
 * Current, which loads a table if there is none yet. Reload appends a new table and leaves the old
 * ones in place, so pointers to their rows stay good.
 */
#include "Features/Skills/ZelkStateDb.h"

#include "Engine/Assets/Assets.h"
#include "Features/Skills/IconSheets.h"
#include "Features/Skills/ZelkSkillDb.h"

#include <deque>

namespace Zelk::Skills::ZelkStateDb {

namespace {

struct Table {
    explicit Table(ZelkStateTableFile file) : File(std::move(file)) {}

    // Has to be declared first: States and Icons are built from it, in order of declaration.
    const ZelkStateTableFile File;
    RowsById<ZelkStateRow> States{File.states};
    IconSheets Icons{File.atlas.empty() ? AtlasResource : File.atlas, File.icons};
};
auto& tables = *new std::deque<Table>;    // the last one counts; records of the others may still be held

Table& Current()
{
    if (tables.empty())
        Reload();
    return tables.back();
}

}

void Ensure() { Current(); }

void Reload()
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(Resource);
    // A failed load still adds an empty table, so Current doesn't try again by itself.
    tables.emplace_back(file ? ZelkStateTableFile::Parse(file->Text) : ZelkStateTableFile());
}

bool Loaded() { return StateCount() > 0; }
int32_t StateCount() { return int32_t(States().size()); }
const std::vector<ZelkStateRow>& States() { return Current().File.states; }
const ZelkStateRow* State(int32_t stateId) { return Current().States.Find(stateId); }
std::shared_ptr<Engine::Sprite> IconById(int32_t iconId) { return Current().Icons.Get(iconId); }

std::shared_ptr<Engine::Sprite> Icon(int32_t stateId)
{
    const ZelkStateRow* row = State(stateId);
    if (!row)
        row = ZelkSkillDb::ClassState(stateId);
    if (!row)
        return nullptr;
    const auto own = IconById(row->icon);
    return own ? own : ZelkSkillDb::Icon(row->icon);
}

}
