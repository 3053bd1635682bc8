/*
 * Carries out what the player asks for in the guild list: joining, founding, proclaiming and
 * allying. Each action tests what it can, puts a question through Ask and sends its request only
 * after OK. By then things may have changed, so the guild module is fetched again and some tests
 * are made in the answer. A name or a proclamation that is refused brings its box up again.
 */
#include "UI/Social/ZelkW5CorpsNpcUi.h"

#include "Base/ConfigKey.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5GuildTexts;
using Social::ZelkGuild;

namespace {

constexpr uint32_t CancelJoinText = 1334;
constexpr uint32_t TooSoonText = 10588, SelectGuildText = 10605, JoinQuestion = 10652, InGuildText = 10609, LowLevelText = 11557;
constexpr uint32_t CreateHintText = 91847, AllyQuestion = 81266;

}

void ZelkW5CorpsNpcUi::Ask(const Markup& message, std::function<void(ZelkGuild&, const std::string&)> ok,
                           std::optional<std::string> input, int limit)
{
    // Closed questions are dropped before a new one is added, so the list doesn't grow with each
    // request.
    std::erase_if(_questions, [](const ZelkW5Ticket& question) { return !question.Open(); });
    _questions.push_back(ZelkW5Modal::Show(Scaled, {.message = message,
                                                    .cancelText = ZelkNoticeOut::T(CancelJoinText),
                                                    .onOk =
                                                        [ok](const std::string& entered) {
                                                            // The module may have gone while the question was
                                                            // open; OK then does nothing.
                                                            if (Guild())
                                                                ok(*Guild(), entered);
                                                        },
                                                    .inputDefault = std::move(input),
                                                    .inputLimit = limit}));
}

// ---- joining

int32_t ZelkW5CorpsNpcUi::JoinMinLevel()
{
    return JoinMinLevelForTest ? *JoinMinLevelForTest : CfgInt("JoinCorpsMinLevel"_key, 0);
}

int32_t ZelkW5CorpsNpcUi::Level() const
{
    if (LevelHook)
        return LevelHook();
    // 0 while the level is not known, which OnJoin then takes as too low for any minimum above 0.
    return Ui && Ui->client && Ui->client->combat ? Ui->client->combat->Level : 0;
}

void ZelkW5CorpsNpcUi::OnJoin()
{
    // This comes before the test for a selection, and a click without one does not start the wait.
    if (Engine::Time::Real() - _lastJoin < JoinGap)
        return Warn(TooSoonText);
    if (!Sel())
        return Warn(SelectGuildText);
    // The wait starts with the question, not with the request, so a cancelled question counts too.
    _lastJoin = Engine::Time::Real();
    Ask(ZelkW5Wording::Text(JoinQuestion),
        [this, id = Sel()->Id](ZelkGuild& guild, const std::string&) {    // a new page may come meanwhile
            // Tested after OK, because the player may have joined a guild or gained a level while
            // the question was open.
            if (guild.InGuild())
                Warn(InGuildText);
            else if (const int32_t least = JoinMinLevel(); Level() < least)
                Warn(LowLevelText, std::to_string(least));
            else
                ZelkNotice::Tell("lonca", guild.Apply(id));
        });
}

// ---- founding

Markup ZelkW5CorpsNpcUi::CreateHint()
{
    const int32_t charter = CfgInt("CreateCorpsNeededItem"_key, ZelkGuild::CreateItem);
    // A charter that the item table doesn't have leaves its name empty in the hint.
    return ZelkW5Wording::Filled(CreateHintText,
                                 {Protocol::Game::CorpsRequests::MaxNameChars,
                                  CfgInt("CreateCorpsMinLevel"_key, ZelkGuild::CreateMinLevel),
                                  Items::ZelkItemDb::Get(uint32_t(charter)) ? Items::ZelkItemDb::Name(charter) : ""});
}

void ZelkW5CorpsNpcUi::CreateBox(const std::string& text)
{
    CreateBoxes++;
    const auto create = [this](ZelkGuild& guild, const std::string& name) {
        const Verdict verdict = CreateCheck(guild.InGuild(), name);
        // Show tells the player what is wrong and returns true only for a name that may be sent.
        if (ZelkW5GuildUi::Show(verdict))
            ZelkNotice::Tell("lonca", guild.Create(name));
        else if (verdict.Id != CreateInGuild)
            CreateBox(verdict.Id == CreateBadChar ? "" : name);
    };
    Ask(CreateHint(), create, text);
}

// ---- the proclamation

void ZelkW5CorpsNpcUi::OnProclaim()
{
    if (Guild() && Guild()->InGuild())
        ProclaimBox("");
    else
        Warn(NoGuild);
}

void ZelkW5CorpsNpcUi::ProclaimBox(const std::string& text)
{
    const auto proclaim = [this](ZelkGuild& guild, const std::string& words) {
        Verdict verdict;
        // Checks and sends in one call and reports through verdict, so no separate request follows
        // as in CreateBox.
        guild.SetProclamation(words, verdict);
        // Missing money can't be mended by other words, so the box stays closed. Refused words are
        // cleared, and after other errors the text is kept for correction.
        if (!ZelkW5GuildUi::Show(verdict) && verdict.Id != ProclamationNoMoney)
            ProclaimBox(verdict.Id == ProclamationDirty ? "" : words);
    };
    Ask(ZelkW5Wording::Text(ProclamationHint), proclaim, text, ProclamationMaxChars);
}

// ---- alliances

void ZelkW5CorpsNpcUi::OnAlly()
{
    const ZelkGuild* const own = Guild();
    if (!Sel() || !own)
        return;
    // The answer keeps this id and not the selection, which may be another by then.
    const uint32_t target = Sel()->Id;
    if (own->InGuild() && target == own->CorpsId)
        return Warn(AllyAddSelf);
    // OwnInfo is asked first, since Info is read only when it holds.
    if (own->OwnInfo() && std::ranges::count(own->Info->FriendCorps, target) > 0)
        return Warn(AllyAlready);
    // name refers into the selection and is used only before the question is shown; the answer
    // doesn't capture it.
    const std::string price = ZelkNoticeOut::MoneyJyt(AllyCost(true)), &name = Sel()->Name;
    Ask(name.empty() ? ZelkW5Wording::Filled(AllyAddConfirmUnknown, {price}) : ZelkW5Wording::Filled(AllyQuestion, {name, price}),
        [this, target](ZelkGuild& guild, const std::string&) {
            Hide();
            // Compared again, as the player may have entered this very guild in the meantime.
            if (target != guild.CorpsId)
                guild.AllyOp(OpApplyFriend, target, {}, Base::Format("ittifak isteği #{0} (4685 {{23}})", target));
        });
}

}
