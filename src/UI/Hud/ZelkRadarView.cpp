#include "UI/Hud/ZelkRadarView.h"

#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"

#include <map>

namespace Zelk::UI {

float ZelkRadarView::Coverage(std::string_view map)
{
    static const auto table = [] {
        std::map<std::string, float, Base::LessIgnoreCase> metres;
        const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("ZelkUI/Radar/radar");
        for (const Base::TextRow& row : Base::TextTable(file ? file->Text : std::string()))
            if (const auto value = row.Float(1))
                metres[std::string(Base::Trim(row.Text(0)))] = *value;
        return metres;
    }();
    const auto found = table.find(map);
    return found == table.end() ? -1 : found->second;
}

}
