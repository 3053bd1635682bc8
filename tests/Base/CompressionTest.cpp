/*
 * Holds gzip and raw deflate to fixed bytes, round trips, broken input and size limits; truncation
 * must give EndOfData, other damage DataFormatError.
 */
#include "Base/Compression.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

TEST(Compression, ReadsWhatOthersWrote)
{
    using std::string_literals::operator""s;
    const std::string gzip = "\x1f\x8b\x08\x00\x00\x00\x00\x00\x02\x03\xab\x4a\xcd\xc9\x06\x00\x54\x0a\xf2\x78\x04\x00\x00\x00"s;
    EXPECT_TRUE(IsGzip(gzip));
    EXPECT_EQ(Gunzip(gzip), "zelk");
    EXPECT_EQ(Gunzip(gzip + gzip), "zelkzelk") << "two members are one file";
    EXPECT_EQ(Gunzip(gzip + "\0\0\0"s), "zelk") << "padding is not ours to judge";
    // Without the 10-byte header raw deflate data is left, with the 8-byte trailer still behind
    // it.
    EXPECT_EQ(Inflate(std::string_view(gzip).substr(10)), "zelk");
}

TEST(Compression, ComesBackAsItWent)
{
    std::string noise;    // does not shrink, and is longer than any buffer on the way
    // The sum wraps at 32 bits and its top byte is taken: the first x is 1015568748, which gives
    // 60. With a fixed start, each run packs the same bytes.
    for (uint32_t i = 0, x = 1; i < 300'000; i++)
        noise += char((x = x * 1664525 + 1013904223) >> 24);
    for (const std::string& bytes : {std::string(), std::string("a"), std::string(1'000'000, 'a'), noise}) {
        // Compared by hand, as EXPECT_EQ would print up to a million bytes.
        EXPECT_TRUE(Gunzip(Gzip(bytes)) == bytes) << bytes.size();
        EXPECT_TRUE(Inflate(Deflate(bytes)) == bytes) << bytes.size();
    }
    EXPECT_LT(Gzip(std::string(1'000'000, 'a')).size(), 2000u);
}

TEST(Compression, RefusesBadData)
{
    const std::string good = Gzip("a table of the client, long enough to be cut in its middle");
    EXPECT_THROW(Gunzip(""), EndOfData);
    EXPECT_THROW(Gunzip("plain text"), DataFormatError);
    for (const size_t cut : {size_t(5), good.size() / 2, good.size() - 1})
        EXPECT_THROW(Gunzip(std::string_view(good).substr(0, cut)), EndOfData) << cut;
    std::string damaged = good;
    // The trailer is 4 bytes of checksum and 4 of length, so the sixth byte from the end lies in
    // the checksum.
    damaged[damaged.size() - 6] ^= 1;    // the checksum
    EXPECT_THROW(Gunzip(damaged), DataFormatError);
}

TEST(Compression, AnUnpackedSizeHasItsLimit)
{
    const std::string bomb = Gzip(std::string(10'000'000, '\0'));
    // The limit itself is allowed, one byte less is not enough.
    EXPECT_THROW(Gunzip(bomb, 9'999'999), DataFormatError);
    EXPECT_EQ(Gunzip(bomb, 10'000'000).size(), 10'000'000u);
    // 2 + 2 is over 3, though each member alone fits.
    EXPECT_THROW(Gunzip(Gzip("aa") + Gzip("aa"), 3), DataFormatError) << "over all members";
}

TEST(Compression, OnlyTheStartOfAFileCanBeUnpacked)
{
    const std::string file = Gzip(std::string(100'000, 'a')) + Gzip("b");
    EXPECT_EQ(GunzipStart(file, 5), "aaaaa");
    EXPECT_EQ(GunzipStart(file, 200'000).size(), 100'001u);
    EXPECT_LT(GunzipStart(std::string_view(file).substr(0, 60), 200'000).size(), 100'000u) << "a cut one gives what it has";
    EXPECT_THROW(GunzipStart("plain text", 5), DataFormatError);
}
