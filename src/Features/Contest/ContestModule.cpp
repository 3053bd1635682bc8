/*
 * Small helpers for the contest modules: they unwrap raw messages, check the world state and
 * payload sizes, and fill key texts.
 */
#include "Features/Contest/ContestModule.h"

#include "Base/Refusal.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Contest {

using Base::Refusal;

const Protocol::Game::SPackMessage* ContestModule::Raw(const Net::NetEvent& e)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    return raw ? &raw->Msg : nullptr;
}

Refusal ContestModule::InWorld() const { return Link.InWorld ? Refusal() : "oyunda değil"; }

// Hands `fits` back unchanged, so a handler can log and leave in one condition.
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
