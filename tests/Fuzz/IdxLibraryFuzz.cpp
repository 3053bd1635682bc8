/*
 * Opens the input as a library, checks its layout and reads the data of the entries that are
 * present. The first seed has the id 7 twice.
 */
#include "Formats/Idx/IdxLibrary.h"
#include "Fuzz/Fuzz.h"
#include "TestData/IdxFile.h"

#include <sstream>

using Zelk::Formats::Idx::IdxLibrary;

std::vector<std::string> Fuzz::Seeds()
{
    TestData::IdxFile loose{{1, "one.dat", ""}};
    loose.Caps = 0;
    loose.Folder = "..\\data";
    return {TestData::IdxFile{{7, "\xC4\xE3.dat", "first"}, {7, "b", ""}, {9, "c", "third"}}.Bytes(), loose.Bytes()};
}

void Fuzz::Run(std::string_view input)
{
    std::istringstream stream{std::string(input)};
    const IdxLibrary library = IdxLibrary::Open(stream);
    library.CheckPackedLayout();
    // Each read may refuse by itself, so one damaged entry doesn't keep the others from being
    // read.
    for (const auto& entry : library.Entries())
        if (library.GetStatus(entry) != Zelk::Formats::Idx::IdxEntryStatus::Missing)
            MayRefuse([&] { library.ReadData(entry); });
}
