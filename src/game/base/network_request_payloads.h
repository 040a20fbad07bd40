// What the cover over the display is told of the request that it waits for.
//
//     EventRouter::Route(VantorUIEventCode::OpenOverlay,
//                        List<Value>{OverlayNames::NetworkRequestOverlay, Make<EndPointPayload>(path)});
#pragma once

#include "core/value.h"

namespace torvex::game {

struct EndPointPayload : Record {
    REGISTERED(EndPointPayload)
public:
    EndPointPayload() = default;
    explicit EndPointPayload(std::string endPoint) : EndPoint(std::move(endPoint)) {}

    std::string EndPoint;

    // A request may be over before its cover has loaded; whoever sent it notes that here.
    bool IsOver = false;
    Value Failure;  // status and message; nothing when it succeeded
};

// Shows at once that a request has failed.
struct ErrorPayload : EndPointPayload {
    REGISTERED(ErrorPayload)
public:
    ErrorPayload() = default;
    ErrorPayload(std::string endPoint, int32_t status, std::string message)
        : EndPointPayload(std::move(endPoint)), StatusCode(status), Message(std::move(message)) {}

    int32_t StatusCode = 0;
    std::string Message;
};

}  // namespace torvex::game
