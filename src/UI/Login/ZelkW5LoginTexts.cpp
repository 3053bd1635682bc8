/*
 * Turns the codes with which the login server and the gate refuse something into text ids or
 * finished texts, and holds the class cards' data. Login codes have one row each, gate codes are
 * kept as runs whose ids count along. A code found in neither gets a general text, an empty one or
 * 0, depending on the function. Nothing here changes after the start; the wording comes from the
 * caller's lookup or from the game's texts.
 */
#include "UI/Login/ZelkW5LoginTexts.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Game/Texts/ZelkTexts.h"

#include <algorithm>
#include <iterator>

namespace Zelk::UI::ZelkW5LoginTexts {

namespace {

struct Reject {
    int32_t Code;
    uint32_t TextId;
    uint32_t LaunchTextId;
    const char* LaunchFallback;
};
// Launch ids must differ from row to row, because LaunchRejectFallback finds its row by them. The
// other ids may repeat, as they do for 1001 and 1008.
constexpr Reject rejects[] = {
    {505, 78434, 92343, "Bakımda!"},
    {507, 78434, 92344, "Olağandışı durumda!"},
    {512, 78458, 78458, "Oyun dahili test altında, sabırlı olun ve sunucu resmen açılması için bekleyin lütfen!"},
    {1001, 43736, 92345, "Kullanıcı adı geçersiz!"},
    {1008, 43736, 92346, "Şifre yanlış!"},
    {1044, 78435, 78435, "Hesabınız etkinleştirilmemiştir, ilk olarak oyunu etkinleştirin lütfen?"},
    {1045, 13218, 92347, "Hesabınıza erişim kapatılmıştır. Destek sistemi ile iletişime geçebilirsiniz."},
};
constexpr uint32_t otherReject = 78440;

const Reject* Find(int32_t code)
{
    const auto found = std::ranges::find(rejects, code, &Reject::Code);
    return found == std::end(rejects) ? nullptr : found;
}

/// Codes that follow each other and whose texts do so too.
struct Run {
    int32_t First, Last;
    uint32_t TextId;
};
// The runs don't overlap, so their order doesn't matter. Code 1005 lies in the run from 1001 and
// gives 35333 + 4 = 35337.
constexpr Run gateCodes[] = {
    {20, 20, 35332},     {1001, 1016, 35333}, {1017, 1017, 5094},  {1018, 1018, 6556},  {1019, 1026, 35349},
    {1027, 1027, 6555},  {1028, 1034, 35357}, {1035, 1035, 15536}, {1036, 1039, 35364}, {1040, 1040, 78462},
    {1041, 1047, 35369}, {1048, 1048, 78462}, {1049, 1050, 35377}, {1051, 1051, 35532}, {2001, 2001, 35379},
    {1080, 1080, 21427}, {4000, 4001, 78460}, {4003, 4003, 78459}, {119, 119, 35622},
};

uint32_t GateText(int32_t code, uint32_t otherwise)
{
    for (const Run& run : gateCodes)
        if (code >= run.First && code <= run.Last)
            return run.TextId + uint32_t(code - run.First);
    return otherwise;
}

}

// ---- the login server

uint32_t LsRejectTextId(int32_t code)
{
    const Reject* reject = Find(code);
    return reject ? reject->TextId : otherReject;
}

bool LsRejectUsesFailedDialog(int32_t code) { return code == 1001 || code == 1008; }
// Holds for codes without a row; no row may therefore use the general id itself.
bool LsRejectIsOther(int32_t code) { return LsRejectTextId(code) == otherReject; }

Markup OtherRejectText(int32_t code, const Lookup& lookup)
{
    const Markup text = lookup(LsRejectOtherBall, "Hata kodu doğrulama%d");
    // The code replaces the placeholder in the markup's source; a text without one stays as it is.
    return Markup::Trusted(Base::Replace(text.Source(), "%d", Base::ToText(code)));
}

uint32_t LaunchRejectTextId(int32_t code)
{
    const Reject* reject = Find(code);
    // 0 stands for no text of its own, and LaunchRejectText then takes the general one with the
    // code in it.
    return reject ? reject->LaunchTextId : 0;
}

std::string_view LaunchRejectFallback(uint32_t id)
{
    const auto found = std::ranges::find(rejects, id, &Reject::LaunchTextId);
    return found == std::end(rejects) ? "Giriş başarısız" : found->LaunchFallback;
}

Markup LaunchRejectText(int32_t code, const Lookup& lookup)
{
    const uint32_t id = LaunchRejectTextId(code);
    return id ? lookup(id, LaunchRejectFallback(id)) : OtherRejectText(code, lookup);
}

// ---- the gate

uint32_t GateRejectTextId(int32_t code) { return GateText(code, 7003); }

uint32_t EnterRejectTextId(int32_t code)
{
    // These codes are caught before the table, which has other texts for some of them: 4000 would
    // give 78460 there. The codes not named here read the same as at the gate.
    switch (code) {
    case 119:
    case EnterPlayNoStart:
    case 4000:
    case 4001:
    case 4003: return EnterRejectUnknown;
    case 4002: return 78459;
    default: return GateText(code, EnterRejectUnknown);
    }
}

// An empty slot is reported first, even across servers; 0 means that nothing stands against
// deleting.
uint32_t DeletePrecheckTextId(bool slotFilled, bool crossServer) { return !slotFilled ? 2339 : crossServer ? 92342 : 0; }

std::string DeleteFailText(int32_t code)
{
    // Three codes show their number before a common text, 1018 has its own, and an empty result
    // means that there is no text for the code.
    switch (code) {
    case 1014:
    case 1017:
    case 1020: return Base::Format("{0}, {1}", code, Game::ZelkTexts::Get(6558));
    case 1018: return Game::ZelkTexts::Get(6556);
    default: return {};
    }
}

bool DeleteFailOpensWindow(int32_t code) { return code == 1018; }

// ---- classes

const std::array<ClassCard, 5> ClassCards = {{
    {65218, "pic_VoroVoro_WuQi_Zhu", "pic_VoroVoro_WuQi_Fu", {4, 9, 8, 6}},
    {65219, "pic_VoroVoro_LongYin_Zhu", "pic_VoroVoro_LongYin_Fu", {8, 7, 10, 4}},
    {65220, "pic_VoroVoro_CangJing_Zhu", "pic_VoroVoro_CangJing_Fu", {6, 7, 7, 10}},
    {4165, "pic_VoroVoro_HuoFaShi_Zhu", "pic_VoroVoro_HuoFaShi_Fu", {6, 9, 10, 4}},
    {79562, "pic_VizId_XiaKe_Zhu", "pic_VizId_XiaKe_Fu", {8, 10, 4, 4}},
}};

// An index outside the five classes throws std::out_of_range; a negative one does too, as it
// becomes a huge size_t.
const std::array<int32_t, 4>& CardScores(int32_t classIndex) { return ClassCards.at(size_t(classIndex)).Scores; }

}
