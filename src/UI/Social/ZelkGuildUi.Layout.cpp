#include "UI/Social/ZelkGuildUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using ZelkUiKit::OptionColor;
using ZelkW5Ui::BL;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;
using ZelkW5Ui::TopStrip;

namespace {

constexpr Color White{1, 1, 1, 1};
constexpr Vec2 Centre{0.5f, 0.5f}, TopLeft{0, 1}, TopRight{1, 1}, BottomLeft{0, 0}, BottomRight{1, 0}, BottomCentre{0.5f, 0};

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align)
{
    const Ref<Label> label = ZelkUiKit::Text(box, text, size, color, align);
    label->SetWrap(false);
    return label;
}

}

Ref<ZelkGuildUi> ZelkGuildUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkGuildUi>("Lonca", canvas, client);
    window->BuildWindow();
    window->BuildAsk();
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkGuildUi::BuildWindow()
{
    UsePanel("LoncaPenceresi", Centre, {-60, 30}, {460, 500});
    const auto button = [this](const char* caption, Vec2 corner, Vec2 offset, float width, std::function<void()> action) {
        return ZelkUiKit::PlacedButton(Win, caption, {.corner = corner, .offset = offset, .size = {width, 24}},
                                       std::move(action));
    };
    Title = Line(TL("Baslik", Win, 0, 10, 460, 24), "LONCA", 18, OptionColor, Align::Center);
    ZelkUiKit::PlacedButton(Win, "Kapat", {.corner = TopRight, .offset = {-8, -8}, .size = {70, 22}, .fontSize = 12},
                            [this] { Toggle(); });
    _header = ZelkUiKit::Text(TL("Bilgi", Win, 16, 40, 428, 64), "", 13, White, Align::TopLeft);
    _membersTab = button("Üyeler", TopLeft, {14, -108}, 100, [this] { ShowApplies(false); });
    _appliesTab = button("Başvurular", TopLeft, {118, -108}, 110, [this] { ShowApplies(true); });
    BuildList();
    _approve = button("Onayla", BottomLeft, {12, 78}, 100, [this] { Press("onayla"); });
    _refuse = button("Reddet", BottomLeft, {116, 78}, 100, [this] { Press("reddet"); });
    BuildNameField();
    _invite = button("Davet et", BottomLeft, {238, 44}, 90, [this] { InviteName(_name->Text()); });
    _create = button("Lonca kur", BottomLeft, {238, 44}, 90, [this] { CreateGuild(_name->Text()); });
    _leave = button("Ayrıl", BottomRight, {-12, 44}, 110, [this] { AskToPress("ayrıl", "Loncadan ayrılmak istiyor musun?"); });
    _disband = button("Dağıt", BottomRight, {-12, 44}, 110, [this] { AskToPress("dağıt", "Loncayı dağıtmak istiyor musun?"); });
    Line(TL("Ipucu", Win, 0, 476, 460, 16), "Ayrılma/atılma/dağıtma 48 saat kurma-katılma beklemesi getirir.", 11,
         {0.6f, 0.6f, 0.6f, 1}, Align::Center);
}

void ZelkGuildUi::BuildList()
{
    const Ref<Box> view = Stretch("Liste", Win, 12, 136, 12, 114);
    ZelkUiKit::Panel(view, {0, 0, 0, 0.35f}, false);
    view->Add<Engine::Ui::RectMask>();
    _list = TopStrip("Icerik", view, 0, 0, 0, 0);
    const auto scroll = view->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(_list);
    scroll->Step = 24;
}

ZelkGuildUi::RowView ZelkGuildUi::MakeRow(size_t index)
{
    const Ref<Box> box = TopStrip("Satir" + std::to_string(index), _list, 3, 3, 26 * float(index) + 2, 24);
    const RowView row{ZelkUiKit::Panel(box, White, false),
                      Line(Stretch("Ad", box, 8, 0, 4, 0), "", 13, White, Align::MidlineLeft)};
    ZelkPanelWindowKit::UseGameFont(&box->MyNode());
    MakeClickable(box, [this, index] {
        if (_rows[index].Id != 0)
            SelectId(_rows[index].Id);
    });
    return row;
}

void ZelkGuildUi::BuildNameField()
{
    const Ref<Box> box = BL("AdKutusu", Win, 12, 44, 220, 24);
    ZelkUiKit::Panel(box, {0, 0, 0, 0.55f}, false);
    const Ref<Box> area = Stretch("Alan", box, 4, 1, 4, 1);
    area->Add<Engine::Ui::RectMask>();
    _name = box->Add<InputField>();
    _name->SetPlaceholder(Line(Stretch("Ipucu", area), "ad", 13, {1, 1, 1, 0.35f}, Align::MidlineLeft));
    _name->SetTextLabel(Line(Stretch("Metin", area), "", 13, White, Align::MidlineLeft));
    _name->CharacterLimit = 16;
}

void ZelkGuildUi::BuildAsk()
{
    _ask = ZelkW5Ui::R("LoncaDaveti", Box::Of(MyNode()), Centre, {0, 120}, {420, 110});
    ZelkUiKit::Panel(_ask, ZelkUiKit::PanelColor, true);
    _askText = ZelkUiKit::Text(TopStrip("Metin", _ask, 12, 12, 12, 44), "", 16, White, Align::Center);
    for (const bool accept : {true, false})
        ZelkUiKit::PlacedButton(
            _ask, accept ? "Kabul" : "Reddet",
            {.corner = BottomCentre, .offset = {accept ? -95.0f : 95.0f, 14}, .size = {150, 30}, .fontSize = 15},
            [this, accept] { AnswerPending(accept); });
    _ask->SetActive(false);
}

}
