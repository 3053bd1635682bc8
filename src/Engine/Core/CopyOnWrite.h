#pragma once

#include <memory>
#include <string>

namespace Zelk::Engine {

class FieldReader;
template <typename T>
struct NeedsOf;

/// A large record that copies of its owner share until one of them changes its own.
template <typename T>
class CopyOnWrite {
public:
    const T& operator*() const { return *_value; }
    const T* operator->() const { return _value.get(); }
    T& Edit()    // don't keep the reference: the next copy shares it
    {
        if (_value.use_count() > 1)
            _value = std::make_shared<T>(*_value);
        return *_value;
    }

private:
    static const std::shared_ptr<T>& Default()
    {
        static const auto& value = *new auto(std::make_shared<T>());
        return value;
    }
    std::shared_ptr<T> _value = Default();
};

// In text assets it is the record.
template <typename T>
struct NeedsOf<CopyOnWrite<T>> : NeedsOf<T> {};

template <typename T>
void ReadField(FieldReader& in, CopyOnWrite<T>& value)
{
    ReadField(in, value.Edit());
}

template <typename T>
std::string FieldText(const CopyOnWrite<T>& value)
{
    return FieldText(*value);
}

}
