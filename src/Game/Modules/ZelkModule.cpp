/*
 * Connects a module to its link and supplies what modules share: a short journal, notices and
 * tests for raw messages. One handler serves both the general events and the frequent kinds named
 * at construction, so OnEvent hears both by the same path. Notices appear only when the link owns
 * the screen, while journal lines are kept for every connection.
 */
#include "Game/Modules/ZelkModule.h"

#include "Base/TypeName.h"
#include "Game/Notices/ZelkNotice.h"

namespace Zelk::Systems {

namespace {

constexpr size_t MostLines = 300;
constexpr size_t CridSize = 4;

}

ZelkModule::ZelkModule(ZelkLink& link, std::initializer_list<Frequent> hears) : Link(link)
{
    // An exception from OnEvent ends here and is reported to the link under the module's name, so
    // it does not travel on into the event that called.
    const auto hear = [this](const Net::NetEvent& e) {
        try {
            OnEvent(e);
        } catch (...) {
            Link.ModuleFailed(Base::TypeNameOf(*this), std::current_exception());
        }
    };
    Keep(link.ForModules.Subscribe(hear));
    // The enumerator's value is the index into ForAttentive, so the order of Frequent and the size
    // of that array belong together.
    for (const Frequent kind : hears)
        Keep(link.ForAttentive[size_t(kind)].Subscribe(hear));
    link.EnteredWorld.Subscribe<&ZelkModule::OnEnteredWorld>(this);
    link.LeftWorld.Subscribe<&ZelkModule::OnLeftWorld>(this);
    link.OtherCharacter.Subscribe<&ZelkModule::OnOtherCharacter>(this);
}

void ZelkModule::Ev(std::string_view line, bool warn)
{
    Events.push_back(Base::Format("{0:HH:mm:ss.fff} {1}", Base::DateTime::UtcNow(), line));
    if (Events.size() > MostLines)
        Events.pop_front();
    Link.Note(std::string(Base::TypeNameOf(*this)).append(": ").append(line), warn);
}

Base::ToldNo ZelkModule::Tell(NoticeKind kind, std::string_view source, uint32_t text, std::string_view rule,
                              std::initializer_list<Base::FormatValue> values) const
{
    return Tell(kind, source, UI::ZelkNotice::Text(text, values), UI::ZelkNotice::Key(text, rule));
}

Base::ToldNo ZelkModule::Tell(NoticeKind kind, std::string_view source, std::string_view text, std::string_view key) const
{
    // The caller gets the same empty result whether or not the notice was shown.
    if (UI::ZelkNoticeOut::Shows(&Link))
        UI::ZelkNoticeOut::Show(kind, source, text, key);
    return {};
}

Base::ToldNo ZelkModule::Tell(std::string_view source, const Base::Refusal& refusal) const
{
    if (UI::ZelkNoticeOut::Shows(&Link))
        UI::ZelkNotice::Tell(source, refusal);
    return {};
}

const Protocol::Game::SPackMessage* ZelkModule::Is(const Net::NetEvent& e, uint16_t cmd)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    return raw && raw->Msg.Cmd == cmd ? &raw->Msg : nullptr;
}

std::optional<ZelkModule::ObjectCommand> ZelkModule::IsNucl(const Net::NetEvent& e, uint16_t nucl)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    // Substr would throw on fewer than four bytes; exactly four give an empty payload.
    if (!raw || raw->Msg.Cmd != Protocol::Game::FmiCmd::FMI_STOC_RECEIVECOMMAND || raw->Nucl != nucl
        || raw->Msg.Data.size() < CridSize)
        return std::nullopt;
    return ObjectCommand{raw->NuclCrid, std::string_view(raw->Msg.Data).substr(CridSize)};
}

}
