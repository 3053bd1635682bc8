/*
 * Tries the judges of the interface on small layouts whose faults are known. The fixture puts a
 * panel on a stage, the tests place texts, buttons or frames on it, and the judges' findings are
 * compared as text. Each judge is shown sound cases next to faulty ones, often close to its limit,
 * so a changed tolerance will show up here.
 */
#include "SelfTests/Judges.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Preview/ZelkW5Olcu720.h"
#include "SelfTests/Preview/ZelkW5OlcuDenetim.h"
#include "SelfTests/Windows/ZelkW5VurguCheck.h"
#include "UI/W5Kit/Stage.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::SelfTests;
using Engine::Rect;
using Engine::Ref;
using UI::Box;
using UI::Label;
namespace W5 = UI::ZelkW5Ui;

namespace {

struct Judging : UI::KitStage {
    Ref<Box> Panel = W5::TL("Panel", &Game->Box(), 100, 100, 600, 400);

    Ref<Label> Write(std::string_view text, float x, float y, float size = 16, float width = 200)
    {
        return W5::Text(W5::TL("Yazi", Panel, x, y, width, 24), text, size, {});
    }
    /// Kinds and values of what stands out, a line each.
    static std::string Found()
    {
        std::string found;
        for (const std::string& row : ZelkW5Olcu720::Look("Deneme", "adim")) {
            // A row has seven fields with tabs between them. Field 4 is the kind and field 6 the
            // value; the next test shows a row in full.
            const auto fields = Base::Split(row, '\t');
            found += std::string(fields.at(4)) + " " + std::string(fields.at(6)) + "\n";
        }
        return found;
    }
};

}

TEST_F(Judging, TextsAreMeasuredAsOnASmallScreen)
{
    // Sizes are multiplied by 720/1080: 14 becomes 9.3 and 12 becomes 8.0, which are reported,
    // while 16 becomes 10.7 and passes. The texts that are masked, faded or off the screen have
    // size 10, so they would be reported if they were counted as visible.
    const struct {
        const char* Name;
        std::function<void(Judging&)> Make;
        const char* Found;
    } cases[] = {
        {"large enough", [](Judging& t) { t.Write("Çanta", 0, 0); }, ""},
        {"small", [](Judging& t) { t.Write("Çanta", 0, 0, 14); }, "kucuk 9.3 px «Çanta»\n"},
        {"small, on a button",
         [](Judging& t) {
             UI::ZelkW5Button::Create(t.Panel, "Dugme", "", UI::ZelkW5Button::Kind::Ghost);
             W5::Text(W5::TL("Yazi", Box::Of(*t.Panel->MyNode().FindChild("Dugme")), 0, 0, 90, 20), "Al", 12, {});
         },
         "kit_kucuk 8.0 px «Al»\n"},
        {"squeezed", [](Judging& t) { t.Write("Çanta", 0, 0)->MyNode().SetScale({0.9f, 1, 1}); }, "sikisik ×0.90 «Çanta»\n"},
        {"stretched", [](Judging& t) { t.Write("Çanta", 0, 0)->MyNode().SetScale({1.2f, 1, 1}); }, ""},
        {"ends with dots", [](Judging& t) { t.Write("Çan…", 0, 0); }, "kesik «Çan…»\n"},
        {"over another", [](Judging& t) { t.Write("Çanta", 0, 0), t.Write("Çanta", 0, 0); }, "binisme"},
        {"over another, on a ground of its own",
         [](Judging& t) {
             // The second text belongs to an image that lies over the first one, so the two don't
             // count as colliding.
             t.Write("Çanta", 0, 0);
             W5::Text(W5::TL("Yazi", &W5::Img(W5::TL("Zemin", t.Panel, 0, 0, 300, 60), Engine::Color())->Box(), 0, 0, 200, 24),
                      "Ad", 16, {});
         },
         ""},
        {"behind a mask",
         [](Judging& t) {
             t.Panel->Add<Engine::Ui::RectMask>();
             // The panel is 600 wide, so a text that begins at 700 lies wholly outside the mask.
             t.Write("Çanta", 700, 0, 10);
         },
         ""},
        {"faded out", [](Judging& t) { t.Panel->Add<Engine::Ui::Group>()->SetAlpha(0.01f), t.Write("Çanta", 0, 0, 10); }, ""},
        {"off the screen", [](Judging& t) { t.Write("Çanta", 5000, 0, 10); }, ""},
    };
    for (const auto& c : cases) {
        // The panel goes at once, with its texts, so that the next case doesn't find them too.
        Panel->MyNode().DestroyNow();
        Panel = W5::TL("Panel", &Game->Box(), 100, 100, 600, 400);
        c.Make(*this);
        const std::string found = Found();
        // The value of an overlap isn't pinned, just its kind and the two texts.
        if (std::string_view(c.Found) == "binisme")
            EXPECT_TRUE(found.starts_with("binisme ") && found.ends_with("«Çanta» / «Çanta»\n")) << c.Name << ": " << found;
        else
            EXPECT_EQ(found, c.Found) << c.Name;
    }
}

TEST_F(Judging, FindingsAreAddedToTheFileThatIsAskedFor)
{
    const Base::Files::TemporaryFolder folder;
    const auto file = folder.At() / "olcu.tsv";
    const auto before = Engine::Application::Arguments();
    Engine::Application::SetArguments({"-zelkOlcu720", file.string()});
    ZelkW5Olcu720::Measure("Deneme", "bos");
    // Without a finding the file isn't even created.
    EXPECT_FALSE(Base::Files::Exists(file));
    Write("Çanta", 0, 0, 14);
    ZelkW5Olcu720::Measure("Deneme", "bir");
    // The second call adds to the file: the rows of both steps are expected at the end.
    ZelkW5Olcu720::Measure("Deneme", "iki");
    // The switch without a file name means that nothing is written, so the finding of this step is
    // missing from the file.
    Engine::Application::SetArguments({"-zelkOlcu720"});
    ZelkW5Olcu720::Measure("Deneme", "yok");
    Engine::Application::SetArguments(before);
    const std::string row = "\t1920x1080\tPanel\tkucuk\tCanvas/Panel/Yazi\t9.3 px «Çanta»\n";
    EXPECT_EQ(Base::Files::Read(file), "Deneme\tbir" + row + "Deneme\tiki" + row);
}

TEST_F(Judging, ButtonsAreLargeEnoughForAFinger)
{
    using Kind = UI::ZelkW5Button::Kind;
    const auto window = UI::ZelkW5Window::Create(&Game->Box(), "W5Deneme", "", {600, 400});
    window->Open();
    const auto button = [&](const char* name, const char* text, float x, float y, float w, float h) {
        const auto made = UI::ZelkW5Button::Create(window->Body, name, text, Kind::Ghost);
        W5::PlaceTL(made->Rect(), x, y, w, h);
        return made;
    };
    // The limits lie at 89.5 × 25.5: this one is too narrow by 0.1, the next just fits, and the
    // third is too low by 0.1.
    button("Kisa", "Al", 0, 0, 89.4f, 40);
    button("Tam", "Al", 0, 50, 89.5f, 25.5f);
    button("Alcak", "Al", 0, 100, 100, 25.4f);
    // The added component excuses a button that is small on purpose, here 60 wide.
    button("Kucuk", "Al", 0, 150, 60, 30)->MyNode().Add<UI::ZelkW5KucukDugme>();
    // This button and the next two are also below the width limit and yet aren't reported: a
    // nearly square one, one with a single letter and one named as a list row.
    button("Simge", "Al", 0, 200, 36, 36.8f);
    button("Harf", "X", 0, 250, 50, 20);
    button("Liste3", "Al", 0, 300, 50, 20);
    // A small tab is reported under a kind of its own.
    button("Sekme2", "Bir", 200, 0, 40, 20);
    // This one reaches from 200 to 300 and its neighbour begins at 298, which makes an overlap of
    // 2 × 30.
    button("Sol", "Sol", 200, 100, 100, 30);
    button("Sag", "Sağ", 298, 100, 100, 30);
    // 560 + 100 = 660 goes beyond the window's width of 600.
    button("Disarida", "Dış", 560, 200, 100, 30);
    std::string found;
    for (const auto& one : ZelkW5OlcuDenetim::Scan(&window->MyNode()))
        found += Base::Format("{0} {1} {2:0.#}×{3:0.#}\n", one.tur, one.metin, one.boy.X, one.boy.Y);
    // Findings are grouped by kind, and the texts appear in Turkish capitals, with Bir as BİR. The
    // size behind the last one is left open.
    EXPECT_TRUE(found.starts_with("düğme AL 89.4×40\ndüğme AL 100×25.4\nsekme BİR 40×20\nçakışma SOL ∩ SAĞ 2×30\ntaşma DIŞ "))
        << found;
}

TEST_F(Judging, TextsStayInTheirPanel)
{
    Write("Çanta", 0, 0);
    // From 580 the box runs to 780, although the panel ends at 600.
    Write("Görevler", 580, 40);
    // A width of 30 is too little for this text, so it gets cut and is listed with the remark at
    // its end.
    Write("Uzun bir yazı", 0, 80, 16, 30)->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    const Judges::Texts texts = Judges::TextsIn(*Panel);
    ASSERT_EQ(texts.Faults.size(), 2u) << Judges::Named(texts.Faults);
    EXPECT_EQ(texts.Faults[0], "Yazi«Görevler»");
    EXPECT_TRUE(texts.Faults[1].ends_with("(kesik)")) << texts.Faults[1];
    // This judge gives the size as it was set, 16, without the scaling to 720 lines.
    EXPECT_FLOAT_EQ(texts.Smallest, 16);
}

TEST(Highlights, LieOnTheirTarget)
{
    const Rect target{100, 100, 200, 50};
    const auto fits = [&](Rect frame, float pad) { return ZelkW5VurguCheck::Fits(frame, target, pad, 2).Passes; };
    // An edge may be off by 2, the last argument of Fits: here left and right are off by exactly
    // that. In the next line the left edge is off by 2.5.
    EXPECT_TRUE(fits({98, 100, 204, 51}, 0));
    EXPECT_FALSE(fits({97.5f, 100, 202.5f, 50}, 0));
    // With a pad of 3 the frame should stand 3 outside the target on each side: from 97 to 303 and
    // from 97 to 153.
    EXPECT_TRUE(fits({97, 97, 206, 56}, 3));

    const auto covers = [&](Rect drawn, float texel) { return ZelkW5VurguCheck::Covers({{}, drawn, texel}, target).Passes; };
    // The drawing reaches 40 beyond a width of 200 and 10 beyond a height of 50 on each side. In
    // the next case it is 70 beyond the width.
    EXPECT_TRUE(covers({60, 90, 280, 70}, 1));       // swollen by a fifth
    EXPECT_FALSE(covers({30, 90, 340, 70}, 1));      // by more than it may
    EXPECT_FALSE(covers({104, 100, 196, 50}, 1));    // 4 pixels of the target are bare
    EXPECT_TRUE(covers({104, 100, 196, 50}, 3));     // which is little, of a coarse texture
}
