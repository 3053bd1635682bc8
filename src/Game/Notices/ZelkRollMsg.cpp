/*
 * Turns the server's FMI_STOC_ITEM_ROLLMSG messages into lines for the player. Attach subscribes
 * OnNet to the player's client, and OnNet passes raw messages to Handle, which has Decode build a
 * Result, posts it to ZelkUiNotify and gives it to Show. Decode checks the length of the payload
 * against WordsOf, then picks a builder by type or looks the type up in Fixed. The builders read
 * 32-bit words with U and fetch texts by id or label; an empty result means that nothing is told.
 */
#include "Game/Notices/ZelkRollMsg.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"

#include <algorithm>

namespace Zelk::UI {

namespace ZelkTexts = Game::ZelkTexts;
using Kind = ZelkUiNotify::Kind;

std::function<void(const ZelkRollMsg::Result&)> ZelkRollMsg::Show;
std::function<std::string(int32_t)> ZelkRollMsg::ItemName = &Items::ZelkItemDb::Name;
// WithName takes an empty name as none, so "&name" stays in the texts until this is set.
std::function<std::string()> ZelkRollMsg::PlayerName = [] { return std::string(); };

std::string ZelkRollMsg::Result::ToString() const { return Base::Format("[{0}] {1}: {2}", ZelkUiNotify::Form(Kind), Key, Text); }

// ---- texts and payloads

std::string ZelkRollMsg::ById(uint32_t id) { return ZelkTexts::Get(id); }

// The place is padded to two digits: 1 looks for "&001", 12 for "&012". Only the first one found
// is filled, and a text without it comes back unchanged.
std::string ZelkRollMsg::Combine(std::string text, std::string_view insert, int32_t pos)
{
    const std::string place = Base::Format("&0{0:00}", pos);
    if (const size_t at = text.find(place); at != text.npos)
        text.replace(at, place.size(), insert);
    return text;
}

std::string ZelkRollMsg::WithName(std::string text)
{
    constexpr uint32_t ownName = 8970;
    const std::string name = PlayerName ? PlayerName() : "";
    // The name is first set into the game's text 8970, and the outcome of that takes the place of
    // "&name".
    return name.empty() ? text : Base::Replace(text, "&name", Base::FormatValues(PrintfToNet(ById(ownName)), {name}));
}

// The braces are doubled before the places go in, or the new "{0}" would be doubled too and be no
// place any more. "{x} %d" becomes "{{x}} {0}". Each place gets the index 0, so such a format
// takes one value and repeats it wherever it has a place.
std::string ZelkRollMsg::PrintfToNet(std::string_view format)
{
    const std::string plain = Base::Replace(Base::Replace(format, "{", "{{"), "}", "}}");
    return Base::Replace(Base::Replace(plain, "%s", "{0}"), "%d", "{0}");
}

bool ZelkRollMsg::Has(std::string_view data, size_t words) { return data.size() >= words * sizeof(uint32_t); }
// A word past the end reads as 0. Who must tell that from a real 0 asks Has first, as Decode and
// GameText do.
uint32_t ZelkRollMsg::U(std::string_view data, size_t i) { return Base::LoadOr<uint32_t>(data, i * sizeof(uint32_t), 0); }

// Ends at a zero unit or when fewer than two bytes are left, so a text without an end mark is
// taken whole and an odd last byte is left out. An offset past the end gives an empty text.
std::string ZelkRollMsg::Utf16Z(std::string_view data, size_t offset)
{
    std::u16string text;
    for (; offset + sizeof(char16_t) <= data.size(); offset += sizeof(char16_t)) {
        const auto unit = Base::Load<char16_t>(data, offset);
        if (!unit)
            break;
        text += unit;
    }
    return Base::FromUtf16(text);
}

// ---- the kinds of message

namespace {

using namespace ZelkRollMsg;
using Data = std::string_view;
using Decoded = std::optional<Result>;

constexpr uint16_t BallErrorWarn = 8, BallGreen = 12;

// Compared with the type in the message, so the numbers are the server's and can't be chosen anew
// here.
enum Type : uint16_t {
    LgcTextId = 0,
    LgcText = 1,
    Get = 2,
    Drop = 3,
    Use = 4,
    OnGround = 5,
    Money = 6,
    HaveItemNum = 7,
    PickItem = 9,
    EnterScene = 10,
    RollMsgText = 19,
    Prestige = 20,
    LockPk = 21,
    RemoveTaskItem = 24,
    EnounceExOk = 29,
    EnounceExFail = 30,
    LongPearl = 32,
    GetByDeal2P = 33,
    DropByDeal2P = 34,
    LgcTextIdEx = 35,
};

/// Messages that are always the same.
constexpr std::pair<uint16_t, const char*> Fixed[] = {
    {11, "LABEL_JIEMIAN_790_106"},                       // WinkCanNotAttack
    {12, "LABEL_JIEMIANTISHI_0801_203_3428"},            // WinkCanNotArrive
    {13, "LABEL_JIEMIAN_791_107"},                       // CannotMoveAll
    {14, "LABEL_JIEMIAN_792_108"},                       // ServerShutdown
    {15, "LABEL_JIEMIAN_793_109"},                       // CannotMedical
    {16, "LABEL_JIEMIAN_794_110"},                       // SuckGhostSucceed
    {17, "LABEL_CHEGNXU_XITONG_RENWU_0605_001_1033"},    // SuckGhostFull
    {18, "LABEL_JIEMIAN_795_111"},                       // SuckGhostFailed
    {22, "LABEL_JIEMIAN_1521_648"},                      // EndInquiryForAttack
    {23, "LABEL_JIEMIAN_1341_61"},                       // NoStaminaNoUseItem
    {26, "LABEL_JIEMIAN_1885_10"},                       // CannotResurrect
    {27, "LABEL_JIEMIAN_1897_22"},                       // AnnounceOk
    {28, "LABEL_JIEMIAN_1898_23"},                       // AnnounceFail
    {31, "LABEL_JIEMIAN_2099_85"},                       // RefuseResurrect
};

std::string Item(Data data) { return ItemName ? ItemName(int32_t(U(data, 0))) : ""; }

Decoded Plain(const char* label) { return Result{.Kind = Kind::Floating, .Text = ZelkTexts::ByKey(label), .Key = label}; }

/// A label with something in its first place.
Decoded Told(Kind kind, const char* label, const std::string& what)
{
    return Result{.Kind = kind, .Text = Combine(ZelkTexts::ByKey(label), what, 1), .Key = label};
}

// `told` must hold a result, as it is read without a check. The callers pass what Told returns,
// which is never empty.
Decoded WithPlayer(Decoded told)
{
    told->Text = WithName(told->Text);
    return told;
}

Decoded Text(Kind kind, uint32_t id) { return Result{.Kind = kind, .Text = ById(id), .Key = std::to_string(id)}; }

Decoded GameText(uint16_t ball, Data data)
{
    Decoded told = Text(ball == BallGreen ? Kind::Green : Kind::Floating, U(data, 0));
    // The second word is optional: WordsOf asks for one only, and without this check Extra would
    // be the text with id 0.
    if (ball != BallGreen && Has(data, 2))
        told->Extra = ById(U(data, 1));
    return told;
}

/// With up to two numbers in it.
Decoded FilledText(Data data)
{
    constexpr uint32_t unused = UINT32_MAX;
    Decoded told = Text(Kind::Floating, U(data, 0));
    // Words 2 and 3 fill "&001" and "&002". UINT32_MAX leaves its place as it stands; other values
    // are shown signed, so 0xFFFFFFFE becomes -2.
    for (size_t i = 0; i < 2; i++)
        if (const uint32_t value = U(data, 2 + i); value != unused)
            told->Text = Base::Replace(told->Text, i == 0 ? "&001" : "&002", std::to_string(int32_t(value)));
    told->Extra = ById(U(data, 1));
    return told;
}

Decoded FreeText(uint16_t type, uint16_t ball, Data data)
{
    // The ball matters only for RollMsgText; LgcText floats whatever the ball is.
    const Kind kind = type == LgcText         ? Kind::Floating
                      : ball == BallGreen     ? Kind::Green
                      : ball == BallErrorWarn ? Kind::Warning
                                              : Kind::Floating;
    // The text begins behind the first four bytes. WordsOf asks nothing of these two types, so a
    // shorter payload gives an empty text, which Handle drops.
    return Result{.Kind = kind, .Text = Utf16Z(data, 4), .Key = "metin"};
}

Decoded GotOrLost(uint16_t type, Data data)
{
    const bool isGain = type == Get || type == GetByDeal2P, byTrade = type == GetByDeal2P || type == DropByDeal2P;
    // A second word other than 0 puts a fixed label where the item's name would stand.
    const std::string what = U(data, 1) ? ZelkTexts::ByKey("MISC_CHENGXU_XIESI_774_2426") : Item(data);
    return WithPlayer(
        Told(byTrade ? Kind::Chat : Kind::Floating, isGain ? "LABEL_JIEMIAN_780_96" : "LABEL_JIEMIAN_781_97", what));
}

Decoded MoneyChange(Data data)
{
    const int32_t amount = int32_t(U(data, 0));
    // Read as signed, so 0x80000000 and above count as negative; these and 0 tell nothing.
    if (amount <= 0)
        return {};
    return Result{.Kind = Kind::Chat, .Text = Economy::ZelkEcoItems::MoneyLine(amount, 0), .Key = "4476"};
}

/// "3 of 10 feathers": how many a task has and wants.
Decoded ItemCount(Data data)
{
    constexpr uint32_t noMeasureWord = UINT32_MAX;
    const std::string count = std::to_string(U(data, 1)), total = std::to_string(U(data, 2)), item = Item(data);
    // With no measure word a space takes the place, so that the count and the item's name don't
    // run together.
    const std::string measure = U(data, 3) == noMeasureWord ? " " : ById(U(data, 3));
    // Only an exact match counts: 12 of 10 is told with the label for an unfinished count.
    const bool isAll = count == total;
    const char* const label = isAll ? "LABEL_JIEMIAN_787_103" : "LABEL_JIEMIAN_786_102";
    std::string text = ZelkTexts::ByKey(label);
    // With 10 of 10 this place gets both numbers with a separator between them, and "&004" isn't
    // filled. With 3 of 10 it gets the 3, and "&004" gets the 10 at the end.
    text = Base::Replace(text, "&001", isAll ? count + ZelkTexts::ByKey("MISC_JIANPAN_KUAIJIEJIAN_111") + count : count);
    text = Base::Replace(text, "&002", measure);
    text = Base::Replace(text, "&003", item);
    return Result{.Kind = Kind::Floating, .Text = isAll ? text : Base::Replace(text, "&004", total), .Key = label};
}

Decoded PrestigeChange(Data data)
{
    const uint32_t way = U(data, 0);
    // The way picks the label below, so another value has no sentence. The amount is printed
    // unsigned.
    if (way != 1 && way != 2)
        return {};
    return Told(Kind::Chat, way == 1 ? "LABEL_JIEMIAN_796_112" : "LABEL_JIEMIAN_797_113", std::to_string(U(data, 1)));
}

Decoded PkLock(Data data)
{
    constexpr uint32_t locked = 25592;
    switch (U(data, 0)) {
    case 0: return Plain("LABEL_JIEMIAN_1518_645");
    case 1: return Plain("LABEL_JIEMIAN_1519_646");
    case 2: return Text(Kind::Floating, locked);
    default: return {};
    }
}

Decoded PearlChange(Data data)
{
    constexpr uint32_t gained = 6512, lost = 6502;
    // Held in 64 bits so that the sign can be turned below even for the lowest 32-bit number:
    // -2147483648 is told as 2147483648.
    const int64_t change = int32_t(U(data, 0));
    if (change == 0)
        return {};
    Decoded told = Text(Kind::Chat, change > 0 ? gained : lost);
    // Only the text is formatted; the key stays the bare id from Text, 6512 or 6502.
    told->Text = Base::FormatValues(PrintfToNet(told->Text), {change > 0 ? change : -change});
    return told;
}

/// How many words a message must have to mean anything.
size_t WordsOf(uint16_t type)
{
    // Each count must reach the last word that the builder needs: ItemCount reads words 0 to 3, so
    // HaveItemNum asks for 4. With a lower count U would fill the gap with 0, and the player would
    // read of item 0 or an amount of 0.
    switch (type) {
    case LgcTextId:
    case Use:
    case OnGround:
    case Money:
    case PickItem:
    case LockPk:
    case RemoveTaskItem:
    case LongPearl: return 1;
    case Get:
    case Drop:
    case GetByDeal2P:
    case DropByDeal2P:
    case EnterScene:
    case Prestige: return 2;
    case HaveItemNum:
    case LgcTextIdEx: return 4;
    // Free texts, the messages in Fixed and unknown types pass with an empty payload.
    default: return 0;
    }
}

}

std::optional<ZelkRollMsg::Result> ZelkRollMsg::Decode(uint16_t type, uint16_t ball, std::string_view data)
{
    if (!Has(data, WordsOf(type)))
        return {};
    switch (type) {
    case LgcTextId: return GameText(ball, data);
    case LgcText:
    case RollMsgText: return FreeText(type, ball, data);
    case Get:
    case Drop:
    case GetByDeal2P:
    case DropByDeal2P: return GotOrLost(type, data);
    case Use: return WithPlayer(Told(Kind::Floating, "LABEL_JIEMIAN_782_98", Item(data)));
    case OnGround: return WithPlayer(Told(Kind::Floating, "LABEL_JIEMIAN_783_99", Item(data)));
    case Money: return MoneyChange(data);
    case HaveItemNum: return ItemCount(data);
    case PickItem: return Told(Kind::Floating, "LABEL_JIEMIAN_788_104", Item(data));
    case EnterScene: return Text(Kind::Scene, U(data, 1));
    case Prestige: return PrestigeChange(data);
    case LockPk: return PkLock(data);
    case RemoveTaskItem: return Told(Kind::Floating, "LABEL_JIEMIAN_1342_62", Item(data));
    case EnounceExOk: return Text(Kind::Floating, 25715);
    case EnounceExFail: return Text(Kind::Floating, 25732);
    case LongPearl: return PearlChange(data);
    case LgcTextIdEx: return FilledText(data);
    default: break;
    }
    // Types without a case above end here. One that isn't in Fixed either, such as 8 or 25,
    // decodes to nothing.
    const auto fixed = std::ranges::find(Fixed, type, &std::pair<uint16_t, const char*>::first);
    return fixed == std::end(Fixed) ? Decoded() : Plain(fixed->second);
}

// ---- from the server to the player

namespace {
constexpr const char* RollSource = "rollmsg";
Base::Subscription heard;    // from the connection of the player
}

void ZelkRollMsg::Attach(const Engine::Ref<Game::ZelkGameClient>& client)
{
    // A null client leaves an earlier subscription running; ending it is left to Detach.
    if (client)
        heard = client->NetEventSeen.Subscribe(&OnNet);
}

void ZelkRollMsg::Detach() { heard.End(); }

std::optional<ZelkRollMsg::Result> ZelkRollMsg::Handle(const SPackMessage& message)
{
    if (message.Cmd != Protocol::Game::FmiCmd::FMI_STOC_ITEM_ROLLMSG)
        return {};
    std::optional<Result> told = Decode(message.Para1, message.Para2, message.Data);
    // An empty text is dropped here, before ZelkUiNotify or Show hears of it.
    if (!told || told->Text.empty())
        return {};
    // The posted key also names the message and its type, as in "LABEL_JIEMIAN_790_106:13372/11"
    // for type 11, while Show gets the key without that ending.
    ZelkUiNotify::Post(told->Kind, RollSource, told->Text, Base::Format("{0}:13372/{1}", told->Key, message.Para1));
    if (Show)
        Show(*told);
    return told;
}

// Looks at the last five notices from all sources, so a line followed by five others is no longer
// found. `what` may be just a part of the text.
bool ZelkRollMsg::HasTold(std::string_view what, Kind kind)
{
    constexpr size_t latest = 5;
    const auto& recent = ZelkUiNotify::Recent();
    // The smaller of the two sizes keeps the start inside the list when it holds fewer than five.
    return std::any_of(recent.end() - ptrdiff_t(std::min(recent.size(), latest)), recent.end(), [&](const auto& entry) {
        return entry.Source == RollSource && entry.Kind == kind && entry.Text.find(what) != std::string::npos;
    });
}

void ZelkRollMsg::OnNet(const Net::NetEvent& event)
{
    if (const auto* raw = event.As<Net::RawGameEvent>())
        Handle(raw->Msg);
}

}
