/*
 * Shows two professions side by side, opens a page about the picked one and asks the pharmacy to
 * learn it. Two followers feed it: a request from the script panels calls Show, and the pharmacy's
 * result reaches OnProSelectResult. From there Reset shows the list, Pick swaps it for the page
 * and Learn sends the choice. The list and the page fill the same area, so one is active at a
 * time, and Pro holds what was picked until the next Reset.
 */
#include "UI/Forge/ZelkW5ProSelectUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Craft::ZelkPharmacy;
using namespace ZelkW5Pieces;
namespace Kit = ZelkW5KitYapi;

namespace {

const UiPart proSelectPart = OnOwnRoot<ZelkW5ProSelectUi>("W5MeslekSecimi");

// With a Size of 540 by 330, PageW is 540 - 32 = 508 and ColumnW is (508 - 16) / 2 = 246.
constexpr float Edge = 16, PageW = ZelkW5ProSelectUi::Size.X - 2 * Edge, ColumnW = (PageW - Edge) / 2;
float PageTop() { return Kit::HeaderH() + Kit::Pad; }
float PageH() { return ZelkW5ProSelectUi::Size.Y - PageTop() - Edge; }

}

// Each follower gets a way to find its object and a function that subscribes to it and returns the
// subscription.
ZelkW5ProSelectUi::ZelkW5ProSelectUi()
    : _panels(Systems::Running<Game::ZelkScriptPanels>,
              [this](Game::ZelkScriptPanels& panels) { return panels.ProSelectRequested.Subscribe([this] { Show(); }); }),
      _pharmacy(ZelkPharmacyUi::Pharmacy, [this](ZelkPharmacy& pharmacy) {
          return pharmacy.ProSelectResult.Subscribe(
              [this](int32_t code, const std::string& text) { OnProSelectResult(code, text); });
      })
{}

std::string ZelkW5ProSelectUi::ProName(uint8_t pro)
{
    // NameKey has two entries, so 0 and 1 are looked up, and any higher number gives an empty
    // string instead of reading past the table.
    return pro < std::size(NameKey) ? ZelkPharmacy::Text(NameKey[pro], "") : "";
}

// ---- layout

void ZelkW5ProSelectUi::Build()
{
    _w = Kit::Window(Scaled, "MaterialComposeProSelDlg", Size, {0.5f, 0.5f}, {0.5f, 0.5f});
    Kit::Header(_w, ZelkW5Ui::Up(ZelkW5Wording::Text(TitleText).Shown()), "CLOSE_BTN")->Clicked.Add([this] { Hide(); });
    _list = ZelkW5Ui::Stretch("Liste", WindowRect(), Edge, PageTop(), Edge, Edge);
    BuildColumn(ProGuiShou);
    BuildColumn(ProHuaTuo);
    BuildDetail();
    // Reset needs both the list and the page, so it comes after BuildDetail. The window then stays
    // hidden until Show.
    Reset();
    Hide();
    KeepDressed();
    CloseOnEscape([this] { return Shown(); }, [this] { Hide(); });
    Base::Log::Info("[W5-MESLEK] kuruldu");
}

void ZelkW5ProSelectUi::BuildColumn(uint8_t pro)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const std::string name = pro == ProGuiShou ? "ZHUYU" : "LIANDAN";
    // The profession's number is also its column: 0 starts at x 0, and 1 at 246 + 16 = 262, which
    // ends at 508, exactly PageW.
    const Ref<Box> column = Area(_list, name, {float(pro) * (ColumnW + Edge), 0, ColumnW, PageH()});
    Framed(column, look.line, look.inkSolid);
    Caption(Area(column, "Ad", {12, 40, ColumnW - 24, 60}), ProName(pro),
            {.size = 20, .color = look.goldHi, .bold = true, .align = Align::Center, .wraps = true});
    if (constexpr float side = 72; ZelkW5Skin::On())
        ZelkW5Skin::Icon(column, pro == ProGuiShou ? "yildiz" : "damla", (ColumnW - side) / 2, 112, side, ZelkW5Skin::GoldLo);
    _pick[pro] = ZelkW5Button::Create(column, name + "_BTN", ZelkW5Wording::Text(PickText).Shown(), ZelkW5Button::Kind::Primary,
                                      [this, pro] { Pick(pro); });
    // Capped at 246 - 24 = 222, so that a long caption still leaves 12 free on either side of the
    // button.
    const float width = std::min(ColumnW - 24, Kit::CommonWidth({_pick[pro]}));
    ZelkW5Ui::PlaceTL(_pick[pro]->Rect(), (ColumnW - width) / 2, PageH() - Kit::BtnH - 24, width, Kit::BtnH);
}

void ZelkW5ProSelectUi::BuildDetail()
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Laid over the very area of the list, which is why Reset and Pick switch the two together.
    _detail = ZelkW5Ui::Stretch("Ayrinti", WindowRect(), Edge, PageTop(), Edge, Edge);
    _name = Caption(Area(_detail, "NAME_LABLE", {4, 0, PageW - 8, 30}), "", {.size = 18, .color = look.goldHi, .bold = true});
    // The text starts at 38 and ends one Edge above the row of buttons. What doesn't fit is cut,
    // so it can't run over them.
    _text = Caption(_detail, "DETAIL_1", {4, 38, PageW - 8, PageH() - 38 - Kit::BtnH - Edge}, "",
                    {.size = look.sizeBody, .color = look.txt, .align = Align::TopLeft, .wraps = true});
    _text->SetOverflow(Engine::Ui::Overflow::Cut);
    // The order matters: Pick and LearnCaption take the learn button as _choices[0].
    _choices = Kit::Buttons(_detail, {{"STUDY_BTN", ZelkW5Wording::Text(LearnText[0]).Shown(), [this] { Learn(); }, Kit::Primary},
                                      {"BACK_BTN", ZelkW5Wording::Text(BackText).Shown(), [this] { Reset(); }}});
}

// ---- behaviour

void ZelkW5ProSelectUi::Update()
{
    // Both are asked in a hidden window too, since the request that shows it arrives through
    // _panels.
    _panels.Now();
    _pharmacy.Now();
    // A missing client counts as being out of the world, so the window doesn't outlast the
    // character's stay there.
    if (Shown() && !(Ui->client && Ui->client->InTheWorld()))
        Hide();
    if (!Shown())
        Engine::Rest();
}

void ZelkW5ProSelectUi::Destroyed()
{
    _panels.Leave();
    _pharmacy.Leave();
}

void ZelkW5ProSelectUi::Show()
{
    // Comes first, so that a reopened window starts at the list and not at the page picked last
    // time.
    Reset();
    WindowRect()->SetPosition({});
    WindowRect()->SetActive(true);
    _w->MyNode().SetLastSibling();
}

void ZelkW5ProSelectUi::Hide() { WindowRect()->SetActive(false); }

void ZelkW5ProSelectUi::Reset()
{
    Pro = ProNone;
    _list->SetActive(true);
    _detail->SetActive(false);
}

void ZelkW5ProSelectUi::Pick(uint8_t pro)
{
    // Of the two, ProGuiShou alone gets as far as the page. ProHuaTuo brings up a notice and
    // leaves the list as it is, and any other number changes nothing.
    if (pro == ProHuaTuo)
        ZelkNotice::Tell(ZelkNotice::Kind::Modal, "uretim", ClosedText, "P1-9");
    if (pro != ProGuiShou)
        return;
    Pro = pro;
    _list->SetActive(false);
    _detail->SetActive(true);
    _name->SetText(ProName(pro));
    _text->SetText(ZelkW5Wording::Text(DetailText[pro]));
    _choices[0]->label->SetText(ZelkW5Ui::Up(ZelkW5Wording::Text(LearnText[pro]).Shown()));
    // The learn caption has just changed, and its width with it, so the row is laid out again.
    Kit::EvenRow(PageW, PageH() - Kit::BtnH, _choices);
}

void ZelkW5ProSelectUi::Learn()
{
    // A number above ProHuaTuo is neither profession, and is neither counted nor sent.
    if (Pro > ProHuaTuo)
        return;
    // Counts the attempt before it is known whether there is a pharmacy to take it.
    Sent++;
    if (SendOverride)
        SendOverride(Pro);
    else if (ZelkPharmacy* const pharmacy = _pharmacy.Now())
        pharmacy->SelectPro(Pro);
}

void ZelkW5ProSelectUi::OnProSelectResult(int32_t code, const std::string&)
{
    // These two codes end the matter. After any other the window stays open, and Learn can be
    // pressed again.
    if (code == ZelkPharmacy::ProLearned || code == ZelkPharmacy::ProTaken)
        Hide();
}

Ref<Box> ZelkW5ProSelectUi::WindowRect() const { return _w ? &_w->Rect() : nullptr; }
std::string ZelkW5ProSelectUi::LearnCaption() const { return _choices[0]->label->ShownText(); }
std::string ZelkW5ProSelectUi::PickCaption(int32_t i) const { return _pick.at(size_t(i))->label->ShownText(); }

}
