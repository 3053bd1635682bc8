/*
 * Draws an NPC's model into a texture of its own and shows that in a window, either as a large
 * figure or as a cropped portrait. Set looks up the framing and the model, Stand clones it onto a
 * stage far from the world, and LateUpdate then draws it each frame while it is shown. The first
 * pictures serve to centre the model while its pose settles; a portrait stays transparent until a
 * later picture has been measured for its crop. Successful crops are shared by all viewers, while
 * stage, camera and lights belong to one viewer.
 */
#include "UI/Quests/ZelkW5NpcViewer.h"

#include "Base/Log.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Time.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Units/Posing.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <map>
#include <numbers>

namespace Zelk::UI {

using namespace Engine;
using Adjust = ZelkW5NpcViewer::Adjust;

namespace {

constexpr uint8_t DrawnAbove = 25;    // alpha
constexpr float ViewHeight = 0.8f;    // at scale 1
constexpr int Tries = 20;             // while textures may be on their way
constexpr float TryAgainAfter = 0.5f;

// Holds successful measurements only, and keeps them after a viewer is gone, so a known portrait
// needs no second reading of the picture.
std::map<std::tuple<uint32_t, uint32_t, bool>, ZelkW5NpcViewer::Framing> framed;    // by NPC, art model and whole figure

std::unordered_map<uint32_t, Adjust> ReadTable()
{
    std::unordered_map<uint32_t, Adjust> rows;
    try {
        const auto file = Game::ZelkClientData::Find("erdata/Data/NpcViewerAdjust.bin");
        if (!file)
            return rows;
        const auto table = GameData::Tables::ExcelBinTable::Load(*file);
        for (int32_t row = 0; row < table.RowCount(); row++) {
            const int32_t id = table.GetInt(row, 0, -1);
            const float scale = table.GetFloat(row, 2, 1);
            // A row counts only if its second column is 1, which is also assumed when GetInt falls
            // back. A negative scale becomes 1, since it later sets the height of the camera's
            // view.
            if (id >= 0 && table.GetInt(row, 1, 1) == 1)
                rows[uint32_t(id)] = {scale < 0 ? 1 : scale, table.GetFloat(row, 3, 0), table.GetFloat(row, 4, 1),
                                      table.GetFloat(row, 5, 0)};
        }
    } catch (const std::exception& error) {
        Base::Log::Warning("[W5-NPC-GORUNTU] NpcViewerAdjust.bin okunamadı: {0}", error.what());
    }
    return rows;
}
Game::ZelkClientData::Cached<std::unordered_map<uint32_t, Adjust>> adjustments(ReadTable);

/// What is drawn in a picture, from a row upwards.
struct Drawn {
    // The start values lie outside any picture, so the first drawn pixel replaces them all.
    // Without one, the extents mean nothing: check Pixels before using them.
    int Left = INT_MAX, Right = -1, Bottom = INT_MAX, Top = -1;
    int64_t Pixels = 0, ColumnSum = 0;

    explicit Drawn(const Picture& picture, int firstRow = 0)
    {
        for (int y = firstRow; y < picture.Height; y++)
            for (int x = 0; x < picture.Width; x++)
                if (picture.At(x, y).A > DrawnAbove) {
                    Left = std::min(Left, x);
                    Right = std::max(Right, x);
                    Bottom = std::min(Bottom, y);
                    // Rows are visited upwards, so the latest one is the highest and needs no
                    // comparison.
                    Top = y;
                    Pixels++;
                    ColumnSum += x;
                }
    }
    float Width() const { return float(Right - Left + 1); }
    float Height() const { return float(Top - Bottom + 1); }
};

void PutOnLayer(Node& node)
{
    node.Layer = ZelkW5NpcViewer::Layer;
    for (const auto& child : node.Children())
        PutOnLayer(*child);
}

}

std::optional<Adjust> ZelkW5NpcViewer::TryAdjust(uint32_t excelId)
{
    // Being in this table is also the condition for a model: Set refuses an NPC for which this
    // gives nothing.
    const auto row = adjustments->find(excelId);
    return row == adjustments->end() ? std::nullopt : std::optional(row->second);
}

size_t ZelkW5NpcViewer::TableRows() { return adjustments->size(); }

Ref<ZelkW5NpcViewer> ZelkW5NpcViewer::Make(const Ref<Box>& window, float clipRight)
{
    // The clip starts ClipSoft left of the picture, and the picture is set in by the same amount:
    // -187 - 36 = -223 for the clip, -187 for the picture. The soft left edge thus falls beside
    // the figure, while the right one fades it out towards clipRight.
    const Ref<Box> clip =
        ZelkW5Ui::TL("NpcGoruntuKirp", window, OnChat.X - ClipSoft, OnChat.Y, clipRight - OnChat.X + ClipSoft, TargetH);
    clip->Add<Ui::RectMask>()->SetSoftness({ClipSoft, 0});
    return AddTo(ZelkW5Ui::TL("NpcGoruntu", clip, ClipSoft, 0, TargetW, TargetH), clip);
}

Ref<ZelkW5NpcViewer> ZelkW5NpcViewer::MakePortrait(const Ref<Box>& well)
{
    const auto viewer = AddTo(ZelkW5Ui::Stretch("NpcPortre", well), well);
    viewer->_portrait = true;
    return viewer;
}

Ref<ZelkW5NpcViewer> ZelkW5NpcViewer::AddTo(const Ref<Box>& picture, const Ref<Box>& clip)
{
    static int slots = 0;
    const auto viewer = picture->Add<ZelkW5NpcViewer>();
    // Stages are 40 apart, at x -400, -440, -480 and so on, so that one viewer's model stays out
    // of another's view. Numbers are not given back when a viewer goes.
    viewer->_stage = {-400 - 40 * float(slots++), 9000, 0};
    viewer->ClipRect = clip;
    viewer->Image = picture->MyNode().AddDisabled<Ui::RawImage>();
    viewer->Image->PointerTarget = false;
    return viewer;
}

bool ZelkW5NpcViewer::Shown() const { return Image && Image->Enabled() && Model; }

bool ZelkW5NpcViewer::Set(uint32_t excelId, uint32_t artId)
{
    // The same NPC is only shown again, without a new clone. A portrait takes its known crop at
    // once; otherwise it goes transparent and is measured anew.
    if (excelId == ExcelId && artId == ArtId && Model) {
        Image->SetEnabled(true);
        if (_portrait && framed.contains({ExcelId, ArtId, WholeFigure}))
            FramePortrait();
        else if (_portrait)
            AwaitFraming();
        return true;
    }
    // Comes before the checks, so a refused request leaves the viewer empty rather than showing
    // the previous NPC.
    Clear();
    const auto adjust = TryAdjust(excelId);
    const auto* catalog = Game::ZelkNpcCatalog::Instance();
    const auto* entry = adjust && catalog ? catalog->Find(artId) : nullptr;
    // A model that has finished loading without a template counts as refused too; only one still
    // to be loaded may answer true without being visible.
    if (!entry || !entry->HasModel() || (entry->ModelReady() && !entry->Template()))
        return false;
    ExcelId = excelId;
    ArtId = artId;
    Current = *adjust;
    if (entry->ModelReady()) {
        Stand(*entry->Template());
        Game::Animate(*Model, entry->Controller());
    } else {
        // The answer may come after another NPC was asked for or the viewer was cleared, hence the
        // comparison of both ids. Calling Set again is enough: Model is still empty, so it passes
        // the shortcut above and now finds the template ready.
        entry->LoadModel([self = Ref<ZelkW5NpcViewer>(this), excelId, artId](const auto& model) {
            if (model && self && self->ExcelId == excelId && self->ArtId == artId && !self->Model)
                self->Set(excelId, artId);
        });
    }
    return true;
}

void ZelkW5NpcViewer::Clear()
{
    Game::Posing::Dismiss(Model);
    ExcelId = ArtId = None;
    Image->SetEnabled(false);
}

void ZelkW5NpcViewer::Rig()
{
    // Not below the window, whose scale and turn would be the camera's too.
    _rig = MyNode().AddChild("_NpcGoruntuRig");
    // Outside the window's tree, the rig does not go with it; Destroyed has to remove it.
    _rig->SetParent({});
    // Twice the size shown, 1076 by 862 pixels, which keeps edges smooth and leaves detail for a
    // portrait's crop.
    _rt = std::make_shared<RenderTexture>(int(TargetW) * 2, int(TargetH) * 2);

    _cam = Game::Posing::AddCamera(*_rig->AddChild("Kamera"));
    _cam->Target = _rt;

    _key = Game::Posing::AddKeyLight(*_rig->AddChild("Isik"));
    _fill = Game::Posing::AddLamp(*_rig->AddChild("Dolgu"));
    _fill->MyNode().SetPosition(_stage + Vec3{1.5f, 1.8f, 2.5f});
    // Camera and lights are confined to the one layer that PutOnLayer gives to every node of the
    // model.
    _cam->LayerMask = _key->LayerMask = _fill->LayerMask = 1u << Layer;
}

void ZelkW5NpcViewer::Stand(const Template& pattern)
{
    // The rig is made for the first model and reused for later ones, so a viewer that never shows
    // anything costs no render texture.
    if (!_rig)
        Rig();
    Model = pattern.Clone(_rig);
    Model->Name = "_NpcGoruntu_" + std::to_string(ArtId);
    Grafik::ZelkBirim::Isaretle(Model);
    Game::ZelkSkinRoot::FixAll(Model);
    for (const auto& collider : Model->All<Collider>(true))
        collider->SetEnabled(false);
    PutOnLayer(*Model);
    Model->SetPosition(_stage);
    // The table holds radians, Quat::Euler is given degrees.
    Model->SetRotation(Quat::Euler(0, Current.Rotate * 180 / std::numbers::pi_v<float>, 0));
    // The next eight pictures each put the model back in place, as its first poses can shift its
    // bounds.
    _settle = 8;

    // Half the height of the view: scale 1 shows 0.8 units and gives 0.4. A larger scale shows
    // more of the world, so the figure gets smaller.
    _cam->OrthographicSize = Current.Scale * ViewHeight / 2;
    // The camera moves instead of the model. With scale 1 and MoveY 0.5 it is 0.4 above the stage,
    // which puts the model's feet on the lower edge of the picture.
    _cam->MyNode().SetPosition(_stage + Vec3{-Current.MoveX, Current.Scale * ViewHeight * Current.MoveY, 10});
    Image->SetTexture(_rt);
    Image->SetEnabled(true);
    if (_portrait) {
        FigureShare = 0;
        PortraitUv = {};
        Image->SetUv({0, 0, 1, 1});
        AwaitFraming();
    }
}

void ZelkW5NpcViewer::AwaitFraming()
{
    _framePending = 3;
    _triesLeft = Tries;
    // Transparent rather than disabled: Shown must stay true, or LateUpdate would stop drawing the
    // pictures that are to be measured.
    Image->SetAlpha(0);
}

void ZelkW5NpcViewer::LateUpdate()
{
    // A failed measurement disables the image, so Shown turns false and only this condition keeps
    // the portrait going, every half second until the tries run out. A figure that is no portrait
    // has no tries and stays idle while hidden.
    const bool triesAgain = !Shown() && Model && _triesLeft > 0 && Time::Unscaled() >= _nextTry;
    if (!Shown() && !triesAgain)
        return;
    RenderNow();
    // The countdown starts only once the model has settled, in the same update that brings _settle
    // to 0. After Stand that is the eighth picture, so the tenth is measured.
    if (triesAgain || (_framePending > 0 && _settle == 0 && --_framePending == 0))
        FramePortrait();
}

void ZelkW5NpcViewer::RenderNow()
{
    if (_settle > 0) {
        _settle--;
        Settle();
    }
    // Has to stay in scope until the camera has rendered, so it is made before that call.
    const Game::Posing::StageLight light(MyNode().Scene(), _fill, _key);
    _cam->Render();
}

/// While it takes up its pose, the model is put back onto the middle of the stage.
void ZelkW5NpcViewer::Settle()
{
    constexpr float LargestPart = 8;    // more is a fault of the model
    std::optional<Bounds> all;
    for (const auto& part : Model->All<Renderer>()) {
        const Bounds bounds = part->WorldBounds();
        if (!part->Enabled() || part->RendererKind() == Renderer::Kind::Particles || bounds.Size().Length() > LargestPart)
            continue;
        // Starts from the first part's bounds; an empty box at the origin would stretch the result
        // all the way to the stage.
        all = all.value_or(bounds);
        all->Include(bounds);
    }
    if (all)
        Model->SetPosition(Model->Position() + _stage - Vec3{all->Center.X, all->Min().Y, all->Center.Z});
}

void ZelkW5NpcViewer::FramePortrait()
{
    const std::tuple key{ExcelId, ArtId, WholeFigure};
    Framing framing;
    if (const auto known = framed.find(key); known != framed.end()) {
        framing = known->second;
    } else if (Graphics::CanDraw()) {
        // A quarter of each side, 269 by 215 pixels, is enough to find the outline and makes
        // reading back and scanning far cheaper.
        const auto small = Graphics::Temporary({.Width = _rt->Width() / 4, .Height = _rt->Height() / 4, .DepthBits = 0});
        Graphics::Copy(_rt, small);
        const Vec2 size = Image->Box().Size();
        // A box without a layout yet has no usable size; 0.75 then stands in for its aspect.
        framing = MeasurePortrait(small->Read(), size.Y > 1 ? size.X / size.Y : 0.75f, WholeFigure);
        if (framing.Crop)    // an empty picture may be one of textures that are still on their way
            framed[key] = framing;
    }
    // Counts down also when nothing could be drawn. The first measurement is one of the twenty
    // tries, which leaves at most nineteen repeats.
    _triesLeft = framing.Crop ? 0 : _triesLeft - 1;
    _nextTry = Time::Unscaled() + TryAgainAfter;
    FigureShare = framing.Share;
    PortraitUv = framing.Crop.value_or(Rect());
    Image->SetEnabled(framing.Crop.has_value());
    if (framing.Crop) {
        Image->SetUv(PortraitUv);
        Image->SetAlpha(1);
    }
}

ZelkW5NpcViewer::Framing ZelkW5NpcViewer::MeasurePortrait(const Picture& picture, float frameAspect, bool wholeFigure)
{
    constexpr float Margin = 1.08f, BustShare = 0.62f, Headroom = 0.07f;
    const Drawn figure(picture);
    if (figure.Pixels == 0)
        return {};
    const Vec2 size{float(picture.Width), float(picture.Height)};
    const float share = figure.Height() / size.Y;
    // Too small to crop, but the share is still reported, unlike for an empty picture.
    if (share < MinFigureShare)
        return {.Share = share};

    float height, middle, top;
    if (wholeFigure) {
        height = std::max(figure.Height(), figure.Width() / frameAspect) * Margin;
        middle = float(figure.Left) + figure.Width() / 2;
        top = float(figure.Bottom) + (figure.Height() + height) / 2;
    } else {
        // The middle comes from the top third alone, as the mean column of its pixels, so a weapon
        // or a wide cloak lower down does not push the face aside. The figure's top row lies in
        // that part, so its pixel count is not 0.
        const Drawn head(picture, std::max(0, figure.Top - int(figure.Height()) / 3));
        height = BustShare * figure.Height();
        middle = float(head.ColumnSum) / float(head.Pixels) + 0.5f;
        top = float(figure.Top + 1) + Headroom * height;
    }
    // Shrinks the crop until both sides fit, keeping its aspect: 232 rows wanted of 215 become
    // 215, and the width follows.
    height *= std::min({size.X / (frameAspect * height), size.Y / height, 1.0f});
    const float width = frameAspect * height;
    // A crop that sticks out is moved back inside instead of cut, so its size and aspect stay.
    const float left = std::max(0.0f, std::min(middle - width / 2, size.X - width));
    const float bottom = std::max(0.0f, std::min(top - height, size.Y - height));
    return {Rect{left / size.X, bottom / size.Y, width / size.X, height / size.Y}, share};
}

float ZelkW5NpcViewer::DrawnShare()
{
    if (!Model)
        return -1;
    RenderNow();
    return float(Drawn(_rt->Read()).Pixels) / (_rt->Size().X * _rt->Size().Y);
}

std::optional<Rect> ZelkW5NpcViewer::DrawnExtent()
{
    if (!Model)
        return std::nullopt;
    RenderNow();
    const Drawn figure(_rt->Read());
    if (figure.Pixels == 0)
        return std::nullopt;
    const float unit = TargetH / _rt->Size().Y;
    // Rows count upwards but the window's y runs down, so the distance is taken from the picture's
    // top row. One pixel is 431 / 862 = 0.5 units.
    return Rect{OnChat.X + float(figure.Left) * unit, OnChat.Y + float(_rt->Height() - 1 - figure.Top) * unit,
                figure.Width() * unit, figure.Height() * unit};
}

void ZelkW5NpcViewer::Enable()
{
    if (Model) {
        Model->SetActive(true);
        // The pose may start over after a pause, so the model is centred again for four pictures.
        _settle = 4;
    }
}

void ZelkW5NpcViewer::Disable()
{
    if (Model)
        Model->SetActive(false);
}

void ZelkW5NpcViewer::Destroyed()
{
    if (_rig)
        _rig->Destroy();
}

}
