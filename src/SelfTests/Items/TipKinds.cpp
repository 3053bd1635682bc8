#include "SelfTests/Items/TezgahStep.h"

#include "Base/Files.h"
#include "Engine/Ui/Text/Font.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/EquipSlots.h"
#include "GameData/Tables/SkillRelateEffectTable.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/ZelkGameUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Theme.h"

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
    static constexpr size_t FirstSeal = 16;
    Engine::Ref<UI::ZelkBagUi> window;

    Routine Show(const ItemPtr& item)
    {
        RedrawBag();
        window->ShowTip(BagCell(item->X, item->Y));
        co_await Frames(2);
    }
    static bool AnyLine(auto test) { return std::ranges::any_of(Tip::ShownLines, test); }
    static bool AnyText(std::string_view part)
    {
        return !part.empty() && AnyLine([&](const auto& line) { return Base::Contains(line.Text.Shown(), part); });
    }

    Routine Play() override
    {
        window = client->ui->Items;
        undo.SwitchOff(window);
        window->Bag->MyNode().SetActive(true);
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
        for (const ZelkItemTipRow* const row : ZelkItemTipData::All())
            if (const size_t length = Base::Utf16Length(ZelkItemDb::Name(row->Id));
                length > most && Tip::BuilderOf(row->Id, row) == builder && ZelkItemDb::Icon(row->Id, true)) {
                longest = row;
                most = length;
            }
        if (!longest)
            co_return Skip(Format("uzun ad ({0})", name), "tabloda yok");
        const ItemPtr item = Put(longest->Id, {1, 6, 1}, 774201);
        co_await Show(item);
        std::vector<std::string> below;
        for (const auto& [area, text] : Tip::RowRects())
            if (area.X < Tip::IconRect.Right() && area.Right() > Tip::IconRect.X && area.Y < Tip::IconRect.Top()
                && area.Top() > Tip::IconRect.Y)
                below.push_back(text);
        Check(!Tip::RowRects().empty() && below.empty(),
              Format("{0} {1} «{2}» ({3} harf): simgenin altında yazı yok", name, longest->Id, item->Name(), most)
                  + List(below, " | "));
        co_await Shot(Format("esya_ipucu_uzun_ad_{0}", name));
        Drop(item);
    }

    Routine Egg()
    {
        constexpr int32_t eggs = 6, noTrade = 8;
        const auto rows = ZelkItemTipData::All();
        const auto found = std::ranges::find_if(rows, [](const ZelkItemTipRow* row) {
            return row->TipDisplayType == eggs && row->Id >= 490000 && row->Id <= 499999 && ZelkItemDb::Icon(row->Id, true);
        });
        if (found == rows.end())
            co_return Skip("evcil yumurta ipucu", "tabloda yok");
        const int32_t id = (*found)->Id;
        const ItemPtr egg = Put(id, {1, 7, 1}, 774101);
        egg->Raw->Hire.emplace();
        egg->DealType = noTrade;
        co_await Show(egg);
        Check(AnyLine([](const auto& line) { return line.Text.Shown() == Tx(10740); }),
              "ticaret bayrağı (bit 3) → «※ Ticareti yapılamaz!»");
        const std::string type = Tx(uint32_t(1199 + Tip::PetType(id))), element = Tx(uint32_t(54450 + id % 1000 / 200));
        Check(AnyText(type), "Durum satırı türle «" + type + "»");
        Check(AnyText(element), "Beş Element satırı «" + element + "» (id % 1000 / 200)");
        const std::string awakens = Base::Utf16Substring(Tx(4099), 0, 12);
        Check(AnyText(awakens) && AnyLine([](const auto& line) { return line.Separator; }) && AnyText(Tx(3881)),
              "uyanma süresi «" + awakens + "…» + ayraç + 3881");
        CheckTip("evcil yumurta");
        co_await Shot("esya_ipucu_evcil_yumurta");
        Drop(egg);
    }

    void CheckQuestionMark()
    {
        constexpr char32_t wide = 0xFF1F;
        const std::string text = Game::ZelkTexts::Get(94028);
        Check(Base::Contains(text, "？"), "94028 tam genişlikli «？» ile kalır: «" + text + "»");
        const UI::ZelkW5Theme& look = UI::ZelkW5Theme::Current();
        Check(look.body && look.body->Has(wide) && look.title && look.title->Has(wide),
              "94028 «？» (U+FF1F) glifi W5 fontlarında");
    }

    /// An effect of the group that can be shown, and isn't a skill's.
    static std::optional<ZelkItemBaseEffects::Limits> Shown(int32_t group)
    {
        for (const auto& limits : ZelkItemBaseEffects::BaleEffects(group))
            if (ZelkItemBaseEffects::HasTip(limits.EffectId) && !ZelkItemTipData::SkillRelate(limits.EffectId))
                return limits;
        return std::nullopt;
    }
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
        for (const ZelkItemTipRow* const row : ZelkItemTipData::All())
            if (!sealed && row->TipDisplayType == 0 && row->EffectGroup[0] > 0 && row->EffectGroup[1] > 0
                && ZelkItemDb::Icon(row->Id, true) && Shown(row->EffectGroup[0]) && Shown(row->EffectGroup[1]))
                sealed = row;
        if (!sealed)
            co_return Skip("mühür yuvaları", "düşme paketli ekipman yok");
        const auto first = *Shown(sealed->EffectGroup[0]), second = *Shown(sealed->EffectGroup[1]);
        const int32_t skill = SkillEffect();
        const ItemPtr item = Put(sealed->Id, {1, 7, 1}, 774102);
        ItemWholeInfo& record = *item->Raw;
        record.CompoundStarCount = 2;
        record.SetEffect(FirstSeal, skill ? skill : first.EffectId, skill ? 1 : 0, 0, 1);
        record.SubEffectFlag |= skill ? 1u << FirstSeal : 0;
        record.SetEffect(FirstSeal + 1, second.EffectId, 0, 0, 1);
        record.SetEffect(FirstSeal + 2, second.EffectId, 0, 0, 1);
        co_await Show(item);

        const auto& tested = skill ? second : first;
        const std::string points = Format("{0}/{1}", record.CompoundStarCount * 5, Tip::CompoundNeed(Tip::SonLevel(record)));
        const Engine::Color unopened = ZelkItemTipData::Color("UnView");
        const auto slot = std::ranges::find_if(Tip::ShownLines, [&](const auto& line) {
            return line.Right && line.Right->Shown() == points && line.Color == unopened;
        });
        const std::string text = slot == Tip::ShownLines.end() ? "" : slot->Text.Shown();
        const auto form = ZelkItemBaseEffects::Tip(tested.EffectId);
        Check(!text.empty() && text.starts_with(Plain(ZelkItemBaseEffects::PrefixText(tested.EffectId)))
                  && ((form && form->second == 1) || text.ends_with(Format(" {0} - {1}", tested.Low, tested.High))),
              Format("renk seviyesi {0} yuvası: önek + düşme paketi aralığı, sağda «{1}»: «{2}»", Tip::SonLevel(record), points,
                     text));
        if (skill) {
            const auto relation = *ZelkItemTipData::SkillRelate(skill);
            const std::string name = Tx(uint32_t(relation.first));
            Check(AnyText(name), Format("beceri bağlı etki {0}: beceri adı «{1}»", skill, name));
        } else {
            Skip("beceri bağlı etki", "tabloda adı çözülen satır yok");
        }
        CheckTip("mühür");
        co_await Shot("esya_ipucu_muhur");
        Drop(item);
    }
};

const TezgahStep::Entry<TipKinds> entry(8, "ipuculistesi");

}

}
