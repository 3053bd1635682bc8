/*
 * Builds the trade window out of its layout and adds the boxes that the layout lacks. Build places
 * the layout, then Wire finds its buttons and labels by name and fills both grids with cells, and
 * BuildBoxes makes the boxes for requests, money and points. What the player presses ends in the
 * methods of ZelkTradeUi, which pass it on to the trade. The order in Build matters, because the
 * later steps use Win and the font is set on all that was built before.
 */
#include "UI/Trade/ZelkTradeUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkTrade;
using ZelkW5Ui::TL;

namespace {

constexpr uint32_t OkText = 1333, CancelText = 1334, MoneyTitle = 2327, PointTitle = 25603;

// The box starts hidden and is shown later by its owner. Without a cancel action, the second
// button just hides it; an action that is given has to see to the hiding itself, as AnswerAsk does
// through ShowAsk.
Ref<Box> AddBox(const char* name, const Ref<Box>& root, Vec2 size, std::function<void()> ok, std::function<void()> cancel = {})
{
    const Ref<Box> box = ZelkW5Ui::R(name, root, {0.5f, 0.5f}, {}, size);
    ZelkUiKit::Panel(box, ZelkUiKit::PanelColor, /*frame*/ true);
    // The button's node gets this name so that it can be found again; BuildBoxes looks for "Tamam"
    // to change how it takes presses.
    const auto add = [&](const char* button, uint32_t text, float x, std::function<void()> action) {
        ZelkUiKit::PlacedButton(box, ZelkNoticeOut::T(text), {{0.5f, 0}, {x, 8}, {77, 23}}, std::move(action))->MyNode().Name =
            button;
    };
    add("Tamam", OkText, -66, std::move(ok));
    add("Iptal", CancelText, 66, cancel ? cancel : [box] { box->SetActive(false); });
    box->SetActive(false);
    return box;
}

void AddTitle(const Ref<Box>& box, uint32_t text)
{
    ZelkUiKit::Text(ZelkW5Ui::TopStrip("Baslik", box, 20, 20, 8, 20), ZelkW5Wording::Text(text), 14, {}, Align::Center);
}

// The submitted text is ignored, because the confirm methods read the fields themselves; the money
// box needs all three at once. A press selects the old number, so that typing replaces it.
Ref<InputField> AddField(const Ref<Box>& at, int digits, std::function<void()> submit)
{
    const Ref<InputField> field = ZelkW5Input::Create(at, "", /*numeric*/ true)->field;
    field->CharacterLimit = digits;
    field->SelectsAllOnPress = true;
    field->TextLabel()->SetAlign(Align::MidlineRight);
    field->Submit.Add([submit](const std::string&) { submit(); });
    return field;
}

}

const UiPart legacyTradePart =
    OnCanvas<ZelkTradeUi>(150, [](ZelkGameUi& ui) { ui.Trade = ZelkTradeUi::Build(ui.canvas, ui.client, ui.Items); });

Ref<ZelkTradeUi> ZelkTradeUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag)
{
    // Without the layout nothing is built, Instance is not set here and ui.Trade stays empty.
    if (!ZelkLayouts::Exists("PlayerTradeDlg"))
        return {};
    const Ref<Box> root = ZelkW5Ui::Stretch("TicaretPenceresi", &canvas->Box());
    const Ref<ZelkTradeUi> ui = Instance = root->Add<ZelkTradeUi>();
    ui->_client = client;
    ui->_bag = bag;
    // The trade asks for the own level and points through these two static functions. The level is
    // 0 as long as there is no client or no combat.
    ZelkTrade::OwnLevel = [client] { return client && client->combat ? client->combat->Level : 0; };
    ZelkTrade::PointBalance = &Shop::ZelkGameShop::OwnPoints;
    ui->Win = ZelkLayouts::Place(root, "PlayerTradeDlg", {1, 0.5f}, {-460, 40});
    ui->Wire();
    ui->BuildBoxes();
    // Comes after Wire and BuildBoxes, so that the texts they made under the root are there to be
    // changed.
    ZelkPanelWindowKit::UseGameFont(&root->MyNode());
    // Only Win is hidden, not the root. The boxes hang on the root, so a request can be shown
    // while the trade window is closed.
    ui->Win->MyNode().SetActive(false);
    return ui;
}

void ZelkTradeUi::Wire()
{
    // The names have to match those in the layout. An entry without an action belongs to the
    // partner's side: its button is kept in Buttons but cannot be pressed.
    const std::pair<const char*, std::function<void()>> actions[] = {{"btnClose", [this] { Try(&ZelkTrade::Cancel); }},
                                                                     {"btnSelfMoney", [this] { OpenMoney(); }},
                                                                     {"bn_mytongbao", [this] { OpenPoint(); }},
                                                                     {"btnSelfLock", [this] { ToggleLock(); }},
                                                                     {"btnSelfOk", [this] { ToggleConfirm(); }},
                                                                     {"BTNBARGAINERMONEY", {}},
                                                                     {"BN_OTHERTONGBAO", {}},
                                                                     {"BTNBARGAINERLOCK", {}},
                                                                     {"btnBargainerOk", {}}};
    for (const auto& [name, action] : actions) {
        Buttons[name] = Win->Button(name);
        Buttons[name]->SetInteractable(bool(action));
        if (action)
            Buttons[name]->Clicked.Add(action);
    }
    for (const char* const toggle : {"btnSelfLock", "btnSelfOk"})
        Buttons[toggle]->MyNode().Add<Engine::Ui::FirstPressOnly>();    // a double click would take it back
    // Must follow the loop, which has just enabled this button because it has an action.
    Buttons["bn_mytongbao"]->SetInteractable(PointsEnabled);
    MyNameLabel = Win->Text("labelSelfName");
    PeerNameLabel = Win->Text("labelBargainerName");
    MyPointLabel = Win->Text("labelSelfPoint");
    PeerPointLabel = Win->Text("labelBargainerPoint");
    MyMoneyLabels = {Win->Text("jin_MenoyNum_Self"), Win->Text("yin_MenoyNum_Self"), Win->Text("tong_MenoyNum_Self")};
    PeerMoneyLabels = {Win->Text("jin_MenoyNum_Other"), Win->Text("yin_MenoyNum_Other"), Win->Text("tong_MenoyNum_Other")};

    using namespace Protocol::Game::TradeLimits;
    // The first MaxItems cells are the player's own, the rest the partner's. Were there 20 for
    // each in rows of 5, index 27 would be the partner's cell in column 2, row 1. The column is
    // taken from the full index, so the partner's grid starts at column 0 only if MaxItems is a
    // multiple of GridWidth.
    for (int32_t i = 0; i < 2 * MaxItems; i++) {
        const bool mine = i < MaxItems;
        const int32_t x = i % GridWidth, y = i % MaxItems / GridWidth;
        const auto cell =
            Box::Create(Base::Format("T{0}_{1}", x, y), Win->Get(mine ? "gridSelf" : "gridBargainer"))->Add<ZelkTradeCell>();
        std::tie(cell->x, cell->y, cell->mine) = std::tie(x, y, mine);
        cell->Place({float(x), float(y)}, Cell, 0.01f);
        cell->TipsFrom(_bag);
        // Only own cells react to a click. The item is read at the click, so it is the one the
        // cell holds then.
        if (mine)
            cell->clicked = [this, cell](bool) { Remove(cell->item); };
        Cells.push_back(cell);
    }
}

// Runs after Win is set, as the coin pictures come from the layout. The root carries the boxes,
// beside Win and not inside it.
void ZelkTradeUi::BuildBoxes()
{
    const Ref<Box> root = Box::Of(MyNode());
    // Both buttons answer the request at the front of the queue; ShowAsk then hides the box or
    // shows the next question.
    AskRect = AddBox("TicaretIstegi", root, {320, 103}, [this] { AnswerAsk(true); }, [this] { AnswerAsk(false); });
    ZelkW5Ui::Place(AskRect, {0.5f, 0}, {0.5f, 1}, {0, 330});
    AskRect->MyNode().FindDeep("Tamam")->Add<Engine::Ui::FirstPressOnly>();    // else the next one's question is answered unread
    _askText = ZelkUiKit::Text(ZelkW5Ui::TopStrip("Metin", AskRect, 20, 20, 11, 52), "", 15, {}, Align::Center);

    MoneyBoxRect = AddBox("ParaKutusu", root, {320, ZelkMobileHud::Wanted() ? 116.0f : 102}, [this] { MoneyOk(); });
    AddTitle(MoneyBoxRect, MoneyTitle);
    constexpr struct {
        const char *Name, *Coin;
        float X, Width;
        int Digits;
    } coins[] = {
        {"Altin", "jin_coin_Self", 30, 70, 4}, {"Gumus", "yin_coin_Self", 140, 40, 2}, {"Bakir", "tong_coin_Self", 220, 40, 2}};
    // The order gold, silver, copper is the one in which MoneyBoxValue reads the fields, and 4, 2
    // and 2 digits fit its limits of 9999, 99 and 99. Each coin picture stands 4 to the right of
    // its field: the first at 30 + 70 + 4 = 104.
    for (size_t i = 0; const auto& coin : coins) {
        MoneyBoxFields[i++] =
            AddField(TL(coin.Name, MoneyBoxRect, coin.X, 36, coin.Width, 24), coin.Digits, [this] { MoneyOk(); });
        ZelkW5Ui::Img(TL("Sikke", MoneyBoxRect, coin.X + coin.Width + 4, 41, 14, 14), Win->SpriteOf(coin.Coin));
    }

    PointBoxRect = AddBox("PuanKutusu", root, {305, 102}, [this] { PointOk(); });
    AddTitle(PointBoxRect, PointTitle);
    // Four digits allow at most 9999 points to be typed.
    PointBoxField = AddField(TL("Alan", PointBoxRect, 106, 36, 93, 24), 4, [this] { PointOk(); });
    // Esc hides the box without passing on what was typed, and the true after the comma reports
    // the key as used. The request box is not registered here, so hiding it this way cannot leave
    // a request unanswered.
    for (const Ref<Box>& box : {MoneyBoxRect, PointBoxRect})    // before their fields, which are typed into at once
        ZelkW5Esc::Register(
            box, ZelkW5Esc::Modal, [box] { return box->MyNode().Active(); }, [box] { return box->SetActive(false), true; });
}

}
