/*
 * Loads the self-tests' library when an argument is unknown to the program, and lets it judge the
 * arguments through Tell. Without it, all wishes stay false.
 */
#include "App/SelfTestRun.h"

#include "Base/Log.h"
#include "Base/Switch.h"

#include <dlfcn.h>

namespace Zelk::App {

namespace {

void LoadLibrary()
{
    // Finds the file this code was loaded from, to look beside it. A missing library is passed
    // over silently.
    Dl_info own{};
    ::dladdr(reinterpret_cast<void*>(&SelfTestRun::Of), &own);
    const auto file = std::filesystem::path(own.dli_fname).replace_filename("libClientSelfTests.so");
    if (std::filesystem::exists(file) && !::dlopen(file.c_str(), RTLD_LAZY))
        Base::Log::Error("{0}", ::dlerror());
}

}

SelfTestRun SelfTestRun::Of(const std::vector<std::string>& arguments)
{
    if (!Tell && !Base::Switch::UnknownAmong(arguments).empty())
        LoadLibrary();
    return Tell ? Tell(arguments) : SelfTestRun();
}

}
