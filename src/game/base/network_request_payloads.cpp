/*
 * Describes EndPoint, StatusCode and Message as fields; IsOver and Failure stay undescribed.
 */
#include "game/base/network_request_payloads.h"

namespace torvex::game {

DESCRIBE(EndPointPayload, Record) { FIELDS(EndPoint); }
DESCRIBE(ErrorPayload, EndPointPayload) { FIELDS(StatusCode, Message); }

}  // namespace torvex::game
