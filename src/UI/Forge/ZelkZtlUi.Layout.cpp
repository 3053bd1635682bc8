/*
 * Builds the legacy forge window: a title, six tabs, a page for each tab and a preview line at the
 * bottom. Build makes the frame and calls the page builders, which fill the entries of _pages with
 * cells and buttons and, except for the crystal page, an info label. A button that makes a request
 * hands a module call to Run, RunRef or RunChk, which first look whether the module is there. The
 * contents are written later by the Draw methods, which count on the cell order laid down here.
 */
#include "UI/Forge/ZelkZtlUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace PanelKit = ZelkPanelWindowKit;

namespace {

constexpr float LineSize = 13, ActionRow = 36, ActionHeight = 24;
constexpr uint32_t TitleText = 4006;

// Page is the index into _pages, so the order of the entries sets no page number. The upper row
// just fills the window: 284 + 84 = 368 leaves a margin of 12 in a width of 380. The lower row
// starts 26 further down.
constexpr struct {
    int32_t Page;
    const char *Name, *PageName;
    uint32_t Text;
    Vec2 At, Size;
} Tabs[] = {
    {Pages::Checkup, "SekmeTanimlama", "Tanimlama", 25207, {12, -36}, {84, 24}},
    {Pages::Compound, "SekmeMuhurleme", "Donusturme", 72520, {100, -36}, {92, 24}},
    {Pages::Refine, "SekmeYukselt", "Aritma", 72521, {196, -36}, {84, 24}},
    {Pages::Decompose, "SekmeAyristirma", "Ayristirma", 72522, {284, -36}, {84, 24}},
    {Pages::Card, "SekmeEfsun", "TasKakma", 72523, {12, -62}, {84, 22}},
    {Pages::Crystal, "SekmeBirlestir", "Kristal", 72524, {100, -62}, {92, 22}},
};

// A caption left out becomes the name, as in {"Tanımla"}. Where both are given, PageButton finds
// the button by either one.
struct Named {
    const char* Name;
    const char* Caption = Name;
};

Ref<Button> Btn(const Ref<Box>& parent, Named named, Vec2 corner, Vec2 at, Vec2 size, std::function<void()> click)
{
    return ZelkUiKit::PlacedButton(parent, named.Caption, {corner, at, size, LineSize, named.Name, /*tight*/ true},
                                   std::move(click));
}

/// For what pays or destroys.
Ref<Button> Action(const Ref<Box>& page, Named named, float x, float width, std::function<void()> click)
{
    const Ref<Button> button = Btn(page, named, BottomLeft, {x, ActionRow}, {width, ActionHeight}, std::move(click));
    button->MyNode().Add<Engine::Ui::FirstPressOnly>();
    return button;
}

Ref<Label> Info(const Ref<Box>& page, float y, float height)
{
    return PanelKit::Label(page, "", LineSize, {}, Align::TopLeft, 0, y, 356, height, /*wrap*/ true);
}

Ref<Box> Colored(const Ref<Box>& box, const Color& color)
{
    box->Add<Image>()->SetColor(color);
    return box;
}

Ref<Engine::Ui::Toggle> MakeToggle(const Ref<Box>& page, std::string_view caption, Vec2 at)
{
    const Ref<Box> row = ZelkUiKit::Rect("Secim", page, BottomLeft, BottomLeft, BottomLeft, at, {240, 22});
    const Ref<Box> box = Colored(ZelkUiKit::Rect("Kutu", row, MiddleLeft, MiddleLeft, MiddleLeft, {}, {16, 16}), {0, 0, 0, 0.6f});
    const Ref<Box> mark = Colored(ZelkUiKit::Stretch("Isaret", box, 3, 3, 3, 3), ZelkUiKit::OptionColor);
    ZelkUiKit::Text(ZelkUiKit::Rect("Yazi", row, BottomLeft, TopRight, MiddleLeft, {22, 0}, {-22, 0}), caption, 12, {},
                    Align::MidlineLeft);
    const auto toggle = row->Add<Engine::Ui::Toggle>();
    toggle->SetTarget(box->Find<Image>());
    toggle->SetCheck(mark->Find<Image>());
    // Set before the caller adds its handler to Changed, and equal to the window's starting Bless
    // = false.
    toggle->SetOn(false);
    return toggle;
}

}

const UiPart legacyZtlPart =
    OnCanvas<ZelkZtlUi>(320, [](ZelkGameUi& ui) { ui.Ztl = ZelkZtlUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkZtlUi> ZelkZtlUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    const Ref<ZelkZtlUi> ui = Instance = Hold<ZelkZtlUi>("ZunTianLu", canvas, client);
    ui->_bag = bag;
    ui->UsePanel("ZtlPenceresi", {1, 0.5f}, {-470, 30}, {380, 500});
    ui->RefreshEvery(1);
    ui->Title = PanelKit::Label(ui->Win, "", 18, ZelkUiKit::OptionColor, Align::Center, 0, -10, 380, 24);
    Btn(ui->Win, {"Kapat"}, TopRight, {-8, -8}, {66, 22}, [ui] { ui->Toggle(); });
    // The tabs come first, as this call makes the page rectangles that the other builders put
    // their parts in.
    ui->BuildTabs();
    ui->BuildCard();
    ui->BuildCrystal();
    ui->BuildRefine();
    ui->BuildCompound();
    ui->BuildCheckup();
    ui->BuildDecompose();
    ui->_preview = PanelKit::Label(ui->Win, "", 12, {0.62f, 0.84f, 1, 1}, Align::TopLeft, 14, -436, 352, 54, /*wrap*/ true);
    ui->RefreshCaptions();
    // Comes last, when the labels exist. Hole rows are made later, so AddHoleRow sets the font for
    // its own.
    PanelKit::UseGameFont(&ui->MyNode());
    return ui;
}

void ZelkZtlUi::BuildTabs()
{
    for (const auto& tab : Tabs) {
        Page& page = _pages[size_t(tab.Page)];
        page.Tab = Btn(Win, {tab.Name}, TopLeft, tab.At, tab.Size, [this, to = tab.Page] { ShowTab(to); });
        // The margins keep the page clear of its neighbours. The lower tabs end 62 + 22 = 84 below
        // the top edge and the page starts at 92; it ends at 500 - 70 = 430, and the preview
        // starts at 436.
        page.Rect = ZelkUiKit::Stretch(tab.PageName, Win, 12, 12, 92, 70);
    }
}

// Called by Build and again by Toggle at each opening, so the captions are read anew from the
// game's texts.
void ZelkZtlUi::RefreshCaptions()
{
    Title->SetText(Caption(TitleText));
    for (const auto& tab : Tabs)
        TabButton(tab.Page)->MyNode().FindBelow<Label>(true)->SetText(Caption(tab.Text));
}

void ZelkZtlUi::BuildCard()
{
    Page& page = _pages[Pages::Card];
    page.Cells = {PanelKit::Slot(page.Rect, 0, 0)};
    page.Info = PanelKit::Label(page.Rect, "", LineSize, {}, Align::MidlineLeft, 56, -4, 300, 40, /*wrap*/ true);
    _holeList =
        Colored(ZelkUiKit::Rect("Delikler", page.Rect, TopLeft, TopRight, {0.5f, 1}, {0, -56}, {0, 212}), {0, 0, 0, 0.35f});
    Action(page.Rect, {"Delik aç", "Soket Aç"}, 0, 84, [this] { Run([] { return CardMod()->StilettoNext(); }); });
    // The hole is read when the button is pressed, not when it is built. The inner capture by
    // reference is enough because Run calls the operation before it returns.
    Action(page.Rect, {"Kak", "Yerleştir"}, 88, 84, [this] { Run([&] { return CardMod()->Embed(SelectedHole); }); });
    Action(page.Rect, {"Sök", "Kaldır"}, 176, 84, [this] { Run([&] { return CardMod()->Clear(SelectedHole); }); });
    Action(page.Rect, {"Yükselt"}, 264, 92, [this] { Run([&] { return CardMod()->UpLevel(SelectedHole, Bless); }); });
    _bless = MakeToggle(page.Rect, "Kutsama kullan (yükseltmede)", {0, 8});
    // Bless is what the upgrade request and its preview read, so a change needs a redraw.
    _bless->Changed.Add([this](bool on) {
        Bless = on;
        MarkDirty();
    });
}

// Makes the row for a hole the first time it is asked for, and from then on rewrites its colour
// and text. DrawCard asks for holes in rising order from 1, so hole n is child n - 1 of the list,
// which DrawCard counts on when it hides rows.
void ZelkZtlUi::AddHoleRow(int32_t hole, const Markup& text)
{
    constexpr Color chosen{0.55f, 0.4f, 0.15f, 0.6f}, plain{0.15f, 0.12f, 0.1f, 0.5f};
    const std::string name = Base::Format("Delik{0}", hole);
    if (!_holeList->MyNode().FindChild(name)) {
        // Rows are 24 high at a step of 26: hole 1 starts at 24 - 26 = -2 and hole 2 at -28, which
        // leaves a gap of 2.
        const Ref<Box> made =
            ZelkUiKit::Rect(name, _holeList, TopLeft, TopRight, {0.5f, 1}, {0, 24 - 26 * float(hole)}, {-6, 24});
        made->Add<Image>();
        ZelkUiKit::Text(ZelkUiKit::Stretch("Ad", made, 8, 8, 0, 0), "", LineSize, {}, Align::MidlineLeft)->SetWrap(false);
        PanelKit::UseGameFont(&made->MyNode());
        const Ref<Button> button = made->Add<Button>();
        // The colour set below marks the chosen hole, so the button must not tint the image
        // itself.
        button->SetTransition(Selectable::Transition::None);
        button->Clicked.Add([this, hole] { SelectHole(hole); });
    }
    const Ref<Node> row = _holeList->MyNode().FindChild(name);
    row->SetActive(true);
    row->Find<Image>()->SetColor(hole == SelectedHole ? chosen : plain);
    row->FindBelow<Label>(true)->SetText(ZelkUiKit::Own(Markup("{0}. delik: {1}")).With(hole, text));
}

void ZelkZtlUi::BuildCrystal()
{
    Page& page = _pages[Pages::Crystal];
    _modeCompose = Btn(page.Rect, {"Birleştirme"}, TopLeft, {0, 0}, {110, 22}, [this] { SetCrystalMode(false); });
    _modeUp = Btn(page.Rect, {"Yükseltme / Ruh dökme"}, TopLeft, {114, 0}, {170, 22}, [this] { SetCrystalMode(true); });
    for (const float x : {0, 64, 128, 204, 296})
        page.Cells.push_back(PanelKit::Slot(page.Rect, x, -40));
    Action(page.Rect, {"Birleştir"}, 0, 110, [this] { Run([] { return CryMod()->Compose(); }); });
    Action(page.Rect, {"Yükselt"}, 114, 110, [this] { Run([] { return CryMod()->UpLevel(); }); });
    Action(page.Rect, {"Ruh dök", "Büyüle"}, 228, 110, [this] { Run([] { return CryMod()->ZhuLing(); }); });
    // The action row is taken up to 228 + 110 = 338 of the page's 356, so this button goes beneath
    // it: 6 + 24 = 30 stays under the 36 of ActionRow.
    Btn(page.Rect, {"Çantaya al", "Geri"}, BottomLeft, {0, 6}, {110, ActionHeight},
        [this] { Run([] { return CryMod()->ReturnToBag(); }); });
}

void ZelkZtlUi::BuildRefine()
{
    Page& page = _pages[Pages::Refine];
    for (const float x : {0, 90, 150, 210})
        page.Cells.push_back(PanelKit::Slot(page.Rect, x, 0));
    page.Info = Info(page.Rect, -76, 120);
    Action(page.Rect, {"Arıt", "Geliştir"}, 0, 110, [this] { RunRef([] { return RefMod()->Refine(); }); });
}

void ZelkZtlUi::BuildCompound()
{
    Page& page = _pages[Pages::Compound];
    for (const float x : {0, 60, 110, 160, 210, 260, 310})
        page.Cells.push_back(PanelKit::Slot(page.Rect, x, 0));
    const Ref<Box> track =
        Colored(ZelkUiKit::Rect("Ilerleme", page.Rect, TopLeft, TopRight, TopLeft, {0, -60}, {0, 12}), {0, 0, 0, 0.6f});
    // The bar has no size of its own. DrawCompound moves its right anchor to the progress, so 0.4
    // fills 0.4 of the track.
    _cmpBar = Colored(ZelkUiKit::Rect("Dolgu", track, BottomLeft, TopLeft, MiddleLeft, {}, {}), {0.4f, 0.75f, 1, 0.9f});
    page.Info = Info(page.Rect, -80, 110);
    // Makes the click handler for either button. The flag is captured by value, since the handler
    // is called after this function has returned.
    const auto seal = [this](bool all) { return [this, all] { RunRef([all] { return RefMod()->Compound(all); }); }; };
    Action(page.Rect, {"Dönüştür", "Tek"}, 0, 110, seal(false));
    Action(page.Rect, {"Hepsini dönüştür", "Toplu"}, 114, 150, seal(true));
}

void ZelkZtlUi::BuildCheckup()
{
    Page& page = _pages[Pages::Checkup];
    page.Cells = {PanelKit::Slot(page.Rect, 0, 0)};
    page.Info = Info(page.Rect, -76, 150);
    // RepairMod() needs no check in here, because RunChk has looked and calls the operation at
    // once.
    Action(page.Rect, {"Tanımla"}, 0, 110, [this] { RunChk([] { return RepairMod()->Identify(RepairMod()->InCheckup()); }); });
    Btn(page.Rect, {"Çantaya al", "Geri"}, BottomLeft, {114, ActionRow}, {110, ActionHeight},
        [this] { RunChk([] { return RepairMod()->TakeOutOfCheckup(); }); });
}

void ZelkZtlUi::BuildDecompose()
{
    Page& page = _pages[Pages::Decompose];
    page.Cells = {PanelKit::Slot(page.Rect, 0, 0)};
    // Row by row, so product n goes to cell n: 1 to 6 above, 7 to 12 below. Further products have
    // no cell, but DrawDecompose names them in the info text.
    for (const float y : {0, -50})
        for (const float x : {60, 110, 160, 210, 260, 310})
            page.Cells.push_back(PanelKit::Slot(page.Rect, x, y));
    page.Info = Info(page.Rect, -110, 110);
    DecomposeButton = Action(page.Rect, {"Ayrıştır", "Ayır"}, 0, 110, [this] { RunRef([] { return RefMod()->Decompose(); }); });
    Btn(page.Rect, {"Çantaya al", "Geri"}, BottomLeft, {114, ActionRow}, {110, ActionHeight},
        [this] { RunRef([] { return RefMod()->TakeDecomposed(); }); });
}

}
