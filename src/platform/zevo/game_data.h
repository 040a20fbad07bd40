// What the promotion network tells of the publisher's other games.
#pragma once

#include "core/json.h"

namespace quillmark::zevo {

using namespace torvex;

// "%2F" is a slash. In what a form has sent, "+" is a blank.
std::string DecodeUrl(std::string_view text, bool isForm = false);

struct ZevoGameData {
    REGISTERED_VALUE(ZevoGameData)
    // How far the player has followed the promotion.
    NESTED_ENUM(Status, int32_t, notStarted, started, completed, claimed, completedBeforeStart)

    std::string gameName;
    int32_t gameIdentifier = 0;
    std::string reward;
    OrderedMap<std::string, std::string> creatives;  // percent-encoded addresses of pictures
    OrderedMap<std::string, std::string> custom;
    Status crossPromoStatus = Status::notStarted;

    // Empty for an unknown key.
    std::string getCreative(const std::string& key) const;  // decoded
    std::string getCustom(const std::string& key) const;
};

struct ZevoFeaturesData : Record {
    REGISTERED(ZevoFeaturesData)
public:
    OrderedMap<std::string, std::vector<ZevoGameData>> features;  // by placement
    std::string crossPromoId;
};

// The player has done in the other game what the promotion asked for.
struct ZevoCompletionData : Record {
    REGISTERED(ZevoCompletionData)
public:
    int32_t gameIdentifier = 0;
    std::string placementName;
};

struct ZevoUtils {
    // Throws for a text that holds no record.
    template <class T>
    static Shared<T> DecodeMessage(const std::string& text) {
        const Shared<T> message = ParseJson<T>(text);
        if (!message) throw JsonError("a record is expected, not null");
        return message;
    }
};

}  // namespace quillmark::zevo
