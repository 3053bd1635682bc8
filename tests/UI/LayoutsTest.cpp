/*
 * Holds the shipped window layouts and picture sheets to what the code expects of them. A table
 * lists dialogs with their controls and kinds, and each is loaded and looked up. Further tests
 * take samples of pictures, both those set in layouts and those cut from sheets by area or name.
 * The table test gathers all complaints in one string, so a single run names every broken control.
 */
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Folders.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "TestData/CleanWorld.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

// Slots are checked as images, and a kind not named here only needs to be a box.
bool IsOfKind(const Node& control, std::string_view kind)
{
    return kind == "button"                    ? bool(control.Find<Engine::Ui::Button>())
           : kind == "text"                    ? bool(control.Find<Engine::Ui::Label>())
           : kind == "image" || kind == "slot" ? bool(control.Find<Engine::Ui::Image>())
           : kind == "bar"                     ? bool(control.Find<UI::ZelkUiBar>())
                                               : bool(Engine::Ui::Box::Of(control));
}

}

TEST(Layouts, HoldEveryControlThatWindowsLookUp)
{
    const TestData::CleanWorld world;
    std::string wrong;
    // Whatever is logged while layouts load counts as wrong too. The handler writes to a local
    // string, so the former one must be back before the test ends.
    const auto before = Base::Log::SetHandler([&](const Base::Log::Line& line) { wrong += line.Text + "\n"; });
    const auto file = Application::AssetFolder().parent_path() / "tests/UI/Layouts.tsv";
    int controls = 0;
    for (const Base::TextRow& row : Base::TextTable(Base::Files::Read(file))) {
        const std::string dialog(row.Text(0)), name(row.Text(1));
        const auto layout = Assets::Load<Template>("ZelkUI/Win/" + dialog);
        if (!layout || layout->Root().Find<UI::ZelkUiWindow>()->winName != dialog) {
            wrong += dialog + " is missing\n";
            // A dialog that is missing or bears another name is reported for each of its rows, and
            // those rows do not count as controls.
            continue;
        }
        controls++;
        // A dot stands for the root of the dialog itself.
        const Ref<Node> control = name == "." ? Ref<Node>(&layout->Root()) : layout->Root().FindChild(name);
        const bool placed = control && Engine::Ui::Box::Of(*control);
        if (!placed || !IsOfKind(*control, row.Text(2)))
            wrong += Base::Format("{0} has no {1} {2}\n", dialog, row.Text(2), name);
        else if (const Engine::Ui::Placement& place = Engine::Ui::Box::Of(*control)->Place();
                 place.AnchorMin != Vec2{0, 1} || place.AnchorMax != Vec2{0, 1} || place.Pivot != Vec2{0, 1})
            wrong += Base::Format("{0}/{1} does not hang from the upper left corner\n", dialog, name);
    }
    Base::Log::SetHandler(before);
    EXPECT_EQ(wrong, "");
    // Without this, an empty or shortened table would pass, as it would find nothing wrong.
    EXPECT_GT(controls, 800);
}

TEST(Layouts, LendTheirPictures)
{
    const TestData::CleanWorld world;
    const struct {
        const char *Dialog, *Control;
        // A lower bound for the picture's own size, so larger art passes but a tiny substitute
        // does not.
        Vec2 Least;
    } cases[] = {{"LookStarDlg", "LookStarBK", {646, 455}},  {"StarPlateDlg", "StarBk", {237, 427}},
                 {"StarPlateDlg", "StarBtn7/Yuz", {32, 32}}, {"NewbieSceneSelect", "PIC_BG", {814, 383}},
                 {"QX_ZhuShou", "girl", {267, 246}},         {"ui_onlinePrizeDlg_withitem", "pic_baoxiang", {51, 49}},
                 {"DepotDlg", "ChildWin44", {10, 10}}};
    for (const auto& each : cases) {
        const Ref<Node> control =
            Assets::Load<Template>(std::string("ZelkUI/Win/") + each.Dialog)->Root().FindChild(each.Control);
        const auto sprite = control->Find<Engine::Ui::Image>()->Sprite();
        // Stops the test at a missing picture, since the next lines read its size.
        ASSERT_TRUE(sprite) << each.Control;
        EXPECT_GE(sprite->Size().X, each.Least.X) << each.Control;
        EXPECT_GE(sprite->Size().Y, each.Least.Y) << each.Control;
    }
}

TEST(Sheets, HaveArtWhereWindowsCutIt)
{
    const TestData::CleanWorld world;
    const struct {
        int Sheet;
        Rect Area;    // from the upper left corner
    } cuts[] = {{1, {448, 220, 79, 19}},   {3, {807, 610, 59, 37}},    {6, {427, 646, 24, 24}},   {18, {956, 3, 27, 23}},
                {18, {938, 308, 18, 18}},  {30, {685, 544, 184, 44}},  {43, {109, 8, 42, 38}},    {44, {588, 488, 343, 495}},
                {53, {302, 809, 93, 211}}, {56, {780, 293, 240, 240}}, {58, {7, 570, 569, 260}},  {61, {386, 3, 413, 458}},
                {74, {912, 765, 90, 95}},  {80, {2, 524, 600, 355}},   {81, {9, 12, 782, 435}},   {85, {0, 406, 333, 58}},
                {95, {3, 459, 686, 516}},  {696, {824, 76, 14, 16}},   {750, {650, 1, 372, 378}}, {755, {128, 158, 16, 18}}};
    for (const auto& cut : cuts) {
        const auto sprite = PictureSheet::Cut(Base::Format("ZelkUI/Tex/ui_{0}", cut.Sheet), cut.Area, PictureSheet::From::Top);
        ASSERT_TRUE(sprite) << cut.Sheet;
        const Rect seen = sprite->Visible();
        // More than half of the cut must be visible, so one that has slipped onto an empty part of
        // the sheet fails. For 79 by 19 that is more than 750.5 square pixels.
        EXPECT_GT(seen.Width * seen.Height, 0.5f * cut.Area.Width * cut.Area.Height) << cut.Sheet;
    }
    // These pictures are found by the name after the # instead of by their area.
    for (const char* name : {"ui_25#ystarf", "ui_60#PIC_TASK_MONEY", "ui_67#QX_Checkbox_1_down", "ui_90#PIC_XX_RELIVE_BACK",
                             "ui_678#achievement_ICON_Lock", "ui_18#achievement_unit_value50", "ui_726#pic_enounce_rose_icon"})
        EXPECT_TRUE(Assets::Load<Sprite>(std::string("ZelkUI/Tex/") + name)) << name;
}
