/*
 * Reads an actor figure's attacks from binary data: a header, the normal attacks, the skill
 * attacks and a few trailing values. ActorFigureAttacks::Read goes through the data once from
 * front to back, handing the same reader to FigureAttack::Read and that to AttackFrame::Read.
 * Values that aren't kept must still be read or skipped in full, or everything after them would be
 * read from the wrong place. Figure, attack and frame each carry their own version, which decides
 * which later fields are present.
 */
#include "Formats/Effects/ActorFigureAttacks.h"

#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Formats::Effects {

using IO::ByteReader;

AttackFrame AttackFrame::Read(ByteReader& reader)
{
    // A braced list is evaluated from left to right, so the order of the fields here is the order
    // in the data.
    AttackFrame frame{.Version = reader.U32(),
                      .Duration = reader.F32(),
                      .ActionId = reader.U32(),
                      .FrameIndex = reader.U32(),
                      .Scaling = reader.F32(),
                      .Displacement = reader.Vec3()};
    reader.U32();
    reader.U32();
    frame.SoundId = reader.U32();
    reader.U32();

    const int64_t effects = reader.Limited(reader.U32(), 20000, "saldırı karesi efekt sayısı geçersiz: {0}");
    for (int64_t i = 0; i < effects; i++)
        frame.Effects.push_back(GraphicEffectRef::Read(reader, true));
    frame.ExtraEffectType = reader.I32();
    // Four bytes for each parameter: a count of 3 skips 12 bytes.
    reader.Skip(4 * reader.Limited(reader.U32(), 10000, "ek parametre sayısı geçersiz: {0}"));

    // The version checks add up: a frame of version 1003 has this block and the next one, but no
    // quake values.
    if (frame.Version >= 1002) {
        reader.U32();
        reader.Vec3();
    }
    if (frame.Version >= 1003)
        frame.Flag = reader.U32();
    if (frame.Version >= 1004) {
        frame.QuakeSwing = reader.F32();
        frame.QuakeRadius = reader.F32();
        frame.QuakeFrequency = reader.F32();
        frame.QuakeDuration = reader.F32();
        frame.QuakeLocal = reader.Flag32();
    }
    return frame;
}

// The frames play one after another, so their times are summed; without frames the result is 0.
float FigureAttack::Duration() const
{
    float duration = 0;
    for (const AttackFrame& frame : Frames)
        duration += frame.Duration;
    return duration;
}

FigureAttack FigureAttack::Read(ByteReader& reader)
{
    constexpr uint32_t longestBlock = 519;    // a longer one isn't there at all
    constexpr uint32_t mostPoints = 1024;     // of more than these there are none at all

    FigureAttack attack{.Version = reader.U32()};
    const int64_t frames = reader.Limited(reader.U32(), 10000, "saldırı kare sayısı geçersiz: {0}");
    for (int64_t i = 0; i < frames; i++)
        attack.Frames.push_back(AttackFrame::Read(reader));

    if (attack.Version >= 1002)
        attack.Flags = reader.U32();
    if (attack.Version >= 1003)
        for (uint32_t& trail : attack.TrailIds)
            trail = reader.U32();
    if (attack.Version >= 1004) {
        attack.TrailXmlId = reader.U32();
        // The length itself is always consumed. 519 skips 519 bytes, but 520 skips none and
        // reading goes on right behind the length.
        if (const uint32_t length = reader.U32(); length <= longestBlock)
            reader.Skip(length);
    }
    if (attack.Version >= 1005)
        reader.F32();
    if (attack.Version >= 1006)
        reader.F32();
    if (attack.Version >= 1007)
        if (const uint32_t points = reader.U32(); points <= mostPoints)
            reader.Skip(12 * int64_t(points));
    return attack;
}

namespace {

void SkipIds(ByteReader& reader, int64_t most)
{
    reader.Skip(4 * reader.Limited(reader.U32(), most, "kimlik dizisi boyu geçersiz: {0}"));
}

/// One attack for each id from 0 on, where a byte says that it is there.
void ReadListedAttacks(ByteReader& reader, int64_t count, std::map<uint32_t, FigureAttack>& attacks)
{
    // The id is the position in the list: presence bytes 1, 0, 1 give attacks 0 and 2, and an
    // absent one takes up only its byte.
    for (int64_t id = 0; id < count; id++)
        if (reader.Bool8())
            attacks[uint32_t(id)] = FigureAttack::Read(reader);
}

void ReadSkillAttacks(ByteReader& reader, ActorFigureAttacks& figure)
{
    // A larger number is cut to 100000 here, not rejected.
    const int64_t slots = std::min<int64_t>(reader.U32(), 100000);
    // With no slots the data holds no count either, so reading one would eat into the next field.
    if (slots == 0)
        return;
    // Up to version 1 the slots are a list with presence bytes; later versions give a count and
    // then pairs of id and attack.
    if (figure.Version <= 1)
        return ReadListedAttacks(reader, slots, figure.SkillAttacks);
    const uint32_t count = reader.U32();
    // Five attacks for four slots throw; four for five are fine, as slots may be empty.
    if (count > slots)
        throw Base::DataFormatError(Base::Format("beceri saldırısı sayısı {0} > {1}", count, slots));
    for (uint32_t i = 0; i < count; i++) {
        const uint32_t id = reader.U32();
        // If an id comes twice, the later attack replaces the earlier.
        figure.SkillAttacks[id] = FigureAttack::Read(reader);
    }
}

}

ActorFigureAttacks ActorFigureAttacks::Read(std::string_view data)
{
    ByteReader reader(data);
    ActorFigureAttacks figure{.Version = reader.U32(), .SkeletonId = reader.U32()};
    SkipIds(reader, 1024);
    SkipIds(reader, 10000);
    // Eight bytes for each entry, unlike the id lists with four.
    reader.Skip(8 * reader.Limited(reader.U32(), 256, "giysi konumu sayısı geçersiz: {0}"));
    reader.U32();
    reader.U32();
    SkipIds(reader, 1024);

    const int64_t normal = reader.Limited(reader.U32(), 10000, "normal saldırı sayısı geçersiz: {0}");
    ReadListedAttacks(reader, normal, figure.NormalAttacks);
    ReadSkillAttacks(reader, figure);

    if (figure.Version >= 1)
        figure.ViewTrailXmlId = reader.U32();
    // From version 3 on a byte says whether the value follows; if not, Scale keeps its default.
    if (figure.Version >= 3 && reader.Bool8())
        figure.Scale = reader.F32();
    if (figure.Version >= 4 && reader.Bool8())
        reader.F32();
    // Data left over is no error; its size is only recorded for the caller.
    figure.TrailingBytes = int32_t(reader.Remaining());
    return figure;
}

// Skill attacks are stored without the offset: SkillAttackBeginId + 7 looks up 7 among them, and a
// lower id is looked up unchanged among the normal ones. Null means no such attack; otherwise the
// pointer goes into this object's map and must not outlive it.
const FigureAttack* ActorFigureAttacks::Get(uint32_t attackId) const
{
    const bool isSkill = attackId >= SkillAttackBeginId;
    const auto& attacks = isSkill ? SkillAttacks : NormalAttacks;
    const auto found = attacks.find(isSkill ? attackId - SkillAttackBeginId : attackId);
    return found == attacks.end() ? nullptr : &found->second;
}

}
