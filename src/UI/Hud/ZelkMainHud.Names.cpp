/*
 * Turns numbers of the game into names: scenes through a text table that is loaded once,
 * professions through a fixed list of portrait files.
 */
#include "UI/Hud/ZelkMainHud.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"

#include <unordered_map>

namespace Zelk::UI {

// The table is read on the first call and kept, so later changes to the file go unseen. If the
// file is missing the table is empty and the caller's own name comes back.
std::string ZelkMainHud::SceneName(int32_t scene, const std::string& otherwise)
{
    static const auto names = [] {
        std::unordered_map<int32_t, std::string> table;
        const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("ZelkUI/sahne_adlari");
        for (const std::string_view line : Base::Split(file ? std::string_view(file->Text) : "", '\n')) {
            const auto fields = Base::Split(line, '\t');
            // Skips lines without a number or a second field, and those starting with #. When an
            // id occurs twice, the later line wins.
            if (const auto id = Base::ParseInt(fields[0]); id && fields.size() > 1 && !line.starts_with('#'))
                table[*id] = Base::Trim(fields[1]);
        }
        return table;
    }();
    const auto found = names.find(scene);
    return found == names.end() ? otherwise : found->second;
}

std::string ZelkMainHud::PortraitName(int32_t profession)
{
    const char* code = [profession] {
        // Some professions share a picture, as 0 and 8 do. Unknown ones give an empty name.
        switch (profession) {
        case 0:
        case 8: return "NvQuanShi";
        case 1: return "NvZhanShi";
        case 2: return "NvYiSheng";
        case 4: return "NvFaShi";
        case 5:
        case 13: return "HuoFaShi";
        case 9: return "NanZhanShi";
        case 10: return "NanYiSheng";
        case 12: return "NanFaShi";
        default: return "";
        }
    }();
    return *code ? std::string("Portrait_ZhuJue_") + code + "_GeRen_001" : std::string();
}

}
