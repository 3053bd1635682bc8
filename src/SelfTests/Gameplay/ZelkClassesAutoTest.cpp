/*
 * Runs the test over the professions named on the command line and gathers the results. Steps
 * finds the objects it needs, pairs each profession with a seat, hands it to TryClass and finally
 * lets ContactSheet join the pictures; Conclude adds the records and event lists to the report.
 * TryClass treats fails, _sheet and _classes as one set, restoring all three when the connection
 * is lost. EnterSlot returns to its caller only after waiting for both the world and a new skill
 * list.
 */
#include "SelfTests/Gameplay/ZelkClassesAutoTest.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Picture.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Fx/ZelkCombatFx.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkClassCatalog;
namespace Application = Engine::Application;

namespace {

const Scenario::Entry<ZelkClassesAutoTest> classesAutoTest({.Switch = "-zelkClassesTest",
                                                            .Tag = "[ZELK-P15]",
                                                            .Report = "nuvar_meslekler_sonuc.json",
                                                            .LogsInItself = true,
                                                            .MostSeconds = 2400});

int32_t Profession(std::string_view text)
{
    if (const auto number = Base::ParseInt(Base::Trim(text)))
        return *number;
    // Throws instead of falling back to 0, because 0 is itself a profession in the default list.
    throw Base::ArgumentError(Format("'{0}': meslek numarası bekleniyordu", text));
}

/// Stretched to the cell, each of whose pixels is the mean of those that fall into it.
void Paste(const Engine::Picture& picture, Engine::Picture& sheet, int left, int bottom, int width, int height)
{
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Source columns that fall into cell column x: a picture 960 wide in a cell of 480
            // gives 20 and 21 for x = 10. For a picture smaller than the cell the range could be
            // empty; max keeps one pixel in it, so count below is never 0.
            const int x0 = x * picture.Width / width, x1 = std::max(x0 + 1, (x + 1) * picture.Width / width);
            const int y0 = y * picture.Height / height, y1 = std::max(y0 + 1, (y + 1) * picture.Height / height);
            int red = 0, green = 0, blue = 0;
            for (int v = y0; v < y1; v++)
                for (int u = x0; u < x1; u++) {
                    const Engine::Pixel pixel = picture.At(u, v);
                    red += pixel.R, green += pixel.G, blue += pixel.B;
                }
            const int count = (x1 - x0) * (y1 - y0);
            sheet.At(left + x, bottom + y) = {uint8_t(red / count), uint8_t(green / count), uint8_t(blue / count), 255};
        }
}

}

Routine ZelkClassesAutoTest::Steps()
{
    skills = Engine::FindAny<Skills::ZelkSkills>();
    fx = Engine::FindAny<Skills::ZelkSkillFx>();
    inventory = Engine::FindAny<Items::ZelkInventory>();
    combatFx = Engine::FindAny<Fx::ZelkCombatFx>();
    preview = Engine::FindAny<Game::ZelkCharacterPreview>();
    if (preview) {
        preview->autoFromLoginUi = preview->showOverlay = false;
        preview->spin = 0;
    }

    const std::string wanted = Application::Argument("-zelkClasses", "12,2,5,0,9");
    std::vector<int32_t> professions, playable;
    for (const std::string_view item : Base::Split(wanted, ','))
        professions.push_back(Profession(item));
    for (const auto* const known : ZelkClassCatalog::Playable())
        playable.push_back(known->profession);
    const std::map<int32_t, Seat> seats = Seats();
    const auto* const catalog = ZelkClassCatalog::Instance();
    Step(Format("meslek kataloğu: {0} meslek; oynanabilir [{1}]; test [{2}]", catalog ? catalog->entries.size() : 0,
                List(playable, ","), List(professions, ",")));

    for (const int32_t profession : professions) {
        // A profession without a seat is a failure of its own and does not keep the others from
        // being played.
        if (seats.contains(profession))
            co_await TryClass(profession, seats.at(profession));
        else
            Fail(Format("meslek {0}: hesap verilmedi", profession));
    }
    ContactSheet();
}

std::map<int32_t, Scenario::Seat> ZelkClassesAutoTest::Seats()
{
    // By default professions 12 and 2 share Accounts[1], 5 and 0 share Accounts[2], and 9 uses
    // Accounts[0]; the number after the colon tells apart those on the same account.
    const std::string table = Application::Argument(
        "-zelkAccounts", Format("12={1}:0,2={1}:1,5={2}:0,0={2}:1,9={0}:0", Accounts[0], Accounts[1], Accounts[2]));
    std::map<int32_t, Seat> seats;
    for (const std::string_view row : Base::Split(table, ',')) {
        const size_t equals = row.find('=');
        // A profession listed twice keeps its last seat.
        seats[Profession(row.substr(0, equals))] = Seat::Parse(row.substr(equals + 1));
    }
    return seats;
}

/// A lost connection is not the profession's fault: what it has caused is taken back, and there is one more try.
Routine ZelkClassesAutoTest::TryClass(int32_t profession, Seat seat)
{
    constexpr int32_t mostAttempts = 2;
    for (int32_t attempt = 1; attempt <= mostAttempts; attempt++) {
        // Sizes are enough to cut off later what an attempt appends to these two lists; the JSON
        // records are kept as a copy.
        const size_t failures = fails.size(), rows = _sheet.size();
        Base::Json::Array records = _classes.Items();
        co_await Guarded(RunClass(profession, seat));
        // Only a lost connection is worth another attempt. Any other error is reported once and
        // ends this profession.
        if (!partEnd.Lost) {
            if (!partEnd.Error.empty())
                Fail("istisna: " + partEnd.Error);
            co_return;
        }
        Warn(Format("meslek {0}: bağlantı koptu ({1}) → yeniden deneme {2}", profession, client->PhaseDetail, attempt));
        // With 3 failures before the attempt and 5 after it, 3 remain, and a retry cannot leave a
        // second row for the same profession. This also runs after the last attempt, so a
        // profession that lost its connection each time ends with the single failure below.
        fails.resize(failures);
        _sheet.resize(rows);
        _classes = Base::Json::MakeArray(std::move(records));
        Disconnect();
        co_await Seconds(15);
    }
    Fail(Format("meslek {0}: bağlantı her denemede koptu, sınanamadı", profession));
}

Routine ZelkClassesAutoTest::Logout()
{
    // Leaving to the menu makes sense only from within the world, but the connection is closed
    // from any phase.
    if (client->Phase == Net::NetPhase::InWorld)
        co_await LeaveToMenu(15, Soft);
    Disconnect();
    co_await Seconds(1.5);
}

Routine ZelkClassesAutoTest::EnterSlot(int32_t slot)
{
    // Noted before entering, since ListReceived may still be true from an earlier stay; only a
    // higher count proves that a list came for this entry.
    const int32_t lists = skills->ListsReceived;
    client->EnterGame(slot);
    co_await WaitFor([this] { return InWorld(); }, 120, Format("oyuna giriş (yuva {0})", slot));
    co_await WaitFor([&] { return skills->ListsReceived > lists && skills->ListReceived; }, 15, "13360 beceri listesi");
    co_await Seconds(1);
}

void ZelkClassesAutoTest::ContactSheet()
{
    // sheetWidth follows from the rest: 240 + 3 × 480 = 1680, plus five gaps of 6, is 1710. A
    // change to a width, the gap or the columns must be carried over to it.
    constexpr int widths[Columns] = {240, 480, 480, 480}, height = 300, gap = 6, sheetWidth = 1710;
    if (_sheet.empty() || Application::IsBatch())
        return;
    Engine::Picture sheet(sheetWidth, (height + gap) * int(_sheet.size()) + gap, {24, 20, 16, 255});
    std::vector<int32_t> order;
    for (const Row& row : _sheet) {
        order.push_back(row.Profession);
        // Counted from the lower edge, so the first profession gets the top row: two rows make a
        // height of 618, and they start at 312 and 6.
        const int bottom = sheet.Height - (height + gap) * int(order.size());
        // left moves on even when a picture is missing, so that cell keeps the background and the
        // later columns stay in line.
        for (int column = 0, left = gap; column < Columns; left += widths[column++] + gap)
            if (const std::string& path = row.Pictures[size_t(column)]; Base::Files::Exists(path))
                Paste(Engine::Picture::Decode(Base::Files::Read(path), path), sheet, left, bottom, widths[column], height);
    }
    const std::string path = ShotPath("meslekler_kontak.png");
    Base::Files::Write(path, sheet.Png(false));
    AddShot(path);
    Step(Format("kontak sayfası ({0} meslek × önizleme/model/beceri/ekipman; sıra {1}): {2}", _sheet.size(), List(order, ","),
                path));
}

void ZelkClassesAutoTest::Conclude()
{
    AddJson("classes", _classes);
    AddLines("skillEvents", skills->Events);
    AddLines("fxEvents", fx->Events);
}

}
