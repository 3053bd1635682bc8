/*
 * Turns frame durations into figures and writes them as log lines or JSON. Hesapla filters and
 * sorts a copy of the durations and derives its results from that order, which Percentile depends
 * on too. It leaves scene, map, collection count and memory at their defaults, for the caller to
 * fill in. Satir and OrtamSatir each give one line, while Json nests the environment and the
 * sections in one object; nothing is kept between calls.
 */
#include "SelfTests/Gameplay/ZelkFpsHesap.h"

#include "Base/Format.h"
#include "SelfTests/Scenario.h"

#include <cmath>
#include <numeric>

namespace Zelk::SelfTests::ZelkFpsHesap {

namespace {

// The start value 0.0 makes the sum a double; an integer 0 would cut off the fraction at each
// addition.
double Sum(std::span<const float> seconds) { return std::accumulate(seconds.begin(), seconds.end(), 0.0); }

Base::Json ToJson(const ZelkFpsOrtam& ortam)
{
    Base::Json json;
    json.Set("platform", ortam.platform).Set("cihaz", ortam.cihaz).Set("gpu", ortam.gpu).Set("grafik_api", ortam.grafik_api);
    json.Set("kalite", ortam.kalite).Set("cozunurluk", ortam.cozunurluk).Set("cpu", ortam.cpu).Set("nuvar", ortam.nuvar);
    json.Set("surum", ortam.surum).Set("zaman_utc", ortam.zaman_utc).Set("vsync", ortam.vsync).Set("hedef_fps", ortam.hedef_fps);
    json.Set("ram_mb", ortam.ram_mb).Set("gpu_mb", ortam.gpu_mb).Set("cpu_cekirdek", ortam.cpu_cekirdek);
    return json.Set("yenileme_hz", ortam.yenileme_hz).Set("gelistirme", ortam.gelistirme);
}

Base::Json ToJson(const ZelkFpsBolum& section)
{
    Base::Json json;
    json.Set("bolum", section.bolum).Set("sahne", section.sahne).Set("harita", section.harita).Set("kare", section.kare);
    json.Set("sure_s", Scenario::F(section.sure_s)).Set("ort_fps", Scenario::F(section.ort_fps));
    json.Set("dusuk1_fps", Scenario::F(section.dusuk1_fps)).Set("p95_ms", Scenario::F(section.p95_ms));
    json.Set("en_kotu_ms", Scenario::F(section.en_kotu_ms)).Set("medyan_ms", Scenario::F(section.medyan_ms));
    json.Set("kare_50ms_ustu", section.kare_50ms_ustu).Set("gc_sayisi", section.gc_sayisi);
    json.Set("ayrilmis_mb", Scenario::F(section.ayrilmis_mb)).Set("rezerve_mb", Scenario::F(section.rezerve_mb));
    return json.Set("yiga_mb", Scenario::F(section.yiga_mb)).Set("sistem_mb", Scenario::F(section.sistem_mb));
}

}

ZelkFpsBolum Hesapla(std::string name, std::span<const float> seconds)
{
    constexpr float longFrame = 0.05f, msPerSecond = 1000;
    ZelkFpsBolum section{.bolum = std::move(name)};
    std::vector<float> sorted(seconds.begin(), seconds.end());
    // A NaN would break the ordering that sort relies on, and durations of zero or less would
    // distort the sums.
    std::erase_if(sorted, [](float frame) { return !std::isfinite(frame) || frame <= 0; });
    // Returning the zero defaults here avoids dividing by a total of 0.
    if (sorted.empty())
        return section;
    std::ranges::sort(sorted);

    const double sum = Sum(sorted);
    // Rounded up, so at least one frame is taken: 100 frames give 1, 101 give 2 and 250 give 3.
    const size_t slowest = (sorted.size() + 99) / 100;
    section.kare = int32_t(sorted.size());
    section.sure_s = float(sum);
    // Frames over total time, not the mean of the single rates: frames of 0.01 and 0.03 s give 2 /
    // 0.04 = 50, not 66.7.
    section.ort_fps = float(section.kare / sum);
    // The slowest frames are at the end of the ascending list. If the last two of 200 take 0.05
    // and 0.15 s, the figure is 2 / 0.2 = 10.
    section.dusuk1_fps = float(double(slowest) / Sum(std::span(sorted).last(slowest)));
    section.p95_ms = Percentile(sorted, 0.95) * msPerSecond;
    section.medyan_ms = Percentile(sorted, 0.5) * msPerSecond;
    section.en_kotu_ms = sorted.back() * msPerSecond;
    // upper_bound finds the first frame above the limit, so one of exactly longFrame is not
    // counted.
    section.kare_50ms_ustu = int32_t(sorted.end() - std::ranges::upper_bound(sorted, longFrame));
    return section;
}

float Percentile(std::span<const float> ascending, double p)
{
    const double count = double(ascending.size());
    // The rank is held between 1 and count, then lowered by one to an index: of 10 values, 0.95
    // gives rank 10 and index 9, and 0.5 gives index 4. The empty case must be decided first, as
    // clamp needs an upper bound no lower than 1.
    return ascending.empty() ? 0 : ascending[size_t(std::clamp(std::ceil(count * p), 1.0, count)) - 1];
}

std::string Satir(const ZelkFpsBolum& section)
{
    // An empty map name becomes "-", so its key is never left without a value; figures that were
    // not measured appear as -1.
    return Base::Format("FPS {0} ort={1:0.0} dusuk1={2:0.0} p95_ms={3:0.0} en_kotu_ms={4:0.0} medyan_ms={5:0.0} kare={6} "
                        "sure_s={7:0.0} kare_50ms_ustu={8} gc={9} ayrilmis_mb={10:0} rezerve_mb={11:0} yiga_mb={12:0} "
                        "sistem_mb={13:0} sahne={14} harita={15}",
                        section.bolum, section.ort_fps, section.dusuk1_fps, section.p95_ms, section.en_kotu_ms, section.medyan_ms,
                        section.kare, section.sure_s, section.kare_50ms_ustu, section.gc_sayisi, section.ayrilmis_mb,
                        section.rezerve_mb, section.yiga_mb, section.sistem_mb, section.sahne,
                        section.harita.empty() ? "-" : section.harita);
}

std::string OrtamSatir(const ZelkFpsOrtam& ortam)
{
    // Device, GPU and CPU names stand in quotes because they may contain spaces. zaman_utc is not
    // part of this line and is written only to the JSON.
    return Base::Format("FPS ortam platform={0} cihaz=\"{1}\" gpu=\"{2}\" api={3} kalite={4} cozunurluk={5} yenileme_hz={6} "
                        "vsync={7} hedef_fps={8} cpu=\"{9}\" cekirdek={10} ram_mb={11} gpu_mb={12} gelistirme={13} nuvar={14} "
                        "surum={15}",
                        ortam.platform, ortam.cihaz, ortam.gpu, ortam.grafik_api, ortam.kalite, ortam.cozunurluk,
                        ortam.yenileme_hz, ortam.vsync, ortam.hedef_fps, ortam.cpu, ortam.cpu_cekirdek, ortam.ram_mb,
                        ortam.gpu_mb, int(ortam.gelistirme), ortam.nuvar, ortam.surum);
}

std::string Json(const ZelkFpsRapor& report, bool indented)
{
    // Created as an array up front, so a report without sections still has an empty list under
    // "bolumler".
    Base::Json sections = Base::Json::MakeArray();
    for (const ZelkFpsBolum& section : report.bolumler)
        sections.Add(ToJson(section));
    return Base::Json().Set("ortam", ToJson(report.ortam)).Set("bolumler", sections).Write(indented);
}

}
