/*
 * Supplies the pictures and colours for frames, badges and categories of the collection. Most
 * sprites are found by putting together a file name from the art word of a definition, and a null
 * definition gives a null sprite. The outline for names is drawn pixel by pixel instead of being
 * loaded. Ring colours come from a small table of hex strings, which H turns into colours.
 */
#include "UI/Season/TalvorLookArt.h"

#include "Base/Numbers.h"
#include "Engine/Render/Material.h"
#include "Features/Season/TalvorCollectionData.h"
#include "UI/Season/TalvorTexts.h"

#include <cmath>

namespace Zelk::UI::TalvorLookArt {

using TalvorTexts::Art;

namespace {

// For example, "arena" gives "rozet_arena", or "rozet_arena_32" when small.
std::shared_ptr<Sprite> Emblem(std::string_view art, bool small)
{
    return Art("rozet_" + std::string(art) + (small ? "_32" : ""));
}

template <typename Asset>
std::shared_ptr<Asset> OfSheet(std::string_view sheet)
{
    // An empty name would leave just the folder as the path, so the loader isn't asked.
    return sheet.empty() ? nullptr : Engine::Assets::Load<Asset>(std::string(TalvorTexts::ArtFolder).append(sheet));
}

std::shared_ptr<Sprite> DrawStadium()
{
    constexpr int Width = 64, Height = 32;
    constexpr float Cap = 16, Radius = 14.4f, Line = 1.6f;
    Engine::Picture picture(Width, Height);
    for (int y = 0; y < Height; y++)
        for (int x = 0; x < Width; x++) {
            const float px = float(x) + 0.5f;
            // Distance to the line between the centres of the two round ends, (16, 16) and (48,
            // 16). Between them the clamp leaves x unchanged, so only the height counts and the
            // edge runs straight.
            const float d = Vec2{px - std::clamp(px, Cap, Width - Cap), float(y) + 0.5f - Cap}.Length();
            // Full within 0.6 of the radius and gone at 1.6, which is 14.4 + 1.6 = 16, just at the
            // picture's edge. In the middle of the top row d is 15.5, so alpha is (1.6 - 1.1) *
            // 255, about 127.
            picture.At(x, y) = {255, 255, 255, uint8_t(Base::Clamp01(Line - std::fabs(d - Radius)) * 255)};
        }
    const auto texture = std::make_shared<Engine::Texture>(std::move(picture));
    texture->Name = "W5IsimHalkasi";
    // Borders of 16 at the sides and 15 above and below leave a middle of 32 by 2 pixels to
    // stretch. With a full 16 above and below, no row would be left.
    return Sprite::Of(texture, {0, 0, Width, Height}, {0.5f, 0.5f}, 100, {Cap, Cap - 1, Cap, Cap - 1});
}

}

std::shared_ptr<Sprite> FrameSprite(const Talvor::TalvorFrameDef* f) { return f ? Art(f->art) : nullptr; }
std::shared_ptr<Sprite> BadgeSprite(const Talvor::TalvorBadgeDef* b, bool small) { return b ? Emblem(b->art, small) : nullptr; }
std::shared_ptr<Sprite> Lock() { return Art("kilit"); }

std::string_view CategoryArt(std::string_view category)
{
    static constexpr std::pair<std::string_view, std::string_view> Words[] = {
        {"bg", "savas_alani"}, {"arena", "arena"},  {"corps", "lonca"},
        {"pve", "pve"},        {"season", "sezon"}, {"collection", "koleksiyon"}};
    for (const auto& [key, word] : Words)
        if (key == category)
            return word;
    // A category that isn't in the table still gets an emblem.
    return "ozel";
}

std::shared_ptr<Sprite> CategoryIcon(std::string_view category, bool small) { return Emblem(CategoryArt(category), small); }

std::shared_ptr<Engine::Material> SheetMaterial(std::string_view sheet) { return OfSheet<Engine::Material>(sheet); }
std::shared_ptr<Engine::Texture> SheetTexture(std::string_view sheet) { return OfSheet<Engine::Texture>(sheet); }

Ring RingColors(const Talvor::TalvorFrameDef* f)
{
    static constexpr struct {
        std::string_view Art, Main, Accent;
    } Colors[] = {{"cerceve_1_yesim", "#3FA38A", "#BFF0DD"},
                  {"cerceve_2_ay", "#AEB8C8", "#FFFFFF"},
                  {"cerceve_3_ruvi", "#C9A24A", "#FF8A3C"},
                  {"cerceve_4_plat", "#D9DDE6", "#7E1A14"},
                  {"cerceve_5_sezon1", "#C9A24A", "#7FE7FF"}};
    if (!f)
        return {};
    // A ring counts as animated only if its sheet's material loads; an empty sheet gives null and
    // so false.
    const bool animated = bool(SheetMaterial(f->sheet));
    // Matched by art name, so a new frame has the gold pair below until it gets a row in the
    // table.
    for (const auto& colors : Colors)
        if (colors.Art == f->art)
            return {H(colors.Main), H(colors.Accent), animated};
    return {H("#C9A24A"), H("#F2D58A"), animated};
}

Color H(std::string_view hex)
{
    // For an empty string this wraps round to a huge number, which does no harm: without the
    // leading "#" there is no value, and the next test returns.
    const size_t digits = hex.size() - 1;
    const auto value = hex.starts_with('#') ? Base::ParseHex(hex.substr(1)) : std::nullopt;
    if (!value || (digits != 3 && digits != 4 && digits != 6 && digits != 8))
        return {0, 0, 0, 0};
    // Up to 4 digits mean one digit per channel, otherwise two. "#FA0" has 3 channels of 4 bits,
    // so full is 15 and green is 10 / 15, about 0.67.
    const size_t bits = digits <= 4 ? 4 : 8, channels = digits * 4 / bits;
    const uint64_t full = (1u << bits) - 1;
    const auto channel = [&](size_t i) {
        // The first channel sits in the highest bits, so "#3FA38A" is shifted by 16 for red,
        // giving 63 / 255. A missing fourth channel becomes 1, which is opaque.
        return i < channels ? float(*value >> (channels - 1 - i) * bits & full) / float(full) : 1;
    };
    return {channel(0), channel(1), channel(2), channel(3)};
}

const std::shared_ptr<Sprite>& StadiumOutline()
{
    // Drawn on the first call and kept until the program ends, so the returned reference stays
    // valid.
    static const auto sprite = DrawStadium();
    return sprite;
}

}
