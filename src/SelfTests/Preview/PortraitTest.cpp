/*
 * Checks the two portraits of a private chat through their whole life: built on opening, dressed
 * by the server's answer, released on closing and built again. Steps sends the answers itself
 * through Answer, as raw game events. The outfit in _worn is shared with ReleaseAndReopen, which
 * sends it a second time while the chat is hidden. WithoutOutfit then covers the error answer,
 * once for a speaker whose profession the chat has learnt from a line and once for somebody it
 * knows nothing about.
 */
#include "Engine/Core/Application.h"
#include "Engine/Render/Graphics.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/ZelkSystems.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "SelfTests/Preview/Partner.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkW5ChatPortrait.h"
#include "UI/Chat/ZelkW5PrivateChat.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Partner::Gid;
using Protocol::Game::OtherPlayerEquip;
using UI::ZelkW5ChatPortrait;
using UI::ZelkW5PrivateChat;
namespace Messages = Protocol::Game::PlayerInfoMessages;

/// The figures in a private chat: the own one at once, the partner's as soon as the server has told what he wears.
class PortraitTest final : public Scenario {
    // The same number stands in the query looked for in the log and is given back in each answer.
    static constexpr uint16_t Panel = 163;
    static constexpr int32_t Body = 2;

    Routine Steps() override;
    Routine ReleaseAndReopen(int32_t bodyShape);
    Routine WithoutOutfit();
    void Answer(const Protocol::Game::SPackMessage& message) const { Inject(Net::RawGameEvent{.Msg = message}); }
    Engine::Ref<ZelkW5ChatPortrait> Me() const { return _chat->PortraitMe(Gid); }
    Engine::Ref<ZelkW5ChatPortrait> Other(uint32_t gid = Gid) const { return _chat->PortraitOther(gid); }

    Engine::Ref<ZelkW5PrivateChat> _chat;
    OtherPlayerEquip _worn;
};

namespace {

const Scenario::Entry<PortraitTest>
    portraitTest({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5PrivateChatTest", .Order = 1, .Label = ""});

// A breathing pose alone isn't enough: a state with "ZhanDou" in its name is refused, and so is a
// portrait without a built model.
bool Breathes(const Engine::Ref<ZelkW5ChatPortrait>& portrait)
{
    return portrait && portrait->Realized() && portrait->InBreath() && !Base::Contains(portrait->BreathState, "ZhanDou");
}

/// A piece for the body that this profession has a model for.
const Items::ZelkItemDef* BodyItem(int32_t profession)
{
    // Takes the lowest id among the matching items, so the choice doesn't depend on the order of
    // the table. Items with a negative shape are left out, and the result is null if nothing fits.
    const Items::ZelkItemDef* first = nullptr;
    for (const Items::ZelkItemDef* const item : Items::ZelkItemDb::All()) {
        const std::string* const part = item->ShapeId >= 0 ? Items::ZelkItemDb::PartFor(item->ShapeId, profession) : nullptr;
        if (part && part->find("Shen") != std::string::npos && (!first || item->Id < first->Id))
            first = item;
    }
    return first;
}

}

Routine PortraitTest::Steps()
{
    const auto self = PreviewWorld::Fake[0].Profession;
    _chat = ZelkW5PrivateChat::Instance;
    const auto* const modules = Systems::ZelkSystems::Modules();
    // Counts anew in the log on each call.
    const auto asked = [&] {
        return std::ranges::count_if(modules->Link.Log,
                                     [](const std::string& line) { return Base::Contains(line, "→ 4395 {163, 1, 1}"); });
    };
    // Nothing has been opened by this scenario yet, so the query must come from the chat having
    // been shown before it.
    Check(_chat->PortraitQueries >= 1 && asked() > 0,
          Format("ilk gösterimde 4395 {{163,1,1}} gitti ({0} sorgu, günlükte {1})", _chat->PortraitQueries, asked()));
    // Set while the old conversation is still to be closed, so the portrait opened next is made
    // with this profession.
    undo.Set(_chat, &ZelkW5PrivateChat::TestOwnProfession, self);
    _chat->CloseAll();
    co_await NextFrame();

    // Compared again after reopening. The number may stay the same only while fewer than 60
    // seconds have passed since the last query, so long waits before this point would upset the
    // check.
    const int32_t queries = _chat->PortraitQueries;
    _chat->Open(Gid, Partner::Name);
    co_await Seconds(0.4);
    const auto me = Me();
    // The message is put together even when the check fails, so each value in it has its own
    // fallback for a missing portrait.
    Check(me && me->HasActor() && me->Profession == self && me->Renderers() > 0 && Breathes(me),
          Format("kendi aktörüm: sınıf {0}, {1} parça, duruş {2} (UMB_N_BREATH_NONE)", me ? me->Profession : -1,
                 me ? me->Renderers() : 0, me ? me->BreathState : ""));
    Check(_chat->PortraitQueries == queries, "60 sn dolmadan yeniden gösterim → 4395 yeniden gitmedi (m_dwLastQueryEquipTime)");
    Check(Other() && !Other()->HasActor(), "13313 / 13315 gelmeden karşı portre boş (uydurma aktör yok)");

    const Items::ZelkItemDef* const body = BodyItem(self);
    if (!body)
        co_return Fail("gövde parçalı eşya yok");
    // The outfit names only the partner and one piece for the body; the other slots stay as they
    // are by default.
    _worn.GlobalId = Gid;
    _worn.Slots[Body].Id = uint32_t(body->Id);
    Answer(Messages::State(Panel, 1, 1, _worn));
    co_await Seconds(0.5);
    const auto other = Other();
    // The 9 is the profession that Partner::Line gives him. It isn't set in the answer, so the
    // portrait has to take it from the chat.
    Check(other && other->HasActor() && other->Profession == 9 && other->Visual
              && other->Visual->ShapeAt(Body) == uint32_t(body->ShapeId),
          Format("13313 → karşı aktör sınıf {0} (sohbet önbelleği), gövde {1} → şekil {2}", other ? other->Profession : -1,
                 body->Id, other && other->Visual ? other->Visual->ShapeAt(Body) : 0));
    co_await Shot("ozel_sohbet_portre");
    co_await ReleaseAndReopen(body->ShapeId);
    co_await WithoutOutfit();
    _chat->CloseAll();
}

Routine PortraitTest::ReleaseAndReopen(int32_t bodyShape)
{
    // Released means that the actor's data remains while the model and its render target are gone.
    const auto isReleased = [](const auto& portrait) {
        return portrait && portrait->HasActor() && !portrait->Realized() && !portrait->HasTarget();
    };
    _chat->CloseAll();
    co_await NextFrame();
    Check(isReleased(Me()) && isReleased(Other()), "kapat → modeller ve render texture bırakıldı (sınıf + giysi saklı)");
    // The same outfit arrives while the window is closed; it may be stored but must not build a
    // model that nobody sees.
    Answer(Messages::State(Panel, 1, 1, _worn));
    co_await NextFrame();
    Check(isReleased(Other()), "gizliyken gelen 13313 → model kurulmadı (yalnız saklandı)");

    _chat->Open(Gid, Partner::Name);
    co_await Seconds(0.5);
    // No answer is sent after this opening, so the piece shown can only come from what was kept.
    Check(Breathes(Me()) && Breathes(Other()) && Other()->Visual && Other()->Visual->ShapeAt(Body) == uint32_t(bodyShape),
          "yeniden aç → iki model nefes duruşunda, giysi korunmuş");
    co_await Shot("ozel_sohbet_portre_yeniden");
}

/// The server may have nothing to tell: then the figure is bare, or missing where the chat has not told the profession either.
Routine PortraitTest::WithoutOutfit()
{
    constexpr uint32_t known = 4343, unknown = 4444;
    const std::string name = "Zeynep Ağa";
    Chat::ZelkChatLine line = Partner::Line(false, "Selam");
    line.Channel = Protocol::Game::ChatChannel::Near;
    line.Speaker = name;
    line.SpeakerGlobalId = known;
    line.Level = 21;
    // This line is the only place where the chat learns the speaker's profession; without it he
    // would be like the unknown one below.
    line.Profession = 1;
    _chat->OnLine(line);
    _chat->CloseAll();
    _chat->Open(known, name);
    co_await Seconds(0.3);
    Answer(Messages::StateError(Panel, known));
    co_await Seconds(0.5);
    const auto bare = Other(known);
    Check(bare && bare->HasActor() && bare->Profession == 1 && bare->Current.FixedSize && bare->Current.W == 225
              && bare->Current.H == 168,
          Format("13315 → çıplak aktör sınıf {0}, varsayılan çerçeve {1}×{2} (orijinal: resmin dışına taşar)",
                 bare ? bare->Profession : -1, bare ? bare->Current.W : 0, bare ? bare->Current.H : 0));
    co_await Shot("ozel_sohbet_portre_varsayilan");
    // Without drawing there are no pixels to count, so this part is reported as skipped and not as
    // failed.
    if (Engine::Application::IsBatch()) {
        Skip("görünür piksellerin payı", "çizim kapalı");
    } else {
        Restores drawing;
        // Drawing is forced on only inside this branch, and the share is read after a frame has
        // passed with it on.
        drawing.Set(Engine::Graphics::SkipsFrames, false);
        co_await NextFrame();
        // A missing portrait gives -1 and fails the test. A share of 0.62 passes and is reported
        // as 62.
        const float share = bare ? bare->InsidePicShare() : -1;
        Check(share > 0.5f, Format("varsayılan çerçeve: görünür piksellerin %{0:0} kadarı PIC_HEAD_OTHER içinde (QA P1-2, model "
                                   "merkezi şeridin solunda)",
                                   share * 100));
    }

    _chat->CloseAll();
    // Nobody with this gid has said anything, so the error answer leaves no profession to build
    // even a bare figure from.
    _chat->Open(unknown, "Bilinmeyen Kişi");
    co_await NextFrame();
    Answer(Messages::StateError(Panel, unknown));
    co_await Seconds(0.3);
    Check(Other(unknown) && !Other(unknown)->HasActor(), "sınıfı bilinmeyen kişi → 13315 sonrası da aktör yok");
}

}
