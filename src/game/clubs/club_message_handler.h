// Turns the messages of a club's socket into events.
#pragma once

#include "game/clubs/message_handler.h"

namespace torvex::game {

class ClubMessageHandler : public MessageHandler {
protected:
    void OnSyncedOpen() override;
    void OnSyncedClose(const std::string& message, GameCloseStatusCode code) override;
    void OnSyncedError(const std::string& /*message*/, GameSocketErrorCode /*code*/) override {
    }  // a close follows
    void OnSyncedConnectionFail() override;
    bool TryProcessMessage(const MessagingContainer& message) override;
};

}  // namespace torvex::game
