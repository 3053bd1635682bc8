/*
 * Pins the MD5, SHA-256 and CRC-32 helpers to well-known digests.
 */
#include "Base/Hash.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

TEST(Hash, KnownDigests)
{
    EXPECT_EQ(Md5Hex(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5Hex("12345678901234567890123456789012345678901234567890123456789012345678901234567890"),
              "57edf4a22be3c955ac49da2e2107b67a");
    // Adding "a" and then "bc" must give the digest of "abc"; the split leaves no trace.
    Sha256 sum;
    sum.Add("a");
    sum.Add("bc");
    EXPECT_EQ(sum.Hex(), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Crc32(""), 0u);
    EXPECT_EQ(Crc32("123456789"), 0xCBF43926u);
}
