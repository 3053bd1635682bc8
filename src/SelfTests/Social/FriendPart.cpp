/*
 * Takes A and B through a whole friendship and leaves them as strangers again. Play clears old
 * entries first, since the request is meant to start from nothing; then B accepts, logs in anew
 * while A listens, and both delete each other. What happened is read from the two friend lists
 * through BOfA and AOfB, and `_b` holds B's global id to pick his events out of those of other
 * friends.
 */
#include "Features/Social/ZelkFriends.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::FriendInfo;
using Systems::ZelkSystemSet;

namespace {

constexpr uint8_t Friend = Protocol::Game::FriendListType::Friend;

/// A and B become friends, A sees B go and come back, and drops him again.
class FriendPart final : public SocialPart {
    Routine Play() override;
    Routine FriendCleanup();
    Routine BecomeFriends();
    Routine WatchRelog();
    Routine Part();

    const FriendInfo* BOfA() const { return SA->Friends->FindByName(NameB(), Friend); }
    const FriendInfo* AOfB() const { return SB->Friends->FindByName(NameA(), Friend); }
    uint32_t _b = 0;
};

const SocialPart::Entry<FriendPart> friendPart("arkadas");

Routine FriendPart::Play()
{
    co_await SocialPlace();
    co_await FriendCleanup();
    _b = Gid(SB);

    std::string why;
    // A refusal is the wanted outcome here, so the check is negated.
    const bool takesItself = Taken(SA->Friends->AddByName(NameA(), Friend), why);
    Check(!takesItself, "ön denetim: kendini ekleyemez (" + why + ")");
    // The flag doubles as the result of the request: if it is refused, the later steps have
    // nothing to work on and are left out.
    hasJson = Taken(SA->Friends->AddByName(NameB(), Friend), why);
    Check(hasJson, "A → '" + NameB() + "' arkadaş ekle (" + why + ")");
    if (!hasJson)
        co_return;
    co_await BecomeFriends();
    co_await WatchRelog();
    co_await Part();
    co_await SocialPlace();
}

Routine FriendPart::FriendCleanup()
{
    // The clean-up needs A's list to have arrived, because BOfA finds nothing in an empty one and
    // an old friendship would go unnoticed.
    co_await WaitFor([this] { return SA->Friends->ListsReceived > 0; }, 3, "A arkadaş listesi (13347)", Soft);
    const FriendInfo *const b = BOfA(), *const a = AOfB();
    if (b)
        Try(SA->Friends->Delete(b->GlobalId, Friend));
    if (a)
        Try(SB->Friends->Delete(a->GlobalId, Friend));
    if (a || b)
        co_await Seconds(1.5);
}

Routine FriendPart::BecomeFriends()
{
    // Looks the request up by A's name, as others may be waiting too, and returns a copy, so the
    // answer does not hang on an entry in a list that may change.
    const auto request = [this] {
        const auto& all = SB->Friends->Requests;
        const auto found = std::ranges::find(all, NameA(), &FriendInfo::Name);
        return found == all.end() ? std::nullopt : std::optional(*found);
    };
    co_await PeerWait([&] { return request().has_value(); }, 8, "B'de 13356 arkadaşlık isteği");
    if (const std::optional<FriendInfo> asked = request()) {
        std::string why;
        const bool isAnswered = Taken(SB->Friends->Answer(*asked, true, true, Friend), why);
        Check(isAnswered, "B kabul + karşılıklı (" + why + ")");
    }
    // Both lists have to show the new friend, because B's answer also asked for the friendship in
    // return.
    co_await WaitFor([this] { return BOfA() && AOfB(); }, 8, "iki tarafta arkadaş listesinde (13349 {1})");
    const FriendInfo* const b = BOfA();
    Check(b && b->Online && b->GlobalId == _b,
          b ? Format("A'da B: GID {0} çevrimiçi {1} sv {2}", b->GlobalId, bool(b->Online), b->Level)
            : "A'da B: GID  çevrimiçi  sv ");
}

Routine FriendPart::WatchRelog()
{
    std::vector<bool> seen;
    {
        // Listening starts before the relog, or the notice that B went offline could be missed.
        // The handler writes to `seen`, which is declared outside the block and so outlives it.
        const Base::Subscription heard =
            SA->Friends->OnlineChanged.Subscribe([&](uint32_t gid, const std::string&, bool isOnline) {
                if (gid == _b)
                    seen.push_back(isOnline);
            });
        co_await PB->Relog();
        const auto has = [&](bool state) { return std::ranges::find(seen, state) != seen.end(); };
        co_await WaitFor([&] { return has(false) && has(true); }, 10, "A'da 13362 {0} sonra {1}");
    }
    // The order matters, not just that both states came: [false, true] passes, while [true, false]
    // fails, and so does a lone false.
    Check(seen.size() > 1 && !seen.front() && seen.back(),
          Format("B çıktı/girdi bildirimi: [{0}]; listede çevrimiçi {1}", List(seen, ","),
                 BOfA() ? Format("{0}", bool(BOfA()->Online)) : ""));

    co_await PeerWait([this] { return AOfB() != nullptr; }, 6, "B yeniden girişte 13347'de A'yı gördü", Soft);
    Check(AOfB() && AOfB()->Online, "B'nin listesinde A çevrimiçi");
}

Routine FriendPart::Part()
{
    int32_t removed = 0;
    std::string why;
    {
        // The comparison adds 1 for B and 0 for anybody else, so the removal of another friend
        // does not end the wait.
        const Base::Subscription heard = SA->Friends->Removed.Subscribe([&](uint8_t, uint32_t gid) { removed += gid == _b; });
        const bool isAsked = Taken(SA->Friends->Delete(_b, Friend), why);
        Check(isAsked, "A B'yi siler (" + why + ")");
        co_await WaitFor([&] { return removed > 0; }, 5, "A'da 13381");
    }
    Check(!BOfA(), "A'nın arkadaş listesinde B yok");
    // A's deletion need not have emptied B's side. If A is still listed there, B deletes him as
    // well, and the next run starts with both lists free of the other.
    if (const FriendInfo* const a = AOfB()) {
        Try(SB->Friends->Delete(a->GlobalId, Friend));
        co_await PeerWait([this] { return !AOfB(); }, 5, "B A'yı sildi");
    }
}

}

}
