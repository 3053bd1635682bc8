#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Features/Items/ZelkItemDb.h"

#include <gtest/gtest.h>

#include <map>

using Zelk::Items::ZelkItemDb;

namespace {

/// Who buys by the picture gets what he meant. A new item that nobody drew would take the picture of the one before it.
TEST(ItemLooks, ThingsOfDifferentNamesHaveDifferentPictures)
{
    std::map<std::pair<std::string, std::pair<float, float>>, std::string> names;
    for (const auto* kind : ZelkItemDb::All()) {
        const auto icon = ZelkItemDb::Icon(kind->Id, false);
        ASSERT_TRUE(icon) << kind->ToString();
        const auto [same, isNew] = names.try_emplace({icon->Texture->Name, {icon->Area.X, icon->Area.Y}}, kind->Name);
        EXPECT_EQ(same->second, kind->Name) << kind->Id;
    }
    EXPECT_GT(names.size(), 300u);
}

}
