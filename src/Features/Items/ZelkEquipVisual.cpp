/*
 * Turns the shapes in a character's slots into visible meshes. ZelkEquipAppearance takes equipment
 * from net events to the avatar's ZelkEquipVisual, which keeps it in _slots; Refresh then finds a
 * part name for each slot, switches the body's own meshes and lets Redo fit or remove separate
 * models. Init has to gather bones and body meshes first, so ApplyAll and SetShape call it. A part
 * still downloading leaves its slot without one until the finished download calls Refresh again.
 */
#include "Features/Items/ZelkEquipVisual.h"

#include "Base/Log.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkSkinRoot.h"

namespace Zelk::Items {

using Engine::Node;
using Engine::Ref;
using Engine::SkinnedMeshRenderer;

namespace {

bool Among(std::span<const std::string> names, std::string_view name)
{
    return std::ranges::any_of(names, [name](const std::string& each) { return Base::EqualsIgnoreCase(each, name); });
}

void CollectBones(const Node& parent, std::map<std::string, Ref<Node>>& bones)
{
    for (const auto& child : parent.Children()) {
        // A node with a renderer is no bone, but its children are still searched. Of equal names
        // the first one met is kept, a parent before its children.
        if (!child->Find<Engine::Renderer>())
            bones.emplace(child->Name, child.get());
        CollectBones(*child, bones);
    }
}

}

Ref<ZelkEquipVisual> ZelkEquipVisual::For(const Ref<Game::ZelkAvatar>& avatar)
{
    const Ref<ZelkEquipVisual> visual = avatar ? avatar->MyNode().Get<ZelkEquipVisual>() : nullptr;
    if (visual)
        visual->Init();
    return visual;
}

Ref<ZelkEquipVisual> ZelkEquipVisual::Mirror(const Ref<Node>& rider, const Ref<ZelkEquipVisual>& onFoot)
{
    if (!rider || !onFoot)
        return {};
    onFoot->Init();
    const Ref<ZelkEquipVisual> mirror = rider->Get<ZelkEquipVisual>();
    // The mark and the copied figure must be there before Init, which would otherwise take the
    // profession from an avatar and refresh with the default figure.
    mirror->IsMirror = true;
    mirror->CopyFrom(*onFoot);
    mirror->Init();
    return mirror;
}

std::string ZelkEquipVisual::PartName(std::string_view meshName)
{
    // "Body|Mesh" gives "Body". A name that begins with the bar stays whole, as cutting it would
    // leave nothing.
    return std::string(meshName.starts_with('|') ? meshName : meshName.substr(0, meshName.find('|')));
}

void ZelkEquipVisual::Init()
{
    // A set _meshParent marks Init as done, so callers may repeat it freely.
    if (_meshParent)
        return;
    if (const auto avatar = MyNode().Find<Game::ZelkAvatar>(); avatar && !IsMirror)
        UseProfession(avatar->profession);
    CollectBones(MyNode(), _bones);
    const auto skins = MyNode().All<SkinnedMeshRenderer>(true);
    _meshParent = &MyNode();
    // Fitted parts become siblings of the body's first mesh; if that sits on this very node, or
    // there is none, they become children of this node.
    if (!skins.empty() && &skins.front()->MyNode() != &MyNode())
        _meshParent = skins.front()->MyNode().Parent();
    for (const Ref<SkinnedMeshRenderer>& skin : skins) {
        _body[PartName(skin->Mesh() ? skin->Mesh()->Name : skin->MyNode().Name)].push_back(skin);
        Game::ZelkSkinRoot::Fix(skin, &MyNode());
    }
    Refresh();
}

void ZelkEquipVisual::UseProfession(int32_t newProfession)
{
    profession = newProfession;
    if (const std::string* name = Game::ZelkClassCatalog::FigureOf(profession))
        figure = *name;
}

void ZelkEquipVisual::ApplyAll(std::span<const std::optional<Info>> equipment, int32_t newProfession)
{
    Init();
    for (size_t i = 0; i < _slots.size(); i++) {
        // A slot that the list doesn't reach or leaves empty gets a default Info, so its old
        // values don't stay.
        const Info info = i < equipment.size() ? equipment[i].value_or(Info()) : Info();
        _slots[i].Shape = info.ShapeId;
        _slots[i].ExcelId = info.ExcelId;
    }
    // A negative profession keeps the present one. It has to be set before Refresh, as the part
    // for a shape depends on it.
    if (newProfession >= 0)
        UseProfession(newProfession);
    Refresh();
}

void ZelkEquipVisual::Set(const Info& info)
{
    if (IsSlot(int32_t(info.DressPos())))
        _slots[info.DressPos()].ExcelId = info.ExcelId;
    SetShape(int32_t(info.DressPos()), info.ShapeId);
}

void ZelkEquipVisual::SetShape(int32_t slot, uint32_t shapeId)
{
    Init();
    if (!IsSlot(slot))
        return;
    _slots[size_t(slot)].Shape = shapeId;
    Refresh();
}

void ZelkEquipVisual::CopyFrom(const ZelkEquipVisual& other)
{
    figure = other.figure;
    profession = other.profession;
    for (size_t i = 0; i < _slots.size(); i++) {
        _slots[i].Shape = other._slots[i].Shape;
        _slots[i].ExcelId = other._slots[i].ExcelId;
    }
}

bool ZelkEquipVisual::SyncFrom(const Ref<ZelkEquipVisual>& onFoot)
{
    if (!IsMirror || !onFoot
        || (profession == onFoot->profession && figure == onFoot->figure
            && std::ranges::equal(_slots, onFoot->_slots, {}, &Slot::Shape, &Slot::Shape)))
        return false;
    CopyFrom(*onFoot);
    Refresh();
    return true;
}

void ZelkEquipVisual::Refresh()
{
    const std::vector<std::string>* defaults = ZelkItemDb::FigureDefaults(figure);
    std::array<std::string, Slots> wanted;
    // A shape of INT32_MAX or more, Nothing included, isn't looked up. Such a slot, like one whose
    // shape has no part, takes the figure's default for that slot or stays empty.
    for (size_t i = 0; i < wanted.size(); i++)
        if (const std::string* part =
                _slots[i].Shape < INT32_MAX ? ZelkItemDb::PartFor(int32_t(_slots[i].Shape), profession) : nullptr)
            wanted[i] = *part;
        else if (defaults && i < defaults->size())
            wanted[i] = (*defaults)[i];
    // With no defaults and no part wanted, the switching below would hide the whole body, so the
    // model stays as it is.
    if (!defaults && std::ranges::all_of(wanted, [](const std::string& part) { return part.empty(); }))
        return;

    // On an ordinary figure each body mesh that isn't wanted goes off. A mirror hides just those
    // among the defaults and leaves other unwanted meshes as they are.
    for (const auto& [name, skins] : _body)
        if (const bool shown = Among(wanted, name); shown || !IsMirror || (defaults && Among(*defaults, name)))
            for (const Ref<SkinnedMeshRenderer>& skin : skins)
                if (skin)
                    skin->SetEnabled(shown);
    for (size_t i = 0; i < wanted.size(); i++)
        if (!Base::EqualsIgnoreCase(_slots[i].Part, wanted[i])
            || (!wanted[i].empty() && !_body.contains(wanted[i]) && _slots[i].Fitted.empty()))
            Redo(int32_t(i), wanted[i]);
}

void ZelkEquipVisual::Clear(Slot& slot)
{
    for (const Ref<Node>& node : std::exchange(slot.Fitted, {}))
        if (node)
            node->Dismiss();
    slot.Part.clear();
}

void ZelkEquipVisual::Redo(int32_t slot, const std::string& part)
{
    Slot& place = _slots[size_t(slot)];
    Clear(place);
    if (part.empty() || _body.contains(part) || Fit(slot, part))
        place.Part = part;
    else if (!Downloading(part) && !Among(Missing, part)) {
        Missing.push_back(part);
        Base::Log::Warning("[ZELK] ekipman parçası modeli yok: {0} (yer {1}) — Models/Equip'e ModelTool msd ile üretin", part,
                           slot);
    }
    // Raised on failure too, then with an empty name; once a download is done and the part fits,
    // it is raised again with the real one.
    PartChanged.Raise(slot, place.Part);
    AnyPartChanged.Raise(*this, slot, place.Part);
}

const ZelkEquipCatalog::Entry* ZelkEquipVisual::EntryOf(const std::string& part) const
{
    const auto catalog = ZelkEquipCatalog::Instance();
    return catalog ? catalog->PartEntry(part, figure) : nullptr;
}

bool ZelkEquipVisual::Downloading(const std::string& part)
{
    const ZelkEquipCatalog::Entry* entry = EntryOf(part);
    if (!entry || entry->ModelReady())
        return false;
    // Refresh may ask for the same part many times while it loads, and the set lets only the first
    // request register a callback. That callback tests self, as the component may be gone by then.
    if (_loading.insert(part).second)
        entry->LoadModel([self = Ref<ZelkEquipVisual>(this), part](const ZelkEquipCatalog::Model&) {
            if (self && self->_loading.erase(part))
                self->Refresh();
        });
    return true;
}

Ref<Node> ZelkEquipVisual::BoneLike(const Ref<Node>& bone) const
{
    const auto found = bone ? _bones.find(bone->Name) : _bones.end();
    return found == _bones.end() ? nullptr : found->second;
}

// The slot must have been cleared, as pieces are appended to Fitted. The clone only lends its
// meshes, materials and bone names; each piece gets a new node whose skin is bound to the avatar's
// bones of the same names.
bool ZelkEquipVisual::Fit(int32_t slot, const std::string& part)
{
    const ZelkEquipCatalog::Entry* entry = EntryOf(part);
    const ZelkEquipCatalog::Model model = entry ? entry->Template() : nullptr;
    if (!model)
        return false;
    const Ref<Node> copy = model->Clone();
    std::vector<Ref<Node>>& fitted = _slots[size_t(slot)].Fitted;
    for (const Ref<SkinnedMeshRenderer>& source : copy->All<SkinnedMeshRenderer>(true)) {
        std::vector<Ref<Node>> bones;
        int32_t missing = 0;
        for (const Ref<Node>& bone : source->Bones()) {
            // Mesh weights refer to bones by index, so a bone that the avatar lacks is replaced by
            // _meshParent, not left out: of 3 bones with the second unknown, the list still has 3
            // entries.
            bones.push_back(BoneLike(bone) ? BoneLike(bone) : _meshParent);
            missing += !BoneLike(bone);
        }
        fitted.push_back(_meshParent->AddChild(Base::Format("{0}#{1}", part, slot)));
        fitted.back()->Layer = MyNode().Layer;
        const Ref<SkinnedMeshRenderer> skin = fitted.back()->Add<SkinnedMeshRenderer>();
        skin->SetMesh(source->Mesh());
        skin->SetMaterials(source->Materials());
        // This reads bones, so it must stand before the move into SetBones.
        skin->RootBone = BoneLike(source->RootBone) ? BoneLike(source->RootBone) : bones.empty() ? _meshParent : bones.front();
        skin->SetBones(std::move(bones));
        skin->CastShadows = source->CastShadows;
        skin->UpdateOffScreen = true;
        Game::ZelkSkinRoot::Fix(skin, _meshParent);
        MissingBones += missing;
        if (missing > 0)
            Base::Log::Warning("[ZELK] {0}: {1} kemik avatarda yok", part, missing);
    }
    copy->DestroyNow();
    PartsAttached += int32_t(fitted.size());
    return !fitted.empty();
}

bool ZelkEquipVisual::AttachForTest(int32_t slot, const std::string& part)
{
    Init();
    // Part stays empty here, so VisibleParts leaves the piece out, and Refresh replaces it once
    // the slot wants a part. A slot out of range throws.
    Clear(_slots.at(size_t(slot)));
    return Fit(slot, part);
}

std::vector<std::string> ZelkEquipVisual::VisibleParts() const
{
    std::vector<std::string> parts;
    for (const Slot& slot : _slots)
        if (!slot.Part.empty())
            parts.push_back(slot.Part);
    return parts;
}

int32_t ZelkEquipVisual::SlotOf(const Ref<Engine::Renderer>& renderer) const
{
    for (size_t i = 0; renderer && i < _slots.size(); i++) {
        const auto body = _slots[i].Part.empty() ? _body.end() : _body.find(_slots[i].Part);
        // A fitted piece is matched by its node, a body mesh by its renderer and only while the
        // slot's Part names it. A null renderer ends the loop at once.
        if (std::ranges::any_of(_slots[i].Fitted, [&](const Ref<Node>& node) { return node.Get() == &renderer->MyNode(); })
            || (body != _body.end()
                && std::ranges::any_of(body->second, [&](const auto& skin) { return skin.Get() == renderer.Get(); })))
            return int32_t(i);
    }
    return -1;
}

void ZelkEquipAppearance::Wake()
{
    if (!client)
        client = Engine::FindAny<Game::ZelkGameClient>();
}

void ZelkEquipAppearance::Enable()
{
    if (client)
        client->NetEventSeen.Subscribe<&ZelkEquipAppearance::OnNet>(this);
}

void ZelkEquipAppearance::Disable()
{
    if (client)
        client->NetEventSeen.Unsubscribe<&ZelkEquipAppearance::OnNet>(this);
}

Ref<ZelkEquipVisual> ZelkEquipAppearance::VisualOf(uint32_t crid) const
{
    return ZelkEquipVisual::For(Game::UnitInView::Player(*client, crid));
}

void ZelkEquipAppearance::OnNet(const Net::NetEvent& event)
{
    const auto dress = [this](const auto* object, int32_t& counter) {
        // An event of another kind, an object without Init or a character without a visual is
        // passed over and not counted.
        if (const Ref<ZelkEquipVisual> visual = object && object->Init ? VisualOf(object->Crid) : nullptr) {
            visual->ApplyAll(object->Init->Equipment, int32_t(object->Init->Profession));
            counter++;
        }
    };
    dress(event.As<Net::SelfObjectEvent>(), SelfApplies);
    dress(event.As<Net::PlayerObjectEvent>(), OtherApplies);
    const auto* change = event.As<Net::EquipChangeEvent>();
    if (const Ref<ZelkEquipVisual> visual = change ? VisualOf(change->Crid) : nullptr) {
        visual->Set(change->Info);
        Changes++;
    }
}

}
