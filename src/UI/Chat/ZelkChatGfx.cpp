/*
 * Turns the chat's emoticons between three forms: the names a player types, the codes that are
 * sent, and sprite tags that a label can draw. The table and the pictures come from one resource
 * path, are loaded on first use and then kept, and the table ties a code to its run of glyphs.
 * Outgoing text has its names replaced by codes and can be checked, measured and cut to a limit
 * with codes kept whole. Incoming text has its codes swapped for tags, which count on the label
 * having been given the same sheet.
 */
#include "UI/Chat/ZelkChatGfx.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/SpriteSheet.h"
#include "Features/Chat/ChatCodes.h"
#include "Game/Notices/ZelkNoticeOut.h"

#include <numeric>

namespace Zelk::UI {

using Chat::ChatCodes::FindEmoticon;
using Engine::Ui::SpriteSheet;
using ZelkChatGfx::Row;

namespace {

constexpr size_t CodeLength = Chat::ChatCodes::Emoticon::Length;

std::string Path() { return std::string(ZelkChatGfx::Resource) + "chatgfx"; }

/// The sprites of the sheet, in their order.
const std::vector<std::shared_ptr<Sprite>>& Glyphs()
{
    static const auto glyphs = Engine::Assets::LoadAll<Sprite>(Path());
    return glyphs;
}

// The first glyph sets the texture and the em for the whole sheet: a glyph 26 high gives an em of
// 20, so it stands 1.3 ems tall. Each picture's drop below the base line follows its own height.
std::shared_ptr<SpriteSheet> MakeSheet()
{
    constexpr float Ems = 1.3f, BelowLine = 0.22f;    // an emoticon's height, and the share of it that hangs below the base line
    if (Glyphs().empty())
        return nullptr;
    const auto sheet = std::make_shared<SpriteSheet>();
    sheet->Texture = Glyphs().front()->Texture;
    sheet->Em = Glyphs().front()->Area.Height / Ems;
    for (const auto& glyph : Glyphs())
        sheet->Pictures.push_back({.Area = glyph->Area, .Bottom = -BelowLine * glyph->Area.Height});
    return sheet;
}

// Reads cells up to index 10 unchecked, so the caller must have counted them. A text id that can't
// be read becomes 0xFFFFFFFF, and other unreadable numbers become 0.
Row ParseRow(const std::vector<std::string_view>& cells)
{
    const auto number = [](std::string_view cell) { return Base::ParseInt(cell).value_or(0); };
    Row row{.NameText = Base::ParseUInt(cells[0]).value_or(0xFFFFFFFF),
            .TipText = Base::ParseUInt(cells[1]).value_or(0xFFFFFFFF),
            .Gfx = number(cells[2]),
            .Key1 = std::string(cells[3]),
            .Key2 = std::string(cells[4]),
            .Key3 = std::string(cells[5]),
            .FirstGlyph = number(cells[6]),
            .Frames = number(cells[7]),
            .Width = number(cells[9]),
            .Height = number(cells[10])};
    for (const std::string_view gap : Base::Split(cells[8], ',', true))
        row.GapsMs.push_back(number(gap));
    return row;
}

// The first row in table order wins when two share a key, and case doesn't matter. An unknown name
// gives nullopt.
std::optional<std::string> CodeOfKey(std::string_view key)
{
    for (const Row& row : ZelkChatGfx::Rows())
        for (const std::string* each : {&row.Key1, &row.Key2, &row.Key3})
            if (Base::EqualsIgnoreCase(*each, key))
                return ZelkChatGfx::Code(row);
    return std::nullopt;
}

std::string SpriteTag(const Row& row)
{
    if (row.Frames < 2)
        return Base::Format("<sprite index={0}>", row.FirstGlyph);
    // The tag names the first and last glyph and the speed: glyph 12 with 4 frames at 10 pictures
    // a second gives anim="12,15,10".
    return Base::Format("<sprite index={0} anim=\"{0},{1},{2}\">", row.FirstGlyph, row.FirstGlyph + row.Frames - 1,
                        Base::RoundToInt(row.Fps()));
}

}

float Row::Fps() const
{
    if (GapsMs.empty())
        return 10;
    // The speed comes from the mean gap: gaps of 100 and 300 ms average 200, which is 5 pictures a
    // second. The lower bound of 1 ms keeps gaps of zero from dividing by zero.
    return float(1000 / std::max(1.0, std::accumulate(GapsMs.begin(), GapsMs.end(), 0.0) / double(GapsMs.size())));
}

std::vector<Row> ZelkChatGfx::ParseRows(std::string table)
{
    constexpr size_t Columns = 11;
    std::vector<Row> rows;
    for (const std::string_view line : Base::SplitLines(table))
        if (const auto cells = Base::Split(line, '\t'); cells.size() >= Columns && !line.starts_with('#'))
            rows.push_back(ParseRow(cells));
    return rows;
}

const std::vector<Row>& ZelkChatGfx::Rows()
{
    // The rows never change after this, so the pointers that ByGfx hands out stay valid. A table
    // that failed to load stays empty and isn't tried again.
    static const std::vector<Row> rows = [] {
        const auto table = Engine::Assets::Load<Engine::Assets::TextFile>(Path());
        return ParseRows(table ? table->Text : "");
    }();
    return rows;
}

const std::shared_ptr<SpriteSheet>& ZelkChatGfx::SpriteAsset()
{
    static const std::shared_ptr<SpriteSheet> sheet = MakeSheet();
    return sheet;
}

bool ZelkChatGfx::Available() { return !Rows().empty() && SpriteAsset(); }

const Row* ZelkChatGfx::ByGfx(int32_t gfx)
{
    const auto row = std::ranges::find(Rows(), gfx, &Row::Gfx);
    return row == Rows().end() ? nullptr : &*row;
}

std::string ZelkChatGfx::Tooltip(const Row& row)
{
    return Base::Format("{0}  {1}  {2}{3}", ZelkNoticeOut::T(row.NameText), row.Key1,
                        row.Key2.empty() ? "" : "  " + row.Key2 + "  ", row.Key3.empty() ? "" : "  " + row.Key3);
}

std::string ZelkChatGfx::InsertText(const Row& row) { return "\\" + row.Key1; }

std::vector<std::shared_ptr<Sprite>> ZelkChatGfx::Frames(const Row& row)
{
    // Both ends are clamped to the sheet: first glyph 8 with 4 frames in a sheet of 10 gives
    // glyphs 8 and 9. The sum is made in 64 bits so that large table values can't overflow.
    const auto at = [](int64_t glyph) { return Glyphs().begin() + std::clamp<int64_t>(glyph, 0, std::ssize(Glyphs())); };
    return {at(row.FirstGlyph), at(int64_t(row.FirstGlyph) + std::max(0, row.Frames))};
}

std::string ZelkChatGfx::Code(const Row& row) { return Chat::ChatCodes::EmoticonCode(row.Gfx, row.Width, row.Height); }
std::string ZelkChatGfx::ReplaceStrToGfx(std::string_view text) { return Chat::ChatCodes::ReplaceNames(text, CodeOfKey); }

uint32_t ZelkChatGfx::Invalid(std::string_view text)
{
    if (Base::Utf16Length(text) > MaxChatLength)
        return TooLongText;
    for (auto code = FindEmoticon(text); code; code = FindEmoticon(text, code->At + CodeLength))
        if (!ByGfx(code->Gfx))
            return InvalidText;
    return 0;
}

size_t ZelkChatGfx::PackedLength(std::string_view text)
{
    constexpr size_t Header = 1, PackedCode = 2;
    size_t length = Header + Base::Utf16Length(text);
    // A code counts as 2 units instead of its full length: three letters and one code make 1 + 3 +
    // 2 = 6. A code with id 0 or right after '&' keeps its full length.
    for (auto code = FindEmoticon(text); code; code = FindEmoticon(text, code->At + CodeLength))
        if (code->Gfx != 0 && (code->At == 0 || text[code->At - 1] != '&'))
            length -= CodeLength - PackedCode;
    return length;
}

std::string ZelkChatGfx::FitWire(std::string_view text, size_t max)
{
    std::string fitted = Base::Utf16Substring(text, 0, max);
    // The search runs over the uncut text, because a code that the cut has split could no longer
    // be found in the shortened one. Such a code is dropped whole: if it begins at byte 8, the
    // first 8 bytes remain.
    for (auto code = FindEmoticon(text); code && code->At < fitted.size(); code = FindEmoticon(text, code->At + CodeLength))
        if (code->At + CodeLength > fitted.size())
            fitted.resize(code->At);
    return fitted;
}

// The source is markup already, so what lies between the codes is copied unchanged. A code without
// a row, or with no sheet loaded, vanishes from the shown text.
Markup ZelkChatGfx::ToTmp(const Markup& text)
{
    const std::string_view source = text.Source();
    std::string shown;
    size_t at = 0;
    while (const auto code = FindEmoticon(source, at)) {
        shown += source.substr(at, code->At - at);
        if (const Row* const row = ByGfx(code->Gfx); row && SpriteAsset())
            shown += SpriteTag(*row);
        at = code->At + CodeLength;
    }
    return Markup::Trusted(std::move(shown.append(source.substr(at))));
}

void ZelkChatGfx::Prepare(const Ref<Label>& label)
{
    if (label && SpriteAsset())
        label->SetSprites(SpriteAsset());
}

}
