#pragma once

#include "Base/TypeName.h"

#include <concepts>
#include <memory>
#include <typeinfo>
#include <utility>

namespace Zelk::Net {

/// Any of many plain records. Copies share it, and nobody changes it: threads may read it at the same time.
class NetRecord {
public:
    template <typename T>
    bool Is() const
    {
        return _type == &typeid(T);
    }
    template <typename T>
    const T* As() const    // null when it is another
    {
        return Is<T>() ? static_cast<const T*>(_record.get()) : nullptr;
    }
    std::string_view TypeName() const { return Base::TypeName(*_type); }    // "PhaseEvent"

protected:
    template <typename T>
    explicit NetRecord(std::in_place_type_t<T>, T&& record)
        : _type(&typeid(T)), _record(std::make_shared<const T>(std::move(record)))
    {}

private:
    const std::type_info* _type;
    std::shared_ptr<const void> _record;
};

template <typename T>
concept PlainRecord = !std::derived_from<T, NetRecord>;

}
