/*
 * Looks up game texts by signed id and formats them as markup; an id of zero or less gives empty
 * text instead of wrapping round in the cast.
 */
#include "UI/Activity/ActivityTexts.h"

#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Engine::Ui::Markup;

std::string ActivityTexts::Raw(int64_t id) { return id > 0 ? ZelkW5Wording::Raw(uint32_t(id)) : ""; }
Markup ActivityTexts::Tx(int64_t id) { return Game::ZelkTexts::Format(Raw(id)); }
Markup ActivityTexts::Tx(int64_t id, std::initializer_list<Base::FormatValue> values)
{
    return Game::ZelkTexts::Format(ZelkNotice::Fill(Raw(id), values));
}

}
