#pragma once

#include "Game/Modules/ZelkScreenMsgs.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// Two bands near the top of the screen, across which the server's announcements run from right to left, one after another.
class ZelkW5PublicBand : public ZelkW5Feature<ZelkW5PublicBand> {
public:
    static constexpr float PxPerSecond = 50, Gap = 2, FontPx = 14.666667f;
    static constexpr Color TextColor{0.8157f, 0.8078f, 0.7294f, 0.9961f}, CueColor{1, 1, 1, 1};

    class Scroller {
    public:
        static constexpr size_t MaxQueued = 100;    // more would run for an hour: they are dropped

        Ref<Box> Band;
        Ref<UI::Label> Label;
        float labelW = 0;
        int32_t Played = 0;

        void Add(std::string_view text);    // a text of the game, with its codes
        void Step(float dt);
        void SetWidth(float width);
        bool Shown() const;
        std::optional<std::string> Current() const;
        size_t Queued() const { return _queue.size(); }    // with the one that runs
        float TextX() const { return _x; }
        float TextWidth() const { return _textW; }

    private:
        void Begin();
        void Finish();
        void DropFirst();

        std::deque<std::string> _queue;
        bool _rendering = false;
        float _x = 0, _textW = 0;
        double _clock = 0, _finishedAt = -999;
    };
    Scroller Ad, Activity;

    ZelkW5PublicBand();
    static bool TryAdd(std::string_view text);
    static bool TryRoute(std::string_view text, std::string_view key);    // whether it takes a notice
    void Step(float dt);

    // Of the first band.
    bool Shown() const { return Ad.Shown(); }
    std::optional<std::string> Current() const { return Ad.Current(); }
    size_t Queued() const { return Ad.Queued(); }
    float TextX() const { return Ad.TextX(); }
    float TextWidth() const { return Ad.TextWidth(); }
    Ref<Box> Band() const { return Ad.Band; }
    Ref<UI::Label> Label() const { return Ad.Label; }
    int32_t Played() const { return Ad.Played; }

    void Build() override;
    void Update() override;

private:
    void Announce(std::string_view text);
    void StandBesideMenu();
    void OnPublicMessage(Game::ZelkScreenMsgs::PublicKind kind, const std::string& text, uint16_t value);

    ZelkW5Follower<Game::ZelkScreenMsgs> _messages;
};

}
