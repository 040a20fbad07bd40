/*
 * Ties the JSON keys of the backend's answers to the members of their records.
 */
#include "platform/data/responses.h"

namespace torvex::game {

DESCRIBE(VantorResponse, Record) {
    KEYS("serverId", serverId, "requestId", requestId, "serverTime", serverTime);
}
DESCRIBE(UserAppProfile, Record) {
    KEYS("vantorId", vantorId, "appId", appId, "flags", flags, "socialName", socialName, "region", region,
         "registrationDate", registrationDate, "lastLoginDate", lastLoginDate, "previousLoginDate",
         previousLoginDate);
}
// This answer and the next two each bring one token under a key of their own; GetToken() spares
// the caller from knowing which.
DESCRIBE(FactoryResponse, VantorResponse) { KEYS("registrationToken", registrationToken); }
DESCRIBE(RegisterResponse, VantorResponse) { KEYS("loginToken", loginToken); }
DESCRIBE(RefreshResponse, VantorResponse) { KEYS("accessToken", accessToken); }

}  // namespace torvex::game
