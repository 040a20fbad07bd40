// Clubs have no chat yet. This is where its socket's messages would arrive.
#pragma once

#include "game/clubs/message_handler.h"
#include "platform/backend/vantor_backend.h"

namespace torvex::game {

class ClubChatMessageHandler : public MessageHandler {
public:
    // From the backend, and from the game.
    NESTED_ENUM(SocketMessageType, int32_t, VantorKeepAlive, TextMessage, BadClientRequestMessage,
                ServerChat = 1000, ServerChatHistory, GameWideChat, ModeratedServerChat,
                MoreChatHistoryMessage)
    NESTED_ENUM(ClientSocketMessageType, int32_t, VantorKeepAlive, TextMessage, ReplayMessage = 10000,
                ClientChat, MoreHistory)

    bool TryProcessMessage(const MessagingContainer& /*message*/) override {
        throw NotImplementedError("ClubChatMessageHandler::TryProcessMessage");
    }
};

}  // namespace torvex::game
