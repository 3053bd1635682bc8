/*
 * Encodes a computed sine wave or painted pictures with FFmpeg and returns the finished file as a
 * string. Tone and Film both drive a Writer, which owns the muxer, the encoder and one reusable
 * frame. The order matters: construct it, set the fields of Codec, call Begin, fill and Write one
 * frame after another, then call End once. FFmpeg results that go through Check turn into
 * exceptions when negative.
 */
#include "TestData/MediaFile.h"

#include "Base/Errors.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

#include <cmath>
#include <numbers>

namespace TestData {

namespace {

int Check(int result)
{
    if (result >= 0)
        return result;
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, text, sizeof text);
    throw Zelk::Base::InvalidState(std::string("making a media file: ") + text);
}

/// One stream in a file of the given format.
class Writer {
public:
    Writer(const std::string& format, AVCodecID codec, const char* encoder = nullptr)
    {
        av_log_set_level(AV_LOG_QUIET);
        Check(avformat_alloc_output_context2(&_file, nullptr, format.c_str(), nullptr));
        // The muxer writes into a growing memory buffer instead of a file; End collects it.
        Check(avio_open_dyn_buf(&_file->pb));
        _stream = avformat_new_stream(_file, nullptr);
        // A named encoder wins over the codec id, so the id passed along with a name has no
        // effect.
        Encoder = encoder ? avcodec_find_encoder_by_name(encoder) : avcodec_find_encoder(codec);
        Codec = avcodec_alloc_context3(Encoder);
        // Some formats, MP4 among them, keep the codec's setup data in the file header rather than
        // in the packets. The encoder has to know this before it is opened.
        if (_file->oformat->flags & AVFMT_GLOBALHEADER)
            Codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    }
    ~Writer()
    {
        av_frame_free(&Frame);
        av_packet_free(&_packet);
        avcodec_free_context(&Codec);
        avformat_free_context(_file);
    }

    // Opening the encoder completes its parameters, which the stream must carry before the header
    // is written. Whatever is set on Codec or Tags after this comes too late for the header.
    void Begin()
    {
        Check(avcodec_open2(Codec, Encoder, nullptr));
        Check(avcodec_parameters_from_context(_stream->codecpar, Codec));
        _stream->time_base = Codec->time_base;
        _stream->avg_frame_rate = Codec->framerate;
        Check(avformat_write_header(_file, nullptr));
    }

    void Write(const AVFrame* frame)    // null: the end
    {
        Check(avcodec_send_frame(Codec, frame));
        // One frame may yield no packet or several, since encoders hold frames back. A negative
        // result ends the loop, as when the encoder wants more input or is drained.
        while (avcodec_receive_packet(Codec, _packet) >= 0) {
            if (Codec->codec_type == AVMEDIA_TYPE_VIDEO)
                _packet->duration = 1;
            // Writing the header may have changed the stream's time base. If it is now 1/1000,
            // picture 3 at 30 per second moves from time 3 to 100.
            av_packet_rescale_ts(_packet, Codec->time_base, _stream->time_base);
            Check(av_interleaved_write_frame(_file, _packet));
        }
    }

    std::string End()
    {
        // The null frame drains what the encoder still holds; those packets must be in the file
        // before the trailer.
        Write(nullptr);
        Check(av_write_trailer(_file));
        uint8_t* bytes = nullptr;
        // Closing hands the buffer over to the caller, so it is copied and then released with
        // av_free.
        const int size = avio_close_dyn_buf(_file->pb, &bytes);
        const std::string all(reinterpret_cast<char*>(bytes), size_t(size));
        av_free(bytes);
        return all;
    }

    const AVCodec* Encoder;
    AVCodecContext* Codec;
    AVFrame* Frame = av_frame_alloc();
    AVDictionary*& Tags() { return _stream->metadata; }

private:
    AVFormatContext* _file = nullptr;
    AVStream* _stream;
    AVPacket* _packet = av_packet_alloc();
};

}

std::string Tone::Bytes() const
{
    const bool vorbis = Format == "ogg";
    Writer writer(Format,
                  Format == "mp3"    ? AV_CODEC_ID_MP3
                  : Format == "flac" ? AV_CODEC_ID_FLAC
                                     : AV_CODEC_ID_PCM_S16LE,
                  vorbis ? "libvorbis" : nullptr);
    AVCodecContext& codec = *writer.Codec;
    codec.sample_fmt = vorbis || Format == "mp3" ? AV_SAMPLE_FMT_FLTP : AV_SAMPLE_FMT_S16;
    codec.sample_rate = Rate;
    codec.time_base = {1, Rate};
    codec.bit_rate = 128000;
    av_channel_layout_default(&codec.ch_layout, Channels);
    writer.Begin();

    AVFrame& frame = *writer.Frame;
    // The encoder's frame size is known only after Begin. It is 0 for PCM, which takes frames of
    // any length, so 1024 is used: 0.1 s at 48000 Hz makes 4800 samples, four frames of 1024 and a
    // last one of 704.
    const int all = int(std::lround(Seconds * Rate)), most = codec.frame_size > 0 ? codec.frame_size : 1024;
    for (int done = 0; done < all; done += frame.nb_samples) {
        // The encoder may still refer to the previous buffer, so each round gets a new one. This
        // also clears the frame's fields, which is why they are all set again.
        av_frame_unref(&frame);
        frame.nb_samples = std::min(most, all - done);
        frame.format = codec.sample_fmt;
        frame.sample_rate = Rate;
        frame.pts = done;
        Check(av_channel_layout_copy(&frame.ch_layout, &codec.ch_layout));
        Check(av_frame_get_buffer(&frame, 0));
        const bool planar = av_sample_fmt_is_planar(codec.sample_fmt);
        for (int i = 0; i < frame.nb_samples; i++)
            for (int channel = 0; channel < Channels; channel++) {
                // Counting from the start of the sound, not of the frame, keeps the wave unbroken
                // across frames.
                const double value = 0.5 * std::sin(2 * std::numbers::pi * 440 * (done + i) / Rate);
                uint8_t* const plane = frame.extended_data[planar ? channel : 0];
                // Planar formats have a plane per channel; the others interleave, so in stereo
                // sample 5 of channel 1 lies at 5 * 2 + 1 = 11.
                const int at = planar ? i : i * Channels + channel;
                if (av_get_bytes_per_sample(codec.sample_fmt) == 2)
                    reinterpret_cast<int16_t*>(plane)[at] = int16_t(std::lround(value * 32767));
                else
                    reinterpret_cast<float*>(plane)[at] = float(value);
            }
        writer.Write(&frame);
    }
    return writer.End();
}

std::string Film::Bytes() const
{
    const bool webm = Format == "webm";
    Writer writer(Format, AV_CODEC_ID_MPEG4, webm ? "libvpx-vp9" : nullptr);
    // Picture 0 is painted once here for its size and again in the loop. The converter is made for
    // this size, so the other pictures must share it.
    const Zelk::Engine::Picture first = Paint(0);
    AVCodecContext& codec = *writer.Codec;
    codec.width = first.Width;
    codec.height = first.Height;
    codec.time_base = {1, Rate};
    codec.framerate = {Rate, 1};
    codec.pix_fmt = Alpha ? AV_PIX_FMT_YUVA420P : AV_PIX_FMT_YUV420P;
    codec.bit_rate = BitRate;
    if (Alpha)
        av_dict_set(&writer.Tags(), "alpha_mode", "1", 0);
    writer.Begin();

    AVFrame& frame = *writer.Frame;
    SwsContext* const convert = sws_getContext(first.Width, first.Height, AV_PIX_FMT_RGBA, first.Width, first.Height,
                                               codec.pix_fmt, SWS_BILINEAR, nullptr, nullptr, nullptr);
    for (int i = 0; i < Pictures; i++) {
        const Zelk::Engine::Picture picture = Paint(i);
        av_frame_unref(&frame);
        frame.width = picture.Width;
        frame.height = picture.Height;
        frame.format = codec.pix_fmt;
        frame.pts = i;
        Check(av_frame_get_buffer(&frame, 0));
        // Starting at the last row with a negative stride makes the converter read the rows
        // backwards: row 0 of the picture ends up at the bottom of the film.
        const auto* const top = reinterpret_cast<const uint8_t*>(&picture.At(0, picture.Height - 1));
        const int up = -picture.Width * int(sizeof(Zelk::Engine::Pixel));
        sws_scale(convert, &top, &up, 0, picture.Height, frame.data, frame.linesize);
        writer.Write(&frame);
    }
    sws_freeContext(convert);
    return writer.End();
}

}
