/*
 * Checks how numbers and lists are read from erdata/FormulaParameter.cfg below the client root. A
 * Parameters object writes the file to a temporary folder and points the root at it; the test then
 * asks by key, with a default that shows where nothing usable was found. The root is global, so
 * two such objects must not live at once.
 */
#include "Game/Client/ZelkFormulaCfg.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Game/Client/ZelkClientData.h"

#include <gtest/gtest.h>

#include <filesystem>

using Zelk::operator""_key;
using Zelk::Game::ZelkFormulaCfg;
namespace ZelkClientData = Zelk::Game::ZelkClientData;

namespace {

/// A client root with these parameters, for as long as it lives.
class Parameters {
public:
    explicit Parameters(std::string_view text)
    {
        // Empty text leaves the file out, for the case of a root without one.
        if (!text.empty())
            Zelk::Base::Files::Write(_folder.At() / "erdata" / "FormulaParameter.cfg", text);
        ZelkClientData::Root = _folder.At().string();
    }
    ~Parameters() { ZelkClientData::Root.clear(); }

private:
    Zelk::Base::Files::TemporaryFolder _folder;
};

}

TEST(ZelkFormulaCfg, ReadsNumbersInEveryForm)
{
    // The first usable value of a key wins, whatever its case: MaxLevel stays 150 despite the 160,
    // while Twice passes over "none" and takes 7.
    const Parameters parameters("Early = 1\r\n"
                                "[ Player ] ; of all\r\n"
                                "MaxLevel = 150 ; cap\r\n"
                                "maxlevel = 160\r\n"
                                "nLevel = 3\r\n"
                                "Rate=1.5f//x\r\n"
                                "Twice = none\r\nTwice = 7\r\n"
                                "[Pet\r\n"
                                "Luck = -2.5F\r\n"
                                "=5\r\n = 6\r\nplain text\r\n"
                                "[Pet]\nRate = 2\n");
    // Get doesn't round: Luck, -2.5, gives the default, and Rate gets its 2 from the later line
    // under [Pet]. The entry nLevel is also found without its n or with one more in front, but not
    // as NNLevel. An empty key finds nothing despite the lines that begin with "=".
    const struct {
        Zelk::Base::ConfigKey key;
        int32_t value;
    } ints[] = {{"MAXLEVEL"_key, 150}, {"Level"_key, 3},    {"nLevel"_key, 3}, {"nnLevel"_key, 3},
                {"NLevel"_key, 3},     {"NNLevel"_key, -9}, {"Rate"_key, 2},   {"Twice"_key, 7},
                {"Early"_key, 1},      {""_key, -9},        {"Luck"_key, -9}};
    for (const auto& c : ints)
        EXPECT_EQ(ZelkFormulaCfg::Get(c.key, -9), c.value) << c.key.Name();

    EXPECT_EQ(ZelkFormulaCfg::GetFloat("rate"_key, 0), 1.5f);
    EXPECT_EQ(ZelkFormulaCfg::GetFloat("MaxLevel"_key, 0), 150);
    EXPECT_EQ(ZelkFormulaCfg::GetFloat("Level"_key, 0), 0) << "only whole numbers go by an n";
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("player", "maxlevel"_key, 0), 150);
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("Player", "Rate"_key, 9), 9) << "what follows the number counts here";
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("PLAYER", "Luck"_key, 9), -2.5f) << "an open bracket begins no section";
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("Pet", "Rate"_key, 9), 2);
    // An empty section name means the lines before the first section, where Early stands and Rate
    // doesn't.
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("", "Rate"_key, 9), 9);
    EXPECT_EQ(ZelkFormulaCfg::GetFloatIn("", "Early"_key, 9), 1);
}

TEST(ZelkFormulaCfg, ReadsLists)
{
    const Parameters parameters("Ints = (1, 2,, x) ; four\nFloats = {1.5f, .5, 3}\n");
    // Lists have the length that was asked for: the gap, the x and the missing fifth place become
    // the default, and surplus numbers are cut off.
    EXPECT_EQ(ZelkFormulaCfg::GetIntArray("ints"_key, 5, -1), (std::vector{1, 2, -1, -1, -1}));
    EXPECT_EQ(ZelkFormulaCfg::GetFloatArray("Floats"_key, 2, 0), (std::vector{1.5f, 0.5f}));
    EXPECT_EQ(ZelkFormulaCfg::GetIntArray("none"_key, 5, -1), std::nullopt);
}

TEST(ZelkFormulaCfg, FollowsTheClientRoot)
{
    {
        const Parameters first("A = 1");
        EXPECT_EQ(ZelkFormulaCfg::Get("A"_key, 0), 1);
    }
    {
        const Parameters second("A = 2");
        EXPECT_EQ(ZelkFormulaCfg::Get("A"_key, 0), 2);
    }
    const Parameters none("");
    EXPECT_EQ(ZelkFormulaCfg::Get("A"_key, 7), 7);
}

TEST(ZelkFormulaCfg, SaysOnceThatTheFileCantBeRead)
{
    const Parameters parameters("A = 1");
    const std::string file = ZelkClientData::Root + "/erdata/FormulaParameter.cfg";
    // The link can't be created while a file has its name; writing that file first made the
    // folder.
    std::filesystem::remove(file);
    std::filesystem::create_symlink("/proc/self/mem", file);    // a file whose first byte is an error
    std::vector<std::string> log;
    const auto before = Zelk::Base::Log::SetHandler([&](const Zelk::Base::Log::Line& line) { log.push_back(line.Text); });
    EXPECT_EQ(ZelkFormulaCfg::Get("A"_key, 7), 7);
    EXPECT_EQ(ZelkFormulaCfg::GetFloat("A"_key, 8), 8);
    Zelk::Base::Log::SetHandler(before);
    // Two failed reads, one line; the assertion also guards the access to log[0].
    ASSERT_EQ(log.size(), 1u);
    EXPECT_TRUE(log[0].starts_with("[ZELK-SYS] FormulaParameter.cfg okunamadı: can't read")) << log[0];
}
