/*
 * Waits for a socket's answer, closes on success and shows and reports a failure. The payload
 * listens from the moment it is made; the overlay takes over with its own subscriptions when it
 * comes in, then acts on whatever the payload has heard. RefreshContent has to run before that, as
 * it supplies the success event and the early answer. Both kinds of failure end in ShowError,
 * which also ends the progress reports.
 */
#include "ui/dialogs/socket_request_overlay.h"

#include "engine/uikit/screens/navigation.h"
#include "game/base/analytics.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(SocketRequestOverlay::Payload, Record) {}
DESCRIBE(SocketRequestOverlay, RequestOverlay) { FIELDS(m_inProgressLabel); }

SocketRequestOverlay::Payload::Payload(GameSocketEndpoint endPoint, EventCode successEvent,
                                       std::string inProgressString)
    : EndPoint(endPoint),
      SuccessEvent(successEvent),
      InProgressString(std::move(inProgressString)),
      Early(std::make_shared<Answer>()) {
    // Holds a plain pointer, because Early owns the subscription and a shared pointer in its
    // handler would keep Early alive for good. If several events arrive, the last one replaces
    // those before it.
    const auto note = [early = Early.get()](const EventCode& code, const Value& payload) {
        early->event = code;
        early->payload = payload;
    };
    Early->hears = EventRouter::Global().Subscribe(
        EventHandler(note), std::vector<EventCode>{successEvent, SocketEventCode::Network_SocketRequestFailed,
                                                   ClubEventCode::Network_ClubSocketFailedToConnect});
}

void SocketRequestOverlay::RefreshContent(const Value& payload) {
    RequestOverlay::RefreshContent(payload);
    const auto request = payload.If<Shared<Payload>>().value_or(nullptr);
    // A payload of another kind starts no wait and leaves the earlier success event and answer in
    // place.
    if (!request) return;
    m_socketSuccessEvent = request->SuccessEvent;
    m_earlyAnswer = request->Early;
    // Without a real endpoint the wait isn't timed, so OnUpdate sends no progress.
    StartWaiting(NameOf(request->EndPoint), request->EndPoint != GameSocketEndpoint::None);
    SetActive(m_inProgressLabel, !request->InProgressString.empty());
    SetText(m_inProgressLabel, request->InProgressString);
}

void SocketRequestOverlay::OnWillTransitionIn() {
    RequestOverlay::OnWillTransitionIn();
    if (m_socketSuccessEvent) SubscribeTo(*m_socketSuccessEvent, [this] { Close(); });
    SubscribeTo(SocketEventCode::Network_SocketRequestFailed, &SocketRequestOverlay::OnSocketRequestFailed);
    SubscribeTo(ClubEventCode::Network_ClubSocketFailedToConnect,
                &SocketRequestOverlay::OnSocketConnectionFail);
    // Comes last, so that the overlay's own subscriptions stand before it lets go of the payload's
    // listener. An early success may close the overlay right here.
    TakeEarlyAnswer();
}

void SocketRequestOverlay::TakeEarlyAnswer() {
    // Taken out, so that the same answer can't be acted on again when the overlay next comes in.
    const auto early = std::exchange(m_earlyAnswer, nullptr);
    if (!early || !early->event) return;
    if (*early->event == m_socketSuccessEvent) return Close();
    if (*early->event == EventCode(SocketEventCode::Network_SocketRequestFailed))
        return OnSocketRequestFailed(early->payload);
    // The payload listens for three events; with the other two ruled out, this is the failed
    // connection.
    OnSocketConnectionFail(early->payload);
}

void SocketRequestOverlay::OnUpdate() {
    if (const auto report = TakeProgressReport()) Analytics::SocketRequest::InProgress(*report);
}

void SocketRequestOverlay::OnSocketRequestFailed(const Value& payload) {
    const auto failure = FromPayload<SocketRequestFailure>(payload, "SocketRequestOverlay");
    if (!failure)
        return Debug::LogError(
            "SocketRequestOverlay:OnSocketRequestFailed expected to receive a three object array, containing "
            "a IGameSocket, a string and an int.");
    // Only the code comes from the failure; the player reads the same text for each failed
    // request.
    ShowError(failure->code, Localise(LocalisationKeys::CLUB_CONNECTION_LOST));
}

void SocketRequestOverlay::OnSocketConnectionFail(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    // The message comes first and the status second: a list of "timeout" and 504 shows status 504.
    // The length is tested before the second item is read.
    const auto status = list && list->Count() == 2 ? (*list)[1].If<int32_t>() : std::nullopt;
    if (!status)
        return Debug::LogError(
            "SocketRequestOverlay:OnSocketConnectionFail expected to receive a two object array, containing "
            "a string and an int.");
    ShowError(*status, (*list)[0].If<std::string>().value_or(""));
}

void SocketRequestOverlay::ShowError(int status, const std::string& message) {
    // The base class doesn't know this label, so ShowFailure would leave it standing beside the
    // error.
    SetActive(m_inProgressLabel, false);
    Analytics::SocketRequest::Failed(ShowFailure(status, message));
}

// Its memory lasts until the end of the frame, so the handler that closes it can finish.
void SocketRequestOverlay::Close() {
    RequestOverlay::Close();
    EventRouter::Route(VantorUIEventCode::DestroyOverlay, OverlayNames::SocketRequestOverlay);
}

namespace {

Value ClubConnection() {
    return Make<SocketRequestOverlay::Payload>(GameSocketEndpoint::Club,
                                               ClubEventCode::Network_ReceivedUserClubSync,
                                               Localise(LocalisationKeys::CLUB_CONNECTING_TO_CLUB));
}

const ScreenSample kSocketSample({.name = OverlayNames::SocketRequestOverlay, .data = ClubConnection});

}  // namespace

}  // namespace torvex::game
