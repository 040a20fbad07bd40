// The consent form: one switch for each service that processes the player's data. It keeps the choices itself and
// asks again only when there are none.
#pragma once

#include "engine/uikit/control.h"

namespace torvex::game {

class ConsentSheet : public Component {
    REGISTERED(ConsentSheet)
public:
    static constexpr const char* kChoicesKey = "ConsentChoices";

    struct Outcome {
        bool hasFailed = false;   // the form couldn't be opened
        bool hasChanged = false;  // the player has decided
        bool wasSeen = false;
    };
    // Shows the form when it is forced or nothing has been chosen yet, and tells the services what he allows. Not
    // while one is open.
    static Answer<Outcome> Ask(bool isForced, bool canBeClosed);
    static bool IsOpen() { return static_cast<bool>(s_open); }

    void OnUpdate() override;
    void OnAcceptAll() { Decide(true); }
    void OnDenyAll() { Decide(false); }
    void OnSave();
    void OnClose();

    static inline bool failsToOpen = false;  // for developers

private:
    void Decide(bool isAllowed);
    void Finish(bool hasChanged);
    std::vector<Ref<Toggle>> Switches() const;

    static inline Ref<ConsentSheet> s_open;
    Ref<Node> m_rows, m_closeButton;
    bool m_canBeClosed = false;
    Answer<Outcome> m_outcome;
};

}  // namespace torvex::game
