/*
 * Runs the encoding and writing of films and pictures on other threads, so that the caller can go
 * on painting. Add and AddPicture wrap their work in a job for Begin, which holds the caller back
 * when too many are open, while AddText writes at once. Finish has to come last: it collects the
 * jobs and then writes the manifest.
 */
#include "Films.h"

#include "Base/Files.h"
#include "TestData/MediaFile.h"

namespace LoginMedia {

using Zelk::Base::Files::Path;
using Zelk::Engine::Pixel;

namespace {

Picture Packed(const Picture& picture)
{
    Picture packed(picture.Width * 2, picture.Height);
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const Pixel& from = picture.At(x, y);
            packed.At(x, y) = {from.R, from.G, from.B, 255};
            packed.At(x + picture.Width, y) = {from.A, from.A, from.A, 255};
        }
    return packed;
}

}

void Films::Begin(std::function<void()> work)
{
    constexpr size_t AtOnce = 6;    // painted pictures need memory
    // Waits for the job six places back, so at most six run at once. An error stays in its future
    // until Finish.
    if (_work.size() >= AtOnce)
        _work[_work.size() - AtOnce].wait();
    _work.push_back(std::async(std::launch::async, std::move(work)));
}

void Films::Add(const std::string& name, int pictures, std::function<Picture(int)> paint)
{
    Begin([file = Path(_folder) / (name + ".mp4"), pictures, paint = std::move(paint)] {
        const TestData::Film film{.Format = "mp4", .Pictures = pictures, .Rate = Rate, .BitRate = 6'000'000, .Paint = [&](int i) {
                                      return Packed(paint(i));
                                  }};
        Zelk::Base::Files::Write(file, film.Bytes());
    });
}

void Films::AddPicture(const std::string& name, std::function<std::string()> encode)
{
    Begin([file = Path(_folder) / name, encode = std::move(encode)] { Zelk::Base::Files::Write(file, encode()); });
}

void Films::AddText(const std::string& name, const std::string& text) const
{
    Zelk::Base::Files::Write(Path(_folder) / name, text);
}

void Films::Finish()
{
    // Here get rethrows the error of a failed job, and then no manifest is written.
    for (std::future<void>& each : _work)
        each.get();
    _work.clear();
    AddText("manifest.json", Manifest.Write());
}

}
