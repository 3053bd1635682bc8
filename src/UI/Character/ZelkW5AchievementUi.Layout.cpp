#include "UI/Character/ZelkW5AchievementUi.h"

#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Achievements::ZelkAchievements;
namespace Skin = ZelkW5Skin;

namespace {

const UiPart achievementPart = OnOwnRoot<ZelkW5AchievementUi>("W5Basarim", InBothLooks);

constexpr int32_t WordSheet = 18, IconSheet = 678, HintIcon = 1777;
constexpr int32_t PointsCaption = 77061, RatingCaption = 77062;
constexpr Vec2 WindowSize{900, 712};
constexpr float PageW = WindowSize.X - 32, RowH = 74, RowTextL = 72, RowTextR = 150, BarGap = 28, BarStep = 38;

struct TypeArt {
    const char *Caption, *Icon, *Label;
};

TypeArt ArtOf(int32_t type)
{
    static const std::map<int32_t, TypeArt> art = {{ZelkW5AchievementUi::Locked, {"OTHER", "Lock", "other"}},
                                                   {ZelkW5AchievementUi::AllTypes, {"TOTAL", "other", "total"}},
                                                   {0, {"OTHER", "other", "other"}},
                                                   {1, {"STORY", "story", "story"}},
                                                   {2, {"WORLD", "WORLD", "world"}},
                                                   {3, {"FIGHT", "Fight", "fight"}},
                                                   {4, {"SOCIAL", "socity", "socity"}},
                                                   {5, {"GROW", "GrowUP", "growup"}}};
    return art.at(art.contains(type) ? type : 0);
}

}

std::string ZelkW5AchievementUi::Caption(int32_t type)
{
    return ZelkUiText::T(std::string("W5.BASARIM.T_") + ArtOf(type).Caption);
}

std::shared_ptr<Sprite> ZelkW5AchievementUi::TypeIcon(int32_t type)
{
    return ZelkSheets::Named(IconSheet, std::string("achievement_ICON_") + ArtOf(type).Icon);
}

std::shared_ptr<Sprite> ZelkW5AchievementUi::TypeLabelRaw(int32_t type)
{
    return ZelkSheets::Named(WordSheet, std::string("achievement_pic_") + ArtOf(type).Label);
}

std::shared_ptr<Sprite> ZelkW5AchievementUi::TypeLabel(int32_t type)
{
    constexpr float totalWidth = 32;
    static std::shared_ptr<Sprite> total;
    const std::shared_ptr<Sprite> whole = TypeLabelRaw(type);
    if (type != AllTypes || !whole)
        return whole;
    if (!total) {
        total = Sprite::Of(whole->Texture, {whole->Area.X, whole->Area.Y, totalWidth, whole->Area.Height});
        total->Name = "achievement_pic_total_genis";
    }
    return total;
}

std::shared_ptr<Sprite> ZelkW5AchievementUi::PointPic(int32_t points)
{
    return ZelkSheets::Named(WordSheet, Base::Format("achievement_unit_value{0}", points >= 50   ? 50
                                                                                  : points >= 30 ? 30
                                                                                  : points >= 15 ? 15
                                                                                                 : 5));
}

void ZelkW5AchievementUi::Build()
{
    _win = ZelkW5Window::Create(Scaled, "W5Basarim_Pencere", "W5.WIN.ACHIEVE", ZelkW5Mobil::WindowSize(Scaled, WindowSize));
    if (const Ref<Node> frame = _win->MyNode().FindChild("Cerceve"))
        ZelkW5Pieces::LayGround(Box::Of(*frame));
    std::vector<std::string> captions = {Caption(AllTypes)};
    for (const int32_t type : ZelkAchievements::TabTypes)
        captions.push_back(Caption(type));
    _tabs = ZelkW5TabBar::Create(TopStrip("Sekmeler", _win->Body, 0, 0, 0, Skin::TabH), captions, Skin::TabH, 112);
    _tabChange = _tabs->Changed.Subscribe([this](int page) { OnPage(page); });

    const Ref<Box> pages = Stretch("Sayfa", _win->Body, 0, 52, 0, 0);
    _overview = Stretch("GenelBakis", pages);
    _typePage = Stretch("Tur", pages);
    _list = ZelkW5Ui::ScrollView(_typePage, _scroll, 36, true);
    BuildOverview();
    BuildHint();

    ZelkW5EscOrder::AchWin.Set(*this);
    _guideClosed = ZelkW5GuideBalloon::Closed.Subscribe([this](int32_t step) {
        if (step == GuideData && GuideTarget())    // else it has only gone out of sight with the button
            _guidePending = false;
    });
    WhenDressed(*this, [this] { DressKit(); });
    Base::Log::Info("[W5-BASARIM] kuruldu");
}

void ZelkW5AchievementUi::BuildOverview()
{
    const Ref<Box> head = TopStrip("Ozet", _overview, 0, 0, 0, 44);
    Panel(head, false);
    ZelkW5Pieces::Caption(head, "PuanEtiket", {14, 0, 130, 44}, Tx(PointsCaption), {.size = Th().sizeBody, .color = Th().txt2});
    _points =
        ZelkW5Pieces::Caption(head, "Puan", {150, 0, 100, 44}, "", {.size = Th().sizeName, .color = Th().goldHi, .bold = true});
    ZelkW5Pieces::Caption(head, "DegerEtiket", {270, 0, 120, 44}, Tx(RatingCaption), {.size = Th().sizeBody, .color = Th().txt2});
    _rating =
        ZelkW5Pieces::Caption(Stretch("Deger", head, 396, 0, 12, 0), "", {.size = Th().sizeBody, .color = Th().txt, .cut = true});

    constexpr float half = (PageW - BarGap) / 2;
    BuildBar(AllTypes, 0, 56, PageW);
    for (size_t i = 0; i < ZelkAchievements::OverviewTypes.size(); i++)
        BuildBar(ZelkAchievements::OverviewTypes[i], (half + BarGap) * float(i % 2), 96 + BarStep * float(i / 2), half);

    _recentTitle = ZelkW5Pieces::Caption(_overview, "SonBasarilar", {0, 220, PageW, 30}, Capitals("W5.BASARIM.RECENT"),
                                         {.size = 17, .color = Th().gold, .bold = true, .align = Align::Center});
    _recentTitle->SetCharacterSpacing(3);
    _recentRule = Img(TL("SonBasarilarCizgi", _overview, PageW / 4, 252, PageW / 2, 1), Fade(), Th().gold.WithAlpha(0.5f));
    _recent = Stretch("SonListe", _overview, 0, 262, 0, 0);
}

void ZelkW5AchievementUi::BuildBar(int32_t type, float x, float y, float width)
{
    const Ref<Box> row = TL(Base::Format("Cubuk_{0}", type), _overview, x, y, width, 32);
    ZelkW5Pieces::Caption(row, "Etiket", {0, 0, 96, 32}, Up(Caption(type)),
                          {.size = 14, .color = Th().gold, .bold = true, .cut = true})
        ->SetCharacterSpacing(1);
    TypeBar& bar = _bars[type];
    bar.bar = ZelkW5Bar::Create(TL("Cubuk", row, 102, 10, width - 180, 12), White(), Th().xp);
    bar.bar->trough->SetColor(Th().line.WithAlpha(0.45f));
    bar.count = ZelkW5Pieces::Caption(TR("Sayi", row, 0, 0, 74, 32), "0/0",
                                      {.size = Th().sizeSecondary, .color = Th().txt, .align = Align::MidlineRight});
}

void ZelkW5AchievementUi::BuildHint()
{
    HintRect = BR("W5BasarimIpucu", Scaled, HintFromRight, HintFromBottom, 50, 50);
    ZelkW5OnWorld::KeepBelowWindows(HintRect);
    _ring = Stretch("Halka", HintRect, -10, -10, -10, -10);
    Img(_ring, Ring(78), Th().goldHi.WithAlpha(0.85f));
    const auto& hud = Th().hud;
    Img(Stretch("Yuva", HintRect), hud ? hud->slotBackground : nullptr, hud ? Color() : Color{0, 0, 0, 0.5f});
    const Ref<Box> icon = Stretch("Simge", HintRect, 5, 5, 5, 5);
    const std::shared_ptr<Sprite> art = Items::ZelkItemDb::IconById(HintIcon);
    Img(icon, art ? art : TypeIcon(0))->SetKeepsAspect(true);
    MakeClickable(icon, [this] { ClickHint(); });
    ZelkW5TipOn::AddRich(icon, ZelkW5Tooltip::Of(Scaled), [this] { return HintTip(); });
    HintRect->SetActive(false);
}

ZelkW5AchievementUi::RowView ZelkW5AchievementUi::MakeRow(const Ref<Box>& parent)
{
    RowView row;
    row.rect = TopStrip("Basarim", parent, 0, 0, 0, RowH);
    row.ground = Img(row.rect, Th().line);
    row.icon = Img(TL("Simge", row.rect, 14, 15, 44, 44), Color());
    row.name = ZelkW5Pieces::Caption(Stretch("Ad", row.rect, RowTextL, 8, RowTextR, 42), "",
                                     {.size = Th().sizeName, .color = Th().txt, .bold = true, .cut = true});
    row.description = ZelkW5Pieces::Caption(
        Stretch("Aciklama", row.rect, RowTextL, 34, RowTextR, 4), "",
        {.size = Th().sizeSecondary, .color = Th().txt2, .align = Align::TopLeft, .cut = true, .wraps = true});
    row.points = Img(TR("Puan", row.rect, 14, 12, 50, 50), Color());

    row.seal = R("Kazanildi", row.rect, {1, 0.5f}, {-70, 0}, {87, 57}, {1, 0.5f});
    const Ref<Label> won = ZelkW5Pieces::Caption(row.seal, ZelkUiText::T("W5.BASARIM.WON"),
                                                 {.size = 17, .color = Skin::Bad, .bold = true, .align = Align::Center});
    row.seal->Turn(14);
    if (IsDressed(*this)) {
        Skin::Style(row.name, Skin::SizeHeading, Th().txt, true);
        Skin::Style(row.description, Skin::SizeSmall, Th().txt2);
        Skin::TitleStyle(won, 14, Skin::Bad, 1);    // capitals as wide as small letters of 17
    }
    return row;
}

void ZelkW5AchievementUi::DressKit()
{
    ZelkW5KitDress::Root(Scaled);
    Skin::TitleStyle(_recentTitle, 17, Skin::Gold, 3);
    _recentRule->SetSprite(Skin::S("ayrac"));
    _recentRule->SetColor({});
    _recentRule->Box().SetHeight(5);
    for (const auto& [type, row] : _bars) {
        row.bar->trough->SetSprite(Skin::S("cubuk_yol"));
        row.bar->trough->SetKind(Engine::Ui::ImageKind::Sliced);
        row.bar->trough->SetPixelsPerUnit(Th().panelPpu);
        row.bar->trough->SetColor({});
    }
}

}
