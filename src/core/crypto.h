// Hashes, HMACs and ciphers, on the system's library. Keys and results are raw bytes in a string.
#pragma once

#include "core/prelude.h"

namespace torvex {

std::string Md5(std::string_view bytes);     // 16 bytes; for check values of files, never for secrets
std::string Sha1(std::string_view bytes);    // 20 bytes
std::string Sha256(std::string_view bytes);  // 32 bytes
std::string HmacSha256(std::string_view key, std::string_view bytes);
std::string RandomBytes(size_t count);
bool IsEqualInConstantTime(std::string_view a, std::string_view b);

std::string ToHex(std::string_view bytes);      // lower case
std::string Sha1Pairs(std::string_view bytes);  // the hash of an uploaded file: "A9-4A-8F-…"
std::string ToBase64(std::string_view bytes, bool withPadding = true);
std::optional<std::string> FromBase64(std::string_view text);  // with or without its padding

// AES with a key of 16, 24 or 32 bytes, CBC with PKCS#7 padding. Throws RangeError for other keys.
std::string EncryptCbc(std::string_view key, std::string_view vector, std::string_view bytes);

// AES-256-GCM: the nonce stands before the sealed bytes. None when the bytes were changed or the key is another.
std::string Seal(std::string_view key, std::string_view bytes);
std::optional<std::string> Unseal(std::string_view key, std::string_view sealed);

}  // namespace torvex
