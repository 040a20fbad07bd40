/*
 * Encodes a request, sends it and tells everyone who holds its handle how it ended. Copies of a
 * handle share one State; Send fills in the response or failure and then ends it, which runs the
 * callbacks. Routines instead poll the same state through UntilOver.
 */
#include "game/base/request.h"

#include "game/base/game.h"

namespace torvex::game {

PreparedRequest::PreparedRequest(const EndpointInfo& endpoint, const void* request)
    : encoded(EncodeRequest(endpoint, request)), response(endpoint.response) {
    if (endpoint.isKept) kept = KeptRequest::Keep(encoded);
}

void PreparedRequest::Attach(std::string file) {
    encoded.file = std::move(file);
    // The copy made by the constructor lacks the file, so the request is kept again.
    if (kept) kept = KeptRequest::Keep(encoded);
}

struct RequestHandle::State {
    bool isWaiting = true, hasSucceeded = false;
    Shared<Record> response;
    RequestFailure failure;
    std::vector<std::function<void()>> callbacks;

    void Finish() {
        // Cleared first, so that a callback which asks the handle finds it over. The list is
        // emptied before it runs: each callback runs once, and one may add another.
        isWaiting = false;
        for (const auto& callback : std::exchange(callbacks, {})) callback();
    }
    void WhenOver(const Owner& owner, std::function<void()> callback) {
        callbacks.push_back([owner, callback = std::move(callback)] {
            if (!owner || *owner) callback();
        });
        // Added too late to wait, it runs at once through the same path.
        if (!isWaiting) Finish();
    }
};

// A default handle has no state; End and the callback methods need one made here.
RequestHandle RequestHandle::Begin() {
    RequestHandle handle;
    handle.m_state = std::make_shared<State>();
    return handle;
}

void RequestHandle::End(bool hasSucceeded) const {
    m_state->hasSucceeded = hasSucceeded;
    m_state->Finish();
}

RequestHandle RequestHandle::Send(const PreparedRequest& request, bool isQuiet) {
    const RequestHandle handle = Begin();
    const auto succeed = [handle](const Shared<Record>& response) {
        handle.m_state->response = response;
        handle.End(true);
    };
    const auto fail = [handle](int status, const std::string& message) {
        handle.m_state->failure = {status, message};
        handle.End(false);
    };
    // This failure is over before Send returns, so callbacks added afterwards run immediately.
    if (!Game::NetworkRequest(request, succeed, fail, isQuiet))
        fail(RequestFailure::kNotSent, "Not logged in");
    return handle;
}

bool RequestHandle::IsWaiting() const { return m_state && m_state->isWaiting; }
bool RequestHandle::HasSucceeded() const { return m_state && m_state->hasSucceeded; }
// The status is 0 until a failure, so a request under way counts as sent.
bool RequestHandle::WasSent() const { return m_state && m_state->failure.status != RequestFailure::kNotSent; }

void RequestHandle::AddSuccess(Owner owner, std::function<void(Record&)> callback) const {
    // Holds the state by reference: a shared pointer inside its own callback list would be a cycle
    // until Finish.
    m_state->WhenOver(owner, [&state = *m_state, callback = std::move(callback)] {
        if (state.response) callback(*state.response);
    });
}

void RequestHandle::AddFailure(Owner owner, std::function<void(const RequestFailure&)> callback) const {
    m_state->WhenOver(owner, [&state = *m_state, callback = std::move(callback)] {
        if (!state.response && callback) callback(state.failure);
    });
}

Wait RequestHandle::UntilOver() const {
    // Shares the state, so the wait outlives the handle it came from.
    return {RoutinePhase::Frame, [state = m_state] { return !state->isWaiting; }, 0};
}

Record* RequestHandle::Response() const { return m_state->response.Get(); }
const RequestFailure& RequestHandle::Failure() const { return m_state->failure; }

}  // namespace torvex::game
