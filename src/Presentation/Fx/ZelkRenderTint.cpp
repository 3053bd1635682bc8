/*
 * Colours a unit's body while effects run on it. Begin records a run on the unit's component;
 * LateUpdate drops the runs whose time is up, evaluates the newest one left and writes its colour
 * into the property blocks of the body's renderers. The list of those renderers is gathered when a
 * run first needs it, grows by renderers that arrive later and is emptied once no run is left,
 * when the written values are taken out of the blocks again.
 */
#include "Presentation/Fx/ZelkRenderTint.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/RenderScene.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Fx/KeyedValue.h"
#include "Presentation/PackagedRows.h"

namespace Zelk::Fx {

using namespace Engine;
namespace Rows = Presentation::PackagedRows;

namespace {

const Property BaseColorId("_BaseColor"), ColorId("_Color"), GltfColorId("baseColorFactor");
const Property TFactorId("_ZelkTFactor"), TFactorOnId("_ZelkTFactorOn");

std::optional<std::map<int32_t, ZelkRenderTint::Def>> _tints;

// An id of zero or less drops the row, and a later row with the same id replaces the earlier one.
void ReadTint(const Base::TextRow& row)
{
    ZelkRenderTint::Def def;
    def.id = row.Int(0, 0);
    if (def.id <= 0)
        return;
    def.light = row.Text(1) == "1";
    def.colorLoop = row.Text(2) == "1";
    // Alpha has keys of its own in column 5, so the colour keys are made opaque and do not weaken
    // it in Eval.
    Rows::Keys(row.Text(3), def.ct, def.cv, [](std::string_view text) { return ColorOfArgb(Rows::Hex(text)).WithAlpha(1); });
    def.alphaLoop = row.Text(4) == "1";
    Rows::Keys(row.Text(5), def.at, def.av, [](std::string_view text) { return float(Rows::Int(text)) / 255; });
    (*_tints)[def.id] = def;
}

const std::map<int32_t, ZelkRenderTint::Def>& Tints()
{
    if (!_tints)
        ZelkRenderTint::Reload();
    return *_tints;
}

// The first name that the material has wins, so baseColorFactor goes before _BaseColor. Null when
// it has none of the three.
const Property* ColorPropertyOf(const Material& material)
{
    for (const Property* name : {&GltfColorId, &BaseColorId, &ColorId})
        if (material.Has(*name))
            return name;
    return nullptr;
}

bool IsMount(const Node& node) { return node.Name.starts_with("Binek_"); }

}

void ZelkRenderTint::Reload()
{
    // The empty map must be there before the rows are read, as ReadTint writes into it. It also
    // keeps Tints from reading again when the table has no rows.
    _tints.emplace();
    Rows::Read("Zelk/efekt_render", 6, ReadTint);
}

bool ZelkRenderTint::IsRender(int32_t effectId) { return Tints().contains(effectId); }
int32_t ZelkRenderTint::Count() { return int32_t(Tints().size()); }

// The gain touches red, green and blue but not alpha: with light set, a key of 0.4 grey and alpha
// 0.5 gives 0.8 grey and alpha 0.5.
Color ZelkRenderTint::Eval(const Def& d, float t)
{
    const float gain = d.light ? 2 : 1;
    return KeyedValue(d.ct, d.cv, t, d.colorLoop, Color())
           * Color{gain, gain, gain, KeyedValue(d.at, d.av, t, d.alphaLoop, 1.0f)};
}

// Handles count up from 1 on each unit by itself, so End needs the same unit that was given here.
int32_t ZelkRenderTint::Begin(const Unit& unit, int32_t effectId, float seconds)
{
    if (!unit || !IsRender(effectId))
        return -1;
    // One subscription serves all units; OnCame works out whose body a renderer belongs to.
    static const Base::Subscription comings = RenderScene::Get().Came.Subscribe(&OnCame);
    const Ref<ZelkRenderTint> tint = unit->Get<ZelkRenderTint>();
    if (!tint->_player)
        tint->_player = unit->Find<Game::ZelkAvatar>();
    // The run holds its own copy of the definition, so a Reload does not disturb it. The newest
    // stands last, where LateUpdate looks.
    tint->_active.push_back({++tint->_next, Tints().at(effectId), Time::Now(), seconds > 0 ? Time::Now() + seconds : -1});
    Started++;
    return tint->_next;
}

void ZelkRenderTint::End(const Unit& unit, int32_t handle)
{
    if (const Ref<ZelkRenderTint> tint = unit ? unit->Find<ZelkRenderTint>() : nullptr)
        std::erase_if(tint->_active, [&](const Running& each) { return each.handle == handle; });
}

void ZelkRenderTint::LateUpdate()
{
    // Runs without a time limit have end -1 and fail the first test, so they stay until End.
    std::erase_if(_active, [](const Running& each) { return each.end > 0 && Time::Now() >= each.end; });
    if (_active.empty())
        return Restore();
    // Runs still expire while the avatar is unseen, since that happens above; just the colouring
    // waits.
    if (_player && _player->isUnseen)
        return;
    Current = Eval(_active.back().def, float(Time::Now() - _active.back().start));
    FindBody();
    for (Part& part : _rs) {
        if (!part.Renderer || !part.Renderer->Shown())
            continue;
        const auto& materials = part.Renderer->Materials();
        const uint32_t version = materials.empty() || !materials[0] ? 0 : materials[0]->Version();
        // A new version means that the material's own colour may have changed. Apply multiplies
        // that colour into the block, so the product must be written again even when the tint is
        // the same.
        if (part.Tint == Current && part.Version == version)
            continue;
        Apply(*part.Renderer);
        part.Tint = Current;
        part.Version = version;
    }
}

/// A figure has some hundred nodes, too many to be searched again for what joins it.
void ZelkRenderTint::FindBody()
{
    constexpr float fitEvery = 1;
    if (!std::exchange(_isFound, true)) {
        // The equipment must be known before Collect, because Join asks it for the slot of a
        // renderer.
        if (!_equip && (_equip = MyNode().Find<Items::ZelkEquipVisual>()))
            _equip->PartChanged.Subscribe<&ZelkRenderTint::OnPartChanged>(this);
        Collect(MyNode());
    }
    for (const Ref<Renderer>& renderer : _newcomers)
        if (renderer)
            Join(*renderer);
    _newcomers.clear();
    if (Time::Unscaled() < _nextFitting)
        return;
    // Once a second of unscaled time the remembered tints are dropped, so LateUpdate writes the
    // shown parts again even if colour and version look unchanged.
    _nextFitting = Time::Unscaled() + fitEvery;
    std::erase_if(_rs, [](const Part& part) { return !part.Renderer; });
    for (Part& part : _rs)
        part.Tint.reset();
}

void ZelkRenderTint::OnCame(Renderer& renderer)
{
    const Ref<ZelkRenderTint> tint = renderer.MyNode().FindAbove<ZelkRenderTint>();
    if (!tint || tint->_active.empty())
        return;
    // FindAbove has found the tint's node on this path, so the climb ends there. A mount on the
    // way rules the renderer out.
    for (Ref<Node> node = &renderer.MyNode(); node.Get() != &tint->MyNode(); node = node->Parent())
        if (IsMount(*node))
            return;
    tint->_newcomers.push_back(&renderer);
}

/// The body alone: no mount, no weapon, no name.
void ZelkRenderTint::Collect(const Node& node)
{
    for (const auto& component : node.Components())
        if (auto* const renderer = dynamic_cast<Renderer*>(component.get()))
            Join(*renderer);
    for (const auto& child : node.Children())
        if (!IsMount(*child))
            Collect(*child);
}

// The same renderer can come from the search and as a newcomer, hence the test for one already
// listed.
void ZelkRenderTint::Join(Renderer& renderer)
{
    const Renderer::Kind kind = renderer.RendererKind();
    if ((kind == Renderer::Kind::Mesh || kind == Renderer::Kind::SkinnedMesh)
        && std::ranges::find(_rs, &renderer, [](const Part& part) { return part.Renderer.Get(); }) == _rs.end()
        && (!_equip || BodySlot(_equip->SlotOf(&renderer))))    // one that is hidden now keeps our values until the end
        _rs.push_back({&renderer});
}

void ZelkRenderTint::Apply(Renderer& renderer) const
{
    // The base colour is read from the material and not from the block, so repeated writes do not
    // multiply up.
    const auto material = renderer.Material();
    if (!material)
        return;
    const Property* name = ColorPropertyOf(*material);
    const Color base = name ? material->Color(*name) : Color();
    PropertyBlock& block = renderer.EditBlock();
    // This shader takes the tint as a separate factor. With base 0.5 grey and a tint of red at
    // alpha 0.5, it keeps the grey and gets alpha 0.5, while another shader gets the product (0.5,
    // 0, 0, 0.5).
    if (material->Shader()->Name() == OrtamShader) {
        block.SetFloat(TFactorOnId, 1);
        block.SetColor(TFactorId, Current);
        block.SetColor(BaseColorId, base.WithAlpha(base.A * Current.A));
    } else if (name) {
        block.SetColor(*name, base * Current);
    }
}

/// The block lies over all materials of a renderer: only without our values does each have its own colour again.
void ZelkRenderTint::Restore()
{
    // Every name that Apply can write is removed, as a part may have had materials of different
    // shaders during the run.
    for (const Part& part : _rs)
        if (part.Renderer)
            for (const Property& name : {BaseColorId, ColorId, GltfColorId, TFactorId, TFactorOnId})
                part.Renderer->EditBlock().Remove(name);
    _rs.clear();
    _newcomers.clear();
    _isFound = false;
    Current = {};
}

}
