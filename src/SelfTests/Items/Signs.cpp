/*
 * Opens three made-up stalls beside the camera's target and checks the signs that stand over them.
 * Play saves the camera and stall state, fills in the places and then switches which stall is the
 * player's own through Mine, which bumps the version and waits before anything is read. The signs
 * are fetched once through SignOf, after the first wait, and the later checks read those same
 * objects. CheckSize measures one sign on screen before the camera is moved for the picture.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkStallVisual.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"

namespace Zelk::SelfTests {

using Base::Format;
using Economy::ZelkStallSign;
using Economy::ZelkStallVisual;
using Engine::Seconds;
using Engine::Vec3;

namespace {

/// The signs over stalls: whose they are, from how far they are seen, and how large.
class Signs final : public TezgahStep {
    // Each number is the key of a place, its Index and the argument to Shown, so the three must
    // stay distinct.
    static constexpr int32_t Other = 90, Own = 91, Far = 92;
    Engine::Ref<ZelkStallVisual> visual;

    Engine::Ref<ZelkStallSign> SignOf(int32_t place) const
    {
        const auto body = visual->Shown(place);
        return body ? body->FindBelow<ZelkStallSign>() : nullptr;
    }
    // Ownership is switched by MyIndex alone; the owner ids in the places stay as they are. The
    // first call also announces the places and mode set just before it, so those must be written
    // first.
    Routine Mine(int32_t place)
    {
        stall->MyIndex = place;
        stall->SeqVersion++;
        co_await Seconds(1.3f);
    }

    Routine Play() override
    {
        visual = Engine::FindAny<ZelkStallVisual>();
        Check(bool(visual), "ZelkStallVisual sahnede");
        if (!visual)
            co_return;
        undo.Keep(client->camRig->pitch);
        undo.Keep(client->camRig->distance);
        // The places are copied into the closure now, before they are overwritten. The index and
        // the mode are not saved but reset to no stall.
        undo.Later([this, places = stall->Places] {
            stall->Places = places;
            stall->MyIndex = -1;
            stall->Mode = Economy::ZelkStallMode::None;
            stall->SeqVersion++;
        });
        const Vec3 focus = client->camRig->target->WorldPosition();
        const auto place = [&](int32_t index, const char* name, float aside, int32_t owner) {
            return std::pair(index,
                             Economy::ZelkStallPlace{
                                 .Index = index, .X = focus.X + aside, .Z = focus.Z, .HoxId = 38, .Owner = owner, .Name = name});
        };
        stall->Places = {place(Other, "Usta Tezgahı", -2.5f, 5555), place(Own, "Benim Tezgâhım", 2.5f, 6666),
                         place(Far, "Uzak", 80, 7777)};
        stall->Mode = Economy::ZelkStallMode::Open;
        co_await Mine(Own);

        const auto other = SignOf(Other), own = SignOf(Own), far = SignOf(Far);
        Check(other && own && far, "üç sahipli yere levha kuruldu");
        if (!other || !own || !far)
            co_return;
        const auto name = other->MyNode().FindDeep("Ad");
        const auto text = name ? name->Find<Engine::Ui::WorldLabel>() : nullptr;
        const auto ground = other->MyNode().FindDeep("Zemin");
        Check(other->Name() == "Usta Tezgahı" && text && text->Color() == Engine::Color(0, 0, 0, 1) && ground
                  && ground->Find<Engine::SpriteRenderer>()->Sprite,
              "levha: PIC_STALL_BACK_TOTAL zemin + siyah ad «" + other->Name() + "», sahip satırı yok");
        Check(!other->MarkShown() && own->MarkShown(), "külçe işareti yalnız kendi tezgâhında (resim, yazı yok)");
        const Vec3 at = other->MyNode().WorldPosition();
        Check(std::abs(at.Y - client->HeightAt(at.X, at.Z) - 2.4f) < 0.05f, "levha yer + 2,4 m'de");
        Check(other->Visible && own->Visible && !far->Visible, "24 m içi görünür, 80 m uzaktaki gizli");

        // Own loses its mark because it is no longer the player's stall, while Far gains ownership
        // but is 80 m away, so its mark must stay hidden along with the sign.
        co_await Mine(Far);
        Check(far->Own && !far->Visible && !far->MarkShown() && !own->MarkShown(),
              "uzaktaki kendi tezgâhı: işaret de gizli (yalnız külçe kalmıyor)");
        co_await Mine(Own);
        Check(own->MarkShown(), "yakındaki kendi tezgâhında işaret geri geldi");
        CheckSize(*other);
        client->camRig->pitch = 18;
        client->camRig->distance = 9;
        co_await Seconds(0.6f);
        co_await Shot("levha");
    }

    void CheckSize(const ZelkStallSign& sign)
    {
        const auto ground = sign.MyNode().FindDeep("Zemin");
        const auto picture = ground ? ground->Find<Engine::SpriteRenderer>() : nullptr;
        Check(bool(picture), "levhanın zemin resmi");
        if (!picture)
            return;
        // Extents are half sizes, so this is half the height in world units. Projecting the points
        // that far above and below the middle gives the full height in pixels, whatever the
        // camera's tilt.
        const float half = picture->LocalBounds().Extents.Y * ground->WorldScale().Y;
        const Vec3 up = ground->Up() * half, middle = ground->WorldPosition();
        const float shown = std::abs(client->cam->WorldToScreen(middle + up).Y - client->cam->WorldToScreen(middle - up).Y);
        // Converted to float first so the division keeps its fraction: a height of 1080 gives
        // 61.875, and the 8 percent tolerance then allows just under 4.95 px either way.
        const float expected = float(height) * 44 / 768;
        Check(std::abs(shown - expected) < 0.08f * expected,
              Format("zemin yüksekliği {0:0.0} px (beklenen 44/768 × {1} = {2:0.0})", shown, height, expected));
    }
};

const TezgahStep::Entry<Signs> signs(4, "levha");

}

}
