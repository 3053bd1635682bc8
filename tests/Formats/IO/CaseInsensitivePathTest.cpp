/*
 * Checks that paths written with other letter case, backslashes, doubled slashes or dots lead to
 * the names really on disk, and that a resolver keeps what it has learned of a folder. The tests
 * make real files in a temporary folder and compare whole paths, so a match must carry the
 * spelling on disk, not the one asked for. InAnyCase has its own test, since it also accepts
 * folders and falls back to the path as asked.
 */
#include "Formats/IO/CaseInsensitivePath.h"

#include "Base/Files.h"

#include <gtest/gtest.h>

using Zelk::Formats::IO::CaseInsensitivePath;
namespace Files = Zelk::Base::Files;

TEST(CaseInsensitivePath, FindsFilesAsTheLegacyFilesNameThem)
{
    const Files::TemporaryFolder folder;
    const Files::Path scenes = folder.At() / "profile" / "Scene.idx";
    Files::Write(scenes, "");
    Files::Write(folder.At() / "Şehir.map", "");

    const struct {
        const char* relative;
        std::optional<Files::Path> found;
    } cases[] = {
        {"profile/Scene.idx", scenes},
        {"Profile\\SCENE.IDX", scenes},
        {"profile//scene.idx/", scenes},
        {".\\PROFILE\\..\\profile\\scene.idx", scenes},
        {"şehir.MAP", folder.At() / "Şehir.map"},
        {"", folder.At()},
        {"/\\", folder.At()},
        {".", folder.At()},
        {"PROFILE", std::nullopt},                // a folder where a file is asked for
        {"profile/scene.idx/x", std::nullopt},    // a file where a folder is
        {"profile/other.idx", std::nullopt},
        {"other/scene.idx", std::nullopt},
    };
    CaseInsensitivePath paths;
    for (const auto& c : cases)
        EXPECT_EQ(paths.Resolve(folder.At(), c.relative), c.found) << c.relative;
    // Two steps up from the root stay at the root; with no name left to look up, the start folder
    // itself is the answer, as for "" and "." above.
    EXPECT_EQ(paths.Resolve("/", "..\\.."), Files::Path("/"));
}

TEST(CaseInsensitivePath, RemembersEachFolder)
{
    const Files::TemporaryFolder folder;
    CaseInsensitivePath paths;
    // These two questions must come before the files are written: they make the resolver note what
    // the folder holds, and that "later" does not exist yet.
    EXPECT_EQ(paths.Resolve(folder.At(), "NEW.txt"), std::nullopt);
    EXPECT_EQ(paths.Resolve(folder.At() / "later", "A.txt"), std::nullopt);

    Files::Write(folder.At() / "new.txt", "");
    Files::Write(folder.At() / "later" / "a.txt", "");
    // The same resolver still goes by what it noted, so NEW.txt is missed, while the exact
    // spelling new.txt is found. Only a fresh resolver matches NEW.txt.
    EXPECT_EQ(paths.Resolve(folder.At(), "NEW.txt"), std::nullopt);
    EXPECT_EQ(paths.Resolve(folder.At(), "new.txt"), folder.At() / "new.txt");
    EXPECT_EQ(paths.Resolve(folder.At() / "later", "A.txt"), std::nullopt);
    EXPECT_EQ(CaseInsensitivePath().Resolve(folder.At(), "NEW.txt"), folder.At() / "new.txt");
}

TEST(CaseInsensitivePath, GivesAFileOrFolderForOneQuestion)
{
    const Files::TemporaryFolder folder;
    const Files::Path file = folder.At() / "ERData" / "Data" / "Equip.bin";
    Files::Write(file, "");
    using Zelk::Formats::IO::InAnyCase;
    EXPECT_EQ(InAnyCase(folder.At(), "erdata/data/equip.bin"), file);
    EXPECT_EQ(InAnyCase(folder.At(), "erdata/data"), file.parent_path());
    EXPECT_EQ(InAnyCase(folder.At(), "erdata/other.cfg"), folder.At() / "erdata/other.cfg") << "as asked for, when there is none";
}
