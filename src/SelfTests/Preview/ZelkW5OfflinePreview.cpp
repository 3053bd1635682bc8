#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Net::NetPhase;
using UI::ZelkW5Hud;
using UI::ZelkW5HudBars;
using UI::ZelkW5HudChat;
using UI::ZelkW5HudPlayer;
using UI::ZelkW5LoginUi;
namespace Ui = UI::ZelkW5Ui;

/// All screens from the login to the HUD, without a server: made-up characters, a picture of each screen, and no character that a
/// font lacks. Then the part that the command line names plays in the same world.
class ZelkW5OfflinePreview final : public Scenario {
    Routine Steps() override;
    void Conclude() override;

    static bool WantsPart();
    Routine ShowScreens();
    Routine ShowLogin();
    Routine ShowCharacters();
    Routine ShowCreation();
    Routine ShowLoading();
    Routine ShowFonts();
    Routine ShowHud();
    void TellHud(const ZelkW5Hud& hud);
    Routine ShowPotionMarks();
    Routine ShowStarSoul();
    Engine::Ref<Box> FontProbe();

    static OfflineWorld World();
    Engine::Ref<ZelkW5LoginUi> _ui;
};

namespace {

constexpr const char* NewName = "ÇağrıGümüş";

const Scenario::Entry<ZelkW5OfflinePreview> w5OfflinePreview({.Switch = "-zelkW5Offline",
                                                              .Tag = "[W5-OFF]",
                                                              .Kind = ScenarioKind::Offline,
                                                              .Form = ReportForm::Lines,
                                                              .Files = "ui_w5off_",
                                                              .FilesNameLanguage = true,
                                                              .LogsInItself = true,
                                                              .CountsGlyphs = true});

/// With media there are films, which take a moment to begin.
double Pause(double withMedia, double without) { return UI::ZelkW5Media::Available() ? withMedia : without; }

}

OfflineWorld ZelkW5OfflinePreview::World()
{
    const auto& self = PreviewWorld::Fake[0];
    OfflineWorld world{.Scene = IntArg("-zelkOfflineMap", 1),
                       .Name = self.Name,
                       .Profession = self.Profession,
                       .Level = self.Level,
                       .ExpFraction = 0.4237f,
                       .Detail = "çevrimdışı önizleme"};
    const std::string named = Engine::Application::Argument("-zelkOfflinePos");
    const auto place = Base::Split(named, ',');
    if (place.size() == 2)
        if (const auto x = Base::ParseFloat(place[0]), z = Base::ParseFloat(place[1]); x && z)
            world.Place = {*x, *z};
    return world;
}

Routine ZelkW5OfflinePreview::Steps()
{
    co_await Await([this] { return client->ui && client->ui->Login; }, 10);
    _ui = client->ui ? client->ui->Login->MyNode().Find<ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Fail("W5 giriş arayüzü yok (-zelkLegacyUi?)");
    Step(Format("dil {0}, {1}x{2}, medya {3}", UI::ZelkUiText::Language(), width, height,
                UI::ZelkW5Media::Available() ? UI::ZelkW5Media::Root() : "yok"));
    if (!WantsPart())
        co_await ShowScreens();
    co_await EnterOffline(World());
    Step(Format("harita: {0} (yüklendi {1})", client->MapName, client->MapLoaded));
    if (!client->ui->MainHud)
        co_return Fail("eski HUD yok (HUD şablonları eksik olabilir)");
    co_await ShowHud();
    co_await PlayAsked();
}

/// Parts play in the world, and need none of the screens before it.
bool ZelkW5OfflinePreview::WantsPart() { return std::ranges::count_if(Switches(), &Engine::Application::HasArgument) > 1; }

Routine ZelkW5OfflinePreview::ShowScreens()
{
    co_await Seconds(Pause(4.5, 0.5));
    co_await ShowLogin();
    co_await ShowCharacters();
    co_await ShowCreation();
    co_await ShowLoading();
    co_await ShowFonts();
}

/// A missing glyph alone has a code of its own.
void ZelkW5OfflinePreview::Conclude()
{
    if (fails.empty() && missingGlyphs > 0)
        failCode = 3;
}

// ---- before the world

Routine ZelkW5OfflinePreview::ShowLogin()
{
    if (const auto& user = _ui->UserField())
        user->SetText("deneme");
    co_await Shot("giris");

    Inject(Net::PhaseEvent{.Phase = NetPhase::Failed,
                           .Detail = "çevrimdışı önizleme: LS reddetti (1001)",
                           .Fail = Net::NetFail::LsReject,
                           .Code = 1001});
    co_await Seconds(0.6);
    Check(_ui->ModalShown() && !_ui->ModalText().empty(), "giriş reddi: '" + _ui->ModalText() + "'");
    co_await Shot("giris_hata");
    _ui->TestCloseModal();
}

Routine ZelkW5OfflinePreview::ShowCharacters()
{
    Inject(Net::PhaseEvent{.Phase = NetPhase::CharSelect, .Detail = "çevrimdışı önizleme"});
    Inject(PreviewWorld::ListOf(PreviewWorld::Fake));
    _ui->Show(ZelkW5LoginUi::Screen::Select);
    _ui->Select(0);
    co_await Seconds(Pause(3.5, 1.5));
    Check(_ui->UnitCount() == int32_t(std::size(PreviewWorld::Fake)) && _ui->UnitName(0) == PreviewWorld::Fake[0].Name,
          Format("karakter listesi: {0}", _ui->UnitCount()));
    co_await Shot("secim");
}

Routine ZelkW5OfflinePreview::ShowCreation()
{
    _ui->Show(ZelkW5LoginUi::Screen::Create);
    _ui->PickClass(12);
    co_await NextFrame();
    if (const auto box = _ui->NameInputRect())
        if (const auto name = box->MyNode().FindBelow<Engine::Ui::InputField>())
            name->SetText(NewName);
    co_await Seconds(Pause(3, 1.5));
    co_await Shot("olustur");
}

Routine ZelkW5OfflinePreview::ShowLoading()
{
    _ui->PreviewLoading(0.42f);
    co_await Seconds(1.5);
    Check(_ui->LoadingShown(), "yükleme ekranı");
    co_await Shot("yukleme");
    _ui->PreviewLoading(-1);
}

// ---- the fonts, in one picture

Routine ZelkW5OfflinePreview::ShowFonts()
{
    const auto panel = FontProbe();
    co_await Shot("fontzinciri");
    if (panel)
        panel->MyNode().Destroy();
}

Engine::Ref<Box> ZelkW5OfflinePreview::FontProbe()
{
    using Engine::Ui::Font;
    const auto canvas = _ui->MyNode().FindAbove<Engine::Ui::Canvas>();
    const auto root = canvas ? canvas->Root() : _ui->MyNode().FindBelow<Engine::Ui::Canvas>();
    if (!root)
        return {};
    const auto panel = Ui::Stretch("FontProbe", &root->Box());
    Ui::Img(panel, {0.05f, 0.04f, 0.03f, 0.92f});

    std::string chinese;
    constexpr char32_t first = 0x4E00, last = 0x9FFF;
    constexpr size_t wanted = 8;
    for (char32_t letter = first; letter <= last && Base::Utf16Length(chinese) < wanted; letter++)
        if (Font::Default()->Has(letter))
            Base::AppendUtf8(chinese, letter);
    const std::string sample =
        "Türkçe ÇĞİÖŞÜ çğıöşü · Latin ÀÉÎÕÑ ÄÖÜß ąęłńśźż čřšž őű · Кириллица Привет мир Ёж · CJK " + chinese;

    float y = 60;
    const auto line = [&](std::string_view text, float size, const Engine::Color& color, const std::shared_ptr<Font>& font) {
        const auto label = Ui::Text(Ui::TopStrip("Satir", panel, 50, 50, y, size * 1.6f), text, size, color);
        label->SetFont(font);
        return label;
    };
    const struct {
        const char* Label;
        std::shared_ptr<Font> Font;
        bool IsGold;
    } rows[] = {
        {"W5 gövde", Ui::Th().body, false}, {"W5 başlık + altın stil", Ui::Th().title, true}, {"yedek", Font::Default(), false}};
    for (const auto& row : rows) {
        Check(bool(row.Font), Format("font: {0}", row.Label));
        if (!row.Font)
            continue;
        line(Format("{0} ({1})", row.Label, row.Font->Name()), 18, {0.79f, 0.65f, 0.42f, 1}, row.Font);
        y += 30;
        const auto text = line(sample, 30, {0.95f, 0.9f, 0.8f, 1}, row.Font);
        y += 66;
        if (row.IsGold) {
            const Engine::Color top{1, 0.945f, 0.769f, 1}, bottom{0.788f, 0.541f, 0.18f, 1};
            text->SetColor({1, 1, 1, 1});
            text->SetGradient(Engine::Ui::TextGradient{top, top, bottom, bottom});
            text->SetOutline(0.16f, {0.165f, 0.102f, 0.031f, 1});
        }
        std::vector<std::string> fallbacks;
        for (const auto& fallback : row.Font->Fallbacks)
            fallbacks.push_back(fallback ? fallback->Name() : "null");
        Step(Format("  yoklama: {0}: font {1}, yedekler [{2}]", row.Label, row.Font->Name(), Base::Join(fallbacks, ", ")));
    }
    return panel;
}

// ---- in the world

Routine ZelkW5OfflinePreview::ShowHud()
{
    if (const auto& radar = client->ui->MainHud->RadarView)
        radar->Refresh();
    co_await Await([] { return bool(ZelkW5Hud::Instance); }, 4);
    co_await Seconds(1);
    const auto hud = ZelkW5Hud::Instance;
    const auto chat = ZelkW5HudChat::Instance;
    Check(hud && hud->Shown(), "W5 HUD kuruldu");
    if (hud) {
        TellHud(*hud);
        chat->TestChatSnap();    // no fade is caught half-way
    }
    co_await Shot("hud");
    co_await ShowPotionMarks();
    co_await ShowStarSoul();
}

void ZelkW5OfflinePreview::TellHud(const ZelkW5Hud& hud)
{
    const auto& self = PreviewWorld::Fake[0];
    Check(ZelkW5HudPlayer::Instance->NameText() == self.Name && !ZelkW5HudPlayer::Instance->HpText().empty()
              && !UI::ZelkW5HudRadar::Instance->ZoneText().empty(),
          Format("HUD: ad '{0}', HP '{1}', bölge '{2}', yuva {3}", ZelkW5HudPlayer::Instance->NameText(),
                 ZelkW5HudPlayer::Instance->HpText(), UI::ZelkW5HudRadar::Instance->ZoneText(),
                 ZelkW5HudBars::Instance->SlotsAdopted));
    const bool isOld = UI::ZelkW5HudGlow::Eski();
    const auto [ornaments, glows] = hud.Ornaments();
    Step(Format("HUD süsleri ({0}): süs {1} [{2}], parıltı {3}, parıltı malzemesi {4}", isOld ? "eski" : "modern",
                ornaments.size(), Base::Join(ornaments, " "), glows, UI::ZelkW5HudGlow::MaterialCount()));
    const ZelkW5HudBars::TopLine line = ZelkW5HudBars::Instance->BarTopLine();
    Check(isOld || line.Ok, Format("beceri çubuğunun ışık çizgisi deneyimin üstünde (kenar {0}, deneyim {1}, çizgi {2}), deneyim "
                                   "üstten {3:0.##} ref px, "
                                   "yükseklik {4:0.##}",
                                   line.Glow, line.Strip, line.Light, line.StripTop, line.StripHeight));
    std::vector<std::string> fits;
    for (const auto& fit : UI::ZelkW5HudMenu::Instance->RingFits())
        fits.push_back(Format("{0} {1:0.00} ({2:+0.0;-0.0},{3:+0.0;-0.0}) {4:0}x{5:0}", fit.Name, fit.Fill, fit.Offset.X,
                              fit.Offset.Y, fit.HitSize.X, fit.HitSize.Y));
    Step("halka oturtma: " + Base::Join(fits, " "));
}

Routine ZelkW5OfflinePreview::ShowPotionMarks()
{
    const auto cure = UI::ZelkW5AutoCure::Instance;
    Check(bool(cure), "oto-iksir eşikleri");
    if (!cure)
        co_return;
    cure->SetThreshold(true, 0.3f, false);
    cure->SetThreshold(false, 0.7f, false);
    co_await NextFrame();
    Step(Format("oto-iksir eşiği: HP {0:0.00}, MP {1:0.00}", cure->HpThreshold, cure->MpThreshold));
    co_await Shot("hud_otoiksir");
    cure->SetThreshold(true, UI::ZelkW5AutoCure::DefaultThreshold, false);
    cure->SetThreshold(false, UI::ZelkW5AutoCure::DefaultThreshold, false);
}

Routine ZelkW5OfflinePreview::ShowStarSoul()
{
    undo.Set(client->combat->Level, UI::ZelkStarChartUi::FromLevel);
    co_await Seconds(0.2);
    co_await Shot("hud_yildiz_etkin");
}

}
