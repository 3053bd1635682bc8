/*
 * Feeds made-up boost lists to the client and checks that the success rate shown at the forge
 * rises as it should, once for upgrading a crystal and once for enchanting one. A round lays a
 * crystal, opens its confirm box without a boost, feeds both lists, opens the box again and
 * compares preview and wording with a sum of its own. The upgrade round then hands over to
 * DroppedCrystal while the boost still runs. Both lists are cleared at the end of a round, so that
 * the next one starts from the plain rate.
 */
#include "SelfTests/Forge/ZelkW5ZtlTest.h"
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "UI/Forge/ZelkW5ZtlConfirm.h"
#include "UI/Forge/ZelkW5ZtlUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Routine;
using Game::ZelkTexts::Get;
using UI::ZelkW5ZtlUi;
using Ztl::ZelkSuccessBoost;
using Kind = ZelkSuccessBoost::BoostKind;

namespace {

/// A boost that so many players have started.
std::string Boosts(uint8_t count)
{
    constexpr uint32_t hour = 3600000;
    std::string list = ArchiveExtensions::Pack(uint8_t(0), count);
    for (uint32_t i = 0; i < count; i++) {
        const std::string name = Format("Test{0}", i);
        // The length counts letters, not bytes: "Test0" is packed as 5 and followed by ten bytes,
        // since a zero byte goes after each letter. With count at most 255, (i + 1) * hour reaches
        // 918,000,000 and still fits 32 bits.
        list += ArchiveExtensions::Pack(100 + i, (i + 1) * hour, int64_t(1700000000 + i), uint8_t(name.size()));
        for (const char letter : name)
            list += {letter, '\0'};
    }
    return list;
}

/// "60 % and more", in steps of ten; a sure one and the lowest have words of their own.
uint32_t RateWord(int32_t rate) { return rate >= 100 ? 81323 : uint32_t(81333 - std::max(rate / 10, 1)); }

// The rate's word goes into the template before Format runs, so both are formatted as one text. A
// rate of 65 picks text 81327, 100 picks 81323, and 0 to 19 share 81332.
std::string RateLine(int32_t rate)
{
    return Game::ZelkTexts::Format(Base::Replace(Get(82665), "&001", Get(RateWord(rate)))).Shown();
}

}

/// Players can raise everybody's rates at the forge for a while.
Routine ZelkW5ZtlTest::SuccessBoosts()
{
    const bool areThere = Systems::ZelkSystems::Instance->SuccessBoost() && Systems::ZelkSystems::Instance->ZtlCrystal();
    Check(areThere, "ZelkSuccessBoost + ZelkZtlCrystal var");
    if (!areThere)
        co_return;
    ZelkSuccessBoost& boosts = *Systems::ZelkSystems::Instance->SuccessBoost();
    const Ztl::ZelkZtlCrystal& crystals = *Systems::ZelkSystems::Instance->ZtlCrystal();
    // Kept in a named local because a lambda routine reads its captures from the closure, which
    // has to outlive the wait.
    const auto clear = [this]() -> Routine {
        for (const uint16_t list : {FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO, FmiCmd::FMI_STOC_LINGSHI_SUCCESSRATE_INFO})
            Feed(list, ZelkSuccessBoost::InfoCla, NoPara, NoPara);
        co_await Frames(1);
    };
    struct Action {
        bool Enchants;
        int32_t From;    // level
        Kind Boost;
        float Bonus;
        const char* Name;
    };
    // The bonuses must agree with the lists fed below: five players on the first are to give 25 %,
    // three on the second 15 %.
    constexpr Action actions[] = {{false, 5, Kind::JingShi, 25, "Yükselt 晶石 %25"},
                                  {true, 10, Kind::LingShi, 15, "Büyüle 灵石 %15"}};
    // Asked anew at each use, because the answer changes with the crystal laid and the boost
    // running.
    const auto preview = [&](const Action& action) {
        return action.Enchants ? crystals.PreviewZhuLing() : crystals.PreviewUpLevel();
    };
    const auto box = _ui->ConfirmBox();
    co_await clear();
    co_await GoTo(CrystalPage);
    for (const Action& action : actions) {
        const auto& rules = Ztl::ZelkZtlCrystal::Params();
        const auto hasRow = [&](int32_t id) {
            return action.Enchants ? bool(rules.FindZhuLing(id)) : bool(rules.FindUpdate(id));
        };
        // The tables hold ten-thousandths of a percent, so 500,000 becomes 50. The row is used
        // without a check, so hasRow must be true for this id.
        const auto rateOf = [&](int32_t id) {    // in percent
            return (action.Enchants ? rules.FindZhuLing(id)->Rate : rules.FindUpdate(id)->Rate) / 10'000;
        };
        const auto tells = [&](int32_t id) {    // the raised rate reads otherwise, and isn't sure
            if (!hasRow(id))
                return false;
            const int32_t rate = rateOf(id), raised = ZelkSuccessBoost::Apply(action.Bonus, rate);
            // 50 raised to 62 moves from text 81328 to 81327 and will do; 10 raised to 12 stays at
            // 81332 and won't.
            return raised < 100 && RateWord(raised) != RateWord(rate);
        };
        // A crystal whose wording changes proves more, so it is looked for first; failing that,
        // one with a table row will do. 0 means none was found, and only this action is skipped.
        const uint32_t telling = Crystal(action.From, 19, tells);
        const uint32_t crystal = telling != 0 ? telling : Crystal(action.From, 19, hasRow);
        if (crystal == 0) {
            Skip(Format("başarı artışı: {0}", action.Name), "o seviyede tablo satırı olan kristal yok");
            continue;
        }
        // Clears all test items first, so it can run twice in a round and still find just one
        // crystal laid.
        const auto ask = [&]() -> Routine {
            _items.TakeAll();
            Lay(crystal, CrystalPanel, ProductCell);
            co_await Drawn();
            _ui->ClickCrystal(action.Enchants);
            co_await Frames(1);
        };
        const int32_t rate = rateOf(int32_t(crystal));
        co_await ask();
        Check(preview(action).Rate == rate && Asks(action.Enchants ? "kristal_buyule" : "kristal_yukselt", {RateLine(rate)}),
              Format("önce ({0}, artış yok): oran %{1}", crystal, rate));
        co_await Shot(Format("basari_onay_{0}_once", action.Enchants ? "buyule" : "yukselt"));
        // Out of the way, so that the check after the boost reads a box opened anew.
        box->Hide();
        // Both lists are fed in either round, with different counts, so the check below would
        // notice if the two boosts were mixed up.
        Feed(FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO, ZelkSuccessBoost::InfoAll, NoPara, NoPara, Boosts(5));
        Feed(FmiCmd::FMI_STOC_LINGSHI_SUCCESSRATE_INFO, ZelkSuccessBoost::InfoAll, NoPara, NoPara, Boosts(3));
        co_await Frames(1);
        Check(boosts.SuccessRate(Kind::JingShi) == 25 && boosts.SuccessRate(Kind::LingShi) == 15,
              Format("13269 ALL 5 → 晶石 %{0}; 13268 ALL 3 → 灵石 %{1}", boosts.SuccessRate(Kind::JingShi),
                     boosts.SuccessRate(Kind::LingShi)));
        Step(Format("SystemSwitcher JingShiSuccessUp {0}, LinsShiSuccessUp {1}",
                    int32_t(ZelkSuccessBoost::SwitchOn(Kind::JingShi)), int32_t(ZelkSuccessBoost::SwitchOn(Kind::LingShi))));
        co_await ask();
        // With the switch off the bonus counts as 0 and the plain rate is expected, so the test
        // holds for either setting.
        const float bonus = ZelkSuccessBoost::SwitchOn(action.Boost) ? action.Bonus : 0;
        // Worked out here instead of through Apply, to have something independent to compare with.
        // At 25 % a rate of 50 gives 62.5, cut to 62, and 90 gives 112, held at 100.
        const int32_t boosted = preview(action).BoostedRate, wanted = std::min(int32_t((bonus / 100 + 1) * float(rate)), 100);
        Check(boosted == wanted && preview(action).Rate == rate,
              Format("{0}: {1} oran %{2} → gösterilen %{3} (beklenen (int)(oran × (b/100 + 1)) = %{4})", action.Name, crystal,
                     rate, boosted, wanted));
        // Only goes into the message. If both rates share a word, the box can't tell them apart,
        // and the preview check above is what proves the boost.
        const bool isSameWord = RateWord(boosted) == RateWord(rate);
        Check(Asks(action.Enchants ? "kristal_buyule" : "kristal_yukselt", {RateLine(boosted)}),
              Format("onay X.19 artışlı oran sözcüğü «{0}» ({1})", RateLine(boosted),
                     isSameWord ? "aynı kova" : "artışsızdan farklı"));
        co_await Shot(Format("basari_onay_{0}", action.Enchants ? "buyule" : "yukselt"));
        box->Hide();
        // Has to run before clear(): it expects the boost still active and the crystal from ask()
        // still in its cell.
        if (!action.Enchants)
            co_await DroppedCrystal(crystal, rate, boosted);
        co_await clear();
        Check(boosts.SuccessRate(action.Boost) == 0, "CLA → artış yok");
    }
    _items.TakeAll();
}

/// What comes by a right click shows the raised rate at once; what is dropped there, the plain one.
Routine ZelkW5ZtlTest::DroppedCrystal(uint32_t crystal, int32_t rate, int32_t boosted)
{
    // The label and the word must stand side by side in the view. Where both rates share a word,
    // only CrystalRatePlain tells the two cases apart.
    const auto shows = [this](int32_t shown) {
        return Base::Contains(_ui->CrystalView(), Game::ZelkTexts::Format(Get(92228)).Shown()
                                                      + Game::ZelkTexts::Format(Get(RateWord(shown))).Shown());
    };
    Check(!_ui->CrystalRatePlain() && shows(boosted),
          "sağ tıkla konan kristal: hücre 4 yazısı artışlı — '" + _ui->CrystalView() + "'");
    co_await Shot("basari_hucre4_sagtik");
    _items.TakeAll();
    co_await Drawn();
    const auto carried = Lay(crystal, Items::ZelkPanels::Bag, 0);
    // The drop is reported first, with the crystal in the bag; the test then lays one in the
    // product cell itself and reads the view once it is drawn.
    _ui->TestCrystalDrop(carried);
    Lay(crystal, CrystalPanel, ProductCell);
    co_await Drawn();
    Check(_ui->CrystalRatePlain() && shows(rate),
          "sürükle-bırakla konan kristal: hücre 4 yazısı artışsız (:578-614) — '" + _ui->CrystalView() + "'");
}

}
