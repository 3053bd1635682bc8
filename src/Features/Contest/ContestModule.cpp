#include "Features/Contest/ContestModule.h"

#include "Base/Refuse.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Contest {

const Protocol::Game::SPackMessage* ContestModule::Raw(const Net::NetEvent& e)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    return raw ? &raw->Msg : nullptr;
}

bool ContestModule::InWorld(std::string& why) const
{
    why.clear();
    return Link.InWorld || Base::Refuse(why, "oyunda değil");
}

bool ContestModule::Sized(const Message& m, bool fits, std::string_view what)
{
    if (!fits)
        Ev(Base::Format("{0} boy {1}", what, m.Data.size()), true);
    return fits;
}

std::string KeyText(std::string_view key, std::initializer_list<Base::FormatValue> values)
{
    return UI::ZelkNotice::Fill(Game::ZelkTexts::ByKey(key), values);
}

}
