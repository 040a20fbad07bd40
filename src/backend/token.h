// Signed tokens: who a request comes from, and what it may ask for.
#pragma once

#include "core/registry.h"

namespace torvex::backend {

ENUM(TokenKind, int32_t, Register, Login, Access)

struct Token : Record {
    REGISTERED(Token)
public:
    TokenKind kind = TokenKind::Register;
    std::string deviceId;              // a hash: the id itself logs a player in
    std::string userId;                // empty until there is a player
    std::string tokenType = "device";  // "associate" once a social account is linked
    List<std::string> socialTypes, socialIds;
    int64_t expires = 0;   // Unix seconds
    std::string language;  // "DE"; of the game that logged in, since a player's devices may differ

    // Three parts of standard Base64 without padding, joined by points.
    std::string Sign(std::string_view key) const;
    // None for anything that this key did not sign.
    static Shared<Token> Check(std::string_view text, std::string_view key);
};

}  // namespace torvex::backend
