/*
 * Turns a token into signed text and back: Sign covers the first two parts by an HMAC, and Check
 * compares it before it parses the body.
 */
#include "backend/token.h"

#include "core/crypto.h"
#include "core/json.h"

namespace torvex::backend {

DESCRIBE(Token, Record) {
    KEYS("kind", kind, "deviceId", deviceId, "userId", userId, "tokenType", tokenType, "socialTypes",
         socialTypes, "socialIds", socialIds, "exp", expires, "language", language);
}

std::string Token::Sign(std::string_view key) const {
    const std::string signedPart =
        ToBase64(R"({"alg":"HS256","typ":"JWT"})", false) + "." + ToBase64(ToJson(*this), false);
    return signedPart + "." + ToBase64(HmacSha256(key, signedPart), false);
}

Shared<Token> Token::Check(std::string_view text, std::string_view key) {
    const size_t first = text.find('.'), last = text.rfind('.');
    if (first == text.npos || first == last) return nullptr;
    const auto signature = FromBase64(text.substr(last + 1));
    // Compared over the text as it came, up to the last point, so no second encoding has to match.
    // The header isn't read: the algorithm is fixed here.
    if (!signature || !IsEqualInConstantTime(*signature, HmacSha256(key, text.substr(0, last))))
        return nullptr;
    const auto body = FromBase64(text.substr(first + 1, last - first - 1));
    return body ? ParseJson<Token>(*body) : nullptr;
}

}  // namespace torvex::backend
