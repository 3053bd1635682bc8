#include "TestData/SecureDoor.h"

#include "Base/Format.h"
#include "Base/Http.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace TestData {

using namespace Zelk::Base;

/// A key and a certificate that it has signed itself.
struct SecureDoor::Identity {
    SSL_CTX* Context = SSL_CTX_new(TLS_server_method());
    EVP_PKEY* Key = EVP_EC_gen("P-256");
    X509* Certificate = X509_new();

    explicit Identity(const Files::Path& file)
    {
        constexpr long hour = 3600;
        X509_set_version(Certificate, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(Certificate), 1);
        X509_gmtime_adj(X509_getm_notBefore(Certificate), -hour);
        X509_gmtime_adj(X509_getm_notAfter(Certificate), hour);
        X509_set_pubkey(Certificate, Key);
        X509_NAME* const name = X509_get_subject_name(Certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        X509_set_issuer_name(Certificate, name);
        for (const auto& [kind, value] :
             {std::pair{NID_basic_constraints, "critical,CA:TRUE"}, {NID_subject_alt_name, "IP:127.0.0.1"}}) {
            X509_EXTENSION* const extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
            X509_add_ext(Certificate, extension, -1);
            X509_EXTENSION_free(extension);
        }
        X509_sign(Certificate, Key, EVP_sha256());
        SSL_CTX_use_certificate(Context, Certificate);
        SSL_CTX_use_PrivateKey(Context, Key);

        BIO* const text = BIO_new(BIO_s_mem());
        PEM_write_bio_X509(text, Certificate);
        char* bytes = nullptr;
        const long size = BIO_get_mem_data(text, &bytes);
        Files::Write(file, {bytes, size_t(size)});
        BIO_free(text);
    }
    ~Identity()
    {
        X509_free(Certificate);
        EVP_PKEY_free(Key);
        SSL_CTX_free(Context);
    }
};

SecureDoor::SecureDoor(const HttpServer& server)
    : _identity(std::make_unique<Identity>(_folder.At() / "trusted.pem")), _inner(server.Port())
{
    TrustedCertificates = (_folder.At() / "trusted.pem").string();
    _thread = std::thread([this] { Listen(); });
}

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
            for (int count; (count = SSL_read(cipher.get(), buffer, sizeof buffer)) > 0;)
                server->Write({buffer, size_t(count)});
            speak();
        }
        if (server->Readable(turn)) {
            const std::optional<size_t> got = server->Read(buffer, sizeof buffer);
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
