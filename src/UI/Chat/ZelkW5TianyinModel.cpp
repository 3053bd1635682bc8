/*
 * The rules for shouts and rose notices: how texts are worded and cut, how fast a band moves,
 * which phase a notice is in and which pixels belong to a bouquet. They keep no state; callers
 * pass in times, colours or a way to measure text and get the answer back.
 */
#include "UI/Chat/ZelkW5TianyinModel.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Game/Client/ZelkFormulaCfg.h"

namespace Zelk::UI {

using ZelkW5TianyinModel::RoseStep;

namespace {

/// 0 .. 1: from red over green and blue back to red.
float HueOf(const Engine::Color& color, float brightest, float spread)
{
    // Divides by the spread, so the caller rules out greys first. Reds that lean to blue come out
    // negative and wrap round: (1, 0, 0.5) gives -0.5, then 5.5 / 6 = 0.92.
    const float sixths = brightest == color.R   ? (color.G - color.B) / spread
                         : brightest == color.G ? (color.B - color.R) / spread + 2
                                                : (color.R - color.G) / spread + 4;
    return (sixths < 0 ? sixths + 6 : sixths) / 6;
}

}

float ZelkW5TianyinModel::MinExistSeconds() { return float(Game::ZelkFormulaCfg::Get("dwTianyinTextMinExistTime"_key, 1)); }
float ZelkW5TianyinModel::ExistSeconds() { return float(Game::ZelkFormulaCfg::Get("dwfTianyinTextExistTime"_key, 5)); }
std::string ZelkW5TianyinModel::ShoutName(std::string_view name) { return Base::Format("{0}:", name); }

std::string ZelkW5TianyinModel::SuperName(std::string_view name, std::string_view zone, std::string_view gate)
{
    return Base::Format("{0}[{1}{2}]:", name, zone, gate);
}

std::string ZelkW5TianyinModel::SuperText(std::string_view text) { return Base::Format("  {0}", text); }
std::string ZelkW5TianyinModel::Clip(std::string_view text)
{
    // The cut may fall inside an emoticon code, so the trimming has to come after it.
    return TrimInvalidGfx(Base::Utf16Substring(text, 0, MaxChatLength));
}

std::string ZelkW5TianyinModel::TrimInvalidGfx(std::string_view text)
{
    constexpr size_t ShortestKept = 11;    // with its "&3"
    const size_t code = text.rfind("&3");
    // Only the last code can have been hit by the cut. With fewer than 11 UTF-16 units from its
    // "&3" to the end it is dropped: "hi&312" becomes "hi".
    return std::string(code != text.npos && Base::Utf16Length(text.substr(code)) < ShortestKept ? text.substr(0, code) : text);
}

// The step grows with the time since the start: at 0.1 s 1.2 is raised to 2, at 0.5 s it is 6.
float ZelkW5TianyinModel::Move(float secondsSinceStart) { return std::max(MinMove, MoveSpeed * secondsSinceStart); }

RoseStep ZelkW5TianyinModel::Step(float secondsLeft)
{
    if (secondsLeft <= 0)
        return RoseStep::Hidden;
    // Counted down from 22: FadeIn until 11, Normal until 1, then FadeOut. Exactly 11 is still
    // FadeIn, exactly 1 still Normal.
    return secondsLeft < RoseFade ? RoseStep::FadeOut : secondsLeft < RoseNormalFrom ? RoseStep::Normal : RoseStep::FadeIn;
}

bool ZelkW5TianyinModel::KeepBouquetPixel(const Engine::Color& color)
{
    const float value = std::max({color.R, color.G, color.B}), spread = value - std::min({color.R, color.G, color.B});
    if (color.A < 0.85f || spread <= 0)
        return false;
    // A spread above 0 means that the value is above 0 too, so neither division is by zero.
    const float saturation = spread / value, hue = HueOf(color, value, spread);
    const bool isLeaf = saturation >= 0.30f && hue >= 0.15f && hue <= 0.45f;
    // Red lies at both ends of the hue scale, hence two ranges: (0.8, 0.1, 0.2) has hue 0.98 and
    // saturation 0.88 and counts as a petal.
    const bool isPetal = value >= 0.25f && saturation >= 0.55f && (hue > 0.92f || hue < 0.11f);
    return isLeaf || isPetal;
}

std::pair<std::string, std::string> ZelkW5TianyinModel::Split(std::string_view text, float width,
                                                              const std::function<float(std::string_view)>& measure)
{
    // Finds the longest prefix of whole code points that fits, measuring the full prefix each
    // time. If even the first one is too wide, the first part is empty and everything goes to the
    // rest.
    size_t fitting = 0;
    for (size_t longer = 0; longer < text.size(); fitting = longer) {
        Base::NextCodePoint(text, longer);
        if (measure(text.substr(0, longer)) > width)
            break;
    }
    return {std::string(text.substr(0, fitting)), std::string(text.substr(fitting))};
}

}
