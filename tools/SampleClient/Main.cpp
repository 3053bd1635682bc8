// Makes a small client data directory from the files in data/: SampleClient DATA CLIENT

#include "ItemResources.h"
#include "Libraries.h"
#include "Maps.h"
#include "PowerMap.h"
#include "QuestResources.h"
#include "Skills.h"
#include "Tables.h"
#include "Texts.h"

#include "Base/Files.h"

#include <cstdio>
#include <exception>

using namespace SampleClient;

int main(int argc, char** argv)
{
    if (argc != 3 && !(argc == 4 && argv[3] == std::string_view("en"))) {
        std::fputs("usage: SampleClient DATA CLIENT [en]\n", stderr);
        return 2;
    }
    try {
        const Fragments data(argv[1]);
        const Path client = argv[2];
        Texts texts(data, /*englishEdition*/ argc == 4);
        WriteRuleTables(data, texts, client);
        const std::vector<SampleSkill> skills = WriteSkills(data, texts, client);
        WriteMaps(data, texts, client);
        WriteLibraries(data, client);
        WritePowerMap(client);
        for (const std::string& name : data.NamesEndingIn(".cfg"))
            Zelk::Base::Files::Write(client / "erdata" / name, data.TextOf(name));
        const Path generated = client.parent_path() / "generated";
        WriteItemResources(data, texts, client, generated / "Zelk");
        WriteSkillResources(data, skills, texts, client, generated / "Zelk");
        WriteQuestResources(texts, client, generated / "ZelkUI");
        texts.Write(client);    // the tables have brought their own
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "SampleClient: %s\n", error.what());
        return 1;
    }
}
