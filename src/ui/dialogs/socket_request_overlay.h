// Covers the display while the club's socket connects. It destroys itself when it closes, so never prewarm it.
#pragma once

#include "game/clubs/game_socket.h"
#include "ui/dialogs/request_overlay.h"

namespace torvex::game {

class SocketRequestOverlay : public RequestOverlay {
    REGISTERED(SocketRequestOverlay)
public:
    struct Payload : Record {
        REGISTERED(Payload)
    public:
        Payload() = default;
        Payload(GameSocketEndpoint endPoint, EventCode successEvent, std::string inProgressString);

        GameSocketEndpoint EndPoint = GameSocketEndpoint::None;
        std::optional<EventCode> SuccessEvent;  // closes the overlay
        std::string InProgressString;           // may be empty

        // The socket may have answered before the overlay has loaded.
        struct Answer {
            std::optional<EventCode> event;
            Value payload;
            RouterSubscription hears;
        };
        std::shared_ptr<Answer> Early;
    };

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnUpdate() override;
    void Close() override;

private:
    void OnSocketRequestFailed(const Value& payload);
    void OnSocketConnectionFail(const Value& payload);
    void ShowError(int status, const std::string& message);
    void TakeEarlyAnswer();

    Ref<VantorText> m_inProgressLabel;
    std::optional<EventCode> m_socketSuccessEvent;
    std::shared_ptr<Payload::Answer> m_earlyAnswer;
};

}  // namespace torvex::game
