/*
 * Checks what the dialog window shows for people without a portrait of their own, and that the
 * portraits promised by the map can be loaded. MapCases picks sample people out of `people`, gives
 * the test NPC their data with As, sends a page and judges whether a bust or a silhouette appears;
 * it ends with the check of the portrait files. BustAlbum runs everybody mapped to nothing through
 * the window's preview and tiles the drawn portrait wells into one picture. Both need `people` and
 * the window references filled in beforehand, and MapCases also needs the test NPC.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Base/Files.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcViewer.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Picture;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5NpcViewer;
namespace Portraits = UI::ZelkW5NpcPortre;

namespace {

// The slack absorbs rounding: a crop that ends at 1.0005 still passes, one that ends at 1.01 does
// not.
bool IsWhole(const Rect& crop)
{
    return crop.X >= -0.001f && crop.Y >= -0.001f && crop.Right() <= 1.001f && crop.Top() <= 1.001f;
}
std::string ShareText(const Rect& share)
{
    return Format("{0:0.00},{1:0.00} {2:0.00}×{3:0.00}", share.X, share.Y, share.Width, share.Height);
}

}

Routine ZelkW5DiyalogTest::MapCases()
{
    const Net::DialogPageEvent page = Page(1035, 0, 0, {1308});
    std::vector<Person> empty;
    Person withBust, without, unmapped;
    for (const Person& person : people) {
        // TryMap has three outcomes: no value when the map lacks the person, 0 when his row is
        // empty, otherwise a portrait id. The first and the second are separate cases here.
        const auto mapped = Portraits::TryMap(person.Id);
        if (mapped && *mapped == 0)
            empty.push_back(person);
        const bool isOther = !bust || (person.Id != bust.Id && person.Art != bust.Art);
        // A missing row does not yet rule out a portrait, so Load must find none either; the check
        // on this person further down demands that no portrait is shown.
        if (!unmapped && person.HasBust && !person.Name.empty() && !mapped && !Portraits::Load(person.Id) && isOther)
            unmapped = person;
    }
    // The first named person with a bust becomes withBust; `without` may well have a bust too.
    // From A and B, both with busts, A goes to the first and B to the second, which works because
    // As(without, false) takes the model away.
    for (const Person& person : empty) {
        if (!withBust && person.HasBust && !person.Name.empty())
            withBust = person;
        else if (!without && !person.Name.empty())
            without = person;
    }
    // One person can serve both cases, again because the second is played with hasModel off. If
    // nobody was found, both stay empty and are passed over.
    if (!without)
        without = withBust;
    Step(Format("eşleme: {0} satır, boş {1} (büstlü {2}), tabloda olmayan büstlü NPC {3}", Portraits::MapRows(), empty.size(),
                std::ranges::count_if(empty, &Person::HasBust),
                unmapped ? Format("{0} {1}", unmapped.Id, unmapped.Name) : "yok"));

    const auto& viewer = ui->Viewer;
    if (withBust) {
        As(withBust, true);
        co_await Send(page, 20);
        Check(!ui->PortraitShown() && viewer->Shown() && viewer->WholeFigure && IsWhole(viewer->PortraitUv),
              Format("eşlemesi boş (obje / hayvan), büstü var: {0} «{1}» → bütün figür 3B büst (kırpım {2}, figür %{3:0})",
                     withBust.Id, withBust.Name, ShareText(viewer->PortraitUv), viewer->FigureShare * 100));
        co_await Look("modern_esleme_bos_bust");
    } else {
        Skip("eşlemesi boş, büstü olan NPC", "tabloda yok");
    }
    if (without) {
        As(without, false);
        co_await Send(page, 6);
        Check(!ui->PortraitShown() && !viewer->Shown() && ui->SilhouetteShown() && !Base::IsBlank(ui->NameText()),
              Format("eşlemesi boş, büst yok: {0} «{1}» → siluet, ad «{2}»", without.Id, without.Name, ui->NameText()));
        co_await Look("modern_esleme_bos");
    }
    if (const Person fixed = Who(16011)) {
        As(fixed, true);
        // Follows the silhouette case, so the window has to find its way back from there to a
        // mapped portrait.
        co_await Send(page, 4);
        PortraitCheck(Format("{0}", Portraits::PortraitId(fixed.Id)), Format("{0} «{1}»", fixed.Id, fixed.Name));
    }
    // A map without rows has no empty row to try, so that passes; otherwise somebody must have
    // been found.
    Check(Portraits::MapRows() == 0 || withBust || without, "eşlemede boş satır vakası denendi");
    if (unmapped) {
        As(unmapped, true);
        co_await Send(page, 20);
        const float share = viewer->FigureShare;
        // Either look is right, but a silhouette has to be justified by a figure share below the
        // minimum. A share of 0 does not count as a reason.
        Check(!ui->PortraitShown()
                  && (viewer->Shown() || (ui->SilhouetteShown() && share > 0 && share < ZelkW5NpcViewer::MinFigureShare)),
              Format("eşlemede olmayan excel {0} «{1}» → {2} (figür %{3:0}; %{4:0} altı siluet)", unmapped.Id, unmapped.Name,
                     viewer->Shown() ? "3B büst" : "siluet", share * 100, ZelkW5NpcViewer::MinFigureShare * 100));
    } else {
        Skip("eşlemede olmayan büstlü NPC", "tabloda yok");
    }
    CheckPortraitFiles();
}

/// Whoever the map gives a portrait has one.
void ZelkW5DiyalogTest::CheckPortraitFiles()
{
    constexpr size_t most = 10;    // for the report
    // A set, because people may share a portrait: each file is loaded once, and the report counts
    // portraits rather than people.
    std::set<uint32_t> promised;
    for (const Person& person : people)
        if (const auto portrait = Portraits::TryMap(person.Id); portrait && *portrait != 0)
            promised.insert(*portrait);
    if (promised.empty())
        return Skip("portre dosyaları", "eşleme kimseye portre vermiyor");
    std::vector<std::string> missing;
    for (const uint32_t id : promised)
        if (!Engine::Assets::Load<Engine::Texture>(Format("{0}{1}", Portraits::Dir, id)))
            missing.push_back(Format("{0}", id));
    // Can shorten the list but not empty it: 25 names become 10, 3 stay 3, so the check below
    // still sees whether something was missing.
    missing.resize(std::min(most, missing.size()));
    Check(missing.empty(),
          Format("eşlemedeki {0} portre dosyasının hepsi var", promised.size()) + Judges::Named("eksik", missing));
}

// ---- how everybody without a portrait looks, in one picture

Routine ZelkW5DiyalogTest::BustAlbum()
{
    constexpr int columns = 8;
    std::vector<Person> shown = people;
    // An optional without a value also differs from 0, so people whom the map lacks are dropped
    // along with those who have a portrait.
    std::erase_if(shown, [](const Person& person) { return Portraits::TryMap(person.Id) != 0u; });
    Step(Format("albüm: eşlemesi boş {0} NPC (büstlü {1})", shown.size(), std::ranges::count_if(shown, &Person::HasBust)));
    if (shown.empty() || Engine::Application::IsBatch())
        co_return Skip("albüm", shown.empty() ? "eşlemesi boş NPC yok" : "çizim kapalı");
    dw->ShowPreview("Albüm", "    -", {"-"}, false);
    co_await Seconds(0.4);
    Picture album;
    int cellWidth = 0, cellHeight = 0, silhouettes = 0, seen = 0;
    for (int i = 0; i < std::ssize(shown); i++) {
        const Person person = shown[size_t(i)];
        ui->PreviewNpc(person.Id, person.Art, person.HasBust);
        co_await Frames(20);
        co_await DrawnFrame();
        const Rect well = Judges::ScreenRect(ui->PortraitWell);
        // The first well fixes the cell size for the whole album. The row count is rounded up: 17
        // people in 8 columns give (17 + 7) / 8 = 3 rows.
        if (album.Empty()) {
            cellWidth = int(std::nearbyint(well.Width));
            cellHeight = int(std::nearbyint(well.Height));
            album = Picture(cellWidth * columns, cellHeight * ((int(shown.size()) + columns - 1) / columns));
        }
        const Picture cell =
            Pixels::SeenBy(*client->cam).Part(int(std::nearbyint(well.X)), int(std::nearbyint(well.Y)), cellWidth, cellHeight);
        // A cell in one single colour counts as not drawn. The check at the end wants as many seen
        // cells as people.
        seen += std::ranges::any_of(cell.Pixels, [&](const auto& pixel) { return pixel != cell.Pixels.front(); });
        // Rows are filled from the top while y counts from the bottom. With 3 rows of 100 pixels,
        // i = 9 lands in column 1 with bottom = 300 - 200 = 100.
        const int left = cellWidth * (i % columns), bottom = album.Height - cellHeight * (i / columns + 1);
        for (int y = 0; y < cellHeight; y++)
            for (int x = 0; x < cellWidth; x++)
                album.At(left + x, bottom + y) = cell.At(x, y);

        const auto& viewer = ui->Viewer;
        const char* const kind = ui->PortraitShown() ? "portre" : viewer->Shown() ? "büst" : "siluet";
        silhouettes += !ui->PortraitShown() && !viewer->Shown();
        if (viewer->Shown() && !IsWhole(viewer->PortraitUv))
            Fail(Format("albüm {0}: kırpım hedefin dışına taşıyor {1}", person.Id, ShareText(viewer->PortraitUv)));
        Step(Format("albüm [{0},{1}] {2} «{3}» model {4}: {5}, figür %{6:0}, kırpım {7}", i / columns, i % columns, person.Id,
                    person.Name, person.Art, kind, viewer->FigureShare * 100, ShareText(viewer->PortraitUv)));
    }
    const std::string file = ShotPath("ui_diyalog_bust_album_" + sizeTag + ".png");
    Base::Files::Write(file, album.Png(false));
    AddShot(file);
    Step("albüm: " + file);
    Check(seen == std::ssize(shown), Format("albüm: {0} NPC, siluete düşen {1}", seen, silhouettes));
}

}
