/*
 * Writes arbitrary bytes to a file, reads it back as a text resource and counts the cue steps in
 * each text.
 */
#include "Base/Files.h"
#include "Fuzz/Fuzz.h"
#include "GameData/Tables/MissionCueSteps.h"
#include "GameData/Tables/TxtResReader.h"
#include "TestData/TextResources.h"

#include <fstream>

using namespace Zelk::GameData::Tables;

std::vector<std::string> Fuzz::Seeds()
{
    return {TestData::TextResources({{7, "KEY", "bir!~iki", 1}, {8, "", ""}, {9, "ODD", "üç 你好"}}),
            TestData::TextResources({})};
}

void Fuzz::Run(std::string_view input)
{
    constexpr size_t headerSize = 12;    // a shorter file is refused as a caller's mistake
    if (input.size() < headerSize)
        return;
    // Static, so the folder is made once and later inputs overwrite the same file.
    static const Zelk::Base::Files::TemporaryFolder folder;
    const auto file = folder.At() / "TxtRes.bin";
    // The stream is a temporary that closes at the end of this statement, so the bytes are on file
    // before Read opens it.
    std::ofstream(file, std::ios::binary).write(input.data(), std::streamsize(input.size()));
    // The filter turns down id 8, which the first seed contains, so skipping an entry is exercised
    // too.
    for (const auto& [id, text] : TxtResReader::Read(file, [](uint32_t id) { return id != 8; }))
        MissionCueSteps::CountSteps(text);
}
