#pragma once

#include "Engine/Core/Component.h"
#include "Game/Icerik/ZelkIcerik.h"

#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

namespace Zelk::UI {

constexpr double MiB = 1 << 20;

/// Sees to it that a phone has the maps which the chosen character needs before it enters the world. Anywhere else they are
/// always there. What the player sees of it: ZelkW5DownloadPanel.
class ZelkW5CoreContent : public Engine::Component {
public:
    enum class Cekirdek : int32_t { Yok, Onay, YerYok, Iniyor, Tamam, Hata, Iptal };
    enum class DlDurum : int32_t {    // what the player is told
        Yok,
        Denetim,
        Iniyor,
        Duraklatiliyor,
        Duraklatildi,
        Durdu,
        Onay,
        AgBekliyor,
        YerYok,
        Hata,
        Medya,
        MedyaDuraklatildi,
    };

    static float SahteArg();                  // "-zelkSahteIndirme 37": shows a download that isn't there. -1: none
    static inline float SahteIndirme = -1;    // percent
    static constexpr int64_t SahteCekirdek = 550'502'400, SahteMedya = 42'991'616;

    // Who is chosen, and where he stands. Call both each frame, on the select screen with `checks`.
    void Follow(int32_t slot, int32_t scene, const std::string& clientRoot);
    void CekirdekTick(bool checks);

    void CekirdekDenetle();    // begins a check, unless one is under way
    bool CekirdekHazir();      // all is there
    bool MayEnter();           // else the character enters once all is there: `Enter` is raised
    Base::Event<> Enter;
    void MapDropped(std::string map);    // the line broke on the way into that map: it is needed, too
    void Pause();                        // what comes now may end first
    void Cancel();
    void Resume();    // or tries again; on mobile data the player agrees to that

    Cekirdek State() const { return _cekirdek; }
    void SetState(Cekirdek state) { _cekirdek = state; }    // Yok: is checked anew
    std::string CekirdekDurum() const;
    bool CekirdekAgBekliyor() const;         // for the player's word, or a local network
    const std::string& CekirdekAnahtar();    // of the maps that are needed now
    std::vector<std::string> CekirdekListe() const;
    const std::string& SeciliHarita() const { return _map; }    // where the chosen character stands; empty: not known
    DlDurum Durum() const;
    struct Amounts {    // bytes
        int64_t Done, Total;
        float Fraction() const { return Total < 1 ? 0 : float(double(Done) / double(Total)); }
    };
    Amounts Toplamlar() const;
    int64_t Missing() const { return _cekirdekKalan; }    // by the last check; -1: a map is not known
    int64_t Free() const { return _cekirdekBos; }         // likewise; -1: not known

private:
    using Plan = Icerik::ZelkIcerik::IndirmePlani;

    Engine::Routine CekirdekCalis();
    Engine::Routine Fetch(Plan plan, std::string key);
    void Decide(Icerik::ZelkIcerik::Karar decision, const Plan& plan);
    void CekirdekGirKontrol();
    void LogArrived(const Plan& now);

    Cekirdek _cekirdek = Cekirdek::Yok;
    Icerik::ZelkIcerik::Is _cekirdekIs;    // made with the check, so that it can be stopped from the first moment on
    std::string _cekirdekAnahtar;          // what the last result is for
    int64_t _cekirdekKalan = 0, _cekirdekBos = -1;
    int32_t _cekirdekGirSlot = -1;    // that wants to enter
    std::optional<Plan> _onayPlan;    // as the player was asked about it
    bool _duraklatildi = false;       // stopped for a while only

    int32_t _slot = -1, _scene = -1;
    std::string _map, _kopHarita;    // where the character stands; where the line broke
    std::string _anahtar;
    std::tuple<std::string, bool, std::string> _anahtarNe;    // what it was made from
};

}
