#include "Net/ZelkNetConfig.h"

#include "Base/ConfigKey.h"
#include "Base/Hash.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Formats/IO/CaseInsensitivePath.h"

namespace Zelk::Net {

std::string ZelkNetConfig::Md5Hex(std::string_view plain)
{
    std::string ascii;
    for (const char16_t unit : Base::ToUtf16(plain))
        ascii += unit < 128 ? char(unit) : '?';
    return Base::Md5Hex(ascii);
}

int32_t ZelkNetConfig::LoginWaitSeconds(const std::string& clientRoot)
{
    constexpr int32_t Usual = 60;
    if (clientRoot.empty())
        return Usual;
    try {
        const auto parameters = Base::ConfigText::Load(Formats::IO::InAnyCase(clientRoot, "erdata/FormulaParameter.cfg"));
        const std::string* const value = parameters.Find("GLB", "LoginOutOfWaitTime"_key.Name());
        const int32_t seconds = value ? Base::ConfigText::Int(*value).value_or(0) : 0;
        return seconds > 0 ? seconds : Usual;
    } catch (const std::exception&) {
        return Usual;
    }
}

}
