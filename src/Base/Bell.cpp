/*
 * Wraps a non-blocking eventfd: each ring adds one to its counter, and silencing reads it back to
 * zero, so several rings merge into one wake-up.
 */
#include "Base/Bell.h"

#include "Base/Errors.h"

#include <sys/eventfd.h>
#include <unistd.h>

namespace Zelk::Base {

Bell::Bell() : _handle(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC))
{
    if (_handle < 0)
        throw IoError("no handle is left to wait on");
}

Bell::~Bell() { ::close(_handle); }

void Bell::Ring() noexcept { ::eventfd_write(_handle, 1); }

void Bell::Silence() noexcept
{
    eventfd_t rings;
    ::eventfd_read(_handle, &rings);
}

}
