/*
 * Keeps what the server says about the player's VIP level, its end and his VIP cards, and sends
 * the commands that use them. OnEvent picks the message and passes it to a handler, which stores
 * the values first and raises the event afterwards. Using a card or a function only sends a
 * command, and the stored state changes when the server's result comes through OnCardResult and
 * Apply. The texts are looked up by number, and a number without a text gives 0 or a general name.
 */
#include "Features/Trade/ZelkVip.h"

#include "Base/Bytes.h"
#include "Base/ConfigKey.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Vip {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Refusal;
using UI::ZelkNoticeOut::T;

int64_t ZelkVip::SecondsLeft() const
{
    // An end that has passed gives 0, not a negative number. So does an end that is missing, be it
    // not told yet or sent as 0.
    return IsVip() && EndUtc ? std::max<int64_t>(0, EndUtc->UnixSeconds() - Base::DateTime::UtcNow().UnixSeconds()) : 0;
}

bool ZelkVip::HasFun(int32_t f) const
{
    // One owned card that carries the function is enough, whichever of the three it is.
    return std::ranges::any_of(std::array{0, 1, 2}, [&](int32_t card) { return OwnsCard(card) && CardHasFun(card, f); });
}

float ZelkVip::CardParam(int32_t i) const
{
    // NaN marks a missing configuration or an index out of range. It compares unequal to
    // everything, itself included, so callers have to test for it with isnan.
    return CardConfig && size_t(i) < VipCardInfo::ParamCount ? CardConfig->Params[size_t(i)]
                                                             : std::numeric_limits<float>::quiet_NaN();
}

std::string ZelkVip::LevelName(int32_t level)
{
    // -1 is the level before the server has told one. The numbers are shifted by one, level 3
    // being "VIP 2", and the subtraction is done in 64 bits so that the lowest int32 can't
    // overflow.
    return level == -1  ? "bilinmiyor"
           : level == 0 ? "süresi bitti"
           : level == 1 ? "normal"
                        : Format("VIP {0}", int64_t(level) - 1);
}

uint32_t ZelkVip::LevelTextId(int32_t level)
{
    constexpr uint32_t texts[] = {0, 96446, 96450, 96447, 96448};
    return size_t(level) < std::size(texts) ? texts[level] : 0;
}

std::string ZelkVip::CardName(int32_t t) { return IsCard(t) ? CardNames[size_t(t)] : Format("kart {0}", t); }

std::string ZelkVip::OriginalCardName(int32_t t)
{
    constexpr const char* keys[] = {"MISC_VIPMOONCARD_101102_001_001_7770", "MISC_VIPMOONCARD_101102_001_002_7771",
                                    "MISC_VIPMOONCARD_101102_001_003_7772"};
    constexpr uint32_t anyCard = 25760;
    const std::string name = IsCard(t) ? Game::ZelkTexts::ByKey(keys[t]) : "";
    // A text that begins with '#' is treated like a missing one. It and an unknown card get the
    // general card text.
    return name.empty() || name[0] == '#' ? T(anyCard) : name;
}

std::string ZelkVip::FunName(int32_t f)
{
    // The function's number is the index, so the order must follow VipFun: 6 is repair anywhere. A
    // new value there needs a name here, or its entry would be a null pointer.
    constexpr const char* names[VipFun::End] = {"iki kat deneyim eşyası",
                                                "fabao deneyim eşyası",
                                                "beş kat görev deneyimi eşyası",
                                                "evcil çantası eşyası",
                                                "büyük boru eşyası",
                                                "bilgi yarışması eşyası",
                                                "her yerde onarım",
                                                "ana şehre dönüş",
                                                "oto-av inci harcamaz",
                                                "her yerde ilaç",
                                                "her yerde depo",
                                                "her yere ışınlanma",
                                                "özel ad gösterimi",
                                                "takımla ek deneyim",
                                                "takıma deneyim ödülü",
                                                "bedelsiz gelişmiş oto-av",
                                                "çevrimiçi hizmet",
                                                "çevrimdışı deneyim",
                                                "bedelsiz posta arabası",
                                                "dünya sohbeti beklemesi kısa",
                                                "NPC'den alış ucuz",
                                                "NPC'ye satış pahalı",
                                                "Ejder Kesişi enerji hızı",
                                                "suç değeri hızlı düşer",
                                                "24 saat hizmet"};
    return size_t(f) < std::size(names) ? names[f] : Format("işlev {0}", f);
}

uint32_t ZelkVip::CardResultTextId(int32_t code, int32_t p2)
{
    constexpr uint32_t texts[] = {25755, 25758, 25766, 25749, 92544, 92205, 92206, 92207}, noTravel[] = {92201, 92203, 92204};
    // For a failed journey p2 says why and chooses the text: 1 gives 92203, while -1 or 3 gives
    // none. For other codes p2 plays no part.
    if (code == VipCardResult::TransportInvalid)
        return size_t(p2) < std::size(noTravel) ? noTravel[p2] : 0;
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

std::string ZelkVip::CardResultText(int32_t code, int32_t p2, const std::vector<int32_t>& data)
{
    constexpr uint32_t noSuchScene = 25753;
    const std::string text = T(CardResultTextId(code, p2));
    // The first value is read as a card in most texts, but as a scene when a journey failed.
    const int32_t first = data.empty() ? 0 : data[0];
    if (text.empty() || code != VipCardResult::TransportInvalid)
        return Base::Replace(text, "%s", OriginalCardName(first));
    // This reason names the level needed, the others name the scene.
    if (p2 == 0)
        return Base::Replace(text, "%d", std::to_string(MinLevelToMain()));
    const std::string scene = UI::ZelkMainHud::SceneName(first, "");
    // With p2 1 a scene without a name gets a text of its own, as the usual one would have a gap
    // where the name belongs.
    return scene.empty() && p2 == 1 ? T(noSuchScene) : Base::Replace(text, "%s", scene);
}

int32_t ZelkVip::MinLevelToMain()
{
    static Game::ZelkClientData::Cached<int32_t> level([] {
        // Stands if the file has no such line or none that can be read.
        int32_t least = 11;
        const auto config = Game::ZelkClientData::Config("erdata/VipCardParam.cfg");
        for (const Base::ConfigText::Line& line : config.Lines())
            if (Base::EqualsIgnoreCase(line.Section, "FUN_PARA_CFG")
                && Base::StartsWithIgnoreCase(line.Key, "MinLevelToMain"_key.Name()))
                least = Base::ConfigText::Int(line.Value).value_or(least);
        // The last readable line wins: after "15" and then a value that is no number, the answer
        // is still 15.
        return least;
    });
    return *level;
}

Refusal ZelkVip::RequestBeforeRelive()
{
    if (!Link.InWorld)
        return "oyunda değil";
    Link.Raw(FMI_CTOS_BEFORE_RELIVE_VIP, None, None, None, {}, "4339 VIP diriliş öncesi");
    return {};
}

Refusal ZelkVip::UseCardItem(const Items::ItemPtr& item)
{
    using namespace Items::ZelkPanels;
    if (!Link.InWorld)
        return "oyunda değil";
    if (!item)
        return "eşya yok";
    if (item->Panel != Bag && item->Panel != Special)
        return "eşya çantada değil";
    // With an inventory its own Use sends the command and may refuse it. Without one there is no
    // refusal here, and the command is sent below.
    if (Refusal no = Items.Inventory() ? Items.Inventory()->Use(item) : Refusal())
        return no;
    // The player's own position serves as the target. It has two coordinates, and the second one
    // fills TargetZ.
    if (!Items.Inventory())
        Link.Send(Net::CmdUseItem{
            .Panel = item->Panel, .X = item->X, .Y = item->Y, .TargetX = Link.SelfPos().X, .TargetZ = Link.SelfPos().Y});
    Ev(Format("kart eşyası {0} kullan ({1},{2},{3})", item->ExcelId, item->Panel, item->X, item->Y));
    return {};
}

Refusal ZelkVip::UseCardItem(int32_t itemId)
{
    Items::ItemPtr first;
    // Takes the topmost copy and, within a row, the leftmost, whatever the order of the list: row
    // 0, column 3 comes before row 1, column 0.
    for (const auto& item : Items.Bag())
        if (item->ExcelId == itemId && (!first || std::pair(item->Y, item->X) < std::pair(first->Y, first->X)))
            first = item;
    return first ? UseCardItem(first) : Format("çantada {0} yok", itemId);
}

Refusal ZelkVip::UseFunction(int32_t f, int32_t scene)
{
    const bool travels = f == VipFun::AnytimeToAnywhere;
    if (!Link.InWorld)
        return "oyunda değil";
    if (!IsOperableFun(f))
        return FunName(f) + " 4735 ile kullanılmaz (sunucu kuralı)";
    // Both halves are needed to judge a function. Without this check, data that hasn't come yet
    // would be reported as a missing card.
    if (!CardConfig || !CardStateKnown)
        return "kart bilgisi (13907) gelmedi";
    if (!HasFun(f))
        return FunName(f) + ": bu işlevi taşıyan süresi olan kart yok";
    // Showing the special name can be switched more than once a day, so it is exempt.
    if (f != VipFun::DiffNameShow && FunUsedToday(f))
        return FunName(f) + " bugün kullanıldı";
    if (travels && scene < 0)
        return "ışınlanma için hedef sahne gerekli";
    // Nothing is marked as used here. Apply sets the bit in FunState once the server has answered
    // GetOk, and the scene is sent for travel alone.
    Link.Raw(FMI_CTOS_ER_VIPCAED_OPERATE, uint16_t(f), None, None, travels ? ArchiveExtensions::Pack(scene) : "",
             "4735 " + FunName(f) + (travels ? Format(" sahne {0}", scene) : ""));
    return {};
}

// Skips every check of UseFunction, being in the world included. The scene is packed whenever it
// isn't negative, whatever the function.
void ZelkVip::UseFunctionUnchecked(int32_t f, int32_t scene)
{
    Link.Raw(FMI_CTOS_ER_VIPCAED_OPERATE, uint16_t(f), None, None, scene >= 0 ? ArchiveExtensions::Pack(scene) : "",
             Format("4735 {0} (denetimsiz)", f));
}

void ZelkVip::OnEvent(const Net::NetEvent& e)
{
    // The sizes are tested before the values are read. A message that is too short matches no
    // branch and changes nothing.
    if (const auto* level = Is(e, FMI_STOC_GET_USER_VIP_LEVEL); level && level->Data.size() >= 4) {
        OnLevel(Base::Load<int32_t>(level->Data));
    } else if (const auto* end = Is(e, FMI_STOC_GET_USER_VIP_ENDTIME); end && end->Data.size() >= 8) {
        OnEndTime(Base::Load<uint64_t>(end->Data));
    } else if (Is(e, FMI_STOC_BEFORE_RELIVE_VIP_OK)) {
        Ev("13297 VIP diriliş onayı");
        BeforeReliveOk.Raise();
    } else if (const auto* cards = Is(e, FMI_STOC_VIP_CARD_INFO)) {
        OnCards(*cards);
    } else if (const auto* result = Is(e, FMI_STOC_ITEM_VIP_CARD_OPERATE)) {
        OnCardResult(*result);
    }
}

void ZelkVip::OnLevel(int32_t level)
{
    // Level is already the new one when the events are raised, and listeners get the old one as an
    // argument.
    const int32_t before = std::exchange(Level, level);
    LevelUpdates++;
    Ev(Format("13296 seviye {0} → {1} ({2})", before, level, LevelName(level)));
    if (before != level)
        LevelChanged.Raise(before, level);
    // Raised on each message with this level, even if the level was the same before, unlike
    // LevelChanged.
    if (level == VipLevel::Expired)
        Expired.Raise();
}

void ZelkVip::OnEndTime(uint64_t end)
{
    // The last second of the year 9999, UTC.
    constexpr uint64_t endOfCalendar = 253402300799;
    EndUnix = end;
    EndKnown = true;
    // Limited before the cast, so a huge value neither turns negative nor leaves the calendar.
    // EndUnix keeps what was sent. An end of 0 leaves EndUtc empty although EndKnown is true,
    // which tells "no end" from "not told yet".
    EndUtc = end ? std::optional(Base::DateTime::FromUnixSeconds(int64_t(std::min(end, endOfCalendar)))) : std::nullopt;
    EndUpdates++;
    Ev(Format("13301 bitiş {0}{1}", end, EndUtc ? Format(" ({0:yyyy-MM-dd HH:mm} UTC)", *EndUtc) : ""));
    EndTimeChanged.Raise(end);
}

void ZelkVip::OnCards(const SPackMessage& m)
try {
    if (m.Para1 == VipCardInfoMsg::SetParam) {
        // If Parse throws, the assignment doesn't happen and the former configuration stays. The
        // handler below then just logs the message.
        CardConfig = VipCardInfo::Parse(m.Data);
        Ev(Format("13907 {{0}} kart yapılandırması ({0} B): bayrak [{1}], fiyat [{2}]", m.Data.size(),
                  Base::Listed(CardConfig->Flags, [](auto flag) { return Format("0x{0:X}", flag); }),
                  Base::Listed(CardConfig->Price)));
        CardConfigReceived.Raise();
    } else if (m.Para1 == VipCardInfoMsg::PlayerState) {
        // Read into a local first, so a message that breaks off can't leave the three fields half
        // updated.
        const auto state = VipCardStateMsg::Parse(m.Data);
        std::tie(OwnCard, CardMinutes, FunState) = std::tie(state.OwnCard, state.Minutes, state.FunState);
        CardStateKnown = true;
        CardUpdates++;
        Ev(Format("13907 {{1}} kartlar 0x{0:X} dk [{1}] işlev 0x{2:X}", OwnCard, Base::Listed(CardMinutes), FunState));
        CardStateChanged.Raise();
    } else {
        Ev(Format("13907 {{{0}}} ({1} B) işlenmedi", m.Para1, m.Data.size()));
    }
} catch (const ArchiveUnderflowException& error) {
    Ev(Format("13907 {{{0}}} okunamadı ({1} B): {2}", m.Para1, m.Data.size(), error.what()), true);
}

// Carries a result over into the stored card state and tells whether it was one that touches it.
// Other codes, and values that fit no card or function, return false and change nothing.
bool ZelkVip::Apply(int32_t code, int32_t p2, const std::vector<int32_t>& data)
{
    const int32_t first = data.empty() ? -1 : data[0];
    if (code == VipCardResult::GetOk && Bit(first)) {
        FunState |= Bit(first);
    } else if (code == VipCardResult::BuyCardSuccess && IsCard(first) && data.size() >= 2) {
        // One bit for each card: with card 0 owned, buying card 1 turns 1 into 3, and deleting it
        // turns 3 back into 1.
        OwnCard |= 1u << first;
        // A purchase counts as knowledge of the cards, so UseFunction needn't wait for the full
        // state message.
        CardStateKnown = true;
        // The minutes are stored while the argument is worked out, hence before any listener runs.
        CardAdded.Raise(first, CardMinutes[size_t(first)] = uint32_t(data[1]));
    } else if (code == VipCardResult::DelCard && IsCard(first)) {
        OwnCard &= ~(1u << first);
        CardMinutes[size_t(first)] = 0;
        CardDeleted.Raise(first);
    } else if (code == VipCardResult::NameSign) {
        NameShown = p2 == 1;
    } else {
        return false;
    }
    return true;
}

void ZelkVip::OnCardResult(const SPackMessage& m)
{
    // None becomes -1, which the text tables treat as out of range.
    const int32_t code = m.Para1, p2 = m.Para2 == None ? -1 : m.Para2;
    const auto data = VipMessages::CardResultData(m);
    // Applied before the text and the events, so those who hear CardResult already see the new
    // cards. CardAdded and CardDeleted come from inside this call, ahead of CardStateChanged.
    const bool changed = Apply(code, p2, data);
    const std::string text = CardResultText(code, p2, data);
    Ev(Format("13193 {{{0}, {1}}} [{2}] {3}", code, p2, Base::Listed(data), text));
    Tell(UI::ZelkUiNotify::Kind::Floating, "vipkart", text, UI::ZelkNotice::Key(CardResultTextId(code, p2), "I.VIPKART.SONUC"));
    if (changed) {
        CardUpdates++;
        CardStateChanged.Raise();
    }
    CardResult.Raise(code, p2, data, text);
}

void ZelkVip::OnLeftWorld()
{
    // Back to unknown, without raising an event. The update counters aren't reset.
    Level = -1;
    EndUnix = FunState = OwnCard = 0;
    EndKnown = CardStateKnown = NameShown = false;
    EndUtc.reset();
    CardConfig.reset();
    CardMinutes = {};
}

}
