#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace Zelk::Engine::Ui {
class Box;
class Button;
}
namespace Zelk::UI {
class ZelkW5Button;
}

namespace Zelk::SelfTests {

/// Whether buttons and tabs are large enough for a finger, clear of each other and inside their window. Sizes are units of the
/// scaled roots, so no screen changes the limits. A scenario calls Scan or Kaydet; with "-zelkW5Olcu" any run of the client is
/// looked at twice a second, and ends with a report.
class ZelkW5OlcuDenetim : public Engine::Component {
public:
    struct Bulgu {
        std::string pencere, yol;
        std::string tur;      // "düğme", "sekme", "çakışma" or "taşma"
        std::string metin;    // what the player reads on it
        Engine::Vec2 boy;     // its size, or that of the overlap or of what sticks out

        std::string ToString() const;
    };
    using Node = Engine::Node;
    using Box = Engine::Ui::Box;

    static std::vector<Bulgu> Scan(const Engine::Ref<Node>& root = {});    // unset: the whole scene
    static std::vector<Bulgu> Kaydet(const Engine::Ref<Node>& root);       // and tells the audit, if one runs

    static bool Requested();
    static void Boot();
    void Add(const Bulgu& f);    // of each place the smallest size counts
    void Write();                // once

    void Wake() override;
    void Update() override;
    void Destroyed() override;

private:
    static std::string Caption(const UI::ZelkW5Button& b);
    static void Size(const UI::ZelkW5Button& b, const Engine::Ref<Node>& root, std::vector<Bulgu>& found);
    static void Geometry(const std::vector<Engine::Ref<UI::ZelkW5Button>>& buttons, const Engine::Ref<Node>& root,
                         std::vector<Bulgu>& found);

    static inline Engine::Ref<ZelkW5OlcuDenetim> _inst;
    std::map<std::string, Bulgu> _seen;    // by kind, window and place
    std::set<std::string> _windows;
    double _next = 0;
    int32_t _scans = 0;
    bool _written = false;
};

}
