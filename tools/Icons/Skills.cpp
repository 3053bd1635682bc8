/*
 * Paints a picture for each row of a table of skills and writes it in colour and in grey, then
 * puts both, at half their size, on one common sheet. DrawSkills leads: Drawn makes the enamel
 * with its sign, Grey derives the dull form, and SkillSheet says where each lands. The drawings of
 * Sheets::Letters must have been read before, but nothing here opens graphics.
 */
#include "Skills.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/TextTable.h"
#include "Sheets/Brush.h"
#include "SkillSheet.h"
#include "Studio.h"

#include <map>

namespace Icons {

using namespace Sheets;
using Zelk::Engine::Pixel;

namespace {

constexpr int Side = 128;

Picture Drawn(std::string_view sign, const Color& enamel)
{
    Picture picture(Side, Side);
    Brush brush(picture, {0, 0, Side, Side});
    brush.Each([&](const Vec2& p) {
        const float away = (p - Vec2{Side * 0.42f, Side * 0.34f}).Length() / Side;
        return Mix(Shade(enamel, 1.15f), Shade(enamel, 0.3f), Smooth(0, 0.85f, away));
    });
    const Letters letters = Letters::Drawing(sign, 92, 92);
    const Vec2 corner = brush.Middle() - Vec2{float(letters.Width), float(letters.Height)} * 0.5f;
    // The three shadows overlap, so the dark is deepest close to the sign and thins out away from
    // it.
    for (const Vec2 shadow : {Vec2{4, 5}, Vec2{3, 3}, Vec2{1, 2}})
        brush.Stamp(letters, corner + shadow, [](const Vec2&) { return Color{0, 0, 0, 0.4f}; });
    brush.Stamp(letters, corner, Down(Side * 0.15f, {1, 1, 1, 1}, Side * 0.9f, Mix(enamel, {1, 1, 1, 1}, 0.62f)));
    return picture;
}

// Dividing the sum by 6 gives half the mean, so the form is darker as well as grey: 200, 100 and
// 60 become 60. Alpha stays.
Picture Grey(Picture picture)
{
    for (Pixel& pixel : picture.Pixels)
        pixel.R = pixel.G = pixel.B = uint8_t((pixel.R + pixel.G + pixel.B) / 6);
    return picture;
}

}

void DrawSkills(const std::filesystem::path& table, const std::filesystem::path& out)
{
    static const std::map<std::string_view, Color> enamels{
        {"red", {0.85f, 0.2f, 0.1f, 1}},    {"orange", {0.92f, 0.45f, 0.08f, 1}}, {"gold", {0.8f, 0.58f, 0.12f, 1}},
        {"green", {0.2f, 0.6f, 0.26f, 1}},  {"blue", {0.18f, 0.42f, 0.85f, 1}},   {"ice", {0.25f, 0.62f, 0.85f, 1}},
        {"violet", {0.5f, 0.26f, 0.8f, 1}}, {"steel", {0.42f, 0.5f, 0.6f, 1}}};
    Picture sheet(SkillSheet::Columns * SkillSheet::Cell, SkillSheet::Rows * SkillSheet::Cell);
    // Picture 0 starts at 704 from below, and its grey form, number 48, six rows lower at 320.
    const auto place = [&](const Picture& picture, int n) {
        const Picture small = Shrunk(picture, Side / SkillSheet::Cell);
        for (int y = 0; y < SkillSheet::Cell; y++)
            std::copy_n(&small.At(0, y), SkillSheet::Cell, &sheet.At(SkillSheet::Left(n), SkillSheet::FromBelow(n) + y));
    };
    for (const Zelk::Base::TextRow& row : Zelk::Base::TextTable(Zelk::Base::Files::ReadText(table))) {
        const int number = row.Int(0, -1);
        const auto enamel = enamels.find(row.Text(2));
        // The number is checked before it is used as a place, as a larger one would land among the
        // grey forms or off the sheet.
        if (number < 0 || number >= SkillSheet::Pictures || enamel == enamels.end())
            throw Zelk::Base::ArgumentError("not a picture of a skill: " + std::string(row.Text(0)));
        const Picture picture = Drawn(row.Text(1), enamel->second), grey = Grey(picture);
        Zelk::Base::Files::Write(out / Zelk::Base::Format("ZelkUI/Beceri/{0}.png", number), picture.Png(false));
        Zelk::Base::Files::Write(out / Zelk::Base::Format("ZelkUI/Beceri/{0}_GRAY.png", number), grey.Png(false));
        place(picture, number);
        place(grey, SkillSheet::GreyOf(number));
    }
    const std::string file = sheet.Png();
    for (const char* name : {"beceri_atlas_0.png", "durum_atlas_0.png"})
        Zelk::Base::Files::Write(out / "Zelk/Icons" / name, file);
}

}
