// Typed requests to the backend. The endpoints are in game/data/api, one header for each feature.
//
//     const BuyCarRequest request{carId, currency};
//     if (const auto response = co_await Request(Api::BuyCar, request)) ShowCar(response->userCar);
//
// A routine goes on in the frame after the response. What must be stored before the request overlay closes, or even
// if the routine has been stopped, takes a callback:
//
//     m_request = Request(Api::SellCar, {userCarId}).OnSuccess(this, &UserCarManager::OnCarSold);
//
// What is settled before it is due, such as the end of a race, is prepared first and sent later.
#pragma once

#include "engine/engine.h"
#include "game/base/kept_requests.h"

namespace torvex::game {

constexpr bool kQuiet = true;  // no request overlay and no request events

struct RequestFailure {
    static constexpr int kNotSent = -1;  // nobody is logged in

    int status = 0;  // HTTP; 0 when no usable response came
    std::string message;
};

// Ready to be sent, once. What reports something that the player has earned is on the device from now on.
struct PreparedRequest {
    PreparedRequest(const EndpointInfo& endpoint, const void* request);
    void Attach(std::string file);  // to a form, in place of its own

    EncodedRequest encoded;
    TypeGetter response;
    Shared<KeptRequest> kept;  // its copy on the device; most have none
    Guid nonce;                // when the same request may be sent once more; else it gets one of its own
};

// How a request stands. A manager keeps that of its last request instead of flags; an empty one never waits.
class RequestHandle {
public:
    RequestHandle() = default;

    bool IsWaiting() const;
    bool HasSucceeded() const;  // already true inside its callback
    bool WasSent() const;

    // Use Request() or Prepare(), which know the types.
    static RequestHandle Send(const PreparedRequest& request, bool isQuiet);

    // For what takes longer than its request: whoever has begun it ends it.
    static RequestHandle Begin();
    void End(bool hasSucceeded) const;

protected:
    struct State;
    using Owner = std::optional<Ref<Object>>;

    void AddSuccess(Owner owner, std::function<void(Record&)> callback) const;
    void AddFailure(Owner owner, std::function<void(const RequestFailure&)> callback) const;
    Wait UntilOver() const;
    Record* Response() const;
    const RequestFailure& Failure() const;

private:
    std::shared_ptr<State> m_state;
};

// The response, or none and why.
template <class T>
struct RequestResult : Shared<T> {
    RequestResult(T* response, const RequestFailure& failure) : Shared<T>(response), failure(failure) {}
    RequestFailure failure;
};

template <class T>
class PendingRequest : public RequestHandle {
public:
    explicit PendingRequest(RequestHandle handle) : RequestHandle(std::move(handle)) {}

    // Callbacks run in the order in which they were added; with an owner, only while that exists.
    // A success callback takes (T& response).
    template <class Callback>
    PendingRequest OnSuccess(Callback callback) const {
        AddSuccess({}, [callback](Record& response) { callback(static_cast<T&>(response)); });
        return *this;
    }
    // The callback may be a member function of the owner.
    template <class O, class Callback>
    PendingRequest OnSuccess(O* owner, Callback callback) const {
        AddSuccess(Ref<Object>(owner), [=](Record& response) {
            if constexpr (std::is_member_function_pointer_v<Callback>)
                (owner->*callback)(static_cast<T&>(response));
            else
                callback(static_cast<T&>(response));
        });
        return *this;
    }
    // Runs at once for a request that wasn't sent.
    PendingRequest OnFailure(std::function<void(const RequestFailure&)> callback) const {
        AddFailure({}, std::move(callback));
        return *this;
    }
    PendingRequest OnFailure(Object* owner, std::function<void(const RequestFailure&)> callback) const {
        AddFailure(Ref<Object>(owner), std::move(callback));
        return *this;
    }

    bool await_ready() const { return !IsWaiting(); }
    void await_suspend(Routine::Handle routine) const { routine.promise().root->wait = UntilOver(); }
    RequestResult<T> await_resume() const { return {static_cast<T*>(Response()), Failure()}; }
};

template <class T>
struct Prepared : PreparedRequest {
    using PreparedRequest::PreparedRequest;
    PendingRequest<T> Send(bool isQuiet = false) const {
        return PendingRequest<T>(RequestHandle::Send(*this, isQuiet));
    }
};
template <class Q, class T>
Prepared<T> Prepare(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request) {
    return {endpoint, &request};
}

// Sends it at once, whether or not anybody waits.
template <class Q, class T>
PendingRequest<T> Request(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request,
                          bool isQuiet = false) {
    return Prepare(endpoint, request).Send(isQuiet);
}
template <class T>
PendingRequest<T> Request(const Endpoint<NoRequest, T>& endpoint, bool isQuiet = false) {
    return Prepared<T>(endpoint, nullptr).Send(isQuiet);
}

}  // namespace torvex::game
