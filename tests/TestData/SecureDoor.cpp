/*
 * Ends TLS in front of a plain HTTP server on the same machine, so that tests can speak https to
 * it. One thread accepts clients and serves them one after another; for each, Pass opens a
 * connection to the inner server and moves bytes both ways through an OpenSSL object that works on
 * memory. The certificate file is written before TrustedCertificates names it, and the thread
 * starts last.
 */
#include "TestData/SecureDoor.h"

#include "Base/Format.h"
#include "Base/Http.h"
#include "TestData/OwnCertificate.h"

#include <openssl/ssl.h>

namespace TestData {

using namespace Zelk::Base;

struct SecureDoor::Identity {
    const OwnCertificate Own;
    SSL_CTX* const Context = SSL_CTX_new(TLS_server_method());

    explicit Identity(const Files::Path& file)
    {
        SSL_CTX_use_certificate(Context, Own.Certificate);
        SSL_CTX_use_PrivateKey(Context, Own.Key);
        Own.Write(file);
    }
    ~Identity() { SSL_CTX_free(Context); }
};

SecureDoor::SecureDoor(const HttpServer& server)
    : _identity(std::make_unique<Identity>(_folder.At() / "trusted.pem")), _inner(server.Port())
{
    TrustedCertificates = (_folder.At() / "trusted.pem").string();
    _thread = std::thread([this] { Listen(); });
}

// The flag comes first, because the loops in Listen and in Pass both look at it. The thread must
// have ended before the members it uses are destroyed.
SecureDoor::~SecureDoor()
{
    _stopping = true;
    _listener.Close();
    _thread.join();
    TrustedCertificates.clear();
}

std::string SecureDoor::Address(std::string_view path) const
{
    return Format("https://127.0.0.1:{0}{1}", _listener.Port(), path);
}

void SecureDoor::Listen()
{
    while (!_stopping)
        if (const std::unique_ptr<Socket> client = _listener.Accept(1000))
            try {
                Pass(*client);
            } catch (const std::exception&) {
                // one of the two left early: their own matter
            }
}

/// The cipher works on memory; what it has to say is carried to the client here.
void SecureDoor::Pass(Socket& client) const
{
    constexpr int turn = 2;    // ms
    const std::unique_ptr<Socket> server = Socket::Connect("127.0.0.1", _inner, 1000);
    const std::unique_ptr<SSL, decltype(&SSL_free)> cipher(SSL_new(_identity->Context), &SSL_free);
    BIO *const in = BIO_new(BIO_s_mem()), *const out = BIO_new(BIO_s_mem());
    // From here on the cipher owns both BIOs and frees them with itself.
    SSL_set_bio(cipher.get(), in, out);
    SSL_set_accept_state(cipher.get());
    char buffer[16 << 10];
    const auto speak = [&] {
        for (int count; (count = BIO_read(out, buffer, sizeof buffer)) > 0;)
            client.Write({buffer, size_t(count)});
    };
    while (!_stopping) {
        if (client.Readable(turn)) {
            const std::optional<size_t> got = client.Read(buffer, sizeof buffer);
            if (!got)
                return;
            BIO_write(in, buffer, int(*got));
            // SSL_read also drives the handshake. Until that is done it yields no data, but leaves
            // bytes in out for speak to carry to the client.
            for (int count; (count = SSL_read(cipher.get(), buffer, sizeof buffer)) > 0;)
                server->Write({buffer, size_t(count)});
            speak();
        }
        if (server->Readable(turn)) {
            const std::optional<size_t> got = server->Read(buffer, sizeof buffer);
            // Zero bytes mean that there is nothing to pass on yet. No value ends the pass, but
            // the closing notice still goes out through speak before the return.
            if (got && *got > 0)
                SSL_write(cipher.get(), buffer, int(*got));
            else if (!got)
                SSL_shutdown(cipher.get());
            speak();
            if (!got)
                return;
        }
    }
}

}
