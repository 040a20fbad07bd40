/*
 * Wraps OpenSSL's hashes, HMAC, random source and AES behind strings that hold raw bytes, and
 * turns such bytes into hex and Base64 text. Seal and Unseal share one layout, nonce, ciphertext,
 * tag, so a change to one must be made in the other. Keys of a wrong size throw RangeError when
 * encrypting, while text that isn't Base64 and sealed bytes that don't match their tag give
 * nullopt.
 */
#include "core/crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include "core/error.h"

namespace torvex {
namespace {

constexpr size_t kNonce = 12, kTag = 16;

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    std::string digest(static_cast<size_t>(EVP_MD_get_size(kind)), '\0');
    if (EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), nullptr, kind, nullptr) != 1)
        throw Error("a hash failed");
    return digest;
}

// Frees the context on every way out, also when Check throws between two steps.
struct FreeCipher {
    void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, FreeCipher>;

void Check(int result) {
    if (result != 1) throw Error("a cipher failed");
}

constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string Md5(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Sha1(std::string_view bytes) { return Digest(EVP_sha1(), bytes); }
std::string Sha256(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

std::string HmacSha256(std::string_view key, std::string_view bytes) {
    std::string digest(32, '\0');
    unsigned length = 0;
    if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Bytes(bytes), bytes.size(),
              Bytes(digest), &length))
        throw Error("a hash failed");
    return digest;
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1)
        throw Error("the system gives no random bytes");
    return bytes;
}

// Looks at all bytes wherever the first difference is, so the time taken doesn't tell how many of
// them match. Different lengths are told at once.
bool IsEqualInConstantTime(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string ToHex(std::string_view bytes) {
    static constexpr char kHex[] = "0123456789abcdef";
    std::string text;
    for (const char c : bytes) {
        // A char may be signed; without the cast, bytes from 128 on would shift to a negative
        // index.
        text += kHex[static_cast<unsigned char>(c) >> 4];
        text += kHex[c & 15];
    }
    return text;
}

std::string Sha1Pairs(std::string_view bytes) {
    std::string text;
    for (const char c : Sha1(bytes)) {
        std::string pair = ToHex({&c, 1});
        for (char& digit : pair) digit = static_cast<char>(std::toupper(static_cast<unsigned char>(digit)));
        text += (text.empty() ? "" : "-") + pair;
    }
    return text;
}

std::string ToBase64(std::string_view bytes, bool withPadding) {
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : bytes) {
        bits = bits << 8 | static_cast<unsigned char>(c);
        // count is how many bits still wait to be written; older ones above them are masked off.
        // 'M' is 01001101: 010011 gives T, and 01 stays for the line after the loop.
        for (count += 8; count >= 6; count -= 6) text += kDigits[bits >> (count - 6) & 63];
    }
    // Zeros fill the last digit: 01 becomes 010000, a Q, so 'M' ends as TQ==.
    if (count > 0) text += kDigits[bits << (6 - count) & 63];
    while (withPadding && text.size() % 4 != 0) text += '=';
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    while (text.ends_with('=')) text.remove_suffix(1);
    // One digit left over holds six bits, too few for a byte.
    if (text.size() % 4 == 1) return std::nullopt;
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        const size_t digit = kDigits.find(c);
        if (digit == kDigits.npos) return std::nullopt;
        bits = bits << 6 | static_cast<uint32_t>(digit);
        if (count += 6; count >= 8) bytes += static_cast<char>(bits >> (count -= 8) & 255);
    }
    return bytes;
}

std::string EncryptCbc(std::string_view key, std::string_view vector, std::string_view bytes) {
    const EVP_CIPHER* kind = key.size() == 16   ? EVP_aes_128_cbc()
                             : key.size() == 24 ? EVP_aes_192_cbc()
                                                : EVP_aes_256_cbc();
    // The choice above takes AES-256 for any other size, so this must come before the key is read.
    if ((key.size() != 16 && key.size() != 24 && key.size() != 32) || vector.size() != 16)
        throw RangeError("a key has 16, 24 or 32 bytes and a vector 16, not " + std::to_string(key.size()) +
                         " and " + std::to_string(vector.size()));
    const Cipher cipher(EVP_CIPHER_CTX_new());
    // Padding adds 1 to 16 bytes: 16 bytes in give 32 out. The resize below cuts off what wasn't
    // needed.
    std::string sealed(bytes.size() + 16, '\0');
    int length = 0, rest = 0;
    Check(EVP_EncryptInit_ex(cipher.get(), kind, nullptr, Bytes(key), Bytes(vector)));
    Check(EVP_EncryptUpdate(cipher.get(), Bytes(sealed), &length, Bytes(bytes),
                            static_cast<int>(bytes.size())));
    Check(EVP_EncryptFinal_ex(cipher.get(), Bytes(sealed) + length, &rest));
    sealed.resize(static_cast<size_t>(length + rest));
    return sealed;
}

std::string Seal(std::string_view key, std::string_view bytes) {
    if (key.size() != 32) throw RangeError("a seal needs a key of 32 bytes");
    const Cipher cipher(EVP_CIPHER_CTX_new());
    // A new nonce for each call, as GCM loses its protection when one repeats under the same key.
    // It goes in front, where Unseal reads it.
    std::string sealed = RandomBytes(kNonce);
    sealed.resize(kNonce + bytes.size() + kTag);
    int length = 0;
    Check(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(sealed)));
    Check(EVP_EncryptUpdate(cipher.get(), Bytes(sealed) + kNonce, &length, Bytes(bytes),
                            static_cast<int>(bytes.size())));
    Check(EVP_EncryptFinal_ex(cipher.get(), Bytes(sealed) + kNonce + length, &length));
    // The tag exists only once the final step is done. 100 bytes make 12 + 100 + 16 = 128.
    Check(
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTag, Bytes(sealed) + kNonce + bytes.size()));
    return sealed;
}

std::optional<std::string> Unseal(std::string_view key, std::string_view sealed) {
    // With fewer bytes the size of the body would wrap below zero. Exactly 28 are a sealed empty
    // text.
    if (key.size() != 32 || sealed.size() < kNonce + kTag) return std::nullopt;
    const Cipher cipher(EVP_CIPHER_CTX_new());
    const std::string_view body = sealed.substr(kNonce, sealed.size() - kNonce - kTag);
    std::string tag(sealed.substr(sealed.size() - kTag)), bytes(body.size(), '\0');
    int length = 0;
    Check(EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(sealed)));
    Check(EVP_DecryptUpdate(cipher.get(), Bytes(bytes), &length, Bytes(body), static_cast<int>(body.size())));
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTag, tag.data()));
    // This step compares the tag, which has to be set before it. Until it succeeds the decrypted
    // bytes are unproven, so they don't leave earlier.
    if (EVP_DecryptFinal_ex(cipher.get(), Bytes(bytes) + length, &length) != 1) return std::nullopt;
    return bytes;
}

}  // namespace torvex
