#include "UI/Character/ZelkTitleUi.h"

#include "Base/Text.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Titles::TitleEntry;
using Titles::ZelkTitles;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

constexpr uint32_t WornTitleText = 35689, TitleText = 3042;
constexpr std::array<const char*, 2> SlotNames = {"Onur", "Ünlü"};
constexpr float TitlePitch = 26;

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color = {})
{
    const Ref<Label> label = ZelkUiKit::Text(box, text, size, color, Align::MidlineLeft);
    label->SetWrap(false);
    label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

}

ZelkTitleUi::ZelkTitleUi()
    : _titles(Systems::Running<ZelkTitles>,
              [this](ZelkTitles& titles) {
                  _asked = false;
                  return titles.Changed.Subscribe([this] { MarkDirty(); });
              }),
      _rows([this](size_t i) { return MakeRow(i); }, [](const Ref<Label>& row) { return row->Box().Parent(); })
{}

const UiPart legacyTitlePart =
    OnCanvas<ZelkTitleUi>(240, [](ZelkGameUi& ui) { ui.Titles = ZelkTitleUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkTitleUi> ZelkTitleUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    const auto ui = Hold<ZelkTitleUi>("Unvan", canvas, client);
    ui->UsePanel("UnvanPenceresi", {0.5f, 0.5f}, {-120, 40}, {400, 420});
    ui->AddTitleBar("UNVANLAR");
    ui->RefreshEvery(1);
    ui->BuildSlot(0);
    ui->BuildSlot(1);
    ui->BuildList();
    if (bag && bag->Equip)
        ui->BuildTabButton(&bag->Equip->Rect());
    return ui;
}

void ZelkTitleUi::BuildSlot(int32_t slot)
{
    const float y = 46 + 32 * float(slot);
    Line(TL("Yuva", Win, 14, y, 60, 26), Base::Format("{0}:", ZelkUiText::T(SlotNames[slot])), 14, {0.85f, 0.75f, 0.5f});
    _slots[slot] = Line(TL("Deger", Win, 80, y, 230, 26), "—", 14);
    ZelkUiKit::PlacedButton(Win, "Gizle", {TopRight, {-14, -y - 1}, {64, 24}}, [this, slot] { ClickHide(slot); })->MyNode().Name =
        Base::Format("Gizle{0}", slot);
}

void ZelkTitleUi::BuildList()
{
    Line(ZelkW5Ui::TopStrip("Ipucu", Win, 14, 14, 112, 20), "Unvan listesi (tıkla: tak)", 13, {0.7f, 0.7f, 0.7f});
    const Ref<Box> list = Stretch("Liste", Win, 12, 136, 12, 14);
    ZelkUiKit::Panel(list, {0, 0, 0, 0.35f}, false);
    list->Add<Engine::Ui::RectMask>();
    _content = ZelkW5Ui::TopStrip("Icerik", list, 0, 0, 0, 4);
    const Ref<Engine::Ui::ScrollView> scroll = list->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(_content);
    scroll->Step = 24;
}

void ZelkTitleUi::BuildTabButton(const Ref<Box>& equip)
{
    constexpr int32_t wordSheet = 18;
    const std::shared_ptr<Sprite> word = ZelkSheets::Named(wordSheet, "PIC_PLAYER_CHENGHAO");
    const std::string caption = word ? "" : std::string(Base::Trim(ZelkNoticeOut::T(TitleText), ": "));
    TabButton = ZelkUiKit::PlacedButton(equip, caption, {TopRight, {-8, 25}, {70, 23}}, [this] { Toggle(); });
    TabButton->MyNode().Name = "UnvanDugmesi";
    if (word)
        ZelkW5Ui::Img(ZelkW5Ui::R("Yazi", Box::Of(TabButton->MyNode()), {0.5f, 0.5f}, {}, word->Size()), word);
}

Ref<Label> ZelkTitleUi::MakeRow(size_t i)
{
    const Ref<Box> row = ZelkW5Ui::TopStrip(Base::Format("Satir{0}", i), _content, 4, 4, TitlePitch * float(i) + 2, 24);
    MakeClickable(row, [this, i] { ClickRow(i); });
    return Line(Stretch("Yazi", row, 8, 0, 8, 0), "", 14);
}

void ZelkTitleUi::Update()
{
    _titles.Now();
    ZelkLegacyWindow::Update();
}

void ZelkTitleUi::Toggle()
{
    ZelkLegacyWindow::Toggle();
    MarkDirty();
    ZelkTitles* const titles = _titles.Now();
    if (!Open() || !titles || (_asked && titles->ListKnown))
        return;
    _asked = !ZelkNotice::Log("unvan", titles->Request()) || _asked;
}

void ZelkTitleUi::Redraw()
{
    const ZelkTitles* const titles = _titles.Now();
    if (!titles)
        return;
    for (const int32_t slot : {0, 1}) {
        const TitleEntry* const worn = titles->SelectedEntry(slot);
        _slots[slot]->SetText(worn                     ? worn->Name()
                              : titles->SelectionKnown ? ZelkUiKit::Own(Markup("<color=#888>(boş)</color>"))
                                                       : Markup("…"));
    }

    _rows.Show(titles->List().size(), [&](const Ref<Label>& row, size_t i) {
        const TitleEntry& title = titles->List()[i];
        const bool worn = titles->Wears(title.Id);
        row->SetText((worn ? Markup("<color=#FFD84A>» </color>") : Markup())
                     + Markup("{0}  <size=80%><color=#aaa>{1} · {2}</color></size>")
                           .With(title.Name(), Kind(title), Game::ZelkTexts::Format(Left(title))));
        row->Box().Parent()->Find<Image>()->SetColor(worn ? Color{0.45f, 0.32f, 0.1f, 0.6f} : Color{0.15f, 0.12f, 0.1f, 0.6f});
    });
    Rows = int32_t(_rows.Count());
    _content->SetHeight(TitlePitch * float(Rows) + 4);
}

void ZelkTitleUi::ClickRow(size_t i)
{
    ZelkTitles* const titles = _titles.Now();
    if (!titles || i >= _rows.Count() || i >= titles->List().size())
        return;
    const int32_t id = titles->List()[i].Id;
    if (titles->Wears(id))
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "unvan", WornTitleText, "K.71");
    else
        ZelkNotice::Log("unvan", titles->Select(id));
}

void ZelkTitleUi::ClickHide(int32_t slot)
{
    if (_titles.Now())
        ZelkNotice::Log("unvan", _titles.Now()->Hide(slot));
}

std::string ZelkTitleUi::Kind(const TitleEntry& entry)
{
    if (entry.Slot() >= 0)
        return ZelkUiText::T(SlotNames[entry.Slot()]);
    return entry.Type() == Protocol::Game::TitleType::Temp ? ZelkUiText::T("Geçici") : "—";
}

std::string ZelkTitleUi::SlotText(size_t slot) const { return slot < _slots.size() ? _slots[slot]->Text() : ""; }

}
