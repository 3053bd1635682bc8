/*
 * Checks that the loaded kits hold something in the fields they list, so that a lost picture fails
 * a test under its field's name. Missing walks the members that Kit::Fields hands it and collects
 * the names of the empty ones, and the test compares that list with an empty one.
 */
#include "Engine/Assets/Template.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Text/Font.h"
#include "TestData/CleanWorld.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

/// Names of the fields that hold nothing.
template <typename Kit>
std::vector<std::string> Missing(const Kit& kit, const std::vector<std::string>& mayLack = {})
{
    std::vector<std::string> missing;
    Kit::Fields([&](const char* name, auto member) {
        // A field with a size is missing when it is empty or has a null among its elements.
        // mayLack isn't asked here, so it excuses single values but not lists.
        if constexpr (requires { (kit.*member).size(); }) {
            if ((kit.*member).empty() || std::count(begin(kit.*member), end(kit.*member), nullptr))
                missing.push_back(name);
        } else if (!(kit.*member) && !std::count(mayLack.begin(), mayLack.end(), name))
            missing.push_back(name);
    });
    return missing;
}

TEST(ZelkW5Art, EveryPictureOfTheKitsIsThere)
{
    const TestData::CleanWorld clean;
    ASSERT_TRUE(ZelkW5HudKit::Load());
    ASSERT_TRUE(ZelkW5WinKit::Load());
    ASSERT_TRUE(ZelkW5Kit::Load());
    const std::vector<std::string> none;
    EXPECT_EQ(Missing(*ZelkW5HudKit::Load()), none);
    EXPECT_EQ(Missing(*ZelkW5WinKit::Load()), none);
    EXPECT_EQ(Missing(*ZelkW5Kit::Load(), {"title", "body", "bodyBold"}), none) << "fonts depend on the machine";
}

}
