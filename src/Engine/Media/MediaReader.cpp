/*
 * Decodes one track of a media file with FFmpeg. The constructor opens the file, finds its streams
 * and sets up a decoder for the chosen one. Next then asks that decoder for a frame and, as long
 * as it has none, lets Feed push one more packet from the file. Packets that can't be decoded are
 * counted by LeaveOut and skipped until too many come in a row. Failures leave as exceptions that
 * name the file.
 */
#include "Engine/Media/MediaReader.h"

#include "Base/Files.h"
#include "Base/Log.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <mutex>

namespace Zelk::Engine {

namespace {

// 33,554,432 pixels. FFmpeg refuses larger pictures, so a header with absurd sizes can't claim
// memory for them.
constexpr int64_t MostPixels = 8192 * 4096;
constexpr int MostBroken = 100;    // packets in a row

/// A file may call itself a sound and be a list of addresses: only these are opened, and nothing but the file itself.
constexpr char Formats[] = "ogg,wav,mp3,flac,matroska,webm,mov,mp4,m4a,3gp,3g2,mj2";

// The freeing functions of FFmpeg take the address of a pointer and set it to null. Here that is
// the address of the parameter, as unique_ptr hands over a copy.
template <auto Free>
struct Freed {
    template <typename T>
    void operator()(T* thing) const
    {
        Free(&thing);
    }
};

std::string Why(int error)
{
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(error, text, sizeof text);
    return text;
}

const AVCodec* DecoderFor(const AVStream& stream)
{
    const AVCodecID codec = stream.codecpar->codec_id;
    const AVDictionaryEntry* const alpha = av_dict_get(stream.metadata, "alpha_mode", nullptr, 0);
    // If FFmpeg was built without libvpx, the search finds nothing and the usual decoder below is
    // taken. That one may be null too, which OpenTrack checks.
    if (alpha && alpha->value == std::string_view("1"))    // the usual decoders leave it out
        if (const AVCodec* const whole = avcodec_find_decoder_by_name(codec == AV_CODEC_ID_VP8 ? "libvpx" : "libvpx-vp9"))
            return whole;
    return avcodec_find_decoder(codec);
}

}

// Members are destroyed from the last to the first, so the decoder goes before the input. Stream
// points into Input and isn't freed by itself.
struct MediaReader::State {
    std::string File;
    std::unique_ptr<AVFormatContext, Freed<avformat_close_input>> Input;
    std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>> Codec;
    std::unique_ptr<AVPacket, Freed<av_packet_free>> Packet{av_packet_alloc()};
    std::unique_ptr<AVFrame, Freed<av_frame_free>> Frame{av_frame_alloc()};
    const AVStream* Stream = nullptr;
    int Broken = 0;    // packets since the last sound one
    bool Any = false, Warned = false;

    [[noreturn]] void Fail(const std::string& why) const { throw Base::DataFormatError(File + ": " + why); }

    void Open()
    {
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", Formats, 0);
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        AVFormatContext* input = nullptr;
        // The prefix keeps a colon in the path from being read as the name of a protocol. FFmpeg
        // leaves the options it didn't use in the dictionary, so it is freed whatever the outcome.
        // After a failure there is no input to close, hence Input takes it only below.
        const int error = avformat_open_input(&input, ("file:" + File).c_str(), nullptr, &options);
        av_dict_free(&options);
        if (error < 0)
            Fail(Why(error));
        Input.reset(input);
        // FFmpeg expects one dictionary for each stream. They are freed before the result is
        // looked at, so that Fail doesn't leak them.
        std::vector<AVDictionary*> limits(input->nb_streams);    // it opens decoders of its own
        for (AVDictionary*& limit : limits)
            av_dict_set_int(&limit, "max_pixels", MostPixels, 0);
        const int bad = avformat_find_stream_info(input, limits.data());
        for (AVDictionary*& limit : limits)
            av_dict_free(&limit);
        if (bad < 0)
            Fail(Why(bad));
    }

    void OpenTrack(Track track)
    {
        const AVMediaType type = track == Track::Sound ? AVMEDIA_TYPE_AUDIO : AVMEDIA_TYPE_VIDEO;
        const int index = av_find_best_stream(Input.get(), type, -1, -1, nullptr, 0);
        if (index < 0)
            Fail(track == Track::Sound ? "it has no sound" : "it has no pictures");
        Stream = Input->streams[index];
        const AVCodec* const decoder = DecoderFor(*Stream);
        Codec.reset(avcodec_alloc_context3(decoder));
        // The limit in Open was for the decoders that FFmpeg opens while probing; this one needs
        // its own, set before avcodec_open2.
        Codec->max_pixels = MostPixels;
        Codec->thread_count = track == Track::Sound ? 1 : 2;
        Codec->pkt_timebase = Stream->time_base;
        // Without a decoder the context is still made, but the error is set by hand, so both cases
        // end in the same Fail.
        int error = decoder ? avcodec_parameters_to_context(Codec.get(), Stream->codecpar) : AVERROR_DECODER_NOT_FOUND;
        if (error >= 0)
            error = avcodec_open2(Codec.get(), decoder, nullptr);
        if (error < 0)
            Fail(Why(error));
    }

    // Up to 100 failures in a row are passed over, and the next one throws. A decoded frame sets
    // the count back in Next. The log gets one line for a file, and none for failures before the
    // first frame.
    void LeaveOut(int error)
    {
        if (++Broken > MostBroken)
            Fail(Why(error));
        if (Any && !std::exchange(Warned, true))
            Base::Log::Warning("{0}: a damaged part is left out ({1})", File, Why(error));
    }

    void Feed()
    {
        int error = av_read_frame(Input.get(), Packet.get());
        if (error < 0) {    // the end, or as good as it
            // An empty packet tells the decoder that no more will come. It then gives out the
            // frames it held back and after them AVERROR_EOF, which ends the loop in Next.
            avcodec_send_packet(Codec.get(), nullptr);
            return;
        }
        // Packets of other streams are dropped; error is still 0 or more from reading, so they
        // don't count as broken.
        if (Packet->stream_index == Stream->index)
            error = avcodec_send_packet(Codec.get(), Packet.get());
        // The data must be released before the packet is filled again, also when the decoder
        // refused it.
        av_packet_unref(Packet.get());
        if (error < 0)
            LeaveOut(error);
    }
};

MediaReader::MediaReader(const std::string& file, Track track) : _state(std::make_unique<State>())
{
    static std::once_flag quiet;    // what matters is thrown
    // The level holds for the whole process, so it is set once for all readers.
    std::call_once(quiet, [] { av_log_set_level(AV_LOG_QUIET); });
    if (!Base::Files::Exists(file))
        throw Base::MissingFile(file + " is missing");
    _state->File = file;
    _state->Open();
    _state->OpenTrack(track);
}

// Defaulted here because State is incomplete in the header, and unique_ptr must see it whole to
// delete it.
MediaReader::MediaReader(MediaReader&&) noexcept = default;
MediaReader& MediaReader::operator=(MediaReader&&) noexcept = default;
MediaReader::~MediaReader() = default;

// The same AVFrame is filled again on each call, which lets go of the earlier picture or sound.
const AVFrame* MediaReader::Next()
{
    State& s = *_state;
    for (;;) {
        const int error = avcodec_receive_frame(s.Codec.get(), s.Frame.get());
        if (error >= 0) {
            s.Any = true;
            s.Broken = 0;
            return s.Frame.get();
        }
        if (error == AVERROR_EOF && !s.Any)
            s.Fail("nothing in it can be decoded");
        if (error == AVERROR_EOF)
            return nullptr;
        // EAGAIN only means that the decoder wants another packet. Other errors count as broken,
        // and reading goes on behind them.
        if (error != AVERROR(EAGAIN))
            s.LeaveOut(error);
        s.Feed();
    }
}

double MediaReader::TimeOf(const AVFrame& frame) const
{
    const AVStream& stream = *_state->Stream;
    // Some files don't start at 0. With a time base of 1/90000 and a start of 9000, the timestamp
    // 99000 is 90000 units in, or 1 second. A frame without a timestamp gets 0.
    const int64_t start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
    return frame.best_effort_timestamp == AV_NOPTS_VALUE ? 0
                                                         : double(frame.best_effort_timestamp - start) * av_q2d(stream.time_base);
}

double MediaReader::Length() const
{
    const AVStream& stream = *_state->Stream;
    if (stream.duration != AV_NOPTS_VALUE && stream.duration > 0)
        return double(stream.duration) * av_q2d(stream.time_base);
    // The length of the whole file, for streams that don't tell their own. It counts in
    // AV_TIME_BASE, millionths of a second: 2,500,000 is 2.5 seconds.
    const int64_t whole = _state->Input->duration;
    return whole == AV_NOPTS_VALUE ? 0 : double(std::max<int64_t>(whole, 0)) / AV_TIME_BASE;
}

double MediaReader::FrameRate() const
{
    const AVRational rate = av_guess_frame_rate(_state->Input.get(), const_cast<AVStream*>(_state->Stream), nullptr);
    // An unknown rate comes as 0/1. A rate such as 30000/1001 gives about 29.97.
    return rate.num > 0 && rate.den > 0 ? av_q2d(rate) : 0;
}

}
