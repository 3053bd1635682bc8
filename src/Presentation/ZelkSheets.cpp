/*
 * Fetches sprites from numbered sheets, by name through the asset loader or by rectangle through
 * PictureSheet. Both ways take the sheet's path from Path, so sheet 3 is "ZelkUI/Tex/ui_3".
 */
#include "Presentation/ZelkSheets.h"

#include "Base/Format.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Render/Sprite.h"

namespace Zelk::UI::ZelkSheets {

using Engine::PictureSheet;
using Engine::Sprite;

namespace {

std::string Path(int32_t sheet) { return Base::Format("ZelkUI/Tex/ui_{0}", sheet); }

}

std::shared_ptr<Sprite> Named(int32_t sheet, std::string_view name)
{
    // The name follows the path after '#': sheet 3 and "ok" load "ZelkUI/Tex/ui_3#ok".
    return Engine::Assets::Load<Sprite>(Base::Format("{0}#{1}", Path(sheet), name));
}

std::shared_ptr<Sprite> Cut(int32_t sheet, const Engine::Rect& fromTopLeft)
{
    return PictureSheet::Cut(Path(sheet), fromTopLeft);
}

std::shared_ptr<Sprite> CutFromBottom(int32_t sheet, const Engine::Rect& area)
{
    return PictureSheet::Cut(Path(sheet), area, PictureSheet::From::Bottom);
}

}
