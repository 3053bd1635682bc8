#pragma once

#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/FieldReader.h"
#include "Engine/Core/Fields.h"

#include <memory>
#include <type_traits>
#include <vector>

/// Which assets the fields in a text will load, by the types of the fields alone. A file that names them as its needs
/// gets them in the background, and not in the frame that reads the fields. On any thread.
namespace Zelk::Engine {

template <typename T>
struct NeedsOf {
    static void Find(FieldReader& in, Assets::File& file)
    {
        if constexpr (HasFields<T>)
            in.EachEntry([&](std::string_view name) { FindEntry(in, name, file); });
        else
            in.Skip();
    }

    static void FindEntry(FieldReader& in, std::string_view name, Assets::File& file)
    {
        bool found = false;
        T::Fields([&]<typename Owner, typename Value>(const char* field, Value Owner::*) {
            if (found || name != field)
                return;
            found = true;
            if (!in.TakeNull())
                NeedsOf<Value>::Find(in, file);
        });
        if (!found)
            in.Skip();
    }
};

template <typename T>
struct NeedsOf<std::shared_ptr<T>> {
    static void Find(FieldReader& in, Assets::File& file)
    {
        if (!in.TakeNull())
            file.Need<std::remove_const_t<T>>(std::string(in.Text()));
    }
};

template <typename T>
struct NeedsOf<std::vector<T>> {
    static void Find(FieldReader& in, Assets::File& file)
    {
        in.EachItem([&] { NeedsOf<T>::Find(in, file); });
    }
};

}
