#pragma once

#include "Server/Core/Character.h"

#include <array>

namespace Server {

class GateLine;

struct Account {
    static constexpr size_t Slots = 6;

    std::string Name;
    std::string PasswordMd5;
    std::array<std::unique_ptr<Character>, Slots> Characters;
    GateLine* Line = nullptr;    // whoever comes next takes its place
};

/// Who may play, and the ways in: by password, or by a launcher's key that is good for one login.
class Accounts {
public:
    Account& Add(const std::string& name, const std::string& passwordMd5);
    Account* Find(std::string_view name);
    Character* FindCharacter(std::string_view name);
    Character* Oldest();    // the first that was made; null without any
    std::string NewLaunchKey(const std::string& account);

    Account* ByPassword(std::string_view name, std::string_view passwordMd5);
    Account* ByLaunchKey(std::string_view name, std::string_view key);

    /// What the login server tells its client and the gate: good for one login there.
    struct Pass {
        uint32_t Token = 0;
        std::string Password;
    };
    Pass Admit(Account& account, bool byKey);
    Account* Redeem(uint32_t token, std::string_view user, std::string_view password);

private:
    struct Admitted {
        Account* Who;
        std::string Password;
    };
    std::map<std::string, std::unique_ptr<Account>, std::less<>> _accounts;
    std::map<std::string, std::string, std::less<>> _launchKeys;    // to the account
    std::map<uint32_t, Admitted> _passes;                           // by token
    uint32_t _lastToken = 1000;
};

}
