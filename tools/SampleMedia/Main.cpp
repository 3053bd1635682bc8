// Takes sounds out of a package of free game art: SampleMedia DATA PACKAGE OUT

#include "Sounds.h"

#include "Base/Files.h"
#include "Base/TextTable.h"
#include "Engine/Core/Folders.h"

#include <cstdio>
#include <exception>

using namespace SampleMedia;
using namespace Zelk::Base;

namespace {

/// The client would only be silent.
void CheckTables(const Path& out)
{
    // Column counts from 0 and holds the file names, separated by commas.
    const struct {
        const char *Table, *Folder;
        size_t Column;
    } tables[] = {{"Zelk/ses_kutulari.txt", "ZelkAudio/Sfx", 3}, {"Zelk/muzik.txt", "ZelkAudio/Music", 1}};
    // The tables come from the asset folder, but the files they name are looked for in the output,
    // so this must run after everything is written. A "-" names no file.
    for (const auto& [table, folder, column] : tables)
        for (const TextRow& row : TextTable(Files::ReadText(Zelk::Engine::Application::AssetFolder() / table)))
            for (const std::string_view file : Split(row.Text(column), ','))
                if (file != "-" && !Files::Exists(out / folder / file))
                    throw MissingFile(std::string(table) + " names " + std::string(file) + ", which nothing makes");
}

}

int main(int argc, char** argv)
{
    if (argc != 4) {
        std::fputs("usage: SampleMedia DATA PACKAGE OUT\n", stderr);
        return 2;
    }
    const Path data = argv[1], package = argv[2], out = argv[3];
    // A missing package ends with 0, not as a failure; a wrong call gives 2 and a failed step 1.
    if (!Files::FolderExists(package)) {
        std::printf("%s is not installed: the sample world has no music and sounds\n", package.c_str());
        return 0;
    }
    try {
        // The first column is the target below OUT, the second the source in the package.
        for (const TextRow& row : TextTable(Files::ReadText(data / "copies.tsv")))
            Files::Write(out / row.Text(0), Files::Read(package / row.Text(1)));
        WriteSounds(data, package, out);
        CheckTables(out);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "SampleMedia: %s\n", error.what());
        return 1;
    }
}
