/*
 * Checks digests, encryption, Base64 and sealing against known answers and by undoing what was
 * written.
 */
#include "core/crypto.h"

#include "core/error.h"

namespace torvex {
namespace {

TEST(Crypto, GivesTheKnownResults) {
    EXPECT_EQ(ToHex(Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(ToHex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(ToHex(HmacSha256("key", "The quick brown fox jumps over the lazy dog")),
              "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
    EXPECT_THROW(EncryptCbc("short", "0123456789abcdef", ""), RangeError);
}

TEST(Crypto, Base64ReadsWhatItWrites) {
    // Lengths 0 to 4 cover every remainder of three, and so every amount of padding.
    for (const std::string bytes : {"", "a", "ab", "abc", "abcd", "\xFF\xFE\xFD"}) {
        EXPECT_EQ(FromBase64(ToBase64(bytes)), bytes);
        EXPECT_EQ(FromBase64(ToBase64(bytes, false)), bytes);
    }
    EXPECT_EQ(ToBase64("ab"), "YWI=");
    // The standard alphabet has no "-", and a lone "Y" carries 6 bits, too few for a byte.
    EXPECT_EQ(FromBase64("YW-I"), std::nullopt);
    EXPECT_EQ(FromBase64("Y"), std::nullopt);
}

TEST(Crypto, ASealNoticesChanges) {
    const std::string key = RandomBytes(32);
    std::string sealed = Seal(key, "token");
    EXPECT_EQ(Unseal(key, sealed), "token");
    EXPECT_EQ(Unseal(RandomBytes(32), sealed), std::nullopt);
    // One flipped bit is enough: the key that opened the text above now gets nothing back.
    sealed[14] ^= 1;
    EXPECT_EQ(Unseal(key, sealed), std::nullopt);
    EXPECT_EQ(Unseal(key, "short"), std::nullopt);
}

}  // namespace
}  // namespace torvex
