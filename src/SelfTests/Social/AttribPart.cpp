/*
 * Takes one character through a reset, a grant of ten points, spending five of them and washing
 * one back, and compares what the server reports after each step. The three routines have to run
 * in order: BeginAnew stores the values in _first, and the other two measure against them. Waits
 * look at the attributes or at their update counter, so a step goes on when the answer has
 * arrived. The last reset brings the character back to the stored values.
 */
#include "Features/Character/ZelkAttrib.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Character::ZelkAttrib;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// A spends points on attributes, and takes one back.
class AttribTest final : public SocialPart {
    Routine Play() override;
    Routine BeginAnew();
    Routine Spend();
    Routine TakeBack();

    ZelkAttrib& A() const { return *SA->Attrib; }
    // BeginAnew fills this by position, so the order of the fields has to match the list there.
    struct {
        int32_t Str = 0, Con = 0, Dex = 0, Wisdom = 0;
        float Patk = 0, MaxHp = 0, Pdef = 0;
    } _first;
};

const SocialPart::Entry<AttribTest> attribTest("nitelik");

Routine AttribTest::Play()
{
    co_await BeginAnew();
    co_await Spend();
    co_await TakeBack();
    // The second numbers are the expected ones, which Spend has compared with the live values; by
    // now the reset has undone them.
    json.Set("str", Base::Json::MakeArray({_first.Str, _first.Str + 3}));
    json.Set("con", Base::Json::MakeArray({_first.Con, _first.Con + 2}));
    json.Set("patk", Base::Json::MakeArray({F(_first.Patk, 2), "sunucu"}));
    json.Set("maxHp", Base::Json::MakeArray({F(_first.MaxHp, 2)})).Set("updates", A().Updates);
}

Routine AttribTest::BeginAnew()
{
    co_await WaitFor([this] { return A().Loaded; }, 5, "INIT_PLAYERDATA nitelikleri");
    Step(Format("başlangıç: G{0}+{1} Z{2}+{3} Ç{4}+{5} B{6}+{7} serbest {8}, PATK {9:0.#} PDEF {10:0.#} MaxHP {11:0.#} MaxMP "
                "{12:0.#}",
                A().Str, A().Str0, A().Wisdom, A().Wisdom0, A().Dex, A().Dex0, A().Con, A().Con0, A().FreePoints, A().Patk,
                A().Pdef, A().MaxHp, A().MaxMp));
    // The counter is noted before the command, because a reset of untouched attributes may change
    // no value to wait for.
    const int32_t updates = A().Updates;
    Chat(".attrreset");
    co_await WaitFor([&] { return A().Updates > updates; }, 5, ".attrreset → 12109");
    co_await Seconds(0.6);
    Chat(".attrpoint 10");
    // Waits for at least ten and leaves the exact number to the Check, so that points left over
    // from before show up there.
    co_await WaitFor([this] { return A().FreePoints > 9; }, 6, ".attrpoint 10 → 12109 {103}");
    Check(A().FreePoints == 10, Format("serbest puan {0} (sunucudan)", A().FreePoints));
    // Taken after the reset and the grant but before any spending, so these are the bare values.
    _first = {A().Str, A().Con, A().Dex, A().Wisdom, A().Patk, A().MaxHp, A().Pdef};
}

Routine AttribTest::Spend()
{
    std::string why;
    {
        const Records since(*this);
        // Eleven is one more than the ten free points. The client has to refuse by itself, which
        // is why nothing may have been sent either.
        const bool spendsTooMuch = Taken(A().Allot(0, 0, 0, 11), why);
        Check(!spendsTooMuch && since.sent.empty(), "fazla dağıtım istemcide reddedildi: " + why);
    }
    // The first argument is Strength and the last Con, as the wait below shows: 10 - 3 - 2 leaves
    // 5 points free.
    const bool isSent = Taken(A().Allot(3, 0, 0, 2), why);
    Check(isSent, "4232 {G3, B2} gönderildi " + why);
    co_await WaitFor([this] { return A().Str == _first.Str + 3 && A().Con == _first.Con + 2 && A().FreePoints == 5; }, 6,
                     "12109: Güç +3, Bünye +2, serbest 5");
    co_await Seconds(0.5);
    Check(A().Dex == _first.Dex && A().Wisdom == _first.Wisdom, "Çeviklik/Zekâ değişmedi");
    Check(A().Patk > _first.Patk, Format("türetilmiş PATK sunucudan değişti: {0:0.##} → {1:0.##}", _first.Patk, A().Patk));
    Check(A().MaxHp > _first.MaxHp, Format("türetilmiş MaxHP sunucudan değişti: {0:0.##} → {1:0.##}", _first.MaxHp, A().MaxHp));
    // Only reported, not checked.
    Step(Format("PDEF {0:0.##} → {1:0.##} (Çeviklikten, değişmemesi beklenir)", _first.Pdef, A().Pdef));
}

Routine AttribTest::TakeBack()
{
    constexpr int32_t strength = 1;
    const int32_t before = A().Str;
    // Read before the wash, and used only in the message.
    const bool mayWash = A().CanWash[strength];
    Try(A().Wash(strength));
    // Any change ends this soft wait; the Check below asks for exactly one point less, and for 5 +
    // 1 = 6 free ones.
    co_await WaitFor([&] { return A().Str != before; }, 3, "4352 Güç yıkama", Soft);
    json.Set("wash", A().Str != before);
    Check(A().Str == before - 1 && A().FreePoints == 6,
          Format("yıkama: Güç {0} → {1}, serbest {2} (13579 Güç bayrağı {3})", before, A().Str, A().FreePoints, mayWash));
    Chat(".attrreset");
    co_await WaitFor([this] { return A().FreePoints == 0 && A().Str == _first.Str && A().Con == _first.Con; }, 6,
                     ".attrreset → başlangıç değerleri");
}

}

}
