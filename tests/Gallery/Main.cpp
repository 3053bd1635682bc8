/*
 * Runs the gallery: turns the pages in a window, writes their pictures, compares them with golden
 * ones, or searches them for Turkish texts or for buttons unfit for a phone. main reads the
 * switches and picks one of these ways; each goes through the registered pages and opens them with
 * Open, which first closes the page before. Pages share one world, so only one is open at a time.
 * The pictures and searches advance the world by a fixed step instead of the clock, so that a page
 * has reached the same moment in each run.
 */
#include "Gallery/Page.h"

#include "App/Loop.h"
#include "Base/Clock.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Window.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/Text/Label.h"
#include "Gallery/Turkish.h"
#include "Game/Texts/ZelkUiText.h"
#include "Stage/PhoneScreen.h"
#include "TestData/OwnHome.h"
#include "UI/Hud/HudPlaces.h"

#include <iostream>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

// Used when --size is missing, and for a side of it that isn't a number.
constexpr int Width = 960, Height = 540;
constexpr float Step = 1.0f / 30;

constexpr std::string_view Usage = R"(gallery                         turns the pages in a window, by the arrow keys
gallery --out DIR [PAGE...]     writes their pictures; "game-items-" means all pages that begin so
gallery --compare DIR           compares them with the pictures there

  --size 1280x720    of the screen        --phone        as a phone shows them
  --notch 96         at its left end      --english      in English
  --quality 0        to 3, of the world   --interface    without the world, which takes long to draw

gallery --find-small --phone --size 1600x720 [PAGE...]    what a phone's player can't read, hit or see
gallery --find-turkish [PAGE...]                          what is Turkish in the English game

Pages:)";

// Runs the page's own undoing, then empties the world. The exchange clears Leave before the call,
// so it runs once and isn't left over for a page that sets none.
void Close()
{
    if (const auto leave = std::exchange(Gallery::Page::Leave, {}))
        leave();
    Engine::World::Reset();
}

void Open(const Gallery::Page& page)
{
    // Before the build, not after: the page may set Leave while it is built, and Close would use
    // that up at once.
    Close();
    Base::Guard::Run(page.Name, page.Build);
}

// Runs the number of frames the page asks for before reading the picture, which gives animations
// and late layout their time. The page stays open afterwards, until the next Open or Close.
Picture Take(const Gallery::Page& page)
{
    Open(page);
    for (int frame = 0; frame < page.Frames; frame++)
        Engine::World::Frame(Step);
    return Graphics::WindowPicture()->Read();
}

bool Fits(const Gallery::Page& page, std::string_view wanted)    // "game-items-" is all that begin so
{
    return wanted.ends_with('-') ? page.Name.starts_with(wanted) : page.Name == wanted;
}

// No names means all pages. A page that fits several of the names is still written once.
void WriteAll(const Base::Files::Path& folder, const std::vector<std::string>& wanted)
{
    for (const Gallery::Page* page : Gallery::Page::All())
        if (wanted.empty()
            || std::any_of(wanted.begin(), wanted.end(), [&](const std::string& name) { return Fits(*page, name); })) {
            const Base::Clock::Stopwatch watch;
            const Picture picture = Take(*page);
            Base::Files::Write(folder / (std::string(page->Name) + ".png"), picture.Png(false));
            std::cout << page->Name << ": " << watch.ElapsedMs() << " ms\n";
        }
}

/// Drivers round differently, and the golden pictures are small files: a few pixels may be off, along edges by much.
bool Alike(const Picture& taken, const Picture& golden)
{
    // A step of exactly 24 in a channel still passes. At 960 by 540 there are 518400 pixels, of
    // which 0.004 is 2073.6, so 2073 may be off and 2074 are too many.
    constexpr int NoticeableStep = 24;
    constexpr double MostNoticeable = 0.004;
    // Also keeps the loop within the golden picture, since it is indexed by the taken one's
    // pixels.
    if (taken.Width != golden.Width || taken.Height != golden.Height)
        return false;
    size_t noticeable = 0;
    for (size_t i = 0; i < taken.Pixels.size(); i++) {
        const Pixel &a = taken.Pixels[i], &b = golden.Pixels[i];
        // Counts a pixel by its worst channel, so one that changes only in blue counts as much as
        // one that changes in all three. Alpha is left out.
        noticeable += std::max({std::abs(a.R - b.R), std::abs(a.G - b.G), std::abs(a.B - b.B)}) > NoticeableStep;
    }
    return double(noticeable) <= MostNoticeable * double(taken.Pixels.size());
}

// Goes by the golden pictures: a page without one is passed over and not counted. The result is 0
// or 1 and not the number of failures; it is 1 as well when nothing was compared, so that a wrong
// folder doesn't pass for success.
int CompareAll(const Base::Files::Path& folder)
{
    int failures = 0, compared = 0;
    for (const Gallery::Page* page : Gallery::Page::All()) {
        std::string name = std::string(page->Name) + ".png";    // for fine lines in colour, which JPEG blurs
        auto golden = Base::Files::TryRead(folder / name);
        // Renames to .jpg within the expression, because the decoder and the file written on a
        // difference both go by the name that was really found.
        if (!golden)
            golden = Base::Files::TryRead(folder / (name = std::string(page->Name) + ".jpg"));
        if (!golden)
            continue;
        compared++;
        const Picture taken = Take(*page);
        Picture expected;
        Base::Guard::Run("golden picture", [&] { expected = Picture::Decode(*golden, name); });
        if (Alike(taken, expected))
            continue;
        failures++;
        const auto file = Application::ProgramFolder() / ("different-" + name);    // a new golden picture, if it is right
        Base::Files::Write(file, name.ends_with(".png") ? taken.Png(false) : taken.Jpeg(90));
        std::cout << page->Name << " looks different: " << file.string() << "\n";
    }
    std::cout << compared << " pictures compared, " << failures << " differ\n";
    return failures || !compared;
}

// Picks the page names out from among the switches. For "--size 1600x720 game-hud-fight" the first
// word isn't in the list of plain switches, so the second is skipped as its value and only the
// page is left. A new switch without a value has to be added to that list, or it swallows the page
// name after it.
std::vector<std::string> PageNames(const std::vector<std::string>& words)
{
    std::vector<std::string> names;
    for (size_t i = 0; i < words.size(); i++)
        if (!words[i].starts_with("--"))
            names.push_back(words[i]);
        else if (constexpr std::string_view switches[] = {"--phone", "--english", "--interface", "--find-turkish",
                                                          "--find-small"};
                 std::ranges::count(switches, words[i]) == 0)
            i++;    // its value
    return names;
}

/// What somebody reads in Turkish who has chosen English. Nothing is drawn.
int FindTurkish(const std::vector<std::string>& wanted)
{
    // Texts seen so far, across the pages: each is reported once, under the first page that shows
    // it, and their number is the result.
    std::set<std::string> found;
    for (const Gallery::Page* page : Gallery::Page::All()) {
        constexpr std::string_view showsWords[] = {"game-chat-announcements", "game-chat-rose",
                                                   "game-guide-search",       "game-guild-register",
                                                   "game-hud-fight",          "game-hud-legacy"};    // of players, in Turkish
        const bool isOfTheGame = (page->Name.starts_with("game-") || page->Name.starts_with("login-"))
                                 && std::ranges::count(showsWords, page->Name) == 0;
        // Without names only the game and login pages are searched, less those listed above.
        // Naming a page searches it even if it is on that list.
        if (wanted.empty() ? !isOfTheGame : std::ranges::none_of(wanted, [&](const auto& name) { return Fits(*page, name); }))
            continue;
        Open(*page);
        for (int frame = 0; frame < page->Frames; frame++)
            Engine::World::Frame(Step);
        for (const Ref<Ui::Label>& label : FindAll<Ui::Label>())
            if (Gallery::IsOurTurkish(*label) && found.insert(label->ShownText()).second)
                std::cout << page->Name << "\t" << label->MyNode().Parent()->Name << "/" << label->MyNode().Name << "\t"
                          << Base::Replace(label->ShownText(), "\n", " | ") << std::endl;
    }
    // The loop leaves its last page open.
    Close();
    return int(found.size());
}

/// What a player with a phone can't read, hit or reach. Nothing is drawn.
int FindSmall(const std::vector<std::string>& wanted)
{
    constexpr float untilTouchAreasHaveGrown = 1.4f;
    std::set<std::string> found;
    for (const Gallery::Page* page : Gallery::Page::All()) {
        if (wanted.empty() ? !page->Name.starts_with("game-")
                           : std::ranges::none_of(wanted, [&](const auto& name) { return Fits(*page, name); }))
            continue;
        Open(*page);
        // Runs for a set time instead of the page's own frames: 1.4 seconds in steps of a
        // thirtieth, about 42 frames.
        for (float passed = 0; passed < untilTouchAreasHaveGrown; passed += Step)
            Engine::World::Frame(Step);
        // Can only be asked after the page has been opened and has run.
        if (!UI::HudPlaces::Instance)    // phones have no legacy windows
            continue;
        const auto shown = FindAll<Ui::Button>();
        // Both checks get the same buttons. A fault that turns up again on a later page isn't
        // repeated.
        for (const auto& faults : {PhoneScreen::OffScreen(shown), PhoneScreen::TooSmall(shown)})
            for (const std::string& fault : faults)
                if (found.insert(fault).second)
                    std::cout << page->Name << "\t" << fault << std::endl;
    }
    Close();
    return int(found.size());
}

void Show()
{
    Window window("Gallery", Width, Height);
    Graphics::Open(Graphics::Kind::Window, &window);
    const auto& pages = Gallery::Page::All();
    size_t at = 0;
    // Takes numbers past the end and wraps them round, so the callers needn't check.
    const auto show = [&](size_t page) {
        at = page % pages.size();
        Open(*pages[at]);
        window.SetTitle("Gallery: " + std::string(pages[at]->Name) + " (the arrow keys turn the pages)");
    };
    show(0);
    App::RunFrames(&window, [&] {
        if (Input::KeyDown(Key::Right))
            show(at + 1);
        // Adding the size less one steps back without going below zero, which an unsigned number
        // can't: of 5 pages, from page 0 it gives 4, and from page 3 it gives 7, which wraps to 2.
        if (Input::KeyDown(Key::Left))
            show(at + pages.size() - 1);
    });
    // The page goes first, while the graphics its things were made with are still open.
    Close();
    Graphics::Close();
}

}

int main(int count, char** arguments)
{
    const TestData::OwnHome home;
    const std::vector<std::string> words(arguments + 1, arguments + count);
    Application::SetArguments(words);
    const std::string out = Application::Argument("--out"), golden = Application::Argument("--compare");
    const bool looksForTurkish = Application::HasArgument("--find-turkish");
    const std::string size = Application::Argument("--size"), notch = Application::Argument("--notch");
    // Answered before anything is opened or any page is built.
    if (Application::HasArgument("--help")) {
        std::cout << Usage;
        for (const Gallery::Page* page : Gallery::Page::All())
            std::cout << ' ' << page->Name;
        std::cout << "\n";
        return 0;
    }
    try {
        // Done before a page is opened, so that the pages are built with English already chosen.
        // Looking for Turkish implies it, without --english.
        if (looksForTurkish || Application::HasArgument("--english")) {
            setenv("ZELK_EDITION", (Application::ProgramFolder().parent_path() / "english/generated").c_str(), 1);
            UI::ZelkUiText::SetLanguage("en");
        }
        // Ends with 1 if anything was found, as FindSmall does below. Both return before
        // Graphics::Open, since they need no pictures.
        if (looksForTurkish)
            return FindTurkish(PageNames(words)) > 0;
        const bool looksForSmall = Application::HasArgument("--find-small");
        // With nothing to write, compare or look for, the window opens. It has its own fixed size
        // and returns before --size and --notch are read.
        if (out.empty() && golden.empty() && !looksForSmall) {
            Show();
            return 0;
        }
        int width = Width, height = Height;
        // Anything but two parts around an x keeps the default size. "1280x720" gives both sides;
        // "1280x" followed by no number keeps 540 as the height.
        if (const std::vector<std::string_view> sides = Base::Split(size, 'x'); sides.size() == 2) {
            width = Base::ParseInt(sides[0]).value_or(Width);
            height = Base::ParseInt(sides[1]).value_or(Height);
        }
        const int hidden = Base::ParseInt(notch).value_or(0);    // by a notch at the left
        // The rectangle is what the notch leaves free: 96 on a screen of 1600 by 720 gives one
        // that starts at 96 and is 1504 wide. Without a notch an empty one is passed.
        Screen::PutSize(width, height, hidden ? Rect{float(hidden), 0, float(width - hidden), float(height)} : Rect{});
        if (looksForSmall)
            return FindSmall(PageNames(words)) > 0;
        Graphics::Open(Graphics::Kind::OffScreen);
        int failed = 0;
        // Comparing wins if --out is given too. It takes no page names; the golden folder decides.
        if (!golden.empty())
            failed = CompareAll(golden);
        else
            WriteAll(out, PageNames(words));
        Close();
        Graphics::Close();
        return failed;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
