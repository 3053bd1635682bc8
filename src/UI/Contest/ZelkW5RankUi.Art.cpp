/*
 * Turns the name of an art piece into a sprite, a word or a finished widget for the rank window.
 * One table gives each piece its sheet and rectangle and, where a word replaces the painted one, a
 * text id or key. PeSprite reads the picture from it and Word the text. The caption helpers write
 * the word and store the piece's name in a CapId beside the label, so IdOf can later tell which
 * caption a label carries whatever the language.
 */
#include "UI/Contest/ZelkW5RankUi.h"
#include "Base/Text.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using ZelkW5Ui::Th;

namespace {

/// A piece of the legacy sheets. Words that were painted into it are written instead, by a text's id or key.
struct Piece {
    std::string_view Name;
    int32_t Sheet;
    Engine::Rect At;
    // Zero means no text id. When Key is set as well, Word prefers the key.
    uint32_t Text = 0;
    const char* Key = nullptr;
};

// Looked up by name from the top, so a name entered twice would yield its first entry. Pieces
// without id and key are pictures only, and Word gives "" for them.
constexpr Piece Pe[] = {
    {"SR_tab_up", 18, {876, 182, 71, 23}},
    {"SR_tab_down", 18, {877, 230, 72, 23}},
    {"SR_tab_light", 18, {876, 254, 71, 23}},
    {"SR_PIC_TITLE_CELEBRITY", 1, {203, 175, 59, 18}, 1857},
    {"SR_PIC_TITLE_PERSON", 1, {203, 154, 64, 18}, 0, "W5.SR.CLASS"},
    {"SR_PIC_TITLE_CORPS", 1, {202, 133, 61, 18}, 3609},
    {"SR_REPUTATION_SHENGYUPAIHANG", 1, {0, 357, 50, 20}, 0, "W5.SR.PVP"},
    {"SR_PIC_XX_PINGBI", 1, {287, 197, 57, 17}, 75312},
    {"SR_PIC_XX_LINGQU", 1, {354, 197, 57, 17}, 0, "W5.SR.PRIZE"},
    {"SR_PIC_SORT_TIP", 1, {600, 162, 77, 18}, 3498},
    {"SR_Root_back2", 18, {9, 117, 108, 23}},
    {"SR_Root_back", 18, {9, 149, 109, 24}},
    {"SR_Leaf_back", 18, {880, 516, 133, 19}},
    {"SR_Item_bk", 18, {873, 516, 144, 19}},
    {"SR_Root_CJ", 3, {375, 457, 58, 16}, 0, "W5.SR.ROOT_CJ"},
    {"SR_Root_CF", 3, {437, 412, 115, 16}, 0, "W5.SR.ROOT_CF"},
    {"SR_Root_Level", 1, {285, 109, 60, 16}, 58342},
    {"SR_Root_Money", 1, {282, 131, 60, 16}, 12360},
    {"SR_Root_HuoYue", 1, {355, 115, 60, 20}, 0, "W5.SR.POPULAR"},
    {"SR_Root_ShiLi", 1, {356, 140, 30, 22}, 2132},
    {"SR_Root_ShiLi_down", 1, {356, 138, 30, 20}},
    {"SR_Leaf_ZhanShi", 1, {209, 237, 45, 14}, 7843},
    {"SR_Leaf_FaShi", 1, {211, 199, 34, 15}, 0, "W5.SR.LEAF_FASHI"},
    {"SR_Leaf_YiSheng", 1, {213, 219, 30, 16}, 7846},
    {"SR_Leaf_HuoYu", 1, {388, 372, 37, 13}, 0, "W5.SR.LEAF_HUOYU"},
    {"SR_Leaf_Vizid", 1, {384, 391, 48, 16}, 7844},
    {"SR_H_Index", 1, {452, 297, 35, 20}, 1857},
    {"SR_H_Name", 1, {506, 298, 39, 21}, 2089},
    {"SR_H_Level", 1, {558, 298, 34, 18}, 0, "W5.SR.LEVEL"},
    {"SR_H_Pro", 1, {606, 297, 44, 19}, 0, "W5.SR.CLASS"},
    {"SR_H_Chenghao", 1, {709, 299, 50, 16}, 3420},
    {"SR_H_WL", 1, {62, 302, 76, 15}, 0, "W5.SR.WL"},
    {"SR_H_Score", 1, {62, 323, 80, 15}, 0, "W5.SR.SCORE"},
    {"SR_H_Gzs", 1, {944, 89, 64, 17}, 2132},
    {"SR_H_RenQi", 1, {863, 495, 67, 17}, 0, "W5.SR.POPULAR"},
    {"SR_H_CName", 1, {941, 71, 70, 17}, 2089},
    {"SR_H_Leader", 1, {695, 180, 67, 16}, 11457},
    {"SR_H_CTime", 1, {952, 298, 65, 18}, 0, "W5.SR.CTIME"},
    {"SR_H_Repute", 1, {73, 351, 45, 15}, 0, "W5.SR.REPUTE"},
    {"SR_Pvp_Rule", 1, {0, 337, 67, 22}, 75312},
    {"SR_Pvp_Enter", 1, {0, 295, 52, 22}, 1423},
    {"SR_Pvp_Leave", 1, {5, 316, 40, 22}, 2084},
    {"SR_Rule_Title", 1, {415, 652, 112, 27}},
    {"SR_btn_OK_UP", 18, {1, 1, 77, 25}, 0, "W5.SR.OK"},
    {"SR_btn_OK_D", 18, {157, 1, 77, 25}},
    {"SR_btn_OK_Light", 18, {79, 1, 77, 25}},
    {"SR_GuanBi", 88, {527, 555, 52, 19}, 0, "W5.SR.CLOSE"},
    {"SR_Camp_Back", 83, {254, 685, 232, 132}},
    {"SR_Pojun_Up", 83, {21, 631, 84, 51}},
    {"SR_Pojun_Down", 83, {118, 631, 82, 50}},
    {"SR_Tan_Up", 83, {21, 694, 84, 50}},
    {"SR_Tan_Down", 83, {117, 692, 84, 52}},
};

// Used only while the skin is on; each button and tab state needs its own pair, or that one state
// would keep the art of the old sheet.
constexpr std::pair<std::string_view, std::string_view> Skinned[] = {{"SR_tab_up", "sekme_n"},
                                                                     {"SR_tab_light", "sekme_h"},
                                                                     {"SR_tab_down", "sekme_on"},
                                                                     {"SR_btn_OK_UP", "dugme_birincil_n"},
                                                                     {"SR_btn_OK_Light", "dugme_birincil_h"},
                                                                     {"SR_btn_OK_D", "dugme_birincil_p"}};

// The pointer leads into the constant table, so it stays valid; an unknown name gives null.
const Piece* Find(std::string_view art)
{
    const auto found = std::ranges::find(Pe, art, &Piece::Name);
    return found == std::end(Pe) ? nullptr : found;
}

// Lowers the font by half a point until the text fits or the minimum is reached. The size is set
// before each test because the measurement depends on it. From 12 with a minimum of 10 it tries
// 12, 11.5, 11 and 10.5, then settles on 10 without testing, so the text may still be too large at
// the end. A minimum off the half-point steps can be undershot by less than one step.
template <typename Fits>
void Shrink(Label& label, float size, float min, Fits fits)
{
    constexpr float Step = 0.5f;
    for (label.SetFontSize(size); size > min && !fits();)
        label.SetFontSize(size -= Step);
}

}

Markup ZelkW5RankUi::Tx(uint32_t id) { return ZelkW5Wording::Text(id, TextStretch); }

std::shared_ptr<Sprite> ZelkW5RankUi::PeSprite(std::string_view art)
{
    // The skin is asked first, so with it on these names never reach the sheet. Other names, or
    // any name with the skin off, go to the table, and an unknown one gives null.
    for (const auto& [name, inSkin] : Skinned)
        if (name == art && ZelkW5Skin::On())
            return ZelkW5Skin::S(inSkin);
    const Piece* piece = Find(art);
    return piece ? ContestTexts::Pe(piece->Sheet, art, piece->At.X, piece->At.Y, piece->At.Width, piece->At.Height) : nullptr;
}

// Gives the width on the sheet even when the skin supplies the sprite: 71 for "SR_tab_up", and 0
// for an unknown name.
float ZelkW5RankUi::ArtWidth(std::string_view art) { return Find(art) ? Find(art)->At.Width : 0; }

std::string ZelkW5RankUi::Word(std::string_view art)
{
    const Piece* piece = Find(art);
    // The order matters: "SR_H_Pro" has a key and is looked up by it, "SR_H_Name" has no key and
    // uses id 2089, and "SR_Rule_Title" has neither and gives "".
    return !piece ? "" : piece->Key ? ZelkUiText::T(piece->Key) : piece->Text ? Tx(piece->Text).Shown() : "";
}

void ZelkW5RankUi::SetId(const Ref<UI::Label>& label, std::string_view art) { label->MyNode().Get<CapId>()->pe = art; }

std::string ZelkW5RankUi::IdOf(const Ref<UI::Label>& label)
{
    const Ref<CapId> id = label ? label->MyNode().Find<CapId>() : nullptr;
    return id ? id->pe : "";
}

// Changes text and stored name together, so IdOf keeps matching what is displayed; Redraw relies
// on this when it swaps the arena's enter and leave captions. An empty label is passed over.
void ZelkW5RankUi::SetCaption(const Ref<UI::Label>& label, std::string_view art)
{
    if (!label)
        return;
    label->SetText(Word(art));
    SetId(label, art);
}

// Compares the width the text wants with the width of the box, so the text has to be set and the
// box placed beforehand.
void ZelkW5RankUi::FitLine(const Ref<UI::Label>& label, float size, float min)
{
    Shrink(*label, size, min, [&] { return label->PreferredWidth() <= label->Box().Width(); });
}

// The height is measured at the box's own width, so line breaks count; a smaller font helps both
// by lower lines and by fewer of them.
void ZelkW5RankUi::FitBlock(const Ref<UI::Label>& label, float size, float min)
{
    Shrink(*label, size, min, [&] { return label->PreferredHeight(label->Box().Width()) <= label->Box().Height(); });
}

Ref<Label> ZelkW5RankUi::CapText(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at, std::string_view art,
                                 TextLook look)
{
    // Overrides whatever minimum the caller put into the look, so captions made here share one
    // lower limit.
    look.minSize = M::MinText;
    const Ref<UI::Label> label = Caption(parent, name, at, "", look);
    SetCaption(label, art);
    return label;
}

// The caller chooses only the corner; the size is fixed by BtnW and BtnH. The stored name goes on
// the button's label, not on the button, which is where IdOf looks.
Ref<ZelkW5Button> ZelkW5RankUi::CapButton(const Ref<UI::Box>& parent, std::string_view name, Vec2 at, std::string_view art,
                                          std::function<void()> click, bool primary)
{
    const auto kind = primary ? ZelkW5Button::Kind::Primary : ZelkW5Button::Kind::Ghost;
    const auto button =
        ZelkW5Pieces::ButtonAt(parent, name, {at.X, at.Y, M::BtnW, M::BtnH}, Word(art), std::move(click), {.kind = kind});
    SetId(button->label, art);
    return button;
}

// Carries a picture instead of a word, so no name is stored for it. The logo keeps its proportions
// within a margin of 3 on each side.
Ref<ZelkW5Button> ZelkW5RankUi::LogoButton(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at,
                                           std::string_view art, std::function<void()> click)
{
    const auto button = ZelkW5Pieces::ButtonAt(parent, name, at, "", std::move(click));
    Drawn(ZelkW5Ui::Stretch("Logo", button->Rect(), 3, 3, 3, 3), PeSprite(art))->SetKeepsAspect(true);
    return button;
}

Ref<Image> ZelkW5RankUi::Pic(const Ref<UI::Box>& parent, std::string_view name, std::string_view art, const Engine::Rect& at)
{
    return Drawn(Area(parent, name, at), PeSprite(art));
}

// Makes a new area with a thin line and a dark filling, whereas Frame only draws four edges on a
// box that already exists.
Ref<Image> ZelkW5RankUi::Plate(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at)
{
    return Framed(Area(parent, name, at), Th().line.WithAlpha(0.6f), {0, 0, 0, M::PlateAlpha});
}

void ZelkW5RankUi::Frame(const Ref<UI::Box>& rect)
{
    ZelkW5Ui::Edges(rect, Th().line.WithAlpha(0.9f), 1, {"KenarU", "KenarA", "KenarL", "KenarR"});
}

}
