/*
 * Compares the lines that tooltips are built from with tables of expected lines, then shows each
 * tooltip and measures it. A Case names a builder, an item, the place where it is looked at and
 * the lines wanted; Find picks the row, Tip::Build makes the lines, and FaultsOf returns what
 * differs, with an empty list meaning a match. Expected wording is taken from the game's texts by
 * number through Words and Beginning, so it follows those texts. The smaller checks at the end
 * inject rows of their own to reach values that they control.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Box.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ZelkItemDb;
using Items::ZelkItemTipData;
using Items::ZelkItemTipRow;
namespace Tip = UI::ZelkW5ItemTip;

namespace {

// The values are numbers of game texts. The enum is unscoped so that they pass as plain uint32_t
// to the text lookups, next to raw numbers such as those in CheckTimeLeft.
enum Line : uint32_t {
    GuardianSword = 24189,
    Level = 65001,
    Wear = 92613,
    Effects = 3952,
    Seal = 3950,
    Strength = 64889,
    Pile = 79684,
    BuyPrice = 18539,
    ExchangePrice = 81378,
    NoTrade = 10740,
    Special = 10744,
    CardKind = 25097,
    CardPlace = 25113,
    CardOrder = 25108,
    NotImproved = 10752,
    Closed = 25111,
    AsMount = 78076,
    MountTitle = 2721,
    MountSpeed = 31759,
    MountTime = 92263,
    Mount = 24208,
    Class = 82645,
    Guardian = 48355,
    Stone = 4889,
    Description = 25119,
    Remembers = 92284,
    Silver = 3527,
    Copper = 3538,
    Attack = 51600001,
    Life = 51600006,
};

/// A line of a tooltip: a text of the game, with what stands in the place for a number, or behind it.
struct Words {
    // Left implicit so that the tables can mix a bare Line with a pair such as {Level, "1"}.
    Words(Line id, std::string_view value = {}) : Id(id), Value(value) {}

    Line Id;
    std::string Value;

    std::string Whole() const;
};

/// What is said of a kind of item in one place, from above to below.
struct Case {
    // What is a format string: {0} becomes the row's number and {1} the count of lines.
    const char *Name, *What;    // the latter about its number and count of lines
    Tip::Builder Kind;
    // 0 asks for the first of the kind. Find also falls back to that when the number is absent,
    // has no icon or belongs to another builder.
    int32_t Id;    // or the first of that kind
    Tip::Ctx Where;
    std::vector<Words> Says;                 // whole lines
    std::vector<Line> Omits, Beside = {};    // lines that begin so; what stands at the right, and nothing else does
};

std::string Words::Whole() const
{
    std::string text = Game::ZelkTexts::Get(Id);
    // With no value there is nothing to fill in, so the search for a place is skipped and nothing
    // is appended.
    bool hasPlace = Value.empty();
    // Longer patterns come first because "%d" is part of the two before it. A value of "240%" must
    // replace all of "%d%%", or the text's own percent signs would remain behind it. Only the
    // first pattern found is used.
    for (const std::string_view place : {"%d /%d", "%d%%", "%d", "&001"})
        if (!hasPlace && Base::Contains(text, place)) {
            text = Base::Replace(text, place, Value);
            hasPlace = true;
        }
    // A text without a place gets its value behind it, after a single space.
    if (!hasPlace)
        text = std::string(Base::Trim(text)) + " " + Value;
    return std::string(Base::Trim(Game::ZelkTexts::Format(Base::Replace(text, "%s", "")).Shown()));
}

/// A text up to its first number.
std::string Beginning(uint32_t id)
{
    // If neither mark occurs, both searches give npos and the whole text is kept. A text used for
    // matching needs words before its number, since an empty beginning would fit every line.
    const std::string text = Game::ZelkTexts::Get(id);
    return Game::ZelkTexts::Format(text.substr(0, std::min(text.find('%'), text.find("&001")))).Shown();
}

const ZelkItemTipRow* Find(const Case& wanted)
{
    const ZelkItemTipRow* first = nullptr;
    for (const ZelkItemTipRow* const row : ZelkItemTipData::All()) {
        // The builder and the icon are tested before the number, so even the wanted item is passed
        // over if it fails one of them.
        if (Tip::BuilderOf(row->Id, row) != wanted.Kind || !ZelkItemDb::Icon(row->Id, true))
            continue;
        if (row->Id == wanted.Id)
            return row;
        if (!first)
            first = row;
    }
    // Null only if the table has no row of this kind with an icon.
    return first;
}

// Gathers all differences instead of stopping at the first, so one failed check names everything
// that is wrong with a tooltip.
std::vector<std::string> FaultsOf(const std::vector<Tip::Line>& lines, const Case& wanted)
{
    std::vector<std::string> faults;
    // Gives the index of the first line that begins so, or lines.size() if there is none.
    const auto find = [&](Line id) {
        return size_t(
            std::ranges::find_if(lines, [&](const Tip::Line& line) { return line.Text.Shown().starts_with(Beginning(id)); })
            - lines.begin());
    };
    // The search goes on behind the last hit, which checks the order as well; other lines may
    // stand between. If A, B, C are wanted and the tooltip has A, C, B, then A is found at 0 and B
    // at 2, and C is reported missing because only the end is left. A missing line does not move
    // the position, so those after it still get a fair search.
    auto at = lines.begin();
    for (const Words& said : wanted.Says) {
        const std::string whole = said.Whole();
        const auto found =
            std::find_if(at, lines.end(), [&](const Tip::Line& line) { return Base::Trim(line.Text.Shown()) == whole; });
        if (found == lines.end())
            faults.push_back(Format("yok: {0} «{1}»", uint32_t(said.Id), whole));
        else
            at = found + 1;
    }
    for (const Line id : wanted.Omits)
        if (find(id) < lines.size())
            faults.push_back(Format("fazla: {0} «{1}»", uint32_t(id), Beginning(id)));
    // The texts at the right must match in full, in number and in order, so a case that lists none
    // also demands that there are none.
    std::vector<std::string> beside, wantedBeside;
    for (const Tip::Line& line : lines)
        if (line.Right)
            beside.push_back(line.Right->Shown());
    for (const Line id : wanted.Beside)
        wantedBeside.push_back(Beginning(id));
    if (beside != wantedBeside)
        faults.push_back(Format("sağda «{0}», beklenen «{1}»", Base::Join(beside, ", "), Base::Join(wantedBeside, ", ")));
    constexpr int32_t descriptionFont = 22;
    // This is the end of the lines if there is no separator; the two checks below then cover the
    // whole tooltip.
    const auto separator = std::ranges::find(lines, true, &Tip::Line::Separator);
    // Takes whichever price line comes first. With neither present it equals lines.size(), and the
    // price check is left out.
    const size_t price = std::min(find(ExchangePrice), find(BuyPrice));
    if (price < lines.size() && (lines[price].Align != Tip::Align::Center || lines.begin() + ptrdiff_t(price) > separator))
        faults.push_back("fiyat ortada, ayraçtan önce değil");
    // Searches only the lines above the separator, and getting the separator back means that none
    // of them has the description's font.
    if (std::ranges::find(lines.begin(), separator, descriptionFont, &Tip::Line::Font) != separator)
        faults.push_back("açıklama ayraçtan önce");
    return faults;
}

}

/// What tooltips say of each kind of item, and how large they are.
Routine ZelkW5Sv49Test::ItemTips()
{
    using enum Tip::Builder;
    using Tip::PriceKind;
    // A price of 120 reads as 1 silver and 20 copper, a hundred copper to one silver. The card
    // below costs 100 and so shows silver alone.
    const std::string price = Words(Silver, "1").Whole() + " " + Words(Copper, "20").Whole();
    // The cases with number 0 take whatever row of their kind comes first, so their expected
    // values, such as level 2 for the transfer paper, depend on the order of the table.
    const Case cases[] = {
        {"kilic",
         "kılıç {0}: Gereken Seviye · Dayanıklılık · Temel Özellikleri · Mühür Özelliği · Ekipman Gücü; 81378 fiyat satırı "
         "açıklamadan önce; usta takasında ticaret satırı yok ({1} satır)",
         Equip,
         150001,
         {.Price = PriceKind::MasterExchange, .PriceValue = 5, .PlayerLevel = 40},
         {GuardianSword, {Level, "1"}, {Wear, "120/120"}, Effects, {Attack, "+6"}, Seal, {Strength, "11"}, {ExchangePrice, "5"}},
         {NoTrade},
         {NotImproved, Closed}},
        {"iksir",
         "iksir {0}: İstifleme sayısı, «Geliştirilmemiş» yok, Fiyatı ({1} satır)",
         Drug,
         411000,
         {.Price = PriceKind::ShopBuy, .PriceValue = 120, .FromShop = true},
         {{Pile, "50"}, Effects, {Life, "+50"}, {BuyPrice, price}},
         {Seal}},
        {"gorev",
         "görev eşyası {0}: istif sonra «※Özel eşyalar» (anlık tür 15), seviye satırı yok ({1} satır)",
         Task,
         590001,
         {.DealType = 15},
         {{Pile, "50"}, Special},
         {Level, BuyPrice}},
        {"binek",
         "binek {0} (tür 5, usta takası bağlamı): Gereken Seviye, Savaş özellikleri / Hareket Hızı / Binme Süresi, fiyat, "
         "ticaret satırı yok (tanım, oyuncu paneli) ({1} satır)",
         Ride,
         451023,
         {.Price = PriceKind::MasterExchange, .PriceValue = 800},
         {Mount, {Level, "1"}, AsMount, MountTitle, {MountSpeed, "240%"}, {MountTime, "2.0"}, {ExchangePrice, "800"}},
         {NoTrade}},
        {"tas",
         "taş {0} (tür 4, Gem kurucusu): İstifleme, fiyat, seviye satırı yok ({1} satır)",
         Gem,
         423128,
         {.Price = PriceKind::MasterExchange, .PriceValue = 10},
         {{Pile, "20"}, {ExchangePrice, "10"}},
         {Level}},
        {"malzeme",
         "malzeme {0} (tür 3, Stuff): istif, etki bloğu yok ({1} satır)",
         Stuff,
         480000,
         {.FromShop = true},
         {Stone, {Pile, "50"}},
         {Effects}},
        {"isinlanma",
         "ışınlanma kâğıdı {0} (tür 13): fiyat satırı YOK ({1} satır)",
         Transfer,
         0,
         {.Price = PriceKind::ShopBuy, .PriceValue = 100},
         {{Level, "2"}, Remembers},
         {BuyPrice}},
        {"kart",
         "kart {0} (tür 14): tam ipucu, orijinal sıra — ad, kart türü, yuva, yuva sırası, fiyat ({1} satır)",
         Card,
         0,
         {.Price = PriceKind::ShopBuy, .PriceValue = 100},
         {CardKind, CardPlace, CardOrder, {BuyPrice, Words(Silver, "1").Whole()}},
         {}},
    };
    const auto sword = Tip::Build(150001);
    Check(!sword.empty() && sword[0].Text.Shown().ends_with("[+0]") && sword[0].Align == Tip::Align::Left,
          "kılıç adı + [+0] (2752), sol");
    Check(Tip::Preloaded, "ipucu tabloları dünyaya girişte bir kez arka planda yüklendi (PreloadAsync)");
    const auto root = UI::ZelkW5Windows::Instance->Scaled;
    // A small node near the middle of the screen for the tooltip to be placed by, used for all
    // cases and destroyed after the last.
    const auto anchor = UI::ZelkW5Ui::R("IpucuCapa", root, {0.5f, 0.5f}, {-300, 200}, {44, 44});
    for (const Case& each : cases) {
        const ZelkItemTipRow* const row = Find(each);
        // A kind without a usable row is reported as skipped, not as failed.
        if (!row) {
            Skip(Format("{0} ipucu", each.Name), "tabloda bu türden simgeli eşya yok");
            continue;
        }
        const auto lines = Tip::Build(row->Id, each.Where);
        std::vector<std::string> told;
        for (const Tip::Line& line : lines)
            told.push_back(line.Text.Shown());
        Step(Format("{0}: {1}", row->Id, Base::Join(told, " | ")));
        const auto isMadeUp = [](const std::string& line) {
            return Base::Contains(line, "Gereken seviye:") || line.starts_with("Adet:");
        };
        Check(std::ranges::none_of(told, isMadeUp), "uydurma satır yok («Gereken seviye:», «Adet:»)");
        // The tooltip is built from the row's number alone, with no item that could have stored a
        // place, so it must say that there is no record.
        if (each.Kind == Transfer)
            Check(std::ranges::any_of(told, [](const std::string& line) { return Base::Contains(line, "Kayıt Yok"); }),
                  "ışınlanma kâğıdı: «Kayıt Yok»");
        const std::vector<std::string> faults = FaultsOf(lines, each);
        Check(!lines.empty() && lines[0].Font == 1 && Base::Contains(lines[0].Text.Shown(), ZelkItemDb::Name(row->Id))
                  && faults.empty(),
              Format(each.What, row->Id, lines.size()) + Judges::Named(faults));
        Tip::Show(root, anchor, row->Id, each.Where);
        // The sizes are read one frame after showing, once the box has been laid out.
        co_await Frames(1);
        const Judges::Texts texts = Judges::TextsIn(*Tip::Box);
        // The lower bound is the scaled standard width, and the upper one leaves 32 units of the
        // root free. On a very narrow root that could fall below the lower bound, which the max
        // prevents.
        const float least = Tip::Scale * Tip::Width, most = std::max(least, root->Width() - 32);
        // The smallest text allowed grows with the screen: 10 pixels at a height of 1080, about
        // 13.3 at 1440, less a little for rounding.
        Check(Tip::IsShown() && texts.Faults.empty() && Tip::Box->Width() >= least - 0.01f && Tip::Box->Width() <= most + 0.01f
                  && Judges::IsOnScreen(Tip::Box) && texts.Smallest >= float(height) * 10 / 1080 - 0.05f,
              Format("ipucu {0}: genişlik {1:0} ≥ 220×{2:0.00} (RTX-10 C: sağ ekli satır sığsın diye genişleyebilir), en küçük "
                     "yazı {3:0.0} "
                     "ekran px (≥ 10)",
                     each.Name, Tip::Box->Width(), Tip::Scale, texts.Smallest)
                  + Judges::Named(texts.Faults));
        co_await Shot(Format("ipucu_{0}", each.Name));
    }
    // The tooltip is hidden before the node it was placed by is destroyed.
    Tip::Hide();
    anchor->MyNode().Destroy();
    // These inject rows into the item table, so they run after the loop above, where Find walks
    // through that table.
    CheckTimeLeft();
    CheckBound();
    CheckRequirements();
}

/// Who may use it, how long it lasts and what it is for.
void ZelkW5Sv49Test::CheckRequirements()
{
    constexpr int32_t sword = 150998, thing = 999980;
    constexpr uint32_t anyText = GuardianSword;
    // WearMax is counted in hundredths here, so 3700 has to read "37/37". The two bits of NeedPro
    // must still give a single class name.
    ZelkItemTipData::InjectForTest(
        {.Id = sword, .NameId = 62449, .NeedLevel = 5, .NeedPro = 0x202, .WearMax = 3700, .TipDisplayType = 0, .Star = 1});
    // The description borrows the guardian sword's text, because any text known to exist will do.
    ZelkItemTipData::InjectForTest({.Id = thing, .NameId = 62449, .TipDisplayType = 7, .EffectDesc = anyText});
    const Case cases[] = {
        {"kılıç",
         "",
         Tip::Builder::Equip,
         sword,
         {},
         {{Level, "5"}, {Class, Words(Guardian).Whole()}, {Wear, "37/37"}, {Strength, "13"}},
         {},
         {Closed}},
        {"eşya", "", Tip::Builder::Task, thing, {.DealType = 15}, {Special, Description, GuardianSword}, {Level}}};
    for (const Case& each : cases) {
        // Built from the case's own number without Find, as the rows were injected just above.
        const auto lines = Tip::Build(each.Id, each.Where);
        const std::vector<std::string> faults = FaultsOf(lines, each);
        Check(faults.empty(), std::string(each.Name) + ": seviye, sınıf, dayanıklılık, güç, açıklama" + Judges::Named(faults));
    }
    const auto lines = Tip::Build(thing, cases[1].Where);
    // FaultsOf accepts other lines in between, so the exact place is checked here: name at 0, pile
    // at 1, this line at 2.
    Check(lines.size() > 2 && lines[2].Text.Shown() == Words(Special).Whole(), "«※Özel eşyalar» addan ve istiften hemen sonra");
    Check(Tip::IconOffset(Tip::Builder::Stuff) == 5, "malzeme simgesi 5 aşağıda");
}

/// A shop says beforehand what can't be traded on.
void ZelkW5Sv49Test::CheckBound()
{
    constexpr int32_t bound = 999990, mounts = 5;
    ZelkItemTipData::InjectForTest({.Id = bound, .NameId = 62449, .DealType = 10, .TipDisplayType = mounts});
    const auto isSaid = [](const Tip::Ctx& where) {
        const auto lines = Tip::Build(bound, where);
        return std::ranges::any_of(lines,
                                   [](const Tip::Line& line) { return line.Text.Shown().starts_with(Beginning(NoTrade)); });
    };
    // Checked both ways: the same row must give the warning in a shop and stay silent elsewhere.
    Check(isSaid({.FromShop = true}) && !isSaid({}), "binek dükkân yolunda: «" + Beginning(NoTrade) + "» (DEAL 10)");
}

/// Things that wear off tell when.
void ZelkW5Sv49Test::CheckTimeLeft()
{
    for (const auto& [kind, text] : {std::pair(1, 9376u), {2, 9385u}}) {
        // 30 days are 2592000 seconds and 5 hours 18000, together 2610000. With WearTimeLost set,
        // WearMax is a time in seconds and not the wear of a sword. Adding the kind gives 999991
        // and 999992, which keeps both rows apart from the one in CheckBound.
        constexpr int32_t nobodys = 999990, thirtyDaysFiveHours = 2610000;
        const ZelkItemTipRow row{
            .Id = nobodys + kind, .NameId = 62449, .WearMax = thirtyDaysFiveHours, .WearTimeLost = kind, .TipDisplayType = 7};
        ZelkItemTipData::InjectForTest(row);
        const auto lines = Tip::Build(row.Id);
        const auto left =
            std::ranges::find_if(lines, [](const auto& line) { return line.Text.Shown() == "Kalan Süre: 30 gün 5 saat"; });
        // The line after the remaining time tells which kind of countdown it is. Both end tests
        // must come first, or left[1] could read past the last line.
        Check(left != lines.end() && left + 1 != lines.end() && left[1].Text.Shown() == Beginning(text),
              Format("kalan süre {0} (WEAR_TIMELOST {1}): «{2}» + {3} «{4}»", row.Id, kind,
                     left == lines.end() ? "" : left->Text.Shown(), text, Beginning(text)));
    }
}

}
