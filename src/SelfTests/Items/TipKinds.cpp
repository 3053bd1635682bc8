/*
 * Puts chosen items into the bag, shows their tooltips and judges the drawn lines, colours and
 * rectangles. Play opens the bag window, then runs two long-name checks, the pet egg, a glyph
 * check and the sealed equipment in turn. Each item goes the same way: a row is picked from the
 * tip table, Put places it, Show draws its tip, the checks read it and Drop removes it. The checks
 * read the lines and rectangles that the Tip namespace holds for the tip on display, so they must
 * run before the next Show. Where the tables have no fitting row, a check is skipped, not failed.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Engine/Ui/Text/Font.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/EquipSlots.h"
#include "GameData/Tables/SkillRelateEffectTable.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Seconds;
using Items::ItemWholeInfo;
using Items::ZelkItemBaseEffects;
using Items::ZelkItemDb;
using Items::ZelkItemTipData;
using Items::ZelkItemTipRow;
namespace Tip = UI::ZelkW5ItemTip;

namespace {

/// Tooltips of long names, pet eggs and sealed equipment.
class TipKinds final : public TezgahStep {
    // The index of the first effect slot that Seals fills, and also that slot's bit in
    // SubEffectFlag, so one constant must serve both uses.
    static constexpr size_t FirstSeal = 16;
    Engine::Ref<UI::ZelkBagUi> window;

    // The bag is redrawn first, so that the cell looked up by the item's X and Y already belongs
    // to the item just put there. The tip stays up when this returns; the callers read its lines
    // afterwards.
    Routine Show(const ItemPtr& item)
    {
        RedrawBag();
        window->ShowTip(BagCell(item->X, item->Y));
        co_await Frames(2);
    }
    static bool AnyLine(auto test) { return std::ranges::any_of(Tip::ShownLines, test); }
    // An empty part counts as not found. Each string contains the empty string, so without this
    // test a text missing from the tables would pass unnoticed.
    static bool AnyText(std::string_view part)
    {
        return !part.empty() && AnyLine([&](const auto& line) { return Base::Contains(line.Text.Shown(), part); });
    }

    Routine Play() override
    {
        window = client->ui->Items;
        undo.SwitchOff(window);
        window->Bag->MyNode().SetActive(true);
        // Registered before the first wait, so the hiding of tip and bag is already queued when a
        // later check leaves early.
        undo.Later([this] {
            Tip::Hide();
            window->Bag->MyNode().SetActive(false);
        });
        co_await Seconds(0.3f);
        co_await LongName(Tip::Builder::Task, "gorev");
        co_await LongName(Tip::Builder::Equip, "techizat");
        co_await Egg();
        CheckQuestionMark();
        co_await Seals();
    }

    /// The longest name of its kind keeps clear of the icon.
    Routine LongName(Tip::Builder builder, const char* name)
    {
        const ZelkItemTipRow* longest = nullptr;
        size_t most = 0;
        // Length is counted in UTF-16 units and must beat the best so far, so the first of equally
        // long names wins and an empty name never does. Rows of another builder or without an icon
        // are passed over, however long their names.
        for (const ZelkItemTipRow* const row : ZelkItemTipData::All())
            if (const size_t length = Base::Utf16Length(ZelkItemDb::Name(row->Id));
                length > most && Tip::BuilderOf(row->Id, row) == builder && ZelkItemDb::Icon(row->Id, true)) {
                longest = row;
                most = length;
            }
        if (!longest)
            co_return Skip(Format("J79 uzun ad ({0})", Base::EnumName(builder)), "tabloda yok");
        const ItemPtr item = Put(longest->Id, {1, 6, 1}, 774201);
        // Show needs a cell to point at, so its absence ends the check here. The item is dropped
        // on this path too, because the Drop at the end isn't reached.
        if (!BagCell(6, 1)) {
            Drop(item);
            co_return Fail(Format("J79 uzun ad ({0}): çanta hücresi yok", Base::EnumName(builder)));
        }
        co_await Show(item);
        // Gathers the text of each row whose rectangle isn't clear of the icon, so that a failure
        // names the rows that collide.
        std::vector<std::string> below;
        for (const auto& [area, text] : Tip::RowRects())
            if (!Judges::AreClear(area, Tip::IconRect))
                below.push_back(text);
        // Having rows at all is part of the test: with no rectangles the list of collisions would
        // be empty as well, and a tip that drew nothing would pass.
        Check(!Tip::RowRects().empty() && below.empty(),
              Format("J79 {0} {1} «{2}» ({3} harf): simgenin ({4:0},{5:0} {6:0}×{7:0}) altında yazı yok", Base::EnumName(builder),
                     longest->Id, item->Name(), most, Tip::IconRect.X, Tip::IconRect.Y, Tip::IconRect.Width, Tip::IconRect.Height)
                  + (below.empty() ? Format("; simge bandında daraltılan satır {0}", Tip::Narrowed)
                                   : " — çakışan: " + List(below, " | ")));
        co_await Shot(Format("esya_ipucu_uzun_ad_{0}", name));
        Drop(item);
    }

    Routine Egg()
    {
        // 8 is 1 << 3, the trade bit that the check on text 10740 expects to see turned into a
        // line.
        constexpr int32_t eggs = 6, noTrade = 8;
        // Kept in a local because find_if's result is compared with rows.end() and read
        // afterwards; iterator and end have to come from the same range.
        const auto rows = ZelkItemTipData::All();
        const auto found = std::ranges::find_if(rows, [](const ZelkItemTipRow* row) {
            return row->TipDisplayType == eggs && row->Id >= 490000 && row->Id <= 499999 && ZelkItemDb::Icon(row->Id, true);
        });
        if (found == rows.end())
            co_return Skip("evcil yumurta", "tabloda yok");
        const int32_t id = (*found)->Id;
        const ItemPtr egg = Put(id, {1, 7, 1}, 774101);
        // Gives the egg a default-built Hire value. Like DealType, it has to be set before Show,
        // which draws the tip from the item as it stands.
        egg->Raw->Hire.emplace();
        egg->DealType = noTrade;
        co_await Show(egg);
        Check(!Tip::Limited(Tip::Builder::PetEgg), "evcil yumurta artık sınırlı ipucu değil");
        Check(AnyLine([](const auto& line) { return line.Text.Shown() == Tx(10740); }),
              "ticaret bayrağı (bit 3) → «※ Ticareti yapılamaz!» 6574");
        // The element comes from the last three digits of the id, in bands of 200. For 490450, 450
        // / 200 is 2 and the text is 54452; the result runs from 0 to 4, so the texts are 54450 to
        // 54454.
        const std::string type = Tx(uint32_t(1199 + Tip::PetType(id))), element = Tx(uint32_t(54450 + id % 1000 / 200));
        // Type name and "Durum" must stand in the same line; finding them in two different lines
        // isn't enough.
        Check(!type.empty() && AnyLine([&](const auto& line) {
            const std::string text = line.Text.Shown();
            return Base::Contains(text, type) && Base::Contains(text, "Durum");
        }),
              "Durum satırı türle «" + type + "» (ER_GetPetType)");
        Check(AnyText(element), "Beş Element satırı «" + element + "» (id % 1000 / 200)");
        // Only the first 12 UTF-16 units of the text are looked for, so the check doesn't depend
        // on how the rest of it is filled in.
        const std::string awakens = Base::Utf16Substring(Tx(4099), 0, 12);
        Check(AnyText(awakens) && AnyLine([](const auto& line) { return line.Separator; }) && AnyText(Tx(3881)),
              "uyanma süresi (0416_026 + UI_FormatChinaTime) + ayraç + 2145");
        CheckTip("evcil yumurta");
        co_await Shot("esya_ipucu_evcil_yumurta");
        Drop(egg);
    }

    void CheckQuestionMark()
    {
        // The same character as the wide question mark sought in the text below. An ASCII question
        // mark has other bytes and doesn't satisfy that search.
        constexpr char32_t wide = 0xFF1F;
        const std::string text = Game::ZelkTexts::Get(94028);
        Check(Base::Contains(text, "？"),
              "94028 orijinal metin tam genişlikli «？» ile kalır (ASCII'ye çevrilmez): «" + text + "»");
        const UI::ZelkW5Theme& look = UI::ZelkW5Theme::Current();
        // A theme without a body or title font counts as lacking the glyph, so a null font gives a
        // failed check and is never dereferenced.
        const bool inBody = look.body && look.body->Has(wide), inTitle = look.title && look.title->Has(wide);
        Check(inBody && inTitle, std::string("94028 «？» (U+FF1F) glifi W5 fontlarında: gövde ") + (inBody ? "VAR" : "YOK")
                                     + ", başlık " + (inTitle ? "VAR" : "YOK")
                                     + " (dinamik atlas + yedekler; yoksa font tarafına not)");
    }

    /// An effect of the group that can be shown, and isn't a skill's.
    static std::optional<ZelkItemBaseEffects::Limits> Shown(int32_t group)
    {
        // Takes the first fitting effect in the group's own order, so repeated calls for one group
        // are expected to agree: Seals first asks whether there is one and later fetches it.
        // Effects tied to a skill are left out because their lines are worded differently and
        // Seals tests them separately.
        for (const auto& limits : ZelkItemBaseEffects::BaleEffects(group))
            if (ZelkItemBaseEffects::HasTip(limits.EffectId) && !ZelkItemTipData::SkillRelate(limits.EffectId))
                return limits;
        return std::nullopt;
    }
    static bool HasSeals(int32_t id)
    {
        namespace Slots = GameData::Items::EquipSlots;
        constexpr int32_t warFlag = 13;
        const int32_t type = Slots::GetEquipType(id);
        return type != Slots::Headdress && type != Slots::Pinion && Tip::EquipTypeById(id) != warFlag;
    }
    // Returns the first effect that has both a skill relation and a tip. 0 means none, which is
    // also the answer when the table file doesn't exist; Seals then fills the slot with an
    // ordinary effect.
    static int32_t SkillEffect()
    {
        using GameData::Tables::SkillRelateEffectTable;
        const auto file = std::filesystem::path(ZelkItemTipData::TablesDir()) / SkillRelateEffectTable::FileName;
        if (!Base::Files::Exists(file))
            return 0;
        for (const auto& row : SkillRelateEffectTable::Load(file).Rows)
            if (ZelkItemTipData::SkillRelate(row.EffectId) && ZelkItemBaseEffects::HasTip(row.EffectId))
                return row.EffectId;
        return 0;
    }

    Routine Seals()
    {
        const ZelkItemTipRow* sealed = nullptr;
        // The !sealed test keeps the first match while the loop runs on. Both groups must yield an
        // effect here, since the code below dereferences both results without asking again.
        for (const ZelkItemTipRow* const row : ZelkItemTipData::All())
            if (!sealed && row->TipDisplayType == 0 && row->EffectGroup[0] > 0 && row->EffectGroup[1] > 0 && HasSeals(row->Id)
                && ZelkItemDb::Icon(row->Id, true) && Shown(row->EffectGroup[0]) && Shown(row->EffectGroup[1]))
                sealed = row;
        if (!sealed)
            co_return Skip("mühür", "düşme paketli ekipman yok");
        const auto first = *Shown(sealed->EffectGroup[0]), second = *Shown(sealed->EffectGroup[1]);
        const int32_t skill = SkillEffect();
        const ItemPtr item = Put(sealed->Id, {1, 7, 1}, 774102);
        ItemWholeInfo& record = *item->Raw;
        record.CompoundStarCount = 2;
        // With a skill effect, slot 16 is opened: its value is 1 and bit 16 of SubEffectFlag is
        // set. Without one it holds the first group's effect and stays sealed. Slots 17 and 18 are
        // sealed in both cases.
        record.SetEffect(FirstSeal, skill ? skill : first.EffectId, skill ? 1 : 0, 0, 1);
        record.SubEffectFlag |= skill ? 1u << FirstSeal : 0;
        record.SetEffect(FirstSeal + 1, second.EffectId, 0, 0, 1);
        record.SetEffect(FirstSeal + 2, second.EffectId, 0, 0, 1);
        co_await Show(item);

        // When the skill's effect takes slot 16, the first group's effect isn't on the item at
        // all, so the second's is judged.
        const auto& tested = skill ? second : first;
        // Two stars give 2 * 5 = 10 points, so the right-hand text reads "10/" followed by the
        // need for this item's level.
        const std::string points = Format("{0}/{1}", record.CompoundStarCount * 5, Tip::CompoundNeed(Tip::SonLevel(record)));
        const Engine::Color unopened = ZelkItemTipData::Color("UnView");
        const auto slot = std::ranges::find_if(Tip::ShownLines, [&](const auto& line) {
            return line.Right && line.Right->Shown() == points && line.Color == unopened;
        });
        const std::string text = slot == Tip::ShownLines.end() ? "" : slot->Text.Shown();
        // A tip form whose second member is 1 is excused from ending in the range. Otherwise,
        // limits of 5 and 9 must close the line with " 5 - 9".
        const auto form = ZelkItemBaseEffects::Tip(tested.EffectId);
        Check(!text.empty() && text.starts_with(Plain(ZelkItemBaseEffects::PrefixText(tested.EffectId)))
                  && ((form && form->second == 1) || text.ends_with(Format(" {0} - {1}", tested.Low, tested.High))),
              Format("renk seviyesi {0} yuvası: önek + düşme paketi aralığı {1} - {2}, sağda «{3}»: «{4}»", Tip::SonLevel(record),
                     tested.Low, tested.High, points, text));
        Check(std::ranges::none_of(Tip::InstanceGaps, [](const auto& gap) { return Base::Contains(gap, "mühür"); }),
              "mühür boşluğu kalmadı (puan / aralık gösteriliyor)");
        std::vector<std::string> sealedSlots;
        bool isUnopened = false;
        // Lists each line with a slash on its right for the report. One of them in the unopened
        // colour is enough to pass.
        for (const auto& line : Tip::ShownLines)
            if (line.Right && Base::Contains(line.Right->Shown(), "/")) {
                sealedSlots.push_back(line.Text.Shown() + " » " + line.Right->Shown());
                isUnopened |= line.Color == unopened;
            }
        Check(isUnopened, "mühürlü yuvalar UnView, sağda «puan / gereken»: " + List(sealedSlots, " | "));
        if (skill) {
            // The dereference holds because SkillEffect returns only ids that have a relation. Its
            // first member is the text id of the skill's name, its second the number formatted
            // into text 92572.
            const auto relation = *ZelkItemTipData::SkillRelate(skill);
            const std::string name = Tx(uint32_t(relation.first));
            const std::string told = Plain(UI::ZelkNoticeOut::CFormat(Game::ZelkTexts::Get(92572), {relation.second}));
            // Only a view, so the text it trims has to live on in the named local above.
            const std::string_view level = Base::Trim(told);
            const Engine::Color open = ZelkItemTipData::Color("EffectPlus");
            Check(!name.empty() && AnyLine([&](const auto& line) {
                const std::string text = line.Text.Shown();
                return line.Color == open && text.starts_with(name) && Base::Contains(text, level);
            }),
                  Format("beceri bağlı etki {0}: beceri adı + «{1}» (SkillRelateEffect)", skill, level));
        } else {
            Skip("beceri bağlı etki", "tabloda adı çözülen satır yok");
        }
        CheckTip("mühür");
        co_await Shot("esya_ipucu_muhur");
        Drop(item);
    }
};

const TezgahStep::Entry<TipKinds> tipKinds(8, "ipuculistesi");

}

}
