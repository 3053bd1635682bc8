/*
 * Holds the accounts and the one-time steps of a login. ByPassword or ByLaunchKey finds the
 * account, Admit issues a numbered pass for it, and Redeem later trades that pass for the account.
 * Launch keys and passes are erased when used, so neither works twice.
 */
#include "Server/Core/Accounts.h"

#include "Base/Random.h"
#include "Base/Text.h"

namespace Server {

namespace {
std::string NewSecret() { return Zelk::Base::ToHex(Zelk::Base::Random::SecureBytes(16)); }
}

Account& Accounts::Add(const std::string& name, const std::string& passwordMd5)
{
    std::unique_ptr<Account>& account = _accounts[name];
    // Adding a name that exists replaces its account and destroys the old one with its characters.
    account = std::make_unique<Account>();
    account->Name = name;
    account->PasswordMd5 = passwordMd5;
    return *account;
}

Account* Accounts::Find(std::string_view name)
{
    const auto account = _accounts.find(name);
    return account == _accounts.end() ? nullptr : account->second.get();
}

Character* Accounts::FindCharacter(std::string_view name)
{
    for (const auto& [_, account] : _accounts)
        for (const std::unique_ptr<Character>& character : account->Characters)
            if (character && Zelk::Base::EqualsIgnoreCase(character->Name, name))
                return character.get();
    return nullptr;
}

Character* Accounts::Oldest()
{
    Character* oldest = nullptr;
    for (const auto& [_, account] : _accounts)
        for (const std::unique_ptr<Character>& who : account->Characters)
            if (who && (!oldest || who->GlobalId < oldest->GlobalId))
                oldest = who.get();
    return oldest;
}

std::string Accounts::NewLaunchKey(const std::string& account)
{
    const std::string key = NewSecret();
    _launchKeys[key] = account;
    return key;
}

Account* Accounts::ByPassword(std::string_view name, std::string_view passwordMd5)
{
    Account* const account = Find(name);
    return account && account->PasswordMd5 == passwordMd5 ? account : nullptr;
}

Account* Accounts::ByLaunchKey(std::string_view name, std::string_view key)
{
    const auto found = _launchKeys.find(key);
    // A key presented with the wrong name is refused but stays valid for its own account.
    if (found == _launchKeys.end() || found->second != name)
        return nullptr;
    _launchKeys.erase(found);
    return Find(name);
}

Accounts::Pass Accounts::Admit(Account& account, bool byKey)
{
    // The first token is 1001. After a launch key the pass gets a fresh secret of 32 hex digits in
    // place of the stored password hash.
    const Pass pass{++_lastToken, byKey ? NewSecret() : account.PasswordMd5};
    _passes[pass.Token] = {&account, pass.Password};
    return pass;
}

Account* Accounts::Redeem(uint32_t token, std::string_view user, std::string_view password)
{
    const auto pass = _passes.find(token);
    if (pass == _passes.end() || pass->second.Who->Name != user || pass->second.Password != password)
        return nullptr;
    // Copied out first, because erasing the pass ends the iterator.
    Account* const account = pass->second.Who;
    _passes.erase(pass);
    return account;
}

}
