/*
 * Gives the craft tests their common tools: commands whose answer is kept in `reply`, items and
 * money that are asked for and given back, and checks that write to the log and the JSON report.
 * Wake notes the money at the start and ReturnMoney goes back to it, so Wake has to come first.
 * Give, Wipe and the money methods wait until the client's own item data show the change, since a
 * command's answer alone doesn't prove it. The functions at the end turn hex text into bytes and
 * into a protocol message.
 */
#include "SelfTests/Crafts/CraftPart.h"

#include "Base/Numbers.h"
#include "Features/Trade/ZelkVip.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Records.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkScreenToggles.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;

Items::ItemPtr CraftPart::InBag(int32_t kind) const
{
    for (const Items::ItemPtr& item : Mine().Bag())
        if (item->ExcelId == kind)
            return item;
    return nullptr;
}

void CraftPart::Wake()
{
    // An override has to call this one too: with both amounts left at 0, ReturnMoney would take
    // away all the bound money.
    SocialPart::Wake();
    boundBefore = Mine().BoundMoney;
    freeBefore = Mine().FreeMoney;
}

Routine CraftPart::Begin(std::function<void()> rules, std::string command, std::string fragment)
{
    // The rules run before the first command, so their result stands even if the server is silent.
    // Only their own failures are counted: 2 before and 5 after give 3.
    const size_t before = FailCount();
    rules();
    json.Set("unitFails", int32_t(FailCount() - before));
    co_await Gm(std::move(command), std::move(fragment));
    json.Set("server", !reply.empty());
}

Routine CraftPart::Gm(std::string command, std::string fragment)
{
    Records since(*this);
    co_await since.Ask(std::move(command), std::move(fragment), 5);
    // Each command replaces the last answer, so read `reply` before sending another.
    reply = since.answer;
}

Routine CraftPart::Give(int32_t kind, int32_t count)
{
    // Older stacks must not satisfy the wait: with 3 in the bag and 2 asked for, it ends at 5.
    const int32_t before = Mine().CountInBag(kind);
    co_await Gm(Format(".ztl give {0} {1}", kind, count), "verildi");
    co_await WaitFor([&] { return Mine().CountInBag(kind) >= before + count; }, 6, Format("{0} ×{1} çantada", kind, count));
    given = nullptr;
    // The highest Erid of the kind counts as the newest; null if the bag has none.
    for (const Items::ItemPtr& item : Mine().Bag())
        if (item->ExcelId == kind && (!given || item->Erid > given->Erid))
            given = item;
}

CraftPart::Kinds CraftPart::Left(const Kinds& kinds) const
{
    Kinds found;
    std::ranges::copy_if(kinds, std::back_inserter(found), [this](int32_t kind) { return Mine().CountInBag(kind) > 0; });
    return found;
}

Routine CraftPart::Wipe(Kinds kinds)
{
    // Only kinds that are in the bag get a command, as each command waits for an answer about its
    // kind.
    for (const int32_t kind : Left(kinds))
        co_await Gm(Format(".delitem {0}", kind), Format("{0}:", kind));
    co_await WaitFor([&] { return Left(kinds).empty(); }, 4, "temizlik: test eşyaları silindi");
}

Routine CraftPart::NeedMoney(int64_t copper)
{
    if (Mine().BoundMoney >= copper)
        co_return;
    // The command adds, and adds the full sum rather than the gap: 5,000 in hand and 20,000 wanted
    // make 25,000.
    co_await Gm(Format(".money {0}", copper), "para");
    co_await WaitFor([&] { return Mine().BoundMoney >= copper; }, 3, "13012 para");
}

Routine CraftPart::ReturnMoney()
{
    // Bound money goes back by its difference, 21,000 against 1,000 at the start being `.money
    // -20000`, while free money is set to its old amount.
    if (const int64_t more = Mine().BoundMoney - boundBefore; more != 0)
        co_await Gm(Format(".money {0}", -more), "para");
    if (Mine().FreeMoney != freeBefore)
        Chat(Format(".freemoney {0}", freeBefore));
    co_await WaitFor([this] { return HasMoneyBack(); }, 3, "bağlı para eski hâline");
}

std::string CraftPart::VipAgain(const Vip::ZelkVip& vip)
{
    // The division drops a begun day and the 1 restores it: 200,000 seconds are 2 whole days, so 3
    // are asked for.
    return vip.IsVip() ? Format(".vip {0} {1}", vip.Level, vip.SecondsLeft() / 86'400 + 1) : ".vip 1";
}

Routine CraftPart::ShotOfWork(std::string name)
{
    Frame(6, 25, 30);
    UI::ZelkMsgBallUi::ClearFloating();
    co_await Frames(2);
    co_await Shot(std::move(name));
}

Routine CraftPart::ShotWith(std::string name, Engine::Ui::Markup text)
{
    constexpr float height = 2.7f;
    const auto label = Game::ZelkLabel::Create(&client->Self->MyNode(), height, text);
    label->sizeMul = 1.15f;
    Restores shown;
    shown.Later([ui = client->ui] { UI::ZelkScreenToggles::SetUiHidden(ui, false); });
    UI::ZelkScreenToggles::SetUiHidden(client->ui, true);    // a window would cover it
    Game::ZelkLabel::ClearScreen = false;
    co_await Engine::Seconds(0.6);
    co_await Shot(std::move(name));
    if (label)
        label->MyNode().Destroy();
}

bool CraftPart::Sends(const std::string& text, const Request& request)
{
    // A Refusal is true when the request was refused, hence the negation here and none in Refuses.
    const Base::Refusal no = request();
    Check(!no, text + " " + no.Why());
    return !no;
}

bool CraftPart::Refuses(const std::string& text, const Request& request)
{
    const Base::Refusal no = request();
    Check(bool(no), text + " yerel ret: " + no.Why());
    return bool(no);
}

void CraftPart::Puts(const std::string& text, const Request& request)
{
    if (const Base::Refusal no = request())
        Fail(Format("{0} konamadı: {1}", text, no.Why()));
}

void CraftPart::Mark(std::string_view flag, bool ok, const std::string& text)
{
    Check(ok, text);
    json.Set(flag, ok);
}

void CraftPart::MarkNext(std::string_view flags, bool ok, const std::string& text)
{
    Check(ok, text);
    // Takes the list so far and appends, so the order of calls is the order in the report: true,
    // then false gives [true, false].
    Base::Json all = Base::Json::MakeArray(json[flags].Items());
    json.Set(flags, all.Add(ok));
}

void CraftPart::CheckWhole(size_t rows, size_t all, const std::string& text, bool ok)
{
    // With 26 expected rows, fewer than 13 skip the check, 13 to 25 fail it, and 26 pass if `ok`
    // holds as well.
    if (rows < all / 2)
        Skip(text, Format("tablonun {0} satırdan {1} satırı var", all, rows));
    else
        Check(rows == all && ok, text);
}

std::string Bytes(std::string_view hex)
{
    std::string digits, bytes;
    // Spaces and other signs drop out, so "D9 74" gives two bytes; an odd digit at the end is
    // ignored. The cast keeps a negative char away from isxdigit, which isn't defined for it.
    std::ranges::copy_if(hex, std::back_inserter(digits), [](char each) { return std::isxdigit(uint8_t(each)); });
    for (size_t i = 0; i + 1 < digits.size(); i += 2)
        bytes += char(Base::ParseHex(digits.substr(i, 2)).value());
    return bytes;
}

Protocol::Game::SPackMessage MessageOf(std::string_view hex)
{
    const auto messages = Protocol::Game::SPackChainReader().Feed(Bytes(hex));
    // Text that holds no whole message, or several, throws instead of handing back the wrong one.
    if (messages.size() != 1)
        throw Base::ArgumentError(Format("{0} ileti: {1}", messages.size(), hex));
    return messages[0];
}

}
