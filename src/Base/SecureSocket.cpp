/*
 * Speaks TLS as a client, with OpenSSL working on two memory buffers instead of the socket. TakeIn
 * carries what the socket received into In, and SendOut carries what OpenSSL left in Out to the
 * socket. The constructor connects and then lets Shake finish the handshake, so Read and Write
 * find a line that is ready. Whatever may make OpenSSL say something has to be followed by
 * SendOut, or the server waits for it.
 */
#include "Base/SecureSocket.h"

#include "Base/Errors.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace Zelk::Base {

namespace {
constexpr int PieceSize = 16 << 10, WriteTimeoutMs = 5000;
}

/// Works on memory; the socket carries what it has to say.
struct SecureSocket::Cipher {
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> Context{SSL_CTX_new(TLS_client_method()), &SSL_CTX_free};
    std::unique_ptr<SSL, decltype(&SSL_free)> Line{nullptr, &SSL_free};
    BIO *In = nullptr, *Out = nullptr;    // the line owns them

    Cipher(const std::string& host, const std::string& alsoTrusted)
    {
        // These settings belong before SSL_new, which takes them over from the context; later
        // changes there wouldn't reach this line.
        SSL_CTX_set_min_proto_version(Context.get(), TLS1_2_VERSION);
        SSL_CTX_set_verify(Context.get(), SSL_VERIFY_PEER, nullptr);
        SSL_CTX_set_default_verify_paths(Context.get());
        if (!alsoTrusted.empty())
            SSL_CTX_load_verify_file(Context.get(), alsoTrusted.c_str());
        Line.reset(SSL_new(Context.get()));
        SSL_set_bio(Line.get(), In = BIO_new(BIO_s_mem()), Out = BIO_new(BIO_s_mem()));
        if (!SSL_set1_host(Line.get(), host.c_str()))    // a name or an address
            throw IoError("no certificate can name this host");
        // Names the host in the greeting, so that a server with several certificates can choose
        // the right one.
        SSL_set_tlsext_host_name(Line.get(), host.c_str());
        SSL_set_connect_state(Line.get());
    }

    void Check(int result) const
    {
        // WANT_READ only means that In has run empty, the usual state between two deliveries. The
        // error is asked for before the queue is cleared, since SSL_get_error looks into that
        // queue.
        if (result > 0 || SSL_get_error(Line.get(), result) == SSL_ERROR_WANT_READ)
            return;
        ERR_clear_error();
        const long verdict = SSL_get_verify_result(Line.get());
        throw IoError(verdict == X509_V_OK
                          ? "the secure line has ended"
                          : std::string("the certificate is not trusted: ") + X509_verify_cert_error_string(verdict));
    }
};

SecureSocket::SecureSocket(const std::string& host, uint16_t port, int timeoutMs, const std::string& alsoTrusted, StopFlag stop)
    : _socket(Socket::Connect(host, port, timeoutMs, stop)), _cipher(std::make_unique<Cipher>(host, alsoTrusted))
{
    Shake(timeoutMs, stop);
}

SecureSocket::~SecureSocket() = default;

void SecureSocket::Shake(int timeoutMs, StopFlag stop)
{
    constexpr int turnMs = 20;
    // The time is counted in turns: 100 ms allow five of them.
    for (; timeoutMs > 0; timeoutMs -= turnMs) {
        const int result = SSL_do_handshake(_cipher->Line.get());
        _cipher->Check(result);
        // Also needed when the handshake is complete, as its last step may have left bytes for the
        // server.
        SendOut();
        if (result == 1)
            return;
        if (stop && *stop)
            throw Cancelled("the connection was given up");
        if (_socket->Readable(turnMs))
            TakeIn();
    }
    throw TimedOut("the server doesn't finish its greeting");
}

void SecureSocket::TakeIn()
{
    char piece[PieceSize];
    const std::optional<size_t> got = _socket->Read(piece, sizeof piece);
    if (!got)
        throw IoError("the server has closed the line");
    BIO_write(_cipher->In, piece, int(*got));
}

void SecureSocket::SendOut()
{
    char piece[PieceSize];
    for (int count; (count = BIO_read(_cipher->Out, piece, sizeof piece)) > 0;)
        _socket->Write({piece, size_t(count)}, WriteTimeoutMs);
}

std::string SecureSocket::Read(int timeoutMs, Bell& bell)
{
    // SSL_read is tried even when nothing new came: the handshake's last delivery may have brought
    // the first data along, and it would otherwise lie in In until the server spoke again.
    if (_socket->Readable(timeoutMs, bell))
        TakeIn();
    std::string bytes;
    char piece[PieceSize];
    int count;
    while ((count = SSL_read(_cipher->Line.get(), piece, sizeof piece)) > 0)
        bytes.append(piece, size_t(count));
    if (bytes.empty())    // else the end is told by the next call
        _cipher->Check(count);
    SendOut();
    return bytes;
}

void SecureSocket::Write(std::string_view bytes)
{
    // Out grows as needed, so OpenSSL can take all bytes in one call without waiting for the
    // socket.
    _cipher->Check(SSL_write(_cipher->Line.get(), bytes.data(), int(bytes.size())));
    SendOut();
}

}
