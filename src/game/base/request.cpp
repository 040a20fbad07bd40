#include "game/base/request.h"

#include "game/base/game.h"

namespace torvex::game {

struct RequestHandle::State {
    bool isWaiting = true;
    Shared<Record> response;
    RequestFailure failure;
    std::vector<std::function<void()>> callbacks;

    void Finish() {
        isWaiting = false;
        for (const auto& callback : std::exchange(callbacks, {})) callback();
    }
    void WhenOver(const Owner& owner, std::function<void()> callback) {
        callbacks.push_back([owner, callback = std::move(callback)] {
            if (!owner || *owner) callback();
        });
        if (!isWaiting) Finish();
    }
};

RequestHandle RequestHandle::Send(const EndpointInfo& endpoint, const void* request, bool isQuiet) {
    RequestHandle handle;
    const auto state = handle.m_state = std::make_shared<State>();
    const auto succeed = [state](const Shared<Record>& response) {
        state->response = response;
        state->Finish();
    };
    const auto fail = [state](int status, const std::string& message) {
        state->failure = {status, message};
        state->Finish();
    };
    if (!Game::NetworkRequest(endpoint, request, succeed, fail, isQuiet))
        fail(RequestFailure::kNotSent, "Not logged in");
    return handle;
}

bool RequestHandle::IsWaiting() const { return m_state && m_state->isWaiting; }
bool RequestHandle::HasSucceeded() const { return m_state && m_state->response; }
bool RequestHandle::WasSent() const { return m_state && m_state->failure.status != RequestFailure::kNotSent; }

void RequestHandle::AddSuccess(Owner owner, std::function<void(Record&)> callback) const {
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
    return {RoutinePhase::Frame, [state = m_state] { return !state->isWaiting; }, 0};
}

Record* RequestHandle::Response() const { return m_state->response.Get(); }
const RequestFailure& RequestHandle::Failure() const { return m_state->failure; }

}  // namespace torvex::game
