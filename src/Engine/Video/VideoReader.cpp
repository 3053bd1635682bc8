/*
 * Delivers a file's pictures without end, opening it again after the last one and letting the
 * times run on. Each decoded frame is used as it is when it has one of the three accepted planar
 * forms, and is otherwise converted by swscale. The planes are then copied into the picture, which
 * so stays valid when the reader moves on. Next changes the reader, converter and clock, so calls
 * must not overlap.
 */
#include "Engine/Video/VideoReader.h"

#include "Base/Errors.h"

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/pixdesc.h>
#include <libswscale/swscale.h>
}

#include <cmath>

namespace Zelk::Engine {

namespace {

constexpr float UsualRate = 30;

std::vector<uint8_t> Rows(const AVFrame& frame, int plane, int width, int height)
{
    std::vector<uint8_t> rows(size_t(width) * size_t(height));
    // Rows in a frame may be padded, so linesize can exceed the width, and it is negative for
    // frames stored bottom up. Hence the copying row by row with a signed offset.
    for (int row = 0; row < height; row++)
        std::copy_n(frame.data[plane] + ptrdiff_t(row) * frame.linesize[plane], width, &rows[size_t(row) * size_t(width)]);
    return rows;
}

bool HasAlpha(int format)
{
    const AVPixFmtDescriptor* const about = av_pix_fmt_desc_get(AVPixelFormat(format));
    return about && about->flags & AV_PIX_FMT_FLAG_ALPHA;
}

void SetColors(VideoPicture& picture, const AVFrame& frame)
{
    constexpr int LeastForHd = 720;    // files that don't say so follow this custom
    const bool full = frame.color_range == AVCOL_RANGE_JPEG || frame.format == AV_PIX_FMT_YUVJ420P;
    const bool hd = frame.colorspace == AVCOL_SPC_BT709 || frame.colorspace == AVCOL_SPC_BT2020_NCL
                    || (frame.colorspace == AVCOL_SPC_UNSPECIFIED && frame.height >= LeastForHd);
    // Limited brightness runs from 16 to 235: (235 - 16) / 255 * 255 / 219 = 1. Colour differences
    // span 224 steps instead of 219.
    picture.Levels = full ? Vec4{0, 1, 1, 0} : Vec4{16 / 255.0f, 255 / 219.0f, 255 / 224.0f, 0};
    // In order: red from the red difference, green from the blue one, green from the red one, blue
    // from the blue one.
    picture.Weights = hd ? Vec4{1.5748f, -0.1873f, -0.4681f, 1.8556f} : Vec4{1.402f, -0.3441f, -0.7141f, 1.772f};
}

}

VideoReader::~VideoReader()
{
    sws_freeContext(_converter);
    av_frame_free(&_converted);
}

void VideoReader::Begin()
{
    // Replaces the reader, so the file is read from its start. The round goes from -1 to 0 the
    // first time, and each round starts at the end of the last picture before it.
    _reader.emplace(_file, MediaReader::Track::Pictures);
    _round++;
    _number = 0;
    _roundStart = _end;
}

VideoPicture VideoReader::Next()
{
    if (!_reader)
        Begin();
    const AVFrame* frame = _reader->Next();
    // No frame means the end of the file; the caller is given the first picture of the next round
    // instead.
    if (!frame) {
        Begin();
        frame = _reader->Next();
    }
    const auto rate = float(_reader->FrameRate() > 0 ? _reader->FrameRate() : UsualRate);
    // A stamp may lie at most half a picture before the expected time. At 25 a second with _end at
    // 2.00, a stamp of 1.90 is raised to 1.98, still after the previous picture's 1.96.
    const double time = std::max(_roundStart + _reader->TimeOf(*frame), _end - 0.5 / rate);    // never back
    _end = time + 1 / rate;

    // This is either the reader's own frame or _converted, and the next call may overwrite both.
    const AVFrame& planes = Planes(*frame);
    const int width = planes.width, height = planes.height, halfWidth = (width + 1) / 2, halfHeight = (height + 1) / 2;
    VideoPicture picture{.Time = time,
                         .Number = _number++,
                         .Round = _round,
                         .Count = int(std::lround(_reader->Length() * rate)),
                         .Rate = rate,
                         .Width = width,
                         .Height = height,
                         .Brightness = Rows(planes, 0, width, height),
                         .Blue = Rows(planes, 1, halfWidth, halfHeight),
                         .Red = Rows(planes, 2, halfWidth, halfHeight)};
    if (planes.format == AV_PIX_FMT_YUVA420P)
        picture.Alpha = Rows(planes, 3, width, height);
    SetColors(picture, planes);
    return picture;
}

const AVFrame& VideoReader::Planes(const AVFrame& frame)
{
    if (frame.format == AV_PIX_FMT_YUV420P || frame.format == AV_PIX_FMT_YUVJ420P || frame.format == AV_PIX_FMT_YUVA420P)
        return frame;
    // A fresh frame each time carries over no properties of the previous picture.
    av_frame_free(&_converted);
    _converted = av_frame_alloc();
    _converted->width = frame.width;
    _converted->height = frame.height;
    _converted->format = HasAlpha(frame.format) ? AV_PIX_FMT_YUVA420P : AV_PIX_FMT_YUV420P;
    // swscale makes colour differences from RGB with the standard definition weights by default.
    // This label lets SetColors choose the same ones, even for 1080 rows.
    _converted->colorspace = frame.colorspace == AVCOL_SPC_RGB ? AVCOL_SPC_SMPTE170M : frame.colorspace;
    const auto to = AVPixelFormat(_converted->format);
    // The context is reused while sizes and formats stay the same; otherwise the old one is freed,
    // so the result must replace the pointer.
    _converter = sws_getCachedContext(_converter, frame.width, frame.height, AVPixelFormat(frame.format), frame.width,
                                      frame.height, to, SWS_BILINEAR, nullptr, nullptr, nullptr);
    // The buffer can only be had once width, height and format are set.
    if (!_converter || av_frame_get_buffer(_converted, 0) < 0)
        throw Base::DataFormatError(_file + ": its pictures have an unknown form");
    sws_scale(_converter, frame.data, frame.linesize, 0, frame.height, _converted->data, _converted->linesize);
    return *_converted;
}

}
