/*
 * Decodes the server's notices and the results of requests into an outlet, a key and a text, and
 * compares them as one line. The fixture points the program's text table at a sample client and
 * gives items a made-up name; afterwards it unloads the texts and resets the path and the Show
 * hook. Tables of raw parameters and bytes go through Decode, while one test goes through Handle,
 * which also logs and shows. An empty string in a table means that Decode gave no result.
 */
#include "Game/Notices/ZelkRollMsg.h"

#include "Base/Text.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Notices/ZelkServerResults.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "TestData/ByteWriter.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Game::ZelkTexts::Get;
using Protocol::Game::SPackMessage;

namespace {

/// With the texts of the sample client.
struct ServerNotices : testing::Test {
    ServerNotices()
    {
        // Texts that another test has loaded must go before the paths point to the sample client.
        Game::ZelkTexts::UnloadTextsForTests();
        Game::ZelkClientPaths::Resolve(TestData::SampleClient().string());
        ZelkRollMsg::ItemName = [](int32_t id) { return "item " + std::to_string(id); };
    }
    ~ServerNotices() override
    {
        Game::ZelkTexts::UnloadTextsForTests();
        Game::ZelkClientPaths::Resolve("");
        ZelkRollMsg::Show = nullptr;
    }

    static std::string Words(std::initializer_list<uint32_t> words)
    {
        std::string bytes;
        // The bytes are copied as the machine holds them, so the numbers are in the byte order of
        // the platform.
        for (const uint32_t word : words)
            bytes.append(reinterpret_cast<const char*>(&word), sizeof(word));
        return bytes;
    }
    template <typename Result>
    static std::string Told(const std::optional<Result>& result)
    {
        return result ? result->ToString() : "";
    }
};

}

TEST_F(ServerNotices, TellWhatHappened)
{
    constexpr uint32_t none = UINT32_MAX;
    // A number, the units of "sel", a terminator and one more unit that must not be read. The
    // literal holds zeros, so its length is given.
    const std::string text = Words({0}) + std::string("s\0e\0l\0\0\0x\0", 10);
    // Ball picks the outlet for type 0, 12 giving yesil and 7 kayan, and an id without a text is
    // shown as its number. For type 2 a second number of 1 hides the item's name. Money of type 6
    // splits at a hundred, 250 into 2 and 50; at 200 the smaller unit is left out, and 0 or the
    // largest number tells nothing. Type 7 with 3 and 3 reports completion, with 3 and 9 a gain of
    // 3 and a total of 9. Type 32 reads its number as signed: -5 is 5 points spent.
    const struct {
        uint16_t Type, Ball;
        std::string Data;
        std::string Told;
    } cases[] = {
        {0, 12, Words({25592}), "[yesil] 25592: " + Get(25592)},
        {0, 7, Words({4000000000}), "[kayan] 4000000000: #4000000000"},
        {2, 7, Words({5, 0}), "[kayan] LABEL_JIEMIAN_780_96: [item 5] kazandın."},
        {2, 7, Words({5, 1}), "[kayan] LABEL_JIEMIAN_780_96: [Gizemli Eşya] kazandın."},
        {33, 7, Words({5, 0}), "[sohbet] LABEL_JIEMIAN_780_96: [item 5] kazandın."},
        {2, 7, Words({5}) + "abc", ""},    // cut off
        {6, 0, Words({250}), "[sohbet] 4476: Bağlı para: +2 Gümüş 50 Bakır"},
        {6, 0, Words({200}), "[sohbet] 4476: Bağlı para: +2 Gümüş "},
        {6, 0, Words({0}), ""},
        {6, 0, Words({none}), ""},
        {7, 7, Words({5, 3, 3, none}), "[kayan] LABEL_JIEMIAN_787_103: [item 5] tamamlandı:  3/3"},
        {7, 7, Words({5, 3, 9, none}), "[kayan] LABEL_JIEMIAN_786_102: 3   [item 5] aldın, toplam: 9"},
        {10, 0, Words({0, 25592}), "[sahne] 25592: " + Get(25592)},
        {19, 8, text, "[uyari] metin: sel"},
        {20, 0, Words({3, 1}), ""},
        {21, 0, Words({0}), "[kayan] LABEL_JIEMIAN_1518_645: Saldırı kilidi kaldırıldı."},
        {32, 0, Words({uint32_t(-5)}), "[sohbet] 6502: 5 puan harcandı."},
        {35, 0, Words({6512, 0, none, none}), "[kayan] 6512: " + Get(6512)},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Told(ZelkRollMsg::Decode(c.Type, c.Ball, c.Data)), c.Told) << "type " << c.Type;
    // Four whole numbers are sent, so it is the type that gives no result here and not a lack of
    // data.
    for (const uint16_t type : {8, 25, 36, 37, 38, 39, 60000})
        EXPECT_FALSE(ZelkRollMsg::Decode(type, 0, Words({1, 2, 3, 4}))) << type;
}

TEST_F(ServerNotices, BothKindsOfMoneyStandApart)
{
    using Economy::ZelkEcoItems;
    // Bound money comes first, and a sum of zero is left out. The sign stands once, before the
    // larger unit: -330 is -3 and 30.
    EXPECT_EQ(ZelkEcoItems::MoneyLine(-330, -170), "Bağlı para: -3 Gümüş 30 Bakır Para: -1 Gümüş 70 Bakır");
    EXPECT_EQ(ZelkEcoItems::MoneyLine(-300, -100), "Bağlı para: -3 Gümüş Para: -1 Gümüş ");
    EXPECT_EQ(ZelkEcoItems::MoneyLine(0, -1), "Para: -1 Bakır");
}

TEST_F(ServerNotices, AreLoggedAndShown)
{
    std::string shown;
    ZelkRollMsg::Show = [&](const ZelkRollMsg::Result& result) { shown += result.Key + ";"; };
    SPackMessage message{.Cmd = Protocol::Game::FmiCmd::FMI_STOC_ITEM_ROLLMSG, .Para1 = 6, .Data = Words({250})};
    ZelkRollMsg::Handle(message);
    // The logged key is longer than the one handed to Show: it goes on after the colon and ends in
    // the type from Para1, here 6.
    EXPECT_EQ(ZelkUiNotify::Recent().back().TextKey, "4476:13372/6");
    message.Para1 = 19;
    message.Data = Words({0});
    EXPECT_FALSE(ZelkRollMsg::Handle(message)) << "an empty text";
    message.Cmd++;
    EXPECT_FALSE(ZelkRollMsg::Handle(message));
    EXPECT_EQ(shown, "4476;");
}

TEST_F(ServerNotices, TellWhatCameOfRequests)
{
    const auto text = [](uint32_t id) { return Get(id); };
    // For 13834 both later parameters must fit: 42 with 28 is told, 42 with 27 and 21 with 28 are
    // not. The first case of 13898 joins two texts, and its key names both ids.
    const struct {
        uint16_t Cmd, P1, P2, P3;
        std::string Told;
    } cases[] = {
        {13855, 9, 0, 0, "[modal] 35511:I.GUNLUK_ENERJI.SONUC: " + text(35511)},
        {13855, 1, 0, 0, ""},
        {13288, 1, 2, 0, "[uyari] 94703:I.RUH_CANAVARI.SONUC: " + text(94703)},
        {13288, 1, 5, 0, ""},
        {13834, 0, 42, 28, "[uyari] 53418:I.ODUL_PANOSU.RET: " + text(53418)},
        {13834, 0, 42, 27, ""},
        {13834, 0, 21, 28, ""},
        {13898, 1, 30, 1, "[kayan] 20546+20522:I.SEHIR_SAVASI.BASVURU: " + text(20546) + text(20522)},
        {13898, 2, 6, 0, ""},
        {13286, 1, 1, 1, ""},
        {13000, 1, 1, 1, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Told(ZelkServerResults::Decode({.Cmd = c.Cmd, .Para1 = c.P1, .Para2 = c.P2, .Para3 = c.P3})), c.Told)
            << c.Cmd << " " << c.P1 << " " << c.P2;
}
