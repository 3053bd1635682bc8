// The records inside the .idx libraries. The first byte says which kind the rest is.

#include "Formats/Effects/ActorFigureAttacks.h"
#include "Formats/Effects/BulletEffects.h"
#include "Fuzz/Fuzz.h"
#include "GameData/Actors/ActorCatalog.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Scenes/SectionLibrary.h"
#include "GameData/Skills/BulletTable.h"
#include "TestData/BulletEntry.h"
#include "TestData/FigureFile.h"

using TestData::ByteWriter;
using namespace Zelk;

namespace {
// These values are the first byte of an input. KindCount has to stay last, since Run takes the
// remainder by it; a new kind goes just before it and needs a seed and a case.
enum Kind : uint8_t { Actor, Scene, Section, Figure, Bullet, KindCount };
}

// One seed for each kind, with the kind's byte in front of a sound record.
std::vector<std::string> Fuzz::Seeds()
{
    return {
        ByteWriter().U8(Actor).U32s({30, 9}).Padded("NPC", 128).Bytes,
        ByteWriter()
            .U8(Scene)
            .U32(6)
            .I32(5)
            .Raw("a.map")
            .U32s({0, 0, 0, 0, 1})
            .U32s({3, 41, 42, 43, 0, 0, 99})
            .U32s({7, 8, 9})
            .Bytes,
        ByteWriter()
            .U8(Section)
            .U32s({5, 1})
            .Padded("", 20 + 28)
            .U32s({1, 0, 0, 2, 1})
            .Padded("", 16)
            .U32s({8, 1})
            .Padded("", 20)
            .Bytes,
        ByteWriter().U8(Figure).Raw(TestData::Figure(1, 2)).Bytes,
        ByteWriter()
            .U8(Bullet)
            .Raw(TestData::BulletEntry(2).U32(1).Raw(TestData::BulletEffect(41).Bytes).Padded("", 36).Bytes)
            .Bytes,
    };
}

void Fuzz::Run(std::string_view input)
{
    // Without a first byte there is no kind to read, and substr(1) of an empty view would throw
    // out_of_range, which MayRefuse doesn't accept.
    if (input.empty())
        return;
    const std::string_view record = input.substr(1);
    // The cast comes before the remainder because char may be signed. Byte 255 gives 255 % 5 = 0,
    // an Actor; as a char of -1 it would give -1 and match no case.
    switch (uint8_t(input[0]) % KindCount) {
    case Actor: GameData::Actors::ActorCatalog::ParseHeader(record, 1, ""); break;
    case Scene: GameData::Scenes::SceneLibrary::Parse(record, 1, "").ServerMapFileName(); break;
    case Section: GameData::Scenes::SectionLibrary::Parse(record, 1, ""); break;
    case Figure: Formats::Effects::ActorFigureAttacks::Read(record).Get(3); break;
    // The same record goes to two readers. An exception from the first leaves Run, so the second
    // sees what the first has accepted.
    case Bullet:
        GameData::Skills::BulletDef::Parse(record, 1, "").ToString();
        Formats::Effects::BulletEffects::Read(record);
        break;
    }
}
