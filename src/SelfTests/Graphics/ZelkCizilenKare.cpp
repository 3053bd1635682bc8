/*
 * Takes a picture of a camera right after it has rendered and measures in it where name texts and
 * health bars were really drawn. Arm or ArmFrame leaves a request, and the next AfterRender of
 * that camera answers it once in OnEnd. Look then uses Blob for the name and BarRun for the bar
 * and adds to Results. There is one pending request of each kind and one camera for both, so a
 * later call replaces an earlier one.
 */
#include "SelfTests/Graphics/ZelkCizilenKare.h"

#include "Base/Files.h"
#include "Base/Guard.h"
#include "Engine/Render/Camera.h"

#include <map>
#include <optional>

namespace Zelk::SelfTests::ZelkCizilenKare {

namespace {

Engine::Ref<Engine::Camera> _cam;
std::optional<std::vector<Target>> _armed;
FrameCallback _frameCb;
int32_t _frame = 0;
std::string _png;

/// Whole pixels, both ends of which count.
struct Window {
    int X0, X1, Y0, Y1;

    Window(const Picture& frame, const Rect& r)
        : X0(std::clamp(int(r.X), 0, frame.Width - 1)),
          X1(std::clamp(int(r.Right()), 0, frame.Width - 1)),
          Y0(std::clamp(int(r.Y), 0, frame.Height - 1)),
          Y1(std::clamp(int(r.Top()), 0, frame.Height - 1))
    {}
};

// The bar is sought below the name: for a name at Y 200 the band runs from 175 to 204, overlapping
// its foot slightly.
Result Look(const Picture& frame, const Target& target)
{
    constexpr float around = 4, barBand = 25;
    const Rect& r = target.name;
    const auto [name, nameN] =
        Blob(frame, {r.X - around, r.Y - around, r.Width + 2 * around, r.Height + 2 * around}, target.col, Pixels::Alike);
    const auto [bar, barN] = BarRun(frame, {r.X - around, r.Y - barBand, r.Width + 2 * around, barBand + around});
    return {_frame, target.crid, name, bar, nameN, barN};
}

void OnEnd(Engine::Camera& camera)
{
    if (_cam != &camera || (!_armed && !_frameCb))
        return;
    // Both requests are taken out before the callback runs, so it can arm the next frame without
    // that being wiped.
    const auto targets = std::exchange(_armed, {});
    const FrameCallback callback = std::exchange(_frameCb, {});
    Drawn += bool(targets);
    const Picture frame = Pixels::SeenBy(camera);
    if (callback)
        Base::Guard::Run("ZelkCizilenKare", [&] { callback(frame); });
    if (!targets)
        return;
    if (!_png.empty())
        Base::Guard::Run("ZelkCizilenKare", [&] { Base::Files::Write(_png, frame.Png(false)); });
    for (const Target& target : *targets)
        Results.push_back(Look(frame, target));
}

void Hook(const Engine::Ref<Engine::Camera>& camera)
{
    // Static, so however often something is armed, OnEnd is subscribed once.
    static const Base::Subscription hook = Engine::Camera::AfterRender.Subscribe(OnEnd);
    _cam = camera;
}

}

// Armed grows with each call but Drawn only with each frame measured, so a replaced request leaves
// Drawn behind.
void Arm(const Engine::Ref<Engine::Camera>& camera, std::vector<Target> targets, int32_t frame, std::string png)
{
    Hook(camera);
    _armed = std::move(targets);
    _png = std::move(png);
    _frame = frame;
    Armed++;
}

void ArmFrame(const Engine::Ref<Engine::Camera>& camera, FrameCallback callback)
{
    Hook(camera);
    _frameCb = std::move(callback);
}

// The subscription and the camera stay; OnEnd does nothing while no request is pending.
void Reset()
{
    Results.clear();
    _armed.reset();
    _frameCb = {};
    Armed = Drawn = 0;
}

bool Near(Pixel p, Pixel c, int tol) { return Pixels::Distance(p, c) < tol; }

// Finds the left edge and vertical middle of the pixels close to `col`, leaving out those close to
// `unlike`; a notTol below 1 turns that exclusion off. Rows 10 to 19 give the middle 15. Thin
// columns cannot be the left edge, but they do count towards the height and the total.
Found Blob(const Picture& frame, const Rect& rect, Pixel col, int tol, Pixel unlike, int notTol)
{
    constexpr int stroke = 2;    // fewer in a column may be a smoothed edge
    const Window window(frame, rect);
    std::map<int, int> columns;
    int count = 0, lowest = frame.Height, highest = 0;
    for (int y = window.Y0; y <= window.Y1; y++)
        for (int x = window.X0; x <= window.X1; x++) {
            const Pixel& p = frame.At(x, y);
            if (!Near(p, col, tol) || (notTol >= 1 && Near(p, unlike, notTol)))
                continue;
            columns[x]++;
            count++;
            lowest = std::min(lowest, y);
            // Rows are visited upwards, so the last match is the highest.
            highest = y;
        }
    const auto left = std::ranges::find_if(columns, [](const auto& column) { return column.second >= stroke; });
    if (left == columns.end())
        return {};
    return {{float(left->first), float(lowest + highest + 1) / 2}, count};
}

// Takes the longest run of Hp colour in each row and drops rows much shorter than the longest.
// Lengths 40, 40 and 20 have a limit of 24, so the last goes and the sum is 80.
Found BarRun(const Picture& frame, const Rect& rect)
{
    constexpr int tolerance = 50, shortest = 4;
    constexpr float ends = 0.6f;    // rounded ones are shorter
    struct Run {
        int Y, Start, Length;
    };
    const Window window(frame, rect);
    std::vector<Run> runs;
    int longest = 0;
    for (int y = window.Y0; y <= window.Y1; y++) {
        Run best{y, 0, 0};
        for (int x = window.X0, start = x; x <= window.X1; x++) {
            // The next run can begin only after this pixel. With a miss at 4 and matches from 5 to
            // 9, the length is 10 - 5 = 5.
            if (!Near(frame.At(x, y), Hp, tolerance))
                start = x + 1;
            else if (x + 1 - start > best.Length)
                best = {y, start, x + 1 - start};
        }
        if (best.Length > 0)
            runs.push_back(best);
        longest = std::max(longest, best.Length);
    }
    if (longest < shortest)
        return {};
    std::erase_if(runs, [&](const Run& run) { return float(run.Length) < ends * float(longest); });
    int left = frame.Width, sum = 0;
    for (const Run& run : runs) {
        left = std::min(left, run.Start);
        sum += run.Length;
    }
    // The longest run passes its own limit, so runs is not empty here, and erasing kept the rows
    // in order.
    return {{float(left), float(runs.front().Y + runs.back().Y + 1) / 2}, sum};
}

}
