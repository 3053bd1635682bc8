#include "Presentation/ZelkSheets.h"

#include "Base/Format.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"

#include <map>
#include <tuple>

namespace Zelk::UI::ZelkSheets {

using Engine::Sprite;

namespace {

std::string Path(int32_t sheet) { return Base::Format("ZelkUI/Tex/ui_{0}", sheet); }

std::shared_ptr<Sprite> CutOnce(int32_t sheet, Engine::Rect area, bool fromTop)
{
    static std::map<std::tuple<int32_t, float, float, float, float, bool>, std::shared_ptr<Sprite>> cache;
    std::shared_ptr<Sprite>& sprite = cache[{sheet, area.X, area.Y, area.Width, area.Height, fromTop}];
    if (sprite)
        return sprite;
    const auto texture = Engine::Assets::Load<Engine::Texture>(Path(sheet));
    if (!texture)
        return nullptr;
    if (fromTop)
        area.Y = float(texture->Height()) - area.Y - area.Height;
    return sprite = Sprite::Of(texture, area);
}

}

std::shared_ptr<Sprite> Named(int32_t sheet, std::string_view name)
{
    return Engine::Assets::Load<Sprite>(Base::Format("{0}#{1}", Path(sheet), name));
}

std::shared_ptr<Sprite> Cut(int32_t sheet, const Engine::Rect& fromTopLeft) { return CutOnce(sheet, fromTopLeft, true); }
std::shared_ptr<Sprite> CutFromBottom(int32_t sheet, const Engine::Rect& area) { return CutOnce(sheet, area, false); }

}
