/*
 * Puts a cursed item and holy water into the two cells of a panel, asks the server to lift the
 * curse and reports how the level changed. AutoPut and Put choose or check a cell and hand over to
 * PutAt. Undo notes the level and the item before sending, and Finish compares them with the state
 * when the answer arrives. Separately, OnPanel watches the levels of items in the panels it is
 * told about and raises CurseChanged. In the placing methods, an empty Refusal means success.
 */
#include "Features/Forge/ZelkCurse.h"

#include "Base/Bytes.h"
#include "Base/Refusal.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkZtlParams.h"
#include "Game/Modules/Requests.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Curse {

using Base::Format;
using Base::Refusal;
using Engine::Ui::Markup;
using namespace Protocol::Game::FmiCmd;
namespace Texts = Game::ZelkTexts;

bool ZelkCurseResult::Success() const { return Code == Protocol::Game::CurseMessages::Success; }

// Success is judged by Code and the client's error note by Data, so one result can carry both.
std::string ZelkCurseResult::ToString() const
{
    return Format("13202 {{{0}}} + {1}: lanet {2} → {3} (ERID {4}){5}", Code, int32_t(Data), Before, After, Erid,
                  ClientSeesError() ? " [istemci hata sesi 321]" : "");
}

ZelkCurse::ZelkCurse(Systems::ZelkLink& link) : ZelkPanelService(link, "lanet", "lanet kaldırma", Panel, CloseKind) {}

// An item without raw data counts as free of curses, like a null one.
int32_t ZelkCurse::LevelOf(const ItemPtr& item) { return item && item->Raw ? item->Raw->CurseLevel : 0; }
// Each level takes a tenth: level 3 leaves 0.7, level 10 and above leave 0. The outer max keeps
// float rounding from going below zero.
float ZelkCurse::Factor(int32_t level) { return std::max(0.0f, 1 - 0.1f * float(std::clamp(level, 0, MaxLevel))); }
bool ZelkCurse::IsEquipment(int32_t id) { return Ztl::ZelkZtlParams::EquipType(id) != -1; }
std::string ZelkCurse::ConfirmText() { return Texts::ByKey("MISC_CHENGXU_XIESI_916_2568"); }
std::string ZelkCurse::TipText() { return Texts::ByKey("MISC_CHENGXU_XIESI_923_2575"); }

std::optional<Markup> ZelkCurse::TooltipLine(const ItemPtr& item)
{
    const int32_t level = LevelOf(item);
    if (level == 0)
        return std::nullopt;
    // A text with %d gets the level in its place; one without it gets the level appended, as in
    // "text +3".
    const std::string pattern = Texts::ByKey("MISC_CHENGXU_XIESI_614_2266");
    const std::string line = pattern.find("%d") != std::string::npos ? Base::Replace(pattern, "%d", std::to_string(level))
                                                                     : Format("{0} +{1}", pattern, level);
    return Markup("<color=#FF0000>{0}</color>").With(line);
}

Refusal ZelkCurse::CanPut(const ItemPtr& item) const { return !Link.InWorld ? "oyunda değil" : !item ? "eşya yok" : ""; }

// The item picks its own cell: holy water goes to the water cell, a cursed item to the equipment
// cell. Anything else raises the message box and comes back as a quiet refusal, since the player
// has already been told.
Refusal ZelkCurse::AutoPut(const ItemPtr& item)
{
    if (Refusal no = CanPut(item))
        return no;
    if (item->ExcelId == WaterId || LevelOf(item) > 0)
        return PutAt(item, item->ExcelId == WaterId ? WaterCell : EquipCell);
    const std::string text = Texts::Get(TextNotCursedBox);
    MessageBox.Raise(text);
    return Quietly("ileti kutusu: " + text);
}

Refusal ZelkCurse::Put(const ItemPtr& item, int32_t x)
{
    if (Refusal no = CanPut(item))
        return no;
    // The kind is needed twice: equipment is kept out of the water cell, and only equipment is
    // held to a required level. That level is checked only if the item has a definition.
    const bool equipment = IsEquipment(item->ExcelId);
    if (x == WaterCell && equipment)
        return RefuseSaying("MISC_CHENGXU_XIESI_837_2489", "ekipman su hücresine konamaz");
    if (x != EquipCell && x != WaterCell)
        return RefuseSaying("MISC_CHENGXU_XIESI_838_2490", "bu yere konamaz");
    if (equipment && item->Def() && Items.Level < item->Def()->NeedLevel)
        return RefuseSaying("ITEM_PROPERTYNAME_SHENGHUOJINENG_HUANHUA_0925_051", "seviye yetmiyor");
    return PutAt(item, x);
}

Refusal ZelkCurse::PutAt(const ItemPtr& item, int32_t x)
{
    if (!item)
        return "eşya yok";
    // An item that already lies in the cell counts as placed, and nothing is sent for it.
    if (Cell(x) && Cell(x)->Erid == item->Erid)
        return {};
    // Only a stack bound for the water cell is split. From a stack of 5 waters one goes in, and
    // only if the cell is empty; a single water or an item for the other cell is put as it is.
    if (x != WaterCell || item->Count < 2)
        return _cells.Put(item, x);
    return Water() ? Format("(75,{0}) dolu", x) : _cells.PutOne(item, x);
}

// force skips the checks for both items and for a curse, but not the one for being in the world.
// Without equipment the request carries Erid 0, and Finish then looks at the cell instead.
Refusal ZelkCurse::Undo(bool force)
{
    if (!Link.InWorld)
        return Outside();
    if (!force && (!Equip() || !Water()))
        return "eşya ve kutsal su gerekli";
    if (!force && LevelOf(Equip()) == 0)
        return RefuseSaying("MISC_CHENGXU_XIESI_962_2614", "ekipman lanetli değil");
    // The level has to be read now, because by the time of the answer the item may already show
    // its new one.
    _before = LevelOf(Equip());
    _request = {Link.Now(), Equip() ? Equip()->Erid : 0};
    Link.Raw(FMI_CTOS_ER_UNDO_CURSE, None, None, None, {}, Format("lanet kaldırma 4743 (lanet {0})", _before));
    return {};
}

Refusal ZelkCurse::ReturnToBag()
{
    if (!Link.InWorld)
        return Outside();
    AskBack("çantaya geri");
    return {};
}

void ZelkCurse::Close()
{
    // Outside the world the panel is only marked as closed. Otherwise the items are asked back
    // first, and then the inquiry is ended.
    _open = false;
    if (!Link.InWorld)
        return;
    AskBack("kapanış");
    Link.Raw(FMI_CTOS_ER_INQUIRYEND, None, None, None, {}, "4273 INQUIRYEND");
    TellClosed();
}

void ZelkCurse::Finish(uint16_t code, uint32_t data)
{
    // Taking the request out keeps a later answer from using it again. The item is looked up by
    // its id, so it is found even if it has left the cell; without a usable request, whatever lies
    // in the equipment cell is taken.
    const auto request = std::exchange(_request, {});
    const ItemPtr item = request && request->Erid ? Items.Find(request->Erid) : Equip();
    const ZelkCurseResult result{code, data, _before, LevelOf(item), item ? item->Erid : 0};
    // The result is stored before Done is raised, so subscribers already see it in LastResult and
    // History.
    LastResult = result;
    Systems::Remember(History, result);
    Ev(result.ToString(), !result.Success());
    Done.Raise(result);
}

void ZelkCurse::OnPanel(int32_t panel)
{
    for (const ItemPtr& item : Items.InPanel(panel)) {
        const int32_t level = LevelOf(item);
        // try_emplace stores the current level for an item not seen before, so old equals level
        // and no event follows. An item stored at 2 that now shows 0 raises CurseChanged with 2
        // and 0.
        const int32_t old = std::exchange(_levels.try_emplace(item->Erid, level).first->second, level);
        if (old == level)
            continue;
        Ev(Format("lanet değişti: {0}#{1} {2} → {3}", item->ExcelId, item->Erid, old, level));
        CurseChanged.Raise(item, old, level);
    }
    ZelkPanelService::OnPanel(panel);
}

void ZelkCurse::OnEvent(const Net::NetEvent& e)
{
    // The answer is used up here, and other events go to the base class. Data too short for a
    // number reads as 0.
    if (const auto* answer = Is(e, FMI_STOC_ITEM_UNDO_CURSE_RETURN))
        Finish(answer->Para1, Base::LoadOr<uint32_t>(answer->Data, 0, 0));
    else
        ZelkPanelService::OnEvent(e);
}

void ZelkCurse::Tick(double now)
{
    // Only the request is forgotten. _before stays, so a late answer still reports the level noted
    // at sending.
    if (_request && now - _request->SentAt > ForgetAfter)
        _request.reset();
}

void ZelkCurse::OnLeftWorld()
{
    // _levels isn't cleared here but on entering the world.
    ZelkPanelService::OnLeftWorld();
    _request.reset();
    LastResult.reset();
    History.clear();
}

}
