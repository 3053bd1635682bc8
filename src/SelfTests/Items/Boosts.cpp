#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkW5BoostIcons.h"
#include "UI/Hud/ZelkW5Hud.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Vec2;
using Ztl::ZelkSuccessBoost;
using Kind = ZelkSuccessBoost::BoostKind;
using UI::ZelkW5BoostIcons;

namespace {

/// The strips of icons beside the radar: what others have started for everybody's luck.
class BoostStep : public TezgahStep {
protected:
    struct Entry {
        uint32_t Player, Milliseconds;
        int64_t UseTime;
        std::string Name;
    };
    static constexpr uint32_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour,
                              Margin = 30'000;    // so that minutes stay put

    Engine::Ref<ZelkW5BoostIcons> icons;
    Engine::Ref<UI::ZelkW5Hud> hud;
    ZelkSuccessBoost* boosts = nullptr;

    Routine Begin(std::string what)
    {
        constexpr double enough = 4;
        co_await Await([] { return ZelkW5BoostIcons::Instance && UI::ZelkW5Hud::Instance; }, enough);
        icons = ZelkW5BoostIcons::Instance;
        hud = UI::ZelkW5Hud::Instance;
        boosts = modules->SuccessBoost;
        Check(icons && hud && boosts, what + ": W5 başarı simgeleri + modül + HUD");
        undo.Later([this] {
            if (icons)
                icons->TestHover(0, -1);
            for (const Kind kind : {Kind::LingShi, Kind::JingShi, Kind::Rose})
                Tell(kind, ZelkSuccessBoost::InfoCla);
        });
    }

    void Tell(Kind kind, uint16_t what, std::string data = {}) const
    {
        constexpr uint16_t messages[] = {FmiCmd::FMI_STOC_LINGSHI_SUCCESSRATE_INFO, FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO,
                                         FmiCmd::FMI_STOC_ENOUNCEEX_ROSE_INFO};
        Say(messages[size_t(kind)], what, None, None, std::move(data));
    }
    Routine Tell(Kind kind, uint16_t what, std::vector<Entry> entries)
    {
        std::string data{'\0', char(entries.size())};
        for (const Entry& entry : entries) {
            const std::u16string name = Base::ToUtf16(entry.Name);
            data += ArchiveExtensions::Pack(entry.Player, entry.Milliseconds, entry.UseTime, uint8_t(name.size()));
            data.append(reinterpret_cast<const char*>(name.data()), 2 * name.size());
        }
        Tell(kind, what, std::move(data));
        co_await Frames(2);
    }
    Routine Forget(Kind kind, uint32_t player, int32_t useTime)
    {
        Tell(kind, ZelkSuccessBoost::InfoDel, ArchiveExtensions::Pack(player, int64_t(useTime)));
        co_await Frames(2);
    }
    Routine Clear(Kind kind)
    {
        Tell(kind, ZelkSuccessBoost::InfoCla);
        co_await Frames(2);
    }
    Routine HoverOver(Kind kind, int32_t icon)
    {
        icons->TestHover(int32_t(kind), icon);
        co_await Frames(1);
    }
    static std::vector<Entry> Six(uint32_t firstPlayer)
    {
        std::vector<Entry> six;
        for (uint32_t k = 0; k < 6; k++)
            six.push_back({firstPlayer + k, (1 + k) * Hour + Margin, 1 + k, std::string(1, char('a' + k))});
        return six;
    }
    int32_t CountOf(Kind kind) const { return icons->IconCount(int32_t(kind)); }
    std::string Tip() const { return Bare(hud->TipShown()); }

    /// The strip hangs left of the radar, clear of all its buttons.
    void CheckPlace(Kind kind, const char* name, float below)
    {
        const auto strip = icons->StripRect(int32_t(kind)), radar = hud->RadarRect();
        const Engine::Rect own = Judges::ScreenRect(strip), round = Judges::ScreenRect(radar);
        const float pixels = round.Width / radar->Width(), gap = (round.X - own.Right()) / pixels + icons->RadarLeft(),
                    down = (round.Top() - own.Top()) / pixels;
        Check(icons->RadarLeft() <= 0 && std::abs(gap - 5) < 0.5f && std::abs(down - below) < 0.5f
                  && std::abs(strip->Width() - 143) < 0.01f && std::abs(strip->Height() - 27) < 0.01f,
              Format("{0}: şerit 143×27, radardan {1:0.0} solda, üstünden {2:0.0} aşağıda", name, gap, down));
        std::vector<std::string> clashes;
        for (const auto& part : radar->MyNode().Children())
            if (part->Active() && !part->Name.starts_with("Basari") && !part->Name.starts_with("Vip")
                && !Judges::AreClear(Judges::ScreenRect(strip), Judges::ScreenRect(Engine::Ui::Box::Of(*part))))
                clashes.push_back(part->Name);
        Check(clashes.empty(), std::string(name) + ": şerit radarın hiçbir parçasıyla çakışmıyor" + Judges::Named(clashes));
        const auto picture = icons->IconSpriteOf(int32_t(kind));
        const auto first = icons->IconRect(int32_t(kind), 0);
        Check(picture && std::abs(first->Width() - 27) < 0.01f && std::abs(first->Height() - 27) < 0.01f,
              Format("{0}: simge {1} 27×27, doğal boyda", name, picture ? picture->Name : ""));
    }
};

class Success final : public BoostStep {
    static constexpr Kind Soul = Kind::LingShi, Crystal = Kind::JingShi;

    Routine Play() override
    {
        co_await Begin("başarı");
        co_await Clear(Soul);
        co_await Clear(Crystal);
        Check(CountOf(Soul) == 0 && CountOf(Crystal) == 0, "liste boş → simge yok (HideIcon)");
        co_await Shot("basari_once_bos");
        CheckPlace(Soul, "ruh taşı", 39);
        CheckPlace(Crystal, "kristal", 68);
        co_await Souls();
        co_await Crystals();
    }

    Routine Souls()
    {
        co_await Tell(Soul, ZelkSuccessBoost::InfoAll,
                      {{11, 5 * Hour + 10 * Minute + Margin, 1700000001, "Aybars"},
                       {12, Day + 2 * Hour + 3 * Minute + Margin, 1700000002, "Ilgaz"}});
        Check(CountOf(Soul) == 2 && CountOf(Crystal) == 0,
              Format("13268 ALL 2 → 2 simge, kristal 0 ({0} / {1})", CountOf(Soul), CountOf(Crystal)));
        Check(boosts->Entries(Soul).at(0).Name == "Ilgaz", "en uzun süre önde (Icon1 = Ilgaz)");
        co_await Tell(Soul, ZelkSuccessBoost::InfoAdd, {{13, 45 * Minute + Margin, 1700000003, "Suna"}});
        Check(CountOf(Soul) == 3, Format("13268 ADD → 3 simge ({0})", CountOf(Soul)));
        Check(std::abs(boosts->SuccessRate(Soul) - 15) < 0.01f, Format("oran %5 × 3 = %{0}", boosts->SuccessRate(Soul)));
        const int32_t boosted = ZelkSuccessBoost::SwitchOn(Soul) ? 57 : 50;
        Check(ZelkSuccessBoost::Boost(Soul, 50) == boosted,
              Format("gösterilen oran (int)(50 × 1,15) = {0}", ZelkSuccessBoost::Boost(Soul, 50)));

        co_await HoverOver(Soul, 0);
        const std::string left = Plain(boosts->Entries(Soul).at(0).LeftText()), tip = Tip();
        Check(Base::Contains(tip, Tx(21281)) && Base::Contains(tip, "Ilgaz") && Base::Contains(tip, Tx(21282))
                  && Base::Contains(tip, left) && Base::Contains(tip, Tx(47313)) && Base::Contains(left, "1")
                  && Base::Contains(left, "2") && Base::Contains(left, "3"),
              "ipucu: ad, kalan «" + left + "», 47313 — «" + Line(tip) + "»");
        const std::string shown = hud->TipShown();
        Check(Base::Contains(shown, "#E5EF1C") && Base::Contains(shown, "#FB0808") && Base::Contains(shown, "#EDB05F"),
              "satır renkleri e5ef1c / fb0808 / edb05f");
        co_await Shot("basari_lingshi_ipucu");
    }

    Routine Crystals()
    {
        co_await Tell(Crystal, ZelkSuccessBoost::InfoAll, Six(21));
        Check(CountOf(Crystal) == 5 && std::abs(boosts->SuccessRate(Crystal) - 25) < 0.01f,
              Format("13269 ALL 6 → en çok 5 simge ({0}), oran üst sınır %{1}", CountOf(Crystal), boosts->SuccessRate(Crystal)));
        co_await HoverOver(Crystal, 4);
        Check(Base::Contains(Tip(), Tx(47314)) && Base::Contains(Tip(), Tx(21281)),
              "kristal Icon5 ipucu: 47314 + 5. kayıt (b) — «" + Line(Tip()) + "»");
        co_await Shot("basari_iki_serit");
        co_await Forget(Crystal, 22, 2);
        Check(CountOf(Crystal) == 4 && !icons->Hovering() && Tip().empty(),
              "13269 DEL → 4 simge, üzerindeki kayıt gitti → ipucu kapandı");

        co_await HoverOver(Soul, 1);
        co_await Clear(Soul);
        Check(CountOf(Soul) == 0 && !icons->Hovering() && boosts->SuccessRate(Soul) == 0,
              "13268 CLA → simgeler ve ipucu gitti, oran 0");
        Mark();
        Tell(Crystal, ZelkSuccessBoost::InfoClosed);
        co_await Frames(1);
        Check(Told("25289:I.BASARI.ARTIS") && CountOf(Crystal) == 4, "13269 CLOSED → yalnız 25289 kayan yazı, liste aynı");
        co_await Clear(Crystal);
        Check(CountOf(Crystal) == 0, "13269 CLA → boş");
    }
};

const TezgahStep::Entry<Success> success(16, "basari");

class Roses final : public BoostStep {
    static constexpr Kind Rose = Kind::Rose;
    const BoostStep::Entry Short{31, Hour + 5 * Minute + Margin, 1700000101, "Gülce"},
        Long{32, 2 * Day + 3 * Hour + 4 * Minute + Margin, 1700000102, "Tomris"};

    Routine Play() override
    {
        co_await Begin("gül simgeleri");
        co_await Clear(Rose);
        Check(CountOf(Rose) == 0, "13903 CLA → gül simgesi yok");
        CheckPlace(Rose, "gül", 10);
        Check(icons->IconSpriteOf(int32_t(Rose))->Name == ZelkW5BoostIcons::RosePic,
              "gül resmi " + icons->IconSpriteOf(int32_t(Rose))->Name);
        Check(Judges::AreClear(Strip(Rose), Strip(Kind::LingShi)), "gül şeridi ruh taşı şeridiyle çakışmıyor");
        co_await Rules();
        co_await Badge();
    }

    Engine::Rect Strip(Kind kind) const { return Judges::ScreenRect(icons->StripRect(int32_t(kind))); }

    Routine Rules()
    {
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        Check(CountOf(Rose) == 2 && boosts->Entries(Rose).at(0).Name == Long.Name, "13903 ALL 2 → 2 gül simgesi, en uzun önde");
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, Six(41));
        Check(CountOf(Rose) == 5, Format("13903 ALL 6 → en çok 5 ({0})", CountOf(Rose)));
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        co_await HoverOver(Rose, 0);
        const std::string tip = Tip(), left = Plain(boosts->Entries(Rose).at(0).LeftText());
        Check(Base::Contains(tip, Tx(21281)) && Base::Contains(tip, Long.Name) && Base::Contains(tip, Tx(21282))
                  && Base::Contains(tip, left) && Base::Contains(tip, Tx(21284)) && Base::Contains(tip, Tx(21285)),
              "gül ipucu: ad, kalan «" + left + "», 21284 + 21285 — «" + Line(tip) + "»");
        const std::string shown = hud->TipShown();
        Check(Base::Contains(shown, "#EFBA00") && Base::Contains(shown, "#FB0808") && Base::Contains(shown, "#EBA029"),
              "satır renkleri efba00 / fb0808 / eba029");
        co_await Shot("gul_simge_ipucu");

        co_await Forget(Rose, Long.Player, int32_t(Long.UseTime));
        Check(CountOf(Rose) == 1 && icons->Hovering() && Base::Contains(Tip(), Short.Name) && !Base::Contains(Tip(), Long.Name),
              "13903 DEL → 1 simge, ipucu aynı yerde yeni kayıtla (" + Short.Name + ")");
        co_await Clear(Rose);
        Check(CountOf(Rose) == 0 && !icons->Hovering(), "13903 CLA → üzerindeki kayıt yok → ipucu kapandı");
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short});
        co_await Shot("gul_simge");
        Mark();
        Tell(Rose, ZelkSuccessBoost::InfoClosed);
        co_await Frames(1);
        Check(Told("25289:I.GUL.KAPALI") && CountOf(Rose) == 1, "13903 CLOSED → yalnız 25289, liste aynı");
    }

    /// The VIP badge stands beside the roses, or gives way on a narrow screen.
    Routine Badge()
    {
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        const auto vip = ZelkW5BoostIcons::VipRect();
        Check(bool(vip), "VIP rozeti var");
        if (!vip)
            co_return;
        undo.Later([vip, was = vip->MyNode().ActiveSelf()] {
            if (vip)
                vip->MyNode().SetActive(was);
        });
        vip->MyNode().SetActive(true);
        icons->Refresh();
        co_await Frames(2);
        std::vector<std::string> clashes;
        for (const Kind kind : {Rose, Kind::LingShi, Kind::JingShi})
            if (!Judges::AreClear(Judges::ScreenRect(vip), Strip(kind)))
                clashes.push_back(Format("şerit {0}", int32_t(kind)));
        const auto target = hud->TargetRect();
        if (target && target->Active() && !Judges::AreClear(Judges::ScreenRect(vip), Judges::ScreenRect(target)))
            clashes.push_back("hedef çerçevesi");
        const float apart = Strip(Rose).X - Judges::ScreenRect(vip).Right();
        Check(clashes.empty() && Judges::ScreenRect(vip).X >= 0 && (icons->VipFallback || (apart > 0 && apart < 12)),
              Format("VIP rozeti {0}; hiçbir şeritle çakışmıyor",
                     icons->VipFallback ? "yedek yerde" : "gül satırında, şeridin solunda")
                  + Judges::Named(clashes));
        co_await Shot("gul_vip");
    }
};

const TezgahStep::Entry<Roses> roses(18, "gul");

}

}
