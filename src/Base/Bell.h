#pragma once

namespace Zelk::Base {

/// Wakes a thread that waits for sockets. Any thread may ring; it goes on ringing until it is silenced.
class Bell {
public:
    Bell();    // throws IoError
    Bell(const Bell&) = delete;
    ~Bell();

    void Ring() noexcept;
    void Silence() noexcept;    // before looking for what it rang for
    int Handle() const { return _handle; }

private:
    const int _handle;
};

}
