/*
 * Reads frame animations by id from a data file and plays them on images. Get builds an animation
 * at the first request and caches the outcome; Build locates its record and ReadFrame cuts each
 * picture out of a texture. Play passes the result to a component on the image's node, which steps
 * through the frames by unscaled time. Cached animations stay until ClearCache, which drops the
 * file's bytes as well.
 */
#include "UI/W5Fx/ZelkW5UiGfx.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkClientData.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <map>

namespace Zelk::UI {

using Engine::Rect;

namespace ZelkW5UiGfx {

namespace {

// The file holds a header, then all frames, then the animation records. With 10 frames, the record
// of id 3 starts at 16 + 1960 + 88 = 2064.
constexpr int64_t headerSize = 16, frameSize = 196, recordSize = 44;

std::map<int32_t, std::shared_ptr<const Anim>> cache;
Game::ZelkClientData::Cached<std::optional<std::string>> dat([]() -> std::optional<std::string> {
    // The first region whose file can be read wins; the later ones are not tried.
    for (const char* region : {"ChinesePRC", "English", "ChineseTaiwan"})
        if (auto bytes = Game::ZelkClientData::TryRead(Base::Format("region/{0}/UIGfx.dat", region)))
            return bytes;
    return std::nullopt;
});

// The override goes first, but animations already in the cache do not notice it until ClearCache.
const std::optional<std::string>& Dat()
{
    if (DatOverride)
        return DatOverride;
    return *dat;
}

std::optional<Frame> ReadFrame(std::string_view record, const std::string& name)
{
    constexpr int32_t usualMs = 100;
    const auto number = [&](size_t at) { return Base::Load<int32_t>(record, at); };
    const auto texture =
        Engine::Assets::Load<Engine::Texture>("ZelkUI/Tex/ui_" + std::to_string(Base::Load<uint32_t>(record, 4)));
    const int64_t left = number(8), top = number(12), width = number(16), height = number(20);
    if (!texture || width < 1 || height < 1 || left < 0 || top < 0 || left + width > texture->Width()
        || top + height > texture->Height())
        return {};
    // The file measures from the top edge and the sprite from the bottom: in a texture 256 high, a
    // piece 40 high at top 10 starts at 206.
    const auto picture = Sprite::Of(texture, {float(left), float(texture->Height() - top - height), float(width), float(height)});
    picture->Name = name;
    const int32_t ms = number(172);
    return Frame{picture,
                 float(ms > 0 ? ms : usualMs) / 1000,
                 {float(std::max(0, number(164))), float(std::max(0, number(168))), float(width), float(height)}};
}

std::string ReadName(std::string_view bytes)
{
    // Cuts zeros and spaces off the end. When there is nothing else, the search returns npos, and
    // adding 1 wraps it to 0, which gives an empty name. The explicit length 2 is needed because
    // the set itself contains a zero.
    std::string name(bytes.substr(0, bytes.find_last_not_of(std::string_view("\0 ", 2)) + 1));
    for (char& letter : name)
        if (uint8_t(letter) > 127)
            letter = '?';
    return name;
}

std::shared_ptr<const Anim> Build(int32_t id)
{
    const auto& file = Dat();
    if (!file || id < 1 || int64_t(file->size()) < headerSize)
        return nullptr;
    const std::string_view bytes = *file;
    const int64_t frames = Base::Load<int32_t>(bytes, 8), animations = Base::Load<int32_t>(bytes, 12);
    const int64_t at = headerSize + frameSize * frames + recordSize * (int64_t(id) - 1);
    // Ids count from 1. The frames lie before the records, so a record that fits in the file means
    // the whole frame table does too.
    if (animations < id || frames < 1 || int64_t(bytes.size()) < at + recordSize)
        return nullptr;
    const std::string_view record = bytes.substr(size_t(at), recordSize);
    // Start and count are cut to the frames that exist: of 10 frames, a start of 8 and a count of
    // 5 leave 2.
    const int64_t given = Base::Load<int32_t>(record, 4), first = std::min(given, frames - 1);
    const int64_t count = std::min<int64_t>(Base::Load<int32_t>(record, 8), frames - first);
    if (!Base::Load<int32_t>(record, 0) || count < 1 || given < 0)
        return nullptr;

    const auto animation = std::make_shared<Anim>();
    animation->Id = id;
    animation->Name = ReadName(record.substr(12));
    for (int64_t i = 0; i < count; i++) {
        const auto frame = ReadFrame(bytes.substr(size_t(headerSize + frameSize * (first + i)), frameSize),
                                     Base::Format("uigfx{0}_{1}", id, int32_t(i)));
        // A frame without a usable picture is left out and the others play on; an animation fails
        // when none is left.
        if (!frame)
            continue;
        // The size grows to hold each frame with its offset: 20×10 at (5, 0) needs 25×10.
        animation->Size = {std::max(animation->Size.X, frame->Place.Right()), std::max(animation->Size.Y, frame->Place.Top())};
        animation->Frames.push_back(*frame);
    }
    return animation->Frames.empty() ? nullptr : animation;
}

}

bool Anim::Placed() const
{
    const Rect whole{0, 0, Size.X, Size.Y};
    return std::any_of(Frames.begin(), Frames.end(), [&](const Frame& frame) { return !(frame.Place == whole); });
}

std::shared_ptr<const Anim> Get(int32_t id)
{
    const auto found = cache.find(id);
    // A failed build is cached as null, so an unknown id costs one attempt until the cache is
    // cleared.
    return found != cache.end() ? found->second : cache[id] = Build(id);
}

bool Play(const Ref<Image>& image, int32_t id)
{
    const auto animation = Get(id);
    if (!animation || !image)
        return false;
    image->MyNode().Get<ZelkW5UiGfxAnim>()->Set(image, animation);
    return true;
}

void ClearCache()
{
    cache.clear();
    dat.Forget();
}

}

void ZelkW5UiGfxAnim::Set(const Ref<Image>& image, std::shared_ptr<const ZelkW5UiGfx::Anim> animation)
{
    _img = image;
    _a = std::move(animation);
    _k = 0;
    _next = Engine::Time::Unscaled() + (_a && !_a->Frames.empty() ? _a->Frames[0].Seconds : 0.1f);
    if (!_img || !_a)
        return;
    if (_a->Placed()) {
        // Frames with offsets are drawn by a child that can be placed within the box. The image
        // itself goes transparent but still gives the child its area.
        if (!_draw)
            _draw = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Kare", &_img->Box()), Color());
        _img->SetSprite(nullptr);
        _img->SetColor({1, 1, 1, 0});
    } else {
        if (_draw) {
            // Coming from a placed animation, the child goes and the image gets a color again,
            // since it was made transparent for the child.
            _draw->MyNode().Destroy();
            _draw = {};
            _img->SetColor({});
        }
        _img->SetKeepsAspect(true);
    }
    Show(0);
}

void ZelkW5UiGfxAnim::Show(int32_t frame)
{
    if (!_a || _a->Frames.empty())
        return;
    const ZelkW5UiGfx::Frame& shown = _a->Frames[size_t(frame)];
    if (!_draw)
        return _img->SetSprite(shown.Picture);
    const Vec2 size = _a->Size;
    _draw->SetSprite(shown.Picture);
    // Turns the place into shares of the whole, with y flipped: in 100×50, a frame of 20×10 at
    // (10, 5) spans 0.1 to 0.3 across and 0.7 to 0.9 up.
    _draw->Box().SetPlace({{shown.Place.X / size.X, 1 - shown.Place.Top() / size.Y},
                           {shown.Place.Right() / size.X, 1 - shown.Place.Y / size.Y},
                           {0.5f, 0.5f},
                           {},
                           {}});
}

void ZelkW5UiGfxAnim::Update()
{
    if (!_img || !_a || _a->Frames.size() < 2 || Engine::Time::Unscaled() < _next)
        return;
    _k = (_k + 1) % int32_t(_a->Frames.size());
    Show(_k);
    // Counted from now and not from when the frame was due, so after a long pause the animation
    // goes on with the next frame and does not race to catch up.
    _next = Engine::Time::Unscaled() + _a->Frames[size_t(_k)].Seconds;
}

void ZelkW5UiGfxAnim::Enable()
{
    // Starts over at the first frame with a fresh clock each time the component is enabled.
    if (_a)
        Set(_img, _a);
}

}
