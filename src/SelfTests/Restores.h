#pragma once

#include "Engine/Core/Component.h"

#include <functional>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Zelk::SelfTests {

/// What a scenario turns for its checks and has to leave as it was. It is undone backwards at the scenario's end, whatever has
/// ended it, or earlier by Undo:
///
///     undo.Set(ZelkMount::Current, &mine);                     // a static
///     undo.Set(client, &ZelkGameClient::clientRoot, folder);   // a member, as long as its object lives
///     undo.SwitchOff(client->ui->SystemMenu);
///     undo.Setting("ui_ShowPing", true);
///     undo.Later([=] { Mall::Forget(); });
class Restores {
public:
    Restores() = default;
    Restores(const Restores&) = delete;
    Restores& operator=(const Restores&) = delete;
    ~Restores() { Undo(); }

    void Later(std::function<void()> undo) { _undos.push_back(std::move(undo)); }

    template <typename T>
    void Keep(T& variable)    // the scenario may change it at will; it has to outlive this
    {
        Later([&variable, before = variable] { variable = before; });
    }
    template <typename T>
    void Set(T& variable, std::type_identity_t<T> value)
    {
        Keep(variable);
        variable = std::move(value);
    }
    template <typename Owner, typename Base, typename T>
    void Set(const Engine::Ref<Owner>& owner, T Base::* member, std::type_identity_t<T> value)
    {
        Later([owner, member, before = (*owner).*member] {
            if (owner)
                (*owner).*member = before;
        });
        (*owner).*member = std::move(value);
    }
    void SwitchOff(Engine::Ref<Engine::Component> component);
    void Setting(std::string_view key, float value);    // of the player; a switch is 0 or 1

    void Undo();    // a failing one stops no other

private:
    std::vector<std::function<void()>> _undos;
};

}
