/*
 * Writes two tab-separated lists for the client, one of quests and one of scenes. The quests come
 * from the mission table on disk, so that table must be written before; the scenes come from the
 * data fragments. Both take their wording from Texts, in the edition's language.
 */
#include "QuestResources.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "GameData/Tables/MissionTable.h"

namespace SampleClient {

using namespace Zelk;
using GameData::Tables::MissionDef;
using GameData::Tables::MissionTable;

void WriteQuestResources(const Texts& texts, const Path& client, const Path& folder)
{
    // Texts::Of gives an empty text for an unknown id, so such a quest keeps its row and its
    // columns.
    const auto text = [&](int32_t id) { return texts.Of(uint32_t(id)); };
    std::string quests = "# id, name, steps (between !~), story, money, experience\n";
    const auto table = MissionTable::Load(client / "erdata" / "Data" / MissionTable::FileName);
    for (const MissionDef& quest : table.All())
        quests += Base::Format("{0}\t{1}\t{2}\t{3}\t{4}\t{5}\n", quest.Id, text(quest.NameId), text(quest.CueId),
                               text(quest.StoryId), quest.Money, quest.Exp);
    Base::Files::Write(folder / "gorev.txt", quests);
}

void WriteSceneNames(const Fragments& data, const Texts& texts, const Path& folder)
{
    std::string names = "# scene, name\n";
    for (const Fragment& fragment : data.Named("scene-names.tsv"))
        for (size_t row = 0; row < fragment.Rows.Count(); row++) {
            const Base::TextRow& cells = fragment.Rows[row];
            // This form of Choose also checks the words of both languages and can name the row in
            // a complaint.
            names += Base::Format("{0}\t{1}\n", cells.Text(0), texts.Choose(fragment, row, cells.Text(1)));
        }
    Base::Files::Write(folder / "sahne_adlari.txt", names);
}

}
