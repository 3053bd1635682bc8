/*
 * Dresses a preview of the player's character in wares tried on, and carries a chosen ware through
 * a confirmation box to the shop. ShowRoom must come first, since ApplyLook does nothing without a
 * preview model; TryOn and ResetRoom then change Tries and call ApplyLook again. ReleasePreview
 * hides the preview and gives it back its settings. A purchase goes from Ask, which fills _asked
 * and the box, to ConfirmBuy, which empties _asked before calling the shop.
 */
#include "UI/Trade/ZelkW5MarketUi.h"

#include "Base/Numbers.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "GameData/Items/EquipSlots.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkCharacterPreview;
using Items::ZelkEquipVisual;
using Shop::ZelkGameShop;
using ZelkUiNotify::Kind;

static constexpr const char* MarketLog = "magaza";

bool ZelkW5MarketUi::RoomShown() const { return _room->Enabled(); }

void ZelkW5MarketUi::ShowRoom()
{
    if (!_ui->client->Self)
        return;
    // The preview may be one shared through Instance, so its old settings are kept in _previewWas
    // for ReleasePreview. This runs only while no preview is held; a second run would save the
    // changed values over the old ones.
    if (!_preview) {
        _preview = ZelkCharacterPreview::Instance ? ZelkCharacterPreview::Instance
                                                  : Engine::Node::Create("W5Market_Onizleme")->Add<ZelkCharacterPreview>();
        _preview->client = _ui->client;
        _previewWas = {std::exchange(_preview->autoFromLoginUi, false), std::exchange(_preview->showOverlay, false),
                       std::exchange(_preview->spin, 0)};
    }
    if (!_preview->Show(_ui->client->SelfProfession()))
        return;
    _preview->SetYaw(_yaw);
    ApplyLook();
    RoomLight();
    _room->SetTexture(_preview->Texture());
    _room->SetEnabled(bool(_preview->Texture()));
}

void ZelkW5MarketUi::RoomLight()
{
    const Ref<Node> model = _preview->Model();
    if (!model)
        return;
    if (!_roomLight) {
        _roomLight = Node::Create("W5Market_Isik", model->Parent());    // on the stage, where the map's lights don't count
        const auto light = _roomLight->Add<Engine::Light>();
        light->Kind = Engine::Light::Kind::Point;
        light->Range = 6;
        light->Intensity = 2.5f;
        light->Color = {1, 0.97f, 0.92f};
    }
    // Moved on each call, though made once. The light stands about 2.7 units from the model's
    // origin (1.6 up, 2.2 along Z), well inside its range of 6.
    _roomLight->SetWorldPosition(model->WorldPosition() + Engine::Vec3{0, 1.6f, 2.2f});
}

void ZelkW5MarketUi::ReleasePreview()
{
    if (const Ref<Node> light = std::exchange(_roomLight, {}))
        light->Destroy();
    _room->SetEnabled(false);
    if (const auto preview = std::exchange(_preview, {})) {
        preview->Hide();
        // The order must match the one in which ShowRoom filled _previewWas.
        std::tie(preview->autoFromLoginUi, preview->showOverlay, preview->spin) = _previewWas;
    }
}

void ZelkW5MarketUi::ApplyLook()
{
    const auto dummy = _preview && _preview->Model() ? _preview->Model()->Find<ZelkEquipVisual>() : nullptr;
    if (!dummy || !_ui->client->Self)
        return;
    constexpr auto dress = int32_t(GameData::Items::DressPos::FashionBody);    // it hides the armour
    const auto own = ZelkEquipVisual::For(_ui->client->Self);
    for (int32_t slot = 0; slot < Items::ZelkPanels::EquipSlots; slot++) {
        // The body slot takes the shape of a tried fashion body. A slot with nothing tried, or
        // with an id that Get finds no item for, falls back to the player's own shape, which is
        // how a removed item disappears.
        const int32_t place = slot == Items::ZelkDressPos::Body && Tries.contains(dress) ? dress : slot;
        const auto* tried = Tries.contains(place) ? Items::ZelkItemDb::Get(Tries[place]) : nullptr;
        dummy->SetShape(slot, tried ? uint32_t(tried->ShapeId) : own->ShapeAt(slot));
    }
}

void ZelkW5MarketUi::TryOn(const std::optional<Wares>& goods)
{
    constexpr uint32_t cannotWear = 2306;
    const auto item = std::make_shared<Items::ZelkItem>();
    item->ExcelId = goods ? goods->ItemId() : 0;
    const int32_t position = GameData::Items::EquipSlots::FashionDressPos(item->ExcelId);
    if (position < 0 || !item->Def() || item->Def()->ShapeId < 0)
        return;
    if (Items::ZelkInventory::Instance && Items::ZelkInventory::Instance->WearRefusal(item, position))
        return ZelkNotice::Tell(Kind::Warning, MarketLog, cannotWear, "ES.55");
    // A second try of the same item takes it off: with nothing tried, item 500 replaces the 0 of
    // the new entry and stays; pressed again, the exchange returns 500 and the entry goes. Another
    // item for that position replaces the first.
    if (std::exchange(Tries[position], item->ExcelId) == item->ExcelId)
        Tries.erase(position);
    ApplyLook();
}

void ZelkW5MarketUi::ResetRoom()
{
    Tries.clear();
    _turn = 0;
    ApplyLook();
}

bool ZelkW5MarketUi::ConfirmOpen() const { return _asked.has_value(); }
int64_t ZelkW5MarketUi::ConfirmCount() const { return Base::ParseLong(_count->Text()).value_or(0); }
void ZelkW5MarketUi::TestSetCount(std::string_view text) { _count->SetText(text); }
void ZelkW5MarketUi::Step(int32_t by)
{
    // Clamped after the step, so − at 1 stays at 1 and + stops at MaxCount.
    _count->SetText(std::to_string(std::clamp<int64_t>(_count->Number() + by, 1, ZelkGameShop::MaxCount)));
    _count->field->SetSelection(0, INT32_MAX);
}

void ZelkW5MarketUi::Ask(const std::optional<Wares>& goods)
{
    constexpr uint32_t nothingChosen = 10875;
    if (!goods)
        return ZelkNotice::Tell(Kind::Warning, MarketLog, nothingChosen, "ES.44");
    _asked = goods;
    ZelkW5Pieces::SetDrawn(_confirmIcon, Items::ZelkItemDb::Icon(goods->ItemId(), /*equipView*/ true));
    _confirmName->SetText(ZelkUiKit::ItemName(goods->ItemId()));
    _count->SetText("1");
    _confirmPrice->SetText(std::to_string(goods->Price));
    _confirm->SetActive(true);
    _confirm->MyNode().SetLastSibling();
    ZelkW5UiFx::Open(_confirmCard);
    _count->field->Activate();
}

void ZelkW5MarketUi::CloseConfirm()
{
    _asked.reset();
    _confirm->SetActive(false);
}

void ZelkW5MarketUi::ConfirmBuy()
{
    // Goods and count are both read before CloseConfirm, which resets _asked. The count is clamped
    // before it is narrowed to 32 bits, so a huge number ends at MaxCount; unreadable text or 0
    // closes the box without a purchase.
    const std::optional<Wares> goods = _asked;
    const auto count = int32_t(std::clamp<int64_t>(ConfirmCount(), 0, ZelkGameShop::MaxCount));
    CloseConfirm();
    if (goods && count > 0 && _mall.Now())
        ZelkNotice::Tell(MarketLog, _mall.Now()->Buy(&*goods, count));
}

}
