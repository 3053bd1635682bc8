/*
 * Builds the legacy skill window from a stored layout and makes the rows of its skill list. Build
 * loads the layout, then BuildWin hides controls, connects the buttons and keeps the labels that
 * are filled later, and BuildList turns one control into a scrolling list. BuildRow adds a skill
 * to that list, so it needs the content box made by BuildList. The window also registers its menu
 * entry and key here.
 */
#include "UI/Character/ZelkSkillUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/SkillTexts.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

constexpr const char* Unused[] = {"sub2_1",      "sub3_1",      "sub2_name",  "sub2_rank",  "sub3_name",   "sub3_rank",
                                  "SkillLevel1", "SkillLevel2", "sub2_Icon",  "sub3_Icon",  "study1",      "study2",
                                  "book2_1",     "skillList2",  "skillList3", "skillList4", "GOODSSCROLL", "SkillLevel0"};

const PlayerAction skillsAction({.Place = 120,
                                 .Menu = ActionMenu::Main,
                                 .Name = "BN_FUNC_3",
                                 .Key = "SKILL1",
                                 .Usual = Engine::Key::K,
                                 .Listed = KeyHeading::Windows,
                                 .Text = "W5.TIP.SKILLS",
                                 .GameText = 4955,
                                 .Do =
                                     [](ZelkGameUi& ui) {
                                         // An open window can be closed this way even by a dead
                                         // player, since DeadRefused is asked only when the window
                                         // would open.
                                         if (ui.Skills && (ui.Skills->Open() || !ZelkWindowKinds::DeadRefused(ui.client)))
                                             ui.Skills->Toggle();
                                     },
                                 .ByKey =
                                     [](ZelkGameUi& ui) {
                                         // The key asks DeadRefused in both cases, so while it
                                         // refuses, the key does not close an open window either.
                                         if (ui.Skills && !ZelkWindowKinds::DeadRefused(ui.client))
                                             ui.Skills->Toggle();
                                     }});

}

const UiPart legacySkillPart =
    OnCanvas<ZelkSkillUi>(100, [](ZelkGameUi& ui) { ui.Skills = ZelkSkillUi::Build(ui.canvas, ui.client); });

Ref<ZelkSkillUi> ZelkSkillUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // Without the layout there is no window, and ui.Skills stays empty. That is why both actions
    // above test it first.
    if (!ZelkLayouts::Exists("NUI_SKILL"))
        return {};
    const Ref<ZelkSkillUi> ui = Hold<ZelkSkillUi>("BeceriPenceresi", canvas, client);
    ui->CanvasRoot = &canvas->Box();
    // Has to come before BuildWin, which reaches its controls through Layout.
    ui->UseLayout("NUI_SKILL", {0.5f, 0.5f}, {160, 20});
    ui->BuildWin();
    ui->Wire(ZelkUiText::T("W5.TIP.SKILLS"));
    return ui;
}

void ZelkSkillUi::BuildWin()
{
    for (const char* control : Unused)
        Layout->Show(control, false);
    Layout->Place("BN_CLOSE", 628, 12);
    ZelkLayouts::OnClick(Layout, "RB_BASE_SKILL", [this] { ShowPage(0); });
    ZelkLayouts::OnClick(Layout, "RB_ADVANCE_SKILL_1", [this] { ShowPage(1); });
    ZelkLayouts::OnClick(Layout, "study0", [this] { LearnSelected(); });
    BuildList();

    if (const Ref<Box> icon = Layout->Get("sub1_Icon")) {
        _subIcon = icon->MyNode().Get<Image>();
        _subIcon->SetKeepsAspect(true);
        _subIcon->PointerTarget = false;
    }
    // Shows the control, empties its text and returns the label for later use. The result is empty
    // if the layout has no such text, so it must be tested before use, as is done for _desc below.
    const auto label = [this](const char* control, float size, Align align, const Color& color = {}) {
        Layout->Show(control, true);
        const Ref<Label> text = ZelkLayouts::SetText(Layout, control, "", size);
        if (text) {
            text->SetAlign(align);
            text->SetColor(color);
        }
        return text;
    };
    Layout->Place("skill_Name", 276, 304, 290, 17);
    Layout->Place("skill_ShuoMing1", 278, 334, 292, 96);
    _subName = label("sub1_name", 13, Align::MidlineLeft);
    _subRank = label("sub1_rank", 11, Align::MidlineLeft);
    _name = label("skill_Name", 14, Align::MidlineLeft);
    // The description wraps within the 292 by 96 box placed above, and what does not fit is cut
    // off.
    if ((_desc = label("skill_ShuoMing1", 12, Align::TopLeft))) {
        _desc->SetWrap(true);
        _desc->SetOverflow(Engine::Ui::Overflow::Cut);
    }
    const auto value = [&](const char* control) { return label(control, 11, Align::MidlineRight, Color::Of(246, 200, 0)); };
    _exp = value("Exper_Num");
    _coins = {value("Jin_Num"), value("Yin_Num"), value("Tong_NUm")};
}

void ZelkSkillUi::BuildList()
{
    const Ref<Box> list = Layout->Get("skillList1");
    // Without this control _content stays empty, and there is nothing to hang rows on.
    if (!list)
        return;
    list->SetActive(true);
    if (const Ref<Label> text = list->MyNode().Find<Label>())
        text->DestroyNow();
    const Ref<Image> ground = list->MyNode().Get<Image>();
    // Almost invisible, but still an image that can take the pointer, so the list also reacts
    // between its rows.
    ground->SetColor({0, 0, 0, 0.01f});
    ground->PointerTarget = true;
    list->Add<Engine::Ui::RectMask>();
    _content = Box::Create("Icerik", list, {{0, 1}, {1, 1}, {0, 1}, {}, {}});
    const auto scroll = list->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(_content);
    // One step of scrolling moves the list by one row.
    scroll->Step = RowH;
}

Ref<ZelkSkillRow> ZelkSkillUi::BuildRow(const Skills::ZelkSkillSlot& slot, size_t position)
{
    // The slot's index names the row and is what a click refers to, while position only decides
    // its height in the list. The two differ as soon as the list leaves out a slot. Two units stay
    // free below each row.
    const Ref<Box> box =
        ZelkW5Ui::TopStrip(Base::Format("Satir{0}", slot.Index), _content, 0, 0, RowH * float(position), RowH - 2);
    const Ref<ZelkSkillRow> row = box->Add<ZelkSkillRow>();
    row->owner = this;
    row->slot = slot.Index;
    row->selBg = box->Add<Image>();
    row->icon = ZelkW5Ui::Img(ZelkW5Ui::TL("Simge", box, 4, 2, 40, 40), Color());
    // The level is kept at 0 or above, so an unlearned skill shows the picture of its first level.
    ZelkSkillRow::ShowIcon(*row->icon, slot.SkillId, std::max(slot.Level, 0), slot.Learned());
    row->name = ZelkUiKit::Text(ZelkW5Ui::TopStrip("Ad", box, 50, 30, 4, 18), slot.Name(), 13,
                                slot.Learned() ? ZelkUiKit::OptionColor : Color::Of(170, 170, 170), Align::MidlineLeft);
    row->level =
        ZelkUiKit::Text(ZelkW5Ui::TopStrip("Seviye", box, 50, 30, 24, 16), slot.Learned() ? LevelNumber(slot.DisplayLevel()) : "",
                        11, {0.85f, 0.85f, 0.80f}, Align::MidlineLeft);
    // A learned skill gets the button until its highest level, an unlearned one once the player's
    // level reaches needLevel: at level 25 a skill for level 30 has none. Money and experience are
    // not looked at. An unlearned slot must come with a Row. The choice is made when the row is
    // built, so a new level shows only in rows built afterwards.
    if (slot.Learned() ? slot.DisplayLevel() < slot.MaxLevel() : SkillTexts::Means::Now().Level >= slot.Row->needLevel)
        row->learn = BuildLearnButton(box, slot.Index);
    return row;
}

Ref<Button> ZelkSkillUi::BuildLearnButton(const Ref<Box>& row, int32_t slot)
{
    const Ref<Box> box = ZelkW5Ui::R("Ogren", row, {1, 0.5f}, {-6, 0}, {20, 20}, {1, 0.5f});
    const Ref<Image> face = box->Add<Image>();
    const Ref<Button> button = box->Add<Button>();
    button->SetTarget(face);
    button->Clicked.Add([this, slot] {
        // Select comes first because LearnSelected works on the selected skill, which may be
        // another row's.
        Select(slot);
        LearnSelected();
    });

    const Ref<Node> control = ZelkLayouts::Control("NUI_SKILL_ITEM", "BN_ADD_SKILL_0");
    const Ref<Button> model = control ? control->Find<Button>() : nullptr;
    // The layout's look is used only if both its button and its picture are found, as the pictures
    // for the button's states come from that model. Otherwise the button is a plain coloured box
    // with a plus sign.
    if (const auto picture = model ? ZelkLayouts::SpriteOf("NUI_SKILL_ITEM", "BN_ADD_SKILL_0") : nullptr) {
        face->SetSprite(picture);
        button->SetPictures(model->Pictures());
    } else {
        face->SetColor(Color::Of(74, 46, 20, 240));
        ZelkUiKit::Text(ZelkW5Ui::Stretch("Yazi", box), "+", 18, Color::Of(156, 240, 106), Align::Center)->SetBold(true);
    }
    return button;
}

}
