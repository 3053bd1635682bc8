#pragma once

#include "Base/Files.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace TestData {

/// A new key, and a certificate for this machine that it has signed itself.
struct OwnCertificate {
    EVP_PKEY* const Key = EVP_EC_gen("P-256");
    X509* const Certificate = X509_new();

    OwnCertificate()
    {
        constexpr long week = 7 * 24 * 3600;
        // X.509 counts versions from zero: 2 stands for version 3, the one that has extensions.
        X509_set_version(Certificate, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(Certificate), 1);
        // Starting a week back tolerates clocks that differ.
        X509_gmtime_adj(X509_getm_notBefore(Certificate), -week);
        X509_gmtime_adj(X509_getm_notAfter(Certificate), week);
        X509_set_pubkey(Certificate, Key);
        X509_NAME* const name = X509_get_subject_name(Certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        // The issuer is the subject itself, as a self-signed certificate requires.
        X509_set_issuer_name(Certificate, name);
        for (const auto& [kind, value] :
             {std::pair{NID_basic_constraints, "critical,CA:TRUE"}, {NID_subject_alt_name, "IP:127.0.0.1"}}) {
            X509_EXTENSION* const extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
            X509_add_ext(Certificate, extension, -1);
            // X509_add_ext stores a copy, so this one is still ours to free.
            X509_EXTENSION_free(extension);
        }
        // The signature covers the fields above, so it comes last.
        X509_sign(Certificate, Key, EVP_sha256());
    }
    OwnCertificate(const OwnCertificate&) = delete;
    ~OwnCertificate()
    {
        X509_free(Certificate);
        EVP_PKEY_free(Key);
    }

    void Write(const Zelk::Base::Files::Path& file, bool withKey = false) const
    {
        BIO* const text = BIO_new(BIO_s_mem());
        PEM_write_bio_X509(text, Certificate);
        if (withKey)
            PEM_write_bio_PrivateKey(text, Key, nullptr, nullptr, 0, nullptr, nullptr);
        char* bytes = nullptr;
        const long size = BIO_get_mem_data(text, &bytes);
        // The bytes belong to the BIO and must be copied before it is freed.
        const std::string pem(bytes, size_t(size));
        BIO_free(text);
        Zelk::Base::Files::Write(file, pem);
    }
};

}
