/*
 * Checks the icon strips beside the radar by imitating server messages and reading back icons,
 * tips, rates and places on screen. BoostStep holds the shared tools: Begin fetches the HUD
 * objects, Tell packs and sends a message, and the geometry helpers convert screen pixels into
 * interface units. Success uses them for the LingShi and JingShi strips, Roses for the rose strip
 * and the VIP badge next to it. Begin has to run first, because the other helpers use the pointers
 * it sets. Lists persist between checks until a message replaces or clears them, so the order of
 * the messages matters.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5BoostIcons.h"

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
    // One record of a list message, its fields in the order in which they are packed. Inside the
    // derived classes this name hides TezgahStep::Entry, which is why the registrations spell out
    // the full name.
    struct Entry {
        uint32_t Player, Milliseconds;
        int64_t UseTime;
        std::string Name;
    };
    // Thirty seconds on top of a whole minute leave half a minute of running time before the
    // displayed minutes drop. The values are 32-bit milliseconds, so about 49 days is the limit.
    static constexpr uint32_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour,
                              Margin = 30'000;    // so that minutes stay put

    Engine::Ref<ZelkW5BoostIcons> icons;
    Engine::Ref<UI::HudPlaces> hud;
    ZelkSuccessBoost* boosts = nullptr;

    // Must be awaited before any other helper, since it sets icons, hud and boosts. It also
    // registers the clean-up that ends hovering and clears all three lists.
    Routine Begin(std::string what)
    {
        constexpr double enough = 4;
        // The HUD objects may appear some time after the step starts, so the wait ends as soon as
        // both exist or after four seconds at the latest.
        co_await Await([] { return ZelkW5BoostIcons::Instance && UI::HudPlaces::Instance; }, enough);
        icons = ZelkW5BoostIcons::Instance;
        hud = UI::HudPlaces::Instance;
        boosts = modules->SuccessBoost;
        Check(icons && hud && boosts, what);
        undo.Later([this] {
            // Icon -1 stands for no icon, so this ends any hovering that a check left active.
            if (icons)
                icons->TestHover(0, -1);
            for (const Kind kind : {Kind::LingShi, Kind::JingShi, Kind::Rose})
                Tell(kind, ZelkSuccessBoost::InfoCla);
        });
    }

    void Tell(Kind kind, uint16_t what, std::string data = {}) const
    {
        // Indexed by the enum's value, so the order here has to match LingShi, JingShi, Rose.
        constexpr uint16_t messages[] = {FmiCmd::FMI_STOC_LINGSHI_SUCCESSRATE_INFO, FmiCmd::FMI_STOC_JINGSHI_SUCCESSRATE_INFO,
                                         FmiCmd::FMI_STOC_ENOUNCEEX_ROSE_INFO};
        Say(messages[size_t(kind)], what, None, None, std::move(data));
    }
    // Packs a list and passes it to the other overload as raw bytes, then waits two frames for the
    // icons to follow.
    Routine Tell(Kind kind, uint16_t what, std::vector<Entry> entries)
    {
        // The payload opens with a zero byte and the number of entries. The count has to fit in
        // one byte, far above the six used here.
        std::string data{'\0', char(entries.size())};
        for (const Entry& entry : entries) {
            // The name length is counted in UTF-16 units, not bytes: "Gülce" is announced as 5 and
            // followed by 10 bytes. Taking the length from the original string would give 6 and
            // shift everything after it.
            const std::u16string name = Base::ToUtf16(entry.Name);
            data += ArchiveExtensions::Pack(entry.Player, entry.Milliseconds, entry.UseTime, uint8_t(name.size()));
            data.append(reinterpret_cast<const char*>(name.data()), 2 * name.size());
        }
        Tell(kind, what, std::move(data));
        co_await Frames(2);
    }
    Routine Forget(Kind kind, uint32_t player, int32_t useTime)
    {
        // An entry is named by player and use time together. The time is widened to 64 bits to
        // match the width used in the list message.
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
    // Six entries are one more than a strip can show. They last from 1 to 6 hours in rising order,
    // named a to f, so sorting by the longest puts f first and leaves a out.
    static std::vector<Entry> Six(uint32_t firstPlayer)
    {
        std::vector<Entry> six;
        for (uint32_t k = 0; k < 6; k++)
            six.push_back({firstPlayer + k, (1 + k) * Hour + Margin, 1 + k, std::string(1, char('a' + k))});
        return six;
    }
    int32_t CountOf(Kind kind) const { return icons->IconCount(int32_t(kind)); }
    std::string Tip() const { return Bare(UI::HudTips::TipShown()); }

    /// How far the strip hangs left of the radar and its buttons, and below its top.
    Engine::Vec2 PlaceOf(Kind kind) const
    {
        // Dividing the radar's width on screen by its layout width gives pixels per unit, which
        // makes the result independent of the screen size. With 300 pixels for 200 units, 15
        // pixels count as 10 units.
        const auto radar = hud->RadarRect();
        const Engine::Rect own = Judges::ScreenRect(icons->StripRect(int32_t(kind))), round = Judges::ScreenRect(radar);
        const float pixels = round.Width / radar->Width();
        return {(own.Right() - round.X) / pixels - icons->RadarLeft(), (round.Top() - own.Top()) / pixels};
    }
    // The strip's right edge must lie 5 units left of the radar with its buttons. Half a unit of
    // tolerance allows for pixel rounding.
    static bool IsAt(Engine::Vec2 place, float below) { return std::abs(place.X + 5) < 0.5f && std::abs(place.Y - below) < 0.5f; }
    static bool Measures(const Engine::Ref<Engine::Ui::Box>& box, float boxWidth, float boxHeight)
    {
        return std::abs(box->Width() - boxWidth) < 0.01f && std::abs(box->Height() - boxHeight) < 0.01f;
    }
    bool HasPicture(Kind kind) const
    {
        return icons->IconSpriteOf(int32_t(kind)) && Measures(icons->IconRect(int32_t(kind), 0), 27, 27);
    }

    /// The radar's parts that `area` covers.
    std::vector<std::string> RadarPartsUnder(const Engine::Rect& area) const
    {
        std::vector<std::string> covered;
        // Children whose names begin with Basari or Vip are left out, so the strips and the badge
        // are not reported as radar parts being covered.
        for (const auto& part : hud->RadarRect()->MyNode().Children())
            if (part->Active() && !part->Name.starts_with("Basari") && !part->Name.starts_with("Vip")
                && !Judges::AreClear(area, Judges::ScreenRect(Engine::Ui::Box::Of(*part))))
                covered.push_back(part->Name);
        return covered;
    }
    Engine::Rect Strip(Kind kind) const { return Judges::ScreenRect(icons->StripRect(int32_t(kind))); }
};

class Success final : public BoostStep {
    static constexpr Kind Soul = Kind::LingShi, Crystal = Kind::JingShi;

    Routine Play() override
    {
        co_await Begin("W5 başarı simgeleri + ZelkSuccessBoost + W5 HUD");
        Check(ZelkW5BoostIcons::ArtLoaded(), "LingShiSuccessUpIconDlg / JingShiSuccessUpIconDlg içe aktarıldı");
        // Clears both lists first, since entries received earlier would upset the exact counts
        // that follow.
        co_await Clear(Soul);
        co_await Clear(Crystal);
        Check(CountOf(Soul) == 0 && CountOf(Crystal) == 0, "liste boş → simge yok (HideIcon)");
        co_await Shot("basari_once_bos");
        // The offsets leave a small gap between the strips: the first starts at 39 and is 27 high,
        // so it ends at 66, two units above the second at 68.
        CheckStrip(Soul, "LingShi", 39);
        CheckStrip(Crystal, "JingShi", 68);
        co_await Souls();
        co_await Crystals();
    }

    // Runs while the lists are empty, so the strip's place and its icon boxes are checked without
    // depending on entries.
    void CheckStrip(Kind kind, const char* name, float below)
    {
        const auto picture = icons->IconSpriteOf(int32_t(kind));
        const auto first = icons->IconRect(int32_t(kind), 0);
        Check(HasPicture(kind), Format("{0}: orijinal simge {1} {2}×{3}, doğal boyda", name, picture ? picture->Name : "",
                                       first->Width(), first->Height()));
        const Engine::Vec2 place = PlaceOf(kind);
        Check(icons->RadarLeft() <= 0 && IsAt(place, below) && Measures(icons->StripRect(int32_t(kind)), 143, 27),
              Format("{0}: şerit 143×27, sağ kenar radar (halka düğmeleri dahil, {1:0.0}) − 5 ({2:0.0}), üst radar üstü − {3} "
                     "({4:0.0})",
                     name, icons->RadarLeft(), place.X, below, place.Y));
        const std::vector<std::string> covered = RadarPartsUnder(Strip(kind));
        Check(covered.empty(), std::string(name) + ": şerit radarın hiçbir parçasıyla çakışmıyor" + Judges::Named(covered));
        // Icons are laid out from right to left. Each takes 27 units plus a gap of 2, so the first
        // is at 4 × 29 = 116 and the fifth at 0, filling the 143 exactly.
        Check(icons->IconRect(int32_t(kind), 0)->Position().X == 116 && icons->IconRect(int32_t(kind), 4)->Position().X == 0,
              std::string(name) + ": Icon1 x 116 (sağda), Icon5 x 0");
    }

    Routine Souls()
    {
        // The longer entry is sent second on purpose: finding Ilgaz at index 0 shows that the list
        // is sorted by time left and not by arrival.
        co_await Tell(Soul, ZelkSuccessBoost::InfoAll,
                      {{11, 5 * Hour + 10 * Minute + Margin, 1700000001, "Aybars"},
                       {12, Day + 2 * Hour + 3 * Minute + Margin, 1700000002, "Ilgaz"}});
        Check(CountOf(Soul) == 2 && CountOf(Crystal) == 0,
              Format("13268 ALL 2 → 灵石 2 simge, 晶石 0 ({0} / {1})", CountOf(Soul), CountOf(Crystal)));
        Check(boosts->Entries(Soul).at(0).Name == "Ilgaz", "en uzun süre önde (Icon1 = Ilgaz)");
        co_await Tell(Soul, ZelkSuccessBoost::InfoAdd, {{13, 45 * Minute + Margin, 1700000003, "Suna"}});
        Check(CountOf(Soul) == 3, Format("13268 ADD → 3 simge ({0})", CountOf(Soul)));
        // Each entry adds five percent, so this also confirms that the added entry joined the two
        // existing ones instead of replacing them.
        Check(std::abs(boosts->SuccessRate(Soul) - 15) < 0.01f, Format("oran %5 × 3 = %{0}", boosts->SuccessRate(Soul)));
        // 50 × 1.15 is 57.5, and the fraction is cut off, not rounded, giving 57. With the switch
        // off, the rate stays at 50.
        const int32_t boosted = ZelkSuccessBoost::SwitchOn(Soul) ? 57 : 50;
        Check(ZelkSuccessBoost::Boost(Soul, 50) == boosted,
              Format("gösterilen oran (int)(50 × 1,15) = {0} (LinsShiSuccessUp {1})", ZelkSuccessBoost::Boost(Soul, 50),
                     int32_t(ZelkSuccessBoost::SwitchOn(Soul))));

        co_await HoverOver(Soul, 0);
        // The remaining time is read together with the tip, so both refer to the same moment. One
        // day, two hours and three minutes must show up as the digits 1, 2 and 3.
        const std::string left = Plain(boosts->Entries(Soul).at(0).LeftText()), tip = Tip();
        Check(Base::Contains(tip, Tx(21281)) && Base::Contains(tip, "Ilgaz") && Base::Contains(tip, Tx(21282))
                  && Base::Contains(tip, left) && Base::Contains(tip, Tx(47313)) && Base::Contains(left, "1")
                  && Base::Contains(left, "2") && Base::Contains(left, "3"),
              "ipucu: 21281 + ad, 21282 + 21283 «" + left + "», 47313 — «" + Line(tip) + "»");
        // Tip() removes the markup, so the colours have to be looked up in the raw text.
        const std::string shown = UI::HudTips::TipShown();
        Check(Base::Contains(shown, "#E5EF1C") && Base::Contains(shown, "#FB0808") && Base::Contains(shown, "#EDB05F"),
              "satır renkleri e5ef1c / fb0808 / edb05f");
        co_await Shot("basari_lingshi_ipucu");
    }

    Routine Crystals()
    {
        // Six entries reach both limits: five icons, and a rate of 5 × 5 = 25 percent where a
        // sixth would have made 30.
        co_await Tell(Crystal, ZelkSuccessBoost::InfoAll, Six(21));
        Check(CountOf(Crystal) == 5 && std::abs(boosts->SuccessRate(Crystal) - 25) < 0.01f,
              Format("13269 ALL 6 → en çok 5 simge ({0}), oran üst sınır %{1}", CountOf(Crystal), boosts->SuccessRate(Crystal)));
        // Index 4 is the last icon. With f, e, d and c ahead of it, it belongs to b, whose player
        // is 22 and use time 2.
        co_await HoverOver(Crystal, 4);
        Check(Base::Contains(Tip(), Tx(47314)) && Base::Contains(Tip(), Tx(21281) + " b"),
              "晶石 Icon5 ipucu: 47314 + 5. kayıt (b) — «" + Line(Tip()) + "»");
        co_await Shot("basari_iki_serit");
        // Deletes the very entry being hovered. Four icons remain, not five, so the sixth entry
        // was not waiting in the list; with nothing left at index 4, the tip has to close.
        co_await Forget(Crystal, 22, 2);
        Check(CountOf(Crystal) == 4 && !icons->Hovering() && Tip().empty(),
              Format("13269 DEL → 4 simge, üzerindeki kayıt gitti → ipucu kapandı ({0})", CountOf(Crystal)));

        // Needs the three entries that Souls left behind; the hovered icon then disappears because
        // the whole list is cleared.
        co_await HoverOver(Soul, 1);
        co_await Clear(Soul);
        Check(CountOf(Soul) == 0 && !icons->Hovering() && boosts->SuccessRate(Soul) == 0,
              "13268 CLA → 灵石 simgeleri ve ipucu gitti, oran 0");
        Mark();
        // Being closed is just an announcement: it shows a text, and the four entries must survive
        // it. This overload is not a coroutine, so the wait follows separately.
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
    // Kept as members because Rules and Badge both send them. Short is sent first but must be
    // displayed second.
    const BoostStep::Entry Short{31, Hour + 5 * Minute + Margin, 1700000101, "Gülce"},
        Long{32, 2 * Day + 3 * Hour + 4 * Minute + Margin, 1700000102, "Tomris"};

    Routine Play() override
    {
        co_await Begin("gül simgeleri: W5 başarı simgeleri + modül + HUD");
        co_await Clear(Rose);
        Check(CountOf(Rose) == 0, "13903 CLA → gül simgesi yok");
        const auto picture = icons->IconSpriteOf(int32_t(Rose));
        // HasPicture comes first in the condition, so the name is read just when the sprite
        // exists.
        Check(HasPicture(Rose) && picture->Name == "pic_enounce_rose_icon",
              "gül resmi " + (picture ? picture->Name : "") + " 27×27 doğal boyda");
        const Engine::Vec2 place = PlaceOf(Rose);
        Check(IsAt(place, 10) && Measures(icons->StripRect(int32_t(Rose)), 143, 27),
              Format("gül şeridi 143×27, radar − 5, üst + 10 (ResetPosition RI:66-76) ({0:0.0}, {1:0.0})", place.X, place.Y));
        // The rose strip starts at 10 and is 27 high, so it ends at 37, two units above the
        // LingShi strip at 39.
        Check(Judges::AreClear(Strip(Rose), Strip(Kind::LingShi)), "gül şeridi 灵石 şeridiyle çakışmıyor (y 10 + 27 < 39)");
        co_await Rules();
        co_await Badge();
    }

    Routine Rules()
    {
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        Check(CountOf(Rose) == 2 && boosts->Entries(Rose).at(0).Name == Long.Name,
              Format("13903 ALL 2 → 2 gül simgesi, en uzun önde ({0})", CountOf(Rose)));
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, Six(41));
        Check(CountOf(Rose) == 5, Format("13903 ALL 6 → en çok 5 ({0})", CountOf(Rose)));
        // A full list replaces the previous one. If these two were added to the five, the single
        // icon expected after the deletion below would not come out.
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        co_await HoverOver(Rose, 0);
        const std::string tip = Tip(), left = Plain(boosts->Entries(Rose).at(0).LeftText());
        Check(Base::Contains(tip, Tx(21281)) && Base::Contains(tip, Long.Name) && Base::Contains(tip, Tx(21282))
                  && Base::Contains(tip, left) && Base::Contains(tip, Tx(21284)) && Base::Contains(tip, Tx(21285)),
              "gül ipucu: 21281 + ad, 21282 + 21283 «" + left + "», 21284 + 21285 — «" + Line(tip) + "»");
        // Roses use their own colours for the first and last lines of the tip and share the red
        // with the other strips, so the raw text is checked here too.
        const std::string shown = UI::HudTips::TipShown();
        Check(Base::Contains(shown, "#EFBA00") && Base::Contains(shown, "#FB0808") && Base::Contains(shown, "#EBA029"),
              "satır renkleri efba00 / fb0808 / eba029");
        co_await Shot("gul_simge_ipucu");

        // Removing the first entry moves Short up to index 0 under the unmoved pointer, so the tip
        // stays open and changes its content. In Crystals the hovered place itself disappeared.
        co_await Forget(Rose, Long.Player, int32_t(Long.UseTime));
        Check(CountOf(Rose) == 1 && icons->Hovering() && Base::Contains(Tip(), Short.Name) && !Base::Contains(Tip(), Long.Name),
              Format("13903 DEL {0} → 1 simge, ipucu aynı yerde yeni kayıtla ({1}) ({2})", Long.Name, Short.Name, CountOf(Rose)));
        co_await Clear(Rose);
        Check(CountOf(Rose) == 0 && !icons->Hovering(), "13903 CLA → üzerindeki kayıt yok → ipucu kapandı");
        // Leaves a single entry, both for the picture and to show that the closing message does
        // not remove it.
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short});
        co_await Shot("gul_simge");
        Mark();
        Tell(Rose, ZelkSuccessBoost::InfoClosed);
        co_await Frames(1);
        Check(Told("25289:I.GUL.KAPALI") && CountOf(Rose) == 1, "13903 CLOSED → yalnız 25289, liste aynı");
        co_await Clear(Rose);
        Check(CountOf(Rose) == 0, "13903 CLA → boş");
    }

    /// The VIP badge stands beside the roses, or gives way on a narrow screen.
    Routine Badge()
    {
        co_await Tell(Rose, ZelkSuccessBoost::InfoAll, {Short, Long});
        const auto vip = ZelkW5BoostIcons::VipRect();
        Check(bool(vip), "VIP rozeti var");
        if (!vip)
            co_return;
        // Remembers whether the badge was visible, since the checks below switch it on. The
        // reference is held by value and tested again, as the clean-up runs later.
        undo.Later([vip, was = vip->MyNode().ActiveSelf()] {
            if (vip)
                vip->MyNode().SetActive(was);
        });
        vip->MyNode().SetActive(true);
        // The badge takes up its place beside the roses once it is visible, hence a refresh and
        // two frames before measuring.
        icons->Refresh();
        co_await Frames(2);
        std::vector<std::string> clashes = RadarPartsUnder(Judges::ScreenRect(vip));
        const std::vector<std::string> strips = StripsUnder(Judges::ScreenRect(vip));
        clashes.insert(clashes.end(), strips.begin(), strips.end());
        // The ratio decides which layout to expect: 16:9 is about 1.78 and has room beside the
        // roses, while 4:3 is about 1.33 and 5:4 is 1.25, where the badge may use its fallback
        // place.
        if (float(width) / float(height) >= 1.55f) {
            const auto radar = hud->RadarRect();
            const float pixels = Judges::ScreenRect(radar).Width / radar->Width();
            const Engine::Rect badge = Judges::ScreenRect(vip);
            // Both right edges are compared, so the distance covers the strip's full width and the
            // gap: 143 + 5 = 148 units to the left, at the same height.
            const float left = (badge.Right() - Strip(Rose).Right()) / pixels, up = (badge.Top() - Strip(Rose).Top()) / pixels;
            Check(clashes.empty() && std::abs(left + 148) < 0.5f && std::abs(up) < 0.5f,
                  Format("VIP rozeti gül satırında, gül şeridinin (143 px) 5 px solunda; hiçbir şeritle / radarla çakışmıyor "
                         "({0:0.0})",
                         left)
                      + Judges::Named(clashes));
        } else {
            Check(clashes.empty(),
                  Format("VIP rozeti dar ekranda yedek yerde; hiçbir şeritle / radarla çakışmıyor ({0}×{1})", width, height)
                      + Judges::Named(clashes));
        }
        co_await Shot("gul_vip");
        // The same badge is tried at three fixed sizes, so both narrow and wide layouts are
        // covered whatever window the test runs in.
        co_await OnScreen("4:3", 1440, 1080, vip);
        co_await OnScreen("5:4", 1350, 1080, vip);
        co_await OnScreen("16:9", 1920, 1080, vip);
    }

    // Names the strips that an area overlaps, so a failed check can say which one is in the way.
    std::vector<std::string> StripsUnder(const Engine::Rect& area) const
    {
        std::vector<std::string> covered;
        for (const auto& [kind, name] : {std::pair(Rose, "gül"), {Kind::LingShi, "LingShi"}, {Kind::JingShi, "JingShi"}})
            if (!Judges::AreClear(area, Strip(kind)))
                covered.push_back(name);
        return covered;
    }

    Routine OnScreen(std::string name, int32_t across, int32_t high, Engine::Ref<Engine::Ui::Box> vip)
    {
        constexpr int32_t layouting = 6;
        Restores size;
        // Points the camera at a texture of the wanted size, which gives the layout another screen
        // without resizing the window. The change is held in a local Restores, so it belongs to
        // this call and not to the whole step.
        size.Set(client->cam->Target, std::make_shared<Engine::RenderTexture>(across, high, 24, 4));
        co_await Frames(layouting);
        vip->MyNode().SetActive(true);
        // The place is chosen first and the icons refreshed after it; the canvases are then
        // updated at once, so the rectangles read below are current.
        icons->PlaceVip();
        icons->Refresh();
        Engine::Ui::Canvas::UpdateAll();
        const Engine::Rect badge = Judges::ScreenRect(vip), target = Judges::ScreenRect(hud->TargetRect());
        // A target frame without width is not displayed and cannot be in the way. The last
        // condition keeps the badge from sliding off the left edge.
        Check(StripsUnder(badge).empty() && (target.Width <= 0 || Judges::AreClear(badge, target)) && badge.X >= 0,
              Format("{0} ({1}×{2}): VIP rozeti {3} x {4:0}-{5:0}, hedef çerçevesi x {6:0}-{7:0} — çakışma yok", name, across,
                     high, icons->VipFallback ? "şeritlerin altında (yedek yer)" : "gül satırında", badge.X, badge.Right(),
                     target.X, target.Right()));
        // Ends after the check, so a batch run still tests the layout and leaves out just the
        // picture.
        if (Engine::Application::IsBatch())
            co_return;
        co_await DrawnFrame();
        // Colons are not allowed in Windows file names, so "4:3" ends up as gul_vip_43.png.
        const std::string path = ShotPath("gul_vip_" + Base::Replace(name, ":", "") + ".png");
        // Reads the picture through the camera, because this layout is drawn into the texture and
        // not into the window.
        Base::Files::Write(path, Pixels::SeenBy(*client->cam).Png(false));
        AddShot(path);
    }
};

// A static object as for Success: it hands the class, which is local to this source file, to
// TezgahStep at program start.
const TezgahStep::Entry<Roses> roses(18, "gul");

}

}
