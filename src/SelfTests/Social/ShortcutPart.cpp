/*
 * Checks that what is put on the quick bars is kept by the server, for A by asking for the list
 * again and for B by leaving the game and entering again. The steps build on each other: A's list
 * must have arrived before the first layout is read, and the places that are filled on the way are
 * emptied again. A's change goes through the skill bar, B's straight through the shortcuts. Waits
 * for A compare message counters with values read before the request, so an older message can't
 * satisfy them.
 */
#include "Features/Character/ZelkShortcutSync.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Character::ZelkShortcuts;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ShortcutEntry;
using Skills::ZelkQuickKind;

namespace {

constexpr int32_t RightButton = 111, FirstBar = Character::ZelkShortcutSync::BarPanel, SecondBar = FirstBar + 1;
constexpr int32_t LearnedSkills = 4, Skill = 64, Index = 5;

// An empty place gives no entry and counts as no skill, so the checks can pass the result of At()
// straight in.
bool IsSkill(const std::optional<ShortcutEntry>& entry) { return entry && entry->Panel == LearnedSkills && entry->X == Skill; }

/// What the player puts on the bars is still there the next time.
class ShortcutTest final : public SocialPart {
    Routine Play() override;
    void CheckFirst();
    Routine Change();
    Routine PeerRemembers();
    Routine TidyUp();
    Routine AskAgain(std::string what);

    ZelkShortcuts& A() const { return *SA->Shortcuts; }
    ZelkShortcuts& B() const { return *SB->Shortcuts; }
    static std::string Tell(const ZelkShortcuts& shortcuts);
    Engine::Ref<Skills::ZelkSkillBar> _bar;
};

const SocialPart::Entry<ShortcutTest> shortcutTest("kisayol");

std::string ShortcutTest::Tell(const ZelkShortcuts& shortcuts)
{
    std::vector<std::string> texts;
    for (const ShortcutEntry& each : shortcuts.Entries())
        texts.push_back(each.ToString());
    return Base::Join(texts, "; ");
}

Routine ShortcutTest::Play()
{
    _bar = Engine::FindAny<Skills::ZelkSkillBar>();
    co_await WaitFor([this] { return A().Loaded; }, 6, "girişte 4313 → 13363 (A)");
    CheckFirst();
    co_await Change();
    co_await PeerRemembers();
    co_await TidyUp();
    json.Set("entriesA", int32_t(A().Entries().size())).Set("updatesA", A().UpdatesSent).Set("barApplied", _bar->ServerApplied);
}

void ShortcutTest::CheckFirst()
{
    Step(Format("A sunucu düzeni ({0}): {1}", A().Entries().size(), Tell(A())));
    Check(A().At(RightButton, 0).has_value(), "sağ tuş (111) varsayılanı var (FillPlayerRButtonSkill)");
    const auto sync = Engine::FindAny<Character::ZelkShortcutSync>();
    Check(sync && sync->Applied > 0 && _bar,
          Format("çubuğa uygulandı (Applied {0}, çubuk yuvası {1})", sync ? sync->Applied : -1, _bar ? _bar->ServerApplied : -1));
    // Only a learned skill in the server's first place is compared with the bar. An empty place,
    // or one that holds something else, makes no check at all.
    if (const auto first = A().At(FirstBar, 0); first && first->Panel == LearnedSkills) {
        const auto& shown = _bar->Entries[0];
        Check(shown.kind == ZelkQuickKind::Skill && shown.skillSlot == first->X,
              Format("çubuk yuva 1 = sunucu (108,0,0) beceri {0}", first->X));
    }
}

Routine ShortcutTest::Change()
{
    // This place must be turned down before anything is sent, so the counter has to stay the same
    // as well as the call being refused.
    constexpr int32_t behindTheLast = 13;
    std::string why;
    const int32_t sent = A().UpdatesSent;
    const bool goesBehind = Taken(A().SetSkill(FirstBar, behindTheLast, Skill), why);
    Check(!goesBehind && A().UpdatesSent == sent, "geçersiz konum istemcide reddedildi: " + why);
    _bar->Assign(Index, ZelkQuickKind::Skill, Skill);
    co_await WaitFor([&] { return A().UpdatesSent > sent; }, 2, "çubuk değişti → 4302");
    Check(IsSkill(A().At(FirstBar, Index)), "yerel kopya (108,5,0) ← beceri 64");
    // The local copy shows the skill already, so it proves nothing about the server. The pause
    // leaves time for storing, and the same check is then repeated on a newly received list.
    co_await Seconds(0.6);
    co_await AskAgain("4313 → 13363 yeniden");
    Check(IsSkill(A().At(FirstBar, Index)), "sunucu kaydetti: 13363'te (108,5,0) ← beceri 64");
}

Routine ShortcutTest::AskAgain(std::string what)
{
    // Read before the query goes out. Read after it, a quick answer would already be counted, and
    // the wait would run into its limit.
    const int32_t lists = A().ListMessages;
    A().Query();
    co_await WaitFor([&] { return A().ListMessages > lists; }, 5, what);
}

Routine ShortcutTest::PeerRemembers()
{
    constexpr int32_t place = 3;
    co_await WaitFor([this] { return B().Loaded; }, 5, "B girişte 13363");
    std::string why;
    const bool isSet = Taken(B().SetSkill(SecondBar, place, Skill), why);
    Check(isSet, "B 4302 (109,3,0) ← 64 " + why);
    co_await Seconds(0.8);
    co_await PB->Relog();
    co_await PeerWait([this] { return B().Loaded; }, 8, "B yeniden girişte 13363");
    Check(IsSkill(B().At(SecondBar, place)), "B düzeni kalıcı: " + Tell(B()));
    B().Clear(SecondBar, place);
}

Routine ShortcutTest::TidyUp()
{
    // Emptied through the bar, as it was filled, so this also tests that an emptied slot reaches
    // the server.
    _bar->Assign(Index, ZelkQuickKind::Empty, 0);
    co_await Seconds(0.6);
    co_await AskAgain("temizlik sonrası 13363");
    Check(!A().At(FirstBar, Index), "A (108,5,0) silindi");
}

}

}
