/*
 * Shows decoded pictures when the player's own clock reaches their times. A Film reads ahead in
 * the background; each Update takes from it, advances the clock, and uploads the due picture's
 * planes for the shader to draw into the target. The first picture supplies size and rate before
 * Ready is raised. Event handlers may stop the player or begin another film, so Advance compares
 * the film it began with to the current one before going on.
 */
#include "Engine/Video/VideoPlayer.h"

#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Time.h"
#include "Engine/Media/ReadAhead.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Video/VideoReader.h"

namespace Zelk::Engine {

namespace {

constexpr size_t PicturesAhead = 4;

std::string PathOf(std::string_view address)
{
    constexpr std::string_view Scheme = "file://";
    return std::string(address.starts_with(Scheme) ? address.substr(Scheme.size()) : address);
}

}

// The queue of pictures read ahead, and the one already taken from it that waits for its time.
struct VideoPlayer::Film {
    using Reader = ReadAhead<VideoPicture>;

    std::shared_ptr<Reader> Pictures;
    std::optional<VideoPicture> Next;

    explicit Film(const std::string& file)
        : Pictures(std::make_shared<Reader>(
              PicturesAhead,
              [reader = std::make_shared<VideoReader>(file), isSeen = !Application::IsBatch()]() -> std::optional<VideoPicture> {
                  VideoPicture picture = reader->Next();
                  // Without a screen the planes are dropped but times and numbers stay, so playing
                  // and its events go on. Assigning new vectors gives the memory back, which
                  // clear() need not do.
                  if (!isSeen)    // a large one takes megabytes
                      for (auto* plane : {&picture.Brightness, &picture.Blue, &picture.Red, &picture.Alpha})
                          *plane = std::vector<uint8_t>();
                  return picture;
              }))
    {}
    ~Film()    // its thread may still be decoding a large picture
    {
        // The job takes over this reference and resets it there, so that if it is the last one,
        // the wait for the decoder doesn't hold up the game.
        Background::Run([reader = std::move(Pictures)]() mutable -> std::function<void()> {
            reader.reset();
            return {};
        });
    }
};

void VideoPlayer::Prepare()
{
    Stop();
    _film = std::make_shared<Film>(PathOf(Address));
}

void VideoPlayer::Play()
{
    // A film that is already there is kept. After the end of a round without Loop, this goes on
    // with the next round.
    if (!_film)
        Prepare();
    _playing = true;
}

void VideoPlayer::Stop()
{
    _film = nullptr;
    _prepared = _playing = false;
    _time = 0;
    _round = 0;
    _frame = -1;
    _width = _height = _frameCount = 0;
    _frameRate = 0;
}

void VideoPlayer::Update()
{
    const std::shared_ptr<Film> film = _film;    // handlers may begin another one
    if (!film)
        return;
    try {
        Advance(film);
    } catch (...) {
        // The player is stopped before Failed is raised, so a handler may call Prepare again
        // without having its new film thrown away.
        const std::string why = Base::Message(std::current_exception());
        Stop();
        if (!Failed.HasSubscribers())
            Base::Log::Error("{0}", why);
        Failed.RaiseGuarded("VideoPlayer", *this, why);
    }
}

void VideoPlayer::Advance(const std::shared_ptr<Film>& film)
{
    // With SkipLate a missing picture is simply tried again in the next Update; otherwise the game
    // waits for it here.
    if (!film->Next)
        film->Next = SkipLate ? film->Pictures->Take() : film->Pictures->Wait();
    if (film->Next && !_prepared)
        Learn(*film->Next);
    // Ready may just have been raised by Learn, and its handler may have stopped the player,
    // replaced the film or called Play. Play in that handler takes effect in this same Update.
    if (film != _film || !_playing)
        return;
    if (_frame >= 0)    // however long the first picture takes
        _time += FollowGameTime ? Time::Delta() : Time::UnscaledDelta();
    if (!_prepared)
        return;

    const auto isDue = [&] {
        // A picture stamped 0.067 is thus due at 0.0667 already, rather than one frame later.
        constexpr double Early = 0.002;    // files round to thousandths
        if (!film->Next && !SkipLate)
            film->Next = film->Pictures->Wait();
        return film->Next && film->Next->Time <= _time + Early;
    };
    // The next round's first picture is stamped with the end of the last one, so Ended comes when
    // the last picture has had its full time.
    if (isDue() && film->Next->Round != _round)
        EndRound(*film->Next);
    std::optional<VideoPicture> due;
    // With SkipLate this runs on to the newest due picture: if the clock leaps by 0.1 s at 30
    // pictures a second, some three are taken and the last is shown. Otherwise it takes one. It
    // halts before another round, whose start EndRound must report first.
    while (film == _film && _playing && isDue() && film->Next->Round == _round && (SkipLate || !due)) {
        due = std::exchange(film->Next, film->Pictures->Take());
        // The clock may not run past the end of the picture shown: one at 2.00 with 25 a second
        // holds it to 2.04. A slow frame then leaves no backlog to hurry through.
        if (!SkipLate)
            _time = std::min(_time, due->Time + 1 / double(due->Rate));
    }
    if (due)
        Show(*due);
}

void VideoPlayer::Learn(const VideoPicture& first)
{
    _prepared = true;
    _width = first.Width;
    _height = first.Height;
    _frameCount = first.Count;
    _frameRate = first.Rate;
    Ready.RaiseGuarded("VideoPlayer", *this);
}

void VideoPlayer::EndRound(const VideoPicture& next)
{
    // The round and the playing state are settled before Ended is raised, so that a handler can
    // call Play or Stop and have the last word.
    _round = next.Round;
    if (!Loop) {
        _playing = false;
        _time = next.Time;    // from where it would be played again
    }
    Ended.RaiseGuarded("VideoPlayer", *this);
}

void VideoPlayer::Show(const VideoPicture& picture)
{
    // The number counts on even where nothing can be drawn.
    _frame = picture.Number;
    if (Target && Graphics::CanDraw())
        Draw(picture);
    if (TellFrames)
        FrameReady.RaiseGuarded("VideoPlayer", *this);
}

void VideoPlayer::Draw(const VideoPicture& picture)
{
    if (!_material)
        _material = std::make_shared<Material>(Shader::Find("ZELK/Video"));
    const auto set = [&](const char* name, std::shared_ptr<Texture>& plane, const std::vector<uint8_t>& bytes, int width,
                         int height) {
        // Textures are kept from picture to picture and made anew only when the size changes.
        if (!plane || plane->Width() != width || plane->Height() != height)
            plane = std::make_shared<Texture>(width, height, Texture::Format::Alpha);
        plane->SetAlpha(0, 0, width, height, bytes);
        _material->SetTexture(name, plane);
    };
    // Halves are rounded up, as VideoReader does: a width of 101 has colour planes 51 wide.
    const int width = picture.Width, height = picture.Height, halfWidth = (width + 1) / 2, halfHeight = (height + 1) / 2;
    set("_Brightness", _planes[0], picture.Brightness, width, height);
    set("_Blue", _planes[1], picture.Blue, halfWidth, halfHeight);
    set("_Red", _planes[2], picture.Red, halfWidth, halfHeight);
    // The material outlives the picture, so white must be set outright, or the alpha of an earlier
    // video would stay in use.
    if (picture.Alpha.empty())
        _material->SetTexture("_Alpha", Texture::White());
    else
        set("_Alpha", _planes[3], picture.Alpha, width, height);
    _material->SetVector("_Levels", picture.Levels);
    _material->SetVector("_Weights", picture.Weights);
    // A 1920 x 1080 video on a square target gives 0.5625 / 1 = 0.5625.
    const float shape = float(height) / float(width), targetShape = float(Target->Height()) / float(Target->Width());
    _material->SetFloat("_Tall", Stretch ? 1 : shape / targetShape);
    Graphics::Draw(_planes[0], Target, *_material);
}

}
