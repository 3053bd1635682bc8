#include "UI/Activity/ZelkW5ActivityUi.h"

#include "Base/DateTime.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Base::Format;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

constexpr Vec2 StarSize{15, 13};
constexpr std::string_view CaptionPrefix = "ET:";

Ref<Label> Line(const Ref<Box>& box, const Markup& text, const Color& color = {}, Align align = Align::MidlineLeft)
{
    return Caption(box, text, {.size = ZelkW5ActivityUi::M::TextSize, .color = color, .align = align, .cut = true});
}

Color Legible(const Color& color)    // violet is too dark to be read on the list
{
    return color.G < 0.5f ? Lerp(color, Color(), 0.45f) : color;
}

void Word(const Ref<Box>& box, const char* picture, Align align)
{
    const Ref<Label> word = Line(ZelkW5Ui::Stretch(Format("{0}{1}", CaptionPrefix, picture), box),
                                 Markup::Plain(ZelkW5ActivityUi::WordOf(picture)), Th().gold, align);
    word->SetOverflow(Engine::Ui::Overflow::Show);
}

void Section(const Ref<Box>& window, std::string_view name, const char* key, float y)
{
    constexpr float width = 164;
    const Ref<Box> box = TL(Format("Bolum_{0}", name), window, 772, y, width, 26);
    Caption(ZelkW5Ui::TopStrip(Format("{0}{1}", CaptionPrefix, name), box, 0, 0, 0, 20), ZelkUiText::T(key),
            {.color = Th().gold, .bold = true, .align = Align::Center});
    ZelkW5Ui::Img(TL("Cizgi", box, 8, 21, width - 16, 1), ZelkW5Ui::Fade(), Th().goldLo);
}

}

// ---- pieces

std::shared_ptr<Sprite> ZelkW5ActivityUi::PeSprite(std::string_view name)
{
    if (name == "ET_Stars")
        return ZelkSheets::Cut(1, {448, 220, 79, 19});
    return name == "ET_Star" ? ZelkSheets::Cut(30, {872, 502, StarSize.X, StarSize.Y}) : nullptr;
}

std::shared_ptr<Sprite> ZelkW5ActivityUi::HalfStar()
{
    return ZelkSheets::Cut(30, {872, 502, std::ceil(StarSize.X / 2), StarSize.Y});
}

void ZelkW5ActivityUi::Stars(const Ref<Box>& row, int32_t halves)
{
    constexpr int32_t most = 10;
    if (!row)
        return;
    row->MyNode().ClearChildren();
    if (halves > most)
        Base::Log::Warning("[W5-ETKINLIK] yıldız değeri {0} > 10 (5 yıldız) — 10'a kısıldı", halves);
    halves = std::clamp(halves, 0, most);
    for (int32_t i = 0; i < halves / 2; i++)
        ZelkW5Ui::Img(TL(Format("Tam{0}", i), row, StarSize.X * float(i), 0, StarSize.X, StarSize.Y), PeSprite("ET_Star"));
    if (halves % 2)
        ZelkW5Ui::Img(TL("Yarim", row, StarSize.X * float(halves / 2), 0, std::ceil(StarSize.X / 2), StarSize.Y), HalfStar());
}

Ref<Box> ZelkW5ActivityUi::StarRow(const Ref<Box>& parent, std::string_view groundName, int32_t number, float x, float y)
{
    ZelkW5Ui::Img(TL(groundName, parent, x, y, 79, 19), PeSprite("ET_Stars"))->SetEnabled(PeSprite("ET_Stars") != nullptr);
    return TL(Format("Yildiz{0}", number), parent, x + 2, y + 3, 77, 13);
}

Ref<Button> ZelkW5ActivityUi::CloseBtn(const Ref<Box>& parent, std::function<void()> click)
{
    return ZelkW5Pieces::Close(ZelkW5Ui::TR("close", parent, 9, 8, 28, 28), std::move(click));
}

Ref<Box> ZelkW5ActivityUi::Inset(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h)
{
    const Ref<Box> field = TL(name, parent, x, y, w, h);
    ZelkW5Ui::Img(field, Th().line.WithAlpha(0.8f));
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", field, 1, 1, 1, 1), Th().inkSolid.WithAlpha(std::min(1.0f, Th().listAlpha + 0.3f)));
    return field;
}

Ref<Box> ZelkW5ActivityUi::DraggablePanel(const Ref<Box>& parent, std::string_view name, Vec2 size)
{
    const Ref<Box> panel = ZelkW5Ui::R(name, parent, {0.5f, 0.5f}, {}, size);
    panel->SetActive(false);
    panel->Add<ZelkW5ScaleCapGrows>();
    ZelkW5Ui::Panel(panel, /*shadow*/ true, /*opaque*/ true);
    panel->Get<Image>()->PointerTarget = true;
    ZelkW5UiFx::AutoOpen(panel);
    ZelkW5WindowDragAny::Within(panel);
    return panel;
}

std::string ZelkW5ActivityUi::CaptionWordsOf(std::initializer_list<Ref<Box>> panels)
{
    std::vector<std::string> words;
    for (const Ref<Box>& panel : panels)
        for (const Ref<Label>& label : panel->MyNode().All<Label>(true))
            if (const std::string& name = label->MyNode().Name; name.starts_with(CaptionPrefix))
                words.push_back(name.substr(CaptionPrefix.size()) + "=" + label->Text());
    return Base::Join(words, "|");
}

void ZelkW5ActivityUi::AwardCells::Build(const Ref<Box>& parent, Vec2 firstIcon, size_t columns, size_t firstNumber,
                                         const Ref<ZelkW5Tooltip>& tooltip)
{
    for (size_t i = 0; i < Icons.size(); i++) {
        const Vec2 at = firstIcon + Vec2{45 * float(i % columns), 45 * float(i / columns)};
        ZelkW5KitYapi::CellFrame(parent, Format("Hucre{0}", i), at.X - 2, at.Y - 2)->SetSizeDelta({44, 44});
        const Ref<Box> box = TL(Format("Icon{0}", i + firstNumber), parent, at.X, at.Y, 40, 40);
        Icons[i] = box->Add<Image>();
        Icons[i]->SetKeepsAspect(true);
        Icons[i]->SetEnabled(false);
        ZelkW5TipOn::Add(box, tooltip,
                         [this, i] { return AwardOf(Ids[i]) ? ZelkW5Wording::Text(AwardOf(Ids[i])->Tip).Shown() : ""; });
    }
}

void ZelkW5ActivityUi::AwardCells::Show(const std::vector<int32_t>& awards)
{
    for (size_t i = 0; i < Icons.size(); i++) {
        const Award* const award = i < awards.size() ? AwardOf(awards[i]) : nullptr;
        Ids[i] = award ? award->Id : -1;
        Icons[i]->SetSprite(award && award->Icon >= 0 ? Items::ZelkItemDb::IconById(award->Icon) : nullptr);
        Icons[i]->SetEnabled(Icons[i]->Sprite() != nullptr);
    }
}

int32_t ZelkW5ActivityUi::AwardCells::Shown() const
{
    return int32_t(std::ranges::count_if(Icons, [](const Ref<Image>& icon) { return icon->Enabled(); }));
}

// ---- the window

void ZelkW5ActivityUi::BuildWindow()
{
    constexpr struct {
        const char *Name, *Picture;
        float X, Width;
    } columns[] = {{"HuoDongMingCheng", "ET_C_Name", 118, 51},
                   {"HuoDongShiJian", "ET_C_Time", 304, 44},
                   {"DengJi", "ET_C_Lvl", 368, 41},
                   {"CiShu", "ET_C_Cnt", 408, 51},
                   {"NPC", "ET_C_Npc", 514, 33},
                   {"ZhuangTai", "ET_C_State", 643, 46},
                   {"XinXi", "ET_C_Info", 692, 60}};

    WindowRect = DraggablePanel(Scaled, "W5Etkinlik_Pencere", M::Win);
    ZelkW5Ui::Header(WindowRect, ZelkUiText::T("W5.ET.TITLE"), M::HeaderH)->MyNode().Name = "ET:ET_Back_Title";
    CloseButton = CloseBtn(WindowRect, [this] { Show(false); });
    BuildTabs();
    Inset(WindowRect, "ListeZemin", 8, 80, 757, 365);
    _clock = Line(TL("SYSTEM_TIMER", WindowRect, 606, 47, 321, 20), {}, ClockCol, Align::MidlineRight);
    const float around = ZelkW5Mobil::On() ? 0 : 5;    // larger letters would touch each other
    for (const auto& column : columns)
        Word(TL(column.Name, WindowRect, column.X - around, 88, column.Width + 2 * around, 18), column.Picture, Align::Center);
    _listContent =
        ZelkW5Ui::ScrollView(TL("ActivityList", WindowRect, 10, 107, 759, 336), _listScroll, M::RowStep(), /*fromTop*/ true);
    BuildSide();
}

void ZelkW5ActivityUi::DressAndMeasure()
{
    const Ref<Label> probe = Caption(WindowRect, "OlcuProbe", {0, 0, 0, 0}, "", {.size = M::TextSize});
    KeepDressed();    // it enlarges small texts
    _impW = std::max(_impW, ZelkW5Pieces::WidthFor(probe, {WordOf("ET_Imp1"), WordOf("ET_Imp2"), WordOf("ET_Imp3")}) + 8);
    probe->MyNode().DestroyNow();
}

void ZelkW5ActivityUi::BuildTabs()
{
    const Ref<Box> strip = TL("Sekmeler", WindowRect, M::TabX - 4, M::TabY, M::TabStripW, M::TabH);
    _tabBar = ZelkW5TabBar::Create(strip, {WordOf("ET_T0"), WordOf("ET_T1"), WordOf("ET_T2"), WordOf("ET_T3"), WordOf("ET_T4")},
                                   M::TabH, M::TabW);
    Keep(_tabBar->Changed.Subscribe([this](int tab) { ShowTab(tab); }));
    for (int tab = 0; tab < _tabBar->Count(); tab++) {
        _tabBar->Face(tab)->MyNode().Name = Format("tab{0}", tab);
        _tabBar->Caption(tab)->MyNode().Name = Format("ET:ET_T{0}", tab);
    }
}

void ZelkW5ActivityUi::BuildSide()
{
    Section(WindowRect, "ET_Back_Degree", "W5.ET.SEC_DEGREE", 86);
    Line(TL("Label_JingYan", WindowRect, 778, 125, 58, 20), ZelkW5Wording::Text(92520));
    Line(TL("Label_Caifu", WindowRect, 778, 155, 58, 20), ZelkW5Wording::Text(92008));
    _starRow = {StarRow(WindowRect, "XingXingback1", 0, 838, 125), StarRow(WindowRect, "XingXingback2", 1, 838, 154)};
    Section(WindowRect, "ET_Back_Awards", "W5.ET.SEC_AWARDS", 201);
    _awards.Build(WindowRect, {788, 236}, 3, 1, ZelkW5Tooltip::Of(Scaled));
    _track = ZelkW5Form::CheckBox(TL("Checkbox", WindowRect, 779, 418, 26, 26), [this] { ToggleTracking(); });
    TrackButton = _track.button;
    Line(TL("CheckBox_Label", WindowRect, 809, 421, 120, 20), ZelkW5Wording::Text(92502));
}

void ZelkW5ActivityUi::BuildInfo()
{
    constexpr struct {
        const char *Name, *Picture;
        float Y;
    } captions[] = {{"JinQianXingJi", "ET_I_Exp", 52},     {"CaiFuXingJi", "ET_I_Money", 75},
                    {"HuoDongJiangLi", "ET_I_Award", 100}, {"HuoDongDiDian", "ET_I_Place", 124},
                    {"HuoDongXingShi", "ET_I_Type", 172},  {"KaiFangRiQi", "ET_I_Days", 195},
                    {"KaiFangLuXian", "ET_I_Line", 219},   {"WanFaShuoMing", "ET_I_Desc", 240}};
    constexpr float valueY[] = {100, 124, 172, 195, 219};
    constexpr size_t place = 1;

    InfoRect = DraggablePanel(Scaled, "W5EtkinlikBilgi", M::Info);
    _infoTitle = ZelkW5Ui::PlainName(ZelkW5Ui::Header(InfoRect, "", M::HeaderH));
    _infoTitle->MyNode().Name = "title";
    _infoTitle->SetAutoSize(M::MinText, Th().sizeTitle);
    _infoTitle->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    InfoCloseButton = CloseBtn(InfoRect, [this] { InfoRect->SetActive(false); });
    Inset(InfoRect, "BilgiZemin", 3, 44, 299, 323);
    _infoStars = {StarRow(InfoRect, "back_XingXing1", 0, 82, 51), StarRow(InfoRect, "back_XingXing2", 1, 82, 74)};
    for (const auto& caption : captions)
        Word(TL(caption.Name, InfoRect, 1, caption.Y, 76, 16), caption.Picture, Align::MidlineRight);
    for (size_t i = 0; i < std::size(valueY); i++)
        _infoLabel[i] =
            Line(TL(Format("label{0}", i + 1), InfoRect, 82, valueY[i], 212, i == place ? 40 : 18), {}, {}, Align::TopLeft);
    ZelkW5Ui::Wrap(_infoLabel[place], true);
    Ref<Engine::Ui::ScrollView> scroll;
    _descContent = ZelkW5Ui::ScrollView(TL("txt_listbox", InfoRect, 82, 240, 219, 122), scroll, 16, /*fromTop*/ true);
    _infoLabel.back() = Caption(ZelkW5Ui::Stretch("Metin", _descContent), "", {.size = 12.5f, .align = Align::TopLeft});
    ZelkW5Ui::Wrap(_infoLabel.back(), true);
}

ZelkW5ActivityUi::RowView ZelkW5ActivityUi::BuildRow(const Row& row, float y, DateTime now)
{
    const int32_t importance = row.R.Importance >= 1 && row.R.Importance < std::ssize(ImpCol) ? row.R.Importance : 0;
    const Color colour = ImpCol[importance], ink = Legible(colour);
    RowView view;
    view.row = row;
    const Ref<Box> rect = view.rect = TL(Format("Satir_{0}", row.Id()), _listContent, 0, y, M::ListW, M::RowH);
    MakeClickable(rect, [this, row] { Select(row); });
    view.select = ZelkW5Ui::Img(TL("select", rect, _impW + 2, 0, 629 - _impW, M::RowH), Th().goldHi.WithAlpha(0.22f));
    if (importance) {
        view.imp = ZelkW5Ui::Img(TL("onem", rect, 1, 2, _impW, 19), Color{colour.R / 4, colour.G / 4, colour.B / 4, 0.9f});
        Caption(ZelkW5Ui::Stretch("Yazi", &view.imp->Box()), WordOf(Format("ET_Imp{0}", importance)),
                {.size = M::TextSize, .color = ink, .align = Align::Center});
    }
    view.name = Line(TL("name", rect, _impW + 4, 2, 238 - _impW, 20), ZelkW5Wording::Text(row.R.NameTextId), ink);
    view.time = Line(TL("time", rect, 247, 2, 123, 20), TimeCell(row.R));
    view.level = Line(TL("level", rect, 365, 2, 32, 20), LevelCell(row.R), {}, Align::Center);
    view.count = Line(TL("count", rect, 398, 2, 51, 20), CountCell(row.R, Ui->client->combat ? Ui->client->combat->Level : 0), {},
                      Align::Center);
    view.npc = Line(TL("npc", rect, 452, 2, 170, 20), ZelkW5Wording::Text(row.R.NpcTextId), NpcCol);
    view.state = Line(TL("state", rect, 624, 2, 66, 20), StateCell(row.R, now), {}, Align::Center);
    const float infoHeight = ZelkW5Mobil::On() ? M::RowStep() : 20;
    view.info =
        Line(TL("info", rect, 688, 12 - infoHeight / 2, 52, infoHeight), ZelkW5Wording::Text(92003), InfoCol, Align::Center);

    const auto link = [](const Ref<Label>& text, bool leads, std::function<void()> click) {
        MakeClickable(&text->Box(), std::move(click));
        ZelkLinkHover::AttachWhole(text, [leads] { return leads; });
    };
    link(view.npc, LinkOf(row.R).has_value(), [this, row] { ClickNpc(row); });
    link(view.info, true, [this, row] { ShowInfo(row); });
    ZelkW5TipOn::Add(&view.npc->Box(), ZelkW5Tooltip::Of(Scaled), [row] { return NpcTip(row).Shown(); });
    return view;
}

}
