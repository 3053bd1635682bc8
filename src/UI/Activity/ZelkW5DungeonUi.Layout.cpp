#include "UI/Activity/ZelkW5DungeonUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Presentation/ZelkSheets.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5PictureButton.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;
using ZelkW5Pieces::PictureButton;
using ZelkW5Ui::TL;

namespace {

struct Picture {
    int32_t Sheet;
    Engine::Rect Area;

    operator std::shared_ptr<Sprite>() const { return ZelkSheets::Cut(Sheet, Area); }
};

constexpr Picture Back{81, {9, 12, 782, 435}}, CardNormal{81, {397, 455, 357, 83}};
constexpr Picture StarFull{81, {947, 456, 18, 15}}, StarEmpty{81, {968, 456, 18, 15}};
constexpr Picture Enter{81, {969, 305, 52, 18}}, EnterDown{81, {969, 283, 52, 18}}, EnterCap{81, {898, 452, 41, 21}};
constexpr Picture Close{18, {956, 3, 27, 23}}, CloseDown{18, {956, 28, 27, 23}};
constexpr Picture LevelPic{18, {621, 937, 84, 21}}, DiffPic{18, {832, 912, 45, 24}};

Ref<Image> Draw(const Ref<Box>& box, const std::shared_ptr<Sprite>& sprite)
{
    const Ref<Image> image = ZelkW5Ui::Img(box, sprite);
    image->SetEnabled(sprite != nullptr);
    return image;
}

Ref<Label> Fitted(const Ref<Box>& box, const Markup& text, const Color& color, float size = 12.5f, float least = 9)
{
    return Caption(box, text, {.size = size, .color = color, .minSize = least});
}

}

std::shared_ptr<Sprite> ZelkW5DungeonUi::SmallIcon(int32_t n)
{
    constexpr int32_t onFirstSheet = 8;
    if (n < 1)
        return nullptr;
    const bool first = n <= onFirstSheet;
    return ZelkSheets::Cut(first ? 85 : 773, {0, 58 * float(first ? n - 1 : n - 1 - onFirstSheet), 333, 58});
}

std::shared_ptr<Sprite> ZelkW5DungeonUi::BigIcon(int32_t n) { return n < 1 ? nullptr : ZelkSheets::Cut(n, {0, 0, 150, 150}); }

std::shared_ptr<Sprite> ZelkW5DungeonUi::DiffLevel(int32_t grade)
{
    constexpr Vec2 corners[] = {{879, 912}, {922, 915}, {967, 909}, {968, 908}};
    return grade < 1 || grade > std::ssize(corners) ? nullptr
                                                    : ZelkSheets::Cut(18, {corners[grade - 1].X, corners[grade - 1].Y, 38, 21});
}

void ZelkW5DungeonUi::BuildWindow()
{
    constexpr struct {
        const char* Name;
        float Y, Width;
        uint32_t Text;
    } captions[] = {{"naduxingji", 68, 65, 92092},
                    {"caifuxingji", 108, 65, 92093},
                    {"xiuqiurenshu", 146, 73, 92094},
                    {"chuansongfeiyong", 185, 73, 92095}};

    _win = ZelkW5Ui::R("W5Zindan_Pencere", Scaled, {0.5f, 0.5f}, {}, M::Win);
    _win->SetActive(false);
    _win->Add<ZelkW5ScaleCapGrows>();
    ZelkW5Ui::Panel(_win);
    ZelkW5UiFx::AutoOpen(_win);
    Draw(ZelkW5Ui::Stretch("Zemin", _win), Back)->PointerTarget = true;
    CloseButton = PictureButton(TL("BN_CLOSE", _win, 736, 13, 25, 22), Close, {.Pressed = CloseDown}, [this] { RequestClose(); });
    _big = Draw(TL("PIC_SCENE_BIG", _win, 29, 62, 150, 150), nullptr);
    _big->SetKeepsAspect(true);
    for (const auto& caption : captions)
        Fitted(TL(caption.Name, _win, 191, caption.Y, caption.Width, 18), ZelkW5Wording::Text(caption.Text), InfoCol);
    _suggest = Fitted(TL("renshutxt", _win, 264, 146, 76, 18), {}, Color());
    _fee = Fitted(TL("feiyongtxt", _win, 264, 185, 76, 18), {}, Color());
    _diffStars = TL("nan", _win, 257, 69, 108, 15);
    _moneyStars = TL("mon", _win, 257, 109, 108, 15);

    Ref<Engine::Ui::ScrollView> storyScroll;
    _storyContent = ZelkW5Ui::ScrollView(TL("LB_STORY_TEXT", _win, 28, 231, 330, 186), storyScroll, 16, /*fromTop*/ true);
    _story = Caption(ZelkW5Ui::Stretch("Metin", _storyContent), "",
                     {.size = 12.5f, .color = StoryCol, .align = Align::TopLeft, .wraps = true});
    _listContent = ZelkW5Ui::ScrollView(TL("LIST_SCENE_NAME", _win, 379, 63, 389, 352), _listScroll, M::Step, /*fromTop*/ true);
}

void ZelkW5DungeonUi::BuildCards()
{
    _listContent->MyNode().ClearChildren();
    Cards.clear();
    for (const Dungeon::FubenSceneRow& row : Dungeon::ZelkDungeon::EntryRows())
        Cards.push_back(BuildCard(row, M::Step * float(Cards.size())));
    _listContent->SetHeight(std::max(0.0f, M::Step * float(Cards.size()) - (M::Step - M::CardH)));
}

ZelkW5DungeonUi::Card ZelkW5DungeonUi::BuildCard(const Dungeon::FubenSceneRow& row, float y)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const int32_t index = row.TableIndex;
    const Info* const info = InfoOf(index);
    Card card;
    card.row = row;
    card.rect = TL(Base::Format("Kart_{0}", index), _listContent, 0, y, M::ListW, M::CardH);
    card.back = ZelkW5Ui::Img(card.rect, CardNormal);
    MakeClickable(card.rect, [this, index] { Select(index); });
    card.sel = ZelkW5Ui::Stretch("Secim", card.rect, 2, 2, 2, 2);
    ZelkW5Ui::Img(card.sel, look.goldHi.WithAlpha(0.1f));
    ZelkW5Ui::Edges(card.sel, look.gold, 1, {"Kenar0", "Kenar1", "Kenar2", "Kenar3"});
    Draw(TL("PIC_ICON_SMALL", card.rect, 10, 12, 277, 60), SmallIcon(info ? info->SmallIcon : -1));
    card.name = Fitted(TL("LB_NAME", card.rect, 17, 16, 160, 22), ZelkW5Wording::Text(row.NameTextId), Color(), 15, 10);
    card.name->SetOutline(0.3f, {0, 0, 0, 1});
    Draw(TL("xuqiudengji", card.rect, 10, 43, 84, 21), LevelPic);
    card.level = Fitted(TL("LB_LEVEL", card.rect, 94, 45, 53, 19), Markup("{0}").With(row.MinLevel), StoryCol);
    Draw(TL("QX_nandudengji", card.rect, 153, 43, 45, 20), DiffPic);
    Draw(TL("zorluk", card.rect, 208, 43, 38, 21), DiffLevel(row.FubenLevel));
    const Ref<Box> enter = TL("BN_ENTER", card.rect, 297, 41, 52, 16);
    card.enter = PictureButton(enter, Enter, {.Pressed = EnterDown}, [this, index] { ClickEnter(index); });
    Draw(TL("PIC_ENTER", enter, 6, -2, 41, 21), EnterCap);
    return card;
}

void ZelkW5DungeonUi::Stars(const Ref<Box>& row, int32_t full, int32_t empty)
{
    row->MyNode().ClearChildren();
    for (int32_t i = 0; i < full + empty; i++)
        Draw(TL(i < full ? "Tam" : "Bos", row, 18 * float(i), 0, 18, 15), i < full ? StarFull : StarEmpty);
}

}
