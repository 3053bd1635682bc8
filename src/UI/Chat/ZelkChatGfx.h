#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Engine::Ui {
struct SpriteSheet;
}

/// The emoticons of the chat: typed as a backslash and a name, sent as codes, shown as pictures within the text. Lengths are
/// UTF-16 units.
namespace Zelk::UI::ZelkChatGfx {

constexpr const char* Resource = "ZelkUI/ChatGfx/";
constexpr uint32_t InvalidText = 9410, TooLongText = 5064;
constexpr size_t MaxChatLength = 160;

struct Row {
    uint32_t NameText = 0xFFFFFFFF, TipText = 0xFFFFFFFF;
    int32_t Gfx = 0;    // its id in codes
    std::string Key1 = {}, Key2 = {}, Key3 = {};
    int32_t FirstGlyph = 0, Frames = 0;    // pictures of the sheet
    std::vector<int32_t> GapsMs = {};
    int32_t Width = 0, Height = 0;

    float Fps() const;
};

// The table and its pictures, loaded on first use.
const std::vector<Row>& Rows();
const std::shared_ptr<Engine::Ui::SpriteSheet>& SpriteAsset();    // null: there is none
bool Available();
const Row* ByGfx(int32_t gfx);    // null: none
std::vector<Row> ParseRows(std::string table);

// For a picker.
std::string Tooltip(const Row& row);
std::string InsertText(const Row& row);
std::vector<std::shared_ptr<Sprite>> Frames(const Row& row);

// Sending.
std::string Code(const Row& row);
std::string ReplaceStrToGfx(std::string_view text);
uint32_t Invalid(std::string_view text);    // the text that refuses it, or 0
size_t PackedLength(std::string_view text);
std::string FitWire(std::string_view text, size_t max);    // never cuts through a code

// Showing.
Markup ToTmp(const Markup& text);
void Prepare(const Ref<Label>& label);

}
