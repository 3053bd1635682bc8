/*
 * Tests two ways of showing effects in the interface. The first reads animations from a binary
 * file, which the tests build in memory with File and put in place through DatOverride, and then
 * plays them on an image. The second starts effects through handles, with Player as the function
 * that makes the picture, and keeps them in Live until they are stopped. Override, cache, Player,
 * Live and the log outlive a single test, so they are cleared around each use. A last test looks
 * at where an item cell puts its frame and how it is marked.
 */
#include "Base/Bytes.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Stage.h"
#include "UI/W5Fx/ZelkW5UiFxHook.h"
#include "UI/W5Fx/ZelkW5UiGfx.h"
#include "UI/W5Kit/ZelkW5F2ItemCell.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

// ---- legacy animations

struct UiGfx : KitStage {
    struct Piece {
        int32_t Texture, Left, Top, Width, Height, X, Y, Ms;
    };
    // Stored as it lies in memory, three numbers in this order, so a new or moved field changes
    // the file that File writes.
    struct Record {
        int32_t Used, First, Count;
    };

    // Builds a file of a 16 byte head with the two counts at 8 and 12, then 196 bytes for each
    // piece and 44 for each record. Four pieces and six records make 16 + 784 + 264 = 1064 bytes.
    // Bytes that are not written stay zero.
    std::string File(const std::vector<Piece>& pieces, const std::vector<Record>& records) const
    {
        std::string file(16, '\0');
        Base::Store<int32_t>(file, 8, int32_t(pieces.size()));
        Base::Store<int32_t>(file, 12, int32_t(records.size()));
        for (const Piece& piece : pieces) {
            std::string frame(196, '\0');
            const int32_t numbers[] = {piece.Texture, piece.Left, piece.Top, piece.Width, piece.Height};
            for (size_t i = 0; i < std::size(numbers); i++)
                Base::Store(frame, 4 + 4 * i, numbers[i]);
            Base::Store(frame, 164, piece.X);
            Base::Store(frame, 168, piece.Y);
            Base::Store(frame, 172, piece.Ms);
            file += frame;
        }
        for (const Record& record : records) {
            std::string bytes(44, '\0');
            Base::Store(bytes, 0, record);
            // Five bytes replace five, so the record keeps its 44, and the zeros behind them end
            // the name.
            bytes.replace(12, 5, "Dugme");
            file += bytes;
        }
        return file;
    }
    ~UiGfx() override
    {
        // The override goes first and the cache after it, so nothing read from a test's file is
        // left for the next test.
        ZelkW5UiGfx::DatOverride.reset();
        ZelkW5UiGfx::ClearCache();
    }
};

TEST_F(UiGfx, ReadsWhatIsWholeAndNothingElse)
{
    ZelkW5UiGfx::ClearCache();
    // Numbers given to Get start at 1, so 1 is the first record. Number 2 is not used, 3 has only
    // the piece that is 99999 wide, 5 starts before the first piece and 7 is past the end. Number
    // 4 claims 100 pieces from the third on; of the two that exist, only the last is usable, and
    // it still makes an animation.
    ZelkW5UiGfx::DatOverride =
        File({{1, 0, 0, 8, 8, 0, 0, 0}, {1, 8, 0, 8, 8, 0, 0, 50}, {1, 0, 0, 99999, 8, 0, 0, 50}, {1, 0, 0, 4, 4, -3, 6, 50}},
             {{1, 0, 2}, {0, 0, 2}, {1, 2, 1}, {1, 2, 100}, {1, -1, 2}, {1, 3, INT32_MAX}});
    const auto whole = ZelkW5UiGfx::Get(1);
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->Name, "Dugme");
    EXPECT_EQ(whole->Frames.size(), 2u);
    // The first piece has a time of 0, which is read as a tenth of a second.
    EXPECT_EQ(whole->Frames[0].Seconds, 0.1f);
    EXPECT_FALSE(whole->Placed());
    for (const int32_t none : {-1, 0, 2, 3, 5, 7, INT32_MAX})
        EXPECT_FALSE(ZelkW5UiGfx::Get(none)) << none;
    const auto placed = ZelkW5UiGfx::Get(4);
    ASSERT_TRUE(placed);
    // The height is the offset and the piece together, 6 + 4 = 10. The offset of -3 does not make
    // the width less than the piece's own 4.
    EXPECT_EQ(placed->Size, (Vec2{4, 10}));
    EXPECT_TRUE(placed->Placed());
    // Cleared before the file is cut, so the next Get has to read it again. At 300 bytes the
    // pieces and records promised by the head no longer fit.
    ZelkW5UiGfx::ClearCache();
    ZelkW5UiGfx::DatOverride->resize(300);
    EXPECT_FALSE(ZelkW5UiGfx::Get(1));
}

TEST_F(UiGfx, PlaysFrameByFrame)
{
    ZelkW5UiGfx::ClearCache();
    ZelkW5UiGfx::DatOverride =
        File({{1, 0, 0, 8, 8, 0, 0, 100}, {1, 8, 0, 8, 8, 0, 0, 100}, {1, 0, 0, 4, 4, 4, 0, 100}}, {{1, 0, 2}, {1, 1, 2}});
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::TL("Image", &Game->Box(), 0, 0, 80, 80), Color());
    EXPECT_FALSE(ZelkW5UiGfx::Play(image, 9));
    ASSERT_TRUE(ZelkW5UiGfx::Play(image, 1));
    const auto player = image->MyNode().Find<ZelkW5UiGfxAnim>();
    const auto first = image->Sprite();
    // 0.15 seconds is past the first frame's 0.1 and still short of the second's end at 0.2.
    Frames(3, 0.05f);
    EXPECT_EQ(player->Frame(), 1);
    EXPECT_NE(image->Sprite(), first);
    // Hiding and showing the image starts the animation from its first frame again.
    image->MyNode().SetActive(false);
    image->MyNode().SetActive(true);
    EXPECT_EQ(player->Frame(), 0);

    ASSERT_TRUE(ZelkW5UiGfx::Play(image, 2));
    // An animation with offsets is drawn by an image of its own, Drawn, and the host image is left
    // transparent.
    EXPECT_EQ(image->Color().A, 0);
    Frames(3, 0.06f);
    ASSERT_EQ(player->Frame(), 1);
    // The animation measures 8 by 8, since its second piece ends at 4 + 4. On a box of 80 by 80
    // that piece of 4 by 4 therefore covers 40 by 40.
    EXPECT_EQ(player->Drawn()->Box().Size(), (Vec2{40, 40}));
    EXPECT_EQ(player->Drawn()->Box().Place().AnchorMin, (Vec2{0.5f, 0.5f})) << "its upper right quarter";
}

// ---- effects by handles

struct UiFxHook : KitStage {
    Ref<Box> Host = ZelkW5Ui::TL("Host", &Game->Box(), 0, 0, 100, 100);
};

TEST_F(UiFxHook, KeepsHandlesUntilTheyAreStopped)
{
    using namespace ZelkW5UiFxHook;
    Live.clear();
    ClearLog();
    Player = [&](const Handle&) -> Ref<Engine::Component> { return ZelkW5Ui::Img(ZelkW5Ui::Stretch("Fx", Host), Color()); };
    HandleRef first = Play(5, Host, {1, 2}, 10, 8);
    const Ref<Node> node = &first->Instance->MyNode();
    EXPECT_TRUE(Playing(first));
    EXPECT_EQ(first->Text(), "5 @(1,2) 10×8 ×(1,1) Host");
    SetVisible(first, false);
    EXPECT_EQ(node->Find<Group>()->Alpha(), 0);
    // The log stops growing at MaxLog, but Live must not, as a dropped handle could no longer be
    // stopped. With the first one there are MaxLog + 1.
    for (size_t i = 0; i < MaxLog; i++)
        Play(int32_t(i), Host, {}, 10, 8);
    EXPECT_EQ(Calls.size(), MaxLog);
    EXPECT_EQ(Live.size(), MaxLog + 1);
    Stop(first);
    // Stopping twice must be harmless: Live loses one entry, not two.
    Stop(first);
    Frames();
    EXPECT_FALSE(first || node);
    EXPECT_EQ(Live.size(), MaxLog);
    // The function refers to this fixture's Host, so it must not stay behind when the test ends.
    Player = {};
    EXPECT_FALSE(Playing(Play(-1, Host, {}, 10, 8))) << "no such effect";
    Live.clear();
    ClearLog();
}

TEST_F(UiFxHook, CellsStandInTheMiddleAndCanBeMarked)
{
    auto cell = ZelkW5F2ItemCell::Create(&Game->Box(), "Cell", 10, 20, 60, 50);
    // These are the numbers of a 41 by 41 frame in the middle of the cell: 10 + (60 - 41) / 2 =
    // 19.5 and 20 + (50 - 41) / 2 = 24.5, counted downwards.
    EXPECT_EQ(cell.Frame->Position(), (Vec2{19.5f, -24.5f}));
    cell.Set(0);
    EXPECT_FALSE(cell.HasIcon());
    EXPECT_FALSE(cell.Marked());
    cell.SetMark(true);
    EXPECT_EQ(cell.MarkColor(), Look->goldHi);
    cell.SetMark(true, Look->jade);
    EXPECT_TRUE(cell.Marked());
    EXPECT_EQ(cell.MarkColor(), Look->jade);
}

}
