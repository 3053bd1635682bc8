/*
 * Keeps the character's production profession and level as the server reports them, sends requests
 * to make a product or choose a profession, and turns the answers into notices and events. Compose
 * stamps _sentAt, which blocks another request until OnProduced clears it or the wait runs out.
 * The results of ZelkNpcCompound are told here too, though that module sends its own requests.
 */
#include "Features/Forge/ZelkPharmacy.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Base/Refusal.h"
#include "Base/Switch.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Craft {

using Base::Format;
using Base::Refusal;
using GameData::Items::MaterialComposeTable;
using UI::ZelkNotice::Kind;
using namespace Protocol::Game::FmiCmd;
namespace Notice = UI::ZelkNotice;
namespace Rules = GameData::Items::MaterialCompose;
namespace Texts = Game::ZelkTexts;

namespace {

constexpr float BusyFor = 5;    // seconds without an answer

// The recipe table together with a line about how its reading went, either the count and types or
// the error.
struct Recipes {
    MaterialComposeTable Table{std::vector<Recipe>()};
    std::string Source;
};

Recipes ReadRecipes()
{
    namespace Data = Game::ZelkClientData;
    Recipes read;
    try {
        const std::string file = std::string("erdata/Data/") + MaterialComposeTable::FileName;
        // If the file isn't found, the plain path in the data folder is tried, so that a failure
        // names a path. Table is assigned only after a successful load and otherwise stays empty.
        read.Table = MaterialComposeTable::Load(Data::Find(file).value_or(Data::Folder() + "/" + file));
        std::string types;
        for (const int32_t type : read.Table.Types())
            types += (types.empty() ? "" : ",") + std::to_string(type);
        read.Source = Format("üretim tablosu: {0} tarif, türler [{1}]", read.Table.Count(), types);
    } catch (const std::exception& error) {
        read.Source = std::string("okuma hatası: ") + error.what();
        Base::Log::Warning("[URETIM] " + read.Source);
    }
    return read;
}

Game::ZelkClientData::Cached<Recipes> recipes(ReadRecipes);

}

const Base::Switch offersProduction("-zelkUretim", "with production: the server must know it");

ZelkPharmacy::ZelkPharmacy(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property})
{
    // Or-ed in, so a value that was set before stays true when the switch isn't given.
    Ported |= offersProduction.IsGiven();
}

const MaterialComposeTable& ZelkPharmacy::Table() { return recipes->Table; }
const std::string& ZelkPharmacy::Source() { return recipes->Source; }
// Without an entry the result is -1, which SwitchOn takes for on; only an explicit 0 turns
// production off.
int32_t ZelkPharmacy::ClientSwitch() { return Game::ZelkSystemSwitcher::Get("MaterialCompose"_key, -1); }
// A request sent at 100 blocks until just before 105. After that a lost answer no longer holds up
// the player, even though _sentAt is still set.
bool ZelkPharmacy::Busy() const { return _sentAt && Link.Now() - *_sentAt < BusyFor; }

// The recipes whose product type fits the current profession. The pointers lead into the shared
// table, so the caller doesn't own them.
std::vector<const Recipe*> ZelkPharmacy::Catalog() const
{
    std::vector<const Recipe*> own = Table().All();
    std::erase_if(own, [this](const Recipe* recipe) { return !Rules::ProMatches(ProType, recipe->ProductType); });
    return own;
}

// ---- texts

std::string ZelkPharmacy::RecipeName(const Recipe* recipe)
{
    if (!recipe)
        return {};
    // A recipe without a name text, or whose text isn't found, is shown by its product id, such as
    // "#1234".
    const auto name = recipe->NameTextId ? Texts::TryGet(recipe->NameTextId) : std::nullopt;
    return name ? Texts::Format(*name).Shown() : Format("#{0}", recipe->ProductId);
}

std::string ZelkPharmacy::Text(std::string_view key, std::string_view fallback)
{
    const std::string text = Texts::ByKey(key);
    // An empty result or one that starts with '#' counts as not found, and the fallback is
    // returned unformatted.
    return text.empty() || text.starts_with('#') ? std::string(fallback) : Texts::Format(text).Shown();
}

uint32_t ZelkPharmacy::CodeTextId(int32_t code)
{
    // Indexed by Error, so the order must follow that enum: ErrStuff is 5 and gives 9466. A
    // negative code becomes huge in the cast and gets the unknown text, like one past the end.
    constexpr uint32_t texts[] = {9456, 9456, 9456, 9474, 9464, 9466, 9448, 10899, 8667}, unknown = 9463;
    return size_t(code) < std::size(texts) ? texts[code] : unknown;
}

uint32_t ZelkPharmacy::ProSelTextId(int32_t code)
{
    // In the order of ProSelCode: ProLearned is 1 and gives 10912.
    constexpr uint32_t texts[] = {10897, 10912, 10909}, unknown = 35511;
    return size_t(code) < std::size(texts) ? texts[code] : unknown;
}

uint32_t ZelkPharmacy::NpcCompoundTextId(int32_t type)
{
    return type == ZelkNpcCompound::Made ? 90791 : type == ZelkNpcCompound::Failed ? 25583 : 0;
}

std::string ZelkPharmacy::CodeText(int32_t code) { return UI::ZelkNoticeOut::T(CodeTextId(code)); }
std::string ZelkPharmacy::ProSelText(int32_t code) { return UI::ZelkNoticeOut::T(ProSelTextId(code)); }

std::string ZelkPharmacy::NpcCompoundText(int32_t type, uint32_t product)
{
    // Success without a product has nothing to name, and an unknown type has no text; both give an
    // empty string. A failure needs no product.
    if (!NpcCompoundTextId(type) || (type == ZelkNpcCompound::Made && product == 0))
        return {};
    return Notice::Text(NpcCompoundTextId(type), {Items::ZelkItemDb::Name(int32_t(product))});
}

// ---- requests

Refusal ZelkPharmacy::TryOpen() const
{
    // The switch is checked before the profession, so a player who lacks both hears about the
    // switch. The empty string means no refusal, and lets Compose go on.
    return !SwitchOn() ? Text("LABEL_CHENGXUSHENQING_0202_006", "Sistem kapalı")
           : !HasPro() ? Text("DIALOG_ZHENGLIAOSHI_0407_610_6732", "Henüz üretim mesleği öğrenmediniz")
                       : "";
}

Refusal ZelkPharmacy::Compose(const Recipe* recipe, int32_t playerLevel)
{
    if (!recipe)
        return "tarif yok";
    if (Refusal no = TryOpen())
        return no;
    if (playerLevel < recipe->PlayerLevelRequire)
        return Format("seviye {0} gerekli", recipe->PlayerLevelRequire);
    if (Busy())
        return "önceki üretim sürüyor";
    // Stamped only after all checks have passed, so a refused attempt doesn't make the module
    // busy.
    _sentAt = Link.Now();
    // The product id is split into its low and high 16 bits: 70000 travels as 4464 and 1.
    Link.Raw(CmdCompose, uint16_t(recipe->ProductType), uint16_t(recipe->ProductId), uint16_t(recipe->ProductId >> 16), {},
             Format("4690 üretim tür {0} ürün {1}", recipe->ProductType, recipe->ProductId));
    return {};
}

void ZelkPharmacy::SelectPro(uint8_t profession)
{
    // ProType doesn't change here, nor when the answer arrives in OnSelected; it follows only from
    // SetSkill.
    Link.Raw(CmdSelectPro, profession, None, None, {}, Format("4691 üretim mesleği {0}", int32_t(profession)));
}

void ZelkPharmacy::CloseRecipePanel()
{
    Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseDlgPrescription, None, None, {}, "4553 {7} tarif penceresi");
}

// ---- answers

void ZelkPharmacy::SetSkill(uint8_t profession, int32_t level, std::string_view source)
{
    // The same skill may be reported more than once, and SkillChanged is raised only for a real
    // change.
    if (ProType == profession && Level == level)
        return;
    ProType = profession;
    Level = level;
    Ev(Format("üretim mesleği {0} sv {1} ({2})", profession == Rules::ProNone ? "yok" : std::to_string(profession), level,
              source));
    SkillChanged.Raise();
}

/// What has been made is told whatever connection the module belongs to, here and in OnCompounded.
void ZelkPharmacy::OnProduced(uint16_t success, uint16_t code)
{
    // Success and failure both end the wait, so the next Compose isn't held up by Busy.
    _sentAt.reset();
    Results++;
    LastSuccess = success != 0;
    LastCode = code;
    // The code chooses the text only on failure, but it is stored and passed to ComposeResult
    // either way.
    const uint32_t textId = LastSuccess ? SuccessTextId : CodeTextId(code);
    const std::string text = UI::ZelkNoticeOut::T(textId);
    Ev(Format("13846 {{{0}, {1}}} {2}", success, code, text));
    Notice::Tell(Kind::Floating, "uretim", textId, "I.URETIM.SONUC");
    ComposeResult.Raise(LastSuccess, code, text);
}

void ZelkPharmacy::OnCompounded(uint16_t type, uint32_t product)
{
    const std::string text = NpcCompoundText(type, product);
    Ev(Format("13282 {{{0}}} ürün {1} {2}", type, product, text));
    UI::ZelkNoticeOut::Show(Kind::Floating, "npcsentez", text, Notice::Key(NpcCompoundTextId(type), "I.NPC_SENTEZ.SONUC"));
}

void ZelkPharmacy::OnSelected(uint16_t code)
{
    LastProSelCode = code;
    Ev(Format("13849 {{{0}}} {1}", code, ProSelText(code)));
    Tell(Kind::Floating, "uretim", ProSelTextId(code), "I.URETIM_MESLEK.SECIM");
    ProSelectResult.Raise(code, ProSelText(code));
}

void ZelkPharmacy::OnEvent(const Net::NetEvent& e)
{
    // The first values come with the character's own initial data, later ones as updates of its
    // property.
    if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init) {
        SetSkill(self->Init->ComposeProType, self->Init->ComposeLevel, "doğma verisi");
    } else if (const auto* update = e.As<Net::PropUpdateEvent>(); update && update->Crid == Link.SelfCrid) {
        const Net::PropValue* const skill = update->TryGet(NuplComposeSkillInfo);
        // The raw value holds the profession in byte 0 and the level in bytes 1 to 4, so fewer
        // than 5 bytes are ignored.
        if (skill && skill->Raw.size() > sizeof(int32_t))
            SetSkill(uint8_t(skill->Raw[0]), Base::LoadOr<int32_t>(skill->Raw, 1, 0), "12109 prop 170");
    } else if (const auto* produced = Is(e, FMI_STOC_MATERIAL_COMPOSE_RETURN)) {
        OnProduced(produced->Para1, produced->Para2);
    } else if (const auto* compounded = Is(e, FMI_STOC_NPC_COMMONCOMPOUD_DEAL)) {
        // Joins the halves of the product id, low one first. The cast comes before the shift so
        // that a high half from 0x8000 up doesn't overflow a signed int.
        OnCompounded(compounded->Para1, compounded->Para2 | uint32_t(compounded->Para3) << 16);
    } else if (const auto* selected = Is(e, FMI_STOC_SEL_MATERIAL_COMPOSE_PRO_TYPE_RETURN)) {
        OnSelected(selected->Para1);
    }
}

}
