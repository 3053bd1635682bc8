/*
 * Pins the plain lookup functions behind the login screens to expected values: refusal codes to
 * text ids, scores to stars, professions to classes, connection phases to screens. The tests call
 * these functions directly, without a server, a canvas or frames, so nothing here waits. Rows of a
 * table share one expectation line, which is why the loops stream the code or score into the
 * failure message.
 */
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/Login/ZelkW5LoginUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

TEST(LoginTables, EveryRefusalHasAText)
{
    using namespace ZelkW5LoginTexts;
    // Ignores the id and returns the fallback, so the launch texts below are the built-in ones and
    // need no loaded text table.
    const Lookup unknown = [](uint32_t, std::string_view fallback) { return Markup::Plain(fallback); };
    const struct {
        int32_t Code;
        uint32_t Ls;
        const char* Launch;
    } logins[] = {{505, 78434, "Bakımda!"},
                  {1001, 43736, "Kullanıcı adı geçersiz!"},
                  {1008, 43736, "Şifre yanlış!"},
                  {1045, 13218, "Hesabınıza erişim kapatılmıştır. Destek sistemi ile iletişime geçebilirsiniz."},
                  {516, 78440, "Hata kodu doğrulama516"}};
    // Code 516 is the one row that counts as "other", and its text ends with the code itself.
    for (const auto& [code, ls, launch] : logins) {
        EXPECT_EQ(LsRejectTextId(code), ls) << code;
        EXPECT_EQ(LsRejectIsOther(code), code == 516) << code;
        EXPECT_EQ(LaunchRejectText(code, unknown).Shown(), launch) << code;
    }
    const struct {
        int32_t Code;
        uint32_t Gate, Enter;
    } gates[] = {{20, 35332, 35332},   {1001, 35333, 35333}, {1016, 35348, 35348}, {1026, 35356, 35356}, {1034, 35363, 35363},
                 {1040, 78462, 78462}, {1047, 35375, 35375}, {1048, 78462, 78462}, {1050, 35378, 35378}, {119, 35622, 94776},
                 {1019, 35349, 94776}, {4001, 78461, 94776}, {4002, 7003, 78459},  {4003, 78459, 94776}, {5, 7003, 94776}};
    // The same code can read differently at the two stages: 119 gives 35622 at the gate but 94776
    // on entering, 4002 gives 7003 and then 78459.
    for (const auto& [code, gate, enter] : gates) {
        EXPECT_EQ(GateRejectTextId(code), gate) << code;
        EXPECT_EQ(EnterRejectTextId(code), enter) << code;
    }
    EXPECT_EQ(DeletePrecheckTextId(false, true), 2339u);
    EXPECT_EQ(DeletePrecheckTextId(true, true), 92342u);
}

TEST(LoginTables, ScoresBecomeStars)
{
    using namespace ZelkW5LoginTexts;
    // Two points make a whole star and an odd one a half: 7 gives three and a half. The result
    // stays within 0 to 5 stars, so -3 gives none and 11 no more than 10.
    for (const auto& [score, stars] :
         std::initializer_list<std::pair<int32_t, StarCount>>{{-3, {0, 0}}, {0, {0, 0}}, {7, {3, 1}}, {10, {5, 0}}, {11, {5, 0}}})
        EXPECT_EQ(Stars(score), stars) << score;
}

TEST(LoginTables, ProfessionsBelongToClasses)
{
    // Several professions share a class, as 9 and 1 do. An unknown one gets index -1 and a name
    // made of its number, sign included.
    for (const auto& [profession, index, name] :
         std::initializer_list<std::tuple<int32_t, int32_t, const char*>>{{9, 0, "Muhafız"},
                                                                          {1, 0, "Muhafız"},
                                                                          {12, 1, "Gök Büyücüsü"},
                                                                          {8, 4, "Dövüşçü"},
                                                                          {13, 3, "Kızıl Büyücü"},
                                                                          {3, -1, "Meslek 3"},
                                                                          {-5, -1, "Meslek -5"}}) {
        EXPECT_EQ(ZelkW5ClassSymbol::ClassIndex(profession), index) << profession;
        EXPECT_EQ(ZelkLoginUi::ClassName(profession), name) << profession;
    }
}

TEST(LoginTables, PhasesLeadToScreens)
{
    using Screen = ZelkW5LoginUi::Screen;
    using Net::NetPhase;
    // With done already true, even an account without characters is led to Select and not to
    // Create.
    const auto wanted = [](NetPhase phase, Screen current) {
        bool done = true;
        return ZelkW5LoginUi::WantedScreen(phase, current, true, true, done, 0);
    };
    EXPECT_EQ(wanted(NetPhase::Failed, Screen::Select), Screen::Login);
    EXPECT_EQ(wanted(NetPhase::LsAuth, Screen::Login), Screen::Login);
    EXPECT_EQ(wanted(NetPhase::Leaving, Screen::None), Screen::None);
    EXPECT_EQ(wanted(NetPhase::CharSelect, Screen::Login), Screen::Select);
    // Somebody who is creating a character isn't pulled back to the list while the phase stays
    // CharSelect.
    EXPECT_EQ(wanted(NetPhase::CharSelect, Screen::Create), Screen::Create);
    EXPECT_EQ(wanted(NetPhase::LoadingScene, Screen::Select), Screen::None);

    // The call sets done through its reference. The caller has to keep the variable between calls,
    // or the player would be sent to Create again.
    bool done = false;
    EXPECT_EQ(ZelkW5LoginUi::WantedScreen(NetPhase::CharSelect, Screen::Login, true, true, done, 0), Screen::Create)
        << "an empty account of a launcher's player begins there, once";
    EXPECT_TRUE(done);
}

}
