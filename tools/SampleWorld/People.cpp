/*
 * Turns each row of the client's NPC table into one tab-separated line in each of two text files.
 */
#include "People.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "GameData/Tables/NpcTable.h"

namespace SampleWorld {

using namespace Zelk;

void WritePeople(const std::filesystem::path& client, const std::filesystem::path& out)
{
    const auto table = GameData::Tables::NpcTable::Load(client / "erdata/Data/NPC_NPC_YiBan.bin");
    std::string names = "# id, model, text of the name, text about it, name, title\n";
    std::string strengths = "# id, level, most life\n";
    for (const GameData::Tables::NpcRow& row : table.Rows) {
        // Six columns are announced and six are written: the three after the text of the name stay
        // empty, and the tabs hold their places.
        names += Base::Format("{0}\t{1}\t{2}\t\t\t\n", row.Id, row.ArtModelId, row.NameTextId);
        strengths += Base::Format("{0}\t{1}\t{2}\n", row.Id, row.Level, row.MaxHp);
    }
    Base::Files::Write(out / "Zelk/npc_adlar.txt", names);
    Base::Files::Write(out / "Zelk/npc_savas.txt", strengths);
}

}
