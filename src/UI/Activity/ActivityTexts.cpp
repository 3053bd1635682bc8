#include "UI/Activity/ActivityTexts.h"

#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::UI {

using Engine::Ui::Markup;

std::string ActivityTexts::Raw(int64_t id)
{
    const auto text = id > 0 ? Game::ZelkTexts::TryGet(uint32_t(id)) : std::nullopt;
    return text && !text->starts_with('#') ? *text : "";
}

Markup ActivityTexts::Tx(int64_t id) { return Game::ZelkTexts::Format(Raw(id)); }
Markup ActivityTexts::Tx(int64_t id, std::initializer_list<Base::FormatValue> values)
{
    return Game::ZelkTexts::Format(ZelkNotice::Fill(Raw(id), values));
}

}
