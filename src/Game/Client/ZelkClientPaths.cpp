/*
 * Decides where the client's data lies by asking one source after another; the first that answers
 * wins. Resolve runs the search anew each time and stores both the path and its source, while
 * Default searches only if nobody has resolved before.
 */
#include "Game/Client/ZelkClientPaths.h"

#include "Base/Files.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Game/Start/ZelkAndroidClientData.h"

#include <optional>

namespace Zelk::Game {

namespace {

// Default returns a reference to this text and Resolve replaces it, so copy what must outlast
// another Resolve.
std::optional<std::string> lastRoot;

struct Answer {
    std::string Root, Source;
};

const Base::Switch clientFolder("-zelkClient", "another client's data: the folder that holds erdata and profile", "FOLDER",
                                Base::Switch::Players);

Answer Find(std::string_view configured)
{
    // A blank value counts as not given, and the search goes on.
    if (const std::string given = clientFolder.Value(); !Base::IsBlank(given))
        return {std::string(Base::Trim(given)), "argüman"};
    if (const std::string given = Engine::Application::Environment("ZELK_CLIENT").value_or(""); !Base::IsBlank(given))
        return {std::string(Base::Trim(given)), "ortam"};
    if (const auto copy = ZelkAndroidClientData::Root())
        return {*copy, "apk"};
    const auto beside = Engine::Application::ProgramFolder() / ZelkClientPaths::PlayerFolder;
    // The folder beside the program is a guess, so it must exist to be taken.
    if (Base::Files::FolderExists(beside))
        return {std::filesystem::absolute(beside).string(), "exe yanı"};
    return {configured.empty() ? ZelkClientPaths::InstallRoot : std::string(configured), "sahne"};
}

}

std::string ZelkClientPaths::Resolve(std::string_view configured)
{
    const Answer answer = Find(configured);
    Source = answer.Source;
    return lastRoot.emplace(answer.Root);
}

const std::string& ZelkClientPaths::Default()
{
    if (!lastRoot)
        Resolve(InstallRoot);
    return *lastRoot;
}

}
