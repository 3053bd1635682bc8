/*
 * Checks that the attack durations of one figure can be picked out of an index file by name or by
 * id. The file holds an entry without data, a good figure and one cut short, so each way a lookup
 * can end has its own entry.
 */
#include "GameData/Skills/FigureAttackTimes.h"

#include "Base/Files.h"
#include "TestData/ErrorOf.h"
#include "TestData/FigureFile.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

using Zelk::GameData::Skills::FigureAttackTimes;
namespace Files = Zelk::Base::Files;

TEST(FigureAttackTimes, KeepsTheDurationsOfOneFigure)
{
    const Files::TemporaryFolder folder;
    const Files::Path path = folder.At() / FigureAttackTimes::FileName;
    const std::string figure = TestData::Figure(1.5f, 2);
    Files::Write(path, TestData::IdxFile{{1, "other.dat", ""},
                                         {2, FigureAttackTimes::MaleWarriorFigure, figure},
                                         {3, "bad.dat", figure.substr(0, 16)}}
                           .Bytes());

    // This succeeds although entry 3 is damaged, so damage in another entry does not stop the
    // load.
    const auto times = FigureAttackTimes::Load(path, "c_zhujue_nanzhanshi_001.dat");
    ASSERT_TRUE(times);
    EXPECT_EQ(times->FigureId, 2u);
    EXPECT_EQ(times->Get(3), 1.5f);
    EXPECT_EQ(times->Get(10003), 2);
    EXPECT_EQ(times->Get(4), std::nullopt);
    EXPECT_EQ(FigureAttackTimes::Load(path, 2)->FigureName, FigureAttackTimes::MaleWarriorFigure);

    // An unknown name and an entry without data both give an empty result; a figure that breaks
    // off throws.
    EXPECT_FALSE(FigureAttackTimes::Load(path, "none.dat"));
    EXPECT_FALSE(FigureAttackTimes::Load(path, 1)) << "without data";
    EXPECT_EQ(TestData::ErrorOf([&] { FigureAttackTimes::Load(path, 3); }),
              "DataFormatError: ActorFigure.idx #2 id=3 size=16 off=1968 'bad.dat': "
              "Dosya sonu aşıldı: konum 16, istenen 4, kalan 0.");
}
