#pragma once

#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "UI/Quests/ZelkW5DialogUi.h"

namespace Zelk::Game {
class ZelkLabel;
}

namespace Zelk::SelfTests {

/// Talks with people: the window in both of its looks, the film over the darkened screen, and what else wants the screen or the
/// Escape key meanwhile. With "-zelkCanli" it talks to a real one on a server, with "-zelkJ24BustAlbum" it only photographs how
/// everybody looks in the window.
class ZelkW5DiyalogTest final : public Scenario {
    static constexpr uint32_t FilmText = 1429;

    using Box = Engine::Ui::Box;
    using Label = Engine::Ui::Label;
    using DialogUi = UI::ZelkW5DialogUi;
    using Plate = Engine::Ref<Game::ZelkLabel>;
    template <typename T>
    using Ref = Engine::Ref<T>;

    /// Somebody of the game's table who may be seen in the window.
    struct Person {
        uint32_t Id = 0, Art = 0;
        std::string Name = {};
        bool HasBust = false;
        explicit operator bool() const { return Id != 0; }
    };

    Routine Steps() override;

    // ---- People and pages: ZelkW5DiyalogTest.cpp
    static constexpr uint32_t NpcCrid = 7770001;
    Routine BustModelleri();
    void FindPeople();
    Person Who(uint32_t id) const;    // nobody when the table lacks him
    void MakeTestNpc();
    void As(const Person& person, bool hasModel) const;
    static Net::DialogPageEvent Page(uint32_t reply, int32_t chatType, uint8_t mode, const std::vector<uint32_t>& options);
    static Net::DialogPageEvent QuestPage(int32_t quest);
    Routine Send(Net::DialogPageEvent page, int32_t frames = 0);    // and waits until it is laid out
    Routine End();
    static int32_t Chosen(const Records& since);    // the only answer that was sent; -1: none, or more
    void Inside(const Ref<Box>& panel, const std::string& what);
    std::string Reply() const;
    static bool Scrolls(const Ref<Engine::Ui::ScrollView>& view);
    bool LastRowInView(const Ref<Engine::Ui::ScrollView>& view, const std::vector<DialogUi::Row>& rows) const;
    Routine DragWindow(Vec2 by);
    Routine Leave();    // the pointer, everything

    // ---- The classic window: ZelkW5DiyalogTest.Classic.cpp
    Routine Run();
    Routine ClassicPage();
    void CheckViewer();
    Routine ClassicChoice();
    Routine ClassicLists();
    Routine WideFigures();
    Routine WideFigure(Person person, int32_t number);
    Routine FigureStays(Engine::Rect first, std::string tag);
    void BustClear(const std::string& tag);

    // ---- The modern window: ZelkW5DiyalogTest.Modern.cpp
    Routine RunModern();
    Routine PortraitPage();
    Routine BustPage();
    Routine LateFigure();
    Routine ModernChoice();
    Routine ModernLists();
    Routine Silhouette();
    void PortraitCheck(const std::string& id, const std::string& who);
    bool RowsOk(std::string& why) const;
    void ModernCheck(const std::string& what);

    // ---- Whom the map of portraits leaves out: ZelkW5DiyalogTest.Portraits.cpp
    Routine MapCases();
    void CheckPortraitFiles();
    Routine BustAlbum();

    // ---- Closing, and who gets the Escape key: ZelkW5DiyalogTest.Closing.cpp
    Routine Common();
    Routine WithTheMap();
    Routine WithTheRanks();

    // ---- The film: ZelkW5DiyalogTest.Film.cpp
    Routine FilmOpens();
    Routine WatchFade();
    Routine FilmShown();
    Routine MeasureCurtain();
    static int32_t Plates();
    Routine Measure();    // how bright the screen is now, into `lums`

    // ---- Its pages, boxes over it, and how it ends: ZelkW5DiyalogTest.Pages.cpp
    Routine FilmPages();
    Routine LongOptions();
    Routine BoxesInFilm();
    Routine RowsOfOldPages();
    Routine EscapeFromFilm();
    Routine LongList();
    void FilmListCheck(const std::string& what);
    Routine BoxAfterFilm();
    Routine FirstTalkNewPage();
    Routine LostLine();
    Routine AwaitFilm();
    void ShowServerBox(const char* key) const;

    // ---- On a server: ZelkW5DiyalogTest.Live.cpp
    Routine RunLive();
    Routine LivePage(Npc npc);

    Ref<DialogUi> ui;
    Ref<UI::ZelkDialogWindow> dw;
    Npc npc;
    std::vector<Person> people;                                 // by id
    Person bust;                                                // has a figure, but no portrait
    std::vector<std::pair<Ref<Engine::Node>, float>> before;    // parts of the interface, and how visible they were
    int32_t platesBefore = 0;
    std::vector<float> lums;    // how bright the top edge is, then each band of the screen
    float lumBefore = 0;        // the top edge without a film
    Plate mainPlate, petPlate, midPlate;
};

}
