/*
 * Reads a record of many field types from text and writes it back. The handwritten form and JSON
 * must fill the same Day, which ExpectTheDay checks for both. Reader and writer learn the names
 * and members from Fields, so one list serves both ways. Mistakes are compared as whole messages
 * with file and line, and the last test reads back what it wrote.
 */
#include "Engine/Assets/ReadFields.h"
#include "Engine/Assets/WriteFields.h"
#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using TestData::ErrorOf;

namespace {

enum class Weather { Dry, Rain };

struct Reward {
    int Id = -1;
    std::string Note = "none";
    // Lets the tests compare whole lists of rewards.
    bool operator==(const Reward&) const = default;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("id", &Reward::Id);
        visit("note", &Reward::Note);
    }
};

// Has a field for each form of value the tests read. Most defaults differ from what the sample
// texts say, so a field that was passed over shows up. The member Weather hides the enum of the
// same name in here, hence the :: before the type.
struct Day {
    uint8_t Number = 7;
    float Share = 0.5f;
    bool Open = false;
    ::Weather Weather = ::Weather::Dry;
    std::string Title;
    Color Tint;
    Vec3 Place, Size{1, 1, 1};
    // Tells an absent limit from a limit of 0.
    std::optional<int> Limit;
    std::vector<std::string> Tags;
    std::vector<Vec2> Path;
    std::vector<Reward> Rewards;
    Base::OrderedMap<std::string, int> Points;
    Base::OrderedMap<::Weather, Reward> ByWeather;

    // The order of these calls is also the order in which the fields are written.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("number", &Day::Number);
        visit("share", &Day::Share);
        visit("open", &Day::Open);
        visit("weather", &Day::Weather);
        visit("title", &Day::Title);
        visit("tint", &Day::Tint);
        visit("place", &Day::Place);
        visit("size", &Day::Size);
        visit("limit", &Day::Limit);
        visit("tags", &Day::Tags);
        visit("path", &Day::Path);
        visit("rewards", &Day::Rewards);
        visit("points", &Day::Points);
        visit("byWeather", &Day::ByWeather);
    }
};

// Share and Place can be compared exactly, since 0.25 and -2.5 have no rounding error as floats.
// The tint #FFB06080 is FF = 255, B0 = 176, 60 = 96 and 80 = 128, with alpha last.
void ExpectTheDay(const Day& day)
{
    EXPECT_EQ(day.Number, 3);
    EXPECT_EQ(day.Share, 0.25f);
    EXPECT_TRUE(day.Open);
    EXPECT_EQ(day.Weather, Weather::Rain);
    EXPECT_EQ(day.Title, "Yağmur \"günü\"\n\U0001F327");
    EXPECT_EQ(day.Tint, Color::Of(255, 176, 96, 128));
    EXPECT_EQ(day.Place, Vec3(1, -2.5f, 300));
    EXPECT_EQ(day.Limit, 12);
    EXPECT_EQ(day.Tags, (std::vector<std::string>{"ıslak", "soğuk"}));
    EXPECT_EQ(day.Path, (std::vector<Vec2>{{0, 1}, {2, 3}}));
    EXPECT_EQ(day.Rewards, (std::vector<Reward>{{5, "none"}, {6, "altın"}}));
    ASSERT_EQ(day.Points.Count(), 2u);
    EXPECT_EQ(day.Points.begin()->first, "xp b");    // in the order of the file
    EXPECT_EQ(day.Points.At("a"), 2);
    EXPECT_EQ(day.ByWeather.At(Weather::Rain).Id, 9);
}

}

TEST(ReadFields, WrittenByHand)
{
    // Shows the freedom of the form: a comma or a new line parts fields, quotes are needed just
    // for special text, and a short list can do without brackets. The unknown field has to be
    // skipped as a whole, with its nested brackets and the words after them. The } in quotes must
    // not count as a bracket.
    ExpectTheDay(ReadText<Day>(R"(
// A rainy day.
number 3     // of the week
share .25
open true, weather Rain
title "Yağmur \"günü\"\n🌧"
tint #FFB06080
place 1 -2.5 3e2
unknown { nested [1, 2 { deep "}" }] } more "of it"
limit 12
tags ıslak soğuk
path [
    0 1
    2 3
]
rewards [
    { id 5 }
    { id 6, note altın }
]
points { "xp b" 1, a 2 }
byWeather { Rain { id 9 } }
)",
                               "day"));
}

TEST(ReadFields, Json)
{
    ExpectTheDay(
        ReadText<Day>(R"({"number": 3, "share": 0.25, "open": true, "weather": "Rain", "size": null, "unknown": [{}, "]"],
        "title": "Ya\u011fmur \"g\u00fcn\u00fc\"\n\ud83c\udf27", "tint": "#FFB06080", "place": [1, -2.5, 3E2], "limit": 12,
        "tags": ["ıslak", "soğuk"], "path": [[0, 1], [2, 3]],
        "rewards":
        [
            {"id": 5},
            {"id": 6, "note": "altın"}
        ],
        "points": {"xp b": 1, "a": 2}, "byWeather": {"Rain": {"id": 9}}
    })",
                      "day"));
}

TEST(ReadFields, AbsentFieldsKeepTheirDefaults)
{
    // A null counts as absent, so Number stays 7 instead of becoming 0 or an error.
    for (const char* text : {"", "{}", "// nothing\n", "\uFEFF", "number null"}) {
        const Day day = ReadText<Day>(text, "day");
        EXPECT_EQ(day.Number, 7) << text;
        EXPECT_FALSE(day.Limit) << text;
    }
}

TEST(ReadFields, MistakesNameFileAndLine)
{
    const struct {
        const char* Text;
        const char* Error;
    } cases[] = {
        {"number 300", "day:1: 300 lies outside 0 .. 255"},
        {"\n\nnumber x", "day:3: 'x' is no whole number"},
        {"number 1.5", "day:1: '1.5' is no whole number"},
        {"number", "day:1: a value is missing"},
        {"number 1 2", "day:1: a comma or a new line is missing before '2', or it is one value too many"},
        {"share inf", "day:1: 'inf' is no number"},
        {"open yes", "day:1: 'yes' is neither true nor false"},
        {"weather Snow", "day:1: 'Snow' is none of Dry, Rain"},
        {"tint #12345", "day:1: '#12345' is no color: #RRGGBB or #RRGGBBAA"},
        {"place 1 2", "day:1: one number or three are expected"},
        {"place 1 2 3 4", "day:1: there are more than 3 numbers"},
        {"title \"open\nnumber 1", "day:1: a quotation mark is missing"},
        {"title \"\\q\"", "day:1: \\q means nothing"},
        {"rewards [\n{ id 5\n", "day:3: a } is missing"},
        {"rewards [ 5 ]", "day:1: a record in { } is expected here"},
        {"{ number 1 } }", "day:1: something stands behind the end"},
        {"number 1 }", "day:1: '}' is not expected here"},
        {"unknown {", "day:1: a bracket is not closed"},
        {"points { a 1, b x }", "day:1: 'x' is no whole number"},
        {"byWeather { Hot { } }", "day:1: 'Hot' is none of Dry, Rain"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { ReadText<Day>(c.Text, "day"); }), std::string("DataFormatError: ") + c.Error) << c.Text;
    // Any error will do here. What matters is that skipping a million open brackets ends with one
    // instead of using up the stack.
    EXPECT_NE(ErrorOf([] { ReadText<Day>("unknown " + std::string(1'000'000, '['), "day"); }), "nothing");
}

TEST(WriteFields, OnlyWhatDiffersFromTheDefaultsIsWritten)
{
    Day day;
    // A record with nothing but defaults is an empty text, which reads back as the same defaults.
    EXPECT_EQ(WriteText(day), "");
    day.Number = 3;
    // Written as 0.1, the shortest number that gives the same float again, not as 0.100000001.
    day.Share = 0.1f;
    day.Weather = Weather::Rain;
    day.Title = "Yağmur \"günü\"\n{}";
    day.Tint = Color::Of(255, 176, 96, 128);
    day.Place = {1, -2.5f, 1e-7f};
    day.Limit = 12;
    // Without quotes, null would be read as absent and the empty text would vanish from the list,
    // so the writer has to quote both.
    day.Tags = {"ıslak", "null", ""};
    day.Path = {{0, 1}, {2, 3}};
    // The first note is the default, so { id 5 } is all that is written of that reward.
    day.Rewards = {{5, "none"}, {6, std::string(80, 'x')}, {7, "two words"}};
    day.Points = {{"xp b", 1}, {"a", 2}};
    // The reward is all defaults, but its key must not be lost: it is written as Rain {}.
    day.ByWeather = {{Weather::Rain, {}}};
    const std::string text = WriteText(day);
    EXPECT_EQ(text, "number 3\nshare 0.1\nweather Rain\ntitle \"Yağmur \\\"günü\\\"\\n{}\"\ntint #FFB06080\nplace 1 -2.5 1e-07\n"
                    "limit 12\ntags [ıslak, \"null\", \"\"]\npath [0 1, 2 3]\n"
                    "rewards [\n    { id 5 }\n    { id 6, note "
                        + std::string(80, 'x')
                        + " }\n    { id 7, note \"two words\" }\n]\n"
                          "points { \"xp b\" 1, a 2 }\nbyWeather { Rain {} }\n");
    const Day again = ReadText<Day>(text, "again");
    // Comparing the texts covers the fields that aren't compared one by one below.
    EXPECT_EQ(WriteText(again), text);
    EXPECT_EQ(again.Title, day.Title);
    EXPECT_EQ(again.Place, day.Place);
    EXPECT_EQ(again.Tags, day.Tags);
}
