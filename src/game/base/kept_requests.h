// Reports of what the player has earned: the ends of races, and adverts watched to their end. Each is a file on the
// device until the backend has answered it, so that neither a broken line nor a killed game takes it. What a full disk
// doesn't take stays in memory.
#pragma once

#include "game/data/api/endpoint.h"

namespace torvex::game {

struct KeptRequest : Record {
    REGISTERED(KeptRequest)
public:
    Guid nonce;          // of all its tries, so that it is done once; for the end of a race, its token
    std::string player;  // who has earned it; it is never sent for another one
    std::string path, payload;
    std::optional<std::string> file;  // Base64
    std::string storedIn;             // its path on the device

    // For the player of this device; none when it has none. The same race's report takes the place of the older one.
    static Shared<KeptRequest> Keep(const EncodedRequest& request);
    static std::vector<Shared<KeptRequest>> OfPlayer();
    static void DropAll();  // everybody's

    EncodedRequest Encoded() const;
    // A refusal is for good. Without an answer, or with one about the game or its login, it stays.
    void DropAfter(int status) const;
};

}  // namespace torvex::game
