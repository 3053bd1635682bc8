/*
 * Writes small files into a test asset folder, loads them through Assets and checks which objects
 * come back. The tests build on one cache: a path and a kind lead to one shared object, which
 * stays until it is released, and a path that led nowhere is remembered too. Damaged files go to
 * Log, where the tests count the entries. Tasks from LoadLater go through Wait, which returns the
 * same objects that Load gives. The replaced stat feeds a counter, by which the last but one test
 * measures how often the disk is asked.
 */
#include "Engine/Assets/Assets.h"

#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Content/Content.h"
#include "Engine/Render/Texture.h"
#include "TestData/AssetFolder.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fcntl.h>
#include <sys/stat.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Sign {
    std::string Title = "none";
    std::shared_ptr<Sprite> Picture;
    std::shared_ptr<Sign> Next;

    // The names given here are the words an .asset file uses. The two pointers are written as
    // paths, so reading a Sign loads a Sprite or another Sign along with it.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("title", &Sign::Title);
        visit("picture", &Sign::Picture);
        visit("next", &Sign::Next);
    }
};
// Nothing below uses this object by name. It is here for what its constructor does before the
// tests run: the tests load Sign by path, while a kind without such an object, like int in the
// last test, throws.
const Assets::Data<Sign> sign;

class AssetsTest : public testing::Test, public TestData::AssetFolder {
protected:
    void PutPicture(const std::string& name, int width = 8, int height = 4) const
    {
        Picture picture(width, height, {0, 0, 0, 255});
        picture.At(0, 0) = {255, 0, 0, 255};    // lower left
        Put(name, picture.Png());
    }

    // The result may be null once the task is done: a path without a file ends that way, not with
    // an exception.
    template <typename T>
    std::shared_ptr<T> Wait(const Task<std::shared_ptr<T>>& task)
    {
        TestData::Until([&] { return task->Done(); });
        return task->Result();
    }
};

std::atomic<int> questions = 0;    // to the disk, whether a file is there

}

/// Takes the place of the system's function in the whole program.
extern "C" int stat(const char* path, struct stat* about) noexcept
{
    // Goes on through fstatat, since calling stat here would call this function again without end.
    // AT_FDCWD and the flag 0 give the meaning of stat: relative paths start at the working
    // directory and links are followed. The counter is atomic because loading may ask from several
    // threads.
    questions++;
    return ::fstatat(AT_FDCWD, path, about, 0);
}

TEST_F(AssetsTest, OnePathNamesSeveralKinds)
{
    Put("Ev/kapi.txt", "\uFEFFtable");
    // The length has to be given: the data starts with a zero byte, at which a plain C string
    // would end.
    Put("Ev/kapi.bytes", std::string("\0\1", 2));
    Put("Ev/kapi.asset", "title Kapı, picture Ev/kapi");
    PutPicture("Ev/kapi.png");
    // The byte order mark is dropped: the file has 3 + 5 bytes, and the list below counts 5 for
    // its text.
    EXPECT_EQ(Assets::Load<Assets::TextFile>("Ev/kapi")->Text, "table");
    EXPECT_EQ(Assets::Load<Assets::ByteFile>("Ev/kapi")->Bytes.size(), 2u);
    const auto door = Assets::Load<Sign>("Ev/kapi");
    EXPECT_EQ(door->Title, "Kapı");
    EXPECT_EQ(door->Picture, Assets::Load<Sprite>("Ev/kapi"));
    EXPECT_EQ(door->Picture->Texture, Assets::Load<Texture>("Ev/kapi"));
    EXPECT_EQ(door->Picture->Texture->Pixels().At(0, 0), (Pixel{255, 0, 0, 255}));

    std::vector<std::string> names;
    // The list comes ordered by kind, then path. A picture without a sheet still has one sprite,
    // named after the file, hence Ev/kapi#kapi. Sprites and sheets count 0 bytes, as the pixels
    // are counted with the texture.
    for (const Assets::Loaded& each : Assets::All())
        names.push_back(Base::Format("{0} {1} {2}", each.Kind, each.Path, each.Bytes));
    EXPECT_EQ(names, (std::vector<std::string>{"ByteFile Ev/kapi 2", "PictureSheet Ev/kapi 0", "Sign Ev/kapi 0",
                                               "Sprite Ev/kapi#kapi 0", "TextFile Ev/kapi 5", "Texture Ev/kapi 256"}));
}

TEST_F(AssetsTest, WhatIsMissingIsRememberedUntilFilesCome)
{
    for (const char* path : {"new", "../new", "/etc/hostname", "", "new#part"})
        EXPECT_FALSE(Assets::Load<Assets::TextFile>(path)) << path;
    EXPECT_FALSE(Assets::Load<Sprite>("new"));
    EXPECT_TRUE(Assets::LoadAll<Sprite>("new").empty());
    Put("new.txt", "here");
    // The file is there now, but the answer from before still holds. It takes LookAgain to make
    // Assets search anew.
    EXPECT_FALSE(Assets::Load<Assets::TextFile>("new"));
    Assets::LookAgain();
    EXPECT_TRUE(Assets::Load<Assets::TextFile>("new"));
    EXPECT_TRUE(Log.empty());
}

TEST_F(AssetsTest, DamagedFilesAreReportedOnceAndStoodInFor)
{
    Put("bad.png", "no picture");
    Put("bad.asset", "\ntitle 1 2");
    Put("lost.asset", "picture nowhere");
    // The second round must add nothing to Log: three damaged files give three entries, not six. A
    // bad picture gets a texture in its place, and the sprite made from that is no further
    // complaint. A bad Sign has no substitute and is null, while a Sign whose picture is missing
    // loads without it.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Assets::Load<Texture>("bad")->Pixels().At(8, 0), (Pixel{255, 0, 255, 255}));
        EXPECT_TRUE(Assets::Load<Sprite>("bad"));
        EXPECT_FALSE(Assets::Load<Sign>("bad"));
        EXPECT_FALSE(Assets::Load<Sign>("lost")->Picture);
    }
    ASSERT_EQ(Log.size(), 3u);
    EXPECT_TRUE(Base::Contains(Log[0], "bad.png")) << Log[0];
    EXPECT_TRUE(Base::Contains(Log[1], "bad.asset:2: ")) << Log[1];
    EXPECT_EQ(Log[2], "lost.asset:1: there is no Sprite at 'nowhere'");
}

TEST_F(AssetsTest, SpritesOfASheet)
{
    PutPicture("ui.png", 8, 4);
    Put("ui.sheet", "pixelsPerUnit 50, sprites { corner { area 0 3 2 1, border 1 0 1 0 }, rest { area 2 0 6 4 } }");
    const auto corner = Assets::Load<Sprite>("ui#corner");
    // A sheet counts y from the top. The picture is 4 high, so y 3 with height 1 becomes 4 - 3 - 1
    // = 0.
    EXPECT_EQ(corner->Area, (Rect{0, 0, 2, 1}));    // counts from below
    EXPECT_EQ(corner->PixelsPerUnit, 50);
    EXPECT_EQ(corner->Border.Left, 1);
    // Without a part, the path of a sheet means its first sprite.
    EXPECT_EQ(Assets::Load<Sprite>("ui"), corner);
    EXPECT_FALSE(Assets::Load<Sprite>("ui#other"));
    const auto all = Assets::LoadAll<Sprite>("ui");
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1]->Name, "rest");

    // Any other piece, made once.
    using enum PictureSheet::From;
    const auto piece = PictureSheet::Cut("ui", {1, 0, 4, 3});
    // Cut counts from the top unless told otherwise: 4 - 0 - 3 = 1. The same area given from the
    // bottom must find this very piece.
    EXPECT_EQ(piece->Area, (Rect{1, 1, 4, 3}));
    EXPECT_EQ(PictureSheet::Cut("ui", {1, 1, 4, 3}, Bottom), piece);
    // Clipped to the picture first: 8 - 6 = 2 wide and 4 - 2 = 2 high, which puts its lower edge
    // at 4 - 2 - 2 = 0. If nothing is left, as with x 8, the result is null.
    EXPECT_EQ(PictureSheet::Cut("ui", {6, 2, 50, 50})->Area, (Rect{6, 0, 2, 2}));
    EXPECT_FALSE(PictureSheet::Cut("ui", {8, 0, 4, 4}));
    EXPECT_FALSE(PictureSheet::Cut("none", {0, 0, 4, 4}));
}

TEST_F(AssetsTest, LoadsInTheBackground)
{
    PutPicture("ui.png");
    Put("bad.png", "");
    Put("a.asset", "title A, next b");
    Put("b.asset", "title B, next a");    // each holds the other
    const auto sprite = Assets::LoadLater<Sprite>("ui"), again = Assets::LoadLater<Sprite>("ui");
    const auto texture = Assets::LoadLater<Texture>("ui"), bad = Assets::LoadLater<Texture>("bad"),
               none = Assets::LoadLater<Texture>("none");
    const auto sign = Assets::LoadLater<Sign>("a");
    EXPECT_FALSE(texture->Done());
    // Overtakes the task that is still under way. Both must end with one and the same texture, or
    // the sprite would hold a second copy.
    const auto atOnce = Assets::Load<Texture>("ui");
    EXPECT_EQ(Wait(texture), atOnce);
    EXPECT_EQ(Wait(sprite)->Texture, atOnce);
    EXPECT_EQ(Wait(again), Wait(sprite));
    EXPECT_TRUE(Wait(bad));
    EXPECT_FALSE(Wait(none));
    EXPECT_EQ(Wait(sign)->Next->Title, "B");
    EXPECT_EQ(sign->Progress, 1);
    // What is already loaded gives a task that is done from the start.
    EXPECT_TRUE(Assets::LoadLater<Texture>("ui")->Done());
}

TEST_F(AssetsTest, ReleasesWhatNobodyHolds)
{
    PutPicture("used.png");
    PutPicture("unused.png");
    const auto sprite = Assets::Load<Sprite>("used");
    // A weak pointer, so that the test itself doesn't keep the texture alive. The other texture
    // survives because its sprite holds it.
    const std::weak_ptr<Texture> unused = Assets::Load<Texture>("unused");
    EXPECT_GT(Assets::ReleaseUnused(), 0u);
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(Assets::Load<Sprite>("used"), sprite);
    EXPECT_EQ(Assets::Load<Texture>("used"), sprite->Texture);
    EXPECT_TRUE(Assets::Load<Texture>("unused"));

    auto texture = Assets::Load<Texture>("unused");
    Assets::Release(texture);
    EXPECT_EQ(Assets::Load<Texture>("unused"), texture);    // shared as long as somebody has it
    // Needed a second time, as the Load above put the texture back into the cache. The pointer
    // that exchange returns dies at the end of the next statement, and with it the last owner.
    Assets::Release(texture);
    const std::weak_ptr<Texture> gone = std::exchange(texture, nullptr);
    EXPECT_TRUE(gone.expired());
    EXPECT_TRUE(Assets::Load<Texture>("unused"));
}

TEST_F(AssetsTest, APartThatIsReadAgainIsListedThoughAnOldOneLives)
{
    PutPicture("ui.png", 8, 4);
    Put("ui.sheet", "sprites { corner { area 0 3 2 1 }, rest { area 2 0 6 4 } }");
    std::shared_ptr<Sprite> old = Assets::Load<Sprite>("ui#corner");
    Assets::ReleaseUnused();
    const auto all = Assets::LoadAll<Sprite>("ui");
    ASSERT_NE(all.at(0), old) << "it was read again";
    // The old sprite goes after a new one has taken its path. Its end must not strike the new one
    // off the list.
    old = nullptr;
    EXPECT_EQ(Assets::AllOf<Sprite>(), all);
    EXPECT_EQ(Assets::Load<Sprite>("ui#corner"), all[0]);
}

TEST_F(AssetsTest, WhatNoCatalogListsIsFoundWithoutLookingForFilesOfOtherKinds)
{
    Put("Efekt/kivilcim.template", "");    // a game has thousands, and asks for all of them as it starts
    // Taken after Put, so that the difference counts the lookup alone.
    const int before = questions;
    EXPECT_EQ(Content::Locate("Efekt/kivilcim", "Template").size(), 1u);
    EXPECT_EQ(questions - before, 1);
}

TEST_F(AssetsTest, AnUnknownKindIsTheCallersMistake) { EXPECT_THROW(Assets::Load<int>("x"), Base::InvalidState); }
