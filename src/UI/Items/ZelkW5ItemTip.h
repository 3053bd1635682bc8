#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Items {
class ZelkItem;
}

/// The tooltip of items. Not built yet: nothing is shown.
namespace Zelk::UI::ZelkW5ItemTip {

struct Ctx {
    int32_t PlayerLevel = -1;
    std::optional<int32_t> DealType = {};
};

struct Line {
    Markup Text;
    UI::Color Color;
};

inline std::vector<Line> ShownLines;
inline Ref<UI::Box> Box;

inline Ctx Owned(const std::shared_ptr<Items::ZelkItem>&, Ctx context) { return context; }    // with what the item tells
inline void Show(const Ref<UI::Box>& /*root*/, const Ref<UI::Box>& /*at*/, int32_t /*excelId*/, const Ctx&) {}
inline void ShowText(const Ref<UI::Box>& /*root*/, const Ref<UI::Box>& /*at*/, int32_t /*excelId*/, const std::vector<Line>&) {}
inline void Hide() {}
inline std::vector<Ref<UI::Box>> VisibleBoxes() { return {}; }

}
