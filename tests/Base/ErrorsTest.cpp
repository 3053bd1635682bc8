/*
 * Checks the type names and messages read from exceptions, and the short and full spelling of type
 * names.
 */
#include "Base/Errors.h"
#include "Base/TypeName.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

namespace {

template <typename T>
struct Box {
    // Makes Box polymorphic, so typeid on a Box reference finds the Crate behind it.
    virtual ~Box() = default;
    struct Lid {};
};
struct Crate : Box<DataFormatError> {};

}

TEST(Errors, TellTheirKindAndMessage)
{
    // A thrown int has a type but no message of its own; an empty pointer gives two empty strings.
    const struct { std::exception_ptr error; const char *kind, *message; } cases[] = {
        {std::make_exception_ptr(DataFormatError("bozuk satır")), "DataFormatError", "bozuk satır"},
        {std::make_exception_ptr(ArgumentOutOfRange("index")), "ArgumentOutOfRange", "index"},
        {std::make_exception_ptr(std::out_of_range("at")), "out_of_range", "at"},
        {std::make_exception_ptr(7), "int", "unknown error"},
        {nullptr, "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(KindOf(c.error), c.kind);
        EXPECT_EQ(Message(c.error), c.message);
    }
}

TEST(TypeName, IsShortOrFull)
{
    const Crate crate;
    const Box<DataFormatError>& box = crate;
    EXPECT_EQ(TypeNameOf(box), "Crate");
    EXPECT_EQ(TypeName<Error>(), "Error");
    EXPECT_EQ(FullTypeName(typeid(Error)), "Zelk.Base.Error");
    // The outer name is short, its argument full.
    EXPECT_EQ(TypeName<Box<Error>>(), "Box<Zelk.Base.Error>");
    EXPECT_EQ(TypeName<Box<Error>::Lid>(), "Lid");
}
