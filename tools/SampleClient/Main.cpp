// Makes a small client data directory from the files in data/: SampleClient WORDS DATA CLIENT

#include "ItemResources.h"
#include "Libraries.h"
#include "Maps.h"
#include "PowerMap.h"
#include "QuestResources.h"
#include "Skills.h"
#include "Tables.h"
#include "Texts.h"

#include "Base/Files.h"
#include "Base/Text.h"

#include <cstdio>
#include <exception>

using namespace SampleClient;

namespace {

/// Words that nobody may say. They are looked for inside of others too, so a short one would hide harmless texts.
void WriteWordFilter(const Fragments& data, const Path& client)
{
    std::string file;
    for (const char16_t unit : Zelk::Base::ToUtf16(data.TextOf("Hardcore.txt")))
        file += {char(unit), char(unit >> 8)};
    Zelk::Base::Files::Write(client / "region" / "ChinesePRC" / "WordFilter" / "Hardcore.txt", file);
}

}

int main(int argc, char** argv)
{
    if (argc != 4 && !(argc == 5 && argv[4] == std::string_view("en"))) {
        std::fputs("usage: SampleClient WORDS DATA CLIENT [en]\n", stderr);
        return 2;
    }
    try {
        const Fragments data(argv[2]);
        const Path client = argv[3];
        Texts texts(data, Words(argv[1]), /*englishEdition*/ argc == 5);
        WriteRuleTables(data, texts, client);
        const std::vector<SampleSkill> skills = WriteSkills(data, texts, client);
        WriteMaps(data, texts, client);
        WriteLibraries(data, client);
        WritePowerMap(client);
        WriteWordFilter(data, client);
        for (const std::string& name : data.NamesEndingIn(".cfg"))
            Zelk::Base::Files::Write(client / (name == "System.cfg" ? "data" : "erdata") / name, data.TextOf(name));
        for (const std::string& name : data.NamesEndingIn(".ini"))
            Zelk::Base::Files::Write(client / "data" / name, data.TextOf(name));
        const Path generated = client.parent_path() / "generated";
        WriteItemResources(data, texts, client, generated / "Zelk");
        WriteSkillResources(data, skills, texts, client, generated / "Zelk");
        WriteQuestResources(texts, client, generated / "ZelkUI");
        WriteSceneNames(data, texts, generated / "ZelkUI");
        texts.Write(client);    // the tables have brought their own
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "SampleClient: %s\n", error.what());
        return 1;
    }
}
