/*
 * Opens the character window and compares what it shows with the client's own state: equipment
 * cells with the inventory, name and level with the player, attributes with the column's rules,
 * titles with the title system. CharacterWindow leads, and outside legacy mode it hands over to
 * W5CharChecks, which calls CheckAttributes and CheckTitles, the latter in turn CheckTitleDetail.
 * These three dereference the W5 window without testing it, so they may run only after
 * W5CharChecks has found it. The old equipment window stays filled alongside and serves as the
 * reference for several texts.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkAttribColumn.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Tables/TitleTable.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Character::ZelkAttrib;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Systems::ZelkSystems;
using UI::ZelkItemCell;
using UI::ZelkW5CharWin;
namespace Panels = Items::ZelkPanels;

namespace {

// A missing control reads like an empty one, so a comparison with a filled text fails instead of
// crashing.
std::string Read(const UI::Ref<UI::ZelkUiWindow>& window, std::string_view control)
{
    const UI::Ref<UI::Label> label = window->Text(control);
    return label ? label->ShownText() : "";
}

}

// Runs from opening the panel to closing everything. The order counts: the W5 checks use the
// equipment panel opened here, and the round trip at the end needs bag and equipment open
// together.
Routine ZelkW5WinTest::CharacterWindow()
{
    UI::ZelkBagUi& bag = *Ui().Items;
    // This flips the panel, so it must be closed on entry; an open one would be closed here and
    // fail the check below.
    bag.ToggleEquip();
    co_await Frames(1);
    bag.Redraw();
    co_await Frames(2);
    Check(bag.EquipOpen(), "karakter penceresi açıldı (C / BN_FUNC_0 ile aynı yol)");
    if (const ZelkW5CharWin* const window = Win<ZelkW5CharWin>(); !IsLegacy() && window) {
        Ref<ZelkItemCell> cell;
        // Keeps the first item whose cell exists and is not locked; `!cell` stops later items from
        // replacing it, though the loop runs on.
        for (const ItemPtr& item : Inventory().Bag())
            if (const auto one = bag.FindCell(Panels::Bag, item->X, item->Y); !cell && one && !one->Locked())
                cell = one;
        if (!cell)
            Fail("imleç ekranı: çantada eşya yok");
        else
            co_await PickUpAndPutBack(cell, Judges::ScreenRect(window->Win->Rect()).Center(),
                                      "çanta + ekipman açık, imleç ekipmanın üstünde", "_canta_ekipman_imlec");
    }

    // `right` counts matching slots and `worn` the occupied ones. Only `right` is judged; `worn`
    // is just reported.
    int32_t right = 0, worn = 0;
    for (const auto& [control, pos] : UI::ZelkBagUi::EquipSlots) {
        const ItemPtr item = Inventory().Equipped(pos);
        const Ref<ZelkItemCell> cell = bag.FindCell(Panels::Equipment, pos, 0);
        std::string line;
        // The item is null for an empty slot and is compared all the same, so empty slots have to
        // match too: with 3 items worn in 12 slots, the result must still be 12/12. A missing cell
        // is a mismatch with an empty line.
        const bool matches = cell && CellMatches(*cell, item, line);
        if (!matches)
            Step(Format("  yuva farkı {0}: {1}", control, line));
        right += matches;
        worn += item != nullptr;
        Data(Format("ekipman {0} ({1}): {2}", pos, Items::ZelkDressPos::Name(pos), line));
    }
    const int32_t slots = int32_t(UI::ZelkBagUi::EquipSlots.size());
    Check(right == slots, Format("ekipman yuvaları = ZelkInventory: {0}/{1}, kuşanılı {2}", right, slots, worn));

    const std::string name = Read(bag.Equip, "text_XingMing"), profession = Read(bag.Equip, "text_ZhiYe"),
                      level = Read(bag.Equip, "text_DengJi");
    Data("karakter ad '" + name + "' meslek '" + profession + "' seviye '" + level + "'");
    Data("# deneyim '" + Read(bag.Equip, "exppercent") + "' kalan '" + Read(bag.Equip, "text_shengyuzhi") + "'");
    // Name and level must equal the client's values exactly, the level as plain decimal text; the
    // profession only has to be filled.
    Check(name == client->Self->displayName && level == std::to_string(client->combat->Level) && !profession.empty(),
          "karakter satırları: '" + name + "' '" + profession + "' sv " + level);
    if (Ui().Attrib && IsLegacy())
        Check(Ui().Attrib->Visible(), "nitelikler görünür");
    if (Ui().Attrib)
        Data("nitelikler " + Line(Ui().Attrib->Text()));
    if (const auto first = bag.FindCell(Panels::Equipment, 0, 0))
        RayCheck(first, "ekipman yuvası");
    co_await Shot("_karakter");
    if (!IsLegacy()) {
        co_await W5CharChecks();
        co_await W5KitChecks();
    }
    // The earlier checks may have left either panel in another state. The equipment is toggled
    // only if closed, since toggling an open panel would shut it.
    bag.OpenBag();
    if (!bag.EquipOpen())
        bag.ToggleEquip();
    co_await Frames(2);
    co_await EquipRoundTrip();
    bag.CloseAll();
    co_await Frames(1);
}

// Geometry first, then texts, attributes and titles. Titles come last because they switch the tab
// and add titles to the character.
Routine ZelkW5WinTest::W5CharChecks()
{
    const ZelkW5CharWin* const window = Win<ZelkW5CharWin>();
    Check(window && window->Win->IsOpen(), "W5 karakter penceresi açık");
    // Everything below, including the methods called from here, relies on this return for a window
    // that exists.
    if (!window)
        co_return;
    co_await Seconds(0.4f);
    const Rect place = Judges::ScreenRect(window->Win->Rect());
    Check(Judges::IsOnScreen(window->Win->Rect()), "karakter penceresi ekranda " + Judges::Text(place) + " (K.1)");
    // Dividing by the pixels per reference unit makes the size independent of the resolution: at
    // 1.5, a window of 1350×1095 px counts as 900×730.
    const float unit = UI::ZelkW5Scale::PxPerRef(float(height));
    const Engine::Vec2 size{place.Width / unit, place.Height / unit};
    // The limit applies to the length of the difference, not to each side: one unit off on both
    // axes is about 1.41 and passes, two units off on one axis fails.
    Check((size - Engine::Vec2{900, 730}).Length() < 2, Format("karakter penceresi 900×730 ({0:0}×{1:0})", size.X, size.Y));
    // The bag must start 12 reference units right of this window, within 2 screen pixels: at 1.5
    // px per unit, 18 px. It is tested only while the bag is open.
    if (const auto* const bag = Win<UI::ZelkW5BagWin>(); bag && bag->Win->IsOpen())
        Check(std::abs(Judges::ScreenRect(bag->Win->Rect()).X - place.Right() - 12 * unit) <= 2,
              "karakter ve çanta yan yana, örtüşmüyor (LEFT + RIGHT)");

    // The old window is read at the same moment as the new one, so both must show the same state;
    // a label missing from it reads as empty text.
    const Ref<UI::ZelkUiWindow>& legacy = Ui().Items->Equip;
    Check(window->NameShown() == Read(legacy, "text_XingMing") && window->ClassShown() == Read(legacy, "text_ZhiYe")
              && window->LevelShown() == Read(legacy, "text_DengJi"),
          "ad / meslek / seviye = eski: '" + window->NameShown() + "' '" + window->ClassShown() + "' '" + window->LevelShown()
              + "' (K.11)");
    Check(window->ExpShown() == Read(legacy, "exppercent") && window->ReputationShown() == Read(legacy, "text_shengyuzhi"),
          "tecrübe '" + window->ExpShown() + "', şöhret '" + window->ReputationShown() + "' (K.12, K.13)");
    const size_t slots = UI::ZelkBagUi::EquipSlots.size();
    Check(size_t(window->SlotsAdopted) == slots, Format("ekipman yuvaları W5'de: {0}/{1} (K.8)", window->SlotsAdopted, slots));
    CheckAttributes();
    const Judges::Texts texts = Judges::TextsIn(*window->Win->Rect());
    Check(texts.Faults.empty(), "karakter: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
    co_await CheckTitles();
}

/// Every value, colour and tooltip follows the column's rules.
void ZelkW5WinTest::CheckAttributes()
{
    // Attributes shown as one value, whose text must equal the column's exactly. Ranges and
    // current/maximum pairs have their own formats and are tested separately below.
    constexpr std::string_view single[] = {"hit", "dodge", "str",  "wis",     "con",     "dex",        "el0",     "el1",    "el2",
                                           "el3", "el4",   "luck", "luckdef", "luckdmg", "luckdmgdef", "antifrz", "antipsn"};
    const ZelkAttrib* const attrib = ZelkSystems::Instance->Attrib();
    // Without loaded attributes there is nothing to compare with, and the lines below dereference
    // the pointer.
    if (!attrib || !attrib->Loaded)
        return Fail("ZelkAttrib yüklenmedi");
    const ZelkW5CharWin& window = *Win<ZelkW5CharWin>();
    const auto& combat = *client->combat;
    // The expected text, bonus and tooltip of one attribute, computed afresh from the live health,
    // mana and level. A level below 1 is passed as 1.
    const auto row = [&](std::string_view key) {
        return Character::ZelkAttribColumn::Get(*attrib, key, combat.Hp, combat.Mp, std::max(1, combat.Level));
    };
    // An attribute the window doesn't know reads as empty text and so fails against a filled one.
    const auto shown = [&](std::string_view key) { return window.AttrShown(key).value_or(""); };

    Check(shown("str") == std::to_string(attrib->StrTotal()) && shown("wis") == std::to_string(attrib->WisdomTotal())
              && shown("con") == std::to_string(attrib->ConTotal()) && shown("dex") == std::to_string(attrib->DexTotal()),
          Format("Güç/Zeka/Fizik/Çeviklik = ZelkAttrib toplamı: {0}/{1}/{2}/{3} (K.35)", shown("str"), shown("wis"), shown("con"),
                 shown("dex")));
    // Both ends come from the column under `key` and `key` + "Max": 10 and 20 must be shown as
    // "10-20".
    const auto isRange = [&](const std::string& key) { return shown(key) == row(key).Text + "-" + row(key + "Max").Text; };
    // Only the part from the slash on is compared, so the current value is left open: "350/500"
    // passes for a maximum of 500. Including the slash keeps "350/1500" from passing as well.
    const auto hasMost = [&](const std::string& key) { return shown(key).ends_with("/" + row(key + "Max").Text); };
    const int64_t least = int64_t(attrib->Patk + attrib->Patk0), most = int64_t(attrib->PatkUp + attrib->Patk1);
    // The column's rule must hold in every case. The sum computed here is demanded in addition
    // only if neither end is negative.
    Check(isRange("patk") && (least < 0 || most < 0 || shown("patk") == Format("{0}-{1}", least, most)),
          Format("Fzk.Saldırı «{0}» = Patk+Patk0 - PatkUp+Patk1 ({1}-{2}; eski gösterim {3:0}-{4:0})", shown("patk"), least, most,
                 attrib->Patk, std::max(attrib->Patk, attrib->PatkUp)));
    Check(isRange("matk"), "B.Saldırı «" + shown("matk") + "» = Matk+Matk0 - MatkUp+Matk1");
    Check(shown("pdef") == row("pdef").Text && shown("mdef") == row("mdef").Text,
          "savunmalar Pdef+Pdef0 «" + shown("pdef") + "», Mdef+Mdef0 «" + shown("mdef") + "»");
    Check(hasMost("hp") && hasMost("mp"), "Can «" + shown("hp") + "», Mana «" + shown("mp") + "» (güncel/maks + bonus)");
    Check(shown("antifrz") == "0%" && shown("antipsn") == "0%",
          "Fzk.Hsr. ▼ / B. Hsr. ▼ «0%» (orijinal int → %f; ipucunda gerçek değer)");

    // Faults are gathered by kind, so that one check per kind can name all the attributes
    // concerned instead of stopping at the first.
    std::vector<std::string> values, colours, tips;
    for (const std::string_view key : single) {
        const auto wanted = row(key);
        if (shown(key) != wanted.Text)
            values.push_back(Format("{0} «{1}» ≠ «{2}»", key, shown(key), wanted.Text));
        // Colours are compared only where the column gives a bonus; an attribute without one has
        // no expected colour.
        if (wanted.Bonus && !(window.AttrColor(key) == ZelkW5CharWin::BonusColor(*wanted.Bonus)))
            colours.emplace_back(key);
    }
    // Elemental defences are read by index, not by key, so they are not part of `single`.
    for (size_t i = 0; i < ZelkAttrib::Elements; i++)
        if (window.ElemDefShown(i) != row("eld" + std::to_string(i)).Text)
            values.push_back("eld" + std::to_string(i));
    // The tooltip is compared in its source form, with markup, against the column's tip text after
    // the same formatting. An empty tooltip is a fault even if the expected one is empty too.
    for (const std::string_view key : {"el0", "eld0", "luck", "luckdef", "luckdmg", "luckdmgdef", "antifrz", "antipsn"})
        if (const std::string tip = window.AttrTipShown(key);
            tip.empty() || tip != Game::ZelkTexts::Format(row(key).TipText).Source())
            tips.emplace_back(key);
    // Both numbers share one rich text, so each colour's hex code is searched for in it. Ends of
    // equal colour are satisfied by the same occurrence, and a missing bonus counts as 0.
    for (const char* key : {"patk", "patkMax"})    // each end of the range has its own colour
        if (const auto colour = ZelkW5CharWin::BonusColor(row(key).Bonus.value_or(0));
            !Base::Contains(window.AttrRich("patk").value_or(""), UI::Markup::Hex(colour)))
            colours.emplace_back(key);
    Check(values.empty(),
          "isabet / kaçış / ana nitelikler / elementler / kritik / emilim = ZelkAttribColumn" + Judges::Named(values));
    Check(colours.empty(), "renkler bonusa göre (K.34; iki değerli satırlarda her değer kendi rengi)" + Judges::Named(colours));
    Check(tips.empty(), "ipuçları 64315-64330 dolu" + Judges::Named(tips));
    Check(!shown("power").empty() && shown("power") == row("power").Text,
          Format("Kar.Gücü «{0}» = CalcBattleAbility (ZelkBattleAbility.Current({1}))", shown("power"), combat.Level));
    std::vector<std::string> all;
    for (const std::string_view key : {"hp", "mp", "patk", "matk", "pdef", "mdef"})
        all.push_back(Format("{0}={1}", key, shown(key)));
    for (const std::string_view key : single)
        all.push_back(Format("{0}={1}", key, shown(key)));
    Step("W5 nitelik değerleri: " + Base::Join(all, " | "));

    const std::vector<std::string> labels = window.AttrLabels();
    // Indexes without a bounds test, so it may be called only after the size has been checked.
    const auto reads = [&](size_t i, uint32_t text) { return labels[i] == Game::ZelkTexts::Get(text); };
    // The size test stands first and keeps the reads in range. Rows 0, 9 and 12 pin down the
    // order; the remaining labels only have to be filled.
    Check(labels.size() == 24 && reads(0, 63372) && reads(9, 4001) && reads(12, 3969)
              && std::ranges::none_of(labels, &std::string::empty),
          Format("nitelik sütunu orijinal sırada ({0} satır): {1} (K.30-K.42)", labels.size(), Base::Join(labels, ", ")));
}

// Needs a live session: the titles are requested by chat command and the answers come back later,
// so the waits before the first comparison matter. The character tab is selected again at the end.
Routine ZelkW5WinTest::CheckTitles()
{
    const ZelkW5CharWin& window = *Win<ZelkW5CharWin>();
    const Titles::ZelkTitles* const titles = ZelkSystems::Instance->Title();
    Chat(".unvan ver 20");    // an honour, and one of the world
    Chat(".unvan ver 23");
    window.Tabs->Select(ZelkW5CharWin::TabTitle);
    // The pointer is tested inside the condition, so a missing title system runs into the time
    // limit rather than a crash.
    co_await WaitFor([=] { return titles && titles->ListKnown && titles->SelectionKnown; }, 5, "unvan listesi");
    // Both flags may have been set before the commands were sent, in which case the wait above
    // ends at once. This pause leaves time for the new titles to arrive.
    co_await Seconds(1.2f);
    if (!titles || !titles->ListKnown)
        co_return;
    for (int32_t slot = 0; slot < Titles::ZelkTitles::Slots; slot++) {
        const int32_t owned = int32_t(std::ranges::count_if(titles->List(), [=](const auto& one) { return one.Slot() == slot; }));
        const auto* const worn = titles->SelectedEntry(slot);
        // One row more than the owned titles, because row 0 is the entry for wearing none: two
        // titles in a column make three rows. With nothing worn, the selected id must be 0.
        Check(window.TitleRows(slot) == owned + 1 && window.TitleSelectedId(size_t(slot)) == (worn ? worn->Id : 0),
              Format("unvan sütunu {0}: {1} satır ({2} unvan), takılı seçili {3} (K.19-K.23, UV.22)", slot,
                     window.TitleRows(slot), owned, window.TitleSelectedId(size_t(slot))));
        Check(window.TitleRowText(size_t(slot), 0) == UI::ZelkNoticeOut::T(35683), "iki sütunda 1. satır «Unvan yok» (UV.6)");
    }
    Step(Format("unvan sekmesi: sütun satırları {0} / {1}, takılı '{2}' / '{3}' (K.19-K.23)", window.TitleRows(0),
                window.TitleRows(1), window.TitleShown(0), window.TitleShown(1)));
    co_await CheckTitleDetail();
    // Both counters are taken before an idle stretch of 1.6 s, long enough to notice a redraw
    // repeated every second. Redraws count as a fault only if no list update arrived meanwhile,
    // since an update may cause one.
    const int32_t drawn = window.TitleRedraws();
    const int32_t heard = titles->ListUpdates;
    co_await Seconds(1.6f);
    Check(titles->ListUpdates != heard || window.TitleRedraws() == drawn,
          Format("unvan: süre zamanlayıcısı yok, 1,6 sn'de yeniden çizim {0} (UV.27)", window.TitleRedraws() - drawn));
    co_await Shot("_karakter_unvan");
    // W5KitChecks follows in CharacterWindow and so starts from the character tab, not from the
    // titles.
    window.Tabs->Select(ZelkW5CharWin::TabCharacter);
    co_await Frames(1);
}

// Picks a title in the first column and checks its information twice: as the separate lines of
// TitleInfo, and as the text the detail area shows. Expects the title list to be filled already.
Routine ZelkW5WinTest::CheckTitleDetail()
{
    constexpr uint32_t starCaption = 25152, timeCaption = 5027;
    ZelkW5CharWin& window = *Win<ZelkW5CharWin>();
    // Row 0 is the entry for no title, so a count of 1 means that none is owned and there is
    // nothing to select.
    Check(window.TitleRows(0) > 1, Format("unvan: onur sütununda {0} satır", window.TitleRows(0)));
    if (window.TitleRows(0) > 1) {
        window.SelectTitleRow(0, 1);
        co_await Frames(1);
        const std::string info = window.TitleInfo(0);
        // Each line is reduced to its visible text, so that colour tags do not disturb the
        // comparison with the plain captions.
        std::vector<std::string> lines;
        for (const std::string_view line : Base::SplitLines(info))
            lines.push_back(UI::Markup::Trusted(std::string(line)).Shown());
        // True only for a line made of stars alone: "★★★" leaves nothing after the replacement,
        // "★★ 2" leaves " 2", and an empty line is refused beforehand.
        const auto isStars = [](std::string line) { return !line.empty() && Base::Replace(line, "★", "").empty(); };
        Check(lines.size() >= 5 && lines[0] == UI::ZelkNoticeOut::T(starCaption) && isStars(lines[1])
                  && std::ranges::count(lines, UI::ZelkNoticeOut::T(timeCaption)) > 0,
              "unvan bilgisi: «Unvan Yıldızı» / yıldızlar / … / «Kalan Süre: » ayrı satırlar (UV.23 / UV.25): "
                  + Base::Join(lines, " | "));
        const std::string seen = UI::Markup::Trusted(window.TitleDetailBody()).Shown();
        // The detail area shows its captions in capitals, so the expected text goes through the
        // same Up conversion before the search.
        const auto isCaption = [&](uint32_t text) { return Base::Contains(seen, UI::ZelkW5Ui::Up(UI::ZelkNoticeOut::T(text))); };
        Check(isCaption(starCaption) && isCaption(timeCaption), "unvan ayrıntısı aynısını gösteriyor: " + Line(seen));
    }
    // Counts over the whole title table, not just the owned titles. Rows with a negative IconId
    // have no icon and are left out.
    int32_t withIcon = 0, found = 0;
    if (const auto table = Titles::ZelkTitles::Table())
        for (const auto& row : table->All())
            if (row.IconId >= 0) {
                withIcon++;
                found += Titles::ZelkTitleVisual::HonorIcon(row.Id) != nullptr;
            }
    // One resolved icon is enough, and a table without icons passes as well; the message gives
    // both counts.
    Check(withIcon == 0 || found > 0,
          Format("baş üstü onur simgesi: simgeli {0} unvanın {1} tanesi Icon.idx'te çözüldü (UV.41)", withIcon, found));
}

}
