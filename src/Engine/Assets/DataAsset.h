#pragma once

#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/ReadFields.h"

namespace Zelk::Engine::Assets {

/// A record with Fields in a text file of its own, registered by one line in its source:
/// `const Assets::Data<ZelkW5Theme> theme;`
template <typename T>
class Data : public Kind<T> {
public:
    Data()
        : Kind<T>({.Extensions = {".asset", ".json"}, .Read = [](File& file) -> Finish<T> {
                       return [text = file.ReadText(), name = file.Name] { return std::make_shared<T>(ReadText<T>(text, name)); };
                   }})
    {}
};

}
