/*
 * Plays one scenario inside another: builds it on a child node, lends it the host's client, input,
 * folders, size and target, and runs its steps under a time limit. A late, failed or cut-off run
 * becomes a failure of the part.
 */
#include "SelfTests/Scenario.h"

#include "Game/Client/ZelkGameClient.h"

namespace Zelk::SelfTests {

using Engine::Routine;

Routine Scenario::PlayHosted(Maker make, std::string_view ownSwitch, std::string label, double mostSeconds)
{
    const auto node = MyNode().AddChild("Hosted");
    const Engine::Ref<Scenario> part = &make(*node);
    part->_isHosted = true;
    part->_host = this;
    part->_label = std::move(label);
    part->Spec = Spec;
    part->Spec.Switch = ownSwitch;    // it may host others
    part->client = client;
    part->input = input;
    part->shotFolder = shotFolder;
    part->reportFolder = reportFolder;
    part->width = width;
    part->height = height;
    part->sizeTag = sizeTag;
    part->_target = _target;
    part->_connected = _connected;
    client->NetEventSeen.Subscribe<&Scenario::Count>(part.Get());

    // Guarded leaves its outcome in the host's partEnd, not the part's.
    co_await Guarded(part->Steps(), mostSeconds);
    if (partEnd.Late)
        part->Fail(Base::Format("{0} sn içinde bitmedi", mostSeconds));
    if (!partEnd.Error.empty())
        part->Fail("beklenmeyen hata: " + partEnd.Error);
    if (partEnd.Lost)
        part->Fail("bağlantı koptu");
    if (!Base::Guard::Run(Spec.Tag, [&] { part->Conclude(); }))
        part->Fail("sonuç toplanamadı");
    // Comes after Conclude, which may still need what Undo takes back.
    part->undo.Undo();
    node->Destroy();
}

}
