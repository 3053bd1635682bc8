#include "Protocol/EsLs/NetMsgReader.h"
#include "Protocol/EsLs/NetMsgWriter.h"

#include "Protocol/ProtocolException.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::EsLs;
using TestData::Hex;

namespace {

std::string Refusal(bool serverSide, std::string_view bytes)
{
    NetMsgReader reader(serverSide);
    reader.Append(bytes);
    try {
        return reader.TryRead() ? "read" : "waits";
    } catch (const ProtocolException& e) {
        EXPECT_EQ(reader.Buffered(), bytes.size());
        return e.what();
    }
}

}

TEST(NetMsg, AnAnswerOfTheLoginServerOnTheWire)
{
    const std::string bytes = Hex("04 00  3A 4A  00 00 00 00  E9 03 00 00");
    std::string sent;
    NetMsgWriter::Write([&](std::string_view piece) { sent += piece; },
                        {LoginMsg::MSG_LsToLogin_ValidateUserAccountBack, 0, Hex("E9 03 00 00")});
    EXPECT_EQ(sent, bytes);
    EXPECT_EQ(NetMsg::Disconnect(3).ToArray(), Hex("00 00  65 00  03 00 00 00"));

    NetMsgReader reader(false);
    reader.Append(bytes + bytes + bytes.substr(0, 3));
    for (int i = 0; i < 2; i++) {
        const auto message = reader.TryRead();
        ASSERT_TRUE(message);
        EXPECT_EQ(message->Type, 19002);
        EXPECT_EQ(message->Payload, Hex("E9 03 00 00"));
    }
    EXPECT_FALSE(reader.TryRead());
    EXPECT_EQ(reader.Buffered(), 3u);
}

TEST(NetMsg, BytesMayArriveOneByOne)
{
    const std::string bytes = NetMsg{5000, 7, std::string(3000, 'x')}.ToArray();
    NetMsgReader reader(false);
    for (size_t i = 0; i + 1 < bytes.size(); i++) {
        reader.Append(bytes.substr(i, 1));
        ASSERT_FALSE(reader.TryRead());
    }
    reader.Append(bytes.substr(bytes.size() - 1));
    EXPECT_EQ(reader.TryRead()->Payload.size(), 3000u);
}

TEST(NetMsg, AHeaderIsJudgedAsSoonAsItIsThere)
{
    EXPECT_EQ(Refusal(false, Hex("18 4E  E8 03  00*4")), "waits");
    EXPECT_EQ(Refusal(false, Hex("19 4E  E8 03  00*4")), "NetMsg header invalid: size 19993 > 19992");
    EXPECT_EQ(Refusal(true, Hex("00 00  E7 03  00*4")), "NetMsg header invalid: type 999 < 1000");
    EXPECT_EQ(Refusal(true, Hex("00 00  E8 03  00*4")), "read");
    EXPECT_EQ(Refusal(false, Hex("00 00  65 00  00*4")), "read") << "the server may speak of the transport";

    EXPECT_EQ((NetMsg{1000, 0, std::string(19992, 'x')}.ToArray().size()), 20000u);
    EXPECT_THROW((NetMsg{1000, 0, std::string(19993, 'x')}.ToArray()), ProtocolException);
}
