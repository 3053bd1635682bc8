/*
 * Gives, chooses, hides and removes titles on A's client and compares his own state with what B's
 * client shows for him. Play notes the titles and the choice A came with, clears them, runs the
 * steps and gives the old ones back at the end. The steps share one running selection: each
 * expects the two slots as the one before left them, so they cannot be reordered or run alone.
 * Shown is the common yardstick after a change, and RequestList fetches a fresh list from the
 * server where pushed changes alone would not prove enough.
 */
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Titles::TitleDisplay;
using Titles::TitleEntry;
using Titles::ZelkTitles;
namespace TitleType = Protocol::Game::TitleType;

namespace {

constexpr int32_t TiHonor = 20, TiHonor2 = 21, TiJh = 23;    // the second one lasts for a time
// None is the value of an empty slot, both in A's own selection and in what others see of him.
constexpr int32_t HonorSlot = 0, WorldSlot = 1, None = -1;

/// Titles are given, chosen, hidden and taken. B sees what A shows, also when he comes anew.
class TitleTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    Routine GiveBack(std::vector<int32_t> owned, int32_t main, int32_t jh);
    Routine RequestList(std::string what);
    Routine Clear();
    Routine GiveTitle(int32_t id);
    Routine Shown(int32_t main, int32_t jh, std::string what);    // to A himself and to B
    Routine FirstTitles();
    void OverHead(bool withWorld, const std::string& what);
    Routine Choose();
    Routine SlotByType();
    Routine ComeAnew();
    Routine TakeOne();

    ZelkTitles& T() const { return *SA->Title; }
    uint32_t Self() const { return SA->Link.SelfCrid; }
    // Read anew from B's client at each call, so a wait built on it follows the updates as they
    // come in.
    TitleDisplay Seen() const { return SB->Title->DisplayOf(Self()); }
    static std::string NameOf(int32_t id) { return ZelkTitles::Plain(ZelkTitles::NameOf(id)); }
};

const SocialPart::Entry<TitleTest> titleTest("unvan");

Routine TitleTest::Play()
{
    Tables();
    co_await Together(1, {601.5f, 681.5f});
    co_await PeerWait([this] { return SB->Link.Players.Has(Self()); }, 8, "B, A'yı görüyor (CREATE_OBJ)");
    Step(Format("girişte A görünümü: {0} (init), seçim bilinen {1} onur {2} 江湖 {3}; B'nin gördüğü A: {4}",
                T().SelfDisplay().ToString(), T().SelectionKnown, T().Main(), T().Jh(), Seen().ToString()));
    co_await RequestList("ilk liste");
    // The selection and the ids are copied out before Clear empties the list; GiveBack needs them
    // at the very end.
    const int32_t main = T().Main(), jh = T().Jh();
    std::vector<int32_t> owned;
    Base::Json ids = Base::Json::MakeArray();
    for (const TitleEntry& title : T().List()) {
        owned.push_back(title.Id);
        ids.Add(title.Id);
    }
    Step(Format("4384 → 13544 {{{0}, {1}}}: {2} unvan [{3}]", main, jh, owned.size(), List(owned, " ")));
    json.Set("list0", std::move(ids)).Set("main0", main).Set("jh0", jh);
    // B's titles have to go too, because FirstTitles checks that nothing is drawn over B's head.
    PB->Command(".unvan temizle");    // of an earlier run
    co_await Clear();
    const int32_t seen = SB->Title->DisplayUpdates;
    co_await FirstTitles();
    co_await Choose();
    co_await SlotByType();
    co_await ComeAnew();
    Frame(5, 14, 150);
    co_await Seconds(0.8);
    co_await Shot("unvan_bas_ustu_2");
    co_await TakeOne();
    co_await Clear();
    json.Set("bSeen", SB->Title->DisplayUpdates - seen).Set("events", int64_t(T().Events.size()));
    const bool isDrawn = T().Visual && T().Visual->IsDrawn(Self());
    Check(!isDrawn && T().List().empty() && !Seen().Any(), Format("temizlendi: liste [{0}], B'de A {1}, baş üstü yazı {2}",
                                                                  T().List().size(), Seen().ToString(), isDrawn ? "VAR" : "yok"));
    if (!owned.empty())
        co_await GiveBack(owned, main, jh);
}

Routine TitleTest::GiveBack(std::vector<int32_t> owned, int32_t main, int32_t jh)
{
    // Titles first, then the choice: the first title of a slot is chosen by itself when it is
    // given, so a selection made earlier could be overridden. The list is asked for last, so that
    // the check reads the server's view.
    for (const int32_t id : owned)
        co_await Gm(Format(".unvan ver {0}", id), "unvan");
    co_await Gm(Format(".unvan sec {0} 0", std::max(main, None)), "unvan");
    co_await Gm(Format(".unvan sec {0} 1", jh), "unvan");
    co_await RequestList("geri yükleme");
    Check(std::ranges::all_of(owned, [this](int32_t id) { return T().Has(id); }) && T().Main() == main && T().Jh() == jh,
          Format("girişteki unvanlar geri verildi [{0}] onur {1} 江湖 {2} (süreler tablodan tazelendi)", List(owned, " "),
                 T().Main(), T().Jh()));
}

void TitleTest::Tables()
{
    const auto table = ZelkTitles::Table();
    if (!table)
        Fail("unvan tablosu yok (" + ZelkTitles::TableError.value_or("") + ") → türler/adlar bilinmiyor");
    // An unknown id gives an empty row here and None in slotOf below, so without the table the
    // check fails with a readable report and the lookups do no harm.
    const auto rowOf = [](int32_t id) { return ZelkTitles::Row(id) ? *ZelkTitles::Row(id) : GameData::Tables::TitleRow(); };
    const GameData::Tables::TitleRow honor = rowOf(TiHonor), world = rowOf(TiJh);
    const auto slotOf = [](int32_t id) { return ZelkTitles::Row(id) ? TitleType::SlotOf(ZelkTitles::Row(id)->Type) : None; };
    Check(slotOf(TiHonor) == HonorSlot && slotOf(TiHonor2) == HonorSlot && slotOf(TiJh) == WorldSlot,
          Format("Prist_Effect.bin {0} satır; {1}: tür {2} ad {3} '{4}' simge {5} süre {6}; {7}: tür {8} '{9}'",
                 table ? table->Rows.size() : 0, TiHonor, honor.Type, honor.NameId, NameOf(TiHonor), honor.IconId, honor.Time,
                 TiJh, world.Type, NameOf(TiJh)));
    json.Set("table", table ? int64_t(table->Rows.size()) : 0);
}

Routine TitleTest::RequestList(std::string what)
{
    // The count is taken before the request goes out. After the wait, T().List() comes from an
    // answer that is newer than the call, and callers read it on that ground.
    const int32_t before = T().ListUpdates;
    Sends("4384 gönderildi (" + what + ")", [this] { return T().Request(); });
    co_await WaitFor([&] { return T().ListUpdates > before; }, 6, "4384 → 13544 (" + what + ")");
}

Routine TitleTest::Clear()
{
    co_await Gm(".unvan temizle", "unvan");
    co_await RequestList("temizlik");
    Check(T().ListKnown && T().List().empty(),
          Format("4384 → boş liste (13544 {{{0}, {1}}}, {2} unvan)", T().Main(), T().Jh(), T().List().size()));
    co_await Shown(None, None, "unvansız");
}

Routine TitleTest::GiveTitle(int32_t id)
{
    std::vector<int32_t> added;
    // The subscription lasts until the routine ends. It is declared after `added`, so it is
    // destroyed first and its callback cannot write into a vector that is gone.
    const Base::Subscription heard = T().Added.Subscribe([&](const TitleEntry& title, bool isNew) {
        if (isNew)
            added.push_back(title.Id);
    });
    co_await Gm(Format(".unvan ver {0}", id), "unvan");
    co_await WaitFor([&] { return T().Has(id); }, 6, Format(".unvan ver {0} → 13543 {{3}}", id));
    // Looked up after the last wait, so no list change can come between finding the entry and
    // reading it.
    const TitleEntry* const title = T().Find(id);
    const auto row = ZelkTitles::Row(id);
    // Exactly one event for this id is expected, so the title must not have been owned before. Its
    // texts and minutes have to match the table row.
    Check(added == std::vector{id} && title && row && title->NameId == row->NameId && title->InfoId == row->InfoId
              && title->Minutes == row->Time,
          Format("13543 {{3}} eklendi: {0} ad {1} açıklama {2} '{3}' (tablo süresi {4})", title ? title->ToString() : "yok",
                 title ? title->NameId : -1, title ? title->InfoId : -1, title ? ZelkTitles::Plain(title->Info()) : "",
                 row ? row->Time : 0));
}

Routine TitleTest::Shown(int32_t main, int32_t jh, std::string what)
{
    const auto shows = [=](const TitleDisplay& display) { return display.Main == main && display.Jh == jh; };
    // Three places must agree: A's selection, the display A holds of himself, and the display B
    // holds of A.
    const auto isShown = [&] { return T().Main() == main && T().Jh() == jh && shows(T().SelfDisplay()) && shows(Seen()); };
    co_await Await(isShown, 6);
    Check(isShown(), Format("{0}: A onur {1}, 江湖 {2}; B'de A {3}", what, T().Main(), T().Jh(), Seen().ToString()));
}

Routine TitleTest::FirstTitles()
{
    std::vector<std::pair<int32_t, int32_t>> chosen;    // slot and title
    const Base::Subscription heard =
        T().SelectionChanged.Subscribe([&](int32_t slot, int32_t, int32_t now) { chosen.emplace_back(slot, now); });
    co_await GiveTitle(TiHonor);
    co_await Shown(TiHonor, None,
                   "ilk onur unvanı kendiliğinden seçildi (13543 {0, 0}), B, A'nın onur unvanını görüyor (12109 {120})");
    co_await GiveTitle(TiJh);
    co_await Shown(TiHonor, TiJh, "江湖 kendiliğinden seçildi (13543 {0, 1}), B, A'nın 江湖 unvanını görüyor");
    Check(chosen == std::vector<std::pair<int32_t, int32_t>>{{HonorSlot, TiHonor}, {WorldSlot, TiJh}}
              && T().SelfDisplay().Type == 1,
          Format("SelectionChanged {0} kez; A kendi 12109 {{120}}: {1}", chosen.size(), T().SelfDisplay().ToString()));
    // OverHead uses Visual without testing it, so the routine has to end here if there is none.
    if (!T().Visual)
        co_return Fail("ZelkTitleVisual eklenmedi");
    OverHead(true, "baş üstü (ad levhasının üstünde; yalnız 江湖, onur adı yazılmaz)");
    const auto b = FindOther(NameB());
    Check(b && !T().Visual->IsDrawn(b->crid), "unvansız B'nin baş üstünde yazı yok");
    Frame(4.5f, 8, 180);
    co_await Seconds(0.8);
    co_await Shot("unvan_bas_ustu");
    co_await GiveTitle(TiHonor2);
    // The expected state is the same as before the title was given, so Shown would pass at once.
    // The pause leaves time for an unwanted change of the selection to arrive.
    co_await Seconds(0.5);
    co_await Shown(TiHonor, TiJh, Format("{0} eklendi ama seçilmedi (süreli, türün ilki değil)", TiHonor2));
}

void TitleTest::OverHead(bool withWorld, const std::string& what)
{
    T().Visual->Refresh();
    const std::string drawn = T().Visual->DrawnText(Self());
    Base::Vec3 title, name;
    const bool isAbove = T().Visual->TryGetPositions(Self(), title, name) && title.Y > name.Y;
    // The 江湖 name is drawn exactly when withWorld is set, and neither honour name is drawn in
    // either case. The position counts only with a title to draw: it must then lie above the name.
    Check(Base::Contains(drawn, NameOf(TiJh)) == withWorld && (isAbove || !withWorld) && !Base::Contains(drawn, NameOf(TiHonor))
              && !Base::Contains(drawn, NameOf(TiHonor2)),
          what + " «" + Short(drawn) + "»");
}

Routine TitleTest::Choose()
{
    Sends("4383 {0} seç", [this] { return T().Select(TiHonor2); });
    co_await Shown(TiHonor2, TiJh, "seçim değişti, B, A'nın yeni onur unvanını görüyor");
    Sends("4383 {7, 1} 江湖 gizle", [this] { return T().Hide(WorldSlot); });
    co_await Shown(TiHonor2, None, "江湖 gizlendi, B, A'nın 江湖 yuvasını boş görüyor");
    if (T().Visual)
        OverHead(false, "gizlenen yazılmıyor");
}

/// Whatever slot is asked for: a title has its own.
Routine TitleTest::SlotByType()
{
    co_await RequestList("ikinci liste");
    std::vector<std::string> titles, minutes;
    for (const TitleEntry& title : T().List()) {
        titles.push_back(Base::ToText(title.Id));
        minutes.push_back(Base::ToText(title.MinutesLeftNow()));
    }
    Check(titles.size() == 3 && T().Has(TiHonor) && T().Has(TiHonor2) && T().Has(TiJh) && T().Main() == TiHonor2
              && T().Jh() == None,
          Format("4384 → 13544 {{{0}, {1}}} [{2}]; kalan dk [{3}]", T().Main(), T().Jh(), Base::Join(titles, " "),
                 Base::Join(minutes, " ")));
    // The request names slot 0 for a title that belongs in slot 1. It must land in slot 1 and
    // leave TiHonor2 in slot 0. Slot 1 has to be empty beforehand, as Choose left it, or the check
    // would pass without any change.
    if (const TitleEntry* const world = T().Find(TiJh))
        T().ModifyUnchecked(Protocol::Game::TitleOp::Select, HonorSlot, world->NameId);
    co_await Shown(TiHonor2, TiJh, "yuvayı tür belirledi");
}

Routine TitleTest::ComeAnew()
{
    co_await PB->Relog();
    // A changes nothing while B logs in again, so what B knows of his titles afterwards must come
    // from the data sent on entry and not from a later update.
    co_await PeerWait([this] { return SB->Link.Players.Has(Self()); }, 10, "B yeniden girişte A'yı görüyor");
    const auto seen = SB->Link.Players.Find(Self());
    Check(seen && (*seen)->PraiseType == 1 && Seen().Main == TiHonor2 && Seen().Jh == TiJh,
          Format("init verisi (CREATE_OBJ): PraiseType {0} → B'de {1}", seen ? int32_t((*seen)->PraiseType) : -1,
                 Seen().ToString()));
}

Routine TitleTest::TakeOne()
{
    std::vector<int32_t> removed;
    const Base::Subscription heard = T().Removed.Subscribe([&](int32_t id, int32_t) { removed.push_back(id); });
    co_await Gm(Format(".unvan sil {0}", TiHonor2), "unvan");
    // TiHonor is still owned at this point, yet it does not move up: losing the chosen title
    // leaves the slot empty.
    co_await Shown(None, TiJh, "B'de A'nın onur yuvası boş");
    Check(removed == std::vector{TiHonor2} && !T().Has(TiHonor2), "silindi: Removed [" + List(removed, " ") + "]");
}

}

}
