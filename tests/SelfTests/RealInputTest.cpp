/*
 * Sends keys by their virtual codes and looks for them in the engine's input, one frame at a time.
 */
#include "SelfTests/RealInput.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;
namespace RealInput = SelfTests::RealInput;

TEST(RealInput, KeysReachTheGameByTheirVirtualCodes)
{
    const std::pair<Key, uint16_t> cases[] = {
        {Key::Q, 'Q'}, {Key::D2, '2'}, {Key::Return, RealInput::Vk::Enter}, {Key::PageUp, RealInput::Vk::PageUp}};
    for (const auto& [key, vk] : cases) {
        EXPECT_EQ(RealInput::VkOf(key), vk);
        // One call brings both press and release: the key is down in the next frame and no longer
        // held in the one after.
        RealInput::Key(vk);
        Engine::World::Frame(0.1f);
        EXPECT_TRUE(Engine::Input::KeyDown(key)) << Engine::NameOf(key);
        Engine::World::Frame(0.1f);
        EXPECT_FALSE(Engine::Input::KeyHeld(key)) << Engine::NameOf(key);
    }
}
