/*
 * Brings notices to the player and formats game texts. Show and ShowChat post to ZelkUiNotify
 * first and then hand the message to ZelkRollMsg::Show, if that is set; a modal one goes to
 * ModalView instead when there is one. CFormat walks a printf pattern, lets Conversion read what
 * follows a '%', and lets Write turn the next value into padded text. MoneyJyt uses it for its
 * coins.
 */
#include "Game/Notices/ZelkNoticeOut.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::UI {

using Base::FormatValue;
using ZelkUiNotify::Kind;
namespace ZelkTexts = Game::ZelkTexts;

std::function<void(std::string_view)> ZelkNoticeOut::ModalView;

void ZelkNoticeOut::Show(Kind kind, std::string_view source, std::string_view text, std::string_view key)
{
    if (text.empty())
        return;
    ZelkUiNotify::Post(kind, source, text, key);
    if (kind == Kind::Modal && ModalView)
        ModalView(text);
    else if (ZelkRollMsg::Show)
        ZelkRollMsg::Show({.Kind = kind, .Text = std::string(text), .Key = std::string(key)});
}

bool ZelkNoticeOut::Shows(const ZelkLink* link)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // Without a link, or before the systems are up, there is nothing to compare with, and the
    // message is let through. Links are compared by address.
    return !link || !systems || !systems->Set || link == &systems->Set->Link;
}

void ZelkNoticeOut::ShowChat(const ZelkLink* link, std::string_view source, std::string_view text, std::string_view key,
                             uint16_t channel)
{
    if (text.empty() || !Shows(link))
        return;
    ZelkUiNotify::Post(Kind::Chat, source, text, key);
    if (ZelkRollMsg::Show)
        ZelkRollMsg::Show({.Kind = Kind::Chat, .Text = std::string(text), .Key = std::string(key), .Channel = channel});
}

std::string ZelkNoticeOut::T(uint32_t id) { return ZelkTexts::TryGet(id).value_or(""); }

namespace {

double ToNumber(const FormatValue& value)
{
    if (value.Kind == FormatValue::Single || value.Kind == FormatValue::Real)
        return value.Number;
    if (value.Kind == FormatValue::Unsigned)
        return double(uint64_t(value.Int));
    if (value.Kind != FormatValue::Text)
        return double(value.Int);
    if (const auto number = Base::ParseDouble(value.String))
        return *number;
    // Only a text that can't be read as a number gets here; the error leaves CFormat by way of
    // Write.
    throw Base::ArgumentError(Base::Format("'{0}' is no number", value.String));
}

/// One conversion of a pattern: "%-05.2f".
struct Conversion {
    bool IsLeft = false, HasZeros = false;
    size_t Width = 0;
    int32_t Digits = 6;
    char What = 0;        // f, s or d; 0: none of ours
    size_t Length = 0;    // in the pattern

    explicit Conversion(std::string_view text)    // from the '%' on
    {
        constexpr size_t widest = 1000;    // what a damaged text may ask for
        size_t at = 1;
        // Past the end this gives '\0', which matches nothing below, so a pattern that breaks off,
        // such as "%-", ends with What at 0.
        const auto here = [&] { return at < text.size() ? text[at] : '\0'; };
        const auto number = [&] {
            size_t value = 0;
            // The limit holds at each digit, so the value can't overflow, while all the digits are
            // still read: "%99999d" has a width of 1000 and a Length of 7.
            for (; here() >= '0' && here() <= '9'; at++)
                value = std::min(value * 10 + size_t(here() - '0'), widest);
            return value;
        };
        // "%-05.2f" sets both flags, a Width of 5, Digits of 2 and a Length of 7. IsLeft wins over
        // HasZeros in Pad, so 3.14159 becomes "3.14" and one space.
        for (; here() == '-' || here() == '0'; at++)
            (here() == '-' ? IsLeft : HasZeros) = true;
        Width = number();
        if (here() == '.') {
            at++;
            Digits = int32_t(number());
        }
        if (text.substr(at).starts_with("I64d"))
            What = 'd', at += 4;
        else if (here() == 'f' || here() == 's' || here() == 'd' || here() == 'u')
            What = here() == 'u' ? 'd' : here(), at++;
        Length = at;
    }

    std::string Write(const FormatValue& value) const
    {
        // Digits counts only for 'f'; "%.2s" writes the whole text.
        return Pad(What == 'f' ? Base::ToText(ToNumber(value), "F" + std::to_string(Digits)) : Base::ToText(value));
    }

    std::string Pad(std::string text) const
    {
        // Counted in UTF-16 units, not bytes, so a letter that takes several bytes in UTF-8
        // doesn't shorten the padding.
        const size_t length = Base::Utf16Length(text);
        if (length >= Width)
            return text;
        const size_t missing = Width - length;
        if (IsLeft)
            return text.append(missing, ' ');
        // The zeros go behind a minus sign: "%04d" with -5 gives "-005".
        if (HasZeros && What != 's')
            return text.insert(text.starts_with('-') ? 1 : 0, missing, '0');
        return text.insert(0, missing, ' ');
    }
};

}

std::string ZelkNoticeOut::CFormat(std::string_view pattern, std::initializer_list<FormatValue> values)
{
    std::string text;
    const FormatValue* value = values.begin();
    for (size_t at = 0; at < pattern.size();) {
        const size_t percent = std::min(pattern.find('%', at), pattern.size());
        text += pattern.substr(at, percent - at);
        at = percent;
        if (at == pattern.size())
            break;
        const std::string_view rest = pattern.substr(at);
        const Conversion conversion(rest);
        // A '%' that starts no conversion is written as it stands and only that sign is passed, so
        // "5% x" comes out unchanged.
        if (rest.starts_with("%%") || !conversion.What) {
            text += '%';
            at += rest.starts_with("%%") ? 2 : 1;
        } else if (at += conversion.Length; value != values.end()) {
            // The condition has already moved `at` behind the conversion, whether or not a value
            // is left, so the loop goes on from there.
            text += conversion.Write(*value++);
        } else if (conversion.What == 'f') {
            text += conversion.Pad("");    // the others leave nothing at all
        }
    }
    return text;
}

// 1234567 splits into 123, 45 and 67. Parts of 0 are left out, so 20005 shows 2 and 5 without the
// middle coin. Nothing is added for 0 or a negative amount, and the last label is then shown with
// 0.
std::string ZelkNoticeOut::MoneyJyt(int64_t money)
{
    const struct {
        const char* Label;
        int64_t Amount;
    } coins[] = {
        {"LABEL_MIANBANBIAOQIAN_1217_481_1786", money / 10'000},
        {"LABEL_MIANBANBIAOQIAN_1217_486_1791", money / 100 % 100},
        {"LABEL_MIANBANBIAOQIAN_1217_497_1802", money % 100},
    };
    std::string text;
    for (const auto& [label, amount] : coins)
        if (money > 0 && amount > 0)
            text += CFormat(ZelkTexts::ByKey(label), {amount});
    if (text.empty())
        text = CFormat(ZelkTexts::ByKey(coins[2].Label), {0});
    return text;
}

}
