/*
 * Holds Json to its reading, writing, error places and lookups. Parse turns text into a value and
 * Write turns it back, so most tests compare whole texts. Broken text must throw a DataFormatError
 * with line and column, while a lookup in a sound document doesn't throw: it falls back to a
 * default. Copies behave as separate values.
 */
#include "Base/Json.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Zelk::Base;

TEST(Json, ReadsAndWritesEveryKind)
{
    // A name that comes twice keeps its first place but takes the last value, so a, b, a gives a:3
    // before b:2. Half a surrogate pair becomes U+FFFD, and the character behind it survives. A
    // byte order mark in front is skipped.
    const struct { std::string_view text, written; } cases[] = {
        {R"( { "b" : [ 1 , -2.5 , true , false , null , "x" ] , "a" : { } } )", R"({"b":[1,-2.5,true,false,null,"x"],"a":{}})"},
        {"\xEF\xBB\xBF[]", "[]"},
        {"9223372036854775807", "9223372036854775807"},
        {"[1e3, 0.1, 1e300, 18446744073709551616]", "[1000,0.1,1e+300,18446744073709551616]"},
        {R"("\"\\\/\b\f\n\r\t\u00e7")", R"("\"\\/\u0008\u000c\n\u000d\u0009ç")"},
        {R"("\ud83d\ude00")", "\"😀\""},
        {R"("\ud83d \ude00 \ud83d\u0041")", "\"\uFFFD \uFFFD \uFFFDA\""},    // half characters
        {R"({"a": 1, "b": 2, "a": 3})", R"({"a":3,"b":2})"},
        {"\"broken \xC3\"", "\"broken \uFFFD\""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Json::Parse(c.text).Write(), c.written) << c.text;
        // Writing must be stable: what was written reads back to the very same text.
        EXPECT_EQ(Json::Parse(c.written).Write(), c.written) << "read again";
    }
}

TEST(Json, IndentsForPeople)
{
    const std::string text = "{\n  \"a\": [\n    1,\n    {}\n  ],\n  \"b\": \"x\"\n}";
    EXPECT_EQ(Json::Parse(text).Write(true), text);
    // JSON has no word for NaN, so null stands in for it.
    EXPECT_EQ(Json(std::nan("")).Write(), "null");
}

TEST(Json, TellsWhereItIsWrong)
{
    // Lines and columns count from 1 and point to where the wanted thing should begin: in "[1,]"
    // the bracket in column 4 stands in place of a value. A bad number or an unclosed text is
    // reported at its start, as in "[1-2]", column 2.
    const struct { std::string_view text; const char* message; } cases[] = {
        {"", "JSON, line 1, column 1: expected a value"},
        {"{\n  \"a\": 1\n  \"b\": 2\n}", "JSON, line 3, column 3: expected ',' or the end"},
        {"{\"a\" 1}", "JSON, line 1, column 6: expected ':'"},
        {"{a: 1}", "JSON, line 1, column 2: expected a name"},
        {"[1,]", "JSON, line 1, column 4: expected a value"},
        {"[1-2]", "JSON, line 1, column 2: not a number"},
        {"[1", "JSON, line 1, column 3: expected ',' or the end"},
        {"[] x", "JSON, line 1, column 4: text behind the end"},
        {"\"abc", "JSON, line 1, column 2: text without an end"},
        {"\"\\", "JSON, line 1, column 3: unknown escape"},
        {R"("\u12g4")", "JSON, line 1, column 4: expected four hexadecimal digits"},
    };
    for (const auto& c : cases)
        try {
            Json::Parse(c.text);
            // Reached only if Parse returned, which for these texts is itself the failure.
            ADD_FAILURE() << "accepted: " << c.text;
        } catch (const DataFormatError& error) {
            EXPECT_STREQ(error.what(), c.message) << c.text;
        }
    // A depth of 200 is still read; a million must end in an exception.
    EXPECT_NO_THROW(Json::Parse(std::string(200, '[') + std::string(200, ']')));
    EXPECT_THROW(Json::Parse(std::string(1'000'000, '[')), DataFormatError) << "must not exhaust the stack";
}

TEST(Json, WhatIsAbsentOrOfAnotherKindGivesTheDefault)
{
    const Json json = Json::Parse(R"({"text": "x", "list": [7, 2.9, 5000000000, 1e30], "on": true})");

    // Looking into something absent gives null again, so a chain of lookups needs no checks
    // between its steps.
    EXPECT_EQ(json["absent"]["deeper"][3].Text("none"), "none");
    EXPECT_EQ(json["text"].Int(5), 5);
    EXPECT_EQ(json["on"].Bool(), true);
    EXPECT_EQ(json["on"].Text(), "");
    EXPECT_EQ(json["list"].Count(), 4u);
    EXPECT_EQ(json["list"][0].Number(), 7);
    EXPECT_EQ(json["list"][1].Int(), 2);
    // 5,000,000,000 is beyond an int32_t. The default comes back, not the nearest int, though 2.9
    // above is simply cut to 2.
    EXPECT_EQ(json["list"][2].Int(-1), -1) << "does not fit";
    EXPECT_EQ(json["list"][2].Long(), 5000000000);
    EXPECT_EQ(json["list"][3].Long(-1), -1) << "does not fit";
    EXPECT_TRUE(json["list"][4].IsNull());
    EXPECT_FALSE(json.Has("absent"));
}

TEST(Json, CopiesChangeAlone)
{
    Json first = Json().Set("list", Json().Add(1));
    Json second = first;
    // The new value is read from the very object being changed, and must arrive intact.
    second.Set("list", second["list"]).Set("more", 2);
    // A list taken out is a copy too: adding to it must not reach first.
    Json list = first["list"];
    list.Add(3);

    EXPECT_EQ(first.Write(), R"({"list":[1]})");
    EXPECT_EQ(second.Write(), R"({"list":[1],"more":2})");
    EXPECT_EQ(list.Write(), "[1,3]");
}
