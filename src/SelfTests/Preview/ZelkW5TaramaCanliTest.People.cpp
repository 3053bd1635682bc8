/*
 * Sweeps the windows that need somebody else: the dialogues of NPCs and the menu on another
 * player. SweepNpcs picks talkers from the path finder's rows, walks to each, opens its dialogue
 * through Open and leaves it open for SweepOptions, which tries the answers one by one.
 * SweepPlayerMenu logs in a second player, places him nearby and clicks the rows of his menu. Both
 * filter by the row's text first and report what they skip, so the table also shows what was not
 * tried.
 */
#include "SelfTests/Preview/ZelkW5TaramaCanliTest.h"

#include "Base/Errors.h"
#include "Base/Regex.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Travel/ZelkFindPath.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;

namespace {

constexpr int32_t Village = 1;
// The largest distance at which Approach leaves the player where he stands.
constexpr float TalkReach = 5;

/// Options that move the player, take something from him, or can't be taken back.
const Base::Regex& Risky()
{
    // The bare stems match inside longer words. "kur" and "gir" need a word end, so "kurallar"
    // passes, and the last alternative catches a price such as "[50G]".
    static const Base::Regex risky(
        "(ışınla|isinla|götür|gotur|taşı|kabul|ayrıl|çık|sıfırla|sil|evlen|boşan|terk|feda|yatır|satın|öğren|dağıt|kur\\b|"
        "katıl|işgal|kuşat|gir\\b|başla|onayla|teslim|takas|değiştir|yükselt|bağış|harca|\\[\\d+G\\])",
        Base::Regex::IgnoreCase);
    return risky;
}

}

// Takes the nearest NPC that can talk, is no monster, and either bears the name or stands within 4
// of the listed place. The second test covers an NPC whose shown name differs from the row's.
Scenario::Npc ZelkW5TaramaCanliTest::Find(const Talker& talker) const
{
    constexpr float near = 4;
    for (const Npc& npc : NearestFirst(Npcs(), talker.At)) {
        const bool talks = npc->CanTalk() && !npc->isMonster;
        if (talks && (npc->displayName == talker.Name || (npc->Pos2() - talker.At).Length() < near))
            return npc;
    }
    return {};
}

Routine ZelkW5TaramaCanliTest::Approach(Vec2 at)
{
    co_await Goto(Village);
    // The offset of 2.5 on both axes lands about 3.5 away, inside TalkReach, and not on top of the
    // NPC.
    if ((Here() - at).Length() > TalkReach)
        co_await Tp(at + Vec2{2.5f, 2.5f});
}

Routine ZelkW5TaramaCanliTest::SweepNpcs(int32_t most, std::string only)
{
    std::vector<Talker> talkers;
    for (const auto& row : *World::ZelkFindPath::Rows()) {
        using World::ZelkFindPath::Kind;
        const std::string name = row.Name().Shown();
        const bool fits = row.Scene == Village && (row.Kind == Kind::Npc || row.Kind == Kind::EventNpc) && !name.empty();
        // The first row with a name wins, and later rows with the same name are dropped before
        // they count towards the limit.
        if (fits && Base::Contains(name, only) && std::ranges::find(talkers, name, &Talker::Name) == talkers.end()
            && int32_t(talkers.size()) < most)
            talkers.push_back({name, {float(row.X), float(row.Z)}});
    }
    // The start offset is applied after the limit: 40 talkers with an offset of 10 leave 30. The
    // minimum keeps the erase within the list when the offset is larger than it.
    talkers.erase(talkers.begin(), talkers.begin() + std::min<ptrdiff_t>(IntArg("-zelkTaramaNpcBas", 0), std::ssize(talkers)));
    Step(Format("{0} NPC", talkers.size()));
    if (talkers.empty())
        Fail("konuşulacak NPC yok");
    for (const Talker& talker : talkers) {
        co_await Approach(talker.At);
        co_await Await([&] { return bool(Find(talker)); }, 4);
        // The wait may end without the NPC, so it is looked up again before anything is built on
        // it.
        if (!Find(talker)) {
            Report("npc", talker.Name, {}, {Format("NPC görünmedi ({0},{1})", talker.At.X, talker.At.Y)});
            continue;
        }
        // ESC is not tried here, because SweepOptions reads its rows from the dialogue this leaves
        // open. A refused talk is thrown so that Open turns the reason into a row.
        co_await Open({"npc", talker.Name,
                       [this, talker] {
                           std::string why;
                           if (!Taken(client->TalkTo(Find(talker)), why))
                               throw Base::InvalidState(why);
                       },
                       2.5, false});
        co_await SweepOptions(talker);
    }
}

Routine ZelkW5TaramaCanliTest::SweepOptions(Talker talker)
{
    constexpr size_t mostOptions = 8;
    const auto dialog = UI::ZelkW5DialogUi::Instance;
    std::vector<std::string> labels;
    // Without an open dialogue the list stays empty and the loop below does not run, which is why
    // the loop can use the dialogue pointer unchecked.
    if (dialog && dialog->Open())
        for (const auto& row : dialog->Rows())
            if (row.button && row.button->MyNode().Active() && row.label)
                labels.push_back(row.label->ShownText());
    Step("  " + talker.Name + " seçenekleri: " + Base::Join(labels, " | "));
    for (size_t i = 0; i < std::min(labels.size(), mostOptions); i++) {
        const std::string label = talker.Name + " › " + labels[i];
        if (Risky().Matches(labels[i])) {
            Report("npc-seçenek", label, {}, {"atlandı (riskli seçenek)"});
            continue;
        }
        // The previous option may have closed or changed the dialogue, so each one starts again
        // from a fresh talk with the NPC.
        co_await CloseAll();
        co_await Approach(talker.At);
        const Npc npc = Find(talker);
        if (std::string why; !npc || !Taken(client->TalkTo(npc), why))
            continue;
        co_await Await([&] { return dialog->Open(); }, 5);
        if (!dialog->Open())
            continue;
        // The last flag keeps Open from closing the dialogue before the choice is made. The
        // dialogue is then part of the snapshot, and what the option brings up counts as new.
        co_await Open({"npc-seçenek", label, [dialog, i] { dialog->Choose(int32_t(i)); }, 2.5, true, true});
    }
    co_await CloseAll();
}

// ---- another player's menu

Routine ZelkW5TaramaCanliTest::SweepPlayerMenu()
{
    // Here the list names what may be clicked, unlike Risky, which names what may not: an unknown
    // row could send a request to the other player.
    static const Base::Regex harmless("(İncele|incele|Bak|Bilgi|Özel|Fısılda|Mesaj|Sohbet)");
    OtherPlayer other(*this, {Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    co_await other.LogIn("Yoldaş");
    if (!other.InWorld())
        co_return;
    co_await other.Goto(client->SceneId);
    co_await other.Tp(Here() + Vec2{3, 2});
    // Looks the avatar up anew on each call, since it appears some time after the other player has
    // arrived.
    const auto seen = [this, name = other.SelfInit->PlayerName] { return FindOther(name); };
    co_await WaitFor([&] { return bool(seen()); }, 20, "B göründü");
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    if (!seen() || !menu)
        co_return;
    co_await Seconds(1.5);
    const uint32_t crid = other.SelfCrid;
    const Base::Vec3 chest = ChestPoint(*seen());
    const auto openMenu = [menu, crid, chest] {
        menu->Select(crid);
        menu->OpenTargetMenu({chest.X, chest.Y});
    };
    // Leaves the menu open, so that its labels can be copied before the loop closes and reopens
    // it.
    co_await Open({"sağ-tık", "oyuncu menüsü (B)", openMenu, 1, false});
    const std::vector<std::string> labels = menu->MenuLabels;
    Step("  menü satırları: " + Base::Join(labels, " | "));
    for (size_t i = 0; i < labels.size(); i++) {
        if (!harmless.Matches(labels[i])) {
            Report("sağ-tık-satır", labels[i], {}, {"atlandı (karşı tarafa istek)"});
            continue;
        }
        // The menu is opened outside Open and kept by the last flag, so the snapshot contains it
        // and just the window behind the row is reported. The index runs over the full label list,
        // so skipped rows do not shift it.
        co_await CloseAll();
        openMenu();
        co_await Seconds(0.4);
        co_await Open({"sağ-tık-satır", labels[i],
                       [menu, i] {
                           if (!menu->TestClickRow(int32_t(i)))
                               throw Base::InvalidState("menü açık değil");
                       },
                       2, true, true});
    }
    menu->Deselect();
}

}
