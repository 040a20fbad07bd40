// Links the player to an account of another service, for the screen that has the buttons. It covers the display
// while that runs and tells the player of a refusal.
#pragma once

#include "platform/backend/vantor_backend.h"

namespace torvex::game {

class AccountLink {
public:
    static bool IsOffered(
        ESocialProvider provider);  // the device has such an account, and it isn't linked yet

    AccountLink() = default;
    AccountLink(const AccountLink&) = delete;
    ~AccountLink() { Finish(); }

    // Listens until Finish. owner: the name in the log. An account that has a player already resets the game instead.
    void Setup(std::string owner, std::function<void()> onLinked);
    void Finish();
    void Start(ESocialProvider provider);  // ignored while one runs

private:
    template <class Service, class Signal, class Handler>
    void Listen(Signal Service::*signal, Handler handler);
    void OnServerLogInSuccess(bool isNewPlayer);
    void Fail(const std::string& what);
    void AskToSwitchPlayer(ESocialProvider provider);

    std::string m_owner;
    std::function<void()> m_onLinked;
    std::vector<std::function<void()>> m_unsubscribers;
    std::optional<ESocialProvider> m_waitingFor;
    bool m_socialUserChanged = false;
    std::shared_ptr<int> m_setup;  // renewed by Setup, gone after Finish
};

}  // namespace torvex::game
