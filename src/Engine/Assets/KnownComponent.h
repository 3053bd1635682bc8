#pragma once

#include "Engine/Assets/FindNeeds.h"
#include "Engine/Assets/ReadFields.h"
#include "Engine/Core/ComponentType.h"

#include <string_view>

namespace Zelk::Engine {

/// What files of node trees need to know of a component type.
struct ComponentText {
    std::string_view Name;
    const ComponentType& Type;
    void (*ReadEntry)(FieldReader& in, Component& component, std::string_view name);
    void (*FindNeeds)(FieldReader& in, Assets::File& file);    // of a whole record

    static const ComponentText* Find(std::string_view name);    // null when nobody registered it
    static void Add(const ComponentText& text);                 // throws InvalidState when the name is taken
};

/// Lets files of node trees use a component, under the name of its type. One line in its source:
/// `const KnownComponent<Light> light;`
template <typename T>
class KnownComponent {
public:
    KnownComponent()
    {
        ComponentText::Add({Base::TypeName<T>(), TypeOf<T>(),
                            [](FieldReader& in, Component& component, std::string_view name) {
                                if constexpr (HasFields<T>)
                                    ReadEntry(in, static_cast<T&>(component), name);
                                else
                                    in.Skip();
                            },
                            &NeedsOf<T>::Find});
    }
};

}
