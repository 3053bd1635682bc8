// Draws the sheets of pictures that windows cut their art from: Sheets OUTLINES PICTURES FOLDER [en]

#include "Look.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/OrderedMap.h"
#include "Base/TextTable.h"

#include <cstdio>

using namespace Zelk;

namespace {

struct Sheet {
    Engine::Picture Picture;
    std::string Text;      // of the ".sheet" file beside it
    bool Apart = false;    // its pieces are mixed with those of others
    bool InEnglish = false;

    /// Below what lies there already, as high as that is. Columns tell how far down each pixel is taken.
    Engine::Vec2 FreePlace(const Engine::Vec2& size, const std::string& name)
    {
        constexpr int gap = 2;
        const int width = int(size.X) + gap, height = int(size.Y) + gap;
        _taken.resize(size_t(Picture.Width));
        int best = Picture.Height, at = -1;
        for (int x = 0; x + int(size.X) <= Picture.Width; x++) {
            const auto from = _taken.begin() + x;
            const int y = *std::max_element(from, from + std::min(width, Picture.Width - x));
            if (y < best) {
                best = y;
                at = x;
            }
        }
        if (at < 0 || best + int(size.Y) > Picture.Height)
            throw Base::ArgumentError("the sheet is full: " + name);
        std::fill_n(_taken.begin() + at, std::min(width, Picture.Width - at), best + height);
        return {float(at), float(best)};
    }

private:
    std::vector<int> _taken;
};

/// "ui_18 956 3 27 23 PIC_QQ_CLOSE3_UP close up": sheet, place from the upper left corner, name, look. A place "-" is free;
/// a nameless piece lies on others. Behind a look may stand the border that stays unstretched, "12 16 12 12", and behind that
/// the look of the English edition, which has only the sheets that differ.
///
/// "W5Hud_BTN_MAIL 0 0 48 48 states hudemblem letter" are the two pictures of a button: "W5Hud_BTN_MAIL_UP" and "…_GRAY".
class Book {
public:
    explicit Book(bool isEnglish) : _isEnglish(isEnglish) {}

    void Draw(const Base::TextRow& row)
    {
        const std::string sheet(row.Text(0)), name(row.Text(5));
        const Engine::Rect size{0, 0, float(row.Int(3, 0)), float(row.Int(4, 0))};
        if (name == "sheet") {
            _sheets[sheet].Picture = Engine::Picture(int(size.Width), int(size.Height));
            _sheets[sheet].Apart = row.Text(6) == "apart";
            return;
        }
        if (name == "states") {
            for (const auto& [state, detail] : {std::pair("_UP", ""), {"_GRAY", " gray"}}) {
                Engine::Picture& picture = _sheets[sheet + state].Picture = Engine::Picture(int(size.Width), int(size.Height));
                Sheets::Brush brush(picture, size);
                Sheets::Look::Draw(std::string(row.Text(6)) + detail, brush);
            }
            return;
        }
        Sheet& to = _sheets[sheet];
        if (to.Picture.Empty())
            to.Picture = Engine::Picture(1024, 1024);
        const Engine::Vec2 corner =
            row.Text(1) == "-" ? to.FreePlace(size.Size(), sheet) : Engine::Vec2{float(row.Int(1, 0)), float(row.Int(2, 0))};
        const Engine::Rect area{corner.X, corner.Y, size.Width, size.Height};
        Sheets::Brush brush(to.Picture, area);
        const std::string_view inEnglish = _isEnglish ? row.Text(8) : "";
        to.InEnglish |= !inEnglish.empty();
        Sheets::Look::Draw(inEnglish.empty() ? row.Text(6) : inEnglish, brush);
        if (name.empty())
            return;
        to.Text +=
            Base::Format("    {0} {{ area {1} {2} {3} {4}", name, int(area.X), int(area.Y), int(area.Width), int(area.Height));
        if (const std::string_view border = row.Text(7); !border.empty())
            to.Text += Base::Format(", border {0}", border);
        to.Text += " }\n";
    }

    void Write(const Base::Files::Path& folder) const
    {
        for (const auto& [name, sheet] : _sheets) {
            if (_isEnglish && !sheet.InEnglish)
                continue;
            Base::Files::Write(folder / (name + ".png"), sheet.Picture.Png());
            if (!sheet.Text.empty())
                Base::Files::Write(folder / (name + ".sheet"),
                                   (sheet.Apart ? "apart true\nsprites {\n" : "sprites {\n") + sheet.Text + "}\n");
        }
    }

private:
    const bool _isEnglish;
    Base::OrderedMap<std::string, Sheet> _sheets;
};

}

int main(int argc, char** argv)
{
    if (argc != 4 && argc != 5) {
        std::fputs("usage: Sheets OUTLINES PICTURES FOLDER [en]\n", stderr);
        return 2;
    }
    try {
        Sheets::Letters::ReadDrawings(argv[1]);
        Book sheets(argc == 5);
        for (const Base::TextRow& row : Base::TextTable(Base::Files::Read(argv[2])))
            sheets.Draw(row);
        sheets.Write(argv[3]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Sheets: %s\n", error.what());
        return 1;
    }
}
