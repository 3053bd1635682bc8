#include "UI/Login/ZelkW5CoreContent.h"

#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Start/ZelkAndroidClientData.h"

namespace Zelk::UI {

namespace Content = Icerik::ZelkIcerik;
namespace Media = Game::ZelkAndroidClientData;
using Base::Log::Info;
using Content::Karar;

namespace {

double Megabytes(int64_t bytes) { return double(bytes) / MiB; }

}

const Base::Switch feignedDownload("-zelkSahteIndirme", "as if so much of the content had been downloaded", "PERCENT");

float ZelkW5CoreContent::SahteArg()
{
    const auto percent = Base::ParseFloat(feignedDownload.Value());
    return percent ? std::clamp(*percent, 0.f, 100.f) : -1;
}

// ---- what is needed

void ZelkW5CoreContent::Follow(int32_t slot, int32_t scene, const std::string& clientRoot)
{
    constexpr int32_t nowhere = 0xFFFF;
    if (_cekirdekGirSlot >= 0 && _cekirdekGirSlot != slot)
        _cekirdekGirSlot = -1;
    if (slot == _slot && scene == _scene)
        return;
    _slot = slot;
    _scene = scene;
    _map = scene < 0 || scene == nowhere ? "" : Game::ZelkSceneMaps::MapFor(scene, clientRoot).Map.value_or("");
}

std::vector<std::string> ZelkW5CoreContent::CekirdekListe() const
{
    std::vector<std::string> maps = Content::CekirdekListe(_map);
    if (!_kopHarita.empty() && !Content::FindCase(maps, _kopHarita))
        maps.push_back(_kopHarita);
    return maps;
}

const std::string& ZelkW5CoreContent::CekirdekAnahtar()
{
    const auto from = std::tuple(_map, Content::ZeminGerekli(), _kopHarita);
    if (_anahtar.empty() || from != _anahtarNe) {
        _anahtarNe = from;
        _anahtar = Base::Join(CekirdekListe(), "|") + (std::get<bool>(from) ? "|z" : "");
    }
    return _anahtar;
}

void ZelkW5CoreContent::MapDropped(std::string map)
{
    _kopHarita = std::move(map);
    if (_cekirdek != Cekirdek::Iniyor)
        _cekirdek = Cekirdek::Yok;
    if (Engine::Application::IsMobile() && Content::Planla({_kopHarita}).Kalan() != 0)
        CekirdekDenetle();
}

bool ZelkW5CoreContent::CekirdekHazir()
{
    return !Engine::Application::IsMobile() || (_cekirdek == Cekirdek::Tamam && _cekirdekAnahtar == CekirdekAnahtar());
}

std::string ZelkW5CoreContent::CekirdekDurum() const { return std::string(Base::EnumName(_cekirdek)); }

// ---- checks and downloads

void ZelkW5CoreContent::CekirdekTick(bool checks)
{
    if (!checks || SahteIndirme >= 0 || !Engine::Application::IsMobile())
        return;
    const bool isOld = _cekirdek != Cekirdek::Iniyor && _cekirdek != Cekirdek::Iptal && _cekirdekAnahtar != CekirdekAnahtar();
    if (_cekirdek == Cekirdek::Yok || isOld)
        CekirdekDenetle();
}

void ZelkW5CoreContent::CekirdekDenetle()
{
    if (_cekirdek == Cekirdek::Iniyor)
        return;
    _cekirdek = Cekirdek::Iniyor;
    _cekirdekIs = std::make_shared<Content::IndirmeIsi>("çekirdek");
    Run(CekirdekCalis());
}

Engine::Routine ZelkW5CoreContent::CekirdekCalis()
{
    co_await Content::WaitReady();
    const std::string key = CekirdekAnahtar();
    const std::vector<std::string> maps = CekirdekListe();
    Plan plan = Content::Planla(maps);
    _cekirdekKalan = plan.Kalan();
    _cekirdekBos = Content::BosAlan();
    _cekirdekAnahtar = key;
    const Karar decision = Content::CekirdekKarar(_cekirdekKalan, Content::MobilVeri(), Content::MobilVeriIzni, _cekirdekBos);
    Info("[W5] çekirdek denetim: {0} (kalan {1:F1} MB, {2} paket, boş {3} MB, mobil veri {4}; {5}{6})", Base::EnumName(decision),
         Megabytes(_cekirdekKalan), plan.Paketler.size(), _cekirdekBos < 0 ? "?" : Base::ToText(_cekirdekBos >> 20),
         Content::MobilVeri(), Base::Join(maps, ", "),
         plan.Eksik.empty() ? "" : "; KATALOGDA YOK: " + Base::Join(plan.Eksik, ", "));
    if (_cekirdekIs->Durdur && decision != Karar::Tamam)    // the player was quicker
        _cekirdek = Cekirdek::Iptal;
    else if (decision == Karar::Indir)
        co_await Fetch(std::move(plan), key);
    else
        Decide(decision, plan);
}

void ZelkW5CoreContent::Decide(Karar decision, const Plan& plan)
{
    switch (decision) {
    case Karar::Tamam:
        _cekirdek = Cekirdek::Tamam;
        _kopHarita.clear();
        _cekirdekAnahtar = CekirdekAnahtar();
        return CekirdekGirKontrol();
    case Karar::Onay:
        _cekirdek = Cekirdek::Onay;
        _onayPlan = plan;
        return;
    default: _cekirdek = decision == Karar::YerYok ? Cekirdek::YerYok : Cekirdek::Hata; _cekirdekGirSlot = -1;
    }
}

Engine::Routine ZelkW5CoreContent::Fetch(Plan plan, std::string key)
{
    LogArrived(plan);
    const Content::Is job = _cekirdekIs;
    co_await Content::Indir(job, plan, true, &Content::MobilVeriBekler);
    _cekirdek = job->Iptal ? Cekirdek::Iptal : job->Basarili ? Cekirdek::Tamam : Cekirdek::Hata;
    if (_cekirdek != Cekirdek::Tamam)
        _cekirdekGirSlot = -1;
    Info("[W5] çekirdek içerik: {0} ({1:F1}/{2:F1} MB, hata {3}{4}; {5})", CekirdekDurum(), Megabytes(job->Inen),
         Megabytes(job->Toplam), job->Hata, job->HataNe.empty() ? "" : ": " + job->HataNe, Base::Join(plan.Haritalar, ", "));
    if (_cekirdek != Cekirdek::Tamam)
        co_return;
    if (key != CekirdekAnahtar()) {    // somebody else was chosen meanwhile
        _cekirdek = Cekirdek::Yok;
        co_return;
    }
    _kopHarita.clear();
    _cekirdekAnahtar = CekirdekAnahtar();
    CekirdekGirKontrol();
}

/// What came by itself between the question and the player's answer.
void ZelkW5CoreContent::LogArrived(const Plan& now)
{
    if (!_onayPlan)
        return;
    const Plan before = *std::exchange(_onayPlan, std::nullopt);
    std::vector<std::string> names;
    int64_t bytes = 0;
    for (size_t i = 0; i < before.Paketler.size(); i++)
        if (std::ranges::find(now.Paketler, before.Paketler[i]) == now.Paketler.end()) {
            names.push_back(before.Paketler[i]->Name);
            bytes += before.Boyut[i];
        }
    Info("[W5] çekirdek onay → indirme arası inen: {0} paket {1:F1} MB (onayda {2:F1}, şimdi {3:F1}){4}", names.size(),
         Megabytes(bytes), Megabytes(before.Bayt), Megabytes(now.Bayt), names.empty() ? "" : ": " + Base::Join(names, ", "));
}

bool ZelkW5CoreContent::CekirdekAgBekliyor() const
{
    return _cekirdek == Cekirdek::Iniyor && _cekirdekIs && !_cekirdekIs->Bitti && Content::MobilVeriBekler();
}

// ---- the player

bool ZelkW5CoreContent::MayEnter()
{
    if (!Engine::Application::IsMobile())
        return true;
    if (_cekirdek == Cekirdek::Iniyor) {
        _cekirdekGirSlot = _cekirdekIs->Durdur ? -1 : _slot;
        return false;
    }
    const int64_t left = Content::Planla(CekirdekListe()).Kalan();
    if (CekirdekHazir() && left == 0)
        return true;
    Info("[W5] OYUNA GİR: çekirdek hazır değil ({0}, kalan {1:F1} MB) → denetim", CekirdekDurum(), Megabytes(left));
    _cekirdekGirSlot = _slot;
    CekirdekDenetle();
    return false;
}

void ZelkW5CoreContent::CekirdekGirKontrol()
{
    if (const int32_t slot = std::exchange(_cekirdekGirSlot, -1); slot >= 0 && slot == _slot)
        Enter.Raise();
}

void ZelkW5CoreContent::Pause()
{
    Media::MedyaKullaniciDurdur = true;
    if (_cekirdek != Cekirdek::Iniyor)
        return Info("[W5] arayüz medyası: DURAKLAT");
    _duraklatildi = true;
    _cekirdekIs->Durdur = true;
    _cekirdekGirSlot = -1;
    Info("[W5] indirme: DURAKLAT");
}

void ZelkW5CoreContent::Cancel()
{
    if (_cekirdek == Cekirdek::Onay)
        _cekirdek = Cekirdek::Iptal;
    else if (_cekirdek == Cekirdek::Iniyor)
        _cekirdekIs->Durdur = true;
    _duraklatildi = false;
    _cekirdekGirSlot = -1;
    Media::MedyaKullaniciDurdur = true;
    Content::MobilVeriIzni = false;
    Info("[W5] indirme: İPTAL");
}

void ZelkW5CoreContent::Resume()
{
    const DlDurum before = Durum();
    Media::MedyaKullaniciDurdur = false;
    if (before == DlDurum::MedyaDuraklatildi)
        return;
    if ((_cekirdek == Cekirdek::Onay || CekirdekAgBekliyor()) && Content::MobilVeri())
        Content::MobilVeriIzni = true;
    _duraklatildi = false;
    CekirdekDenetle();    // one that waits goes on
}

// ---- what the player is told

ZelkW5CoreContent::DlDurum ZelkW5CoreContent::Durum() const
{
    if (SahteIndirme >= 0)
        return SahteIndirme >= 100 ? DlDurum::Yok : DlDurum::Iniyor;
    switch (_cekirdek) {
    case Cekirdek::Onay: return DlDurum::Onay;
    case Cekirdek::YerYok: return DlDurum::YerYok;
    case Cekirdek::Hata: return DlDurum::Hata;
    case Cekirdek::Iptal: return _duraklatildi ? DlDurum::Duraklatildi : DlDurum::Durdu;
    case Cekirdek::Iniyor:
        return _cekirdekIs->Durdur       ? DlDurum::Duraklatiliyor
               : _cekirdekIs->Toplam < 1 ? DlDurum::Denetim
               : CekirdekAgBekliyor()    ? DlDurum::AgBekliyor
                                         : DlDurum::Iniyor;
    default: break;
    }
    if (Media::MedyaToplamBayt < 1 || Media::MedyaBitti)
        return DlDurum::Yok;
    return Media::MedyaKullaniciDurdur ? DlDurum::MedyaDuraklatildi : DlDurum::Medya;
}

ZelkW5CoreContent::Amounts ZelkW5CoreContent::Toplamlar() const
{
    if (SahteIndirme >= 0) {
        constexpr int64_t total = SahteCekirdek + SahteMedya;
        return {int64_t(double(std::min(SahteIndirme, 100.f)) / 100 * double(total)), total};
    }
    Amounts all{};
    const bool isAhead =
        _cekirdek == Cekirdek::Onay || _cekirdek == Cekirdek::YerYok || (_cekirdek == Cekirdek::Hata && !_cekirdekIs);
    if (isAhead)
        all.Total = std::max<int64_t>(_cekirdekKalan, 0);
    else if (_cekirdekIs && _cekirdek != Cekirdek::Yok)
        all = {std::min(_cekirdekIs->Inen, _cekirdekIs->Toplam), _cekirdekIs->Toplam};
    const int64_t media = std::max<int64_t>(Media::MedyaToplamBayt, 0);
    return {all.Done + std::clamp<int64_t>(Media::MedyaInenBayt, 0, media), all.Total + media};
}

}
