#pragma once

#include "Engine/Core/Component.h"

#include <memory>
#include <string>

namespace Zelk::Engine {

class Material;
class RenderTexture;
class Texture;
struct VideoPicture;

/// Plays the pictures of a video file into a texture. Its sound is left out.
///
///     player->Address = "file://" + path;
///     player->Ready.Subscribe<&ZelkW5Overlay::OnReady>(this);    // makes the target as large as the video, and plays
///     player->Prepare();
class VideoPlayer : public Component {
public:
    std::string Address;    // of a file; taken by Prepare
    std::shared_ptr<RenderTexture> Target;
    bool Stretch = false;    // to the target's shape; else as wide as it
    bool Loop = false;
    bool SkipLate = true;           // else every picture is shown, one a frame, and the game waits where it isn't decoded yet
    bool FollowGameTime = false;    // else the time of the UI, which no pause stops
    bool TellFrames = false;        // raises FrameReady

    void Prepare();    // reads the first picture in the background; the target keeps what it shows
    void Play();       // prepares first, where that wasn't done
    void Stop();

    bool Prepared() const { return _prepared; }
    bool Playing() const { return _playing; }
    int Width() const { return _width; }    // of the video, once prepared; else 0
    int Height() const { return _height; }
    int Frame() const { return _frame; }    // the picture that is shown, from 0; -1: none yet
    int FrameCount() const { return _frameCount; }
    float FrameRate() const { return _frameRate; }

    Base::Event<VideoPlayer&> Ready;                         // it is prepared
    Base::Event<VideoPlayer&> FrameReady;                    // the target shows another picture
    Base::Event<VideoPlayer&> Ended;                         // also at the end of each round of a loop
    Base::Event<VideoPlayer&, const std::string&> Failed;    // the file can't be shown; the message names it

    void Update() override;
    void Disable() override { Stop(); }

private:
    struct Film;

    void Advance(const std::shared_ptr<Film>& film);
    void Learn(const VideoPicture& first);
    void EndRound(const VideoPicture& next);
    void Show(const VideoPicture& picture);
    void Draw(const VideoPicture& picture);

    std::shared_ptr<Film> _film;    // the file being read
    bool _prepared = false, _playing = false;
    double _time = 0;
    int _round = 0, _frame = -1;
    int _width = 0, _height = 0, _frameCount = 0;
    float _frameRate = 0;

    std::shared_ptr<Material> _material;
    std::shared_ptr<Texture> _planes[4];
};

}
