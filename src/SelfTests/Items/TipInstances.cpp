/*
 * Gives items a history by writing their records by hand, then compares the tooltip's lines,
 * colours and pictures with what that history should add. Play looks for one suitable piece of
 * equipment, and its row and first effect serve the parts that follow. Refining puts the item into
 * bag cell (7,0), Suit clears that cell for a piece of its own, and Curse brings the first item
 * back with a new record, so these three depend on their order. OtherKinds builds its lines
 * directly and shows nothing on screen.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/EquipSlots.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Color;
using Engine::Seconds;
using Items::ItemWholeInfo;
using Items::ZelkItemBaseEffects;
using Items::ZelkItemDb;
using Items::ZelkItemTipData;
using Items::ZelkItemTipRow;
using UI::ZelkNoticeOut::CFormat;
namespace Tip = UI::ZelkW5ItemTip;
using Lines = std::vector<Tip::Line>;

namespace {

/// What an item's own history adds to its tooltip: refining, seals, gems, a curse, the rest of its suit.
class TipInstances final : public TezgahStep {
    // Places in a record's list of effects. The seal's place is also its bit in the flags: 1 << 16
    // is 65536.
    enum Slots : size_t { FirstSeal = 16, Hidden = 29 };
    // Layout of a suit's row: members start at field 2 and take four fields each, so the third
    // member's id is at 2 + 2 × 4 = 10. An id of -1 ends the list, which holds at most eight.
    enum Members : size_t { First = 2, PerMember = 4, Most = 8 };
    static constexpr uint32_t FirstSealOpen = 1u << FirstSeal;
    static constexpr int32_t CardRank = 3, Refined = 5;
    static inline const Color Blue = Color::Of(1, 127, 255);

    Engine::Ref<UI::ZelkBagUi> window;
    const ZelkItemTipRow* row = nullptr;
    // Stays -1 when no suitable row is found, and the first check then prints it.
    int32_t effect = -1;
    ItemPtr item;

    static std::string Key(std::string_view key)
    {
        const std::string text = Game::ZelkTexts::ByKey(key);
        // A text that starts with '#' counts as not found and becomes empty, so the checks can
        // test for that.
        return text.starts_with('#') ? "" : Plain(text);
    }
    // Gives the number of lines when nothing matches. Callers therefore compare with the size
    // before they use the result as an index.
    static size_t Find(const Lines& lines, auto test) { return size_t(std::ranges::find_if(lines, test) - lines.begin()); }
    static size_t FindText(const Lines& lines, const std::string& text)
    {
        // An empty text counts as not found; otherwise it would match the first blank line, such
        // as a separator without words.
        return text.empty() ? lines.size() : Find(lines, [&](const auto& line) { return line.Text.Shown() == text; });
    }
    static bool IsRed(const Color& colour) { return colour.R > 0.99f && colour.G < 0.01f; }

    /// The record of one that was refined so often: each level adds two to the table's effects.
    std::shared_ptr<ItemWholeInfo> Record(int32_t curse, int32_t refined) const
    {
        const auto record = std::make_shared<ItemWholeInfo>();
        record->ExcelId = uint32_t(row->Id);
        record->CurseLevel = uint8_t(curse);
        record->LevelupItemLevel = refined;
        // A slot without a base effect is left unset. For a base value of 10 refined five times,
        // 10 + 2 × 5 = 20 is stored, and the upper bound is raised by the same amount.
        for (int32_t i = 0; i < int32_t(ZelkItemTipRow::EffectSlots); i++)
            if (const auto base = ZelkItemBaseEffects::DefSlot(row, i))
                record->SetEffect(size_t(i), base->Id, float(base->Value + 2 * refined), float(base->Upper + 2 * refined),
                                  base->Range ? 2 : 1);
        return record;
    }
    Routine Show()
    {
        // The cell is refreshed first so that it holds the item just put there; the tooltip is
        // then asked of that cell and gets one frame to be laid out.
        RedrawBag();
        window->ShowTip(BagCell(7, 0));
        co_await Frames(1);
    }

    Routine Play() override
    {
        window = client->ui->Items;
        const auto rows = ZelkItemTipData::All();
        // The item must wear out, be worn as one of the types 1 to 11, have a picture, and have a
        // first effect with a tooltip text. Without that text the lines made from the effect
        // couldn't be found again.
        const auto fits = [](const ZelkItemTipRow* each) {
            const int32_t type = Tip::EquipTypeById(each->Id);
            const auto base = ZelkItemBaseEffects::DefSlot(each, 0);
            return each->WearMax > 0 && type >= 1 && type <= 11 && ZelkItemDb::Icon(each->Id, true) && base
                   && ZelkItemBaseEffects::HasTip(base->Id);
        };
        const auto found = std::ranges::find_if(rows, fits);
        if (found != rows.end()) {
            row = *found;
            effect = ZelkItemBaseEffects::DefSlot(row, 0)->Id;
        }
        Check(row, Format("ekipmanın 0. taban yuvası: etki {0}", effect));
        // Leaves before anything is switched, since every later part needs the row or its effect.
        if (!row)
            co_return;
        undo.SwitchOff(window);
        window->Bag->MyNode().SetActive(true);
        // Clears the suit override as well, though Suit does so itself: if Suit stops halfway, it
        // would otherwise colour the tooltips of later steps.
        undo.Later([this] {
            Tip::SuitStateOverride = {};
            window->HideTip(BagCell(7, 0));
            window->Bag->MyNode().SetActive(false);
        });
        co_await Seconds(0.3f);
        co_await Refining();
        co_await Suit();
        co_await Curse();
        OtherKinds();
    }

    Routine Refining()
    {
        const auto kinds = ZelkItemDb::All();
        // A gem of at least level 1 that has a picture. If there is none, that check fails, but
        // the rest of the part goes on without a gem.
        const auto gem = std::ranges::find_if(
            kinds, [](const auto* kind) { return ZelkItemTipData::GemLevel(kind->Id) >= 1 && ZelkItemDb::Icon(kind->Id, true); });
        Check(gem != kinds.end(), gem == kinds.end() ? "LingShiUpLevel.bin okundu, taş  sv -1"
                                                     : Format("LingShiUpLevel.bin okundu, taş {0} sv {1}", (*gem)->Id,
                                                              ZelkItemTipData::GemLevel((*gem)->Id)));
        item = Put(row->Id, {1, 7, 0}, 774005);
        // Takes the place of the plain record that Put made. The table holds the same item, so
        // nothing has to be put again. The reference below stays good until Curse sets another
        // record.
        item->Raw = Record(0, Refined);
        ItemWholeInfo& record = *item->Raw;
        // The same effect is used in every place, with a different value each time: 7 hidden, 9
        // sealed, 4 and 6 on the gem.
        record.SetEffect(Hidden, effect, 7, 0, 1);
        record.SetEffect(FirstSeal, effect, 9, 0, 1);
        record.FunItemActiveFlag = 2;
        record.CardHoleCount = 3;
        // Opens the first seal alone. The one after it stays closed, which the tooltip has to say
        // at the right of the open seal's line.
        record.SubEffectFlag |= FirstSealOpen;
        // The first of the three holes is filled and the other two are empty, which gives the
        // three pictures expected further down.
        record.CardHoleIndex[0] = 1;
        if (gem != kinds.end()) {
            Protocol::Game::ItemChildInfo card;
            card.ExcelId = uint32_t((*gem)->Id);
            card.HoleIndex = 0;
            card.CardRank = CardRank;
            card.SetEffect(FirstSeal, effect, 4, 0, 1);
            card.SetEffect(FirstSeal + 1, effect, 6, 0, 1);
            // The list takes a copy of the card, so its effects have to be set before this line.
            record.Gems = {card};
        }
        item->Star = 3;
        item->Upgrade = Refined;
        item->Wear = row->WearMax;
        co_await Show();
        CheckTip("ilk gösterim");
        // A copy, so the checks go on reading this tooltip whatever is shown afterwards.
        const Lines lines = Tip::ShownLines;

        const std::string gain = Tx(75207);
        // Both the words and the colour have to fit. Every text starts with an empty prefix, so
        // the check also asks that the prefix isn't empty.
        const size_t gained =
            Find(lines, [&](const auto& line) { return line.Text.Shown().starts_with(gain) && line.Color == Blue; });
        // Searched for in order not to be found: a refined item must not carry the words for an
        // unrefined one, so the result has to equal the number of lines.
        const size_t plain = Find(lines, [](const auto& line) { return line.Right && line.Right->Shown() == Tx(10752); });
        Check(!gain.empty() && gained < lines.size() && plain == lines.size(),
              "+5: taban satırı tablo değeriyle, altında 75207 «" + gain + "» önekli mavi fark satırı, «Geliştirilmemiş» yok");
        const std::string hidden = Key("LABEL_CHENGXU_CHONGWU_0605_051_897");
        const size_t hiddenAt = FindText(lines, hidden);
        // One comparison covers two cases. A heading that wasn't found gives the size, and one
        // that stands last has no line below it; both fail before the next line is read.
        Check(hiddenAt + 1 < lines.size() && lines[hiddenAt + 1].Color == Blue,
              "灵力 başlığı «" + hidden + Format("» + mavi satır (yuva {0})", int32_t(Hidden)));
        const size_t seal = FindText(lines, Tx(3950));
        Check(seal + 1 < lines.size() && lines[seal + 1].Color == ZelkItemTipData::Color("EffectPlus") && lines[seal + 1].Right
                  && lines[seal + 1].Right->Shown() == Tx(25111),
              "mühür: etkin yuva 16 EffectPlus renginde, ilk boş yuva → «Kapalı» o satırın sağında");
        if (gem != kinds.end())
            CheckGem(lines, ZelkItemDb::Name((*gem)->Id));
        // The size is tested first because it is unsigned: with fewer than two lines, size minus
        // two would wrap round to a huge index.
        Check(lines.size() > 1 && lines.back().Text.Shown() == Tx(25118) && lines[lines.size() - 2].Separator,
              "oyulmuş: ayraç + 25118 en sonda");
        const size_t holes = Find(lines, [](const auto& line) { return !line.Pics.empty(); });
        std::vector<std::string> pictures;
        // A picture that is missing is written as a dash, so it shows up as a difference in the
        // list and isn't read through a null pointer.
        if (holes < lines.size())
            for (const auto& picture : lines[holes].Pics)
                pictures.push_back(picture ? picture->Name : "-");
        Check(pictures == std::vector<std::string>{"QX_PIC_GEM_LEVEL1", "QX_PIC_GEM_LEVEL0", "QX_PIC_GEM_LEVEL0"}
                  && holes < FindText(lines, Tx(3952)),
              "delik resim satırı (HoleDesc): " + List(pictures, ", ")
                  + " — taban etkilerinden önce, mor kart → LEVEL1, boş → LEVEL0");
        Step("  ipucu boşlukları: " + (Tip::InstanceGaps.empty() ? std::string("yok") : List(Tip::InstanceGaps, "; "))
             + " | sabit boşluklar: kara altın / ruh varyantları (mühür puanı / aralığı ve beceri bağlı adlar RTX-5 ile geldi)");
        co_await Shot("esya_ipucu_gelismis");
    }

    void CheckGem(const Lines& lines, const std::string& name)
    {
        const std::string hole = Key("DIALOG_FUCK_MICROSOFT_120325_001_009_7990");
        // Without the guard, an unknown heading would leave a bare colon to search for.
        const size_t title =
            Find(lines, [&](const auto& line) { return !hole.empty() && line.Text.Shown().starts_with(hole + ":"); });
        Check(title < lines.size() && Base::Contains(lines[title].Text.Shown(), name),
              "taş başlığı «" + hole + ": " + name + "» + etki satırı");
        // Built from the gem's second effect, whose value is 6. The line has to read as the
        // effect's prefix followed by +6.
        const std::string second = Plain(ZelkItemBaseEffects::PrefixText(effect) + " +6");
        // The title is followed by two effect lines. Testing the further one against the size
        // covers both, also when the title wasn't found.
        Check(title + 2 < lines.size() && lines[title + 1].Color == Tip::CardColor(CardRank)
                  && lines[title + 2].Color == Tip::CardColor(CardRank) && lines[title + 2].Text.Shown() == second,
              "taş satırları kartın renginde (rütbe 3 → yıldız 2 rengi), etkin bayrağı aranmıyor; 2. satır orijinal tuhaflık «"
                  + second + "»");
    }

    Routine Suit()
    {
        const auto rows = ZelkItemTipData::All();
        // Needs at least three members, so that worn, carried and missing can be told apart, and a
        // kind whose tooltip is built as equipment.
        const auto found = std::ranges::find_if(rows, [](const ZelkItemTipRow* each) {
            const auto* const suit = each->SuitId == -1 ? nullptr : ZelkItemTipData::Suit(each->SuitId);
            return suit && (*suit)[First + 2 * PerMember] != -1 && Tip::BuilderOf(each->Id, each) == Tip::Builder::Equip;
        });
        Check(found != rows.end(), found == rows.end() ? "SuitItemInfo.bin okundu, takımlı ekipman  (takım )"
                                                       : Format("SuitItemInfo.bin okundu, takımlı ekipman {0} (takım {1})",
                                                                (*found)->Id, (*found)->SuitId));
        if (found == rows.end())
            co_return;
        const ZelkItemTipData::SuitRow& suit = *ZelkItemTipData::Suit((*found)->SuitId);
        const auto member = [&](size_t k) { return suit[First + PerMember * k]; };
        // Pretends a state for each piece: 2 is worn, for the first two; 1 is in the bag, for the
        // third; 0 is missing, for everything else. The bag and the worn items don't have to be
        // filled for this.
        Tip::SuitStateOverride = [=](int32_t id) { return id == member(0) || id == member(1) ? 2 : id == member(2) ? 1 : 0; };
        const auto record = std::make_shared<ItemWholeInfo>();
        record->ExcelId = uint32_t((*found)->Id);
        // The checks below read these lines, built while the override is in place. The piece shown
        // afterwards is for the picture.
        const Lines lines = Tip::Build((*found)->Id, {.Instance = record});
        // Both items use cell (7,0), so the first has to go before the piece is put there. The
        // piece goes in its turn before Curse needs the cell.
        Drop(item);
        const ItemPtr piece = Put((*found)->Id, {1, 7, 0}, 774006);
        piece->Wear = (*found)->WearMax;
        co_await Show();
        co_await Shot("esya_ipucu_takim");
        Drop(piece);
        Tip::SuitStateOverride = {};

        size_t members = 0;
        // The limit is tested before the field is read, so the highest one touched is 2 + 4 × 7 =
        // 30.
        while (members < Most && member(members) != -1)
            members++;
        const std::string name = Tx(uint32_t(suit[1]));
        const size_t at = FindText(lines, name);
        // The name's line is followed by one line for each member. If the name wasn't found or
        // lines are missing, this is false and the loop reads nothing.
        bool right = at + members < lines.size() && lines[at].Align == Tip::Align::Left;
        // With five members the colours have to run worn, worn, carried, missing, missing. The
        // loop ends at the first that differs.
        for (size_t k = 0; right && k < members; k++)
            right = lines[at + 1 + k].Color == ZelkItemTipData::Color(k < 2 ? "SuitUsing" : k == 2 ? "SuitHold" : "SuitLack");
        const Color bonus = ZelkItemTipData::Color("EffectSuit");
        const auto effects = std::ranges::count(lines, bonus, &Tip::Line::Color);
        // Two worn pieces give 2 − 1 = 1 effect line. None is accepted as well; if there is one,
        // it has to stand above the suit's name.
        Check(right && effects <= 1 && (effects == 0 || Find(lines, [&](const auto& line) { return line.Color == bonus; }) < at),
              Format("takım: «{0}» (sola), {1} parça giyili / çantada / eksik renkleriyle, eksik takımda 2 − 1 = {2} etki satırı "
                     "(EffectSuit) adın üstünde",
                     name, members, effects));
        std::vector<std::string> shown, parts;
        for (size_t i = at - std::min(at, size_t(effects)); i < std::min(lines.size(), at + members + 1); i++)
            shown.push_back(lines[i].Text.Shown());
        for (size_t k = 0; k < members; k++)
            parts.push_back(Format("{0}:{1}", member(k), suit[First + PerMember * k + 1]));
        Step("  takım satırları: " + List(shown, " / ") + " | parçalar " + List(parts, ","));
    }

    Routine Curse()
    {
        // Curse level 2 and no refining, so the values start from the table's own. The item has to
        // be put into the table again because Suit took it out.
        item->Raw = Record(2, 0);
        item->Upgrade = 0;
        bag->Table.Put(item);
        co_await Show();
        const Lines lines = Tip::ShownLines;
        // The 2 filled in here is the curse level given to the record above.
        const std::string curse = Plain(CFormat(Game::ZelkTexts::ByKey("MISC_CHENGXU_XIESI_614_2266"), {2}));
        // Index 2 is the third line, just below the name and the kind. The size is tested before
        // it is read.
        Check(lines.size() > 2 && lines[2].Text.Shown() == curse && IsRed(lines[2].Color),
              "lanet satırı «" + curse + "» ad + tür satırının altında, kırmızı");
        // Works on a copy, so the table's own entry keeps its value. A base value of 100 has to
        // read as 80 on the cursed item.
        auto weaker = *ZelkItemBaseEffects::DefSlot(row, 0);
        weaker.Value *= 0.8;
        weaker.Upper *= 0.8;
        const std::string wanted(Base::Trim(Plain(ZelkItemBaseEffects::Text(weaker))));
        // Spaces at the ends are cut from both sides of the comparison, so only the words, the
        // number and the colour decide.
        Check(std::ranges::any_of(lines,
                                  [&](const auto& line) { return Base::Trim(line.Text.Shown()) == wanted && IsRed(line.Color); }),
              "lanetli taban satırı kırmızı, tablo değeri × 0,8 «" + wanted + "»");
        std::vector<std::string> clashes;
        const auto texts = Tip::RowRects();
        // Takes each pair of rows once. They clash if they overlap by more than 1 across and by
        // more than 2 in height: rows from 10 to 30 and 29 to 49 share 1 and pass, but 10 to 30
        // and 27 to 47 share 3 and are reported.
        for (size_t a = 0; a < texts.size(); a++)
            for (size_t b = a + 1; b < texts.size(); b++)
                if (const Engine::Rect &x = texts[a].first, &y = texts[b].first;
                    std::min(x.Right(), y.Right()) - std::max(x.X, y.X) > 1
                    && std::min(x.Top(), y.Top()) - std::max(x.Y, y.Y) > 2)
                    clashes.push_back("«" + texts[a].second + "» × «" + texts[b].second + "»");
        // An empty list of rows fails too, since it would otherwise count as free of clashes.
        Check(!texts.empty() && clashes.empty(), Format("ipucu satırları birbirine binmiyor, kutu {0:0} ref", Tip::LastWidth)
                                                     + (clashes.empty() ? "" : ": " + List(clashes, "; ")));
        co_await Shot("esya_ipucu_lanet");
    }

    /// Wings, medals and mounts leave out what they can't have.
    void OtherKinds()
    {
        using GameData::Items::EquipSlots::GetEquipType;
        struct Kind {
            const char* Name;
            bool (*Is)(int32_t id);
            uint32_t Title;    // that must not stand there
            const char* Says;
        };
        constexpr int32_t wings = 48;
        const Kind kinds[] = {
            {"kanat", [](int32_t id) { return int32_t(GetEquipType(id)) == wings; }, 3950,
             "kanat {0}: «Geliştirilmemiş» yok, mühür bölümü yok"},
            {"madalya", [](int32_t id) { return id >= 660400 && id <= 660500; }, 10752,
             "şöhret madalyası {0}: «Geliştirilmemiş» yok"},
            {"binek", [](int32_t id) { return id >= 450000 && id <= 459999; }, 3952, "binek {0}: taban etkilerinde başlık yok"}};
        auto rows = ZelkItemTipData::All();
        // Rows with a base effect in their first slot move to the front, and the order is
        // otherwise kept. The search below thus takes such a row first and falls back on others if
        // there is none.
        std::ranges::stable_partition(rows, [](const auto* each) { return bool(ZelkItemBaseEffects::DefSlot(each, 0)); });
        for (const Kind& kind : kinds) {
            const auto found = std::ranges::find_if(rows, [&](const auto* each) { return kind.Is(each->Id); });
            // A kind that the table doesn't have is skipped, not failed, and the remaining kinds
            // are still looked at.
            if (found == rows.end()) {
                Skip(Format("{0} ipucu", kind.Name), "tabloda yok");
                continue;
            }
            const auto record = std::make_shared<ItemWholeInfo>();
            record->ExcelId = uint32_t((*found)->Id);
            // The item has an effect and isn't refined, which are the conditions under which
            // ordinary equipment could show the unwanted lines. Their absence therefore says
            // something.
            record->SetEffect(0, effect, 5, 0, 1);
            const Lines lines = Tip::Build((*found)->Id, {.Upgrade = 0, .Instance = record});
            // Some of these words stand at the right of a line, so both its sides are compared.
            const auto reads = [](const Tip::Line& line, uint32_t id) {
                return line.Text.Shown() == Tx(id) || (line.Right && line.Right->Shown() == Tx(id));
            };
            // Having no lines at all would satisfy the second condition, so the tooltip must first
            // prove not to be empty.
            Check(!lines.empty()
                      && std::ranges::none_of(lines,
                                              [&](const auto& line) { return reads(line, 10752) || reads(line, kind.Title); }),
                  Format(kind.Says, (*found)->Id));
        }
    }
};

// Seventh in order, and playable alone by this name.
const TezgahStep::Entry<TipInstances> tipInstances(7, "ipucuornek");

}

}
