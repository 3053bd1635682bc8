#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::SelfTests {

/// The frames of one stretch of a run. -1: not measured.
struct ZelkFpsBolum {
    std::string bolum;
    int32_t sahne = -1;    // where it ended
    std::string harita;
    int32_t kare = 0;
    float sure_s = 0;
    float ort_fps = 0;
    float dusuk1_fps = 0;    // over the slowest hundredth of the frames
    float p95_ms = 0, en_kotu_ms = 0, medyan_ms = 0;
    int32_t kare_50ms_ustu = 0;
    int32_t gc_sayisi = -1;
    float ayrilmis_mb = -1, rezerve_mb = -1, yiga_mb = -1, sistem_mb = -1;    // peaks
};

/// The device and the build.
struct ZelkFpsOrtam {
    std::string platform, cihaz, gpu, grafik_api, kalite, cozunurluk, cpu, nuvar, surum, zaman_utc;
    int32_t vsync = 0, hedef_fps = 0, ram_mb = 0, gpu_mb = 0, cpu_cekirdek = 0, yenileme_hz = 0;
    bool gelistirme = false;
};

struct ZelkFpsRapor {
    ZelkFpsOrtam ortam;
    std::vector<ZelkFpsBolum> bolumler;    // as they ended
};

/// Figures from the durations of frames, and how they are written.
namespace ZelkFpsHesap {

constexpr std::string_view Tag = "[ZELK-FPS]";

ZelkFpsBolum Hesapla(std::string name, std::span<const float> seconds);    // of those that are finite and above 0
float Percentile(std::span<const float> ascending, double p);              // by nearest rank; 0 of none

std::string Satir(const ZelkFpsBolum& section);
std::string OrtamSatir(const ZelkFpsOrtam& ortam);
std::string Json(const ZelkFpsRapor& report, bool indented = true);

}
}
