/*
 * Decides whether the own character may take a PK mode, asks the server for it and tells the
 * player the outcome. SetMode runs CanSetMode first, sends the request and applies the mode
 * locally without waiting; OnMode later takes the server's word and notices when it differs from
 * the request. Both end in ApplyMode, which stores, announces and paints the mode. The wait before
 * a return to peace is kept in _peaceLockUntil, which these steps share.
 */
#include "Features/Combat/ZelkPk.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "UI/Hud/ZelkK7Ui.h"

#include <bit>

// The own character's mode: what it may choose, and what it is told about it.
namespace Zelk::Game {

using Base::Format;
using Base::Refusal;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Kind;
namespace Time = Engine::Time;

namespace {

constexpr float AnswerSeconds = 5;    // within which another mode from the server is a refusal

constexpr uint32_t LockedText = 53379, LevelText = 25388, DeadText = 7076, PeaceLockText = 9497;
constexpr uint32_t NoGuildText = 53378, NoFamilyText = 53342, NoTeamText = 53343;
constexpr uint32_t PeaceText = 19751, FightText = 53381, SafeHereText = 53382, CarefulText = 25415;

void Tell(Kind kind, uint32_t id, const std::string& text)
{
    UI::ZelkNoticeOut::Show(kind, "pk", text, Format("{0}:I.PK.KIP", id));
}

// Only the three group modes can be true here. Peace and Everybody give false as well, so
// CycleMode exempts them before asking.
bool BelongsTo(uint16_t group)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    if (!systems || !systems->Set)
        return false;
    switch (group) {
    case PkMode::Team: return systems->Team()->InTeam();
    case PkMode::Family: return ZelkFeatures::Kindred() && systems->Kindred()->InKindred();
    case PkMode::Guild: return systems->Guild()->InGuild();
    default: return false;
    }
}

}

// Reads through client unchecked, so callers must have made sure of it, as CanSetMode and
// CycleMode do.
int32_t ZelkPk::CharacterLevel() const
{
    return client->combat ? client->combat->Level : client->SelfInit ? client->SelfInit->Level : 0;
}
// An end that has passed, or the -1 that stands for no lock, comes out as 0.
float ZelkPk::PeaceLockRemaining() const { return std::max(float(_peaceLockUntil - Time::Now()), 0.0f); }

// An empty Refusal means yes. The order of the checks decides which reason the player gets when
// several apply. Each outcome also rewrites _rejectText, so that it always belongs to the latest
// question.
Refusal ZelkPk::CanSetMode(uint16_t mode)
{
    const auto refuse = [&](std::string reason, uint32_t text = 0) {
        _rejectText = text ? T(text) : "";
        return Refusal(std::move(reason), text);
    };
    if (!client || client->Phase != Net::NetPhase::InWorld || !client->Self)
        return refuse("oyunda değil");
    // Exactly one bit up to Guild is accepted: 4 passes, while 0, 3 and 32 don't.
    if (mode > PkMode::Guild || !std::has_single_bit(mode))
        return refuse(Format("geçersiz kip {0}", mode));
    // Compares the whole value, flags included. At peace but locked the mode is 0x101, so asking
    // for 1 gets past this and meets the lock below.
    if (mode == SelfMode())
        return refuse("zaten bu kipte");
    if (SelfMode() & PkMode::Locked)
        return refuse("kip sunucu tarafından kilitli", LockedText);
    if (const float least = ZelkK7Logic::Pk().minLevel; least > float(CharacterLevel()))
        return refuse(Format("PK için seviye {0:0} gerekir (şu an {1})", least, CharacterLevel()), LevelText);
    if (client->combat && client->combat->Dead())
        return refuse("ölü", DeadText);
    // The wait applies only on the way from a fighting mode to peace; changing between fighting
    // modes isn't held up by it.
    if (const float left = PeaceLockRemaining(); mode == PkMode::Peace && !ZelkK7Logic::IsPeace(SelfMode()) && left > 0) {
        Refusal refusal = refuse(Format("barışa dönmek için {0:0} sn", left), PeaceLockText);
        // The seconds go into the stored text only. SetMode shows that text, not the bare one
        // behind the refusal's id.
        _rejectText = Base::Replace(_rejectText, "&001", std::to_string(Base::ToInt(left)));
        return refusal;
    }
    if (mode == PkMode::Guild && !BelongsTo(mode))
        return refuse("lonca yok", NoGuildText);
    if (mode == PkMode::Family && !ZelkFeatures::Kindred())
        return refuse("aile yok", NoFamilyText);
    if (mode == PkMode::Team && !BelongsTo(mode))
        return refuse("takım yok", NoTeamText);
    _rejectText.clear();
    return {};
}

// A refusal without a text id goes back to the caller unshown. One with a text is shown here and
// returned as told.
Refusal ZelkPk::SetMode(uint16_t mode)
{
    if (Refusal no = CanSetMode(mode)) {
        if (no.TextId() == 0)
            return no;
        Tell(Kind::Warning, no.TextId(), _rejectText);
        return Refusal::Told(no.Why());
    }
    // Must be read before ApplyMode overwrites it, as the lock below depends on the mode that was
    // left.
    const uint16_t before = SelfMode();
    client->SendNet(Net::CmdPkSwitch{mode});
    _requested = mode;
    _requestedAt = Time::Now();
    ApplyMode(SelfCrid(), mode, "istek (yerel)");
    // Only leaving peace starts the wait. Going from Team to Guild lets a running one continue,
    // and reaching peace ends it.
    if (mode == PkMode::Peace)
        _peaceLockUntil = -1;
    else if (ZelkK7Logic::IsPeace(before))
        _peaceLockUntil = Time::Now() + PeaceLockSeconds;
    Note(Format("4357 kip {0} → {1}", before, mode));
    return {};
}

uint16_t ZelkPk::CycleMode()
{
    // 0 and 32 serve only as places to start from: BelongsTo knows neither, so the loop passes
    // over them. From Team without a guild the next try is Everybody. A shown mode that isn't in
    // the list ends the search at once, with 0.
    constexpr uint16_t order[] = {0, PkMode::Family, PkMode::Team, PkMode::Guild, PkMode::Everybody, 32, PkMode::Peace};
    if (!client || !client->Self || ZelkK7Logic::Pk().minLevel > float(CharacterLevel()))
        return 0;
    const size_t shown = size_t(std::ranges::find(order, UI::ZelkK7Ui::ShownModeOf(SelfMode())) - order);
    // Starts at 1 and stops short of a full round, so the current place isn't tried again.
    for (size_t step = 1; shown < std::size(order) && step < std::size(order); step++) {
        const uint16_t mode = order[(shown + step) % std::size(order)];
        if (mode != PkMode::Peace && mode != PkMode::Everybody && !BelongsTo(mode))
            continue;
        if (!SetMode(mode))
            return mode;
        if (SelfMode() & PkMode::Locked)
            break;    // one warning is enough
    }
    return 0;
}

// The first own update after a request uses up _requestedAt, whatever mode it brings. If 4 was
// asked for at second 10 and 1 arrives at second 12, that is a rejection; at second 16 it is an
// ordinary change.
void ZelkPk::OnMode(uint32_t crid, uint16_t mode)
{
    ModeUpdates++;
    const std::optional<float> askedAt = crid == SelfCrid() ? std::exchange(_requestedAt, std::nullopt) : std::nullopt;
    if (askedAt && Time::Now() - *askedAt < AnswerSeconds && mode != _requested) {
        Rejections++;
        Note(Format("sunucu kipi geri yazdı: istenen {0}, gerçek {1}", _requested, mode));
        ModeRejected.Raise(_requested, mode);
        // SetMode dropped the lock when peace was asked for. This short one makes CanSetMode hold
        // back the next attempt for a few seconds, and leaves a running lock alone.
        if (_requested == PkMode::Peace && !ZelkK7Logic::IsPeace(mode) && PeaceLockRemaining() == 0)
            _peaceLockUntil = Time::Now() + AnswerSeconds;
    }
    // When the server confirms the request, the mode is already stored, so nothing is announced
    // twice.
    ApplyMode(crid, mode, "12109 {86}");
}

void ZelkPk::ApplyMode(uint32_t crid, uint16_t mode, std::string_view source)
{
    // An unknown crid gets an entry here that starts at peace, so its first fighting mode counts
    // as a change.
    if (const uint16_t before = std::exchange(_st[crid].mode, mode); before != mode) {
        Note(Format("{0} PK kipi {1} → {2} ({3})", Who(crid), before, mode, source));
        if (crid == SelfCrid())
            TellMode(mode);
        ModeChanged.Raise(crid, before, mode);
    }
    Paint(crid);
}

// Builds one floating text from a head and the part of each set bit, and picks a chat text beside
// it. Team gives the fight head plus 53380, and 16153 in chat. Family has no chat text of its own,
// so alone it leaves the chat silent.
void ZelkPk::TellMode(uint16_t mode) const
{
    static constexpr struct {
        uint16_t Bit;
        uint32_t Text, ChatText;
    } parts[] = {{PkMode::Everybody, 53377, 16155},
                 {PkMode::Team, 53380, 16153},
                 {PkMode::Family, 53376, 0},
                 {PkMode::Guild, 53374, 16154}};
    constexpr uint32_t peaceChatText = 16156;

    const bool isPeace = mode & PkMode::Peace;
    const uint32_t head = isPeace ? PeaceText : FightText;
    std::string text = T(head);
    uint32_t chatText = isPeace ? peaceChatText : 0;
    for (const auto& part : parts)
        if (mode & part.Bit) {
            text += T(part.Text);
            chatText = part.ChatText ? part.ChatText : chatText;
        }
    // _safe may be unset while the zone is unknown; the comparison with true keeps that case out.
    if (!isPeace && _safe == true)
        text += T(SafeHereText);

    Tell(Kind::Floating, head, text);
    if (chatText)
        Tell(Kind::Chat, chatText, T(chatText));
    if (!isPeace)
        Tell(Kind::Floating, CarefulText, T(CarefulText));
}

}
